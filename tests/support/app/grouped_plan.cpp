/*
 * Builds on the chart fixture a plan whose bars are grouped by fields, by records of other tables,
 * or as an outline. The definition gains department, unit and phase fields and two tables, and the
 * configuration gains the looks of summaries and headings. Tests load jobs, drop nodes on rows,
 * and read the outcome as short texts: the names in each table row, or the days a node spans.
 * Names come from nameOf() throughout, so group() and tableRows() agree on them.
 */
#include "support/app/grouped_plan.h"

#include <cmath>
#include <stdexcept>

#include "app/appearance/tables/band_box.h"
#include "app/appearance/tables/table_handler.h"
#include "app/data/data_table_handler.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/outline.h"
#include "app/grouping/operations/outline_moves.h"
#include "app/grouping/operations/regrouping.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/records.h"

namespace support {
namespace {

using namespace app;

// Inserts the new fields and tables ahead of the relation table by replacing that table's line
// with a text that ends in the same line. The fields take positions 9 to 11, where Job puts their
// values. Being static, the text outlasts the views that refer to it.
const Text& groupedDefinition() {
  static const Text definition = replaceAll(kPlanDefinition, u"202;Relation;1\n",
                                            uR"(1;Department;9;A32;0101
1;Unit;10;A32;0101
1;Phase;11;A32;0101;Phases:ID
203;Projects;2
3;ID;0;A32;0101
3;Name;1;A100;0101
403;0
204;Phases;3
4;ID;0;A32;0101
4;Name;1;A100;0101
4;Project;2;A32;0101;Projects:ID
404;0
202;Relation;1
)");
  return definition;
}

// The field numbers are positions in the values of a Job: 2 and 3 are its dates, 6 its code, 7 its
// team and 9 its department. Changing the order there means changing them here. As written,
// grouping is by department and then team, and the hierarchy follows the code.
constexpr TextView kGroupLooks = uR"(
[Filter_3]
FilterName=Summaries
Condition=SB_GRPLVL#0
Table=Maindata
[Layer_4]
Name=Summary
Type=YC_RECTANGLE_LAYER
FilterName=Summaries
Dates=2,3
Height=160
[Layer_Format_4]
FormatName=Summary
LayoutString=[[$00]]
Fields=-1
[Layer_Highlight_4]
HighlightName=Summary
FillPattern=YC_NO_PATTERN
PatternBackground=RGB(59,69,89)
LineType=YC_NONE

[Table_1_Highlight_3]
HighlightName=Subtitle_1
HighlightID=RY_GROUPED_LEVEL_1
FormatName=Subtitle
[Table_1_Highlight_4]
HighlightName=Collapsed_1
HighlightID=RY_COLLAPSED_LEVEL_1
FormatName=Subtitle
[Table_1_Highlight_5]
HighlightName=Hierarchy
HighlightID=RY_HIERARCHY
FormatName=Parent
[Table_1_Format_3]
FormatName=Subtitle
LayoutString=[[$00//$01//$02//$03]]
NoOfTableColumns=4
Fields=<GROUP_TITLE>,2,3,-1
FieldFontsSizes=9,9,9,9
FieldFontsBodies=YC_BOLD,YC_BOLD,YC_BOLD,YC_BOLD
FieldVerAlignments=YC_CENTER,YC_CENTER,YC_CENTER,YC_CENTER
LeftFieldMargin=150,150,150,150
[Table_1_Format_4]
FormatName=Parent
LayoutString=[[$00//$01//$02//$03]]
NoOfTableColumns=4
Fields=1,2,3,-1
FieldFontsSizes=9,9,9,9
FieldFontsBodies=YC_BOLD,YC_BOLD,YC_BOLD,YC_BOLD
FieldVerAlignments=YC_CENTER,YC_CENTER,YC_CENTER,YC_CENTER
LeftFieldMargin=150,150,150,150

[Grouping]
GroupingOn=YES
Arrangement=1
[Hierarchy_1]
Name=Hierarchy_1
BarHierarchyBy=YES:6
BarHierarchySummaryBars=YES
NodesInOneLine=NO
[GroupingLevel_1]
Name=Top
BarGroupBy=YES:9
BarSummaryBarsVisible=YES
NodesInOneLine=NO
[GroupingLevel_2]
Name=Second
BarGroupBy=YES:7
BarSummaryBarsVisible=YES
NodesInOneLine=NO
)";

// The result is written after kGroupLooks and so overrides it: the outline changes the
// arrangement, byFields keeps everything, and byRecords gives both levels other keys and turns on
// the extended tables.
TextView changesFor(GroupedPlan::Grouping grouping) {
  switch (grouping) {
    case GroupedPlan::Grouping::outline: return u"[Grouping]\nArrangement=2\n";
    case GroupedPlan::Grouping::byFields: return {};
    case GroupedPlan::Grouping::byRecords: break;
  }
  return u"[Parameter]\nExtendedDataTables=YES\n"
         u"[GroupingLevel_1]\nBarGroupBy=YES:20001\n[GroupingLevel_2]\nBarGroupBy=YES:30001\n";
}

// Begins a loading phase and leaves it open, so that several records and the jobs can go in before
// endLoading(). The table has to be one that the definition names.
RyNode* addRecordTo(GroupedPlan& plan, TextView table, FieldValues values) {
  plan.project().beginLoading();
  RyNode* const record = plan.project()
                             .getDataTableHandler()
                             .getDataTableByName(table)
                             ->getDataRecordCollection()
                             ->insertDataRecord(std::move(values));
  if (record) plan.project().getLogicModule().AddRecordToInsertedRecordTable(*record);
  return record;
}

}  // namespace

Job::operator RecordValue() const {
  // A start of 0 means a job without dates: the end is left empty too, whatever its value, though
  // the duration is still end - start.
  const auto dayOrNone = [&](int day) { return start ? FieldValue(planDay(day)) : FieldValue(); };
  // The empty value holds position 8, so that the department lands on field 9.
  return FieldValues{fromUtf8(id),   fromUtf8(name.empty() ? id : name),
                     dayOrNone(start), dayOrNone(end),
                     end - start,    done,
                     fromUtf8(code), fromUtf8(team),
                     FieldValue(),   fromUtf8(department),
                     fromUtf8(unit), fromUtf8(phase)};
}

// Later texts win over earlier ones, so a test can override both the looks and the chosen
// grouping.
GroupedPlan::GroupedPlan(Grouping grouping, TextView changes)
    : ChartFixture(Texts{.changes = Text(kGroupLooks).append(changesFor(grouping)).append(changes),
                         .definition = groupedDefinition()}) {}

// Groups and outlines move nodes by different operations. For groups, any outcome other than
// placed counts as refused; in an outline the drop is checked first, and its spot is worked out
// when it is allowed.
bool GroupedPlan::drop(RyLogicNode& node, const RowDrop& drop) {
  if (groups().getCurrentState() != RyBarGroupingState::hierarchy)
    return dropNode(groups(), node, drop) == Regrouping::placed;
  return mayTakeDrop(groups(), drop) && moveInOutline(groups(), node, spotOfDrop(groups(), drop));
}

// Ends the loading phase for projects and phases added before it as well.
void GroupedPlan::load(const std::vector<Job>& jobs) {
  for (const Job& job : jobs) addNode(job);
  endLoading();
}

RyNode* GroupedPlan::addProject(const std::string& id, const std::string& name) {
  return addRecordTo(*this, u"Projects", {fromUtf8(id), fromUtf8(name)});
}

RyNode* GroupedPlan::addPhase(const std::string& id, const std::string& name,
                              const std::string& project) {
  return addRecordTo(*this, u"Phases", {fromUtf8(id), fromUtf8(name), fromUtf8(project)});
}

RyBarGroup& GroupedPlan::group(const std::string& name) const {
  for (RyBarGroup* const group : groups().getGroups()) {
    if (nameOf(*group->getNode()) == name) return *group;
  }
  throw std::runtime_error("there is no group " + name);
}

// While bars are grouped, a heading is named by its group key, with "A|B" written as "A/B". In
// other states a node that heads a group goes by its record's ID, like the rest.
std::string GroupedPlan::nameOf(const RyLogicNode& node) const {
  if (node.getHeadedGroup() && chart().getGroupingState() == RyBarGroupingState::grouping) {
    return toUtf8(replaceAll(node.getHeadedGroup()->getGroupKey(), u"|", u"/"));
  }
  return toUtf8(node.getRecord()->getIDString());
}

// Gives the rows from the top, such as "Sales, A+B, C", where A and B share the second row.
// Headings of groups are added to the nodes by hand while bars are grouped.
std::string GroupedPlan::tableRows() const {
  chart().getTableHandler().makeAllRows();
  std::vector<RyLogicNode*> nodes = project().records().getAllNodes();
  if (chart().getGroupingState() == RyBarGroupingState::grouping) {
    for (const RyBarGroup* group : groups().getGroups()) nodes.push_back(group->getNode());
  }
  std::vector<std::string> rows;
  for (const RyLogicNode* node : nodes) {
    const int row = tableRowOf(*node) - chart().rows().getFirstDiagramRow();
    // A node without a placed box has row 0, which is negative here once the first row's number is
    // taken off.
    if (row < 0) continue;
    // Nodes come in record order rather than row order, so the list grows as needed; a row that
    // nobody fills stays an empty text.
    if (row >= std::ssize(rows)) rows.resize(row + 1);
    rows[row] += (rows[row].empty() ? "" : "+") + nameOf(*node);
  }
  std::string joined;
  // The first row is told by its address, not by an empty result, because it may itself be empty:
  // "" and "A" give ", A".
  for (const std::string& row : rows) joined += (&row == rows.data() ? "" : ", ") + row;
  return joined;
}

// Any of the node's band boxes will do to find its row; 0 stands for no box or one that is not
// placed.
int GroupedPlan::tableRowOf(const RyLogicNode& node) const {
  const RyBandBox* const box = node.getAnyBandBox();
  if (!box || !box->get(BoxAttr::isPlaced)) return 0;
  Cell cell(chart().getGfChart());
  box->fill(BoxAttr::firstPosition, cell);
  return cell.row();
}

std::string GroupedPlan::daysOf(const GfDCUser* node) const {
  const auto dayIn = [&](int field) {
    const double date = node->readSecondsEntry(field).value_or(0);
    // Calculated in double, so dates before day 1 come out negative instead of wrapping round.
    // Rounding absorbs a clock change: 38 days and 23 hours count as 39 and give day 40.
    return date == 0 ? "" : std::to_string(1 + std::lround((date - seconds(1)) / (24 * 60 * 60)));
  };
  // The null check has to come first, as dayIn() uses the node. A missing start gives an empty
  // text, a missing end something like "1-".
  if (!node || dayIn(PlanField::start).empty()) return {};
  return dayIn(PlanField::start) + "-" + dayIn(PlanField::end);
}

}  // namespace support
