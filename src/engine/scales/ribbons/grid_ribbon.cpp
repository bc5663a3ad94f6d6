/*
 * Draws a ribbon that numbers or names the rows of a band grid. drawRows() paints the background
 * and hands one pass to a Rows object, whose constructor decides from the font and the row height
 * how often a text fits. The title has to be drawn before the rows, because the room it takes is
 * what the texts near the top give way to. Rows are walked from the first one, whatever part is
 * painted, so the choice of rows with texts does not change with it.
 */
#include <algorithm>
#include <string>

#include "canvas/painter.h"
#include "engine/scales/grids/band_grid.h"
#include "engine/scales/ribbons/numeric_ribbon.h"

namespace engine {

// One drawing of a grid ribbon's title, ticks and texts.
class YcGridRibbon::Rows {
 public:
  Rows(YcGridRibbon& ribbon, KlPainter& painter, const YcBandGrid& grid, const RectWd& rect);
  void drawTitle();
  void drawDownTo(int32_t bottom);

 private:
  int32_t getMinorStep() const;
  bool drawRowText(int row, int32_t y);

  YcGridRibbon& ribbon_;
  KlPainter& painter_;
  const YcBandGrid& grid_;
  const Span x_;
  const Span y_;
  const ShownFont font_;
  const int32_t rowHeightDv_;
  int32_t majorsPerText_ = 0;  // 0: no texts
  std::optional<Span> title_;
};

YcGridRibbon::Rows::Rows(YcGridRibbon& ribbon, KlPainter& painter, const YcBandGrid& grid,
                         const RectWd& rect)
    : ribbon_(ribbon),
      painter_(painter),
      grid_(grid),
      x_(along(rect, Axis::x)),
      y_(along(rect, Axis::y)),
      font_(ribbon.selectFont(painter)),
      rowHeightDv_(painter.getCanvas().lengthWdToDvY(grid.rowHeight)) {
  // Leaves majorsPerText_ at 0, which turns off the texts and the title.
  if (!font_.readable || rowHeightDv_ <= 0) return;
  // A font 12 pixels high with rows of 5 gives 12 / 5 + 1 = 3, a text at every third major row;
  // rows of 13 give 1.
  majorsPerText_ = font_.heightDv / rowHeightDv_ + 1;
  // Texts stand inside of their rows only when every row has room for one.
  if (majorsPerText_ > 1 && !ribbon.hasShortTicks()) majorsPerText_ = 0;
}

void YcGridRibbon::Rows::drawTitle() {
  if (ribbon_.title.isEmpty() || majorsPerText_ == 0) return;
  const bool ticksLeft = ribbon_.hasShortTicks() && ribbon_.ticksAtStart();
  const Span room = ribbon_.hasShortTicks()
                        ? ribbon_.getTextSpan(x_, true)
                        : Span{x_.from + 2 * kTextMargin, x_.to - 2 * kTextMargin};
  const uint32_t flags = ribbon_.getTextFitFlag() | textReportsRect | (ticksLeft ? textRight : 0u);
  const RectWd taken = drawText(painter_, ribbon_.title, room, y_.from + kTextMargin, flags);
  // The width really taken, which drawRowText() keeps clear; a title that drew nothing takes no
  // room.
  if (widthOf(taken) > 0) title_ = along(taken, Axis::x);
}

int32_t YcGridRibbon::Rows::getMinorStep() const {
  const int32_t major = ribbon_.getMajorInterval();
  // A major interval of 10 with 4 minor ticks gives a step of 2. The lower limit of 1 matters when
  // there are more ticks than rows, as drawDownTo() divides by the step.
  if (ribbon_.minorTickCount >= 1) return std::max(major / ribbon_.minorTickCount, 1);
  const int32_t minor = ribbon_.getMinorInterval();
  const int32_t distance = painter_.getCanvas().lengthWdToDvY(grid_.getRowTop(minor));
  // Minor ticks that would stand too close are dropped: with the major interval as step, major
  // rows alone pass the test in drawDownTo().
  return distance < ribbon_.minimumTickDistance ? major : minor;
}

// False when it would leave the ribbon.
bool YcGridRibbon::Rows::drawRowText(int row, int32_t y) {
  // With short ticks the text is centred on the upper edge of the row, otherwise within the row.
  const int32_t middle = ribbon_.hasShortTicks() ? y : y + grid_.getRowHeight(row) / 2;
  const int32_t top = middle - font_.height / 2;
  if (top <= y_.from || top + font_.height >= y_.to) return false;

  Span room = ribbon_.getTextSpan(x_, ribbon_.hasShortTicks());
  // Texts level with the title give up the side where it stands.
  if (title_ && top < y_.from + font_.height + kTextMargin) {
    if (ribbon_.hasShortTicks() && ribbon_.ticksAtStart()) {
      room.to = std::min(room.to, title_->from - kTextMargin);
    } else {
      room.from = std::max(room.from, title_->to + kTextMargin);
    }
  }
  drawText(painter_, ribbon_.getRowText(row), room, top, ribbon_.getTextFlags());
  return true;
}

void YcGridRibbon::Rows::drawDownTo(int32_t bottom) {
  if (rowHeightDv_ <= 0) return;
  const int32_t major = ribbon_.getMajorInterval();
  const int32_t minor = getMinorStep();
  int32_t majorsToText = 0;
  bool followsHidden = false;
  for (int row = 0; row < grid_.getRowCount();) {
    const int32_t y = y_.from + grid_.getRowTop(row);
    // A text centred on the edge of a row reaches above it, so rows just below the painted part
    // are still visited.
    if (y - font_.height > bottom) break;
    if (grid_.isRowHidden(row)) {
      if (y > y_.from && y < y_.to)
        painter_.drawDoubleLineWd({x_.from, y}, {x_.to, y}, kDoubleLineGap);
      // Goes on with the row found at the same offset. The lower limit of row + 1 makes sure that
      // the loop advances.
      row = std::max(row + 1, grid_.getRowAtOffset(y - y_.from));
      followsHidden = true;
      continue;
    }
    const bool isMajor = row % major == 0;
    // The order of the conditions matters: the count goes down at visible major rows alone, and
    // restarts only after a text was drawn. With short ticks, row 0 would stick out at the top and
    // is refused, so the next major row is tried at once.
    if (isMajor && majorsPerText_ > 0 && --majorsToText <= 0 && drawRowText(row, y)) {
      majorsToText = majorsPerText_;
    }
    // Minor steps start anew at each major row: intervals of 10 and 4 give rows 0, 4, 8, 10 and
    // 14. After hidden rows the double line already marks this edge.
    if (ribbon_.hasTickLines() && !followsHidden && row % major % minor == 0) {
      drawTick(painter_, isMajor ? ribbon_.majorTickSpan(x_) : ribbon_.tickSpan(x_, kShortTick), y);
    }
    followsHidden = false;
    ++row;
  }
}

void YcGridRibbon::drawRows(KlPainter& painter, const YcBandGrid& grid, int32_t top, Span x,
                            Span paintedY) {
  const RectWd rect = rectOf(Axis::x, x, {top, top + grid.getHeight()});
  painter.setLineAttributes(getHilite()->getLineStyle());
  painter.setFillAttributes(getHilite()->getFillStyle());
  painter.drawRectWd(rect, allEdges);
  if (frame3D) painter.draw3DFrameWd(rect, uint32_t{allInsets} | raisedFrame);

  Rows rows(*this, painter, grid, rect);
  rows.drawTitle();
  rows.drawDownTo(paintedY.to);
}

KlString YcGridRibbon::getRowText(int row) const {
  // The product is formed in 64 bits: a factor of 1000000 at row 3000 exceeds 32 bits.
  const KlString own = getText(row);
  return own.isEmpty() ? KlString(std::to_string(int64_t{factor} * row)) : own;
}

}  // namespace engine
