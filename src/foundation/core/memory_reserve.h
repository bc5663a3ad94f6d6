#pragma once

#include <cstddef>
#include <memory>
#include <new>

namespace foundation {

// Memory for an end in good order. What ends takes lists of its parts, tells others, and can't
// fail; so it keeps something back for the time when there is no memory left.
class MemoryReserve {
 public:
  // While one of these lives, its thread gets memory as long as the reserve helps. One that was
  // needed before is made anew first, if there is memory again.
  class Use {
   public:
    explicit Use(MemoryReserve& reserve);
    ~Use();
    Use(const Use&) = delete;
    Use& operator=(const Use&) = delete;

   private:
    MemoryReserve* outer_;
  };

  void release() { kept_.reset(); }
  void restore() {
    if (!kept_) kept_.reset(new (std::nothrow) std::byte[size]);
  }

 private:
  // Nobody writes there, so it takes no room until then.
  static constexpr std::size_t size = 1 << 20;
  std::unique_ptr<std::byte[]> kept_ = std::make_unique_for_overwrite<std::byte[]>(size);
};

}  // namespace foundation
