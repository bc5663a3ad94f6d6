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

  // A curve with a second fill reference can name a calendar. That has the overloads of all that
  // name it as its only time without work. The second is for changed lists of curves: it opens the
  // days of those that have gone.
  void fillOverloadCalendar(const Text& name);
  void updateOverloadCalendars();

  bool readSettings(KlBAIniFile& ini) override;
  void writeSettings(KlBAIniFile& ini) override;
  void applyToChart(RyBarChart& chart) override;  // the rows get the order of the list
  void releaseChartObjects(RyAttribute& element, RyBarChart& chart) override;
  void updateChart(RyBarChart&) override { updateOverloadCalendars(); }

 private:
  bool initializeDefaultElement(RyAttribute& element) override;
  void showVisibleOnes();
  void show(RyHistogram& histogram);
  void changeRows(const std::function<void()>& change);  // and tells the view
  int countInstalled(const RyHistogram* before = nullptr) const;
  std::set<Text> namesOfOverloadCalendars() const;

  RyBarChart& chart_;
  Watched<RyHistogram> current_;
  PointMove pointMove_ = PointMove::value;
  std::set<Text> overloadCalendars_;  // those that curves close
};

}  // namespace app
