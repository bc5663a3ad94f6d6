#pragma once

#include <optional>

#include "app/interaction/bars/changes/node_update.h"
#include "app/interaction/bars/rows/auto_collapse.h"
#include "app/interaction/base/drag.h"

namespace app {

// A drag that changes or makes nodes. A derived class says what the pointer asks for.
class NodeDrag : public Drag {
 public:
  bool holdsBackUpdates() const override { return !isApplying_; }
  bool putsOff(Update kind) const override;

 protected:
  NodeDrag(RyMouseHandler& mouse, Action action, const MouseInput& press,
           TextView behaviorName = {});

  // As of the last `follow`.
  virtual NodeChange getChange() = 0;
  // Null when no group is to make room; else the one that the pointer is over, and the node's own.
  struct Whereabouts {
    RyBarGroup* pointed = nullptr;
    const RyBarGroup* home = nullptr;
  };
  virtual Whereabouts getWhereabouts() { return {}; }

  // Where the diagram shows by now what lay under the press: it may have been scrolled or zoomed.
  Point grabPixel() const;

 private:
  RyUpdateContextSet registerUpdateContexts(TextView behaviorName);
  void beginUpdate();

  bool prepare() override;
  EventStatus ask() override { return update_->ask(); }
  void apply() override;
  void removeFeedback() override;
  void updateLive() override;

  std::optional<Point> grabbedAt_;  // in world units
  RyUpdateContextSet dueWhileDragging_;
  AutoCollapse autoCollapse_;
  std::optional<NodeUpdate> update_;
  bool isPreviewing_ = false;
  bool isApplying_ = false;
};

}  // namespace app
