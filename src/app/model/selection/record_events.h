#pragma once

#include <functional>

#include "app/chart_types.h"
#include "app/engine_names.h"

// Asking the application about the record of a node or link. Without a view nobody objects. The
// object may be gone afterwards.
namespace app {

class RyMultiProject;
class RyNode;

EventStatus askDataRecordCreate(RyMultiProject& project, const GfDCUser& object);
bool askDataRecordDelete(RyMultiProject& project, const GfDCUser& object);  // false when refused
// The application hears of the deleted node, through copies of this record, with the pending
// events.
void tellNodeDeleted(RyMultiProject& project, const RyNode& record);

// `before` has the values as they were.
EventStatus fireDataRecordModify(RyMultiProject& project, RyNode* before, RyNode& record,
                                 Modification modification);

// Asks about a change that has been made, and takes it back when the application refuses. That is
// also the answer when it has seen to everything itself, and when it has deleted the object.
EventStatus confirmRecordChange(RyMultiProject& project, GfDCUser& object, const GfDCUser& before,
                                Modification modification);
// For those who ask first and report later: the application hears of it with the pending events.
void tellRecordModified(RyMultiProject& project, RyNode& record, Modification modification);
// Runs a user's change, and tells of all that changes with it for naming a record that gets another
// ID. Answers what the change answers.
bool tellWhoIsRenamed(RyMultiProject& project, const std::function<bool()>& change);

}  // namespace app
