#include "engine/layout/link_tracks.h"

#include <algorithm>
#include <cstdlib>
#include <utility>
#include <vector>

#include "engine/core/bars/sub_rows.h"
#include "engine/core/chart/chart.h"
#include "engine/graph/chart_node.h"
#include "engine/layers/compound.h"
#include "engine/links/band_lines.h"
#include "engine/links/bars_in_rows.h"
#include "engine/links/connector_route.h"
#include "engine/links/port.h"
#include "engine/links/unique_section.h"
#include "engine/raster/bands/bar_bands.h"
#include "engine/raster/bands/time_band.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

constexpr int32_t kRowTrackDistance = 105;

// Lines that end close to each other would look like one; and their corners are no part of them.
Span withCorners(Span range, int32_t half) { return {range.from - 2 * half, range.to + 2 * half}; }

// The tracks in the way of a line over a range of y. They are looked up once for all the places
// nearby where it may lie.
class TakenTracks {
 public:
  TakenTracks(YcTimeBand& times, Span range, int32_t half)
      : times_(times), range_(withCorners(range, half)), half_(half) {}

  // From there on to that side. Nothing where it would pass dozens of tracks: then there is no
  // room.
  std::optional<int32_t> findFreeCenter(int32_t start, bool left) {
    constexpr int most = 60;
    int32_t center = start;
    for (int passed = 0; const auto track = findTouched(center); ++passed) {
      if (passed == most) return {};
      center = track->middle() + (left ? -2 : 2) * half_;
    }
    return center;
  }

 private:
  std::optional<Span> findTouched(int32_t center) {
    if (!known_.contains(center - 3 * half_) || !known_.contains(center + half_)) {
      const int32_t reach = known_.length() + 10 * half_;
      known_ = {center - reach, center + reach};
      taken_ = times_.tracks().findTracks(times_, known_, range_);
    }
    const auto track = std::ranges::partition_point(
        taken_, [&](const auto& one) { return one.place.to <= center - half_; });
    if (track == taken_.end() || track->place.from >= center + half_) return {};
    return track->place;
  }

  YcTimeBand& times_;
  const Span range_;
  const int32_t half_;
  std::vector<TrackIndex::Found> taken_;
  Span known_{1, 0};
};

// What a vertical line meets in the rows that it passes.
struct Obstacles {
  int bars = 0;    // that it crosses
  int names = 0;   // beside them, and milestones
  int arrows = 0;  // places beside bars where other links come in
  int edges = 0;   // of bars, along which it would run

  int weight(int ofName) const { return 4 * bars + ofName * names + 6 * arrows + 20 * edges; }
};

// The rows that a vertical line is to pass. Their bars are looked up once for all the places nearby
// where it may lie.
class PassedRows {
 public:
  // Names still move away from their bars when links come there: a line keeps so far from them.
  static int32_t roomBesideNames(const YcChart& chart) {
    return chart.getLinkTrackWidth() / 2 + 2 * chart.getPortSymbolSize();
  }

  PassedRows(const YcTimeBand& times, Span range, int32_t roomBesideNames,
             const YcGraphObject* besideBar = nullptr)
      : range_(range),
        besideBar_(besideBar),
        roomBesideNames_(roomBesideNames),
        half_(times.getChart()->getLinkTrackWidth() / 2),
        arrow_(times.getChart()->getPortSymbolSize()),
        rows_(levelsPassed(*times.getChart(), range)) {
    // Links come in at the middle. Where the line itself ends there, they don't count.
    std::erase_if(rows_, [&](const YcGraphObjBand* row) {
      return !range.contains(row->getCenter() - kAsideOfMiddle);
    });
  }

  Obstacles meetingLineAt(int32_t x) {
    if (!known_.contains(x)) lookAround(x);
    Obstacles found;
    for (auto bar = bars_.begin(); bar != bars_.end();) {
      const auto next = std::find_if(bar, bars_.end(), [&](auto& b) { return b.row != bar->row; });
      addObstacles({bar, next}, x, found);
      bar = next;
    }
    return found;
  }

 private:
  static constexpr int32_t kAsideOfMiddle = 60;

  struct Bar {
    const YcGraphObjBand* row;
    const YcCompoundObj* bar;
    Span body;
  };

  void lookAround(int32_t x) {
    constexpr int32_t reach = 3000;
    known_ = {x - reach, x + reach};
    bars_.clear();
    for (YcGraphObjBand* const row : rows_) {
      findBarIn(*row, known_, [&](const YcCompoundObj& bar) {
        bars_.push_back({row, &bar, along(bar.getLayerBox(), Axis::x)});
        return false;  // all of them
      });
    }
  }

  void addObstacles(std::span<const Bar> inRow, int32_t x, Obstacles& found) const {
    const auto isNear = [&](int32_t distance) {
      return [x, distance](const Bar& bar) {
        return overlaps(bar.body, {x - distance, x + distance});
      };
    };
    if (const auto met = std::ranges::find_if(inRow, isNear(half_)); met != inRow.end()) {
      if (isMilestone(*met->bar)) {
        ++found.names;
        return;
      }
      const int32_t toEdge = std::min(std::abs(x - met->body.from), std::abs(x - met->body.to));
      ++(toEdge <= half_ ? found.edges : found.bars);
      return;
    }
    const int32_t y = inRow.front().row->getCenter() - kAsideOfMiddle, room = roomBesideNames_;
    found.names += std::ranges::any_of(inRow, [&](const Bar& bar) {
      return bar.bar != besideBar_ && bar.bar->hasLabelAt({x - room, y, x + room, y + 1});
    });
    const bool endsThere = inRow.front().row->getCenter() + kAsideOfMiddle >= range_.to;
    found.arrows += !endsThere && std::ranges::any_of(inRow, isNear(half_ + arrow_));
  }

  const Span range_;
  const YcGraphObject* const besideBar_;  // whose name makes room for the line
  const int32_t roomBesideNames_;
  const int32_t half_;  // of the line's width
  const int32_t arrow_;
  std::vector<YcGraphObjBand*> rows_;
  std::vector<Bar> bars_;  // by row
  Span known_{1, 0};
};

int32_t keptIn(const YcBand& timeBand, int32_t center, int32_t half) {
  return std::max(timeBand.from() + half, std::min(center, timeBand.to() - half));
}

// Where there is no room for another one.
YcBand* findTrackAt(YcTimeBand& band, int32_t center, Span range, int32_t half) {
  const auto there = band.tracks().findTracks(band, {center - 2 * half, center}, range);
  return there.empty() ? nullptr : there.front().track;
}

// The best of the free places nearby; each one further out has to be worth it.
TrackPlace findClearPlace(YcTimeBand& band, const TrackWish& wish, int32_t half) {
  using enum TrackWish::Reach;
  const bool left = wish.search == TrackSearch::left;
  const int places = wish.reach == nearest ? 1 : wish.reach == nearby ? 8 : 60;
  const int weightOfName = wish.reach == pastNames ? places : 10;
  const int32_t wanted = wish.x + wish.offset;
  TakenTracks taken(band, wish.range, half);
  std::optional<int32_t> place = taken.findFreeCenter(wanted, left);
  if (!place) {  // nor is there a way past names
    const int32_t center = keptIn(band, wanted, half);
    return {center, wish.reach == pastNames, findTrackAt(band, center, wish.range, half)};
  }
  TrackPlace best{*place};
  int lowest = INT32_MAX;
  PassedRows rows(band, wish.range, PassedRows::roomBesideNames(*band.getChart()), wish.besideBar);
  for (int i = 0; i < places && lowest > i; ++i) {
    if (i > 0) place = taken.findFreeCenter(*place + (left ? -2 : 2) * half, left);
    if (!place) break;
    const int32_t center = keptIn(band, *place, half);
    const Obstacles found = rows.meetingLineAt(center);
    const int weight = found.weight(weightOfName) + i;
    if (weight < lowest) {
      lowest = weight;
      best = {center, found.names > 0};
      if (center != *place) best.track = findTrackAt(band, center, wish.range, half);
    }
    if (center != *place) break;  // the edge, where all meet that find no place before
  }
  return best;
}

using RowTracks = std::vector<YcGraphObjBand*>;

RowTracks collectTracks(const YcBand& row) {
  RowTracks tracks;
  for (const Ref<YcBand>& band : row.subBands()) {
    auto* const track = dynamic_cast<YcGraphObjBand*>(band.get());
    if (track && track->getTrackOffset() != YcGraphObjBand::noTrackOffset) tracks.push_back(track);
  }
  return tracks;
}

// Its line would lie too close to one at that distance from the row's centre.
bool isNear(const YcGraphObjBand& track, int32_t offset) {
  return std::abs(int64_t{track.getTrackOffset()} - offset) < kRowTrackDistance;
}

bool isSharedWith(YcLinkSection& section, const YcPort& port) {
  return std::ranges::all_of(section.collectUniqueSections(), [&](const YcUnqLinkSect* link) {
    return link->getStartPort() == &port || link->getEndPort() == &port;
  });
}

bool isFreeFor(const YcGraphObjBand& track, Span range, const YcPort& port) {
  constexpr int crowded = 32;  // to look at more would take long
  if (track.getObjectCount() > crowded) return false;
  const int32_t corners = track.getChart()->getLinkTrackWidth();
  for (YcGraphObject* const object : track.objects()) {
    auto* const section = dynamic_cast<YcLinkSection*>(object);
    if (!section) continue;
    const Line line = section->getEndPoints();
    const Span taken = along(rectAround(line.start, line.end), Axis::x);
    const bool meets = overlaps(range, {taken.from - corners, taken.to + corners});
    if (meets && !isSharedWith(*section, port)) return false;
  }
  return true;
}

// Where links can run between the edge of a row and the bar of the port, from the outermost line
// on.
std::vector<int32_t> linesAlongEdge(const YcBand& row, Side edge, const YcPort& port) {
  constexpr std::size_t most = 8;
  const YcBand& whole = *row.getRootBand();
  const RectWd box = port.getNode()->getInnerBox();
  const bool above = edge == Side::top;
  const int32_t bar = above ? box.y1 : box.y2;
  const int32_t outwards = above ? -kRowTrackDistance : kRowTrackDistance;
  // Clear of the links that run along the edge of the next row.
  const int32_t limit = (above ? whole.from() : whole.to()) - outwards / 2;
  const int32_t corridor = corridorAtEdge(row, edge);
  std::vector<int32_t> lines{above ? std::max(corridor, limit) : std::min(corridor, limit)};
  while (lines.size() < most && (lines.back() - bar) / (outwards / 2) >= 3) {
    lines.push_back(lines.back() - outwards);
  }
  return lines;
}

}  // namespace

TrackPlace findTrackPlace(YcBand& timeBand, const TrackWish& wish) {
  const int32_t half = timeBand.getChart()->getLinkTrackWidth() / 2;
  auto* const times = dynamic_cast<YcTimeBand*>(&timeBand);
  if (times && wish.search != TrackSearch::none) return findClearPlace(*times, wish, half);
  return {keptIn(timeBand, wish.x + wish.offset, half)};
}

YcBarSubColumnBand& createLinkTrack(YcBand& timeBand, int32_t x, int32_t center) {
  const auto track = make<YcBarSubColumnBand>(timeBand.getChart(), x, center - x);
  timeBand.insertSubBand(*track, Placement::atEnd);
  return *track;
}

bool isFreeForTrack(YcBand& timeBand, int32_t x, Span range, int32_t distance) {
  auto* const times = dynamic_cast<YcTimeBand*>(&timeBand);
  const int32_t half = timeBand.getChart()->getLinkTrackWidth() / 2;
  const Span near{x - half - distance + 1, x - half + distance - 1};
  if (!times) return true;
  if (!times->tracks().findTracks(*times, near, withCorners(range, half)).empty()) return false;
  // A straight way is worth passing close to a name.
  const Obstacles found = PassedRows(*times, range, kRoomBesideNames).meetingLineAt(x);
  return found.edges == 0 && found.names == 0;
}

YcBand& ensureRowTrack(YcBand& row, Side edge, Span range, const YcPort& port) {
  const RowTracks tracks = collectTracks(row);
  const std::vector<int32_t> lines = linesAlongEdge(row, edge, port);
  const auto free = std::ranges::find_if(lines, [&](int32_t y) {
    return std::ranges::all_of(tracks, [&](const YcGraphObjBand* track) {
      return !isNear(*track, y - row.getCenter()) || isFreeFor(*track, range, port);
    });
  });
  const int32_t y = free == lines.end() ? lines.front() : *free;
  const int32_t offset = y - row.getCenter();
  const auto present =
      std::ranges::find_if(tracks, [&](const auto* track) { return isNear(*track, offset); });
  if (present != tracks.end()) return **present;

  const auto track = make<YcGraphObjBand>(row.getChart(), Axis::row, BandType::link);
  track->setTrackOffset(offset);
  row.insertSubBand(*track, Placement::atEnd);
  const int32_t half = row.getChart()->getLinkTrackWidth() / 2;
  track->setSpan({y - half, y + half});
  return *track;
}

}  // namespace engine
