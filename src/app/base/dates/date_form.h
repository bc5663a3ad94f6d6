#pragma once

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

// How a date is written where it is shown in a format: which parts it has, in which order, and with
// which signs between them. It tells what stands in a text, but not yet which day that is; for
// that, and for what may be typed, see DateReader.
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
  bool namesTime() const { return has(Unit::hour); }
  bool endsPeriod() const { return endsPeriod_; }  // midnight is the day that ends then

  // Whether the parts of a text stand in the order of the format, with its signs between them:
  // "3/5/27" is divided as "MM/DD/YYYY" is, and "3.5.27" isn't.
  bool isDividedLike(TextView text) const;
  // The numbers and words of a text, in their order. Nothing when it is no date.
  std::optional<std::vector<DatePart>> partsOf(TextView text) const;

  // The same, or only a weekday. A word that is cut so that it stands for several months means the
  // former one.
  struct Reading {
    std::vector<DatePart> parts;
    std::optional<int> weekday;
  };
  std::optional<Reading> read(TextView text, int formerMonth = 0) const;

 private:
  void takeFormat(TextView format, foundation::Language language);
  bool beginsWithTime() const;

  bool mayStandBetween(TextView text, std::size_t at) const;
  bool areOfOneTime(TextView text, const DatePart& number, const DatePart& next) const;
  bool holdTime(TextView text, const std::vector<DatePart>& numbers, std::size_t ofDate) const;
  std::optional<std::vector<Unit>> dateUnitsOf(TextView text, const std::vector<DatePart>& numbers,
                                               bool namesMonth) const;
  std::vector<DatePart> withoutRuns(const std::vector<DatePart>& numbers,
                                    const std::vector<Unit>& dates) const;
  bool nameNumbers(TextView text, std::vector<DatePart>& numbers, std::vector<Unit> dates) const;
  int valueOf(TextView digits, Unit unit) const;

  int firstYear_;
  std::shared_ptr<const DateWords> words_;
  bool hasNumberedWords_;  // as in Japanese, where March is called the third month

  std::vector<Unit> units_;  // those of the format that are numbers, or names of months
  Text signs_;               // before each of them
  std::size_t yearDigits_ = 4;
  Text literals_;
  bool endsPeriod_ = false;
};

}  // namespace app
