#pragma once

#include <cstdint>

// The enumerations for resource scheduling.
namespace gantt {

// As soon as possible, or just in time.
enum class YcResourceSchedulingType : std::int32_t {
  ycResSchedASAP = 1,
  ycResSchedJIT = 2,
};

// As soon as possible, or just in time.
enum class YcResourceSchedulingPlanningStrategy : std::int32_t {
  ycResSchedPSASAP = -1,
  ycResSchedPSJIT = 0,
};

// Whether a resource can be overloaded.
enum class YcResourceSchedulingCapacityType : std::int32_t {
  ycResSchedCTFinite = -1,
  ycResSchedCTInfinite = 0,
};

// How the progress of an operation is given.
enum class YcResourceSchedulingWorkInProcessType : std::int32_t {
  ycResSchedWIPPercentage = -1,
  ycResSchedWIPCompleted = 0,
  ycResSchedWIPRemaining = 1,
};

// Which resource of a group gets an operation.
enum class YcResourceSchedulingResourceSelectionStrategy : std::int32_t {
  ycResSchedRSSequential = -1,
  ycResSchedRSLeastLoaded = 0,
  ycResSchedRSMostLoaded = 1,
  ycResSchedRSHighestEfficiency = 2,
  ycResSchedRSFirstAvailable = 6,
};

// What a resource gives to an operation.
enum class YcResourceSchedulingResourceType : std::int32_t {
  ycResSchedTiming = -1,
  ycResSchedWork = 0,
  ycResSchedMaterial = 1,
};

// What was wrong with a record that was to be scheduled.
enum class YcResourceSchedulingWarningType : std::int32_t {
  ycResSchedAssignmentNoDataRecords = 0,
  ycResSchedAssignmentNoResourceID = 1,
  ycResSchedAssignmentResourceNotFound = 2,
  ycResSchedAssignmentNoOperationID = 3,
  ycResSchedAssignmentOperationNotFound = 4,
  ycResSchedAssignmentTimingResourceMultiple = 5,
  ycResSchedOperationNoTaskID = 6,
  ycResSchedOperationTaskNotFound = 7,
  ycResSchedTaskQuantityIsZero = 8,
  ycResSchedTaskDueDateEarlierThanReleaseDate = 9,
  ycResSchedResourceGroupResourceNotFound = 10,
  ycResSchedResourceInputCurveNotFound = 11,
  ycResSchedResourceInputCurveIsCompletelyZero = 12,
  ycResSchedResourceOutputCurveNotFound = 13,
  ycResSchedResourceOutputCurveOfFalseType = 14,
  ycResSchedOperationStartLockDateOutOfRange = 15,
  ycResSchedTaskReleaseDateOutOfRange = 16,
  ycResSchedTaskDueDateOutOfRange = 17,
  ycResSchedTaskDueDateEqualToReleaseDate = 18,
  ycResSchedOperationOverlapQuantityOutOfRange = 19,
  ycResSchedOperationWorkInProcessOutOfRange = 20,
  ycResSchedResourceHistogramNotFound = 21,
  ycResSchedResourceCalendarNotFound = 22,
  ycResSchedAssignmentLoadPerItemIsZero = 23,
  ycResSchedOperationLoadPerItemIsZero = 24,
  ycResSchedTaskCapacityDemandBeyondLimit = 25,
  ycResSchedOperationNotPlanned = 26,  // the text of the event says why
};

// How the limits of a load are given.
enum class YcResourceSchedulingMinimumMaximumLoadType : std::int32_t {
  ycResSchedPercentageValues = 0,
  ycResSchedAbsoluteValues = 2,
};

}  // namespace gantt
