#pragma once

#include "app/interaction/bars/bar_phantom.h"
#include "app/interaction/bars/node_drag.h"

namespace app {

class RyLayerBase;

// Moves, resizes or copies a node, by its bar or by its row in a table. Where the settings say so,
// the other marked nodes go along.
class BarDrag final : public NodeDrag {
 public:
  // Without a layer, the whole bar is meant.
  BarDrag(RyMouseHandler& mouse, Action action, const MouseInput& press,
          RyLayerBase* layer = nullptr);

  Cursor getDragCursor() const override { return cursorFor(target_, getAction()); }
  std::optional<PhantomDescription> describePhantom() const override;
  std::optional<DateSpan> getBarDates() const override;
  bool isObjectInInteraction(const GfDCUser& object) const override;
  bool hasItsObjects() const override;
  void letGoOf(const GfDCUser& object) override { phantoms_.letGoOf(object); }

 private:
  void follow(const MouseInput& input) override;
  NodeChange getChange() override;
  Whereabouts getWhereabouts() override;
  void report() override;
  void takeBackLiveChange() override;
  void updateLive() override;
  void removeFeedback() override;

  void fixMoveDirection(Point pointer);
  std::optional<PointedRow> pointedRow() const;  // nothing for an action that keeps the row
  std::optional<RowTarget> findTarget() const;
  std::optional<int32_t> findSubRow() const;
  bool takesMarkedNodes() const;
  bool travelsAlong(const RyLogicNode* node) const;
  std::vector<RyLogicNode*> draggedNodes() const;
  std::function<bool(RyLogicNode&)> dateWriter(std::span<RyLogicNode* const> dragged) const;
  BarSurroundings surroundings(std::span<RyLogicNode* const> dragged) const;
  GrabbedBar grabbedBar(RyLogicNode& node, Point at) const;
  GrabbedBar grabbedBar() const { return grabbedBar(*node_.get(), grabPixel()); }
  GrabbedBar measuredBar() const;
  LivePhantoms::Look phantomLookOf(const RyLogicNode& node, bool leavesRow);
  void makePhantoms();

  RyBarChartComponent pane_;
  Watched<RyLogicNode> node_;
  Watched<RyLayerBase> layer_;
  Watched<RyLayerBase> pointedLayer_;  // whose dates follow the pointer exactly
  bool takesOneLayer_;
  bool waitsForDirection_;
  Point pointer_;
  KeyState keys_;
  std::optional<RowTarget> target_;
  LivePhantoms phantoms_;
};

}  // namespace app
