/*
 * Nodes are loaded, changed, filtered, sorted, grouped and moved, and the chart is judged by its
 * rows, its picture and its selection. Many tests share one idea: a chart that was updated step by
 * step has to equal one that was laid out as a whole, so the incremental paths are compared with a
 * fresh load, a new layout or an earlier picture. In the expected rows a plus sign joins nodes
 * that share a row. Most plans use the same five tasks, of 1 to 5 days, so a filter on the
 * duration splits them in a known way.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <stdexcept>
#include <thread>

#include "app/base/elements/element_usage.h"
#include "app/data/record.h"
#include "app/elements/element_type.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/arranging.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/nodes/arrangement.h"
#include "app/model/chart/nodes/emphasis.h"
#include "app/model/chart/nodes/keyboard_selection.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/links/link.h"
#include "app/model/records/records.h"
#include "app/model/selection/selection.h"
#include "support/app/chart_fixture.h"
#include "wrapper/chart.h"

namespace app {
namespace {

using support::ChartFixture;
using support::PlanColor;
using support::PlanField;
using support::Task;
using Texts = std::vector<std::string>;

// Durations of 1 to 5 days.
const std::vector<Task> kFiveTasks{
    {u"A", 1, 2}, {u"B", 2, 4}, {u"C", 8, 11}, {u"D", 15, 19}, {u"E", 22, 27}};
// Field 4 is the duration, so of the five tasks C, D and E pass with 3, 4 and 5 days.
const Text kLongFilter = u"[Filter_3]\nFilterName=Long\nCondition=[4]>2\nTable=Maindata\n";
const Text kFilterKeptActive = u"[Parameter]\nKeepActiveNodeFilterActive=YES\n";
const Text kNeverLoadsAnew = u"[Parameter]\nNumberOfNodesPartialLoadUpdate=10\n";

TEST(GanttChart, DrawsBarsBesideTheirTableRows) {
  ChartFixture plan;
  plan.load({{u"A", 1, 6, {}, 40}, {u"B", 8, 8}}, {{u"A", u"B"}});
  const support::Picture picture = plan.picture();
  const auto done = picture.boxOf(PlanColor::done);
  const auto open = picture.boxOf(PlanColor::task);
  const auto milestone = picture.boxOf(PlanColor::milestone);
  ASSERT_TRUE(done && open && milestone);

  // Lengths are in hundredths of a millimetre, 2540 to the inch, and the picture has 96 pixels to
  // the inch.
  constexpr double kPixels = 96 / 2540.0;
  // The diagram begins 9300 units from the left and three days before the first of March, which
  // puts that day at about pixel 380.
  constexpr double kFirstOfMarch = (9300 + 3 * 250) * kPixels;
  EXPECT_NEAR(done->left, kFirstOfMarch, 2);
  // 40 percent of five days are two days.
  EXPECT_NEAR(done->right, kFirstOfMarch + 2 * 250 * kPixels, 2);
  EXPECT_NEAR(open->right, kFirstOfMarch + 5 * 250 * kPixels, 2);
  // Rows are 600 units high below a heading of 1050, so their middles lie at 300 and 900 beneath
  // it.
  EXPECT_NEAR((done->top + done->bottom) / 2.0, (1050 + 300) * kPixels, 2);
  EXPECT_NEAR((milestone->top + milestone->bottom) / 2.0, (1050 + 900) * kPixels, 2);
  EXPECT_GT(picture.count(PlanColor::link), 20);
  EXPECT_EQ(plan.view.errors, Texts{});
}

TEST(GanttChart, ClosesTheGapOfADeletedNode) {
  ChartFixture plan;
  plan.load({{u"A"}, {u"B"}, {u"C"}}, {{u"A", u"B"}, {u"B", u"C"}});
  // Selected beforehand, so that the deletion has to clean up the selection as well.
  plan.chart().selection().selectNode(plan.node(u"B"));
  plan.deleteNode(u"B");
  EXPECT_EQ(plan.rows(), (Texts{"A", "C"}));
  EXPECT_EQ(plan.findNode(u"B"), nullptr);
  // Both links touched B, so none may be left.
  EXPECT_TRUE(plan.project().records().getAllLinks().empty());
  EXPECT_TRUE(plan.chart().selection().isEmpty());
}

// The same steps on a list of tasks and on a chart.
class RandomChanges {
 public:
  // A fixed seed makes a run repeatable, so the seed and step in a failure message are enough to
  // reach the same state again.
  RandomChanges(unsigned seed, Text changes) : random_(seed), changes_(changes), plan_(changes) {}

  // Inserts while there are fewer than three tasks. After that a quarter of the steps insert, a
  // quarter remove and half replace a task under its old id.
  void step() {
    // The check for an empty list avoids a remainder by zero.
    const std::size_t index = tasks_.empty() ? 0 : random_() % tasks_.size();
    switch (tasks_.size() < 3 ? 0 : random_() % 4) {
      case 0:
        return insert();
      case 1:
        return remove(index);
      default:
        plan_.updateNode(tasks_[index] = randomTask(tasks_[index].id));
    }
  }

  // Loads the final list into a new chart, which knows nothing of the steps before. The rows are
  // compared first, as they tell more than a differing picture. The assertions leave just this
  // method, so the caller has to check for a fatal failure itself.
  void expectAsAfterAFreshLoad() {
    ChartFixture fresh(changes_);
    fresh.load(tasks_, links_);
    ASSERT_EQ(plan_.rows(), fresh.rows());
    ASSERT_TRUE(areSame(plan_.picture(900, 500), fresh.picture(900, 500)));
    ASSERT_EQ(plan_.view.errors, Texts{});
  }

 private:
  // Starts lie on days 1 to 40 and lengths are 0 to 5 days, so milestones occur, too. The draws
  // inside the braces are evaluated from left to right, which keeps their order fixed.
  Task randomTask(Text id) {
    const int start = 1 + random_() % 40;
    return {id, start, start + int(random_() % 6), u"Task " + toText(random_() % 100),
            int(random_() % 101)};
  }

  // Ids are counted up and not used again after a removal. The new task is linked from the last
  // one in the list, and the chart gets both in one load.
  void insert() {
    const Task task = randomTask(toText(++lastId_));
    std::vector<ChartFixture::Link> links;
    if (!tasks_.empty()) links.push_back({tasks_.back().id, task.id});
    plan_.load({task}, links);
    tasks_.push_back(task);
    links_.insert(links_.end(), links.begin(), links.end());
  }

  void remove(std::size_t index) {
    // A copy is needed, as the id is still used after its task has been erased.
    const Text id = tasks_[index].id;
    plan_.deleteNode(id);
    tasks_.erase(tasks_.begin() + index);
    // The chart drops the links of a deleted node at either end, so the list has to do so as well.
    std::erase_if(links_,
                  [&](const auto& link) { return link.predecessor == id || link.successor == id; });
  }

  std::mt19937 random_;
  Text changes_;
  ChartFixture plan_;
  std::vector<Task> tasks_;
  std::vector<ChartFixture::Link> links_;
  int lastId_ = 0;
};

TEST(GanttChart, LooksAfterAnyChangesAsAfterAFreshLoad) {
  const Text variants[] = {
      u"",
      kNeverLoadsAnew +
          u"[LayoutAttributes]\nBarNoOfInitialRows=6\n[NodeLevel_1]\nName="
          u"NodeLevel\nBarNodeSeparationLines=YES:2",
  };
  unsigned seed = 0;
  for (const Text& changes : variants) {
    RandomChanges run(++seed, changes);
    for (int step = 1; step <= 60; ++step) {
      run.step();
      SCOPED_TRACE(testing::Message() << "seed " << seed << ", step " << step);
      // Checking after every fifth step lets several changes pile up before the comparison, twelve
      // times for each variant.
      if (step % 5 == 0) {
        ASSERT_NO_FATAL_FAILURE(run.expectAsAfterAFreshLoad());
      }
    }
  }
}

TEST(GanttChart, TakesBackAChangeThatIsRefusedAndSurvivesAHandlerThatThrows) {
  ChartFixture plan;
  plan.load(kFiveTasks);
  const support::Picture before = plan.picture();
  // Refuses each event, so neither the update nor the deletion may leave a trace in the picture.
  plan.view.onEvent = [](const std::string&, EventStatus& status) {
    status = EventStatus::refused;
  };
  plan.updateNode(Task{u"A", 30, 40});
  EXPECT_FALSE(plan.chart().changes().deleteNode(plan.node(u"B"), {.ask = true}));
  EXPECT_TRUE(areSame(plan.picture(), before));

  plan.view.onEvent = [](const std::string&, EventStatus&) { throw std::runtime_error("no"); };
  EXPECT_THROW(plan.updateNode(Task{u"A", 30, 40}), std::runtime_error);
  // The exception passes through code that suspends updates. If the suspension were not undone on
  // the way out, later changes would no longer be shown.
  EXPECT_FALSE(plan.chart().updates().isSuspended());
  plan.view.onEvent = nullptr;
  // With the handler gone, an ordinary change has to work again.
  plan.updateNode(Task{u"A", 31, 41});
  EXPECT_FALSE(plan.picture() == before);
}

TEST(GanttChart, SurvivesAHandlerThatDeletesTheNodeAtHand) {
  ChartFixture plan;
  plan.load(kFiveTasks, {{u"B", u"C"}});
  const auto deleteOnNextEvent = [&](Text id) {
    // The id is copied into the handler, which outlives this call, while the plan is taken by
    // reference.
    plan.view.onEvent = [&plan, id](const std::string&, EventStatus&) { plan.deleteNode(id); };
  };
  deleteOnNextEvent(u"A");
  // The node is gone by the time the handler returns, so the update must not go on using it.
  plan.updateNode(Task{u"A", 30, 40});
  deleteOnNextEvent(u"B");
  // Here the handler has already done what was asked for, and the deletion must not be carried out
  // a second time on a dead node.
  plan.chart().changes().deleteNode(plan.node(u"B"), {.ask = true});
  EXPECT_EQ(plan.findNode(u"B"), nullptr);
  // C, D and E have to remain in rows that follow one another.
  EXPECT_EQ(plan.rowOf(u"E") - plan.rowOf(u"C"), 2);
}

TEST(GanttChart, IsEmptyAfterAResetAndTheSameAfterAnUpdate) {
  ChartFixture plan;
  const support::Picture empty = plan.picture();
  plan.load(kFiveTasks, {{u"A", u"B"}});
  const support::Picture full = plan.picture();
  // A full update of an unchanged chart must not move anything.
  plan.chart().update();
  EXPECT_TRUE(areSame(plan.picture(), full));
  resetChart(plan.chart());
  EXPECT_TRUE(plan.project().isEmpty());
  // The picture of the untouched chart was taken first, so leftovers of the reset would show.
  EXPECT_TRUE(areSame(plan.picture(), empty));
  EXPECT_EQ(plan.view.errors, Texts{});
}

TEST(GanttChart, LooksTheSameAfterItWasGrouped) {
  using enum RyBarGroupingState;
  ChartFixture plan(
      u"[Grouping]\nGroupingOn=NO\nArrangement=1\n[GroupingLevel_1]\nBarGroupBy=YES:7\n"
      u"[Hierarchy_1]\nBarHierarchyBy=YES:6");
  plan.load({{u"A", 1, 4, {}, 0, u"1", u"Red"},
             {u"B", 4, 9, {}, 0, u"2", u"Blue"},
             {u"C", 9, 11, {}, 0, u"1.1", u"Red"}},
            {{u"A", u"B"}, {u"B", u"C"}});
  const support::Picture plain = plan.picture();
  for (const RyBarGroupingState state : {grouping, hierarchy}) {
    // The call returns the state that was left, hence none on the way in and the state itself on
    // the way back.
    EXPECT_EQ(plan.chart().switchGroupingState(state), none);
    // Both orders bring C before B: as a member of the red team beside A, and as 1.1 below 1.
    EXPECT_LT(plan.rowOf(u"C"), plan.rowOf(u"B"));
    EXPECT_EQ(plan.chart().switchGroupingState(none), state);
    EXPECT_EQ(plan.chart().getLastActiveState(), state);
    EXPECT_EQ(plan.rows(), (Texts{"A", "B", "C"}));
    EXPECT_TRUE(areSame(plan.picture(), plain));
  }
  EXPECT_EQ(plan.view.errors, Texts{});
}

// Each thread has a plan of its own, so a difference in the counts would point to state that the
// charts share.
TEST(GanttChart, WorksOnTwoThreadsAtOnce) {
  const auto draw = [](int* pixels) {
    ChartFixture plan;
    plan.load(kFiveTasks, {{u"A", u"B"}});
    plan.deleteNode(u"C");
    *pixels = plan.picture().count(PlanColor::task);
  };
  int first = 0;
  int second = 0;
  {
    // The threads are joined at the end of this block, so both counts are complete before they are
    // read.
    const std::jthread one(draw, &first);
    const std::jthread other(draw, &second);
  }
  EXPECT_GT(first, 0);
  EXPECT_EQ(first, second);
}

TEST(NodeCollections, ShowWhatPassesTheFilter) {
  ChartFixture plan(kLongFilter);
  plan.load(kFiveTasks, {{u"B", u"C"}, {u"C", u"D"}});
  const support::Picture all = plan.picture();
  RyBarChart& chart = plan.chart();
  chart.setDataFilter(u"Long");
  EXPECT_EQ(plan.rows(), (Texts{"C", "D", "E"}));
  // The filter decides what is shown, not what belongs to the chart.
  EXPECT_EQ(chart.nodes().getAllNodes().size(), 5u);

  chart.nodes().setInterfaceNodesShown(true);
  // Setting the flag does not change the rows; the filter has to be applied again. B then appears
  // because it is linked to C, while A has no link to a node that passes.
  chart.nodes().reapplyDataFilter();
  EXPECT_EQ(plan.rows(), (Texts{"B", "C", "D", "E"}));
  EXPECT_EQ(std::ranges::count_if(
                plan.project().records().getAllLinks(),
                [&](const RyLink* link) { return chart.nodes().isInterfaceLink(*link); }),
            1);

  chart.setDataFilter(u"Unknown");
  // A filter that does not exist lets nothing through, and one empty row is left.
  EXPECT_EQ(plan.rows(), Texts{""});
  chart.setDataFilter({});
  EXPECT_TRUE(areSame(plan.picture(), all));
  EXPECT_EQ(plan.view.errors, Texts{});
}

const Text kShortFilter = u"[Filter_4]\nFilterName=Short\nCondition=[4]<5\nTable=Maindata\n";

// Applies the filters one after the other, so each starts from the rows that the former one left,
// and compares the outcome with a new layout of all nodes. Long and Short overlap in C and D,
// which lets some nodes stay while others come and go.
void expectFiltersToShowWhatANewLayoutShows(ChartFixture& plan) {
  for (const Text& filter : std::vector<Text>{u"Long", u"Short", u"", u"Short", u"None", u""}) {
    SCOPED_TRACE(std::string(filter.begin(), filter.end()));
    plan.chart().setDataFilter(filter);
    const Texts rows = plan.rows();
    const support::Picture shown = plan.picture();
    relayoutAllNodes(plan.chart());
    EXPECT_EQ(plan.rows(), rows);
    EXPECT_TRUE(areSame(plan.picture(), shown));
  }
}

TEST(NodeCollections, ShowAnotherFilterAsIfAllWereLaidOutAnew) {
  ChartFixture plan(kLongFilter + kShortFilter);
  plan.load(kFiveTasks, {{u"A", u"B"}, {u"B", u"D"}, {u"C", u"E"}});
  expectFiltersToShowWhatANewLayoutShows(plan);
  // With E on top the rows no longer follow the order of loading, so a filter that put nodes back
  // in that order would be noticed.
  plan.chart().placement().moveNodeToRow(plan.node(u"E"), plan.chart().rows().getFirstDiagramRow(),
                                         Placement::before);
  expectFiltersToShowWhatANewLayoutShows(plan);
}

TEST(Arrangement, SortedRowsLookAsIfAllWereLaidOutAnew) {
  ChartFixture plan;
  plan.load(kFiveTasks, {{u"A", u"B"}, {u"B", u"D"}, {u"C", u"E"}});
  for (const TextView order : {u"4/D", u"0/D", u"2/A,0/D", u"0/A"}) {
    SCOPED_TRACE(toUtf8(order));
    sortNodes(plan.chart(), order);
    const Texts rows = plan.rows();
    const support::Picture shown = plan.picture();
    startSelection(plan.chart());
    // Sorting a second time by the same order must leave both the rows and the picture as they
    // were.
    sortNodes(plan.chart(), order);
    EXPECT_EQ(plan.rows(), rows);
    EXPECT_TRUE(areSame(plan.picture(), shown));
  }
}

TEST(NodeCollections, OfAnOutlineShowAnotherFilterAsIfItWereNew) {
  for (const bool withParents : {false, true}) {
    SCOPED_TRACE(withParents);
    ChartFixture plan(
        kLongFilter + kShortFilter + u"[Hierarchy]\nBarHierarchyBy=YES:6\n" +
        (withParents ? u"[Parameter]\nHierarchyExtendFilteredNodeListWithParents=YES" : u""));
    // B and D last eight days and pass the long filter, the others last two and do not.
    plan.load({{.id = u"A", .start = 1, .end = 3, .code = u"1"},
               {.id = u"B", .start = 1, .end = 9, .code = u"1.1"},
               {.id = u"C", .start = 2, .end = 4, .code = u"1.2"},
               {.id = u"D", .start = 1, .end = 9, .code = u"2"},
               {.id = u"E", .start = 3, .end = 5, .code = u"2.1"}},
              {{u"B", u"E"}});
    plan.chart().switchGroupingState(RyBarGroupingState::hierarchy);
    expectFiltersToShowWhatANewLayoutShows(plan);
    RyGroupHandler& groups = plan.chart().getGroupHandler();
    // The filters are tried again with the groups collapsed and then with the nodes of the first
    // group in one line, as each form lays out its rows differently.
    collapseAllGroups(groups);
    expectFiltersToShowWhatANewLayoutShows(plan);
    toggleNodesBelowInOneLine(groups, *groups.getGroups().front());
    expectFiltersToShowWhatANewLayoutShows(plan);
    plan.chart().setDataFilter(u"Long");
    // A fails the filter but is the parent of B. With parents included it comes back and shares
    // the line with B, whereas D passes by itself.
    EXPECT_EQ(plan.rows(), withParents ? (Texts{"A+B", "D"}) : (Texts{"B", "D"}));
  }
}

TEST(Arrangement, BarsThatShareARowAreKeptApart) {
  ChartFixture plan(u"[LayoutAttributes]\nBarInitialPositioning=RY_BP_OPTIMIZED_FROMTOP");
  plan.load({{u"A", 1, 4}, {u"B", 4, 8}, {u"C", 8, 12}});
  // Bars may touch: B starts on the day A ends.
  EXPECT_EQ(plan.rows(), Texts{"A+B+C"});
  plan.updateNode(Task{u"B", 3, 9});
  // From 3 to 9 B overlaps A, which ends at 4, and C, which starts at 8, so it gets a row of its
  // own. The others stay together.
  EXPECT_EQ(plan.rows(), (Texts{"A+C", "B"}));
  // A moves to 8 to 11, across the old place of C, before C moves on to 12. Judged after the first
  // step they would be torn apart; judged at the end there is no overlap.
  plan.chart().updates().whileSuspended([&] {  // only for a moment, A is where C was
    plan.updateNode(Task{u"A", 8, 11});
    plan.updateNode(Task{u"C", 12, 16});
  });
  EXPECT_EQ(plan.rows(), (Texts{"A+C", "B"}));
}

// Joins the ids in the order of the chart's list, so the result does not depend on how grouping
// arranges the rows.
std::string shownNodes(const ChartFixture& plan) {
  std::string ids;
  for (const RyLogicNode* const node : plan.chart().nodes().getAllNodes())
    if (plan.chart().placement().isNodeShown(*node))
      ids += toUtf8(node->getRecord()->getIDString());
  return ids;
}

TEST(NodeCollections, LetNeighboursFollowLinksAndTasks) {
  using enum RyBarGroupingState;
  for (const RyBarGroupingState state : {none, grouping, hierarchy}) {
    SCOPED_TRACE(static_cast<int>(state));
    ChartFixture plan(kLongFilter + kFilterKeptActive +
                      u"[RylixSettings]\nBarInterfaceNodes=YES\n[Grouping]\nArrangement=1\n["
                      u"GroupingLevel_1]\nBarGroupBy=YES:7\n"
                      u"[Hierarchy_1]\nBarHierarchyBy=YES:6");
    // The length in days decides about the filter, the code serves the hierarchy and the team the
    // grouping.
    const auto task = [](TextView id, int days, TextView code, TextView team) {
      return Task{.id = Text(id), .end = 1 + days, .code = Text(code), .team = Text(team)};
    };
    plan.load({task(u"A", 1, u"1", u"Red"), task(u"B", 2, u"2", u"Blue"),
               task(u"C", 3, u"3", u"Red"), task(u"D", 4, u"4", u"Blue")},
              {{u"B", u"C"}, {u"C", u"D"}});
    plan.chart().switchGroupingState(state);
    plan.chart().setDataFilter(u"Long");

    // The steps build on each other and must stay in this order. C and D pass the filter, and a
    // node beside them is shown when a link leads to it.
    const std::pair<std::string, std::function<void()>> steps[] = {
        {"BCD", [] {}},
        {"ABCD",
         [&] {
           plan.load({}, {{u"A", u"D"}});
         }},
        {"ABCDE",
         [&] {
           plan.load({task(u"E", 1, u"5", u"Red")}, {{u"D", u"E"}});
         }},
        {"BCD", [&] { plan.updateNode(task(u"D", 1, u"4", u"Blue")); }},
        {"ABCDE", [&] { plan.updateNode(task(u"D", 3, u"4", u"Blue")); }},
        {"ACDE",
         [&] {
           Records& records = plan.project().records();
           // Cuts the link from B to C, the one reason for showing B.
           records.deleteLink(*records.getLinksOfNode(plan.node(u"B")).front(), /*ask=*/false);
         }},
        {"C", [&] { plan.deleteNode(u"D"); }},
    };
    for (const auto& [shown, change] : steps) {
      change();
      EXPECT_EQ(shownNodes(plan), shown);
    }
    EXPECT_EQ(plan.view.errors, Texts{});
  }
}

TEST(NodeCollections, FollowChangedNodesOnlyWhileTheFilterIsKeptActive) {
  for (const bool keptActive : {true, false}) {
    ChartFixture plan(kLongFilter + (keptActive ? kFilterKeptActive : u""));
    plan.load(kFiveTasks);
    plan.chart().setDataFilter(u"Long");
    // Nine days still pass the filter, so its result is the same and no change is reported.
    plan.updateNode(Task{u"E", 20, 29});
    EXPECT_FALSE(plan.chart().nodes().hasFilterResultChanged());
    // Now A passes with eight days and D fails with one. A filter that is kept active exchanges
    // them; otherwise the rows stay and the difference is merely reported.
    plan.updateNode(Task{u"A", 1, 9});
    plan.updateNode(Task{u"D", 1, 2});
    EXPECT_EQ(plan.rows(), keptActive ? (Texts{"A", "C", "E"}) : (Texts{"C", "D", "E"}));
    EXPECT_EQ(plan.chart().nodes().hasFilterResultChanged(), !keptActive);
    // This call also acts: unless the filter is kept, it turns the nodes shown into a manual
    // selection. The flag therefore has to be read after it.
    EXPECT_EQ(plan.chart().nodes().freezeUnlessFilterKept(), keptActive);
    EXPECT_EQ(plan.chart().nodes().getManualSelectionFlag(), !keptActive);
  }
}

TEST(NodeCollections, KeepAManualSelectionWhichNewNodesJoin) {
  ChartFixture plan;
  plan.load(kFiveTasks);
  // Selected in reverse, while the rows below still come in the order of the chart.
  for (const TextView id : {u"D", u"B"})
    plan.chart().selection().selectNode(plan.node(id), SelectMode::extend);
  plan.chart().setDataFilter({}, ManualSelection::on);
  plan.load({{u"F"}});
  EXPECT_EQ(plan.rows(), (Texts{"B", "D", "F"}));
}

TEST(NodeCollections, HoldOnToTheirFilter) {
  ChartFixture plan(kLongFilter);
  NodeCollections& nodes = plan.chart().nodes();
  plan.chart().setDataFilter(u"Long");
  KlBAElementUsageRenameElementDescriptor renaming;
  // Differs in case from the filter in use and has to match nonetheless.
  renaming.name = u"LONG";
  renaming.newName = u"Lasting";
  renaming.elementType = ElementType::map;
  nodes.handleRefElementUsage(renaming);
  // The renaming of a map must not touch a filter that happens to have the same name.
  EXPECT_EQ(nodes.getDataFilterName(), u"Long");
  renaming.elementType = ElementType::filter;
  nodes.handleRefElementUsage(renaming);
  EXPECT_EQ(nodes.getDataFilterName(), u"Lasting");
  EXPECT_TRUE(nodes.isFilterField(PlanField::duration));
  EXPECT_FALSE(nodes.isFilterField(PlanField::start));
}

TEST(NodePlacement, MovesNodesAndRemovesTheRowsThatTheyLeave) {
  ChartFixture plan(u"[LayoutAttributes]\nBarPositioning=RY_BP_OPTIMIZED_FROMTOP");
  plan.load({{u"A", 1, 5}, {u"B", 4, 6}, {u"C", 5, 9}});
  NodePlacement& placement = plan.chart().placement();
  // B starts at 4 while A lasts until 5. C starts at 5 and fits behind it.
  EXPECT_FALSE(placement.isRowFreeFor(plan.node(u"B"), plan.rowOf(u"A")));
  EXPECT_TRUE(placement.isRowFreeFor(plan.node(u"C"), plan.rowOf(u"A")));

  // Placed after B, A gets a new row, and the row that it leaves is removed.
  placement.moveNodeToRow(plan.node(u"A"), plan.rowOf(u"B"), Placement::after);
  EXPECT_EQ(plan.rows(), (Texts{"B", "A", "C"}));
  // Without a placement the node joins the row itself, so the row it had vanishes.
  placement.moveNodeToRow(plan.node(u"A"), plan.rowOf(u"C"));
  EXPECT_EQ(plan.rows(), (Texts{"B", "A+C"}));

  std::vector<RyLogicNode*> nodes = plan.chart().nodes().getAllNodes();
  placement.sortNodesByRowNumber(nodes);
  EXPECT_EQ(nodes.front(), &plan.node(u"B"));
  placement.setRowNumberField(plan.node(u"A"), PlanField::totalFloat);
  // Row numbers count from 1, and A is in the second of the two rows.
  EXPECT_EQ(plan.node(u"A").readNumberEntry(PlanField::totalFloat), 2);
}

TEST(NodePlacement, AcceptsNoNodeInTheTitleRowOfAGroup) {
  ChartFixture plan(
      u"[Grouping]\nGroupingOn=YES\nArrangement=1\n[GroupingLevel_1]\nBarGroupBy=YES:7\n"
      u"NodesInOneLine=NO\n[LayoutAttributes]\nBarNoOfInitialRows=3");
  plan.load({{u"A", 1, 4, {}, 0, {}, u"Red"}});
  const int row = plan.rowOf(u"A");
  // The row above A is the title of its group. The empty row below, one of the three initial rows,
  // does take nodes.
  EXPECT_FALSE(plan.chart().placement().isRowAcceptingNode(row - 1));
  EXPECT_TRUE(plan.chart().placement().isRowAcceptingNode(row));
  EXPECT_TRUE(plan.chart().placement().isRowAcceptingNode(row + 1));
}

TEST(KeyboardSelection, GoesFromRowToRow) {
  ChartFixture plan;
  plan.load(kFiveTasks);
  RyBarChart& chart = plan.chart();
  const auto selectedAfter = [&](RowStep step, bool extend) {
    moveSelection(chart, step, extend);
    std::string ids;
    for (const RyLogicNode* const node : chart.selection().nodes())
      ids += toUtf8(node->getRecord()->getIDString());
    return ids;
  };
  chart.selection().selectNode(plan.node(u"A"));
  // Nothing lies above the first row, so the selection stays where it is.
  EXPECT_EQ(selectedAfter(RowStep::up, false), "A");
  EXPECT_EQ(selectedAfter(RowStep::down, false), "B");
  EXPECT_EQ(selectedAfter(RowStep::down, true), "BC");
  EXPECT_EQ(selectedAfter(RowStep::down, true), "BCD");
  // B is the anchor from which the selection was extended, so going up takes away D rather than
  // adding A.
  EXPECT_EQ(selectedAfter(RowStep::up, true), "BC");
  // Selects from the anchor B to A, dropping C on the other side. The next step up finds no
  // further row.
  selectRowsUpTo(chart, plan.node(u"A"));
  EXPECT_EQ(selectedAfter(RowStep::up, true), "AB");
}

TEST(Emphasis, OffersTheOtherNodesWhileOneIsDragged) {
  ChartFixture plan;
  plan.load(kFiveTasks);
  // Counts the chain of objects that the chart offers for snapping.
  const auto offered = [&] {
    return plan.chart()
        .getGfChart()
        .getAll(ChartAttr::firstNotchSource, ChartAttr::nextNotchSource)
        .size();
  };
  Emphasis& emphasis = plan.chart().emphasis();
  // Each begin needs its end, or the nodes offered for one drag would still be there in the next.
  const auto offeredWhileDragging = [&](std::vector<RyLogicNode*> dragged) {
    emphasis.begin(SnapTargets::all, dragged);
    const auto count = offered();
    emphasis.end();
    return count;
  };
  // Two of five nodes are dragged, so three are left to snap to. The numbers after it follow
  // deletions and loads in the same way: four nodes less the dragged one are three.
  EXPECT_EQ(offeredWhileDragging({&plan.node(u"A"), &plan.node(u"B")}), 3u);
  EXPECT_EQ(offeredWhileDragging({&plan.node(u"C")}), 4u);
  plan.deleteNode(u"B");
  EXPECT_EQ(offeredWhileDragging({&plan.node(u"C")}), 3u);
  plan.load({{u"F", 1, 4}});
  EXPECT_EQ(offeredWhileDragging({&plan.node(u"C")}), 4u);
}

}  // namespace
}  // namespace app
