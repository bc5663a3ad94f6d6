#include "app/model/selection/record_events.h"

#include "app/chart_view.h"
#include "app/data/event_list.h"
#include "app/data/record_collection.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/model/document/task_dates.h"
#include "app/model/records/carrier.h"
#include "app/model/records/chart_objects.h"
#include "app/model/records/record_writer.h"
#include "app/settings/parameters.h"

namespace app {
namespace {

bool hasExtendedTables(const RyMultiProject& project) {
  return project.getParameterData().getFlag(ParameterFlag::extendedDataTables);
}

bool endsTheChange(EventStatus status) {
  return status == EventStatus::refused || has(status, EventStatus::handled);
}

struct EventTypes {
  EventType ofNode;
  EventType ofLink;
  EventType ofRecord;
};
constexpr EventTypes kCreated{EventType::nodeCreated, EventType::linkCreated,
                              EventType::dataRecordCreated};
constexpr EventTypes kModified{EventType::nodeModified, EventType::linkModified,
                               EventType::dataRecordModified};

template <class... Flags>
void tellLater(RyMultiProject& project, const GfDCUser& object, const EventTypes& types,
               Flags... flags) {
  ChartView* const view = project.getView();
  RyNode* const record = recordOf(object);
  if (!view || !record) return;
  for (const EventType type : {record->getLink() ? types.ofLink : types.ofNode, types.ofRecord}) {
    view->getEventInfoHandler().getEventInfo(type).addObject(*record, flags...);
  }
}

// A record of another table that the object has had before its change too, but with other values.
struct ChangedRecord {
  RyNode* before;
  Watched<RyNode> now;
};

std::vector<ChangedRecord> changedRelatedRecords(const RyMultiProject& project,
                                                 const GfDCUser& before, const GfDCUser& object) {
  std::vector<ChangedRecord> changed;
  for (int table = 0; table <= project.getClient()->getHighestContext(); ++table) {
    if (table == object.getContextYcDCIndex() || table == object.getSecondYcDCIndex()) continue;
    auto* const was = dynamic_cast<RyNode*>(before.getDataContainer(table));
    auto* const is = dynamic_cast<RyNode*>(object.getDataContainer(table));
    if (!was || !is || is->areAllEntriesEqual(was)) continue;
    const auto idOf = [&](const RyNode& record) {
      return is->getDataRecordCollection().examineID(record).id;
    };
    if (const Text id = idOf(*is); !id.empty() && id == idOf(*was)) changed.push_back({was, is});
  }
  return changed;
}

// What a handler has corrected, as a start that it wants on a Monday, is a change like any other:
// other dates follow, and what a record can't have is refused.
EventStatus checkCorrections(RyMultiProject& project, RyNode* record, const RyNode& proposed,
                             EventStatus status) {
  if (status == EventStatus::refused || !record || record->areAllEntriesEqual(&proposed))
    return status;
  if (RyLogicNode* const node = record->getLogicNode()) node->provideOwnDates().forgetGiven();
  const std::unique_ptr<RyNode> corrected = record->makeLooseCopy();
  record->copyValuesFrom(proposed);
  const RecordWriter writer(*project.getRyBarChart());
  const bool isInOrder = !writer.makeConsistent(*record, *corrected, WrittenFields::only({}));
  record->copyValuesFrom(*corrected);
  return isInOrder ? status | EventStatus::corrected : EventStatus::refused;
}

}  // namespace

EventStatus askDataRecordCreate(RyMultiProject& project, const GfDCUser& object) {
  EventStatus status = EventStatus::byDefault;
  ChartView* const view = project.getView();
  const Watched<RyNode> record = recordOf(object);
  if (!view || !record.get()) return status;
  if (!view->hearsOfRecords()) {
    tellLater(project, object, kCreated);
    return status;
  }
  const std::unique_ptr<RyNode> proposed = record.get()->makeLooseCopy();
  view->eventDataRecordCreate(*record.get(), status);
  if (!record.get()) return EventStatus::refused;
  status = checkCorrections(project, record.get(), *proposed, status);
  if (status != EventStatus::refused) tellLater(project, object, kCreated);
  return status;
}

bool askDataRecordDelete(RyMultiProject& project, const GfDCUser& object) {
  ChartView* const view = project.getView();
  RyNode* const record = recordOf(object);
  EventStatus status = EventStatus::byDefault;
  if (view && record) view->eventDataRecordDelete(*record, status);
  return status != EventStatus::refused;
}

void tellNodeDeleted(RyMultiProject& project, const RyNode& record) {
  ChartView* const view = project.getView();
  if (!view) return;
  for (const EventType type : {EventType::nodeDeleted, EventType::dataRecordDeleted}) {
    view->getEventInfoHandler().getEventInfo(type).addObject(record.makeLooseCopy());
  }
}

EventStatus fireDataRecordModify(RyMultiProject& project, const GfDCUser* before,
                                 const GfDCUser& object, Modification modification) {
  EventStatus status = EventStatus::byDefault;
  ChartView* const view = project.getView();
  const Watched<RyNode> record = recordOf(object);
  if (!view || !record.get() || !view->hearsOfRecords()) return status;

  const std::vector<ChangedRecord> related = before && hasExtendedTables(project)
                                                 ? changedRelatedRecords(project, *before, object)
                                                 : std::vector<ChangedRecord>();
  const std::unique_ptr<RyNode> proposed = record.get()->makeLooseCopy();
  view->eventDataRecordModify(before ? recordOf(*before) : nullptr, *record.get(), modification,
                              status);
  status = checkCorrections(project, record.get(), *proposed, status);
  if (endsTheChange(status)) return status;
  const EventStatus corrected = status & EventStatus::corrected;
  for (const ChangedRecord& other : related) {
    if (!other.now.get()) continue;
    view->eventDataRecordModify(other.before, *other.now.get(), modification, status);
    if (status == EventStatus::refused) return status;
  }
  return status | corrected;
}

EventStatus confirmRecordChange(RyMultiProject& project, GfDCUser& object, const GfDCUser& before,
                                Modification modification) {
  const Watched<RyNode> watched = recordOf(object);
  if (!watched.get()) return EventStatus::byDefault;
  const EventStatus status = fireDataRecordModify(project, &before, object, modification);
  RyNode* const record = watched.get();
  if (!record || record->getGfDCUser() != &object) return EventStatus::refused;
  if (status == EventStatus::refused) restoreRecords(project, object, before);
  if (endsTheChange(status)) return EventStatus::refused;
  tellRecordModified(project, object, modification);
  return status;
}

void tellRecordModified(RyMultiProject& project, const GfDCUser& object,
                        Modification modification) {
  tellLater(project, object, kModified, modification);
}

void restoreRecords(RyMultiProject& project, GfDCUser& object, const GfDCUser& before) {
  if (hasExtendedTables(project)) {
    for (const ChangedRecord& other : changedRelatedRecords(project, before, object)) {
      other.now.get()->copyValuesFrom(*other.before);
    }
  }
  // What the chart notes in the second one, such as levels, may be new since.
  recordOf(object)->copyValuesFrom(*recordOf(before));
}

}  // namespace app
