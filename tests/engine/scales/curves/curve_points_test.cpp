/*
 * Checks the arithmetic on curve points, the stacking of one curve on another and the making of
 * points from blocks of time. The tables build points with pointsOf, run one engine function and
 * turn the result back with courseOf, so the number and order of points count as well as their
 * values. The later tests add such blocks to a YcCurveDataset and ask it for the sums afterwards.
 * One LocalClock serves them, because days, weeks and hours are local ones.
 */
#include <gtest/gtest.h>

#include <random>

#include "calendar/calendar.h"
#include "engine/core/command_system.h"
#include "engine/scales/curves/curve_blocks.h"
#include "points.h"

namespace engine {
namespace {

const LocalClock kClock;

Seconds in2014(int month, int day, int hour = 0) {
  return kClock.secondsAt(julianDayFromDate(month, day, 2014), hour);
}

TEST(CurveArithmetic, FollowsTheOrderOfItsLetters) {
  // Without a specification the running sum comes before the addend: 1, 3, 6 become 11, 13, 16.
  // With "a?c" the addend comes first, and 11, 12, 13 sum up to 11, 23, 36; the unknown letter is
  // passed over. A letter may come twice: "SDD" turns 2 into (2 − 1) / 2 / 2 = 0.25. Sorting
  // precedes the sum, so the values run 1, 3, 2 and add up to 1, 4, 6.
  const struct {
    CurveArithmetic arithmetic;
    Course result;
  } cases[] = {
      {{.accumulates = true, .multiplier = 2}, {{1, 2}, {3, 6}, {2, 12}}},
      {{.accumulates = true, .addend = 10}, {{1, 11}, {3, 13}, {2, 16}}},
      {{.specification = u"a?c", .accumulates = true, .addend = 10}, {{1, 11}, {3, 23}, {2, 36}}},
      {{.specification = u"SDD", .divisor = 2, .subtrahend = 1}, {{1, 0}, {3, 0.25}, {2, 0.5}}},
      {{.sortsPoints = true, .accumulates = true}, {{1, 1}, {2, 4}, {3, 6}}},
  };
  for (const auto& c : cases) {
    CurvePoints points = pointsOf({{1, 1}, {3, 2}, {2, 3}});
    applyArithmetic(points, c.arithmetic, kClock);
    EXPECT_EQ(courseOf(points), c.result) << c.arithmetic.specification.toUtf8();
  }
}

TEST(CurveArithmetic, SumsUpLocalPeriods) {
  const auto summed = [](const Course& course, CurvePeriod period) {
    CurvePoints points = pointsOf(course);
    applyArithmetic(points, {.period = period}, kClock);
    return courseOf(points);
  };
  // The points are out of order, yet the sums come out by time, stamped with the start of their
  // period. Midnight belongs to the day it begins: July 1 gets 1 + 2, July 2 gets the 8, and both
  // lie in the week from Monday, June 30.
  const Course summer{{in2014(7, 2, 0), 8}, {in2014(7, 1, 8), 1}, {in2014(7, 1, 23), 2}};
  EXPECT_EQ(summed(summer, CurvePeriod::days), (Course{{in2014(7, 1), 3}, {in2014(7, 2), 8}}));
  EXPECT_EQ(summed(summer, CurvePeriod::weeks), (Course{{in2014(6, 30), 11}}));

  // Counted on from 1 o'clock, since the local hour 2 alone would not tell which of the two is
  // meant. Both points have to keep an hour of their own.
  const Seconds firstTwo = in2014(10, 26, 1) + 3600;  // the hour from 2 to 3 comes twice
  EXPECT_EQ(summed({{firstTwo + 60, 1}, {firstTwo + 3660, 2}}, CurvePeriod::hours),
            (Course{{firstTwo, 1}, {firstTwo + 3600, 2}}));
}

TEST(CurveStack, AddsTheBase) {
  using enum CurveKind;
  using enum CurveStacking;
  // Interpolated keeps the curve's own times and looks up the base there: at 60 the line has 5, so
  // 1 + 5 = 6, while 5 and 150 lie outside the base and gain nothing. Merged unites the times but
  // adds only where they are equal. Aligned unites them and looks up both curves: at 30 the curve
  // still holds 1, so 1 + 8 = 9, but at 50 the base is over and 2 remains.
  const struct {
    const char* what;
    CurveStacking stacking;
    CurveKind kind, baseKind;
    Course curve, base, sum;
  } cases[] = {
      {"on a line, and beside it",
       interpolated,
       line,
       line,
       {{5, 1}, {60, 1}, {150, 1}},
       {{10, 0}, {110, 10}},
       {{5, 1}, {60, 6}, {150, 1}}},
      {"steps change half-way",
       interpolated,
       line,
       step,
       {{49, 0}, {50, 0}},
       {{0, 1}, {100, 3}},
       {{49, 1}, {50, 3}}},
      {"capacities hold",
       interpolated,
       line,
       capacity,
       {{99, 0}, {100, 0}},
       {{0, 1}, {100, 3}},
       {{99, 1}, {100, 3}}},
      {"only equal times",
       merged,
       capacity,
       capacity,
       {{10, 1}},
       {{10, 2}, {20, 4}},
       {{10, 3}, {20, 4}}},
      {"a line over several new points",
       aligned,
       line,
       line,
       {{0, 0}, {100, 100}},
       {{0, 0}, {20, 0}, {40, 0}, {100, 0}},
       {{0, 0}, {20, 20}, {40, 40}, {100, 100}}},
      {"the base ends first",
       aligned,
       capacity,
       capacity,
       {{10, 1}, {50, 2}},
       {{0, 4}, {30, 8}},
       {{0, 4}, {10, 5}, {30, 9}, {50, 2}}},
      {"no points of its own", interpolated, line, line, {}, {{1, 2}}, {{1, 2}}},
  };
  for (const auto& c : cases) {
    const CurvePoints sum = stack({pointsOf(c.curve), c.kind}, {pointsOf(c.base), c.baseKind},
                                  c.stacking, CurvePoint::ofBase);
    EXPECT_EQ(courseOf(sum), c.sum) << c.what;
  }
}

TEST(CurvePoints, AStaircaseIsALineToo) {
  const CurvePoints stairs = pointsOf({{0, 2}, {20, 6}, {40, 0}});
  const auto lineOf = [&](CurveKind kind) { return courseOf(asLine({stairs, kind})); };
  // The kind decides where the jump falls: at the point itself for a capacity, half-way for a
  // step, as at 10 between 0 and 20. A jump takes two points of the same time.
  EXPECT_EQ(lineOf(CurveKind::capacity), (Course{{0, 2}, {20, 2}, {20, 6}, {40, 6}, {40, 0}}));
  EXPECT_EQ(lineOf(CurveKind::step),
            (Course{{0, 2}, {10, 2}, {10, 6}, {20, 6}, {30, 6}, {30, 0}, {40, 0}}));
}

TEST(CurveBlocks, BecomePoints) {
  const Ref<YcCmdSystem> system = make<YcCmdSystem>();
  const auto calendar = make<calendar::GsCalendar>(system.get());
  // Noon stands for the whole local day, which the calendar cases below lose from midnight to
  // midnight.
  calendar->addNonWorkDay(in2014(4, 16, 12));
  const auto day = [](int number) { return in2014(4, number); };
  const CurveSteps days{TimeUnit::day, 1};

  // An end of 0 leaves the block open, and equal ends make it last one second. Without steps there
  // are points only where the value may change. With steps of a day they run from the step before
  // the start to the one after the end, and those from start to end, both included, carry the
  // value: a start at a minute past midnight leaves day 15 at 0. In the last case the closing zero
  // stands on the end itself, one second before the next step.
  const struct {
    const char* what;
    CurveBlock block;
    CurveSteps steps;
    Course points;
  } cases[] = {
      {"backwards", {50, 10, 2}, {}, {{10, 2}, {50, 0}}},
      {"a moment", {10, 10, 2}, {}, {{10, 2}, {11, 0}}},
      {"open", {10, 0, 2}, {}, {{10, 2}}},
      {"work time only",
       {day(15), day(18), 2, calendar.get()},
       {},
       {{day(15), 2}, {day(16), 0}, {day(17), 2}, {day(18), 0}}},
      {"begun on a day off",
       {day(16), day(18), 2, calendar.get()},
       {},
       {{day(16), 0}, {day(17), 2}, {day(18), 0}}},
      {"days in summer",
       {day(15), day(17), 2},
       days,
       {{day(14), 0}, {day(15), 2}, {day(16), 2}, {day(17), 2}, {day(18), 0}}},
      {"days of work",
       {day(15) + 60, day(17), 2, calendar.get()},
       days,
       {{day(15), 0}, {day(16), 0}, {day(17), 2}, {day(18), 0}}},
      {"the end of time",
       {4294771200 + 60, 4294943999, 2},
       days,
       {{4294771200, 0}, {4294857600, 2}, {4294943999, 0}}},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(courseOf(generatePoints(c.block, c.steps, kClock)), c.points) << c.what;
  }
}

TEST(CurveBlocks, SumUpToALoadAndBackToNothing) {
  YcCurveDataset load(pointsOf({{0, 0}, {100, 0}}));
  // Adds to the same dataset at each call, so the call with −1 takes away what the first one put
  // in. From 30 to 40 the blocks overlap: 2 + 3 + 1 = 6.
  const auto addAll = [&](double sign) {
    for (const CurveBlock& block :
         {CurveBlock{10, 50, 2 * sign}, {20, 40, 3 * sign}, {30, 60, sign}}) {
      load.addBlock(generatePoints(block, {}, kClock), {}, CurveKind::capacity);
    }
    return courseOf(load.getPoints());
  };
  EXPECT_EQ(addAll(1),
            (Course{{0, 0}, {10, 2}, {20, 5}, {30, 6}, {40, 3}, {50, 1}, {60, 0}, {100, 0}}));
  for (const auto& [time, value] : addAll(-1)) EXPECT_EQ(value, 0) << time;
}

TEST(CurveBlocks, GiveTheSameWhetherGatheredOrAddedOneByOne) {
  // The seed is fixed, so a failing round, named in the message, comes again in the next run.
  std::mt19937 random(7);
  for (int round = 0; round < 600; ++round) {
    const CurveKind kind = round % 3 ? CurveKind::line : CurveKind::capacity;
    // Odd rounds start with a jump, two points at 40; even ones start with nothing.
    const CurvePoints start =
        round % 2 ? pointsOf({{20, 1}, {40, 3}, {40, 0}, {60, 2}}) : CurvePoints();
    YcCurveDataset gathered(start);
    CurvePoints single = start;
    for (int i = 0; i < 8; ++i) {
      const CurveSteps steps{TimeUnit::second, random() % 4 == 0 ? 7 : 0};
      const Seconds from = 10 + random() % 80;
      // About one block in five is open, and a length of 0 gives a block of one second.
      const CurveBlock block{from, random() % 5 ? from + Seconds(random() % 30) : 0,
                             double(random() % 5)};
      const CurvePoints points = generatePoints(block, steps, kClock);
      gathered.addBlock(points, steps, kind);
      // The slow way to the same sums: each block is stacked at once. Blocks in steps add only at
      // equal times, the others at the times of both curves.
      single = stack({single, kind}, {points, CurveKind::capacity},
                     steps.count ? CurveStacking::merged : CurveStacking::aligned, 0);
    }
    const CurvePoints& sums = gathered.getPoints();
    // An assertion that ends the test, because the loop below indexes both lists by the size of
    // one.
    ASSERT_EQ(sums.size(), single.size()) << round;
    for (std::size_t i = 0; i < sums.size(); ++i) {
      ASSERT_EQ(sums[i].time, single[i].time) << round;
      ASSERT_NEAR(sums[i].value, single[i].value, 1e-9) << round;
    }
  }
}

TEST(CurveBlocks, LeaveNoRoundingErrorBehind) {
  YcCurveDataset load;
  // Near 1e9 neighbouring doubles lie about 1e-7 apart, so a plain running sum would not get 0.7
  // back after the large block has gone.
  for (const CurveBlock& block : {CurveBlock{10, 30, 0.1}, {20, 40, 1e9}, {15, 50, 0.7}}) {
    load.addBlock(generatePoints(block, {}, kClock), {}, CurveKind::capacity);
  }
  // The last point but one is at 40, where only the block of 0.7 is left. The comparison is exact.
  EXPECT_EQ(load.getPoints().end()[-2].value, 0.7);
  EXPECT_EQ(load.getPoints().back().value, 0);
}

}  // namespace
}  // namespace engine
