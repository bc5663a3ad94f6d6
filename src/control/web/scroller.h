#pragma once

#include <cstdint>
#include <functional>

#include "app/views/scrolling.h"
#include "control/base/control.h"
#include "gantt/enums/control.h"

namespace gantt::detail {

// Scrolls one pane for a visitor. The application may refuse it, and hears where he has got to.
// What he and the application know as a position counts from the left of the picture.
class Scroller {
 public:
  Scroller(ActXBaseControl& control, RyBarChartComponent pane, ScrollAxis axis)
      : control_(control), pane_(pane), axis_(axis) {}

  void toPosition(int position) const;
  void byLines(int64_t lines) const;  // these two down or to the right
  void byPages(int64_t pages) const;

 private:
  void scroll(YcScrollAction action, const std::function<int64_t(ScrollRange)>& target) const;

  ActXBaseControl& control_;
  RyBarChartComponent pane_;
  ScrollAxis axis_;
};

}  // namespace gantt::detail
