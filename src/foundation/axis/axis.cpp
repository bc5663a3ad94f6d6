/*
 * Keeps sections in a row by their starts and gives each its range of world coordinates. Adding or
 * removing a section, or moving the axis' start or end, leads to layOut; adjustSection then has
 * joinSections tie each end to the next start and adds up the lengths to borders. Sections point
 * back to the axis without holding it, so the row and these pointers change together. A layout
 * that allows refuses isn't stored; layOut may narrow the units and try again.
 */
#include "foundation/axis/axis.h"

#include <algorithm>
#include <limits>
#include <vector>

#include "foundation/core/error.h"
#include "foundation/core/fields.h"
#include "foundation/core/rounding.h"

namespace foundation {

KlAxis::KlAxis(KlSystem* system, const Kind& kind)
    : KlRObj(system),
      start_(kind.unset),
      end_(kind.unset),
      kind_(kind),
      sections_(new KlOrdCltn()) {}

// A section may outlive the axis when something else holds it, and its back pointer would then
// dangle.
KlAxis::~KlAxis() noexcept {
  for (KlObject* member : *sections_) {
    if (isSection(member)) static_cast<KlSection*>(member)->axis_ = nullptr;
  }
}

void KlAxis::setStart(AxisPlace start) {
  start_ = start;
  if (sections_->isEmpty()) return;
  // Written directly, as the section's own setStart would lay out the axis without narrowing units
  // that are too wide.
  sectionAt(0)->start_ = start;
  layOut();
}

void KlAxis::setEnd(AxisPlace end) {
  end_ = end;
  if (!sections_->isEmpty()) layOut();
}

void KlAxis::layOut() {
  if (adjustSection(sectionAt(0))) return;
  constexpr double longest = std::numeric_limits<std::int32_t>::max() / 2;  // leaves room beside
  double length = 0;
  // The refused attempt has already joined the sections, so these lengths reach up to the new
  // ends. A total of 4294967292, four times the longest, narrows all units to a quarter.
  for (const KlSection* section : as<KlSection>(*sections_)) length += section->worldLength();
  if (length <= longest) return;
  for (KlSection* section : as<KlSection>(*sections_)) section->basicUnitWidth_ *= longest / length;
  adjustSection(sectionAt(0));
}

void KlAxis::checkEnds(const char* operation) const {
  if (start_ == kind_.unset) fail(Result::noStartTime, this, operation);
  if (end_ == kind_.unset) fail(Result::noEndTime, this, operation);
}

void KlAxis::addSection(KlSection* section) {
  if (!isSection(section)) fail(Result::wrongClass, this, kind_.addSection);
  checkEnds(kind_.addSection);
  int position = 0;
  if (sections_->isEmpty()) {
    // The first section takes over the start of the axis, whatever its own was.
    section->start_ = start_;
  } else {
    if (section->start_ == kind_.unset) fail(Result::noStartTime, this, kind_.addSection);
    if (section->start_ < start_ || section->start_ > end_) {
      fail(kind_.outsideCode, this, kind_.addSection);
    }
    if (containsSection(section)) fail(kind_.presentCode, this, kind_.addSection);
    // Walks back over all starts that aren't earlier, so among equal ones the new section comes
    // first: 10 added to 0, 10, 20 gets position 1.
    position = sections_->size();
    while (position > 0 && sectionAt(position - 1)->start_ >= section->start_) --position;
  }
  // The other axis may hold the last reference, which its removeSection gives up.
  const Ref<KlSection> held(section);
  if (section->axis_) section->axis_->removeSection(section);
  sections_->addAfter(position - 1, section);
  section->axis_ = this;
  layOut();
}

void KlAxis::removeSection(KlSection* section) {
  checkEnds(kind_.removeWithoutEnds);
  const int position = sections_->indexOf(section);
  if (position < 0) fail(kind_.absentCode, this, kind_.removeSection);
  // Has to come before removeIndex, which may release the last reference to the section.
  section->axis_ = nullptr;
  sections_->removeIndex(position);
  if (sections_->isEmpty()) return;
  // Without a section before it, the next one has to reach forward to the axis' start. Elsewhere
  // joinSections stretches the one before.
  if (position == 0) sectionAt(0)->start_ = start_;
  layOut();
}

// Lets each section end where the next one starts, and the last one with the axis.
void KlAxis::joinSections() {
  KlSection* previous = nullptr;
  for (KlSection* section : as<KlSection>(*sections_)) {
    // Going from front to back, a section has its final start before its own end is aligned. Both
    // sides get the aligned place, so no gap opens between them.
    if (previous) previous->end_ = section->start_ = previous->alignedEnd(section->start_);
    previous = section;
  }
  if (previous) previous->end_ = end_;
}

// Works out all borders before it stores one, so a refusal leaves the old world coordinates as
// they were. Lengths of 300 and 500 give the borders 0, 300 and 800. Sections before the given one
// keep their coordinates, and one that isn't in the row stands for the first.
bool KlAxis::adjustSection(KlSection* section) {
  joinSections();
  const int first = std::max(sections_->indexOf(section), 0);
  std::vector<std::int32_t> borders{first > 0 ? sectionAt(first - 1)->worldEnd_ : 0};
  for (int i = first; i < sections_->size(); ++i) {
    const double end = borders.back() + sectionAt(i)->worldLength();
    if (!allows(*sectionAt(i), end)) return false;
    borders.push_back(truncToInt32(end));
  }
  for (std::size_t i = 0; i + 1 < borders.size(); ++i) {
    KlSection* const current = sectionAt(first + static_cast<int>(i));
    current->worldStart_ = borders[i];
    current->worldEnd_ = borders[i + 1];
  }
  return true;
}

bool KlAxis::scaleSectionWidths(double factor) {
  const std::vector<double> before = getSectionWidths();
  for (KlSection* section : as<KlSection>(*sections_)) {
    // Each call lays out the axis, so the sections before a refused one already have their new
    // widths and need the old ones back.
    if (section->setBasicUnitWidth(section->getBasicUnitWidth() * factor)) continue;
    setSectionWidths(before);
    return false;
  }
  return true;
}

std::vector<double> KlAxis::getSectionWidths() const {
  std::vector<double> widths;
  for (KlSection* section : as<KlSection>(*sections_)) {
    widths.push_back(section->getBasicUnitWidth());
  }
  return widths;
}

void KlAxis::setSectionWidths(const std::vector<double>& widths) {
  // Widths are matched by position alone, so the order must be the same as when they were taken.
  if (std::ssize(widths) != sections_->size()) return;
  int index = 0;
  for (const double width : widths) sectionAt(index++)->setBasicUnitWidth(width);
}

void KlAxis::fields(Fields& f) {
  Ref<KlOrdCltn> sections = sections_;
  f.required(sections);
  sections_ = sections;
  Fields named = f.since(15, 4, 1999);
  KlRObj::fields(named);
  // The back pointers of loaded sections are set in reorganize, not here.
  if (f.loading()) f.archive().addToReorganize(this, 1);
}

void KlAxis::reorganize() {
  for (KlObject* member : *sections_) {
    // Raised outside the try below, so a foreign member is reported and never cast to a section.
    if (!isSection(member)) fail(Result::corruptedArchive, this, "KlAxis::reorganize: no section");
    static_cast<KlSection*>(member)->axis_ = this;
  }
  try {
    if (!sections_->isEmpty()) adjustSection(sectionAt(0));
  } catch (const KlError&) {
    // Its end was moved before a section. It was saved like that, and stays so.
  }
}

}  // namespace foundation
