#pragma once

#include "control/filters/filter_binding.h"

// The ways into the filter dialog. Without an input source neither does anything.
namespace gantt::detail {

// True when the user has changed the filter; the chart has yet to follow.
bool editInFilterDialog(const ElementBinding& filter);

// For its values "<input>" that have no answer yet; as long as one has none, nothing passes. After
// a cancel it does nothing. The chart is painted while a dialog is open, so this comes before
// records are tested or after it, never amid it.
void askForFilterInput(const ElementBinding& filter);

}  // namespace gantt::detail
