#pragma once

#include "app/interaction/base/manager.h"

namespace app {

// The sashes between the panes: a drag shares out the picture anew. The proportions of the tables
// and the histograms are stored with the layout attributes; the height of the additional diagram is
// the view's own, and the application hears nothing of it.
class RySashInteractionManager final : public RyInteractionManager {
 public:
  using RyInteractionManager::RyInteractionManager;

  std::optional<Offer> determineAction(const MouseInput& input) override;
  std::unique_ptr<Drag> beginDrag(Action action, const MouseInput& press) override;
  void handleClick(RyClickType type, Action action, const MouseInput& input) override;
};

}  // namespace app
