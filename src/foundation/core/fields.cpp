#include "foundation/core/fields.h"

namespace foundation {

void Fields::wrongClass(const KlObject* object) {
  fail(1053, object, "KlArchiver::load: corrupted input stream !");
}

void Fields::missing() { fail(1053, nullptr, "KlArchiver::load: corrupted input stream !"); }

}  // namespace foundation
