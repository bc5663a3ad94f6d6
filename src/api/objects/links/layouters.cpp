// Making layouters, their settings, and running them.

#include "api/objects/links/layouters.h"

#include <algorithm>

#include "engine/core/data/collections.h"
#include "engine/core/data/dispatcher.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/core/project/project_system.h"
#include "engine/core/structure/structure.h"
#include "engine/layout/nets/net_link_layouter.h"
#include "engine/layout/nets/net_node_layouter.h"
#include "engine/links/link_type.h"
#include "engine/netchart/net/net_chart.h"

namespace api {
namespace {

using Given = YcNetNodeLayouter::Given;
using Setting = NodeLayouterAttr;

YcNetNodeLayouter& defaultLayouterOf(KlSystem& system) {
  return YcProjectSystem::of(&system).getDefaultNodeLayouter();
}

// A new node layouter starts with a copy of the template's settings, so later changes to the
// template don't reach it. What the template was given, such as a chart or a net, is not taken
// over.
Ref<KlObject> makeLayouter(YcClient& client, KlObject&, int32_t kind) {
  KlSystem* const system = &client.system();
  switch (LayouterKind{kind}) {
    case LayouterKind::netNodes: {
      const auto layouter = make<YcNetNodeLayouter>(system);
      layouter->settings = defaultLayouterOf(*system).settings;
      return layouter;
    }
    case LayouterKind::linkOptimizer:
      return make<YcLinkOptimizer>(system);
    case LayouterKind::linkType:
      return make<YcLinkType>(system);
    case LayouterKind::rightDownLinks:
      return make<YcRightDownLinkLayouter>(system);
    // The number may be any that a caller passes. Null says that there is no such kind, for which
    // kLayouterKind names its createError.
    default:
      return nullptr;
  }
}

constexpr ObjectKind kLayouterKind{
    .make = makeLayouter,
    .includes = is<YcLinkType, YcNetNodeLayouter, YcLinkOptimizer, YcRightDownLinkLayouter>,
    .createError = Result::unknownLayouterKind,
};

// ---- Running the node layouter

// Without a net it takes the project's.
void layOut(const YcNetNodeLayouter& layouter, YcNetChart& chart,
            const std::optional<std::vector<Handle>>& chosen) {
  KlSystem& system = *layouter.getSystem();
  // The net and the clusters are kept as handles and may have been deleted since. A handle that
  // finds nothing counts as not given: the main net steps in for the net, and the clusters are
  // left out.
  YcStructure* const net = tryFind<YcStructure>(system, layouter.given.net);
  YcStructure* const clusters = tryFind<YcStructure>(system, layouter.given.clusters);
  const NetLayoutTask task{chart,
                           net ? ofSameProject(*net, chart) : chart.getProject()->getMainNet(),
                           clusters ? &ofSameProject(*clusters, chart) : nullptr};
  // No choice at all means the whole graph. An empty choice is something else: it goes on to the
  // layout of members, with no nodes.
  if (!chosen) return layouter.layoutGraph(task);
  NodeList nodes;
  // A node that is named twice is laid out once. All the nodes are checked before the layout
  // starts, so a single one of another project refuses the whole run.
  for (YcProjectNode& node : YcDispatcher<YcProjectNode>(system, withoutDuplicates(*chosen))) {
    nodes.push_back(&ofSameProject(node, chart));
  }
  layouter.layoutExpandedMembers(task, nodes);
}

// Stricter than layOut, which can do without a net: here a missing net is refused first, then a
// missing chart, then a chart that is no net chart. The chart is looked up twice so that the last
// two cases give different results.
YcNetChart& givenChartOf(const YcNetNodeLayouter& layouter) {
  KlSystem& system = *layouter.getSystem();
  if (!tryFind<YcStructure>(system, layouter.given.net)) refuse(Result::unknownStructure);
  if (!tryFind<YcChart>(system, layouter.given.chart)) refuse(Result::noChart);
  return find<YcNetChart>(system, layouter.given.chart, Result::notANetChart);
}

void layOutAsGiven(YcNetNodeLayouter& layouter) {
  layOut(layouter, givenChartOf(layouter), layouter.given.chosenNodes);
}

// Setting the net also runs the layout if a chart has been given before. Clusters, chosen nodes
// and settings must therefore be set earlier to count in that run. Giving the chart after the net
// runs nothing; that takes the layOut attribute. The handle is stored first, since the layout
// reads it from there, and it stays stored if the run is refused.
void setNet(YcNetNodeLayouter& layouter, YcStructure* net) {
  layouter.given.net = handleOf(net);
  if (net && tryFind<YcChart>(*layouter.getSystem(), layouter.given.chart)) layOutAsGiven(layouter);
}

// ---- What it is given

template <Handle Given::*handle, class T>
void give(YcNetNodeLayouter& layouter, T* object) {
  layouter.given.*handle = handleOf(object);
}

// Looks the handle up anew at each read, so an object that was deleted after it was given reads as
// null.
template <Handle Given::*handle, class T>
T* givenObject(YcNetNodeLayouter& layouter) {
  return tryFind<T>(*layouter.getSystem(), layouter.given.*handle);
}

// Takes the handles that the collection holds now; later changes to the collection don't count.
// Null takes the choice back, so that the whole graph is laid out, while an empty collection
// chooses no nodes.
void chooseNodes(YcNetNodeLayouter& layouter, YcUserCltn* nodes) {
  layouter.given.chosenNodes = nodes ? std::optional(membersOf(*nodes)) : std::nullopt;
}

// Adds to the caller's collection without emptying it. Chosen nodes that have been deleted are
// left out, and nothing is added if there is no choice, just as for an empty one.
void fillChosenNodes(YcNetNodeLayouter& layouter, YcUserCltn& nodes) {
  for (const Handle node : layouter.given.chosenNodes.value_or(std::vector<Handle>())) {
    if (tryFind<YcProjectNode>(*layouter.getSystem(), node)) nodes.add(node);
  }
}

// Adds or removes one handle in a list of what the layouter was given. The list and the place of
// its walk belong together, and walkList reads both.
template <auto list, class T, bool adds>
void changeList(YcNetNodeLayouter& layouter, T& object) {
  std::vector<Handle>& handles = (layouter.given.*list).handles;
  // Erasing first keeps each handle in the list once. Adding 3 to 3, 5, 7 gives 5, 7, 3, so a
  // repeated add moves the object to the end; removing one that isn't there changes nothing.
  std::erase(handles, object.getHandle());
  if (adds) handles.push_back(object.getHandle());
}

// Those that have been deleted are passed over.
template <auto list, class T, bool first>
T* walkList(YcNetNodeLayouter& layouter) {
  // `walked` is the index of the next handle to look at, and being a reference it outlasts the
  // call. A change to the list doesn't adjust it, so start again with the first object after
  // adding or removing. Once the end is reached, further steps give null until then.
  auto& [handles, walked] = layouter.given.*list;
  if (first) walked = 0;
  while (walked < handles.size()) {
    if (T* const object = tryFind<T>(*layouter.getSystem(), handles[walked++])) return object;
  }
  return nullptr;
}

// ---- Its settings

template <auto setting>
constexpr Attribute layoutSetting(const auto& name) {
  return member<&YcNetNodeLayouter::settings, setting>(name);
}

// The value is kept under the id of its name, as a T.
template <class T, int32_t id>
void store(YcNetNodeLayouter& layouter, int value) {
  // The cast cuts the number to what T can hold before it is kept: as uint8_t, 300 becomes 44, and
  // as bool, any number but 0 becomes 1.
  layouter.settings.stored[id] = static_cast<T>(value);
}

template <int32_t id, int32_t atFirst = 0>
int32_t storedValue(YcNetNodeLayouter& layouter) {
  // Reading a setting that was never stored also stores its default. An entry that exists is left
  // alone, so `atFirst` counts only until the first store or read.
  return layouter.settings.stored.try_emplace(id, atFirst).first->second;
}

// The first id of the name is the key for both directions; a different one in either would make a
// set invisible to the get.
template <class T, auto& name, int32_t atFirst = 0>
constexpr Attribute storedAs() {
  return value<store<T, name.ids[0]>, storedValue<name.ids[0], atFirst>>(name);
}

// A switch that reads as one of two codes. Those of the `lenient` kind are on for all but 0 and
// off.
template <class Code, int32_t id, bool lenient>
void storeCode(YcNetNodeLayouter& layouter, Code code) {
  // Only on or off is kept, not the code itself. A code that is neither on, off nor 0 therefore
  // reads back as on if lenient, and as off if not.
  layouter.settings.stored[id] = lenient ? code != Code::off && code != Code{} : code == Code::on;
}

template <class Code, int32_t id>
Code storedCode(YcNetNodeLayouter& layouter) {
  // A switch that was never set reads as off, because storedValue starts at 0.
  return storedValue<id>(layouter) ? Code::on : Code::off;
}

template <class Code, auto& name, bool lenient = true>
constexpr Attribute storedSwitch() {
  return value<storeCode<Code, name.ids[0], lenient>, storedCode<Code, name.ids[0]>>(name);
}

// Keeps the place in two forms, the setting itself and the number that stored1179 reads. It works
// one way only: storing a number under stored1179 leaves matrixPlace as it is.
void setMatrixPlace(YcNetNodeLayouter& layouter, MatrixPlace place) {
  const auto value = static_cast<uint16_t>(place);
  layouter.settings.matrixPlace = MatrixPlace{value};
  // The two highest 16-bit values, 65534 and 65535, are stored as 1; any other is stored
  // unchanged, such as 3 as 3.
  layouter.settings.stored[Setting::stored1179] = value >= UINT16_MAX - 1 ? 1 : value;
}

// The two sides can also be named as they are counted, from 1.
void setBundleSide(YcNetNodeLayouter& layouter, BundleSide side) {
  constexpr BundleSide counted[] = {BundleSide::none, BundleSide::successors,
                                    BundleSide::predecessors};
  // The named codes are tested first and kept as they are. Any other number is a place in
  // `counted`: 0 gives none, 1 successors, and 2 or more, such as 7, predecessors, since the
  // minimum keeps the index inside the array.
  const bool isNamed = side == BundleSide::successors || side == BundleSide::predecessors;
  layouter.settings.bundleSide = isNamed ? side : counted[std::min(uint8_t(side), uint8_t{2})];
}

BundleSide bundleSideOf(YcNetNodeLayouter& layouter) {
  const BundleSide side = layouter.settings.bundleSide;
  // None is reported as predecessors although the settings still hold none. Writing the answer
  // back would thus change the setting.
  return side == BundleSide::none ? BundleSide::predecessors : side;
}

// Marks for the rows below, which checkLayouterAccess gets as `needs`. Each is a bit of its own,
// so that one row can carry both.
constexpr uint32_t kNoTemplate = 1;
constexpr uint32_t kFillsCollection = 2;

// Rows marked kNoTemplate work with what one layouter was given or start its layout. The settings
// go without the mark, so they can be changed on the template too, from which new layouters copy
// them.
constexpr AttributeRows kNodeLayouterRows = attributes({
    readsAs<LayouterKind::netNodes>(Setting::kind),
    value<setNet, givenObject<&Given::net, YcStructure>>(Setting::structure).on(kNoTemplate),
    value<give<&Given::clusters, YcStructure>, givenObject<&Given::clusters, YcStructure>>(
        Setting::clusterStructure)
        .on(kNoTemplate),
    value<give<&Given::chart, YcChart>, givenObject<&Given::chart, YcChart>>(Setting::chart)
        .on(kNoTemplate),
    sets<chooseNodes>(Setting::nodes),
    gets<fillChosenNodes>(Setting::chosenNodes).on(kNoTemplate | kFillsCollection),
    sets<layOutAsGiven>(Setting::layOut).on(kNoTemplate),
    // Each layout finds the ranks by itself.
    sets(Setting::prepareRanks, [](YcNetNodeLayouter& layouter) { givenChartOf(layouter); })
        .on(kNoTemplate),

    value(
        Setting::flow,
        [](YcNetNodeLayouter& layouter, MainFlow flow) {
          // Only the low eight bits of the code are kept. From then on the layouter has a flow of
          // its own, and the chart's no longer shows through.
          layouter.settings.flow = MainFlow{static_cast<uint8_t>(flow)};
        },
        [](YcNetNodeLayouter& layouter) {
          const YcNetChart* const chart = givenObject<&Given::chart, YcNetChart>(layouter);
          // Without a flow of its own the layouter answers with that of its net chart, and without
          // such a chart with left to right.
          return layouter.settings.flow.value_or(chart ? chart->getFlow() : MainFlow::leftToRight);
        }),
    layoutSetting<&NetLayoutSettings::usesFixedPositions>(Setting::usesFixedPositions),
    layoutSetting<&NetLayoutSettings::compactsFixedPositions>(Setting::compactsFixedPositions),
    value(
        Setting::matrixPlace,
        [](YcNetNodeLayouter& layouter, MatrixPlace place) { setMatrixPlace(layouter, place); },
        [](YcNetNodeLayouter& layouter) { return layouter.settings.matrixPlace; }),
    value<setBundleSide, bundleSideOf>(Setting::bundleSide),
    layoutSetting<&NetLayoutSettings::ignoresClusterCells>(Setting::ignoresClusterCells),
    value(
        Setting::usesClusterCells,
        [](YcNetNodeLayouter& layouter, bool on) { layouter.settings.ignoresClusterCells = !on; },
        [](YcNetNodeLayouter& layouter) { return !layouter.settings.ignoresClusterCells; }),

    sets<changeList<&Given::links, YcProjectLink, true>>(Setting::addLink).on(kNoTemplate),
    sets<changeList<&Given::links, YcProjectLink, false>>(Setting::removeLink).on(kNoTemplate),
    gets<walkList<&Given::links, YcProjectLink, true>>(Setting::firstLink).on(kNoTemplate),
    gets<walkList<&Given::links, YcProjectLink, false>>(Setting::nextLink).on(kNoTemplate),
    sets<changeList<&Given::nodes, YcProjectNode, true>>(Setting::addNode).on(kNoTemplate),
    sets<changeList<&Given::nodes, YcProjectNode, false>>(Setting::removeNode).on(kNoTemplate),
    gets<walkList<&Given::nodes, YcProjectNode, true>>(Setting::firstNode).on(kNoTemplate),
    gets<walkList<&Given::nodes, YcProjectNode, false>>(Setting::nextNode).on(kNoTemplate),

    gets(Setting::emptyResults, [](YcNetNodeLayouter&, YcUserCltn&) {}).on(kFillsCollection),
    answers<Result::ok>(Setting::ignored),
    storedAs<bool, Setting::stored15>(),
    storedAs<bool, Setting::stored18>(),
    storedAs<bool, Setting::stored23>(),
    storedAs<bool, Setting::stored44>(),
    storedAs<bool, Setting::stored46>(),
    storedAs<bool, Setting::stored53>(),
    storedAs<bool, Setting::stored54>(),
    storedAs<bool, Setting::stored1075>(),
    storedAs<bool, Setting::stored1079>(),
    storedAs<bool, Setting::stored1081>(),
    storedAs<bool, Setting::stored1104>(),
    storedAs<bool, Setting::stored1131>(),
    storedAs<bool, Setting::stored1132>(),
    storedAs<bool, Setting::stored1204>(),
    storedAs<bool, Setting::stored1393>(),
    storedAs<bool, Setting::stored1472>(),
    storedAs<uint8_t, Setting::stored17>(),
    storedAs<uint16_t, Setting::stored1086>(),
    storedAs<int32_t, Setting::stored1087>(),
    storedAs<int32_t, Setting::stored1111>(),
    storedAs<uint16_t, Setting::stored1179, int32_t(MatrixPlace::none)>(),
    storedAs<int32_t, Setting::stored1247>(),
    storedSwitch<Stored1098, Setting::stored1098>(),
    storedSwitch<Stored1103, Setting::stored1103>(),
    storedSwitch<Stored1148, Setting::stored1148, false>(),
});

// Runs before a row of the node layouters' table. The template is tested first, so a row that it
// doesn't have is an unknown attribute even when the result pointer is missing as well.
int checkLayouterAccess(Call& call, uint32_t needs) {
  const bool isTemplate = call.object == &defaultLayouterOf(call.system);
  if (isTemplate && (needs & kNoTemplate)) return Result::unknownAttribute;
  const int result = needResultPointer(call, needs);
  // For rows that fill a collection, a missing pointer is reported as outOfRange instead of
  // noResultPointer.
  return result != Result::ok && (needs & kFillsCollection) ? Result::outOfRange : result;
}

constexpr Attributes kNodeLayouter{.rows = kNodeLayouterRows, .before = checkLayouterAccess};

constexpr AttributeRows kRightDownRows =
    attributes({readsAs<LayouterKind::rightDownLinks>(LayouterAttr::kind)});
constexpr Attributes kRightDownLayouter{
    .rows = kRightDownRows, .before = needResultPointer, .unknownSet = Result::wrongObject};

constexpr AttributeRows kOptimizerRows =
    attributes({readsAs<LayouterKind::linkOptimizer>(LayouterAttr::kind)});
constexpr Attributes kOptimizer{.rows = kOptimizerRows, .before = needResultPointer};

// Handle 0 is the template of node layouters.
int accessLayouter(YcClient& client, Handle handle, const Call& call) {
  KlObject& object = handle == 0 ? defaultLayouterOf(call.system) : client.find(handle);
  if (is<YcNetNodeLayouter>(object)) return kNodeLayouter.access(object, call);
  if (is<YcLinkType>(object)) return kLinkTypeAttributes.access(object, call);
  if (is<YcLinkOptimizer>(object)) return kOptimizer.access(object, call);
  // The last kind is demanded rather than tested for, so an object that is no layouter or link
  // type at all is refused here.
  return kRightDownLayouter.access(objectAs<YcRightDownLinkLayouter>(object), call);
}

}  // namespace

int needResultPointer(Call& call, uint32_t) {
  return call.sets || call.outputs.value ? Result::ok : Result::noResultPointer;
}

// A null object comes out as null, since dynamic_cast passes null through.
YcStructure* netOf(KlObject* object) {
  const auto* const project = dynamic_cast<YcProject*>(object);
  return project ? &project->getMainNet() : dynamic_cast<YcStructure*>(object);
}

}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(Layouter, kLayouterKind)

int ycSetLayouterAttr(YcClientId clientId, YcHandle layouter, int32_t attribute, int32_t value,
                      YcText text) {
  return command(__func__, clientId, {layouter, attribute, value, text}, [&](YcClient& client) {
    return accessLayouter(client, layouter, Call::toSet(client.system(), attribute, value, text));
  });
}

int ycGetLayouterAttr(YcClientId clientId, YcHandle layouter, int32_t attribute, int32_t* value,
                      int32_t size, char16_t* buffer) {
  const Outputs outputs{value, {size, buffer}};
  return query(__func__, clientId, {layouter, attribute, &outputs}, [&](YcClient& client) {
    return accessLayouter(client, layouter, Call::toGet(client.system(), attribute, outputs));
  });
}

// Runs a layouter on the chart and nodes of this call, not on those it was given by attributes,
// which stay as they are. Its settings, its net and its clusters do count.
int ycPosNodesByLayouter(YcClientId clientId, YcHandle layouter, YcHandle chart, YcHandle nodes,
                         YcHandle reference, int32_t flag) {
  return command(
      __func__, clientId, {layouter, chart, nodes, reference, flag}, [&](YcClient& client) {
        const auto& running = client.find<YcNetNodeLayouter>(layouter);
        YcUserCltn* const chosen = client.findOrNull<YcUserCltn>(nodes);
        // Looked up for the check of the handle alone; the object that it finds is not passed to
        // the layout.
        client.findOrNull(reference);
        // The chart is found as any chart first and then narrowed, so that one of another kind
        // gives notANetChart rather than the result for an unknown handle.
        layOut(running, objectAs<YcNetChart>(client.find<YcChart>(chart), Result::notANetChart),
               chosen ? std::optional(membersOf(*chosen)) : std::nullopt);
      });
}

int ycOptimizeLinks(YcClientId clientId, YcHandle optimizer, YcHandle chartHandle, YcHandle links) {
  return command(__func__, clientId, {optimizer, chartHandle, links}, [&](YcClient& client) {
    YcChart& chart = client.find<YcChart>(chartHandle);
    // optimize is static and takes nothing from the optimizer, so this lookup serves to check the
    // handle.
    client.find<YcLinkOptimizer>(optimizer);
    client.find(links);
    LinkList chosen;
    for (YcProjectLink& link : YcDispatcher<YcProjectLink>(client.system(), links)) {
      chosen.push_back(&link);
    }
    YcLinkOptimizer::optimize(chart, chosen);
  });
}
