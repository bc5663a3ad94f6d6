#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/time_unit.h"

// Axes, their sections, and the scales that show them.
namespace vocabulary {

// Any other number makes the one for times.
enum class AxisKind : int32_t { time = 131, numeric = 147 };
enum class SectionKind : int32_t { time = 149, numeric = 150 };
enum class ScaleKind : int32_t { time = 133, numeric = 151, grid = 161 };

struct AxisAttr : Names<AxisAttr, ObjectAttr> {
  static constexpr Get<AxisKind> kind{5};
  static constexpr Set<SectionAttr> addSection{3};
  static constexpr Set<SectionAttr> removeSection{4};
  static constexpr Get<SectionAttr> firstSection{3};
  static constexpr Get<SectionAttr> nextSection{4};

  static constexpr Both<Moment> startTime{50};
  static constexpr Both<Moment> endTime{51};

  static constexpr Both<int> startValue{50};
  static constexpr Both<int> endValue{51};
  static constexpr Both<int> commaFactor{12};  // 1, 10, 100 …: ribbons divide values by it
};

struct SectionAttr : Names<SectionAttr, ObjectAttr> {
  static constexpr Get<SectionKind> kind{6};
  // World units for each basic unit.
  static constexpr Both<int> unitWidth{4};
  static constexpr Both<int> unitWidthTimes10000{1611};
  static constexpr Both<Chars> unitWidthText{1807};

  static constexpr Both<TimeUnit> timeUnit{3};  // a day or less
  static constexpr Both<Moment> startTime{50};
  static constexpr Get<Moment> endTime{51};
  static constexpr Both<CalendarAttr> calendar{1040};  // its time without work is hidden
  static constexpr Both<bool> marksHiddenTime{1013};
  static constexpr Both<int> periodLength{1188};     // seconds
  static constexpr Both<int> periodsPerRange{1189};  // more than one fold the section

  // The basic unit of a numeric section is `valueUnit` / `valueUnitDivisor` values.
  static constexpr Both<int> valueUnit{3};
  static constexpr Both<int> valueUnitDivisor{1699};
  static constexpr Both<int> startValue{50};
  static constexpr Get<int> endValue{51};
};

struct ScaleAttr : Names<ScaleAttr, ObjectAttr> {
  static constexpr Get<ScaleKind> kind{52};
  static constexpr Both<AxisAttr> axis{131};
  static constexpr Set<PositionAttr> position{123};  // none takes it out of the chart
  static constexpr Get<Filled<PositionAttr>> readPosition{123};
  static constexpr Set<int> zoomToLength{8, 1400};  // scales the axis, in world units
  static constexpr Both<bool> stretchesRibbons{1499};

  static constexpr Both<Moment> startTime{50};
  static constexpr Both<Moment> endTime{51};

  static constexpr Both<int> startValue{50};
  static constexpr Both<int> endValue{51};
  static constexpr Both<bool> extendsLeft{32};  // over the columns before its own
  static constexpr Both<bool> spansColumn{1539};
};

}  // namespace vocabulary
