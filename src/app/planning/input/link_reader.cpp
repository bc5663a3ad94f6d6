#include <set>

#include "app/data/data_table.h"
#include "app/data/interface.h"
#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/document/project.h"
#include "app/model/links/link.h"
#include "app/planning/input/phase_links.h"
#include "app/planning/input/reading.h"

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

RyNode* nodeAt(const Context& context, const RyNode& link, const LinkEnd& end) {
  if (const RyLink* const shown = link.getLink()) {
    const RyLogicNode* const node =
        end.isPredecessor ? shown->getPredecessor() : shown->getSuccessor();
    if (node) return node->getRecord();
  }
  const RyInterface& interface = context.project.getInterface();
  return context.tables.tasks->getDataRecordByIDString(end.isPredecessor
                                                           ? interface.getPredecessorIDString(link)
                                                           : interface.getSuccessorIDString(link));
}

// Null for what is not planned.
Task* taskAt(const Context& context, const Problem& problem, RyNode& link, const LinkEnd& end) {
  const Tables& tables = context.tables;
  const Fields fields = context.fieldsOf(link);
  if (context.has(end.operation)) {
    const Operation* const operation =
        lookUp(problem.operationOfRecord,
               tables.operations->getDataRecordByIDString(fields.text(end.operation)));
    return operation ? operation->task : nullptr;
  }
  const Job* const job =
      lookUp(problem.jobOfRecord, tables.tasks->getDataRecordByIDString(fields.text(end.task)));
  if (!job) return nullptr;
  return end.isPredecessor ? job->tasks.back() : job->tasks.front();
}

void readLag(const Context& context, RyNode& record, Link& link) {
  link.lag =
      context.time.projectUnitsToSteps(context.fieldsOf(record).integer(Field::linkDuration));
  if (link.lag == 0) return;
  link.type = planning::LinkType::lag;
}

// The successor may start when the predecessor has done the items of the overlap.
Link chainLink(Task& predecessor, Task& successor) {
  const int32_t items = successor.operations.front().columns[OperationColumn::overlap];
  if (items <= 0) return {nullptr, &predecessor, &successor};
  const std::vector<int32_t>& columns = predecessor.operations.front().columns;
  const int32_t load = saturated(columns[OperationColumn::setupLoad] +
                                 1.0 * items * columns[OperationColumn::itemLoad]);
  return {nullptr, &predecessor, &successor, load, planning::LinkType::overlap};
}

// What has begun waits for nobody. What is done binds by its end, as far as that is known.
bool settle(const Context& context, const Link& link) {
  const bool isToday = context.time.startsToday();
  if (isToday && link.successor->progress() != Progress::open) return true;
  if (link.predecessor->progress() != Progress::done) return false;
  std::optional<int> ready;
  for (const Operation& operation : link.predecessor->operations)
    ready = std::max(ready, operation.readyStep);
  if (ready) {
    double& earliest = link.successor->columns[TaskColumn::earliest];
    const int lag = link.type == planning::LinkType::lag ? link.lag : 0;
    earliest = std::max(earliest, 1.0 * *ready + lag);
  }
  return ready || isToday;
}

void chainTasksOfJobs(Problem& problem) {
  std::set<std::pair<const Task*, const Task*>> linked;
  for (const Link& link : problem.links) linked.emplace(link.predecessor, link.successor);
  for (const Job& job : problem.jobs) {
    for (std::size_t place = 1; place < job.tasks.size(); ++place) {
      Task& before = *job.tasks[place - 1];
      Task& after = *job.tasks[place];
      if (!linked.contains({&before, &after})) problem.links.push_back(chainLink(before, after));
    }
  }
}

}  // namespace

void readLinks(const Context& context, Problem& problem) {
  PhaseLinks phaseLinks(context, problem);
  for (RyNode* const record : recordsOf(context.tables.links)) {
    Link link{record, nullptr, nullptr};
    readLag(context, *record, link);
    if (!context.usesTables()) {
      RyNode* const from = nodeAt(context, *record, kPredecessorEnd);
      RyNode* const to = nodeAt(context, *record, kSuccessorEnd);
      if (from && to) phaseLinks.add(link, *from, *to);
      continue;
    }
    link.predecessor = taskAt(context, problem, *record, kPredecessorEnd);
    link.successor = taskAt(context, problem, *record, kSuccessorEnd);
    if (link.predecessor && link.successor) problem.links.push_back(link);
  }
  if (context.hasTaskPerOperation()) chainTasksOfJobs(problem);
  for (Link& link : problem.links) link.isSettled = settle(context, link);
  std::ranges::stable_partition(problem.links, std::logical_not(), &Link::isSettled);
}

}  // namespace app::RyResourceScheduler
