#pragma once

#include <cstdint>

namespace vocabulary {

// How a selected object, layer or field is shown.
enum class MarkType : int32_t {
  byFormat = 0,  // as its format or field says
  frame = 1,
  inverted = 2,
  handles = 3,  // small squares outside of the corners
  none = 4,     // not marked
  shaded = 5,   // fields only: their own colour, darker
  color = 6,    // filled with the chart's marking colour
  handlesInside = 7,
  fieldGraphic = 8,  // symbol fields show their graphic for marked objects
  unseen = 9,        // counts as marked and looks as before
  darkened = 10,
  brightened = 11,
  brightenedMore = 12,
  frameInside = 1152,
  halo = 1619,          // tinted, on a slightly larger rectangle of the marking colour
  editing = 1811,       // fields only: drawn once more, with the text that is being typed
  editingLabel = 1812,  // the same, for the label of a layer
  markedRow = 1904,     // bands only: a row, while it holds an object with BandMarking::row
  markedColumn = 1905,  // the same for a column
  bandOnly = 1906,      // nothing but the band of its BandMarking shows it
  counted = 100000,  // bands only: in the marking highlight, until `none` is set as many times
};

// The band that is shown marked together with an object.
enum class BandMarking : int32_t { none = 0, row = 1904, column = 1905 };

enum class Visibility : uint8_t { unset = 0, shown = 1, hidden = 2 };

// The ninths of a box, by which the mouse tells moving from resizing.
enum class HotRegion : int32_t {
  none = 0,
  topLeft = 1,
  top = 2,
  topRight = 3,
  left = 4,
  center = 5,
  right = 6,
  bottomLeft = 7,
  bottom = 8,
  bottomRight = 9,
};

// Column and row count from 0 to 2.
constexpr HotRegion hotRegionAt(int column, int row) {
  return static_cast<HotRegion>(1 + column + 3 * row);
}

}  // namespace vocabulary
