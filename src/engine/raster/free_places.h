#pragma once

#include <vector>

#include "engine/raster/bands/band.h"

// Searches for room: for a node, and for a straight piece of a link.
namespace engine {

class YcFrame;
class YcLinkSection;
class YcUnqLinkSect;

// The band itself if nodes can lie in it, else the next one that takes objects, else the one
// before; null without any.
YcBand* bandForNodes(const YcRaster& raster, YcBand& band);

// Walks through the cells of a raster, or of a frame, to the next one that is free. Where the bands
// run out it inserts ranks.
class FreeCellSearch {
 public:
  // Inside of a frame the walk returns to the bands of `start` whenever it reaches the frame's end.
  FreeCellSearch(YcRaster& raster, Crossing start, const YcFrame* frame = nullptr)
      : raster_(raster), frame_(frame), start_(start), cell_(start) {}

  Crossing cell() const { return cell_; }
  // Steps through the bands of an axis until the cell is free. A link that runs along such a band
  // ends the search, and is the answer; null means that the cell is free.
  YcLinkSection* search(Axis axis);

 private:
  YcGraphObject* occupant() const;
  bool stepInside(Axis axis);  // false at the end of the bands, or of the frame
  void step(Axis axis);

  YcRaster& raster_;
  const YcFrame* frame_;
  const Crossing start_;
  Crossing cell_;
};

// The links that may give way to a new one: those up to a level.
struct YieldingLinks {
  int maxLevel = 0;
  bool onlyEndingHere = false;  // they must start or end in the channel
  bool reroute = false;         // they are marked for a new route
  std::vector<YcUnqLinkSect*> found;
};

// Whether a link can run straight along a band, from one cross band to another. At its two ends it
// may meet links that give way; these are added to `yielding`.
bool isTrackFree(YcBand* channel, YcBand* from, YcBand* to, YieldingLinks* yielding = nullptr);

}  // namespace engine
