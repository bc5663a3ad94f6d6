#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <vector>

#include "app/base/dates/date_words.h"
#include "app/base/texts/text.h"
#include "foundation/time/date_template.h"

namespace app {

// Databases write "08:30:00.000". The chart counts whole seconds.
TextView withoutFraction(TextView text);

// What a number or a word of a text stands for. DateField::hourOfTwelve is the word for before or
// after noon.
struct DatePart {
  foundation::DateField unit;
  std::size_t start;
  std::size_t length;
  int value;
};

TextView textBetween(TextView text, const DatePart& part, const DatePart& next);

// How a date is written where it is shown in a format: which parts it has, in which order, and with
// which signs between them. It tells what stands in a text, but not yet which day that is; for
// that, and for what may be typed, see DateReader.
//
// What the format itself would write is read as just that. In any other text a number is what the
// word beside it says, and the rest has the order of the format.
class DateForm {
 public:
  using Unit = foundation::DateField;

  // Years of two digits lie in the hundred years from the first one on.
  DateForm(TextView format, int firstYear, std::shared_ptr<const DateWords> words,
           foundation::Language language);

  bool has(Unit unit) const;
  bool namesDate() const;       // else it is one for times of day
  bool namesWholeDate() const;  // its year, month and day
  // Whether a day can be told by it, or changed: not by a week or a quarter.
  bool tellsDays() const { return has(Unit::day) || !(has(Unit::week) || has(Unit::quarter)); }
  bool namesTime() const { return !units_.empty() && std::ranges::max(units_) > Unit::day; }
  bool hasDayFirst() const;  // and not the month, if it has both
  // Whether "4.5." is in May beside such dates: of those that have the month before the day, only
  // beside "YYYY-MM-DD", which people of all countries use.
  bool hasDayFirstWithPoints() const;
  bool namesWeekday() const;
  bool endsPeriod() const { return shape_.endOfPeriod; }  // midnight is the day that ends then

  // Whether the format itself would write a text so: the same signs, names with at least as many
  // letters, and numbers that may lack their zeros. The time of day behind a date can be missing.
  bool couldWrite(TextView text) const;
  // Whether the parts of a text stand in the order of the format, with its signs between them:
  // "3/5/27" is divided as "MM/DD/YYYY" is, and "3.5.27" isn't. "03-05" is as "YYYY-MM-DD" only if
  // the year may be missing.
  bool isDividedLike(TextView text, bool mayLackYear = false) const;
  // The numbers and words of a text, in their order. Nothing when it is no date.
  std::optional<std::vector<DatePart>> partsOf(TextView text) const;

  // The same, or only a weekday. One that is cut can be several, and of several months the former
  // one is meant.
  struct Reading {
    std::vector<DatePart> parts;
    std::vector<int> weekdays;
  };
  std::optional<Reading> read(TextView text, int formerMonth = 0) const;

 private:
  void takeFormat(TextView format, foundation::Language language);
  bool beginsWithTime() const;

  std::optional<Reading> readAsWritten(TextView text, int formerMonth) const;
  std::optional<DatePart> numberAt(TextView text, std::size_t at,
                                   const foundation::DateToken& token) const;
  class LooseDate;
  std::optional<Reading> readLoosely(TextView text, int formerMonth) const;
  int valueOf(TextView digits, Unit unit) const;

  foundation::DateTemplate shape_;
  int firstYear_;
  std::shared_ptr<const DateWords> words_;
  bool hasNumberedWords_;  // as in Japanese, where March is called the third month

  std::vector<Unit> units_;  // those of the format that are numbers, or names of months
  Text signs_;               // before each of them
  std::size_t yearDigits_ = 4;
  Text literals_;
};

}  // namespace app
