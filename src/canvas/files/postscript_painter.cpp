/*
 * Turns drawing calls into the text of an EPS page and sends it to the file in pieces. Coordinates
 * pass through the page's direction and a scale on their way. Lines drawn as strokes, opaque
 * fills, texts and pictures are drawn at once and also handed to the underlay as repeatable calls,
 * so that they can be drawn again within a clip when a translucent area covers them. All this
 * state lives in output_, which beginDrawing makes and endDrawing gives up; without it the drawing
 * methods write nothing.
 */
#include "canvas/files/postscript_painter.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "canvas/figures/dashes.h"
#include "canvas/figures/fill_brush.h"
#include "canvas/files/file_canvases.h"
#include "canvas/files/page_direction.h"
#include "canvas/files/painted_file.h"
#include "canvas/files/postscript_text.h"
#include "canvas/graphics_system.h"
#include "canvas/pictures/bitmap.h"
#include "canvas/screen/device_geometry.h"
#include "foundation/core/error.h"
#include "foundation/core/guards.h"
#include "foundation/core/rounding.h"
#include "platform/graphics/cairo/cutting.h"
#include "platform/graphics/text/text_layout.h"
#include "platform/graphics/text/text_outline.h"
#include "platform/graphics/text/text_shaping.h"
#include "platform/graphics/underlay.h"

namespace canvas {
namespace {

using foundation::truncToInt32;

// From 1/100 mm to the 1/300 inch of the file.
constexpr double factor = 0.1928 * 0.035277777777777776 * (300.0 / 72) * (300.0 / 72);
// The size of a font, and the height above its base line, by the height of its lines.
constexpr double fontSize = 0.8;

// Lengths of dashes and gaps in units of the file. An empty answer means an unbroken line, and
// strokeOutline relies on that.
std::string dashesOf(int lineType, std::int32_t width) {
  switch (lineType) {
    case LineType::dotted:
      return "2 6";
    case LineType::dashed:
      return "10 10";
    case LineType::dashDot:
      return "10 6 2 6";
  }
  constexpr std::int32_t pixel = 3;  // of a screen: thin lines have dashes as long as there
  std::string dashes;
  const platform::Dashes pattern = numberedDashes(lineType);
  for (const int length : pattern.lengths()) {
    // Lengths 4 and 2 become "12 6" at width 1, since the width counts as at least 3, and "20 10"
    // at width 5.
    dashes += (dashes.empty() ? "" : " ") + std::to_string(length * std::max(width, pixel));
  }
  return dashes;
}

platform::RectF grown(const platform::RectF& box, double by) {
  return {box.x - by, box.y - by, box.width + 2 * by, box.height + 2 * by};
}

// The points must not be empty, as minmax needs at least one; the callers check that first.
RectDv boxOf(std::span<const PointDv> points) {
  const auto [left, right] = std::ranges::minmax(points, {}, &PointDv::x);
  const auto [low, high] = std::ranges::minmax(points, {}, &PointDv::y);
  return {left.x, low.y, right.x, high.y};
}

// What the fonts of printers have of a text, or what they lack. Both look alike where letters are
// neither joined nor reordered; such a text is of one piece.
struct Piece {
  std::u16string_view text;
  double start;
  bool hasLetters;
};
// Goes through the glyphs and starts a new piece where the fonts' coverage changes. If they lack
// just the third letter of "abcd", the pieces are "ab", "c" and "d". Joined or reordered text
// can't be divided by letters, so it stays whole and is drawn as outlines.
std::vector<Piece> piecesOf(std::u16string_view text, const platform::TextLayout& layout) {
  if (PostscriptText::hasLettersFor(text)) return {{text, 0, true}};
  if (layout.rightToLeft() || platform::needsShaping(text)) return {{text, 0, false}};
  std::vector<Piece> pieces;
  for (const platform::TextLayout::Glyph& glyph : layout.glyphs(layout.lines().front())) {
    const std::u16string_view rest = text.substr(glyph.character);
    const bool hasLetters = PostscriptText::hasLettersFor(rest.substr(0, 1));
    if (!pieces.empty()) {
      Piece& last = pieces.back();
      // A piece first reaches to the end of the text; the next glyph cuts off everything from
      // itself on.
      last.text.remove_suffix(rest.size());
      if (last.hasLetters == hasLetters) {
        // The last piece now ends exactly where the rest begins, so adding the lengths gives one
        // unbroken view of the same text.
        last.text = {last.text.data(), last.text.size() + rest.size()};
        continue;
      }
    }
    pieces.push_back({rest, glyph.x, hasLetters});
  }
  return pieces;
}

std::int32_t toPoints(std::int32_t length) { return truncToInt32(std::ceil(length * 72.0 / 2540)); }

}  // namespace

// What belongs to one drawing pass. The file is opened with it, and unless finish is reached,
// nothing appears under its name.
struct KlPostscriptPainter::Output {
  Output(const KlObject& painter, const foundation::KlString& fileName) : file(painter, fileName) {}

  PaintedFile file;
  PostscriptText page;

  PageDirection direction;

  // The direction works in world units, so it comes before the scale.
  double onPage(double x) const { return direction.across(x) * factor; }
  PostscriptText::Point onPage(PointDv point) const {
    return {truncToInt32(onPage(point.x)), truncToInt32(point.y * factor)};
  }
  // For the underlay, whose y grows downwards.
  platform::RectF boxOnPage(const RectDv& box) const {
    // On a mirrored page x1 lands to the right of x2, hence the sorting. The braces matter: this
    // form of minmax answers values, the one with two arguments would answer references to
    // temporaries.
    const auto [left, right] = std::minmax({onPage(box.x1), onPage(box.x2)});
    const auto [low, high] = std::minmax({box.y1 * factor, box.y2 * factor});
    return {left, -high, right - left, high - low};
  }

  platform::Underlay underlay;
  std::optional<platform::RectF> part;  // of the page, in which things are drawn once more
};

// The font set here is not yet adapted to the canvas; drawTextDv does that before it measures.
KlPostscriptPainter::KlPostscriptPainter(KlCanvas* canvas) : KlPainter(canvas) {
  KlPainter::setFont(new KlFont(canvas->getSystem(), 0, 10, u"Arial"));
}

// Defined here because unique_ptr needs the complete Output to delete it.
KlPostscriptPainter::~KlPostscriptPainter() noexcept = default;

// Drawing passes

int KlPostscriptPainter::beginDrawing() {
  // Drops what an abandoned pass has left, so that nothing can be drawn into it if the base class
  // refuses to begin.
  output_.reset();
  const int result = KlPainter::beginDrawing();
  if (result < 0) return result;
  const auto& canvas = dynamic_cast<const KlPostscriptCanvas&>(getCanvas());
  output_ = std::make_unique<Output>(*this, canvas.getFileName());
  const AreaDv area = canvas.getRectDv(KlCanvas::withoutBorders);
  // Must come before the direction is set: on a mirrored page starting at 0, the right edge would
  // otherwise become 0 and the page would have no width.
  output_->page.startPage(toPoints(area.right()), toPoints(area.bottom()),
                          output_->onPage(PointDv{area.right(), area.bottom()}));
  output_->direction = PageDirection::of(canvas);
  return result;
}

int KlPostscriptPainter::endDrawing() {
  const int result = KlPainter::endDrawing();
  // Taken out of the member first, so the pass is over whatever follows. After an error the output
  // is destroyed without finish, and no file appears.
  const std::unique_ptr<Output> output = std::move(output_);
  if (!output || getCanvas().getErrorCode() != 0) return result;
  output->page.endPage();
  output->file.write(output->page.takeText());
  output->file.finish();
  return result;
}

// Attributes

void KlPostscriptPainter::setFont(KlFont* font) {
  if (!font)
    foundation::fail(Result::noFont, this, "KlPostscriptPainter::setFont: newFont == KL_NIL");
  font->adaptToCanvas(getCanvas());
  KlPainter::setFont(font);
}

KlColor KlPostscriptPainter::getColor(std::int32_t index) const {
  // Negative indexes go to the general colours, the others to the print colours, with black where
  // there is none.
  return index < 0 ? graphicsSystem().getColorAtIndex(index)
                   : graphicsSystem().getPrintColorAtIndex(index).value_or(KlColor(0, 0, 0));
}

// Lines, fills and texts all pass through here, which makes it the place to hand the collected
// text to the file once it exceeds 1 MiB. The underlay then decides which colour is shown for this
// one on the colour below.
void KlPostscriptPainter::useColor(KlColor color, KlColor below) {
  constexpr std::size_t piece = 1 << 20;
  if (output_->page.waitingBytes() > piece) output_->file.write(output_->page.takeText());
  output_->page.setColor(
      KlColor(output_->underlay.shown(color.getARGBValue(), below.getARGBValue())));
}

// Also sets colour, width and dashes on the page, so it has to be called before the path is
// stroked, and again at each repetition.
bool KlPostscriptPainter::useLine() {
  const KlLineAttributes& line = getLineAttributes();
  if (!output_ || line.type == LineType::none) return false;
  const KlColor color = getColor(line.color);
  if (color.alpha() == 0) return false;
  useColor(color);
  output_->page.setLine(lineWidth(), dashesOf(line.type, lineWidth()));
  return true;
}

std::int32_t KlPostscriptPainter::lineWidth() const {
  const std::int32_t width = getLineAttributes().width;
  // Widths up to 4 are taken as units of the file, larger ones are scaled: 3 stays 3, 100 becomes
  // 11.
  return width <= 4 ? width : truncToInt32(width * factor);
}

std::function<void()> KlPostscriptPainter::repeatable(std::function<void()> draw) {
  // The underlay may call this much later, when other attributes and another direction are set.
  // Both are therefore kept from now, put in place for the call and restored afterwards. Fill
  // colours need no such care, as fill has already worked them out.
  return
      [this, draw = std::move(draw), line = getLineAttributes(), direction = output_->direction] {
        const SavedAttributes saved = saveAttributes();
        const foundation::Restore onPage(output_->direction, direction);
        setLineAttributes(line);
        draw();
      };
}

// What is passed in may run several times, so it must own copies of its data and set its own
// colours.
std::function<void()> KlPostscriptPainter::drawn(std::function<void()> draw) {
  draw();
  return repeatable(std::move(draw));
}

void KlPostscriptPainter::drawStroke(const RectDv& box, std::function<void()> draw) {
  // The first drawing happens here, while the arguments are made; the underlay gets the box and
  // the means to repeat it.
  if (output_) output_->underlay.addLine(output_->boxOnPage(box), drawn(std::move(draw)));
}

// The shape is in world units and tells the underlay which parts of the box are covered; addShape
// writes the path itself. An opaque fill is drawn at once and remembered, a translucent one is
// left to the underlay, and one with alpha 0 is dropped.
void KlPostscriptPainter::fill(const RectDv& box, const platform::Path& shape,
                               std::function<void()> addShape) {
  if (!output_) return;
  // The file has no patterns.
  const platform::Argb color =
      meanColor(brushOf(getFillAttributes(), {}, graphicsSystem(),
                        [this](std::int32_t index) { return getColor(index).getARGBValue(); }));
  platform::Underlay::Area area{output_->boxOnPage(box), color};
  // For plain rectangles the shape is empty, no parts are added and the box stands for itself.
  for (const platform::RectF& part : platform::partsOf(flattened(shape))) {
    area.parts.push_back(
        output_->boxOnPage({truncToInt32(part.x), truncToInt32(part.y), truncToInt32(part.right()),
                            truncToInt32(part.bottom())}));
  }
  const auto fillOn = [this, color,
                       addShape = repeatable(std::move(addShape))](platform::Argb below) {
    // moveTo and lineTo leave lines on the page that are not yet stroked. They have to be finished
    // before the colour changes and before the fill's path begins.
    output_->page.finishLines();
    useColor(KlColor(color), KlColor(below));
    addShape();
    output_->page.fillPath();
  };
  if (platform::alphaOf(color) == 255) {
    const auto draw = [fillOn] { fillOn(platform::Underlay::paper); };
    draw();
    output_->underlay.addArea(area, draw);
  } else if (platform::alphaOf(color) != 0) {
    // fillOn takes the colour below as its argument, so the underlay can fill different parts of
    // the area with different results.
    output_->underlay.cover(area, fillOn, within());
  }
}

std::function<void(const platform::RectF&, const std::function<void()>&)>
KlPostscriptPainter::within() {
  return [this](const platform::RectF& part, const std::function<void()>& draw) {
    // Turns a box of the underlay back to the file, where y grows upwards: y −30 with height 20
    // has its bottom at −10, so the clip starts at 10 and ends at 30.
    const platform::RectF box{part.x, -part.bottom(), part.width, part.height};
    // While this is set, addArea and strokeOutline leave out what lies far outside the clip.
    const foundation::Restore only(output_->part, box);
    output_->page.startClip(box.x, box.y, box.width, box.height);
    draw();
    output_->page.endClip();
  };
}

// Shapes

void KlPostscriptPainter::moveTo(PointDv point) {
  // Adds to the page's path without stroking it. The underlay learns nothing of lines drawn by
  // moveTo and lineTo alone; drawLineDv goes through drawStroke for that.
  if (useLine()) output_->page.moveTo(output_->onPage(point));
}

void KlPostscriptPainter::lineTo(PointDv point) {
  if (useLine()) output_->page.lineTo(output_->onPage(point));
}

void KlPostscriptPainter::drawLineDv(PointDv from, PointDv to, unsigned) {
  // The corners of the box may be in any order, since boxOnPage sorts them.
  drawStroke({from.x, from.y, to.x, to.y}, [this, from, to] {
    moveTo(from);
    lineTo(to);
  });
}

std::vector<platform::PointF> KlPostscriptPainter::onPage(std::span<const PointDv> points) const {
  std::vector<platform::PointF> result;
  for (const PointDv point : points) {
    // Uses the same whole units as single points do, so that shapes and lines with common corners
    // meet.
    const auto [x, y] = output_->onPage(point);
    result.push_back({1.0 * x, 1.0 * y});
  }
  return result;
}

void KlPostscriptPainter::addPath(std::span<const platform::PointF> points) {
  // Cutting can leave fractions, while uncut points are whole already and stay as they are.
  const auto rounded = [](platform::PointF point) {
    return PostscriptText::Point{std::int32_t(std::lround(point.x)),
                                 std::int32_t(std::lround(point.y))};
  };
  // A polygon may have been cut away completely.
  if (points.empty()) return;
  output_->page.moveTo(rounded(points.front()));
  for (const platform::PointF point : points.subspan(1)) output_->page.lineTo(rounded(point));
}

void KlPostscriptPainter::addArea(std::span<const PointDv> points) {
  std::vector<platform::PointF> area = onPage(points);
  // The margin of 1 keeps the edges made by cutting outside the clip, even after rounding.
  if (output_->part) area = cutPolygon(std::move(area), grown(*output_->part, 1));
  addPath(area);
}

void KlPostscriptPainter::strokeOutline(std::span<const PointDv> points) {
  const std::vector<platform::PointF> line = onPage(points);
  std::vector<platform::LinePiece> pieces{{line, 0}};
  const std::int32_t width = lineWidth();
  // Dashed lines are not cut, because their pattern would start afresh at the cut and no longer
  // match the first drawing.
  if (output_->part && dashesOf(getLineAttributes().type, width).empty()) {
    // The margin includes the width, as a line running just outside the part still reaches into
    // it.
    pieces = cutLine(line, grown(*output_->part, width + 1));
  }
  for (const platform::LinePiece& piece : pieces) {
    addPath(piece.points);
    // Closing joins the last corner properly. A piece that was cut must stay open, or a line would
    // run straight between its ends.
    if (piece.points == line && line.front() == line.back()) output_->page.closePath();
  }
  if (!pieces.empty()) output_->page.strokePath();
}

void KlPostscriptPainter::drawOutline(std::span<const PointDv> points) {
  if (points.size() < 2) return;
  // The points are copied, since the repetition can outlive the caller's array.
  drawStroke(boxOf(points), [this, points = std::vector(points.begin(), points.end())] {
    if (useLine()) strokeOutline(points);
  });
}

void KlPostscriptPainter::drawFillSimpleRectDv(const RectDv& rect, std::uint32_t flags) {
  // y grows upwards and y1 is the upper edge, so an inset lowers y1 and raises y2: from 200 and 0
  // an inset of 1 makes 199 and 1. The fill is inset by 1, the outline lies on the edge itself.
  const auto corners = [rect](int inset) {
    const std::int32_t left = rect.x1 + inset;
    const std::int32_t right = rect.x2 - inset;
    const std::int32_t top = rect.y1 - inset;
    const std::int32_t bottom = rect.y2 + inset;
    return std::array<PointDv, 5>{
        {{left, top}, {left, bottom}, {right, bottom}, {right, top}, {left, top}}};
  };
  if (!(flags & noFill)) fill(rect, {}, [this, corners] { addArea(corners(1)); });
  if (flags & allEdges) drawOutline(corners(0));
}

void KlPostscriptPainter::drawPolygonDv(std::span<const PointDv> points, std::uint32_t flags,
                                        std::span<const bool> edges) {
  if (points.empty()) return;
  if (!(flags & openPolyline)) {
    platform::Path shape;
    shape.addPolygon(toPointsF(points));
    fill(boxOf(points), shape,
         [this, points = std::vector(points.begin(), points.end())] { addArea(points); });
  }
  if (flags & noOutline) return;
  if (edges.empty()) {
    drawOutline(points);
    return;
  }
  // Edge i runs from point i to the next one, so the last point starts none; a closed shape has to
  // repeat its first point. The subtraction can't wrap, as empty points have returned above.
  for (std::size_t i = 0; i < std::min(edges.size(), points.size() - 1); ++i) {
    if (edges[i]) drawLineDv(points[i], points[i + 1], 0);
  }
}

void KlPostscriptPainter::drawEllipseDv(const RectDv& rect, bool isFilled) {
  // Converted to double before subtracting, so that distant edges can't overflow.
  const double radiusX = std::abs(double(rect.x2) - rect.x1) / 2 * factor;
  const double radiusY = std::abs(double(rect.y2) - rect.y1) / 2 * factor;
  constexpr double smallest = 0.0005;  // below it, the file would say 0
  if (radiusX < smallest || radiusY < smallest) return;
  // The centre is put on the page when this runs, not now, so a repetition uses the direction that
  // repeatable restores.
  const auto addEllipse = [=, this] {
    output_->page.addEllipse(output_->onPage((double(rect.x1) + rect.x2) / 2),
                             (double(rect.y1) + rect.y2) / 2 * factor, radiusX, radiusY);
  };
  platform::Path shape;
  shape.addEllipse(toRectF(rect));
  if (isFilled) fill(rect, shape, addEllipse);
  // The outline is recorded apart from the fill and needs its own path, because filling has used
  // up the first one.
  drawStroke(rect, [this, addEllipse] {
    if (!useLine()) return;
    addEllipse();
    output_->page.strokePath();
  });
}

// Texts and pictures

void KlPostscriptPainter::drawReadable(const RectDv& area, const std::function<void()>& draw) {
  if (!output_) return draw();
  // Keeps the area in its place but lets it run from left to right. On a mirrored page from 0 to
  // 1000, the area from 100 to 300 lies between 900 and 700; turned back, the start is 1000 − 100
  // − 300 = 600, and the same edges land on 700 and 900.
  const foundation::Restore direction(output_->direction, output_->direction.turnedBack(area));
  draw();
}

void KlPostscriptPainter::drawTextDv(std::u16string_view text, PointDv at, TextAnchor anchor) {
  KlFont& font = *getFont();
  const KlColor color = getColor(font.getColorIndex());
  if (!output_ || text.empty() || color.alpha() == 0) return;
  font.adaptToCanvas(getCanvas());
  // The height of a line in world units. With 500 the font gets at most 500 × 0.8 × 0.118,
  // truncated to 47 units of the file, and never less than 1.
  const double height = std::ceil(font.getHeightDv());
  platform::Font shape = font.fontDv();
  // As the page has it; fonts with much room between their lines are smaller.
  shape.size = std::max(1, truncToInt32(std::min(height * fontSize, shape.size) * factor));
  const int angle = font.getAngle();
  const double radians = angle * std::numbers::pi / 180;
  const platform::TextFormat format = platform::fromLeft(getCanvas().isRightToLeft());
  // Laid out in units of the file, with the base line at y = 0, so that glyphs, outlines and bars
  // can all be placed from a point on the base line.
  const platform::TextLayout layout(text, shape, {0, -shape.ascent(), 0, 0}, format);
  const double width = layout.bounds().width / factor;
  // From the given point to the opposite corner of the turned text: along its width, then down by
  // its height. At 0 degrees this is (width, −height), at 90 degrees (height, width).
  const PointDv size{truncToInt32(width * std::cos(radians) + height * std::sin(radians)),
                     truncToInt32(width * std::sin(radians) - height * std::cos(radians))};
  const RectDv box{at.x, at.y, at.x + size.x, at.y + size.y};
  // Calls itself once more with the direction turned back; its way is then 1, so it goes no
  // deeper.
  if (output_->direction.way != 1) {
    return drawReadable(box, [&] { drawTextDv(text, at, anchor); });
  }
  const double down = height * fontSize;  // to the base line
  // The given point is at the top of the line, and the base line lies 0.8 of the height below it,
  // turned with the text: at 90 degrees, below means to the right.
  const PostscriptText::Point start =
      output_->onPage(PointDv{truncToInt32(at.x + down * std::sin(radians)),
                              truncToInt32(at.y - down * std::cos(radians))});
  // Keeps its own copy of the text, because the caller's view may be gone when it is repeated.
  const auto draw = [this, text = std::u16string(text), layout, color, start, angle, radians,
                     format, face = mapFaceName(font.getFaceName()), style = font.getStyle()] {
    PostscriptText& page = output_->page;
    useColor(color);
    for (const Piece& piece : piecesOf(text, layout)) {
      // The start of a piece is already in units of the file and needs turning but no scaling.
      const PostscriptText::Point at{start.x + truncToInt32(piece.start * std::cos(radians)),
                                     start.y + truncToInt32(piece.start * std::sin(radians))};
      if (piece.hasLetters) {
        page.setFont(face, style, truncToInt32(layout.font().size));
        page.showText(platform::lettersFromLeft(piece.text, layout.rightToLeft()), at, angle);
      } else {
        const platform::Font& shape = layout.font();
        // Letters that the fonts lack are filled as outlines, laid out with the same ascent so
        // that they share the base line of their neighbours.
        page.fillShape(platform::outlineOf({piece.text, shape, {0, -shape.ascent(), 0, 0}, format}),
                       at, angle);
      }
    }
    // The bars belong to the whole layout, so they are placed from its start and not from that of
    // a piece.
    if (layout.bars().empty()) return;
    platform::Path bars;
    for (const platform::RectF& bar : layout.bars()) bars.addRectangle(bar);
    page.fillShape(bars, start, angle);
  };
  output_->underlay.addDetail(output_->boxOnPage(box), drawn(draw));
}

void KlPostscriptPainter::drawBitmap(const KlBitmap& bitmap, const AreaDv& target) {
  if (!output_ || bitmap.empty() || target.width < 1 || target.height < 1) return;
  const RectDv box{target.x, target.y, target.right(), target.bottom()};
  // Pictures are not mirrored either, they just move to the mirrored place.
  drawReadable(box, [&] {
    const platform::RectF place = output_->boxOnPage(box);
    // The image is worked out once, from what lies beneath at this moment, and kept for
    // repetitions; shown is asked anew at each drawing.
    const auto draw = [this, target, image = output_->underlay.onGround(bitmap, place)] {
      output_->page.showImage(output_->underlay.shown(image),
                              output_->onPage(PointDv{target.x, target.y}), target.width * factor,
                              target.height * factor);
    };
    output_->underlay.addPicture(bitmap, place, drawn(draw), within());
  });
}

}  // namespace canvas
