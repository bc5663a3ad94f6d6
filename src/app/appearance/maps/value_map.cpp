/*
 * Keeps the entries of a value map and its kind, and turns each stored text into a value and a
 * legend and back. The kind is the attribute's element sub type and decides how a text is split
 * and quoted. Raw entries live in the base class; the parsed ones are derived from them for the
 * current revision, so a change of the kind has to count as a change of the map.
 */
#include "app/appearance/maps/value_map.h"

#include <algorithm>

#include "app/base/configuration/ini_file.h"
#include "app/base/texts/color_text.h"
#include "app/base/texts/comma_list.h"
#include "app/base/texts/number_text.h"
#include "app/elements/references.h"

namespace app {
namespace {

constexpr Key kMapKeys[] = {
    {.slot = RyMapStringToString::kConsiderFilterEntries, .name = u"ConsiderFilterEntries"},
};

const KeyTable& mapKeys() {
  static const KeyTable& table = *new KeyTable(kMapKeys);
  return table;
}

constexpr struct {
  MapKind kind;
  TextView name;
} kMapTypeNames[] = {
    {MapKind::color, u"ColorMap"},     {MapKind::layerSymbol, u"LayerSymbolMap"},
    {MapKind::pattern, u"PatternMap"}, {MapKind::symbol, u"SymbolMap"},
    {MapKind::text, u"TextMap"},       {MapKind::graphicsFile, u"GraphicsFileMap"},
    {MapKind::font, u"FontMap"},       {MapKind::millimeter, u"MillimeterMap"},
    {MapKind::number, u"NumberMap"},
};

// A name that isn't in the table gives a colour map, the same kind that a new map has.
MapKind mapKindNamed(TextView name) {
  for (const auto& type : kMapTypeNames) {
    if (type.name == name) return type.kind;
  }
  return MapKind::color;
}

TextView nameOfMapKind(MapKind kind) {
  for (const auto& type : kMapTypeNames) {
    if (type.kind == kind) return type.name;
  }
  return {};
}

// "3,Late" is a colour's number and a legend text; only three numbers are a colour.
bool startsWithColorNumber(TextView text) {
  // In "3,Late" the second item is no number, so the 3 stands alone as the value. In "255,0,0" the
  // second and third items are both numbers, so the text is left to be read as one colour.
  if (!KlBATool::beginsWithDigit(text)) return false;
  const auto isNumber = [text](int item) {
    return KlBATool::isNumericString(trim(KlBATool::getSubStringWithDefault(text, item)), false);
  };
  return !isNumber(1) || !isNumber(2);
}

RyMapStringToString::MapEntry splitMapEntry(const RyCachingAttribute::Entry& entry, MapKind kind) {
  const TextView text = entry.value;
  int position = 0;
  Text value = kind == MapKind::color && !startsWithColorNumber(text)
                   ? KlBATool::getNextColorSubString(text, position)
                   : KlBATool::getNextSubString(text, position);
  // The position can lie behind the text when no legend follows, and substr doesn't accept a start
  // beyond the end.
  const TextView legend = text.substr(std::min<std::size_t>(position, text.size()));
  return {entry.key, std::move(value), KlBANamedObject::removeEnclosingQuotes(legend)};
}

// The counterpart of splitMapEntry. A colour such as 255,0,0 is written bare, because its commas
// belong to the form in which it is read. Other values are quoted, so that a comma inside them
// doesn't end the value. An empty text gets no quotes.
Text storedValueOf(const RyMapStringToString::MapEntry& entry, MapKind kind) {
  const auto quoted = [](const Text& text) { return text.empty() ? text : u'"' + text + u'"'; };
  return (kind == MapKind::color ? entry.value : quoted(entry.value)) + u',' + quoted(entry.legend);
}

}  // namespace

RyMapStringToString::RyMapStringToString() : RyCachingAttribute(mapKeys()) {
  RyCachingAttribute::setElementSubType(static_cast<int>(MapKind::color));
}

void RyMapStringToString::setKind(MapKind kind) { setElementSubType(static_cast<int>(kind)); }

void RyMapStringToString::setElementSubType(int kind) {
  RyCachingAttribute::setElementSubType(kind);
  // The raw entries stay as they are, but they split differently under another kind, so parsed
  // entries must not outlive this.
  noteChange();
}

void RyMapStringToString::setDefaults(int kind) {
  RyCachingAttribute::setDefaults(kind == kNoSubType ? static_cast<int>(MapKind::color) : kind);
}

const RyMapStringToString::MapEntry* RyMapStringToString::getMapEntry(int index) const {
  // The parsed list has one item for each raw entry, in the same order, so this check also covers
  // the access by index below.
  if (!getEntry(index)) return nullptr;
  return &parsed_.get(revision(), [this] {
    std::vector<MapEntry> parsed;
    for (const Entry& entry : entries()) parsed.push_back(splitMapEntry(entry, getKind()));
    return parsed;
  })[index];
}

bool RyMapStringToString::setMapEntry(int index, const MapEntry& entry) {
  const Text value = storedValueOf(entry, getKind());
  // When there is no entry to replace, the new one goes through addEntry, so it needn't end up at
  // the given index.
  return setEntry(index, {entry.key, value}) || addEntry(entry.key, value) != kNotDone;
}

// Tries it out: a map of the same kind writes the entry as text, a second file is made from that
// text, and the entry read from there must equal the given one in key, value and legend.
bool RyMapStringToString::canHold(const MapEntry& entry) const {
  constexpr TextView kSection = u"Map";
  RyMapStringToString probe;
  probe.setName(kSection);
  probe.setKind(getKind());
  probe.setMapEntry(0, entry);
  KlBAIniFile written = KlBAIniFile::scratch();
  probe.writeSettings(written, kSection, true);
  KlBAIniFile saved = KlBAIniFile::scratch(written.getContents());
  probe.readSettings(saved, kSection);
  return probe.getMapEntry(0) && *probe.getMapEntry(0) == entry;
}

// Of the elements only filters stand in entries.
void RyMapStringToString::handleRefElementUsage(KlBAElementUsageDescriptor& descriptor) {
  RyCachingAttribute::handleRefElementUsage(descriptor);
  if (descriptor.elementType != ElementType::filter) return;
  for (int index = 0; getEntry(index) && !isAnswered(descriptor); ++index) {
    Entry entry = *getEntry(index);
    const TextView key = trimLeft(entry.key);
    if (!key.starts_with(kFilterEntryMark)) continue;
    Text filter(key.substr(kFilterEntryMark.size()));
    // The key is put together again only where the usage has changed the name. Blanks in front of
    // the mark are lost then.
    if (!handleUsageOfName(descriptor, filter)) continue;
    entry.key = Text(kFilterEntryMark) + filter;
    setEntry(index, std::move(entry));
  }
}

void RyMapStringToString::readExtras(KlBAIniFile& ini) {
  RyCachingAttribute::readExtras(ini);
  // Without a type in the file the map keeps the kind that it has.
  if (const Text type = ini.readString(u"Type"); !type.empty()) setKind(mapKindNamed(type));
}

void RyMapStringToString::writeExtras(KlBAIniFile& ini) const {
  RyCachingAttribute::writeExtras(ini);
  ini.writeString(u"Type", nameOfMapKind(getKind()));
}

}  // namespace app
