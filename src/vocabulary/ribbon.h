#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/time_unit.h"

namespace vocabulary {

enum class RibbonKind : int32_t {
  unknown = -9999,  // until it is loaded
  year = 1,
  quarter = 2,
  month = 3,
  week = 4,
  day = 5,
  hour = 6,
  minute = 7,
  second = 8,
  oldAnnotation = 10,  // these two are made as `annotation`
  olderAnnotation = 11,
  shift = 12,
  grid = 138,
  calendar = 139,
  numeric = 152,
  annotation = 1032,  // texts at given times
  numericAnnotation = 1504,
};

// What stands between the units of a ribbon.
enum class UnitSeparation : int32_t {
  none = 1,
  fullLines = 4,
  ticks = 1035,
  // Callers can set `ticks` together with their side.
  ticksAbove = 2,
  ticksBelow = 3,
  ticksLeft = 5,
  ticksRight = 6,
};

enum class TickSide : int32_t { left = -3, right = -2, above = 1044, below = 1045 };

enum class TickTextAlignment : int32_t { left = -3, right = -2, center = -1, atTick = 1039 };

// What becomes of a text that is too long.
enum class RibbonTextFit : int32_t { cut = 1259, leftOut = 1260, leftOutForWeeks = 512 };

// The edges of a ribbon that are drawn. Between the last two, the four digits behind the leading
// one stand for left, top, right and bottom.
enum class RibbonFrame : int32_t {
  none = 0,
  ends = 1,
  all = 2,
  endsAndBefore = 31,
  endsAndAfter = 32,
  firstByDigits = 10001,
  lastByDigits = 11111,
};

// The texts of time ribbons that have no date format.
enum class RibbonTextFormat : int32_t {
  none = 0,
  dayNumber = 12,
  dayOfMonth = 13,  // looks the same
  weekdayLetter = 14,
  fullDate = 15,
  monthName = 18,
  monthAndYear = 19,
  weekNumber = 20,
  weekTextAndNumber = 21,
  unchanged = 30,
};

// Numbers in place of dates, counted from the reference time.
enum class Numbering : int32_t { none = 0, withZero = 1101, withoutZero = 1102 };

enum class DaylightSaving : int32_t { byClient = -9999, ignored = 0, observed = 1 };

enum class AnnotationValues : int32_t { absolute = 1506, percent = 1507 };

struct RibbonAttr : Names<RibbonAttr, ObjectAttr> {
  static constexpr Both<RibbonKind> kind{4};
  static constexpr Both<HighlightAttr> hilite{3};
  static constexpr Both<RibbonFrame> frame{6};
  static constexpr Both<bool> frame3D{14};
  static constexpr Both<int> height{23};        // across the scale; the font shrinks to fit
  static constexpr Set<int> heightAlone{1405};  // the font stays
  static constexpr Both<bool> drawEvents{1635};
  static constexpr Both<int> retired129{129};

  static constexpr Both<int> fontColor{1};
  static constexpr Both<Chars> fontName{1269, 7};
  static constexpr Both<int> fontStyle{1270, 8};  // 1 + the bits bold, italic, underline, strikeout
  static constexpr Both<int> fontSize{1271, 9};
  static constexpr Set<int> fontSizeAndHeight{1316};  // the height follows, also downwards

  static constexpr Both<UnitSeparation> separation{2};
  static constexpr Both<UnitSeparation> separationOrTickSide{29};
  static constexpr Both<TickSide> tickSide{1036};
  static constexpr Both<int> majorInterval{1030};
  static constexpr Both<int> uncheckedMajorInterval{28};
  static constexpr Both<int> minorInterval{1031};
  static constexpr Both<int> minimumTickDistance{1033, 18};  // pixels between minor ticks

  static constexpr Both<Chars> title{1097};
  static constexpr Both<DataContainerAttr> texts{1037, 25, 27, 30};
  static constexpr Both<RibbonTextFormat> textFormat{17};
  static constexpr Both<bool> showsFullDate{15};
  static constexpr Both<TickTextAlignment> textAlignment{1034};
  static constexpr Both<RibbonTextFit> textFit{1258};
  static constexpr Both<DataContainerAttr> annotations{1038};  // the values or times of the texts

  // Time ribbons.
  static constexpr Both<int> ticksWithoutText{10};  // the major interval, less one
  static constexpr Both<int> timeMinorInterval{11};
  static constexpr Both<bool> hourPrefix{16};  // of minutes, at full hours
  static constexpr Both<int> timeOffset{26};   // seconds, up to 12 hours either way
  static constexpr Both<DaylightSaving> daylightSaving{32};
  static constexpr Both<Chars> dateFormat{34};
  static constexpr Both<TimeUnit> timeUnit{41};
  static constexpr Both<CalendarAttr> calendar{139};
  static constexpr Both<Moment> referenceTime{1099};
  static constexpr Both<bool> alignsToReference{1727};
  static constexpr Both<Numbering> numbering{1100};
  static constexpr Both<bool> alwaysShowsFirstText{1609};

  // Numeric and grid ribbons.
  static constexpr Both<int> valueMajorInterval{10};
  static constexpr Both<int> minorTickCount{11};
  static constexpr Both<int> intervalDivisor{1699};
  static constexpr Both<int> commaFactor{12};
  static constexpr Both<int> factor{13};
  static constexpr Both<Chars> numberFormat{1694};
  static constexpr Both<AnnotationValues> annotationValues{1505};
};

}  // namespace vocabulary
