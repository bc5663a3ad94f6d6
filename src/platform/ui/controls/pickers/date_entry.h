#pragma once

#include <array>
#include <chrono>
#include <optional>
#include <vector>

#include "platform/ui/controls/input.h"

namespace controls {

using DateTime = std::chrono::local_seconds;

// One piece of a date as it is shown.
struct DatePart {
  enum class Kind {
    literal,
    shortWeekday,
    weekday,
    day,
    month,
    shortMonthName,
    monthName,
    shortYear,
    year,
    hour,
    hourOfTwelve,
    halfOfDay,
    minute,
    second,
  };
  Kind kind;
  Text literal = {};
  bool operator==(const DatePart&) const = default;
};
using DateFormat = std::vector<DatePart>;

bool namesDate(const DateFormat& format);  // else it is a time of day

// A bound that is missing is open.
struct DateRange {
  std::optional<DateTime> earliest = {};
  std::optional<DateTime> latest = {};

  DateTime nearest(DateTime date) const;  // within the years 1 to 9999 too
};

// A date that is entered part by part. Meanwhile it may be impossible, so that the 31st can be
// typed before its month is.
class DateEntry {
 public:
  DateRange range;

  const DateFormat& format() const { return format_; }
  void setFormat(DateFormat format);

  // After a change by the user it is the nearest date in the range, and the parts of the time that
  // the format lacks are 0.
  std::optional<DateTime> get() const;
  void set(std::optional<DateTime> date);
  bool isTouched() const { return touched_; }

  Text text() const;
  Text textOf(int part) const;
  int currentPart() const { return current_; }
  void goToPart(int part);   // unless it is one that can't be changed
  bool goOn(int direction);  // 1 or −1; false when there is no further part

  // In an empty entry these begin with today.
  void type(char16_t character);  // a full part, or a separator, leads on to the next
  void step(int count);           // round and round, without changing other parts
  void setDay(std::chrono::local_days day);
  void clear();

 private:
  using Numbers = std::array<int, 6>;  // from the year to the second

  static Numbers numbersOf(DateTime date);
  Numbers withTyped() const;
  void takeTyped();
  void touch();

  DateFormat format_;
  std::optional<Numbers> numbers_;
  int current_ = -1;
  Text typed_;  // digits for the current part
  bool touched_ = false;
};

}  // namespace controls
