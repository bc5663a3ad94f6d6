#pragma once

#include "app/base/texts/text.h"

namespace app {

// Each line names the members of a ScheduleResult that tell more.
enum class ScheduleResultEnum {
  failed = -1,  // stopped, not all planned, or numbers that the engine cannot take: setting, table
  scheduled = 0,
  libraryNotFound = 1,
  wrongLibraryVersion = 2,
  cyclic = 3,           // setting: the IDs of the tasks
  fieldNotSet = 4,      // setting
  fieldOutOfRange = 5,  // all
  alreadyRunning = 6,
  tableNotFound = 7,          // setting, table
  groupTableNotDeclared = 8,  // setting, table
  notForTimingResources = 9,  // setting, table, field
};

// The steps of a run end it by throwing one of these.
struct ScheduleResult {
  ScheduleResultEnum result = ScheduleResultEnum::scheduled;
  Text setting = {};  // without "FieldIndex"; or a column of an array of the engine
  Text table = {};    // or that array
  int field = -1;
  int fieldCount = -1;
};

// What a run finds amiss, and goes on without.
enum class ScheduleWarningEnum {
  noAssignments = 0,
  assignmentWithoutResource = 1,
  assignmentResourceNotFound = 2,
  assignmentWithoutOperation = 3,
  assignmentOperationNotFound = 4,
  secondTimingResource = 5,
  operationWithoutTask = 6,
  operationTaskNotFound = 7,
  quantityIsZero = 8,
  dueBeforeRelease = 9,
  groupNotFound = 10,
  inputCurveNotFound = 11,
  inputCurveIsZero = 12,
  outputCurveNotFound = 13,
  outputCurveOfFalseType = 14,
  startLockOutOfRange = 15,
  releaseDateOutOfRange = 16,
  dueDateOutOfRange = 17,
  dueAtRelease = 18,
  overlapOutOfRange = 19,
  workInProcessOutOfRange = 20,
  histogramNotFound = 21,
  calendarNotFound = 22,
  assignmentWithoutLoad = 23,
  operationWithoutLoad = 24,
  demandBeyondLimit = 25,
  notPlanned = 26,  // its text says why
};

}  // namespace app
