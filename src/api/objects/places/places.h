#pragma once

#include "api/commands/object_kind.h"
#include "engine/core/chart/chart.h"
#include "engine/raster/position.h"

// What the commands of positions, bands, rectangles, frames and areas share.
namespace api {

template <class Owned>
YcChart& chartOfPlace(const Owned& object) {
  YcChart* const chart = ownerOf<YcChart>(object);
  if (!chart) refuse(Result::noChart);
  return *chart;
}

BandKind kindOfBand(const YcBand& band);

// Also in a chart that extends itself.
void moveWithoutNewBands(YcPosition& position, PointWd point);

// The time that a text names in the client's date format; 0 when it names none. An empty text is
// refused.
Seconds timeOfText(Call& call);
// The same for a time in the form that the client has chosen.
Seconds timeOrZero(Call& call);

}  // namespace api
