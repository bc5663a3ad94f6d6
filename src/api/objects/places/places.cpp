/*
 * Holds helpers shared by the commands on places: naming a band's kind, moving a position while
 * automatic extension is off, and reading a time from a call, where timeOrZero hands texts on to
 * timeOfText.
 */
#include "api/objects/places/places.h"

#include "foundation/core/guards.h"
#include "foundation/time/time.h"

namespace api {

BandKind kindOfBand(const YcBand& band) {
  constexpr struct {
    BandType types;
    PerAxis<BandKind> kind;
  } kinds[] = {
      {BandType::nodes | BandType::clusterBorder | BandType::center,
       {BandKind::row, BandKind::column}},
      {BandType::link, {BandKind::linkRow, BandKind::linkColumn}},
      {BandType::fixed, {BandKind::fixedRow, BandKind::fixedColumn}},
      {BandType::numeric, {.row = BandKind::numericRow}},
      {BandType::time, {.column = BandKind::timeColumn}},
      {BandType::table, {.column = BandKind::tableColumn}},
  };
  for (const auto& [types, kind] : kinds) {
    // The first matching row wins, so a band of several types takes the kind listed first.
    if (band.is(types)) return kind[band.getOrientation()];
  }
  return BandKind::other;
}

void moveWithoutNewBands(YcPosition& position, PointWd point) {
  YcChart& chart = chartOfPlace(position);
  // OnExit restores the old setting even if the move throws. The qualified calls bypass overrides
  // in derived charts.
  const OnExit restore([&chart, on = chart.isAutoExtend()] { chart.YcChart::setAutoExtend(on); });
  chart.YcChart::setAutoExtend(false);
  position.setPositionViaWd(chart.getRaster(), point);
}

Seconds timeOfText(Call& call) {
  if (call.text().empty()) refuse(Result::emptyText);
  return KlTime(&call.system, call.text()).value();
}

Seconds timeOrZero(Call& call) {
  const bool isText = YcCmdSystem::of(&call.system).timeMode == TimeMode::text;
  return isText ? timeOfText(call) : call.timeOrNone().value_or(0);
}

}  // namespace api
