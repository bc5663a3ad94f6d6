// The attributes of tree charts.

#include "api/objects/charts/chart_attributes.h"
#include "engine/core/project/project.h"
#include "engine/core/structure/structure.h"
#include "engine/netchart/tree/tree_chart.h"
#include "engine/raster/areas/free_objects.h"
#include "vocabulary/chart.h"

namespace api {
namespace {

// The first value equals kRepaintsChart and the others count on from it. A row stores its effect
// as a plain number, which showTreeSetting turns back into this type.
enum class TreeEffect : uint32_t { repaint = kRepaintsChart, bands, margins, layout, rebuild };

// Every chart can arrive here, so the test comes before any row is used. The rows and
// showTreeSetting treat the object as a YcWBSChart, and the static_cast there holds only because
// other charts stop here with notATree.
int requireTreeChart(Call& call, uint32_t /*needs*/) {
  return static_cast<YcChart&>(*call.object).isTreeChart() ? Result::ok : Result::notATree;
}

// Brings the chart up to date after a setting was changed, doing no more than the row asked for.
// bands and margins run the same method, but margins also resets the margins, which the distance
// settings need. A number that matches no case has no effect.
void showTreeSetting(Call& call, uint32_t effect) {
  auto& chart = static_cast<YcWBSChart&>(*call.object);
  switch (TreeEffect{effect}) {
    case TreeEffect::repaint:
      return chart.invalidateAll();
    case TreeEffect::bands:
      return chart.applyBandSettings();
    case TreeEffect::margins:
      return chart.applyBandSettings(YcWBSChart::Margins::reset);
    case TreeEffect::layout:
      return chart.requestLayout();
    case TreeEffect::rebuild:
      return chart.rebuildTree();
  }
}

// The path starts inside treeSettings and may go deeper: options followed by wrapsLists reaches
// treeSettings.options.wrapsLists.
template <auto... path>
constexpr Attribute treeSetting(const auto& name) {
  return member<&YcWBSChart::treeSettings, path...>(name);
}

// Rows and lists share BandAlignment, which knows no direction. For rows, top is start and bottom
// is end.
constexpr Attribute asRowAlignment(Attribute row) {
  return row.map<TreeRowAlignment::center, BandAlignment::center, TreeRowAlignment::top,
                 BandAlignment::start, TreeRowAlignment::bottom, BandAlignment::end>();
}

// For lists the same start and end mean left and right.
constexpr Attribute asListAlignment(Attribute row) {
  return row.map<TreeListAlignment::center, BandAlignment::center, TreeListAlignment::left,
                 BandAlignment::start, TreeListAlignment::right, BandAlignment::end>();
}

// A row for the picture on an expand button. Null is allowed and takes the symbol away.
template <Ref<KlFreeObject> TreeSettings::*symbol>
constexpr Attribute buttonSymbol(const auto& name) {
  const Attribute row = value(
      name,
      [](YcWBSChart& chart, KlObject* object) {
        // The check comes before the assignment, so a refused object leaves the old symbol in
        // place. A null object skips it, and the cast below then stores null.
        if (object && !is<YcInclGraphic, YcUserSymbol>(*object)) refuse(Result::wrongObject);
        chart.treeSettings.*symbol = dynamic_cast<KlFreeObject*>(object);
      },
      [](YcWBSChart& chart) -> KlObject* { return (chart.treeSettings.*symbol).get(); });
  return row.then(TreeEffect::repaint);
}

// The client sees overlap as a yes or no, but the settings hold a share: true is stored as 100 and
// false as 0.
constexpr int kWholeColumn = 100;  // percent

// The effect of each row matches how far its setting reaches. A colour of the buttons needs a
// repaint, alignments need new bands, distances need new margins as well, the place of isolated
// nodes needs a layout, and wrapping lists changes the tree itself and needs a rebuild. The trunk
// offset names no effect and relies on its own setter; it may run to either side by at most
// maxOffset.
constexpr AttributeRows kTreeChartRows = attributes({
    updateSwitch<Updates::treeRebuild>(ChartAttr::treeRebuildOn),
    gets(ChartAttr::hasOwnStructure,
         [](YcChart& chart) {
           // The answer is whether the project's main tree finds a structure for this chart, so it
           // is worked out at each read and not stored.
           return chart.getProject()->getMainTree().findChartStructure(chart) != nullptr;
         }),
    treeSetting<&TreeSettings::options, &TreeOptions::isolatedNodes>(ChartAttr::isolatedNodes)
        .in<IsolatedNodes::amongTrees, IsolatedNodes::below>()
        .then(TreeEffect::layout),
    treeSetting<&TreeSettings::options, &TreeOptions::wrapsLists>(ChartAttr::wrapsLists)
        .onOff()
        .then(TreeEffect::rebuild),
    value<&YcWBSChart::setTrunkOffset, &YcWBSChart::getTrunkOffset>(ChartAttr::trunkOffset)
        .in<-PortCode::maxOffset, PortCode::maxOffset>(),

    asRowAlignment(
        value<&YcChart::setRowBandFlag, &YcChart::getRowBandFlag>(ChartAttr::treeRowAlignment))
        .then(TreeEffect::bands),
    asRowAlignment(gets<&YcChart::getRowBandFlag>(ChartAttr::shownTreeRowAlignment)),
    asListAlignment(treeSetting<&TreeSettings::listAlignment>(ChartAttr::listAlignment))
        .then(TreeEffect::bands),
    asListAlignment(treeSetting<&TreeSettings::listAlignment>(ChartAttr::shownListAlignment)),
    treeSetting<&TreeSettings::listOverlap>(ChartAttr::listColumnsOverlap)
        .map<false, 0, true, kWholeColumn>()
        .then(TreeEffect::bands),

    treeSetting<&TreeSettings::parentRowDistance>(ChartAttr::parentRowDistance)
        .then(TreeEffect::margins),
    treeSetting<&TreeSettings::verticalRowDistance>(ChartAttr::listRowDistance)
        .then(TreeEffect::margins),
    treeSetting<&TreeSettings::columnDistance>(ChartAttr::treeColumnDistance)
        .then(TreeEffect::margins),
    treeSetting<&TreeSettings::verticalIndent>(ChartAttr::listIndent).then(TreeEffect::margins),

    treeSetting<&TreeSettings::showsButtons>(ChartAttr::showsExpandButtons)
        .onOff()
        .then(TreeEffect::bands),
    treeSetting<&TreeSettings::buttonHilite>(ChartAttr::expandButtonHilite)
        .then(TreeEffect::repaint),
    buttonSymbol<&TreeSettings::collapsedSymbol>(ChartAttr::collapsedSymbol),
    buttonSymbol<&TreeSettings::expandedSymbol>(ChartAttr::expandedSymbol),
});

}  // namespace

constexpr Attributes kTreeChartAttributes{
    .rows = kTreeChartRows,
    .before = requireTreeChart,
    .after = showTreeSetting,
};

}  // namespace api
