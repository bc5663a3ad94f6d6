#pragma once

#include <memory>

#include "app/engine_names.h"

namespace app {

class KlBAIniFile;
class RyBarChart;
class RyHistogramHandler;
class RyLogicNode;

// The histograms of a Gantt chart, and their curves. While they are off, all is without effect.
class ChartHistograms {
 public:
  explicit ChartHistograms(RyBarChart& chart);
  ~ChartHistograms();

  RyHistogramHandler* getHandler() const { return handler_.get(); }
  RyHistogramHandler* getShownHandler() const;  // null while the histograms are off
  // Makes the handler if the components are on. Without a visible histogram they are switched off.
  void ensureHistogramHandler(KlBAIniFile& ini);

  RyHistogramHandler& provideHandler();  // also while they are off, which they stay
  void ensureVisibleOne();               // the current one, where all are hidden
  void writeSettings(KlBAIniFile& ini);

  // Switches the histograms on, and reads them from the configuration the first time. They get
  // their rows and curves only with `install`.
  void createHistogram(bool install = true);
  void destroyHistogram();

  // Makes them anew from all nodes. Owed while updates are suspended.
  void updateAllHistogramCurves();
  // The same for a change of the time scale or of a calendar alone, which leaves most as they are.
  void updateTimesOfCurves();
  // Exchanges what one node has added to the curves for what it adds now, which is nothing once it
  // is hidden.
  void updateShareOf(RyLogicNode& node);
  void forgetShareOf(GfNode* node);  // that has gone

 private:
  std::unique_ptr<RyHistogramHandler> readHandler(KlBAIniFile& ini);
  void switchComponentsOff();
  bool followsSingleNodes();  // not while all curves are about to be made anew

  RyBarChart& chart_;
  std::unique_ptr<RyHistogramHandler> handler_;
  bool onlyTimesAreNew_ = true;  // since the last update of all curves
};

}  // namespace app
