/*
 * Ties a link of the engine to its record and to its counterpart in the scheduler. Written entries
 * are passed on to the relationships of the record's table, if it has any. The counterpart is made
 * on demand and given up when an end lacks one or the ends are set anew.
 */
#include "app/model/links/link.h"

#include <algorithm>

#include "app/data/data_table.h"
#include "app/data/record.h"
#include "app/data/relationships.h"
#include "app/grouping/rows/logic_node.h"
#include "foundation/core/kind_cast.h"
#include "wrapper/scheduling.h"

namespace app {

RyLink::RyLink(GfProject& project, RyNode& record, int secondIndex)
    : GfLink(project), record_(record) {
  setContextYcDCIndex(record.getYcDCIndex());
  setSecondYcDCIndex(secondIndex);
}

RyLink::~RyLink() = default;

RyLogicNode* RyLink::getPredecessor() const {
  return foundation::kindCast<RyLogicNode>(get(LinkAttr::predecessor));
}

RyLogicNode* RyLink::getSuccessor() const {
  return foundation::kindCast<RyLogicNode>(get(LinkAttr::successor));
}

void RyLink::setEnds(RyLogicNode& predecessor, RyLogicNode& successor) {
  // The counterpart still joins the former ends, so it is dropped; provideGfgsLink makes another
  // when asked.
  if (GfLink::setEnds(predecessor, successor)) deleteGfgsLink();
}

void RyLink::entryWritten(int32_t entry) {
  if (Relationships* const relationships = record_.getDataTable().getRelationships())
    relationships->followEntry(*this, entry);
}

void RyLink::setVisibleFlag(Condition condition, const GfChart& chart, bool met) {
  const auto isVisible = [this] { return std::ranges::count(unmet_, true) == 0; };
  const bool wasVisible = isVisible();
  // Meeting one condition doesn't show the link while the other is unmet: hidden by both, it needs
  // two calls to reappear.
  unmet_.at(static_cast<std::size_t>(condition)) = !met;
  const bool visible = isVisible();
  if (visible && wasVisible) return;  // as links are from the start
  auto inChart = in(chart);
  if (inChart.get(ChartLinkAttr::visible) != visible) {
    inChart.set(ChartLinkAttr::visible, visible);
  }
}

GfgsLink* RyLink::provideGfgsLink(GfgsProject& net, const GfgsNode* from, const GfgsNode* to) {
  if (!from || !to) {
    deleteGfgsLink();
    return nullptr;
  }
  // An existing counterpart is reused, but its ends are set each time, as the nodes passed in may
  // be others than before.
  if (!schedulingLink_) schedulingLink_ = std::make_unique<GfgsLink>(net);
  schedulingLink_->set(GsLinkAttr::predecessor, from);
  schedulingLink_->set(GsLinkAttr::successor, to);
  return schedulingLink_.get();
}

void RyLink::deleteGfgsLink() { schedulingLink_.reset(); }

}  // namespace app
