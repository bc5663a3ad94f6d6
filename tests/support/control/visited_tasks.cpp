#include "support/control/visited_tasks.h"

#include <gtest/gtest.h>

namespace support {

using namespace gantt;

namespace {

constexpr int kRowHeight = 30, kMiddleOfFirstRow = 18;

int startBefore(int end, int work) {
  while (work > 0) work -= isWorkday(--end);
  return end;
}

}  // namespace

bool isWorkday(int day) { return (day + 699) % 7 < 5; }

int endAfter(int start, int work) {
  while (work > 0) work -= isWorkday(start++);
  return start;
}

int workBetween(int start, int end) {
  int work = 0;
  while (start < end) work += isWorkday(start++);
  return work;
}

std::string typedDay(int day) {
  const std::chrono::year_month_day date(std::chrono::floor<std::chrono::days>(march(day)));
  const auto twoDigits = [](unsigned number) { return std::to_string(100 + number).substr(1); };
  return "2027-" + twoDigits(unsigned(date.month())) + "-" + twoDigits(unsigned(date.day()));
}

void TaskModel::take(const std::map<int, Value>& given) {
  const std::map<int, Value> former = values;
  for (const auto& [field, value] : given) values[field] = value;
  if (values == former) return;
  const bool hasEnd = given.contains(kEnd), hasWork = given.contains(kDuration);
  const int start = number(kStart), end = number(kEnd), work = number(kDuration);
  if (hasEnd && (hasWork || (end <= start && !given.contains(kStart)))) {
    if (!given.contains(kStart)) values[kStart] = startBefore(end, work);
  } else if (hasEnd) {
    values[kDuration] = workBetween(start, end);
  } else if (hasWork || given.contains(kStart)) {
    values[kEnd] = endAfter(start, work);
  }
}

TaskModel::Value valueIn(const RecordHandle& record, int field) {
  const FieldValue value = record.DataField(field);
  if (const auto* const date = std::get_if<DateTime>(&value))
    return 1 + static_cast<int>((*date - march(1)) / std::chrono::days(1));
  if (const auto* const number = std::get_if<int>(&value)) return *number;
  const auto* const text = std::get_if<std::string>(&value);
  return text ? *text : std::string();
}

VisitedPlan::VisitedPlan(const Variant& variant) : RandomPlan(variant) {
  chart.SetSize(900, 2000);
  chart.SetVerticalNodeMovementViaTableAllowed(true);
  chart.SetInPlaceEditingOnNodesInTableEnabled(true);
}

void VisitedPlan::showInColumns(std::initializer_list<NodeField> fields) {
  const auto cells =
      chart.TableCollection().Active().TableFormatCollection().FormatByName("StandardList");
  for (int column = 0; const NodeField field : fields)
    cells.FormatField(column++).SetTextDataFieldIndex(field);
}

int VisitedPlan::anyWorkday() {
  const int day = 20 + upTo(20);
  return isWorkday(day) ? day : day + 2;
}

std::string VisitedPlan::postAtRow(int row, const char* command, int x, int belowMiddle,
                                   const char* key) {
  const int y = chart.ComponentRect(YcComponentType::ycListComponent).Top + kMiddleOfFirstRow +
                kRowHeight * row + belowMiddle;
  YcRequest fields{{"cmd", command}, {"x", std::to_string(x)}, {"y", std::to_string(y)}};
  if (key) fields[key] = "1";
  return post(fields);
}

void VisitedPlan::typeIntoRow(int row, NodeField field, const TaskModel::Value& value) {
  const bool isDate = field == kStart || field == kEnd;
  const auto* const number = std::get_if<int>(&value);
  const int x = findCell(field, row);
  // The first one marks the cell, unless it is marked already.
  const std::string answer = postAtRow(row, "click", x);
  if (answer.find("\"editor\":null") != answer.npos) postAtRow(row, "click", x);
  post({{"cmd", "refresh"},
        {"value", !number  ? std::get<std::string>(value)
                  : isDate ? typedDay(*number)
                           : std::to_string(*number)}});
}

// Near the right end of its column, as the left one can have the sign of a group.
int VisitedPlan::findCell(NodeField field, int row) {
  const YcTable table = chart.TableCollection().Active();
  const YcRect area = chart.ComponentRect(YcComponentType::ycListComponent);
  for (int x = area.Right - 1; x >= area.Left; --x) {
    const auto hit = table.IdentifyFormatField(x, area.Top + kMiddleOfFirstRow + kRowHeight * row);
    if (hit && hit->Format.FormatField(hit->FormatFieldIndex).TextDataFieldIndex() == field)
      return x - 10;
  }
  ADD_FAILURE() << "no cell";
  return 0;
}

}  // namespace support
