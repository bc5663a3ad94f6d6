/*
 * Ties a relation between two nodes to the chart links that draw it. The search by chart in
 * findChartLink is what getChartLink, removeChartLink and copyAttributesTo rest on, and it keeps
 * them to one chart link for each chart. The project is reached through the owning structure, so a
 * link without a structure has no project and is foreign to no chart. Changed data go out through
 * showData, which hands the item's record to its chart links.
 */
#include "engine/core/project/project_link.h"

#include "engine/core/chart/chart.h"
#include "engine/core/handles.h"
#include "engine/core/project/chart_link_copy.h"
#include "engine/core/project/editing.h"
#include "engine/core/project/project_node.h"
#include "engine/core/project/project_system.h"
#include "engine/core/project/stored_forms.h"
#include "engine/core/structure/structure.h"
#include "engine/graph/legend.h"
#include "engine/layout/routing.h"
#include "engine/layout/routing_queue.h"
#include "engine/links/chart_link.h"

namespace engine {

YcProjectLink::YcProjectLink(KlSystem* system, LinkKind kind) : ProjectItem(system), kind_(kind) {}

YcProjectLink::~YcProjectLink() noexcept {
  // A chart link can outlive this object if something else holds it, so its pointer back is
  // cleared. One that already names another project link is left alone.
  for (const Ref<YcChartLink>& chartLink : chartLinks_) {
    if (chartLink->getProjectLink() == this) chartLink->setProjectLink(nullptr);
  }
}

YcStructure* YcProjectLink::getStructure() const { return ownerOf<YcStructure>(*this); }

YcProject* YcProjectLink::getProject() const {
  const YcStructure* const structure = getStructure();
  return structure ? structure->getProject() : nullptr;
}

void YcProjectLink::setEnds(YcProjectNode* predecessor, YcProjectNode* successor) {
  const Ref<YcProjectNode> held = successor;  // it may be the predecessor so far
  ends_[static_cast<int>(LinkEnd::start)] = predecessor;
  ends_[static_cast<int>(LinkEnd::end)] = held;
}

YcChartLink* YcProjectLink::findChartLink(const YcChart& chart) const {
  for (const Ref<YcChartLink>& chartLink : chartLinks_) {
    if (chartLink->getChart() == &chart) return chartLink.get();
  }
  return nullptr;
}

YcChartLink& YcProjectLink::getChartLink(YcChart& chart) {
  if (YcChartLink* const existing = findChartLink(chart)) return *existing;
  if (isForeignTo(chart)) refuse(Result::foreignObject);
  const YcChartLink* const pattern =
      YcProjectSystem::of(getSystem()).getDefaultLink().findChartLink(chart);

  Ref<YcChartLink> chartLink;
  if (isLegend()) {
    chartLink = make<YcLegendLink>(chart);
    giveHeadSection(*chartLink, *this, RoutingKind::bands);
  } else {
    chartLink = make<YcChartLink>(chart);
    // The default link's routing kind in this chart is used if it has a chart link there;
    // otherwise the chart decides. Legend links take bands in either case.
    giveHeadSection(*chartLink, *this, pattern ? pattern->getLinkKind() : RoutingKind::byChart);
  }
  chartLinks_.push_back(chartLink);
  if (pattern) copyChartLinkAttributes(*pattern, *chartLink, nullptr);
  chartLink->setDCArray(getData());
  return *chartLink;
}

void YcProjectLink::removeChartLink(const YcChart& chart, bool deleteSections) {
  // Held until the end, since taking it out of the list may drop the last other reference. The
  // routing queue lets go of it first, before its sections are discarded or detached.
  const Ref<YcChartLink> chartLink = findChartLink(chart);
  if (!chartLink) return;
  chart.routingQueue().drop(*chartLink);
  deleteSections ? chartLink->discardSections() : chartLink->detach();
  chartLink->setProjectLink(nullptr);
  chartLinks_.remove(chartLink);
}

// Each pass takes out the first chart link, so the list shrinks to nothing. A loop over the list
// would be upset by the removal.
void YcProjectLink::removeChartLinks() {
  while (!chartLinks_.empty()) removeChartLink(*chartLinks_[0]->getChart());
}

void YcProjectLink::showData() {
  for (const Ref<YcChartLink>& chartLink : chartLinks_) chartLink->setDCArray(getData());
}

void YcProjectLink::copyAttributesTo(YcProjectLink& target, bool ofTreeCharts) const {
  if (&target == this) return;
  const bool sameProject = getProject() && getProject() == target.getProject();
  // Data containers stay within one project: a target in another project, or a source without any,
  // leaves the target with no data.
  sameProject ? copyDataTo(target) : target.clearData();
  target.level = level;
  target.layoutCode = layoutCode;
  target.reversed = reversed;
  // The default link is in no structure, so copying from or to it leaves the ends as they are.
  // Between links of two projects the target's ends are set to null, as the nodes belong to the
  // source's project.
  if (getStructure() && target.getStructure()) {
    for (const LinkEnd end : {LinkEnd::start, LinkEnd::end}) {
      setLinkEnd(target, end, sameProject ? getEnd(end) : nullptr);
    }
  }

  for (const Ref<YcChartLink>& chartLink : chartLinks_) {
    YcChart& chart = *chartLink->getChart();
    if (chart.isTreeChart() != ofTreeCharts || target.isForeignTo(chart)) continue;
    if (YcChartLink* const other = target.findChartLink(chart)) {
      copyChartLinkAttributes(*chartLink, *other, nullptr);
      if (!ofTreeCharts) setRoutingKind(chart, target, chartLink->getLinkKind());
    } else {
      target.getChartLink(chart);
    }
  }
}

void YcProjectLink::fields(Fields& f) {
  f.u8(kind_);
  oneOrManyField<YcChartLink>(f, chartLinks_, [this](YcChartLink& chartLink) {
    chartLink.setProjectLink(this);
    return chartLink.getChart() && chartLink.getSection();
  });
  // The successor is stored ahead of the predecessor. Files depend on this order, though the array
  // holds them the other way round.
  f.ref(ends_[static_cast<int>(LinkEnd::end)]).ref(ends_[static_cast<int>(LinkEnd::start)]);
  dataRecord().fields(f);
  f.since(8, 10, 1993).u8(level).u8(layoutCode).i32(reversed);
  KlRObj::fields(f);
  // Zero comes back from files older than the packed number, and the relation type then keeps its
  // default of 3.
  if (const int stored = calendarFields(f, relationType))
    relationType = static_cast<int8_t>(stored);
}

}  // namespace engine
