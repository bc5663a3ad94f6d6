/*
 * Derives from a column's trait bits which others they bring along, whether its cells can be
 * current and which buttons they show. The last two take the bits as they are, so traits should
 * pass through `completed` first: `arrowButton` alone yields no button.
 */
#include "ui/controls/grid/column_traits.h"

#include <utility>

namespace ui {

Traits completed(Traits traits) {
  using enum Traits;
  if (hasAny(traits, takesEntryText | ownerDrawnEntries)) traits = traits | dropDown;
  if (hasAny(traits, arrowButton)) traits = traits | ellipsisButton;
  if (hasAny(traits, limitedChecks)) traits = traits | checkBox;
  return traits;
}

bool isFocusable(Traits traits) {
  using enum Traits;
  // A read-only cell can still be current when it has something to press or to check.
  return !hasAny(traits, readOnly) || hasAny(traits, focusable | checkBox | ellipsisButton | spin |
                                                         dropDown | secondButton | iconButton);
}

std::vector<CellButton> buttonsOf(Traits traits) {
  const std::pair<Traits, CellButton> all[] = {
      {Traits::iconButton, CellButton::icon},
      {Traits::dropDown, CellButton::dropDown},
      {Traits::secondButton, CellButton::second},
      {Traits::spin, CellButton::spin},
      {Traits::ellipsisButton,
       hasAny(traits, Traits::arrowButton) ? CellButton::arrow : CellButton::ellipsis}};
  std::vector<CellButton> buttons;
  for (const auto& [trait, button] : all) {
    if (hasAny(traits, trait)) buttons.push_back(button);
  }
  return buttons;
}

}  // namespace ui
