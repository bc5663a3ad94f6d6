/*
 * Keeps working copies of a chart's grouping and writes them back in one go. The constructor
 * copies the chart's elements and switches, and noteCommitted() keeps a second, former copy
 * against which isModified() compares. commit() first merges what the program has changed
 * meanwhile, then replaces the originals, arranges the nodes and stores the settings while chart
 * updates are suspended. Afterwards the state just written becomes the former one.
 */
#include "ui/elements/grouping/edited_grouping.h"

#include "app/appearance/tables/table_handler.h"
#include "app/base/configuration/ini_file.h"
#include "app/base/messenger.h"
#include "app/base/texts/resource_text.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/related_tables.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/arrangement.h"
#include "app/model/chart/update_suspension.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"
#include "ui/elements/grouping/levels.h"
#include "ui/elements/grouping/texts.h"

namespace ui {
namespace {

using app::ParameterFlag;
using Level = app::RyBarGroupLevelInfo;

// The grids that are copied back into the chart's section. Date lines are absent because they are
// the chart's own and are written by their dialog.
constexpr app::GridAndLineType kGridTypes[] = {app::GridAndLineType::lineGrid,
                                               app::GridAndLineType::calendarGrid};

// Writes just the slots that differ, so setString() isn't called for an unchanged value. The keys
// come from the target, so both sides have to be of the same kind.
void copySlots(const app::RyAttribute& from, app::RyAttribute& to) {
  for (const app::Key& key : to.getKeyTable().keys()) {
    if (to.getString(key.slot) != from.getString(key.slot)) {
      to.setString(key.slot, from.getString(key.slot));
    }
  }
}

// The level stays the one that it is: the application may hold it.
void copySettings(Level& from, Level& to) {
  copySlots(from, to);
  copySlots(*from.getHighlight(), *to.getHighlight());
}

}  // namespace

EditedGrouping::EditedGrouping(EditContext& context)
    : grids(context.chart.getGroupHandler().getRySection()),
      outline(*context.chart.getGroupHandler().getHierarchyLevelInfo()),
      nodeRows(*context.chart.getGroupHandler().getNodeLevelInfo()),
      levels(context, groupingLevels(grids)),
      context_(context),
      groups_(context.chart.getGroupHandler()),
      editedGrids_(context, groups_.getRySection(), grids),
      editedOutline_(context, *groups_.getHierarchyLevelInfo(), outline),
      editedNodeRows_(context, *groups_.getNodeLevelInfo(), nodeRows) {
  switches = switchesOfChart();
  noteCommitted();
}

EditedGrouping::Switches EditedGrouping::switchesOfChart() const {
  return {
      groups_.getGroupingOn(), groups_.getArrangement(),
      context_.chart.getParameterData().getFlag(ParameterFlag::autoGenerateGroupingTableFormats)};
}

// formerSwitches_ is read from the chart, not copied from switches, so a switch that the chart did
// not take over still counts as modified. The former parts are new objects here, so their origins
// are noted again.
void EditedGrouping::noteCommitted() {
  formerSwitches_ = switchesOfChart();
  former_ = std::make_unique<Parts>(grids, outline, nodeRows);
  Origins& origins = context_.origins;
  origins.noteElement(groups_.getRySection(), grids, former_->grids);
  origins.noteElement(*groups_.getHierarchyLevelInfo(), outline, former_->outline);
  origins.noteElement(*groups_.getNodeLevelInfo(), nodeRows, former_->nodeRows);
}

void EditedGrouping::followProgram() {
  for (app::RyAttribute* const part :
       {static_cast<app::RyAttribute*>(&grids), static_cast<app::RyAttribute*>(&outline),
        static_cast<app::RyAttribute*>(&nodeRows)}) {
    context_.origins.follow(*part);
  }
  const Switches present = switchesOfChart();
  // A switch that the user left alone takes the chart's present value, a changed one stays. If the
  // arrangement was groupwise and the user chose hierarchical, a change by the program has no
  // effect on it.
  const auto follow = [&](auto member) {
    if (switches.*member == formerSwitches_.*member) switches.*member = present.*member;
  };
  follow(&Switches::isOn);
  follow(&Switches::arrangement);
  follow(&Switches::generatesTableFormats);
}

bool EditedGrouping::isModified() const {
  return switches != formerSwitches_ || levels.isModified() ||
         !outline.hasSameSettings(former_->outline) ||
         !nodeRows.hasSameSettings(former_->nodeRows) || !grids.hasSameSettings(former_->grids);
}

// With grouping off nothing is refused. Otherwise the outline is tested for a hierarchy and the
// first level for groups. Reading row 0 relies on the leastCount of 1 that groupingLevels() sets.
bool EditedGrouping::refuseWithoutField() const {
  const bool isOutline = switches.arrangement == app::RyArrangementTypeEnum::hierarchical;
  const auto& first = isOutline ? outline : static_cast<const Level&>(*levels.getElement(0));
  if (!switches.isOn || first.canBeActive()) return false;
  app::KlBAMessenger::showError(
      isOutline ? u"The hierarchy needs a field to group by."
                : u"The first grouping level needs a field to group by, and has to be visible.");
  return true;
}

bool EditedGrouping::hasNewLevels() {
  for (int row = 0; row < levels.size(); ++row) {
    if (levels.getStatus(*levels.getElement(row)) == RyEditorHelper::Status::added) return true;
  }
  return false;
}

void EditedGrouping::replaceOriginals() {
  levels.commit();
  copySettings(outline, *groups_.getHierarchyLevelInfo());
  copySettings(nodeRows, *groups_.getNodeLevelInfo());
  groups_.setHierarchyBy(outline.getGroupBy());
  for (const app::GridAndLineType type : kGridTypes) {
    // The cast needs both enumerations to give these grids the same values.
    groups_.getGroupingGridHandler(type)->copyElements(
        *grids.getGridHandler(static_cast<vocabulary::GridKind>(type)));
  }
  groups_.setArrangement(switches.arrangement);
}

// Goes through all levels, not just the added ones, once for each table position.
void EditedGrouping::createTableFormats() {
  for (int level = 0; level < levels.size(); ++level) {
    for (const app::RyTablePosition side : app::kTablePositions) {
      context_.chart.getTableHandler().createLevelAppearances(side, level);
    }
  }
}

// Runs after replaceOriginals(), because the test of the data tables reads the new levels from
// groups_. A refusal still calls groupNodes(), with false, so the chart ends up ungrouped instead
// of half arranged.
bool EditedGrouping::arrangeNodes() {
  app::RyBarChart& chart = context_.chart;
  const bool isRefused = switches.isOn &&
                         groups_.getArrangedState() == app::RyBarGroupingState::grouping &&
                         !isDataStructureSupported(groups_);
  const bool wasGrouped = chart.isGrouped();
  groups_.groupNodes(switches.isOn && !isRefused);
  // Covers the chart that was ungrouped and stays so: its nodes are to be arranged anew as well.
  if (!wasGrouped && !chart.isGrouped()) relayoutAllNodes(chart);
  return !isRefused;
}

bool EditedGrouping::commit() {
  if (!isModified()) return true;
  // Both checks come before the first change to the chart, so a refusal leaves it as it was and
  // keeps the user's input.
  if (!context_.followProgram() || refuseWithoutField()) return false;
  followProgram();
  app::RyBarChart& chart = context_.chart;
  bool isArranged = true;
  chart.updates().whileSuspended([&] {
    startSelection(chart);  // no row shows the former levels any more
    // Has to be settled before replaceOriginals(), which commits the rows whose status is read
    // here.
    const bool needsFormats = switches.generatesTableFormats && hasNewLevels();
    replaceOriginals();
    if (needsFormats) createTableFormats();
    isArranged = arrangeNodes();

    app::KlBAIniFile ini(context_.holder());
    groups_.writeSettings(ini);
    app::RyParameterData& parameters = chart.getParameterData();
    parameters.setFlag(ParameterFlag::autoGenerateGroupingTableFormats,
                       switches.generatesTableFormats);
    parameters.writeSettings(ini);
  });
  noteCommitted();
  context_.noteCommitted();
  if (!isArranged) app::KlBAMessenger::showError(u"Data structure not supported!");
  return isArranged;
}

}  // namespace ui
