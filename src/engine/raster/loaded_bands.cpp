#include "engine/raster/loaded_bands.h"

#include <algorithm>

#include "engine/graph/graph_object.h"
#include "engine/raster/bands/band.h"
#include "foundation/archive/archiver.h"

namespace engine {

void takeBandsWhenLoaded(foundation::Archive& archive, const YcGraphObject& object,
                         std::vector<const YcBand*> bands, std::function<void()> take) {
  const auto isObject = [&object](const Ref<YcGraphObject>& each) { return each == &object; };
  const auto takeUnlessWrong = [=, &archive] {
    for (const YcBand* const band : bands) {
      if (!band) continue;
      const bool holdsIt = band->is(BandType::table | BandType::time) ||
                           std::ranges::any_of(band->getObjects(), isObject);
      if (!holdsIt || !band->isInRaster()) archive.corrupted();
    }
    take();
  };
  archive.whenLoaded([&archive, takeUnlessWrong] { archive.whenLoaded(takeUnlessWrong); });
}

}  // namespace engine
