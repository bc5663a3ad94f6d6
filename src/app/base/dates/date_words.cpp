#include "app/base/dates/date_words.h"

#include <algorithm>
#include <tuple>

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

std::vector<int> FoundDateWord::valuesOf(Unit unit) const {
  std::vector<int> values;
  for (const DateWord* const word : meanings) {
    if (word->unit == unit && std::ranges::count(values, word->value) == 0)
      values.push_back(word->value);
  }
  return values;
}

int FoundDateWord::monthNear(int former) const {
  const std::vector<int> months = valuesOf(Unit::month);
  return months.size() == 1 ? months.front() : std::ranges::count(months, former) > 0 ? former : 0;
}

// For a weekday one letter is enough, since a format can show just that.
FoundDateWord findDateWord(const DateWords& words, TextView text, std::optional<Unit> unit,
                           std::optional<std::size_t> letters) {
  FoundDateWord found;
  auto best = std::tuple(false, false, std::size_t(0));
  for (const DateWord& word : words) {
    const std::size_t length = countEqual(text, word.text);
    if (length == 0 || (unit && word.unit != *unit)) continue;
    const bool isWhole = length == word.text.size();
    const std::size_t least = letters.value_or(word.unit == Unit::month ? kShortestMonth : 1);
    const bool goesOn =
        length < text.size() && isLetter(text[length]) && isLetter(text[length - 1]);
    if (goesOn || (!isWhole && (length < least || isDigit(text[0])))) continue;
    const auto rank = std::tuple(!word.isForeign, isWhole, length);
    if (rank < best) continue;
    if (rank > best) found = {.length = length, .meanings = {}};
    best = rank;
    found.meanings.push_back(&word);
  }
  return found;
}

}  // namespace app
