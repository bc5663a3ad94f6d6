/*
 * Builds the rows that describe resources, and ties operations to them where an earlier choice is
 * known. Columns of capacities, columns of materials, groups and rows are each numbered from 1,
 * which leaves 0 for none. A member gets a row for its group that points to its column, so one
 * capacity can have rows in several groups. keepResources searches the finished rows by group and
 * name, so it has to run after all members and operations are added.
 */
#include <map>

#include "app/data/record.h"
#include "app/planning/input/connections.h"
#include "app/planning/input/reading.h"
#include "app/planning/input/rows.h"

namespace app::RyResourceScheduler {
namespace {

constexpr int kUsualEfficiency = 100;  // percent
constexpr int kHighestEfficiency = 10'000;

bool hasFiniteCapacity(const Context& context, const Fields& resource) {
  constexpr int kFinite = 1;
  constexpr int kInfinite = 2;
  const int own = resource.integer(TypeField::capacityType);
  // The resource's own value decides first. One that is neither of the two leaves it to the
  // setting.
  return own == kFinite ||
         (own != kInfinite && context.is(Setting::capacityType, ResSchedCapacityType::finite));
}

std::vector<int32_t>& addResourceRow(const Context& context, Problem& problem, int group,
                                     int column) {
  std::vector<int32_t>& row = problem.resourceRows.emplace_back(
      std::max<int>(context.widths.resources, ResourceColumn::count));
  // The size after the append is the number of this row, and keepResources counts rows the same
  // way.
  row[ResourceColumn::key] = static_cast<int>(problem.resourceRows.size());
  row[ResourceColumn::group] = group;
  row[ResourceColumn::kind] = planning::ResourceKind::unlimited;
  row[ResourceColumn::rate] = 1;
  row[ResourceColumn::efficiency] = kUsualEfficiency;
  row[ResourceColumn::column] = column;
  return row;
}

}  // namespace

int addCapacity(Problem& problem, Resource resource) {
  problem.capacities.push_back(std::move(resource));
  return static_cast<int>(problem.capacities.size());
}

// A material counts as used at once, a capacity only when addMember puts it into a group.
int addMaterial(Problem& problem, Resource resource) {
  resource.isUsed = true;
  problem.materials.push_back(std::move(resource));
  return static_cast<int>(problem.materials.size());
}

void addMember(const Context& context, Problem& problem, int column, RyNode& record, int type) {
  problem.groups.back().columns.push_back(column);
  problem.capacities[column - 1].isUsed = true;

  const Fields resource = context.fieldsOf(record, type);
  std::vector<int32_t>& row =
      addResourceRow(context, problem, static_cast<int>(problem.groups.size()), column);
  if (hasFiniteCapacity(context, resource)) {
    row[ResourceColumn::kind] = planning::ResourceKind::limited;
  }
  // Zero or less keeps the usual 100, and 20000 is cut to 10000.
  if (const int efficiency = resource.integer(TypeField::efficiency); efficiency > 0) {
    row[ResourceColumn::efficiency] = std::min(efficiency, kHighestEfficiency);
  }
  // The row can be longer than the context's width, so only that many columns are handed over.
  applyFieldConnections(context, Connection::Table::resources, record,
                        std::span(row).first(context.widths.resources));
}

// A slow resource does less than a whole load in each step.
void countStepsOf(const Context& context, Operation& operation,
                  const std::vector<int32_t>& resource) {
  const int efficiency = resource[ResourceColumn::efficiency];
  const bool isPercentage =
      context.is(Setting::workInProcessType, ResSchedWorkInProcess::percentage) &&
      context.has(Field::operationWorkInProcess);
  // Only a percentage has to be counted anew, since the steps it stands for depend on the
  // efficiency of the resource.
  if (efficiency == kUsualEfficiency || !isPercentage) return;
  const int given =
      context.fieldsOf(*operation.record.get()).integer(Field::operationWorkInProcess);
  operation.columns[OperationColumn::loadDone] =
      loadOfPercentage(context, operation, std::max(given, 0), efficiency);
}

void keepResources(const Context& context, Problem& problem) {
  if (!context.time.startsToday()) return;
  std::map<std::pair<int, Text>, int> rows;  // by group and name
  for (int row = 0; const std::vector<int32_t>& columns : problem.resourceRows) {
    ++row;
    const Resource& resource = problem.resourceOf(columns[ResourceColumn::column]);
    // Where a name occurs twice in a group, its first row counts.
    rows.try_emplace({columns[ResourceColumn::group], resource.name}, row);
  }
  for (const OperationRecord& entry : problem.operationRecords) {
    Operation* const operation = lookUp(problem.operationOfRecord, entry.record.get());
    if (!operation || operation->group == 0 || operation->isRefused) continue;
    const std::vector<int>& members = problem.groups[operation->group - 1].columns;
    if (operation->progress == Progress::underWay) {
      // A single member is known without any earlier result. Among several, only the former
      // resource tells who has begun.
      const Text& name = members.size() == 1 ? problem.resourceOf(members.front()).name
                                             : operation->formerResource;
      // This is 0 if the group has no row of that name, and then there is no efficiency to count
      // steps with.
      const int row = lookUp(rows, {operation->group, name});
      operation->columns[OperationColumn::resource] = row;
      if (row != 0) countStepsOf(context, *operation, problem.resourceRows[row - 1]);
    } else if (members.size() > 1 && operation->formerStart && !operation->formerResource.empty()) {
      // What is not under way gets its former resource in a column of its own, apart from the one
      // that says who goes on.
      operation->columns[OperationColumn::formerResource] =
          lookUp(rows, {operation->group, operation->formerResource});
    }
  }
}

// Its column is a new capacity without a name. The row keeps the defaults: unlimited, at rate 1
// and the usual efficiency.
void addTimekeeper(const Context& context, Problem& problem, Timekeeper timekeeper) {
  addResourceRow(context, problem, timekeeper.group, addCapacity(problem, {}));
}

}  // namespace app::RyResourceScheduler
