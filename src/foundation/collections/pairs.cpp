/*
 * Passes both halves of a pair to the archive, the first before the second.
 */
#include "foundation/collections/pairs.h"

#include "foundation/core/fields.h"

namespace foundation {

void KlPairOfLong::fields(Fields& f) { f.i32(first_).i32(second_); }

void KlPairOfObject::fields(Fields& f) { f.ref(first_).ref(second_); }

}  // namespace foundation
