/*
 * Turns numbers into month and weekday names and names back into numbers, from one constant table
 * for each language. Numbers count from 1, so 0 is free to mean that nothing was found. The steps
 * to a neighbouring weekday look up the name first and pass that 0 on instead of a day.
 */
#include "foundation/time/names.h"

#include <array>

namespace foundation {
namespace {

using Months = std::array<std::u16string_view, 12>;
using Weekdays = std::array<std::u16string_view, 7>;

struct Names {
  Months months;
  Months abbreviations;
  Weekdays weekdays;
};

constexpr Names kEnglish{
    {u"January", u"February", u"March", u"April", u"May", u"June", u"July", u"August", u"September",
     u"October", u"November", u"December"},
    {u"Jan", u"Feb", u"Mar", u"Apr", u"May", u"Jun", u"Jul", u"Aug", u"Sep", u"Oct", u"Nov",
     u"Dec"},
    {u"Monday", u"Tuesday", u"Wednesday", u"Thursday", u"Friday", u"Saturday", u"Sunday"}};
constexpr Names kGerman{
    {u"Januar", u"Februar", u"März", u"April", u"Mai", u"Juni", u"Juli", u"August", u"September",
     u"Oktober", u"November", u"Dezember"},
    {u"Jan", u"Feb", u"Mrz", u"Apr", u"Mai", u"Jun", u"Jul", u"Aug", u"Sep", u"Okt", u"Nov",
     u"Dez"},
    {u"Montag", u"Dienstag", u"Mittwoch", u"Donnerstag", u"Freitag", u"Samstag", u"Sonntag"}};

constexpr const Names& namesIn(Language language) {
  return language == Language::german ? kGerman : kEnglish;
}

template <std::size_t size>
std::u16string_view nameAt(const std::array<std::u16string_view, size>& names, int number) {
  // The range is checked before the cast: 0 less 1 would wrap round to a huge index.
  return number >= 1 && number <= static_cast<int>(size)
             ? names[static_cast<std::size_t>(number) - 1]
             : std::u16string_view();
}

// The number of the last name that starts with a text; 0 when none does.
template <std::size_t size>
int findName(std::u16string_view text, const std::array<std::u16string_view, size>& names) {
  // Goes from the back, so that the last match wins: "Ma" gives 5 for May, not 3 for March.
  for (std::size_t number = size; number > 0; --number) {
    if (names[number - 1].substr(0, text.size()) == text) return static_cast<int>(number);
  }
  return 0;
}

}  // namespace

std::u16string_view getMonthName(int month, Language language) {
  return nameAt(namesIn(language).months, month);
}

std::u16string_view getMonthAbbreviation(int month, Language language) {
  return nameAt(namesIn(language).abbreviations, month);
}

std::u16string_view getDayName(int dayOfWeek, Language language) {
  return nameAt(namesIn(language).weekdays, dayOfWeek);
}

int monthFromName(std::u16string_view text) {
  const int month = findName(text, kEnglish.months);
  return month ? month : findName(text, kGerman.months);
}

int weekdayFromName(std::u16string_view text) {
  const int dayOfWeek = findName(text, kEnglish.weekdays);
  // German is asked only when English has no match: "M" is Monday, but "D" falls through to
  // Donnerstag, 4.
  return dayOfWeek ? dayOfWeek : findName(text, kGerman.weekdays);
}

DayNumber nextWeekday(DayNumber day, std::u16string_view dayName) {
  const int wanted = weekdayFromName(dayName);
  if (!wanted) return 0;
  // Adding 6 before and 1 after the remainder keeps the step from 1 to 7: from Monday to Monday it
  // is 6 % 7 + 1 = 7, from Sunday to Monday 0 % 7 + 1 = 1.
  return day + static_cast<DayNumber>((wanted - dayOfWeek(day) + 6) % 7 + 1);
}

DayNumber previousWeekday(DayNumber day, std::u16string_view dayName) {
  const int wanted = weekdayFromName(dayName);
  if (!wanted) return 0;
  return day - static_cast<DayNumber>((dayOfWeek(day) - wanted + 6) % 7 + 1);
}

}  // namespace foundation
