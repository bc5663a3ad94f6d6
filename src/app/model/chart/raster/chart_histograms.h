#pragma once

#include <memory>

#include "app/engine_names.h"

namespace app {

class KlBAIniFile;
class RyBarChart;
class RyHistogramHandler;

// The histograms of a Gantt chart, and their curves. While they are off, all is without effect.
class ChartHistograms {
 public:
  explicit ChartHistograms(RyBarChart& chart);
  ~ChartHistograms();

  RyHistogramHandler* getHandler() const { return handler_.get(); }
  // Makes the handler if the components are on. Without a visible histogram they are switched off.
  void ensureHistogramHandler(KlBAIniFile& ini);

  // Switches the histograms on, and reads them from the configuration the first time. They get
  // their rows and curves only with `install`.
  void createHistogram(bool install = true);
  void destroyHistogram();

  // Flat lines, and the values of all nodes. The second is owed while updates are suspended.
  void resetAllCurves();
  void updateAllHistogramCurves();
  void recomputeAllCurves() {
    resetAllCurves();
    updateAllHistogramCurves();
  }
  // What one node contributes to the curves that follow from dates and layers. A change is the
  // first before it and the second after it.
  void subtractNode(GfNode& node);
  void addNode(GfNode& node);

  // What is owed for the visible histograms: their curves' settings, and their value ranges.
  void refreshCurveHandlers();
  void updateCurrentCurves();

 private:
  RyHistogramHandler* shownHandler() const;
  void contribute(GfNode& node, bool negate);

  RyBarChart& chart_;
  std::unique_ptr<RyHistogramHandler> handler_;
};

}  // namespace app
