/*
 * Derives the expected rows of a chart from its group tree and compares them with what the engine
 * has built. check() first walks the entries, which fills rows_ and notes in folded_ the nodes
 * that share a group's row. Then it compares the fields of the nodes, which needs folded_, and
 * last the rows one by one. Outlines and groupings by level differ in where bars, lines and page
 * breaks go, so many steps branch on isOutline_. Null levels and owners stand for "none"
 * throughout.
 */
#include "app/grouping/plain_walk.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <set>
#include <sstream>

#include "app/data/interface.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/records/records.h"
#include "app/settings/layout_attributes.h"
#include "wrapper/appearance.h"
#include "wrapper/grids.h"

namespace app {
namespace {

using Level = RyBarGroupLevelInfo;
using support::PlanField;

// What one diagram row should show. The empty rows that fill up a short chart have no owner. The
// bars can be nodes as well as summary nodes, and gridRows counts from this row on, with 0 for no
// line grid.
struct Row {
  const RyLogicNode* owner = nullptr;
  const Level* background = nullptr;
  std::set<const GfNode*> bars = {};
  const Level* lineAbove = nullptr;
  const Level* lineBelow = nullptr;
  bool breaksPage = false;
  int gridRows = 0;
};

// A start of 0 means that there are no dates, and add() skips those. Adding 5-9 and then 3-4 gives
// 3-9.
struct Dates {
  uint32_t start = 0;
  uint32_t end = 0;

  void add(Dates other) {
    if (other.start == 0) return;
    start = start ? std::min(start, other.start) : other.start;
    end = std::max(end, other.end);
  }
};

Dates datesOf(const GfNode& node) {
  return {node.readSecondsEntry(PlanField::start).value_or(0),
          node.readSecondsEntry(PlanField::end).value_or(0)};
}

// Serves for a single check(), since rows_ and folded_ are only ever added to.
class PlainWalk {
 public:
  explicit PlainWalk(const support::GroupedPlan& plan)
      : plan_(plan),
        groups_(plan.groups()),
        nodeLevel_(groups_.getNodeLevelInfo()),
        isOutline_(groups_.getCurrentState() == RyBarGroupingState::hierarchy) {}

  void check() {
    if (const RyBarGroup* const root = groups_.getRoot()) {
      addContents(*root);
      checkFields(*root, "");
    }
    // Nothing follows the last group, so its page break is dropped, and the line that would stand
    // above a next group closes the chart instead. This has to come before the resize, while
    // back() is still the last row of the tree.
    if (!isOutline_ && !rows_.empty()) {
      rows_.back().breaksPage = false;
      const Level* const top = groups_.getLevelInfo(0);
      if (top->getSeparationLines()) rows_.back().lineBelow = top;
    }
    // The group handler counts the rows of the tree alone, the chart also the empty ones: with 3
    // rows and 10 initial rows the two numbers are 3 and 10. Both are asserted because the loop
    // below relies on matching indexes.
    ASSERT_EQ(groups_.getNoOfRows(), std::ssize(rows_));
    const int initial = plan_.project().getLayoutAttributesData().getBarNoOfInitialRows();
    rows_.resize(std::max<std::size_t>(rows_.size(), initial));
    ASSERT_EQ(plan_.chart().rows().getNoOfDiagramRows(), std::ssize(rows_));

    std::string owners;
    for (int row = 0; row < std::ssize(rows_); ++row) {
      checkRow(row);
      if (rows_[row].owner) owners += (row > 0 ? ", " : "") + plan_.nameOf(*rows_[row].owner);
    }
    EXPECT_EQ(plan_.tableRows(), owners);
  }

 private:
  // The groups of an outline share one level info, which is asked for with -1.
  const Level& levelOf(const RyBarGroup& group) const {
    return *groups_.getLevelInfo(isOutline_ ? -1 : group.getLevel());
  }

  // Of all below it. A parent in the outline whose children have no dates keeps its own.
  Dates span(const RyBarGroup& group) const {
    Dates dates;
    for (const GroupEntry& entry : group.entries()) {
      // A subgroup that falls back on its own dates passes them on to the groups above it.
      dates.add(entry.subgroup ? span(*entry.subgroup) : datesOf(*entry.node));
    }
    return dates.start || !isOutline_ || !group.getNode() ? dates : datesOf(*group.getNode());
  }

  // Subgroups get rows whether or not the nodes lie below, unless they are invisible. Nodes and
  // subgroups are counted apart: the index of a member ignores subgroups, and an invisible
  // subgroup does not use up the place of the first one.
  void addContents(const RyBarGroup& group) {
    int members = 0;
    bool isFirstSubgroup = true;
    for (const GroupEntry& entry : group.entries()) {
      if (entry.subgroup) {
        if (!entry.subgroup->flags().invisible) {
          addGroup(*entry.subgroup, std::exchange(isFirstSubgroup, false));
        }
      } else if (group.flags().nodesBelow) {
        addMember(*entry.node, members++);
      }
    }
  }

  void addMember(const RyLogicNode& node, int index) {
    Row& row = rows_.emplace_back(&node, nodeLevel_, std::set<const GfNode*>{&node});
    if (isOutline_) {
      const Level* const hierarchy = groups_.getHierarchyLevelInfo();
      if (hierarchy->isOn(Level::kNodeSeparationLines)) row.lineBelow = hierarchy;
      return;
    }
    // With 2 nodes per line there are lines above the members 2, 4 and so on. Member 0 depends on
    // a setting of its own, and an interval of 0 gives no further lines; testing it first also
    // avoids a division by zero.
    const int every = nodeLevel_->getNoOfNodesPerSeparationLine();
    const bool isDue =
        index == 0 ? nodeLevel_->getFirstSeparationLines() : every && index % every == 0;
    if (nodeLevel_->getSeparationLines() && isDue) row.lineAbove = nodeLevel_;
  }

  void addGroup(const RyBarGroup& group, bool isFirst) {
    const Level& level = levelOf(group);
    const GroupFlags flags = group.flags();
    const bool sums = level.getSummaryBarsVisible();
    // The group's node is then a record from a table, not a node that the group owns, and can show
    // a bar of its own.
    const bool isRecord = !isOutline_ && !group.ownsGroupNode();

    Row row{group.getNode(), isOutline_ ? nodeLevel_ : &level};
    // A parent in an outline shows its own bar just when there are no summary bars.
    if (isOutline_ ? !sums : isRecord && level.isOn(Level::kGroupNodeVisible)) {
      row.bars.insert(group.getNode());
    }
    // Without dates there is no summary bar. Nodes laid over each other in the group's row also
    // replace it, except where the group is a record.
    if (sums && span(group).start && (flags.nodesBelow || !flags.nodesOverlaid || isRecord)) {
      row.bars.insert(group.getSummaryNode());
    }
    // The nodes share the row of the group if they are not placed below it, or if the group is
    // collapsed, has no summary bar and is set to show its nodes even so.
    if (!flags.nodesBelow || (flags.isCollapsed() && !sums && level.isOn(Level::kShowCollapsed))) {
      addSharedBars(row, group, isOutline_ && flags.isCollapsed(), !sums);
    }
    // The line stands above the group, so the top row of the chart has none, and the first
    // subgroup of a parent needs the extra setting.
    if (!isOutline_ && level.getSeparationLines() && !rows_.empty() &&
        (!isFirst || level.getFirstSeparationLines())) {
      row.lineAbove = &level;
    }
    if (isOutline_ && level.isOn(Level::kNodeSeparationLines)) row.lineBelow = &level;

    // An index, because adding the contents can move the rows in memory and would leave a
    // reference dangling.
    const std::size_t first = rows_.size();
    rows_.push_back(row);
    if (!flags.isCollapsed()) addContents(group);
    // Has to follow the contents, as the end of the group is taken to be the last row so far.
    endGroup(group, first);
  }

  void endGroup(const RyBarGroup& group, std::size_t first) {
    const Level& level = levelOf(group);
    const bool breaks = level.getPagebreakAfterEachGroup() != GroupPageBreak::none;
    // A negative limit means that groups of all levels break; a limit of 0 in an outline leaves
    // the breaks to level 0.
    const int deepest = isOutline_ ? level.getMaxLevelForPagebreak() : -1;
    // A nested group can end in the same row, and the break it has set must survive.
    rows_.back().breaksPage |= breaks && (deepest < 0 || group.getLevel() <= deepest);
    // This replaces the line between nodes that the row may already have.
    if (isOutline_ && level.getSeparationLines()) rows_.back().lineBelow = &level;
    if (isOutline_ || !level.isOn(Level::kLineGridVisible)) return;
    const bool membersFollow = group.flags().nodesBelow && !group.flags().isCollapsed();
    // The grid spans the whole group, or else the group's row and the members directly below it: 4
    // rows for three members, and 1 when they are not shown below.
    rows_[first].gridRows = breaks || level.isOn(Level::kLineGridUpToLastChild)
                                ? static_cast<int>(rows_.size() - first)
                                : 1 + (membersFollow ? group.getNoOfMembers() : 0);
  }

  // With deep, the visible subgroups add their nodes too; otherwise just the direct nodes count.
  // withGroupNodes also adds the nodes that head those subgroups.
  void addSharedBars(Row& row, const RyBarGroup& group, bool deep, bool withGroupNodes) {
    for (const GroupEntry& entry : group.entries()) {
      if (entry.subgroup && (!deep || entry.subgroup->flags().invisible)) continue;
      if (!entry.subgroup || withGroupNodes) row.bars.insert(entry.node);
      if (entry.subgroup) addSharedBars(row, *entry.subgroup, deep, withGroupNodes);
      // The owner of the row stays the same through the recursion, so a deeply nested node is tied
      // to the collapsed group at the top and not to its own parent.
      folded_[entry.node] = row.owner->getHeadedGroup();
    }
  }

  void checkRow(int index) const {
    SCOPED_TRACE("row " + std::to_string(index));
    const Row& row = rows_[index];
    RyBarChart& chart = plan_.chart();
    // The chart's raster may begin with rows that belong to no diagram row, hence the offset.
    const int rasterRow = chart.rows().getFirstDiagramRow() + index;
    const std::vector<GfNode*> bars = chart.placement().getNodesInRow(rasterRow);
    EXPECT_EQ(namesOf({bars.begin(), bars.end()}), namesOf(row.bars));
    EXPECT_EQ(nameOf(groups_.getNodeOfRow(index)), nameOf(row.owner));

    const RowBand band = chart.rows().band(rasterRow);
    EXPECT_EQ(levelWith(band.get(BandAttr::firstOverlaidHilite)), nameOf(row.background));
    EXPECT_EQ(levelWith(band.get(BandAttr::startSeparatorHilite)), nameOf(row.lineAbove));
    EXPECT_EQ(levelWith(band.get(BandAttr::endSeparatorHilite)), nameOf(row.lineBelow));
    using enum SeparatorKind;
    // The first index says whether there is a line above, the second whether there is one below.
    constexpr SeparatorKind kinds[2][2] = {{none, atEnd}, {atStart, both}};
    EXPECT_EQ(band.get(BandAttr::separators), kinds[!!row.lineAbove][!!row.lineBelow]);
    EXPECT_EQ(band.get(BandAttr::pageBreak), row.breaksPage ? PageBreak::forced : PageBreak::none);
    if (!row.owner) return;

    const auto& grids = row.owner->getGridAndLineBases(GridAndLineType::lineGrid);
    ASSERT_EQ(grids.size(), row.gridRows > 0 ? 1u : 0u);
    if (grids.empty()) return;
    Cell from(chart.getGfChart()), to(chart.getGfChart());
    grids.front()->fill(GridAndLineAttr::readFromPosition, from);
    grids.front()->fill(GridAndLineAttr::readToPosition, to);
    EXPECT_EQ(from.row(), rasterRow);
    // The end is inclusive: a grid of 4 rows from row 7 ends at 10.
    EXPECT_EQ(to.row(), rasterRow + row.gridRows - 1);
  }

  void checkFields(const RyBarGroup& group, const std::string& prefix) const {
    for (int index = 0; const GroupEntry& entry : group.entries()) {
      SCOPED_TRACE(plan_.nameOf(*entry.node));
      const RyBarGroup* const subgroup = entry.subgroup.get();
      const auto host = folded_.find(entry.node);
      // A node in a shared row carries the flags of the group whose row it is. Otherwise a node
      // that heads a group carries that group's flags, and a plain one those of the group it is
      // in.
      const GroupFlags flags = (host != folded_.end() ? host->second
                                : subgroup            ? subgroup
                                                      : &group)
                                   ->flags();
      const bool isNumbered = groups_.getPersistence();
      // The level in the field is that of the parent plus an offset. Below a group of level 0 a
      // subgroup has 2, and a plain node has 1, or 2 in an outline.
      const std::string state = toText({group.getLevel() + (subgroup || isOutline_ ? 2 : 1),
                                        flags.isCollapsed(), flags.nodesOverlaid, flags.nodesBelow,
                                        isNumbered ? index : 0, subgroup != nullptr});
      EXPECT_EQ(stateOf(*entry.node), state);

      // The codes count from 1 and the numbers in the fields from 0, so the increment has to come
      // after the state is built. The second entry below "1." is 1.2 with the number 1.
      const std::string code = prefix + std::to_string(++index);
      if (isOutline_) {
        EXPECT_EQ(toUtf8(*entry.node->readEntry(PlanField::code)), code);
        // A parent without children must have become a leaf again.
        EXPECT_TRUE(!subgroup || subgroup->getNoOfElements() > 0);
      }
      if (!subgroup) continue;
      EXPECT_TRUE(isOutline_ || group.findSubgroup(subgroup->getCode()) == subgroup);
      checkSummary(*subgroup, state);
      checkFields(*subgroup, code + ".");
    }
  }

  // The summary node carries the same fields as the node that heads the group, hence the state
  // passed in.
  void checkSummary(const RyBarGroup& group, const std::string& state) const {
    const GfNode* const summary = group.getSummaryNode();
    ASSERT_EQ(summary != nullptr, levelOf(group).getSummaryBarsVisible());
    if (!summary) return;
    EXPECT_EQ(stateOf(*summary), state);
    EXPECT_EQ(toText(datesOf(*summary)), toText(span(group)));
    // These nodes take on the dates of the summary, whereas a record from a table may have dates
    // of its own.
    if (isOutline_ || group.ownsGroupNode()) {
      EXPECT_EQ(toText(datesOf(*group.getNode())), toText(span(group)));
    }
  }

  // What failures call things.

  using State = std::array<int, 6>;
  static std::string toText(const State& state) {
    constexpr const char* kNames[] = {"level ",   ", collapsed ", ", overlaid ",
                                      ", below ", ", number ",    ", group "};
    std::string text;
    for (std::size_t i = 0; i < state.size(); ++i) text += kNames[i] + std::to_string(state[i]);
    return text;
  }
  std::string stateOf(const GfNode& node) const {
    using enum AdditionalField;
    const auto valueOf = [&](AdditionalField field) {
      const int entry = plan_.project().getInterface().getAdditionalFieldIndex(field);
      return toInt(node.readEntry(entry).value_or(Text()));
    };
    return toText({valueOf(groupingLevel), valueOf(groupCollapsed), valueOf(nodesOverlaid),
                   valueOf(nodesInSeparateRows), valueOf(rowNumberInGroup),
                   valueOf(groupOrSummaryNode)});
  }

  std::string toText(const Dates& dates) const {  // "day 1 to 4"
    const auto dayOf = [&](uint32_t date) {
      // Dividing by a floating-point number shows parts of a day: 36 hours after the start of day
      // 1 is 2.5. The signed type keeps earlier dates from wrapping round.
      return 1 + (int64_t{date} - plan_.seconds(1)) / (24 * 60 * 60.0);
    };
    std::ostringstream text;
    text << "day " << dayOf(dates.start) << " to " << dayOf(dates.end);
    return dates.start == 0 ? "none" : text.str();
  }

  std::string nameOf(const RyLogicNode* node) const { return node ? plan_.nameOf(*node) : "none"; }
  std::set<std::string> namesOf(const std::set<const GfNode*>& bars) const {
    std::set<std::string> names;
    for (const GfNode* const bar : bars) {
      if (const auto* const node = dynamic_cast<const RyLogicNode*>(bar))
        names.insert(nameOf(node));
    }
    // A summary node has no name of its own, so it is looked up through the groups and called
    // after the node that heads its group.
    for (const RyBarGroup* const group : groups_.getGroups()) {
      if (bars.contains(group->getSummaryNode()))
        names.insert("summary of " + nameOf(group->getNode()));
    }
    return names;
  }

  static std::string nameOf(const Level* level) {
    return level ? toUtf8(level->getName()) : "none";
  }
  std::string levelWith(const GfHighlight* highlight) const {
    if (!highlight) return "none";
    std::vector<const Level*> levels = {nodeLevel_, groups_.getHierarchyLevelInfo()};
    for (int index = 0; index < groups_.getNoOfGroupingLevels(); ++index)
      levels.push_back(groups_.getLevelInfo(index));
    // The chart knows only highlights, so a level is recognised by the identity of its highlight
    // object.
    const auto found = std::ranges::find_if(
        levels, [&](const Level* level) { return level->getGfHighlight() == highlight; });
    return found == levels.end() ? "none of the levels" : nameOf(*found);
  }

  // Held by reference, so the plan has to outlive the walk.
  const support::GroupedPlan& plan_;
  const RyGroupHandler& groups_;
  const Level* nodeLevel_;
  bool isOutline_;
  std::vector<Row> rows_;
  std::map<const RyLogicNode*, const RyBarGroup*> folded_;  // into the row of that group
};

}  // namespace

void expectChartToShowItsTree(const support::GroupedPlan& plan) { PlainWalk(plan).check(); }

}  // namespace app
