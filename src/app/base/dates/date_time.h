#pragma once

#include <locale.h>

#include <chrono>
#include <ctime>
#include <optional>

#include "app/base/texts/text.h"
#include "foundation/time/user_locale.h"

namespace app {

// What is wrong with a date text or its fields.
enum class DateError {
  none = 0,
  tooOld = 2,  // before 1970, without a base year
  tooNew = 3,  // after 2035, without a base year
  month = 4,
  day = 6,
  hour = 8,
  minute = 10,
  second = 12,
  yearMissing = 20,
  monthMissing = 21,
  dayMissing = 22,
  syntax = 30,
  monthName = 31,
  textLeft = 40,
  componentTwice = 50,
};

inline locale_t processLocale() { return foundation::userLocale(); }

// A date and time that is read and written under a format of letters: D day, M month ("MMM" its
// abbreviation), Y year, h hour, m minute, s second; J, H and N mean the same as Y, h and m. In
// writing "TL", "TS" and "TT" are the long date, short date and time of a locale, and a backslash
// takes the meaning from the next character.
class KlBADateTime {
 public:
  // Which components the last text held.
  struct Presence {
    bool day = false, month = false, year = false, hour = false, minute = false, second = false;
  };

  // The base year completes years of two digits: from 2000 on to the first such year not before
  // it. −1 means that there is none; then only 1970 to 2035 are valid.
  explicit KlBADateTime(int baseYear = -1) : baseYear_(baseYear) {}
  KlBADateTime(TextView text, TextView format, int baseYear = -1);

  DateError parseDateString(TextView text, TextView format);
  DateError validateFields() const;

  // True when the format names a year, a month and a day.
  bool formatDateString(Text& text, TextView format, locale_t locale = processLocale()) const;

  const std::tm& fields() const { return fields_; }  // all 0 at first
  const Presence& presence() const { return presence_; }

  void setToNow(std::chrono::seconds offset = {});
  void setLocalTime(std::chrono::local_seconds time);
  std::optional<std::chrono::local_seconds> getLocalTime() const;  // none without a valid date

  void addYears(int years);  // 29 February becomes the 28th where there is none
  int getDayOfYear() const;
  bool isLeapYear() const;

  // Reads with one format and writes with the other. An unreadable date (a day, month or year that
  // the input format names is missing or impossible) gives false and an empty text; other faults
  // are carried over, as stored dates rely on it. Without an output format the text stays as it is.
  // Otherwise the answer is that of formatDateString.
  static bool convertDateString(Text& result, TextView outputFormat, TextView text,
                                TextView inputFormat);

  static Text getTimenowString(TextView format);
  static Text getDatenowString(TextView format);  // at midnight

 private:
  DateError readComponents(TextView& text, TextView format);
  int completeYear(int year) const;

  std::tm fields_{};
  Presence presence_;
  bool yearGuessed_ = false;  // the last text had no digits where its year should stand
  int baseYear_;
};

}  // namespace app
