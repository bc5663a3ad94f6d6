#pragma once

#include <algorithm>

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

  // Structure codes are left as they were loaded until an edit of the outline asks for this. When
  // nodes have only gone, the codes are in order as they are.
  enum class Codes { inOrder, haveGaps, areWrong };
  void requestStructureCodes(Codes present) { codes_ = std::max(codes_, present); }
  // After loading: codes that counting would give need not be counted by the first such edit.
  void acceptLoadedCodes();
  // At once, if they were asked for: they are all that remains of an outline that is dissolved.
  void renewStructureCodes();
  // Before others come from outside, and the outline is laid out by these.
  void makeWayForCodes();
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
  Codes codes_ = Codes::inOrder;
  bool wantsAllSummaries_ = false;
};

}  // namespace app
