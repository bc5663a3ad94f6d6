/*
 * Drives a Gantt chart with random visitor input while a plain model keeps what its fields must
 * then hold. The day functions do the calendar arithmetic for both sides. VisitedPlan turns rows
 * and fields into pixels and posts clicks and text there, and VisitedRows adds tasks, filters,
 * drags and the clipboard. typeAny() changes chart and model together, but after a shift or paste
 * the caller has to update its tasks and links_ before expectTask() and expectLinks() compare them
 * with the chart.
 */
#include "support/control/visited_tasks.h"

namespace support {

using namespace gantt;

namespace {

constexpr int kRowHeight = 30, kMiddleOfFirstRow = 18;

// The reverse of endAfter(): steps back from an exclusive end until enough workdays are passed.
// From 9, a Tuesday, two workdays lead over Monday 8 and the weekend to Friday 5.
int startBefore(int end, int work) {
  while (work > 0) work -= isWorkday(--end);
  return end;
}

}  // namespace

// Day 1 gives 700 % 7 = 0, so remainders 0 to 4 are Monday to Friday. The large offset keeps the
// sum from being negative for days before March, down to -699.
bool isWorkday(int day) { return (day + 699) % 7 < 5; }

// The end is exclusive, the day after the last one worked: two workdays from Friday 5 use 5 and 8
// and give 9. Without work, the end is the start.
int endAfter(int start, int work) {
  while (work > 0) work -= isWorkday(start++);
  return start;
}

// Counts the start but not the end, so it undoes endAfter(): from 5 to 9 there are 2 workdays. It
// is 0 if the end is not behind the start.
int workBetween(int start, int end) {
  int work = 0;
  while (start < end) work += isWorkday(start++);
  return work;
}

std::string typedDay(int day) {
  const std::chrono::year_month_day date(std::chrono::floor<std::chrono::days>(march(day)));
  // Adding 100 and cutting off the first digit keeps the leading zero: 3 becomes 103 and then
  // "03".
  const auto twoDigits = [](unsigned number) { return std::to_string(100 + number).substr(1); };
  return "2027-" + twoDigits(unsigned(date.month())) + "-" + twoDigits(unsigned(date.day()));
}

// Start, end and duration must be there as numbers, even if only a name is given, because all
// three are read once anything has changed.
void TaskModel::take(const std::map<int, Value>& given) {
  const std::map<int, Value> former = values;
  for (const auto& [field, value] : given) values[field] = value;
  // Typing what is there already must not move the other dates.
  if (values == former) return;
  const bool hasEnd = given.contains(kEnd), hasWork = given.contains(kDuration);
  const int start = number(kStart), end = number(kEnd), work = number(kDuration);
  // An end typed at or before the start moves the whole task and keeps its duration. With start 1
  // and work 3, the end 1 leads to the start -4. If start, end and duration are all given, they
  // stay as they are.
  if (hasEnd && (hasWork || (end <= start && !given.contains(kStart)))) {
    if (!given.contains(kStart)) values[kStart] = startBefore(end, work);
  } else if (hasEnd) {
    // A later end stretches the task: from 1 to 9 there are 6 workdays.
    values[kDuration] = workBetween(start, end);
  } else if (hasWork || given.contains(kStart)) {
    values[kEnd] = endAfter(start, work);
  }
}

// Gives a field in the form the model uses, so that both can be compared directly. What is neither
// a date, a whole number nor text becomes an empty string.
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
  // From Saturday this leads to Monday and from Sunday to Tuesday, so one step is enough.
  return isWorkday(day) ? day : day + 2;
}

std::string VisitedPlan::postAtRow(int row, const char* command, int x, int belowMiddle,
                                   const char* key) {
  // Row 2 without an offset is 18 + 60 = 78 pixels below the top of the list.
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
  // Goes from the right so that the first hit is the last pixel of the column. The 10 pixels to
  // its left must still be in the same cell, so columns have to be wider than that.
  for (int x = area.Right - 1; x >= area.Left; --x) {
    const auto hit = table.IdentifyFormatField(x, area.Top + kMiddleOfFirstRow + kRowHeight * row);
    if (hit && hit->Format.FormatField(hit->FormatFieldIndex).TextDataFieldIndex() == field)
      return x - 10;
  }
  ADD_FAILURE() << "no cell";
  return 0;
}

VisitedRows::VisitedRows(const Variant& variant, unsigned seed,
                         std::initializer_list<NodeField> columns)
    : VisitedPlan(variant) {
  // Must come before anything is drawn from the dice, or the same seed would not repeat the same
  // run.
  dice.seed(seed);
  showInColumns(columns);
  chart.SetSize(1500, 2000);
  chart.SetVisibleProjectStart(march(1));
  chart.SetVisibleProjectEnd(march(90));
  chart.SetVerticalNodeMovementAllowed(true);
  chart.SetSelectedNodesMovingTogether(true);
}

// The end is derived from the other two, so the task starts out consistent: start 26, a Friday,
// with 2 days of work ends on 30.
TaskModel VisitedRows::anyTask(const std::string& name) {
  const int start = anyWorkday(), work = 1 + upTo(4);
  return {{{kName, name},
           {kStart, start},
           {kEnd, endAfter(start, work)},
           {kDuration, work},
           {kDone, upTo(100)}}};
}

void VisitedRows::insertRecord(const std::string& id, const TaskModel& task,
                               const std::string& place) {
  // The values stand in the order of the data fields, with the place last.
  chart.InsertNodeRecord({id, std::get<std::string>(task.values.at(kName)),
                          march(task.number(kStart)), march(task.number(kEnd)),
                          task.number(kDuration), task.number(kDone), place});
  log_ += "\n" + id + " " + place + ", done " + std::to_string(task.number(kDone));
}

void VisitedRows::addFilter(const std::string& name, NodeField field, YcOperator comparison,
                            const std::string& value) {
  const YcFilterSubCondition condition = chart.FilterCollection().Add(name).AddSubCondition(-1);
  condition.SetDataFieldIndex(field);
  condition.SetOperator(comparison);
  condition.SetComparisonValueAsString(value);
}

void VisitedRows::setFilter(const std::string& name) {
  log_ += "\nfilter " + name;
  chart.SetDataFilter(name.empty() ? YcFilter() : chart.FilterCollection().FilterByName(name));
}

void VisitedRows::saveAndOpen() {
  log_ += "\nsave and open";
  // Has to live until the file has been opened again.
  const ScratchFolder folder;
  chart.Save(folder / "plan.csv");
  chart.Open(folder / "plan.csv");
}

void VisitedRows::mark(const std::set<std::string>& ids) {
  for (const YcNode& node : chart.NodeCollection()) node.SetMarked(false);
  for (const std::string& id : ids) {
    chart.NodeByID(id).SetMarked(true);
    log_ += " " + id;
  }
}

void VisitedRows::typeAny(int row, const std::string& id, NodeField field, TaskModel& task) {
  // The end is counted from the current start and so lies behind it. Thus take() changes the
  // duration here and does not move the start.
  const TaskModel::Value value = field == kStart ? TaskModel::Value(anyWorkday())
                                 : field == kEnd
                                     ? TaskModel::Value(endAfter(task.number(kStart), 1 + upTo(5)))
                                 : field == kDuration ? TaskModel::Value(1 + upTo(6))
                                 : field == kDone     ? TaskModel::Value(upTo(100))
                                                  : TaskModel::Value(std::string(1 + upTo(9), 'n'));
  const auto* const number = std::get_if<int>(&value);
  log_ += "\ntype " + (number ? std::to_string(*number) : std::get<std::string>(value)) +
          " into field " + std::to_string(field) + " of " + id;
  // The log is written before this, so a failure while typing shows the step that caused it.
  typeIntoRow(row, field, value);
  task.take({{field, value}});
}

bool VisitedRows::shiftByWeek(const std::string& id, bool isBack) {
  constexpr int kWidthOfWeek = 77;
  log_ += "\nshift " + id + (isBack ? " back" : " forth");
  const YcRect diagram = chart.ComponentRect(YcComponentType::ycDiagramComponent);
  const YcPoint bar = chart.NodeByID(id)
                          .GetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                                             YcNodeReferencePoint::ycNRPCenterCenter)
                          .value();
  const int x = diagram.Left + bar.X;
  // Only the middle of the bar counts, as the drag begins there. The attempt is in the log even if
  // nothing is dragged.
  if (x < diagram.Left || x >= diagram.Right) return false;
  drag(x, diagram.Top + bar.Y, isBack ? -kWidthOfWeek : kWidthOfWeek);
  return true;
}

void VisitedRows::cutOrCopy(bool cuts) {
  log_ += cuts ? ", cut" : ", copy";
  post({{"cmd", "key"}, {"key", cuts ? "88" : "67"}, {"control", "1"}});
}

void VisitedRows::pasteBeside(bool isAfter) {
  log_ += isAfter ? ", paste behind" : ", paste before";
  post({{"cmd", "key"}, {"key", "86"}, {"control", "1"}, {"shift", isAfter ? "1" : "0"}});
  mark({});  // the copies, which would go along with the next drag
}

// Finds the IDs that the chart gave to new tasks. Those that are not known must be numbers, since
// std::stoi throws otherwise; as numbers, 9 comes before 10.
std::set<int> VisitedRows::idsBut(const std::function<bool(const std::string& id)>& isKnown) const {
  std::set<int> ids;
  for (const YcNode& node : chart.NodeCollection())
    if (!isKnown(node.ID())) ids.insert(std::stoi(node.ID()));
  return ids;
}

void VisitedRows::copyLinks(const std::set<Link>& links,
                            const std::map<std::string, std::string>& copyOf) {
  // With links 1-2 and 2-3 and copies 7 of 1 and 8 of 2, only 7-8 is added, as 3 has no copy.
  for (const auto& [from, to] : links)
    if (copyOf.contains(from) && copyOf.contains(to))
      links_.emplace(copyOf.at(from), copyOf.at(to));
}

void VisitedRows::forgetLinksOf(const std::string& id) {
  std::erase_if(links_, [&](const Link& link) { return link.first == id || link.second == id; });
}

void VisitedRows::expectTask(const std::string& id, const std::map<int, TaskModel::Value>& values,
                             bool isInSight) {
  SCOPED_TRACE("task " + id);
  const YcNode node = chart.NodeByID(id);
  // Leaves only this method, before the fields of a missing node are read; the test itself goes
  // on.
  ASSERT_TRUE(node);
  for (const auto& [field, value] : values)
    EXPECT_EQ(valueIn(node, field), value) << "field " << field;
  EXPECT_EQ(node.NodeRowInView(), isInSight);
}

void VisitedRows::expectLinks() const {
  // As a set, it compares which tasks are linked, whatever the order of the links.
  std::set<Link> links;
  for (const YcLink& link : chart.LinkCollection())
    links.emplace(link.PredecessorNode().ID(), link.SuccessorNode().ID());
  EXPECT_EQ(links, links_);
}

std::string VisitedRows::shownTasks() const {
  const YcNodeCollection shown = chart.NodeCollection();
  shown.SelectNodes(YcSelectionType::ycAllVisible);
  std::string ids;
  for (const YcNode& node : shown) ids += node.ID() + ' ';
  return ids;
}

}  // namespace support
