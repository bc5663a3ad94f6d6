#pragma once

#include "engine/links/connector_route.h"

// How a link between two bars passes the rows that lie between theirs.
namespace engine {

class YcTimeBand;

// The heights at which the rows of its ends face each other.
struct FacingEdges {
  int32_t atStart;
  int32_t atEnd;
};
FacingEdges findFacingEdges(const Connection& connection);

// Upright, at one x or two: then it changes between two rows, at that height.
struct Passage {
  int32_t atStart;
  int32_t atEnd;
  int32_t change = 0;
  bool operator==(const Passage&) const = default;
};
// Names lead a link that far aside from its ends at most, within the times of the chart: nobody
// could follow a longer way, and a picture need not ask all links that lie beyond.
Span reachAside(Span ends, const YcTimeBand& times);
// At the usual x, or else where the way past names and milestones is shortest. A long way around
// them gives way to two lines.
Passage findPassage(const Connection& connection, int32_t usual);

}  // namespace engine
