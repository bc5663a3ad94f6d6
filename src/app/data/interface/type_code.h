#pragma once

#include "app/data/interface/definition.h"

// How a definition says the type of a field: "A20" is a text, "F8.2" a number with two decimals.
namespace app {

enum class Grammar { generated, numbered };

// Sets the type, the length, and the decimals or the format. What is no code is a date format.
void parseTypeCode(GqDefinitionField& field, TextView code, Grammar grammar);

// In the generated grammar. A type for which that has no code is written as a text.
Text typeCodeOf(const GqDefinitionField& field);

// Up to 19 of "1", "0" and blanks, of which five count. Any other text changes nothing.
void setFlagsText(GqDefinitionField& field, TextView text);
Text getFlagsText(const GqDefinitionField& field);
// Where a definition may have either of two things, this tells them apart.
constexpr bool looksLikeFlags(TextView text) {
  return text.starts_with(u'0') || text.starts_with(u'1');
}

}  // namespace app
