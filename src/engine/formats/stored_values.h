#pragma once

#include <cstdint>
#include <utility>

#include "engine/core/data/data_record.h"
#include "engine/formats/partition.h"
#include "foundation/core/fields.h"
#include "foundation/core/text.h"

// For what formats keep in another form than their files do.
namespace engine {

// Measures in 32 bits; those of a file are bounded.
template <class... Lengths>
void storedLengths(Fields fields, Lengths&... lengths) {
  (fields.i32(lengths), ...);
  if (fields.loading()) ((lengths = boundedLength(lengths)), ...);
}

// An object that exists only for the file. `pack` makes it, and `unpack` gets the loaded one when
// all is read, unless it is null.
template <class T, class Pack, class Unpack>
void storedObject(Fields fields, Pack pack, Unpack unpack) {
  Ref<T> object;
  if (!fields.loading()) object = pack();
  fields.ref(object);
  if (fields.loading() && object) {
    fields.archive().whenLoaded([object, unpack = std::move(unpack)] { unpack(*object); });
  }
}

inline void storedText(Fields fields, KlString& text) {
  storedObject<KlString>(
      fields, [&] { return make<KlString>(text); },
      [&text](const KlString& loaded) { text = loaded; });
}

// The two halves of a data field's number, which files keep apart.
struct StoredDataField {
  explicit StoredDataField(int32_t number) : field(number) {}
  int32_t number() const {
    return field.entry < 0
               ? field.entry
               : std::max(field.container, 0) * DataField::entriesPerContainer + field.entry;
  }

  DataField field;
};

// An object that readers have no use for: null is written in its place.
inline void unusedObject(Fields fields) {
  Ref<KlObject> object;
  fields.ref(object);
}

}  // namespace engine
