// Tasks name their team, and teams their trade. The chart shows the tasks that are not finished,
// grouped by team and coloured by trade. It writes related_tables.png into the folder that it is
// given.
#include <gantt/gantt.h>

#include <fstream>

using namespace gantt;
using namespace std::chrono;

namespace {

// Of the built-in table of nodes.
constexpr int kDone = 5;
// Fields count from 0: in the records of addTasks this is the last value, behind the outline code
// that is left empty.
constexpr int kTeam = 7;

// Its first field is its key.
YcDataTable addTable(const YcGantt& chart, const char* name,
                     std::initializer_list<const char*> fields) {
  // The key goes to the first name in the list, so the order of the names matters and the list
  // must not be empty.
  const YcDataTable table = chart.DataTableCollection().Add(name);
  for (const char* const field : fields) table.DataTableFieldCollection().Add(field);
  table.DataTableFieldCollection().FirstDataTableField().SetPrimaryKey(true);
  return table;
}

YcDataTableField fieldOf(const YcDataTable& table, const char* name) {
  return table.DataTableFieldCollection().DataTableFieldByName(name);
}

void addTasks(YcGantt& chart) {
  // Takes a real day of the month, so it must stay within 1 to 31.
  const auto march = [](int day) { return local_days{2027y / 3 / day}; };
  // The only task at 100, and so the only one that showOnlyOpenTasks hides. The Masons still keep
  // two tasks in their group.
  chart.InsertNodeRecord({"1", "Survey", march(1), march(3), 2, 100, {}, "Masons"});
  chart.InsertNodeRecord({"2", "Foundations", march(3), march(10), 5, 60, {}, "Masons"});
  chart.InsertNodeRecord({"3", "Walls", march(10), march(20), 8, 0, {}, "Masons"});
  chart.InsertNodeRecord({"4", "Rafters", march(22), march(26), 4, 0, {}, "Roofers"});
  chart.InsertNodeRecord({"5", "Tiles", march(26), march(31), 3, 0, {}, "Roofers"});
  chart.InsertNodeRecord({"6", "Site power", march(2), march(6), 4, 25, {}, "Electricians"});
  chart.InsertNodeRecord({"7", "Wiring", march(17), march(27), 8, 0, {}, "Electricians"});
  chart.InsertLinkRecord({"3", "4"});
}

// Colours a bar by the value that the field has for its task. The field may belong to a related
// table: for Rafters the team is Roofers, their trade is "S", and the record "S" has the title
// "Shell", which gives 0xFFE8A87C.
void colourBy(const YcGantt& chart, const YcDataTableField& field) {
  const YcMap colours = chart.MapCollection().Add("Trades");
  // Naming std::pair in the first entry gives the list its element type, so the second can do with
  // braces. The texts are titles of trades, so the field passed in must be "Title"; the codes "S"
  // and "B" would match no entry.
  for (const auto& [trade, colour] : {std::pair("Shell", 0xFFE8A87C), {"Services", 0xFF8FCB9B}}) {
    const YcMapEntry entry = colours.CreateEntry();
    entry.SetDataFieldValue(trade);
    entry.SetColor(colour);
  }
  const YcLayer bar = chart.LayerCollection().LayerByName("Task");
  bar.SetBackgroundColorDataFieldIndex(field.DataFieldIndex());
  bar.SetBackgroundColorMapName("Trades");
}

void showOnlyOpenTasks(YcGantt& chart) {
  const YcFilter open = chart.FilterCollection().Add("Open");
  const YcFilterSubCondition condition = open.AddSubCondition(0);
  condition.SetDataFieldIndex(kDone);
  // An integer comparison: 25 and 60 are below 100, while as texts they would come after it.
  condition.SetOperator(YcOperator::ycIntLess);
  condition.SetComparisonValueAsString("100");
  chart.SetDataFilter(open);
}

}  // namespace

int main(int count, char** arguments) {
  YcGantt chart;
  chart.SetSize(1000, 340);
  // Comes before the calls of addTable, which add tables beside the built-in ones.
  chart.SetExtendedDataTablesEnabled(true);

  const YcDataTable tasks = chart.DataTableCollection().DataTableByName("Maindata");
  const YcDataTable teams = addTable(chart, "Teams", {"Name", "Trade"});
  const YcDataTable trades = addTable(chart, "Trades", {"Code", "Title"});
  // A relation leads from the field that names a record to the key of the table that holds it.
  // These two form the chain from task to team to trade on which the colours rest.
  fieldOf(tasks, "Team").SetRelationshipFieldIndex(fieldOf(teams, "Name").DataFieldIndex());
  fieldOf(teams, "Trade").SetRelationshipFieldIndex(fieldOf(trades, "Code").DataFieldIndex());

  // Records go in only once the fields, keys and relations stand, because tables change only while
  // they have no records. The values follow the order of the names given to addTable.
  trades.DataRecordCollection().Add({"S", "Shell"});
  trades.DataRecordCollection().Add({"B", "Services"});
  teams.DataRecordCollection().Add({"Masons", "S"});
  teams.DataRecordCollection().Add({"Roofers", "S"});
  teams.DataRecordCollection().Add({"Electricians", "B"});
  addTasks(chart);
  chart.EndLoading();

  chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  // Groups by the team's name, which the task itself holds, so this needs no relation.
  chart.SetGroupingField(0, kTeam);
  chart.GroupNodes(true);
  showOnlyOpenTasks(chart);
  colourBy(chart, fieldOf(trades, "Title"));

  const std::string folder = count > 1 ? arguments[1] : ".";
  std::ofstream(folder + "/related_tables.png", std::ios::binary) << chart.RenderPng();
}
