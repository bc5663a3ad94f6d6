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
  bool areWritten(const GroupEntry& entry) const;
  bool write(const GroupEntry& entry) const;  // true when a value has changed

  // Each change of the place waits as an event, if somebody listens.
  bool isAnyoneListening() const;
  void report(const RyLogicNode& node) const;

 private:
  struct Value {
    int field;
    Text text;
  };
  std::array<Value, 2> valuesFor(const GroupEntry& entry) const;
  int entryOf(PseudoField role) const;

  RyMultiProject& project_;
};

}  // namespace app
