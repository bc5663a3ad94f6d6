#pragma once

#include <new>

namespace wrapper {

// For destructors that give an object of the engine its former attributes back: those can't throw.
// When memory has run out there is mostly some again at once, so it is tried twice.
template <class Work>
void putBack(const Work& work) noexcept {
  for (int attempt = 0; attempt < 2; ++attempt) {
    try {
      return work();
    } catch (const std::bad_alloc&) {
      // What was changed stays so, if this was the second time.
    }
  }
}

}  // namespace wrapper
