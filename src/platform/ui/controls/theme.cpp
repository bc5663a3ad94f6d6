/*
 * Draws the boxes, fields and texts that controls are made of, and measures texts for their
 * layout. Lengths follow the font through `Theme::scaled`. Boxes, rings and fields all end in
 * `fillRounded`. Drawing, abbreviating and underlining share `formatOf`, so that they cut and
 * place a text alike. The caption functions agree on one reading of "&", which keeps the letter
 * that is underlined the same as the key that works.
 */
#include "platform/ui/controls/theme.h"

#include <cmath>
#include <cstdio>
#include <cstring>

namespace controls {
namespace {

using platform::RectF;

// Single bits, which can be joined for bold italic.
constexpr int kBoldStyle = 1;
constexpr int kItalicStyle = 2;

platform::Path roundedBox(const Rect& pixels, double radius) {
  const RectF box{pixels.x - 0.5, pixels.y - 0.5, double(pixels.width), double(pixels.height)};
  // The width of the square around each corner's arc. It is held to the shorter side so that the
  // arcs cannot overlap: a box of 30 by 6 with a radius of 4 gets 6, not 8.
  const double side = std::min({2 * radius, box.width, box.height});
  platform::Path path;
  path.addArc({box.x, box.y, side, side}, 180, 90);
  path.addArc({box.right() - side, box.y, side, side}, 270, 90);
  path.addArc({box.right() - side, box.bottom() - side, side, side}, 0, 90);
  path.addArc({box.x, box.bottom() - side, side, side}, 90, 90);
  path.closeFigure();
  return path;
}

// Fills the whole box for a `ring` of 0, and otherwise only a strip of that width inside its edge.
void fillRounded(Graphics& graphics, const Rect& box, double radius, int ring, Argb color) {
  if (color == 0 || box.empty()) return;
  const platform::SavedState saved(graphics);
  graphics.setSmoothing(true);
  platform::Path path = roundedBox(box, radius);
  // A box too small to have a hole is filled whole: with a ring of 1, a height of 2 leaves none.
  if (const Rect hole = inset(box, ring, ring); ring > 0 && !hole.empty()) {
    const platform::Path inner = roundedBox(hole, std::max(radius - ring, 0.5));
    // The inner outline joins the same path, so that one fill leaves out what lies within it.
    for (const platform::Polyline& line : platform::flattened(inner)) path.addPolygon(line.points);
  }
  graphics.fillPath(platform::Brush(color), path);
}

std::size_t findMnemonicMark(TextView caption) {
  for (std::size_t at = 0; at + 1 < caption.size(); ++at) {
    // The second step of `at` passes "&&" as a pair, so in "A && &B" the mark is found at 5. A
    // lone "&" at the end marks nothing.
    if (caption[at] == u'&' && caption[++at] != u'&') return at - 1;
  }
  return TextView::npos;
}

platform::TextFormat formatOf(const TextStyle& style) {
  return {.horizontal = style.align,
          .vertical = Align::center,
          .trim = style.keepsEnd ? platform::Trim::ellipsisPath : platform::Trim::ellipsisCharacter,
          .wrap = false,
          .wholeLines = false,
          .rightToLeft = style.rightToLeft};
}

}  // namespace

Theme::Theme(TextView family, double fontSize)
    : font(platform::Font::make(family, fontSize)),
      bold(platform::Font::make(family, fontSize, kBoldStyle)),
      italic(platform::Font::make(family, fontSize, kItalicStyle)),
      boldItalic(platform::Font::make(family, fontSize, kBoldStyle | kItalicStyle)) {}

int Theme::scaled(int pixels) const {
  // At a font size of 26, 10 becomes 20; at 16, 28 becomes 34.
  return static_cast<int>(std::lround(pixels * font.size / kUsualFontSize));
}

void Theme::drawBox(Graphics& graphics, const Rect& box, Argb fill, Argb line) const {
  fillRounded(graphics, box, scaled(4), 0, fill);
  // The line comes second, as the fill covers the same box up to its edge.
  fillRounded(graphics, box, scaled(4), 1, line);
}

void Theme::drawFocusRing(Graphics& graphics, const Rect& box) const {
  fillRounded(graphics, box, scaled(4), 2, kAccent);
}

void Theme::drawField(Graphics& graphics, const Rect& box, bool enabled, bool focused) const {
  drawBox(graphics, box, enabled ? kGround : kPanel, enabled ? kFieldLines : kLines);
  // The ring is two pixels wide and covers the field's own line of one.
  if (focused) drawFocusRing(graphics, box);
}

Size measureText(TextView text, const platform::Font& font, int widest) {
  const platform::TextLayout layout(text, font, {0, 0, double(widest), 0},
                                    {.trailingBlanks = true});
  // Rounded up, so that a box of this size does not cut the text. An empty text still gets the
  // height of a line.
  return {platform::clampedToInt(std::ceil(layout.bounds().width)),
          platform::clampedToInt(std::ceil(std::max(layout.bounds().height, font.lineSpacing())))};
}

int roomForText(TextView text, const platform::Font& font) {
  constexpr std::size_t mostLetters = 500;
  constexpr int widestInLetters = 40;
  // At a size of 13 no answer is above 520. Cutting the text first keeps the measuring short for a
  // very long one.
  return std::min(measureText(text.substr(0, mostLetters), font).width,
                  static_cast<int>(widestInLetters * font.size));
}

Text shortened(TextView text) {
  constexpr std::size_t most = 800, mostLines = 20;
  const auto endOfLines = [](auto begin, auto end) {
    std::size_t breaks = 0;
    // Finds the tenth line break, or the end if there are fewer. With reversed iterators it counts
    // from the back.
    return std::find_if(
               begin, end,
               [&](char16_t letter) { return letter == u'\n' && ++breaks == mostLines / 2; }) -
           begin;
  };
  const std::size_t head = std::min<std::size_t>(endOfLines(text.begin(), text.end()), most / 2);
  const std::size_t tail = std::min<std::size_t>(endOfLines(text.rbegin(), text.rend()), most / 2);
  // The two parts meet or overlap, so nothing would be left out. A single line of 1000 letters
  // keeps 400 at each end.
  if (head + tail >= text.size()) return Text(text);
  return Text(text.substr(0, head)) + u" … " + Text(text.substr(text.size() - tail));
}

void drawText(Graphics& graphics, TextView text, const Rect& box, const TextStyle& style) {
  if (box.empty()) return;
  graphics.drawText(text, style.font, style.color, toRectF(box), formatOf(style));
}

Text abbreviateToWidth(TextView text, int width, const TextStyle& style) {
  // A width of 0 would mean no limit, as it does in `measureText`, so at least 1 is asked for.
  const platform::RectF line{0, 0, double(std::max(width, 1)), 0};
  const platform::TextLayout layout(text, style.font, line, formatOf(style));
  return layout.lines().empty() ? Text() : Text(layout.text(layout.lines().front()));
}

void fill(Graphics& graphics, const Rect& area, Argb color) {
  graphics.fillRectangle(platform::Brush(color), toRectF(area));
}

Rect inset(const Rect& rect, int x, int y) {
  // The size stops at 0, so a box that is too small becomes empty and not negative.
  return {rect.x + x, rect.y + y, std::max(rect.width - 2 * x, 0),
          std::max(rect.height - 2 * y, 0)};
}

RectF toRectF(const Rect& rect) {
  return {double(rect.x), double(rect.y), double(rect.width), double(rect.height)};
}

Text digitsOf(int number, int leastDigits) {
  char digits[32];
  // The width counts a minus sign too: 7 in two digits is "07", and -7 in three is "-07".
  std::snprintf(digits, sizeof digits, "%0*d", leastDigits, number);
  return {digits, digits + std::strlen(digits)};
}

Text plainCaption(TextView caption) {
  Text plain;
  for (std::size_t at = 0; at < caption.size(); ++at) {
    // Drops the "&" and keeps what follows, so "&Save && close" gives "Save & close". One at the
    // very end stays.
    if (caption[at] == u'&' && at + 1 < caption.size()) ++at;
    plain += caption[at];
  }
  return plain;
}

Key mnemonicOf(TextView caption) {
  const std::size_t mark = findMnemonicMark(caption);
  if (mark == TextView::npos) return Key::none;
  const char16_t letter = caption[mark + 1];
  // Small letters become capitals, so "&ok" and "&OK" give the same key.
  return Key{letter >= u'a' && letter <= u'z' ? letter - u'a' + u'A' : letter};
}

// The line is left out where letters are cut off.
void drawCaption(Graphics& graphics, TextView caption, const Rect& box, const TextStyle& style) {
  const Text plain = plainCaption(caption);
  drawText(graphics, plain, box, style);
  const std::size_t mark = findMnemonicMark(caption);
  if (mark == TextView::npos || box.empty()) return;
  // The marks before the letter are not in the plain text, so its index is counted without them:
  // in "A && &B" the mark is at 5, but the B is at 4 in "A & B".
  const std::size_t letter = plainCaption(caption.substr(0, mark)).size();
  // The same text, box and style as in `drawText`, or the line would not lie under its letter.
  const platform::TextLayout layout(plain, style.font, toRectF(box), formatOf(style));
  if (layout.charactersShown() < plain.size()) return;
  const platform::TextLayout::Line& line = layout.lines().front();
  for (const platform::TextLayout::Glyph& glyph : layout.glyphs(line)) {
    if (glyph.character != letter) continue;
    const int left = static_cast<int>(std::lround(line.start.x + glyph.x));
    // The right edge is rounded from the sum, not from the advance alone, so the line ends within
    // half a pixel of the letter.
    const int right = static_cast<int>(std::lround(line.start.x + glyph.x + glyph.advance));
    const int below = static_cast<int>(std::lround(line.start.y)) + 1;
    fill(graphics, {left, below, right - left, 1}, style.color);
  }
}

}  // namespace controls
