// Making, painting and moving views.

#include "api/commands/object_kind.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/data/dispatcher.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/core/views/other_views.h"
#include "engine/graph/legend.h"
#include "engine/raster/rect.h"
#include "vocabulary/scrolling.h"

namespace api {
namespace {

// Any view handle is told by is<YcView>, whatever its kind. The caller's number becomes a ViewKind
// without a check here, so an unknown one reaches createView as it is.
constexpr ObjectKind kViewKind{
    .make = [](YcClient&, KlObject& chart, int32_t kind) -> Ref<KlObject> {
      return createView(objectAs<YcChart>(chart), ViewKind{kind});
    },
    .includes = is<YcView>,
    .createError = Result::wrongViewKind,
};

// Stands for the view's own target in place of a device context.
constexpr int64_t kOwnTarget = -1;

// Every known unit leaves from inside the switch. The casts that feed this accept any int32_t, so
// the line after the switch is still reachable.
void scroll(YcChartView& view, ScrollUnit unit, const PerAxis<int32_t>& amount) {
  switch (unit) {
    case ScrollUnit::percent:
      return view.scrollByPercent(amount);
    case ScrollUnit::bands:
      return view.scrollByBands(amount);
    case ScrollUnit::pixels:
      return view.scrollByPixels(amount);
    // A retired unit is still a known one, which is why it gets notSupported and not unknownMode.
    case ScrollUnit::retired:
      refuse(Result::notSupported);
  }
  refuse(Result::unknownMode);
}

using ScrollDistance = int32_t (YcChartView::*)(Axis, int32_t percent);

// Hands back the method instead of a distance, so that the unit is judged before the axis is
// looked at. The retired unit falls under default here and gets unknownMode, other than in scroll.
ScrollDistance scrollDistanceIn(ScrollUnit unit) {
  switch (unit) {
    case ScrollUnit::percent:
      return &YcChartView::scrollPercentToPercent;
    case ScrollUnit::bands:
      return &YcChartView::scrollPercentToBands;
    case ScrollUnit::pixels:
      return &YcChartView::scrollPercentToPixels;
    default:
      refuse(Result::unknownMode);
  }
}

// Around those of the nodes that the chart shows.
std::optional<RectWd> boxAroundNodes(const YcChart& chart, KlObject& nodes) {
  // Stays empty until the first shown node, so that no made-up starting box widens the result. A
  // group without shown nodes gives nullopt, and fitIntoView then leaves the view alone.
  std::optional<RectWd> all;
  for (YcProjectNode& node : YcDispatcher<YcProjectNode>(*chart.getSystem(), membersOf(nodes))) {
    // The next line dereferences what findChartNode returns, so nodes that the chart does not show
    // have to be passed over first.
    if (!node.isShownIn(chart)) continue;
    const RectWd box = node.findChartNode(chart)->getBoundingBox();
    all = all ? unite(*all, box) : box;
  }
  return all;
}

// A chart is dealt with before the view is narrowed to YcChartView, so fitting the whole works for
// other views too. Rectangles and groups need a chart view.
void fitIntoView(YcView& view, KlObject& object) {
  if (is<YcChart>(object)) return view.fitInView();
  // Judged before the cast of the view, so an unsuitable object is reported as such even if the
  // view would not do either.
  if (!is<YcRect>(object) && !isGroup(object)) refuse(Result::unsuitableObject);
  YcChartView& chartView = objectAs<YcChartView>(view);
  // The cast is also the test: after the check above, null can only mean a group.
  if (const auto* const rect = dynamic_cast<YcRect*>(&object)) {
    chartView.fitRectWd(rect->getRect());
  } else if (const std::optional<RectWd> box = boxAroundNodes(*view.getChart(), object)) {
    // For a group the whole raster is fitted first and the box second, so the box has the last
    // word. A plain rectangle goes without the first step.
    chartView.fitWholeRaster();
    chartView.fitRectWd(*box);
  }
}

// A dynamic_cast of a null pointer gives null, so a node or link that has no counterpart in this
// chart simply counts as having no legend. What is not a node must be a link, which objectAs
// insists on.
bool hasLegendIn(const YcChart& chart, KlObject& nodeOrLink) {
  if (const auto* const node = dynamic_cast<YcProjectNode*>(&nodeOrLink)) {
    return dynamic_cast<LegendEntry*>(node->findChartNode(chart));
  }
  return dynamic_cast<LegendEntry*>(objectAs<YcProjectLink>(nodeOrLink).findChartLink(chart));
}

}  // namespace
}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(View, kViewKind)

int ycResizeView(YcClientId clientId, YcHandle handle, int32_t x, int32_t y, int32_t width,
                 int32_t height) {
  return command(__func__, clientId, {handle, x, y, width, height}, [&](YcClient& client) {
    client.find<YcView>(handle).resize({x, y, width, height});
  });
}

// Goes through ycResizeView, so the command carries that name and lists -1 four times.
int ycResizeViewDefault(YcClientId client, YcHandle view) {
  return ycResizeView(client, view, -1, -1, -1, -1);
}

int ycRepaintViewHDC(YcClientId clientId, YcHandle view, int64_t deviceContext, int32_t left,
                     int32_t top, int32_t right, int32_t bottom) {
  // The value -1 never reaches the view: it becomes 0 for repaintInto and an empty entry in the
  // trace. A caller who passes 0 gets the same painting, but the 0 is traced.
  const bool own = deviceContext == kOwnTarget;
  return command(
      painting("ycRepaintView"), clientId,
      {view, own ? Traced() : Traced(deviceContext), left, top, right, bottom},
      [&](YcClient& client) {
        client.find<YcView>(view).repaintInto(own ? 0 : deviceContext, {left, top, right, bottom});
      });
}

int ycRepaintView(YcClientId client, YcHandle view, int32_t left, int32_t top, int32_t right,
                  int32_t bottom) {
  return ycRepaintViewHDC(client, view, kOwnTarget, left, top, right, bottom);
}

int ycScrollView(YcClientId clientId, YcHandle view, int32_t unit, int32_t horizontal,
                 int32_t vertical) {
  return command(__func__, clientId, {view, unit, horizontal, vertical}, [&](YcClient& client) {
    // The parameters come horizontal first, while PerAxis has row first, an order that designated
    // initializers must keep. Naming the fields prevents a swap: horizontal 3 and vertical 5 give
    // row 5, column 3.
    scroll(client.find<YcChartView>(view), ScrollUnit{unit},
           {.row = vertical, .column = horizontal});
  });
}

int ycGetViewScrollDistance(YcClientId clientId, YcHandle handle, int32_t unit, int32_t axis,
                            int32_t percent, int32_t* distance) {
  return query(__func__, clientId, {handle, unit, axis, percent, distance}, [&](YcClient& client) {
    YcChartView& view = client.find<YcChartView>(handle);
    const ScrollDistance distanceOf = scrollDistanceIn(ScrollUnit{unit});
    const bool horizontal = ScrollAxis{axis} == ScrollAxis::horizontal;
    if (!horizontal && ScrollAxis{axis} != ScrollAxis::vertical) return;
    put(distance, (view.*distanceOf)(horizontal ? Axis::x : Axis::y, percent));
  });
}

int ycFitIntoView(YcClientId clientId, YcHandle view, YcHandle objects) {
  return command(__func__, clientId, {view, objects}, [&](YcClient& client) {
    fitIntoView(client.find<YcView>(view), client.find(objects));
  });
}

int ycPrintView(YcClientId clientId, YcHandle view, int32_t attribute) {
  return command(__func__, clientId, {view, attribute}, [](YcClient&) {});
}

int ycDrawGraphObjInView(YcClientId clientId, YcHandle nodeOrLink, YcHandle drawView,
                         YcHandle rect) {
  return command(painting(__func__), clientId, {nodeOrLink, drawView, rect}, [&](YcClient& client) {
    KlObject& object = client.find(nodeOrLink);
    YcDrawView& view = client.find<YcDrawView>(drawView, Result::wrongViewKind);
    // Without a legend entry the command ends here with nothing painted, before the rectangle is
    // looked up.
    if (!hasLegendIn(*view.getChart(), object)) return;
    const YcRect& area = client.find<YcRect>(rect);
    const PointDv first = area.first.devicePoint;
    const PointDv second = area.second.devicePoint;
    // Held under a name so that it lasts until the lambda ends and spans both calls below. As a
    // temporary it would be gone before the repaint.
    const YcChartSystem::RepaintContext context(*view.getChart(), &view);
    // Must come before repaint, which is told only the area and a flag and not which object to
    // draw.
    view.setLegendObject(nodeOrLink);
    view.repaint({first.x, first.y, second.x, second.y}, true);
  });
}

int ycGetHandlesForWindow(YcClientId clientId, int64_t window, int64_t /*unused*/,
                          YcHandle* project, YcHandle* chart, YcHandle* view) {
  return query(__func__, clientId, {window, 0, project, chart, view}, [&](YcClient& client) {
    const YcView* const found = YcChartSystem::of(&client.system()).findViewOfWindow(window);
    // Leaves before the first put, so the three outputs keep their values when no view belongs to
    // the window.
    if (!found) return Result::unknownView;
    put(project, handleOf(found->getChart()->getProject()));
    put(chart, handleOf(found->getChart()));
    put(view, handleOf(found));
    return Result::ok;
  });
}
