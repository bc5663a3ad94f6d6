#pragma once

#include "app/interaction/bars/rows/row_pointing.h"
#include "app/interaction/base/drag.h"

namespace app {

// Moves a group of a level among its siblings, by its summary bar or its row in a table. No record
// changes by that.
class GroupDrag final : public Drag {
 public:
  GroupDrag(RyMouseHandler& mouse, Action action, const MouseInput& press);

  Cursor getDragCursor() const override { return cursorFor(target_, getAction()); }
  std::optional<PhantomDescription> describePhantom() const override;
  bool hasItsObjects() const override { return group_.get() != nullptr; }

 private:
  void follow(const MouseInput& input) override;
  bool prepare() override { return target_.has_value(); }
  EventStatus ask() override;
  void apply() override;

  RyBarChartComponent pane_;
  Watched<RyBarGroup> group_;
  std::optional<RowTarget> target_;
};

}  // namespace app
