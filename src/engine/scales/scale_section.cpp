/*
 * Keeps an ordered stack of ribbons, adds up their heights and turns them into strips of a given
 * room. The field methods pass the common values first, then those of the derived class and last
 * those of placeFields, and loading depends on this order.
 */
#include "engine/scales/scale_section.h"

#include <algorithm>

#include "engine/scales/archived_fields.h"
#include "foundation/time/time.h"

namespace engine {

bool YcGraphSection::containsRibbon(const YcRibbon& ribbon) const {
  return std::ranges::find(ribbons_, &ribbon, &Ref<YcRibbon>::get) != ribbons_.end();
}

void YcGraphSection::insertRibbon(Placement place, const YcRibbon* reference, YcRibbon& ribbon) {
  auto at = place == Placement::atStart ? ribbons_.begin() : ribbons_.end();
  if (place == Placement::before || place == Placement::after) {
    at = std::ranges::find(ribbons_, reference, &Ref<YcRibbon>::get);
    if (at == ribbons_.end()) fail(Result::notFound, this, "YcGraphSection::insertRibbon");
    if (place == Placement::after) ++at;
  }
  ribbons_.emplace(at, &ribbon);
}

void YcGraphSection::removeRibbon(const YcRibbon& ribbon) {
  const auto found = std::ranges::find(ribbons_, &ribbon, &Ref<YcRibbon>::get);
  if (found != ribbons_.end()) ribbons_.erase(found);
}

int32_t YcGraphSection::getExtent() const {
  // The sum runs in 64 bits, so that it cannot overflow before limited() brings it to 32.
  int64_t extent = 0;
  for (const Ref<YcRibbon>& ribbon : ribbons_) extent += ribbon->getHeight();
  return limited(extent);
}

std::vector<YcGraphSection::PlacedRibbon> YcGraphSection::placeRibbons(Span room,
                                                                       bool stretch) const {
  const int32_t extent = getExtent();
  // In a room from 0 to 100, heights of 10 and 30 leave 60 over: the first gets 10 * 60 / 40 = 15
  // more and ends at 25, the second ends at 100. Divisions round down, so a little can stay free
  // at the end. Ribbons too high for the room keep their heights and run past it.
  const int64_t extra = stretch && extent > 0 ? int64_t{room.length()} - extent : 0;
  std::vector<PlacedRibbon> placed;
  int32_t from = room.from;
  for (const Ref<YcRibbon>& ribbon : ribbons_) {
    const int64_t height = ribbon->getHeight();
    const int32_t to = limited(from + height + (extra > 0 ? height * extra / extent : 0));
    placed.push_back({*ribbon, {from, to}});
    from = to;
  }
  return placed;
}

void YcGraphSection::fields(Fields& f) {
  f.ref(axisSection_);
  listField(f, ribbons_);
}

// Files also tell what the section showed when it was last drawn. Every drawing finds that anew.
void YcGraphSection::placeFields(Fields& f) {
  // Loading reads the stored values into these locals and drops them; saving writes -1, -1 and the
  // present extent.
  Span world{-1, -1};
  int32_t extent = getExtent();
  f.i32(world.from).i32(world.to).i32(extent);
}

void YcGraphTimeSection::fields(Fields& f) {
  YcGraphSection::fields(f);
  Ref<KlTime> shownFrom;
  Ref<KlTime> shownTo;
  f.ref(shownFrom).ref(shownTo);
  placeFields(f);
}

void YcGraphNumericSection::fields(Fields& f) {
  YcGraphSection::fields(f);
  int32_t shownFrom = 0;
  int32_t shownTo = 0;
  f.i32(shownFrom).i32(shownTo);
  placeFields(f);
}

}  // namespace engine
