/*
 * Ties the attribute names of bar charts and nets to the settings, getters and setters behind
 * them. Each table first checks the kind of chart through its `before` function and refuses a
 * wrong one with a result of its own. A name that the bar table lacks leads on to the net table
 * and from there to the tree table. Rows marked with kRepaintsChart hand that effect to
 * afterChartAttribute. For the printed diagram and the printed columns the rows here only read;
 * the setters stand in the chart output table, which leads on to this one.
 */
#include "api/objects/charts/chart_attributes.h"
#include "engine/core/bars/bar_chart.h"
#include "engine/core/output/bar_output.h"
#include "engine/core/project/project.h"
#include "engine/layers/layer_definition.h"
#include "engine/layout/nets/net_link_layouter.h"
#include "engine/layout/routing.h"
#include "engine/netchart/net/net_chart.h"
#include "engine/raster/raster.h"
#include "vocabulary/chart.h"

namespace api {
namespace {

// Kind and refusal are template arguments, so each table gets a plain function that fits `before`
// and carries no state.
template <ChartKind kind, int refusal>
int requireChartKind(Call& call, uint32_t /*needs*/) {
  // The cast is unchecked, so the call's object must already be known to be a chart; only its kind
  // is still open here.
  return static_cast<YcChart&>(*call.object).getKind() == kind ? Result::ok : refusal;
}

// ---- Nets

constexpr std::u16string_view kBundleLetters = u"FHDPS";

constexpr AttributeRows kNetChartRows = attributes({
    linkSetting<&LinkSettings::bandOption>(ChartAttr::linkBandOption).in<0, 2>(),
    linkSetting<&LinkSettings::bundlingThreshold>(ChartAttr::bundlingThreshold),
    linkSetting<&LinkSettings::maxTrackWidth>(ChartAttr::maxTrackWidth).atLeast<1>(),
    linkSetting<&LinkSettings::slantAngle>(ChartAttr::trackSlantAngle).in<1, 89>(),
    sets(ChartAttr::bundleCriteria,
         [](YcChart& chart, std::u16string_view text) {
           // Letters stand for bits from the lowest up: F is 1, H 2, D 4, P 8 and S 16, so the
           // text FD is stored as 1 | 4 = 5.
           uint8_t flags = 0;
           const int result = parseLetterFlags(kBundleLetters, text, flags);
           // Stored whatever the result is, so a text refused for a strange letter replaces the
           // old criteria too.
           chart.settings.links.bundleCriteria = static_cast<BundleCriteria>(flags);
           return result;
         }),
    gets(ChartAttr::bundleCriteria,
         [](YcChart& chart) {
           return spellLetterFlags(kBundleLetters,
                                   static_cast<uint8_t>(chart.settings.links.bundleCriteria));
         }),
    value(
        ChartAttr::orientation,
        [](YcNetChart& chart, int flow) { chart.setFlow(MainFlow{static_cast<uint8_t>(flow)}); },
        [](YcNetChart& chart) { return int(chart.getFlow()); }),
    value<&YcChart::setRankBorderMode, &YcChart::getRankBorderMode>(ChartAttr::rankBorderMode),
    value(
        ChartAttr::linkLayouter,
        [](YcChart& chart, YcRightDownLinkLayouter* own) { chart.setLinkLayouter(own); },
        [](YcChart& chart) { return chart.getLinkLayouter(false); }),
    value(
        ChartAttr::straightTracks,
        [](YcChart& chart, bool on) {
          // The exchange stores the new value and hands back the old one; if both are equal, the
          // nodes need no repositioning.
          if (std::exchange(chart.settings.links.straightTracks, on) == on) return;
          // The guard has to be a named local, since it must last until repositionChartNodes has
          // returned; a temporary would end at its semicolon.
          const KeepEmptiedBands keep(chart.getRaster());
          repositionChartNodes(chart);
        },
        [](YcChart& chart) { return chart.settings.links.straightTracks; }),
    storedSetting<&ChartSettings::Stored::value1415>(ChartAttr::stored1415),
});

// Local to this file, so other tables get here only by way of kBarChartAttributes.
constexpr Attributes kNetChart{.rows = kNetChartRows,
                               .base = &kTreeChartAttributes,
                               .before = requireChartKind<ChartKind::net, Result::notANetChart>};

// ---- Bars

template <auto... path>
constexpr Attribute barSetting(const auto& name) {
  // Each further member pointer goes one level deeper: forOverlapBars followed by mode reaches the
  // mode inside that measure.
  return member<&YcBarChart::barSettings, path...>(name);
}

void setOverlapLayer(YcBarChart& chart, YcLayerDef* layer) {
  // Null passes this check and reaches the chart as null. The checks come before the store, so
  // that a refused layer never gets into the chart.
  if (layer && layer->isSymbol()) refuse(Result::wrongClass);
  refuseForeign(chart, layer);
  chart.setOverlapLayerDef(layer);
}

template <BarEnd end>
constexpr Attribute continuationLayer(const auto& name) {
  const Attribute row = value(
      name,
      [](YcBarChart& chart, YcLayerDef* layer) {
        // The reverse of setOverlapLayer: here only symbol layers are accepted, or null.
        if (layer && !layer->isSymbol()) refuse(Result::wrongClass);
        chart.setContinuationDef(end, layer);
      },
      [](YcBarChart& chart) { return &chart.getContinuationDef(end); });
  return row.then(kRepaintsChart);
}

// Unchecked cast that relies on the output of a bar chart being a BarOutput. Code that may meet
// other charts needs a dynamic_cast, as in addressedOutputs.
BarOutput& barOutputOf(const YcBarChart& chart) { return static_cast<BarOutput&>(chart.output()); }

constexpr AttributeRows kBarChartRows = attributes({
    tableType<YcLayerDef>(ChartAttr::layerTableType),
    gets<&YcBarChart::getLayerMarkType>(ChartAttr::layerMarkType),
    gets<&YcBarChart::getLayerFieldMarkType>(ChartAttr::layerFieldMarkType),
    chartSetting<&ChartSettings::marksInside>(ChartAttr::marksInside).onOff(),
    barSetting<&BarSettings::labelPlacement>(ChartAttr::labelPlacement)
        .oneOf<LabelPlacement::firstPart, LabelPlacement::widestPart,
               LabelPlacement::firstThatFits>(),
    barSetting<&BarSettings::continuationSymbols>(ChartAttr::continuationSymbols)
        .onOff()
        .then(kRepaintsChart),
    continuationLayer<BarEnd::left>(ChartAttr::leftContinuationLayer),
    continuationLayer<BarEnd::right>(ChartAttr::rightContinuationLayer),
    linkSetting<&LinkSettings::startLayer>(ChartAttr::linkStartLayer),
    linkSetting<&LinkSettings::endLayer>(ChartAttr::linkEndLayer),
    gets<&YcBarChart::countTableColumns>(ChartAttr::tableColumnCount),
    gets<&YcBarChart::getTimeBandOffset>(ChartAttr::timeBandOffset),

    value<setOverlapLayer, &YcBarChart::getOverlapLayerDef>(ChartAttr::overlapLayer),
    barSetting<&BarSettings::forOverlapBars, &OverlapMeasure::mode>(ChartAttr::overlapExtent),
    barSetting<&BarSettings::forOverlapBars, &OverlapMeasure::withSymbols>(
        ChartAttr::overlapCountsSymbols),
    barSetting<&BarSettings::forSubRows, &OverlapMeasure::mode>(ChartAttr::packingExtent),
    barSetting<&BarSettings::forSubRows, &OverlapMeasure::withSymbols>(
        ChartAttr::packingCountsSymbols),
    value<&YcBarChart::setSubRowGap, &YcBarChart::getSubRowGap>(ChartAttr::subRowGap),
    barSetting<&BarSettings::clusterBySubRowCode>(ChartAttr::ranksBySubRowCode),
    barSetting<&BarSettings::pointChoosesSubRow>(ChartAttr::pointChoosesSubRow),
    barSetting<&BarSettings::rowLayoutActive>(ChartAttr::rowLayoutOn),

    updateState<Updates::curves>(ChartAttr::curveUpdates),
    chartSetting<&ChartSettings::curveStacking>(ChartAttr::curveStacking)
        .oneOf<CurveStacking::interpolated, CurveStacking::merged, CurveStacking::aligned>(),
    chartSetting<&ChartSettings::curvesInBandOrder>(ChartAttr::curvesInBandOrder),
    chartSetting<&ChartSettings::identifiesCurveAreas>(ChartAttr::identifiesCurveAreas),

    gets(ChartAttr::startTime,
         [](YcBarChart& chart) { return barOutputOf(chart).getPrintStartTime(); }),
    gets(ChartAttr::endTime,
         [](YcBarChart& chart) { return barOutputOf(chart).getPrintEndTime(); }),
    gets(ChartAttr::printsDiagram,
         [](YcChart& chart) { return chart.getPageLayout().settings().printsDiagram; }),
    gets(ChartAttr::printedColumns,
         [](YcChart& chart, Call& call) {
           // The call gets two answers: the column list as text and, as the returned value, the
           // number of columns.
           call.answerText(chart.getPageLayout().settings().tableColumnList);
           return chart.getPageLayout().settings().tableColumns;
         }),

    barSetting<&BarSettings::workTimeMode>(ChartAttr::workTimeMode),
    barSetting<&BarSettings::groupRowsByKey>(ChartAttr::groupsRowsByKey),
    barSetting<&BarSettings::ignoreRowGroups>(ChartAttr::ignoresRowGroups),
    barSetting<&BarSettings::extentCacheEnabled>(ChartAttr::keepsExtents),
    storedSetting<&ChartSettings::Stored::switch1822>(ChartAttr::stored1822),
});

}  // namespace

// The kind check covers the reading rows too, so printsDiagram can be read from bar charts only,
// although its setter in the output table has no such check.
constexpr Attributes kBarChartAttributes{
    .rows = kBarChartRows,
    .base = &kNetChart,
    .before = requireChartKind<ChartKind::bar, Result::notABarChart>,
    .after = afterChartAttribute};

}  // namespace api
