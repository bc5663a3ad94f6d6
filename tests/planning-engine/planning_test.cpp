#include <gtest/gtest.h>

#include "workshop.h"

namespace planning {
namespace {

Workshop twoTasksOnOneResource() {
  Workshop shop({.tasks = 2, .operations = 2});
  shop.add(1, 1, 150);
  shop.add(2, 1, 100);
  return shop;
}

TEST(Planning, SharesThePeriodWhereOneTaskEndsAndTheNextStarts) {
  Workshop shop = twoTasksOnOneResource();
  shop.params[Param::startInUsedPeriods] = 1;
  shop.plan();
  EXPECT_EQ(shop.bookings(1), "r1: p1 100 p2 50");
  EXPECT_EQ(shop.bookings(2), "r1: p2 50 p3 50");
  EXPECT_EQ(shop.free(1), "0 0 50 100 100");
}

TEST(Planning, PlansBackwardFromTheLatestPeriod) {
  Workshop shop = twoTasksOnOneResource();
  shop.params[Param::startInUsedPeriods] = 1;
  shop.tasks[1][TaskColumn::direction] = shop.tasks[2][TaskColumn::direction] = 2;
  shop.plan();
  EXPECT_EQ(shop.bookings(1), "r1: p5 100 p4 50");
  EXPECT_EQ(shop.bookings(2), "r1: p4 50 p3 50");
}

TEST(Planning, ReportsBookingsRefusalsAndTotals) {
  Workshop shop = twoTasksOnOneResource();
  shop.plan();
  EXPECT_EQ(shop.bookings(2), "r1: p3 100");
  EXPECT_EQ(shop.free(1), "0 50 0 100 100");

  const auto refusals = shop.messages(Report::refusal);
  ASSERT_EQ(refusals.size(), 1u);
  EXPECT_EQ(refusals[0].words, (std::array<int32_t, 21>{0, 2, 1, 2, 100, 2, 0, 15, 1}));

  std::vector<int32_t> loads;
  for (const auto& message : shop.messages(Report::booking)) loads.push_back(message.words[5]);
  EXPECT_EQ(loads, (std::vector<int32_t>{1'000'000, 500'000, 1'000'000}));

  const std::vector<double> totals(shop.results[0], shop.results[0] + 30);
  std::vector<double> expected(30);
  expected[1] = expected[6] = 250;
  expected[2] = expected[11] = 1;
  expected[5] = 5;
  expected[10] = expected[20] = 2;
  EXPECT_EQ(totals, expected);
}

TEST(Planning, NeighboursShareTheSecondHalfOfAPeriodButNotTheFirst) {
  const struct {
    int loads[2];
    const char* bookings;
    std::vector<int> reasons;
  } cases[] = {
      {{150, 100}, "r1: p1 100 p2 50; r2: p2 50 p3 50", {}},
      {{50, 50}, "r1: p1 50; r2: p2 50", {Reason::neighbourPeriod}},
  };
  for (const auto& c : cases) {
    Workshop shop({.operations = 2, .resources = 2, .periods = 6});
    shop.add(1, 1, c.loads[0]);
    shop.add(1, 2, c.loads[1]);
    shop.plan();
    EXPECT_EQ(shop.bookings(1), c.bookings);
    std::vector<int> reasons;
    for (const auto& refusal : shop.messages(Report::refusal)) reasons.push_back(refusal.words[7]);
    EXPECT_EQ(reasons, c.reasons) << c.bookings;
  }
}

TEST(Planning, LeavesNothingOfATaskWithoutRoom) {
  Workshop shop({.tasks = 2, .operations = 3, .resources = 2, .periods = 3});
  shop.add(1, 1, 100);
  const int32_t* const first = shop.add(2, 1, 100);
  const int32_t* const second = shop.add(2, 2, 400);
  shop.plan();
  EXPECT_EQ(shop.status(1), TaskStatus::planned);
  EXPECT_EQ(shop.status(2), TaskStatus::notPlanned);
  EXPECT_EQ(shop.free(1), "0 100 100");
  EXPECT_EQ(shop.free(2), "100 100 100");
  EXPECT_EQ(shop.results[0][TotalColumn::rows], 1);
  EXPECT_EQ(first[OperationColumn::booked], 1);
  EXPECT_EQ(first[OperationColumn::firstPeriod], 2);
  EXPECT_EQ(second[OperationColumn::booked], 0);
}

TEST(Planning, RefusesTasksWithoutPeriods) {
  const struct {
    const char* what;
    int direction, earliest, latest;
    int status;
  } cases[] = {
      {"no periods, forward", 1, 0, 0, TaskStatus::notPlanned},
      {"no periods, backward", 2, 0, 0, TaskStatus::notPlanned},
      {"starts before the first period", 1, -3, 2, TaskStatus::planned},
      {"ends behind the last period", 2, 1, 99, TaskStatus::planned},
      {"starts behind the last period", 1, 6, 9, TaskStatus::notPlanned},
      {"periods too short", 1, 2, 2, TaskStatus::notPlanned},
  };
  for (const auto& c : cases) {
    Workshop shop({});
    shop.add(1, 1, 150);
    shop.tasks[1][TaskColumn::direction] = c.direction;
    shop.tasks[1][TaskColumn::earliest] = c.earliest;
    shop.tasks[1][TaskColumn::latest] = c.latest;
    shop.plan();
    EXPECT_EQ(shop.status(1), c.status) << c.what;
    const bool planned = c.status == TaskStatus::planned;
    EXPECT_EQ(shop.free(1) == "100 100 100 100 100", !planned) << c.what;
  }
}

TEST(Planning, WhatHasToPassBeforeTheWorkMayHaveBegunToPass) {
  const struct {
    int earliest;
    const char* bookings;
  } cases[] = {{1, "r1: p4 100"}, {0, "r1: p3 100"}, {-1, "r1: p2 100"}, {-9, "r1: p1 100"}};
  for (const auto& c : cases) {
    Workshop shop({});
    shop.add(1, 1, 100)[OperationColumn::startOffset] = 3;
    shop.tasks[1][TaskColumn::earliest] = c.earliest;
    shop.plan();
    EXPECT_EQ(shop.bookings(1), c.bookings) << c.earliest;
  }
}

TEST(Planning, AllowsTasksToBeLateAsFarAsTheToleranceGoes) {
  Workshop shop({});
  shop.add(1, 1, 300);
  shop.tasks[1][TaskColumn::latest] = 1;
  shop.params[Param::toleranceAfter] = 2;
  shop.plan();
  EXPECT_EQ(shop.bookings(1), "r1: p1 100 p2 100 p3 100");
  EXPECT_EQ(shop.results[0][TotalColumn::late], 2);
}

TEST(Planning, ATaskMayBeLateWhenItCannotBeInTime) {
  const struct {
    int direction, due;
    const char* bookings;
  } cases[] = {{2, 4, "r1: p4 100 p3 100 p2 100"},
               {2, 2, "r1: p1 100 p2 100 p3 100"},
               {1, 2, "r1: p1 100 p2 100 p3 100"},
               {1, -3, "r1: p1 100 p2 100 p3 100"}};
  for (const auto& c : cases) {
    Workshop shop({});
    shop.add(1, 1, 300);
    shop.tasks[1][TaskColumn::direction] = c.direction;
    shop.tasks[1][TaskColumn::latest] = c.due;
    shop.tasks[1][TaskColumn::lateEnd] = 5;
    shop.plan();
    EXPECT_EQ(shop.bookings(1), c.bookings) << c.direction << ' ' << c.due;
  }
}

TEST(Planning, KeepsTheOrderOfOperationsAroundOneWithoutLoad) {
  for (const int direction : {1, 2}) {
    Workshop shop({.operations = 3, .resources = 3});
    shop.add(1, 1, 250);
    const int32_t* const empty = shop.add(1, 2, 0);
    shop.add(1, 3, 100);
    shop.params[Param::postTimes] = 1;
    shop.tasks[1][TaskColumn::direction] = direction;
    shop.plan();
    EXPECT_EQ(shop.bookings(1), direction == 1 ? "r1: p1 100 p2 100 p3 50; r3: p3 50 p4 50"
                                               : "r3: p5 100; r1: p4 100 p3 100 p2 50");
    EXPECT_EQ(empty[OperationColumn::booked], 1);
    // It comes at the end of its last period.
    EXPECT_EQ(empty[OperationColumn::lastPeriod], direction == 1 ? 3 : 4);
    EXPECT_EQ(empty[OperationColumn::firstPeriod], direction == 1 ? 4 : 5);
    EXPECT_EQ(shop.results[2][ResultColumn::firstColumn], 0);
  }
}

TEST(Planning, TakesUpTo500Operations) {
  for (const int operations : {500, 501}) {
    Workshop shop({.operations = operations, .resources = 1, .periods = operations});
    for (int i = 0; i < operations; ++i) shop.add(1, 1, 100);
    shop.plan();
    const bool fits = operations == 500;
    EXPECT_EQ(shop.status(1), fits ? TaskStatus::planned : TaskStatus::notPlanned);
    EXPECT_EQ(shop.free(1).starts_with("0 0 0"), fits);
  }
}

TEST(Planning, InterruptsAnOperationOnlyAsLongAsItMay) {
  const struct {
    const char* what;
    bool interruptions;
    int longest;
    const char* bookings;
  } cases[] = {
      {"free time is no interruption", true, 0, "r1: p5 100 p7 100"},
      {"a full period is one", true, 1, "r1: p1 100 p3 100"},
      {"no gaps at all", false, 0, "r1: p3 100 p4 100"},
  };
  for (const auto& c : cases) {
    Workshop shop({.tasks = 3, .operations = 3, .periods = 8});
    // Period 2 is full, then 4 in the first two cases; nobody works in 6.
    shop.add(1, 1, 100);
    shop.tasks[1][TaskColumn::earliest] = 2;
    shop.add(2, 1, c.interruptions ? 100 : 0);
    shop.tasks[2][TaskColumn::earliest] = 4;
    shop.calendars[6][1] = 0;
    shop.add(3, 1, 200)[OperationColumn::longestInterruption] = c.longest;
    shop.params[Param::interruptions] = c.interruptions;
    shop.plan();
    EXPECT_EQ(shop.bookings(3), c.bookings) << c.what;
  }
}

TEST(Planning, UsesTheRestOfPeriodsThatOthersUse) {
  const struct {
    const char* what;
    std::vector<std::pair<int, int>> others;  // period and load
    int load;
    int longest;  // interruption
    const char* bookings;
  } cases[] = {
      {"it begins there", {{2, 50}}, 250, 0, "r1: p2 50 p3 100 p4 100"},
      {"it ends there", {{3, 50}}, 250, 0, "r1: p1 100 p2 100 p3 50"},
      {"it goes round them", {{2, 50}, {4, 50}}, 250, 0, "r1: p4 50 p5 100 p6 100"},
      {"a later start has fewer of them",
       {{2, 100}, {3, 100}, {5, 100}},
       400,
       2,
       "r1: p4 100 p6 100 p7 100 p8 100"},
  };
  for (const auto& c : cases) {
    for (const int strategy : {Strategy::sequential, Strategy::firstAvailable}) {
      const int count = static_cast<int>(c.others.size()) + 1;
      Workshop shop({.tasks = count, .operations = count, .resources = 2, .periods = 8});
      for (int task = 0; const auto& [period, load] : c.others) {
        shop.add(++task, 1, load);
        shop.tasks[task][TaskColumn::earliest] = period;
      }
      int32_t* const operation = shop.add(count, 0, c.load);
      operation[OperationColumn::group] = shop.resources[1][ResourceColumn::group] = 1;
      operation[OperationColumn::longestInterruption] = c.longest;
      shop.params[Param::strategy] = strategy;
      shop.params[Param::startInUsedPeriods] = 1;
      shop.plan();
      EXPECT_EQ(shop.bookings(count), c.bookings) << c.what;
    }
  }
}

TEST(Planning, OverlapsOperationsAfterSomeItems) {
  const struct {
    int direction, overlap;
    int loads[2];
    int efficiency;  // of the first resource
    const char* bookings;
  } cases[] = {
      {1, 0, {100, 100}, 100, "r1: p1 100 p2 100 p3 100 p4 100; r2: p5 100 p6 100 p7 100 p8 100"},
      {1, 2, {100, 100}, 100, "r1: p1 100 p2 100 p3 100 p4 100; r2: p3 100 p4 100 p5 100 p6 100"},
      {1,
       2,
       {100, 25},
       100,
       "r1: p1 100 p2 100 p3 100 p4 100; r2: p4 100"},  // waits for the last item
      {1, 1, {50, 100}, 50, "r1: p1 100 p2 100 p3 100 p4 100; r2: p2 100 p3 100 p4 100 p5 100"},
      {1, -1, {100, 100}, 100, "r1: p1 100 p2 100 p3 100 p4 100; r2: p1 100 p2 100 p3 100 p4 100"},
      {2, 2, {100, 100}, 100, "r2: p8 100 p7 100 p6 100 p5 100; r1: p6 100 p5 100 p4 100 p3 100"},
      {2, -1, {25, 100}, 100, "r2: p8 100 p7 100 p6 100 p5 100; r1: p5 100"},
  };
  for (const auto& c : cases) {
    Workshop shop({.operations = 2, .resources = 2, .periods = 8});
    shop.add(1, 1, c.loads[0]);
    shop.resources[1][ResourceColumn::efficiency] = c.efficiency;
    shop.add(1, 2, c.loads[1])[OperationColumn::overlap] = c.overlap;
    shop.tasks[1][TaskColumn::quantity] = 4;
    shop.tasks[1][TaskColumn::direction] = c.direction;
    shop.plan();
    EXPECT_EQ(shop.bookings(1), c.bookings) << c.direction << ' ' << c.overlap;
  }
}

TEST(Planning, WaitsForAllThatOverlapsBeforeAnOperation) {
  // The second operation starts together with the first one, which has to dry before the third.
  for (const int direction : {1, 2}) {
    Workshop shop({.operations = 3, .resources = 3, .periods = 8});
    shop.add(1, 1, 300)[OperationColumn::postTime] = 200;
    shop.add(1, 2, 200)[OperationColumn::overlap] = -1;
    shop.add(1, 3, 100);
    shop.params[Param::postTimes] = 1;
    shop.tasks[1][TaskColumn::direction] = direction;
    shop.plan();
    EXPECT_EQ(shop.bookings(1), direction == 1
                                    ? "r1: p1 100 p2 100 p3 100; r2: p1 100 p2 100; r3: p6 100"
                                    : "r3: p8 100; r2: p7 100 p6 100; r1: p5 100 p4 100 p3 100");
  }
}

TEST(Planning, KeepsTheOrderAroundAMoment) {
  // The last operation starts together with the second one, which takes hardly any time.
  for (const int direction : {1, 2}) {
    Workshop shop({.operations = 3, .resources = 3, .periods = 8});
    shop.add(1, 1, 150);
    shop.add(1, 2, 1);
    shop.add(1, 3, 250)[OperationColumn::overlap] = -1;
    shop.tasks[1][TaskColumn::direction] = direction;
    shop.plan();
    EXPECT_EQ(shop.bookings(1), direction == 1
                                    ? "r1: p1 100 p2 50; r2: p2 1; r3: p2 50 p3 100 p4 100"
                                    : "r3: p8 100 p7 100 p6 50; r2: p6 1; r1: p5 100 p4 50");
  }
}

}  // namespace
}  // namespace planning
