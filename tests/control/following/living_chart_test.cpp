// What follows a change: rows, curves, files and the time scale of a chart that visitors, programs
// and handlers have worked on are those of a new one with the same configuration and records.

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <iterator>
#include <vector>

#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/diagram_end.h"
#include "app/model/chart/nodes/emphasis.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/settings/client.h"
#include "control/base/conversions.h"
#include "control/gantt/session.h"
#include "support/control/random_changes.h"
#include "wrapper/chart.h"
#include "wrapper/places.h"

namespace support {
namespace {

using namespace gantt;

// press() sends these as text, together with the control key, in the form in which the control
// takes its other commands.
constexpr const char* kCopy = "67";
constexpr const char* kPaste = "86";
constexpr const char* kCut = "88";

// With those below others.
std::vector<YcGroup> allGroups(const YcGroupCollection& groups) {
  // Depth first, with a group just before those in it, so the top groups keep their order. The
  // collection of a lowest group is empty, which ends the recursion.
  std::vector<YcGroup> all;
  for (const YcGroup& group : groups) {
    all.push_back(group);
    std::ranges::copy(allGroups(group.SubGroups()), std::back_inserter(all));
  }
  return all;
}

// Gives the notes in the order of their collection, so two charts agree only if that order agrees
// too. A note that stands by itself shows an empty ID between the quotes.
std::string notesOf(const YcGantt& chart) {
  std::string notes;
  for (const YcBox& note : chart.BoxCollection()) {
    const YcPoint offset = note.GetXYOffset().value();
    notes += note.Name() + " at '" + note.NodeID() + "' " + std::to_string(offset.X) + ", " +
             std::to_string(offset.Y) + "; ";
  }
  return notes;
}

// A chart with tasks, and the changes that tests make to it. The constructor builds the same kind
// of chart for each variant, and the public methods are the steps that kChanges, kRowChanges and
// the cases below draw from. What is random comes from upTo, heads and oneOf of the base class;
// upTo includes its limit, so that upTo(2) is 0, 1 or 2.
class Plan : public RandomPlan {
 public:
  // The kind of chart is read from the text of its configuration. With both GroupingOn and
  // Arrangement it counts as grouped, with GroupingOn alone as an outline, and an outline without
  // a StructureType goes by codes.
  explicit Plan(const Variant& variant)
      : RandomPlan(variant),
        isOutline(variant.has("GroupingOn") && !variant.has("Arrangement")),
        isGrouped(variant.has("Arrangement")),
        usesCodes(isOutline && !variant.has("StructureType")),
        namesParents_(variant.has("PARENT-CHILD")),
        countsLevels_(variant.has("LEVEL\n")) {
    // An error that the chart reports fails the test, whatever the comparison says later. Cycles
    // of links are let through, since random changes may make them.
    chart.YcErrorOccurred([](YcErrorOccurredEventArgs& error) {
      if (error.Text != "Project has cycled links!") ADD_FAILURE() << error.Text;
    });
    // The ranges of drag() and typeIntoCell() are chosen for this size, and differencesOf gives it
    // to the fresh chart too.
    chart.SetSize(900, 640);
    chart.SetVerticalNodeMovementAllowed(true);
    chart.SetUseSnapTargetsInInteractions(true);
    // Both ends of the bars in each layer are made targets, which is what snapTargetsOf walks
    // along later.
    for (const YcLayer& layer : chart.LayerCollection()) {
      layer.SetStartSnapTarget(true);
      layer.SetEndSnapTarget(true);
    }
    // This comes before the first task, so that the relation from a task to its crew exists when
    // records arrive.
    if (variant.has("ExtendedDataTables")) addRelatedTables();
    // show() looks filters up by these names, and a change called "other filter" writes another
    // limit into the first condition of "Open". It starts by letting through tasks that are done
    // to 50 or less.
    addFilter("Open", kDone, YcOperator::ycIntLessOrEqual, "50");
    addFilter("Early", kEnd, YcOperator::ycDateEarlier, "#15.03.2027#");
    addFilter("Short", kDuration, YcOperator::ycIntLess, "7");
    // These get the IDs 100 to 108, as three phases of three, and the cases at the end name tasks
    // by these numbers. The links are drawn afterwards, because link() needs tasks to choose from.
    for (int i = 0; i < 9; ++i) chart.InsertNodeRecord(newRecord());
    for (int i = 0; i < 3; ++i) link();
    chart.EndLoading();
  }

  // Members are initialised in the order of their declaration, and usesCodes reads this one, so it
  // must stay ahead of it.
  const bool isOutline;
  const bool isGrouped;  // a new chart has groups in the order of their records
  const bool usesCodes;

  // Steps may have deleted all tasks. Then one is made, because upTo(-1) would give no position to
  // advance to.
  YcNode anyNode() {
    const YcNodeCollection nodes = chart.NodeCollection();
    if (nodes.Count() == 0) return chart.UpdateNodeRecord(newRecord());
    return *std::next(nodes.begin(), upTo(nodes.Count() - 1));
  }

  // A value for the field kCode, which means a level from 1 to 3, the ID of a parent, or a code.
  // As a parent, one case in four is empty, for the top; otherwise the task that is chosen may be
  // the very one that gets the value. A code is copied from a task, so two tasks can end up asking
  // for the same one.
  FieldValue anyPlace() {
    if (countsLevels_) return std::to_string(1 + upTo(2));
    const YcNode node = anyNode();
    return namesParents_ ? (upTo(3) == 0 ? "" : node.ID()) : node.DataField(kCode);
  }

  // For "101" with the code "1.1" this is "1.1.1", or "101" where tasks name their parents. With
  // levels it is 3 whichever task is given. With codes the task has to exist, and its code has to
  // be held as a string.
  std::string placeBelow(const std::string& id) const {
    return countsLevels_   ? "3"
           : namesParents_ ? id
                           : std::get<std::string>(chart.NodeByID(id).DataField(kCode)) + ".1";
  }
  // At the end, where it becomes nobody's parent.
  std::string topPlace() const { return countsLevels_ ? "1" : namesParents_ ? "" : "99"; }

  // Three records in a row make a phase, a head and two tasks below it. The number grows with each
  // call, also when the record is never inserted, so IDs of deleted tasks aren't given out again
  // here.
  FieldValues newRecord() {
    while (chart.NodeByID(std::to_string(100 + count_))) ++count_;  // that of a copy
    // Number 4, for example, is in phase 1 with index 1. Its code is "2.1", its level 2 and its
    // parent "103", the head with number 3. Number 3 itself has index 0 and gets "2", level 1 or
    // no parent.
    const int number = count_++, phase = number / 3, index = number % 3;
    const std::string code = std::to_string(phase + 1) + (index ? '.' + std::to_string(index) : "");
    const std::string place = countsLevels_   ? index ? "2" : "1"
                              : namesParents_ ? index ? std::to_string(100 + phase * 3) : ""
                                              : code;
    return task(number, place, anyTeam());
  }
  // Gives "Ta", "Tb" or "Tc". The same three are keys in the related tables and names of
  // calendars, so changes to those meet tasks that refer to them.
  std::string anyTeam() { return {'T', char('a' + upTo(2))}; }

  void insert() { chart.InsertNodeRecord(newRecord()); }

  // A crew names its trade, a trade its site, and a site how many people work there.
  void changeRelatedRecord() {
    if (!chart.ExtendedDataTablesEnabled()) return;
    const YcDataRecordCollection records =
        chart.DataTableCollection().DataTableByName(oneOf(kRelatedTables)).DataRecordCollection();
    // A record that an earlier step deleted is put in again, though with a key that is drawn anew
    // and may belong to a present one. A record that is there is deleted in one case of four and
    // changed otherwise. Fields 1 and 2 are "Next" and "People", by the order in which
    // addRelatedTables adds them after the key.
    const YcDataRecord record = records.DataRecordByID(anyTeam());
    if (!record) return void(records.Update({anyTeam(), anyTeam(), 1 + upTo(8)}));
    if (upTo(3) == 0) return void(record.Delete());
    record.SetDataField(1, anyTeam());
    record.SetDataField(2, 1 + upTo(8));
    record.Update();
  }

  void renameGroup() {
    // A chart without groups is left alone, as there is no last index to draw up to.
    const std::vector<YcGroup> groups = allGroups(chart.GroupCollection());
    if (!groups.empty()) groups[upTo(int(groups.size()) - 1)].SetName(anyTeam());
  }

  // From an older node to a younger one, so that there is no cycle.
  void link() {
    // The IDs are compared as text, which orders them like numbers as long as all have three
    // digits. Two equal draws make no link.
    std::string from = anyNode().ID(), to = anyNode().ID();
    if (from == to) return;
    if (from > to) std::swap(from, to);
    chart.UpdateLinkRecord({from, to, "FS", upTo(2)});
  }

  // The changes to links need an appearance to work on, so one is added when the chart has none.
  YcLinkAppearance links() const {
    const YcLinkAppearanceCollection looks = chart.LinkAppearanceCollection();
    if (looks.Count() == 0) looks.Add("All");
    return looks.FirstLinkAppearance();
  }

  // Starting from all data of the task keeps the fields that aren't written here. The end and the
  // duration go along with their old values, so the chart has to settle what they mean with the
  // new start.
  void updateRecord() {
    FieldValues values = anyNode().AllData();
    if (heads()) values[kCode] = anyPlace();
    if (heads()) values[kDone] = upTo(100);
    values[kStart] = march(1 + upTo(30));
    chart.UpdateNodeRecord(values);
  }

  void show(const char* filter) {
    chart.SetDataFilter(chart.FilterCollection().FilterByName(filter));
  }

  using RandomPlan::drag;
  // The shift is between 150 to the left and 150 to the right. Without the using-declaration
  // above, this overload would hide the inherited one that it calls.
  void drag() { drag(upTo(900), 48 + upTo(400), upTo(300) - 150); }
  // Above or below another task, and into its phase or team.
  void dragToRowOfOther() {
    const auto barOf = [](const YcNode& node) {
      return node.GetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                                    YcNodeReferencePoint::ycNRPCenterCenter);
    };
    // A task without a position in the view can't be grabbed or aimed at, and then nothing
    // happens. Both may be the same task, which is a drag within its row.
    const auto from = barOf(anyNode()), to = barOf(anyNode());
    if (!from || !to) return;
    // Positions of bars count from the corner of the diagram, but the mouse from that of the
    // control, so the corner is added.
    const YcRect diagram = chart.ComponentRect(YcComponentType::ycDiagramComponent);
    const std::string x = std::to_string(diagram.Left + from->X);
    // The button goes down and up at the same x, so the drag is purely vertical. It ends up to 9
    // above or below the middle of the other bar, which covers dropping before, on and after it.
    post({{"cmd", "mouseldown"}, {"x", x}, {"y", std::to_string(diagram.Top + from->Y)}});
    post(
        {{"cmd", "mouselup"}, {"x", x}, {"y", std::to_string(diagram.Top + to->Y + upTo(18) - 9)}});
  }
  // By the end of its bar; the scheduler would put a whole one back.
  void stretch(const std::string& id) {
    // The task has to exist and its bar has to have a position in the view, for neither is
    // checked.
    const YcRect diagram = chart.ComponentRect(YcComponentType::ycDiagramComponent);
    const auto end = chart.NodeByID(id).GetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                                                          YcNodeReferencePoint::ycNRPCenterRight);
    // One to the left of the end is still on the bar, so that its edge is grabbed; it then goes 60
    // to the right.
    drag(diagram.Left + end->X - 1, diagram.Top + end->Y, 60);
  }

  void stretchAnd(const std::string& id,
                  const std::function<void(YcNodeModifyingEventArgs&)>& answer) {
    // The handler stays in place after this call, so it keeps copies of the ID and the answer.
    // Changes to other tasks, such as those a handler makes itself, pass unanswered, which also
    // keeps it from calling itself over another task.
    chart.YcNodeModifying([=](YcNodeModifyingEventArgs& event) {
      if (event.Node.ID() == id) answer(event);
    });
    stretch(id);
  }

  // At a task, or by itself.
  void note() {
    // With three names, later calls mostly move a note that is there already. An empty ID, in one
    // case of four, takes it away from its task.
    const YcBoxCollection notes = chart.BoxCollection();
    const std::string name = oneOf({"First", "Second", "Third"});
    YcBox note = notes.BoxByName(name);
    if (!note) note = notes.Add(name);
    note.SetNodeID(upTo(3) == 0 ? "" : anyNode().ID());
    note.SetXYOffset(upTo(3000), upTo(1500));
    notes.Update();
  }

  // IDs from 500 to 900 lie far above those that newRecord begins with. One that is drawn twice
  // asks for the ID of a present task, which the chart has to cope with.
  void rename() { write(anyNode(), kId, std::to_string(500 + upTo(400))); }

  void openAgain() {
    const ScratchFolder folder;
    chart.Save(folder / "plan.csv");
    const std::string notes = notesOf(chart);  // a handler may add one while the chart is saved
    chart.Open(folder / "plan.csv");
    EXPECT_EQ(notesOf(chart), notes);
  }

  void press(const char* key) { post({{"cmd", "key"}, {"key", key}, {"control", "1"}}); }
  void paste() {
    // Each task is taken with a chance of one in five, so the selection can be empty or spread
    // over several phases.
    for (const YcNode& node : chart.NodeCollection()) node.SetMarked(upTo(4) == 0);
    press(heads() ? kCopy : kCut);
    // The marks of the copied tasks have to go first, or the chosen one below wouldn't be the only
    // mark when the key to paste comes.
    for (const YcNode& node : chart.NodeCollection()) node.SetMarked(false);
    anyNode().SetMarked(true);  // beside which the copies come
    press(kPaste);
  }

  void typeIntoCell() {
    // The two clicks fall on the same spot, and the text is then sent as the new value. The spot
    // may be in any column or beside the cells, so a number can arrive where a date belongs.
    const int y = 60 + upTo(300), x = 10 + upTo(350);
    for (int click = 0; click < 2; ++click)
      post({{"cmd", "click"}, {"x", std::to_string(x)}, {"y", std::to_string(y)}});
    post({{"cmd", "refresh"}, {"value", oneOf({"7", "12.03.27", "New", "1.1"})}});
  }

  // Teams have one each, if there is one of their name.
  void addCalendar() {
    // A calendar that is there gets a further interval, of one to four days, instead of a second
    // calendar of the same name.
    const YcCalendarCollection calendars = chart.CalendarCollection();
    const std::string name = anyTeam();
    const YcCalendar present = calendars.CalendarByName(name);
    const YcCalendar calendar = present ? present : calendars.Add(name);
    const int start = upTo(30);
    calendar.AddNonWorkInterval(march(start), march(start + 1 + upTo(3)));
    calendar.Update();
    calendars.Update();
  }

  void removeCalendar() {
    const YcCalendarCollection calendars = chart.CalendarCollection();
    if (const YcCalendar calendar = calendars.CalendarByName(anyTeam()))
      calendars.Remove(calendar.Name());
  }

  void fold() {
    // Who folds or opens a row that phases share with their tasks arranges its bars anew.
    const auto layout = chart.HierarchyLevelLayout();
    // Goes on only where phases don't all share one row with their tasks and the arrangement is
    // optimized.
    if (layout.AllNodesInOneRow() || !layout.NodesArrangedOptimized()) return;
    const std::vector<YcGroup> groups = allGroups(chart.GroupCollection());
    if (!groups.empty()) groups[upTo(int(groups.size()) - 1)].SetCollapsed(heads());
  }
  void arrange() {
    if (!isOutline || chart.DataFilter()) return;  // which may hide folded ones
    // All groups are opened before the arrangement changes, so that none is still folded when
    // fold() stops touching them.
    for (const YcGroup& group : allGroups(chart.GroupCollection())) group.SetCollapsed(false);
    chart.HierarchyLevelLayout().SetNodesArrangedOptimized(heads());
  }

 private:
  static constexpr std::initializer_list<const char*> kRelatedTables{"Crews", "Trades", "Sites"};

  // Links a chain of tables: the team of a task names a crew, its "Next" a trade, and that one's
  // "Next" a site. The histogram reads the number of people at the end of the chain, so a change
  // in any of the three tables can alter the load.
  void addRelatedTables() {
    const YcDataTableCollection tables = chart.DataTableCollection();
    YcDataTableField naming =
        tables.FirstDataTable().DataTableFieldCollection().DataTableFieldByIndex(kTeam);
    YcDataTableField people;
    for (const char* const table : kRelatedTables) {
      const YcDataTableFieldCollection fields = tables.Add(table).DataTableFieldCollection();
      const YcDataTableField key = fields.Add("Key");
      key.SetPrimaryKey(true);
      // In the first round this is the team field of the tasks, afterwards "Next" of the table
      // before. It has to be connected before it is replaced in the line below.
      naming.SetRelationshipFieldIndex(key.DataFieldIndex());
      naming = fields.Add("Next");
      people = fields.Add("People");
      people.SetType(YcDataTableFieldType::ycDataTableFieldIntegerType);
    }
    const YcHistogram histogram = chart.HistogramCollection().HistogramByIndex(0);
    // After the loop this is the field of the last table, "Sites".
    histogram.CurveCollection().CurveByName("Load").SetValencyDataFieldIndex(
        people.DataFieldIndex());
    // Each table gets the three keys that anyTeam can give, so at first every reference finds its
    // record.
    for (const char* const table : kRelatedTables) {
      for (const char* const key : {"Ta", "Tb", "Tc"})
        tables.DataTableByName(table).DataRecordCollection().Add({key, anyTeam(), 1 + upTo(8)});
    }
  }

  void addFilter(const char* name, NodeField field, YcOperator comparison, const char* value) {
    require(chart.FilterCollection().Add(name), field, comparison, value);
  }

  const bool namesParents_;
  const bool countsLevels_;
  // The number of the next record, which becomes its ID when 100 is added.
  int count_ = 0;
};

// clang-format off
constexpr RandomChange<Plan> kChanges[] = {
    CHANGE("insert", plan.insert()),
    CHANGE("insert three", for (int i = 0; i < 3; ++i) plan.insert()),
    CHANGE("insert by updating", plan.chart.UpdateNodeRecord(plan.newRecord())),
    CHANGE("end loading", plan.chart.EndLoading()),
    CHANGE("dates", plan.changeDates(plan.anyNode())),
    CHANGE("dates", plan.changeDates(plan.anyNode())),
    CHANGE("record", plan.updateRecord()),
    CHANGE("record", plan.updateRecord()),
    CHANGE("no end", plan.write(plan.anyNode(), kEnd, {})),
    CHANGE("done", plan.write(plan.anyNode(), kDone, plan.upTo(100))),
    CHANGE("name", plan.write(plan.anyNode(), kName, std::string(plan.upTo(30), 'n'))),
    CHANGE("place", plan.write(plan.anyNode(), kCode, plan.anyPlace())),
    CHANGE("indent", plan.anyNode().OutlineIndent()),
    CHANGE("outdent", plan.anyNode().OutlineOutdent()),
    CHANGE("delete", plan.anyNode().Delete()),
    CHANGE("note", plan.note()),
    CHANGE("rename", plan.rename()),
    CHANGE("open again", plan.openAgain()),
    CHANGE("link", plan.link()),
    CHANGE("links", plan.links().SetVisible(plan.heads())),
    CHANGE("routing", plan.links().SetRoutingType(YcLinkRoutingType(1 << plan.upTo(2)))),
    CHANGE("drag", plan.drag()),
    CHANGE("drag", plan.drag()),
    CHANGE("drag to row", plan.dragToRowOfOther()),
    CHANGE("drag to row", plan.dragToRowOfOther()),
    CHANGE("paste", plan.paste()),
    CHANGE("cell", plan.typeIntoCell()),
    CHANGE("filter", plan.show("Milestones")),
    CHANGE("filter", plan.show("Open")),
    CHANGE("filter on dates", plan.show(plan.oneOf({"Early", "Short"}))),
    CHANGE("fold", plan.fold()),
    CHANGE("one row", if (plan.isOutline) plan.chart.HierarchyLevelLayout().SetAllNodesInOneRow(plan.heads())),
    CHANGE("no filter", plan.chart.SetDataFilter({})),
    CHANGE("other filter", plan.chart.FilterCollection().FilterByName("Open").SubCondition(0)
                               .SetComparisonValueAsString(std::to_string(plan.upTo(100)))),
    CHANGE("histogram", plan.chart.HistogramCollection().HistogramByIndex(0).SetVisible(plan.heads())),
    CHANGE("suspend", plan.chart.SuspendUpdate(true)),
    CHANGE("resume", plan.chart.SuspendUpdate(false)),
    CHANGE("write directly", plan.chart.SetDirectDataWritingModeEnabled(plan.heads())),
    CHANGE("group", if (plan.isOutline) plan.chart.GroupNodes(false), plan.chart.GroupNodes(true)),
    CHANGE("draw", plan.chart.RenderPng()),
    CHANGE("day off", plan.chart.CalendarCollection().Active().AddNonWorkInterval(
                          march(plan.upTo(30)), march(31));
                      plan.chart.CalendarCollection().Active().Update()),
    CHANGE("calendar", plan.addCalendar()),
    CHANGE("no calendar", plan.removeCalendar()),
    CHANGE("hide a layer",
           plan.chart.LayerCollection().LayerByName("Task").SetVisible(plan.heads())),
    CHANGE("marked only", plan.anyNode().SetMarked(true);
                          plan.chart.SetDataFilter(plan.chart.FilterCollection().MarkedNodesFilter());
                          plan.chart.SetDataFilter({})),
    CHANGE("ungroup a while", plan.chart.GroupNodes(false); plan.chart.EndLoading();
                              plan.chart.GroupNodes(true)),
    CHANGE("summary bars",
           if (plan.isOutline) plan.chart.HierarchyLevelLayout().SetSummaryBarsVisible(plan.heads())),
    CHANGE("optimized", plan.arrange()),
    CHANGE("zoom", plan.chart.SetZoomFactor(50 + 50 * plan.upTo(3)); plan.chart.SetZoomFactor(100)),
    CHANGE("team", plan.write(plan.anyNode(), kTeam, plan.anyTeam())),
    CHANGE("related record", plan.changeRelatedRecord()),
    CHANGE("rename group", plan.renameGroup()),
};
// clang-format on

std::string recordsOf(YcGantt& chart) {
  // The saved file stands for all records and their order, so a difference in any byte counts.
  const ScratchFolder folder;
  chart.Save(folder / "plan.csv");
  return readBytes(folder / "plan.csv");
}

std::string loadOf(const YcGantt& chart) {
  // One value for noon of each day from -5 to 59, counted like the days of March. Noon keeps away
  // from midnight, where intervals of whole days begin and end. A hidden histogram gives an empty
  // text, and a day without a value counts as 0.
  const YcHistogram histogram = chart.HistogramCollection().HistogramByIndex(0);
  std::string values;
  for (int day = -5; histogram.Visible() && day < 60; ++day) {
    const auto load = histogram.CurveCollection().CurveByName("Load").GetValues(
        march(day) + std::chrono::hours(12));
    values += std::to_string(load ? load->LeftValue : 0) + ' ';
  }
  return values;
}

std::string scaleOf(const YcGantt& chart) {
  // In whole hours from the first of March, so that a failure shows by how much the scales differ.
  const auto hourOf = [](DateTime date) {
    return std::to_string((date - march(1)) / std::chrono::hours(1));
  };
  return hourOf(chart.VisibleProjectStart()) + " to " + hourOf(chart.VisibleProjectEnd());
}

// The tasks from the top down, each behind the group or phase that it is in.
std::string rowsOf(const YcGantt& chart) {
  // Opens all groups for good, so folding doesn't count as a difference and tasks in folded groups
  // are listed.
  for (const YcGroup& group : allGroups(chart.GroupCollection())) group.SetCollapsed(false);
  const bool hasGroups = chart.Arrangement() == YcArrangementType::ycArrangementTypeGroupwise;
  const YcNodeCollection nodes = chart.NodeCollection();
  // Tasks that the filter hides are left out, so the rows also tell whether both charts filter
  // alike.
  nodes.SelectNodes(YcSelectionType::ycAllVisible);
  std::vector<std::pair<std::string, std::string>> rows;
  for (const YcNode& node : nodes) {
    const YcGroup group = node.SuperGroup();
    // Teams are told by name. Phases are told by ID, and a task at the top has nothing before the
    // slash.
    rows.emplace_back(!group ? "" : hasGroups ? group.Name() : group.ID(), node.ID());
  }
  // While a chart lives, its groups keep the order in which they came.
  if (hasGroups) std::ranges::stable_sort(rows, {}, &std::pair<std::string, std::string>::first);
  std::string text;
  for (const auto& [group, id] : rows) text += group + '/' + id + ' ';
  return text;
}

// For the drag of each task in turn, in hours.
std::string snapTargetsOf(app::RyBarChart& chart, app::Emphasis& emphasis, uint32_t start) {
  // The walk below ends with a step that fails, because no further target is left. That is
  // expected and mustn't be reported as an error.
  const wrapper::QuietErrors noFurtherOne(chart.getClient());
  std::string times;
  for (app::RyLogicNode* const node : chart.nodes().getNodeCollection()) {
    // Begins as a drag of this one task would, and goes from target to target to the right of the
    // start. The bar at the end of each list keeps a time from passing for one of the next task.
    emphasis.begin(app::SnapTargets::all, {&node, 1});
    wrapper::GfPointPosition place(chart.getGfChart());
    place.setViaWorldCoordinates({app::xOfDate(chart, start), 0});
    while (place.set(wrapper::PositionAttr::toNextNotch) == 0)
      times += std::to_string(place.get(wrapper::PositionAttr::seconds) / 3600) + ' ';
    emphasis.end();
    times += "| ";
  }
  return times;
}

// The chart knows them from earlier drags. Somebody new asks every bar.
bool hasItsSnapTargets(const Plan& plan) {
  // Goes past the public interface to the control within, since programs can't ask for these
  // targets.
  detail::ActXBaseControl& control = detail::DnSessionContent::of(plan.chart)->control();
  const uint32_t start = detail::toSeconds(control, plan.chart.VisibleProjectStart());
  using wrapper::ChartAttr;
  return control.run([&] {
    app::RyBarChart& chart = control.chart();
    wrapper::GfChart& engine = chart.getGfChart();
    const std::string known = snapTargetsOf(chart, chart.emphasis(), start);
    // The sources that the chart has set up are noted before they are removed. The newcomer then
    // has to find its own, without help from what earlier drags left.
    const auto sources = engine.getAll(ChartAttr::firstNotchSource, ChartAttr::nextNotchSource);
    engine.set(ChartAttr::removeNotchSources);
    app::Emphasis newcomer(chart);
    const std::string all = snapTargetsOf(chart, newcomer, start);
    // Takes away what the newcomer set up and puts the former sources back, so the next step of
    // the test meets the chart as it was. The last comparison checks that the chart's own targets
    // still hold after this.
    engine.set(ChartAttr::removeNotchSources);
    for (const auto* const source : sources) engine.set(ChartAttr::addNotchSource, source);
    return known == all && snapTargetsOf(chart, chart.emphasis(), start) == all;
  });
}

// Marks, folding, size and scrolling belong to the view and not to the records, so they are made
// equal before drawing. The chart keeps these settings afterwards.
std::string pictureOf(YcGantt& chart) {
  for (const YcNode& node : chart.NodeCollection()) node.SetMarked(false);
  for (const YcBox& note : chart.BoxCollection()) note.SetMarked(false);
  for (const YcGroup& group : allGroups(chart.GroupCollection())) {
    group.SetMarked(false);
    group.SetCollapsed(false);
  }
  chart.SetSize(900, 640);
  chart.ScrollToDate(march(5), YcHorizontalAlignment::ycLeftAligned);
  return chart.RenderPng();
}

// In what a chart differs from a new one with its configuration and its records.
std::string differencesOf(Plan& plan) {
  // The living chart is first brought to rest: updates that a step suspended are resumed, and
  // loading is finished. Only then is the copy made, and each look is taken of both charts in the
  // same order, because some of them, like rowsOf, change what they look at.
  YcGantt& living = plan.chart;
  living.SuspendUpdate(false);
  living.EndLoading();
  if (!plan.isOutline) living.SortNodes();
  const YcFilter filter = living.DataFilter();

  YcGantt fresh = freshCopyOf(living);
  fresh.SetSize(900, 640);
  std::string text;
  // Adds both texts under a heading if they differ, the living chart's first. An empty result in
  // the end therefore means that nothing differs.
  const auto compare = [&](const char* what, const auto& look) {
    const std::string ofLiving = look(living), ofFresh = look(fresh);
    if (ofLiving != ofFresh) text += std::string(what) + ":\n" + ofLiving + "\n" + ofFresh + "\n";
  };
  compare("records", recordsOf);
  // The filter is set by its name, so that the fresh chart uses its own one and not that of the
  // living chart.
  if (filter) fresh.SetDataFilter(fresh.FilterCollection().FilterByName(filter.Name()));
  compare("load", loadOf);
  compare("notes", notesOf);
  for (const YcBox& note : living.BoxCollection()) {
    // Both charts could agree on such a note, so comparing them wouldn't show it.
    if (!note.NodeID().empty() && !living.NodeByID(note.NodeID()))
      text += note.Name() + " is at " + note.NodeID() + ", which isn't there\n";
  }
  compare("rows", rowsOf);

  // The next loading fits the time scale.
  FieldValues last = plan.newRecord();
  // At the top it belongs to no phase, so it can't change the place of other tasks. Both charts
  // get the same record, and after it any difference comes from what the living one remembers.
  last[kCode] = plan.topPlace();
  for (YcGantt* const chart : {&living, &fresh}) {
    chart->InsertNodeRecord(last);
    chart->EndLoading();
  }
  compare("load after loading", loadOf);
  compare("time scale", scaleOf);
  // Grouped charts are left out because their groups may rightly stand in another order. Pictures
  // are only named in the result, as their bytes would tell a reader nothing.
  if (!plan.isGrouped && pictureOf(living) != pictureOf(fresh)) text += "pictures\n";
  return text;
}

// Builds its plan anew on each call, so that the same steps can be tried again and again while
// they are being shortened.
std::string differencesAfter(const Variant& variant, const RandomSteps<Plan>& steps) {
  Plan plan(variant);
  takeAll(plan, steps, [&](const auto& answer) {
    // An answer goes to all these events, before and after changes and for links and related
    // records too. It is generic because each event has arguments of its own type.
    plan.chart.YcNodeModifying(answer);
    plan.chart.YcNodeCreating(answer);
    plan.chart.YcNodeModified(answer);
    plan.chart.YcNodeCreated(answer);
    plan.chart.YcNodeDeleted(answer);
    plan.chart.YcNodesMarked(answer);
    plan.chart.YcLinkCreating(answer);
    plan.chart.YcLinkDeleted(answer);
    plan.chart.YcDataRecordModifying(answer);
  });
  return differencesOf(plan);
}

// Has its own copy of the steps, so whatever shortening does to them stays in here. The
// differences are then worked out once more for the text.
std::string explainFailure(const Variant& variant, RandomSteps<Plan> steps) {
  const std::string left =
      shorten(steps, [&](const auto& fewer) { return !differencesAfter(variant, fewer).empty(); });
  return left + '\n' + differencesAfter(variant, steps);
}

// All variants begin with this, so the histogram is visible from the start and loadOf has values
// to compare.
const std::string kBase =
    "[LayoutAttributes]\nBarHistogram=YES\nBarHistogramVerScale=YES\n[HISTOGRAM_1]\nVisible=YES\n"
    "[EncryptedDataFieldIDs]\nCalendarFieldID=7\n";
// Grouping without an Arrangement, by which Plan knows an outline. The variants with teams as
// groups therefore build on kBase and write their own section.
const std::string kOutline = kBase + "[Grouping]\nGroupingOn=YES\n";

const std::string kRelated = "[Parameter]\nExtendedDataTables=YES\n";

// Plan finds out the kind of chart from these texts, so a new variant has to spell its settings as
// the constructor looks for them. The line break after LEVEL is part of what it searches for.
const Variant kVariants[] = {
    {"Flat", kBase},
    {"Sorted", kBase + "[NodeLevel_1]\nSortGroupsBy=YES:0/A\n"},
    {"Codes", kOutline + "[Table_1_Format_2]\nFields=6,2,3,5\n"},
    {"Parents", kOutline +
                    "[Parameter]\nStructureType=PARENT-CHILD\n"
                    "[EncryptedDataFieldIDs]\nWBSParentNodeFieldID=6\nWBSChildNodeFieldID=0\n"},
    {"Levels", kOutline + "[Parameter]\nStructureType=LEVEL\n[EncryptedDataFieldIDs]\nIF_SC2=6\n"},
    {"Scheduled", kOutline + "[BarMenuItems]\nAutoSchedule=YES\n"
                             "[Scheduler]\nScheduleStart=01.03.2027;00:00:00;\n"},
    // With whole units of length for an hour, so that no rounding shows in the pictures.
    {"Hours", kOutline + kInHours + "[TimeScale_1Section_1]\nBasicUnitWidth=288\n"},
    {"ParentsOfShown", kOutline + "[Parameter]\nHierarchyExtendFilteredNodeListWithParents=YES\n"},
    {"Teams", kBase + "[Grouping]\nGroupingOn=YES\nArrangement=1\n"
                      "[NodeLevel_1]\nSortGroupsBy=YES:0/A\n"},
    {"Crews", kBase + kRelated + "[NodeLevel_1]\nSortGroupsBy=YES:0/A\n"},
    {"PhasesOfCrews", kOutline + kRelated},
    {"GroupedCrews", kBase + kRelated +
                         "[Grouping]\nGroupingOn=YES\nArrangement=1\n"
                         "[NodeLevel_1]\nSortGroupsBy=YES:0/A\n"},
};

// What people do to rows. Places that a program writes read otherwise in each kind of outline.
constexpr RandomChange<Plan> kRowChanges[] = {
    CHANGE("indent", plan.anyNode().OutlineIndent()),
    CHANGE("outdent", plan.anyNode().OutlineOutdent()),
    CHANGE("drag to row", plan.dragToRowOfOther()),
    CHANGE("drag to row", plan.dragToRowOfOther()),
    CHANGE("paste", plan.paste()),
    CHANGE("delete", plan.anyNode().Delete()),
    CHANGE("filter", plan.show(plan.oneOf({"Open", "Short"}))),
    CHANGE("no filter", plan.chart.SetDataFilter({})),
};

TEST(Outlines, ShowTheSameRowsWhateverTellsTheirPlaces) {
  const auto rowsAfter = [](const char* outline, const RandomSteps<Plan>& steps) {
    // The name has to be in the table, for the result of the search is used unchecked.
    Plan plan(*std::ranges::find(kVariants, std::string(outline), &Variant::name));
    takeAll(plan, steps, [](const auto&) {});
    // Without a filter all rows are compared, whatever the last step has shown.
    plan.chart.SetDataFilter({});
    return rowsOf(plan.chart);
  };
  for (const char* const other : {"Parents", "Levels"}) {
    for (int seed = 0; seed < 8; ++seed) {
      // Without handlers, as the comparison is about the rows alone. Each seed gives the same
      // steps to both outlines, and the one with codes is the measure for the others.
      RandomSteps<Plan> steps = randomSteps(kRowChanges, seed, {});
      const auto differ = [&](const auto& some) {
        return rowsAfter("Codes", some) != rowsAfter(other, some);
      };
      // Shortening runs the steps many times, so it is done only after a difference has been
      // found.
      if (!differ(steps)) continue;
      const std::string left = shorten(steps, differ);
      EXPECT_EQ(rowsAfter(other, steps), rowsAfter("Codes", steps))
          << other << ", seed " << seed << left;
    }
  }
}

// Runs its tests once for each variant; a plan is built within the tests, so nothing is shared
// between them.
class LivingChart : public testing::TestWithParam<Variant> {};

// For other steps: --gtest_shuffle --gtest_repeat=100.
TEST_P(LivingChart, IsLikeANewOne) {
  constexpr int kRuns = 4;
  // Without shuffling the seeds are 0 to 3 in every run. With it, a random seed of 5 gives 20 to
  // 23 and one of 6 gives 24 to 27, so repeated runs, whose seed goes up by one, don't try the
  // same steps twice.
  const int first = GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : 0;
  for (int seed = first * kRuns; seed < (first + 1) * kRuns; ++seed) {
    using Step = RandomStep<Plan>;
    const auto steps =
        randomSteps(kChanges, seed, {Step::handler, Step::refusal, Step::correction});
    // What is streamed here is worked out only on failure, so the costly shortening is spared
    // otherwise. The first failing seed ends the test for its variant.
    ASSERT_TRUE(differencesAfter(GetParam(), steps).empty())
        << "seed " << seed << explainFailure(GetParam(), steps);
  }
}

TEST_P(LivingChart, SnapsToWhatIsThere) {
  const bool isOther = GTEST_FLAG_GET(shuffle);
  const int seed = isOther ? testing::UnitTest::GetInstance()->random_seed() : 0;
  RandomSteps<Plan> steps = randomSteps(kChanges, seed, {});
  const auto goesAstray = [](const RandomSteps<Plan>& some) {
    Plan plan(GetParam());
    // Looks after every step and not just at the end, because asking for the targets is what fills
    // the chart's memory of them. The next step then has something that can become outdated. It
    // stops at the first step that goes wrong.
    return !std::ranges::all_of(some, [&](const RandomStep<Plan>& step) {
      step.take(plan);
      return hasItsSnapTargets(plan);
    });
  };
  EXPECT_FALSE(goesAstray(steps)) << shorten(steps, goesAstray);
}

// What once did.
TEST(FormerFaults, MakeNoDifference) {
  // Each case starts from the nine tasks of a new plan: 100, 103 and 106 are the heads of the
  // phases, and each is followed by its two tasks. The next one inserted is 109. The changes are
  // plain function pointers, so their lambdas can't capture anything.
  const struct {
    const char* what;
    void (*change)(Plan& plan);
  } cases[] = {
      {"a task comes just before the histogram is shown",
       [](Plan& plan) {
         const YcHistogram histogram = plan.chart.HistogramCollection().HistogramByIndex(0);
         histogram.SetVisible(false);
         plan.insert();
         histogram.SetVisible(true);
       }},
      {"links on lines of their own come and go",
       [](Plan& plan) {
         plan.links().SetRoutingType(YcLinkRoutingType::ycLRTOrthogonalDistinguishable);
         for (int i = 0; i < 9; ++i) {
           // Drawn after each link, so that routes are laid out step by step before a task is
           // deleted.
           plan.link();
           plan.chart.RenderPng();
         }
         plan.anyNode().Delete();
       }},
      {"a handler shortens a task that is outdented",
       [](Plan& plan) {
         plan.chart.YcNodeModifying([](auto& event) { event.Node.SetDataField(kDuration, 1); });
         plan.chart.NodeByID("102").OutlineOutdent();
       }},
      {"a handler deletes the task that is stretched",
       [](Plan& plan) { plan.stretchAnd("102", [](auto& event) { event.Node.Delete(); }); }},
      {"a handler gives the task that is stretched another ID",
       [](Plan& plan) {
         // The link gives the old ID a second place where it is used.
         plan.chart.UpdateLinkRecord({"102", "105"});
         plan.stretchAnd("102", [](auto& event) { event.Node.SetDataField(kId, "500"); });
       }},
      {"a handler gives it the ID of another task",
       [](Plan& plan) {
         plan.stretchAnd("102", [](auto& event) { event.Node.SetDataField(kId, "105"); });
       }},
      {"a handler lengthens another task, and refuses the stretching",
       [](Plan& plan) {
         plan.chart.UpdateLinkRecord({"102", "105"});
         plan.chart.EndLoading();
         // The update of 102 within raises the event again, but for another ID, so it isn't
         // refused along with the stretching.
         plan.stretchAnd("108", [&plan](auto& event) {
           const YcNode other = plan.chart.NodeByID("102");
           other.SetDataField(kDuration, 9);
           other.Update();
           event.ReturnStatus = YcReturnStatus::ycRetStatFalse;
         });
         // Refusing one task must not undo what the handler did to another.
         EXPECT_EQ(plan.chart.NodeByID("102").DataField(kDuration), FieldValue(9));
       }},
      {"a code that was written directly is refused after others have moved up",
       [](Plan& plan) {
         plan.chart.SetDirectDataWritingModeEnabled(true);
         plan.insert();
         plan.chart.NodeByID("100").Delete();
         // Only the first event is refused. The flag lives in the handler, which is why it has to
         // be mutable.
         plan.chart.YcNodeModifying([isFirst = true](auto& event) mutable {
           if (std::exchange(isFirst, false)) event.ReturnStatus = YcReturnStatus::ycRetStatFalse;
         });
         plan.write(plan.chart.NodeByID("107"), kCode, plan.chart.NodeByID("104").DataField(kCode));
       }},
      {"a new task is written directly in a run of changes, and a handler adds another",
       [](Plan& plan) {
         plan.chart.SetDirectDataWritingModeEnabled(true);
         // Stays suspended until differencesOf resumes it, so all that follows falls into one run.
         // The new tasks are 109 to 111, of which the first is deleted again.
         plan.chart.SuspendUpdate(true);
         for (int i = 0; i < 3; ++i) plan.chart.UpdateNodeRecord(plan.newRecord());
         plan.chart.NodeByID("109").Delete();
         plan.chart.YcNodeModifying([&plan, isFirst = true](auto&) mutable {
           if (std::exchange(isFirst, false)) plan.insert();
         });
         plan.write(plan.chart.NodeByID("110"), kDone, 77);
       }},
      {"a new task gets another place directly, which is refused",
       [](Plan& plan) {
         plan.chart.SetDirectDataWritingModeEnabled(true);
         for (int i = 0; i < 3; ++i) plan.insert();
         plan.chart.YcNodeModifying([](auto& event) {
           // Changes by the scheduler pass, so that only the written ones are refused.
           if (!isOfSchedule(event)) event.ReturnStatus = YcReturnStatus::ycRetStatFalse;
         });
         plan.chart.NodeByID("110").SetDataField(kDone, 5);
         plan.write(plan.chart.NodeByID("110"), kCode, plan.placeBelow("101"));
       }},
      {"a phase is to go below itself, written directly, while it gets another task",
       [](Plan& plan) {
         plan.insert();
         plan.chart.EndLoading();
         plan.insert();
         plan.chart.SetDirectDataWritingModeEnabled(true);
         // By now 109 has the code "4" and 110, its child, "4.1". Going below itself means "4.1"
         // too, the code of its child, or its own ID as parent.
         plan.write(plan.chart.NodeByID("109"), kCode, plan.placeBelow("109"));
       }},
      {"a task gets another ID, and another one goes below it",
       [](Plan& plan) {
         plan.write(plan.chart.NodeByID("106"), kId, "500");
         // With codes this asks for "3.1", which 107 has already.
         plan.write(plan.chart.NodeByID("102"), kCode, plan.placeBelow("500"));
       }},
      {"a task gets the ID by which another one names its parent",
       [](Plan& plan) {
         FieldValues waiting = plan.newRecord();
         // No task has this ID yet, so where parents are named the new one waits for its parent
         // until 106 is renamed.
         waiting[kCode] = "500";
         plan.chart.UpdateNodeRecord(waiting);
         plan.write(plan.chart.NodeByID("106"), kId, "500");
       }},
      {"a handler makes an outline of the chart, and refuses the change",
       [](Plan& plan) {
         plan.chart.YcNodeModifying([&plan](auto& event) {
           plan.chart.GroupNodes(false);
           plan.chart.GroupNodes(true);
           event.ReturnStatus = YcReturnStatus::ycRetStatFalse;
         });
         plan.write(plan.chart.NodeByID("107"), kDone, 77);
       }},
      {"a task gets the code of its child, and a handler makes an outline of the chart",
       [](Plan& plan) {
         plan.chart.YcNodeModifying([&plan](auto&) {
           plan.chart.GroupNodes(false);
           plan.chart.GroupNodes(true);
         });
         // This is the code of 101. Where parents are named, it is an ID that no task has.
         plan.write(plan.chart.NodeByID("100"), kCode, "1.1");
       }},
      {"a phase moves behind the others, and a handler makes an outline of the chart",
       [](Plan& plan) {
         plan.chart.YcNodeModifying([&plan](auto&) {
           plan.chart.GroupNodes(false);
           plan.chart.GroupNodes(true);
         });
         plan.write(plan.chart.NodeByID("100"), kCode, plan.topPlace());
         if (plan.usesCodes) {
           // The first phase has become the last of three, and its second task has gone from "1.2"
           // to "3.2" with it.
           EXPECT_EQ(plan.chart.NodeByID("102").DataField(kCode), FieldValue("3.2"));
         }
       }},
      {"the only task of a phase leaves it while a phase above is folded",
       [](Plan& plan) {
         plan.write(plan.chart.NodeByID("102"), kCode, plan.placeBelow("101"));
         // Folds only the top groups, so the phase that 102 has just made of 101 lies hidden
         // inside a folded one.
         for (const YcGroup& group : plan.chart.GroupCollection()) group.SetCollapsed(true);
         plan.write(plan.chart.NodeByID("102"), kCode, plan.topPlace());
       }},
      {"all phases get their tasks in one row, also those that a filter hides",
       [](Plan& plan) {
         plan.show("Milestones");
         if (plan.isOutline) plan.chart.HierarchyLevelLayout().SetAllNodesInOneRow(true);
       }},
      {"a filter hides a phase that gets a note, and has no bar of its own",
       [](Plan& plan) {
         if (!plan.isOutline) return;
         plan.chart.HierarchyLevelLayout().SetAllNodesInOneRow(true);
         plan.chart.HierarchyLevelLayout().SetNodesArrangedOptimized(false);
         plan.show("Milestones");
         plan.chart.BoxCollection().Add("Note").SetNodeID("103");
         plan.chart.BoxCollection().Update();
       }},
      {"a handler has the filter hide another task than the one that is stretched",
       [](Plan& plan) {
         // Both are within the limit of the filter at first. The handler then takes 108 above it
         // with 90, in the middle of the change to 102.
         for (const char* const id : {"102", "108"}) plan.write(plan.chart.NodeByID(id), kDone, 0);
         plan.show("Open");
         plan.stretchAnd("102", [&plan](auto&) {
           const YcNode other = plan.chart.NodeByID("108");
           other.SetDataField(kDone, 90);
           other.Update();
         });
       }},
      {"a handler opens the plan again while a task is outdented",
       [](Plan& plan) {
         plan.write(plan.chart.NodeByID("100"), kEnd, {});
         plan.chart.YcNodeModifying([&plan, isFirst = true](auto&) mutable {
           // The flag is cleared before the plan is opened, so events that come up meanwhile don't
           // open it once more.
           if (std::exchange(isFirst, false)) plan.openAgain();
         });
         plan.chart.NodeByID("101").OutlineOutdent();
       }},
      {"a handler adds a task while others are pasted",
       [](Plan& plan) {
         plan.chart.YcNodeCreating([&plan, isFirst = true](auto&) mutable {
           if (std::exchange(isFirst, false)) plan.insert();
         });
         plan.chart.NodeByID("102").SetMarked(true);
         plan.press(kCopy);
         plan.press(kPaste);
         // Nine tasks, the copy and the one that the handler adds. The flag is down before the
         // insertion, so that one doesn't bring another.
         EXPECT_EQ(plan.chart.NodeCollection().Count(), 11);
       }},
      {"a handler adds a task in a run of changes while others are cut and pasted",
       [](Plan& plan) {
         plan.chart.YcNodeCreating([&plan, isFirst = true](auto&) mutable {
           if (!std::exchange(isFirst, false)) return;
           plan.chart.SuspendUpdate(true);
           plan.insert();
           plan.chart.SuspendUpdate(false);
         });
         plan.chart.NodeByID("100").SetMarked(true);
         plan.press(kCut);
         plan.chart.NodeByID("102").SetMarked(true);
         plan.press(kPaste);
       }},
      {"a task is pasted at the top, and another one gets the ID of its former parent",
       [](Plan& plan) {
         plan.chart.NodeByID("101").SetMarked(true);
         plan.press(kCut);
         plan.chart.NodeByID("100").Delete();
         // The head of another phase is marked, so the pasted task comes beside it at the top. Its
         // parent was deleted before.
         plan.chart.NodeByID("103").SetMarked(true);
         plan.press(kPaste);
         // Number 0 gives the ID 100 again, that of the deleted head.
         plan.chart.InsertNodeRecord(plan.task(0, plan.topPlace(), "Ta"));
       }},
  };
  for (const Variant& variant : kVariants) {
    for (const auto& [what, change] : cases) {
      SCOPED_TRACE(std::string(variant.name) + ": " + what);
      Plan plan(variant);
      change(plan);
      // The cases set handlers for these two events. They are removed because differencesOf
      // inserts another task, which they would otherwise answer in the living chart alone.
      plan.chart.YcNodeModifying({});
      plan.chart.YcNodeCreating({});
      EXPECT_EQ(differencesOf(plan), "");
    }
  }
}

// The names of the variants become part of the test names, so they have to be unique and consist
// of letters, digits or underscores.
INSTANTIATE_TEST_SUITE_P(Trust, LivingChart, testing::ValuesIn(kVariants),
                         [](const auto& info) { return info.param.name; });

}  // namespace
}  // namespace support
