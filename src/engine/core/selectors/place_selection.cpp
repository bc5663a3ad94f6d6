// Selections by where objects lie in a chart.

#include <algorithm>
#include <ranges>
#include <unordered_set>

#include "engine/core/chart/chart.h"
#include "engine/core/chart/draw_list.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/placing.h"
#include "engine/core/project/project.h"
#include "engine/core/selectors/selection.h"
#include "engine/core/structure/structure.h"
#include "engine/layers/compound.h"
#include "engine/layout/routing_queue.h"
#include "engine/links/chart_link.h"
#include "engine/links/unique_section.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/areas/cell.h"
#include "engine/raster/position.h"
#include "engine/raster/raster.h"
#include "foundation/core/kind_cast.h"

namespace engine {
namespace {

YcChart& chartOf(const YcPosition& position) {
  if (!position.getChart()) refuse(Result::noChart);
  return *position.getChart();
}

// The owners of the cells and bars that lie where the rows, or their sub-rows, cross the columns.
std::vector<KlObject*> ownersIn(const std::vector<YcBand*>& rows, std::vector<YcBand*> columns) {
  if (rows.empty() || columns.empty()) refuse(Result::noBand);
  // Objects are compared by their column below, so each given column is first replaced by its node
  // band. Two that share a node band do no harm, as the list is only searched.
  for (YcBand*& column : columns) column = column->getNodeBand();
  std::vector<KlObject*> owners;
  const auto search = [&](const YcBand& row) {
    for (const Ref<YcGraphObject>& object : row.getObjects()) {
      // Only these two classes are let through, and the cast to YcAreaObject below relies on it.
      if (!object->isKindOf(YcCell::classId) && !object->isKindOf(YcCompoundObj::classId)) continue;
      if (std::ranges::find(columns, object->getColumn()) == columns.end()) continue;
      owners.push_back(static_cast<YcAreaObject&>(*object).getOwner());
    }
  };
  // Sub-rows are searched one level deep. An owner is listed once for each matching object, so it
  // can come up several times.
  for (const YcBand* row : rows) {
    search(*row);
    for (const Ref<YcBand>& subRow : row->subBands()) search(*subRow);
  }
  return owners;
}

std::vector<KlObject*> ownersInCell(const YcPosition& position) {
  const Crossing cell = position.getRasterPosition(chartOf(position).getRaster());
  // Both bands are needed: a position beside the raster in either direction is refused.
  if (!cell.row || !cell.column) refuse(Result::noBand);
  return ownersIn({cell.row}, {cell.column});
}

// A point stands for all bands that its pixel touches.
std::vector<KlObject*> ownersAt(const YcPosition& position) {
  // Positions of other kinds name one cell. A point can touch more: if its pixel lies on the
  // border of two rows within one column, the owners from both rows are found.
  if (position.getKind() != PositionKind::point) return ownersInCell(position);
  const YcRaster& raster = chartOf(position).getRaster();
  const RectWd area = position.getArea(raster);
  return ownersIn(raster.getBandsIn(Axis::row, along(area, Axis::y)),
                  raster.getBandsIn(Axis::column, along(area, Axis::x)));
}

// Which links a search takes: those that are not of bundles, only those of bundles, or both.
enum class LinkClasses { plain, ofBundles, all };

// What lies in the part of a chart that the source of a selection names.
class AreaSearch {
 public:
  // Resolves the reference area once, so that all searches for one selection use the same chart
  // and rectangle.
  explicit AreaSearch(Selection& selection)
      : selection_(selection),
        source_(selection.rule.source),
        area_(resolveReferenceArea(selection.source<KlObject>())) {}

  void addNodes(bool withClusters = true) const;
  void addLinks(LinkClasses classes) const;
  void addObjects(ObjectType type) const;

 private:
  void addNodesAt(const YcPosition& position) const;
  LinkList linksToSearch() const;
  // Sections from the draw list that meet the area, as a set because addLinks looks up each link
  // in it.
  std::unordered_set<const YcGraphObject*> findDrawnLinks() const;
  bool meets(const RectWd& box) const;
  bool meets(YcUnqLinkSect& link) const;

  Selection& selection_;
  SelectorSource source_;
  ReferenceArea area_;
};

void AreaSearch::addNodes(bool withClusters) const {
  // A position is searched by cells, every other source by the rectangle.
  if (source_ == SelectorSource::position) return addNodesAt(selection_.source<YcPosition>());
  const bool inside = source_ == SelectorSource::insideRect;
  selection_.addThose(collectNodesInRect(*area_.chart, area_.rect, inside), [&](auto& node) {
    // Nodes of bundles never come in this way; addLinks adds them along with their links.
    return node.isA() != YcBundleNode::classId &&
           (withClusters || node.isA() != YcClusterNode::classId);
  });
}

void AreaSearch::addNodesAt(const YcPosition& position) const {
  // At a collapsed cluster the position is compared with the label points of its links, and the
  // successors of those that match are selected. The search ends here even if none matches,
  // without a look at the cells.
  if (const auto links = linksOfCollapsedCluster(position, *area_.chart)) {
    for (YcProjectLink* link : *links) {
      const bool keepsPlace = link->getChartLink(*area_.chart).labelPoint == position.stored;
      if (keepsPlace) selection_.add(link->getSuccessor());
    }
    return;
  }
  for (KlObject* owner : ownersAt(position)) {
    // Cells and bars may have owners that are not nodes, and these are passed over.
    auto* const node = dynamic_cast<YcProjectNode*>(owner);
    if (node && node->isA() != YcBundleNode::classId) selection_.add(node);
  }
}

// The object named by the rule narrows the search: a project stands for its default structure in
// this chart, anything else has to be a structure. With none named, all links of the project are
// searched.
LinkList AreaSearch::linksToSearch() const {
  KlObject* const named = selection_.criterionObject<KlObject>();
  if (!named) return area_.chart->getProject()->getLinks();
  if (const auto* const project = dynamic_cast<YcProject*>(named)) {
    return project->getDefaultStructure(*area_.chart).getLinks();
  }
  return objectAs<YcStructure>(*named).getLinks();
}

// Of the links that the chart draws itself.
std::unordered_set<const YcGraphObject*> AreaSearch::findDrawnLinks() const {
  std::unordered_set<const YcGraphObject*> there;
  // The draw list narrows by height alone, so a link far to the left or right can still turn up;
  // meets then tests it against the whole rectangle.
  for (YcGraphObject* const object : area_.chart->drawList().near(along(area_.rect, Axis::y))) {
    auto* const link = kindCast<YcUnqLinkSect>(object);
    if (link && meets(*link)) there.insert(link);
  }
  return there;
}

// The nodes of bundles follow the links, wherever they lie.
void AreaSearch::addLinks(LinkClasses classes) const {
  const std::unordered_set<const YcGraphObject*> drawnThere = findDrawnLinks();
  // In a bar chart with no routing of this kind pending, the set found above is complete. If it is
  // empty, plain links need no further search. Bundles do, since their nodes are selected even
  // when their links lie elsewhere.
  const bool allAreDrawn = area_.chart->isBarChart() &&
                           area_.chart->routingQueue().counts->ofKind(RoutingKind::bands) == 0;
  if (drawnThere.empty() && allAreDrawn && classes == LinkClasses::plain) return;

  std::vector<YcBundleNode*> bundleNodes;
  for (YcProjectLink* link : linksToSearch()) {
    const auto* const carrier = kindCast<const YcBundleLink>(link);
    // For `plain` this skips links of bundles, for `ofBundles` all others. `all` equals neither
    // value, so nothing is skipped.
    if (classes == (carrier ? LinkClasses::plain : LinkClasses::ofBundles)) continue;
    // Has to come before the tests for being shown and drawn, which would otherwise drop the nodes
    // of bundles whose links are not visible here.
    if (carrier && carrier->getBundleNode()) bundleNodes.push_back(carrier->getBundleNode());
    const YcChartLink* const shown = link->findChartLink(*area_.chart);
    if (!shown || !shown->isDrawn()) continue;
    YcUnqLinkSect& section = *shown->getSection();
    // Sections with a drawing priority were already tested through the draw list, so looking them
    // up is enough. Those with priority 0 are tested on the spot.
    if (section.getDrawingPriority() != 0 ? drawnThere.contains(&section) : meets(section))
      selection_.add(link);
  }
  // Added after the loop, so the links come before the nodes of their bundles.
  selection_.addAll(bundleNodes);
}

void AreaSearch::addObjects(ObjectType type) const {
  YcChart& chart = *area_.chart;
  // A chart that has no table for the type yet gives a null pointer, which yields no objects.
  const KlObjectTable* const table = chart.findTable(chart.getClassOfType(static_cast<int>(type)));
  selection_.addThose(objectsOf<KlObject>(table), [&](KlObject& object) {
    const auto* const box = dynamic_cast<YcBox*>(&object);
    // A box that is not placed has to be left out before its band object is asked for an extent.
    if (box && !box->isPlaced()) return false;
    const RectWd extent =
        (box ? box->bandObject() : objectAs<YcGraphObject>(object)).getBoundingBox();
    return (widthOf(extent) != 0 || heightOf(extent) != 0) && meets(extent);
  });
}

bool AreaSearch::meets(const RectWd& box) const {
  if (source_ == SelectorSource::anywhere) return true;
  if (source_ != SelectorSource::insideRect) return touches(box, area_.rect);
  // Two opposite corners are enough, as both rectangles are upright.
  return contains(area_.rect, {box.x1, box.y1}) && contains(area_.rect, {box.x2, box.y2});
}

// Tests the course of the link and not its bounding box, which may cover much that the link never
// crosses.
bool AreaSearch::meets(YcUnqLinkSect& link) const {
  const Reach reach = source_ == SelectorSource::insideRect ? Reach::contains : Reach::touches;
  return link.touchesRectAlongLink(area_.rect, reach);
}

// Serves two purposes: it translates a single criterion into its type, and its order is the one in
// which `allObjects` searches the types.
constexpr std::pair<Criterion, ObjectType> kPlacedObjects[] = {
    {Criterion::boxes, ObjectType::box},    {Criterion::containers, ObjectType::container},
    {Criterion::curves, ObjectType::curve}, {Criterion::grids, ObjectType::grid},
    {Criterion::scales, ObjectType::scale}, {Criterion::valueLines, ObjectType::valueLine},
    {Criterion::frames, ObjectType::frame},
};

}  // namespace

// The order of the calls is the order in which objects are offered to the selection: links first,
// then boxes, then nodes; for `allObjects`, nodes precede the placed objects.
void selectInArea(Selection& selection) {
  const AreaSearch search(selection);
  const Criterion criterion = selection.rule.criterion;
  switch (criterion) {
    case Criterion::nodes:
    case Criterion::plainNodes:
      return search.addNodes(criterion == Criterion::nodes);
    case Criterion::links:
      return search.addLinks(LinkClasses::plain);
    case Criterion::bundles:
      return search.addLinks(LinkClasses::ofBundles);
    case Criterion::linksAndNodes:
    case Criterion::linksBoxesAndNodes:
      search.addLinks(LinkClasses::plain);
      if (criterion == Criterion::linksBoxesAndNodes) search.addObjects(ObjectType::box);
      return search.addNodes();
    case Criterion::allObjects:
      search.addLinks(LinkClasses::all);
      search.addNodes();
      for (const auto& [known, type] : kPlacedObjects) search.addObjects(type);
      return;
    // A criterion for one type of placed object is looked up in the table; one that is not there
    // is refused.
    default:
      for (const auto& [known, type] : kPlacedObjects) {
        if (known == criterion) return search.addObjects(type);
      }
      refuse(Result::badCriterion);
  }
}

// Takes the cell that the position names, even for a point, and not all bands that its pixel
// touches as ownersAt does.
void selectInCell(Selection& selection) {
  if (selection.rule.criterion != Criterion::nodes) refuse(Result::badCriterion);
  for (KlObject* owner : ownersInCell(selection.source<YcPosition>())) selection.add(owner);
}

// From the last sub-band back to the band itself.
void selectInBand(Selection& selection) {
  if (selection.rule.criterion != Criterion::allObjects) refuse(Result::badCriterion);
  const YcPosition& position = selection.source<YcPosition>();
  // Any source other than `row` is taken as a column.
  const Axis axis = selection.rule.source == SelectorSource::row ? Axis::row : Axis::column;
  YcBand* const band = position.getRasterPosition(chartOf(position).getRaster())[axis];
  if (!band) refuse(Result::noBand);

  // Works on a copy, so that putting the band itself in front leaves its own list alone. With
  // sub-bands a and b, the reversed order is b, a, band.
  OneOrMany<Ref<YcBand>> bands = band->subBands();
  bands.insert(0, band);
  for (const Ref<YcBand>& each : bands | std::views::reverse) {
    for (const Ref<YcGraphObject>& object : each->getObjects()) {
      const auto* const area = dynamic_cast<const YcAreaObject*>(object.get());
      // Cells, bars and other area objects stand for their owner, while the rest are selected
      // themselves.
      selection.add(area ? area->getOwner() : object.get());
    }
  }
}

}  // namespace engine
