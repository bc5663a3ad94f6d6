/*
 * Works out how many rows and columns the legend's items take and writes the layout string that
 * puts them there. Cells are numbered from 1, row by row, and their field names come from the same
 * two functions that the filling code uses, so both sides agree.
 */
#include "app/appearance/legend/legend_layout.h"

#include <algorithm>

namespace app {
namespace {

constexpr char16_t kBeside = u'/';
constexpr char16_t kBeneath = u'-';

char16_t directionWithinItem(LegendStyle style) {
  return style == LegendStyle::classical ? kBeside : kBeneath;
}

// The items of `count` cells from `first` on, one after the other.
Text itemRun(int first, int count, char16_t direction, LegendStyle style) {
  const char16_t within = directionWithinItem(style);
  Text run;
  for (int cell = first; cell < first + count; ++cell) {
    const Text text = u'$' + legendTextField(cell);
    const Text sample = u'&' + legendSampleField(cell);
    const Text item =
        style == LegendStyle::classical ? sample + within + text : text + within + sample;
    if (cell != first) run += direction;
    // An item needs brackets only where its own direction differs from that of the run. Two items
    // side by side give &L1/$T1/&L2/$T2 in the classical style, else ($T1-&L1)/($T2-&L2).
    run += within == direction ? item : u'(' + item + u')';
  }
  return run;
}

Text spacer(char16_t direction) { return Text{direction, u'$'}.append(kLegendSpacerPrefix); }

Text singleRun(int count, char16_t direction, LegendStyle style) {
  const Text run = itemRun(1, count, direction, style);
  return directionWithinItem(style) == direction ? run : run + spacer(direction);
}

Text gridLayout(const LegendGrid& grid, LegendStyle style) {
  if (grid.rows == 1) return u'(' + singleRun(grid.columns, kBeside, style) + u')';
  if (grid.columns == 1) return singleRun(grid.rows, kBeneath, style);
  Text rows;
  for (int row = 0; row < grid.rows; ++row) {
    if (row > 0) rows += kBeneath;
    // In a grid of 3 columns the second row starts at cell 4 and its spacer has the number 2,
    // which keeps the spacers' names apart.
    rows += u'(' + itemRun(row * grid.columns + 1, grid.columns, kBeside, style) + spacer(kBeside) +
            toText(row + 1) + u')';
  }
  return rows;
}

}  // namespace

LegendGrid arrangeLegendItems(int count, std::optional<int> maxRows,
                              std::optional<int> maxColumns) {
  if (count < 1) return {};
  // A limit below 1 counts as 1, so neededBeside never divides by zero.
  const auto upTo = [](int wanted, std::optional<int> limit) {
    return std::min(wanted, std::max(limit.value_or(wanted), 1));
  };
  const auto neededBeside = [count](int lines) { return (count + lines - 1) / lines; };

  LegendGrid grid;
  // Seven items in at most 3 columns take 3 rows; with at most 2 rows there are 6 cells and the
  // seventh item is left out. Without a column limit, 2 rows give 4 columns.
  if (maxColumns) {
    grid.columns = upTo(count, maxColumns);
    grid.rows = upTo(neededBeside(grid.columns), maxRows);
  } else {
    grid.rows = upTo(count, maxRows);
    grid.columns = neededBeside(grid.rows);
  }
  grid.items = std::min(count, grid.cells());
  return grid;
}

Text legendTextField(int cell) { return u'T' + toText(cell); }
Text legendSampleField(int cell) { return u'L' + toText(cell); }

Text makeLegendLayout(const LegendGrid& grid, LegendStyle style, bool withTitle) {
  // The empty text tells callers that there is nothing to show, not even a title.
  if (grid.items < 1) return {};
  const Text title = withTitle ? u'$' + Text(kLegendTitleField) + kBeneath : Text();
  return Text(kLegendLeftFiller) + u"(%F2-" + title + gridLayout(grid, style) + u"-%F3)" +
         Text(kLegendRightFiller);
}

}  // namespace app
