#pragma once

#include "app/interaction/base/manager.h"

namespace app {

// The world view. Its frames are dragged to scroll the panes and resized to zoom them, and a click
// beside them brings that place to the middle of the diagram's pane. While it or the legend floats,
// its window is moved, resized and closed.
class RyWorldViewInteractionManager final : public RyInteractionManager {
 public:
  using RyInteractionManager::RyInteractionManager;

  std::optional<Offer> determineAction(const MouseInput& input) override;
  std::unique_ptr<Drag> beginDrag(Action action, const MouseInput& press) override;
  void handleClick(RyClickType type, Action action, const MouseInput& input) override;
};

}  // namespace app
