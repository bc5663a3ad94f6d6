#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <variant>
#include <vector>

#include "app/filters/operators.h"

// The compiled form of a filter's condition. Its text reads like
//
//   [3]=1|[1]in{"a*","b"}&[7]+TODAY
//
// that is field, operator, operand and connector, again and again, without blanks.
namespace app {

// The mask of a date says how exactly it is compared.
inline constexpr TextView kDayMask = u"DD.MM.YYYY";
inline constexpr TextView kMinuteMask = u"DD.MM.YYYY;hh:mm";
constexpr TextView makeDateMask(bool withHourAndMinute) {
  return withHourAndMinute ? kMinuteMask : kDayMask;
}

// A field of the object at hand, or something that stands in for one.
struct FilterField {
  static constexpr int kNone = -1;
  static constexpr int kSummaryBarLevel = -2;
  static constexpr int kToday = -3;
  static constexpr int kInputBox = -4;  // the user is asked for the value
  static constexpr int kOtherFilter = -1001;

  int code = kNone;  // a data field, or one of the above
  FilterType type = FilterType::none;
  Text dateMask = {};
  Text filterName = {};  // for kOtherFilter

  bool operator==(const FilterField&) const = default;
};

struct FixedPoint {
  std::int64_t hundredths = 0;
  auto operator<=>(const FixedPoint&) const = default;
};

struct FilterDate {
  std::optional<std::chrono::local_seconds> time;  // none stands for an empty field
  Text mask = Text(kDayMask);
  bool operator==(const FilterDate&) const = default;
};

using SingleOperand =
    std::variant<std::monostate, FilterField, std::int64_t, FixedPoint, double, Text, FilterDate>;

struct OperandList {
  FilterType type = FilterType::none;
  std::vector<SingleOperand> items = {};
  bool operator==(const OperandList&) const = default;
};

// The right side of a subcondition.
using Operand = std::variant<SingleOperand, OperandList>;

FilterType getType(const SingleOperand& operand);
FilterType getType(const Operand& operand);

// Of a date or a date field, and of the last item of a list; empty for anything else.
TextView getDateMask(const SingleOperand& operand);
TextView getDateMask(const Operand& operand);
void setDateMask(Operand& operand, TextView mask);
bool isDateWithHourAndMin(const Operand& operand);

// A single value becomes the only item of a list, and a list its first item, as the operator needs.
void adaptToOperator(Operand& operand, CompOp op);

// Whether the user is asked for the operand of a subcondition.
enum class InputBox { none, open, answered };

struct Subcondition {
  FilterField field = {};
  CompOp op = {};
  Operand operand = {};
  ConnOp connection = ConnOp::end;
  InputBox inputBox = InputBox::none;

  bool operator==(const Subcondition&) const = default;
};

// One of the four values of a subcondition, or none.
using RyFilterValue = std::variant<std::monostate, FilterField, CompOp, Operand, ConnOp>;

enum class ClockStep { minute, day };

// The subconditions of a filter. Whoever shows them in a grid can take them as a row of values:
// subcondition k has the positions 4k to 4k + 3.
struct RyFilterValueArr {
  static constexpr int kValuesPerSubcondition = 4;

  std::vector<Subcondition> subconditions;

  int getNoOfSubconditions() const { return static_cast<int>(subconditions.size()); }
  int size() const { return getNoOfSubconditions() * kValuesPerSubcondition; }
  RyFilterValue getValue(int position) const;

  // Each does nothing for an index that is out of range.
  void insertSubcondition(int index, Subcondition subcondition);
  void deleteSubconditionAt(int index);
  void swapSubconditions(int i, int j);

  // Whether its parts are all there and fit together. One that isn't valid is false for any object.
  bool isSubConditionValid(int index) const;
  bool areAllValid() const;

  // Takes back the user's answers.
  void reopenInputs();

  // Every field that is named, on either side and in lists.
  std::vector<FilterField*> fields();
  // Whether it passes others after such a step.
  bool followsClock(ClockStep step) const;

  bool operator==(const RyFilterValueArr&) const = default;
};

}  // namespace app
