/*
 * Turns a text into glyphs, lines and bars with their positions. The whole text is first laid out
 * as one line, and its glyphs then serve as the measurements if that line has to be broken.
 * Placing comes last because it needs the widths of all lines. Glyphs count their x from the start
 * of their own line, so placing touches only the lines, which refer to the shared glyphs and shown
 * text by index. A single line can be respaced afterwards.
 */
#include "platform/graphics/text/text_layout.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <utility>

#include "platform/graphics/text/text_shaping.h"

namespace platform {
namespace {

constexpr double unlimited = std::numeric_limits<double>::infinity();

// So that rounding does not break texts that fill their box exactly; as a part of the font's size.
constexpr double tolerance = 1.0 / 1024;

// Which part of the free room lies before the text.
double shareBefore(Align align) {
  return align == Align::near ? 0 : align == Align::center ? 0.5 : 1;
}

// Box height 50 and line spacing 20 have room for 2.5 lines: `wholeLines` gives 2, `clip` alone
// gives 3 with the last one cut. The tolerance keeps 1.9999 from becoming 1 line, or 2.0001 from
// becoming 3.
std::size_t lineLimit(const Font& font, double height, const TextFormat& format) {
  // Large but finite, because the cast to an integer below is undefined for infinity.
  double lines = format.maxLines < 0 ? 1e9 : format.maxLines;
  if (height > 0 && (format.wholeLines || format.clip)) {
    const double fitting = height / font.lineSpacing();
    lines = std::min(lines, format.wholeLines ? std::floor(fitting + tolerance)
                                              : std::ceil(fitting - tolerance));
  }
  return static_cast<std::size_t>(lines);
}

// The glyphs of a line whose characters simply follow one another; gives its width.
double addGlyphs(std::u16string_view text, const Font& font,
                 std::vector<TextLayout::Glyph>& glyphs) {
  double x = 0;
  for (std::uint32_t i = 0; i < text.size(); ++i) {
    const char16_t character = text[i] == u'\t' ? u' ' : text[i];
    // Control characters such as "\n" get no glyph and so no width, which lets the first try run
    // over a text of several lines.
    if (character < u' ') continue;
    const FontFace* face = font.face;
    std::uint32_t glyph = face->glyph(character);
    // Glyph 0 means that the face lacks the character. The face that stands in has its own em, so
    // the scale below is taken from `face` and not from the font.
    if (glyph == 0) {
      face = &face->faceFor(character);
      glyph = face->glyph(character);
    }
    const double advance = font.size * face->advance(glyph) / face->em();
    glyphs.push_back({face, x, 0, advance, glyph, i});
    x += advance;
  }
  return x;
}

}  // namespace

void TextLayout::arrange(std::u16string_view text, const Font& font, const RectF& box,
                         const TextFormat& format) {
  font_ = font;
  box_ = box;
  clipped_ = format.clip;
  rightToLeft_ =
      (format.rightToLeft || needsShaping(text)) && readsRightToLeft(text, format.rightToLeft);
  charactersShown_ = 0;
  shown_.clear();
  glyphs_.clear();
  lines_.clear();
  bars_.clear();

  if (font.face != nullptr && font.size > 0 && !text.empty()) {
    // The tolerance grows with the font: size 16 widens the box by 16 / 1024 = 0.015625.
    const LineRules rules{.width = box.width > 0 ? box.width + tolerance * font.size : unlimited,
                          .maxLines = lineLimit(font, box.height, format),
                          .wrap = format.wrap,
                          .trim = format.trim};
    // Nearly all texts are one line that fits: try that first.
    addLine({text}, format);
    charactersShown_ = text.size();
    // A line that may neither wrap nor be trimmed stays as the first try made it, however wide it
    // is.
    const bool tooWide =
        lines_[0].width > rules.width && (format.wrap || format.trim != Trim::none);
    if (tooWide || rules.maxLines == 0 || text.find(u'\n') != std::u16string_view::npos) {
      breakLine(text, rules, format);
    }
  }
  // Runs for an empty text too, which gets bounds of no size at the aligned place.
  placeLines(format);
}

// Appends a line that is not placed yet.
void TextLayout::addLine(const BrokenLine& line, const TextFormat& format) {
  const std::size_t firstGlyph = glyphs_.size(), firstCharacter = shown_.size();
  shown_ += line.head;
  if (line.ellipsis) shown_ += ellipsis;
  shown_ += line.tail;
  // Taken only after the appends, which may move the memory of `shown_`. Blanks cut off below stay
  // in `shown_` but are not counted as characters of the line.
  std::u16string_view text = std::u16string_view(shown_).substr(firstCharacter);
  if (!format.trailingBlanks) text = withoutTrailingBlanks(text);
  const double width = rightToLeft_ || needsShaping(text)
                           ? shapeLine(text, font_, rightToLeft_, glyphs_)
                           : addGlyphs(text, font_, glyphs_);
  const auto number = [](std::size_t value) { return static_cast<std::uint32_t>(value); };
  lines_.push_back({{},
                    width,
                    number(firstGlyph),
                    number(glyphs_.size() - firstGlyph),
                    number(firstCharacter),
                    number(text.size())});
}

// Replaces the only line by those that the rules make of it.
void TextLayout::breakLine(std::u16string_view text, LineRules rules, const TextFormat& format) {
  widths_.assign(text.size(), 0);
  // This works because the only line starts at character 0, so its glyph places are places in the
  // whole text. Widths are summed, as one character can have several glyphs.
  for (const Glyph& glyph : glyphs_) widths_[glyph.character] += glyph.advance;
  glyphs_.clear();
  // `glyphs_` serves as scratch space here, so the widths must have been read from it before.
  rules.ellipsisWidth = addGlyphs(ellipsis, font_, glyphs_);

  glyphs_.clear();
  shown_.clear();
  lines_.clear();
  charactersShown_ = 0;
  breakLines({text, widths_}, rules, broken_);
  for (const BrokenLine& line : broken_) {
    addLine(line, format);
    charactersShown_ += line.charactersShown;
  }
  broken_.clear();  // it looks into a text that may go away
}

void TextLayout::placeLines(const TextFormat& format) {
  double widest = 0;
  for (const Line& line : lines_) widest = std::max(widest, line.width);
  const double pitch = lines_.empty() ? 0 : font_.lineSpacing();
  const double height = pitch * static_cast<double>(lines_.size());
  // Reading from right to left swaps near and far: near gives 1 - 0 = 1, with all free room at the
  // left.
  const double before =
      format.rightToLeft ? 1 - shareBefore(format.horizontal) : shareBefore(format.horizontal);
  // Centred in a box at x 10 with width 100, a widest line of 60 puts the bounds at 10 + 0.5 * 40
  // = 30. A line of 40 then starts at 30 + 0.5 * 20 = 40. With a box width of 0 the text is
  // centred around x itself.
  bounds_ = {box_.x + before * (box_.width - widest),
             box_.y + shareBefore(format.vertical) * (box_.height - height), widest, height};

  double top = bounds_.y;
  for (Line& line : lines_) {
    line.start = {bounds_.x + before * (widest - line.width), top + font_.ascent()};
    top += pitch;
    if (font_.underline) addBar(line, font_.face->underline());
    if (font_.strikeout) addBar(line, font_.face->strikeout());
  }
}

void TextLayout::addBar(const Line& line, const FontFace::Bar& bar) {
  const double scale = font_.size / font_.face->em();
  const double thickness = std::max(1.0, bar.thickness * scale);
  // `middle` counts upwards from the baseline while y grows downwards, hence the minus. A bar
  // widened to 1 keeps its middle.
  bars_.push_back(
      {line.start.x, line.start.y - bar.middle * scale - thickness / 2, line.width, thickness});
}

void TextLayout::setAdvances(std::span<const double> advances) {
  if (lines_.size() != 1 || glyphs_.empty()) return;
  // What each character lacks. A code unit without a glyph counts to the character before it.
  std::vector<std::optional<double>> lacking(advances.size());
  for (const Glyph& glyph : glyphs_) {
    // Nothing has been changed yet, so widths that do not cover the text leave the layout as it
    // was.
    if (glyph.character >= advances.size()) return;
    lacking[glyph.character] = lacking[glyph.character].value_or(0) - glyph.advance;
  }
  for (std::size_t unit = 0, character = 0; unit < advances.size(); ++unit) {
    if (lacking[unit]) character = unit;
    lacking[character] = lacking[character].value_or(0) + advances[unit];
  }

  double shift = 0;
  // Advances 6 and 6 with 8 and 5 wanted lack 2 and -1: the second glyph moves from 6 to 8, and
  // the line grows from 12 to 13. Where neighbouring glyphs share a character, the last of them
  // takes the difference, so they stay together.
  for (auto glyph = glyphs_.begin(); glyph != glyphs_.end(); ++glyph) {
    glyph->x += shift;
    if (glyph + 1 != glyphs_.end() && glyph[1].character == glyph->character) continue;
    // Leaves 0 behind, so that a character whose glyphs lie apart is not corrected twice.
    const double more = std::exchange(*lacking[glyph->character], 0);
    glyph->advance += more;
    shift += more;
  }
  // Only the width changes: the left end stays where it is, even for centred or right-aligned
  // lines.
  lines_.front().width += shift;
  bounds_.width += shift;
  for (RectF& bar : bars_) bar.width += shift;
}

}  // namespace platform
