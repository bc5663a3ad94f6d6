// The values of a histogram's curves, and what follows from them.
#include <algorithm>
#include <cmath>
#include <utility>

#include "app/appearance/layers/layer.h"
#include "app/calendars/calendar_handler.h"
#include "app/chart_view.h"
#include "app/grouping/rows/logic_node.h"
#include "app/histograms/curve_handler.h"
#include "app/histograms/histogram.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/diagram_end.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/project_data.h"
#include "app/settings/tools.h"
#include "wrapper/chart.h"
#include "wrapper/grids.h"

namespace app {
namespace {

// How many shares can be taken out of a curve in place before it is made anew. computeCurve adds
// one for each share it counts, so a curve that costs more to make is made less often: with 200
// shares, 1200 can be withdrawn or replaced, and the next one has the curve made anew.
constexpr int kLeastChangesInPlace = 1000;

// Whether such values can be added and taken away again without a trace of rounding.
bool sumsExactly(double value) {
  // Multiples of 1/1024 below 1e9 fit into 40 bits and a double has 53, so thousands of them add
  // up without rounding. 2.25 passes; 0.1 has no exact binary form and fails.
  return std::abs(value) < 1e9 && std::fmod(value, 1.0 / 1024) == 0;
}

int stepSecondsOf(const RyCurve& curve, const RyMultiProject& project) {
  const std::optional<TimeUnit> unit = curve.getSetCurveTimeUnit();
  const int step =
      unit ? RyProjectData::getSecondsOfTimeUnits(*unit, curve.getSetCurveUnitsPerStep()) : 0;
  return step < 1 ? project.getProjectData().getTimeStepInSeconds() : step;
}

uint32_t firstMondayOf(const RyClient& client) {
  using namespace std::chrono;
  // The difference of two weekdays is 0 to 6 days, so this is the time from 1 January of the
  // origin year to its first Monday. For 2000, which began on a Saturday, it is 2 days or 172800
  // seconds.
  const weekday first{sys_days{year{client.getOriginYear()} / January / 1}};
  return static_cast<uint32_t>(seconds{Monday - first}.count());
}

std::vector<CurveEntry> equidistantEntriesOf(const RyCurve& curve, std::vector<SetPoint>& points,
                                             VisibleTime span, const RyMultiProject& project) {
  const LocalTimes clock{
      [&](uint32_t time) { return RyTool::convertFromDateSeconds(project, time); },
      [&](uint32_t time) { return RyTool::convertToDateSeconds(project, time); },
      firstMondayOf(project.getGlobalDataHolder().getGfClient())};
  return equidistantEntries(points, span, stepSecondsOf(curve, project), clock);
}

void addTo(RyCurve& curve, const RecordShare& share, bool negate = false) {
  // Taking away means adding the opposite block: after 3 and -3 the level is as before, but the
  // points at both ends stay in the engine.
  curve.getGfCurve()->addBlock(share.time.start, share.time.end, share.time.calendar,
                               negate ? -share.value : share.value);
}

void tellViewOfShare(ChartView& view, GfCurve& curve, GfNode& node, const RecordShare& share) {
  EventStatus status = EventStatus::byDefault;
  if (share.layer) {
    view.eventCurveModifyByLayer(curve, node, *share.layer, share.value, status);
  } else {
    view.eventCurveModify(curve, share.time.start, share.time.end, share.value, status);
  }
}

}  // namespace

VisibleTime RyCurveHandler::getVisibleTime() const {
  const RyProjectData& project = getChart()->getProject().getProjectData();
  return {project.getUnifiedVisibleProjectStart(), project.getUnifiedVisibleProjectEnd()};
}

// The diagram may go on behind the project, and no curve ends before it does.
uint32_t RyCurveHandler::getEndOfCurves() const {
  const bool goesOn = getChart()->getProject().getProjectData().getAutoProjectEndFlag();
  return goesOn ? kLatestDate : getVisibleTime().end;
}

// Updates

void RyCurveHandler::updateCurves(const CurveUpdate& update) {
  if (!getChart()) return;
  if (!update.eventsOnly) {
    installCurves();
    bool hasChanged = !update.node;
    NodesToCount own(*getChart());
    for (RyCurve& curve : *this) {
      if (!curve.isDetermined(update.which)) continue;
      if (update.node) {
        hasChanged |= exchangeShare(curve, update);
      } else if (!update.timesOnly || !hasSameShares(curve)) {
        computeCurve(curve, update.nodes ? *update.nodes : own);
      }
    }
    if (hasChanged) requestFinish();
  }
  // Comes last, because the application can remove curves or even this handler during these
  // events.
  if (update.fireEvents) raiseEvents(update);
}

void RyCurveHandler::updateCurve(RyCurve& curve) {
  if (!getChart()) return;
  installCurves();
  // Only marks the curve. requestFinish computes it, or leaves the mark for later while updates
  // are suspended.
  progress_[&curve].outOfDate = true;
  requestFinish();
}

void RyCurveHandler::applyChange(RyCurve& curve, int change) {
  if (!getChart()) return;
  modifyGfCurve(curve, change);
  if (change == RyCurve::kHighlightChange || change == RyCurve::kAdditionalHighlightChange) return;
  const bool keepsPoints = change == RyCurve::kFillReferenceCurve ||
                           change == RyCurve::kFillReference2Curve ||
                           change == RyCurve::kOverloadResultsCalendarName;
  if (keepsPoints) return requestFinish();
  for (const RyCurve& other : *this) {
    if (areStacked(other, curve)) progress_[&other].outOfDate = true;  // see exchangeShare
  }
  updateCurve(curve);
}

void RyCurveHandler::resetCurveData(Determination which) {
  if (!getChart()) return;
  for (RyCurve& curve : *this) {
    // flatten also clears the outOfDate mark, so the curve stays flat until an update computes it
    // again or adds a changed share.
    if (curve.isDetermined(which)) flatten(curve);
  }
}

void RyCurveHandler::flatten(RyCurve& curve) {
  const VisibleTime span{getVisibleTime().start, getEndOfCurves()};
  curve.setFlatData(span);
  // Shares, traces and the outOfDate mark are forgotten, because the engine has just a flat line
  // now. The revision and the span are noted so that hasSameWorkTime and hasSameShares can compare
  // with them later.
  progress_[&curve] = {
      .changesLeft = kLeastChangesInPlace,
      .calendarRevision = getChart()->getProject().getCalendarHandler().getRevision(),
      .span = span};
}

// Dates count only within the visible time.
bool RyCurveHandler::hasSameShares(RyCurve& curve) {
  const Progress& progress = progress_[&curve];
  const VisibleTime span{getVisibleTime().start, getEndOfCurves()};
  if (!curve.isDetermined(Determination::layer) || progress.outOfDate || progress.hasTraces ||
      progress.span != span || isStackedWithOtherKinds(curve)) {
    return false;
  }
  getChart()->getProject().getCalendarHandler().applyPendingIntervals();
  const QuietErrors quiet(getChart()->getClient());
  const RecordShares shares(*getChart(), curve, getVisibleTime());
  return std::ranges::all_of(progress.shares, [&](const auto& known) {
    const auto& [node, share] = known;
    return hasSameWorkTime(share, progress) && shares.find(*node) == share;
  });
}

void RyCurveHandler::computeCurve(RyCurve& curve, NodesToCount& nodes) {
  // The flat line replaces all former points, so that nothing is counted twice below, and with the
  // old progress entry the outOfDate mark goes too.
  flatten(curve);
  if (curve.isDetermined(Determination::setExtern)) showSetPoints(curve);
  if (!curve.isDetermined(Determination::records)) return;

  RyBarChart& chart = *getChart();
  chart.getProject().getCalendarHandler().applyPendingIntervals();
  const QuietErrors quiet(chart.getClient());
  const RecordShares shares(chart, curve, getVisibleTime());
  Progress& progress = progress_[&curve];
  for (const auto& [node, fields] : nodes.all()) {
    const std::optional<RecordShare> share = shares.find(*node, fields);
    if (!share) continue;
    addTo(curve, *share);
    progress.shares.emplace(node, *share);
    progress.isExact &= sumsExactly(share->value);
    ++progress.changesLeft;
  }
}

// A share that is taken away leaves its points behind, and one that is added comes out of turn. In
// a capacity curve with exact sums neither shows, unless it is stacked with curves of other kinds;
// any other curve has to be made anew.
bool RyCurveHandler::exchangeShare(RyCurve& curve, const CurveUpdate& update) {
  Progress& progress = progress_[&curve];
  if (!curve.isDetermined(Determination::records)) return false;
  // The curve is going to be made anew, so exchanging a share would be wasted work. The answer
  // true makes updateCurves request the finish that does it.
  if (progress.outOfDate) return true;
  const QuietErrors quiet(getChart()->getClient());
  // While negating, the node serves only as a key and is not looked into, as it may have gone
  // already.
  const std::optional<RecordShare> present =
      update.negate ? std::nullopt
                    : RecordShares(*getChart(), curve, getVisibleTime()).find(*update.node);
  const auto known = progress.shares.find(update.node);
  const bool wasCounted = known != progress.shares.end();
  if (wasCounted ? present == known->second : !present) return false;

  progress.isExact &= !present || sumsExactly(present->value);
  // The last condition has to stay last: changesLeft goes down only if nothing else rules out an
  // exchange in place and a known share is withdrawn. A share that is merely added uses up
  // nothing.
  progress.outOfDate = !progress.isExact || curve.getKind() != CurveKind::capacity ||
                       isStackedWithOtherKinds(curve) ||
                       (present && !hasSameWorkTime(*present, progress)) ||
                       (wasCounted && !hasSameWorkTime(known->second, progress)) ||
                       (wasCounted && --progress.changesLeft < 0);
  if (progress.outOfDate) return true;
  progress.hasTraces |= wasCounted;
  // The old share has to be taken from the engine before insert_or_assign overwrites it in the
  // map. If the value of a record goes from 2 to 5, the engine gets a block of -2 and then one of
  // 5.
  if (wasCounted) addTo(curve, known->second, /*negate=*/true);
  if (present) {
    addTo(curve, *present);
    progress.shares.insert_or_assign(update.node, *present);
  } else {
    progress.shares.erase(known);
  }
  return true;
}

bool RyCurveHandler::areStacked(const RyCurve& curve, const RyCurve& other) const {
  // With A on B and B on C, A and C are stacked. Two curves that merely stand on the same third
  // one are not.
  return isReferenceChain(curve, other, RyCurve::kStackReferenceCurve) ||
         isReferenceChain(other, curve, RyCurve::kStackReferenceCurve);
}

bool RyCurveHandler::isStackedWithOtherKinds(const RyCurve& curve) const {
  return std::ranges::any_of(*this, [&](const RyCurve& other) {
    // A curve counts as stacked with itself, so for one that is not a capacity curve this is true
    // even when it stands alone.
    return other.getKind() != CurveKind::capacity && areStacked(curve, other);
  });
}

// Shares in another one can't be taken away again.
bool RyCurveHandler::hasSameWorkTime(const RecordShare& share, const Progress& progress) const {
  // A share without a calendar can't be affected by a change of one. A calendar that is no longer
  // found counts as changed.
  if (!share.time.calendar) return true;
  const RyCalendarHandler& calendars = getChart()->getProject().getCalendarHandler();
  const RyCalendar* const calendar = calendars.findCalendar(share.time.calendar);
  return calendar && !calendars.hasChangedSince(*calendar, progress.calendarRevision);
}

// The application may change anything meanwhile.
void RyCurveHandler::raiseEvents(const CurveUpdate& update) {
  const Watched<RyCurveHandler> self(this);
  std::vector<Watched<RyLogicNode>> nodes;
  if (update.node) {
    nodes.emplace_back(dynamic_cast<RyLogicNode*>(update.node));
  } else {
    // The nodes are collected before the first event, as the collection may change under the loop.
    // Each is watched, so one that goes meanwhile is skipped.
    for (RyLogicNode* const node : getChart()->nodes().getNodeCollection())
      nodes.emplace_back(node);
  }
  for (int index = 0; self.get() && index < size(); ++index) {
    const Watched<RyCurve> watchedCurve(at(index));
    for (const Watched<RyLogicNode>& node : nodes) {
      RyCurve* const curve = watchedCurve.get();
      // The curve, its engine object or the view can go with an event. The break ends only the
      // loop over the nodes; whether the handler is still there is tested before the next curve.
      if (!curve || !curve->isInstalled() || !getChart()->getView()) break;
      if (!node.get() || !curve->isDetermined(update.which & Determination::records)) continue;
      auto share = RecordShares(*getChart(), *curve, getVisibleTime()).find(*node.get());
      if (!share) continue;
      if (update.negate) share->value = -share->value;
      tellViewOfShare(*getChart()->getView(), *curve->getGfCurve(), *node.get(), *share);
    }
  }
}

// What follows from the curves

void RyCurveHandler::requestFinish() {
  // Set before anything can return, so that a finish that is deferred or has no chart yet stays
  // owed. finishUpdates clears it.
  needsFinish_ = true;
  if (!getChart() || getChart()->updates().defer(Update::currentCurves)) return;
  computeOutOfDate();
  finishUpdates();
}

void RyCurveHandler::removeTraces(RyCurve& curve) {
  if (!getChart() || !progress_[&curve].hasTraces) return;
  NodesToCount nodes(*getChart());
  computeCurve(curve, nodes);
}

void RyCurveHandler::computeOutOfDate() {
  NodesToCount nodes(*getChart());
  for (RyCurve& curve : *this) {
    // computeCurve clears the mark, so a second call finds nothing to do. That is why getExtents
    // and updateOverloadResultsCalendars can call this each time before they read points.
    if (progress_[&curve].outOfDate) computeCurve(curve, nodes);
  }
}

void RyCurveHandler::finishUpdates() {
  // The chart is tested first, so that the flag stays set without one. Otherwise it is cleared
  // before the work starts.
  if (!getChart() || !std::exchange(needsFinish_, false)) return;
  updateOverloadResultsCalendars();
  const ValueRange nominal{histogram_.getStartValue(), histogram_.getEndValue()};
  RyNumericScaleHandler& scales = histogram_.getNumericScaleHandler();
  const ValueRange shown = rangeToShow(getExtents(), nominal);
  // Whole steps are asked for only when the range starts below the histogram's own start value. If
  // that is 0, a range from -3 is adjusted and one from 0 is not.
  const bool isBelow = shown.lowest < nominal.lowest;
  if (scales.setStartEndValues(isBelow ? scales.withWholeSteps(shown) : shown)) {
    getChart()->updates().updatePanes(PaneUpdate::histogramRows);
  }
  getChart()->getGfChart().update(histogram_.getGfCellPosition());
}

ValueRange RyCurveHandler::getExtents() {
  installCurves();
  const auto isVisible = [](const RyCurve& curve) { return curve.isVisible(); };
  // Without a visible curve the loop below would return its initial limits, with the highest below
  // the lowest.
  if (!getChart() || std::ranges::none_of(*this, isVisible)) return {};
  computeOutOfDate();
  ValueRange all{INT32_MAX, INT32_MIN};
  for (const RyCurve& curve : *this) {
    if (!curve.isVisible()) continue;
    all.lowest = std::min(all.lowest, curve.getGfCurve()->get(CurveAttr::lowestValue));
    all.highest = std::max(all.highest, curve.getGfCurve()->get(CurveAttr::highestValue));
  }
  return all;
}

void RyCurveHandler::updateOverloadResultsCalendars() {
  RyBarChart* const chart = getChart();
  if (!chart) return;
  computeOutOfDate();
  for (RyCurve& curve : *this) {
    const Text calendar = curve.getOverloadCalendarName();
    if (calendar.empty()) continue;
    curve.noteOverloads(chart->getGfChart());
    chart->getHistogramHandler()->fillOverloadCalendar(calendar);
  }
}

// Points that are set

// A level that holds up to the next point goes on after the last one. Other curves come down to 0
// by the end of the project, and stay there.
void RyCurveHandler::showSetPoints(RyCurve& curve) {
  if (curve.getPoints().empty()) return;
  const VisibleTime visible = getVisibleTime();
  if (!curve.isEquidistant() && curve.getKind() == CurveKind::capacity) {
    return curve.setEntries(freeEntries(curve.getPoints(), {visible.start, getEndOfCurves()}));
  }
  const RyMultiProject& project = getChart()->getProject();
  std::vector<CurveEntry> entries =
      curve.isEquidistant() ? equidistantEntriesOf(curve, curve.getPoints(), visible, project)
                            : freeEntries(curve.getPoints(), visible);
  // The visible time ends with the project, but the diagram may go on, so a further entry carries
  // the 0 to the end of the curves. A last value other than 0 gets none.
  if (entries.back().value == 0) entries.push_back({getEndOfCurves()});
  curve.setEntries(entries);
}

std::vector<CurveEntry> RyCurveHandler::getSetValues(const RyCurve& curve, VisibleTime span,
                                                     const RyMultiProject& project) {
  if (!curve.isEquidistant()) return freeEntries(curve.getPoints(), {span.start, kLatestDate});
  std::vector<SetPoint> points = curve.getPoints();
  return equidistantEntriesOf(curve, points, span, project);
}

bool RyCurveHandler::setValues(RyCurve& curve, uint32_t time, TextView values) {
  if (!curve.isDetermined(Determination::setExtern)) return false;
  curve.addValues(time, values);
  noteInteractiveChange();
  // While this is deferred, both marks are set so that flushPendingSetExternCurves finds something
  // to do. Without a chart, updateCurve returns at once and the points wait in the curve.
  if (getChart() && getChart()->updates().defer(Update::curveValues)) {
    progress_[&curve].outOfDate = needsFinish_ = true;
  } else {
    updateCurve(curve);
  }
  return true;
}

void RyCurveHandler::flushPendingSetExternCurves() {
  installCurves();
  if (needsFinish_) requestFinish();
}

bool RyCurveHandler::resetSetExternCurve(RyCurve& curve) {
  if (!curve.isDetermined(Determination::setExtern)) return false;
  // Only the points are cleared; a backup stays and can still be restored.
  curve.clearPoints();
  updateCurve(curve);
  return true;
}

bool RyCurveHandler::recalculateSetExternCurve(RyCurve& curve) {
  if (!getChart() || !curve.isDetermined(Determination::setExtern) || !curve.isVisible())
    return false;
  installCurves();
  NodesToCount nodes(*getChart());
  // Computed at once, even while updates are suspended. finishUpdates is not called, so the
  // numeric scale keeps its range.
  computeCurve(curve, nodes);
  getChart()->getGfChart().update(histogram_.getGfCellPosition());
  updateOverloadResultsCalendars();
  return true;
}

bool RyCurveHandler::notePointChange(bool changed) {
  if (changed) noteInteractiveChange();
  return changed;
}

bool RyCurveHandler::addSetExternPoint(RyCurve& curve, uint32_t time, double value) {
  if (curve.isMarkable()) curve.addPoint(time, value);
  return notePointChange(curve.isMarkable());
}

bool RyCurveHandler::deleteSetExternPoint(RyCurve& curve, uint32_t time) {
  return notePointChange(curve.isMarkable() && curve.deletePoint(time));
}

bool RyCurveHandler::modifySetExternPoint(RyCurve& curve, uint32_t time, uint32_t newTime,
                                          double value, PointMove what) {
  return notePointChange(curve.isMarkable() && curve.modifyPoint(time, newTime, value, what));
}

bool RyCurveHandler::backupSetExternPoints(RyCurve::Backup step, RyCurve& curve) {
  if (!curve.backupPoints(step)) return false;
  // Only restoring changes the points. The result is true even if the curve is hidden and so is
  // not recalculated.
  if (step == RyCurve::Backup::restore) recalculateSetExternCurve(curve);
  return true;
}

}  // namespace app
