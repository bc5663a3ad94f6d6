/*
 * Learns from a format such as "I.III,DD" which signs part the groups and the decimals and which
 * texts stand around the number, then reads typed numbers by these rules. The constructor fills
 * the fields, and the other methods only read them. Reading strips the surroundings first, then
 * splits at the decimal sign and leaves the whole part to a check of its groups.
 */
#include "app/base/texts/number_format.h"

#include <algorithm>

namespace app {
namespace {

constexpr TextView kDigits = u"ID";
constexpr std::size_t kGroup = 3;

// What stands between two letters of a format.
char16_t signBetween(TextView format, char16_t one, char16_t other) {
  // A sign counts only when it stands alone between the two letters; the first such place wins.
  for (std::size_t at = 1; at + 1 < format.size(); ++at) {
    const bool isSign = kDigits.find(format[at]) == kDigits.npos;
    if (isSign && format[at - 1] == one && format[at + 1] == other) return format[at];
  }
  return 0;
}

bool areDigits(TextView text) { return std::ranges::all_of(text, isDigit); }

}  // namespace

Text withNarrowSigns(TextView typed) {
  constexpr char16_t kFirst = u'\uFF01', kLast = u'\uFF5E', kWideBlank = u'\u3000';
  Text text(typed);
  for (char16_t& unit : text) {
    // The full-width forms run parallel to ASCII, so one shift fits all: U+FF11 less 0xFEE0 is
    // "1".
    if (unit >= kFirst && unit <= kLast) unit -= kFirst - u'!';
    if (unit == kWideBlank) unit = u' ';
  }
  return text;
}

NumberFormat::NumberFormat(TextView format) {
  const std::size_t first = format.find_first_of(kDigits);
  if (first == format.npos) return;
  before_ = trim(format.substr(0, first));
  behind_ = trim(format.substr(format.find_last_of(kDigits) + 1));
  groupSign_ = signBetween(format, u'I', u'I');
  if (const char16_t sign = signBetween(format, u'I', u'D')) decimalSign_ = sign;
}

std::optional<Text> NumberFormat::read(TextView typed) const {
  // The views below point into this copy, so it has to live until the end.
  const Text narrow = withNarrowSigns(typed);
  TextView number = trim(narrow);
  if (number.starts_with(before_)) number = trim(number.substr(before_.size()));
  if (!behind_.empty() && number.ends_with(behind_)) {
    number = trim(number.substr(0, number.size() - behind_.size()));
  }
  Text sign;
  if (number.starts_with(u'-') || number.starts_with(u'+')) {
    sign = number.substr(0, 1);
    number.remove_prefix(1);
  }
  if (number.ends_with(u'%')) number = trim(number.substr(0, number.size() - 1));

  std::size_t point = number.find(decimalSign_);
  // Where there are no groups, the other sign is as good, unless it could be meant for one.
  if (point == number.npos && groupSign_ == 0) {
    point = number.find(decimalSign_ == u'.' ? u',' : u'.');
    // Three digits behind the sign look like a group, so "1,000" is refused while "1,5" passes.
    if (point != number.npos && number.size() - point - 1 == kGroup) return std::nullopt;
  }
  const std::optional<Text> whole = readDigits(number.substr(0, point));
  const TextView decimals = point == number.npos ? TextView() : number.substr(point + 1);
  // Either side of the sign may be empty, but not both: ",5" and "5," pass, a lone "," doesn't.
  if (!whole || !areDigits(decimals) || (whole->empty() && decimals.empty())) return std::nullopt;
  // Keeps the decimal sign that was typed: with "I.III,DD", "1.234,5" gives "1234,5".
  if (!decimals.empty()) return sign + *whole + number[point] + Text(decimals);
  return sign + *whole;
}

// All groups but the first are full.
std::optional<Text> NumberFormat::readDigits(TextView whole) const {
  Text digits;
  for (bool isFirst = true;; isFirst = false) {
    const std::size_t end = groupSign_ == 0 ? whole.npos : whole.find(groupSign_);
    const TextView group = whole.substr(0, end);
    const bool isOnly = isFirst && end == whole.npos;
    // One to three digits come first, then exactly three each time: "1.000" gives "1000", "10.00"
    // fails at "00". A number without a group sign may have any length.
    const bool isFull = isFirst ? !group.empty() && group.size() <= kGroup : group.size() == kGroup;
    if (!areDigits(group) || !(isOnly || isFull)) return std::nullopt;
    digits += group;
    if (end == whole.npos) return digits;
    whole.remove_prefix(end + 1);
  }
}

Text NumberFormat::withOwnSign(Text number) const {
  std::ranges::replace(number, u'.', decimalSign_);
  return number;
}

Text NumberFormat::example() const {
  const Text group = groupSign_ == 0 ? Text() : Text{groupSign_};
  return u'1' + group + u"234" + decimalSign_ + u'5';
}

}  // namespace app
