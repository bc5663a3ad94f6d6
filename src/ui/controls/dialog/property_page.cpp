#include "ui/controls/dialog/property_page.h"

#include <algorithm>

namespace ui {

bool KlBABasePPGDialog::isModified() const {
  return std::ranges::any_of(staged_, [](const AnyStaged& one) { return one.changed(); });
}

void KlBABasePPGDialog::apply() {
  for (const AnyStaged& one : staged_) one.write();
}

}  // namespace ui
