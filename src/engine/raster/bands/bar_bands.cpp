/*
 * Lays out the rows of a bar chart and the link tracks in its time band. A row restacks its
 * sub-rows from its own start, compares their total with the room that it needs itself, and takes
 * the larger of the two. A link track leaves its width alone and changes its place through
 * moveBy(), which keeps both the track index of the time band and the track's unrounded position
 * in step.
 */
#include "engine/raster/bands/bar_bands.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/links/band_lines.h"
#include "engine/links/link_section.h"
#include "engine/raster/bands/small_bands.h"
#include "engine/raster/bands/time_band.h"
#include "engine/raster/raster.h"
#include "foundation/core/fields.h"
#include "foundation/core/kind_cast.h"

namespace engine {
namespace {

std::vector<Span> spansOf(const OneOrMany<Ref<YcBand>>& bands) {
  std::vector<Span> spans;
  for (const Ref<YcBand>& band : bands) spans.push_back(band->span());
  return spans;
}

}  // namespace

YcBarSuperRowBand::YcBarSuperRowBand(YcChart* chart)
    : YcGraphObjBand(chart, Axis::row, BandType::content) {
  setSymmetric(false);
  setOccupancy(Occupancy::occupied);
}

// The row must already be in a raster, because the remembered stripes are dropped by its index
// there.
void YcBarSuperRowBand::setStriped(bool striped) {
  striped_ = striped;
  getRaster().stripes.forget(getRaster().getBandIndex(*this));
}

YcHilite* YcBarSuperRowBand::getOwnHilite(BandPart part) const {
  if (part == BandPart::overlay) return background_.get();
  if (part == BandPart::endSeparator) return lineBelow_.get();
  return YcGraphObjBand::getOwnHilite(part);
}

void YcBarSuperRowBand::setOwnHilite(BandPart part, YcHilite* hilite) {
  if (part == BandPart::overlay) {
    background_ = hilite;
  } else if (part == BandPart::endSeparator) {
    lineBelow_ = hilite;
  } else {
    YcGraphObjBand::setOwnHilite(part, hilite);
  }
}

// Answers where the last one ends. Tracks with an offset take no room.
int32_t YcBarSuperRowBand::stackSubRows(int32_t start) {
  for (const Ref<YcBand>& subRow : subBands()) {
    // Port bands are passed over as well, so they add nothing to the height.
    if (hasTrackOffset(*subRow) || subRow->isA() == YcPortBand::classId) continue;
    // Each sub-row is moved first and measured then. Its end is read last, since adjustWidth() may
    // have changed it, and the next one starts there.
    subRow->moveBy(start - subRow->from());
    subRow->adjustWidth();
    start = subRow->to();
  }
  return start;
}

// A single symmetric sub-row takes the spare room itself.
void YcBarSuperRowBand::spreadSubRows(int32_t spare) {
  const auto isSubRow = [](const Ref<YcBand>& band) { return band->is(BandType::content); };
  const auto first = std::ranges::find_if(subBands(), isSubRow);
  if (first == subBands().end()) return;
  auto* const subRow = kindCast<YcGraphObjBand>(first->get());
  if (subRow && subRow->isSymmetric() && std::ranges::count_if(subBands(), isSubRow) == 1) {
    // With an inner length of 20 and 10 to spare, this asks for half widths of 15, so that the
    // sub-row fills the row.
    subRow->widenHalfWidths((subRow->getInnerRange().length() + spare) / 2);
    subRow->adjustWidth();
  } else {
    // Tracks and port bands move along, so they keep their place beside the sub-rows. Of 7 to
    // spare, 3 go above and the odd unit stays below.
    for (const Ref<YcBand>& subBand : subBands()) subBand->moveBy(spare / 2);
  }
}

int32_t YcBarSuperRowBand::adjustWidth() {
  measureIfUnknown();
  const bool hidden = isHidden();
  const std::vector<Span> before = spansOf(subBands());

  const int32_t end = stackSubRows(hidden ? from() : from() + marginBefore_);
  const int32_t rows = end - from() + (hidden ? 0 : marginAfter_);
  // With margins of 2 and 2 and half widths of 15 and 15, `own` is 34. Sub-rows of 20 make `rows`
  // 24, so 10 are spread and the row becomes 34 high. A hidden row counts neither margins nor half
  // widths and is just as high as its stack.
  const int32_t own = hidden ? 0 : marginBefore_ + marginAfter_ + getHalfWidths().sum();
  if (own > rows) spreadSubRows(own - rows);
  const int32_t change = resizeTo(std::max(own, rows));
  setCenterLine(from() + extent() / 2);
  placeTracks();
  // One sub-row may grow by 4 while another shrinks by 4. The returned change is then 0 and tells
  // the caller nothing, so the band is invalidated here.
  if (change == 0 && spansOf(subBands()) != before) chart_->invalidateBand(*this);
  return change;
}

bool YcBarSuperRowBand::hasMarkedObjects() const {
  return YcGraphObjBand::hasMarkedObjects() ||
         std::ranges::any_of(subBands(), [](auto& subRow) { return subRow->hasMarkedObjects(); });
}

YcGraphObject* YcBarSuperRowBand::getObjectInCrossband(const YcBand& cross) {
  return askSubBandsForCrossband(cross);
}

YcGraphObject* YcBarSuperRowBand::getObjectInCrossrange(Span range, const ObjectSet* except) {
  return askSubBandsForCrossrange(range, except);
}

void YcBarSuperRowBand::draw(YcView& view, Span painted, Span visible) {
  if (!isDrawn()) return;
  // The reverse of the base class: boxes and the overlap bar of the row come after the bars of the
  // sub-rows and so lie on top.
  drawSubBands(view, painted, visible);
  drawObjects(view, painted, visible);
}

void YcBarSuperRowBand::fields(Fields& f) {
  // This stands before the fields of the base class in the archive. Another order could not read
  // existing files.
  f.i32(striped_);
  YcGraphObjBand::fields(f);
}

YcBarSubColumnBand::YcBarSubColumnBand(YcChart* chart, int32_t anchor, int32_t offset)
    : YcGraphObjBand(chart, Axis::column, BandType::link), anchor_(anchor) {
  // With an anchor of 100, an offset of 10 and tracks 8 wide, the span is 106 to 114 and the
  // centre 110. Without a chart the track has no width.
  const int32_t half = chart ? chart->getLinkTrackWidth() / 2 : 0;
  setSpan({anchor + offset - half, anchor + offset + half});
  setCenterLine(anchor + offset);
  setSymmetric(false);
}

bool YcBarSubColumnBand::isUsedWithin(Span range) const {
  for (const YcGraphObject* object : objects()) {
    const auto* const section = dynamic_cast<const YcLinkSection*>(object);
    if (!section) continue;
    const Line line = section->getEndPoints();
    if (overlaps(along(rectAround(line.start, line.end), Axis::y), range)) return true;
  }
  return false;
}

// Scaling goes on from the unrounded start, so that many small steps do not add up their rounding.
// A track from 106 to 114, scaled by 1.5 about 10, has its centre 100 away, then 150, and starts
// at 156.
void YcBarSubColumnBand::scaleAbout(int32_t origin, double factor) {
  const double half = extent() / 2.0;
  const double exact = (exactFrom_.value_or(from()) - origin + half) * factor + origin - half;
  constexpr double noise = 1e-6;  // of the multiplications, which must not cost a whole unit
  // The cast cuts off the fraction, so 155.9999999 would become 155 without the noise. The clamp
  // keeps the value within what the cast can convert.
  moveBy(static_cast<int32_t>(std::clamp<double>(exact + noise, INT32_MIN, INT32_MAX)) - from());
  // Set after moveBy(), which has shifted the old exact value by whole units.
  exactFrom_ = exact;
}

bool YcBarSubColumnBand::isEmpty(Depth depth) const { return !keepFlag && YcBand::isEmpty(depth); }

void YcBarSubColumnBand::addGraphObj(YcGraphObject& object) {
  YcGraphObjBand::addGraphObj(object);
  if (TrackIndex* const index = findIndex()) index->noteAdded(*this, object);
}

TrackIndex* YcBarSubColumnBand::findIndex() const {
  auto* const times = dynamic_cast<YcTimeBand*>(getParentBand());
  return times ? &times->tracks() : nullptr;
}

void YcBarSubColumnBand::moveBy(int32_t delta) {
  YcGraphObjBand::moveBy(delta);
  if (TrackIndex* const index = delta != 0 ? findIndex() : nullptr) index->noteChanged(*this);
  // A move from elsewhere keeps the fraction: 156.4 moved by 10 becomes 166.4.
  if (exactFrom_) *exactFrom_ += delta;
}

}  // namespace engine
