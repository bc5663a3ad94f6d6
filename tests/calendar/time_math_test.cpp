/*
 * Checks the rounding, adding and counting of time units, and then the time objects built on
 * seconds. Much of it plays on a Sunday of 23 hours, so that code which takes each day for 24
 * hours fails. Moments are written as kSpring plus the hours gone by; after the change the clock
 * shows one hour more than that.
 */
#include "calendar/time_math.h"

#include <gtest/gtest.h>

#include "calendar/times.h"
#include "foundation/error_code.h"
#include "foundation/time/base_system.h"

namespace calendar {
namespace {

constexpr Seconds kSpring = 3573590400;  // Sunday, 30 March 2014, 0:00: a day of 23 hours

TEST(TimeMath, RoundsToFullUnits) {
  const LocalClock clock;
  // Noon by the clock decides for days, not half of their length: 11 hours after midnight it is
  // 12:00, which rounds up to the next midnight, 23 hours after the last. Months are left
  // unrounded.
  const struct {
    TimeUnit unit;
    Seconds time, rounded;
  } cases[] = {
      {TimeUnit::day, kSpring + 9 * kHour, kSpring},
      {TimeUnit::day, kSpring + 11 * kHour - 1, kSpring},  // before noon
      {TimeUnit::day, kSpring + 11 * kHour, kSpring + 23 * kHour},
      {TimeUnit::day, kSpring, kSpring},
      {TimeUnit::day, 0, 0},
      {TimeUnit::hour, kSpring + 1799, kSpring},
      {TimeUnit::hour, kSpring + 1800, kSpring + kHour},
      {TimeUnit::minute, kSpring + 29, kSpring},
      {TimeUnit::minute, kSpring + 30, kSpring + 60},
      {TimeUnit::second, kSpring + 1, kSpring + 1},
      {TimeUnit::month, kSpring + 1, kSpring + 1},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(roundTime(clock, c.unit, c.time), c.rounded)
        << static_cast<int>(c.unit) << " " << c.time - kSpring;
  }
}

TEST(TimeMath, AddsAndCountsUnits) {
  const LocalClock clock;
  EXPECT_EQ(addUnits(clock, TimeUnit::day, kSpring + 9 * kHour, 0), kSpring);
  EXPECT_EQ(addUnits(clock, TimeUnit::day, kSpring + 9 * kHour, 1), kSpring + 23 * kHour);
  EXPECT_EQ(addUnits(clock, TimeUnit::hour, kSpring, -2), kSpring - 7200);
  // 1,300,000 hours are 4,680,000,000 seconds, more than 32 bits hold. addUnits wraps around, as
  // the expected sum does, while addUnitsInRange returns nothing.
  EXPECT_EQ(addUnits(clock, TimeUnit::hour, kSpring, 1'300'000), kSpring + 1'300'000 * kHour);
  EXPECT_FALSE(addUnitsInRange(clock, TimeUnit::hour, kSpring, 1'300'000));
  EXPECT_FALSE(addUnitsInRange(clock, TimeUnit::day, kSpring, -50'000));
  EXPECT_EQ(addUnitsInRange(clock, TimeUnit::minute, kSpring, 1), kSpring + 60);

  EXPECT_EQ(calcUnitsBetween(clock, TimeUnit::hour, kSpring, kSpring + 7199), 1);
  EXPECT_EQ(calcUnitsBetween(clock, TimeUnit::hour, kSpring + 7199, kSpring), -1);
  // Only an hour apart, but midnight lies between, so it counts as a day.
  EXPECT_EQ(calcUnitsBetween(clock, TimeUnit::day, kSpring + 22 * kHour, kSpring + 23 * kHour), 1);
  EXPECT_EQ(calcUnitsBetween(clock, TimeUnit::second, 0, ~0u), 4294967295);
}

TEST(Times, KnowTheirDateAndRoundTheirMoment) {
  foundation::Local<foundation::KlBaseSystem> system;
  const auto time = make<GsUniqueTime>(&system, kSpring + 9 * kHour + 40 * 60 + 5);
  const int expected[kTimeFields] = {2014, 3, 30, 7, 10, 40, 5};
  for (int field = 0; field < kTimeFields; ++field) {
    EXPECT_EQ(time->getComponent(static_cast<TimeField>(field)), expected[field]) << field;
  }
  time->setUnit(TimeUnit::hour);
  EXPECT_EQ(time->getSeconds(), kSpring + 10 * kHour);
  // The fields still tell the moment before rounding, 10:40; the rounded one would be 11:00 by the
  // clock.
  EXPECT_EQ(time->getComponent(TimeField::hour), 10);
  const auto other = make<GsUniqueTime>(&system, kSpring + 10 * kHour);
  EXPECT_EQ(time->compare(other.get()), 0);
  // Two objects with the same time are equal only once compareByValue is set.
  EXPECT_FALSE(time->isEqual(other.get()));
  time->compareByValue = true;
  EXPECT_TRUE(time->isEqual(other.get()));
  EXPECT_EQ(make<GsUniqueTime>(&system)->getComponent(TimeField::dayInWeek), 0);
}

TEST(Times, RecurrentOnesIgnoreWhatIsOutOfRange) {
  foundation::Local<foundation::KlBaseSystem> system;
  const auto time = make<GsRecurrentTime>(&system);
  // All rows work on one object, so their order matters: 2038 is refused and leaves the 2037 of
  // the row before, and 0 is a field not yet set.
  const struct {
    TimeField field;
    int value;
    int kept;
  } cases[] = {
      {TimeField::year, 1901, 1901},   {TimeField::year, 2037, 2037}, {TimeField::year, 2038, 2037},
      {TimeField::month, 13, 0},       {TimeField::month, 12, 12},    {TimeField::dayInWeek, 8, 0},
      {TimeField::dayInMonth, 31, 31}, {TimeField::hour, 24, 24},     {TimeField::hour, 25, 24},
      {TimeField::minute, 60, 0},      {TimeField::minute, 30, 30},   {TimeField::second, -1, 0},
  };
  for (const auto& c : cases) {
    time->setComponent(c.field, c.value);
    EXPECT_EQ(time->getComponent(c.field), c.kept) << c.value;
  }
  EXPECT_EQ(time->getSeconds(), kDay);  // not 24:30

  const auto other = make<GsRecurrentTime>(&system);
  other->setComponent(TimeField::dayInWeek, 3);
  time->copyTo(*other);  // has no weekday
  // A field without a value leaves the target's own in place.
  EXPECT_EQ(other->getComponent(TimeField::dayInWeek), 3);
  EXPECT_EQ(other->getComponent(TimeField::month), 12);
}

TEST(Times, UnitsAreDaysToSeconds) {
  for (const int code : {4, 9}) {
    EXPECT_EQ(foundation::errorOf([&] { make<GsTimeUnit>(static_cast<TimeUnit>(code)); }), 1100);
  }
  EXPECT_EQ(make<GsTimeUnit>(TimeUnit::minute)->getUnit(), TimeUnit::minute);
}

}  // namespace
}  // namespace calendar
