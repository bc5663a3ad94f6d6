#pragma once

#include <array>
#include <unordered_map>

#include "app/model/document/phases.h"
#include "app/planning/engine/library.h"
#include "app/planning/fields.h"
#include "app/planning/input/tables.h"
#include "app/planning/time_base.h"
#include "app/planning/warnings.h"

namespace app {

class RyHistogram;

namespace RyResourceScheduler {

// What holds throughout one run. It has its own copy of the settings: a handler may change those of
// the document meanwhile.
class Context {
 public:
  // Throws a ScheduleResult for settings by which nothing can be planned.
  Context(RyBarChart& chart, const EngineLibrary& engine);

  bool usesTables() const { return mode == ResSchedMode::tables; }
  bool hasTaskPerOperation() const {
    return usesTables() && settings[Setting::oneTaskPerOperation];
  }
  // Then a resource without limits keeps operations waiting for their supplement time.
  bool hasSupplements() const { return usesTables() && has(Field::operationMinimumSupplement); }
  int defaultDirection() const;  // TaskDirection
  bool writesTasks() const;      // and not only operations
  // Of one item that may be done at any time.
  std::vector<double> columnsOfTask() const;

  bool has(Field field) const { return settings[field] >= 0; }
  bool isOn(Setting which) const { return settings[which] == kResSchedNotSet; }
  template <class Choice>
  bool is(Setting which, Choice choice) const {
    return settings[which] == static_cast<int>(choice);
  }
  ResSchedResourceType kindOf(int type) const;

  Fields fieldsOf(RyNode& record, int type = 0) const { return {settings, record, type}; }
  Text nameOfResource(RyNode& record, int type) const;
  const std::vector<Connection>& connectionsOf(Connection::Table table) const {
    return connections_[static_cast<std::size_t>(table)];
  }
  // What the configuration puts in the place of a parameter of the engine, where that is more.
  int raisedParam(int param, int atLeast) const;
  RyHistogram* findHistogram(const Text& name) const;  // among those of the start; O(1)

  RyBarChart& chart;
  RyMultiProject& project;
  const EngineLibrary& engine;
  const ResSchedSettings settings;
  const ResSchedMode mode;
  const TimeBase time;
  const Tables tables;
  const Phases phases;   // for reading the input only
  const int multiplier;  // the engine counts loads in whole numbers: so many are one unit
  const bool writesDumps;
  const std::vector<ResSchedParam> params;  // of the configuration
  const RowWidths widths;
  Warnings warnings;

 private:
  RowWidths configuredWidths() const;

  std::array<std::vector<Connection>, static_cast<std::size_t>(Connection::Table::count)>
      connections_;
  std::unordered_map<Text, Watched<RyHistogram>> histograms_;
};

}  // namespace RyResourceScheduler
}  // namespace app
