/*
 * Fills the engine's parameters and its matrix of user parameters from settings, configuration and
 * the finished arrays. Values are written in layers, and the later one wins: switches derived from
 * the problem, then the parameters of the configuration, then the sizes of the arrays. User
 * parameters may name records, which are turned into the rows or columns they have in the arrays,
 * so these numbers must have been given out before. For problems without tables, a last step may
 * turn the load limit into limits on single operations.
 */
#include "app/base/texts/comma_list.h"
#include "app/data/data_table.h"
#include "app/data/record.h"
#include "app/model/document/project.h"
#include "app/planning/engine/arrays.h"
#include "app/planning/input/reading.h"
#include "app/settings/global_data.h"

namespace app::RyResourceScheduler {
namespace {

void setParams(EngineArrays& arrays, const std::vector<ResSchedParam>& values) {
  for (const auto& [param, value] : values) arrays.params[param] = value;
}

// These are defaults, which the configuration may replace afterwards. The selection strategy and
// the load limit count from one more in the engine than in the settings, so a setting of 0 becomes
// 1. Adding 1.0 and multiplying by 1.0 moves the arithmetic to double, so that no int overflows
// before saturated() gets the result.
void setSwitches(const Context& context, const Problem& problem, EngineArrays& arrays) {
  using planning::LinkMode;
  constexpr int kOn = 1;
  constexpr int kAllShortageRules = 2;
  constexpr int kAllWarnings = 5;
  // Used for longestRest in steps: with steps of 3600 seconds, 604,800 / 3600 gives 168.
  constexpr std::chrono::seconds kWeek = std::chrono::weeks(1);
  const ResSchedSettings& settings = context.settings;
  const auto stepsOf = [&](Setting tolerance) {
    return context.time.toleranceInSteps(settings[tolerance]);
  };
  const bool hasMaterials = !problem.materials.empty();
  // This decides two switches together: with it, operations may start in used periods and the link
  // offset is 0 instead of 1.
  const bool fillsSteps = context.isOn(Setting::fullUsageOfPlanningUnits);
  const bool hasLocks =
      context.has(Field::operationStartLock) || context.has(Field::operationEndLock);
  // clang-format off
  setParams(arrays, {
      {Param::materials,          hasMaterials},
      {Param::shortageRules,      hasMaterials ? kAllShortageRules : 0},
      {Param::stored44,           kOn},
      {Param::startInUsedPeriods, fillsSteps},
      {Param::retry,              kOn},
      {Param::strategy,           saturated(settings[Setting::selectionStrategy] + 1.0)},
      {Param::postTimes,          context.has(Field::operationPostOffset)},
      {Param::frozenStock,        kOn},
      {Param::workInProcess,      context.has(Field::operationWorkInProcess)},
      {Param::interruptions,      kOn},
      {Param::longestRest,        saturated(kWeek.count() / context.time.stepSeconds())},
      {Param::gapRules,           context.has(Field::operationMaximumSupplement)},
      {Param::lastTask,           arrays.tasks.rows() - 1},
      {Param::leaveOutLinked,     kOn},
      {Param::toleranceBefore,    stepsOf(Setting::toleranceOnReleaseDates)},
      {Param::toleranceAfter,     stepsOf(Setting::toleranceOnDueDates)},
      {Param::overlaps,           kOn},
      {Param::linkOffset,         fillsSteps ? 0 : 1},
      {Param::userParameterRows,  arrays.userParams.rows()},
      {Param::mode,               taskOrderOf(context).mode},
      {Param::largestLoadMode,    saturated(settings[Setting::loadLimitType] + 1.0)},
      {Param::reportMaterials,    kOn},
      {Param::reports,            kOn},
      {Param::warnings,           kAllWarnings},
      {Param::debugging,          context.writesDumps},
      {Param::loadUnit,           context.multiplier},
      {Param::periodCapacity,     saturated(1.0 * arrays.highestCapacity * context.multiplier)},
      {Param::progressInterval,   1},
      {Param::locks,              hasLocks},
      {Param::startTolerance,     stepsOf(Setting::toleranceOnStartLocks)},
      {Param::linkMode,           problem.links.empty() ? LinkMode::off : LinkMode::moveDates},
      {Param::horizon,            arrays.calendars.rows()},
      {Param::routes,             context.has(Field::operationRoute)},
      {Param::lateSelection,      kOn},
  });
  // clang-format on
}

// No configuration replaces these.
void setSizes(const Context& context, EngineArrays& arrays) {
  // Column 0 is no material, so a single column means there are none, and the requirements are
  // then announced with 0 rows and columns. Widths come from the engine's family, since the rows
  // themselves may be wider than what it is told.
  const bool hasMaterials = arrays.stocks.columns() > 1;
  setParams(arrays, {{Param::taskRows, arrays.tasks.rows()},
                     {Param::taskColumns, context.widths.tasks},
                     {Param::operationRows, arrays.operations.rows()},
                     {Param::operationColumns, context.widths.operations},
                     {Param::resourceRows, arrays.resources.rows()},
                     {Param::resourceRowColumns, context.widths.resources},
                     {Param::periods, arrays.calendars.rows()},
                     {Param::resourceColumns, arrays.calendars.columns()},
                     {Param::requirementRows, hasMaterials ? arrays.requirements.rows() : 0},
                     {Param::requirementColumns, hasMaterials ? arrays.requirements.columns() : 0},
                     {Param::stockPeriods, arrays.stocks.rows()},
                     {Param::materialColumns, arrays.stocks.columns()},
                     {Param::linkRows, arrays.links.rows()},
                     {Param::linkColumns, context.widths.links},
                     {Param::taskOrder, taskOrderOf(context).taskOrder}});
}

// With nodes the mode is a number of items, to which all operations on larger resources are held.
void limitLoadsOfNodes(const Context& context, const Problem& problem, EngineArrays& arrays) {
  // The limit has to be read before the next line puts the mode in its place.
  const int32_t limit = saturated(arrays.params[Param::largestLoadMode]);
  arrays.params[Param::largestLoadMode] = planning::LargestLoadMode::items;
  std::vector<float> firstCapacity(arrays.calendars.columns());
  // Going backwards lets the earliest step with capacity write last: with 0, 8 and 6 in steps 1 to
  // 3, the column ends up with 8. A column that never has capacity keeps 0, and its operations get
  // no limit here.
  for (int step = arrays.calendars.rows() - 1; step > 0; --step) {
    for (int column = 1; column < arrays.calendars.columns(); ++column) {
      if (arrays.calendars[step][column] > 0) {
        firstCapacity[column] = arrays.calendars[step][column];
      }
    }
  }
  for (int row = 1; row < arrays.operations.rows(); ++row) {
    // Groups count from 1, and 0 means none. The first column of a group stands for all of it.
    const int group = arrays.operationOfRow[row]->group;
    if (group == 0 || problem.groups[group - 1].columns.empty()) continue;
    // The limit is scaled to the units of the calendars. With a limit of 5 and a multiplier of
    // 100, a first capacity of 800 exceeds 500 and the operation is held to 5; with 400 it keeps
    // its own largestLoad.
    if (firstCapacity[problem.groups[group - 1].columns.front()] >
        static_cast<float>(limit) * static_cast<float>(context.multiplier)) {
      arrays.operations[row][OperationColumn::largestLoad] = limit;
    }
  }
}

// User parameters

template <class Item>
std::optional<int> placeOfRecord(const std::vector<Item>& items, const RyNode* record) {
  // The place counts from 1, like the rows and columns of the arrays: the third item gives 3. The
  // result also depends on the record itself, because a null one would match an item that has no
  // record.
  const auto found =
      std::ranges::find(items, record, [](const Item& item) { return item.record.get(); });
  return record && found != items.end() ? std::optional<int>(found - items.begin() + 1)
                                        : std::nullopt;
}

// "1:M2" is the resource "M2" of type 1.
std::optional<int> columnOfResource(const Context& context, const Problem& problem, TextView text) {
  // For "1:M2" this is 1, the place of the colon, and the ID starts one character later. Text
  // without a leading number, with nothing but digits or with an unknown type has no column.
  const std::size_t digits = text.find_first_not_of(u"0123456789");
  const int type = toInt(text);
  if (digits == 0 || digits == text.npos || type >= context.tables.resourceTypeCount()) return {};
  // Timing resources are columns of the calendars and the others columns of the stocks, so each
  // kind is counted in its own list.
  const bool isTiming = context.kindOf(type) == ResSchedResourceType::timing;
  return placeOfRecord(
      isTiming ? problem.capacities : problem.materials,
      context.tables.resources[type].table->getDataRecordByIDString(text.substr(digits + 1)));
}

// A number, or the row of a link, operation or task, as in "T:17", or the column of a resource.
double userParamOf(const Context& context, const Problem& problem, TextView item) {
  // Only the first character decides whether this is a reference. Anything else is read as a
  // number, and one that is not finite becomes 0.
  if (item.find_first_of(u"LOTR") != 0) return std::isfinite(toDouble(item)) ? toDouble(item) : 0;
  if (!context.usesTables() || item.size() < 2) return 0;
  const auto recordIn = [&](const RyDataTable* table) {
    return table ? table->getDataRecordByIDString(item.substr(2)) : nullptr;
  };
  // A resource has its type right after the letter, as in "R1:M2", so one character is cut off
  // here, while recordIn() cuts off two, as from "T:17". What is not found gives 0, which is no
  // row or column in use.
  if (item.front() == u'R') return columnOfResource(context, problem, item.substr(1)).value_or(0);
  if (item.front() == u'L') {
    return placeOfRecord(problem.links, recordIn(context.tables.links)).value_or(0);
  }
  if (item.front() == u'O') {
    const Operation* const operation =
        lookUp(problem.operationOfRecord, recordIn(context.tables.operations));
    return operation ? operation->row : 0;
  }
  const Job* const job = lookUp(problem.jobOfRecord, recordIn(context.tables.tasks));
  // A job can have several tasks; the row of its first one stands for it.
  return job ? job->tasks.front()->row : 0;
}

RowMatrix<double> readUserParams(const Context& context, const Problem& problem) {
  constexpr int kFewestRows = 51;
  constexpr int kFewestColumns = 12;
  // Settings can enlarge the matrix but not shrink it: with 20 rows and 5 columns set, it is still
  // made with 52 rows and 13 columns, one more of each than is read.
  const int64_t rows = std::max(context.settings[Setting::userParameterRows], kFewestRows);
  const int64_t columns = std::max(context.settings[Setting::userParameterColumns], kFewestColumns);
  RowMatrix<double> params(u"ugparams", rows + 1, columns + 1);
  KlBAIniFile ini(context.project.getGlobalDataHolder());
  for (int row = 0; row < rows; ++row) {
    const std::vector<Text> items = KlBATool::splitList(getResSchedUGParam(ini, row));
    // Rows and columns are filled from 0 here, unlike in the other arrays. Surplus items of a line
    // are dropped, and a short line leaves the rest of its row as it was created.
    for (int column = 0; column < std::min(columns, std::ssize(items)); ++column) {
      params[row][column] = userParamOf(context, problem, items[column]);
    }
  }
  return params;
}

}  // namespace

void fillEngineParameters(const Context& context, const Problem& problem, EngineArrays& arrays) {
  // This has to come first, since setSwitches() passes on the number of rows of this matrix.
  arrays.userParams = readUserParams(context, problem);
  setSwitches(context, problem, arrays);
  setParams(arrays, context.params);
  setSizes(context, arrays);
  if (!context.usesTables() && context.engine.version >= "7.3.47." &&
      arrays.params[Param::largestLoadMode] > 0) {
    limitLoadsOfNodes(context, problem, arrays);
  }
}

}  // namespace app::RyResourceScheduler
