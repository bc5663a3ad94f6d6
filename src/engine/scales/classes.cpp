/*
 * Tells the class factory which object to make for which class id. Plain classes are added by
 * their type, some of them under a second id as well. Ribbons go through makeRibbon, because their
 * constructor also needs a kind, which the id has to supply.
 */
#include "engine/scales/classes.h"

#include "engine/scales/curves/curve.h"
#include "engine/scales/grids/band_grid.h"
#include "engine/scales/grids/date_grids.h"
#include "engine/scales/grids/numeric_grid.h"
#include "engine/scales/grids/value_lines.h"
#include "engine/scales/numeric_scale.h"
#include "engine/scales/ribbons/time_ribbon.h"
#include "engine/scales/time_scale.h"

namespace engine {
namespace {

// With the kind as a template argument, each instance is a plain function of the system alone, and
// one class can be added many times with different kinds.
template <class Ribbon, RibbonKind kind>
Ref<KlObject> makeRibbon(KlSystem* system) {
  return make<Ribbon>(kind, system);
}

// In early files each kind of time ribbon has a class id of its own.
void registerEarlyRibbons(ClassFactory& factory) {
  // The id alone tells the kind here: 2104 makes a YcTimeRibbon of months, 2105 one of days.
  factory.add(2103, makeRibbon<YcTimeRibbon, RibbonKind::year>);
  factory.add(2115, makeRibbon<YcTimeRibbon, RibbonKind::quarter>);
  factory.add(2104, makeRibbon<YcTimeRibbon, RibbonKind::month>);
  factory.add(2114, makeRibbon<YcTimeRibbon, RibbonKind::week>);
  factory.add(2105, makeRibbon<YcTimeRibbon, RibbonKind::day>);
  factory.add(2108, makeRibbon<YcTimeRibbon, RibbonKind::hour>);
  factory.add(2109, makeRibbon<YcTimeRibbon, RibbonKind::minute>);
  factory.add(2130, makeRibbon<YcTimeRibbon, RibbonKind::second>);
  factory.add(2127, makeRibbon<YcTimeRibbon, RibbonKind::shift>);
  factory.add(2113, makeRibbon<YcTimeRibbon, RibbonKind::calendar>);
  // Three ids lead to the same kind, so the ribbon that is made doesn't tell them apart.
  for (const ClassId id : {2125, 2126, 2129}) {
    factory.add(id, makeRibbon<YcTimeRibbon, RibbonKind::annotation>);
  }
}

}  // namespace

void registerScaleClasses(ClassFactory& factory) {
  factory.add<YcTimeScale>();
  factory.add<YcNumericScale>();
  factory.add<YcGridScale>();
  factory.add<YcGraphTimeSection>();
  // Both ids make a YcGraphTimeSection.
  factory.add<YcGraphTimeSection>(YcGraphSection::classId);
  factory.add<YcGraphNumericSection>();
  factory.add<YcGraphNumericSection>(YcGraphNumericSection::ofGridScale);

  // This id says nothing about the kind, so the ribbon starts as unknown.
  factory.add(YcTimeRibbon::classId, makeRibbon<YcTimeRibbon, RibbonKind::unknown>);
  factory.add(YcNumericRibbon::classId, makeRibbon<YcNumericRibbon, RibbonKind::numeric>);
  // The same class as above; the id decides that it starts as a ribbon of annotations.
  factory.add(YcNumericRibbon::ofAnnotations,
              makeRibbon<YcNumericRibbon, RibbonKind::numericAnnotation>);
  factory.add<YcGridRibbon>();
  registerEarlyRibbons(factory);

  factory.add<YcCalendarGrid>();
  factory.add<YcDateLineGrid>();
  factory.add<YcShiftGrid>();
  factory.add<YcNumericLineGrid>();
  factory.add<YcBandGrid>();
  factory.add<YcDateLine>();
  factory.add<YcNumericLine>();
  factory.add<YcCurve>();
  factory.add<YcDateFormat>();
}

}  // namespace engine
