/*
 * Offers a grid of painted cells in a popup, with an optional caption to choose above and below
 * it. Cells are numbered from 0, and the captions have the negative numbers kAbove and kBelow.
 * open() takes the content and prepares the scroll range before the popup appears; keys then move
 * hot_, and choose() closes the popup and reports the item or a cancellation. Painting and hit
 * testing both go through shownItems() and rectOf(), so they agree on what is where.
 */
#include "platform/ui/controls/pickers/cell_matrix.h"

#include <algorithm>
#include <cmath>

#include "platform/ui/controls/combo_box.h"

namespace controls {
namespace {

constexpr int kMostShownRows = 14;
constexpr int kMatrixMargin = 4;

}  // namespace

// Opening and choosing

void CellMatrix::open(Control& owner, const Rect& anchor, Cells cells, int current) {
  if (cells.count < 1 && cells.above.empty() && cells.below.empty()) return;
  cells_ = std::move(cells);
  // Makes the grid about square: 10 cells get 3 columns. At least 1 is needed, since the column
  // count is a divisor below.
  if (cells_.columns < 1) cells_.columns = std::max(static_cast<int>(std::sqrt(cells_.count)), 1);
  // Negative values pass, so a caption can be the current item too.
  current_ = current < cells_.count ? current : kNone;
  // The range has to be set before makeHot() scrolls to the current cell.
  bar_.setRange(rowCount(), kMostShownRows);
  bar_.setPosition(0);
  makeHot(current_);
  popup_.open(owner, anchor);
}

void CellMatrix::choose(int item) {
  // The popup is closed before the handler runs, and the handler is called through a copy, so it
  // may replace the member or open the matrix again.
  close();
  if (item == kNone) {
    if (const std::function<void()> tell = onCancel) tell();
  } else if (const std::function<void(int)> tell = onChoose) {
    tell(item);
  }
}

// Keys. The choice above, the cells and the choice below make a ring.

int CellMatrix::firstItem() const {
  return !cells_.above.empty() ? kAbove : cells_.count > 0 ? 0 : kBelow;
}

int CellMatrix::lastItem() const {
  return !cells_.below.empty() ? kBelow : cells_.count > 0 ? cells_.count - 1 : kAbove;
}

int CellMatrix::itemAfter(Key key) const {
  const bool forwards = key == Key::down || key == Key::right;
  if (hot_ == kNone || hot_ == (forwards ? lastItem() : firstItem())) {
    return forwards ? firstItem() : lastItem();
  }
  // Only the caption at the near end is left here, since the step that wraps round was taken
  // above: kAbove going forwards or kBelow going backwards.
  if (hot_ < 0) {
    return cells_.count == 0 ? (forwards ? kBelow : kAbove) : forwards ? 0 : cells_.count - 1;
  }
  const int stride = key == Key::up || key == Key::down ? cells_.columns : 1;
  const int target = forwards ? hot_ + stride : hot_ - stride;
  // With 10 cells in 4 columns, down leads from 5 to 9. From 9 it would be 13, past the end, and
  // as 9 is in the last row it goes to the choice below, if there is one.
  if (target >= 0 && target < cells_.count) return target;
  if (!forwards) return cells_.above.empty() ? lastItem() : kAbove;
  const bool isInLastRow = hot_ / cells_.columns == rowCount() - 1;
  return isInLastRow && !cells_.below.empty() ? kBelow : firstItem();
}

void CellMatrix::makeHot(int item) {
  hot_ = item;
  // The captions lie outside the scrolled rows, so only a cell needs to be brought into sight.
  if (item >= 0) bar_.scrollIntoSight(item / cells_.columns, item / cells_.columns + 1);
}

bool CellMatrix::keyDown(const Input& input) {
  const Key key = input.key;
  if (key == Key::escape || key == Key::tab || opensDropDown(input)) {
    choose(kNone);
  } else if (key == Key::enter || key == Key::space) {
    // Without a hot item this is kNone, which cancels.
    choose(hot_);
  } else if (key == Key::up || key == Key::down) {
    makeHot(itemAfter(key));
  } else if (key == Key::left || key == Key::right) {
    // In a mirrored layout the next cell lies to the left, so the two keys change places.
    makeHot(itemAfter((key == Key::right) != isMirrored() ? Key::right : Key::left));
  }
  // Tab closes the popup but is reported as unhandled; other keys stop here, even those without
  // effect.
  return key != Key::tab;
}

bool CellMatrix::wheel(const Input& input) {
  bar_.setPosition(bar_.position() + 3LL * input.notches);
  return true;
}

// Where the items lie

Size CellMatrix::cellSize() const {
  return {theme().scaled(cells_.size.width), theme().scaled(cells_.size.height)};
}

int CellMatrix::boxHeight(TextView caption) const {
  // A missing caption takes no height, margin included, so the cells move up.
  return caption.empty() ? 0 : theme().rowHeight() + kMatrixMargin;
}

Rect CellMatrix::cellArea() const {
  return {kMatrixMargin, kMatrixMargin + boxHeight(cells_.above), cells_.columns * cellSize().width,
          std::min(rowCount(), kMostShownRows) * cellSize().height};
}

Size CellMatrix::naturalSize() const {
  const Rect cells = cellArea();
  int width = cells.width + (bar_.isNeeded() ? bar_.thickness() : 0);
  for (const Text& caption : {cells_.above, cells_.below}) {
    width = std::max(width, measureText(caption, theme().font).width + theme().margin());
  }
  return {width + 2 * kMatrixMargin, cells.bottom() + boxHeight(cells_.below) + kMatrixMargin};
}

void CellMatrix::arrange() {
  const Rect cells = cellArea();
  bar_.setBounds(mirrored({cells.right(), cells.y, bar_.thickness(), cells.height}));
}

Rect CellMatrix::rectOf(int item) const {
  const Rect cells = cellArea();
  // Any negative item but kAbove is placed as the choice below, so kNone must not be passed.
  if (item < 0) {
    return {kMatrixMargin, kMatrixMargin + (item == kAbove ? 0 : cells.bottom()),
            bounds().width - 2 * kMatrixMargin, theme().rowHeight()};
  }
  const auto [width, height] = cellSize();
  // With 4 columns and the bar at 1, item 9 is in column 1 and in row 2 − 1 = 1 of the picture. A
  // cell that is scrolled away gets a place outside the cell area, so callers go by shownItems().
  return mirrored({cells.x + item % cells_.columns * width,
                   cells.y + (item / cells_.columns - bar_.position()) * height, width, height});
}

std::vector<int> CellMatrix::shownItems() const {
  std::vector<int> items;
  if (!cells_.above.empty()) items.push_back(kAbove);
  // The last row may be short, so the end is cut to the count.
  const int end = std::min((bar_.position() + kMostShownRows) * cells_.columns, cells_.count);
  for (int index = bar_.position() * cells_.columns; index < end; ++index) items.push_back(index);
  if (!cells_.below.empty()) items.push_back(kBelow);
  return items;
}

int CellMatrix::itemAt(Point point) const {
  for (const int item : shownItems()) {
    if (rectOf(item).contains(point)) return item;
  }
  return kNone;
}

// The picture

Text CellMatrix::cellText(int item) const {
  return item >= 0 && cells_.toolTip ? cells_.toolTip(item) : Text();
}

Text CellMatrix::shownValue() const {
  return hot_ == kAbove ? cells_.above : hot_ == kBelow ? cells_.below : cellText(hot_);
}

void CellMatrix::paint(Graphics& graphics) {
  for (const int item : shownItems()) {
    const Rect place = rectOf(item);
    // The box comes first, so the ring and the content stay visible on it. The hot item moves with
    // the keys; the current one stays as open() set it.
    if (item == hot_) theme().drawBox(graphics, place, Theme::kSelection, Theme::kAccent);
    if (item == current_) theme().drawFocusRing(graphics, place);
    if (item >= 0) {
      cells_.paint(graphics, item, inset(place, theme().scaled(4), theme().scaled(4)));
    } else {
      drawText(graphics, item == kAbove ? cells_.above : cells_.below, place,
               textStyle(Align::center));
    }
  }
  if (!cells_.below.empty()) {
    // The line runs in the middle of the margin between the cells and the caption below.
    fill(graphics, {0, cellArea().bottom() + kMatrixMargin / 2, bounds().width, 1}, Theme::kLines);
  }
}

}  // namespace controls
