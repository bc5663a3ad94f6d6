#pragma once

#include "app/interaction/bars/node_drag.h"

// Drags that bring new nodes. Those are made at the release: until then the document has nothing
// of them.
namespace app {

// Whether a new node may go into the row at this pixel of the diagram.
bool takesNewNodes(RyBarView& view, Point pixel);

// The stamp: a node in the row of the press, from the time step nearest to that up to the one
// nearest to the pointer, or to a snap target there.
class StampDrag final : public NodeDrag {
 public:
  StampDrag(RyMouseHandler& mouse, const MouseInput& press)
      : NodeDrag(mouse, Action::createNode, press) {}

  std::optional<DateSpan> getBarDates() const override;  // nothing where no bar comes about

 private:
  void follow(const MouseInput& input) override;
  NodeChange getChange() override;
  DateSpan drawnDates(const GfCalendar& calendar) const;
  bool writeDates(RyLogicNode& node, RyBarGroup* group) const;

  Point pointer_;
  KeyState keys_;
};

// By a key: a node without dates, in a row above what was marked last, or below all others.
class RowDrag final : public NodeDrag {
 public:
  RowDrag(RyMouseHandler& mouse, const MouseInput& press)
      : NodeDrag(mouse, Action::createNode, press) {}

 private:
  void follow(const MouseInput&) override {}
  NodeChange getChange() override;
};

// Records that come from outside of the control, each as a text. Their nodes go into the row under
// the pointer. If they may move in time too, the middle of the first comes to lie there.
class DropDrag final : public NodeDrag {
 public:
  DropDrag(RyMouseHandler& mouse, const MouseInput& entry, std::vector<Text> records)
      : NodeDrag(mouse, Action::dragDropNode, entry), records_(std::move(records)) {}

 private:
  void follow(const MouseInput& input) override { pointer_ = input.at; }
  NodeChange getChange() override;

  std::vector<Text> records_;
  Point pointer_;
};

}  // namespace app
