#pragma once

#include <functional>
#include <memory>
#include <span>
#include <unordered_map>
#include <unordered_set>

#include "app/grouping/group.h"
#include "app/grouping/tree/arrivals.h"
#include "app/grouping/tree/marks.h"
#include "app/grouping/tree/outline_codes.h"
#include "app/grouping/tree/saved_states.h"
#include "app/grouping/tree/written_places.h"

namespace app {

class GroupRecord;
class GroupedChart;
class RyGroupHandler;
class RyMultiProject;

// The groups of a chart, and the few primitives that change them.
//
// A primitive takes out of the chart what may no longer be seen there, inserts and deletes diagram
// rows so that the diagram always has the rows of the tree, and marks all else for the pass.
// Primitives run within RyGroupHandler::change.
class GroupTree {
 public:
  GroupTree(RyGroupHandler& handler, GroupedChart& chart);
  ~GroupTree();

  RyGroupHandler& handler() const { return handler_; }
  RyMultiProject& project() const;
  GroupedChart& chart() const { return chart_; }
  Marks& marks() { return marks_; }
  SavedStates& savedStates() { return savedStates_; }
  const SavedStates& savedStates() const { return savedStates_; }
  OutlineCodes& codes() { return codes_; }
  WrittenPlaces& writtenPlaces() { return writtenPlaces_; }
  Arrivals& arrivals() { return arrivals_; }

  RyBarGroup* root() const { return root_.get(); }
  // A tree of the other kind of grouping is dissolved first.
  RyBarGroup& provideRoot();
  bool isHierarchy() const { return isHierarchy_; }
  // Another one when groups have come or gone, or entries have moved to another group.
  unsigned shape() const { return shape_; }
  // The definition of the groups of a level; null when it has been deleted under them.
  RyBarGroupLevelInfo* levelInfo(int level) const;

  GroupEntry* entryOf(const RyLogicNode* node) const;
  RyBarGroup* groupOfSummaryNode(const GfNode* node) const;
  // The diagram row that is the entry's own, or RyBarGroup::kNoRow.
  int rowOf(const GroupEntry& entry) const;
  GroupEntry* entryAtRow(int row) const;
  const std::unordered_set<RyBarGroup*>& selectedGroups() const { return selected_; }

  GroupEntry& insertMember(RyBarGroup& holder, int index, RyLogicNode& node);
  RyBarGroup& insertGroup(RyBarGroup& holder, int index, std::unique_ptr<RyBarGroup> group);
  // `index` counts the entries as they are before the move.
  void move(GroupEntry& entry, RyBarGroup& holder, int index);
  // What a filter says of an outline's node. What is below a hidden one shows in its place.
  void setHidden(GroupEntry& entry, bool hidden);
  // Has `move` give the entry's records another rank, by which groups choose the one they follow.
  void whileMovingRecords(const GroupEntry& entry, const std::function<void()>& move);
  // Puts all entries of a group into another order.
  void reorder(RyBarGroup& group, std::span<GroupEntry* const> order);
  // Ends the entry and all below it. Their nodes leave the chart, and those of groups by levels
  // end.
  void erase(GroupEntry& entry);
  void clear();

  void setFlags(RyBarGroup& group, GroupFlags flags);
  void setCode(RyBarGroup& group, Text code);
  void setSelected(RyBarGroup& group, bool selected);
  void setRowNumbersActive(RyBarGroup& group);
  // The record of the entry's node has changed.
  void touch(GroupEntry& entry);

  GfNode& provideSummaryNode(RyBarGroup& group);
  void removeSummaryNode(RyBarGroup& group);

  // For work on the whole tree. Meanwhile it has no rows, and the primitives leave the chart alone;
  // afterwards the diagram has new rows, and all is to be placed.
  void offDisplay(const std::function<void()>& work);
  // The same for work that leaves most of the tree as it is. The diagram keeps its rows, and
  // afterwards only those come and go that differ.
  void keepingRows(const std::function<void()>& work);
  bool isOnDisplay() const { return onDisplay_; }

 private:
  GroupEntry& attach(RyBarGroup& holder, int index, std::unique_ptr<GroupEntry> owned);
  std::unique_ptr<GroupEntry> detach(GroupEntry& entry);
  void destroy(std::unique_ptr<GroupEntry> top);
  void endGroup(RyBarGroup& group);
  void setLevels(GroupEntry& top);
  void recount(GroupEntry* changed);
  void tellRecordsAbove(const GroupEntry& entry, bool (GroupRecord::*tell)(const GroupEntry&));
  int firstRowOf(const GroupEntry& entry) const;

  void withdrawAll();
  void presentAll();
  std::vector<GroupEntry*> entriesWithRows() const;
  static std::vector<GroupEntry*> inFormerOrder(const std::vector<GroupEntry*>& entries);
  void withdrawAllBut(const std::vector<GroupEntry*>& kept, int formerRows);
  void insertMissingRows(const std::vector<GroupEntry*>& entries);
  void withdraw(GroupEntry& entry);
  void present(GroupEntry& entry);
  void takeOutOfChart(GroupEntry& top);
  bool takeOneOutOfChart(GroupEntry& entry);
  void markAround(const GroupEntry& entry, int row, int count);

  RyGroupHandler& handler_;
  GroupedChart& chart_;
  Marks marks_;
  SavedStates savedStates_;
  OutlineCodes codes_;
  WrittenPlaces writtenPlaces_;
  Arrivals arrivals_;
  std::unique_ptr<RyBarGroup> root_;
  std::unordered_map<const GfNode*, RyBarGroup*> groupsBySummaryNode_;
  std::unordered_set<RyBarGroup*> selected_;
  bool isHierarchy_ = false;
  unsigned shape_ = 0;
  bool onDisplay_ = true;
  bool keepsRows_ = false;
};

// Of each group the first of these entries, from the top of the chart down.
std::vector<GroupEntry*> firstInEachGroup(std::vector<GroupEntry*> entries);

// The group in whose row the bar of an entry lies that is Showing::inSharedRow.
RyBarGroup& hostOf(const GroupEntry& entry);

}  // namespace app
