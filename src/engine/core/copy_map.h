#pragma once

#include <unordered_map>

#include "engine/core/geometry.h"

namespace engine {

// While objects are copied into another chart: which of its formats and highlights stand for those
// of the first one. It holds neither.
class CopyMap {
 public:
  void add(const KlObject& original, KlObject& copy) { copies_[&original] = &copy; }

  // Null for null, and for what has no copy.
  template <class T>
  T* copyOf(const T* original) const {
    const auto found = copies_.find(original);
    return found == copies_.end() ? nullptr : dynamic_cast<T*>(found->second);
  }

 private:
  std::unordered_map<const KlObject*, KlObject*> copies_;
};

}  // namespace engine
