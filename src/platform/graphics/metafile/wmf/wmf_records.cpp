/*
 * Writes drawing calls as the records of a WMF file and puts the file together at the end. Each
 * call packs its fields into a ByteWriter; add puts a head in front, fills up to whole words and
 * appends the result to records_. Pens, brushes and fonts pass through object, which reuses an
 * equal one made before. The records from start belong in front of the drawing, as they set the
 * mapping for its coordinates. The last call is finishPlaceable or finishWith; both use finish,
 * whose header needs totals that are known only when all records are there.
 */
#include "platform/graphics/metafile/wmf/wmf_records.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/graphics/formats/bmp.h"
#include "platform/graphics/metafile/wmf/wmf_text.h"

namespace platform {
namespace {

constexpr std::size_t recordHeadSize = 6;
constexpr std::uint32_t copyPixels = 0x00CC0020;
// The largest count that also fits a signed 16-bit number. Points beyond it are dropped.
constexpr std::size_t mostPoints = 0x7FFF;

// 40000 ends at 32767; a plain cast would wrap it to -25536, on the other side of the picture.
std::int16_t limited(int value) {
  return static_cast<std::int16_t>(std::clamp<int>(value, INT16_MIN, INT16_MAX));
}

// Red goes into the lowest byte and alpha is lost: opaque red becomes 0x000000FF.
std::uint32_t bgr(Argb color) {
  return static_cast<std::uint32_t>(blueOf(color) << 16 | greenOf(color) << 8 | redOf(color));
}

void putPoints(ByteWriter& data, std::span<const Point> points) {
  for (const Point& point : points) data.put({limited(point.x), limited(point.y)});
}

std::span<const Point> shortened(std::span<const Point> points) {
  return points.first(std::min(points.size(), mostPoints));
}

void putDib(ByteWriter& data, const Bitmap& image) {
  writeDib(image, [&data](std::span<const std::byte> bytes) { data.append(bytes); });
}

// Bytes at even places are the low halves of words, those at odd places the high halves. The bytes
// 1, 2, 3 give 0x0201 ^ 0x0003 = 0x0202; a single last byte counts as a low half.
std::uint16_t xorOfWords(std::span<const std::byte> bytes) {
  std::uint16_t sum = 0;
  for (std::size_t i = 0; i < bytes.size(); ++i) {
    sum ^= static_cast<std::uint16_t>(std::to_integer<unsigned>(bytes[i]) << i % 2 * 8);
  }
  return sum;
}

}  // namespace

WmfRecords::WmfRecords(const MetafileFrame& frame) : frame_(frame) {}

void WmfRecords::add(WmfRecord type, const ByteWriter& data) {
  // Rounds up to whole words: 3 bytes of data give (6 + 3 + 1) / 2 = 5 words, with one byte filled
  // in below. 4 bytes also give 5, with none.
  const std::size_t words = (recordHeadSize + data.size() + 1) / 2;
  records_.put(static_cast<std::uint32_t>(words));
  records_.put(type);
  records_.append(data.bytes());
  records_.fill(data.size() % 2);
  largestRecord_ = std::max(largestRecord_, words);
}

void WmfRecords::add(WmfRecord type, std::initializer_list<int> numbers) {
  ByteWriter data;
  for (const int number : numbers) data.put(limited(number));
  add(type, data);
}

// Objects are numbered in the order in which they are made.
WmfRecords::Object WmfRecords::object(WmfRecord type, const ByteWriter& data) {
  // Type and data together are the key, so asking twice for the same pen writes one record and
  // returns the same number. The size of the map is taken before the insertion, so the first
  // object gets 0. No object is ever deleted here, so the numbers agree with those that a reader
  // hands out.
  ByteWriter key;
  key.put(type);
  key.append(data.bytes());
  const auto [place, isNew] =
      objects_.try_emplace(key.take(), static_cast<Object>(objects_.size()));
  if (isNew) add(type, data);
  return place->second;
}

WmfRecords::Object WmfRecords::noPen() {
  ByteWriter data;
  // Style 5 draws no line; the zeros are the width, stored as a point, and the colour.
  data.put<std::uint16_t>({5, 0, 0, 0, 0});
  return object(WmfRecord::createPen, data);
}

WmfRecords::Object WmfRecords::noBrush() {
  ByteWriter data;
  // Style 1 fills nothing; the zeros are the colour and the hatch.
  data.put<std::uint16_t>({1, 0, 0, 0});
  return object(WmfRecord::createBrush, data);
}

WmfRecords::Object WmfRecords::pen(Argb color, int width, Cap cap) {
  // Listed in the order of the values of Cap, by which it is indexed; both must change together.
  constexpr std::uint16_t caps[] = {0x200, 0x100, 0};
  ByteWriter data;
  data.put(caps[static_cast<int>(cap)]);
  data.put({limited(width), std::int16_t{0}});
  data.put(bgr(color));
  return object(WmfRecord::createPen, data);
}

WmfRecords::Object WmfRecords::brush(Argb color) {
  ByteWriter data;
  data.put(std::uint16_t{0});
  data.put(bgr(color));
  data.put(std::uint16_t{0});
  return object(WmfRecord::createBrush, data);
}

WmfRecords::Object WmfRecords::pattern(const Bitmap& tile) {
  ByteWriter data;
  data.put<std::uint16_t>({5, 0});  // a bitmap whose colours are no places in a palette
  putDib(data, tile);
  return object(WmfRecord::createPatternBrush, data);
}

// The text decides the charset, so one font can become several objects. drawText chooses the code
// page again from its own text, so a font must be made for the very text that is drawn with it, or
// the bytes will be read in the wrong code page.
WmfRecords::Object WmfRecords::font(const Font& font, std::u16string_view text) {
  constexpr std::size_t longestName = 31;
  ByteWriter data;
  // A negative height asks for the height of the letters, without the space that a font adds above
  // them.
  data.put({limited(-font.height), std::int16_t{0}, limited(font.angle), limited(font.angle),
            std::int16_t(font.bold ? 700 : 400)});
  data.put<std::uint8_t>({font.italic, 0, 0, encodeWmfText(text).charset, 0, 0, 0, 0});
  // 31 bytes and the closing zero make up the 32 that the format has for a name.
  const std::string name = encodeWmfText(font.family).bytes.substr(0, longestName);
  data.append(std::as_bytes(std::span(name)));
  data.fill(1);
  return object(WmfRecord::createFont, data);
}

// A font has one charset, so a caller must split a text in several scripts at this length and make
// a font for each piece.
std::size_t WmfRecords::lengthForOneFont(std::u16string_view text) const {
  return lengthInOneCodePage(text);
}

void WmfRecords::select(Object object) { add(WmfRecord::selectObject, {static_cast<int>(object)}); }

void WmfRecords::setTextColor(Argb color) {
  ByteWriter data;
  data.put(bgr(color));
  add(WmfRecord::setTextColor, data);
}

void WmfRecords::start() {
  add(WmfRecord::setMapMode, {8});  // the window fills the target
  add(WmfRecord::setWindowOrigin, {0, 0});
  // Height before width, as the format stores vertical numbers first.
  add(WmfRecord::setWindowExtent, {frame_.units.height, frame_.units.width});
  add(WmfRecord::setBackgroundMode, {1});  // none
  add(WmfRecord::setTextAlign, {24});      // on the baseline
}

// A single polygon gets the simpler record, which has no number of polygons. For several, that
// number comes first, then all the counts, then all the points.
void WmfRecords::drawPolygons(Polygons polygons) {
  ByteWriter data;
  if (polygons.size() > 1) data.put(static_cast<std::uint16_t>(polygons.size()));
  for (const std::vector<Point>& polygon : polygons) {
    // The count must be that of the shortened points, since just those are written; otherwise a
    // reader would take the next polygon's points for this one's.
    data.put(static_cast<std::uint16_t>(shortened(polygon).size()));
  }
  for (const std::vector<Point>& polygon : polygons) putPoints(data, shortened(polygon));
  add(polygons.size() > 1 ? WmfRecord::polyPolygon : WmfRecord::polygon, data);
}

void WmfRecords::drawPolyline(std::span<const Point> points) {
  ByteWriter data;
  data.put(static_cast<std::uint16_t>(shortened(points).size()));
  putPoints(data, shortened(points));
  add(WmfRecord::polyline, data);
}

void WmfRecords::drawText(std::u16string_view text, std::span<const int> advances, bool rightToLeft,
                          Point at) {
  const std::string bytes = encodeWmfText(text).bytes;
  // Readers differ in which options a box follows; clipped texts have one for all of them.
  constexpr int clippedFromRightToLeft = 0x84;
  ByteWriter data;
  // The length is in bytes, which is more than the characters in East Asian code pages.
  data.put({limited(at.y), limited(at.x), limited(static_cast<int>(bytes.size())),
            limited(rightToLeft ? clippedFromRightToLeft : 0)});
  if (rightToLeft) {
    // As large as the frame, so that the clipping which the option asks for cuts off nothing
    // inside the picture.
    data.put({limited(0), limited(0), limited(frame_.units.width), limited(frame_.units.height)});
  }
  data.append(std::as_bytes(std::span(bytes)));
  data.fill(bytes.size() % 2);
  // A reader expects one advance for each byte. Where characters take two bytes the numbers
  // differ, and the advances are left out, so the font's own widths apply.
  if (bytes.size() == advances.size()) {
    for (const int advance : advances) data.put(limited(advance));
  }
  add(WmfRecord::extTextOut, data);
}

void WmfRecords::drawImage(const Bitmap& image, const Rect& target) {
  ByteWriter data;
  data.put(copyPixels);
  // After the use of colours come the source's height, width, y and x, then the same four of the
  // target. The source is the whole image.
  data.put({std::int16_t{0}, limited(image.height()), limited(image.width()), std::int16_t{0},
            std::int16_t{0}, limited(target.height), limited(target.width), limited(target.y),
            limited(target.x)});
  putDib(data, image);
  add(WmfRecord::stretchPixels, data);
}

void WmfRecords::save() { add(WmfRecord::saveState); }

// -1 means the state saved last, counted back from the present one.
void WmfRecords::restore() { add(WmfRecord::restoreState, {-1}); }

void WmfRecords::clipTo(const Rect& rect) {
  // The edges stand in reverse order: bottom, right, top, left.
  add(WmfRecord::intersectClipRect, {rect.bottom(), rect.right(), rect.y, rect.x});
}

void WmfRecords::exclude(const Rect& rect) {
  add(WmfRecord::excludeClipRect, {rect.bottom(), rect.right(), rect.y, rect.x});
}

std::vector<std::byte> WmfRecords::finish(std::span<const std::byte> before) {
  // Must come before the sizes are taken, as this record counts in them too.
  add(WmfRecord::endOfFile);
  ByteWriter file;
  file.append(before);
  // Counts the WMF header and the records, but not `before`, since a placeable header is no part
  // of the size.
  const std::size_t words = (wmfHeaderSize + records_.size()) / 2;
  file.put<std::uint16_t>({1, wmfHeaderSize / 2, 0x300});
  file.put(static_cast<std::uint32_t>(words));
  file.put(static_cast<std::uint16_t>(objects_.size()));
  file.put(static_cast<std::uint32_t>(largestRecord_));
  file.put(std::uint16_t{0});
  file.append(records_.bytes());
  return file.take();
}

std::vector<std::byte> WmfRecords::finishPlaceable() {
  ByteWriter header;
  header.put(placeableKey);
  header.put({std::int16_t{0}, std::int16_t{0}, std::int16_t{0}, limited(frame_.units.width),
              limited(frame_.units.height)});
  // At least 1, because 0 would tell a reader nothing about the size on paper, and at most what 16
  // unsigned bits hold.
  header.put(
      static_cast<std::uint16_t>(std::clamp(std::round(frame_.unitsPerInch()), 1.0, 65535.0)));
  header.put(std::uint32_t{0});
  // The checksum covers the 20 bytes written so far, so it has to be the last field.
  header.put(xorOfWords(header.bytes()));
  return finish(header.bytes());
}

// The EMF stands in front, cut into parts that no reader finds too long.
std::vector<std::byte> WmfRecords::finishWith(std::span<const std::byte> emf) {
  // Sets the drawing aside, so that add writes the escape records into an empty list; the drawing
  // is appended behind them. largestRecord_ is kept and thus covers both.
  const ByteWriter drawing = std::exchange(records_, {});
  const auto number = [](std::size_t value) { return static_cast<std::uint32_t>(value); };
  // Rounds up: one byte more than two full parts makes three. An empty EMF has no parts, and just
  // the drawing is written.
  const std::size_t parts = (emf.size() + EmfPart::largest - 1) / EmfPart::largest;
  const auto checksum = static_cast<std::uint16_t>(~xorOfWords(emf));
  for (auto rest = emf; !rest.empty();) {
    const auto part = rest.first(std::min(EmfPart::largest, rest.size()));
    // Shortened before the head is written, which tells how many bytes follow after this part.
    rest = rest.subspan(part.size());
    ByteWriter data;
    data.put<std::uint16_t>(
        {EmfPart::escape, static_cast<std::uint16_t>(EmfPart::headSize + part.size())});
    data.put<std::uint32_t>({EmfPart::signature, EmfPart::type, EmfPart::version});
    data.put(checksum);
    data.put<std::uint32_t>(
        {0, number(parts), number(part.size()), number(rest.size()), number(emf.size())});
    data.append(part);
    add(WmfRecord::escape, data);
  }
  records_.append(drawing.bytes());
  return finish({});
}

}  // namespace platform
