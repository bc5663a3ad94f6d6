#pragma once

#include <cstdint>
#include <utility>

namespace foundation {

// Numbers objects in the order of their creation. Each control has a count of its own, so that its
// objects get the same numbers whichever thread calls, and whatever else the process does. Outside
// of a control each thread has one. KlObject::hash has room for the lower half only: it starts anew
// at some time, and tells no ages.
class ObjectCount {
 public:
  // While one of these lives, the objects that its thread makes are counted there.
  class [[nodiscard]] Use {
   public:
    explicit Use(ObjectCount& count) : outer_(std::exchange(inUse_, &count)) {}
    ~Use() { inUse_ = outer_; }
    Use(const Use&) = delete;
    Use& operator=(const Use&) = delete;

   private:
    ObjectCount* outer_;
  };

  static std::uint64_t countOne() noexcept;  // the number of a new object
  static std::uint64_t last() noexcept;      // that of the newest one

 private:
  static ObjectCount& present() noexcept;

  static constinit thread_local ObjectCount* inUse_;

  std::uint64_t last_ = 0;
};

}  // namespace foundation
