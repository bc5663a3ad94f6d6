/*
 * Checks how links move tasks and what happens to linked tasks when one of them fails, by
 * comparing bookings written as text with ones worked out by hand. A helper gives each task one
 * operation and a resource of its own, so that tasks don't compete for capacity and a shift comes
 * from the link. Tests then add links, directions and priorities, plan once and read the outcome.
 * In a forward plan the successor gives way to its predecessor, in a backward plan the predecessor
 * to its successor.
 */
#include <gtest/gtest.h>

#include <array>

#include "workshop.h"

namespace planning {
namespace {

// Tasks with one operation each, on resources of their own.
Workshop linkedTasks(const std::vector<int>& loads, int links) {
  const int tasks = static_cast<int>(loads.size());
  Workshop shop(
      {.tasks = tasks, .operations = tasks, .resources = tasks, .periods = 10, .links = links});
  for (int task = 1; task <= tasks; ++task) {
    shop.add(task, task, loads[static_cast<std::size_t>(task - 1)]);
  }
  shop.params[Param::linkMode] = 2;
  return shop;
}

TEST(Links, SetTheStartOfTheSuccessor) {
  const struct {
    const char* what;
    int type, lag, release;
    const char* bookings;
  } cases[] = {
      {"end to start, in the same period", 0, 0, 1, "r2: p3 50 p4 50"},
      {"a later release holds", 0, 0, 5, "r2: p5 100"},
      {"with a lag", LinkType::lag, 2, 1, "r2: p5 50 p6 50"},
      {"the lag counts behind the release too", LinkType::lag, 2, 4, "r2: p5 50 p6 50"},
      {"with a lead", LinkType::lag, -1, 1, "r2: p2 50 p3 50"},
      {"a lead doesn't reach before the release", LinkType::lag, -3, 2, "r2: p2 100"},
      {"a lead doesn't reach before all periods", LinkType::lag, -9, 1, "r2: p1 100"},
      {"start to start", LinkType::startToStart, 1, 1, "r2: p2 100"},
      {"start to start, after the release", LinkType::startToStart, 0, 3, "r2: p3 100"},
      {"after a part of the load", LinkType::overlap, 130, 1, "r2: p2 70 p3 30"},
      {"after more than the load", LinkType::overlap, 900, 1, "r2: p3 50 p4 50"},
  };
  for (const auto& c : cases) {
    // The predecessor fills periods 1 and 2 and half of 3, so a plain link gives the successor 50
    // in period 3 and 50 in 4. A lag shifts this by whole periods and keeps the half. For
    // LinkType::overlap the value is a load: 130 is reached 30 into period 2, which leaves 70
    // there.
    Workshop shop = linkedTasks({250, 100}, 1);
    shop.link(1, 2, c.type, c.lag);
    shop.tasks[2][TaskColumn::earliest] = c.release;
    shop.plan();
    EXPECT_EQ(shop.bookings(2), c.bookings) << c.what;
  }
}

TEST(Links, SetTheEndOfThePredecessor) {
  const struct {
    const char* what;
    int type, lag, due;
    const char* bookings;
  } cases[] = {
      {"in the same period", 0, 0, 10, "r1: p8 50 p7 50"},
      {"an earlier due period holds", 0, 0, 6, "r1: p6 100"},
      {"with a lag", LinkType::lag, 2, 10, "r1: p6 50 p5 50"},
      {"a lead doesn't reach behind the due period", LinkType::lag, -5, 9, "r1: p9 100"},
  };
  for (const auto& c : cases) {
    Workshop shop = linkedTasks({100, 250}, 1);
    shop.link(1, 2, c.type, c.lag);
    for (const int task : {1, 2}) shop.tasks[task][TaskColumn::direction] = 2;
    shop.tasks[1][TaskColumn::latest] = c.due;
    shop.params[Param::taskOrder] = 1;
    // Task 2 has to be planned first, from the end: it takes periods 10 and 9 and half of 8. Task
    // 1 gets the other half of 8 and half of 7, listed backward as well.
    shop.tasks[2][TaskColumn::priority] = 1;
    shop.plan();
    EXPECT_EQ(shop.bookings(1), c.bookings) << c.what;
  }
}

TEST(Links, LeaveNothingOfATaskThatHasToGo) {
  Workshop shop = linkedTasks({1100, 200, 300}, 1);  // the first one needs more than there is
  shop.link(1, 2);
  shop.operations[3][OperationColumn::resource] = 2;
  for (const int task : {1, 2, 3}) {
    shop.tasks[task][TaskColumn::direction] = 2;
    shop.tasks[task][TaskColumn::latest] = 11;  // no date of its own
  }
  shop.tasks[2][TaskColumn::priority] = 1;  // and so it is planned first
  shop.params[Param::taskOrder] = 1;
  shop.plan();
  EXPECT_EQ(shop.status(1), TaskStatus::notPlanned);
  EXPECT_EQ(shop.status(2), TaskStatus::leftOut);
  EXPECT_EQ(shop.bookings(2), "");
  // These periods are free only if task 2 gave back the 200 it had booked on this resource. The
  // sum of 300 below shows the same: 500 would still include them.
  EXPECT_EQ(shop.bookings(3), "r2: p10 100 p9 100 p8 100");
  EXPECT_EQ(shop.free(2), "100 100 100 100 100 100 100 0 0 0");
  EXPECT_EQ(shop.calendars[0][2], 300);  // all that was booked
  EXPECT_EQ(shop.results[0][TotalColumn::rows], 1);
  EXPECT_EQ(shop.results[2][ResultColumn::task], 0);
  EXPECT_EQ(shop.operations[2][OperationColumn::booked], 0);
  EXPECT_EQ(shop.messages(Report::incomplete).size(), 1);
}

TEST(Links, LeaveOutACircleThatLeavesNoTime) {
  Workshop shop = linkedTasks({100, 100, 1100}, 3);  // the last one needs more than there is
  shop.link(1, 2, LinkType::startToStart, -5);
  shop.link(2, 1);
  // Tasks 1 and 2 wait for each other, and task 1 also for task 3, which needs 1100 where ten
  // periods offer 1000. The planning has to end in spite of the circle, with task 3 as the one
  // that failed by itself.
  shop.link(3, 1);
  for (const int task : {1, 2, 3}) {
    shop.tasks[task][TaskColumn::direction] = 2;
    shop.tasks[task][TaskColumn::latest] = 9;
  }
  shop.plan();
  EXPECT_EQ(shop.status(1), TaskStatus::leftOut);
  EXPECT_EQ(shop.status(2), TaskStatus::leftOut);
  EXPECT_EQ(shop.status(3), TaskStatus::notPlanned);
}

TEST(Links, CountTimeAlikeOnResourcesOfAnyCapacity) {
  const struct {
    const char* what;
    int direction;
    std::array<float, 2> capacities;
    std::array<int, 2> loads;
    const char* bookings;  // of the task that waits for the other one
  } cases[] = {
      {"on a larger one", 1, {100, 400}, {250, 400}, "r2: p3 200 p4 200"},
      {"on a smaller one", 1, {400, 100}, {300, 100}, "r2: p1 25 p2 75"},
      {"the whole period is taken", 1, {100, 400}, {300, 300}, "r2: p4 300"},
      {"backward", 2, {400, 100}, {400, 250}, "r1: p8 200 p7 200"},
  };
  for (const auto& c : cases) {
    for (const bool isOneTask : {false, true}) {
      const int second = isOneTask ? 1 : 2;
      Workshop shop(
          {.tasks = second, .operations = 2, .resources = 2, .periods = 10, .links = second - 1});
      for (const int resource : {1, 2}) {
        const auto place = static_cast<std::size_t>(resource - 1);
        shop.add(resource == 1 ? 1 : second, resource, c.loads[place]);
        for (int period = 1; period <= 10; ++period) {
          // The place within a period is a share of it: 250 on a capacity of 100 ends half way
          // through period 3, so 400 on a capacity of 400 gets 200 there and 200 in period 4.
          shop.calendars[period][resource] = c.capacities[place];
        }
      }
      if (!isOneTask) shop.link(1, 2);
      for (int task = 1; task <= second; ++task) {
        shop.tasks[task][TaskColumn::direction] = c.direction;
        shop.tasks[task][TaskColumn::priority] = c.direction == 1 ? -task : task;
      }
      shop.params[Param::taskOrder] = 1;
      shop.params[Param::linkMode] = 2;
      shop.params[Param::neighbourRule] = 1;
      shop.params[Param::periodCapacity] = 400;
      shop.plan();
      // If both operations belong to one task, the text lists both. The one that waits comes last,
      // so the end of the text is compared.
      EXPECT_TRUE(shop.bookings(c.direction == 1 ? second : 1).ends_with(c.bookings))
          << c.what << ": " << shop.bookings(c.direction == 1 ? second : 1);
    }
  }
}

TEST(Links, LetOnlySoMuchFollowAsFitsIntoTheRestOfAPeriod) {
  for (const int direction : {1, 2}) {
    Workshop shop({.tasks = 5, .operations = 5, .resources = 2, .links = 3});
    shop.add(1, 1, 50);
    for (const int task : {2, 3, 4, 5}) shop.add(task, 2, 40);
    for (const int task : {2, 3, 4}) {
      shop.link(direction == 1 ? 1 : task, direction == 1 ? task : 1);
    }
    for (int task = 1; task <= 5; ++task) shop.tasks[task][TaskColumn::direction] = direction;
    shop.params[Param::linkMode] = 2;
    shop.params[Param::startInUsedPeriods] = 1;
    shop.plan();
    // Task 1 ends half way through its period, so its followers share the 50 behind it. Task 2
    // takes 40 and task 3 the last 10, though the resource itself still has 20 free after tasks 5
    // and 2. For task 4 nothing is left there.
    EXPECT_EQ(shop.bookings(3), direction == 1 ? "r2: p1 10 p2 30" : "r2: p5 10 p4 30");
    EXPECT_EQ(shop.bookings(4), direction == 1 ? "r2: p2 40" : "r2: p4 40");
    // It has no link, and goes first.
    EXPECT_EQ(shop.bookings(5), direction == 1 ? "r2: p1 40" : "r2: p5 40");
  }
}

// The operations of one task may be spread over two.
TEST(Links, KeepTheRulesBetweenOperationsOfOneTask) {
  const struct {
    const char* what;
    int load, overlap, longestGap, busyUntil;
    const char* bookings;
  } cases[] = {
      {"a short one after a part of the load", 50, 0, 0, 0, "r2: p1 50"},
      {"it gets the last items", 50, 1, 0, 0, "r2: p3 50"},
      {"a longer one does anyway", 400, 1, 0, 0, "r2: p1 100 p2 100 p3 100 p4 100"},
      {"the longest wait", 50, 0, 2, 5, "r2: p5 50"},
      {"is too short", 50, 0, 2, 6, ""},
  };
  for (const auto& c : cases) {
    Workshop shop = linkedTasks({250, c.load}, 1);
    // The predecessor ends in period 3. With busyUntil 5 the successor starts 2 periods later,
    // which is just as long as it may wait; with 6 the gap is 3, and nothing is booked.
    for (int period = 1; period < c.busyUntil; ++period) shop.calendars[period][2] = 0;
    shop.link(1, 2, LinkType::startToStart, 0);
    shop.params[Param::overlaps] = 1;
    // An overlap of 1 keeps the successor from ending before period 3: a load of 50 moves there,
    // while 400 can start in period 1 because it ends in 4.
    shop.links[1][LinkColumn::overlap] = shop.operations[2][OperationColumn::overlap] = c.overlap;
    shop.links[1][LinkColumn::longestGap] = c.longestGap;
    shop.plan();
    EXPECT_EQ(shop.bookings(2), c.bookings) << c.what;
  }
}

TEST(Links, WaitForTheLastOfSeveralPredecessors) {
  // All end in period 1, the second one last.
  Workshop shop = linkedTasks({20, 80, 50, 100}, 3);
  for (const int predecessor : {1, 2, 3}) shop.link(predecessor, 4);
  shop.plan();
  // The furthest end within the period counts, which is the 80 of task 2. Going by the last link,
  // with its 50, would book 50 in period 1.
  EXPECT_EQ(shop.bookings(4), "r4: p1 20 p2 80");
}

TEST(Links, WaitForTheOperationThatEndsLast) {
  Workshop shop({.tasks = 2, .operations = 3, .resources = 3, .links = 1});
  shop.add(1, 1, 300);
  shop.add(1, 2, 100)[OperationColumn::overlap] = -1;  // starts together with the first one
  shop.add(2, 3, 100);
  shop.link(1, 2);
  shop.params[Param::linkMode] = 2;
  shop.plan();
  EXPECT_EQ(shop.bookings(1), "r1: p1 100 p2 100 p3 100; r2: p1 100");
  // The second operation ends in period 1 but the first one in period 3. Going by the last
  // operation of the task would start task 2 in period 2.
  EXPECT_EQ(shop.bookings(2), "r3: p4 100");
}

TEST(Links, GiveNoPeriodsToATaskWithoutAny) {
  Workshop shop = linkedTasks({250, 50}, 1);
  shop.link(1, 2);
  shop.tasks[2][TaskColumn::earliest] = shop.tasks[2][TaskColumn::latest] = 0;
  shop.plan();
  EXPECT_EQ(shop.status(2), TaskStatus::notPlanned);
  EXPECT_EQ(shop.bookings(2), "");
}

TEST(Links, PassThroughATaskWithoutLoad) {
  Workshop shop = linkedTasks({250, 0, 100}, 2);
  shop.link(1, 2);
  shop.link(2, 3);
  shop.plan();
  EXPECT_EQ(shop.status(2), TaskStatus::planned);
  // Task 2 books nothing but hands on the end of task 1, half way through period 3.
  EXPECT_EQ(shop.bookings(3), "r3: p3 50 p4 50");
}

TEST(Links, LeaveOutWhatDependsOnATaskWithoutRoom) {
  for (const int order : {0, 1}) {
    Workshop shop = linkedTasks({5000, 100, 100, 100, 100}, 4);
    shop.link(1, 2);
    shop.link(2, 3);
    shop.link(4, 5);  // has quantity 0: nothing is left out in the order of priorities
    shop.link(3, 1);  // a circle ends too
    shop.tasks[4][TaskColumn::quantity] = 0;
    shop.params[Param::taskOrder] = order;
    shop.plan();
    // 5000 can't fit into 10 periods of 100, so task 1 fails by itself, and tasks 2 and 3 follow
    // along the links.
    EXPECT_EQ(shop.status(1), TaskStatus::notPlanned);
    EXPECT_EQ(shop.status(2), TaskStatus::leftOut);
    EXPECT_EQ(shop.status(3), TaskStatus::leftOut);
    EXPECT_EQ(shop.status(4), order == 0 ? TaskStatus::notPlanned : TaskStatus::open);
    EXPECT_EQ(shop.status(5), order == 0 ? TaskStatus::leftOut : TaskStatus::planned);
  }
}

}  // namespace
}  // namespace planning
