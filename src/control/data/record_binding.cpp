/*
 * Reads and writes one record on behalf of its handles, and keeps changed fields back until they
 * are committed. A new value takes one of three ways: into the record itself while an event hands
 * it out for change, straight to storage with direct writing, or into `pending_` until
 * `updateObject` merges it into a copy and commits that. The reading methods overlay the pending
 * fields, so a caller sees its own changes before they are committed. Writing methods first check
 * whether the event or mode allows the change, and commits end loading before they touch the
 * record.
 */
#include "control/data/record_binding.h"

#include "app/data/data_table.h"
#include "app/data/interface.h"
#include "app/data/record_collection.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/grouped_fields.h"
#include "app/grouping/operations/outline_records.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/model/records/record_writer.h"
#include "app/model/records/records.h"
#include "app/settings/parameters.h"
#include "gantt/events.h"

namespace gantt::detail {

int RecordBinding::tableIndex() const { return object().getDataTable().getInterfaceTableIndex(); }

bool RecordBinding::isDirect() const { return control().getFlag(ParameterFlag::directDataWriting); }

// Such fields don't take the short way of direct writing but go through a full update. Without a
// primary key that holds for every field of the table.
bool RecordBinding::isIdentifying(int index) const {
  const RyDataTable& table = object().getDataTable();
  return table.isPrimaryKeyField(index) || table.isRelationshipField(index) ||
         table.getPrimaryKeyCount() == 0;  // then the parameters say which fields make the ID
}

// Checks

void RecordBinding::checkNotReadOnly(TextView label, Use use) const {
  constexpr int notInThisMode = 18352;
  if (role != Role::readOnly) return;
  refuseWith<YcReadOnlyException>(
      formatText(use == Use::reading ? notInThisMode : kTextOf<YcReadOnlyException>, {label}));
}

// Refuses only when three things meet: the record stands behind a YcNode, one of the two modifying
// events is being raised, and the parameter is on. The exception carries the operation's number, 1
// for deleting or 4 for writing.
void RecordBinding::checkEventsSecurity(Operation operation) const {
  const bool isAskedAbout = control().isRaising<YcDataRecordModifyingEventArgs>() ||
                            control().isRaising<YcNodeModifyingEventArgs>();
  if (isNode && isAskedAbout && control().getFlag(ParameterFlag::eventsSecurityCheck)) {
    refuse<YcEventSecurityCheckException>({toText(static_cast<int>(operation))});
  }
}

void RecordBinding::checkFieldIndex(int index) const {
  if (!object().getDataTable().getDataTableFieldByID(index)) {
    refuse<YcIndexOutOfRangeException>({toText(index)});
  }
}

// Reading

std::unique_ptr<RyNode> RecordBinding::copyWithPendingFields() const {
  // The record itself stays as it is; the fields are written in the order of their indexes, as the
  // map keeps them.
  std::unique_ptr<RyNode> copy = object().makeLooseCopy();
  for (const auto& [index, value] : pending_) write(*copy, index, value);
  return copy;
}

Text RecordBinding::getID() const {
  // The stored ID holds only for an entered record without changes. Otherwise the ID is worked out
  // from the present values, since a changed key field gives another one.
  if (pending_.empty() && object().isEntered() && !writesThrough()) return object().getIDString();
  const auto [id, error] = object().getDataRecordCollection().examineID(*copyWithPendingFields());
  // An ID that another record has already is still returned; other errors are reported.
  if (error != DataError::none && error != DataError::keyNotUnique) {
    project().getInterface().setLastError(error);
    control().handleLastError();
  }
  return id;
}

app::FieldValue RecordBinding::getDataField(int index) const {
  checkFieldIndex(index);
  const RyInterface& values = project().getInterface();
  // Other pending fields don't matter here. A pending value is read back through a copy, so it
  // comes out converted as the record would give it.
  if (!pending_.contains(index))
    return values.copyDataContainerToOCXData(tableIndex(), object(), index);
  return values.copyDataContainerToOCXData(tableIndex(), *copyWithPendingFields(), index);
}

app::FieldValues RecordBinding::getAllData() const {
  const RyInterface& values = project().getInterface();
  if (pending_.empty()) return values.copyDataContainerToOCXData(tableIndex(), object());
  return values.copyDataContainerToOCXData(tableIndex(), *copyWithPendingFields());
}

// Writing

void RecordBinding::write(RyNode& target, int index, const app::FieldValue& value) const {
  project().getInterface().copyOCXDataToDataContainer(tableIndex(), target, index, value);
  // The interface keeps the error of the conversion, so it has to be fetched right after each
  // copy.
  control().handleLastError();
}

bool RecordBinding::setDataField(int index, const app::FieldValue& value) {
  checkEventsSecurity(Operation::writing);
  checkNotReadOnly(u"KlAutoDataRecordBase.setDataField", Use::writing);
  checkFieldIndex(index);
  if (!mayDataFieldBeModified(chart(), object(), index)) return false;
  // Values may still wait from before direct writing was turned on; they go first, so that the
  // older ones don't overwrite this one later.
  if (isDirect() && !pending_.empty()) updateObject();

  // The event is still under way, so nothing is committed here; the index is only noted as
  // written.
  if (writesThrough()) {
    write(object(), index, value);
    project().records().noteWritten(index);
    return true;
  }
  if (isDirect() && !isIdentifying(index)) {
    // New tasks find their places by the former one.
    const RyLogicNode* const node = object().getLogicNode();
    if (node && tellsPlace(chart().getGroupHandler(), *node, index)) control().endLoading();
    const std::unique_ptr<RyNode> values = object().makeLooseCopy();
    write(*values, index, value);
    const bool done =
        RecordWriter(chart()).storeDirectly(object(), *values, WrittenFields::only({index}));
    if (!done) control().handleLastError();
    return true;
  }
  // A throwaway record takes the value first, so that one that can't be converted is reported now
  // and not at `updateObject`.
  RyNode trial(object().getDataRecordCollection());
  write(trial, index, value);
  pending_[index] = value;
  // With direct writing an identifying field is committed at once; otherwise the value waits, and
  // a second one for the same field replaces it.
  return !isDirect() || updateObject();
}

void RecordBinding::setAllData(const app::FieldValues& values) {
  checkEventsSecurity(Operation::writing);
  checkNotReadOnly(u"KlAutoDataRecordBase.AllData", Use::writing);
  const std::unique_ptr<RyNode> copy = writesThrough() ? nullptr : object().makeLooseCopy();
  project().getInterface().copyOCXDataToDataContainer(tableIndex(), copy ? *copy : object(),
                                                      values);
  control().handleLastError();
  // The new values replace the whole record, so older single changes must not be laid over them by
  // a later update.
  pending_.clear();
  if (copy) commit(copy.get(), WrittenFields::all());
}

// Null for `newValues` means that the record already holds what is to be committed.
bool RecordBinding::commit(RyNode* newValues, const WrittenFields& written) {
  control().endLoading();
  const bool done = RecordWriter(chart()).updateObjectAtLast(
      object(), newValues, RecordWriter::By::application, written);
  if (!done) control().handleLastError();
  return done;
}

bool RecordBinding::updateObject() {
  checkNotReadOnly(u"KlAutoDataRecordBase::updateObject", Use::writing);
  if (pending_.empty()) {
    // Values written directly are in the record already, but the chart may not have followed yet.
    // With neither of these there is nothing to do, and the result is false.
    const bool hasWritten = isDirect() || object().isAheadOfChart();  // the mode may have ended
    return hasWritten && !writesThrough() && commit(nullptr, WrittenFields::all());
  }

  control().endLoading();  // that may write other fields, which the copy must not set back
  const std::unique_ptr<RyNode> copy = copyWithPendingFields();
  std::vector<int> written;
  // Emptied before the commit, so a failed one doesn't leave the fields waiting. Pending fields 2
  // and 5 give the list {2, 5}, and only these are taken from the copy.
  for (const auto& [index, value] : std::exchange(pending_, {})) written.push_back(index);
  return commit(copy.get(), WrittenFields::only(std::move(written)));
}

bool RecordBinding::deleteObject() {
  checkEventsSecurity(Operation::deleting);
  checkNotReadOnly(u"KlAutoDataRecordBase::deleteObject", Use::writing);
  // There is nothing to delete yet; `isDropped` tells whoever is creating the record.
  if (role == Role::beingCreated) {
    dropped_ = true;
    return false;
  }
  return RecordWriter(chart()).deleteObjectAtLast(object());
}

}  // namespace gantt::detail
