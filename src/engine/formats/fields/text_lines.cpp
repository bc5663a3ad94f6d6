/*
 * Cuts texts into lines that fit a width, knowing fonts only through the widthOf callback.
 * breakLines goes paragraph by paragraph and has nextLine take off one line at a time until the
 * text or the line count is used up. The pieces are views into the caller's text and live no
 * longer than it does. The fitting helpers search by bisection, so they need a width that does not
 * shrink as a text grows.
 */
#include "engine/formats/fields/text_lines.h"

#include <algorithm>

#include "foundation/core/characters.h"

namespace engine {
namespace {

using Chars16 = std::u16string_view;

// The largest count up to `most` for which `fits` holds. Short texts are tried whole at once.
template <class Fits>
std::size_t largestFitting(std::size_t most, Fits fits) {
  // The limit doubles while it holds, then the gap is halved: if 100 of 200 units fit, 64 holds,
  // 128 does not, and the search between them ends at 100. The answer 0 also stands for a first
  // unit that is too wide.
  constexpr std::size_t firstTry = 64;
  std::size_t good = 0;
  std::size_t bad = std::min(most, firstTry);
  for (; fits(bad); bad = std::min(most, 2 * bad)) {
    if (bad == most) return most;
    good = bad;
  }
  while (bad - good > 1) {
    const std::size_t middle = good + (bad - good) / 2;
    (fits(middle) ? good : bad) = middle;
  }
  return good;
}

// Neither ends between the halves of a character.
Chars16 fittingStart(Chars16 text, int32_t width, const TextWidth& widthOf) {
  const std::size_t count = largestFitting(
      text.size(), [&](std::size_t n) { return widthOf(text.substr(0, n)) <= width; });
  // If the first unit left out is a low surrogate, its other half was the last one taken and has
  // to go too.
  const bool splits = count > 0 && count < text.size() && isLowSurrogate(text[count]);
  return text.substr(0, count - splits);
}

Chars16 fittingEnd(Chars16 text, int32_t width, const TextWidth& widthOf) {
  const Chars16 end = text.substr(text.size() - largestFitting(text.size(), [&](std::size_t n) {
                                    return widthOf(text.substr(text.size() - n)) <= width;
                                  }));
  return end.substr(!end.empty() && isLowSurrogate(end.front()));
}

Chars16 upTo(char16_t unit, Chars16 text, std::size_t from = 0) {
  return text.substr(0, text.find(unit, from));
}

// Without the carriage return that may stand before its line feed.
Chars16 firstParagraphOf(Chars16 text) {
  const Chars16 paragraph = upTo(u'\n', text);
  return paragraph.substr(0, paragraph.size() - paragraph.ends_with(u'\r'));
}

// The next line of a paragraph.
struct LineBreak {
  Chars16 line;
  std::size_t used;  // with the blank behind it, and with what was dropped
  TextCut cut = TextCut::none;
};

LineBreak nextLine(Chars16 rest, const LineRules& rules, bool isLast, const TextWidth& widthOf) {
  const Chars16 fitting = fittingStart(rest, rules.width, widthOf);
  if (fitting.size() == rest.size()) return {rest, rest.size()};

  const bool wraps = rules.wordWrap && rules.lineCount > 1;
  // The search starts on the unit behind the fitting part, so a word that ends exactly at the edge
  // stays whole: “one two three” with room for seven units finds the blank at 7 and gives “one
  // two”.
  const std::size_t blank = wraps ? rest.rfind(u' ', fitting.size()) : Chars16::npos;
  // The last line is filled with what it can take of the last word.
  const bool fillsUp = isLast && rest.find(u' ', fitting.size()) == Chars16::npos;
  // A blank at 0 is refused, since it would make an empty line.
  if (blank != Chars16::npos && blank > 0 && !fillsUp) return {rest.substr(0, blank), blank + 1};

  const bool keepsWords = rules.cutMode == CutMode::keepWordsComplete;
  const bool clips = rules.cutMode == CutMode::clipWords;
  if (wraps && !keepsWords && !clips && !fitting.empty()) {
    return {fitting, fitting.size(), TextCut::wordBroken};
  }
  const Chars16 whole = wraps ? upTo(u' ', rest, fitting.size()) : rest;
  if (keepsWords) {
    return {whole, whole.size() + 1, wraps && !isLast ? TextCut::wordBroken : TextCut::textLost};
  }
  // What is dropped counts as used, plus one for the blank. So `used` is above 0 even when not one
  // unit fits, and breakLines comes to an end.
  return {clips && rules.keepsEnd ? fittingEnd(whole, rules.width, widthOf) : fitting,
          whole.size() + 1, TextCut::textLost};
}

}  // namespace

Chars16 firstParagraphs(Chars16 text, int count) {
  std::size_t end = text.find(u'\n');
  while (--count > 0 && end != text.npos) end = text.find(u'\n', end + 1);
  if (end == text.npos) return text;
  return text.substr(0, end > 0 && text[end - 1] == u'\r' ? end - 1 : end);
}

Chars16 fitLine(Chars16 text, const LineRules& rules, const TextWidth& widthOf) {
  const Chars16 line = firstParagraphOf(text);
  const Chars16 fitting = (rules.keepsEnd ? fittingEnd : fittingStart)(line, rules.width, widthOf);
  if (rules.cutMode != CutMode::keepWordsComplete || fitting.size() == line.size()) return fitting;
  // Completes the word at the cut, so the result may be wider than the rules say.
  if (!rules.keepsEnd) return upTo(u' ', line, fitting.size());
  const std::size_t blank = line.rfind(u' ', line.size() - fitting.size() - 1);
  return blank == Chars16::npos ? line : line.substr(blank + 1);
}

TextCut breakLines(Chars16 text, const LineRules& rules, const TextWidth& widthOf,
                   std::vector<Chars16>& lines) {
  lines.clear();
  TextCut worst = TextCut::none;
  while (!text.empty()) {
    Chars16 paragraph = firstParagraphOf(text);
    // Takes the line feed along with a carriage return before it. A feed at the very end of the
    // text begins no further line, while an empty paragraph in between gives an empty one.
    text.remove_prefix(std::min(upTo(u'\n', text, paragraph.size()).size() + 1, text.size()));
    do {
      const int left = rules.lineCount - static_cast<int>(lines.size());
      if (left <= 0) return TextCut::textLost;
      const LineBreak next = nextLine(paragraph, rules, left == 1, widthOf);
      lines.push_back(next.line);
      // This needs the values of TextCut to rise with the severity of the loss.
      worst = std::max(worst, next.cut);
      paragraph.remove_prefix(std::min(next.used, paragraph.size()));
    } while (!paragraph.empty());
  }
  return worst;
}

int32_t widthForLines(Chars16 text, LineRules rules, const TextWidth& widthOf) {
  const int32_t whole = widthOf(text);
  if (rules.lineCount <= 1) return whole;
  std::vector<Chars16> lines;
  rules.width = whole / rules.lineCount;
  // With a whole width of 1000 and four lines it tries 250, 276, 304 and so on; once it reaches
  // the whole width it stops without another test.
  while (rules.width < whole && breakLines(text, rules, widthOf, lines) != TextCut::none) {
    // The added 1 keeps widths below 10 growing, where a tenth is rounded away.
    rules.width = limited(int64_t(rules.width) * 11 / 10 + 1);
  }
  return rules.width;
}

}  // namespace engine
