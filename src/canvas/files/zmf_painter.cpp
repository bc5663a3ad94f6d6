/*
 * Turns drawing calls into tagged records of big-endian words and writes them through gzip into a
 * file. beginDrawing() opens the output and writes the head, the drawing methods add records and
 * endDrawing() closes it; without an output_ nothing is written. Coordinates go through onPage(),
 * which turns x to the direction of the page, and colours through the underlay, as the records
 * hold no transparency. Fills, lines, pictures and texts are also handed to the underlay as
 * closures, which can write them again, limited to output_->part, where a translucent fill covers
 * them.
 */
#include "canvas/files/zmf_painter.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <initializer_list>
#include <optional>
#include <string>
#include <utility>

#include "canvas/figures/fill_brush.h"
#include "canvas/figures/letter_shapes.h"
#include "canvas/figures/polygon.h"
#include "canvas/files/file_canvases.h"
#include "canvas/files/file_name.h"
#include "canvas/files/page_direction.h"
#include "canvas/files/painted_file.h"
#include "canvas/graphics_system.h"
#include "canvas/screen/device_geometry.h"
#include "foundation/archive/gzip_stream.h"
#include "foundation/core/code_page.h"
#include "foundation/core/error.h"
#include "foundation/core/format_number.h"
#include "foundation/core/guards.h"
#include "foundation/core/rounding.h"
#include "platform/graphics/underlay.h"

namespace canvas {
namespace {

using foundation::truncToInt32;

constexpr std::int32_t reserved = 0x52535644;  // "RSVD"
constexpr std::int32_t white = 0xFFFFFF;
// Codes below it are hatches; fillTranslucent() tells them apart by that.
constexpr std::int32_t solidFill = 19;
constexpr std::int32_t utf8CodePage = 65001;

// What viewers know the fill patterns by. Gradients become their first colour.
std::int32_t fillCode(int pattern) {
  constexpr std::array hatches{4, 3, 2, 1, 6, 5};  // patterns 2 to 7
  constexpr std::int32_t solidSecondColor = 20;
  // Pattern 2 takes the first entry and becomes 4, pattern 7 the last and becomes 5. Whatever is
  // not listed, gradients too, ends as solid.
  if (pattern >= FillPattern::vertical && pattern <= FillPattern::diagonalCross) {
    return hatches[static_cast<std::size_t>(pattern - FillPattern::vertical)];
  }
  return pattern == FillPattern::solidSecondColor ? solidSecondColor : solidFill;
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
      // A line of unset type and one pixel gets width 0, while a solid one gets 25, and either
      // gets 50 for two pixels.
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
      // Other types go out under their own number, with the width not converted.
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
  // Bottom left is 1, the middle 3 * 1 + 1 + 1 = 5 and top right 9. An unknown anchor counts as
  // bottom left.
  return column < 0 || row < 0 ? 1 : 3 * row + column + 1;
}

std::int32_t rgbOf(platform::Argb color) { return static_cast<std::int32_t>(color & 0xFFFFFF); }

RectDv boxAround(PointDv a, PointDv b) {
  return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}

RectDv commonPart(const RectDv& a, const RectDv& b) {
  return {std::max(a.x1, b.x1), std::max(a.y1, b.y1), std::min(a.x2, b.x2), std::min(a.y2, b.y2)};
}

}  // namespace

// A row of big-endian words: a tag, the length in bytes, the content, and an end mark.
class KlZmfPainter::Record {
 public:
  // The 0 keeps room for the length, which finish() puts at byte 4, so the tag has to have four
  // characters.
  explicit Record(const char* tag) : bytes_(tag) { add({0}); }

  void add(std::initializer_list<std::int32_t> words) {
    for (const std::int32_t word : words) {
      for (int shift = 24; shift >= 0; shift -= 8) bytes_ += static_cast<char>(word >> shift);
    }
  }
  void addPoints(std::span<const PointDv> points) {
    add({static_cast<std::int32_t>(points.size())});
    for (const PointDv point : points) add({point.x, point.y});
  }
  // The length, and the bytes up to a whole number of words.
  void addText(std::string_view text) {
    add({static_cast<std::int32_t>(text.size())});
    bytes_ += text;
    // Five bytes of text are followed by three zeros, while the length before them still says 5.
    bytes_.resize((bytes_.size() + 3) / 4 * 4);
  }
  // To be called once for a record, as each call adds an end mark. The length counts the whole
  // record: an EPIC without content has 4 + 4 + 4 = 12 bytes.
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

  // Declared before gzip, so that it exists as long as gzip does, which writes to it. The callback
  // holds a pointer to the Output, so that must stay where it was made.
  PaintedFile file;
  foundation::GzipWriter gzip;
  PageDirection direction;
  platform::Underlay underlay;
  std::optional<RectDv> part;  // within which things are drawn once more
};

KlZmfPainter::KlZmfPainter(KlCanvas* canvas) : KlPainter(canvas) {
  KlPainter::setFont(new KlFont(canvas->getSystem(), 0, 10, u"Arial"));
}

// Defined here, where Output is complete, as its unique_ptr needs that.
KlZmfPainter::~KlZmfPainter() noexcept = default;

// Drawing passes

int KlZmfPainter::beginDrawing() {
  output_.reset();
  const int result = KlPainter::beginDrawing();
  foundation::KlString name = dynamic_cast<const KlZmfCanvas&>(getCanvas()).getFileName();
  if (result < 0 || name.isEmpty()) return result;
  // Later passes get files of their own: the second one of chart.zmf is named chart002. The search
  // starts behind the directories, so that a dot in them doesn't count.
  if (++passes_ > 1) {
    const std::u16string_view path = name;
    name = name.left(static_cast<int>(path.find(u'.', baseNameStart(path))));
    name.appendLong(passes_, "%03ld");
  }
  output_ = std::make_unique<Output>(*this, name);
  // Needed before writeHead(), whose panes are already turned by it.
  output_->direction = PageDirection::of(getCanvas());
  writeHead();
  return result;
}

int KlZmfPainter::endDrawing() {
  const int result = KlPainter::endDrawing();
  Record end("EPIC");
  write(end);
  // Taken out first, so that the pass is over in any case; after an error the file isn't finished.
  const std::unique_ptr<Output> output = std::move(output_);
  if (!output || getCanvas().getErrorCode() != 0) return result;
  // The order matters: gzip may still pass its last bytes on to the file.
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
  // Without dividing lines there is one pane for the whole area. Otherwise that one is followed by
  // two panes for each row and by the strip from y5 on, which makes 6 panes for two rows and 8 for
  // three.
  const int rows = x1 <= 0 && y2 - y1 <= 0 ? 1 : y4 - y3 > 0 ? 3 : 2;
  Record tiles("TILE");
  tiles.add({rows, objectKind_, reserved, reserved});
  write(tiles);

  std::int32_t number = 0;
  const auto writePane = [&](const AreaDv& pane) {
    Record record("PANE");
    // The edge that is on the left after turning, which may have been the right one.
    const std::int32_t left = onPage(RectDv{pane.x, 0, pane.right(), 0}).x1;
    record.add({left, pane.y, pane.width, pane.height, number++, objectKind_, reserved, reserved});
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

KlColor KlZmfPainter::colorAt(std::int32_t index) const {
  return index == Color::standard ? KlColor(255, 255, 255)
                                  : graphicsSystem().getColorAtIndex(index);
}

std::int32_t KlZmfPainter::colorValue(std::int32_t index) const {
  // Worked out anew on each call and by the underlay, so there must be an output.
  return rgbOf(output_->underlay.shown(colorAt(index).getARGBValue()));
}

bool KlZmfPainter::isFilled() const {
  const KlFillAttributes& fill = getFillAttributes();
  const std::int32_t color =
      fill.pattern == FillPattern::solidSecondColor ? fill.color2 : fill.color1;
  // Only opaque colours count, as a translucent fill is the work of fillTranslucent().
  return color != Color::none && graphicsSystem().getColorAtIndex(color).alpha() == 255;
}

void KlZmfPainter::addFill(Record& record, bool filled) const {
  const KlFillAttributes& fill = getFillAttributes();
  // Two colours follow the code: a hatch names color1 and color2, a solid fill color1 twice, and a
  // fill with the second colour, or none at all, color2 twice.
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

PointDv KlZmfPainter::onPage(PointDv point) const {
  return {truncToInt32(output_->direction.across(point.x)), point.y};
}

RectDv KlZmfPainter::onPage(const RectDv& box) const {
  const PointDv first = onPage(PointDv{box.x1, box.y1}), second = onPage(PointDv{box.x2, box.y2});
  // When the page is turned, the right edge comes out on the left, so the ends change places to
  // keep x1 the smaller one.
  return output_->direction.way == 1 ? RectDv{first.x, first.y, second.x, second.y}
                                     : RectDv{second.x, first.y, first.x, second.y};
}

void KlZmfPainter::drawReadable(const RectDv& area, const std::function<void()>& draw) {
  if (!output_) return;
  // The direction is changed for this area only while draw runs, so that letters in it aren't
  // mirrored; then the guard restores it.
  const foundation::Restore direction(output_->direction, output_->direction.turnedBack(area));
  draw();
}

// Returns true when the fill is done, and false when the caller still has to deal with it in the
// shape's own record. That is so for opaque colours, which are only noted in the underlay here,
// and for fully transparent ones, which aren't noted at all.
bool KlZmfPainter::fillTranslucent(const char* tag, const RectDv& box,
                                   std::vector<PointDv> points) {
  const KlFillAttributes& fill = getFillAttributes();
  const platform::Brush brush = brushOf(fill, {}, graphicsSystem(), [this](std::int32_t index) {
    return colorAt(index).getARGBValue();
  });
  const std::int32_t code = fillCode(fill.pattern);
  const bool isHatch = code < solidFill;
  platform::Argb color = meanColor(brush);
  if (platform::alphaOf(color) == 0) return false;
  const bool isOpaque = platform::alphaOf(color) == 255;
  // As the record of an opaque shape says.
  if (isOpaque && code == solidFill) color = colorAt(fill.color1).getARGBValue();
  const platform::Hatch hatch =
      isHatch ? std::get<platform::Hatch>(brush) : platform::Hatch{0, color, color};

  const bool isBox = tag == std::string_view("RECT");
  platform::Path shape;
  if (!isBox) points.empty() ? shape.addEllipse(toRectF(box)) : shape.addPolygon(toPointsF(points));
  const platform::Underlay::Area area{toRectF(box), color, platform::partsOf(flattened(shape)),
                                      !isHatch};
  // May run after this method has returned, for the whole shape or a part of it, each time with
  // the colour that lies below. So it holds copies and no references to locals.
  const auto fillOn = [this, tag, isBox, box, code, hatch,
                       points = std::move(points)](platform::Argb below) {
    const RectDv part = output_->part ? commonPart(*output_->part, box) : box;
    const std::vector<PointDv> corners = part == box ? points : cutPolygon(points, part);
    if (part != box && !isBox && corners.size() < 3) return;  // also an ellipse: it can't be cut
    Record record = startShape(tag, part);
    const std::int32_t first = rgbOf(output_->underlay.shown(hatch.foreground, below));
    const std::int32_t second = rgbOf(output_->underlay.shown(hatch.background, below));
    // No outline here: the caller writes that in a record of its own.
    record.add({code, -2, first, second, 0, LineType::none, first});
    if (!corners.empty()) record.addPoints(corners);
    write(record);
  };
  if (isOpaque) {
    output_->underlay.addArea(area, [fillOn] { fillOn(platform::Underlay::paper); });
    return false;
  }
  output_->underlay.cover(area, fillOn, [this](const platform::RectF& window, const auto& draw) {
    const platform::Rect whole = platform::nearest(window);
    const RectDv part{whole.x, whole.y, whole.right() - 1, whole.bottom() - 1};
    // Whatever is drawn again is limited to the window until the guard puts the old part back.
    const foundation::Restore only(output_->part, part);
    draw();
  });
  return true;
}

void KlZmfPainter::drawLineDv(PointDv from, PointDv to, unsigned) {
  if (!output_) return;
  // The attributes are copied, as the painter may have others by the time the line is drawn again.
  const auto draw = [this, line = getLineAttributes(), from = onPage(from), to = onPage(to)] {
    writeLine(line, from, to);
  };
  draw();
  output_->underlay.addLine(toRectF(onPage(boxAround(from, to))), draw);
}

void KlZmfPainter::writeLine(const KlLineAttributes& line, PointDv from, PointDv to) {
  if (const std::optional<RectDv>& part = output_->part) {
    const auto cut = [&part](PointDv point) {
      return PointDv{std::clamp(point.x, part->x1, part->x2),
                     std::clamp(point.y, part->y1, part->y2)};
    };
    const bool isSlanted = from.x != to.x && from.y != to.y;
    // Clamping the ends would change the slope of a slanted line, so it is left out unless it lies
    // wholly within the part. A level line from x = 0 to 100 in a part from 20 to 60 is cut to 20
    // to 60.
    if (isSlanted && (cut(from) != from || cut(to) != to)) return;
    from = cut(from);
    to = cut(to);
  }
  const LineStyle style = lineStyle(line);
  Record record = startShape("LINE", boxAround(from, to));
  record.add({colorValue(line.color), style.width, style.code, from.x, from.y, to.x, to.y});
  write(record);
}

void KlZmfPainter::drawFillSimpleRectDv(const RectDv& rect, std::uint32_t flags) {
  if (!output_) return;
  const RectDv box = onPage(rect);
  // From here on, filled means that the fill is still to be written. With noFill the underlay
  // hears nothing of the shape.
  const bool filled = !(flags & noFill) && !fillTranslucent("RECT", box);
  const KlLineAttributes& line = getLineAttributes();
  const bool outlined = flags & allEdges && line.type != LineType::none;
  if (!outlined && !(filled && isFilled())) return;
  Record record = startShape("RECT", box);
  addFill(record, filled);
  // One edge flag is enough for the whole outline, as the record has a single width for it.
  addLine(record, flags & allEdges ? line.width : 0);
  write(record);
}

void KlZmfPainter::drawPolygonDv(std::span<const PointDv> points, std::uint32_t flags,
                                 std::span<const bool> edges) {
  if (!output_) return;
  // Inside out, so that the first point sets all four sides.
  RectDv box{9999999, 9999999, -9999999, -9999999};
  std::vector<PointDv> corners;
  for (const PointDv given : points) {
    const PointDv point = corners.emplace_back(onPage(given));
    box = {std::min(box.x1, point.x), std::min(box.y1, point.y), std::max(box.x2, point.x),
           std::max(box.y2, point.y)};
  }
  // With edges given, the polygon gets no outline of its own; they follow below as single lines.
  const bool outlined = !(flags & noOutline) && edges.empty();
  const bool filled =
      !(flags & openPolyline) && !points.empty() && !fillTranslucent("POLY", box, corners);
  if (filled || outlined) {
    Record record = startShape("POLY", box);
    addFill(record, filled);
    addLine(record, outlined ? visibleLineWidth() : 0);
    record.addPoints(corners);
    write(record);
  }
  if (flags & noOutline || points.empty()) return;
  // Four points have at most three edges here, as the last one isn't joined to the first. The
  // subtraction needs the test above: without points it would wrap around to a huge count.
  for (std::size_t i = 0; i < std::min(edges.size(), points.size() - 1); ++i) {
    // The points as they were given, since drawLineDv() turns them itself.
    if (edges[i]) drawLineDv(points[i], points[i + 1], 0);
  }
}

void KlZmfPainter::drawEllipseDv(const RectDv& rect, bool fill) {
  if (!output_) return;
  const RectDv box = onPage(rect);
  // Includes isFilled(), so that an ellipse with neither an opaque fill nor a line writes no empty
  // record.
  const bool filled = fill && !fillTranslucent("ELIP", box) && isFilled();
  if (!filled && getLineAttributes().type == LineType::none) return;
  Record record = startShape("ELIP", box);
  addFill(record, filled);
  addLine(record, visibleLineWidth());
  write(record);
}

void KlZmfPainter::drawMarkingOverlayDv(const RectDv& rect, int kind) {
  constexpr int frame = 2;
  constexpr std::int32_t growth = 50;
  constexpr std::int32_t red = 3;
  if (kind != frame || !output_) return;
  // The frame stands 50 units outside the box on each side. It isn't handed to the underlay.
  const RectDv box = onPage(rect);
  Record record =
      startShape("RECT", {box.x1 - growth, box.y1 - growth, box.x2 + growth, box.y2 + growth});
  addFill(record, false);
  record.add({LineStyle::solid, 100, colorValue(red)});
  write(record);
}

void KlZmfPainter::drawBitmap(std::u16string_view fileName, PointWd corner, SizeWd size) {
  if (!output_) return;
  constexpr std::size_t longestName = 255;
  const RectDv box =
      onPage(RectDv{corner.x, corner.y, corner.x + size.width, corner.y + size.height});
  Record record = startShape("PICT", box);
  record.add({0, 0, 0});
  // Only the name without its directories is written, not the picture. A name of more than 255
  // encoded bytes is left empty.
  const std::string name = encodeText(fileName.substr(baseNameStart(fileName)));
  record.addText(name.size() > longestName ? "" : name);
  writeDetail(box, std::move(record));
}

void KlZmfPainter::writeDetail(const RectDv& box, Record record) {
  const auto draw = [this, box, record] {
    // Pictures and texts aren't cut, so they are repeated only when they lie wholly within the
    // part.
    if (output_->part && commonPart(*output_->part, box) != box) return;
    // write() finishes the record it gets, so the kept one must stay unfinished for the next time.
    Record again = record;
    write(again);
  };
  draw();
  output_->underlay.addDetail(toRectF(box), draw);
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
  if (text.empty() || !output_) return;
  // Texts that are turned, or have letters outside the code page, become filled polygons; only the
  // others are written as text.
  if (getFont()->getAngle() == 0 && encodesAll(text)) {
    return writeText(text, at, getTextWidthWd(text), anchor);
  }
  const auto saved = saveAttributes();
  setFillAttributes({FillPattern::solid, getFont()->getColorIndex()});
  const std::vector<std::vector<PointDv>> letters =
      letterShapes(text, *getFont(), at, getCanvas().isRightToLeft());
  RectDv box{at.x, at.y, at.x, at.y};
  for (const std::vector<PointDv>& letter : letters) {
    const auto [left, right] = std::ranges::minmax(letter, {}, &PointDv::x);
    box = {std::min(box.x1, left.x), at.y, std::max(box.x2, right.x), at.y};
  }
  drawReadable(box, [&] {
    for (const std::vector<PointDv>& letter : letters) drawPolygonDv(letter, noOutline, {});
  });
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
      // Grows to both sides: a text 100 wide at x = 200 with a height of 40 becomes 110 wide at
      // 195, and its middle stays at 250.
      width += height / 4;
      at.x -= height / 8;
      break;
    case TextAnchor::right:
      at.x -= height / 2;
      break;
  }
  const auto styleBit = [&font](std::int32_t bit) { return font.getStyle() & bit; };
  const std::string face = encodeText(font.getFaceName());
  const RectDv box = onPage(RectDv{at.x, at.y, at.x + width, at.y + height});
  Record record("TEXT");
  record.add({box.x1 == 0 ? 1 : box.x1, box.y1 == 0 ? 1 : box.y1, width, height, objectId_,
              objectKind_, reserved, reserved, font.getHeightWd() * 84 / 100,
              colorValue(font.getColorIndex()), placeCode(anchor), 0, 0, styleBit(KlFont::bold),
              styleBit(KlFont::italic), styleBit(KlFont::underline), reserved, 0});
  record.addText(face.size() > longestFaceName ? "" : face);
  record.addText(encodeText(text));
  record.add({0});
  writeDetail(box, std::move(record));
}

void KlZmfPainter::beginObjectRecord(int kind, std::u16string_view text, const RectDv& box) {
  if ((kind != 0 && kind != 1) || !output_) return;
  KlFont& font = *getFont();
  const double height = font.getHeightDv();
  // Kind 0 is marked as 99 and kind 1 as 98, for this text only.
  const std::int32_t kindBefore = std::exchange(objectKind_, 99 - kind);
  // The text gets the height of the box. It is the painter's current font that changes, so its
  // height has to be put back below.
  font.setDeviceHeight(box.y2 - box.y1);
  if (!text.empty()) {
    writeText(text, {box.x1, box.y1}, box.x2 - box.x1, {TextAnchor::center, TextAnchor::middle});
  }
  font.setDeviceHeight(height);
  objectKind_ = kindBefore;
}

}  // namespace canvas
