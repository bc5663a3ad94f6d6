/*
 * Finds the port bands whose links may touch a range without going through all of them. The
 * constructor sorts their reaches by start and notes the furthest end so far; the query uses that
 * to skip the beginning of the list and stops at the first start beyond the range.
 */
#include "engine/raster/bands/extent_cache.h"

#include <algorithm>
#include <optional>

#include "engine/links/link_section.h"
#include "engine/raster/bands/small_bands.h"

namespace engine {
namespace {

std::optional<Span> reachOfSectionsIn(const YcPortBand& band) {
  std::optional<Span> reach;
  for (const YcGraphObject* object : band.objects()) {
    const auto* const section = dynamic_cast<const YcLinkSection*>(object);
    // The reach of any other object is not known here, so its band counts as reaching everywhere.
    if (!section) return Span{INT32_MIN, INT32_MAX};
    for (const YcBand* end : {section->getFromBand(), section->getEndBand()}) {
      if (end) reach = unite(reach.value_or(end->span()), end->span());
    }
  }
  return reach;
}

}  // namespace

ExtentCache::ExtentCache(const YcBand& band) {
  for (const Ref<YcBand>& subBand : band.subBands()) {
    auto* const portBand = dynamic_cast<YcPortBand*>(subBand.get());
    // A port band without a reach, such as an empty one, is left out and never found.
    if (const auto span = portBand ? reachOfSectionsIn(*portBand) : std::nullopt) {
      reaches_.push_back({*span, span->to, portBand});
    }
  }
  std::ranges::sort(reaches_, {}, [](const Reach& reach) { return reach.span.from; });
  // The ends themselves are in no order, but their running maximum ascends, as the binary search
  // needs. For 0–50, 10–20 and 30–40 it is 50 throughout, so a search for 45–60 starts at the
  // first and drops the other two by their own ends.
  for (std::size_t i = 1; i < reaches_.size(); ++i) {
    reaches_[i].furthest = std::max(reaches_[i].furthest, reaches_[i - 1].furthest);
  }
}

std::vector<YcBand*> ExtentCache::portBandsNear(Span range) const {
  std::vector<YcBand*> near;
  for (auto reach = std::ranges::lower_bound(reaches_, range.from, {}, &Reach::furthest);
       reach != reaches_.end() && reach->span.from <= range.to; ++reach) {
    if (reach->span.to >= range.from) near.push_back(reach->band);
  }
  std::ranges::sort(near, {}, &YcBand::getSiblingIndex);
  return near;
}

}  // namespace engine
