#include "canvas/files/postscript_painter.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <string>
#include <string_view>
#include <utility>

#include "canvas/figures/dashes.h"
#include "canvas/files/file_canvases.h"
#include "canvas/files/painted_file.h"
#include "canvas/files/postscript_text.h"
#include "canvas/graphics_system.h"
#include "canvas/pictures/bitmap.h"
#include "foundation/core/error.h"
#include "foundation/core/guards.h"
#include "foundation/core/rounding.h"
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
    dashes += (dashes.empty() ? "" : " ") + std::to_string(length * std::max(width, pixel));
  }
  return dashes;
}

// The file has no patterns, and shows the background of a hatch.
bool isHatch(int pattern) {
  return (pattern >= FillPattern::vertical && pattern <= FillPattern::diagonalCross) ||
         (pattern >= FillPattern::firstHatchStyle && pattern <= FillPattern::lastHatchStyle);
}

RectDv boxOf(std::span<const PointDv> points) {
  const auto [left, right] = std::ranges::minmax(points, {}, &PointDv::x);
  const auto [low, high] = std::ranges::minmax(points, {}, &PointDv::y);
  return {left.x, low.y, right.x, high.y};
}

std::int32_t toPoints(std::int32_t length) { return truncToInt32(std::ceil(length * 72.0 / 2540)); }

}  // namespace

struct KlPostscriptPainter::Output {
  Output(const KlObject& painter, const foundation::KlString& fileName) : file(painter, fileName) {}

  PaintedFile file;
  PostscriptText page;

  // How the page is run through: from right to left, where 0 is at the right, it is mirrored.
  struct Across {
    double start = 0;
    int way = 1;
  } across;

  double onPage(double x) const { return (across.start + across.way * x) * factor; }
  PostscriptText::Point onPage(PointDv point) const {
    return {truncToInt32(onPage(point.x)), truncToInt32(point.y * factor)};
  }
  platform::RectF onPage(const RectDv& box) const {
    const auto [left, right] = std::minmax({onPage(box.x1), onPage(box.x2)});
    const auto [low, high] = std::minmax({box.y1 * factor, box.y2 * factor});
    return {left, low, right - left, high - low};
  }

  platform::Underlay underlay;
};

KlPostscriptPainter::KlPostscriptPainter(KlCanvas* canvas) : KlPainter(canvas) {
  KlPainter::setFont(new KlFont(canvas->getSystem(), 0, 10, u"Arial"));
}

KlPostscriptPainter::~KlPostscriptPainter() noexcept = default;

// Drawing passes

int KlPostscriptPainter::beginDrawing() {
  output_.reset();
  const int result = KlPainter::beginDrawing();
  if (result < 0) return result;
  const auto& canvas = dynamic_cast<const KlPostscriptCanvas&>(getCanvas());
  output_ = std::make_unique<Output>(*this, canvas.getFileName());
  const AreaDv area = canvas.getRectDv(KlCanvas::withoutBorders);
  output_->page.startPage(toPoints(area.right()), toPoints(area.bottom()),
                          output_->onPage(PointDv{area.right(), area.bottom()}));
  if (canvas.isRightToLeft()) output_->across = {double(area.x) + area.right(), -1};
  return result;
}

int KlPostscriptPainter::endDrawing() {
  const int result = KlPainter::endDrawing();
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
  return index < 0 ? graphicsSystem().getColorAtIndex(index)
                   : graphicsSystem().getPrintColorAtIndex(index).value_or(KlColor(0, 0, 0));
}

KlColor KlPostscriptPainter::getFillColor() const {
  const KlFillAttributes& fill = getFillAttributes();
  if (fill.pattern == FillPattern::solidSecondColor) return getColor(fill.color2);
  const KlColor background = isHatch(fill.pattern) ? getColor(fill.color2) : KlColor();
  return background.alpha() != 0 ? background : getColor(fill.color1);
}

void KlPostscriptPainter::useColor(KlColor color) {
  constexpr std::size_t piece = 1 << 20;
  if (output_->page.waitingBytes() > piece) output_->file.write(output_->page.takeText());
  output_->page.setColor(color);
}

bool KlPostscriptPainter::useLine() {
  const KlLineAttributes& line = getLineAttributes();
  if (!output_ || line.type == LineType::none) return false;
  const KlColor color = getColor(line.color);
  if (color.alpha() == 0) return false;
  useColor(color);
  const std::int32_t width = line.width <= 4 ? line.width : truncToInt32(line.width * factor);
  output_->page.setLine(width, dashesOf(line.type, width));
  return true;
}

void KlPostscriptPainter::drawMark(const RectDv& box, const std::function<void()>& draw) {
  if (!output_) return;
  draw();
  output_->underlay.addMark(output_->onPage(box),
                            [this, draw, line = getLineAttributes(), across = output_->across] {
                              const SavedAttributes saved = saveAttributes();
                              const foundation::Restore direction(output_->across, across);
                              setLineAttributes(line);
                              draw();
                            });
}

void KlPostscriptPainter::fill(const RectDv& box, const std::function<void()>& addShape) {
  if (!output_) return;
  PostscriptText& page = output_->page;
  const KlColor color = getFillColor();
  const auto fillWith = [&](platform::Argb opaque) {
    page.finishLines();
    useColor(KlColor(opaque));
    addShape();
    page.fillPath();
  };
  const platform::RectF area = output_->onPage(box);
  if (color.alpha() == 255) {
    fillWith(color.getARGBValue());
    output_->underlay.addArea(area, color.getARGBValue());
  } else if (color.alpha() != 0) {
    output_->underlay.cover(area, color.getARGBValue(), fillWith, [&](const auto& hidden) {
      page.startClip(area.x, area.y, area.width, area.height);
      hidden();
      page.endClip();
    });
  }
}

// Shapes

void KlPostscriptPainter::moveTo(PointDv point) {
  if (useLine()) output_->page.moveTo(output_->onPage(point));
}

void KlPostscriptPainter::lineTo(PointDv point) {
  if (useLine()) output_->page.lineTo(output_->onPage(point));
}

void KlPostscriptPainter::drawLineDv(PointDv from, PointDv to, unsigned) {
  drawMark({from.x, from.y, to.x, to.y}, [this, from, to] {
    moveTo(from);
    lineTo(to);
  });
}

void KlPostscriptPainter::addPath(std::span<const PointDv> points) {
  output_->page.moveTo(output_->onPage(points.front()));
  for (const PointDv point : points.subspan(1)) output_->page.lineTo(output_->onPage(point));
}

void KlPostscriptPainter::drawOutline(std::span<const PointDv> points) {
  if (points.size() < 2) return;
  drawMark(boxOf(points), [this, points = std::vector(points.begin(), points.end())] {
    if (!useLine()) return;
    addPath(points);
    if (points.front() == points.back()) output_->page.closePath();
    output_->page.strokePath();
  });
}

void KlPostscriptPainter::drawFillSimpleRectDv(const RectDv& rect, std::uint32_t flags) {
  const auto corners = [&rect](int inset) {
    const std::int32_t left = rect.x1 + inset;
    const std::int32_t right = rect.x2 - inset;
    const std::int32_t top = rect.y1 - inset;
    const std::int32_t bottom = rect.y2 + inset;
    return std::array<PointDv, 5>{
        {{left, top}, {left, bottom}, {right, bottom}, {right, top}, {left, top}}};
  };
  if (!(flags & noFill)) fill(rect, [&] { addPath(corners(1)); });
  if (flags & allEdges) drawOutline(corners(0));
}

void KlPostscriptPainter::drawPolygonDv(std::span<const PointDv> points, std::uint32_t flags,
                                        std::span<const bool> edges) {
  if (points.empty()) return;
  if (!(flags & openPolyline)) fill(boxOf(points), [&] { addPath(points); });
  if (flags & noOutline) return;
  if (edges.empty()) {
    drawOutline(points);
    return;
  }
  for (std::size_t i = 0; i < std::min(edges.size(), points.size() - 1); ++i) {
    if (edges[i]) drawLineDv(points[i], points[i + 1], 0);
  }
}

void KlPostscriptPainter::drawEllipseDv(const RectDv& rect, bool isFilled) {
  const double radiusX = std::abs(double(rect.x2) - rect.x1) / 2 * factor;
  const double radiusY = std::abs(double(rect.y2) - rect.y1) / 2 * factor;
  constexpr double smallest = 0.0005;  // below it, the file would say 0
  if (radiusX < smallest || radiusY < smallest) return;
  const auto addEllipse = [=, this] {
    output_->page.addEllipse(output_->onPage((double(rect.x1) + rect.x2) / 2),
                             (double(rect.y1) + rect.y2) / 2 * factor, radiusX, radiusY);
  };
  if (isFilled) fill(rect, addEllipse);
  drawMark(rect, [this, addEllipse] {
    if (!useLine()) return;
    addEllipse();
    output_->page.strokePath();
  });
}

// Texts and pictures

void KlPostscriptPainter::drawReadable(const RectDv& area, const std::function<void()>& draw) {
  if (!output_ || output_->across.way == 1) return draw();
  const Output::Across before = output_->across;
  output_->across = {before.start - area.x1 - area.x2, 1};
  draw();
  if (output_) output_->across = before;
}

void KlPostscriptPainter::drawTextDv(std::u16string_view text, PointDv at, TextAnchor anchor) {
  KlFont& font = *getFont();
  const KlColor color = getColor(font.getColorIndex());
  if (!output_ || text.empty() || color.alpha() == 0) return;
  font.adaptToCanvas(getCanvas());
  const double height = std::ceil(font.getHeightDv());
  const bool hasLetters = PostscriptText::hasLettersFor(text);
  platform::Font shape = font.fontDv();  // as the page has it
  shape.size =
      hasLetters ? std::max(1, truncToInt32(height * factor * fontSize)) : shape.size * factor;
  const int angle = font.getAngle();
  const double radians = angle * std::numbers::pi / 180;
  const bool mirrored = getCanvas().isRightToLeft();
  const platform::TextFormat fromLeft{
      .horizontal = mirrored ? platform::Align::far : platform::Align::near,
      .rightToLeft = mirrored};
  const platform::TextLayout layout(text, shape, {0, -shape.ascent(), 0, 0}, fromLeft);
  const double width = layout.bounds().width / factor;
  const PointDv size{truncToInt32(width * std::cos(radians) + height * std::sin(radians)),
                     truncToInt32(width * std::sin(radians) - height * std::cos(radians))};
  const RectDv box{at.x, at.y, at.x + size.x, at.y + size.y};
  if (output_->across.way != 1) {
    return drawReadable(box, [&] { drawTextDv(text, at, anchor); });
  }
  const double down = height * fontSize;  // to the base line
  const PostscriptText::Point start =
      output_->onPage(PointDv{truncToInt32(at.x + down * std::sin(radians)),
                              truncToInt32(at.y - down * std::cos(radians))});
  drawMark(box, [this, text = std::u16string(text), layout, color, hasLetters, start, angle,
                 face = mapFaceName(font.getFaceName()), style = font.getStyle()] {
    useColor(color);
    if (!hasLetters) return output_->page.fillShape(platform::outlineOf(layout), start, angle);
    output_->page.setFont(face, style, truncToInt32(layout.font().size));
    output_->page.showText(platform::lettersFromLeft(text, layout.rightToLeft()), start, angle);
  });
}

void KlPostscriptPainter::drawBitmap(const KlBitmap& bitmap, const AreaDv& target) {
  if (!output_ || bitmap.width() < 1 || bitmap.height() < 1) return;
  if (target.width < 1 || target.height < 1) return;
  drawReadable({target.x, target.y, target.right(), target.bottom()}, [&] {
    output_->page.showImage(bitmap, output_->onPage(PointDv{target.x, target.y}),
                            target.width * factor, target.height * factor);
  });
}

}  // namespace canvas
