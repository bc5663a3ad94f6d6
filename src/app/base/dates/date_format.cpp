#include "app/base/dates/date_format.h"

#include <algorithm>
#include <initializer_list>

#include "foundation/core/characters.h"

namespace app::KlBATool {
namespace {

constexpr bool isLetter(char16_t unit) {
  return (unit >= u'A' && unit <= u'Z') || (unit >= u'a' && unit <= u'z');
}

// Whether a component may be written with that many letters.
bool isRunAllowed(char16_t letter, std::size_t length) {
  switch (letter) {
    case u'D':
    case u'M':
      return length <= 3;
    case u'Y':
      return length == 2 || length == 4;
    case u'X':
    case u'x':
      return length == 1;
    default:
      return length == 2;
  }
}

std::initializer_list<TextView> candidatesFor(char16_t first) {
  static constexpr std::initializer_list<TextView> dayFirst = {
      u"DDMMYY",         u"DDMMMYY",           u"DD.MM.YY",       u"DD.MM.YYYY",
      u"DD.MMM.YYYY",    u"DD-MM-YY",          u"DD-MMM-YYYY",    u"DD-MMM-YY",
      u"DDMMYY hh:mm",   u"DDMMMYY hh:mm",     u"DD.MM.YY hh:mm", u"DD.MMM.YYYY hh:mm",
      u"DD-MM-YY hh:mm", u"DD-MMM-YYYY hh:mm", u"DD-MMM-YY hh:mm"};
  static constexpr std::initializer_list<TextView> monthFirst = {
      u"MM.DD.YY",       u"MM.DD.YYYY",       u"MM-DD-YY",       u"MM-DD-YYYY",
      u"MM.DD.YY hh:mm", u"MM.DD.YYYY hh:mm", u"MM-DD-YY hh:mm", u"MM-DD-YYYY hh:mm"};
  static constexpr std::initializer_list<TextView> yearFirst = {u"YYMMMDD hh:mm", u"YY.MM.DD hh:mm",
                                                                u"YYYY.MMM.DD hh:mm"};
  switch (first) {
    case u'D':
      return dayFirst;
    case u'M':
      return monthFirst;
    case u'Y':
      return yearFirst;
    default:
      return {};
  }
}

}  // namespace

bool checkDateFormat(TextView format, KlBACheckDateFormatEnum mode) {
  using Mode = KlBACheckDateFormatEnum;
  const bool inWords = mode == Mode::wholeDateInWords || mode == Mode::anyPartInWords;
  const bool anyPart = mode == Mode::anyPart || mode == Mode::anyPartInWords;
  if (format.empty()) return false;

  bool day = false, month = false, year = false, wholeDate = false;
  while (!format.empty()) {
    const char16_t letter = format.front();
    const char16_t next = format.size() > 1 ? format[1] : u'\0';
    std::size_t length = 1;
    if (letter == u'\\') {
      length = 2;
    } else if (letter == u'C') {
      if (!isDigit(next)) return false;
      length = 2;
    } else if (letter == u'T') {
      if (next == u'\0') return false;
      length = 2;
      month = month || next == u'M';
      if (next == u'S' || (next == u'L' && !inWords)) {
        wholeDate = true;
      } else if (inWords && TextView(u"TWYQMDhHms").find(next) == TextView::npos) {
        return false;
      }
    } else if (TextView(u"DMYWHhmsXx").find(letter) != TextView::npos) {
      length = std::min(format.find_first_not_of(letter), format.size());
      if (!isRunAllowed(letter, length)) return false;
      day = day || letter == u'D';
      month = month || letter == u'M';
      year = year || letter == u'Y';
    }
    format.remove_prefix(std::min(length, format.size()));
  }
  return anyPart || wholeDate || (day && month && year);
}

bool matchesDateFormat(TextView format, TextView text) {
  if (!std::all_of(format.begin(), format.end(), isLetter)) {
    for (std::size_t i = 0; i < std::min(format.size(), text.size()); ++i) {
      if (!isLetter(format[i]) && format[i] != text[i]) return false;
    }
    return true;
  }
  text = text.substr(0, format.size());
  return text.size() == format.size() &&
         std::all_of(text.begin(), text.end(), foundation::isAlphanumeric);
}

Text guessDateFormat(TextView text, TextView hint) {
  text = trim(text);
  TextView best;
  for (const TextView format : candidatesFor(hint.empty() ? u'\0' : hint.front())) {
    if (format.size() > best.size() && format.size() <= text.size() &&
        matchesDateFormat(format, text)) {
      best = format;
    }
  }
  return Text(best);
}

}  // namespace app::KlBATool
