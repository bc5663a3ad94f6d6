#pragma once

#include "engine/netchart/bundling.h"

namespace engine {

// Gives a new bundle the look of the links that it carries: ports, link types and highlights, and
// as far as they had to be alike also formats, data and symbols.
void takeOverLooks(const YcChartStructure& net, YcBundleNode& bundle, LinkEnd shared);

}  // namespace engine
