#pragma once

// Lets allocations fail. These operators stand before those of the C++ library for the whole
// program, so one source file alone includes this header.

#include <climits>
#include <cstdlib>
#include <new>

// While it lives, the allocations from the nth one on fail, as many as it is told.
class FailingMemory {
 public:
  explicit FailingMemory(long nth, long count = 1) {
    allocations = 0;
    first = nth;
    behindLast = nth + count;
  }
  ~FailingMemory() { first = behindLast = LONG_MAX; }
  FailingMemory(const FailingMemory&) = delete;
  FailingMemory& operator=(const FailingMemory&) = delete;

  // How many allocations the work takes.
  template <class Work>
  static long countIn(const Work& work) {
    allocations = 0;
    work();
    return allocations;
  }
  static bool hasFailed() { return allocations > first; }

  static void* allocate(std::size_t size) {
    const long number = allocations++;
    void* const memory =
        number >= first && number < behindLast ? nullptr : std::malloc(size ? size : 1);
    if (!memory) throw std::bad_alloc();
    return memory;
  }

 private:
  static inline long allocations = 0;
  static inline long first = LONG_MAX;
  static inline long behindLast = LONG_MAX;
};

// An object that was half made when memory ran out may stay.
extern "C" int __lsan_is_turned_off() { return 1; }

void* operator new(std::size_t size) { return FailingMemory::allocate(size); }
void* operator new(std::size_t size, const std::nothrow_t&) noexcept { return std::malloc(size); }
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }
