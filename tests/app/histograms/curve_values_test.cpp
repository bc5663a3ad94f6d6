/*
 * Checks how values set at points in time become the entries of a curve, and which range a scale
 * shows for them. freeEntries keeps the points as they are, while equidistantEntries lays their
 * values on steps of equal length, fills gaps with zeros and closes with a zero. Steps are found
 * in local time through kClock and handed back in stored time, which is why days after the clock
 * change begin an hour earlier in stored time.
 */
#include "app/histograms/curve_values.h"

#include <gtest/gtest.h>

namespace app {

// GoogleTest finds this through argument-dependent lookup, which does not look into the unnamed
// namespace below.
void PrintTo(const CurveEntry& entry, std::ostream* out) {
  *out << entry.time << ':' << entry.value;
}

namespace {

using Entries = std::vector<CurveEntry>;

constexpr uint32_t kHour = 3600, kDay = 24 * kHour;
constexpr uint32_t kMonday = 45000 * kDay;  // beyond 31 bits, as all of today's dates are

// The clocks go forward on Wednesday at 2:00.
constexpr uint32_t kChange = kMonday + 2 * kDay + 2 * kHour;
// Converts stored to local time, then back, and last gives where a week begins within seven days:
// 45000 days leave a remainder of 4 days.
const LocalTimes kClock{[](uint32_t time) { return time < kChange ? time : time + kHour; },
                        [](uint32_t local) { return local < kChange ? local : local - kHour; },
                        kMonday % (7 * kDay)};

TEST(CurveValues, ParsesLists) {
  // Items that are empty or no number count as 0, but a separator at the end adds none. A list
  // that opens with a quote is split at commas, and a semicolon then ends it.
  const std::pair<Text, std::vector<double>> cases[] = {
      {u"", {}},
      {u"1,5;2;-3.25", {1.5, 2, -3.25}},
      {u"1;;x;", {1, 0, 0}},
      {u"\"1,5\",7", {1.5, 7}},
      {u"\"1,5\";7", {1.5}},
  };
  for (const auto& [text, values] : cases) EXPECT_EQ(parseValues(text), values) << toUtf8(text);
}

TEST(CurveValues, FreePointsKeepTheirIndexAndGetBorders) {
  const SetPoint points[] = {{20, u"5;6"}, {25, u""}, {15, u"2"}};
  // Only the first value of a point counts, and a point without values leaves an empty entry to
  // hold its index. Borders are appended with 0 where the points do not reach them, so the span 15
  // to 20 gets none.
  EXPECT_EQ(freeEntries(points, {10, 30}), (Entries{{20, 5}, {}, {15, 2}, {10, 0}, {30, 0}}));
  EXPECT_EQ(freeEntries(points, {15, 20}), (Entries{{20, 5}, {}, {15, 2}}));
}

TEST(CurveValues, DailyStepsStayAtMidnightWhenTheClocksChange) {
  // Local midnight of Thursday lies at 23:00 in stored time.
  const uint32_t thursday = kMonday + 3 * kDay - kHour, friday = thursday + kDay;
  std::vector<SetPoint> points = {{kMonday + kHour, u"9;8"}, {thursday, u"1;2;3;4"}};
  // The point at 1:00 on Monday falls back to midnight. Values behind the visible end are still
  // returned, followed by the closing zero.
  EXPECT_EQ(equidistantEntries(points, {kMonday + 12 * kHour, friday}, kDay, kClock),
            (Entries{{kMonday, 9},
                     {kMonday + kDay, 8},
                     {kMonday + 2 * kDay, 0},
                     {thursday, 1},
                     {friday, 2},
                     {friday + kDay, 3},
                     {friday + 2 * kDay, 4},
                     {friday + 3 * kDay, 0}}));
}

TEST(CurveValues, ShiftsStayAtTheirHoursWhenTheClocksChange) {
  const uint32_t thursday = kMonday + 3 * kDay - kHour;
  std::vector<SetPoint> points = {{thursday + 8 * kHour, u"3"}};
  EXPECT_EQ(equidistantEntries(points, {thursday, thursday + 16 * kHour}, 8 * kHour, kClock),
            (Entries{{thursday, 0}, {thursday + 8 * kHour, 3}, {thursday + 16 * kHour, 0}}));
}

TEST(CurveValues, WeeksBeginOnMondays) {
  std::vector<SetPoint> points = {{kMonday + 2 * kDay, u"5;3"}};
  const uint32_t next = kMonday + 7 * kDay - kHour;
  // A point on Wednesday counts for the week that began on Monday, and its second value for the
  // following week.
  EXPECT_EQ(equidistantEntries(points, {kMonday + kDay, next + kDay}, 7 * kDay, kClock),
            (Entries{{kMonday, 5}, {next, 3}, {next + 7 * kDay, 0}}));
}

TEST(CurveValues, HourlyValuesComeOnTimeInSummer) {
  const uint32_t eight = kMonday + 5 * kDay + 7 * kHour;
  std::vector<SetPoint> points = {{eight, u"1;2;3"}, {eight + kHour + 59, u"7"}};
  // 59 seconds past the hour still belong to that hour, so 7 replaces the 2 there while the 3
  // behind it stays.
  EXPECT_EQ(equidistantEntries(points, {eight - kHour, eight + 2 * kHour}, kHour, kClock),
            (Entries{{eight - kHour, 0},
                     {eight, 1},
                     {eight + kHour, 7},
                     {eight + 2 * kHour, 3},
                     {eight + 3 * kHour, 0}}));
}

TEST(CurveValues, NothingStaysOfPointsThatLaterOnesGoOver) {
  std::vector<SetPoint> points = {{kMonday, u"1;2;3"}, {kMonday + kDay, u"0"}};
  // These 1200 points all lie on Monday, so just the last of them has a say.
  for (int minute = 0; minute < 1200; ++minute) points.push_back({kMonday + minute * 60, u"7"});
  // Copied beforehand, because the call drops points from the vector.
  const SetPoint longest = points.front(), zero = points[1], last = points.back();
  const VisibleTime visible{kMonday, kMonday + 2 * kDay};
  const Entries entries{
      {kMonday, 7}, {kMonday + kDay, 0}, {kMonday + 2 * kDay, 3}, {kMonday + 3 * kDay - kHour, 0}};
  EXPECT_EQ(equidistantEntries(points, visible, kDay, kClock), entries);
  // The first point is still needed for its 3 on Wednesday, the second for the 0 that covers the 2
  // on Tuesday. The second call shows that dropping the others changed no entry.
  EXPECT_EQ(points, (std::vector{longest, zero, last}));
  EXPECT_EQ(equidistantEntries(points, visible, kDay, kClock), entries);
}

TEST(CurveValues, ASpanWithinAStepHasItsValue) {
  const VisibleTime visible{kMonday + 6 * kHour, kMonday + 18 * kHour};
  std::vector<SetPoint> points = {{kMonday, u"1;2"}};
  EXPECT_EQ(equidistantEntries(points, visible, kDay, kClock),
            (Entries{{kMonday, 1}, {kMonday + kDay, 2}, {kMonday + 2 * kDay, 0}}));
}

TEST(CurveValues, ValuesOutsideOfTheSpanCostNoStepsBetween) {
  std::vector<SetPoint> points = {{kMonday - 9000 * kDay, u"1"}, {kMonday + 2 * kDay, u"2"}};
  // Of the 9000 days before the span, just the value, the zero after it and the zero right before
  // the span are returned.
  EXPECT_EQ(equidistantEntries(points, {kMonday, kMonday + kDay}, kDay, kClock),
            (Entries{{kMonday - 9000 * kDay, 1},
                     {kMonday - 8999 * kDay, 0},
                     {kMonday - kDay, 0},
                     {kMonday, 0},
                     {kMonday + kDay, 0},
                     {kMonday + 2 * kDay, 2},
                     {kMonday + 3 * kDay - kHour, 0}}));
}

TEST(CurveValues, VeryManyStepsKeepOnlyTheEndsOfTheirZeros) {
  // In seconds this is about 4.2 billion, still within 32 bits.
  const uint32_t end = kMonday + 3650 * kDay;
  std::vector<SetPoint> points = {{kMonday + 100, u"4;0;5"}};
  // A step of 0 works as one second, which makes over 315 million steps. Each run of zeros is
  // reduced to its first and last entry.
  EXPECT_EQ(equidistantEntries(points, {kMonday, end}, 0, kClock), (Entries{{kMonday, 0},
                                                                            {kMonday + 99, 0},
                                                                            {kMonday + 100, 4},
                                                                            {kMonday + 101, 0},
                                                                            {kMonday + 102, 5},
                                                                            {kMonday + 103, 0},
                                                                            {end, 0}}));
}

TEST(CurveValues, TheScaleLeavesRoomAboveTheCurves) {
  EXPECT_EQ(rangeToShow({0, 6}, {0, 10}), (ValueRange{0, 10}));
  // A tenth of the highest value is added: 60 becomes 66, and 5 becomes 6 after rounding. The
  // nominal range wins where it reaches further, zero is included, and the addition stops at the
  // largest integer.
  EXPECT_EQ(rangeToShow({-3, 60}, {0, 10}), (ValueRange{-3, 66}));
  EXPECT_EQ(rangeToShow({2, 5}, {1, 3}), (ValueRange{0, 6}));
  EXPECT_EQ(rangeToShow({0, INT32_MAX}, {-5, 3}), (ValueRange{-5, INT32_MAX}));
}

}  // namespace
}  // namespace app
