/*
 * Gives the boxed number and address equality by content; null or an object of another class is
 * unequal, not an error.
 */
#include "foundation/core/boxes.h"

#include <ostream>

#include "foundation/core/fields.h"

namespace foundation {

void KlInteger::fields(Fields& f) { f.i32(value_); }

void KlInteger::printOn(std::ostream& out) const { out << value_; }

bool KlInteger::isEqual(const KlObject* other) const {
  const KlInteger* number = dynamic_cast<const KlInteger*>(other);
  return number && number->value_ == value_;
}

int KlInteger::compare(const KlObject* other) const {
  // Must come first: the static_cast below checks nothing itself.
  checkClass(other);
  const std::int32_t value = static_cast<const KlInteger*>(other)->value_;
  // Yields -1, 0 or 1; a plain subtraction could overflow.
  return (value_ > value) - (value_ < value);
}

bool KlPointer::isEqual(const KlObject* other) const {
  const KlPointer* address = dynamic_cast<const KlPointer*>(other);
  return address && address->pointer_ == pointer_;
}

std::uint32_t KlPointer::hash() const {
  const std::uint64_t address = reinterpret_cast<std::uintptr_t>(pointer_);
  // The shift binds first, folding the upper half into the lower: 0x100000002 gives 3.
  return static_cast<std::uint32_t>(address ^ address >> 32);
}

}  // namespace foundation
