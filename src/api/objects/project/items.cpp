/*
 * Holds the checks and small operations that the attributes of nodes and links have in common. An
 * item is judged against the chart of the call, where the system's default node and link pass as
 * templates although they belong to no project. Some operations depend on state kept in the item
 * itself: the index of its current data container and the count of the highlights walked so far.
 */
#include "api/objects/project/items.h"

#include "engine/core/chart/chart_system.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_system.h"
#include "engine/core/structure/structure.h"
#include "engine/formats/format.h"
#include "engine/links/chart_link.h"
#include "engine/raster/areas/area_object.h"
#include "engine/raster/position.h"
#include "engine/raster/raster.h"

namespace api {
namespace {

bool isTemplate(const ProjectItem& item) {
  YcProjectSystem& projects = YcProjectSystem::of(item.getSystem());
  return &item == &projects.getDefaultNode() || &item == &projects.getDefaultLink();
}

}  // namespace

YcProject& projectOf(const ProjectItem& item) {
  YcProject* const project = item.getProject();
  if (!project) refuse(Result::wrongClass);
  return *project;
}

int checkChart(const ProjectItem& item, const Call& call, uint32_t needs) {
  if (!asks(needs, Needs::chart)) return Result::ok;
  const YcChart* const chart = call.chart;
  if (!chart) return Result::noChart;
  if (asks(needs, Needs::barChart) && !chart->isBarChart()) return Result::unknownAttribute;
  const bool belongs = item.getProject() == chart->getProject() || isTemplate(item);
  return belongs ? Result::ok : Result::foreignObject;
}

void setDataContainer(ProjectItem& item, YcDataContainer* container) {
  item.setDC(container, item.currentDCIndex);
}

YcDataContainer* dataContainerOf(const ProjectItem& item) {
  return item.getDC(item.currentDCIndex);
}

int setItemID(ProjectItem& item, const Call& call) {
  return item.getProject() ? item.setID(call.value, call.text()) : Result::wrongClass;
}

YcHilite* nextHiliteOf(ProjectItem& item, const YcHilite* hilite, bool first) {
  // With two components, the first call answers the one at 0 and leaves the count at 1, the next
  // answers the one at 1, and the third answers null. Adding or removing components during a walk
  // shifts what comes next.
  if (first) item.hilitesWalked = 0;
  if (!hilite || hilite->isDefault()) return nullptr;
  const std::span<YcHilite* const> components = hilite->getComponents();
  return item.hilitesWalked < components.size() ? components[item.hilitesWalked++] : nullptr;
}

MarkType answerMarkedField(const YcAreaObject* area, Call& call) {
  const auto mark = area ? area->getActiveFieldMark() : YcAreaObject::FieldMark();
  call.answerText(mark.field);
  return mark.type;
}

MarkType markFor(const YcChartLink& link, MarkType wanted) {
  if (wanted != MarkType::byFormat) return wanted;
  // A link without a format takes the mark of the chart system's default format.
  const YcFormat* const format = link.getFormat();
  return (format ? *format : link.getChart()->getChartSystem().getDefaultFormat()).markType;
}

void markLinksOf(const YcProjectNode& node, YcChart& chart, MarkType type) {
  if (!node.getProject()) return;
  const std::vector<YcStructure*> structures = node.getProject()->getStructuresWith(node);
  if (structures.empty()) return;
  for (YcProjectLink* link : structures.front()->graphIn(&chart).links(node)) {
    YcChartLink& chartLink = link->getChartLink(chart);
    chartLink.setMarkType(markFor(chartLink, type));
  }
}

Crossing channelAt(const YcPosition& position, const YcChart& chart) {
  const YcRaster& raster = chart.getRaster();
  Crossing bands = position.getRasterPosition(raster);
  for (const Axis axis : bothAxes) {
    if (!bands[axis] || !bands[axis]->is(BandType::clusterBorder)) continue;
    // Only cluster borders are exchanged; a missing band stays missing. Callers have to expect a
    // missing band on either axis.
    bands[axis] = raster.getNextBand(axis, bands[axis], BandType::nodesOrLinks);
  }
  return bands;
}

}  // namespace api
