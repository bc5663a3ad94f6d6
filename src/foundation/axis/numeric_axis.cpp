/*
 * Converts between values and world coordinates, section by section. Within a section the relation
 * is linear: getStep and getScale derive the world units per value from unit, count and width, and
 * valueToOffset applies them. The axis picks a section by comparing ends and then reckons from
 * that section's start. The ways back from world coordinates divide by the scale, so they answer a
 * scale of 0 beforehand.
 */
#include "foundation/axis/numeric_axis.h"

#include <algorithm>
#include <cmath>

#include "foundation/core/fields.h"
#include "foundation/core/rounding.h"
#include "foundation/time/base_system.h"

namespace foundation {

double KlNumericSection::getStep() const {
  // A unit of 10 with a count of 4 gives steps of 2.5.
  return getBasicUnitCount() ? static_cast<double>(getBasicUnit()) / getBasicUnitCount() : 0;
}

double KlNumericSection::getScale() const {
  const double step = getStep();
  // A width of 300 for a step of 2.5 makes 120 world units per value.
  return step != 0 ? getBasicUnitWidth() / step : 0;
}

// A section ends after more than a kilometre, so that the rows of a chart stay within 32 bits
// whatever the values are. Greater ones all lie there.
double KlNumericSection::valueToOffset(double value) const {
  constexpr double kLongest = 1 << 27;
  // Adding 0.5 before trunc rounds: at scale 120, 12.34 in a section from 10 lies 280.8 units in
  // and gives 281. Only the upper side is limited; values well before the start stay negative,
  // which nValueToWorld checks for.
  return std::min(kLongest, std::trunc((value - getStartValue()) * getScale() + 0.5));
}

void KlNumericSection::fields(Fields& f) {
  ownerFields(f);
  f.i32(start_).i32(end_);
  unitFields(f);
  // Computed for writing. When loading, the value read is dropped with this variable.
  double scale = getScale();
  f.f64(scale);  // known from the unit and its width
}

const KlAxis::Kind KlNumericAxis::kind{
    .section = KlNumericSection::classId,
    .unset = unset,
    .outsideCode = 355,
    .presentCode = 325,
    .absentCode = 324,
    .addSection = "KlNumericAxis::addSection",
    .removeSection = "KlNumericAxis::removeSection",
    .removeWithoutEnds = "KL_NUMERIC_SECTION::removeSection",
};

// The base keeps a reference to kind, so it must outlive the axis and can't be a temporary.
KlNumericAxis::KlNumericAxis(KlSystem* system) : KlAxis(system, kind) {}

void KlNumericAxis::setCommaFactor(std::int32_t factor) {
  // 1000 comes down to 1, while 250 stops at 25. 0 and negative numbers skip the loop and fail
  // too.
  std::int32_t rest = factor;
  while (rest > 1 && rest % 10 == 0) rest /= 10;
  if (rest != 1) fail(Result::unknownAxis, this, "Invalid Commafactor");
  commaFactor_ = factor;
}

std::int32_t KlNumericAxis::nValueToWorld(double value) const {
  const KlNumericSection* section = nullptr;
  for (const KlNumericSection* next : as<KlNumericSection>(getSections())) {
    section = next;
    // A value on a border belongs to the earlier section. One behind all ends is left with the
    // last section.
    if (section->getEndValue() >= value) break;
  }
  if (!section) return 0;
  const double offset = section->valueToOffset(value);
  // Both offsets are rounded, so a value that rounds to the end still counts as inside. The 0 for
  // others is also where the first section starts, so a caller can't tell the two apart.
  const bool isInside = offset >= 0 && offset <= section->valueToOffset(section->getEndValue());
  return isInside ? truncToInt32(section->getWorldStart() + offset) : 0;
}

double KlNumericAxis::nWorldToValue(std::int32_t world) const {
  const KlObject* last = getSections().at(getSections().size() - 1);
  for (const KlNumericSection* section : as<KlNumericSection>(getSections())) {
    // Behind the last section no other follows that could take the extra pixel.
    const double tolerance = section == last ? pixelHeight() : 0;
    if (section->getWorldEnd() + tolerance < world) continue;
    const double scale = section->getScale();
    if (!(scale > 0)) return section->getStartValue();
    const double value = (static_cast<double>(world) - section->getWorldStart()) / scale;
    // World 600, in a section from world 300 and value 10 at scale 120, gives 2.5 more: 12.5. The
    // limit brings coordinates in the extra pixel back to the end.
    return std::min<double>(section->getStartValue() + value, section->getEndValue());
  }
  fail(Result::valueOffAxis, this, "KlNumericAxis::nWorldToValue");
}

double KlNumericAxis::pixelHeight() const {
  if (!getSystem()) return 0;
  const auto& height = KlBaseSystem::of(getSystem()).pixelHeight;
  return height ? height() : 0;
}

KlNumericAxis::Cell KlNumericAxis::nWorldToCell(std::int32_t world) const {
  for (const KlNumericSection* section : as<KlNumericSection>(getSections())) {
    const double end = section->getWorldEnd();
    // Lets a section reach 0.01 percent further up, from 30000 to 30003. A negative end needs a
    // factor below 1 to move the same way.
    if (end * (end < 0 ? 0.9999 : 1.0001) < world) continue;
    const double step = section->getStep(), scale = section->getScale();
    const double start = section->getStartValue();
    if (scale == 0) return {0, 0, start, start};
    // With 300 for a step, world 1000 in a section from world 300 lies in cell 2: offsets 600 to
    // 900, and for steps of 2.5 from 10 the values 15 to 17.5. The cell isn't cut off at the
    // section's end.
    const double worldStep = step * scale;
    const double cell =
        std::floor((static_cast<double>(world) - section->getWorldStart()) / worldStep);
    return {truncToInt32(worldStep * cell), truncToInt32(worldStep * (cell + 1)),
            start + step * cell, start + step * (cell + 1)};
  }
  fail(Result::valueOffAxis, this, "KlNumericAxis::nWorldToValue");
}

void KlNumericAxis::fields(Fields& f) {
  KlAxis::fields(f);
  f.i32(start_).i32(end_).i32(commaFactor_);
}

}  // namespace foundation
