// Compares all answers of a calendar with those of a plain list of intervals.

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <random>

#include "calendar/patterns.h"

namespace calendar {
namespace {

// With kHours, the list covers 600 days before kMonday and 900 after it.
constexpr Seconds kFirst = kMonday - 600 * kDay;  // of the list
constexpr int kHours = 1500 * 24;

// The end is not part of a period. No work and a percentage of 0 mean the same here.
struct Period {
  Seconds start;
  Seconds end;
  bool work;
  int percentage;
};

// Knows its intervals from the start, and goes through all of them for each answer.
class PlainList {
 public:
  // Neighbouring hours of equal percentage become one period: 0, 0, 100, 100, 50 gives periods of
  // two, two and one hours. Work at 100 next to work at 50 stays apart, so the methods below may
  // have to step over several work periods in a row.
  explicit PlainList(const std::vector<int>& percentageOfHours) {  // 0: no work
    for (std::size_t hour = 0; hour < percentageOfHours.size(); ++hour) {
      const int percentage = percentageOfHours[hour];
      const Seconds start = kFirst + static_cast<Seconds>(hour) * kHour;
      if (periods_.empty() || periods_.back().percentage != percentage) {
        periods_.push_back({start, start, percentage != 0, percentage});
      }
      periods_.back().end = start + kHour;
    }
  }

  // The second must lie within the list, as nothing handles a search that finds no period. The
  // walks below do not look for the ends of the list either.
  const Period* at(Seconds second) const {
    const auto holds = [&](const Period& p) { return p.start <= second && second < p.end; };
    return &*std::ranges::find_if(periods_, holds);
  }
  // Leaves the work going on at the time before looking for the next. With work from 8 to 16,
  // 10:00 gives 8:00 of the next workday.
  Seconds nextStart(Seconds time) const {
    const Period* period = at(time);
    while (period->work) ++period;
    while (!period->work) ++period;
    return period->start;
  }
  Seconds previousEnd(Seconds time) const {
    // The second before decides where to begin. At 16:00, when work ends, that is still the work
    // period, so the answer is the end of the work before it.
    const Period* period = at(time - 1);
    while (period->work) --period;
    while (!period->work) --period;
    return period->end;
  }
  Seconds add(Seconds time, int count, Seconds unit) const {
    // Starting from the second before lets 16:00 plus 0 hours stay 16:00, though work has just
    // ended; 20:00 plus 0 hours moves to the next start of work. After each period, time takes its
    // end and the pointer moves on.
    for (const Period* period = at(time - 1);; time = period++->end) {
      if (!period->work) continue;
      // Rounded down twice in each period, first to whole units, then by percentage: 3 hours at
      // 25% count as 0. The way back divides: 3 hours of work at 50% need 6 hours.
      const int units = static_cast<int>((period->end - time) / unit) * period->percentage / 100;
      if (units >= count)
        return time + static_cast<Seconds>(count * 100 / period->percentage) * unit;
      count -= units;
    }
  }
  Seconds subtract(Seconds time, int count, Seconds unit) const {
    // The mirror image of add: at 8:00, when work starts, the second before is free, so
    // subtracting 0 hours leads to the end of the previous work.
    for (const Period* period = at(time - 1);; time = period--->start) {
      if (!period->work) continue;
      const int units = static_cast<int>((time - period->start) / unit) * period->percentage / 100;
      if (units >= count)
        return time - static_cast<Seconds>(count * 100 / period->percentage) * unit;
      count -= units;
    }
  }
  // Rounds for each period and not for the sum. Two separate periods of 3 hours at 25% give 0 and
  // 0, not 1.
  int between(Seconds from, Seconds to, Seconds unit) const {
    int work = 0;
    for (const Period& period : periods_) {
      const Seconds start = std::max(from, period.start), end = std::min(to, period.end);
      if (period.work && start < end) {
        work += static_cast<int>((end - start) / unit) * period.percentage / 100;
      }
    }
    return work;
  }

 private:
  std::vector<Period> periods_;
};

// The parameter tells whether the clocks change for daylight saving.
class PlainListTest : public testing::TestWithParam<bool> {
 protected:
  int random(int low, int high) { return std::uniform_int_distribution(low, high)(numbers_); }

  // Adds the same to the calendar and to the list.
  void addInterval(int firstHour, int endHour, int percentage) {
    const Ref<GsInterval> interval =
        makeInterval(system.get(), kFirst + static_cast<Seconds>(firstHour) * kHour,
                     kFirst + static_cast<Seconds>(endHour) * kHour, percentage);
    const IntervalType type = percentage ? IntervalType::work : IntervalType::nonWork;
    calendar->addWorkOrNonWorkInterval(*interval, type);
    // Overwrites what was there, so the calendar, too, must let the interval added last win.
    std::fill(hours.begin() + firstHour, hours.begin() + endHour, percentage);
  }

  // Must be declared before the calendar, which is built with it.
  Ref<foundation::KlBaseSystem> system = makeSystem(GetParam());
  Ref<GsCalendar> calendar = makeCalendar(system.get(), makeWeek(system.get()).get());
  std::vector<int> hours = std::vector<int>(kHours);

 private:
  // A fixed seed, so a failing question comes again in the next run.
  std::mt19937 numbers_{4711};
};

TEST_P(PlainListTest, GivesTheSameAnswers) {
  // Fills the list with the week of makeWeek. Weekday and hour are read from the clocks, because
  // with daylight saving they drift against the hours counted from kFirst.
  for (int hour = 0; hour < kHours; ++hour) {
    const Seconds time = kFirst + static_cast<Seconds>(hour) * kHour;
    const int weekday = foundation::dayOfWeek(system->clock.dayOf(time));
    const int clockHour = system->clock.getHour(time);
    hours[static_cast<std::size_t>(hour)] =
        weekday <= 5 && clockHour >= 8 && clockHour < 16 ? 100 : 0;
  }
  // One interval in ten can last up to 1500 hours, the others up to 60. The latest start is 1500
  // hours before the end, so none reaches past the vector.
  for (int i = 0; i < 150; ++i) {
    const int start = random(0, kHours - 1500);
    const int percentages[] = {0, 0, 25, 50, 100, 150};
    addInterval(start, start + random(1, i % 10 ? 60 : 1500), percentages[random(0, 5)]);
  }
  // Built after the last change, since the list copies the hours into periods once.
  const PlainList list(hours);

  GsCalendar& c = *calendar;
  const Seconds unit = kHour;
  using Question = std::function<std::int64_t(Seconds time, int amount)>;
  // Each question is put to the calendar and to the list with the same time and amount; some
  // ignore the amount.
  const struct {
    const char* name;
    Question calendar;
    Question list;
  } questions[] = {
      {"isWorktime", [&](Seconds t, int) { return c.isWorktime(t); },
       [&](Seconds t, int) { return list.at(t)->work; }},
      {"getStartOfNextWorktime", [&](Seconds t, int) { return c.getStartOfNextWorktime(t); },
       [&](Seconds t, int) { return list.nextStart(t); }},
      {"getStartOfNextWorktime, kept",
       [&](Seconds t, int) { return c.getStartOfNextWorktime(t, true); },
       [&](Seconds t, int) { return list.at(t)->work ? t : list.nextStart(t); }},
      {"getEndOfPreviousWorktime", [&](Seconds t, int) { return c.getEndOfPreviousWorktime(t); },
       [&](Seconds t, int) { return list.previousEnd(t); }},
      {"getEndOfPreviousWorktime, kept",
       [&](Seconds t, int) { return c.getEndOfPreviousWorktime(t, true); },
       [&](Seconds t, int) { return list.at(t - 1)->work ? t : list.previousEnd(t); }},
      {"getNextIntervalBorder", [&](Seconds t, int) { return c.getNextIntervalBorder(t); },
       [&](Seconds t, int) { return list.at(t)->end; }},
      {"getPreviousIntervalBorder", [&](Seconds t, int) { return c.getPreviousIntervalBorder(t); },
       [&](Seconds t, int) { return list.at(t - 1)->start; }},
      {"getNextNonWorktimeStart",
       [&](Seconds t, int n) {
         return c.getNextNonWorktimeStart(t, t + static_cast<Seconds>(n) * kHour).value_or(0);
       },
       [&](Seconds t, int n) {
         const Period* period = list.at(t);
         while (period->work) ++period;
         // A time without work gives the start of its own period, even if that lies before the
         // time. An amount of 0 is an empty span and gives 0, the same as no answer from the
         // calendar.
         return n > 0 && period->start <= t + static_cast<Seconds>(n) * kHour ? period->start : 0;
       }},
      {"getIntAfterRefTime", [&](Seconds t, int) { return c.getIntAfterRefTime(t).start; },
       [&](Seconds t, int) { return list.at(t)->start; }},
      {"getIntAfterRefInt",
       [&](Seconds t, int) { return c.getIntAfterRefInt(c.getIntAfterRefTime(t))->end; },
       [&](Seconds t, int) { return list.at(list.at(t)->end)->end; }},
      {"getIntOfTypeAfterInt",
       [&](Seconds t, int) {
         return c.getIntOfTypeAfterInt(IntervalType::work, c.getIntAfterRefTime(t))->start;
       },
       [&](Seconds t, int) {
         // Begins one period later even if the time lies in work, as the question is about what
         // follows that interval.
         const Period* period = list.at(t) + 1;
         while (!period->work) ++period;
         return period->start;
       }},
      {"getWorkIntAfterRefTime",
       [&](Seconds t, int) { return c.getWorkIntAfterRefTime(t, TimeUnit::hour)->amount; },
       [&](Seconds t, int) {
         const Period* period = list.at(t);
         while (!period->work) ++period;
         // Counts from the time itself: at 10:00, work from 8 to 16 still has 6 hours.
         return list.between(t, period->end, unit);
       }},
      {"addDuration", [&](Seconds t, int n) { return c.addDuration(t, n, TimeUnit::hour); },
       [&](Seconds t, int n) { return list.add(t, n, unit); }},
      {"subtractDuration",
       [&](Seconds t, int n) { return c.subtractDuration(t, n, TimeUnit::hour); },
       [&](Seconds t, int n) { return list.subtract(t, n, unit); }},
      {"calcDuration",
       [&](Seconds t, int n) {
         // 7000 seconds are 116 minutes and 40 seconds, so spans often end within a minute and
         // rounding matters.
         const Seconds end = t + static_cast<Seconds>(n) * 7000;
         return c.calcDuration(end, t, TimeUnit::minute);
       },
       [&](Seconds t, int n) { return list.between(t, t + static_cast<Seconds>(n) * 7000, 60); }},
  };
  for (int i = 0; i < 20000; ++i) {
    // Between two resets, 500 questions in random order share one calendar. Its answers must not
    // depend on what was asked before.
    if (i % 500 == 0) calendar->resetIntervals();
    const auto& question = questions[random(0, std::size(questions) - 1)];
    // Leaves 200 days in front and 500 behind, room for the walks through the list, which do not
    // check for its ends.
    Seconds time = kFirst + static_cast<Seconds>(random(200 * 24, kHours - 500 * 24)) * kHour;
    // Half of the times leave the full hour, some to just before it. A negative step wraps as an
    // unsigned number, and the sum wraps back.
    if (random(0, 1)) time += static_cast<Seconds>(random(-3, 1800));
    const int amount = random(0, 300);
    ASSERT_EQ(question.calendar(time, amount), question.list(time, amount))
        << question.name << " (" << dayAndHour(time) << ", " << amount << ")";
  }
}

INSTANTIATE_TEST_SUITE_P(DaylightSaving, PlainListTest, testing::Bool());

}  // namespace
}  // namespace calendar
