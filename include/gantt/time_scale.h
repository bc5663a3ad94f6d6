#pragma once

#include <string>

#include "gantt/enums/appearance.h"
#include "gantt/enums/time.h"
#include "gantt/grid.h"
#include "gantt/handle.h"
#include "gantt/values.h"

// A time scale has sections, each with its own magnification, and a section has ribbons and grids.
// The built-in ones have one section with two ribbons, a grid of lines and one of weekends. "Days",
// at first the active one, shows months and weeks, and from afar years and months; "Hours" suits
// plans of a few days, and "Months" those of a year or more.
//
//   const YcTimeScaleCollection scales = chart.TimeScaleCollection();
//   scales.SetActive(scales.TimeScaleByName("Hours"));
//   chart.SetVisibleProjectStart(start);  // otherwise it begins 7 hours before the first bar
//   chart.SetVisibleProjectEnd(start + days{2});
//   chart.SetDateOutputFormat("DD MMM hh:mm");  // cells and tips don't tell the time on their own
//   chart.TableCollection().Active().OptimizeColumnWidth(0);  // once there are records
//
// Visitors can type "8.15" or "0815" for a time where the column shows nothing but times, as with
// "hh:mm"; beside a date it takes "8:15".
//
// Bars are still dragged by days, and durations count them, until the configuration has another
// "TimeUnit": see YcConfigurationStorage and YcCalendar.
//
// Each can be changed. This gives "Hours" slots of a quarter of an hour:
//
//   const YcSection section = chart.TimeScaleCollection().Active().Section(0);
//   section.SetUnitWidth(4000);  // 4 cm for an hour
//   section.Ribbon(1).SetType(YcRibbonType::ycMinuteRibbon);
//   section.Ribbon(1).SetDateOutputFormat("  hh:mm");
//   section.DateLineGrid(0).SetUnit(YcGridUnit::ycGridUnitMinute);
//   section.DateLineGrid(0).SetPeriod(15);
//
// A second section is made by copying what begins with "[TimeScale_1Section_1" in a configuration,
// each "Section_1" as "Section_2". Its ribbons label the first month or year that begins in it, and
// with "AlwaysShowFirstAnnotation=YC_YES" also the one before that.
//
// Indexes count from 0, and one that names nothing gives an empty handle. A change of the active
// scale shows in the next picture.
namespace gantt {

// One row of labels in a section.
class YcRibbon : public Handle {
 public:
  // ---- What it counts, and where

  YcRibbonType Type() const;
  void SetType(YcRibbonType type) const;  // an unknown one throws YcInvalidRibbonTypeException
  // An unknown one throws YcInvalidRibbonPositionException. The ribbons below the diagram are shown
  // unless the configuration says "BarBottomTimeScale=NO".
  YcRibbonPosition Position() const;
  void SetPosition(YcRibbonPosition position) const;
  // The date from which it counts while UseReferenceDate is on; kNoDate for none. Fiscal years and
  // quarters begin with its month, and want a format such as "YYYY", the year in which it ends, or
  // "Q/YYYY". Weeks and shorter units count from it only with "AdjustToReferenceDate=YES" in the
  // section of the ribbon: for bands of two weeks, or for days from 6 to 6.
  DateTime ReferenceDate() const;
  void SetReferenceDate(DateTime date) const;
  bool UseReferenceDate() const;
  void SetUseReferenceDate(bool used) const;
  YcRibbonObserveDST ObserveDST() const;
  void SetObserveDST(YcRibbonObserveDST observed) const;  // or YcInvalidObserveDSTException
  // A shift calendar for a ycShiftRibbon, else one of work time; empty for none. An unknown one
  // throws YcElementDoesNotExistException, one of the other type YcInvalidCalendarTypeException.
  std::string CalendarName() const;
  void SetCalendarName(const std::string& name) const;

  // ---- Ticks

  // The units from one tick to the next: from 1, else YcOutOfRangeException. Major ticks have a
  // label. Until they are set, they go by the type: a ribbon of days labels each Monday.
  int MajorTicks() const;
  void SetMajorTicks(int units) const;
  int MinorTicks() const;
  void SetMinorTicks(int units) const;
  YcUnitSeparation UnitSeparation() const;
  void SetUnitSeparation(YcUnitSeparation separation) const;  // or YcInvalidUnitSeparationException
  YcRibbonTickPosition TickPosition() const;
  void SetTickPosition(YcRibbonTickPosition position) const;  // or YcInvalidTickPositionException
  // It becomes opaque. Ticks that have none are drawn in the section's LineColor.
  Argb TickColor() const;
  void SetTickColor(Argb color) const;

  // ---- Labels

  // Such as "MMM YYYY" or "WW"; see gantt/values.h. A faulty one throws
  // YcNoValidDateFormatException.
  std::string DateOutputFormat() const;
  void SetDateOutputFormat(const std::string& format) const;
  // An unknown one throws YcInvalidTextAlignmentException.
  YcHorizontalRibbonTextAlignment TextAlignment() const;
  void SetTextAlignment(YcHorizontalRibbonTextAlignment alignment) const;
  TextFont Font() const;
  void SetFont(const TextFont& font) const;
  Argb FontColor() const;  // every colour but 0 becomes opaque
  void SetFontColor(Argb color) const;

  // ---- The fill

  // Reads the colour of the area. Setting makes area and pattern that one opaque colour.
  Argb BackgroundColor() const;
  void SetBackgroundColor(Argb color) const;
  // These two keep their alpha.
  Argb PatternBackgroundColorAsARGB() const;
  void SetPatternBackgroundColorAsARGB(Argb color) const;
  Argb PatternColorAsARGB() const;
  void SetPatternColorAsARGB(Argb color) const;
  // One value, with fewer and with all names.
  YcFillPatternSingleColored Pattern() const;
  void SetPattern(YcFillPatternSingleColored pattern) const;
  YcFillPattern PatternEx() const;
  void SetPatternEx(YcFillPattern pattern) const;
};

// A stretch of time with one magnification. It ends where the next one starts.
class YcSection : public Handle {
 public:
  // The time that UnitWidth is for. An unknown one throws YcInvalidSectionBasicUnitException.
  YcTimeUnit TimeUnit() const;
  void SetTimeUnit(YcTimeUnit unit) const;
  // In 1/100 mm, whole and with its fraction: 26 make a pixel. Less than 0 throws
  // YcOutOfRangeException, and 0 is drawn as 100. While the whole scale would be more than 21 km
  // long, it is drawn with the widths that it had, and with narrower ones when more time makes it
  // so long.
  int UnitWidth() const;
  void SetUnitWidth(int width) const;
  double UnitWidthEx() const;
  void SetUnitWidthEx(double width) const;

  // Sections that are in the way move along. The first one starts with the scale whatever is set.
  // One whose date is kNoDate, or outside of the scale, gets its share of the time: so set it after
  // loading. It isn't saved.
  DateTime StartDate() const;
  void SetStartDate(DateTime date) const;
  // Hides the time without work in the active calendar.
  bool NonWorkIntervalsCollapsed() const;
  void SetNonWorkIntervalsCollapsed(bool collapsed) const;

  // Of the frames of its ribbons: read from the first, set for all. It becomes opaque. Ticks that
  // have this colour change with it.
  Argb LineColor() const;
  void SetLineColor(Argb color) const;

  YcRibbon Ribbon(int index) const;  // from the top
  YcDateLineGrid DateLineGrid(int index) const;
  YcCalendarGrid CalendarGrid(int index) const;
};

class YcTimeScale : public Handle {
 public:
  // A name that is empty or taken throws. The scale stays active; its sections, ribbons and grids
  // are named after it.
  std::string Name() const;
  void SetName(const std::string& name) const;

  YcSection Section(int index) const;
  YcRibbon Ribbon(int sectionIndex, int ribbonIndex) const;

  // ---- These are read from the first ribbon, and set for all ribbons of the first section only.
  // Colours become opaque.

  Argb BackgroundColor() const;
  void SetBackgroundColor(Argb color) const;
  TextFont Font() const;
  void SetFont(const TextFont& font) const;
  Argb FontColor() const;
  void SetFontColor(Argb color) const;
  bool ThreeDEffect() const;
  void SetThreeDEffect(bool raised) const;

  // ---- These are read from the first grid of the first section, and set for those of all sections

  bool DateGridsVisible() const;
  void SetDateGridsVisible(bool visible) const;
  bool CalendarGridsVisible() const;
  void SetCalendarGridsVisible(bool visible) const;
};

// The time scales of the configuration: YcGantt::TimeScaleCollection.
class YcTimeScaleCollection : public Handle {
 public:
  // The one that is shown. After the first picture, another one comes with the same date in the
  // middle of the diagram, unless the configuration chooses by the length of the project
  // ("CalcScale"). Only its name counts: one that isn't found here throws
  // YcElementDoesNotExistException. An empty handle changes nothing.
  YcTimeScale Active() const;
  void SetActive(const YcTimeScale& scale) const;

  int Count() const;
  // Both are empty when there is none.
  YcTimeScale TimeScaleByName(const std::string& name) const;
  YcTimeScale TimeScaleByIndex(int index) const;
  Iterator<YcTimeScale> begin() const;
  Iterator<YcTimeScale> end() const;
  YcTimeScale FirstTimeScale() const;
  YcTimeScale NextTimeScale() const;  // empty behind the last

  bool AdminElements() const;  // in a dialog: see YcLinkAppearanceCollection
};

}  // namespace gantt
