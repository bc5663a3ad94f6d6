#include <gtest/gtest.h>

#include <utility>

#include "workshop.h"

namespace planning {
namespace {

using Values = std::vector<std::pair<int, int>>;  // column or parameter, and its value

TEST(Rules, ChangeTheLoadOfAnOperation) {
  const struct {
    const char* what;
    Values operation;
    Values params;
    const char* bookings;
  } cases[] = {
      {"four items", {}, {}, "r1: p1 100 p2 100"},
      {"setup and extra load",
       {{OperationColumn::setupLoad, 30}, {OperationColumn::extraLoad, 20}},
       {},
       "r1: p1 100 p2 100 p3 50"},
      {"two items at once", {{OperationColumn::itemsPerCycle, 2}}, {}, "r1: p1 100"},
      {"load that is done", {{OperationColumn::loadDone, 150}}, {}, "r1: p1 50"},
      {"items that are done",
       {{OperationColumn::workInProcess, 3}},
       {{Param::workInProcess, 1}},
       "r1: p1 50"},
      {"all items are done",
       {{OperationColumn::workInProcess, 4}, {OperationColumn::setupLoad, 30}},
       {{Param::workInProcess, 1}},
       ""},
      {"at most 40 percent of a period",
       {{OperationColumn::largestLoad, 40}},
       {},
       "r1: p1 40 p2 40 p3 40 p4 40 p5 40"},
      {"at most a load of 80",
       {{OperationColumn::largestLoad, 80}},
       {{Param::largestLoadMode, 2}},
       "r1: p1 80 p2 80 p3 40"},
      {"spread over its own window",
       {{OperationColumn::spreadStart, 2}, {OperationColumn::spreadEnd, 4}},
       {{Param::spreading, 1}},
       "r1: p2 68 p3 66 p4 66"},
  };
  for (const auto& c : cases) {
    Workshop shop({});
    int32_t* const operation = shop.add(1, 1, 50);
    shop.resources[1][ResourceColumn::rate] = 1;
    shop.tasks[1][TaskColumn::quantity] = 4;
    for (const auto& [column, value] : c.operation) operation[column] = value;
    for (const auto& [param, value] : c.params)
      shop.params[static_cast<std::size_t>(param)] = value;
    shop.plan();
    EXPECT_EQ(shop.bookings(1), c.bookings) << c.what;
    EXPECT_EQ(shop.status(1), TaskStatus::planned) << c.what;
  }
}

TEST(Rules, DecideWhenTheSecondOperationOfATaskIsDone) {
  const struct {
    const char* what;
    int direction;
    Values operation;
    Values params;
    const char* bookings;
  } cases[] = {
      {"a whole period must be free",
       1,
       {{OperationColumn::smallestCapacity, 100}},
       {{Param::startInUsedPeriods, 1}},
       "r2: p1 100 p2 50; r1: p3 100"},
      {"it ends before its lock",
       2,
       {{OperationColumn::endLock, 6}},
       {{Param::locks, 1}},
       "r1: p6 100; r2: p5 100 p4 50"},
      {"it starts at its lock",
       1,
       {{OperationColumn::startLock, 5}},
       {{Param::locks, 1}},
       "r2: p1 100 p2 50; r1: p5 100"},
      {"it starts with its partner",
       1,
       {{OperationColumn::partner, 2}},
       {{Param::partners, 2}},
       "r2: p1 100 p2 50; r1: p1 100"},
      {"it is planned first, and the other one before it",
       1,
       {{OperationColumn::startsSegment, 1}},
       {{Param::segments, 1}, {Param::segmentOffset, 3}},
       "r1: p4 100; r2: p3 100 p2 50"},
      {"periods of another group are closed",
       1,
       {},
       {{Param::singleKindPeriods, 1}, {Param::startInUsedPeriods, 1}},
       "r2: p1 100 p2 50; r1: p3 100"},
  };
  for (const auto& c : cases) {
    Workshop shop({.tasks = 2, .operations = 3, .resources = 2, .periods = 8});
    shop.add(1, 1, 50)[OperationColumn::group] = 7;  // uses a half of a period
    shop.tasks[1][TaskColumn::earliest] = shop.tasks[1][TaskColumn::latest] = 2;
    shop.add(2, 2, 150);
    int32_t* const operation = shop.add(2, 1, 100);
    operation[OperationColumn::group] = 8;
    for (const auto& [column, value] : c.operation) operation[column] = value;
    for (const auto& [param, value] : c.params)
      shop.params[static_cast<std::size_t>(param)] = value;
    shop.tasks[2][TaskColumn::direction] = c.direction;
    shop.plan();
    EXPECT_EQ(shop.bookings(2), c.bookings) << c.what;
  }
}

}  // namespace
}  // namespace planning
