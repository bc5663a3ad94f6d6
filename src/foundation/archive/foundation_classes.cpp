#include "foundation/archive/foundation_classes.h"

#include "foundation/core/boxes.h"
#include "foundation/core/text.h"
#include "foundation/time/date.h"
#include "foundation/time/date_format.h"
#include "foundation/time/time.h"

namespace foundation {

void registerFoundationClasses(ClassFactory& factory) {
  factory.add<KlInteger>();
  factory.add<KlPointer>();
  factory.add<KlString>();
  factory.add<KlDate>();
  factory.add<KlTime>();
  factory.add<KlDateFormat>();
}

}  // namespace foundation
