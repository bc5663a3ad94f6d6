#pragma once

#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <mutex>
#include <unordered_map>

namespace platform {

// What callers hold in place of a pointer. 0 and -9999 are never given out: they mean "none".
using Handle = std::int64_t;

// Gives objects handles, which are never used twice. The table owns nothing: an object leaves it in
// its destructor, and whoever destroys one sees to it that no other thread still uses it.
template <class Object>
class HandleTable {
 public:
  Handle add(Object& object) {
    const Handle handle = ++last_;
    Part& part = partOf(handle);
    const std::lock_guard lock(part.mutex);
    part.objects.emplace(handle, &object);
    return handle;
  }

  void remove(Handle handle) {
    Part& part = partOf(handle);
    const std::lock_guard lock(part.mutex);
    part.objects.erase(handle);
  }

  // Null when the object is gone or never was.
  Object* find(Handle handle) const {
    const Part& part = partOf(handle);
    const std::lock_guard lock(part.mutex);
    const auto found = part.objects.find(handle);
    return found == part.objects.end() ? nullptr : found->second;
  }

 private:
  // Threads that draw in windows of their own rarely meet in one part.
  struct alignas(64) Part {
    mutable std::mutex mutex;
    std::unordered_map<Handle, Object*> objects;
  };
  static constexpr std::size_t partCount = 64;
  Part& partOf(Handle handle) { return parts_[static_cast<std::size_t>(handle) % partCount]; }
  const Part& partOf(Handle handle) const {
    return parts_[static_cast<std::size_t>(handle) % partCount];
  }

  std::array<Part, partCount> parts_;
  std::atomic<Handle> last_ = 0x10000;
};

}  // namespace platform
