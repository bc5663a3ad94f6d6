/*
 * Runs the scheduling against a stub shared library and a fake entry point, so that what is handed
 * to an engine and what is made of its answer can be checked without a real calculation. A test
 * writes a version into the loaded stub, then loads the engine, because the version read at
 * loading decides the layout of the arrays. After that the entry is exchanged for callFakeEngine,
 * which passes its arguments on to the global fakeEngine. That global and the version text in the
 * stub are shared by the whole process, so a test has to set them before it runs anything.
 */
#include <dlfcn.h>
#include <gtest/gtest.h>

#include <cstring>

#include "app/base/files/library_loader.h"
#include "app/planning/engine/library.h"
#include "app/planning/engine/processing.h"
#include "app/planning/resource_scheduler.h"
#include "control/gantt/session.h"
#include "support/control/workshop.h"

namespace app::RyResourceScheduler {
namespace {

using support::Workshop;

constexpr TextView kStub = u"planning_stub.so";

// "7.2.0.12 45", with the width of its tasks; or the number of the failure.
std::string describeLibrary(TextView file) {
  try {
    const EngineLibrary engine = loadEngineLibrary(file);
    // The width comes from the family chosen for the version, so a wrong choice shows even if the
    // version text is right.
    return engine.version + " " + std::to_string(engine.family.widths.tasks);
  } catch (const ScheduleResult& failure) {
    return std::to_string(static_cast<int>(failure.result));
  }
}

// Overwrites the version text inside the loaded stub. The dynamic loader gives out one image for
// repeated loads of the same library, so a later loadEngineLibrary(kStub) reads the new text. The
// static handle is fetched on the first call and kept, which also keeps the image and its text in
// memory. strcpy copies up to the terminating null, so the text has to fit into the stub's array.
void setStubVersion(const char* version) {
  static void* const stub = KlBATool::loadLibraryFromSearchPath(kStub).handle;
  std::strcpy(static_cast<char*>(::dlsym(stub, "tarvusFileVersion")), version);
}

TEST(EngineLibraries, AreKnownByTheirVersions) {
  // Separators are normalised: "7, 2, 0, 12" is reported as 7.2.0.12. The parts count as numbers
  // and not as a prefix, so 7.30 is not taken for a 7.3 and is refused with 2, as is a text
  // without a version. Tasks are 45 columns wide for the 7.1 and 7.2 versions here and 83 for
  // 7.3.47.
  const std::pair<const char*, const char*> cases[] = {{"7.1.9.0", "7.1.9.0 45"},
                                                       {"7, 2, 0, 12", "7.2.0.12 45"},
                                                       {"7.3.47.1", "7.3.47.1 83"},
                                                       {"7.30.1.0", "2"},
                                                       {"", "2"}};
  for (const auto& [version, described] : cases) {
    setStubVersion(version);
    EXPECT_EQ(describeLibrary(kStub), described) << version;
  }
  // A library that loads but lacks the entry is reported with the same number as one that cannot
  // be found.
  EXPECT_EQ(describeLibrary(u"planning_stub_without_entry.so"), "1");
  EXPECT_EQ(describeLibrary(u"nowhere.so"), "1");
}

// The part of the entry's arguments that the tests look at. The pointers belong to the caller of
// the entry and are meant for use during that call.
struct Arguments {
  double* params;
  double** tasks;
  int32_t** operations;
  int32_t** links;
  double** results;
  planning::ProgressCallback callback;
};
// The entry is a plain function pointer and cannot carry captures, so the lambda of a test travels
// through this global. Such lambdas often refer to locals of their test, so one left over from an
// earlier test must not be run again; an empty one would throw std::bad_function_call.
std::function<void(const Arguments&)> fakeEngine;

// Has the full signature of an engine entry, because it is assigned to EngineLibrary::entry. It
// returns 0 whatever the lambda does; a test that wants a failure has to signal it through the
// arrays.
int32_t callFakeEngine(double* params, double**, int32_t*, double** tasks, int32_t** operations,
                       int32_t**, float**, double** results, double**, int32_t**, double**,
                       int32_t** links, intptr_t, double**, double**,
                       planning::ProgressCallback callback) {
  fakeEngine({params, tasks, operations, links, results, callback});
  return 0;
}

// Of that version, unless it is the installed one.
ScheduleResult runWith(Workshop& shop, const char* version = nullptr) {
  return gantt::detail::call(shop.chart, [&](gantt::detail::ActXBaseControl& control) {
    // Without a version the engine is left to run() and fakeEngine is not involved.
    if (!version) return run(control.chart());
    setStubVersion(version);
    EngineLibrary engine = loadEngineLibrary(kStub);
    // Exchanged after loading, so the engine keeps the version and the array widths that belong to
    // it while the call lands in the fake.
    engine.entry = callFakeEngine;
    return run(control.chart(), engine);
  });
}

constexpr const char* kByTables = "[ResourceScheduling]\nVersion=2\n";

TEST(EngineLibraries, EachGetsWhatItsVersionExpects) {
  // The same plan is handed over in different forms. Most=50 arrives as the largest load from 7.2
  // on and as 0 before. Lag=2 arrives as 2 up to 7.2 and as 3 in the 7.3 versions. Between 7.3.35
  // and 7.3.36 the task order goes from 2 to 0 while the mode goes from 0 to 1.
  const struct {
    const char* version;
    std::vector<double> values;  // width of operations, task order, mode, largest load, lag
  } cases[] = {{"7.1.0.0", {32, 2, 0, 0, 2}},
               {"7.2.0.0", {32, 2, 0, 50, 2}},
               {"7.3.35.0", {50, 2, 0, 50, 3}},
               {"7.3.36.0", {50, 0, 1, 50, 3}}};
  for (const auto& c : cases) {
    Workshop shop("op A On=M Load=1 Most=50; op B On=M Load=1; link A B Lag=2",
                  kByTables + std::string("Param25=3\nFullUsageOfPlanningUnits=NO\n"));
    std::vector<double> got;
    // Copies the numbers out during the call, since the arrays are the caller's. Row 1 is the
    // first operation and the first link; row 0 is not used for them.
    fakeEngine = [&](const Arguments& a) {
      got = {a.params[Param::operationColumns], a.params[Param::taskOrder], a.params[Param::mode],
             1.0 * a.operations[1][OperationColumn::largestLoad],
             1.0 * a.links[1][LinkColumn::lag]};
    };
    runWith(shop, c.version);
    EXPECT_EQ(got, c.values) << c.version;
  }
}

// One order was released three days ago, and a part of the other is done.
TEST(EngineLibraries, OnlyOurOwnPlansWhatHasBegun) {
  // Both rounds use the same plan and the same fake entry, so a difference can come only from what
  // is handed over for the kind of engine.
  for (const bool isOwn : {false, true}) {
    Workshop shop("op A On=M Load=1 Release=2; op B On=M Load=1; op C On=M Load=1 Task=B Done=100",
                  kByTables);
    shop.scheduler.SetPlanningStartDate(support::june(5));
    // Starts at zero, so the minimum shows only starts before the planning date and the maximum
    // only ends after it. A pair of zeros therefore means that nothing begun was passed on.
    std::pair<double, double> got;  // the earliest start, and the latest end for what is late
    fakeEngine = [&](const Arguments& a) {
      for (int task = 1; task < a.params[Param::taskRows]; ++task) {
        // Times in the array count from 1, so 1 is taken off to get the distance from the start
        // date. Release on 2 June with planning from 5 June gives -3.
        got.first = std::min(got.first, a.tasks[task][TaskColumn::earliest] - 1);
        got.second = std::max(got.second, a.tasks[task][TaskColumn::lateEnd]);
      }
    };
    setStubVersion("7.3.47.0");
    EngineLibrary engine = isOwn ? installedEngineLibrary() : loadEngineLibrary(kStub);
    engine.entry = callFakeEngine;
    gantt::detail::call(shop.chart, [&](auto& control) { run(control.chart(), engine); });
    EXPECT_EQ(got, isOwn ? std::pair(-3.0, 27.0) : std::pair(0.0, 0.0));
  }
}

TEST(EngineLibraries, TheOldestReportInARecord) {
  Workshop shop("op A On=M Prepare=1 Load=1", kByTables);
  // Plays an engine that reports its bookings through the callback and its dates through the
  // result array. Both are needed: the curve comes from the former, and the plan needs the periods
  // of the latter.
  fakeEngine = [](const Arguments& a) {
    constexpr int kMachine = 2;
    // A load of 1 is 10,000 times the unit that the parameters name, so the fake has to scale by
    // that unit too.
    const int load = 10'000 * static_cast<int>(a.params[Param::loadUnit]);
    for (const int step : {4, 5}) {
      int32_t record[40] = {};
      // In this version the report is one flat record whose values begin at index 22. The callback
      // is declared for an array of pointers, hence the cast.
      std::ranges::copy(std::array{1, kMachine, step, 1, load, 1}, record + 22);
      a.callback(planning::Report::booking, reinterpret_cast<int32_t* const*>(record));
    }
    a.results[1][ResultColumn::operationRow] = 1;
    a.results[1][ResultColumn::firstPeriod] = 4;
    a.results[1][ResultColumn::lastPeriod] = 5;
  };
  EXPECT_EQ(runWith(shop, "7.1.0.0").result, ScheduleResultEnum::scheduled);
  // Periods 4 and 5 are booked, and Prepare=1 uses up the first of them. So the operation itself
  // is shown from 5 to 6, while the load curve below covers the preparation as well and stands at
  // 1 from 4 to 6.
  EXPECT_EQ(shop.plan(), "A 5-6");
  EXPECT_EQ(shop.curve("Load_M"), "4:1 6:0");
}

TEST(EngineLibraries, OneThatGivesUpHasNothingWritten) {
  Workshop shop("op A On=M Load=1", kByTables);
  // The entry still returns 0, so the abort parameter alone has to turn the run into a failure,
  // and the plan must stay without dates.
  fakeEngine = [](const Arguments& a) { a.params[Param::abort] = 1; };
  EXPECT_EQ(runWith(shop, "7.3.47.0").result, ScheduleResultEnum::failed);
  EXPECT_EQ(shop.plan(), "A -");
}

TEST(EngineArrays, ARefusalNamesArrayAndColumn) {
  using enum Connection::Table;
  // Each case puts one unusable constant into one column. With two tasks and two operations in the
  // plan, a demand task or a partner of 3 refers to a row that does not exist, and a predecessor
  // of 0 lies before the first row. The large values lie beyond what is accepted: (1 << 29) + 1
  // for an earliest start, 1 << 30 for an offset or a lag.
  const struct {
    Connection::Table table;
    int column;
    int value;
    TextView array;
  } cases[] = {{tasks, TaskColumn::demandTask, 3, u"tasks"},
               {tasks, TaskColumn::earliest, (1 << 29) + 1, u"tasks"},
               {operations, OperationColumn::resource, 3, u"operations"},
               {operations, OperationColumn::partner, 3, u"operations"},
               {operations, OperationColumn::startOffset, 1 << 30, u"operations"},
               {resources, ResourceColumn::items, 1, u"resources"},
               {stockInfos, StockInfoColumn::helper, 9, u"stockinfos"},
               {links, LinkColumn::predecessor, 0, u"links"},
               {links, LinkColumn::lag, 1 << 30, u"links"}};
  for (const auto& c : cases) {
    Workshop shop(
        "material Oil; op A On=M Load=1; needs A Oil Amount=1; op B On=M Load=1; link A B",
        kByTables);
    // The constant replaces what the plan would give for the column. Note the order of the
    // arguments: the value stands before the column.
    shop.scheduler.SetInternalConnection(static_cast<int>(c.table), 0, c.value, c.column,
                                         static_cast<int>(Connection::Kind::constant));
    const ScheduleResult result = runWith(shop);
    EXPECT_EQ(result.result, ScheduleResultEnum::failed) << c.column;
    // The refusal has to name the array and the column number as text, so that the faulty setting
    // can be found.
    EXPECT_TRUE(result.table == c.array && result.setting == toText(c.column)) << c.column;
  }
}

TEST(Processing, LiesBetweenPreparationAndPostTime) {
  // Loads are given for preparation, processing and post time in that order. In "sharing steps"
  // the loads 15, 10, 5 meet bookings of 10: forward, preparation takes step 7 and half of 8,
  // processing the rest of 8 and half of 9. Backward, post time is used up first, so processing
  // lies in 7 and 6. Without processing the range is empty, with its first step one after its
  // last.
  const struct {
    const char* what;
    Processing::Loads loads;
    std::vector<int64_t> amounts;  // from step 7 on, or back
    std::pair<int, int> forward;
    std::pair<int, int> backward;
  } cases[] = {
      {"all in one step", {20, 30, 10}, {60}, {7, 7}, {7, 7}},
      {"each in steps of its own", {10, 20, 20}, {10, 10, 10, 10, 10}, {8, 9}, {4, 5}},
      {"sharing steps", {15, 10, 5}, {10, 10, 10}, {8, 9}, {6, 7}},
      {"none between the two", {20, 0, 10}, {10, 10, 10}, {9, 8}, {7, 6}},
      {"none, in one step", {20, 0, 10}, {30}, {8, 7}, {8, 7}},
  };
  for (const auto& c : cases) {
    for (const int toward : {1, -1}) {
      Processing processing(c.loads, toward > 0);
      // The exchange books the amount at the present step and then moves on, up or down by toward.
      for (int step = 7; const int64_t amount : c.amounts)
        processing.addBooking(std::exchange(step, step + toward), amount);
      EXPECT_EQ(std::pair(processing.firstStep(), processing.lastStep()),
                toward > 0 ? c.forward : c.backward)
          << c.what;
    }
  }
}

}  // namespace
}  // namespace app::RyResourceScheduler
