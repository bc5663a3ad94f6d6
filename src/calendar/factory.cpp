/*
 * Enters calendar classes in the class factory it is given. The two interval classes go in under
 * three explicit ids each; the id that GsInterval declares, 2506, is among its three.
 */
#include "calendar/api_objects.h"

namespace calendar {

void registerCalendarClasses(foundation::ClassFactory& factory) {
  factory.add<GsTimeUnit>();
  factory.add<GsYearProfile>();
  factory.add<GsWeekProfile>();
  factory.add<GsDayProfile>();
  factory.add<GsVariableProfile>();
  factory.add<GsProfile>();
  factory.add<GsIntervalCltn>();
  factory.add<GsUniqueTime>();
  factory.add<GsRecurrentTime>();
  // The kinds of intervals had classes of their own once.
  for (const ClassId id : {2506, 2513, 2514}) factory.add<GsInterval>(id);

  factory.add<KlCalendar>();
  factory.add<KlMergeCalendar>();
  factory.add<KlProfile>();
  factory.add<KlTimeUnit>();
  factory.add<KlWeekProfile>();
  factory.add<KlDayProfile>();
  factory.add<KlRecurrentTime>();
  factory.add<KlUniqueTime>();
  factory.add<KlYearProfile>();
  factory.add<KlVariableProfile>();
  // As with GsInterval, one class answers to three ids; the two lists share none.
  for (const ClassId id : {2208, 2213, 2218}) factory.add<KlInterval>(id);
}

}  // namespace calendar
