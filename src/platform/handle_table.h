#pragma once

#include <cstdint>
#include <mutex>
#include <unordered_map>

namespace platform {

// What callers hold in place of a pointer. 0 and -9999 are never given out: they mean "none".
using Handle = std::int64_t;

constexpr bool isHandle(Handle handle) { return handle != 0 && handle != -9999; }

// Gives objects handles, which are never used twice. The table owns nothing: an object leaves it in
// its destructor, and whoever destroys one sees to it that no other thread still uses it.
template <class Object>
class HandleTable {
 public:
  Handle add(Object& object) {
    const std::lock_guard lock(mutex_);
    objects_.emplace(++last_, &object);
    return last_;
  }

  void remove(Handle handle) {
    const std::lock_guard lock(mutex_);
    objects_.erase(handle);
  }

  // Null when the object is gone or never was.
  Object* find(Handle handle) const {
    const std::lock_guard lock(mutex_);
    const auto found = objects_.find(handle);
    return found == objects_.end() ? nullptr : found->second;
  }

 private:
  mutable std::mutex mutex_;
  std::unordered_map<Handle, Object*> objects_;
  Handle last_ = 0x10000;
};

}  // namespace platform
