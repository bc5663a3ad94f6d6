/*
 * Makes the classes of area objects and of free objects known to a class factory, in two groups
 * that can be registered apart.
 */
#include "engine/raster/areas/classes.h"

#include "engine/raster/areas/annotation.h"
#include "engine/raster/areas/cell.h"
#include "engine/raster/areas/free_container.h"
#include "engine/raster/areas/free_objects.h"
#include "engine/raster/areas/old_records.h"
#include "engine/raster/areas/rank_border_box.h"
#include "foundation/core/factory.h"

namespace engine {

// A new class of this kind that the factory is to create needs its own line in one of these
// functions.
void registerAreaClasses(ClassFactory& factory) {
  factory.add<YcCell>();
  factory.add<YcDummyCell>();
  factory.add<YcBandObj>();
  factory.add<YcFreeAnnotation>();
  factory.add<YcDummyAreaObject>();
  factory.add<YcBox>();
  factory.add<YcLayoutRankBorderBox>();
  factory.add<YcClusterArea>();
  factory.add<YcRankBandArea>();
}

void registerFreeObjectClasses(ClassFactory& factory) {
  factory.add<YcFreeRectOC>();
  factory.add<YcInclGraphic>();
  factory.add<YcUserSymbol>();
}

}  // namespace engine
