#pragma once

#include <optional>

#include "app/base/texts/text.h"

// Amounts as people and spreadsheets write them: "1.200,50", "1,200.50", "1'200.50" and "1 200,50"
// are the same one.
namespace app {

// Without groups, such as "1200,50 EUR" for "1.200,50 EUR"; nothing for a text that doesn't begin
// with a number, or that has marks of no amount, such as "1.2.3". "1.200" may be 1.2 or 1200: it is
// the latter where other amounts have shown that a comma stands before their decimals.
std::optional<Text> withoutGroups(TextView amount, char16_t decimalMark = 0);

// Whether three digits follow its first mark, as in "1.200". Cheap, for what is asked often.
bool mayHaveGroups(TextView text);

// The number that a text begins with, such as "2,5 days".
std::optional<double> leadingAmount(TextView text, char16_t decimalMark = 0);

// The point or the comma before the decimals in a column of amounts. Some tell it, such as "950,50"
// and "1.200.300"; that of "1.200" may divide groups. The usual mark counts where none tells it, or
// where they disagree: with 0, the only mark of an amount then stands before decimals.
class DecimalMark {
 public:
  void look(TextView amount);
  void include(const DecimalMark& other);

  char16_t told() const { return isDisputed_ ? u'\0' : told_; }
  // Whether some amounts could mean something else without the others, or beside new ones.
  bool givesMeaning(char16_t usual) const;
  // With which a new amount leaves the others their meaning; 0 for any.
  char16_t ofNewAmounts(char16_t usual) const;

 private:
  char16_t told_ = 0;
  bool isDisputed_ = false;
  Text doubtful_;  // their marks
};

}  // namespace app
