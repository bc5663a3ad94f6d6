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

RectF readRect(ByteReader& reader) {
  const PointF a = readPlace(reader);
  return rectOf(a, readPlace(reader));
}

// A size and, after it, a place.
RectF readBox(ByteReader& reader) {
  const PointF size = readPlace(reader);
  const PointF at = readPlace(reader);
  return {at.x, at.y, size.x, size.y};
}

struct Contents {
  RectF window;             // what is shown, in logical units
  double unitsPerInch = 0;  // 0 when the file does not tell
  ByteReader records;
};

class WmfReader {
 public:
  explicit WmfReader(GdiPlayer& player) : player_(player) {}

  void play(const Record& record);

 private:
  // Takes the lowest number that is free.
  void create(GdiObject object);
  void drawBox(GdiBox shape, ByteReader& reader);
  void drawText(ByteReader& reader);
  void drawExtendedText(ByteReader& reader);
  void drawPicture(const Record& record);
  std::u16string readText(ByteReader& reader, std::size_t count) const;

  GdiPlayer& player_;
  std::vector<bool> used_;
};

void WmfReader::create(GdiObject object) {
  const auto free = std::ranges::find(used_, false);
  const auto number = static_cast<std::uint32_t>(free - used_.begin());
  if (free == used_.end()) used_.push_back(false);
  used_[number] = true;
  player_.define(number, std::move(object));
}

void WmfReader::play(const Record& record) {
  ByteReader reader(record.data);
  switch (record.type) {
    case WmfRecord::setWindowOrigin:
      player_.mapping().windowOrigin = readPlace(reader);
      break;
    case WmfRecord::setWindowExtent:
      player_.mapping().windowExtent = readPlace(reader);
      break;
    case WmfRecord::saveState:
      player_.save();
      break;
    case WmfRecord::restoreState:
      player_.restore(reader.i16());
      break;
    case WmfRecord::intersectClipRect:
      player_.clipTo(readRect(reader), Combine::intersect);
      break;
    case WmfRecord::excludeClipRect:
      player_.clipTo(readRect(reader), Combine::exclude);
      break;

    case WmfRecord::setBackgroundMode:
      player_.text().opaque = reader.i16() == 2;
      break;
    case WmfRecord::setTextAlign:
      player_.text().align = reader.i16();
      break;
    case WmfRecord::setTextColor:
      player_.text().color = readColor(reader);
      break;
    case WmfRecord::setBackgroundColor:
      player_.text().background = readColor(reader);
      break;

    case WmfRecord::selectObject:
      player_.select(reader.u16());
      break;
    case WmfRecord::deleteObject: {
      const std::uint16_t number = reader.u16();
      if (number < used_.size()) used_[number] = false;
      player_.forget(number);
      break;
    }
    case WmfRecord::createPen: {
      const std::uint16_t style = reader.u16();
      const double width = reader.i16();
      reader.skip(2);
      create(GdiPen{style, width, readColor(reader)});
      break;
    }
    case WmfRecord::createBrush: {
      const std::uint16_t style = reader.u16();
      const Argb color = readColor(reader);
      create(brushOf(style, color, reader.u16(), player_.text()));
      break;
    }
    case WmfRecord::createPatternBrush:
      reader.skip(4);  // style, and how colours are told
      create(brushOfTile(readDib(reader)));
      break;
    case WmfRecord::createFont: {
      GdiFont font = readFont<std::int16_t>(reader);
      const auto name = reader.take(reader.left());
      constexpr std::size_t longestName = 32;
      const std::string bytes(reinterpret_cast<const char*>(name.data()),
                              std::min(name.size(), longestName));
      font.family = decodeWmfText({font.charset, bytes.substr(0, bytes.find('\0'))});
      create(std::move(font));
      break;
    }
    case WmfRecord::createPalette:
    case WmfRecord::createRegion:
      create({});
      break;

    case WmfRecord::moveTo:
      player_.moveTo(readPlace(reader));
      break;
    case WmfRecord::lineTo: {
      const PointF to = readPlace(reader);
      player_.drawLines({&to, 1}, true);
      break;
    }
    case WmfRecord::polyline:
      player_.drawLines(readPoints<std::int16_t>(reader, reader.u16()), false);
      break;
    case WmfRecord::polygon: {
      const std::vector<PointF> points = readPoints<std::int16_t>(reader, reader.u16());
      player_.drawPolygons({&points, 1});
      break;
    }
    case WmfRecord::polyPolygon: {
      ByteReader counts(reader.take(std::size_t{reader.u16()} * 2));
      std::vector<std::vector<PointF>> polygons;
      while (counts.left() > 0) polygons.push_back(readPoints<std::int16_t>(reader, counts.u16()));
      player_.drawPolygons(polygons);
      break;
    }
    case WmfRecord::ellipse:
      drawBox(GdiBox::ellipse, reader);
      break;
    case WmfRecord::rectangle:
      drawBox(GdiBox::rectangle, reader);
      break;
    case WmfRecord::roundRect:
      drawBox(GdiBox::roundRectangle, reader);
      break;
    case WmfRecord::arc:
      drawBox(GdiBox::arc, reader);
      break;
    case WmfRecord::chord:
      drawBox(GdiBox::chord, reader);
      break;
    case WmfRecord::pie:
      drawBox(GdiBox::pie, reader);
      break;

    case WmfRecord::textOut:
      drawText(reader);
      break;
    case WmfRecord::extTextOut:
      drawExtendedText(reader);
      break;
    case WmfRecord::patternBlt:
    case WmfRecord::bitBlt:
    case WmfRecord::stretchBlt:
    case WmfRecord::stretchPixels:
    case WmfRecord::setPixelsToDevice:
      drawPicture(record);
      break;
    default:
      break;
  }
}

void WmfReader::drawBox(GdiBox shape, ByteReader& reader) {
  const PointF to = shape < GdiBox::arc ? PointF() : readPlace(reader);
  const PointF from = shape < GdiBox::roundRectangle ? PointF() : readPlace(reader);
  player_.drawBox(shape, readRect(reader), from, to);
}

std::u16string WmfReader::readText(ByteReader& reader, std::size_t count) const {
  const auto bytes = reader.take(count);
  if (count % 2 != 0) reader.skip(1);
  return decodeWmfText(
      {player_.font().charset, std::string(reinterpret_cast<const char*>(bytes.data()), count)});
}

void WmfReader::drawText(ByteReader& reader) {
  const std::u16string text = readText(reader, reader.u16());
  player_.drawText(text, readPlace(reader), {}, nullptr);
}

void WmfReader::drawExtendedText(ByteReader& reader) {
  enum Option { opaque = 0x2, clipped = 0x4, rightToLeft = 0x80 };
  const PointF at = readPlace(reader);
  const std::uint16_t count = reader.u16();
  const std::uint16_t options = reader.u16();
  RectF box;
  if ((options & (opaque | clipped)) != 0) {
    const PointF a = readPoint<std::int16_t>(reader);
    box = rectOf(a, readPoint<std::int16_t>(reader));
  }
  const std::u16string text = readText(reader, count);
  std::vector<double> advances;
  while (reader.left() >= 2 && advances.size() < count) advances.push_back(reader.i16());
  if ((options & opaque) != 0) player_.fillRectangle(box, player_.text().background);
  player_.drawText(text, at, std::move(advances), (options & clipped) != 0 ? &box : nullptr,
                   (options & rightToLeft) != 0);
}

void WmfReader::drawPicture(const Record& record) {
  ByteReader reader(record.data);
  const WmfRecord type = record.type;
  auto operation = RasterOperation::copy;
  if (type != WmfRecord::setPixelsToDevice) operation = reader.get<RasterOperation>();
  if (type == WmfRecord::stretchPixels) reader.skip(2);      // how colours are told
  if (type == WmfRecord::setPixelsToDevice) reader.skip(6);  // this, and which rows there are

  RectF source;
  if (type == WmfRecord::stretchPixels || type == WmfRecord::stretchBlt) {
    source = readBox(reader);
  } else if (type != WmfRecord::patternBlt) {
    const PointF from = readPlace(reader);
    source = {from.x, from.y, 0, 0};
  }
  // Records without a picture have a fixed size, which their number tells, and a word to fill up.
  const bool noPicture = record.data.size() == static_cast<std::size_t>(type) / 256 * 2;
  if (noPicture && type != WmfRecord::patternBlt) reader.skip(2);
  const RectF target = readBox(reader);
  if (noPicture) {
    player_.fillRectangle(target, operation);
    return;
  }

  const Bitmap image = readDib(reader);
  if (source.width == 0) source = {source.x, source.y, target.width, target.height};
  if (type == WmfRecord::stretchPixels || type == WmfRecord::setPixelsToDevice) {
    source.y = image.height() - source.y - source.height;  // counted from the last row
  }
  player_.drawImage(image, target, source, operation);
}

void playAll(ByteReader records, GdiPlayer& player) {
  WmfReader wmf(player);
  RecordLoop loop;
  for (;;) {
    const Record record = nextRecord(records);
    if (record.type == WmfRecord::endOfFile) return;
    loop.play([&] { wmf.play(record); });
  }
}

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
  ByteReader records = all;
  RectF window;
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
  if (window.width == 0 || window.height == 0) window = findWindow(reader);
  return {window, unitsPerInch, reader};
}

}  // namespace

std::vector<std::byte> embeddedEmf(std::span<const std::byte> file) {
  std::vector<std::byte> emf;
  ByteReader records = open(file).records;
  for (;;) {
    const Record record = nextRecord(records);
    if (record.type == WmfRecord::endOfFile) return emf;
    if (record.type != WmfRecord::escape || record.data.size() < 4 + EmfPart::headSize) continue;
    ByteReader reader(record.data);
    const std::uint16_t escape = reader.u16();
    reader.skip(2);
    if (escape != EmfPart::escape || reader.u32() != EmfPart::signature) continue;
    reader.skip(EmfPart::headSize - 4);
    const auto part = reader.take(reader.left());
    emf.insert(emf.end(), part.begin(), part.end());
  }
}

Size sizeOfWmf(std::span<const std::byte> file) {
  Contents contents = open(file);
  while (nextRecord(contents.records).type != WmfRecord::endOfFile) continue;
  const double width = std::abs(contents.window.width);
  const double height = std::abs(contents.window.height);
  const Display display = Display::current();
  // Without a size on paper, as large as it is in units, but not larger than the display.
  const double scale =
      contents.unitsPerInch > 0
          ? display.dpi / contents.unitsPerInch
          : std::min({1.0, display.pixels.width / width, display.pixels.height / height});
  const auto pixels = [scale](double length) {
    return static_cast<int>(std::clamp(std::round(length * scale), 1.0, 1e6));
  };
  return {pixels(width), pixels(height)};
}

void drawWmf(std::span<const std::byte> file, Graphics& graphics, const RectF& target) {
  Contents contents = open(file);
  const RectF& window = contents.window;
  GdiPlayer player(graphics, Matrix::translation(target.x, target.y), target);
  player.mapping() = {.mode = GdiMapping::anisotropic,
                      .world = {},
                      .windowOrigin = {window.x, window.y},
                      .windowExtent = {window.width, window.height},
                      .viewportOrigin = {},
                      .viewportExtent = {target.width, target.height}};
  playAll(contents.records, player);
}

}  // namespace platform
