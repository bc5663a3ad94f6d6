#pragma once

#include <cstddef>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "app/chart_types.h"
#include "app/engine_names.h"

namespace app {

class RowAppearances;
class RyBandBox;
class RyBarChart;
class RyLogicNode;
class RyTable;

// Where a table shows its caption. The one below needs none above.
enum class TableTitles : uint32_t { none = 0, top = 1, bottom = 2 };
VOCABULARY_FLAGS(TableTitles);

enum class TableBox { header = 1, footer = 2 };

// Whether a row that has a format and a highlight gets them anew.
enum class RowLook { kept, renewed };

// A table on one side of the diagram, for as long as this lives: its columns, its captions, and the
// engine's formats and highlights of its rows. Rows that look alike share them.
class InstalledTable {
 public:
  InstalledTable(RyTable& table, RyTablePosition side, TableTitles titles, RyBarChart& chart);
  ~InstalledTable();  // all rows leave the chart

  // --- Columns, counted from 0. ---

  int getNoOfColumns() const { return columns_; }
  int getRasterColumn(int column) const;
  int getColumnWidthFromChart(int column) const;
  void updateColumnWidth(int column);  // to the stored one
  void readColumnWidthsFromChart();    // and stores them
  // As wide as the longest text in it, or in its caption. Answers that width. O(rows).
  int optimizeColumnWidth(int column);

  // --- Captions. ---

  GfBandBox* getTableBox(TableBox which) const;  // null without it
  void positionTableBox(TableBox which, bool shown);
  void updateCaption();

  // --- Rows. ---

  // A chart has many rows that nobody looks at. Where a row is as high without its box, the box is
  // made only when the row comes into sight, is printed or has a field marked. Until then the node
  // awaits it.

  // Sees that the node has a box here or awaits it, and moves that into the row if one is given.
  void updateTableRowsForNode(RyLogicNode& node, std::optional<int> row, RowLook look);
  bool hasAwaitedRows() const { return hasAwaitedRows_; }  // there may be some
  void makeAwaitedRow(RyLogicNode& node);
  void makeAllAwaitedRows();
  // After formats or highlights have changed: renew all rows between these two. What they had
  // stays valid until the second.
  void swapRowBuffers();
  void releaseOtherBuffer();
  // All three steps, for the rows that are in the chart.
  void renewRows();
  void removeRow(RyLogicNode& node);
  void releaseUnusedCopies();

 private:
  void createCaptions(TableTitles titles);
  void setRasterColumnCount(int count);
  int countRasterColumns() const;
  void setColumnWidth(int column, int width);
  void sizeColumns();
  void placeInRow(GfBox& box, int row) const;
  bool canAwaitRow(RyLogicNode& node);
  void makeOrRenewRow(RyLogicNode& node, std::optional<int> row, RowLook look);
  void updateTableRow(RyLogicNode& node, RyBandBox& box);
  // Mostly from the top down: the columns keep the rows in order, and find the next one fast.
  std::vector<RyLogicNode*> getNodesWithRows();

  RyTable& table_;
  const RyTablePosition side_;
  RyBarChart& chart_;
  int columns_;
  std::unique_ptr<GfTableFormat> captionFormat_;
  std::unique_ptr<GfHighlight> captionHighlight_;
  std::unique_ptr<GfBandBox> header_;
  std::unique_ptr<GfBandBox> footer_;
  std::unique_ptr<RowAppearances> appearances_;
  std::unique_ptr<RowAppearances> formerAppearances_;
  // The nodes that have got a row here, by the order of their coming. Some may have gone, or lost
  // it since.
  struct Shown {
    Watched<RyLogicNode> node;
    std::size_t arrival;
  };
  std::unordered_map<const RyLogicNode*, Shown> nodes_;
  std::size_t arrivals_ = 0;
  bool hasAwaitedRows_ = false;
};

}  // namespace app
