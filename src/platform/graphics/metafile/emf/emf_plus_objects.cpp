/*
 * Turns the data of one EMF+ object into a brush, pen, path, bitmap, font or text format.
 * readEmfPlusObject chooses the reader by type, and each reader goes through its bytes strictly in
 * order, so fields that have no use here must still be skipped by their exact size. The readers
 * build on each other: a pen ends in a whole brush, and a texture brush holds a whole image. What
 * can't be shown in full is reduced, such as a path gradient to one colour.
 */
#include "platform/graphics/metafile/emf/emf_plus_objects.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <vector>

#include "platform/graphics/formats/image_formats.h"
#include "platform/graphics/metafile/gdi_values.h"
#include "platform/graphics/metafile/pattern_brush.h"

namespace platform {
namespace {

// At most as many stops as a gradient here can have.
std::vector<Gradient::Stop> readStops(ByteReader& reader) {
  constexpr std::size_t most = 4;
  // A stop takes 8 bytes, 4 for the position and 4 for the colour. Limiting the count by the bytes
  // left keeps a wrong count from asking for a huge vector.
  const std::size_t count = std::min<std::size_t>(reader.u32(), reader.left() / 8);
  std::vector<Gradient::Stop> all(count);
  for (Gradient::Stop& stop : all) stop.position = reader.get<float>();
  for (Gradient::Stop& stop : all) stop.color = reader.u32();
  if (count <= most) return all;
  std::vector<Gradient::Stop> some;
  // Picks evenly, with the first and the last stop among them: of 7 stops, those at 0, 2, 4 and 6.
  for (std::size_t i = 0; i < most; ++i) some.push_back(all[i * (count - 1) / (most - 1)]);
  return some;
}

Brush readGradient(ByteReader& reader) {
  constexpr std::uint32_t withTransform = 2;
  constexpr std::uint32_t withStops = 4;
  const std::uint32_t flags = reader.u32();
  reader.skip(4);  // what is outside
  const RectF rect = readEmfPlusRect(reader, 0);
  const Argb first = reader.u32();
  const Argb last = reader.u32();
  reader.skip(8);
  const Matrix matrix = (flags & withTransform) != 0 ? readMatrix(reader) : Matrix();
  std::vector<Gradient::Stop> stops;
  if ((flags & withStops) != 0) stops = readStops(reader);
  // The two colours of the head serve when there are no stops or too few to make a gradient.
  if (stops.size() < 2) stops = {{0, first}, {1, last}};
  // The gradient runs along x before the matrix is applied. Where the matrix turns x mostly into
  // y, as a quarter turn does with xx = 0, it becomes a vertical one; slanted ones go to the
  // nearer direction.
  const bool vertical = std::abs(matrix.yx) > std::abs(matrix.xx);
  return Gradient(matrix.map(rect),
                  vertical ? Gradient::Direction::vertical : Gradient::Direction::horizontal,
                  stops);
}

Bitmap readImage(ByteReader& reader);

Brush readBrush(ByteReader& reader) {
  reader.skip(4);  // version
  switch (reader.get<EmfPlusBrush>()) {
    case EmfPlusBrush::solid:
      return reader.u32();
    case EmfPlusBrush::hatch: {
      const int style = reader.i32();
      const Argb foreground = reader.u32();
      return Hatch{style, foreground, reader.u32()};
    }
    case EmfPlusBrush::linearGradient:
      return readGradient(reader);
    case EmfPlusBrush::pathGradient:
      reader.skip(8);
      return reader.u32();  // the colour in the middle
    case EmfPlusBrush::texture: {
      constexpr std::uint32_t withTransform = 2;
      const std::uint32_t flags = reader.u32();
      reader.skip(4);
      // Read only to get past it, as the image lies behind; the tile is used without the matrix.
      if ((flags & withTransform) != 0) readMatrix(reader);
      return brushOfTile(readImage(reader));
    }
  }
  // Kinds that aren't in the enum end here and paint with a fully transparent colour.
  return Argb{0};
}

Cap readCap(ByteReader& reader) {
  const std::uint32_t cap = reader.u32();
  return cap == 1 ? Cap::square : cap == 2 ? Cap::round : Cap::flat;
}

Pen readPen(ByteReader& reader) {
  // What the flags announce, in this order.
  enum Part { transform, startCap, endCap, lineStyle = 5, dashes = 8, compound = 10, customCaps };
  reader.skip(8);  // version, type
  const std::uint32_t flags = reader.u32();
  reader.skip(4);  // unit
  Pen pen{.width = reader.get<float>()};
  // The optional parts lie in the order of their bits, so the bits are walked upwards. Flags of
  // 0x21 mean a matrix, then a line style, then the brush. Each part must take exactly its own
  // bytes, or the brush would be read from the wrong place.
  for (int part = 0; part <= customCaps + 1; ++part) {
    if ((flags >> part & 1) == 0) continue;
    if (part == transform) {
      readMatrix(reader);
    } else if (part == startCap) {
      pen.startCap = readCap(reader);
    } else if (part == endCap) {
      pen.endCap = readCap(reader);
    } else if (part == lineStyle) {
      pen.dashes = dashesOf(reader.u32());
    } else if (part == dashes || part == compound) {
      // These two start with a count of 4-byte numbers, the custom caps below with a count of
      // bytes. The parts left over are 4 bytes each.
      reader.skip(std::size_t{reader.u32()} * 4);
    } else if (part >= customCaps) {
      reader.skip(reader.u32());
    } else {
      reader.skip(4);
    }
  }
  const Brush brush = readBrush(reader);
  // A pen draws in a plain colour only; with any other brush it keeps the colour that Pen has by
  // default.
  if (const Argb* const color = std::get_if<Argb>(&brush)) pen.color = *color;
  return pen;
}

Path readPath(ByteReader& reader) {
  enum PointType { start = 0, curve = 3, kinds = 7, closes = 0x80 };
  reader.skip(4);  // version
  const std::uint32_t count = reader.u32();
  // All points come first, then one type byte for each. The count is read in a statement of its
  // own, because C++ doesn't fix the order in which arguments are evaluated.
  const std::vector<PointF> points = readEmfPlusPoints(reader, count, reader.u32());
  Path path;
  for (std::size_t i = 0; i < points.size(); ++i) {
    int type = reader.u8();
    // A curve needs the point before it and two more behind it. With 4 points and i = 1, points 0
    // to 3 make the curve and i moves on to 3. A curve type without enough neighbours is drawn as
    // a line.
    if ((type & kinds) == curve && i > 0 && i + 2 < points.size()) {
      path.addCurves(std::span(points).subspan(i - 1, 4));
      i += 2;
      reader.skip(1);
      // The type of the curve's last point decides whether the figure closes. Skipping one byte
      // and reading the next keeps the types in step with the points.
      type = reader.u8();
    } else {
      if ((type & kinds) == start) path.startFigure();
      path.addLines({&points[i], 1});
    }
    if ((type & closes) != 0) path.closeFigure();
  }
  return path;
}

// A picture file, or pixels as they lie in memory.
Bitmap readImage(ByteReader& reader) {
  enum { bitmap = 1, packed = 1, hasAlpha = 0x40000, multiplied = 0x80000 };
  reader.skip(4);  // version
  if (reader.u32() != bitmap) return {};
  const std::int32_t width = reader.i32();
  const std::int32_t height = reader.i32();
  const std::int32_t rowBytes = reader.i32();
  const std::uint32_t format = reader.u32();
  // A picture file tells its own size, so the numbers read above don't matter for it.
  if (reader.u32() == packed) return decodePixels(reader.take(reader.left()));

  // The second byte of the format holds the bits of a pixel: 0x42000 gives 0x20 = 32, with alpha.
  // The row must hold all its pixels, so 3 pixels of 24 bits need at least 9 bytes; negative row
  // lengths fail the same test.
  const std::uint32_t bits = format >> 8 & 0xFF;
  if (width <= 0 || height <= 0 || (bits != 24 && bits != 32) ||
      rowBytes < std::int64_t{width} * bits / 8) {
    return {};
  }
  const auto pixels = reader.take(static_cast<std::size_t>(rowBytes) * height);
  Bitmap image(width, height,
               (format & hasAlpha) != 0 ? Bitmap::Format::argb : Bitmap::Format::rgb);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      std::uint32_t pixel = 0xFF000000;
      // Copies 3 or 4 bytes. With 3, the top byte keeps the 0xFF from above, as the lowest byte
      // comes first in memory.
      std::memcpy(&pixel, &pixels[std::size_t(y) * rowBytes + std::size_t(x) * bits / 8], bits / 8);
      if ((format & hasAlpha) == 0) pixel |= 0xFF000000;
      // The bitmap wants colours multiplied by alpha, so this is done unless the format says that
      // it has been.
      image.row(y)[x] = (format & multiplied) != 0 ? pixel : premultiplied(pixel);
    }
  }
  return image;
}

EmfPlusFont readFont(ByteReader& reader) {
  reader.skip(4);  // version
  EmfPlusFont font;
  font.size = reader.get<float>();
  reader.skip(4);  // unit
  font.style = reader.i32();
  reader.skip(4);
  const std::uint32_t length = reader.u32();
  // The length counts UTF-16 units of two bytes. A reader of its own ends the loop at the end of
  // the name.
  ByteReader name(reader.take(std::size_t{length} * 2));
  while (name.left() > 0) font.family += static_cast<char16_t>(name.u16());
  return font;
}

TextFormat readFormat(ByteReader& reader) {
  enum Flag { rightToLeft = 1, noWrap = 0x1000, noClip = 0x4000 };
  // Larger numbers become 2, so that none outside the three expected reaches the enum.
  const auto align = [&reader] { return static_cast<Align>(std::min(reader.u32(), 2U)); };
  reader.skip(4);  // version
  const std::uint32_t flags = reader.u32();
  reader.skip(4);  // language
  TextFormat format{.horizontal = align()};
  format.vertical = align();
  format.wrap = (flags & noWrap) == 0;
  format.clip = (flags & noClip) == 0;
  format.wholeLines = false;
  format.rightToLeft = (flags & rightToLeft) != 0;
  return format;
}

}  // namespace

// Regions and unknown types give the empty value, which users of the object then find missing. The
// result must not point into `data`, since the caller may pass a buffer that is gone right after
// the object is stored.
EmfPlusValue readEmfPlusObject(EmfPlusObject type, std::span<const std::byte> data) {
  ByteReader reader(data);
  switch (type) {
    case EmfPlusObject::brush:
      return readBrush(reader);
    case EmfPlusObject::pen:
      return readPen(reader);
    case EmfPlusObject::path:
      return readPath(reader);
    case EmfPlusObject::image:
      return readImage(reader);
    case EmfPlusObject::font:
      return readFont(reader);
    case EmfPlusObject::stringFormat:
      return readFormat(reader);
    default:
      return {};
  }
}

std::vector<PointF> readEmfPlusPoints(ByteReader& reader, std::uint32_t count,
                                      std::uint32_t flags) {
  // A point takes 4 bytes in the short form and 8 as floats. Paths have flags of their own, in
  // which the same bit has this meaning.
  return (flags & emfPlusShortNumbers) != 0 ? readPoints<std::int16_t>(reader, count)
                                            : readPoints<float>(reader, count);
}

RectF readEmfPlusRect(ByteReader& reader, std::uint32_t flags) {
  // A rectangle is laid out like two points, so the short form works for it too. Callers pass 0
  // for those that are floats whatever the record's flags say.
  const std::vector<PointF> placeAndSize = readEmfPlusPoints(reader, 2, flags);
  return {placeAndSize[0].x, placeAndSize[0].y, placeAndSize[1].x, placeAndSize[1].y};
}

}  // namespace platform
