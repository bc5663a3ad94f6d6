#include <gtest/gtest.h>

#include "workshop.h"

namespace planning {
namespace {

constexpr int group = 7;

// Three resources of one group; the first two have done 100 and 200 already.
Workshop groupOfThree(int strategy) {
  Workshop shop({.tasks = 3, .operations = 3, .resources = 3});
  for (const int resource : {1, 2, 3}) shop.resources[resource][ResourceColumn::group] = group;
  shop.add(1, 1, 100);
  shop.add(2, 2, 200);
  shop.add(3, 0, 100)[OperationColumn::group] = group;
  shop.params[Param::strategy] = strategy;
  return shop;
}

TEST(Selection, FollowsTheStrategy) {
  const struct {
    const char* what;
    int strategy;
    std::vector<int> efficiencies;
    const char* bookings;
  } cases[] = {
      {"the first", Strategy::sequential, {}, "r1: p2 100"},
      {"the least loaded", Strategy::leastLoaded, {}, "r3: p1 100"},
      {"the most loaded", Strategy::mostLoaded, {}, "r2: p3 100"},
      {"the last of the most efficient", Strategy::highestEfficiency, {100, 100, 50}, "r2: p3 100"},
      {"the first that is done", Strategy::firstAvailable, {100, 100, 25}, "r1: p2 100"},
      {"the first when all are equal", Strategy::leastUsed, {}, "r1: p2 100"},
      {"the one planned before, or else the least loaded", Strategy::reschedule, {}, "r2: p3 100"},
  };
  for (const auto& c : cases) {
    Workshop shop = groupOfThree(c.strategy);
    for (std::size_t i = 0; i < c.efficiencies.size(); ++i) {
      shop.resources[static_cast<int>(i) + 1][ResourceColumn::efficiency] = c.efficiencies[i];
    }
    shop.plan();
    EXPECT_EQ(shop.bookings(3), c.bookings) << c.what;
  }
}

TEST(Selection, TheFirstThatIsDoneWorksWithoutInterruption) {
  Workshop shop({.tasks = 3, .operations = 3, .resources = 2, .periods = 7});
  shop.add(1, 1, 100);
  shop.tasks[1][TaskColumn::earliest] = 2;  // the first resource is free before and behind it
  shop.add(2, 2, 100);
  shop.add(3, 0, 200)[OperationColumn::group] = group;
  for (const int resource : {1, 2}) shop.resources[resource][ResourceColumn::group] = group;
  shop.params[Param::strategy] = Strategy::firstAvailable;
  shop.plan();
  EXPECT_EQ(shop.bookings(3), "r2: p2 100 p3 100");
}

TEST(Selection, TriesTheWholeGroup) {
  for (const bool retry : {true, false}) {
    Workshop shop = groupOfThree(Strategy::sequential);
    shop.tasks[3][TaskColumn::latest] = 1;  // only the third resource is free then
    shop.params[Param::retry] = retry;
    shop.plan();
    EXPECT_EQ(shop.bookings(3), retry ? "r3: p1 100" : "");
    EXPECT_EQ(shop.free(1), "0 100 100 100 100");
  }
}

TEST(Selection, KeepsTheLargestGapBetweenOperations) {
  Workshop shop({.tasks = 2, .operations = 3, .resources = 3, .periods = 6});
  shop.add(1, 2, 400);  // keeps the second resource busy
  shop.add(2, 1, 100);
  int32_t* const last = shop.add(2, 0, 200);  // longer than the gap itself
  last[OperationColumn::group] = group;
  last[OperationColumn::longestGap] = 1;
  shop.resources[2][ResourceColumn::group] = shop.resources[3][ResourceColumn::group] = group;
  shop.params[Param::gapRules] = 1;
  shop.plan();
  EXPECT_EQ(shop.bookings(2), "r1: p1 100; r3: p2 100 p3 100");
  EXPECT_EQ(shop.free(2), "0 0 0 0 100 100");
}

TEST(Selection, StartsAnOperationWhereTheNextCanFollow) {
  const struct {
    const char* what;
    int direction, overlap, postTime;
    const char* bookings;
  } cases[] = {
      {"forward", 1, 0, 0, "r1: p3 100 p4 100; r2: p5 100 p6 100; r3: p7 100 p8 100"},
      {"backward", 2, 0, 0, "r3: p14 100 p13 100; r2: p12 100 p11 100; r1: p10 100 p9 100"},
      {"overlapping", 1, -1, 0, "r1: p3 100 p4 100; r2: p5 100 p6 100; r3: p5 100 p6 100"},
      {"forward, with post time", 1, 0, 100,
       "r1: p2 100 p3 100; r2: p5 100 p6 100; r3: p8 100 p9 100"},
      {"backward, with post time", 2, 0, 100,
       "r3: p14 100 p13 100; r2: p11 100 p10 100; r1: p8 100 p7 100"},
  };
  for (const auto& c : cases) {
    Workshop shop({.tasks = 3, .operations = 5, .resources = 3, .periods = 16});
    shop.add(1, 2, 400);  // keeps the second resource busy at first
    shop.add(2, 3, 200);  //     and the third one at the end
    shop.tasks[2][TaskColumn::direction] = 2;
    for (const int resource : {1, 2, 3}) {
      int32_t* const operation = shop.add(3, resource, 200);
      operation[OperationColumn::longestGap] = resource == 1 ? shop.sizes.periods : 1;
      operation[OperationColumn::overlap] = resource == 1 ? 0 : c.overlap;
      operation[OperationColumn::postTime] = c.postTime;
    }
    shop.tasks[3][TaskColumn::direction] = c.direction;
    shop.params[Param::gapRules] = shop.params[Param::postTimes] = 1;
    shop.plan();
    EXPECT_EQ(shop.bookings(3), c.bookings) << c.what;
  }
}

TEST(Selection, PlansTheFirstRouteWithRoom) {
  const struct {
    const char* what;
    int thirdLoad;
    const char* bookings;
  } cases[] = {
      {"the first route", 100, "r1: p1 100; r2: p2 100"},
      {"the second, for want of room on the first", 900, "r1: p1 100; r3: p2 100"},
  };
  for (const auto& c : cases) {
    Workshop shop({.operations = 3, .resources = 3});
    shop.add(1, 1, 100);  // on all routes
    shop.add(1, 2, c.thirdLoad)[OperationColumn::route] = 1;
    shop.add(1, 3, 100)[OperationColumn::route] = 2;
    shop.params[Param::routes] = 1;
    shop.plan();
    EXPECT_EQ(shop.bookings(1), c.bookings) << c.what;
  }
}

TEST(Selection, TurnsATaskWithoutRoomAround) {
  // Forward, the operation would start behind the last period; it may start one period too early.
  Workshop shop({});
  shop.add(1, 1, 100);
  shop.tasks[1][TaskColumn::earliest] = 6;
  shop.params[Param::toleranceBefore] = 1;
  shop.params[Param::thenBackward] = 1;
  shop.plan();
  EXPECT_EQ(shop.bookings(1), "r1: p5 100");
}

TEST(Selection, HoldsStartLocksWithinTheirOwnTolerance) {
  const struct {
    const char* what;
    int own, general;
    bool planned;
  } cases[] = {
      {"the general tolerance", 0, 1, true},
      {"none", 0, 0, false},
      {"its own", 1, 0, true},
      {"none of its own", -1, 9, false},
  };
  for (const auto& c : cases) {
    Workshop shop({.tasks = 2, .operations = 3, .resources = 2});
    shop.add(1, 1, 300);
    shop.add(2, 2, 100)[OperationColumn::startTolerance] = 5;  // must not count for the next one
    int32_t* const locked = shop.add(2, 1, 100);
    locked[OperationColumn::startLock] = 3;
    locked[OperationColumn::startTolerance] = c.own;
    shop.params[Param::locks] = 1;
    shop.params[Param::startTolerance] = c.general;
    shop.plan();
    EXPECT_EQ(shop.bookings(2), c.planned ? "r2: p1 100; r1: p4 100" : "") << c.what;
  }
}

}  // namespace
}  // namespace planning
