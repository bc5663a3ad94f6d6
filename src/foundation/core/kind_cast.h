#pragma once

#include <atomic>
#include <type_traits>
#include <typeinfo>

#include "foundation/tables/reference_object.h"

namespace foundation {

// A dynamic_cast for places that all objects pass, such as the engine's interface. The runtime
// walks the class hierarchy and compares names each time. Here the last class that was a T and the
// last one that was none are known again, and an object says itself which part of it callers name.
template <class T, class Object>
T* kindCast(Object* object) {
  if (!object) return nullptr;
  if constexpr (std::is_convertible_v<Object*, T*>) {
    return object;
  } else if constexpr (std::is_same_v<T, KlRObj> && std::is_same_v<Object, KlObject>) {
    return const_cast<KlRObj*>(object->getRefObj());
  } else if constexpr (requires { static_cast<T*>(object); }) {
    static constinit std::atomic<const std::type_info*> lastKind = nullptr, lastOther = nullptr;
    const std::type_info* const kind = &typeid(*object);
    if (lastKind.load(std::memory_order_relaxed) == kind) return static_cast<T*>(object);
    if (lastOther.load(std::memory_order_relaxed) == kind) return nullptr;
    T* const found = dynamic_cast<T*>(object);
    (found ? lastKind : lastOther).store(kind, std::memory_order_relaxed);
    return found;
  } else {
    return dynamic_cast<T*>(object);  // from one base of a class to another
  }
}

}  // namespace foundation
