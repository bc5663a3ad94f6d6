/*
 * Keeps a date as six separate numbers, from year to second, and edits them through the parts of a
 * format. Typed digits are collected apart from the numbers and are merged into them when the
 * current part is left, stepped or replaced; reading the date merges them into a copy only. The
 * numbers may name an impossible day until they are read, when the day is cut to its month and,
 * after a change by the user, the whole is brought into the range.
 */
#include "platform/ui/controls/pickers/date_entry.h"

#include <algorithm>

#include "platform/ui/controls/pickers/month_calendar.h"
#include "platform/ui/controls/theme.h"

namespace controls {
namespace {

using PartKind = DatePart::Kind;

// The places among the numbers of a date.
enum DateNumber { kYear, kMonth, kDay, kHour, kMinute, kSecond, kNoNumber };

constexpr int kHoursInHalfDay = 12;

// Which number a part changes, and what can be typed into it.
struct PartRule {
  DateNumber number = kNoNumber;
  int least = 0;
  int most = 0;
  int digits = 2;
};

// Several kinds share a number: both forms of the hour and the half of the day all change the hour
// from 0 to 23. Literals and weekdays fall to the default and get kNoNumber, which marks them as
// not editable.
PartRule ruleOf(PartKind kind) {
  switch (kind) {
    case PartKind::day:
      return {kDay, 1, 31};
    case PartKind::month:
    case PartKind::shortMonthName:
    case PartKind::monthName:
      return {kMonth, 1, 12};
    case PartKind::shortYear:
      return {kYear, 0, 99};
    case PartKind::year:
      return {kYear, 0, 9999, 4};
    case PartKind::hour:
    case PartKind::hourOfTwelve:
    case PartKind::halfOfDay:
      return {kHour, 0, 23};
    case PartKind::minute:
      return {kMinute, 0, 59};
    case PartKind::second:
      return {kSecond, 0, 59};
    default:
      return {};
  }
}

int numberIn(TextView digits) {
  int number = 0;
  for (const char16_t digit : digits) number = 10 * number + (digit - u'0');
  return number;
}

// A day beyond the end of its month counts as the last one.
Day dayOf(const std::array<int, 6>& numbers) {
  const auto month = std::chrono::year(numbers[kYear]) / numbers[kMonth];
  return std::min(Day(month / numbers[kDay]), Day(month / std::chrono::last));
}

}  // namespace

bool namesDate(const DateFormat& format) {
  // This relies on the order of DateNumber: year, month and day come first, and kNoNumber is the
  // largest, so literals and weekdays don't count.
  return std::ranges::any_of(format,
                             [](const DatePart& part) { return ruleOf(part.kind).number <= kDay; });
}

DateTime DateRange::nearest(DateTime date) const {
  using namespace std::chrono_literals;
  constexpr DateTime kFirst = Day(1y / 1 / 1), kLast = Day(10000y / 1 / 1) - 1s;
  // The lower bound is applied last and wins if the two contradict each other.
  return std::max(std::min(date, latest.value_or(kLast)), earliest.value_or(kFirst));
}

// The date

DateEntry::Numbers DateEntry::numbersOf(DateTime date) {
  const Day day = std::chrono::floor<std::chrono::days>(date);
  const std::chrono::year_month_day ymd(day);
  const std::chrono::hh_mm_ss time(date - day);
  return {int(ymd.year()),           int(unsigned(ymd.month())),  int(unsigned(ymd.day())),
          int(time.hours().count()), int(time.minutes().count()), int(time.seconds().count())};
}

void DateEntry::set(std::optional<DateTime> date) {
  numbers_ = date ? std::optional(numbersOf(*date)) : std::nullopt;
  typed_.clear();
  touched_ = false;
}

std::optional<DateTime> DateEntry::get() const {
  if (!numbers_) return {};
  Numbers numbers = withTyped();
  // After a change, a part of the time that the user can't see must not linger from the old value.
  // An untouched date keeps it, and isn't forced into the range either.
  for (const DateNumber number : {kHour, kMinute, kSecond}) {
    const auto showsIt = [&](const DatePart& part) { return ruleOf(part.kind).number == number; };
    if (touched_ && std::ranges::none_of(format_, showsIt)) numbers[number] = 0;
  }
  const DateTime date = dayOf(numbers) + std::chrono::hours(numbers[kHour]) +
                        std::chrono::minutes(numbers[kMinute]) +
                        std::chrono::seconds(numbers[kSecond]);
  return touched_ ? range.nearest(date) : date;
}

// Digits that make no such number count for nothing. A year of two digits is the first such one of
// the range, or else of the hundred years from 1950 on.
DateEntry::Numbers DateEntry::withTyped() const {
  Numbers numbers = *numbers_;
  if (typed_.empty()) return numbers;
  const PartKind kind = format_[current_].kind;
  const PartRule rule = ruleOf(kind);
  int typed = numberIn(typed_);
  // Here the number stays as it was, for example when 0 is typed as a day.
  if (typed < rule.least || typed > rule.most) return numbers;
  if (rule.number == kYear && typed_.size() <= 2) {
    const int from = range.earliest ? numbersOf(*range.earliest)[kYear] : 1950;
    // Finds the first year from the start on that ends in these digits. From 1950, 49 gives 1950 +
    // (49 + 100 - 50) % 100 = 2049, and 50 gives 1950.
    typed = from + (typed + 100 - from % 100) % 100;
  } else if (kind == PartKind::hourOfTwelve && typed <= kHoursInHalfDay) {
    // Keeps the present half of the day: at 15 hours a typed 4 becomes 16 and 12 becomes 12, while
    // in the morning 12 becomes 0. Numbers from 13 on are taken as hours of the whole day.
    typed = typed % kHoursInHalfDay + numbers[kHour] / kHoursInHalfDay * kHoursInHalfDay;
  }
  numbers[rule.number] = typed;
  return numbers;
}

// Its parts

void DateEntry::setFormat(DateFormat format) {
  // This must come before the format is replaced, since the typed digits are read by the kind of
  // the current part in the old one.
  takeTyped();
  format_ = std::move(format);
  current_ = -1;
  goOn(1);
}

Text DateEntry::text() const {
  Text all;
  for (int part = 0; part < std::ssize(format_); ++part) all += textOf(part);
  return all;
}

// An empty entry shows nothing at all, not even its literals. Digits being typed appear as they
// are, without padding or a check.
Text DateEntry::textOf(int part) const {
  if (!numbers_) return {};
  if (part == current_ && !typed_.empty()) return typed_;
  const Numbers& numbers = *numbers_;
  const TextView weekday = nameOf(std::chrono::weekday(dayOf(numbers)));
  const TextView month = nameOf(std::chrono::month(numbers[kMonth]));
  switch (const PartKind kind = format_[part].kind) {
    case PartKind::literal:
      return format_[part].literal;
    case PartKind::shortWeekday:
      return Text(weekday.substr(0, 3));
    case PartKind::weekday:
      return Text(weekday);
    case PartKind::shortMonthName:
      return Text(month.substr(0, 3));
    case PartKind::monthName:
      return Text(month);
    case PartKind::shortYear:
      return digitsOf(numbers[kYear] % 100, 2);
    case PartKind::hourOfTwelve:
      // Maps 0 and 12 to 12, and 13 to 24 % 12 + 1 = 1.
      return digitsOf((numbers[kHour] + 11) % kHoursInHalfDay + 1, 2);
    case PartKind::halfOfDay:
      return numbers[kHour] < kHoursInHalfDay ? u"AM" : u"PM";
    default:
      return digitsOf(numbers[ruleOf(kind).number], ruleOf(kind).digits);
  }
}

void DateEntry::goToPart(int part) {
  if (ruleOf(format_.at(part).kind).number == kNoNumber) return;
  // The digits belong to the part being left, so they are merged before the current part changes.
  takeTyped();
  current_ = part;
}

bool DateEntry::goOn(int direction) {
  // Merging here as well ends the typing in the last part, where no further part is found and
  // goToPart() may not run.
  takeTyped();
  const int from = current_;
  for (int part = from + direction; part >= 0 && part < std::ssize(format_) && current_ == from;
       part += direction) {
    goToPart(part);
  }
  return current_ != from;
}

// Changes

void DateEntry::takeTyped() {
  if (numbers_) numbers_ = withTyped();
  typed_.clear();
}

void DateEntry::touch() {
  // An empty entry starts from today at midnight, moved into the range.
  if (!numbers_) numbers_ = numbersOf(range.nearest(today()));
  touched_ = true;
}

void DateEntry::type(char16_t character) {
  if (current_ < 0) return;
  if (format_[current_].kind == PartKind::halfOfDay) {
    const bool isMorning = !numbers_ || (*numbers_)[kHour] < kHoursInHalfDay;
    if (TextView(isMorning ? u"pP" : u"aA").find(character) != TextView::npos) step(1);
  } else if (character >= u'0' && character <= u'9') {
    const PartRule rule = ruleOf(format_[current_].kind);
    touch();
    typed_ += character;
    // Goes on as soon as no further digit could fit: for a day, 4 would make at least 40, more
    // than 31, but 3 waits for a second digit.
    if (std::ssize(typed_) == rule.digits || 10 * numberIn(typed_) > rule.most) goOn(1);
  } else if (!typed_.empty()) {
    // A separator counts only after digits. When a full part has already led on, the separator
    // typed after it doesn't skip another part.
    goOn(1);
  }
}

void DateEntry::step(int count) {
  if (current_ < 0) return;
  const bool wasEmpty = !numbers_;
  takeTyped();
  touch();
  // The first step in an empty entry only fills in the date.
  if (wasEmpty) return;
  const PartKind kind = format_[current_].kind;
  PartRule rule = ruleOf(kind);
  int& number = (*numbers_)[rule.number];
  if (rule.number == kYear) {
    number = std::clamp(number + count, 1, 9999);
    return;
  }
  if (rule.number == kDay) {
    rule.most = int(unsigned(
        (std::chrono::year((*numbers_)[kYear]) / (*numbers_)[kMonth] / std::chrono::last).day()));
  }
  const int span = rule.most - rule.least + 1;
  const int by = kind == PartKind::halfOfDay ? count * kHoursInHalfDay : count;
  // The remainder of a negative number is negative, hence the added span. In a month of 31 days,
  // one step down from 1 gives (-1 + 31) % 31 = 30, so day 31.
  number = rule.least + ((number - rule.least + by) % span + span) % span;
}

void DateEntry::setDay(Day day) {
  takeTyped();
  touch();
  // kHour is 3, so just year, month and day are copied and the time stays.
  std::ranges::copy_n(numbersOf(day).begin(), kHour, numbers_->begin());
}

void DateEntry::clear() {
  set({});
  // Set after set(), which resets it. Otherwise the emptying would not count as a change by the
  // user.
  touched_ = true;
}

}  // namespace controls
