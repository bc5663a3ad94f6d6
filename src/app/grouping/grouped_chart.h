#pragma once

#include <functional>
#include <memory>

#include "app/chart_types.h"
#include "app/engine_names.h"

namespace app {

class RyBarChart;
class RyLogicNode;
enum class SharedRow;
struct GroupRowLook;

// How a bar shares its row.
enum class BarRole {
  member,
  packedMember,  // of a level's group: it may name the sub-row that it wants
  head,          // a summary bar or a group node, which lies above the members
};

// What groups ask of the chart that shows them. Rows are diagram rows, counted from 0. To take out
// what is not there does nothing.
class GroupedChart {
 public:
  virtual ~GroupedChart() = default;

  virtual int firstRasterRow() const = 0;
  // New rows are plain. Those that are deleted have been emptied.
  virtual void insertRows(int row, int count) = 0;
  virtual void deleteRows(int row, int count) = 0;
  virtual void deleteAllRows() = 0;
  // Adds or removes empty rows behind the last one in use, as the configuration wants them.
  virtual void fitRows() = 0;
  virtual void setLook(int row, const GroupRowLook& look) = 0;

  // A bar gets its layers by its data, when it is placed and when it is refreshed.
  virtual void placeBar(GfNode& node, int row, BarRole role) = 0;
  virtual void refreshBar(GfNode& node, BarRole role) = 0;
  virtual void removeBar(GfNode& node) = 0;
  // Bars of a higher rank are drawn later, or packed first. 0 is that of all unsorted ones.
  virtual void rankBar(GfNode& node, SharedRow kind, int rank) = 0;
  virtual void arrangeRow(int row, SharedRow kind) = 0;

  // The node's boxes in the tables: those of its group, if it heads one.
  virtual void showTableRow(RyLogicNode& node, int row) = 0;
  virtual void removeTableRow(RyLogicNode& node) = 0;
  // Whether its filter has decided that it doesn't show a node of the outline.
  virtual bool hides(const RyLogicNode& node) const = 0;
  virtual void showMark(RyLogicNode& node, bool marked) = 0;

  // The grids and date lines that its level gives a node.
  virtual void renewGrids(RyLogicNode& node) = 0;
  virtual void stretchGrids(RyLogicNode& node) = 0;  // over the rows that its group has now
  virtual void liftGrids(RyLogicNode& node) = 0;     // off their rows, until they are stretched
  virtual void removeGrids(RyLogicNode& node) = 0;

  // A node that was made for a group is about to end.
  virtual void forgetNode(GfNode& node) = 0;

  // What the work defers is made up for at its end, and the view then hears of the new sizes.
  virtual void runAsOneChange(const std::function<void()>& work) = 0;
  // Until that end. It pays when all rows are concerned.
  virtual void holdLayout() = 0;
  // True when such work has to wait. The chart then sees to it that it is asked for again.
  virtual bool defers(Update kind) = 0;
};

std::unique_ptr<GroupedChart> makeGroupedChart(RyBarChart& chart);

}  // namespace app
