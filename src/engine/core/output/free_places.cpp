/*
 * Finds where free containers and their clips lie once the bands of a chart have changed size for
 * an output, and on which page each belongs. The constructor ties positions and clip corners to
 * the bands below them, so it has to run before the bands change. measure() turns these ties back
 * into coordinates of the whole chart, and find() moves a copy of the result onto one page.
 * onScreen needs none of this and takes the container's current values.
 */
#include "engine/core/output/free_places.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/raster/areas/free_container.h"
#include "engine/raster/areas/nine_points.h"
#include "engine/raster/bands/time_band.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

// By how much a stretch has to move to lie within another one, or at least to begin there.
int32_t wayInto(Span room, Span span) {
  // For a room of 0 to 100, a stretch from 90 to 120 moves by -20. One from 50 to 200 is too long
  // and moves by -50, so that it begins at 0: the start wins over the end.
  return std::max(std::min(room.to - span.to, 0), room.from - span.from);
}

// The same for a container, whose frame has its last line behind the box.
int32_t wayForFrame(Span room, Span box) {
  constexpr int32_t line = 27;  // a pixel
  // A room narrower than the line shrinks to nothing at its start instead of ending before it
  // begins.
  return wayInto({room.from, std::max(room.to - line, room.from)}, box);
}

// What hangs at something that lies elsewhere goes with that.
void moveIntoClip(const YcFreeRectOC& container, std::optional<PointWd> hangsAt,
                  FreePlaces::Place& place) {
  // An empty clip means that there is none, and the place stays as it is.
  if (place.clip == RectWd{} || !place.isShown) return;
  const RectWd box = boxAt(place.position, container.originCode, container.getSize());
  // A box outside the clip still shows when the point it hangs at lies inside; the loop below then
  // pulls it in.
  place.isShown =
      overlaps(box, place.clip) || contains(place.clip, hangsAt.value_or(place.position));
  if (!place.isShown) return;
  for (const Axis axis : bothAxes) {
    along(place.position, axis) += wayForFrame(along(place.clip, axis), along(box, axis));
  }
}

// Pages are counted from 1. Of two that are equally near, the one before counts.
int32_t nearestPageWithRoom(const std::vector<int32_t>& edges, Span clip, int32_t needed,
                            int32_t wanted) {
  // One edge more than pages: page p lies between edges[p - 1] and edges[p]. At least two edges
  // are needed, or the clamp below has no valid range.
  const auto pages = static_cast<int32_t>(edges.size()) - 1;
  // A place exactly on an edge belongs to the page after it: with edges 0, 1000 and 2000, 1000
  // gives page 2. At 2000 the clamp keeps the last page.
  const auto after = std::upper_bound(edges.begin(), edges.end(), wanted) - edges.begin();
  const int32_t nearest = std::clamp(static_cast<int32_t>(after), 1, pages);
  const auto roomOn = [&](int32_t page) {
    if (page < 1 || page > pages) return INT32_MIN;
    // Capped at what is needed, so a farther page with even more room doesn't beat a near one that
    // suffices.
    return std::min(std::min(edges[page], clip.to) - std::max(edges[page - 1], clip.from), needed);
  };
  int32_t best = nearest;
  // Looks outwards until a page suffices, else keeps the roomiest. With edges 0, 1000, 2000 and
  // 3000, a clip from 900 to 3000 and 300 needed at 950, page 1 offers 100 and page 2 is chosen.
  for (int32_t way = 1; way < pages && roomOn(best) < needed; ++way) {
    for (const int32_t page : {nearest - way, nearest + way}) {
      if (roomOn(page) > roomOn(best)) best = page;
    }
  }
  return best;
}

const YcTimeBand* asTimeBand(const YcBand* band) {
  const auto* const times = dynamic_cast<const YcTimeBand*>(band);
  return times && times->isComplete() ? times : nullptr;
}

}  // namespace

// Without a band the offset remains the plain coordinate, and get() returns it unchanged.
FreePlaces::InBand::InBand(const YcRaster& raster, Axis axis, int32_t at)
    : band_(raster.getBandAt(axis, at)), offset_(at) {
  if (!band_) return;
  isAtEnd_ = at >= band_->to();
  offset_ = at - band_->from();
  if (const YcTimeBand* const times = asTimeBand(band_.get())) {
    // In a time band the time is kept, with the distance left over from its exact place. When the
    // scale is stretched, the place moves with its time while that distance stays the same.
    time_ = times->worldToTime(at).time;
    offset_ = at - times->timeToWorld(time_, YcTimeBand::Outside::tolerated).x;
  }
}

int32_t FreePlaces::InBand::get() const {
  if (!band_) return offset_;
  // A hidden band takes no room, so everything in it falls together at its start.
  if (band_->isHidden()) return band_->from();
  if (const YcTimeBand* const times = asTimeBand(band_.get())) {
    return times->timeToWorld(time_, YcTimeBand::Outside::tolerated).x + offset_;
  }
  // What lay at the end stays there when the band grows. Other offsets are kept but end with the
  // band: 200 into a band that shrinks to 150 becomes 150.
  return band_->from() + (isAtEnd_ ? band_->extent() : std::min(offset_, band_->extent()));
}

// For clip corners, which mustn't leave their band, whereas get() may answer with a place outside
// a time band.
int32_t FreePlaces::InBand::getWithin() const {
  return band_ ? std::clamp(get(), band_->from(), band_->to()) : offset_;
}

FreePlaces::FreePlaces(const YcChart& chart) {
  const YcRaster& raster = chart.getRaster();
  const auto cornerAt = [&](int32_t x, int32_t y) {
    return Corner{InBand(raster, Axis::x, x), InBand(raster, Axis::y, y)};
  };
  for (const Ref<YcFreeRectOC>& container : chart.objectsOf<YcFreeRectOC>()) {
    const PointWd at = container->getOwnPosition();
    const RectWd& clip = container->getClipRect();
    // The entry also holds a reference to its container, so the pointer used as key stays valid.
    places_.emplace(container.get(), Free{container, cornerAt(at.x, at.y),
                                          cornerAt(clip.x1, clip.y1), cornerAt(clip.x2, clip.y2)});
  }
}

void FreePlaces::measure() {
  for (auto& [container, free] : places_) {
    const YcGraphObject* const reference = container->getReferenceObject();
    free.printed = {.position = {free.position.x.get(), free.position.y.get()},
                    .isShown = !reference || reference->getBoundingBox() != RectWd{}};
    // Cleared first, since measure() may run again after a container has lost its reference
    // object.
    free.hangsAt.reset();
    if (reference) {
      // The container's own position replaces the tie to the bands when it hangs at an object.
      free.printed.position = container->getOwnPosition();
      free.hangsAt = container->getReferencePoint();
    }
    if (container->getClipRect() == RectWd{}) continue;
    free.printed.clip = {free.clipFrom.x.getWithin(), free.clipFrom.y.getWithin(),
                         free.clipTo.x.getWithin(), free.clipTo.y.getWithin()};
    moveIntoClip(*container, free.hangsAt, free.printed);
  }
}

void FreePlaces::putOnPage(const Free& free, const PagePart& page, Place& place) {
  const RectWd whole = boxAt(place.position, free.container->originCode, free.container->getSize());
  for (const Axis axis : bothAxes) {
    const std::vector<int32_t>& edges = page.edges[axis];
    if (edges.size() < 2) continue;
    const Span clip = along(place.clip, axis), box = along(whole, axis);
    // Between rows, a container goes to the page of the point it hangs at rather than to that of
    // its own middle, provided the clip includes that point and the page isn't part of a poster.
    const bool followsRow =
        axis == Axis::row && free.hangsAt && !page.isOfPoster && clip.contains(free.hangsAt->y);
    const int32_t chosen =
        nearestPageWithRoom(edges, clip, box.length(), followsRow ? free.hangsAt->y : box.middle());
    const Span room{std::max(edges[chosen - 1], clip.from), std::min(edges[chosen], clip.to)};
    along(place.position, axis) += wayForFrame(room, box);
    // Both directions have to choose this page; a single mismatch puts the container on another
    // one.
    place.isOnPage &= chosen == page.place[axis];
  }
}

std::optional<FreePlaces::Place> FreePlaces::find(const YcFreeRectOC& container,
                                                  const PagePart& page) const {
  const auto found = places_.find(&container);
  if (found == places_.end()) return {};
  // A copy, so that moving it onto one page doesn't affect the next.
  Place place = found->second.printed;
  const bool belongsToDiagram = place.clip != RectWd{};
  if (belongsToDiagram && place.isShown) putOnPage(found->second, page, place);

  // Only now, because the page edges and the clip used by putOnPage are coordinates of the whole
  // chart.
  place.position = {place.position.x - page.offset.x, place.position.y - page.offset.y};
  if (!belongsToDiagram) return place;
  place.clip = moved(place.clip, {-page.offset.x, -page.offset.y});
  if (page.body) place.clip = intersect(place.clip, *page.body);
  // Nothing is shown when the page leaves no part of the clip.
  place.isShown &= place.clip.x1 < place.clip.x2 && place.clip.y1 < place.clip.y2;
  place.isOnPage &= place.isShown;
  return place;
}

FreePlaces::Place FreePlaces::onScreen(const YcFreeRectOC& container) {
  Place place{container.getOwnPosition(), container.getClipRect()};
  const bool hangs = container.getReferenceObject();
  moveIntoClip(container, hangs ? std::optional(container.getReferencePoint()) : std::nullopt,
               place);
  place.isOnPage = place.isShown;
  return place;
}

}  // namespace engine
