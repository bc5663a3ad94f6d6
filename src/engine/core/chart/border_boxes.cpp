/*
 * Keeps the boxes around a chart's diagram in one list for each side and gives each a band of its
 * own in the raster. Boxes come and go through the chart's addBorderBox() and removeBorderBoxes(),
 * which change list and raster together and then tell the adjust bands which box is longest.
 * Unless layout is suspended, the boxes are then fitted to the bands that they span. Loading fills
 * only the lists, and reorganize() gives boxes of old files the bands that they lack.
 */
#include "engine/core/chart/border_boxes.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/formats/format.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/bands/small_bands.h"
#include "engine/raster/raster.h"
#include "foundation/collections/ordered.h"
#include "foundation/core/fields.h"
#include "foundation/core/guards.h"

namespace engine {
namespace {

bool isLeadingSide(BorderSide side) { return side == BorderSide::top || side == BorderSide::left; }

// Top and bottom boxes run past the left and right ones.
void spanDiagram(YcBandObj& object, const YcRaster& raster, BorderSide side) {
  const BandList& crossing = raster.bands(across(axisOf(side)));
  // With six rows, a left or right box spans rows 1 to 4 and leaves rows 0 and 5 to the top and
  // bottom boxes; with six columns, a top or bottom box spans 0 to 5.
  const int leftOut = axisOf(side) == Axis::row ? 0 : 1;
  object.setSpan(crossing.at(leftOut), crossing.at(crossing.size() - 1 - leftOut));
}

// Files have a list, or in old ones a single box or none.
void borderListField(Fields& fields, std::vector<Ref<YcBox>>& boxes) {
  Ref<KlObject> stored;
  if (!fields.loading()) {
    const Ref<KlOrdCltn> list = make<KlOrdCltn>();
    for (const Ref<YcBox>& box : boxes) list->add(box.get());
    stored = list;
  }
  fields.ref(stored);
  if (!fields.loading()) return;
  // The list is unpacked in the callback, not here. The capture keeps the stored object alive
  // until then, while `boxes` is only referred to and must outlive the loading.
  fields.archive().whenLoaded([stored, &boxes] {
    const auto take = [&](KlObject* object) {
      if (auto* const box = dynamic_cast<YcBox*>(object)) boxes.emplace_back(box);
    };
    take(stored.get());
    if (const auto* const list = dynamic_cast<const KlOrdCltn*>(stored.get())) {
      for (KlObject* const member : *list) take(member);
    }
  });
}

}  // namespace

BorderBoxes::BorderBoxes(YcChart& chart) : chart_(chart) {}
BorderBoxes::~BorderBoxes() = default;

BorderSide BorderBoxes::sideOf(const YcBox& box) const {
  for (const BorderSide side : allBorderSides) {
    if (std::find(lists_[side].begin(), lists_[side].end(), &box) != lists_[side].end()) {
      return side;
    }
  }
  return BorderSide::none;
}

bool BorderBoxes::anyIn(Axis axis) const {
  return std::ranges::any_of(allBorderSides, [&](BorderSide side) {
    return axisOf(side) == axis && !lists_[side].empty();
  });
}

YcBox* BorderBoxes::getFirstBorderBox(BorderSide side) {
  // Each side has one position, so two walks of the same side at once would disturb each other.
  walked_[side] = 0;
  return getNextBorderBox(side);
}

YcBox* BorderBoxes::getNextBorderBox(BorderSide side) {
  const std::vector<Ref<YcBox>>& boxes = lists_[side];
  if (walked_[side] >= boxes.size()) return nullptr;
  const std::size_t fromOutside = walked_[side]++;
  // With three boxes, a top or left walk gives indices 0, 1, 2 and a bottom or right one 2, 1, 0,
  // since there the outermost box is last in the list.
  return boxes[isLeadingSide(side) ? fromOutside : boxes.size() - 1 - fromOutside].get();
}

SizeWd BorderBoxes::neededSize(YcBox& box) {
  if (const auto* const format = dynamic_cast<const YcBoxFormat*>(box.getFormat())) {
    return {format->getOuterWidth(), format->getOuterHeight()};
  }
  return {box.getWidth(), box.getHeight()};
}

void BorderBoxes::setTitleBoxWidthLimit(int32_t width) {
  for (const BorderSide side : {BorderSide::top, BorderSide::bottom}) {
    for (const Ref<YcBox>& box : lists_[side]) box->bandObject().widthLimit = width;
  }
  chart_.updateAdjustBandMinimum();
}

YcBand* BorderBoxes::add(YcBox* box, BorderSide side) {
  YcRaster& raster = chart_.getRaster();
  const BandList& bands = raster.bands(axisOf(side));
  const bool leading = isLeadingSide(side);
  const Ref<YcBand> band = raster.insertBand(axisOf(side), BandType::borderBox,
                                             leading ? Placement::atEnd : Placement::atStart,
                                             leading ? bands.first() : bands.last());
  if (!box) return band.get();
  // If a later step throws, box and band are both taken back. Before the box is in the list
  // remove() does nothing, and the empty band still goes.
  const OnFailure left([&] {
    remove(*box, side);
    raster.deleteBandIfEmpty(band.get());
  });
  lists_[side].emplace(leading ? lists_[side].end() : lists_[side].begin(), box);
  spanDiagram(box->bandObject(), raster, side);
  raster.insertGraphObject(box->bandObject(), band.get());
  return band.get();
}

void BorderBoxes::remove(YcBox& box, BorderSide side) {
  // The list may hold the last reference to the box, which is still needed after the erasure.
  const Ref<YcBox> leaving = &box;
  if (std::erase(lists_[side], leaving) == 0) return;
  const Ref<YcBand> band = box.bandObject().getBand();
  YcRaster& raster = chart_.getRaster();
  if (band && !raster.removeGraphObject(box.bandObject(), band.get())) {
    raster.deleteBandIfEmpty(band.get());
  }
}

// Of the boxes that span the bands of that axis.
YcBox* BorderBoxes::longest(Axis axis) const {
  YcBox* found = nullptr;
  for (const BorderSide side : allBorderSides) {
    if (axisOf(side) == axis) continue;
    for (const Ref<YcBox>& box : lists_[side]) {
      if (!found || along(neededSize(*box), axis) > along(neededSize(*found), axis)) {
        found = box.get();
      }
    }
  }
  return found;
}

void BorderBoxes::fields(Fields& fields) {
  using enum BorderSide;
  // Right is stored before left, unlike in allBorderSides; saved files depend on this order.
  for (const BorderSide side : {top, bottom, right, left}) borderListField(fields, lists_[side]);
}

void BorderBoxes::reorganize() {
  for (const BorderSide side : allBorderSides) {
    if (lists_[side].size() != 1) continue;
    YcBandObj& object = lists_[side].front()->bandObject();
    YcBand* const band = object.getBand();
    // Only a box that lies directly in a fixed band is moved. Afterwards its band is a border box
    // band, so a second call changes nothing.
    if (!band || !band->is(BandType::fixed) || !band->isInRaster()) continue;
    YcRaster& raster = chart_.getRaster();
    raster.removeGraphObject(object, band);
    raster.insertGraphObject(object, raster.insertBand(band->getOrientation(), BandType::borderBox,
                                                       Placement::atEnd, band));
  }
}

// The chart's side

YcBand* YcChart::addBorderBox(YcBox* box, BorderSide side) {
  YcBand* const band = borderBoxes_->add(box, side);
  if (box) updateAdjustBandMinimum();
  return band;
}

void YcChart::removeBorderBoxes(YcBox* box, BorderSide side) {
  if (box) borderBoxes_->remove(*box, side);
  // remove() takes the box off the list before it turns to the raster, so the list shrinks each
  // time round and the loop ends.
  while (!box && !borderBoxes_->on(side).empty()) {
    borderBoxes_->remove(*borderBoxes_->on(side).back(), side);
  }
  updateAdjustBandMinimum();
}

BorderSide YcChart::getBorderBoxPosition(const YcBox& box) const {
  return borderBoxes_->sideOf(box);
}

void YcChart::relayoutBorderBoxes(std::optional<Axis> axis) {
  for (const BorderSide side : allBorderSides) {
    // Without a value `axis` equals no side's axis, so no side is skipped.
    if (axisOf(side) == axis) continue;
    for (const Ref<YcBox>& box : borderBoxes_->on(side)) {
      if (box->isPlaced()) box->bandObject().fitFormatToBox(true);
    }
  }
}

void YcChart::updateAdjustBandMinimum() {
  for (const Axis axis : bothAxes) {
    if (raster_->bands(axis).size() == 0) return;  // it has shut down
    raster_->getAdjustBand(axis).setMinimumBox(borderBoxes_->longest(axis));
  }
  if (!isLayoutSuspended()) relayoutBorderBoxes();
}

}  // namespace engine
