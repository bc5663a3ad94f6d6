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
  return std::max(std::min(room.to - span.to, 0), room.from - span.from);
}

PointWd wayInto(const RectWd& room, const RectWd& box) {
  return {wayInto(along(room, Axis::x), along(box, Axis::x)),
          wayInto(along(room, Axis::y), along(box, Axis::y))};
}

// What hangs at something that lies elsewhere goes with that.
void moveInwards(const YcFreeRectOC& container, FreePlaces::Place& place) {
  const RectWd box = boxAt(place.position, container.originCode, container.getSize());
  const PointWd standsAt =
      container.getReferenceObject() ? container.getReferencePoint() : place.position;
  if (!overlaps(box, place.clip) && !contains(place.clip, standsAt)) {
    place.isOnPage = false;
    return;
  }
  const PointWd way = wayInto(place.clip, box);
  place.position = {place.position.x + way.x, place.position.y + way.y};
}

bool isInShare(const RectWd& share, const RectWd& box) {
  const int32_t x = along(box, Axis::x).middle(), y = along(box, Axis::y).middle();
  return share.x1 <= x && x < share.x2 && share.y1 <= y && y < share.y2;
}

const YcTimeBand* asTimeBand(const YcBand* band) {
  const auto* const times = dynamic_cast<const YcTimeBand*>(band);
  return times && times->isComplete() ? times : nullptr;
}

}  // namespace

FreePlaces::InBand::InBand(const YcRaster& raster, Axis axis, int32_t at)
    : band_(raster.getBandAt(axis, at)), offset_(at) {
  if (!band_) return;
  isAtEnd_ = at >= band_->to();
  offset_ = at - band_->from();
  if (const YcTimeBand* const times = asTimeBand(band_.get())) {
    time_ = times->worldToTime(at).time;
    offset_ = at - times->timeToWorld(time_, YcTimeBand::Outside::tolerated).x;
  }
}

int32_t FreePlaces::InBand::get() const {
  if (!band_) return offset_;
  if (band_->isHidden()) return band_->from();
  if (const YcTimeBand* const times = asTimeBand(band_.get())) {
    return times->timeToWorld(time_, YcTimeBand::Outside::tolerated).x + offset_;
  }
  return band_->from() + (isAtEnd_ ? band_->extent() : std::min(offset_, band_->extent()));
}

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
    places_.emplace(container.get(), Free{container, cornerAt(at.x, at.y),
                                          cornerAt(clip.x1, clip.y1), cornerAt(clip.x2, clip.y2)});
  }
}

void FreePlaces::measure() {
  for (auto& [container, free] : places_) {
    const YcGraphObject* const reference = container->getReferenceObject();
    free.printed = {.position = {free.position.x.get(), free.position.y.get()},
                    .isOnPage = !reference || reference->getBoundingBox() != RectWd{}};
    if (container->getClipRect() != RectWd{}) {
      free.printed.clip = {free.clipFrom.x.getWithin(), free.clipFrom.y.getWithin(),
                           free.clipTo.x.getWithin(), free.clipTo.y.getWithin()};
    }
  }
}

std::optional<FreePlaces::Place> FreePlaces::find(const YcFreeRectOC& container,
                                                  const PagePart& page) const {
  const auto found = places_.find(&container);
  if (found == places_.end()) return {};
  const PointWd back{-page.offset.x, -page.offset.y};
  Place place = found->second.printed;
  place.position = container.getReferenceObject()
                       ? container.getOwnPosition()
                       : PointWd{place.position.x + back.x, place.position.y + back.y};
  if (place.clip == RectWd{} || !place.isOnPage) return place;

  place.clip = moved(place.clip, back);
  moveInwards(container, place);
  const RectWd box = boxAt(place.position, container.originCode, container.getSize());
  const RectWd seen = intersect(box, place.clip);  // it may have more width than the diagram
  place.isOnPage = place.isOnPage && (!page.share || isInShare(*page.share, seen));
  if (page.body) place.clip = intersect(place.clip, *page.body);
  moveInwards(container, place);
  return place;
}

FreePlaces::Place FreePlaces::onScreen(const YcFreeRectOC& container) {
  Place place{container.getOwnPosition(), container.getClipRect()};
  if (place.clip != RectWd{}) moveInwards(container, place);
  return place;
}

}  // namespace engine
