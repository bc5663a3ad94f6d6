#pragma once

#include <chrono>
#include <memory>
#include <optional>
#include <utility>

#include "app/base/dates/date_form.h"
#include "app/base/dates/date_time.h"

namespace app {

// Reads dates as people write them. For what is typed into cells, dialogs and filters, TypedDates
// in settings/date_texts.h has further rules.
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

  static constexpr int kUsualFirstYear = 1950;

  // Years of two digits lie in the hundred years from the first one on.
  explicit DateReader(
      TextView format, int firstYear = kUsualFirstYear,
      std::shared_ptr<const DateWords> words = englishAndGermanDateWords(),
      foundation::Language language = foundation::Language::english)  // of "TS" and "TT"
      : form_(format, firstYear, std::move(words), language) {}

  const DateForm& form() const { return form_; }

  // What the format lacks is taken from today, and behind a part that it has, from the start.
  std::optional<Time> read(TextView text) const;

  // Why `read` has given nothing.
  DateError findFault(TextView text) const;

  // A date that was shown in this format and is typed anew. What the text leaves out stays as it
  // was: "7" changes the day, "7.4." also the month. The French "jui" is June or July, whichever it
  // was. A time of day that the format hides is gone, but not the minutes of the same hour.
  //
  // Without a year, a date of the next one is meant where it is less than two months ahead, and one
  // of the last year where it is some hours back, or as near and only there has the weekday that is
  // typed: "Thu 31 Dec" in place of "Fri 01 Jan". Another weekday alone, "Fri 08:00" in place of
  // "Thu 08:00", leads to that day of the same week, from Monday on, or to the neighbouring day
  // where it is near. Beside another date the weekday has to be right, unless it is the former one.
  std::optional<Time> readChange(Time before, TextView text) const;

  // The same for a text whose parts have the order of another form. Its day and time of day are
  // still meant as this format shows them.
  std::optional<Time> read(TextView text, const DateForm& writtenIn) const;
  std::optional<Time> readChange(Time before, TextView text, const DateForm& writtenIn) const;

  // With "/e" in the format, midnight is shown as the day that ends then.
  Time toShownDay(Time time) const;
  Time fromShownDay(Time day) const;

 private:
  class Values;

  static std::optional<Values> valuesOf(TextView text, const DateForm& writtenIn,
                                        int formerMonth = 0);
  void takeTimeLeftOut(Values& values, const Values& former) const;
  std::optional<Time> timeOf(const Values& values) const;
  std::vector<Time> datesMeant(Values typed, Time before) const;
  std::optional<Time> toWeekday(Time typed, Time before, const std::vector<int>& weekdays) const;
  int weekdayOf(Time time) const;

  DateForm form_;
};

}  // namespace app
