#pragma once

#include <array>
#include <optional>
#include <vector>

#include "app/data/field_reference.h"
#include "app/engine_names.h"

namespace app {

class GroupEntry;
class RyLogicNode;
class RyMultiProject;
class RyNode;

// Whether bars or rows can look different, or hide, after a change of structure data.
bool isStructureDataLookedAt(const RyMultiProject& project);

// Where a node lies in the outline, or is going to.
struct OutlinePlace {
  RyLogicNode* parent = nullptr;  // none at the top
  std::vector<int> numbers = {};  // its own among its siblings, behind those of its parents
};

// The fields in which a record tells its place in the outline: the structure code, the ID of the
// parent, the level, and whether it has children. The project's structure type says which of them
// decides the place when somebody else writes it; the others follow.
class PlaceFields {
 public:
  explicit PlaceFields(RyMultiProject& project) : project_(project) {}

  int deciding() const;                     // kNoField for none
  Text read(const GfDCUser& record) const;  // the deciding one
  Text read(const GfDCUser& record, PseudoField role) const;
  // Whether the ID of this parent, or none at the top, decides its place.
  bool isBelow(const GfDCUser& record, const RyLogicNode* parent) const;
  // Why this text, typed into a field, is no place in the outline. Nothing for another field.
  std::optional<Text> explainTyped(const RyNode& record, int field, TextView text) const;
  void write(GfDCUser& record, const OutlinePlace& place) const;
  void copy(const GfDCUser& source, GfDCUser& target) const;

  // What the outline tells its own records, beside the structure codes: see OutlineCodes.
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
  Value nameOf(const RyLogicNode* parent) const;
  Value levelAt(int depth) const;
  std::array<Value, 2> valuesFor(const GroupEntry& entry) const;
  bool write(const GroupEntry& entry, const Value& value) const;
  int entryOf(PseudoField role) const;

  RyMultiProject& project_;
};

}  // namespace app
