/*
 * Keeps for each view the figure of a drag as it stands there, and swaps it when the pointer or
 * the view moves. Draws, moves and scrolls first settle current_, then go through refresh to
 * replaceFigure, where entries of showings_ are added and removed. From there a figure reaches the
 * window in one of two ways: setFlipped inverts its lines on the screen canvas, or repaint has its
 * area painted again and paintDuringRepaint puts it on top. Chart and views are plain pointers
 * here, so forget must be called before one of them goes.
 */
#include "engine/feedback/phantom.h"

#include <algorithm>

#include "canvas/screen/screen_canvas.h"
#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/views/view.h"
#include "engine/feedback/drag_modes.h"
#include "engine/raster/raster.h"
#include "engine/raster/raster_search.h"
#include "foundation/core/guards.h"

namespace engine {

YcPhantom::YcPhantom(YcChart& chart)
    : KlRObj(chart.getSystem()), system_(&chart.getChartSystem()), chart_(&chart) {
  // The list does not keep the phantom alive, so the destructor has to take it out again.
  system_->phantoms.push_back(this);
}

YcPhantom::~YcPhantom() noexcept { std::erase(system_->phantoms, this); }

void YcPhantom::setChart(YcChart* chart) {
  if (chart == chart_) return;
  // This comes before chart_ changes, so that a kind can still reach the old chart while it lets
  // go of what belongs to it.
  leaveChart();
  chart_ = chart;
}

// The pointer

RectWd YcPhantom::getRect() {
  return {start_.world.x, start_.world.y, current_.world.x, current_.world.y};
}

// A coordinate of 0 counts as not set yet.
YcPhantom::Place YcPhantom::constrained(const Place& pointer) const {
  // With a mode that does not move along x, a pointer going from {500, 200} to {800, 300} ends at
  // {500, 300}. If the old x were still 0, it would take the 800. World and pixel places are
  // treated apart, each against its own old value.
  const auto keepFixed = [moves = traitsOf(constraintMode)](auto now, auto wanted) {
    if (!moves.alongX() && now.x != 0) wanted.x = now.x;
    if (!moves.alongY() && now.y != 0) wanted.y = now.y;
    return wanted;
  };
  return {keepFixed(current_.world, pointer.world), keepFixed(current_.pixel, pointer.pixel)};
}

YcPhantom::Place YcPhantom::placeOfPixel(YcView& view, PointDv pixel) const {
  return constrained({view.getCanvas().dvToWd(pixel), pixel});
}

void YcPhantom::startAt(const Place& place) {
  // The start takes the place as given, whereas current_ keeps a coordinate that the mode fixes
  // and that was set before.
  start_ = place;
  current_ = constrained(place);
  if (chart_) started();
}

void YcPhantom::drawAt(YcView& view, PointDv pixel) {
  // followPointer and the repaints may run code of the application that gives up the last
  // reference to this phantom.
  const Ref<YcPhantom> held = this;
  setChart(view.getChart());
  if (!chart_) return;
  // Must be set before followPointer: forget and detach clear it, and the comparison after that
  // call relies on this.
  lastView_ = &view;
  view.updateCanvasOrigin();
  if (isDrawable()) {
    hasBeenDrawn_ = true;
    current_ = placeOfPixel(view, pixel);
    followPointer(view, Cause::draw);
    if (lastView_ != &view) return;  // the application has deleted one of the two
  }

  std::vector<Ref<YcView>> views = viewsToFollowIn();
  if (views.empty()) views.emplace_back(&view);
  for (const Ref<YcView>& each : views) {
    each->updateCanvasOrigin();
    // Lends buildFigure the place that the pixel has in this view. The shared place returns at the
    // end of each round, so that the next view is worked out from it and not from its neighbour.
    const Restore pointer(current_,
                          followsPixelInEachView() ? placeOfPixel(*each, pixel) : current_);
    refresh(*each);
  }
}

void YcPhantom::moveTo(const Place& place) {
  current_ = constrained(place);
  for (const Ref<YcView>& view : viewsToFollowIn()) refresh(*view);
}

bool YcPhantom::staysOnDevice() const {
  return scrollMode == PhantomScrolling::staysOnDevice ||
         (scrollMode == PhantomScrolling::automatic && !addedWithChart_);
}

void YcPhantom::followScroll(YcView& view, PointDv moved) {
  const Showing* const showing = findShowing(view);
  if (!showing) return;
  // Scrolling has carried the painted pixels along, so both the old place and the moved one need
  // painting. An extent of {10, 100, 60, 140} moved by {0, -50} also covers {10, 50, 60, 90}. A
  // figure that flips is left to replaceFigure.
  if (const auto old = showing->flips ? std::nullopt : showing->figure.extent()) {
    repaint(view, old, Urgency::withNextPaint);
    repaint(view,
            RectDv{old->x1 + moved.x, old->y1 + moved.y, old->x2 + moved.x, old->y2 + moved.y},
            Urgency::withNextPaint);
  }

  // On the device the pixel stays and the place in the chart under it is worked out anew.
  // Otherwise the place in the chart stays and the figure moves along with it. The view of the
  // last draw changes current_ for good, the others at most for this refresh.
  const bool keepsPixel = hasBeenDrawn_ && staysOnDevice() && chart_ && isDrawable();
  if (keepsPixel && &view == lastView_) {
    current_ = placeOfPixel(view, current_.pixel);
    followPointer(view, Cause::scroll);
  }
  const Restore pointer(current_, keepsPixel && followsPixelInEachView()
                                      ? placeOfPixel(view, current_.pixel)
                                      : current_);
  refresh(view, Urgency::withNextPaint);
}

// Views

YcPhantom::Showing* YcPhantom::findShowing(const YcView& view) {
  const auto found = std::ranges::find(showings_, &view, &Showing::view);
  return found == showings_.end() ? nullptr : &*found;
}

bool YcPhantom::isShownIn(const YcView& view) const {
  return std::ranges::find(showings_, &view, &Showing::view) != showings_.end();
}

std::vector<Ref<YcView>> YcPhantom::viewsToFollowIn() const {
  // The views are held by reference and in a list of their own, since refreshing one may change
  // addedViews_ and showings_.
  std::vector<Ref<YcView>> views(addedViews_.begin(), addedViews_.end());
  if (!views.empty()) return views;
  for (const Showing& showing : showings_) views.emplace_back(showing.view);
  return views;
}

void YcPhantom::setVisibility(PhantomVisibility visibility) {
  // Hiding takes the figures away. The values that are neither hidden, visible nor thawed leave
  // them standing, but refresh no longer replaces them.
  if (visibility == PhantomVisibility::hidden) erase();
  visible_ = visibility == PhantomVisibility::visible || visibility == PhantomVisibility::thawed;
}

void YcPhantom::showInView(YcView& view, bool withChart) {
  addedWithChart_ = withChart;
  if (std::ranges::find(addedViews_, &view) == addedViews_.end()) addedViews_.push_back(&view);
  view.updateCanvasOrigin();
  refresh(view);
}

void YcPhantom::removeFromView(YcView& view) {
  addedWithChart_ = false;
  std::erase(addedViews_, &view);
  replaceFigure(view, {}, Urgency::atOnce);
}

void YcPhantom::hideInAllViews() {
  erase();
  addedViews_.clear();
}

void YcPhantom::erase() {
  // Replacing a figure by an empty one drops its entry, which ends the loop. The reference keeps
  // the object for erased, whatever the repaints lead to.
  const Ref<YcPhantom> held = this;
  while (isShown()) replaceFigure(*showings_.back().view, {}, Urgency::atOnce);
  erased();
}

void YcPhantom::forget(YcView& view) {
  std::erase(addedViews_, &view);
  if (lastView_ == &view) lastView_ = nullptr;
  // The area is just marked for the next paint here, so nothing is painted into a view that is
  // about to go.
  replaceFigure(view, {}, Urgency::withNextPaint);
}

void YcPhantom::forget(YcChart& chart) {
  // The qualified call runs the detach of this class even where a kind overrides it.
  if (&chart == chart_) YcPhantom::detach();
}

void YcPhantom::detach() {
  while (isShown()) forget(*showings_.back().view);
  addedViews_.clear();
  lastView_ = nullptr;
  setChart(nullptr);
}

// Figures

bool YcPhantom::usesXorDrawing() const {
  // The phantom's own setting goes before the default of the system, and a kind that cannot flip
  // is repainted whatever they say.
  const PhantomDrawing way = xorMode == PhantomDrawing::byDefault
                                 ? PhantomDrawing{system_->defaults.phantomXorMode}
                                 : xorMode;
  return way == PhantomDrawing::flipsPixels && canFlip();
}

RectDv YcPhantom::clippedRect(const RectDv& rect) const {
  return clipRectDv == RectDv{} ? rect : clamped(rect, clipRectDv);
}

Figure::Stroke YcPhantom::clippedLine(const Figure::Stroke& line) const {
  if (clipRectDv == RectDv{}) return line;
  return clipLine(line, clipRectDv).value_or(Figure::Stroke{line.from, line.from});
}

void YcPhantom::refresh(YcView& view, Urgency urgency) {
  if (!visible_ || !chart_) return;
  // A phantom that lacks what it is to show gets an empty figure, which removes it from the view.
  replaceFigure(view, isDrawable() ? buildFigure(view) : Figure{}, urgency);
}

void YcPhantom::replaceFigure(YcView& view, Figure figure, Urgency urgency) {
  const bool stays = !figure.empty();
  Showing* showing = findShowing(view);
  if (!showing && !stays) return;
  if (!showing) showing = &showings_.emplace_back(Showing{&view, {}, {}});

  const bool flips = stays && usesXorDrawing();
  if (flips) figure = figure.linesWithin(drawingAreaOf(view));
  showing->world = view.getCanvas().getRectWd();
  // An equal figure drawn the same way can stay as it is. The world rectangle has been noted by
  // then, so paintDuringRepaint will not build it again.
  if (stays && flips == showing->flips && figure == showing->figure) return;

  // The old lines must be flipped out while the entry still has them and its old way of drawing;
  // afterwards nobody could restore those pixels.
  setFlipped(*showing, false);
  std::optional<RectDv> left = showing->flips ? std::nullopt : showing->figure.extent();
  std::optional<RectDv> covered = flips ? std::nullopt : figure.extent();
  showing->figure = std::move(figure);
  showing->flips = flips;
  setFlipped(*showing, true);
  // The entry goes before the repaints below, which may lead back into this class; the pointer to
  // it is not used after this.
  if (!stays) showings_.erase(showings_.begin() + (showing - showings_.data()));

  // Places that touch are painted in one go: {0, 0, 10, 10} and {5, 5, 20, 20} become {0, 0, 20,
  // 20}, and the first is emptied.
  if (left && covered && touches(*left, *covered)) {
    covered = unite(*std::exchange(left, {}), *covered);
  }
  repaint(view, left, urgency);
  repaint(view, covered, urgency);
  KlScreenCanvas* const canvas = view.getScreenCanvas();
  if (flips && canvas && urgency == Urgency::atOnce) canvas->updateWindow();
}

void YcPhantom::setFlipped(Showing& showing, bool flipped) {
  KlScreenCanvas* const canvas = showing.view->getScreenCanvas();
  // Flipping the same lines twice restores the pixels, so it happens just when the state changes.
  // The exchange comes last in the condition: without a canvas the state must not change either.
  if (!showing.flips || !canvas || std::exchange(showing.isFlipped, flipped) == flipped) return;
  showing.figure.flip(*canvas, lineColor, lineType);
}

void YcPhantom::setFlipsShown(int64_t window, bool shown) {
  for (Showing& showing : showings_) {
    if (showing.view->getWindowHandle() == window) setFlipped(showing, shown);
  }
}

void YcPhantom::repaint(YcView& view, std::optional<RectDv> area, Urgency urgency) {
  const RectDv shown = drawingAreaOf(view);
  if (!area || !touches(*area, shown)) return;
  area = clamped(*area, shown);
  if (urgency == Urgency::withNextPaint) return view.getCanvas().invalidateRectDv(*area);
  system_->repaintWindowArea(view.getWindowHandle(), view.getPainter(), *area,
                             !addedViews_.empty());
}

void YcPhantom::paintDuringRepaint(YcView& view) {
  Showing* const showing = findShowing(view);
  if (!showing || showing->flips) return;
  // After a zoom all of the view is painted.
  const RectWd world = view.getCanvas().getRectWd();
  // The new rectangle is noted even if the figure cannot be rebuilt now.
  if (std::exchange(showing->world, world) != world && visible_ && chart_ && isDrawable()) {
    showing->figure = buildFigure(view);
  }

  // The application may draw some of it, and do anything meanwhile.
  const Ref<YcPhantom> held = this;
  // A copy, because the entry in showings_ may be replaced, moved or erased while this one is
  // being painted.
  const Figure figure = showing->figure;
  view.getPainter().setLineAttributes(
      {.type = lineColor == Color::none ? LineType::none : lineType, .color = lineColor});
  figure.paint(view);
}

PointWd getCellCentre(const YcChart& chart, PointWd point) {
  const YcRaster& raster = chart.getRaster();
  return {getRangeAt(raster, Axis::x, point.x).middle(),
          getRangeAt(raster, Axis::y, point.y).middle()};
}

}  // namespace engine
