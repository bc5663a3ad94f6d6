/*
 * Makes the engine's node or link for a record on first demand, and finds the first and second
 * record of such an object again. A new object is handed to its record, gets its data containers,
 * and is then connected to related records if asked. The second record starts as the blank one of
 * the pseudo table; provideSecondRecord puts an own one in its place before anything is written
 * into it.
 */
#include "app/model/records/chart_objects.h"

#include <utility>

#include "app/data/data_table_handler.h"
#include "app/data/relationships.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/emphasis.h"
#include "app/model/document/project.h"
#include "app/model/links/link.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/parameters.h"
#include "app/settings/project_data.h"
#include "foundation/core/kind_cast.h"

namespace app {
namespace {

RyNode* recordInContext(const GfDCUser& object, int context) {
  if (context == GfDCUser::kNoContext) return nullptr;
  // Null as well when the container at that index is something other than a RyNode.
  return dynamic_cast<RyNode*>(object.getDataContainer(context));
}

// A new node of the engine can be interrupted, and counts in days: it need not be told that. An
// activity gets the rest when it comes into the chart, see NodePlacement::adoptNode.
RyNode::ChartObject makeNode(RyMultiProject& project, RyNode& record, RyNode& second,
                             DRObjectType kind, NodeKind nodeKind) {
  std::unique_ptr<GfNode> node;
  RyLogicNode* logicNode = nullptr;
  if (nodeKind == NodeKind::cluster) {
    node = std::make_unique<GfClusterNode>(project);
    node->setContextYcDCIndex(record.getYcDCIndex());
    node->setSecondYcDCIndex(second.getYcDCIndex());
  } else {
    // The plain pointer is kept beside the owning one, so that the record gets the node by its own
    // type too. For a cluster it stays null, and later code tells the two apart by that.
    node.reset(logicNode = new RyLogicNode(
                   project, record, second,
                   kind == DRObjectType::node ? NodeKind::inNet : NodeKind::standard));
    if (!project.getLayoutAttributesData().getNodeCalendarInterruptionFlag())
      node->set(NodeAttr::interruptible, false);
    if (RyBarChart* const chart = project.getRyBarChart()) chart->emphasis().noteNewNode();
  }
  const TimeUnit unit = project.getProjectData().getTimeUnit();
  if (unit != TimeUnit::day) node->set(NodeAttr::timeUnit, unit);
  if (kind != DRObjectType::node) node->set(NodeAttr::bandMarking, BandMarking::row);
  return {std::move(node), logicNode, nullptr};
}

RyNode::ChartObject makeLink(RyMultiProject& project, RyNode& record, const RyNode* second) {
  const int secondIndex = second ? second->getYcDCIndex() : GfDCUser::kNoContext;
  auto link = std::make_unique<RyLink>(project, record, secondIndex);
  // Taken before the return, because the move in the first member of the result leaves the owning
  // pointer empty.
  RyLink* const asLink = link.get();
  return {std::move(link), nullptr, asLink};
}

}  // namespace

RyNode* recordOf(const GfDCUser& object) {
  using foundation::kindCast;
  if (const auto* const node = kindCast<const RyLogicNode>(&object)) return node->getRecord();
  if (const auto* const link = kindCast<const RyLink>(&object)) return link->getRecord();
  // Carriers and cluster nodes end up here and are read by their context index.
  return recordInContext(object, object.getContextYcDCIndex());
}

RyNode* secondRecordOf(const GfDCUser& object) {
  if (const auto* const node = dynamic_cast<const RyLogicNode*>(&object)) {
    // A logic node may still share the blank record. It gets its own first, or a value written
    // through the result would show up at other nodes.
    provideSecondRecord(*node->getRecord());
    return node->getSecondRecord();
  }
  return recordInContext(object, object.getSecondYcDCIndex());
}

GfDCUser& provideGfDCUser(RyMultiProject& project, RyNode& record, DRObjectType kind,
                          Connect connect, NodeKind nodeKind) {
  // An object that exists is returned as it is, with one more user; kind, connect and nodeKind
  // then have no effect.
  if (GfDCUser* const present = record.retainGfDCUser()) return *present;

  const RyParameterData& parameters = project.getParameterData();
  RyNode* second = nullptr;
  // Nodes of each kind get a second record, so it can be dereferenced for makeNode below. A link
  // has one only if its direction is calculated.
  if (kind != DRObjectType::link || parameters.getFlag(ParameterFlag::calculateLinkDirection)) {
    const RyDataTable& pseudo = *project.getDataTableHandler().getPseudoDataTable();
    second = &pseudo.getDataRecordCollection()->getBlankRecord();
  }
  record.setChartObject(kind, kind == DRObjectType::link
                                  ? makeLink(project, record, second)
                                  : makeNode(project, record, *second, kind, nodeKind));
  GfDCUser& object = *record.getGfDCUser();
  if (second) {
    object.setDataContainers({{second->getYcDCIndex(), second}, {record.getYcDCIndex(), &record}});
  } else {
    object.setDataContainer(&record, record.getYcDCIndex());
  }
  // A logic node can wait for its own second record until secondRecordOf asks for it; links and
  // clusters get theirs now.
  if (!record.getLogicNode()) provideSecondRecord(record);

  if (connect == Connect::now && parameters.getFlag(ParameterFlag::extendedDataTables)) {
    project.getDataTableHandler().relationships().connectDataRecordsByResolvingRelationships(
        object, record.getYcDCIndex(), {.reset = false});
  }
  return object;
}

void provideSecondRecord(RyNode& record) {
  GfDCUser* const object = record.getGfDCUser();
  // A repeated call changes nothing, so callers needn't check first.
  if (!object || record.hasSecondRecord()) return;
  const int index = object->getSecondYcDCIndex();
  const RyNode* const blank = recordInContext(*object, index);
  if (!blank) return;
  // The new record joins the collection of the blank one, and so has the same fields.
  RyNode& second = record.makeSecondRecord(blank->getDataRecordCollection());
  if (RyLogicNode* const node = record.getLogicNode()) {
    // A logic node keeps its second record itself and has to be told through its setter; for other
    // objects the data container is exchanged.
    node->setSecondRecord(second);
  } else {
    object->setDataContainer(&second, index);
  }
}

}  // namespace app
