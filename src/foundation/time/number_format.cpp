/*
 * Breaks a format into parts once, when it is set, and writes each number by walking through those
 * parts. The number is split and rounded before the walk, so that a carry out of the decimals
 * still reaches the whole part. The first run of decimals in the format sets the precision.
 */
#include "foundation/time/number_format.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>

namespace foundation {
namespace {

std::u16string fixed(double value, std::size_t decimals) {
  // Room for the longest case: a sign, 309 digits, a point and 15 decimals.
  std::array<char, 400> buffer;
  const auto end = std::to_chars(buffer.data(), buffer.data() + buffer.size(), value,
                                 std::chars_format::fixed, static_cast<int>(decimals));
  return std::u16string(buffer.data(), end.ptr);
}

void group(std::u16string& digits, std::size_t size, char16_t separator) {
  if (size == 0) return;
  const std::size_t first = digits.starts_with(u'-') ? 1 : 0;
  // Works from the right and stops short of the sign: "-1234567" by 3 becomes "-1234,567", then
  // "-1,234,567".
  for (std::size_t at = digits.size(); at > first + size;) {
    at -= size;
    digits.insert(at, 1, separator);
  }
}

}  // namespace

std::vector<KlDoubleFormat::Part> KlDoubleFormat::parse(std::u16string_view text) {
  std::vector<Part> parts;
  char16_t previous = 0;
  for (const char16_t letter : text) {
    Part* last = parts.empty() ? nullptr : &parts.back();
    const bool isWhole = last && last->kind == Kind::whole;
    if (letter == u'I') {
      if (!isWhole) {
        parts.push_back({Kind::whole});
      } else if (last->separator) {
        ++last->groupSize;
      }
    } else if (letter == u'D') {
      if (previous == u'D') {
        ++last->length;
      } else {
        // In "I,III.DD" the comma already is the separator of the whole part, so the point is
        // known only as the previous letter and is picked up here.
        const char16_t sign = isWhole && previous != u'I' ? previous : u'\0';
        parts.push_back({.kind = Kind::decimals, .separator = sign});
      }
    } else if (isWhole) {
      // The first such character stays. In "I.DD" that is the point, which is not used for
      // grouping, since the group size remains 0.
      if (!last->separator) last->separator = letter;
    } else if (last && last->kind == Kind::literal) {
      last->literal += letter;
    } else {
      parts.push_back({.kind = Kind::literal, .literal = {letter}});
    }
    previous = letter;
  }
  return parts;
}

void KlDoubleFormat::setFormat(std::u16string_view text) {
  parts_ = parse(text);
  formatText_ = KlString(text);
}

KlString KlDoubleFormat::formatDouble(double value) const {
  // Raised a little, so that 1.005 is rounded up, though it is stored as slightly less.
  const double raised = value + (value < 0 ? -5e-15 : 5e-15);
  double whole = std::trunc(raised);
  std::u16string decimals;
  const auto part = std::find_if(parts_.begin(), parts_.end(),
                                 [](const Part& p) { return p.kind == Kind::decimals; });
  if (part != parts_.end()) {
    decimals = fixed(std::abs(raised - whole), std::min<std::size_t>(part->length, 15));
    // 2.999 with two decimals gives "1.00" here: the 1 is carried into the whole part, then digit
    // and point are cut off.
    if (decimals.front() == u'1') whole += raised < 0 ? -1 : 1;
    decimals.erase(0, 2);
  }
  // Otherwise the whole part has the sign.
  const bool lacksSign =
      raised < 0 && whole == 0 && decimals.find_first_not_of(u'0') != decimals.npos;

  std::u16string text;
  for (const Part& p : parts_) {
    if (p.kind == Kind::literal) {
      text += p.literal;
    } else if (p.kind == Kind::decimals) {
      if (p.separator) text += p.separator;
      text += decimals;
    } else {
      std::u16string digits = fixed(whole == 0 ? 0 : whole, 0);  // never "-0"
      group(digits, p.groupSize, p.separator);
      // −0.25 has the whole part 0 and needs the sign added, while −0.001 with two decimals is
      // written "0.00".
      if (lacksSign) text += u'-';
      text += digits;
    }
  }
  return KlString(text);
}

KlString KlDoubleFormat::doubleToString(double value) const {
  KlString text = formatDouble(value);
  text.trimLeft();
  return text;
}

}  // namespace foundation
