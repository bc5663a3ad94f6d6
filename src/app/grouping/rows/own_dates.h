#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <variant>

#include "app/engine_names.h"

namespace app {

// What a parent in the outline has for itself in the fields that tell the dates of its children. It
// is kept beside the record, and has no place in files. The fields belong together: the parent's
// own values are all covered, or none is.
class OwnDates {
 public:
  using Value = std::variant<Text, uint32_t>;  // a text, or a date

  // Writes values of the children. What the fields had are the parent's own, unless they came from
  // here.
  template <class Write>
  void cover(GfDCUser& node, std::span<const int> fields, const Write& write) {
    keepOwn(node, fields);
    write();
    for (const int field : fields) kept_[field].shown = valueOf(node, field);
  }
  // The record gets back what was covered. False when nothing changes.
  bool uncover(GfDCUser& node);
  Value ownValue(const GfDCUser& node, int field) const;

  // For new values of the parent, which come from people and programs that know the shown ones:
  // whether they are all shown, ...
  bool areCoveredIn(const GfDCUser& values) const;
  // ... to have the parent's own wherever they are, and to take that back if all are its own.
  void reveal(GfDCUser& values) const;
  void coverUnlessChanged(GfDCUser& values) const;

 private:
  struct Kept {
    Value own;
    Value shown;
  };
  static Value valueOf(const GfDCUser& node, int field);
  static void write(GfDCUser& node, int field, const Value& value);
  bool hasAll(const GfDCUser& node, Value Kept::*which) const;
  void keepOwn(const GfDCUser& node, std::span<const int> fields);

  std::map<int, Kept> kept_;  // by field
};

}  // namespace app
