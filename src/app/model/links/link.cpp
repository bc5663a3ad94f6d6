#include "app/model/links/link.h"

#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/document/project.h"
#include "app/model/document/scheduling.h"
#include "wrapper/scheduling.h"

namespace app {

RyLink::RyLink(RyMultiProject& project, int firstIndex, int secondIndex, bool withSchedulingLink)
    : GfLink(project) {
  setContextYcDCIndex(firstIndex);
  setSecondYcDCIndex(secondIndex);
  if (GfgsProject* const net = project.scheduling().getGsProject(); net && withSchedulingLink) {
    schedulingLink_ = std::make_unique<GfgsLink>(*net);
  }
}

RyLink::~RyLink() = default;

RyNode* RyLink::getRecord() const { return RyNode::of(*this); }

RyLogicNode* RyLink::getPredecessor() const {
  return dynamic_cast<RyLogicNode*>(get(LinkAttr::predecessor));
}

RyLogicNode* RyLink::getSuccessor() const {
  return dynamic_cast<RyLogicNode*>(get(LinkAttr::successor));
}

void RyLink::setEndIDs(TextView predecessor, TextView successor) {
  predecessorId_ = predecessor;
  successorId_ = successor;
}

void RyLink::setVisibleFlag(Condition condition, const GfChart& chart, bool met) {
  unmet_.set(static_cast<std::size_t>(condition), !met);
  auto inChart = in(chart);
  if (inChart.get(ChartLinkAttr::visible) != unmet_.none()) {
    inChart.set(ChartLinkAttr::visible, unmet_.none());
  }
}

void RyLink::deleteGfgsLink() { schedulingLink_.reset(); }

}  // namespace app
