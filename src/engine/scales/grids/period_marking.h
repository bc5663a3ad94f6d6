#pragma once

#include "engine/scales/grids/areas_and_labels.h"

// In a folded section the periods of a range share one stretch of x, and each has a row in the band
// grids of the row bands. A span of time runs through them like text through the lines of columns.
namespace engine {

// Where a time lies in a folded section.
struct FoldedPlace {
  FoldedPlace(const YcTimeBand& band, Seconds time);

  int32_t x;
  int row;
  Span period;  // from the x of its first second to that of its last one
};

// All three draw with the painter's line and fill, in each row band of the object's areas.
void drawLineInRow(const YcGridAndLineBase& object, const GridPass& pass, const FoldedPlace& at);
void drawLineAboveRow(const YcGridAndLineBase& object, const GridPass& pass, const FoldedPlace& at);
// With `marksHiddenRows`, a line shows what lies in hidden rows.
void drawPeriodMarking(const YcGridAndLineBase& object, const GridPass& pass,
                       const FoldedPlace& start, const FoldedPlace& end, bool marksHiddenRows);

}  // namespace engine
