/*
 * Finds, draws, hit-tests and stores single lines across the diagram, at a date or at a value.
 * Box, update box, labels and drawing start from getPlace(), which gives the coordinate along the
 * axis band or nothing. Date lines that begin in the same row also share room for their labels:
 * getShiftOf() works out the layout of the neighbours anew on each call and picks out the shift of
 * one label, so no shifts are stored. Because of that, a change to one labelled line can move the
 * labels of others, and its update box has to cover them.
 */
#include "engine/scales/grids/value_lines.h"

#include <algorithm>
#include <ranges>
#include <span>

#include "canvas/painter.h"
#include "engine/raster/areas/nine_points.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/bands/numeric_band.h"
#include "engine/raster/bands/time_band.h"
#include "engine/scales/grids/period_marking.h"
#include "foundation/axis/notches.h"
#include "foundation/core/fields.h"
#include "foundation/time/time.h"

namespace engine {
namespace {

// How far a box moves upwards or downwards until it meets none of the others.
int32_t shiftClearOf(std::span<const RectWd> others, const RectWd& box, Side direction) {
  int32_t shift = 0;
  const auto isMet = [&](const RectWd& other) { return overlaps(moved(box, {0, shift}), other); };
  // The search begins again at the first box after a move, since the new position may meet one
  // that was clear before. Each hit pushes the box further the same way, so the loop ends,
  // provided that boxes which merely share an edge do not count as overlapping.
  for (auto other = std::ranges::find_if(others, isMet); other != others.end();
       other = std::ranges::find_if(others, isMet)) {
    // Measured from the unmoved box, so it replaces the previous shift. For a box at y 0 to 300
    // and another at 100 to 400 it is 100 - 300 = -200 upwards, or 400 - 0 = 400 downwards.
    shift = direction == Side::top ? other->y1 - box.y2 : other->y2 - box.y1;
  }
  return shift;
}

}  // namespace

UpdateBox YcValueLine::getUpdateBox() const {
  UpdateBox update{getBoundingBox()};
  // Both kinds of line have a box only if getPlace() has a value, so the place can be dereferenced
  // after this test.
  if (update.box == RectWd{}) return update;
  for (const RectWd& box : placeAnnotations(*getPlace())) {
    update.box = unite(update.box, box);
    update.plain = false;
  }
  return update;
}

KlObject* YcValueLine::identify(const RectWd& rect) {
  const RectWd box = getBoundingBox();
  if (!isIdentifiable() || isHidden() || box == RectWd{}) return nullptr;
  constexpr int32_t reach = 50;
  const Axis axis = getDirection();
  // A level line's box reaches 40 to both sides and a date line's has no width; the middle is the
  // line itself in both cases.
  const int32_t line = along(box, axis).middle();
  const RectWd near = rectOf(axis, {line - reach, line + reach}, along(box, across(axis)));
  return touches(rect, near) ? this : nullptr;
}

// The count is only written: the curves that are loaded count themselves.
void YcValueLine::lineFields(Fields& f, int32_t fillReferenceCount) {
  // The order of calls is the layout of the file. In early files the hilite stands behind the
  // line's own date or value, so the fields() of the date and numeric lines handle it there.
  if (isEarlyFile(f)) {
    YcGraphObject::fields(f);
    bandFields(f);
  } else {
    YcGridAndLineBase::fields(f);
  }
  f.since(4, 8, 1998).i32(fillReferenceCount);
}

// Date lines

Seconds YcDateLine::getDate() const {
  // A field index below 0, or a container that is not there, leaves the line with its own date.
  const YcDataContainer* const data =
      dataFieldIndex >= 0 ? getData().at(dataContainerIndex) : nullptr;
  return data ? data->getTimeValue(dataFieldIndex) : date;
}

// Its labels are told the date as well.
std::optional<int32_t> YcDateLine::getPlace() const {
  const YcTimeBand* const band = getTimeBand();
  const Seconds time = getDate();
  if (!band || time == 0) return std::nullopt;
  const auto [x, place] = band->timeToWorld(time, YcTimeBand::Outside::tolerated);
  // Set before the place is judged, so the labels also get a date that lies outside the band.
  setDrawnTimes(time, time);
  return place == TimePlace::inside ? std::optional(x) : std::nullopt;
}

RectWd YcDateLine::getBoundingBox() const {
  const auto y = getOuterLimits();
  const auto x = getPlace();
  return x && y ? rectOf(Axis::x, {*x, *x}, *y) : RectWd{};
}

// Those that begin in the same row, with this one.
std::vector<const YcDateLine*> YcDateLine::findLabelledLines() const {
  const auto* const row = dynamic_cast<const YcGraphObjBand*>(getFromBand());
  const auto isLabelled = [](const YcDateLine& line) {
    return !line.isHidden() && std::ranges::any_of(line.labels, &Label::isShown);
  };
  // An empty result tells the callers that there is nothing to arrange.
  if (!row || !isLabelled(*this)) return {};
  std::vector<const YcDateLine*> lines;
  for (const YcGraphObject* const object : row->objects()) {
    // The exact class is compared, which is what makes the static_cast below valid.
    if (object->isA() != classId) continue;
    const auto& line = static_cast<const YcDateLine&>(*object);
    const bool isBeside = line.getAxisBand() == getAxisBand() && line.getFromBand() == row;
    if (isBeside && isLabelled(line)) lines.push_back(&line);
  }
  return lines;
}

// From left to right, each label finds its place among those before it. Of very many lines, some at
// a time do so.
int32_t YcDateLine::getShiftOf(const Label& own) const {
  constexpr std::ptrdiff_t atATime = 128;
  std::vector<const YcDateLine*> lines = findLabelledLines();
  if (lines.size() < 2) return 0;
  // Stable, so that lines of the same date keep the order of the row and repeated calls arrive at
  // the same layout.
  std::ranges::stable_sort(lines, {}, &YcDateLine::getDate);
  const std::ptrdiff_t index = std::ranges::find(lines, this) - lines.begin();
  std::vector<RectWd> taken;
  for (const YcDateLine* const line : lines | std::views::drop(index / atATime * atATime)) {
    const std::optional<int32_t> place = line->getPlace();
    for (const Label& label : line->labels) {
      if (!label.isShown() || !place) continue;
      const RectWd box = line->placeAnnotation(label, *place, 0);
      const int32_t shift =
          shiftClearOf(taken, box, rowOf(label.place) == 2 ? Side::top : Side::bottom);
      // A label that would be pushed past the ends of its line goes back to its unshifted place,
      // even if it covers another there. It still counts as taken for those that follow.
      const bool staysAtLine = unite(along(moved(box, {0, shift}), Axis::y),
                                     *line->getOuterLimits()) == *line->getOuterLimits();
      const int32_t ownShift = staysAtLine ? shift : 0;
      // Compared by address: `own` must be the label in its line's list, as a copy would match
      // nothing and get 0.
      if (&label == &own) return ownShift;
      taken.push_back(moved(box, {0, ownShift}));
    }
  }
  return 0;
}

// With its labels, those of other lines move.
UpdateBox YcDateLine::getUpdateBox() const {
  const bool movesOthers = findLabelledLines().size() > 1;
  UpdateBox update = movesOthers ? UpdateBox{getBoundingBox()} : YcValueLine::getUpdateBox();
  if (movesOthers && update.box != RectWd{}) {
    // The labels that move may belong to any line in the row, so the box takes the whole width of
    // the time band and keeps the height of the line.
    update.box = rectOf(Axis::x, getTimeBand()->getWholeSpan(), along(update.box, Axis::y));
    update.plain = false;
  }
  update.lineWidth = getHilite()->getLineThickness();
  update.plain |= update.lineWidth > 1;
  return update;
}

bool YcDateLine::liesInOneRow(const YcTimeBand& band) const {
  const Seconds time = getDate();
  const KlTimeSection* const section = band.getTimeAxis()->getSection(time);
  if (!section || !section->isFolded()) return false;
  // With full lines, a date on the border between two ranges is drawn across the areas instead.
  // For periods of 86400 seconds, 7 to a range, 3 days after the start leave 259200 % 604800, not
  // 0, so the line stays in its row; 14 days leave 0. Local seconds keep the borders at the same
  // time of day when the clocks change.
  if (multiUnitLineMode != FoldedBorders::fullLines) return true;
  const LocalClock& clock = KlBaseSystem::of(getSystem()).clock;
  const uint64_t sinceStart =
      clock.getLocalSeconds(time) - clock.getLocalSeconds(section->getStartTime());
  return sinceStart % (uint64_t{section->getPeriodLength()} * section->getPeriodsPerRange()) != 0;
}

// A thick line at the start of the band would lie under the border of the canvas.
int32_t YcDateLine::keepOffBorder(KlPainter& painter, int32_t x) const {
  const KlCanvas& canvas = painter.getCanvas();
  const int border = canvas.getBorderWidth(Side::left);
  const int32_t bandStart = getAxisBand()->from();
  if (!painter.isScreenPainter() || border == 0 || x - bandStart >= 1000) return x;

  // Border and pen are measured in pixels, so the overlap is too. With a border of 4, the band and
  // the line at pixel 100 and a pen 6 wide, the pen begins at 97 and 100 + 2 - 97 = 5 pixels are
  // covered; the line moves to 105.
  const int halfBorder = std::max(border / 2, 1);
  const int32_t pixel = canvas.wdToDv({x, 0}).x;
  const int32_t penEdge = pixel - static_cast<int32_t>(painter.getLineWidthDv() / 2);
  const int32_t covered = canvas.wdToDv({bandStart, 0}).x + halfBorder - penEdge;
  return covered > 0 ? canvas.dvToWd({pixel + covered, 0}).x : x;
}

void YcDateLine::drawObject(const GridPass& pass) {
  const auto place = getPlace();
  if (!place) return;
  // A place implies a time band, so it can be dereferenced here. The pen has to be set by now, as
  // keepOffBorder() reads its width.
  if (liesInOneRow(*getTimeBand())) return drawLineInRow(*this, pass, {*getTimeBand(), getDate()});
  const int32_t x = keepOffBorder(pass.painter, *place);
  drawAcrossAreas(pass, {x, x});
}

void YcDateLine::collectTimeMarks(KlTimeNotchHandler& notches) {
  if (snapTarget) notches.addNotch(getDate(), this);
}

void YcDateLine::copyAttributesTo(YcGridAndLineBase& other) const {
  YcValueLine::copyAttributesTo(other);
  auto* const line = dynamic_cast<YcDateLine*>(&other);
  // Another kind of line still receives the attributes that the base class copies.
  if (!line) return;
  line->date = date;
  line->dataContainerIndex = dataContainerIndex;
  line->dataFieldIndex = dataFieldIndex;
  line->snapTarget = snapTarget;
}

void YcDateLine::fields(Fields& f) {
  lineFields(f, 0);
  timeField(f, date);
  if (isEarlyFile(f)) hilite.fields(f);
  f.since(4, 7, 2014).u8(snapTarget);
  // The field index comes first in the file, the reverse of the order of declaration.
  f.since(22, 1, 2015).i16(dataFieldIndex).i16(dataContainerIndex);
}

// Numeric lines

std::optional<int32_t> YcNumericLine::getPlace() const {
  const YcNumericBand* const band = getNumericBand();
  // Both ends of the band's range belong to it.
  if (!band || value < band->getMinValue() || value > band->getMaxValue()) return std::nullopt;
  return band->valueToWorld(value);
}

RectWd YcNumericLine::getBoundingBox() const {
  const auto x = getOuterLimits();
  const auto y = getPlace();
  // Symmetrical about the line, as identify() takes the middle for its position: 460 to 540 gives
  // 500.
  return x && y ? RectWd{x->from - 10, *y - 40, x->to + 10, *y + 40} : RectWd{};
}

UpdateBox YcNumericLine::getUpdateBox() const {
  const auto x = getOuterLimits();
  // Without outer limits the bounding box is empty as well, and the base returns it unchanged.
  if (fillReferenceCount < 1 || !x) return YcValueLine::getUpdateBox();
  return {.box = rectOf(Axis::x, *x, getAxisBand()->span()), .plain = false};
}

void YcNumericLine::drawObject(const GridPass& pass) {
  const auto y = getPlace();
  if (!y) return;
  const Span x = *getOuterLimits();
  pass.painter.drawLineWd({x.from, *y}, {x.to, *y});
  drawAnnotations(pass, *y, x.length());
}

void YcNumericLine::copyAttributesTo(YcGridAndLineBase& other) const {
  YcValueLine::copyAttributesTo(other);
  if (auto* const line = dynamic_cast<YcNumericLine*>(&other)) line->value = value;
}

void YcNumericLine::fields(Fields& f) {
  lineFields(f, fillReferenceCount);
  f.i32(value);
  if (isEarlyFile(f)) hilite.fields(f);
}

}  // namespace engine
