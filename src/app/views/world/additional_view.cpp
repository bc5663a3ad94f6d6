/*
 * Gives a second view its place in the chart's picture and paints the frame around it. The
 * settings hold the wanted place and size; arrange turns them into the window and, within it, the
 * area for the contents, and then lets the derived class arrange these. Painting goes the same way
 * from the outside inwards, first the window and then the contents. Moving a floating window
 * writes to the settings, from which the next arrange takes the place.
 */
#include "app/views/world/additional_view.h"

#include <algorithm>

#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/views/bar_view.h"
#include "platform/graphics/graphics.h"

namespace app {
namespace {

constexpr int kCaptionHeight = 24;
constexpr int kEdge = 1;

constexpr uint32_t kCaptionColor = 0xFFF3F6F9;
constexpr uint32_t kWindowEdgeColor = 0xFFB9C1CE;
constexpr uint32_t kInk = 0xFF1F2933;
constexpr uint32_t kFullAlpha = 0xFF000000;

PixelArea inset(const PixelArea& area, int by) {
  // A width of 1 with an inset of 1 gives 0, not -1.
  return {area.x + by, area.y + by, std::max(area.width - 2 * by, 0),
          std::max(area.height - 2 * by, 0)};
}

}  // namespace

platform::RectF toRectF(const PixelArea& area) {
  return {double(area.x), double(area.y), double(area.width), double(area.height)};
}

RyAdditionalViewData& RyAdditionalView::settingsOf(RyBarChart& chart, AdditionalViewType type) {
  return *chart.getProject().getAdditionalViewHandler().getAdditionalViewByType(type);
}

RyAdditionalViewData& RyAdditionalView::settings() const {
  return settingsOf(view_.getChart(), type_);
}

// Its place

PixelSize RyAdditionalView::getWantedSize() {
  return {settings().getWidth(), settings().getHeight()};
}

std::optional<Docking> RyAdditionalView::getDocking() {
  // Only the length across the side is asked for: a view docked at the left tells its width, and
  // its height is left to the layout.
  const auto at = [&](ComponentSide side, int PixelSize::*length) {
    return Docking{side, getWantedSize().*length};
  };
  switch (settings().getWindowMode()) {
    case AdditionalViewMode::dockedLeft:
      return at(ComponentSide::left, &PixelSize::width);
    case AdditionalViewMode::dockedRight:
      return at(ComponentSide::right, &PixelSize::width);
    case AdditionalViewMode::dockedTop:
      return at(ComponentSide::top, &PixelSize::height);
    case AdditionalViewMode::dockedBottom:
      return at(ComponentSide::bottom, &PixelSize::height);
    default:
      return {};
  }
}

void RyAdditionalView::arrange(const PixelArea& docked) {
  // Has to come first, since it sets the area that the contents are arranged in.
  placeWindow(docked);
  arrangeContents();
}

// Of those that lie at the diagram's top right.
int RyAdditionalView::getHeightOfEarlierOnes() {
  int height = 0;
  for (const auto& other : view_.getAdditionalViews()) {
    // Only those before this one in the list count, so two views never wait for each other's
    // height.
    if (other.get() == this) break;
    // A negative top means that no place has been chosen. The height is that of the other's last
    // layout, so the earlier ones have to be arranged before this one.
    if (!other->getDocking() && other->settings().getTop() < 0) height += other->window_.height;
  }
  return height;
}

// A floating one starts at the diagram's top right, where bars are rare, below those that are there
// already. It never leaves the picture.
void RyAdditionalView::placeWindow(const PixelArea& docked) {
  const RyAdditionalViewData& wanted = settings();
  const PixelSize picture = view_.getPictureSize();
  if (getDocking()) {
    window_ = docked;
  } else {
    // The wanted size is that of the contents, and a floating window adds its edges and caption:
    // 200 by 100 becomes 202 by 126.
    const int edges = isFloating() ? 2 * kEdge : 0;
    const int caption = isFloating() ? kCaptionHeight : 0;
    const auto [width, height] = getWantedSize();
    window_.width = std::clamp(width + edges, 0, picture.width);
    window_.height = std::clamp(height + edges + caption, 0, picture.height);
    const PixelArea pane = view_.getViewComponent(view_.getTimeComponent()).getViewRect().inner;
    const auto within = [](int start, int otherwise, int length, int room) {
      // A negative start stands for none and takes the other value. In a room of 800, a window of
      // 202 that wants to start at 700 is put at 598. The lengths have been limited to the picture
      // before, so the upper bound can't fall below 0.
      return std::clamp(start < 0 ? otherwise : start, 0, room - length);
    };
    window_.x =
        within(wanted.getLeft(), pane.x + pane.width - window_.width, window_.width, picture.width);
    // Worked out once and then kept, so that the window doesn't jump when an earlier one grows or
    // goes.
    if (!roomAbove_) roomAbove_ = getHeightOfEarlierOnes();
    window_.y = within(wanted.getTop(), pane.y + *roomAbove_, window_.height, picture.height);
  }
  // From here on window_ has to be final, because the caption is measured from it. A docked view
  // has no caption, so it loses at most its border.
  area_ = inset(window_, isFloating() || wanted.hasBorder() ? kEdge : 0);
  const int caption = getCaptionArea().height;
  area_.y += caption;
  area_.height = std::max(area_.height - caption, 0);
}

void RyAdditionalView::moveWindow(const PixelArea& window) {
  RyAdditionalViewData& wanted = settings();
  wanted.setLeft(window.x);
  wanted.setTop(window.y);
  // One that is only moved goes on growing with its contents.
  if (window.width != window_.width) wanted.setWidth(window.width - 2 * kEdge);
  if (window.height != window_.height) {
    // Takes off what placeWindow adds: a window 126 high is kept as 100 and comes out as 126
    // again.
    wanted.setHeight(window.height - 2 * kEdge - kCaptionHeight);
  }
  view_.getChart().getProject().getAdditionalViewHandler().noteChangeByUser();
  view_.handlePaneUpdate(PaneUpdate::widths);
}

PixelArea RyAdditionalView::getCaptionArea() const {
  if (!isFloating()) return {};
  const PixelArea inner = inset(window_, kEdge);
  // In a window lower than the caption, this shrinks to what is there, and the contents get a
  // height of 0.
  return {inner.x, inner.y, inner.width, std::min(kCaptionHeight, inner.height)};
}

PixelArea RyAdditionalView::getCloseBox() const {
  const auto [x, y, width, height] = getCaptionArea();
  // A square as wide as the caption is high, at its right end. Without a caption all of it is 0.
  return {x + width - height, y, height, height};
}

// Painting

void RyAdditionalView::paint(platform::Graphics& graphics) {
  paintWindow(graphics);
  paintContents(graphics);
}

void RyAdditionalView::paintWindow(platform::Graphics& graphics) const {
  const bool floats = isFloating();
  if (!floats && !settings().hasBorder()) return;
  // The colour from the settings is made opaque, whatever its alpha bits are.
  const uint32_t edge = floats ? kWindowEdgeColor : settings().getBorderColor() | kFullAlpha;
  // Fills the whole window; the caption and the contents are then painted over it, and what they
  // leave free at the rim is the edge.
  graphics.fillRectangle(edge, toRectF(window_));
  if (!floats) return;

  const PixelArea caption = getCaptionArea();
  graphics.fillRectangle(kCaptionColor, toRectF(caption));
  constexpr int kBesideText = 8, kAroundCross = 8;
  // Ends where the close box begins, since that is as wide as the caption is high.
  const PixelArea besideCross{caption.x + kBesideText, caption.y,
                              caption.width - caption.height - kBesideText, caption.height};
  graphics.drawText(getTitle(), platform::Font::make(u"Arial", 13), kInk, toRectF(besideCross),
                    {.vertical = platform::Align::center,
                     .wrap = false,
                     .clip = true,
                     .rightToLeft = graphics.isMirrored()});
  // In a caption of 24 pixels, 8 on each side leave a cross of 8.
  const PixelArea cross = inset(getCloseBox(), kAroundCross);
  const double left = cross.x, top = cross.y;
  const double right = left + cross.width, bottom = top + cross.height;
  // Keeps the smoothing to the cross, so that what is painted afterwards doesn't get it.
  const platform::SavedState saved(graphics);
  graphics.setSmoothing(true);
  const platform::Pen pen{kInk, 1.5};
  graphics.drawLine(pen, {left, top}, {right, bottom});
  graphics.drawLine(pen, {left, bottom}, {right, top});
}

}  // namespace app
