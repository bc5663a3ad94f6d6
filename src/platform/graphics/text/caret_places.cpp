/*
 * Lays out a line once and keeps, for each code unit, the span it covers and its reading
 * direction. The constructor does all the measuring; the other methods only read letters_. placeAt
 * relies on caretAt, so both agree on where a caret stands.
 */
#include "platform/graphics/text/caret_places.h"

#include <algorithm>
#include <cmath>

#include "platform/graphics/text/text_layout.h"
#include "platform/graphics/text/text_shaping.h"

namespace platform {

CaretPlaces::CaretPlaces(std::u16string_view line, const Font& font, bool usuallyRightToLeft) {
  const TextLayout layout(
      line, font, {}, {.wrap = false, .trailingBlanks = true, .rightToLeft = usuallyRightToLeft});
  width_ = layout.bounds().width;
  rightToLeft_ = layout.rightToLeft();
  letters_.resize(line.size());
  // Without a laid out line the letters keep empty spans at 0.
  if (layout.lines().empty()) return;

  // What the glyphs cover, at the first letter that they show.
  std::vector<bool> hasGlyph(line.size());
  double x = 0;
  for (const TextLayout::Glyph& glyph : layout.glyphs(layout.lines()[0])) {
    Span& span = letters_[glyph.character].span;
    // Several glyphs can show one letter: the first sets where it begins, and each later one
    // extends it.
    if (!hasGlyph[glyph.character]) span.from = x;
    hasGlyph[glyph.character] = true;
    span.to = x += glyph.advance;
  }
  const std::vector<bool> directions = directionsIn(line, rightToLeft_);
  for (std::size_t i = 0; i < line.size(); ++i) letters_[i].rightToLeft = directions[i];
  // Letters that are joined in one glyph share it equally.
  for (std::size_t first = 0, end = 0; first < line.size(); first = end) {
    // The group reaches up to the next letter with a glyph of its own. A glyph from 10 to 40 for
    // three letters gives each 10; read from right to left, the first gets 30 to 40.
    end = std::find(hasGlyph.begin() + first + 1, hasGlyph.end(), true) - hasGlyph.begin();
    const Span whole = letters_[first].span;
    const double share = (whole.to - whole.from) / static_cast<double>(end - first);
    for (std::size_t i = first; i < end; ++i) {
      const std::size_t before = directions[first] ? end - 1 - i : i - first;
      const double from = whole.from + share * static_cast<double>(before);
      letters_[i].span = {from, from + share};
    }
  }
}

double CaretPlaces::caretAt(std::size_t place) const {
  if (letters_.empty()) return 0;
  const bool isBehind = place >= letters_.size();
  const auto& [span, turns] = isBehind ? letters_.back() : letters_[place];
  // In front is the left edge, or the right one when read from right to left; behind the last
  // letter it is the other way round.
  return turns == isBehind ? span.from : span.to;
}

std::size_t CaretPlaces::placeAt(double x) const {
  std::size_t nearest = 0;
  // Tries every place, as carets need not go steadily to the right in mixed text. Of equally near
  // ones the first wins.
  for (std::size_t place = 1; place <= letters_.size(); ++place) {
    if (std::abs(caretAt(place) - x) < std::abs(caretAt(nearest) - x)) nearest = place;
  }
  return nearest;
}

std::vector<CaretPlaces::Span> CaretPlaces::spansOf(std::size_t from, std::size_t to) const {
  std::vector<Span> spans;
  for (std::size_t i = from; i < std::min(to, letters_.size()); ++i) {
    spans.push_back(letters_[i].span);
  }
  // Neighbours in the text may stand apart on the line, so spans are sorted before they are
  // joined.
  std::ranges::sort(spans, {}, &Span::from);
  constexpr double kTouching = 0.01;
  std::vector<Span> joined;
  for (const Span& span : spans) {
    if (joined.empty() || span.from > joined.back().to + kTouching) {
      joined.push_back(span);
    } else {
      joined.back().to = std::max(joined.back().to, span.to);
    }
  }
  return joined;
}

}  // namespace platform
