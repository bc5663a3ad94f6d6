#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engine/feedback/dates/date_placement.h"
#include "engine/links/link_section.h"

// What a node phantom learns of the dragged object when a drag starts. Shapes are seen from the
// pointer.
namespace engine {

class YcChart;
class YcCompoundObj;
class YcGraphObjBand;
class YcStructure;
class YcTimeBand;

// Between places and times. In a row with a grid the time also depends on y.
// Result::noTimeAxis for a band without one.
struct TimeRuler {
  YcTimeBand& band;
  const YcGraphObjBand* grid = nullptr;

  Seconds timeAt(PointWd point) const;
  int32_t xOf(Seconds time) const;  // outside of the band its nearer edge
};

// The times of a bar as it was grabbed.
struct GrabbedTimes {
  DragDates dates;
  PointWd point;            // of the pointer
  Seconds pointer = 0;      // the time there
  int64_t offset = 0;       // seconds of work from the start to that time
  bool isPickedUp = false;  // it lay in no chart: the pointer has taken it by one of its ends

  bool isMilestone() const { return dates.end <= dates.start; }
  // As if the pointer had taken it at that time.
  void takeAt(Seconds time, const TimeRuler& ruler);
  // With the pointer at another point. An end that has not moved has exactly its date.
  PointerTimes timesAt(PointWd to, const TimeRuler& ruler) const;
};

// The members of a collection, and the links among them.
struct ListFigure {
  std::vector<RectWd> rects;
  std::vector<Line> lines;

  std::optional<RectWd> box() const;
};

struct Grab {
  RectWd around;  // the outline
  std::optional<GrabbedTimes> times;
  Span layerHeight;           // from the centre line of a grid row
  uint32_t roundCorners = 0;  // as in Figure::Outline
  int32_t cornerRadius = 0;
  ListFigure list;
};

YcCompoundObj* barOf(const KlObject* node, const YcChart& chart);  // null for anything else

// Where a node, a box, a rectangle or a container lies in the chart; nothing when it lies nowhere.
std::optional<RectWd> rectOfObject(const KlObject& object, const YcChart& chart);
// The outline of such an object; one that lies nowhere is taken by its middle.
RectWd outlineAround(PointWd pointer, const KlObject& object, const YcChart& chart);
// Without a structure it has no links. What several links share is there once.
ListFigure figureOfList(PointWd pointer, std::span<KlObject* const> members, const YcChart& chart,
                        const YcStructure* links);

}  // namespace engine
