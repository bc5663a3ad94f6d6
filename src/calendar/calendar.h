#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "calendar/profiles.h"
#include "calendar/time_line.h"
#include "foundation/core/work_calendar.h"

namespace calendar {

// Whether work time counts in full, or with the percentage of its interval.
enum class Percentages { apply, ignore };

// Tells work time from non-work time. It is defined by profiles and by single intervals; what was
// added later goes over what was there. Time about which they say nothing is work time.
//
// Intervals are computed for the time that is asked for, so only one thread at a time may ask. The
// answers do not depend on what was asked before. Outside of the time from kFirstTime to kLastTime
// there are no intervals.
//
// A time on a border belongs to the interval that ends there, unless told otherwise.
class GsCalendar : public foundation::WorkCalendar, public GsCalendarAndProfileBase {
  KL_CLASS(2500, 2500, 2515)

 public:
  explicit GsCalendar(KlSystem* system = nullptr) : system_(system) {}

  // The profile applies in one more range; everywhere without a range. One that is there already
  // keeps its place below what was added later. With `reset` off, the calendar takes notice of it
  // at the next resetIntervals only. Result::outOfRange, and no change, when the profiles that were
  // added would make over a million intervals, such as shifts of a second for years.
  void addProfile(GsProfile* profile, const GsInterval* range = nullptr, bool reset = true);
  // Takes the range from the profile; without one, or when no range is left, the whole profile.
  void removeProfile(GsProfile* profile, const GsInterval* range = nullptr);
  // A walk through the profiles, in their order; null at the end.
  GsProfile* getFirstProfile();
  GsProfile* getNextProfile();

  // Single intervals. One that covers earlier ones replaces them.
  void addWorkOrNonWorkInterval(const GsInterval& interval, IntervalType type) override;
  void addWorkDay(Seconds time) { addWorkOrNonWorkDay(time, IntervalType::work); }
  void addNonWorkDay(Seconds time) { addWorkOrNonWorkDay(time, IntervalType::nonWork); }

  // Computes anew from now on: for changes inside of a profile that the calendar uses.
  void resetIntervals() override;
  void clear() override;

  // Whether all time is work time because nothing else was said. Such a calendar answers for any
  // time.
  virtual bool isAllWorkCalendar() const { return elements_.empty(); }

  // Questions about a time. Each answers the time itself when there is no such border or period.
  //
  // A border belongs to the interval that starts there. Result::beyondCalendar beyond kLastTime.
  bool isTimeOfIntervalType(IntervalType type, Seconds time);
  bool isWorktime(Seconds time) { return isTimeOfIntervalType(IntervalType::work, time); }
  // With `keepWorktime`, a time in work time is the answer; otherwise it is the next period's start
  // or the previous one's end.
  Seconds getStartOfNextWorktime(Seconds time, bool keepWorktime = false);
  Seconds getEndOfPreviousWorktime(Seconds time, bool keepWorktime = false);
  Seconds getNextIntervalBorder(Seconds time, bool keepBorder = false);
  Seconds getPreviousIntervalBorder(Seconds time);
  // Where non-work time starts that holds the time or follows it, if that is not after the limit.
  std::optional<Seconds> getNextNonWorktimeStart(Seconds time, Seconds limit);

  // Intervals that end after a time, or that follow another one. Nothing at the end, but
  // Result::beyondCalendar from getIntAfterRefTime.
  Interval getIntAfterRefTime(Seconds time);
  std::optional<Interval> getIntAfterRefInt(const Interval& interval);
  std::optional<Interval> getIntOfTypeAfterRefTime(IntervalType type, Seconds time);
  std::optional<Interval> getIntOfTypeAfterInt(IntervalType type, const Interval& interval) {
    return getIntOfTypeAfterRefTime(type, interval.end);
  }

  // The next work interval, and the full units of work from the time to its end.
  struct WorkInterval {
    Interval interval;
    std::int32_t amount;
  };
  std::optional<WorkInterval> getWorkIntAfterRefTime(Seconds time, TimeUnit unit);

  // The intervals that cover a span of time. They stay until the calendar is asked something else.
  std::span<const Interval> getIntervals(Seconds from, Seconds to);

  // The time that lies some work after another one, or before it. Each interval gives its full
  // units. 0 units still lead out of non-work time. Result::notEnoughWorkTime when there is not as
  // much work.
  Seconds addDuration(Seconds time, std::int32_t count, TimeUnit unit,
                      Percentages percentages = Percentages::apply) {
    return orFail(moveByWork(time, count, unit, percentages, Direction::forward));
  }
  Seconds subtractDuration(Seconds time, std::int32_t count, TimeUnit unit,
                           Percentages percentages = Percentages::apply) {
    return orFail(moveByWork(time, count, unit, percentages, Direction::backward));
  }
  // As addDuration, but nothing when there is not as much work.
  std::optional<Seconds> findEndOfWork(Seconds time, std::int32_t count, TimeUnit unit) {
    return moveByWork(time, count, unit, Percentages::apply, Direction::forward);
  }
  // The work from `from` to `to`, negative when `to` is earlier. Result::durationTooLong beyond 31
  // bits.
  std::int32_t calcDuration(Seconds to, Seconds from, TimeUnit unit,
                            Percentages percentages = Percentages::apply);

  // As the duration arithmetic rounds its times: to the nearest full unit. A date moves to the
  // nearest midnight that it reaches without passing work. One within a day's work or in its break
  // goes to the nearest all the same, and one between two nights of work stays.
  Seconds roundToUnit(Seconds time, TimeUnit unit);

  // How many seconds of work a unit has in duration mode, at least 1; 1 when units are those of the
  // clock.
  std::int32_t getWorkUnitSeconds(TimeUnit unit) const;

  // For axes.
  std::vector<Period> getWorkPeriods(Seconds from, Seconds to) override;
  std::uint32_t getWorkStamp() const override { return changeCount_; }

  void fields(Fields& fields) override;
  void reorganize() override;

  // Settings of the duration arithmetic. They count at once.
  bool roundTimes = true;     // to the unit, before and after
  bool durationMode = false;  // count days, hours and minutes by these lengths
  std::int32_t workDaySeconds = 86400;
  std::int32_t workHourSeconds = 3600;
  std::int32_t workMinuteSeconds = 60;
  // A range that is given to one profile is taken from all others.
  bool exclusiveRanges = false;

 protected:
  // The time from `from` to `to` as the definition has it.
  virtual TimeLine generateIntervals(Seconds from, Seconds to);

 private:
  // A part of the definition: a profile with its ranges, or a single interval.
  struct Element {
    Ref<GsProfile> profile;
    Ref<GsIntervalCltn> ranges;  // the profile applies everywhere without one
    Interval interval;
    std::int64_t expectedIntervals = 0;  // of the profile, about
  };

  const LocalClock& clock() const;
  Element* entryOf(const GsProfile* profile);  // null when the calendar does not have it
  void addWorkOrNonWorkDay(Seconds time, IntervalType type);
  void addExplicitInterval(const Interval& interval);
  Ref<foundation::KlOrdCltn> storeElements() const;

  TimeLine generateInPieces(Seconds from, Seconds to);
  // Generates what is not there yet of the time from `from` to `to`, and some more.
  void cover(Seconds from, Seconds to);

  // The interval that holds a second; a second before all intervals counts to the first one. Null
  // behind the last one. More is generated until the interval is whole, or enough for the caller.
  // It stays until the next call.
  struct Whole {
    bool operator()(const Interval&) const { return false; }
  };
  template <class Enough = Whole>
  const Interval* intervalAt(Seconds second, const Enough& isEnough = {});
  // The interval that ends at a time or holds it.
  const Interval* intervalBefore(Seconds time) { return intervalAt(time ? time - 1 : 0); }

  enum class Direction { forward, backward };
  static Seconds farEnd(const Interval& interval, Direction direction) {
    return direction == Direction::forward ? interval.end : interval.start;
  }
  // The interval next to a time; null at the end.
  template <class Enough = Whole>
  const Interval* neighbour(Seconds time, Direction direction, const Enough& isEnough = {});
  const Interval* findInterval(IntervalType type, Seconds time, Direction direction);
  // Whether nobody works between two times, whichever is the earlier one.
  bool isFree(Seconds one, Seconds other);
  Seconds timeOffAround(Seconds time);  // 0 within work

  // The duration arithmetic: with rounding and duration mode, and within them the plain one.
  // Nothing when there is not as much work.
  std::optional<Seconds> moveByWork(Seconds time, std::int32_t count, TimeUnit unit,
                                    Percentages percentages, Direction direction);
  std::optional<Seconds> moveThroughWork(Seconds time, std::int64_t left, TimeUnit unit,
                                         Percentages percentages, Direction direction);
  static Seconds orFail(std::optional<Seconds> moved);
  std::int64_t workBetween(Seconds from, Seconds to, TimeUnit unit, Percentages percentages);

  KlSystem* system_;           // not held
  bool copyIntervals_ = true;  // kept for the files: intervals are always copied
  std::vector<Element> elements_;
  Seconds latestExplicitStart_ = 0;            // no single interval of the elements starts later
  Ref<foundation::KlOrdCltn> loadedElements_;  // until reorganize
  std::size_t profileCursor_ = 0;
  TimeLine generated_;
  std::uint32_t changeCount_ = 0;
};

}  // namespace calendar
