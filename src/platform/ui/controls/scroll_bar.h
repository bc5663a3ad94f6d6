#pragma once

#include "platform/ui/controls/control.h"

namespace controls {

// A track and a thumb. It counts in what its owner likes: rows, or pixels. It is there only while
// there is something to scroll.
class ScrollBar final : public Control {
 public:
  enum class Direction { horizontal, vertical };
  explicit ScrollBar(Direction direction);

  std::function<void()> onScroll;  // by the user

  int thickness() const { return theme().scaled(12); }
  bool isNeeded() const { return length_ > page_; }

  void setRange(int length, int page);
  int page() const { return page_; }
  int position() const { return position_; }
  void setPosition(long long position);    // within the limits
  void scrollIntoSight(int from, int to);  // the least that shows it, or else its start

 private:
  struct Thumb {
    int start;
    int length;
  };

  int along(Point point) const { return isVertical_ ? point.y : mirrored(point).x; }
  int trackLength() const { return isVertical_ ? bounds().height : bounds().width; }
  Thumb thumb() const;
  void scrollTo(long long position);

  void paint(Graphics& graphics) override;
  void press(const Input& input) override;
  void move(const Input& input) override;
  void release(const Input& input) override;
  void cancelPress() override { grip_.reset(); }

  bool isVertical_;
  int length_ = 0;
  int page_ = 0;
  int position_ = 0;
  std::optional<int> grip_;  // where the thumb is held
};

}  // namespace controls
