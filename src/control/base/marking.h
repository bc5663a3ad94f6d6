#pragma once

#include "app/views/bar_view.h"
#include "control/base/control.h"

namespace gantt::detail {

// What a program marks is marked for all who look, also if the last of them had marked it already.
// Every public way to mark something, or to take its mark away, goes through here. `object` is as
// RyBarView::Leads has it.
void markForAll(ActXBaseControl& control, RyBarView::MarkedObject object, const auto& mark) {
  mark();
  control.view().leads().marked.insert(std::move(object));
}

}  // namespace gantt::detail
