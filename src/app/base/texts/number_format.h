#pragma once

#include <optional>

#include "app/base/texts/text.h"

namespace app {

// With the usual digits and signs in place of the full-width ones of Japanese and Chinese
// keyboards.
Text withNarrowSigns(TextView typed);

// How numbers are shown, such as "I.III,DD" or "$ I.DD": whole digits, perhaps in groups of three,
// and decimals. What a user types is read in the same way:
//
//   format     reads as 1000         reads as 1.5    refuses
//   I.III,DD   1000  1.000  1.000,0  1,5             1.5  10.00
//   I.DD       1000  1000.0          1.5  1,5        1,000
class NumberFormat {
 public:
  explicit NumberFormat(TextView format);

  char16_t decimalSign() const { return decimalSign_; }

  // The number without groups, and without the texts around it; nothing for what is none. It may
  // have a point or a comma, and a percent sign behind it.
  std::optional<Text> read(TextView typed) const;
  // A number with a point, as it is typed in this format.
  Text withOwnSign(Text number) const;
  Text example() const;  // 1.234,5

 private:
  std::optional<Text> readDigits(TextView whole) const;

  Text before_, behind_;
  char16_t groupSign_ = 0;  // 0 for none
  char16_t decimalSign_ = u'.';
};

}  // namespace app
