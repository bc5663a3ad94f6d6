#include "platform/graphics/text/text_breaking.h"

#include <algorithm>
#include <numeric>

namespace platform {
namespace {

// Scripts that are written without blanks, and so may be broken between any two characters.
bool isIdeographic(char16_t character) {
  return (character >= 0x2E80 && character <= 0x9FFF) ||  // Chinese and Japanese
         (character >= 0xAC00 && character <= 0xD7A3) ||  // Korean
         (character >= 0xF900 && character <= 0xFAFF) ||
         (character >= 0xFF01 && character <= 0xFF60);
}

constexpr std::u16string_view neverFirst =
    u"!%),.:;?]}"
    u"¢°’”…‰′″℃、。々〉》」』】〕〗ぁぃぅぇぉっゃゅょァィゥェォッャュョ・ー！％），．：；？］｝～";
constexpr std::u16string_view neverLast = u"$([{£¥‘“〈《「『【〔〖（［｛￥";

bool contains(std::u16string_view characters, char16_t character) {
  return characters.find(character) != std::u16string_view::npos;
}

// Whether a line may end before this place. 0 < place < text.size ()
bool mayBreak(std::u16string_view text, std::size_t place) {
  const char16_t before = text[place - 1], after = text[place];
  if (isBlank(after)) return false;
  if (isBlank(before) || before == 0x200B) return true;
  if (before == u'-' || before == 0x2013) {
    // After the hyphen of a compound, but not after a minus or within a date.
    const bool afterWord = place >= 2 && !isBlank(text[place - 2]);
    return afterWord && !(after >= u'0' && after <= u'9');
  }
  return (isIdeographic(before) || isIdeographic(after)) && !contains(neverLast, before) &&
         !contains(neverFirst, after);
}

// A part of a text that stands in one line if it fits.
struct Stretch {
  const MeasuredText& measured;
  std::size_t begin;
  std::size_t end;

  std::u16string_view part(std::size_t from, std::size_t to) const {
    return measured.text.substr(from, to - from);
  }

  // Where the first character stands that does not fit into the width. Blanks always fit.
  std::size_t fitting(double width, std::size_t until) const {
    double sum = 0;
    for (std::size_t i = begin; i < until; ++i) {
      sum += measured.widths[i];
      if (sum > width && !isBlank(measured.text[i])) return i;
    }
    return until;
  }

  // The last place up to `place` where a line may end; `place` itself when there is none.
  std::size_t wordEnd(std::size_t place) const {
    if (place == end) return place;
    for (std::size_t i = place; i > begin; --i) {
      if (mayBreak(measured.text, i)) return i;
    }
    return place;
  }

  // Where the next line starts when the text is wrapped; each line takes one character at least.
  std::size_t wrap(double width) const {
    std::size_t place = wordEnd(fitting(width, end));
    if (place == begin && place < end) {
      do ++place;
      while (place < end && measured.widths[place] == 0);
    }
    return place;
  }

  // What stays visible behind an ellipsis: of a path the last name, else about half of the room.
  std::size_t tail(double room) const {
    const std::size_t separator = part(begin, end).find_last_of(u"\\/");
    const bool path = separator != std::u16string_view::npos;
    const std::size_t first = path ? begin + separator : begin;
    double left = path ? room : room / 2;
    std::size_t place = end;
    for (; place > first; --place) {
      left -= measured.widths[place - 1];
      if (left < 0) break;
    }
    while (place < end && measured.widths[place] == 0) ++place;
    return place;
  }
};

// The stretch, cut where it does not fit. `more` tells that hidden lines follow.
BrokenLine trimmed(const Stretch& line, const LineRules& rules, bool more) {
  BrokenLine result{line.part(line.begin, line.end)};
  const bool fits = line.fitting(rules.width, line.end) == line.end;
  const bool ellipsis = rules.trim >= Trim::ellipsisCharacter && rules.ellipsisWidth <= rules.width;
  if (rules.trim == Trim::none || (fits && !(more && ellipsis))) return result;

  double room = rules.width;
  std::size_t tail = line.end;
  if (ellipsis) room -= rules.ellipsisWidth;
  if (ellipsis && rules.trim == Trim::ellipsisPath && !fits) {
    tail = line.tail(room);
    const auto widths = line.measured.widths.subspan(tail, line.end - tail);
    room -= std::accumulate(widths.begin(), widths.end(), 0.0);
  }
  std::size_t end = line.fitting(room, tail);
  if (rules.trim == Trim::word || rules.trim == Trim::ellipsisWord) end = line.wordEnd(end);
  result.head = withoutTrailingBlanks(line.part(line.begin, end));
  result.ellipsis = ellipsis;
  result.tail = line.part(tail, line.end);
  return result;
}

}  // namespace

bool isBlank(char16_t character) {
  return character == u' ' || character == u'\t' || character == 0x3000;
}

std::u16string_view withoutTrailingBlanks(std::u16string_view text) {
  while (!text.empty() && isBlank(text.back())) text.remove_suffix(1);
  return text;
}

void breakLines(const MeasuredText& measured, const LineRules& rules,
                std::vector<BrokenLine>& lines) {
  const std::u16string_view text = measured.text;
  lines.clear();
  for (std::size_t begin = 0; begin < text.size() && lines.size() < rules.maxLines;) {
    const std::size_t newline = std::min(text.find(u'\n', begin), text.size());
    const std::size_t next = std::min(newline + 1, text.size());
    const bool withReturn = newline > begin && newline < text.size() && text[newline - 1] == u'\r';
    const Stretch stretch{measured, begin, withReturn ? newline - 1 : newline};
    const bool last = lines.size() + 1 == rules.maxLines;
    const std::size_t wrapped = rules.wrap ? stretch.wrap(rules.width) : stretch.end;
    const bool cutsWords = rules.trim != Trim::none && rules.trim != Trim::word;
    if (wrapped < stretch.end && !(last && cutsWords)) {
      lines.push_back({withoutTrailingBlanks(stretch.part(begin, wrapped))});
      lines.back().charactersShown = wrapped - begin;
      begin = wrapped;
      continue;
    }
    lines.push_back(trimmed(stretch, rules, last && next < text.size()));
    BrokenLine& line = lines.back();
    const std::size_t shown = line.head.size() + line.tail.size();
    line.charactersShown = shown == stretch.end - begin ? next - begin : shown;
    begin = next;
  }
}

}  // namespace platform
