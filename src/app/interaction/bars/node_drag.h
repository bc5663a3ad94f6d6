#pragma once

#include <map>
#include <optional>
#include <vector>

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
  // Until somebody scrolls to other dates, that stays there, wherever the time scale begins.
  Point grabPixel() const;

  // The work that an update behaviour wants done during the drag. Asking registers it: the drag is
  // live as soon as one behaviour wants any.
  const RyUpdateContextSet& getDueContexts(TextView behaviorName);
  bool datesFollowLive(const RyLogicNode& node);

  void removeFeedback() override;
  void updateLive() override;

 private:
  void beginUpdate(NodeChange change);
  RyUpdateContextSet keepNodesThatAreDue(NodeChange& change);

  bool prepare() override;
  EventStatus ask() override { return update_->ask(); }
  void apply() override;

  std::optional<Point> grabbedAt_;  // in world units
  uint32_t grabbedDate_;
  uint32_t leftDate_;  // to which the view had been scrolled
  int32_t leftEdge_;   // of the view, in world units
  std::vector<UpdateContext> contexts_;
  std::map<Text, RyUpdateContextSet, std::less<>> dueByBehavior_;
  AutoCollapse autoCollapse_;
  std::optional<NodeUpdate> update_;
  std::optional<RyUpdateContextSet> previewed_;  // while the chart takes up a live change
  bool isApplying_ = false;
};

}  // namespace app
