#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <variant>

#include "app/engine_names.h"

namespace app {

// What a parent in the outline has for itself in the fields that tell the dates of its children. It
// is kept beside the record, and has no place in files.
class OwnDates {
 public:
  // Fields that belong together: the parent's own values are all covered, or none is.
  using Fields = std::span<const int>;

  // Writes values of the children. What the fields had are the parent's own, unless they came from
  // here.
  template <class Write>
  void cover(GfDCUser& node, Fields fields, const Write& write) {
    keepOwn(node, fields);
    write();
    for (const int field : fields) kept_[field].shown = valueOf(node, field);
  }
  // In seconds; 0 for none.
  uint32_t dateIn(const GfDCUser& node, Fields fields, int field) const;
  // The record gets back what was covered. False when nothing changes.
  bool uncover(GfDCUser& node);

 private:
  using Value = std::variant<Text, uint32_t>;  // a text, or a date
  struct Kept {
    Value own;
    Value shown;
  };
  static Value valueOf(const GfDCUser& node, int field);
  bool isOverwritten(const GfDCUser& node, Fields fields) const;
  void keepOwn(const GfDCUser& node, Fields fields);

  std::map<int, Kept> kept_;  // by field
};

}  // namespace app
