/*
 * Turns the link records and the order of tasks within jobs into the links of the problem. The
 * ends of a record are first resolved to tasks, by nodes or by the operations and tasks it names.
 * Then tasks that missed a locked start are opened again, neighbours in a job that no record links
 * are chained, and links that bind no longer, or whose effect has moved into the start of the
 * successor, are marked as settled. Later steps read the progress that earlier ones change, so
 * their order matters.
 */
#include <set>

#include "app/data/data_table.h"
#include "app/data/interface.h"
#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/document/project.h"
#include "app/model/links/link.h"
#include "app/planning/input/reading.h"
#include "app/planning/input/rows.h"

namespace app::RyResourceScheduler {
namespace {

struct LinkEnd {
  Field task;
  Field operation;
  bool isPredecessor;
};
constexpr LinkEnd kPredecessorEnd{Field::linkPredecessorTask, Field::linkPredecessorOperation,
                                  true};
constexpr LinkEnd kSuccessorEnd{Field::linkSuccessorTask, Field::linkSuccessorOperation, false};

// A shown link knows its nodes itself; where it has none at this end, the ID strings of the record
// lead to the task and its node.
RyLogicNode* nodeAt(const Context& context, const RyNode& link, const LinkEnd& end) {
  if (const RyLink* const shown = link.getLink()) {
    RyLogicNode* const node = end.isPredecessor ? shown->getPredecessor() : shown->getSuccessor();
    if (node) return node;
  }
  const RyInterface& interface = context.project.getInterface();
  const RyNode* const record = context.tables.tasks->getDataRecordByIDString(
      end.isPredecessor ? interface.getPredecessorIDString(link)
                        : interface.getSuccessorIDString(link));
  return record ? record->getLogicNode() : nullptr;
}

// The operation that a link names; null where it names tasks.
const Operation* operationAt(const Context& context, const Problem& problem, RyNode& link,
                             const LinkEnd& end) {
  if (!context.has(end.operation)) return nullptr;
  const Text id = context.fieldsOf(link).text(end.operation);
  return lookUp(problem.operationOfRecord, context.tables.operations->getDataRecordByIDString(id));
}

// Null for what is not planned.
Task* taskAt(const Context& context, const Problem& problem, RyNode& link, const LinkEnd& end,
             const Operation* operation) {
  // With a field for the operation the task field isn't looked at, so an operation that isn't
  // found leaves no task and readLinks drops the link.
  if (context.has(end.operation)) return operation ? operation->task : nullptr;
  const Text id = context.fieldsOf(link).text(end.task);
  const Job* const job =
      lookUp(problem.jobOfRecord, context.tables.tasks->getDataRecordByIDString(id));
  if (!job) return nullptr;
  // A link from a job leaves its last task and a link to it enters its first, so the job must have
  // its tasks by now.
  return end.isPredecessor ? job->tasks.back() : job->tasks.front();
}

void readLag(const Context& context, RyNode& record, Link& link) {
  link.lag =
      context.time.projectUnitsToSteps(context.fieldsOf(record).integer(Field::linkDuration));
  if (link.lag == 0) return;
  link.type = planning::LinkType::lag;
}

// Steps between the start of today's work and that of what may start with it already.
constexpr int32_t kLongAgo = -(1 << 28);

const Operation& lastOf(const Task& task) {
  // Last by place, not by position in the list. The task needs at least one operation, or there is
  // nothing to dereference.
  return *std::ranges::max_element(task.operations, {}, &Operation::place);
}

// The successor may start when the predecessor has done the items of the overlap.
Link chainLink(Task& predecessor, Task& successor) {
  using planning::LinkType;
  Link link{nullptr, &predecessor, &successor};
  const Operation& before = lastOf(predecessor);
  const Operation* const after = successor.firstOpen();
  if (!after || after->place() < before.place()) return link;

  const std::vector<int32_t>& columns = before.columns;
  const bool isFixed =
      before.progress == Progress::underWay || columns[OperationColumn::startLock] > 0;
  if (const int32_t gap = columns[OperationColumn::longestGap]; isFixed && gap != kAnySupplement) {
    link.longestGap = gap;
  }
  if (!after->overlapsWith(before)) return link;
  const int32_t items = after->columns[OperationColumn::overlap];
  // What the predecessor must still do before the successor may start: a setup of 10, 5 items of 4
  // each and 6 already done leave 24, which becomes the lag of the overlap. With 30 done nothing
  // is left, and it becomes a link from start to start.
  const double load = columns[OperationColumn::setupLoad] +
                      1.0 * items * columns[OperationColumn::itemLoad] -
                      columns[OperationColumn::loadDone];
  link.overlap = items;
  link.type = items > 0 && load > 0 ? LinkType::overlap : LinkType::startToStart;
  if (link.type == LinkType::overlap) {
    link.lag = saturated(load);
  } else if (predecessor.goesOn) {
    link.lag = kLongAgo;
    successor.start.startsWithToday = true;
  }
  return link;
}

// What has begun waits for nobody.
bool waitsForNobody(const Link& link) {
  // A link to an operation asks that operation alone. A link between tasks asks the successor task
  // within a job, but its whole job if the predecessor belongs to another one.
  if (link.after) return link.after->progress != Progress::open;
  return link.successor->job == link.predecessor->job ? link.successor->progress() != Progress::open
                                                      : link.successor->job->hasBegun();
}

// Whether a locked start of the successor has passed before the predecessor was done. Then it was
// missed, unless its order is reported to have begun.
bool missesLock(const Context& context, const Link& link) {
  const Task& task = *link.successor;
  const Progress before = link.before ? link.before->progress : link.predecessor->progress();
  RyNode* const record = task.job->record.get();
  // Only a task that goes on can have missed its lock, so once openMissed has cleared goesOn,
  // further links to the same task neither open it nor warn again.
  if (!task.goesOn || before == Progress::done || !record) return false;
  if (!context.has(Field::operationWorkInProcess) || !link.predecessor->job->record.get())
    return false;
  const Operation& first = *std::ranges::min_element(task.operations, {}, &Operation::place);
  if (link.after && link.after != &first) return false;  // its order had begun before
  return std::ranges::none_of(task.job->tasks, [&](const Task* each) {
    return std::ranges::any_of(each->operations, [&](const Operation& operation) {
      return reportedProgress(context, context.fieldsOf(*operation.record.get()),
                              context.fieldsOf(*record)) != Progress::open;
    });
  });
}

void openMissed(Context& context, Task& task) {
  task.goesOn = false;
  for (Operation& operation : task.operations) {
    operation.progress = Progress::open;
    operation.columns[OperationColumn::hasBegun] = 0;
    operation.columns[OperationColumn::startLock] = -1;
    context.warnings.add(Warning::startLockOutOfRange, operation.record.get());
  }
}

// What is done binds by its end, as far as that is known.
bool settle(const Context& context, const Link& link) {
  const bool isToday = context.time.startsToday();
  if (isToday && waitsForNobody(link)) return true;
  const Progress progress = link.before ? link.before->progress : link.predecessor->progress();
  if (progress != Progress::done) return false;
  bool isKnown = false;
  // The lag of an overlap is a load rather than a number of steps, so only a true lag is passed
  // on.
  const int lag = link.type == planning::LinkType::lag ? link.lag : 0;
  for (const Operation& operation : link.predecessor->operations) {
    if (link.before && link.before != &operation) continue;
    link.successor->startAfter(operation, lag, link.overlap != 0);
    isKnown = isKnown || operation.readyAt;
  }
  // If the plan starts today, work that is done settles the link even when its end is unknown.
  // Otherwise an unknown end leaves it unsettled.
  return isKnown || isToday;
}

// The one before it in its job, which may be another task's.
const Operation* operationBefore(const Operation& operation) {
  // Goes by place across all tasks of the job: among the places 10, 20 and 40 the one before 40 is
  // 20. Operations with an equal place don't precede each other.
  const Operation* before = nullptr;
  for (const Task* const task : operation.task->job->tasks) {
    for (const Operation& each : task->operations) {
      if (each.place() < operation.place() && (!before || before->place() < each.place()))
        before = &each;
    }
  }
  return before;
}

// What is under way waits for nobody, but others wait for what is done before it, too.
void startAfterDoneWork(Task& task) {
  const Operation* const next = task.firstOpen();
  const Operation* const before = next ? operationBefore(*next) : nullptr;
  const bool overlaps = !next || (before && next->overlapsWith(*before));
  for (const Operation& each : task.operations) {
    if (each.progress == Progress::done) task.startAfter(each, 0, overlaps);
  }
  if (before && before->latestNext) task.start.hurriesAfter = before;
}

// Whether the task may end before the one before it in its job.
bool mayEndFirst(const Task& task) {
  // The first task has none before it. A later one that goes on may end first in any case, another
  // only if its first open operation overlaps with the last one of the task before.
  if (task.place == 0 || task.goesOn) return task.place > 0;
  const Operation* const first = task.firstOpen();
  return first && first->overlapsWith(lastOf(*task.job->tasks[task.place - 1]));
}

// What comes after a task also waits for what that may have overtaken in its job.
void addLink(Problem& problem, const Link& link) {
  problem.links.push_back(link);
  const Task* task = link.predecessor;
  // Walks back through the job while a task may end before the one in front of it. If B and C of
  // the open tasks A, B, C overlap with what precedes them, a plain link from C to X adds links
  // from B to X and from A to X. A link from a named operation adds none.
  while (!link.before && (task->goesOn || link.overlap == 0) && mayEndFirst(*task)) {
    Task* const overtaken = task->job->tasks[task->place - 1];
    Link& other = problem.links.emplace_back(Link{link.record, overtaken, link.successor});
    // A recorded lag holds for the overtaken tasks too, while one from chainLink depends on the
    // loads of its own predecessor and isn't copied.
    if (link.record.get()) std::tie(other.lag, other.type) = std::tie(link.lag, link.type);
    task = overtaken;
  }
}

void chainTasksOfJobs(Problem& problem) {
  std::set<std::pair<const Task*, const Task*>> linked;
  for (const Link& link : problem.links) {
    if (link.predecessor->job == link.successor->job)
      linked.emplace(link.predecessor, link.successor);
  }
  for (const Job& job : problem.jobs) {
    for (std::size_t place = 1; place < job.tasks.size(); ++place) {
      Task& before = *job.tasks[place - 1];
      Task& after = *job.tasks[place];
      if (!linked.contains({&before, &after})) addLink(problem, chainLink(before, after));
    }
  }
}

}  // namespace

void readLinks(Context& context, Problem& problem) {
  for (RyNode* const record : recordsOf(context.tables.links)) {
    Link link{record, nullptr, nullptr};
    readLag(context, *record, link);
    if (!context.usesTables()) {
      RyLogicNode* const from = nodeAt(context, *record, kPredecessorEnd);
      RyLogicNode* const to = nodeAt(context, *record, kSuccessorEnd);
      if (from && to) linkTasks(context, problem, link, *from, *to);
      continue;
    }
    link.before = operationAt(context, problem, *record, kPredecessorEnd);
    link.after = operationAt(context, problem, *record, kSuccessorEnd);
    link.predecessor = taskAt(context, problem, *record, kPredecessorEnd, link.before);
    link.successor = taskAt(context, problem, *record, kSuccessorEnd, link.after);
    if (link.predecessor && link.successor) addLink(problem, link);
  }
  // Comes before chaining and settling, since both read the progress and the goesOn that
  // openMissed resets.
  for (const Link& link : problem.links)
    if (missesLock(context, link)) openMissed(context, *link.successor);
  chainTasksOfJobs(problem);
  for (Link& link : problem.links) link.isSettled = settle(context, link);
  for (Task& task : problem.tasks) startAfterDoneWork(task);
  std::ranges::stable_partition(problem.links, std::logical_not(), &Link::isSettled);
}

}  // namespace app::RyResourceScheduler
