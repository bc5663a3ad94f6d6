#pragma once

#include <optional>

#include "app/interaction/base/mouse_input.h"
#include "app/interaction/editing/shown_field.h"

// Clicks on the fields of table rows and of the labels of bars.
namespace app {

class RyMouseHandler;

struct ClickedField {
  ShownField field;
  bool wasMarked;
};
// To be asked before the click marks its node: that takes the mark from the field.
std::optional<ClickedField> findClickedField(RyBarChart& chart, const Hit& hit, Point pixel);

// The first click marks a field, and the second opens the editor on it. A multi-state field steps
// at once.
void beginFieldEditingOnClick(RyMouseHandler& mouse, const ClickedField& clicked, Point pixel);

}  // namespace app
