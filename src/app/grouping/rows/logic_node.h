#pragma once

#include <array>
#include <memory>
#include <vector>

#include "app/chart_types.h"
#include "app/engine_names.h"
#include "app/grouping/rows/own_dates.h"
#include "vocabulary/node.h"
#include "wrapper/nodes.h"

namespace app {

class GroupEntry;
class RyBandBox;
class RyBarGroup;
class RyBarChart;
class RyMultiProject;
class RyNode;

// The chart object of an activity, or of the title row of a group. Its record makes and ends it.
// Beside the engine's node it has a box in each table, grids and date lines of its own (see
// node_grids.h), and once it was scheduled an activity in the scheduler.
class RyLogicNode : public GfLogicNode {
 public:
  RyLogicNode(RyMultiProject& project, RyNode& record, RyNode& secondRecord, NodeKind kind);
  ~RyLogicNode() override;

  RyNode* getRecord() const { return &record_; }
  // The blank one, until provideSecondRecord gives it its own.
  RyNode* getSecondRecord() const { return secondRecord_; }

  GfgsNode* getGfgsNode() const { return schedulingNode_.get(); }
  GfgsNode& provideGfgsNode(GfgsProject& net);
  void deleteGfgsNode();
  static RyLogicNode* ofActivity(const GfgsNode& activity);  // null for one that stands for no node

  // The group whose title row this is; null for an ordinary node.
  RyBarGroup* getHeadedGroup() const { return headedGroup_; }
  void setHeadedGroup(RyBarGroup* group) { headedGroup_ = group; }
  // Its place in the tree of groups; null while that doesn't hold it.
  GroupEntry* getGroupEntry() const { return groupEntry_; }
  void setGroupEntry(GroupEntry* entry) { groupEntry_ = entry; }
  const OwnDates& ownDates() const { return rare().ownDates; }
  OwnDates& provideOwnDates() { return provideRare().ownDates; }
  bool uncoverOwnDates() { return rare_ && rare_->ownDates.uncover(*this); }
  bool showOwnDates() { return rare_ && rare_->ownDates.showOwn(*this); }
  // In how many layers it shows the dates of its children now. True when there were more before.
  bool noteDatesOfChildren(int layers) {
    const int before = rare().layersOfChildren;
    if (before != layers) provideRare().layersOfChildren = layers;
    return layers < before;
  }

  // A filter hides it: it isn't in the chart, though the engine keeps its bar for later. See
  // NodePlacement::leaveOut.
  bool isLeftOut() const { return isLeftOut_; }
  void setLeftOut(bool leftOut) { isLeftOut_ = leftOut; }

  // Its rows in the tables.
  RyBandBox* getBandBox(RyTablePosition side) const;
  RyBandBox* getAnyBandBox() const;
  RyBandBox& provideBandBox(RyTablePosition side, GfChart& chart, bool* created = nullptr);
  void setBandBox(RyTablePosition side, std::unique_ptr<RyBandBox> box);  // ends the former one
  // While a row waits, its table makes the box when somebody needs it (InstalledTable).
  bool awaitsBandBox(RyTablePosition side) const {
    return awaitsBandBox_.at(static_cast<int>(side));
  }
  void awaitBandBox(RyTablePosition side) { awaitsBandBox_.at(static_cast<int>(side)) = true; }
  // The box leaves the chart and ends.
  void removeBandBox(RyTablePosition side, RyBarChart& chart);

  // The handlers of their definitions own them, and have them forgotten before they delete one.
  const std::vector<GfGridAndLineBase*>& getGridAndLineBases(GridAndLineType type) const;
  bool hasGridAndLineBases() const;
  void rememberGridAndLineBase(GfGridAndLineBase& base, GridAndLineType type);  // once
  void forgetGridAndLineBase(const GfGridAndLineBase& base);

  // Lets a box, grid or line read the same records; one that has indexes keeps them.
  void shareIndexesWith(GfDCUser& other) const;
  // Gives one without records of its own all those of the node, the related ones too.
  void shareDataRecords(GfDCUser& other) const;
  // Its boxes, grids and lines show it too.
  void setSecondRecord(RyNode& record);

  const Text& getUpdateBehaviorName() const { return rare().updateBehaviorName; }
  void setUpdateBehaviorName(Text name);

  // Has its boxes and date lines repainted too.
  void delegateUpdate(GfChart& chart) override;

  const LifeToken& lifeToken() const { return life_; }

 private:
  int storeEntry(const wrapper::EntryToWrite& entry) override;
  void entryWritten(int32_t entry) override;

  // What hardly any of the thousands of nodes has; made for the first of it.
  struct Rare {
    std::array<std::vector<GfGridAndLineBase*>, std::size(kGridAndLineTypes)> bases;
    OwnDates ownDates;
    int layersOfChildren = 0;
    Text updateBehaviorName;
  };
  const Rare& rare() const;
  Rare& provideRare();

  std::array<bool, 2> awaitsBandBox_{};
  bool isLeftOut_ = false;
  RyNode& record_;
  RyNode* secondRecord_;
  std::array<std::unique_ptr<RyBandBox>, 2> bandBoxes_;
  std::unique_ptr<GfgsNode> schedulingNode_;
  RyBarGroup* headedGroup_ = nullptr;
  GroupEntry* groupEntry_ = nullptr;
  std::unique_ptr<Rare> rare_;
  LifeToken life_;
};

}  // namespace app
