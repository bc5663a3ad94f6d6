#pragma once

#include <span>
#include <unordered_map>
#include <vector>

namespace engine {

class YcBand;
class YcChart;

// For rows of these levels, from the top: at which levels a line of the tree goes on below each.
// Levels that a row's list lacks have no line.
std::vector<std::vector<bool>> traceTreeLines(std::span<const int> levels);

// The lines that join the rows of a table column that shows a hierarchy. They are worked out for a
// whole column at its first question.
class TreeLines {
 public:
  explicit TreeLines(YcChart& chart) : chart_(chart) {}

  // Of the tree field that the row has in the column; −1 without one.
  static int getTreeLevel(const YcBand& column, YcBand& row);
  // Of the first row below that has one; −1 without one.
  int getNextTreeLevel(const YcBand& column, const YcBand& row);
  // Whether the line of that level goes on below the row.
  bool getTreeLineState(const YcBand& column, const YcBand& row, int level);
  // The band number of the first row that has a level. From 256 on all three are an error.
  int getFirstRowNumber(const YcBand& column);

  // After rows or their boxes have come, gone or moved.
  void clear() { columns_.clear(); }

 private:
  struct Column {
    int firstRow = 0;
    std::unordered_map<const YcBand*, std::vector<bool>> lines;  // by row, then by level
  };
  const Column& statesOf(const YcBand& column);
  const std::vector<bool>& linesBelow(const YcBand& column, const YcBand& row);

  YcChart& chart_;
  std::unordered_map<const YcBand*, Column> columns_;
};

}  // namespace engine
