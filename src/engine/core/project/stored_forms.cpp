/*
 * Stores a time unit as a separate object; loading sets the member once everything is read, with
 * days for a unit out of range.
 */
#include "engine/core/project/stored_forms.h"

#include "calendar/api_objects.h"

namespace engine {

void timeUnitField(Fields f, TimeUnit& unit) {
  Ref<calendar::GsTimeUnit> object;
  if (!f.loading()) object = make<calendar::KlTimeUnit>(f.archive().getSystem(), unit);
  f.ref(object);
  if (!f.loading() || !object) return;
  f.archive().whenLoaded([&unit, object] {
    const TimeUnit stored = object->getUnit();
    unit = stored >= TimeUnit::day && stored <= TimeUnit::second ? stored : TimeUnit::day;
  });
}

}  // namespace engine
