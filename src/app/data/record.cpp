#include "app/data/record.h"

#include <utility>

#include "app/appearance/appearance.h"
#include "app/data/data_table_handler.h"
#include "app/data/relationships.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/document/project.h"
#include "app/model/links/link.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/parameters.h"
#include "app/settings/project_data.h"

namespace app {
namespace {

RyNode* recordInContext(const GfDCUser& object, int context) {
  if (context == GfDCUser::kNoContext) return nullptr;
  return dynamic_cast<RyNode*>(object.getDataContainer(context));
}

std::unique_ptr<GfNode> makeNodeObject(RyMultiProject& project, RyNode& record, RyNode& second,
                                       DRObjectType kind, NodeKind nodeKind) {
  std::unique_ptr<GfNode> node;
  if (nodeKind == NodeKind::cluster) {
    node = std::make_unique<GfClusterNode>(project);
    node->setContextYcDCIndex(record.getYcDCIndex());
    node->setSecondYcDCIndex(second.getYcDCIndex());
  } else {
    node = std::make_unique<RyLogicNode>(project, record, second);
    if (kind == DRObjectType::node) node->set(NodeAttr::addToStructure, nullptr);
    node->set(NodeAttr::interruptible,
              project.getLayoutAttributesData().getNodeCalendarInterruptionFlag());
  }
  node->set(NodeAttr::timeUnit, project.getProjectData().getTimeUnit());
  node->set(NodeAttr::bandMarking, BandMarking::row);
  return node;
}

}  // namespace

// It has all entries from the start, so that records compare by all their fields.
RyNode::RyNode(RyDataRecordCollection& collection)
    : GfSetDataContainer(collection.getGfProject()), collection_(&collection) {
  const RyDataTable& table = collection.getDataTable();
  if (const auto* const last = table.getDataTableField(table.getDataTableFieldCount() - 1)) {
    writeEntry(last->getId(), TextView());
  }
}

RyNode::~RyNode() {
  deleteChartObject();
  for (const RyTablePosition table : kTablePositions) setAppearance(table, nullptr);
}

RyNode* RyNode::of(const GfDCUser& object) {
  if (const auto* const node = dynamic_cast<const RyLogicNode*>(&object)) return node->getRecord();
  if (const auto* const link = dynamic_cast<const RyLink*>(&object)) return link->getRecord();
  return recordInContext(object, object.getContextYcDCIndex());
}

RyNode* RyNode::secondOf(const GfDCUser& object) {
  if (const auto* const node = dynamic_cast<const RyLogicNode*>(&object)) {
    node->getRecord()->provideSecondRecord();
  }
  return recordInContext(object, object.getSecondYcDCIndex());
}

RyDataTable& RyNode::getDataTable() const { return collection_->getDataTable(); }

int RyNode::getYcDCIndex() const { return getDataTable().getYcDCIndex(); }

Text RyNode::getText(int field) const { return readEntry(fieldOfEntry(field)).value_or(Text()); }

void RyNode::copyValuesFrom(const GfDataContainer& source) {
  if (getClient()) GfSystem(*getClient()).copyObjectAttr(source, *this);
}

std::unique_ptr<RyNode> RyNode::makeLooseCopy() const {
  auto copy = std::make_unique<RyNode>(*collection_);
  copy->copyValuesFrom(*this);
  copy->id_ = id_;
  return copy;
}

bool RyNode::ensureInCollection() { return collection_->insertIntoIDMap(*this); }

GfDCUser& RyNode::provideGfDCUser(RyMultiProject& project, DRObjectType kind, Connect connect,
                                  NodeKind nodeKind) {
  ++chartObjectUses_;
  if (chartObject_) return *chartObject_;

  const RyParameterData& parameters = project.getParameterData();
  RyNode* second = nullptr;
  if (kind != DRObjectType::link || parameters.getFlag(ParameterFlag::calculateLinkDirection)) {
    const RyDataTable& pseudo = *project.getDataTableHandler().getPseudoDataTable();
    second = &pseudo.getDataRecordCollection()->getBlankRecord();
  }
  const int secondIndex = second ? second->getYcDCIndex() : GfDCUser::kNoContext;
  if (kind == DRObjectType::link) {
    chartObject_ = std::make_unique<RyLink>(project, *this, secondIndex);
  } else {
    chartObject_ = makeNodeObject(project, *this, *second, kind, nodeKind);
  }
  kind_ = kind;
  chartObject_->setDataContainer(this, getYcDCIndex());
  if (second) chartObject_->setDataContainer(second, secondIndex);
  if (!getLogicNode()) provideSecondRecord();

  if (connect == Connect::now && parameters.getFlag(ParameterFlag::extendedDataTables)) {
    project.getDataTableHandler().relationships().connectDataRecordsByResolvingRelationships(
        *chartObject_, getYcDCIndex(), {.reset = false});
  }
  return *chartObject_;
}

void RyNode::provideSecondRecord() {
  if (secondRecord_ || !chartObject_) return;
  const int index = chartObject_->getSecondYcDCIndex();
  const RyNode* const blank = recordInContext(*chartObject_, index);
  if (!blank) return;
  secondRecord_ = std::make_unique<RyNode>(blank->getDataRecordCollection());
  if (RyLogicNode* const node = getLogicNode()) {
    node->setSecondRecord(*secondRecord_);
  } else {
    chartObject_->setDataContainer(secondRecord_.get(), index);
  }
}

void RyNode::releaseGfDCUser() {
  if (chartObject_ && --chartObjectUses_ <= 0) deleteChartObject();
}

// The object can still find its records while it ends, but they no longer lead to it.
void RyNode::deleteChartObject() {
  kind_ = DRObjectType::record;
  chartObjectUses_ = 0;
  chartObject_.reset();
  secondRecord_.reset();
}

GfNode* RyNode::getGfNode() const { return dynamic_cast<GfNode*>(chartObject_.get()); }

RyLogicNode* RyNode::getLogicNode() const { return dynamic_cast<RyLogicNode*>(chartObject_.get()); }

RyLink* RyNode::getLink() const { return dynamic_cast<RyLink*>(chartObject_.get()); }

RyAppearance* RyNode::getAppearance(RyTablePosition table) const {
  return appearances_.at(static_cast<std::size_t>(table)).get();
}

void RyNode::setAppearance(RyTablePosition table, RyAppearance* appearance) {
  if (appearance) appearance->incrementUsage();
  if (RyAppearance* const former = getAppearance(table)) former->decrementUsage();
  appearances_.at(static_cast<std::size_t>(table)) = appearance;
}

}  // namespace app
