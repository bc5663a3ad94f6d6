#pragma once

#include <memory>
#include <optional>

#include "app/histograms/curve_handler.h"
#include "app/histograms/numeric_scale_handler.h"

namespace app {

// A row above or below the diagram that shows curves over the time scale, with a scale of values at
// its left.
class RyHistogram : public RyAttributeEx {
 public:
  enum : Slot {
    kModificationAllowed = 0,
    kVisible = 1,
    kStartValue = 2,  // the scale shows at least these values
    kEndValue = 3,
    kCalendarName = 4,
    kCalendarGridVisible = 5,  // it is shaded by that calendar
    kMoveCurvePointMode = 6,
  };

  RyHistogram();
  RyHistogram(const RyHistogram& other);
  ~RyHistogram() override;

  bool isVisible() const { return evaluateYesNoString(kVisible); }
  const Text& getCalendarName() const { return getString(kCalendarName); }
  bool isCalendarGridVisible() const { return evaluateYesNoString(kCalendarGridVisible); }
  std::optional<PointMove> getMoveCurvePointMode() const;  // nothing: as the handler says
  int getStartValue() const { return getInt(kStartValue); }
  int getEndValue() const { return getInt(kEndValue); }
  // That end of the scale goes there, until the curves change. True when it has moved.
  bool setStartValueAndRescale(int value);
  bool setEndValueAndRescale(int value);

  RyCurveHandler& getCurveHandler() { return curves_; }
  RyNumericScaleHandler& getNumericScaleHandler() { return scales_; }
  const RyNumericScaleHandler& getNumericScaleHandler() const { return scales_; }

  void setDefaults(int subType = kNoSubType) override;  // one scale, and one capacity curve
  using RyAttributeEx::getHighlight;
  RyHighlight* getHighlight(int = 0) override { return &background_; }
  // Curves and numeric scales are named with their histogram as the owner.
  void handleRefElementUsage(KlBAElementUsageDescriptor& descriptor) override;

  // Takes a row at this index among the histograms, or behind them, and puts its scale and flat
  // curves there. False when it is invisible, or there already.
  static constexpr int kAtEnd = -1;
  bool installIntoChart(RyBarChart& chart, int index = kAtEnd);
  bool removeFromChart();
  bool isInstalledIntoChart() const { return inChart_ != nullptr; }
  // All null while it is not installed.
  RyBarChart* getChart() const;
  const GfPosition* getGfCellPosition() const;
  const GfRect* getCellRect() const;

 private:
  struct InChart;

  std::vector<OwnedPart> parts(TextView section) override;
  void readExtras(KlBAIniFile& ini) override;
  void afterReading() override { completeBackground(); }
  void completeBackground();
  bool rescaleTo(ValueRange range);

  RyHighlight background_{HighlightKind::histogram};
  std::unique_ptr<InChart> inChart_;
  RyNumericScaleHandler scales_;
  RyCurveHandler curves_;
};

}  // namespace app
