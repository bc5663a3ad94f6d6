/*
 * Finds what the pointer holds in the floating windows and in the world view's frames, and turns
 * it into a drag or a click. `determineAction` makes the offer, and `beginDrag` and `handleClick`
 * repeat its hit tests at their own point, so they count on a window being there. The two kinds of
 * drag share a grip fixed at the press, work out a target area while they follow the pointer, and
 * apply it to the panes or the window. Both look their object up anew each time, because it can
 * disappear during a drag.
 */
#include "app/interaction/world/world_view_manager.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/views/bar_view.h"
#include "app/views/world/world_view.h"

namespace app {
namespace {

constexpr Grip kAllEdges = Grip::left | Grip::top | Grip::right | Grip::bottom;
// In pixels. Unlike the reach of the frames, it doesn't grow with the picture.
constexpr PixelSize kWindowEdgeReach{4, 4};
constexpr PixelSize kSmallestWindow{80, 60};

struct HeldFrame {
  RyBarChartComponent pane = RyBarChartComponent::None;
  Grip grip = Grip::none;
};

// The reach is a 128th of the picture but at least 4 pixels, so a picture of 1920 by 1080 gives 15
// by 8. Where frames overlap, the first one with a grip wins. The world view must exist; without a
// hit the result has neither pane nor grip.
HeldFrame frameAt(RyBarView& view, Point pixel) {
  const PixelSize picture = view.getPictureSize();
  const PixelSize reach{std::max(picture.width / 128, 4), std::max(picture.height / 128, 4)};
  const RyWorldView& world = *view.getWorldView();
  if (!contains(world.getArea(), pixel)) return {};
  for (const RyWorldView::Frame& frame : world.getFrames()) {
    const Grip grip = findGrip(frame.area, pixel, frame.freeEdges, reach);
    if (grip != Grip::none) return {frame.pane, grip};
  }
  return {};
}

// The caption is tested before the edges, so a point in both moves the window instead of resizing
// it.
Grip windowGripAt(const RyAdditionalView& window, Point pixel) {
  if (!window.isFloating()) return Grip::none;
  if (contains(window.getCaptionArea(), pixel)) return Grip::inside;
  const Grip grip = findGrip(window.getWindow(), pixel, kAllEdges, kWindowEdgeReach);
  // The mask takes out `Grip::inside`: only the caption moves a window, and its content stays free
  // for the frames and for clicks.
  return grip & kAllEdges;
}

// The topmost one there. An edge can be held from outside.
RyAdditionalView* windowAt(RyBarView& view, Point pixel) {
  // The walk begins at the last view, so where two windows overlap the later one in the list gets
  // the pointer. A window that doesn't float has no grip but is still found by its area.
  for (const auto& window : view.getAdditionalViews() | std::views::reverse) {
    if (contains(window->getWindow(), pixel) || windowGripAt(*window, pixel) != Grip::none)
      return window.get();
  }
  return nullptr;
}

// Expects a grip that holds something: `Grip::none` would come out as a horizontal resize.
Cursor cursorOf(Grip grip) {
  if (grip == Grip::inside) return Cursor::move;
  const bool isAcross = has(grip, Grip::left | Grip::right);
  const bool isDown = has(grip, Grip::top | Grip::bottom);
  if (!isDown) return Cursor::resizeHorizontally;
  if (!isAcross) return Cursor::resizeVertically;
  // Left with top, or right with bottom, makes both tests equal and gives the falling diagonal.
  // Left with bottom makes them differ and gives the rising one.
  return has(grip, Grip::left) == has(grip, Grip::top) ? Cursor::resizeFalling
                                                       : Cursor::resizeRising;
}

// A corner yields the moves of both its edges: left with top becomes `leftEdge | topEdge`.
BrowserMoves browserMovesOf(Grip grip) {
  using enum BrowserMoves;
  if (grip == Grip::inside) return horizontal | vertical;
  constexpr std::pair<Grip, BrowserMoves> edges[] = {{Grip::left, leftEdge},
                                                     {Grip::right, rightEdge},
                                                     {Grip::top, topEdge},
                                                     {Grip::bottom, bottomEdge}};
  BrowserMoves moves = none;
  for (const auto& [edge, move] : edges) {
    if (has(grip, edge)) moves |= move;
  }
  return moves;
}

// Nothing can refuse either of these drags.
class UnaskedDrag : public Drag {
 public:
  UnaskedDrag(RyMouseHandler& mouse, Action action, const MouseInput& press, Grip grip)
      : Drag(mouse, action, press), grip_(grip) {}

 protected:
  Grip grip() const { return grip_; }
  // The distance from the press to the pointer, with the pointer first limited to the 16-bit
  // range. From a press at x = 100, a pointer at 40000 counts as 32767 and gives 32667.
  Point wayTo(Point pointer) const {
    const auto between = [](int from, int to) {
      return std::clamp<int>(to, INT16_MIN, INT16_MAX) - from;
    };
    return {between(pressPoint().x, pointer.x), between(pressPoint().y, pointer.y)};
  }

 private:
  Cursor getDragCursor() const override { return cursorOf(grip_); }
  EventStatus ask() override { return EventStatus::byDefault; }

  Grip grip_;
};

// Drags one pane's frame in the world view. Moving it scrolls the pane; resizing it zooms the
// panes and then scrolls, so that the frame's corner ends up where it was dragged.
class FrameDrag final : public UnaskedDrag {
 public:
  FrameDrag(RyMouseHandler& mouse, Action action, const MouseInput& press, HeldFrame held)
      : UnaskedDrag(mouse, action, press, held.grip), pane_(held.pane) {
    registerUpdateContext(action == Action::moveVisiblePart ? UpdateContext::worldViewPosition
                                                            : UpdateContext::worldViewSize,
                          world().settings().getString(RyAdditionalViewData::kUpdateBehaviorName));
  }

 private:
  RyWorldView& world() const { return *view().getWorldView(); }
  // Null when the world view is gone or has no frame for this pane. `hasItsObjects` reports just
  // that, and the other methods use the frame without a check of their own.
  const RyWorldView::Frame* frame() const {
    const RyWorldView* const world = view().getWorldView();
    if (!world) return nullptr;
    const auto found = std::ranges::find(world->getFrames(), pane_, &RyWorldView::Frame::pane);
    return found == world->getFrames().end() ? nullptr : &*found;
  }
  bool hasItsObjects() const override { return frame() != nullptr; }

  std::optional<PhantomDescription> describePhantom() const override {
    const PixelArea corner = world().getArea();
    PixelArea area = frame()->area;
    // The phantom is placed relative to the world view's area: a frame at x = 500 in an area that
    // begins at 480 is described at 20.
    area.x -= corner.x;
    area.y -= corner.y;
    const BrowserMoves moves = browserMovesOf(grip());
    // Resizing keeps the proportions, because it ends in a single zoom factor for both directions.
    return PhantomDescription{area, kWorldViewPane,
                              grip() == Grip::inside ? moves : moves | BrowserMoves::inProportion};
  }

  // Both areas are kept, since `apply` needs the old corner as well as the new one to find the
  // distance to scroll.
  void follow(const MouseInput& input) override {
    before_ = frame()->area;
    after_ = dragFrame(before_, grip(), wayTo(input.at), frame()->limits);
  }
  bool prepare() override { return after_ != before_; }

  void apply() override {
    RyBarView& panes = view();
    // Zoom and place are captured by value before anything changes, so undoing returns to the
    // state before this step.
    undo().note([&panes, zoom = panes.getZoom(), place = panes.getPlace()] {
      panes.zoomPanes(zoom);
      panes.returnTo(place);
    });
    // Both points and the pane's corner are read before `zoomTo` changes what is visible. With the
    // pane at 1000 and the frame dragged from 200 to 350 in chart coordinates, the pane scrolls to
    // 1150. If the frame's corner stayed put, the two points are equal and the pane goes back to
    // its old corner after the zoom.
    const Point from = world().pointAt({before_.x, before_.y});
    const Point to = world().pointAt({after_.x, after_.y});
    const Point corner = panes.getVisibleArea(pane_)->topLeft;
    if (grip() != Grip::inside) zoomTo(after_);
    scrollToPoint(panes, pane_, {corner.x + to.x - from.x, corner.y + to.y - from.y});
  }
  void report() override {
    // A move leaves the zoom as it was, so only resizing raises the event.
    if (grip() != Grip::inside) view().eventZoomFactorChanged();
  }

  // A table that gets narrower leaves its room to the diagram.
  void zoomTo(const PixelArea& wanted) {
    // At a corner the width decides, and the height follows from the common zoom.
    const bool isAcross = has(grip(), Grip::left | Grip::right);
    double excess = 0;
    // One correction may not be enough, as the visible area need not shrink in step with the zoom.
    // Each pass measures again, until the size was within one percent or eight passes are done.
    // The starting value of 0 ensures a first pass.
    for (int attempt = 0; attempt < 8 && std::abs(excess - 1) > 0.01; ++attempt) {
      const WorldArea shown = *view().getVisibleArea(pane_);
      // The ratio of the frame's present size to the wanted one, both in pixels. If 4000 units are
      // shown at a scale of 0.05, the frame is 200 wide; a wanted width of 100 gives 2, and the
      // zoom is doubled.
      excess = isAcross ? shown.width() * world().getScale().x / wanted.width
                        : shown.height() * world().getScale().y / wanted.height;
      view().zoomPanes(static_cast<int32_t>(std::lround(view().getZoom() * excess)));
    }
  }

  RyBarChartComponent pane_;
  PixelArea before_;
  PixelArea after_;
};

// Moves or resizes a floating window. It remembers the window's type instead of a pointer, so a
// window that is closed or docked meanwhile is noticed by `hasItsObjects`.
class WindowDrag final : public UnaskedDrag {
 public:
  WindowDrag(RyMouseHandler& mouse, Action action, const MouseInput& press,
             const RyAdditionalView& window)
      : UnaskedDrag(mouse, action, press, windowGripAt(window, press.at)),
        type_(window.getType()) {}

 private:
  RyAdditionalView* window() const { return view().getAdditionalView(type_); }
  bool hasItsObjects() const override { return window() && window()->isFloating(); }
  std::optional<PhantomDescription> describePhantom() const override {
    return PhantomDescription{window()->getWindow(), RyBarChartComponent::None,
                              browserMovesOf(grip())};
  }
  void follow(const MouseInput& input) override {
    after_ = dragWindow(window()->getWindow(), grip(), wayTo(input.at), kSmallestWindow,
                        view().getPictureSize());
  }
  bool prepare() override { return after_ != window()->getWindow(); }
  // One call serves both actions, since the area carries the position and the size.
  void apply() override { window()->moveWindow(after_); }

  AdditionalViewType type_;
  PixelArea after_;
};

}  // namespace

// An empty result means that no window lies there. An `Offer` without an action means that a
// window does, but nothing in it can be held; a click there can still scroll the diagram.
std::optional<Offer> RyWorldViewInteractionManager::determineAction(const MouseInput& input) {
  const RyAdditionalView* const window = windowAt(view(), input.at);
  if (!window) return {};
  // Tested before the grips, so that a close box within the caption closes the window instead of
  // moving it.
  if (contains(window->getCloseBox(), input.at)) return Offer{Action::closeWindow};
  if (const Grip grip = windowGripAt(*window, input.at); grip != Grip::none) {
    return Offer{grip == Grip::inside ? Action::moveWindow : Action::resizeWindow, cursorOf(grip)};
  }
  if (window->getType() != AdditionalViewType::world) return Offer{};
  const Grip grip = frameAt(view(), input.at).grip;
  if (grip == Grip::none) return Offer{};
  return Offer{grip == Grip::inside ? Action::moveVisiblePart : Action::resizeVisiblePart,
               cursorOf(grip)};
}

std::unique_ptr<Drag> RyWorldViewInteractionManager::beginDrag(Action action,
                                                               const MouseInput& press) {
  // The window is dereferenced unchecked: the action must have been offered for this same point.
  if (action == Action::moveWindow || action == Action::resizeWindow)
    return std::make_unique<WindowDrag>(mouse(), action, press, *windowAt(view(), press.at));
  return std::make_unique<FrameDrag>(mouse(), action, press, frameAt(view(), press.at));
}

void RyWorldViewInteractionManager::handleClick(RyClickType type, Action action,
                                                const MouseInput& input) {
  if (type != RyClickType::left) return;
  const AdditionalViewType window = windowAt(view(), input.at)->getType();
  if (action == Action::closeWindow) {
    // The window is hidden first, then the panes get their new widths, and the event comes last,
    // when the layout is settled.
    chart().getProject().getAdditionalViewHandler().toggleAdditionalViewVisibility(window);
    view().handlePaneUpdate(PaneUpdate::widths);
    return view().eventAdditionalViewClosed(window);
  }
  if (window != AdditionalViewType::world) return;
  const std::optional<WorldArea> all = view().getComponentArea(RyBarChartComponent::Diagram);
  const std::optional<WorldArea> shown = view().getVisibleArea(RyBarChartComponent::Diagram);
  // Only a click that hits no grip and lies within the world view's area goes on to scroll.
  if (action != Action::none || !all || !contains(view().getWorldView()->getArea(), input.at)) {
    return;
  }
  const Point middle = view().getWorldView()->pointAt(input.at);
  // The world view can show places outside the diagram; a click there does nothing.
  const bool isInDiagram = middle.x >= all->topLeft.x && middle.x <= all->bottomRight.x &&
                           middle.y >= all->topLeft.y && middle.y <= all->bottomRight.y;
  if (!isInDiagram) return;
  // Half the visible size is taken off to get the corner: a click at x = 5000 with 2000 visible
  // scrolls to 4000.
  scrollToPoint(view(), RyBarChartComponent::Diagram,
                {middle.x - shown->width() / 2, middle.y - shown->height() / 2});
}

}  // namespace app
