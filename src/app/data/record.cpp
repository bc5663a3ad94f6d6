#include "app/data/record.h"

#include <utility>

#include "app/data/data_table.h"
#include "app/data/record_collection.h"
#include "app/data/relationships.h"
#include "wrapper/nodes.h"
#include "wrapper/project.h"

namespace app {

RyNode::RyNode(RyDataRecordCollection& collection, Values values)
    : GfSetDataContainer(collection.getGfProject()), collection_(&collection) {
  if (values == Values::toCome) return;
  const RyDataTable& table = collection.getDataTable();
  if (const auto* const last = table.getDataTableField(table.getDataTableFieldCount() - 1)) {
    writeEntry(last->getId(), TextView());
  }
}

RyNode::~RyNode() { deleteChartObject(); }

RyDataTable& RyNode::getDataTable() const { return collection_->getDataTable(); }

int RyNode::getYcDCIndex() const { return getDataTable().getYcDCIndex(); }

Text RyNode::getText(int field) const { return readEntry(fieldOfEntry(field)).value_or(Text()); }

void RyNode::copyValuesFrom(const GfDataContainer& source) {
  if (getClient()) GfSystem(*getClient()).copyObjectAttr(source, *this);
  if (!getGfDCUser()) return;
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
  copy->id_ = id_;
  return copy;
}

void RyNode::writeAhead(const RyNode& values) {
  if (!shownValues_) shownValues_ = makeLooseCopy();
  copyValuesFrom(values);
}

bool RyNode::ensureInCollection() { return collection_->insertIntoIDMap(*this); }

void RyNode::setChartObject(DRObjectType kind, ChartObject object) {
  chartObject_ = std::move(object);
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
  kind_ = DRObjectType::record;
  chartObjectUses_ = 0;
  std::exchange(chartObject_, {});
  secondRecord_.reset();
}

GfNode* RyNode::getGfNode() const { return dynamic_cast<GfNode*>(getGfDCUser()); }

RyNode& RyNode::makeSecondRecord(RyDataRecordCollection& collection) {
  secondRecord_ = std::make_unique<RyNode>(collection);
  return *secondRecord_;
}

}  // namespace app
