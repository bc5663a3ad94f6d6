#pragma once

#include "canvas/pictures/included_graphic.h"
#include "engine/raster/areas/area_object.h"

namespace engine {

struct YcAreaObject::Extras {
  std::vector<NamedColor> fieldColors;
  std::size_t colorsWalked = 0;
  std::vector<FieldMark> fieldMarks;
  FieldMark activeField;  // by name: a new layout definition makes all fields anew

  HiliteSlot blinkHilite;
  Ref<KlInclGraphic> backgroundGraphic;
  int64_t editValue = 0;
};

}  // namespace engine
