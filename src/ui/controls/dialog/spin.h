#pragma once

#include <variant>

#include "platform/ui/controls/spin_edit.h"
#include "ui/names.h"

namespace app {
class KlBADDXErrorHandler;
}

namespace ui {

// How a stored whole number is shown, and which ones are allowed.
struct KlBASpinControlInfo {
  Text format = u"%d";  // of printf, for one whole or real number; what follows is the unit
  int factor = 1;       // the shown number is the stored one divided by this
  int step = 1;         // what is typed or stepped to is a multiple of this
  int minimum = 0;
  int maximum = 0;
  char16_t decimalSign = u'.';
};

Text formatSpinValue(const KlBASpinControlInfo& info, int value);  // empty for a wrong format
// The value of a typed number, with or without its unit; or else why it is refused. Millimetres
// and centimetres can stand for each other.
std::variant<int, Text> readSpinValue(const KlBASpinControlInfo& info, TextView typed,
                                      const app::KlBADDXErrorHandler& reporter);
std::optional<int> spinValueOf(const KlBASpinControlInfo& info, TextView typed);  // likewise
// So many steps further; nothing beyond the limits. From outside of them a step leads to the
// nearer.
std::optional<int> stepSpinValue(const KlBASpinControlInfo& info, int value, int steps);

class KlBASpinControl : public SpinEdit {
 public:
  // The limits may depend on other values.
  KlBASpinControl(Value<int> value, std::function<KlBASpinControlInfo()> info);
};

Layout spin(Value<int> value, std::function<KlBASpinControlInfo()> info);
inline Layout spin(Value<int> value, const KlBASpinControlInfo& info) {
  return spin(std::move(value), [info] { return info; });
}

}  // namespace ui
