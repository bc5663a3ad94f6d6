#pragma once

#include "app/grouping/display/summary_bar.h"
#include "app/grouping/tree/marks.h"

namespace app {

class GroupTree;
class GroupedChart;
enum class Update;

// Brings the chart in line with the tree: each step works off one kind of mark, and may leave marks
// for later steps. Bars and table boxes are always placed; a step that the chart defers leaves its
// marks standing.
class UpdatePass {
 public:
  explicit UpdatePass(GroupTree& tree);

  void run();

  void requestAllSummaries() { wantsAllSummaries_ = true; }
  // At once, for a filter that asks the nodes of an outline: their codes, dates and levels.
  void renewData();

 private:
  bool isDue(Mark mark, Update kind);

  void renewIndexes();
  void renewStateFields();
  void renewFiltering();
  void renewSummaries();
  void startSummariesAnew();
  bool renewSummary(RyBarGroup& group);
  void placeEntries();
  void refreshEntries();
  void arrangeSharedRows();
  void renewLooks();

  void place(GroupEntry& entry, int row);
  void refresh(GroupEntry& entry);
  void showGroupRow(RyBarGroup& group, int row);

  GroupTree& tree_;
  GroupedChart& chart_;
  Marks& marks_;
  SummaryLayers summaryLayers_;  // none for an outline without summary bars
  bool wantsAllSummaries_ = false;
};

}  // namespace app
