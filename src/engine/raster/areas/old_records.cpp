/*
 * Loads two kinds of band records from old files and keeps the user counts of their bands
 * balanced. Storing either of them ends in notImplemented.
 */
#include "engine/raster/areas/old_records.h"

#include "foundation/collections/array.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

// The new band is counted before the old one is released, so setting the same band again never
// takes away its last user in between.
void useInstead(Ref<YcBand>& held, YcBand* band) {
  if (band) band->addUser();
  if (held) held->removeUser();
  held = band;
}

}  // namespace

YcClusterArea::~YcClusterArea() noexcept {
  setOpeningBand(nullptr);
  setClosingBand(nullptr);
}

void YcClusterArea::setOpeningBand(YcBand* band) { useInstead(opening_, band); }
void YcClusterArea::setClosingBand(YcBand* band) { useInstead(closing_, band); }

void YcClusterArea::fields(Fields& fields) {
  if (!fields.loading()) notImplemented("YcClusterArea::storeOn");
  fields.ref(opening_).ref(closing_).ref(others[0]).ref(others[1]);
  fields.since(22, 11, 1995).u8(flag);
}

// Gives back one use for each band held, including those that loading put into the list.
YcRankBandArea::~YcRankBandArea() noexcept {
  useInstead(firstBand, nullptr);
  useInstead(secondBand, nullptr);
  for (Ref<YcBand>& band : bands) useInstead(band, nullptr);
}

void YcRankBandArea::fields(Fields& fields) {
  if (!fields.loading()) notImplemented("YcRankBandArea::storeOn");
  Ref<KlArrayOfObj> array;
  int first = 0;
  int last = 0;
  fields.ref(firstBand).ref(secondBand).ref(array).u16(first).u16(last);
  bands.clear();
  if (!array || last == 0) return;
  // The array's elements are picked once the archive has loaded. Both ends count: 2 to 4 takes
  // three bands. No user is added, as the file's count already includes this one.
  fields.archive().whenLoaded([this, array, first, last] {
    for (int index = first; index <= last; ++index) {
      if (auto* const band = dynamic_cast<YcBand*>(array->at(index))) bands.emplace_back(band);
    }
  });
}

}  // namespace engine
