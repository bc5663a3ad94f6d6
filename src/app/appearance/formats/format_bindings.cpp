// Which properties of a format's fields come from the data of each record.

#include "app/appearance/formats/format.h"
#include "app/data/field_sources.h"
#include "vocabulary/field.h"

namespace app {
namespace {

// One row ties two slots of a format together: `fields` names the slot with the data fields that
// the values are read from, `maps` the slot with the maps that turn them into `kind` for
// `attribute`.
struct BoundProperty {
  Slot fields;
  Slot maps;
  MapKind kind;
  std::int32_t attribute;
  bool onlyOfTexts = false;
};

// These rows make bindings without a field index. The field colour stands here twice with the same
// slots, so that the fill and the pattern background follow the same data; a change to one row
// needs the same change in the other.
constexpr BoundProperty kBoundForAllFields[] = {
    {RyFormat::kAllForegroundColorField, RyFormat::kAllForegroundColorFieldMap,
     MapKind::colorWithAlpha, FieldAttr::fontColor},
    {RyFormat::kAllFieldColorField, RyFormat::kAllFieldColorFieldMap, MapKind::colorWithAlpha,
     FieldAttr::fillColor},
    {RyFormat::kAllFieldColorField, RyFormat::kAllFieldColorFieldMap, MapKind::colorWithAlpha,
     FieldAttr::patternBackgroundColor},
};

// Here each slot is a list with one entry per field. The last row sets `onlyOfTexts`, so a line
// count is bound for text fields only.
constexpr BoundProperty kBoundForEachField[] = {
    {RyFormat::kFieldColorFields, RyFormat::kFieldColorFieldMaps, MapKind::colorWithAlpha,
     FieldAttr::fillColor},
    {RyFormat::kFieldPatternBackgroundColorFields, RyFormat::kFieldPatternBackgroundColorFieldMaps,
     MapKind::colorWithAlpha, FieldAttr::patternBackgroundColor},
    {RyFormat::kFieldFillPatternFields, RyFormat::kFieldFillPatternFieldMaps, MapKind::pattern,
     FieldAttr::fillPattern},
    {RyFormat::kForegroundColorFields, RyFormat::kForegroundColorFieldMaps, MapKind::colorWithAlpha,
     FieldAttr::fontColor},
    {RyFormat::kFieldFontFields, RyFormat::kFieldFontFieldMaps, MapKind::font, FieldAttr::fontName},
    {RyFormat::kFieldNoOfLinesFields, RyFormat::kFieldNoOfLinesFieldMaps, MapKind::number,
     FieldAttr::lineCount, true},
};

// A text field counts too once its `kFieldCombifield` entry is yes, so a field can show text and
// bitmap together.
bool showsBitmap(const RyFormat& format, int field) {
  const FormatFieldType type = format.getFieldType(field);
  return type == FormatFieldType::symbol ||
         (type == FormatFieldType::text &&
          format.evaluateYesNoString(RyFormat::kFieldCombifield, field));
}

// Where the map gives no file, the fixed one stays. Without that, the field's text is the file.
DataBinding bitmapBinding(const RyFormat& format, int field) {
  // An entry in `kMapNames` for this field wins over `kSymbolFieldMap`, which the fields without
  // one share.
  const bool hasOwnMap = !format.getString(RyFormat::kMapNames, field).empty();
  const bool hasFixedFile = !format.getString(RyFormat::kNewBitmapFilenames, field).empty();
  // This matters only without a fixed file, because the fixed file is tested first in the choice
  // of the source below.
  const bool isOfVisitor = format.evaluateYesNoString(RyFormat::kBitmapFieldsOfVisitors, field);
  return {.kind = MapKind::graphicsFile,
          .map = {hasOwnMap ? RyFormat::kMapNames : RyFormat::kSymbolFieldMap, field},
          .property = {FieldAttr::graphic, field},
          .source = hasFixedFile  ? DataBinding::Source::mappedField
                    : isOfVisitor ? DataBinding::Source::mappedFieldOrOpenText
                                  : DataBinding::Source::mappedFieldOrItsText};
}

}  // namespace

std::vector<DataBinding> RyFormat::collectDataBindings() const {
  std::vector<DataBinding> bindings;
  for (const BoundProperty& bound : kBoundForAllFields) {
    bindField(bindings, bound.fields,
              {.kind = bound.kind, .map = {bound.maps}, .property = {bound.attribute}});
  }

  const int count = getNoOfFields();
  for (const BoundProperty& bound : kBoundForEachField) {
    // The whole list is tested before the loop, so a property that has no data fields costs no
    // pass over the fields.
    if (getString(bound.fields).empty()) continue;
    for (int field = 0; field < count; ++field) {
      const FormatFieldType type = getFieldType(field);
      // A symbol field is passed over for the line count but still gets its colours; a filler is
      // left out in both cases.
      if (bound.onlyOfTexts ? type != FormatFieldType::text : type == FormatFieldType::filler) {
        continue;
      }
      bindField(
          bindings, bound.fields,
          {.kind = bound.kind, .map = {bound.maps, field}, .property = {bound.attribute, field}});
    }
  }

  for (int field = 0; field < count; ++field) {
    // The group title comes from no data field, so this binding is pushed directly, with an empty
    // map, and does not go through `bindField` with a slot.
    if (getString(kFields, field) == kGroupTitleSource &&
        getFieldType(field) != FormatFieldType::filler) {
      bindings.push_back({.kind = MapKind::number,
                          .map = {},
                          .property = {FieldAttr::dataField, field},
                          .source = DataBinding::Source::groupTitle});
    }
    if (showsBitmap(*this, field)) {
      bindField(bindings, kBitmapFilenameFields, bitmapBinding(*this, field));
    }
  }
  return bindings;
}

}  // namespace app
