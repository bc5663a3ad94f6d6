/*
 * Implements a single record: copying its values, remembering what the chart still shows, and
 * owning the chart object that displays it. Writes to a record with a chart object are passed on
 * to the relationships of its table, so that connections follow the data. writeAhead and
 * takeShownValues form a pair around values the chart hasn't taken yet. The chart object lives by
 * a count of uses that setChartObject starts and releaseGfDCUser ends.
 */
#include "app/data/record.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "app/data/data_table.h"
#include "app/data/record_collection.h"
#include "app/data/relationships.h"
#include "wrapper/nodes.h"
#include "wrapper/project.h"

namespace app {

void copyEntry(const GfEntries& source, GfEntries& target, int entry, DataFieldType type) {
  const Text text = source.readEntry(entry).value_or(Text());
  if (type == DataFieldType::dateTime) {
    // Zero seconds count as no date, so such an entry is copied as its text, as is a number that
    // can't be read.
    if (const uint32_t date = source.readSecondsEntry(entry).value_or(0)) {
      target.writeSecondsEntry(entry, date);
      return;
    }
  } else if (type == DataFieldType::floatingPoint && !text.empty()) {
    if (const std::optional<double> number = source.readDoubleEntry(entry)) {
      target.writeDoubleEntry(entry, *number);
      return;
    }
  }
  target.writeEntry(entry, text);
}

// Holds a whole record and is therefore defined only here, where that class is complete.
struct RyNode::WrittenAhead {
  std::vector<const RyDataTableField*> fields;
  RyNode before;  // has their former values
};

RyNode::RyNode(RyDataRecordCollection& collection, Values values)
    : GfSetDataContainer(collection.getGfProject()), collection_(&collection) {
  if (values == Values::toCome) return;
  const RyDataTable& table = collection.getDataTable();
  if (const auto* const last = table.getDataTableField(table.getDataTableFieldCount() - 1)) {
    writeEntry(last->getId(), TextView());
  }
}

// Ends the chart object while the record still has its members, because the object may look for
// it.
RyNode::~RyNode() { deleteChartObject(); }

RyDataTable& RyNode::getDataTable() const { return collection_->getDataTable(); }

int RyNode::getYcDCIndex() const { return getDataTable().getYcDCIndex(); }

Text RyNode::getText(int field) const { return readEntry(fieldOfEntry(field)).value_or(Text()); }

void RyNode::copyValuesFrom(const GfDataContainer& source) {
  if (getClient()) GfSystem(*getClient()).copyObjectAttr(source, *this);
  if (!getGfDCUser()) return;
  // Several keys may have changed at once, so the connections are made anew instead of following
  // one entry as entryWritten does.
  if (Relationships* const relationships = getDataTable().getRelationships())
    relationships->reconnect(*getGfDCUser());
}

void RyNode::entryWritten(int32_t field) {
  if (!getGfDCUser()) return;
  if (Relationships* const relationships = getDataTable().getRelationships())
    relationships->followEntry(*getGfDCUser(), encryptYcDCEntry(field, getYcDCIndex()));
}

std::unique_ptr<RyNode> RyNode::makeLooseCopy() const {
  auto copy = std::make_unique<RyNode>(*collection_);
  copy->copyValuesFrom(*this);
  // The ID isn't among the values, so it needs copying by itself. The copy stays loose and has no
  // chart object.
  copy->id_ = id_;
  return copy;
}

void RyNode::writeAhead(const RyNode& values) {
  if (!writtenAhead_) writtenAhead_.reset(new WrittenAhead{{}, RyNode(*collection_)});
  auto& [fields, before] = *writtenAhead_;
  for (int position = 0; position < getDataTable().getDataTableFieldCount(); ++position) {
    const RyDataTableField* const field = getDataTable().getDataTableField(position);
    // A field noted earlier keeps its first former value. If 5 becomes 6 and then 7 before the
    // chart catches up, 5 is what it shows.
    if (isEntryEqual(&values, field->getId()) || std::ranges::count(fields, field)) continue;
    fields.push_back(field);
    copyEntry(*this, before, field->getId(), field->getType());
  }
  // Must follow the loop, which still reads the old values.
  copyValuesFrom(values);
}

// The chart may have written others meanwhile.
std::unique_ptr<RyNode> RyNode::takeShownValues() {
  const std::unique_ptr<WrittenAhead> ahead = std::exchange(writtenAhead_, nullptr);
  if (!ahead) return nullptr;
  std::unique_ptr<RyNode> shown = makeLooseCopy();
  for (const RyDataTableField* const field : ahead->fields)
    copyEntry(ahead->before, *shown, field->getId(), field->getType());
  return shown;
}

bool RyNode::ensureInCollection() { return collection_->insertIntoIDMap(*this); }

void RyNode::setChartObject(DRObjectType kind, ChartObject object) {
  chartObject_ = std::move(object);
  // Counts the first user, so one further retainGfDCUser means that two releases are needed.
  chartObjectUses_ = 1;
  kind_ = kind;
}

GfDCUser* RyNode::retainGfDCUser() {
  if (getGfDCUser()) ++chartObjectUses_;
  return getGfDCUser();
}

void RyNode::releaseGfDCUser() {
  if (getGfDCUser() && --chartObjectUses_ <= 0) deleteChartObject();
}

// The object can still find its records while it ends, but they no longer lead to it.
void RyNode::deleteChartObject() {
  if (kind_ == DRObjectType::groupNode) {
    if (Relationships* const relationships = getDataTable().getRelationships())
      relationships->forgetRecord(*this);
  }
  kind_ = DRObjectType::record;
  chartObjectUses_ = 0;
  // Empties the members before the object is destroyed at the end of the statement. Plain
  // assignment would destroy it while the node and link pointers still led to it.
  std::exchange(chartObject_, {});
  secondRecord_.reset();
}

GfNode* RyNode::getGfNode() const { return dynamic_cast<GfNode*>(getGfDCUser()); }

RyNode& RyNode::makeSecondRecord(RyDataRecordCollection& collection) {
  // Ends an earlier second record, and with it any reference to that.
  secondRecord_ = std::make_unique<RyNode>(collection);
  return *secondRecord_;
}

}  // namespace app
