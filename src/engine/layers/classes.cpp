#include "engine/layers/classes.h"

#include "engine/layers/compound.h"
#include "engine/layers/layer_definition.h"
#include "engine/layers/layer_format.h"
#include "engine/layers/overlap.h"
#include "foundation/core/factory.h"

namespace engine {

void registerLayerClasses(ClassFactory& factory) {
  // Each kind of layer once had a class of its own.
  constexpr ClassId oldLayerClasses[] = {2303, 2304, 2305};

  factory.add<YcLayerDef>();
  factory.add<YcLayerObj>();
  for (const ClassId id : oldLayerClasses) factory.add<YcLayerObj>(id);
  factory.add<YcCompoundObj>();
  factory.add<YcLayerFormat>();
  factory.add<YcOverlapBar>();
}

}  // namespace engine
