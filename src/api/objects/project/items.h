#pragma once

#include <algorithm>
#include <optional>
#include <vector>

#include "api/commands/object_kind.h"
#include "engine/core/chart/chart.h"
#include "engine/core/data/dispatcher.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/raster/bands/band.h"

namespace engine {
class YcAreaObject;
class YcBarNode;
class YcLayerDef;
class YcPosition;
}  // namespace engine

// What the commands for nodes and for links share.
namespace api {

// What an attribute asks for before it is accessed, and what it then works on.
enum class Needs : uint32_t {
  nothing = 0,
  chart = 1,
  barChart = 2 | chart,
  picture = 4,  // tree charts that wait for their layout get it first
  noLegend = 8,
  noTemplate = 16,
  // These put another object into the call. Setting makes it, unless it is `optional`.
  chartNode = 32 | chart,
  body = 64 | chartNode,  // the area object that draws that
  chartLink = 128 | chart,
  optional = 256,
};
VOCABULARY_FLAGS(Needs);

constexpr bool asks(uint32_t needs, Needs what) { return (Needs{needs} & what) == what; }

// Whether the id is that of one of these names, or an alias.
template <class... Name>
bool isOneOf(int32_t id, const Name&... names) {
  return id != 0 && ((std::ranges::count(names.ids, id) > 0) || ...);
}

// The chart, and as its context the layer, structure or project, are in the call.
int accessNode(YcProjectNode& node, const Call& call);
int accessLink(YcProjectLink& link, const Call& call);
// These continue the nodes' own table, with the same check before each row.
extern const Attributes kChartNodeAttributes;
extern const Attributes kBarNodeAttributes;
extern const Attributes kTreeNodeAttributes;
int findChartNodeFor(Call& call, uint32_t needs);
// Not a failure: what a set answers when its `optional` chart node is missing.
constexpr int kNothingToSet = -1;

// `wrongClass` for a template, and for a node that a caller has kept beyond its project's reset.
YcProject& projectOf(const ProjectItem& item);
// Any of the `Needs` of charts. Templates belong to every chart, others to those of their project.
int checkChart(const ProjectItem& item, const Call& call, uint32_t needs);
// An object that a caller has made for the chart; `foreignObject` for another one.
template <class T>
T& ofChart(T& object, const YcChart* chart) {
  if (ownerOf<YcChart>(object) != chart) refuse(Result::foreignObject);
  return object;
}

// The handles that a command on nodes or links is to work on, each once. `unsuitableObject` unless
// the object is a collection, a selector or a T.
template <class T>
std::vector<Handle> handlesOf(KlObject& object) {
  if (!isGroup(object)) objectAs<T>(object, Result::unsuitableObject);
  return withoutDuplicates(membersOf(object));
}

// Deleting takes collections and selectors too, and judges other objects by itself.
inline bool standsForSome(const KlObject&) { return true; }

// Rows that are the same for both.
void setDataContainer(ProjectItem& item, YcDataContainer* container);
YcDataContainer* dataContainerOf(const ProjectItem& item);
int setItemID(ProjectItem& item, const Call& call);
// A walk over the plain highlights of one; null at its end.
YcHilite* nextHiliteOf(ProjectItem& item, const YcHilite* hilite, bool first);
// Answers the name of the field, and returns its mark.
MarkType answerMarkedField(const YcAreaObject* area, Call& call);
// With MarkType::byFormat looked up.
MarkType markFor(const YcChartLink& link, MarkType wanted);
// Marks the links of a node in a chart, in the first structure that holds the node.
void markLinksOf(const YcProjectNode& node, YcChart& chart, MarkType type);

// Nothing when the bar lacks the layer, or none of it is to be seen.
std::optional<RectWd> layerBoxOf(const YcBarNode& node, const YcLayerDef& definition);
// The bands of a position, or for a cluster's border the next ones that links can run in.
Crossing channelAt(const YcPosition& position, const YcChart& chart);

}  // namespace api
