#pragma once

#include <functional>
#include <unordered_set>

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
  explicit GroupedChart(RyBarChart& chart) : chart_(chart) {}

  int firstRasterRow() const;
  // New rows are plain. Those that are deleted have been emptied.
  void insertRows(int row, int count);
  void deleteRows(int row, int count);
  void deleteAllRows();
  // Adds or removes empty rows behind the last one in use, as the configuration wants them.
  void fitRows();
  void setLook(int row, const GroupRowLook& look);

  // A bar gets its layers by its data, when it is placed and when it is refreshed.
  void placeBar(GfNode& node, int row, BarRole role);
  void refreshBar(GfNode& node, BarRole role);
  void removeBar(GfNode& node);
  // Bars of a higher rank are drawn later, or packed first. 0 is that of all unsorted ones.
  void rankBar(GfNode& node, SharedRow kind, int rank);
  // Of two bars in the same place, the one whose last layer comes last lies above.
  void stackByLayers(GfNode& one, GfNode& other);
  void arrangeRow(int row, SharedRow kind);

  // The node's boxes in the tables: those of its group, if it heads one.
  void showTableRow(RyLogicNode& node, int row);
  void removeTableRow(RyLogicNode& node);
  // Whether its filter has decided that it doesn't show a node of the outline.
  bool hides(const RyLogicNode& node) const;
  void showMark(RyLogicNode& node, bool marked);

  // The grids and date lines that its level gives a node.
  void renewGrids(RyLogicNode& node);
  void stretchGrids(RyLogicNode& node);  // over the rows that its group has now
  void liftGrids(RyLogicNode& node);     // off their rows, until they are stretched
  void removeGrids(RyLogicNode& node);

  // A node that was made for a group is about to end.
  void forgetNode(GfNode& node);

  // What the work defers is made up for at its end, and the view then hears of the new sizes.
  void runAsOneChange(const std::function<void()>& work);
  // Until that end. It pays when all rows are concerned.
  void holdLayout();
  // True when such work has to wait. The chart then sees to it that it is asked for again.
  bool defers(Update kind);

 private:
  int inRaster(int row) const { return firstRasterRow() + row; }
  bool hasRow(int row) const;
  void setRank(GfNode& node, SharedRow kind, int rank);

  RyBarChart& chart_;
  std::unordered_set<const GfNode*> ranked_;
};

}  // namespace app
