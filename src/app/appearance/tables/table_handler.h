#pragma once

#include <array>
#include <optional>

#include "app/appearance/tables/table.h"
#include "app/appearance/tables/table_in_chart.h"

namespace app {

class RyBandBox;
// The tables of a chart, and which of them is the current one left and right of the diagram. What
// is asked of a side without a table does nothing.
class RyTableHandler : public ElementHandler<RyTable> {
 public:
  explicit RyTableHandler(RyBarChart& chart);

  // --- The current tables. ---

  const Text& getCurrentTableName(RyTablePosition side) const;
  // Only the name: the former table stays in the chart until this one is installed.
  void setCurrentTableName(RyTablePosition side, TextView name);
  void writeCurrentTableNames(KlBAIniFile& ini);
  RyTable* getCurrentTable(RyTablePosition side) const { return find(getCurrentTableName(side)); }

  // Installs the table of a side with the titles that are on, or removes it when its body is off.
  void createTableSection(RyTablePosition side);
  // Gives every row of the diagram its box anew. False without a table on that side.
  bool fillTable(RyTablePosition side);
  // Both, and tells the view. Owed while updates are suspended.
  void updateTable(RyTablePosition side);
  // With a caption beside each time scale. The layout attributes remember it.
  void showTable(RyTablePosition side, bool shown);
  bool installTable(RyTablePosition side, TableTitles titles);  // false when it is there
  bool removeTableFromChart(RyTablePosition side);
  // For its columns, captions and row buffers; null while the side shows no table.
  InstalledTable* installedAt(RyTablePosition side) const;
  bool isTableInstalled(RyTablePosition side) const { return installedAt(side) != nullptr; }
  // By the component of that side: it holds also while the table waits for an update.
  bool getTableIsVisible(RyTablePosition side) const;
  void positionTableBoxes(TableBox which, bool shown);  // on both sides

  // Makes it the current one, and shows it in the place of the former one.
  void switchTable(RyTablePosition side, const RyTable& table);
  // After its formats or highlights have changed: captions and rows, on each side that shows it.
  void updateTable(const RyTable& table);
  void updateCaptions(const RyTable& table);

  // Stores a width that the user has chosen, and shows it.
  void setInteractiveColumnWidth(RyTable& table, int column, int width);
  // The same with the width that the column's texts need on that side.
  void optimizeColumnWidth(RyTablePosition side, int column);
  // For the expanded and collapsed groups of a level. What is new goes into the configuration.
  void createLevelAppearances(RyTablePosition side, int level);

  // --- The rows of a node or of a group's node, in both tables. ---

  // Makes them where they are missing, and moves them into that row if one is given.
  void updateTableRows(RyLogicNode& node, std::optional<int> row, RowLook look);
  // Boxes that are awaited are made for the rows from the first to the last of the raster, or for
  // all rows.
  void makeAwaitedRows(int first, int last);
  void makeAllRows();
  // The box of a node, which is made now if it is awaited; null where the node has none.
  RyBandBox* getRowOf(RyLogicNode& node, RyTablePosition side);
  void releaseUnusedCopies();  // of formats, made for data that no row has any more
  // After its data have changed; a node without rows gets none.
  void updateTableRowsForNode(RyLogicNode& node);
  void removeNodeFromTables(RyLogicNode& node);
  // After formats or highlights have changed: all rows get theirs anew.
  void update();

  // --- As a handler. ---

  std::unique_ptr<RyAttribute> newElement() const override;
  void writeSettings(KlBAIniFile& ini) override;
  void writeInteractiveSettings(KlBAIniFile& ini) override;
  bool isEssentialElement(TextView name) const override;
  // A text that doesn't change the height of its row is read when it is drawn.
  bool refersToField(int field) const override;

 private:
  void beforeReadElements(KlBAIniFile& ini) override;
  bool initializeDefaultElement(RyAttribute& element) override;
  void afterReadElements() override;
  void forEachInstalled(const auto& visit) const;
  bool hasAwaitedRows() const;

  RyBarChart& chart_;
  std::array<Text, 2> currentNames_;
};

}  // namespace app
