/*
 * Creates the five classes of grid and gives each its table of attributes. kGridClasses joins a
 * kind to a factory and a table; it is searched when a grid is made and again when its attributes
 * are chosen. The tables build on each other: that of the class rests on kGrid, which handles
 * sections, and that on kGridAndLine. Changes are followed by a repaint or, for a band grid, by a
 * new calculation of the rows.
 */
#include "api/objects/scales/grids_and_lines.h"
#include "engine/scales/grids/band_grid.h"
#include "engine/scales/grids/date_grids.h"
#include "engine/scales/grids/numeric_grid.h"

namespace api {
namespace {

void followGrid(Call& call, uint32_t) { followGridOrLine(objectAs<YcGrid>(*call.object)); }

// Setting a section adds it to those already there and replaces none. Setting null removes the one
// at the front: with sections A and B, A goes and firstSectionOf then answers B. On a grid without
// sections null does nothing.
void addOrDropFirstSection(YcGrid& grid, KlSection* section) {
  if (section) return grid.addSection(*section);
  if (!grid.getSections().empty()) grid.removeSection(*grid.getSections().front());
}

KlSection* firstSectionOf(const YcGrid& grid) {
  return grid.getSections().empty() ? nullptr : grid.getSections().front().get();
}

constexpr AttributeRows kGridRows = attributes({
    gets<&YcGrid::getKind>(GridAttr::kind),
    answers<Result::notSupported>(GridAttr::retired5),
    repainting(sets<&YcGrid::addSection>(GridAttr::addSection)),
    repainting(value<addOrDropFirstSection, firstSectionOf>(GridAttr::section)),
    repainting(sets<&YcGrid::removeSection>(GridAttr::removeSection)),
    gets<&YcGrid::getFirstSection>(GridAttr::firstSection),
    gets<&YcGrid::getNextSection>(GridAttr::nextSection),
    repainting(sets<&YcGrid::addAxisSections>(GridAttr::addAxisSections)),
    repainting(sets<&YcGrid::removeAllSections>(GridAttr::removeAllSections)),
});
// followGrid ignores the effect, unlike repaintAfter, and leaves it to followGridOrLine to tell
// band grids from the rest.
constexpr Attributes kGrid{
    .rows = kGridRows, .base = &kGridAndLine, .before = repaintBefore, .after = followGrid};

constexpr AttributeRows kCalendarGridRows = attributes({
    value<&YcCalendarGrid::calendar>(GridAttr::calendar).then(kRepaint),
    value<&YcCalendarGrid::timeUnit>(GridAttr::timeUnit).in<TimeUnit::day, TimeUnit::second>(),
    value<&YcCalendarGrid::appearanceContainer>(GridAttr::appearances).then(kRepaint),
    value<&YcCalendarGrid::startSnapTarget>(GridAttr::snapsToStarts).onOff(),
    value<&YcCalendarGrid::endSnapTarget>(GridAttr::snapsToEnds).onOff(),
});
constexpr Attributes kCalendarGrid = repaintingTable(kCalendarGridRows, &kGrid);

// A missing time is stored as 0, so no earlier reference stays behind; the row names noStartTime
// as the code for this case. Whether the grid uses the reference is a separate attribute that is
// not changed here.
void setGridReference(YcDateLineGrid& grid, std::optional<Seconds> time) {
  grid.referenceTime = time.value_or(0);
}

// The unit takes two ranges: year to second, and foldedRange by itself.
constexpr AttributeRows kDateLineGridRows = attributes({
    value<&YcDateLineGrid::unit>(GridAttr::unit)
        .in<GridUnit::year, GridUnit::second, GridUnit::foldedRange, GridUnit::foldedRange>()
        .then(kRepaint),
    value<&YcDateLineGrid::period>(GridAttr::period).then(kRepaint),
    value<&YcDateLineGrid::daylightSaving>(GridAttr::daylightSaving)
        .oneOf<DaylightSaving::byClient, DaylightSaving::ignored, DaylightSaving::observed>()
        .then(kRepaint),
    value<setGridReference, &YcDateLineGrid::referenceTime>(GridAttr::referenceTime)
        .noneIs(Result::noStartTime)
        .then(kRepaint),
    value<&YcDateLineGrid::useReferenceTime>(GridAttr::alignsToReference)
        .onOff()
        .elseCode(Result::unknownAttribute)
        .then(kRepaint),
    sets<&YcDateLineGrid::snapTarget>(GridAttr::snapTarget).onOff(),
});
constexpr Attributes kDateLineGrid = repaintingTable(kDateLineGridRows, &kGrid);

constexpr AttributeRows kShiftGridRows = attributes({
    value<&YcShiftGrid::calendar>(GridAttr::calendar)
        .wrongKindIs(Result::wrongClass)
        .then(kRepaint),
});
constexpr Attributes kShiftGrid = repaintingTable(kShiftGridRows, &kGrid);

// Both numbers must be at least 1, which keeps zero and negative steps out of the grid. The
// divisor has a setter only.
constexpr AttributeRows kNumericGridRows = attributes({
    value<&YcNumericLineGrid::unit>(GridAttr::interval).atLeast<1>().then(kRepaint),
    sets<&YcNumericLineGrid::period>(GridAttr::divisor).atLeast<1>().then(kRepaint),
});
constexpr Attributes kNumericGrid = repaintingTable(kNumericGridRows, &kGrid);

constexpr AttributeRows kBandGridRows = attributes({
    value<&YcBandGrid::setCalendar, &YcBandGrid::getCalendar>(GridAttr::rowCalendar)
        .wrongKindIs(Result::wrongClass),
    value<&YcBandGrid::rowHeight>(GridAttr::rowHeight),
});
// There is no step before a change, as a band grid leaves nothing on the chart to repaint. What
// follows a change is the recalculation of the rows.
constexpr Attributes kBandGrid{.rows = kBandGridRows, .base = &kGrid, .after = followGrid};

template <class Grid>
Ref<KlObject> makeGrid(KlSystem* system) {
  return make<Grid>(system);
}

// A new grid class needs one entry here. Its kind must be the one that getKind returns for the
// class, or gridAttributes will not find the table.
constexpr struct {
  GridKind kind;
  Ref<KlObject> (*make)(KlSystem*);
  const Attributes& attributes;
} kGridClasses[] = {
    {GridKind::calendar, makeGrid<YcCalendarGrid>, kCalendarGrid},
    {GridKind::dateLines, makeGrid<YcDateLineGrid>, kDateLineGrid},
    {GridKind::shifts, makeGrid<YcShiftGrid>, kShiftGrid},
    {GridKind::numericLines, makeGrid<YcNumericLineGrid>, kNumericGrid},
    {GridKind::bandGrid, makeGrid<YcBandGrid>, kBandGrid},
};

const Attributes& gridAttributes(KlObject& object) {
  const GridKind kind = objectAs<YcGrid>(object).getKind();
  for (const auto& known : kGridClasses) {
    if (known.kind == kind) return known.attributes;
  }
  // A kind that is not listed still gets the rows that the grids have in common.
  return kGrid;
}

// kindOf casts without a check, so it may be called only for objects that includes has accepted.
// An unknown kind makes no object.
constexpr ObjectKind kGridKind{
    .make = [](YcClient& client, KlObject&, int32_t kind) -> Ref<KlObject> {
      for (const auto& known : kGridClasses) {
        if (known.kind == GridKind{kind}) return known.make(&client.system());
      }
      return nullptr;
    },
    .includes = is<YcGrid>,
    .createError = Result::unknownGridKind,
    .remove = deleteDrawnObject,
    .kindOf =
        [](const KlObject& grid) { return int32_t(static_cast<const YcGrid&>(grid).getKind()); },
};

}  // namespace
}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(Grid, kGridKind)
YC_ATTRIBUTE_FUNCTIONS(Grid, gridAttributes)
