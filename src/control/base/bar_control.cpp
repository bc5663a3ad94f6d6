/*
 * Turns the engine's notifications into public events. Each method hands raise() a function that
 * builds the arguments and gets them back, if there are any, with the handler's answer. Events
 * that ask pass this answer on as a status or as a wish to stop; those that tell ignore it.
 * EventRecords gives the handles of a record being created or modified a special role for the time
 * of the question, and activateEventLists switches the engine's lists by the handlers present.
 */
#include "control/base/bar_control.h"

#include <algorithm>

#include "app/model/document/project.h"
#include "app/model/links/link.h"
#include "control/data/record_binding.h"
#include "control/grouping/groups.h"
#include "gantt/dialogs.h"
#include "gantt/events.h"
#include "gantt/interaction_events.h"

namespace gantt::detail {
namespace {

using Role = RecordBinding::Role;

// Hands records to one event. Handles that the application keeps are ordinary ones afterwards.
class EventRecords {
 public:
  explicit EventRecords(ActXBaseControl& control) : control_(control) {}
  // The bindings are shared with the handles given out, so the role changes for those too.
  // Read-only ones stay so, since they stand for a former state or for a record that is deleted or
  // was not found.
  ~EventRecords() {
    for (const auto& binding : bindings_) {
      if (binding->role != Role::readOnly) binding->role = Role::usual;
    }
  }

  template <class Public>
  Public lend(RyNode* record, Role role) {
    // The state before a modification can be missing; the event then carries an empty handle.
    if (!record) return {};
    bindings_.push_back(bindRecord<Public>(control_, *record));
    bindings_.back()->role = role;
    return handleFor<Public>(bindings_.back());
  }
  bool isAnyDropped() const {
    return std::ranges::any_of(bindings_, [](const auto& binding) { return binding->isDropped(); });
  }

 private:
  ActXBaseControl& control_;
  std::vector<std::shared_ptr<RecordBinding>> bindings_;
};

template <class Args>
void takeAnswer(EventStatus& status, const std::optional<Args>& args) {
  // Without arguments no handler has answered, and the status keeps what it was before the
  // question.
  if (args) status = static_cast<EventStatus>(args->ReturnStatus);
}

template <class Public>
Public forReading(ActXBaseControl& control, RyNode& record) {
  // The lender ends with this statement, but its destructor leaves Role::readOnly alone, so the
  // handle stays read-only.
  return EventRecords(control).lend<Public>(&record, Role::readOnly);
}

// A handler that throws has not asked for what is planned so far: its exception ends the run.
template <class Args>
bool stopsScheduling(const ActXBaseControl& control, const std::optional<Args>& args) {
  // Without a handler, or with the default answer, the run goes on; another answer ends it, by
  // true or by the handler's own exception.
  if (!args || args->ReturnStatus == YcReturnStatus::ycRetStatDefault) return false;
  control.rethrowHandlerFailure();
  return true;
}

struct PendingList {
  EventType type;
  bool (*hasHandler)(const EventHandlers&);
};
template <class Args>
constexpr PendingList listOf(EventType type) {
  return {type, [](const EventHandlers& handlers) { return handlers.find<Args>() != nullptr; }};
}
// The engine's lists that activateEventLists switches, each with the arguments whose handler makes
// it wanted. The list of an event type without a row here is left as it is.
constexpr PendingList kPendingLists[] = {
    listOf<YcNodeCreatedEventArgs>(EventType::nodeCreated),
    listOf<YcNodeModifiedEventArgs>(EventType::nodeModified),
    listOf<YcNodeDeletedEventArgs>(EventType::nodeDeleted),
    listOf<YcNodesMarkedEventArgs>(EventType::nodesMarked),
    listOf<YcGroupModifiedEventArgs>(EventType::groupModified),
    listOf<YcGroupsMarkedEventArgs>(EventType::groupsMarked),
    listOf<YcLinkCreatedEventArgs>(EventType::linkCreated),
    listOf<YcLinkModifiedEventArgs>(EventType::linkModified),
    listOf<YcLinkDeletedEventArgs>(EventType::linkDeleted),
    listOf<YcDataRecordCreatedEventArgs>(EventType::dataRecordCreated),
    listOf<YcDataRecordModifiedEventArgs>(EventType::dataRecordModified),
    listOf<YcDataRecordDeletedEventArgs>(EventType::dataRecordDeleted),
    listOf<YcDataRecordNotFoundEventArgs>(EventType::dataRecordNotFound),
    listOf<YcBoxCreatedEventArgs>(EventType::boxCreated),
    listOf<YcBoxModifiedEventArgs>(EventType::boxModified),
};

// A handler that throws when it is asked about a drag has refused not just this record, but all
// that the drag has written. About a change that another handler makes meanwhile, it refuses only
// that.
void endDragAfterFailure(ActXBaseControl& control, EventStatus answer) {
  const bool isAboutDrag = control.view().isInteractionRunning() && !control.isInHandler();
  if (isAboutDrag && !accepts(answer)) control.rethrowHandlerFailure();
}

}  // namespace

void ActXBarControl::activateEventLists() {
  for (const PendingList& list : kPendingLists) {
    // Worked out anew for each list, so this has to run again when the control opens or closes and
    // when a handler comes or goes. In a closed control the handlers are not asked.
    const bool wanted = control_.isOpen() && list.hasHandler(*control_.handlers());
    getEventInfoHandler().getEventInfo(list.type).setActive(wanted);
  }
}

void ActXBarControl::writeStatusLine(TextView text, int) {
  control_.raise([&] { return YcStatusLineWrittenEventArgs{toUtf8(text)}; });
}

void ActXBarControl::eventHelpRequested(int context) {
  control_.raise([&] { return YcHelpRequestedEventArgs{YcDialogType{context}}; });
}

void ActXBarControl::eventTextEntryNeeded(int textEntryIndex, Text& text, int& status) {
  const auto args = control_.raise([&] {
    return YcTextEntrySupplyingEventArgs{YcTextEntryIndex{textEntryIndex}, toUtf8(text)};
  });
  // Zero, from a handler or for want of one, leaves `text` as the engine passed it, even if
  // args->Text was changed.
  status = args ? static_cast<int>(args->ReturnStatus) : 0;
  if (status != 0) text = fromUtf8(args->Text);
}

// Those that ask

bool ActXBarControl::hearsOfRecords() const {
  // Names the events that eventDataRecordCreate and eventDataRecordModify raise, and has to be
  // kept in step with them. Questions about deletion do not count here.
  return control_
      .hasHandlerOf<YcDataRecordCreatingEventArgs, YcNodeCreatingEventArgs, YcLinkCreatingEventArgs,
                    YcDataRecordModifyingEventArgs, YcNodeModifyingEventArgs>();
}

void ActXBarControl::eventDataRecordCreate(RyNode& record, EventStatus& status) {
  // Lives until the end of the function, so the handles keep Role::beingCreated through all
  // questions, and are reset even if endDragAfterFailure throws.
  EventRecords records(control_);
  const Watched<RyNode> watched(&record);
  const auto ask = [&]<class Args, class Public>() {
    // A refusal settles the matter, and a handler may have deleted the record, so both are tested
    // before each question. A node refused as a data record raises no YcNodeCreatingEventArgs.
    if (!accepts(status) || !watched.get()) return;
    takeAnswer(status, control_.raise([&] {
      return Args{records.lend<Public>(&record, Role::beingCreated)};
    }));
    // If a handler has dropped the record, creation is refused whatever the handler answered.
    if (records.isAnyDropped()) status = EventStatus::refused;
  };
  // Read before the first question, as the record may be gone after it.
  const DRObjectType kind = record.getDRObjectType();
  ask.operator()<YcDataRecordCreatingEventArgs, YcDataRecord>();
  if (kind == DRObjectType::node) ask.operator()<YcNodeCreatingEventArgs, YcNode>();
  if (kind == DRObjectType::link) ask.operator()<YcLinkCreatingEventArgs, YcLink>();
  // Noted before the next call, which may throw.
  control_.noteDecision(accepts(status));
  endDragAfterFailure(control_, status);
}

void ActXBarControl::eventDataRecordModify(RyNode* before, RyNode& record, Modification how,
                                           EventStatus& status) {
  EventRecords records(control_);
  const Watched<RyNode> watched(&record);
  takeAnswer(status, control_.raise([&] {
    return YcDataRecordModifyingEventArgs{records.lend<YcDataRecord>(before, Role::readOnly),
                                          records.lend<YcDataRecord>(&record, Role::beingModified),
                                          static_cast<YcModificationTypes>(how)};
  }));
  // Nodes get a second question, but only if the first was accepted and has left the record in
  // place. It carries the former data or, without a former state, those of the record itself.
  if (accepts(status) && watched.get() && record.getDRObjectType() == DRObjectType::node) {
    takeAnswer(status, control_.raise([&] {
      return YcNodeModifyingEventArgs{
          records.lend<YcNode>(&record, Role::beingModified),
          records.lend<YcDataRecord>(before ? before : &record, Role::readOnly).AllData(),
          static_cast<YcModificationTypes>(how)};
    }));
  }
  control_.noteDecision(accepts(status));
  endDragAfterFailure(control_, status);
}

void ActXBarControl::eventDataRecordDelete(RyNode& record, EventStatus& status) {
  // The handle is an ordinary one, without a role for the time of the question, and a handler's
  // failure does not end a running drag here.
  takeAnswer(status, control_.raise([&] {
    return YcDataRecordDeletingEventArgs{recordHandle<YcDataRecord>(control_, &record)};
  }));
  control_.noteDecision(accepts(status));
}

void ActXBarControl::eventLinkDelete(RyLink& link, EventStatus& status) {
  takeAnswer(status, control_.raise([&] {
    return YcLinkDeletingEventArgs{recordHandle<YcLink>(control_, link.getRecord())};
  }));
  control_.noteDecision(accepts(status));
}

void ActXBarControl::eventGroupsMark(std::span<RyBarGroup* const> groups, EventStatus& status) {
  // Just the status is passed back; unlike for records, no decision is noted.
  takeAnswer(status, control_.raise(
                         [&] { return YcGroupsMarkingEventArgs{theseGroups(control_, groups)}; }));
}

bool ActXBarControl::eventResourceSchedulingWarning(ScheduleWarningEnum warning, RyNode* record,
                                                    TextView text) {
  return stopsScheduling(control_, control_.raise([&] {
    return YcResourceSchedulingWarningEventArgs{
        static_cast<YcResourceSchedulingWarningType>(warning),
        recordHandle<YcDataRecord>(control_, record), toUtf8(text)};
  }));
}

bool ActXBarControl::eventResourceSchedulingProgress(int scheduled, int all) {
  return stopsScheduling(control_, control_.raise([&] {
    return YcResourceSchedulingProgressingEventArgs{scheduled, all};
  }));
}

// Those that tell

void ActXBarControl::eventNodeCreateComplete(RyNode& record, bool isLast, Modification) {
  // Here and in the methods below the result of raise() is dropped: the change is complete, and an
  // answer could not refuse it any more.
  control_.raise([&] {
    return YcNodeCreatedEventArgs{recordHandle<YcNode>(control_, &record),
                                  YcCreationType::ycNodeCreated, isLast};
  });
}

void ActXBarControl::eventNodeModifyComplete(RyNode& record, bool isLast, Modification how) {
  control_.raise([&] {
    return YcNodeModifiedEventArgs{recordHandle<YcNode>(control_, &record),
                                   static_cast<YcModificationTypes>(how), isLast};
  });
}

void ActXBarControl::eventNodeDeleteComplete(RyNode& record, bool isLast) {
  // Handlers get the deleted record for reading, and a handle they keep stays read-only
  // afterwards.
  control_.raise([&] {
    return YcNodeDeletedEventArgs{forReading<YcNode>(control_, record), isLast};
  });
}

void ActXBarControl::eventLinkCreateComplete(RyNode& record, bool isLast, Modification) {
  control_.raise([&] {
    return YcLinkCreatedEventArgs{recordHandle<YcLink>(control_, &record),
                                  YcCreationType::ycLinkCreated, isLast};
  });
}

void ActXBarControl::eventLinkModifyComplete(RyNode& record, bool isLast) {
  control_.raise([&] {
    return YcLinkModifiedEventArgs{recordHandle<YcLink>(control_, &record), isLast};
  });
}

void ActXBarControl::eventLinkDeleteComplete(RyNode& record, bool isLast) {
  control_.raise([&] {
    return YcLinkDeletedEventArgs{forReading<YcLink>(control_, record), isLast};
  });
}

void ActXBarControl::eventDataRecordCreateComplete(RyNode& record, bool isLast, Modification how) {
  // A record made by resource scheduling is reported with the type ycNodeCreated, though the event
  // is the one for data records.
  const YcCreationType type = has(how, Modification::byResourceScheduling)
                                  ? YcCreationType::ycNodeCreated
                                  : YcCreationType::ycDataRecordCreated;
  control_.raise([&] {
    return YcDataRecordCreatedEventArgs{recordHandle<YcDataRecord>(control_, &record), type,
                                        isLast};
  });
}

void ActXBarControl::eventDataRecordModifyComplete(RyNode& record, bool isLast, Modification how) {
  control_.raise([&] {
    return YcDataRecordModifiedEventArgs{recordHandle<YcDataRecord>(control_, &record),
                                         static_cast<YcModificationTypes>(how), isLast};
  });
}

void ActXBarControl::eventDataRecordDeleteComplete(RyNode& record, bool isLast) {
  control_.raise([&] {
    return YcDataRecordDeletedEventArgs{forReading<YcDataRecord>(control_, record), isLast};
  });
}

void ActXBarControl::eventDataRecordNotFound(RyNode& record, int field) {
  control_.raise([&] {
    return YcDataRecordNotFoundEventArgs{forReading<YcDataRecord>(control_, record), field};
  });
}

void ActXBarControl::eventGroupModifyComplete(RyBarGroup& group) {
  control_.raise([&] { return YcGroupModifiedEventArgs{groupHandle(control_, &group)}; });
}

void ActXBarControl::eventGroupsMarkComplete() {
  // Names no groups, unlike the question in eventGroupsMark, so a handler has to find out for
  // itself which are marked.
  control_.raise([] { return YcGroupsMarkedEventArgs{}; });
}

void ActXBarControl::eventAfterNodesMark() {
  control_.raise([] { return YcNodesMarkedEventArgs{}; });
}

}  // namespace gantt::detail
