#pragma once

#include <optional>

#include "app/elements/caching_attribute.h"

namespace app {

// A key that starts with this and goes on with a filter's name is for the records that pass it.
constexpr TextView kFilterEntryMark = u"<FILTER>";

// Turns the texts of a data field into colours, patterns, symbols, fonts, texts or numbers. An
// entry is "key,value,legend text". RyMapHandler says what the values mean.
class RyMapStringToString : public RyCachingAttribute {
 public:
  enum : Slot { kConsiderFilterEntries = 150 };

  struct MapEntry {
    Text key;
    Text value;
    Text legend = {};
    bool operator==(const MapEntry&) const = default;
  };

  RyMapStringToString();

  MapKind getKind() const { return static_cast<MapKind>(getElementSubType()); }
  void setKind(MapKind kind);
  bool getConsiderFilterEntries() const { return evaluateYesNoString(kConsiderFilterEntries); }
  void setConsiderFilterEntries(bool consider) { setYesNoString(kConsiderFilterEntries, consider); }

  // Both are null when there is none, and last until the map changes.
  const MapEntry* getMapEntry(int index) const;
  const MapEntry* findMapEntry(TextView key) const { return getMapEntry(indexOfKey(key)); }
  // An index outside the list adds it; false when there is no room for that.
  bool setMapEntry(int index, const MapEntry& entry);
  // Whether it would come back as it is from saving. Double quotes have no escape there.
  bool canHold(const MapEntry& entry) const;

  void setDefaults(int kind = kNoSubType) override;  // a colour map without one
  void setElementSubType(int kind) override;
  void handleRefElementUsage(KlBAElementUsageDescriptor& descriptor) override;

 private:
  void readExtras(KlBAIniFile& ini) override;
  void writeExtras(KlBAIniFile& ini) const override;

  Derived<std::vector<MapEntry>> parsed_;
};

}  // namespace app
