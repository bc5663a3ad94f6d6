// The attributes that a node has in all charts.

#include "api/objects/project/items.h"
#include "calendar/api_objects.h"
#include "engine/core/bars/bar_node.h"
#include "engine/core/project/editing.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/hierarchy.h"
#include "engine/core/project/placing.h"
#include "engine/core/project/project.h"
#include "engine/core/structure/structure.h"
#include "engine/layers/compound.h"
#include "engine/netchart/net/enclosing.h"
#include "engine/netchart/tree/tree_editing.h"
#include "engine/netchart/tree/tree_node.h"
#include "foundation/core/boxes.h"
#include "foundation/logic/tree.h"
#include "foundation/tables/handle_table.h"
#include "vocabulary/node.h"

namespace api {
namespace {

// The class decides first, then where the node lies now, and only last the kind stored in it. The
// tree is asked before the net: a node made for the net and later put into the tree as well is
// told as inTree.
NodeKind kindOfNode(const YcProjectNode& node) {
  if (is<YcClusterNode>(node)) return NodeKind::cluster;
  if (is<YcPileNode>(node)) return NodeKind::pile;
  if (is<YcBundleNode>(node)) return NodeKind::bundle;
  const YcProject* const project = node.getProject();
  if (project && project->getMainTree().graph().contains(node)) return NodeKind::inTree;
  if (project && project->getMainNet().graph().contains(node)) return NodeKind::inNet;
  return node.getKind();
}

// Work time: the node's, or given a chart its bar's

// Null for a legend node, which has none.
YcCompoundObj* barFor(YcProjectNode& node, const Call& call) {
  // Setting uses getChartNode and reading findChartNode, so that a mere question goes by what is
  // already in the chart. In both cases a missing chart node is refused, which is not the same as
  // the null for a legend node.
  if (const int result = checkChart(node, call, uint32_t(Needs::barChart))) refuse(result);
  YcStructNode* const chartNode =
      call.sets ? node.getChartNode(*call.chart) : node.findChartNode(*call.chart);
  if (!chartNode) refuse(Result::nodeNotPlaced);
  return dynamic_cast<YcCompoundObj*>(chartNode->getCompoundObject());
}

// Changes the bar and then has it shown, so a setter cannot forget the second step. For a legend
// node nothing happens, and the setters report no error.
template <class Change>
void changeBar(YcProjectNode& node, const Call& call, Change change) {
  YcCompoundObj* const bar = barFor(node, call);
  if (!bar) return;
  change(*bar);
  showChangedBar(*bar->getBarNode());
}

void setNodeTimeUnit(YcProjectNode& node, TimeUnit unit, Call& call) {
  // Without a chart the value belongs to the node itself; with one it belongs to the bar there and
  // leaves the node alone.
  if (!call.chart) return node.setTimeUnit(unit);
  changeBar(node, call, [&](YcCompoundObj& bar) { bar.setTimeUnit(unit); });
}

int32_t nodeTimeUnit(YcProjectNode& node, Call& call) {
  if (!call.chart) return static_cast<int32_t>(node.getTimeUnit());
  const YcCompoundObj* const bar = barFor(node, call);
  // A bar counts as having its own unit only if the unit differs. If node and bar both have days,
  // the answer is kAsNode; if the bar has seconds, the answer is seconds. A bar set to the same
  // unit as its node cannot be told from one that was never set.
  const bool isOwn = bar && bar->getTimeUnit() != node.getTimeUnit();
  return isOwn ? static_cast<int32_t>(bar->getTimeUnit()) : kAsNode;
}

int setNodeCalendar(YcProjectNode& node, Call& call) {
  // kAsNode must be caught before the value is looked up as a handle. For the node itself it
  // changes nothing and succeeds; for a bar it is out of range.
  if (call.value == kAsNode) return call.chart ? Result::outOfRange : Result::ok;
  auto* const given = findOrNull<calendar::GsCalendar>(call.system, call.value, Result::wrongClass);
  if (!call.chart) return node.setCalendar(given), Result::ok;
  changeBar(node, call, [&](YcCompoundObj& bar) { bar.setCalendar(given); });
  return Result::ok;
}

// Gives the calendar object itself, without the kAsNode that the time unit has. For a legend node
// the answer falls back to the node's calendar.
calendar::GsCalendar* nodeCalendar(YcProjectNode& node, Call& call) {
  const YcCompoundObj* const bar = call.chart ? barFor(node, call) : nullptr;
  return bar ? bar->getCalendar() : node.getCalendar();
}

void setNodeInterruptible(YcProjectNode& node, Call& call) {
  // Only 1 switches it on; all other numbers switch it off.
  const bool on = call.value == 1;
  if (!call.chart) return node.setInterruptible(on);
  changeBar(node, call, [&](YcCompoundObj& bar) { bar.interruptSwitch = on; });
}

bool isNodeInterruptible(YcProjectNode& node, Call& call) {
  const YcCompoundObj* const bar = barFor(node, call);
  return bar ? bar->interruptSwitch : node.isInterruptible();
}

// The extra value

KlObject* extraValueOf(const YcProjectNode& node) {
  // The value is kept by the project and not in the node, so a node without a project has none.
  return node.getProject() ? node.getProject()->getExtraValue(node) : nullptr;
}

// The type is stored nowhere and follows from the class of the object that holds the value. What
// is neither a number nor a text is taken as a time, so a further class would need its own test
// before the last line.
ExtraValueType extraValueTypeOf(const YcProjectNode& node) {
  const KlObject* const value = extraValueOf(node);
  if (!value) return ExtraValueType::none;
  if (is<KlInteger>(*value)) return ExtraValueType::number;
  return is<KlString>(*value) ? ExtraValueType::text : ExtraValueType::time;
}

void setExtraValueType(YcProjectNode& node, ExtraValueType type) {
  YcProject& project = projectOf(node);
  // Setting the type it already has keeps the value. A real change puts a new object in place of
  // the old one, and the old value is lost.
  if (type == extraValueTypeOf(node)) return;
  switch (type) {
    case ExtraValueType::none:
      return project.setExtraValue(node, nullptr);
    case ExtraValueType::number:
      return project.setExtraValue(node, new KlInteger);
    case ExtraValueType::text:
      return project.setExtraValue(node, new KlString);
    case ExtraValueType::time:
      return project.setExtraValue(node, new calendar::KlUniqueTime(node.getSystem()));
  }
}

// Setter and getter in one: the object that holds the value decides how the call is read. Without
// such an object there is nothing to read or write and the call is refused, so the type must be
// set through setExtraValueType first.
void accessExtraValue(YcProjectNode& node, Call& call) {
  KlObject* const value = extraValueOf(node);
  if (auto* const number = dynamic_cast<KlInteger*>(value)) {
    call.sets ? number->setValue(call.value) : call.answer(number->value());
  } else if (auto* const text = dynamic_cast<KlString*>(value)) {
    call.sets ? text->assign(call.text()) : call.answerText(*text);
  } else if (auto* const time = dynamic_cast<calendar::KlUniqueTime*>(value)) {
    // Reading gives a new handle for the stored time itself. Setting goes the other way and copies
    // only the seconds out of the time that was named, so the two objects stay apart.
    if (!call.sets) return call.answer(KlHandleTable::newHandle(time));
    time->setSeconds(find<calendar::KlUniqueTime>(call.system, call.value).getSeconds());
  } else {
    refuse(Result::unknownAttribute);
  }
}

// Structures

YcStructure& structureFor(const YcProjectNode& node, YcStructure* given) {
  // No structure given means the main net of the node's project. One from another project is
  // refused before the node is added or removed.
  const YcProject& project = projectOf(node);
  if (given && given->getProject() != &project) refuse(Result::foreignObject);
  return given ? *given : project.getMainNet();
}

void addToStructure(YcProjectNode& node, YcStructure* structure) {
  structureFor(node, structure).addNode(node);
}

void removeFromStructure(YcProjectNode& node, YcStructure* structure) {
  YcStructure& left = structureFor(node, structure);
  // The node is taken out first, so the layouts asked for and the change of parent followed below
  // already start from the structure without it.
  removeNodeFromStructure(node, left);
  if (left.isTree()) requestTreeLayouts(projectOf(node));
  followChangeOfParent(left, &node);
}

void rotatePile(YcPileNode& pile, int steps) {
  // A pile without a top node, or with one that is not a YcWBSNode, stays as it is. Otherwise the
  // member that many steps from the top becomes the new top.
  if (auto* const top = dynamic_cast<YcWBSNode*>(pile.getTopNode())) {
    top->getPileNeighbour(steps).bringToPileTop();
  }
}

// A node in the tree of its project. The template stands for the root of the one in the call.
struct InTree {
  // Members are initialised in the order of their declaration below, and tree and node both use
  // project, so project must stay the first. The struct holds references only and is meant to live
  // no longer than the call.
  InTree(const YcProjectNode& given, const Call& call)
      : project(projectFor(given, call)),
        tree(project.getTree()),
        node(given.getProject() ? given : project.getRootNode()) {}

  static const YcProject& projectFor(const YcProjectNode& node, const Call& call) {
    // A project named in the call counts only for the template. A node with a project is looked up
    // there, whatever the context says.
    const auto* const named = dynamic_cast<const YcProject*>(call.context);
    return named && !node.getProject() ? *named : projectOf(node);
  }

  KlObject* parent() const { return tree.getPreObj(&node, 0); }
  KlObject* previousSibling() const { return tree.getPrevSibling(&node); }
  KlObject* nextSibling() const { return tree.getNextSibling(&node); }
  int level() const { return levelInTree(project, node); }
  int subtreeDepth() const { return depthOfSubtree(project, node); }
  int childCount() const { return tree.getNumSuc(&node); }

  const YcProject& project;
  const KlTree& tree;
  const YcProjectNode& node;
};

// Builds the place in the tree and asks it one question, given as a pointer to a member function,
// so each question about the tree needs just one row.
template <auto question>
auto askTree(const YcProjectNode& node, Call& call) {
  return (InTree(node, call).*question)();
}

KlObject* childAt(const YcProjectNode& node, RangeIndex index, Call& call) {
  const InTree place(node, call);
  return place.tree.getSucObjAt(&place.node, index.value);
}

// Null for the template.
const KlLogicStructure* netFor(const YcProjectNode& node, const Call& call) {
  // A structure named in the call comes first, then the main net of the node's project. The
  // template without a named structure has neither.
  const YcStructure* net = dynamic_cast<const YcStructure*>(call.context);
  if (!net && node.getProject()) net = &node.getProject()->getMainNet();
  return net ? &net->getLogicStructure() : nullptr;
}

// Where netFor finds no net, the count is 0 and neighbourAt below gives null, so asking the
// template is no error.
template <auto count>
int neighbourCount(const YcProjectNode& node, Call& call) {
  const KlLogicStructure* const net = netFor(node, call);
  return net ? (net->*count)(&node) : 0;
}

template <auto at>
KlObject* neighbourAt(const YcProjectNode& node, RangeIndex index, Call& call) {
  const KlLogicStructure* const net = netFor(node, call);
  return net ? (net->*at)(&node, index.value) : nullptr;
}

// The four numbers lie in one member of the cluster, cells; the template argument picks the one
// that the row reads and sets.
template <auto number>
constexpr Attribute clusterCell(const auto& name) {
  return member<&YcClusterNode::cells, number>(name);
}

// Attributes that differ only by the prefix near, such as child and nearChild, run the same
// function here. The rows for time unit, calendar and interruption take the call along because a
// chart in it turns them from the node to its bar.
constexpr AttributeRows kNodeRows = attributes({
    gets<kindOfNode>(NodeAttr::kind),
    sets<setItemID>(NodeAttr::id),
    answers<Result::unknownAttribute>(NodeAttr::userValue),  // in the pointer form
    value<setDataContainer, dataContainerOf>(NodeAttr::dataContainer),
    value<&ProjectItem::currentDCIndex>(NodeAttr::dataContainerIndex),

    value<setNodeTimeUnit, nodeTimeUnit>(NodeAttr::timeUnit).in<TimeUnit::week, TimeUnit::second>(),
    value<setNodeCalendar, nodeCalendar>(NodeAttr::calendar),
    value<setNodeInterruptible, isNodeInterruptible>(NodeAttr::interruptible),
    value<&YcProjectNode::setBandMarking, &YcProjectNode::getBandMarking>(NodeAttr::bandMarking)
        .oneOf<BandMarking::none, BandMarking::row, BandMarking::column>()
        .elseCode(Result::unknownAttribute),

    value<&YcProjectNode::callerState>(NodeAttr::state)
        .map<NodeState::none, 0, NodeState::first, 1, NodeState::second, 2>(),
    value<setExtraValueType, extraValueTypeOf>(NodeAttr::extraValueType),
    value<accessExtraValue, accessExtraValue>(NodeAttr::extraValue),
    value(
        NodeAttr::fixedPosition,
        [](YcProjectNode& node, int position) { projectOf(node).setFixedPosition(node, position); },
        [](YcProjectNode& node) {
          // Reading answers 0 for a node without a project, since the fixed positions are kept by
          // the project.
          return node.getProject() ? node.getProject()->getFixedPosition(node) : 0;
        }),

    sets<&YcProjectNode::standFor>(NodeAttr::standsFor),
    sets<addToStructure>(NodeAttr::addToStructure),
    sets<removeFromStructure>(NodeAttr::removeFromStructure),

    gets<askTree<&InTree::parent>>(NodeAttr::parent).noneIs(Result::noParent),
    gets<askTree<&InTree::previousSibling>>(NodeAttr::previousSibling),
    gets<askTree<&InTree::nextSibling>>(NodeAttr::nextSibling),
    gets<askTree<&InTree::level>>(NodeAttr::level),
    gets<askTree<&InTree::subtreeDepth>>(NodeAttr::subtreeDepth),
    gets<askTree<&InTree::childCount>>(NodeAttr::childCount),
    gets<childAt>(NodeAttr::child),
    gets<childAt>(NodeAttr::nearChild),
    gets<&YcProjectNode::treeLevel>(NodeAttr::levelInCollection),

    gets<neighbourCount<&KlLogicStructure::getNumPre>>(NodeAttr::predecessorCount),
    gets<neighbourCount<&KlLogicStructure::getNumSuc>>(NodeAttr::successorCount),
    gets<neighbourAt<&KlLogicStructure::getPreObj>>(NodeAttr::predecessor),
    gets<neighbourAt<&KlLogicStructure::getPreObj>>(NodeAttr::nearPredecessor),
    gets<neighbourAt<&KlLogicStructure::getSucObjAt>>(NodeAttr::successor),
    gets<neighbourAt<&KlLogicStructure::getSucObjAt>>(NodeAttr::nearSuccessor),

    clusterCell<&ClusterCells::startRow>(NodeAttr::clusterStartRow),
    clusterCell<&ClusterCells::startColumn>(NodeAttr::clusterStartColumn),
    clusterCell<&ClusterCells::rowSpan>(NodeAttr::clusterRowSpan),
    clusterCell<&ClusterCells::columnSpan>(NodeAttr::clusterColumnSpan),
    value<&YcClusterNode::collapseAnchor>(NodeAttr::collapseAnchor),
    value<&YcClusterNode::collapseAnchor>(NodeAttr::oldCollapseAnchor),

    gets(NodeAttr::pileTop,
         [](YcPileNode& pile) {
           // The pile keeps its members as nodes of a chart, so the top one is translated to its
           // project node. An empty pile gives null.
           return pile.getTopNode() ? projectNodeOf(*pile.getTopNode()) : nullptr;
         }),
    gets<&YcPileNode::getMemberCount>(NodeAttr::pileMemberCount),
    value<&YcPileNode::setMaxDepth, &YcPileNode::getMaxDepth>(NodeAttr::pileMaxDepth),
    sets<rotatePile>(NodeAttr::rotatePile),
});
// The base adds the attributes that a node has in a chart, so accessNode serves both sets with one
// call.
constexpr Attributes kNode{
    .rows = kNodeRows,
    .base = &kChartNodeAttributes,
    .otherForm = Result::notAvailable,
};

// The list of what a bundle node knows at all. accessNode asks it for reading as well as for
// setting, so an attribute that is left out here cannot even be read from a bundle node.
bool isOfBundleNodes(int32_t id) {
  using Node = ChartNodeAttr;
  return isOneOf(id, Node::kind, Node::userValue, Node::dataContainer, Node::dataContainerIndex,
                 Node::format, Node::visible, Node::visibleWithoutRepaint, Node::position,
                 Node::liesInCell, Node::markType, Node::markWithLinks, Node::fieldMarkType) ||
         id == Node::markedField;
}

}  // namespace

int accessNode(YcProjectNode& node, const Call& call) {
  if (node.isA() == YcBundleNode::classId && !isOfBundleNodes(call.id))
    return Result::unknownAttribute;
  // kNothingToSet is a sign for use inside the access and becomes ok here. Callers such as
  // setOnNodes stop at the first result other than 0, and would otherwise break off their loop
  // over the nodes.
  const int result = kNode.access(node, call);
  return result == kNothingToSet ? Result::ok : result;
}

}  // namespace api
