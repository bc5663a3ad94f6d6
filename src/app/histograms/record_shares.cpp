/*
 * Works out what a record adds to a curve: a time and a value. The constructor settles whether
 * time comes from two date fields or from the bar of a layer, and looks up the filters and fields.
 * For each record, find then applies the curve's filter, asks one of the two time methods and
 * reads the value. A time that starts at 0 means no share throughout.
 */
#include "app/histograms/record_shares.h"

#include <algorithm>

#include "app/appearance/layers/layer_handler.h"
#include "app/calendars/calendar.h"
#include "app/data/record_transfer.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/histograms/curve.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/settings/parameters.h"
#include "wrapper/grids.h"

namespace app {

std::span<const NodesToCount::Entry> NodesToCount::all() {
  // The optional tells "not yet asked" from "no nodes", so an empty chart is asked once too. Later
  // changes to the nodes are not noticed.
  if (!entries_) {
    const std::vector<RyLogicNode*> nodes = chart_.nodes().getNodeCollection();
    entries_.emplace().reserve(nodes.size());
    for (const RyLogicNode* const node : nodes) entries_->push_back({node, *node});
  }
  return *entries_;
}

RecordShares::RecordShares(RyBarChart& chart, RyCurve& curve, VisibleTime visible)
    : chart_(chart),
      filter_(chart, curve.getRefElementName(ElementType::filter)),
      visible_(visible),
      byDates_(curve.isDetermined(Determination::dates)),
      startField_(curve.getFirstDateDCEntry()),
      endField_(curve.getSecondDateDCEntry()),
      valueField_(curve.getValencyFieldID()) {
  RyLayerBase* const layer = byDates_ ? nullptr : chart.getLayerHandler().findReferredBy(curve);
  // Leaving here keeps layer_ null, and then timeByLayer finds no time for any record. The layer
  // for overlaps ends the same way.
  if (!layer || !layer->isVisible() || !layer->getGfObject()) return;
  if (layer->getName() != chart.getParameterData().getOverlapLayerName()) layer_ = layer;
  filterOfLayer_.emplace(chart, layer->getRefElementName(ElementType::filter));
  // A summary bar would count its members twice.
  skipsGroups_ = chart.isGroupedByLevels() && chart.getGroupHandler().hasLevelWithYesNoValue(
                                                  RyBarGroupLevelInfo::kSummaryBars, true);
}

// Within the visible time; a start of 0 is none.
GfNode::Block RecordShares::timeByDates(const GfNode& node) const {
  const uint32_t start = node.readSecondsEntry(startField_).value_or(0);
  const uint32_t end = node.readSecondsEntry(endField_).value_or(0);
  // A field that is empty or unreadable was read as 0 and gives no time. With 100 to 200 visible,
  // a record of 50 to 150 counts from 100 to 150.
  if (start == 0 || end == 0 || start > visible_.end || end < visible_.start) return {};
  return {std::max(start, visible_.start), std::min(end, visible_.end),
          chart_.getProject().nodeCalendars().getEngineCalendar(&node)};
}

GfNode::Block RecordShares::timeByLayer(const GfNode& node, const FilteredObject& fields) const {
  const auto* const logicNode = skipsGroups_ ? dynamic_cast<const RyLogicNode*>(&node) : nullptr;
  const bool isSummary = logicNode && logicNode->getHeadedGroup();
  // The layer is tested first because its filter exists only if a layer was found.
  if (!layer_ || isSummary || !filterOfLayer_->passes(fields, true)) return {};
  GfNode::Block time = node.getBlock(chart_.getGfChart(), *layer_->getGfObject());
  // Without a calendar, non-working time within the bar is not taken out.
  if (layer_->getNonWorkIntervalShape() == NonWorkShape::uninterrupted) time.calendar = nullptr;
  return time;
}

std::optional<RecordShare> RecordShares::find(const GfNode& node,
                                              const FilteredObject& fields) const {
  if (!filter_.passes(fields, true)) return std::nullopt;
  RecordShare share{.time = byDates_ ? timeByDates(node) : timeByLayer(node, fields),
                    .layer = layer_};
  if (share.time.start == 0) return std::nullopt;
  // Without a value field the share keeps its default of 1. With one, a missing number counts as
  // 0, and the share is still returned.
  if (valueField_ >= 0) share.value = readNumber(node, valueField_).value_or(0);
  return share;
}

}  // namespace app
