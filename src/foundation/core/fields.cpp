/*
 * Rejects damaged input, above all element counts, before a caller sizes a list by them.
 */
#include "foundation/core/fields.h"

namespace foundation {

std::size_t Archive::readElementCount() {
  const std::int32_t count = readLong();
  // With 10 bytes left, a count of 11 fails.
  if (count < 0 || static_cast<std::size_t>(count) > bytesLeft()) corrupted();
  return static_cast<std::size_t>(count);
}

void Archive::corrupted() const {
  fail(Result::corruptedArchive, dynamic_cast<const KlObject*>(this),
       "KlArchiver::load: corrupted input stream !");
}

}  // namespace foundation
