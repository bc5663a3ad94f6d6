#pragma once

#include "vocabulary/attribute.h"

namespace vocabulary {

// The kind of a new symbol is this, or the number of a built-in one.
inline constexpr int kEmptySymbol = 0;

// Points lie on a grid of 99 × 99, and are given as x × 100 + y.
struct SymbolAttr : Names<SymbolAttr, ObjectAttr> {
  static constexpr Both<int> number{2};  // of a built-in one negated, and fixed
  static constexpr Both<HighlightAttr> hilite{3};
  static constexpr Set<int> addPoint{1019};  // a negative one starts an open figure
  static constexpr Set<> closeFigure{1020};
  static constexpr Both<int> referencePoint{1022};
  static constexpr Set<SymbolAttr> addComponent{1021};
  static constexpr Get<SymbolAttr> firstComponent{1023};
  static constexpr Get<SymbolAttr> nextComponent{1024};
};

}  // namespace vocabulary
