/*
 * Runs the planning engine on small workshops and compares what it booked and left free, written
 * as text. A test fills the tables and params, may hook into the messages, and then calls plan().
 * The params work both ways: settings are written before the run, and results such as the last
 * task are read from them afterwards.
 */
#include <gtest/gtest.h>

#include "command_output.h"
#include "workshop.h"

namespace planning {
namespace {

// Three tasks of 100 on one resource.
Workshop threeTasks() {
  Workshop shop({.tasks = 3, .operations = 3});
  for (const int task : {1, 2, 3}) shop.add(task, 1, 100);
  return shop;
}

TEST(Interface, IsAFunctionAndAVersion) {
  EXPECT_STREQ(fromEngine<const char>("tarvusFileVersion"), "7.3.47.0");
  // The whole list is compared, so one more exported symbol fails the test too.
  EXPECT_EQ(outputOf("nm -D --defined-only --format=just-symbols " TARVUS_FILE),
            "CALLOMC\ntarvusFileVersion\ntarvusPlansProgress\n");
}

TEST(Interface, StopsAfterTheTaskWhoseReportAbortsTheRun) {
  for (const int order : {0, 1}) {
    Workshop shop = threeTasks();
    shop.params[Param::taskOrder] = order;
    shop.onMessage = [](Workshop& planned, const Workshop::Message& message) {
      // The second word is the number of the task. Tasks 1 and 2 are booked by then, which leaves
      // three of the five periods free.
      if (message.code == Report::progress && message.words[1] == 2)
        planned.params[Param::abort] = 1;
    };
    shop.plan();
    EXPECT_EQ(shop.free(1), "0 0 100 100 100");
    EXPECT_EQ(shop.params[Param::lastTask], 2);
    EXPECT_EQ(shop.status(3), TaskStatus::open);
  }
}

TEST(Interface, ReportsProgressForTasksOnly) {
  Workshop shop = threeTasks();
  // An old value that the run must replace, here with 3.
  shop.params[Param::lastTask] = 99;
  shop.plan();
  EXPECT_EQ(shop.messages(Report::progress).size(), 3u);
  EXPECT_EQ(shop.params[Param::lastTask], 3);
  shop = threeTasks();
  shop.params[Param::reports] = 0;
  shop.plan();
  EXPECT_TRUE(shop.received.empty());
  EXPECT_EQ(shop.free(1), "0 0 0 100 100");
}

TEST(Interface, EndsTheRunAtAnExceptionOfTheCallBack) {
  Workshop shop = threeTasks();
  // More than the 500 that five periods of 100 can hold, so the task is refused.
  shop.operations[3][OperationColumn::itemLoad] = 900;
  shop.onMessage = [](Workshop&, const Workshop::Message& message) {
    if (message.code == Report::refusal) throw std::runtime_error("no");
  };
  shop.plan();
  EXPECT_EQ(shop.params[Param::abort], 1);
  EXPECT_EQ(shop.free(1), "0 0 100 100 100");  // the third task had booked the rest
}

TEST(Interface, SplitsLoadsThatNoWordHolds) {
  for (const int together : {0, 1}) {
    Workshop shop({});
    shop.add(1, 1, 500'000);
    shop.calendars[1][1] = 500'000;
    shop.params[Param::periodCapacity] = 500'000;
    shop.params[Param::reportTogether] = together;
    shop.plan();
    // The first two parts are the most that a signed 32-bit word holds in ten-thousandths,
    // 214748.3647, and 70503.2706 remains. The text shows six digits.
    EXPECT_EQ(shop.bookings(1), "r1: p1 214748 p1 214748 p1 70503.3");
  }
}

TEST(Interface, GivesTheCalendarsOfATrialBack) {
  Workshop shop = threeTasks();
  shop.params[Param::mode] = 2003;
  shop.operations[1][OperationColumn::spread] = 1;  // raises the capacity
  shop.operations[1][OperationColumn::itemLoad] = 600;
  shop.params[Param::periodCapacity] = 200;
  shop.plan();
  // 600 over five periods is 120 each, above the calendar's 100 but within the 200 allowed. The
  // task keeps its end, while the calendar is as before.
  EXPECT_EQ(shop.bookings(1), "r1: p1 120 p2 120 p3 120 p4 120 p5 120");
  EXPECT_EQ(shop.tasks[1][TaskColumn::end], 5);
  EXPECT_EQ(shop.free(1), "100 100 100 100 100");
}

TEST(Interface, PlansByPriority) {
  Workshop shop = threeTasks();
  shop.params[Param::taskOrder] = 1;
  // Task 3 goes first; tasks 1 and 2 rank equal and follow by number.
  shop.tasks[3][TaskColumn::priority] = 5;
  shop.plan();
  EXPECT_EQ(shop.bookings(3), "r1: p1 100");
  EXPECT_EQ(shop.bookings(1), "r1: p2 100");
  EXPECT_EQ(shop.bookings(2), "r1: p3 100");
}

}  // namespace
}  // namespace planning
