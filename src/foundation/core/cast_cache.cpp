// Every call through the C interface asks what kind of object a handle stands for, and the
// runtime answers a dynamic_cast by walking the class hierarchy and comparing names: a third of the
// time of loading a chart. The answer depends on nothing but the object's table of virtual
// functions and the two types, so it is remembered. An entry is written once and never changes:
// threads read without a lock.
//
// The linker leads all casts of a program here; see src/CMakeLists.txt. Without that they are only
// slower.

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>

extern "C" {
void* __real___dynamic_cast(const void* object, const void* from, const void* to, ptrdiff_t hint);
void* __wrap___dynamic_cast(const void* object, const void* from, const void* to, ptrdiff_t hint);
}

namespace {

struct KnownCast {
  std::atomic<const void*> virtualTable;  // set last
  const void* from;
  const void* to;
  int32_t offset;
  bool succeeds;
  std::atomic<bool> taken;
};

// A cast has a few places where it may stand. When others have them all, it stays slow.
constexpr int kCastBits = 13;
constexpr int kPlacesOfCast = 8;
constinit KnownCast knownCasts[(1 << kCastBits) + kPlacesOfCast] = {};

// What every table of virtual functions starts with; objects point behind it.
struct WholeObject {
  ptrdiff_t offset;  // from the part that has this table
  const void* type;
};

const void* virtualTableOf(const void* object) {
  const void* table;
  std::memcpy(&table, object, sizeof table);
  return table;
}

std::span<KnownCast, kPlacesOfCast> placesOfCast(const void* virtualTable, const void* to) {
  const uint64_t key = uintptr_t(virtualTable) * 31 + uintptr_t(to);
  return std::span<KnownCast, kPlacesOfCast>(
      knownCasts + (key * 0x9E3779B97F4A7C15u >> (64 - kCastBits)), kPlacesOfCast);
}

// Apart, so that a cast that is known has no registers to save.
[[gnu::noinline]] void* learnCast(const void* object, const void* from, const void* to,
                                  ptrdiff_t hint) {
  void* const found = __real___dynamic_cast(object, from, to, hint);
  for (KnownCast& place : placesOfCast(virtualTableOf(object), to)) {
    if (place.taken || place.taken.exchange(true)) continue;
    place.from = from;
    place.to = to;
    place.offset =
        found ? int32_t(static_cast<char*>(found) - static_cast<const char*>(object)) : 0;
    place.succeeds = found != nullptr;
    place.virtualTable = virtualTableOf(object);
    break;
  }
  return found;
}

}  // namespace

void* __wrap___dynamic_cast(const void* object, const void* from, const void* to, ptrdiff_t hint) {
  const void* const virtualTable = virtualTableOf(object);
  const WholeObject& whole = static_cast<const WholeObject*>(virtualTable)[-1];
  if (whole.type == to) return static_cast<char*>(const_cast<void*>(object)) + whole.offset;
  for (const KnownCast& known : placesOfCast(virtualTable, to)) {
    if (known.virtualTable != virtualTable || known.to != to || known.from != from) continue;
    return known.succeeds ? static_cast<char*>(const_cast<void*>(object)) + known.offset : nullptr;
  }
  return learnCast(object, from, to, hint);
}
