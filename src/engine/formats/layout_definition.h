#pragma once

#include <string>
#include <string_view>

#include "engine/formats/partition.h"

// The text that describes the fields of a format:
//
//   before[above[frame]below]after          any of the five may be empty
//
// Each part is a row of fields: a sigil ($ text, @ symbol, % filler, > gauge, & legend) and a name
// that no other field has. Between them stand "/" (side by side) or "-" (one below the other),
// doubled where a line is drawn. In the frame parentheses make groups, each of which runs across
// the direction of the one around it: "[[($00//$01)--$02]]".
namespace engine {

constexpr int deepestGroup = 100;

// With the brackets that a short form leaves out.
std::u16string normalizeLayoutDef(std::u16string_view definition);

struct LayoutTree {
  int result = Result::ok;   // or unbalancedParentheses, badLayoutDefinition
  Ref<YcFmtContainer> root;  // null after a failure
};
// Of a normalized definition, in linear time.
LayoutTree buildLayoutTree(std::u16string_view definition, bool allowsLegendFields);

// Edited definitions. A name that no field has changes nothing.
bool isFieldName(std::u16string_view name);
std::u16string withSeparationLines(std::u16string_view definition, bool on);
std::u16string withFieldSigil(std::u16string_view definition, std::u16string_view name,
                              FieldKind kind);
std::u16string withoutColumn(std::u16string_view definition, std::u16string_view name);
// Behind another field; without one at the front.
std::u16string withColumn(std::u16string_view definition, std::u16string_view name, FieldKind kind,
                          const YcFmtLeaf* behind);

}  // namespace engine
