#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <utility>

#include "app/chart_types.h"
#include "app/model/chart/raster/cells.h"

namespace app {

class RyBarChart;

// What a row can lose.
enum class RowReset : uint32_t {
  packing = 1,  // its sub-rows
  formats = 2,  // its highlights
  lines = 4,    // its separation lines
  pageBreak = 8,
  look = formats | lines | pageBreak,
};
VOCABULARY_FLAGS(RowReset);

struct RowAdjustment {
  bool add = true;
  bool remove = true;
};

// The rows of the raster. From the top they are:
//
//   top title, histograms, time scale    where these are on
//   top dummy row                        the dummy rows have no height
//   all-diagram top dummy row
//   the diagram rows
//   all-diagram bottom dummy row
//   bottom dummy row
//   bottom time scale, histograms        where these are on
//
// All row numbers are those of the raster. Nothing here is faster for being done in a suspension.
class DiagramRows {
 public:
  explicit DiagramRows(RyBarChart& chart);
  ~DiagramRows();

  // Lays the diagram's column and the rows of a new chart, with the initial number of diagram rows.
  void buildDiagramRows();
  bool isBuilt() const { return markers_ != nullptr; }

  int getFirstDiagramRow() const;
  int getLastDiagramRow() const;  // one more with an additional diagram
  int getNoOfDiagramRows() const { return count_; }
  int getRowsAboveFirst() const;  // which row numbers don't count
  int getAllDiagramDummyRow(RyBarDiagramTBLR which) const;
  int getDiagramRowBound(RyBarDiagramTBLR which) const;  // the outer dummy row
  // The column of the time scale; those of the left table stand before it.
  int getDiagramColumn() const;

  // In the diagram's column.
  Cell cell(int row) const;
  RowBand band(int row) const;
  bool isRowEmpty(int row) const;

  // The first new row gets the number `row`.
  void insertDiagramRows(int row, int count);
  void appendDiagramRows(int count);
  void ensureDiagramRow(int row);
  int countRowsFrom(int row) const { return std::max(getFirstDiagramRow() + count_ - row, 0); }
  // Answers how many have gone. The engine keeps a row in which something stands.
  int deleteDiagramRows(int row, int count);

  // The engine has only so many rows. Some were asked for that it could not make; and since then
  // others have come or gone, so that the diagram may show other nodes now.
  bool lacksRows() const { return lacksRows_; }
  bool takeChangeWhileFull() { return std::exchange(hasChangedWhileFull_, false); }
  // Tells, when that has not been told yet, of so many nodes that have no row.
  void tellOfMissingRows(int nodes);

  // Whoever puts something into a row says so, and spares the search for the last one in use.
  void noteRowInUse(int row);
  // The row behind the last one that has a node, a table row or a group. It may be yet to come.
  int getFirstFreeRow();
  // Without groups: deletes a row that has become empty, so that those below move up.
  void removeRowIfEmpty(int row);

  // Adds rows up to the configured initial number, and removes empty ones from the end down to it.
  // Answers how many it has added, or minus how many removed. Owed while updates are suspended.
  int setDiagramRowsToInitialNo(RowAdjustment allowed);
  void topUpRows() { setDiagramRowsToInitialNo({}); }
  // After "BarRowHeight" or "BarRowMargins" have changed.
  void updateRowMeasures();

  void resetRow(int row, RowReset what);
  void resetDiagramRows(RowReset what);

  // While updates are suspended, the first row whose separation line is out of date is kept.
  void noteStaleLines(int fromRow) {
    staleLines_ = std::min(staleLines_.value_or(fromRow), fromRow);
  }
  std::optional<int> takeStaleLines() { return std::exchange(staleLines_, std::nullopt); }

 private:
  struct Markers;

  void shapeDiagramRows(int first, int count) const;
  void resetRowsFrom(int row, RowReset what);
  const Cell& dummyRow(RyBarDiagramTBLR which) const;
  int rowsOfGroups() const;

  RyBarChart& chart_;
  std::unique_ptr<Markers> markers_;
  int count_ = 0;
  int inUse_ = 0;  // all diagram rows behind so many are empty
  std::optional<int> staleLines_;
  bool lacksRows_ = false;
  bool hasChangedWhileFull_ = false;
  int toldOfNodes_ = 0;
};

}  // namespace app
