#pragma once

#include <span>
#include <unordered_map>
#include <vector>

namespace engine {

class YcBand;
class YcRaster;

// For rows of these levels, from the top: at which levels a line of the tree goes on below each.
// Levels that a row's list lacks have no line.
std::vector<std::vector<bool>> traceTreeLines(std::span<const int> levels);

// The lines that join the rows of a table column that shows a hierarchy. They are worked out for a
// whole column at its first question.
class TreeLines {
 public:
  explicit TreeLines(YcRaster& raster) : raster_(raster) {}

  // Of the tree field that the row has in the column; −1 without one.
  static int getTreeLevel(const YcBand& column, YcBand& row);
  // Of the first row below that has one; −1 without one.
  int getNextTreeLevel(const YcBand& column, const YcBand& row);
  // Whether the line of that level goes on below the row.
  bool getTreeLineState(const YcBand& column, const YcBand& row, int level);
  // The band number of the first row that has a level. Error 1000 from 256 on, for all three.
  int getFirstRowNumber(const YcBand& column);

  // After rows have come, gone or moved.
  void clear() { columns_.clear(); }

 private:
  struct Row {
    std::vector<bool> continues;  // by level
    int nextLevel = -1;
  };
  struct Column {
    int firstRow = 0;
    std::unordered_map<const YcBand*, Row> rows;
  };
  const Column& statesOf(const YcBand& column);

  YcRaster& raster_;
  std::unordered_map<const YcBand*, Column> columns_;
};

}  // namespace engine
