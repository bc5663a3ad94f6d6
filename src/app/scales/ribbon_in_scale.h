#pragma once

#include <memory>

#include "app/scales/ribbon.h"
#include "wrapper/data.h"
#include "wrapper/scales.h"

namespace app {

// What an installed ribbon has in the engine.
struct RyRibbon::InScale {
  GfScale& scale;
  const GfSection& section;
  // Of a numeric annotation: where its texts stand, in percent of the scale, and these.
  std::unique_ptr<GfDataContainer> annotationValues = {};
  std::unique_ptr<GfDataContainer> annotationTexts = {};
  std::unique_ptr<GfRibbon> ribbon = {};
};

}  // namespace app
