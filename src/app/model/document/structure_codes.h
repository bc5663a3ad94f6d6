#pragma once

#include "app/engine_names.h"

namespace app {

class RyLogicNode;
class RyMultiProject;

// Keeps the fields that tell a node's place in the hierarchy in step with the outline.
class StructureCodes {
 public:
  explicit StructureCodes(RyMultiProject& project) : project_(project) {}

  // Of the nodes below `start`; without it, of all. `mark` flags the records that change. False
  // when there is no outline.
  bool recalculateWBSCode(RyLogicNode* start = nullptr, bool mark = true);

 private:
  RyMultiProject& project_;
};

}  // namespace app
