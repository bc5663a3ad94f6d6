#pragma once

#include "engine/layout/link_layouter.h"

// What the layouters of nets ask about the two ends of a link before they choose its bands.
namespace engine {

enum class LinkEndFlags : uint32_t {
  none = 0,
  sameRow = 1,
  startHasNeighbours = 2,  // other links turn into the port that is there
  endHasNeighbours = 4,
  nextColumn = 16,  // the end's column lies in the band that follows that of the start
  sameColumn = 32,
  noStartPort = 64,  // the node has no port of that code yet
  noEndPort = 128,
  notFacing = 1024,  // the two sides do not look at each other
};
VOCABULARY_FLAGS(LinkEndFlags);

LinkEndFlags getLinkEndFlags(const YcLinkInfo& info);

// Routes are searched from lower to higher bands, in bands of the link's orientation.
struct RouteBands {
  YcBand* first;
  YcBand* last;
};
// For a link that has its ports. `reversed`: the search begins at its end. An end that may keep
// `withinRank` takes a link track of its own rank where there is one.
struct WithinRank {
  bool atStart;
  bool atEnd;
};
RouteBands getRouteBands(const YcLinkInfo& info, bool reversed, WithinRank withinRank);

}  // namespace engine
