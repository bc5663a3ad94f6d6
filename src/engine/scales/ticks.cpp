/*
 * Turns a rule for ticks into a row of units, each with a time, and gives ranks and numbers to
 * those that become ticks. The constructor chooses the way of counting and fixes the origin first,
 * because the limits, the labelled unit and the number base are found from it. timeOf and unitAt
 * convert between units and times. next() walks forward from unit_, where stride skips units
 * without a tick and rankOf judges the others; labelBefore and labelAfter search likewise without
 * moving unit_.
 */
#include "engine/scales/ticks.h"

#include <algorithm>
#include <iostream>
#include <limits>

namespace engine {
namespace {

constexpr int64_t kSecondsPerHour = 3600;
constexpr int64_t kSecondsPerDay = 24 * kSecondsPerHour;
constexpr int64_t kEndOfTime = std::numeric_limits<Seconds>::max();

// Unlike %, this gives no negative rest for a positive divisor: -1 and 7 give 6, and floorDiv
// gives -1. Units before the origin depend on it.
int64_t floorMod(int64_t value, int64_t divisor) { return (value % divisor + divisor) % divisor; }
int64_t floorDiv(int64_t value, int64_t divisor) {
  return (value - floorMod(value, divisor)) / divisor;
}

MonthDayYear dateOf(int64_t day) { return dateFromJulianDay(static_cast<DayNumber>(day)); }
int64_t monthsOf(const MonthDayYear& date) { return int64_t{date.year} * 12 + date.month - 1; }

// A day that the month lacks becomes its last one. The limits lie beyond the times of any origin.
int64_t monthsLater(int64_t day, int64_t count) {
  const MonthDayYear date = dateOf(day);
  const int64_t months = std::clamp<int64_t>(monthsOf(date) + count, 1001 * 12, 20000 * 12);
  const int year = static_cast<int>(months / 12);
  const int month = static_cast<int>(months % 12) + 1;
  return julianDayFromDate(month, std::min(date.day, daysInMonth(month, year)), year);
}

// The number of 31 December is the count of weeks only where the new year cuts weeks; other rules
// can put that day into week 1.
int weeksOf(int year, const WeekRule& weeks) {
  return weeks.weekNumber(julianDayFromDate(12, 31, year));
}

}  // namespace

Seconds secondsOf(TimeUnit unit) {
  switch (unit) {
    case TimeUnit::week:
      return 7 * kSecondsPerDay;
    case TimeUnit::day:
      return kSecondsPerDay;
    case TimeUnit::hour:
      return kSecondsPerHour;
    case TimeUnit::minute:
      return 60;
    default:
      return 1;
  }
}

void traceUnknownKind(std::string_view operation) {
  std::clog << "Ungültiger Switch in " << operation << '\n';
}

std::optional<int> spreadMonths(TickRule& rule, const LocalClock& clock,
                                const std::function<bool(int months)>& hasRoom) {
  static constexpr int kSteps[] = {3, 6, 12, 24, 60, 120, 240, 600, 1200};
  const int own = monthsOf(rule.unit);
  // Takes the shortest step that is longer than the unit, a multiple of it and has room. Without
  // one the rule stays unchanged.
  const auto step = std::ranges::find_if(
      kSteps, [&](int months) { return months > own && months % own == 0 && hasRoom(months); });
  if (step == std::end(kSteps)) return {};
  const int firstYear = dateFromJulianDay(clock.dayOf(rule.start)).year;
  // Steps of several years begin at a multiple of them: 60 months from 1998 on start in 1995. For
  // steps below a year, max avoids a division by zero.
  const int year = firstYear - firstYear % std::max(*step / 12, 1);
  if (const DayNumber newYear = julianDayFromDate(1, 1, year); newYear > clock.getOriginDayNumber())
    rule.start = clock.secondsAt(newYear);
  rule.precedingEnd = 0;
  rule.labelStep = *step / own;
  return *step;
}

double getFinestStep(const KlCanvas& canvas, double scale, TimeRange drawn) {
  constexpr double mostLines = 100'000;
  return std::max(canvas.getFinestDistanceWdX() / scale, (drawn.to - drawn.from) / mostLines);
}

YcTimeIterator::YcTimeIterator(const LocalClock& clock, const TickRule& rule)
    : clock_(clock), rule_(rule) {
  const bool yearCutsWeeks = rule.unit == TimeUnit::week && clock.weeks.rule == 0;
  // Units are ordered from long to short, so < means longer. Weeks cut by the new year count as
  // long, whole weeks as short.
  const bool isLong = rule.unit < TimeUnit::week || yearCutsWeeks;
  fromReference_ =
      rule.reference && (isLong ? rule.longUnitsFromReference : rule.shortUnitsFromReference);

  if (rule.unit < TimeUnit::week) {
    counting_ = Counting::months;
    length_ = monthsOf(rule.unit);
  } else if (rule.unit <= TimeUnit::day) {
    counting_ = yearCutsWeeks && !fromReference_ ? Counting::cutWeeks : Counting::days;
    length_ = rule.unit == TimeUnit::week ? 7 : 1;
  } else {
    counting_ = Counting::seconds;
    length_ = secondsOf(rule.unit);
  }

  if (fromReference_) {
    beginAtReference();
  } else if (counting_ == Counting::seconds) {
    beginAtTimeOfDay();
  } else {
    beginAtDate();
  }
  // The unit at time 1 may begin earlier; then the next one is the first with a valid time. Only
  // counting from a reference allows units before the origin.
  const int64_t firstWithTime = unitAt(1) + (timeOf(unitAt(1)) < 1 ? 1 : 0);
  firstUnit_ = fromReference_ ? firstWithTime : std::max<int64_t>(firstWithTime, 0);
  lastUnit_ = unitAt(kEndOfTime);
  labelledUnit_ = findLabelledUnit();
  numberBase_ = findNumberBase();
  unit_ = std::max(firstUnit_, unitAt(rule.start));
}

void YcTimeIterator::beginAtReference() {
  if (counting_ == Counting::seconds) {
    origin_ = rule_.reference;
    return;
  }
  const DayNumber day = clock_.dayOf(rule_.reference);
  origin_ = rule_.unit < TimeUnit::month ? truncateToStartOf(day, TimeUnit::month, {}) : day;
  const bool isShort =
      rule_.unit == TimeUnit::day || (rule_.unit == TimeUnit::week && clock_.weeks.rule != 0);
  if (isShort) timeOfDay_ = clock_.getLocalSeconds(rule_.reference) % kSecondsPerDay;
}

void YcTimeIterator::beginAtDate() {
  DayNumber day = clock_.dayOf(std::max<Seconds>(rule_.start, 1));
  // The last day of a week is too short for its text.
  if (rule_.unit == TimeUnit::week && counting_ == Counting::days) ++day;
  day = truncateToStartOf(day, rule_.unit, clock_.weeks);

  const int64_t time = momentOn(day);
  if (rule_.precedingEnd) {
    // A unit that begins before the start, but not after the preceding end, counts as shown
    // already, so the origin moves on to the next.
    const bool wasShown = time < rule_.start && rule_.precedingEnd >= time;
    origin_ = wasShown ? advanceToNextStartOf(day, rule_.unit, clock_.weeks) : day;
  } else if (rule_.unit == TimeUnit::month && rule_.reference) {
    // Goes back to the latest month with the reference's number: from February, with a reference
    // in April, by 10 months to April of the year before.
    const int firstMonth = dateOf(clock_.dayOf(rule_.reference)).month;
    origin_ = monthsLater(day, -floorMod(dateOf(day).month - firstMonth, 12));
  } else {
    origin_ = day;
  }
}

// Minutes and seconds begin with their first tick after the start.
void YcTimeIterator::beginAtTimeOfDay() {
  const bool isHour = rule_.unit == TimeUnit::hour;
  // In steps of 15 minutes a start at 10:07 is 420 seconds past 10:00, and the origin becomes
  // 10:15. Hours begin at 10:00, unless the preceding end reaches it.
  const int64_t step = isHour ? length_ : length_ * std::min(rule_.major, rule_.minor);
  const int64_t passed = clock_.getLocalSeconds(rule_.start) % step;
  origin_ = rule_.start - passed;
  if (passed > 0 && (!isHour || rule_.precedingEnd >= std::max<int64_t>(origin_, 1))) {
    origin_ += step;
  }
}

int64_t YcTimeIterator::findLabelledUnit() const {
  if (fromReference_) return 0;
  if (rule_.unit == TimeUnit::month && rule_.reference) return unitAt(rule_.reference);
  if (rule_.unit == TimeUnit::day && rule_.major % 7 == 0) {
    return floorMod(clock_.weeks.firstWeekday - dayOfWeek(static_cast<DayNumber>(origin_)), 7);
  }
  if (counting_ != Counting::seconds) return 0;

  const int64_t largerUnit = rule_.unit == TimeUnit::hour ? 24 : 60;
  if (largerUnit % rule_.major != 0) return 0;
  // With labels every 12 hours and an origin at 10:00, unit 2 gets the label, at 12:00. Labels
  // that do not divide the day or hour evenly fall back on the major rhythm.
  const int64_t perLabel = std::min(beatsPerLabel(), largerUnit);
  const int64_t units = largerUnit % perLabel == 0 ? perLabel : rule_.major;
  const int64_t local = clock_.getLocalSeconds(static_cast<Seconds>(origin_));
  return floorMod(-local / length_, units);
}

int64_t YcTimeIterator::findNumberBase() const {
  if (counting_ != Counting::seconds)
    return unitAt(rule_.reference ? rule_.reference : rule_.start);
  return rule_.reference ? unitAt(rule_.reference - 1) + 1 : 0;
}

// Units and their times

int64_t YcTimeIterator::momentOn(int64_t day) const {
  // Days outside the clock's range still get values in order, negative ones or one past the end,
  // so that unitAt can compare them.
  const int64_t days = day - clock_.getOriginDayNumber();
  if (days < 0) return days * kSecondsPerDay;
  if (day > clock_.getLastDayNumber()) return kEndOfTime + 1;
  return clock_.firstMomentAt(static_cast<DayNumber>(day), timeOfDay_);
}

int64_t YcTimeIterator::timeOf(int64_t unit) const {
  switch (counting_) {
    case Counting::months:
      return momentOn(monthsLater(origin_, unit * length_));
    case Counting::cutWeeks:
      return momentOn(dayOfCutWeek(unit));
    case Counting::days:
      return momentOn(origin_ + unit * length_);
    default:
      return origin_ + unit * length_;
  }
}

// Finds the last unit that begins at or before this time; it is negative before the origin. Except
// for seconds, an estimate that may be too late is stepped back.
int64_t YcTimeIterator::unitAt(Seconds time) const {
  if (counting_ == Counting::seconds) return floorDiv(time - origin_, length_);
  // No clock is a whole day ahead, so the unit of this day is not too early.
  const int64_t day = clock_.getOriginDayNumber() + time / kSecondsPerDay + 1;
  int64_t unit = counting_ == Counting::cutWeeks ? cutWeekAt(static_cast<DayNumber>(day))
                 : counting_ == Counting::days
                     ? floorDiv(day - origin_, length_)
                     : floorDiv(monthsOf(dateOf(day)) - monthsOf(dateOf(origin_)), length_);
  while (timeOf(unit) > time) --unit;
  return unit;
}

int64_t YcTimeIterator::cutWeekAt(DayNumber day) const {
  const WeekRule& weeks = clock_.weeks;
  // From week 50 of a year with 53 weeks to week 2 of the next it is 2 - 50 + 53 = 5 units. At
  // most one of the loops runs.
  int64_t unit = weeks.weekNumber(day) - weeks.weekNumber(static_cast<DayNumber>(origin_));
  const int originYear = dateOf(origin_).year;
  for (int year = originYear; year < dateOf(day).year; ++year) unit += weeksOf(year, weeks);
  for (int year = dateOf(day).year; year < originYear; ++year) unit -= weeksOf(year, weeks);
  return unit;
}

int64_t YcTimeIterator::dayOfCutWeek(int64_t unit) const {
  const WeekRule& weeks = clock_.weeks;
  int year = dateOf(origin_).year;
  // Undoes cutWeekAt, with weeks from 0: unit 5 after week 50 gives 54, and less the 53 of that
  // year 1, the second week of the next. Week 0 begins on 1 January, whatever its weekday.
  int64_t week = unit + weeks.weekNumber(static_cast<DayNumber>(origin_)) - 1;
  while (week < 0) week += weeksOf(--year, weeks);
  while (week >= weeksOf(year, weeks)) week -= weeksOf(year++, weeks);
  const DayNumber newYear = julianDayFromDate(1, 1, year);
  if (week == 0) return newYear;
  return advanceToNextStartOf(newYear, TimeUnit::week, weeks) + 7 * (week - 1);
}

// The rhythm

// What fits into an hour does so anyway.
bool YcTimeIterator::followsClockChanges() const {
  const bool showsTime = rule_.unit == TimeUnit::hour || rule_.unit == TimeUnit::minute;
  return showsTime && kSecondsPerHour % (beatsPerLabel() * length_) != 0;
}

// Where the year's end also ends a week, days in sevens show that.
bool YcTimeIterator::marksNewYear() const {
  return rule_.unit == TimeUnit::day && rule_.major == 7 && rule_.minor < 7 && !fromReference_ &&
         clock_.weeks.rule == 0;
}

int64_t YcTimeIterator::unitsAhead(int64_t time) const {
  // Units can begin outside the clock's range, so their times are brought into it first. The cast
  // to int32_t makes the difference negative where local time is behind.
  const auto seconds = static_cast<Seconds>(std::clamp<int64_t>(time, 1, kEndOfTime));
  return floorDiv(static_cast<int32_t>(clock_.getLocalSeconds(seconds) - seconds), length_);
}

int64_t YcTimeIterator::beatOf(int64_t unit) const {
  const int64_t beat = unit - labelledUnit_;
  // If an hour was skipped since midnight, 6:00 is only 5 units later; the added hour makes it
  // beat 6, and labels keep to local time.
  return followsClockChanges() ? beat + unitsAhead(timeOf(unit)) - unitsAhead(origin_) : beat;
}

// Where the clocks skip 2:00 it is that of 3:00; where they show it twice, the first one.
bool YcTimeIterator::beginsBar(int64_t unit, int64_t beats) const {
  const int64_t beat = beatOf(unit), unitsOfHour = kSecondsPerHour / length_;
  if (!followsClockChanges()) return floorMod(beat, beats) == 0;
  const auto isInFormerBar = [&](int64_t other) {
    return floorDiv(beatOf(other), beats) < floorDiv(beat, beats);
  };
  // A skipped beat lets a bar begin up to an hour late. The unit just before must lie in an
  // earlier bar, and so must the one an hour before, which turns away the second 2:30 when the
  // clocks go back.
  return floorMod(beat, beats) <= unitsOfHour && isInFormerBar(unit - 1) &&
         isInFormerBar(unit - unitsOfHour);
}

int64_t YcTimeIterator::stride(int64_t unit, int64_t beats) const {
  // The new year can fall between two beats, so each day has to be looked at.
  if (marksNewYear()) return 1;
  const bool passesChange = followsClockChanges() && beats != 0 &&
                            unitsAhead(timeOf(unit)) != unitsAhead(timeOf(unit + beats));
  // A clock change on the way can bring the beat an hour nearer, so 6 hours become 5. The minimum
  // of 1 keeps the loops moving when the beats are 0.
  return std::max<int64_t>(std::abs(beats) - (passesChange ? kSecondsPerHour / length_ : 0), 1);
}

std::optional<Tick::Rank> YcTimeIterator::rankOf(int64_t unit) const {
  if (beginsBar(unit, beatsPerLabel())) return Tick::labelled;
  if (beginsBar(unit, rule_.major)) return Tick::medium;
  if (marksNewYear() && dayOfYear(static_cast<DayNumber>(origin_ + unit)) == 1) {
    return rule_.labelStep == 1 ? Tick::labelled : Tick::medium;
  }
  // Minor ticks count anew from each major one: with a major of 10 and a minor of 4 they lie at 4
  // and 8, and the next tick is at 10.
  const bool isMinor =
      rule_.minor != rule_.major && floorMod(beatOf(unit), rule_.major) % rule_.minor == 0;
  return isMinor ? std::optional(Tick::minor) : std::nullopt;
}

Tick YcTimeIterator::tickOf(int64_t unit, Tick::Rank rank) const {
  // Without a zero the numbers run -2, -1, 1, 2.
  int64_t number = unit - numberBase_;
  if (rule_.numbering == Numbering::withoutZero && number >= 0) ++number;
  return {static_cast<Seconds>(timeOf(unit)),
          static_cast<Seconds>(std::min(timeOf(unit + 1), kEndOfTime)), limited(number), rank};
}

// Moves only forward, to the unit that contains this time, so the next tick can begin before it.
void YcTimeIterator::skipTo(Seconds time) { unit_ = std::max(unit_, unitAt(time)); }

std::optional<Tick> YcTimeIterator::next() {
  while (unit_ <= lastUnit_) {
    const int64_t unit = unit_;
    const int64_t sinceMajor = floorMod(beatOf(unit), rule_.major);
    // unit_ moves on before the ranking, so that the next call continues behind this tick. The
    // nearer of the next minor and major beat counts: from beat 8, with 4 and 10, it is 2 away.
    unit_ +=
        stride(unit, std::min(rule_.minor - sinceMajor % rule_.minor, rule_.major - sinceMajor));
    if (const auto rank = rankOf(unit)) return tickOf(unit, *rank);
  }
  return std::nullopt;
}

std::optional<Tick> YcTimeIterator::labelBefore(Seconds time) const {
  // The unit at this time counts too. From beat 8, with 6 per label, the search goes back by 2.
  for (int64_t unit = unitAt(time); unit >= firstUnit_;
       unit -= stride(unit, -floorMod(beatOf(unit), beatsPerLabel()))) {
    if (rankOf(unit) == Tick::labelled) return tickOf(unit, Tick::labelled);
  }
  return std::nullopt;
}

std::optional<Tick> YcTimeIterator::labelAfter(Seconds time) const {
  // Begins behind the unit at this time. From beat 8, with 6 per label, the search goes on by 4,
  // to beat 12.
  for (int64_t unit = std::max(unitAt(time) + 1, firstUnit_); unit <= lastUnit_;
       unit += stride(unit, floorMod(-beatOf(unit), beatsPerLabel()))) {
    if (rankOf(unit) == Tick::labelled) return tickOf(unit, Tick::labelled);
  }
  return std::nullopt;
}

}  // namespace engine
