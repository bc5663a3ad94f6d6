#include <set>

#include "app/data/data_table.h"
#include "app/data/interface.h"
#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/document/project.h"
#include "app/model/links/link.h"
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

const RyNode* nodeAt(const Context& context, const RyNode& link, const LinkEnd& end) {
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
  const RyNode* taskRecord = nullptr;
  if (!context.usesTables()) {
    taskRecord = nodeAt(context, link, end);
  } else if (context.has(end.operation)) {
    const Operation* const operation =
        lookUp(problem.operationOfRecord,
               tables.operations->getDataRecordByIDString(fields.text(end.operation)));
    return operation ? operation->task : nullptr;
  } else {
    taskRecord = tables.tasks->getDataRecordByIDString(fields.text(end.task));
  }
  const Job* const job = lookUp(problem.jobOfRecord, taskRecord);
  if (!job) return nullptr;
  return end.isPredecessor ? job->tasks.back() : job->tasks.front();
}

void readLag(const Context& context, RyNode& record, Link& link) {
  link.lag =
      context.time.projectUnitsToSteps(context.fieldsOf(record).integer(Field::linkDuration));
  if (link.lag == 0) return;
  link.type = planning::LinkType::lag;
  // Where linked tasks never share a step, this engine counts from the one in which the predecessor
  // ends; otherwise from the end itself.
  if (context.engine.family.isCurrent() && !context.isOn(Setting::fullUsageOfPlanningUnits)) {
    link.lag = saturated(link.lag + 1.0);
  }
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
  for (RyNode* const record : recordsOf(context.tables.links)) {
    Link link{record, taskAt(context, problem, *record, kPredecessorEnd),
              taskAt(context, problem, *record, kSuccessorEnd)};
    if (!link.predecessor || !link.successor) continue;
    readLag(context, *record, link);
    problem.links.push_back(link);
  }
  if (context.hasTaskPerOperation()) chainTasksOfJobs(problem);
}

}  // namespace app::RyResourceScheduler
