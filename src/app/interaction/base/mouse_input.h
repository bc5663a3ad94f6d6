#pragma once

#include "app/chart_types.h"
#include "app/engine_names.h"
#include "wrapper/core/object.h"

namespace app {

class RyBarGroup;
class RyBarView;
class RyLogicNode;

struct KeyState {
  bool shift = false;
  bool control = false;
  bool any() const { return shift || control; }
};

// What lies at a pixel. Its pointers hold until the next event or change.
struct Hit {
  RyBarChartComponent component = RyBarChartComponent::None;
  GfView* view = nullptr;  // of that component's pane; it counts the pixels of the whole picture
  ObjectType type = ObjectType::none;
  GfObject* object = nullptr;

  // Of a bar or a table row. For a group both are there: `node` is the one that heads it.
  RyLogicNode* node = nullptr;
  RyBarGroup* group = nullptr;

  // Of a table row, a caption or a box: the field of its format, and the symbol in that.
  Text field = {};
  GfObject* symbol = nullptr;
};
Hit identifyObjects(RyBarView& view, Point pixel);

struct MouseInput {
  Point at;  // a pixel of the picture, or one beyond it
  KeyState keys;
  Hit hit;
};

}  // namespace app
