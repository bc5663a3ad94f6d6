// The attributes that a node has in a bar chart. Of these a legend node has the layers only.

#include "api/commands/shown_calls.h"
#include "api/objects/project/items.h"
#include "api/typed/nodes.h"
#include "calendar/api_objects.h"
#include "engine/core/bars/bar_chart.h"
#include "engine/core/bars/bar_node.h"
#include "engine/core/bars/sub_rows.h"
#include "engine/core/chart/blinking.h"
#include "engine/core/data/collections.h"
#include "engine/graph/legend.h"
#include "engine/layers/compound.h"
#include "engine/layers/layer_dates.h"
#include "engine/links/layer_port.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/rect.h"
#include "engine/scales/curves/curve_data.h"

namespace api {
namespace {

// A null box passes the check and is handed on, so that a node can be without one.
void setBox(YcBarNode& node, YcBox* box) {
  if (box && box->getChart() != node.getChart()) refuse(Result::foreignObject);
  node.setBox(box);
}

// Layers

std::vector<YcLayerDef*> layersIn(YcUserCltn& collection) {
  std::vector<YcLayerDef*> layers;
  for (YcLayerDef& layer :
       YcDispatcher<YcLayerDef>(*collection.getSystem(), collection.handles())) {
    layers.push_back(&layer);
  }
  return layers;
}

// `change` is given the bar, or the legend node: both have layers.
template <class Change>
void changeLayers(YcStructNode& node, Change change) {
  if (auto* const barNode = kindCast<YcBarNode>(&node)) change(barNode->getBar());
  if (auto* const legend = kindCast<YcLegendNode>(&node)) change(*legend);
}

// Takes a single layer or a collection of them. A bar gets a collection in one call; for other
// nodes the function calls itself with each layer, which ends in the first branch.
void addLayers(YcStructNode& node, KlObject& given) {
  auto* const collection = kindCast<YcUserCltn>(&given);
  if (!collection) {
    YcLayerDef& layer = objectAs<YcLayerDef>(given, Result::wrongClass);
    changeLayers(node, [&](auto& owner) { owner.addLayer(layer); });
  } else if (auto* const barNode = kindCast<YcBarNode>(&node)) {
    barNode->getBar().addLayers(layersIn(*collection));
  } else {
    for (YcLayerDef* layer : layersIn(*collection)) addLayers(node, *layer);
  }
}

void removeLayer(YcStructNode& node, YcLayerDef& layer) {
  changeLayers(node, [&](auto& owner) { owner.removeLayer(layer); });
}

void removeAllLayers(YcStructNode& node) {
  changeLayers(node, [](auto& owner) { owner.removeAllLayers(); });
}

// No chart node is made to have no layers.
void setLayers(YcProjectNode& node, YcUserCltn* layers, Call& call) {
  // With layers the chart node is made if need be; without, it is only looked for, and a node that
  // has none is done already.
  YcStructNode* const chartNode =
      layers ? node.getChartNode(*call.chart) : node.findChartNode(*call.chart);
  if (!chartNode) return;
  YcCompoundObj& bar = objectAs<YcBarNode>(*chartNode, Result::wrongClass).getBar();
  // A null collection becomes an empty list, so it takes all layers off the bar.
  bar.setLayers(layers ? layersIn(*layers) : std::vector<YcLayerDef*>());
}

// The owner remembers how far the walk has got, since the next step is given no layer to go on
// from. A walk must therefore begin with the first, and two walks over one node disturb each
// other.
template <bool first>
YcLayerDef* walkLayers(YcStructNode& node) {
  const auto step = [](auto& owner) {
    return first ? owner.getFirstLayerDef() : owner.getNextLayerDef();
  };
  auto* const barNode = kindCast<YcBarNode>(&node);
  return barNode ? step(*barNode) : step(objectAs<YcLegendNode>(node));
}

// Uses the node's own walk, so a caller in the middle of asking for firstLayer and nextLayer loses
// its place.
void collectLayers(YcStructNode& node, std::vector<Handle>& layers) {
  layers.reserve(4);
  for (auto* layer = walkLayers<true>(node); layer; layer = walkLayers<false>(node)) {
    layers.push_back(handleOf(layer));
  }
}

int32_t widthOfLayer(YcBarNode& node, YcLayerDef& layer) {
  const std::optional<RectWd> box = layerBoxOf(node, layer);
  // A missing box and one of width 0 both give -1, so 0 is never returned.
  return box && widthOf(*box) != 0 ? widthOf(*box) : -1;
}

// Labels; the layer is the context of the call

YcLayerDef* layerOf(const Call& call) { return dynamic_cast<YcLayerDef*>(call.context); }

void markLabelField(YcBarNode& node, MarkType type, Call& call) {
  // byFormat isn't stored as such: it is replaced here by the mark type that the project node has
  // for its fields.
  if (type == MarkType::byFormat) type = projectNodeOf(node)->fieldMarkType;
  node.setLayerFieldMark(layerOf(call), type, call.text());
}

// Ending the editing passes byFormat, which markLabelField turns into the project node's type, so
// the field goes back to its usual mark and not to none.
void editLabelField(YcBarNode& node, bool edits, Call& call) {
  markLabelField(node, edits ? MarkType::editing : MarkType::byFormat, call);
}

void setLabelEditWindow(YcBarNode& node, Call& call) {
  // The chart gets the pointer even if the bar has no such layer object.
  if (YcLayerObj* const layer = node.findLayerObj(layerOf(call))) layer->setEditValue(call.pointer);
  call.chart->editValue = call.pointer;
}

int fillLabelFieldRect(YcBarNode& node, YcRect& rect, Call& call) {
  RectWd box = rect.getRect();
  const int result = node.getFieldRect(layerOf(call), call.text(), box);
  // The rectangle's present bounds go in with the call, and the result is written back only on
  // success, so a failure leaves the rectangle as it was.
  if (result == Result::ok) rect.setRect(box);
  return result;
}

// The bar

void setLayersBlink(YcCompoundObj& bar, bool blinks, Call& call) {
  YcChart& chart = *call.chart;
  bar.blinks = blinks;
  // If the chart's blinking is in its lit phase, the bar is switched at once to be in step with
  // the others, and is redrawn only if the switch reports true.
  if (chart.blinking().isLit() && bar.setAlternativeHilites(blinks))
    chart.invalidateGraphObject(&bar);
  blinks ? chart.addBlinkingObject(bar) : chart.removeBlinkingObject(bar);
}

int subRowIndexOf(const YcBarNode& node) {
  const YcBand* const own = node.getRow();
  // A row without a parent has no sub-rows to count among, and answers 0 like a first sub-row. The
  // third one gives 2.
  if (!own || !own->getParentBand()) return 0;
  const std::vector<YcGraphObjBand*> subRows = subRowsOf(*own->getParentBand());
  return static_cast<int>(std::ranges::find(subRows, own) - subRows.begin());
}

constexpr Needs kOfBarNode = Needs::barChart | Needs::chartNode;

// A legend node lets these pass.
constexpr Attribute ofBarNode(Attribute row) { return row.on(kOfBarNode).otherClassIs(Result::ok); }
constexpr Attribute ofBar(Attribute row) { return ofBarNode(row).on(kOfBarNode | Needs::body); }

// kOfBarNode demands a chart node, so most rows work only on nodes that the chart has. The setter
// for the whole list of layers asks for a bar chart alone, because setLayers finds or makes the
// chart node itself.
constexpr AttributeRows kBarNodeRows = attributes({
    sets<addLayers>(ChartNodeAttr::addLayer).on(kOfBarNode),
    sets<removeLayer>(ChartNodeAttr::removeLayer).on(kOfBarNode | Needs::optional),
    sets<removeAllLayers>(ChartNodeAttr::removeAllLayers).on(kOfBarNode | Needs::optional),
    sets(ChartNodeAttr::removeAllLayersWithoutLayout,
         [](YcBarNode& node) {
           node.getBar().removeAllLayers(false);
           for (const Ref<YcPort>& port : node.getPorts()) {
             // Else the layers could not be deleted. Such a port is on the bar's usual layer.
             if (auto* const own = dynamic_cast<YcLayerPort*>(port.get()))
               own->setLayerDef(nullptr);
           }
         })
        .on(kOfBarNode | Needs::optional)
        .otherClassIs(Result::wrongClass),
    sets<setLayers>(ChartNodeAttr::layers).on(Needs::barChart),
    gets<walkLayers<true>>(ChartNodeAttr::firstLayer).on(kOfBarNode),
    gets<walkLayers<false>>(ChartNodeAttr::nextLayer).on(kOfBarNode),
    ofBarNode(gets(ChartNodeAttr::hasLayer,
                   [](YcBarNode& node, YcLayerDef& layer) -> std::u16string_view {
                     // The addresses of the first characters give both branches one pointer type,
                     // whatever the lengths of the two strings. The view owns nothing, so these
                     // must be constants that outlive the call.
                     return node.findLayerObj(&layer) ? &kLayerAssigned[0] : &kLayerNotAssigned[0];
                   })),
    ofBarNode(gets<widthOfLayer>(ChartNodeAttr::layerWidth)),

    ofBarNode(sets(ChartNodeAttr::markLayer,
                   [](YcBarNode& node, YcLayerDef& layer) {
                     // The call names no mark type, so the one that the bar chart has for layers
                     // is used. Fields have their own in the same way, and unmarking sets none for
                     // either.
                     node.setLayerMarkType(&layer, node.getBarChart().getLayerMarkType());
                   })),
    ofBarNode(sets(
        ChartNodeAttr::unmarkLayer,
        [](YcBarNode& node, YcLayerDef& layer) { node.setLayerMarkType(&layer, MarkType::none); })),
    ofBarNode(sets(ChartNodeAttr::markLayerField,
                   [](YcBarNode& node, YcLayerDef& layer, std::u16string_view field) {
                     node.setLayerFieldMark(&layer, node.getBarChart().getLayerFieldMarkType(),
                                            field);
                   })),
    ofBarNode(sets(ChartNodeAttr::unmarkLayerField,
                   [](YcBarNode& node, YcLayerDef& layer, std::u16string_view field) {
                     node.setLayerFieldMark(&layer, MarkType::none, field);
                   })),
    ofBarNode(sets<markLabelField>(ChartNodeAttr::layerFieldMarkType)),
    ofBarNode(sets<editLabelField>(ChartNodeAttr::editLayerField)),
    ofBarNode(sets<setLabelEditWindow>(ChartNodeAttr::layerEditWindow)),
    ofBarNode(gets<fillLabelFieldRect>(ChartNodeAttr::layerFieldRect)),

    sets<setLayersBlink>(ChartNodeAttr::layersBlink).on(Needs::body).otherClassIs(Result::ok),
    gets<&YcCompoundObj::blinks>(ChartNodeAttr::layersBlink).on(Needs::body),
    ofBar(value<&YcCompoundObj::hotRegionMargin>(ChartNodeAttr::hotRegionMargin)),
    ofBarNode(value<setBox, &YcBarNode::getBox>(ChartNodeAttr::box)),
    ofBarNode(value<&YcBarNode::rowKey>(ChartNodeAttr::rowKey)),
    ofBarNode(value<&YcBarNode::subRowCode>(ChartNodeAttr::subRowCode)),
    ofBarNode(gets<subRowIndexOf>(ChartNodeAttr::subRowIndex)),
    ofBarNode(value<&YcBarNode::excludedFromOverlapBar>(ChartNodeAttr::excludedFromOverlapBar)),
});

// Can put the node into the chart. No chart node at all is reported as an unknown chart kind, one
// that isn't a bar node as a wrong class.
YcBarNode& barNodeFor(YcClient& client, Handle chart, YcProjectNode& node) {
  YcStructNode* const chartNode = node.getChartNode(client.find<YcChart>(chart));
  if (!chartNode) refuse(Result::unknownChartKind);
  return objectAs<YcBarNode>(*chartNode, Result::wrongClass);
}

// The handle interface takes layers as a collection, so the trace shows one being created, filled
// in the given order, assigned and deleted again.
void showLayers(YcClient& client, YcBarNode& node, std::span<const Handle> layers) {
  const ShownObject all;
  showCall(client, "ycCreateCltn", client.id(), int32_t(CollectionKind::ordered), all);
  for (const Handle layer : layers) showCall(client, "ycAddToCltn", all, layer, 1);
  showSetting(client, "ycSetNodeAttr", handleOf(node.getChart()), handleOf(projectNodeOf(node)), 0,
              ChartNodeAttr::layers, all);
  showCall(client, "ycDeleteCltn", all);
}

bool setLayersOf(YcClient& client, YcBarNode& node, std::span<const Handle> layers) {
  std::vector<YcLayerDef*> wanted;
  wanted.reserve(layers.size());
  // Every handle is looked up before anything is shown or changed, so a bad one among them leaves
  // the bar with its old layers.
  for (const Handle layer : layers) wanted.push_back(&client.find<YcLayerDef>(layer));
  if (client.line) showLayers(client, node, layers);
  return node.getBar().setLayers(std::move(wanted));
}

BarSpan spanOf(const YcBarNode& node) {
  BarSpan span;
  const LayerData data = node.getBar().getLayerData();
  for (const Ref<YcLayerObj>& layer : node.getBar().getLayerObjs()) {
    const YcLayerDef& shown = layer->getLayerDef();
    const Seconds start = timeAt(data.record, shown.startDateField);
    // A start of 0 is a layer without a date, which would otherwise drag the span back to 0.
    if (start == 0) continue;
    // A symbol is a single moment, so its start is its end too.
    const Seconds end = shown.isSymbol() ? start : endDateOf(shown, data);
    // While the span has no start, std::min would keep the 0, hence the test. Layers from 200 to
    // 300 and from 100 to 0 give a span from 100 to 300: the layer's start takes part in the end,
    // so an end that is missing or too early does no harm.
    span.start = span.start == 0 ? start : std::min(span.start, start);
    span.end = std::max({span.end, start, end});
    span.hasDuration |= !shown.isSymbol() && durationOf(shown, data).has_value();
  }
  return span;
}

}  // namespace

int getLayersOf(YcClientId clientId, Handle chart, Handle handle, std::vector<Handle>* layers) {
  return query(blind(kReading), clientId, {}, [&](YcClient& client) {
    const auto& node = client.find<YcProjectNode>(handle);
    // Only looks for the chart node, as a query must not put the node into the chart. Without one,
    // the vector is left as it came.
    if (YcStructNode* const own = node.findChartNode(client.find<YcChart>(chart)))
      collectLayers(*own, *layers);
  });
}

int setLayersOf(YcClientId clientId, Handle chart, Handle handle, std::span<const Handle> layers,
                bool* hadOthers) {
  return command(blind(kSeveral), clientId, {}, [&](YcClient& client) {
    // The flag is written last, so a call that is refused on the way leaves it untouched.
    YcBarNode& node = barNodeFor(client, chart, client.find<YcProjectNode>(handle));
    *hadOthers = setLayersOf(client, node, layers);
  });
}

int setUpBar(YcClientId clientId, Handle chart, Handle handle, const BarSetup& setup,
             bool* hadOtherLayers) {
  return command(blind(kSeveral), clientId, {}, [&](YcClient& client) {
    // A scope of 0 shows an attribute of the project node, the chart's handle one that the node
    // has in that chart.
    const auto show = [&](Handle scope, int32_t attribute, int32_t value) {
      showSetting(client, "ycSetNodeAttr", scope, handle, 0, attribute, value);
    };
    show(0, NodeAttr::calendar, setup.calendar);
    auto& node = client.find<YcProjectNode>(handle);
    node.setCalendar(client.findOrNull<calendar::GsCalendar>(setup.calendar, Result::wrongClass));
    show(0, NodeAttr::bandMarking, int32_t(setup.bandMarking));
    node.setBandMarking(setup.bandMarking);
    show(chart, ChartNodeAttr::subRowCode, setup.subRowCode);
    // By now the project node has its calendar and band marking, so a chart node made here can
    // already find them. The layers come last, when everything else about the bar is set.
    YcBarNode& barNode = barNodeFor(client, chart, node);
    barNode.subRowCode = setup.subRowCode;
    show(chart, ChartNodeAttr::excludedFromOverlapBar, setup.excludedFromOverlapBar);
    barNode.excludedFromOverlapBar = setup.excludedFromOverlapBar;
    *hadOtherLayers = setLayersOf(client, barNode, setup.layers);
  });
}

int getBlockOf(YcClientId clientId, Handle chart, Handle handle, Handle layer, BarBlock* block) {
  return query(blind(kReading), clientId, {}, [&](YcClient& client) {
    const CurveBlock found = blockOf(client.find<YcProjectNode>(handle),
                                     client.find<YcLayerDef>(layer), client.find<YcChart>(chart));
    *block = {found.from, found.to, handleOf(found.calendar)};
  });
}

int getSpansOf(YcClientId clientId, Handle chartHandle, std::span<const Handle> nodes,
               std::vector<BarSpan>* spans) {
  return query(blind(kReading), clientId, {}, [&](YcClient& client) {
    const YcChart& chart = client.find<YcChart>(chartHandle);
    spans->reserve(nodes.size());
    for (const Handle handle : nodes) {
      const YcStructNode* const own = client.find<YcProjectNode>(handle).findChartNode(chart);
      const auto* const node = kindCast<const YcBarNode>(own);
      // Nodes that aren't in the chart, or aren't bar nodes, get an empty span instead of being
      // skipped. So, with a vector that was empty, spans[i] belongs to nodes[i].
      spans->push_back(node ? spanOf(*node) : BarSpan());
    }
  });
}

std::optional<RectWd> layerBoxOf(const YcBarNode& node, const YcLayerDef& definition) {
  const YcLayerObj* const layer = node.findLayerObj(&definition);
  const std::optional<BarSite> site = node.getBar().getSite();
  // A box needs the layer on this bar, a site for the bar, and a node that has been placed. If one
  // is lacking there is no box, which widthOfLayer reports as -1.
  return layer && site && node.isPlaced() ? layer->getRectangle(*site) : std::nullopt;
}

constexpr Attributes kBarNodeAttributes{.rows = kBarNodeRows, .before = findChartNodeFor};

}  // namespace api
