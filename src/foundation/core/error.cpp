/*
 * Copies the origin's class and the text into the exception, which may thus outlive both, and
 * throws it.
 */
#include "foundation/core/error.h"

namespace foundation {

KlError::KlError(int code, const KlObject* origin, std::string_view message)
    : code_(code), class_(origin ? origin->isA() : classId), message_(message) {}

void fail(int code, const KlObject* origin, std::string_view message) {
  throw KlError(code, origin, message);
}

}  // namespace foundation
