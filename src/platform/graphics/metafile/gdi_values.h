#pragma once

#include <cstdint>
#include <vector>

#include "platform/graphics/formats/byte_reader.h"
#include "platform/graphics/metafile/gdi_player.h"
#include "platform/graphics/metafile/record_loop.h"

namespace platform {

// Values that records of EMF (with numbers of 32 bits) and WMF (16 bits) hold in the same way.

template <class Number>
PointF readPoint(ByteReader& reader) {
  const double x = reader.get<Number>();
  const double y = reader.get<Number>();
  return {x, y};
}

template <class Number>
std::vector<PointF> readPoints(ByteReader& reader, std::size_t count) {
  ByteReader points(reader.take(count * 2 * sizeof(Number)));
  refuseAbove(longestShape, count);
  std::vector<PointF> result(count);
  for (PointF& point : result) point = readPoint<Number>(points);
  return result;
}

// Between two corners.
RectF rectOf(PointF a, PointF b);

// All but the name, which follows.
template <class Number>
GdiFont readFont(ByteReader& reader) {
  GdiFont font;
  font.height = reader.get<Number>();
  reader.get<Number>();  // width
  font.angle = reader.get<Number>() / 10.0;
  reader.get<Number>();  // angle of the characters
  const bool bold = reader.get<Number>() >= 600;
  const bool italic = reader.u8() != 0;
  const bool underline = reader.u8() != 0;
  const bool strikeout = reader.u8() != 0;
  font.style = bold | italic << 1 | underline << 2 | strikeout << 3;
  font.charset = reader.u8();
  reader.skip(4);  // precision and pitch
  return font;
}

Matrix readMatrix(ByteReader& reader);

// From 0x00BBGGRR.
Argb readColor(ByteReader& reader);

// 0 solid, 1 dashes, 2 dots, 3 and 4 both.
Dashes dashesOf(std::uint32_t lineStyle);

// `style` 0 is a colour, 2 a hatch on the background of texts; others draw nothing.
Brush brushOf(std::uint32_t style, Argb color, std::uint32_t hatch, const GdiTextState& text);

// A bitmap whose pixels follow its head, up to the end of the record.
Bitmap readDib(ByteReader& reader);
// `alpha`: pixels of 32 bits have it, and colours that are multiplied by it.
Bitmap readDib(std::span<const std::byte> head, std::span<const std::byte> pixels, bool alpha);

}  // namespace platform
