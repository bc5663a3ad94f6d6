/*
 * Measures questions to a calendar about working time as the years covered or the exceptions grow.
 * Work holds a calendar with a plain working week, to which exceptions can be added. Most cases
 * ask for the intervals of the whole period while they prepare, so that the returned work measures
 * the questions alone; the last two leave this out and include what the calendar does on demand.
 * The results go into one global sum.
 */
#include <memory>
#include <random>
#include <vector>

#include "bench/calendar/cases.h"
#include "bench/growth.h"
#include "tests/calendar/patterns.h"

using namespace calendar;

namespace {

constexpr Seconds kYear = 365 * kDay;
constexpr int kQuestions = 1'000'000;
constexpr int kRepeated = 100;  // what takes too short a time alone

// Work from Monday to Friday, 8:00 to 16:00, in two hours of some days only.
struct Work {
  Ref<foundation::KlBaseSystem> system = makeSystem(true);
  Ref<GsCalendar> calendar = makeCalendar(system.get(), makeWeek(system.get()).get());

  void addException(int index) {
    const Seconds start = kFirstTime + static_cast<Seconds>(index) * (kLastTime / 5100) + 9 * kHour;
    calendar->addNonWorkInterval(*makeInterval(system.get(), start, start + 2 * kHour));
  }
  void addExceptions(int count) {
    // Spreads any number of exceptions over the same span: 2,500 take every second index from 0 to
    // 4,998, and 5,000 fill the gaps. Above 5,000, indices would repeat.
    for (int i = 0; i < count; ++i) addException(i * 5000 / count);
  }
};

std::vector<Seconds> randomTimes(Seconds from, Seconds to) {
  // The fixed seed asks the same questions in each run.
  std::mt19937 numbers(1);
  std::vector<Seconds> times(kQuestions);
  for (Seconds& time : times) time = std::uniform_int_distribution(from, to)(numbers);
  return times;
}

std::uint64_t sum = 0;  // keeps the compiler from leaving out the work

auto askAtRandomTimes(const std::shared_ptr<Work>& work, Seconds from, Seconds to) {
  // Covers a year more on both sides, because adding 40 hours to a time near the end leads about a
  // week past it.
  work->calendar->getIntervals(from - kYear, to + kYear);
  return [work, times = randomTimes(from, to)] {
    for (const Seconds time : times) {
      sum += work->calendar->addDuration(time, 40, TimeUnit::hour);
      sum += work->calendar->isWorktime(time);
    }
  };
}

}  // namespace

void benchWorktime() {
  bench::growth(
      "random questions, years", 15,
      [](int years) {
        const auto work = std::make_shared<Work>();
        return askAtRandomTimes(work, kMonday - static_cast<Seconds>(years) * kYear, kMonday);
      },
      5, kQuestions);
  bench::growth(
      "random questions, exceptions", 2500,
      [](int exceptions) {
        const auto work = std::make_shared<Work>();
        work->addExceptions(exceptions);
        return askAtRandomTimes(work, kMonday - 30 * kYear, kMonday);
      },
      5, kQuestions);
  // Wraps a question that is too quick to time alone. The question is copied into the work and
  // keeps its calendar alive through the pointer it captured.
  const auto repeat = [](auto question) {
    return [question] {
      for (int i = 0; i < kRepeated; ++i) sum += question();
    };
  };
  bench::growth(
      "work between two times, years", 5,
      [&](int years) {
        const auto work = std::make_shared<Work>();
        const Seconds end = kMonday + static_cast<Seconds>(years) * kYear;
        work->calendar->getIntervals(kMonday - kYear, end + kYear);
        return repeat(
            [work, end] { return work->calendar->calcDuration(end, kMonday, TimeUnit::hour); });
      },
      5, kRepeated);
  bench::growth(
      "a long piece of work, years", 5,
      [&](int years) {
        const auto work = std::make_shared<Work>();
        work->calendar->getIntervals(kMonday - kYear,
                                     kMonday + static_cast<Seconds>(years + 1) * kYear);
        // A year of 365 days has about 261 weekdays of 8 hours, so five years make 10,440 hours.
        // That ends two days past five times 365 days, which the additional year prepared above
        // covers.
        return repeat([work, hours = years * 261 * 8] {
          return work->calendar->addDuration(kMonday, hours, TimeUnit::hour);
        });
      },
      5, kRepeated);
  bench::growth(
      "from interval to interval, years", 15,
      [&](int years) {
        const auto work = std::make_shared<Work>();
        const Seconds start = kMonday - static_cast<Seconds>(years) * kYear;
        work->calendar->getIntervals(start - kYear, kMonday + kYear);
        return repeat([work, start] {
          int intervals = 0;
          // Stops at the first interval that ends at or after kMonday. The intervals prepared for
          // a year beyond leave a next one to go to at each step.
          for (Interval i = work->calendar->getIntAfterRefTime(start); i.end < kMonday;) {
            i = *work->calendar->getIntAfterRefInt(i);
            ++intervals;
          }
          return intervals;
        });
      },
      5, kRepeated);
  bench::growth("a question a month, exceptions", 2500, [](int exceptions) {
    const auto work = std::make_shared<Work>();
    work->addExceptions(exceptions);
    return [work] {
      // Makes 1,582 questions over 130 years, whatever the number of exceptions. No intervals are
      // requested beforehand, so working them out from month to month is part of the time.
      for (Seconds time = kYear; time < 131 * kYear; time += 30 * kDay) {
        sum += work->calendar->isWorktime(time);
      }
    };
  });
  bench::growth("add exceptions, then ask", 2500, [](int exceptions) {
    const auto work = std::make_shared<Work>();
    return [work, exceptions] {
      // Adding belongs to the measured work here. The single question afterwards brings in what
      // the calendar has put off until then.
      work->addExceptions(exceptions);
      sum += work->calendar->isWorktime(kMonday);
    };
  });
}
