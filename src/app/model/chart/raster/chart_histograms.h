#pragma once

#include <memory>
#include <vector>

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
  RyHistogramHandler* getShownHandler() const;  // null while the histograms are off
  // Makes the handler if the components are on. Without a visible histogram they are switched off.
  void ensureHistogramHandler(KlBAIniFile& ini);

  RyHistogramHandler& provideHandler();  // also while they are off, which they stay
  void writeSettings(KlBAIniFile& ini);

  // Switches the histograms on, and reads them from the configuration the first time. They get
  // their rows and curves only with `install`.
  void createHistogram(bool install = true);
  void destroyHistogram();

  void resetAllCurves();  // flat lines
  // Makes them anew from all nodes. Owed while updates are suspended.
  void updateAllHistogramCurves();
  // Who writes records and then asks the application sees by this whether a handler has had the
  // curves made anew: they have the new values already then.
  unsigned timesMadeAnew() const { return timesMadeAnew_; }
  // Whether single nodes have to be told: there are curves, and they are not about to be made anew.
  bool followsSingleNodes() const;
  // What one node contributes to the curves that follow from dates and layers. A change is the
  // first before it and the second after it.
  void subtractNode(GfNode& node);
  void addNode(GfNode& node);

  // For one record that is written before the application is asked: a handler may have the curves
  // made anew, or change another node that this one sums up. Its former values are no longer what
  // the curves have of it then.
  class Proposal {
   public:
    Proposal(ChartHistograms& histograms, const GfNode& node);
    ~Proposal();
    Proposal(const Proposal&) = delete;
    Proposal& operator=(const Proposal&) = delete;

    bool hasReachedCurves() const;

   private:
    friend ChartHistograms;
    ChartHistograms& histograms_;
    const GfNode& node_;
    const unsigned timesMadeAnew_;
    bool isCounted_ = false;
  };

 private:
  std::unique_ptr<RyHistogramHandler> readHandler(KlBAIniFile& ini);
  void switchComponentsOff();
  void noteShareOf(const GfNode& node);

  RyBarChart& chart_;
  std::unique_ptr<RyHistogramHandler> handler_;
  unsigned timesMadeAnew_ = 0;
  std::vector<Proposal*> proposals_;  // the innermost last
};

}  // namespace app
