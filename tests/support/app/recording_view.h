/*
 * Stands in for the application's side of a chart: it keeps what the chart reports in public lists
 * and answers its questions from public flags and functions. A test sets those before it acts and
 * reads the lists afterwards. Hooks that can be answered pass their status on to ask(), while
 * those that report something finished go through tell(), where an answer has no effect. A
 * function that isn't set leaves the status alone or answers no.
 */
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "app/chart_view.h"
#include "app/data/event_list.h"
#include "app/data/record.h"

namespace support {

// A view that writes down what it is told, and lets a test answer for the application.
class RecordingView : public app::ChartView {
 public:
  // The lists of pending events are active.
  RecordingView();

  // Each event as its hook's name and the ID of its record, such as "NodeModifyComplete A".
  std::vector<std::string> events;
  // Internal errors don't fail a test by themselves; one that expects none has to check that this
  // is empty.
  std::vector<std::string> errors;
  std::vector<std::string> statusLines;
  std::vector<app::PaneUpdate> paneUpdates;
  // Only the latest error is kept, together with its text; nothing here resets it between two
  // steps of a test.
  app::DataError lastError = app::DataError::none;
  app::Text lastErrorText;

  // Is called for each event. Only those that ask heed the status.
  std::function<void(const std::string& event, app::EventStatus& status)> onEvent;
  // Answers for the dialog that edits nodes; its result is what editRecords() returns.
  std::function<bool(app::RyDCList<app::RyLogicNode>&)> onEditNodes;
  // True makes the status of the hook 1, false or no function makes it 0. The text may be changed
  // in place.
  std::function<bool(int index, app::Text& text)> onTextEntryNeeded;
  // Read by pending_ through the lambda from the constructor.
  bool extendedDataTables = false;  // whether the events of data records are collected
  bool apiMode = true;
  bool interactionRunning = false;

  // The events so far of one hook.
  std::vector<std::string> eventsNamed(std::string_view name) const;

  bool throwInternalError(app::TextView text) override;
  void writeStatusLine(app::TextView text, int pane) override;
  void eventTextEntryNeeded(int index, app::Text& text, int& status) override;
  void eventHelpRequested(int) override {}
  app::DialogFont getDialogFontNameAndSize() const override { return {}; }

  // The view owns this list, so the reference is valid as long as the view is.
  app::RyEventInfoHandler& getEventInfoHandler() override { return pending_; }
  void setLastError(app::DataError error, app::TextView text) override;
  void handlePaneUpdate(app::PaneUpdate what) override { paneUpdates.push_back(what); }
  bool isInApiMode() const override { return apiMode; }
  bool isInteractionRunning() const override { return interactionRunning; }
  using ChartView::editRecords;
  // False unless onEditNodes is set and agrees. The using declaration above keeps the base's other
  // overloads visible, which this override would otherwise hide.
  bool editRecords(app::RyDCList<app::RyLogicNode>& edits, bool) override {
    return onEditNodes && onEditNodes(edits);
  }

  using Record = app::RyNode;
  using Status = app::EventStatus;
  using Change = app::Modification;
  // clang-format off
  void eventDataRecordCreate(Record& r, Status& s) override { ask("DataRecordCreate", &r, s); }
  // The event is named by the second record; the first one and the kind of change aren't written
  // down.
  void eventDataRecordModify(Record*, Record& r, Change, Status& s) override { ask("DataRecordModify", &r, s); }
  void eventDataRecordDelete(Record& r, Status& s) override { ask("DataRecordDelete", &r, s); }
  void eventLinkDelete(app::RyLink& link, Status& s) override;
  // Without a record the event is the bare name, here "GroupsMark", with no space behind it.
  void eventGroupsMark(std::span<app::RyBarGroup* const>, Status& s) override { ask("GroupsMark", nullptr, s); }
  void eventCurveModify(app::GfCurve&, uint32_t, uint32_t, double, Status& s) override { ask("CurveModify", nullptr, s); }
  void eventCurveModifyByLayer(app::GfCurve&, app::GfNode&, app::RyLayerBase&, double, Status& s) override { ask("CurveModifyByLayer", nullptr, s); }

  // From here on the hooks have no status to fill, so onEvent is still called but can't refuse
  // anything.
  void eventNodeCreateComplete(Record& r, bool, Change) override { tell("NodeCreateComplete", &r); }
  void eventNodeModifyComplete(Record& r, bool, Change) override { tell("NodeModifyComplete", &r); }
  void eventNodeDeleteComplete(Record& r, bool) override { tell("NodeDeleteComplete", &r); }
  void eventLinkCreateComplete(Record& r, bool, Change) override { tell("LinkCreateComplete", &r); }
  void eventLinkModifyComplete(Record& r, bool) override { tell("LinkModifyComplete", &r); }
  void eventLinkDeleteComplete(Record& r, bool) override { tell("LinkDeleteComplete", &r); }
  void eventDataRecordCreateComplete(Record& r, bool, Change) override { tell("DataRecordCreateComplete", &r); }
  void eventDataRecordModifyComplete(Record& r, bool, Change) override { tell("DataRecordModifyComplete", &r); }
  void eventDataRecordDeleteComplete(Record& r, bool) override { tell("DataRecordDeleteComplete", &r); }
  void eventDataRecordNotFound(Record& r, int) override { tell("DataRecordNotFound", &r); }
  void eventGroupModifyComplete(app::RyBarGroup&) override { tell("GroupModifyComplete"); }
  void eventGroupsMarkComplete() override { tell("GroupsMarkComplete"); }
  void eventAfterNodesMark() override { tell("AfterNodesMark"); }
  void eventCurveModifyComplete(app::GfCurve&) override { tell("CurveModifyComplete"); }
  void eventObjectContainerCreateComplete(app::RyObjectContainer&) override { tell("ObjectContainerCreateComplete"); }
  void eventObjectContainerModifyComplete(app::RyObjectContainer&, Change) override { tell("ObjectContainerModifyComplete"); }
  // clang-format on

 private:
  // A null record leaves the ID out of the event.
  void ask(std::string event, const Record* record, Status& status);
  void tell(std::string event, const Record* record = nullptr);

  // Declared last, so the flag that its lambda reads is initialized before it.
  app::RyEventInfoHandler pending_;
};

}  // namespace support
