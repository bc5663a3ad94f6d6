/*
 * Gives axes, sections, ribbons and scales their wrappers, and translates where wrapper and engine
 * count differently. To the engine, a fiscal ribbon is a month ribbon; `monthsPerUnit_` remembers
 * how many months make one of its units. Writing multiplies intervals by it and reading divides
 * them, so the two have to change together. The basic width of a section travels as text.
 */
#include "wrapper/scales.h"

#include <algorithm>
#include <charconv>
#include <iterator>
#include <string>

#include "wrapper/chart.h"
#include "wrapper/core/family.h"
#include "wrapper/project.h"

namespace wrapper {
namespace {

constexpr Family kAxes{ObjectType::axis, ycCreateAxis, ycDeleteAxis, ycSetAxisAttr, ycGetAxisAttr};
constexpr Family kSections{ObjectType::section, ycCreateSection, ycDeleteSection, ycSetSectionAttr,
                           ycGetSectionAttr};
constexpr Family kRibbons{ObjectType::ribbon, ycCreateRibbon, ycDeleteRibbon, ycSetRibbonAttr,
                          ycGetRibbonAttr};
constexpr Family kScales{ObjectType::scale, ycCreateScale, ycDeleteScale, ycSetScaleAttr,
                         ycGetScaleAttr};

constexpr int32_t kMonthsOfYear = 12, kMonthsOfQuarter = 3;

// 12 for fiscal years, 3 for fiscal quarters and 1 for the rest, where 1 means that nothing is
// converted.
int32_t monthsPerUnitOf(RibbonKind kind) {
  if (kind == GfRibbon::kFiscalYears) return kMonthsOfYear;
  return kind == GfRibbon::kFiscalQuarters ? kMonthsOfQuarter : 1;
}

int32_t engineKindOf(RibbonKind kind) {
  return int32_t(monthsPerUnitOf(kind) > 1 ? RibbonKind::month : kind);
}

bool isInterval(int32_t id) {
  return id == RibbonAttr::majorInterval || id == RibbonAttr::minorInterval;
}

}  // namespace

GfAxis::GfAxis(GfProject& project, AxisKind kind) : Typed(kAxes, project, int32_t(kind)) {}
GfAxis::GfAxis(GfClient& client, Handle handle) : Typed(kAxes, client, handle, Ownership::refers) {}

GfSection::GfSection(GfProject& project, SectionKind kind)
    : Typed(kSections, project, int32_t(kind)) {}
GfSection::GfSection(GfClient& client, Handle handle)
    : Typed(kSections, client, handle, Ownership::refers) {}

// Six significant digits, with a point in any locale: 12.3456789 becomes 12.3457. The longest such
// text, with sign and exponent, fits well into the 32 characters.
int GfSection::setBasicUnitWidth(double width) {
  constexpr int kDigits = 6;
  char text[32];
  char* const end =
      std::to_chars(text, std::end(text), width, std::chars_format::general, kDigits).ptr;
  return set(SectionAttr::unitWidthText, Text(text, end));
}

double GfSection::getBasicUnitWidth() const {
  const Text wide = get(SectionAttr::unitWidthText);
  const std::string text(wide.begin(), wide.end());
  // Stays 0 when the text doesn't start with a number.
  double width = 0;
  std::from_chars(text.data(), text.data() + text.size(), width);
  return width;
}

GfRibbon::GfRibbon(GfChart& chart, RibbonKind kind)
    : Typed(kRibbons, chart, engineKindOf(kind)), monthsPerUnit_(monthsPerUnitOf(kind)) {}
GfRibbon::GfRibbon(GfClient& client, Handle handle)
    : Typed(kRibbons, client, handle, Ownership::refers) {}

int GfRibbon::write(Access& access) {
  if (isInterval(access.id)) {
    // Keeps the product from overflowing. For fiscal years the limit is 178956970, and an interval
    // of 2 is sent as 24 months.
    const int32_t most = INT32_MAX / monthsPerUnit_;
    access.value = std::clamp(access.value, -most, most) * monthsPerUnit_;
  }
  if (access.id != RibbonAttr::kind) return GfObject::write(access);
  const RibbonKind kind{access.value};
  access.value = engineKindOf(kind);
  const int result = GfObject::write(access);
  // Changes only once the engine has accepted the kind, so that a refusal leaves the factor
  // matching the old one.
  if (result == Result::ok) monthsPerUnit_ = monthsPerUnitOf(kind);
  return result;
}

// Undoes what `write` did: 24 months read as 2 fiscal years. The division drops a remainder, so 30
// months also read as 2. The kind is restored from the factor, as the engine would just say month.
int GfRibbon::read(Access& access) const {
  const int result = GfObject::read(access);
  if (isInterval(access.id)) access.value /= monthsPerUnit_;
  if (access.id == RibbonAttr::kind && monthsPerUnit_ > 1) {
    access.value = int32_t(monthsPerUnit_ == kMonthsOfYear ? kFiscalYears : kFiscalQuarters);
  }
  return result;
}

GfScale::GfScale(GfChart& chart, ScaleKind kind) : Typed(kScales, chart, int32_t(kind)) {}
GfScale::GfScale(GfClient& client, Handle handle)
    : Typed(kScales, client, handle, Ownership::refers) {}

int GfScale::insertRibbon(const GfSection& section, const GfRibbon& ribbon, Placement placement,
                          const GfRibbon* reference) {
  return call(ycInsertRibbon, getHandle(), section.getHandle(), ribbon.getHandle(),
              int32_t(placement), handleOf(reference));
}

// The section is optional here, whereas insertRibbon requires one.
int GfScale::removeRibbon(const GfSection* section, const GfRibbon& ribbon) {
  return call(ycRemoveRibbon, getHandle(), handleOf(section), ribbon.getHandle());
}

}  // namespace wrapper
