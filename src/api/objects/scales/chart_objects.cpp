/*
 * Finds the chart that a drawn object belongs to and works through it: repainting, the draw list
 * and the drawing priority. Attribute tables hook in repaintBefore and repaintAfter, which both
 * lead to repaint. A stored priority of 0 counts as none given yet, and callers' priorities are
 * scaled before they are stored.
 */
#include "api/objects/scales/chart_objects.h"

#include "engine/core/chart/chart.h"
#include "engine/raster/position.h"

namespace api {
namespace {

constexpr int32_t kPriorityStep = 10;

}  // namespace

YcChart& chartOf(const YcGraphObject& object) {
  YcChart* const chart = ownerOf<YcChart>(dynamic_cast<const KlRObj&>(object));
  if (!chart) refuse(Result::noChart);
  return *chart;
}

void repaint(YcGraphObject& object) {
  YcChart& chart = chartOf(object);
  chart.followSnapTarget(object);
  if (object.isPlaced()) chart.invalidateGraphObject(&object);
}

Crossing checkedCell(Crossing cell, const YcChart& chart) {
  for (const YcBand* const band : {cell.row, cell.column}) {
    if (band && band->getChart() != &chart) refuse(Result::foreignObject);
  }
  return cell;
}

Crossing cellOf(const YcPosition& position, const YcChart& chart) {
  return checkedCell(position.getRasterPosition(chart.getRaster()), chart);
}

void enterDrawList(YcGraphObject& object) {
  // An object without a priority of its own enters at the callers' 0, which is stored as its
  // relative priority. One that has a priority is added with it.
  if (object.getDrawingPriority() == 0) return setCallersPriority(object, 0);
  chartOf(object).addPrioritizedObject(object);
}

void leaveDrawList(YcGraphObject& object) { chartOf(object).removePrioritizedObject(object); }

void deleteDrawnObject(KlObject& object) {
  auto& drawn = objectAs<YcGraphObject>(object);
  repaint(drawn);
  if (YcChart* const chart = ownerOf<YcChart>(objectAs<KlRObj>(object))) {
    chart->setObjectPriority(drawn, 0);
  }
  deleteFromOwner(object);
}

void setCallersPriority(YcGraphObject& object, int32_t priority) {
  // With a relative priority of 2, a caller's 3 is stored as 32 and read back as (32 - 2) / 10 =
  // 3. The attribute rows limit callers to 1000 either way, so the product stays within 10000 and
  // leaves room in int16_t.
  const int32_t own = priority * kPriorityStep + object.getRelativePriority();
  chartOf(object).setObjectPriority(object, static_cast<int16_t>(own));
}

int32_t getCallersPriority(const YcGraphObject& object) {
  return (object.getDrawingPriority() - object.getRelativePriority()) / kPriorityStep;
}

void setVisible(YcGraphObject& object, bool visible) {
  object.setVisibility(visible ? Visibility::shown : Visibility::hidden);
}

bool isVisible(const YcGraphObject& object) { return object.getVisibility() == Visibility::shown; }

int repaintBefore(Call& call, uint32_t needs) {
  if (call.sets) repaintAfter(call, needs);
  return Result::ok;
}

void repaintAfter(Call& call, uint32_t effect) {
  if (effect & kRepaint) repaint(objectAs<YcGraphObject>(*call.object));
}

}  // namespace api
