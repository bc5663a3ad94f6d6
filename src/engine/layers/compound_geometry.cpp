/*
 * Measures a bar and finds what a rectangle or point hits on it. Questions about boxes first ask
 * isMeasurable, then look into mutable measures, which measures() drops when the chart's layout
 * stamp changes and boxes() shifts when the row moves. What is not known yet comes from a walk
 * over the layers in uniteLayers, to which the node's own format adds its reach. The height for
 * the row takes another path, through measureRoom, and needs no bands. Hit tests compare with
 * these boxes first and go down the layers from the top where a single layer matters.
 */
#include <algorithm>
#include <iterator>
#include <ranges>
#include <utility>

#include "canvas/graphics_system.h"
#include "engine/core/bars/bar_chart.h"
#include "engine/core/bars/bar_node.h"
#include "engine/layers/bar_pieces.h"
#include "engine/layers/compound.h"
#include "engine/layers/layer_dates.h"
#include "engine/layers/layer_format.h"
#include "engine/layers/overlap.h"
#include "engine/layout/room_for_links.h"
#include "engine/raster/bands/graph_band.h"
#include "foundation/core/kind_cast.h"

namespace engine {
namespace {

// The union stays empty until a first rectangle comes. Starting from a zero box would stretch it
// to the origin.
void include(std::optional<RectWd>& all, const std::optional<RectWd>& rect) {
  if (rect) all = all ? unite(*all, *rect) : *rect;
}

// How far a format reaches beyond a bar of that size, with its margins.
Sides<int32_t> reachOf(YcLayerFormat& format, SizeWd bar, const YcCompoundObj& node) {
  const Sides<int32_t> margins = format.getMargins();
  // The format keeps this layout: layOutNodeFormat calls here for that effect alone and drops the
  // result.
  Sides<int32_t> reach = format.layout(bar, &node.getDC(), const_cast<YcCompoundObj*>(&node));
  for (const Side side : allSides) reach[side] += margins[side];
  return reach;
}

}  // namespace

YcCompoundObj::Measures& YcCompoundObj::measures() const {
  const YcChart* const chart = getChart();
  const uint32_t stamp = chart ? chart->getLayoutStamp() : 0;
  // Stamp 0, as without a chart, never counts as known. Each call then starts from empty measures,
  // so a reference into the boxes does not outlive the next call.
  if (stamp == 0 || stamp != measured_.stamp) {
    measured_ = {};
    measured_.stamp = stamp;
  }
  return measured_;
}

// When only its row moves, so does all that the bar has there. The rows of a grid can grow by that.
YcCompoundObj::Boxes& YcCompoundObj::boxes() const {
  const int32_t centerLine = row_->getCenter();
  std::unique_ptr<Boxes>& boxes = measures().boxes;
  if (!boxes || (boxes->centerLine != centerLine && withGridRows(row_))) {
    // New boxes carry the present centre line, so the shift below is 0 and they are returned
    // empty, to be filled by the caller.
    boxes = std::make_unique<Boxes>(centerLine);
  }
  const int32_t shift = centerLine - std::exchange(boxes->centerLine, centerLine);
  const auto follow = [shift](RectWd& box) {
    // A zero box means that nothing is to be seen. Moved, it would no longer equal RectWd{} and
    // would pass for a real one.
    if (box != RectWd{}) box = moved(box, {0, shift});
  };
  if (shift == 0) return *boxes;
  for (std::optional<RectWd>* const box : {&boxes->bounding, &boxes->ofLayers}) {
    if (*box) follow(**box);
  }
  if (boxes->labels) std::ranges::for_each(*boxes->labels, follow);
  return *boxes;
}

void YcCompoundObj::resetGeometry() {
  // Dates and room go as well, but toldRoom_ stays: it tells what the row last heard, not what
  // holds now.
  measured_ = {};
  resetBoxes();
}

void YcCompoundObj::resetBoxes() const {
  measured_.boxes = nullptr;
  if (auto* const row = kindCast<YcGraphObjBand>(row_)) row->forgetReaches();
}

// Callers rely on this before they dereference row_, timeBand_ or the result of getSite().
bool YcCompoundObj::isMeasurable() const {
  return row_ && timeBand_ && timeBand_->isComplete() && !row_->isHidden() &&
         !timeBand_->isHidden() && getDC().size() > 0;
}

// Boxes

RectWd YcCompoundObj::getBoundingBox() const {
  if (!isMeasurable()) return {};
  if (const std::optional<RectWd> known = boxes().bounding) return *known;
  const RectWd box = measureBoundingBox(true);
  // The boxes are looked up again, not held by reference, because measuring calls boxes() itself
  // and may replace them. A zero result is stored too, so an empty bar is not measured again while
  // the stamp stays.
  boxes().bounding = box;
  return box;
}

RectWd YcCompoundObj::getLayerBox() const {
  if (!isMeasurable()) return {};
  if (const std::optional<RectWd> known = boxes().ofLayers) return *known;
  // Nothing is stored here, since uniteLayers writes ofLayers itself when symbols count.
  return uniteLayers(true, false);
}

RectWd YcCompoundObj::getInnerRect() const {
  const YcChart* const chart = getChart();
  return chart && chart->settings.marksInside ? getLayerBox() : getBoundingBox();
}

RectWd YcCompoundObj::getExtent(ExtentMode mode, bool withSymbols) const {
  if (!isMeasurable()) return {};
  if (mode != ExtentMode::withLabels) {
    return withSymbols ? getLayerBox() : uniteLayers(false, false);
  }
  // The cached box serves only if symbols count and the links to come need just the room that the
  // node has now. Otherwise the box is measured for this call, and the cached bounding box stays
  // as it is.
  const Sides<int32_t> links = node_ ? getRoomForLinksToCome(*node_) : Sides<int32_t>{};
  const bool areThere = !node_ || node_->getRoomForLinks() == links;
  return withSymbols && areThere ? getBoundingBox() : measureBoundingBox(withSymbols, links);
}

// Whoever measures labels often asks for the layers alone next: both come from one walk.
RectWd YcCompoundObj::uniteLayers(bool withSymbols, bool withLabels,
                                  const RoomForLinks& room) const {
  // The site is taken without a test, so the bar must be measurable.
  BarSite site = *getSite();
  site.roomForLinks = room;
  std::optional<RectWd> all, bodies;
  for (const YcLayerObj* layer : selectLayers({})) {
    const YcLayerDef& definition = layer->getLayerDef();
    // Layers with noColourMarking count only where labels do. They widen the full box but never
    // the box of the bodies.
    if ((definition.isSymbol() && !withSymbols) || (definition.noColourMarking && !withLabels)) {
      continue;
    }
    // The extra layer gives its body alone, even when labels count.
    if (!withLabels || layer == getExtraLayer()) {
      const std::optional<RectWd> body = layer->getRectangle(site);
      include(all, body);
      if (!definition.noColourMarking) include(bodies, body);
    } else if (const std::optional<YcLayerObj::Boxes> both = layer->getBoxes(site)) {
      include(all, both->withLabel);
      if (!definition.noColourMarking) include(bodies, both->body);
    }
  }
  // Without symbols the bodies are incomplete and must not reach the cache. A zero box is stored
  // for "nothing there", which differs from an empty optional, "not measured".
  if (withSymbols) boxes().ofLayers = bodies.value_or(RectWd{});
  return all.value_or(RectWd{});
}

RectWd YcCompoundObj::measureBoundingBox(bool withSymbols, const RoomForLinks& room) const {
  const RectWd box = uniteLayers(withSymbols, true, room);
  YcLayerFormat* const format = getOwnLayerFormat();
  // An empty bar gets no reach of the format, or it would seem to have a size.
  if (!format || box == RectWd{}) return box;
  return widened(box, reachOf(*format, {widthOf(box), heightOf(box)}, *this));
}

PointWd YcCompoundObj::layOutNodeFormat() const {
  // The cached bounding box would not do here: it includes the reach of the format, while the
  // origin is the corner of the layers with their labels.
  const RectWd box = isMeasurable() ? uniteLayers(true, true) : RectWd{};
  if (YcLayerFormat* const format = getOwnLayerFormat()) {
    reachOf(*format, {widthOf(box), heightOf(box)}, *this);
  }
  return {box.x1, box.y1};
}

std::optional<RectWd> YcCompoundObj::getExtentOfLayers(LayerFilter filter) const {
  if (!isMeasurable()) return std::nullopt;
  const BarSite site = *getSite();
  std::optional<RectWd> all;
  for (const YcLayerObj* layer : selectLayers(filter))
    include(all, layer->getRectangle(site, true));
  return all;
}

const RectWd* YcCompoundObj::findLabelAt(const RectWd& rect) const {
  if (!overlaps(getBoundingBox(), rect)) return nullptr;
  // Filled at the first question that hits the bounding box. The returned pointer points into this
  // list and ends with it.
  std::optional<std::vector<RectWd>>& labels = boxes().labels;
  if (!labels) {
    labels.emplace();
    for (const Ref<YcLayerObj>& layer : layers_) {
      std::ranges::copy(layer->getLabelBoxes(*getSite()), std::back_inserter(*labels));
    }
  }
  const auto label =
      std::ranges::find_if(*labels, [&](auto& each) { return overlaps(each, rect); });
  return label == labels->end() ? nullptr : &*label;
}

UpdateBox YcCompoundObj::getUpdateBox() const {
  if (!isPlaced()) return {.box = {}, .plain = false};
  UpdateBox update{getBoundingBox()};
  const YcBarChart* const chart = getChart();
  const auto* const overlapBar = chart ? chart->getOverlapBar(*row_) : nullptr;
  if (overlapBar && update.box != RectWd{}) {
    // The overlap bar is repainted along with this one: a bar from 100 to 300 and a range from 50
    // to 400 give 50 to 400, at the bar's own width.
    const Span range = static_cast<const YcOverlapBar*>(overlapBar)->getVerticalRange();
    update.box =
        rectOf(Axis::y, unite(along(update.box, Axis::y), range), along(update.box, Axis::x));
    update.plain = false;
  }
  extendByAttachedObjects(update);
  return update;
}

// Height

Sides<int32_t> YcCompoundObj::getHalfExtents() const {
  std::optional<Room>& room = measures().room;
  if (!room) room = measureRoom();
  // Kept outside the measures, so that it outlives their reset.
  toldRoom_ = room;
  return {.top = room->above, .bottom = room->below};
}

int32_t YcCompoundObj::getHeight() const {
  const Sides<int32_t> halves = getHalfExtents();
  // A half is negative when all layers lie on the other side of the centre line. Halves of -150
  // and 350 give 350, not 200, because the height still counts from the centre line.
  return std::max(halves.top, 0) + std::max(halves.bottom, 0);
}

YcCompoundObj::Room YcCompoundObj::measureRoom() const {
  const LayerData data = getLayerData();
  std::optional<Room> all;
  for (const Ref<YcLayerObj>& layer : layers_) {
    // Layers without dates in the record take no room. With an empty record there is nothing to
    // look up, and every layer counts.
    if (data.record.size() > 0 && !hasDates(layer->getLayerDef(), data)) continue;
    const Room room = measureRoomOf(layer->getLayerDef());
    // The first layer sets the room directly. A start from zeros would lose negative sides.
    all = all ? Room{std::max(all->above, room.above), std::max(all->below, room.below)} : room;
  }
  Room room = all.value_or(Room{});
  if (YcLayerFormat* const format = getOwnLayerFormat()) {
    // The width goes in as 0, since only the reach at top and bottom is used.
    const Sides<int32_t> reach = reachOf(*format, {0, room.above + room.below}, *this);
    room = {room.above + reach.top, room.below + reach.bottom};
  }
  return room;
}

YcCompoundObj::Room YcCompoundObj::measureRoomOf(const YcLayerDef& layer) const {
  const int32_t half = layer.getHeight() / 2, offset = layerLevel_ + layer.getVerticalOffset();
  // A positive offset moves the layer down: height 500 with level and offset of 100 together needs
  // 150 above and 350 below.
  Room room{half - offset, half + offset};
  if (YcLayerFormat* const label = layer.getLabelFormat()) {
    const Sides<int32_t> reach =
        label->getHeightReach(layer.getHeight(), &getDC(), const_cast<YcCompoundObj*>(this));
    room = {room.above + reach.top, room.below + reach.bottom};
  }
  const YcBarNode::PortSides ports = node_ ? node_->getPortSides(&layer) : YcBarNode::PortSides{};
  if (ports.top) room.above += getChart()->getPortSymbolSize();
  if (ports.bottom) room.below += getChart()->getPortSymbolSize();
  return room;
}

// Identification

KlObject* YcCompoundObj::identify(const RectWd& rect) {
  if (isHidden() || !isMeasurable() || !touches(along(rect, Axis::y), row_->getInnerRange())) {
    return nullptr;
  }
  const RectWd box = getInnerRect();
  if (!overlaps(along(rect, Axis::y), along(box, Axis::y))) return nullptr;
  // Only what lies within the time band can be hit, though the box may reach beyond it.
  const Span x{std::max(box.x1, timeBand_->from()), std::min(box.x2, timeBand_->to())};
  if (overlaps(along(rect, Axis::x), x)) {
    // In grid rows the box of a wrapped bar also covers places without any part of it, so one of
    // its layers must be hit.
    return !withGridRows(row_) || identifyLayerBelow(nullptr, rect, false).layer ? getOwner()
                                                                                 : nullptr;
  }
  // A bar of at most one pixel is also hit from the pixel beside it.
  const auto pixel = static_cast<int32_t>(KlTGISystem::of(getSystem()).getPixelSizeWd().x);
  const bool near = touches(along(rect, Axis::x), {x.from - pixel, x.to + pixel});
  return x.length() <= pixel && near ? getOwner() : nullptr;
}

HotRegion YcCompoundObj::getHotRegion(PointWd point) const {
  const RectWd box = getLayerBox();
  // For a span from 0 to 900 and a rim of 300, 299 gives 0, 300 gives 1 and 600 gives 2.
  const auto thirdOf = [](int32_t at, Span span, int32_t rim) {
    return at < span.from + rim ? 0 : at >= span.to - rim ? 2 : 1;
  };
  const int32_t width = widthOf(box);
  // A bar narrower than two margins gives a fifth of its width to each side, so a middle remains:
  // 500 wide with a margin of 300 gets 100. The doubling is done in 64 bits so that a large margin
  // cannot overflow.
  const int32_t margin = width < 2 * int64_t{hotRegionMargin} ? width / 5 : hotRegionMargin;
  return hotRegionAt(thirdOf(point.x, along(box, Axis::x), margin),
                     thirdOf(point.y, along(box, Axis::y), heightOf(box) / 3));
}

YcCompoundObj::LayerHit YcCompoundObj::identifyFirstLayer(const RectWd& rect, bool withLabels) {
  const LayerHit hit = identifyLayerBelow(nullptr, rect, withLabels);
  mouse().identified = hit.layer ? &hit.layer->getLayerDef() : nullptr;
  return hit;
}

YcCompoundObj::LayerHit YcCompoundObj::identifyNextLayer(const RectWd& rect, bool withLabels) {
  const YcLayerDef*& last = mouse().identified;
  // Null means that no walk has begun or that the last one ran out. Passed on, it would start
  // again from the top.
  const LayerHit hit = last ? identifyLayerBelow(last, rect, withLabels) : LayerHit{};
  last = hit.layer ? &hit.layer->getLayerDef() : nullptr;
  return hit;
}

YcCompoundObj::LayerHit YcCompoundObj::identifyLayerBelow(const YcLayerDef* above,
                                                          const RectWd& rect, bool withLabels) {
  if (!isMeasurable()) return {};
  const BarSite site = *getSite();
  for (const Ref<YcLayerObj>& layer : std::views::reverse(layers_)) {
    // Layers are skipped up to and including `above`, and only those below it are tested. If it
    // has left the list meanwhile, nothing is hit and the walk ends.
    if (above) {
      if (&layer->getLayerDef() == above) above = nullptr;
    } else if (const HotRegion region = layer->identify(site, rect, withLabels);
               region != HotRegion::none) {
      return {layer.get(), region};
    }
  }
  return {};
}

}  // namespace engine
