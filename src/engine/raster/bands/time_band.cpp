/*
 * Converts between times and x by the axis, offset so that the start time falls on the left edge
 * of the band. Setters only record new times and shift the link tracks; the width follows in
 * adjustWidth, which then has links laid anew unless the caller moves the tracks itself. Rescaling
 * changes the section widths of the axis and the tracks by their own factors. Drawing first works
 * out which times the view shows and limits the objects to them.
 */
#include "engine/raster/bands/time_band.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/views/view.h"
#include "engine/layers/compound.h"
#include "engine/layout/routing.h"
#include "engine/layout/routing_queue.h"
#include "engine/raster/bands/band_contents.h"
#include "engine/raster/bands/bar_bands.h"
#include "engine/raster/raster.h"
#include "engine/scales/grids/date_grids.h"
#include "engine/scales/grids/value_lines.h"
#include "foundation/core/fields.h"
#include "foundation/core/guards.h"
#include "foundation/time/time.h"

namespace engine {
namespace {

constexpr int lastPeriod = 99999;

// Files hold a time that is set as an object, and no object for one that is not.
void optionalTimeField(Fields& f, Seconds& time) {
  Ref<KlTime> stored;
  if (!f.loading() && time != 0) stored = make<KlTime>(f.archive().getSystem(), time);
  f.ref(stored);
  // The value is read only once everything is loaded, so the time stays as it was until then. The
  // callback holds the object, but only a reference to the time, whose owner must live as long.
  if (f.loading() && stored) f.archive().whenLoaded([&time, stored] { time = stored->value(); });
}

}  // namespace

YcTimeBand::YcTimeBand(YcChart* chart) : ListBand(chart, BandType::time) { keepWhenEmptied(); }

const KlTimeAxis& YcTimeBand::needAxis() const {
  if (!timeAxis_) fail(Result::noTimeAxis, nullptr, "");
  return *timeAxis_;
}

void YcTimeBand::checkComplete(const char* operation) const {
  needAxis();
  if (start_ == 0) fail(Result::noStartTime, this, operation);
  if (end_ == 0) fail(Result::noEndTime, this, operation);
}

int32_t YcTimeBand::axisToBand(int32_t axisCoordinate) const {
  // With the band at 500 and its start at 200 on the axis, coordinate 260 lies at 560. For
  // coordinate 0 this gives 300, the offset that worldToTime subtracts to come back to 260.
  return wholeStart() + axisCoordinate - timeAxis_->timeToWorld(start_);
}

// While layout is suspended, the band does not have the width of its new times yet.
int32_t YcTimeBand::wholeEnd() const {
  if (isHidden() || (!part_ && !chart_->isLayoutSuspended())) return to();
  // Added in 64 bits and then limited, as a far start and a long range together can exceed 32.
  // Times that give no extent fall back to the present width.
  return limited(int64_t{wholeStart()} + naturalExtent().value_or(extent()));
}

YcTimeBand::Coordinate YcTimeBand::timeToWorld(Seconds time, Outside outside) const {
  checkComplete("YcTimeBand::timeToWorld");
  if (time < start_) return {wholeStart(), TimePlace::before};
  if (time > end_) return {wholeEnd(), TimePlace::after};
  return {axisToBand(timeAxis_->timeToWorld(time, outside)), TimePlace::inside};
}

int YcTimeBand::getPeriodIndex(Seconds time) const {
  checkComplete("YcTimeBand::timeToWorld");
  return time < start_ || time > end_ ? 0 : timeAxis_->getPeriodIndex(time);
}

YcTimeBand::Time YcTimeBand::worldToTime(int32_t x, int periodIndex) const {
  checkComplete("YcTimeBand::worldToTime");
  if (x < wholeStart()) return {start_, false};
  if (x > (part_ ? wholeEnd() : to())) return {end_, false};
  const Seconds time = timeAxis_->tWorldToTime(x - axisToBand(0), periodIndex, Outside::tolerated);
  // The axis answers 0 where it has no time for the place; that counts as the end, outside of the
  // band.
  return time != 0 ? Time{time, true} : Time{end_, false};
}

Span YcTimeBand::getEndOfPeriod(Seconds time) const {
  checkComplete("YcTimeBand::getEndOfPeriod");
  if (time < start_) return {wholeStart(), wholeStart()};
  if (time > end_) return {wholeEnd(), wholeEnd()};
  const auto [first, last] = timeAxis_->getPeriodWorldRange(time);
  return {axisToBand(first), axisToBand(last)};
}

Seconds YcTimeBand::moveToEndOfPeriod(Seconds time) const {
  checkComplete("YcTimeBand::moveToEndOfPeriod");
  return time < start_ || time > end_ ? time : timeAxis_->getEndOfPeriod(time);
}

bool YcTimeBand::isInNonWorkPeriod(Seconds time) const {
  return needAxis().isInNonWorkPeriod(time);
}

void YcTimeBand::setTimeAxis(KlTimeAxis* axis) {
  timeAxis_ = axis;
  haveTimesMoved_ = true;
  rangeChanged();
}

void YcTimeBand::setStartTime(Seconds time) {
  if (time == start_) return;
  if (timeAxis_) {
    const auto onAxis = [&](Seconds start) {
      return start != 0 ? timeAxis_->timeToWorld(start, Outside::tolerated) : 0;
    };
    // Worked out before start_ changes. If the old start lies at 300 on the axis and the new one
    // at 200, the tracks move right by 100 and so stay at their times. A start that is not set
    // counts as 0.
    const int32_t shift = onAxis(start_) - onAxis(time);
    for (const Ref<YcBand>& track : subBands()) track->moveBy(shift);
  }
  noteFormerTimes();
  start_ = time;
  rangeChanged();
}

void YcTimeBand::noteFormerTimes() {
  // Only the first complete pair is kept until links are laid, so that several changes in a row
  // are compared with the times for which the links were last laid.
  if (!formerTimes_ && start_ != 0 && end_ != 0) formerTimes_ = {start_, end_};
}

void YcTimeBand::setEndTime(Seconds time) {
  if (time == end_) return;
  noteFormerTimes();
  end_ = time;
  rangeChanged();
}

void YcTimeBand::rangeChanged() {
  chart_->advanceChangeStamp();
  chart_->followSnapTargets();  // grids have lines there
}

void YcTimeBand::showPart(std::optional<Span> part) {
  const auto startOf = [](const std::optional<Span>& shown) { return shown ? shown->from : 0; };
  // Going from the whole band to a part that begins at 300 moves the tracks left by 300.
  const int32_t shift = startOf(part_) - startOf(part);
  for (const Ref<YcBand>& track : subBands()) track->moveBy(shift);
  part_ = part;
  chart_->advanceChangeStamp();
  if (isInRaster()) updateWidthWithTracks();
}

void YcTimeBand::updateWidthWithTracks() {
  // While this is set, adjustWidth does not lay links anew. Moved times that were noted before
  // stay noted, for the next adjustment without it.
  const Restore moving(movesTracks_, true);
  getRaster().updateBandWidth(this);
}

YcTimeBand::Times YcTimeBand::getShownTimes() const {
  if (!part_) return {start_, end_};
  return {worldToTime(from()).time, worldToTime(to(), lastPeriod).time};
}

KlPainter::Clip YcTimeBand::clipToPart(KlPainter& painter) const {
  return part_ ? painter.setClipRectWd({from(), 0, to(), chart_->getHeight()}) : nullptr;
}

bool YcTimeBand::removeSubBand(YcBand& track) {
  // The index holds plain pointers, so it must drop the track before the base class lets go of it.
  tracks_.forget(track);
  return YcBand::removeSubBand(track);
}

void YcTimeBand::moveBy(int32_t delta) {
  if (delta == 0) return;
  YcBand::moveBy(delta);
  chart_->advanceChangeStamp();
}

int64_t YcTimeBand::widthBetween(Seconds start, Seconds end) const {
  return int64_t{timeAxis_->timeToWorld(end, Outside::tolerated)} -
         timeAxis_->timeToWorld(start, Outside::tolerated);
}

// Nothing while its times give it none: they are set one after the other.
std::optional<int32_t> YcTimeBand::naturalExtent() const {
  if (!isComplete() || end_ < start_) return std::nullopt;
  const int64_t extent = widthBetween(start_, end_);
  // Different times without any width between them count as no extent; equal ones give a valid 0.
  if (extent < 0 || (extent == 0 && start_ != end_)) return std::nullopt;
  return limited(extent);
}

int32_t YcTimeBand::adjustWidth() {
  const int32_t formerWidth = extent();
  int32_t change = 0;
  if (isHidden()) {
    change = collapse();
  } else if (nextWidth_ > 0) {
    // Used up by this one adjustment; the next one follows the axis again.
    change = resizeTo(std::exchange(nextWidth_, 0));
  } else if (const std::optional<int32_t> natural = naturalExtent()) {
    change = resizeTo(part_ ? part_->length() : *natural);
    if (widthBeforeCollapse_ != 0) widthBeforeCollapse_ = *natural;
  }
  if (change != 0) chart_->advanceChangeStamp();
  if (!movesTracks_ && !chart_->isOutputActive()) layMovedLinks(formerWidth);
  return change;
}

// With another start or end, only bars that reach there are longer or shorter, come or go. The
// lines of bars before them may have been kept back by the former end, or give way to theirs.
void YcTimeBand::layMovedLinks(int32_t formerWidth) {
  constexpr int32_t reachOfTangle = 20'000;
  // Both notes are taken before the early return, so they count for one adjustment only.
  const bool haveTimesMoved = std::exchange(haveTimesMoved_, false);
  const std::optional<Times> former = std::exchange(formerTimes_, {});
  if (!haveTimesMoved && !former && extent() == formerWidth) return;
  Rerouting moved{.kind = RoutingKind::bands};
  const bool mayKeepSome = !haveTimesMoved && !chart_->routingQueue().counts->areFewOnBands();
  if (mayKeepSome && former && isComplete() &&
      widthBetween(former->start, former->end) == formerWidth) {
    // Finds where the former and the present range overlap. If the start moves 50,000 earlier and
    // a width of 200,000 grows to 250,000, the overlap runs from 50,000 to 250,000 in the band.
    // Only the end that changed is drawn in by the reach, so the span begins at 70,000.
    const int32_t before = limited(widthBetween(start_, former->start));
    const Span kept{std::max(before, 0), std::min(before + formerWidth, extent())};
    moved.outOf = Span{from() + kept.from, from() + kept.to};
    if (former->start != start_) moved.outOf->from += reachOfTangle;
    if (former->end != end_) moved.outOf->to -= reachOfTangle;
  }
  repositionChartNodes(*chart_, moved);
}

bool YcTimeBand::rescaleToWidth(int32_t width, ExactPlaces places) {
  if (!timeAxis_) return true;
  if (width == naturalWidth) width = timeToWorld(end_, Outside::tolerated).x - from();
  if (isSelfHidden()) width = 0;
  int32_t current = extent();
  if (width == 0) {
    if (current != 0) widthBeforeCollapse_ = current;
    return true;
  }
  if (current == 0 && widthBeforeCollapse_ != 0) {
    // A collapsed band first gets its remembered width back, so that the factor for the tracks has
    // a width other than 0 to start from.
    current = nextWidth_ = std::exchange(widthBeforeCollapse_, 0);
    updateWidthWithTracks();
  }
  if (current == 0 || current == width) return true;
  if (!scaleAxisTo(width)) return false;

  for (const Ref<YcBand>& subBand : subBands()) {
    auto* const track = dynamic_cast<YcBarSubColumnBand*>(subBand.get());
    if (!track) continue;
    // The factor is taken from the width before scaling: from 400 to 600 it is 1.5. The axis has
    // its own factor in scaleAxisTo, as its natural width can differ from that of the band.
    track->scaleAbout(from(), static_cast<double>(width) / current);
    if (places == ExactPlaces::forget) track->forgetExactPlace();
  }
  chart_->advanceChangeStamp();
  return true;
}

bool YcTimeBand::scaleAxisTo(int32_t width) {
  // The band takes the width of the axis before scaling and again after it. An axis that gives no
  // width, or already the right one, is left as it is and counts as success.
  updateWidthWithTracks();
  const int32_t present = naturalExtent().value_or(0);
  if (present == 0 || present == width) return true;
  if (!timeAxis_->scaleSectionWidths(static_cast<double>(width) / present)) return false;
  updateWidthWithTracks();
  return true;
}

void YcTimeBand::updateVisibleTimes(YcView& view) {
  visibleStart_ = visibleEnd_ = 0;
  if (!naturalExtent()) return;
  const RectWd shown = view.getCanvas().getRectWd();
  const auto inside = [this](int32_t x) { return std::max(from(), std::min(x, to())); };
  visibleStart_ = worldToTime(inside(shown.x1)).time;
  // Where the view reaches the end of the band, the end time itself is taken instead of a
  // conversion back from x.
  const bool showsEnd = timeToWorld(end_, Outside::tolerated).x == inside(shown.x2);
  visibleEnd_ = showsEnd ? end_ : worldToTime(inside(shown.x2), lastPeriod).time;
}

// Bars belong to their rows, and grids and lines to the chart.
bool YcTimeBand::shows(const YcGraphObject& object) const {
  const ClassId id = object.isA();
  return id != YcCompoundObj::classId && id != YcDateLineGrid::classId &&
         id != YcCalendarGrid::classId && id != YcShiftGrid::classId && id != YcDateLine::classId &&
         ListBand::shows(object);
}

bool YcTimeBand::leavesToChart(const YcGraphObject& object) const {
  return object.getDrawingPriority() != 0;
}

void YcTimeBand::draw(YcView& view, Span painted, Span visible) {
  if (isSelfHidden()) return;
  updateVisibleTimes(view);
  // Without visible times no objects are drawn, but the tracks below still can be.
  if (visibleStart_ != 0) {
    const Span shownTimes{timeToWorld(visibleStart_).x,
                          timeToWorld(visibleEnd_, Outside::tolerated).x};
    const RectWd area = rectOf(Axis::x, shownTimes, painted);
    for (YcGraphObject* const object : shown_) {
      if (!leavesToChart(*object)) drawIfVisible(view, *this, *object, area, visible);
    }
  }
  if (!tracksDraw_) return;
  for (const Ref<YcBand>& track : subBands()) track->draw(view, painted, visible);
}

void YcTimeBand::fields(Fields& f) {
  YcBand::fields(f);
  objectFields(f);
  optionalTimeField(f, start_);
  optionalTimeField(f, end_);
  f.ref(timeAxis_);
  oldMarkAndSeparatorFields(f);
}

}  // namespace engine
