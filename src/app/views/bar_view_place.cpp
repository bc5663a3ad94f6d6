// Where a view looks, also while its chart changes.
#include <algorithm>
#include <numeric>
#include <utility>

#include "app/filters/filter.h"
#include "app/filters/filter_handler.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/diagram_end.h"
#include "app/model/chart/dates/time_range.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/same_nodes.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/project_data.h"
#include "app/views/bar_view.h"
#include "app/views/histogram_commands.h"
#include "app/views/scrolling.h"

namespace app {
namespace {

// The end of the content never comes further in than to the end of the pane.
int32_t withinLimits(int64_t start, int32_t from, int32_t to, int32_t shown) {
  return static_cast<int32_t>(std::max<int64_t>(from, std::min<int64_t>(start, to - shown)));
}

// In which directions a window shows more or less than before. What isn't shown has any length.
ScrollDirections changesOfLength(const ChartSurvey& before, const ChartSurvey& now) {
  using enum RyBarChartComponent;
  constexpr struct {
    ScrollDirections direction;
    RyBarChartComponent component;
    int32_t (WorldArea::*length)() const;
  } lengths[] = {{ScrollDirections::time, Diagram, &WorldArea::width},
                 {ScrollDirections::time, Histogram, &WorldArea::width},
                 {ScrollDirections::rows, Diagram, &WorldArea::height},
                 {ScrollDirections::values, Histogram, &WorldArea::height},
                 {ScrollDirections::leftTable, List, &WorldArea::width},
                 {ScrollDirections::rightTable, RightList, &WorldArea::width}};
  ScrollDirections changed = ScrollDirections::none;
  for (const auto& [direction, component, length] : lengths) {
    const std::optional<WorldArea>&then = before[component], &area = now[component];
    if (then && area && ((*then).*length)() != ((*area).*length)()) changed |= direction;
  }
  return changed;
}

}  // namespace

void RyBarView::returnTo(ViewPlace place) {
  place_ = std::move(place);
  stale_ = true;
}

void RyBarView::scrollPanes(const ScrollPosition& position, ScrollDirections directions) {
  const Text scale = chart_->getTimeScaleHandler().getCurrScaleName();
  place_.takeOver(
      {.position = position, .chosen = position, .foldedWhenChosen = place_.folded, .scale = scale},
      directions);
  if (std::exchange(stale_, true)) return;
  if (isPlaceKnown()) notePlace();  // while the chart is as it was when somebody chose that place
  noteMiddle();
}

void RyBarView::takeOver(const RyBarView& former, const SameNodes& same) {
  place_ = former.place_.among(same);
  leads_ = {former.leads_.toDates, former.leads_.toRows};
  for (const MarkedObject& object : former.leads_.marked) {
    const auto* const node = std::get_if<const RyLogicNode*>(&object);
    if (!node) leads_.marked.insert(object);
    if (node && same[*node]) leads_.marked.insert(same[*node]);
  }
  painted_ = former.painted_;
  stale_ = true;
}

// Curves begin at the foot of a histogram, and the top of its scale is empty.
int32_t RyBarView::histogramTop(const ScrollPosition& position, int32_t start,
                                int32_t heightInView) const {
  if (position.histogramTop) return *position.histogramTop;
  return std::max(getFootOfHistograms(*chart_).value_or(0) - start - heightInView, 0);
}

// Panes that scroll together cover the same bands and are equally long, so they get the same
// answer.
Point RyBarView::originOf(RyBarChartComponent component, const ScrollPosition& position) const {
  using enum RyBarChartComponent;
  const auto [from, to] = *survey_[component];
  const Point shown = areaShownFrom({}, component).bottomRight;
  int32_t x = from.x;
  if (followsTime(component) && position.leftDate) x = xOfDate(*chart_, position.leftDate);
  const RyTablePosition table = tableOf(component);
  if (table == RyTablePosition::left) x += position.leftTable;
  if (table == RyTablePosition::right) x += position.rightTable;
  if (component == HistogramVerScale) x = to.x;  // its numbers stand beside the histogram
  const RyBarChartComponent leader = verticalLeaderOf(component);
  const int32_t down = leader == Diagram     ? position.top.distance()
                       : leader == Histogram ? histogramTop(position, from.y, shown.y)
                                             : 0;
  return {withinLimits(x, from.x, to.x, shown.x),
          withinLimits(int64_t{from.y} + down, from.y, to.y, shown.y)};
}

// In a run of changes rows come and go, and an empty chart may wait for those that it had.
bool RyBarView::isPlaceKnown() const {
  return !chart_->updates().isSuspended() && !chart_->nodes().isEmpty();
}

// Before anything is laid out.
void RyBarView::followTimeRange() {
  TimeRange& range = chart_->timeRange();
  range.followWhatIsShown();
  const RyBarChartComponent pane = getTimePane();
  if (!isPlaceKnown() || !layout_.panes[pane].isShown()) return;
  const auto getStart = [this] {
    return project_->getProjectData().getUnifiedVisibleProjectStart();
  };
  const auto seenFrom = [&](uint32_t date) {
    const Point corner{xOfDate(*chart_, date), 0};
    return DateSpan{date, dateAtX(*chart_, areaShownFrom(corner, pane).bottomRight.x)};
  };
  const uint32_t left = place_.position.leftDate;
  const bool isAtStart = left == 0 || left == place_.start;
  range.letGoOfEmptyTime(seenFrom(left != 0 ? left : getStart()), isAtStart);
  if (!isAtStart) return;

  const uint32_t start = getStart();
  const bool isOutOfSight = place_.start >= seenFrom(start).end;
  const bool stays = isOutOfSight && (left != 0 || range.hasOnlyWidened());
  if (!stays) place_.start = start;
  const uint32_t now = stays ? place_.start : 0;
  if (place_.chosen.leftDate == left) place_.chosen.leftDate = now;
  place_.position.leftDate = now;
}

void RyBarView::followChart() {
  using enum ScrollDirections;
  ViewPlace& place = place_;
  const ChartSurvey window = getWindow();
  ScrollDirections changed = changesOfLength(std::exchange(place.window, window), window);
  ViewPlace::RowChoice rowsNow = getRowChoice();
  const bool choosesOthers = rowsNow != place.rows;
  if (choosesOthers) {
    changed |= time | rows;
    const bool isSearchNew = place.rows == ViewPlace::RowChoice();
    if (isSearchNew && place.folded > place.foldedWhenChosen)
      place.beforeSearch = place.position.top;
  }
  place.rows = std::move(rowsNow);
  if (followScale()) changed |= time;

  const RyLogicNode* const toggled = place.position.top.findToggledGroup(*chart_);
  for (PlaceInRows* const top : {&place.position.top, &place.chosen.top}) top->followRows(*chart_);
  if (returnsByUnfolding(toggled)) changed |= time | rows;
  if (place.chosen.top.isFirstRowHidden(*chart_)) {
    place.notReached |= rows;
    changed &= ~rows;
  }
  place.position.takeOver(place.chosen, place.notReached & changed);
  if (place.beforeSearch) followSearch(choosesOthers);
}

// One among folded groups leads back to what was in view of these.
void RyBarView::followSearch(bool choosesOthers) {
  PlaceInRows& before = *place_.beforeSearch;
  before.followRows(*chart_);
  const bool areFolded = place_.folded > place_.foldedWhenChosen;
  if (choosesOthers && areFolded && !before.isFirstRowHidden(*chart_)) place_.position.top = before;
  if (place_.rows == ViewPlace::RowChoice()) place_.beforeSearch.reset();
}

// Whoever folds or unfolds a single group goes on seeing it.
bool RyBarView::returnsByUnfolding(const RyLogicNode* toggled) {
  const RyBarGroup* const groups = chart_->getGroupHandler().getRoot();
  const int folded = groups ? groups->entries().totals().folded : 0;
  const int before = std::exchange(place_.folded, folded);
  if (folded >= before || folded > place_.foldedWhenChosen) return false;
  const bool areSeveral = before - folded > 1;
  return areSeveral || !toggled ||
         withinReach(place_.chosen).top.shows(*chart_, *toggled, heightOfDiagram());
}

// Whether the time scale is another one.
bool RyBarView::followScale() {
  const Text scale = chart_->getTimeScaleHandler().getCurrScaleName();
  const Text former = std::exchange(place_.scale, scale);
  if (scale == former) return false;
  // What nobody has seen yet needs no middle: the first picture begins where it would anyway.
  if (!place_.middle) return true;
  place_.leftDates[former] = place_.chosen.leftDate;
  const auto known = place_.leftDates.find(scale);
  if (known != place_.leftDates.end()) {
    place_.chosen.leftDate = known->second;
  } else if (const RyBarChartComponent pane = getTimePane(); layout_.panes[pane].isShown()) {
    const int32_t width = areaShownFrom({}, pane).width();
    const int32_t left = xOfDate(*chart_, *place_.middle) - (width + 1) / 2;
    place_.chosen.leftDate = left <= survey_[pane]->topLeft.x ? 0 : dateWithinUnit(*chart_, left);
  }
  place_.notReached |= ScrollDirections::time;
  return true;
}

ViewPlace::RowChoice RyBarView::getRowChoice() const {
  const NodeCollections& nodes = chart_->nodes();
  const RyFilter* const filter = project_->getFilterHandler().find(nodes.getDataFilterName());
  return {.filter = nodes.getDataFilterName(),
          .condition = filter ? filter->getCondition() : Text(),
          .manual = nodes.getManualSelectionFlag()};
}

// So much of each component as its pane has room for.
ChartSurvey RyBarView::getWindow() const {
  ChartSurvey window{};
  for (const RyBarChartComponent component : kComponents) {
    if (layout_.panes[component].isShown()) window[component] = areaShownFrom({}, component);
  }
  return window;
}

// A place that has come within reach, without the view having gone there, is forgotten, unless it
// waits for groups to be unfolded.
void RyBarView::notePlace() {
  const bool wasNotReached = has(place_.notReached, ScrollDirections::rows);
  const bool isHidden = wasNotReached && place_.chosen.top.isFirstRowHidden(*chart_);
  const bool waits = isHidden || (wasNotReached && place_.folded > place_.foldedWhenChosen);
  place_.notReached = place_.chosen.differencesFrom(withinReach(place_.chosen));
  if (waits) place_.notReached |= ScrollDirections::rows;
  place_.position = withinReach(place_.position);
  place_.chosen.takeOver(place_.position, ~place_.notReached);
  if (!layout_.panes[RyBarChartComponent::Diagram].isShown()) return;
  const int32_t height = heightOfDiagram();
  const bool isReached = !has(place_.notReached, ScrollDirections::rows);
  // At the top it stays, and only needs to know its rows to return from there.
  if (!isReached || place_.position.top.distance() > 0)
    place_.position.top.noteRows(*chart_, height);
  if (isReached) {
    place_.chosen.top = place_.position.top;
    place_.foldedWhenChosen = place_.folded;
  } else if (!isHidden) {
    place_.chosen.top.noteRows(*chart_, height);
  }
}

int32_t RyBarView::heightOfDiagram() const {
  return areaShownFrom({}, RyBarChartComponent::Diagram).height();
}

void RyBarView::noteMiddle() {
  const RyBarChartComponent pane = getTimePane();
  const bool hasSeen = painted_ && !chart_->nodes().isEmpty() && layout_.panes[pane].isShown();
  if (!hasSeen || !place_.leftDates.empty()) return;
  const WorldArea shown = areaShownFrom(originOf(pane), pane);
  // A short time scale ends before its pane does.
  const int32_t end = std::min(shown.bottomRight.x, survey_[pane]->bottomRight.x);
  place_.middle = dateAtX(*chart_, std::midpoint(end, shown.topLeft.x));
}

// How far the view can go there.
ScrollPosition RyBarView::withinReach(ScrollPosition position) const {
  using enum RyBarChartComponent;
  const auto isShown = [&](RyBarChartComponent pane) { return layout_.panes[pane].isShown(); };
  const auto scrolledIn = [&](RyBarChartComponent pane) {
    const Point origin = originOf(pane, position), start = survey_[pane]->topLeft;
    return Point{origin.x - start.x, origin.y - start.y};
  };
  const RyBarChartComponent time = getTimePane();
  if (position.leftDate != 0 && position.leftDate != place_.start && isShown(time)) {
    const int32_t left = originOf(time, position).x;
    const bool isAtStart = left == survey_[time]->topLeft.x;
    if (isAtStart || left != xOfDate(*chart_, position.leftDate))
      position.leftDate = dateWithinUnit(*chart_, left);
  }
  if (isShown(List)) position.leftTable = scrolledIn(List).x;
  if (isShown(RightList)) position.rightTable = scrolledIn(RightList).x;
  if (isShown(Histogram) && position.histogramTop) position.histogramTop = scrolledIn(Histogram).y;
  if (isShown(Diagram)) position.top = scrolledIn(Diagram).y;
  return position;
}

}  // namespace app
