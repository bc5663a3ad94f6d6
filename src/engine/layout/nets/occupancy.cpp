/*
 * Keeps a sorted record of what lies along each line of the chart's bands, so that a question
 * about a stretch is a lookup by integer place. Nodes and links enter as claims; a claim that
 * overlaps a run joins it, and the run remembers the ports its claims have in common. The first
 * question reads the whole chart, and until then additions are ignored. After that, additions and
 * removals keep the record up to date, and forgetting it makes the next question read anew. Claims
 * hold iterators into the shelves, so both are cleared together.
 */
#include "engine/layout/nets/occupancy.h"

#include <algorithm>
#include <set>

#include "engine/core/chart/chart.h"
#include "engine/core/project/placing.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/graph/chart_node.h"
#include "engine/links/chart_link.h"
#include "engine/links/port.h"
#include "engine/links/port_connector.h"
#include "engine/raster/bands/small_bands.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

// Ports keep their slots: {A, B} with {B, null} gives {null, B}. A null slot in either pair
// matches nothing of use.
PortPair portsInCommon(PortPair own, PortPair other) {
  for (const YcPort*& port : own) {
    if (port != other[0] && port != other[1]) port = nullptr;
  }
  return own;
}

// Two empty pairs share nothing, so a piece without ports can't lie on others.
bool sharePort(PortPair a, PortPair b) { return portsInCommon(a, b) != PortPair{}; }

// A port band counts as a part of the band that it lies in.
const YcBand& wholeBandOf(const YcBand& band) {
  const YcBand* const around = band.isA() == YcPortBand::classId ? band.getParentBand() : nullptr;
  return around ? *around : band;
}

// From the start port to the end port.
std::vector<YcBand*> bandsOfPath(const YcUnqLinkSect& head, std::size_t& lane) {
  // The head section is the lane. The sections before it are met from the lane outwards, hence the
  // reversal; with two before and one after, `lane` is 2 of 4 bands. A section without a band
  // leaves a null here, which the caller has to check.
  std::vector<YcBand*> bands;
  const auto follow = [&](YcLinkableObj* next) {
    for (; asSection(next); next = next->getNextObj()) bands.push_back(next->getBand());
  };
  follow(head.getFirstObj());
  std::ranges::reverse(bands);
  lane = bands.size();
  bands.push_back(head.getBand());
  follow(head.getNextObj());
  return bands;
}

}  // namespace

Place Place::of(const YcPort& port) {
  return {port.getFromBand(), atPort * port.getCode().outwardSign()};
}

// The root's index fills the upper 32 bits; sibling and step share the lower ones. Siblings lie 4
// apart, which leaves room for the steps at ports and before tracks: root 3, sibling 1, step −1
// gives 3·2^32 + 3. Even an edge step of 2^29 stays far from the next root.
int64_t Place::order() const {
  constexpr int roomOfBand = 2 * beforeTracks;
  const YcBand& own = wholeBandOf(*band);
  const int64_t root = own.getRaster().getBandIndex(own);
  return root * (int64_t{1} << 32) + roomOfBand * own.getSiblingIndex() + step;
}

// Empty if `first` lies in a later rank than `last`.
Stretch Stretch::over(const YcBand& first, const YcBand& last) {
  return {Place{first.getRootBand(), -Place::atEdge}.order(),
          Place{last.getRootBand(), Place::atEdge}.order()};
}

BandLine BandLine::of(const YcBand& band) {
  const YcBand& whole = wholeBandOf(band);
  if (&whole == &band) return {&band};
  const YcPort* const port = static_cast<const YcPortBand&>(band).getPortOwner();
  return {&whole, port ? port->getCode().offset() : 0};
}

// A middle piece leads to both ports, as does an only one. Otherwise `isLast` serves as the index:
// 0 for the start port, 1 for the end port.
PortPair sharedPortsOf(PortPair ofLink, bool isFirst, bool isLast) {
  return isFirst == isLast ? ofLink : PortPair{ofLink[isLast], nullptr};
}

// Only ports that face into the stretch give up their rank. From a port at +1 in rank 2 to one at
// −1 in rank 5, the part from the far edge of 2 to the near edge of 5 remains. If both face each
// other within one rank, the edges cross and nothing does.
std::optional<std::array<Place, 2>> privatePartOf(Place from, Place to) {
  if (from.order() > to.order()) std::swap(from, to);
  if (from.step == Place::atPort) from = {from.band->getRootBand(), Place::atEdge};
  if (to.step == -Place::atPort) to = {to.band->getRootBand(), -Place::atEdge};
  if (from.order() > to.order()) return {};
  return std::array{from, to};
}

// A place that is kept: its band may leave the raster meanwhile, but not end.
struct BandOccupancy::HeldPlace {
  Ref<YcBand> band;
  int step;
  // Computed at each call, because indices shift as bands come and go. The sorted containers stay
  // valid only while the bands keep their relative order.
  int64_t order() const { return Place{band.get(), step}.order(); }
  bool operator<(const HeldPlace& other) const {
    return band == other.band ? step < other.step : order() < other.order();
  }
};

// Claims that overlap, with the ports that all of them have had. It reaches from the first of their
// starts to the last of their ends.
struct BandOccupancy::Run {
  // Elements of a set are const, yet a run changes while it stands in its shelf, hence `mutable`.
  // It must never be compared while empty, as its order is read from its first start.
  mutable std::multimap<HeldPlace, const Claim*> starts;
  mutable std::multiset<HeldPlace> ends;
  mutable PortPair ports;

  int64_t from() const { return starts.begin()->first.order(); }
  int64_t to() const { return ends.rbegin()->order(); }
};

struct BandOccupancy::ByStart {
  using is_transparent = void;
  bool operator()(const Run& a, const Run& b) const { return a.from() < b.from(); }
  bool operator()(const Run& a, int64_t b) const { return a.from() < b; }
  bool operator()(int64_t a, const Run& b) const { return a < b.from(); }
};

// The runs of one kind along one line. They lie apart, so their order holds as they grow.
struct BandOccupancy::Shelf {
  using Runs = std::multiset<Run, ByStart>;
  Runs runs;

  // With runs 4..8 and 12..16, place 6 gives the first and place 10 the second. Past the last run
  // it gives the end.
  Runs::const_iterator firstReaching(int64_t place) const {
    const auto behind = runs.upper_bound(place);
    return behind != runs.begin() && std::prev(behind)->to() >= place ? std::prev(behind) : behind;
  }
};

struct BandOccupancy::Claim {
  KlObject* owner;
  Key shelf;
  // Its own entries, so that it can be removed without a search or a comparison.
  Shelf::Runs::const_iterator run = {};
  std::multimap<HeldPlace, const Claim*>::iterator start = {};
  std::multiset<HeldPlace>::iterator end = {};
};

BandOccupancy::BandOccupancy(const YcChart& chart) : chart_(chart) {}
BandOccupancy::~BandOccupancy() = default;

void BandOccupancy::forget() {
  isCurrent_ = false;
  claims_.clear();
  shelves_.clear();
}

template <class Work>
void BandOccupancy::change(const Work& work) {
  try {
    work();
  } catch (...) {
    forget();
    throw;
  }
}

// Marked as current before reading; a failure takes that back through `forget`. A chart without a
// project counts as read and empty.
void BandOccupancy::readChart() {
  if (std::exchange(isCurrent_, true) || !chart_.getProject()) return;
  change([&] {
    for (YcStructNode* const node : collectShownChartNodes(chart_)) claimCell(*node);
    for (const YcProjectLink* const link : chart_.getProject()->getLinks()) {
      if (YcChartLink* const shown = link->findChartLink(chart_)) claimPath(*shown);
    }
  });
}

void BandOccupancy::claim(KlObject& owner, Kind kind, BandLine line, Place a, Place b,
                          PortPair ports) {
  if (a.order() > b.order()) std::swap(a, b);
  auto made = std::make_unique<Claim>(Claim{&owner, {line.band, line.offset, kind}});
  std::unique_ptr<Shelf>& shelf = shelves_[made->shelf];
  if (!shelf) shelf = std::make_unique<Shelf>();
  Claim& claim = *made;
  std::vector<std::unique_ptr<Claim>>& ofOwner = claims_[&owner];
  // With this room reserved, the final push_back can't throw once a run points to the claim.
  ofOwner.reserve(ofOwner.size() + 1);

  const auto enter = [&](const Run& run) {
    claim.end = run.ends.insert({b.band, b.step});
    claim.start = run.starts.insert({{a.band, a.step}, &claim});
  };
  // If this run starts behind `a`, the one before it ends short of `a`, so its start can move down
  // to `a` without upsetting the order of the shelf.
  claim.run = shelf->firstReaching(a.order());
  if (claim.run != shelf->runs.end() && claim.run->from() <= b.order()) {
    enter(*claim.run);
    claim.run->ports = portsInCommon(claim.run->ports, ports);
  } else {
    Run run{{}, {}, ports};
    // Entered before the insertion, which compares by the first start. The iterators stored in the
    // claim survive the move.
    enter(run);
    claim.run = shelf->runs.insert(std::move(run));
  }
  ofOwner.push_back(std::move(made));
}

void BandOccupancy::add(YcStructNode& node) {
  // Before the first question there is nothing to update, since `readChart` will go through the
  // whole chart.
  if (isCurrent_) change([&] { claimCell(node); });
}

void BandOccupancy::add(YcChartLink& link) {
  if (isCurrent_) change([&] { claimPath(link); });
}

void BandOccupancy::claimCell(YcStructNode& node) {
  // A node that is already claimed keeps its old cell, so one that moves must be removed first.
  if (!node.isPlaced() || claims_.contains(&node)) return;
  // Claimed along both its row and its column, so that questions along either axis meet it.
  claim(node, Kind::node, {node.getRow()}, {node.getColumn()}, {node.getColumn()});
  claim(node, Kind::node, {node.getColumn()}, {node.getRow()}, {node.getRow()});
}

void BandOccupancy::claimPath(YcChartLink& link) {
  const YcUnqLinkSect* const head = link.getSection();
  if (!link.isDrawn() || head->isA() == YcPortConnector::classId) return;
  const PortPair ports{head->getStartPort(), head->getEndPort()};
  const auto liesInBands = [](const YcPort* port) { return port && port->isPlaced(); };
  std::size_t lane = 0;
  const std::vector<YcBand*> bands = bandsOfPath(*head, lane);
  // Checked before the first claim, so that a link enters with all its pieces or not at all.
  if (!std::ranges::all_of(ports, liesInBands) || std::ranges::count(bands, nullptr) > 0) return;

  for (std::size_t i = 0; i < bands.size(); ++i) {
    const bool isFirst = i == 0;
    const bool isLast = i + 1 == bands.size();
    // Each piece reaches from the band before it to the band after it, and the outer ones to their
    // ports. Neighbouring pieces thus both cover the corner where they meet.
    const Place from = isFirst ? Place::of(*ports[0]) : Place{bands[i - 1]};
    const Place to = isLast ? Place::of(*ports[1]) : Place{bands[i + 1]};
    const BandLine line = BandLine::of(*bands[i]);
    claim(link, isFirst && isLast ? Kind::straightLink : Kind::piece, line, from, to,
          sharedPortsOf(ports, isFirst, isLast));
    if (i != lane || !head->getAnnotationBox()) continue;
    if (const auto own = privatePartOf(from, to)) {
      // Entered without the line's offset, as an annotation blocks every line of its band;
      // `roomFor` asks for it the same way.
      claim(link, Kind::annotation, {line.band}, own->front(), own->back());
    }
  }
}

void BandOccupancy::remove(const KlObject& nodeOrLink) {
  // Extracting keeps the claims alive until the loop is done. An unknown node or link is passed
  // over.
  const auto leaving = claims_.extract(&nodeOrLink);
  if (!leaving) return;
  for (const std::unique_ptr<Claim>& claim : leaving.mapped()) {
    claim->run->starts.erase(claim->start);
    claim->run->ends.erase(claim->end);
    if (!claim->run->starts.empty()) continue;
    const auto shelf = shelves_.find(claim->shelf);
    // Erased by iterator, since a comparison would read the start of a run that has none left.
    shelf->second->runs.erase(claim->run);
    if (shelf->second->runs.empty()) shelves_.erase(shelf);
  }
}

std::vector<const BandOccupancy::Run*> BandOccupancy::runsIn(Kind kind, BandLine line,
                                                             Stretch stretch, std::size_t most) {
  // Must come before the lookup, which would otherwise miss what the chart holds.
  readChart();
  std::vector<const Run*> found;
  const auto shelf = shelves_.find({line.band, line.offset, kind});
  if (shelf == shelves_.end() || stretch.isEmpty()) return found;
  for (auto run = shelf->second->firstReaching(stretch.from);
       run != shelf->second->runs.end() && run->from() <= stretch.to && found.size() < most;
       ++run) {
    found.push_back(&*run);
  }
  return found;
}

BandOccupancy::Room BandOccupancy::roomFor(BandLine line, Stretch stretch, PortPair ports,
                                           bool isWhole) {
  // It can join one run of its own kind, and lie on one of the other kind at each port.
  const Kind own = isWhole ? Kind::straightLink : Kind::piece;
  Room room = Room::free;
  for (const Kind kind : {Kind::piece, Kind::straightLink}) {
    const std::size_t most = kind == own ? 1 : ports.size();
    // One more than is allowed suffices to tell that there are too many. An empty stretch meets no
    // runs and so counts as free.
    const std::vector<const Run*> runs = runsIn(kind, line, stretch, most + 1);
    if (runs.size() > most) return Room::taken;
    for (const Run* const run : runs) {
      if (!sharePort(run->ports, ports)) return Room::taken;
      room = Room::shared;
    }
  }
  for (const Kind kind : {Kind::node, Kind::annotation}) {
    if (!runsIn(kind, {line.band}, stretch, 1).empty()) return Room::taken;
  }
  return room;
}

bool BandOccupancy::isUnused(BandLine line, Stretch stretch) {
  // Without ports nothing can be shared, so any run in the way makes it taken.
  return roomFor(line, stretch, {}, false) == Room::free;
}

std::vector<YcStructNode*> BandOccupancy::nodesIn(YcBand& band, Stretch stretch) {
  std::vector<YcStructNode*> nodes;
  for (const Run* const run : runsIn(Kind::node, {band.getNodeBand()}, stretch, SIZE_MAX)) {
    // Node claims are single points, so all those in a run lie at the same place and need no check
    // of their own.
    for (const auto& [start, claim] : run->starts) {
      nodes.push_back(static_cast<YcStructNode*>(claim->owner));
    }
  }
  return nodes;
}

bool BandOccupancy::holdsNode(Crossing cell) {
  return !nodesIn(*cell.row, Stretch::at({cell.column->getNodeBand()})).empty();
}

std::vector<YcChartLink*> BandOccupancy::linksThrough(Crossing cell) {
  // Read up front, so that `shelves_` doesn't change under the loop below.
  readChart();
  std::vector<YcChartLink*> links;
  for (const Axis axis : bothAxes) {
    const YcBand* const band = cell[axis]->getNodeBand();
    const Stretch place = Stretch::at({cell[across(axis)]->getNodeBand()});
    // The lowest key of this band; from there the loop passes through all its offsets and kinds.
    for (auto shelf = shelves_.lower_bound({band, INT32_MIN, Kind{}});
         shelf != shelves_.end() && std::get<0>(shelf->first) == band; ++shelf) {
      const auto [_, offset, kind] = shelf->first;
      if (kind != Kind::piece && kind != Kind::straightLink) continue;
      for (const Run* const run : runsIn(kind, {band, offset}, place, 1)) {
        for (const auto& [start, claim] : run->starts) {
          // A run can cover the cell where one of its claims doesn't: of 4..8 and 6..12, only the
          // second holds 10.
          if (start.order() > place.to || claim->end->order() < place.from) continue;
          links.push_back(static_cast<YcChartLink*>(claim->owner));
        }
      }
    }
  }
  // A link that turns in this very cell has a piece on each axis and can be listed twice.
  return links;
}

}  // namespace engine
