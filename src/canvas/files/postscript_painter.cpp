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
#include "foundation/core/rounding.h"
#include "platform/graphics/text/text_layout.h"
#include "platform/graphics/text/text_outline.h"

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

bool KlPostscriptPainter::useColor(std::int32_t index) {
  if (!output_) return false;
  constexpr std::size_t piece = 1 << 20;
  if (output_->page.waitingBytes() > piece) output_->file.write(output_->page.takeText());
  const KlColor color =
      index < 0 ? graphicsSystem().getColorAtIndex(index)
                : graphicsSystem().getPrintColorAtIndex(index).value_or(KlColor(0, 0, 0));
  if (color.alpha() == 0) return false;
  output_->page.setColor(color);
  return true;
}

bool KlPostscriptPainter::useFill() {
  if (!output_) return false;
  output_->page.finishLines();
  const KlFillAttributes& fill = getFillAttributes();
  if (fill.pattern == FillPattern::solidSecondColor) return useColor(fill.color2);
  return (isHatch(fill.pattern) && useColor(fill.color2)) || useColor(fill.color1);
}

bool KlPostscriptPainter::useLine() {
  const KlLineAttributes& line = getLineAttributes();
  if (line.type == LineType::none || !useColor(line.color)) return false;
  const std::int32_t width = line.width <= 4 ? line.width : truncToInt32(line.width * factor);
  output_->page.setLine(width, dashesOf(line.type, width));
  return true;
}

// Shapes

void KlPostscriptPainter::moveTo(PointDv point) {
  if (useLine()) output_->page.moveTo(output_->onPage(point));
}

void KlPostscriptPainter::lineTo(PointDv point) {
  if (useLine()) output_->page.lineTo(output_->onPage(point));
}

void KlPostscriptPainter::drawLineDv(PointDv from, PointDv to, unsigned) {
  moveTo(from);
  lineTo(to);
}

void KlPostscriptPainter::addPath(std::span<const PointDv> points) {
  output_->page.moveTo(output_->onPage(points.front()));
  for (const PointDv point : points.subspan(1)) output_->page.lineTo(output_->onPage(point));
}

void KlPostscriptPainter::drawOutline(std::span<const PointDv> points) {
  if (points.size() < 2 || !useLine()) return;
  addPath(points);
  if (points.front() == points.back()) output_->page.closePath();
  output_->page.strokePath();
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
  if (!(flags & noFill) && useFill()) {
    addPath(corners(1));
    output_->page.fillPath();
  }
  if (flags & allEdges) drawOutline(corners(0));
}

void KlPostscriptPainter::drawPolygonDv(std::span<const PointDv> points, std::uint32_t flags,
                                        std::span<const bool> edges) {
  if (points.empty()) return;
  if (!(flags & openPolyline) && useFill()) {
    addPath(points);
    output_->page.fillPath();
  }
  if (flags & noOutline) return;
  if (edges.empty()) {
    drawOutline(points);
    return;
  }
  for (std::size_t i = 0; i < std::min(edges.size(), points.size() - 1); ++i) {
    if (edges[i]) drawLineDv(points[i], points[i + 1], 0);
  }
}

void KlPostscriptPainter::drawEllipseDv(const RectDv& rect, bool fill) {
  const double radiusX = std::abs(double(rect.x2) - rect.x1) / 2 * factor;
  const double radiusY = std::abs(double(rect.y2) - rect.y1) / 2 * factor;
  constexpr double smallest = 0.0005;  // below it, the file would say 0
  if (radiusX < smallest || radiusY < smallest) return;
  const auto addEllipse = [&] {
    output_->page.addEllipse(output_->onPage((double(rect.x1) + rect.x2) / 2),
                             (double(rect.y1) + rect.y2) / 2 * factor, radiusX, radiusY);
  };
  if (fill && useFill()) {
    addEllipse();
    output_->page.fillPath();
  }
  if (useLine()) {
    addEllipse();
    output_->page.strokePath();
  }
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
  if (text.empty() || !useColor(font.getColorIndex())) return;
  font.adaptToCanvas(getCanvas());
  const double height = std::ceil(font.getHeightDv());
  const bool hasLetters = PostscriptText::hasLettersFor(text);
  platform::Font shape = font.fontDv();  // as the page has it
  shape.size =
      hasLetters ? std::max(1, truncToInt32(height * factor * fontSize)) : shape.size * factor;
  const int angle = font.getAngle();
  const double radians = angle * std::numbers::pi / 180;
  if (output_->across.way != 1) {
    const double width = platform::TextLayout(text, shape).bounds().width / factor;
    const double across = width * std::cos(radians) + height * std::sin(radians);
    return drawReadable({at.x, at.y, at.x + truncToInt32(across), at.y},
                        [&] { drawTextDv(text, at, anchor); });
  }
  const double down = height * fontSize;  // to the base line
  const PostscriptText::Point start =
      output_->onPage(PointDv{truncToInt32(at.x + down * std::sin(radians)),
                              truncToInt32(at.y - down * std::cos(radians))});
  if (!hasLetters) {
    output_->page.fillShape(platform::outlineOf({text, shape, {0, -shape.ascent(), 0, 0}}), start,
                            angle);
    return;
  }
  output_->page.setFont(mapFaceName(font.getFaceName()), font.getStyle(), truncToInt32(shape.size));
  output_->page.showText(text, start, angle);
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
