/*
 * Forwards the public record handles to the bindings behind them and converts texts and values
 * between their public and internal forms on the way. The methods run a lambda through `call`, so
 * state such as the fields waiting for `Update` sits in the binding, not in the handle.
 * RecordBinding serves a single record. TableRecords serves the records of a table: it looks them
 * up in the table's collection and leaves inserting, refreshing and deleting to a RecordWriter.
 * Records found or made go out as handles, empty where there is no record.
 */
#include "gantt/record.h"

#include "app/data/data_table_handler.h"
#include "app/data/record_collection.h"
#include "app/data/relationships.h"
#include "app/model/document/project.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/record_writer.h"
#include "control/data/collections.h"
#include "control/data/record_binding.h"

namespace gantt {

using namespace detail;

std::string RecordHandle::ID() const {
  return toUtf8(call(*this, [](RecordBinding& record) { return record.getID(); }));
}

FieldValue RecordHandle::DataField(int index) const {
  return toPublicValue(
      call(*this, [&](RecordBinding& record) { return record.getDataField(index); }));
}

// True may only mean that the value was accepted and waits in the binding: without direct writing,
// and outside the events that let a record be changed, it reaches the record with `Update`.
bool RecordHandle::SetDataField(int index, const FieldValue& value) const {
  return call(*this,
              [&](RecordBinding& record) { return record.setDataField(index, toAppValue(value)); });
}

FieldValues RecordHandle::AllData() const {
  return toPublicValues(call(*this, [](RecordBinding& record) { return record.getAllData(); }));
}

// Needs no `Update`: the binding commits the values at once, or writes them into the record itself
// during an event.
void RecordHandle::SetAllData(const FieldValues& values) const {
  call(*this, [&](RecordBinding& record) { record.setAllData(toAppValues(values)); });
}

// False also when there was nothing to write.
bool RecordHandle::Update() const {
  return call(*this, [](RecordBinding& record) { return record.updateObject(); });
}

// False also for a record that is still being created, which is only marked as dropped.
bool RecordHandle::Delete() const {
  return call(*this, [](RecordBinding& record) { return record.deleteObject(); });
}

// The index is checked before the relationships are asked, so an unknown field is refused, while a
// field without a related record gives an empty handle.
YcDataRecord RecordHandle::RelatedDataRecord(int index) const {
  return call(*this, [&](RecordBinding& binding) {
    binding.checkFieldIndex(index);
    const RyNode& record = binding.object();
    const Relationships& relationships = binding.project().getDataTableHandler().relationships();
    return recordHandle<YcDataRecord>(binding.control(), relationships.getRelatedDataRecord(
                                                             record.getDataTable(), record, index));
  });
}

std::string YcDataRecord::DataTableName() const {
  return toUtf8(
      call(*this, [](RecordBinding& record) { return record.object().getDataTable().getName(); }));
}

// The records of a table

namespace {

class TableRecords final : public BindingTo<RyDataRecordCollection>, public Walkable {
 public:
  using BindingTo::BindingTo;

  std::shared_ptr<Walk> beginWalk() override {
    return walkOver(control(), object().snapshot(), bindRecord<YcDataRecord>);
  }

  // Loading has to begin before the record is inserted; where it can't, nothing is written.
  YcDataRecord add(const FieldValues& values) {
    if (!project().beginLoading()) control().fail();
    RyNode* const record = writer().insertRecord(object(), toAppValues(values), kNeeds);
    if (!record) control().handleLastError();
    return recordHandle<YcDataRecord>(control(), record);
  }

  YcDataRecord update(const FieldValues& values) {
    // The writer tells success apart from the record, and the record is handed out only on
    // success.
    const auto [done, record] = writer().refreshRecord(object(), toAppValues(values), kNeeds);
    if (!done) control().handleLastError();
    return recordHandle<YcDataRecord>(control(), done ? record : nullptr);
  }

  bool remove(const FieldValues& values) {
    RyNode* const record = writer().findRecord(object(), toAppValues(values));
    // Asked before the result is tested, so that values that can't be looked up are reported as an
    // error, and a record that simply isn't there gives false.
    control().handleLastError();
    return record && writer().deleteObjectAtLast(*record);
  }

 private:
  static constexpr auto kNeeds = RecordWriter::Needs::record;

  RecordWriter writer() { return RecordWriter(chart()); }
};

}  // namespace

YcDataRecordCollection detail::recordsOfTable(ActXBaseControl& control, RyDataTable& table) {
  RyDataRecordCollection* const records = table.getDataRecordCollection();
  return handleFor<YcDataRecordCollection>(
      records ? std::make_shared<TableRecords>(control, *records) : nullptr);
}

GANTT_WALK(YcDataRecordCollection, TableRecords, YcDataRecord, DataRecord)

int YcDataRecordCollection::Count() const {
  return call(*this, [](TableRecords& records) { return records.object().getDataRecordCount(); });
}

YcDataRecord YcDataRecordCollection::DataRecordByID(const std::string& id) const {
  return call(*this, [&](TableRecords& records) {
    auto* const record = records.object().getDataRecordByIDString(fromUtf8(id));
    return lookedUp(id, recordHandle<YcDataRecord>(records.control(), record));
  });
}

// Goes by the text of the number: 7 is looked up as "7".
YcDataRecord YcDataRecordCollection::DataRecordByID(int id) const {
  return DataRecordByID(std::to_string(id));
}

YcDataRecord YcDataRecordCollection::Add(const FieldValues& values) const {
  return call(*this, [&](TableRecords& records) { return records.add(values); });
}

YcDataRecord YcDataRecordCollection::Update(const FieldValues& values) const {
  return call(*this, [&](TableRecords& records) { return records.update(values); });
}

bool YcDataRecordCollection::Remove(const FieldValues& values) const {
  return call(*this, [&](TableRecords& records) { return records.remove(values); });
}

int YcDataRecordCollection::GetNewUniqueID() const {
  return call(*this,
              [](TableRecords& records) { return records.object().getNewUniqueIDAsNumber(); });
}

}  // namespace gantt
