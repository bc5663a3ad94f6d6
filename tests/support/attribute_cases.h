#pragma once

#include <initializer_list>
#include <optional>

#include "support/client.h"

namespace support {

// The results that tables of attributes name most.
constexpr int ok = Result::ok, refused = Result::outOfRange, unknown = Result::unknownAttribute;

// One set of an attribute, and the get after it. These tables spell the ids as numbers, with their
// names beside them: nothing else would catch a name that has the wrong one.
struct AttributeCase {
  int32_t id;
  Value value;
  int result = Result::ok;
  // Unless it is given: the value when the set succeeds, else what was there before. An attribute
  // that cannot be read is not.
  std::optional<Value> readsBack = {};
};

// Runs the cases one after the other, on the same object.
void expectAttributes(const AnyObject& object, std::initializer_list<AttributeCase> cases);

// What attributes read as, or the result of reading them.
struct ReadingCase {
  int32_t id;
  Value value;
  int result = Result::ok;
};
void expectReadings(const AnyObject& object, std::initializer_list<ReadingCase> cases);

}  // namespace support
