// Plans the orders of a small workshop: prints which operation runs on which machine and when, and
// which order will be late.

#include <array>
#include <cstdint>
#include <cstdio>
#include <map>
#include <string>
#include <vector>

#include "planning-engine/engine_api.h"

using namespace planning;

namespace {

constexpr int days = 2;
// Period n lasts from hour n - 1 to hour n, so period 25 is the first hour of day 2.
constexpr int hours = 24 * days;  // the periods of the plan, from 1
constexpr int minutes = 60;       // that a machine works in an hour of its shift
constexpr int latestDelay = 12;   // hours; an order that takes longer isn't planned at all

// Both hours belong to the shift: the saw, from 7 to 14, works eight hours or 480 minutes a day.
struct Machine {
  const char* name;
  int firstHour, lastHour;  // of its shift, from 1 to 24
};

struct Operation {
  const char* name;
  int machine;  // from 1
  int minutes;
};

// The hours count through the whole plan, not through one day: a due hour of 36 is noon of day 2.
struct Order {
  const char* name;
  int release, due;  // first and last hour
  std::vector<Operation> operations;
};

// The values are positions in machines, counted from 1, so both lists need the same order.
enum { saw = 1, mill, drill, oven };
const std::vector<Machine> machines{
    {"saw", 7, 14}, {"mill", 7, 22}, {"drill", 9, 16}, {"oven", 1, 24}};

// The anvil can't be placed: it needs 1300 minutes on the saw, whose shifts offer 2 * 8 * 60 = 960
// in the two days.
const std::vector<Order> orders{
    {"bracket", 1, 12, {{"cut", saw, 90}, {"drill", drill, 45}}},
    {"flange", 1, 16, {{"cut", saw, 60}, {"mill", mill, 180}, {"drill", drill, 60}}},
    {"shaft", 7, 18, {{"cut", saw, 40}, {"mill", mill, 200}}},
    {"tile", 1, 10, {{"bake", oven, 480}}},
    {"housing", 1, 22, {{"mill", mill, 240}, {"drill", drill, 120}}},
    {"lever", 9, 36, {{"cut", saw, 30}, {"drill", drill, 50}}},
    {"cover", 1, 34, {{"mill", mill, 150}}},
    {"vase", 8, 30, {{"bake", oven, 700}}},
    {"gear", 1, 16, {{"cut", saw, 60}, {"mill", mill, 300}, {"harden", oven, 240}}},
    {"anvil", 1, 48, {{"cut", saw, 1300}}},
};

// Rows of numbers, as the engine takes them; row 0 is its own.
template <class T>
class Table {
 public:
  // All cells lie in one block, which starts as zeros, and rows_ points into it: two records of 50
  // columns make 150 cells with rows at 0, 50 and 100. Moving a table keeps these pointers valid,
  // but a copy would still point into the original. A table without records still has row 0.
  Table(std::size_t records, std::size_t columns) : cells_((records + 1) * columns) {
    for (std::size_t row = 0; row <= records; ++row) rows_.push_back(&cells_[row * columns]);
  }
  T* operator[](std::size_t row) { return rows_[row]; }
  T** rows() { return rows_.data(); }

 private:
  std::vector<T> cells_;
  std::vector<T*> rows_;
};

std::map<int, int> refusals;   // why the engine refused an operation last, by its row
std::map<int, int> obstacles;  // why an order has no place, by its number

// The engine gets this function as its callback, so what it learns is kept in the two maps above.
// A later refusal of an operation replaces the earlier one. When an order stays incomplete, the
// latest refusal of the reported operation becomes its reason, and emplace keeps the first reason
// if the order is reported again.
int32_t remember(int32_t code, int32_t* const* rows) {
  const int order = rows[1][1];
  const int operation = rows[1][3];
  if (code == Report::refusal) refusals[operation] = rows[1][7];
  if (code == Report::incomplete) obstacles.emplace(order, refusals[operation]);
  return 0;
}

std::vector<double> parameters(std::size_t operations) {
  std::vector<double> params(153);
  // Sizes include the unused row 0, so 48 periods give 49, and even no records give 1. They have
  // to agree with the tables made in main.
  const auto rows = [](std::size_t records) { return static_cast<double>(records + 1); };
  params[Param::taskRows] = rows(orders.size());
  params[Param::lastTask] = static_cast<double>(orders.size());
  params[Param::operationRows] = rows(operations);
  params[Param::resourceRows] = params[Param::resourceColumns] = rows(machines.size());
  params[Param::periods] = params[Param::stockPeriods] = rows(hours);
  params[Param::materialColumns] = params[Param::linkRows] = rows(0);
  params[Param::periodCapacity] = minutes;
  params[Param::toleranceAfter] = latestDelay;
  params[Param::interruptions] = 1;  // a night may lie between two parts of an operation
  params[Param::reports] = params[Param::warnings] = 1;
  return params;
}

Table<double> tasks() {
  Table<double> tasks(orders.size(), 83);
  for (std::size_t i = 0; i < orders.size(); ++i) {
    double* const task = tasks[i + 1];
    task[TaskColumn::key] = static_cast<double>(i + 1);
    task[TaskColumn::quantity] = 1;
    task[TaskColumn::earliest] = orders[i].release;
    task[TaskColumn::latest] = orders[i].due;
    task[TaskColumn::direction] = 1;
  }
  return tasks;
}

// All operations, one order after the other.
Table<int32_t> operations(std::size_t count) {
  Table<int32_t> operations(count, 50);
  int32_t row = 0;
  for (std::size_t i = 0; i < orders.size(); ++i) {
    for (const Operation& operation : orders[i].operations) {
      // Rows are counted across all orders, from 1: bracket takes rows 1 and 2, so flange starts
      // at 3. The key is the same number, and main relies on this order when it reads the results.
      int32_t* const columns = operations[static_cast<std::size_t>(++row)];
      columns[OperationColumn::task] = static_cast<int32_t>(i + 1);
      columns[OperationColumn::key] = row;
      columns[OperationColumn::resource] = operation.machine;
      columns[OperationColumn::itemLoad] = operation.minutes;
    }
  }
  return operations;
}

Table<int32_t> resources() {
  Table<int32_t> resources(machines.size(), 17);
  for (std::size_t machine = 1; machine <= machines.size(); ++machine) {
    resources[machine][ResourceColumn::kind] = ResourceKind::limited;
    // Names the column of the calendar that shifts fills for this machine.
    resources[machine][ResourceColumn::column] = static_cast<int32_t>(machine);
  }
  return resources;
}

Table<float> shifts() {
  Table<float> calendars(hours, machines.size() + 1);
  for (std::size_t hour = 1; hour <= hours; ++hour) {
    // Turns the hour of the plan into one from 1 to 24: 24 stays 24, and 25 becomes 1.
    const int hourOfDay = static_cast<int>(hour - 1) % 24 + 1;
    for (std::size_t i = 0; i < machines.size(); ++i) {
      const bool works = hourOfDay >= machines[i].firstHour && hourOfDay <= machines[i].lastHour;
      calendars[hour][i + 1] = works ? minutes : 0;
    }
  }
  return calendars;
}

const char* textOf(int reason) {
  switch (reason) {
    case Reason::taskWindow:
      return "it would be too late";
    case Reason::endOfPeriods:
      return "it takes more time than the plan has";
    default:
      return "no machine has room";
  }
}

// The point in time after so many hours.
std::string timeAfter(int passed) {
  std::array<char, 32> text{};
  std::snprintf(text.data(), text.size(), "day %d %02d:00", passed / 24 + 1, passed % 24);
  return text.data();
}

// rows must point to the first operation of the order, as the loop moves on by one row for each
// operation.
void printOperations(const Order& order, bool isPlanned, int32_t* const* rows) {
  for (const Operation& operation : order.operations) {
    const int32_t* const columns = *rows++;
    const int first = columns[OperationColumn::firstPeriod];
    const int last = columns[OperationColumn::lastPeriod];
    // A period is shown by its edges: first 8 and last 9 print as 07:00 and 09:00.
    std::printf("%-8s %-9s %-8s %-12s %s\n", order.name, operation.name,
                machines[static_cast<std::size_t>(operation.machine - 1)].name,
                isPlanned ? timeAfter(first - 1).c_str() : "-",
                isPlanned ? timeAfter(last).c_str() : "-");
  }
}

void printOutcome(const Order& order, bool isPlanned, int end, int reason) {
  if (!isPlanned) {
    std::printf("%-8s not planned: %s\n", order.name, textOf(reason));
  } else if (end > order.due) {
    std::printf("%-8s late by %d hours\n", order.name, end - order.due);
  } else {
    std::printf("%-8s on time\n", order.name);
  }
}

}  // namespace

int main() {
  std::size_t count = 0;
  for (const Order& order : orders) count += order.operations.size();

  std::vector<double> params = parameters(count);
  std::vector<int32_t> controlBlock(2601);
  Table<double> taskRows = tasks();
  Table<int32_t> operationRows = operations(count);
  Table<int32_t> resourceRows = resources();
  Table<float> calendars = shifts();
  Table<double> results(count, 50);
  Table<double> requirements(0, 1), stocks(hours, 1), stockInfos(0, 27), coverage(0, 14);
  Table<int32_t> links(0, 30);
  // The results come back in the tables that are passed in: the status in taskRows, the periods in
  // operationRows.
  CALLOMC(params.data(), nullptr, controlBlock.data(), taskRows.rows(), operationRows.rows(),
          resourceRows.rows(), calendars.rows(), results.rows(), requirements.rows(), nullptr,
          stocks.rows(), links.rows(), 0, stockInfos.rows(), coverage.rows(), remember);

  const auto isPlanned = [&](std::size_t order) {
    return static_cast<int>(taskRows[order][TaskColumn::status]) == TaskStatus::planned;
  };
  std::vector<int> ends;  // the last hour of each order
  std::printf("order    operation machine  start        end\n");
  // Row of the current order's first operation. After the order's size is added, next - 1 is its
  // last operation, whose last period counts as the order's end: bracket moves next from 1 to 3
  // and reads row 2. Each order therefore needs at least one operation.
  std::size_t next = 1;
  for (std::size_t i = 0; i < orders.size(); ++i) {
    printOperations(orders[i], isPlanned(i + 1), &operationRows.rows()[next]);
    next += orders[i].operations.size();
    ends.push_back(operationRows[next - 1][OperationColumn::lastPeriod]);
  }
  std::printf("\n");
  for (std::size_t i = 0; i < orders.size(); ++i) {
    printOutcome(orders[i], isPlanned(i + 1), ends[i], obstacles[static_cast<int>(i + 1)]);
  }
}
