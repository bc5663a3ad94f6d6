/*
 * Implements the API functions for links, from making and deleting them to attributes, lookup and
 * routing. Handles are resolved inside `query` or `command`, and the work is then done on one link
 * or on each member of a group. Link handle 0 stands for the default link when attributes are
 * accessed, and new links start with copies of that link's attributes. Routing and removal in a
 * chart first make sure that the link belongs to the chart's project.
 */
#include "api/objects/project/items.h"
#include "engine/core/project/editing.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_system.h"
#include "engine/core/structure/structure.h"
#include "engine/layout/link_layouter.h"
#include "engine/layout/routing.h"
#include "engine/links/chart_link.h"
#include "engine/netchart/net/enclosing.h"
#include "engine/raster/position.h"
#include "foundation/logic/tree.h"
#include "vocabulary/data.h"

namespace api {
namespace {

YcProjectLink& defaultLinkOf(YcClient& client) {
  return YcProjectSystem::of(&client.system()).getDefaultLink();
}

Handle createLink(YcClient& client, KlObject& parent, LinkKind kind) {
  if (kind != LinkKind::standard && kind != LinkKind::inNet && kind != LinkKind::legend) {
    refuse(Result::badLinkKind);
  }
  // The parent of a standard link is itself the table that the link is entered in; the other kinds
  // need a project and go into its main net. Only legend is kept as a kind of its own: a link
  // asked for as inNet is made as standard.
  KlTableManager& owner = kind == LinkKind::standard ? objectAs<KlTableManager>(parent)
                                                     : objectAs<YcProject>(parent).getMainNet();
  const auto link =
      make<YcProjectLink>(&client.system(), kind == LinkKind::legend ? kind : LinkKind::standard);
  const Handle handle = enter(owner, *link);
  defaultLinkOf(client).copyAttributesTo(*link);
  return handle;
}

void deleteLinks(KlObject& object) {
  KlSystem& system = *objectAs<KlRObj>(object).getSystem();
  for (YcProjectLink& link :
       YcDispatcher<YcProjectLink>(system, handlesOf<YcProjectLink>(object))) {
    // What is needed later is read before deleteLink, so that the link itself isn't used after it.
    // The Ref keeps the successor alive until its change of parent has been followed up.
    const Handle handle = link.getHandle();
    const YcStructure* const structure = link.getStructure();
    const Ref<YcProjectNode> successor = link.getSuccessor();
    deleteLink(link);
    if (structure) followChangeOfParent(*structure, successor.get());
    // Looked up again by handle, since deleteLink may have left nothing; only what is still there
    // is deleted from its owner.
    if (KlObject* const rest = objectOf(system, handle)) deleteFromOwner(*rest);
  }
}

constexpr ObjectKind kLinkKind{.make = nullptr, .includes = standsForSome, .remove = deleteLinks};

int setOnLinks(Handle links, const Call& call) {
  const auto setEach = [&] {
    for (YcProjectLink& link : YcDispatcher<YcProjectLink>(call.system, links)) {
      // The first result other than ok ends the loop, so the links after it are not touched.
      if (const int result = accessLink(link, call)) return result;
    }
    return Result::ok;
  };
  if (!call.chart || call.id != ChartLinkAttr::routingKind) return setEach();
  // Lives until setEach has returned, so the hold covers all links of the call and not each one by
  // itself.
  const HoldRouting routeTogether(*call.chart);
  return setEach();
}

YcProjectLink& linkOfChart(YcProjectLink& link, const YcChart& chart) {
  if (link.getProject() != chart.getProject()) refuse(Result::foreignObject);
  return link;
}

RouteWishes wishesFor(const YcPosition* position, const YcChart& chart) {
  if (!position) return {};
  const Crossing bands = channelAt(*position, chart);
  // Each axis is judged by itself: a position with a usable row but an unusable column still gives
  // a wish for the row.
  const auto ifUsable = [](YcBand* band) {
    return band && band->is(BandType::nodesOrLinks) ? band : nullptr;
  };
  return {.row = ifUsable(bands.row), .column = ifUsable(bands.column)};
}

}  // namespace
}  // namespace api

using namespace api;

YC_DELETE_FUNCTION(Link, kLinkKind)

int ycCreateLink(YcClientId clientId, YcHandle parent, int32_t kind, YcHandle* link) {
  return query(__func__, clientId, {parent, kind, link}, [&](YcClient& client) {
    put(link, createLink(client, client.find(parent), LinkKind{kind}));
  });
}

int ycSetLinkAttr(YcClientId clientId, YcHandle chart, YcHandle links, int32_t attribute,
                  int32_t value, YcText text) {
  return command({__func__, Result::cellOccupied}, clientId, {chart, links, attribute, value, text},
                 [&](YcClient& client) {
                   Call call = Call::toSet(client.system(), attribute, value, text);
                   call.chart = client.findOrNull<YcChart>(chart);
                   // Handle 0 sets the default link, and so the attributes that createLink copies
                   // to links made later.
                   return links == 0 ? accessLink(defaultLinkOf(client), call)
                                     : setOnLinks(links, call);
                 });
}

int ycGetLinkAttr(YcClientId clientId, YcHandle chart, YcHandle link, int32_t attribute,
                  int32_t* value, int32_t size, char16_t* buffer) {
  const Outputs outputs{value, {size, buffer}};
  return query(__func__, clientId, {chart, link, attribute, &outputs}, [&](YcClient& client) {
    Call call = Call::toGet(client.system(), attribute, outputs);
    call.chart = client.tryFind<YcChart>(chart);
    const int result =
        accessLink(link == 0 ? defaultLinkOf(client) : client.find<YcProjectLink>(link), call);
    // An unknown attribute still gives the caller a defined 0 along with the error, and a missing
    // chart is reported as wrongObject.
    if (result == Result::unknownAttribute) put(value, 0);
    return result == Result::noChart ? Result::wrongObject : result;
  });
}

int ycGetLinkHandle(YcClientId clientId, YcHandle first, YcHandle second, int32_t walk,
                    YcHandle* link) {
  return query(__func__, clientId, {first, second, walk, link}, [&](YcClient& client) {
    const YcProjectNode& parent = client.find<YcProjectNode>(first);
    const YcProjectNode& child = client.find<YcProjectNode>(second);
    if (parent.getKind() != child.getKind()) refuse(Result::foreignObject);
    if (Walk{walk} != Walk::first && Walk{walk} != Walk::next) refuse(Result::unknownMode);
    if (Walk{walk} == Walk::next) return;  // there is one at most
    // The order of the handles counts: the first is the parent. Without such a link nothing is
    // put, and that is no failure.
    if (const KlObject* const found = projectOf(parent).getTree().getLink(&parent, &child))
      put(link, handleOf(found));
  });
}

int ycRouteLink(YcClientId clientId, YcHandle chartHandle, YcHandle links, YcHandle position) {
  return command(__func__, clientId, {chartHandle, links, position}, [&](YcClient& client) {
    YcChart& chart = client.find<YcChart>(chartHandle);
    KlObject& object = client.find(links);
    if (!isGroup(object)) {
      YcProjectLink& link = objectAs<YcProjectLink>(object, Result::foreignObject);
      return routeLink(chart, linkOfChart(link, chart),
                       wishesFor(client.findOrNull<YcPosition>(position), chart));
    }
    LinkList members;
    for (YcProjectLink& link : YcDispatcher<YcProjectLink>(client.system(), links)) {
      // Members are checked while they are collected, so one foreign link refuses the call before
      // any is routed. The position is used for a single link only.
      members.push_back(&linkOfChart(link, chart));
    }
    routeLinksInChart(chart, members);
  });
}

int ycRemoveLink(YcClientId clientId, YcHandle chartHandle, YcHandle link) {
  return command(__func__, clientId, {chartHandle, link}, [&](YcClient& client) {
    const YcChart& chart = client.find<YcChart>(chartHandle);
    if (!chart.isNetChart() && !chart.isBarChart()) refuse(Result::notSupported);
    YcChartLink* const chartLink =
        linkOfChart(client.find<YcProjectLink>(link), chart).findChartLink(chart);
    if (!chartLink) refuse(Result::linkNotShown);
    // Only the link's appearance in this chart is detached; the project link itself is not
    // deleted.
    chartLink->detach();
    chartLink->setRoutingState(RoutingState::never);
  });
}
