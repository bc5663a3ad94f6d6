#pragma once

#include <cstdint>
#include <vector>

#include "platform/ui/window.h"
#include "support/client.h"
#include "vocabulary/view.h"

namespace support {

// A view in a window of its own. Like an application, it paints only what was made invalid.
class Pane {
 public:
  Pane(const Object<ViewAttr>& view, int width, int height);

  platform::Rect update();  // answers what was invalid
  void repaint(const platform::Rect& part);
  std::vector<uint32_t> pixels() const;
  // What it has to show is what painting all of it anew gives.
  bool hasNoTraces();

  platform::Window window;
  const Object<ViewAttr> view;
};

}  // namespace support
