/*
 * Stores a text as a string object of its own and copies it back after loading.
 */
#include "engine/scales/archived_fields.h"

namespace engine {

void textField(Fields fields, KlString& text) {
  Ref<KlString> stored = fields.loading() ? nullptr : make<KlString>(text);
  fields.ref(stored);
  // The text is held by reference and must still exist by then.
  if (fields.loading() && stored) fields.archive().whenLoaded([&text, stored] { text = *stored; });
}

}  // namespace engine
