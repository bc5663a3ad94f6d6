#pragma once

#include <string>

#include "gantt/enums/appearance.h"
#include "gantt/enums/data.h"
#include "gantt/handle.h"
#include "gantt/values.h"

namespace gantt {

// What a map gives for one value of a data field. It is in its map from the time when it has a
// DataFieldValue, and the handle is gone when that is.
//
// Each type of map has its own member for the value. The others read a default, and setting them
// does nothing. A text that could not be read back from the configuration, such as one that begins
// and ends with double quotes, throws YcIllegalCharsFoundException.
class YcMapEntry : public Handle {
 public:
  // The text of the data field, compared exactly, such as "Masons" or "12.5"; that of a date is
  // like "01.03.2027;08:30:00;". An empty one is ignored. One that the map has throws
  // YcElementNameAlreadyInSpecificationException, a 151st YcMaxCountReachedException.
  std::string DataFieldValue() const;
  void SetDataFieldValue(const std::string& value) const;
  std::string LegendText() const;  // without one, the legend shows the DataFieldValue
  void SetLegendText(const std::string& text) const;

  Argb Color() const;  // ycColorMap; keeps its alpha
  void SetColor(Argb color) const;
  YcFillPattern Pattern() const;  // ycPatternMap
  void SetPattern(YcFillPattern pattern) const;
  std::string Text() const;  // ycTextMap
  void SetText(const std::string& text) const;
  std::string GraphicsFileName() const;  // ycGraphicsFileMap
  void SetGraphicsFileName(const std::string& file) const;
  int Millimeter() const;  // ycMillimeterMap; counts 1/100 mm, as layers do
  void SetMillimeter(int length) const;
  int Number() const;  // ycNumberMap
  void SetNumber(int number) const;

  // ycFontMap
  std::string FontName() const;
  void SetFontName(const std::string& name) const;
  int FontSize() const;  // points
  void SetFontSize(int size) const;
  YcFontBody FontBody() const;
  void SetFontBody(YcFontBody body) const;
};

// Turns the values of a data field into colours, patterns, fonts and the like. Whatever can depend
// on data has a pair of members, …DataFieldIndex and …MapName.
//
//   YcMap teams = chart.MapCollection().Add("Teams");
//   YcMapEntry entry = teams.CreateEntry();
//   entry.SetDataFieldValue("Masons");
//   entry.SetColor(0xFFC0504D);
//   const YcLayer task = chart.LayerCollection().LayerByName("Task");
//   task.SetBackgroundColorDataFieldIndex(7);
//   task.SetBackgroundColorMapName("Teams");
//
// The legend has the colours in this order. Entries with the same one share a place there, with the
// text of one of them. Changes of a map that is in use show after YcMapCollection::Update.
class YcMap : public Handle {
 public:
  // A name that is empty or taken throws, and so does renaming a map that is in use.
  std::string Name() const;
  void SetName(const std::string& name) const;
  // The whole map as one text, for AddBySpecification of any control.
  std::string Specification() const;

  // A new map is a ycColorMap. Another type removes all entries; it throws
  // YcElementTypeCannotBeChangedException while the map is in use. ycAnyMap and what is no type
  // throw YcInvalidMapTypeException.
  YcMapType Type() const;
  void SetType(YcMapType type) const;
  // Where a value that is not empty has no entry, the first entry "<FILTER>name" holds whose filter
  // accepts the record.
  bool ConsiderFilterEntries() const;
  void SetConsiderFilterEntries(bool consider) const;

  int Count() const;
  YcMapEntry GetMapEntry(const std::string& dataFieldValue) const;  // empty when there is none
  Iterator<YcMapEntry> begin() const;
  Iterator<YcMapEntry> end() const;
  YcMapEntry FirstMapEntry() const;
  YcMapEntry NextMapEntry() const;  // empty behind the last

  YcMapEntry CreateEntry() const;
  bool DeleteEntry(const YcMapEntry& entry) const;  // false for one that isn't in this map
};

// YcGantt::MapCollection
class YcMapCollection : public Handle {
 public:
  // From now on this handle and its copies count and walk the maps of one type. Answers the count.
  int SelectMaps(YcMapType type) const;
  int Count() const;
  Iterator<YcMap> begin() const;
  Iterator<YcMap> end() const;
  YcMap FirstMap() const;
  YcMap NextMap() const;  // empty behind the last
  // Among all maps; empty when there is none.
  YcMap MapByName(const std::string& name) const;
  YcMap MapByIndex(int index) const;

  // A name that is empty or taken throws.
  YcMap Add(const std::string& name) const;
  YcMap Copy(const std::string& name, const std::string& newName) const;
  YcMap AddBySpecification(const std::string& specification) const;
  // Throws YcElementCannotBeDeletedException for one that is in use.
  bool Remove(const std::string& name) const;
  // Lets the chart show the maps as they are now. It goes over all nodes.
  void Update() const;
  bool AdminElements() const;  // in a dialog: see YcLinkAppearanceCollection
};

}  // namespace gantt
