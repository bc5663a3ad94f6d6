#pragma once

#include <vector>

#include "app/base/texts/text.h"

// Codes such as "1.2.3". The parameter "StructureCodeDelimiters" says how they look: one character
// stands between plain numbers, and more are a pattern such as "A.1.00".
namespace app {

class StructurePattern {
 public:
  explicit StructurePattern(TextView delimiters);

  // Appends the part of the node with this number, from 1, on this level, from 0. A level of
  // letters that runs out grows wider: behind "Z" comes "BA".
  void appendPart(Text& code, int level, int number) const;
  // Of all parts but the last.
  std::vector<std::size_t> endsOfParts(TextView code) const;
  // Whether each part has the digits or letters of its level.
  bool isFollowedBy(TextView code) const;

 private:
  struct Level {
    char16_t firstDigit;  // '0', 'A' or 'a'
    int width;
    char16_t separator;  // behind it; 0 for none
  };

  Level levelAt(std::size_t index) const;

  std::vector<Level> levels_;
  Level further_;  // what the levels beyond the pattern are like
};

// Without the parts at its end that are only zeros, or empty: "1.2.0" and "1.2." are "1.2".
Text trimStructureCode(TextView delimiters, TextView code);

// The codes that its parent may have, the nearest first.
std::vector<TextView> parentCodesOf(TextView delimiters, TextView code);

// Whether it tells its place among its siblings.
bool isNumericStructureCode(TextView delimiters, TextView code);

// The character between the parts; 0 for a pattern without one.
char16_t structureCodeDelimiter(TextView delimiters);

}  // namespace app
