/*
 * Carries out the mouse drags that move, resize, anchor and create boxes. While the pointer moves,
 * follow() only works out the result and draws a rubber shape; the box itself stays untouched.
 * prepare() then notes how to undo, writes the change and tells whether there was one, so that
 * ask() and report() can speak of a box that already has its new state. BoxDrag holds what the
 * drags share: the watched box, the point of the press, the rubber shape, and the kind of
 * modification that prepare() sets for the event.
 */
#include "app/interaction/boxes/box_drags.h"

#include "app/grouping/rows/logic_node.h"
#include "app/interaction/base/rubber_shapes.h"
#include "app/interaction/boxes/box_changes.h"
#include "app/interaction/boxes/box_sizes.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/views/bar_view.h"
#include "app/views/pointing.h"

namespace app {
namespace {

// Zones count from 1 to 9, row by row, and any other value would index outside the tables. Zone 6
// gives place 5, so column 2 and row 1: the right edge alone moves.
BrowserMoves browserMovesOf(HotRegion zone) {
  using enum BrowserMoves;
  // The middle has no edge in either table, so it is handled first and moves both ways.
  if (zone == HotRegion::center) return horizontal | vertical;
  constexpr BrowserMoves kColumns[] = {leftEdge, none, rightEdge};
  constexpr BrowserMoves kRows[] = {topEdge, none, bottomEdge};
  const int place = static_cast<int>(zone) - 1;
  return kColumns[place % 3] | kRows[place / 3];
}

// Works in world units, so the view may scroll meanwhile.
class BoxDrag : public Drag {
 protected:
  BoxDrag(RyMouseHandler& mouse, Action action, const MouseInput& press, RyObjectContainer* box,
          UpdateContext context)
      : Drag(mouse, action, press), box_(box), pressed_(worldAt(press.at)) {
    registerUpdateContext(context,
                          box ? box->getString(RyObjectContainer::kUpdateBehaviorName) : Text());
  }

  RyObjectContainerHandler& boxes() const {
    return chart().getProject().getObjectContainerHandler();
  }
  // Only valid while the box exists; hasItsObjects() tells.
  RyObjectContainer& box() const { return *box_.get(); }
  Point pressed() const { return pressed_; }
  // A pixel that has no place in the diagram counts as the origin.
  Point worldAt(Point pixel) const { return diagramPointAt(view(), pixel).value_or(Point()); }

  // The box can outlive its engine object, and the drag needs both.
  bool hasItsObjects() const override { return box_.get() && box().getGfObjectContainer(); }
  EventStatus ask() override { return view().eventObjectContainerModify(box(), modification_); }
  void report() override { reportBoxChange(view(), box(), modification_); }

  // A rectangle between the two points, or a line. Without a diagram there is nowhere to go.
  template <class Shape>
  void showRubberShape(Point from, Point to) {
    const GfView* const pane =
        view().getViewComponent(RyBarChartComponent::Diagram).getGfChildView();
    if (!pane) return cancel();
    // Made on the first step and drawn again on the later ones, until the feedback is removed.
    if (!shape_) shape_ = makeRubberShape<Shape>(chart().getGfChart());
    GfPointPosition start(chart().getGfChart());
    start.setViaWorldCoordinates(from);
    shape_->draw(*pane, start, *pixelOfDiagramPoint(view(), to));
  }
  // The position counts from the pane's inner corner, the size is the distance between the
  // corners. With the pane at (100, 50) and corners at (120, 80) and (200, 110), the outline is at
  // (20, 30) and measures 80 by 30. There is none when a corner has no pixel.
  std::optional<PhantomDescription> describeOutline(HotRegion zone) const {
    constexpr RyBarChartComponent kPane = RyBarChartComponent::Diagram;
    const BoxArea area = boxes().getArea(box());
    const std::optional<Point> from = pixelOfDiagramPoint(view(), {area.left, area.top});
    const std::optional<Point> to = pixelOfDiagramPoint(view(), {area.right, area.bottom});
    if (!from || !to) return {};
    const PixelArea pane = view().getViewComponent(kPane).getViewRect().inner;
    return PhantomDescription{{from->x - pane.x, from->y - pane.y, to->x - from->x, to->y - from->y},
                              kPane,
                              browserMovesOf(zone)};
  }
  void showOutline(const BoxArea& area) {
    showRubberShape<GfRubberRectPhantom>({area.left, area.top}, {area.right, area.bottom});
  }

  Watched<RyObjectContainer> box_;
  BoxModification modification_ = BoxModification::none;

 private:
  void removeFeedback() final { shape_ = nullptr; }

  Point pressed_;
  std::unique_ptr<GfPhantom> shape_;
};

class BoxMove final : public BoxDrag {
 public:
  BoxMove(RyMouseHandler& mouse, const MouseInput& press, RyObjectContainer& box)
      : BoxDrag(mouse, Action::moveBox, press, &box, UpdateContext::boxPosition) {}

  std::optional<PhantomDescription> describePhantom() const override {
    return describeOutline(HotRegion::center);
  }

 private:
  // The shift counts from the press, not from the last step, and is added to the unchanged area of
  // the box, so nothing adds up. Pressed at x 100 and now at 130, a box from 80 to 140 is shown
  // from 110 to 170.
  void follow(const MouseInput& input) override {
    const Point pointer = worldAt(input.at);
    const Point shift{pointer.x - pressed().x, pointer.y - pressed().y};
    const BoxArea area = boxes().getArea(box());
    topLeft_ = addOffset({area.left, area.top}, shift);
    showRubberShape<GfRubberRectPhantom>(topLeft_, addOffset({area.right, area.bottom}, shift));
  }

  bool prepare() override {
    const BoxArea before = boxes().getArea(box());
    noteBoxState(view(), box(), undo());
    boxes().moveObjectContainer(chart(), box(), topLeft_);
    modification_ = BoxModification::offset;
    // Compared with what the box really got, as it may end up where it was.
    return boxes().getArea(box()) != before;
  }

  Point topLeft_;
};

// Pulls one edge or corner. The limits are measured once, at the press, and hold for the whole
// drag.
class BoxResize final : public BoxDrag {
 public:
  BoxResize(RyMouseHandler& mouse, Action action, const MouseInput& press, RyObjectContainer& box,
            HotRegion zone)
      : BoxDrag(mouse, action, press, &box, UpdateContext::boxSize),
        zone_(zone),
        limits_(boxes().measureContainer(chart(), &box)) {}

  std::optional<PhantomDescription> describePhantom() const override {
    return describeOutline(zone_);
  }

 private:
  void follow(const MouseInput& input) override {
    // Starts from the box's own area each time, so a box that has folded over unfolds again when
    // the pointer returns.
    placement_ = pullBox(boxes().getArea(box()), zone_, worldAt(input.at), limits_);
    showOutline(placement_.area);
  }

  bool prepare() override {
    const BoxArea before = boxes().getArea(box());
    noteBoxState(view(), box(), undo());
    modification_ = BoxModification::size;
    // The result decides whether the event names the offset along with the size.
    if (boxes().placeObjectContainer(chart(), box(), placement_)) {
      modification_ |= BoxModification::offset;
    }
    return boxes().getArea(box()) != before;
  }

  HotRegion zone_;
  BoxLimits limits_;
  BoxPlacement placement_;
};

class BoxAnchoring final : public BoxDrag {
 public:
  BoxAnchoring(RyMouseHandler& mouse, const MouseInput& press, RyObjectContainer& box)
      : BoxDrag(mouse, Action::anchorBox, press, &box, UpdateContext::boxAnchor) {}

 private:
  void follow(const MouseInput& input) override {
    // Null over anything but a node. The last step before the release counts, and a node deleted
    // since then reads as null in prepare().
    target_ = dynamic_cast<RyLogicNode*>(input.hit.object);
    showRubberShape<GfRubberLinePhantom>(pressed(), worldAt(input.at));
  }

  bool prepare() override {
    const GfNode* const node = target_.get();
    if (!node) return false;
    noteBoxState(view(), box(), undo());
    modification_ = BoxModification::anchoring | BoxModification::offset;
    // Null in place of the node frees the box, which is what a release on its present anchor asks
    // for.
    return boxes().handleAnchoring(chart(), node == box().getAnchorNode() ? nullptr : node, box());
  }

  void apply() override { boxes().noteInteractiveChange(); }

  Watched<RyLogicNode> target_;
};

// There is no box before the release.
class BoxCreation final : public BoxDrag {
 public:
  BoxCreation(RyMouseHandler& mouse, const MouseInput& press)
      : BoxDrag(mouse, Action::createBox, press, nullptr, UpdateContext::boxSize),
        limits_(boxes().measureContainer(chart(), nullptr)) {}

 private:
  // Before the box is made, its absence must not end the drag; afterwards its loss does.
  bool hasItsObjects() const override { return !isMade_ || BoxDrag::hasItsObjects(); }

  void follow(const MouseInput& input) override {
    const auto [x, y] = pressed();
    // An empty area at the press is pulled by its lower right corner, and folds over when the
    // pointer goes left or up. Pressed at x 50 with the pointer at 20, it spans 20 to 50.
    placement_ = pullBox({x, y, x, y}, HotRegion::bottomRight, worldAt(input.at), limits_);
    showOutline(placement_.area);
  }

  bool prepare() override {
    // Only the width can be nothing here, as pullBox() gives at least one line of height.
    if (placement_.area.left == placement_.area.right) return false;
    // The note refers to this drag and reads the box at playback, so it can be written before the
    // box exists. It must not outlive the drag.
    undo().note([this] {
      if (box_.get()) boxes().deleteObjectContainer(chart(), box());
      // Without this, hasItsObjects() would miss the box just deleted.
      isMade_ = false;
    });
    box_ = &boxes().createObjectContainer(chart(), placement_);
    isMade_ = true;
    return true;
  }

  EventStatus ask() override {
    const auto [left, top, right, bottom] = placement_.area;
    // The event takes width and height, while the placement holds edges.
    return view().eventObjectContainerCreate(box(), {left, top, right - left, bottom - top});
  }

  void report() override {
    view().getEventInfoHandler().getEventInfo(EventType::boxCreated).addObject(box());
  }

  BoxLimits limits_;
  BoxPlacement placement_;
  bool isMade_ = false;
};

}  // namespace

std::unique_ptr<Drag> beginBoxMove(RyMouseHandler& mouse, const MouseInput& press,
                                   RyObjectContainer& box) {
  return std::make_unique<BoxMove>(mouse, press, box);
}

std::unique_ptr<Drag> beginBoxResizing(RyMouseHandler& mouse, Action action,
                                       const MouseInput& press, RyObjectContainer& box,
                                       HotRegion zone) {
  return std::make_unique<BoxResize>(mouse, action, press, box, zone);
}

std::unique_ptr<Drag> beginBoxAnchoring(RyMouseHandler& mouse, const MouseInput& press,
                                        RyObjectContainer& box) {
  return std::make_unique<BoxAnchoring>(mouse, press, box);
}

std::unique_ptr<Drag> beginBoxCreation(RyMouseHandler& mouse, const MouseInput& press) {
  return std::make_unique<BoxCreation>(mouse, press);
}

}  // namespace app
