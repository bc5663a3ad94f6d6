#include "foundation/archive/foundation_classes.h"

#include "foundation/core/boxes.h"
#include "foundation/core/text.h"

namespace foundation {

void registerFoundationClasses(ClassFactory& factory) {
  factory.add<KlInteger>();
  factory.add<KlPointer>();
  factory.add<KlString>();
}

}  // namespace foundation
