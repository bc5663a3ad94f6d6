#include "wrapper/grids.h"

#include "wrapper/appearance.h"
#include "wrapper/calendars.h"
#include "wrapper/chart.h"
#include "wrapper/core/family.h"
#include "wrapper/nodes.h"
#include "wrapper/view.h"

namespace wrapper {
namespace {

constexpr Family kGrids{.type = ObjectType::grid,
                        .create = ycCreateGrid,
                        .remove = ycDeleteGrid,
                        .set = ycSetGridAttr,
                        .get = ycGetGridAttr};
constexpr Family kValueLines{.type = ObjectType::valueLine,
                             .create = ycCreateValueLine,
                             .remove = ycDeleteValueLine,
                             .set = ycSetValueLineAttr,
                             .get = ycGetValueLineAttr};
constexpr Family kCurves{ObjectType::curve, ycCreateCurve, ycDeleteCurve, ycSetCurveAttr,
                         ycGetCurveAttr};

}  // namespace

GfGrid::GfGrid(GfChart& chart, GridKind kind) : Typed(kGrids, chart, int32_t(kind)) {}
GfGrid::GfGrid(GfClient& client, Handle handle)
    : Typed(kGrids, client, handle, Ownership::refers) {}

GfValueLine::GfValueLine(GfChart& chart, ValueLineKind kind)
    : Typed(kValueLines, chart, int32_t(kind)) {}
GfValueLine::GfValueLine(GfClient& client, Handle handle)
    : Typed(kValueLines, client, handle, Ownership::refers) {}

GfCurve::GfCurve(GfChart& chart, CurveKind kind) : Typed(kCurves, chart, int32_t(kind)) {}
GfCurve::GfCurve(GfClient& client, Handle handle)
    : Typed(kCurves, client, handle, Ownership::refers) {}

int GfCurve::modify(CurveOperation operation, const GfCalendar* calendar) {
  return call(ycModifyCurveData, getHandle(), int32_t(operation), 0, 0, handleOf(calendar), 0);
}

int GfCurve::addBlock(uint32_t start, uint32_t end, const GfCalendar* calendar, double value) {
  return call(ycModifyCurveDataDouble, getHandle(), int32_t(CurveOperation::addBlock),
              int32_t(start), int32_t(end), handleOf(calendar), value);
}

int GfCurve::addNodeBlock(const GfNode& node, const GfLayer& layer, const GfCalendar* calendar,
                          double value) {
  return addNodeBlock(node, layer, handleOf(calendar), value);
}

int GfCurve::addNodeBlock(const GfNode& node, const GfLayer& layer, NodeCalendar use,
                          double value) {
  return addNodeBlock(node, layer, use == NodeCalendar::ignored ? kIgnoreNodeCalendar : 0, value);
}

int GfCurve::addNodeBlock(const GfNode& node, const GfLayer& layer, Handle calendar, double value) {
  return call(ycModifyCurveDataDouble, getHandle(), int32_t(CurveOperation::addNodeBlock),
              node.getHandle(), layer.getHandle(), calendar, value);
}

std::optional<int32_t> GfCurve::identifyPoint(const GfView& view, Point pixel,
                                              CurvePointSearch search) const {
  int32_t point = 0;
  const int result = call(ycIdentifyCurvePoint, view.getHandle(), pixel.x, pixel.y, int32_t(search),
                          getHandle(), &point);
  return result == Result::ok ? std::optional(point) : std::nullopt;
}

}  // namespace wrapper
