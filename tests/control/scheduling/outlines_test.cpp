/*
 * Builds random trees of phases and tasks from a seed, plans each one, and compares the result as
 * text with that of a second chart whose limits and links were moved down to the tasks. Outline
 * keeps the model in items_ and links_ and turns it into charts; change() alters model and chart
 * in step, so that they can be compared again. The first test needs a fixed order: plan the chart,
 * plan a draft, let linksOfTasks read dates from both, then load and plan the second chart. The
 * second test runs the resource scheduler on both charts and needs no draft, because its links
 * join all tasks of both ends.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <ranges>
#include <set>
#include <sstream>

#include "support/control/plans.h"

// Random outlines whose phases have links and limits get the same dates as plans in which only
// tasks have them.
namespace gantt {
namespace {

using namespace support;

// Both lie outside the days used here (at most 60), so that max() with kNone and min() with kNever
// leave the other limit as it is. kNone also stands for the missing parent of a top item.
constexpr int kNone = -1, kNever = 1000;
// The fields behind those of the built-in table.
enum { kFrom = kTeam + 1, kUntil, kBegun, kLateStart, kLateEnd, kTotal, kFree };

struct Item {
  int parent;
  int number;  // among its siblings
  int duration;
  int from = kNone, until = kNever, begun = kNone;  // days in March
  // Deleted items stay in the vector with false here, because an item's index is also its record
  // ID and the parent of others.
  bool isThere = true;
};

// The first letter of the type tells which end of the predecessor counts, the second which end of
// the successor: "SF" goes from a start to an end.
struct Link {
  int to, from;
  std::string type;
  int lag;
  // Orders the set by all four members, so one pair may have several links if type or lag differ,
  // while exact duplicates merge.
  auto operator<=>(const Link&) const = default;
  bool leavesStart() const { return type[0] == 'S'; }
  bool reachesStart() const { return type[1] == 'S'; }
};

class Outline {
 public:
  // The same seed repeats the same outline with one standard library; others may draw other
  // numbers. Items must exist before links, as pickItem() needs at least one. There can be fewer
  // links than items, since addLink() may refuse a pair.
  explicit Outline(unsigned seed) : random_(seed) {
    grow(kNone, 0);
    for (int count = size(); count > 0; --count) addLink();
  }

  YcGantt chart() const { return load(items_, links_); }
  // The limits of phases are those of their tasks, too.
  YcGantt chartOfTasks(const std::set<Link>& links) const {
    // One pass is enough, because a parent has passed its own limits on before its children read
    // them: with 5 on a phase, none on its subphase and 3 on the task, the task gets 5. Phases are
    // cleared only afterwards, or nothing would be left to pass down.
    std::vector<Item> items = items_;
    for (Item& item : items) {  // parents first
      if (item.parent == kNone) continue;
      const Item& phase = items[item.parent];
      item.from = std::max(item.from, phase.from);
      item.until = std::min(item.until, phase.until);
    }
    for (int item = 0; item < size(); ++item)
      if (isPhase(item)) items[item].from = kNone, items[item].until = kNever;
    return load(items, links);
  }

  // Links to the end of a phase move it in a forward plan, as links from its start do in a backward
  // one. Without them, the plan tells which task they bind.
  YcGantt draft(bool isForward) const {
    std::set<Link> links = links_;
    // Forward this drops FF and SF links into phases, backward SS and SF links out of them.
    std::erase_if(links, [&](const Link& link) {
      return isForward ? !link.reachesStart() && isPhase(link.to)
                       : link.leavesStart() && isPhase(link.from);
    });
    return load(items_, links);
  }
  // What the links mean for tasks: a phase starts with its first task, and ends with the last one.
  std::set<Link> linksOfTasks(const YcGantt& chart, const YcGantt& draft, bool isForward) const {
    // Both plans must be scheduled already, as std::get throws on an empty date. The plan is held
    // by reference and has to outlive the function returned.
    const auto dateIn = [](const YcGantt& plan, int field) {
      return [&plan, field](int task) {
        return std::get<DateTime>(plan.NodeByID(std::to_string(task)).DataField(field));
      };
    };
    // The ends that such links can move come from the draft, the others from the finished chart.
    const auto startOf = isForward ? dateIn(chart, int(kStart)) : dateIn(draft, int(kLateStart));
    const auto endOf = isForward ? dateIn(draft, int(kEnd)) : dateIn(chart, int(kLateEnd));
    // What has begun ends no later for others.
    const auto lastDateOf = [&](int task) {
      // false sorts before true, so a begun task ending on day 30 loses to one not begun that ends
      // on day 12. Dates decide only among equals.
      return std::pair(items_[task].begun == kNone, endOf(task));
    };
    std::set<Link> found;
    for (const Link& link : links_) {
      // A task yields just itself, so links between tasks come out unchanged. The lists are not
      // empty: a phase has children that are there, and links of deleted items are gone.
      std::vector<int> before = tasksOf(link.from), after = tasksOf(link.to);
      if (link.leavesStart()) before = {*std::ranges::min_element(before, {}, startOf)};
      // Reversed, so that among equal dates the task with the highest index wins; max_element
      // alone would take the first.
      if (!link.reachesStart())
        after = {*std::ranges::max_element(after | std::views::reverse, {}, lastDateOf)};
      // An FS link from a phase with 2 tasks to one with 3 becomes 6 links, an SF link just one.
      for (const int from : before)
        for (const int to : after) found.insert({to, from, link.type, link.lag});
    }
    return found;
  }
  // For who knows only one type of links.
  std::set<Link> plainLinksOfTasks() const {
    // The lag is kept but the type is not, so an SS and an FF link with the same ends and lag
    // become one.
    std::set<Link> found;
    for (const Link& link : links_)
      for (const int from : tasksOf(link.from))
        for (const int to : tasksOf(link.to)) found.insert({to, from, "FS", link.lag});
    return found;
  }

  // One record more, less, or with another value.
  void change(YcGantt& chart) {
    const int item = pickItem();
    switch (pick(0, 5)) {
      case 0:
        // Either a child, which turns a task into a phase that keeps its links and limits, or a
        // sibling.
        add(pick(0, 1) ? item : items_[item].parent);
        chart.InsertNodeRecord(recordOf(size() - 1, items_.back()));
        return chart.EndLoading();
      // Item 0 always stays, so pickItem() finds something. Only the last sibling may go, which
      // keeps the numbers without gaps for add().
      case 1:
        // Those behind it would get other codes.
        if (item == 0 || isPhase(item) || items_[item].number < childrenOf(items_[item].parent))
          return;
        chart.NodeByID(std::to_string(item)).Delete();
        items_[item].isThere = false;
        // Only the model is told; the comparison relies on the chart dropping these links along
        // with the node.
        std::erase_if(links_,
                      [&](const Link& link) { return link.from == item || link.to == item; });
        return;
      case 2:
        // A refused or duplicate link gives nullptr and leaves the chart without a new record.
        if (const Link* const link = addLink()) chart.InsertLinkRecord(recordOf(*link));
        return chart.EndLoading();
      case 3:
        // The extracted node lives until the end of the statement, long enough to build the record
        // from it.
        if (!links_.empty())
          chart.DeleteLinkRecord(recordOf(links_.extract(links_.begin()).value()));
        return;
      case 4:
        items_[item].from = pick(1, 40);
        break;
      default:
        if (isPhase(item)) return;
        items_[item].duration = pick(0, 6);
    }
    chart.UpdateNodeRecord(recordOf(item, items_[item]));
  }

  // Lists tasks only, as phases are what differs between the two charts. Dates become day numbers
  // in March, a missing date 0, and a float that is not there is left out.
  std::string resultsIn(const YcGantt& chart) const {
    std::ostringstream text;
    for (const int task : tasksOf(kNone)) {
      const FieldValues values = chart.NodeByID(std::to_string(task)).AllData();
      text << '\n' << codeOf(task) << ':';
      constexpr int kDates[] = {kStart, kEnd, kLateStart, kLateEnd};
      for (const int field : kDates) {
        const auto* const date = std::get_if<DateTime>(&values[field]);
        text << ' ' << (date ? (*date - march(0)) / std::chrono::days(1) : 0);
      }
      for (const int field : {kTotal, kFree})
        if (const int* const days = std::get_if<int>(&values[field])) text << " float " << *days;
    }
    return text.str();
  }

 private:
  // Both bounds are included. Each call advances random_, so adding or reordering calls changes
  // the outlines of all seeds.
  int pick(int first, int last) { return std::uniform_int_distribution(first, last)(random_); }
  int size() const { return static_cast<int>(items_.size()); }
  int pickItem() {
    int item = pick(0, size() - 1);
    while (!items_[item].isThere) item = pick(0, size() - 1);
    return item;
  }

  void add(int parent) {
    // Braces evaluate from left to right, so the draws keep their order. A limit may contradict
    // another, such as from 30 and until 10, and phases get limits as well as tasks.
    items_.push_back({parent, childrenOf(parent) + 1, pick(0, 6)});
    if (pick(0, 5) == 0) items_.back().from = pick(2, 30);
    if (pick(0, 9) == 0) items_.back().until = pick(10, 60);
    if (pick(0, 9) == 0) items_.back().begun = pick(1, 20);
  }
  // Depth runs from 0 to 3, so an outline has at most four levels, each group starting with one to
  // three siblings.
  void grow(int parent, int depth) {
    for (int count = pick(1, 3); count > 0; --count) {
      add(parent);
      if (depth < 3 && pick(0, 1)) grow(size() - 1, depth + 1);
    }
  }
  // From one to another that stands below it, so that there are no circles.
  const Link* addLink() {
    static constexpr const char* kTypes[] = {"FS", "FS", "SS", "FF", "SF"};
    int from = pickItem(), to = pickItem();
    // Codes are compared as text, which fits the outline only while numbers have one digit ("10"
    // sorts before "2"). Three siblings and five changes make at most 8.
    if (codeOf(from) > codeOf(to)) std::swap(from, to);
    // Also refuses an item linked to itself. The other direction needs no check, since an inner
    // code sorts behind its outer one.
    if (isWithin(to, from)) return nullptr;
    const auto [link, isNew] = links_.insert({to, from, kTypes[pick(0, 4)], pick(0, 3)});
    return isNew ? &*link : nullptr;
  }

  std::string codeOf(int item) const {
    const auto [parent, number, duration, from, until, begun, isThere] = items_[item];
    return (parent == kNone ? "" : codeOf(parent) + '.') + std::to_string(number);
  }
  // An item is within itself, and everything is within kNone, which is how tasksOf(kNone) gets all
  // tasks.
  bool isWithin(int item, int outer) const {
    while (item != kNone && item != outer) item = items_[item].parent;
    return item == outer;
  }
  // Deleted children do not count, so a phase that loses its last child is a task again.
  int childrenOf(int item) const {
    const auto isChild = [&](const Item& other) { return other.isThere && other.parent == item; };
    return static_cast<int>(std::ranges::count_if(items_, isChild));
  }
  bool isPhase(int item) const { return childrenOf(item) > 0; }
  std::vector<int> tasksOf(int outer) const {
    std::vector<int> tasks;
    for (int item = 0; item < size(); ++item)
      if (items_[item].isThere && !isPhase(item) && isWithin(item, outer)) tasks.push_back(item);
    return tasks;
  }

  static YcGantt emptyChart() {
    using enum YcDataTableFieldType;
    YcGantt chart(testLook());
    chart.SetVisibleProjectStart(march(1));
    chart.SetVisibleProjectEnd(march(400));
    const YcDataTableCollection tables = chart.DataTableCollection();
    // So that two tasks can have several links.
    tables.DataTableByName("Relation").DataTableFieldCollection().Add("ID").SetPrimaryKey(true);
    const YcScheduler scheduler = chart.Scheduler();
    // The order has to match the enum above and the end of recordOf(), since the tests address
    // these fields by constants.
    const struct {
      const char* name;
      YcDataTableFieldType type;
      void (YcScheduler::*set)(int) const;
    } fields[] = {
        {"From", ycDataTableFieldDateTimeType,
         &YcScheduler::SetStartDateNotEarlierThanDataFieldIndex},
        {"Until", ycDataTableFieldDateTimeType, &YcScheduler::SetEndDateNotLaterThanDataFieldIndex},
        {"Begun", ycDataTableFieldDateTimeType, &YcScheduler::SetActualStartDateDataFieldIndex},
        {"Late start", ycDataTableFieldDateTimeType, &YcScheduler::SetLateStartDateDataFieldIndex},
        {"Late end", ycDataTableFieldDateTimeType, &YcScheduler::SetLateEndDateDataFieldIndex},
        {"Total", ycDataTableFieldIntegerType, &YcScheduler::SetTotalFloatDataFieldIndex},
        {"Free", ycDataTableFieldIntegerType, &YcScheduler::SetFreeFloatDataFieldIndex},
    };
    for (const auto& [name, type, set] : fields) {
      const YcDataTableField field =
          tables.DataTableByName("Maindata").DataTableFieldCollection().Add(name);
      field.SetType(type);
      (scheduler.*set)(field.DataFieldIndex());
    }
    return chart;
  }
  // Limits and durations come from the items passed in, but codes and phases from items_, so both
  // must have the same structure.
  YcGantt load(const std::vector<Item>& items, const std::set<Link>& links) const {
    YcGantt chart = emptyChart();
    for (int item = 0; item < size(); ++item)
      if (items[item].isThere) chart.InsertNodeRecord(recordOf(item, items[item]));
    for (const Link& link : links) chart.InsertLinkRecord(recordOf(link));
    chart.EndLoading();
    chart.GroupNodes(true);
    return chart;
  }
  FieldValues recordOf(int item, const Item& values) const {
    const auto date = [](int day) {
      return day == kNone || day == kNever ? FieldValue() : march(day);
    };
    const std::string code = codeOf(item), crew = "Crew " + std::to_string(item % 3);
    FieldValues record{std::to_string(item), code, {}, {}, values.duration};
    // Items 0 to 2 get 0, 3 to 5 get 1, 6 to 8 get 2; together with item % 3 for the crew, nine
    // items cover all pairs.
    record.push_back(item / 3 % 3);  // the direction in which a resource scheduler plans it
    // Phases have no crew, so that only tasks take up capacity.
    record.insert(record.end(), {code, isPhase(item) ? "" : crew});
    record.insert(record.end(), {date(values.from), date(values.until), date(values.begun)});
    return record;
  }
  static FieldValues recordOf(const Link& link) {
    const std::string ends[] = {std::to_string(link.from), std::to_string(link.to)};
    // Made of everything that distinguishes links in the set, as in "3-7FS2", so a record built
    // again for deletion has the same ID.
    const std::string id = ends[0] + '-' + ends[1] + link.type + std::to_string(link.lag);
    return {ends[0], ends[1], link.type, link.lag, id};
  }

  std::mt19937 random_;
  std::vector<Item> items_;  // in the order of records, parents first
  std::set<Link> links_;
};

TEST(Outlines, HaveTheDatesAndFloatsOfTheirTasksAfterEachChange) {
  for (unsigned seed = 1; seed <= 60; ++seed) {
    // Every third seed plans backward from day 200, the others forward from day 1.
    const bool isForward = seed % 3 != 0;
    const auto schedule = [&](const YcGantt& chart) {
      const DateTime border = march(isForward ? 1 : 200);
      chart.Scheduler().ScheduleProject(isForward ? border : kNoDate, isForward ? kNoDate : border);
    };
    Outline outline(seed);
    YcGantt chart = outline.chart();
    // schedule() is called just once for this chart; after later changes its dates must follow by
    // themselves.
    chart.Scheduler().SetAutomaticSchedulingEnabled(true);
    schedule(chart);
    // Round 0 compares the outline as it was built.
    for (int change = 0; change < 6; ++change) {
      if (change > 0) outline.change(chart);
      const YcGantt draft = outline.draft(isForward);
      schedule(draft);
      const YcGantt other = outline.chartOfTasks(outline.linksOfTasks(chart, draft, isForward));
      schedule(other);
      ASSERT_EQ(outline.resultsIn(chart), outline.resultsIn(other))
          << "seed " << seed << ", change " << change;
    }
  }
}

TEST(Outlines, HaveTheDatesOfTheirTasksAlsoWhereCrewsAreShared) {
  for (unsigned seed = 1; seed <= 60; ++seed) {
    const Outline outline(seed);
    const auto plan = [&](const YcGantt& chart) {
      // Each crew has a capacity of 1 from the first day, so its tasks compete.
      for (const char* const crew : {"Crew 0", "Crew 1", "Crew 2"})
        chart.HistogramCollection().CreateHistogram(crew).CurveCollection().Add(crew).SetValues(
            march(1), "1");
      const YcResourceScheduler1 planner = chart.ResourceScheduler1();
      planner.SetResourceNameNodeDataField(kTeam);
      planner.SetVariableTimeNodeDataField(kDuration);
      planner.SetResultStartDateNodeDataField(kStart);
      planner.SetResultEndDateNodeDataField(kEnd);
      // The position of the lag in a link record.
      planner.SetLinkDurationDataField(3);
      planner.SetReleaseDateNodeDataField(kFrom);
      planner.SetDueDateNodeDataField(kUntil);
      // Six seeds in a row cover all four combinations of these two settings: 2 has neither, 3 has
      // both.
      if (seed % 3 == 0) planner.SetPlanningStrategyNodeDataField(kDone);
      if (seed % 2)
        planner.SetPlanningStrategy(YcResourceSchedulingPlanningStrategy::ycResSchedPSJIT);
      planner.Run();
      return outline.resultsIn(chart);
    };
    ASSERT_EQ(plan(outline.chart()), plan(outline.chartOfTasks(outline.plainLinksOfTasks())))
        << "seed " << seed;
  }
}

}  // namespace
}  // namespace gantt
