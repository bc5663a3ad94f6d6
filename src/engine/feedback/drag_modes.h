#pragma once

#include "calendar/interval.h"
#include "engine/core/geometry.h"
#include "vocabulary/phantom.h"

namespace engine {

// What a mode of dragging means.
struct DragTraits {
  // How the dates of a bar are found; see dates/date_placement.h.
  enum class Dates { stay, move, moveByEdge, changeEdge };

  Sides<bool> follows;  // the edges that follow the pointer
  Dates dates = Dates::stay;
  calendar::Bound edge = calendar::Bound::start;  // where the dates go by an edge
  bool notchSnapping = false;

  constexpr bool alongX() const { return follows.left || follows.right; }
  constexpr bool alongY() const { return follows.top || follows.bottom; }
  // The date from which the shift of a drag is counted.
  constexpr calendar::Bound draggedDate() const {
    return dates == Dates::changeEdge ? edge : calendar::Bound::start;
  }
  // Where only the start or the end is dragged, the application hears of no row.
  constexpr bool reportsRows() const { return dates != Dates::changeEdge || alongY(); }
};

constexpr DragTraits traitsOf(DragMode mode) {
  using enum DragTraits::Dates;
  using calendar::Bound;
  constexpr Sides<bool> all{true, true, true, true};
  switch (mode) {
    // clang-format off
    case DragMode::horizontal:   return {{.left = true, .right = true}, move, Bound::start, true};
    case DragMode::vertical:     return {{.top = true, .bottom = true}};
    case DragMode::free:         return {all, move, Bound::start, true};
    case DragMode::end:          return {{.right = true}, changeEdge, Bound::end, true};
    case DragMode::bottom:       return {{.bottom = true}};
    case DragMode::endAndBottom: return {{.right = true, .bottom = true}, changeEdge, Bound::end};
    case DragMode::start:        return {{.left = true}, changeEdge, Bound::start, true};
    case DragMode::top:          return {{.top = true}};
    case DragMode::byEnd:        return {all, moveByEdge, Bound::end};
    case DragMode::byStart:      return {all, moveByEdge, Bound::start};
      // clang-format on
  }
  return {all};
}

}  // namespace engine
