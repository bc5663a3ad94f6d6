/*
 * Moves the end of the time scale out while an object lives, and sets it to the visible project
 * end on destruction. The constructors prolong only where the project end is automatic, and differ
 * in the x that the diagram has to reach.
 */
#include "app/model/chart/dates/prolonged_scale.h"

#include <algorithm>
#include <exception>
#include <new>

#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/raster/chart_areas.h"
#include "app/model/document/project.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/client.h"
#include "app/settings/project_data.h"
#include "wrapper/chart.h"
#include "wrapper/nodes.h"

namespace app {
namespace {

constexpr uint32_t kLastSecond = 0xFFD02F00;  // of the engine's time base

// Bars without a corner are passed over; without any other the answer is 0.
int32_t getRightEndOfBars(RyBarChart& chart) {
  const QuietErrors mayBeHidden(chart.getClient());
  int32_t end = 0;
  for (const GfNode* const node : chart.nodes().getNodesInChart()) {
    const auto corner = node->getCoord(chart.getGfChart(), BoxMeasure::bottomRight);
    if (corner) end = std::max(end, corner->x);
  }
  return end;
}

}  // namespace

ProlongedScale::ProlongedScale(RyBarChart& chart, int32_t x) : chart_(chart) {
  if (followsNodes()) prolongTo(x);
}

ProlongedScale::ProlongedScale(RyBarChart& chart) : chart_(chart) {
  if (followsNodes()) prolongTo(getRightEndOfBars(chart));
}

ProlongedScale::~ProlongedScale() noexcept(false) {
  try {
    chart_.getTimeScaleHandler().setEndDate(
        chart_.getProject().getProjectData().getUnifiedVisibleProjectEnd());
  } catch (const std::bad_alloc&) {
    // Throwing while another exception unwinds the stack would end the program.
    if (std::uncaught_exceptions() == 0) throw;  // else it is failing already
  }
}

bool ProlongedScale::followsNodes() const {
  return chart_.getProject().getProjectData().getAutoProjectEndFlag();
}

// Hidden times and further sections leave only a guess of how long that is.
void ProlongedScale::prolongTo(int32_t x) {
  RyTimeScaleHandler& scale = chart_.getTimeScaleHandler();
  const QuietErrors quiet(chart_.getClient());
  for (int attempt = 0; attempt < 8; ++attempt) {
    const auto area = chart_.areas().getWorldArea(RyBarChartComponent::Diagram);
    if (!area || area->bottomRight.x >= x) return;
    const double secondsPerUnit =
        double(scale.getScaleEnd() - scale.getScaleStart()) / std::max(area->width(), 1);
    // With 100 seconds per unit and 49 units missing, the first attempt adds 5,000 seconds. Each
    // further one measures anew and doubles the factor; after eight it gives up.
    const double more = (x - area->bottomRight.x + 1.0) * secondsPerUnit * (1 << attempt);
    // Added up as a double, so that the sum can't wrap round before it is capped.
    scale.setEndDate(
        static_cast<uint32_t>(std::min<double>(scale.getScaleEnd() + more + 1, kLastSecond)));
  }
}

}  // namespace app
