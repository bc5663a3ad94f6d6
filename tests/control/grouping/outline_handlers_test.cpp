// While a visitor puts a task into another place of an outline, the application changes others.
// What is saved has each task where the chart shows it, and with the dates that it has there.
#include <gtest/gtest.h>

#include <ostream>
#include <string>
#include <variant>
#include <vector>

#include "support/control/outlines.h"
#include "support/control/visited_tasks.h"

namespace gantt {
namespace {

using namespace support;

// What must survive saving and opening. Equality takes all four fields, so a lost phase fails as
// surely as a wrong date.
struct SavedRow {
  std::string id, phase;
  TaskModel::Value start, end;
  bool operator==(const SavedRow&) const = default;
};

void PrintTo(const SavedRow& row, std::ostream* out) {
  *out << row.id << " in \"" << row.phase << "\" from ";
  std::visit([&](const auto& day) { *out << day; }, row.start);
}

std::string phaseOf(const YcNode& task) {
  YcGroup group = task.SuperGroup();
  // A phase heads a group with its own ID, and that one comes back first. The phase it lies in is
  // one group further out; at the top that group is empty, which gives "".
  if (group && group.ID() == task.ID()) group = group.SuperGroup();
  return group ? group.ID() : "";
}

std::vector<SavedRow> rowsOf(const YcGantt& chart) {
  const YcNodeCollection shown = chart.NodeCollection();
  // run() takes an index in this list as the number of a row for the mouse, so nothing out of
  // sight may stay in it.
  shown.SelectNodes(YcSelectionType::ycAllVisible);
  std::vector<SavedRow> rows;
  for (const YcNode& task : shown)
    rows.push_back({task.ID(), phaseOf(task), valueIn(task, kStart), valueIn(task, kEnd)});
  return rows;
}

// What has been scheduled step by step is right when a new schedule changes nothing.
void expectSavedAsShown(YcGantt& chart) {
  const ScratchFolder folder;
  chart.Save(folder / "plan.csv");
  YcGantt opened(chart.ConfigurationStorage());
  opened.Open(folder / "plan.csv");
  // Without automatic scheduling the dates are compared just as the file gave them.
  if (chart.Scheduler().AutomaticSchedulingEnabled())
    opened.Scheduler().ScheduleProject(march(1), kNoDate);
  EXPECT_EQ(rowsOf(opened), rowsOf(chart));
}

// A visitor changes one task at random, and the handlers call changeAnother() in the middle of it.
// No expected outline is kept: the chart is compared with what it saves, whatever the changes have
// led to.
class HandledOutline : public VisitedPlan {
 public:
  // The seed picks the outline by its remainder of 3 and scheduling by that of 2, so six seeds in
  // a row meet each pairing once. Seed 4 gives outline 1 without scheduling.
  explicit HandledOutline(unsigned seed)
      : VisitedPlan(kOutlines[seed % 3]), outline_(Outline(seed % 3)) {
    dice.seed(seed);
    chart.SetSize(1500, 2000);
    chart.SetVisibleProjectStart(march(1));
    chart.SetVisibleProjectEnd(march(90));
    chart.SetVerticalNodeMovementAllowed(true);
    chart.Scheduler().SetStartDateForAutomaticScheduling(march(1));
    chart.Scheduler().SetAutomaticSchedulingEnabled(seed % 2);
    // One outline in three notations, in the order of the Outline values: codes, IDs of parents,
    // levels. Tasks 103 and 104 lie below 102, and 106 below 105.
    const char* const places[3][6] = {{"1", "2", "2.1", "2.2", "3", "3.1"},
                                      {"", "", "102", "102", "", "105"},
                                      {"1", "1", "2", "2", "1", "2"}};
    for (int task = 0; task < 6; ++task)
      chart.InsertNodeRecord({std::to_string(101 + task), "Task", march(1), march(4), 3, 0,
                              places[int(outline_)][task]});
    for (const auto& [from, to] : {std::pair("101", "102"), {"102", "105"}})
      chart.InsertLinkRecord({from, to});
    chart.EndLoading();
    chart.YcNodeModifying([this](auto&) { changeAnother(); });
    chart.YcNodeCreating([this](auto&) { changeAnother(); });
  }

  void run(int steps) {
    for (int step = 0; step < steps && !testing::Test::HasFailure(); ++step) {
      const std::vector<SavedRow> rows = rowsOf(chart);
      if (rows.size() < 2) return;
      const int row = upTo(static_cast<int>(rows.size()) - 1);
      const YcNode task = chart.NodeByID(rows[row].id);
      log_ += "\n" + rows[row].id;
      // upTo() includes its limit, so none, one or two other changes may come in between.
      changesLeft_ = upTo(2);
      switch (upTo(4)) {
        case 0:
          log_ += " is indented";
          task.OutlineIndent();
          break;
        case 1:
          log_ += " is outdented";
          task.OutlineOutdent();
          break;
        case 2:
          log_ += " is deleted";
          task.Delete();
          break;
        case 3:
          if (rows.size() < 20) draw(row);
          break;
        default:
          drag(row, upTo(static_cast<int>(rows.size()) - 1));
      }
      // Changes that the step has not used are dropped. Otherwise a later event could spend them
      // outside a step.
      changesLeft_ = 0;
      SCOPED_TRACE(log_);
      expectSavedAsShown(chart);
    }
  }

 private:
  void changeAnother() {
    if (changesLeft_ == 0) return;
    // Counted before the change is made, because that change may raise the event again and lead
    // back here. The count ends the nesting.
    --changesLeft_;
    const std::vector<SavedRow> rows = rowsOf(chart);
    if (rows.empty()) return;
    const std::string id = rows[upTo(static_cast<int>(rows.size()) - 1)].id;
    const YcNode task = chart.NodeByID(id);
    log_ += ", while " + id;
    switch (upTo(3)) {
      case 0:
        log_ += " is outdented";
        task.OutlineOutdent();
        break;
      case 1:
        log_ += " is indented";
        task.OutlineIndent();
        break;
      case 2:
        log_ += " is deleted";
        task.Delete();
        break;
      default:
        log_ += " gets to the top";
        // The top in each notation: a code without a dot, level 1, or no parent.
        write(task, kCode,
              outline_ == Outline::byCodes    ? "9"
              : outline_ == Outline::byLevels ? "1"
                                              : "");
    }
  }

  void draw(int row) {
    const bool isUpperHalf = heads();
    log_ += std::string(" gets a new one ") + (isUpperHalf ? "above it" : "below it");
    const int x = chart.ComponentRect(YcComponentType::ycDiagramComponent).Left + 600;
    chart.SetInteractionMode(YcInteractionMode::ycStamp);
    postAtRow(row, "mouseldown", x, isUpperHalf ? -6 : 6);
    postAtRow(row, "mouselup", x + 33, isUpperHalf ? -6 : 6);
    // Without the return to this mode, the next drag would draw a task and not move one.
    chart.SetInteractionMode(YcInteractionMode::ycArrow);
  }
  void drag(int from, int to) {
    constexpr int kBehindSigns = 200;  // those that fold phases
    const bool isUpperHalf = heads();
    log_ += std::string(" is dragged ") + (isUpperHalf ? "above" : "below") + " row " +
            std::to_string(to);
    postAtRow(from, "mouseldown", kBehindSigns);
    postAtRow(to, "mouselup", kBehindSigns, isUpperHalf ? -6 : 6);
  }

  const Outline outline_;
  int changesLeft_ = 0;
  std::string log_;
};

TEST(OutlineHandlers, LeaveEachTaskInOnePlace) { runVisitors<HandledOutline>(18, 10); }

// Tasks "1", "2" and so on, with a link from the first to the second.
class PlacedTasks : public VisitedPlan {
 public:
  PlacedTasks(Outline outline, std::initializer_list<const char*> places)
      : VisitedPlan(kOutlines[int(outline)]) {
    int number = 0;
    for (const char* const place : places)
      chart.InsertNodeRecord({std::to_string(++number), "Task", march(1), march(4), 3, 0, place});
    chart.InsertLinkRecord({"1", "2"});
    chart.EndLoading();
  }

  void place(const std::string& id, const std::string& place) {
    // kCode holds the place in the notation of the outline, so with Outline::byParents this is the
    // ID of a phase.
    write(chart.NodeByID(id), kCode, place);
  }
  void drag(int from, int to) {
    postAtRow(from, "mouseldown", 200);
    postAtRow(to, "mouselup", 200, 6);
  }
};

TEST(OutlineHandlers, ReadTheNewPlaceOfATaskThatIsIndented) {
  const struct {
    Outline outline;
    std::initializer_list<const char*> places;
    TaskModel::Value below;
  } cases[] = {{Outline::byCodes, {"1", "2"}, "1.1"},
               {Outline::byParents, {"", ""}, "1"},
               {Outline::byLevels, {"1", "1"}, "2"}};
  for (const auto& each : cases) {
    PlacedTasks plan(each.outline, each.places);
    const YcNode task = plan.chart.NodeByID("2");
    const TaskModel::Value former = valueIn(task, kCode);
    plan.chart.YcNodeModifying([&](auto& event) {
      // The node must have its new place before the handler is asked. Task 2 below task 1 has code
      // 1.1, parent 1 or level 2.
      EXPECT_EQ(valueIn(event.Node, kCode), each.below);
      event.ReturnStatus = YcReturnStatus::ycRetStatFalse;
    });
    EXPECT_FALSE(task.OutlineIndent());
    EXPECT_EQ(valueIn(task, kCode), former);
  }
}

TEST(OutlineHandlers, MayRenameThePhaseOfATaskThatStaysThere) {
  // Place 1 keeps task 3 in its phase, and 2 asks for another. Both are refused, so it stays in
  // the first phase, which is called 9 by then; going back to the former ID would miss it.
  for (const char* const elsewhere : {"1", "2"}) {
    PlacedTasks plan(Outline::byParents, {"", "", "1"});
    plan.chart.YcNodeModifying([&](auto& event) {
      // Updating the phase may raise this event again, for the phase, and the handler must not
      // start over then.
      if (event.Node.ID() != "3") return;
      const YcNode phase = plan.chart.NodeByID("1");
      phase.SetDataField(kId, "9");
      phase.Update();
      event.ReturnStatus = YcReturnStatus::ycRetStatFalse;
    });
    const YcNode task = plan.chart.NodeByID("3");
    task.SetDataField(kName, "Survey");
    task.SetDataField(kCode, elsewhere);
    task.Update();
    EXPECT_EQ(phaseOf(task), "9");
    expectSavedAsShown(plan.chart);
  }
}

TEST(OutlineHandlers, MayDeleteATaskWhileItIsDraggedWithOthers) {
  PlacedTasks plan(Outline::byCodes, {"1", "2", "3", "4"});
  plan.chart.Scheduler().SetAutomaticSchedulingEnabled(true);
  plan.chart.Scheduler().ScheduleProject(march(1), kNoDate);
  plan.chart.SetSelectedNodesMovingTogether(true);
  plan.chart.SetVerticalNodeMovementAllowed(true);
  for (const char* const id : {"1", "3"}) plan.chart.NodeByID(id).SetMarked(true);
  plan.chart.YcNodeModifying([&](auto&) {
    // The handler may run for more than one dragged task. Once task 1 is gone the node is empty,
    // and nothing more is deleted.
    if (const YcNode first = plan.chart.NodeByID("1")) first.Delete();
  });
  plan.drag(0, 3);
  // The link from task 1 goes with it, so task 2 no longer waits and starts on the first day.
  EXPECT_EQ(valueIn(plan.chart.NodeByID("2"), kStart), TaskModel::Value(1));
  expectSavedAsShown(plan.chart);
}

TEST(OutlineHandlers, MayPutTasksBelowOneThatIsBeingPasted) {
  PlacedTasks plan(Outline::byParents, {"", "", ""});
  // The chart counts on from 3, so the new task is 4. Task 3 is put below it while it is still
  // being created.
  plan.chart.YcNodeCreating([&](const auto& event) { plan.place("3", event.Node.ID()); });
  plan.chart.NodeByID("1").SetMarked(true);
  for (const char* const key : {"67", "86"})
    plan.post({{"cmd", "key"}, {"key", key}, {"control", "1"}});
  EXPECT_EQ(phaseOf(plan.chart.NodeByID("3")), "4");
  expectSavedAsShown(plan.chart);
}

// What two runs of changes make of places that contradict each other in between.
TEST(OutlineRuns, LeaveEachTaskInOnePlace) {
  const struct {
    const char* what;
    Outline outline;
    std::initializer_list<const char*> places;
    // In the circle, 1 goes below 3, which is below 2, which is below 1; then 2 goes to the top,
    // with 3 below it and 1 below 3. In the other case task 1 has code 4.1 before there is a 4.
    // When task 2 becomes 4, its own task, once 2.1, wants 4.1 as well.
    std::pair<const char*, const char*> changes[2];
  } cases[] = {
      {"a circle that opens", Outline::byParents, {"", "1", "2"}, {{"1", "3"}, {"2", ""}}},
      {"a phase comes, and its task has the code of another",
       Outline::byCodes,
       {"1", "2", "2.1"},
       {{"1", "4.1"}, {"2", "4"}}},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    PlacedTasks plan(each.outline, each.places);
    for (const auto& [id, place] : each.changes) {
      // Each change is a run of its own, so the chart has to settle the contradiction after the
      // first one before the second resolves it.
      plan.chart.SuspendUpdate(true);
      plan.place(id, place);
      plan.chart.SuspendUpdate(false);
      expectSavedAsShown(plan.chart);
    }
  }
}

}  // namespace
}  // namespace gantt
