#pragma once

#include <vector>

#include "app/engine_names.h"

namespace app {

class RyBarGroup;
class RyGroupHandler;

// While the chart follows a drag, groups whose level wants that make room: they collapse when they
// are out of the way, and expand under the pointer.
class AutoCollapse {
 public:
  struct Allowed {
    bool collapsing = false;
    bool expanding = false;
  };

  AutoCollapse(RyGroupHandler& groups, Allowed allowed) : groups_(groups), allowed_(allowed) {}

  // The groups that lead to the dragged node stay open.
  void followPointer(RyBarGroup* pointed, const RyBarGroup* home);
  void takeBack();  // every group is as it was
  void finish();    // those stay as they are whose level does not restore them

 private:
  void force(RyBarGroup& group, bool collapsed);

  RyGroupHandler& groups_;
  Allowed allowed_;
  Watched<RyBarGroup> pointed_;
  std::vector<Watched<RyBarGroup>> forced_;
};

}  // namespace app
