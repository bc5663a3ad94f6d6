/*
 * Decides what the mouse can do with the curves of histograms, and carries out clicks on them.
 * Offers, drags and marking clicks each find the curve anew from the hit through curveOf().
 * Inserting a point instead takes the marked curve of the histogram at the pointer's height, so
 * the click need not hit a curve.
 */
#include "app/interaction/curves/curve_manager.h"

#include <cmath>

#include "app/histograms/histogram_handler.h"
#include "app/interaction/base/modifiable.h"
#include "app/interaction/curves/curve_point_drag.h"
#include "app/interaction/mouse_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/time_steps.h"
#include "app/scales/time_scale_handler.h"
#include "app/views/bar_view.h"
#include "app/views/histogram_commands.h"
#include "app/views/scrolling.h"
#include "wrapper/grids.h"

namespace app {
namespace {

struct CurveOfHistogram {
  RyHistogram& histogram;
  RyCurve& curve;
};

// Asks the histograms in turn for the object that was hit, and takes the first that knows it.
std::optional<CurveOfHistogram> curveOf(RyBarChart& chart, const Hit& hit) {
  if (hit.type != ObjectType::curve || !chart.getHistogramHandler()) return {};
  for (RyHistogram& histogram : *chart.getHistogramHandler()) {
    if (RyAttribute* const curve = histogram.getCurveHandler().searchElement(*hit.object)) {
      return CurveOfHistogram{histogram, static_cast<RyCurve&>(*curve)};
    }
  }
  return {};
}

Action actionOf(PointMove move) {
  switch (move) {
    case PointMove::time:
      return Action::moveCurvePointX;
    case PointMove::value:
      return Action::moveCurvePointY;
    case PointMove::both:
      return Action::moveCurvePoint;
    default:
      return Action::none;
  }
}

// At the nearest time step and whole value; a point that is there already gets that value.
void insertCurvePoint(RyBarView& view, Point pixel) {
  const std::optional<HistogramInView> shown = identifyHistogram(view, pixel.y);
  // Each histogram has its own marked curve; without one here the click does nothing.
  RyCurve* const curve = shown ? shown->histogram.getCurveHandler().getMarkedCurve() : nullptr;
  if (!curve || !isModifiable(shown->histogram, RyHistogram::kModificationAllowed)) return;
  const uint32_t time = stepForStart(view.getChart(), dateAtPixel(view, pixel.x));
  if (time > view.getChart().getTimeScaleHandler().getScaleEnd())
    return;  // no curve is drawn there
  RyCurveHandler& curves = shown->histogram.getCurveHandler();
  // The set point holds only what the curve adds to its base. A click at 12.4 on a base of 5 gives
  // 12 - 5 = 7.
  const double value = std::round(valueAtPixel(view, shown->histogram, pixel.y)) -
                       getBaseValue(curves, *curve, time);
  // Passing the same time twice leaves a point where it is and changes its value alone. Only when
  // that fails is a new one added, so no second point arises at one time.
  if (curves.modifySetExternPoint(*curve, time, time, value, PointMove::value) ||
      curves.addSetExternPoint(*curve, time, value)) {
    curves.updateCurve(*curve);
  }
}

}  // namespace

std::optional<Offer> RyCurveInteractionManager::determineAction(const MouseInput& input) {
  if (mouse().getBasicMode() == BasicMode::insertCurvePoint) return Offer{Action::insertCurvePoint};
  const std::optional<CurveOfHistogram> hit = curveOf(chart(), input.hit);
  if (!hit) return {};
  if (!hit->curve.isMarkable() ||
      !isModifiable(hit->histogram, RyHistogram::kModificationAllowed)) {
    // A default offer, unlike the empty result above, says that a curve was hit but cannot be
    // changed.
    return Offer();
  }
  return Offer{
      actionOf(chart().getHistogramHandler()->getMoveCurvePointMode(hit->histogram, hit->curve))};
}

std::unique_ptr<Drag> RyCurveInteractionManager::beginDrag(Action action, const MouseInput& press) {
  // The press must lie on a curve, as it does for each move that determineAction() offers.
  const CurveOfHistogram hit = *curveOf(chart(), press.hit);
  return beginCurvePointDrag(mouse(), action, press, hit.histogram, hit.curve);
}

void RyCurveInteractionManager::handleClick(RyClickType type, Action action,
                                            const MouseInput& input) {
  if (action == Action::insertCurvePoint && type == RyClickType::left) {
    return insertCurvePoint(view(), input.at);
  }
  const std::optional<CurveOfHistogram> hit = curveOf(chart(), input.hit);
  if (!hit) return;
  const Watched curve(&hit->curve);
  const bool isAccepted =
      accepts(view().eventCurveClick({type, input.at}, hit->histogram, hit->curve));
  // The handler may have deleted the curve or taken it out of the chart, so both are tested before
  // it is marked.
  if (isAccepted && type == RyClickType::left && curve.get() && curve.get()->isInstalled()) {
    hit->histogram.getCurveHandler().toggleMarkCurve(*hit->curve.getGfCurve(), false);
  }
}

}  // namespace app
