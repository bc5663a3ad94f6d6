#pragma once

#include <cstdint>
#include <map>
#include <utility>
#include <variant>
#include <vector>

#include "app/engine_names.h"

namespace app {

// What a parent in the outline has for itself in the fields that tell the dates of its children. It
// is kept beside the record, and has no place in files. The fields belong together: the parent's
// own values are all covered, or none is.
class OwnDates {
 public:
  using Value = std::variant<Text, uint32_t>;         // a text, or a date
  using Values = std::vector<std::pair<int, Value>>;  // by field

  static void write(GfDCUser& node, const Values& values);
  // Writes values of the children. What the fields had are the parent's own, unless they came from
  // here.
  void cover(GfDCUser& node, const Values& values);
  // The record gets back what was covered. False when nothing changes.
  bool uncover(GfDCUser& node);
  Value ownValue(const GfDCUser& node, int field) const;

  // For new values of the parent, which come from people and programs that know the shown ones:
  // whether they are all shown, ...
  bool areCoveredIn(const GfDCUser& values) const;
  // ... to have the parent's own wherever they are, and to take that back if all are its own.
  void reveal(GfDCUser& values) const;
  void coverUnlessChanged(GfDCUser& values) const;

  // A whole record for a parent that may have no children soon: then these are its own dates.
  void noteGiven(const GfDCUser& values);
  void forgetGiven() { given_.clear(); }
  // It has none, or none with dates. False when nothing changes.
  bool showOwn(GfDCUser& node);

 private:
  struct Kept {
    Value own;
    Value shown;
  };
  static Value valueOf(const GfDCUser& node, int field);
  static void write(GfDCUser& node, int field, const Value& value);
  bool hasAll(const GfDCUser& node, Value Kept::*which) const;

  std::map<int, Kept> kept_;  // by field
  Values given_;
};

}  // namespace app
