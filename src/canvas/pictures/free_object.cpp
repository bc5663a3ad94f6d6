/*
 * Supplies the defaults of a self-drawing object: both forms of drawYourself report that they are
 * not implemented, and loading takes the system from the archive.
 */
#include "canvas/pictures/free_object.h"

#include "foundation/core/fields.h"

namespace canvas {

void KlFreeObject::drawYourself(KlObject*, KlObject*, int) {
  notImplemented("KlFreeObject::drawYourself");
}

void KlFreeObject::drawYourself(KlObject*, KlObject*, KlPainter&, PointWd, SizeWd) {
  notImplemented("KlFreeObject::drawYourself");
}

void KlFreeObject::fields(foundation::Fields& fields) {
  if (fields.loading()) system_ = fields.archive().getSystem();
}

}  // namespace canvas
