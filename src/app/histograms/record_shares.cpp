#include "app/histograms/record_shares.h"

#include <algorithm>

#include "app/appearance/layers/layer_handler.h"
#include "app/calendars/calendar.h"
#include "app/data/record_transfer.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/histograms/curve.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/applicability.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/settings/parameters.h"
#include "wrapper/grids.h"

namespace app {

RecordShares::RecordShares(RyBarChart& chart, RyCurve& curve, VisibleTime visible)
    : chart_(chart),
      curve_(curve),
      visible_(visible),
      byDates_(curve.isDetermined(Determination::dates)),
      startField_(curve.getFirstDateDCEntry()),
      endField_(curve.getSecondDateDCEntry()),
      valueField_(curve.getValencyFieldID()) {
  RyLayerBase* const layer = byDates_ ? nullptr : chart.getLayerHandler().findReferredBy(curve);
  if (!layer || !layer->isVisible() || !layer->getGfObject()) return;
  if (layer->getName() != chart.getParameterData().getOverlapLayerName()) layer_ = layer;
  // A summary bar would count its members twice.
  skipsGroups_ =
      chart.getGroupingState() == RyBarGroupingState::grouping &&
      chart.getGroupHandler().hasLevelWithYesNoValue(RyBarGroupLevelInfo::kSummaryBars, true);
}

bool RecordShares::findDates(const GfNode& node, RecordShare& share) const {
  const uint32_t start = node.readSecondsEntry(startField_).value_or(0);
  const uint32_t end = node.readSecondsEntry(endField_).value_or(0);
  share.start = std::max(start, visible_.start);
  share.end = std::min(end, visible_.end);
  return start != 0 && end != 0 && start <= visible_.end && end >= visible_.start;
}

bool RecordShares::hasBarOfLayer(const GfNode& node) const {
  const auto* const logicNode = skipsGroups_ ? dynamic_cast<const RyLogicNode*>(&node) : nullptr;
  if (logicNode && logicNode->getHeadedGroup()) return false;
  return layer_ && isAttributeApplicable(chart_, *layer_, node, true);
}

std::optional<RecordShare> RecordShares::find(const GfNode& node) const {
  RecordShare share{.layer = layer_};
  const bool hasTime = byDates_ ? findDates(node, share) : hasBarOfLayer(node);
  if (!hasTime || !isAttributeApplicable(chart_, curve_, node, true)) return std::nullopt;
  if (valueField_ >= 0) share.value = readNumber(node, valueField_).value_or(0);
  return share;
}

void RecordShares::addToCurve(const GfNode& node, const RecordShare& share) const {
  GfCurve& curve = *curve_.getGfCurve();
  if (share.layer) {
    const bool isInterrupted =
        share.layer->getNonWorkIntervalShape() != NonWorkShape::uninterrupted;
    curve.addNodeBlock(
        node, *share.layer->getGfObject(),
        isInterrupted ? GfCurve::NodeCalendar::observed : GfCurve::NodeCalendar::ignored,
        share.value);
  } else {
    const RyCalendar* const calendar =
        chart_.getProject().nodeCalendars().getEffectiveCalendar(&node);
    curve.addBlock(share.start, share.end, calendar ? calendar->getGfCalendar() : nullptr,
                   share.value);
  }
}

}  // namespace app
