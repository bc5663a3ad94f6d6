#include "app/base/dates/guessed_format.h"

#include <algorithm>

#include "foundation/core/characters.h"

namespace app::KlBATool {
namespace {

constexpr TextView kCommonFormats[] = {
    u"DDMMYY",         u"DDMMMYY",           u"DD.MM.YY",         u"DD.MM.YYYY",
    u"DD.MMM.YYYY",    u"DD-MM-YY",          u"DD-MMM-YYYY",      u"DD-MMM-YY",
    u"DDMMYY hh:mm",   u"DDMMMYY hh:mm",     u"DD.MM.YY hh:mm",   u"DD.MMM.YYYY hh:mm",
    u"DD-MM-YY hh:mm", u"DD-MMM-YYYY hh:mm", u"DD-MMM-YY hh:mm",

    u"MM.DD.YY",       u"MM.DD.YYYY",        u"MM-DD-YY",         u"MM-DD-YYYY",
    u"MM.DD.YY hh:mm", u"MM.DD.YYYY hh:mm",  u"MM-DD-YY hh:mm",   u"MM-DD-YYYY hh:mm",

    u"YYMMMDD hh:mm",  u"YY.MM.DD hh:mm",    u"YYYY.MMM.DD hh:mm"};

}  // namespace

bool matchesDateFormat(TextView format, TextView text) {
  using foundation::isLetter;
  if (std::ranges::all_of(format, isLetter)) {
    return text.size() >= format.size() &&
           std::ranges::all_of(text.substr(0, format.size()), foundation::isAlphanumeric);
  }
  const std::size_t length = std::min(format.size(), text.size());
  return std::equal(text.begin(), text.begin() + length, format.begin(),
                    [](char16_t there, char16_t part) { return isLetter(part) || there == part; });
}

Text guessDateFormat(TextView text, TextView hint) {
  text = trim(text);
  TextView best;
  for (const TextView format : kCommonFormats) {
    if (format.substr(0, 1) == hint.substr(0, 1) && format.size() > best.size() &&
        format.size() <= text.size() && matchesDateFormat(format, text))
      best = format;
  }
  return Text(best);
}

}  // namespace app::KlBATool
