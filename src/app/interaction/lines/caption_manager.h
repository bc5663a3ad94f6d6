#pragma once

#include "app/interaction/base/manager.h"

namespace app {

// The captions above and below the tables. The border of a column is dragged, or fitted to its
// texts by a double click; a click can sort the nodes by that column.
class RyTableHeaderFooterInteractionManager final : public RyInteractionManager {
 public:
  using RyInteractionManager::RyInteractionManager;

  std::optional<Offer> determineAction(const MouseInput& input) override;
  std::unique_ptr<Drag> beginDrag(Action action, const MouseInput& press) override;
  void handleClick(RyClickType type, Action action, const MouseInput& input) override;
};

}  // namespace app
