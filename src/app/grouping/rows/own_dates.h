#pragma once

#include <cstdint>
#include <map>
#include <variant>

#include "app/engine_names.h"

namespace app {

// What a parent in the outline has for itself in the fields that tell the dates of its children. It
// is kept beside the record, and has no place in files.
class OwnDates {
 public:
  // Writes a value of the children. What the field had is the parent's own, unless it came from
  // here.
  template <class Write>
  void cover(GfDCUser& node, int field, const Write& write) {
    Kept& kept = kept_[field];
    const Value present = valueOf(node, field);
    if (present != kept.shown) kept.own = present;
    write();
    kept.shown = valueOf(node, field);
  }
  // In seconds; 0 for none.
  uint32_t dateIn(const GfDCUser& node, int field) const;
  // The record gets back what was covered. False when nothing changes.
  bool uncover(GfDCUser& node);

 private:
  using Value = std::variant<Text, uint32_t>;  // a text, or a date
  struct Kept {
    Value own;
    Value shown = uint32_t{0};  // which no field has
  };
  static Value valueOf(const GfDCUser& node, int field);

  std::map<int, Kept> kept_;  // by field
};

}  // namespace app
