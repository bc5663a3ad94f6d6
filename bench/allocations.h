#pragma once

#include <cstdlib>
#include <new>

// Counts what a program allocates. For the one file of a program that has `main`.
namespace bench {
inline std::size_t allocations = 0;
}

void* operator new(std::size_t size) {
  ++bench::allocations;
  if (void* const memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }
