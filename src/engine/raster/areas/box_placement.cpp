// Boxes in the cells of the raster, and the groups of rows that they head.
#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/formats/fields/field.h"
#include "engine/formats/format.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/frame.h"
#include "engine/raster/position.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

// A caption is confined to the cells inside its frame. Each band then gives way to its node band,
// and a missing band stays null for the caller to reject.
Crossing cellForBox(const YcFrame* frame, Crossing cell) {
  if (frame) cell = frame->nearestCellInside(cell);
  for (const Axis axis : bothAxes) {
    if (cell[axis]) cell[axis] = cell[axis]->getNodeBand();
  }
  return cell;
}

// A band for all kinds of objects, or one of this type.
bool takesBoxes(const YcBand* band, BandType other) {
  return band && (band->isKindOf(YcGraphObjBand::classId) || band->is(other));
}

// Takes only band objects that a box owns, so cells and other objects of the row are passed over.
std::vector<YcBox*> boxesIn(const YcBand& row) {
  std::vector<YcBox*> boxes;
  for (const Ref<YcGraphObject>& object : row.getObjects()) {
    const auto* const shown = dynamic_cast<const YcBandObj*>(object.get());
    if (auto* const box = shown ? dynamic_cast<YcBox*>(shown->getOwner()) : nullptr) {
      boxes.push_back(box);
    }
  }
  return boxes;
}

}  // namespace

// In the mode inRow the row holds the box and the column is spanned; in inColumn it is the other
// way round. The tests come before the first change, so a refused call leaves the box where it
// was.
int YcBox::placeInBands(YcBand* row, YcBand* column) {
  if (frame_ && frame_->hasAnchorContainer()) return Result::boxInAnchor;
  if (!liesInCells()) return Result::badBoxMode;
  const Crossing cell = cellForBox(frame_, {row, column});
  YcBand* const own = cell[getOwnAxis()];
  YcBand* const spanned = cell[across(getOwnAxis())];
  YcBandObj& object = *bandObject_;
  // Only the start of the span is compared, so a box that was extended from this cell keeps its
  // extent.
  if (own && own == object.getBand() && spanned == object.getFirstBand()) return Result::ok;
  if (!takesBoxes(own, BandType::numeric) || !takesBoxes(spanned, BandType::table)) {
    return Result::unsuitableBand;
  }

  YcRaster& raster = own->getRaster();
  const MemoryReserve::Use memory(own->getChart()->getChartSystem().reserve);
  if (isPlaced()) {
    // Taking out its last object can remove a band, and the insertion below still needs the bands
    // that the old and new places share. The guard covers just the removal.
    std::optional<KeepEmptiedBands> keep;
    if (own == object.getBand() || spanned == object.getFirstBand() ||
        spanned == object.getLastBand()) {
      keep.emplace(raster);
    }
    removeFromRaster();
  }
  object.setSpan(spanned, spanned);
  raster.insertGraphObject(object, own, spanned);
  followFormat();
  refitFrames();
  return Result::ok;
}

// The first band stays one end of the span and the given band becomes the other, in whichever
// direction it lies.
int YcBox::extendToBand(YcBand* row, YcBand* column) {
  if (!liesInCells()) return Result::badBoxMode;
  YcBand* const end = cellForBox(frame_, {row, column})[across(getOwnAxis())];
  if (!end || (frame_ && frame_->hasAnchorContainer())) return Result::noEndBand;
  YcBandObj& object = *bandObject_;
  YcBand* const first = object.getFirstBand();
  if (!first || !isPlaced()) return Result::boxWithoutSpan;
  if (!takesBoxes(end, BandType::table)) return Result::unsuitableBand;
  if (end == object.getLastBand()) return Result::ok;

  YcRaster& raster = end->getRaster();
  // Has to come before the span changes, or the part that the box gives up would not be repainted.
  invalidate();
  leaveLastBand();
  // A span runs from the lower band number to the higher. From first band 5, an end at 8 gives 5
  // to 8, and an end at 3 gives 3 to 5; then the start has moved and the holding band is told.
  if (raster.getBandNo(*end) < raster.getBandNo(*first)) {
    object.setSpan(end, first);
    object.getBand()->changedPosition(object);
  } else {
    object.setSpan(first, end);
  }
  // Back at one band, the object is already in it and must not be inserted twice.
  if (end != first) raster.insertGraphObject(object, end);
  followFormat();
  refitFrames();
  return Result::ok;
}

// The last column of a table stays when its last cell goes.
void YcBox::leaveLastBand() {
  YcBand* const first = bandObject_->getFirstBand();
  YcBand* const last = bandObject_->getLastBand();
  if (last && last != first && last->isInRaster()) {
    std::optional<KeepEmptiedBands> keep;
    if (last->is(BandType::table)) keep.emplace(last->getRaster());
    last->getRaster().removeGraphObject(*bandObject_, last);
  }
  bandObject_->setSpan(first, first);
}

void YcBox::removeFromRaster() {
  YcBand* const own = bandObject_->getBand();
  if (!own) return;
  YcChart& chart = *own->getChart();
  // The chart manages boxes on borders, so it also takes them out.
  if (const BorderSide side = chart.getBorderBoxPosition(*this); side != BorderSide::none) {
    chart.removeBorderBoxes(this, side);
    return;
  }
  // The area can be found only while the box still has its bands.
  invalidate();
  leaveLastBand();
  if (YcBand* const first = bandObject_->getFirstBand(); first && first->isInRaster()) {
    chart.getRaster().removeGraphObject(*bandObject_, first);
  }
  chart.getRaster().removeGraphObject(*bandObject_, own);
  bandObject_->setSpan(nullptr, nullptr);
}

// The box must be in a band, since the chart is reached through it.
void YcBox::refitFrames() {
  const YcChart& chart = *bandObject_->getBand()->getChart();
  if (chart.isSuspended(Updates::frames)) return;
  for (const Ref<YcFrame>& frame : chart.objectsOf<YcFrame>()) {
    if (frame == frame_ || frame->hasMember(*this)) frame->setFrameRect();
  }
}

void YcBox::setPositionAt(YcPosition& position, YcBand* spanned) const {
  // A box of another mode has no cell; the position then stays untouched.
  if (!liesInCells()) return;
  Crossing cell;
  cell[getOwnAxis()] = bandObject_->getBand();
  cell[across(getOwnAxis())] = spanned;
  position.setPositionViaBands(cell);
}

void YcBox::getPositionFirst(YcPosition& position) const {
  setPositionAt(position, bandObject_->getFirstBand());
}

void YcBox::getPositionLast(YcPosition& position) const {
  setPositionAt(position, bandObject_->getLastBand());
}

// Groups

int32_t YcBox::getLevel() const {
  if (!getFormat()) return -1;
  for (const YcFmtLeaf* const leaf : getFormat()->getFieldList()) {
    const auto* const field = dynamic_cast<const YcFmtField*>(leaf);
    // The first field with a level decides, and later ones are not looked at.
    if (field && field->hierarchy.levelField >= 0) return field->getLevel(&bandObject_->getDC());
  }
  return -1;
}

void YcBox::collapse() { showGroup(false); }
void YcBox::expand() { showGroup(true); }

void YcBox::showGroup(bool show) {
  collapsed = !show;
  invalidate();
  const int32_t level = getLevel();
  YcBand* row = bandObject_->getRow();
  if (level < 0 || !row) return;

  YcRaster& raster = row->getRaster();
  std::optional<int32_t> collapsedLevel;  // of the inner group that the walk is in
  for (row = row->getRootBand();
       (row = raster.getNextBand(Axis::row, row, BandType::nodesOrLinks));) {
    for (const YcBox* const box : boxesIn(*row)) {
      const int32_t own = box->getLevel();
      // A row at the same level or higher ends the group. Below a head of level 1, rows of levels
      // 2, 3, 2, 1 are changed up to the last one. A box without a level answers −1 and ends it
      // too.
      if (own <= level) return;
      // Leaves only the loop over this row's boxes; the walk goes on with the next row.
      if (collapsedLevel && own > *collapsedLevel) break;
      // When expanding level 1 over rows 2 (collapsed), 3 and 2, the first is shown, the 3 stays
      // hidden, and the next 2 clears the mark and is shown. When collapsing, the mark stays
      // empty, so deeper rows are hidden too.
      collapsedLevel = show && box->collapsed ? std::optional(own) : std::nullopt;
      row->setOccupancy(show ? Occupancy::occupied : Occupancy::hidden);
      raster.updateBandWidth(row);
    }
  }
}

}  // namespace engine
