/*
 * Replaces a range of rows or columns by one strip, and brings them back. buildBandObject notes
 * the place, makes the strip, hides the bands and inserts the strip in a band of its own before
 * the first; reset undoes this but keeps the place, from which rebuildBandObject can repeat it.
 * Just the bands that the area itself has hidden are shown again.
 */
#include "engine/raster/areas/area.h"

#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_hilites.h"
#include "engine/core/handles.h"
#include "engine/raster/raster.h"
#include "foundation/core/guards.h"

namespace engine {

YcArea::YcArea(KlSystem* system) : KlRObj(system) {}

YcArea::~YcArea() noexcept {
  if (bandObject_) bandObject_->setOwner(nullptr);
}

int YcArea::buildBandObject(YcChart& chart, Axis axis, const RectWd& rect) {
  const Span range = along(rect, axis);
  const YcRaster& raster = chart.getRaster();
  return buildBandObject(chart, axis, raster.getBandAt(axis, range.from),
                         raster.getBandAt(axis, range.to));
}

int YcArea::buildBandObject(YcChart& chart, Axis axis, YcBand* first, YcBand* last) {
  if (bandObject_) return Result::areaAlreadyPlaced;
  if (!first || !last) return Result::noBand;
  const YcRaster& raster = chart.getRaster();
  // The ends may come in either order. The place keeps their root bands, even when sub-bands were
  // given.
  if (raster.getBandIndex(*last) < raster.getBandIndex(*first)) std::swap(first, last);
  place_ = {axis, first->getRootBand(), last->getRootBand()};

  const BandList& spanned = raster.bands(across(axis));
  bandObject_ = make<YcBandObj>(getSystem(), spanned.first(), spanned.last());
  // If a later step throws, this takes the strip out and shows the bands that were hidden so far.
  const OnFailure shown([&] { reset(chart); });
  bandObject_->setFormat(&chart.getAreaFormat(axis));
  bandObject_->setOwner(this);
  bandObject_->setHilite(hilite_ ? hilite_.get() : chart.hilites().area.get());
  bandObject_->setMarkType(markType);
  hideBands(chart);
  if (ownBand_) showStrip(chart);
  return Result::ok;
}

int YcArea::rebuildBandObject(YcChart& chart) {
  if (!place_) return Result::ok;
  return buildBandObject(chart, place_->axis, place_->first.get(), place_->last.get());
}

void YcArea::setHilite(YcHilite* hilite) {
  hilite_ = hilite;
  const YcChart* const chart = ownerOf<YcChart>(*this);
  if (bandObject_ && chart) bandObject_->setHilite(hilite ? hilite : chart->hilites().area.get());
}

void YcArea::hideBands(YcChart& chart) {
  YcRaster& raster = chart.getRaster();
  for (YcBand* const band : raster.getBandsBetween(*place_->first.get(), *place_->last.get())) {
    // Left out of the list, so that reset does not show a band that was hidden before.
    if (band->isHidden()) continue;
    hiddenBands_.emplace_back(band);
    band->setOccupancy(Occupancy::hidden);
    raster.updateBandWidth(band);
  }
}

void YcArea::showStrip(YcChart& chart) {
  YcBand* const first = place_->first.get();
  if (!first) return;
  YcRaster& raster = chart.getRaster();
  raster.insertGraphObject(
      *bandObject_, raster.insertBand(place_->axis, BandType::area, Placement::before, first));
}

void YcArea::removeStrip(YcChart& chart) {
  const Ref<YcBand> band = bandObject_->getBand();
  if (band && !chart.getRaster().removeGraphObject(*bandObject_, band.get())) {
    chart.getRaster().deleteBandIfEmpty(band.get());
  }
}

void YcArea::setOwnBand(YcChart& chart, bool on) {
  // The wish is stored even while the area is not placed; buildBandObject reads it later.
  if (std::exchange(ownBand_, on) == on || !bandObject_) return;
  on ? showStrip(chart) : removeStrip(chart);
}

void YcArea::reset(YcChart& chart) {
  // A second reset in a row ends here and drops the place, after which rebuildBandObject does
  // nothing. One reset must therefore be followed by the rebuilding before the next.
  if (!bandObject_) {
    place_.reset();
    return;
  }
  removeStrip(chart);
  for (const Ref<YcBand>& band : std::exchange(hiddenBands_, {})) {
    if (!band->isInRaster()) continue;
    // Worked out from what the band holds now, since its contents may have changed while it was
    // hidden.
    band->setOccupancy(band->isEmpty(Depth::withSubBands) ? Occupancy::empty : Occupancy::occupied);
    chart.getRaster().updateBandWidth(band.get());
  }
  std::exchange(bandObject_, nullptr)->setOwner(nullptr);
}

void resetAreas(YcChart& chart) {
  for (const Ref<YcArea>& area : chart.objectsOf<YcArea>()) area->reset(chart);
}

void rebuildAreaBandObjects(YcChart& chart) {
  for (const Ref<YcArea>& area : chart.objectsOf<YcArea>()) area->rebuildBandObject(chart);
}

}  // namespace engine
