#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/graphics/geometry.h"
#include "platform/graphics/text/font_face.h"
#include "platform/graphics/text/text_breaking.h"

namespace platform {

enum class Align : unsigned char { near, center, far };

struct TextFormat {
  Align horizontal = Align::near;  // near is left, for right-to-left texts right
  Align vertical = Align::near;    // near is the top
  Trim trim = Trim::none;
  bool wrap = true;             // at the width of the box
  bool wholeLines = true;       // leaves out lines that do not fit into the height of the box
  int maxLines = -1;            // and those beyond this number; −1: no limit
  bool clip = false;            // draws only inside of the box, and no lines below it
  bool trailingBlanks = false;  // blanks before the end of the text, or before "\n", are measured
  bool rightToLeft = false;     // aligned so; also read so, unless its letters say otherwise

  bool operator==(const TextFormat&) const = default;
};

// For a text whose left end is known, whichever way it runs.
constexpr TextFormat fromLeft(bool rightToLeft) {
  return {.horizontal = rightToLeft ? Align::far : Align::near, .rightToLeft = rightToLeft};
}

// A text broken into lines and placed: all that is needed to measure or to draw it. No kerning, no
// ligatures, no padding; the first baseline lies at top + ascent, the next ones the line spacing
// further down. One object can arrange text after text and keeps its memory.
class TextLayout {
 public:
  TextLayout() = default;
  TextLayout(std::u16string_view text, const Font& font, const RectF& box = {},
             const TextFormat& format = {}) {
    arrange(text, font, box, format);
  }

  // Without a width or a height (0) the box is unlimited in that direction, and its x or y is where
  // the text is aligned. "\n" and "\r\n" start a new line.
  void arrange(std::u16string_view text, const Font& font, const RectF& box = {},
               const TextFormat& format = {});

  // Spaces a single line by the caller's widths, one for each code unit. The glyphs keep their
  // shape.
  void setAdvances(std::span<const double> advances);

  const RectF& box() const { return box_; }  // as it was given
  // The box around all lines: the widest advance, and line spacing times lines.
  const RectF& bounds() const { return bounds_; }
  bool rightToLeft() const { return rightToLeft_; }  // how it is read
  int lineCount() const { return static_cast<int>(lines_.size()); }
  // How many code units of the text are shown, trimmed ones left out.
  std::size_t charactersShown() const { return charactersShown_; }

  struct Glyph {
    const FontFace* face;
    double x;  // origin, from the start of the line
    double y;  // origin, below the baseline; 0 except for marks of complex scripts
    double advance;
    std::uint32_t index;
    std::uint32_t character;  // where its character starts in the text of the line
  };
  struct Line {
    PointF start;  // left end of the baseline
    double width;
    std::uint32_t firstGlyph, glyphCount;
    std::uint32_t firstCharacter, characterCount;
  };
  const Font& font() const { return font_; }
  std::span<const Line> lines() const { return lines_; }
  // From left to right.
  std::span<const Glyph> glyphs(const Line& line) const {
    return std::span(glyphs_).subspan(line.firstGlyph, line.glyphCount);
  }
  // What the lines show, ellipses included, in reading order.
  std::u16string_view text(const Line& line) const {
    return std::u16string_view(shown_).substr(line.firstCharacter, line.characterCount);
  }
  // Underlines and strikeouts, to be filled with the colour of the text. At least one unit thick.
  std::span<const RectF> bars() const { return bars_; }
  // What drawing is limited to; nothing outside of the format's `clip`.
  const RectF* clip() const { return clipped_ ? &box_ : nullptr; }

 private:
  void addLine(const BrokenLine& line, const TextFormat& format);
  void breakLine(std::u16string_view text, LineRules rules, const TextFormat& format);
  void placeLines(const TextFormat& format);
  void addBar(const Line& line, const FontFace::Bar& bar);

  Font font_;
  RectF box_;
  RectF bounds_;
  bool clipped_ = false;
  bool rightToLeft_ = false;
  std::size_t charactersShown_ = 0;
  std::u16string shown_;
  std::vector<Glyph> glyphs_;
  std::vector<Line> lines_;
  std::vector<RectF> bars_;
  std::vector<double> widths_;  // the last two are kept for their memory
  std::vector<BrokenLine> broken_;
};

}  // namespace platform
