#pragma once

#include <array>
#include <memory>
#include <vector>

#include "app/elements/handler.h"
#include "app/grouping/levels/level.h"

namespace app {

class RyGridHandler;
class RySection;

enum class RyArrangementTypeEnum { groupwise = 1, hierarchical = 2 };

// What the configuration says about the grouping of a chart. Its own list are the grouping levels,
// from the top down; beside them it has the hierarchy, the node level, the switches of section
// "Grouping" and the grids that levels can name. RyGroupHandler builds the groups from it.
class GroupingLevels : public ElementHandler<RyBarGroupLevelInfo> {
 public:
  static constexpr int kMostLevels = 25;
  static constexpr int kAnyLevel = -1;

  explicit GroupingLevels(RyBarChart& chart);
  ~GroupingLevels() override;

  RyBarChart& getChart() const { return chart_; }

  // It behaves as the one above it, until it is told otherwise.
  std::unique_ptr<RyAttribute> newElementWithDefaults(TextView name,
                                                      int subType = kNoSubType) const override;

  // Older configurations are converted. Reading sets the state, and the parameters' structure code.
  bool readSettings(KlBAIniFile& ini) override;
  void writeSettings(KlBAIniFile& ini) override;
  void writeGroupingKeys(KlBAIniFile& ini) const;
  void writeGroupingGrids(KlBAIniFile& ini);

  void handleElementUsage(KlBAElementUsageDescriptor& descriptor) override;
  void invalidateReferenceElements(ElementType type) override;
  void convertDataFieldReferences(const DataFieldNames& tables, FieldConversion direction) override;

  // How the nodes are arranged now. Setting it builds nothing; it answers the former state.
  RyBarGroupingState getCurrentState() const { return state_; }
  RyBarGroupingState setState(RyBarGroupingState state);
  // What is stored: whether grouping is on, and of which kind it is then.
  bool getGroupingOn() const { return groupingOn_; }
  void setGroupingOn(bool on) { groupingOn_ = on; }
  RyArrangementTypeEnum getArrangement() const { return arrangement_; }
  void setArrangement(RyArrangementTypeEnum arrangement) { arrangement_ = arrangement; }
  // The state that the arrangement leads to; `none` while it has no field to go by.
  RyBarGroupingState getArrangedState() const;
  // Whether groups get back the states and the order that they had.
  bool getPersistence() const { return persistence_; }
  bool getSortImmediately() const { return sortImmediately_; }
  char16_t getStructureCodeSeparator() const { return separator_; }

  // The levels. The first three never answer null.
  RyBarGroupLevelInfo* getHierarchyLevelInfo() const { return hierarchy_.get(); }
  RyBarGroupLevelInfo* getNodeLevelInfo() const { return nodeLevel_.get(); }
  RyBarGroupLevelInfo* getLevelInfo(int index) const;  // outside of the list, the hierarchy
  // A negative index is the hierarchy; one behind the list adds one level. Null when there are too
  // many.
  RyBarGroupLevelInfo* provideLevel(int index);
  RyBarGroupLevelInfo* addNewLevel();
  int getNoOfGroupingLevels() const { return size(); }
  void setNoOfGroupingLevels(int count);  // only fewer, and at least one

  // What was changed in any level, and waits for the groups to be built or sorted anew.
  bool hasPendingChange(PendingLevelChange change) const;
  void clearPendingChanges();

  // While grouping by levels: each that can be active becomes so, and gets its number.
  void activateLevels();
  // Up to the first that is not active.
  int getNoOfActiveLevels(bool evenWithoutGrouping = false) const;
  std::vector<RyBarGroupLevelInfo*> getActiveLevels() const;  // none unless grouping by levels
  std::vector<RyBarGroupLevelInfo*> getLevelsThatCanBeActive() const;  // up to the first that can't

  int getGroupBy(int index) const;  // kNoField outside of the list
  int getHierarchyBy() const { return hierarchy_->getGroupBy(); }
  void setHierarchyBy(int field);  // of the parameters too

  // Of the hierarchy, or of any active level, whichever is in use.
  bool hasLevelWithYesNoValue(Slot slot, bool value) const;
  // The field that names the calendar of a level's groups.
  int getCalendarFieldOfLevel(int index) const;
  bool hasCalendarFieldBelowTopLevel() const;
  bool isGroupSortActive(int index = kAnyLevel) const;
  int getNoOfNodesPerSeparationLine() const;  // 0 in the hierarchy

  // Whether the fields that group lie in the table of the nodes, or in related ones. The "new
  // behaviour" is the second, with extended data tables: groups then stand for records.
  bool areAllActiveLevelsInNodeTable() const;
  bool getNewDataStructureBehaviourForGrouping() const;
  // With that behaviour: whether nodes may also belong to groups above the deepest level.
  bool getNodesOnSubLevelsBehaviour() const;
  void setNodesOnSubLevels(bool on) { nodesOnSubLevels_ = on; }
  RyBarGroupLevelInfo* findActiveLevelForTable(int table) const;

  // The grids that levels name.
  RySection& getRySection() const { return *section_; }
  RyGridHandler* getGroupingGridHandler(GridAndLineType type) const;  // null for date lines

 private:
  void beforeReadElements(KlBAIniFile& ini) override;
  void elementAdded(RyAttribute& element) override;
  void readGroupingKeys(KlBAIniFile& ini);
  void numberLeadingLevels();
  void takeStructureCode();
  std::array<RyAttribute*, 3> otherAttributes() const;  // those outside of its list
  template <class Test>
  RyBarGroupLevelInfo* findActiveLevel(const Test& test) const;

  RyBarChart& chart_;
  std::unique_ptr<RyBarGroupLevelInfo> hierarchy_;
  std::unique_ptr<RyBarGroupLevelInfo> nodeLevel_;
  std::unique_ptr<RySection> section_;

  RyBarGroupingState state_ = RyBarGroupingState::none;
  RyArrangementTypeEnum arrangement_ = RyArrangementTypeEnum::groupwise;
  bool groupingOn_ = false;
  bool persistence_ = false;
  bool sortImmediately_ = false;
  bool nodesOnSubLevels_ = false;
  int titleLines_ = 1;
  char16_t separator_ = u'.';
};

}  // namespace app
