#pragma once

#include "app/views/bar_view.h"
#include "control/base/control.h"

namespace gantt::detail {

// The view of a control: its hooks raise the public events.
class ActXBarControl final : public RyBarView {
 public:
  ActXBarControl(RyGlobalDataHolder& holder, ActXBaseControl& control)
      : RyBarView(holder), control_(control) {}

  void activateEventLists();

  void writeStatusLine(TextView text, int pane) override;
  void eventTextEntryNeeded(int textEntryIndex, Text& text, int& status) override;

  void eventDataRecordCreate(RyNode& record, EventStatus& status) override;
  void eventDataRecordModify(RyNode* before, RyNode& record, Modification, EventStatus&) override;
  void eventDataRecordDelete(RyNode& record, EventStatus& status) override;
  void eventLinkDelete(RyLink& link, EventStatus& status) override;
  void eventGroupsMark(std::span<RyBarGroup* const> groups, EventStatus& status) override;

  void eventNodeCreateComplete(RyNode& record, bool isLast, Modification) override;
  void eventNodeModifyComplete(RyNode& record, bool isLast, Modification) override;
  void eventNodeDeleteComplete(RyNode& record, bool isLast) override;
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

 private:
  ActXBaseControl& control_;
};

}  // namespace gantt::detail
