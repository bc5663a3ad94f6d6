/*
 * Reads and changes a single sub-condition: its field, operator, comparison value and the link to
 * the next one. Each setter goes through `editFilter`, which hands out a copy of all the filter's
 * values, and the sub-condition is looked up in that copy by its current position. Whether dates
 * compare hours and minutes is kept in each date, yet treated as one setting of the whole filter,
 * so a new value has to take it over.
 */
#include <algorithm>

#include "control/base/conversions.h"
#include "control/filters/comparison_value.h"
#include "control/filters/filter_binding.h"
#include "gantt/filter.h"

namespace gantt {

using namespace detail;

namespace {

// The level of summary bars is no field of a data table, so this index is kept apart from the
// conversion of field indexes in both directions, in `filterFieldAt` and in `DataFieldIndex`.
constexpr int kSumBarLevelIndex = static_cast<int>(YcFilterSubConditionBarDataField::ycSumBarLevel);

// A single operand counts only if it holds a date itself, so a comparison with another field
// doesn't, even if that field contains dates. Other operands are judged by their type.
bool isDateConstant(const Subcondition& one) {
  const auto* const single = std::get_if<SingleOperand>(&one.operand);
  return single ? std::holds_alternative<FilterDate>(*single)
                : getType(one.operand) == FilterType::date;
}

// The type always comes from the code, so the two can't disagree. A code for no field gets no
// type, without asking the filter about it.
FilterField filterFieldAt(SubConditionBinding& bound, int index) {
  const RyFilter& filter = filterOf(bound);
  const int code = index == kSumBarLevelIndex
                       ? FilterField::kSummaryBarLevel
                       : toFieldReference(bound.control(), filter.completeFieldCode(index));
  return {code, code == FilterField::kNone ? FilterType::none : filter.getCodeTypeForFieldID(code)};
}

// The element is fetched from the copy that `editFilter` passes in. A change made through
// `subcondition()` would bypass the comparison and the update of the chart.
void editSubCondition(SubConditionBinding& bound, const std::function<void(Subcondition&)>& edit) {
  editFilter(bound,
             [&](RyFilterValueArr& values) { edit(values.subconditions.at(bound.position())); });
}

// `Index` and `IsValid` answer for one that is removed too.
template <class Value, class Read>
Value unlessRemoved(const Handle& handle, Value otherwise, const Read& read) {
  // Only a binding whose control still exists but whose element is gone gives `otherwise`. Empty
  // handles and those without a control go on to `call`.
  const std::shared_ptr<Binding>& binding = Access::of(handle);
  return binding && binding->hasControl() && !binding->identity() ? otherwise : call(handle, read);
}

}  // namespace

// The search runs from the back, so the last date decides. A filter without dates answers false.
bool detail::comparesHourAndMinute(const RyFilterValueArr& values) {
  const auto& all = values.subconditions;
  const auto last = std::find_if(all.rbegin(), all.rend(), isDateConstant);
  return last != all.rend() && isDateWithHourAndMin(last->operand);
}

void detail::compareHourAndMinute(RyFilterValueArr& values, bool exact) {
  for (Subcondition& one : values.subconditions) {
    if (isDateConstant(one)) setDateMask(one.operand, makeDateMask(exact));
  }
}

std::string YcFilterSubCondition::FilterName() const { return getElementName(*this); }

int YcFilterSubCondition::Index() const {
  return unlessRemoved(*this, PartPositions::kRemoved,
                       [](SubConditionBinding& bound) { return bound.position(); });
}

bool YcFilterSubCondition::IsValid() const {
  return unlessRemoved(*this, false, [](SubConditionBinding& bound) {
    return filterOf(bound).getEditedValues().isSubConditionValid(bound.position());
  });
}

int YcFilterSubCondition::DataFieldIndex() const {
  return call(*this, [](SubConditionBinding& bound) {
    const int code = bound.subcondition().field.code;
    return code == FilterField::kSummaryBarLevel ? kSumBarLevelIndex
                                                 : toFieldIndex(bound.control(), code);
  });
}

void YcFilterSubCondition::SetDataFieldIndex(int index) const {
  call(*this, [&](SubConditionBinding& bound) {
    editSubCondition(bound, [&](Subcondition& one) { one.field = filterFieldAt(bound, index); });
  });
}

YcOperator YcFilterSubCondition::Operator() const {
  return call(
      *this, [](SubConditionBinding& bound) { return YcOperator{bound.subcondition().op.code()}; });
}

void YcFilterSubCondition::SetOperator(YcOperator op) const {
  call(*this, [&](SubConditionBinding& bound) {
    editSubCondition(bound,
                     [&](Subcondition& one) { one.op = CompOp::fromCode(static_cast<int>(op)); });
  });
}

std::string YcFilterSubCondition::ComparisonValueAsString() const {
  return toUtf8(call(*this, [](SubConditionBinding& bound) {
    return comparisonValueText(filterOf(bound), bound.subcondition().operand);
  }));
}

// The text is parsed before anything is changed, so a faulty one leaves the filter as it was.
void YcFilterSubCondition::SetComparisonValueAsString(const std::string& value) const {
  call(*this, [&](SubConditionBinding& bound) {
    const std::optional<Operand> operand = parseComparisonValue(filterOf(bound), fromUtf8(value));
    if (!operand) {
      refuseNaming<YcSubConditionSyntaxException>(
          u"values look like 12, \"Roofers\" with its quotes, or #24.12.2027#");
    }
    editFilter(bound, [&](RyFilterValueArr& values) {
      // This has to be read before the operand is replaced. If the only date compares minutes and
      // `#24.12.2027#` takes its place, the parsed date compares by days; `exact` is still true,
      // and the mask is put back below.
      const bool exact = comparesHourAndMinute(values);
      Subcondition& one = values.subconditions.at(bound.position());
      one.operand = *operand;
      // A fixed value replaces any question to the user, so no input box may remain.
      one.inputBox = InputBox::none;
      compareHourAndMinute(values, exact);
    });
  });
}

YcConnectionOperator YcFilterSubCondition::ConnectionOperator() const {
  return call(*this, [](SubConditionBinding& bound) {
    return static_cast<YcConnectionOperator>(bound.subcondition().connection);
  });
}

void YcFilterSubCondition::SetConnectionOperator(YcConnectionOperator connection) const {
  // Any value other than these two ends the chain at this sub-condition, including numbers cast to
  // the enumeration.
  const bool connects =
      connection == YcConnectionOperator::ycAnd || connection == YcConnectionOperator::ycOr;
  call(*this, [&](SubConditionBinding& bound) {
    editSubCondition(bound, [&](Subcondition& one) {
      one.connection = connects ? static_cast<ConnOp>(connection) : ConnOp::end;
    });
  });
}

}  // namespace gantt
