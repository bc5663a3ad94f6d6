#pragma once

#include "app/interaction/base/manager.h"

namespace app {

// The date lines. A movable one is dragged to another date. That is its own, or for the line in a
// node's row a field of that node's record, which then changes as with the drag of a bar.
class RyValueLineInteractionManager final : public RyInteractionManager {
 public:
  using RyInteractionManager::RyInteractionManager;

  std::optional<Offer> determineAction(const MouseInput& input) override;
  std::unique_ptr<Drag> beginDrag(Action action, const MouseInput& press) override;
  void handleClick(RyClickType type, Action action, const MouseInput& input) override;
};

// Whether a drag can take hold of a value line that the chart shows.
bool isMoveableDateLine(RyBarChart& chart, const GfObject& shown);

}  // namespace app
