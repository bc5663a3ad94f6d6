#pragma once

#include <chrono>
#include <memory>
#include <optional>
#include <vector>

#include "app/base/dates/date_time.h"
#include "app/base/texts/text.h"
#include "foundation/time/date_template.h"

namespace app {

// A word that can stand in a date: the name of a month or of a weekday with its number (Monday is
// 1), the word for the half of the day with 0 before noon and 1 after it (Unit::hourOfTwelve), or
// one that says nothing which must be known, such as "Week".
struct DateWord {
  Text text;
  foundation::DateField unit;
  int value = 0;
};
using DateWords = std::vector<DateWord>;

std::shared_ptr<const DateWords> englishAndGermanDateWords();

// Databases write "08:30:00.000". The chart counts whole seconds.
TextView withoutFraction(TextView text);

// Reads dates as people write them, for all doors by which texts come in: cells, dialogs and files.
//
// Numbers stand in the order of the format, whatever separates them, and a month may be named. A
// time of day may follow in any format. Read in each format are also a year of four digits with
// month and day behind it ("2027-12-24T08:30"), and, where the format begins with the year or lacks
// a part, "24.12.2027". Of words the first three letters are enough. What can be read in two ways,
// or names no existing date, is refused.
//
//   format        reads as 24 December 2027                       refuses
//   DD.MM.YY      24.12.27  24.12.2027  24/12/27  24. Dez 27      12/24/2027  24.12.
//   MM/DD/YYYY    12/24/27  12.24.2027  Dec 24, 2027              24.12.2027
//   TL            Friday, December 24, 2027  24.12.2027           Friday
class DateReader {
 public:
  using Time = std::chrono::local_seconds;
  using Unit = foundation::DateField;

  static constexpr int kUsualFirstYear = 1950;

  // Years of two digits lie in the hundred years from the first one on.
  explicit DateReader(
      TextView format, int firstYear = kUsualFirstYear,
      std::shared_ptr<const DateWords> words = englishAndGermanDateWords(),
      foundation::Language language = foundation::Language::english);  // of "TS" and "TT"

  bool namesDate() const;       // else its format is one for times of day
  bool namesWholeDate() const;  // its year, month and day
  // Whether a day can be told by it, or changed: not by a week or a quarter.
  bool tellsDays() const { return has(Unit::day) || !(has(Unit::week) || has(Unit::quarter)); }
  bool namesTime() const { return has(Unit::hour); }
  // Whether the parts of a text stand in the order of the format, with its signs between them:
  // "3/5/27" is divided as "MM/DD/YYYY" is, and "3.5.27" isn't.
  bool isDividedLike(TextView text) const;

  // What the format lacks is taken from today, and behind a part that it has, from the start.
  std::optional<Time> read(TextView text) const;

  // Why `read` has given nothing.
  DateError findFault(TextView text) const;

  // A date that was shown in this format and is typed anew. What the text leaves out stays as it
  // was: "7" changes the day, "7.4." also the month. The French "jui" is June or July, whichever it
  // was. Another weekday alone, "Fri 08:00" in place of "Thu 08:00", leads to that day of the same
  // week, from Monday on; beside another date it has to be right. A time of day that the format
  // hides is gone, but not the minutes of the same hour.
  std::optional<Time> readChange(Time before, TextView text) const;

  // With "/e" in the format, midnight is shown as the day that ends then.
  Time toShownDay(Time time) const;
  Time fromShownDay(Time day) const;

  // What the numbers and words of a text stand for, in their order. Unit::hourOfTwelve is the word
  // for before or after noon. Nothing when the text is no date.
  struct Part {
    Unit unit;
    std::size_t start;
    std::size_t length;
    int value;
  };
  std::optional<std::vector<Part>> partsOf(TextView text) const;

 private:
  struct Word;
  struct Reading;
  class Values;

  void takeFormat(TextView format, foundation::Language language);
  bool has(Unit unit) const;
  bool beginsWithTime() const;

  Word findWord(TextView text, int formerMonth) const;
  bool mayStandBetween(TextView text, std::size_t at) const;
  bool areOfOneTime(TextView text, const Part& number, const Part& next) const;
  std::optional<std::vector<Unit>> dateUnitsOf(TextView text, const std::vector<Part>& numbers,
                                               bool namesMonth) const;
  std::vector<Part> withoutRuns(const std::vector<Part>& numbers,
                                const std::vector<Unit>& dates) const;
  bool nameNumbers(TextView text, std::vector<Part>& numbers, std::vector<Unit> dates) const;
  int valueOf(TextView digits, Unit unit) const;

  // A word that is cut so that it stands for several months means the former one.
  std::optional<Reading> readingOf(TextView text, int formerMonth = 0) const;
  std::optional<Values> valuesOf(TextView text, int formerMonth = 0) const;
  std::optional<Time> timeOf(const Values& values) const;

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
