/*
 * Prepares the graphics for a drawing pass and turns the line, fill and font attributes into pens,
 * brushes and fonts. beginDrawing marks all three as changed, so that the first shape of a pass
 * builds its tools anew for the canvas; after that pen(), brush() and prepareFont() rebuild them
 * when something has changed. endDrawing takes back the state that beginDrawing saved. Colours
 * pass through getArgbForColorIndex, which fits them to the canvas.
 */
#include "canvas/screen_painter.h"

#include <cmath>

#include "canvas/graphics_system.h"
#include "foundation/core/error.h"

namespace canvas {
namespace {

// Lengths of dash and gap in turn, beginning with a dash. A type without a case gets no pattern
// and is drawn solid.
platform::Dashes dashesOf(int lineType) {
  switch (lineType) {
    case KlLineAttributes::dotted:
    case 102:
    case 104:
      return {2, 3};
    case KlLineAttributes::dashed:
    case 108:
      return {5, 3};
    case KlLineAttributes::dashDot:
    case 114:
      return {5, 3, 2, 3};
    case 101:
      return {5, 2};
    case 103:
      return {3, 1};
    case 105:
      return {14, 2};
    case 106:
      return {10, 10};
    case 107:
      return {2, 6};
    case 109:
      return {14, 2, 2, 2, 2, 2, 2, 2};
    case 110:
      return {8, 1, 1, 1, 1, 1, 1, 1};
    case 111:
      return {10, 2, 2, 2, 2, 2};
    case 112:
      return {6, 1, 1, 1, 1, 1};
    case 113:
      return {8, 2, 2, 2};
    case 115:
      return {10, 1, 1, 1};
    case 116:
      return {6, 3, 3, 3, 3, 3, 3, 3};
    case 117:
      return {10, 4, 4, 4, 4, 4};
    case 118:
      return {18, 2, 2, 2, 2, 2, 2, 2, 2, 2};
    default:
      return {};
  }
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

// −1 for patterns that are no hatches.
int hatchStyleOf(int pattern) {
  // The table covers patterns 2 to 7 with styles 0 to 5, the first two swapped; 2000 to 2999
  // follow on as 6 to 1005, so the ranges never meet.
  constexpr int styles[] = {1, 0, 2, 3, 4, 5};
  if (pattern >= 2 && pattern <= 7) return styles[pattern - 2];
  return pattern >= 2000 && pattern <= 2999 ? pattern - 1994 : -1;
}

// A fill is transparent when every colour that it uses is -1. A gradient with one visible colour
// is therefore still drawn.
bool isTransparentFill(const KlFillAttributes& fill) {
  if (fill.pattern == KlFillAttributes::solidSecondColor) return fill.color2 == -1;
  const int count = fill.getColorCount();
  return fill.color1 == -1 && (count < 2 || fill.color2 == -1) && (count < 3 || fill.color3 == -1);
}

}  // namespace

KlScreenPainter::KlScreenPainter(KlCanvas* canvas)
    : KlPainter(canvas), text_(canvas->graphicsSystem()) {
  // There has to be a font before a caller sets one, as the text functions use getFont()
  // unchecked.
  KlPainter::setFont(new KlFont(canvas->getSystem(), 0, 10, u"Arial"));
}

int KlScreenPainter::beginDrawing() {
  const int result = KlPainter::beginDrawing();
  // The canvas may show colours and widths differently from the last pass.
  lineChanged_ = fillChanged_ = fontChanged_ = true;
  if (!graphics()) return result;

  // Saved before the transformations below, so that endDrawing undoes them too.
  stateBefore_ = graphics()->save();
  if (getCanvas().isPrinterCanvas()) {
    // Its graphics counts in 1/100 inch, the canvas in dots.
    const double dot = 100 / graphics()->dpiX();
    graphics()->scale(dot, dot, platform::Graphics::Order::after);
  }
  if (!getCanvas().isScreenCanvas() && graphicsSystem().isRightToLeft()) {
    const AreaDv area = getCanvas().getRectDv();
    // Mirrors x to area.x + area.right() - 1 - x: with 0 and 100, pixel 0 lands on 99 and 99 on 0.
    // The -1 keeps the outermost pixels inside.
    graphics()->translate(area.x + area.right() - 1, 0);
    graphics()->scale(-1, 1);
  }
  return result;
}

int KlScreenPainter::endDrawing() {
  if (graphics()) graphics()->restore(stateBefore_);
  const int result = KlPainter::endDrawing();
  fonts_.clear();
  return result;
}

// Attributes

void KlScreenPainter::setFont(KlFont* font) {
  if (!font) foundation::fail(1009, this, "KlScreenPainter::setFont: newFont = KL_NIL");
  KlPainter::setFont(font);
}

platform::Argb KlScreenPainter::getArgbForColorIndex(std::int32_t index) const {
  const KlCanvas& canvas = getCanvas();
  // Indexes from -1 to -999 mean no colour, which is 0, fully transparent.
  if (index < 0 && index > -1000) return 0;
  const bool shown = canvas.isScreenCanvas() && !canvas.has(KlCanvas::preview);
  // Previews take the print colours, as paper does; indexes from -1000 down are looked up in the
  // same way on every canvas.
  KlColor color = index < 0 || shown
                      ? graphicsSystem().getColorAtIndex(index)
                      : graphicsSystem().getPrintColorAtIndex(index).value_or(KlColor());
  // This must come before the alpha is forced to opaque, or a transparent colour would turn solid
  // on canvases without alpha.
  if (color.alpha() == 0) return 0;
  if (!canvas.has(KlCanvas::supportsAlpha)) color.setARGBValue(color.getARGBValue() | 0xFF000000);
  if (canvas.isMonochrome()) {
    const int grey = platform::greyOf(color.getARGBValue());
    color.setRGBValues(grey, grey, grey, true);
  }
  return color.getARGBValue();
}

double KlScreenPainter::getLineWidthDv(int width) {
  if (width == currentLine) {
    const KlLineAttributes& line = getLineAttributes();
    // A solid line of width 20 counts as the thinnest one.
    width = line.type == KlLineAttributes::solid && line.width == 20 ? 1 : line.width;
  }
  const double factor = getCanvas().getFactors().x;
  if (width == 0) return 1;
  // Widths above 4 are lengths on the canvas and scale with it; 1 to 4 count device pixels, except
  // on paper.
  if (width > 4) return width * factor;

  const KlCanvas& canvas = getCanvas();
  const bool preview = canvas.has(KlCanvas::preview);
  if ((preview || canvas.isPrinterCanvas()) && canvas.getOutputType() == printerOutput) {
    constexpr double halfPoint = 2540 / 72.0 * 0.5;
    // On paper a step is half a point, 17.64 units: width 2 at a factor of 0.25 makes about 8.8
    // dots. When a step is less than one dot, printers keep the plain number, while a preview
    // shows the scaled width.
    const double onPaper = width * halfPoint * factor;
    if (preview || width <= onPaper) return onPaper;
  }
  return width;
}

const platform::Pen* KlScreenPainter::pen() {
  const KlLineAttributes& line = getLineAttributes();
  if (line.type == KlLineAttributes::none) return nullptr;
  // The pen is a member that callers get a pointer to, so a later rebuild changes what that
  // pointer shows.
  if (lineChanged_) {
    const KlCanvas& canvas = getCanvas();
    const bool onPaper = canvas.isPrinterCanvas();
    const bool metafile = onPaper && canvas.getOutputType() != printerOutput;
    const double width = getLineWidthDv();
    pen_ = {.color = getArgbForColorIndex(line.color),
            .width = onPaper ? width : std::trunc(width),  // in whole pixels, as insets count too
            .startCap = capOf(line.startCap),
            .endCap = capOf(line.endCap),
            .dashes = metafile ? platform::Dashes() : dashesOf(line.type)};
    lineChanged_ = false;
  }
  return &pen_;
}

const platform::Brush* KlScreenPainter::brush(const platform::RectF& shape) {
  // A gradient depends on the rectangle of its shape and is made anew for each one; other brushes
  // last until the fill changes.
  if (fillChanged_ || (brush_ && std::holds_alternative<platform::Gradient>(*brush_))) {
    brush_ = makeBrush(shape);
    fillChanged_ = false;
  }
  if (!brush_) return nullptr;
  if (std::holds_alternative<platform::Hatch>(*brush_)) {
    // Hatches scroll with the chart.
    const RectWd& bands = getCanvas().visibleBands;
    const PointDv origin = bands.x1 == KlCanvas::unsetCoordinate
                               ? PointDv{}
                               : getCanvas().wdToDv({bands.x1, bands.y1});
    graphics()->setHatchOrigin({double(origin.x), double(origin.y)});
  }
  return &*brush_;
}

// Gives nothing for transparent fills and for patterns without a case. Plain colours and hatches
// return early, as they need no rectangle.
std::optional<platform::Brush> KlScreenPainter::makeBrush(const platform::RectF& shape) const {
  using platform::Gradient;
  const KlFillAttributes& fill = getFillAttributes();
  if (isTransparentFill(fill)) return std::nullopt;
  const KlColor color1(getArgbForColorIndex(fill.color1));
  const platform::Argb c1 = color1.getARGBValue();
  if (fill.pattern == KlFillAttributes::solid) return c1;

  const auto another = [&](int number, std::int32_t index) {
    // A colour beyond the number that the fill uses counts as opaque black.
    return number <= fill.getColorCount() ? getArgbForColorIndex(index) : 0xFF000000;
  };
  const platform::Argb c2 = another(2, fill.color2);
  if (fill.pattern == KlFillAttributes::solidSecondColor) return c2;
  const int hatch = hatchStyleOf(fill.pattern);
  if (hatch >= 0) return platform::Hatch{hatch, c1, c2};

  const RectDv& own = gradientRect();
  // The rectangle from the attributes counts when its x2 and y2 are both set; like filled areas,
  // it includes its last pixel.
  const platform::RectF rect =
      own.x2 != 0 && own.y2 != 0
          ? platform::RectF{double(own.x1), double(own.y1), double(own.x2) - own.x1 + 1,
                            double(own.y2) - own.y1 + 1}
          : shape;
  const auto shifted = [&](int amount) {
    return color1.shifted(amount, amount, amount).getARGBValue();
  };
  const auto vertical = [&](std::initializer_list<Gradient::Stop> stops) {
    return Gradient(rect, Gradient::Direction::vertical, stops);
  };
  const platform::Argb light = shifted(graphicsSystem().gradientLightening);
  const platform::Argb dark = shifted(-graphicsSystem().gradientDarkening);
  switch (fill.pattern) {
    case 40:
      return vertical({{0, light}, {0.5, c1}, {1, light}});
    case 41:
      return vertical({{0, dark}, {0.5, c1}, {1, dark}});
    case 42:
      return vertical({{0, light}, {0.5, c1}, {1, dark}});
    case 43:
      return vertical({{0, dark}, {0.5, c1}, {1, light}});
    case 44: {
      // Like glass: the upper half shines.
      const auto brightened = [&](int fifths) {
        // Mixes the channel with white: 100 becomes 193 with 2 fifths and 131 with 4.
        const auto channel = [&](int value) { return (fifths * value + (5 - fifths) * 255) / 5; };
        return KlColor(color1.alpha(), channel(color1.red()), channel(color1.green()),
                       channel(color1.blue()))
            .getARGBValue();
      };
      // Two stops almost at the same place make a hard edge in the middle.
      return vertical({{0, brightened(2)}, {0.5, brightened(4)}, {0.5001, c1}, {1, c1}});
    }
    case 52:
      return Gradient(rect, Gradient::Direction::horizontal, {{0, c1}, {1, c2}});
    case 62:
      return vertical({{0, c1}, {1, c2}});
    case 63:
      return vertical({{0, c1}, {0.5, c2}, {1, another(3, fill.color3)}});
    default:
      return std::nullopt;
  }
}

bool KlScreenPainter::prepareFont() {
  KlFont& font = *getFont();
  // Adapting comes first, so that a revision it may change is seen by the check below.
  font.adaptToCanvas(getCanvas());
  if (fontChanged_ || font.getRevision() != fontRevision_) {
    fontKey_.assign(font);
    const platform::Font* const found = fonts_.find(fontKey_);
    // font_ is a copy, so clearing the cache in endDrawing does not touch it.
    font_ = found ? *found : fonts_.add(fontKey_, font.fontDv());
    textColor_ = getArgbForColorIndex(font.getColorIndex());
    fontRevision_ = font.getRevision();
    fontChanged_ = false;
  }
  // Fonts of half a unit or less are too small to draw; callers then skip the text.
  return font_.size > 0.5;
}

// Not a way to fill on this painter: a call ends up as an illegal message, and areas go through
// drawRectDv.
void KlScreenPainter::drawFillSimpleRectDv(const RectDv&, std::uint32_t) {
  illegalMessage("KlScreenPainter::drawFillSimpleRectDv");
}

}  // namespace canvas
