/*
 * Drives a chart through random edits and then checks that a copy made by freshCopyOf holds the
 * same. For each seed the test sets up a chart, gives it to an Editor, and lets that make 150
 * changes by different routes to nodes, links and, if there are any, teams. Afterwards contentsOf
 * turns both charts into text for comparison, and except in groups their pictures must agree too.
 * The Editor keeps only a reference to the chart and one random engine, so the choices of a run
 * follow from its seed.
 */
#include <gtest/gtest.h>

#include <map>
#include <random>

#include "control/data/predecessor_lists.h"
#include "support/control/random_changes.h"

namespace support {
namespace {

using namespace gantt;

// Dates become their count of ticks, and whatever is neither text, date nor int becomes "-", so an
// empty field still takes a place in its line. The type is lost: the text "5" and the number 5
// read alike.
std::string textOf(const FieldValue& value) {
  if (const auto* const text = std::get_if<std::string>(&value)) return *text;
  if (const auto* const date = std::get_if<DateTime>(&value))
    return std::to_string(date->time_since_epoch().count());
  return std::holds_alternative<int>(value) ? std::to_string(std::get<int>(value)) : "-";
}

// The values of all records by their tables and IDs, and which of them the chart has objects for.
std::string contentsOf(const YcGantt& chart) {
  // The map sorts by keys such as "Maindata 3", so two charts with the same records in another
  // order give the same text.
  std::map<std::string, FieldValues> contents;
  for (const YcDataTable& table : chart.DataTableCollection()) {
    for (const YcDataRecord& record : table.DataRecordCollection()) {
      contents[table.Name() + ' ' + record.ID()] = record.AllData();
    }
  }
  // Naming the key is enough: operator[] adds an entry without values, which says that the node
  // exists.
  for (const YcNode& node : chart.NodeCollection()) contents["node " + node.ID()];
  for (const YcLink& link : chart.LinkCollection()) {
    contents["link " + link.ID()] = {link.PredecessorNode().ID(), link.SuccessorNode().ID()};
  }
  std::string lines;
  for (const auto& [name, values] : contents) {
    lines += name;
    for (const FieldValue& value : values) lines += ' ' + textOf(value);
    lines += '\n';
  }
  return lines;
}

// Calls of every kind on a dozen IDs, so that they often meet.
class Editor {
 public:
  Editor(YcGantt& chart, unsigned seed) : chart_(chart), random_(seed) {}

  // A change may well run into an ID or a team that is taken. Only that exception is expected and
  // swallowed, with changeTeam skipped if it came before; any other ends the test as a failure.
  void change() {
    try {
      below(3) == 0 ? changeLink() : changeNode();
      if (chart_.ExtendedDataTablesEnabled() && below(3) == 0) changeTeam();
    } catch (const YcPrimaryKeyNotUniqueException&) {
    }
    if (below(6) == 0) chart_.EndLoading();
    // The argument is drawn as well, so calls with true and with false don't come in pairs.
    if (below(9) == 0) chart_.SuspendUpdate(below(2) == 0);
    if (below(20) == 0) chart_.RenderPng();
  }

 private:
  // Gives 0 to limit - 1. The limit must be positive, as the remainder by zero is undefined.
  int below(int limit) { return static_cast<int>(random_() % limit); }
  std::string id() { return std::to_string(below(12)); }
  std::string team() { return {static_cast<char>('a' + below(4))}; }
  // The start is day 1 to 20 and the end 0 to 8 days later, so day 28 at the latest, inside the
  // visible month that the test sets.
  FieldValues task() {
    const int start = 1 + below(20);
    const std::string code = std::to_string(1 + below(3)) + (below(2) ? ".1" : "");
    const std::string own = id();
    FieldValues values{own, "Task", march(start), march(start + below(9)), 3, 0, code, team()};
    // A record that replaces a node must bring the fields after the first eight along, or it would
    // give no value for them. If there are just eight, the inserted range is empty.
    if (const YcNode node = chart_.NodeByID(own)) {
      const FieldValues former = node.AllData();  // with its list of predecessors
      values.insert(values.end(), former.begin() + std::ssize(values), former.end());
    }
    return values;
  }
  int firstEndField() const {
    return chart_.DataDefinition()
        .DataDefinitionTable(YcDataTableType::ycRelations)
        .DataDefinitionFieldByName("Predecessor")
        .Index();
  }
  // Puts as many empty values in front as there are fields before the predecessor. With the Note
  // at index 0, {from, to} becomes {empty, from, to}.
  FieldValues link(FieldValues values) const {
    values.insert(values.begin(), firstEndField(), FieldValue());
    return values;
  }
  YcDataRecordCollection records(const char* table) {
    return chart_.DataTableCollection().DataTableByName(table).DataRecordCollection();
  }
  // Lookups may have found nothing, so an empty handle is passed over. The value set is only
  // pending until Update.
  void write(const RecordHandle& record, int field, const FieldValue& value) {
    if (!record) return;
    record.SetDataField(field, value);
    record.Update();
  }

  // The same kinds of change go through the methods of the chart, the records of its table and the
  // handle of a node, so that these routes get mixed. The casts to void drop their different
  // results.
  void changeNode() {
    const YcNode node = chart_.NodeByID(id());
    switch (below(10)) {
      case 0:
        return void(chart_.InsertNodeRecord(task()));
      case 1:
        return void(records("Maindata").Add(task()));
      case 2:
        return void(chart_.UpdateNodeRecord(task()));
      case 3:
        return void(records("Maindata").Update(task()));
      case 4:
        return void(records("Maindata").Remove({id()}));
      case 5:
        return write(node, kId, id());
      case 6:
        return write(node, kTeam, team());
      case 7:
        return void(node && node.Delete());
      case 8:
        return node ? node.SetMarked(true) : void();
      default:
        return void(node && (below(2) ? node.OutlineIndent() : node.OutlineOutdent()));
    }
  }

  // Only between nodes that are there: a file would connect other links later than the chart does.
  void changeLink() {
    const std::string from = id(), to = id();
    if (from == to || !chart_.NodeByID(from) || !chart_.NodeByID(to)) return;
    switch (below(5)) {
      case 0:
        return void(chart_.InsertLinkRecord(link({from, to})));
      case 1:
        return void(records("Relation").Add(link({from, to, "SS", 2})));
      case 2:
        return void(chart_.UpdateLinkRecord(link({from, to, "FF"})));
      case 3:
        return void(chart_.DeleteLinkRecord(link({from, to})));
      default:
        // Moves the far end of a link to another node. The ends differ by the check above, so the
        // link can't lead back to its own predecessor; without an outgoing link, write does
        // nothing.
        return write(chart_.NodeByID(from).OutgoingLinks().FirstLink(), firstEndField() + 1, to);
    }
  }

  void changeTeam() {
    switch (below(4)) {
      case 0:
        return void(records("Teams").Add({team()}));
      case 1:
        return void(records("Teams").Update({team(), id()}));
      case 2:
        return void(records("Teams").Remove({team()}));
      default:
        // Renames a key that records of the first table may refer to; a name in use throws, which
        // change() catches.
        return write(records("Teams").DataRecordByID(team()), 0, team());
    }
  }

  YcGantt& chart_;
  std::mt19937 random_;
};

// Has to run before the Editor starts, which leaves teams alone unless extended tables are
// enabled. The Team field of the first table is tied to the key by the index of that field.
void addTeams(YcGantt& chart) {
  chart.SetExtendedDataTablesEnabled(true);
  const YcDataTableCollection tables = chart.DataTableCollection();
  const YcDataTableFieldCollection fields = tables.Add("Teams").DataTableFieldCollection();
  const YcDataTableField key = fields.Add("Key");
  key.SetPrimaryKey(true);
  fields.Add("Title");
  tables.FirstDataTable()
      .DataTableFieldCollection()
      .DataTableFieldByIndex(kTeam)
      .SetRelationshipFieldIndex(key.DataFieldIndex());
}

// For other changes: --gtest_shuffle --gtest_repeat=100.
TEST(RandomChanges, LeaveWhatASavedFileGivesBack) {
  // Twelve seeds in a row meet each mix of two configurations, with or without teams, and three
  // arrangements once, since seed % 4 decides the first two and seed % 3 the last.
  constexpr int kRuns = 12;
  // Without shuffling the seeds are 0 to 11. With a random seed of 5 they are 60 to 71, so
  // different random seeds never share a run.
  const int first = GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : 0;
  const std::optional<YcArrangementType> arrangements[] = {
      std::nullopt, YcArrangementType::ycArrangementTypeGroupwise,
      YcArrangementType::ycArrangementTypeHierarchical};
  for (int seed = first * kRuns; seed < (first + 1) * kRuns; ++seed) {
    SCOPED_TRACE(seed);
    YcGantt chart(seed % 4 < 2 ? YcConfigurationStorage() : withPredecessorLists());
    chart.YcErrorOccurred([](auto& error) { ADD_FAILURE() << error.Text; });
    chart.SetSize(700, 500);
    chart.SetVisibleProjectStart(march(1));
    chart.SetVisibleProjectEnd(march(31));
    if (seed % 2) addTeams(chart);
    if (const auto arrangement = arrangements[seed % 3]) {
      chart.SetArrangement(*arrangement);
      chart.GroupNodes(true);
    }
    Editor editor(chart, seed);
    for (int step = 0; step < 150; ++step) editor.change();

    YcGantt reloaded = freshCopyOf(chart);
    EXPECT_EQ(contentsOf(reloaded), contentsOf(chart));
    // No record of the first table may lack a visible node, however often nodes were indented,
    // grouped or renamed.
    EXPECT_EQ(chart.NodeCollection().SelectNodes(YcSelectionType::ycAllVisible),
              chart.DataTableCollection().FirstDataTable().DataRecordCollection().Count());

    if (seed % 3 == 1) continue;  // in groups, the order of the rows tells of their history
    // changeNode marks nodes, and contentsOf doesn't compare marks, so they are taken away before
    // the pictures are.
    for (const YcNode& node : chart.NodeCollection()) node.SetMarked(false);
    reloaded.SetSize(700, 500);
    EXPECT_TRUE(areSame(reloaded.RenderPng(), chart.RenderPng()));
  }
}

}  // namespace
}  // namespace support
