/*
 * Works out where the lines of a hierarchy run in a table column, from the tree levels of its
 * rows. At the first question about a column, statesOf collects the rows, asks getTreeLevel for
 * each, and has traceTreeLines turn the levels into one list of lines per row. The result stays in
 * columns_ until clear(), and the other queries only read from it through linesBelow. A change to
 * the rows or cells therefore shows only after clear().
 */
#include "engine/core/bars/tree_lines.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/formats/fields/field.h"
#include "engine/formats/table_format.h"
#include "engine/raster/areas/band_object.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

constexpr int kLastRowToBeginIn = 255;

// By the indexes of the bands: hidden rows and columns have no places to go by.
bool covers(const YcBandObj& cell, const YcBand& column) {
  const YcBand *first = cell.getFirstBand(), *last = cell.getLastBand();
  // fieldIn relies on this test, as it uses the first band of the cell unchecked.
  if (!first || !last) return false;
  const YcRaster& raster = column.getRaster();
  const int index = raster.getBandIndex(column);
  return raster.getBandIndex(*first) <= index && index <= raster.getBandIndex(*last);
}

// The field that stands in the column, else the first one that shows a tree.
const YcFmtField* fieldIn(const YcBandObj& cell, const YcFormat& format, const YcBand& column) {
  const YcRaster& raster = column.getRaster();
  // Counts down the columns between the cell's start and the one asked for. With the cell at index
  // 4 and the column at 6 it begins at 2; a first field of span 1 leaves 1, which lies within a
  // second field of span 2. Once past the column it is negative, so no later field matches.
  int columnsBefore = raster.getBandIndex(column) - raster.getBandIndex(*cell.getFirstBand());
  const YcFmtField* firstTree = nullptr;
  for (const YcFmtLeaf* leaf : format.getFieldList()) {
    const auto* const field = dynamic_cast<const YcFmtField*>(leaf);
    if (!field) continue;
    // Fields without a hierarchy cannot be the answer, but their span below still counts.
    if (field->hierarchy.levelField >= 0) {
      if (columnsBefore >= 0 && columnsBefore < field->columnSpan) return field;
      if (!firstTree && field->hierarchy.showsTree) firstTree = field;
    }
    columnsBefore -= field->columnSpan;
  }
  return firstTree;
}

// Those that a table may have a cell of in the column, from the top. Each cell is listed in the
// first column that it spans, and a table may have made few of its many.
std::vector<YcBand*> rowsOfTables(const YcBand& column) {
  const BandList& columns = column.getRaster().bands(Axis::column);
  std::vector<std::pair<int, YcBand*>> rows;
  // Goes left from the column, since a cell that covers it may be listed in any column before.
  // Cells that end too early are picked up too; covers() sorts them out later.
  for (int index = columns.indexOf(column); index >= 0; --index) {
    if (columns.at(index)->is(BandType::time)) continue;
    for (const Ref<YcGraphObject>& object : columns.at(index)->getObjects()) {
      const auto* const cell = dynamic_cast<const YcBandObj*>(object.get());
      YcBand* const row = cell ? cell->getRow() : nullptr;
      if (!row || row->getParentBand()) continue;
      rows.emplace_back(column.getRaster().getBandIndex(*row), row);
    }
  }
  // A row comes up once for each of its cells found. Sorting puts these entries side by side, so
  // comparing with the last one is enough to drop repeats.
  std::ranges::sort(rows);
  std::vector<YcBand*> bands;
  for (const auto& [index, row] : rows) {
    if (bands.empty() || bands.back() != row) bands.push_back(row);
  }
  return bands;
}

}  // namespace

// Goes from the bottom up: each row takes over the list of the row below it, cut or extended to
// that row's level, with a line at that level. Levels 0, 1, 2, 1 give {no, yes}, {no, yes, yes},
// {no, yes} and an empty list. Cutting ends the deeper lines where a shallower row follows. Levels
// must not be negative, or back() would meet an empty list.
std::vector<std::vector<bool>> traceTreeLines(std::span<const int> levels) {
  std::vector<std::vector<bool>> lines(levels.size());
  for (std::size_t row = levels.size(); row-- > 1;) {
    lines[row - 1] = lines[row];
    lines[row - 1].resize(levels[row] + 1);
    lines[row - 1].back() = true;
  }
  return lines;
}

int TreeLines::getTreeLevel(const YcBand& column, YcBand& row) {
  const auto* const band = dynamic_cast<YcGraphObjBand*>(&row);
  // From the last object to the first, so where several cells cover the column, the latest with a
  // level counts. A cell whose field gives none does not end the search.
  for (int i = band ? band->objects().size() : 0; i-- > 0;) {
    const auto* const cell = dynamic_cast<YcBandObj*>(band->objects().at(i));
    const auto* const format = cell ? dynamic_cast<YcTableFormat*>(cell->getFormat()) : nullptr;
    if (!format || !covers(*cell, column)) continue;
    const YcFmtField* const field = fieldIn(*cell, *format, column);
    if (const int level = field ? field->getLevel(&cell->getDC()) : -1; level >= 0) return level;
  }
  return -1;
}

const TreeLines::Column& TreeLines::statesOf(const YcBand& column) {
  // References to elements of an unordered_map survive later insertions, so one column's answer
  // stays good while others are added, but not past clear().
  if (const auto known = columns_.find(&column); known != columns_.end()) return known->second;

  std::vector<const YcBand*> rows;
  std::vector<int> levels;
  for (YcBand* const row : rowsOfTables(column)) {
    // Rows without a level are left out, and lines run on past them. Asked about such a row
    // itself, linesBelow gives the empty list.
    if (const int level = getTreeLevel(column, *row); level >= 0) {
      rows.push_back(row);
      levels.push_back(level);
    }
  }
  Column states;
  states.firstRow = rows.empty() ? 0 : chart_.getRaster().getBandNo(*rows.front());
  if (states.firstRow > kLastRowToBeginIn) {
    fail(Result::internalError, &chart_,
         "YcBarChart::initTreeLineStatesForField: Table must begin before row with index 255!");
  }
  std::vector<std::vector<bool>> lines = traceTreeLines(levels);
  for (std::size_t i = 0; i < rows.size(); ++i) states.lines[rows[i]] = std::move(lines[i]);
  return columns_[&column] = std::move(states);
}

const std::vector<bool>& TreeLines::linesBelow(const YcBand& column, const YcBand& row) {
  // Callers get a reference, so the empty list has to outlive the call; it is not destroyed at
  // program end either.
  static const std::vector<bool>& none = *new std::vector<bool>;
  const Column& states = statesOf(column);
  const auto found = states.lines.find(&row);
  return found == states.lines.end() ? none : found->second;
}

int TreeLines::getNextTreeLevel(const YcBand& column, const YcBand& row) {
  // The list reaches exactly to the level of the next row: three entries mean level 2, and an
  // empty list gives −1.
  return static_cast<int>(linesBelow(column, row).size()) - 1;
}

bool TreeLines::getTreeLineState(const YcBand& column, const YcBand& row, int level) {
  const std::vector<bool>& lines = linesBelow(column, row);
  return level >= 0 && level < std::ssize(lines) && lines[level];
}

int TreeLines::getFirstRowNumber(const YcBand& column) { return statesOf(column).firstRow; }

}  // namespace engine
