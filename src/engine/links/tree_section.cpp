/*
 * Gives the trunk of a tree chart its expand buttons: finds the node a button belongs to, draws
 * the button where the branch joins, and tells which node a rectangle hits. The node is reached
 * through the branch, from its unique section to the port and on to the node, and the chart's
 * ExpandButtons turns it into a state. Drawing, hit testing and bounding boxes all start from that
 * state or from the corner radius, so their geometry has to change together.
 */
#include "engine/links/tree_section.h"

#include "engine/core/chart/chart.h"
#include "engine/core/views/view.h"
#include "engine/links/band_lines.h"
#include "engine/links/port.h"
#include "engine/links/unique_section.h"
#include "engine/raster/areas/free_objects.h"
#include "engine/raster/bands/band.h"

namespace engine {

using ButtonState = ExpandButtons::State;

// The branch must be a link's unique section with the port directly after it; with another section
// between them there is no anchor, and so no button.
YcPort* YcWBSLinkSection::getAnchorPort() const {
  YcLinkSection* const branch = getRightPrecObj();
  return branch && branch->asUnique() ? asPort(branch->getNextObj()) : nullptr;
}

YcStructNode* YcWBSLinkSection::getAnchorNode() const {
  const YcPort* const port = getAnchorPort();
  return port ? port->getNode() : nullptr;
}

ButtonState YcWBSLinkSection::getExpandButtonState() const {
  // Only an upright section that has a band can carry a button, and only in a chart that supplies
  // ExpandButtons; otherwise the state is none.
  const ExpandButtons* const buttons =
      getBand() && isVertical() ? getChart()->getExpandButtons() : nullptr;
  const YcStructNode* const node = buttons ? getAnchorNode() : nullptr;
  return node ? buttons->stateOf(*node) : ButtonState::none;
}

bool YcWBSLinkSection::hasButton() const {
  const ButtonState state = getExpandButtonState();
  return state == ButtonState::collapsed || state == ButtonState::expanded;
}

bool YcWBSLinkSection::hasRoomForButton(const YcBand* asking) const {
  return asking && !asking->isRow() && !getBand()->isHidden() &&
         extentForLinks(*getFromBand()).length() > 1;
}

YcStructNode* YcWBSLinkSection::identifyExpandButton(const RectWd& rect, bool followChain) const {
  // hasButton() implies an anchor node, and that implies the anchor port, so the port needs no
  // null check here.
  const YcBand* const asking = hasButton() ? getAnchorPort()->getFromBand() : nullptr;
  if (const auto join = hasRoomForButton(asking) ? getJoinCoord(asking) : std::nullopt) {
    const int32_t half = join->other.x - join->own.x;
    // The square is centred below the join's own point. With own (100,50) and other (120,70), half
    // is 20 and the button covers x 80 to 120 and y 50 to 90.
    const RectWd button{join->own.x - half, join->own.y, join->other.x, join->other.y + half};
    if (overlaps(rect, button)) return getAnchorNode();
  }
  // The recursive call passes false, so the search goes one section further at most.
  const auto* const next = followChain ? dynamic_cast<YcWBSLinkSection*>(getNextObj()) : nullptr;
  return next ? next->identifyExpandButton(rect, false) : nullptr;
}

// The branch of a leaf has a sharp corner, and the line runs right into it.
Line YcWBSLinkSection::getEndPoints() const {
  Line line = YcLinkSection::getEndPoints();
  const auto* const next = dynamic_cast<const YcWBSLinkSection*>(getNextObj());
  // An unknown end must stay exactly kNowhere, since callers compare with it; shifting its y would
  // make it look like a real point.
  if (line.end != kNowhere && next && isVertical() &&
      next->getExpandButtonState() == ButtonState::leaf) {
    line.end.y -= getChart()->getLinkCornerRadius();
  }
  return line;
}

std::optional<Join> YcWBSLinkSection::getJoinCoord(const YcBand* asking, bool forUpdate) const {
  std::optional<Join> join = YcLinkSection::getJoinCoord(asking, forUpdate);
  // For an update the join spans the whole button: with radius 20, (100,50) to (120,70) becomes
  // (80,50) to (120,90), the box that drawJoin hands to drawButton.
  if (join && forUpdate && join->own.x != join->other.x && hasButton()) {
    join->own.x -= getChart()->getLinkCornerRadius();
    join->other.y += getChart()->getLinkCornerRadius();
  }
  return join;
}

RectWd YcWBSLinkSection::calcBoundingRect(bool forUpdate) const {
  RectWd rect = YcLinkSection::calcBoundingRect(forUpdate);
  // An empty rectangle stays empty, or growing it would invent an area at the origin.
  if (rect == RectWd{} || !isVertical()) return rect;
  const int32_t button = 2 * getChart()->getLinkCornerRadius();
  rect.y2 += button;
  if (forUpdate) rect.x1 -= button;
  return rect;
}

void YcWBSLinkSection::drawJoin(YcView& view, const YcBand* asking, YcHilite& hilite) {
  const ButtonState state = getExpandButtonState();
  if (state == ButtonState::none) return YcLinkSection::drawJoin(view, asking, hilite);
  const auto join = hasRoomForButton(asking) ? getJoinCoord(asking) : std::nullopt;
  // Without room nothing is drawn at all, not even the plain join.
  if (!join) return;

  const YcHilite* const own = getChart()->getExpandButtons()->getHilite();
  const YcHilite& look = own ? *own : hilite;
  KlPainter& painter = view.getPainter();
  KlLineAttributes line = look.getLineStyle();
  line.startCap = line.endCap = KlLineAttributes::round;
  painter.setLineAttributes(line);
  painter.setFillAttributes(look.getFillStyle());

  if (state == ButtonState::leaf) {
    const PointWd corner{join->own.x, join->other.y};
    painter.drawLineWd(join->own, corner);
    painter.drawLineWd(corner, join->other);
  } else {
    const int32_t radius = getChart()->getLinkCornerRadius();
    drawButton(view, {join->own.x - radius, join->own.y, join->other.x, join->other.y + radius});
  }
}

void YcWBSLinkSection::drawButton(YcView& view, const RectWd& box) const {
  KlPainter& painter = view.getPainter();
  const ButtonState state = getExpandButtonState();
  if (KlFreeObject* const symbol = getChart()->getExpandButtons()->getSymbol(state)) {
    // A symbol replaces the whole button, frame and sign included.
    drawWithOwnHilite(*symbol, view, nullptr, box);
    return;
  }
  painter.drawRectWd(box, allEdges);
  KlLineAttributes line = painter.getLineAttributes();
  line.color = Color::black;
  line.startCap = line.endCap = KlLineAttributes::flat;
  painter.setLineAttributes(line);
  // The negative widening insets the sign by half a radius: a box 40 wide with radius 20 leaves
  // strokes 20 long.
  const RectWd sign = widened(box, -(getChart()->getLinkCornerRadius() / 2));
  const PointWd middle{along(sign, Axis::x).middle(), along(sign, Axis::y).middle()};
  painter.drawLineWd({sign.x1, middle.y}, {sign.x2, middle.y});
  // The level stroke alone is the minus of an expanded node; the upright one makes it a plus.
  if (state == ButtonState::collapsed) painter.drawLineWd({middle.x, sign.y1}, {middle.x, sign.y2});
}

}  // namespace engine
