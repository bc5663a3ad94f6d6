#pragma once

#include <optional>

#include "app/interaction/base/mouse_input.h"
#include "gantt/web.h"
#include "vocabulary/scrolling.h"

namespace gantt::detail {

// The posted fields of one control, checked.
struct Request {
  enum class Command {
    none,
    refresh,
    click,
    rightClick,
    doubleClick,
    press,
    release,
    cancel,
    scroll,
    key,
    tooltip,
  };
  struct Scroll {
    app::RyBarChartComponent pane{};
    app::ScrollAxis axis{};
    std::optional<int> position = {};  // or else
    int lines = 0;
  };

  Command command = Command::none;
  app::Point at = {};
  app::KeyState keys = {};
  int key = 0;
  Scroll scroll = {};
  std::optional<app::Text> value = {};
};

// Throws YcOutOfRangeException for all that is malformed.
Request readRequest(const YcRequest& fields, const std::string& controlId);

}  // namespace gantt::detail
