#include "platform/graphics/metafile/emf/emf_reader.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>
#include <vector>

#include "platform/graphics/display.h"
#include "platform/graphics/metafile/emf/emf_file.h"
#include "platform/graphics/metafile/emf/emf_pictures.h"
#include "platform/graphics/metafile/emf/emf_plus_reader.h"
#include "platform/graphics/metafile/emf/emf_texts.h"
#include "platform/graphics/metafile/gdi_player.h"
#include "platform/graphics/metafile/gdi_values.h"
#include "platform/graphics/metafile/pattern_brush.h"

namespace platform {
namespace {

GdiObject stock(std::uint32_t number) {
  constexpr Argb brushes[] = {0xFFFFFFFF, 0xFFC0C0C0, 0xFF808080, 0xFF404040, 0xFF000000, 0};
  if (number < std::size(brushes)) return Brush(brushes[number]);
  constexpr std::uint32_t whitePen = 6, blackPen = 7, nullPen = 8;
  if (number == whitePen) return GdiPen{.color = 0xFFFFFFFF};
  if (number == blackPen) return GdiPen{};
  if (number == nullPen) return GdiPen{.style = GdiPen::invisible};
  return GdiFont{.height = -12};
}

class EmfReader {
 public:
  EmfReader(const EmfHeader& header, GdiPlayer& player) : header_(header), player_(player) {}

  void play(const EmfEntry& record);

 private:
  void setMapMode(int mode);
  void changeWorld(const Matrix& matrix, std::uint32_t how);
  void selectClipRegion(ByteReader& reader);

  template <class Number>
  void drawPoints(EmfRecord type, ByteReader& reader);
  template <class Number>
  void drawManyPoints(bool closed, ByteReader& reader);
  void drawBox(EmfRecord type, ByteReader& reader);
  void fillGradient(ByteReader& reader);

  void createPen(ByteReader& reader);
  void createFont(ByteReader& reader);

  const EmfHeader& header_;
  GdiPlayer& player_;
};

void EmfReader::play(const EmfEntry& record) {
  ByteReader reader = record.data();
  GdiMapping& mapping = player_.mapping();
  const auto point = [&reader] { return readPoint<std::int32_t>(reader); };
  switch (record.type) {
    case EmfRecord::setWindowExtent:
      if (mapping.hasFreeExtents()) mapping.windowExtent = point();
      break;
    case EmfRecord::setWindowOrigin:
      mapping.windowOrigin = point();
      break;
    case EmfRecord::setViewportExtent:
      if (mapping.hasFreeExtents()) mapping.viewportExtent = point();
      break;
    case EmfRecord::setViewportOrigin:
      mapping.viewportOrigin = point();
      break;
    case EmfRecord::setMapMode:
      setMapMode(reader.i32());
      break;
    case EmfRecord::setWorldTransform:
      mapping.world = readMatrix(reader);
      break;
    case EmfRecord::modifyWorldTransform: {
      const Matrix matrix = readMatrix(reader);
      changeWorld(matrix, reader.u32());
      break;
    }
    case EmfRecord::saveState:
      player_.save();
      break;
    case EmfRecord::restoreState:
      player_.restore(reader.i32());
      break;
    case EmfRecord::intersectClipRect:
      player_.clipTo(readEmfRect(reader), Combine::intersect);
      break;
    case EmfRecord::excludeClipRect:
      player_.clipTo(readEmfRect(reader), Combine::exclude);
      break;
    case EmfRecord::selectClipRegion:
      selectClipRegion(reader);
      break;

    case EmfRecord::setBackgroundMode:
      player_.text().opaque = reader.i32() == 2;
      break;
    case EmfRecord::setTextAlign:
      player_.text().align = reader.i32();
      break;
    case EmfRecord::setTextColor:
      player_.text().color = readColor(reader);
      break;
    case EmfRecord::setBackgroundColor:
      player_.text().background = readColor(reader);
      break;

    case EmfRecord::selectObject: {
      const std::uint32_t number = reader.u32();
      if ((number & stockObject) != 0) {
        player_.select(stock(number & ~stockObject));
      } else {
        player_.select(number);
      }
      break;
    }
    case EmfRecord::deleteObject:
      player_.forget(reader.u32());
      break;
    case EmfRecord::createPen: {
      const std::uint32_t number = reader.u32();
      const std::uint32_t style = reader.u32();
      const double width = point().x;
      player_.define(number, GdiPen{style, width, readColor(reader)});
      break;
    }
    case EmfRecord::extCreatePen:
      createPen(reader);
      break;
    case EmfRecord::createBrush: {
      const std::uint32_t number = reader.u32();
      const std::uint32_t style = reader.u32();
      const Argb color = readColor(reader);
      player_.define(number, brushOf(style, color, reader.u32(), player_.text()));
      break;
    }
    case EmfRecord::createMonoBrush:
    case EmfRecord::createPatternBrush: {
      const std::uint32_t number = reader.u32();
      reader.skip(4);  // how colours are told
      player_.define(number, brushOfTile(readEmfPicture(record, reader)));
      break;
    }
    case EmfRecord::createFont:
      createFont(reader);
      break;

    case EmfRecord::moveTo:
      player_.moveTo(point());
      break;
    case EmfRecord::lineTo: {
      const PointF to = point();
      player_.drawLines({&to, 1}, true);
      break;
    }
    case EmfRecord::polyBezier:
    case EmfRecord::polygon:
    case EmfRecord::polyline:
    case EmfRecord::polyBezierTo:
    case EmfRecord::polylineTo:
      drawPoints<std::int32_t>(record.type, reader);
      break;
    case EmfRecord::polyBezier16:
    case EmfRecord::polygon16:
    case EmfRecord::polyline16:
    case EmfRecord::polyBezierTo16:
    case EmfRecord::polylineTo16:
      drawPoints<std::int16_t>(record.type, reader);
      break;
    case EmfRecord::polyPolyline:
    case EmfRecord::polyPolygon:
      drawManyPoints<std::int32_t>(record.type == EmfRecord::polyPolygon, reader);
      break;
    case EmfRecord::polyPolyline16:
    case EmfRecord::polyPolygon16:
      drawManyPoints<std::int16_t>(record.type == EmfRecord::polyPolygon16, reader);
      break;
    case EmfRecord::ellipse:
    case EmfRecord::rectangle:
    case EmfRecord::roundRect:
    case EmfRecord::arc:
    case EmfRecord::chord:
    case EmfRecord::pie:
      drawBox(record.type, reader);
      break;
    case EmfRecord::gradientFill:
      fillGradient(reader);
      break;

    case EmfRecord::beginPath:
      player_.beginPath();
      break;
    case EmfRecord::endPath:
      player_.endPath();
      break;
    case EmfRecord::closeFigure:
      player_.closeFigure();
      break;
    case EmfRecord::fillPath:
      player_.drawPath(true, false);
      break;
    case EmfRecord::strokeAndFillPath:
      player_.drawPath(true, true);
      break;
    case EmfRecord::strokePath:
      player_.drawPath(false, true);
      break;
    case EmfRecord::selectClipPath:
      player_.clipToPath();
      break;

    case EmfRecord::textOutAnsi:
    case EmfRecord::textOut:
    case EmfRecord::smallTextOut:
      drawEmfText(record, player_);
      break;
    case EmfRecord::bitBlt:
    case EmfRecord::stretchBlt:
    case EmfRecord::alphaBlend:
    case EmfRecord::setPixelsToDevice:
    case EmfRecord::stretchPixels:
      drawEmfPicture(record, player_);
      break;
    default:
      break;
  }
}

void EmfReader::setMapMode(int mode) {
  // Millimetres of a unit, by the mode's number. In these modes y grows upwards.
  constexpr double units[] = {0, 0, 0.1, 0.01, 0.254, 0.0254, 25.4 / 1440};
  GdiMapping& mapping = player_.mapping();
  mapping.mode = mode;
  if (mapping.hasFreeExtents()) return;
  mapping.windowExtent = {1, 1};
  mapping.viewportExtent = {1, 1};
  if (mode > GdiMapping::text && mode < static_cast<int>(std::size(units))) {
    mapping.viewportExtent = {header_.pixelsPerMm.x * units[mode],
                              -header_.pixelsPerMm.y * units[mode]};
  }
}

void EmfReader::changeWorld(const Matrix& matrix, std::uint32_t how) {
  enum { identity = 1, before = 2, after = 3, replace = 4 };
  Matrix& world = player_.mapping().world;
  if (how == identity) world = {};
  if (how == before) world = world * matrix;
  if (how == after) world = matrix * world;
  if (how == replace) world = matrix;
}

// In device pixels. Of a region with several parts only the bounds count.
void EmfReader::selectClipRegion(ByteReader& reader) {
  enum { intersect = 1, exclude = 4, copy = 5 };
  const std::uint32_t size = reader.u32();
  const std::uint32_t how = reader.u32();
  if (how == copy) player_.resetClip();
  if (size == 0) return;
  reader.skip(8);
  const std::uint32_t parts = reader.u32();
  reader.skip(4);
  const RectF bounds = readEmfRect(reader);
  const GdiMapping mapping = std::exchange(player_.mapping(), {});
  if (how == intersect || how == copy) player_.clipTo(bounds, Combine::intersect);
  if (how == exclude && parts == 1) player_.clipTo(bounds, Combine::exclude);
  player_.mapping() = mapping;
}

template <class Number>
void EmfReader::drawPoints(EmfRecord type, ByteReader& reader) {
  reader.skip(EmfEntry::boundsSize);
  const std::uint32_t count = reader.u32();
  const std::vector<PointF> points = readPoints<Number>(reader, count);
  switch (type) {
    case EmfRecord::polygon:
    case EmfRecord::polygon16:
      player_.drawPolygons({&points, 1});
      break;
    case EmfRecord::polyline:
    case EmfRecord::polyline16:
      player_.drawLines(points, false);
      break;
    case EmfRecord::polylineTo:
    case EmfRecord::polylineTo16:
      player_.drawLines(points, true);
      break;
    case EmfRecord::polyBezier:
    case EmfRecord::polyBezier16:
      player_.drawCurves(points, false);
      break;
    default:
      player_.drawCurves(points, true);
      break;
  }
}

template <class Number>
void EmfReader::drawManyPoints(bool closed, ByteReader& reader) {
  reader.skip(EmfEntry::boundsSize);
  const std::uint32_t count = reader.u32();
  reader.skip(4);  // points in all
  ByteReader counts(reader.take(std::size_t{count} * 4));
  refuseAbove(longestShape, count);
  std::vector<std::vector<PointF>> figures;
  while (counts.left() > 0) figures.push_back(readPoints<Number>(reader, counts.u32()));
  if (closed) {
    player_.drawPolygons(figures);
  } else {
    for (const std::vector<PointF>& figure : figures) player_.drawLines(figure, false);
  }
}

void EmfReader::drawBox(EmfRecord type, ByteReader& reader) {
  const auto shape =
      static_cast<GdiBox>(static_cast<int>(type) - static_cast<int>(EmfRecord::ellipse));
  const RectF box = readEmfRect(reader);
  const PointF from = shape < GdiBox::roundRectangle ? PointF() : readPoint<std::int32_t>(reader);
  const PointF to = shape < GdiBox::arc ? PointF() : readPoint<std::int32_t>(reader);
  player_.drawBox(shape, box, from, to);
}

// Rectangles between two corners that have colours of their own.
void EmfReader::fillGradient(ByteReader& reader) {
  struct Corner {
    PointF at;
    Argb color;
  };
  reader.skip(EmfEntry::boundsSize);
  std::vector<Corner> corners(std::min<std::size_t>(reader.u32(), reader.left() / 16));
  const std::uint32_t rectangles = reader.u32();
  const std::uint32_t mode = reader.u32();
  if (mode > 1) return;  // triangles
  for (Corner& corner : corners) {
    corner.at = readPoint<std::int32_t>(reader);
    const int red = reader.u16() >> 8;
    const int green = reader.u16() >> 8;
    const int blue = reader.u16() >> 8;
    corner.color = argb(255, red, green, blue);
    reader.skip(2);
  }
  for (std::uint32_t i = 0; i < rectangles; ++i) {
    const std::uint32_t first = reader.u32();
    const std::uint32_t last = reader.u32();
    if (std::max(first, last) >= corners.size()) return;
    const RectF rect = rectOf(corners[first].at, corners[last].at);
    player_.fillRectangle(
        rect,
        Gradient(rect, mode == 0 ? Gradient::Direction::horizontal : Gradient::Direction::vertical,
                 {{0, corners[first].color}, {1, corners[last].color}}));
  }
}

void EmfReader::createPen(ByteReader& reader) {
  const std::uint32_t number = reader.u32();
  reader.skip(16);  // places of a bitmap
  GdiPen pen;
  pen.style = reader.u32();
  pen.width = reader.u32();
  reader.skip(4);  // style of the brush
  pen.color = readColor(reader);
  player_.define(number, pen);
}

void EmfReader::createFont(ByteReader& reader) {
  const std::uint32_t number = reader.u32();
  GdiFont font = readFont<std::int32_t>(reader);
  font.family.clear();
  for (int i = 0; i < 32; ++i) {
    const char16_t unit = reader.u16();
    if (unit == 0) break;
    font.family += unit;
  }
  player_.define(number, std::move(font));
}

bool drawsSomething(EmfRecord type) {
  using enum EmfRecord;
  constexpr std::pair<EmfRecord, EmfRecord> runs[] = {{polyBezier, polyPolygon},
                                                      {ellipse, pie},
                                                      {lineTo, arcTo},
                                                      {bitBlt, stretchPixels},
                                                      {textOutAnsi, polyPolygon16},
                                                      {smallTextOut, smallTextOut},
                                                      {alphaBlend, gradientFill}};
  return std::ranges::any_of(runs,
                             [type](auto run) { return run.first <= type && type <= run.second; });
}

// Such files start with a header of EMF+. It may promise the picture in older records too, and
// some files break that promise.
bool hasOnlyEmfPlus(std::span<const std::byte> file) {
  constexpr std::uint16_t dual = 1;
  ByteReader reader(file);
  nextEmfEntry(reader);
  ByteReader emfPlus(emfPlusOf(nextEmfEntry(reader)));
  if (emfPlus.left() <= 4 || emfPlus.get<EmfPlusRecord>() != EmfPlusRecord::header) return false;
  if ((emfPlus.u16() & dual) == 0) return true;
  bool hasOlderRecords = false;
  forEachEmfEntry(file,
                  [&](const EmfEntry& record) { hasOlderRecords |= drawsSomething(record.type); });
  return !hasOlderRecords;
}

}  // namespace

Size sizeOfEmf(std::span<const std::byte> file) {
  ByteReader reader(file);
  while (nextEmfEntry(reader).type != EmfRecord::endOfFile) continue;
  const RectF frame = readEmfHeader(file).frame;
  const double pixelsPerUnit = Display::current().dpi / 2540.0;
  const auto pixels = [pixelsPerUnit](double length) {
    return static_cast<int>(std::clamp(std::round(length * pixelsPerUnit), 1.0, 1e6));
  };
  return {pixels(frame.width), pixels(frame.height)};
}

void drawEmf(std::span<const std::byte> file, Graphics& graphics, const RectF& target) {
  const EmfHeader header = readEmfHeader(file);
  const RectF& frame = header.frame;
  // From device pixels by way of 1/100 mm.
  const Matrix toFrame = Matrix::scaling(100 / header.pixelsPerMm.x, 100 / header.pixelsPerMm.y);
  const Matrix toTarget = Matrix::between(frame, target) * toFrame;
  if (hasOnlyEmfPlus(file)) {
    EmfPlusReader emfPlus(graphics, toTarget, toFrame.inverse().map(frame));
    forEachEmfEntry(file, [&](const EmfEntry& record) { emfPlus.play(emfPlusOf(record)); });
  } else {
    GdiPlayer player(graphics, toTarget, target);
    EmfReader emf(header, player);
    forEachEmfEntry(file, [&](const EmfEntry& record) { emf.play(record); });
  }
}

}  // namespace platform
