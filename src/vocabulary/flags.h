#pragma once

#include <cstdint>

namespace vocabulary {

// Lets the values of an `enum class` of bits be combined with `|`, `&` and `~`, and be asked with
// `has(flags, bits)`: whether any of these bits is set. Stands behind the enum, in its namespace.
#define VOCABULARY_FLAGS(Flags)                                                               \
  constexpr Flags operator|(Flags a, Flags b) { return Flags(uint32_t(a) | uint32_t(b)); }    \
  constexpr Flags operator&(Flags a, Flags b) { return Flags(uint32_t(a) & uint32_t(b)); }    \
  constexpr Flags operator~(Flags a) { return Flags(~uint32_t(a)); }                          \
  constexpr Flags& operator|=(Flags& a, Flags b) { return a = a | b; }                        \
  constexpr Flags& operator&=(Flags& a, Flags b) { return a = a & b; }                        \
  constexpr bool has(Flags flags, Flags bits) { return (uint32_t(flags) & uint32_t(bits)); } \
  static_assert(true)

}  // namespace vocabulary
