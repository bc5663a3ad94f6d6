#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "app/base/texts/text.h"
#include "foundation/time/date_template.h"

namespace app {

// A word that can stand in a date: the name of a month or of a weekday with its number (Monday is
// 1), the word for the half of the day with 0 before noon and 1 after it (DateField::hourOfTwelve),
// or one that tells what a number beside it is, such as "Week" and "o'clock".
struct DateWord {
  Text text;
  foundation::DateField unit;
  int value = 0;
  bool isForeign = false;  // people type it, but the chart writes another one
};
using DateWords = std::vector<DateWord>;

std::shared_ptr<const DateWords> englishAndGermanDateWords();

// What stands at the start of a text: the longest word, or all that begin so when it is cut.
struct FoundDateWord {
  std::size_t length = 0;  // 0: there is none
  std::vector<const DateWord*> meanings;

  bool means(foundation::DateField unit) const { return !valuesOf(unit).empty(); }
  std::vector<int> valuesOf(foundation::DateField unit) const;
  int monthNear(int former) const;  // of several that one, or 0
};

// Foreign words are found only where the chart has none: in Finnish "mar" is November. A unit and a
// number of letters are those that the word must have.
FoundDateWord findDateWord(const DateWords& words, TextView text,
                           std::optional<foundation::DateField> unit = {},
                           std::optional<std::size_t> letters = {});

}  // namespace app
