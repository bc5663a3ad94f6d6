#pragma once

#include <optional>

#include "app/base/texts/text.h"

namespace app {

// How the items of a legend stand in rows and columns, filled row by row.
struct LegendGrid {
  int rows = 1;
  int columns = 0;
  int items = 0;  // those that are shown; the cells behind them are empty

  int cells() const { return rows * columns; }
  bool operator==(const LegendGrid&) const = default;
};

// Columns are filled up to their limit first; without one, rows. Limits below 1 count as 1.
LegendGrid arrangeLegendItems(int count, std::optional<int> maxRows, std::optional<int> maxColumns);

enum class LegendStyle {
  textAboveSample,
  classical,  // the sample stands left of its text
};

// The fields of a legend's layout. Cells count from 1.
inline constexpr TextView kLegendTitleField = u"HH";
inline constexpr TextView kLegendSpacerPrefix = u"A";  // these take the room that is left over
Text legendTextField(int cell);
Text legendSampleField(int cell);

// The layout begins and ends with these fillers, which centre it.
inline constexpr TextView kLegendLeftFiller = u"%F1/";
inline constexpr TextView kLegendRightFiller = u"/%F4";

// A piece of a layout string; empty without items.
Text makeLegendLayout(const LegendGrid& grid, LegendStyle style, bool withTitle);

}  // namespace app
