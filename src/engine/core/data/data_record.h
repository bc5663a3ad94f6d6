#pragma once

#include <cstdint>

#include "engine/core/data/data_container.h"
#include "foundation/collections/one_or_many.h"

namespace engine {

// Where a value stands among the containers of an object. Callers give both in one number:
// container × 10000 + entry. A negative number names no field.
struct DataField {
  static constexpr int32_t entriesPerContainer = 10000;

  constexpr explicit DataField(int32_t number)
      : container(number < 0 ? 0 : number / entriesPerContainer),
        entry(number < 0 ? number : number % entriesPerContainer) {}

  constexpr int32_t number() const { return container * entriesPerContainer + entry; }

  int container;
  int entry;
};

// The data containers of a node, link, box or grid, counted from 0. Places may be empty.
class DataRecord {
 public:
  static constexpr int mostContainers = 10000;

  int size() const { return static_cast<int>(containers_.size()); }
  YcDataContainer* at(int index) const {  // null where there is none
    return index >= 0 && index < size() ? containers_[index].get() : nullptr;
  }
  YcDataContainer* containerOf(DataField field) const { return at(field.container); }
  int indexOf(const YcDataContainer* container) const;  // −1 when absent

  // Makes the places up to this one. An index outside 0 to `mostContainers` changes nothing.
  void set(int index, YcDataContainer* container);
  void clear() { containers_.clear(); }

  // One reference in an archive: none, the container, or an array of them.
  void fields(Fields& fields);

 private:
  OneOrMany<Ref<YcDataContainer>> containers_;
};

// An object whose data callers can read and write by field number.
class DataCarrier {
 public:
  virtual DataRecord& dataRecord() = 0;

 protected:
  ~DataCarrier() = default;
};

}  // namespace engine
