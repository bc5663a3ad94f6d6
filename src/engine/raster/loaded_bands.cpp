/*
 * Puts off an object's hold on the bands that an archive names until the contents of those bands
 * can confirm it; the crossing form sends its rows and columns through the band form and compares
 * their orientation last.
 */
#include "engine/raster/loaded_bands.h"

#include <algorithm>

#include "engine/graph/graph_object.h"
#include "engine/raster/bands/list_band.h"
#include "foundation/archive/archiver.h"

namespace engine {

void takeBandsWhenLoaded(foundation::Archive& archive, const YcGraphObject& object,
                         std::vector<const YcBand*> bands, std::function<void()> take) {
  const auto holdsIt = [&](const YcBand& band) {
    if (const auto* const list = dynamic_cast<const ListBand*>(&band)) {
      return archive.isVersionBefore(13, 9, 1996) || list->includes(object);
    }
    return std::ranges::any_of(band.getObjects(),
                               [&](const auto& each) { return each == &object; });
  };
  const auto takeUnlessWrong = [=, &archive] {
    // Null entries are skipped, so an object may name no band for a place.
    for (const YcBand* const band : bands) {
      if (band && !(holdsIt(*band) && band->isInRaster())) archive.corrupted();
    }
    take();
  };
  // The check is registered from within a first callback, so it is not queued before loading has
  // got as far as its callbacks.
  archive.whenLoaded([&archive, takeUnlessWrong] { archive.whenLoaded(takeUnlessWrong); });
}

void takeCrossingsWhenLoaded(foundation::Archive& archive, const YcGraphObject& object,
                             const std::vector<Crossing>& crossings, std::function<void()> take) {
  std::vector<const YcBand*> bands;
  for (const Crossing& crossing : crossings) {
    bands.insert(bands.end(), {crossing.row, crossing.column});
  }
  takeBandsWhenLoaded(archive, object, bands, [=, &archive] {
    // Membership does not tell a row from a column: an object can lie in both, so swapped bands
    // would pass the earlier test.
    for (const Crossing& crossing : crossings) {
      for (const Axis axis : bothAxes) {
        if (crossing[axis] && crossing[axis]->getOrientation() != axis) archive.corrupted();
      }
    }
    take();
  });
}

}  // namespace engine
