/*
 * Finds numbers in texts, tests for them and builds texts from them, keeping no state between
 * calls. The helpers strip blanks and digits from the front of a view, so what is left still
 * shares its end with the text it came from; that is how the text behind a number is found. The
 * blanks they skip are plain spaces, whereas yes/no values lose other white space at their end
 * too.
 */
#include "app/base/texts/number_text.h"

#include <algorithm>

namespace app::KlBATool {
namespace {

bool isSign(char16_t unit) { return unit == u'+' || unit == u'-'; }

TextView skipDigits(TextView text) {
  while (!text.empty() && isDigit(text.front())) text.remove_prefix(1);
  return text;
}

TextView skipBlanks(TextView text) {
  // For blanks alone the search gives npos; taking the size instead yields an empty view, where
  // substr would throw for a start beyond the end.
  return text.substr(std::min(text.find_first_not_of(u' '), text.size()));
}

}  // namespace

Text convertDToA(double value) { return toText(value, 6); }

bool beginsWithDigit(TextView text) {
  text = skipBlanks(text);
  return !text.empty() && isDigit(text.front());
}

std::int64_t getTrailingNumber(TextView text, std::int64_t defaultNumber) {
  std::size_t start = text.size();
  while (start > 0 && isDigit(text[start - 1])) --start;
  const TextView digits = text.substr(start);
  // Eighteen digits always fit into 64 bits, nineteen may not. Leading zeros count as digits too.
  if (digits.empty() || digits.size() > 18) return defaultNumber;
  std::int64_t number = 0;
  for (const char16_t digit : digits) number = number * 10 + (digit - u'0');
  return number;
}

bool isNumericString(TextView text, bool allowPoint) {
  if (text.empty()) return false;
  text = skipBlanks(text);
  if (!text.empty() && isSign(text.front())) text.remove_prefix(1);
  // Digits and points are counted, not placed: when together they make up the whole length, there
  // is nothing else in the text. So "12 " fails because of the blank behind it.
  const auto digits = std::count_if(text.begin(), text.end(), isDigit);
  const auto points = std::count(text.begin(), text.end(), u'.');
  return digits <= 10 && points <= (allowPoint ? 1 : 0) &&
         static_cast<std::size_t>(digits + points) == text.size();
}

Text getTextAfterNumber(TextView text) {
  TextView rest = skipBlanks(text);
  if (!rest.empty() && isSign(rest.front())) rest = skipBlanks(rest.substr(1));
  const TextView number = rest;
  rest = skipDigits(rest);
  if (!rest.empty() && (rest.front() == u'.' || rest.front() == u',')) {
    rest = skipDigits(rest.substr(1));
  }
  // Both views end at the same place, so the difference in length is what was read. Without a
  // digit in it, as in "- kg", the text comes back whole; blanks alone give an empty text.
  const bool found = std::any_of(number.begin(), number.end() - rest.size(), isDigit);
  return Text(found || skipBlanks(text).empty() ? rest : text);
}

Text createNumberFormatString(TextView sample, int type, int decimals) {
  constexpr int wholeType = 2, decimalType = 3, otherDecimalType = 6;
  const bool decimal = type == decimalType || type == otherDecimalType;
  if (sample.empty() || !(decimal || type == wholeType)) return {};
  TextView unit = skipBlanks(sample);
  for (bool sign = false; !unit.empty(); unit.remove_prefix(1)) {
    if (isSign(unit.front())) {
      if (sign) return {};
      sign = true;
    } else if (!isDigit(unit.front())) {
      break;
    }
  }
  if (decimal && !unit.empty() && (unit.front() == u'.' || unit.front() == u',')) {
    unit = skipDigits(unit.substr(1));
  }
  // For "12.5 %", type 3 and one decimal this gives "%.1f %%". The percent sign of the unit is
  // doubled, as a single one would begin another conversion.
  const Text conversion = decimal ? u"%." + toText(decimals) + u"f" : Text(u"%d");
  return conversion + replaceAll(unit, u"%", u"%%");
}

int countLetterD(TextView text) {
  return static_cast<int>(std::count(text.begin(), text.end(), u'D'));
}

bool evaluateYesString(TextView text) {
  constexpr TextView kUsual = u"YES";
  if (text == kUsual) return true;
  text = trimRight(text);
  return equalIgnoringCase(text, kUsual) || equalIgnoringCase(text, u"YC_YES") ||
         equalIgnoringCase(text, u"YC_ON") || text == u"1";
}

Text incrementNumberInParentheses(TextView text) {
  const std::size_t open = text.find(u'(');
  // Without an opening parenthesis the search starts at the end and finds nothing, so the one test
  // below covers both.
  const std::size_t close = text.find(u')', std::min(open, text.size()));
  if (close == TextView::npos) return Text(text);
  // Empty parentheses count as 0 and become "(1)". The sum is made in 64 bits, so even 2147483647,
  // the upper limit of toInt, still goes up by one.
  const std::int64_t number = toInt(text.substr(open + 1, close - open - 1));
  return Text(text.substr(0, open + 1)) + toText(number + 1) + Text(text.substr(close));
}

}  // namespace app::KlBATool
