#pragma once

#include <optional>

#include "app/elements/caching_attribute.h"
#include "app/elements/handler.h"

// When a chart follows what the user drags: at the end, all along, or whenever the mouse rests.
namespace app {

enum class UpdateTrigger { unknown = -1, onMouseUp = 0, onPause = 1, onMouseMove = 2 };

// The kinds of work that a drag can cause. The hundreds are their groups.
enum class UpdateContext {
  nodeDates = 101,
  nodeGroup = 102,
  nodeFiltering = 103,
  nodeGrouping = 104,
  nodeScheduling = 105,
  nodeSorting = 201,
  hierarchySummaryBars = 301,
  hierarchyCollapse = 302,
  hierarchyRestoreCollapsed = 303,
  hierarchyExpandTarget = 304,
  hierarchyRestoreExpanded = 305,
  linkSuccessor = 402,
  groupSorting = 701,
  groupOptimization = 702,
  groupSummaryBars = 703,
  groupOverlapSorting = 704,
  groupCollapse = 705,
  groupRestoreCollapsed = 706,
  groupExpandTarget = 707,
  groupRestoreExpanded = 708,
  dateLineDate = 801,
  tableColumnWidth = 901,
  timeScaleUnitWidth = 1001,
  timeScaleSectionStart = 1002,
  histogramCurves = 1101,
  numericScaleUnitWidth = 1201,
  curveX = 1301,
  curveY = 1302,
  curveXAndY = 1303,
  boxSize = 1401,
  boxPosition = 1402,
  boxAnchor = 1403,
  sashPosition = 1501,
  worldViewSize = 1601,
  worldViewPosition = 1602,
};

struct UpdateTiming {
  UpdateTrigger trigger = UpdateTrigger::onMouseUp;
  int delay = 0;  // milliseconds
  bool operator==(const UpdateTiming&) const = default;
};

inline constexpr TextView kLiveUpdateId = u"RY_LIVE_UPDATE";

// A timing for each context, in entries such as "101,OnMouseMove,500". The behaviours with the IDs
// kStandardId and kLiveUpdateId have the built-in ones, whatever a configuration says.
class RyUpdateBehavior : public RyCachingAttribute {
 public:
  // The subtypes that have built-in timings. That of live updates is also their version.
  static constexpr int kStandard = 1;
  static constexpr int kLiveUpdate = 101;

  RyUpdateBehavior();

  void setDefaults(int subType = kNoSubType) override;
  bool isModifiable() const;  // the two built-in ones aren't

  // None for a context without an entry; the second answers "on mouse up" then.
  std::optional<UpdateTiming> findTiming(UpdateContext context) const;
  UpdateTiming getTriggerAndDelay(UpdateContext context) const;
  // False for a context without an entry.
  bool setTrigger(UpdateContext context, UpdateTrigger trigger);
  bool setDelay(UpdateContext context, int delay);

  static TextView getTriggerName(UpdateTrigger trigger);
  static UpdateTrigger getTriggerCode(TextView name);

  // Turns it into one of the two.
  void becomeStandard();
  void becomeLiveUpdate(int version = kLiveUpdate);

 private:
  void readExtras(KlBAIniFile& ini) override;
  void writeExtras(KlBAIniFile& ini) const override;
  bool replaceItem(UpdateContext context, int item, TextView text);

  int version_ = 0;
};

// The behaviours of a document. The two built-in ones are there after reading an empty
// configuration, and the user's own ones have an entry for every context of the standard one.
class RyUpdateBehaviorHandler : public ElementHandler<RyUpdateBehavior> {
 public:
  explicit RyUpdateBehaviorHandler(RyGlobalDataHolder& holder);

  bool readSettings(KlBAIniFile& ini) override;
  void writeSettings(KlBAIniFile& ini) override;
  void writeCurrentName(KlBAIniFile& ini);

  // That of objects that name none.
  const Text& getCurrentName() const { return currentName_; }
  void setCurrentName(TextView name) { currentName_ = name; }
  bool isEssentialElement(TextView name) const override { return name == currentName_; }

  // By the behaviour of that name, else by the current one for an empty name, else by the standard
  // one. Without any of them the trigger is unknown.
  UpdateTiming lookupTrigger(UpdateContext context, TextView behaviorName = {}) const;
  static bool isKnownContextId(int id);  // that of a context, or of a group of them

 private:
  bool initializeDefaultElement(RyAttribute& element) override;
  void afterReadElements() override;

  Text currentName_;
};

}  // namespace app
