/*
 * Makes a new chart in the same project from some placed nodes of a net or tree chart.
 * `SubChartMaker` copies formats and highlights first and records each pair in `copies_`, which
 * later steps use to point nodes, links and frames at the copies. Nodes come before links, as a
 * link is copied only if its successor is in the new chart. A tree chart is then laid out anew,
 * while a net chart takes over the band numbers, routes its links and drops empty bands.
 */
#include "engine/netchart/sub_chart.h"

#include <algorithm>
#include <ranges>
#include <vector>

#include "engine/core/chart/chart.h"
#include "engine/core/chart/suspension.h"
#include "engine/core/copy_map.h"
#include "engine/core/handles.h"
#include "engine/core/project/chart_link_copy.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/placing.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/core/project/project_system.h"
#include "engine/core/structure/structure.h"
#include "engine/formats/format.h"
#include "engine/formats/highlight.h"
#include "engine/graph/chart_node.h"
#include "engine/layout/routing.h"
#include "engine/links/chart_link.h"
#include "engine/netchart/net/cluster_frame.h"
#include "engine/netchart/net/net_chart.h"
#include "engine/netchart/net/net_places.h"
#include "engine/netchart/tree/tree_chart.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/raster.h"
#include "engine/raster/raster_growth.h"

namespace engine {
namespace {

// The two overloads give `copyTable` one name to call for either type.
Ref<YcHilite> duplicateOf(const YcHilite& hilite) {
  const auto copy = make<YcHilite>(hilite.getSystem());
  hilite.copyResolvedTo(*copy);
  return copy;
}

Ref<YcFormat> duplicateOf(const YcFormat& format) { return format.createCopy(); }

class SubChartMaker {
 public:
  SubChartMaker(YcChart& source, YcChart& chart) : source_(source), chart_(chart) {}

  void copyLooks() {
    const SubChartCopy wanted = source_.settings.subChartCopy;
    if (has(wanted, SubChartCopy::formats)) copyTable<YcFormat>();
    if (has(wanted, SubChartCopy::hilites)) copyTable<YcHilite>();
    if (has(wanted, SubChartCopy::chartAttributes)) copyChartAttributes();
  }

  void copyNodes(const NodeList& nodes) {
    for (YcProjectNode* const node : nodes) {
      // The nodes must be shown in the source, which `placedIn` has made sure of.
      const YcStructNode& original = *node->findChartNode(source_);
      YcStructNode& copy = *node->getChartNode(chart_);
      original.copyAttributesTo(copy, &copies_);
      if (original.hasStructureFlag()) copy.setStructureFlag();
    }
  }

  // Answers those that it has copied.
  LinkList copyLinks(const NodeList& nodes, const YcStructure& structure) {
    LinkList links;
    for (const YcProjectNode* node : nodes) {
      // Going through outgoing links only, each link is met at its predecessor and not again at
      // its successor. Links that leave the chosen nodes are dropped, as are those that the source
      // does not show.
      for (YcProjectLink* const link : structure.graph().links(*node, LinkDirection::outgoing)) {
        const YcChartLink* const original = link->findChartLink(source_);
        if (!original || !link->getSuccessor()->findChartNode(chart_)) continue;
        copyChartLinkAttributes(*original, link->getChartLink(chart_), &copies_);
        links.push_back(link);
      }
    }
    return links;
  }

  void placeAtSameNumbers(const NodeList& nodes) {
    YcRaster& raster = chart_.getRaster();
    for (const YcProjectNode* node : nodes) {
      const YcStructNode& original = *node->findChartNode(source_);
      // The new raster may have fewer bands than the source, so it is enlarged first and the bands
      // are fetched by the numbers this returns. A node in row 7 and column 4 asks for the same
      // numbers here; gaps left by nodes that were not chosen are closed at the end.
      const PerAxis<int> numbers =
          ensureBandNumbers(raster, {source_.getRaster().getBandNo(*original.getRow()),
                                     source_.getRaster().getBandNo(*original.getColumn())});
      // No rerouting yet: the links are copied later, and routed together once all nodes lie in
      // their cells.
      placeChartNodeInCell(*node->findChartNode(chart_), raster.getBandByNo(Axis::row, numbers.row),
                           raster.getBandByNo(Axis::column, numbers.column), Reroute::no);
    }
  }

  // Those around the nodes, each once.
  void copyClusterFrames(const NodeList& nodes) {
    for (const YcProjectNode* node : nodes) {
      YcClusterFrame* const innermost = findClusterFrameOfNode(source_, *node);
      for (YcClusterFrame* frame : innermost ? innermost->withFramesAround() : FrameList()) {
        // Nodes of the same cluster, or of clusters inside a common one, lead to the same frames
        // again; a frame that is already there is left alone.
        if (!getClusterFrame(chart_, *frame->getClusterNode())) copyClusterFrame(*frame);
      }
    }
  }

 private:
  void copyClusterFrame(YcClusterFrame& original) {
    // The cast holds because only `fillNetChart` calls `copyClusterFrames`.
    auto& net = static_cast<YcNetChart&>(chart_);
    YcClusterFrame& frame =
        ensureClusterFrame(net, *original.getClusterNode(), *original.getStructure());
    original.copyAttributesTo(frame, [&](YcHilite* hilite) { return copies_.copyOf(hilite); });
    const YcBox* const caption = original.getBox();
    if (!caption) return;

    const Ref<YcBox> box = YcBox::create(chart_.getSystem(), caption->getMode());
    enter(chart_, *box);
    caption->copyTo(*box, &copies_);
    if (caption->isPlaced()) {
      // Maps a band of the source to the rank band with the same number here. Where that number
      // belongs to a border band, `ensureRankBand` moves on to the next rank band. This works only
      // while the empty bands are still there.
      const auto sameBand = [&](const YcBand* band) {
        return ensureRankBand(net, band->getOrientation(), source_.getRaster().getBandNo(*band));
      };
      const YcBandObj& cells = caption->bandObject();
      box->placeInBands(sameBand(cells.getRow()), sameBand(cells.getColumn()));
      box->extendToBand(sameBand(cells.getLastBand()), sameBand(cells.getLastBand()));
    }
    frame.setBox(box.get());
  }

  // The copies have the names and numbers of their originals.
  template <class T>
  void copyTable() {
    // A table that the source lacks is not made here either.
    const KlObjectTable* const originals = source_.findTable(T::classId);
    if (!originals) return;
    chart_.createObjectTable(T::classId, source_.getTableType(T::classId));
    KlObjectTable& table = *chart_.findTable(T::classId);
    for (const Ref<T>& original : source_.objectsOf<T>()) {
      const Ref<T> copy = duplicateOf(*original);
      table.addWithKeyOf(*originals, original.get(), copy.get());
      // From here on, whatever refers to the original can be given the copy instead.
      copies_.add(*original, *copy);
    }
    chart_.registerTableObjects(table);
  }

  void copyChartAttributes() {
    ChartSettings& settings = chart_.settings;
    settings.frameShown = source_.settings.frameShown;
    settings.frameLineWidth = source_.settings.frameLineWidth;
    settings.frameColor = source_.settings.frameColor;
    settings.stored.value13 = source_.settings.stored.value13;

    // The highlight for the chart's links in general hangs on its chart link for the system's
    // default link. Without one in the source, the new chart gets none.
    YcProjectLink& usual = YcProjectSystem::of(chart_.getSystem()).getDefaultLink();
    const YcChartLink* const original = usual.findChartLink(source_);
    if (!original || !original->getHilite()) return;
    const Ref<YcHilite> hilite = duplicateOf(*original->getHilite());
    enter(chart_, *hilite);
    usual.getChartLink(chart_).addHilite(hilite.get());
  }

  YcChart& source_;
  YcChart& chart_;
  CopyMap copies_;
};

NodeList placedIn(const YcChart& chart, std::span<YcProjectNode* const> nodes) {
  NodeList placed;
  for (YcProjectNode* const node : nodes) {
    // The first test guards the second, which uses the chart node without a check for null.
    if (node->isShownIn(chart) && node->findChartNode(chart)->isPlaced()) placed.push_back(node);
  }
  return placed;
}

void fillTreeChart(YcWBSChart& chart, YcWBSChart& source, const NodeList& nodes,
                   const YcStructure& structure) {
  chart.treeSettings.listOverlap = source.treeSettings.listOverlap;
  chart.setOverlap(source.getOverlap());
  SubChartMaker maker(source, chart);
  maker.copyLooks();
  maker.copyNodes(nodes);
  const LinkList links = maker.copyLinks(nodes, structure);
  // The layout needs the nodes and links to be there. Links of a structure other than the main
  // tree are routed separately, after it has given the nodes their places.
  chart.layOutLike(source);
  if (&structure != &chart.getProject()->getMainTree()) routeLinksInChart(chart, links);
}

// Unless links have bands of their own, each rank keeps the empty one before it for them.
void deleteEmptyBands(YcNetChart& chart) {
  YcRaster& raster = chart.getRaster();
  // Lanes need no empty band beside them, so all of theirs can go.
  raster.deleteEmptyBands(chart.getOrientation());
  const Axis axis = chart.getRankAxis();
  if (chart.settings.links.hasLinkBands) {
    raster.deleteEmptyBands(axis);
    return;
  }
  // Deleting changes the raster's list, so the loop runs over a copy whose references keep the
  // bands alive.
  std::vector<Ref<YcBand>> bands;
  for (YcBand* const band : raster.bands(axis)) bands.emplace_back(band);
  bool isBeforeRank = false;
  // Runs from the end, so that `isBeforeRank` tells whether the band after this one is occupied.
  // From empty, empty, A, empty, empty, B, empty, what stays is empty, A, empty, B.
  for (const Ref<YcBand>& band : bands | std::views::reverse) {
    const bool isVacant = band->isEmpty(Depth::withSubBands);
    if (isVacant && !isBeforeRank) raster.deleteBandIfEmpty(band.get());
    isBeforeRank = !isVacant;
  }
}

void fillNetChart(YcNetChart& chart, YcNetChart& source, const NodeList& nodes,
                  const YcStructure& structure) {
  // Set before any node is placed, since the flow decides which axis holds the ranks and which
  // ports the links take.
  chart.setFlow(source.getFlow(), source.hasOwnFlow());
  SubChartMaker maker(source, chart);
  maker.copyLooks();
  maker.copyNodes(nodes);
  {
    // Otherwise frames would be fitted after each change, while some of their members are still
    // unplaced. The updates wait until this block ends, before the links are routed.
    const SuspendUpdates together(chart, Updates::layout | Updates::frames);
    maker.placeAtSameNumbers(nodes);
    maker.copyClusterFrames(nodes);
  }
  routeLinksInChart(chart, maker.copyLinks(nodes, structure));
  // Comes last, because placing nodes and captions relies on the band numbers of the source.
  deleteEmptyBands(chart);
}

}  // namespace

YcChart* generateSubChart(YcChart& source, std::span<YcProjectNode* const> nodes,
                          const YcStructure* structure) {
  if (!source.isTreeChart() && !source.isNetChart()) return nullptr;
  YcProject& project = *source.getProject();
  if (!structure) structure = &project.getDefaultStructure(source);
  const NodeList placed = placedIn(source, nodes);
  if (source.isTreeChart()) {
    const auto chart = make<YcWBSChart>(source.getSystem());
    // Entered before it is filled, as `fillTreeChart` asks the chart for its project. The project
    // also keeps the chart once the local reference is gone.
    enter(project, *chart);
    fillTreeChart(*chart, static_cast<YcWBSChart&>(source), placed, *structure);
    return chart.get();
  }
  const auto chart = make<YcNetChart>(source.getSystem());
  enter(project, *chart);
  fillNetChart(*chart, static_cast<YcNetChart&>(source), placed, *structure);
  return chart.get();
}

}  // namespace engine
