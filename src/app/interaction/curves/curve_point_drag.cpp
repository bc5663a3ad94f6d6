/*
 * Drags one point of a curve in time, in value or in both. beginCurvePointDrag() looks for a point
 * under the press and makes a drag only if there is one. For an input, follow() has a fresh
 * phantom say where the point would go and keeps that in moved_, which the other steps compare
 * with original_, put to the application and write into the curve. Values are full heights in the
 * histogram until apply() takes off the base.
 */
#include "app/interaction/curves/curve_point_drag.h"

#include <algorithm>
#include <cfloat>
#include <cmath>

#include "app/histograms/histogram.h"
#include "app/interaction/mouse_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/settings/client.h"
#include "app/views/bar_view.h"
#include "wrapper/grids.h"
#include "wrapper/phantoms.h"

namespace app {
namespace {

struct PointDirections {
  Action action;
  PointMove move;
  DragMode mode;
  UpdateContext context;
};
// One row ties an action to the part of the point that is written back and to the way its phantom
// may move, so the two must agree.
constexpr PointDirections kPointDirections[] = {
    {Action::moveCurvePointX, PointMove::time, DragMode::horizontal, UpdateContext::curveX},
    {Action::moveCurvePointY, PointMove::value, DragMode::vertical, UpdateContext::curveY},
    {Action::moveCurvePoint, PointMove::both, DragMode::free, UpdateContext::curveXAndY},
};

// The engine's phantom of one point, grabbed at a pixel. It would be painted into the picture, so
// it lives no longer than one input.
class GrabbedPoint {
 public:
  GrabbedPoint(RyBarView& view, const RyCurve& curve, DragMode mode, Point pixel)
      : chart_(view.getChart().getGfChart()),
        quiet_(view.getChart().getClient()),
        pane_(view.getViewComponent(RyBarChartComponent::Histogram).getGfChildView()),
        phantom_(chart_) {
    if (!pane_) return;
    phantom_.set(PhantomAttr::positioning, PhantomPositioning::exact);
    phantom_.set(PhantomAttr::mode, mode);
    phantom_.set(CurvePhantomAttr::snapsToGrid, true);
    phantom_.set(CurvePhantomAttr::curve, curve.getGfCurve());
    GfPointPosition start(chart_);
    start.setViaDeviceCoordinates(*pane_, pixel);
    phantom_.draw(*pane_, start, pixel);
  }

  // As it is drawn; nothing when no point was found.
  std::optional<CurveEntry> getOriginal() const {
    // A negative index means that the phantom found no point at the press.
    if (!pane_ || phantom_.get(CurvePhantomAttr::point) < 0) return {};
    return read(PhantomAttr::startPosition);
  }

  // The time and the value of the place to which it goes with the pointer.
  std::optional<CurveEntry> moveTo(Point pixel) {
    // Needs a pane, so getOriginal() must have given a point before. follow() keeps to this, as an
    // empty result never equals original_.
    phantom_.draw(*pane_, pixel);
    return read(PhantomAttr::currentPosition);
  }

 private:
  std::optional<CurveEntry> read(const PhantomAttr::Get<Filled<PositionAttr>>& which) const {
    GfCurvePointPosition position(chart_);
    if (phantom_.fill(which, position) != Result::ok) return {};
    return CurveEntry{position.get(PositionAttr::seconds), position.get(PositionAttr::exactValue)};
  }

  GfChart& chart_;
  // Stands before phantom_, so it is built earlier and outlives it.
  QuietErrors quiet_;
  const GfView* pane_;
  GfCurvePhantom phantom_;
};

class CurvePointDrag final : public Drag {
 public:
  CurvePointDrag(RyMouseHandler& mouse, const PointDirections& directions, const MouseInput& press,
                 RyHistogram& histogram, RyCurve& curve, CurveEntry point)
      : Drag(mouse, directions.action, press),
        directions_(directions),
        curves_(histogram.getCurveHandler()),
        curve_(&curve),
        original_(point) {
    registerUpdateContext(directions.context, curve.getString(RyCurve::kUpdateBehaviorName));
  }

 private:
  RyCurve& curve() const { return *curve_.get(); }
  // The curve can be deleted or taken out of the chart while the button is held.
  bool hasItsObjects() const override {
    return curve_.get() && curve().isInstalled() && curve().isMarkable();
  }

  // Nothing moves once another point has come to lie under the press.
  void follow(const MouseInput& input) override {
    // Starting from the original each time means that every early return below leaves no change,
    // and prepare() then answers false.
    moved_ = original_;
    GrabbedPoint point(view(), curve(), directions_.mode, pressPoint());
    if (point.getOriginal() != original_) return;
    const std::optional<CurveEntry> to = point.moveTo(input.at);
    if (!to) return;

    // The phantom snaps to the grid, so its time is taken only if the pointer has moved sideways.
    // A point at time 100 and value 5 that is pulled straight up to 8 becomes 100 and 8.
    if (directions_.move != PointMove::value && input.at.x != pressPoint().x && to->time != 0) {
      moved_.time = to->time;
    }
    // The tolerance keeps a tiny difference in the value read back from counting as a change.
    if (directions_.move != PointMove::time && input.at.y != pressPoint().y &&
        std::abs(to->value - original_.value) > DBL_EPSILON) {
      moved_.value = to->value;
    }
  }

  bool prepare() override { return moved_ != original_; }

  EventStatus ask() override {
    EventStatus status = EventStatus::byDefault;
    // Times are passed as they are, but the value as a difference: from 5 to 8 it is 3.
    view().eventCurveModify(*curve().getGfCurve(), original_.time, moved_.time,
                            moved_.value - original_.value, status);
    return status;
  }

  // At the borders of the visible time the engine has points that the curve lacks.
  void apply() override {
    // An older backup is dropped first, so that undoing leads back to the points as they are right
    // now.
    curves_.backupSetExternPoints(RyCurve::Backup::discard, curve());
    curves_.backupSetExternPoints(RyCurve::Backup::save, curve());
    // The watched pointer is copied into the step, which does nothing once the curve is gone. This
    // test also guards the reference to the handler, which lasts only as long as the curve.
    undo().note([&curves = curves_, curve = curve_] {
      if (!curve.get()) return;
      curve.get()->backupPoints(RyCurve::Backup::restore);
      curve.get()->backupPoints(RyCurve::Backup::discard);
      curves.updateCurve(*curve.get());
    });
    // The base is taken at the time from which the point comes, not at its new one.
    const double value = moved_.value - getBaseValue(curves_, curve(), original_.time);
    if (!curves_.modifySetExternPoint(curve(), original_.time, moved_.time, value,
                                      directions_.move)) {
      curves_.addSetExternPoint(curve(), moved_.time, value);
    }
    curves_.updateCurve(curve());
  }

  void report() override {
    // Once the change stands, the points saved by apply() are no longer needed.
    curves_.backupSetExternPoints(RyCurve::Backup::discard, curve());
    view()
        .getEventInfoHandler()
        .getEventInfo(EventType::curveModified)
        .addObject(*curve().getGfCurve());
  }

  const PointDirections& directions_;
  RyCurveHandler& curves_;  // lasts as long as the curve does
  Watched<RyCurve> curve_;
  CurveEntry original_;
  CurveEntry moved_;
};

}  // namespace

// The height on which a curve's own points stand: its added value, its sum before that time and
// the levels of the curves it is stacked on. With 2, 0 and two curves below at 3 and 4 it is 9.
double getBaseValue(const RyCurveHandler& curves, const RyCurve& curve, uint32_t time) {
  double base = curve.getAddValue() + curve.getSumBefore(time);
  const RyCurve* below = &curve;
  // The number of curves limits the steps, so references that run in a circle come to an end.
  // Among three curves at most two can lie below.
  for (int depth = 1; depth < curves.size(); ++depth) {
    below = curves.find(below->getString(RyCurve::kStackReferenceCurve));
    if (!below) break;
    base += below->getLevel(time);
  }
  return base;
}

std::unique_ptr<Drag> beginCurvePointDrag(RyMouseHandler& mouse, Action action,
                                          const MouseInput& press, RyHistogram& histogram,
                                          RyCurve& curve) {
  // The action must be one of the three in the table, since the result of the search is used
  // directly.
  const PointDirections& directions =
      *std::ranges::find(kPointDirections, action, &PointDirections::action);
  // The phantom is a temporary and gone by the end of this statement, before the drag makes its
  // own.
  const std::optional<CurveEntry> point =
      GrabbedPoint(mouse.view(), curve, directions.mode, press.at).getOriginal();
  if (!point) return nullptr;
  return std::make_unique<CurvePointDrag>(mouse, directions, press, histogram, curve, *point);
}

}  // namespace app
