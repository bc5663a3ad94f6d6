/*
 * Runs the outline operations on a small tree of structure codes and compares the codes, rows and
 * headed groups they leave behind. Most tests load the nodes a to f through the Outline fixture,
 * take a step such as an indent, a drop or an update, and read the result back as one line of
 * codes in the order of the letters. A code therefore tells a node's place, while tableRows()
 * tells the order on screen. One test ties the tree together by parent IDs instead of codes.
 */
#include "app/grouping/operations/outline_moves.h"

#include <gtest/gtest.h>

#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/arranging.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/update_suspension.h"
#include "app/settings/parameters.h"
#include "support/app/grouped_plan.h"

namespace app {
namespace {

using support::GroupedPlan;
using support::Job;

// The nodes a to f as 1, 1.1, 1.2, 1.3, 1.4 and 2. Each lasts for a day of its own.
class Outline : public GroupedPlan {
 public:
  explicit Outline(char separator = '.', TextView changes = {})
      : GroupedPlan(Grouping::outline, u"[Parameter]\nStructureCodeDelimiters=" +
                                           Text(1, separator) + u'\n' + Text(changes)),
        separator_(separator) {
    std::vector<Job> jobs;
    for (char id = 'a'; const char* code : {"1", "1.1", "1.2", "1.3", "1.4", "2"}) {
      jobs.push_back(jobWithCode(id++, code));
    }
    load(jobs);
  }

  // The days follow from the letter: 'c' starts on 3 and ends on 4. The code comes in by value, so
  // the separator is swapped in a copy.
  Job jobWithCode(char id, std::string code) const {
    std::ranges::replace(code, '.', separator_);
    return {.id = {id}, .start = id - 'a' + 1, .end = id - 'a' + 2, .code = code};
  }

  // Of those from a to g that are there, with points.
  std::string codes() const {
    std::string all;
    for (char16_t id = u'a'; id <= u'g'; ++id) {
      const RyLogicNode* const node = findNode(Text(1, id));
      if (node)
        all += (all.empty() ? "" : " ") + toUtf8(*node->readEntry(support::PlanField::code));
    }
    // Turning the separator back lets one expected text serve for both '.' and '/'.
    std::ranges::replace(all, separator_, '.');
    return all;
  }

 private:
  char separator_;
};

const std::string kFirstCodes = "1 1.1 1.2 1.3 1.4 2";

TEST(Outline, OutdentTakesTheFollowingSiblingsAlongAndIndentKeepsThem) {
  for (const char separator : {'.', '/'}) {
    Outline plan(separator);
    // c moves from 1.2 to 2 and takes d and e along as 2.1 and 2.2, which pushes f from 2 to 3.
    EXPECT_TRUE(outlineOutdent(plan.groups(), plan.job("c")));
    EXPECT_EQ(plan.codes(), "1 1.1 2 2.1 2.2 3");
    // Days 4-5 of d and 5-6 of e; c's own day 3 does not count once it heads a group.
    EXPECT_EQ(plan.daysOf(plan.group("c").getSummaryNode()), "4-6");
    // c becomes the last child of a, the entry before it, and keeps d and e below itself.
    EXPECT_TRUE(outlineIndent(plan.groups(), plan.job("c")));
    EXPECT_EQ(plan.codes(), "1 1.1 1.2 1.2.1 1.2.2 2");
    EXPECT_EQ(plan.groups().getParentOf(plan.job("d")), &plan.job("c"));

    // b is the first child, so it has no sibling to go under, and f has no parent to leave.
    EXPECT_FALSE(outlineIndent(plan.groups(), plan.job("b")));
    EXPECT_FALSE(outlineOutdent(plan.groups(), plan.job("f")));
    // c is 1.2 itself, so 1.2.5 would put it below itself; the codes stay as they are.
    plan.updateNode(plan.jobWithCode('c', "1.2.5"));
    EXPECT_EQ(plan.codes(), "1 1.1 1.2 1.2.1 1.2.2 2");

    // The children of a deleted parent move up into its place, d to 1.2 and e to 1.3.
    plan.deleteNode(u"c");
    EXPECT_EQ(plan.codes(), "1 1.1 1.2 1.3 2");
    EXPECT_EQ(plan.tableRows(), "a, b, d, e, f");
  }
}

TEST(Outline, AStepThatCannotBeTakenRaisesNoEventAndARefusedOneChangesNothing) {
  Outline plan;
  plan.view.events.clear();
  outlineIndent(plan.groups(), plan.job("b"));
  EXPECT_TRUE(plan.view.events.empty());

  std::string offered;
  plan.view.onEvent = [&](const std::string&, EventStatus& status) {
    // At this moment d already has its new code 1.2.1, but e still has 1.4: the siblings are
    // numbered after the event. Refusing also takes away the group that c would have headed.
    offered = plan.codes();
    status = EventStatus::refused;
  };
  EXPECT_FALSE(outlineIndent(plan.groups(), plan.job("d")));
  EXPECT_EQ(offered, "1 1.1 1.2 1.2.1 1.4 2");
  EXPECT_EQ(plan.codes(), kFirstCodes);
  EXPECT_EQ(plan.job("c").getHeadedGroup(), nullptr);
}

TEST(Outline, TheHandlerOfAnIndentMayDeleteTheNode) {
  Outline plan;
  plan.view.onEvent = [&](const std::string& event, EventStatus&) {
    // The node is gone when the event returns, so the step has to report false and leave it alone.
    if (event == "DataRecordModify d") plan.deleteNode(u"d");
  };
  EXPECT_FALSE(outlineIndent(plan.groups(), plan.job("d")));
  EXPECT_EQ(plan.codes(), "1 1.1 1.2 1.3 2");
}

TEST(Outline, AParentThatLosesItsLastChildIsALeafAgain) {
  Outline plan;
  outlineIndent(plan.groups(), plan.job("c"));
  EXPECT_NE(plan.job("b").getHeadedGroup(), nullptr);
  EXPECT_EQ(plan.rowOf(u"b"), 0);  // its summary bar stands in
  outlineOutdent(plan.groups(), plan.job("c"));
  EXPECT_EQ(plan.job("b").getHeadedGroup(), nullptr);
  // Without children b has a row of its own again, right above c.
  EXPECT_EQ(plan.rowOf(u"b"), plan.rowOf(u"c") - 1);
  EXPECT_EQ(plan.codes(), kFirstCodes);
}

TEST(Outline, AChangedCodeMovesTheNodeWithAllBelowIt) {
  Outline plan;
  // 2.1 means below f. With a gone from the top, f is renumbered from 2 to 1, and a becomes 1.1
  // with its children at 1.1.1 to 1.1.4.
  plan.updateNode(plan.jobWithCode('a', "2.1"));
  EXPECT_EQ(plan.codes(), "1.1 1.1.1 1.1.2 1.1.3 1.1.4 1");
  EXPECT_EQ(plan.tableRows(), "f, a, b, c, d, e");
}

TEST(Outline, ADropGoesBesideALeafAndIntoAnOpenGroupButNeverBelowItself) {
  Outline plan;
  // Row 2 holds c, which is a child of a.
  EXPECT_FALSE(plan.drop(plan.job("a"), {.diagramRow = 2}));
  EXPECT_EQ(plan.codes(), kFirstCodes);
  // Behind the row of the open group a means into it, as its first child 1.1.
  plan.drop(plan.job("f"), {.diagramRow = 0, .after = true});
  EXPECT_EQ(plan.tableRows(), "a, f, b, c, d, e");
  // Row 4 is now d, a leaf, so b lands beside it as 1.4. Row 99 is past the end, which takes e to
  // the top level as 2.
  plan.drop(plan.job("b"), {.diagramRow = 4, .after = true});
  plan.drop(plan.job("e"), {.diagramRow = 99});
  EXPECT_EQ(plan.codes(), "1 1.4 1.2 1.3 2 1.1");
}

TEST(Outline, ADropBelowACollapsedGroupStaysInSight) {
  Outline plan;
  plan.load({plan.jobWithCode('g', "3")});
  collapseExpandGroup(plan.groups(), plan.group("a"), true);
  // a is collapsed, so g goes beside it rather than into it and pushes f to 3.
  plan.drop(plan.job("g"), {.diagramRow = 0, .after = true});
  EXPECT_EQ(plan.tableRows(), "a, g, f");
  EXPECT_EQ(plan.codes(), "1 1.1 1.2 1.3 1.4 3 2");
}

TEST(Outline, ACollapsedGroupWithNodesInOneLineShowsAllBelowItInItsRow) {
  Outline plan('.', u"[Hierarchy_1]\nBarHierarchySummaryBars=NO");
  outlineIndent(plan.groups(), plan.job("e"));
  // The leaves b and c share the row of a, while d heads a group and keeps its own row. Collapsing
  // a then brings d and e into that row too.
  toggleNodesBelowInOneLine(plan.groups(), plan.group("a"));
  EXPECT_EQ(plan.tableRows(), "a, d, e, f");
  collapseExpandGroup(plan.groups(), plan.group("a"), true);
  EXPECT_EQ(plan.tableRows(), "a, f");
  EXPECT_EQ(plan.rows().front(), "a+b+c+d+e");
  EXPECT_EQ(plan.group("d").getHierarchyParentGroup(), &plan.group("a"));
}

TEST(Outline, ParentIDsFollowTheTreeAndCannotCloseACircle) {
  GroupedPlan plan(GroupedPlan::Grouping::outline);
  RyParameterData& parameters = plan.project().getParameterData();
  parameters.setStructureType(StructureType::parentChild);
  parameters.setEncryptedYcDCEntry(PseudoField::wbsChild, support::PlanField::id);
  // The unit field serves as the parent ID here, so a, b and c form a chain.
  parameters.setEncryptedYcDCEntry(PseudoField::wbsParent, support::JobField::unit);
  plan.load({{.id = "a"}, {.id = "b", .unit = "a"}, {.id = "c", .unit = "b"}});
  const auto parentOf = [&](const char* id) {
    return toUtf8(*plan.job(id).readEntry(support::JobField::unit));
  };

  // c is below a, so this would close a circle; the entry is emptied and a stays on top.
  plan.updateNode(Job{.id = "a", .unit = "c"});
  EXPECT_EQ(parentOf("a"), "");
  EXPECT_EQ(plan.tableRows(), "a, b, c");
  outlineOutdent(plan.groups(), plan.job("c"));
  EXPECT_EQ(parentOf("c"), "a");
}

TEST(Outline, AStepDuringASuspensionOutlastsANewLayout) {
  Outline plan;
  plan.chart().updates().whileSuspended([&] {
    outlineIndent(plan.groups(), plan.job("f"));
    // g brings the code 2 that f had before the step. f must still end up as 1.5, the fifth child
    // of a, when the updates run.
    plan.load({plan.jobWithCode('g', "2")});
  });
  EXPECT_EQ(plan.codes(), "1 1.1 1.2 1.3 1.4 1.5 2");
}

}  // namespace
}  // namespace app
