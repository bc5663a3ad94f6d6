/*
 * Puts changes of records to the application's handlers, and queues events about those that stand.
 * A question runs at once and may correct the record or delete it, so the code watches the record
 * across the call and compares its values afterwards. Reports go to the view's event lists
 * instead. confirmRecordChange joins both halves for a change already made: it asks, restores the
 * old values on a refusal, and reports only what is left to stand.
 */
#include "app/model/selection/record_events.h"

#include "app/chart_view.h"
#include "app/data/event_list.h"
#include "app/data/record_collection.h"
#include "app/grouping/group.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/decisions.h"
#include "app/model/document/project.h"
#include "app/model/document/task_dates.h"
#include "app/model/records/chart_objects.h"
#include "app/model/records/record_writer.h"
#include "app/model/records/records.h"

namespace app {
namespace {

bool endsTheChange(EventStatus status) {
  return status == EventStatus::refused || has(status, EventStatus::handled);
}

using Question = std::function<void(RyNode& record, EventStatus& answer)>;

// What a handler wants laid out anew waits until the change is decided.
EventStatus ask(const RyMultiProject& project, RyNode& record, const Question& question) {
  EventStatus answer = EventStatus::byDefault;
  // While the handler runs, followers of renamed records are not gathered into the list of an
  // enclosing tellWhoIsRenamed; the former state returns when this goes out of scope.
  const Restore ofProgram = project.records().collectFollowers(nullptr);
  project.getRyBarChart()->decisions().whileAsking([&] { question(record, answer); });
  return answer;
}

// What it corrects, as a start that it wants on a Monday, is a change like any other: other dates
// follow, unless it gives them, too, and what a record can't have is refused.
EventStatus askAboutValues(const RyMultiProject& project, RyNode& record,
                           const Question& question) {
  const Watched<RyNode> watched(&record);
  // The values as they were before the question, to tell afterwards whether the handler has
  // changed any. The fields that it writes are noted in `written` meanwhile.
  const std::unique_ptr<RyNode> proposed = record.makeLooseCopy();
  std::vector<int> written;
  const Restore noting = project.records().collectWritten(&written);
  const EventStatus answer = ask(project, record, question);
  // The handler may have deleted the record, so this has to be checked before the record is
  // touched again. A deleted one counts as refused.
  if (answer == EventStatus::refused || !watched.get()) return EventStatus::refused;
  if (record.areAllEntriesEqual(proposed.get())) return answer;

  if (RyLogicNode* const node = record.getLogicNode()) node->provideOwnDates().forgetGiven();
  // The handler's values are set aside and the record goes back to the proposed ones, so that
  // makeConsistent sees the correction as a step from one to the other. If the proposed start is a
  // Tuesday and the handler writes Monday, the record holds Tuesday again while the copy with
  // Monday is checked, and then takes its values from that copy.
  const std::unique_ptr<RyNode> corrected = record.makeLooseCopy();
  record.copyValuesFrom(*proposed);
  const RecordWriter writer(*project.getRyBarChart());
  const bool isInOrder = !writer.makeConsistent(record, *corrected, WrittenFields::only(written));
  // This happens even when the correction can't be accepted. The answer is `refused` then, and it
  // is for the caller to restore earlier values, as confirmRecordChange does.
  record.copyValuesFrom(*corrected);
  return isInOrder ? answer | EventStatus::corrected : EventStatus::refused;
}

void tellCreated(ChartView& view, RyNode& record) {
  const EventType type = record.getLink() ? EventType::linkCreated : EventType::nodeCreated;
  // Two events for each record, the one for its kind before the general one.
  for (const EventType each : {type, EventType::dataRecordCreated})
    view.getEventInfoHandler().getEventInfo(each).addObject(record);
}

}  // namespace

EventStatus askDataRecordCreate(RyMultiProject& project, const GfDCUser& object) {
  ChartView* const view = project.getView();
  RyNode* const record = recordOf(object);
  if (!view || !record) return EventStatus::byDefault;
  const auto question = [&](RyNode& asked, EventStatus& answer) {
    view->eventDataRecordCreate(asked, answer);
  };
  // When nobody listens for records the question is left out, but the creation is still reported
  // below. An answer of `handled` doesn't suppress the report either; only a refusal does.
  const EventStatus answer =
      view->hearsOfRecords() ? askAboutValues(project, *record, question) : EventStatus::byDefault;
  if (answer != EventStatus::refused) tellCreated(*view, *record);
  return answer;
}

bool askDataRecordDelete(RyMultiProject& project, const GfDCUser& object) {
  ChartView* const view = project.getView();
  RyNode* const record = recordOf(object);
  const auto question = [&](RyNode& asked, EventStatus& answer) {
    view->eventDataRecordDelete(asked, answer);
  };
  // Only a refusal stops a deletion. Values that the handler writes are not checked here, unlike
  // on creating and modifying.
  return !view || !record || ask(project, *record, question) != EventStatus::refused;
}

void tellNodeDeleted(RyMultiProject& project, const RyNode& record) {
  ChartView* const view = project.getView();
  if (!view) return;
  for (const EventType type : {EventType::nodeDeleted, EventType::dataRecordDeleted}) {
    // Each event gets a copy of its own, since the events are delivered later and the record
    // passed in may be gone by then.
    view->getEventInfoHandler().getEventInfo(type).addObject(record.makeLooseCopy());
  }
}

EventStatus fireDataRecordModify(RyMultiProject& project, RyNode* before, RyNode& record,
                                 Modification modification) {
  ChartView* const view = project.getView();
  if (!view || !view->hearsOfRecords()) return EventStatus::byDefault;
  return askAboutValues(project, record, [&](RyNode& asked, EventStatus& answer) {
    project.records().askAboutChange(
        before, [&] { view->eventDataRecordModify(before, asked, modification, answer); });
  });
}

EventStatus confirmRecordChange(RyMultiProject& project, GfDCUser& object, const GfDCUser& before,
                                Modification modification) {
  const Watched<RyNode> watched = recordOf(object);
  if (!watched.get()) return EventStatus::byDefault;
  const EventStatus status =
      fireDataRecordModify(project, recordOf(before), *watched.get(), modification);
  RyNode* const record = watched.get();
  // The record may have been deleted, or belong to another object by now. Nothing is restored
  // then, as there is no longer a record of this object to restore.
  if (!record || record->getGfDCUser() != &object) return EventStatus::refused;
  // Only a plain refusal brings the old values back. With `handled` the values stay as the
  // application left them, yet the caller gets `refused` as well and nothing is reported, so it
  // must not carry on with the change.
  if (status == EventStatus::refused) record->copyValuesFrom(*recordOf(before));
  if (endsTheChange(status)) return EventStatus::refused;
  tellRecordModified(project, *record, modification);
  return status;
}

void tellRecordModified(RyMultiProject& project, RyNode& record, Modification modification) {
  ChartView* const view = project.getView();
  if (!view) return;
  RyEventInfoHandler& events = view->getEventInfoHandler();
  const bool isNode = record.getDRObjectType() == DRObjectType::node;
  if (isNode) events.addModified(EventType::nodeModified, record, modification);
  if (record.getLink()) events.addModified(EventType::linkModified, record, modification);
  events.addModified(EventType::dataRecordModified, record, modification);
  // A record that is not of the node type but has a node can be that of a group, whose own event
  // is added to the general one.
  const RyLogicNode* const node = isNode ? nullptr : record.getLogicNode();
  if (node && node->getHeadedGroup())
    events.getEventInfo(EventType::groupModified).addObject(*node->getHeadedGroup());
}

bool tellWhoIsRenamed(RyMultiProject& project, const std::function<bool()>& change) {
  Records::Followers followers;
  const Restore collecting = project.records().collectFollowers(&followers);
  const bool isDone = change();
  // The followers are watched because the change may also end some of them. They are told of only
  // after the change is complete, and not at all when it answers false.
  for (const Watched<RyNode>& each : followers)
    if (isDone && each.get()) tellRecordModified(project, *each.get(), Modification::anything);
  return isDone;
}

}  // namespace app
