/*
 * Rewrites one layer section of an older configuration in place. The symbol is converted first,
 * then the keys of label and look move to sections of their own, and last the field indices of the
 * look are corrected. The current section of the ini object is shared state: reads and writes go
 * to the one set last, so each step depends on where the step before has left it.
 */
#include "app/appearance/layers/old_layers.h"

#include "app/appearance/formats/formats_highlights.h"
#include "app/appearance/layers/layer.h"
#include "app/appearance/maps/data_mapping.h"
#include "app/appearance/maps/map_handler.h"
#include "app/base/configuration/ini_file.h"
#include "app/base/texts/number_text.h"

namespace app {
namespace {

constexpr int kLastOldSymbol = 42;
constexpr int kFirstPresentSymbol = 101000;

// Keys to delete from the layer's section once they are copied. Other keys of the part are copied
// too, but stay in the layer as well.
constexpr Slot kFormatSlotsInLayer[] = {RyFormat::kLayoutString, RyFormat::kFieldFonts,
                                        RyFormat::kFieldFontsBodies, RyFormat::kFieldFontsSizes,
                                        RyFormat::kFieldHorAlignments};
constexpr Slot kHighlightSlotsInLayer[] = {RyHighlight::k3DEffect,
                                           RyHighlight::kBackgroundColor,
                                           RyHighlight::kPatternBackground,
                                           RyHighlight::kFillPattern,
                                           RyHighlight::kLineThickness,
                                           RyHighlight::kPatternBackgroundField,
                                           RyHighlight::kBackgroundColorField,
                                           RyHighlight::kFillPatternField,
                                           RyHighlight::kFillPatternFieldMap};

// Symbols that point sideways used to stand beside their date.
int offsetOfOldSymbol(int symbol) {
  // The result is a horizontal offset in percent: 3 gives -50, 38 gives 50, and 2 gives 0, for
  // which no key is written.
  if (symbol == 3 || symbol == 5 || symbol == 35 || symbol == 37) return -50;
  return symbol == 6 || symbol == 38 ? 50 : 0;
}

void convertSymbol(KlBAIniFile& ini, const KeyTable& keys) {
  const auto keyOf = [&keys](Slot slot) { return keys.find(slot)->name; };
  const TextView symbolKey = keyOf(RyLayerBase::kSymbol);
  const Text text(trimLeft(ini.readString(symbolKey)));
  if (text.empty()) return;

  int symbol = toInt(text);
  // A text that is no number names a picture file. The number read from it above is then replaced.
  if (!KlBATool::isNumericString(text, false)) {
    ini.writeString(keyOf(RyLayerBase::kGraphicsFilename), withoutFilePrefix(text));
    symbol = kGraphicsSymbol;
  } else if (symbol >= 0 && symbol <= kLastOldSymbol) {
    if (const int offset = offsetOfOldSymbol(symbol)) {
      ini.writeInt(keyOf(RyLayerBase::kHorOffsetPercent), offset);
    }
    // Old 3 becomes 101003. That lies outside the old range, so a second run leaves it as it is.
    symbol += kFirstPresentSymbol;
  }
  ini.writeInt(symbolKey, symbol);
}

// The part gets all keys that it has, and the layer loses those that were its part's.
void moveIntoOwnSection(KlBAIniFile& ini, TextView layerSection, const RyAttribute& part,
                        TextView partSection, std::span<const Slot> moved, TextView olderKey = {}) {
  // A section that exists already holds the part's values, and copying would overwrite them.
  if (ini.existsSection(partSection)) return;
  const KeyTable& keys = part.getKeyTable();
  const auto copy = [&](TextView from, TextView to) {
    ini.setSection(layerSection);
    const Text value = ini.readString(from);
    ini.setSection(partSection);
    // A value missing in the layer leaves no empty key in the new section.
    ini.writeString(to, value, KlBAIniFile::EmptyValue::deletesKey);
  };
  copy(u"Name", keys.nameKey());
  copy(olderKey, olderKey);
  for (const Key& key : keys.keys())
    if (part.isOfVariant(key)) copy(key.name, key.name);
  // The copying has left the part's section current, and the keys to delete are in the layer's.
  ini.setSection(layerSection);
  for (const Slot slot : moved) ini.deleteKey(keys.at(slot).name);
}

void fixFieldsOfHighlight(KlBAIniFile& ini, const KeyTable& keys,
                          const RyFormatsHighlights& formats) {
  for (const Slot slot : {RyHighlight::kPatternBackgroundField, RyHighlight::kBackgroundColorField,
                          RyHighlight::kFillPatternField}) {
    const TextView key = keys.find(slot)->name;
    int field = ini.readInt(key, -1);
    // The index is written back just when it had to be corrected.
    if (fixDataFieldIndex(formats, field)) ini.writeInt(key, field);
  }
}

}  // namespace

void convertOldLayer(KlBAIniFile& ini, TextView section, const RyFormatsHighlights& formats) {
  // Serves for its key tables and parts alone; nothing is read into it.
  RyLayerBase layer;
  ini.setSection(section);
  if (ini.readString(layer.getKeyTable().nameKey()).empty()) return;

  convertSymbol(ini, layer.getKeyTable());
  moveIntoOwnSection(ini, section, layer.getRyFormat(), RyLayerBase::formatSectionOf(section),
                     kFormatSlotsInLayer, RyFormat::kOldBitmapsKey);
  const Text highlightSection = RyLayerBase::highlightSectionOf(section);
  const RyHighlight& highlight = *layer.getHighlight();
  moveIntoOwnSection(ini, section, highlight, highlightSection, kHighlightSlotsInLayer);
  // The section has to be set here, since the move ends in the layer's section, or returns early
  // without setting any. Highlights that already had their section are corrected too.
  ini.setSection(highlightSection);
  fixFieldsOfHighlight(ini, highlight.getKeyTable(), formats);
}

}  // namespace app
