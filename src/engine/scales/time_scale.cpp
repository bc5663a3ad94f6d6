/*
 * Draws the ribbons of a calendar over a time band and answers where they lie. The range of a
 * section is narrowed in steps: the scale's start and end are cut to the section's times, then to
 * those the band shows, and draw() cuts the result to the visible times. A section whose range is
 * empty at one step takes no part in what follows. All this needs getTimeBand(): when it is null,
 * the box, the width and the ranges come out empty or zero.
 */
#include "engine/scales/time_scale.h"

#include <algorithm>
#include <span>

#include "engine/core/views/clip.h"
#include "engine/core/views/view.h"
#include "engine/raster/bands/time_band.h"
#include "engine/scales/ribbons/time_ribbon.h"
#include "foundation/core/fields.h"
#include "foundation/time/time.h"

namespace engine {
namespace {

// Ends beyond the band are tolerated, since getBoundingBox() passes the scale's own times uncut.
Span spanOf(TimeRange range, const YcTimeBand& band) {
  return {band.timeToWorld(range.from, YcTimeBand::Outside::tolerated).x,
          band.timeToWorld(range.to, YcTimeBand::Outside::tolerated).x};
}

// Null for a section of no time axis. A non-empty getOwnRange() proves that it is not null, which
// is why draw() and getPrecedingEnd() dereference it unchecked.
const KlTimeSection* timeSectionOf(const YcGraphSection& section) {
  return dynamic_cast<const KlTimeSection*>(section.getAxisSection());
}

// Too narrow for a name and the year.
bool hasNarrowMonths(const KlTimeSection& section) {
  constexpr double narrow = 1400;
  // With 86400 seconds to a day, a scale of 0.0005 makes 30 days 1296 wide, which is narrow;
  // 0.0006 makes them 1555, which is not.
  return 30.0 * secondsOf(TimeUnit::day) * section.getScale() < narrow;
}

// Too narrow for two times of day.
bool hasNarrowDays(const KlTimeSection& section) {
  constexpr double narrow = 1100;
  return secondsOf(TimeUnit::day) * section.getScale() < narrow;
}

bool anyIs(std::span<const YcGraphSection::PlacedRibbon> ribbons,
           bool (YcTimeRibbon::*matches)() const) {
  return std::ranges::any_of(ribbons, [&](const YcGraphSection::PlacedRibbon& placed) {
    const auto* const ofTime = dynamic_cast<const YcTimeRibbon*>(&placed.ribbon);
    return ofTime && (ofTime->*matches)();
  });
}

// What two ribbons tell between them moves on to longer units in both at once.
TimeStrip::Detail detailOf(const KlTimeSection& section,
                           std::span<const YcGraphSection::PlacedRibbon> ribbons) {
  const bool hasMonthsAndDays = anyIs(ribbons, &YcTimeRibbon::namesMonthsOfYears) &&
                                anyIs(ribbons, &YcTimeRibbon::namesDaysOfMonths);
  const bool hasDaysAndTimes = anyIs(ribbons, &YcTimeRibbon::namesDaysOfYears) &&
                               anyIs(ribbons, &YcTimeRibbon::namesTimesOfDays);
  // Months are tested first because narrow months mean narrow days too. At a scale of 0.001 a
  // month is 2592 wide and a day 86.4: ribbons of days and of times then get `days`, while ribbons
  // of months and of days keep `all`.
  if (hasNarrowMonths(section) && (hasMonthsAndDays || hasDaysAndTimes))
    return TimeStrip::Detail::months;
  return hasNarrowDays(section) && hasDaysAndTimes ? TimeStrip::Detail::days
                                                   : TimeStrip::Detail::all;
}

}  // namespace

void YcTimeScale::checkBands(const Crossing& bands) const {
  const auto* const band = dynamic_cast<const YcTimeBand*>(bands.column);
  // Must not return, as the next check uses the band.
  if (!band) fail(Result::notATimeBand, this, getInsertionName());
  if (band->getTimeAxis() != getAxis()) fail(Result::otherTimeAxis, this, getInsertionName());
  if (!startTime) fail(Result::noStartTime, this, getInsertionName());
  if (!endTime) fail(Result::noEndTime, this, getInsertionName());
}

Ref<YcGraphSection> YcTimeScale::createGraphSection(KlSection* axisSection) const {
  return make<YcGraphTimeSection>(axisSection);
}

const YcTimeBand* YcTimeScale::getTimeBand() const {
  const auto* const band = dynamic_cast<const YcTimeBand*>(getColumn());
  const bool isUsable = band && band->isComplete() && !band->getTimeAxis()->getSections().isEmpty();
  return isUsable ? band : nullptr;
}

RectWd YcTimeScale::getBoundingBox() const {
  const YcTimeBand* const band = getTimeBand();
  if (!band || !hasShownBands()) return {};
  // Not cut to the band; draw() clips what reaches beyond it.
  return rectOf(Axis::x, spanOf({startTime, endTime}, *band), getRow()->span());
}

int32_t YcTimeScale::getWidth() const {
  const YcTimeBand* const band = getTimeBand();
  // Measures the whole time of the band, not the scale's own range.
  return band ? spanOf({band->getStartTime(), band->getEndTime()}, *band).length() : 0;
}

// Empty for a section that the band's axis does not have.
TimeRange YcTimeScale::getOwnRange(const YcGraphSection& section) const {
  const KlTimeSection* const times = timeSectionOf(section);
  const YcTimeBand* const band = getTimeBand();
  if (!times || !band || !getAxis() || times->getAxis() != band->getTimeAxis()) return {};
  return intersect(TimeRange{startTime, endTime}, {times->getStartTime(), times->getEndTime()});
}

// Each page that repeats the table names its own months, also those that go on on the next one.
TimeRange YcTimeScale::getShownRange(const YcGraphSection& section) const {
  const TimeRange own = getOwnRange(section);
  if (own.isEmpty()) return {};
  const YcTimeBand::Times shown = getTimeBand()->getShownTimes();
  return intersect(own, {shown.start, shown.end});
}

std::optional<Span> YcTimeScale::getSectionSpan(const YcGraphSection& section) const {
  const TimeRange shown = getShownRange(section);
  if (shown.isEmpty()) return std::nullopt;
  return spanOf(shown, *getTimeBand());
}

// Looks for the section whose shown range ends exactly where this one starts, and answers its last
// working second. With ranges 1000 to 5000 and 5000 to 9000 the second section gets 4999, or an
// earlier time if 4999 is in a non-work period. 0 means that no section ends there. The section
// itself cannot match, since a non-empty range ends after its start.
Seconds YcTimeScale::getPrecedingEnd(const YcGraphSection& section) const {
  const Seconds start = getShownRange(section).from;
  for (const Ref<YcGraphSection>& other : getGraphSections()) {
    const TimeRange range = getShownRange(*other);
    if (range.isEmpty() || range.to != start) continue;
    const KlTimeSection& times = *timeSectionOf(*other);
    if (!times.isInNonWorkPeriod(start - 1)) return start - 1;
    return times.skipNonWorkBackward(start - 1) - 1;
  }
  return 0;
}

void YcTimeScale::draw(YcView& view, YcBand& drawnBand) {
  const YcTimeBand* const band = getTimeBand();
  if (isHidden() || &drawnBand != band || !hasShownBands()) return;
  const RectWd box = getBoundingBox();
  KlPainter& painter = view.getPainter();
  const Clip clip(painter, intersect(box, rectOf(Axis::x, band->span(), along(box, Axis::y))));

  const TimeRange visible{band->getVisibleStartTime(), band->getVisibleEndTime()};
  for (const Ref<YcGraphSection>& section : getGraphSections()) {
    const TimeRange shown = getShownRange(*section);
    const TimeRange drawn = intersect(shown, visible);
    if (drawn.isEmpty()) continue;
    const std::vector<YcGraphSection::PlacedRibbon> ribbons = placeRibbons(*section);
    const KlTimeSection& times = *timeSectionOf(*section);
    // Found once for the section, so that its ribbons move on to longer units together.
    const TimeStrip::Detail detail = detailOf(times, ribbons);
    for (const auto& [ribbon, y] : ribbons) {
      if (auto* const ofTime = dynamic_cast<YcTimeRibbon*>(&ribbon)) {
        ofTime->draw(painter, {*band, times, shown, drawn, getPrecedingEnd(*section), y, detail});
      }
    }
  }
  if (isMarked()) drawMarking(view, box);
}

void YcTimeScale::fields(Fields& f) {
  YcScale::fields(f);
  timeField(f, startTime);
  timeField(f, endTime);
  // What the band leaves of them is found anew.
  for (const Seconds shown : {startTime, endTime}) timeField(f, shown, [](Seconds) {});
  sectionFields(f);
}

}  // namespace engine
