#pragma once

#include "app/chart_types.h"

namespace app {

class RyBarChart;

// The current tables of the table handler as parts of the chart, left and right of the diagram.
class ChartTables {
 public:
  explicit ChartTables(RyBarChart& chart) : chart_(chart) {}

  // Installs the table of a side with the titles that are on, or removes it when its body is off.
  void createTableSection(RyTablePosition side);
  // Gives every row of the diagram its box anew. False without a table on that side.
  bool fillTable(RyTablePosition side);
  // Both, and tells the view. Owed while updates are suspended.
  void updateTable(RyTablePosition side);

 private:
  RyBarChart& chart_;
};

}  // namespace app
