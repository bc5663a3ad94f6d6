/*
 * Finds a text for each record that was left without a place and adds it to the warnings. First
 * the links between tasks are followed once, which gives a task the neighbour that kept it from
 * being planned or held it up. Then each record is asked in turn: what is wrong with the operation
 * itself comes first, then what is wrong beside it in its job, and last the cause found for its
 * task or the limits of time, lock and resource. All this reads the engine's arrays and reports as
 * the run has left them, and only the warnings are changed.
 */
#include "app/planning/results/reasons.h"

#include <algorithm>
#include <unordered_set>

#include "app/base/texts/resource_text.h"
#include "app/data/record.h"
#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "app/settings/settings_data.h"
#include "app/settings/tools.h"

namespace app::RyResourceScheduler {
namespace {

using planning::Reason;
using planning::TaskStatus;

// An instant uses no resource, so it lacks none.
bool lacksResource(const Operation& operation) {
  return operation.group == 0 && !operation.isInstant;
}

// Why a task isn't planned: because of one that it waits for, or of one that it is needed for.
struct Cause {
  // Null where no cause is known.
  const Task* task = nullptr;
  // True if the cause comes after the task and needs it, false if the task waits for the cause.
  bool needsIt = false;
};

// The causes are found once on construction, as the reasons of many records draw on them. It keeps
// references only, so it must not outlive what it was given.
class Explanation {
 public:
  Explanation(const Context& context, const Problem& problem, const EngineArrays& arrays,
              const Reports& reports);

  Text textFor(const OperationRecord& entry);

 private:
  int statusOf(const Task& task) const {
    return saturated(arrays_.tasks[task.row][TaskColumn::status]);
  }
  bool isPlanned(const Task& task) const { return statusOf(task) == TaskStatus::planned; }
  bool hasFailed(const Task& task) const;
  bool isLeftOut(const Task& task) const;
  bool isOnlyForOthers(const Task& task) const;
  int lastStepOf(const Task& task) const;
  void findCauses();
  void findDelays();
  Text reasonOfTask(const Task& task) const;
  Text reasonOfOperation(const Operation& operation);
  Text reasonOfLock(const Operation& operation) const;
  const Operation* incompleteBeside(const Operation& operation) const;
  Text reasonOfRoom(const Operation& operation);
  const Operation* lockedBehind(const Operation& operation) const;
  Cause causeOf(const Task& task) const;
  Text nameOf(const Task& cause, const Task& of) const;
  Text nameOfMissing(const Operation& operation) const;
  // The date is for comparing, the text for showing. The text may name a locked operation in place
  // of a date.
  struct Deadline {
    uint32_t date;
    Text text;
  };
  Deadline deadlineOf(const Operation& operation);
  const Text& textOfDate(uint32_t date);

  const Context& context_;
  const Problem& problem_;
  const EngineArrays& arrays_;
  const Reports& reports_;
  // For those that were left out. All others have that for which they waited last.
  std::unordered_map<const Task*, Cause> causes_;
  std::unordered_map<uint32_t, Text> textsOfDates_;
};

Explanation::Explanation(const Context& context, const Problem& problem, const EngineArrays& arrays,
                         const Reports& reports)
    : context_(context), problem_(problem), arrays_(arrays), reports_(reports) {
  // The two don't get in each other's way: the first only fills in tasks that were left out, and
  // the second passes over just these.
  findCauses();
  findDelays();
}

// Whether it has found no place itself. A milestone between phases finds none because of others.
bool Explanation::hasFailed(const Task& task) const {
  // A milestone's job has no record, and so it counts as left out instead. That lets causes spread
  // through it to the tasks behind.
  const int status = statusOf(task);
  return task.job->record.get() &&
         (status == TaskStatus::notPlanned || status == TaskStatus::notPlannedWithMaterials);
}

bool Explanation::isLeftOut(const Task& task) const {
  return statusOf(task) != TaskStatus::open && !isPlanned(task) && !hasFailed(task);
}

// Whether only those that wait for it say when it has to end.
bool Explanation::isOnlyForOthers(const Task& task) const {
  // This asks the task's own columns, not the engine's: a latest step at or behind the end of the
  // planned time sets no limit of its own.
  return task.goesBackward() && task.columns[TaskColumn::latest] >= context_.time.timeStepCount();
}

// Gives 0 for a task without bookings, so such a task sorts before those with a place.
int Explanation::lastStepOf(const Task& task) const {
  int last = 0;
  for (const Operation& operation : task.operations)
    last = std::max(last, arrays_.operations[operation.row][OperationColumn::lastPeriod]);
  return last;
}

// From those that have found no place themselves to those that were left out for them. The others
// of these wait for some that are planned, but are done too late.
void Explanation::findCauses() {
  struct Neighbour {
    const Task* task;
    bool comesBefore;
  };
  // For each task, those to which it can pass on a cause. Successors can always be held up by it,
  // predecessors only if they have no due date of their own.
  std::unordered_map<const Task*, std::vector<Neighbour>> neighbours;
  std::unordered_set<const Task*> waitForUnplanned;
  for (const Link& link : problem_.links) {
    // Ends the loop and doesn't just skip the link, so all links that aren't settled must stand
    // before the first settled one.
    if (link.isSettled) break;
    neighbours[link.predecessor].push_back({link.successor, false});
    if (isOnlyForOthers(*link.predecessor))
      neighbours[link.successor].push_back({link.predecessor, true});
    if (!isPlanned(*link.predecessor)) waitForUnplanned.insert(link.successor);
  }
  // Goes from each cause to its neighbours and from these onward. If A has failed, and B waits for
  // A and C for B, then B gets A as its cause and C gets B, so each names its nearest one.
  const auto spreadFrom = [&](auto isCause, auto mayFollow) {
    std::vector<const Task*> causes;
    for (const Task& task : problem_.tasks) {
      if (isCause(task)) causes.push_back(&task);
    }
    // Causes are taken from the back, so the one that ends last spreads first and wins over the
    // others. The stable order keeps ties the same from run to run.
    std::ranges::stable_sort(causes, {}, [&](const Task* task) { return lastStepOf(*task); });
    while (!causes.empty()) {
      const Task* const cause = causes.back();
      causes.pop_back();
      for (const auto& [task, comesBefore] : lookUp(neighbours, cause)) {
        // The entry is made last, once the other tests have passed. A task keeps its first cause
        // and is followed only once, so links that form a circle can't keep this going.
        const bool isNew = isLeftOut(*task) && mayFollow(cause, task) &&
                           causes_.try_emplace(task, Cause{cause, comesBefore}).second;
        if (isNew) causes.push_back(task);
      }
    }
  };
  const auto isPlannedTask = [&](const Task& task) { return isPlanned(task); };
  const auto always = [](const Task*, const Task*) { return true; };
  // The passes go from the strongest cause to the weakest, and a later one can't replace what an
  // earlier one has set. So a failed task is named before a planned one that was merely late.
  spreadFrom([&](const Task& task) { return hasFailed(task); }, always);
  // A planned task isn't blamed yet for one that also waits for something unplanned, since that
  // may still turn out to be the cause. The last pass drops this limit for those that remain.
  spreadFrom(isPlannedTask, [&](const Task* cause, const Task* task) {
    return !isPlanned(*cause) || !waitForUnplanned.contains(task);
  });
  spreadFrom(isPlannedTask, always);
}

// What has a place may have waited for it. The predecessor that was done last is the cause.
void Explanation::findDelays() {
  std::unordered_map<const Task*, int> lastSteps;  // of waiting
  for (const Link& link : problem_.links) {
    if (link.isSettled) break;
    // An unplanned predecessor has no last step to compare, and what was left out has its cause
    // from the search before.
    if (!isPlanned(*link.predecessor) || isLeftOut(*link.successor)) continue;
    const int lag = link.type == planning::LinkType::lag ? link.lag : 0;
    const int step = lastStepOf(*link.predecessor) + lag;
    // The predecessor only counts if it ends before the engine's earliest step of the successor.
    // Ending in step 5 with a lag of 2 gives 7: with an earliest step of 8 it may be the cause,
    // with 7 it isn't.
    const bool hadItsTurnLater = step >= arrays_.tasks[link.successor->row][TaskColumn::earliest];
    if (hadItsTurnLater) continue;
    const auto [last, isFirst] = lastSteps.try_emplace(link.successor, step);
    // Of several predecessors the latest step wins, and among equal ones the first link.
    if (!isFirst && step <= last->second) continue;
    last->second = step;
    causes_[link.successor] = {link.predecessor};
  }
}

// Another operation of its order that has found no place, where it isn't one itself.
const Operation* Explanation::incompleteBeside(const Operation& operation) const {
  // An operation that is incomplete itself is explained by its own reason, not by one beside it.
  // The report on this is only read where tables are used.
  if (!context_.usesTables() || reports_.isIncomplete[operation.row]) return nullptr;
  for (const Task* const task : operation.task->job->tasks) {
    for (const Operation& other : task->operations) {
      // Needs a record, as the text takes its name from there.
      if (reports_.isIncomplete[other.row] && other.record.get()) return &other;
    }
  }
  return nullptr;
}

// The tests go from what concerns the entry alone to what had to be derived, and the first that
// fits gives the text. The operation is only read after it is known to exist.
Text Explanation::textFor(const OperationRecord& entry) {
  if (entry.exceedsTask) return u"It is one too many for its task.";
  if (!entry.operation) return u"It belongs to no task that exists.";
  const Operation& operation = *entry.operation;
  if (operation.isRefused) return u"Its load is negative.";
  if (lacksResource(operation)) {
    return context_.usesTables() ? u"It has no resource that could do it."
                                 : u"It names no resource.";
  }
  if (const Operation* const other = incompleteBeside(operation)) {
    return formatText(other->isRefused        ? u"In its task, the load of \"%1\" is negative."
                      : lacksResource(*other) ? u"Its task has no resource for \"%1\"."
                                              : u"Its task has no room for \"%1\".",
                      {other->record.get()->getIDString()});
  }
  // Only a task that has failed by itself is explained by its operation. For the others the reason
  // lies in another task or in a stopped run.
  return hasFailed(*entry.task) ? reasonOfOperation(operation) : reasonOfTask(*entry.task);
}

Text Explanation::reasonOfTask(const Task& task) const {
  const auto [cause, needsIt] = causeOf(task);
  // A stopped run is only blamed for a task that was never tried, or for one without a known
  // cause. A cause that was found says more.
  const bool hadNoTurn = statusOf(task) == TaskStatus::open || (!cause && reports_.wasStopped);
  if (hadNoTurn) return u"The planning was stopped before its turn.";
  // A planned cause means that the task waited for something that came too late. Being needed for
  // the cause is asked first in the text below.
  const bool isLate = cause && isPlanned(*cause);
  return formatText(needsIt  ? u"It is needed for \"%1\", which isn't planned."
                    : isLate ? u"It waits for \"%1\", which isn't done in time."
                             : u"It waits for \"%1\", which isn't planned.",
                    {cause ? nameOf(*cause, task) : Text()});
}

// In place of a milestone between phases, the task that is the cause of that.
Cause Explanation::causeOf(const Task& task) const {
  Cause cause = lookUp(causes_, &task);
  // Each turn passes one milestone, recognised by its job without a record, until a real task is
  // reached or no further cause is known.
  while (cause.task && !cause.task->job->record.get()) {
    const Cause next = lookUp(causes_, cause.task);
    // If a task is needed for a milestone that itself waits for A, then A is no task that needs
    // it. Going on to A would turn the meaning of the text around, so the milestone stays.
    const bool isOfOthers = cause.needsIt && !next.needsIt;  // that come before the milestone, too
    if (!next.task || isOfOthers) break;
    cause = next;
  }
  return cause;
}

// Within its order, a cause is the last operation of a part.
Text Explanation::nameOf(const Task& cause, const Task& of) const {
  const Job& job = *cause.job;
  // A milestone has no record to name, so its phase stands in.
  const RyNode* named = job.record.get() ? job.record.get() : job.phase.get();
  // Within one job the name of the job would tell nothing new, so the operation with the highest
  // place in the cause is named. The cause must have operations for this.
  if (&job == of.job)
    named = std::ranges::max_element(cause.operations, {}, &Operation::place)->record.get();
  return named ? named->getIDString() : Text();
}

// Up to which there would have been time for it.
Explanation::Deadline Explanation::deadlineOf(const Operation& operation) {
  // A locked operation further on in the same task comes before the due date: whatever precedes it
  // has to be done by then.
  if (const Operation* const locked = lockedBehind(operation)) {
    return {context_.time.stepToDate(locked->columns[OperationColumn::startLock]),
            formatText(u"the locked start of \"%1\"", {locked->record.get()->getIDString()})};
  }
  const Task& task = *operation.task;
  const auto columns = arrays_.tasks[task.row];
  // The tolerance is only granted when planning forward, and a negative one counts as none.
  const double tolerance =
      task.goesBackward() ? 0 : std::max(arrays_.params[Param::toleranceAfter], 0.0);
  // The later of the two limits counts, so that the text doesn't name a date that the engine was
  // free to go beyond.
  const double latest =
      std::max(columns[TaskColumn::latest] + tolerance, columns[TaskColumn::lateEnd]);
  // The deadline is the end of the latest step, hence the step after it, but never beyond the
  // planned time. A latest step of 20 with a tolerance of 5 gives 26, or 24 if the time has only
  // 24 steps.
  const uint32_t date =
      context_.time.stepToDate(std::min(saturated(latest) + 1, context_.time.timeStepCount()));
  return {date, textOfDate(date)};
}

const Text& Explanation::textOfDate(uint32_t date) {
  // Many records share a date, so each is formatted only once. The reference that is returned
  // stays valid when more dates are added, as an unordered map doesn't move its elements.
  const auto [text, isNew] = textsOfDates_.try_emplace(date);
  if (isNew) {
    const RyMultiProject& project = context_.project;
    const Text format = project.getGlobalDataHolder().getSettingsData().getDateOutputFormat();
    text->second = RyTool::dateULongToShownString(project, date, format);
  }
  return text->second;
}

Text Explanation::nameOfMissing(const Operation& operation) const {
  const int column = reports_.missing[operation.row];
  // A column that names no material gives an empty text rather than a read outside the list.
  const bool exists = column >= 1 && column <= std::ssize(problem_.materials);
  return exists ? problem_.material(column).name : Text();
}

Text Explanation::reasonOfLock(const Operation& operation) const {
  const int lock = operation.columns[OperationColumn::startLock];
  // A negative step says that the lock lies outside the planned time, but not on which side. Only
  // the date in the record tells that.
  if (lock < 0) {
    const uint32_t date =
        context_.fieldsOf(*operation.record.get()).date(Field::operationStartLock);
    return date < context_.time.start() ? u"Its locked start lies before the time that is planned."
                                        : u"Its locked start lies behind the time that is planned.";
  }
  const std::vector<double>& columns = operation.task->columns;
  // The task's own release is compared before the engine's earliest step, which predecessors can
  // push back. With a release at 3, an earliest step of 8 and a lock at 5, the release is no
  // obstacle, and the text names what it waits for. For a job that has begun, the release no
  // longer counts.
  if (lock < columns[TaskColumn::earliest] && !operation.task->job->hasBegun())
    return u"Its start is locked before its release.";
  if (lock > columns[TaskColumn::latest]) return u"Its start is locked after its due date.";
  if (lock < arrays_.tasks[operation.task->row][TaskColumn::earliest]) {
    const Task* const before = causeOf(*operation.task).task;
    return before ? formatText(u"Its start is locked before \"%1\" is done, for which it waits.",
                               {nameOf(*before, *operation.task)})
                  : Text(u"Its start is locked before that is done for which it waits.");
  }
  return u"It cannot start where its start is locked.";
}

// The next one in its task that has to start in its own time, and waits for it. Null without one.
const Operation* Explanation::lockedBehind(const Operation& operation) const {
  const Operation* next = nullptr;
  for (const Operation& each : operation.task->operations) {
    // A lock of 0 means none, and a negative one lies outside the planned time; neither can serve
    // as a deadline.
    const bool isLocked = each.columns[OperationColumn::startLock] > 0 && each.record.get();
    // An operation of another route isn't done together with this one. One without a route belongs
    // to all of them.
    const bool isOnRoute = each.route.empty() || each.route == operation.route;
    if (!isLocked || !isOnRoute || each.place() <= operation.place()) continue;
    // What may overlap doesn't wait for this one, so its lock sets no limit. Of the rest the
    // nearest by place is kept.
    if (!each.overlapsWith(operation) && (!next || each.place() < next->place())) next = &each;
  }
  return next;
}

// What leads to it may leave it too little time also where that isn't planned yet.
Text Explanation::reasonOfRoom(const Operation& operation) {
  const Task& task = *operation.task;
  const auto [latest, end] = deadlineOf(operation);
  const double earliest = arrays_.tasks[task.row][TaskColumn::earliest];
  // If the engine's earliest step isn't later than the task's own, no other task has held it up,
  // and only the room on the resource remains as a reason.
  if (earliest <= task.columns[TaskColumn::earliest])
    return formatText(u"Its resource has no room for it up to %1.", {end});
  const uint32_t start = context_.time.stepToDate(saturated(earliest));
  const Task* const before = causeOf(task).task;
  // The wait alone has used up all the time, so the resource isn't mentioned. Both sides are dates
  // here, not steps.
  if (start >= latest) {
    return before ? formatText(u"It waits for \"%1\", which isn't done in time.",
                               {nameOf(*before, task)})
                  : Text(u"What it waits for takes too long.");
  }
  return before ? formatText(u"It waits for \"%1\" up to %2, and has no room between then and %3.",
                             {nameOf(*before, task), textOfDate(start), end})
                : formatText(u"Its resource has no room for it between %1 and %2.",
                             {textOfDate(start), end});
}

// Only for a task that has failed itself. Quantities and a due date that rule out any place are
// asked first, as the refusal noted for the row would only be a result of them.
Text Explanation::reasonOfOperation(const Operation& operation) {
  const auto task = arrays_.tasks[operation.task->row];
  if (task[TaskColumn::quantity] == 0) return u"Its quantity is 0.";
  if (task[TaskColumn::quantity] < 0) return u"Its quantity is negative.";
  // Steps count from 1, so a latest step below that leaves none to plan in.
  if (task[TaskColumn::latest] < 1) return u"Its due date lies before the time that is planned.";
  switch (reports_.refusals[operation.row]) {
    case Reason::startLock:
      return u"Its resource has no room where its start is locked.";
    case Reason::noMaterial:
      // With a lock there is just one place to speak of. Without one, the text gives the time up
      // to which the material would have been of use.
      return operation.columns[OperationColumn::startLock] != 0
                 ? formatText(
                       u"\"%1\", which it needs beside its resource, isn't free where its "
                       u"start is locked.",
                       {nameOfMissing(operation)})
                 : formatText(
                       u"\"%1\", which it needs beside its resource, isn't free while that "
                       u"has room up to %2.",
                       {nameOfMissing(operation), deadlineOf(operation).text});
    default:
      // No more exact refusal is known here, so the reason is worked out from the limits: those of
      // the lock if there is one, else those of time and resource.
      return operation.columns[OperationColumn::startLock] != 0 ? reasonOfLock(operation)
                                                                : reasonOfRoom(operation);
  }
}

}  // namespace

void explainUnplanned(Context& context, const Problem& problem, const EngineArrays& arrays,
                      const Reports& reports, const Outcome& outcome) {
  // Leaves before the links are searched, which would be wasted work if nothing is missing.
  if (outcome.isComplete()) return;
  Explanation explanation(context, problem, arrays, reports);
  // Leads from an outcome back to its entry, which also knows the task and whether it is one too
  // many. If entries share a record, the first one is kept.
  std::unordered_map<const RyNode*, const OperationRecord*> entries;
  for (const OperationRecord& entry : problem.operationRecords)
    entries.emplace(entry.record.get(), &entry);
  for (const OperationOutcome& each : outcome.operations) {
    RyNode* const record = each.record.get();
    // Without a record there is nothing to attach a warning to. Statuses before notPlanned need no
    // explanation.
    if (!record || each.status < OperationStatus::notPlanned) continue;
    // The lookup can't fail for these: an unbooked outcome takes its record from an entry of the
    // same list.
    context.warnings.addReason(Warning::notPlanned, *record,
                               explanation.textFor(*entries.at(record)));
  }
}

}  // namespace app::RyResourceScheduler
