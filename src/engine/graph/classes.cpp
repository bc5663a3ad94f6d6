/*
 * Adds the three legend classes to the class factory, so that it knows them.
 */
#include "engine/graph/classes.h"

#include "engine/graph/legend.h"
#include "foundation/core/factory.h"

namespace engine {

void registerGraphClasses(ClassFactory& factory) {
  factory.add<YcLegendNode>();
  factory.add<YcBarLegendNode>();
  factory.add<YcLegendLink>();
}

}  // namespace engine
