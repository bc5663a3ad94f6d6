#pragma once

#include "vocabulary/band.h"

namespace vocabulary {

// What several attributes of BandAttr say of a row, to be set at once. Highlights are handles.
struct RowShape {
  int32_t height;
  int32_t margins;
  bool deleteEmptied;
  bool separatorsInTimeArea;
  MarkType markType;
};
struct RowLines {
  int32_t startSeparatorHilite = 0;
  int32_t endSeparatorHilite = 0;
  SeparatorKind separators = SeparatorKind::none;
};
struct RowLook {
  int32_t overlaidHilite;
  RowLines lines;
  PageBreak pageBreak;
};

}  // namespace vocabulary
