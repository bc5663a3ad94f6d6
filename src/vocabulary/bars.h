#pragma once

#include <cstdint>

namespace vocabulary {

// Where a bar goes when its row is packed. Bars with the same positive code share a sub-row.
struct SubRowCode {
  static constexpr int automatic = 0;
  static constexpr int unplaced = -1;
  static constexpr int firstRow = -2;
  static constexpr int lastRow = -3;
  static constexpr int ownRowAbove = -4;
  static constexpr int ownRowBelow = -5;
};

// What counts as the extent of a bar where overlaps are looked for.
enum class ExtentMode : int32_t { byDefault = -1, layers = 0, withLabels = 1 };

// The layer at which links meet a bar, unless they name one.
enum class LinkLayer : int32_t { top = 1319, bottom = 1320 };

// Which part of a bar that is wrapped over two grid rows gets the label.
enum class LabelPlacement : int32_t { firstPart = 3, widestPart = 1387, firstThatFits = 1388 };

// Whether the fields of a label take the measure of the bar or keep their own.
enum class LabelExtent : int32_t { ofBar = 1, ofText = 2 };

// How the fields in one row of a label share the width of the bar.
enum class LabelDistribution : int32_t {
  none = 0,
  symbolsKeepWidth = 1570,  // symbols that do not fit are left out
  symbolsShrink = 1571,
  textsFirst = 1572,  // symbols get only what the texts do not need
};

}  // namespace vocabulary
