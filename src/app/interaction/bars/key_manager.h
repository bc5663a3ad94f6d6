#pragma once

#include <optional>

#include "app/interaction/base/manager.h"
#include "vocabulary/time_unit.h"

namespace app {

// Moves a node, or with Shift its end, by a fixed step of work time instead of by the pointer. Its
// drags show no phantom, and end with their release wherever that is.
class RyBarNodeKeyInteractionManager final : public RyInteractionManager {
 public:
  using RyInteractionManager::RyInteractionManager;

  struct Step {
    int units = 0;
    std::optional<TimeUnit> unit = {};  // unless it is the node's own
  };
  void setKeyStep(Step step) { step_ = step; }

  std::optional<Offer> determineAction(const MouseInput& input) override;
  std::unique_ptr<Drag> beginDrag(Action action, const MouseInput& press) override;

 private:
  Step step_;
};

}  // namespace app
