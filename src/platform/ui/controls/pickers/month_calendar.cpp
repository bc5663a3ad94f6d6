/*
 * Shows one month as a grid of days and moves a current day through it by keys or buttons. The
 * current day decides everything else: the month in the heading, the first day shown and thus the
 * place of each cell. Painting and hit testing both go through rectAt(), so they agree in mirrored
 * layouts too. Moving the current day doesn't choose it; that takes Enter, Space or a press on an
 * offered day, and is told through onChoose.
 */
#include "platform/ui/controls/pickers/month_calendar.h"

#include <algorithm>
#include <ctime>
#include <set>

#include "platform/ui/controls/icons.h"

namespace controls {
namespace {

namespace chrono = std::chrono;

constexpr int kWeekdays = 7;
constexpr int kShownWeeks = 6;
constexpr int kHeadRows = 2;
constexpr int kCalendarMargin = 6;

}  // namespace

// The day in the local time zone. The C fields count years from 1900 and months from 0, hence the
// corrections.
Day today() {
  const std::time_t now = std::time(nullptr);
  std::tm fields{};
  localtime_r(&now, &fields);
  return Day(chrono::year(fields.tm_year + 1900) / (fields.tm_mon + 1) / fields.tm_mday);
}

CalendarWords::CalendarWords()
    : months{u"January", u"February", u"March",     u"April",   u"May",      u"June",
             u"July",    u"August",   u"September", u"October", u"November", u"December"},
      weekdays{u"Sunday",   u"Monday", u"Tuesday", u"Wednesday",
               u"Thursday", u"Friday", u"Saturday"} {}

// In some languages all begin with the word for "day".
Text CalendarWords::shortNameOf(chrono::weekday weekday) const {
  // Shrinks to the length of the beginning that all seven names share. For 星期日, 星期一 and so on it
  // ends at 2, and the short names start behind that.
  std::size_t start = weekdays[0].size();
  for (const Text& name : weekdays) {
    const TextView common = TextView(weekdays[0]).substr(0, start);
    start = std::ranges::mismatch(name, common).in1 - name.begin();
  }
  const auto shortened = [&](const Text& name, std::size_t letters) {
    return name.substr(start, letters);
  };
  // Two letters are enough if they tell all seven days apart, as Su, Mo, Tu, We, Th, Fr and Sa do;
  // otherwise three are taken.
  std::set<Text> pairs;
  for (const Text& name : weekdays) pairs.insert(shortened(name, 2));
  return shortened(weekdays[weekday.c_encoding()], pairs.size() == weekdays.size() ? 2 : 3);
}

void MonthCalendar::show(Day day, Day earliest, Day latest) {
  earliest_ = earliest;
  // Bounds in the wrong order leave the earliest day as the only one.
  latest_ = std::max(earliest, latest);
  goTo(day);
}

// Input

void MonthCalendar::turn(int months) {
  constexpr int kFarthest = 1200;
  // Adding months keeps the day of the month, which may not exist there: 31 January plus one month
  // is 31 February, so the last day of February is used instead. The clamp keeps a huge count from
  // running far out of the calendar.
  const auto target =
      chrono::year_month_day(day_) + chrono::months(std::clamp(months, -kFarthest, kFarthest));
  goTo(target.ok() ? Day(target) : Day(target.year() / target.month() / chrono::last));
}

void MonthCalendar::choose(Day day) {
  // Days outside the offered ones are ignored without notice. The callback is copied, so it may
  // replace onChoose while it runs.
  if (const std::function<void(Day)> tell = onChoose; tell && offers(day)) tell(day);
}

bool MonthCalendar::keyDown(const Input& input) {
  const int months = input.held.control ? 12 : 1;
  // In a mirrored layout later days lie to the left, so the arrows swap their direction in time.
  const chrono::days rightwards{isMirrored() ? -1 : 1};
  const chrono::year_month_day date(day_);
  switch (input.key) {
    case Key::left:
      return goTo(day_ - rightwards), true;
    case Key::right:
      return goTo(day_ + rightwards), true;
    case Key::up:
      return goTo(day_ - chrono::weeks(1)), true;
    case Key::down:
      return goTo(day_ + chrono::weeks(1)), true;
    case Key::home:
      return goTo(Day(date.year() / date.month() / 1)), true;
    case Key::end:
      return goTo(Day(date.year() / date.month() / chrono::last)), true;
    case Key::pageUp:
      return turn(-months), true;
    case Key::pageDown:
      return turn(months), true;
    case Key::enter:
    case Key::space:
      return choose(day_), true;
    default:
      return false;
  }
}

void MonthCalendar::release(const Input& input) {
  for (const bool forwards : {false, true}) {
    if (turnButton(forwards).contains(input.at)) return turn(forwards ? 1 : -1);
  }
  for (const Day day : shownDays()) {
    if (rectOf(day).contains(input.at)) return choose(day);
  }
}

// Where the days lie

Size MonthCalendar::naturalSize() const {
  return {kWeekdays * cellSize().width + 2 * kCalendarMargin,
          (kHeadRows + kShownWeeks) * cellSize().height + 2 * kCalendarMargin};
}

// Rows 0 and 1 hold the heading and the weekday names, and the days start at row 2. The columns
// are centred in a wider control, while the rows start at the top margin.
Rect MonthCalendar::rectAt(int row, int column) const {
  const auto [width, height] = cellSize();
  const int left = (bounds().width - kWeekdays * width) / 2;
  return mirrored({left + column * width, kCalendarMargin + row * height, width, height});
}

Day MonthCalendar::firstShownDay() const {
  const chrono::year_month_day date(day_);
  const Day first(date.year() / date.month() / 1);
  // The difference of two weekdays is from 0 to 6. If 1 May 2024, a Wednesday, is shown with weeks
  // from Sunday, it is 3 and the grid starts on 28 April.
  return first - (chrono::weekday(first) - words.firstOfWeek);
}

// At most 6 days come before the first of the month, and with 31 more that makes 37, which five
// weeks could not hold but six can.
std::vector<Day> MonthCalendar::shownDays() const {
  std::vector<Day> days{firstShownDay()};
  while (days.size() < kShownWeeks * kWeekdays) days.push_back(days.back() + chrono::days(1));
  return days;
}

// Only for days in the grid. The tenth one has place 9 and lies in row 2 + 1 and column 2.
Rect MonthCalendar::rectOf(Day day) const {
  const int place = static_cast<int>((day - firstShownDay()).count());
  return rectAt(kHeadRows + place / kWeekdays, place % kWeekdays);
}

Rect MonthCalendar::turnButton(bool forwards) const {
  return rectAt(0, forwards ? kWeekdays - 1 : 0);
}

// The picture

void MonthCalendar::paint(Graphics& graphics) {
  const chrono::year_month_day date(day_);
  drawText(graphics, words.months[unsigned(date.month()) - 1] + u' ' + digitsOf(int(date.year())),
           {0, kCalendarMargin, bounds().width, cellSize().height},
           {theme().bold, Theme::kInk, Align::center});
  drawIcon(graphics, *this, Icon::previous, turnButton(false));
  drawIcon(graphics, *this, Icon::next, turnButton(true));
  for (int column = 0; column < kWeekdays; ++column) {
    drawText(graphics, words.shortNameOf(words.firstOfWeek + chrono::days(column)),
             rectAt(1, column), {theme().font, Theme::kSoftInk, Align::center});
  }
  for (const Day day : shownDays()) paintDay(graphics, day);
  // Today has a cell only if it is among the shown days, so this is checked before asking for its
  // place. The frame is drawn after the days, or the fill of the current day would cover it.
  if (std::ranges::count(shownDays(), today())) {
    theme().drawBox(graphics, inset(rectOf(today()), 1, 1), 0, Theme::kAccent);
  }
}

void MonthCalendar::paintDay(Graphics& graphics, Day day) const {
  const chrono::year_month_day date(day);
  const bool isOfMonth = date.month() == chrono::year_month_day(day_).month();
  // Being out of range outweighs belonging to another month. The current day overrides both, since
  // its number stands on a filled box.
  Argb ink = !offers(day) ? Theme::kLines : isOfMonth ? Theme::kInk : Theme::kDisabledInk;
  if (day == day_) {
    theme().drawBox(graphics, inset(rectOf(day), 1, 1), Theme::kAccent, 0);
    ink = Theme::kGround;
  }
  drawText(graphics, digitsOf(int(unsigned(date.day()))), rectOf(day),
           {theme().font, ink, Align::center});
}

}  // namespace controls
