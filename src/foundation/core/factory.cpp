/*
 * Looks up the maker added for a class id and calls it; an unknown id throws instead of giving
 * null.
 */
#include "foundation/core/factory.h"

#include <string>

namespace foundation {

Ref<KlObject> ClassFactory::getNewObject(ClassId id, KlSystem* system) const {
  const auto found = makers_.find(id);
  if (found == makers_.end()) {
    fail(Result::invalidClass, nullptr,
         "KlBaseArchiver::getNewObject: Not able to load class " + std::to_string(id) + " !");
  }
  return found->second(system);
}

}  // namespace foundation
