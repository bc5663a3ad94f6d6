// Making, updating, printing and deleting charts.

#include "api/objects/charts/charts.h"

#include "api/commands/object_kind.h"
#include "engine/core/bars/bar_chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/chart/parent_chart.h"
#include "engine/core/data/dispatcher.h"
#include "engine/core/output/chart_output.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/core/project/project_system.h"
#include "engine/core/views/other_views.h"
#include "engine/graph/chart_node.h"
#include "engine/layers/compound.h"
#include "engine/layout/bar_link_layouter.h"
#include "engine/layout/nets/net_link_layouter.h"
#include "engine/layout/routing.h"
#include "engine/layout/trees/tree_link_layouter.h"
#include "engine/links/chart_link.h"
#include "engine/netchart/net/net_chart.h"
#include "engine/netchart/tree/tree_chart.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/areas/free_container.h"
#include "engine/raster/frame.h"
#include "engine/raster/rect.h"
#include "engine/scales/curves/curve.h"
#include "engine/scales/grids/value_lines.h"
#include "engine/scales/ribbons/ribbon.h"
#include "engine/scales/scale.h"
#include "foundation/core/guards.h"

namespace api {
namespace {

// The result of objectAs is dropped: the call is there for its check that the parent is a project.
// A kind outside the four ends in a null reference, for which kChartKind names unknownChartKind as
// the error. The chart is made on the client's system and is not tied to the parent here.
Ref<KlObject> makeChart(YcClient& client, KlObject& parent, int32_t kind) {
  objectAs<YcProject>(parent);
  if (ChartKind{kind} == ChartKind::tree) return make<YcWBSChart>(&client.system());
  if (ChartKind{kind} == ChartKind::bar) return make<YcBarChart>(&client.system());
  if (ChartKind{kind} == ChartKind::net) return make<YcNetChart>(&client.system());
  if (ChartKind{kind} == ChartKind::parent) return make<YcParentChart>(&client.system());
  return nullptr;
}

// The layouter comes first, so that it is registered by the time a tree chart takes in the
// project's tree. For other kinds of chart the cast gives null and nothing is filled.
void fillChart(KlObject& chart) {
  provideLinkLayouter(objectAs<YcChart>(chart));
  if (auto* const tree = dynamic_cast<YcWBSChart*>(&chart)) tree->showProjectTree();
}

constexpr ObjectKind kChartKind{
    .make = makeChart,
    .includes = is<YcChart>,
    .createError = Result::unknownChartKind,
    .created = fillChart,
    .remove =
        [](KlObject& object) {
          // Removal is left to the chart's project, so getProject() must still give one at this
          // point.
          YcChart& chart = objectAs<YcChart>(object);
          chart.getProject()->deleteChart(chart);
        },
};

// A bar takes the place that its data now give it, and its links follow.
void updateNode(YcChart& chart, const YcProjectNode& node) {
  // A project node need not appear in this chart. Without a chart node there is nothing to redraw,
  // and the update ends quietly.
  YcStructNode* const chartNode = node.findChartNode(chart);
  if (!chartNode) return;
  // A node whose object is not a compound is merely repainted. For a compound the layers are
  // renewed first, so that the repaint and the rerouting below work from the bar's new place.
  auto* const bar = dynamic_cast<YcCompoundObj*>(chartNode->getCompoundObject());
  if (bar) bar->layersChanged();
  chart.invalidateGraphObject(chartNode->getCompoundObject());
  if (!bar) return;
  rerouteLinksOfNode(*chartNode);
  rerouteNodeLinks(*chartNode);
}

// What can also be a member of a collection. False for other objects.
bool updateMember(YcChart& chart, KlObject& object) {
  // True means that the kind was recognised, not that anything was redrawn: a link that this chart
  // does not show gives a null chartLink and still counts as handled. updateObject refuses on
  // false for a single object but ignores it for the members of a group.
  if (const auto* const node = kindCast<YcProjectNode>(&object)) {
    updateNode(chart, *node);
  } else if (const auto* const link = kindCast<YcProjectLink>(&object)) {
    if (YcChartLink* const chartLink = link->findChartLink(chart)) chartLink->invalidate();
  } else if (const auto* const box = kindCast<YcBox>(&object)) {
    chart.invalidateGraphObject(&box->bandObject());
  } else if (auto* const curve = kindCast<YcCurve>(&object)) {
    // The points are marked stale before the chart is told to redraw the curve, so that the redraw
    // does not rely on the old ones.
    curve->invalidatePoints();
    chart.invalidateGraphObject(curve);
  } else if (auto* const frame = kindCast<YcFrame>(&object)) {
    chart.invalidateGraphObject(frame);
  } else {
    return false;
  }
  return true;
}

void updateCell(YcChart& chart, Crossing cell) {
  // Both bands are dereferenced on the next line, so a crossing that lacks either is refused
  // first.
  if (!cell.row || !cell.column) refuse(Result::noBand);
  chart.invalidateRectWd(rectOf(Axis::x, cell.column->span(), cell.row->span()));
}

// A group is unpacked and a member of an unsuitable kind is passed over. A single object is
// treated more strictly: when no branch takes it, updateMember being the last one tried, the call
// is refused.
void updateObject(YcChart& chart, KlObject& object) {
  if (isGroup(object)) {
    // A handle listed twice would cost two updates, so duplicates go before the walk.
    const std::vector<Handle> members = withoutDuplicates(membersOf(object));
    for (KlObject& member : YcDispatcher(*chart.getSystem(), members)) updateMember(chart, member);
  } else if (const auto* const cell = kindCast<YcCellPosition>(&object)) {
    updateCell(chart, cell->getBands());
  } else if (const auto* const rect = kindCast<YcRect>(&object)) {
    chart.invalidateRectWd(rect->getRectInChart(chart));
  } else if (auto* const view = kindCast<YcChartView>(&object)) {
    view->refit();
  } else if (const auto* const parent = kindCast<YcParentView>(&object)) {
    for (const Ref<YcChartView>& child : parent->getChildren()) child->refit();
  } else if (const auto* const ribbon = kindCast<YcRibbon>(&object)) {
    // The ribbon is not traced back to the scales that use it; each scale of the chart is told
    // instead.
    for (const Ref<YcScale>& scale : chart.objectsOf<YcScale>()) scale->updateRibbon(*ribbon);
  } else if (is<YcFreeOC, YcScale, YcValueLine>(object)) {
    chart.invalidateGraphObject(&objectAs<YcGraphObject>(object));
  } else if (!updateMember(chart, object)) {
    refuse(Result::unsuitableObject);
  }
}

// Small numbers in place of a printer's handle; only the first one is still known.
constexpr Handle kPrinterByName = 1;
// 2 and 4 to 10 are refused and 1 selects a printer by name. 3 is in neither group, so it is
// looked up like any other handle.
bool isRetiredPrinter(Handle printer) { return printer == 2 || (printer >= 4 && printer <= 10); }

// The numbers have no sign: a range that ends at −1 runs to the last page.
std::vector<PageRange> pageRangesOf(const int32_t* pages) {
  const auto page = [](int32_t number) { return limited(static_cast<uint32_t>(number)); };
  std::vector<PageRange> ranges;
  // The list holds pairs of first and last page and closes with a pair whose second number is 0.
  // For 2, 5, 8, −1, 0, 0 the ranges are 2 to 5 and 8 to limited(4294967295), because −1 turns
  // into the largest unsigned number. The end test reads pages[1], so the closing pair needs both
  // of its numbers.
  for (; pages[1] != 0; pages += 2) ranges.push_back({page(pages[0]), page(pages[1])});
  return ranges;
}

// A printer takes over the page settings of the chart; a page layout brings its own.
int printChart(YcChart& chart, YcPageLayout& device, const int32_t* pages) {
  if (is<YcPrinter>(device)) chart.getPageLayout().copyTo(device, YcPageLayout::Copy::ontoPrinter);
  // A named local, so that it lasts until the print call in the return statement has finished.
  const YcChartSystem::RepaintContext context(chart, nullptr);
  // A null list and a list that closes at once take different paths: null prints without ranges,
  // the other passes an empty vector.
  if (!pages) return chart.output().printChart(device);
  return chart.output().printChart(device, pageRangesOf(pages));
}

}  // namespace

void provideLinkLayouter(const YcChart& chart) {
  YcProjectSystem& projects = YcProjectSystem::of(chart.getSystem());
  // The class id is the key, so the first chart of a kind registers the layouter and later ones
  // find it there. The pointer from new is not kept here. A chart that is none of the three kinds
  // passes through without effect.
  if (chart.isTreeChart() && !projects.getLinkLayouter(YcWBSChart::classId)) {
    projects.setLinkLayouter(YcWBSChart::classId, new YcWBSLinkLayouter(chart.getSystem()));
  }
  if (chart.isNetChart() && !projects.getLinkLayouter(YcNetChart::classId)) {
    projects.setLinkLayouter(YcNetChart::classId, new YcNetLinkLayouter(chart.getSystem()));
  }
  if (chart.isBarChart() && !projects.getLinkLayouter(YcBarChart::classId)) {
    projects.setLinkLayouter(YcBarChart::classId, new YcBarLinkLayouter(chart.getSystem()));
  }
}

}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(Chart, kChartKind)

int ycUpdateChart(YcClientId clientId, YcHandle handle, YcHandle objects) {
  return command(__func__, clientId, {handle, objects}, [&](YcClient& client) {
    YcChart& chart = client.find<YcChart>(handle);
    // Handle 0 stands for the whole chart and is not looked up.
    objects == 0 ? chart.invalidateAll() : updateObject(chart, client.find(objects));
  });
}

int ycPrintChart(YcClientId clientId, YcHandle handle, YcHandle printer, YcText printerName,
                 const int32_t* pages) {
  return command(__func__, clientId, {handle, printer, printerName}, [&](YcClient& client) {
    YcChart& chart = client.find<YcChart>(handle);
    // This has to come before the lookup, which would take the number for an object's handle.
    if (isRetiredPrinter(printer)) return Result::unknownMode;
    if (printer != kPrinterByName) {
      return printChart(chart, client.find<YcPageLayout>(printer), pages);
    }

    const Ref<YcPrinter> named = make<YcPrinter>(&client.system(), printerName);
    // Declared after the printer, so it is destroyed first: releaseUsers runs once the return
    // expression has printed, while the printer is still referenced, and also when printing
    // throws.
    const OnExit endOutput([&] { named->releaseUsers(); });
    return printChart(chart, *named, pages);
  });
}
