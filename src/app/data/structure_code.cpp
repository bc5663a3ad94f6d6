/*
 * Builds, trims and takes apart the codes that tell a node's place in a hierarchy. A single
 * delimiter means plain numbers with that character between them; a longer text is parsed by
 * StructurePattern into levels, each with a kind of digit, a width and a separator. Trimming and
 * the search for parents both rest on endsOfParts, unless the pattern has no separator: then
 * single characters count.
 */
#include "app/data/structure_code.h"

#include <algorithm>

namespace app {
namespace {

constexpr int kLetters = 26;

// The first digit of the numbers that a character of a pattern stands for; 0 for a separator.
char16_t getCodeClass(char16_t character) {
  if (isDigit(character)) return u'0';
  if (character >= u'A' && character <= u'Z') return u'A';
  return character >= u'a' && character <= u'z' ? u'a' : 0;
}

TextView withoutZeroParts(TextView code, char16_t delimiter) {
  for (std::size_t last; (last = code.rfind(delimiter)) != code.npos; code = code.substr(0, last)) {
    const TextView part = code.substr(last + 1);
    if (last == 0 || part.find_first_not_of(u'0') != part.npos) break;
  }
  return code;
}

// For patterns whose last level is padded with zeros.
TextView withoutZeroPlaces(TextView code, TextView pattern) {
  // The code needs two characters or more, or this index would wrap around; trimStructureCode sees
  // to that.
  if (code.size() > pattern.size() + 1 || pattern[code.size() - 2] != u'0') return code;
  for (std::size_t length = code.size(); length > 0; --length) {
    const bool isSeparator = length <= pattern.size() && !getCodeClass(pattern[length - 1]);
    if (!isSeparator && code[length - 1] != u'0') return code.substr(0, length);
  }
  return {};
}

}  // namespace

StructurePattern::StructurePattern(TextView delimiters) : further_{u'0', 1, u'.'} {
  // No levels are stored, so levelAt answers with `further_` for each one.
  if (delimiters.size() == 1) {
    further_.separator = delimiters[0];
    return;
  }
  for (std::size_t i = 0; i < delimiters.size(); ++i) {
    const char16_t firstDigit = getCodeClass(delimiters[i]);
    if (!firstDigit) {
      // Only the first separator behind a level counts; one at the start, or a second in a row, is
      // dropped. "A.1.00" gives a letter, a number of width 1 and a number of width 2.
      if (!levels_.empty() && !levels_.back().separator) levels_.back().separator = delimiters[i];
    } else if (i > 0 && delimiters[i] == delimiters[i - 1]) {
      ++levels_.back().width;
    } else {
      levels_.push_back({firstDigit, 1, 0});
    }
  }
  // Otherwise a level beyond the pattern would run into the last one.
  if (!levels_.empty() && !levels_.back().separator) levels_.back().separator = further_.separator;
}

StructurePattern::Level StructurePattern::levelAt(std::size_t index) const {
  return index < levels_.size() ? levels_[index] : further_;
}

void StructurePattern::appendPart(Text& code, int level, int number) const {
  if (level > 0 && levelAt(level - 1).separator) code += levelAt(level - 1).separator;
  const auto [firstDigit, width, separatorBehind] = levelAt(level);
  const bool isNumber = firstDigit == u'0';
  const int base = isNumber ? 10 : kLetters;
  Text part;
  // Letters count from "A" for 1, hence the number less one: 27 leaves 26, which gives "A" and
  // then "B" before it. The width is a minimum: with width 2, 7 becomes "07" and 123 stays whole.
  for (int rest = isNumber ? number : number - 1; rest > 0 || std::ssize(part) < width;
       rest /= base) {
    part.insert(0, 1, static_cast<char16_t>(firstDigit + rest % base));
  }
  code += part;
}

Text trimStructureCode(TextView delimiters, TextView code) {
  if (code.size() < 2 || delimiters.empty()) return Text(code);
  if (delimiters.size() == 1) return Text(withoutZeroParts(code, delimiters[0]));
  const TextView shortest = withoutZeroPlaces(code, delimiters);
  if (shortest.empty() || !structureCodeDelimiter(delimiters)) return Text(shortest);

  // Only whole parts go: the tenth child of 3 is not "3.1".
  for (const std::size_t end : StructurePattern(delimiters).endsOfParts(code)) {
    // With "A.1.00", "A.1.00" is cut to length 3, where a part ends: "A.1". "A.1.10" is cut to 5,
    // but its parts end at 1 and 3, so it stays whole.
    if (end >= shortest.size()) return Text(code.substr(0, end));
  }
  return Text(code);
}

std::vector<std::size_t> StructurePattern::endsOfParts(TextView code) const {
  std::vector<std::size_t> ends;
  for (std::size_t start = 0;;) {
    const Level level = levelAt(ends.size());
    const std::size_t end =
        level.separator ? code.find(level.separator, start) : start + level.width;
    // An end at or beyond the size belongs to the last part, which is not listed. "1.2.3" gives 1
    // and 3.
    if (end >= code.size()) return ends;
    ends.push_back(end);
    start = level.separator ? end + 1 : end;
  }
}

bool StructurePattern::isFollowedBy(TextView code) const {
  std::vector<std::size_t> ends = endsOfParts(code);
  ends.push_back(code.size());
  std::size_t start = 0;
  for (std::size_t i = 0; i < ends.size(); ++i) {
    const Level level = levelAt(i);
    const TextView part = code.substr(start, ends[i] - start);
    const auto isDigitOfLevel = [&](char16_t c) { return getCodeClass(c) == level.firstDigit; };
    // Widths are not checked, but an empty part fails, as in "1..2" or "1.2.".
    if (part.empty() || !std::ranges::all_of(part, isDigitOfLevel)) return false;
    start = ends[i] + (level.separator != 0);
  }
  return true;
}

// The results are views into `code`, whose text must outlive them. With "A.1.00", "A.1.05" yields
// "A.1", "A" and the empty code; with a single delimiter the empty code is left out.
std::vector<TextView> parentCodesOf(TextView delimiters, TextView code) {
  std::vector<TextView> codes;
  if (delimiters.size() > 1 && !code.empty()) codes.emplace_back();
  if (delimiters.empty() || !structureCodeDelimiter(delimiters)) {
    for (std::size_t end = 1; end < code.size(); ++end) codes.push_back(code.substr(0, end));
  } else {
    for (const std::size_t end : StructurePattern(delimiters).endsOfParts(code)) {
      codes.push_back(code.substr(0, end));
    }
  }
  std::ranges::reverse(codes);
  return codes;
}

bool isNumericStructureCode(TextView delimiters, TextView code) {
  // A pattern says nothing against a code, so any that is not empty counts. With one delimiter the
  // last part decides: "1.2" and "1.2." count, "1.x" does not.
  if (code.empty() || delimiters.size() != 1) return !code.empty();
  const TextView last = code.substr(code.rfind(delimiters[0]) + 1);
  return last.empty() || isDigit(last[0]);
}

char16_t structureCodeDelimiter(TextView delimiters) {
  if (delimiters.size() <= 1) return delimiters.empty() ? u'.' : delimiters[0];
  const auto separator = std::ranges::find_if_not(delimiters, getCodeClass);
  return separator == delimiters.end() ? 0 : *separator;
}

}  // namespace app
