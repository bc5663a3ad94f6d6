/*
 * Binds the wrappers of nodes and links to the engine. Two families name the functions that
 * create, delete, write and read these objects, and two template families derived from them serve
 * the defaults of new ones. An aspect pairs an object with a chart or a structure, so that
 * attribute calls reach what the object has in that place. Other methods send handles through
 * `call` and turn handles that come back into wrappers again, which yields null or a shorter list
 * where a handle has no wrapper.
 */
#include "wrapper/nodes.h"

#include "api/typed/links.h"
#include "api/typed/nodes.h"
#include "wrapper/appearance.h"
#include "wrapper/calendars.h"
#include "wrapper/chart.h"
#include "wrapper/collections.h"
#include "wrapper/core/family.h"
#include "wrapper/layouters.h"
#include "wrapper/project.h"

namespace wrapper {
namespace {

// A pointer goes through an engine call of its own. The other forms share one call, which gets the
// number and the text together.
int writeNode(YcClientId client, Handle node, const Access& access) {
  if (access.form == Access::Form::pointer) {
    return ycSetNodePtrAttr(client, access.chart, node, access.layer, access.id, access.pointer);
  }
  return ycSetNodeAttrEx(client, access.chart, node, access.layer, access.id, access.value,
                         access.text.c_str());
}

// One call serves both kinds of answer: the number lands in `access.value`, the text in the
// caller's buffer, whose size goes along as its limit.
int readNode(YcClientId client, Handle node, Access& access, Buffer buffer) {
  return ycGetNodeAttrEx(client, access.chart, node, access.layer, access.id, &access.value,
                         buffer.size, buffer.units);
}

// Unlike a node, a link hands on neither a layer nor a pointer: those two fields of the access are
// ignored here.
int writeLink(YcClientId client, Handle link, const Access& access) {
  return ycSetLinkAttr(client, access.chart, link, access.id, access.value, access.text.c_str());
}

int readLink(YcClientId client, Handle link, Access& access, Buffer buffer) {
  return ycGetLinkAttr(client, access.chart, link, access.id, &access.value, buffer.size,
                       buffer.units);
}

constexpr Family kNodes{.type = ObjectType::node,
                        .create = api::createHeldNode,
                        .remove = ycDeleteNode,
                        .write = writeNode,
                        .read = readNode,
                        .counted = true,
                        .staysWithParent = true};
constexpr Family kLinks{.type = ObjectType::link,
                        .create = ycCreateLink,
                        .remove = ycDeleteLink,
                        .write = writeLink,
                        .read = readLink,
                        .staysWithParent = true};
// Derived at compile time, so a change to the families above carries over to the defaults. They
// have to be defined after them.
constexpr Family kNodeTemplate = templateOf(kNodes);
constexpr Family kLinkTemplate = templateOf(kLinks);

// To the engine, no chart means all charts and no structure the project's. So a place that has gone
// answers for the object, and refuses like any wrapper without a handle.
template <class Names>
AspectOf<Names> aspectIn(const GfObject& place, const GfObject& object) {
  // The place goes into `.chart` even where it is a structure, since both travel in the same field
  // of the access.
  return {place.getHandle() != 0 ? object : place, {.chart = &place}};
}

// Keeps order and duplicates, and gives an empty list for an empty span. No pointer in it may be
// null, as each is followed.
std::vector<Handle> handlesOf(std::span<const GfLayer* const> layers) {
  std::vector<Handle> handles;
  handles.reserve(layers.size());
  for (const GfLayer* const layer : layers) handles.push_back(layer->getHandle());
  return handles;
}

}  // namespace

// Nodes

GfNode::GfNode(GfObject& parent, NodeKind kind)
    : Typed(kNodes, projectFor(parent), int32_t(kind)) {}
// Stands for a node that the engine has already, without owning it; the constructor above has a
// new one created.
GfNode::GfNode(GfClient& client, Handle handle)
    : Typed(kNodes, client, handle, Ownership::refers) {}

AspectOf<ChartNodeAttr> GfNode::in(const GfChart& chart) const {
  return aspectIn<ChartNodeAttr>(chart, *this);
}

AspectOf<NodeAttr> GfNode::in(const GfStructure& structure) const {
  // The project's own structure is expressed by an empty access, because that is how the engine
  // names it. Its handle is not looked at.
  if (structure.isOfProject()) return {*this, {}};
  return aspectIn<NodeAttr>(structure, *this);
}

// The client or the chart is only the object that the calls go through. The family in the access
// turns them away from its own attributes to those of the template.
AspectOf<NodeAttr> GfNode::defaults(GfClient& client) { return {client, {&kNodeTemplate}}; }
AspectOf<ChartNodeAttr> GfNode::defaults(GfChart& chart) {
  return {chart, {&kNodeTemplate, &chart}};
}

// Count and list are read through the same aspect, so both speak of the same net. With a count of
// 3, the indices 0 to 2 give a neighbour, while −1 and 3 give null before the list is read.
GfNode* GfNode::getNeighbour(const NodeAttr::Get<int>& count, const NodeAttr::Get<NodeAttr>& list,
                             int32_t index, const GfStructure* net) const {
  const AspectOf<NodeAttr> node = net ? in(*net) : AspectOf<NodeAttr>(*this, {});
  return index >= 0 && index < node.get(count) ? node.get(list[index]) : nullptr;
}

GfNode* GfNode::getPredecessor(int32_t index, const GfStructure* net) const {
  return getNeighbour(NodeAttr::predecessorCount, NodeAttr::predecessor, index, net);
}

GfNode* GfNode::getSuccessor(int32_t index, const GfStructure* net) const {
  return getNeighbour(NodeAttr::successorCount, NodeAttr::successor, index, net);
}

// A chart that has lost its handle doesn't widen the change to all charts: `in` then answers with
// an aspect of the chart itself, which refuses. Only a null pointer means all of them.
int GfNode::setCalendar(const GfChart* chart, const GfCalendar* calendar) {
  return chart ? in(*chart).set(NodeAttr::calendar, calendar) : set(NodeAttr::calendar, calendar);
}

int GfNode::addHighlight(const GfChart& chart, const GfHighlight& highlight) {
  return call(ycAddNodeHlt, chart.getHandle(), getHandle(), highlight.getHandle());
}

int GfNode::collapseInStructure(const GfChart& chart, const GfStructure* clusters) {
  return changeInStructure(ycCollapseNodeInStructure, chart, clusters);
}

int GfNode::expandInStructure(const GfChart& chart, const GfStructure* clusters) {
  return changeInStructure(ycExpandNodeInStructure, chart, clusters);
}

// Collapsing and expanding take the same arguments, so the engine function is a parameter and the
// rest is shared.
int GfNode::changeInStructure(StructureChange change, const GfChart& chart,
                              const GfStructure* clusters) {
  Handle project = 0;
  // The change needs the handle of the project as its first argument, so it is looked up from the
  // node beforehand. The other two outputs aren't wanted.
  call(ycGetIDFromSystem, getHandle(), &project, nullptr, nullptr);
  return call(change, project, getHandle(), handleOf(clusters), chart.getHandle(), 0, 0);
}

int GfNode::removeHighlight(const GfChart& chart, const GfHighlight& highlight) {
  return call(ycRemoveNodeHlt, chart.getHandle(), getHandle(), highlight.getHandle());
}

int GfNode::getRow(const GfChart& chart) const {
  // Starts at 0, so that a call that writes nothing gives the same answer as a node that isn't
  // shown.
  int32_t row = 0;
  call(api::getRowOf, chart.getHandle(), getHandle(), &row);
  return row;
}

int GfNode::placeInRow(const GfChart& chart, int row) {
  return call(api::placeInRow, chart.getHandle(), getHandle(), row);
}

std::vector<GfLayer*> GfNode::getLayers(const GfChart& chart) const {
  std::vector<Handle> handles;
  call(api::getLayersOf, chart.getHandle(), getHandle(), &handles);
  std::vector<GfLayer*> layers;
  layers.reserve(handles.size());
  for (const Handle handle : handles) {
    // Handles without a wrapper are left out. Of the handles 5, 6 and 7 with none for 6, two
    // layers remain, so an index here need not match the engine's.
    if (auto* const layer = wrapperOf<GfLayer>(handle)) layers.push_back(layer);
  }
  return layers;
}

bool GfNode::setLayers(const GfChart& chart, std::span<const GfLayer* const> layers) {
  // Starts false, so that a call that never sets it reports no layers as displaced.
  bool hadOthers = false;
  call(api::setLayersOf, chart.getHandle(), getHandle(), handlesOf(layers), &hadOthers);
  return hadOthers;
}

bool GfNode::setUpBar(const GfChart& chart, const BarSetup& setup) {
  // Held in a local, so that the handles last until the call below has returned.
  const std::vector<Handle> layers = handlesOf(setup.layers);
  bool hadOtherLayers = false;
  call(api::setUpBar, chart.getHandle(), getHandle(),
       api::BarSetup{handleOf(setup.calendar), setup.bandMarking, setup.subRowCode,
                     setup.excludedFromOverlapBar, layers},
       &hadOtherLayers);
  return hadOtherLayers;
}

GfNode::Block GfNode::getBlock(const GfChart& chart, const GfLayer& layer) const {
  api::BarBlock block;
  call(api::getBlockOf, chart.getHandle(), getHandle(), layer.getHandle(), &block);
  // The calendar comes as a handle and leaves as a wrapper. Blocks therefore compare their
  // calendars by address, not by content.
  return {block.start, block.end, wrapperOf<GfCalendar>(block.calendar)};
}

std::optional<Point> GfNode::getCoord(const GfChart& chart, BoxMeasure measure,
                                      const GfLayer* layer) const {
  return askForPoint([&](int32_t* x, int32_t* y) {
    return call(ycGetNodeCoordEx, chart.getHandle(), getHandle(), handleOf(layer), int32_t(measure),
                x, y);
  });
}

void GfNode::delegateSetFieldMarkType(GfObject&, GfChart& chart, TextView field, MarkType type) {
  // Field and type go down in one write, because the mark counts for that field only.
  in(chart).setWithText(ChartNodeAttr::markedField, type, field);
}

void GfNode::delegateUpdate(GfChart& chart) {
  // Both have to hold in this very chart, or no update is asked for. Visibility is read only once
  // the node is known to be shown.
  if (in(chart).get(ChartNodeAttr::isShown) && in(chart).get(ChartNodeAttr::visible)) {
    chart.update(this);
  }
}

// Links

GfLink::GfLink(GfProject& project) : Typed(kLinks, project, int32_t(LinkKind::inNet)) {}
// The project's own structure gives the same kind of link as the constructor that takes a project.
// Any other gives a standard one.
GfLink::GfLink(GfStructure& structure)
    : Typed(kLinks, structure,
            int32_t(structure.isOfProject() ? LinkKind::inNet : LinkKind::standard)) {}
GfLink::GfLink(GfClient& client, Handle handle)
    : Typed(kLinks, client, handle, Ownership::refers) {}

AspectOf<ChartLinkAttr> GfLink::in(const GfChart& chart) const {
  return aspectIn<ChartLinkAttr>(chart, *this);
}
AspectOf<LinkAttr> GfLink::defaults(GfClient& client) { return {client, {&kLinkTemplate}}; }
AspectOf<ChartLinkAttr> GfLink::defaults(GfChart& chart) {
  return {chart, {&kLinkTemplate, &chart}};
}

// Compares first to spare the engine a write without effect. Direction counts: for a link from 4
// to 7, setting 4 and 7 answers false, while 7 and 4 is sent on and answers true.
bool GfLink::setEnds(const GfNode& predecessor, const GfNode& successor) {
  Handle from = 0, to = 0;
  call(api::getEndsOf, getHandle(), &from, &to);
  if (from == predecessor.getHandle() && to == successor.getHandle()) return false;
  call(api::setEndsOf, getHandle(), predecessor.getHandle(), successor.getHandle());
  return true;
}

bool GfLink::hasBothEnds() const {
  // A handle of 0 means a missing end. As both start there, a query that fills in nothing counts
  // as having none.
  Handle from = 0, to = 0;
  call(api::getEndsOf, getHandle(), &from, &to);
  return from != 0 && to != 0;
}

int GfLink::addHighlight(const GfChart& chart, const GfHighlight& highlight) {
  return call(ycAddLinkHlt, chart.getHandle(), getHandle(), highlight.getHandle());
}

int GfLink::removeHighlight(const GfChart& chart, const GfHighlight& highlight) {
  return call(ycRemoveLinkHlt, chart.getHandle(), getHandle(), highlight.getHandle());
}

// Compares nothing itself: it swaps the wrappers for their handles and sends all five parts in one
// call.
int GfLink::setLook(const GfChart& chart, const LinkLook& look) {
  const api::LinkLook own{.hilite = look.highlight.getHandle(),
                          .startSymbol = look.startSymbol,
                          .endSymbol = look.endSymbol,
                          .linkType = look.router.getHandle(),
                          .routingKind = look.routing};
  return call(api::setLookOf, chart.getHandle(), getHandle(), own);
}

std::optional<Point> GfLink::getCoord(const GfChart& chart, BoxMeasure measure) const {
  return getCoord(chart, int32_t(measure));
}

std::optional<Point> GfLink::getCoord(const GfChart& chart, PathStep step) const {
  return getCoord(chart, int32_t(step));
}

// Box measures and path steps share the engine's one mode number, so no value may mean something
// different in the two enums. This overload is private to keep bare numbers out.
std::optional<Point> GfLink::getCoord(const GfChart& chart, int32_t mode) const {
  return askForPoint([&](int32_t* x, int32_t* y) {
    return call(ycGetLinkCoord, chart.getHandle(), getHandle(), mode, x, y);
  });
}

}  // namespace wrapper
