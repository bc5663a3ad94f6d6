#pragma once

#include <memory>
#include <optional>

#include "app/interaction/base/drag.h"

namespace app {

// What a press at a point would begin.
struct Offer {
  Action action = Action::none;
  std::optional<Cursor> cursor = {};  // unless it is the action's own
  int statusText = 0;                 // written on a hover: the number of a text,
  Text statusLine = {};               // or another one

  Cursor getCursor() const { return cursor.value_or(traitsOf(action).cursor); }
};

// Knows what the mouse can do with one kind of object. It keeps nothing between two inputs: each of
// its operations looks at the point anew.
class RyInteractionManager {
 public:
  explicit RyInteractionManager(RyMouseHandler& mouse) : mouse_(mouse) {}
  virtual ~RyInteractionManager() = default;

  // For hovers, presses and clicks alike. Nothing: it is not this manager's, and the next is asked.
  virtual std::optional<Offer> determineAction(const MouseInput& input) = 0;
  // For a drag action that it has just offered. Null when that can't begin after all.
  virtual std::unique_ptr<Drag> beginDrag(Action, const MouseInput& /*press*/) { return nullptr; }
  // The action is the one that it has just offered. No drag is under way.
  virtual void handleClick(RyClickType, Action, const MouseInput&) {}

 protected:
  RyMouseHandler& mouse() const { return mouse_; }
  RyBarView& view() const;
  RyBarChart& chart() const;

 private:
  RyMouseHandler& mouse_;
};

}  // namespace app
