// The line of a section, and the corner with which it begins.
#include <cstdlib>

#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/output/diagram_clip.h"
#include "engine/core/views/view.h"
#include "engine/links/band_lines.h"
#include "engine/links/branch_mark.h"
#include "engine/links/port.h"
#include "engine/links/unique_section.h"
#include "engine/raster/bands/band.h"

namespace engine {
namespace {

// A quarter of an ellipse from the end of a horizontal line to that of a vertical one.
void drawCornerArc(KlPainter& painter, PointWd horizontal, PointWd vertical) {
  // The ellipse has its centre at (horizontal.x, vertical.y), so this is the corner of its box
  // across from (vertical.x, horizontal.y). From (10, 0) to (20, 10) it is (0, 20), and the box
  // goes from (0, 0) to (20, 20).
  const PointWd opposite{2 * horizontal.x - vertical.x, 2 * vertical.y - horizontal.y};
  const bool left = vertical.x <= horizontal.x;
  const bool upper = vertical.y > horizontal.y;
  // Angles start at the right and go clockwise as y grows downwards. In the example above the arc
  // is upper and not left: it begins at 270, the top, and ends at the right.
  const int start = upper ? (left ? 180 : 270) : (left ? 90 : 0);
  painter.drawArcWd(rectAround({vertical.x, horizontal.y}, opposite), start, 90);
}

void drawMergeMark(KlPainter& painter, PointWd at, int32_t size, int32_t color) {
  const auto [x, y] = at;
  const int32_t half = size / 2;
  // Nine points for eight corners: the last repeats the first and closes the line. The mark
  // reaches size to each side, so it is twice that wide.
  const PointWd octagon[] = {{x - size, y - half}, {x - half, y - size}, {x + half, y - size},
                             {x + size, y - half}, {x + size, y + half}, {x + half, y + size},
                             {x - half, y + size}, {x - size, y + half}, {x - size, y - half}};
  painter.setFillAttributes({FillPattern::solid, color});
  painter.drawPolylineWd(octagon);
}

bool isWiderThanAPixel(const YcBand& band, const KlCanvas& canvas) {
  // A row is measured by its height, a column by its width, both in pixels of the canvas. When
  // zoomed far out the corners are thus left away.
  const int32_t width = extentForLinks(band).length();
  return (band.isRow() ? canvas.lengthWdToDvY(width) : canvas.lengthWdToDvX(width)) > 1;
}

// With nothing to be seen between them, such as the rows that stand on another page.
bool areHiddenTogether(const YcBand& one, const YcBand& other) {
  // Being hidden is not enough: two bands hidden in different places still have a visible stretch
  // between them.
  return one.isHidden() && other.isHidden() &&
         one.getRootBand()->from() == other.getRootBand()->from();
}

}  // namespace

YcHilite& YcLinkSection::getDrawnHilite() const { return hilite_.orDefault(getSystem()); }

void YcLinkSection::drawItself(YcView& view) {
  if (!view.showsLinks || !isShown() || !chart_) return;
  // drawSection neither clips nor asks whether links are shown; both have to happen before it is
  // called.
  const Clip clip = clipToDiagram(*chart_, view.getPainter());
  drawSection(view);
}

void YcLinkSection::drawSection(YcView& view) {
  if (!band_ || band_->isHidden()) return;
  Line line = getEndPoints();
  // Also rules out a missing from band or next object, which the steps below use without a test.
  if (line.start == kNowhere || line.end == kNowhere) return;
  const YcBand* const endBand = getEndBand();
  if (endBand && areHiddenTogether(*fromBand_, *endBand)) return;

  KlPainter& painter = view.getPainter();
  YcHilite& hilite = getDrawnHilite();
  const YcBand* const asking = getAskingBand();
  YcLinkableObj* joined = getNextObj();
  // The next section is passed over: line and join both go to the object behind it.
  if (turnsBackInTree()) {
    joined = joined->getNextObj();
    line.end = joined->getRefPoint(asking);
  }
  if (view.showsOutlines) drawOutlineFrame(painter, line);
  if (const std::optional<PointWd> overshoot = getOvershoot(line)) {
    // Only the shifted corner is drawn. The line and the marks that follow are left out with it.
    asSection(joined)->drawJoinLine(view, asking, hilite, *overshoot);
    return;
  }

  KlLineAttributes style = hilite.getLineStyle();
  style.startCap = KlLineAttributes::round;
  // Flat at a port, where a round end would stick out into its symbol; round elsewhere, to close
  // the gap to the next line.
  style.endCap = asPort(getNextObj()) ? KlLineAttributes::flat : KlLineAttributes::round;
  adjustLineStyle(style);
  painter.setLineAttributes(style);
  // Without length there is no line to draw, but the join and the mark still follow.
  if (line.start != line.end) painter.drawLineWd(line.start, line.end, uncutLine);
  drawAlongLine(view, line);
  joined->drawJoin(view, asking, hilite);
  if (!chart_->isBarChart() || !endBand || endBand->isHidden()) return;
  if (const std::optional<PointWd> branch = findBranchBehind(*this)) {
    drawMergeMark(painter, *branch, kBranchMarkSize, style.color);
  }
}

// The next horizontal section has no length or runs back: the line goes straight to its follower.
bool YcLinkSection::turnsBackInTree() const {
  const YcLinkSection* const next = chart_->isTreeChart() ? asSection(getNextObj()) : nullptr;
  const YcBand* const nextEnd = next ? next->getEndBand() : nullptr;
  // Both this section and the next have to be horizontal, and the next needs both of its bands for
  // the comparison.
  if (!nextEnd || !next->fromBand_ || isVertical() || next->isVertical()) return false;
  const int32_t start = fromBand_->from();
  const Span turn = extentForLinks(*next->fromBand_);
  const Span end = extentForLinks(*nextEnd);
  // True if the end lies within the turn, or if the way goes there and back: from 0 to a turn at
  // 100 and then to an end at 50. The last case is the same from the other side.
  return unite(turn, end) == turn || (start < turn.from && turn.from > end.from) ||
         (start > turn.from && turn.from < end.from);
}

// In a bar chart a track can lie so close that its corner begins before the line does. The corner
// is then moved by that much, and the line, which would run backwards, is left out.
std::optional<PointWd> YcLinkSection::getOvershoot(const Line& line) const {
  if (!chart_->isBarChart() || !asSection(getNextObj())) return {};
  const int order = getAskingBand()->compare(getEndBand());
  const int32_t back = along(line.start, getRunAxis()) - along(line.end, getRunAxis());
  // Runs backwards only if the order of the bands and the sign disagree. With the end band behind,
  // a start at 120 and an end at 100 give 20, which moves the corner's far end from 100 to 120,
  // where the line would have started.
  if (order == 0 || back == 0 || (order < 0) == (back < 0)) return {};
  return pointOf(getRunAxis(), back, 0);
}

void YcLinkSection::drawOutlineFrame(KlPainter& painter, const Line& line) {
  constexpr int32_t room = 2;  // pixels
  // The room is added in pixels, after the conversion, so that the frame keeps its distance at any
  // zoom. It widens only across the line.
  const RectDv on = painter.getCanvas().rectWdToDv(rectAround(line.start, line.end));
  painter.setLineAttributes({.color = Color::grey});
  painter.drawRectDv(isVertical() ? RectDv{on.x1 - room, on.y1, on.x2 + room, on.y2}
                                  : RectDv{on.x1, on.y1 - room, on.x2, on.y2 + room},
                     allEdges | noFill);
  if (!asUnique()) return;
  const PointDv middle{(on.x1 + on.x2) / 2, (on.y1 + on.y2) / 2};
  painter.setLineAttributes({.color = Color::green});
  painter.drawRectDv({middle.x - room, middle.y - room, middle.x + room, middle.y + room},
                     allEdges | noFill);
}

void YcLinkSection::drawJoin(YcView& view, const YcBand* asking, YcHilite& hilite) {
  drawJoinLine(view, asking, hilite, {});
}

void YcLinkSection::drawJoinLine(YcView& view, const YcBand* asking, YcHilite& hilite,
                                 PointWd shift) {
  const std::optional<Join> join = getJoinCoord(asking);
  // The join exists only if both bands do, so they can be used from here on.
  if (!join || band_->isHidden() || !isWiderThanAPixel(*fromBand_, view.getCanvas())) return;
  const PointWd own = join->own;
  const PointWd other{join->other.x + shift.x, join->other.y + shift.y};

  KlPainter& painter = view.getPainter();
  KlLineAttributes style = hilite.getLineStyle();
  style.startCap = KlLineAttributes::round;
  style.endCap = KlLineAttributes::flat;
  painter.setLineAttributes(style);
  // An arc needs a distance in both directions, and is drawn on the screen only. Otherwise a
  // straight stroke joins the two points.
  if (chart_->getLinkCornerStyle() == LinkCorners::rounded && painter.isScreenPainter() &&
      own.x != other.x && own.y != other.y) {
    // The own point lies on this section's line, the other one on the line that comes in. Which of
    // them is horizontal depends on this section.
    drawCornerArc(painter, isVertical() ? other : own, isVertical() ? own : other);
  } else if (own != other) {
    painter.drawLineWd(own, other, uncutLine);
  }
  if (showsMergeMark(asking)) {
    drawMergeMark(painter, own, chart_->getChartSystem().defaults.joinMarkSize, style.color);
  }
}

// Of the lines that meet here one draws it: that which comes straight on, else that from the far
// side.
bool YcLinkSection::showsMergeMark(const YcBand* asking) const {
  if (!chart_->getChartSystem().defaults.marksJoins || !asking) return false;
  const YcLinkSection* const straight = getMidPrecObj();
  // A single line that comes in is no meeting, and gets no mark.
  if (bool(straight) + bool(getLeftPrecObj()) + bool(getRightPrecObj()) < 2) return false;
  // Without a straight line the one whose band lies behind this band draws the mark. Otherwise
  // both sides would draw it.
  if (!straight) return band_->compare(asking) < 0;
  return straight->fromBand_ && straight->fromBand_->getOrientation() == asking->getOrientation();
}

}  // namespace engine
