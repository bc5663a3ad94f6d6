/*
 * Writes drawing calls as EMF+ records into one growing buffer. Brushes, paths, pens, fonts, text
 * formats and images become numbered objects, which are written ahead of the record that uses them
 * and shared when their bytes are equal. Shapes, clips and images are written under the identity
 * transform, text under its own. The constructor writes the header and page unit that must come
 * first; finish adds the end record and hands the bytes over, so it is the last call.
 */
#include "platform/graphics/metafile/emf/emf_plus_writer.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "platform/graphics/formats/image_formats.h"
#include "platform/graphics/metafile/common_font_name.h"
#include "platform/graphics/text/text_shaping.h"

namespace platform {
namespace {

// Stands where a record wants the number of an object and there is none.
constexpr std::uint32_t noObject = 0xFFFFFFFF;

void putFloats(ByteWriter& data, std::initializer_list<double> numbers) {
  for (const double number : numbers) data.put(static_cast<float>(number));
}

void putPoints(ByteWriter& data, std::span<const PointF> points) {
  for (const PointF& point : points) putFloats(data, {point.x, point.y});
}

void putMatrix(ByteWriter& data, const Matrix& m) {
  // The x axis comes first, then the y axis, then the shift.
  putFloats(data, {m.xx, m.yx, m.xy, m.yy, m.dx, m.dy});
}

void putRect(ByteWriter& data, const Rect& rect) {
  // The factor 1.0 makes doubles of the integers, as a braced list of doubles doesn't accept an
  // int variable.
  putFloats(data, {1.0 * rect.x, 1.0 * rect.y, 1.0 * rect.width, 1.0 * rect.height});
}

template <class... Numbers>
void putNumbers(ByteWriter& data, Numbers... numbers) {
  data.put({static_cast<std::uint32_t>(numbers)...});
}

// The records know gradients from left to right; this matrix lays one from top to bottom.
Matrix turned(const RectF& rect) {
  const double slope = rect.height / rect.width;
  // Swaps the axes while the rectangle stays in place. For one at (10, 20) of 100 by 50, the slope
  // is 0.5 and the shift (-30, 15): the corner (10, 20) maps to itself and (110, 20) to (10, 70),
  // so the right edge becomes the lower one. Width and height must not be 0.
  return {0, slope, 1 / slope, 0, rect.x - rect.y / slope, rect.y - rect.x * slope};
}

void putGradient(ByteWriter& data, const Gradient& gradient, const Matrix& matrix) {
  constexpr std::uint32_t withTransform = 2;
  constexpr std::uint32_t withStops = 4;
  constexpr std::uint32_t mirrored = 3;
  const RectF& rect = gradient.rect();
  const auto stops = gradient.stops();
  putNumbers(data, EmfPlusBrush::linearGradient, withTransform | withStops, mirrored);
  putFloats(data, {rect.x, rect.y, rect.width, rect.height});
  // The colours of both ends are part of the head even though the stops repeat them.
  putNumbers(data, stops.front().color, stops.back().color, 0, 0);
  const bool vertical = gradient.direction() == Gradient::Direction::vertical;
  // The turn applies first, within the gradient's own rectangle, and the caller's matrix after it.
  putMatrix(data, vertical ? matrix * turned(rect) : matrix);
  putNumbers(data, stops.size());
  // All positions, then all colours, as readStops takes them.
  for (const Gradient::Stop& stop : stops) putFloats(data, {stop.position});
  for (const Gradient::Stop& stop : stops) data.put(stop.color);
}

ByteWriter newObject() {
  ByteWriter data;
  data.put(emfPlusVersion);
  return data;
}

}  // namespace

EmfPlusWriter::EmfPlusWriter(double unitsPerInch, bool dual) {
  const long dpi = std::max(1L, std::lround(unitsPerInch));
  ByteWriter data;
  putNumbers(data, emfPlusVersion, 1, dpi, dpi);  // 1: made for a display
  add(EmfPlusRecord::header, dual ? 1 : 0, data);
  ByteWriter scale;
  // A page of pixels at scale 1 leaves coordinates as they are, so only the world transform
  // matters from here on.
  putFloats(scale, {1});
  add(EmfPlusRecord::setPageTransform, static_cast<int>(EmfPlusUnit::pixel), scale);
}

std::vector<std::byte> EmfPlusWriter::finish() {
  add(EmfPlusRecord::endOfFile, 0);
  return records_.take();
}

void EmfPlusWriter::add(EmfPlusRecord type, int flags, const ByteWriter& data) {
  // Fills up to a multiple of 4: 14 bytes get 2 more. The outer % 4 makes it 0, not 4, when the
  // size fits already.
  const std::size_t padding = (4 - data.size() % 4) % 4;
  constexpr std::size_t headSize = 12;
  records_.put(type);
  records_.put(static_cast<std::uint16_t>(flags));
  // Both sizes count the padding; 14 bytes of data give 28 and 16.
  putNumbers(records_, headSize + data.size() + padding, data.size() + padding);
  records_.append(data.bytes());
  records_.fill(padding);
}

int EmfPlusWriter::object(EmfPlusObject type, const ByteWriter& data) {
  ByteWriter key;
  // The type is part of the key, so that equal bytes of two types don't share a number.
  key.put(type);
  key.append(data.bytes());
  const auto [place, isNew] = objects_.try_emplace(key.take(), nextObject_);
  // An object with the same bytes was written before and still has its number, so no record is
  // needed.
  if (!isNew) return place->second;

  if (places_.size() < emfPlusObjects) {
    places_.push_back(place);
  } else {
    // The numbers go round: the 65th object takes number 0 again. Its former entry is erased, so
    // that the old bytes are written anew if they come back. places_ keeps iterators into
    // objects_, which must therefore stay valid while other entries come and go.
    objects_.erase(std::exchange(places_[nextObject_], place));
  }
  nextObject_ = (nextObject_ + 1) % emfPlusObjects;
  add(EmfPlusRecord::object, static_cast<int>(type) << 8 | place->second, data);
  return place->second;
}

void EmfPlusWriter::setTransform(const Matrix& matrix) {
  // transform_ is what the records have set last. Whatever else writes a transform would have to
  // update it, or needed records would be left out here.
  if (matrix == transform_) return;
  transform_ = matrix;
  ByteWriter data;
  putMatrix(data, matrix);
  add(EmfPlusRecord::setTransform, 0, data);
}

void EmfPlusWriter::setClip(const Region& clip) {
  // Clips are in pixels, and a reader applies the transform to them as well.
  setTransform({});
  if (clip == Region()) {
    add(EmfPlusRecord::resetClip, 0);
    return;
  }
  const auto combine = [this](const Rect& rect, Combine how) {
    ByteWriter data;
    putRect(data, rect);
    add(EmfPlusRecord::setClipRect, static_cast<int>(how) << 8, data);
  };
  combine(clip.bounds(), Combine::replace);
  Region holes(clip.bounds());
  // A clip record holds a single rectangle, so the region is written as its bounds without the
  // holes. An L in a box of 100 by 100 gives one record for the box and one or more that exclude
  // the missing corner.
  holes.combine(clip, Combine::exclude);
  for (const Rect& hole : holes.rectangles()) combine(hole, Combine::exclude);
}

int EmfPlusWriter::brush(const Brush& brush, const Matrix& matrix) {
  ByteWriter data = newObject();
  if (const Hatch* const hatch = std::get_if<Hatch>(&brush)) {
    putNumbers(data, EmfPlusBrush::hatch, hatch->style, hatch->foreground, hatch->background);
  } else {
    // std::get throws for anything but a gradient. Plain colours don't come here, as fill puts
    // them into the record itself.
    putGradient(data, std::get<Gradient>(brush), matrix);
  }
  return object(EmfPlusObject::brush, data);
}

void EmfPlusWriter::fill(const Brush& brush, const Matrix& matrix,
                         std::span<const Polyline> figures) {
  const Hatch* const hatch = std::get_if<Hatch>(&brush);
  if (hatch != nullptr && (hatch->style < 0 || hatch->style >= hatchStyles)) return;
  // The figures are in pixels already; `matrix` is only for the brush.
  setTransform({});
  const Argb* const color = std::get_if<Argb>(&brush);
  const int plain = color != nullptr ? emfPlusPlainColor : 0;
  ByteWriter data;
  // The object's record goes to records_ at once, while `data` is still a buffer apart, so the
  // brush stands in front of the fill.
  putNumbers(data, color != nullptr ? *color : this->brush(brush, matrix));
  // One figure fits into the record itself. Several go into one path, so that they are filled
  // together as a single shape.
  if (figures.size() == 1) {
    putNumbers(data, figures[0].points.size());
    putPoints(data, figures[0].points);
    add(EmfPlusRecord::fillPolygon, plain, data);
  } else {
    add(EmfPlusRecord::fillPath, plain | path(figures), data);
  }
}

int EmfPlusWriter::path(std::span<const Polyline> figures) {
  enum PointType : std::uint8_t { start = 0, line = 1, close = 0x80 };
  ByteWriter points;
  std::vector<std::uint8_t> types;
  for (const Polyline& figure : figures) {
    // Besides being useless, an empty figure would make the size - 1 below wrap around.
    if (figure.points.empty()) continue;
    putPoints(points, figure.points);
    types.push_back(start);
    types.resize(types.size() + figure.points.size() - 1, line);
    // Three points get start, line and line | close. A single point is start and close in one.
    types.back() |= close;
  }
  ByteWriter data = newObject();
  // The 0 is the path's flags: without emfPlusShortNumbers, the points are floats.
  putNumbers(data, types.size(), 0);
  data.append(points.bytes());
  data.append(std::as_bytes(std::span(types)));
  return object(EmfPlusObject::path, data);
}

void EmfPlusWriter::stroke(const Pen& pen, std::span<const Polyline> figures) {
  // Bits 1 and 2, for the start cap and the end cap; they follow the width in this order.
  constexpr std::uint32_t withCaps = 6;
  setTransform({});
  ByteWriter data = newObject();
  putNumbers(data, 0, withCaps, EmfPlusUnit::world);
  putFloats(data, {pen.width});
  putNumbers(data, pen.startCap, pen.endCap);
  // A pen ends in a complete brush, which has a version of its own.
  putNumbers(data, emfPlusVersion, EmfPlusBrush::solid, pen.color);
  const int number = object(EmfPlusObject::pen, data);
  for (const Polyline& figure : figures) {
    ByteWriter points;
    putNumbers(points, figure.points.size());
    putPoints(points, figure.points);
    // One pen serves all figures; its number takes the low bits of the flags, and emfPlusClosed is
    // a bit above them.
    add(EmfPlusRecord::drawLines, number | (figure.closed ? emfPlusClosed : 0), points);
  }
}

int EmfPlusWriter::font(const Font& font) {
  const std::u16string name = commonFontName(*font.face);
  ByteWriter data = newObject();
  putFloats(data, {font.size});
  // Bold is 1 and italic 2, so both give 3. The last number is the length in UTF-16 units, not
  // bytes.
  putNumbers(data, EmfPlusUnit::world, font.face->bold() | font.face->italic() << 1, 0,
             name.size());
  data.append(std::as_bytes(std::span(name)));
  return object(EmfPlusObject::font, data);
}

void EmfPlusWriter::drawText(const TextLayout& layout, const Matrix& matrix, Argb color) {
  setTransform(matrix);
  const int number = font(layout.font());
  for (const TextLayout::Line& line : layout.lines()) {
    // Decided for each line, so a text can mix both ways. Where letters join or change their
    // order, one place per character isn't enough.
    if (needsShaping(layout.text(line))) {
      drawShaped(layout, line, number, color);
    } else {
      drawGlyphs(layout, line, number, color);
    }
  }
}

// Each character at its own place.
void EmfPlusWriter::drawGlyphs(const TextLayout& layout, const TextLayout::Line& line, int font,
                               Argb color) {
  const std::u16string_view text = layout.text(line);
  std::u16string characters;
  std::vector<PointF> places;
  for (const TextLayout::Glyph& glyph : layout.glyphs(line)) {
    characters += text[glyph.character];
    places.push_back({line.start.x + glyph.x, line.start.y + glyph.y});
  }
  if (characters.size() % 2 != 0) {  // what follows is aligned for all readers
    characters += u' ';
    // Characters take 2 bytes, so 3 of them would put the places at an odd multiple of 2. The
    // added space shows nothing, and back() exists because an odd count is at least 1.
    places.push_back(places.back());
  }
  constexpr std::uint32_t charactersNotGlyphs = 1;
  ByteWriter data;
  // The 0 says that no matrix follows the places.
  putNumbers(data, color, charactersNotGlyphs, 0, characters.size());
  data.append(std::as_bytes(std::span(characters)));
  putPoints(data, places);
  add(EmfPlusRecord::drawDriverString, emfPlusPlainColor | font, data);
}

// Leaves it to the reader to find the glyphs.
void EmfPlusWriter::drawShaped(const TextLayout& layout, const TextLayout::Line& line, int font,
                               Argb color) {
  constexpr std::uint32_t oneUnclippedLine = 0x5000;
  ByteWriter format = newObject();
  // 0x5000 joins the flags that readFormat knows as noWrap (0x1000) and noClip (0x4000); text from
  // right to left makes it 0x5001.
  putNumbers(format, oneUnclippedLine | layout.rightToLeft(), 0, 0, 0, 0, 0);
  putFloats(format, {0});        // tabulators
  putNumbers(format, 0);         // hot keys
  putFloats(format, {0, 0, 1});  // no margins, usual tracking
  putNumbers(format, 0, 0, 0);   // no trimming, tabulators, ranges
  const std::u16string_view text = layout.text(line);
  const Font& used = layout.font();
  ByteWriter data;
  putNumbers(data, color, object(EmfPlusObject::stringFormat, format), text.size());
  // The line starts on the baseline, but the box is placed by its top, so the ascent is taken off.
  putFloats(data, {line.start.x, line.start.y - used.ascent(), line.width, used.lineSpacing()});
  data.append(std::as_bytes(std::span(text)));
  add(EmfPlusRecord::drawString, emfPlusPlainColor | font, data);
}

void EmfPlusWriter::drawImage(const Bitmap& image, const Rect& target) {
  constexpr std::uint32_t bitmap = 1;
  constexpr std::uint32_t packed = 1;
  setTransform({});
  ByteWriter data = newObject();
  putNumbers(data, bitmap, 0, 0, 0, 0, packed);  // the size is told by the picture file
  writePng(image, [&data](std::span<const std::byte> bytes) { data.append(bytes); });
  // The bytes of the picture file are part of the key, so an image drawn again is stored only
  // once.
  const int number = object(EmfPlusObject::image, data);

  ByteWriter places;
  putNumbers(places, noObject, EmfPlusUnit::pixel);
  // The source is the whole image in its own pixels. Both rectangles are floats, which fits the
  // flags, as they hold nothing but the number.
  putRect(places, {0, 0, image.width(), image.height()});
  putRect(places, target);
  add(EmfPlusRecord::drawImage, number, places);
}

}  // namespace platform
