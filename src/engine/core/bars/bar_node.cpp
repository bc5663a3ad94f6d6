/*
 * Joins a chart node to the compound object, its bar, that holds the layers. The two point at each
 * other: the constructor or loading sets the link and the destructor clears it. Calls about layers
 * are passed on to the bar, while ports stay with the node. A port on top or bottom changes the
 * height of the bar, and a link at its side moves the labels, so the port methods report both to
 * the bar.
 */
#include "engine/core/bars/bar_node.h"

#include <algorithm>
#include <tuple>

#include "calendar/calendar.h"
#include "engine/core/bars/bar_chart.h"
#include "engine/core/project/project_node.h"
#include "engine/formats/fields/field.h"
#include "engine/layers/compound.h"
#include "engine/layers/layer_format.h"
#include "engine/layout/routing.h"
#include "engine/links/layer_port.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/position.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

// A port whose isA() gives any other class id yields null, and callers skip it.
YcLayerPort* asLayerPort(YcPort* port) {
  return port->isA() == YcLayerPort::classId ? static_cast<YcLayerPort*>(port) : nullptr;
}

}  // namespace

YcBarNode::YcBarNode() = default;

// The bar is owned by the project node, not by this one; here it only gets a pointer back.
YcBarNode::YcBarNode(YcBarChart& chart, YcProjectNode& node) : YcStructNode(&chart) {
  const auto bar = make<YcCompoundObj>(chart.getSystem());
  bar->setOwner(&node);
  bar->setBarNode(this);
  setCompoundObject(bar.get());
}

// The bar can outlive this node and would keep a dangling pointer. The test covers a node made for
// loading that has no bar yet.
YcBarNode::~YcBarNode() noexcept {
  if (YcCompoundObj* const bar = asBar(getCompoundObject())) bar->setBarNode(nullptr);
}

// The cast is unchecked. It holds because the constructor takes a YcBarChart and fields() rejects
// any other chart on loading.
YcBarChart& YcBarNode::getBarChart() const { return static_cast<YcBarChart&>(*chart_); }

// Must not be called on a node made for loading before fields() has given it a bar.
YcCompoundObj& YcBarNode::getBar() const {
  return static_cast<YcCompoundObj&>(*getCompoundObject());
}

void YcBarNode::setBox(YcBox* box) { box_ = box; }

// Layers without dates take no room, so other data may change the height of the row.
void YcBarNode::setDCArray(const DataRecord& data) {
  // The data goes in first, since the steps after it work from it. Links come last because their
  // ends depend on where the layers then lie.
  getBar().setDC(data);
  getBar().layersChanged();
  followFormat();
  rerouteLinksOfNode(*this);
}

// Layers

YcLayerObj* YcBarNode::findLayerObj(const YcLayerDef* definition) const {
  return getBar().findLayerObj(definition);
}

// The position is kept in the node, so there can be one walk at a time; starting a second one
// resets the first.
YcLayerDef* YcBarNode::getFirstLayerDef() {
  layersWalked = 0;
  return getNextLayerDef();
}

// With three layers the walk gives those at 2, 1 and 0, then null. The count stays at 3, so
// further calls give null too.
YcLayerDef* YcBarNode::getNextLayerDef() {
  const auto layers = getBar().getLayerObjs();
  return layersWalked < layers.size() ? &layers.rbegin()[layersWalked++]->getLayerDef() : nullptr;
}

// With three layers, index 0 is layer 0 if links look at the bottom first, else layer 2. The index
// must be below the number of layers; nothing checks it here.
YcLayerObj& YcBarNode::getLayerForLinks(LinkEnd end, std::size_t index) const {
  const LinkSettings& links = chart_->settings.links;
  const LinkLayer first = end == LinkEnd::start ? links.startLayer : links.endLayer;
  const auto layers = getBar().getLayerObjs();
  return *layers[first == LinkLayer::bottom ? index : layers.size() - 1 - index];
}

// The test for no layers is needed because getLayerForLinks would index an empty list.
YcLayerDef* YcBarNode::getEndLayerDef(LinkEnd end) const {
  return getBar().getLayerObjs().empty() ? nullptr : &getLayerForLinks(end, 0).getLayerDef();
}

void YcBarNode::setLayerMarkType(const YcLayerDef* definition, MarkType type) {
  if (YcLayerObj* const layer = findLayerObj(definition)) {
    layer->setMarkType(type);
    invalidate();
  }
}

void YcBarNode::setLayerFieldMark(const YcLayerDef* definition, MarkType type,
                                  std::u16string_view field) {
  if (YcLayerObj* const layer = findLayerObj(definition)) {
    layer->markField(type, field);
    // If the layer has no marked field after markField, the bar is given MarkType::none instead of
    // the type asked for.
    getBar().setOnlyFieldMark(layer->getMarkedField() ? type : MarkType::none, field);
    invalidate();
  }
}

int YcBarNode::getFieldRect(const YcLayerDef* definition, std::u16string_view name,
                            RectWd& rect) const {
  const YcLayerObj* const layer = findLayerObj(definition);
  // The caller's rectangle stays as it was here and for an unknown field. It is reset only when
  // the field exists but the label has no place.
  if (!layer || !definition->getLabelFormat()) return Result::ok;
  const YcFmtField* const field = definition->getLabelFormat()->getField(name);
  if (!field) return Result::unknownField;
  const std::optional<BarSite> site = getBar().getSite();
  const std::optional<PointWd> origin = site ? layer->layOutLabel(*site) : std::nullopt;
  rect = origin ? field->getRect(*origin) : RectWd{};
  return Result::ok;
}

KlObject* YcBarNode::identifyField(const YcLayerDef* definition, KlPainter& painter,
                                   const RectWd& rect, KlString& name) const {
  // Cleared first, so that no old name is left when the result is null.
  name.clear();
  const YcLayerObj* const layer = findLayerObj(definition);
  const std::optional<BarSite> site = getBar().getSite();
  return layer && site ? layer->identifyField(*site, painter, rect, name) : nullptr;
}

HotRegion YcBarNode::identifyHotRegion(PointWd point) const { return getBar().getHotRegion(point); }

PointWd YcBarNode::fitFormat() const {
  return getPlacementContainer() ? YcStructNode::fitFormat() : getBar().layOutNodeFormat();
}

// Ports

YcPort* YcBarNode::getPort(const PortRequest& request, bool* created) {
  if (created) *created = false;
  for (const Ref<YcPort>& port : getPorts()) {
    const YcLayerPort* const layerPort = asLayerPort(port.get());
    // The kind is not compared: a port with the same code and layer is returned even if the
    // request names another kind.
    if (layerPort && port->getCode() == request.code && layerPort->getLayerDef() == request.layer) {
      return port.get();
    }
  }
  if (!request.create) return nullptr;
  if (created) *created = true;
  const auto port =
      make<YcLayerPort>(chart_->getSystem(), request.code, request.kind, *this, request.layer);
  addPort(*port);
  // Comes after addPort so that getPortSides already counts the new port.
  if (request.code.isTopOrBottom()) portsChangedHeight();
  return port.get();
}

bool YcBarNode::removePort(YcPort& port) {
  // Read before the removal, which may drop the last reference to the port.
  const bool takesRoom = port.getCode().isTopOrBottom();
  if (!YcStructNode::removePort(port)) return false;
  if (takesRoom) portsChangedHeight();
  return true;
}

void YcBarNode::portsChangedHeight() {
  getBar().layersChanged();
  if (!chart_->isLayoutSuspended()) invalidate();
}

YcBarNode::PortSides YcBarNode::getPortSides(const YcLayerDef* definition) const {
  PortSides sides;
  for (const Ref<YcPort>& port : getPorts()) {
    const YcLayerPort* const layerPort = asLayerPort(port.get());
    if (!layerPort || !port->getCode().isTopOrBottom()) continue;
    const YcLayerDef* const own = layerPort->getLayerDef();
    // A port without a layer counts for both end layers, whatever its kind. If links start at the
    // bottom and end at the top of three layers, it counts for layers 0 and 2 but not for 1.
    const bool counts = own ? own == definition
                            : definition == getEndLayerDef(LinkEnd::start) ||
                                  definition == getEndLayerDef(LinkEnd::end);
    if (counts || !definition)
      (port->getCode().side() == Side::top ? sides.top : sides.bottom) = true;
  }
  return sides;
}

Sides<int32_t> YcBarNode::getRoomForLinks() const {
  Sides<int32_t> room;
  for (const Ref<YcPort>& port : getPorts()) {
    const int32_t reach = port->getCode().isTopOrBottom() ? 0 : port->getReachOfLinks();
    if (reach == 0) continue;
    int32_t& own = room[port->getCode().side()];
    // The farthest link on a side decides, with half a track added for its width: a reach of 30
    // and a track of 9 give 34. A reach of 0 adds nothing, not even the half track.
    own = std::max(own, reach + chart_->getLinkTrackWidth() / 2);
  }
  return room;
}

// Ports on top and bottom are left out here as in getRoomForLinks, so they cannot change the room
// beside the bar.
void YcBarNode::reachOfLinksChangedAt(const YcPort& port) {
  if (!port.getCode().isTopOrBottom()) getBar().labelsMoved();
}

PointWd YcBarNode::getPortPoint(const YcPort& port) const {
  if (getPlacementContainer()) return YcStructNode::getPortPoint(port);
  const std::optional<BarSite> site = getBar().getSite();
  if (!site) return kNowhere;
  const auto pointOn = [&](const YcLayerObj* layer) -> std::optional<PointWd> {
    const auto point = layer ? layer->getPortPosition(*site, port.getCode()) : std::nullopt;
    // A point with a negative x counts as none, so the search goes on to the next layer.
    return point && point->x >= 0 ? point : std::nullopt;
  };
  const auto* const layerPort = dynamic_cast<const YcLayerPort*>(&port);
  std::optional<PointWd> point =
      pointOn(layerPort ? findLayerObj(layerPort->getLayerDef()) : nullptr);
  // The port's kind chooses from which end the layers are tried, as for links that name no layer.
  for (std::size_t i = 0; !point && i < getBar().getLayerObjs().size(); ++i) {
    point = pointOn(&getLayerForLinks(port.getKind(), i));
  }
  return point.value_or(kNowhere);
}

// As a node

void YcBarNode::getPosition(YcPosition& position) const {
  YcBand* const row = getRow();
  if (getPlacementContainer() || !row) return YcStructNode::getPosition(position);
  position.setPositionViaBands({row->getRootBand(), getColumn()});
}

void YcBarNode::copyAttributesTo(YcStructNode& target, const CopyMap* copies) const {
  auto* const other = dynamic_cast<YcBarNode*>(&target);
  if (other && other != this) {
    const YcCompoundObj& from = getBar();
    YcCompoundObj& to = other->getBar();
    to.setCalendar(from.getCalendar());
    to.setTimeUnit(from.getTimeUnit());
    to.interruptSwitch = from.interruptSwitch;
    to.hotRegionMargin = from.hotRegionMargin;
    std::vector<YcLayerDef*> layers;
    // Layer definitions are shared only within one chart. For a target in another chart the list
    // stays empty, and setLayers gets it like that.
    if (other->chart_ == chart_) {
      for (const auto& layer : from.getLayerObjs()) layers.push_back(&layer->getLayerDef());
    }
    to.setLayers(layers);
  }
  YcStructNode::copyAttributesTo(target, copies);
}

int YcBarNode::compare(const KlObject* object) const {
  const auto* const other = dynamic_cast<const YcBarNode*>(object);
  if (!other) fail(Result::notFound, this, "YcBarNode::compare");
  // The operands are swapped to put larger values first: with row key 5 here and 3 there, 3 is
  // compared with 5 and the result is -1.
  const auto order = std::tie(other->rowKey, other->sequence) <=> std::tie(rowKey, sequence);
  return order < 0 ? -1 : order > 0 ? 1 : 0;
}

// The sequence is not stored, so a loaded node has neverPacked until its row is packed.
void YcBarNode::fields(Fields& f) {
  YcStructNode::fields(f);
  f.ref(box_);
  f.since(6, 12, 1995).i32(rowKey);
  f.since(20, 3, 2000).i32(subRowCode);
  f.since(31, 8, 2010).i32(excludedFromOverlapBar);
  if (!f.loading()) return;
  YcCompoundObj* const bar = asBar(getCompoundObject());
  // getBar and getBarChart cast without checks and rely on this one. A bar that already has a node
  // would otherwise be claimed by two.
  if (!bar || bar->getBarNode() || !dynamic_cast<YcBarChart*>(chart_)) f.archive().corrupted();
  bar->setBarNode(this);
}

}  // namespace engine
