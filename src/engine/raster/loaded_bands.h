#pragma once

#include <functional>
#include <vector>

#include "engine/raster/bands/band.h"

namespace foundation {
class Archive;
}

namespace engine {

class YcGraphObject;

// An object may only know bands that will tell it when they go, and a damaged file can name others.
// So those that it names are taken when all bands have their objects; the file is refused unless
// they hold this one. Those of tables and times get their objects later from files of before 1996.
void takeBandsWhenLoaded(foundation::Archive& archive, const YcGraphObject& object,
                         std::vector<const YcBand*> bands, std::function<void()> take);
// The same for a row and a column each.
void takeCrossingsWhenLoaded(foundation::Archive& archive, const YcGraphObject& object,
                             const std::vector<Crossing>& crossings, std::function<void()> take);

}  // namespace engine
