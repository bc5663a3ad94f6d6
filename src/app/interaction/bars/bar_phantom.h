#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "app/interaction/base/drag.h"
#include "app/model/chart/dates/node_dates.h"

// Asks the engine's node phantom where a bar would land. Each question has a phantom of its own,
// drawn at the press point first: so the answer does not depend on the way that the pointer has
// taken, no picture shows a phantom, and none is left to go stale between two inputs. Only those of
// a live drag stay to be seen, until its next move.
namespace app {

class RyBarGroup;

struct GrabbedBar {
  GfNode& bar;
  const GfLayer* layer;  // null for all of them
  Action action;
  Point at;  // the pixel at which it was grabbed
};

// Which end of a bar an action takes hold of.
BarPart partOf(Action action);

// The rectangle for a browser; nothing for an action that has none.
std::optional<PhantomDescription> describeBar(RyBarView& view, const GrabbedBar& grabbed);

struct BarSurroundings {
  const GfCalendar& calendar;  // that it will have
  // With snap targets: the nodes that are none, and the group whose members and grids are, unless
  // that is their own.
  bool snaps = false;
  std::span<RyLogicNode* const> dragged = {};
  RyBarGroup* group = nullptr;
};

// Where the settings ask for it, unless the shift key is held.
bool snapsToTargets(RyBarChart& chart, KeyState keys);

// The date of the grabbed part at the press, and with the pointer there.
struct DateChange {
  uint32_t from;
  uint32_t to;
  int units;     // of the project's work time between the two; 0 may lead out of a gap in the work
  DateSpan bar;  // all of it, with the pointer there

  bool isNone() const { return from == to; }
  // Limits of the bar may allow fewer units. Then the pointer no longer tells where it goes.
  DateShift shiftBy(int allowed) const {
    return allowed == units ? DateShift(units, from, to) : DateShift(allowed);
  }
};
std::optional<DateChange> followPointer(RyBarView& view, const GrabbedBar& grabbed, Point pointer,
                                        const BarSurroundings& surroundings);

// During a live drag, what the chart itself cannot show before the release: a bar in another row, a
// copy, a node whose update behaviour has it wait. They are made before the move writes any dates,
// and drawn after that.
class LivePhantoms {
 public:
  enum class Look {
    none,
    outline,  // at the dates that the pointer means
    bar,      // at those that the node has
  };

  explicit LivePhantoms(RyBarView& view);
  ~LivePhantoms();

  // The first is the one under the pointer; the others follow its shift in time. Unless it stands
  // for a copy, a phantom takes the links of its node along.
  void add(const GrabbedBar& grabbed, Look look, const GfCalendar& calendar);
  void draw(Point pointer, const BarSurroundings& surroundings);
  void letGoOf(const GfDCUser& bar);  // the engine deletes no node that a phantom holds
  void clear();

 private:
  struct Shown;

  RyBarView& view_;
  std::vector<Shown> shown_;
};

}  // namespace app
