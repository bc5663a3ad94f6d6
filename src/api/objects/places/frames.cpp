#include <algorithm>

#include "api/objects/places/places.h"
#include "canvas/pictures/included_graphic.h"
#include "engine/core/data/collections.h"
#include "engine/core/data/dispatcher.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/project_node.h"
#include "engine/core/structure/structure.h"
#include "engine/graph/chart_node.h"
#include "engine/netchart/net/cluster_frame.h"
#include "engine/netchart/net/enclosing.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/frame.h"
#include "engine/raster/raster.h"
#include "engine/raster/rect.h"

namespace api {
namespace {

using ClusterOptions = YcFrame::ClusterOptions;

// Clusters, and so their frames, exist in net charts only.
constexpr ObjectKind kFrameKind{
    .make = [](YcClient& client, KlObject& parent, int32_t kind) -> Ref<KlObject> {
      if (FrameKind{kind} != FrameKind::cluster) return make<YcFrame>(&client.system());
      const auto* const chart = dynamic_cast<YcChart*>(&parent);
      if (!chart || !chart->isNetChart()) return nullptr;
      return make<YcClusterFrame>(&client.system());
    },
    .includes = is<YcFrame>,
    .createError = Result::frameNotMade,
};

void placeFrame(YcFrame& frame, YcRect* rect) {
  if (!rect) {
    frame.setExplicitBands({}, {});
    return frame.clearBands();
  }
  YcChart& chart = chartOfPlace(frame);
  if (rect->getChart() != &chart) refuse(Result::foreignObject);
  Crossing first = rect->getBandsAt(rect->first, chart);
  Crossing last = rect->getBandsAt(rect->second, chart);
  for (const Axis axis : bothAxes) {
    if (needBand(first[axis]).compare(needBand(last[axis])) > 0) {
      std::swap(first[axis], last[axis]);
    }
  }
  frame.setExplicitBands(first, last);
  frame.setFrameRect();
}

void fillFrameRect(YcFrame& frame, YcRect& rect) {
  rect.setRect(frame.getBoundingBox());
  rect.first.setBands(frame.getFirstBands());
  rect.second.setBands(frame.getLastBands());
}

// The members of a cluster's frame are those of the cluster.
template <auto change>
void changeFramedNodes(YcFrame& frame, Call& call) {
  if (frame.getKind() == FrameKind::cluster) return;
  std::vector<KlObject*> nodes;
  for (YcProjectNode& node : YcDispatcher<YcProjectNode>(call.system, call.value)) {
    if (YcStructNode* const shown = node.findChartNode(chartOfPlace(frame))) nodes.push_back(shown);
  }
  (frame.*change)(nodes);
}

void fillFramedNodes(YcFrame& frame, YcUserCltn& nodes) {
  for (const YcStructNode* node : frame.getNodes()) nodes.add(handleOf(projectNodeOf(*node)));
}

void setFrameBox(YcFrame& frame, YcBox* box) {
  if (box && box->getChart() != frame.getChart()) refuse(Result::foreignObject);
  frame.setBox(box);
}

void setAnchorPosition(YcFrame& frame, int position) {
  frame.clusterOptions.anchorPosition = static_cast<uint8_t>(position);
  if (frame.getKind() == FrameKind::cluster) frame.setBox(frame.getBox());
}

void setFramedStructure(YcClusterFrame& frame, YcStructure* structure) {
  if (structure && structure->getProject() != chartOfPlace(frame).getProject()) {
    refuse(Result::foreignObject);
  }
  frame.setStructure(structure);
  gatherMembers(frame);
}

void setFramedCluster(YcClusterFrame& frame, YcClusterNode* cluster) {
  if (cluster && cluster->getProject() != chartOfPlace(frame).getProject()) {
    refuse(Result::foreignObject);
  }
  frame.setClusterNode(cluster);
  gatherMembers(frame);
}

template <Side... sides>
void setFrameMargins(YcFrame& frame, int32_t margin) {
  ((frame.margins[sides] = 2 * margin), ...);
}
template <Side side>
int32_t frameMargin(YcFrame& frame) {
  return frame.margins[side] / 2;
}

void showFrame(YcFrame& frame, bool shown) {
  frame.setVisibility(shown ? Visibility::shown : Visibility::hidden);
}

constexpr int kFramePriorityStep = 10;

// The cell of its cluster keeps its distance from it.
void setFramePriority(YcFrame& frame, int priority) {
  YcChart& chart = chartOfPlace(frame);
  const int rise = kFramePriorityStep * priority - frame.getDrawingPriority();
  const auto raise = [&](YcGraphObject& object) {
    const int raised = std::clamp(object.getDrawingPriority() + rise, INT16_MIN, INT16_MAX);
    chart.setObjectPriority(object, static_cast<int16_t>(raised));
    chart.invalidateGraphObject(&object);
  };
  raise(frame);
  const auto* const ofCluster = dynamic_cast<YcClusterFrame*>(&frame);
  const YcClusterNode* const cluster = ofCluster ? ofCluster->getClusterNode() : nullptr;
  if (YcStructNode* const shown = cluster ? cluster->findChartNode(chart) : nullptr) {
    raise(*shown->getCompoundObject());
  }
}

template <size_t index>
YcHilite* frameHilitePart(YcFrame& frame) {
  const YcHilite* const own = frame.getOwnHilite();
  const bool has = own && !own->isDefault() && index < own->getComponents().size();
  return has ? own->getComponents()[index] : nullptr;
}

// What changes is repainted before and after; the bands of its borders may need another width.
constexpr uint32_t kFrameLook = 1;
constexpr uint32_t kFrameBorders = 2 | kFrameLook;

int beforeFrameAccess(Call& call, uint32_t) {
  auto& frame = static_cast<YcFrame&>(*call.object);
  if (call.sets && call.row->effect) chartOfPlace(frame).invalidateGraphObject(&frame);
  return Result::ok;
}

void afterFrameChange(Call& call, uint32_t effect) {
  auto& frame = static_cast<YcFrame&>(*call.object);
  YcChart& chart = chartOfPlace(frame);
  if (effect == kFrameBorders) frame.remeasureBands();
  if (effect) chart.invalidateGraphObject(&frame);
}

template <Side side>
constexpr Attribute frameMarginAt(const auto& name) {
  return value<setFrameMargins<side>, frameMargin<side>>(name).then(kFrameBorders);
}

constexpr AttributeRows kFrameRows = attributes({
    sets(FrameAttr::kind, [](YcFrame&) {}),
    gets<&YcFrame::getKind>(FrameAttr::kind),
    sets<placeFrame>(FrameAttr::place),
    gets<&YcFrame::isPlaced>(FrameAttr::isPlaced),
    gets<fillFrameRect>(FrameAttr::rect),
    sets<changeFramedNodes<&YcFrame::addMembers>>(FrameAttr::addNodes),
    sets<changeFramedNodes<&YcFrame::removeMembers>>(FrameAttr::removeNodes),
    gets<fillFramedNodes>(FrameAttr::nodes),
    value<setFrameBox, &YcFrame::getBox>(FrameAttr::box).noneIs(Result::unknownBox),

    frameMarginAt<Side::left>(FrameAttr::leftMargin),
    frameMarginAt<Side::top>(FrameAttr::topMargin),
    frameMarginAt<Side::right>(FrameAttr::rightMargin),
    frameMarginAt<Side::bottom>(FrameAttr::bottomMargin),
    sets<setFrameMargins<Side::left, Side::top, Side::right, Side::bottom>>(FrameAttr::margins)
        .then(kFrameBorders),

    sets<showFrame>(FrameAttr::visible).then(kFrameBorders),
    gets(FrameAttr::visible, [](YcFrame& frame) { return !frame.isHidden(); }),
    sets<showFrame>(FrameAttr::visibleUnannounced),
    sets<setFramePriority>(FrameAttr::drawingPriority).in<-1000, 1000>().then(kFrameLook),
    gets(FrameAttr::drawingPriority,
         [](YcFrame& frame) { return frame.getDrawingPriority() / kFramePriorityStep; }),
    value<&YcFrame::setMarkType, &YcFrame::getMarkType>(FrameAttr::markType).then(kFrameLook),
    sets<&YcFrame::setHilite>(FrameAttr::hilite),
    sets<&YcFrame::addHilite>(FrameAttr::addHilite),
    sets<&YcFrame::removeHilite>(FrameAttr::removeHilite),
    gets<frameHilitePart<0>>(FrameAttr::hilite).noneIs(Result::noFormat),
    gets<frameHilitePart<0>>(FrameAttr::firstHilite).noneIs(Result::noFormat),
    gets<frameHilitePart<1>>(FrameAttr::nextHilite).noneIs(Result::noFormat),
    value<&YcFrame::setGraphic, &YcFrame::getGraphic>(FrameAttr::graphic).then(kFrameLook),

    sets(FrameAttr::sizing,
         [](YcFrame& frame, FrameSizing sizing) {
           frame.clusterOptions.sizing =
               sizing == FrameSizing::fixed ? sizing : FrameSizing::fitted;
         }),
    gets(FrameAttr::sizing, [](YcFrame& frame) { return frame.clusterOptions.sizing; }),
    sets<setAnchorPosition>(FrameAttr::anchorPosition).then(kFrameLook),
    gets(FrameAttr::anchorPosition,
         [](YcFrame& frame) { return int{frame.clusterOptions.anchorPosition}; }),
    member<&YcFrame::clusterOptions, &ClusterOptions::anchorOutside>(FrameAttr::anchorOutside)
        .then(kFrameLook),
    member<&YcFrame::clusterOptions, &ClusterOptions::stickyAnchor>(FrameAttr::stickyAnchor)
        .then(kFrameLook),
    value<setFramedStructure, &YcClusterFrame::getStructure>(FrameAttr::structure),
    value<setFramedCluster, &YcClusterFrame::getClusterNode>(FrameAttr::clusterNode),
});
constexpr Attributes kFrame{
    .rows = kFrameRows, .before = beforeFrameAccess, .after = afterFrameChange};

}  // namespace
}  // namespace api

using namespace api;

YC_CREATE_FUNCTION(Frame, kFrameKind)
YC_GET_FUNCTION(Frame, only<YcFrame, kFrame>)

int ycDeleteFrame(YcClientId clientId, YcHandle frames) {
  return command(__func__, clientId, {frames}, [&](YcClient& client) {
    if (!client.tryFind(frames)) refuse(Result::unknownHandle);
    for (YcFrame& frame : YcDispatcher<YcFrame>(client.system(), frames)) {
      // The frames around it close in.
      if (auto* const ofCluster = dynamic_cast<YcClusterFrame*>(&frame)) {
        ofCluster->setClusterNode(nullptr);
      }
      deleteFromOwner(frame);
    }
  });
}

int ycSetFrameAttr(YcClientId clientId, YcHandle frames, int32_t attribute, int32_t value,
                   YcText text) {
  return command(__func__, clientId, {frames, attribute, value, text}, [&](YcClient& client) {
    client.find(frames);
    for (YcFrame& frame : YcDispatcher<YcFrame>(client.system(), frames)) {
      const Call call = Call::toSet(client.system(), attribute, value, text);
      if (const int code = kFrame.access(frame, call)) return code;
    }
    return int{Result::ok};
  });
}
