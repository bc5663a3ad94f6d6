/*
 * Keeps the objects of a band and adapts the band's room, drawing and archive to them. Objects
 * enter through addGraphObj() and leave through removeGraphObj(), which also tell neighbours and,
 * while layout is active, adjust the half widths. Whatever changes the list or its order must
 * forget the remembered reaches, since these go by index. Rare data such as the band grid and the
 * count of slanted sections lie in extras, which are allocated at first need.
 */
#include "engine/raster/bands/graph_band.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <vector>

#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_hilites.h"
#include "engine/layers/overlap.h"
#include "engine/links/annotated_section.h"
#include "engine/links/track_section.h"
#include "engine/raster/areas/band_object.h"
#include "engine/raster/bands/band_contents.h"
#include "engine/raster/bands/graph_band_extras.h"
#include "engine/raster/bands/net_bands.h"
#include "engine/raster/bands/time_band.h"
#include "engine/scales/scale.h"
#include "foundation/core/fields.h"
#include "foundation/core/kind_cast.h"

namespace engine {
namespace {

// The order counts: a link cell or a scale that is also a YcCell is reported as the more special
// kind.
ContentKinds kindOfContent(const YcGraphObject& object) {
  if (object.isKindOf(YcScale::classId)) return ContentKinds::scales;
  if (object.isKindOf(YcLinkAnnCell::classId)) return ContentKinds::linkCells;
  return object.isKindOf(YcCell::classId) ? ContentKinds::cells : ContentKinds::others;
}

// Nothing for an object that has no place at the moment, as on a time axis without sections. It can
// leave its band all the same.
std::optional<HalfWidths> roomOf(const YcGraphObject& object, Axis axis) {
  try {
    return HalfWidths::of(object, axis);
  } catch (...) {
    return {};
  }
}

void tellTimeBandOfObjects(const YcGraphObjBand& band) {
  // Guests alone do not concern the time band. It is sought at the root, so tracks nested deeper
  // report too.
  if (band.isRow() || band.objects().hasOnlyGuests()) return;
  if (auto* const times = kindCast<YcTimeBand>(band.getRootBand())) times->noteTrackDraws();
}

}  // namespace

YcGraphObjBand::YcGraphObjBand(YcChart* chart, Axis axis, BandType type)
    : YcBand(chart, axis, type), symmetric_(!is(BandType::fixed | BandType::borderBox)) {
  look.separators = SeparatorKind::byChart;
}

YcGraphObjBand::~YcGraphObjBand() noexcept = default;

// This allocates at first use and can throw, so a caller that must not fail halfway calls it
// beforehand.
YcGraphObjBand::Extras& YcGraphObjBand::extras() {
  if (!extras_) extras_ = std::make_unique<Extras>();
  return *extras_;
}

int32_t YcGraphObjBand::getTrackOffset() const {
  return extras_ ? extras_->trackOffset : noTrackOffset;
}

void YcGraphObjBand::setTrackOffset(int32_t offset) {
  // Setting the default on a band without extras allocates nothing.
  if (offset != getTrackOffset()) extras().trackOffset = offset;
}

bool YcGraphObjBand::isSlanted(const YcGraphObject& object) {
  return object.isA() == YcStraightTrackSection::classId;
}

// Annotations count the cells in their band, where links have bands of their own.
std::vector<Ref<YcGraphObject>> YcGraphObjBand::neighboursToTell(const YcGraphObject& cell) const {
  const bool concernsThem = chart_->isNetChart() && chart_->settings.links.bandOption != 0 &&
                            kindOfContent(cell) == ContentKinds::cells;
  // A copy that holds references, so that the objects told may change the list meanwhile.
  return concernsThem ? objects_.copy() : std::vector<Ref<YcGraphObject>>();
}

void YcGraphObjBand::addGraphObj(YcGraphObject& object) {
  if (isSlanted(object)) extras();  // first, since that can fail
  enter(*this, object, [&] {
    // Taken before the object joins, so that it is not told of its own arrival.
    const auto others = neighboursToTell(object);
    objects_.add(object, isGuestIn(*this, object));
    for (const Ref<YcGraphObject>& other : others) other->noteObjectAdded(object, *this);
  });
  if (isSlanted(object)) ++extras_->slantedSections;
  forgetReaches();
  tellTimeBandOfObjects(*this);
  noteObjectAdded();
  if (!isLayoutActive()) return;
  addObjectExtent(object);
  if (sizesColumnsFrom(*this, object)) sizeColumnsBy(object);
}

void YcGraphObjBand::removeGraphObj(YcGraphObject& object) {
  // The band holds itself to the end, in case one of the calls below drops the last other
  // reference.
  const Ref<YcBand> self = this;
  const auto others = neighboursToTell(object);
  // The reference keeps the object alive for the steps below. It is null for an object that is not
  // here, and then nothing changes.
  const Ref<YcGraphObject> leaving = objects_.remove(object);
  if (!leaving) return;
  forgetReaches();
  // The room is measured before clearBand(), while the object still belongs here. The last object
  // needs no measuring, because the half widths are reset, and slanted sections are measured
  // together by measureSections().
  const bool measures = !objects_.empty() && isLayoutActive() && !isSlanted(object);
  const std::optional<HalfWidths> needed =
      measures ? roomOf(object, getOrientation()) : std::nullopt;

  object.clearBand(*this);
  if (isSlanted(object)) {
    --extras().slantedSections;
    measureSections();
  }
  for (const Ref<YcGraphObject>& other : others) other->noteObjectRemoved(object, *this);

  if (objects_.empty()) {
    noteLastObjectLeft();
    const auto* const rank = kindCast<YcRankBand>(getParentBand());
    // An empty band starts again from half of getWidth() on each side: 20 and 20 for a width of
    // 40. Below a rank band with keepFlag the halves stay zero.
    halves_ = {};
    if (!rank || !rank->keepFlag) halves_.widen(getWidth() / 2);
    // A sub-row that has grown to fill the row gives that room back.
    if (holdsBarRows()) getFirstSubBand()->calcMaxWidth();
  } else if (needed && !is(BandType::borderBox)) {
    shrinkWithout(*needed);
  }
  // The room of a border box is part of its parent's, so the parent's maximum is calculated anew.
  if (is(BandType::borderBox) && getParentBand()) getParentBand()->calcMaxWidth();
}

void YcGraphObjBand::changedPosition(YcGraphObject& object) {
  // A new position can change the object's place in the order as well as whether it is a guest.
  objects_.resort(object, isGuestIn(*this, object));
  forgetReaches();
  tellTimeBandOfObjects(*this);
}

void YcGraphObjBand::removeGraphObjects() {
  // The list is emptied first, so the band already has no objects while each of them lets go of
  // it.
  for (YcGraphObject* object : std::exchange(objects_, {})) object->clearBand(*this);
  forgetReaches();
  if (extras_) {
    extras_->slantedSections = 0;
    // The grid was one of the objects just removed, so the pointer to it goes too.
    extras_->bandGrid = nullptr;
  }
  // Goes through a copy, so that the loop holds if sub-bands leave while they are emptied.
  for (const Ref<YcBand>& subBand : OneOrMany(subBands())) subBand->removeGraphObjects();
}

void YcGraphObjBand::sortObjects() {
  objects_.sort();
  forgetReaches();
  for (const Ref<YcBand>& subBand : subBands()) subBand->sortObjects();
}

bool YcGraphObjBand::isEmpty(Depth depth) const {
  // An overlap bar does not keep a band from being empty. It is looked for in the last place: the
  // bar alone gives 1 == 1, the bar with one other object 2 against 1.
  const int overlapBars = !objects_.empty() && objects_.last()->isA() == YcOverlapBar::classId;
  return objects_.size() == overlapBars && YcBand::isEmpty(depth);
}

bool YcGraphObjBand::hasMarkedObjects() const {
  const BandMarking marking = isRow() ? BandMarking::row : BandMarking::column;
  for (const YcGraphObject* object : objects_) {
    // An object counts only if it marks bands of this orientation; a marked object that marks
    // columns does not mark its row.
    if (object->getBandMarking() == marking && object->isMarked()) return true;
  }
  return false;
}

void YcGraphObjBand::notifyDependents(Depth depth, int32_t value) {
  for (YcGraphObject* object : objects_) object->notifyFormat(value);
  YcBand::notifyDependents(depth, value);
}

ContentKinds YcGraphObjBand::getContentKinds(const ObjectSet* except) const {
  ContentKinds kinds = ContentKinds::none;
  if (isEmpty()) return kinds;
  for (const YcGraphObject* object : objects_) {
    if (!except || !except->contains(object)) kinds |= kindOfContent(*object);
  }
  return kinds;
}

// Band grids.

YcBandGrid* YcGraphObjBand::getBandGrid() const {
  // The question climbs as long as the parent is a YcGraphObjBand, so sub-bands share the grid of
  // the outermost one. A grid of their own is not considered there.
  const auto* const parent = kindCast<const YcGraphObjBand>(getParentBand());
  return parent ? parent->getBandGrid() : getOwnBandGrid();
}

YcBandGrid* YcGraphObjBand::getOwnBandGrid() const {
  return extras_ ? extras_->bandGrid.get() : nullptr;
}

void YcGraphObjBand::setBandGrid(YcBandGrid* grid) {
  if (getOwnBandGrid() == grid) return;
  // The new grid is in place before the old one leaves, and `old` keeps that one alive during its
  // removal. The grid is also an ordinary object of the band, hence the add and remove.
  if (const Ref<YcBandGrid> old = std::exchange(extras().bandGrid, grid)) removeGraphObj(*old);
  if (grid) addGraphObj(*grid);
}

const YcBandGrid* YcGraphObjBand::findGridWithRows() const {
  const YcBandGrid* const grid = getBandGrid();
  // A grid with a single row does not divide the band, so callers treat it like none.
  return grid && grid->getRowCount() > 1 ? grid : nullptr;
}

int YcGraphObjBand::getNumberOfGridRows() const {
  const YcBandGrid* const grid = getBandGrid();
  return grid ? grid->getRowCount() : 0;
}

int32_t YcGraphObjBand::getGridRowCenter(int row) const {
  const YcBandGrid* const grid = findGridWithRows();
  // The grid is centred in the band. With a centre of 100, a height of 60 and a row centre 10
  // below the grid's start, the answer is 80.
  return getCenter() + (grid ? grid->getRowCenterOffset(row) - grid->getHeight() / 2 : 0);
}

int YcGraphObjBand::getGridRowAt(int32_t coordinate) const {
  const YcBandGrid* const grid = findGridWithRows();
  // With the same numbers, offset 0 belongs to coordinate 71.
  return grid ? grid->getRowAtOffset(coordinate - (getCenter() + 1 - grid->getHeight() / 2)) : 0;
}

bool YcGraphObjBand::isGridRowHidden(int row) const {
  const YcBandGrid* const grid = findGridWithRows();
  return grid && grid->isRowHidden(row);
}

int32_t YcGraphObjBand::getGridRowHeight(int row) const {
  // Unlike the functions above, this asks a grid with a single row too. Without a grid, the one
  // row is the inner range.
  const YcBandGrid* const grid = getBandGrid();
  return grid ? grid->getRowHeight(row) : getInnerRange().length();
}

// Drawing.

YcHilite* YcGraphObjBand::getDefaultHilite(bool alternate) const {
  return (alternate ? chart_->hilites().alternateRow : chart_->hilites().band).get();
}

// Fixed bands have nothing but their sub-bands.
bool YcGraphObjBand::isDrawn() const {
  if (is(BandType::fixed)) return true;
  return !isSelfHidden() && (!objects_.empty() || !subBands().empty());
}

void YcGraphObjBand::draw(YcView& view, Span painted, Span visible) {
  if (!isDrawn()) return;
  drawObjects(view, painted, visible);
  drawSubBands(view, painted, visible);
}

void YcGraphObjBand::drawObjects(YcView& view, Span painted, Span visible) {
  if (objects_.hasOnlyGuests()) return;
  constexpr Span everywhere{INT32_MIN, INT32_MAX};
  // Between link bands, objects reach further than they tell.
  if (chart_->settings.links.hasLinkBands) painted = everywhere;
  // Limited along the band's own axis only; `visible` limits the other direction.
  const RectWd area = rectOf(getOrientation(), everywhere, painted);
  std::vector<Ref<YcGraphObject>> objects;  // the last one first
  // Answering false keeps the search going, so it visits everything near instead of stopping at
  // the first match. It runs from the last object to the first, and the loop below turns that
  // round, so later objects are drawn on top.
  findLastNear(painted, [&](YcGraphObject& object) {
    // Objects with another drawing priority are left out here, except for those of class
    // YcBandObj.
    const bool isOwn = object.getDrawingPriority() == 0 || object.isA() == YcBandObj::classId;
    if (isOwn) objects.emplace_back(&object);
    return false;
  });
  for (const Ref<YcGraphObject>& object : std::views::reverse(objects))
    drawIfVisible(view, *this, *object, area, visible);
}

void YcGraphObjBand::drawSubBands(YcView& view, Span painted, Span visible) {
  for (const Ref<YcBand>& subBand : subBands()) subBand->draw(view, painted, visible);
}

// Archives.

void YcGraphObjBand::fields(Fields& f) {
  YcBand::fields(f);
  constexpr uint8_t symmetricBit = 4;
  // Alignment and symmetry share a byte: alignment 2 of a symmetric band is stored as 6. Alignment
  // values must therefore stay clear of bit 4.
  uint8_t flags = static_cast<uint8_t>(alignment_) | (symmetric_ ? symmetricBit : 0);
  int32_t centerLine = toWorld(centerLine_);
  int32_t dependents = 0;  // only for readers of old
  if (!f.loading()) {
    for (const YcGraphObject* object : objects_) dependents += object->isCountedInBand();
  }

  BandType type = type_;
  // Older files have one byte for the type, which cannot hold kinds from 256 upwards.
  f.since(15, 2, 1995).absent() ? f.u8(type) : f.i16(type);
  f.i8(flags).i32(centerLine).i32(verticalAligned_);
  objects_.fields(f, [this](const YcGraphObject& object) { return isGuestIn(*this, object); });
  if (!f.since(2, 7, 1993).absent()) oldMarkAndSeparatorFields(f);
  int32_t color = getBackgroundColor();
  // Only a middle range of formats has the colour at this place; later ones have optimizationState
  // instead.
  if (f.since(2, 12, 1994).absent()) f.since(9, 10, 1993).i16(color);
  f.since(2, 12, 1994).i8(optimizationState);
  Ref<YcBandGrid> grid = getOwnBandGrid();
  f.since(22, 8, 1997).ref(grid);
  int32_t trackOffset = getTrackOffset();
  f.since(29, 4, 2003).i32(trackOffset);
  f.since(6, 11, 2009).i32(dependents);
  // Saving ends here. The steps below carry what was read from the local variables into the band.
  if (!f.loading()) return;

  // Whatever a file says, a band does not pass for one of another class.
  const BandType ofOtherClasses = BandType::adjust | BandType::rank | BandType::time |
                                  BandType::numeric | BandType::table | BandType::clusterBorder;
  // A plain band read with 33, content and rank, becomes 1. A rank band keeps the type it was
  // constructed with.
  if (!is(BandType::rank)) type_ = type & ~ofOtherClasses;
  alignment_ = static_cast<BandAlignment>(flags & ~symmetricBit);
  symmetric_ = (flags & symmetricBit) && !is(BandType::fixed);
  setCenterLine(centerLine);
  setBackgroundColor(color);
  setTrackOffset(trackOffset);
  // Not through setBandGrid(), which would add the grid to the objects once more.
  if (grid) extras().bandGrid = grid;
  halves_ = {};
  // Half widths are not stored. They are taken from the inner range, so a length of 30 gives 15 on
  // each side.
  halves_.widen(getInnerRange().length() / 2);
  // A band read without any extent has to be measured before its width is used.
  widthUnknown_ = extent() <= 0;
  f.archive().addToReorganize(this, 1);
}

// Old files list the objects of port bands in their parents too.
void YcGraphObjBand::reorganize() {
  for (const Ref<YcBand>& subBand : subBands()) {
    if (subBand->isA() != YcPortBand::classId) continue;
    // Removing an object that is not in the list does nothing, so newer files pass through
    // unchanged.
    for (const Ref<YcGraphObject>& object : subBand->getObjects()) objects_.remove(*object);
  }
  for (const YcGraphObject* object : objects_) {
    // Counted after the duplicates are gone, so that sections in port bands do not count in the
    // parent. removeGraphObj() relies on this number when it counts down.
    if (isSlanted(*object)) ++extras().slantedSections;
  }
  if (isInRaster()) measureSections();
  tellTimeBandOfObjects(*this);
}

}  // namespace engine
