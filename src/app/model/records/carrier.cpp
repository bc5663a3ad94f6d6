/*
 * Fills a carrier with one record per data table, blank or copied from a source, and hooks each
 * into the engine's base class by its data-container index. Records made here belong to
 * ownRecords_ while the base refers to them by pointer, so both change together in
 * provideOwnRecord and dropRecord. Written entries are passed on to the relationships, which
 * follow them to other records.
 */
#include "app/model/records/carrier.h"

#include "app/data/data_table_handler.h"
#include "app/data/relationships.h"
#include "app/model/document/project.h"

namespace app {

RyDCCarrier::RyDCCarrier(RyMultiProject& project) : GfDCCarrier(project), project_(project) {}

RyDCCarrier::RyDCCarrier(RyMultiProject& project, int dataContainerIndex) : RyDCCarrier(project) {
  setContextYcDCIndex(dataContainerIndex);
  provideOwnRecord(dataContainerIndex);
}

RyDCCarrier::RyDCCarrier(RyMultiProject& project, const GfDCUser& source) : RyDCCarrier(project) {
  copyFrom(source);
}

RyDCCarrier::RyDCCarrier(RyMultiProject& project, const GfDCUser& source, RyNode& record)
    : RyDCCarrier(project) {
  setContextYcDCIndex(source.getContextYcDCIndex());
  // The caller's record is only hooked in, not put into ownRecords_, so the carrier doesn't delete
  // it.
  setDataContainer(&record, getContextYcDCIndex());
  project.getDataTableHandler().relationships().reconnect(*this);
}

RyDCCarrier::~RyDCCarrier() = default;

// Null when there is no such table.
RyNode* RyDCCarrier::provideOwnRecord(int dataContainerIndex) {
  const RyDataTable* const table =
      project_.getDataTableHandler().getDataTableByYcDCIndex(dataContainerIndex);
  if (!table || !table->getDataRecordCollection()) return nullptr;
  // The list grows as far as needed: index 5 on an empty list makes six slots, five of them null.
  if (dataContainerIndex >= std::ssize(ownRecords_)) ownRecords_.resize(dataContainerIndex + 1);
  std::unique_ptr<RyNode>& record = ownRecords_[dataContainerIndex];
  // A record made earlier is used again, so pointers to it survive another copyFrom.
  if (!record) record = std::make_unique<RyNode>(*table->getDataRecordCollection());
  setDataContainer(record.get(), dataContainerIndex);
  return record.get();
}

void RyDCCarrier::dropRecord(int dataContainerIndex) {
  // Unhooked before it is deleted, or the base would be left with a dangling pointer.
  setDataContainer(nullptr, dataContainerIndex);
  if (dataContainerIndex < std::ssize(ownRecords_)) ownRecords_[dataContainerIndex].reset();
}

int RyDCCarrier::copyFrom(const GfDCUser& source) {
  if (&source == this) return 0;
  setContextYcDCIndex(kNoContext);
  setContextYcDCIndex(source.getContextYcDCIndex());
  setSecondYcDCIndex(source.getSecondYcDCIndex());

  int copied = 0;
  // Runs over all contexts, not just those the source fills, so that records left from an earlier
  // copy are dropped.
  for (int index = 0, last = project_.getClient()->getHighestContext(); index <= last; ++index) {
    const GfDataContainer* const original = source.getDataContainer(index);
    if (RyNode* const record = original ? provideOwnRecord(index) : nullptr) {
      record->copyValuesFrom(*original);
      ++copied;
    } else {
      dropRecord(index);
    }
  }
  return copied;
}

void RyDCCarrier::entryWritten(int32_t entry) {
  project_.getDataTableHandler().relationships().followEntry(*this, entry);
}

}  // namespace app
