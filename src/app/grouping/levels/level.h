#pragma once

#include <array>

#include "app/chart_types.h"
#include "app/data/field_reference.h"
#include "app/elements/highlight.h"
#include "app/grouping/tree/group_flags.h"

namespace app {

struct EngineContext;

enum class RyGroupSortMethodEnum { ascending = 0, descending = 1, byAppearance = 2, none = 3 };

// What a click on a group's sign does to members that have rows of their own.
enum class ToggleMode { automatic = 0, toOptimized = 1, toOverlaid = 2 };

enum class GroupPageBreak { none = 0, hardAfter = 1, softAfter = 2 };

// How members share their group's row.
enum class SharedRow { overlaid, optimized };

// Changes through the programming interface that wait for the collection's Update.
enum class PendingLevelChange { groupField, sorting, emptyEntries };

// In the place of a grid's name: the grid of the time scale.
inline constexpr TextView kFromScale = u"FromScale";

// The definition of one level of groups, of the hierarchy, or of the rows of nodes, as its element
// type says: what groups and sorts, how groups start out, and what their rows show. All three kinds
// have all slots, but each stores only those that concern it.
class RyBarGroupLevelInfo : public RyAttributeEx {
 public:
  static constexpr int kSortKeys = 3;

  enum : Slot {
    kSortField = 1,  // and the next two
    kSortByAppearance = 4,
    kTitleField = 5,
    kTitlesOn = 6,
    kToggleMode = 7,
    kNodesInOneLine = 8,
    kNodesOverlaid = 9,
    kGroupsCollapsed = 10,
    kGroupByOn = 11,
    kGroupBy = 12,
    kSortOn = 13,
    kSummaryBars = 14,
    kCalendarField = 15,
    kShowCollapsed = 16,
    kAllowCollapseExpand = 17,
    kSeparationLines = 18,
    kFirstSeparationLine = 19,
    kGroupForEmptyEntry = 20,
    kNodesAlwaysSorted = 21,
    kShowCollapseFields = 22,
    kPageBreak = 23,
    kSortDirection = 24,  // and the next two
    kCalendarGrid = 34,
    kCalendarGridVisible = 35,
    kCalendarGridUpToLastChild = 36,
    kLineGrid = 37,
    kLineGridVisible = 38,
    kLineGridUpToLastChild = 39,
    kNodesPerSeparationLine = 40,
    kGroupNodeVisible = 41,
    kMarkPrefersSummaryBar = 42,
    kOverlaidSortField = 43,
    kOverlaidSortDirection = 44,
    kOverlaidSortOn = 45,
    kOptimizedSortField = 46,
    kOptimizedSortDirection = 47,
    kOptimizedSortOn = 48,
    kMoveVerticallyInDiagram = 49,
    kMoveVerticallyInTable = 50,
    kMaxLevelForPageBreak = 51,
    kNodeSeparationLines = 52,
    kAutoCollapseGroups = 54,
    kRestoreAutoCollapsedGroups = 55,
    kAutoExpandTargetGroup = 56,
    kRestoreAutoExpandedGroups = 57,
    kDateLine = 58,
    kDateLineVisible = 59,
    kDateLineUpToLastChild = 60,
    kSavedGroups = 61,
  };

  // It starts with its defaults.
  explicit RyBarGroupLevelInfo(ElementType kind = ElementType::groupingLevel);

  void setDefaults(int subType = kNoSubType) override;
  bool isOn(Slot slot) const { return evaluateYesNoString(slot); }

  // Its place among the active grouping levels; −1 for the other two kinds.
  int getLevel() const { return level_; }
  void setLevel(int level) { level_ = level; }
  // Only a level that is switched on and has a field can be active.
  bool canBeActive() const { return isOn(kGroupByOn) && getGroupBy() != kNoField; }
  bool isActive() const { return active_; }
  void setActive(bool active) { active_ = active && canBeActive(); }

  // The field that groups, or that holds the structure code.
  int getGroupBy() const { return getInt(kGroupBy); }
  void setGroupBy(int field) { setInt(kGroupBy, field); }
  bool getCreateGroupForEmptyEntry() const { return isOn(kGroupForEmptyEntry); }
  int getCalendarNameEncryptedYcDCEntry() const { return getInt(kCalendarField); }

  // The order of groups; for the node level, of nodes. Keys count from 0.
  bool isSorted() const { return isOn(kSortOn) && getSortFieldID(0) >= 0; }
  int getSortFieldID(int key) const { return getInt(kSortField + key); }
  RyGroupSortMethodEnum getSortMethod(int key) const;
  void setSortMethod(RyGroupSortMethodEnum method, int key);
  void setSortGroupsBy(int field, RyGroupSortMethodEnum method, int key);  // switches sorting on
  // As texts like "3/D,5/A".
  Text getSortInfos() const;
  void setSortGroupsByText(TextView text);
  Text getSortInfosForNodes(SharedRow row) const;

  // How new groups start out.
  GroupFlags getGroupingFlags() const;
  void setGroupingFlags(GroupFlags flags);
  bool areNodesBelow() const { return !isOn(kNodesInOneLine); }
  bool areNodesOverlaid() const { return isOn(kNodesOverlaid); }
  bool areGroupsCollapsed() const { return isOn(kGroupsCollapsed); }
  bool getAllowInteractiveModifications() const { return isOn(kAllowCollapseExpand); }
  ToggleMode getToggleMode() const;
  void setToggleMode(ToggleMode mode);
  // The states of its groups, as the group handler words them.
  const Text& getSavedGroups() const { return getString(kSavedGroups); }
  void setSavedGroups(TextView text) { setString(kSavedGroups, text); }

  // What its rows show.
  bool getSummaryBarsVisible() const { return isOn(kSummaryBars); }
  void setSummaryBarsVisible(bool visible) { setYesNoString(kSummaryBars, visible); }
  bool getSeparationLines() const { return isOn(kSeparationLines); }
  bool getFirstSeparationLines() const { return isOn(kFirstSeparationLine); }
  int getNoOfNodesPerSeparationLine() const { return getInt(kNodesPerSeparationLine); }
  GroupPageBreak getPagebreakAfterEachGroup() const {
    return getYCValue<GroupPageBreak>(kPageBreak);
  }
  void setPagebreakAfterEachGroup(GroupPageBreak pageBreak) {
    setYCDefineString(kPageBreak, pageBreak);
  }
  int getMaxLevelForPagebreak() const { return getInt(kMaxLevelForPageBreak); }

  // A comma list of names, or kFromScale.
  const Text& getGridAndLineBaseName(GridAndLineType type) const;
  bool getGridAndLineBaseVisible(GridAndLineType type) const;
  bool getGridAndLineBaseUpToLastChild(GridAndLineType type) const;
  struct GridSlots {
    Slot name;
    Slot visible;
    Slot upToLastChild;
  };
  static GridSlots slotsOf(GridAndLineType type);

  // The title of a group is this text if there is one, else a field: one for an expanded group and
  // one for a collapsed one. Unless they are set, it is that of the configuration, or else the
  // group field.
  void setGroupTitle(int expandedField, int collapsedField, TextView text);
  const Text& getGroupTitleText() const { return titleText_; }
  int getGroupTitleField(bool collapsed) const;

  using RyAttributeEx::getHighlight;
  RyHighlight* getHighlight(int = 0) override { return &highlight_; }
  // The engine's highlight, as the level's own is now; with a record, as its maps make it.
  GfHighlight& provideGfHighlight(const EngineContext& context, const GfDCUser* record = nullptr);

  bool getAutomationUpdateFlag(PendingLevelChange change) const;
  void setAutomationUpdateFlag(PendingLevelChange change, bool pending);

 private:
  std::vector<OwnedPart> parts(TextView section) override;
  void readExtras(KlBAIniFile& ini) override;
  void writeExtras(KlBAIniFile& ini) const override;

  RyHighlight highlight_;
  std::uint64_t shownRevision_ = 0;
  int level_ = -1;
  bool active_ = false;
  std::array<int, 2> titleFields_{kNoField, kNoField};
  Text titleText_;
  std::array<bool, 3> pending_{};
};

}  // namespace app
