#pragma once

#include "app/interaction/base/manager.h"

namespace app {

// The calendar grids. Nothing is dragged there. A click is told to the application, and unless that
// refuses, it clears the selection like any other beside the bars.
class RyGridInteractionManager final : public RyInteractionManager {
 public:
  using RyInteractionManager::RyInteractionManager;

  std::optional<Offer> determineAction(const MouseInput& input) override;
  void handleClick(RyClickType type, Action action, const MouseInput& input) override;
};

}  // namespace app
