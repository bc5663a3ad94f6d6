#pragma once

#include <optional>
#include <stdexcept>

#include "app/data/interface/definition.h"

// Definitions as texts. Two grammars are read: the generated one, of separated values below a "CSV"
// header, and an older one of numbered lines. Only the first is written.
//
// A definition is faulty when a table has too many fields, when the id of a field is taken or out
// of range, or when a numbered line is malformed.
namespace app {

// Says what is wrong with a definition.
class DefinitionError : public std::runtime_error {
 public:
  explicit DefinitionError(TextView reason) : runtime_error(toUtf8(reason)) {}
  static DefinitionError inLine(TextView line);
};

// A whole text in the generated grammar. This and the other readers throw DefinitionError.
Definition readGeneratedDefinition(TextView text);
// With LF at the ends of its lines, unless another end is asked for.
Text writeDefinitionText(const Definition& definition, TextView lineEnd = u"\n");

bool isNumberedVersionLine(TextView line);
// From that line on.
Definition readNumberedDefinition(TextView text);

// In a file, a definition of either grammar stands at the top or below "[Definition]", and ends
// before the next line that begins with "[".
Definition readDefinitionOfFile(TextView contents);
// The contents with this definition in its place, or at their end; all else stays as it is.
Text withDefinition(TextView contents, const Definition& definition);

// The value of the first word whose mark stands somewhere in a text.
template <class Value>
struct TypeWord {
  TextView mark;
  Value value;
  TextView word = {};  // as it is written
};
template <class Value, std::size_t count>
std::optional<Value> findTypeWord(const TypeWord<Value> (&words)[count], TextView text) {
  for (const TypeWord<Value>& each : words) {
    if (text.find(each.mark) != text.npos) return each.value;
  }
  return std::nullopt;
}

inline constexpr TypeWord<StructureType> kStructureWords[] = {
    {u"LE", StructureType::level, u"LEVEL"},
    {u"PA", StructureType::parentChild, u"PARENT_CHILD"},
    {u"HI", StructureType::hierarchy, u"HIERARCHY"},
    {u"NO", StructureType::none, u"NO_STRUCTURE"},
};

}  // namespace app
