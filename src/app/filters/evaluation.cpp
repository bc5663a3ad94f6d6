/*
 * Decides whether an object passes a compiled condition. The free function `evaluate` sets up an
 * Evaluator for a single call, which walks the subconditions from left to right. `holds` reads the
 * left side as the type of the operator, and the `compare` overload for that type reads the right
 * side in the same way. A date comparison leaves the number of empty sides in `missing_`, which
 * goes out with the verdict. String views may lie in `left_` or `right_`, so they last until that
 * buffer is filled again.
 */
#include "app/filters/evaluation.h"

#include <algorithm>

#include "app/base/dates/date_time.h"
#include "app/base/texts/wildcard.h"
#include "app/filters/literals.h"
#include "foundation/core/characters.h"

namespace app {
namespace {

using OptionalTime = std::optional<std::chrono::local_seconds>;

// A date with this mask matches nothing.
constexpr TextView kUnmatchableMask = u"magicmask";

// An operator that isn't listed, such as `in` or `contains`, holds for nothing. Of two optional
// values, empty ones are equal, and an empty one is less than one with a value.
template <class Value>
bool compareOrdered(const Value& left, Comparison comparison, const Value& right) {
  switch (comparison) {
    case Comparison::equal:
      return left == right;
    case Comparison::notEqual:
      return left != right;
    case Comparison::less:
      return left < right;
    case Comparison::lessOrEqual:
      return left <= right;
    case Comparison::greater:
      return left > right;
    case Comparison::greaterOrEqual:
      return left >= right;
    default:
      return false;
  }
}

// Tests one object. Each side of a subcondition is read as the type of its operator.
class Evaluator {
 public:
  Evaluator(const FilterSubject& object, const EvaluationOptions& options)
      : object_(object), options_(options) {}

  // `all` binds tighter than `any`. In "a all b any c" with a false, b is skipped, its `any` sets
  // `passes` again, and c alone decides. With a and b true, the loop ends at b and c is never
  // read.
  Verdict evaluate(const RyFilterValueArr& condition) {
    bool passes = true;
    for (int i = 0; i < condition.getNoOfSubconditions(); ++i) {
      const Subcondition& one = condition.subconditions[i];
      if (passes) {
        // Without this, a number or string subcondition would report the empty dates of an earlier
        // one.
        missing_ = MissingDates::none;
        passes = condition.isSubConditionValid(i) && holds(one);
      }
      if (one.connection == ConnOp::all) continue;
      const bool isLast = i + 1 == condition.getNoOfSubconditions();
      // A failed group gets another chance only if `any` leads to a further subcondition. A
      // trailing `any` has none, so the failure must stand.
      if (passes || isLast || one.connection != ConnOp::any) break;
      passes = true;
    }
    return {passes, missing_};
  }

 private:
  // The operator's type decides how the field is read, not the field's own type.
  bool holds(const Subcondition& one) {
    switch (one.op.type) {
      case FilterType::integer:
        return holdsFor(integerOf(one.field), one);
      case FilterType::fixedPoint:
        return holdsFor(fixedPointOf(one.field), one);
      case FilterType::real:
        return holdsFor(object_.getDouble(one.field.code), one);
      case FilterType::string:
        return holdsFor(stringOf(one.field, left_), one);
      case FilterType::date:
        return holdsFor(timeOf(one.field), one);
      default:
        return false;
    }
  }

  // An operand that isn't single is a list, and its items are tested for equality, so for strings
  // each item may hold wildcards. `in` wants a hit, and the other operators want none. In an empty
  // list nothing is found: `in` fails and its opposite holds.
  template <class Value>
  bool holdsFor(const Value& left, const Subcondition& one) {
    if (const auto* single = std::get_if<SingleOperand>(&one.operand)) {
      return compare(left, one.op.comparison, *single);
    }
    const bool found = std::ranges::any_of(
        std::get<OperandList>(one.operand).items,
        [&](const SingleOperand& item) { return compare(left, Comparison::equal, item); });
    return found == (one.op.comparison == Comparison::in);
  }

  std::int32_t integerOf(const FilterField& field) const {
    // Levels count from 0 in the options and from 1 in conditions: level 0 is compared as 1, and
    // `kNoSummaryBar` as 0.
    if (field.code == FilterField::kSummaryBarLevel) return options_.level + 1;
    return object_.getInteger(field.code);
  }

  FixedPoint fixedPointOf(const FilterField& field) const {
    TextView rest = object_.getText(field.code);
    return takeFixedPoint(rest);
  }

  // Good until the buffer is used again.
  TextView stringOf(const FilterField& field, Text& buffer) const {
    return inItsCase(trimRight(object_.getText(field.code)), buffer);
  }

  // When case counts, the view that came in goes straight back and the buffer stays untouched.
  // Otherwise the result lies in the buffer.
  TextView inItsCase(TextView text, Text& buffer) const {
    if (!options_.ignoresCase) return text;
    buffer = text;
    std::ranges::transform(buffer, buffer.begin(), foundation::toLower);
    return buffer;
  }

  // A date that the object holds as such goes before the field's text. For `kToday` the clock is
  // read at each call, and the object isn't asked.
  OptionalTime timeOf(const FilterField& field) const {
    if (field.code != FilterField::kToday) {
      if (const OptionalTime time = object_.getTime(field.code)) return time;
      return convertDateStringToDate(object_.getText(field.code), options_.baseYear);
    }
    KlBADateTime now;
    now.setToNow();
    return now.getLocalTime();
  }

  // The constant, or what `read` makes of a field.
  template <class Value, class Read>
  static Value valueOf(const SingleOperand& operand, const Read& read) {
    // A constant of another type than `Value` counts as an empty value or 0, so callers must ask
    // for the type that the operand really has.
    if (const auto* field = std::get_if<FilterField>(&operand)) return read(*field);
    const auto* constant = std::get_if<Value>(&operand);
    return constant ? *constant : Value();
  }

  std::int64_t integerOf(const SingleOperand& operand) const {
    return valueOf<std::int64_t>(operand, [&](const FilterField& f) { return integerOf(f); });
  }

  bool compare(std::int32_t left, Comparison comparison, const SingleOperand& right) const {
    // Constants have 64 bits. Narrowed to the 32 bits of the field, 3000000000 would turn into
    // -1294967296 and the comparison would tip over.
    return compareOrdered<std::int64_t>(left, comparison, integerOf(right));
  }

  bool compare(FixedPoint left, Comparison comparison, const SingleOperand& right) const {
    const auto read = [&](const FilterField& field) { return fixedPointOf(field); };
    return compareOrdered(left, comparison, valueOf<FixedPoint>(right, read));
  }

  bool compare(double left, Comparison comparison, const SingleOperand& right) const {
    const auto read = [&](const FilterField& field) { return object_.getDouble(field.code); };
    // A whole constant is stored as an integer. Read as a double it would miss its type and count
    // as 0, so that 1.5 > 2 would hold.
    const bool isWhole = getType(right) == FilterType::integer;
    return compareOrdered<double>(left, comparison,
                                  isWhole ? integerOf(right) : valueOf<double>(right, read));
  }

  // Wildcards work in `equal` and `notEqual` only, with the right side as the pattern; the others
  // take it literally. There, blanks at the end of a constant count: a field "ab " is read as "ab"
  // and doesn't begin with "ab ".
  bool compare(TextView left, Comparison comparison, const SingleOperand& operand) {
    const TextView right = rightStringOf(operand);
    switch (comparison) {
      case Comparison::equal:  // blanks at the end don't count
        return KlBATool::matchWildcardWithEscapes(trimRight(right), left);
      case Comparison::notEqual:
        return !KlBATool::matchWildcardWithEscapes(trimRight(right), left);
      case Comparison::beginsWith:
        return left.starts_with(right);
      case Comparison::notBeginsWith:
        return !left.starts_with(right);
      case Comparison::contains:
        return left.find(right) != left.npos;
      case Comparison::notContains:
        return left.find(right) == left.npos;
      default:
        return false;
    }
  }

  // Good until the next call.
  TextView rightStringOf(const SingleOperand& operand) {
    if (const auto* field = std::get_if<FilterField>(&operand)) return stringOf(*field, right_);
    const auto* constant = std::get_if<Text>(&operand);
    return constant ? inItsCase(*constant, right_) : TextView();
  }

  bool compare(OptionalTime left, Comparison comparison, const SingleOperand& operand) {
    OptionalTime right;
    if (const auto* field = std::get_if<FilterField>(&operand)) right = timeOf(*field);
    if (const auto* constant = std::get_if<FilterDate>(&operand)) right = constant->time;
    // The two negations add up to 0, 1 or 2, which are the values of the enum. This is set before
    // the early returns, so the verdict has it in any case.
    missing_ = MissingDates{!left + !right};

    const TextView mask = getDateMask(operand);
    if (mask == kUnmatchableMask) return false;
    // An empty date differs from any real one, but is neither before nor after it. Two empty ones
    // go on to the comparison below, where they are equal.
    if (missing_ == MissingDates::one) return comparison == Comparison::notEqual;
    // Unless the mask asks for minutes, whole days are compared, so 14:30 on a day equals that day
    // and isn't later than it. When `left` has a value here, so has `right`, since one missing
    // side has already returned.
    if (left && !mask.ends_with(u"hh:mm")) {
      left = std::chrono::floor<std::chrono::days>(*left);
      right = std::chrono::floor<std::chrono::days>(*right);
    }
    return compareOrdered(left, comparison, right);
  }

  const FilterSubject& object_;
  const EvaluationOptions& options_;
  MissingDates missing_ = MissingDates::none;
  // Two buffers are needed, because the left text must survive while the right one, or each item
  // of a list in turn, is put into lower case.
  Text left_;
  Text right_;
};

}  // namespace

// The Evaluator keeps references to its arguments, temporary options included, so it must not
// outlive this call.
Verdict evaluate(const RyFilterValueArr& condition, const FilterSubject& object,
                 const EvaluationOptions& options) {
  return Evaluator(object, options).evaluate(condition);
}

}  // namespace app
