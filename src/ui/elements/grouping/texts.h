#pragma once

namespace ui {

// The headings and lists of the grouping dialog.
enum GroupingText {
  kPageBreaks = 10361,
  kSortDirections = 18219,
};

}  // namespace ui
