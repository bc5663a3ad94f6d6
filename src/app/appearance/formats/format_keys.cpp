// The keys of a format, its defaults, and what older configurations need.

#include <algorithm>
#include <ranges>

#include "app/appearance/formats/format.h"
#include "app/base/configuration/ini_file.h"
#include "app/base/messenger.h"
#include "app/base/texts/resource_text.h"
#include "app/data/interface.h"
#include "app/settings/symbolic_names.h"

namespace app {
namespace {

using F = RyFormat;
using Names = YCDefineContext;

// Used both by `setDefaults` and for a configuration without a layout: one text field with number
// 0 inside the frame.
constexpr TextView kOneTextField = u"[[$00]]";

// The helpers down to `symbolByField` exist because the rows of `keyTable` differ in few members.
// Those with `ByField` in their name set `list`, which marks a slot holding one entry per field.
constexpr Key byField(Slot slot, TextView name, Key::Kind kind = Key::text) {
  return {.slot = slot, .name = name, .kind = kind, .list = true};
}
// `ifEmpty` must be given, so a row cannot leave open which number an empty entry stands for.
// `limits` may be left out; the priority uses it to state -9 to 9.
constexpr Key numberByField(Slot slot, TextView name, TextView ifEmpty, Limits limits = {}) {
  return {.slot = slot, .name = name, .list = true, .ifEmpty = ifEmpty, .limits = limits};
}

// `refersTo` marks the entries as names of maps, that is of other elements of the configuration
// and not plain text.
constexpr Key mapsByField(Slot slot, TextView name) {
  return {.slot = slot, .name = name, .refersTo = ElementType::map, .list = true};
}

// Takes the finished key by value and narrows its variants to `FormatKeys::complete`, so it can
// wrap a plain key as well as one made by `byField`.
constexpr Key notEmbedded(Key key) {
  key.variants = variantsOf(FormatKeys::complete);
  return key;
}
// The entries are symbolic names such as YC_YES, and `names` tells which set of names they belong
// to.
constexpr Key symbolByField(Slot slot, TextView name, Names names, TextView ifEmpty = {}) {
  return {.slot = slot, .name = name, .list = true, .ifEmpty = ifEmpty, .names = names};
}

// A start value is kept as the text that a configuration would hold, so that `setDefaults` can put
// numbers, symbols and lists into their slots in the same way.
struct FreshValue {
  Slot slot;
  TextView text;
};

// The quotes hold the colour together, since its own commas would otherwise look like the commas
// between the entries of a list.
constexpr TextView kQuotedWhite = u"\"RGB(255,255,255)\"";

constexpr FreshValue kFreshNodeFormat[] = {
    {F::kModificationAllowed, u"-1"},
    {F::kMinFieldWidth, u"3000"},
    {F::kFieldNoOfLines, u"1"},
    {F::kFieldHorAlignments, u"YC_CENTER"},
    {F::kFieldVerAlignments, u"YC_CENTER"},
    {F::kAllMargins, u"300"},
    {F::kAllFieldMargins, u"30"},
};

constexpr FreshValue kFreshBoxFormat[] = {
    {F::kFieldHorAlignments, u"YC_LEFT"}, {F::kFieldVerAlignments, u"YC_TOP"},
    {F::kFieldFontsSizes, u"10"},         {F::kAllFieldMargins, u"100"},
    {F::kMinFieldWidth, u"5000"},         {F::kFieldNoOfLines, u"1"},
    {F::kFieldMaxNoOfLines, u"20"},
};

// Unlike nodes and tables, links get their data field from this table, because `setDefaults` sets
// `kFields` afterwards for those two only.
constexpr FreshValue kFreshLinkFormat[] = {
    {F::kFieldHorAlignments, u"YC_LEFT"},
    {F::kFieldVerAlignments, u"YC_TOP"},
    {F::kFieldFontsSizes, u"10"},
    {F::kFields, u"-1"},
    {F::kFieldColors, u"YC_TRANSPARENT"},
    {F::kFieldPatternBackgroundColors, u"YC_TRANSPARENT"},
    {F::kFieldFillPatterns, u"YC_NO_PATTERN"},
    {F::kMinFieldWidth, u"1000"},
    {F::kFieldNoOfLines, u"1"},
};

// The field colour and the pattern background are given together. With the colour alone,
// `hasColorsOnly` would take the format for one from before there were patterns.
constexpr FreshValue kFreshTableFormat[] = {
    {F::kLeftFieldMargin, u"100"},
    {F::kRightFieldMargin, u"100"},
    {F::kTopFieldMargin, u"0"},
    {F::kBottomFieldMargin, u"0"},
    {F::kFieldColors, kQuotedWhite},
    {F::kFieldPatternBackgroundColors, kQuotedWhite},
    {F::kFieldFillPatterns, u"YC_NO_PATTERN"},
    {F::kFieldVerAlignments, u"YC_CENTER"},
};

constexpr FreshValue kFreshLineFormat[] = {
    {F::kMinFieldWidth, u"YC_OPTIMIZED"},      {F::kFieldWrapMode, u"YC_TRIM_CHARS"},
    {F::kFieldColors, kQuotedWhite},           {F::kFieldPatternBackgroundColors, kQuotedWhite},
    {F::kFieldFillPatterns, u"YC_NO_PATTERN"},
};

// The layout names twelve fields, $00 to $11, and entry n of each list belongs to field n. Field
// $07, for example, has the text "Block A", size 24, four lines and width 9800. The widths fit the
// layout: $01 and $02 stand side by side below $00, and 3800 + 3800 + 200 gives its 7800. A change
// to the layout therefore has to be carried through the lists by position.
constexpr FreshValue kFreshTitleFormat[] = {
    {F::kLayoutString,
     u"[[(($00--($01//$02)--($03//$04)--($05//$06))//$07)--($08//(($09//$10)--$11))]]"},
    {F::kFieldTexts,
     u"Block B,Line A,Line B,Line C,Line D,Line E,Line F,Block A,Block C,Line G,  ,Line H"},
    {F::kFieldFonts, u"Arial,Arial,Arial,Arial,Arial,Arial,Arial,Arial,Arial,Arial,Arial,Arial"},
    {F::kFieldFontsBodies,
     u"YC_BOLD_ITALIC,YC_ITALIC,YC_ITALIC,YC_ITALIC,YC_ITALIC,YC_ITALIC,YC_ITALIC,YC_BOLD_ITALIC,"
     u"YC_BOLD_ITALIC,YC_ITALIC,YC_ITALIC,YC_ITALIC"},
    {F::kMinFieldWidth, u"7800,3800,3800,3800,3800,3800,3800,9800,7800,6800,2800,9800"},
    {F::kFieldHorAlignments,
     u"YC_CENTER,YC_LEFT,YC_LEFT,YC_LEFT,YC_LEFT,YC_LEFT,YC_LEFT,YC_CENTER,YC_CENTER,YC_LEFT,"
     u"YC_LEFT,YC_LEFT"},
    {F::kFieldVerAlignments,
     u"YC_CENTER,YC_CENTER,YC_CENTER,YC_CENTER,YC_CENTER,YC_CENTER,YC_CENTER,YC_CENTER,YC_CENTER,"
     u"YC_CENTER,YC_CENTER,YC_CENTER"},
    {F::kFieldFontsSizes, u"16,12,12,12,12,12,12,24,16,12,12,12,8,8,8,8,8,8,8,8,8,8,8,8"},
    {F::kAllFieldMargins, u"100,100,100,100,100,100,100,100,100,100,100,100"},
    {F::kFieldNoOfLines, u"3,1,1,1,1,1,1,4,3,1,1,1"},
};

// The empty span for other uses is a signal: `setDefaults` then leaves the format as it is.
std::span<const FreshValue> freshValuesOf(ElementType use) {
  switch (use) {
    case ElementType::nodeFormat:
      return kFreshNodeFormat;
    case ElementType::boxFormat:
      return kFreshBoxFormat;
    case ElementType::linkFormat:
      return kFreshLinkFormat;
    case ElementType::tableFormat:
      return kFreshTableFormat;
    case ElementType::lineFormat:
      return kFreshLineFormat;
    case ElementType::titleFormat:
      return kFreshTitleFormat;
    default:
      return {};
  }
}

// Works on the whole list as one text, so the entries of all fields are covered without splitting
// it. The word is also found inside a longer one, so it should be distinctive.
void replaceInSlot(RyFormat& format, Slot slot, TextView word, TextView replacement) {
  format.setString(slot, replaceAll(format.getString(slot), word, replacement));
}

void completeLayoutString(RyFormat& format) {
  // An empty layout is reported and replaced by a single text field, so that the format can still
  // be used. The brackets are completed in either case, so a layout that was given without them
  // passes through the same step.
  if (format.getLayoutString().empty()) {
    KlBAMessenger::writeStatusLine(
        formatText(
            u"Format %1: the entry for 'LayoutString' is missing. The program generates one.",
            {format.getName()}),
        0, nullptr);
    format.setString(F::kLayoutString, kOneTextField);
  }
  format.setString(F::kLayoutString, completeBrackets(format.getLayoutString()));
}

// Before there were patterns, a field had one colour and was filled with it.
constexpr std::pair<Slot, Slot> kPatternBackgrounds[] = {
    {F::kFieldColors, F::kFieldPatternBackgroundColors},
    {F::kFieldColorFields, F::kFieldPatternBackgroundColorFields},
    {F::kFieldColorFieldMaps, F::kFieldPatternBackgroundColorFieldMaps}};

// Tells an old configuration by its content, as there is no version to ask: at least one of the
// three colour slots is filled and not one of the three background slots is. A single background
// entry is enough to make the answer no.
bool hasColorsOnly(const RyFormat& format) {
  const auto isGiven = [&](Slot slot) { return !format.getString(slot).empty(); };
  return std::ranges::any_of(kPatternBackgrounds | std::views::keys, isGiven) &&
         std::ranges::none_of(kPatternBackgrounds | std::views::values, isGiven);
}

void convertSolidFields(RyFormat& format) {
  // This replacement is made even when the format already has backgrounds; only the copying below
  // depends on `hasColorsOnly`.
  replaceInSlot(format, F::kFieldFillPatterns, u"YC_SOLID_PATTERN", u"YC_NO_PATTERN");
  // With the colours "A,B" and no backgrounds, the backgrounds become "A,B" as well. The data
  // fields and maps are copied along with them, so a background that depends on data changes
  // together with the colour.
  if (!hasColorsOnly(format)) return;
  for (const auto& [color, background] : kPatternBackgrounds)
    format.setString(background, format.getString(color));
}

// One list used to hold the bitmaps of symbol fields and the texts of text fields.
void convertOldBitmaps(RyFormat& format, TextView old) {
  // Either of the new lists being filled means that the configuration has been converted already,
  // and its values must not be overwritten by the old list.
  if (old.empty() || !format.getString(F::kNewBitmapFilenames).empty() ||
      !format.getString(F::kFieldTexts).empty()) {
    return;
  }
  // The old list is first taken over whole, and then the entries of text fields are moved out.
  // From "a.bmp,Hello" with a symbol field 0 and a text field 1, "a.bmp" stays as a bitmap and
  // "Hello" becomes the text of field 1.
  format.setString(F::kNewBitmapFilenames, old);
  for (int field = 0; field < format.getNoOfFields(); ++field) {
    // The entry is copied before it is cleared, since it is still needed for `kFieldTexts` two
    // lines later.
    const Text item = format.getString(F::kNewBitmapFilenames, field);
    if (item.empty() || format.getFieldType(field) != FormatFieldType::text) continue;
    format.replaceString(F::kNewBitmapFilenames, {}, field);
    format.replaceString(F::kFieldTexts, item, field);
  }
}

// Unless told otherwise, a symbol field takes the name of its bitmap from its own data field.
void completeBitmapFields(RyFormat& format) {
  // Any entry counts as being told otherwise, also one for a single field; the list is then left
  // entirely as it was given.
  if (!format.getString(F::kBitmapFilenameFields).empty()) return;
  // The slot must hold something before single entries are replaced, and fields that are not
  // symbols should not name a data field here.
  format.setInt(F::kBitmapFilenameFields, kNoField);
  for (int field = 0; field < format.getNoOfFields(); ++field) {
    if (format.getFieldType(field) != FormatFieldType::symbol) continue;
    format.replaceString(F::kBitmapFilenameFields, format.getString(F::kFields, field), field);
  }
}

}  // namespace

const KeyTable& RyFormat::keyTable() {
  // The rows are static because the key table built from them lives until the program ends. A row
  // states the slot, the name in the configuration and how an empty entry is read:
  // `FieldNoOfLines`, for instance, counts as 1 when empty, and `FieldFontsBodies` as YC_REGULAR.
  // `LayoutString` alone is marked with `keepsEmpty`.
  static constexpr Key kKeys[] = {
      {.slot = kLayoutString, .name = u"LayoutString", .keepsEmpty = true},
      numberByField(kFieldNoOfLines, u"FieldNoOfLines", u"1"),
      byField(kFieldNoOfLinesFields, u"FieldNoOfLinesFields", Key::dataField),
      mapsByField(kFieldNoOfLinesFieldMaps, u"FieldNoOfLinesFieldMaps"),
      numberByField(kFieldMaxNoOfLines, u"FieldMaxNoOfLines", u"1"),
      byField(kForegroundColor, u"ForegroundColor", Key::color),
      byField(kForegroundColorFields, u"ForegroundColorFields", Key::dataField),
      mapsByField(kForegroundColorFieldMaps, u"ForegroundColorFieldMaps"),
      byField(kMinFieldWidth, u"MinFieldWidth"),
      byField(kMinFieldHeight, u"MinFieldHeight"),
      byField(kFields, u"Fields", Key::dataField),
      byField(kFieldFonts, u"FieldFonts"),
      byField(kFieldFontFields, u"FieldFontFields", Key::dataField),
      mapsByField(kFieldFontFieldMaps, u"FieldFontFieldMaps"),
      symbolByField(kFieldFontsBodies, u"FieldFontsBodies", Names::fontStyle, u"YC_REGULAR"),
      byField(kFieldFontsSizes, u"FieldFontsSizes"),
      byField(kFieldFontsMinSizes, u"FieldFontsMinSizes"),
      byField(kFieldRotationAngles, u"FieldRotationAngles"),
      symbolByField(kFieldAutoWraps, u"FieldAutoWraps", Names::yesNo, u"YC_YES"),
      byField(kFieldLineSpacingPercentages, u"FieldLineSpacingPercentages"),
      byField(kFieldHorAlignments, u"FieldHorAlignments"),
      byField(kFieldVerAlignments, u"FieldVerAlignments"),
      {kTextHeight, u"TextHeight"},
      {kTextLength, u"TextLength"},
      {kAllForegroundColor, u"AllForegroundColor"},
      {kAllForegroundColorField, u"AllForegroundColorField", Key::dataField},
      {kAllForegroundColorFieldMap, u"AllForegroundColorFieldMap", Key::text, ElementType::map},
      byField(kLeftFieldMargin, u"LeftFieldMargin"),
      byField(kRightFieldMargin, u"RightFieldMargin"),
      byField(kTopFieldMargin, u"TopFieldMargin"),
      byField(kBottomFieldMargin, u"BottomFieldMargin"),
      {kAllMargins, u"AllMargins"},
      {kAllFieldMargins, u"AllFieldMargins"},
      {kSymbolFieldMap, u"SymbolFieldMap", Key::text, ElementType::map},
      byField(kObjectWidth, u"ObjectWidth"),
      byField(kObjectHeight, u"ObjectHeight"),
      byField(kFieldColors, u"FieldColors", Key::color),
      byField(kFieldColorFields, u"FieldColorFields", Key::dataField),
      mapsByField(kFieldColorFieldMaps, u"FieldColorFieldMaps"),
      byField(kFieldPatternBackgroundColors, u"FieldPatternBackgroundColors", Key::color),
      byField(kFieldPatternBackgroundColorFields, u"FieldPatternBackgroundColorFields",
              Key::dataField),
      mapsByField(kFieldPatternBackgroundColorFieldMaps, u"FieldPatternBackgroundColorFieldMaps"),
      symbolByField(kFieldFillPatterns, u"FieldFillPatterns", Names::fillPattern, u"YC_NO_PATTERN"),
      byField(kFieldFillPatternFields, u"FieldFillPatternFields", Key::dataField),
      mapsByField(kFieldFillPatternFieldMaps, u"FieldFillPatternFieldMaps"),
      byField(kFieldPageVarIndices, u"FieldPageVarIndices"),
      byField(kNewBitmapFilenames, u"NewBitmapFilenames"),
      byField(kBitmapFilenameFields, u"BitmapFilenameFields", Key::dataField),
      byField(kBitmapFieldsOfVisitors, u"BitmapFieldsOfVisitors"),
      mapsByField(kMapNames, u"MapNames"),
      numberByField(kFieldPriority, u"FieldPriority", u"0", {-9, 9}),
      symbolByField(kFieldWrapMode, u"FieldWrapMode", Names::textOverflow),
      byField(kFieldCombifield, u"FieldCombifield"),
      byField(kFieldTexts, u"FieldTexts"),
      symbolByField(kFieldMultiStates, u"FieldMultiStates", Names::yesNo),
      notEmbedded({kModificationAllowed, u"ModificationAllowed"}),
      notEmbedded({kCollapseField, u"CollapseField"}),
      notEmbedded({kIndentField, u"IndentField"}),
      notEmbedded({kIndentWidth, u"IndentWidth"}),
      notEmbedded({kTextLengthLimitation, u"TextLengthLimitation"}),
      notEmbedded({kAllFieldColor, u"AllFieldColor"}),
      notEmbedded({kAllFieldColorField, u"AllFieldColorField", Key::dataField}),
      notEmbedded({kAllFieldColorFieldMap, u"AllFieldColorFieldMap", Key::text, ElementType::map}),
      notEmbedded({kNoOfTableColumns, u"NoOfTableColumns"}),
      notEmbedded(byField(kDateOutputFormat, u"DateOutputFormat")),
      byField(kFieldTableColumns, {}),
      numberByField(kFieldSpans, {}, u"1"),
      byField(kCollapseMarks, {}),
      byField(kIndentMarks, {}),
      notEmbedded({kFieldsSeparated, u"FieldsSeparated"}),
      {.slot = kColumnWidths, .list = true},
      {kTableWidth},
      {kTreeViewStyle},
      {kTreeViewColumnManually},
  };
  // Built at the first call and deliberately not destroyed, so the reference stays valid even for
  // code that runs while static objects are being torn down.
  static const KeyTable& table = *new KeyTable(kKeys, {.nameKey = u"FormatName"});
  return table;
}

// Fills a new format in three layers, each of which may overwrite the one before: common values,
// the table for the use, and the data field for nodes and tables.
void RyFormat::setDefaults(ElementType use) {
  const std::span<const FreshValue> values = freshValuesOf(use);
  // A use without a table returns before the common values are set, so such a format is not
  // changed at all.
  if (values.empty()) return;
  // This has to come before the loop, because the title format brings its own layout and would
  // otherwise lose it.
  setString(kLayoutString, kOneTextField);
  setInt(kBitmapFilenameFields, kNoField);
  for (const auto& [slot, text] : values) setString(slot, text);
  // Nodes and tables start by showing the identification of their record. Its index has to be
  // asked from the interface, so it cannot stand in a constant table; without an interface the
  // field stays unbound.
  if (use == ElementType::nodeFormat || use == ElementType::tableFormat) {
    setInt(kFields, interface_ ? interface_->getEncryptedYcDCEntry(PseudoField::id) : kNoField);
  }
}

// Brings a format that has just been read into today's form. The order counts: the layout is
// completed first, as it names the fields that the bitmap steps walk over.
void RyFormat::readExtras(KlBAIniFile& ini) {
  // The present kind is handed over as well, as the value to keep when the entry gives none.
  setKind(RyDefineMapper::getValue(ini.readString(u"Type"), getKind()));
  completeLayoutString(*this);
  // The placeholder stands for a field whose index only the interface knows. If that index is 57,
  // "BAR_GROUP_LEVEL,-1" becomes "57,-1". Without an interface the word stays in the list.
  if (interface_) {
    replaceInSlot(*this, kFieldColorFields, u"BAR_GROUP_LEVEL",
                  toText(interface_->getAdditionalFieldIndex(AdditionalField::groupingLevel)));
  }
  // Runs after the placeholder has been replaced, because it may copy `kFieldColorFields` to the
  // backgrounds, and the copy would otherwise still hold the word.
  convertSolidFields(*this);
  // A text height, a text length or a section name beginning with "Layer" is enough to make the
  // format one of a label. Its optimized widths are then turned into the fixed 3000; widths given
  // as numbers stay.
  const bool isLabel = !getString(kTextHeight).empty() || !getString(kTextLength).empty() ||
                       ini.getSection().starts_with(u"Layer");
  if (isLabel) replaceInSlot(*this, kMinFieldWidth, u"YC_OPTIMIZED", u"3000");
  convertOldBitmaps(*this, ini.readString(kOldBitmapsKey));
  completeBitmapFields(*this);
}

// Writes to the file only and leaves the format unchanged. The transparent background is the
// counterpart of `convertSolidFields`: without it, a format with colours only would look old at
// the next reading, and its colours would be copied to the backgrounds.
void RyFormat::writeExtras(KlBAIniFile& ini) const {
  // The old list would bring texts back that have been emptied since.
  ini.deleteKey(kOldBitmapsKey);
  // A pattern without a background stays one.
  if (hasColorsOnly(*this)) ini.writeString(u"FieldPatternBackgroundColors", u"YC_TRANSPARENT");
}

}  // namespace app
