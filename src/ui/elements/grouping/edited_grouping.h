#pragma once

#include "app/grouping/levels/grouping_levels.h"
#include "app/scales/section.h"
#include "ui/elements/base/editor_helper.h"

namespace app {
class RyGroupHandler;
}

namespace ui {

// The grouping of a chart while it is edited. The chart keeps its own until the commit.
class EditedGrouping {
 public:
  explicit EditedGrouping(EditContext& context);

  struct Switches {
    bool isOn;
    app::RyArrangementTypeEnum arrangement;
    bool generatesTableFormats;  // a new level gets its own looks in the tables
    bool operator==(const Switches&) const = default;
  } switches;

  app::RySection grids;  // those that levels can name
  app::RyBarGroupLevelInfo outline;
  app::RyBarGroupLevelInfo nodeRows;
  RyEditorHelper levels;

  bool isModified() const;
  // Arranges all nodes anew. False, after telling why, when it is on without a field to group by.
  // False too when the levels' data tables don't lead to each other: all is stored then, and
  // grouping is off.
  bool commit();

 private:
  // The parts that are single elements of the chart.
  struct Parts {
    app::RySection grids;
    app::RyBarGroupLevelInfo outline;
    app::RyBarGroupLevelInfo nodeRows;
  };

  Switches switchesOfChart() const;
  void noteCommitted();
  void followProgram();
  bool refuseWithoutField() const;
  bool hasNewLevels();
  void replaceOriginals();
  void createTableFormats();
  bool arrangeNodes();

  EditContext& context_;
  app::RyGroupHandler& groups_;
  Switches formerSwitches_;
  std::unique_ptr<Parts> former_;
  // So that their users are found.
  EditContext::EditedCopy editedGrids_;
  EditContext::EditedCopy editedOutline_;
  EditContext::EditedCopy editedNodeRows_;
};

}  // namespace ui
