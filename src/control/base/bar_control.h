/*
 * Connects a chart view with the control it belongs to. The view base calls the virtual hooks
 * declared here, and the overrides work for the control they hold by reference. An answer goes
 * back to the caller as a Status, a bool or a value written to a reference parameter, while the
 * hooks whose names end in Complete return nothing. The control creates this view in its
 * constructor and destroys it in its destructor, after the view has released the chart and the
 * project has gone.
 */
#pragma once

#include "app/views/bar_view.h"
#include "control/base/control.h"

namespace gantt::detail {

// The view of a control: its hooks raise the public events.
class ActXBarControl final : public RyBarView {
 public:
  // Runs inside the constructor of the control, so `control` is not complete yet: store the
  // reference here and call nothing on it. The holder must already be built, since the base class
  // receives it.
  ActXBarControl(RyGlobalDataHolder& holder, ActXBaseControl& control)
      : RyBarView(holder), control_(control) {}

  // ActXBaseControl::start calls this last, when the chart is shown and the mouse handler exists;
  // the control also forwards later calls to it.
  void activateEventLists();

  void writeStatusLine(TextView text, int pane) override;
  void eventTextEntryNeeded(int textEntryIndex, Text& text, int& status) override;
  void eventHelpRequested(int context) override;

  bool hearsOfRecords() const override;
  void eventDataRecordCreate(RyNode& record, EventStatus& status) override;
  // Only `before` can be null: it comes as a pointer, the record as a reference.
  void eventDataRecordModify(RyNode* before, RyNode& record, Modification, EventStatus&) override;
  void eventDataRecordDelete(RyNode& record, EventStatus& status) override;
  void eventLinkDelete(RyLink& link, EventStatus& status) override;
  // The span borrows the caller's array, so an override that needs the groups after it returns has
  // to copy the pointers.
  void eventGroupsMark(std::span<RyBarGroup* const> groups, EventStatus& status) override;

  bool eventResourceSchedulingWarning(ScheduleWarningEnum warning, RyNode* record,
                                      TextView text) override;
  bool eventResourceSchedulingProgress(int scheduled, int all) override;

  void eventNodeCreateComplete(RyNode& record, bool isLast, Modification) override;
  void eventNodeModifyComplete(RyNode& record, bool isLast, Modification) override;
  void eventNodeDeleteComplete(RyNode& record, bool isLast) override;
  // Unlike eventLinkDelete, the Complete hooks for links receive a RyNode and not a RyLink.
  void eventLinkCreateComplete(RyNode& record, bool isLast, Modification) override;
  void eventLinkModifyComplete(RyNode& record, bool isLast) override;
  void eventLinkDeleteComplete(RyNode& record, bool isLast) override;
  void eventDataRecordCreateComplete(RyNode& record, bool isLast, Modification) override;
  void eventDataRecordModifyComplete(RyNode& record, bool isLast, Modification) override;
  void eventDataRecordDeleteComplete(RyNode& record, bool isLast) override;
  void eventDataRecordNotFound(RyNode& record, int field) override;
  void eventAfterNodesMark() override;
  void eventGroupModifyComplete(RyBarGroup& group) override;
  void eventGroupsMarkComplete() override;
  void eventObjectContainerCreateComplete(RyObjectContainer& box) override;
  void eventObjectContainerModifyComplete(RyObjectContainer& box, Modification) override;

  // In control/dialogs/record_editing.cpp.
  bool editRecords(RyDCList<RyLogicNode>& edits, bool single) override;
  // Chosen by the element type of the list. Both overloads have to be declared here, because
  // overriding one alone would hide the other from callers that use this class.
  bool editRecords(RyDCList<RyLink>& edits) override;

  // In control/dialogs/element_dialogs.cpp.
  bool editObjectContainer(RyObjectContainer& copy) override;
  void editTimeScales() override;

  // In control/interaction/user_events.cpp.
  Status eventNodeClick(Click, RyLogicNode&, RyLocationEnum) override;
  Status eventGroupClick(Click, RyBarGroup&) override;
  Status eventLinkClickCltn(Click, std::span<RyLink* const>) override;
  Status eventObjectContainerClick(Click, RyObjectContainer&) override;
  Status eventTableCaptionClick(Click, RyTablePosition, int column) override;
  Status eventTimeScaleClick(Click) override;
  Status eventNumericScaleClick(Click, RyHistogram&) override;
  Status eventCurveClick(Click, RyHistogram&, RyCurve&) override;
  Status eventDateLineClick(Click, RyDateLine&) override;
  Status eventCalendarGridClick(Click, RyGrid&) override;
  void eventSashButtonClick(RySashType, int button) override;
  void eventAdditionalViewClosed(AdditionalViewType) override;
  void eventZoomFactorChanged() override;
  Status eventSelectField(const FieldInView&) override;
  Status eventShowInPlaceEditor(const FieldInView&) override;
  void eventNodeResizeStart(RyLogicNode&, RyLayerBase&, bool atStart) override;
  Status eventGroupModify(RyBarGroup&, GroupModification) override;
  Status eventObjectContainerModify(RyObjectContainer&, BoxModification) override;
  Status eventObjectContainerCreate(RyObjectContainer&, PixelArea) override;
  Status eventDateLineModify(RyDateLine&) override;
  void eventDateLineModifyComplete(RyDateLine&) override;
  // Answers with a Status; the Complete hook below takes the same arguments but has no way to
  // object.
  Status eventResizeColumnWidth(RyTablePosition, int column, int width) override;
  void eventResizeColumnWidthComplete(RyTablePosition, int column, int width) override;
  Status eventOptimizeTableColumnWidth(RyTablePosition, int column) override;
  Status eventResizeTableWidth(RyTablePosition, double ratio) override;
  void eventResizeTableWidthComplete(RyTablePosition, double ratio) override;
  Status eventResizeHistogramsHeight(double ratio) override;
  void eventResizeHistogramsHeightChanged(double ratio) override;
  Status eventTimeScaleSectionStartModify(int section, uint32_t start) override;
  void eventTimeScaleSectionStartModifyComplete(int section, uint32_t start) override;
  Status eventTimeScaleSectionRescale(int section, double unitWidth) override;
  void eventTimeScaleSectionRescaleComplete(int section, double unitWidth) override;
  Status eventNumericScaleRescale(RyHistogram&, int unitWidth) override;
  void eventNumericScaleRescaleComplete(RyHistogram&, int unitWidth) override;

 private:
  // Not owning: the control holds this view in a unique_ptr and resets it in its own destructor,
  // so the reference stays valid for the life of the view.
  ActXBaseControl& control_;
};

}  // namespace gantt::detail
