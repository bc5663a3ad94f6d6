/*
 * Turns a user collection or a selector into a plain list of handles, which YcDispatcher then
 * walks, looking up each object only when its turn comes.
 */
#include "engine/core/data/dispatcher.h"

#include <unordered_set>

#include "engine/core/data/collections.h"
#include "engine/core/selectors/selector.h"
#include "foundation/core/kind_cast.h"

namespace engine {

// A collection counts by its exact class, a selector by derived classes too.
bool isGroup(const KlObject& object) {
  return object.isA() == YcUserCltn::classId || object.isKindOf(YcSelector::classId);
}

std::vector<Handle> membersOf(KlObject& object) {
  if (!isGroup(object)) return {handleOf(&object)};
  if (const auto* const collection = kindCast<YcUserCltn>(&object)) {
    return collection->handles();
  }
  std::vector<Handle> handles;
  for (const KlObject* const found : objectAs<YcSelector>(object).collectObjects()) {
    handles.push_back(handleOf(found));
  }
  return handles;
}

std::vector<Handle> withoutDuplicates(const std::vector<Handle>& handles) {
  std::unordered_set<Handle> seen;
  std::vector<Handle> firsts;
  for (const Handle handle : handles) {
    // insert succeeds only for a handle not seen before: 5, 3, 5 becomes 5, 3.
    if (seen.insert(handle).second) firsts.push_back(handle);
  }
  return firsts;
}

}  // namespace engine
