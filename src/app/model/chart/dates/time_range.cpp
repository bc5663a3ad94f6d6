/*
 * Fits the start and end of the time scale to the dates of the bars, with a margin and room for
 * labels. Changes are noted by followNode or followAllNodes and go through request to catchUp, at
 * once or when suspended updates are made up for. That works out the range, keeps it in bars_, and
 * passes it by way of fit and performStartEndUpdate to moveScale. A change by the program may
 * shrink the scale, one in the view only widens it until fitAgain or letGoOfEmptyTime. While bars_
 * is empty, automatic ends follow the clock instead.
 */
#include "app/model/chart/dates/time_range.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

#include "app/chart_view.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/diagram_end.h"
#include "app/model/chart/dates/node_dates.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/chart/dates/time_steps.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/links/chart_links.h"
#include "app/scales/scale_math.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"
#include "app/settings/project_data.h"
#include "app/settings/settings_data.h"
#include "app/settings/tools.h"
#include "wrapper/scales.h"

namespace app {

// Of bars that have just become the first: followWhatIsShown measures their labels.
static constexpr int32_t kUnknownEnd = INT32_MIN;

// Takes only the bars in the chart, not hidden nodes or those without bars, and leaves bars_ as it
// is. False when there are no bars or the visible range stays the same.
bool TimeRange::optimizeTimeScaleStartEnd(int margin, std::optional<TimeUnit> unit,
                                          RangeEnds ends) {
  readAllBars();
  return fit(shown_.range(), margin, unit, ends);
}

// Following the nodes

std::optional<RangeEnds> TimeRange::automaticEnds() const {
  const RyProjectData& data = chart_.getProject().getProjectData();
  const RangeEnds ends{.start = data.getAutoProjectStartFlag(),
                       .end = data.getAutoProjectEndFlag()};
  const bool follows = chart_.getParameterData().getFlag(ParameterFlag::optimizeTimeScaleStartEnd);
  return follows && (ends.start || ends.end) ? std::optional(ends) : std::nullopt;
}

// While the ends aren't automatic, no nodes are collected. Distrusting one list is enough to make
// the next readChangedBars read everything, which makes up for the changes that were not noted.
void TimeRange::followNode(RyLogicNode* node) {
  if (!automaticEnds()) return shown_.first.distrust();
  if (node) changed_.emplace_back(node);
  request();
}

void TimeRange::followAllNodes() {
  shown_.first.distrust();
  if (automaticEnds()) request();
}

// Does nothing once bars_ is set, so callers that go back to the clock must reset it first, and
// set the flag that runsFromNow reads.
void TimeRange::followClock() {
  RyProjectData& data = chart_.getProject().getProjectData();
  std::optional<RangeEnds> ends = automaticEnds();
  if (bars_ || !ends || !data.runsFromNow()) return;
  ends->force = true;
  performStartEndUpdate(data.rangeFromNow(), *ends);
  chart_.getTimeScaleHandler().refreshSectionStartDates(RyTimeScaleHandler::Starts::redistributed);
  data.setRunsFromNow();
}

void TimeRange::fitAgain() {
  if (onlyWidened_ && automaticEnds()) requestToFit();
}

void TimeRange::requestToFit() {
  mayShrink_ = true;
  request();
}

// Drops time at the ends that was kept by widening and holds no bars any more. Only a stretch
// longer than what is seen goes, and unless isAtStart is set, only if the view shows none of it or
// nothing else.
void TimeRange::letGoOfEmptyTime(DateSpan seen, bool isAtStart) {
  const std::optional<DateSpan> bars = onlyWidened_ && bars_ ? rangeToFit() : std::nullopt;
  if (!bars || !automaticEnds()) return;
  const auto isMissed = [&](int64_t start, int64_t end) {
    const bool seesNone = seen.end <= start || seen.start >= end;
    const bool seesNothingElse = seen.start >= start && seen.end <= end;
    return end - start > int64_t{seen.end} - seen.start &&
           (isAtStart || seesNone || seesNothingElse);
  };
  // The bars keep the room beside them, which is as long as it is now, or nearly so.
  const RyProjectData& data = chart_.getProject().getProjectData();
  const int64_t start = data.getUnifiedVisibleProjectStart();
  const int64_t end = data.getUnifiedVisibleProjectEnd();
  DateSpan kept = *bars_;
  // With the scale starting at 0, bars_ at 10 and the bars now at 100, the stretch tested is 0 to
  // 80: twice the room of 10 is left out. A view of 0 to 50 is shorter and sees nothing else, so
  // the start is let go; one of 60 to 120 sees both, and keeps it unless isAtStart is set.
  if (isMissed(start, bars->start - 2 * (bars_->start - start))) kept.start = bars->start;
  if (isMissed(bars->end + 2 * (end - bars_->end), end)) kept.end = bars->end;
  if (kept == *bars_) return;
  bars_ = kept;
  fitAutomaticEnds(true);
}

bool TimeRange::fixEnds(DateSpan range, RangeEnds which) {
  RyProjectData& data = chart_.getProject().getProjectData();
  const DateSpan shown{data.getUnifiedVisibleProjectStart(), data.getUnifiedVisibleProjectEnd()};
  const bool runsFromNow = data.runsFromNow();
  const RangeEnds before{.start = data.getAutoProjectStartFlag(),
                         .end = data.getAutoProjectEndFlag()};
  const auto letFollow = [&data](bool start, bool end) {
    data.setAutoProjectStartFlag(start);
    data.setAutoProjectEndFlag(end);
  };
  // The flags go off before the scale moves, and come back if the move fails.
  letFollow(before.start && !which.start, before.end && !which.end);  // curves will ask for it
  // An equal range has to be left out here, since performStartEndUpdate answers false when nothing
  // visible moves, which would count as a failure.
  if (range != shown && !performStartEndUpdate(range, {.force = true})) {
    letFollow(before.start, before.end);
    return false;
  }
  if (runsFromNow) {
    data.setRunsFromNow();
    followClock();
  }
  if (automaticEnds()) requestToFit();  // other nodes may lie on the scale now
  return true;
}

// Only turns flags on; an end that follows already goes on doing so.
void TimeRange::letFollow(RangeEnds which) {
  RyProjectData& data = chart_.getProject().getProjectData();
  data.setAutoProjectStartFlag(data.getAutoProjectStartFlag() || which.start);
  data.setAutoProjectEndFlag(data.getAutoProjectEndFlag() || which.end);
  if (!bars_) {
    data.setRunsFromNow();
    followClock();
  }
  // Without a unit, catchUp takes the scale for another one and fits even if the bars are the
  // same.
  marginUnit_.reset();  // it may have room for all bars, and ends elsewhere
  followAllNodes();
}

void TimeRange::request() {
  const ChartView* const view = chart_.getView();
  // Once given, the permission to shrink stays until catchUp takes it, also when later requests
  // from the view join the same update.
  mayShrink_ |= !view || view->isInApiMode();
  if (!chart_.updates().defer(Update::timeRange)) catchUp();
}

// Reads the changes and decides between three outcomes: back to the clock without bars, nothing to
// do, or a fit that is either forced or only widens.
void TimeRange::catchUp() {
  const bool isByProgram = std::exchange(mayShrink_, false);
  const bool onlyWidens = !isByProgram;
  const bool hasOnlyWidened = std::exchange(onlyWidened_, onlyWidens);
  const bool hasChanged = readChangedBars();
  std::optional<DateSpan> bars = rangeToFit();
  if (!bars) {
    if (!bars_) return;
    chart_.getProject().getProjectData().setRunsFromNow();
    // After a change in the view the scale stays where it is, although its last bar has gone. Only
    // the program's change resets bars_, and it must do so before followClock, which returns while
    // bars_ is set.
    if (!isByProgram) return;
    bars_.reset();
    return followClock();
  }
  // With bars_ at 10 to 50 and bars now at 20 to 60, a change in the view gives 10 to 60, one by
  // the program 20 to 60.
  if (onlyWidens && bars_)
    bars = {std::min(bars->start, bars_->start), std::max(bars->end, bars_->end)};
  const bool isOtherScale = marginUnit_ != getMarginUnit();
  const bool isFitted = bars == bars_ && !isOtherScale && !hasOnlyWidened && !onlyWidens;
  // Set before the return below, because new first bars may have longer labels even where the
  // dates are the same.
  if (hasChanged) leftEnd_ = kUnknownEnd;
  if (isFitted) return;
  // The first bars force the fit, else the range that the scale had without them would remain
  // around them.
  const bool isFirst = !std::exchange(bars_, bars);
  fitAutomaticEnds(!onlyWidens || isFirst || (isOtherScale && isByProgram));
}

void TimeRange::fitAutomaticEnds(bool force) {
  std::optional<RangeEnds> ends = automaticEnds();
  if (!ends) return;
  ends->force = force;
  const TimeUnit unit = getMarginUnit();
  // Only a forced fit settles the unit. After one that widens, the former unit stays, so that
  // followScale and catchUp still notice the difference.
  if (force) marginUnit_ = unit;
  fit(bars_, chart_.getParameterData().getTimeScaleMargin(), unit, *ends);
}

void TimeRange::followScale() {
  if (marginUnit_ && marginUnit_ != getMarginUnit()) followAllNodes();
}

// Never less than the shown unit; the project's unit can raise it, but no further than day.
TimeUnit TimeRange::getMarginUnit() const {
  const TimeUnit unit = chart_.getProject().getProjectData().getTimeUnit();
  const std::vector<GfSection*> sections = chart_.getTimeScaleHandler().getEngineSections();
  const TimeUnit shown = sections.empty() ? unit : sections[0]->get(SectionAttr::timeUnit);
  return shown > TimeUnit::day ? shown : std::min(std::max(unit, shown), TimeUnit::day);
}

// The bars that lie furthest out

bool TimeRange::meetNodes(std::span<GfNode* const> nodes) {
  const std::vector<DatedNode> dated = chart_.dates().getDatedNodes(nodes);
  std::vector<GfNode*> others;
  // Relies on the dated nodes being in the order of the given ones: of A, B and C with dates for A
  // and C, B is left over.
  for (auto next = dated.begin(); GfNode* const node : nodes)
    next != dated.end() && next->node == node ? void(++next) : others.push_back(node);
  barless_.add(chart_.dates().getDatesWithoutBars(others));
  return shown_.add(
      dated, [this](const GfNode& node) { return chart_.layers().countLettersBeside(node); });
}

void TimeRange::readAllBars() {
  // Noted changes are covered by reading everything.
  changed_.clear();
  for (OuterDates* const dates : {&shown_, &hidden_, &barless_}) {
    dates->first.clear();
    dates->last.clear();
  }
  meetNodes(chart_.nodes().getNodesInChart());
  hidden_.add(chart_.dates().getDatesWithoutBars(chart_.nodes().getHiddenNodes()));
}

// Sorts the changed nodes by where they are now and moves them between the lists. True when
// outermost bars may be others, or when all had to be read again.
bool TimeRange::readChangedBars() {
  std::unordered_set<const GfNode*> changed;
  std::vector<GfNode*> present, hidden;
  for (const Watched<RyLogicNode>& node : std::exchange(changed_, {})) {
    // A node may have been noted several times, or have gone since.
    if (!node.get() || !changed.insert(node.get()).second) continue;
    if (chart_.placement().isInChart(*node.get())) {
      present.push_back(node.get());
    } else if (!chart_.nodes().contains(*node.get())) {
      hidden.push_back(node.get());
    }
  }
  const auto isChanged = [&](const GfNode& node) {
    return !changed.empty() && changed.contains(&node);
  };
  bool hasOtherOnes = false, areOutermost = true;
  OuterBars* const all[] = {&shown_.first, &shown_.last,    &hidden_.first,
                            &hidden_.last, &barless_.first, &barless_.last};
  // Every list has to drop the changed nodes before any are added, else a node could stand in two
  // lists or twice in one with an old date. So the call must not be skipped once the answer is
  // known.
  for (OuterBars* const bars : all) hasOtherOnes |= bars->removeThose(isChanged);
  hasOtherOnes |= meetNodes(present);
  hasOtherOnes |= hidden_.add(chart_.dates().getDatesWithoutBars(hidden));
  for (const OuterBars* const bars : all) areOutermost = areOutermost && bars->areOutermost();
  if (areOutermost) return hasOtherOnes;
  readAllBars();
  return true;
}

// Nodes without bars count only when no bar is shown, hidden ones always: shown 100 to 200 and
// hidden 50 to 150 give 50 to 200.
std::optional<DateSpan> TimeRange::rangeOfAll() const {
  const std::optional<DateSpan> shown = shown_.range(), hidden = hidden_.range();
  const std::optional<DateSpan> others = shown ? shown : barless_.range();
  if (!hidden || !others) return hidden ? hidden : others;
  return DateSpan{std::min(others->start, hidden->start), std::max(others->end, hidden->end)};
}

std::optional<DateSpan> TimeRange::rangeToFit() const {
  const std::optional<DateSpan> all = rangeOfAll();
  if (!all) return all;
  const RyProjectData& data = chart_.getProject().getProjectData();
  if (data.getAutoProjectStartFlag() && data.getAutoProjectEndFlag()) return all;
  DateSpan room = *all;
  RyTool::extendByTimeUnits(chart_.getClient(), room.start, room.end, getMarginUnit(),
                            chart_.getParameterData().getTimeScaleMargin());
  const bool isBeforeStart = room.end <= data.getUnifiedVisibleProjectStart();
  const bool isBehindEnd = room.start >= data.getUnifiedVisibleProjectEnd();
  // With the end fixed at 100, bars that take up 120 to 180 with their margin can't be brought
  // onto the scale by moving its start. They then count as none, and catchUp may go back to the
  // clock.
  const bool isBeyondFixedEnd = (isBeforeStart && !data.getAutoProjectStartFlag()) ||
                                (isBehindEnd && !data.getAutoProjectEndFlag());
  return isBeyondFixedEnd ? std::nullopt : all;
}

// Corrects the start once bars are drawn, as the room for labels depends on where they stand.
void TimeRange::followWhatIsShown() {
  const std::optional<RangeEnds> ends = automaticEnds();
  RyProjectData& data = chart_.getProject().getProjectData();
  if (ends && !bars_ && !data.runsFromNow()) {
    data.setRunsFromNow();
    followClock();
  }
  if (!ends || !ends->start) return;
  const int32_t left = getLeftEndOfFirstBars();
  // The cheap test of the left end comes first; label starts are worked out only when it has
  // changed.
  if (std::exchange(leftEnd_, left) == left || getStartOfLabels() == startOfLabels_) return;
  fitAutomaticEnds(!onlyWidened_);
  // The fit may have moved the bars, so their new place is noted, else the next call would take it
  // for another change.
  leftEnd_ = getLeftEndOfFirstBars();
}

// With their labels.
int32_t TimeRange::getLeftEndOfFirstBars() const {
  // Without any drawn bar the answer is INT32_MAX, which differs from kUnknownEnd.
  const QuietErrors mayBeHidden(chart_.getClient());
  int32_t left = INT32_MAX;
  for (const DatedNode& bar : shown_.first.get()) {
    const auto corner = bar.node->getCoord(chart_.getGfChart(), BoxMeasure::topLeft);
    if (corner) left = std::min(left, corner->x);
  }
  return left;
}

// Moving the ends

bool TimeRange::fit(std::optional<DateSpan> range, int margin, std::optional<TimeUnit> unit,
                    RangeEnds ends) {
  // A forced fit forgets the room for earlier labels and measures it anew.
  if (ends.force) startOfLabels_ = 0;
  const TimeUnit marginUnit = unit.value_or(chart_.getProject().getProjectData().getTimeUnit());
  if (!range || !RyTool::extendByTimeUnits(chart_.getClient(), range->start, range->end, marginUnit,
                                           margin)) {
    return false;
  }
  const auto move = [&] {
    // Labels are measured of bars that lie on the scale.
    const uint32_t shown = chart_.getProject().getProjectData().getUnifiedVisibleProjectStart();
    // The first move brings earlier bars onto the scale, so that the second one can add the room
    // for their labels. Either counts as a change.
    const bool hasMoved = ends.start && range->start < shown && performStartEndUpdate(*range, ends);
    if (const uint32_t labels = ends.start ? getStartOfLabels() : 0; labels != 0) {
      range->start = std::min(range->start,
                              roundDateToTimeStep(chart_, labels, Rounding::down, RoundTo::unit));
      // A range that only grows keeps the room for earlier ones: see followWhatIsShown.
      if (startOfLabels_ == 0 || labels < startOfLabels_) startOfLabels_ = labels;
    }
    return performStartEndUpdate(*range, ends) || hasMoved;
  };
  if (!chart_.updates().whileSuspended(move, Hold::updatesOnly)) return false;
  chart_.getTimeScaleHandler().refreshSectionStartDates(RyTimeScaleHandler::Starts::redistributed);
  if (chart_.getParameterData().getFlag(ParameterFlag::specialLinkRouting))
    chart_.links().updateAllLinks();
  return true;
}

// Where the labels before the first bars begin, with time units as wide as they are now; 0 without
// any. Nobody can scroll to what stands before the start of the scale.
uint32_t TimeRange::getStartOfLabels() const {
  const std::vector<GfSection*> sections = chart_.getTimeScaleHandler().getEngineSections();
  if (sections.empty()) return 0;
  constexpr uint32_t kYear = 365 * 86'400;
  const double widthOfYear = widthOfTime(
      kYear, {sections[0]->get(SectionAttr::timeUnit), sections[0]->getBasicUnitWidth()});
  if (!(widthOfYear > 0)) return 0;
  const std::vector<DatedNode> bars = shown_.first.get();
  if (bars.empty()) return 0;
  const QuietErrors mayBeHidden(chart_.getClient());
  const int32_t firstStart = xOfDate(chart_, bars.front().dates.start);
  double earliest = 0;
  for (const auto& [node, dates] : bars) {
    const int32_t reach = getReachBefore(*node, dates, firstStart);
    const double start = dates.start - reach * (kYear / widthOfYear);
    // Starts that would fall to 0 or below are left out, because 0 stands for no label.
    if (reach > 0 && start > 0 && (earliest == 0 || start < earliest)) earliest = start;
  }
  return static_cast<uint32_t>(earliest);
}

// How far the labels of a bar reach before its start; 0 where they need no room before the first
// start of all, and for a bar that isn't on the scale, or has no diagram.
int32_t TimeRange::getReachBefore(const GfNode& node, DateSpan dates, int32_t firstStart) const {
  const auto leftOf = [&](BoxMeasure corner, const GfLayer* layer) -> std::optional<int32_t> {
    const std::optional<Point> place = node.getCoord(chart_.getGfChart(), corner, layer);
    const bool isDrawn = place && *place != Point{};
    return isDrawn ? std::optional(place->x) : std::nullopt;
  };
  const std::optional<int32_t> all = leftOf(BoxMeasure::topLeft, nullptr);
  if (!all || *all >= firstStart) return 0;
  // Where start and end are the same, the date lies at the middle of the layer, not at its left
  // edge.
  const auto atStart = dates.start == dates.end ? BoxMeasure::center : BoxMeasure::topLeft;
  std::optional<int32_t> start;
  for (const GfLayer* const layer : chart_.layers().getLayersOf(node)) {
    const std::optional<int32_t> left = leftOf(atStart, layer);
    if (left) start = std::min(start.value_or(*left), *left);
  }
  return start ? *start - *all : 0;
}

// Refuses a date of 0 and ranges that would be empty or reversed. True only if the visible range
// has moved; the project's own range may have been set even when the answer is false.
bool TimeRange::performStartEndUpdate(DateSpan range, RangeEnds ends) {
  if ((ends.start && range.start == 0) || (ends.end && range.end == 0)) return false;
  if (ends.start && ends.end && range.start >= range.end) return false;
  // Unforced, an end moves only outwards: 100 to 200 asked for 120 to 250 becomes 100 to 250, and
  // forced 120 to 250.
  const auto movedFrom = [&](DateSpan present) {
    if (ends.start && (ends.force || range.start < present.start)) present.start = range.start;
    if (ends.end && (ends.force || range.end > present.end)) present.end = range.end;
    return present;
  };
  RyProjectData& data = chart_.getProject().getProjectData();
  const DateSpan before{data.getUnifiedVisibleProjectStart(), data.getUnifiedVisibleProjectEnd()};
  const DateSpan visible = movedFrom(before);
  DateSpan project = movedFrom({data.getUnifiedProjectStart(), data.getUnifiedProjectEnd()});
  // Checked again, since one moved end can pass the other one that stays.
  if (visible.start >= visible.end || project.start >= project.end) return false;

  data.setUnifiedProjectStart(project.start);
  data.setUnifiedProjectEnd(project.end);
  if (visible == before) return false;
  chart_.updates().whileSuspended(
      [&] {
        moveScale(before, visible);
        chart_.changes().allChanged(Shared::timeScale);
      },
      Hold::layoutIfMany);
  return true;
}

// In the order in which the start never passes the end.
void TimeRange::moveScale(DateSpan from, DateSpan to) {
  RyProjectData& data = chart_.getProject().getProjectData();
  RyTimeScaleHandler& scale = chart_.getTimeScaleHandler();
  const auto moveEnd = [&] {
    data.setUnifiedVisibleProjectEnd(to.end);
    scale.setEndDate(to.end);
  };
  if (to.end > from.end) moveEnd();
  if (to.start != from.start) {
    data.setUnifiedVisibleProjectStart(to.start);
    scale.setStartDate(to.start);
  }
  if (to.end < from.end) moveEnd();
}

}  // namespace app
