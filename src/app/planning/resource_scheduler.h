#pragma once

#include "app/planning/schedule_result.h"

namespace app {

class RyBarChart;
class RyMultiProject;

// Resource scheduling: from the records of a document to the planning engine, and back.
//
//   input/     reads the records into a Problem. It changes nothing, and calls no handler.
//   engine/    makes the engine's arrays of that, checks them, and calls the engine.
//   results/   derives the outcome, and writes it into records and curves.
//   dump/      tells of all that in debug files.
namespace RyResourceScheduler {

struct EngineLibrary;

// One whole run, by the document's ResSchedSettings; a thread has one at a time.
//
// The view hears of warnings and progress. A stop at a warning about the input ends the run before
// anything is written, and so does an exception of the view, which passes on. After a stop at the
// progress, what is planned up to then is written.
ScheduleResult run(RyBarChart& chart);
ScheduleResult run(RyBarChart& chart, const EngineLibrary& engine);

// The ID of that operation of a task which has the lowest or the highest sequence number; without
// such numbers, of the one with the first or the last assignment. Only assigned operations count,
// and only tables that the settings name. Empty when there is none.
enum class TaskEnd { first, last };
Text findOperationOfTask(const RyMultiProject& project, TextView taskID, TaskEnd end);

}  // namespace RyResourceScheduler
}  // namespace app
