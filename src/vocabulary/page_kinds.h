#pragma once

#include <cstdint>

// The modes and codes of page layouts. Their attributes are named in page_layout.h.
namespace vocabulary {

enum class Scaling : int32_t {
  zoom = 7,
  fitToPages = 19,
  zoomWithHorizontalFit = 1755,  // bar charts fit their time scale; the others just zoom
};

enum class PageNumbering : int32_t {
  none = 0,
  columnAndRow = 2,     // "2.1"
  rowAndColumn = 1596,  // "1.2"
  pageOfPages = 1597,   // "2/6"
};

// Pages without any object are left out of an output, and crossed out in a preview.
enum class EmptyPages : uint8_t { printed = 0, skippedExceptInBarCharts = 1, skipped = 2 };

enum class PageOrientation : int32_t { portrait = 41, landscape = 42 };

// What each page repeats.
enum class PageRepeat : int32_t { nothing = 0, edges = 58 };

}  // namespace vocabulary
