/*
 * Measures and draws text with the font that prepareFont has made ready; that call has to come
 * before font_ or textColor_ is used. Measuring goes through measured_, drawing through text_, and
 * both are reused from call to call. Text in a rectangle may first be shrunk on a copy of the
 * font, then it is arranged, drawn and, on request, its used area reported.
 */
#include <algorithm>
#include <cmath>
#include <functional>
#include <ranges>

#include "canvas/graphics_system.h"
#include "canvas/screen/screen_painter.h"
#include "foundation/core/rounding.h"

namespace canvas {

using foundation::truncToInt32;

std::int32_t KlScreenPainter::getTextWidthWd(std::u16string_view text, int lessDv) {
  if (text.empty() || !graphics() || !prepareFont()) return 0;
  measured_.arrange(text, font_);
  return truncToInt32((measured_.bounds().width - lessDv) / getCanvas().getFactors().x);
}

double KlScreenPainter::measureTextWidthDv(std::u16string_view text) {
  if (text.empty()) return 0;
  // Without graphics, or with antialiased texts, the font's own widths count, scaled to the
  // device; otherwise the arranged text is measured, with its trailing blanks, and rounded up.
  if (!graphics() || graphicsSystem().antialiasedTexts) {
    return getFont()->getTextWidthWd(text) * getCanvas().getFactors().x;
  }
  if (!prepareFont()) return 0;
  measured_.arrange(text, font_, {}, {.trailingBlanks = true});
  return std::ceil(measured_.bounds().width);
}

void KlScreenPainter::drawTextDv(std::u16string_view text, PointDv at, TextAnchor) {
  if (text.empty() || !graphics() || !prepareFont()) return;
  text_.arrangeAt(text, font_, at, getFont()->getAngle());
  text_.draw(*graphics(), textColor_);
}

RectWd KlScreenPainter::drawTextInRectWd(std::u16string_view text, const RectWd& rect,
                                         const TextOptions& options) {
  const Factors scale = getCanvas().getScale();
  // Rectangles of less than one device unit in either direction are skipped: 10 units at a scale
  // of 0.05 make 0.5. Counting in double keeps the differences from overflowing.
  const bool visible = (double(rect.x2) - rect.x1 + 1) * scale.x >= 1 &&
                       (double(rect.y2) - rect.y1 + 1) * scale.y >= 1;
  if (!visible) return rect;
  TextOptions drawing = options;
  drawing.flags &= ~textNotDrawn;
  const RectDv used = drawTextInRectDv(text, getCanvas().rectWdToDv(rect), drawing);
  return options.flags & textReportsRect ? getCanvas().rectDvToWd(used) : rect;
}

RectDv KlScreenPainter::drawTextInRectDv(std::u16string_view text, const RectDv& rect,
                                         const TextOptions& options) {
  if (!graphics() || !prepareFont()) return rect;
  const bool reports = options.flags & textReportsRect;
  // A copy, since font_ has to keep its full size for the next text.
  platform::Font font = font_;
  if (options.flags & (textOrNothing | textShrinks) && options.maximumLines >= 1) {
    const bool fits = shrink(font, text, rect, options);
    if (!fits && options.flags & textOrNothing) {
      // Nothing was drawn, so the reported area shrinks to the upper left corner.
      return reports ? RectDv{rect.x1, rect.y1, rect.x1, rect.y1} : rect;
    }
  }
  // This has to follow the shrinking, which tries its sizes on the same text_.
  text_.arrange(text, font, getFont()->getZoomFactor(), rect, options, graphics()->isMirrored());
  if (!(options.flags & textNotDrawn)) text_.draw(*graphics(), textColor_);
  return reports ? text_.usedRect() : rect;
}

// Lowers the font by whole device units until the text fits. False when it does not even at the
// lowest height that is allowed, which the font then has.
bool KlScreenPainter::shrink(platform::Font& font, std::u16string_view text, const RectDv& rect,
                             const TextOptions& options) {
  const double height = getFont()->getHeightDv(), size = font.size;
  const auto fits = [&](int steps) {
    // The size follows the height: at height 20, 3 steps leave 17/20 of it.
    font.size = size * (height - steps) / height;
    return text_.fits(text, font, getFont()->getZoomFactor(), rect, options);
  };
  if (fits(0)) return true;

  const double lowest = getCanvas().repaintOptions & KlCanvas::withoutClip ? 1 : 3;
  double most = std::max(0.0, std::floor(height - lowest));
  if (options.minimumSize > 0) {
    // The minimum is in points. Height 20 at 10 points with a minimum of 8 gives a smallest height
    // of 16, so at most 4 steps.
    const double smallest = height * options.minimumSize / getFont()->getPointSize();
    most = std::clamp(std::floor(height - smallest), 0.0, most);
  }
  // A text that fits in one size fits in all smaller ones.
  const auto steps = std::views::iota(1, static_cast<int>(most) + 1);
  // A binary search, which relies on this order: 17 possible steps take at most 5 trials.
  const auto enough = std::ranges::partition_point(steps, std::not_fn(fits));
  // The search leaves font.size at whatever it tried last, so this call sets the chosen size as
  // well as giving the result.
  return fits(enough == steps.end() ? static_cast<int>(most) : *enough);
}

}  // namespace canvas
