/*
 * Looks for places where a node or a link can go without hitting what is there. FreeCellSearch
 * moves a cell along one axis until nothing occupies it, within a frame line by line, and inserts
 * rank bands where the existing ones run out. isTrackFree checks a stretch of a channel between
 * two bands and can let certain links at its ends give way. bandForNodes picks a band to start
 * from when the given one takes no nodes.
 */
#include "engine/raster/free_places.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/project/project_link.h"
#include "engine/links/annotated_section.h"
#include "engine/links/chart_link.h"
#include "engine/links/port.h"
#include "engine/raster/frame.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

// Root bands are compared, so a port in a part of the channel's band counts as well. A missing
// port does not.
bool endsIn(const YcUnqLinkSect& link, const YcBand& channel) {
  return std::ranges::any_of(std::array{link.getStartPort(), link.getEndPort()}, [&](YcPort* port) {
    const YcBand* const band = port ? port->getRowOrColumn(channel.getOrientation()) : nullptr;
    return band && band->getRootBand() == channel.getRootBand();
  });
}

// Adds the links of what lies at an end of a track. False when that does not give way.
bool givesWay(YcGraphObject& object, const YcBand& channel, const YieldingLinks& yielding,
              std::vector<YcUnqLinkSect*>& links) {
  auto* const section = dynamic_cast<YcLinkSection*>(&object);
  if (!section) return false;
  for (YcUnqLinkSect* link : section->collectUniqueSections()) {
    // One link that has no project link or too high a level makes the whole section stay.
    if (!link->getProjectLink() || link->getProjectLink()->level > yielding.maxLevel) return false;
    if (yielding.onlyEndingHere && !endsIn(*link, channel)) return false;
    // The same link may lie at both ends of the track, and is listed once.
    if (std::ranges::find(links, link) == links.end()) links.push_back(link);
  }
  return true;
}

// A link that gives way takes its annotation along, so that cell does not block the track.
bool isAnnotationOf(const YcGraphObject& cell, const std::vector<YcUnqLinkSect*>& links) {
  const auto* const annotation = dynamic_cast<const YcLinkAnnCell*>(&cell);
  return annotation && std::ranges::find(links, annotation->getOwnerSection()) != links.end();
}

}  // namespace

YcBand* bandForNodes(const YcRaster& raster, YcBand& band) {
  const Axis axis = band.getOrientation();
  const BandType forNodes =
      BandType::nodes | (axis == Axis::row ? BandType::numeric : BandType::time);
  if (band.is(forNodes)) return &band;
  // Later bands are tried before earlier ones. A link band is good enough as a neighbour, though
  // not when it is `band` itself. Null if neither side has a match.
  YcBand* const next = raster.getNextBand(axis, &band, forNodes | BandType::link);
  return next ? next : raster.getPrevBand(axis, &band, forNodes | BandType::link);
}

YcGraphObject* FreeCellSearch::occupant() const {
  // Asks the row first and then the column, so an object that only one of them reports is still
  // found.
  YcGraphObject* const inRow = cell_.row->getObjectInCrossband(*cell_.column->getNodeBand());
  return inRow ? inRow : cell_.column->getObjectInCrossband(*cell_.row->getNodeBand());
}

// Trees keep their link bands, and the bands of vertical subtrees, to themselves.
bool FreeCellSearch::stepInside(Axis axis) {
  const YcBand* const end = frame_ ? frame_->getBand(axis, Edge::end) : nullptr;
  const bool inTree = raster_.getChart().isTreeChart();
  // Closing bands are never chosen, but they must be visited: the frame's last band may be one,
  // and the loop would otherwise run past it.
  const BandType types = BandType::nodesOrLinks | BandType::closing;
  // The end is tested before each step, so the frame's last band can itself be chosen, and only a
  // search that stands on it fails. `cell_` changes only on success.
  for (YcBand* band = cell_[axis]->getRootBand(); band != end;) {
    band = raster_.getNextBand(axis, band, types);
    if (!band) break;
    if (band->is(BandType::closing)) continue;
    if (inTree && (band->is(BandType::link) || band->isVerticalAligned())) continue;
    cell_[axis] = band;
    return true;
  }
  return false;
}

// Moves on in any case: where no band is left, the raster grows by a rank behind the current one.
void FreeCellSearch::step(Axis axis) {
  if (stepInside(axis)) return;
  cell_[axis] = raster_.insertBand(axis, BandType::rank, Placement::after, cell_[axis]);
}

YcLinkSection* FreeCellSearch::search(Axis axis) {
  while (YcGraphObject* const object = occupant()) {
    auto* const section = dynamic_cast<YcLinkSection*>(object);
    // A section running along the search axis ends the search and is left to the caller. Null
    // means that `cell_` is free.
    if (section && section->getBand()->getOrientation() == axis) return section;
    if (!frame_) {
      step(axis);
    } else if (!stepInside(axis)) {
      // At the end of a line the search returns to where it started and goes one band across,
      // which may add a band beyond the frame.
      cell_[axis] = start_[axis];
      step(across(axis));
    }
  }
  return nullptr;
}

bool isTrackFree(YcBand* channel, YcBand* from, YcBand* to, YieldingLinks* yielding) {
  if (!channel || !from || !to) return true;
  // A single crossing must be empty; links are not asked to give way there.
  if (from == to) return !channel->getObjectInCrossband(*from);
  if (from->compare(*to) > 0) std::swap(from, to);

  std::vector<YcUnqLinkSect*> links;
  for (const YcBand* end : {from, to}) {
    // One unit is left out at each side, so what merely touches the border does not count. An end
    // band from 100 to 140 is searched from 101 to 139.
    YcGraphObject* const object = channel->getObjectInCrossrange({end->from() + 1, end->to() - 1});
    if (object && !(yielding && givesWay(*object, *channel, *yielding, links))) return false;
  }
  const std::vector<YcBand*> passed =
      channel->getRaster().getBandsBetween(*from->getRootBand(), *to->getRootBand());
  // The first and last entries are the end bands checked above. Between them only area objects
  // block, so links may be crossed.
  for (size_t i = 1; i + 1 < passed.size(); ++i) {
    const YcGraphObject* const object = channel->getObjectInCrossband(*passed[i]->getNodeBand());
    if (dynamic_cast<const YcAreaObject*>(object) && !isAnnotationOf(*object, links)) return false;
  }
  // Reported only now that the whole track is free, so a failed check leaves `found` and the
  // routes untouched. Without `yielding` the list is empty.
  for (YcUnqLinkSect* link : links) {
    yielding->found.push_back(link);
    if (yielding->reroute && link->chartLink) link->chartLink->setRouted(false);
  }
  return true;
}

}  // namespace engine
