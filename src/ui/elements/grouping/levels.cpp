/*
 * Defines the columns in which grouping levels are edited, for three tables at once: the outline,
 * the groups and the rows of nodes. Helper functions build lists of columns, each marked with the
 * tables that have it, and columnsOfTable() picks those of one table and so fixes their order.
 * Cells read and write the slots of the level in their row. levelColumns() serves the two single
 * elements, and groupingLevels() the list of groups, where a level's position also matters.
 */
#include "ui/elements/grouping/levels.h"

#include "app/grouping/levels/level.h"
#include "app/model/document/project.h"
#include "ui/controls/pickers/data_table_combo.h"
#include "ui/elements/base/editor_helper.h"
#include "ui/elements/grouping/grid_names.h"
#include "ui/elements/grouping/texts.h"

namespace ui {
namespace {

using app::ElementType;
using app::GridAndLineType;
using Level = app::RyBarGroupLevelInfo;
using InLevel = Column<Level>;

// The tables that have a column.
enum Tables { kOutline = 1, kGroups = 2, kNodes = 4 };

// tables is a sum of Tables bits, so one entry can serve several tables: kGroups | kNodes is 6 and
// matches both 2 and 4.
struct LevelColumn {
  int tables;
  InLevel column;
};

// Every type other than hierarchy and nodeLevel counts as groups.
int tableOf(ElementType level) {
  return level == ElementType::hierarchy   ? kOutline
         : level == ElementType::nodeLevel ? kNodes
                                           : kGroups;
}

// Values

ValueOf<bool> isOff(app::Slot slot) {
  // Shows a slot the other way round, for headings that say the opposite of what is stored: with
  // kNodesInOneLine set, "Nodes in separate rows" is unchecked, and checking it stores no.
  return [slot](app::RyAttribute& level) -> Value<bool> {
    const Value<bool> on = yesNo(level, slot);
    return {[on] { return !on.get(); }, [on](bool off) { on.set(!off); }};
  };
}

// A field that counts only while a switch is on. It is, as soon as the user chooses one.
ValueOf<int> switchedField(app::Slot slot, app::Slot isOn) {
  return [=](app::RyAttribute& level) -> Value<int> {
    const Value<int> own = field(level, slot);
    // Nothing here turns the switch off again. For the field to group by, that is done by the
    // "Visible" check box, which is bound to the same slot.
    return {own.get, [=, &level](int chosen) {
              own.set(chosen);
              level.setYesNoString(isOn, true);
            }};
  };
}

// The stored texts of a sort direction. sortField() takes whatever isn't "D" as ascending.
constexpr TextView kAscending = u"A", kDescending = u"D";

// setSortGroupsBy() takes field and direction together, so the stored direction is read and handed
// back; otherwise choosing a field would reset it. The direction slots follow each other by key:
// for key 1 it is read from kSortDirection + 1.
InLevel::Of<int> sortField(int key) {
  return [key](Level& level) -> Value<int> {
    return {[=, &level] { return level.getSortFieldID(key); },
            [=, &level](int chosen) {
              const bool descends = level.getString(Level::kSortDirection + key) == kDescending;
              using enum app::RyGroupSortMethodEnum;
              level.setSortGroupsBy(chosen, descends ? descending : ascending, key);
            }};
  };
}

// Raises just the value shown: a stored 0 appears as 1, which fits the minimum of the spin box,
// but stays 0 until the user sets another number.
Value<int> linesEveryNodes(Level& level) {
  const Value<int> own = number(level, Level::kNodesPerSeparationLine);
  return {[own] { return std::max(own.get(), 1); }, own.set};
}

// Grids and date lines

struct GridTexts {
  GridAndLineType type;
  TextView names, visible, withSubgroups;
};
// Each entry yields up to three columns in gridColumns(), in this order.
constexpr GridTexts kGridTexts[] = {
    {GridAndLineType::calendarGrid, u"Calendar grids", u"Calendar grids visible",
     u"Calendar grids with subgroups"},
    {GridAndLineType::lineGrid, u"Line grids", u"Line grids visible", u"Line grids with subgroups"},
    {GridAndLineType::dateLine, u"Date lines", u"Date lines visible", u"Date lines with subgroups"},
};

// Where a group names no calendar grid it has that of the time scale. A node then has none.
TextView namesIfNone(const Level& level, GridAndLineType type) {
  const bool isOfGroups = level.getElementType() == ElementType::groupingLevel;
  return isOfGroups && type == GridAndLineType::calendarGrid ? app::kFromScale : TextView();
}

// The stored text kFromScale is a marker, not the name of a grid. It is shown as "<From Scale>"
// and emptied before the dialog opens. If the user unchecks the last calendar grid of a group, the
// empty result is stored as the marker again, whereas a node keeps an empty text. The column holds
// references to context and grids, which have to outlive it.
InLevel gridNames(EditContext& context, app::RySection& grids, const GridTexts& texts) {
  const auto shown = [type = texts.type](Level& level) {
    const Text& names = level.getGridAndLineBaseName(type);
    const TextView all = names.empty() ? namesIfNone(level, type) : TextView(names);
    return all == app::kFromScale ? Text(u"<From Scale>") : Text(all);
  };
  const auto choose = [&, type = texts.type](Level& level) {
    Text names = level.getGridAndLineBaseName(type);
    if (names == app::kFromScale) names.clear();
    // False leaves the level's slot untouched, though the grids themselves may have been edited.
    if (!chooseGridNames(context, grids, type, names)) return false;
    level.setString(Level::slotsOf(type).name,
                    names.empty() ? namesIfNone(level, type) : TextView(names));
    return true;
  };
  return InLevel::shown(texts.names, shown).button(choose).width(110);
}

// Groups get all three columns for a type of grid, nodes get two, as subgroups exist for groups
// alone.
std::vector<LevelColumn> gridColumns(EditContext& context, app::RySection& grids) {
  std::vector<LevelColumn> all;
  for (const GridTexts& texts : kGridTexts) {
    const Level::GridSlots slots = Level::slotsOf(texts.type);
    all.push_back({kGroups | kNodes, InLevel::check(texts.visible, yesNo(slots.visible))});
    all.push_back({kGroups, InLevel::check(texts.withSubgroups, yesNo(slots.upToLastChild))});
    all.push_back({kGroups | kNodes, gridNames(context, grids, texts)});
  }
  return all;
}

// All columns

std::vector<LevelColumn> orderColumns(const Choices<int>& fields) {
  const Choices<Text> directions = textChoices(kSortDirections);
  const auto fieldColumn = [&](TextView heading, const InLevel::Of<int>& value) {
    return InLevel::choice(heading, value, fields).width(110);
  };
  const auto directionColumn = [&](TextView heading, app::Slot slot) {
    return InLevel::choice(heading, text(slot, kAscending), directions).width(90);
  };
  std::vector<LevelColumn> all;
  for (int key = 0; key < Level::kSortKeys; ++key) {
    // Key 0 gives the heading "Sort by 1". The number is a single character, so this works for up
    // to nine keys.
    const Text number{static_cast<char16_t>(u'1' + key)};
    all.push_back({kNodes, fieldColumn(Text(u"Sort by ") + number, sortField(key))});
    all.push_back(
        {kNodes, directionColumn(Text(u"Sort order ") + number, Level::kSortDirection + key)});
  }
  all.push_back({kGroups, fieldColumn(u"Sort groups by ", sortField(0))});
  all.push_back({kGroups, directionColumn(u"Sort order ", Level::kSortDirection)});
  all.push_back(
      {kGroups, fieldColumn(u"Sort overlaid nodes by ",
                            switchedField(Level::kOverlaidSortField, Level::kOverlaidSortOn))});
  all.push_back(
      {kGroups, directionColumn(u"overlaid nodes sort order", Level::kOverlaidSortDirection)});
  all.push_back(
      {kGroups, fieldColumn(u"Sort optimized nodes by ",
                            switchedField(Level::kOptimizedSortField, Level::kOptimizedSortOn))});
  all.push_back(
      {kGroups, directionColumn(u"Optimized nodes sort order", Level::kOptimizedSortDirection)});
  return all;
}

// The line is kept in the level's highlight, the same object that holds the pattern. For nodes it
// is offered without maps.
std::vector<LevelColumn> lineColumns() {
  const InLevel line =
      InLevel::line(u"Separation line", [](Level& level) { return level.getHighlight(); })
          .orNoLine()
          .width(90);
  return {
      {kOutline | kGroups | kNodes,
       InLevel::check(u"Separation lines visible", yesNo(Level::kSeparationLines))},
      {kGroups | kNodes,
       InLevel::check(u"Separation lines at top", yesNo(Level::kFirstSeparationLine))},
      {kOutline | kGroups, line.withMaps()},
      {kNodes, line},
      {kOutline,
       InLevel::check(u"Node Separation lines visible", yesNo(Level::kNodeSeparationLines))},
      {kNodes, InLevel::spin(u"Separation lines step size", linesEveryNodes,
                             {.minimum = 1, .maximum = 100})},
  };
}

// How the groups start out, and what a user may do with them.
std::vector<LevelColumn> behaviourColumns(const InLevel::Read<int>& numberOf,
                                          const InLevel::Read<bool>& isLast) {
  constexpr int kLevelsWithGroups = kOutline | kGroups;
  // Optimizing is offered just while the nodes of a group share a row.
  const auto inOneRow = [](Level& level) { return !level.areNodesBelow(); };
  // The last level has no groups below it, so with its nodes in one row it can't be collapsed. Of
  // three such levels, the first two can be and the third can't. The outline is passed as last, so
  // there the nodes alone decide.
  const auto canCollapse = [isLast](Level& level) {
    return level.areNodesBelow() || !isLast(level);
  };
  const auto check = [](int tables, TextView heading, app::Slot slot) -> LevelColumn {
    return {tables, InLevel::check(heading, yesNo(slot))};
  };
  return {
      {kLevelsWithGroups, InLevel::check(u"Nodes in separate rows", isOff(Level::kNodesInOneLine))},
      {kLevelsWithGroups,
       InLevel::check(u"Nodes optimized", isOff(Level::kNodesOverlaid)).enabledIf(inOneRow)},
      {kLevelsWithGroups,
       InLevel::check(u"Groups collapsed", yesNo(Level::kGroupsCollapsed)).enabledIf(canCollapse)},
      check(kGroups, u"Modifications allowed", Level::kAllowCollapseExpand),
      check(kLevelsWithGroups, u"Summary Bar", Level::kSummaryBars),
      check(kGroups, u"Group node visible", Level::kGroupNodeVisible),
      check(kGroups, u"Moving groups vertically via table", Level::kMoveVerticallyInTable),
      check(kGroups, u"Moving groups vertically via diagram", Level::kMoveVerticallyInDiagram),
      check(kLevelsWithGroups, u"Collapse groups automatically", Level::kAutoCollapseGroups),
      check(kLevelsWithGroups, u"Restore automatically collapsed groups ",
            Level::kRestoreAutoCollapsedGroups),
      check(kLevelsWithGroups, u"Expand target group automatically", Level::kAutoExpandTargetGroup),
      check(kLevelsWithGroups, u"Restore automatically expanded groups ",
            Level::kRestoreAutoExpandedGroups),
      {kLevelsWithGroups,
       InLevel::choice(u"Pagebreak after Group", text(Level::kPageBreak), textChoices(kPageBreaks))
           .width(110)},
      // There is no group above the first level that could take such nodes.
      {kGroups, InLevel::check(u"Create group for empty entry", yesNo(Level::kGroupForEmptyEntry))
                    .enabledIf([numberOf](Level& level) { return numberOf(level) > 1; })},
      {kOutline,
       InLevel::spin(u"Maximal level for pagebreaks", number(Level::kMaxLevelForPageBreak),
                     {.minimum = -1, .maximum = 200})},
  };
}

// The order of the add() calls is the order of the columns. The list of fields is made once and
// shared by all columns that choose one.
Columns<Level> columnsOfTable(int table, EditContext& context, app::RySection& grids,
                              const InLevel::Read<int>& numberOf,
                              const InLevel::Read<bool>& isLast) {
  const Choices<int> fields(
      listFields(context.project().getDataTableHandler(), {.sorted = true, .emptyEntry = true}));
  const InLevel pattern =
      InLevel::pattern(u"Pattern", [](Level& level) { return level.getHighlight(); }).width(90);
  Columns<Level> all;
  const auto add = [&](const std::vector<LevelColumn>& columns) {
    for (const LevelColumn& one : columns) {
      // A column is taken when it shares a bit with the wanted table.
      if (one.tables & table) all.push_back(one.column);
    }
  };
  add({
      {kGroups, InLevel::check(u"Visible", yesNo(Level::kGroupByOn))},
      {kGroups, InLevel::shown(u"Grouping level",
                               [numberOf](Level& level) { return app::toText(numberOf(level)); })},
      {kOutline | kGroups,
       InLevel::choice(u"Group by ", switchedField(Level::kGroupBy, Level::kGroupByOn), fields)
           .width(110)},
  });
  add(orderColumns(fields));
  add({
      {kGroups | kNodes, pattern.withMaps()},
      {kGroups, InLevel::choice(u"Calendar", field(Level::kCalendarField), fields).width(110)},
  });
  add(gridColumns(context, grids));
  add(lineColumns());
  add(behaviourColumns(numberOf, isLast));
  return all;
}

}  // namespace

// The outline and the node rows stand in no list, so fixed answers replace a position: number 1,
// and last.
Columns<Level> levelColumns(EditContext& context, ElementType level, app::RySection& grids) {
  return columnsOfTable(
      tableOf(level), context, grids, [](Level&) { return 1; }, [](Level&) { return true; });
}

ElementKind groupingLevels(app::RySection& grids) {
  const auto describe = [&grids](RyEditorHelper& list) {
    // Counted from the list at every call, so the number follows when levels are moved. The first
    // row gives 1.
    const auto numberOf = [&list](Level& level) { return list.list()->indexOf(level) + 1; };
    const auto isLast = [&list, numberOf](Level& level) { return numberOf(level) == list.size(); };
    return boundTo(list, columnsOfTable(kGroups, list.context(), grids, numberOf, isLast));
  };
  // The whole grouping is taken out and put back at once.
  const auto nothing = [](app::RyBarChart&, app::RyHandler&) {};
  // With a leastCount of 1 the list keeps a first level, which EditedGrouping reads without asking
  // for the size.
  return {.type = ElementType::groupingLevel,
          .columns = describe,
          .leastCount = 1,
          .takeOut = nothing,
          .putBack = nothing};
}

}  // namespace ui
