// Every call through the C interface asks what kind of object a handle stands for, and the
// runtime answers a dynamic_cast by walking the class hierarchy and comparing names: a third of the
// time of loading a chart. The answer depends on nothing but the object's table of virtual
// functions and the two types, so each thread remembers it.
//
// The linker leads all casts of a program here; see src/CMakeLists.txt. Without that they are only
// slower.

#include <cstddef>
#include <cstdint>
#include <cstring>

extern "C" {
void* __real___dynamic_cast(const void* object, const void* from, const void* to, ptrdiff_t hint);
void* __wrap___dynamic_cast(const void* object, const void* from, const void* to, ptrdiff_t hint);
}

namespace {

struct KnownCast {
  const void* virtualTable;
  const void* from;
  const void* to;
  int32_t offset;
  bool succeeds;
};

constexpr int kCastBits = 10;
constinit thread_local KnownCast knownCasts[1 << kCastBits] = {};

KnownCast& placeOfCast(const void* virtualTable, const void* to) {
  const uint64_t key = uintptr_t(virtualTable) * 31 + uintptr_t(to);
  return knownCasts[key * 0x9E3779B97F4A7C15u >> (64 - kCastBits)];
}

}  // namespace

void* __wrap___dynamic_cast(const void* object, const void* from, const void* to, ptrdiff_t hint) {
  const void* virtualTable;
  std::memcpy(&virtualTable, object, sizeof virtualTable);
  char* const start = static_cast<char*>(const_cast<void*>(object));
  KnownCast& known = placeOfCast(virtualTable, to);
  if (known.virtualTable != virtualTable || known.from != from || known.to != to) {
    const char* const found = static_cast<char*>(__real___dynamic_cast(object, from, to, hint));
    known = {virtualTable, from, to, found ? int32_t(found - start) : 0, found != nullptr};
  }
  return known.succeeds ? start + known.offset : nullptr;
}
