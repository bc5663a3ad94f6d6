#include "app/model/chart/dates/time_range.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "app/data/record.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/diagram_end.h"
#include "app/model/chart/dates/node_dates.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/raster/chart_histograms.h"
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
#include "wrapper/places.h"
#include "wrapper/scales.h"

namespace app {

uint32_t roundToStep(uint32_t date, int64_t step, Rounding rounding) {
  if (date == 0 || step < 1 || rounding == Rounding::none) return date;
  const int64_t rounded = (date + (rounding == Rounding::nearest ? step / 2 : 0)) / step * step;
  return static_cast<uint32_t>(rounded > std::numeric_limits<uint32_t>::max() ? rounded - step
                                                                              : rounded);
}

bool TimeRange::optimizeTimeScaleStartEnd(int margin, std::optional<TimeUnit> unit,
                                          RangeEnds ends) {
  chart_.diagramEnd().lastBars().clear();
  firstBars_.clear();
  startOfLabels_ = 0;
  return fitTo(meetNodes(chart_.nodes().getNodesInChart()), margin, unit, ends);
}

std::vector<DatedNode> TimeRange::meetNodes(std::span<GfNode* const> nodes) {
  std::vector<DatedNode> dated = chart_.dates().getDatedNodes(nodes);
  chart_.diagramEnd().lastBars().add(dated);
  firstBars_.add(dated);
  return dated;
}

std::optional<RangeEnds> TimeRange::automaticEnds() const {
  const RyProjectData& data = chart_.getProject().getProjectData();
  const RangeEnds ends{.start = data.getAutoProjectStartFlag(),
                       .end = data.getAutoProjectEndFlag()};
  const bool follows = chart_.getParameterData().getFlag(ParameterFlag::optimizeTimeScaleStartEnd);
  return follows && (ends.start || ends.end) ? std::optional(ends) : std::nullopt;
}

void TimeRange::fitAutomaticEnds() {
  std::optional<RangeEnds> ends = automaticEnds();
  if (!ends) return;
  if (chart_.updates().defer(Update::timeRange)) return firstBars_.distrust();
  if (chart_.nodes().getAllNodes().empty()) hasMetDates_ = false;
  ends->force = !hasMetDates_ || !chart_.nodes().isFiltered();
  optimizeTimeScaleStartEnd(chart_.getParameterData().getTimeScaleMargin(), {}, *ends);
}

void TimeRange::fitAutomaticEndsTo(std::span<RyLogicNode* const> newNodes) {
  std::optional<RangeEnds> ends = automaticEnds();
  if (!ends) return;
  std::vector<GfNode*> nodes(newNodes.begin(), newNodes.end());
  OuterBars& lastBars = chart_.diagramEnd().lastBars();
  for (OuterBars* const outer : {&firstBars_, &lastBars}) {
    outer->removeThose([&](const GfNode& node) { return !chart_.nodes().contains(node); });
    for (const DatedNode& bar : outer->get())
      if (std::ranges::find(nodes, bar.node) == nodes.end()) nodes.push_back(bar.node);
  }
  const std::vector<DatedNode> dated = meetNodes(nodes);
  if (!firstBars_.areOutermost() || !lastBars.areOutermost()) return fitAutomaticEnds();
  startOfLabels_ = 0;
  ends->force = !hasMetDates_ || !chart_.nodes().isFiltered();
  fitTo(dated, chart_.getParameterData().getTimeScaleMargin(), {}, *ends);
}

void TimeRange::widenAutomaticEnds(std::span<RyNode* const> records) {
  const std::optional<RangeEnds> ends = automaticEnds();
  if (!ends || !hasMetDates_) return fitAutomaticEnds();
  std::vector<GfNode*> nodes;
  for (const RyNode* const record : records) {
    RyLogicNode* const node = record->getLogicNode();
    if (node && chart_.nodes().contains(*node)) nodes.push_back(node);
  }
  fitTo(meetNodes(nodes), chart_.getParameterData().getTimeScaleMargin(), {}, *ends);
}

void TimeRange::letGoOfDates(std::optional<DateSpan> dates) {
  const RyProjectData& data = chart_.getProject().getProjectData();
  if (!dates ||
      !RyTool::extendByTimeUnits(chart_.getClient(), dates->start, dates->end, data.getTimeUnit(),
                                 chart_.getParameterData().getTimeScaleMargin())) {
    return;
  }
  if (dates->start <= data.getUnifiedVisibleProjectStart() ||
      dates->end >= data.getUnifiedVisibleProjectEnd()) {
    if (chart_.isGrouped()) return fitAutomaticEnds();  // parents may have followed
    if (!chart_.updates().defer(Update::timeRange)) fitAutomaticEndsTo({});
  }
}

void TimeRange::followLabels() {
  const std::optional<RangeEnds> ends = automaticEnds();
  if (!ends || !ends->start) return;
  const int32_t left = getLeftEndOfFirstBars();
  if (std::exchange(leftEnd_, left) == left || getStartOfLabels() == startOfLabels_) return;
  fitAutomaticEnds();
  leftEnd_ = getLeftEndOfFirstBars();
}

// With their labels.
int32_t TimeRange::getLeftEndOfFirstBars() const {
  const QuietErrors mayBeHidden(chart_.getClient());
  int32_t left = INT32_MAX;
  for (const DatedNode& bar : firstBars_.get()) {
    const auto corner = bar.node->getCoord(chart_.getGfChart(), BoxMeasure::topLeft);
    if (corner) left = std::min(left, corner->x);
  }
  return left;
}

void TimeRange::letGoOfFormerDates(const GfNode& node, std::optional<DateSpan> former) {
  if (former != chart_.dates().getNodeStartEnd(node)) letGoOfDates(former);
}

bool TimeRange::fitTo(std::span<const DatedNode> nodes, int margin, std::optional<TimeUnit> unit,
                      RangeEnds ends) {
  std::optional<DateSpan> range = rangeOf(nodes);
  hasMetDates_ |= range.has_value();
  const TimeUnit marginUnit = unit.value_or(chart_.getProject().getProjectData().getTimeUnit());
  if (!range || !RyTool::extendByTimeUnits(chart_.getClient(), range->start, range->end, marginUnit,
                                           margin)) {
    return false;
  }
  const auto move = [&] {
    // Labels are measured of bars that lie on the scale.
    const uint32_t shown = chart_.getProject().getProjectData().getUnifiedVisibleProjectStart();
    const bool hasMoved = ends.start && range->start < shown && performStartEndUpdate(*range, ends);
    if (const uint32_t labels = ends.start ? getStartOfLabels() : 0; labels != 0) {
      range->start =
          std::min(range->start, roundDateToTimeStep(labels, Rounding::down, RoundTo::unit));
      // A range that only grows keeps the room for earlier ones: see followLabels.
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
  const QuietErrors mayBeHidden(chart_.getClient());
  double earliest = 0;
  for (const auto& [node, dates] : firstBars_.get()) {
    const int32_t reach = getReachBefore(*node, dates);
    const double start = dates.start - reach * (kYear / widthOfYear);
    if (reach > 0 && start > 0 && (earliest == 0 || start < earliest)) earliest = start;
  }
  return static_cast<uint32_t>(earliest);
}

// How far the labels of a bar reach before its start; 0 for one that isn't on the scale.
int32_t TimeRange::getReachBefore(const GfNode& node, DateSpan dates) const {
  const GfChart& chart = chart_.getGfChart();
  const auto atStart = dates.start == dates.end ? BoxMeasure::center : BoxMeasure::topLeft;
  std::optional<int32_t> start;
  for (const GfLayer* const layer : chart_.layers().getLayersOf(node)) {
    const std::optional<Point> corner = node.getCoord(chart, atStart, layer);
    if (corner && *corner != Point{}) start = std::min(start.value_or(corner->x), corner->x);
  }
  const std::optional<Point> all = node.getCoord(chart, BoxMeasure::topLeft);
  return start && all ? *start - all->x : 0;
}

bool TimeRange::performStartEndUpdate(DateSpan range, RangeEnds ends) {
  if ((ends.start && range.start == 0) || (ends.end && range.end == 0)) return false;
  if (ends.start && ends.end && range.start >= range.end) return false;
  const auto movedFrom = [&](DateSpan present) {
    if (ends.start && (ends.force || range.start < present.start)) present.start = range.start;
    if (ends.end && (ends.force || range.end > present.end)) present.end = range.end;
    return present;
  };
  RyProjectData& data = chart_.getProject().getProjectData();
  const DateSpan before{data.getUnifiedVisibleProjectStart(), data.getUnifiedVisibleProjectEnd()};
  const DateSpan visible = movedFrom(before);
  DateSpan project = movedFrom({data.getUnifiedProjectStart(), data.getUnifiedProjectEnd()});
  if (visible.start >= visible.end || project.start >= project.end) return false;

  data.setUnifiedProjectStart(project.start);
  data.setUnifiedProjectEnd(project.end);
  if (visible == before) return false;
  chart_.updates().whileSuspended([&] {
    moveScale(before, visible);
    chart_.histograms().updateAllHistogramCurves();       // they end with the scale
    chart_.getGroupHandler().updateAllOptimizedGroups();  // what lies outside takes no room
  });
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

DateSpan TimeRange::getProjectRange() const {
  constexpr int kMarginUnits = 3;
  if (const auto range = rangeOf(chart_.dates().getDatedNodes(chart_.nodes().getNodesInChart()))) {
    const TimeUnit unit = chart_.getProject().getProjectData().getTimeUnit();
    return {RyTool::addTimeUnits(range->start, unit, -kMarginUnits),
            RyTool::addTimeUnits(range->end, unit, kMarginUnits)};
  }
  const RyClient& client = chart_.getClient();
  const uint32_t now =
      RyTool::dateStringToULong(client, kToday, kDefaultDateFormat, RyTool::Seconds::withoutDST);
  const uint32_t today = roundToStep(now, RyTool::secondsOf(TimeUnit::day), Rounding::down);
  return {RyTool::convertToDateSeconds(client, today),
          RyTool::convertToDateSeconds(client, RyTool::addTimeUnits(today, TimeUnit::day, 7))};
}

// Steps are counted as the clocks show time, where every day is equally long.
uint32_t TimeRange::roundDateToTimeStep(uint32_t date, Rounding rounding, RoundTo to) const {
  const RyProjectData& data = chart_.getProject().getProjectData();
  const int64_t step =
      to == RoundTo::step ? data.getTimeStepInSeconds() : RyTool::secondsOf(data.getTimeStepUnit());
  const RyClient& client = chart_.getClient();
  return RyTool::convertToDateSeconds(
      client, roundToStep(RyTool::convertFromDateSeconds(client, date), step, rounding));
}

std::optional<uint32_t> TimeRange::roundDateToTimeStep(const GfPosition& position,
                                                       Rounding rounding, RoundTo to) const {
  const QuietErrors mayBeOutside(chart_.getClient());
  const std::optional<uint32_t> date = position.tryGet(PositionAttr::seconds);
  return date ? std::optional(roundDateToTimeStep(*date, rounding, to)) : std::nullopt;
}

Text TimeRange::getDateText(const GfPosition& position, bool asEnd) const {
  uint32_t date = roundDateToTimeStep(position, Rounding::nearest, RoundTo::unit).value_or(0);
  if (asEnd)
    date = RyTool::addTimeUnits(date, chart_.getProject().getProjectData().getTimeStepUnit(), -1);
  const Text format = chart_.getGlobalDataHolder().getSettingsData().getDateOutputFormat();
  const Text text = RyTool::dateULongToShownString(chart_.getClient(), date, format);
  return text.empty() ? u" " : text;
}

}  // namespace app
