// The four classes of fields share their rows, and differ in which of them they have.
#include "app/appearance/layers/layer.h"
#include "app/appearance/maps/data_mapping.h"
#include "app/model/chart/bar_chart.h"
#include "app/settings/parameters.h"
#include "control/appearance/formats.h"
#include "control/base/date_formats.h"
#include "control/base/shown_text.h"
#include "control/data/record_binding.h"
#include "wrapper/nodes.h"

namespace gantt {

using namespace detail;

namespace {

constexpr Slots kOfField{showFormatChange};

template <class Kind, class Check = Unchecked>
constexpr auto ofSeveralSlots(Kind kind, Check check = {}) {
  return Property{kind, check, kOfField.shown(kAllSlots)};
}

void checkFieldType(ElementBinding& field, FormatFieldType type) {
  if (field.as<RyFormat>().getFieldType(field.item()) != type) {
    refuse<YcInvalidFieldTypeException>();
  }
}

// The same row, for the fields of one type only.
template <class Kind>
struct OfFieldType : Kind {
  FormatFieldType type;

  auto read(typename Kind::Bound& field) const {
    checkFieldType(field, type);
    return Kind::read(field);
  }
};

template <class Kind, class Check>
constexpr auto onlyFor(FormatFieldType type, Property<Kind, Check, Shown> row) {
  const auto check = [type, ofValue = row.check](typename Kind::Bound& field, const auto& value) {
    checkFieldType(field, type);
    ofValue(field, value);
  };
  return Property{OfFieldType<Kind>{row.kind, type}, check, row.updater};
}

constexpr auto ofText(auto row) { return onlyFor(FormatFieldType::text, row); }

// The same kind, which writes a second slot too.
template <class Kind>
struct AlsoIn : Kind {
  Slot second;

  void write(typename Kind::Bound& field, const auto& value) const {
    Kind other = *this;
    other.at.slot = second;
    Kind::write(field, value);
    other.write(field, value);
  }
};

template <class Kind, class Check>
constexpr auto alsoIn(Slot second, Property<Kind, Check, Shown> row) {
  return ofSeveralSlots(AlsoIn<Kind>{row.kind, second}, row.check);
}

// What it shows

constexpr auto kFieldType =
    Property{Accessors<FieldBinding, FormatFieldType>{
                 [](FieldBinding& field) { return field.format().getFieldType(field.item()); },
                 [](FieldBinding& field, FormatFieldType type) {
                   field.format().setFieldType(field.item(), type);
                 }},
             Unchecked{}, kOfField.shown(RyFormat::kLayoutString)};

// The slot may also name the title of a group or the number of a row, which read as no field.
struct TextSource : FieldIndex {
  bool holds(Bound& field, int index) const {
    return index == kNoField ? at.read(field).empty() || toInt(at.read(field)) == kNoField
                             : index == read(field);
  }
};

// One format may stand for all fields.
struct FieldDateFormat {
  using Bound = FieldBinding;
  Place at{RyFormat::kDateOutputFormat};

  std::string prepare(Bound& field, const std::string& text) const {
    if (text != read(field)) checkShownDates(fromUtf8(text));
    return text;
  }
  std::string read(Bound& field) const {
    return toUtf8(getDateFormatForAllFields(field.format()).value_or(at.read(field)));
  }
  void write(Bound& field, const std::string& text) const {
    RyFormat& format = field.format();
    if (const std::optional<Text> common = getDateFormatForAllFields(format)) {
      format.setItems(at.slot, std::vector(format.getNoOfFields(), *common));
    }
    at.write(field, fromUtf8(text));
  }
};

// Size and place

struct FieldAlignment {
  using Bound = FieldBinding;

  int prepare(Bound&, int alignment) const {
    checkRange(alignment >= static_cast<int>(YcFormatFieldAlignment::ycFFATopLeft) &&
               alignment <= static_cast<int>(YcFormatFieldAlignment::ycFFABottomRight));
    return alignment;
  }
  int read(Bound& field) const {
    return static_cast<int>(field.format().getAlignment(field.item()));
  }
  void write(Bound& field, int alignment) const {
    field.format().setAlignment(field.item(), NinePoint{alignment});
  }
};

// A length that is stored in 1/100 mm, and given in the unit of "FormatsMMFactor".
struct FieldMeasure {
  using Bound = FieldBinding;
  Place at;
  int (*most)(FormatUse);  // as it is stored

  static int factor(Bound& field) { return field.chart().getParameterData().getFormatsMMFactor(); }
  int prepare(Bound& field, int length) const {
    checkRange(length, 0, most(field.use()) / factor(field));
    return length;
  }
  int read(Bound& field) const { return Number{at}.read(field) / factor(field); }
  void write(Bound& field, int length) const { Number{at}.write(field, length * factor(field)); }
};

constexpr auto fieldExtent(Slot slot) {
  return kOfField.row(
      FieldMeasure{{slot}, [](FormatUse use) { return use == FormatUse::box ? 20'000 : 9'900; }});
}

constexpr auto fieldMargin(Slot slot) {
  return kOfField.row(FieldMeasure{{slot}, [](FormatUse) { return 999; }});
}

// The least or the most lines of a text. Each takes the other along.
struct LineLimit {
  using Bound = FieldBinding;
  static constexpr Number kLeast{{RyFormat::kFieldNoOfLines}};
  static constexpr Number kMost{{RyFormat::kFieldMaxNoOfLines}};
  bool isLeast;

  int prepare(Bound& field, int count) const {
    const FormatUse use = field.use();
    checkRange(count, 0, use == FormatUse::table ? 25 : use == FormatUse::box ? 20 : 9);
    return count;
  }
  int read(Bound& field) const { return (isLeast ? kLeast : kMost).read(field); }
  void write(Bound& field, int count) const {
    if (isLeast || count < kLeast.read(field)) kLeast.write(field, count);
    if (!isLeast || count > kMost.read(field)) kMost.write(field, count);
  }
};

constexpr auto kLeastLines = ofText(ofSeveralSlots(LineLimit{true}));
constexpr auto kMostLines = ofText(ofSeveralSlots(LineLimit{false}));

// Any other way of dealing with a long text reads as false too.
struct TextSuppression {
  using Bound = FieldBinding;
  Place at{RyFormat::kFieldWrapMode};

  static int modeOf(bool suppressed) {
    return static_cast<int>(suppressed ? CutMode::reduceFontAndSuppress : kUsualCutMode);
  }
  bool holds(Bound& field, bool suppressed) const {
    return Symbol{at}.read(field) == modeOf(suppressed);
  }
  bool read(Bound& field) const { return holds(field, true); }
  void write(Bound& field, bool suppressed) const { Symbol{at}.write(field, modeOf(suppressed)); }
};

// What data decide

constexpr Mapping kMappedFieldFont{RyFormat::kFieldFontFields, RyFormat::kFieldFontFieldMaps,
                                   MapKind::font};
constexpr Mapping kMappedFontColor{RyFormat::kForegroundColorFields,
                                   RyFormat::kForegroundColorFieldMaps, MapKind::color};
constexpr Mapping kMappedLineCount{RyFormat::kFieldNoOfLinesFields,
                                   RyFormat::kFieldNoOfLinesFieldMaps, MapKind::number};
constexpr Mapping kMappedBitmap{RyFormat::kBitmapFilenameFields, RyFormat::kMapNames,
                                MapKind::graphicsFile};
// The application's choice opens all pictures, also where a visitor has made the same before.
struct BitmapField : FieldIndex {
  static constexpr Place kOfVisitor{RyFormat::kBitmapFieldsOfVisitors};

  bool holds(Bound& field, int index) const {
    return index == read(field) && kOfVisitor.read(field).empty();
  }
  void write(Bound& field, int index) const {
    FieldIndex::write(field, index);
    kOfVisitor.write(field, {});
  }
};

constexpr Mapping kMappedFieldPattern{RyFormat::kFieldFillPatternFields,
                                      RyFormat::kFieldFillPatternFieldMaps, MapKind::pattern};
constexpr Mapping kMappedFieldColor{RyFormat::kFieldColorFields, RyFormat::kFieldColorFieldMaps,
                                    MapKind::color};
constexpr Mapping kMappedFieldArea{RyFormat::kFieldPatternBackgroundColorFields,
                                   RyFormat::kFieldPatternBackgroundColorFieldMaps, MapKind::color};

// For GANTT_MAPPED.
constexpr struct {
  constexpr auto mapName(Mapping mapping) const { return ofText(kOfField.mapName(mapping)); }
  constexpr auto dataField(Slot slot) const { return ofText(kOfField.dataField(slot)); }
} kOfTextField;

// A field without a colour of its own shows that of all fields, and reads so.
struct FieldColor : ColorValue {
  Slot ofAllFields;

  Argb read(Bound& field) const {
    const Text common = field.object().getString(ofAllFields);
    return common.empty() || !at.read(field).empty() ? ColorValue::read(field)
                                                     : valueOf(field, common);
  }
};

constexpr auto fillColor(Slot slot) {
  return kOfField.row(FieldColor{{.at{slot}, .alpha = ColorValue::kept}, RyFormat::kAllFieldColor});
}

constexpr auto kTextColor =
    ofText(kOfField.row(FieldColor{{.at{RyFormat::kForegroundColor}, .ifEmpty = ColorValue::kBlack},
                                   RyFormat::kAllForegroundColor}));
constexpr auto kFieldColor = fillColor(RyFormat::kFieldColors);
constexpr auto kFieldPattern = kOfField.fillPattern(RyFormat::kFieldFillPatterns);

constexpr auto kConstantText = kOfField.row(ShownText{{{RyFormat::kFieldTexts}}});

int indexOfField(const Handle& field) {
  const auto* const binding = static_cast<const FieldBinding*>(Access::of(field).get());
  if (binding && binding->hasControl() && !binding->identity()) return PartPositions::kRemoved;
  return call(field, [](FieldBinding& it) { return it.item(); });
}

void setFieldType(const Handle& field, YcFormatFieldType type) {
  call(field, [&](FieldBinding& it) {
    checkRange(type == YcFormatFieldType::ycFFTText || type == YcFormatFieldType::ycFFTGraphics);
    setProperty(kFieldType, it, type);
  });
}

}  // namespace

#define GANTT_FIELD(Class)                                                                   \
  std::string Class::FormatName() const { return getElementName(*this); }                    \
  int Class::Index() const { return indexOfField(*this); }                                   \
  GANTT_PROPERTY(Class, Alignment, YcFormatFieldAlignment, ofSeveralSlots(FieldAlignment{})) \
  GANTT_PROPERTY(Class, TextFont, gantt::TextFont,                                           \
                 ofText(kOfField.font(RyFormat::kFieldFonts, RyFormat::kFieldFontsBodies,    \
                                      RyFormat::kFieldFontsSizes)))                          \
  GANTT_PROPERTY(Class, TextFontColor, Argb, kTextColor)

#define GANTT_FIELD_TEXT(Class)                                                        \
  GANTT_PROPERTY(Class, TextDataFieldIndex, int,                                       \
                 kOfField.row(TextSource{{{RyFormat::kFields}, FieldIndex::refused}})) \
  GANTT_PROPERTY(Class, ConstantText, std::string, kConstantText)                      \
  GANTT_MAPPED(Class, TextFont, kOfTextField, kMappedFieldFont)                        \
  GANTT_MAPPED(Class, TextFontColor, kOfTextField, kMappedFontColor)

#define GANTT_FIELD_OF_EITHER_TYPE(Class)                                                          \
  GANTT_READ_ONLY(Class, Type, YcFormatFieldType, kFieldType)                                      \
  void Class::SetType(YcFormatFieldType type) const { setFieldType(*this, type); }                 \
  GANTT_PROPERTY(Class, GraphicsHeight, int,                                                       \
                 onlyFor(FormatFieldType::symbol,                                                  \
                         alsoIn(RyFormat::kMinFieldHeight, fieldExtent(RyFormat::kObjectHeight)))) \
  GANTT_PROPERTY(Class, MinimumTextLineCount, int, kLeastLines)                                    \
  GANTT_PROPERTY(Class, MaximumTextLineCount, int, kMostLines)

#define GANTT_FIELD_MARGINS(Class)                                                  \
  GANTT_PROPERTY(Class, LeftMargin, int, fieldMargin(RyFormat::kLeftFieldMargin))   \
  GANTT_PROPERTY(Class, RightMargin, int, fieldMargin(RyFormat::kRightFieldMargin)) \
  GANTT_PROPERTY(Class, TopMargin, int, fieldMargin(RyFormat::kTopFieldMargin))     \
  GANTT_PROPERTY(Class, BottomMargin, int, fieldMargin(RyFormat::kBottomFieldMargin))

#define GANTT_FIELD_FILL(Class)                                                \
  GANTT_PROPERTY(Class, BackgroundColor, Argb,                                 \
                 alsoIn(RyFormat::kFieldPatternBackgroundColors, kFieldColor)) \
  GANTT_PROPERTY(Class, PatternColorAsARGB, Argb, kFieldColor)                 \
  GANTT_PROPERTY(Class, PatternBackgroundColorAsARGB, Argb,                    \
                 fillColor(RyFormat::kFieldPatternBackgroundColors))           \
  GANTT_PROPERTY(Class, PatternEx, YcFillPattern, kFieldPattern)               \
  GANTT_PROPERTY(Class, Pattern, YcFillPatternSingleColored, kFieldPattern)

#define GANTT_FIELD_MAPPED_FILL(Class)                                                             \
  GANTT_PROPERTY(Class, BackgroundColorMapName, std::string,                                       \
                 alsoIn(kMappedFieldArea.map, kOfField.mapName(kMappedFieldColor)))                \
  GANTT_PROPERTY(Class, BackgroundColorDataFieldIndex, int,                                        \
                 alsoIn(kMappedFieldArea.field,                                                    \
                        kOfField.row(FieldIndex{{kMappedFieldColor.field}, FieldIndex::refused}))) \
  GANTT_MAPPED(Class, PatternColor, kOfField, kMappedFieldColor)                                   \
  GANTT_MAPPED(Class, PatternBackgroundColor, kOfField, kMappedFieldArea)                          \
  GANTT_MAPPED(Class, PatternEx, kOfField, kMappedFieldPattern)

GANTT_FIELD(YcBoxFormatField)
GANTT_FIELD_OF_EITHER_TYPE(YcBoxFormatField)
GANTT_FIELD_FILL(YcBoxFormatField)
GANTT_PROPERTY(YcBoxFormatField, MinimumWidth, int, fieldExtent(RyFormat::kMinFieldWidth))

GANTT_FIELD(YcLineFormatField)
GANTT_FIELD_TEXT(YcLineFormatField)
GANTT_FIELD_FILL(YcLineFormatField)
GANTT_FIELD_MAPPED_FILL(YcLineFormatField)
GANTT_PROPERTY(YcLineFormatField, TextLineCount, int, kLeastLines)
GANTT_PROPERTY(YcLineFormatField, DateOutputFormat, std::string,
               ofText(kOfField.row(FieldDateFormat{})))

GANTT_FIELD(YcTableFormatField)
GANTT_FIELD_TEXT(YcTableFormatField)
GANTT_FIELD_OF_EITHER_TYPE(YcTableFormatField)
GANTT_FIELD_MARGINS(YcTableFormatField)
GANTT_FIELD_FILL(YcTableFormatField)
GANTT_FIELD_MAPPED_FILL(YcTableFormatField)
GANTT_PROPERTY(YcTableFormatField, GraphicsFileName, std::string,
               kOfField.text(RyFormat::kNewBitmapFilenames))
GANTT_PROPERTY(YcTableFormatField, GraphicsFileNameMapName, std::string,
               kOfField.mapName(kMappedBitmap))
GANTT_PROPERTY(YcTableFormatField, GraphicsFileNameDataFieldIndex, int,
               kOfField.row(BitmapField{{{kMappedBitmap.field}}}))
GANTT_PROPERTY(YcTableFormatField, TextAndGraphicsCombined, bool,
               kOfField.yesNo(RyFormat::kFieldCombifield))
GANTT_PROPERTY(YcTableFormatField, MultiState, bool, kOfField.yesNo(RyFormat::kFieldMultiStates))

GANTT_FIELD(YcLayerFormatField)
GANTT_FIELD_TEXT(YcLayerFormatField)
GANTT_FIELD_MARGINS(YcLayerFormatField)
GANTT_PROPERTY(YcLayerFormatField, MinimumWidth, int, fieldExtent(RyFormat::kMinFieldWidth))
GANTT_PROPERTY(YcLayerFormatField, TextLineCount, int,
               ofText(kOfField.row(Number{{RyFormat::kFieldNoOfLines}}, Range{0, 9})))
GANTT_MAPPED(YcLayerFormatField, TextLineCount, kOfTextField, kMappedLineCount)
GANTT_PROPERTY(YcLayerFormatField, Priority, int, ofText(kOfField.number(RyFormat::kFieldPriority)))
GANTT_PROPERTY(YcLayerFormatField, TruncatedTextSuppressed, bool,
               ofText(kOfField.row(TextSuppression{})))

int YcLayerFormatField::CalculateLineCount(const YcNode& node) const {
  if (Index() == PartPositions::kRemoved) return -1;
  return call(*this, [&](FieldBinding& field) {
    checkFieldType(field, FormatFieldType::text);
    RyFormat& format = field.format();
    const GfNode* const bar = barOf(node, field.control());
    if (!bar || !format.getGfFormat()) return -1;
    return modifyGfFormatDataDepending(field.chart().context(), format, format.engine(), bar)
        ->field(getFieldNameByIndex(field.item()))
        .get(FieldAttr::linesNeeded, bar);
  });
}

}  // namespace gantt
