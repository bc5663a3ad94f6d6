#pragma once

#include "app/appearance/maps/value_map.h"
#include "app/elements/handler.h"

namespace app {

class RyFilterHandler;

// The maps of a document, and what a text means through one of them, or by itself without one.
class RyMapHandler : public ElementHandler<RyMapStringToString> {
 public:
  // Without filters, no filter entry applies.
  RyMapHandler(RyGlobalDataHolder& holder, const RyFilterHandler* filters);

  RyMapStringToString* getMapByName(TextView name) const { return find(name); }

  // The number is a colour's index, a pattern, a symbol, or a number as such. The text is a text, a
  // font as "name,size,style", or the name of a graphics file.
  //
  // `legend` is given the entry's legend text, or else the key. Numbers have none.
  MappedValue mapValue(MapKind kind, const RyMapStringToString* map, TextView key,
                       MappedLegend* legend = nullptr) const;
  // The same for the text of a record's field; an empty one gives nothing. Where the text gives
  // nothing, the map may have a filter entry for the record.
  MappedValue mapDataFieldValue(MapKind kind, int field, const RyMapStringToString* map,
                                const GfDCUser* record, MappedLegend* legend = nullptr) const;
  // Empty when the map has none for that key.
  Text getGraphicsFileName(const RyMapStringToString* map, TextView key) const;

  void applyToChart(RyBarChart& chart) override;

 private:
  const Text* findFilterEntryKey(const RyMapStringToString& map, const GfDCUser& record) const;

  const RyFilterHandler* filters_;
};

// The key under which a map has the value of a record's field. A number with a fraction reads with
// six decimals, which an entry needn't have.
Text keyOfValue(const RyMapStringToString& map, const GfDCUser& record, int field);

// "FILE:" in front of the name of a graphics file, in any case, is not part of it.
TextView withoutFilePrefix(TextView name);

}  // namespace app
