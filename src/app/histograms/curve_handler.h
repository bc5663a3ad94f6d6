#pragma once

#include <memory>
#include <optional>
#include <unordered_map>

#include "app/elements/handler.h"
#include "app/histograms/curve.h"
#include "app/histograms/record_shares.h"

namespace app {

class RyCalendar;
class RyHistogram;
class RyMultiProject;

// What RyCurveHandler::updateCurves is to do.
struct CurveUpdate {
  Determination which = Determination::all;
  // Only what it adds to the curves is exchanged for what it adds now, or taken away. It may
  // have gone then. Without one the curves are made anew.
  GfNode* node = nullptr;
  bool negate = false;
  bool fireEvents = false;  // the view hears of each share
  bool eventsOnly = false;  // and no curve changes
  // Nothing but the time scale or a calendar is new. A curve that has the same shares as before
  // stays.
  bool timesOnly = false;
  NodesToCount* nodes = nullptr;  // those of the chart, if other curves are made anew too
};

// The curves of one histogram: it puts them into the histogram's cell and computes their values.
// From these follow the range of the numeric scale, and the calendars that take the overloads.
class RyCurveHandler : public ElementHandler<RyCurve> {
 public:
  explicit RyCurveHandler(RyHistogram& histogram);
  RyCurveHandler(RyHistogram& histogram, const RyCurveHandler& other);
  ~RyCurveHandler() override;

  RyHistogram& getHistogram() const { return histogram_; }
  RyCurve* getCurveByName(TextView name) const { return find(name); }
  // Whether the references in this slot lead from the one curve to the other, or it is that one.
  bool isReferenceChain(const RyCurve& from, const RyCurve& to, Slot slot) const;

  // --- In the chart. All of this does nothing while the histogram is not installed. ---

  // Those that are not there yet, as flat lines until the next update, which does this too.
  void installCurves();
  void removeCurves();
  // Lets the engine follow a change of a slot, or what a change code of RyCurve stands for. Where
  // that concerns the values, updateCurve has to follow.
  void modifyGfCurve(RyCurve& curve, int change = kAllSlots);
  void applyChange(RyCurve& curve, int change);  // both, as far as need be
  void applyToChart(RyBarChart& chart) override;

  // While updates are suspended, what follows from the curves is owed as Update::currentCurves, and
  // so is all of the second.
  void updateCurves(const CurveUpdate& update = {});
  void updateCurve(RyCurve& curve);
  void resetCurveData(Determination which = Determination::all);  // flat lines
  // The points that records have left behind are not to be seen, but to be read.
  void removeTraces(RyCurve& curve);
  // That which follows: the overload calendars and the value range.
  void finishUpdates();
  void requestFinish();  // the same, or once updates are no longer suspended

  // Over all curves, as they are stacked; 0 without any.
  int getMinYValueForCurves() { return getExtents().lowest; }
  int getMaxYValueForCurves() { return getExtents().highest; }

  // --- Curves whose points are set. Each is false for another curve. ---

  // Adds a point and shows it; while updates are suspended, that is owed as Update::curveValues.
  bool setValues(RyCurve& curve, uint32_t time, TextView values);
  void flushPendingSetExternCurves();
  bool resetSetExternCurve(RyCurve& curve);  // no points, and a flat line
  // Shows the points as they are now, unless the curve is invisible.
  bool recalculateSetExternCurve(RyCurve& curve);

  // For dragging free points; recalculateSetExternCurve shows the first three.
  bool addSetExternPoint(RyCurve& curve, uint32_t time, double value);
  bool deleteSetExternPoint(RyCurve& curve, uint32_t time);
  bool modifySetExternPoint(RyCurve& curve, uint32_t time, uint32_t newTime, double value,
                            PointMove what);
  bool backupSetExternPoints(RyCurve::Backup step, RyCurve& curve);

  // What was set for a span of time, in no order. Each value holds up to the next one. The curve
  // may be hidden.
  static std::vector<CurveEntry> getSetValues(const RyCurve& curve, VisibleTime span,
                                              const RyMultiProject& project);

  void updateOverloadResultsCalendars();  // see RyHistogramHandler::fillOverloadCalendar

  // --- Marking. Null where there is no such curve. ---

  void unmarkAllCurves();
  RyCurve* getMarkedCurve() const;
  // It becomes the only marked one; one that was marked is unmarked, unless it is to be kept.
  RyCurve* toggleMarkCurve(const GfCurve& curve, bool keep);

 private:
  // What is known of a curve since it was last made anew.
  struct Progress {
    std::unordered_map<const GfNode*, RecordShare> shares = {};
    bool outOfDate = false;
    bool isExact = true;     // no sum has been rounded
    bool hasTraces = false;  // points of records that have gone or changed
    int changesLeft = 0;  // until it is made anew, to be rid of the points that have come and gone
    uint64_t calendarRevision = 0;
    VisibleTime span = {};  // from its start to its end
  };

  void beforeReadElements(KlBAIniFile& ini) override;
  void elementLeaves(RyAttribute& element) override;

  RyBarChart* getChart() const;
  VisibleTime getVisibleTime() const;
  uint32_t getEndOfCurves() const;
  ValueRange getExtents();
  void applyReferences(RyCurve& curve, int change);
  void removeCurve(RyCurve& curve);

  void flatten(RyCurve& curve);
  void computeCurve(RyCurve& curve, NodesToCount& nodes);
  void computeOutOfDate();
  bool exchangeShare(RyCurve& curve, const CurveUpdate& update);      // false when nothing changes
  bool hasSameShares(RyCurve& curve);                                 // and as long a time
  bool areStacked(const RyCurve& curve, const RyCurve& other) const;  // in either order
  bool isStackedWithOtherKinds(const RyCurve& curve) const;
  bool hasSameWorkTime(const RecordShare& share, const Progress& progress) const;
  void raiseEvents(const CurveUpdate& update);
  void showSetPoints(RyCurve& curve);
  bool notePointChange(bool changed);  // answers the same

  RyHistogram& histogram_;
  std::unordered_map<const RyCurve*, Progress> progress_;
  bool needsFinish_ = false;
};

}  // namespace app
