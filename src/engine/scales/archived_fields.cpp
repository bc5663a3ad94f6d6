#include "engine/scales/archived_fields.h"

#include "calendar/times.h"

namespace engine {

void textField(Fields fields, KlString& text) {
  Ref<KlString> stored = fields.loading() ? nullptr : make<KlString>(text);
  fields.ref(stored);
  if (fields.loading() && stored) fields.archive().whenLoaded([&text, stored] { text = *stored; });
}

void timeUnitField(Fields fields, TimeUnit& unit) {
  Ref<calendar::GsTimeUnit> stored = fields.loading() ? nullptr : make<calendar::GsTimeUnit>(unit);
  fields.ref(stored);
  if (fields.loading() && stored) {
    fields.archive().whenLoaded([&unit, stored] { unit = stored->getUnit(); });
  }
}

}  // namespace engine
