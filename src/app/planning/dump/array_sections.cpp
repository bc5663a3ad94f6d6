/*
 * Turns the engine's matrices into text for the dump: the input before a run, then the results
 * with the operations once more, so that both states of the operations can be compared. Everything
 * goes through `describeArray`, which gets the name, the type and the printed range from an
 * `ArraySection`. The matrices themselves stay as they are; results are rearranged in a copy.
 */
#include "app/base/texts/resource_text.h"
#include "app/planning/dump/sections.h"

namespace app::RyResourceScheduler {
namespace {

struct ArraySection {
  TextView name;
  TextView type;
  // The end of the printed range, itself not printed: 5 prints the columns 1 to 4 where
  // `firstColumn` is 1. It may be less than the width of the matrix, but not more.
  int columns;
  int firstColumn = 1;
};

// Without row 0, and without fractions.
template <class Number>
Text describeArray(const ArraySection& section, const RowMatrix<Number>& matrix) {
  Text text =
      formatText(u"-- %s -- [%d][%d] of type %s\n",
                 {section.name, toText(matrix.rows()), toText(section.columns), section.type});
  if (matrix.rows() <= 1) return text + u"Empty\n\n";
  for (int row = 1; row < matrix.rows(); ++row) {
    text += u'[' + rightAligned(row, 4) + u"] = ";
    for (int column = section.firstColumn; column < section.columns; ++column) {
      if (column > section.firstColumn) text += u';';
      text += rightAligned(saturated(matrix[row][column]), 4);
    }
    text += u'\n';
  }
  return text + u'\n';
}

// A row for each key of the configuration.
RowMatrix<double> paramsByKey(const EngineArrays& arrays) {
  // With 4 columns, parameter 6 goes to row 1, column 2. `Param::count` has to be a multiple of
  // `kResSchedParams`, or the last parameters would fall into a row beyond the matrix.
  // `describeArray` then leaves out row 0 and column 0 of this.
  RowMatrix<double> rows(u"params", kResSchedParams, Param::count / kResSchedParams);
  for (int param = 0; param < Param::count; ++param) {
    rows[param / rows.columns()][param % rows.columns()] = arrays.params[param];
  }
  return rows;
}

Text describeOperations(TextView name, const Context& context, const EngineArrays& arrays) {
  return describeArray({name, u"long**", context.engine.family.widths.operations, 0},
                       arrays.operations);
}

}  // namespace

// `std::min` keeps the unsigned difference from wrapping round: 42 in a width of 4 gets two
// blanks, while 12345 gets none and stays whole.
Text rightAligned(int64_t number, std::size_t width) {
  Text text = toText(number);
  return text.insert(0, width - std::min(text.size(), width), u' ');
}

Text describeInputArrays(const Context& context, const EngineArrays& arrays) {
  const RowWidths& widths = context.engine.family.widths;
  const RowMatrix<double> params = paramsByKey(arrays);
  Text text = describeArray({u"params", u"double[][]", params.columns()}, params);
  text +=
      describeArray({u"ugparams", u"unknown", arrays.userParams.columns(), 0}, arrays.userParams);
  text += describeArray({u"tasks", u"double**", widths.tasks}, arrays.tasks);
  text += describeOperations(u"operations", context, arrays);
  text += describeArray({u"resources", u"long**", widths.resources}, arrays.resources);
  text += describeArray({u"calendars", u"float**", arrays.calendars.columns()}, arrays.calendars);
  text += describeArray({u"mats_reqd", u"double**", arrays.requirements.columns()},
                        arrays.requirements);
  text += describeArray({u"stockinfos", u"double**", widths.stockInfos}, arrays.stockInfos);
  text += describeArray({u"stocks", u"double**", arrays.stocks.columns()}, arrays.stocks);
  return text + describeArray({u"links", u"long**", widths.links}, arrays.links);
}

// Readers of the file expect some results in other columns than the engine's.
Text describeResultArrays(const Context& context, const EngineArrays& arrays) {
  // A copy, since the columns overwritten below would otherwise be lost to those who read
  // `arrays.results` later.
  RowMatrix<double> results = arrays.results;
  for (int index = 1; index < results.rows(); ++index) {
    const std::span<double> row = results[index];
    row[ResultColumn::selectedColumn] = row[ResultColumn::operationRow];
    row[ResultColumn::bookedLoad] = 0;
    row[ResultColumn::earliest] = row[ResultColumn::firstOffset];
    row[ResultColumn::latest] = row[ResultColumn::lastOffset];
  }
  return describeOperations(u"resulting_operations", context, arrays) +
         describeArray({u"results", u"double**", ResultColumn::count}, results);
}

}  // namespace app::RyResourceScheduler
