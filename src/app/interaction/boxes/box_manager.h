#pragma once

#include "app/interaction/base/manager.h"
#include "vocabulary/marking.h"

namespace app {

class RyObjectContainerHandler;

// The boxes that float over the chart. They are moved by their middle, resized by their edges, and
// with the shift key dragged onto a bar to be anchored there. In the mode `createBox` a drag beside
// them draws a new one. A click marks a field, and a second one edits it.
class RyObjectContainerInteractionManager final : public RyInteractionManager {
 public:
  using RyInteractionManager::RyInteractionManager;

  std::optional<Offer> determineAction(const MouseInput& input) override;
  std::unique_ptr<Drag> beginDrag(Action action, const MouseInput& press) override;
  void handleClick(RyClickType type, Action action, const MouseInput& input) override;

 private:
  RyObjectContainerHandler& boxes() const;
  RyObjectContainer* boxOf(const Hit& hit) const;
  HotRegion zoneAt(RyObjectContainer& box, const MouseInput& input) const;
  void handleFieldClick(RyObjectContainer& box, const MouseInput& input);
};

}  // namespace app
