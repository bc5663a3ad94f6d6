#include "canvas/files/zmf_painter.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <initializer_list>
#include <string>
#include <utility>

#include "canvas/figures/letter_shapes.h"
#include "canvas/files/file_canvases.h"
#include "canvas/files/file_name.h"
#include "canvas/files/painted_file.h"
#include "canvas/graphics_system.h"
#include "foundation/archive/gzip_stream.h"
#include "foundation/core/code_page.h"
#include "foundation/core/error.h"
#include "foundation/core/format_number.h"
#include "foundation/core/rounding.h"

namespace canvas {
namespace {

using foundation::truncToInt32;

constexpr std::int32_t reserved = 0x52535644;  // "RSVD"
constexpr std::int32_t white = 0xFFFFFF;
constexpr std::int32_t utf8CodePage = 65001;

// What viewers know the fill patterns by. Gradients become their first colour.
std::int32_t fillCode(int pattern) {
  constexpr std::array hatches{4, 3, 2, 1, 6, 5};  // patterns 2 to 7
  constexpr std::int32_t solid = 19;
  constexpr std::int32_t solidSecondColor = 20;
  if (pattern >= FillPattern::vertical && pattern <= FillPattern::diagonalCross) {
    return hatches[static_cast<std::size_t>(pattern - FillPattern::vertical)];
  }
  return pattern == FillPattern::solidSecondColor ? solidSecondColor : solid;
}

// The same for lines, with the width in units of viewers.
struct LineStyle {
  static constexpr std::int32_t solid = 100, dashed = 101, dotted = 103, dashDot = 114;
  std::int32_t code;
  std::int32_t width;
};
LineStyle lineStyle(const KlLineAttributes& line) {
  constexpr std::int32_t unitsPerPixel = 25;
  const std::int32_t width = line.width * unitsPerPixel;
  switch (line.type) {
    case LineType::unset:
      return {LineStyle::solid, line.width == 1 ? 0 : width};
    case LineType::solid:
      return {LineStyle::solid, width};
    case LineType::dotted:
      return {LineStyle::dotted, width};
    case LineType::dashed:
      return {LineStyle::dashed, width};
    case LineType::dashDot:
      return {LineStyle::dashDot, width};
    default:
      return {line.type, line.width};
  }
}

// Which of the nine places of its box a text takes, row by row from the bottom.
std::int32_t placeCode(TextAnchor anchor) {
  const int column = anchor.horizontal == TextAnchor::left     ? 0
                     : anchor.horizontal == TextAnchor::center ? 1
                     : anchor.horizontal == TextAnchor::right  ? 2
                                                               : -1;
  const int row = anchor.vertical == TextAnchor::bottom   ? 0
                  : anchor.vertical == TextAnchor::middle ? 1
                  : anchor.vertical == TextAnchor::top    ? 2
                                                          : -1;
  return column < 0 || row < 0 ? 1 : 3 * row + column + 1;
}

}  // namespace

// A row of big-endian words: a tag, the length in bytes, the content, and an end mark.
class KlZmfPainter::Record {
 public:
  explicit Record(const char* tag) : bytes_(tag) { add({0}); }

  void add(std::initializer_list<std::int32_t> words) {
    for (const std::int32_t word : words) {
      for (int shift = 24; shift >= 0; shift -= 8) bytes_ += static_cast<char>(word >> shift);
    }
  }
  // The length, and the bytes up to a whole number of words.
  void addText(std::string_view text) {
    add({static_cast<std::int32_t>(text.size())});
    bytes_ += text;
    bytes_.resize((bytes_.size() + 3) / 4 * 4);
  }
  const std::string& finish() {
    bytes_ += "\xEF\xFF\xFF\xFF";
    for (std::size_t i = 0; i < 4; ++i) {
      bytes_[4 + i] = static_cast<char>(bytes_.size() >> (24 - 8 * i));
    }
    return bytes_;
  }

 private:
  std::string bytes_;
};

struct KlZmfPainter::Output {
  Output(const KlObject& painter, const foundation::KlString& fileName)
      : file(painter, fileName), gzip([this](const void* data, std::size_t size) {
          file.write({static_cast<const char*>(data), size});
        }) {}

  PaintedFile file;
  foundation::GzipWriter gzip;
};

KlZmfPainter::KlZmfPainter(KlCanvas* canvas) : KlPainter(canvas) {
  KlPainter::setFont(new KlFont(canvas->getSystem(), 0, 10, u"Arial"));
}

KlZmfPainter::~KlZmfPainter() noexcept = default;

// Drawing passes

int KlZmfPainter::beginDrawing() {
  output_.reset();
  const int result = KlPainter::beginDrawing();
  foundation::KlString name = dynamic_cast<const KlZmfCanvas&>(getCanvas()).getFileName();
  if (result < 0 || name.isEmpty()) return result;
  if (++passes_ > 1) {
    const std::u16string_view path = name;
    name = name.left(static_cast<int>(path.find(u'.', baseNameStart(path))));
    name.appendLong(passes_, "%03ld");
  }
  output_ = std::make_unique<Output>(*this, name);
  writeHead();
  return result;
}

int KlZmfPainter::endDrawing() {
  const int result = KlPainter::endDrawing();
  Record end("EPIC");
  write(end);
  const std::unique_ptr<Output> output = std::move(output_);
  if (!output || getCanvas().getErrorCode() != 0) return result;
  output->gzip.finish();
  output->file.finish();
  return result;
}

void KlZmfPainter::write(Record& record) {
  if (!output_) return;
  const std::string& bytes = record.finish();
  output_->gzip.write(bytes.data(), bytes.size());
}

void KlZmfPainter::writeHead() {
  const auto& canvas = dynamic_cast<const KlZmfCanvas&>(getCanvas());
  const AreaDv area = canvas.getRectDv(KlCanvas::withoutBorders);
  output_->gzip.write("ZMF ", 4);
  Record picture("SPIC");
  picture.add({reserved, reserved, 1, 1, 1});
  for (int i = 0; i < 2; ++i) picture.add({area.x, area.y, area.width, area.height});
  picture.add({colorValue(canvas.firstColor), colorValue(canvas.secondColor)});
  write(picture);
  writePanes(area);

  Record background = startShape("RECT", {0, 0, area.width, area.height});
  background.add({1, 0, white, white});  // filled
  background.add({0, 0, white});         // without an outline
  write(background);
}

// The parts that viewers scroll separately, by the lines that divide the chart.
void KlZmfPainter::writePanes(const AreaDv& area) {
  const auto [x1, y1, x2, y2, y3, y4, y5] = getCanvas().tileLayout;
  const int rows = x1 <= 0 && y2 - y1 <= 0 ? 1 : y4 - y3 > 0 ? 3 : 2;
  Record tiles("TILE");
  tiles.add({rows, objectKind_, reserved, reserved});
  write(tiles);

  std::int32_t number = 0;
  const auto writePane = [&](const AreaDv& pane) {
    Record record("PANE");
    record.add(
        {pane.x, pane.y, pane.width, pane.height, number++, objectKind_, reserved, reserved});
    write(record);
  };
  writePane(area);
  if (rows == 1) return;
  const auto writeRow = [&](std::int32_t top, std::int32_t bottom) {
    writePane({area.x, top, x1, bottom - top});
    writePane({x1, top, x2 - x1, bottom - top});
  };
  writeRow(y1, y2);
  writeRow(y2, y3 >= 1 ? y3 : y5);
  if (rows == 3) writeRow(y3, y4);
  writePane({0, y5, area.width, area.height - y5});
}

// Attributes

void KlZmfPainter::setFont(KlFont* font) {
  if (!font) foundation::fail(Result::noFont, this, "KlZmfPainter::setFont: newFont == KL_NIL");
  font->adaptToCanvas(getCanvas());
  KlPainter::setFont(font);
}

std::int32_t KlZmfPainter::colorValue(std::int32_t index) const {
  if (index < 1 && index > Color::firstTemporary) return white;
  return static_cast<std::int32_t>(graphicsSystem().getColorAtIndex(index).getARGBValue() &
                                   0xFFFFFF);
}

bool KlZmfPainter::isFilled() const {
  const KlFillAttributes& fill = getFillAttributes();
  const std::int32_t color =
      fill.pattern == FillPattern::solidSecondColor ? fill.color2 : fill.color1;
  return color != Color::none && graphicsSystem().getColorAtIndex(color).alpha() == 255;
}

void KlZmfPainter::addFill(Record& record, bool filled) const {
  const KlFillAttributes& fill = getFillAttributes();
  const std::int32_t code = filled && isFilled() ? fillCode(fill.pattern) : 0;
  const bool onlyFirst = fill.pattern == FillPattern::solid;
  const bool onlySecond = fill.pattern == FillPattern::solidSecondColor || !isFilled();
  record.add({code, -2, colorValue(onlySecond ? fill.color2 : fill.color1),
              colorValue(onlyFirst && !onlySecond ? fill.color1 : fill.color2)});
}

void KlZmfPainter::addLine(Record& record, std::int32_t width) const {
  const KlLineAttributes& line = getLineAttributes();
  record.add({width, line.type, colorValue(line.color)});
}

std::int32_t KlZmfPainter::visibleLineWidth() const {
  const std::int32_t width = getLineAttributes().width;
  return width == 0 ? 1 : width;
}

// Shapes

KlZmfPainter::Record KlZmfPainter::startShape(const char* tag, const RectDv& box) const {
  Record record(tag);
  record.add({box.x1, box.y1, box.x2 - box.x1, box.y2 - box.y1, objectId_, objectKind_, reserved,
              reserved});
  return record;
}

void KlZmfPainter::drawLineDv(PointDv from, PointDv to, unsigned) {
  const KlLineAttributes& line = getLineAttributes();
  const LineStyle style = lineStyle(line);
  Record record = startShape("LINE", {std::min(from.x, to.x), std::min(from.y, to.y),
                                      std::max(from.x, to.x), std::max(from.y, to.y)});
  record.add({colorValue(line.color), style.width, style.code, from.x, from.y, to.x, to.y});
  write(record);
}

void KlZmfPainter::drawFillSimpleRectDv(const RectDv& rect, std::uint32_t flags) {
  const bool filled = !(flags & noFill);
  const KlLineAttributes& line = getLineAttributes();
  const bool outlined = flags & allEdges && line.type != LineType::none;
  if (!outlined && !(filled && isFilled())) return;
  Record record = startShape("RECT", rect);
  addFill(record, filled);
  addLine(record, flags & allEdges ? line.width : 0);
  write(record);
}

void KlZmfPainter::drawPolygonDv(std::span<const PointDv> points, std::uint32_t flags,
                                 std::span<const bool> edges) {
  RectDv box{9999999, 9999999, -9999999, -9999999};
  for (const PointDv point : points) {
    box = {std::min(box.x1, point.x), std::min(box.y1, point.y), std::max(box.x2, point.x),
           std::max(box.y2, point.y)};
  }
  const bool outlined = !(flags & noOutline) && edges.empty();
  const bool filled = !(flags & openPolyline);
  if (filled || outlined) {
    Record record = startShape("POLY", box);
    addFill(record, filled);
    addLine(record, outlined ? visibleLineWidth() : 0);
    record.add({static_cast<std::int32_t>(points.size())});
    for (const PointDv point : points) record.add({point.x, point.y});
    write(record);
  }
  if (flags & noOutline || points.empty()) return;
  for (std::size_t i = 0; i < std::min(edges.size(), points.size() - 1); ++i) {
    if (edges[i]) drawLineDv(points[i], points[i + 1], 0);
  }
}

void KlZmfPainter::drawEllipseDv(const RectDv& rect, bool fill) {
  const bool filled = fill && isFilled();
  if (!filled && getLineAttributes().type == LineType::none) return;
  Record record = startShape("ELIP", rect);
  addFill(record, filled);
  addLine(record, visibleLineWidth());
  write(record);
}

void KlZmfPainter::drawMarkingOverlayDv(const RectDv& rect, int kind) {
  constexpr int frame = 2;
  constexpr std::int32_t growth = 50;
  constexpr std::int32_t red = 3;
  if (kind != frame) return;
  Record record =
      startShape("RECT", {rect.x1 - growth, rect.y1 - growth, rect.x2 + growth, rect.y2 + growth});
  addFill(record, false);
  record.add({LineStyle::solid, 100, colorValue(red)});
  write(record);
}

void KlZmfPainter::drawBitmap(std::u16string_view fileName, PointWd corner, SizeWd size) {
  constexpr std::size_t longestName = 255;
  Record record =
      startShape("PICT", {corner.x, corner.y, corner.x + size.width, corner.y + size.height});
  record.add({0, 0, 0});
  const std::string name = encodeText(fileName.substr(baseNameStart(fileName)));
  record.addText(name.size() > longestName ? "" : name);
  write(record);
}

// Texts

bool KlZmfPainter::encodesAll(std::u16string_view text) const {
  return graphicsSystem().getCodePage() == utf8CodePage ||
         std::ranges::all_of(text, [](char16_t unit) {
           return foundation::encode(foundation::CodePage::windows1252, unit).has_value();
         });
}

std::string KlZmfPainter::encodeText(std::u16string_view text) const {
  return graphicsSystem().getCodePage() == utf8CodePage
             ? foundation::toUtf8(text)
             : foundation::encode(foundation::CodePage::windows1252, text);
}

void KlZmfPainter::drawTextDv(std::u16string_view text, PointDv at, TextAnchor anchor) {
  if (text.empty()) return;
  if (getFont()->getAngle() == 0 && encodesAll(text)) {
    return writeText(text, at, getTextWidthWd(text), anchor);
  }
  const auto saved = saveAttributes();
  setFillAttributes({FillPattern::solid, getFont()->getColorIndex()});
  for (const std::vector<PointDv>& letter : letterShapes(text, *getFont(), at)) {
    drawPolygonDv(letter, noOutline, {});
  }
}

void KlZmfPainter::writeText(std::u16string_view text, PointDv at, std::int32_t width,
                             TextAnchor anchor) {
  constexpr std::size_t longestFaceName = 49;
  const KlFont& font = *getFont();
  const std::int32_t height = truncToInt32(std::ceil(font.getHeightDv()));
  switch (anchor.horizontal) {
    case TextAnchor::left:
      width += height / 4;
      break;
    case TextAnchor::center:
      width += height / 4;
      at.x -= height / 8;
      break;
    case TextAnchor::right:
      at.x -= height / 2;
      break;
  }
  const auto styleBit = [&font](std::int32_t bit) { return font.getStyle() & bit; };
  const std::string face = encodeText(font.getFaceName());
  Record record("TEXT");
  record.add({at.x == 0 ? 1 : at.x, at.y == 0 ? 1 : at.y, width, height, objectId_, objectKind_,
              reserved, reserved, font.getHeightWd() * 84 / 100, colorValue(font.getColorIndex()),
              placeCode(anchor), 0, 0, styleBit(KlFont::bold), styleBit(KlFont::italic),
              styleBit(KlFont::underline), reserved, 0});
  record.addText(face.size() > longestFaceName ? "" : face);
  record.addText(encodeText(text));
  record.add({0});
  write(record);
}

void KlZmfPainter::beginObjectRecord(int kind, std::u16string_view text, const RectDv& box) {
  if (kind != 0 && kind != 1) return;
  KlFont& font = *getFont();
  const double height = font.getHeightDv();
  const std::int32_t kindBefore = std::exchange(objectKind_, 99 - kind);
  font.setDeviceHeight(box.y2 - box.y1);
  if (!text.empty()) {
    writeText(text, {box.x1, box.y1}, box.x2 - box.x1, {TextAnchor::center, TextAnchor::middle});
  }
  font.setDeviceHeight(height);
  objectKind_ = kindBefore;
}

}  // namespace canvas
