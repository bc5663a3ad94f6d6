#pragma once

#include <optional>
#include <string>

#include "gantt/enums/appearance.h"
#include "gantt/enums/time.h"
#include "gantt/handle.h"
#include "gantt/interval.h"
#include "gantt/values.h"

// Grids are of two sorts. Those of a time scale lie over the whole diagram, and come from its
// sections:
//
//   chart.TimeScaleCollection().Active().Section(0).CalendarGrid(0).SetColor(0xFFFFF4E0);
//
// Those in the two collections of the control lie over each row or group of the level layouts that
// name them, and can take their look from its record:
//
//   YcCalendarGrid daysOff = chart.CalendarGridCollection().Add("Days off");
//   daysOff.SetCalendarNameDataFieldIndex(7);  // each team has a calendar of its name
//   daysOff.SetVisible(true);
//
// A hidden grid in the first section is the pattern for the level layouts that take theirs from the
// scale.
//
// A change shows in the next picture. A data field is −1 for none; one that doesn't exist throws
// YcIndexOutOfRangeException. The name of a map, format or calendar is empty for none. An unknown
// one throws YcElementDoesNotExistException, a map of another type than is named here
// YcInvalidMapTypeException.
namespace gantt {

// Upright lines at regular times.
class YcDateLineGrid : public Handle {
 public:
  // A name that is empty or taken throws, and so does renaming one that a level layout names.
  std::string Name() const;
  void SetName(const std::string& name) const;
  // All of it as one text, for AddBySpecification of any control.
  std::string Specification() const;

  bool Visible() const;
  void SetVisible(bool visible) const;
  // For a row or group: a field that says yes or no, directly or through the map. Where it is
  // empty, Visible holds.
  int VisibleDataFieldIndex() const;
  void SetVisibleDataFieldIndex(int field) const;
  std::string VisibleMapName() const;
  void SetVisibleMapName(const std::string& name) const;
  // What has the higher one is drawn on top; bars have 0. More than 16 bits throw
  // YcOutOfRangeException, and beyond ±1000 there is no difference.
  int Priority() const;
  void SetPriority(int priority) const;
  bool SnapTarget() const;  // bars that are dragged snap to its lines
  void SetSnapTarget(bool snaps) const;

  // ---- Where the lines are

  YcGridUnit Unit() const;
  void SetUnit(YcGridUnit unit) const;  // an unknown one throws YcInvalidGridUnitException
  int Period() const;                   // the units from line to line; less than 1 counts as 1
  void SetPeriod(int units) const;
  // The date from which the periods count while UseReferenceDate is on; kNoDate for none.
  DateTime ReferenceDate() const;
  void SetReferenceDate(DateTime date) const;
  bool UseReferenceDate() const;
  void SetUseReferenceDate(bool used) const;
  // Months and longer units always go by that date; weeks and shorter ones only with this.
  bool AdjustToReferenceDate() const;
  void SetAdjustToReferenceDate(bool adjusted) const;
  YcDateLineGridObserveDST ObserveDST() const;
  void SetObserveDST(YcDateLineGridObserveDST observed) const;  // or YcInvalidObserveDSTException

  // ---- Their look

  Argb LineColor() const;  // every colour but 0 becomes opaque
  void SetLineColor(Argb color) const;
  int LineColorDataFieldIndex() const;
  void SetLineColorDataFieldIndex(int field) const;
  std::string LineColorMapName() const;  // a ycColorMap
  void SetLineColorMapName(const std::string& name) const;
  YcLineType LineType() const;
  void SetLineType(YcLineType type) const;
  // 1 to 4 are pixels, more is 1/100 mm. Less than 1 throws YcOutOfRangeException.
  int LineThickness() const;
  void SetLineThickness(int thickness) const;

  // ---- Their labels, which need a line format and at least one of the three places

  std::string FormatName() const;
  void SetFormatName(const std::string& name) const;
  bool AnnotationAtTop() const;
  void SetAnnotationAtTop(bool labeled) const;
  bool AnnotationAtCenter() const;
  void SetAnnotationAtCenter(bool labeled) const;
  bool AnnotationAtBottom() const;
  void SetAnnotationAtBottom(bool labeled) const;
  YcHorizontalAlignment HorAlignment() const;  // on which side of the line
  void SetHorAlignment(YcHorizontalAlignment alignment) const;
  // They run along the line. All that have the same format are turned.
  bool TurningAnnotationEnabled() const;
  void SetTurningAnnotationEnabled(bool turned) const;
};

struct YcIntervalHit {
  YcInterval Interval;
  DateTime Start;  // of the period at that place; an interval of a profile has many
  DateTime End;
};

// Shades the time without work.
class YcCalendarGrid : public Handle {
 public:
  // A name that is empty or taken throws, and so does renaming one that a level layout names.
  std::string Name() const;
  void SetName(const std::string& name) const;
  // All of it as one text, for AddBySpecification of any control.
  std::string Specification() const;

  bool Visible() const;
  void SetVisible(bool visible) const;
  // For a row or group: a field that says yes or no, directly or through the map. Where it is
  // empty, Visible holds.
  int VisibleDataFieldIndex() const;
  void SetVisibleDataFieldIndex(int field) const;
  std::string VisibleMapName() const;
  void SetVisibleMapName(const std::string& name) const;
  // What has the higher one is drawn on top; bars have 0. More than 16 bits throw
  // YcOutOfRangeException, and beyond ±1000 there is no difference.
  int Priority() const;
  void SetPriority(int priority) const;
  // Bars that are dragged snap to the starts and to the ends of what is shaded.
  bool StartSnapTarget() const;
  void SetStartSnapTarget(bool snaps) const;
  bool EndSnapTarget() const;
  void SetEndSnapTarget(bool snaps) const;

  // ---- Its calendar

  // Without one, a scale's grid shows the active calendar, and that of a row or group its own.
  std::string CalendarName() const;
  void SetCalendarName(const std::string& name) const;
  // For a row or group: a field that names the calendar, directly or through the map.
  int CalendarNameDataFieldIndex() const;
  void SetCalendarNameDataFieldIndex(int field) const;
  std::string CalendarNameMapName() const;
  void SetCalendarNameMapName(const std::string& name) const;
  // Intervals that have a look of their own are drawn in that.
  bool UseGraphicalAttributesOfIntervals() const;
  void SetUseGraphicalAttributesOfIntervals(bool used) const;
  bool Identifiable() const;
  void SetIdentifiable(bool identifiable) const;
  // What an identifiable grid shades at a pixel of RenderPng. Only intervals with a text or a look
  // of their own are found.
  std::optional<YcIntervalHit> IdentifyInterval(int x, int y) const;

  // ---- The fill

  Argb Color() const;  // BackgroundColor, where every colour but 0 is opaque
  void SetColor(Argb color) const;
  Argb BackgroundColor() const;  // keeps its alpha
  void SetBackgroundColor(Argb color) const;
  int BackgroundColorDataFieldIndex() const;
  void SetBackgroundColorDataFieldIndex(int field) const;
  std::string BackgroundColorMapName() const;  // a ycColorMap
  void SetBackgroundColorMapName(const std::string& name) const;

  YcFillPattern Pattern() const;
  void SetPattern(YcFillPattern pattern) const;
  int PatternDataFieldIndex() const;
  void SetPatternDataFieldIndex(int field) const;
  std::string PatternMapName() const;  // a ycPatternMap
  void SetPatternMapName(const std::string& name) const;

  Argb PatternColor() const;  // keeps its alpha
  void SetPatternColor(Argb color) const;
  int PatternColorDataFieldIndex() const;
  void SetPatternColorDataFieldIndex(int field) const;
  std::string PatternColorMapName() const;  // a ycColorMap
  void SetPatternColorMapName(const std::string& name) const;

  // ---- The edges

  Argb LineColor() const;  // every colour but 0 becomes opaque
  void SetLineColor(Argb color) const;
  int LineColorDataFieldIndex() const;
  void SetLineColorDataFieldIndex(int field) const;
  std::string LineColorMapName() const;  // a ycColorMap
  void SetLineColorMapName(const std::string& name) const;
  YcLineType LineType() const;
  void SetLineType(YcLineType type) const;
  // 1 to 4 are pixels, more is 1/100 mm. Less than 1 throws YcOutOfRangeException.
  int LineThickness() const;
  void SetLineThickness(int thickness) const;
};

// The lines that rows and groups can have: YcGantt::DateLineGridCollection.
class YcDateLineGridCollection : public Handle {
 public:
  int Count() const;
  // Both are empty when there is none.
  YcDateLineGrid DateLineGridByName(const std::string& name) const;
  YcDateLineGrid DateLineGridByIndex(int index) const;
  Iterator<YcDateLineGrid> begin() const;
  Iterator<YcDateLineGrid> end() const;
  YcDateLineGrid FirstDateLineGrid() const;
  YcDateLineGrid NextDateLineGrid() const;  // empty behind the last

  // A new grid has black lines at each month. A name that is empty or taken throws.
  YcDateLineGrid Add(const std::string& name) const;
  YcDateLineGrid Copy(const std::string& name, const std::string& newName) const;
  YcDateLineGrid AddBySpecification(const std::string& specification) const;
  // Throws YcElementCannotBeDeletedException for one that a level layout names.
  bool Remove(const std::string& name) const;
  void Update() const;
};

// The shadings that rows and groups can have: YcGantt::CalendarGridCollection.
class YcCalendarGridCollection : public Handle {
 public:
  int Count() const;
  // Both are empty when there is none.
  YcCalendarGrid CalendarGridByName(const std::string& name) const;
  YcCalendarGrid CalendarGridByIndex(int index) const;
  Iterator<YcCalendarGrid> begin() const;
  Iterator<YcCalendarGrid> end() const;
  YcCalendarGrid FirstCalendarGrid() const;
  YcCalendarGrid NextCalendarGrid() const;  // empty behind the last

  // A new grid is light grey, and not visible. A name that is empty or taken throws.
  YcCalendarGrid Add(const std::string& name) const;
  YcCalendarGrid Copy(const std::string& name, const std::string& newName) const;
  YcCalendarGrid AddBySpecification(const std::string& specification) const;
  // Throws YcElementCannotBeDeletedException for one that a level layout names.
  bool Remove(const std::string& name) const;
  void Update() const;
};

}  // namespace gantt
