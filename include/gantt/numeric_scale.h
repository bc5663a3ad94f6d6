#pragma once

#include <string>

#include "gantt/enums/appearance.h"
#include "gantt/enums/layers.h"
#include "gantt/handle.h"
#include "gantt/values.h"

namespace gantt {

class YcHistogram;

// The scale beside a histogram. It has a ribbon of values, and in some configurations one of titles
// before that.
//
//   const YcHistogram histogram = chart.HistogramCollection().HistogramByName("Load");
//   YcNumericScale scale = histogram.NumericScaleCollection().Active();
//   scale.SetUnit(10);        // ten values…
//   scale.SetUnitWidth(400);  // …are 4 mm high
//   scale.SetMajorTicks(20);
//   scale.SetUnitLabel("h");
//
// A change of the active scale shows in the next picture. Until its unit or the height of that is
// set, the built-in scale gets lower units and wider steps where its values would take more than 4
// cm.
class YcNumericScale : public Handle {
 public:
  std::string Name() const;
  YcHistogram Histogram() const;

  // ---- Numbers of values. Each reads rounded, and with "Ex" in thousandths: from 0.001 to
  // 2,147,483.647.

  // The values that UnitWidth is for. Others throw YcInvalidSectionBasicUnitException.
  int Unit() const;
  void SetUnit(int values) const;
  double UnitEx() const;
  void SetUnitEx(double values) const;
  int UnitWidth() const;  // in 1/100 mm; less than 0 throws YcOutOfRangeException
  void SetUnitWidth(int height) const;
  // The values from one tick to the next; others throw YcOutOfRangeException. Major ticks have a
  // number, and the lines across the histogram follow them.
  int MajorTicks() const;
  void SetMajorTicks(int values) const;
  double MajorTicksEx() const;
  void SetMajorTicksEx(double values) const;
  int MinorTicks() const;
  void SetMinorTicks(int values) const;
  double MinorTicksEx() const;
  void SetMinorTicksEx(double values) const;

  // ---- Texts

  std::string DoubleOutputFormat() const;  // of the numbers, such as "I" or "I.DD"
  void SetDoubleOutputFormat(const std::string& format) const;
  std::string UnitLabel() const;  // stands above the numbers, and can name the histogram
  void SetUnitLabel(const std::string& label) const;
  // Only a ribbon of titles shows them. An unknown position throws YcOutOfRangeException.
  std::string Title(YcNumericAnnotationPosition position) const;
  void SetTitle(YcNumericAnnotationPosition position, const std::string& title) const;

  // ---- The look: read from the first ribbon, and set for all. Only the colours "AsARGB" keep
  // their alpha.

  TextFont Font() const;
  void SetFont(const TextFont& font) const;
  Argb FontColor() const;  // ticks that have this colour change with it
  void SetFontColor(Argb color) const;
  Argb TickColor() const;
  void SetTickColor(Argb color) const;
  Argb LineColor() const;  // of the frame
  void SetLineColor(Argb color) const;
  bool ThreeDEffect() const;
  void SetThreeDEffect(bool raised) const;

  Argb BackgroundColor() const;  // setting gives it to both area and pattern
  void SetBackgroundColor(Argb color) const;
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

// The scales that the configuration gives a histogram: YcHistogram::NumericScaleCollection.
class YcNumericScaleCollection : public Handle {
 public:
  // The one that is shown. Only its name counts: one that isn't found here throws
  // YcElementDoesNotExistException. An empty handle changes nothing.
  YcNumericScale Active() const;
  void SetActive(const YcNumericScale& scale) const;

  int Count() const;
  // Both are empty when there is none.
  YcNumericScale NumericScaleByName(const std::string& name) const;
  YcNumericScale NumericScaleByIndex(int index) const;
  Iterator<YcNumericScale> begin() const;
  Iterator<YcNumericScale> end() const;
  YcNumericScale FirstNumericScale() const;
  YcNumericScale NextNumericScale() const;  // empty behind the last
};

}  // namespace gantt
