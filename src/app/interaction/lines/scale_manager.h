#pragma once

#include "app/interaction/base/manager.h"

namespace app {

// The time scales, and the numeric scales of the histograms. The border between two sections of a
// time scale is dragged to another date; any other drag stretches the section under the press.
class RyScaleInteractionManager final : public RyInteractionManager {
 public:
  using RyInteractionManager::RyInteractionManager;

  std::optional<Offer> determineAction(const MouseInput& input) override;
  std::unique_ptr<Drag> beginDrag(Action action, const MouseInput& press) override;
  void handleClick(RyClickType type, Action action, const MouseInput& input) override;

 private:
  Offer offerOnTimeScale(const MouseInput& input) const;
  Offer offerOnNumericScale(const MouseInput& input) const;
};

}  // namespace app
