#pragma once

#include <functional>
#include <set>

#include "app/histograms/histogram.h"

namespace app {

// The histograms of a Gantt chart.
class RyHistogramHandler : public ElementHandler<RyHistogram> {
 public:
  explicit RyHistogramHandler(RyBarChart& chart);
  RyHistogramHandler(const RyHistogramHandler&) = delete;

  int getNoOfVisibleHistograms() const;
  // What the curve says, else its histogram, else the configuration for all.
  PointMove getMoveCurvePointMode(const RyHistogram& histogram, const RyCurve& curve) const;

  // A copy of the first histogram, which is shown if that one is visible. Null for a name that is
  // empty or in use, and without a first one.
  RyHistogram* createAndInsertHistogram(TextView name);
  // With its row, grids and curves. Showing one switches the chart's histograms on, with all the
  // visible ones; hiding the last switches them off.
  void setHistogramVisible(RyHistogram& histogram, bool visible);

  // The one that the user works with: the first, until another is chosen. Null without any.
  RyHistogram* getCurrentHistogram() const { return current_.get() ? current_.get() : at(0); }
  void setCurrentHistogram(RyHistogram& histogram) { current_ = &histogram; }

  // The visible ones, with flat curves and without grids.
  void installHistograms();
  void removeHistograms();
  // Calendar grids are those of the time scale, in the histograms that ask for them. Numeric grids
  // are their own.
  void showGridsInHistograms(bool show, GridKind kind);
  void showTimeScaleGridForHistogram(bool show, const RyHistogram& histogram);

  void takeOver(RyHistogramHandler& former);  // set points, and which curve is marked

  // For the curve handler of each.
  void resetCurveData(Determination which = Determination::all);
  void updateCurves(const CurveUpdate& update = {});
  void flushPendingSetExternCurves();  // makes up for Update::curveValues
  void finishUpdates();                // and this for Update::currentCurves

  // Opens the days that a curve closed in its calendar, now that it is gone or has no limit; others
  // fill that again. The first is for one curve, the second for all after their lists have changed.
  void replaceOverloadCalendar(const Text& former, const Text& present);
  void reopenFormerOverloadCalendars();

  bool readSettings(KlBAIniFile& ini) override;
  void writeSettings(KlBAIniFile& ini) override;
  void applyToChart(RyBarChart& chart) override;  // the rows get the order of the list
  void releaseChartObjects(RyAttribute& element, RyBarChart& chart) override;
  void updateChart(RyBarChart&) override { reopenFormerOverloadCalendars(); }

 private:
  bool initializeDefaultElement(RyAttribute& element) override;
  void showVisibleOnes();
  void show(RyHistogram& histogram);
  void changeRows(const std::function<void()>& change);  // and tells the view
  int countInstalled(const RyHistogram* before = nullptr) const;
  std::multiset<Text> namesOfOverloadCalendars() const;
  void reopen(const Text& calendar);

  RyBarChart& chart_;
  Watched<RyHistogram> current_;
  PointMove pointMove_ = PointMove::value;
  std::multiset<Text> overloadCalendars_;  // that of each curve
};

}  // namespace app
