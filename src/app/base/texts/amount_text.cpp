/*
 * Splits the number at the start of a text into digits and marks, and decides whether its last
 * mark divides groups or stands before decimals. The splitting is done once, in readAmount; the
 * readers build a plain text or a double from it, while DecimalMark gathers what the amounts of a
 * column tell about their mark. A decimal mark of 0 means that it isn't known.
 */
#include "app/base/texts/amount_text.h"

#include <algorithm>
#include <charconv>

namespace app {
namespace {

constexpr std::size_t kGroupDigits = 3;

bool isPointOrComma(char16_t unit) { return unit == u'.' || unit == u','; }
bool isOtherGroupMark(char16_t unit) {
  return TextView(u" '\u2019\u00A0\u2009\u202F").find(unit) != TextView::npos;
}
std::size_t countDigits(TextView text) {
  return std::ranges::find_if_not(text, isDigit) - text.begin();
}

// Where it may do so.
bool dividesGroups(char16_t mark, char16_t decimalMark) {
  // An unknown decimal mark proves nothing, so with 0 the text "1.200" keeps its point.
  return decimalMark != 0 && decimalMark != mark;
}

struct Amount {
  Text digits;                 // with their minus, and without marks
  std::size_t lastDigits = 0;  // those behind the last mark
  char16_t mark = 0;           // the last one ...
  char16_t groupMark = 0;      // ... and those before it
  bool isInGroups = false;     // whether each mark has three digits behind it
  TextView rest;

  // This and the next can both hold: "1.200" may end in a group or in decimals. "1.200,50" can
  // only have decimals, and "1.200.300" only groups.
  bool mayEndInGroup() const { return isInGroups && (groupMark == 0 || groupMark == mark); }
  bool mayHaveDecimals() const { return isPointOrComma(mark) && mark != groupMark; }
};

std::optional<Amount> readAmount(TextView text) {
  text = trimLeft(text);
  Amount amount;
  if (text.starts_with(u'-')) amount.digits = u'-';
  if (text.starts_with(u'-') || text.starts_with(u'+')) text.remove_prefix(1);
  const std::size_t first = countDigits(text);
  // A leading group has one to three digits and no zero in front, so the point in "0.500" or
  // "1234.500" can't divide groups.
  amount.isInGroups = first > 0 && first <= kGroupDigits && text[0] != u'0';
  amount.digits += text.substr(0, first);
  text.remove_prefix(first);

  while (!text.empty() && (isPointOrComma(text[0]) || isOtherGroupMark(text[0]))) {
    const char16_t mark = text[0];
    const std::size_t count = countDigits(text.substr(1));
    const bool isFirst = amount.mark == 0;
    // A later point or comma needs a digit behind it, so "12,5, net" ends before its second comma.
    // Blanks and the like need exactly three digits, which leaves "5 days" at 5.
    const bool belongsToAmount =
        isPointOrComma(mark)
            ? isFirst || count > 0
            : count == kGroupDigits && amount.isInGroups && (isFirst || amount.mark == mark);
    if (!belongsToAmount) break;
    // Another mark makes the last one a group mark, and it must be able to be one: "1.2.3" fails
    // here.
    if (!isFirst && !amount.mayEndInGroup()) return std::nullopt;
    amount.groupMark = amount.mark;
    amount.mark = mark;
    amount.isInGroups &= count == kGroupDigits;
    amount.lastDigits = count;
    amount.digits += text.substr(1, count);
    text.remove_prefix(1 + count);
  }
  amount.rest = text;
  const bool hasDigits = !amount.digits.empty() && isDigit(amount.digits.back());
  const bool isNumber = amount.mark == 0 || amount.mayEndInGroup() || amount.mayHaveDecimals();
  return hasDigits && isNumber ? std::optional(std::move(amount)) : std::nullopt;
}

}  // namespace

std::optional<Text> withoutGroups(TextView text, char16_t decimalMark) {
  std::optional<Amount> amount = readAmount(text);
  if (!amount) return std::nullopt;
  const bool endsInGroup = amount->mayEndInGroup() && dividesGroups(amount->mark, decimalMark);
  // For "1.200,50" the digits are "120050" with two behind the mark, so the comma goes back in at
  // index 4.
  if (amount->mayHaveDecimals() && !endsInGroup)
    amount->digits.insert(amount->digits.size() - amount->lastDigits, 1, amount->mark);
  return amount->digits.append(amount->rest);
}

bool mayHaveGroups(TextView text) {
  const std::size_t mark = text.find_first_of(u".,");
  return mark != text.npos && countDigits(text.substr(mark + 1)) == kGroupDigits;
}

std::optional<double> leadingAmount(TextView text, char16_t decimalMark) {
  const std::optional<Text> plain = withoutGroups(text, decimalMark);
  if (!plain) return std::nullopt;
  std::string number = toUtf8(*plain);
  // The conversion knows only the point as decimal mark. It would also refuse a plus sign, but
  // readAmount has dropped that. A number too large for a double gives nothing.
  std::ranges::replace(number, ',', '.');
  double value = 0;
  const auto result = std::from_chars(number.data(), number.data() + number.size(), value);
  return result.ec == std::errc() ? std::optional(value) : std::nullopt;
}

void DecimalMark::look(TextView text) {
  const std::optional<Amount> amount = readAmount(text);
  if (!amount || !isPointOrComma(amount->mark)) return;
  const char16_t mark = amount->mark;
  DecimalMark seen;
  // "1.200.300" uses the point for groups, so its decimals would follow a comma. "1.200" is only
  // noted as doubtful, and "950,50" tells the comma itself.
  if (!amount->mayHaveDecimals()) {
    seen.told_ = mark == u'.' ? u',' : u'.';
  } else if (amount->mayEndInGroup()) {
    seen.doubtful_ = mark;
  } else {
    seen.told_ = mark;
  }
  include(seen);
}

void DecimalMark::include(const DecimalMark& other) {
  // A dispute is never taken back, so parts of a column can be merged in any order.
  isDisputed_ |= other.isDisputed_ || (told_ != 0 && other.told_ != 0 && told_ != other.told_);
  if (other.told_ != 0) told_ = other.told_;
  for (const char16_t mark : other.doubtful_)
    if (doubtful_.find(mark) == Text::npos) doubtful_ += mark;
}

bool DecimalMark::givesMeaning(char16_t usual) const {
  // Take a doubtful point, a told comma and no usual mark: "1.200" is 1200 beside the others but
  // 1.2 alone, so the answer is yes.
  return isDisputed_ || std::ranges::any_of(doubtful_, [&](char16_t mark) {
           return dividesGroups(mark, ofNewAmounts(usual)) != dividesGroups(mark, usual);
         });
}

char16_t DecimalMark::ofNewAmounts(char16_t usual) const {
  if (told_ != 0 || doubtful_.empty()) return told();
  // Without a usual mark a lone one stands before decimals; writing new amounts with that same
  // mark keeps "1.200" at 1.2.
  return usual != 0 ? usual : doubtful_[0];
}

}  // namespace app
