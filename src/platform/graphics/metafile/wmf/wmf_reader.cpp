/*
 * Plays the records of a WMF file on a GdiPlayer, works out the size of its picture and gathers an
 * EMF that is carried in escape records. All three entry points begin with open, which passes the
 * headers, settles the window and leaves a reader at the first record. For drawing, playAll takes
 * one record after the other from nextRecord, looks its type up in kWmfRows and hands a WmfTurn to
 * the function found there. The turns of one playback share the player and the object numbers, so
 * records must be played in file order. Where a file tells no window, the records are first played
 * on a tiny bitmap to measure them.
 */
#include "platform/graphics/metafile/wmf/wmf_reader.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "platform/graphics/display.h"
#include "platform/graphics/metafile/gdi_player.h"
#include "platform/graphics/metafile/gdi_values.h"
#include "platform/graphics/metafile/pattern_brush.h"
#include "platform/graphics/metafile/record_loop.h"
#include "platform/graphics/metafile/wmf/wmf_format.h"
#include "platform/graphics/metafile/wmf/wmf_text.h"
#include "platform/graphics/raster_graphics.h"

namespace platform {
namespace {

struct Record {
  WmfRecord type;
  std::span<const std::byte> data;  // behind the head
};

// The size is counted in 16-bit words and includes the three words of the head, so a size of 5
// leaves (5 - 3) * 2 = 4 bytes of data. A size below 3 would wrap round in the unsigned
// subtraction, so it is refused first; exactly 3 is a record without data.
Record nextRecord(ByteReader& file) {
  constexpr std::uint32_t headWords = 3;
  const std::uint32_t words = file.u32();
  const auto type = file.get<WmfRecord>();
  if (words < headWords) throw ImageError(ImageError::Cause::unsupported, "WMF: an empty record");
  return {type, file.take(std::size_t{words - headWords} * 2)};
}

// Most records hold the vertical number first.
PointF readPlace(ByteReader& reader) {
  const double y = reader.i16();
  const double x = reader.i16();
  return {x, y};
}

// The first corner gets a statement of its own because the order in which function arguments are
// evaluated is not fixed. In the file the bottom right corner stands first.
RectF readRect(ByteReader& reader) {
  const PointF a = readPlace(reader);
  return rectOf(a, readPlace(reader));
}

// A size and, after it, a place.
RectF readBox(ByteReader& reader) {
  // The numbers 20, 30, 5, 7 become a box at x 7, y 5 with width 30 and height 20. Negative sizes
  // stay negative.
  const PointF size = readPlace(reader);
  const PointF at = readPlace(reader);
  return {at.x, at.y, size.x, size.y};
}

// The reader in it stands at the first record behind the headers. The window may have a negative
// width or height, since a file can set such an extent.
struct Contents {
  RectF window;             // what is shown, in logical units
  double unitsPerInch = 0;  // 0 when the file does not tell
  ByteReader records;
};

// Pens, brushes and the like are numbered as they are made. Each takes the lowest number that is
// free.
class ObjectNumbers {
 public:
  // With 0, 1 and 2 taken and 1 released, the next calls give 1 and then 3. When no number is
  // free, find returns the end, whose index is the old size, and push_back makes that index valid.
  std::uint32_t take() {
    const auto free = std::ranges::find(used_, false);
    const auto number = static_cast<std::uint32_t>(free - used_.begin());
    if (free == used_.end()) used_.push_back(false);
    used_[number] = true;
    return number;
  }
  // Numbers beyond the list are ignored, so a file may delete an object that it did not make.
  void release(std::uint32_t number) {
    if (number < used_.size()) used_[number] = false;
  }

 private:
  std::vector<bool> used_;
};

// A record, and what it changes or draws on.
struct WmfTurn {
  // Held by reference, so the record must outlive the turn. It also has to stay in front of the
  // reader, whose default value is built from it.
  const Record& record;
  ObjectNumbers& objects;
  GdiPlayer& player;
  ByteReader reader = ByteReader(record.data);
};

// The mapping, the clip and texts

template <PointF GdiMapping::*place>
void setPlace(WmfTurn& turn) {
  // One function serves origin and extent, because an extent also comes with its vertical number,
  // the height, first.
  turn.player.mapping().*place = readPlace(turn.reader);
}

template <Combine how>
void clipToRect(WmfTurn& turn) {
  turn.player.clipTo(readRect(turn.reader), how);
}

// Any mode other than 2 counts as transparent.
void setBackgroundMode(WmfTurn& turn) {
  constexpr std::int16_t opaque = 2;
  turn.player.text().opaque = turn.reader.i16() == opaque;
}

template <Argb GdiTextState::*color>
void setColor(WmfTurn& turn) {
  turn.player.text().*color = readColor(turn.reader);
}

// Pens, brushes and fonts

void deleteObject(WmfTurn& turn) {
  // The number has to be freed here as well as in the player: the next object that the file makes
  // takes it over, and later records select it by that number.
  const std::uint16_t number = turn.reader.u16();
  turn.objects.release(number);
  turn.player.forget(number);
}

// Kinds of objects that are not drawn go through here too. If they took no number, all objects
// made after them would be numbered too low and select records would pick the wrong ones.
template <GdiObject (*read)(WmfTurn&)>
void create(WmfTurn& turn) {
  GdiObject object = read(turn);
  turn.player.define(turn.objects.take(), std::move(object));
}

GdiObject readPen(WmfTurn& turn) {
  GdiPen pen;
  pen.style = turn.reader.u16();
  pen.width = turn.reader.i16();
  // The width is stored as a point, of which the first number counts.
  turn.reader.skip(2);
  pen.color = readColor(turn.reader);
  return pen;
}

GdiObject readBrush(WmfTurn& turn) {
  const std::uint16_t style = turn.reader.u16();
  const Argb color = readColor(turn.reader);
  return brushOf(style, color, turn.reader.u16(), turn.player.text());
}

GdiObject readPatternBrush(WmfTurn& turn) {
  turn.reader.skip(4);  // style, and how colours are told
  return brushOfTile(readDib(turn.reader));
}

// The name fills the rest of the record and need not end in a zero: it is cut at 32 bytes and then
// at the first zero, if there is one. Its bytes are in the code page of the font's own charset, so
// the fixed fields must be read before it.
GdiObject readNamedFont(WmfTurn& turn) {
  GdiFont font = readFont<std::int16_t>(turn.reader);
  const auto name = turn.reader.take(turn.reader.left());
  constexpr std::size_t longestName = 32;
  const std::string bytes(reinterpret_cast<const char*>(name.data()),
                          std::min(name.size(), longestName));
  font.family = decodeWmfText({font.charset, bytes.substr(0, bytes.find('\0'))});
  return font;
}

// It only takes a number.
GdiObject readNothing(WmfTurn&) { return {}; }

// Shapes

void drawLine(WmfTurn& turn) {
  // The record holds just the end of the line. It starts at the current position, which the player
  // keeps.
  const PointF to = readPlace(turn.reader);
  turn.player.drawLines({&to, 1}, true);
}

void drawLines(WmfTurn& turn) {
  // The count is read while the arguments are evaluated, thus before readPoints takes the first
  // point from the same reader.
  turn.player.drawLines(readPoints<std::int16_t>(turn.reader, turn.reader.u16()), false);
}

void drawPolygon(WmfTurn& turn) {
  const std::vector<PointF> points = readPoints<std::int16_t>(turn.reader, turn.reader.u16());
  turn.player.drawPolygons({&points, 1});
}

// All counts stand in front of all points, so two readers run side by side. For counts of 3 and 4
// the first one covers 4 bytes, while the record's reader moves on over 3 points and then 4.
void drawPolygons(WmfTurn& turn) {
  ByteReader counts(turn.reader.take(std::size_t{turn.reader.u16()} * 2));
  std::vector<std::vector<PointF>> polygons;
  while (counts.left() > 0) polygons.push_back(readPoints<std::int16_t>(turn.reader, counts.u16()));
  turn.player.drawPolygons(polygons);
}

// The fields stand in reverse order: end, start, rectangle. How many places there are follows from
// the order of the values in GdiBox: those before roundRectangle have none, roundRectangle has
// one, the size of its corners, which is passed as `from`, and arc and those after it have two.
// Reordering that enum would break the reading.
template <GdiBox shape>
void drawBox(WmfTurn& turn) {
  const PointF to = shape < GdiBox::arc ? PointF() : readPlace(turn.reader);
  const PointF from = shape < GdiBox::roundRectangle ? PointF() : readPlace(turn.reader);
  turn.player.drawBox(shape, readRect(turn.reader), from, to);
}

// The count is in bytes, and the text is filled up to whole words: 5 bytes take up 6. Without the
// skip the fields behind it would be read one byte off. The charset is that of the font selected
// at this moment.
std::u16string readText(WmfTurn& turn, std::size_t count) {
  const auto bytes = turn.reader.take(count);
  if (count % 2 != 0) turn.reader.skip(1);
  return decodeWmfText({turn.player.font().charset,
                        std::string(reinterpret_cast<const char*>(bytes.data()), count)});
}

void drawText(WmfTurn& turn) {
  // The text stands before its place in this record, so it must be read in a statement of its own,
  // ahead of the call.
  const std::u16string text = readText(turn, turn.reader.u16());
  turn.player.drawText(text, readPlace(turn.reader), {}, nullptr);
}

void drawExtendedText(WmfTurn& turn) {
  enum Option { opaque = 0x2, clipped = 0x4, rightToLeft = 0x80 };
  auto& [record, objects, player, reader] = turn;
  const PointF at = readPlace(reader);
  const std::uint16_t count = reader.u16();
  const std::uint16_t options = reader.u16();
  RectF box;
  // The box is there only when one of these two options is set; reading it otherwise would eat the
  // start of the text.
  if ((options & (opaque | clipped)) != 0) {
    // Unlike the rectangles of other records, this one holds its horizontal numbers first.
    const PointF a = readPoint<std::int16_t>(reader);
    box = rectOf(a, readPoint<std::int16_t>(reader));
  }
  const std::u16string text = readText(turn, count);
  // The advances are optional. A record that ends behind the text leaves the list empty, and what
  // follows the last one needed is not read.
  std::vector<double> advances;
  while (reader.left() >= 2 && advances.size() < count) advances.push_back(reader.i16());
  // Filled before the text is drawn, or it would cover the letters.
  if ((options & opaque) != 0) player.fillRectangle(box, player.text().background);
  player.drawText(text, at, std::move(advances), (options & clipped) != 0 ? &box : nullptr,
                  (options & rightToLeft) != 0);
}

// Five records share this function. They hold the same kinds of fields in the same order, but each
// leaves some out, so the reads below must stay in this order.
void drawPicture(WmfTurn& turn) {
  auto& [record, objects, player, reader] = turn;
  const WmfRecord type = record.type;
  // This stays for setPixelsToDevice, the one record here that stores no operation.
  auto operation = RasterOperation::copy;
  if (type != WmfRecord::setPixelsToDevice) operation = reader.get<RasterOperation>();
  if (type == WmfRecord::stretchPixels) reader.skip(2);      // how colours are told
  if (type == WmfRecord::setPixelsToDevice) reader.skip(6);  // this, and which rows there are

  RectF source;
  if (type == WmfRecord::stretchPixels || type == WmfRecord::stretchBlt) {
    source = readBox(reader);
  } else if (type != WmfRecord::patternBlt) {
    const PointF from = readPlace(reader);
    // A width of 0 marks a size that is not stored. It is taken from the target once that is
    // known.
    source = {from.x, from.y, 0, 0};
  }
  // Records without a picture have a fixed size, which their number tells, and a word to fill up.
  const bool noPicture = record.data.size() == static_cast<std::size_t>(type) / 256 * 2;
  // The high byte of the type is the size in words. A bitBlt without a picture has 4 bytes of
  // operation, 4 of source, 2 to fill up and 8 of target, together 18, which is 9 words. A
  // patternBlt has no filler: 4 + 8 = 12 bytes, or 6 words.
  if (noPicture && type != WmfRecord::patternBlt) reader.skip(2);
  const RectF target = readBox(reader);
  if (noPicture) {
    player.fillRectangle(target, operation);
    return;
  }

  const Bitmap image = readDib(reader);
  if (source.width == 0) source = {source.x, source.y, target.width, target.height};
  if (type == WmfRecord::stretchPixels || type == WmfRecord::setPixelsToDevice) {
    // In an image 100 rows high, a source at 10 with height 30 starts at row 100 - 10 - 30 = 60
    // from the top. The height must be filled in before this.
    source.y = image.height() - source.y - source.height;  // counted from the last row
  }
  player.drawImage(image, target, source, operation);
}

// Plain function pointers, so the lambdas in the table can capture nothing; all they need comes
// with the turn.
struct WmfRow {
  WmfRecord type;
  void (*play)(WmfTurn&);
};
// Types that are not listed are passed over in playback. A new creating record needs a row even if
// nothing is drawn with it, to keep the object numbers right.
constexpr WmfRow kWmfRows[] = {
    {WmfRecord::setWindowOrigin, setPlace<&GdiMapping::windowOrigin>},
    {WmfRecord::setWindowExtent, setPlace<&GdiMapping::windowExtent>},
    {WmfRecord::saveState, [](WmfTurn& turn) { turn.player.save(); }},
    {WmfRecord::restoreState, [](WmfTurn& turn) { turn.player.restore(turn.reader.i16()); }},
    {WmfRecord::intersectClipRect, clipToRect<Combine::intersect>},
    {WmfRecord::excludeClipRect, clipToRect<Combine::exclude>},

    {WmfRecord::setBackgroundMode, setBackgroundMode},
    {WmfRecord::setTextAlign, [](WmfTurn& turn) { turn.player.text().align = turn.reader.i16(); }},
    {WmfRecord::setTextColor, setColor<&GdiTextState::color>},
    {WmfRecord::setBackgroundColor, setColor<&GdiTextState::background>},

    {WmfRecord::selectObject, [](WmfTurn& turn) { turn.player.select(turn.reader.u16()); }},
    {WmfRecord::deleteObject, deleteObject},
    {WmfRecord::createPen, create<readPen>},
    {WmfRecord::createBrush, create<readBrush>},
    {WmfRecord::createPatternBrush, create<readPatternBrush>},
    {WmfRecord::createBitmapBrush, create<readNothing>},
    {WmfRecord::createFont, create<readNamedFont>},
    {WmfRecord::createPalette, create<readNothing>},
    {WmfRecord::createRegion, create<readNothing>},

    {WmfRecord::moveTo, [](WmfTurn& turn) { turn.player.moveTo(readPlace(turn.reader)); }},
    {WmfRecord::lineTo, drawLine},
    {WmfRecord::polyline, drawLines},
    {WmfRecord::polygon, drawPolygon},
    {WmfRecord::polyPolygon, drawPolygons},
    {WmfRecord::ellipse, drawBox<GdiBox::ellipse>},
    {WmfRecord::rectangle, drawBox<GdiBox::rectangle>},
    {WmfRecord::roundRect, drawBox<GdiBox::roundRectangle>},
    {WmfRecord::arc, drawBox<GdiBox::arc>},
    {WmfRecord::chord, drawBox<GdiBox::chord>},
    {WmfRecord::pie, drawBox<GdiBox::pie>},

    {WmfRecord::textOut, drawText},
    {WmfRecord::extTextOut, drawExtendedText},
    {WmfRecord::patternBlt, drawPicture},
    {WmfRecord::bitBlt, drawPicture},
    {WmfRecord::stretchBlt, drawPicture},
    {WmfRecord::stretchPixels, drawPicture},
    {WmfRecord::setPixelsToDevice, drawPicture},
};

// Takes the reader by value, so the caller's one stays at the first record and can be used for a
// second playback.
void playAll(ByteReader records, GdiPlayer& player) {
  ObjectNumbers objects;
  RecordLoop loop;
  for (;;) {
    const Record record = nextRecord(records);
    if (record.type == WmfRecord::endOfFile) return;
    loop.play([&] {
      const auto* const row = std::ranges::find(kWmfRows, record.type, &WmfRow::type);
      // This leaves the lambda alone, and playback goes on with the next record. The return for
      // endOfFile stands outside the lambda because it has to end the whole playback.
      if (row == std::end(kWmfRows)) return;
      WmfTurn turn{record, objects, player};
      row->play(turn);
    });
  }
}

// Plays everything on a bitmap of one pixel just to learn how far the drawing reaches. One is
// added to both sizes so that a flat drawing, such as a single horizontal line with height 0,
// still gets a window that can be divided by.
RectF boxAroundDrawing(ByteReader records) {
  Bitmap nowhere(1, 1);
  RasterGraphics graphics(nowhere);
  GdiPlayer player(graphics, {}, {0, 0, 1, 1});
  playAll(records, player);
  const RectF reach = player.reach();
  if (reach == RectF())
    throw ImageError(ImageError::Cause::unsupported, "WMF: a picture without size");
  return {reach.x, reach.y, reach.width + 1, reach.height + 1};
}

// The first window that the records set; without one, what they draw.
RectF findWindow(const ByteReader& all) {
  // A copy, so that `all` still stands at the first record if the drawing has to be measured.
  ByteReader records = all;
  RectF window;
  // An extent with a zero in it does not end the search. An origin counts if it comes before the
  // first full extent; later ones are left to playback.
  while (window.width == 0 || window.height == 0) {
    const Record record = nextRecord(records);
    ByteReader reader(record.data);
    if (record.type == WmfRecord::setWindowOrigin) {
      const PointF origin = readPlace(reader);
      window.x = origin.x;
      window.y = origin.y;
    } else if (record.type == WmfRecord::setWindowExtent) {
      const PointF extent = readPlace(reader);
      window.width = extent.x;
      window.height = extent.y;
    } else if (record.type == WmfRecord::endOfFile) {
      return boxAroundDrawing(all);
    }
  }
  return window;
}

Contents open(std::span<const std::byte> file) {
  ByteReader reader(file);
  RectF window;
  double unitsPerInch = 0;
  // A file without the placeable header starts with the WMF header itself, so the reader goes back
  // to the beginning.
  if (reader.u32() == placeableKey) {
    reader.skip(2);
    const PointF a = readPoint<std::int16_t>(reader);
    window = rectOf(a, readPoint<std::int16_t>(reader));
    unitsPerInch = reader.u16();
    reader.seek(placeableHeaderSize);
  } else {
    reader.seek(0);
  }
  reader.skip(wmfHeaderSize);
  // The box of the placeable header wins over the window records; these are searched when there is
  // no such header or its box is empty.
  if (window.width == 0 || window.height == 0) window = findWindow(reader);
  return {window, unitsPerInch, reader};
}

}  // namespace

// Joins the parts in the order in which they stand in the file. Without such parts the result is
// empty.
std::vector<std::byte> embeddedEmf(std::span<const std::byte> file) {
  std::vector<std::byte> emf;
  ByteReader records = open(file).records;
  for (;;) {
    const Record record = nextRecord(records);
    if (record.type == WmfRecord::endOfFile) return emf;
    // The 4 bytes are the escape number and the byte count, which come before the head of the
    // part.
    if (record.type != WmfRecord::escape || record.data.size() < 4 + EmfPart::headSize) continue;
    ByteReader reader(record.data);
    const std::uint16_t escape = reader.u16();
    reader.skip(2);
    // Escape records serve other purposes too, so both the number and the signature must fit. The
    // signature is the first 4 bytes of the head, hence the shorter skip below.
    if (escape != EmfPart::escape || reader.u32() != EmfPart::signature) continue;
    reader.skip(EmfPart::headSize - 4);
    const auto part = reader.take(reader.left());
    emf.insert(emf.end(), part.begin(), part.end());
  }
}

Size sizeOfWmf(std::span<const std::byte> file) {
  // The window is known after this, yet the records are walked to endOfFile, since callers count
  // on an incomplete file being refused here.
  Contents contents = open(file);
  while (nextRecord(contents.records).type != WmfRecord::endOfFile) continue;
  const double width = std::abs(contents.window.width);
  const double height = std::abs(contents.window.height);
  // Without a size on paper, as large as it is in units, but not larger than the display.
  const double scale =
      contents.unitsPerInch > 0
          ? display.dpi / contents.unitsPerInch
          : std::min({1.0, display.pixels.width / width, display.pixels.height / height});
  const auto pixels = [scale](double length) {
    // With 96 dots per inch and 1000 units per inch, 2540 units become 243.84 and so 244 pixels.
    // The limits keep a tiny picture at one pixel and a huge one within the range of int.
    return static_cast<int>(std::clamp(std::round(length * scale), 1.0, 1e6));
  };
  return {pixels(width), pixels(height)};
}

void drawWmf(std::span<const std::byte> file, Graphics& graphics, const RectF& target) {
  Contents contents = open(file);
  const RectF& window = contents.window;
  GdiPlayer player(graphics, Matrix::translation(target.x, target.y), target);
  // Set before playback because a placeable file may rely on its header and set no window. Window
  // records in the file replace the window later, but no row of the table sets the viewport, so
  // the picture keeps filling the target. The player's matrix already moves it to the target's
  // corner, which is why the viewport origin stays at zero.
  player.mapping() = {.mode = GdiMapping::anisotropic,
                      .world = {},
                      .windowOrigin = {window.x, window.y},
                      .windowExtent = {window.width, window.height},
                      .viewportOrigin = {},
                      .viewportExtent = {target.width, target.height}};
  playAll(contents.records, player);
}

}  // namespace platform
