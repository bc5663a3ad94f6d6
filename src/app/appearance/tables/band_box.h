#pragma once

#include "app/chart_types.h"
#include "app/engine_names.h"
#include "wrapper/boxes.h"

namespace app {

class RyLogicNode;

// The row of a node in one of the two tables. The node owns it.
class RyBandBox : public GfBandBox {
 public:
  RyBandBox(GfChart& chart, RyTablePosition side) : GfBandBox(chart), side_(side) {}

  RyTablePosition getTablePosition() const { return side_; }
  RyLogicNode* getOwnerNode() const { return owner_; }
  void setOwnerNode(RyLogicNode* node) { owner_ = node; }

 private:
  RyTablePosition side_;
  RyLogicNode* owner_ = nullptr;
};

}  // namespace app
