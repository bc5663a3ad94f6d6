#pragma once

#include <string>

#include "gantt/enums/control.h"
#include "gantt/enums/scheduling.h"
#include "gantt/enums/text_entries.h"
#include "gantt/group.h"
#include "gantt/node.h"

// What the handlers of events are given; YcGantt has a member of the same name for each.
//
// An event in -ing asks before something happens: `ycRetStatFalse` as its ReturnStatus refuses. One
// in -ed tells what has happened. It comes when the call that caused it ends, or after loading and
// suspensions; `IsLast` marks the last of those that come together. None has it where a handler has
// deleted the last one before its turn.
//
// The handler of an event in -ing may change whatever it likes. What it reads of records is true at
// any time. Rows, groups and the data filter are those from before the change: what it wants
// grouped, filtered or laid out anew comes once the change is decided, before any event in -ed.
//
// Each record that a user changes has events of its own: also an order that moves with the bar
// which shows its dates, and what names a record that gets another ID. Derived values have none:
// the dates of a phase or group that follow those of its tasks.
//
// What the program itself does raises events only where the values of a node change: by an update,
// by the scheduler, or because the outline gives a node a new code. What it inserts, deletes or
// marks raises none, and no change of a link or of another table does; but the links of a node that
// it deletes tell that they are gone.
//
// Where automatic scheduling moves what a user has just changed, YcNodeModified tells both at once:
// what he did, and ycModifiedBySchedule. A handler that lets the scheduler pass compares the
// ModificationType with ==, not with &.
namespace gantt {

// Each of the three in -ing follows that of the data record, unless that has refused.
struct YcNodeCreatingEventArgs {
  YcNode Node;  // fields that are written count at once; `Delete` refuses too
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};
struct YcNodeCreatedEventArgs {
  YcNode Node;
  YcCreationType CreationType;
  bool IsLast;
};
struct YcNodeModifyingEventArgs {
  YcNode Node;  // reads the new values already; fields that are written count at once
  FieldValues OldValues;
  YcModificationTypes ModificationType;
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};
struct YcNodeModifiedEventArgs {
  YcNode Node;
  YcModificationTypes ModificationType;
  bool IsLast;
};
struct YcNodeDeletedEventArgs {
  YcNode Node;  // a copy for reading, which ends with the event
  bool IsLast;
};
struct YcNodesMarkedEventArgs {};

// These three tell what a user does; the members of YcGroup raise none.
struct YcGroupModifiedEventArgs {
  YcGroup Group;
};
struct YcGroupsMarkingEventArgs {
  YcGroupCollection GroupCollection;  // empty when all marks are to go
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};
struct YcGroupsMarkedEventArgs {};

struct YcLinkCreatingEventArgs {
  YcLink Link;
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};
struct YcLinkCreatedEventArgs {
  YcLink Link;
  YcCreationType CreationType;
  bool IsLast;
};
struct YcLinkModifiedEventArgs {
  YcLink Link;
  bool IsLast;
};
struct YcLinkDeletingEventArgs {
  YcLink Link;
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};
struct YcLinkDeletedEventArgs {
  YcLink Link;  // a copy for reading, which ends with the event
  bool IsLast;
};

// Records of all tables. Those in -ed come only with extended data tables.
struct YcDataRecordCreatingEventArgs {
  YcDataRecord DataRecord;  // fields that are written count at once; `Delete` refuses too
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};
struct YcDataRecordCreatedEventArgs {
  YcDataRecord DataRecord;
  YcCreationType CreationType;
  bool IsLast;
};
struct YcDataRecordModifyingEventArgs {
  YcDataRecord OldDataRecord;  // for reading
  YcDataRecord DataRecord;     // fields that are written count at once
  YcModificationTypes ModificationType;
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};
struct YcDataRecordModifiedEventArgs {
  YcDataRecord DataRecord;
  YcModificationTypes ModificationType;
  bool IsLast;
};
// A link that is deleted has only the events of links, and one that goes with its node only
// YcLinkDeleted.
struct YcDataRecordDeletingEventArgs {
  YcDataRecord DataRecord;
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};
struct YcDataRecordDeletedEventArgs {
  YcDataRecord DataRecord;  // a copy for reading, which ends with the event
  bool IsLast;
};
// A field names a record of another table that is not there.
struct YcDataRecordNotFoundEventArgs {
  YcDataRecord DataRecord;  // for reading
  int FieldIndex;
};

// During resource scheduling; see gantt/resource_scheduler.h. Any other ReturnStatus stops it.
struct YcResourceSchedulingWarningEventArgs {
  YcResourceSchedulingWarningType WarningType;
  YcDataRecord DataRecord;  // empty where it is about none
  std::string Text;         // what is wrong with what, in a sentence
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};
struct YcResourceSchedulingProgressingEventArgs {
  int ScheduledJobCount;  // with the task that is about to be planned
  int TotalJobCount;
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};

// Comes with TextEntrySupplyingEventEnabled. Asks for a text to be shown in the place of a built-in
// one, such as the name of a month. The record editor has its own "OK", "Cancel", "Apply" and
// "Help" (ycTXEDlgNed…): they come with the answer for those of all dialogs as their text.
struct YcTextEntrySupplyingEventArgs {
  YcTextEntryIndex ControlIndex;
  // At first the built-in one. An empty one leaves a month or day its name, and anything else
  // without a word.
  std::string Text;
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;  // refusing keeps that
};
struct YcStatusLineWrittenEventArgs {
  std::string Text;  // empty when the pointer has left what it told of
};
// Something went wrong that has not made the whole call fail. Without a handler the text goes to
// standard error.
struct YcErrorOccurredEventArgs {
  std::string Text;
};

}  // namespace gantt
