#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "app/interaction/base/drag.h"
#include "vocabulary/phantom.h"

namespace wrapper {
class GfPhantom;
}

namespace app {

// Rows or columns of pixels, both ends included. Where the ends cross, `from` holds.
struct PixelRange {
  int from;
  int to;

  bool contains(int pixel) const { return pixel >= from && pixel <= to; }
  int clamp(int pixel) const { return std::max(from, std::min(pixel, to)); }
};

// The columns in which dates are to be seen.
PixelRange timeColumnsOf(RyBarView& view);

// A drag of one coordinate, which a rubber line shows: of a sash, a column's border, a place on a
// scale, or a date line.
class LineDrag : public Drag {
 public:
  ~LineDrag() override;

 protected:
  // A vertical line follows the pointer's x, a horizontal one its y.
  LineDrag(RyMouseHandler& mouse, Action action, const MouseInput& press, LineDirection direction);

  // Where the line goes when the pointer is there.
  virtual int constrainPosition(int pointer) const = 0;
  // The panes that the line crosses. Once none of them is shown, the drag is cancelled.
  virtual std::vector<RyBarChartComponent> getCrossedPanes() const = 0;
  // From that place to each line that is drawn.
  virtual std::vector<int> getLineOffsets() const { return {0}; }

  int pressPosition() const { return coordinateOf(pressPoint()); }
  int pointer() const { return pointer_; }
  int position() const { return position_; }  // of the line
  // For drags that scroll: unless it is accepted, the view goes back to where it is now.
  void noteScrollPosition();

 private:
  void follow(const MouseInput& input) final;
  void removeFeedback() final;
  int coordinateOf(Point point) const;
  std::vector<const GfView*> getCrossedViews() const;

  LineDirection direction_;
  int pointer_ = 0;
  int position_ = 0;
  std::vector<std::unique_ptr<GfPhantom>> lines_;
};

}  // namespace app
