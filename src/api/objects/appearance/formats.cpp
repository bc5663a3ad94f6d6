/*
 * Creates formats and serves their attributes to callers. The rows of kFormatRows read or write
 * the format, one part of its frame style, or a member of a table or layer format. ycSetFmtAttr
 * records the state of the format in a FormatChange, runs the row and then lets finish() bring the
 * chart up to date. Rows with the effect kFormatRelayout only mark the format; the layout itself
 * is requested in finish(), unless the format suspends it.
 */
#include "api/commands/object_kind.h"
#include "api/objects/appearance/format_changes.h"
#include "engine/formats/partition.h"
#include "engine/formats/table_format.h"
#include "engine/layers/layer_format.h"

namespace api {
namespace {

constexpr ObjectKind kFormatKind{
    .make = [](YcClient& client, KlObject&, int32_t kind) -> Ref<KlObject> {
      switch (FormatKind{kind}) {
        case FormatKind::node:
          return make<YcNodeFormat>(&client.system());
        case FormatKind::box:
          return make<YcBoxFormat>(&client.system());
        case FormatKind::table:
          return make<YcTableFormat>(&client.system());
        case FormatKind::layer:
          return make<YcLayerFormat>(&client.system());
      }
      // A number that is none of the four kinds gets here, and null stands for a creation that
      // failed with createError.
      return nullptr;
    },
    .includes = is<YcFormat>,
    .createError = Result::wrongFormatKind,
    .kindOf =
        [](const KlObject& format) {
          // The cast is unchecked and relies on includes having admitted the object as a YcFormat.
          return static_cast<int32_t>(static_cast<const YcFormat&>(format).getKind());
        },
};

// The effect of a row whose setter does not lay the format out itself.
constexpr uint32_t kFormatRelayout = 1;

// Changes one side and hands all four back, since setMargins takes the whole set. The setter
// starts from getOwnMargins, while reading answers getMargins, so a difference between the two is
// not written into the format's own margins.
template <Side side>
constexpr Attribute formatMargin(const auto& name) {
  return value(
      name,
      [](YcFormat& format, int32_t width) {
        Sides<int32_t> margins = format.getOwnMargins();
        margins[side] = width;
        format.setMargins(margins);
      },
      [](YcFormat& format) { return format.getMargins()[side]; });
}

// Reads or writes one member of the frame style. The setter changes a copy and passes it whole to
// setFrameStyle, so the other members keep their values. The type of the caller's value follows
// from the member.
template <auto part>
constexpr Attribute frameStyle(const auto& name) {
  using Value = std::remove_cvref_t<decltype(FrameStyle{}.*part)>;
  return value(
      name,
      [](YcFormat& format, Value value) {
        FrameStyle style = format.getFrameStyle();
        style.*part = value;
        format.setFrameStyle(style);
      },
      [](YcFormat& format) { return format.getFrameStyle().*part; });
}

// Sets the pile offset along with the form: 600 for a hexagon, the default for any other form. An
// offset set before is replaced, so a caller who wants another one has to set pileOffset after
// shadowForm.
void setShadowForm(YcFormat& format, ShadowForm form) {
  constexpr int16_t hexagonOffset = 600;
  FrameStyle style = format.getFrameStyle();
  style.shadowForm = form;
  style.pileOffset = form == ShadowForm::hexagon ? hexagonOffset : FrameStyle::defaultPileOffset;
  format.setFrameStyle(style);
}

// An empty text is stored as a title too. Reading answers an empty text both for that and for a
// style without a title.
void setTitle(YcFormat& format, std::u16string_view title) {
  FrameStyle style = format.getFrameStyle();
  style.title = title;
  format.setFrameStyle(style);
}

// Answers the name of the first or the next field. The format itself keeps the place of the walk,
// so firstFieldName has to come before nextFieldName. A format with no fields is refused, while
// the end of a walk gives an empty text.
template <bool first>
std::u16string_view walkFields(YcFormat& format) {
  if (format.getFieldList().empty()) refuse(first ? Result::noFirstField : Result::noNextField);
  const YcFmtLeaf* const field = first ? format.getFirstField() : format.getNextField();
  return field ? field->getName().view() : u"";
}

std::u16string_view columnName(std::u16string_view text) {
  if (text.empty()) refuse(Result::emptyText);
  return text;
}

// Calls one method of the table format with the checked name. The pack holds a flag for
// insertTableField alone: false for insertColumn, true for pasteColumn. The other methods get
// nothing but the name.
template <auto edit, bool... usePrototype>
auto editColumn(YcTableFormat& format, std::u16string_view name) {
  return (format.*edit)(columnName(name), usePrototype...);
}

// The values of in<> go in pairs of first and last, so the two hexagon entries of frameShape are a
// range of one. A member written directly, such as portsAtFrame, runs no setter that could ask for
// a layout, so its row does so with then(kFormatRelayout).
constexpr AttributeRows kFormatRows = attributes({
    gets<&YcFormat::getKind>(FormatAttr::kind),
    value<&YcFormat::setLayoutDef, &YcFormat::getLayoutDef>(FormatAttr::layoutDefinition),
    sets(FormatAttr::separationLines,
         [](YcFormat& format, SeparationLines lines) {
           // Only the value all turns the lines on; any other turns them off.
           format.setAllSeparationLines(lines == SeparationLines::all);
         }),
    gets(FormatAttr::fieldCount,
         [](YcFormat& format) { return int(format.getFieldList().size()); }),
    gets<walkFields<true>>(FormatAttr::firstFieldName),
    gets<walkFields<false>>(FormatAttr::nextFieldName),
    sets(FormatAttr::suspendLayout,
         [](YcFormat& format, bool on) { on ? format.suspendLayout() : format.resumeLayout(); }),

    formatMargin<Side::top>(FormatAttr::topMargin),
    formatMargin<Side::left>(FormatAttr::leftMargin),
    formatMargin<Side::right>(FormatAttr::rightMargin),
    formatMargin<Side::bottom>(FormatAttr::bottomMargin),
    sets(FormatAttr::allMargins,
         [](YcFormat& format, int32_t width) {
           format.setMargins({width, width, width, width});
         }),
    gets<&YcFormat::getTotalWidth>(FormatAttr::totalWidth),
    gets<&YcFormat::getTotalHeight>(FormatAttr::totalHeight),

    value<&YcFormat::setShapeType, &YcFormat::getShapeType>(FormatAttr::frameShape)
        .in<FrameShape::none, FrameShape::oval, FrameShape::hexagon, FrameShape::hexagon,
            FrameShape::parallelogram, FrameShape::triangleUp, FrameShape::arrowLeft,
            FrameShape::rhombus>(),
    frameStyle<&FrameStyle::lineThickness>(FormatAttr::lineThickness),
    frameStyle<&FrameStyle::doubleFrame>(FormatAttr::doubleFrame),
    frameStyle<&FrameStyle::innerFrame>(FormatAttr::innerFrame),
    frameStyle<&FrameStyle::effect3D>(FormatAttr::effect3D),
    frameStyle<&FrameStyle::shadow>(FormatAttr::shadow),
    frameStyle<&FrameStyle::shadowColor>(FormatAttr::shadowColor),
    value<setShadowForm, +[](YcFormat& format) { return format.getFrameStyle().shadowForm; }>(
        FormatAttr::shadowForm)
        .oneOf<ShadowForm::asFrame, ShadowForm::hexagon>(),
    frameStyle<&FrameStyle::pileDepth>(FormatAttr::pileDepth),
    frameStyle<&FrameStyle::pileOffset>(FormatAttr::pileOffset),
    frameStyle<&FrameStyle::pileSeparationColor>(FormatAttr::pileSeparationColor),
    frameStyle<&FrameStyle::labelled>(FormatAttr::labelled),
    sets<setTitle>(FormatAttr::title),
    gets(FormatAttr::title,
         [](YcFormat& format) { return format.getFrameStyle().title.value_or(u""); }),

    value<&YcFormat::portsAtFrame>(FormatAttr::portsAtFrame).then(kFormatRelayout),
    value<&YcFormat::noFieldPorts>(FormatAttr::noFieldPorts).then(kFormatRelayout),
    value(
        FormatAttr::markType,
        [](YcFormat& format, int16_t type) { format.markType = MarkType{type}; },
        [](YcFormat& format) { return format.markType; })
        .then(kFormatRelayout),
    value(
        FormatAttr::stateSymbolMode,
        [](YcFormat& format, int32_t mode) { format.stateSymbolMode = stateSymbolModeOf(mode); },
        [](YcFormat& format) { return format.stateSymbolMode != StateSymbolMode::withChildren; }),

    value<&YcTableFormat::sizesColumns>(FormatAttr::sizesColumns).onOff(),
    sets<&YcTableFormat::setReferenceFieldName>(FormatAttr::insertBehind),
    sets<editColumn<&YcTableFormat::insertTableField, false>>(FormatAttr::insertColumn),
    sets<editColumn<&YcTableFormat::insertTableField, true>>(FormatAttr::pasteColumn),
    sets<editColumn<&YcTableFormat::removeTableField>>(FormatAttr::removeColumn),
    sets<editColumn<&YcTableFormat::cutTableFieldToPrototype>>(FormatAttr::cutColumn),
    sets<editColumn<&YcTableFormat::makeFieldPrototype>>(FormatAttr::copyColumn),
    gets(FormatAttr::heldColumn,
         [](YcTableFormat& format) {
           return format.getPrototype() ? format.getPrototype()->getName().view() : u"";
         }),

    value<&YcLayerFormat::heightMode>(FormatAttr::labelHeight)
        .oneOf<LabelExtent::ofBar, LabelExtent::ofText>()
        .then(kFormatRelayout),
    value<&YcLayerFormat::widthMode>(FormatAttr::labelWidth)
        .oneOf<LabelExtent::ofBar, LabelExtent::ofText>()
        .then(kFormatRelayout),
    value<&YcLayerFormat::distributionMode>(FormatAttr::labelDistribution)
        .oneOf<LabelDistribution::none, LabelDistribution::symbolsKeepWidth,
               LabelDistribution::symbolsShrink, LabelDistribution::textsFirst>()
        .then(kFormatRelayout),
    value<&YcLayerFormat::perLineDivision>(FormatAttr::dividesHeightAmongLines),
});

// This only marks the format. The layout follows when FormatChange::finish() finds the mark, so
// the row has to run before finish().
constexpr Attributes kFormat{.rows = kFormatRows, .after = [](Call& call, uint32_t effect) {
                               if (effect) static_cast<YcFormat*>(call.object)->markForRelayout();
                             }};

// What cannot be seen, and the end of a suspension in which nothing has changed.
bool leavesChartAlone(const YcFormat& format, int32_t attribute) {
  return attribute == FormatAttr::userValue || attribute == FormatAttr::id ||
         attribute == FormatAttr::insertBehind || attribute == FormatAttr::copyColumn ||
         (attribute == FormatAttr::suspendLayout && !format.isRelayoutPending());
}

}  // namespace
}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(Fmt, kFormatKind)
YC_GET_FUNCTION(Fmt, only<YcFormat, kFormat>)

int ycSetFmtAttr(YcClientId clientId, YcHandle handle, int32_t attribute, int32_t value,
                 YcText text) {
  return command(__func__, clientId, {handle, attribute, value, text}, [&](YcClient& client) {
    YcFormat& format = client.find<YcFormat>(handle);
    // Asked before the row runs, since resuming the layout may itself settle the relayout that the
    // answer depends on.
    const bool unseen = leavesChartAlone(format, attribute);
    // Has to exist before the row runs: finish() needs the old sizes and the old pending state to
    // tell which bands to recalculate.
    const FormatChange change(format);
    const int result = kFormat.access(format, Call::toSet(client.system(), attribute, value, text));
    // A definition that fails has replaced the old one all the same.
    if (!unseen && (result == Result::ok || attribute == FormatAttr::layoutDefinition)) {
      change.finish();
    }
    return result;
  });
}
