/*
 * Measures and places single lines of text for painters that do not override these methods. Widths
 * come from the font by way of getTextWidthWd, on which fitting and alignment are built. A device
 * rectangle is turned into a world rectangle, the text is aligned there, and the painter's
 * drawTextDv draws it at the resulting point.
 */
#include <algorithm>
#include <cmath>

#include "canvas/painter.h"
#include "foundation/core/characters.h"
#include "foundation/core/rounding.h"

namespace canvas {

using foundation::truncToInt32;

std::int32_t KlPainter::getTextWidthWd(std::u16string_view text, int) {
  const Factors factors = canvas_->getFactors();
  // The ratio of the factors tells the font how much wider the device is scaled than high. Without
  // a font the width is 0.
  return font_ ? font_->getTextWidthWd(text, factors.x / factors.y) : 0;
}

double KlPainter::measureTextWidthDv(std::u16string_view text) {
  return getTextWidthWd(text) * canvas_->getFactors().x;
}

std::int32_t KlPainter::measureTextWidthWd(KlPainter* painter, KlFont& font,
                                           std::u16string_view text, double aspect) {
  // Only a screen painter measures with its own device; for others the font's own figures are
  // enough.
  if (!painter || !painter->isScreenPainter()) return font.getTextWidthWd(text, aspect);
  const foundation::Ref<KlFont> before = painter->font_;
  painter->setFont(&font);
  const double width = painter->measureTextWidthDv(text);
  if (before) painter->setFont(before.get());
  // Rounded up, so that the text is not wider than the result says.
  return truncToInt32(std::ceil(width / painter->canvas_->getFactors().x));
}

std::size_t KlPainter::fitTextLength(std::u16string_view text, std::int32_t width) {
  if (width < 0) return 0;
  const std::int32_t whole = getTextWidthWd(text);
  if (whole <= width) return text.size();

  const auto widthOf = [&](std::size_t count) { return getTextWidthWd(text.substr(0, count)); };
  // Never between the two halves of a character.
  const auto before = [&](std::size_t count) {
    return count > 1 && foundation::isLowSurrogate(text[count - 1]) ? count - 2 : count - 1;
  };
  const auto after = [&](std::size_t count) {
    const bool pair = foundation::isHighSurrogate(text[count]) && count + 1 < text.size();
    return pair ? count + 2 : count + 1;
  };
  // A first guess by proportion: 10 characters of width 100 in a room of 50 give 5. The whole text
  // is wider than the room here, so the divisor is above 0 and the guess stays below the text's
  // length. The loops then correct it down or up.
  std::size_t count =
      text.size() * static_cast<std::size_t>(width) / static_cast<std::size_t>(whole);
  if (count > 0 && foundation::isLowSurrogate(text[count])) --count;
  while (count > 0 && widthOf(count) > width) count = before(count);
  while (count < text.size() && widthOf(after(count)) <= width) count = after(count);
  return count;
}

void KlPainter::drawTextLineWd(std::u16string_view text, PointWd at) {
  const bool turned = rotation_.angle != 0 && font_ && font_->getAngle() != rotation_.angle;
  if (rotation_.angle != 0) at = rotatePoint(at);
  if (turned) font_->setAngle(rotation_.angle);
  drawTextDv(text, canvas_->wdToDv(at));
  if (turned) font_->setAngle(0);
}

RectWd KlPainter::drawTextLineInRectWd(std::u16string_view text, const RectWd& rect,
                                       std::uint32_t flags) {
  if (flags & textFirstLine) text = text.substr(0, text.find(u'\r'));
  // Both edges belong to the rectangle: 10 to 19 has room for 10.
  const std::int32_t room = rect.x2 - rect.x1 + 1;
  if (flags & textFitted) {
    text = text.substr(0, fitTextLength(text, room));
  } else if (flags & textWhole && getTextWidthWd(text) > room) {
    // A text that must stay whole is not drawn at all if it is too wide; the reported rectangle is
    // then empty.
    return flags & textReportsRect ? RectWd{rect.x1, rect.y1, rect.x1, rect.y1} : rect;
  }

  const double heightDv = font_ ? std::ceil(font_->getHeightDv()) : 0;
  const std::int32_t height = truncToInt32(heightDv / canvas_->getFactors().y);
  constexpr std::uint32_t textLeft = 0x1, textTop = 0x8;  // they win over the other alignments
  const std::uint32_t horizontal = flags & (textCentered | textRight | textLeft);
  const std::uint32_t vertical = flags & (textMiddle | textBottom | textTop);
  const bool needsWidth =
      horizontal == textCentered || horizontal == textRight || flags & textReportsRect;
  const std::int32_t width = needsWidth ? getTextWidthWd(text) : 0;
  PointWd at{rect.x1, rect.y1};
  // From 10 to 110, a width of 40 starts at 40.
  if (horizontal == textCentered) at.x = (rect.x2 - width + rect.x1) / 2;
  if (horizontal == textRight) at.x = rect.x2 - width;
  if (vertical == textMiddle) at.y = (rect.y2 + rect.y1 - height) / 2;
  if (vertical == textBottom) at.y = rect.y2 - height;

  if (!(flags & textNotDrawn)) drawTextLineWd(text, at);
  return flags & textReportsRect ? RectWd{at.x, at.y, at.x + width, at.y + height} : rect;
}

RectWd KlPainter::drawTextInRectWd(std::u16string_view text, const RectWd& rect,
                                   const TextOptions& options) {
  return drawTextLineInRectWd(text, rect, options.flags);
}

RectDv KlPainter::drawTextInRectDv(std::u16string_view text, const RectDv& rect,
                                   const TextOptions& options) {
  // The device edges are inclusive, so each far edge is moved one unit out before the conversion
  // and one world unit back afterwards.
  RectWd world = canvas_->rectDvToWd({rect.x1, rect.y1, rect.x2 + 1, rect.y2 + 1});
  --world.x2;
  --world.y2;
  TextOptions drawing = options;
  drawing.flags &= ~textReportsRect;
  drawTextInRectWd(text, world, drawing);
  return rect;
}

}  // namespace canvas
