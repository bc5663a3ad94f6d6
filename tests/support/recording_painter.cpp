/*
 * Stores each drawing call as an entry in a list instead of painting it. The overridden drawing
 * methods reduce their arguments to a kind, some points and perhaps a text, and pass them to
 * note(), which adds the current line and fill attributes. The list keeps the order of the calls,
 * and only(), texts() and summary() read from it without changing it.
 */
#include "support/recording_painter.h"

#include <algorithm>
#include <iterator>

namespace support {

using namespace canvas;

namespace {

// Gives the device as many units as the world has. The extent is recomputed after the device size
// is set, because it depends on it.
class UnitCanvas : public KlCanvas {
 public:
  UnitCanvas(foundation::KlSystem* system, SizeWd size) : KlCanvas(system, epsOutput) {
    setDeviceSize({size.width, size.height});
    recomputeExtentWd();
  }
};

}  // namespace

// Needs at least one point. The points (5, 1) and (2, 9) give the box 2, 1, 5, 9, whichever comes
// first.
RectDv Drawn::bounds() const {
  const auto [left, right] = std::ranges::minmax(points, {}, &PointDv::x);
  const auto [top, bottom] = std::ranges::minmax(points, {}, &PointDv::y);
  return {left.x, top.y, right.x, bottom.y};
}

RecordingPainter::RecordingPainter(foundation::KlSystem* system, SizeWd size)
    : KlPainter(new UnitCanvas(system, size)) {}

std::vector<Drawn> RecordingPainter::only(Drawn::Kind kind) const {
  std::vector<Drawn> chosen;
  std::ranges::copy_if(drawn, std::back_inserter(chosen),
                       [kind](const Drawn& one) { return one.kind == kind; });
  return chosen;
}

std::vector<std::u16string> RecordingPainter::texts() const {
  std::vector<std::u16string> all;
  for (const Drawn& one : only(Drawn::Kind::text)) all.push_back(one.text);
  return all;
}

std::string RecordingPainter::summary() const {
  // Indexed by the value of the kind, so the names must keep the order of the enumerators.
  constexpr const char* names[] = {"line",  "polyline", "polygon", "fill",
                                   "frame", "ellipse",  "text",    "marking"};
  std::string kinds;
  for (const Drawn& one : drawn) {
    kinds.append(kinds.empty() ? "" : " ").append(names[static_cast<int>(one.kind)]);
  }
  return kinds;
}

void RecordingPainter::note(Drawn::Kind kind, std::vector<PointDv> points,
                            std::u16string_view text) {
  // The attributes are copied now, so later changes to the painter leave this entry as it is.
  drawn.push_back(
      {kind, std::move(points), std::u16string(text), getLineAttributes(), getFillAttributes()});
}

void RecordingPainter::note(Drawn::Kind kind, const RectDv& rect) {
  note(kind, {PointDv{rect.x1, rect.y1}, PointDv{rect.x2, rect.y2}});
}

void RecordingPainter::drawLineDv(PointDv from, PointDv to, unsigned) {
  note(Drawn::Kind::line, {from, to});
}

void RecordingPainter::drawPolygonDv(std::span<const PointDv> points, std::uint32_t flags,
                                     std::span<const bool>) {
  // One flag tells an open line from a closed shape; which edges are to be drawn is not recorded.
  note(flags & openPolyline ? Drawn::Kind::polyline : Drawn::Kind::polygon,
       std::vector(points.begin(), points.end()));
}

void RecordingPainter::drawEllipseDv(const RectDv& rect, bool) { note(Drawn::Kind::ellipse, rect); }

void RecordingPainter::drawTextDv(std::u16string_view text, PointDv at, TextAnchor) {
  note(Drawn::Kind::text, {at}, text);
}

// Frames, handles and overlays of a marking all get the same kind, so a test sees that something
// was marked, but not how.
void RecordingPainter::drawMarkingFrameDv(const RectDv& rect, int) {
  note(Drawn::Kind::marking, rect);
}

void RecordingPainter::drawMarkingHandlesDv(const RectDv& rect, HandleFlag) {
  note(Drawn::Kind::marking, rect);
}

void RecordingPainter::drawMarkingOverlayDv(const RectDv& rect, int) {
  note(Drawn::Kind::marking, rect);
}

void RecordingPainter::drawFillSimpleRectDv(const RectDv& rect, std::uint32_t flags) {
  // One call may leave two entries, the fill before the frame, or none at all. A single edge is
  // enough for a frame, which is noted with the whole rectangle.
  if (!(flags & noFill)) note(Drawn::Kind::fill, rect);
  if (flags & allEdges) note(Drawn::Kind::frame, rect);
}

}  // namespace support
