/*
 * Manages what grids and lines have in common: the band they lie along, the areas they cross
 * between pairs of bands of the other direction, their labels, drawing and storage. The object is
 * entered once in the raster for each band it uses, and usesBand decides when to enter or leave. A
 * band is therefore entered before it is stored here, and left only after it has been taken out.
 * Drawing goes from drawPrioritized through drawObject; drawAcrossAreas paints lines or strips
 * together with their labels. When loading, bands are taken over only once the archive has them
 * ready.
 */
#include "engine/scales/grids/areas_and_labels.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/views/clip.h"
#include "engine/core/views/view.h"
#include "engine/raster/areas/annotation.h"
#include "engine/raster/bands/numeric_band.h"
#include "engine/raster/bands/time_band.h"
#include "engine/raster/loaded_bands.h"
#include "engine/raster/raster.h"
#include "foundation/collections/ordered.h"
#include "foundation/collections/pairs.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

// An area can lack an end, after clearBand or while only one end is set. It stays in the list but
// is neither drawn nor measured.
bool isWhole(const YcGridAndLineBase::Area& area) { return area.from && area.to; }

// Counts on NinePoint running row by row from topLeft: column 2 in row 1 is 5 places after it.
NinePoint ninePointAt(int column, int row) {
  return static_cast<NinePoint>(static_cast<int>(NinePoint::topLeft) + column + 3 * row);
}

// From the top down, and not through the labels that lie on it.
void drawLineBeside(KlPainter& painter, int32_t x, Span y, std::span<const RectWd> labels) {
  std::vector<Span> gaps;
  for (const RectWd& label : labels) {
    // The right edge of one that stands to the left of the line lies just behind it.
    const bool isOnLine = label.x1 < x && x + 1 < label.x2 && heightOf(label) <= y.length();
    if (isOnLine) gaps.push_back(along(label, Axis::y));
  }
  std::ranges::sort(gaps, {}, &Span::from);
  // y.from moves down past each label: a line from 0 to 100 with a label from 30 to 40 is drawn
  // from 0 to 30 and from 40 to 100.
  for (const Span& gap : gaps) {
    if (gap.from > y.from) painter.drawLineWd({x, y.from}, {x, std::min(gap.from, y.to)});
    // The maximum keeps a short label that lies within a longer one from moving the start back up.
    y.from = std::max(y.from, gap.to);
  }
  if (y.from < y.to) painter.drawLineWd({x, y.from}, {x, y.to});
}

// The window of a table ends with a whole pixel, in which the diagram beside it may begin.
bool isOnlyAtEdge(const KlCanvas& canvas, Span times) {
  const AreaDv window = canvas.getRectDv();
  return canvas.wdToDv({times.from, 0}).x >= window.right() - 1 ||
         canvas.wdToDv({times.to, 0}).x <= window.x;
}

}  // namespace

YcGridAndLineBase::YcGridAndLineBase(KlSystem* system, Axis direction)
    : YcGraphObject(system), KlRObj(system), direction_(direction) {}

YcGridAndLineBase::~YcGridAndLineBase() noexcept {
  for (const Label& label : labels) {
    // Annotations are held by Ref and may live on elsewhere, so their pointer to this object is
    // cleared.
    if (label.annotation) label.annotation->setOwner(nullptr);
  }
}

YcHilite* YcGridAndLineBase::getHilite() const { return &hilite.orDefault(getSystem()); }

// Null unless the object runs in the x direction and its band is complete, so a result also tells
// that times can be used. getNumericBand does the same for y.
const YcTimeBand* YcGridAndLineBase::getTimeBand() const {
  const auto* const band = dynamic_cast<const YcTimeBand*>(axisBand_);
  return direction_ == Axis::x && band && band->isComplete() ? band : nullptr;
}

const YcNumericBand* YcGridAndLineBase::getNumericBand() const {
  const auto* const band = dynamic_cast<const YcNumericBand*>(axisBand_);
  return direction_ == Axis::y && band && band->isComplete() ? band : nullptr;
}

// Areas

std::vector<YcGridAndLineBase::Area> YcGridAndLineBase::getAreas() const {
  std::vector<Area> whole = areas_;
  std::erase_if(whole, std::not_fn(isWhole));
  return whole;
}

// The one that begins first among whole areas, which need not be in order; null if there is none.
YcBand* YcGridAndLineBase::getFromBand() const {
  YcBand* first = nullptr;
  for (const Area& area : areas_) {
    if (isWhole(area) && (!first || area.from->from() < first->from())) first = area.from;
  }
  return first;
}

YcBand* YcGridAndLineBase::getToBand() const {
  YcBand* last = nullptr;
  for (const Area& area : areas_) {
    if (isWhole(area) && (!last || area.to->to() > last->to())) last = area.to;
  }
  return last;
}

std::optional<Span> YcGridAndLineBase::getOuterLimits() const {
  if (!hasAreas() || !axisBand_ || axisBand_->isHidden()) return std::nullopt;
  // Reaches from the first start to the last end, including what lies between separate areas.
  // Callers take an empty result as nothing to draw.
  return Span{getFromBand()->from(), getToBand()->to()};
}

// Both directions get the area's band first, then the object's own direction is replaced by its
// axis band.
Crossing YcGridAndLineBase::cornerAt(YcBand* areaBand) const {
  Crossing corner{areaBand, areaBand};
  corner[direction_] = axisBand_;
  return corner;
}

std::optional<YcGridAndLineBase::Area> YcGridAndLineBase::getFirstArea() {
  areaCursor_ = 0;
  return getNextArea();
}

std::optional<YcGridAndLineBase::Area> YcGridAndLineBase::getNextArea() {
  const std::vector<Area> whole = getAreas();
  // The cursor counts in a list made anew for each call, so areas added or removed during a walk
  // shift what comes next.
  return areaCursor_ < whole.size() ? std::optional(whole[areaCursor_++]) : std::nullopt;
}

void YcGridAndLineBase::checkBand(const YcBand* band) const {
  constexpr const char* operation = "YcGridAndLineBase::checkBand";
  // The order matters: the kind can only be asked of a band that exists. Once there is an axis
  // band, only that same band passes.
  if (!band) fail(Result::noBand, this, operation);
  if (!band->is(direction_ == Axis::x ? BandType::time : BandType::numeric)) {
    fail(Result::notATimeBand, this, operation);
  }
  if (axisBand_ && band != axisBand_) fail(otherAxisBand, this, operation);
}

bool YcGridAndLineBase::usesBand(const YcBand* band) const {
  return band == axisBand_ || std::ranges::any_of(areas_, [band](const Area& area) {
           return area.from == band || area.to == band;
         });
}

// It is one object of a band, however many of its areas end there.
void YcGridAndLineBase::enter(YcBand* band) {
  // Has to run before the band is stored in areas_; afterwards usesBand would find it and the
  // raster would never be told.
  if (band && !usesBand(band)) band->getRaster().insertGraphObject(*this, band);
}

void YcGridAndLineBase::leaveIfUnused(YcBand* band) {
  // Has to run after the band was taken out of areas_, otherwise it still counts as used.
  if (band && !usesBand(band)) band->getRaster().removeGraphObject(*this, band);
}

void YcGridAndLineBase::invalidate() {
  if (axisBand_ && hasAreas()) axisBand_->getChart()->invalidateGraphObject(this);
}

void YcGridAndLineBase::addGridOrLineArea(const Crossing& from, const Crossing& to) {
  // Checked before anything changes, so a failure here leaves the list as it was.
  if (from[direction_] != to[direction_]) {
    fail(otherAxisBand, this, "YcGridAndLineBase::addGridOrLineArea");
  }
  checkBand(from[direction_]);
  enter(from[direction_]);
  // The area is added empty and filled one end at a time, each band being entered just before it
  // is stored. If both ends are the same band, the second enter finds it in use and does nothing.
  areas_.emplace_back();
  enter(from[across(direction_)]);
  areas_.back().from = from[across(direction_)];
  enter(to[across(direction_)]);
  areas_.back().to = to[across(direction_)];
  invalidate();
}

// `end` chooses which side of the first area is set, Area::from or Area::to; the area is made if
// there is none yet.
void YcGridAndLineBase::setFirstAreaEnd(YcBand* Area::*end, const Crossing& corner) {
  checkBand(corner[direction_]);
  // Once for the old place and, at the end, once for the new one.
  invalidate();
  enter(corner[direction_]);
  if (areas_.empty()) areas_.emplace_back();
  YcBand* const band = corner[across(direction_)];
  enter(band);
  // The new band is stored before the old one is judged, so setting the same band again doesn't
  // remove the object from it.
  leaveIfUnused(std::exchange(areas_.front().*end, band));
  invalidate();
}

void YcGridAndLineBase::removeGridOrLineArea(const Crossing& from, const Crossing& to) {
  if (from[direction_] != axisBand_ || to[direction_] != axisBand_) {
    fail(otherAxisBand, this,
         direction_ == Axis::x ? "YcDateGrid::removeGridOrLineArea"
                               : "YcNumericGrid::removeGridOrLineArea");
  }
  const Area area{from[across(direction_)], to[across(direction_)]};
  const auto found = std::ranges::find(areas_, area);
  // An area that isn't in the list is no error; of several equal ones only the first is removed.
  if (found == areas_.end()) return;
  // Before the erase, while the area still counts as part of what was drawn.
  invalidate();
  areas_.erase(found);
  leaveIfUnused(area.from);
  // If the area began and ended at one band, that band was already left above.
  if (area.to != area.from) leaveIfUnused(area.to);
}

void YcGridAndLineBase::removeFromRaster() {
  // Leaving the rasters may give up the last reference from outside; this one keeps the object
  // alive until the method ends.
  const Ref<YcGridAndLineBase> alive = this;
  invalidate();
  while (!areas_.empty()) {
    // Each end is emptied before the check, so a band shared by several areas is left only with
    // the last of them.
    leaveIfUnused(std::exchange(areas_.back().from, nullptr));
    leaveIfUnused(std::exchange(areas_.back().to, nullptr));
    areas_.pop_back();
  }
  // The axis band goes last, since invalidate and the steps above still count on it.
  if (axisBand_ && axisBand_->isInRaster()) {
    axisBand_->getRaster().removeGraphObject(*this, axisBand_);
  }
}

void YcGridAndLineBase::setBand(YcBand& band) {
  // Only the first band becomes the axis; later ones are ignored. That is why addGridOrLineArea
  // enters the axis band before those of the area.
  if (!axisBand_) axisBand_ = &band;
}

void YcGridAndLineBase::clearBand(YcBand& band) {
  if (axisBand_ == &band) axisBand_ = nullptr;
  // The areas stay in the list with an empty end, so getAreas and the searches for outer bands
  // pass over them.
  for (Area& area : areas_) {
    if (area.from == &band) area.from = nullptr;
    if (area.to == &band) area.to = nullptr;
  }
}

// Labels

bool YcGridAndLineBase::Label::isShown() const { return annotation && isValid(place); }

YcFreeAnnotation& YcGridAndLineBase::createAnnotation(Label& label) {
  if (!label.annotation) {
    label.annotation = make<YcFreeAnnotation>(getSystem());
    label.annotation->setOwner(this);
  }
  return *label.annotation;
}

// Along the line it stays within the line's ends; across, it lies on the side that its place names.
RectWd YcGridAndLineBase::placeAnnotation(const Label& label, int32_t line, int32_t shift) const {
  PerAxis<int> third{rowOf(label.place), columnOf(label.place)};
  const Span ends = getOuterLimits().value_or(Span{});
  // Start, middle and end of the line, indexed by the third that the label's place names.
  const int32_t places[] = {ends.from, ends.middle(), ends.to};

  YcFreeAnnotation& annotation = *label.annotation;
  annotation.point = pointOf(direction_, line, places[third[across(direction_)]] + shift);
  // Across the line the anchor is mirrored, 0 to 2 and 2 to 0: a label on the left touches the
  // line with its right edge. Along the line, point and anchor share a third, which keeps the
  // label inside the ends.
  third[direction_] = 2 - third[direction_];
  annotation.anchor = ninePointAt(third.column, third.row);
  annotation.turned = label.vertical;

  constexpr Span unlimited{YcFreeAnnotation::noLimit, YcFreeAnnotation::noLimit};
  const YcTimeBand* const times = getTimeBand();
  const Span range = times ? times->getWholeSpan() : axisBand_->span();
  // Limits hold only in the object's own direction, and only for a clipped label.
  const RectWd limits = rectOf(direction_, label.clipped ? range : unlimited, unlimited);
  annotation.limits = {limits.x1, limits.y1, limits.x2, limits.y2};
  return annotation.getBoundingBox();
}

std::vector<RectWd> YcGridAndLineBase::placeAnnotations(int32_t line) const {
  std::vector<RectWd> boxes;
  for (const Label& label : labels) {
    if (label.isShown()) boxes.push_back(placeAnnotation(label, line, getShiftOf(label)));
  }
  return boxes;
}

void YcGridAndLineBase::setDrawnTimes(Seconds first, Seconds second) const {
  lastDrawnTime_ = first;
  currentTime_ = second;
}

// Drawing

void YcGridAndLineBase::applyHilite(KlPainter& painter, const YcHilite& look) {
  KlLineAttributes line = look.getLineStyle();
  // Flat caps end a line exactly where it should; others would reach past its ends and into the
  // gaps beside labels.
  line.startCap = line.endCap = KlLineAttributes::flat;
  painter.setLineAttributes(line);
  painter.setFillAttributes(look.getFillStyle());
}

void YcGridAndLineBase::drawPrioritized(YcView& view, const RectWd& painted) {
  if (isHidden() || !getOuterLimits()) return;
  KlPainter& painter = view.getPainter();
  const YcTimeBand* const times = getTimeBand();
  if (times && isOnlyAtEdge(painter.getCanvas(), times->span())) return;
  // Holds until the method returns, so the object and its marking are both drawn within the part
  // of the time band.
  const Clip clip(painter, times ? times->clipToPart(painter) : nullptr);
  applyHilite(painter, *getHilite());
  drawObject({view, painter, painted});
  if (isMarked()) drawMarking(view, getBoundingBox());
}

void YcGridAndLineBase::drawAcrossAreas(const GridPass& pass, Span x, bool openEnd) {
  std::vector<Span> parts;
  int32_t room = 0;
  for (const Area& area : areas_) {
    if (!isWhole(area)) continue;
    const Span y{area.from->from(), area.to->to()};
    if (y.length() == 0 || !touches(y, along(pass.clip, Axis::y))) continue;
    parts.push_back(y);
    // The longest painted area decides how long a label may be; drawAnnotations leaves out those
    // that don't fit.
    room = std::max(room, y.length());
  }
  if (parts.empty()) return;

  // The background of a label beside a line reaches under it, and lies over a strip.
  if (x.length() == 0) {
    drawAnnotations(pass, x.from, room);
    const std::vector<RectWd> annotations = placeAnnotations(x.from);
    for (const Span& y : parts) drawLineBeside(pass.painter, x.from, y, annotations);
    return;
  }
  const uint32_t flags =
      edgeLeft | edgeRight | keepThin | insetVisibleTop | (openEnd ? 0u : insetRight);
  for (const Span& y : parts) pass.painter.drawRectWd(rectOf(Axis::x, x, y), flags);
  drawAnnotations(pass, x.from, room);
}

void YcGridAndLineBase::drawAnnotations(const GridPass& pass, int32_t line, int32_t room) {
  std::vector<RectWd> taken;
  for (const Label& label : labels) {
    if (!label.isShown()) continue;
    const RectWd box = placeAnnotation(label, line, getShiftOf(label));
    if (std::ranges::any_of(taken, [&](const RectWd& other) { return touches(box, other); }))
      continue;
    // Noted before the tests for clip and room, so a label outside the painted part still
    // displaces later ones. A partial repaint thus settles overlaps the same way as a full one.
    taken.push_back(box);
    if (touches(box, pass.clip) && along(box, across(direction_)).length() <= room) {
      const auto saved = pass.painter.saveAttributes();
      label.annotation->drawItself(pass.view);
    }
  }
}

bool YcGridAndLineBase::isLineOrAnnotationVisible(int32_t x, Span visible) const {
  Span reach{x, x};
  for (const Label& label : labels) {
    // A shift moves a label along the line only, so 0 will do when just its x matters.
    if (label.isShown()) reach = unite(reach, along(placeAnnotation(label, x, 0), Axis::x));
  }
  return touches(reach, visible);
}

// Copies and files

void YcGridAndLineBase::copyAttributesTo(YcGridAndLineBase& other) const {
  other.hilite = hilite;
  other.multiUnitLineMode = multiUnitLineMode;
  other.lineStyleMode = lineStyleMode;
  other.data_ = data_;
  for (std::size_t i = 0; i < labels.size(); ++i) {
    if (!labels[i].annotation) continue;
    // The other object gets annotations of its own, so later changes to one don't show in the
    // other. Bands and areas are not copied.
    YcFreeAnnotation& copy = other.createAnnotation(other.labels[i]);
    copy.setFormat(labels[i].annotation->getOwnFormat());
    copy.setHilite(labels[i].annotation->getOwnHilite());
    copy.dataRecord() = labels[i].annotation->dataRecord();
    other.labels[i].place = labels[i].place;
    other.labels[i].vertical = labels[i].vertical;
  }
}

bool YcGridAndLineBase::isEarlyFile(const Fields& f) { return f.since(7, 11, 1997).absent(); }

// The outermost bands are the one area of files that have no list of them.
void YcGridAndLineBase::bandFields(Fields& f) {
  // Set first, as the rest of loading may need the system.
  if (f.loading()) setSystem(f.archive().getSystem());
  YcBand* axisBand = axisBand_;
  Area outer{getFromBand(), getToBand()};
  f.link(axisBand).link(outer.from).link(outer.to);
  if (!f.loading()) return;
  // Local copies are captured by value because the callback may run after this method has
  // returned; the members stay untouched until then.
  takeBandsWhenLoaded(f.archive(), *this, {axisBand, outer.from, outer.to}, [=, this] {
    axisBand_ = axisBand;
    if (isWhole(outer)) areas_ = {outer};
  });
}

void YcGridAndLineBase::areaFields(Fields& f) {
  // No areas are stored as a null reference, which on loading leaves areas_ alone.
  Ref<KlOrdCltn> stored = areas_.empty() ? nullptr : make<KlOrdCltn>();
  for (const Area& area : areas_) stored->add(make<KlPairOfObject>(area.from, area.to).get());
  f.ref(stored);
  if (!f.loading() || !stored) return;
  // The captured Ref keeps the collection alive until its elements are loaded and can be read.
  f.archive().whenLoaded([this, stored, &archive = f.archive()] {
    std::vector<Area> areas;
    std::vector<const YcBand*> bands;
    for (KlObject* const element : *stored) {
      const auto* const pair = dynamic_cast<KlPairOfObject*>(element);
      if (!pair) archive.corrupted();
      // An element that is no band becomes null, and its area then doesn't count as whole.
      areas.push_back(
          {dynamic_cast<YcBand*>(pair->getFirst()), dynamic_cast<YcBand*>(pair->getSecond())});
      bands.insert(bands.end(), {areas.back().from, areas.back().to});
    }
    takeBandsWhenLoaded(archive, *this, bands, [=, this] { areas_ = areas; });
  });
}

void YcGridAndLineBase::labelFields(Fields& f) {
  // The first label has its own conditions, the others share those of `withThree`. Since the same
  // calls load and store, their order is the layout of the file and must stay.
  Fields withThree = f.since(15, 10, 2008);
  withThree.i32(currentAnnotation);
  f.since(1, 4, 1998).ref(labels[0].annotation).i32(labels[0].place);
  f.since(13, 5, 1998).i32(labels[0].vertical).i32(labels[0].clipped);
  for (Label& label : std::span(labels).subspan(1)) {
    withThree.ref(label.annotation).i32(label.place).i32(label.vertical).i32(label.clipped);
  }
  if (!f.loading()) return;
  // A number from a file may lie outside of the labels: with three of them, 7 becomes 2 and -1
  // becomes 0.
  currentAnnotation = std::clamp<int32_t>(currentAnnotation, 0, labels.size() - 1);
  for (const Label& label : labels) {
    // The owner is not among the stored fields here, so it is set again after loading.
    if (label.annotation) label.annotation->setOwner(this);
  }
}

// The order of these calls is the order in the file, for loading as well as for storing.
void YcGridAndLineBase::fields(Fields& f) {
  YcGraphObject::fields(f);
  bandFields(f);
  hilite.fields(f);
  areaFields(f);
  f.since(27, 11, 1997).i32(multiUnitLineMode).i32(lineStyleMode);
  labelFields(f);
  if (Fields withData = f.since(15, 10, 2008); !withData.absent()) data_.fields(withData);
}

}  // namespace engine
