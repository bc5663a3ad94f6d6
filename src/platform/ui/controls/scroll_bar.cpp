/*
 * Keeps a position between 0 and the length less one page, and converts it to the place of a thumb
 * and back. What the user does goes through `scrollTo`, which tells the owner by `onScroll`; what
 * the owner sets goes through `setPosition` and tells nobody. A drag lasts as long as `grip_` has
 * a value.
 */
#include "platform/ui/controls/scroll_bar.h"

#include <algorithm>
#include <cmath>

namespace controls {

ScrollBar::ScrollBar(Direction direction) : isVertical_(direction == Direction::vertical) {
  shownIf = [this] { return isNeeded(); };
}

void ScrollBar::setRange(int length, int page) {
  length_ = std::max(length, 0);
  page_ = std::max(page, 1);
  setPosition(position_);
}

void ScrollBar::setPosition(long long position) {
  position_ = static_cast<int>(std::clamp<long long>(position, 0, std::max(length_ - page_, 0)));
}

void ScrollBar::scrollIntoSight(int from, int to) {
  // With a page of 10 at position 0, rows 12 to 15 give 5. A range longer than the page ends up at
  // `from`, as the outer `min` has the last word.
  setPosition(std::min(from, std::max(position_, to - page_)));
}

void ScrollBar::scrollTo(long long position) {
  setPosition(position);
  if (onScroll) onScroll();
}

ScrollBar::Thumb ScrollBar::thumb() const {
  const int track = trackLength();
  if (!isNeeded()) return {0, track};
  const int length =
      std::min(track, std::max(theme().scaled(20), int(double(track) * page_ / length_)));
  return {static_cast<int>(std::lround(double(track - length) * position_ / (length_ - page_))),
          length};
}

void ScrollBar::press(const Input& input) {
  const auto [start, length] = thumb();
  const int at = along(input.at) - start;
  if (at >= 0 && at < length) {
    grip_ = at;
  } else {
    // Beside the thumb it goes by one page. `0LL` makes the sum a long one, which cannot overflow
    // before it is clamped.
    scrollTo(0LL + position_ + (at < 0 ? -page_ : page_));
  }
}

void ScrollBar::move(const Input& input) {
  const auto [start, length] = thumb();
  const int way = trackLength() - length;
  // A pixel can stand for many rows, so a thumb that has not moved must not have its position
  // worked out again: rounding would shift it.
  if (!grip_ || way <= 0 || along(input.at) - *grip_ == start) return;
  scrollTo(std::llround((double(along(input.at)) - *grip_) * (length_ - page_) / way));
}

void ScrollBar::release(const Input& input) {
  // The last move has to come before the reset, since `move` does nothing without a grip.
  move(input);
  grip_.reset();
}

void ScrollBar::paint(Graphics& graphics) {
  const auto [start, length] = thumb();
  const Rect place = isVertical_ ? Rect{0, start, bounds().width, length}
                                 : mirrored({start, 0, length, bounds().height});
  fill(graphics, area(), Theme::kPanel);
  theme().drawBox(graphics, inset(place, 2, 2),
                  grip_ || isHovered() ? Theme::kSoftInk : Theme::kFieldLines, 0);
}

}  // namespace controls
