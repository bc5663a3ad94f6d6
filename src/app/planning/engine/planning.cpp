/*
 * Runs the engine, looks at what came out, and calls it again with fewer tasks while something is
 * planned although what it waits for was left. There are two sets of arrays: the caller's, which a
 * call reads and overwrites, and input_, copied before the first call and changed between calls.
 * judge picks the broken links of the latest run and takes tasks out of input_, storing a verdict
 * for each with the rows to show in the end. Once no further call follows, tellVerdicts lays those
 * rows over the last result.
 */
#include "app/planning/engine/planning.h"

#include <limits>
#include <utility>

namespace app::RyResourceScheduler {
namespace {

using planning::TaskStatus;

// What is known of a task that takes no part in the next call.
struct Verdict {
  struct Row {
    int number;
    std::vector<int32_t> columns;
    bool isIncomplete;
    int refusal;
    int missing;
  };
  // The task's row as the caller gets it in the end. For a task put out by leaveOut, operations
  // stays empty, so its operation rows remain those of the last run.
  std::vector<double> columns;
  std::vector<Row> operations = {};
};

template <class Number>
std::vector<Number> copyOf(std::span<const Number> row) {
  return {row.begin(), row.end()};
}

class Planning {
 public:
  Planning(const Context& context, const Problem& problem, EngineArrays& arrays);

  Reports plan(const RefusalLog& log);

 private:
  int statusOf(const Task& task) const {
    return saturated(arrays_.tasks[task.row][TaskColumn::status]);
  }
  bool isPlanned(const Task& task) const { return statusOf(task) == TaskStatus::planned; }
  bool isLeft(const Task& task) const {
    return !isPlanned(task) && statusOf(task) != TaskStatus::open;
  }
  bool hasBegun(const Task& task) const { return task.columns[TaskColumn::lateEnd] > 0; }
  bool hasDueDate(const Task& task) const {
    // A latest step at or beyond the step count stands for no due date: with 100 steps, 99 is one
    // and 100 isn't.
    return task.columns[TaskColumn::latest] < context_.time.timeStepCount();
  }
  const std::vector<const Link*>& linksOf(const Task& task);

  bool judge(const Reports& reports);
  bool hasOtherDate(const Link& link);
  void keepNarrowest(std::vector<const Link*>& broken);
  int latestEndBefore(const Link& link) const;
  const Task& whatLimits(const Task& task);
  void leaveOut(const Task& successor);
  void forgetLinks();
  void leaveAsItIs(const Task& task, const Reports& reports);
  void takeOut(const Task& task, Verdict verdict);
  void tellVerdicts(Reports& reports) const;

  const Context& context_;
  const Problem& problem_;
  EngineArrays& arrays_;
  EngineArrays input_;                                               // of the next call
  std::unordered_map<const Task*, std::vector<const Link*>> links_;  // of both of their tasks
  std::unordered_map<const Task*, Verdict> verdicts_;
  int rounds_ = 0;
};

Planning::Planning(const Context& context, const Problem& problem, EngineArrays& arrays)
    : context_(context), problem_(problem), arrays_(arrays), input_(arrays) {}

Reports Planning::plan(const RefusalLog& log) {
  Reports reports = runEngine(context_, arrays_, log);
  // This ends because judge returns true only if it has added a verdict, and a task gets at most
  // one. A stopped run isn't judged, but verdicts from earlier rounds are still told.
  while (!reports.wasStopped && judge(reports)) {
    // The last call has overwritten arrays_ with its results, so the whole input has to be put
    // back before the next one.
    arrays_ = input_;
    reports = runEngine(context_, arrays_, log);
  }
  tellVerdicts(reports);
  return reports;
}

const std::vector<const Link*>& Planning::linksOf(const Task& task) {
  // Filled at first use with pointers into problem_.links, which therefore must not change
  // afterwards. A link stands under both of its tasks, so whoever follows one direction has to
  // compare the ends.
  if (links_.empty()) {
    for (const Link& link : problem_.links) {
      // Unsettled links have to stand before the settled ones, or they would be missed here and in
      // judge.
      if (link.isSettled) break;
      links_[link.predecessor].push_back(&link);
      links_[link.successor].push_back(&link);
    }
  }
  return links_[&task];
}

// Whether something is planned that waits for what isn't. That may have taken the room of others:
// so what waits for the same as the one that had its turn first is judged alone.
bool Planning::judge(const Reports& reports) {
  std::vector<const Link*> broken;
  for (const Link& link : problem_.links) {
    if (link.isSettled) break;
    if (isLeft(*link.predecessor) && isPlanned(*link.successor)) broken.push_back(&link);
  }
  if (broken.empty()) return false;
  const std::size_t known = verdicts_.size();
  // Without a verdict, this is the first round. If A fails X with turn 5 and B fails Y with turn
  // 3, the broken links from B stay and those from A wait for the next run.
  if (known == 0) {
    const auto turnOf = [&](const Link* link) { return reports.turns[link->successor->row]; };
    const Task* const first = (*std::ranges::min_element(broken, {}, turnOf))->predecessor;
    std::erase_if(broken, [&](const Link* link) { return link->predecessor != first; });
  }
  keepNarrowest(broken);
  for (const Link* const link : broken) {
    const Task& limit = whatLimits(*link->successor);
    // A predecessor that has begun is tried again forward. One that had its date from this
    // successor alone has nothing left to aim at, so its present result is stored; otherwise it
    // stays in the input for another try. This comes before leaveOut, whose new verdicts would
    // change the answer of hasOtherDate.
    if (hasBegun(*link->predecessor)) {
      input_.tasks[link->predecessor->row][TaskColumn::direction] = TaskDirection::asSoonAsPossible;
    } else if (&limit == link->successor && !hasOtherDate(*link)) {
      leaveAsItIs(*link->predecessor, reports);
    }
    leaveOut(limit);
  }
  forgetLinks();
  return verdicts_.size() > known;
}

// Whether something else tells when the predecessor has to be done.
bool Planning::hasOtherDate(const Link& link) {
  if (hasDueDate(*link.predecessor)) return true;
  return std::ranges::any_of(linksOf(*link.predecessor), [&](const Link* other) {
    const Task& successor = *other->successor;
    return other->predecessor == link.predecessor && &successor != link.successor &&
           successor.goesBackward() && isPlanned(successor) && !verdicts_.contains(&successor);
  });
}

// Of the links from one task, those that leave it the least time: without them, there may be room
// before the others. After many rounds, what leaves hardly more time goes too.
void Planning::keepNarrowest(std::vector<const Link*>& broken) {
  constexpr int kExactRounds = 8;
  // Rounds up to the eighth give 0, the ninth 1, the tenth 3 and the eleventh 7, so that more
  // links go at once and fewer calls are needed. The clamp keeps the shift within an int.
  const int more = (1 << std::clamp(++rounds_ - kExactRounds, 0, 30)) - 1;
  std::unordered_map<const Task*, int> narrowest;
  for (const Link* const link : broken) {
    int& end = narrowest.try_emplace(link->predecessor, latestEndBefore(*link)).first->second;
    end = std::min(end, latestEndBefore(*link));
  }
  std::erase_if(broken, [&](const Link* link) {
    return latestEndBefore(*link) - more > narrowest[link->predecessor];
  });
}

int Planning::latestEndBefore(const Link& link) const {
  int start = std::numeric_limits<int>::max();
  // Operations at period 12 with offset 2 and at period 15 with offset 0 start at 10 and 15; with
  // a lag of 3, the predecessor has to end by 7.
  for (const Operation& operation : link.successor->operations) {
    const auto columns = arrays_.operations[operation.row];
    start = std::min(start,
                     columns[OperationColumn::firstPeriod] - columns[OperationColumn::startOffset]);
  }
  return start - link.lag;
}

// The task that has to go so that this one may come later: unless its own due date limits it, that
// is one that waits for it.
const Task& Planning::whatLimits(const Task& task) {
  const auto latestOf = [&](const Task* each) {
    return arrays_.tasks[each->row][TaskColumn::latest];
  };
  const Task* limit = nullptr;
  for (const Task* next = &task; next;) {
    limit = std::exchange(next, nullptr);
    // Compares the latest step in the run's result with the task's own. With 40 in both, its own
    // date limits it and the walk ends; with 25 against 40, a successor has lowered it, and the
    // walk goes on to the planned backward one with the smallest latest step.
    if (latestOf(limit) >= limit->columns[TaskColumn::latest]) break;
    for (const Link* const link : linksOf(*limit)) {
      const Task* const after = link->successor;
      if (after == limit || !after->goesBackward() || !isPlanned(*after)) continue;
      if (!next || latestOf(after) < latestOf(next)) next = after;
    }
  }
  return *limit;
}

// With all that waits for it. What it waits for itself keeps the time that it had before it.
void Planning::leaveOut(const Task& successor) {
  for (std::vector<const Task*> left{&successor}; !left.empty();) {
    const Task& each = *left.back();
    left.pop_back();
    if (verdicts_.contains(&each)) continue;
    // Copied before takeOut sets the quantity to 0, so that the caller gets the task back with its
    // quantity.
    Verdict verdict{copyOf<double>(input_.tasks[each.row])};
    verdict.columns[TaskColumn::status] = TaskStatus::leftOut;
    takeOut(each, std::move(verdict));
    for (const Link* const link : linksOf(each)) {
      if (link->predecessor == &each) {
        left.push_back(link->successor);
      } else if (isPlanned(*link->predecessor) && link->predecessor->goesBackward() &&
                 !hasOtherDate(*link)) {
        // With the successor gone, nothing would give this task a date any more. The two values
        // that the run derived from the links are therefore written into the input as its own.
        const int row = link->predecessor->row;
        for (const int column : {TaskColumn::latest, TaskColumn::linkedEnd})
          input_.tasks[row][column] = arrays_.tasks[row][column];
      }
    }
  }
}

// Nothing waits for what was left out.
void Planning::forgetLinks() {
  std::vector<bool> isOut(input_.tasks.rows());
  for (const auto& [task, verdict] : verdicts_) isOut[task->row] = true;
  RowMatrix<int32_t>& links = input_.links;
  int kept = 0;
  // Rows count from 1. A link whose predecessor is out stays, even if its successor is out too,
  // because it keeps what waits from being planned. As kept is never ahead of row, moving rows up
  // in place overwrites none that is still to be read.
  for (int row = 1; row <= input_.linkCount; ++row) {
    const bool isForgotten =
        isOut[links[row][LinkColumn::successor]] && !isOut[links[row][LinkColumn::predecessor]];
    if (!isForgotten) std::ranges::copy(links[row], links[++kept].begin());
  }
  for (int row = kept + 1; row <= input_.linkCount; ++row) std::ranges::fill(links[row], 0);
  input_.linkCount = kept;
}

// With all that it was left out for.
void Planning::leaveAsItIs(const Task& task, const Reports& reports) {
  for (std::vector<const Task*> left{&task}; !left.empty();) {
    const Task& each = *left.back();
    left.pop_back();
    if (verdicts_.contains(&each)) continue;
    // Unlike in leaveOut, this row and those of the operations come from the run's result, since
    // the next call will overwrite them; the quantity is that of the input.
    Verdict verdict{copyOf<double>(arrays_.tasks[each.row])};
    verdict.columns[TaskColumn::quantity] = input_.tasks[each.row][TaskColumn::quantity];
    for (const Operation& operation : each.operations) {
      const int row = operation.row;
      verdict.operations.push_back({row, copyOf<int32_t>(arrays_.operations[row]),
                                    reports.isIncomplete[row], reports.refusals[row],
                                    reports.missing[row]});
    }
    takeOut(each, std::move(verdict));
    // takeOut changes input_ but not arrays_, so this still sees the status from the run. The walk
    // goes on to linked tasks only from one that was itself left out.
    if (statusOf(each) != TaskStatus::leftOut) continue;
    for (const Link* const link : linksOf(each)) {
      for (const Task* const other : {link->predecessor, link->successor})
        if (isLeft(*other)) left.push_back(other);
    }
  }
}

// A task without a quantity is not planned, and nor is what waits for it.
void Planning::takeOut(const Task& task, Verdict verdict) {
  verdicts_.emplace(&task, std::move(verdict));
  const std::span<double> columns = input_.tasks[task.row];
  columns[TaskColumn::quantity] = 0;
  columns[TaskColumn::status] = TaskStatus::leftOut;
}

void Planning::tellVerdicts(Reports& reports) const {
  for (const auto& [task, verdict] : verdicts_) {
    // Has to follow the last call, which saw these tasks with a quantity of 0 and whose rows for
    // them are replaced here.
    std::ranges::copy(verdict.columns, arrays_.tasks[task->row].begin());
    for (const Verdict::Row& row : verdict.operations) {
      std::ranges::copy(row.columns, arrays_.operations[row.number].begin());
      reports.isIncomplete[row.number] = row.isIncomplete;
      reports.refusals[row.number] = row.refusal;
      reports.missing[row.number] = row.missing;
    }
  }
}

}  // namespace

Reports planAll(const Context& context, const Problem& problem, EngineArrays& arrays,
                const RefusalLog& log) {
  // Where no unsettled link joins two tasks planned backward, one call is enough and the arrays
  // needn't be copied.
  const bool mayFail = std::ranges::any_of(problem.links, [](const Link& link) {
    return !link.isSettled && link.predecessor->goesBackward() && link.successor->goesBackward();
  });
  return mayFail ? Planning(context, problem, arrays).plan(log) : runEngine(context, arrays, log);
}

}  // namespace app::RyResourceScheduler
