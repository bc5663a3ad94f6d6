/*
 * Changes a section's scale or start and has its axis lay itself out anew. Setters store the new
 * value first, since the axis computes lengths from it, and some then react to a refusal. A free
 * section accepts everything.
 */
#include "foundation/axis/section.h"

#include "foundation/axis/axis.h"
#include "foundation/core/fields.h"

namespace foundation {

bool KlSection::adjust() { return !axis_ || axis_->adjustSection(this); }

void KlSection::setBasicUnit(std::int32_t unit) {
  const double length = axis_ ? worldLength() : 0;
  basicUnit_ = unit;
  if (adjust()) return;
  // The new worldLength already counts in the new unit: if 3000 world units became 12000, the
  // width shrinks to a quarter.
  basicUnitWidth_ *= length / worldLength();
  adjust();
}

void KlSection::setBasicUnitCount(std::int32_t count) {
  basicUnitCount_ = count;
  adjust();
}

bool KlSection::setBasicUnitWidth(double width) {
  const double before = basicUnitWidth_;
  basicUnitWidth_ = width;
  if (adjust()) return true;
  // A refused layout has stored no world coordinates, so only the width must go back.
  basicUnitWidth_ = before;
  return false;
}

void KlSection::setStart(AxisPlace start) {
  start_ = start;
  // The section before ends here now.
  if (axis_) axis_->adjustSection(static_cast<KlSection*>(axis_->getSections().at(0)));
}

void KlSection::ownerFields(Fields& f) {
  f.link(axis_);
  Fields named = f.since(15, 4, 1999);
  KlRObj::fields(named);
}

void KlSection::unitFields(Fields& f) {
  f.i32(worldStart_).i32(worldEnd_).i32(basicUnit_);
  const Archive& archive = f.archive();
  if (f.loading() && archive.isVersionBefore(9, 9, 1994)) {
    f.i32(basicUnitWidth_);
  } else {
    f.f64(basicUnitWidth_);
    if (f.loading() && archive.isVersionBefore(4, 5, 2006)) {
      basicUnitWidth_ = static_cast<float>(basicUnitWidth_);
    }
  }
}

}  // namespace foundation
