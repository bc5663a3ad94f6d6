#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <set>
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

// A plan in which visitors type, shift, link, copy and move tasks, while a filter hides some and
// the application may refuse what they do. What must stand where then is known to the test.
class VisitedRows : protected VisitedPlan {
 protected:
  using Link = std::pair<std::string, std::string>;

  VisitedRows(const Variant& variant, unsigned seed, std::initializer_list<NodeField> columns);

  TaskModel anyTask(const std::string& name);
  void insertRecord(const std::string& id, const TaskModel& task, const std::string& place = "");
  void addFilter(const std::string& name, NodeField field, gantt::YcOperator comparison,
                 const std::string& value);
  void setFilter(const std::string& name);  // empty for none
  void saveAndOpen();

  void mark(const std::set<std::string>& ids);
  void typeAny(int row, const std::string& id, NodeField field, TaskModel& task);
  // False when its bar is out of sight.
  bool shiftByWeek(const std::string& id, bool isBack);
  void cutOrCopy(bool cuts);
  void pasteBeside(bool isAfter);  // the marked task
  std::set<int> idsBut(const std::function<bool(const std::string& id)>& isKnown) const;
  // Links between tasks that were copied together are copied with them.
  void copyLinks(const std::set<Link>& links, const std::map<std::string, std::string>& copyOf);
  void forgetLinksOf(const std::string& id);

  void expectTask(const std::string& id, const std::map<int, TaskModel::Value>& values,
                  bool isInSight);
  void expectLinks() const;
  std::string shownTasks() const;  // their IDs from the top down

  std::set<Link> links_;
  bool isAsked_ = false;  // the application, about a change
  std::string log_;       // what has been done
};

// For other seeds: --gtest_shuffle --gtest_repeat=100.
template <class Plan>
void runVisitors(unsigned runs, int steps) {
  const unsigned first =
      GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() * runs : 0;
  for (unsigned seed = first; seed < first + runs && !testing::Test::HasFailure(); ++seed) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    Plan(seed).run(steps);
  }
}

}  // namespace support
