#include "app/base/dates/date_words.h"

#include <algorithm>

#include "foundation/core/characters.h"
#include "foundation/time/names.h"

namespace app {
namespace {

using foundation::isLetter;
using Unit = foundation::DateField;

constexpr std::size_t kShortestMonth = 3;

std::size_t countEqual(TextView a, TextView b) {
  const auto ends = std::ranges::mismatch(
      a, b, [](char16_t x, char16_t y) { return x == y || foldCase(x) == foldCase(y); });
  return ends.in1 - a.begin();
}

}  // namespace

std::shared_ptr<const DateWords> englishAndGermanDateWords() {
  static const auto& words = *new auto([] {
    using namespace foundation;
    DateWords all{{u"am", Unit::hourOfTwelve, 0}, {u"pm", Unit::hourOfTwelve, 1},
                  {u"o'clock", Unit::hour},       {u"Uhr", Unit::hour},
                  {u"Week", Unit::week},          {u"KW", Unit::week}};
    for (const Language language : {Language::english, Language::german}) {
      for (int month = 1; month <= 12; ++month) {
        all.push_back({Text(getMonthName(month, language)), Unit::month, month});
        all.push_back({Text(getMonthAbbreviation(month, language)), Unit::month, month});
      }
      for (int day = 1; day <= 7; ++day)
        all.push_back({Text(getDayName(day, language)), Unit::day, day});
    }
    return std::make_shared<const DateWords>(std::move(all));
  }());
  return words;
}

// For a weekday one letter is enough, since a format can show just that. So it is for the "T" of
// "2027-12-24T08:30".
FoundDateWord findDateWord(const DateWords& words, TextView text, int formerMonth) {
  FoundDateWord found;
  for (const DateWord& word : words) {
    const std::size_t length = countEqual(text, word.text);
    if (length == 0) continue;
    const bool isWhole = length == word.text.size();
    const bool isCut = length < text.size() && isLetter(text[length]) && isLetter(text[length - 1]);
    const std::size_t shortest = word.unit == Unit::month ? kShortestMonth : 1;
    if (isCut || (!isWhole && (length < shortest || isDigit(text[0])))) continue;
    const auto rank = std::pair(isWhole, length), best = std::pair(found.isWhole, found.length);
    if (rank < best) continue;
    if (rank > best) found = {.length = length, .isWhole = isWhole};
    const auto take = [&](std::optional<int>& number, int meant = 0) {
      const int first = number.value_or(word.value);
      const bool isMeant = first == meant || word.value == meant;
      number = first == word.value ? first : isMeant ? meant : 0;
    };
    if (word.unit == Unit::month) {
      take(found.month, formerMonth);
    } else if (word.unit == Unit::hourOfTwelve) {
      found.half = word.value;
    } else {
      found.mayBeOther = true;
      if (word.unit == Unit::day) take(found.weekday);
    }
  }
  return found;
}

}  // namespace app
