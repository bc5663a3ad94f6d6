/*
 * Drives whole planning runs through Process and checks what a run returns, writes and leaves
 * alone when handlers or settings interfere. A Workshop turns a short text of machines,
 * operations, needs and links into the records of a chart; its scheduler plans them, and plan(),
 * column(), curve() and allRecords() turn the outcome back into text to compare. Days in these
 * texts are counted within June, so "A 1-3" starts on the first and ends as the third begins. A
 * handler set on the chart stays until another replaces it, which is why some tests set an empty
 * one between two runs.
 */
#include <gtest/gtest.h>

#include <random>
#include <thread>

#include "support/control/plans.h"
#include "support/control/workshop.h"

namespace gantt {
namespace {

using support::messageOf;
using support::Workshop;

// As the ReturnStatus of an event this stops the run when a progress or warning handler sets it,
// and refuses the one record when a Modifying, Creating or Deleting handler does.
constexpr auto kStop = YcReturnStatus::ycRetStatFalse;
constexpr int kLinkArray = 3;
// As the last argument of SetInternalConnection this makes the third argument the value itself;
// with 0 there, the third argument is the index of a data field to read.
constexpr int kConstant = 1;
constexpr int kInternalMultiplier = 5903;

TEST(SchedulingRuns, ProgressCanStopARunAfterTheAnnouncedTask) {
  // The counts start at 1, so a stop at 0 matches no event and shows the undisturbed run.
  for (const int stopAt : {0, 2}) {
    Workshop shop("op A On=M Load=1; op B On=M Load=1; op C On=M Load=1");
    std::string told;
    shop.chart.YcResourceSchedulingProgressing([&](auto& event) {
      told +=
          std::to_string(event.ScheduledJobCount) + "/" + std::to_string(event.TotalJobCount) + " ";
      // With a stop at 2, one more event follows whose total is cut down to the two tasks done. So
      // "2/2" closes the run instead of "3/3", Process returns false, and C shows 1000 in place of
      // a date because it got no room.
      if (event.ScheduledJobCount == stopAt) event.ReturnStatus = kStop;
    });
    EXPECT_EQ(shop.scheduler.Process(), stopAt == 0);
    EXPECT_EQ(told, stopAt == 0 ? "1/3 2/3 3/3 " : "1/3 2/3 2/2 ");
    EXPECT_EQ(shop.plan(), stopAt == 0 ? "A 1-2, B 2-3, C 3-4" : "A 1-2, B 2-3, C 1000");
  }
}

TEST(SchedulingRuns, AHandlerMayPlanAnotherChart) {
  Workshop shop("op A On=M Load=1; op B On=M Load=1"), other("op C On=M Load=2");
  // The inner run belongs to another chart and is repeated at each progress event of the outer
  // one. It must succeed each time and disturb neither plan; the same nesting within one chart
  // throws, as the next test shows.
  shop.chart.YcResourceSchedulingProgressing(
      [&](auto&) { EXPECT_TRUE(other.scheduler.Process()); });
  EXPECT_TRUE(shop.scheduler.Process());
  EXPECT_EQ(shop.plan(), "A 1-2, B 2-3");
  EXPECT_EQ(other.plan(), "C 1-3");
}

// Each case spoils a shop that was planned once, expects the next run to fail without a trace,
// then mends the shop and expects a full plan. The mending run also proves that a failed run
// leaves the scheduler ready for use, even after an exception.
TEST(SchedulingRuns, OneThatFailsLeavesRecordsAndCurvesAsTheyWere) {
  using Step = std::function<void(Workshop&)>;
  const struct {
    const char* what;
    Step spoil;
    Step mend;
    // Cases that leave this out expect Process to return false without throwing; messageOf then
    // yields this very text.
    const char* thrown = "no exception";
  } cases[] = {
      {"a cycle", [](Workshop& shop) { shop.add("link B A"); },
       [](Workshop& shop) { shop.records("Links").Remove({"4"}); }, "Data are cyclic! (B,A)"},
      {"a stop at a warning",
       [](Workshop& shop) {
         // The need for an unknown resource stays after mending and the run then succeeds, so a
         // warning alone fails nothing; only the stop does.
         shop.add("needs A ?");
         shop.chart.YcResourceSchedulingWarning([](auto& event) { event.ReturnStatus = kStop; });
       },
       [](Workshop& shop) { shop.chart.YcResourceSchedulingWarning({}); }},
      {"a handler that throws",
       [](Workshop& shop) {
         shop.chart.YcResourceSchedulingProgressing([](auto& event) {
           // Throws at the second of two tasks, when part of the plan has been computed already.
           // Nothing of that part may reach the records.
           if (event.ScheduledJobCount == 2) throw std::runtime_error("no");
         });
       },
       [](Workshop& shop) { shop.chart.YcResourceSchedulingProgressing({}); }, "no"},
      {"a run within a run",
       [](Workshop& shop) {
         // The inner call throws, and its exception passes through the handler and out of the
         // outer call, where the message is caught.
         shop.chart.YcResourceSchedulingProgressing([&](auto&) { shop.scheduler.Process(); });
       },
       [](Workshop& shop) { shop.chart.YcResourceSchedulingProgressing({}); },
       "YcResourceScheduler2.Process called more than once at the same time!"},
      {"a link to no task",
       [](Workshop& shop) {
         shop.scheduler.SetInternalConnection(kLinkArray, 0, 999, 3, kConstant);
       },
       [](Workshop& shop) { shop.scheduler.SetInternalConnection(-1, 0, 0, 0, 0); }},
      {"a need beyond all bounds",
       [](Workshop& shop) {
         // An amount of 9 at this setting makes 18'000'000'000, which no 32-bit integer holds; the
         // run has to fail rather than go on with a wrapped number.
         shop.scheduler.SetInternalParam(kInternalMultiplier, 2'000'000'000);
         shop.add("material Oil; needs A Oil Amount=9");
       },
       [](Workshop& shop) {
         shop.scheduler.SetInternalParam(kInternalMultiplier, -1);
         shop.records("Assignments").Remove({"4"});
       }},
      {"steps without a length",
       [](Workshop& shop) {
         shop.scheduler.SetBaseTimeUnit(YcTimeUnit::ycDay);
         shop.scheduler.SetBaseTimeUnitsPerStep(0);
       },
       [](Workshop& shop) { shop.scheduler.SetBaseTimeUnitsPerStep(1); }},
      {"more steps than memory",
       [](Workshop& shop) {
         // From the 11th of June to june(9000) there are 8989 days of 86'400 seconds, so about 777
         // million steps. The end date stays when the case is mended; going back to days is
         // enough.
         shop.scheduler.SetBaseTimeUnit(YcTimeUnit::ycSecond);
         shop.scheduler.SetPlanningEndDate(support::june(9000));
       },
       [](Workshop& shop) { shop.scheduler.SetBaseTimeUnit(YcTimeUnit::ycDay); }},
  };
  for (const auto& c : cases) {
    Workshop shop("machine M Group=G; op A On=G Load=2; op B On=M Load=1; link A B");
    ASSERT_TRUE(shop.scheduler.Process());
    // The first run planned from the 1st. Moving the start makes a difference between old and new
    // results visible: A and B fill days 1 to 4 before, 11 to 14 after.
    shop.scheduler.SetPlanningStartDate(support::june(11));
    c.spoil(shop);
    // Taken after spoiling, since some cases add records themselves; what is compared is the
    // effect of the run alone.
    const std::string records = shop.allRecords();
    EXPECT_EQ(messageOf<std::exception>([&] { EXPECT_FALSE(shop.scheduler.Process()) << c.what; }),
              c.thrown)
        << c.what;
    EXPECT_EQ(shop.allRecords(), records) << c.what;
    EXPECT_EQ(shop.curve("Load_M"), "1:1 4:0") << c.what;
    c.mend(shop);
    EXPECT_TRUE(shop.scheduler.Process()) << c.what;
    EXPECT_EQ(shop.curve("Load_M"), "11:1 14:0") << c.what;
  }
}

// The machine has a name for its curve but no histogram, and the release date lies before the
// planned time. The texts are searched one by one, so neither their order nor further warnings
// matter.
TEST(SchedulingRuns, WarningsSayWhatIsWrongWithWhat) {
  Workshop shop("machine M Curve=; op A On=M Load=1 Release=-5");
  std::string told;
  shop.chart.YcResourceSchedulingWarning([&](auto& event) { told += event.Text + '\n'; });
  shop.scheduler.Process();
  for (const char* const text :
       {"\"M\": There is no histogram of its name.\n",
        "\"M\": It has no curve for its capacity, and so no capacity.\n",
        "Tasks \"A\": Its release date lies outside of the time that is planned.\n"}) {
    EXPECT_NE(told.find(text), told.npos) << told;
  }
}

TEST(SchedulingRuns, NamesWhatIsMissing) {
  using Planner = const YcResourceScheduler2&;
  // The lambdas capture nothing and so convert to plain function pointers. Raw strings with an x
  // as delimiter hold texts in which a parenthesis is followed by a quote, which would end a
  // string without one. In the case of "Materials", 2 is one too high because its two fields have
  // the indices 0 and 1.
  const std::pair<void (*)(Planner), const char*> cases[] = {
      {[](Planner p) { p.SetAssignmentDataTableName(""); },
       R"(Data table "" for "AssignmentTableName" not found!)"},
      {[](Planner p) { p.SetResourceDataTableName(2, "X"); },
       R"x(Data table "X" for "ResourceTableName(2)" not found!)x"},
      {[](Planner p) { p.SetTaskDataTableName(""); },
       R"(Data table "" for "TaskTableName" not found!)"},
      {[](Planner p) { p.SetTaskDueDateFieldIndex(-1); },
       R"(Required data field index "TaskDueDateFieldIndex" not set!)"},
      {[](Planner p) { p.SetAssignmentResourceIDFieldIndex(3, -1); },
       R"x(Required data field index "AssignmentResourceIDFieldIndex(3)" not set!)x"},
      {[](Planner p) { p.SetOperationResultEndDateFieldIndex(-1); },
       R"(Required data field index )"
       R"("OperationResultStartDate/EndDate/ProcessingTimeFieldIndex" not set!)"},
      {[](Planner p) { p.SetLinkDataTableName("Links"); },
       R"(Required data field index )"
       R"("LinkPredecessorTaskID/LinkPredecessorOperationIDFieldIndex" not set!)"},
      {[](Planner p) { p.SetResourceCalendarNameFieldIndex(2, 2); },
       R"x(Data field index "ResourceCalendarNameFieldIndex(2)" higher (2) )x"
       R"x(than the count of data fields (2) in table "Materials"!)x"},
      {[](Planner p) { p.SetResourceConstraintTypeFieldIndex(0, 1); },
       R"x(The property "ResourceConstraintTypeFieldIndex(0)" is not available )x"
       R"x(for resources of type Timing!)x"},
      {[](Planner p) {
         p.SetResourceGroupIDFieldIndex(0, 1);
         p.SetResourceGroupDataTableName(0, "Tasks");
       },
       R"x(Data table "GroupResourceTableName(0)" relates to )x"
       R"x(an undeclared resource data table "Tasks"!)x"},
  };
  for (const auto& [spoil, message] : cases) {
    // The shop is new for each case, so that one missing setting cannot hide another, and it has
    // no records of its own: the settings alone must be enough for the message.
    Workshop shop;
    spoil(shop.scheduler);
    EXPECT_EQ(messageOf<std::exception>([&] { shop.scheduler.Process(); }), message);
  }
}

TEST(SchedulingRuns, TheApplicationMayRefuseEachRecord) {
  Workshop shop("machine M Group=G; op A On=G Load=2; op B On=G Load=1");
  shop.use("TaskEnd");
  // Record events are off by default; without this line none of the handlers below would be
  // called.
  shop.scheduler.SetDataRecordEventsEnabled(true);
  std::string told;
  const auto note = [&](const char* what) {
    // Keeps its own copy of the pointer, because the parameter is gone once note has returned, but
    // shares the one string. A modified last record A of "Maindata" is noted as "~MA. ", with the
    // dot for IsLast.
    return [&told, what](auto& event) {
      told += what + event.DataRecord.DataTableName().substr(0, 1) + event.DataRecord.ID() +
              (event.IsLast ? ". " : " ");
    };
  };
  shop.chart.YcDataRecordModified(note("~"));
  shop.chart.YcDataRecordCreated(note("+"));
  shop.chart.YcDataRecordDeleted(note("-"));
  shop.chart.YcDataRecordModifying([](auto& event) {
    EXPECT_EQ(event.ModificationType, YcModificationTypes::ycModifiedByResourceScheduling);
    if (event.DataRecord.DataTableName() == "Maindata" && event.DataRecord.ID() == "B") {
      event.ReturnStatus = kStop;
    }
  });
  shop.chart.YcDataRecordCreating([&](auto& event) {
    // A record about to be created has to be recognized by its contents, here by the operation it
    // belongs to.
    if (event.DataRecord.DataField(shop.indexOf("Operation")) == FieldValue("B")) {
      event.ReturnStatus = kStop;
    }
  });
  ASSERT_TRUE(shop.scheduler.Process());
  EXPECT_EQ(shop.plan(), "A 1-3, B -");
  EXPECT_EQ(shop.column("TaskEnd"), "3 -");
  EXPECT_EQ(shop.column("Machines"), "- - M");
  // The refused B is missing, and IsLast falls on the last record that was accepted: A closes its
  // table although B comes after it. Record 3 is the new assignment that names the machine chosen
  // for A.
  EXPECT_EQ(told, "~MA. ~TA. ~A1 ~A2. +A3. ");

  // Without its assignment to the group, A has no more use for record 3, so the next run wants to
  // delete it. The round that keeps the record has to come first, or nothing would be left for the
  // other round to delete.
  shop.records("Assignments").Remove({"1"});
  for (const bool keeps : {true, false}) {
    shop.chart.YcDataRecordDeleting([&](auto& event) {
      if (keeps) event.ReturnStatus = kStop;
    });
    told.clear();
    EXPECT_FALSE(shop.scheduler.Process());
    EXPECT_EQ(shop.column("Machines"), keeps ? "- M" : "-");
    EXPECT_EQ(told.ends_with("-A3. "), !keeps) << told;
  }
}

// The exception reaches the caller only after the rest is written: A has its dates, B has none,
// yet the load curve runs to day 4 and so includes the day of B.
TEST(SchedulingRuns, AHandlerThatThrowsRefusesItsRecord) {
  Workshop shop("op A On=M Load=2; op B On=M Load=1");
  shop.scheduler.SetDataRecordEventsEnabled(true);
  shop.chart.YcDataRecordModifying([](auto& event) {
    if (event.DataRecord.ID() == "B") throw std::runtime_error("no");
  });
  EXPECT_EQ(messageOf<std::runtime_error>([&] { shop.scheduler.Process(); }), "no");
  EXPECT_EQ(shop.plan(), "A 1-3, B -");
  EXPECT_EQ(shop.curve("Load_M"), "1:1 4:0");
}

TEST(SchedulingRuns, HandlersMayDeleteAnything) {
  const char* const records =
      "machine M Group=G; machine N Calendar=Weekdays; material Oil; material Tin Curve=; op A "
      "On=G Load=2; op B On=N Load=1 Due=99;"
      "needs B Oil Amount=1; link A B";
  // Each round destroys everything at one later event. The count of events from the latest round
  // is the bound of the loop, so it ends once every event of a run has had its turn; the 1 merely
  // lets the first round begin.
  for (int victim = 0, events = 1; victim < events; ++victim) {
    Workshop shop(records);
    shop.scheduler.SetDataRecordEventsEnabled(true);
    // More result fields in use mean more for the run to write after the records are gone.
    for (const char* const field : {"Duration", "Team", "TaskDuration"}) shop.use(field);
    events = 0;
    const auto destroy = [&](auto&) {
      // The count goes up at each event, but only the one whose number equals victim does the
      // damage.
      if (events++ != victim) return;
      shop.chart.Reset(YcResetAction::ycEmptyAllDataTables);
      shop.chart.CalendarCollection().Remove("Weekdays");
      for (const char* const name : {"M", "N", "Oil"}) {
        shop.chart.HistogramCollection().DeleteHistogram(name);
      }
    };
    shop.chart.YcResourceSchedulingWarning(destroy);
    shop.chart.YcResourceSchedulingProgressing(destroy);
    shop.chart.YcDataRecordModifying(destroy);
    shop.chart.YcDataRecordCreating(destroy);
    shop.chart.YcDataRecordModified(destroy);
    EXPECT_NO_THROW(shop.scheduler.Process()) << victim;
    EXPECT_EQ(shop.allRecords(), "") << victim;
    // Drawing afterwards shows that the chart itself survived the loss.
    EXPECT_FALSE(shop.chart.RenderPng().empty());
  }
}

// It is the sanitizers that judge this one.
TEST(SchedulingRuns, NoConfigurationLeadsTheEngineAstray) {
  // The fixed seed repeats the same draws from run to run, so that a failure can be found again.
  std::mt19937 random(28);
  const auto below = [&](int end) { return static_cast<int>(random() % end); };
  const auto anyValue = [&] {
    // Mixes likely values with extremes at which sums and products overflow; 1 stands twice and so
    // comes up twice as often.
    constexpr int kValues[] = {
        0, 1, 1, 2, 3, 5, 40, 999, -1, -7, 1 << 20, 1 << 29, INT32_MAX - 1, INT32_MIN};
    return kValues[below(std::size(kValues))];
  };
  const char* const records =
      "machine M Group=G; machine N Group=G Curve=1:3; material Oil; crew C; op A Task=T On=G "
      "Load=2 Quantity=2 Rest=1 After=1;"
      "op B Task=T On=N Load=1 Overlap=1; op D On=M Load=0 Way=2; needs A Oil Amount=1; needs B C "
      "Amount=1; link T D";
  int planned = 0;
  for (int round = 0; round < 25; ++round) {
    Workshop shop(records);
    for (int run = 0; run < 12; ++run) {
      // Gives numbers from 1 to 502 whose last digit is 1 or 2.
      shop.scheduler.SetInternalParam(10 * below(51) + 1 + below(2), anyValue());
      // The values index kColumns, so none may exceed 5. The column drawn runs from -1 to one
      // below the entry: for array 5, with its entry 1, that is -1 or 0.
      for (const int array : {0, 1, 1, 2, 3, 4, 5}) {
        constexpr int kColumns[] = {83, 52, 19, 19, 27, 1};
        shop.scheduler.SetInternalConnection(array, below(2), below(2) ? anyValue() : below(30),
                                             below(kColumns[array] + 1) - 1, below(4));
      }
      planned += shop.scheduler.Process();
      // In about half of the cases the connections stay and pile up with those of the next run; a
      // new round starts with a new shop.
      if (below(2)) shop.scheduler.SetInternalConnection(-1, 0, 0, 0, 0);
    }
  }
  // Guards the test itself: if nearly all of the 300 runs were turned down, they would exercise
  // little.
  EXPECT_GT(planned, 10);
}

TEST(SchedulingRuns, ControlsOnEightThreadsGetThePlansOfOne) {
  const auto planOf = [](int seed) {
    std::string records = "machine M Group=G; machine N Group=G;";
    for (int id = 0; id < 12; ++id) {
      // Loads go round through 1, 2 and 3, shifted by the seed, so neighbouring threads plan
      // different orders.
      records +=
          "op " + std::to_string(id) + " On=G Load=" + std::to_string(1 + (id + seed) % 3) + ";";
    }
    Workshop shop(records);
    // Gives up the processor in the middle of a run, so that the runs of several threads
    // interleave.
    shop.chart.YcResourceSchedulingProgressing([](auto&) { std::this_thread::yield(); });
    shop.scheduler.Process();
    return shop.allRecords() + shop.curve("Load_M");
  };
  // Has its full size before the threads start; each writes its own element only, so no lock is
  // needed.
  std::vector<std::string> plans(8);
  {
    // A jthread joins when destroyed, so the end of this block waits for all plans before they are
    // compared.
    std::vector<std::jthread> threads;
    for (int seed = 0; seed < 8; ++seed) {
      threads.emplace_back([&, seed] { plans[seed] = planOf(seed); });
    }
  }
  for (int seed = 0; seed < 8; ++seed) EXPECT_EQ(plans[seed], planOf(seed));
}

}  // namespace
}  // namespace gantt
