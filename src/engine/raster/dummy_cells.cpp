/*
 * Reserves space in the rank bands beside a centre band for the parts of a cell that stick out of
 * it. Each dummy belongs to one rank and one crossing band, and its two extents along the rank's
 * axis serve the centre bands at either edge. Entering cells write an extent and leaving cells
 * zero it; a dummy goes once both are 0. Ranks are remeasured after their dummies change, since
 * their size may depend on them.
 */
#include "engine/raster/dummy_cells.h"

#include "engine/core/chart/chart.h"
#include "engine/raster/areas/cell.h"
#include "engine/raster/bands/net_bands.h"
#include "engine/raster/raster.h"
#include "foundation/core/guards.h"

namespace engine {
namespace {

// What a dummy cell keeps for the centre band at one edge of its rank.
int32_t& roomAt(YcDummyCell& cell, Axis axis, Edge edge) {
  if (axis == Axis::row) return edge == Edge::start ? cell.extents.top : cell.extents.bottom;
  return edge == Edge::start ? cell.extents.left : cell.extents.right;
}

// A null `cross` finds the dummy that lies in no crossing band. keepRoom asks here before it makes
// a dummy, so that both edges share one.
YcDummyCell* findDummyCell(YcRankBand& rank, const YcBand* cross) {
  for (YcGraphObject* object : rank.getNodeBand()->objects()) {
    auto* const dummy = dynamic_cast<YcDummyCell*>(object);
    if (dummy && dummy->getRowOrColumn(across(rank.getOrientation())) == cross) return dummy;
  }
  return nullptr;
}

void keepRoom(YcRankBand& rank, Edge edge, YcBand* cross, int32_t room) {
  const Axis axis = rank.getOrientation();
  if (YcDummyCell* const dummy = findDummyCell(rank, cross)) {
    // The new room replaces the old one and is not added to it.
    roomAt(*dummy, axis, edge) = room;
    return;
  }
  const auto dummy = make<YcDummyCell>(rank.getChart()->getSystem());
  roomAt(*dummy, axis, edge) = room;
  // The dummy enters two bands. Should the rank fail to take it, the guard takes it out of the
  // crossing band again.
  const OnFailure left([&] {
    if (cross) cross->removeGraphObj(*dummy);
  });
  if (cross) cross->addGraphObj(*dummy);
  rank.addGraphObj(*dummy);
}

void giveBackRoom(YcRaster& raster, YcBand* band, Edge edge, YcBand* cross) {
  auto* const rank = dynamic_cast<YcRankBand*>(band);
  // The Ref keeps the dummy alive while both bands let go of it.
  const Ref<YcDummyCell> dummy = rank ? findDummyCell(*rank, cross) : nullptr;
  if (!dummy) return;
  const Axis axis = rank->getOrientation();
  roomAt(*dummy, axis, edge) = 0;
  // The other edge may still hold room for another centre band, so the dummy stays until that is 0
  // too.
  if (roomAt(*dummy, axis, opposite(edge)) == 0) {
    if (cross) cross->removeGraphObj(*dummy);
    rank->removeGraphObj(*dummy);
  }
  raster.remeasureBand(rank);
}

YcBand* bandBehind(const YcRaster& raster, const YcBand& center) {
  const BandList& list = raster.bands(center.getOrientation());
  // Cluster borders may stand between the centre band and its rank, so they are passed over.
  int index = list.indexOf(center) + 1;
  while (list.at(index) && list.at(index)->is(BandType::clusterBorder)) ++index;
  return list.at(index);
}

}  // namespace

void keepRoomForCell(YcRaster& raster, YcCenterBand& band, const YcGraphObject& cell) {
  auto* const before = dynamic_cast<YcRankBand*>(band.getPartnerBand());
  if (!before) return;
  const Axis axis = band.getOrientation();
  YcBand* const cross = cell.getRowOrColumn(across(axis));
  const int32_t size = axis == Axis::row ? cell.getHeight() : cell.getWidth();
  // Half the cell less half the band; an odd unit of the cell counts here. A cell of 101 in a band
  // of 20 needs 101 - 50 - 10 = 41 on each side.
  const int32_t room = size - size / 2 - band.getWidth() / 2;

  keepRoom(*before, Edge::end, cross, room);
  raster.remeasureBand(before);
  YcBand* behind = raster.getBandAtIndex(axis, raster.getBandIndex(band) + 1);
  if (!dynamic_cast<YcRankBand*>(behind)) {
    behind = raster.insertBand(axis, BandType::rank, Placement::after, &band);
  }
  keepRoom(static_cast<YcRankBand&>(*behind), Edge::start, cross, room);
  raster.remeasureBand(behind);
}

void giveBackRoomOfCell(YcRaster& raster, YcCenterBand& band, const YcGraphObject& cell) {
  // The crossing band is read from the cell, so this must run while the cell still lies in it.
  YcBand* const cross = cell.getRowOrColumn(across(band.getOrientation()));
  giveBackRoom(raster, band.getPartnerBand(), Edge::end, cross);
  giveBackRoom(raster, bandBehind(raster, band), Edge::start, cross);
}

void handOverDummyCells(YcRaster& raster, YcRankBand& from, YcRankBand& to) {
  const Axis axis = from.getOrientation();
  for (const Ref<YcGraphObject>& object : from.getObjects()) {
    auto* const dummy = dynamic_cast<YcDummyCell*>(object.get());
    // Only room at the start edge faces the centre band that `to` now adjoins; room at the end
    // edge stays with `from`.
    if (!dummy || roomAt(*dummy, axis, Edge::start) == 0) continue;
    if (roomAt(*dummy, axis, Edge::end) == 0) {
      from.removeGraphObj(*dummy);
      to.addGraphObj(*dummy);
    } else {
      // With start 8 and end 5, `from` keeps the 5 and a dummy in `to` gets the 8.
      keepRoom(to, Edge::start, dummy->getRowOrColumn(across(axis)),
               std::exchange(roomAt(*dummy, axis, Edge::start), 0));
    }
  }
  raster.remeasureBand(&from);
  raster.remeasureBand(&to);
}

}  // namespace engine
