/*
 * Paints the pages and turns mouse input into a selection, a print area, a range or marks.
 * arrange() lays out grid_, which painting and mouse handling read, so it has to follow a change
 * of size, zoom or page count. pictures_ is keyed by place in the grid, where a single page is
 * place 0 whatever its number; it must be cleared when the page, its size, the part in sight or
 * the pixel ratio changes. A drag runs from press() through dragTo() to release(), in points that
 * are already mirrored.
 */
#include "ui/print/preview_pages.h"

#include <algorithm>
#include <cmath>

namespace ui {
namespace {

// At 100 percent a sheet 21000 units wide takes about 794 pixels.
constexpr double kPixelsPerSheetUnit = 96.0 / 2540;
constexpr int kLargestZoom = 1000;
constexpr int kSmallestPaintedPage = 24;
constexpr int kDragSize = 4;
constexpr int kDragTolerance = 6;  // 1.5 mm

constexpr Argb kWorkspace = 0xFF7B8794;
constexpr Argb kPageMark = 0xFFFF8080;
constexpr Argb kRangeBand = 0xFF0000FF;

// The lines lie within the rectangle, so callers enlarge it to draw around a page.
void drawOutline(Graphics& graphics, const Rect& rect, Argb color) {
  fill(graphics, {rect.x, rect.y, rect.width, 1}, color);
  fill(graphics, {rect.x, rect.bottom() - 1, rect.width, 1}, color);
  fill(graphics, {rect.x, rect.y, 1, rect.height}, color);
  fill(graphics, {rect.right() - 1, rect.y, 1, rect.height}, color);
}

// A band includes both end points, so a click without movement is 1 by 1. Both sides have to
// exceed the limit here, while markPages() is content with one.
bool isDragged(const Rect& band) { return band.width > kDragSize && band.height > kDragSize; }

}  // namespace

PreviewPages::PreviewPages(const PrintSession& session) : session_(session), printout_(session) {
  add(across_);
  add(down_);
  // A lone page needs no selection, since showsOnePage() holds for it anyway.
  if (session.settings().startsWithSinglePage && printout_.count() > 1) selected_ = 0;
}

// What is shown

void PreviewPages::select(std::optional<int> page) {
  cancelPress();
  printout_.setPrintArea({});
  selected_ = page;
  marks_.clear();
  // Place 0 may stand for another page from now on, so its old picture would be wrong.
  pictures_.clear();
}

void PreviewPages::layoutChanged() {
  // The selection goes first, because its page number need not exist in the new layout.
  select({});
  session_.refreshLayout();
  printout_.update();
}

void PreviewPages::followChart() {
  if (!printout_.isOutOfDate()) return;
  session_.refreshLayout();
  printout_.update();
  pictures_.clear();
  // An empty selection compares as less than any count, so the overview stays as it is, with its
  // marks.
  if (selected_ >= printout_.count()) select({});
}

void PreviewPages::setZoom(int percent) {
  // Anything above the largest zoom falls back to 0, which fits the window, rather than to the
  // limit.
  session_.settings().previewZoomFactor.value = percent <= kLargestZoom ? percent : 0;
}

int PreviewPages::shownZoom() const {
  const int chosen = session_.settings().previewZoomFactor;
  const double realWidth = std::max(printout_.sheet().width, 1) * kPixelsPerSheetUnit;
  // Without a chosen zoom it is derived from the laid out page: 397 pixels for a sheet of 21000
  // units are about 50 percent. That makes the first zoom step start from what is seen.
  return chosen > 0 ? chosen : platform::clampedToInt(100 * grid_.page.width / realWidth);
}

void PreviewPages::arrange() {
  const Size window{bounds().width, bounds().height};
  // This also runs before a zoomed page is placed, which takes its gap from here and replaces size
  // and corner.
  grid_ = showsOnePage()
              ? arrangePages(window, 1, 1, printout_.sheet())
              : arrangePages(window, printout_.columns(), printout_.rows(), printout_.sheet());
  if (showsOnePage() && session_.settings().previewZoomFactor > 0) {
    placeZoomedPage();
  } else {
    across_.setRange(0, 0);
    down_.setRange(0, 0);
  }
  // The picture of a single page holds only what is in sight, so scrolling makes it useless just
  // as a new size does. In the overview the part stays empty and only the size counts.
  const Rect part = showsOnePage() && grid_.columns > 0 ? partInSight(0) : Rect();
  if (pictured_ != part || picturedPage_ != grid_.page) pictures_.clear();
  pictured_ = part;
  picturedPage_ = grid_.page;
}

void PreviewPages::placeZoomedPage() {
  const double scale = shownZoom() / 100.0 * kPixelsPerSheetUnit;
  const Size page{std::max(platform::clampedToInt(printout_.sheet().width * scale), 1),
                  std::max(platform::clampedToInt(printout_.sheet().height * scale), 1)};
  const Size whole{page.width + 2 * grid_.gap, page.height + 2 * grid_.gap};

  // One bar can make the other necessary.
  const int bar = down_.thickness();
  Size room{bounds().width, bounds().height};
  // The second pass sees the room that the first one left. With bars of 17, a window of 400 by 400
  // and a whole of 390 by 500, the first pass narrows the room to 383, and only then does 390 need
  // the other bar.
  for (int pass = 0; pass < 2; ++pass) {
    room = {bounds().width - (whole.height > room.height ? bar : 0),
            bounds().height - (whole.width > room.width ? bar : 0)};
  }
  across_.setRange(whole.width, room.width);
  down_.setRange(whole.height, room.height);
  across_.setBounds(mirrored({0, room.height, room.width, bar}));
  down_.setBounds(mirrored({room.width, 0, bar, room.height}));

  // With a bar the page moves against its position, starting a gap away from the edge; without one
  // it is centred in the room.
  const auto start = [&](const ScrollBar& along, int length) {
    return along.isNeeded() ? grid_.gap - along.position() : (along.page() - length) / 2;
  };
  grid_.page = page;
  grid_.corner = {start(across_, page.width), start(down_, page.height)};
}

void PreviewPages::zoomAround(Point anchor, bool larger) {
  // The shares name the spot of the page under the pointer. At 0.6 of a page that grows to 480
  // pixels, with a gap of 10 and the pointer at 200, the position becomes 288 + 10 - 200 = 98, and
  // the spot is at 200 again.
  const double shareX = static_cast<double>(anchor.x - grid_.corner.x) / grid_.page.width;
  const double shareY = static_cast<double>(anchor.y - grid_.corner.y) / grid_.page.height;
  setZoom(steppedZoom(shownZoom(), larger));
  // The new page size and the new ranges of the bars are needed before the positions are set.
  arrange();
  across_.setPosition(std::llround(shareX * grid_.page.width) + grid_.gap - anchor.x);
  down_.setPosition(std::llround(shareY * grid_.page.height) + grid_.gap - anchor.y);
}

bool PreviewPages::wheel(const Input& input) {
  if (!showsOnePage() || grid_.columns == 0 || input.notches == 0) return true;
  // Negative notches enlarge. The anchor is mirrored because the grid is laid out unmirrored.
  if (input.held.control) return zoomAround(mirrored(input.at), input.notches < 0), true;
  ScrollBar& bar = input.held.shift || !down_.isNeeded() ? across_ : down_;
  // A notch moves by a tenth of the visible length; the multiplication is widened so that it
  // cannot overflow an int.
  bar.setPosition(bar.position() + 1LL * input.notches * bar.page() / 10);
  return true;
}

// Painting

Rect PreviewPages::partInSight(int place) const {
  // Measured from the corner of the page: one that starts at -100 and is 600 wide, in a window of
  // 400, gives x 100 and width 400.
  const Rect page = grid_.rectOf(place), seen = platform::intersection(page, area());
  return {seen.x - page.x, seen.y - page.y, seen.width, seen.height};
}

const PagePicture& PreviewPages::pictureAt(int place) {
  if (!pictures_.contains(place)) {
    // On a single page the place is 0 and the selection names the page; in the overview the place
    // is the page. The returned reference lasts until pictures_ is cleared.
    pictures_[place] =
        printout_.paint(selected_.value_or(place), grid_.page, partInSight(place), pixelRatio_);
  }
  return pictures_[place];
}

void PreviewPages::paint(Graphics& graphics) {
  if (printout_.isOutOfDate()) arrange();
  const platform::SavedState saved(graphics);
  if (isMirrored()) graphics.mirror(toRectF(area()));
  if (pixelRatio_ != graphics.pixelRatio()) {
    pixelRatio_ = graphics.pixelRatio();
    pictures_.clear();
  }
  fill(graphics, area(), kWorkspace);
  if (printout_.count() == 0) {
    const Text text = app::replaceAll(session_.text(PrintText::unprintable), u"\r", u"");
    return drawText(graphics, text, area(), {theme().font, Theme::kGround, Align::center});
  }
  // Frames first: between tiny pages there is no room for them.
  const std::vector<int> places = grid_.pagesTouching(area());
  for (const int place : places) {
    drawOutline(graphics, inset(grid_.rectOf(place), -1, -1), Theme::kInk);
    if (!marks_.contains(place)) continue;
    // Two lines outside the ink frame, which is at a distance of 1, form the mark.
    for (const int reach : {2, 3}) {
      drawOutline(graphics, inset(grid_.rectOf(place), -reach, -reach), kPageMark);
    }
  }
  for (const int place : places) paintPage(graphics, place);
  if (drag_) paintBand(graphics);
}

void PreviewPages::paintPage(Graphics& graphics, int place) {
  const Rect page = grid_.rectOf(place);
  // Pages with both sides below the limit are left blank, which spares painting the chart for each
  // of them.
  if (std::max(page.width, page.height) < kSmallestPaintedPage) {
    return fill(graphics, page, Theme::kGround);
  }
  const platform::RectF seen = toRectF(platform::intersection(page, area()));
  // The bitmap begins with the part in sight, so it goes to the corner of that part and not of the
  // page.
  graphics.drawImage(pictureAt(place).bitmap, platform::PointF{seen.x, seen.y});
  if (!showsPageNumbers) return;

  const Text number = digitsOf(selected_.value_or(place) + 1);
  const Size size = measureText(number, theme().bold);
  const Rect tag{page.x, page.y, size.width + theme().gap(), size.height + 2};
  if (tag.width > page.width || tag.height > page.height) return;
  fill(graphics, tag, kPageMark);
  drawText(graphics, number, tag, {theme().bold, Theme::kGround, Align::center});
}

void PreviewPages::paintBand(Graphics& graphics) {
  // The band of a single page is measured from the page corner and has to be moved into the
  // window.
  Rect shown = band();
  shown.x += dragOrigin().x;
  shown.y += dragOrigin().y;
  drawOutline(graphics, inset(shown, 1, 1), Theme::kGround);
  drawOutline(graphics, shown, drag_->choosesRange ? kRangeBand : Theme::kInk);
}

// The mouse

bool PreviewPages::wantsRange(const Input& input) const {
  return input.held.control || session_.settings().dragRectCompatibility;
}

// On a single page the nearest point of what is drawn; nothing too far from that.
std::optional<Point> PreviewPages::dragPoint(Point at) {
  if (!showsOnePage()) return at;
  const Rect drawn = pictureAt(0).drawnPixels;
  const Point point{at.x - grid_.corner.x, at.y - grid_.corner.y};
  // With drawn pixels from 10 on, a pointer at 5 counts as 10, while one at 3 gives no point.
  if (drawn.empty() || !inset(drawn, -kDragTolerance, -kDragTolerance).contains(point)) return {};
  return Point{std::clamp(point.x, drawn.x, drawn.right() - 1),
               std::clamp(point.y, drawn.y, drawn.bottom() - 1)};
}

const char* PreviewPages::cursorAt(Point at) const {
  const Point point = mirrored(at);
  // A const method cannot have the picture made, so until the page is painted the cursor stays the
  // default one.
  const auto picture = pictures_.find(0);
  const bool isOnChart =
      showsOnePage() && picture != pictures_.end() &&
      picture->second.drawnPixels.contains({point.x - grid_.corner.x, point.y - grid_.corner.y});
  return isOnChart ? "crosshair" : "default";
}

void PreviewPages::press(const Input& input) {
  const bool mayDrag = showsOnePage() ? session_.printer.goesToPrinter()
                                      : session_.settings().usesExtendedPrintDialog;
  const std::optional<Point> start =
      mayDrag && grid_.columns > 0 ? dragPoint(mirrored(input.at)) : std::nullopt;
  if (!start) return;
  const bool repeats =
      session_.layout().get(PageLayoutAttr::repeat) == vocabulary::PageRepeat::edges;
  // A range needs rows repeated at the page edges and no print area; otherwise the same drag
  // chooses a print area.
  drag_ = {*start, *start,
           showsOnePage() && !printout_.hasPrintArea() && wantsRange(input) && repeats};
}

void PreviewPages::dragTo(Point at) {
  drag_->pointer = at;
  // Too far from the drawing the last valid end stays, while the raw pointer is kept for
  // scrolling.
  drag_->end = dragPoint(at).value_or(drag_->end);
}

void PreviewPages::move(const Input& input) {
  if (!drag_) return;
  drag_->mayLeavePage = input.held.shift;
  dragTo(mirrored(input.at));
  // One timer serves the whole drag, and starts with the first move if there is something to
  // scroll.
  if (scrollTimer_ != 0 || !(across_.isNeeded() || down_.isNeeded())) return;
  Desktop& desktop = session_.dialogs.desktop;
  scrollTimer_ = desktop.timers.start(std::chrono::milliseconds(50), desktop.now(),
                                      [this](auto) { autoScroll(); });
}

// Towards an edge in whose tenth of the window the pointer is.
void PreviewPages::autoScroll() {
  const auto scroll = [](ScrollBar& bar, int at, int length) {
    // In a length of 400 this is 1 from 360 on, -1 below 40 and 0 between. A visible length of 400
    // then moves by 6 pixels each time.
    const int direction = (at >= length - length / 10) - (at < length / 10);
    bar.setPosition(bar.position() + direction * std::max(bar.page() / 60, 1));
  };
  scroll(across_, drag_->pointer.x, bounds().width);
  scroll(down_, drag_->pointer.y, bounds().height);
  // The corner has moved under a resting pointer, so the end is taken anew from the new grid. The
  // start is measured from the page and moves along with it.
  arrange();
  dragTo(drag_->pointer);
}

void PreviewPages::stopAutoScroll() {
  session_.dialogs.desktop.timers.stop(std::exchange(scrollTimer_, 0));
}

void PreviewPages::cancelPress() {
  stopAutoScroll();
  drag_.reset();
}

bool PreviewPages::keyDown(const Input& input) {
  if (!drag_ || input.key != Key::escape) return false;
  cancelPress();
  return true;
}

Rect PreviewPages::band() {
  const Rect plain = rectBetween(drag_->start, drag_->end);
  if (!showsOnePage()) return plain;
  const Rect drawn = pictureAt(0).drawnPixels;
  // A range takes whole rows, so only the height follows the drag.
  if (drag_->choosesRange) return {drawn.x, plain.y, drawn.width, plain.height};
  // Small bands stay as they are, so that release() can still tell them from a drag.
  return isDragged(plain) ? proportionalBand(drag_->start, drag_->end, drawn, !drag_->mayLeavePage)
                          : plain;
}

void PreviewPages::release(const Input& input) {
  if (!drag_) return;
  dragTo(mirrored(input.at));
  // Both values are read from the drag before cancelPress() discards it.
  const Rect dragged = band();
  const bool asRange = drag_->choosesRange;
  cancelPress();
  if (!showsOnePage()) return markPages(dragged, input.held.control);
  if (isDragged(dragged)) chooseArea(dragged, asRange);
}

void PreviewPages::chooseArea(const Rect& band, bool asRange) {
  const PagePicture& page = pictureAt(0);
  const Rect part = asRange ? bandInChart(platform::intersection(band, page.bodyPixels),
                                          page.bodyPixels, page.bodyPart)
                            : bandInChart(band, page.drawnPixels, page.drawnPart);
  if (part.empty()) return;
  // The reference to the picture ends here, so the part is worked out before.
  pictures_.clear();
  if (!asRange) return printout_.setPrintArea(part);

  // The new range has its own page count, and layoutChanged() leaves the overview. The preview
  // then returns to the same column in the first row: page 7 of 3 columns is in column 1, and
  // stays there if 2 columns remain.
  const int column = selected_.value_or(0) % printout_.columns();
  printout_.setRange(part);
  layoutChanged();
  if (printout_.count() > 1) selected_ = std::min(column, printout_.columns() - 1);
}

void PreviewPages::markPages(const Rect& band, bool adds) {
  if (!adds) marks_.clear();
  if (band.width > kDragSize || band.height > kDragSize) {
    for (const int page : grid_.pagesTouching(band)) marks_.insert(page);
  } else if (const std::optional<int> page = grid_.pageAt({band.x, band.y})) {
    // With Ctrl a click switches the mark. Without it the marks are already gone, so the page is
    // always marked.
    if (marks_.erase(*page) == 0) marks_.insert(*page);
  }
}

void PreviewPages::doubleClick(const Input& input) {
  // One double click undoes one thing: first a range, then a print area, and only without either
  // does it open or close a page.
  if (wantsRange(input) && printout_.hasRange()) {
    printout_.setRange({});
    return layoutChanged();
  }
  if (input.held.control) return;
  if (printout_.hasPrintArea()) return removePrintArea();
  select(showsOnePage() ? std::nullopt : grid_.pageAt(mirrored(input.at)));
}

void PreviewPages::rightClick(const Input& input) {
  if (onRightClick && input.held != Modifiers{true, true, true}) onRightClick();
}

}  // namespace ui
