#pragma once

#include <type_traits>
#include <unordered_map>

#include "foundation/core/object.h"

namespace foundation {

class KlSystem;

// Makes the empty objects that an archive fills while it loads. Each library has a function that
// adds its classes, such as registerFoundationClasses; whoever loads adds those that may occur.
class ClassFactory {
 public:
  using Make = Ref<KlObject> (*)(KlSystem* system);

  void add(ClassId id, Make make) { makers_[id] = make; }
  // A class with an id of its own, made without arguments or for a system.
  template <class T>
  void add(ClassId id = T::classId) {
    add(id, [](KlSystem* system) -> Ref<KlObject> {
      if constexpr (std::is_default_constructible_v<T>) {
        (void)system;
        return new T();
      } else {
        return new T(system);
      }
    });
  }

  // Result::invalidClass for an id that nobody added.
  Ref<KlObject> getNewObject(ClassId id, KlSystem* system) const;

 private:
  std::unordered_map<ClassId, Make> makers_;
};

}  // namespace foundation
