#include "api/objects/appearance/field_attributes.h"

#include "api/objects/appearance/format_changes.h"
#include "canvas/font.h"
#include "engine/core/chart/chart.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/formats/fields/legend_field.h"
#include "engine/formats/fields/symbol_field.h"
#include "engine/formats/fields/text_field.h"
#include "engine/graph/chart_node.h"
#include "engine/layers/compound.h"
#include "engine/layers/layer_definition.h"
#include "engine/layers/layer_format.h"
#include "engine/links/chart_link.h"

namespace api {

using namespace engine;

namespace {

// What a row needs of the caller's value.
enum FieldInput : uint32_t { kLengthInput = 1, kColorInput = 2 };

// What a change makes stale: the layout, or only the line counts that follow the data.
enum FieldEffect : uint32_t { kFieldLayout = 1, kFieldLines = 2 };

YcFormat& formatOf(const Call& call) { return static_cast<YcFormat&>(*call.context); }

int prepareFieldValue(Call& call, uint32_t input) {
  if (call.sets && input == kLengthInput) call.value = boundedLength(call.value);
  if (call.sets && input == kColorInput)
    call.value = Color::fromCaller(static_cast<int>(call.value));
  return Result::ok;
}

void noteFieldChange(Call& call, uint32_t effect) {
  YcTextField* const text = asText(static_cast<YcFmtLeaf*>(call.object));
  if (text && effect) text->forgetTextWidth();
  if (effect == kFieldLayout || (effect == kFieldLines && text && text->isFlexible())) {
    formatOf(call).markForRelayout();
  }
}

constexpr Attributes fieldTable(Attributes::Rows rows, const Attributes* base) {
  return {.rows = rows, .base = base, .before = prepareFieldValue, .after = noteFieldChange};
}

constexpr Attribute asLength(Attribute row) { return row.on(kLengthInput).then(kFieldLayout); }

// Fields of all kinds

template <auto side>
constexpr Attribute fieldMargin(const auto& name) {
  return asLength(member<&YcFmtField::margins, side>(name));
}

// Of one slot, or of a range of them from that one on.
template <std::size_t slot>
constexpr Attribute fieldColor(const auto& name) {
  return value(
             name,
             [](YcFmtField& field, RangeIndex index, int32_t color) {
               field.fillColors[slot + index.value] = color;
             },
             [](YcFmtField& field, RangeIndex index) {
               return field.fillColors[slot + index.value];
             })
      .template map<Color::unset, Color::none>()
      .othersKept()
      .on(kColorInput);
}

constexpr AttributeRows kAnyFieldRows = attributes({
    value(
        FieldAttr::kind,
        [](YcFmtField& field, FieldKind kind, Call& call) {
          formatOf(call).changeFieldType(field, kind);
        },
        [](YcFmtField& field) { return field.getKind(); })
        .oneOf<FieldKind::text, FieldKind::symbol, FieldKind::filler>()
        .then(kFieldLayout),
    gets<&YcFmtField::getKind>(FieldAttr::kindToo),
    value<&YcFmtField::userData>(FieldAttr::userValue),
    value<&YcFmtField::userText>(FieldAttr::userText),
    gets<&YcFmtField::priority>(FieldAttr::priority),

    fieldMargin<&Sides<int32_t>::top>(FieldAttr::topMargin),
    fieldMargin<&Sides<int32_t>::left>(FieldAttr::leftMargin),
    fieldMargin<&Sides<int32_t>::right>(FieldAttr::rightMargin),
    fieldMargin<&Sides<int32_t>::bottom>(FieldAttr::bottomMargin),
    asLength(sets(FieldAttr::allMargins,
                  [](YcFmtField& field, int32_t all) {
                    field.margins = {all, all, all, all};
                  })),
    value<&YcFmtField::verAlignment>(FieldAttr::verticalAlignment)
        .oneOf<VerticalAlignment::top, VerticalAlignment::center, VerticalAlignment::bottom>(),
    value<&YcFmtField::horAlignment>(FieldAttr::horizontalAlignment)
        .in<HorizontalAlignment::left, HorizontalAlignment::center>(),

    sets<&YcFmtField::setFontName>(FieldAttr::fontName).then(kFieldLayout),
    gets(FieldAttr::fontName, [](YcFmtField& field) { return field.getOwnFont().getFaceName(); }),
    value(
        FieldAttr::fontStyle,
        [](YcFmtField& field, int32_t style) { field.setFontStyle(style - 1); },
        [](YcFmtField& field) { return field.getOwnFont().getStyle() + 1; })
        .in<1, 16>()
        .then(kFieldLines),
    value<&YcFmtField::setFontSize, &YcFmtField::getFontSize>(FieldAttr::fontSize)
        .then(kFieldLayout),
    value<&YcFmtField::smallestFontSize>(FieldAttr::smallestFontSize).then(kFieldLayout),
    sets<&YcFmtField::setFontColor>(FieldAttr::fontColor),
    gets(FieldAttr::fontColor,
         [](YcFmtField& field) { return field.getOwnFont().getColorIndex(); }),

    value<&YcFmtField::fillPattern>(FieldAttr::fillPattern)
        .map<FillPattern::noPattern, FillPattern::solidSecondColor>()
        .othersKept(),
    fieldColor<0>(FieldAttr::fillColor),
    fieldColor<1>(FieldAttr::patternBackgroundColor),
    fieldColor<0>(FieldAttr::fillColors),
    value(
        FieldAttr::markType,
        [](YcFmtField& field, int16_t type) { field.markType = MarkType{type}; },
        [](YcFmtField& field) { return field.markType; }),
    sets(FieldAttr::treeLineHilite,
         [](YcFmtField& field, YcHilite* hilite) { field.hierarchy.treeLineHilite = hilite; }),

    answers<Result::notSupported>(FieldAttr::retired),
    gets(FieldAttr::retiredInNodes,
         [](YcFmtField&, Call& call) {
           refuse(formatOf(call).getKind() == FormatKind::node ? Result::notSupported
                                                               : Result::unknownAttribute);
         }),
    gets(FieldAttr::retiredInBoxes,
         [](YcFmtField&, Call& call) {
           refuse(formatOf(call).getKind() == FormatKind::box ? Result::notSupported
                                                              : Result::unknownAttribute);
         }),
});
constexpr Attributes kAnyField = fieldTable(kAnyFieldRows, nullptr);

// Texts and symbols, which can show a hierarchy

template <auto part>
constexpr Attribute ofHierarchy(const auto& name) {
  return member<&YcFmtField::hierarchy, part>(name);
}

// Only 1 switches it on.
template <auto part>
constexpr Attribute hierarchySwitch(const auto& name) {
  return value(
      name, [](YcFmtField& field, int32_t on) { field.hierarchy.*part = on == 1; },
      [](YcFmtField& field) { return field.hierarchy.*part; });
}

template <auto which>
constexpr Attribute stateSymbol(const auto& name) {
  return value(
      name,
      [](YcFmtField& field, Call& call) {
        const bool byDefault = call.value == FieldValue::byDefault;
        StateSymbol& symbol = field.hierarchy.*which;
        symbol.own = byDefault ? nullptr : findOrNull<KlFreeObject>(call.system, call.value);
        symbol.byDefault = byDefault;
      },
      [](YcFmtField& field) {
        const StateSymbol& symbol = field.hierarchy.*which;
        return symbol.byDefault ? FieldValue::byDefault : handleOf(symbol.own.get());
      });
}

constexpr AttributeRows kTreeFieldRows = attributes({
    ofHierarchy<&Hierarchy::levelField>(FieldAttr::levelField).then(kFieldLines),
    ofHierarchy<&Hierarchy::levelOffset>(FieldAttr::levelOffset).then(kFieldLines),
    ofHierarchy<&Hierarchy::indentWidth>(FieldAttr::indentWidth).on(kLengthInput).then(kFieldLines),
    hierarchySwitch<&Hierarchy::showsTree>(FieldAttr::showsTree).then(kFieldLayout),
    hierarchySwitch<&Hierarchy::keepsFrame>(FieldAttr::treeKeepsFrame),
    gets(FieldAttr::treeLineHilite,
         [](YcFmtField& field) { return field.hierarchy.treeLineHilite.get(); }),
    stateSymbol<&Hierarchy::expandedSymbol>(FieldAttr::expandedSymbol),
    stateSymbol<&Hierarchy::collapsedSymbol>(FieldAttr::collapsedSymbol),
    value(
        FieldAttr::stateSymbolSize,
        [](YcFmtField& field, int32_t size) { field.hierarchy.symbolSize = std::max(size, -1); },
        [](YcFmtField& field) {
          return field.hierarchy.symbolSize < 0 ? FieldValue::byDefault
                                                : field.hierarchy.symbolSize;
        })
        .in<FieldValue::byDefault, FieldValue::byDefault, 0, INT32_MAX>()
        .on(kLengthInput),
    value(
        FieldAttr::stateSymbolMode,
        [](YcFmtField& field, int32_t mode) {
          field.hierarchy.stateMode = stateSymbolModeOf(mode);
        },
        [](YcFmtField& field) {
          return field.hierarchy.stateMode != StateSymbolMode::withChildren;
        }),
    gets<&YcFmtField::editable>(FieldAttr::editable),
});
constexpr Attributes kTreeField = fieldTable(kTreeFieldRows, &kAnyField);

// Text fields

// The labels of bars are not shared out by their line counts.
template <auto setLimit>
int setLineLimit(YcTextField& field, int16_t count, Call& call) {
  if (formatOf(call).getKind() == FormatKind::layer) return Result::wrongFormatKind;
  (field.*setLimit)(count);
  return Result::ok;
}

int32_t textWidthFor(YcTextField& field, KlObject* object) {
  DataRecord record;
  if (auto* const container = dynamic_cast<YcDataContainer*>(object)) {
    record.set(DataField(field.dataField).container, container);
  } else if (auto* const carrier = dynamic_cast<DataCarrier*>(object)) {
    record = carrier->dataRecord();
  } else if (object) {
    refuse(Result::wrongObject);
  }
  return field.getOwnFont().getTextWidthWd(field.getText(&record, nullptr));
}

// In the label of the node's layer that has this format; −1 without one.
int32_t linesNeededFor(YcTextField& field, YcProjectNode& node, Call& call) {
  auto* const label = dynamic_cast<YcLayerFormat*>(&formatOf(call));
  YcChart* const chart = formatOf(call).getChart();
  const YcStructNode* const shown = label && chart ? node.findChartNode(*chart) : nullptr;
  auto* const bar = shown ? dynamic_cast<YcCompoundObj*>(shown->getCompoundObject()) : nullptr;
  const std::optional<BarSite> site = bar ? bar->getSite() : std::nullopt;
  if (!site) return -1;
  for (const Ref<YcLayerObj>& layer : bar->getLayerObjs()) {
    if (layer->getLayerDef().getLabelFormat() != label) continue;
    const RectWd rect = layer->getRectangle(*site).value_or(RectWd{});
    label->layout({widthOf(rect), heightOf(rect)}, &bar->getDC(), bar);
    return field.countLines(&bar->getDC(), bar, INT16_MAX);
  }
  return -1;
}

constexpr AttributeRows kTextFieldRows = attributes({
    value<&YcTextField::dataField>(FieldAttr::dataField).then(kFieldLines),
    value<&YcTextField::constantText>(FieldAttr::constantText).then(kFieldLines),
    value<&YcTextField::setDateFormat, &YcTextField::getDateFormatText>(FieldAttr::dateFormat)
        .then(kFieldLines),
    sets<&YcTextField::numberOffset>(FieldAttr::numberOffset),
    value<&YcTextField::chartTextEntry>(FieldAttr::chartTextEntry).in<-1, 9>(),
    value<&YcTextField::expandsPagePlaceholders>(FieldAttr::expandsPagePlaceholders),
    value<&YcTextField::symbol>(FieldAttr::graphic).then(kFieldLines),
    value<&YcTextField::symbolDataField>(FieldAttr::symbolDataField)
        .atLeast<-1>()
        .then(kFieldLines),

    asLength(value<&YcTextField::fieldWidth>(FieldAttr::width)),
    value<&YcTextField::setLineCount, &YcTextField::getLineCount>(FieldAttr::lineCount)
        .then(kFieldLayout),
    value<setLineLimit<&YcTextField::setMinLineCount>, &YcTextField::getMinLineCount>(
        FieldAttr::minLineCount)
        .then(kFieldLayout),
    value<setLineLimit<&YcTextField::setMaxLineCount>, &YcTextField::getMaxLineCount>(
        FieldAttr::maxLineCount)
        .then(kFieldLayout),
    value<&YcTextField::setLineSpacing, &YcTextField::getLineSpacing>(FieldAttr::lineSpacing)
        .then(kFieldLayout),
    value<&YcTextField::setLineSpacingPercent, &YcTextField::getLineSpacingPercent>(
        FieldAttr::lineSpacingPercent)
        .then(kFieldLayout),
    value<&YcTextField::wordWrap>(FieldAttr::wordWrap).onOff().then(kFieldLines),
    value<&YcTextField::cutMode>(FieldAttr::cutMode).then(kFieldLines),
    value<&YcTextField::overflowMode>(FieldAttr::overflow)
        .in<TextOverflow::none, TextOverflow::asFarAsNeeded>(),
    value<&YcTextField::repeatText>(FieldAttr::repeatText).onOff(),
    value<&YcTextField::repeatDistance>(FieldAttr::repeatDistance),
    value<&YcTextField::rotation>(FieldAttr::rotation)
        .in<0, 359>()
        .othersIgnored()
        .then(kFieldLayout),

    sets<&YcTextField::priority>(FieldAttr::priority),
    sets<&YcTextField::editable>(FieldAttr::editable),
    gets<textWidthFor>(FieldAttr::textWidth),
    gets<linesNeededFor>(FieldAttr::linesNeeded),
    answers<Result::notAvailable>(FieldAttr::retiredOfTexts),
});
constexpr Attributes kTextField = fieldTable(kTextFieldRows, &kTreeField);

// Symbol fields

constexpr AttributeRows kSymbolFieldRows = attributes({
    value<&YcSymbolField::dataField>(FieldAttr::dataField).atLeast<-1>(),
    value<&YcSymbolField::setGraphicsFile, &YcSymbolField::getGraphicsFile>(
        FieldAttr::graphicsFile),
    value<&YcSymbolField::graphic>(FieldAttr::graphic),
    value<&YcSymbolField::markedGraphic>(FieldAttr::markedGraphic),
    value<&YcSymbolField::unmarkedGraphic>(FieldAttr::unmarkedGraphic),
    asLength(value<&YcSymbolField::graphicsWidth>(FieldAttr::width)),
    asLength(value<&YcSymbolField::graphicsWidth>(FieldAttr::symbolWidth)),
    asLength(value<&YcSymbolField::graphicsHeight>(FieldAttr::symbolHeight)),
    member<&YcSymbolField::graphicSize, &SizeWd::width>(FieldAttr::graphicWidth).on(kLengthInput),
    member<&YcSymbolField::graphicSize, &SizeWd::height>(FieldAttr::graphicHeight).on(kLengthInput),
});
constexpr Attributes kSymbolField = fieldTable(kSymbolFieldRows, &kTreeField);

// Legend fields

YcChart& chartOfLegend(const ProjectItem& sample, const Call& call) {
  YcChart* const chart = formatOf(call).getChart();
  if (!chart) refuse(Result::noChart);
  if (sample.getProject() != chart->getProject()) refuse(Result::foreignObject);
  return *chart;
}

void showLegendNode(YcLegendNodeField& field, YcProjectNode* node, Call& call) {
  if (node && !node->isLegend()) refuse(Result::badNodeKind);
  field.setLegendNode(node ? node->getChartNode(chartOfLegend(*node, call)) : nullptr);
}

void showLegendLink(YcLegendNodeField& field, YcProjectLink* link, Call& call) {
  if (link && !link->isLegend()) refuse(Result::badLinkKind);
  field.setLegendLink(link ? &link->getChartLink(chartOfLegend(*link, call)) : nullptr);
}

KlObject* shownNodeOf(YcLegendNodeField& field) {
  const auto* const node = dynamic_cast<const YcStructNode*>(field.getLegendNode());
  return node ? projectNodeOf(*node) : nullptr;
}

KlObject* shownLinkOf(YcLegendNodeField& field) {
  return field.getLegendLink() ? field.getLegendLink()->getProjectLink() : nullptr;
}

constexpr AttributeRows kLegendFieldRows = attributes({
    value<showLegendNode, shownNodeOf>(FieldAttr::legendNode)
        .noneIs(Result::nodeNotInChart)
        .then(kFieldLayout),
    value<showLegendLink, shownLinkOf>(FieldAttr::legendLink)
        .noneIs(Result::missesLink)
        .then(kFieldLayout),
});
constexpr Attributes kLegendField = fieldTable(kLegendFieldRows, &kAnyField);

}  // namespace

int accessField(YcFmtLeaf& field, const Call& call) {
  const Attributes& own = field.getKind() == FieldKind::text     ? kTextField
                          : field.getKind() == FieldKind::symbol ? kSymbolField
                                                                 : kLegendField;
  if (own.has(call)) return own.access(field, call);
  const bool ofOthers = kTextField.has(call) || kSymbolField.has(call) || kLegendField.has(call);
  return ofOthers ? Result::wrongFieldKind : Result::unknownAttribute;
}

bool isCommonFieldAttribute(const Call& call) { return kAnyField.has(call); }

}  // namespace api
