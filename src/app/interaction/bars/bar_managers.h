#pragma once

#include "app/interaction/base/manager.h"

// The mouse on nodes and groups.
//
//   bar_actions.h              what a press begins
//   bar_drag.h and its like    what the pointer asks for: dates by bar_phantom.h, rows by rows/
//   changes/node_update.h      how that gets into the records, past the application, into the chart
namespace app {

// In the diagram: bars and summary bars, and with the stamp any place.
class RyBarNodeInteractionManager final : public RyInteractionManager {
 public:
  using RyInteractionManager::RyInteractionManager;

  std::optional<Offer> determineAction(const MouseInput& input) override;
  std::unique_ptr<Drag> beginDrag(Action action, const MouseInput& press) override;
  void handleClick(RyClickType type, Action action, const MouseInput& input) override;

 private:
  Action stampAction(Point at) const;
  std::unique_ptr<Drag> beginBarDrag(Action action, const MouseInput& press);
};

// In the rows of both tables, by which nodes and groups only move up and down.
class RyTableBodyInteractionManager final : public RyInteractionManager {
 public:
  using RyInteractionManager::RyInteractionManager;

  std::optional<Offer> determineAction(const MouseInput& input) override;
  std::unique_ptr<Drag> beginDrag(Action action, const MouseInput& press) override;
  void handleClick(RyClickType type, Action action, const MouseInput& input) override;

 private:
  Action rowAction(const MouseInput& input) const;
};

// Takes every place while records are dragged in from outside.
class DropManager final : public RyInteractionManager {
 public:
  using RyInteractionManager::RyInteractionManager;

  std::optional<Offer> determineAction(const MouseInput& input) override;
  std::unique_ptr<Drag> beginDrag(Action action, const MouseInput& entry) override;
};

}  // namespace app
