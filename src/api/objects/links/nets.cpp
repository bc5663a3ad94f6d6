// The commands that only net charts have: inserting nodes, collapsing them, and bundles.

#include "api/objects/links/layouters.h"
#include "api/objects/project/items.h"
#include "engine/core/data/collections.h"
#include "engine/core/data/dispatcher.h"
#include "engine/core/project/editing.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_system.h"
#include "engine/core/structure/chart_structure.h"
#include "engine/core/structure/structure.h"
#include "engine/graph/chart_node.h"
#include "engine/layout/nets/net_node_layouter.h"
#include "engine/netchart/bundling.h"
#include "engine/netchart/net/collapsing.h"
#include "engine/netchart/net/net_chart.h"
#include "engine/netchart/net/net_places.h"
#include "engine/raster/position.h"
#include "vocabulary/link.h"
#include "vocabulary/node.h"

namespace api {
namespace {

// Both commands that collapse or expand a node fill this by position, in the order net, node,
// clusters, chart, removed, created. Every field has the same type, so a swapped pair still
// compiles and would act on the wrong object.
struct CollapseArguments {
  Handle net;
  Handle node;
  Handle clusters;
  Handle chart;
  Handle removed;
  Handle created;
};

// A null collection means that the caller did not ask for this list, so its handles are dropped.
void addHandlesTo(YcUserCltn* collection, const std::vector<Handle>& handles) {
  if (!collection) return;
  for (const Handle handle : handles) collection->add(handle);
}

// Common body of collapsing and expanding; only the function passed as change differs. Every
// handle is resolved and checked before change runs, so a refusal leaves the net as it was.
int changeNodeInStructure(const char* function,
                          StandIns (*change)(const Collapsing&, YcProjectNode&),
                          YcClientId clientId, const CollapseArguments& given) {
  // This list gives created before removed, the reverse of the order in CollapseArguments.
  return command(
      function, clientId,
      {given.net, given.node, given.clusters, given.chart, given.created, given.removed},
      [&](YcClient& client) {
        // The object need not be the structure itself: netOf derives the net from it, and null
        // means that it has none.
        YcStructure* const net = netOf(&client.find(given.net));
        if (!net) refuse(Result::wrongObject);
        // Looked up first as a chart of any kind and then narrowed, so that a chart of another
        // kind gets the more exact result notANetChart.
        auto& chart = objectAs<YcNetChart>(client.find<YcChart>(given.chart), Result::notANetChart);
        // The chart has to be known by now, because the clusters, the net and the node are each
        // checked against its project.
        const Collapsing where{chart,
                               ofSameProject(client.find<YcStructure>(given.clusters), chart),
                               &ofSameProject(*net, chart)};
        YcProjectNode& node = ofSameProject(client.find<YcProjectNode>(given.node), chart);
        // Either collection may be null, which addHandlesTo accepts.
        YcUserCltn* const removed = client.findOrNull<YcUserCltn>(given.removed);
        YcUserCltn* const created = client.findOrNull<YcUserCltn>(given.created);
        // Legend nodes and bundle nodes are refused before anything changes.
        if (node.isLegend() || is<YcBundleNode>(node)) refuse(Result::unsuitableObject);
        const StandIns changes = change(where, node);
        // The lists are filled only after the change, since the change itself tells which nodes
        // went and which took their place.
        addHandlesTo(removed, changes.removed);
        addHandlesTo(created, changes.created);
      });
}

// ---- Bundles

// It gets a place at once if the nodes that it joins have theirs.
void showBundle(YcNetChart& chart, YcChartStructure& net, YcProjectNode* bundle) {
  // One shown predecessor is enough: of two, with one shown, the layout still runs. Successors are
  // not asked. With no predecessor shown the bundle is left without a layout here.
  const auto isShown = [&](const YcProjectNode* node) { return node->isShownIn(chart); };
  if (std::ranges::none_of(net.graph().predecessors(*bundle), isShown)) return;
  YcProjectSystem::of(chart.getSystem())
      .getDefaultNodeLayouter()
      .layoutExpandedMembers({chart, net.getStructure()}, {&bundle, 1});
}

// Null for an object that is no part of a bundle.
YcChart* chartOfBundlePart(const KlObject& object) {
  // At most one of the two casts succeeds. A bundle part without a chart structure gives null as
  // well, so callers treat it just like an object that is no part of a bundle.
  const auto* const node = dynamic_cast<const YcBundleNode*>(&object);
  const auto* const link = dynamic_cast<const YcBundleLink*>(&object);
  const YcChartStructure* const net = node   ? chartStructureOf(*node)
                                      : link ? chartStructureOf(*link)
                                             : nullptr;
  return net ? &net->getChart() : nullptr;
}

// The part must have passed chartOfBundlePart with a chart; only then does "not a node" prove that
// it is a link, which the static_cast relies on. The call is a copy, so setting its chart does not
// touch the caller's.
int accessInOwnChart(KlObject& part, Call call) {
  call.chart = chartOfBundlePart(part);
  auto* const node = dynamic_cast<YcBundleNode*>(&part);
  return node ? accessNode(*node, call) : accessLink(static_cast<YcBundleLink&>(part), call);
}

// The chart is dereferenced unchecked, because readBundle has already turned away parts without
// one.
void fillBundlePosition(YcBundleNode& bundle, YcPosition& position) {
  const YcChart& chart = *chartOfBundlePart(bundle);
  // Must come before the next line, which dereferences the chart node that the bundle has only
  // where it is shown.
  if (!bundle.isShownIn(chart)) refuse(Result::bundleNotShown);
  bundle.findChartNode(chart)->getPosition(position);
}

// For rows that fit only the node or only the links of a bundle; the other part gets wrongClass.
constexpr Attribute ofOnePart(const Attribute& row) { return row.otherClassIs(Result::wrongClass); }

// The part row answers for both parts and tells them apart. The position needs the node, the
// remaining rows need a link.
constexpr AttributeRows kBundleRows = attributes({
    gets(BundleAttr::part,
         [](KlObject& part) {
           return is<YcBundleNode>(part) ? BundlePart::node : BundlePart::link;
         }),
    ofOnePart(gets<fillBundlePosition>(BundleAttr::position)),
    ofOnePart(gets(BundleAttr::successor, [](YcBundleLink& link) { return link.getSuccessor(); })),
    ofOnePart(
        gets(BundleAttr::predecessor, [](YcBundleLink& link) { return link.getPredecessor(); })),
    ofOnePart(gets<&YcBundleLink::getBundleNode>(BundleAttr::bundleNode)),
    ofOnePart(gets(BundleAttr::outerEnd,
                   [](YcBundleLink& link) { return link.getEnd(link.getOuterEnd()); })),
});
// Without a base table an attribute that has no row here is not looked up elsewhere.
constexpr Attributes kBundle{.rows = kBundleRows};

// Its looks and its route are those of any node or link.
int readBundle(KlObject& part, Call call) {
  // The code below depends on this check: fillBundlePosition and accessInOwnChart both take a part
  // with a chart for granted.
  if (!chartOfBundlePart(part)) return Result::wrongClass;
  // These two exist for links only, so a bundle node is refused before the call is passed on.
  if (isOneOf(call.id, BundleAttr::annotationCell, BundleAttr::presentOffsets)) {
    if (!is<YcBundleLink>(part)) return Result::wrongClass;
    // The annotation cell has another number among the link attributes, so it is translated;
    // presentOffsets goes on unchanged.
    if (call.id != BundleAttr::presentOffsets) call.id = ChartLinkAttr::annotationCell;
    return accessInOwnChart(part, call);
  }
  // Mark type and hilites are answered by the general node or link access, whatever is left by the
  // bundle's own table.
  const bool isLook =
      isOneOf(call.id, BundleAttr::markType, BundleAttr::firstHilite, BundleAttr::nextHilite);
  return isLook ? accessInOwnChart(part, call) : kBundle.access(part, call);
}

}  // namespace
}  // namespace api

using namespace api;

int ycInsertGraphicNode(YcClientId clientId, YcHandle chartHandle, YcHandle reference,
                        int32_t place, YcHandle nodeHandle) {
  return command(__func__, clientId, {chartHandle, reference, place, nodeHandle},
                 [&](YcClient& client) {
                   YcNetChart& chart = client.find<YcNetChart>(chartHandle);
                   YcProjectNode& node = client.find<YcProjectNode>(nodeHandle);
                   // Checked before the insertion, so that a legend node never reaches the net.
                   if (node.isLegend()) refuse(Result::unsuitableObject);
                   // The reference may be null, while the node must exist and belong to the
                   // chart's project.
                   insertNodeInNet(chart, ofSameProject(node, chart), NetPlace{place},
                                   client.findOrNull<YcProjectNode>(reference));
                 });
}

int ycCollapseNodeInStructure(YcClientId client, YcHandle net, YcHandle node, YcHandle clusters,
                              YcHandle chart, YcHandle removed, YcHandle created) {
  // The braces follow the field order of CollapseArguments.
  return changeNodeInStructure(__func__, collapseNode, client,
                               {net, node, clusters, chart, removed, created});
}

int ycExpandNodeInStructure(YcClientId client, YcHandle net, YcHandle node, YcHandle clusters,
                            YcHandle chart, YcHandle removed, YcHandle created) {
  return changeNodeInStructure(__func__, expandNode, client,
                               {net, node, clusters, chart, removed, created});
}

int ycTieBundle(YcClientId clientId, YcHandle netHandle, YcHandle chartHandle, YcHandle links,
                int32_t part, int32_t side, YcHandle* bundle) {
  return command(__func__, clientId, {netHandle, chartHandle, links, part, side, bundle},
                 [&](YcClient& client) {
                   // A handle that leads to no object and an object without a net both end as null
                   // here, and so share the result invalidHandle.
                   YcStructure* const structure = netOf(client.tryFind(netHandle));
                   if (!structure) refuse(Result::invalidHandle);
                   YcNetChart& chart = client.find<YcNetChart>(chartHandle);
                   const bool atSuccessors = BundleSide{side} == BundleSide::successors;
                   // Only the node part can be tied, and the side must be one of the two known
                   // ones. Any other number is refused before the links are read.
                   if (BundlePart{part} != BundlePart::node ||
                       (!atSuccessors && BundleSide{side} != BundleSide::predecessors)) {
                     refuse(Result::unknownAttribute);
                   }
                   // Checked before tying, so that no bundle comes into being whose handle could
                   // not be handed back.
                   if (!bundle) refuse(Result::noResultPointer);

                   LinkList chosen;
                   // The links are gathered first because tieBundle takes them all in one list.
                   for (YcProjectLink& link : YcDispatcher<YcProjectLink>(client.system(), links)) {
                     chosen.push_back(&link);
                   }
                   YcChartStructure& net =
                       ofSameProject(*structure, chart).getChartStructure(chart);
                   // A bundle at the successors is tied at the end of the links, one at the
                   // predecessors at their start.
                   YcBundleNode* const made =
                       tieBundle(net, chosen, atSuccessors ? LinkEnd::end : LinkEnd::start);
                   *bundle = handleOf(made);
                   // tieBundle may return null; the layout is for a bundle that was really made.
                   if (made) showBundle(chart, net, made);
                 });
}

// Of a collection only the nodes count.
int ycUntieBundle(YcClientId clientId, YcHandle bundles) {
  return command(__func__, clientId, {bundles}, [&](YcClient& client) {
    KlObject& object = client.find(bundles);
    // Accepts a group, a single node or a single link. Members that are no bundle parts are not an
    // error; the loop passes over them.
    if (!isGroup(object) && !is<YcProjectNode, YcProjectLink>(object)) {
      refuse(Result::unsuitableObject);
    }
    // A link handed over by itself is deleted, but the same link inside a user collection is
    // skipped.
    const bool takesLinks = !is<YcUserCltn>(object);
    for (KlObject& part : YcDispatcher(client.system(), membersOf(object))) {
      // Fetched before the deletion, since the part can no longer be asked for its chart
      // afterwards.
      const YcChart* const chart = chartOfBundlePart(part);
      if (!chart) continue;
      if (auto* const node = dynamic_cast<YcBundleNode*>(&part)) {
        deleteNode(*node);
      } else if (takesLinks) {
        deleteLink(static_cast<YcBundleLink&>(part));
      }
      recalcChartLayouts(*chart->getProject());
    }
  });
}

int ycSetBundleAttr(YcClientId clientId, YcHandle bundles, int32_t attribute, int32_t value,
                    YcText text) {
  // The first part that fails ends the loop with its result; parts handled before it keep the new
  // value.
  return command(__func__, clientId, {bundles, attribute, value, text}, [&](YcClient& client) {
    for (KlObject& part : YcDispatcher(client.system(), membersOf(client.find(bundles)))) {
      // Other objects are skipped, so a collection without any bundle part still returns ok.
      if (!chartOfBundlePart(part)) continue;
      const Call call = Call::toSet(client.system(), attribute, value, text);
      if (const int result = accessInOwnChart(part, call)) return result;
    }
    // Spelled as int because both returns of the lambda must have the same type.
    return int{Result::ok};
  });
}

int ycGetBundleAttr(YcClientId clientId, YcHandle bundle, int32_t attribute, int32_t* value,
                    int32_t size, char16_t* buffer) {
  const Outputs outputs{value, {size, buffer}};
  // Reads exactly one object; unlike the setter it does not go through the members of a
  // collection.
  return query(__func__, clientId, {bundle, attribute, &outputs}, [&](YcClient& client) {
    return readBundle(client.find(bundle), Call::toGet(client.system(), attribute, outputs));
  });
}
