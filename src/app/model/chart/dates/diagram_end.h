#pragma once

#include <cstdint>
#include <unordered_map>

#include "app/chart_types.h"
#include "app/engine_names.h"

namespace app {

class RyBarChart;

inline constexpr uint32_t kLatestDate = 0xFFD02F00;  // of the engine's time base

// How far the diagram goes to the right. Where the end of the time scale follows the nodes, the
// scale goes on behind the end of the project: as far as labels and boxes reach, and as far as an
// output has room. Whoever lays out an output says so before anything is placed for it.
class DiagramEnd {
 public:
  explicit DiagramEnd(RyBarChart& chart) : chart_(chart) {}

  // Where the project ends in the chart, or what hangs at its last bars.
  int32_t getEndOfContents() const;
  int32_t getWidth() const;

  // An output, which nobody scrolls, has room for the labels of all bars. Many bars end on the same
  // day: of those, the one whose label reaches farthest counts.
  using LabelEnds = std::unordered_map<uint32_t, int32_t>;
  LabelEnds measureLabels() const;
  // The end of the contents with these labels, and with the free boxes as they stand now.
  int32_t getEndOfAll(const LabelEnds& labels) const;
  // What all labels need where the time scale is squeezed then, so that it has that width on each
  // of so many pages: they stay as long as they are.
  int32_t getEndOfLabels(const LabelEnds& labels, int32_t widthOnPage, int pages) const;

  // The diagram goes on to there, but never ends before the project. False when it does already.
  bool moveTo(int32_t x);
  // Where it takes so many pages beside each other, and has that width on the first one, it ends
  // with the last page that shows more than time. Until the next move.
  void fillPages(const LabelEnds& labels, int32_t widthOnPage, int pages);

 private:
  struct Place {
    int32_t wanted;
    int32_t reached;
    uint32_t scaleEnd;
    uint32_t projectEnd;
    bool followsNodes;
    bool operator==(const Place&) const = default;
  };
  bool followsNodes() const;
  int32_t getPresentEnd() const;
  int32_t rightEndOf(const GfNode& node) const;
  int32_t getEndOfObjects(const LabelEnds& labels) const;
  void prolongTo(int32_t x);

  RyBarChart& chart_;
  Place place_{};
};

// Between the engine's seconds and world units; what lies outside of the diagram gives its edge.
int32_t xOfDate(RyBarChart& chart, uint32_t date);
uint32_t dateAtX(RyBarChart& chart, int32_t x);

}  // namespace app
