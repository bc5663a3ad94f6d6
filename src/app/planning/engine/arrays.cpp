/*
 * Builds the matrices that the engine reads out of a `Problem`. They get their sizes first, then
 * materials and capacities are filled, then tasks, operations and links, and last the columns that
 * depend on other rows. Data starts at row 1, and row 0 holds totals of the tasks or a mode for a
 * column of calendars and stocks. Columns set by configuration are mostly applied after the
 * defaults, so they prevail.
 */
#include "app/planning/engine/arrays.h"

#include "app/calendars/calendar_handler.h"
#include "app/data/record.h"
#include "app/model/document/project.h"
#include "app/planning/input/connections.h"
#include "app/planning/input/supply.h"

namespace app::RyResourceScheduler {
namespace {

void allocateArrays(const Context& context, const Problem& problem, EngineArrays& arrays) {
  std::size_t mostRequirements = 0;
  arrays.operationOfRow = {nullptr};
  for (const Task& task : problem.tasks) {
    for (const Operation& operation : task.operations) {
      // An operation with a supplement takes two rows, both of which lead back to it. For row 3
      // the size becomes 5, so rows 3 and 4 point to it and the next operation has to have row 5.
      // Rows must ascend, as a smaller one would cut off entries.
      arrays.operationOfRow.resize(operation.row + (operation.supplementLoad > 0 ? 2 : 1),
                                   &operation);
      mostRequirements = std::max(mostRequirements, operation.requirements.size());
    }
  }
  const RowWidths& widths = context.widths;
  const int64_t operations = std::ssize(arrays.operationOfRow);
  // The configured width may be less than the columns written here, so the greater of both counts.
  const int operationWidth = std::max<int>(widths.operations, OperationColumn::count);
  const int steps = context.time.timeStepCount();
  const int64_t materials = std::ssize(problem.materials) + 1;
  arrays.tasks = {u"tasks", std::ssize(problem.tasks) + 1,
                  std::max<int>(widths.tasks, TaskColumn::count)};
  arrays.operations = {u"operations", operations, operationWidth};
  arrays.results = {u"results", operations, operationWidth};
  arrays.resources = {u"resources", std::ssize(problem.resourceRows) + 1,
                      std::max<int>(widths.resources, ResourceColumn::count)};
  // Two columns for each requirement, after column 0: at most 3 requirements make 7 columns.
  arrays.requirements = {u"mats_reqd", operations, 2 * static_cast<int64_t>(mostRequirements) + 1};
  arrays.calendars = {u"calendars", steps, std::ssize(problem.capacities) + 1};
  arrays.stocks = {u"stocks", steps, materials};
  arrays.stockInfos = {u"stockinfos", materials, StockInfoColumn::count};
  arrays.links = {u"links", 2 * std::ssize(problem.links) + 1, widths.links};
}

// Tasks, operations and links

void writeSupplementRow(const Operation& operation, EngineArrays& arrays) {
  // The supplement follows its operation directly and copies task, key and route from it. That row
  // therefore has to be finished first, including a key filled in by default.
  const std::span<int32_t> row = arrays.operations[operation.row + 1];
  for (const int column : {OperationColumn::task, OperationColumn::key, OperationColumn::route}) {
    row[column] = arrays.operations[operation.row][column];
  }
  row[OperationColumn::number] = operation.row + 1;
  row[OperationColumn::group] = kSupplements.group;
  row[OperationColumn::resource] = kSupplements.row;
  row[OperationColumn::setupLoad] = operation.supplementLoad;
  row[OperationColumn::longestGap] = planning::countsForNextGap;
}

void writeOperationRow(const Context& context, const Operation& operation, EngineArrays& arrays) {
  const std::span<int32_t> row = arrays.operations[operation.row];
  // Copied first, so that the row number and the task set below prevail over what the
  // configuration has put there.
  std::ranges::copy(operation.columns, row.begin());
  row[OperationColumn::number] = operation.row;
  row[OperationColumn::task] = operation.task->row;
  // Without a field for the sequence, the row number serves as the key, which keeps operations in
  // the order of their rows. A key that has been set stays.
  if (!context.has(Field::operationSequenceNumber) && row[OperationColumn::key] == 0) {
    row[OperationColumn::key] = operation.row;
  }
  if (operation.supplementLoad > 0) writeSupplementRow(operation, arrays);

  auto pair = arrays.requirements[operation.row].begin() + 1;
  for (const Requirement& requirement : operation.requirements) {
    *pair++ = requirement.material;
    *pair++ = requirement.perItem;
  }
}

void writeTaskRows(const Context& context, const Problem& problem, EngineArrays& arrays) {
  // Row 0 sums up all tasks: the column of the key holds the total quantity, that of the priority
  // the highest one. Quantities 3 and 5 with priorities 1 and 4 give 8 and 4.
  const std::span<double> totals = arrays.tasks[0];
  for (const Task& task : problem.tasks) {
    std::ranges::copy(task.columns, arrays.tasks[task.row].begin());
    arrays.tasks[task.row][TaskColumn::key] = task.row;
    totals[TaskColumn::key] += task.columns[TaskColumn::quantity];
    totals[TaskColumn::priority] =
        std::max(totals[TaskColumn::priority], task.columns[TaskColumn::priority]);
    for (const Operation& operation : task.operations) {
      writeOperationRow(context, operation, arrays);
    }
  }
}

void writeLinkRows(const Context& context, const Problem& problem, EngineArrays& arrays) {
  // Where linked tasks never share a step, this engine counts lags from the one in which the
  // predecessor ends; otherwise from the end itself.
  const bool countsFromStep =
      context.engine.family.isCurrent() && !context.isOn(Setting::fullUsageOfPlanningUnits);
  for (const Link& link : problem.links) {
    // The loop ends here, so settled links have to stand behind all others.
    if (link.isSettled) break;
    const std::span<int32_t> row = arrays.links[++arrays.linkCount];
    row[LinkColumn::predecessor] = link.predecessor->row;
    row[LinkColumn::successor] = link.successor->row;
    const bool isLater = countsFromStep && link.type == planning::LinkType::lag;
    // Where lags count from the step of the end, a lag of 2 is written as 3. Other types of link
    // keep their lag.
    row[LinkColumn::lag] = saturated(link.lag + (isLater ? 1.0 : 0.0));
    row[LinkColumn::type] = link.type;
    row[LinkColumn::overlap] = link.overlap;
    row[LinkColumn::longestGap] = link.longestGap;
    if (RyNode* const record = link.record.get()) {
      applyFieldConnections(context, Connection::Table::links, *record, row);
    }
  }
}

// Capacities and stocks

template <class Number>
void fillColumn(RowMatrix<Number>& matrix, int column, const Profile& profile) {
  // Row 0 is left alone, as it holds the mode of the column. The profile needs a value for each
  // step up to the last row.
  for (int step = 1; step < matrix.rows(); ++step) {
    matrix[step][column] = saturated<Number>(profile.values[step]);
  }
}

void writeShortageRule(const Context& context, const Fields& material, std::span<double> info) {
  using planning::ShortageRule;
  enum Constraint { usual = 0, soft = 1, softFromDate = 2, waiting = 3 };
  const int constraint = material.integer(TypeField::constraintType);
  const bool hasDateField =
      constraint == softFromDate && material.has(TypeField::softConstraintStart);
  // A date whose nearest step is 10 freezes the stock until step 9. If the field exists but is
  // empty, the material is treated like the usual, hard constraint. Type 2 without such a field
  // gets no rule here, just like type 1.
  if (const uint32_t date = hasDateField ? material.date(TypeField::softConstraintStart) : 0) {
    info[StockInfoColumn::frozenUntil] = context.time.nearestStep(date) - 1;
  } else if (constraint == usual || hasDateField) {
    info[StockInfoColumn::shortageRule] = ShortageRule::forbidsPeriod;
  } else if (constraint == waiting) {
    info[StockInfoColumn::shortageRule] = ShortageRule::waitsForStock;
  }
}

// So many steps back that a material never goes bad. Some numbers have a meaning of their own.
int keptForEver(int steps) {
  using planning::StockMode;
  // One step more makes no difference to the material, but keeps the number from being read as a
  // mode.
  return steps == StockMode::byLoad || steps == StockMode::samePeriod ? steps + 1 : steps;
}

int rowOfWorker(const Problem& problem, int column) {
  // The position in the list plus 1 is the row in the array. If no row has this column, the result
  // is one beyond the last row, which `checkMaterials` refuses.
  const auto found = std::ranges::find(problem.resourceRows, column,
                                       [](const auto& row) { return row[ResourceColumn::column]; });
  return static_cast<int>(found - problem.resourceRows.begin()) + 1;
}

void writeMaterials(Context& context, Supplies& supplies, Problem& problem, EngineArrays& arrays) {
  for (int column = 1; column < arrays.stocks.columns(); ++column) {
    Resource& material = problem.materials[column - 1];
    // Each material must still have its record here, as it is used without a test.
    RyNode& record = *material.record.get();
    const ResSchedResourceType kind = context.kindOf(material.type);
    const std::span<double> info = arrays.stockInfos[column];
    writeShortageRule(context, context.fieldsOf(record, material.type), info);
    if (!context.usesTables() || kind == ResSchedResourceType::work) {
      info[StockInfoColumn::perishing] = EngineArrays::kPerishesAtOnce;
      // Work rests while one of those that it needs has a day off.
      info[StockInfoColumn::restsWithout] = 1;
    }
    info[StockInfoColumn::helper] =
        material.worker == 0 ? 0 : rowOfWorker(problem, material.worker);
    // Applied after the defaults above, so a configured column replaces them. The span ends at the
    // configured width, which must not exceed `StockInfoColumn::count`.
    applyFieldConnections(context, Connection::Table::stockInfos, record,
                          info.first(context.widths.stockInfos));

    // A span of one number: the connections see the cell of this material as their column 0. The
    // default goes in first so that they can replace it.
    const std::span<double> mode = arrays.stocks[0].subspan(column, 1);
    if (kind == ResSchedResourceType::material) mode[0] = keptForEver(arrays.stocks.rows());
    applyFieldConnections(context, Connection::Table::stocks, record, mode);
    // A material with a worker gets no profile of its own; it refers to the row of that worker
    // through `helper`.
    if (material.worker == 0) fillColumn(arrays.stocks, column, supplies.ofMaterial(material));
  }
}

void writeCapacities(Context& context, Supplies& supplies, Problem& problem, EngineArrays& arrays) {
  for (int row = 1; row < arrays.resources.rows(); ++row) {
    std::ranges::copy(problem.resourceRows[row - 1], arrays.resources[row].begin());
  }
  for (int column = 1; column < arrays.calendars.columns(); ++column) {
    Resource& resource = problem.capacities[column - 1];
    // The column of an unused resource stays in place without a profile, so the columns behind it
    // keep their numbers.
    if (!resource.isUsed) continue;
    applyFieldConnections(context, Connection::Table::calendars, *resource.record.get(),
                          arrays.calendars[0].subspan(column, 1));
    const Profile profile = supplies.ofCapacity(resource);
    fillColumn(arrays.calendars, column, profile);
    // Kept exactly for the resource, but rounded up for the whole problem: 2.5 counts as 3.
    // `adjustOperationRows` needs the greatest of them, so capacities have to be written before.
    resource.highestCapacity = profile.highest;
    arrays.highestCapacity =
        std::max(arrays.highestCapacity, saturated(std::ceil(profile.highest)));
  }
}

void writeTimekeepers(Context& context, Supplies& supplies, EngineArrays& arrays) {
  // The number of a timekeeper serves both as its row among the resources and as its column among
  // the calendars. This runs after `writeCapacities`, so these profiles are the ones that stay.
  fillColumn(arrays.calendars, kInstants.row, supplies.ofTime(nullptr));
  if (!context.hasSupplements()) return;
  fillColumn(arrays.calendars, kSupplements.row,
             supplies.ofTime(context.isOn(Setting::baseCalendarForSupplements)
                                 ? &context.project.getCalendarHandler().getCurrCalendar()
                                 : nullptr));
}

// Columns that depend on other rows

// It is read as the time after an operation; the engine wants that before one. Where several routes
// come together, the shortest one holds.
void moveLongestGaps(const Problem& problem, EngineArrays& arrays) {
  // As many steps as the calendars have rows, which is more than a gap within them can reach. It
  // stands for no limit.
  const int anyGap = arrays.calendars.rows();
  const auto length = [](int32_t gap) { return gap > 0 ? gap : kAnySupplement; };
  for (const Task& task : problem.tasks) {
    // At least 1, so that a task without routes has a place for its gap as well.
    int routes = 1;
    for (const Operation& each : task.operations) routes = std::max(routes, each.routeNumber);
    std::vector<int32_t> gaps(routes, kAnySupplement);  // after the last operation on each route
    for (const Operation& operation : task.operations) {
      const int route = operation.routeNumber;
      // An operation with route 0 lies on all routes and uses all places; one with route 2 uses
      // `gaps[1]` alone.
      const std::span own = route == 0 ? std::span(gaps) : std::span(gaps).subspan(route - 1, 1);
      const int32_t gap = std::ranges::min(own, {}, length);
      int32_t& column = arrays.operations[operation.row][OperationColumn::longestGap];
      // Puts the gap from before into this row and keeps its own for the next operation. Gaps of
      // 5, 2 and 0 in a row become no limit, 5 and 2. After routes ending with 4 and 6, a common
      // operation gets 4. The operations have to be visited in their order.
      std::ranges::fill(own, std::exchange(column, gap == kAnySupplement ? anyGap : gap));
    }
  }
}

void adjustOperationRows(const Context& context, const Problem& problem, EngineArrays& arrays) {
  // Post times come in steps and leave as loads: 2 steps with a highest capacity of 3 and a
  // multiplier of 100 give 600. The factor 1.0 makes the product a floating-point number, which
  // can't overflow as an integer would.
  const double loadOfStep = 1.0 * arrays.highestCapacity * context.multiplier;
  for (int row = 1; context.has(Field::operationPostOffset) && row < arrays.operations.rows();
       ++row) {
    int32_t& postTime = arrays.operations[row][OperationColumn::postTime];
    postTime = saturated(postTime * loadOfStep);
  }
  if (context.has(Field::operationMaximumSupplement)) moveLongestGaps(problem, arrays);
}

}  // namespace

// The order matters: sizes come first, capacities before the post times that are scaled by them,
// and operation rows before their gaps are moved.
EngineArrays buildArrays(Context& context, Problem& problem) {
  EngineArrays arrays;
  allocateArrays(context, problem, arrays);
  Supplies supplies(context);
  writeMaterials(context, supplies, problem, arrays);
  writeCapacities(context, supplies, problem, arrays);
  if (context.usesTables()) writeTimekeepers(context, supplies, arrays);

  // Works on the problem and not on the arrays, so it has to run before `writeTaskRows` copies the
  // columns from there.
  writeStarts(context, problem);
  writeTaskRows(context, problem, arrays);
  writeLinkRows(context, problem, arrays);
  adjustOperationRows(context, problem, arrays);

  // These copies hold calendars and stocks as filled from the input, so they are taken once all
  // profiles are written.
  if (!context.isOn(Setting::resultTimesInWholeSteps)) arrays.wholeCalendars = arrays.calendars;
  arrays.receipts = arrays.stocks;
  fillEngineParameters(context, problem, arrays);
  return arrays;
}

}  // namespace app::RyResourceScheduler
