#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "foundation/core/object.h"
#include "foundation/core/text.h"

namespace foundation {

// Writes numbers by a format such as "I,III.DD": "I" is the whole part, "D" a decimal. A character
// between two "I" groups the digits, as many at a time as "I" follow it; one before the first "D"
// is the decimal sign. What follows the number stands for itself.
class KlDoubleFormat : public KlObject {
  KL_CLASS(1032)

 public:
  explicit KlDoubleFormat(std::u16string_view text = {}) { setFormat(text); }

  void setFormat(std::u16string_view text);
  const KlString& getFormat() const { return formatText_; }

  // At most 15 decimals. Without decimals in the format the number is cut, not rounded.
  KlString formatDouble(double value) const;
  // The same without blanks in front.
  KlString doubleToString(double value) const;
  // Reads a number with a decimal point, whatever the format; 0 without one.
  static double stringToDouble(std::u16string_view text) { return KlString(text).toDouble(); }

 private:
  enum class Kind { whole, decimals, literal };
  struct Part {
    Kind kind;
    std::size_t length = 1;     // number of decimals
    std::size_t groupSize = 0;  // of the whole part; 0: its separator is not used
    char16_t separator = 0;     // between groups, or the decimal sign; 0: none
    std::u16string literal = {};
  };
  static std::vector<Part> parse(std::u16string_view text);

  KlString formatText_;
  std::vector<Part> parts_;
};

}  // namespace foundation
