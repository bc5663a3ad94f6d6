/*
 * Plays the records of an EMF onto a Graphics. drawEmf first works out how device pixels map to
 * the target, then takes one of two ways: a picture held in EMF+ comments alone goes to
 * EmfPlusReader, any other goes record by record through kEmfRows. The function found there gets
 * an EmfTurn, reads its fields in the order of the record and passes them to the GdiPlayer. That
 * player lives as long as the file is played and carries mapping, clip, text state, objects and
 * path from one record to the next, so records must be played in file order.
 */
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

// selectObject has already taken the stockObject bit off `number`. 0 to 5 index the brushes, of
// which the last has alpha 0 and so paints nothing; 6 to 8 are pens. Whatever is left, known or
// not, becomes one and the same font, so this has an answer for each number.
GdiObject stock(std::uint32_t number) {
  constexpr Argb brushes[] = {0xFFFFFFFF, 0xFFC0C0C0, 0xFF808080, 0xFF404040, 0xFF000000, 0};
  if (number < std::size(brushes)) return Brush(brushes[number]);
  constexpr std::uint32_t whitePen = 6, blackPen = 7, nullPen = 8;
  if (number == whitePen) return GdiPen{.color = 0xFFFFFFFF};
  if (number == blackPen) return GdiPen{};
  if (number == nullPen) return GdiPen{.style = GdiPen::invisible};
  return GdiFont{.height = -12};
}

// A record, and what it changes or draws on.
struct EmfTurn {
  const EmfEntry& record;
  const EmfHeader& header;
  GdiPlayer& player;
  // Starts from `record`, which therefore has to be declared before it. Each read moves it on, so
  // the functions below must take or skip the fields in their order in the record.
  // selectClipRegion unpacks these four members by position.
  ByteReader reader = record.data();

  PointF point() { return readPoint<std::int32_t>(reader); }
};

// The mapping and the clip

template <PointF GdiMapping::*extent>
void setExtent(EmfTurn& turn) {
  GdiMapping& mapping = turn.player.mapping();
  // In the other modes setMapMode has fixed the extents, and a record that tries to change them
  // has no effect.
  if (mapping.hasFreeExtents()) mapping.*extent = turn.point();
}

template <PointF GdiMapping::*origin>
void setOrigin(EmfTurn& turn) {
  turn.player.mapping().*origin = turn.point();
}

void setMapMode(EmfTurn& turn) {
  // Millimetres of a unit, by the mode's number. In these modes y grows upwards.
  constexpr double units[] = {0, 0, 0.1, 0.01, 0.254, 0.0254, 25.4 / 1440};
  GdiMapping& mapping = turn.player.mapping();
  const int mode = mapping.mode = turn.reader.i32();
  // With free extents the old ones stay in force until setExtent replaces them.
  if (mapping.hasFreeExtents()) return;
  mapping.windowExtent = {1, 1};
  mapping.viewportExtent = {1, 1};
  // The upper bound keeps unknown mode numbers from reading past the table. They and the text mode
  // stay at one pixel per unit.
  if (mode > GdiMapping::text && mode < static_cast<int>(std::size(units))) {
    const PointF& pixelsPerMm = turn.header.pixelsPerMm;
    // For mode 2 on a device with 4 pixels per mm this gives {0.4, -0.4}: ten units make a
    // millimetre, and the minus turns y round, as device pixels grow downwards.
    mapping.viewportExtent = {pixelsPerMm.x * units[mode], -pixelsPerMm.y * units[mode]};
  }
}

void setWorld(EmfTurn& turn) { turn.player.mapping().world = readMatrix(turn.reader); }

void modifyWorld(EmfTurn& turn) {
  enum { identity = 1, before = 2, after = 3, replace = 4 };
  const Matrix matrix = readMatrix(turn.reader);
  const std::uint32_t how = turn.reader.u32();
  // In a product the right factor acts first, so `before` applies the new matrix ahead of the old
  // world and `after` behind it. Any other number leaves the world as it was.
  Matrix& world = turn.player.mapping().world;
  if (how == identity) world = {};
  if (how == before) world = world * matrix;
  if (how == after) world = matrix * world;
  if (how == replace) world = matrix;
}

template <Combine how>
void clipToRect(EmfTurn& turn) {
  turn.player.clipTo(readEmfRect(turn.reader), how);
}

// In device pixels. Of a region with several parts only the bounds count.
void selectClipRegion(EmfTurn& turn) {
  enum { intersect = 1, exclude = 4, copy = 5 };
  auto& [record, header, player, reader] = turn;
  const std::uint32_t size = reader.u32();
  const std::uint32_t how = reader.u32();
  // Copying replaces the clip, so the old one goes first. When no region follows (size 0), this is
  // all that happens and the picture is unclipped again.
  if (how == copy) player.resetClip();
  if (size == 0) return;
  reader.skip(8);
  const std::uint32_t parts = reader.u32();
  reader.skip(4);
  const RectF bounds = readEmfRect(reader);
  // clipTo works through the mapping, but these bounds are device pixels already. A default
  // mapping stands in for the calls below, and the real one must be put back afterwards or later
  // records would be drawn in the wrong place.
  const GdiMapping mapping = std::exchange(player.mapping(), {});
  if (how == intersect || how == copy) player.clipTo(bounds, Combine::intersect);
  // With several parts the bounds also cover the gaps between them, and excluding those would hide
  // drawing that should show. Such a region is passed over, as are ways to combine that are not
  // listed above.
  if (how == exclude && parts == 1) player.clipTo(bounds, Combine::exclude);
  player.mapping() = mapping;
}

// Texts

void setBackgroundMode(EmfTurn& turn) {
  constexpr std::int32_t opaque = 2;
  turn.player.text().opaque = turn.reader.i32() == opaque;
}

void setTextAlign(EmfTurn& turn) { turn.player.text().align = turn.reader.i32(); }

template <Argb GdiTextState::*color>
void setColor(EmfTurn& turn) {
  turn.player.text().*color = readColor(turn.reader);
}

// Pens, brushes and fonts. Each record that makes one starts with its number.

void selectObject(EmfTurn& turn) {
  const std::uint32_t number = turn.reader.u32();
  // The bit marks built-in objects, which no record creates. Other numbers are those that `create`
  // has defined.
  if ((number & stockObject) != 0) {
    turn.player.select(stock(number & ~stockObject));
  } else {
    turn.player.select(number);
  }
}

template <GdiObject (*read)(EmfTurn&)>
void create(EmfTurn& turn) {
  // Read in a statement of its own, because the two reads could run in either order as arguments
  // of one call, and the number comes first in the record.
  const std::uint32_t number = turn.reader.u32();
  turn.player.define(number, read(turn));
}

GdiObject readPen(EmfTurn& turn) {
  GdiPen pen;
  pen.style = turn.reader.u32();
  // The width is stored as a point, of which y has no meaning.
  pen.width = turn.point().x;
  pen.color = readColor(turn.reader);
  return pen;
}

GdiObject readExtendedPen(EmfTurn& turn) {
  turn.reader.skip(16);  // places of a bitmap
  GdiPen pen;
  pen.style = turn.reader.u32();
  pen.width = turn.reader.u32();
  turn.reader.skip(4);  // style of the brush
  pen.color = readColor(turn.reader);
  return pen;
}

GdiObject readBrush(EmfTurn& turn) {
  const std::uint32_t style = turn.reader.u32();
  const Argb color = readColor(turn.reader);
  return brushOf(style, color, turn.reader.u32(), turn.player.text());
}

GdiObject readPatternBrush(EmfTurn& turn) {
  turn.reader.skip(4);  // how colours are told
  // The reader now stands at the places of the bitmap. These count from the start of the record,
  // so the record itself is needed too.
  return brushOfTile(readEmfPicture(turn.record, turn.reader));
}

GdiObject readNamedFont(EmfTurn& turn) {
  GdiFont font = readFont<std::int32_t>(turn.reader);
  // The name is read here, unit by unit, and must not be added to one that is already there.
  font.family.clear();
  // The name has a field of 32 units. One that fills it has no zero at its end, so the count has
  // to stop the loop.
  for (int i = 0; i < 32; ++i) {
    const char16_t unit = turn.reader.u16();
    if (unit == 0) break;
    font.family += unit;
  }
  return font;
}

// Shapes. `Number` is the type of their coordinates.

template <class Number>
std::vector<PointF> readFigure(ByteReader& reader) {
  reader.skip(EmfEntry::boundsSize);
  const std::uint32_t count = reader.u32();
  return readPoints<Number>(reader, count);
}

template <class Number, bool onwards>
void drawLines(EmfTurn& turn) {
  turn.player.drawLines(readFigure<Number>(turn.reader), onwards);
}

template <class Number, bool onwards>
void drawCurves(EmfTurn& turn) {
  turn.player.drawCurves(readFigure<Number>(turn.reader), onwards);
}

template <class Number>
void drawPolygon(EmfTurn& turn) {
  const std::vector<PointF> points = readFigure<Number>(turn.reader);
  turn.player.drawPolygons({&points, 1});
}

template <class Number, bool closed>
void drawManyPoints(EmfTurn& turn) {
  ByteReader& reader = turn.reader;
  reader.skip(EmfEntry::boundsSize);
  const std::uint32_t count = reader.u32();
  reader.skip(4);  // points in all
  // All counts stand before the first point, so they get a reader of their own while `reader`
  // moves on to the points. The product is taken in std::size_t, as a count of 0x40000000 times 4
  // would wrap to 0 in 32 bits.
  ByteReader counts(reader.take(std::size_t{count} * 4));
  refuseAbove(longestShape, count);
  std::vector<std::vector<PointF>> figures;
  while (counts.left() > 0) figures.push_back(readPoints<Number>(reader, counts.u32()));
  // Polygons go over together, since one may cut a hole into another. Open lines do not affect
  // each other and are drawn one by one.
  if (closed) return turn.player.drawPolygons(figures);
  for (const std::vector<PointF>& figure : figures) turn.player.drawLines(figure, false);
}

void drawLine(EmfTurn& turn) {
  const PointF to = turn.point();
  // A single point is enough: with `onwards` the line begins at the player's current position.
  turn.player.drawLines({&to, 1}, true);
}

template <GdiBox shape>
void drawBox(EmfTurn& turn) {
  const RectF box = readEmfRect(turn.reader);
  // These comparisons rely on the order of GdiBox: ellipse and rectangle come before
  // roundRectangle and read no point, roundRectangle reads one, and arc, chord and pie, from `arc`
  // on, read two. A new shape must be placed in the enum to suit the points of its record.
  const PointF from = shape < GdiBox::roundRectangle ? PointF() : turn.point();
  const PointF to = shape < GdiBox::arc ? PointF() : turn.point();
  turn.player.drawBox(shape, box, from, to);
}

// Rectangles between two corners that have colours of their own.
void fillGradient(EmfTurn& turn) {
  struct Corner {
    PointF at;
    Argb color;
  };
  // A reference, so that turn.point() and the reads through `reader` below move the same position.
  ByteReader& reader = turn.reader;
  reader.skip(EmfEntry::boundsSize);
  // The count is held to what the remaining bytes can fill at 16 a corner, so a count of a million
  // in front of 160 bytes does not ask for a million corners.
  std::vector<Corner> corners(std::min<std::size_t>(reader.u32(), reader.left() / 16));
  const std::uint32_t rectangles = reader.u32();
  const std::uint32_t mode = reader.u32();
  if (mode > 1) return;  // triangles
  for (Corner& corner : corners) {
    corner.at = turn.point();
    // Channels have 16 bits, of which the high byte is kept: 0xFF00 becomes 255. The fourth,
    // alpha, is skipped below and the corner counts as opaque.
    const int red = reader.u16() >> 8;
    const int green = reader.u16() >> 8;
    const int blue = reader.u16() >> 8;
    corner.color = argb(255, red, green, blue);
    reader.skip(2);
  }
  for (std::uint32_t i = 0; i < rectangles; ++i) {
    const std::uint32_t first = reader.u32();
    const std::uint32_t last = reader.u32();
    // The indices come from the file. One beyond the corners ends the record, while rectangles
    // drawn before it stay.
    if (std::max(first, last) >= corners.size()) return;
    const RectF rect = rectOf(corners[first].at, corners[last].at);
    turn.player.fillRectangle(
        rect,
        Gradient(rect, mode == 0 ? Gradient::Direction::horizontal : Gradient::Direction::vertical,
                 {{0, corners[first].color}, {1, corners[last].color}}));
  }
}

template <bool filled, bool outlined>
void drawPath(EmfTurn& turn) {
  turn.player.drawPath(filled, outlined);
}

void drawText(EmfTurn& turn) { drawEmfText(turn.record, turn.player); }
void drawPicture(EmfTurn& turn) { drawEmfPicture(turn.record, turn.player); }

// For records that say all by their type.
template <void (GdiPlayer::*step)()>
void call(EmfTurn& turn) {
  (turn.player.*step)();
}

struct EmfRow {
  EmfRecord type;
  void (*play)(EmfTurn&);
};
// drawEmf takes the first row whose type matches, so a type should appear once; the order is
// otherwise free. Types without a row are ignored. The lambdas capture nothing, which lets them
// turn into plain function pointers.
constexpr EmfRow kEmfRows[] = {
    {EmfRecord::setWindowExtent, setExtent<&GdiMapping::windowExtent>},
    {EmfRecord::setWindowOrigin, setOrigin<&GdiMapping::windowOrigin>},
    {EmfRecord::setViewportExtent, setExtent<&GdiMapping::viewportExtent>},
    {EmfRecord::setViewportOrigin, setOrigin<&GdiMapping::viewportOrigin>},
    {EmfRecord::setMapMode, setMapMode},
    {EmfRecord::setWorldTransform, setWorld},
    {EmfRecord::modifyWorldTransform, modifyWorld},
    {EmfRecord::saveState, call<&GdiPlayer::save>},
    {EmfRecord::restoreState, [](EmfTurn& turn) { turn.player.restore(turn.reader.i32()); }},
    {EmfRecord::intersectClipRect, clipToRect<Combine::intersect>},
    {EmfRecord::excludeClipRect, clipToRect<Combine::exclude>},
    {EmfRecord::selectClipRegion, selectClipRegion},

    {EmfRecord::setBackgroundMode, setBackgroundMode},
    {EmfRecord::setTextAlign, setTextAlign},
    {EmfRecord::setTextColor, setColor<&GdiTextState::color>},
    {EmfRecord::setBackgroundColor, setColor<&GdiTextState::background>},

    {EmfRecord::selectObject, selectObject},
    {EmfRecord::deleteObject, [](EmfTurn& turn) { turn.player.forget(turn.reader.u32()); }},
    {EmfRecord::createPen, create<readPen>},
    {EmfRecord::extCreatePen, create<readExtendedPen>},
    {EmfRecord::createBrush, create<readBrush>},
    {EmfRecord::createMonoBrush, create<readPatternBrush>},
    {EmfRecord::createPatternBrush, create<readPatternBrush>},
    {EmfRecord::createFont, create<readNamedFont>},

    {EmfRecord::moveTo, [](EmfTurn& turn) { turn.player.moveTo(turn.point()); }},
    {EmfRecord::lineTo, drawLine},
    {EmfRecord::polyline, drawLines<std::int32_t, false>},
    {EmfRecord::polyline16, drawLines<std::int16_t, false>},
    {EmfRecord::polylineTo, drawLines<std::int32_t, true>},
    {EmfRecord::polylineTo16, drawLines<std::int16_t, true>},
    {EmfRecord::polyBezier, drawCurves<std::int32_t, false>},
    {EmfRecord::polyBezier16, drawCurves<std::int16_t, false>},
    {EmfRecord::polyBezierTo, drawCurves<std::int32_t, true>},
    {EmfRecord::polyBezierTo16, drawCurves<std::int16_t, true>},
    {EmfRecord::polygon, drawPolygon<std::int32_t>},
    {EmfRecord::polygon16, drawPolygon<std::int16_t>},
    {EmfRecord::polyPolyline, drawManyPoints<std::int32_t, false>},
    {EmfRecord::polyPolyline16, drawManyPoints<std::int16_t, false>},
    {EmfRecord::polyPolygon, drawManyPoints<std::int32_t, true>},
    {EmfRecord::polyPolygon16, drawManyPoints<std::int16_t, true>},
    {EmfRecord::ellipse, drawBox<GdiBox::ellipse>},
    {EmfRecord::rectangle, drawBox<GdiBox::rectangle>},
    {EmfRecord::roundRect, drawBox<GdiBox::roundRectangle>},
    {EmfRecord::arc, drawBox<GdiBox::arc>},
    {EmfRecord::chord, drawBox<GdiBox::chord>},
    {EmfRecord::pie, drawBox<GdiBox::pie>},
    {EmfRecord::gradientFill, fillGradient},

    {EmfRecord::beginPath, call<&GdiPlayer::beginPath>},
    {EmfRecord::endPath, call<&GdiPlayer::endPath>},
    {EmfRecord::closeFigure, call<&GdiPlayer::closeFigure>},
    {EmfRecord::fillPath, drawPath<true, false>},
    {EmfRecord::strokeAndFillPath, drawPath<true, true>},
    {EmfRecord::strokePath, drawPath<false, true>},
    {EmfRecord::selectClipPath, call<&GdiPlayer::clipToPath>},

    {EmfRecord::textOutAnsi, drawText},
    {EmfRecord::textOut, drawText},
    {EmfRecord::smallTextOut, drawText},
    {EmfRecord::bitBlt, drawPicture},
    {EmfRecord::stretchBlt, drawPicture},
    {EmfRecord::alphaBlend, drawPicture},
    {EmfRecord::setPixelsToDevice, drawPicture},
    {EmfRecord::stretchPixels, drawPicture},
};

bool drawsSomething(EmfRecord type) {
  using enum EmfRecord;
  // Each pair stands for all types numbered from its first to its second, both included, so this
  // depends on EmfRecord having the numbers of the format. A single type is a pair of itself.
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
  // The first record is the header of the EMF. Only the one right after it is looked at for EMF+.
  nextEmfEntry(reader);
  ByteReader emfPlus(emfPlusOf(nextEmfEntry(reader)));
  // The four bytes are the type and the flags read here. The length is tested first, so nothing is
  // read from a record that holds no EMF+.
  if (emfPlus.left() <= 4 || emfPlus.get<EmfPlusRecord>() != EmfPlusRecord::header) return false;
  if ((emfPlus.u16() & dual) == 0) return true;
  // A file that promises both is searched to its end. One older record that draws is enough to
  // have the older ones played; if there is none, the EMF+ records are used after all.
  bool hasOlderRecords = false;
  forEachEmfEntry(file,
                  [&](const EmfEntry& record) { hasOlderRecords |= drawsSomething(record.type); });
  return !hasOlderRecords;
}

}  // namespace

Size sizeOfEmf(std::span<const std::byte> file) {
  // The walk to the closing record yields no value. It is there so that a file that breaks off
  // early is refused before a size is given.
  ByteReader reader(file);
  while (nextEmfEntry(reader).type != EmfRecord::endOfFile) continue;
  const RectF frame = readEmfHeader(file).frame;
  // The frame is in 1/100 mm, 2540 to the inch. At 96 dpi a width of 5080 gives 192 pixels.
  const double pixelsPerUnit = display.dpi / 2540.0;
  const auto pixels = [pixelsPerUnit](double length) {
    // Clamped before the cast: a tiny or empty frame still gets one pixel, and a huge one stays
    // within the range of int.
    return static_cast<int>(std::clamp(std::round(length * pixelsPerUnit), 1.0, 1e6));
  };
  return {pixels(frame.width), pixels(frame.height)};
}

void drawEmf(std::span<const std::byte> file, Graphics& graphics, const RectF& target) {
  const EmfHeader header = readEmfHeader(file);
  const RectF& frame = header.frame;
  // From device pixels by way of 1/100 mm.
  const Matrix toFrame = Matrix::scaling(100 / header.pixelsPerMm.x, 100 / header.pixelsPerMm.y);
  // The right factor acts first. At 4 pixels per mm, pixel 40 becomes 1000 in units of the frame,
  // and that is then placed in the target.
  const Matrix toTarget = Matrix::between(frame, target) * toFrame;
  if (hasOnlyEmfPlus(file)) {
    // The last argument is the frame taken back to device pixels, the units that `toTarget` starts
    // from.
    EmfPlusReader emfPlus(graphics, toTarget, toFrame.inverse().map(frame));
    forEachEmfEntry(file, [&](const EmfEntry& record) { emfPlus.play(emfPlusOf(record)); });
  } else {
    GdiPlayer player(graphics, toTarget, target);
    forEachEmfEntry(file, [&](const EmfEntry& record) {
      const auto* const row = std::ranges::find(kEmfRows, record.type, &EmfRow::type);
      // Leaves just the lambda, so playing goes on with the next record.
      if (row == std::end(kEmfRows)) return;
      // Made anew for each record, so its reader starts at that record's data, whatever the one
      // before left unread.
      EmfTurn turn{record, header, player};
      row->play(turn);
    });
  }
}

}  // namespace platform
