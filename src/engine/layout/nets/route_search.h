#pragma once

#include <cstddef>
#include <vector>

#include "engine/layout/nets/occupancy.h"

// Chooses the bands for a link of a net chart. The full route is
//
//   start port's band, exit track, lane, entry track, end port's band
//
// A track is a sub-band of a rank on the port's side of the nodes. A lane in an end's own band
// needs no track at that end. A port across the flow leads into a track on its side, which is the
// lane.
namespace engine {

// Which of the lanes of its two ends a link tries first.
enum class LaneOrder { targetFirst, sourceFirst };

struct RouteQuest {
  const YcPort& start;
  const YcPort& end;
  Axis laneAxis;
  LaneOrder order = LaneOrder::targetFirst;
  YcBand* lane = nullptr;        // to be tried before all others
  YcBand* exitTrack = nullptr;   // from the start to that lane
  YcBand* entryTrack = nullptr;  // and on from there
  bool annotated = false;
  YcBand* annotationBand = nullptr;  // taken if the lane crosses it
};

struct BandRoute {
  std::vector<YcBand*> bands;  // from the start to the end; each crosses the one before
  std::size_t lane = 0;        // among them
  YcBand* annotationBand = nullptr;
};

// A route on which no piece crosses a node or lies on a link with which it shares no port. There
// always is one, if the bands of both nodes are ranks; the tracks that it needs are made.
BandRoute findRoute(BandOccupancy& occupancy, const RouteQuest& quest);

}  // namespace engine
