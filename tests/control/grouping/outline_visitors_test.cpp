// Visitors type, drag, copy, cut, indent and delete in an outline, while phases are folded, a
// filter hides tasks, and the plan is saved and opened. A plain list knows where each task must
// stand then, and what its fields must be.
#include <gtest/gtest.h>

#include <algorithm>
#include <iterator>
#include <set>

#include "support/control/outlines.h"
#include "support/control/visited_tasks.h"

namespace gantt {
namespace {

using namespace support;
using Value = TaskModel::Value;

// The tree is kept in the levels alone. They start at 1 in the plan, but at 0 in the lists that
// copiesOf() makes, where they are added to the level of the target.
struct Item {
  std::string id;
  int level;
  TaskModel own;  // a phase shows the dates of what is below it
};

// In the order of the rows, so that a phase ends before the next item that is no deeper.
class TaskList {
 public:
  int size() const { return static_cast<int>(items_.size()); }
  Item& operator[](int index) { return items_[index]; }
  const Item& operator[](int index) const { return items_[index]; }
  // Gives size() for an unknown ID, which newIds() relies on.
  int find(const std::string& id) const {
    return static_cast<int>(std::ranges::find(items_, id, &Item::id) - items_.begin());
  }

  // The index behind the whole branch. With levels 1, 2, 3, 2, 1 the first item ends at 4 and the
  // second at 3; a task without any below it ends at the next index.
  int endOf(int item) const {
    int end = item + 1;
    while (end < size() && items_[end].level > items_[item].level) ++end;
    return end;
  }
  bool isPhase(int item) const { return endOf(item) > item + 1; }
  int parentOf(int item) const {  // −1 at the top
    int above = item - 1;
    while (above >= 0 && items_[above].level >= items_[item].level) --above;
    return above;
  }
  int siblingBefore(int item) const {  // −1 without one
    int before = item - 1;
    while (before >= 0 && items_[before].level > items_[item].level) --before;
    // The search stops at the first item that is no deeper. If that one is higher up, it is the
    // parent, and there is no sibling before.
    return before >= 0 && items_[before].level == items_[item].level ? before : -1;
  }

  void insert(int at, Item item) { items_.insert(items_.begin() + at, std::move(item)); }
  // With all below it. `to` counts the items as they are before the move.
  void move(int item, int to, int level) {
    // The end has to be found before the levels change, since it is derived from them. `deeper` is
    // negative when the branch goes up.
    const int end = endOf(item), deeper = level - items_[item].level;
    for (int each = item; each < end; ++each) items_[each].level += deeper;
    const auto begin = items_.begin();
    // Only one of the two rotations can apply. With `to` equal to the end of the branch neither
    // does, and just the levels change, which is what outdent() needs. Moving the second of four
    // tasks to 4 leaves it last, at index 3.
    if (to < item) std::rotate(begin + to, begin + item, begin + end);
    if (to > end) std::rotate(begin + item, begin + end, begin + to);
  }
  // Branches that stand in order, each without what is below another.
  void moveAll(const std::vector<int>& tops, int to, int level) {
    std::vector<Item> before, moved, behind;
    for (int item = 0; item < size(); ++item) {
      const auto top =
          std::ranges::find_if(tops, [&](int each) { return each <= item && item < endOf(each); });
      (top != tops.end() ? moved : item < to ? before : behind).push_back(items_[item]);
      // The whole branch shifts by as much as its top, so its inner levels stay as they were.
      // items_ still has the former levels here, as only the copies are changed.
      if (top != tops.end()) moved.back().level += level - items_[*top].level;
    }
    items_ = std::move(before);
    items_.insert(items_.end(), moved.begin(), moved.end());
    items_.insert(items_.end(), behind.begin(), behind.end());
  }
  // What is below it takes its place.
  void remove(int item) {
    // The end is read once, before the loop, because lowering the levels would alter it. Levels 1,
    // 2, 3 without the first become 1, 2.
    for (int each = item + 1, end = endOf(item); each < end; ++each) --items_[each].level;
    items_.erase(items_.begin() + item);
  }

  std::map<int, Value> valuesOf(int item) const {
    std::map<int, Value> values = items_[item].own.values;
    if (!isPhase(item)) return values;
    // Both are replaced for certain: the last item of a branch has nothing below it, so at least
    // one task with dates of its own is met.
    int start = INT_MAX, end = 0;
    for (int below = item + 1; below < endOf(item); ++below) {
      // What a phase has as its own dates is out of date while there are tasks below it, so only
      // those tasks count, however deep they are.
      if (isPhase(below)) continue;
      start = std::min(start, items_[below].own.number(kStart));
      end = std::max(end, items_[below].own.number(kEnd));
    }
    values[kStart] = start;
    values[kEnd] = end;
    values[kDuration] = workBetween(start, end);
    return values;
  }
  std::string placeOf(int item, Outline outline) const {
    if (outline == Outline::byLevels) return std::to_string(items_[item].level);
    const int parent = parentOf(item);
    if (outline == Outline::byParents) return parent < 0 ? "" : items_[parent].id;
    // A code is the number among the siblings behind the code of the parent. With levels 1, 1, 2,
    // 2, 2 the last item has two siblings before it and its parent has one, which gives 2.3.
    int number = 1;
    for (int before = siblingBefore(item); before >= 0; before = siblingBefore(before)) ++number;
    return (parent < 0 ? "" : placeOf(parent, outline) + ".") + std::to_string(number);
  }

 private:
  std::vector<Item> items_;
};

// Each step is done twice, by mouse, keys or calls in the chart and by index in plan_, and then
// expectAllInPlace() compares the two. Only the folding isn't kept in the list; it is read from
// the chart.
class OutlinePlan : VisitedRows {
 public:
  explicit OutlinePlan(unsigned seed)
      : VisitedRows(kOutlines[seed % 3], seed, kColumns), outline_(Outline(seed % 3)) {
    // isHidden() repeats both filters for the list, so their limits have to agree with kMostlyDone
    // and kDayOfEarly.
    addFilter("Open", kDone, YcOperator::ycIntLess, std::to_string(kMostlyDone));
    addFilter("Early", kEnd, YcOperator::ycDateEarlier, "#29.03.2027#");
    for (int task = 0; task < 9; ++task) {
      // At most one level deeper than the task before it, as nothing may lie two levels below its
      // parent. After level 2 come 1, 2 or 3.
      const int level = task == 0 ? 1 : 1 + upTo(plan_[task - 1].level);
      plan_.insert(task, {std::to_string(101 + task), level,
                          anyTask(std::string(1, static_cast<char>('a' + task)))});
    }
    for (int task = 0; task < plan_.size(); ++task)
      insertRecord(plan_[task].id, plan_[task].own, plan_.placeOf(task, outline_));
    chart.EndLoading();
    // Connected after loading. isAsked_ tells the steps whether the chart raised the event at all,
    // and refuses_ is the answer that it gets.
    chart.YcNodeModifying([this](auto& event) {
      isAsked_ = true;
      if (refuses_) event.ReturnStatus = YcReturnStatus::ycRetStatFalse;
    });
  }

  void run(int steps) {
    expectAllInPlace();
    for (int step = 0; step < steps && !testing::Test::HasFailure(); ++step) {
      const std::vector<int> rows = readRows();
      // A filter may hide all tasks. Taking it away uses up the step, so that the next one has
      // rows to choose from.
      if (rows.empty()) {
        show("");
        continue;
      }
      // `row` counts what is in sight and is for the mouse, while `item` is the index in plan_.
      // They differ as soon as something is folded or hidden.
      const int row = upTo(static_cast<int>(rows.size()) - 1), item = rows[row];
      const TaskList before = plan_;
      isAsked_ = false;
      // One step in eight is to be refused, as upTo(7) has eight results.
      refuses_ = upTo(7) == 0;
      switch (upTo(18)) {
        case 0:
          show(oneOf<std::string>({"", "Open", "Early"}));
          break;
        case 1:
          saveAndOpen();
          break;
        case 2:
        case 3:
          fold(item);
          break;
        case 4:
          indent(item);
          break;
        case 5:
          outdent(item);
          break;
        case 6:
          if (plan_.size() > 4) remove(item);
          break;
        case 7:
        case 8:
          if (plan_.size() < 30) paste(rows);
          break;
        case 9:
          type(item, row);
          break;
        case 10:
          shift(item);
          break;
        case 11:
          if (plan_.size() < 30) draw(rows, row);
          break;
        case 12:
          link(item);
          break;
        case 13:
        case 14:
          dragSeveral(rows, row);
          break;
        case 15:
          if (plan_.size() < 30) copySeveral(rows, row);
          break;
        default:
          drag(rows, row, upTo(static_cast<int>(rows.size()) - 1));
      }
      // The steps change the list as if they were accepted, and the copy takes that back. A step
      // that did not raise the event can't have been refused, so its changes stay.
      if (refuses_ && isAsked_) {
        log_ += ", which is refused";
        plan_ = before;
      }
      expectAllInPlace();
    }
  }

 private:
  struct Place {
    int item;
    int level;
  };

  static constexpr std::initializer_list<NodeField> kColumns{kName, kStart, kEnd, kDone};
  static constexpr int kMostlyDone = 70, kDayOfEarly = 29;

  bool isHidden(int item) const {
    if (filter_.empty()) return false;
    // A phase is judged by the latest end below it, not by dates of its own.
    if (filter_ == "Early") return std::get<int>(plan_.valuesOf(item)[kEnd]) >= kDayOfEarly;
    const auto* const done = std::get_if<int>(&plan_[item].own.values.at(kDone));
    // An empty field holds text and no number, and such a task stays in sight.
    return done && *done >= kMostlyDone;
  }
  bool isFolded(int item) const {
    const YcGroup phase = headedBy(plan_[item].id);
    return phase && phase.Collapsed();
  }
  // A task that is no phase is in the group of its parent, whose ID differs, and gets an empty
  // group here.
  YcGroup headedBy(const std::string& id) const {
    YcGroup group = chart.NodeByID(id).SuperGroup();
    return group && group.ID() == id ? group : YcGroup();
  }
  bool isInSight(int item) const {
    if (isHidden(item)) return false;
    // A folded phase that the filter hides does not hide what is below it, so only phases that are
    // shown count.
    for (int above = plan_.parentOf(item); above >= 0; above = plan_.parentOf(above))
      if (!isHidden(above) && isFolded(above)) return false;
    return true;
  }
  std::vector<int> readRows() const {
    std::vector<int> rows;
    for (int item = 0; item < plan_.size(); ++item)
      if (isInSight(item)) rows.push_back(item);
    return rows;
  }

  void show(const std::string& filter) {
    filter_ = filter;
    setFilter(filter);
  }

  // A file has the dates that phases show, and none of their own.
  void saveAndOpen() {
    VisitedRows::saveAndOpen();
    // These dates matter later, when a phase loses all its tasks and shows its own again. The
    // order of the loop does not matter, since valuesOf() reads no dates of inner phases.
    for (int item = 0; item < plan_.size(); ++item) plan_[item].own.values = plan_.valuesOf(item);
  }

  void fold(int item) {
    if (!plan_.isPhase(item)) return;
    log_ += "\nfold " + plan_[item].id;
    if (const YcGroup phase = headedBy(plan_[item].id)) phase.SetCollapsed(!phase.Collapsed());
  }

  void indent(int item) {
    log_ += "\nindent " + plan_[item].id;
    int parent = plan_.siblingBefore(item);
    // Hidden siblings with nothing in sight below them are passed over. One that still shows
    // something below it ends the search, and as it is hidden itself, the task stays where it is.
    while (parent >= 0 && isHidden(parent) && !showsBelow(parent))
      parent = plan_.siblingBefore(parent);
    const bool moves = parent >= 0 && !isHidden(parent);
    EXPECT_EQ(chart.NodeByID(plan_[item].id).OutlineIndent(), moves && !refuses_);
    if (moves) plan_.move(item, plan_.endOf(parent), plan_[parent].level + 1);
  }
  bool showsBelow(int item) const {
    for (int below = item + 1; below < plan_.endOf(item); ++below)
      if (isInSight(below)) return true;
    return false;
  }

  // What followed it in its phase is below it then.
  void outdent(int item) {
    log_ += "\noutdent " + plan_[item].id;
    // Out of a phase at the top, the task gets no parent, and `above` is −1. Otherwise the phase
    // around its phase becomes the parent and must not be hidden.
    const int parent = plan_.parentOf(item), above = parent < 0 ? -1 : plan_.parentOf(parent);
    const bool moves = parent >= 0 && (above < 0 || !isHidden(above));
    EXPECT_EQ(chart.NodeByID(plan_[item].id).OutlineOutdent(), moves && !refuses_);
    if (moves) plan_.move(item, plan_.endOf(item), plan_[item].level - 1);
  }

  void remove(int item) {
    log_ += "\ndelete " + plan_[item].id;
    EXPECT_TRUE(chart.NodeByID(plan_[item].id).Delete());
    forget(item);
  }
  void forget(int item) {
    // The links go first, because after the removal the index means another item.
    forgetLinksOf(plan_[item].id);
    plan_.remove(item);
  }

  void link(int item) {
    const int other = upTo(plan_.size() - 1);
    // The link runs from the upper item to the lower one as they stand now. The other end may be
    // folded away or hidden.
    const Link link(plan_[std::min(item, other)].id, plan_[std::max(item, other)].id);
    if (item == other || !links_.insert(link).second) return;
    log_ += "\nlink " + link.first + " to " + link.second;
    chart.InsertLinkRecord({link.first, link.second});
    chart.EndLoading();
  }

  // A branch with all that is in it, or some tasks. A folded phase brings its own.
  void paste(const std::vector<int>& rows) {
    const bool cuts = upTo(2) == 0, isAfter = heads();
    std::vector<int> marked;
    const int top = rows[upTo(static_cast<int>(rows.size()) - 1)];
    if (heads()) {
      for (int item = top; item < plan_.endOf(top); ++item) marked.push_back(item);
    } else {
      std::ranges::copy_if(rows, std::back_inserter(marked), [&](int) { return upTo(4) == 0; });
    }
    // What a filter hides can't be marked.
    std::erase_if(marked, [&](int item) { return isHidden(item); });
    mark(marked);
    // The chart takes along what is folded below a marked phase, so the list has to do so too.
    marked = withFolded(marked);

    // Copied before the cut, which takes the items and their links out of the list.
    const TaskList copies = copiesOf(marked);
    const std::set<Link> linksBefore = links_;
    cutOrCopy(cuts);
    if (cuts)
      for (auto item = marked.rbegin(); item != marked.rend(); ++item) forget(*item);
    expectAllInPlace();
    const std::vector<int> left = readRows();
    if (left.empty() || testing::Test::HasFailure()) return;

    const int target = left[upTo(static_cast<int>(left.size()) - 1)];
    mark({target});
    // Always a sibling of the target, behind its whole branch or before it. Unlike in placeAt(),
    // an open phase doesn't take the tasks in.
    const Place place{isAfter ? plan_.endOf(target) : target, plan_[target].level};
    pasteBeside(isAfter);
    copyLinks(linksBefore, insertCopies(copies, place));
  }
  TaskList copiesOf(const std::vector<int>& items) const {
    TaskList copies;
    for (const int item : items) {
      int level = 0;
      for (int above = plan_.parentOf(item); above >= 0; above = plan_.parentOf(above))
        level += std::ranges::count(items, above);
      copies.insert(copies.size(), {plan_[item].id, level, {plan_.valuesOf(item)}});
    }
    return copies;
  }
  std::map<std::string, std::string> insertCopies(const TaskList& copies, Place place) {
    // The set sorts the IDs as numbers, and the chart gives them in the order of the rows, so the
    // first new ID belongs to the first copy.
    const std::set<int> ids = newIds();
    EXPECT_EQ(std::ssize(ids), copies.size()) << log_;
    std::map<std::string, std::string> copyOf;
    for (int copy = 0; const int id : ids) {
      // A wrong count has been reported above; this keeps the loop from reading behind the copies.
      if (copy == copies.size()) break;
      copyOf[copies[copy].id] = std::to_string(id);
      plan_.insert(place.item + copy,
                   {std::to_string(id), place.level + copies[copy].level, copies[copy].own});
      ++copy;
    }
    return copyOf;
  }
  std::vector<int> withFolded(const std::vector<int>& marked) const {
    // A set, because a folded phase and a task in it may both be marked, and because the result
    // has to be in the order of the rows.
    std::set<int> all(marked.begin(), marked.end());
    for (const int item : marked)
      for (int below = item + 1; isFolded(item) && below < plan_.endOf(item); ++below)
        if (!isHidden(below)) all.insert(below);
    return {all.begin(), all.end()};
  }
  void mark(const std::vector<int>& items) {
    std::set<std::string> ids;
    for (const int item : items) ids.insert(plan_[item].id);
    log_ += "\nmark";
    VisitedRows::mark(ids);
  }

  void type(int item, int row) {
    // The dates of a phase come from its tasks, so only its name and what is done are typed.
    const NodeField field = plan_.isPhase(item) ? oneOf({kName, kDone}) : oneOf(kColumns);
    typeAny(row, plan_[item].id, field, plan_[item].own);
  }

  // What half a row means. The lower one leads into an open phase, and else behind the task.
  Place placeAt(int target, bool isUpperHalf) const {
    const int level = plan_[target].level;
    if (isUpperHalf) return {target, level};
    // For an open phase at 2 on level 1 with two tasks below it, the lower half means index 3 on
    // level 2. If it is folded, it means index 5 on level 1.
    const bool leadsInside = plan_.isPhase(target) && !isFolded(target);
    return leadsInside ? Place{target + 1, level + 1} : Place{plan_.endOf(target), level};
  }

  static constexpr int kBehindSigns = 200;  // those that fold phases

  void drag(const std::vector<int>& rows, int from, int to) {
    const bool isUpperHalf = heads();
    log_ += "\ndrag " + plan_[rows[from]].id + (isUpperHalf ? " above " : " below ") +
            plan_[rows[to]].id;
    // Worked out before the mouse is used, because it depends on what is folded in the chart and
    // on where the tasks still are.
    const Place place = placeAt(rows[to], isUpperHalf);
    const bool moves = takesRow(rows, from, to, isUpperHalf) && !isBelowHidden(place);
    postAtRow(from, "mouseldown", kBehindSigns);
    postAtRow(to, "mouselup", kBehindSigns, isUpperHalf ? -6 : 6);
    EXPECT_EQ(isAsked_, moves) << log_;
    if (moves) plan_.move(rows[from], place.item, place.level);
  }
  // By one of them that is no phase.
  int markSeveral(const std::vector<int>& rows, std::vector<int>& marked) {
    std::ranges::copy_if(rows, std::back_inserter(marked), [&](int) { return upTo(3) == 0; });
    std::vector<int> grips;
    for (const int item : marked)
      if (!plan_.isPhase(item)) grips.push_back(item);
    // Without two marked tasks or one to grip, nothing has been marked in the chart yet, and −1
    // tells the callers to leave the step.
    if (marked.size() < 2 || grips.empty()) return -1;
    mark(marked);
    return static_cast<int>(
        std::ranges::find(rows, grips[upTo(static_cast<int>(grips.size()) - 1)]) - rows.begin());
  }
  void dragSeveral(const std::vector<int>& rows, int to) {
    std::vector<int> marked;
    const bool isUpperHalf = heads();
    log_ += std::string("\ndrag all ") + (isUpperHalf ? "above " : "below ") + plan_[rows[to]].id;
    const int from = markSeveral(rows, marked);
    if (from < 0) return;
    std::vector<int> tops;
    for (const int item : marked)
      if (tops.empty() || item >= plan_.endOf(tops.back())) tops.push_back(item);
    const Place place = placeAt(rows[to], isUpperHalf);
    const bool isOntoItself = std::ranges::any_of(
        tops, [&](int top) { return top <= rows[to] && rows[to] < plan_.endOf(top); });
    const bool moves =
        !isOntoItself && takesRow(rows, from, to, isUpperHalf) && !isBelowHidden(place);
    log_ += " by " + plan_[rows[from]].id;
    postAtRow(from, "mouseldown", kBehindSigns);
    postAtRow(to, "mouselup", kBehindSigns, isUpperHalf ? -6 : 6);
    EXPECT_EQ(isAsked_, moves) << log_;
    if (moves) plan_.moveAll(tops, place.item, place.level);
    // Otherwise the marks would last into the next steps, and a drag of one task could take the
    // others with it.
    mark({});
  }
  void copySeveral(const std::vector<int>& rows, int to) {
    std::vector<int> marked;
    const bool isUpperHalf = heads();
    log_ += std::string("\ncopy all ") + (isUpperHalf ? "above " : "below ") + plan_[rows[to]].id;
    const int from = markSeveral(rows, marked);
    if (from < 0) return;
    log_ += " by " + plan_[rows[from]].id;
    // Here no place is ruled out: copies may go beside or into the branches they come from, so
    // neither takesRow() nor isBelowHidden() is asked.
    const TaskList copies = copiesOf(withFolded(marked));
    const Place place = placeAt(rows[to], isUpperHalf);
    postAtRow(from, "mouseldown", kBehindSigns);
    postAtRow(to, "mouselup", kBehindSigns, isUpperHalf ? -6 : 6, "control");
    insertCopies(copies, place);
    mark({});
  }
  // No task goes beside or into itself, and no phase among the tasks of the one before it.
  bool takesRow(const std::vector<int>& rows, int from, int to, bool isUpperHalf) const {
    const int item = rows[from], target = rows[to], end = plan_.endOf(item);
    if (target >= item && target < end) return false;
    // The task is there already when it is let go above the row that follows its branch, or below
    // the row just before it. For a single task in row 1 that is the upper half of row 2 and the
    // lower half of row 0.
    if (isUpperHalf ? target > item && rows[to - 1] < end : to == from - 1) return false;
    const int before = plan_.siblingBefore(item);
    return before < 0 || !plan_.isPhase(item) || plan_.isPhase(target) ||
           plan_.parentOf(target) != before;
  }
  bool isBelowHidden(Place place) const {
    // Finds the parent that the place would have, in the way of parentOf(), but by the level of
    // the place, as nothing stands there yet.
    int above = place.item - 1;
    while (above >= 0 && plan_[above].level >= place.level) --above;
    return above >= 0 && isHidden(above);
  }

  void shift(int item) {
    // Tasks that start after the 15th go back and others go on, so that repeated shifts don't
    // carry them ever further away.
    const bool isBack = std::get<int>(plan_.valuesOf(item)[kStart]) > 15;
    if (!shiftByWeek(plan_[item].id, isBack)) return;
    // A phase can't be shifted by itself: the chart must not even ask, and the list stays as it
    // is.
    EXPECT_EQ(isAsked_, !plan_.isPhase(item));
    if (plan_.isPhase(item)) return;
    for (const int field : {kStart, kEnd}) {
      Value& day = plan_[item].own.values[field];
      day = std::get<int>(day) + (isBack ? -7 : 7);
    }
  }

  // A bar of three days.
  void draw(const std::vector<int>& rows, int row) {
    constexpr int kWidthOfDay = 11;
    const bool isUpperHalf = heads();
    // Day 22, 29 or 36, counted on from the start of March, so the last one is in April. With the
    // filter "Early" only a bar from the 22nd, which ends on 25, stays in sight.
    const int monday = 22 + 7 * upTo(2);
    log_ += std::string("\ndraw ") + (isUpperHalf ? "above " : "below ") + plan_[rows[row]].id;
    const Place place = placeAt(rows[row], isUpperHalf);
    const int start = (march(monday) - chart.VisibleProjectStart()) / std::chrono::days(1);
    // The bar starts as many days from the left edge as the Monday is from the first visible day,
    // at 11 pixels each; ten days would be 110.
    const int x =
        chart.ComponentRect(YcComponentType::ycDiagramComponent).Left + start * kWidthOfDay;
    chart.SetInteractionMode(YcInteractionMode::ycStamp);
    postAtRow(row, "mouseldown", x + 2, isUpperHalf ? -6 : 6);
    postAtRow(row, "mouselup", x + 2 + 3 * kWidthOfDay, isUpperHalf ? -6 : 6);
    chart.SetInteractionMode(YcInteractionMode::ycArrow);
    const std::set<int> ids = newIds();
    // This leaves the method on a failure, so that no ID is read from an empty set below.
    ASSERT_EQ(ids.size(), 1u);
    plan_.insert(place.item, {std::to_string(*ids.begin()),
                              place.level,
                              {{{kName, std::string()},
                                {kStart, monday},
                                {kEnd, monday + 3},
                                {kDuration, 3},
                                {kDone, std::string()}}}});
  }

  // The chart counts on from the last one.
  std::set<int> newIds() const {
    return idsBut([&](const std::string& id) { return plan_.find(id) < plan_.size(); });
  }

  void expectAllInPlace() {
    SCOPED_TRACE(log_);
    EXPECT_EQ(chart.NodeCollection().Count(), plan_.size());
    std::string order;
    for (int item = 0; item < plan_.size(); ++item) {
      const std::string& id = plan_[item].id;
      std::map<int, Value> values = plan_.valuesOf(item);
      // The place is never stored in the list. It is worked out anew, as a move also changes the
      // codes of tasks that were not touched.
      values[kCode] = plan_.placeOf(item, outline_);
      expectTask(id, values, isInSight(item));
      // The order includes tasks in folded phases and leaves out only those that the filter hides.
      if (!isHidden(item)) order += id + ' ';
    }
    EXPECT_EQ(shownTasks(), order);
    expectLinks();
  }

  const Outline outline_;
  TaskList plan_;
  std::string filter_;
  bool refuses_ = false;
};

TEST(OutlineVisitors, FindEachTaskWhereTheyHavePutItAndAsTheyHaveWrittenIt) {
  runVisitors<OutlinePlan>(15, 40);
}

}  // namespace
}  // namespace gantt
