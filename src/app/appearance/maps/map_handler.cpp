/*
 * Translates the text of a data field into a colour, pattern, symbol, number, text or file name.
 * The field's text is first brought into the form in which the map knows it, then looked up. An
 * entry that is found supplies the value; otherwise the text may stand for itself, depending on
 * the kind. If that gives nothing either, entries that name filters are tried against the whole
 * record. A number of MappedValue::kNone means that there is no number, and a legend, if wanted,
 * is cleared before it is filled.
 */
#include "app/appearance/maps/map_handler.h"

#include <algorithm>

#include "app/base/texts/color_text.h"
#include "app/base/texts/number_text.h"
#include "app/data/record_transfer.h"
#include "app/filters/filter_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/symbolic_names.h"
#include "vocabulary/drawing.h"
#include "vocabulary/layer_figures.h"
#include "wrapper/data.h"

namespace app {
namespace {

constexpr int kNothing = MappedValue::kNone;

struct NumberRange {
  int first;
  int last;
};

// Both ends belong to a range, and a single pattern is a range with equal ends. The list limits
// patterns given by number; names go through the mapper in patternOfEntry without it.
constexpr NumberRange kMappablePatterns[] = {
    {FillPattern::solid, FillPattern::diagonalCross},
    {FillPattern::concave, FillPattern::glass},
    {FillPattern::horizontalGradient, FillPattern::horizontalGradient},
    {FillPattern::verticalGradient, FillPattern::threeColorGradient},
    {FillPattern::firstHatchStyle, FillPattern::lastKnownHatchStyle},
};

int ifAmong(std::span<const NumberRange> ranges, int number) {
  const bool among = std::any_of(ranges.begin(), ranges.end(), [number](NumberRange range) {
    return number >= range.first && number <= range.last;
  });
  return among ? number : kNothing;
}

// Older configurations have the first symbols without their leading digits.
int symbolIfKnown(int number) {
  const bool isShort = number >= 0 && number < 100;
  const int symbol = isShort ? vocabulary::kInvisibleSymbol + number : number;
  // The completed number serves only for the check. A short 5 is tested as kInvisibleSymbol + 5,
  // but 5 is what the caller gets.
  return isLayerFigure(vocabulary::LayerKind::symbol, symbol) ? number : kNothing;
}

bool isWholeNumber(TextView text) { return KlBATool::isNumericString(text, false); }
// toInt gives 0 for a zero and also for a text without a number, so a leading 0 is tested
// separately: "12" and "0" pass, "YC_SOLID" does not.
bool startsWithNumber(TextView text) { return toInt(text) != 0 || text.starts_with(u'0'); }

int colorOfNumber(RyClient& client, int number) {
  return client.isMappedColorIndex(number) ? number : kNothing;
}

int colorOfEntry(RyClient& client, MapKind kind, TextView value) {
  constexpr std::uint32_t kOpaque = 0xFF000000;
  if (value.empty()) value = u"YC_BLACK";
  // The order of the tests matters: "12" is taken as a colour number, "0" as the standard colour,
  // and only what does not begin with a number is read as a colour description.
  if (toInt(value) != 0) return colorOfNumber(client, toInt(value));
  if (value.starts_with(u'0')) return Color::standard;
  if (kind == MapKind::colorWithAlpha) return client.getColorIndex(value);
  // This kind knows no transparency, so the top byte is set to full whatever the description says.
  return client.getColorIndex(KlBATool::getGFCOLOR(value, 0) | kOpaque);
}

int patternOfEntry(TextView value) {
  if (value.empty()) value = u"YC_BDIAGONAL_PATTERN";
  if (startsWithNumber(value)) return ifAmong(kMappablePatterns, toInt(value));
  // A name that the mapper does not know gives no pattern; the default above is for empty entries
  // only.
  return RyDefineMapper::getValue(value).value_or(kNothing);
}

MappedValue symbolOfEntry(TextView value) {
  // A whole number is always meant as a symbol. If no such symbol exists, the result is nothing,
  // not a file of that name.
  if (isWholeNumber(value)) return {symbolIfKnown(toInt(value))};
  return {.text = Text(withoutFilePrefix(value))};
}

MappedValue valueOfEntry(RyClient& client, MapKind kind, const Text& value) {
  switch (kind) {
    case MapKind::color:
    case MapKind::colorWithAlpha:
      return {colorOfEntry(client, kind, value)};
    case MapKind::pattern:
      return {patternOfEntry(value)};
    case MapKind::layerSymbol:
    case MapKind::graphicsFile:
      return symbolOfEntry(value);
    case MapKind::millimeter:
    case MapKind::number:
      return {isWholeNumber(value) ? toInt(value) : kNothing};
    case MapKind::text:
    case MapKind::font:
      return {.text = value};
    // Listed although it has no translation: without a default label, compilers can warn about a
    // kind that is added but not handled here.
    case MapKind::symbol:
      break;
  }
  return {};
}

// Colour numbers and texts stand for themselves also where a map lacks them; the others only
// without a map.
MappedValue valueOfKeyItself(RyClient& client, MapKind kind, TextView key, bool hasMap) {
  if (kind == MapKind::color || kind == MapKind::colorWithAlpha) {
    // A negative number such as -3 gives no colour, and neither does a text that does not begin
    // with a number.
    return {startsWithNumber(key) && toInt(key) >= 0 ? colorOfNumber(client, toInt(key))
                                                     : kNothing};
  }
  if (kind == MapKind::text) return {.text = Text(key)};
  // With a map that lacks the key "5", a colour is still looked up as number 5, but a millimetre
  // value is not given. That lets mapDataFieldValue go on to the filter entries.
  if (hasMap) return {};
  switch (kind) {
    case MapKind::pattern:
      return {ifAmong(kMappablePatterns, toInt(key))};
    case MapKind::layerSymbol:
    case MapKind::graphicsFile:
      return {symbolIfKnown(toInt(key))};
    case MapKind::millimeter:
    case MapKind::number:
      return {isWholeNumber(key) ? toInt(key) : kNothing};
    default:
      return {};
  }
}

bool hasLegend(MapKind kind) {
  return kind != MapKind::millimeter && kind != MapKind::number && kind != MapKind::symbol;
}

}  // namespace

Text keyOfValue(const RyMapStringToString& map, const GfDCUser& record, int field) {
  Text text = record.readEntry(field).value_or(Text());
  const bool isNumber =
      record.readNumberEntry(field, EntryCode::kind) == static_cast<int>(EntryKind::number);
  // The stored text has priority. Only if a number misses the map in that form is its display form
  // tried, so that 2.50 can meet an entry for 2.5.
  if (!isNumber || map.findMapEntry(text)) return text;
  const Text shortest = toDisplayText(record.readDoubleEntry(field).value_or(0));
  // When neither form is in the map, the stored text goes back, since it may still stand for
  // itself.
  return map.findMapEntry(shortest) ? shortest : text;
}

TextView withoutFilePrefix(TextView name) {
  constexpr TextView kPrefix = u"FILE:";
  const bool prefixed = equalIgnoringCase(name.substr(0, kPrefix.size()), kPrefix);
  // The result is a view into the argument and lasts no longer than the text behind it;
  // symbolOfEntry copies it for that reason.
  return prefixed ? name.substr(kPrefix.size()) : name;
}

RyMapHandler::RyMapHandler(RyGlobalDataHolder& holder, const RyFilterHandler* filters)
    : ElementHandler({.type = ElementType::map, .baseName = u"Map", .registers = true}, &holder),
      filters_(filters) {}

MappedValue RyMapHandler::mapValue(MapKind kind, const RyMapStringToString* map, TextView key,
                                   MappedLegend* legend) const {
  RyClient& client = getGlobalDataHolder()->getGfClient();
  if (legend) *legend = {};
  if (const RyMapStringToString::MapEntry* entry = map ? map->findMapEntry(key) : nullptr) {
    if (legend && hasLegend(kind)) {
      *legend = {entry->legend.empty() ? entry->key : entry->legend, {map->indexOfKey(key)}};
    }
    // An entry that is found is final here: if its value cannot be translated, the key is not
    // tried in its place.
    return valueOfEntry(client, kind, entry->value);
  }
  MappedValue value = valueOfKeyItself(client, kind, key, map != nullptr);
  // Without an entry, the legend shows the number itself. Results that consist of text only have
  // no number and leave the legend empty.
  if (legend && hasLegend(kind) && value.number != kNothing) legend->text = toText(value.number);
  return value;
}

const Text* RyMapHandler::findFilterEntryKey(const RyMapStringToString& map,
                                             const GfDCUser& record) const {
  if (!filters_ || !map.getConsiderFilterEntries()) return nullptr;
  for (const RyCachingAttribute::Entry& entry : map.entries()) {
    const TextView key = trimLeft(entry.key);
    if (!key.starts_with(kFilterEntryMark)) continue;
    // An entry whose filter does not exist is passed over like one that does not match. The first
    // match in the order of the map wins.
    const RyFilter* filter = filters_->getFilterByName(key.substr(kFilterEntryMark.size()));
    // The key is returned with its leading blanks, because mapValue must find the same entry by
    // it. The pointer leads into the map, so it is to be used before the map changes.
    if (filter && filter->evaluateFilterForDCUser(&record)) return &entry.key;
  }
  return nullptr;
}

MappedValue RyMapHandler::mapDataFieldValue(MapKind kind, int field, const RyMapStringToString* map,
                                            const GfDCUser* record, MappedLegend* legend) const {
  // Needed here as well, because an empty field returns before mapValue can clear the legend.
  if (legend) *legend = {};
  const Text text = record ? record->readEntry(field).value_or(Text()) : Text();
  // An empty field maps to nothing, even if a filter entry would match the record. This also
  // covers a missing record, so the code below may dereference it.
  if (text.empty()) return {};
  MappedValue value = mapValue(kind, map, map ? keyOfValue(*map, *record, field) : text, legend);
  if (value.isGiven() || !map) return value;
  const Text* filterKey = findFilterEntryKey(*map, *record);
  // The second lookup clears the legend again, so it describes the filter's entry and not the
  // failed first attempt.
  return filterKey ? mapValue(kind, map, *filterKey, legend) : value;
}

Text RyMapHandler::getGraphicsFileName(const RyMapStringToString* map, TextView key) const {
  // Empty also when the key leads to a numbered symbol, since only the text part is passed on.
  return mapValue(MapKind::graphicsFile, map, key).text;
}

void RyMapHandler::applyToChart(RyBarChart& chart) { chart.update(); }

}  // namespace app
