// The linker leads all requests for memory here; see src/CMakeLists.txt. Without that there is no
// reserve.

#include "foundation/core/memory_reserve.h"

#include <sys/mman.h>

#include <cstdlib>
#include <new>
#include <utility>

extern "C" {
void* __real__Znwm(std::size_t size);
void* __real__Znam(std::size_t size);
void* __wrap__Znwm(std::size_t size);
void* __wrap__Znam(std::size_t size);
}

namespace foundation {
namespace {

constexpr std::size_t kSize = 1 << 20;

// One per thread, so a thread draws only on a reserve that it put in use itself.
constinit thread_local MemoryReserve* reserveInUse = nullptr;

}  // namespace

// A failed mapping is silent in restore(); only here does it become an error.
MemoryReserve::MemoryReserve() {
  restore();
  if (!kept_) throw std::bad_alloc();
}

// The exchange makes a second call harmless, such as the destructor's after the reserve was spent.
void MemoryReserve::release() {
  if (void* const kept = std::exchange(kept_, nullptr)) ::munmap(kept, kSize);
}

void MemoryReserve::restore() {
  if (kept_) return;
  constexpr int access = PROT_READ | PROT_WRITE;
  void* const room = ::mmap(nullptr, kSize, access, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
  if (room != MAP_FAILED) kept_ = room;
}

// Remembers the reserve in use before, so that nested uses must end in reverse order.
MemoryReserve::Use::Use(MemoryReserve& reserve) : outer_(std::exchange(reserveInUse, &reserve)) {
  reserve.restore();
}

MemoryReserve::Use::~Use() { reserveInUse = outer_; }

static void* takeFromReserve(std::size_t size) {
  // Rethrows the std::bad_alloc being handled, so this function may only be called from within a
  // catch block.
  if (!reserveInUse) throw;
  reserveInUse->release();
  // Unmapping comes first, to let malloc have that address space. Once the reserve is spent, later
  // requests still get this second try.
  void* const memory = std::malloc(size);
  return memory ? memory : throw std::bad_alloc();
}

}  // namespace foundation

void* __wrap__Znwm(std::size_t size) {
  try {
    return __real__Znwm(size);
  } catch (const std::bad_alloc&) {
    return foundation::takeFromReserve(size);
  }
}

void* __wrap__Znam(std::size_t size) {
  try {
    return __real__Znam(size);
  } catch (const std::bad_alloc&) {
    return foundation::takeFromReserve(size);
  }
}
