/*
 * Turns line, fill and font attributes into the pens, brushes and fonts of the platform, in the
 * colours and widths that suit a window, a preview or paper. Each kind has a cache for one drawing
 * pass and a flag that tells when the current tool must be looked up again. beginDrawing has to
 * run first, as it empties the caches, sets the flags and saves the state that restoreGraphics
 * brings back.
 */
#include "canvas/screen/screen_painter.h"

#include <cmath>

#include "canvas/figures/dashes.h"
#include "canvas/figures/fill_brush.h"
#include "canvas/graphics_system.h"
#include "canvas/screen/device_geometry.h"
#include "foundation/core/error.h"

namespace canvas {
namespace {

platform::Dashes dashesOf(int lineType) {
  if (lineType == LineType::dotted) return dotted;
  if (lineType == LineType::dashed) return dashed;
  if (lineType == LineType::dashDot) return dashDotted;
  return numberedDashes(lineType);
}

platform::Cap capOf(std::uint8_t code) {
  switch (code) {
    case KlLineAttributes::byPainter:
      return platform::Cap::square;
    case KlLineAttributes::round:
      return platform::Cap::round;
    default:
      return platform::Cap::flat;
  }
}

// Zooming in and out again leaves 1.9999 of two pixels.
double withoutRest(double pixels) {
  // Needed since makePen cuts widths to whole pixels: 1.9999 would become 1 instead of 2, whereas
  // 1.98 is left as it is.
  const double whole = std::round(pixels);
  return std::abs(pixels - whole) < 0.01 ? whole : pixels;
}

bool isTransparentFill(const KlFillAttributes& fill) {
  // This pattern shows its second colour alone. For the others a single visible colour among those
  // in use is enough to draw.
  if (fill.pattern == FillPattern::solidSecondColor) return fill.color2 == Color::none;
  const int count = fill.getColorCount();
  return fill.color1 == Color::none && (count < 2 || fill.color2 == Color::none) &&
         (count < 3 || fill.color3 == Color::none);
}

}  // namespace

KlScreenPainter::KlScreenPainter(KlCanvas* canvas)
    : KlPainter(canvas), text_(canvas->graphicsSystem()) {
  // A font is there from the start and setFont does not accept null, so prepareFont reads it
  // unchecked.
  KlPainter::setFont(new KlFont(canvas->getSystem(), Color::standard, 10, u"Arial"));
}

int KlScreenPainter::beginDrawing() {
  const int result = KlPainter::beginDrawing();
  // The keys hold colour indexes and no scale, so a tool of an earlier pass could have an old
  // colour or width. The flags must be set along with this, because pen_ and brush_ point into the
  // caches.
  pens_.clear();
  brushes_.clear();
  fonts_.clear();
  lineChanged_ = fillChanged_ = fontChanged_ = true;
  if (!graphics()) return result;

  stateBefore_ = graphics()->save();
  return result;
}

void KlScreenPainter::restoreGraphics() {
  if (graphics()) graphics()->restore(stateBefore_);
}

// Attributes

void KlScreenPainter::setFont(KlFont* font) {
  if (!font) foundation::fail(Result::noFont, this, "KlScreenPainter::setFont: newFont = KL_NIL");
  KlPainter::setFont(font);
}

platform::Argb KlScreenPainter::getArgbForColorIndex(std::int32_t index) const {
  const KlCanvas& canvas = getCanvas();
  if (index < 0 && index > Color::firstTemporary) return 0;
  KlColor color = index < 0 || canvas.isWindow()
                      ? graphicsSystem().getColorAtIndex(index)
                      : graphicsSystem().getPrintColorAtIndex(index).value_or(KlColor());
  // Tested before the blend with white, which would turn an invisible colour into a visible white.
  if (color.alpha() == 0) return 0;
  if (!canvas.has(KlCanvas::supportsAlpha)) color = color.onWhite();
  if (canvas.isMonochrome()) {
    const int grey = platform::greyOf(color.getARGBValue());
    color.setRGBValues(grey, grey, grey, true);
  }
  return color.getARGBValue();
}

double KlScreenPainter::getLineWidthDv(int width) {
  const KlCanvas& canvas = getCanvas();
  if (width == currentLine) {
    const KlLineAttributes& line = getLineAttributes();
    // On a window a solid line of 20 is drawn as one pixel at any zoom.
    const bool isThin = canvas.isWindow() && line.type == LineType::solid && line.width == 20;
    width = isThin ? 1 : line.width;
  }
  const double factor = canvas.getFactors().x;
  if (width == 0) width = 1;  // a dot of a printer would hardly be seen
  // Widths above 4 are lengths in Wd units: 100 at a factor of 0.05 gives 5 pixels. From 1 to 4
  // they count pixels, or half points where a printed page is concerned.
  if (width > 4) return withoutRest(width * factor);

  const bool preview = canvas.has(KlCanvas::preview);
  if (canvas.isPrinterCanvas() || (preview && canvas.getOutputType() == printerOutput)) {
    constexpr double halfPoint = 2540 / 72.0 * 0.5;
    // Half a point is about 17.64 units, so width 2 at a factor of 0.25 gives about 8.8. A preview
    // takes the result even below the plain count; a printer canvas never goes below it.
    const double onPaper = width * halfPoint * factor;
    if (preview || width <= onPaper) return onPaper;
  }
  return width;
}

const platform::Pen* KlScreenPainter::pen() {
  const KlLineAttributes& line = getLineAttributes();
  // Leaves the flag set, so the next visible line is still looked up.
  if (line.type == LineType::none) return nullptr;
  if (lineChanged_) {
    pen_ = &pens_.get({line}, [this] { return makePen(); });
    lineChanged_ = false;
  }
  return pen_;
}

platform::Pen KlScreenPainter::makePen() {
  const KlLineAttributes& line = getLineAttributes();
  const bool onPaper = getCanvas().isPrinterCanvas();
  const bool metafile = onPaper && getCanvas().getOutputType() != printerOutput;
  const double width = getLineWidthDv();
  return {.color = getArgbForColorIndex(line.color),
          .width = onPaper ? width : std::trunc(width),  // in whole pixels, as insets count too
          .startCap = capOf(line.startCap),
          .endCap = capOf(line.endCap),
          .dashes = metafile ? platform::Dashes() : dashesOf(line.type)};
}

const platform::Brush* KlScreenPainter::brush(const platform::RectF& shape) {
  const KlFillAttributes& fill = getFillAttributes();
  if (isTransparentFill(fill)) return nullptr;
  if (isGradient(fill.pattern)) {
    // A gradient depends on the shape it fills, so it is made anew for each call and kept out of
    // the cache. The next gradient overwrites it.
    gradient_ = makeBrush(shape);
    return &gradient_;
  }
  if (fillChanged_) {
    brush_ = &brushes_.get({fill}, [&] { return makeBrush(shape); });
    fillChanged_ = false;
  }
  if (std::holds_alternative<platform::Hatch>(*brush_)) {
    // Hatches scroll with the chart.
    const RectWd& bands = getCanvas().visibleBands;
    // Set at each call, not just for a new brush, because the bands can move while the fill stays
    // the same.
    const bool scrolls = bands.x1 != KlCanvas::unsetCoordinate;
    graphics()->setHatchOrigin(
        toPointF(scrolls ? getCanvas().wdToDv({bands.x1, bands.y1}) : PointDv{}));
  }
  return brush_;
}

platform::Brush KlScreenPainter::makeBrush(const platform::RectF& shape) const {
  const RectDv& own = gradientRect();
  // A gradient rectangle set by the caller goes before the shape, so that several shapes can share
  // one run of colours.
  return brushOf(getFillAttributes(), own.x2 != 0 && own.y2 != 0 ? toRectF(own) : shape,
                 graphicsSystem(),
                 [this](std::int32_t index) { return getArgbForColorIndex(index); });
}

bool KlScreenPainter::prepareFont() {
  KlFont& font = *getFont();
  // Comes before the comparison, since adapting may change the font. The revision also shows
  // changes made to the font object itself, without setFont.
  font.adaptToCanvas(getCanvas());
  if (fontChanged_ || font.getRevision() != fontRevision_) {
    fontKey_.assign(font);
    font_ = fonts_.get(fontKey_, [&font] { return font.fontDv(); });
    textColor_ = getArgbForColorIndex(font.getColorIndex());
    fontRevision_ = font.getRevision();
    fontChanged_ = false;
  }
  return font_.size > 0.5;  // smaller texts could not be read
}

void KlScreenPainter::drawFillSimpleRectDv(const RectDv&, std::uint32_t) {
  // Not supported by this painter; a call is reported as illegal.
  illegalMessage("KlScreenPainter::drawFillSimpleRectDv");
}

}  // namespace canvas
