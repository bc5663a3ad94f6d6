// Visitors drag, type and delete in grouped plans. A plain model knows what each field must be: a
// task stands where its values say, and a place gives it only those that it stands for.
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <variant>

#include "support/control/visited_tasks.h"

namespace gantt {
namespace {

using namespace support;

using Value = TaskModel::Value;

// One line of the table as the model sees it. An empty task marks a title, and only titles have
// their group set.
struct Row {
  std::string task;            // or else it is the title of a group
  std::map<int, Value> place;  // the fields by which its groups are made, with their values
  YcGroup group = {};
};

// Plays random changes on a chart and on the model in tasks_ side by side. After each step
// expectAllInPlace() compares the two, so each action must change both or neither.
class Visitors : VisitedPlan {
 public:
  explicit Visitors(unsigned seed) : VisitedPlan({"", ""}) {
    // Must come before the first draw, or a seed wouldn't repeat the same plan.
    dice.seed(seed);
    chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
    showInColumns(kColumns);

    std::ranges::shuffle(levels_, dice);
    // Leaves one to three fields to group by, in random order.
    levels_.resize(1 + upTo(2));
    if (heads()) {
      // Removed first so that the team can't occur twice. It has to be the first level, because
      // only that one can be made of records.
      std::erase(levels_, kTeam);
      levels_.insert(levels_.begin(), kTeam);
      makeTeamsRecords();
    }
    // The first level uses the key of the team records when there are any, though levels_ still
    // says kTeam there.
    for (std::size_t level = 0; level < levels_.size(); ++level)
      chart.SetGroupingField(level, level == 0 && teams_ ? *teams_ : levels_[level]);
    for (int task = 0; task < 8; ++task) insert();
    chart.EndLoading();
    chart.GroupNodes(true);
  }

  // Stops at the first failure, as the model and the chart would drift further apart from then on.
  void run(int steps) {
    expectAllInPlace();
    for (int step = 0; step < steps && !testing::Test::HasFailure(); ++step) {
      // Read anew in each step, because the last one may have moved, folded or added rows. It
      // can't be empty: there are eight tasks, and each has a row or lies below a title that has
      // one.
      const std::vector<Row> rows = readRows();
      const int row = upTo(rows.size() - 1);
      const int what = upTo(9);
      if (rows[row].task.empty()) {
        // A title is folded or renamed; tasks are dragged, typed into or, least often, deleted.
        what < 5 ? fold(rows[row].group) : rename(rows, rows[row]);
      } else if (what < 6) {
        drag(rows, row, upTo(rows.size() - 1));
      } else if (what < 9) {
        type(rows[row].task, row, oneOf(kColumns));
      } else {
        log_ += "\ndelete " + rows[row].task;
        chart.NodeByID(rows[row].task).Delete();
        tasks_.erase(rows[row].task);
        // Replaces the deleted task, so the number of tasks stays at eight.
        insert();
        chart.EndLoading();
      }
      // Tells the whole history up to here when a check fails.
      SCOPED_TRACE(log_);
      expectAllInPlace();
    }
  }

 private:
  static constexpr std::initializer_list<NodeField> kColumns{kCode, kStart, kEnd, kTeam};

  void makeTeamsRecords() {
    // Comes first, since the groups of the first level need a second table next to that of the
    // tasks.
    chart.SetExtendedDataTablesEnabled(true);
    const YcDataTableCollection tables = chart.DataTableCollection();
    const YcDataTable table = tables.Add("Teams");
    const YcDataTableField name = table.DataTableFieldCollection().Add("Name");
    name.SetPrimaryKey(true);
    // From here on a value in teams_ tells the other methods that the first level is made of
    // records.
    teams_ = name.DataFieldIndex();
    tables.DataTableByName("Maindata")
        .DataTableFieldCollection()
        .DataTableFieldByName("Team")
        .SetRelationshipFieldIndex(*teams_);
    for (const char* team : {"Masons", "Roofers"}) table.DataRecordCollection().Add({team});
  }

  // "Plumbers" have no record.
  std::string anyText(int field) {
    return field == kTeam ? oneOf<std::string>({"Masons", "Roofers", "Plumbers", ""})
                          : oneOf<std::string>({"Adler", "Berg", ""});
  }

  // Gives the same values to the model and to the chart. The model holds days as plain numbers,
  // which march() turns into dates for the chart.
  void insert() {
    const std::string id = std::to_string(++lastId_);
    const int start = anyWorkday(), work = 1 + upTo(4);
    const std::string code = anyText(kCode), team = anyText(kTeam);
    const int end = endAfter(start, work);
    tasks_[id] = {{{kStart, start}, {kEnd, end}, {kDuration, work}, {kCode, code}, {kTeam, team}}};
    chart.InsertNodeRecord({id, id, march(start), march(end), work, 0, code, team});
    log_ += "\ninsert " + id + ": " + std::to_string(start) + "-" + std::to_string(end) + " " +
            code + "/" + team;
  }

  // The fields by which the task is grouped. Deeper levels have no group for an empty value.
  std::vector<int> levelsOf(const TaskModel& task) const {
    std::vector<int> fields;
    for (const int field : levels_) {
      const Value& value = task.values.at(field);
      const bool hasRecord = value == Value("Masons") || value == Value("Roofers");
      // On a level of records a team without one ends the search at once, so "Plumbers" or "" has
      // no group at all. Without records the first level takes an empty value as a group of its
      // own. Deeper down an empty value ends the levels: with team and code, "Masons" and "" give
      // the team only.
      if (fields.empty() && teams_ ? !hasRecord : !fields.empty() && value == Value("")) break;
      fields.push_back(field);
    }
    return fields;
  }

  // As the table shows them, from the top.
  std::vector<Row> readRows() {
    std::vector<Row> rows;
    for (const std::string& id : idsInSight()) {
      // Tasks without a group stand at the top. They exist only when teams have records, so a task
      // dropped there loses its team and keeps its other values.
      if (!chart.NodeByID(id).SuperGroup()) rows.push_back({id, {{kTeam, ""}}});
    }
    addRows(chart.GroupCollection(), {}, rows);
    return rows;
  }
  // Adds a title, then its own tasks, then the groups below it, in the order of the table. The
  // place grows by one field per level, and the copy keeps it from leaking into the next group.
  void addRows(const YcGroupCollection& groups, const Row& above, std::vector<Row>& rows) {
    for (const YcGroup& group : groups) {
      Row row = above;
      const int field = levels_[group.GroupingLevel()];
      const YcNode member = group.NodeCollection().FirstNode();
      // A group that has lost its tasks still has its value.
      row.place[field] = member ? tasks_.at(member.ID()).values.at(field) : valueOf(group, field);
      row.group = group;
      rows.push_back(row);
      // A folded group shows its title only, neither tasks nor groups.
      if (group.Collapsed()) continue;
      for (const std::string& id : idsInSight()) {
        if (chart.NodeByID(id).SuperGroup() == group) rows.push_back({id, row.place});
      }
      addRows(group.SubGroups(), row, rows);
    }
  }
  std::vector<std::string> idsInSight() {
    const YcNodeCollection nodes = chart.NodeCollection();
    nodes.SelectNodes(YcSelectionType::ycAllVisible);
    std::vector<std::string> ids;
    for (const YcNode& node : nodes) {
      if (node.NodeRowInView()) ids.push_back(node.ID());
    }
    return ids;
  }
  // Codes and teams can be read from the name of the group; dates and durations need its record,
  // since the name is only their text.
  static Value valueOf(const YcGroup& group, int field) {
    if (field == kCode || field == kTeam) return group.Name();
    return valueIn(group.DataRecord(), field);
  }

  // Groups that have lost their tasks can get dates that contradict each other, such as a start
  // behind the end. The chart puts those of a task in order there.
  static bool hasPossibleDates(const std::map<int, Value>& place) {
    // With only one of the two dates the other can follow, so nothing contradicts.
    if (!place.contains(kStart) || !place.contains(kEnd)) return true;
    const int start = std::get<int>(place.at(kStart)), end = std::get<int>(place.at(kEnd));
    // An end on or before the start counts as no work: from 10 to 8 gives 0, which is refused
    // without a duration and matches only a duration of 0. With a duration of 3, dates with 4 days
    // of work between them are refused too.
    const int work = end > start ? workBetween(start, end) : 0;
    return place.contains(kDuration) ? place.at(kDuration) == Value(work) : work > 0;
  }

  void drag(const std::vector<Row>& rows, int from, int to) {
    // Returns before anything is logged or sent, so chart and model both stay as they were.
    if (!hasPossibleDates(rows[to].place)) return;
    log_ += "\ndrag " + rows[from].task + " from row " + std::to_string(from) + " to " +
            std::to_string(to);
    postAtRow(from, "mouseldown", 60);
    postAtRow(to, "mouselup", 60);
    // A drop within the same place gives the task nothing new. Otherwise it takes the fields of
    // the levels that the row stands for, and the model works out what follows from them.
    if (rows[to].place != rows[from].place) tasks_.at(rows[from].task).take(rows[to].place);
  }

  void type(const std::string& id, int row, NodeField field) {
    TaskModel& task = tasks_.at(id);
    // The end is counted from the present start with at least one day of work, so it can't come
    // before it.
    const Value value = field == kStart ? Value(anyWorkday())
                        : field == kEnd ? Value(endAfter(task.number(kStart), 1 + upTo(5)))
                                        : Value(anyText(field));
    const auto* const day = std::get_if<int>(&value);
    log_ += "\ntype " + (day ? std::to_string(*day) : std::get<std::string>(value)) + " into " + id;
    typeIntoRow(row, field, value);
    // Typing what is there already changes nothing, so the model isn't asked to work out its dates
    // again.
    if (task.values[field] != value) task.take({{field, value}});
  }

  // Changes no task, so the model isn't touched; only the rows in view must follow.
  void fold(const YcGroup& group) {
    log_ += "\nfold " + group.Name();
    group.SetCollapsed(!group.Collapsed());
  }

  void rename(const std::vector<Row>& rows, const Row& title) {
    const int level = title.group.GroupingLevel(), field = levels_[level];
    // Titles made of team records are left out, as their name is the key of a record and not a
    // field of the tasks.
    if (level == 0 && teams_) return;
    const bool isDate = field == kStart || field == kEnd;
    const Value value = isDate               ? Value(anyWorkday())
                        : field == kDuration ? Value(1 + upTo(5))
                                             : Value(oneOf<std::string>({"Conrad", "Dorn"}));
    // The title takes text, so a day has to be written as a user would type it, while the model
    // gets the number.
    const std::string name = isDate               ? typedDay(std::get<int>(value))
                             : field == kDuration ? std::to_string(std::get<int>(value))
                                                  : std::get<std::string>(value);
    std::map<int, Value> place = title.place;
    place[field] = value;
    // Compares the whole place, so the same name below another group doesn't count. The neighbours
    // of a title in view are in view too, so rows is enough to find them.
    const bool isTaken = std::ranges::any_of(
        rows, [&](const Row& row) { return row.task.empty() && row.place == place; });
    log_ += "\nrename " + title.group.Name() + " to " + name;
    // Collected before the name is set, because the tasks may be in another group afterwards.
    std::vector<std::string> members;
    for (const YcNode& node : title.group.NodeCollection()) members.push_back(node.ID());
    title.group.SetName(name);
    for (const std::string& id : members) {
      // A name that is taken must leave the tasks as they were, so the model keeps its values.
      if (!isTaken) tasks_.at(id).take({{field, value}});
    }
  }

  void expectAllInPlace() {
    // Finds nodes that the chart has too many, which the loop over the model would miss.
    EXPECT_EQ(chart.NodeCollection().Count(), std::ssize(tasks_));
    for (const auto& [id, task] : tasks_) {
      SCOPED_TRACE("task " + id);
      const YcNode node = chart.NodeByID(id);
      for (const auto& [field, value] : task.values)
        EXPECT_EQ(valueIn(node, field), value) << field;

      const std::vector<int> levels = levelsOf(task);
      YcGroup group = node.SuperGroup();
      // The deepest group must lie on the last level that the values allow: two levels mean a
      // group on level 1, none means no group.
      EXPECT_EQ(group ? group.GroupingLevel() + 1 : 0, std::ssize(levels));
      bool isOpen = true;
      for (; group; group = group.SuperGroup()) {
        // One folded group anywhere above is enough to hide the row.
        isOpen &= !group.Collapsed();
        const int field = levels_[group.GroupingLevel()];
        // Looks from the side of the group too: a stranger in it would not show in the fields of
        // this task alone.
        for (const YcNode& other : group.NodeCollection())
          EXPECT_EQ(valueIn(other, field), task.values.at(field))
              << other.ID() << " is in its group";
      }
      EXPECT_EQ(node.NodeRowInView(), isOpen);
    }
  }

  std::vector<int> levels_{kStart, kEnd, kDuration, kCode, kTeam};
  std::optional<int> teams_;  // the key of the records that are groups, if there are any
  std::map<std::string, TaskModel> tasks_;
  // The first task is "101", so the IDs keep three digits for a long time.
  int lastId_ = 100;
  std::string log_;
};

TEST(Visitors, ChangeOfATaskWhatItsNewPlaceStandsFor) { runVisitors<Visitors>(20, 40); }

}  // namespace
}  // namespace gantt
