#pragma once

#include "app/base/texts/text.h"

namespace app {

// What a subcondition compares its two sides as.
enum class FilterType {
  none = 0,
  integer = 1,
  fixedPoint = 2,
  real = 3,
  string = 4,
  date = 5,
  filter = 6,  // a reference to another filter, which nothing passes
};

enum class Comparison {
  none,
  equal,  // strings are matched against a pattern with "*" and "?"
  notEqual,
  less,
  lessOrEqual,
  greater,
  greaterOrEqual,
  beginsWith,
  notBeginsWith,
  contains,
  notContains,
  in,
  notIn,
};

// A comparison of values of one type.
struct CompOp {
  FilterType type = FilterType::none;
  Comparison comparison = Comparison::none;

  // By the number that callers know it by; an unknown one gives no operator.
  static CompOp fromCode(int code);
  // By its text in a condition. Some texts stand for "equal" in types that lack their meaning.
  static CompOp fromText(TextView text, FilterType type);

  int code() const;  // 0: no operator
  bool takesList() const { return comparison == Comparison::in || comparison == Comparison::notIn; }

  // Each is empty without a comparison.
  TextView text() const;    // in a condition: "-"
  TextView symbol() const;  // in a description: "<="
  TextView words() const;   // in a dialog: "less or equal"

  bool operator==(const CompOp&) const = default;
};

// What joins a subcondition to the next one. `all` binds tighter than `any`.
enum class ConnOp { end = 0, all = 1, any = 2 };

// The operator that a text begins with; empty when there is none.
TextView getOperatorText(TextView text);

}  // namespace app
