#pragma once

#include <chrono>
#include <memory>
#include <optional>
#include <utility>

#include "app/base/dates/date_form.h"
#include "app/base/dates/date_time.h"

namespace app {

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
  // was. Another weekday alone, "Fri 08:00" in place of "Thu 08:00", leads to that day of the same
  // week, from Monday on; beside another date it has to be right. A time of day that the format
  // hides is gone, but not the minutes of the same hour.
  std::optional<Time> readChange(Time before, TextView text) const;

  // With "/e" in the format, midnight is shown as the day that ends then.
  Time toShownDay(Time time) const;
  Time fromShownDay(Time day) const;

 private:
  class Values;

  std::optional<Values> valuesOf(TextView text, int formerMonth = 0) const;
  std::optional<Time> timeOf(const Values& values) const;

  DateForm form_;
};

}  // namespace app
