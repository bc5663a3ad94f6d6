// Whatever comes, goes and moves in a plan that is larger than the window and full of links: each
// part of it looks as in a new chart.

#include <gtest/gtest.h>

#include "support/control/random_changes.h"

namespace support::linked_plans {
namespace {

using namespace gantt;

constexpr int kTeams = 3;

// The steps that kChanges draws from, and the comparison that ends a run. A step that finds
// nothing to work on leaves the plan as it is, so steps can be left out or follow each other in
// any order.
class Plan : public RandomPlan {
 public:
  explicit Plan(const Variant& variant, int tasks = 90)
      : RandomPlan(variant), isOutline_(!variant.has("SortGroupsBy")) {
    // Set before the first insert, so that an error while loading fails the test too.
    chart.YcErrorOccurred([](YcErrorOccurredEventArgs& error) { ADD_FAILURE() << error.Text; });
    require(chart.FilterCollection().Add("Open"), kDone, YcOperator::ycIntLess, "60");
    chart.SetSize(900, 500);
    // Nodes come first, because link() gives up where one of its two ends is missing.
    for (int i = 0; i < tasks; ++i) insert();
    for (int i = 0; i < tasks; ++i) link();
    chart.EndLoading();
  }

  // In phases of ten, over half a year.
  void insert() {
    // Number 0 gets the code 1, and number 13 gets 2.3. The count never goes down, so the number
    // of a deleted node is not used again.
    const int number = count_++, index = number % 10;
    const std::string phase = std::to_string(number / 10 + 1);
    // The first three nodes get a, b and c in turn, which gives each team a member; later ones get
    // a team by chance.
    const char team = 'a' + (number < kTeams ? number : upTo(kTeams - 1));
    chart.InsertNodeRecord(
        moved(task(number, index ? phase + '.' + std::to_string(index) : phase, {'T', team})));
  }
  void move() { chart.UpdateNodeRecord(moved(any().AllData())); }
  // The first node of each team stays: a group that has been emptied is not saved.
  YcNode any() {
    const std::vector<YcNode> nodes = allNodes();
    // With 90 nodes this draws an index from 3 to 89. With three or fewer there is none to spare,
    // so a new node is made and handed out.
    if (nodes.size() > kTeams) return nodes[kTeams + upTo(int(nodes.size()) - kTeams - 1)];
    insert();
    return allNodes().back();
  }

  // To a younger one, so that there is no cycle, and mostly near.
  void link() {
    // The second id is always the higher one. Nine times in ten it is 1 to 6 further on, otherwise
    // up to 51, which may lie beyond the last node.
    const int from = 100 + upTo(count_ - 2), to = from + 1 + upTo(upTo(9) ? 5 : 50);
    if (!chart.NodeByID(std::to_string(from)) || !chart.NodeByID(std::to_string(to))) return;
    chart.UpdateLinkRecord({from, to, oneOf({"FS", "FS", "SS", "FF"})});
  }
  void unlink() {
    if (const YcLink link = any().OutgoingLinks().FirstLink()) link.Delete();
  }
  void route(YcLinkRoutingType routing) {
    const YcLinkAppearanceCollection looks = chart.LinkAppearanceCollection();
    // The routing belongs to an appearance, so one has to exist before it can be set.
    if (looks.Count() == 0) looks.Add("All");
    looks.FirstLinkAppearance().SetRoutingType(routing);
  }

  void sort(NodeField field) {
    chart.SetSortField(0, field);
    // The id decides between equal values; without it two charts could order them differently and
    // both be right.
    chart.SetSortField(1, kId);
    chart.SortNodes();
  }
  void fold() {
    const YcGroupCollection groups = chart.GroupCollection();
    if (groups.Count() > 0)
      std::next(groups.begin(), upTo(groups.Count() - 1))->SetCollapsed(heads());
  }
  void filter() {
    // An empty filter takes the current one off again.
    chart.SetDataFilter(heads() ? chart.FilterCollection().FilterByName("Open") : YcFilter());
  }

  // What the window shows, and what it should: of the first part that differs.
  struct Pictures {
    std::string changed, fresh;
    bool areEqual() const { return changed == fresh; }
  };
  // Gives the new chart the same window, filter and folding, then compares. This changes the plan
  // itself as well: it is sorted, unmarked and scrolled.
  Pictures besideANewOne() {
    YcGantt fresh = freshCopyOf(chart);
    fresh.SetSize(900, 500);
    // The filter is looked up by name because the new chart has its own filter objects.
    if (const YcFilter filter = chart.DataFilter())
      fresh.SetDataFilter(fresh.FilterCollection().FilterByName(filter.Name()));
    for (const YcGroup& group : chart.GroupCollection()) {
      // The groups of an outline are matched by ID, others by name.
      for (const YcGroup& other : fresh.GroupCollection())
        if (isOutline_ ? other.ID() == group.ID() : other.Name() == group.Name())
          other.SetCollapsed(group.Collapsed());
    }
    // Both are sorted, since earlier steps may have left the nodes of the old chart in another
    // order than a new one gives them. An outline keeps its order.
    for (YcGantt* const one : {&chart, &fresh})
      if (!isOutline_) one->SortNodes();
    for (const YcNode& node : chart.NodeCollection()) node.SetMarked(false);
    for (const YcGroup& group : chart.GroupCollection()) group.SetMarked(false);
    Pictures pictures;
    // Two empty strings count as equal, so the first part is always drawn. The loop ends at the
    // first difference and keeps that pair.
    for (int part = 0; part < 3 && pictures.areEqual(); ++part)
      pictures = {pictureOf(chart, part), pictureOf(fresh, part)};
    return pictures;
  }
  // Called for the drawing, not for the result: whatever the chart keeps from one picture to the
  // next can then grow stale under later steps, which the final comparison would show.
  std::string look() { return pictureOf(chart, upTo(2)); }

 private:
  FieldValues moved(FieldValues values) {
    // A start on day 0 to 170 and a length of 0 to 12 days put the latest end on day 182. A start
    // and an end on the same day are possible.
    const int start = upTo(170);
    values[kStart] = after(start);
    values[kEnd] = after(start + upTo(12));
    return values;
  }
  std::vector<YcNode> allNodes() const {
    const YcNodeCollection nodes = chart.NodeCollection();
    return {nodes.begin(), nodes.end()};
  }
  static std::string pictureOf(YcGantt& chart, int part) {
    const auto scrollBy = [&](int lines) {
      chart.HandleRequest({{chart.ID() + ".cmd", "scroll"},
                           {chart.ID() + ".pane", "6"},
                           {chart.ID() + ".vertical", "1"},
                           {chart.ID() + ".lines", std::to_string(lines)}});
    };
    scrollBy(-1000);
    scrollBy(part * 20);
    chart.ScrollToDate(march(1 + part * 60), YcHorizontalAlignment::ycLeftAligned);
    return chart.RenderPng();
  }

  // Told by the missing SortGroupsBy, which holds for just one of kVariants; a new variant has to
  // fit this test.
  const bool isOutline_;
  int count_ = 0;
};

// clang-format off
constexpr RandomChange<Plan> kChanges[] = {
    CHANGE("insert", plan.insert()),
    CHANGE("insert", plan.insert(); plan.chart.EndLoading()),
    CHANGE("delete", plan.any().Delete()),
    CHANGE("delete", plan.any().Delete()),
    CHANGE("move", plan.move()),
    CHANGE("move", plan.move()),
    CHANGE("drag", plan.drag(plan.upTo(900), 48 + plan.upTo(400), plan.upTo(200) - 100)),
    CHANGE("last date", plan.write(plan.any(), kEnd, plan.after(180 + plan.upTo(60)))),
    CHANGE("link", plan.link()),
    CHANGE("link", plan.link()),
    CHANGE("unlink", plan.unlink()),
    CHANGE("routing", plan.route(YcLinkRoutingType(1 << plan.upTo(2)))),
    CHANGE("own lines", plan.route(YcLinkRoutingType::ycLRTOrthogonalDistinguishable)),
    CHANGE("sort", plan.sort(plan.oneOf({kName, kDone, kTeam, kStart}))),
    CHANGE("fold", plan.fold()),
    CHANGE("fold", plan.fold()),
    CHANGE("filter", plan.filter()),
    CHANGE("zoom", plan.chart.SetZoomFactor(plan.oneOf({60, 100, 135}))),
    CHANGE("look", plan.look()),
    CHANGE("look", plan.look()),
    CHANGE("name", plan.write(plan.any(), kName, std::string(plan.upTo(40), 'n'))),
};
// clang-format on

const std::string kTeamsInOrder =
    "[Grouping]\nGroupingOn=YES\nArrangement=1\n[NodeLevel_1]\nSortGroupsBy=YES:0/A\n";

const Variant kVariants[] = {
    {"Flat", "[NodeLevel_1]\nSortGroupsBy=YES:0/A\n"},
    {"Outline", "[Grouping]\nGroupingOn=YES\n"},
    {"Teams", kTeamsInOrder},
    {"Machines", kTeamsInOrder + "[GroupingLevel_1]\nNodesInOneLine=YES\n"},
};

class LinkedPlan : public testing::TestWithParam<Variant> {};

// For other steps: --gtest_shuffle --gtest_repeat=100.
TEST_P(LinkedPlan, LooksLikeANewOneAfterRandomChanges) {
  constexpr int kRuns = 4;
  // Without shuffling the seeds are 0 to 3. With a random seed of 17 they are 68 to 71 and with 18
  // they are 72 to 75, so repeated runs don't overlap.
  const int first = GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : 0;
  for (int seed = first * kRuns; seed < (first + 1) * kRuns; ++seed) {
    RandomSteps<Plan> steps = randomSteps(kChanges, seed, {});
    // Builds a plan from scratch each time, because the steps are replayed while they are being
    // shortened and a comparison leaves its plan changed.
    const auto picturesAfter = [](const RandomSteps<Plan>& some) {
      Plan plan(GetParam());
      for (const RandomStep<Plan>& step : some) step.take(plan);
      return plan.besideANewOne();
    };
    if (picturesAfter(steps).areEqual()) continue;
    const std::string left =
        shorten(steps, [&](const auto& some) { return !picturesAfter(some).areEqual(); });
    // Replays what shortening has left, so that the message shows the pictures of the short list.
    const auto [changed, fresh] = picturesAfter(steps);
    FAIL() << "seed " << seed << ", after" << left << ": " << areSame(changed, fresh).message();
  }
}

// There are so many that not all are laid anew before each picture.
TEST(LinkedPlans, KeepLinksOnLinesOfTheirOwnWhileTheTimeScaleGetsOtherEnds) {
  Plan plan(kVariants[0], 300);
  plan.route(YcLinkRoutingType::ycLRTOrthogonalDistinguishable);
  // Lays the links once before the ends move, so that there is something old to be wrong about.
  plan.look();
  // Moves the end alone, then the start alone, then both, outwards as well as inwards.
  for (const auto& [start, end] :
       {std::pair{1, 120}, {1, 150}, {30, 150}, {-20, 90}, {-20, 200}, {-30, 200}}) {
    plan.chart.SetVisibleProjectStart(march(start));
    plan.chart.SetVisibleProjectEnd(march(end));
    const auto [changed, fresh] = plan.besideANewOne();
    EXPECT_TRUE(areSame(changed, fresh)) << start << " to " << end;
  }
}

TEST(LinkedPlans, LeadStraightLinksToTheSidesThatBarsOfAFoldedGroupTurnToEachOther) {
  Plan plan(kVariants[3], 20);
  plan.route(YcLinkRoutingType::ycLRTStraightLined);
  for (const YcGroup& group : plan.chart.GroupCollection()) group.SetCollapsed(true);
  plan.look();
  // Bars that move after the picture may change sides with those they are linked to, so the links
  // have to be led anew.
  for (int i = 0; i < 9; ++i) plan.move();
  const auto [changed, fresh] = plan.besideANewOne();
  EXPECT_TRUE(areSame(changed, fresh));
}

INSTANTIATE_TEST_SUITE_P(Trust, LinkedPlan, testing::ValuesIn(kVariants),
                         [](const auto& info) { return info.param.name; });

}  // namespace
}  // namespace support::linked_plans
