/*
 * Checks the resource scheduler on small workshops. A Workshop is built from a line of records,
 * such as operations, machines, crews, materials and links; Process plans them, and the result is
 * read back as text by plan(), column(), curve(), warnings or reasons. checkPlans does this for
 * whole tables of cases, with a function that changes settings between loading and planning. Other
 * tests plan several times: they report progress or move the start of planning, and since a run
 * reads what the last one wrote, they check which work stays in its place. The days are those of
 * June 2025, numbered on beyond its end, and the window starts on the 1st and ends on the 31st,
 * that is 1 July, unless a test moves it.
 */
#include <gtest/gtest.h>

#include <random>

#include "support/control/plans.h"
#include "support/control/workshop.h"

namespace gantt {
namespace {

using support::june;
using support::Workshop;

// Codes of SetInternalParam.
constexpr int kResultTimesInWholeSteps = 5904;
// Set to 0, it leaves resources in the run that no operation uses.
constexpr int kEliminateUnusedResources = 5905;
// Set to 1, it makes each operation a task of its own, chained to the next one of its former task.
constexpr int kOneTaskPerOperation = 5908;

struct PlanCase {
  const char* what;
  // Each op is an operation, of the task in Task= or else of one with its own ID. On= and needs
  // add assignments, link joins tasks and oplink joins operations.
  const char* records;
  // Start and end of each operation, the end being the start of the day after the last. A lone
  // number is its status instead: 1 for what needs no planning, being done or on a route not
  // taken, 1000 or 1001 for what found no place.
  const char* plan;
  // The code of each warning and, after the @, the record that it is about. Numbers there are
  // assignments, counted in the order of the records.
  const char* warnings = "";
};

// Each case gets a workshop of its own, so no plan leaks into the next. The settings of prepare
// have to be made after loading and before Process.
void checkPlans(std::initializer_list<PlanCase> cases,
                const std::function<void(Workshop&)>& prepare = {}) {
  for (const PlanCase& c : cases) {
    Workshop shop(c.records);
    if (prepare) prepare(shop);
    // Process returns true only if everything is planned, so the expected result follows from the
    // plan: " 100" finds both " 1000" and " 1001". It would also find a start on day 100, so dates
    // that late don't belong in these tables. Warnings alone don't make Process fail.
    const bool isComplete = std::string_view(c.plan).find(" 100") == std::string_view::npos;
    EXPECT_EQ(shop.scheduler.Process(), isComplete) << c.what;
    EXPECT_EQ(shop.plan(), c.plan) << c.what;
    EXPECT_EQ(shop.warnings, c.warnings) << c.what;
  }
}

// Plans everything as late as its due date allows. In the records, Way=2 does the same for a
// single task.
void planBackward(Workshop& shop) {
  shop.scheduler.SetPlanningStrategy(YcResourceSchedulingPlanningStrategy::ycResSchedPSJIT);
}

// Loads use up the capacity of the resource day by day. With Curve=6:1/1:1/3:0 there is work on
// days 1, 2 and 6, so a load of 3 ends on the 7th. With a capacity of 8, A uses 6 of day 1, and B,
// which wants at least half of a day, has to wait for day 2. A machine is held while the crew of
// its work has days off: A works on 1, 2, 5 and 6, and B waits until the 7th, unless Break lets it
// in between, at 3-5.
TEST(ResourcePlans, TasksShareResources) {
  checkPlans({
      {"by priority", "op A On=M Load=3; op B On=M Load=2 Priority=2", "A 3-6, B 1-3"},
      {"an older curve", "machine M Curve=-150:1; op A On=M Load=3", "A 1-4"},
      {"points out of order", "machine M Curve=6:1/1:1/3:0; op A On=M Load=3", "A 1-7"},
      {"quantity and release", "op A On=M Load=2 Quantity=3 Release=4", "A 4-10"},
      {"a way of its own", "op A On=M Load=2 Way=2 Due=11; op B On=M Load=1", "A 9-11, B 1-2"},
      {"the weekend", "machine M Calendar=Weekdays; op A On=M Load=6", "A 2-10"},
      {"a calendar of its name", "op A On=Weekdays Load=1", "A 2-3"},
      {"at least half of a step",
       "machine M Curve=1:8; op A On=M Load=6; op B On=M Load=4 Least=50", "A 1-2, B 2-3"},
      {"without limits", "machine M Limits=2; op A On=M Load=2; op B On=M Load=2", "A 1-3, B 1-3"},
      {"at half speed", "machine M Efficiency=50; op A On=M Load=2 Prepare=1", "A 3-7"},
      {"fractions", "op A On=M Factor=0.5 Quantity=6 Share=2", "A 1-7"},
      {"fractions before and after the items",
       "op A On=M Prepare=0.25 Load=0.25 Post=0,5; op B On=M Load=1", "A 1-2, B 2-3"},
      {"half of each step",
       "machine M Curve=1:2; op A On=M Load=4 Most=50; op B On=M Load=1 Most=", "A 1-5, B 1-2"},
      {"an interruption", "op A On=M Load=1 Release=2 Priority=2; op B On=M Load=2 Break=1",
       "A 2-3, B 1-4"},
      {"none allowed", "op A On=M Load=1 Release=2 Priority=2; op B On=M Load=2", "A 2-3, B 3-5"},
      {"another one, where the first leaves no time for the rest",
       "machine M1 Group=G; machine M2 Group=G; op X On=M1 Load=4 Priority=9; "
       "op A Task=T On=G Load=2 Due=7; op B Task=T On=N Load=2",
       "X 1-5, A 1-3, B 3-5"},
      {"a crew with days off, in which the work rests",
       "crew C Curve=1:1/3:0/5:1; op A On=M Load=4; needs A C Amount=4; op B On=M Load=2",
       "A 1-7, B 7-9"},
      {"and others use the machine if that may be interrupted",
       "crew C Curve=1:1/3:0/5:1; op A On=M Load=4 Break=2; needs A C Amount=4; op B On=M Load=2",
       "A 1-7, B 3-5"},
      {"it begins after a holiday",
       "crew C Curve=1:1/3:0/12:1; op A On=M Load=4; needs A C Amount=4; op B On=M Load=2",
       "A 12-16, B 1-3"},
      {"unless there is no time for all of it then",
       "crew C Curve=1:1/3:0/12:1/14:0/28:1; op A On=M Load=7; needs A C Amount=7; op B On=M "
       "Load=2",
       "A 1-31, B 1001"},
      {"half done", "op A On=M Load=1 Quantity=10 Done=50", "A 1-6"},
      {"a quarter each",
       "material Oil Curve=1:8; op A On=M Factor=0.25 Quantity=8; needs A Oil Amount=1", "A 1-3"},
      {"all done", "op A On=M Load=1 Done=100", "A 1"},
      {"no room", "op A On=M Load=40; op B On=M Load=1; link A B", "A 1001, B 1000"},
  });
  // The load comes from the Duration field here. A quarter and three quarters of a whole load fill
  // day 1 together, so C gets day 2.
  checkPlans({{"shares of whole loads",
               "op A On=M Duration=1 Share=0.25; op B On=M Duration=1 Share=0.75; op C On=M "
               "Duration=1",
               "A 1-2, B 1-2, C 2-3"}},
             [](const Workshop& shop) {
               shop.scheduler.SetOperationLoadPerItemFieldIndex(shop.indexOf("Duration"));
             });
}

// The operations of a task run in the order of their records unless Sequence says otherwise.
// Overlap=1 lets B start behind the first of the four items, on the 2nd, while A goes on until the
// 5th. The rest stays below MostRest: 2 lets one day pass and 1 none. So A waits until the 7th for
// a machine that opens on the 9th, although it could start on the 1st. If a route has no room, the
// next one is taken, and the operations of the first get status 1.
TEST(ResourcePlans, OperationsOfATaskFollowEachOther) {
  checkPlans({
      {"as assigned", "op A Task=T On=M Load=2; op B Task=T On=N Load=1", "A 1-3, B 3-4"},
      {"by sequence", "op A Task=T On=M Load=2 Sequence=20; op B Task=T On=N Load=1 Sequence=10",
       "A 2-4, B 1-2"},
      {"overlap", "op A Task=T On=M Load=1 Quantity=4; op B Task=T On=N Load=1 Overlap=1",
       "A 1-5, B 2-6"},
      {"post offset", "op A Task=T On=M Load=1 After=2; op B Task=T On=N Load=1", "A 1-2, B 4-5"},
      {"preparation offsets", "op A Task=T On=M Load=1 Before=1; op B Task=T On=N Load=1 Before=2",
       "A 2-3, B 5-6"},
      {"overlap, after a preparation",
       "op A Task=T On=M Prepare=2 Load=1 Quantity=4; op B Task=T On=N Load=1 Overlap=1",
       "A 3-7, B 4-8"},
      {"without a load",
       "op A Task=T On=M Load=2; op B Task=T On=N Load=0; op C Task=T On=M Load=1",
       "A 1-3, B 3-3, C 3-4"},
      {"not too long a rest",
       "machine N Curve=9:1; op A Task=T On=M Load=1 MostRest=2; op B Task=T On=N Load=1",
       "A 7-8, B 9-10"},
      {"neither too long nor too short a rest",
       "machine N Curve=9:1; op A Task=T On=M Load=2 Rest=1 MostRest=3; op B Task=T On=N Load=1",
       "A 5-7, B 9-10"},
      {"no rest in three operations",
       "op X On=N Load=4 Release=3; op A Task=T On=L Load=1 MostRest=1; "
       "op B Task=T On=M Load=3 MostRest=1; op C Task=T On=N Load=2",
       "X 3-7, A 3-4, B 4-7, C 7-9"},
      {"a start lock", "op A On=M Load=2 Lock=5", "A 5-7"},
      {"the first route with room",
       "op A Task=T On=M Load=40 Route=x; op B Task=T On=N Load=1 Route=y; op C Task=T On=N Load=1 "
       "Route=x",
       "A 1, B 1-2, C 1"},
      {"what has no route, on every route",
       "op A Task=T On=M Load=2 MostRest=1 Sequence=1; op D Task=T On=M Load=1 Sequence=3; "
       "op B Task=T On=N Load=40 Route=x Sequence=2; op C Task=T On=N Load=3 Route=y Sequence=2",
       "A 1-3, D 6-7, B 1, C 3-6"},
      {"one without a timing resource",
       "material Oil; op A Task=T On=Oil Load=1 Amount=1; op B Task=T On=M Load=1; "
       "op C On=M Load=1; link T C",
       "A 1000, B 1000, C 1000"},
  });
}

// A link makes a task wait for the end of another, and urgency passes along it: with B urgent, A
// before it overtakes C, which comes first in the records. Work just in time is placed from its
// due date back, and what comes before it has to fit in front. What isn't just in time but waits
// for such work follows it, however urgent. Where one of several successors can't be met, it is
// given up, and the others still tell when the work before them has to be done.
TEST(ResourcePlans, LinksOrderTasks) {
  // Two cases in numbers. In "both ways around such work" A ends on the 11th; a lag of 9 would let
  // D start on the 20th, but D is due then, so it gets 1001. In "the other one tells" A, B and C
  // need 5 + 1 + 1 = 7 days, too many for the due date on the 5th. So C is dropped, and D, due on
  // the 25th, puts B at 23-24 and A at 18-23.
  checkPlans({
      {"tasks and operations with the same IDs",
       "op 1 On=L Load=2; op 2 On=M Load=2; op 3 On=N Load=2; link 3 2; link 2 1",
       "1 5-7, 2 3-5, 3 1-3"},
      {"by operations", "op A Task=T On=M Load=2; op B Task=U On=N Load=2; oplink B A",
       "A 3-5, B 1-3"},
      {"an unknown end", "op A On=M Load=1; link A X; link X A", "A 1-2"},
      {"what urgent work waits for is urgent too",
       "op C On=M Load=3; op A On=M Load=2; op B On=N Load=2 Priority=5; link A B",
       "C 3-6, A 1-3, B 3-5"},
      {"and backward what waits for it",
       "op C On=N Load=3 Way=2 Due=11; op A On=M Load=2 Way=2 Due=11 Priority=5; "
       "op B On=N Load=2 Way=2 Due=11; link A B",
       "C 6-9, A 7-9, B 9-11"},
      {"and all that waits for something that it waits for",
       "op A On=M Load=1 Way=2; op B On=N Load=1 Way=2; op C On=L Load=1 Way=2 Priority=3; "
       "op D On=K Load=1 Way=2; op E On=O Load=3 Way=2; link A C; link A D; link B D; link B E",
       "A 29-30, B 27-28, C 30-31, D 30-31, E 28-31"},
      {"first what is just in time, then what waits for it, however urgent",
       "op A On=L Load=3 Way=2 Due=21; op B On=M Load=2 Priority=5; op C On=N Load=1; link A B; "
       "link B C",
       "A 18-21, B 21-23, C 23-24"},
      {"both ways around such work",
       "op A On=L Load=3 Way=2 Due=11; op B On=M Load=2; op C On=N Load=1 Way=2 Due=20; "
       "op D On=K Load=1 Way=2 Due=20; link A B; link B C; link B D; link A C Lag=3; "
       "link A D Lag=9",
       "A 8-11, B 11-13, C 19-20, D 1001"},
      {"no room before what is just in time, which then isn't planned, nor what is only for that",
       "op A On=M Load=2 Way=2; op B On=N Load=2 Way=2 Due=7; op C On=L Load=1 Way=2; "
       "op D On=K Load=1; op X On=M Load=9 Priority=9; link A B; link C B; link B D",
       "A 1001, B 1000, C 1000, D 1000, X 1-10"},
      {"it has a due date of its own",
       "op A On=M Load=2 Way=2 Due=15; op B On=N Load=2 Way=2 Due=20; op C On=L Load=1 Way=2 "
       "Due=7; op X On=M Load=9 Priority=9; link A B; link B C",
       "A 13-15, B 18-20, C 1000, X 1-10"},
      {"no time before one of two, which starts first though it is due last",
       "op A On=M Load=5 Way=2 Due=28; op B On=N Load=1 Way=2 Due=9; op C On=L Load=8 Way=2 "
       "Due=10; link A B; link A C",
       "A 3-8, B 8-9, C 1000"},
      {"the other one tells when all before it has to be done",
       "op A On=M Load=5 Way=2; op B On=N Load=1 Way=2; op C On=L Load=1 Way=2 Due=5; "
       "op D On=L Load=1 Way=2 Due=25; link A B; link B C; link B D",
       "A 18-23, B 23-24, C 1000, D 24-25"},
      {"room for one of two that wait for the same",
       "op A On=M Load=2 Way=2; op B On=N Load=4 Way=2 Due=9; op C On=N Load=4 Way=2 Due=9; "
       "link A B; link A C",
       "A 3-5, B 5-9, C 1000"},
      {"that is for the more urgent one",
       "op A On=M Load=2 Way=2; op B On=N Load=4 Way=2 Due=9; op C On=N Load=4 Way=2 Due=9 "
       "Priority=1; link A B; link A C",
       "A 3-5, B 1000, C 5-9"},
      {"and for the one that had it in the last plan",
       "op A On=M Load=2 Way=2 Start=3 End=5; op B On=N Load=4 Way=2 Due=9 Start=5 End=9 "
       "Status=1000; op C On=N Load=4 Way=2 Due=9 Start=5 End=9; link A B; link A C",
       "A 3-5, B 1001, C 5-9"},
      {"and not for a new one",
       "op A On=M Load=2 Way=2 Start=3 End=5; op B On=N Load=4 Way=2 Due=9; "
       "op C On=N Load=4 Way=2 Due=9 Start=5 End=9; link A B; link A C",
       "A 3-5, B 1001, C 5-9"},
      {"time enough behind work that has its place already",
       "op A On=M Load=4 Way=2 Due=7; op B On=L Load=1; op C On=N Load=1 Way=2; "
       "op D On=K Load=1 Way=2 Due=10; op E On=K Load=1 Way=2 Due=4; "
       "link A B; link A C; link B D; link C D; link C E",
       "A 3-7, B 7-8, C 8-9, D 9-10, E 1000"},
      {"just in time for what starts as soon as it can is as soon as possible",
       "op A On=M Load=3 Way=2; op B On=N Load=2 Way=2; op C On=L Load=1; link A B; link B C",
       "A 1-4, B 4-6, C 6-7"},
      {"also for what is due on the same day",
       "op A On=M Load=3 Way=2 Due=20; op B On=N Load=2; op C On=L Load=1 Way=2 Due=20; "
       "link A B; link B C",
       "A 1-4, B 4-6, C 19-20"},
      {"what is before urgent work just in time is urgent too",
       "op A On=M Load=2 Way=2; op B On=N Load=2 Way=2 Due=7 Priority=5; op X On=M Load=9 "
       "Priority=3; link A B",
       "A 3-5, B 5-7, X 5-14"},
      {"no room backward behind what goes forward",
       "op B On=N Load=2 Way=2 Due=6; op A On=M Load=4; link A B", "B 1001, A 1-5"},
      {"one without a link goes the other way",
       "op A On=M Load=2; op B On=M Load=2; op C On=M Load=1 Way=2 Due=11; link B A",
       "A 3-5, B 1-3, C 10-11"},
      {"offsets around a link", "op A On=M Load=2 After=1; op B On=N Load=2 Before=2; link A B",
       "A 1-3, B 6-8"},
      {"a milestone", "op A On=M Load=2; op B On=M Load=0; op C On=N Load=1; link A B; link B C",
       "A 1-3, B 3-3, C 3-4"},
      {"a lock that the link leaves no time for",
       "op A On=M Load=2; op B On=N Load=1 Lock=2; link A B", "A 1-3, B 1001"},
      {"what waits for one that has no place",
       "op A On=M Load=2; op B On=N Load=1 Release=2 Lock=1; op C On=N Load=1; link A B; link B C",
       "A 1-3, B 1001, C 1000", "15@B"},
  });
  // The same from the other end: B takes the three days before the 11th, and A the two before
  // those. The offsets add up: B starts on the 9th, less 2 before it and 1 after A, so A ends on
  // the 6th. An end lock behind the window is cut to its end, the 31st, while one before the
  // window leaves no place at all.
  checkPlans(
      {{"backward", "op A On=M Load=2 Due=11; op B On=N Load=3 Due=11; link A B", "A 6-8, B 8-11"},
       {"an end lock alone", "op A On=M Load=2 EndLock=8", "A 6-8"},
       {"an end lock behind the plan", "op A On=M Load=2 EndLock=99", "A 29-31"},
       {"an end lock before it", "op A On=M Load=2 EndLock=-5", "A 1001"},
       {"offsets around a link",
        "op A On=M Load=2 After=1; op B On=N Load=2 Before=2 Due=11; link A B", "A 4-6, B 9-11"},
       {"offsets in a task",
        "op A Task=T On=M Load=2 After=1 Due=11; op B Task=T On=N Load=2 Before=2",
        "A 4-6, B 9-11"},
       {"a milestone",
        "op A On=M Load=2; op B On=M Load=0; op C On=N Load=1 Due=11; link A B; link B C",
        "A 8-10, B 10-10, C 10-11"}},
      planBackward);
}

// B takes two days, and A, which takes eleven, has to come first. On M1, the less loaded machine,
// the latest place for B would be 11-13, which leaves A only the ten days from the 1st to the
// 11th. So B has to go to M2, behind Y, and A gets 8-19.
TEST(ResourcePlans, AMemberOfAGroupLeavesTimeForWhatComesBefore) {
  const auto takeLeastLoaded = [](Workshop& shop) {
    shop.scheduler.SetResourceSelectionStrategy(
        YcResourceSchedulingResourceSelectionStrategy::ycResSchedRSLeastLoaded);
  };
  // M1 has less to do, but only time before the 13th.
  checkPlans({{"just in time",
               "machine M1 Group=G; machine M2 Group=G; op X On=M1 Load=8 Lock=13 Priority=9; "
               "op Y On=M2 Load=12 Lock=1 Priority=9; op A On=L Load=11 Way=2 Due=21; "
               "op B On=G Load=2 Way=2 Due=21; link A B",
               "X 13-21, Y 1-13, A 8-19, B 19-21"}},
             takeLeastLoaded);
}

TEST(ResourcePlans, LinksMoveNoDueOrReleaseDate) {
  // The results may not depend on whether steps are filled up, so all cases run with both
  // settings.
  for (const bool fillsSteps : {true, false}) {
    const auto prepare = [&](Workshop& shop) {
      shop.scheduler.SetFullUsageOfPlanningUnitsEnabled(fillsSteps);
    };
    // B can't be done by the 6th when A ends on the 9th. It is refused, but its due date doesn't
    // pull A forward, and A keeps its place. A load of 0 may still lie exactly on the due date.
    // The time in After isn't part of the work and may run past that date.
    checkPlans(
        {{"due too early", "op A On=M Load=8; op B On=N Load=1 Due=6; link A B", "A 1-9, B 1001"},
         {"due just in time", "op A On=M Load=4; op B On=N Load=0 Due=5; link A B", "A 1-5, B 5-5"},
         {"what dries after the due date", "op A On=M Load=2 After=3 Due=3", "A 1-3"}},
        prepare);
    // Backward the work in front fails first: with a lag of 3, B at 2-4 would need A to be done
    // three days before the 2nd, which is before the window. A gets 1001, and B falls with it.
    checkPlans(
        {{"released too late", "op A On=M Load=1 Release=20; op B On=N Load=3 Due=15; link A B",
          "A 1001, B 1000"},
         {"what dries after the due date", "op A On=M Load=1 After=2 Due=11", "A 10-11"},
         {"no time for a lag", "op A On=M Load=1; op B On=N Load=2 Due=4; link A B Lag=3",
          "A 1001, B 1000"}},
        [&](Workshop& shop) {
          prepare(shop);
          planBackward(shop);
        });
  }
}

// Load counts in the base unit, but Rest and Lag are days, whatever the step. Six hours are a
// quarter of a day, so B starts at 1.25 + 3 = 4.25. With steps of two days, which begin on odd
// days, A ends on the 7th, its rest on the 10th, and B has to wait for the step on the 11th. In
// the same way C starts on the 19th and not on the 18th.
TEST(ResourcePlans, TimesOfDaysPassInStepsOfAnyLength) {
  const char* const records =
      "op A Task=T On=M Load=6 Rest=3; op B Task=T On=N Load=6; op C On=L Load=6; link T C Lag=1";
  const struct {
    YcTimeUnit unit;
    int units;
    const char* plan;
  } cases[] = {{YcTimeUnit::ycHour, 1, "A 1-1.25, B 4.25-4.5, C 5.5-5.75"},
               {YcTimeUnit::ycHour, 6, "A 1-1.25, B 4.25-4.5, C 5.5-5.75"},
               {YcTimeUnit::ycDay, 2, "A 1-7, B 11-17, C 19-25"}};
  for (const auto& c : cases) {
    checkPlans({{"", records, c.plan}}, [&](Workshop& shop) {
      shop.scheduler.SetBaseTimeUnit(c.unit);
      shop.scheduler.SetBaseTimeUnitsPerStep(c.units);
    });
  }
}

// 23 percent of 13 are 2.99 and count as 3, so a load of 9 takes three days and not four. 12 and
// 13 percent of 8 are 0.96 and 1.04 and both count as 1. 31 percent of 13 are 4.03 and count as 4,
// which leaves exactly 9 of day 1 for B.
TEST(ResourcePlans, APercentageMayStandForAWholeLoad) {
  checkPlans({{"3 of 13", "machine M Curve=1:13; op A On=M Load=9 Most=23", "A 1-4"},
              {"one of 8, rounded down", "machine M Curve=1:8; op A On=M Load=3 Most=12", "A 1-4"},
              {"one of 8, rounded up", "machine M Curve=1:8; op A On=M Load=3 Most=13", "A 1-4"},
              {"4 of 13", "machine M Curve=1:13; op A On=M Load=8 Most=31; op B On=M Load=9",
               "A 1-3, B 1-2"}});
}

// The lag counts from the end of A, on the 2nd, to the start of B, on the 4th. A negative one lets
// B start before A ends: 4 - 1 = 3. Backward it is taken off the start of B, so A has to be done
// on the 6th, two days before the 8th.
TEST(ResourcePlans, LagsPassBetweenTheEndOfOneTaskAndTheStartOfTheOther) {
  for (const bool fillsSteps : {true, false}) {
    const auto prepare = [&](Workshop& shop) {
      shop.scheduler.SetFullUsageOfPlanningUnitsEnabled(fillsSteps);
    };
    checkPlans({{"a lag", "op A On=M Load=1; op B On=N Load=1; link A B Lag=2", "A 1-2, B 4-5"},
                {"a lead", "op A On=M Load=3; op B On=N Load=1; link A B Lag=-1", "A 1-4, B 3-4"}},
               prepare);
    checkPlans(
        {{"a lag backward", "op A On=M Load=2 Due=11; op B On=N Load=3 Due=11; link A B Lag=2",
          "A 4-6, B 8-11"}},
        [&](Workshop& shop) {
          prepare(shop);
          planBackward(shop);
        });
  }
}

// The plans are those that the undivided tasks would get: the setting may lose neither the order
// inside a task nor overlaps and rests, and may not count an oplink twice that joins neighbours
// anyway.
TEST(ResourcePlans, EachOperationCanBeATaskOfItsOwn) {
  const auto split = [](Workshop& shop) {
    shop.scheduler.SetInternalParam(kOneTaskPerOperation, 1);
  };
  const char* const three =
      "op A Task=T On=L Load=1 Due=11; op B Task=T On=M Load=2; op C Task=T On=N Load=1";
  checkPlans(
      {{"chained", three, "A 1-2, B 2-4, C 4-5"},
       {"by sequence", "op A Task=T On=M Load=2 Sequence=2; op B Task=T On=N Load=1 Sequence=1",
        "A 2-4, B 1-2"},
       {"beside a link of its own",
        "op A Task=T On=L Load=1; op B Task=T On=M Load=2; op C Task=T On=N Load=1; oplink A B",
        "A 1-2, B 2-4, C 4-5"},
       {"into the middle of another",
        "op A Task=T On=L Load=1; op B Task=T On=M Load=1; op C On=N Load=3; oplink C B",
        "A 1-2, B 4-5, C 1-4"},
       {"overlapping", "op A Task=T On=M Load=1 Quantity=4; op B Task=T On=N Load=1 Overlap=1",
        "A 1-5, B 2-6"},
       {"with a supplement", "op A Task=T On=M Load=1 Rest=2; op B Task=T On=N Load=1",
        "A 1-2, B 4-5"}},
      split);
  // split has to be set in this prepare as well, as each workshop starts with the default
  // settings.
  checkPlans({{"backward", three, "A 7-8, B 8-10, C 10-11"}}, [&](Workshop& shop) {
    split(shop);
    planBackward(shop);
  });
  // The circle is found while planning and thrown as an exception, not returned as false. Its text
  // names the tasks of the records, T and D, and not the ones that the split made of A, B and C.
  Workshop circle(std::string(three) + "; op D On=M Load=1; link T D; link D T");
  split(circle);
  EXPECT_EQ(support::messageOf<YcResourceSchedulingCyclicStructureException>(
                [&] { circle.scheduler.Process(); }),
            "Data are cyclic! (T,D)");
}

// Amiss doesn't always mean unplanned. A bad assignment is passed over, and A is planned with the
// one that is left. Without a task, an assignment or items there is nothing to plan, which gives
// 1000. Where the dates or the capacity leave no place, it is 1001. Dates outside the window are
// cut to it with a warning, as Release=-5 and Due=50 show. An operation may just fit before its
// due date and still bring warning 18, but not in the first step of the window.
TEST(ResourcePlans, WarnsOfWhatIsAmiss) {
  checkPlans({
      {"no assignments", "op A", "A 1000", "0"},
      {"lost assignments", "op A On=? Load=1; needs X M; needs A M", "A 1-2", "2@1 4@2"},
      {"empty assignments", "op A On=M Load=1; needs A M Machines=; needs A M Operation=", "A 1-2",
       "1@2 3@3"},
      {"an empty task", "op A Task= On=M Load=1", "A 1000", "6@A"},
      {"two timing resources", "op A On=M Load=1; needs A N", "A 1-2", "5@2"},
      {"no task", "op A Task=? On=M Load=1", "A 1000", "7@A"},
      {"no items", "op A On=M Load=1 Quantity=0", "A 1000", "8@A"},
      {"due too early", "op A On=M Load=1 Release=9 Due=5", "A 1001", "9@A"},
      {"due in its first step", "op A On=M Load=1 Release=4 Due=5", "A 4-5", "18@A"},
      {"due in the first step of all", "op A On=M Load=1 Due=2", "A 1-2"},
      {"released in the last", "op A On=M Load=1 Release=30", "A 30-31"},
      {"dates outside", "op A On=M Load=1 Release=-5 Due=50", "A 1-2", "16@A 17@A"},
      {"due at the start", "op A On=M Load=1 Due=1", "A 1001", "17@A"},
      {"no group", "machine M Group=?; op A On=M Load=1", "A 1-2", "10@M"},
      {"no histogram", "machine M Curve=; op A On=M Load=1", "A 1001", "21 11@M 13@M"},
      {"no capacity", "machine M Curve=1:0; op A On=M Load=1", "A 1001", "12@M"},
      {"no calendar", "machine M Calendar=X; op A On=M Load=1", "A 1-2", "22@M"},
      {"a lock before the release", "op A On=M Load=1 Release=9 Lock=5", "A 1001", "15@A"},
      {"too much overlap", "op A On=M Load=1 Overlap=2", "A 1-2", "19@A"},
      {"no number", "op A On=M Load=nan", "A 1-1", "24@A"},
      {"no amount", "material Oil; op A On=M Load=1; needs A Oil Amount=", "A 1-2", "23@2"},
      {"a crew is prepared once",
       "crew C Curve=1:0; op A On=M Load=1; op B On=M Load=1; needs A C; needs B C",
       "A 1001, B 1001", "12@C"},
  });
}

// Each operation without a place gets one line, in the order of the records, that names its own
// obstacle or the operation or task that it falls with. The date is the one up to which a place
// was sought. B, just in time with two days and due on the 7th, has to start on the 5th, so the
// message about A says "up to 05 Jun 25". In another case A ends on the 2nd and B, on the same
// machine, on the 7th; D needs three days and is due on the 8th, so there is no room between the
// two.
TEST(ResourcePlans, TellsWhatAPlannerCanChange) {
  const struct {
    const char* records;
    const char* reasons;
  } cases[] = {
      {"op A On=M Load=1 Quantity=-2", "A\": Its quantity is negative."},
      {"op A On=M Load=1 Prepare=-2", "A\": Its load is negative."},
      {"op A Task=T On=M Load=1 Prepare=-2; op B Task=T On=M Load=1",
       "A\": Its load is negative.\nMaindata \"B\": In its task, the load of \"A\" is negative."},
      {"op A On=M Load=1 Release=9 Lock=5", "A\": Its start is locked before its release."},
      {"op A On=M Load=1 Due=5 Lock=9", "A\": Its start is locked after its due date."},
      {"op A On=M Load=2 Way=2 Due=9; op B On=N Load=2 Way=2 Due=3; link A B",
       "B\": It waits for \"A\", which isn't done in time."},
      {"op A On=M Load=9 Way=2; op B On=N Load=2 Way=2 Due=7; op C On=L Load=1 Way=2; link A B; "
       "link C B",
       "A\": Its resource has no room for it up to 05 Jun 25.\n"
       "Maindata \"B\": It waits for \"A\", which isn't planned.\n"
       "Maindata \"C\": It is needed for \"B\", which isn't planned."},
      {"op A On=M Load=4 Way=2 Due=9; op B On=N Load=4 Way=2 Due=6; op C On=L Load=1 Way=2 Due=20; "
       "link A B; link B C; link A C",
       "B\": It waits for \"A\", which isn't done in time.\n"
       "Maindata \"C\": It waits for \"B\", which isn't planned."},
      {"op A On=M Load=9 Way=2; op B On=N Load=2 Way=2 Due=7; link A B; "
       "op C On=K Load=9 Way=2; op D On=L Load=2 Way=2 Due=7; link C D",
       "A\": Its resource has no room for it up to 05 Jun 25.\n"
       "Maindata \"B\": It waits for \"A\", which isn't planned.\n"
       "Maindata \"C\": Its resource has no room for it up to 05 Jun 25.\n"
       "Maindata \"D\": It waits for \"C\", which isn't planned."},
      {"op A On=M Load=1; op B On=M Load=5; op C On=N Load=1 Due=5; op D On=N Load=3 Due=8; "
       "link A C; link B C; link B D",
       "C\": It waits for \"B\", which isn't done in time.\n"
       "Maindata \"D\": It waits for \"B\" up to 07 Jun 25, and has no room between then "
       "and 08 Jun 25."},
      {"op A On=M Load=2; op B On=L Load=4; op C On=N Load=3 Due=9; link A C Lag=5; link B C",
       "C\": It waits for \"A\" up to 08 Jun 25, and has no room between then and 09 Jun 25."},
      {"op A On=M Load=4; op B On=N Load=3 Due=5 Way=2; link A B",
       "B\": It waits for \"A\", which isn't done in time."},
      {"op A On=M Load=3; op B On=L Load=4 Way=2; op C On=N Load=4 Due=5 Way=2; "
       "op D On=K Load=1 Way=2; link A C; link B C; link B D",
       "C\": It waits for \"A\" up to 04 Jun 25, and has no room between then and 05 Jun 25."},
      {"op A On=L Load=5 Way=2; op B On=M Load=3 Way=2; op C On=N Load=1 Due=6 Way=2; link A B; "
       "link B C",
       "A\": It is needed for \"B\", which isn't planned.\n"
       "Maindata \"B\": What it waits for takes too long.\n"
       "Maindata \"C\": It waits for \"B\", which isn't planned."},
      {"op A Task=T On=M Load=5; op B Task=T On=N Load=2 Lock=4; op C Task=T On=N Load=1",
       "A\": Its resource has no room for it up to the locked start of \"B\".\n"
       "Maindata \"B\": Its task has no room for \"A\".\n"
       "Maindata \"C\": Its task has no room for \"A\"."},
      {"op A On=M Load=5; op B On=N Load=2 Lock=4; link A B",
       "B\": Its start is locked before \"A\" is done, for which it waits."},
      {"op A Task=? On=M Load=1", "A\": It belongs to no task that exists."},
      {"crew Fitter Curve=1:0; crew Cook; op A On=M Load=1; needs A Cook Amount=1; "
       "needs A Fitter Amount=1",
       "A\": \"Fitter\", which it needs beside its resource, isn't free while that has room "
       "up to 01 Jul 25."},
      {"crew Cook Curve=1:0; op A On=M Load=1 Due=9; needs A Cook Amount=1",
       "A\": \"Cook\", which it needs beside its resource, isn't free while that has room "
       "up to 09 Jun 25."},
      {"material Glue Curve=1:2/2:0; op A On=M Load=1 Quantity=3; needs A Glue Amount=1",
       "A\": \"Glue\", which it needs beside its resource, isn't free while that has room "
       "up to 01 Jul 25."},
      {"op A Task=T On=? Load=1; op B Task=T On=M Load=1; op C On=M Load=1; link T C",
       "A\": It has no resource that could do it.\n"
       "Maindata \"B\": Its task has no resource for \"A\".\n"
       "Maindata \"C\": It waits for \"T\", which isn't planned."},
  };
  for (const auto& c : cases) {
    Workshop shop(c.records);
    EXPECT_FALSE(shop.scheduler.Process()) << c.records;
    // The tables leave out the start that all texts share.
    EXPECT_EQ(shop.reasons, "Maindata \"" + std::string(c.reasons));
  }
}

TEST(ResourcePlans, WarnsOfWhatTheResultsBring) {
  // The plan itself is complete. The warning is about the result curve, which is set to count the
  // bars of a layer and so can't take the loads of the plan.
  checkPlans({{"a curve that counts bars", "op A On=M Load=1", "A 1-2", "14@M"}},
             [](Workshop& shop) {
               const YcHistogram histogram = shop.chart.HistogramCollection().HistogramByName("M");
               histogram.CurveCollection().CurveByName("Load_M").SetSource(
                   YcCurveSource::ycCalculateFromLayer);
             });
  // The window has 71 days of 1440 minutes, that is 102240 steps, so a load of 100001 would find
  // room. It is refused for the number of its steps.
  checkPlans({{"too many steps", "op A On=M Load=100001", "A 1001", "25@A"}}, [](Workshop& shop) {
    shop.scheduler.SetBaseTimeUnit(YcTimeUnit::ycMinute);
    shop.scheduler.SetPlanningEndDate(june(72));
  });
}

TEST(ResourcePlans, WorkInProcessMayBeCountedInItems) {
  using Type = YcResourceSchedulingWorkInProcessType;
  // The same field means two things: with Done=3 of ten items, seven are left when it counts
  // completed ones, and three when it counts those that remain. More completed than there are
  // counts as all done, with a warning.
  checkPlans(
      {{"three are done", "op A On=M Load=1 Quantity=10 Done=3", "A 1-8"},
       {"more than all", "op A On=M Load=1 Quantity=2 Done=3", "A 1", "20@A"}},
      [](Workshop& shop) { shop.scheduler.SetWorkInProcessType(Type::ycResSchedWIPCompleted); });
  checkPlans(
      {{"three are left", "op A On=M Load=1 Quantity=10 Done=3", "A 1-4"}},
      [](Workshop& shop) { shop.scheduler.SetWorkInProcessType(Type::ycResSchedWIPRemaining); });
}

// Today is the 8th. Without progress or a lock, A hasn't begun.
TEST(ResourcePlans, ReplanningKeepsWhatHasHappened) {
  // Starts and ends of the operations in the order of the records. Work under way keeps its start,
  // and what is left runs from today: 40 percent of 10 leave 6 days, so A ends on the 14th, or
  // with half the speed after 12 days on the 20th. Percentages are rounded to whole loads: 33
  // percent of 3 are one day, which leaves two. Half a day that is left still fills a whole one.
  // Rest, After and Lag go on counting from the real end: an end on the 7th and After=3 let B
  // start on the 10th.
  const struct {
    const char* what;
    const char* records;
    const char* starts;
    const char* ends;
  } cases[] = {
      {"what is done, and has been due",
       "op A On=M Load=3 Done=100 Start=1 End=4 Due=4; op B On=M Load=2; link A B", "1 8", "4 10"},
      {"what is under way comes first",
       "op A On=M Load=10 Done=40 Start=4; op B On=M Load=1 "
       "Priority=9",
       "4 14", "14 15"},
      {"a lock before today", "op A On=M Load=3 Lock=5; op B On=M Load=1 Priority=9", "5 11",
       "11 12"},
      {"it waits for nobody, and may be late",
       "op A On=M Load=5; op B On=N Load=4 Done=25 Start=6 Due=9; link A B", "8 6", "13 11"},
      {"a third", "op A On=M Load=3 Done=33 Start=7", "7", "10"},
      {"two thirds", "op A On=M Load=3 Done=66 Start=7", "7", "9"},
      {"half a day is left", "op A On=M Load=1 Done=50 Start=7", "7", "9"},
      {"half of the first item", "op A On=M Load=4 Quantity=2 Done=25 Start=6", "6", "14"},
      {"drying goes on from the end of the work",
       "op A Task=T On=M Load=1 Done=100 Start=4 End=7 After=3; op B Task=T On=N Load=1", "4 10",
       "7 11"},
      {"an overlap of all items is none",
       "op A Task=T On=M Load=3 Done=100 Start=4 End=7 After=3; op B Task=T On=N Load=1 Overlap=1",
       "4 10", "7 11"},
      {"and so does the time between linked tasks",
       "op A On=M Load=1 Done=100 Start=4 End=7; op B On=N Load=1; link A B Lag=5", "4 12", "7 13"},
      {"on a slow machine", "machine M Efficiency=50; op A On=M Load=10 Done=40 Start=4", "4",
       "20"},
      {"most of the items, with the preparation",
       "op A On=M Prepare=5 Load=1 Quantity=5 Done=60 Start=4", "4", "12"},
      {"five of six days on a slow machine",
       "machine M Efficiency=50; op A On=M Load=3 Done=83 Start=3", "3", "9"},
      {"just in time, but no later than so long after work that is done",
       "op A Task=T On=M Load=4 Way=2 Due=25 Done=100 Start=4 End=8 MostRest=3; "
       "op B Task=T On=N Load=2",
       "4 10", "8 12"},
      {"as soon as possible where that has passed",
       "op A Task=T On=M Load=1 Way=2 Due=25 Done=100 Start=2 End=3 MostRest=1; "
       "op B Task=T On=N Load=2",
       "2 8", "3 10"},
      {"on a machine that nobody else uses while the crew has days off",
       "crew C Curve=1:1/8:0/10:1; op A On=M Load=3 Lock=6; needs A C Amount=3; op B On=M Load=2",
       "6 13", "13 15"},
      {"sooner than planned, though the crew is away today",
       "crew C Curve=1:1/8:0/10:1; op A On=M Load=4 Done=25 Start=12; needs A C Amount=4", "8",
       "13"},
      {"others start today", "op A On=M Load=1 Release=2", "8", "9"},
  };
  for (const auto& c : cases) {
    Workshop shop(c.records);
    shop.use("Done");
    shop.use("TaskStart");
    shop.scheduler.SetPlanningStartDate(june(8));
    // The second run reads the dates that the first has written. They have to lead to the same
    // plan, or it would drift with each run.
    for (int run = 0; run < 2; ++run) {
      EXPECT_TRUE(shop.scheduler.Process()) << c.what;
      EXPECT_EQ(shop.column("Start"), c.starts) << c.what;
      EXPECT_EQ(shop.column("End"), c.ends) << c.what;
    }
  }
}

// A was done before the window began, and B is planned from today on. The task has to span both,
// from the 1st to the 10th, and not only what this run has planned.
TEST(ResourcePlans, ATaskLastsFromItsFirstOperationToItsLast) {
  Workshop shop("op A Task=T On=M Load=3 Done=100 Start=1 End=4; op B Task=T On=N Load=2");
  for (const char* const field : {"Done", "TaskStart", "TaskEnd"}) shop.use(field);
  shop.scheduler.SetPlanningStartDate(june(8));
  ASSERT_TRUE(shop.scheduler.Process());
  EXPECT_EQ(shop.column("Start") + " to " + shop.column("End"), "1 8 to 4 10");
  EXPECT_EQ(shop.column("TaskStart") + " to " + shop.column("TaskEnd"), "1 to 10");
}

// Today is the 8th in all cases. Once an order has begun, it isn't given up: its route is kept,
// and what follows may be late, where a new order would be refused.
TEST(ResourcePlans, AnOrderThatHasBegunGoesOnWhereItHasBegun) {
  // On its route, B has half of 4 left and ends on the 10th, so C gets 10-11 and route y is out.
  // In the second case B goes on until the 13th without waiting for A, which stands before it with
  // no progress. A is planned from today, and only C waits for B. While M is out until the 11th, B
  // goes on with its last two days, and the urgent C has to wait behind it. A locked start is no
  // exception: with A busy until the 10th, C can't start on the 9th.
  checkPlans({{"on its route",
               "op A Task=T On=M Load=4 Route=y; op B Task=T On=N Load=4 Done=50 Start=6 Route=x; "
               "op C Task=T On=L Load=1 Route=x",
               "A 1, B 6-10, C 10-11"},
              {"without the work before it, which nobody has reported, nor does that wait",
               "op A Task=T On=M Load=3; op B Task=T On=N Load=10 Done=50 Start=3; "
               "op C Task=T On=L Load=1",
               "A 8-11, B 3-13, C 13-14"},
              {"with what overlaps with it, but only where the route has such work",
               "machine N Curve=1:0; op A Task=T On=M Load=6 Done=50 Start=6; "
               "op B Task=T On=N Load=1 Overlap=-1 Route=x; op C Task=T On=L Load=1 Route=y",
               "A 6-11, B 1, C 11-12", "12@N"},
              {"also while another machine of the order is being repaired",
               "machine M Curve=1:0/11:1; op A Task=T On=M Load=4 Done=50 Start=6; "
               "op B Task=T On=N Load=4 Done=50 Start=6; op C On=N Load=2 Priority=9",
               "A 6-13, B 6-10, C 10-12"},
              {"late, if it must be",
               "op A Task=T On=M Load=4 Done=50 Start=6 Due=11; op B Task=T On=N Load=3",
               "A 6-10, B 10-13"},
              {"late, on whoever is done with it first",
               "machine M1 Group=G; machine M2 Group=G; op X On=M1 Load=15 Priority=9; "
               "op A Task=T On=M Load=4 Done=50 Start=6 Due=11; op B Task=T On=G Load=3",
               "X 8-23, A 6-10, B 10-13"},
              {"late, and not held up by what waits for it just in time",
               "op A Task=T On=M Load=2 Done=100 Way=2 Due=7; op B Task=T On=N Load=3; "
               "op C On=L Load=1 Way=2 Due=10; link T C",
               "A 1, B 8-11, C 1001", "17@T"},
              {"also when it isn't late yet",
               "op A Task=T On=M Load=2 Done=100 Way=2 Due=10; op B Task=T On=N Load=3; "
               "op C On=L Load=1 Way=2 Due=10; link T C",
               "A 1, B 8-11, C 1000"},
              {"and a locked start waits for it, also behind work that overlaps with it",
               "op A Task=T On=M Load=4 Done=50 Start=6; op B Task=T On=N Load=1 Overlap=-1; "
               "op C Task=T On=L Load=2 Lock=9",
               "A 6-10, B 1001, C 1001"},
              {"with what nobody can do",
               "op A Task=T On=M Load=4 Done=50 Start=6; op B Task=T On=? Load=3", "A 6-10, B 1000",
               "2@2"}},
             [](Workshop& shop) { shop.scheduler.SetPlanningStartDate(june(8)); });
}

// Twenty orders of up to four operations, with all that makes one wait.
std::string randomOrders(std::mt19937& random) {
  // All choices come from the one generator that the test has seeded. Another call in here changes
  // the orders of every seed.
  const auto pick = [&](int count) { return static_cast<int>(random() % count); };
  const char* const machines[] = {"M0", "M1", "M2", "M3", "G"};
  std::string records = "machine G0 Group=G Calendar=Weekdays; machine G1 Group=G;";
  for (int machine = 0; machine < 4; ++machine) {
    records += "machine M" + std::to_string(machine);
    records += pick(2) == 0 ? ";" : " Calendar=Weekdays;";
  }
  for (int order = 0; order < 20; ++order) {
    const std::string id = "T" + std::to_string(order);
    // Whatever stands in this text goes to each operation of the order, so they share priority,
    // direction, due date and release.
    std::string task = " Task=" + id + " Priority=" + std::to_string(pick(4));
    // One order in four is just in time, due between day 100 and day 139. The others go forward
    // from the start of the window.
    if (pick(4) == 0) task += " Way=2 Due=" + std::to_string(100 + pick(40));
    if (pick(3) == 0) task += " Release=" + std::to_string(1 + pick(15));
    for (int operation = 0, count = 1 + pick(4); operation < count; ++operation) {
      records += "op " + id + std::to_string(operation) + task + " On=" + machines[pick(5)] +
                 " Load=" + std::to_string(1 + pick(6)) + " Before=" + std::to_string(pick(3)) +
                 " After=" + std::to_string(pick(3)) + " Prepare=" + std::to_string(pick(3)) +
                 " Post=" + std::to_string(pick(3)) + " Rest=" + std::to_string(pick(2)) + ";";
    }
    // Links come only from orders with a lower number, so they can't form a circle.
    if (order > 0 && pick(2) == 0) {
      records += "link T" + std::to_string(pick(order)) + " " + id +
                 " Lag=" + std::to_string(pick(4)) + ";";
    }
  }
  return records;
}

// The first and the last day of each operation that is planned, with its preparation.
std::map<std::string, std::pair<long, long>> plannedDays(const Workshop& shop) {
  std::map<std::string, std::pair<long, long>> days;
  for (const YcDataRecord& operation : shop.records("Maindata")) {
    const auto dayOf = [&](const char* field) {
      const FieldValue date = operation.DataField(shop.indexOf(field));
      // Counted from june(0), so that 1 June is day 1, as in the plans.
      return (std::get<DateTime>(date) - june(0)) / std::chrono::days(1);
    };
    // This has to come before the dates are read. An operation without a place may have dates too,
    // those where it was tried, and they don't belong to the plan.
    if (std::get<int>(operation.DataField(shop.indexOf("Status"))) >= 1000) continue;
    days[operation.ID()] = {dayOf("PrepareStart"), dayOf("End")};
  }
  return days;
}

// All that has begun by then is done as far as it was planned.
void workUntil(Workshop& shop, int today) {
  for (const auto& [id, days] : plannedDays(shop)) {
    // What starts today hasn't begun yet. On day 1 this skips everything, so the first round plans
    // again without any news.
    if (days.first >= today) continue;
    const YcDataRecord operation = shop.records("Maindata").DataRecordByID(id);
    const auto textIn = [&](const char* field) {
      return std::get<std::string>(operation.DataField(shop.indexOf(field)));
    };
    // Progress counts over preparation, items and postprocessing together, since the work uses one
    // unit of load a day for all of them.
    const double load = std::get<double>(operation.DataField(shop.indexOf("Prepare"))) +
                        std::stod(textIn("Load")) + std::stod(textIn("Post"));
    const YcDataRecord machine = shop.records("Machines").DataRecordByID(textIn("Team"));
    const FieldValue calendar = machine.DataField(shop.indexOf("Calendar"));
    const bool restsAtWeekends = calendar == FieldValue("Weekdays");
    int worked = 0;
    // 1 June 2025 is a Sunday, so 1 and 0 as the remainder are Sunday and Saturday. A load of 4
    // that starts on Thursday the 5th on a machine with weekdays has worked two days by the 9th,
    // which is 50 percent.
    for (long day = days.first; day < today; ++day) worked += !restsAtWeekends || day % 7 > 1;
    // The percentage is cut to a whole number: two of six days give 33. The limit is needed as the
    // days are counted up to today, also beyond the end of the work.
    const int percent = std::min(static_cast<int>(100 * worked / load), 100);
    operation.SetDataField(shop.indexOf("Done"), percent);
    operation.Update();
  }
}

// Every fifth operation has to start where it is planned, or up to so many days later.
void lockSome(Workshop& shop, std::mt19937& random, int mostDays) {
  for (const YcDataRecord& operation : shop.records("Maindata")) {
    // Both numbers are drawn for each operation, also for those that are skipped, so the choice of
    // later ones doesn't hang on the status of earlier ones. With mostDays 0 the remainder is 0,
    // and the lock lies exactly where the work is planned.
    const std::chrono::days later(random() % (mostDays + 1));
    const bool isPlanned = operation.DataField(shop.indexOf("Status")) == FieldValue(0);
    if (random() % 5 != 0 || !isPlanned) continue;
    const FieldValue start = operation.DataField(shop.indexOf("PrepareStart"));
    operation.SetDataField(shop.indexOf("Lock"), std::get<DateTime>(start) + later);
    operation.Update();
  }
}

// Plans random orders, then lets ten days pass on which everything goes as planned, with a new run
// each morning. Each run has to find the same days again. This covers rounding of the progress,
// work under way, locks and the choice of machines in one.
TEST(ResourcePlans, APlanWithoutNewsStaysTheSame) {
  // Without the variable the seeds 1 to 30 run. With PLANS=500 it would be 1 to 500. The seed in
  // the message of a failure is enough to build the same orders again.
  const char* const last = std::getenv("PLANS");  // the last seed of a long run
  for (unsigned seed = 1; seed <= (last ? std::stoul(last) : 30); ++seed) {
    std::mt19937 random(seed);
    Workshop shop(randomOrders(random));
    for (const char* const field : {"Done", "PrepareStart", "Lock", "Team"}) shop.use(field);
    shop.scheduler.SetResourceSelectionStrategy(
        YcResourceSchedulingResourceSelectionStrategy::ycResSchedRSFirstAvailable);
    shop.scheduler.SetPlanningEndDate(june(200));
    shop.scheduler.SetPlanningStartDate(june(1));
    shop.scheduler.Process();
    // A third of the seeds gets locks up to five days later than planned. These do change the
    // plan, so it is made again before it is taken as the one to keep.
    if (seed % 3 == 1) lockSome(shop, random, 5);
    if (seed % 3 == 1) shop.scheduler.Process();
    const auto days = plannedDays(shop);
    if (seed % 3 == 2) lockSome(shop, random, 0);  // that changes nothing
    for (int today = 1; today <= 10; ++today) {
      // This has to come before the new run, as the progress is worked out from the dates of the
      // last one.
      workUntil(shop, today);
      shop.scheduler.SetPlanningStartDate(june(today));
      shop.scheduler.Process();
      ASSERT_EQ(plannedDays(shop), days) << seed << ", day " << today;
    }
  }
}

// The operation A was given to M2 while X had M1, and has to stay there once it has begun, also
// when the scheduler can tell this only in one of three ways.
TEST(ResourcePlans, WhoHasBegunGoesOn) {
  const struct {
    // Names what is left to tell the machine by. The function beside it takes the other traces
    // away after the first run.
    const char* knownBy;
    void (*forget)(const Workshop&);
  } cases[] = {
      {"the mark of its assignment", [](const Workshop&) {}},
      {"the place of its assignment",
       [](const Workshop& shop) { shop.scheduler.SetAssignmentIsResultFieldIndex(-1); }},
      {"its own record", [](const Workshop& shop) { shop.records("Assignments").Remove({"3"}); }},
  };
  for (const auto& [knownBy, forget] : cases) {
    Workshop shop("machine M1 Group=G; machine M2 Group=G; op X On=M1 Load=4; op A On=G Load=10");
    for (const char* const field : {"Done", "Team"}) shop.use(field);
    shop.scheduler.SetResourceSelectionStrategy(
        YcResourceSchedulingResourceSelectionStrategy::ycResSchedRSLeastLoaded);
    ASSERT_TRUE(shop.scheduler.Process());
    const std::string assigned = shop.column("Machines") + shop.column("IsVisible");
    // Two columns in one text without a space between them: the machines "M1 - M2" and the
    // visibility "1 0 1". The second assignment names the group and is hidden, and the third is
    // the result that names M2.
    ASSERT_EQ(assigned, "M1 - M21 0 1");
    forget(shop);
    const YcDataRecord work = shop.records("Maindata").DataRecordByID("A");
    for (const int done : {40, 100}) {
      work.SetDataField(shop.indexOf("Done"), done);
      work.Update();
      shop.scheduler.SetPlanningStartDate(june(8));
      ASSERT_TRUE(shop.scheduler.Process());
      EXPECT_EQ(shop.column("Machines") + shop.column("IsVisible"), assigned) << knownBy << done;
    }
    // X hasn't begun and moves to 8-12. A was planned until the 11th but is reported done on the
    // 8th, which becomes its end.
    EXPECT_EQ(shop.column("End"), "12 8") << knownBy;  // it was done sooner than planned
  }
}

// Without the field that marks results, the scheduler can't tell its own assignments from those of
// the user. So it may hide an old result but not remove it.
TEST(ResourcePlans, UnmarkedAssignmentsOfAnEarlierRunAreHiddenButNotDeleted) {
  Workshop shop(
      "machine M1 Group=G; machine M2 Group=G; op A On=G Load=2; op B On=M2 Load=2; needs B G");
  shop.scheduler.SetAssignmentIsResultFieldIndex(-1);
  for (const char* const load : {"2", "99"}) {
    const YcDataRecord first = shop.records("Maindata").DataRecordByID("A");
    first.SetDataField(shop.indexOf("Load"), load);
    first.Update();
    shop.scheduler.Process();
    const bool isPlanned = load == std::string("2");
    EXPECT_EQ(shop.plan(), isPlanned ? "A 1-3, B 1-3" : "A 1001, B 1-3");
    // The fourth assignment is the result that the first run added for A. It is there after both
    // runs, neither doubled nor deleted.
    EXPECT_EQ(shop.column("Machines"), "- M2 - M1");
    // With A planned, its group is hidden and the result is in view. Without a place it is the
    // other way round. The assignments of B stay in view in both runs.
    EXPECT_EQ(shop.column("IsVisible"), isPlanned ? "0 1 1 1" : "1 1 1 0");
  }
}

// The first member of the group would leave the whole order too little time, but not what is left.
TEST(ResourcePlans, WhatFoundRoomOnAnotherMachineStaysThere) {
  // On M1, A and B would follow X at 10-13 and 13-16, past the due date on the 15th, so the first
  // run takes M2. On the 2nd only two days of A are left, which would fit behind X at 10-12, with
  // B at 12-15. The new run must not go back to M1 for that.
  Workshop shop(
      "machine M1 Group=G; machine M2 Group=G; op X On=M1 Load=9 Priority=9; "
      "op A Task=T On=G Load=3 Due=15; op B Task=T On=G Load=3");
  shop.use("Done");
  ASSERT_TRUE(shop.scheduler.Process());
  ASSERT_EQ(shop.plan(), "X 1-10, A 1-4, B 4-7");
  for (const auto& [id, done] : {std::pair("X", 11), {"A", 33}}) {
    const YcDataRecord work = shop.records("Maindata").DataRecordByID(id);
    work.SetDataField(shop.indexOf("Done"), done);
    work.Update();
  }
  shop.scheduler.SetPlanningStartDate(june(2));
  ASSERT_TRUE(shop.scheduler.Process());
  EXPECT_EQ(shop.plan(), "X 1-10, A 1-4, B 4-7");
}

// On M1 the latest place for A would be 2-6, before X. M2 has room up to the due date. Backward,
// the first available machine is the one that allows the latest start, so A gets 8-12.
TEST(ResourcePlans, JustInTimeTheFirstAvailableCanStartLast) {
  checkPlans({{"though another one would be free today",
               "machine M1 Group=G; machine M2 Group=G; op X On=M1 Load=6 Way=2 Due=12 Priority=2; "
               "op A On=G Load=4 Way=2 Due=12",
               "X 6-12, A 8-12"}},
             [](Workshop& shop) {
               shop.scheduler.SetResourceSelectionStrategy(
                   YcResourceSchedulingResourceSelectionStrategy::ycResSchedRSFirstAvailable);
             });
}

// Only M1 has capacity at 25-28, from the 16th on. Before that the machines take turns: M1 is free
// on the 1st and the 4th, M2 on the 9th. Which one is free today must not matter for work that
// starts just in time.
TEST(ResourcePlans, WhoIsToDoItJustInTimeStays) {
  Workshop shop(
      "machine M1 Group=G Curve=1:1/6:0/16:1; machine M2 Group=G Curve=5:1/12:0; "
      "op A On=G Load=3 Way=2 Due=28");
  shop.scheduler.SetResourceSelectionStrategy(
      YcResourceSchedulingResourceSelectionStrategy::ycResSchedRSFirstAvailable);
  for (const int today : {1, 4, 9}) {
    shop.scheduler.SetPlanningStartDate(june(today));
    ASSERT_TRUE(shop.scheduler.Process());
    EXPECT_EQ(shop.plan(), "A 25-28") << today;
  }
}

// A goes to M2, since X holds M1 until the 10th.
TEST(ResourcePlans, WorkLeavesItsMachineOnlyForOneThatIsDoneSooner) {
  Workshop shop(
      "machine M1 Group=G; machine M2 Group=G; op X On=M1 Load=9 Priority=9; op A On=G Load=3");
  for (const char* const field : {"Done", "Team"}) shop.use(field);
  shop.scheduler.SetResourceSelectionStrategy(
      YcResourceSchedulingResourceSelectionStrategy::ycResSchedRSFirstAvailable);
  shop.scheduler.SetPlanningStartDate(june(1));
  // When X is done, A could run on M1 as well, but it would end on the same day as on M2. That is
  // no reason to move it.
  for (const int done : {0, 100}) {  // M1 is free then, too
    const YcDataRecord other = shop.records("Maindata").DataRecordByID("X");
    other.SetDataField(shop.indexOf("Done"), done);
    other.Update();
    ASSERT_TRUE(shop.scheduler.Process());
    EXPECT_EQ(shop.column("Team"), "M1 M2") << done;
  }
}

// First A takes 1-10 and dries until the 16th. Reported done on the 4th, it dries for six days
// from there, so B starts on the 10th and C on the 11th.
TEST(ResourcePlans, WhatWaitsForWorkThatIsDoneEarlyWaitsFromThatDayOn) {
  Workshop shop(
      "op A Task=T On=M Load=9 After=6; op B Task=T On=N Load=1; op C On=L Load=1; link T C");
  for (const char* const field : {"Done", "PostEnd"}) shop.use(field);
  ASSERT_TRUE(shop.scheduler.Process());
  ASSERT_EQ(shop.column("Start"), "1 16 17");
  const YcDataRecord first = shop.records("Maindata").DataRecordByID("A");
  first.SetDataField(shop.indexOf("Done"), 100);
  first.Update();
  // The end of A is set on the first of these days. The later runs have to keep it at the 4th; if
  // it moved along with today, B and C would be put off each time.
  for (const int today : {4, 5, 9}) {
    shop.scheduler.SetPlanningStartDate(june(today));
    ASSERT_TRUE(shop.scheduler.Process());
    EXPECT_EQ(shop.column("Start"), "1 10 11") << today;
    EXPECT_EQ(shop.column("End"), "4 11 12") << today;
  }
}

// From the 8th on, A ends on the 10th, six days behind its due date on the 4th. A tolerance of 6
// just covers that, one of 5 doesn't.
TEST(ResourcePlans, WhatIsOverdueMayStillBeTolerated) {
  for (const int tolerance : {5, 6}) {
    Workshop shop("op A On=M Load=2 Due=4");
    shop.scheduler.SetPlanningStartDate(june(8));
    shop.scheduler.SetToleranceTimeOnASAPDueDates(tolerance);
    EXPECT_EQ(shop.scheduler.Process(), tolerance == 6);
  }
}

// An operation with Lock is an appointment. It gets its time before more urgent work, and so does
// what has to be done for it by then, as far as there is no time to spare. The rest of its order
// waits for its usual turn. An appointment that can't be kept is refused together with what
// depends on it, and it isn't moved.
TEST(ResourcePlans, AppointmentsComeBeforeWhatIsUrgent) {
  // In the first case the urgent B would need 1-5, but A holds 3-6, so B follows at 6-10. In "only
  // in time" B starts on the 3rd and A takes two days, so A needs 1-3 and the urgent C has to
  // wait. In "the rest of their order" the lock on the 9th leaves time enough, so X goes first and
  // A follows at 5-7. Where the order goes backward, A stands right before the appointment, at
  // 7-9.
  checkPlans({{"one", "op A On=M Load=3 Lock=3; op B On=M Load=4 Priority=9", "A 3-6, B 6-10"},
              {"one that waits for others",
               "op A On=M Load=1; op B On=N Load=1 Lock=5; op C On=N Load=6 Priority=9; link A B",
               "A 1-2, B 5-6, C 6-12"},
              {"one that is only in time before others",
               "op A Task=T On=M Load=2; op B Task=T On=N Load=2 Lock=3; op C On=M Load=3 "
               "Priority=9",
               "A 1-3, B 3-5, C 3-6"},
              {"new work overtakes nothing for which it waits",
               "op A On=M Load=1 Lock=1; op B On=M Load=3; op C On=N Load=1; link B C",
               "A 1-2, B 2-5, C 5-6"},
              {"nor what it has to follow soon",
               "op A Task=T On=M Load=2 Lock=5 MostRest=2 Way=2 Due=20; op B Task=T On=N Load=1",
               "A 5-7, B 8-9"},
              {"the rest of their order has its usual turn",
               "op X On=M Load=4; op A Task=T On=M Load=2; op B Task=T On=N Load=2 Lock=9; "
               "op C Task=T On=M Load=1; op Y On=N Load=9",
               "X 1-5, A 5-7, B 9-11, C 11-12, Y 11-20"},
              {"and waits for the start of an operation with which it may start",
               "op A Task=T On=M Load=2; op B Task=T On=N Load=2 Lock=9; "
               "op C Task=T On=L Load=1 Overlap=-1",
               "A 1-3, B 9-11, C 9-10"},
              {"also when that finds no room",
               "op A Task=T On=M Load=2 Lock=3 Due=9; op B Task=T On=N Load=5", "A 3-5, B 1001"},
              {"one that is planned for the first time, with others that are as new",
               "op A On=M Load=1 Way=2 Priority=1; op B On=M Load=3 Way=2 Priority=1 Lock=13; "
               "op C On=M Load=2 Way=2 Priority=2 Due=26; link B C; link A C; "
               "op D On=N Load=4 Way=2 Priority=2 Due=12; link C D",
               "A 23-24, B 13-16, C 24-26, D 1000"},
              {"one that leaves no time for what leads to it, with all that waits for it",
               "op A On=M Load=3 Way=2; op B On=N Load=1 Way=2; op C On=M Load=0 Way=2 Lock=3; "
               "op D On=K Load=0 Way=2; op E On=L Load=1 Way=2; link A B; link A C; link B D; "
               "link C D; link D E",
               "A 1001, B 1000, C 1000, D 1000, E 1000"},
              {"one before the end of an order whose last operation ends first",
               "op A Task=T On=M Load=5 Way=2 Due=20 Lock=2; "
               "op B Task=T On=N Load=1 Overlap=-1; op C On=K Load=1 Lock=4; link T C",
               "A 2-7, B 19-20, C 1001"},
              {"just in time",
               "op A Task=T On=M Load=2 Way=2 Due=20; op B Task=T On=N Load=2 Lock=9; "
               "op C Task=T On=M Load=1",
               "A 7-9, B 9-11, C 19-20"},
              {"what leads to it keeps its time, also where that of its preparation isn't known",
               "op A On=M Load=3 Prepare=2 Start=3 End=6; op B On=N Load=1 Lock=9; link A B",
               "A 3-6, B 9-10"},
              {"on another machine of the group, where the first is taken",
               "machine M1 Group=G; machine M2 Group=G; op A On=M1 Load=9 Lock=1; "
               "op B On=G Load=2 Lock=4",
               "A 1-10, B 4-6"}});
  // Today is the 8th. A lock before today counts as work under way, but not if the last run had
  // refused it, nor if it still waits for work that isn't done, in its own order or another. Then
  // it is lost, with warning 15, and what leads to it has no right to go first: C takes 8-12 and A
  // follows. Where it overlaps with work under way it could have begun, so C goes on from the 7th
  // to the 10th.
  checkPlans({{"none that was missed has begun",
               "op A On=M Load=3 Lock=5 Status=1001; op B On=M Load=1", "A 1001, B 8-9", "15@A"},
              {"nor has one that waits for another order",
               "op A On=M Load=4 Done=50 Start=3; op B On=N Load=2 Lock=7; link A B",
               "A 3-10, B 1001", "15@B"},
              {"nor has one that waits for an operation of another order",
               "op A On=M Load=4 Done=50 Start=3; op B On=N Load=2 Lock=7; oplink A B",
               "A 3-10, B 1001", "15@B"},
              {"unless that one overlaps with work under way",
               "op A On=M Load=5; op B Task=T On=N Load=5 Lock=6 Start=6; "
               "op C Task=T On=K Load=2 Lock=7 Start=7 Overlap=-1; oplink A C",
               "A 8-13, B 6-13, C 7-10"},
              {"and what leads to it holds up nobody",
               "op A On=M Load=3 Start=9 End=12; op B On=N Load=2 Lock=5 Status=1001; link A B; "
               "op C On=M Load=4 Priority=5 Start=5 End=9",
               "A 12-15, B 1001, C 8-12", "15@B"},
              {"nor has one on a route that wasn't taken",
               "op A Task=T On=M Load=3 Lock=5 Route=y Status=1; op B Task=T On=N Load=2 Route=x",
               "A 1, B 8-10", "15@A"},
              {"nor has one whose order wasn't ready for it",
               "op A Task=T On=M Load=4 Done=50 Start=3; op B Task=T On=N Load=2 Lock=7",
               "A 3-10, B 1001", "15@B"},
              {"but what was planned for one goes on to wait for that",
               "op A On=M Load=2 Prepare=2 Before=2 Lock=9 Start=11 End=13", "A 11-13"}},
             [](Workshop& shop) { shop.scheduler.SetPlanningStartDate(june(8)); });
}

// C takes two days on the machine of A. With B locked on the 9th, C can go first, as A at 3-8 is
// still in time. With the lock on the 7th, A would be late, so it keeps 1-6 and C gets 6-8.
TEST(ResourcePlans, UrgentWorkComesFirstWhereAnAppointmentHasTime) {
  for (const auto& [lock, plan] :
       {std::pair("9", "A 3-8, B 9-11, C 1-3, D 1"), {"7", "A 1-6, B 7-9, C 6-8, D 1"}}) {
    Workshop shop(std::string("op A Task=T On=M Load=5; op B Task=T On=N Load=2 Lock=") + lock);
    shop.scheduler.SetPlanningStartDate(june(1));
    ASSERT_TRUE(shop.scheduler.Process());
    // The urgent work arrives when a plan exists already. D is done, so in spite of its higher
    // priority it takes no time from the others.
    shop.add("op C On=M Load=2 Priority=9; op D On=M Load=1 Priority=10 Done=100");
    for (int run = 0; run < 2; ++run) {
      EXPECT_TRUE(shop.scheduler.Process());
      EXPECT_EQ(shop.plan(), plan);
    }
  }
}

// A needs all five days before the lock on the 6th, so E has to wait although it is urgent. C has
// until the 20th, so F may push it from the 1st to the 3rd.
TEST(ResourcePlans, UrgentWorkWaitsOnlyForAppointmentsThatItWouldHarm) {
  Workshop shop(
      "op A Task=T On=M Load=5; op B Task=T On=L Load=2 Lock=6; "
      "op C Task=U On=N Load=3; op D Task=U On=K Load=2 Lock=20");
  ASSERT_TRUE(shop.scheduler.Process());
  shop.add("op E On=M Load=2 Priority=9; op F On=N Load=2 Priority=9");
  EXPECT_TRUE(shop.scheduler.Process());
  EXPECT_EQ(shop.plan(), "A 1-6, B 6-8, C 3-6, D 20-22, E 6-8, F 1-3");
}

// The urgent C takes the machine for nine days, and A, due on the 5th, finds no room there. B has
// its lock and a free machine of its own, but without A it can't take place. The second case has
// one more task in between, so the loss has to pass through W.
TEST(ResourcePlans, AnAppointmentIsLostWithWhatItWaitsFor) {
  for (const auto& [records, plan] :
       {std::pair("op A On=M Load=2 Way=2 Due=5; op B On=N Load=1 Lock=9; link A B",
                  "A 1001, B 1000, C 1-10"),
        {"op A On=M Load=2 Due=5; op W On=L Load=2 Way=2 Due=7; op B On=N Load=1 Lock=9; "
         "link A W; link W B",
         "A 1001, W 1000, B 1000, C 1-10"}}) {
    Workshop shop(records);
    ASSERT_TRUE(shop.scheduler.Process());
    shop.add("op C On=M Load=9 Priority=9");
    EXPECT_FALSE(shop.scheduler.Process());
    EXPECT_EQ(shop.plan(), plan);
  }
}

// The 7th and 8th are a weekend. A rest of two days from the 6th ends on the 8th, and B starts on
// the next working day, the 9th. Counted in working days the rest takes the 6th and the 9th, so B
// starts on the 10th.
TEST(ResourcePlans, SupplementsMayPassInWorkTimeOnly) {
  for (const bool inWorkTime : {false, true}) {
    checkPlans(
        {{"over a weekend", "op A Task=T On=M Load=1 Release=5 Rest=2; op B Task=T On=M Load=1",
          inWorkTime ? "A 5-6, B 10-11" : "A 5-6, B 9-10"}},
        [&](Workshop& shop) {
          const YcCalendarCollection calendars = shop.chart.CalendarCollection();
          calendars.SetActive(calendars.CalendarByName("Weekdays"));
          shop.scheduler.SetBaseCalendarUsageForSupplementTimes(inWorkTime);
        });
  }
}

// K and L have no work but stand before and between the machines that do, so a mistake in matching
// columns with machines would give someone else's capacity. K has no curve either, which brings no
// warning as long as nothing needs it.
TEST(ResourcePlans, UnusedResourcesMayKeepTheirColumns) {
  checkPlans({{"before and among the others",
               "machine K Curve=; machine M Group=G; machine L; machine N Group=G; "
               "op A On=N Load=2; op B On=M Load=1; op C On=N Load=1",
               "A 1-3, B 1-2, C 3-4"}},
             [](Workshop& shop) { shop.scheduler.SetInternalParam(kEliminateUnusedResources, 0); });
}

// With a load of 0 nothing is booked on N, so the machine has to come from the assignment of B and
// not from the bookings.
TEST(ResourcePlans, AnOperationWithoutLoadNamesItsOwnResource) {
  Workshop shop("op A On=M Load=1; op B On=N Load=0");
  shop.use("Team");
  ASSERT_TRUE(shop.scheduler.Process());
  EXPECT_EQ(shop.column("Team"), "M N");
}

TEST(ResourcePlans, AnEmptyPrefixLeavesAllCurvesAlone) {
  Workshop shop("op A On=M Load=1");
  shop.scheduler.SetResourceResultLoadCurveNamePrefix("");
  for (int run = 0; run < 2; ++run) EXPECT_TRUE(shop.scheduler.Process());
  // This is the curve with the capacity of the machine. It has to keep its single point, or the
  // second run would plan with the results of the first.
  EXPECT_EQ(shop.curve("M"), "1:1");
}

// Forward, A prepares on day 1, works at 2-4 and is finished with postprocessing on the 5th.
// Backward, the same phases end on the 11th. The duration counts only the work between start and
// end, so it is 2 both times. The load curve covers all four days.
TEST(ResourcePlans, TellsPhasesTurnsAndLoads) {
  for (const bool backward : {false, true}) {
    Workshop shop("op A On=M Prepare=1 Load=2 Post=1 Due=11; op B On=N Load=2 Priority=2 Due=11");
    if (backward) planBackward(shop);
    for (const char* const field :
         {"PrepareStart", "PostEnd", "Duration", "Team", "Turn", "TaskPrepareStart", "TaskStart",
          "TaskEnd", "TaskPostEnd", "TaskDuration"}) {
      shop.use(field);
    }
    ASSERT_TRUE(shop.scheduler.Process());
    // Each task has a single operation here, so the fields of the task have to equal those of the
    // operation.
    for (const std::string owner : {"", "Task"}) {
      EXPECT_EQ(shop.column(owner + "PrepareStart"), backward ? "7 9" : "1 1");
      EXPECT_EQ(shop.column(owner + "Start"), backward ? "8 9" : "2 1");
      EXPECT_EQ(shop.column(owner + "End"), backward ? "10 11" : "4 3");
      EXPECT_EQ(shop.column(owner + "PostEnd"), backward ? "11 11" : "5 3");
      EXPECT_EQ(shop.column(owner + "Duration"), "2 2");
    }
    EXPECT_EQ(shop.column("Team"), "M N");
    // B has the higher priority and is planned first, in turn 0. That holds in both directions.
    EXPECT_EQ(shop.column("Turn"), "1 0");
    EXPECT_EQ(shop.scheduler.ResultProcessingStepCount(), 2);
    EXPECT_EQ(shop.curve("Load_M"), backward ? "7:1 11:0" : "1:1 5:0");
  }
}

// Half of the load of 4 is left and runs from the 5th to the 7th. The task has to begin on the 2nd
// as well, although this run has planned nothing before the 5th.
TEST(ResourcePlans, ATaskBeginsWithItsWorkUnderWay) {
  Workshop shop("op A On=M Load=4 Done=50 Start=2 End=6");
  shop.scheduler.SetPlanningStartDate(june(5));
  shop.use("TaskPrepareStart");
  shop.use("TaskStart");
  ASSERT_TRUE(shop.scheduler.Process());
  EXPECT_EQ(shop.plan(), "A 2-7");
  EXPECT_EQ(shop.column("TaskPrepareStart"), "2");
  EXPECT_EQ(shop.column("TaskStart"), "2");
}

// M does a load of 8 in one day. The rest of two days isn't work and must not be divided by that
// speed: from the 2nd it lasts until the 4th. B has no rest, so its rest ends with the work.
TEST(ResourcePlans, SupplementsTakeTheirTimeOnFastResources) {
  Workshop shop("machine M Curve=1:8; op A Task=T On=M Load=8 Rest=2; op B Task=T On=M Load=8");
  shop.use("RestEnd");
  ASSERT_TRUE(shop.scheduler.Process());
  EXPECT_EQ(shop.plan(), "A 1-2, B 4-5");
  EXPECT_EQ(shop.column("RestEnd"), "4 5");
}

// M does three loads a day. A uses 3, 3 and 2 and so ends at two thirds of day 3. A rest of one
// day leaves B the last third of day 4 and two thirds of day 5. One day later C takes the last
// third of day 6 and all of days 7 and 8, 1 + 3 + 3 = 7. The curve has to show each of these
// parts.
TEST(ResourcePlans, NoLoadIsLostBetweenThirdsOfSteps) {
  Workshop shop(
      "machine M Curve=1:3; op A Task=T On=M Load=8 Rest=1; op B Task=T On=M Load=3; "
      "op C Task=T On=M Load=7 Before=1; op D On=M Load=1; link T D Lag=2");
  // With this off, waiting times count from the exact end of the work and not from the end of its
  // day.
  shop.scheduler.SetFullUsageOfPlanningUnitsEnabled(false);
  ASSERT_TRUE(shop.scheduler.Process());
  EXPECT_EQ(shop.plan(), "A 1-4, B 4-6, C 6-9, D 11-12");
  EXPECT_EQ(shop.curve("Load_M"), "1:3 3:2 4:1 5:2 6:1 7:3 9:0 11:1 12:0");
}

// What is delivered stays until it is used: 10 of Oil come on the 5th, and A takes 2 on each of
// its two days, which leaves 8 and then 6. Nobody uses Gas, so 3 a day add up to 6. Tin doesn't
// limit the plan and may go below zero, 1 - 3 = -2. A crew can't be stored: the 9 of day 1 are
// lost to D, which is released on the 2nd and has to wait until the 8th.
TEST(ResourcePlans, MaterialStaysInStockAndWorkDoesNot) {
  Workshop shop(
      "material Oil Curve=5:10/6:0; material Gas Curve=2:3/4:0; material Tin Curve=1:1/2:0 "
      "Constraint=1; crew C Curve=1:9/2:0/8:2;"
      "op A On=M Load=2; needs A Oil Amount=4; op B On=N Load=1; needs B C Amount=2; needs B Tin "
      "Amount=3; op D On=L Load=1 Release=2; needs D C Amount=1");
  ASSERT_TRUE(shop.scheduler.Process());
  EXPECT_EQ(shop.plan(), "A 5-7, B 1-2, D 8-9");
  EXPECT_EQ(shop.curve("Stock_Oil"), "5:8 6:6");
  EXPECT_EQ(shop.curve("Stock_Gas"), "2:3 3:6");
  EXPECT_EQ(shop.curve("Stock_Tin"), "1:-2");
  EXPECT_EQ(shop.curve("Load_C"), "1:2 2:0 8:1 9:0");
}

// For each operation on a group, the run adds an assignment that names the member, marks it as a
// result and hides the one with the group. The second run has to use these again and may not add
// more.
TEST(ResourcePlans, GroupsGetAssignmentsThatNameTheMember) {
  Workshop shop("machine M1 Group=G; machine M2 Group=G; op A On=G Load=2; op B On=G Load=2");
  shop.scheduler.SetResourceSelectionStrategy(
      YcResourceSchedulingResourceSelectionStrategy::ycResSchedRSLeastLoaded);
  for (int run = 0; run < 2; ++run) {
    ASSERT_TRUE(shop.scheduler.Process());
    EXPECT_EQ(shop.plan(), "A 1-3, B 1-3");
    EXPECT_EQ(shop.column("Machines"), "- - M1 M2");
    EXPECT_EQ(shop.column("Groups"), "G G - -");
    EXPECT_EQ(shop.column("IsResult"), "- - 1 1");
    EXPECT_EQ(shop.column("IsVisible"), "0 0 1 1");
  }

  // B no longer finds room. Its result is removed, its group comes into view again, and M2 has no
  // load left.
  const YcDataRecord second = shop.records("Maindata").DataRecordByID("B");
  second.SetDataField(shop.indexOf("Load"), 99);
  second.Update();
  EXPECT_FALSE(shop.scheduler.Process());
  EXPECT_EQ(shop.column("Machines"), "- - M1");
  EXPECT_EQ(shop.column("IsVisible"), "0 1 1");
  EXPECT_EQ(shop.curve("Load_M2"), "");
}

// Two marked results wait for A, on machines outside its group. One record is left, and it names
// M, the only member.
TEST(ResourcePlans, OnlyOneResultOfAnEarlierRunIsKept) {
  Workshop shop("machine M Group=G; op A On=G Load=1; needs A N IsResult=1; needs A L IsResult=1");
  ASSERT_TRUE(shop.scheduler.Process());
  EXPECT_EQ(shop.column("Machines"), "- M");
}

// The 60 tasks have 120 different route names between them, but each has only two to choose from.
// The capacity of 60 lets all of them take their first route on the same day; the second gets
// status 1.
TEST(ResourcePlans, EachTaskNumbersItsOwnRoutes) {
  std::string records;
  std::string statuses;
  for (int task = 0; task < 60; ++task) {
    const std::string id = std::to_string(task);
    for (const char* const route : {"a", "b"}) {
      records += "op " + (route + id) + " Task=" + id + " On=M Load=1 Route=" + route + id + ";";
    }
    statuses += task == 0 ? "0 1" : " 0 1";
  }
  Workshop shop("machine M Curve=1:60;" + records);
  shop.use("TaskRoute");
  EXPECT_TRUE(shop.scheduler.Process());
  EXPECT_EQ(shop.column("Status"), statuses);
  EXPECT_TRUE(shop.column("TaskRoute").ends_with("a58 a59"));
}

// The operations may all start together, and M has room for 200, so only the number can stand in
// the way. The IDs start at 0, so 100 belongs to the 101st, the one that is refused.
TEST(ResourcePlans, ATaskHasAHundredOperationsAtMost) {
  std::string records = "machine M Curve=1:200;";
  for (int id = 0; id <= 100; ++id) {
    records += "op " + std::to_string(id) + " Task=T On=M Load=1 Overlap=-1;";
  }
  Workshop shop(records);
  EXPECT_FALSE(shop.scheduler.Process());
  EXPECT_TRUE(shop.plan().ends_with("99 1-2, 100 1001")) << shop.plan();
}

// An operation without a place still gets dates, so whoever reads them has to look at the status
// first. B has 40 days to do and is cut off at the end of the window. C stands at its release, and
// D, which has no assignment, on the first day.
TEST(ResourcePlans, WhatIsNotPlannedStandsWhereItWasTried) {
  Workshop shop(
      "op A Task=T On=M Load=2 Release=3; op B Task=T On=N Load=40; op C On=L Load=1 Release=7; "
      "link T C; op D");
  EXPECT_FALSE(shop.scheduler.Process());
  EXPECT_EQ(shop.column("Status"), "1000 1001 1000 1000");
  EXPECT_EQ(shop.column("Start"), "3 5 7 1");
  EXPECT_EQ(shop.column("End"), "5 31 8 2");
}

// A step is a day of 1440 minutes, and M does two of them side by side, 2880 minutes of load a
// day. A prepares for one day and works for one. B has the same load but may use only 1 of the 2,
// as the limit is an absolute number here and not a percentage, so it takes two days.
TEST(ResourcePlans, CountsLargeLoadsInSmallUnits) {
  Workshop shop(
      "machine M Curve=1:2; op A On=M Factor=2880 Prepare=2880; op B On=M Factor=2880 Most=1");
  shop.scheduler.SetBaseTimeUnit(YcTimeUnit::ycMinute);
  shop.scheduler.SetBaseTimeUnitsPerStep(1440);
  shop.scheduler.SetAssignmentMinimumMaximumLoadType(
      YcResourceSchedulingMinimumMaximumLoadType::ycResSchedAbsoluteValues);
  ASSERT_TRUE(shop.scheduler.Process());
  EXPECT_EQ(shop.plan(), "A 2-3, B 3-5");
  EXPECT_EQ(shop.curve("Load_M"), "1:2 3:1 5:0");
}

// M does four loads a day, so A needs a quarter of a day and B the other 11 quarters, up to the
// 4th. Preparation and postprocessing belong to the time here: 5 + 2 + 3 = 10 loads give 2.5 days.
// The wait in After doesn't. At triple speed a load of 1 takes a third of a day.
TEST(ResourcePlans, ExactTimesLieWithinTheSteps) {
  checkPlans(
      {{"one after the other", "machine M Curve=1:4/4:0; op A On=M Load=1; op B On=M Load=11",
        "A 1-1.25, B 1.25-4"},
       {"with all that belongs to the work",
        "machine M Curve=1:4; op A On=M Prepare=5 Load=2 Post=3; op B On=M Load=1",
        "A 1-3.5, B 3.5-3.75"},
       {"before a wait", "machine M Curve=1:4; op A On=M Load=6 After=2", "A 1-2.5"},
       {"finer than a load", "machine M Efficiency=300; op A On=M Load=1; op B On=M Load=2",
        "A 1-1.33333, B 1.33333-2"}},
      [](Workshop& shop) { shop.scheduler.SetInternalParam(kResultTimesInWholeSteps, 0); });
}

// Planning from 10 o'clock begins with the step that this hour lies in, at 6 o'clock, which is
// 2.25. A needs nine hours, a step and a half, and its end is rounded up to 2.75. B uses the other
// half of that step, so the two overlap by a step in the plan.
TEST(ResourcePlans, TheWindowIsCutIntoWholeSteps) {
  using namespace std::chrono_literals;
  Workshop shop("op A On=M Load=9; op B On=M Load=6");
  shop.scheduler.SetBaseTimeUnit(YcTimeUnit::ycHour);
  shop.scheduler.SetBaseTimeUnitsPerStep(6);
  shop.scheduler.SetPlanningStartDate(june(2) + 10h);
  EXPECT_TRUE(shop.scheduler.Process());
  EXPECT_EQ(shop.plan(), "A 2.25-2.75, B 2.5-3");

  // 17 hours hold only two whole steps of six. A fits, but B would need a third.
  shop.scheduler.SetPlanningTimeSpanLimit(17);
  EXPECT_FALSE(shop.scheduler.Process());
  EXPECT_EQ(shop.plan(), "A 2.25-2.75, B 1001");
}

TEST(ResourcePlans, DaysAndShiftsBeginAtTheSameTimeAllYear) {
  // 25 October counted as a day of June: 30 + 31 + 31 + 30 days lie before October, and 122 + 25 =
  // 147.
  constexpr int kOctober25 = 147;
  // A runs across the night in which the clocks go back, so one of its days has 25 hours. With
  // steps of a fixed number of hours, everything behind it would begin at 23 o'clock. The whole
  // days in the plan show that it doesn't, neither with days nor with shifts of eight hours. C
  // shows the same counted back from the end of the window.
  for (const int hours : {24, 8}) {
    Workshop shop(
        "op A On=M Load=48 Release=147; op B On=M Load=24 Release=150; op C On=M Load=24 Way=2",
        "[Settings]\nObserveDST=YES\nDSTAutomatism=NO\nTimeZoneBias=-60\n"
        "DSTStartDateAndTime=3,5,7,2,0\nDSTEndDateAndTime=10,5,7,3,0\n");
    shop.scheduler.SetBaseTimeUnit(YcTimeUnit::ycHour);
    shop.scheduler.SetBaseTimeUnitsPerStep(hours);
    shop.scheduler.SetPlanningEndDate(june(kOctober25 + 10));
    ASSERT_TRUE(shop.scheduler.Process());
    EXPECT_EQ(shop.plan(), "A 147-149, B 150-151, C 156-157") << hours;
  }
}

// One chart gets its dates from Process, the other has them in its records. The pictures have to
// agree, so no bar may be left where it was before planning.
TEST(ResourcePlans, TheChartShowsThePlanAsIfItWereLoaded) {
  const char* const records = "op A On=M Load=3; op B On=M Load=2 Priority=2";
  Workshop planned(records);
  Workshop loaded("op A On=M Start=3 End=6 Duration=3; op B On=M Start=1 End=3 Duration=2");
  planned.use("Duration");
  const std::string before = planned.chart.RenderPng();
  ASSERT_TRUE(planned.scheduler.Process());
  EXPECT_TRUE(areSame(planned.chart.RenderPng(), loaded.chart.RenderPng()));
  // Without this the comparison above could pass with a picture that shows no bars at all.
  EXPECT_FALSE(planned.chart.RenderPng() == before);
}

}  // namespace
}  // namespace gantt
