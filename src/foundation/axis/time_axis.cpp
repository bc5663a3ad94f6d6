/*
 * Answers questions about the whole axis by walking its sections in time order and handing the
 * work to the one that fits. A section counts world units from its own start, so results are moved
 * by the world coordinate where that section begins. Two lookups differ on purpose: sectionFor
 * also accepts a time before its section, while getSection demands that the section holds it. Many
 * loops stop at the first match, so they need the sections sorted and without overlap.
 */
#include "foundation/axis/time_axis.h"

#include <algorithm>
#include <limits>
#include <string>

#include "foundation/core/fields.h"
#include "foundation/core/rounding.h"
#include "foundation/time/time.h"

namespace foundation {

// Ties the shared axis code to KlTimeSection. The function allows casts to that class without a
// check, so the two must agree.
const KlAxis::Kind KlTimeAxis::kind{
    .section = KlTimeSection::classId,
    .unset = 0,
    .outsideCode = 351,
    .presentCode = 363,
    .absentCode = 362,
    .addSection = "KlTimeAxis::addSection",
    .removeSection = "KlTimeAxis::removeSection",
    .removeWithoutEnds = "KlTimeAxis::removeSection",
};

KlTimeAxis::KlTimeAxis(KlSystem* system) : KlAxis(system, kind) {}

// A start behind the axis end fails at once, while a negative unit width or a world end above
// 2147483647 is only answered with false.
bool KlTimeAxis::allows(const KlSection& section, double worldEnd) const {
  if (static_cast<const KlTimeSection&>(section).getStartTime() > getEndTime()) {
    fail(Result::timeOffAxis, this, "KlTimeAxis::timeToTWorld: Time is after end of axis");
  }
  return section.getBasicUnitWidth() >= 0 && worldEnd <= std::numeric_limits<std::int32_t>::max();
}

const KlTimeSection* KlTimeAxis::sectionFor(Seconds time) const {
  for (const KlTimeSection* section : as<KlTimeSection>(getSections())) {
    if (section->getEndTime() >= time) return section;
  }
  return nullptr;
}

// Relies on fail not returning: the dereference below is reached only with a section.
const KlTimeSection& KlTimeAxis::needSectionFor(Seconds time, const char* operation) const {
  const KlTimeSection* section = sectionFor(time);
  if (!section) fail(Result::timeOffAxis, this, operation);
  return *section;
}

// Each section passed leaves its world end as the base for the next. If the first ends at 100 and
// the time lies 20 units into the second, the result is 120.
double KlTimeAxis::timeToTWorld(Seconds time, Outside outside) const {
  double world = 0;
  for (const KlTimeSection* section : as<KlTimeSection>(getSections())) {
    if (section->getEndTime() < time) {
      world = section->getWorldEnd();
      continue;
    }
    const double offset = section->timeToOffset(time);
    if (offset >= 0) return world + offset;
    if (outside == Outside::tolerated) return -1;
    fail(Result::coordinateOverflow, this,
         "KlTimeAxis::timeToTWorld: Overflow in world coordinates");
  }
  // Here `world` is the end of the last section, or 0 when the axis has none.
  if (outside == Outside::tolerated) return world;
  fail(Result::timeOffAxis, this, "KlTimeAxis::timeToTWorld: Time is after end of axis");
}

std::int32_t KlTimeAxis::timeToWorld(Seconds time, Outside outside) const {
  return truncToInt32(timeToTWorld(time, outside));
}

Seconds KlTimeAxis::tWorldToTime(std::int32_t world, int periodIndex, Outside outside) const {
  for (const KlTimeSection* section : as<KlTimeSection>(getSections())) {
    // A coordinate on a border goes to the earlier section, as times do. With sections 0 to 100
    // and 100 to 250, 100 is offset 100 in the first and 120 is offset 20 in the second.
    if (section->getWorldEnd() >= world) {
      return section->offsetToTime(world - section->getWorldStart(), periodIndex);
    }
  }
  if (outside == Outside::tolerated) return 0;
  fail(Result::timeOffAxis, this, "KlTimeAxis::tWorldToTime");
}

int KlTimeAxis::getPeriodIndex(Seconds time) const {
  const KlTimeSection* section = sectionFor(time);
  return section ? section->getPeriodIndex(time) : 0;
}

KlTimeSection* KlTimeAxis::getSection(Seconds time) const {
  for (KlTimeSection* section : as<KlTimeSection>(getSections())) {
    if (section->getStartTime() <= time && time <= section->getEndTime()) return section;
  }
  return nullptr;
}

bool KlTimeAxis::isFoldedAt(Seconds time) const {
  const KlTimeSection* section = getSection(time);
  return section && section->isFolded();
}

int KlTimeAxis::getMaxPeriodsPerRange(Seconds from, Seconds to) const {
  int most = 0;
  for (const KlTimeSection* section : as<KlTimeSection>(getSections())) {
    if (section->getStartTime() >= to) break;
    // Touching isn't enough: a section that ends exactly at `from` doesn't count, nor does one
    // that starts at `to`. Without any overlap the result is 0.
    if (section->getEndTime() > from) most = std::max(most, section->getPeriodsPerRange());
  }
  return most;
}

Seconds KlTimeAxis::getEndOfPeriod(Seconds time) const {
  return needSectionFor(time, "KlTimeAxis::getEndOfPeriod").toEndOfPeriod(time);
}

Seconds KlTimeAxis::getStartOfRange(Seconds time) const {
  return needSectionFor(time, "KlTimeAxis::getStartOfRange").toStartOfRange(time);
}

Seconds KlTimeAxis::getEndOfRange(Seconds time) const {
  return needSectionFor(time, "KlTimeAxis::getEndOfRange").toEndOfRange(time);
}

WorldRange KlTimeAxis::getPeriodWorldRange(Seconds time) const {
  const KlTimeSection& section = needSectionFor(time, "KlTimeAxis::getEndOfPeriod");
  const WorldRange range = section.getPeriodWorldRange(time);
  return {section.getWorldStart() + range.from, section.getWorldStart() + range.to};
}

bool KlTimeAxis::isInNonWorkPeriod(Seconds time) const {
  const KlTimeSection* section = getSection(time);
  return section && section->isInNonWorkPeriod(time);
}

std::optional<Seconds> KlTimeAxis::skipNonWorkForward(Seconds time) const {
  // Called only for its failure, so that a time behind the axis is an error and an empty result
  // keeps its one meaning.
  needSectionFor(time, "KlTimeAxis::timeToTWorld");
  for (const KlTimeSection* section : as<KlTimeSection>(getSections())) {
    if (section->getEndTime() < time) continue;
    // Later sections are searched from their own start, the first one from the time itself.
    const Seconds from = std::max(time, section->getStartTime());
    if (const auto shown = section->skipNonWorkForward(from)) return shown;
  }
  return std::nullopt;
}

Seconds KlTimeAxis::firstAtPlaceOf(Seconds time) const {
  const KlTimeSection* section = getSection(time - 1);
  // Looks at the second before `time`, since hidden time may end right there. A step can stop at a
  // section's start, and the section before may hide the seconds up to it, so the walk goes on
  // until a second is shown or lies outside the axis.
  for (; section && section->isInNonWorkPeriod(time - 1); section = getSection(time - 1))
    time = section->skipNonWorkBackward(time - 1);
  return time;
}

Seconds KlTimeAxis::lastAtPlaceOf(Seconds time) const {
  // The test also ensures that a section holds the time, so the search can't fail for times off
  // the axis. When nothing more is shown, the time stays as it is.
  return isInNonWorkPeriod(time) ? skipNonWorkForward(time).value_or(time) : time;
}

std::int64_t KlTimeAxis::shownBetween(Seconds from, Seconds to) const {
  if (to < from) return -shownBetween(to, from);
  // Starts with all seconds and takes away what each section hides in its overlap, so time outside
  // the axis counts in full. From 0 to 100, with 15 seconds hidden, gives 85, and the other way
  // round −85.
  std::int64_t shown = std::int64_t{to} - from;
  for (const KlTimeSection* section : as<KlTimeSection>(getSections())) {
    const Seconds start = std::max(from, section->getStartTime());
    const Seconds end = std::min(to, section->getEndTime());
    if (start < end) shown -= section->hiddenBetween(start, end);
  }
  return shown;
}

void KlTimeAxis::fields(Fields& f) {
  KlAxis::fields(f);
  timeField(f, start_);
  timeField(f, end_);
}

}  // namespace foundation
