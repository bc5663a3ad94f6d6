/*
 * Collects what a scheduling run works with, from the project's settings, the INI file and the
 * engine's description, and turns unusable settings into a ScheduleResult exception before any
 * planning begins. The mode is worked out early, because time, tables and multiplier depend on it.
 * The methods below then answer questions about this fixed set-up: row widths and default task
 * columns, which results are written, and how resources and histograms are found by name.
 */
#include "app/planning/context.h"

#include "app/data/data_table.h"
#include "app/data/record.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"

namespace app::RyResourceScheduler {
namespace {

constexpr int kMostConnections = 20;
constexpr int kWidestRow = 1000;

// A mode above `tables` ends the run with an exception, and one below `nodes` is raised to it, so
// later code meets only modes in between.
ResSchedMode modeOf(const ResSchedSettings& settings) {
  const ResSchedMode mode{settings[Setting::schedulerMode]};
  if (mode > ResSchedMode::tables) throw ScheduleResult{ScheduleResultEnum::failed, u"Version"};
  return std::max(mode, ResSchedMode::nodes);
}

bool holdsFractions(const RyDataTable& table, int index) {
  // A negative index means that the setting names no field. That, and an index which the table
  // doesn't know, count as holding no fractions.
  const RyDataTableField* const field = index < 0 ? nullptr : table.getDataTableFieldByID(index);
  return field && !isWholeType(field->getType());
}

// Loads have fractions where they are multiplied or partly done, and in fields that can hold them.
int multiplierOf(const ResSchedSettings& settings, const Tables& tables, ResSchedMode mode) {
  constexpr int kHundredths = 100;
  constexpr Field kLoads[] = {Field::operationQuantityMultiplier, Field::operationLoadPerItem,
                              Field::operationPreparationTime, Field::operationPostTime};
  // A positive setting wins over all that follows. Without one the result is 100 or 1: 100 as soon
  // as a single condition below holds, 1 if all loads are whole.
  if (settings[Setting::internalMultiplier] > 0) return settings[Setting::internalMultiplier];
  // The assignments' multiplier field matters only while no field for their load per item is set,
  // and further down only in the `tables` mode.
  const bool hasShares =
      settings[Field::assignmentLoadPerItem] < 0 &&
      holdsFractions(*tables.assignments, settings[Field::assignmentQuantityMultiplier]);
  const bool isNeeded =
      settings[Field::operationWorkInProcess] >= 0 ||
      std::ranges::any_of(
          kLoads, [&](Field load) { return holdsFractions(*tables.operations, settings[load]); }) ||
      (mode == ResSchedMode::tables && (hasShares || settings[Field::operationLoadPerItem] < 0));
  return isNeeded ? kHundredths : 1;
}

std::vector<ResSchedParam> configuredParams(const RyMultiProject& project) {
  KlBAIniFile ini(project.getGlobalDataHolder());
  return readResSchedParams(ini);
}

}  // namespace

// Members are initialised in the order of their declaration in the class, whatever the order here.
// That has to keep settings before mode, mode before time, tables and multiplier, and engine and
// params before widths, since configuredWidths reads both.
Context::Context(RyBarChart& chart, const EngineLibrary& engine)
    : chart(chart),
      project(chart.getProject()),
      engine(engine),
      settings(project.getParameterData().getResSchedSettings()),
      mode(modeOf(settings)),
      time(project, settings, mode),
      tables(selectTables(project, settings, mode)),
      phases(project),
      multiplier(multiplierOf(settings, tables, mode)),
      writesDumps(project.getParameterData().getFlag(ParameterFlag::resourceSchedulingDebug)),
      params(configuredParams(project)),
      widths(configuredWidths()),
      warnings(project) {
  KlBAIniFile ini(project.getGlobalDataHolder());
  // The position in connections_ is the number of the table, so the array must follow the order of
  // Connection::Table. Stocks and calendars have one connection at most, the other tables up to
  // 20.
  for (std::size_t index = 0; index < connections_.size(); ++index) {
    const auto table = static_cast<Connection::Table>(index);
    const bool hasOneValue =
        table == Connection::Table::stocks || table == Connection::Table::calendars;
    connections_[index] =
        getResSchedFieldConnections(ini, table, hasOneValue ? 1 : kMostConnections);
  }
  if (RyHistogramHandler* const histograms = chart.getHistogramHandler()) {
    for (RyHistogram& histogram : *histograms) histograms_.emplace(histogram.getName(), &histogram);
  }
}

// The engine's widths are minimums that the parameters can only raise. With a minimum of 12, a
// parameter of 8 gives 12 and one of 30 gives 30; 1000 is still accepted, and 1001 throws with the
// number of the parameter. The width of stock infos can't be configured.
RowWidths Context::configuredWidths() const {
  const auto raised = [this](int param, int width) {
    if (raisedParam(param, width) > kWidestRow) {
      throw ScheduleResult{ScheduleResultEnum::failed, toText(param), u"params"};
    }
    return raisedParam(param, width);
  };
  const RowWidths& least = engine.family.widths;
  return {.tasks = raised(Param::taskColumns, least.tasks),
          .operations = raised(Param::operationColumns, least.operations),
          .stockInfos = least.stockInfos,
          .resources = raised(Param::resourceRowColumns, least.resources),
          .links = raised(Param::linkColumns, least.links)};
}

// The first parameter with this index counts. One that is missing leaves the minimum as it is.
int Context::raisedParam(int param, int atLeast) const {
  const auto found = std::ranges::find(params, param, &ResSchedParam::index);
  return found == params.end() ? atLeast : std::max(found->value, atLeast);
}

std::vector<double> Context::columnsOfTask() const {
  // At least as many columns as TaskColumn names, so the assignments below stay within the row
  // even if the width is smaller. The columns not set here are 0.
  std::vector<double> columns(std::max<int>(widths.tasks, TaskColumn::count));
  columns[TaskColumn::quantity] = 1;
  // Steps count from 1, so a task may lie anywhere in the planned time unless its record narrows
  // this.
  columns[TaskColumn::earliest] = 1;
  columns[TaskColumn::latest] = time.timeStepCount();
  columns[TaskColumn::direction] = defaultDirection();
  return columns;
}

int Context::defaultDirection() const {
  // Any strategy other than just-in-time plans forward, as soon as possible.
  return is(Setting::planningStrategy, ResSchedStrategy::justInTime)
             ? TaskDirection::asLateAsPossible
             : TaskDirection::asSoonAsPossible;
}

bool Context::writesTasks() const {
  constexpr Field kResults[] = {Field::taskResultProcessingStep, Field::taskResultPreparationStart,
                                Field::taskResultStart,          Field::taskResultEnd,
                                Field::taskResultPostEnd,        Field::taskResultProcessingTime,
                                Field::taskResultRoute};
  // One configured result field is enough.
  return std::ranges::any_of(kResults, [this](Field field) { return has(field); });
}

ResSchedResourceType Context::kindOf(int type) const {
  return ResSchedResourceType{settings[ResSchedIndexedIntSettingEnum::resourceType][type]};
}

Text Context::nameOfResource(RyNode& record, int type) const {
  const Fields fields = fieldsOf(record, type);
  // Once a name field is configured its text is used even if it is empty; the ID stands in only
  // when there is no such field.
  return fields.has(TypeField::name) ? fields.text(TypeField::name) : record.getIDString();
}

RyHistogram* Context::findHistogram(const Text& name) const {
  // Gives null for an unknown name, and for every name if the chart has no histogram handler, as
  // the map stays empty then.
  const auto found = histograms_.find(name);
  return found == histograms_.end() ? nullptr : found->second.get();
}

}  // namespace app::RyResourceScheduler
