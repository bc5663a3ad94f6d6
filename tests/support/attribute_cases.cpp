/*
 * Runs tables of attribute cases against an object through tryGet() and trySet(), so that refusals
 * come back as results to compare. Failures are reported with the attribute's id, and the
 * remaining cases still run.
 */
#include "support/attribute_cases.h"

#include <gtest/gtest.h>

namespace support {
namespace {

// The part of an answer that compares with the expected value.
Value partLike(const Value& expected, const Value& answer) {
  // An expected number without a text ignores the answer's text; with one, both must match.
  if (expected.isText) return answer.text;
  return Value(answer.number, expected.text.empty() ? u"" : answer.text);
}

}  // namespace

void expectAttributes(const AnyObject& object, std::initializer_list<AttributeCase> cases) {
  for (const AttributeCase& c : cases) {
    SCOPED_TRACE(testing::Message() << "attribute " << c.id << " := " << c.value);
    Value before;
    const int readResultBefore = object.tryGet(c.id, before);
    EXPECT_EQ(object.trySet(c.id, c.value), c.result);

    Value after;
    const int readResult = object.tryGet(c.id, after);
    // A refused set must leave no trace: the attribute reads as before, even if that was an error.
    if (!c.readsBack && c.result != Result::ok) {
      EXPECT_EQ(readResult, readResultBefore);
      // An attribute that can't be read passes, unless the case names a value to read back.
      EXPECT_EQ(after, before);
    } else if (c.readsBack || readResult != Result::unknownAttribute) {
      const Value expected = c.readsBack.value_or(c.value);
      EXPECT_EQ(readResult, Result::ok);
      EXPECT_EQ(partLike(expected, after), expected);
    }
  }
}

void expectReadings(const AnyObject& object, std::initializer_list<ReadingCase> cases) {
  for (const ReadingCase& c : cases) {
    Value answer;
    EXPECT_EQ(object.tryGet(c.id, answer), c.result) << "attribute " << c.id;
    if (c.result != Result::ok) continue;
    EXPECT_EQ(partLike(c.value, answer), c.value) << "attribute " << c.id;
  }
}

}  // namespace support
