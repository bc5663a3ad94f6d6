#pragma once

#include <map>
#include <string>
#include <variant>

#include "support/control/random_changes.h"

// For tests in which visitors change tasks at random, and a plain model knows what each field must
// be then.
namespace support {

// Days count from Monday, 1 March 2027, and work is done until Fridays.
bool isWorkday(int day);
int endAfter(int start, int work);
int workBetween(int start, int end);
std::string typedDay(int day);

struct TaskModel {
  using Value = std::variant<int, std::string>;  // dates as days
  std::map<int, Value> values;                   // by field

  int number(int field) const { return std::get<int>(values.at(field)); }
  // As if somebody had typed these: its other dates follow those that are new.
  void take(const std::map<int, Value>& given);
};

TaskModel::Value valueIn(const gantt::RecordHandle& record, int field);

// Its table shows all rows, which have the built-in height. They count from 0.
class VisitedPlan : public RandomPlan {
 protected:
  explicit VisitedPlan(const Variant& variant);

  void showInColumns(std::initializer_list<NodeField> fields);
  int anyWorkday();
  // Half a row has 15 pixels.
  std::string postAtRow(int row, const char* command, int x, int belowMiddle = 0,
                        const char* key = nullptr);
  void typeIntoRow(int row, NodeField field, const TaskModel::Value& value);

 private:
  int findCell(NodeField field, int row);
};

}  // namespace support
