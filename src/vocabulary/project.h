#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/time_unit.h"

namespace vocabulary {

// By what callers name the objects of a table, beside their handles.
enum class Identification : int32_t { unset = 0, automatic = 1, byName = 2, byNumber = 3 };

struct ProjectAttr : Names<ProjectAttr, ObjectAttr> {
  static constexpr Both<Chars> name{1};

  // Each can be set once, before the first such object is made.
  static constexpr Both<Identification> chartIDs{2};
  static constexpr Both<Identification> nodeIDs{3};
  static constexpr Both<Identification> linkIDs{4};
  static constexpr Both<Identification> dataContainerIDs{5};
  static constexpr Both<Identification> calendarIDs{6};
  static constexpr Both<Identification> profileIDs{7};
  static constexpr Both<Identification> axisIDs{8};
  static constexpr Both<Identification> sectionIDs{9};
  static constexpr Both<Identification> userSymbolIDs{10};
  static constexpr Both<Identification> graphicIDs{1051};

  static constexpr Both<Moment> referenceTime{1099};
  static constexpr Both<DataContainerAttr> calendarTexts{1391};
  static constexpr Set<> empty{240814141};  // drops all nodes, links and data containers

  // Net charts group their ranks by a key from this data field of the nodes.
  static constexpr Both<int> layoutRankField{1087};
  static constexpr Both<int> layoutRankKeyType{1086};   // an ExtraValueType
  static constexpr Both<int> layoutRankTimeUnit{1247};  // to which dates are aligned
  static constexpr Both<int> layoutRankDivisor{1111};   // of numbers

  // Scheduling. Start and end are set as given, and read as the last run found them.
  static constexpr Both<TimeUnit> timeUnit{41};
  static constexpr Both<Moment> start{50};
  static constexpr Both<Moment> end{51};
  static constexpr Both<CalendarAttr> calendar{139};
  static constexpr Both<Moment> statusDate{1480};
  static constexpr Both<bool> startNodesLate{1474};
  static constexpr Both<bool> endNodesEarly{1475};
  static constexpr Both<bool> elasticForward{1476};
  static constexpr Both<bool> elasticBackward{1477};

  // The data fields that scheduling reads and writes: 1 to 127, others for none.
  static constexpr Both<int> earlyStartField{1450};
  static constexpr Both<int> earlyEndField{1451};
  static constexpr Both<int> lateStartField{1452};
  static constexpr Both<int> lateEndField{1453};
  static constexpr Both<int> actualStartField{1454};
  static constexpr Both<int> actualEndField{1455};
  static constexpr Both<int> statusDateField{1456};
  static constexpr Both<int> totalFloatField{1457};
  static constexpr Both<int> freeFloatField{1458};
  static constexpr Both<int> independentFloatField{1459};
  static constexpr Both<int> freeBackwardFloatField{1460};
  static constexpr Both<int> durationField{1461};
  static constexpr Both<int> maximumDurationField{1462};
  static constexpr Both<int> remainingDurationField{1463};
  static constexpr Both<int> percentCompleteField{1464};  // in hundredths of a percent
  static constexpr Set<int> lagField{1468};               // of links
  static constexpr Both<int> startNotEarlierThanField{1469, 1470};
};

}  // namespace vocabulary
