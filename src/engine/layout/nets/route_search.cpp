#include "engine/layout/nets/route_search.h"

#include <algorithm>

#include "engine/links/port.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

using Room = BandOccupancy::Room;

// One piece of a route that is being planned: in a band that is there, or in a track of a rank that
// is yet to be chosen or made.
struct Leg {
  enum class State { inBand, open, innermost, outermost };

  State state = State::inBand;
  YcBand* band = nullptr;  // else the rank
  int side = 0;            // of the rank's nodes: −1 or +1

  static Leg in(YcBand* band) { return {State::inBand, band}; }
  static Leg beside(const YcBand& nodes, int side) {
    return {State::open, nodes.getRootBand(), side};
  }
  static Leg trackAt(const YcPort& port) {
    return beside(*port.getFromBand(), port.getCode().outwardSign());
  }
  Leg as(State newState) const { return {newState, band, side}; }

  // Where it crosses its neighbours. An open one may lie anywhere between the two.
  Place nearest() const {
    if (state == State::inBand) return {band};
    if (state == State::outermost) return farthest();
    return {band->getNodeBand(), side * Place::beforeTracks};
  }
  Place farthest() const {
    const bool reachesOut = state == State::open || state == State::outermost;
    return reachesOut ? Place{band, side * Place::behindTracks} : nearest();
  }
};

struct Plan {
  std::vector<Leg> legs;
  std::size_t lane;
};

// The band in which a node's links run, also where its port has a sub-band there.
YcBand* ownBandOf(const YcPort& port) { return port.getRowOrColumn(port.getOrientation()); }

bool lieInLine(const YcPort& start, const YcPort& end) {
  if (start.getOrientation() != end.getOrientation() || ownBandOf(start) != ownBandOf(end)) {
    return false;
  }
  const auto heightOf = [](const YcPort& port) {
    return along(port.findPoint().value_or(kNowhere), port.getOrientation());
  };
  return heightOf(start) == heightOf(end);
}

// ---- The plans, the best one first. The last has a lane of its own.

Plan planWithLane(const RouteQuest& quest, Leg lane, bool exitTrack, bool entryTrack) {
  Plan plan{{}, 0};
  if (exitTrack) plan.legs = {Leg::in(quest.start.getBand()), Leg::trackAt(quest.start)};
  plan.lane = plan.legs.size();
  plan.legs.push_back(lane);
  if (entryTrack) {
    plan.legs.insert(plan.legs.end(), {Leg::trackAt(quest.end), Leg::in(quest.end.getBand())});
  }
  return plan;
}

Plan planInBand(const RouteQuest& quest, YcBand* lane) {
  const bool atStart = lane == ownBandOf(quest.start);
  const bool atEnd = lane == ownBandOf(quest.end);
  if (atStart && (!atEnd || lieInLine(quest.start, quest.end))) {
    return planWithLane(quest, Leg::in(quest.start.getBand()), false, !atEnd);
  }
  return planWithLane(quest, Leg::in(atEnd ? quest.end.getBand() : lane), true, !atEnd);
}

Plan planAsWished(const RouteQuest& quest) {
  Plan plan = planInBand(quest, quest.lane);
  for (std::size_t i = 0; i < plan.legs.size(); ++i) {
    YcBand* const wished = i < plan.lane ? quest.exitTrack : quest.entryTrack;
    if (plan.legs[i].state == Leg::State::open && wished) plan.legs[i] = Leg::in(wished);
  }
  return plan;
}

std::vector<Plan> plansAlongFlow(const RouteQuest& quest) {
  std::vector<YcBand*> lanes{ownBandOf(quest.end), ownBandOf(quest.start)};
  if (quest.order == LaneOrder::sourceFirst) std::ranges::reverse(lanes);
  if (quest.lane) lanes.insert(lanes.begin(), quest.lane);
  lanes.erase(std::unique(lanes.begin(), lanes.end()), lanes.end());

  std::vector<Plan> plans;
  if (quest.lane && (quest.exitTrack || quest.entryTrack)) plans.push_back(planAsWished(quest));
  for (YcBand* const lane : lanes) plans.push_back(planInBand(quest, lane));
  plans.push_back(planWithLane(quest, Leg::beside(*ownBandOf(quest.start), +1), true, true));
  return plans;
}

// At least one port lies across the flow.
std::vector<Plan> plansAcrossFlow(const RouteQuest& quest) {
  const Leg start = Leg::in(quest.start.getBand());
  const Leg end = Leg::in(quest.end.getBand());
  const Leg exit = Leg::trackAt(quest.start);
  const Leg entry = Leg::trackAt(quest.end);
  if (quest.start.getOrientation() != quest.end.getOrientation()) {
    return {{{start, exit, entry, end}, quest.start.getOrientation() == quest.laneAxis ? 2u : 1u}};
  }

  std::vector<Plan> plans;
  if (lieInLine(quest.start, quest.end)) {
    plans.push_back({{start}, 0});
  } else {
    plans.push_back({{start, exit, end}, 1});
  }
  const bool fromBefore = Place{start.band}.order() < Place{end.band}.order();
  plans.push_back({{start, exit, Leg::beside(*end.band, fromBefore ? -1 : +1), entry, end}, 1});
  return plans;
}

// ---- Choosing tracks

class TrackChoice {
 public:
  TrackChoice(BandOccupancy& occupancy, const RouteQuest& quest)
      : occupancy_(occupancy), quest_(quest) {}

  // Each track is chosen once, and taken back only for the sake of the lane.
  bool complete(Plan& plan) const {
    if (!fitsAround(plan, plan.lane)) return false;
    if (plan.legs[plan.lane].state != Leg::State::open) return completeBesideLane(plan);
    for (const Leg& lane : candidatesFor(plan, plan.lane)) {
      Plan trial = plan;
      trial.legs[plan.lane] = lane;
      if (fitsAround(trial, plan.lane) && completeBesideLane(trial)) {
        plan = std::move(trial);
        return true;
      }
    }
    return false;
  }

  // The one that is wished, else the band behind the source's rank, else that rank.
  YcBand* findAnnotationBand(const Plan& plan) const {
    const Stretch lane = stretchOf(plan, plan.lane);
    const Axis axis = across(plan.legs[plan.lane].band->getOrientation());
    YcBand* const own = quest_.start.getRowOrColumn(axis)->getRootBand();
    for (YcBand* const band :
         {quest_.annotationBand, own->getRaster().getNextBand(axis, own, BandType::rank), own}) {
      if (!band || band->getOrientation() != axis) continue;
      const int64_t place = Place{band->getNodeBand()}.order();
      if (lane.from < place && place < lane.to) return band->getNodeBand();
    }
    return nullptr;
  }

 private:
  bool completeBesideLane(Plan& plan) const {
    for (std::size_t i = 0; i < plan.legs.size(); ++i) {
      const bool isOpen = plan.legs[i].state == Leg::State::open;
      if (isOpen ? !settle(plan, i) : roomOf(plan, i) == Room::taken) return false;
    }
    return !quest_.annotated || hasRoomForAnnotation(plan);
  }

  bool settle(Plan& plan, std::size_t index) const {
    return std::ranges::any_of(candidatesFor(plan, index), [&](const Leg& track) {
      plan.legs[index] = track;
      return fitsAround(plan, index);
    });
  }

  // Tracks in which links of its ports run already, other ones with room, then new ones. Where many
  // lie beside each other, it asks only the nearest.
  std::vector<Leg> candidatesFor(Plan plan, std::size_t index) const {
    constexpr int most = 100;
    const Leg open = plan.legs[index];
    const auto step = open.side < 0 ? &YcBand::getPrevSibling : &YcBand::getNextSibling;
    std::vector<Leg> candidates;
    std::size_t shared = 0;
    YcBand* track = open.band->getNodeBand();
    for (int asked = 0; asked < most && (track = (track->*step)()); ++asked) {
      plan.legs[index] = Leg::in(track);
      const Room room = roomOf(plan, index);
      if (room == Room::shared) candidates.insert(candidates.begin() + shared++, Leg::in(track));
      if (room == Room::free) candidates.push_back(Leg::in(track));
    }
    candidates.push_back(open.as(Leg::State::innermost));
    candidates.push_back(open.as(Leg::State::outermost));
    return candidates;
  }

  bool fitsAround(const Plan& plan, std::size_t index) const {
    for (std::size_t i = index > 0 ? index - 1 : 0; i <= index + 1 && i < plan.legs.size(); ++i) {
      if (roomOf(plan, i) == Room::taken) return false;
    }
    return true;
  }

  Room roomOf(const Plan& plan, std::size_t index) const {
    const bool isFirst = index == 0;
    const bool isLast = index + 1 == plan.legs.size();
    const bool turnsBack = !isFirst && !isLast &&
                           plan.legs[index - 1].state == Leg::State::inBand &&
                           plan.legs[index - 1].band == plan.legs[index + 1].band;
    if (turnsBack) return Room::taken;
    if (plan.legs[index].state != Leg::State::inBand) return Room::free;
    return occupancy_.roomFor(BandLine::of(*plan.legs[index].band), stretchOf(plan, index),
                              sharedPortsOf({&quest_.start, &quest_.end}, isFirst, isLast),
                              isFirst && isLast);
  }

  // What a piece covers in any case, wherever the open tracks at its ends come to lie.
  Stretch stretchOf(const Plan& plan, std::size_t index) const {
    const auto zoneOf = [&](bool atPort, const YcPort& port, std::size_t neighbour) {
      if (atPort) return Stretch::at(Place::of(port));
      const int64_t near = plan.legs[neighbour].nearest().order();
      const int64_t far = plan.legs[neighbour].farthest().order();
      return Stretch{std::min(near, far), std::max(near, far)};
    };
    const Stretch a = zoneOf(index == 0, quest_.start, index - 1);
    const Stretch b = zoneOf(index + 1 == plan.legs.size(), quest_.end, index + 1);
    return {std::min(a.to, b.to), std::max(a.from, b.from)};
  }

  // Where the lane crosses no band for it, the annotation lies on the corner before the lane.
  bool hasRoomForAnnotation(const Plan& plan) const {
    const std::size_t lane = plan.lane;
    if (lane == 0 && !findAnnotationBand(plan)) return false;
    if (plan.legs[lane].state != Leg::State::inBand) return true;
    const auto own = privatePartOf(
        lane == 0 ? Place::of(quest_.start) : plan.legs[lane - 1].nearest(),
        lane + 1 == plan.legs.size() ? Place::of(quest_.end) : plan.legs[lane + 1].nearest());
    return own && occupancy_.isUnused(BandLine::of(*plan.legs[lane].band),
                                      {own->front().order(), own->back().order()});
  }

  BandOccupancy& occupancy_;
  const RouteQuest& quest_;
};

YcBand* makeTrack(const Leg& leg) {
  YcBand& rank = *leg.band;
  YcBand* const outermost = leg.side < 0 ? rank.getFirstSubBand() : rank.getLastSubBand();
  return rank.getRaster().insertBand(
      rank.getOrientation(), BandType::link, leg.side < 0 ? Placement::before : Placement::after,
      leg.state == Leg::State::outermost ? outermost : rank.getNodeBand());
}

}  // namespace

BandRoute findRoute(BandOccupancy& occupancy, const RouteQuest& quest) {
  const bool alongFlow = quest.start.getOrientation() == quest.laneAxis &&
                         quest.end.getOrientation() == quest.laneAxis;
  const std::vector<Plan> plans = alongFlow ? plansAlongFlow(quest) : plansAcrossFlow(quest);
  const TrackChoice choice(occupancy, quest);

  // New tracks next to the nodes are the last resort: nothing can lie there, or on the way to them.
  Plan chosen = plans.back();
  for (Plan plan : plans) {
    if (!choice.complete(plan)) continue;
    chosen = std::move(plan);
    break;
  }

  BandRoute route{.bands = {}, .lane = chosen.lane};
  for (Leg& leg : chosen.legs) {
    if (leg.state != Leg::State::inBand) leg = Leg::in(makeTrack(leg));
    route.bands.push_back(leg.band);
  }
  if (quest.annotated) {
    YcBand* const crossed = choice.findAnnotationBand(chosen);
    route.annotationBand = crossed ? crossed : route.bands[route.lane - 1];
  }
  return route;
}

}  // namespace engine
