// A day in a plain list: visitors type, shift, link, copy and move tasks, while a filter hides some
// and the application corrects or refuses what they do. A model knows the order and the values.
#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "support/control/visited_tasks.h"

namespace gantt {
namespace {

using namespace support;
using Value = TaskModel::Value;

struct Task {
  std::string id;
  TaskModel own;
};

class ListPlan : VisitedPlan {
 public:
  explicit ListPlan(unsigned seed) : VisitedPlan({"List", ""}) {
    dice.seed(seed);
    showInColumns(kColumns);
    chart.SetSize(1500, 2000);
    chart.SetVisibleProjectStart(march(1));
    chart.SetVisibleProjectEnd(march(90));
    chart.SetVerticalNodeMovementAllowed(true);
    chart.SetSelectedNodesMovingTogether(true);
    const YcFilterSubCondition open = chart.FilterCollection().Add("Open").AddSubCondition(-1);
    open.SetDataFieldIndex(kDone);
    open.SetOperator(YcOperator::ycIntLess);
    open.SetComparisonValueAsString("50");
    for (int task = 0; task < 7; ++task) {
      const int start = anyWorkday(), work = 1 + upTo(4), end = endAfter(start, work);
      Task one{std::to_string(101 + task),
               {{{kName, std::string(1, char('a' + task))},
                 {kStart, start},
                 {kEnd, end},
                 {kDuration, work},
                 {kDone, upTo(100)}}}};
      insertRecord(one);
      tasks_.push_back(one);
      log_ += "\n" + one.id + (isHidden(one) ? " done" : " open");
    }
    chart.EndLoading();
    chart.YcNodeModifying([this](auto& event) {
      isAsked_ = true;
      if (answer_ == kRefuse) event.ReturnStatus = YcReturnStatus::ycRetStatFalse;
      if (answer_ == kCorrect) {
        event.Node.SetDataField(kDuration, 2);
        corrected_.insert(event.Node.ID());
      }
    });
  }

  void run(int steps) {
    expectAll();
    for (int step = 0; step < steps && !testing::Test::HasFailure(); ++step) {
      const std::vector<int> rows = readRows();
      if (rows.empty()) {
        show(false);
        continue;
      }
      const int row = upTo(int(rows.size()) - 1), item = rows[row];
      const std::vector<Task> before = tasks_;
      isAsked_ = false;
      corrected_.clear();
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
      for (const std::string& id : corrected_)
        if (Task* const task = find(id)) task->own.take({{kDuration, 2}});
      answer_ = kAccept;
      expectAll();
    }
  }

 private:
  using Link = std::pair<std::string, std::string>;
  enum Answer { kAccept, kRefuse, kCorrect };
  static constexpr std::initializer_list<NodeField> kColumns{kName, kStart, kEnd, kDuration};

  void insertRecord(const Task& task) {
    chart.InsertNodeRecord({task.id, std::get<std::string>(task.own.values.at(kName)),
                            march(task.own.number(kStart)), march(task.own.number(kEnd)),
                            task.own.number(kDuration), task.own.number(kDone)});
  }
  Task* find(const std::string& id) {
    const auto task = std::ranges::find(tasks_, id, &Task::id);
    return task == tasks_.end() ? nullptr : &*task;
  }
  bool isHidden(const Task& task) const { return isFiltered_ && task.own.number(kDone) >= 50; }
  std::vector<int> readRows() const {
    std::vector<int> rows;
    for (int item = 0; item < int(tasks_.size()); ++item)
      if (!isHidden(tasks_[item])) rows.push_back(item);
    return rows;
  }

  void show(bool filtered) {
    log_ += filtered ? "\nfilter" : "\nno filter";
    isFiltered_ = filtered;
    chart.SetDataFilter(filtered ? chart.FilterCollection().FilterByName("Open") : YcFilter());
  }
  void saveAndOpen() {
    log_ += "\nsave and open";
    const ScratchFolder folder;
    chart.Save(folder / "plan.csv");
    chart.Open(folder / "plan.csv");
  }

  void type(int item, int row) {
    const NodeField field = oneOf(kColumns);
    TaskModel& task = tasks_[item].own;
    const Value value = field == kStart      ? Value(anyWorkday())
                        : field == kEnd      ? Value(endAfter(task.number(kStart), 1 + upTo(5)))
                        : field == kDuration ? Value(1 + upTo(6))
                                             : Value(std::string(1 + upTo(9), 'n'));
    const auto* const number = std::get_if<int>(&value);
    log_ += "\ntype " + (number ? std::to_string(*number) : std::get<std::string>(value)) +
            " into field " + std::to_string(field) + " of " + tasks_[item].id;
    typeIntoRow(row, field, value);
    task.take({{field, value}});
  }

  void mark(const std::vector<int>& items) {
    for (const YcNode& node : chart.NodeCollection()) node.SetMarked(false);
    for (const int item : items) chart.NodeByID(tasks_[item].id).SetMarked(true);
  }
  std::vector<int> markSome(const std::vector<int>& rows, int item) {
    std::vector<int> marked;
    for (const int each : rows)
      if (each == item || upTo(3) == 0) marked.push_back(each);
    mark(marked);
    log_ += " with";
    for (const int each : marked) log_ += " " + tasks_[each].id;
    return marked;
  }

  // By a week.
  void shift(const std::vector<int>& rows, int item) {
    constexpr int kWidthOfWeek = 77;
    log_ += "\nshift " + tasks_[item].id;
    const std::vector<int> marked = markSome(rows, item);
    const bool isBack = tasks_[item].own.number(kStart) > 15;
    const YcRect diagram = chart.ComponentRect(YcComponentType::ycDiagramComponent);
    const YcPoint bar = chart.NodeByID(tasks_[item].id)
                            .GetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                                               YcNodeReferencePoint::ycNRPCenterCenter)
                            .value();
    const int x = diagram.Left + bar.X;
    if (x < diagram.Left || x >= diagram.Right) return mark({});
    const std::string y = std::to_string(diagram.Top + bar.Y);
    post({{"cmd", "mouseldown"}, {"x", std::to_string(x)}, {"y", y}});
    post({{"cmd", "mouselup"},
          {"x", std::to_string(isBack ? x - kWidthOfWeek : x + kWidthOfWeek)},
          {"y", y}});
    for (const int each : marked) {
      if (!isAsked_) break;  // a link that lies over the bar has taken the press
      for (const int field : {kStart, kEnd}) {
        Value& day = tasks_[each].own.values[field];
        day = std::get<int>(day) + (isBack ? -7 : 7);
      }
    }
    mark({});
  }

  void drag(const std::vector<int>& rows, int from, int to) {
    const bool isUpperHalf = heads();
    log_ += "\ndrag " + tasks_[rows[from]].id + (isUpperHalf ? " above " : " below ") +
            tasks_[rows[to]].id;
    const std::vector<int> marked = markSome(rows, rows[from]);
    postAtRow(from, "mouseldown", 60);
    postAtRow(to, "mouselup", 60, isUpperHalf ? -6 : 6);
    mark({});
    const bool isBesideItself = to == (isUpperHalf ? from + 1 : from - 1) || to == from;
    if (isBesideItself || std::ranges::count(marked, rows[to])) return;
    const int at = placeBeside(rows[to], isUpperHalf);
    std::vector<Task> before, moved, behind;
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
    int at = target;
    while (at > 0 && isHidden(tasks_[at - 1])) --at;
    return at == 0 ? target : at;
  }

  void paste(const std::vector<int>& rows) {
    const bool cuts = heads(), isAfter = heads();
    log_ += cuts ? "\ncut" : "\ncopy";
    const std::vector<int> marked = markSome(rows, rows[upTo(int(rows.size()) - 1)]);
    std::vector<Task> copies;
    const std::set<Link> linksBefore = links_;
    for (const int item : marked) copies.push_back(tasks_[item]);
    post({{"cmd", "key"}, {"key", cuts ? "88" : "67"}, {"control", "1"}});
    if (cuts) {
      for (const Task& copy : copies) {
        std::erase_if(tasks_, [&](const Task& task) { return task.id == copy.id; });
        std::erase_if(links_, [&](const Link& link) {
          return link.first == copy.id || link.second == copy.id;
        });
      }
    }
    // What the filter takes may have changed since.
    if (upTo(3) == 0) show(!isFiltered_);
    const std::vector<int> leftRows = readRows();
    if (leftRows.empty()) return;
    const int target = leftRows[upTo(int(leftRows.size()) - 1)];
    mark({target});
    log_ += (isAfter ? "\npaste behind " : "\npaste before ") + tasks_[target].id;
    post({{"cmd", "key"}, {"key", "86"}, {"control", "1"}, {"shift", isAfter ? "1" : "0"}});
    std::set<int> ids;
    for (const YcNode& node : chart.NodeCollection())
      if (!find(node.ID())) ids.insert(std::stoi(node.ID()));
    ASSERT_EQ(ids.size(), copies.size()) << log_;
    std::map<std::string, std::string> copyOf;
    for (auto id = ids.begin(); Task & copy : copies) {
      copyOf[copy.id] = std::to_string(*id);
      copy.id = std::to_string(*id++);
    }
    tasks_.insert(tasks_.begin() + placeBeside(target, !isAfter), copies.begin(), copies.end());
    for (const auto& [from, to] : linksBefore)
      if (copyOf.contains(from) && copyOf.contains(to)) links_.emplace(copyOf[from], copyOf[to]);
    mark({});
  }

  void link(int from, int to) {
    if (from == to) return;
    const Link link(tasks_[from].id, tasks_[to].id);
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
      post({{"cmd", command},
            {"x", std::to_string(diagram.Left + bar.X)},
            {"y", std::to_string(diagram.Top + bar.Y)}});
      command = "mouselup";
    }
    chart.SetInteractionMode(YcInteractionMode::ycArrow);
    links_.insert(link);
  }

  void expectAll() {
    SCOPED_TRACE(log_);
    EXPECT_EQ(chart.NodeCollection().Count(), std::ssize(tasks_));
    std::string order, shownOrder, all, allOrder;
    for (const Task& task : tasks_) {
      SCOPED_TRACE("task " + task.id);
      const YcNode node = chart.NodeByID(task.id);
      ASSERT_TRUE(node);
      for (const auto& [field, value] : task.own.values)
        EXPECT_EQ(valueIn(node, field), value) << "field " << field;
      EXPECT_EQ(node.NodeRowInView(), !isHidden(task));
      if (!isHidden(task)) order += task.id + ' ';
      allOrder += task.id + ' ';
    }
    const YcNodeCollection shown = chart.NodeCollection();
    for (const YcNode& node : shown) all += node.ID() + ' ';
    EXPECT_EQ(all, allOrder);
    shown.SelectNodes(YcSelectionType::ycAllVisible);
    for (const YcNode& node : shown) shownOrder += node.ID() + ' ';
    EXPECT_EQ(shownOrder, order);
    std::set<Link> links;
    for (const YcLink& link : chart.LinkCollection())
      links.emplace(link.PredecessorNode().ID(), link.SuccessorNode().ID());
    EXPECT_EQ(links, links_);
  }

  std::vector<Task> tasks_;
  std::set<Link> links_;
  bool isFiltered_ = false;
  bool isAsked_ = false;
  Answer answer_ = kAccept;
  std::set<std::string> corrected_;
  std::string log_;
};

// For others: --gtest_shuffle --gtest_repeat=100.
TEST(ListVisitors, FindEachTaskWhereTheyHavePutItAndAsTheyHaveWrittenIt) {
  constexpr unsigned kRuns = 8;
  const unsigned first =
      GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() * kRuns : 0;
  for (unsigned seed = first; seed < first + kRuns && !HasFailure(); ++seed) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    ListPlan(seed).run(40);
  }
}

}  // namespace
}  // namespace gantt
