#pragma once

#include <array>

#include "app/data/field_reference.h"
#include "app/engine_names.h"

namespace app {

class GroupEntry;
class RyLogicNode;
class RyMultiProject;

// Whether bars or rows can look different, or hide, after a change of structure data.
bool isStructureDataLookedAt(const RyMultiProject& project);

// What a record tells of its place in the outline beside the structure code: the ID of the parent,
// or its level, or whether it has children. All are written from there.
class PlaceFields {
 public:
  explicit PlaceFields(RyMultiProject& project) : project_(project) {}

  bool areAny() const;
  // The name of a parent that isn't there yet is left to a task at the top.
  bool areWritten(const GroupEntry& entry) const;
  bool write(const GroupEntry& entry) const;  // true when a value has changed
  // The ID of the parent alone, or none at the top.
  bool writeParent(const GroupEntry& entry) const;

  // Each change of the place waits as an event, if somebody listens.
  bool isAnyoneListening() const;
  void report(const RyLogicNode& node) const;

 private:
  struct Value {
    int field;
    Text text;
  };
  Value parentOf(const GroupEntry& entry) const;
  std::array<Value, 2> valuesFor(const GroupEntry& entry) const;
  bool write(const GroupEntry& entry, const Value& value) const;
  int entryOf(PseudoField role) const;

  RyMultiProject& project_;
};

}  // namespace app
