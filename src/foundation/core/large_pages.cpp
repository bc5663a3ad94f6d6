#include "foundation/core/large_pages.h"

#include <sys/mman.h>
#include <unistd.h>

#include <atomic>
#include <cstdint>
#include <cstdlib>

namespace foundation {
namespace {

constexpr std::uintptr_t kPageSize = 2 << 20;
constexpr std::size_t kStep = 14 * kPageSize;

// Where the heap ended when its free end was given large pages.
constinit std::atomic<void*> knownEnd = nullptr;

}  // namespace

void growInLargePages() {
  if (knownEnd.load(std::memory_order_relaxed) == ::sbrk(0)) return;
  // The first block of this size lies apart. When it is given back, the heap learns to provide such
  // blocks itself, and to keep them: see M_MMAP_THRESHOLD in mallopt(3).
  for (int block = 0; block < 2; ++block) {
    void* const room = std::malloc(kStep);
    if (!room) return;
    const std::uintptr_t begin = (std::uintptr_t(room) + kPageSize - 1) / kPageSize * kPageSize;
    ::madvise(reinterpret_cast<void*>(begin), kStep - kPageSize, MADV_HUGEPAGE);
    std::free(room);
  }
  knownEnd.store(::sbrk(0), std::memory_order_relaxed);
}

}  // namespace foundation
