/*
 * Exercises drags of bars and group titles from row to row on a whole chart: in a plain list, in
 * groups and in an outline, together with what filters, sorts, calendars and event handlers do to
 * them. Some tests hand a table of DragCase entries to checkDrags, which plays each one in several
 * ways. Those that step in during a drag, or act between two drags, build a Dragger, press and
 * move at places given as day and row, and compare outcome(). That string names the IDs from the
 * top down, then the nodes whose values differ from the loaded ones.
 */
#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/document/project.h"
#include "app/model/records/records.h"
#include "gantt/layer.h"
#include "scenes.h"

namespace support {
namespace {

using namespace gantt;

// Added to a row's number, these reach about ten pixels above or below its middle. The half
// decides the place: for task 1 in row 0, 1 + kUpper is the gap where it already lies, while 1 +
// kLower puts it behind task 2.
constexpr double kUpper = -0.35, kLower = 0.35;  // halves of a row
const std::string kViaTable = "[BarParameter]\nAllowNodeRowChangesViaTable=YES";

// The IDs are captured by copy, since the returned function runs only once checkDrag has built the
// chart, after this call has ended.
auto mark(std::vector<std::string> ids) {
  return [ids](YcGantt& chart) {
    chart.SetSelectedNodesMovingTogether(true);
    for (const std::string& id : ids) chart.NodeByID(id).SetMarked(true);
  };
}

// Task 2 dragged from day 10.5 to 12.5 starts two days later, on the 10th, and its ten working
// days then end on the 24th. A drag that begins in the table changes rows only, even if it ends
// over the diagram at day 20.
TEST(BarRows, WithoutGroups) {
  const Scene table = kPlain.with(kViaTable);
  // With 1 and 2 marked, 1 is under the pointer, yet both go behind 3 in the order they had, which
  // gives 312. The lower one is reported first. Row -1 lies on the time scale, so a drop there
  // changes the dates alone.
  const DragCase cases[] = {
      {"below the next", kPlain, {3.5, 0}, {3.5, 1 + kLower}, "213", "modified 1 moved; "},
      {"above the next", kPlain, {3.5, 0}, {3.5, 1 + kUpper}, "123", ""},
      {"to the top and on",
       kPlain,
       {10.5, 1},
       {12.5, kUpper},
       "213, 2: 10-24 10",
       "modified 2 moved; "},
      {"below the last row", kPlain, {3.5, 0}, {3.5, 3.5}, "231", "modified 1 moved; "},
      {"onto the time scale",
       kPlain,
       {10.5, 1},
       {12.5, -1},
       "123, 2: 10-24 10",
       "modified 2 moved; "},
      {"two keep their order",
       kPlain,
       {3.5, 0},
       {3.5, 2 + kLower},
       "312",
       "modified 2 moved; modified 1 moved; ",
       {},
       mark({"2", "1"})},
      {"by the table", table, {kInTable, 2}, {20, kUpper}, "312", "modified 3 moved; "},
  };
  checkDrags(cases);
}

// One chart gets its order by a drag, the other is loaded as 2, 1, 3, and their images have to
// agree. A trace of the old order in the drawing would make them differ.
TEST(BarRows, LookAsIfTheyHadBeenLoadedInTheirNewOrder) {
  Dragger user(kPlain);
  user.drag(user.at({3.5, 0}), user.at({3.5, 1 + kLower}));
  // It captures nothing, because Scene::load is a plain function pointer. So the plan whose
  // records it copies has to be made inside.
  const auto load = [](YcGantt& chart) {
    const YcGantt original = smallPlan();
    chart.SetSize(1000, 240);
    for (const char* id : {"2", "1", "3"}) chart.InsertNodeRecord(original.NodeByID(id).AllData());
    chart.InsertLinkRecord({"1", "2"});
    chart.EndLoading();
  };
  EXPECT_TRUE(
      areSame(user.chart.RenderPng(), Dragger({kPlain.configuration, load}).chart.RenderPng()));
}

// The hidden nodes are numbered with the others. No row moves below one of them.
TEST(BarRows, OfAnOutlineMoveAlsoWhileAFilterHidesSome) {
  using Keys = User::Keys;
  // With b hidden the rows are a, c, d, e, f, so row 2 is d, and it is dropped above a. The codes
  // still count the unseen task: d becomes 1, a becomes 2 and b 2.1.
  const auto drag = [](Dragger& user, Keys keys = {}) {
    user.drag(user.at({9.5, 2}), user.at({9.5, kUpper}), keys);
  };
  // With c hidden, e cannot be moved next to c's child d and all stays as it was, but a copy may
  // go there and becomes 1.2.1. A task drawn on a, which has children, becomes the first of them,
  // 1.1; drawn on the leaf d, it follows as 1.2.2. The summaries above the new task stretch to the
  // 17th.
  const struct {
    const char* what;
    const char* hidden;
    std::function<void(Dragger&)> act;
    const char* outcome;
  } cases[] = {
      {"moved", "b", drag,
       "dabcef, a: 8-13 5 2, b: 8-13 5 2.1, c: 8-13 5 2.2, d: 8-13 5 1, e: 8-13 5 3, f: 8-13 5 4"},
      {"moved beside the child of a hidden node", "c",
       [](Dragger& user) {
         // Without c the rows are a, b, d, e, f, so this takes e to the upper half of d.
         user.drag(user.at({9.5, 3}), user.at({9.5, 2 + kUpper}));
       },
       "abcdef"},
      {"indented", "e", [](Dragger& user) { user.chart.NodeByID("f").OutlineIndent(); },
       "abcdfe, f: 8-13 5 1.3"},
      {"copied", "b", [&](Dragger& user) { drag(user, User::kControl); },
       "1abcdef, 1: 8-13 5 1, a: 8-13 5 2, b: 8-13 5 2.1, c: 8-13 5 2.2, d: 8-13 5 2.2.1, "
       "e: 8-13 5 3, f: 8-13 5 4"},
      {"created", "b",
       [&](Dragger& user) {
         user.chart.SetInteractionMode(YcInteractionMode::ycStamp);
         user.drag(user.at({15, 0}), user.at({17, 0}));
       },
       "a1bcdef, 1: 15-17 2 1.1, a: 8-17 7 1, b: 8-13 5 1.2, c: 8-13 5 1.3, d: 8-13 5 1.3.1"},
      {"created beside the child of a hidden node", "c",
       [&](Dragger& user) {
         user.chart.SetInteractionMode(YcInteractionMode::ycStamp);
         user.drag(user.at({15, 2}), user.at({17, 2}));
       },
       "abcd1ef, 1: 15-17 2 1.2.2, a: 8-17 7 1, c: 8-17 7 1.2"},
      {"copied beside the child of a hidden node", "c",
       [&](Dragger& user) {
         user.drag(user.at({9.5, 3}), user.at({9.5, 2 + kUpper}), User::kControl);
       },
       "abc1def, 1: 8-13 5 1.2.1, d: 8-13 5 1.2.2"},
      {"pasted", "b",
       [&](Dragger& user) {
         // The click selects d, the third row while b is hidden. The copy goes above it, so d
         // moves on from 1.2.1 to 1.2.2.
         user.click(user.at({9.5, 2}));
         user.key(app::KeyCode::c, User::kControl);
         user.key(app::KeyCode::v, User::kControl);
       },
       "abc1def, 1: 8-13 5 1.2.1, d: 8-13 5 1.2.2"},
  };
  for (const auto& [what, hidden, act, outcome] : cases) {
    Dragger user(kOutline);
    const YcFilter filter = user.chart.FilterCollection().Add("Some");
    const YcFilterSubCondition id = filter.AddSubCondition(-1);
    id.SetDataFieldIndex(kId);
    id.SetOperator(YcOperator::ycStringNotEqual);
    // The quotes are part of the value, as it stands for a text.
    id.SetComparisonValueAsString('"' + std::string(hidden) + '"');
    user.chart.SetDataFilter(filter);
    act(user);
    // outcome() reads the order of IDs from the rows shown, so the filter is lifted first to bring
    // the hidden task back.
    user.chart.SetDataFilter({});
    EXPECT_EQ(user.outcome(), outcome) << what;
  }
}

// Titles count as rows: x is row 0 with 1 and 2 below it, y is row 3 with 3, z is row 5 with 4. A
// node that lands in another group takes over that group's value, as in "3: 8-13 5 x". On the
// title of an open group it becomes the first member, so 3 dropped on row 0 gives 3124.
TEST(BarRows, InGroups) {
  // Once z is collapsed its members have no rows of their own. The drop goes to the title, and 1
  // ends up behind 4.
  const auto collapseLast = [](YcGantt& chart) {
    chart.GroupCollection().GroupByName("z").SetCollapsed(true);
  };
  const auto inOneRow = [](YcGantt& chart) {
    chart.GroupCollection().GroupByName("x").SetNodesArrangedInOneRow(true);
  };
  // The groups are formed by the start date, and task 2 has none, only a length of 3. Dropped on
  // the title of 8 March it takes that day as its start, and the length gives the end, the 11th.
  const Scene kDays{kTeams.configuration + kViaTable + "\n[GroupingLevel_1]\nBarGroupBy=YES:2\n",
                    [](YcGantt& chart) {
                      chart.SetSize(1000, 400);
                      chart.InsertNodeRecord({"1", "Task", march(8), march(13), 5});
                      chart.InsertNodeRecord({"2", "Idea", {}, {}, 3});
                      chart.EndLoading();
                    }};
  const Scene table = kTeams.with("[GroupingLevel_1]\nMoveVerticallyInTable=YES\n" + kViaTable);
  const std::string joinsX = ", 3: 8-13 5 x", regrouped = "modified 3 moved group; ";
  // A group is dragged by its title. x taken to row 4, inside y, goes behind y, and the report
  // names the group alone, not its nodes. When 1 and 3 are dragged out of two groups, both join z
  // behind 4 in their old order, hence 2413.
  const DragCase cases[] = {
      {"within its group", kTeams, {9.5, 1}, {9.5, 2 + kLower}, "2134", "modified 1 moved; "},
      {"between two others", kTeams, {9.5, 4}, {9.5, 2 + kUpper}, "1324" + joinsX, regrouped},
      {"onto a title", kTeams, {9.5, 4}, {9.5, 0}, "3124" + joinsX, regrouped},
      {"by the table", table, {kInTable, 4}, {kInTable, 2 + kLower}, "1234" + joinsX, regrouped},
      {"onto a day, by a task that has only a length",
       kDays,
       {kInTable, 3},
       {kInTable, 0},
       "21, 2: 8-11 3",
       "modified 2 moved group; "},
      {"into a shared row",
       kTeams,
       {9.5, 3.3},
       {16.5, 0},
       "1234, 3: 15-20 5 x",
       regrouped,
       {},
       inOneRow},
      {"into a collapsed group",
       kTeams,
       {9.5, 1},
       {9.5, 5},
       "2341, 1: 8-13 5 z",
       "modified 1 moved group; ",
       {},
       collapseLast},
      {"from two groups",
       kTeams,
       {9.5, 1},
       {9.5, 6 + kLower},
       "2413, 1: 8-13 5 z, 3: 8-13 5 z",
       "modified 3 moved group; modified 1 moved group; ",
       {},
       mark({"3", "1"})},
      {"a group behind the next", kTeams, {10.5, 0}, {10.5, 4}, "3124", "modified x; "},
      {"a group by the table", table, {kInTable, 5}, {kInTable, kUpper}, "4123", "modified z; "},
      {"a group into itself", kTeams, {10.5, 0}, {10.5, 2}, "1234", ""},
  };
  checkDrags(cases);
}

// Under the descending sort, x behind y reads 3214. Without the sort, 1 stands before 2 again
// while x stays behind y: the drag changes the order of the groups and does not write the sorted
// view into them.
TEST(BarRows, AGroupThatMovesKeepsTheOrderBehindASort) {
  Dragger user(kTeams);
  const YcNodeLevelLayout rows = user.chart.NodeLevelLayout();
  rows.SetSortDataFieldIndex(0, kId);
  rows.SetSortOrder(0, YcNodeSortingOrder::ycDescending);
  user.drag(user.at({10.5, 0}), user.at({10.5, 4}));
  EXPECT_EQ(user.outcome(), "3214");
  rows.SetSortDataFieldIndex(0, -1);
  EXPECT_EQ(user.outcome(), "3124");
}

// Each drag starts from the rows the one before has left. x goes behind z, then y behind z, which
// makes z, y, x. Last, x goes from row 4 to the upper half of y's title and comes between the two.
// Switching the grouping off and on must keep z, x, y.
TEST(BarRows, GroupsThatWereDraggedKeepTheirOrderWhenTheyAreMadeAnew) {
  Dragger user(kTeams);
  user.drag(user.at({10.5, 0}), user.at({10.5, 6}));
  EXPECT_EQ(user.outcome(), "3412");
  user.drag(user.at({10.5, 0}), user.at({10.5, 3}));
  EXPECT_EQ(user.outcome(), "4312");
  user.drag(user.at({10.5, 4}), user.at({10.5, 2 + kUpper}));
  EXPECT_EQ(user.outcome(), "4123");
  user.chart.GroupNodes(false);
  user.chart.GroupNodes(true);
  EXPECT_EQ(user.outcome(), "4123");
}

// A sort by a title of the table holds until a filter gives all rows anew, however many tasks get
// other names.
TEST(BarRows, ADropMovesNoRecordWhileTheViewIsSorted) {
  // ID and name are the same number, so the loaded order is also the ascending order of either.
  const Scene scene{kPlain.with(kViaTable + "\nSortNodesViaTableTitle=YES").configuration,
                    [](YcGantt& chart) {
                      chart.SetSize(1000, 400);
                      for (int id = 100; id < 180; ++id)
                        chart.InsertNodeRecord({std::to_string(id), std::to_string(id)});
                      chart.EndLoading();
                    }};
  // The names now fall as the IDs rise: 100 is called 400 and 169 is called 331. The last ten
  // tasks keep their names.
  const auto rename = [](YcGantt& chart) {
    for (int id = 100; id < 170; ++id) {
      const YcNode node = chart.NodeByID(std::to_string(id));
      node.SetDataField(kName, std::to_string(500 - id));
      node.Update();
    }
  };
  // Hiding 101 and showing it again is enough to end the sort. Row 4 is 104 then, and the drop
  // does bring its record to the front.
  const auto filter = [](YcGantt& chart) {
    const YcFilter some = chart.FilterCollection().Add("Some");
    const YcFilterSubCondition id = some.AddSubCondition(-1);
    id.SetDataFieldIndex(kId);
    id.SetOperator(YcOperator::ycStringNotEqual);
    id.SetComparisonValueAsString("\"101\"");
    chart.SetDataFilter(some);
    chart.SetDataFilter({});
  };
  const struct {
    const char* what;
    std::function<void(YcGantt&)> act;
    const char* first;
  } cases[] = {{"sorted", [](YcGantt&) {}, "100"},
               {"with many new names", rename, "100"},
               {"after a filter", filter, "104"}};
  for (const auto& [what, act, first] : cases) {
    Dragger user(scene);
    // Row -1 in the table is the line of titles, and the click there sorts.
    user.click(user.at({kInTable, -1}));
    act(user.chart);
    // Cleared so that the check below sees only what the drag causes.
    user.events.clear();
    user.drag(user.at({kInTable, 4}), user.at({kInTable, kUpper}));
    EXPECT_NE(user.events, "") << what;
    // This asks for the order of the records, where outcome() would give that of the rows. The
    // events show that the drag had an effect, and still 100 has to be first under a sort.
    EXPECT_EQ((*user.chart.NodeCollection().begin()).ID(), first) << what;
  }
}

// 1 and 2 overlap at first and lie on two levels of the shared row. Seven days later 2 is clear of
// 1: with optimization it joins the level of 1 by itself, otherwise only when it is dragged there.
// 3 then gets the same dates as 2 and cannot stay on its level.
TEST(BarRows, InAPackedRowTheUserCanChooseTheSubRow) {
  for (const bool optimizes : {true, false}) {
    Dragger user(kTeams);
    user.chart.GroupCollection().GroupByName("x").SetNodesArrangedInOneRow(true);
    user.chart.GroupCollection().GroupByName("x").SetNodesOptimized(true);
    user.chart.SetGroupOptimizationOnInteractionsEnabled(optimizes);
    // The heights come from yOf, because the levels inside a row do not follow the 30 pixels per
    // row of at(). Only the x of at() is used.
    const auto drag = [&](const char* id, double from, double to, const char* toLevelOf) {
      user.drag({user.at({from, 0}).x, user.yOf(id)}, {user.at({to, 0}).x, user.yOf(toLevelOf)});
    };
    drag("2", 9.5, 16.5, "2");
    EXPECT_EQ(user.yOf("1") == user.yOf("2"), optimizes);
    // The day stays the same, so this drag can alter the level alone.
    drag("2", 16.5, 16.5, "1");
    EXPECT_EQ(user.yOf("1"), user.yOf("2"));
    drag("3", 9.5, 16.5, "2");
    EXPECT_NE(user.yOf("3"), user.yOf("2")) << "it gives way";

    // Taken after the three drags, so that a refused one has to restore the packing they led to,
    // not the loaded state.
    const Snapshot before = user.snapshot();
    user.refuses = [](const std::string&) { return true; };
    drag("3", 16.5, 23.5, "3");
    EXPECT_TRUE(areSame(user.snapshot(), before));
  }
}

TEST(BarRows, AGroupCanBringAnotherCalendar) {
  // The calendar of team z has no days off.
  const auto lengthen = [](YcGantt& chart) {
    // Ten working days from the 8th end on the 20th when weekends are off. In z each day counts,
    // so the same ten end on the 18th.
    chart.UpdateNodeRecord({"3", "Task", march(8), march(20), 10, 0, {}, "y"});
  };
  // Of five days, the first three are for the set-up, a layer of its own.
  const auto setUp = [](YcGantt& chart) {
    const YcLayer setup = chart.LayerCollection().Copy("Task", "Setup");
    setup.SetEndDataFieldIndex(kDue);
    chart.LayerCollection().Update();
    // The three days of set-up from Thursday the 11th skip a weekend and end on the 16th; in z
    // they end on the 14th. So the due date has to be worked out anew, just like the end, which
    // goes from the 18th to the 16th.
    chart.UpdateNodeRecord({"3", "Task", march(11), march(18), 5, 0, {}, "y", march(16)});
  };
  const Scene byTeam = kTeams.with("[Calendar]\nCalendarForNodeFieldId=7\n[Calendar_2]\nName=z");
  Scene byTeamWithDue = byTeam;
  // The replacement ends with the piece it replaces, so the definition loses nothing and gains the
  // line for the due date.
  byTeamWithDue.definition = {"202;", "1;Due;8;O4:YYYY-MM-DD hh:mm:ss;0101\n202;"};
  // The 13th is a Saturday. Moved there by five days, 3 may start on it in z and runs to the 18th.
  const DragCase cases[] = {
      {"onto a Saturday",
       byTeam,
       {9.5, 4},
       {14.5, 6 + kLower},
       "1243, 3: 13-18 5 z",
       "modified 3 moved group; "},
      {"by the table, with as much work as before",
       byTeam.with(kViaTable),
       {kInTable, 4},
       {kInTable, 6 + kLower},
       "1243, 3: 8-18 10 z",
       "modified 3 moved group; ",
       {},
       lengthen},
      {"with its set-up",
       byTeamWithDue,
       {12.5, 4},
       {12.5, 6 + kLower},
       "1243, 3: 11-16 5 z due 14",
       "modified 3 moved group; ",
       {},
       setUp},
  };
  checkDrags(cases);
}

TEST(BarRows, InTheOutline) {
  // A drop on the lower half of c, which has a child, makes a first child, so f becomes 1.2.1 and
  // pushes d to 1.2.2. A summary takes its children along: c becomes 4 and d 4.1. Their dates
  // stay, although the pointer goes from day 10.5 to day 20.
  const DragCase cases[] = {
      {"a leaf to the end",
       kOutline,
       {9.5, 4},
       {9.5, 5 + kLower},
       "abcdfe, e: 8-13 5 3, f: 8-13 5 2",
       "modified f outline; modified e moved outline; "},
      {"below a summary",
       kOutline,
       {9.5, 5},
       {9.5, 2 + kLower},
       "abcfde, d: 8-13 5 1.2.2, f: 8-13 5 1.2.1",
       "modified d outline; modified f moved group outline; "},
      {"an only child leaves",
       kOutline,
       {9.5, 3},
       {9.5, 5 + kLower},
       "abcefd, d: 8-13 5 4",
       "modified c start end; modified d moved group outline; "},
      {"its parent spans the others then, and has a follower",
       kOutline.with("[BarMenuItems]\nAutoSchedule=YES"),
       {9.5, 3},
       {9.5, 5 + kLower},
       "abcefd, a: 8-19 9 1, c: 8-19 9 1.2, d: 8-13 5 4, f: 19-26 5 3",
       "modified f schedule; modified c start end; modified d moved group outline; ",
       {},
       [](YcGantt& chart) {
         // The link and the length of c take effect when d leaves. c then counts its own nine
         // days, from the 8th to the 19th, and a stretches with it. f, linked behind c, starts on
         // the 19th and ends on the 26th.
         chart.InsertLinkRecord({"c", "f"});
         const YcNode parent = chart.NodeByID("c");
         parent.SetDataField(kDuration, 9);
         parent.Update();
       }},
      {"a summary with its children",
       kOutline,
       {10.5, 2},
       {20, 5 + kLower},
       "abefcd, c: 8-13 5 4, d: 8-13 5 4.1",
       "modified d outline; modified c moved group outline; "},
      {"into its own children", kOutline, {10.5, 0}, {10.5, 3 + kLower}, "abcdef", ""},
      {"two leaves",
       kOutline,
       {9.5, 1},
       {9.5, 5 + kLower},
       "acdfbe, b: 8-13 5 3, c: 8-13 5 1.1, d: 8-13 5 1.1.1, e: 8-13 5 4, f: 8-13 5 2",
       "modified e moved outline; modified c outline; modified d outline; modified f outline; "
       "modified b moved group outline; ",
       {},
       mark({"b", "e"})},
  };
  checkDrags(cases);
}

// When the handler is asked, the code already reads 3, the place under the pointer, and what it
// writes instead wins. e becomes 1.3, behind c, and f still moves up to 2.
TEST(BarRows, TheApplicationSeesTheNewPlaceAndCanNameAnother) {
  Dragger user(kOutline);
  user.chart.YcNodeModifying([](YcNodeModifyingEventArgs& e) {
    EXPECT_EQ(e.Node.DataField(kCode), FieldValue("3"));
    e.Node.SetDataField(kCode, "1.3");
  });
  user.drag(user.at({9.5, 4}), user.at({9.5, 5 + kLower}));
  EXPECT_EQ(user.outcome(), "abcdef, e: 8-13 5 1.3, f: 8-13 5 2");
}

// It deletes or moves others while it is asked about f, which is dropped above b.
TEST(BarRows, ATaskThatIsDraggedArrivesWhateverAHandlerDoesToOthers) {
  // In this scene the field of the code holds the parent's ID. The same drop above b thus shows as
  // 1.1 with codes and as the parent a without them.
  Scene parents = kOutline.with(
      "[Parameter]\nStructureType=PARENT-CHILD\n"
      "[EncryptedDataFieldIDs]\nWBSParentNodeFieldID=6\nWBSChildNodeFieldID=0");
  parents.load = [](YcGantt& chart) {
    chart.SetSize(1000, 400);
    for (const auto& [id, parent] :
         {std::pair("a", ""), {"b", "a"}, {"c", "a"}, {"d", "c"}, {"e", ""}, {"f", ""}})
      chart.InsertNodeRecord({id, "Task", march(8), march(13), 5, 0, parent});
    chart.EndLoading();
  };
  const auto moveInARun = [](YcGantt& chart) {
    chart.SuspendUpdate(true);
    const YcNode node = chart.NodeByID("e");
    // The field of b tells which structure the chart has: it reads "a" where parents are named.
    // With codes, e asks for 1.3 but ends as 1.4, because f comes in at 1.1.
    node.SetDataField(kCode, chart.NodeByID("b").DataField(kCode) == FieldValue("a") ? "a" : "1.3");
    node.Update();
    chart.SuspendUpdate(false);
  };
  // When a is deleted, its children rise to the top level and f arrives there too, above b. By
  // parents, f then has the empty parent it was loaded with, so the outcome does not list it. When
  // b goes, the task f was dropped on is missing, and f lands behind c as 1.2.
  const struct {
    const char* what;
    std::function<void(YcGantt&)> handle;
    const char* byCodes;
    const char* byParents;
  } cases[] = {
      {"deletes", [](YcGantt& chart) { chart.NodeByID("e").Delete(); },
       "afbcd, b: 8-13 5 1.2, c: 8-13 5 1.3, d: 8-13 5 1.3.1, f: 8-13 5 1.1", "afbcd, f: 8-13 5 a"},
      {"deletes the phase", [](YcGantt& chart) { chart.NodeByID("a").Delete(); },
       "fbcde, b: 8-13 5 2, c: 8-13 5 3, d: 8-13 5 3.1, e: 8-13 5 4, f: 8-13 5 1",
       "fbcde, b: 8-13 5, c: 8-13 5"},
      {"deletes the task below", [](YcGantt& chart) { chart.NodeByID("b").Delete(); },
       "acdfe, c: 8-13 5 1.1, d: 8-13 5 1.1.1, f: 8-13 5 1.2", "acdfe, f: 8-13 5 a"},
      {"indents", [](YcGantt& chart) { chart.NodeByID("c").OutlineIndent(); },
       "afbcde, b: 8-13 5 1.2, c: 8-13 5 1.2.1, d: 8-13 5 1.2.1.1, f: 8-13 5 1.1",
       "afbcde, c: 8-13 5 b, f: 8-13 5 a"},
      {"moves in a run of changes", moveInARun,
       "afbcde, b: 8-13 5 1.2, c: 8-13 5 1.3, d: 8-13 5 1.3.1, e: 8-13 5 1.4, f: 8-13 5 1.1",
       "afbcde, e: 8-13 5 a, f: 8-13 5 a"},
  };
  for (const auto& [what, handle, byCodes, byParents] : cases) {
    for (const bool hasCodes : {true, false}) {
      Dragger user(hasCodes ? kOutline : parents);
      // The flag is set before the handler runs, so questions raised by its own changes cannot
      // start it again. It refuses nothing and only uses the moment.
      user.refuses = [&, isDone = false](const std::string&) mutable {
        if (!std::exchange(isDone, true)) handle(user.chart);
        return false;
      };
      user.drag(user.at({9.5, 5}), user.at({9.5, 1 + kUpper}));
      EXPECT_EQ(user.outcome(), hasCodes ? byCodes : byParents) << what;
    }
  }
}

// Whether the move stays or not.
TEST(BarRows, WhatAHandlerChangesMeanwhileMovesItsSuccessorsToo) {
  // The dragged task is d, while the handler lengthens b, to which e is linked. Nine days take b
  // to the 19th, and e has to start there. Refusing takes back the move of d, not the change of b.
  for (const bool refuses : {false, true}) {
    Dragger user(kOutline.with("[BarMenuItems]\nAutoSchedule=YES"));
    user.chart.InsertLinkRecord({"b", "e"});
    user.chart.EndLoading();
    user.chart.YcNodeModifying([&](YcNodeModifyingEventArgs& e) {
      // Other nodes are let through, so a question about b or e cannot repeat the change.
      if (e.Node.ID() != "d") return;
      const YcNode other = user.chart.NodeByID("b");
      other.SetDataField(kDuration, 9);
      other.Update();
      if (refuses) e.ReturnStatus = YcReturnStatus::ycRetStatFalse;
    });
    user.drag(user.at({9.5, 3}), user.at({9.5, 5 + kLower}));
    EXPECT_EQ(user.chart.NodeByID("b").DataField(kEnd), FieldValue(march(19)));
    EXPECT_EQ(user.chart.NodeByID("e").DataField(kStart), FieldValue(march(19)));
  }
}

TEST(BarRows, WhenAHandlerDeletesTheDraggedNodeTheOthersStayAndCountAnew) {
  // e is under the pointer and f goes along with it. With e deleted the drag is over: f does not
  // go above a, and its code drops from 3 to 2 only because e's number is free.
  Dragger user(kOutline);
  user.chart.SetSelectedNodesMovingTogether(true);
  for (const char* id : {"e", "f"}) user.chart.NodeByID(id).SetMarked(true);
  user.refuses = [&](const std::string& id) {
    if (id == "f") user.chart.NodeByID("e").Delete();
    return false;
  };
  user.drag(user.at({9.5, 4}), user.at({9.5, kUpper}));
  EXPECT_EQ(user.outcome(), "abcdf, f: 8-13 5 2");
}

TEST(BarRows, ANodeJoinsItsNewGroupAlsoWhenAHandlerDeletesALevelOfGroups) {
  Dragger user(kTeams);
  // The second level adds titles and shifts the rows, so this test takes its heights from yOf, not
  // from row numbers.
  const YcGroupLevelLayoutCollection levels = user.chart.GroupLevelLayoutCollection();
  levels.Add("Name").SetGroupDataFieldIndex(kName);
  levels.Update();
  user.refuses = [&](const std::string&) {
    // The question can come more than once, but the level is there to be removed only the first
    // time.
    if (levels.Count() > 1) levels.Remove("Name");
    return false;
  };
  const int x = user.xOf(march(9));
  user.drag({x, user.yOf("3")}, {x, user.yOf("1")});
  // The level that lay between the node and its team is gone, so x has to be the group directly
  // above it.
  EXPECT_EQ(user.chart.NodeByID("3").SuperGroup().Name(), "x");
}

TEST(BarRows, UnderThePointerATableRowTellsItsTitle) {
  Dragger user(kTeams);
  std::string told;
  user.chart.YcStatusLineWritten([&](YcStatusLineWrittenEventArgs& e) { told += e.Text + "; "; });
  // Row 0 is the title x and row 1 a task called Task. Each of the two movements over empty ground
  // writes an empty text, which leaves the last two separators.
  for (const double row : {0, 1}) user.hover(user.at({kInTable, row}));
  for (int moves = 0; moves < 2; ++moves) user.hover({700, 300});
  EXPECT_EQ(told, "x; Task; ; ");
}

TEST(BarRows, TheFirstMovementCanDecideTheDirection) {
  // Both runs are released at the same spot, two days later and below task 2, so only the second
  // movement can tell them apart. (7, 2) holds the drag to the days and gives 3-10; (6, 6) holds
  // it to the rows and gives 213.
  for (const auto& [first, outcome] :
       {std::pair{app::Point{7, 2}, "123, 1: 3-10 5"}, {{6, 6}, "213"}}) {
    Dragger user(kPlain);
    user.control().project().records().getNodeByID(u"1")->getRecord()->setNodeFlag(
        app::NodeFlag::firstMoveDecides, true);
    const app::Point from = user.at({2.5, 0});
    user.press(from);
    // Five pixels sideways must not decide yet, or the second run would be held to the days as
    // well.
    user.hover({from.x + 5, from.y});
    user.hover({from.x + first.x, from.y + first.y});
    user.release(user.at({4.5, 1 + kLower}));
    EXPECT_EQ(user.outcome(), outcome);
  }
}

TEST(BarRows, InALiveDragGroupsMakeRoomForTheTimeBeing) {
  // Groups that the drag collapses open again afterwards, while a group it opens stays open.
  const Scene automatic = kTeams.with(
      "[GroupingLevel_1]\nAutoCollapseGroups=YES\nRestoreAutoCollapsedGroups=YES\n"
      "AutoExpandTargetGroup=YES\nRestoreAutoExpandedGroups=NO");
  for (const bool accepted : {false, true}) {
    Dragger user(automatic);
    const auto isCollapsed = [&](const char* name) {
      return user.chart.GroupCollection().GroupByName(name).Collapsed();
    };
    // y is closed before the snapshot is taken, so a refused drag has to close it again.
    user.chart.GroupCollection().GroupByName("y").SetCollapsed(true);
    user.refuses = [&](const std::string&) { return !accepted; };
    user.useLiveUpdates();
    const Snapshot before = user.snapshot();
    user.press(user.at({9.5, 1}));
    user.hover(user.at({9.5, 3}));
    // x is where the node comes from and y is under the pointer, so both are open. z has no part
    // in the drag and makes room.
    EXPECT_FALSE(isCollapsed("x") || isCollapsed("y"));
    EXPECT_TRUE(isCollapsed("z"));
    user.release(user.at({9.5, 4 + kLower}));
    EXPECT_FALSE(isCollapsed("z"));
    // z opens either way, as it was closed only for the drag. y stays open only if the node was
    // allowed in.
    EXPECT_EQ(isCollapsed("y"), !accepted);
    EXPECT_EQ(user.snapshot() == before, !accepted);
    EXPECT_EQ(user.outcome(), accepted ? "2314, 1: 8-13 5 y" : "1234");
  }
}

}  // namespace
}  // namespace support
