#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "app/base/texts/text.h"
#include "foundation/time/date_template.h"

namespace app {

// A word that can stand in a date: the name of a month or of a weekday with its number (Monday is
// 1), the word for the half of the day with 0 before noon and 1 after it (DateField::hourOfTwelve),
// or one that says nothing which must be known, such as "Week".
struct DateWord {
  Text text;
  foundation::DateField unit;
  int value = 0;
};
using DateWords = std::vector<DateWord>;

std::shared_ptr<const DateWords> englishAndGermanDateWords();

// The longest word at the start of a text, or all that begin with what stands there.
struct FoundDateWord {
  std::size_t length = 0;  // 0: there is none
  bool isWhole = false;
  std::optional<int> month = {};    // 0 for several
  std::optional<int> weekday = {};  // likewise
  std::optional<int> half = {};     // of the day
  bool mayBeOther = false;          // and no month
};
// Of the months that a word can mean when it is cut, the former one is meant.
FoundDateWord findDateWord(const DateWords& words, TextView text, int formerMonth);

}  // namespace app
