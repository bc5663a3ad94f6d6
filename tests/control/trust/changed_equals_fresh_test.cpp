// Whatever has been done to a control, a new one draws the same picture from its configuration and
// its data file.

#include <gtest/gtest.h>

#include "support/control/random_changes.h"

namespace support {
namespace {

using namespace gantt;

// A chart with nine nodes and four links on which the random changes work. anyNode, anyLink and
// newRecord supply their arguments and may add nodes themselves, so a change finds something to
// work on even after everything has been deleted. The same variant always gives the same number of
// records to start from.
class Plan : public RandomPlan {
 public:
  // The error handler comes first, so that an error while the first records are loaded fails the
  // test as well. Links follow the nodes because they need two of them.
  explicit Plan(const Variant& variant) : RandomPlan(variant), variant_(variant) {
    chart.YcErrorOccurred([](YcErrorOccurredEventArgs& error) { ADD_FAILURE() << error.Text; });
    for (int i = 0; i < 9; ++i) chart.InsertNodeRecord(newRecord());
    for (int i = 0; i < 4; ++i) chart.UpdateLinkRecord(anyLink());
    chart.EndLoading();
  }

  // The first node of each team stays in it: a group that has been emptied is not saved.
  YcNode anyNode() {
    // Only the variants grouped by team have the key. The first three records go to three
    // different teams, so keeping those nodes keeps each team filled.
    const int fixed = variant_.has("Arrangement") ? kTeams : 0;
    YcNodeCollection nodes = chart.NodeCollection();
    if (nodes.Count() <= fixed) return chart.UpdateNodeRecord(newRecord());
    // Skips the fixed nodes and takes one of the rest: of 9 nodes with 3 fixed, positions 3 to 8.
    // The check before makes sure that at least one is left, since upTo must not get a negative
    // limit.
    return *std::next(nodes.begin(), fixed + upTo(nodes.Count() - fixed - 1));
  }

  // The number only grows, so the ID of a deleted node is never given again.
  FieldValues newRecord() {
    const int number = count_++;
    // Three records make a phase: numbers 0, 1 and 2 get the codes 1, 1.1 and 1.2, and number 3
    // starts phase 2. A parent therefore comes before its children.
    const std::string phase = std::to_string(number / 3 + 1), index = std::to_string(number % 3);
    return task(number, number % 3 ? phase + '.' + index : phase,
                team(number < kTeams ? number : upTo(kTeams - 1)));
  }
  std::string anyTeam() { return team(upTo(kTeams - 1)); }

  // From an older node to a younger one, so that there is no cycle.
  FieldValues anyLink() {
    // The IDs are compared as texts, which tells the older node only while they have equally many
    // digits.
    std::string from = anyNode().ID(), to = anyNode().ID();
    // A node can't be linked to itself. The new one is the youngest, so the link still runs
    // forward.
    if (from == to) to = chart.UpdateNodeRecord(newRecord()).ID();
    if (from > to) std::swap(from, to);
    // "FS" stands twice in the list and is therefore drawn twice as often as each other type.
    // Braces evaluate from left to right, so the draws keep their order and a seed gives the same
    // link again.
    return {from, to, oneOf({"FS", "FS", "SS", "FF", "SF"}), upTo(2)};
  }

 private:
  static constexpr int kTeams = 3;
  // Number 1 gives "Tb". Braces allow no narrowing from int, hence the cast.
  static std::string team(int number) { return {'T', static_cast<char>('a' + number)}; }

  // A reference, so the variant has to outlive the plan.
  const Variant& variant_;
  int count_ = 0;
};

// The filter is not saved.
void changeDatesUnderFilter(Plan& plan) {
  plan.chart.SetDataFilter(plan.chart.FilterCollection().FilterByName("Milestones"));
  // A handler may delete the very node that is being changed. The exception is caught here so that
  // the filter is taken off in that case too; if it stayed, the fresh chart would show rows that
  // this one hides.
  try {
    plan.changeDates(plan.anyNode());
  } catch (const YcObjectDisposedException&) {
    // A handler has deleted the node.
  }
  plan.chart.SetDataFilter({});
}

YcLayer anyLayer(Plan& plan) {
  return plan.chart.LayerCollection().LayerByName(plan.oneOf({"Task", "Done", "Milestone"}));
}

// At a bar or by itself, also where the diagram has no room for it.
void changeNote(Plan& plan) {
  const YcBoxCollection notes = plan.chart.BoxCollection();
  const std::string name = plan.oneOf({"First", "Second", "Third"});
  // The result is empty if there is no note of that name yet. With three names there are at most
  // three notes, and later calls change one that exists.
  YcBox note = notes.BoxByName(name);
  if (!note) note = notes.Add(name);
  note.SetFieldText(0, std::string(1 + plan.upTo(20), 'm'));
  // An empty ID sets the note free from its bar, so a note can go back and forth between the two
  // states.
  note.SetNodeID(plan.heads() ? plan.anyNode().ID() : "");
  // The ranges are -1000 to 15000 and -500 to 5500, so a note can also lie above or to the left of
  // its origin.
  note.SetXYOffset(plan.upTo(16000) - 1000, plan.upTo(6000) - 500);
  notes.Update();
}

void changeLabel(Plan& plan) {
  const YcLayerFormat label = anyLayer(plan).Format();
  // Removes instead of adding once there are three fields, which keeps the labels from piling up.
  // Indexes 0 to 2 exist then. If the removal is refused, the function goes on and adds a label
  // after all.
  if (label.FormatFieldCount() > 2) {
    try {
      return label.RemoveFormatField(plan.upTo(2));
    } catch (const YcLastFieldCannotBeRemovedException&) {
      // Nothing but labels beside the bar would be left.
    }
  }
  const auto side =
      plan.oneOf({YcFormatFieldPosition::ycOutsideLeftOf, YcFormatFieldPosition::ycOutsideRightOf});
  // The new label is a copy of field 0 and differs from it in its place and its data field.
  label.CopyFormatField(side, 0).SetTextDataFieldIndex(plan.oneOf({kName, kStart, kTeam}));
}

// The load stands on a curve of the work that is done, or carries it.
void stackCurves(Plan& plan) {
  const YcCurveCollection curves =
      plan.chart.HistogramCollection().HistogramByIndex(0).CurveCollection();
  YcCurve done = curves.CurveByName("Done");
  // Copied at the first call only. Later calls find the curve and give it another type or place.
  if (!done) done = curves.Copy("Load", "Done");
  const YcCurve load = curves.CurveByName("Load");
  done.SetLayerName("Done");
  done.SetType(plan.oneOf(
      {YcCurveType::ycLineCurve, YcCurveType::ycStepCurve, YcCurveType::ycCapacityCurve}));
  const bool isBelow = plan.heads();
  // Both references are cleared before one is set. Otherwise, with "Load" standing on "Done" from
  // an earlier call, setting "Done" on "Load" would make each stand on the other.
  for (const YcCurve& curve : {done, load}) curve.SetStackReferenceName("");
  (isBelow ? load : done).SetStackReferenceName(isBelow ? "Done" : "Load");
}

// clang-format off
constexpr RandomChange<Plan> kChanges[] = {
    CHANGE("insert", plan.chart.InsertNodeRecord(plan.newRecord())),
    CHANGE("end loading", plan.chart.EndLoading()),
    CHANGE("insert by updating", plan.chart.UpdateNodeRecord(plan.newRecord())),
    CHANGE("dates", plan.changeDates(plan.anyNode())),
    CHANGE("dates", plan.changeDates(plan.anyNode())),
    CHANGE("drag", plan.drag(plan.upTo(900), 48 + plan.upTo(400), plan.upTo(200) - 100)),
    CHANGE("drag", plan.drag(plan.upTo(900), 48 + plan.upTo(400), plan.upTo(200) - 100)),
    CHANGE("no end", plan.write(plan.anyNode(), kEnd, {})),
    CHANGE("done", plan.write(plan.anyNode(), kDone, plan.upTo(100))),
    CHANGE("name", plan.write(plan.anyNode(), kName, std::string(plan.upTo(60), 'n'))),
    CHANGE("team", plan.write(plan.anyNode(), kTeam, plan.anyTeam())),
    CHANGE("delete", plan.anyNode().Delete()),
    CHANGE("note", changeNote(plan)),
    CHANGE("note", changeNote(plan)),
    CHANGE("label", changeLabel(plan)),
    CHANGE("link", plan.chart.InsertLinkRecord(plan.anyLink())),
    CHANGE("link by updating", plan.chart.UpdateLinkRecord(plan.anyLink())),
    CHANGE("unlink", if (const YcLink link = plan.anyNode().OutgoingLinks().FirstLink()) link.Delete()),
    CHANGE("indent", plan.anyNode().OutlineIndent()),
    CHANGE("outdent", plan.anyNode().OutlineOutdent()),
    CHANGE("filter", changeDatesUnderFilter(plan)),
    CHANGE("group", plan.chart.GroupNodes(plan.heads())),
    CHANGE("suspend", plan.chart.SuspendUpdate(true)),
    CHANGE("resume", plan.chart.SuspendUpdate(false)),
    CHANGE("write directly", plan.chart.SetDirectDataWritingModeEnabled(plan.heads())),
    CHANGE("draw", plan.chart.RenderPng()),
    CHANGE("mark", plan.anyNode().SetMarked(true)),
    CHANGE("scroll", plan.chart.ScrollToDate(march(plan.upTo(60)), YcHorizontalAlignment::ycLeftAligned)),
    CHANGE("size", plan.chart.SetSize(1 + plan.upTo(900), 1 + plan.upTo(400))),
    CHANGE("zoom", plan.chart.SetZoomFactor(plan.oneOf({60, 100, 135}))),
    CHANGE("start", plan.chart.SetVisibleProjectStart(march(plan.upTo(20) - 10))),
    CHANGE("end", plan.chart.SetVisibleProjectEnd(march(plan.upTo(60) + 20))),
    CHANGE("initial rows", plan.chart.SetInitialRowCount(plan.upTo(20))),
    CHANGE("row height", plan.chart.SetMinimumRowHeight(plan.oneOf({300, 780, 1000}))),
    CHANGE("row margins", plan.chart.SetRowMargins(plan.oneOf({0, 50, 250}))),
    CHANGE("sub-row margins", plan.chart.SetSubRowMargins(plan.oneOf({0, 150}))),
    CHANGE("reduce rows", plan.chart.SetRowHeightReductionEnabled(plan.heads())),
    CHANGE("table", plan.chart.TableCollection().Active().SetVisible(plan.heads())),
    CHANGE("column", plan.chart.TableCollection().Active().SetColumnWidth(1 + plan.upTo(3), 1000 + plan.upTo(6000))),
    CHANGE("table width", plan.chart.SetLeftTableDiagramWidthRatio(plan.oneOf({-1, 20, 40}))),
    CHANGE("calendars", plan.chart.SetNodesUseCalendars(plan.heads())),
    CHANGE("interruptions", plan.chart.SetLayersWithNonWorkInterval(plan.heads())),
    CHANGE("corners", plan.chart.SetRoundedLinkSlantsEnabled(plan.heads())),
    CHANGE("date format", plan.chart.SetDateOutputFormat(plan.oneOf({"DD.MM.YY", "YYYY-MM-DD hh:mm"}))),
    CHANGE("overlap layer", plan.chart.SetOverlapLayerName(plan.oneOf({"", "", "Done"}))),
    CHANGE("layer height", anyLayer(plan).SetHeight(plan.oneOf({200, 416, 900}))),
    CHANGE("layer offset", anyLayer(plan).SetVerticalOffset(plan.oneOf({-300, 0, 200}))),
    CHANGE("layer visible", anyLayer(plan).SetVisible(plan.upTo(2) > 0)),
    CHANGE("stack curves", stackCurves(plan)),
};
// clang-format on

// Neither the selection nor the window is saved.
std::string pictureOf(YcGantt& chart) {
  // Puts the chart into one common state, whatever was done before: through the smallest size,
  // without marks, then to 900 by 640 and the same date. Both charts have to take these same
  // steps, and the chart stays changed afterwards.
  chart.SetSize(1, 1);
  chart.RenderPng();
  for (const YcNode& node : chart.NodeCollection()) node.SetMarked(false);
  for (const YcGroup& group : chart.GroupCollection()) group.SetMarked(false);
  chart.SetSize(900, 640);
  chart.ScrollToDate(march(5), YcHorizontalAlignment::ycLeftAligned);
  return chart.RenderPng();
}

// Holds the bytes of two PNG pictures. They are compared byte for byte, so a single different
// pixel is enough to make them unequal.
struct Pictures {
  std::string changed;
  std::string fresh;
  bool areEqual() const { return changed == fresh; }
};

// The copy is made before anything is drawn, because pictureOf changes the marks, the size and the
// position of the chart it gets. The copy has to come from the state in which the changes left it.
Pictures picturesOf(YcGantt& changed) {
  YcGantt fresh = freshCopyOf(changed);
  return {pictureOf(changed), pictureOf(fresh)};
}

// Builds a new plan for each call, so that the same steps can be taken again from the same start.
// explainFailure depends on this when it tries shorter lists.
Pictures picturesAfter(const Variant& variant, const RandomSteps<Plan>& steps) {
  Plan plan(variant);
  // The three events get the function that takes the next step, so some changes happen inside a
  // handler while another change is still under way.
  takeAll(plan, steps, [&](const auto& takeNext) {
    plan.chart.YcDataRecordModifying(takeNext);
    plan.chart.YcNodeModified(takeNext);
    plan.chart.YcLinkDeleted(takeNext);
  });
  // A node that changes its group goes to the end of it, until the nodes are sorted.
  if (variant.has("SortGroupsBy")) plan.chart.SortNodes();
  return picturesOf(plan.chart);
}

// Keeps the pictures for a look.
std::string explainFailure(const Variant& variant, RandomSteps<Plan> steps, int seed) {
  // A shorter list counts only while the pictures still differ, so what is left still shows the
  // failure. Each attempt runs a whole plan, which makes this slow.
  const std::string left =
      shorten(steps, [&](const auto& fewer) { return !picturesAfter(variant, fewer).areEqual(); });
  // Runs the remaining steps once more, so that the files show the short case and not the first
  // one.
  const Pictures pictures = picturesAfter(variant, steps);
  // The variant and the seed are part of the name, so failures of different runs don't overwrite
  // each other.
  const std::string name = testing::TempDir() + variant.name + '-' + std::to_string(seed);
  writeBytes(name + "-changed.png", pictures.changed);
  writeBytes(name + "-fresh.png", pictures.fresh);
  return name + "-*.png differ after" + left;
}

// These texts have to stand before kVariants: objects in one source file are initialized in the
// order of their definition, and the table joins the texts when it is built. Each begins with a
// section header and ends with a line break, so they can be put together in any order.
const std::string kHistogram =
    "[LayoutAttributes]\nBarHistogram=YES\nBarHistogramVerScale=YES\n"
    "[HISTOGRAM_1]\nVisible=YES\n";
const std::string kOutline = "[Grouping]\nGroupingOn=YES\n";
// Two keys in here also steer the test. Plan::anyNode looks for Arrangement to keep the teams
// filled, and picturesAfter looks for SortGroupsBy to sort the nodes before drawing.
const std::string kByTeam =
    "[Grouping]\nGroupingOn=YES\nArrangement=1\n"
    "[NodeLevel_1]\nSortGroupsBy=YES:0/A\n";
// Gives the first column up to four lines, so the height of a row depends on the name and on the
// width of the column.
const std::string kLongNames =
    "[Table_1_Format_2]\nFieldMaxNoOfLines=4,1,1,1\nFieldAutoWraps=YES,YES,YES,YES\n";
const std::string kWholeLayouts = "[Parameter]\nNumberOfNodesPartialLoadUpdate=0\n";
// AfterRandomChanges looks for AutoSchedule and then lets no handler take steps. The fixed start
// keeps the schedule independent of the day on which the test runs.
const std::string kScheduled =
    "[BarMenuItems]\nAutoSchedule=YES\n"
    "[Scheduler]\nScheduleStart=01.03.2027;00:00:00;\n";

// The names become parts of test names, so they must be unique and consist of letters, digits or
// underscores. They are part of file names as well.
const Variant kVariants[] = {
    {"Plain", ""},
    {"WholeLayouts", kWholeLayouts},
    {"LongNames", kLongNames},
    {"Histogram", kHistogram},
    {"Scheduled", kScheduled + kHistogram},
    {"EveryThirdLine", "[NodeLevel_1]\nBarNodeSeparationLines=YES:3\n"},
    {"Outline", kOutline + kHistogram},
    {"Teams", kByTeam + kHistogram},
    {"TeamsWithoutBars", kByTeam + "[GroupingLevel_1]\nBarSummaryBarsVisible=NO\n"},
    {"WholeLayoutsOfTeams", kByTeam + kWholeLayouts},
    {"ScheduledTeams", kByTeam + kScheduled},
    {"PackedTeams", kByTeam + "[GroupingLevel_1]\nNodesInOneLine=YES\n"},
    {"OverlaidTeams", kByTeam + "[GroupingLevel_1]\nNodesInOneLine=YES\nNodesCollapsed=YES\n"},
};

class ChangedEqualsFresh : public testing::TestWithParam<Variant> {};

// For other steps: --gtest_shuffle --gtest_repeat=100.
TEST_P(ChangedEqualsFresh, AfterRandomChanges) {
  constexpr int kRuns = 3;
  // Without shuffling the seeds are 0, 1 and 2 on each run. With it they follow the seed of the
  // run: 7 gives 21, 22 and 23, and 8 goes on with 24, so repeated runs try new steps.
  const int first = GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : 0;
  for (int seed = first * kRuns; seed < (first + 1) * kRuns; ++seed) {
    // What a handler changes during a scheduling run starts no further one.
    const bool hasHandlers = !GetParam().has("AutoSchedule");
    // The kind named in the braces lets steps be taken from within handlers; an empty list leaves
    // them all outside.
    const auto steps = hasHandlers ? randomSteps(kChanges, seed, {RandomStep<Plan>::handler})
                                   : randomSteps(kChanges, seed, {});
    // Stops at the first seed that fails. What follows the arrows is evaluated only on failure, so
    // the costly search for a shorter list does not burden runs that pass.
    ASSERT_TRUE(picturesAfter(GetParam(), steps).areEqual())
        << explainFailure(GetParam(), steps, seed);
  }
}

// Gives one row a name that needs several lines where they are allowed. The drawing makes the row
// take its height before the caller changes anything else.
void nameAtLength(Plan& plan) {
  plan.write(plan.chart.NodeByID("103"), kName, "Walls and doors and windows of the whole house");
  plan.chart.RenderPng();
}

// What once led to another picture.
TEST(FormerFaults, LeadToTheSamePicture) {
  const std::string packed = kByTeam + "[GroupingLevel_1]\nNodesInOneLine=YES\n";
  // The change is a plain function pointer, so the lambdas can't capture anything and work through
  // the plan alone. The names are free text here, since they appear only in the message of a
  // failure.
  const struct {
    Variant variant;
    void (*change)(Plan& plan);
  } cases[] = {
      {{"a node goes while it is being loaded", kHistogram},
       [](Plan& plan) {
         // No EndLoading comes between the two calls, so the node is deleted while its loading is
         // still open.
         plan.chart.InsertNodeRecord({"500", "Late", march(3), march(9)});
         plan.chart.NodeByID("500").Delete();
       }},
      {{"rows that are filled up get their lines", ""},
       [](Plan& plan) {
         // The plan starts with nine nodes for nine rows, so both deletions leave a row to be
         // filled up.
         plan.chart.SetInitialRowCount(9);
         for (const char* id : {"103", "104"}) plan.chart.NodeByID(id).Delete();
       }},
      {{"bars beyond the end take no room", packed},
       [](Plan& plan) { plan.chart.SetVisibleProjectEnd(march(12)); }},
      {{"a row is packed as it lies after both ends have moved", packed},
       [](Plan& plan) {
         // Lets the rows be packed within the old ends first, so the two moves work on a layout
         // that already exists.
         plan.chart.RenderPng();
         plan.chart.SetVisibleProjectEnd(march(20));
         plan.chart.SetVisibleProjectStart(march(-10));
       }},
      {{"a row is packed by the dates beside its bars as they are shown", packed},
       [](Plan& plan) {
         plan.chart.LayerCollection()
             .LayerByName("Task")
             .Format()
             .CopyFormatField(YcFormatFieldPosition::ycOutsideRightOf, 0)
             .SetTextDataFieldIndex(kStart);
         // Naming the date twice makes the label longer than the one with which the row was
         // packed, without any change to the bars.
         plan.chart.SetDateOutputFormat("DD.MM.YYYY hh:mm:ss DD.MM.YYYY");
       }},
      {{"a row is packed by longer labels", packed},
       [](Plan& plan) {
         const YcLayerFormatField label =
             plan.chart.LayerCollection().LayerByName("Task").Format().CopyFormatField(
                 YcFormatFieldPosition::ycOutsideRightOf, 0);
         // The copy still takes its text from a data field; -1 ends that, so that the constant
         // text can show.
         label.SetTextDataFieldIndex(-1);
         label.SetConstantText("and all that belongs to it");
       }},
      {{"bars with equal dates keep their order", packed},
       [](Plan& plan) {
         // The younger node is written first, so the order of the changes is the reverse of the
         // order of the records.
         for (const char* id : {"103", "100"}) {
           const YcNode node = plan.chart.NodeByID(id);
           node.SetDataField(kStart, march(4));
           node.SetDataField(kEnd, march(8));
           plan.write(node, kTeam, "Ta");
         }
       }},
      {{"a copy stands in a packed phase where it was pasted", kOutline},
       [](Plan& plan) {
         plan.chart.HierarchyLevelLayout().SetAllNodesInOneRow(true);
         const YcNode task = plan.chart.NodeByID("105");
         // The mark tells the key presses which task to copy, so it has to be set before them.
         task.SetMarked(true);
         plan.post({{"cmd", "key"}, {"key", "67"}, {"control", "1"}});
         plan.post({{"cmd", "key"}, {"key", "86"}, {"control", "1"}});
         // Changes the original after the paste, so the phase is arranged once more with the copy
         // in it.
         plan.write(task, kDone, 0);
       }},
      {{"links leave a bar that has become a milestone", ""},
       [](Plan& plan) {
         // The link exists before start and end fall on one day, and another one comes afterwards,
         // so both an old and a new link have to meet the milestone.
         plan.chart.UpdateLinkRecord({"103", "104", "FS"});
         const YcNode node = plan.chart.NodeByID("103");
         node.SetDataField(kStart, march(9));
         plan.write(node, kEnd, march(9));
         plan.chart.UpdateLinkRecord({"101", "103", "FF"});
       }},
      {{"a node that loses its children is scheduled", kOutline + kScheduled},
       [](Plan& plan) {
         for (const char* id : {"102", "101"}) plan.chart.NodeByID(id).OutlineOutdent();
       }},
      {{"parents are scheduled when the outline ends", kOutline + kScheduled},
       [](Plan& plan) { plan.chart.GroupNodes(false); }},
      {{"links bind parents again whose tasks a filter hid", kOutline + kScheduled},
       [](Plan& plan) { changeDatesUnderFilter(plan); }},
      {{"parents without summary bars are scheduled", kOutline + kScheduled},
       [](Plan& plan) { plan.chart.SetSummaryBarsVisible(-1, false); }},
      {{"a parent without a bar takes no room among its children", kOutline},
       [](Plan& plan) {
         plan.chart.SetSummaryBarsVisible(-1, false);
         plan.chart.HierarchyLevelLayout().SetNodesArrangedOptimized(false);
         plan.chart.HierarchyLevelLayout().SetAllNodesInOneRow(true);
       }},
      {{"labels come before the first bar", ""},
       [](Plan& plan) {
         // The label stands to the left of its bar, so that of the earliest bar reaches back
         // before the first date.
         plan.chart.LayerCollection()
             .LayerByName("Task")
             .Format()
             .CopyFormatField(YcFormatFieldPosition::ycOutsideLeftOf, 0)
             .SetTextDataFieldIndex(kName);
       }},
      {{"dates need more lines",
        "[Table_1_Format_2]\nFieldMaxNoOfLines=1,1,3,1\nFieldAutoWraps=YES,YES,YES,YES\n"},
       [](Plan& plan) { plan.chart.SetDateOutputFormat("DD.MM.YYYY hh:mm"); }},
      {{"a table with long names is shown again", kLongNames},
       [](Plan& plan) {
         nameAtLength(plan);
         const YcTable table = plan.chart.TableCollection().Active();
         table.SetVisible(false);
         // Draws without the table, so that hiding it takes effect before it returns.
         plan.chart.RenderPng();
         table.SetVisible(true);
       }},
      {{"a column of long names becomes narrower with other changes", kLongNames},
       [](Plan& plan) {
         nameAtLength(plan);
         // The new width is held back until updates resume, so the rows get their new heights
         // together with whatever else is pending.
         plan.chart.SuspendUpdate(true);
         plan.chart.TableCollection().Active().SetColumnWidth(1, 2000);
         plan.chart.SuspendUpdate(false);
       }},
      {{"a histogram comes while overlaps are shown", ""},
       [](Plan& plan) {
         // The overlaps are on only while the histogram comes. At the end the chart must look as
         // if they had never been shown.
         plan.chart.SetOverlapLayerName("Done");
         plan.chart.HistogramCollection().HistogramByIndex(0).SetVisible(true);
         plan.chart.SetOverlapLayerName("");
       }},
      {{"a load that is stacked with a line leaves its former dates", kHistogram},
       [](Plan& plan) {
         for (int i = 0; i < 4; ++i) {
           // A fixed seed for each round makes the curves and the new dates the same on every run,
           // and four of them give different types and orders of stacking. The picture is drawn
           // before the dates move, so that the load has former dates to leave.
           plan.dice.seed(i);
           stackCurves(plan);
           plan.chart.RenderPng();
           for (const char* id : {"103", "104"}) plan.changeDates(plan.chart.NodeByID(id));
         }
       }},
      {{"a schedule follows the calendars", kByTeam + kScheduled},
       [](Plan& plan) { plan.chart.SetNodesUseCalendars(!plan.chart.NodesUseCalendars()); }},
  };
  // Each case gets a plan of its own, and EXPECT_TRUE lets the rest go on after a failure. The
  // plan refers to the variant in the array, which outlives it.
  for (const auto& [variant, change] : cases) {
    Plan plan(variant);
    change(plan);
    EXPECT_TRUE(picturesOf(plan.chart).areEqual()) << variant.name;
  }
}

// Runs the test once for each variant and shows its name instead of a number, so a single one can
// be picked with a filter.
INSTANTIATE_TEST_SUITE_P(Trust, ChangedEqualsFresh, testing::ValuesIn(kVariants),
                         [](const auto& info) { return info.param.name; });

}  // namespace
}  // namespace support
