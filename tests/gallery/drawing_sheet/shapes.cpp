/*
 * Draws four parts of a sheet that shows what a painter can do: figures, lines, fills and clipped
 * regions. Each part makes its own Cells at the height it is given, asks it for one named room
 * after the other and draws a sample into that room. It returns the height below its last row,
 * where the next part can start. Line and fill attributes belong to the painter and stay in force
 * until they are set again, so the order of the calls decides how a sample looks.
 */
#include <cmath>
#include <utility>
#include <vector>

#include "canvas/figures/hatching.h"
#include "canvas/graphics_system.h"
#include "tests/gallery/drawing_sheet/sheet.h"

namespace sheet {
namespace {

// Both line ends are 0 here. The cast is needed because braces refuse a narrowing conversion, and
// it limits the width to what 16 bits hold.
constexpr KlLineAttributes solidLine(int width, std::int32_t color = Color::black) {
  return {static_cast<std::int16_t>(width), LineType::solid, 0, 0, color};
}

void setSolidFill(KlPainter& painter, std::int32_t color) {
  painter.setFillAttributes({FillPattern::solid, color, 0, 0});
}

PointWd corner(const RectWd& rect) { return {rect.x1, rect.y1}; }
PointWd end(const RectWd& rect) { return {rect.x2, rect.y2}; }

void drawPolygons(KlPainter& painter, Cells& cells) {
  const auto zigzag = [](const RectWd& r) {
    const std::int32_t middle = (r.x1 + r.x2) / 2;
    // In a room from (0, 0) to (1500, 1000) the points are (0, 0), (750, 1000), (1500, 0), (1500,
    // 1000) and (0, 1000).
    return std::vector<PointWd>{corner(r), {middle, r.y2}, {r.x2, r.y1}, end(r), {r.x1, r.y2}};
  };
  painter.drawPolylineWd(zigzag(cells.next("open")), openPolyline);
  std::vector<PointWd> closed = zigzag(cells.next("closed"));
  // Repeating the first point adds the edge that leads back to the start.
  closed.push_back(closed.front());
  painter.drawPolylineWd(closed);
  closed = zigzag(cells.next("hidden edges"));
  closed.push_back(closed.front());
  // Six points make five edges, hence five flags, the last one for the closing edge.
  constexpr bool edges[] = {true, false, true, true, false};
  painter.drawPolylineWd(closed, 0, edges);
}

void drawMarkings(KlPainter& painter, Cells& cells) {
  // Draws a yellow box well inside its room and leaves dark blue as the fill for the marking. The
  // call is an argument of the marking's own call, so the box is finished before the marking goes
  // on top. A room of 1500 by 1000 gives a box of 1000 by 600.
  const auto box = [&](const char* name) {
    const RectWd room = cells.next(name);
    const RectWd rect{room.x1 + 250, room.y1 + 200, room.x2 - 250, room.y2 - 200};
    setSolidFill(painter, Color::yellow);
    painter.drawRectWd(rect, allEdges);
    setSolidFill(painter, Color::darkBlue);
    return rect;
  };
  painter.drawMarkingFrameWd(box("marked"), 3 << 12);
  painter.drawMarkingHandlesWd(box("handles"), 0);
  painter.drawMarkingHandlesWd(box("inside"), 0x1000);
  for (const int kind : {1, 2, 11, 12}) {
    const std::string name = "overlay " + std::to_string(kind);
    painter.drawMarkingOverlayWd(box(name.c_str()), 0, kind);
  }
}

// The triangle and its hatching are computed in device units from an origin of (0, 0) and moved to
// the room only when the lines are drawn. The spacing is a sixth of the height, taken as an
// absolute value because it must not depend on the direction in which device coordinates run.
void drawHatchedPolygon(KlPainter& painter, const RectWd& room) {
  const RectDv box = painter.rectWdToDv(room);
  const double width = box.x2 - box.x1;
  const double height = box.y2 - box.y1;
  const Vertex outline[] = {{0, 0}, {width, 0}, {width / 2, height}, {0, 0}};
  const std::vector<PathPoint> path =
      hatchPolygon(outline, {.code = 119, .spacing = std::abs(height) / 6});
  // Not every painter has a path of its own.
  const auto toDevice = [&](Vertex at) {
    return PointDv{box.x1 + static_cast<int>(at.x), box.y1 + static_cast<int>(at.y)};
  };
  // A point that starts a stroke gets no line from the point before it. The first point has none
  // before it, so the loop begins at 1 and an empty path draws nothing.
  for (std::size_t i = 1; i < path.size(); ++i) {
    if (!path[i].starts) painter.drawLineDv(toDevice(path[i - 1].at), toDevice(path[i].at));
  }
}

}  // namespace

std::int32_t drawFigures(KlPainter& painter, std::int32_t top) {
  Cells cells(painter, top, {1500, 1000}, "Figures");
  painter.setLineAttributes(solidLine(1));
  RectWd room = cells.next("line");
  painter.drawLineWd(corner(room), end(room));
  room = cells.next("double line");
  const std::int32_t middle = (room.y1 + room.y2) / 2;
  painter.drawDoubleLineWd({room.x1, middle}, {room.x2, middle}, 60);

  // This fill lasts through the shaded box, since nothing before drawMarkings sets another one.
  setSolidFill(painter, Color::lightGrey);
  painter.setLineAttributes(solidLine(2, Color::darkBlue));
  // Goes through all 16 combinations of four edges. Bit i stands for letter i of "ltrb", and the
  // painter takes the same bits shifted by 12: 5 has bits 0 and 2, so its cell is named "lr" and
  // its flags are 0x5000.
  for (std::uint32_t edges = 0; edges < 16; ++edges) {
    std::string name;
    for (std::uint32_t i = 0; i < 4; ++i) {
      if (edges >> i & 1) name += "ltrb"[i];
    }
    painter.drawRectWd(cells.next(name.empty() ? "no edge" : name), edges << 12);
  }
  constexpr struct {
    const char* name;
    std::uint32_t flag;
  } corners[] = {{"top left", cornerTopLeft},
                 {"top right", cornerTopRight},
                 {"bottom left", cornerBottomLeft},
                 {"bottom right", cornerBottomRight},
                 {"rounded", allCorners}};
  for (const auto& c : corners) painter.drawRectWd(cells.next(c.name), allEdges | c.flag);

  drawPolygons(painter, cells);
  painter.drawEllipseWd(cells.next("ellipse"));
  painter.drawArcWd(cells.next("arc"), 180, 270);
  // Ends the thick dark blue line, which the polygons, the ellipse and the arc above still use.
  painter.setLineAttributes(solidLine(1));
  for (const auto& [name, style] : {std::pair("raised", 4u), {"sunken", 11u}}) {
    room = cells.next(name);
    // Without edge bits the rectangle brings only its fill, and the border comes from the 3D
    // frame. The frame's style sits from bit 20 on, so 4 becomes 0x400000.
    painter.drawRectWd(room, 0);
    painter.draw3DFrameWd(room, style << 20);
  }
  painter.drawRectWd(cells.next("shaded"), shadedBox);
  drawHatchedPolygon(painter, cells.next("hatched"));
  drawMarkings(painter, cells);
  return cells.bottom();
}

std::int32_t drawLines(KlPainter& painter, std::int32_t top) {
  Cells cells(painter, top, {1550, 200}, "Lines");
  // Sets the attributes anew for each sample and draws a level line through the middle of the
  // room's height.
  const auto draw = [&](const std::string& name, const KlLineAttributes& line) {
    const RectWd room = cells.next(name);
    const std::int32_t middle = (room.y1 + room.y2) / 2;
    painter.setLineAttributes(line);
    painter.drawLineWd({room.x1, middle}, {room.x2, middle});
  };
  const auto drawType = [&](int type) {
    draw("type " + std::to_string(type), {1, static_cast<std::uint8_t>(type), 0, 0, Color::black});
  };
  for (int type = 1; type <= 5; ++type) drawType(type);
  for (int type = 100; type <= 118; ++type) drawType(type);
  for (const int width : {1, 2, 3, 4, 5, 20}) {
    draw("width " + std::to_string(width), solidLine(width));
  }
  // A width of 100 makes the shape of the ends visible. The two values after the line type are
  // these ends, and 0 gives the square ones.
  draw("square", {100, LineType::solid, 0, 0, Color::darkBlue});
  draw("flat",
       {100, LineType::solid, KlLineAttributes::flat, KlLineAttributes::flat, Color::darkBlue});
  draw("round",
       {100, LineType::solid, KlLineAttributes::round, KlLineAttributes::round, Color::darkBlue});
  return cells.bottom();
}

std::int32_t drawFills(KlPainter& painter, std::int32_t top) {
  Cells cells(painter, top, {870, 800}, "Fills");
  constexpr std::int32_t blue = 2;
  constexpr std::int32_t orange = 500;
  // Fills name their colors by index, so the entry has to hold its color before the patterns below
  // refer to it.
  painter.graphicsSystem().setColorAtIndex(orange, KlColor(255, 160, 0));
  painter.setLineAttributes(solidLine(1));
  const auto draw = [&](const std::string& name, const KlFillAttributes& fill) {
    const RectWd room = cells.next(name);
    painter.setFillAttributes(fill);
    painter.drawRectWd(room, allEdges);
  };
  // With the 47 hatches from 2000 to 2046 added, these 16 make 63 cells, each named by its number.
  std::vector<int> patterns{1, 2, 3, 4, 5, 6, 7, 8, 40, 41, 42, 43, 44, 52, 62, 63};
  for (int hatch = 2000; hatch <= 2046; ++hatch) patterns.push_back(hatch);
  for (const int pattern : patterns) {
    draw(std::to_string(pattern),
         {static_cast<std::uint16_t>(pattern), blue, orange, Color::white});
  }
  draw("none", {FillPattern::solid, -1, 0, 0});
  // A color that isn't in the table needs an index first, and the painter hands out a temporary
  // one.
  draw("half", {FillPattern::solid, painter.getNextTempColorIndex(KlColor(128, 255, 0, 0)), 0, 0});
  return cells.bottom();
}

std::int32_t drawRegions(KlPainter& painter, std::int32_t top) {
  Cells cells(painter, top, {3000, 1900}, "Regions");
  // Takes the name and a function that sets the clip and returns the one in force before. The name
  // is written by next() before clipping starts, and the old clip is put back at the end so that
  // later cells and their names aren't cut off.
  const auto draw = [&](const char* name, auto clip) {
    const RectWd room = cells.next(name);
    // Whole-number division: a room of 3000 by 1900 has thirds of 1000 and 633.
    const SizeWd third{sizeOf(room).width / 3, sizeOf(room).height / 3};
    const KlPainter::Clip before = clip(room, third);
    painter.setLineAttributes(solidLine(3, Color::darkBlue));
    setSolidFill(painter, Color::yellow);
    painter.drawEllipseWd(room);
    painter.drawLineWd(corner(room), end(room));
    painter.restoreClip(before);
  };
  draw("one rectangle", [&](const RectWd& room, SizeWd third) {
    return painter.setClipRectWd({room.x1, room.y1, room.x2 - third.width, room.y2});
  });
  // Only the first call's result is returned, as restoring it undoes both clips. What stays
  // visible is the left two thirds of the room, without their top third.
  draw("in both of two", [&](const RectWd& room, SizeWd third) {
    auto before = painter.setClipRectWd({room.x1, room.y1, room.x2 - third.width, room.y2});
    painter.setClipRectWd({room.x1, room.y1 + third.height, room.x2, room.y2});
    return before;
  });
  // The second call takes the middle out of the first clip, in a room at (0, 0) the part from
  // (1000, 633) to (2000, 1267).
  draw("with a hole", [&](const RectWd& room, SizeWd third) {
    auto before = painter.setClipRectWd(room);
    painter.setClipRectWd({room.x1 + third.width, room.y1 + third.height, room.x2 - third.width,
                           room.y2 - third.height},
                          KlPainter::excludeFromClip);
    return before;
  });
  return cells.bottom();
}

}  // namespace sheet
