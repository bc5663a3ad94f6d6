#pragma once

#include <array>
#include <vector>

#include "app/data/field_reference.h"
#include "app/data/structure_code.h"
#include "app/engine_names.h"

namespace app {

class RyLogicNode;
class RyMultiProject;

// Whether an element of the configuration, such as a column or a filter, reads structure data.
bool isStructureDataShown(const RyMultiProject& project);

// One walk that writes the structure data of nodes from their places in the hierarchy: the code or
// the parent's ID, and the level. Each change waits as an event.
class StructureNumbering {
 public:
  // Of all nodes, or of those below `start`, whose own code stays.
  StructureNumbering(RyMultiProject& project, RyLogicNode* start, int childrenBefore = 0);

  // For each of them in display order; the top level is 1. True when a value has changed.
  bool computeStructureCode(RyLogicNode& node, int level);
  // The same walk without writing: whether that would leave the node as it is.
  bool hasStructureCode(const RyLogicNode& node, int level);
  // Outside of the walk: gives a node this code.
  void writeStructureCode(RyLogicNode& node, Text code);

 private:
  struct Value {
    int field = kNoField;
    Text text;
  };

  const RyLogicNode* parentOf(const RyLogicNode& node) const;
  int entryOf(PseudoField role) const;
  std::array<Value, 2> valuesFor(const RyLogicNode& node, int level);
  Text parentIDOf(const RyLogicNode& node) const;
  Value nextCode(int level);
  static bool isWritten(const RyLogicNode& node, const Value& value);
  bool write(RyLogicNode& node, const Value& value);
  bool writeSummaryFlag(RyLogicNode& node);

  RyMultiProject& project_;
  StructurePattern pattern_;
  Text prefix_;
  int startLevel_ = 0;
  std::vector<int> numbers_;  // of the last node and its ancestors below the start
};

}  // namespace app
