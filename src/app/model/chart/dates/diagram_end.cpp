/*
 * Moves the end of the time scale so that the diagram reaches a wanted place to the right. The
 * measuring methods find how far bars, labels and boxes go in world units; moveTo() and
 * fillPages() turn such a place into an end date by means of xOfDate() and dateAtX(). If the end
 * does not follow the nodes, measuring gives the present edge or no labels, and fillPages() does
 * nothing. place_ remembers the last result, so that a repeated move returns early.
 */
#include "app/model/chart/dates/diagram_end.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <ranges>

#include "app/appearance/boxes/box_handler.h"
#include "app/histograms/histogram.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_dates.h"
#include "app/model/chart/dates/time_range.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/raster/chart_areas.h"
#include "app/model/document/project.h"
#include "app/scales/grids/date_line.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/client.h"
#include "app/settings/project_data.h"
#include "wrapper/chart.h"
#include "wrapper/nodes.h"
#include "wrapper/places.h"

namespace app {
namespace {

WorldArea areaOfDiagram(const RyBarChart& chart) {
  return chart.areas().getWorldArea(RyBarChartComponent::Diagram).value_or(WorldArea());
}

// They reach as far as the diagram does.
bool showsSetCurves(const RyBarChart& chart) {
  const auto isSet = [](const RyCurve& curve) {
    return curve.isVisible() && !curve.getPoints().empty();
  };
  RyHistogramHandler* const histograms = chart.getHistogramHandler();
  return histograms && std::ranges::any_of(*histograms, [&](RyHistogram& histogram) {
           return histogram.isVisible() && std::ranges::any_of(histogram.getCurveHandler(), isSet);
         });
}

}  // namespace

// The point is put in the middle of the diagram first, then only its seconds are replaced. Dates
// outside the scale are clamped to it: with a scale from 1000 to 5000, a date of 7000 is measured
// as 5000. If the engine gives no coordinates, the left edge is returned.
int32_t xOfDate(RyBarChart& chart, uint32_t date) {
  const RyTimeScaleHandler& scale = chart.getTimeScaleHandler();
  const WorldArea area = areaOfDiagram(chart);
  GfPointPosition point(chart.getGfChart());
  point.setViaWorldCoordinates({std::midpoint(area.topLeft.x, area.bottomRight.x), area.topLeft.y});
  point.set(PositionAttr::seconds,
            static_cast<uint32_t>(
                std::max(scale.getScaleStart(), std::min<int64_t>(date, scale.getScaleEnd()))));
  return point.getWorldCoordinates().value_or(area.topLeft).x;
}

// Undoes xOfDate(). From the right edge on it searches by halving, which needs places that don't
// fall as dates grow: it takes the first date whose place reaches x, or the end of the scale if
// none does. iota() can't count backwards, hence the max().
uint32_t dateAtX(RyBarChart& chart, int32_t x) {
  const RyTimeScaleHandler& scale = chart.getTimeScaleHandler();
  const WorldArea area = areaOfDiagram(chart);
  const auto start = static_cast<uint32_t>(scale.getScaleStart());
  const auto end = static_cast<uint32_t>(scale.getScaleEnd());
  if (x <= area.topLeft.x) return start;
  // While the layout waits, the diagram may still be shorter than its new scale.
  if (x >= area.bottomRight.x)
    return *std::ranges::partition_point(std::views::iota(start, std::max(start, end)),
                                         [&](uint32_t date) { return xOfDate(chart, date) < x; });
  GfPointPosition point(chart.getGfChart());
  point.setViaWorldCoordinates({x, area.topLeft.y});
  return point.get(PositionAttr::seconds);
}

bool DiagramEnd::followsNodes() const {
  return chart_.getProject().getProjectData().getAutoProjectEndFlag();
}

int32_t DiagramEnd::getPresentEnd() const { return areaOfDiagram(chart_).bottomRight.x; }

// With its labels.
int32_t DiagramEnd::rightEndOf(const GfNode& node) const {
  return node.getCoord(chart_.getGfChart(), BoxMeasure::bottomRight).value_or(Point()).x;
}

int32_t DiagramEnd::getEndOfContents() const {
  if (!followsNodes()) return getPresentEnd();
  const QuietErrors mayBeHidden(chart_.getClient());
  const RyObjectContainerHandler& boxes = chart_.getProject().getObjectContainerHandler();
  // Starts at the end of the project, so that bars and boxes can only push it further right.
  int32_t end = xOfDate(chart_, chart_.getProject().getProjectData().getUnifiedVisibleProjectEnd());
  for (const DatedNode& bar : chart_.timeRange().lastBars().get())
    end = std::max(end, rightEndOf(*bar.node));
  return std::max(end, boxes.getRightEnd(BoxesThatCount::anchored).value_or(end));
}

int32_t DiagramEnd::getWidth() const { return areaOfDiagram(chart_).width(); }

// Labels in an output

DiagramEnd::LabelEnds DiagramEnd::measureLabels() const {
  LabelEnds ends;
  if (!followsNodes()) return ends;
  const QuietErrors mayBeHidden(chart_.getClient());
  for (const auto& [node, dates] : chart_.dates().getDatedNodes(chart_.nodes().getNodesInChart())) {
    const int32_t right = rightEndOf(*node);
    // The first node of a date makes the entry, later ones can only raise it: labels that reach
    // 500 and 620 for one date leave 620.
    int32_t& farthest = ends.try_emplace(dates.end, right).first->second;
    farthest = std::max(farthest, right);
  }
  return ends;
}

int32_t DiagramEnd::getEndOfAll(const LabelEnds& labels) const {
  return followsNodes() ? std::max(getEndOfContents(), getEndOfObjects(labels)) : getPresentEnd();
}

int32_t DiagramEnd::getEndOfObjects(const LabelEnds& labels) const {
  const QuietErrors mayBeHidden(chart_.getClient());
  const RyObjectContainerHandler& boxes = chart_.getProject().getObjectContainerHandler();
  int32_t end = boxes.getRightEnd(BoxesThatCount::all).value_or(areaOfDiagram(chart_).topLeft.x);
  for (const auto& [date, right] : labels) end = std::max(end, right);
  return end;
}

int32_t DiagramEnd::getEndOfLabels(const LabelEnds& labels, int32_t widthOnPage, int pages) const {
  const WorldArea diagram = areaOfDiagram(chart_);
  if (!followsNodes()) return diagram.bottomRight.x;
  const QuietErrors mayBeHidden(chart_.getClient());
  int32_t end = diagram.topLeft.x;
  // Only time is squeezed. With the left edge at 0, a width of 1000, a bar that ends at 1800 and a
  // label of 200, the diagram has to be 1800 times 1000 by 800, or 2250 wide: squeezed to 1000,
  // the bar ends at 800 and leaves the 200. The cap on the label keeps the divisor above zero.
  const double width = double(pages) * widthOnPage;
  for (const auto& [date, right] : labels) {
    const double x = xOfDate(chart_, date);
    // The bars keep a quarter of the width, whatever the labels want.
    const double label = std::min(right - x, width * 3 / 4);
    if (label <= 0) continue;
    const double left = diagram.topLeft.x;
    end = std::max(end, static_cast<int32_t>(left + (x - left) * width / (width - label)));
  }
  return end;
}

// What moves with the scale shows whether the place is still the same.
bool DiagramEnd::moveTo(int32_t x) {
  RyTimeScaleHandler& scale = chart_.getTimeScaleHandler();
  const uint32_t projectEnd = chart_.getProject().getProjectData().getUnifiedVisibleProjectEnd();
  // Holds what was reached as well as what was wanted, so a scale or diagram that changed in
  // between counts as a different place.
  const auto place = [&] {
    return Place{x, getPresentEnd(), static_cast<uint32_t>(scale.getScaleEnd()), projectEnd,
                 followsNodes()};
  };
  const Place before = place();
  if (before == place_) return false;
  const QuietErrors quiet(chart_.getClient());
  // Otherwise the scale goes back to the end of the project, so a move can also make the diagram
  // shorter.
  if (followsNodes() && xOfDate(chart_, projectEnd) < x) {
    prolongTo(x);
  } else {
    scale.setEndDate(projectEnd);
  }
  place_ = place();
  return place_ != before;
}

void DiagramEnd::fillPages(const LabelEnds& labels, int32_t widthOnPage, int pages) {
  if (!followsNodes() || pages < 2 || widthOnPage < 1) return;
  int32_t end = showsSetCurves(chart_) ? getPresentEnd() : getEndOfObjects(labels);
  RyTimeScaleHandler& scale = chart_.getTimeScaleHandler();
  for (const RyDateLine& line : chart_.getDateLineHandler()) {
    const uint32_t date = line.getShownDate();
    if (line.isVisible() && date <= scale.getScaleEnd()) end = std::max(end, xOfDate(chart_, date));
  }
  const int32_t start = areaOfDiagram(chart_).topLeft.x;
  // Contents 2300 wide on pages of 1000 take 3 pages, and the diagram then ends 3000 behind its
  // start. Without contents one page remains.
  const double needed = std::max(std::ceil(double(end - start) / widthOnPage), 1.0);
  const int32_t endOfLast = start + static_cast<int32_t>(needed) * widthOnPage;
  if (endOfLast > getPresentEnd()) prolongTo(endOfLast);
  scale.setEndDate(dateAtX(chart_, endOfLast));
  // The remembered place no longer fits, so the next moveTo() sets the end again instead of
  // returning early.
  place_ = {};
}

// Hidden times and further sections leave only a guess of how long that is. Once the diagram
// reaches beyond that place, the date there is the end, however it got there.
void DiagramEnd::prolongTo(int32_t x) {
  RyTimeScaleHandler& scale = chart_.getTimeScaleHandler();
  // Each round measures anew and doubles its factor. With 864 seconds per unit and 98 units
  // missing, the first one adds 100 times 864, or 86400 seconds, and one more. After eight rounds
  // it makes do with what it has reached.
  for (int attempt = 0; attempt < 8; ++attempt) {
    const WorldArea area = areaOfDiagram(chart_);
    if (area.bottomRight.x > x) break;
    const double secondsPerUnit =
        double(scale.getScaleEnd() - scale.getScaleStart()) / std::max(area.width(), 1);
    const double more = (double(x) - area.bottomRight.x + 2) * secondsPerUnit * (1 << attempt);
    // Reckoned in double, so that the sum can't wrap around before it is clamped.
    scale.setEndDate(
        static_cast<uint32_t>(std::clamp<double>(scale.getScaleEnd() + more + 1, 0, kLatestDate)));
  }
  scale.setEndDate(dateAtX(chart_, x) + 1);
}

}  // namespace app
