#pragma once

#include "app/interaction/base/manager.h"

namespace app {

// The calendar grids. Nothing is dragged there, and only a right click is told to the application.
class RyGridInteractionManager final : public RyInteractionManager {
 public:
  using RyInteractionManager::RyInteractionManager;

  std::optional<Offer> determineAction(const MouseInput& input) override;
  void handleClick(RyClickType type, Action action, const MouseInput& input) override;
};

}  // namespace app
