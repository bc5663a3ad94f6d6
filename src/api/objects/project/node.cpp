/*
 * Makes, changes, deletes and moves nodes for the public API. Each public function wraps its work
 * in command or query, turns handles into objects there, and leaves the change itself to the
 * engine. Attributes end in accessNode, for each node of a collection in turn or for the default
 * node when no node is named. Deleting takes two passes, one that takes the nodes out of their
 * project and one that ends the objects. Cutting, pasting and inserting check that the nodes
 * belong to one project before they change the tree.
 */
#include <algorithm>

#include "api/objects/project/items.h"
#include "api/typed/nodes.h"
#include "engine/core/data/collections.h"
#include "engine/core/project/editing.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/hierarchy.h"
#include "engine/core/project/placing.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_system.h"
#include "engine/core/selectors/selector.h"
#include "engine/core/structure/structure.h"
#include "engine/layers/layer_definition.h"

namespace api {
namespace {

// The parent must be a project. Clusters and piles are made from their own classes and are not put
// anywhere here. A plain node enters the main tree or the main net if its kind says so; with
// another kind it is returned without a place in either.
Ref<KlObject> makeNode(YcClient& client, KlObject& parent, int32_t kindCode) {
  const YcProject& project = objectAs<YcProject>(parent);
  const NodeKind kind{kindCode};
  if (kind == NodeKind::cluster) return make<YcClusterNode>(&client.system());
  if (kind == NodeKind::pile) return make<YcPileNode>(&client.system());
  const auto node = make<YcProjectNode>(&client.system(), kind);
  if (kind == NodeKind::inTree) project.getMainTree().addNode(*node);
  if (kind == NodeKind::inNet) project.getMainNet().addNode(*node);
  return node;
}

// Runs as the created step of kNodeKind and copies the attributes of the system's default node, so
// a change to that node shows in nodes made later.
void takeAfterDefaultNode(KlObject& object) {
  YcProjectNode& node = objectAs<YcProjectNode>(object);
  YcProjectSystem::of(node.getSystem()).getDefaultNode().copyAttributesTo(node);
}

// Collects the nodes before the caller starts to change anything, so the walk over the handles is
// over by then.
std::vector<YcProjectNode*> nodesOf(KlSystem& system, std::vector<Handle> handles) {
  std::vector<YcProjectNode*> nodes;
  for (YcProjectNode& node : YcDispatcher<YcProjectNode>(system, std::move(handles))) {
    nodes.push_back(&node);
  }
  return nodes;
}

// Those that lie in the tree go to the end, from the top down.
std::vector<Handle> inTreeOrder(KlSystem& system, std::vector<Handle> handles) {
  const std::vector<YcProjectNode*> nodes = nodesOf(system, handles);
  // The first node decides for all: if it has no project, there is no tree to sort by and the
  // order stays as given.
  if (nodes.empty() || !nodes.front()->getProject()) return handles;
  for (const YcProjectNode* node : sortNodesInTreeOrder(*nodes.front()->getProject(), nodes)) {
    handles.push_back(node->getHandle());
  }
  // Keeps the last place of each handle rather than the first. Given 5, 9, 7, with 7 above 5 in
  // the tree and 9 outside it, the list is now 5, 9, 7, 7, 5. Reversed and without duplicates it
  // is 5, 7, 9, and turned back 9, 7, 5: the tree nodes stand last, from the top down.
  std::ranges::reverse(handles);
  handles = withoutDuplicates(handles);
  std::ranges::reverse(handles);
  return handles;
}

// False when somebody still holds it: then it keeps its handle.
bool endNode(YcProjectNode& node) {
  // Only stillInUse counts as not gone. Another KlError is caught too, and the node is taken as
  // gone.
  try {
    deleteFromOwner(node);
  } catch (const KlError& error) {
    return error.getErrorCode() != Result::stillInUse;
  }
  return true;
}

// First takes all nodes out of their projects, then ends the objects, then has the layouts worked
// out once for each project. The handles are copied out at the start, so the order is fixed before
// the collection or selector can change.
void deleteNodes(KlObject& object) {
  KlSystem& system = *objectAs<KlRObj>(object).getSystem();
  std::vector<Handle> handles = handlesOf<YcProjectNode>(object);
  if (is<YcUserCltn>(object)) handles = inTreeOrder(system, std::move(handles));
  const std::vector<Handle> backwards(handles.rbegin(), handles.rend());

  // From the last one on, no child moves up before it goes itself, and no list has a gap to close.
  std::vector<YcProject*> projects;
  for (YcProjectNode& node : YcDispatcher<YcProjectNode>(system, backwards)) {
    // Read before deleteNode, which may part the node from its project. The list keeps each
    // project once.
    YcProject* const project = node.getProject();
    if (project && std::ranges::count(projects, project) == 0) projects.push_back(project);
    deleteNode(node);
  }
  const auto* const selector = dynamic_cast<const YcSelector*>(&object);
  if (selector && selector->isRemovedBackwards()) handles = backwards;
  bool allGone = true;
  // The operator does not cut short, so endNode is still tried on every later node after one could
  // not be ended.
  for (YcProjectNode& node : YcDispatcher<YcProjectNode>(system, handles)) allGone &= endNode(node);

  for (const YcProject* project : projects) recalcChartLayouts(*project);
  // Comes last, so a node that is still held neither keeps the others from being deleted nor the
  // layouts from being brought up to date.
  if (!allGone) refuse(Result::stillInUse);
}

// The steps of a node's life: made by makeNode, then given the default attributes, and in the end
// removed by deleteNodes.
constexpr ObjectKind kNodeKind{
    .make = makeNode,
    .includes = standsForSome,
    .created = takeAfterDefaultNode,
    .remove = deleteNodes,
};

// The call is taken by value, so the chart and layer are filled into a copy. Handle 0 for the
// nodes means the default node. The first failure ends the loop, after the nodes before it have
// been set.
int setOnNodes(YcClient& client, Handle chart, Handle nodes, Handle layer, Call call) {
  call.chart = client.findOrNull<YcChart>(chart);
  call.context = client.findOrNull<YcLayerDef>(layer);
  if (nodes == 0) return accessNode(YcProjectSystem::of(&call.system).getDefaultNode(), call);
  for (YcProjectNode& node : YcDispatcher<YcProjectNode>(call.system, nodes)) {
    if (const int result = accessNode(node, call)) return result;
  }
  return Result::ok;
}

int setNodeAttribute(const char* function, YcClientId clientId, Handle chart, Handle nodes,
                     Handle layer, int32_t attribute, int32_t value, YcText text) {
  // A mark moves nothing.
  const bool marks = isOneOf(attribute, ChartNodeAttr::markType);
  // Setting the mark type runs as a query, all other attributes as a command.
  return (marks ? query : command)(
      blind({function, Result::cellOccupied}), clientId,
      {chart, nodes, layer, attribute, value, text}, [&](YcClient& client) {
        return setOnNodes(client, chart, nodes, layer,
                          Call::toSet(client.system(), attribute, value, text));
      });
}

// In the place of a chart a caller may name a project, or for a real node a structure.
int getNodeAttribute(const char* function, YcClientId clientId, Handle chart, Handle handle,
                     Handle layer, int32_t attribute, const Outputs& outputs) {
  return query(
      blind(function), clientId, {chart, handle, attribute, &outputs}, [&](YcClient& client) {
        YcProjectNode* const node = client.findOrNull<YcProjectNode>(handle);
        KlObject* const scope = client.findOrNull(chart);
        // No scope at all is allowed. A chart or project is allowed with any node, the default one
        // included, but a structure only together with a real node.
        if (scope && !is<YcChart, YcProject>(*scope) && !(node && is<YcStructure>(*scope))) {
          return Result::wrongObject;
        }
        Call call = Call::toGet(client.system(), attribute, outputs);
        call.chart = kindCast<YcChart>(scope);
        // The context has two uses: with a chart it carries the layer, without one it carries the
        // project or structure that was named. The questions about tree and net in
        // node_attributes.cpp read it from there.
        call.context = call.chart ? client.findOrNull<YcLayerDef>(layer) : scope;
        return accessNode(node ? *node : YcProjectSystem::of(&call.system).getDefaultNode(), call);
      });
}

using PlaceInTree = int (*)(YcProjectNode&, TreePlace, YcProjectNode*);

// Shared by pasting and inserting, which differ only in the function passed in. The reference may
// be missing, but one that is given must lie in the node's own project.
int putIntoTree(const char* function, PlaceInTree put, YcClientId clientId, Handle handle,
                int32_t place, Handle referenceHandle) {
  return command(
      blind(function), clientId, {handle, place, referenceHandle}, [&](YcClient& client) {
        YcProjectNode& node = client.find<YcProjectNode>(handle);
        YcProjectNode* const reference = client.findOrNull<YcProjectNode>(referenceHandle);
        const YcProject& project = projectOf(node);
        if (reference && reference->getProject() != &project) refuse(Result::foreignObject);
        return put(node, TreePlace{place}, reference);
      });
}

}  // namespace
}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(Node, kNodeKind)

int api::createHeldNode(YcClientId client, Handle project, int32_t kind, Handle* node) {
  // Goes under the name ycCreateNode and differs in its last argument, which leaves the hold on
  // the new node with the caller.
  return createObject("ycCreateNode", kNodeKind, client, project, kind, node, Hold::byCaller);
}

int ycSetNodeAttr(YcClientId client, YcHandle chart, YcHandle nodes, int32_t attribute,
                  int32_t value, YcText text) {
  return setNodeAttribute(__func__, client, chart, nodes, 0, attribute, value, text);
}

int ycSetNodeAttrEx(YcClientId client, YcHandle chart, YcHandle nodes, YcHandle layer,
                    int32_t attribute, int32_t value, YcText text) {
  return setNodeAttribute(__func__, client, chart, nodes, layer, attribute, value, text);
}

// The form for values of 64 bits. It shares setOnNodes with the other setters, so handle 0 means
// the default node here too.
int ycSetNodePtrAttr(YcClientId clientId, YcHandle chart, YcHandle nodes, YcHandle layer,
                     int32_t attribute, int64_t pointer) {
  return command(blind(__func__), clientId, {chart, nodes, layer, attribute, pointer},
                 [&](YcClient& client) {
                   return setOnNodes(client, chart, nodes, layer,
                                     Call::toSetPointer(client.system(), attribute, pointer));
                 });
}

int ycGetNodeAttr(YcClientId client, YcHandle chart, YcHandle node, int32_t attribute,
                  int32_t* value, int32_t size, char16_t* buffer) {
  return getNodeAttribute(__func__, client, chart, node, 0, attribute, {value, {size, buffer}});
}

int ycGetNodeAttrEx(YcClientId client, YcHandle chart, YcHandle node, YcHandle layer,
                    int32_t attribute, int32_t* value, int32_t size, char16_t* buffer) {
  return getNodeAttribute(__func__, client, chart, node, layer, attribute, {value, {size, buffer}});
}

int ycRemoveNode(YcClientId clientId, YcHandle chartHandle, YcHandle nodes) {
  return command(__func__, clientId, {chartHandle, nodes}, [&](YcClient& client) {
    const YcChart& chart = client.find<YcChart>(chartHandle);
    // The nodes are gathered first, so removing them does not disturb a walk over the collection.
    for (YcProjectNode* node :
         nodesOf(client.system(), handlesOf<YcProjectNode>(client.find(nodes)))) {
      YcStructNode* const chartNode = node->findChartNode(chart);
      // Nodes that the chart does not have and legend nodes are passed over without an error.
      if (!chartNode || node->isLegend()) continue;
      // The chart node is taken out of the chart while the pointer is still good; only then does
      // the project's node give it up.
      removeNodeFromChart(*chartNode);
      node->removeChartNode(chart);
    }
  });
}

int ycCutNodes(YcClientId clientId, YcHandle handle) {
  return command(blind(__func__), clientId, {handle}, [&](YcClient& client) {
    KlObject& object = client.find(handle);
    std::vector<YcProjectNode*> nodes = nodesOf(client.system(), handlesOf<YcProjectNode>(object));
    // Compares the exact class, so anything that is not a plain YcProjectNode counts as a group
    // node.
    const auto isGroupNode = [](const KlObject* node) {
      return node->isA() != YcProjectNode::classId;
    };
    // A single group node is refused, while in a caller's own collection group nodes are only
    // dropped. If nothing is left after that, the call succeeds without a change.
    if (!isGroup(object) && isGroupNode(&object)) refuse(Result::unsuitableObject);
    if (is<YcUserCltn>(object)) std::erase_if(nodes, isGroupNode);
    if (nodes.empty()) return;

    YcProject& project = projectOf(*nodes.front());
    // All nodes are checked against the first one's project before the cut, so a foreign node
    // stops the call while the tree is still whole.
    for (const YcProjectNode* node : nodes) {
      if (node->getProject() != &project) refuse(Result::foreignObject);
    }
    cutNodes(project, nodes);
  });
}

int ycPasteNodes(YcClientId client, YcHandle node, int32_t place, YcHandle reference) {
  // pasteNodes gives no result, so it is wrapped to fit PlaceInTree and reports success when it
  // returns. insertNodeInTree fits as it is, and its own result reaches the caller.
  const PlaceInTree paste = [](YcProjectNode& pasted, TreePlace where, YcProjectNode* target) {
    pasteNodes(pasted, where, target);
    return Result::ok;
  };
  return putIntoTree(__func__, paste, client, node, place, reference);
}

int ycInsertNode(YcClientId client, YcHandle node, int32_t place, YcHandle reference) {
  return putIntoTree(__func__, insertNodeInTree, client, node, place, reference);
}
