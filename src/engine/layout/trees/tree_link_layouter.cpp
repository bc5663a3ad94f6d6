/*
 * A link is built outward from its start port. Shared pieces are found or made up to the point
 * where the link parts from the others, and its own head then joins the last piece to the end
 * port. Each piece points back towards the start, so a port's pieces are found again through its
 * predecessors and nothing else is kept. Link bands are inserted while ways are laid, so code here
 * holds on to bands and looks their indices up anew. A batch is routed farthest link first and
 * detached nearest first, and the bands are fitted once all of it is laid.
 */
#include "engine/layout/trees/tree_link_layouter.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "engine/core/chart/chart.h"
#include "engine/core/chart/suspension.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/core/structure/structure.h"
#include "engine/links/chart_link.h"
#include "engine/links/link_type.h"
#include "engine/links/port.h"
#include "engine/links/tree_section.h"
#include "engine/links/unique_section.h"
#include "engine/netchart/tree/tree_node.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

int indexOf(const YcBand& band) { return band.getRaster().getBandIndex(band); }

// A step of -1 looks before the band, 1 after it. Null when there is no band, or when the one
// there is not a link band.
YcBand* linkBandBeside(const YcBand& band, int step) {
  YcBand* const next = band.getRaster().getBandAtIndex(band.getOrientation(), indexOf(band) + step);
  return next && next->is(BandType::link) ? next : nullptr;
}

// On the side of the node that the port looks to. The layout has made those that its links need.
YcBand& linkBandAt(const YcPort& port) {
  YcBand& band = *port.getFromBand();
  const int step = port.getCode().outwardSign();
  if (YcBand* const existing = linkBandBeside(band, step)) return *existing;
  YcBand& made =
      *band.getRaster().insertBand(band.getOrientation(), BandType::link,
                                   step < 0 ? Placement::before : Placement::after, &band);
  // A band made in the middle of routing gets its width at once.
  made.setWidth(port.getChart()->getLinkTrackWidth());
  band.getRaster().updateBandWidth(&made);
  return made;
}

// The link column of a child that stands in a wrapped column of its parent's list; else null.
YcBand* wrapColumnOf(const YcStructNode& parent, const YcStructNode& child) {
  const YcRaster& raster = child.getChart()->getRaster();
  const auto* const treeNode = dynamic_cast<const YcWBSNode*>(&child);
  const YcBand* run = child.getColumn();
  // A node set off to the right goes back by as many content columns, to the one in which its list
  // runs.
  for (int left = treeNode ? treeNode->getRowOffset() : 0; run && left > 0; --left) {
    run = raster.getPrevBand(Axis::column, run, BandType::content);
  }
  YcBand* const link = run ? linkBandBeside(*run, -1) : nullptr;
  // The link column right after the parent's own belongs to a list that is not wrapped. With the
  // parent at index 4, a link column at 5 gives null, and one at 7 is returned.
  return link && indexOf(*link) > indexOf(*parent.getColumn()) + 1 ? link : nullptr;
}

// How far a link leads along the link row, and then down a trunk.
std::pair<int, int> reachOf(const YcChartLink& link) {
  const YcProjectLink* const shown = link.getProjectLink();
  // A link that lacks an end, or a placed node at one, has the reach (0, 0) and still takes part
  // in the sorting.
  if (!shown || !shown->hasBothEnds()) return {};
  const YcStructNode* const parent = shown->getPredecessor()->findChartNode(*link.getChart());
  const YcStructNode* const child = shown->getSuccessor()->findChartNode(*link.getChart());
  if (!parent || !child || !parent->isPlaced() || !child->isPlaced()) return {};
  const bool isListed = link.getLinkType()->flow == LinkFlow::leftToRight;
  const YcBand* const turn = isListed ? wrapColumnOf(*parent, *child) : child->getColumn();
  // A list on the parent's own trunk has no column to turn into and gives 0. Columns are compared
  // before rows, so (0, 5) comes before (2, 1), and that before (2, 3).
  return {turn ? std::abs(indexOf(*turn) - indexOf(*parent->getColumn())) : 0,
          indexOf(*child->getRow()) - indexOf(*parent->getRow())};
}

template <class Element, class LinkOf>
void sortNearestFirst(std::vector<Element>& elements, LinkOf linkOf) {
  // Each reach takes several look-ups, so it is worked out once per element and not in every
  // comparison. Equal reaches keep their given order.
  std::vector<std::pair<std::pair<int, int>, Element>> keyed;
  for (Element& element : elements) {
    const auto reach = reachOf(linkOf(element));
    keyed.emplace_back(reach, std::move(element));
  }
  std::ranges::stable_sort(keyed, {}, [](const auto& entry) { return entry.first; });
  for (std::size_t index = 0; index < keyed.size(); ++index) {
    elements[index] = std::move(keyed[index].second);
  }
}

// A run of shared pieces in one band, which leads to a port or to a piece across it.
class Comb {
 public:
  Comb(YcLinkableObj& root, YcBand& band) : root_(root), band_(band) {}

  // The piece that begins at a crossing band. A new one goes between those that are there.
  template <class Piece = YcLinkSection>
  YcLinkSection& pieceFrom(YcBand& crossing) {
    const int wanted = distanceOf(crossing);
    YcLinkableObj* inner = &root_;
    YcLinkSection* outer = pieceBehind(root_, wanted);
    // The pieces on one side of the root form a chain in order of distance, so the walk can stop
    // at the first one that begins farther out. With pieces from 2 and 5 and a wanted distance of
    // 4, inner is the piece from 2 and outer the one from 5.
    while (outer && std::abs(distanceOf(*outer->getFromBand())) <= std::abs(wanted)) {
      if (outer->getFromBand() == &crossing) return *outer;
      inner = outer;
      outer = pieceBehind(*outer, wanted);
    }

    const Ref<YcLinkSection> piece = make<Piece>(band_.getChart()->getSystem(), &crossing);
    // The links that come from farther out now run through the new piece too, so it takes over
    // their highlight and value.
    if (outer) {
      piece->copyHiliteFrom(*outer);
      piece->linkValue = outer->linkValue;
    }
    piece->setNextObj(inner, inner != &root_);
    band_.getRaster().insertGraphObject(*piece, &band_);
    // This closes the chain: the piece from 5 leads to the one from 4, and that to the one from 2.
    if (outer) outer->setNextObj(piece.get(), true);
    return *piece;
  }

 private:
  // In bands, from where the comb has its root.
  int distanceOf(const YcBand& crossing) const {
    // A port crosses the run with its from-band, a piece with the band in which it lies. Negative
    // distances are before the root.
    return indexOf(crossing) - indexOf(asPort(&root_) ? *root_.getFromBand() : *root_.getBand());
  }

  YcLinkSection* pieceBehind(const YcLinkableObj& inner, int side) const {
    for (YcLinkSection* const piece : inner.getPredecessors()) {
      // A unique section belongs to one link and is not shared, and pieces in other bands are part
      // of other combs on the same root. Distance 0 counts as the positive side.
      if (piece->asUnique() || piece->getBand() != &band_) continue;
      if ((distanceOf(*piece->getFromBand()) < 0) == (side < 0)) return piece;
    }
    return nullptr;
  }

  YcLinkableObj& root_;
  YcBand& band_;
};

// The vertical run with which links leave a port; from a side they first lead into a link column.
Comb stemOf(YcPort& port) {
  Comb own(port, *port.getBand());
  if (port.getCode().isTopOrBottom()) return own;
  YcBand& column = linkBandAt(port);
  // The short piece along the row is the root, so all links that leave by this side share it.
  return {own.pieceFrom(column), column};
}

// A side port also uses the link row below its node, since only that leads on to other columns.
YcBand& linkRowOf(const YcPort& start) {
  if (start.getCode().isTopOrBottom()) return linkBandAt(start);
  YcBand& row = *start.getRow();
  YcBand* const existing = linkBandBeside(row, 1);
  return existing ? *existing
                  : *row.getRaster().insertBand(Axis::row, BandType::link, Placement::after, &row);
}

// The way from the start port to where a column crosses the link row.
YcLinkSection& wayToColumn(YcPort& start, YcBand& column) {
  YcBand& linkRow = linkRowOf(start);
  YcLinkSection& stem = stemOf(start).pieceFrom(linkRow);
  // With the end straight below the start, no piece along the link row is needed. Equal indices
  // are not enough for that: the middles have to meet too.
  const bool isStraight = indexOf(*stem.getBand()) == indexOf(column) &&
                          stem.getBand()->span().middle() == column.span().middle();
  return isStraight ? stem : Comb(stem, linkRow).pieceFrom(column);
}

// The link column in which a link comes down to a side port; null when that is the start's stem.
YcBand* trunkColumnFor(const YcPort& start, const YcPort& end) {
  // Such an end stands in a list, below and to the right of the start. Any other link comes down
  // in the link band at its end port, which is made if there is none.
  const bool hangsOnStart =
      start.getCode().side() == Side::bottom && end.getCode().side() == Side::left &&
      end.getColumn()->isVerticalAligned() && indexOf(*end.getRow()) > indexOf(*start.getRow()) &&
      indexOf(*end.getColumn()) > indexOf(*start.getColumn());
  return hangsOnStart ? wrapColumnOf(*start.getNode(), *end.getNode()) : &linkBandAt(end);
}

YcLinkSection& wayToSide(YcPort& start, YcPort& end) {
  YcBand* const column = trunkColumnFor(start, end);
  Comb trunk = column ? Comb(wayToColumn(start, *column), *column) : stemOf(start);
  // The piece begins at the end's row, so links to children farther down run through it.
  return trunk.pieceFrom<YcWBSLinkSection>(*end.getBand());
}

void measureBands(YcRaster& raster) {
  for (const Axis axis : {Axis::column, Axis::row}) raster.recalcBands(axis);
}

}  // namespace

void YcWBSLinkLayouter::route(YcLinkInfo& info) {
  if (!info.start.node->isPlaced() || !info.end.node->isPlaced()) return;
  YcPort& start = *info.start.port;
  YcPort& end = *info.end.port;
  YcBand& band = *end.getBand();
  YcLinkSection& way =
      end.getCode().isTopOrBottom() ? wayToColumn(start, band) : wayToSide(start, end);
  const bool isStraight = way.getBand()->getOrientation() == band.getOrientation();

  YcUnqLinkSect& head = *info.link.getSection();
  // A way that already lies in the end's column is continued, so the head begins where the way
  // does. Otherwise the head branches off, and begins at the band in which the way runs.
  head.setFromBand(isStraight ? way.getFromBand() : way.getBand());
  head.setFirstObj(&way, isStraight);
  head.setNextObj(&end);
  head.insertIntoRaster(&band);
}

void YcWBSLinkLayouter::routeBatch(YcChart& chart, std::vector<RouteRequest> requests) {
  if (chart.isLayoutSuspended()) return YcLinkLayouter::routeBatch(chart, std::move(requests));
  sortNearestFirst(
      requests, [](const RouteRequest& request) -> auto& { return *request.link; });
  Turns turns;
  {
    const OverrideSuspension untilDone(chart, Updates::drawing);
    {
      const OverrideSuspension unmeasured(chart, Updates::layout);
      // Farthest first, so that new pieces go in next to the root. With children 1, 2 and 3 rows
      // down, the search for row 2 stops at once at the piece for row 3; nearest first, it would
      // have to pass the earlier ones.
      for (auto request = requests.rbegin(); request != requests.rend(); ++request) {
        turns.take([&] { routeRequest(*request, WhileLayoutWaits::route); });
      }
    }
    // The layout suspension must have ended by now, or this call would return at once. Drawing
    // waits until the bands are fitted.
    fitTreeBands(chart);
  }
  chart.invalidateAll();
  turns.end();
}

void detachLinksToChildren(const YcStructNode& parent) {
  const YcChart& chart = *parent.getChart();
  const YcProjectNode* const node = projectNodeOf(parent);
  if (parent.getPorts().empty() || !node || !node->getProject()) return;
  std::vector<YcChartLink*> links;
  for (const YcProjectLink* link :
       node->getProject()->getMainTree().graph().links(*node, LinkDirection::outgoing)) {
    YcChartLink* const shown = link->findChartLink(chart);
    if (shown && shown->isDrawn()) links.push_back(shown);
  }
  // The reach is read from where the nodes stand, so this has to run while parent and children are
  // still placed.
  sortNearestFirst(
      links, [](const YcChartLink* link) -> auto& { return *link; });
  const KeepEmptiedBands keep(chart.getRaster());
  for (YcChartLink* const link : links) link->detach();
}

void fitTreeBands(YcChart& chart) {
  if (chart.isLayoutSuspended()) return;
  YcRaster& raster = chart.getRaster();
  chart.advanceChangeStamp();
  measureBands(raster);
  // Every column is marked, whether or not its width has changed, before the layout is
  // recalculated.
  for (YcBand* const column : raster.bands(Axis::column)) {
    raster.overlaps.noteChange(*column, RecalcState::needed);
  }
  raster.recalcLayout();
}

}  // namespace engine
