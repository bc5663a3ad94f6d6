/*
 * Finds and keeps the band by which links leave a port on a bar, and draws the join where a line
 * meets a rounded layer. A port whose orientation is Axis::row takes a sub-band of its row, the
 * others a track in their column at the port's x. The band that is kept sits in portBand_ and is
 * let go through giveUpBand. Files don't hold that reference, so reorganize looks for it among the
 * row's sub-bands after loading.
 */
#include "engine/links/layer_port.h"

#include "engine/core/bars/bar_node.h"
#include "engine/core/chart/chart.h"
#include "engine/core/views/view.h"
#include "engine/layers/compound.h"
#include "engine/layout/link_tracks.h"
#include "engine/links/link_section.h"
#include "engine/raster/bands/bar_bands.h"
#include "engine/raster/bands/small_bands.h"
#include "engine/raster/raster.h"
#include "foundation/core/fields.h"

namespace engine {

YcLayerPort::YcLayerPort() = default;

YcLayerPort::YcLayerPort(KlSystem* system, PortCode code, LinkEnd kind, YcStructNode& node,
                         YcLayerDef* layer)
    : YcPort(system, code, kind, node), layerDef_(layer) {}

YcLayerPort::~YcLayerPort() noexcept { giveUpBand(); }

void YcLayerPort::setLayerDef(YcLayerDef* layer) { layerDef_ = layer; }

void YcLayerPort::giveUpBand() {
  // getPortBand set keepFlag when the port kept the track, so it's cleared while portBand_ still
  // leads there.
  if (auto* const track = dynamic_cast<YcBarSubColumnBand*>(portBand_.get())) {
    track->keepFlag = false;
  }
  giveUpPortBand(portBand_);
}

YcBand& YcLayerPort::ensurePortBand() {
  dropDetachedPortBand();
  if (!portBand_) makePortBand(*this, portBand_);
  return *portBand_;
}

void YcLayerPort::dropDetachedPortBand() {
  // A track hangs in the column, so comparing its parent with the row would drop it each time;
  // hence the test of the orientation.
  if (getOrientation() == Axis::row && portBand_ && portBand_->getParentBand() != getRow()) {
    giveUpBand();
  }
}

// Null where the port has no point or no column. A track made for a given fromBand isn't stored,
// so the next call looks for its place again.
YcBand* YcLayerPort::getPortBand(YcBand* fromBand) {
  if (getOrientation() == Axis::row) return getBand();
  if (portBand_) return portBand_.get();
  const std::optional<PointWd> point = findPoint();
  if (!point || !getColumn()) return nullptr;

  const TrackPlace place = findTrackPlace(*getColumn(), {.x = point->x});
  YcBarSubColumnBand& track = createLinkTrack(*getColumn(), point->x, place.center);
  if (!fromBand) {
    track.keepFlag = true;
    portBand_ = &track;
  }
  return &track;
}

YcBand* YcLayerPort::getBand() const {
  if (getOrientation() == Axis::row && portBand_) return portBand_.get();
  return getConnectedObj() ? getConnectedObj()->getBand() : YcPort::getBand();
}

YcBand* YcLayerPort::getBandFor(Axis axis) {
  YcBand* const band = YcPort::getBandFor(axis);
  // A time column is shared by many bars; a port there answers with its own track, which is made
  // and kept if need be.
  return band && band->is(BandType::time) ? getPortBand(nullptr) : band;
}

void YcLayerPort::drawJoinAt(YcView& view, PointWd point, LinkEnd end, int32_t symbol,
                             const KlLineAttributes& line) {
  const bool rounded = layerDef_ && layerDef_->cornerMask != RoundCorners::none;
  const auto* const node = rounded ? dynamic_cast<const YcBarNode*>(getNode()) : nullptr;
  YcLayerDef* const layer = layerDef_.get();
  const std::optional<RectWd> box =
      node ? node->getBar().getExtentOfLayers({&layer, 1}) : std::nullopt;
  // A box exists only where layerDef_ does, so layer can be dereferenced below.
  if (!box || point.x < 0 || point.y < 0) return YcPort::drawJoinAt(view, point, end, symbol, line);

  KlPainter& painter = view.getPainter();
  const bool atSide = getOrientation() == Axis::row;
  const PointDv onBox = view.getCanvas().wdToDv(point);
  PointDv onOutline = onBox;
  (atSide ? onOutline.x : onOutline.y) = painter.getRoundedEdgeCoord(
      onBox, atSide, *box, uint32_t(layer->cornerMask) * cornerTopLeft, layer->cornerRadius);
  PointWd join = point;
  if (onOutline != onBox) {
    // Only the coordinate that moved is converted back from device units; the other keeps its
    // exact value.
    const Axis axis = across(getOrientation());
    along(join, axis) = along(view.getCanvas().dvToWd(onOutline), axis);
    painter.setLineAttributes(line);
    painter.drawLineWd(point, join);
  }
  YcPort::drawJoinAt(view, join, end, symbol, line);
}

void YcLayerPort::fields(Fields& fields) {
  YcPort::fields(fields);
  fields.ref(layerDef_);
  if (fields.loading()) fields.archive().addToReorganize(this, 1);
}

// Files keep only that the band belongs to the port.
void YcLayerPort::reorganize() {
  const YcBand* const row = getRow();
  if (!row) return;
  for (const Ref<YcBand>& band : row->subBands()) {
    const auto* const portBand = dynamic_cast<const YcPortBand*>(band.get());
    // If several sub-bands name this port as their owner, the last one stays.
    if (portBand && portBand->getPortOwner() == this) portBand_ = band;
  }
}

}  // namespace engine
