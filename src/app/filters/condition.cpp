/*
 * Works on the compiled condition of a filter: tells the type and date mask of operands, fits an
 * operand to its operator, and edits, checks and searches the subconditions. An operand is either
 * a single value or a list, so the helpers branch on that first. isSubConditionValid puts the
 * parts together: it asks comparesFieldOf about the left side and takesOperand about the right,
 * both measured by the operator's type. Edits may leave parts that don't fit together, so validity
 * is worked out anew at every call and never stored.
 */
#include "app/filters/condition.h"

#include <algorithm>

namespace app {
namespace {

// A field answers with the type it is read as, so a field and a constant of that type pass the
// same checks.
struct TypeOfOperand {
  FilterType operator()(std::monostate) const { return FilterType::none; }
  FilterType operator()(const FilterField& field) const { return field.type; }
  FilterType operator()(std::int64_t) const { return FilterType::integer; }
  FilterType operator()(FixedPoint) const { return FilterType::fixedPoint; }
  FilterType operator()(double) const { return FilterType::real; }
  FilterType operator()(const Text&) const { return FilterType::string; }
  FilterType operator()(const FilterDate&) const { return FilterType::date; }
};

// A type without a case, such as filter, gives std::monostate, whose own type is none.
SingleOperand emptyConstant(FilterType type) {
  switch (type) {
    case FilterType::integer:
      return 0;
    case FilterType::fixedPoint:
      return FixedPoint();
    case FilterType::real:
      return 0.0;
    case FilterType::string:
      return Text();
    case FilterType::date:
      return FilterDate();
    default:
      return {};
  }
}

// An empty list calls the action not at all. Items go by reference, so the action can change them
// in place unless the operand is const.
template <class SomeOperand, class Action>  // const or not
void forEachItem(SomeOperand& operand, const Action& action) {
  if (auto* single = std::get_if<SingleOperand>(&operand)) return action(*single);
  for (auto& item : std::get<OperandList>(operand).items) action(item);
}

// Not symmetric: a real operator accepts a fixed-point field, but a fixed-point operator refuses a
// real one.
bool comparesFieldOf(FilterType operatorType, FilterType fieldType) {
  using enum FilterType;
  switch (operatorType) {
    case integer:
    case string:
      return fieldType == integer || fieldType == string;
    case real:  // some fields keep their decimals as texts
      return fieldType == real || fieldType == fixedPoint || fieldType == string;
    default:
      return operatorType == fieldType;
  }
}

bool takesOperand(CompOp op, const Operand& operand) {
  const auto* list = std::get_if<OperandList>(&operand);
  if (op.takesList() != (list != nullptr)) return false;
  const FilterType type = getType(operand);
  const auto* const single = std::get_if<SingleOperand>(&operand);
  const bool isField = single && std::holds_alternative<FilterField>(*single);
  // An empty list may lack a type, since it has no item that could clash. A real operator also
  // takes integers, as in [5]>3, and text fields, but no text constant.
  return type == op.type || (list && type == FilterType::none && list->items.empty()) ||
         (op.type == FilterType::real &&
          (type == FilterType::integer || (isField && comparesFieldOf(op.type, type))));
}

}  // namespace

FilterType getType(const SingleOperand& operand) { return std::visit(TypeOfOperand(), operand); }

FilterType getType(const Operand& operand) {
  const auto* list = std::get_if<OperandList>(&operand);
  return list ? list->type : getType(std::get<SingleOperand>(operand));
}

TextView getDateMask(const SingleOperand& operand) {
  if (getType(operand) != FilterType::date) return {};
  const auto* date = std::get_if<FilterDate>(&operand);
  // With the type date, only FilterDate and FilterField are left, so std::get can't throw. The
  // view points into the operand and ends with it.
  return date ? date->mask : std::get<FilterField>(operand).dateMask;
}

TextView getDateMask(const Operand& operand) {
  const auto* list = std::get_if<OperandList>(&operand);
  if (!list) return getDateMask(std::get<SingleOperand>(operand));
  if (!list->items.empty()) return getDateMask(list->items.back());
  // An empty list has no item to ask, so a list of dates counts as exact to the day.
  return list->type == FilterType::date ? kDayMask : TextView();
}

void setDateMask(Operand& operand, TextView mask) {
  // The mask is copied first: the view may come from this very operand, whose masks are
  // overwritten here.
  forEachItem(operand, [mask = Text(mask)](SingleOperand& item) {
    if (getType(item) != FilterType::date) return;
    auto* date = std::get_if<FilterDate>(&item);
    (date ? date->mask : std::get<FilterField>(item).dateMask) = mask;
  });
}

bool isDateWithHourAndMin(const Operand& operand) {
  return getDateMask(operand).find(u"hh:mm") != TextView::npos;
}

void adaptToOperator(Operand& operand, CompOp op) {
  if (auto* list = std::get_if<OperandList>(&operand)) {
    if (op.takesList()) return;
    // The item is copied out before the assignment, which destroys the list it lives in. {5,7}
    // becomes 5, and an empty integer list becomes 0.
    SingleOperand first = list->items.empty() ? emptyConstant(list->type) : list->items.front();
    operand = std::move(first);
  } else if (op.takesList()) {
    const SingleOperand& single = std::get<SingleOperand>(operand);
    const auto* field = std::get_if<FilterField>(&single);
    OperandList made{getType(single)};
    // A field that isn't chosen yet gives way to an empty constant of its type. An input box, or a
    // value without a type, leaves the list empty; the number 5 becomes {5}.
    if (field && field->code == FilterField::kNone) {
      made.items.push_back(emptyConstant(made.type));
    } else if (made.type != FilterType::none && !(field && field->code == FilterField::kInputBox)) {
      made.items.push_back(single);
    }
    operand = std::move(made);
  }
}

RyFilterValue RyFilterValueArr::getValue(int position) const {
  if (position < 0 || position >= size()) return {};
  // Position 6 belongs to subcondition 6 / 4 = 1 and is its value 6 % 4 = 2, the operand.
  const Subcondition& one = subconditions[position / kValuesPerSubcondition];
  const RyFilterValue values[kValuesPerSubcondition] = {one.field, one.op, one.operand,
                                                        one.connection};
  return values[position % kValuesPerSubcondition];
}

void RyFilterValueArr::insertSubcondition(int index, Subcondition subcondition) {
  // An index equal to the count is allowed and appends.
  if (index < 0 || index > getNoOfSubconditions()) return;
  subconditions.insert(subconditions.begin() + index, std::move(subcondition));
}

void RyFilterValueArr::deleteSubconditionAt(int index) {
  if (index < 0 || index >= getNoOfSubconditions()) return;
  subconditions.erase(subconditions.begin() + index);
}

void RyFilterValueArr::swapSubconditions(int i, int j) {
  if (std::min(i, j) < 0 || std::max(i, j) >= getNoOfSubconditions()) return;
  std::swap(subconditions[i], subconditions[j]);
}

void RyFilterValueArr::reopenInputs() {
  for (Subcondition& one : subconditions) {
    if (one.inputBox != InputBox::answered) continue;
    // The box takes the operator's type, so that takesOperand still accepts it, and the field's
    // mask, so that a date stays as exact as before.
    one.operand =
        SingleOperand(FilterField{FilterField::kInputBox, one.op.type, one.field.dateMask});
    one.inputBox = InputBox::open;
  }
}

bool RyFilterValueArr::isSubConditionValid(int index) const {
  if (index < 0 || index >= getNoOfSubconditions()) return false;
  const Subcondition& one = subconditions[index];
  const bool isLast = index + 1 == getNoOfSubconditions();
  // The last connector leads nowhere and may be anything; one before it must not be ConnOp::end,
  // or the next subcondition would hang loose.
  return one.field.type != FilterType::none && one.field.code != FilterField::kNone &&
         (isLast || one.connection != ConnOp::end) && one.op.code() != 0 &&
         comparesFieldOf(one.op.type, one.field.type) && takesOperand(one.op, one.operand);
}

// True for a filter without subconditions.
bool RyFilterValueArr::areAllValid() const {
  for (int index = 0; index < getNoOfSubconditions(); ++index) {
    if (!isSubConditionValid(index)) return false;
  }
  return true;
}

bool RyFilterValueArr::followsClock(ClockStep step) const {
  const auto isToday = [](const SingleOperand& operand) {
    const auto* const field = std::get_if<FilterField>(&operand);
    return field && field->code == FilterField::kToday;
  };
  return std::ranges::any_of(subconditions, [&](const Subcondition& one) {
    bool namesToday = isToday(one.field);
    forEachItem(one.operand, [&](const SingleOperand& item) { namesToday |= isToday(item); });
    // At a minute step, TODAY matters only if the operand's mask shows hours and minutes; for a
    // list, the mask of its last item decides. At a day step the mask plays no part.
    return namesToday && (step == ClockStep::day || isDateWithHourAndMin(one.operand));
  });
}

// The pointers lead into the subconditions themselves, so that callers can change the fields.
// Inserting or deleting a subcondition, or replacing an operand, makes them dangle.
std::vector<FilterField*> RyFilterValueArr::fields() {
  std::vector<FilterField*> all;
  for (Subcondition& one : subconditions) {
    all.push_back(&one.field);
    forEachItem(one.operand, [&](SingleOperand& item) {
      if (auto* field = std::get_if<FilterField>(&item)) all.push_back(field);
    });
  }
  return all;
}

}  // namespace app
