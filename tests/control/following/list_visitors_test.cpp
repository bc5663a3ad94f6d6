// A day in a plain list: visitors type, shift, link, copy and move tasks, while a filter hides some
// and the application corrects or refuses what they do. A model knows the order and the values.
#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "support/control/visited_tasks.h"

namespace gantt {
namespace {

using namespace support;
struct Task {
  std::string id;
  TaskModel own;
};

// Each action goes to the chart as a visitor's input and to tasks_ as the outcome it should have.
// tasks_ keeps the hidden tasks too, in the order of the chart, whereas rows count only the tasks
// in sight; readRows() leads from a row to its index in tasks_.
class ListPlan : VisitedRows {
 public:
  explicit ListPlan(unsigned seed) : VisitedRows({"List", ""}, seed, kColumns) {
    addFilter("Open", kDone, YcOperator::ycIntLess, "50");
    for (int task = 0; task < 7; ++task) {
      tasks_.push_back({std::to_string(101 + task), anyTask(std::string(1, char('a' + task)))});
      insertRecord(tasks_.back().id, tasks_.back().own);
    }
    chart.EndLoading();
    // isAsked_ records that the chart asked at all, because a refusal can only undo an action that
    // came through here.
    chart.YcNodeModifying([this](auto& event) {
      isAsked_ = true;
      if (answer_ == kRefuse) event.ReturnStatus = YcReturnStatus::ycRetStatFalse;
      if (answer_ == kCorrect) {
        event.Node.SetDataField(kDuration, 2);
        corrected_.insert(event.Node.ID());
      }
    });
  }

  // Compares chart and model at the start and after each step. It stops at the first failure, so
  // log_ ends with the step that went wrong.
  void run(int steps) {
    expectAll();
    for (int step = 0; step < steps && !testing::Test::HasFailure(); ++step) {
      const std::vector<int> rows = readRows();
      // With nothing in sight there is no row to act on, so the step is spent on taking the filter
      // off.
      if (rows.empty()) {
        show(false);
        continue;
      }
      const int row = upTo(int(rows.size()) - 1), item = rows[row];
      // The actions write their accepted outcome into tasks_ without looking at the answer. This
      // copy takes it back when the chart has asked and was refused.
      const std::vector<Task> before = tasks_;
      isAsked_ = false;
      corrected_.clear();
      // upTo() includes its bound, so about one step in seven is refused, and one in seven of the
      // others corrected.
      answer_ = upTo(6) == 0 ? kRefuse : upTo(6) == 0 ? kCorrect : kAccept;
      switch (upTo(9)) {
        case 0:
          show(!isFiltered_);
          break;
        case 1:
          saveAndOpen();
          break;
        case 2:
        case 3:
          type(item, row);
          break;
        case 4:
          shift(rows, item);
          break;
        case 5:
        case 6:
          drag(rows, row, upTo(int(rows.size()) - 1));
          break;
        case 7:
        case 8:
          // The size is checked before pasting, so the list can pass 25: from 24 tasks, five
          // copies make 29.
          if (tasks_.size() < 25) paste(rows);
          break;
        case 9:
          link(item, rows[upTo(int(rows.size()) - 1)]);
          break;
      }
      if (answer_ == kRefuse && isAsked_) {
        log_ += ", which is refused";
        tasks_ = before;
      }
      if (!corrected_.empty()) log_ += ", which is corrected";
      // The correction is applied after the outcome of the action itself, so the duration of 2 has
      // the last word in the model too.
      for (const std::string& id : corrected_)
        if (Task* const task = find(id)) task->own.take({{kDuration, 2}});
      answer_ = kAccept;
      expectAll();
    }
  }

 private:
  enum Answer { kAccept, kRefuse, kCorrect };
  static constexpr std::initializer_list<NodeField> kColumns{kName, kStart, kEnd, kDuration};

  Task* find(const std::string& id) {
    const auto task = std::ranges::find(tasks_, id, &Task::id);
    return task == tasks_.end() ? nullptr : &*task;
  }
  bool isHidden(const Task& task) const { return isFiltered_ && task.own.number(kDone) >= 50; }
  // With the second of four tasks hidden, this gives 0, 2, 3.
  std::vector<int> readRows() const {
    std::vector<int> rows;
    for (int item = 0; item < int(tasks_.size()); ++item)
      if (!isHidden(tasks_[item])) rows.push_back(item);
    return rows;
  }

  void show(bool filtered) {
    isFiltered_ = filtered;
    setFilter(filtered ? "Open" : "");
  }

  void type(int item, int row) { typeAny(row, tasks_[item].id, oneOf(kColumns), tasks_[item].own); }

  // The given item is always marked, each other one in sight with a chance of one in four. The
  // result keeps the order of the rows, which paste() relies on for its copies.
  std::vector<int> markSome(const std::vector<int>& rows, int item) {
    std::vector<int> marked;
    for (const int each : rows)
      if (each == item || upTo(3) == 0) marked.push_back(each);
    std::set<std::string> ids;
    for (const int each : marked) ids.insert(tasks_[each].id);
    log_ += "\nmark";
    mark(ids);
    return marked;
  }

  void shift(const std::vector<int>& rows, int item) {
    const std::vector<int> marked = markSome(rows, item);
    // The pressed task alone decides the direction for all marked ones: from day 18 it goes back
    // to 11, and a marked one on day 3 goes along to -4.
    const bool isBack = tasks_[item].own.number(kStart) > 15;
    const bool isPressed = shiftByWeek(tasks_[item].id, isBack);
    mark({});
    if (!isPressed || !isAsked_) return;  // a link that lies over the bar may have taken the press
    for (const int each : marked) {
      for (const int field : {kStart, kEnd}) {
        TaskModel::Value& day = tasks_[each].own.values[field];
        day = std::get<int>(day) + (isBack ? -7 : 7);
      }
    }
  }

  void drag(const std::vector<int>& rows, int from, int to) {
    const bool isUpperHalf = heads();
    const std::vector<int> marked = markSome(rows, rows[from]);
    log_ += ", drag " + tasks_[rows[from]].id + (isUpperHalf ? " above " : " below ") +
            tasks_[rows[to]].id;
    postAtRow(from, "mouseldown", 60);
    postAtRow(to, "mouselup", 60, isUpperHalf ? -6 : 6);
    mark({});
    // Dropping above the next row or below the previous one would leave the dragged task where it
    // is. Then, or when the target itself is marked, the model expects no move at all, not even of
    // the other marked tasks.
    const bool isBesideItself = to == (isUpperHalf ? from + 1 : from - 1) || to == from;
    if (isBesideItself || std::ranges::count(marked, rows[to])) return;
    const int at = placeBeside(rows[to], isUpperHalf);
    std::vector<Task> before, moved, behind;
    // The marked tasks come together in their old order at the place of the drop. With a to e in
    // the list, b and e marked and dropped below c, at is 3: a and c go before, d behind, and the
    // order becomes a c b e d.
    for (int item = 0; item < int(tasks_.size()); ++item)
      (std::ranges::count(marked, item) ? moved
       : item < at                      ? before
                                        : behind)
          .push_back(tasks_[item]);
    tasks_ = before;
    tasks_.insert(tasks_.end(), moved.begin(), moved.end());
    tasks_.insert(tasks_.end(), behind.begin(), behind.end());
    takeGapsFromChart();
  }
  // A hidden task between two others may stand on either side of what was dropped there.
  void takeGapsFromChart() {
    std::vector<Task> present;
    for (const YcNode& node : chart.NodeCollection()) present.push_back(*find(node.ID()));
    // The chart's order is taken over only if the shown tasks agree among themselves and the
    // hidden ones too. With h hidden, "h a b" passes for "a h b", but "b h a" doesn't and is left
    // for expectAll() to report.
    const auto idsOf = [&](const std::vector<Task>& tasks, bool hidden) {
      std::string ids;
      for (const Task& task : tasks)
        if (isHidden(task) == hidden) ids += task.id + ' ';
      return ids;
    };
    if (idsOf(present, true) == idsOf(tasks_, true) &&
        idsOf(present, false) == idsOf(tasks_, false))
      tasks_ = present;
  }
  // Behind what is above it in sight.
  int placeBeside(int target, bool isBefore) const {
    if (!isBefore) return target + 1;
    // Goes back over hidden tasks to the place right behind the nearest one in sight: before b in
    // "a h b", with h hidden, that is 1. If only hidden tasks lie above, as in "h b", it stays
    // directly in front of the target.
    int at = target;
    while (at > 0 && isHidden(tasks_[at - 1])) --at;
    return at == 0 ? target : at;
  }

  void paste(const std::vector<int>& rows) {
    const bool cuts = heads(), isAfter = heads();
    const std::vector<int> marked = markSome(rows, rows[upTo(int(rows.size()) - 1)]);
    std::vector<Task> copies;
    // The links are kept as they were before a cut, since the pasted tasks get theirs from this
    // state.
    const std::set<Link> linksBefore = links_;
    for (const int item : marked) copies.push_back(tasks_[item]);
    cutOrCopy(cuts);
    if (cuts) {
      for (const Task& copy : copies) {
        std::erase_if(tasks_, [&](const Task& task) { return task.id == copy.id; });
        forgetLinksOf(copy.id);
      }
    }
    // What the filter takes may have changed since.
    if (upTo(3) == 0) show(!isFiltered_);
    // The rows are read again because the cut and the filter may both have changed them. If none
    // is left, there is nothing to paste beside.
    const std::vector<int> leftRows = readRows();
    if (leftRows.empty()) return;
    const int target = leftRows[upTo(int(leftRows.size()) - 1)];
    mark({tasks_[target].id});
    pasteBeside(isAfter);
    // Cut tasks have already left tasks_, so the IDs that the model doesn't find are those of the
    // pasted ones. They are sorted as numbers and handed out in that order: of 108 and 109, the
    // first copy gets 108.
    const std::set<int> ids = idsBut([&](const std::string& id) { return find(id); });
    ASSERT_EQ(ids.size(), copies.size()) << log_;
    std::map<std::string, std::string> copyOf;
    for (auto id = ids.begin(); Task & copy : copies) {
      copyOf[copy.id] = std::to_string(*id);
      copy.id = std::to_string(*id++);
    }
    tasks_.insert(tasks_.begin() + placeBeside(target, !isAfter), copies.begin(), copies.end());
    copyLinks(linksBefore, copyOf);
    mark({});
  }

  void link(int from, int to) {
    if (from == to) return;
    const Link link(tasks_[from].id, tasks_[to].id);
    // Neither a second link between the two nor one the other way round is drawn.
    if (links_.contains(link) || links_.contains({link.second, link.first})) return;
    log_ += "\nlink " + link.first + " to " + link.second;
    const YcRect diagram = chart.ComponentRect(YcComponentType::ycDiagramComponent);
    chart.SetInteractionMode(YcInteractionMode::ycPencil);
    const char* command = "mouseldown";
    for (const std::string& id : {link.first, link.second}) {
      const YcPoint bar = chart.NodeByID(id)
                              .GetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                                                 YcNodeReferencePoint::ycNRPCenterCenter)
                              .value();
      // The bar's position counts from the corner of the diagram, so the diagram's own offset is
      // added: with a left edge of 200, a bar at 35 is pressed at 235. The first round presses on
      // one bar, the second releases on the other.
      post({{"cmd", command},
            {"x", std::to_string(diagram.Left + bar.X)},
            {"y", std::to_string(diagram.Top + bar.Y)}});
      command = "mouselup";
    }
    chart.SetInteractionMode(YcInteractionMode::ycArrow);
    links_.insert(link);
  }

  // The order is compared for all tasks and again for those in sight, so a misplaced hidden task
  // is found although no row shows it.
  void expectAll() {
    SCOPED_TRACE(log_);
    EXPECT_EQ(chart.NodeCollection().Count(), std::ssize(tasks_));
    std::string order, shownOrder, all;
    for (const Task& task : tasks_) {
      expectTask(task.id, task.own.values, !isHidden(task));
      if (!isHidden(task)) shownOrder += task.id + ' ';
      order += task.id + ' ';
    }
    for (const YcNode& node : chart.NodeCollection()) all += node.ID() + ' ';
    EXPECT_EQ(all, order);
    EXPECT_EQ(shownTasks(), shownOrder);
    expectLinks();
  }

  std::vector<Task> tasks_;
  bool isFiltered_ = false;
  Answer answer_ = kAccept;
  std::set<std::string> corrected_;
};

TEST(ListVisitors, FindEachTaskWhereTheyHavePutItAndAsTheyHaveWrittenIt) {
  runVisitors<ListPlan>(8, 40);
}

}  // namespace
}  // namespace gantt
