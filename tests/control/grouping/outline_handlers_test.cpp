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
  if (group && group.ID() == task.ID()) group = group.SuperGroup();
  return group ? group.ID() : "";
}

std::vector<SavedRow> rowsOf(const YcGantt& chart) {
  const YcNodeCollection shown = chart.NodeCollection();
  shown.SelectNodes(YcSelectionType::ycAllVisible);
  std::vector<SavedRow> rows;
  for (const YcNode& task : shown)
    rows.push_back({task.ID(), phaseOf(task), valueIn(task, kStart), valueIn(task, kEnd)});
  return rows;
}

class HandledOutline : public VisitedPlan {
 public:
  explicit HandledOutline(unsigned seed)
      : VisitedPlan(kOutlines[seed % 3]), outline_(Outline(seed % 3)), isScheduled_(seed % 2) {
    dice.seed(seed);
    chart.SetSize(1500, 2000);
    chart.SetVisibleProjectStart(march(1));
    chart.SetVisibleProjectEnd(march(90));
    chart.SetVerticalNodeMovementAllowed(true);
    chart.Scheduler().SetStartDateForAutomaticScheduling(march(1));
    chart.Scheduler().SetAutomaticSchedulingEnabled(isScheduled_);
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
      changesLeft_ = 0;
      expectSavedAsShown();
    }
  }

 private:
  void changeAnother() {
    if (changesLeft_ == 0) return;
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

  // What has been scheduled step by step is right when a new schedule changes nothing.
  void expectSavedAsShown() {
    SCOPED_TRACE(log_);
    const ScratchFolder folder;
    chart.Save(folder / "plan.csv");
    YcGantt opened(chart.ConfigurationStorage());
    opened.Open(folder / "plan.csv");
    if (isScheduled_) opened.Scheduler().ScheduleProject(march(1), kNoDate);
    EXPECT_EQ(rowsOf(opened), rowsOf(chart));
  }

  const Outline outline_;
  const bool isScheduled_;
  int changesLeft_ = 0;
  std::string log_;
};

TEST(OutlineHandlers, LeaveEachTaskInOnePlace) { runVisitors<HandledOutline>(18, 10); }

}  // namespace
}  // namespace gantt
