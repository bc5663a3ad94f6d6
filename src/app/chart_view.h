#pragma once

#include <span>

#include "app/base/host_view.h"
#include "app/chart_types.h"
#include "app/engine_names.h"

namespace app {

class RyBarGroup;
class RyEventInfoHandler;
class RyLayerBase;
class RyLink;
class RyLogicNode;
class RyNode;
class RyObjectContainer;
enum class DataError;
enum class ScheduleWarningEnum;
template <class Object>
class RyDCList;

// What the document, its chart and their members ask of the view that shows them. They work without
// one too: RyMultiProject::getView is null then, and the step is skipped.
//
// The hooks reach the application, which may change or delete anything meanwhile, or throw. Whoever
// calls one in a loop holds its objects as Watched.
class ChartView : public HostView {
 public:
  // The lists in which events wait for the end of the operation that caused them.
  virtual RyEventInfoHandler& getEventInfoHandler() = 0;
  // Why a record was refused; the text is its ID where that matters.
  virtual void setLastError(DataError error, TextView text) = 0;
  // Sizes or rows of the chart have changed: the panes have to be laid out again.
  virtual void handlePaneUpdate(PaneUpdate what) = 0;

  // The first histogram has got its row, or the last one has lost it.
  virtual void setHistogramPaneShown(bool /*shown*/) {}
  // While the programming interface is at work, groups may be collapsed and arranged even where
  // their level forbids that to the user.
  virtual bool isInApiMode() const { return false; }
  // Switches grouping off, or on in the arrangement that the group handler has.
  virtual bool groupNodes(bool /*on*/) { return true; }

  // Events that ask before something happens. The application refuses by changing the status.
  // Where nobody would hear the next two, what they tell need not be kept.
  virtual bool hearsOfRecords() const { return true; }
  virtual void eventDataRecordCreate(RyNode& /*record*/, EventStatus&) {}
  virtual void eventDataRecordModify(RyNode* /*before*/, RyNode& /*record*/, Modification,
                                     EventStatus&) {}
  virtual void eventDataRecordDelete(RyNode& /*record*/, EventStatus&) {}
  virtual void eventLinkDelete(RyLink&, EventStatus&) {}
  virtual void eventGroupsMark(std::span<RyBarGroup* const>, EventStatus&) {}
  virtual void eventCurveModify(GfCurve&, uint32_t /*start*/, uint32_t /*end*/, double /*value*/,
                                EventStatus&) {}
  virtual void eventCurveModifyByLayer(GfCurve&, GfNode&, RyLayerBase&, double /*value*/,
                                       EventStatus&) {}

  // During resource scheduling. Both answer whether it is to stop.
  virtual bool eventResourceSchedulingWarning(ScheduleWarningEnum, RyNode*, TextView) {
    return false;
  }
  virtual bool eventResourceSchedulingProgress(int /*scheduled*/, int /*all*/) { return false; }

  // Events that tell what has happened. `isLast` marks the last of those that are reported
  // together.
  virtual void eventNodeCreateComplete(RyNode&, bool /*isLast*/, Modification) {}
  virtual void eventNodeModifyComplete(RyNode&, bool /*isLast*/, Modification) {}
  virtual void eventNodeDeleteComplete(RyNode&, bool /*isLast*/) {}
  virtual void eventLinkCreateComplete(RyNode&, bool /*isLast*/, Modification) {}
  virtual void eventLinkModifyComplete(RyNode&, bool /*isLast*/) {}
  virtual void eventLinkDeleteComplete(RyNode&, bool /*isLast*/) {}
  virtual void eventDataRecordCreateComplete(RyNode&, bool /*isLast*/, Modification) {}
  virtual void eventDataRecordModifyComplete(RyNode&, bool /*isLast*/, Modification) {}
  virtual void eventDataRecordDeleteComplete(RyNode&, bool /*isLast*/) {}
  // The field of the record names a record of another table that is not there.
  virtual void eventDataRecordNotFound(RyNode&, int /*field*/) {}
  virtual void eventGroupModifyComplete(RyBarGroup&) {}
  virtual void eventGroupsMarkComplete() {}
  virtual void eventAfterNodesMark() {}
  virtual void eventCurveModifyComplete(GfCurve&) {}
  virtual void eventObjectContainerCreateComplete(RyObjectContainer&) {}
  virtual void eventObjectContainerModifyComplete(RyObjectContainer&, Modification) {}

  // Whether a drag is writing its changes at this moment. Between two inputs it is not.
  virtual bool isInteractionRunning() const { return false; }
  // Its update behaviour wants this kind of update to wait for a later moment of the drag.
  virtual bool isPutOffByInteraction(Update) const { return false; }
  // The object is about to go.
  virtual void terminateInteractionsOnObject(GfDCUser&) {}
  virtual void cancelInPlaceEditing() {}

  // Lets the user edit records, which change only on OK: true. `single` is for one object that
  // cannot be left.
  virtual bool editRecords(RyDCList<RyLogicNode>&, bool /*single*/) { return false; }
  virtual bool editRecords(RyDCList<RyLink>&) { return false; }
  virtual bool editObjectContainer(RyObjectContainer& /*copy*/) { return false; }
};

}  // namespace app
