/*
 * Gives ports off the centre line a sub-band in the row or column of their node, and takes it back
 * when they end. The band points back to its port, so that tie is cut before the band is left to
 * others.
 */
#include "engine/core/chart/chart.h"
#include "engine/graph/chart_node.h"
#include "engine/links/port.h"
#include "engine/raster/bands/small_bands.h"
#include "engine/raster/raster.h"
#include "foundation/core/fields.h"

namespace engine {

void makePortBand(YcPort& port, Ref<YcBand>& held) {
  const Axis axis = port.getOrientation();
  held = make<YcPortBand>(port.getChart(), axis, BandType::link, &port);
  // The node's band is needed here; getBand() would answer with the new sub-band itself.
  if (YcBand* const parent = port.getRowOrColumn(axis)) {
    parent->insertSubBand(*held, Placement::atEnd);
    // With a centre of 500 and a start of 420 it moves by 80.
    held->moveBy(parent->getCenter() - held->from());  // where that of a suppressed node stays
  }
  held->adjustWidth();
}

void giveUpPortBand(Ref<YcBand>& held) {
  // Empties the port's reference first, while this one keeps the band alive until its parent has
  // dropped it.
  const Ref<YcBand> band = std::exchange(held, nullptr);
  auto* const portBand = dynamic_cast<YcPortBand*>(band.get());
  if (!portBand) return;
  portBand->setPortOwner(nullptr);
  // Sections that still lie there take the band with them.
  if (band->isInRaster() && band->isEmpty()) band->getParentBand()->removeSubBand(*band);
}

YcNonCenteredPort::~YcNonCenteredPort() noexcept { giveUpPortBand(band_); }

YcBand* YcNonCenteredPort::getBand() const {
  if (!band_) fail(Result::notInBand, this, "YcPort::getBand:myBand = KL_NIL");
  return band_.get();
}

void YcNonCenteredPort::fields(Fields& fields) {
  YcPort::fields(fields);
  fields.ref(band_);
}

void YcNonCenCrossPort::fields(Fields& fields) {
  YcNonCenteredPort::fields(fields);
  oldConnectionFields(fields);
}

}  // namespace engine
