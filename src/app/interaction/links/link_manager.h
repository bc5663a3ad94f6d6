#pragma once

#include <vector>

#include "app/interaction/base/manager.h"

namespace app {

class RyLink;

// With the pencil, a drag from one bar to another links them. With the scissors a click deletes a
// link; other clicks on links are only told to the application.
class RyLinkInteractionManager final : public RyInteractionManager {
 public:
  using RyInteractionManager::RyInteractionManager;

  std::optional<Offer> determineAction(const MouseInput& input) override;
  std::unique_ptr<Drag> beginDrag(Action action, const MouseInput& press) override;
  void handleClick(RyClickType type, Action action, const MouseInput& input) override;
};

// Those that lie nearest to a pixel of the diagram, up to four pixels off.
std::vector<RyLink*> getLinksAtPoint(RyBarChart& chart, const GfView& pane, Point pixel);

}  // namespace app
