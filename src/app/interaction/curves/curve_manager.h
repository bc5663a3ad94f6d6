#pragma once

#include "app/interaction/base/manager.h"

namespace app {

// The curves of the histograms. A point that the application has set is dragged in time, in value
// or in both, as its curve allows; a click marks the curve. In the mode `insertCurvePoint` a click
// gives the marked curve of that histogram a new point.
class RyCurveInteractionManager final : public RyInteractionManager {
 public:
  using RyInteractionManager::RyInteractionManager;

  std::optional<Offer> determineAction(const MouseInput& input) override;
  std::unique_ptr<Drag> beginDrag(Action action, const MouseInput& press) override;
  void handleClick(RyClickType type, Action action, const MouseInput& input) override;
};

}  // namespace app
