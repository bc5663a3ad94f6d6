#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/nine_point.h"
#include "vocabulary/ribbon.h"
#include "vocabulary/time_unit.h"

namespace vocabulary {

enum class GridKind : int32_t {
  dateLines = 1,
  numericLines = 2,
  shifts = 12,
  calendar = 139,
  bandGrid = 1196,
};

enum class ValueLineKind : int32_t { byDefault = 0, date = 136, numeric = 156 };

// From one line of a date-line grid to the next.
enum class GridUnit : int32_t {
  year = 1,
  quarter = 2,
  month = 3,
  week = 4,
  day = 5,
  hour = 6,
  minute = 7,
  second = 8,
  foldedRange = 1228,  // days, in a section that is not folded
};

// The label of a line stands at one of its ends or in its middle, and on one of its sides; or not.
inline constexpr NinePoint kNoLabel{};

// Whether a line shows where a section hides time.
enum class CollapseMarking : int32_t { bySection = -1, off = 0, on = 1 };

// How lines are drawn in folded sections: those that fall on the border of two ranges, and those of
// a grid that has one for each period.
enum class FoldedBorders : int32_t { inTheirRow = 2, fullLines = 1235 };
enum class FoldedDayLines : int32_t { betweenRows = 1, upright = 2 };

// What grids and value lines share.
struct GridAndLineAttr : Names<GridAndLineAttr, ObjectAttr> {
  static constexpr Both<HighlightAttr> hilite{3};
  static constexpr Both<bool> visible{25};
  static constexpr Set<bool> visibleQuietly{1842};  // without a repaint
  static constexpr Both<int> priority{60};          // −1000 to 1000
  static constexpr Both<bool> identifiable{1881};
  static constexpr Get<bool> isSnapTarget{1901};

  // The corners of the first area; none takes the object out of the chart.
  static constexpr Set<PositionAttr> fromPosition{16};
  static constexpr Set<PositionAttr> toPosition{17};
  static constexpr Get<Filled<PositionAttr>> readFromPosition{16};
  static constexpr Get<Filled<PositionAttr>> readToPosition{17};
  static constexpr Set<RectAttr> addArea{1007};
  static constexpr Set<RectAttr> removeArea{1008};
  static constexpr Set<> removeAllAreas{1009};
  static constexpr Get<Filled<RectAttr>> firstArea{1010};
  static constexpr Get<Filled<RectAttr>> nextArea{1011};
  static constexpr Get<bool> isPlaced{1902};

  static constexpr Both<CollapseMarking> collapseMarking{1013};
  static constexpr Both<FoldedBorders> foldedBorders{1234};
  static constexpr Both<FoldedDayLines> foldedDayLines{1248};

  static constexpr Both<int> dataIndex{1429};  // 0 to 99: which one the next attribute means
  static constexpr Both<DataContainerAttr> data{1788};

  static constexpr Both<int> currentLabel{1786};  // 0 to 2: which one the following mean
  static constexpr Both<FormatAttr> labelFormat{1290};
  static constexpr Both<HighlightAttr> labelHilite{1291};
  static constexpr Both<int> labelDataIndex{1787};
  static constexpr Both<DataContainerAttr> labelData{1292};
  static constexpr Both<NinePoint> labelPlace{1293};
  static constexpr Both<bool> labelVertical{1317};
  static constexpr Both<bool> labelClipped{1792};
};

struct GridAttr : Names<GridAttr, GridAndLineAttr> {
  static constexpr Get<GridKind> kind{10};
  static constexpr Both<int> retired5{5};

  static constexpr Set<SectionAttr> addSection{6};
  static constexpr Both<SectionAttr> section{132};  // adds one; none removes the first one
  static constexpr Set<SectionAttr> removeSection{7};
  static constexpr Get<SectionAttr> firstSection{8};
  static constexpr Get<SectionAttr> nextSection{9};
  static constexpr Set<AxisAttr> addAxisSections{12};
  static constexpr Set<> removeAllSections{13};

  // Calendar grids; the first one also shift grids.
  static constexpr Both<CalendarAttr> calendar{139};
  static constexpr Both<TimeUnit> timeUnit{41};
  static constexpr Both<DataContainerAttr> appearances{1816};  // highlights, by interval code
  static constexpr Both<bool> snapsToStarts{1899};
  static constexpr Both<bool> snapsToEnds{1900};

  // Date-line grids.
  static constexpr Both<GridUnit> unit{2};
  static constexpr Both<int> period{4};  // units from line to line
  static constexpr Both<DaylightSaving> daylightSaving{32};
  static constexpr Both<Moment> referenceTime{1099};
  static constexpr Both<bool> alignsToReference{1727};
  static constexpr Set<bool> snapTarget{1901};

  // Numeric grids: a line every `interval` / `divisor` values.
  static constexpr Both<int> interval{2};
  static constexpr Set<int> divisor{1699};

  // Band grids.
  static constexpr Both<CalendarAttr> rowCalendar{1040};
  static constexpr Both<int> rowHeight{1197};
};

struct ValueLineAttr : Names<ValueLineAttr, GridAndLineAttr> {
  static constexpr Get<ValueLineKind> kind{15};
  static constexpr Both<int> value{5};

  // Date lines.
  static constexpr Both<Moment> date{5};
  static constexpr Both<int> dateField{1910};  // container × 10000 + entry
  static constexpr Set<bool> snapTarget{1901};
};

}  // namespace vocabulary
