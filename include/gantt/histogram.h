#pragma once

#include <optional>
#include <string>

#include "gantt/enums/appearance.h"
#include "gantt/enums/layers.h"
#include "gantt/enums/time.h"
#include "gantt/handle.h"
#include "gantt/values.h"

namespace gantt {

class YcHistogram;
class YcNumericScaleCollection;

// The points of a curve to both sides of a date. A side without one has kNoDate.
template <class Value>
struct YcCurveValues {
  DateTime LeftDate;
  Value LeftValue;
  DateTime RightDate;
  Value RightValue;

  bool operator==(const YcCurveValues&) const = default;
};

// Where a curve rises above its second fill reference, and where it comes down again.
template <class Value>
struct YcOverload {
  DateTime FromDate;
  Value FromValue;
  DateTime ToDate;
  Value ToValue;

  bool operator==(const YcOverload&) const = default;
};

struct YcValueRange {
  int MinimumValue;
  int MaximumValue;

  bool operator==(const YcValueRange&) const = default;
};

// Values over time in a histogram: the sum of bars, or points that the application sets. From
// YcHistogram::CurveCollection.
//
//   const YcHistogram histogram = chart.HistogramCollection().HistogramByName("Load");
//   YcCurve limit = histogram.CurveCollection().Add("Limit");
//   limit.SetValues(start, "3");
//   limit.SetValues(end, "3");
//   YcCurve load = histogram.CurveCollection().CurveByName("Load");
//   load.SetFillReference2Name("Limit");
//   load.SetFillReference2BackgroundColor(0xFFD55E00);  // what is too much
//
// Visitors can drag the points of a curve that was set, unless "[HISTOGRAM]" in the configuration
// has "MoveCurvePointMode=YC_NO".
//
// A change shows in the next picture. All but colours and lines work the curve out anew, and so
// does each SetValues: put SuspendUpdate around a run of them.
//
// Curves are drawn up to 2,147,483,647, and flat above, while GetValuesEx is right there, too: count
// bytes in megabytes, and costs in rupiah in thousands.
//
// The name of another element is empty for none. One that names nothing is ignored.
class YcCurve : public Handle {
 public:
  // A name that is empty or taken throws, and so does renaming a curve that another one names.
  std::string Name() const;
  void SetName(const std::string& name) const;
  // The whole curve but for its points as one text, for AddBySpecification of any control.
  std::string Specification() const;
  YcHistogram Histogram() const;
  bool Visible() const;
  void SetVisible(bool visible) const;
  YcCurveType Type() const;  // a value that is no type throws YcOutOfRangeException
  void SetType(YcCurveType type) const;

  // ---- Where its values come from

  YcCurveSource Source() const;  // a value that is no source is ignored
  void SetSource(YcCurveSource source) const;
  int Addend() const;  // is added to each value
  void SetAddend(int addend) const;
  // It stands on that curve. A circle throws YcOutOfRangeException.
  std::string StackReferenceName() const;
  void SetStackReferenceName(const std::string& name) const;

  // ---- With ycCalculateFromLayer

  // Each node that has the layer and passes the filter counts along its bar: with the number in
  // that field, or with 1 when the field is −1. Days off count too, unless the layer leaves them
  // out, as with YcNonWorkIntervalShape::ycEmptyArea. Nodes that YcGantt::DataFilter hides don't
  // count. The row of a group adds nothing up: its totals are the application's.
  std::string LayerName() const;
  void SetLayerName(const std::string& name) const;
  std::string FilterName() const;
  void SetFilterName(const std::string& name) const;
  int ValencyDataFieldIndex() const;  // one that doesn't exist throws YcIndexOutOfRangeException
  void SetValencyDataFieldIndex(int index) const;

  // ---- With ycSetCurve. The points are not saved.

  // Adds a point with the first number of a text such as "1.5;2;3". Two points on one date make a
  // step: for a new curve in place of the old one, Clear first. On an equidistant curve, the
  // numbers replace those of the step that holds the date and of the steps after it. The curve is 0
  // at an end of the time scale that no point reaches. False for a curve with another source.
  bool SetValues(DateTime startDate, const std::string& values) const;
  void Clear() const;
  // The steps count from midnight of 1 January 1970, and those of whole weeks begin on Mondays.
  bool PointsEquidistant() const;
  void SetPointsEquidistant(bool equidistant) const;
  YcTimeUnit TimeUnit() const;
  void SetTimeUnit(YcTimeUnit unit) const;
  int UnitsPerStep() const;               // below 1, the project's time step counts
  void SetUnitsPerStep(int units) const;  // such as 2 hours where shifts begin at 6:00

  // Both only for points that are not equidistant. One curve of a histogram is marked at a time;
  // that makes the histogram the active one, and is not saved.
  bool Marked() const;
  void SetMarked(bool marked) const;
  // The point up to five pixels to the left or right of a pixel of the histogram in RenderPng.
  // Answers its date, and nothing where there is none.
  std::optional<DateTime> DeletePoint(int x, int y) const;

  // ---- Its values: nothing while its histogram isn't shown, the former ones under SuspendUpdate

  // With the addend, without the curves below it. On a point, both sides are that point. The forms
  // without Ex cut the fractions off.
  std::optional<YcCurveValues<int>> GetValues(DateTime date) const;
  std::optional<YcCurveValues<double>> GetValuesEx(DateTime date) const;
  // Nothing behind the last. A change of the chart ends the walk.
  std::optional<YcOverload<int>> GetFirstOverload() const;
  std::optional<YcOverload<int>> GetNextOverload() const;
  std::optional<YcOverload<double>> GetFirstOverloadEx() const;
  std::optional<YcOverload<double>> GetNextOverloadEx() const;
  // That calendar loses all that it holds, and has the overloads as its times without work,
  // together with those of other curves that name it: none once FillReference2Name is empty, or the
  // curve deleted.
  std::string OverloadResultsCalendarName() const;
  void SetOverloadResultsCalendarName(const std::string& name) const;

  // ---- Its look. The colours of areas keep their alpha, that of the line is opaque.

  Argb LineColor() const;
  void SetLineColor(Argb color) const;
  YcLineType LineType() const;
  void SetLineType(YcLineType type) const;
  int LineThickness() const;  // at least 1
  void SetLineThickness(int thickness) const;

  // The area between it and that curve, or "YC_AXIS". Its own name throws YcOutOfRangeException.
  std::string FillReference1Name() const;
  void SetFillReference1Name(const std::string& name) const;
  Argb FillReference1BackgroundColor() const;
  void SetFillReference1BackgroundColor(Argb color) const;
  YcFillPattern FillReference1Pattern() const;
  void SetFillReference1Pattern(YcFillPattern pattern) const;
  Argb FillReference1PatternColor() const;
  void SetFillReference1PatternColor(Argb color) const;

  // What of it lies above that curve: its overload.
  std::string FillReference2Name() const;
  void SetFillReference2Name(const std::string& name) const;
  Argb FillReference2BackgroundColor() const;
  void SetFillReference2BackgroundColor(Argb color) const;
  YcFillPattern FillReference2Pattern() const;
  void SetFillReference2Pattern(YcFillPattern pattern) const;
  Argb FillReference2PatternColor() const;
  void SetFillReference2PatternColor(Argb color) const;
};

// The curves of one histogram. There is no Update: they show at once.
class YcCurveCollection : public Handle {
 public:
  int Count() const;
  // Both are empty when there is none.
  YcCurve CurveByName(const std::string& name) const;
  YcCurve CurveByIndex(int index) const;
  Iterator<YcCurve> begin() const;
  Iterator<YcCurve> end() const;
  YcCurve FirstCurve() const;
  YcCurve NextCurve() const;  // empty behind the last

  // Add makes a capacity curve of points that are set. A name that is empty or taken throws.
  YcCurve Add(const std::string& name) const;
  YcCurve Copy(const std::string& name, const std::string& newName) const;
  YcCurve AddBySpecification(const std::string& specification) const;
  // Throws YcElementCannotBeDeletedException for one that another curve names.
  bool Remove(const std::string& name) const;
};

// A strip below the diagram that shows curves over the time scale, with a scale of values at its
// left. The built-in one, which is hidden, counts the tasks that run at a time:
//
//   chart.HistogramCollection().HistogramByName("Load").SetVisible(true);
class YcHistogram : public Handle {
 public:
  std::string Name() const;
  // Where the configuration has the histograms switched off as a whole, setting this to true shows
  // all the visible ones.
  bool Visible() const;
  void SetVisible(bool visible) const;
  // From the top down. An empty name means the first place.
  void PutInOrderAfter(const std::string& name) const;
  YcCurveCollection CurveCollection() const;
  YcNumericScaleCollection NumericScaleCollection() const;

  // ---- Its values

  // The scale shows at least these, 0, and the curves with a tenth to spare. Setting one puts that
  // end of the scale there, whatever the curves are, until they change.
  int NominalScaleMinimum() const;
  void SetNominalScaleMinimum(int value) const;
  int NominalScaleMaximum() const;
  void SetNominalScaleMaximum(int value) const;
  // The same, also for the value that it has. True when the scale has moved.
  bool SetMinYValue(int value) const;
  bool SetMaxYValue(int value) const;

  // The four below answer nothing, or false, while it isn't shown.
  std::optional<YcValueRange> GetCurrentYValues() const;  // of its curves, as they are stacked
  std::optional<YcValueRange> GetActualScaleValues() const;
  // As far as the histograms reach. A value beyond the scale counts as its end. Until somebody
  // scrolls, the foot of the first histogram is shown.
  bool ScrollToValue(int value, YcVerticalAlignment alignment) const;
  // Stretches the scale until the range, with a gap of further values above it, fills the pane, and
  // scrolls its start to the bottom. False also when the scale has none of these values.
  bool FitRangeIntoView(int startValue, int endValue, int gap) const;

  // ---- Its look

  // Whether the times without work of CalendarName are shaded, which has none at first. They have
  // the look of a calendar grid of the time scale that is itself invisible, such as the built-in
  // "Closed": the second such one, or else the first. An unknown name throws
  // YcElementDoesNotExistException, that of a shift calendar YcInvalidCalendarTypeException.
  bool CalendarGridsVisible() const;
  void SetCalendarGridsVisible(bool visible) const;
  std::string CalendarName() const;
  void SetCalendarName(const std::string& name) const;
  // Both colours keep their alpha.
  Argb RowBackgroundColor() const;
  void SetRowBackgroundColor(Argb color) const;
  YcFillPattern RowPattern() const;
  void SetRowPattern(YcFillPattern pattern) const;
  Argb RowPatternColor() const;
  void SetRowPatternColor(Argb color) const;
};

// The histograms of a chart, from the top down: YcGantt::HistogramCollection.
class YcHistogramCollection : public Handle {
 public:
  // The one that the user works with: the first, until another is set. An empty handle is ignored.
  YcHistogram Active() const;
  void SetActive(const YcHistogram& histogram) const;

  int Count() const;
  // Both are empty when there is none.
  YcHistogram HistogramByName(const std::string& name) const;
  YcHistogram HistogramByIndex(int index) const;
  Iterator<YcHistogram> begin() const;
  Iterator<YcHistogram> end() const;
  YcHistogram FirstHistogram() const;
  YcHistogram NextHistogram() const;  // empty behind the last

  // A copy of the first one with its curves and scales, and visible if that is. Empty for a name
  // that is empty or taken.
  YcHistogram CreateHistogram(const std::string& name) const;
  // Throws YcElementCannotBeDeletedException for the active one.
  bool DeleteHistogram(const std::string& name) const;
  bool AdminElements() const;  // in a dialog: see YcLinkAppearanceCollection
};

}  // namespace gantt
