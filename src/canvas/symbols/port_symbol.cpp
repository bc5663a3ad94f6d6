/*
 * Turns the packed code of a link's end mark into strokes and paints them. getSegments is the
 * base: it takes an outline or the bars of one part, in units of the symbol's size, and gives
 * world lines turned by the orientation. draw and getBoundingBox ask it for the same parts under
 * the same condition, so the box follows what is painted. drawDot goes its own way, in device
 * coordinates. Nothing is cached, so a change of code, position, size or orientation shows at the
 * next call.
 */
#include "canvas/symbols/port_symbol.h"

#include <algorithm>
#include <span>

#include "canvas/painter.h"
#include "canvas/symbols/symbol_painter.h"

namespace canvas {
namespace {

// These fill the low five bits of the code, below the type. An arrowhead (type 1) with a second
// copy and the first one filled is 32 + 1 + 8 = 41.
enum Option : std::int32_t {
  secondCopy = 0x01,
  nearBar = 0x02,
  farBar = 0x04,
  firstFilled = 0x08,
  secondFilled = 0x10,
};

// In units of the symbol's size: `across` the direction in which it extends, and `along` it.
struct Place {
  int across;
  int along;
};

// The tip at 0, 0 falls on the position. With size 10 the arrowhead is 300 world units wide and
// 300 long.
constexpr Place arrowhead[] = {{-15, 30}, {0, 0}, {15, 30}};
constexpr Place arrowheadAway[] = {{-15, 0}, {0, 30}, {15, 0}};
constexpr Place halfCircle[] = {{-15, 0}, {-12, 8}, {-8, 12}, {0, 15}, {8, 12}, {12, 8}, {15, 0}};
// Ends on its first point, so that it is also closed when drawn as single lines.
constexpr Place triangle[] = {{-8, 16}, {0, 0}, {8, 16}, {-8, 16}};
constexpr Place triangleAway[] = {{-8, 0}, {0, 16}, {8, 0}, {-8, 0}};
constexpr Place diamondOutline[] = {{-8, 16}, {0, 0}, {8, 16}, {0, 32}, {-8, 16}};

// The index is code >> 5, so moving an entry changes the meaning of existing codes. Type 0 has
// bars but no outline. The types from 4 on have no shift, so their second copy falls on the first.
constexpr struct Type {
  std::span<const Place> outline = {};
  int shift = 0;  // of the second copy, and more of it when one of them is filled
  int shiftFirstFilled = 0;
  int shiftSecondFilled = 0;
  int barHalfLength = 0;
  int barDistance = 0;
  int barStep = 0;
} types[] = {
    {{}, 0, 0, 0, 15, 20, 10},
    {arrowhead, 15, 15, 0, 15, 40, 10},
    {arrowheadAway, 15, 0, 15, 15, 30, 10},
    {halfCircle, 12, 0, 3, 15, 20, 10},
    {triangle},
    {triangleAway},
    {diamondOutline},
    {},
};

}  // namespace

KlPortSymbol::Segments KlPortSymbol::getSegments(Part part) const {
  // A negative code stays negative when shifted and is refused below, like a number past the
  // table.
  const std::int32_t number = code >> 5;
  if (number < 0 || number >= std::ssize(types)) return {};
  const Type& type = types[number];
  const auto has = [this](std::int32_t options) { return (code & options) != 0; };

  int shift = 0;
  // The bars move outwards with the second copy. Code 43 is an arrowhead with options 1, 2 and 8:
  // the shift is 15 + 15 = 30 and the near bar lies at 40 + 30 = 70, which is 700 world units at
  // size 10.
  if (part == Part::secondCopy || (part == Part::bars && has(secondCopy | secondFilled))) {
    shift = type.shift + (has(firstFilled) ? type.shiftFirstFilled : 0) +
            (has(secondFilled) ? type.shiftSecondFilled : 0);
  }
  const auto toWorld = [&](Place place) -> PointWd {
    const int across = place.across * size;
    const int along = (place.along + shift) * size;
    switch (orientation) {
      case up:
        // World y grows downwards, so extending up subtracts.
        return {position.x + across, position.y - along};
      case toRight:
        return {position.x + along, position.y + across};
      case toLeft:
        return {position.x - along, position.y + across};
      default:
        return {position.x + across, position.y + along};
    }
  };

  Segments segments;
  if (part == Part::bars) {
    const auto addBar = [&](int distance) {
      segments.lines.push_back(
          {toWorld({-type.barHalfLength, distance}), toWorld({type.barHalfLength, distance})});
    };
    if (has(nearBar)) addBar(type.barDistance);
    if (has(farBar)) addBar(type.barDistance + type.barStep);
    return segments;
  }
  segments.filled =
      !type.outline.empty() && has(part == Part::firstCopy ? firstFilled : secondFilled);
  // Starting at 1 joins each point to the one before it and leaves an empty outline without lines.
  for (std::size_t i = 1; i < type.outline.size(); ++i) {
    segments.lines.push_back({toWorld(type.outline[i - 1]), toWorld(type.outline[i])});
  }
  return segments;
}

RectWd KlPortSymbol::getBoundingBox() const {
  // Starting from the position keeps the box valid without any lines; its extent is then 0. An
  // arrowhead of size 10 going up from 0, 0 gives -150, -300, 150, 0.
  RectWd box{position.x, position.y, position.x, position.y};
  const auto add = [&](Part part) {
    for (const Line& line : getSegments(part).lines) {
      for (const PointWd point : {line.from, line.to}) {
        box = {std::min(box.x1, point.x), std::min(box.y1, point.y), std::max(box.x2, point.x),
               std::max(box.y2, point.y)};
      }
    }
  };
  add(Part::firstCopy);
  // The filled option brings in a second copy by itself. draw tests the same, and the two must
  // stay alike.
  if (code & (secondCopy | secondFilled)) add(Part::secondCopy);
  add(Part::bars);
  return box;
}

SizeWd KlPortSymbol::getExtent() const {
  const RectWd box = getBoundingBox();
  return {box.x2 - box.x1, box.y2 - box.y1};
}

void KlPortSymbol::draw(KlPainter& painter) const {
  // Even on both sides of its link; the tip stays.
  KlPortSymbol symbol = *this;
  const PointWd center = centerOfPixel(painter.getCanvas(), position);
  // Just the coordinate across the link moves to the middle of its pixel. Moving the other one too
  // would shift the tip away from the node.
  const bool upright = orientation == up || orientation == down;
  (upright ? symbol.position.x : symbol.position.y) = upright ? center.x : center.y;

  const auto drawPart = [&](Part part) {
    const Segments segments = symbol.getSegments(part);
    if (!segments.filled) {
      for (const Line& line : segments.lines) painter.drawLineWd(line.from, line.to);
    } else if (!segments.lines.empty()) {
      std::vector<PointWd> outline{segments.lines.front().from};
      for (const Line& line : segments.lines) outline.push_back(line.to);
      // Closes open outlines such as the arrowhead for the polygon; a triangle merely gets its
      // first point once more.
      outline.push_back(outline.front());
      painter.drawPolylineWd(outline);
    }
  };
  drawPart(Part::firstCopy);
  if (code & (secondCopy | secondFilled)) drawPart(Part::secondCopy);
  drawPart(Part::bars);
}

void KlPortSymbol::drawDot(KlPainter& painter, std::int32_t colorIndex) const {
  // In device units, so the gap to the position does not grow with the symbol's size.
  constexpr int distance = 5;
  PointDv at = painter.getCanvas().wdToDv(position);
  switch (orientation) {
    case up:
      at.y -= distance;
      break;
    case toRight:
      at.x += distance;
      break;
    case down:
      at.y += distance;
      break;
    case toLeft:
      at.x -= distance;
      break;
    default:
      return;
  }
  const SavedAttributes before = painter.saveAttributes();
  painter.setLineAttributes({0, LineType::none});
  painter.setFillAttributes({FillPattern::solid, colorIndex, 0, 0});
  painter.drawMarkingHandlesDv({at.x, at.y, 0, 0}, singleHandle);
}

}  // namespace canvas
