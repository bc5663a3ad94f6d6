/*
 * Puts objects into bands and takes them out again, keeping drawing priorities, band widths, the
 * room of cells and the chart's invalidation in step. An insertion that fails is rolled back, and
 * the form for two bands also undoes its first half when the second fails. Removal ends by
 * deciding whether the band goes along with its object.
 */
#include "engine/core/chart/chart.h"
#include "engine/links/annotated_section.h"
#include "engine/links/port_connector.h"
#include "engine/raster/areas/band_object.h"
#include "engine/raster/bands/bar_bands.h"
#include "engine/raster/bands/net_bands.h"
#include "engine/raster/dummy_cells.h"
#include "engine/raster/raster.h"
#include "foundation/core/guards.h"

namespace engine {
namespace {

// A band has lost an object, and nobody keeps it.
bool goesWithItsObject(YcBand& band, bool deletesEmptied) {
  if (!band.goesWhenEmptied() || band.is(BandType::fixed)) return false;
  const bool alwaysGoes =
      band.isA() == YcBarSubColumnBand::classId || band.isA() == YcClusterBand::classId;
  // With `deletesEmptied` false an empty cluster band still goes. Failing here is not final: the
  // rules on parents and areas below can still answer true.
  const bool mayGo = (deletesEmptied || alwaysGoes) && !band.is(BandType::borderBox);
  if (mayGo && band.isEmpty()) return true;

  YcBand* const parent = band.getParentBand();
  if (parent && parent->is(BandType::rank)) return &band != parent->getNodeBand();
  const bool isSubRow = parent && parent->is(BandType::content) && band.is(BandType::content);
  return isSubRow || band.is(BandType::area);
}

}  // namespace

void YcRaster::insertGraphObject(YcGraphObject& object, YcBand* band) {
  if (!band) return;
  const Ref<YcGraphObject> held = &object;
  // The old priority is captured here, before the branch for links can change it.
  const OnFailure left([&, priority = object.getDrawingPriority()] {
    band->removeGraphObj(object);
    chart_->setObjectPriority(object, priority);
    updateBandWidth(band);
  });
  if (object.isKindOf(YcLinkSection::classId) && object.isA() != YcPortConnector::classId) {
    const int16_t priority = chart_->settings.links.priority;
    chart_->setObjectPriority(object, priority == 1 && !chart_->isBarChart() ? 0 : priority);
  }
  band->addGraphObj(object);
  if (object.isA() == YcBandObj::classId) chart_->noteTableChanged();
  if (band->isA() == YcCenterBand::classId && object.isA() == YcCell::classId) {
    keepRoomForCell(*this, static_cast<YcCenterBand&>(*band), object);
  }
  updateBandWidth(band);
  chart_->invalidateGraphObject(&object);
}

void YcRaster::insertGraphObject(YcGraphObject& object, YcBand* first, YcBand* second) {
  insertGraphObject(object, first);
  const OnFailure left([&] {
    // Without this the rollback could delete a band that was already empty before the call.
    const KeepEmptiedBands keep(*this);
    removeGraphObject(object, first);
  });
  insertGraphObject(object, second);
}

bool YcRaster::removeGraphObject(YcGraphObject& object, YcBand* band) {
  if (!band) return false;
  // Deleting the band below could otherwise release it while it is still in use here.
  const Ref<YcBand> held = band;
  if (band->isA() == YcCenterBand::classId && object.isA() == YcCell::classId) {
    giveBackRoomOfCell(*this, static_cast<YcCenterBand&>(*band), object);
  }
  chart_->invalidateGraphObject(&object);
  if (object.isA() == YcBandObj::classId) chart_->noteTableChanged();
  band->removeGraphObj(object);
  updateBandWidth(band);
  // True only if the rules let the band go and it was in fact deleted.
  return goesWithItsObject(*band, deleteEmptiedBands[band->getOrientation()]) &&
         deleteBandIfEmpty(band);
}

}  // namespace engine
