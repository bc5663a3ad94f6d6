/*
 * Builds an EMF in memory. Room for the header is left at the start, and each drawing call appends
 * a record padded to whole words. Pens, brushes and fonts are made once and then known by number;
 * the caller selects a number before drawing with it. `finish` adds the closing record, slips in
 * the EMF+ comment if there is one, and writes the header last, because the size and the counts in
 * it are not known sooner. It empties the records, so it has to be the last call.
 */
#include "platform/graphics/metafile/emf/emf_records.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <utility>

#include "platform/graphics/formats/bmp.h"
#include "platform/graphics/metafile/emf/emf_plus_format.h"

namespace platform {
namespace {

constexpr std::uint32_t headSize = 8;  // type and size of each record
// Must equal what `finish` puts together: 8 + 32 + 16 + 4 + 12 + 16 + 12 + 8 bytes.
constexpr std::uint32_t headerSize = 108;
constexpr std::uint32_t dibHeaderSize = 40;
constexpr std::int32_t copyPixels = 0x00CC0020;

// How GDI writes colours.
std::int32_t bgr(Argb color) { return blueOf(color) << 16 | greenOf(color) << 8 | redOf(color); }

// Where the parts of a bitmap lie that starts at `offset` of a record and ends it.
void putPlaces(ByteWriter& data, std::uint32_t offset, const ByteWriter& dib) {
  // All that follows the 40 bytes of header counts as pixels, so the bitmap must have no colour
  // table. 56 bytes at offset 80 give 80, 40, 120, 16.
  const std::uint32_t pixels = static_cast<std::uint32_t>(dib.size()) - dibHeaderSize;
  data.put<std::uint32_t>({offset, dibHeaderSize, offset + dibHeaderSize, pixels});
}

ByteWriter dibOf(const Bitmap& image) {
  ByteWriter dib;
  writeDib(image, [&dib](std::span<const std::byte> bytes) { dib.append(bytes); });
  return dib;
}

}  // namespace

EmfRecords::EmfRecords(const MetafileFrame& frame) : frame_(frame) { records_.fill(headerSize); }

void EmfRecords::add(EmfRecord type, const ByteWriter& data) {
  // The outer remainder turns 4 into 0: 6 bytes get 2 more, 8 get none. The size written below
  // includes head and padding, 16 for those 6 bytes.
  const std::size_t padding = (4 - data.size() % 4) % 4;
  records_.put(type);
  records_.put(static_cast<std::uint32_t>(headSize + data.size() + padding));
  records_.append(data.bytes());
  records_.fill(padding);
  // The count goes into the header, so a record that did not come through here would make it
  // wrong.
  ++recordCount_;
}

void EmfRecords::add(EmfRecord type, std::initializer_list<std::int32_t> numbers) {
  ByteWriter data;
  data.put(numbers);
  add(type, data);
}

std::vector<std::byte> EmfRecords::finish(std::span<const std::byte> emfPlus) {
  add(EmfRecord::endOfFile, {0, 16, 20});  // no palette; size of this record
  // Emptied so that `add` can build the comment in records_ by itself, with its head and padding,
  // and count it.
  ByteWriter file = std::exchange(records_, {});
  if (!emfPlus.empty()) {
    ByteWriter comment;
    // This length covers the signature and the EMF+ data, but not the padding that `add` puts
    // after them.
    comment.put<std::uint32_t>({static_cast<std::uint32_t>(4 + emfPlus.size()), emfPlusSignature});
    comment.append(emfPlus);
    add(EmfRecord::comment, comment);
    // Directly behind the header, where hasOnlyEmfPlus looks for it when such a file is read.
    file.insert(headerSize, records_.bytes());
  }

  const auto [units, paper] = frame_;
  const auto size = static_cast<std::uint32_t>(file.size());
  ByteWriter header;
  header.put(EmfRecord::header);
  header.put(headerSize);
  // The bounds include their last unit, hence the minus 1; the frame after them is in 1/100 mm.
  header.put<std::int32_t>(
      {0, 0, units.width - 1, units.height - 1, 0, 0, paper.width, paper.height});
  header.put<std::uint32_t>({emfSignature, 0x10000, size, recordCount_});
  // One more than there are objects, as number 0 is reserved and `object` starts at 1.
  header.put<std::uint16_t>({static_cast<std::uint16_t>(objects_.size() + 1), 0});
  header.put<std::uint32_t>({0, 0, 0});  // no description, no palette
  // The device that the units belong to, in pixels and millimetres: a hundred times as large as the
  // picture, so that the millimetres are whole. One of kilometres leaves less room for that.
  constexpr int most = std::numeric_limits<std::int32_t>::max();
  // 1000 units allow the full 100, while 30,000,000 allow 71, so the product below stays within 32
  // bits. The 1 in the list prevents a division by zero for an empty picture.
  const int times = std::clamp(most / std::max({units.width, units.height, 1}), 1, 100);
  const auto millimetres = [&](int length) {
    return static_cast<std::int32_t>(std::int64_t{length} * times / 100);
  };
  const auto micrometres = [&](int length) {
    // Capped, because micrometres overflow long before millimetres do: 21000 mm give 21,000,000,
    // but anything above 2,147,483 mm would not fit.
    return static_cast<std::int32_t>(std::min<std::int64_t>(1000LL * millimetres(length), most));
  };
  header.put<std::int32_t>({times * units.width, times * units.height, millimetres(paper.width),
                            millimetres(paper.height)});
  header.put<std::uint32_t>({0, 0, 0});  // no OpenGL
  header.put<std::int32_t>({micrometres(paper.width), micrometres(paper.height)});
  file.overwrite(0, header.bytes());
  return file.take();
}

EmfRecords::Object EmfRecords::object(EmfRecord type, const ByteWriter& data) {
  ByteWriter key;
  // The type is part of the key, so that equal data of two kinds of object do not share a number.
  key.put(type);
  key.append(data.bytes());
  // The new number is worked out before the insertion, so the first object gets 1. Nothing here
  // removes entries, which keeps the numbers unique. Equal data give the old number and no new
  // record.
  const auto [place, isNew] =
      objects_.try_emplace(key.take(), static_cast<Object>(objects_.size() + 1));
  if (isNew) {
    ByteWriter record;
    record.put(place->second);
    record.append(data.bytes());
    add(type, record);
  }
  return place->second;
}

EmfRecords::Object EmfRecords::pen(Argb color, int width, Cap cap) {
  constexpr std::int32_t geometricWithMiter = 0x12000;
  // Indexed by the number of the Cap, so the order must follow that enum.
  constexpr std::int32_t caps[] = {0x200, 0x100, 0};
  ByteWriter data;
  data.put<std::int32_t>({0, 0, 0, 0});  // no bitmap
  data.put<std::int32_t>(
      {geometricWithMiter | caps[static_cast<int>(cap)], width, 0, bgr(color), 0, 0});
  return object(EmfRecord::extCreatePen, data);
}

EmfRecords::Object EmfRecords::brush(Argb color) {
  ByteWriter data;
  data.put<std::int32_t>({0, bgr(color), 0});
  return object(EmfRecord::createBrush, data);
}

EmfRecords::Object EmfRecords::pattern(const Bitmap& tile) {
  const ByteWriter dib = dibOf(tile);
  ByteWriter data;
  data.put(std::int32_t{0});  // colours in place of a palette
  // 32 is 8 for the head, 4 for the number that `object` puts in front, 4 for the field above and
  // 16 for the places themselves.
  putPlaces(data, 32, dib);
  data.append(dib.bytes());
  return object(EmfRecord::createPatternBrush, data);
}

EmfRecords::Object EmfRecords::font(const Font& font, std::u16string_view) {
  constexpr std::size_t recordSize = 320;
  constexpr std::size_t longestName = 31;
  ByteWriter data;
  // A negative height asks GDI for the height of the characters without the leading. The angle
  // appears twice, for the line and for its characters.
  data.put<std::int32_t>({-font.height, 0, font.angle, font.angle, font.bold ? 700 : 400});
  data.put<std::uint8_t>({font.italic, 0, 0, 1, 0, 0, 0, 0});  // 1: any character set
  // Cut to 31 units, so that the zeros filled in next always leave one to end the name.
  data.append(
      std::as_bytes(std::span(font.family).first(std::min(longestName, font.family.size()))));
  data.fill(recordSize - data.size());
  return object(EmfRecord::createFont, data);
}

void EmfRecords::select(Object object) {
  add(EmfRecord::selectObject, {static_cast<std::int32_t>(object)});
}

void EmfRecords::setTextColor(Argb color) { add(EmfRecord::setTextColor, {bgr(color)}); }

void EmfRecords::start() {
  add(EmfRecord::setBackgroundMode, {1});  // none
  // drawText relies on this: its point is taken as lying on the baseline.
  add(EmfRecord::setTextAlign, {24});      // on the baseline
}

void EmfRecords::drawPolygons(Polygons polygons) {
  std::int32_t pointCount = 0;
  for (const std::vector<Point>& polygon : polygons) {
    pointCount += static_cast<std::int32_t>(polygon.size());
  }
  ByteWriter data;
  putBounds(data);
  // Several polygons need their counts ahead of all points: a triangle and a square give 2, 7, 3,
  // 4 and then seven points. One polygon, or none, takes the simpler record with just the number
  // of points.
  if (polygons.size() > 1) {
    data.put<std::int32_t>({static_cast<std::int32_t>(polygons.size()), pointCount});
    for (const std::vector<Point>& polygon : polygons) {
      data.put(static_cast<std::int32_t>(polygon.size()));
    }
  } else {
    data.put(pointCount);
  }
  // Points are copied as they lie in memory, which needs Point to be two 32-bit integers, x and
  // then y.
  for (const std::vector<Point>& polygon : polygons) data.append(std::as_bytes(std::span(polygon)));
  add(polygons.size() > 1 ? EmfRecord::polyPolygon : EmfRecord::polygon, data);
}

void EmfRecords::drawPolyline(std::span<const Point> points) {
  ByteWriter data;
  putBounds(data);
  data.put(static_cast<std::int32_t>(points.size()));
  data.append(std::as_bytes(points));
  add(EmfRecord::polyline, data);
}

void EmfRecords::drawText(std::u16string_view text, std::span<const int> advances, bool rightToLeft,
                          Point at) {
  // 8 for the head, 16 for bounds, 4 + 8 for mode and scales, 8 for the point and 32 for the eight
  // numbers after it.
  constexpr std::uint32_t textOffset = 76;
  const std::uint32_t count = static_cast<std::uint32_t>(text.size());
  // Rounded up to whole words so that the advances are aligned: 3 units take 6 bytes, get 2 of
  // padding and end at 84. Advances, if given, must be one for each UTF-16 unit.
  const std::uint32_t textEnd = textOffset + (count + 1) / 2 * 4;
  ByteWriter data;
  putBounds(data);
  data.put(std::int32_t{2});  // the scales that follow count for nothing
  data.put({1.0F, 1.0F});
  data.put({at.x, at.y});
  const std::uint32_t options = rightToLeft ? 0x80 : 0;
  data.put<std::uint32_t>({count, textOffset, options, 0, 0, 0, 0, advances.empty() ? 0 : textEnd});
  data.append(std::as_bytes(std::span(text)));
  // Offsets count from the start of the record, but `data` lacks its head, hence the 8 taken off.
  data.fill(textEnd - headSize - data.size());
  data.append(std::as_bytes(advances));
  add(EmfRecord::textOut, data);
}

void EmfRecords::drawImage(const Bitmap& image, const Rect& target) {
  const ByteWriter dib = dibOf(image);
  ByteWriter data;
  putBounds(data);
  data.put<std::int32_t>({target.x, target.y, 0, 0, image.width(), image.height()});
  // 8 for the head, 16 for bounds, 24 for the numbers above, 16 for the places and 16 for the
  // numbers below. A field added before the pixels must change it.
  putPlaces(data, 80, dib);
  data.put<std::int32_t>({0, copyPixels, target.width, target.height});
  data.append(dib.bytes());
  add(EmfRecord::stretchPixels, data);
}

void EmfRecords::save() { add(EmfRecord::saveState); }

// -1 stands for the latest saved state, so each call needs a `save` before it.
void EmfRecords::restore() { add(EmfRecord::restoreState, {-1}); }

// This and `exclude` can only narrow the clip. To widen it again, `save` before and `restore`
// after.
void EmfRecords::clipTo(const Rect& rect) {
  add(EmfRecord::intersectClipRect, {rect.x, rect.y, rect.right(), rect.bottom()});
}

void EmfRecords::exclude(const Rect& rect) {
  add(EmfRecord::excludeClipRect, {rect.x, rect.y, rect.right(), rect.bottom()});
}

// The whole picture, as readers need not know it better.
void EmfRecords::putBounds(ByteWriter& data) const {
  // These 16 bytes are part of the fixed offsets in drawText and drawImage.
  data.put({0, 0, frame_.units.width - 1, frame_.units.height - 1});
}

}  // namespace platform
