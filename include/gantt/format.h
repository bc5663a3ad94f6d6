#pragma once

#include <string>

#include "gantt/format_field.h"

// A format arranges the fields of a label, a table row, a box or a line. They count from 0; another
// index throws YcOutOfRangeException.
//
// CopyFormatField puts a copy of a field beside that one. Wherever it stands, it gets the highest
// index. An unknown position and a 101st field throw YcOutOfRangeException.
//
// After RemoveFormatField, the fields behind the removed one count down. The last one inside the
// frame stays, and throws YcLastFieldCannotBeRemovedException.
namespace gantt {

// The label of a layer: YcLayer::Format. Its frame is the layer itself. This writes the name of
// each task to the right of its bar:
//
//   YcLayerFormat label = chart.LayerCollection().LayerByName("Task").Format();
//   label.CopyFormatField(YcFormatFieldPosition::ycOutsideRightOf, 0).SetTextDataFieldIndex(1);
class YcLayerFormat : public Handle {
 public:
  int FormatFieldCount() const;
  YcLayerFormatField FormatField(int index) const;
  Iterator<YcLayerFormatField> begin() const;
  Iterator<YcLayerFormatField> end() const;
  YcLayerFormatField CopyFormatField(YcFormatFieldPosition position, int index) const;
  void RemoveFormatField(int index) const;
};

// One kind of row of a table, such as the caption or the rows of groups.
//
//   const YcTable table = chart.TableCollection().Active();
//   YcTableFormat rows = table.TableFormatCollection().FormatByName("StandardList");
//   rows.FormatField(0).SetTextFont({.Bold = true});
class YcTableFormat : public Handle {
 public:
  // Several kinds of rows may share their fields; they then have the same name here.
  std::string Name() const;
  // Of the nodes that have such a row; "StandardList" is for all that have no other. The built-in
  // kinds of rows go by what they are for: any filter for them throws YcInvalidFilterTypeException,
  // and so does one that isn't for nodes. An unknown one throws YcElementDoesNotExistException.
  std::string FilterName() const;
  void SetFilterName(const std::string& name) const;

  int FormatFieldCount() const;
  YcTableFormatField FormatField(int index) const;
  Iterator<YcTableFormatField> begin() const;
  Iterator<YcTableFormatField> end() const;

  bool FieldsSeparatedByLines() const;
  void SetFieldsSeparatedByLines(bool separated) const;
  Argb SeparationLineColor() const;  // and of the frame; every colour but 0 becomes opaque
  void SetSeparationLineColor(Argb color) const;
  bool ThreeDEffect() const;
  void SetThreeDEffect(bool raised) const;

  // Columns count from 1. 0 leaves the choice to the chart, −1 names none, and what is less is
  // ignored. One behind the last field throws YcColumnNoOutOfRangeException.
  int CollapseColumn() const;  // has the sign that folds a group
  void SetCollapseColumn(int column) const;
  int IndentColumn() const;  // is indented by the level of its row
  void SetIndentColumn(int column) const;
  int IndentWidth() const;  // for each level, in 1/100 mm
  void SetIndentWidth(int width) const;
};

// The kinds of rows of one table, in rising priority: YcTable::TableFormatCollection.
class YcTableFormatCollection : public Handle {
 public:
  int Count() const;
  // By the name of the kind of row, such as "StandardListCaption", "StandardList" for nodes,
  // "Subtitle_1" and "Subtitle_2" for groups, and "Hierarchy" for the parents of an outline. An
  // unknown one throws YcFormatNameDoesNotExistException.
  YcTableFormat FormatByName(const std::string& name) const;
  YcTableFormat FormatByIndex(int index) const;  // throws YcOutOfRangeException
  Iterator<YcTableFormat> begin() const;
  Iterator<YcTableFormat> end() const;
  YcTableFormat FirstFormat() const;
  YcTableFormat NextFormat() const;  // empty behind the last
};

// The fields of the boxes that name it.
//
//   YcBoxFormat note = chart.BoxFormatCollection().Add("Note");
//   note.CopyFormatField(YcFormatFieldInnerPosition::ycInnerAbove, 0).SetTextFont({.Bold = true});
class YcBoxFormat : public Handle {
 public:
  // A name that is empty or taken throws, and so does renaming the standard format, or one that is
  // in use.
  std::string Name() const;
  void SetName(const std::string& name) const;
  // The whole format as one text, for AddBySpecification of any control.
  std::string Specification() const;

  int FormatFieldCount() const;
  YcBoxFormatField FormatField(int index) const;
  Iterator<YcBoxFormatField> begin() const;
  Iterator<YcBoxFormatField> end() const;
  YcBoxFormatField CopyFormatField(YcFormatFieldInnerPosition position, int index) const;
  void RemoveFormatField(int index) const;
  bool FieldsSeparatedByLines() const;
  void SetFieldsSeparatedByLines(bool separated) const;
};

// YcGantt::BoxFormatCollection
class YcBoxFormatCollection : public Handle {
 public:
  int Count() const;
  // Both are empty when there is none.
  YcBoxFormat FormatByName(const std::string& name) const;
  YcBoxFormat FormatByIndex(int index) const;
  Iterator<YcBoxFormat> begin() const;
  Iterator<YcBoxFormat> end() const;
  YcBoxFormat FirstFormat() const;
  YcBoxFormat NextFormat() const;  // empty behind the last

  // A name that is empty or taken throws. A new format has one text field.
  YcBoxFormat Add(const std::string& name) const;
  YcBoxFormat Copy(const std::string& name, const std::string& newName) const;
  // Pictures and colours lose the data fields and maps that this control doesn't have.
  YcBoxFormat AddBySpecification(const std::string& specification) const;
  // Throws for one that is in use, and for the standard format.
  bool Remove(const std::string& name) const;
  bool AdminElements() const;  // in a dialog: see YcLinkAppearanceCollection
};

// The texts at the lines of a grid. They are its dates where a field has a DateOutputFormat, and no
// text or data field; in a configuration, also with "Fields=YC_USE_DATE".
class YcLineFormat : public Handle {
 public:
  // A name that is empty or taken throws, and so does renaming the standard format, or one that is
  // in use.
  std::string Name() const;
  void SetName(const std::string& name) const;
  // The whole format as one text, for AddBySpecification of any control.
  std::string Specification() const;

  int FormatFieldCount() const;
  YcLineFormatField FormatField(int index) const;
  Iterator<YcLineFormatField> begin() const;
  Iterator<YcLineFormatField> end() const;
  YcLineFormatField CopyFormatField(YcFormatFieldInnerPosition position, int index) const;
  void RemoveFormatField(int index) const;
};

// YcGantt::LineFormatCollection
class YcLineFormatCollection : public Handle {
 public:
  int Count() const;
  // Both are empty when there is none.
  YcLineFormat FormatByName(const std::string& name) const;
  YcLineFormat FormatByIndex(int index) const;
  Iterator<YcLineFormat> begin() const;
  Iterator<YcLineFormat> end() const;
  YcLineFormat FirstFormat() const;
  YcLineFormat NextFormat() const;  // empty behind the last

  // A name that is empty or taken throws. A new format has one text field.
  YcLineFormat Add(const std::string& name) const;
  YcLineFormat Copy(const std::string& name, const std::string& newName) const;
  // Pictures and colours lose the data fields and maps that this control doesn't have.
  YcLineFormat AddBySpecification(const std::string& specification) const;
  // Throws for one that is in use, and for the standard format.
  bool Remove(const std::string& name) const;
  bool AdminElements() const;  // in a dialog: see YcLinkAppearanceCollection
};

}  // namespace gantt
