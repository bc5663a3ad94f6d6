// Random changes of records and groups. Whenever updates run, the chart has to be what a plain walk
// of the tree says, and the tree what a chart says that is built afresh from the same records.
#include <gtest/gtest.h>

#include <map>
#include <random>

#include "app/data/data_table_handler.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/arranging.h"
#include "app/grouping/operations/ordering.h"
#include "app/grouping/operations/outline_moves.h"
#include "app/grouping/operations/regrouping.h"
#include "app/grouping/plain_walk.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/records/records.h"

namespace app {
namespace {

using support::GroupedPlan;
using support::Job;
using support::JobField;
using support::PlanField;
using Grouping = GroupedPlan::Grouping;

// Takes random steps on a plan and checks the result after each one, unless updates are suspended.
// Settings, jobs and steps all draw from one generator, so the seed settles the whole run and a
// failing one can be repeated. An added or removed draw changes everything that comes after it.
class RandomRun {
 public:
  RandomRun(Grouping grouping, unsigned seed)
      : random_(seed),
        grouping_(grouping),
        settings_(randomSettings()),
        plan_(grouping, settings_) {
    addRelatedRecords(plan_);
    std::vector<Job> jobs;
    for (const char* code :
         {"1", "1.1", "1.2", "1.2.1", "1.2.2", "1.3", "2", "3", "3.1", "3.1.1"}) {
      jobs.push_back(randomJob(std::to_string(++lastId_), code));
    }
    plan_.load(jobs);
    // Ten jobs are loaded, so this links 1 to 4, 2 to 5 and so on up to 7 to 10.
    for (int from = 1; from < lastId_ - 2; ++from) plan_.addLink(toText(from), toText(from + 3));
    plan_.endLoading();
  }

  void run(int steps) {
    // Stops at the first failure, so that the log ends with the step that caused it.
    for (int step = 0; step < steps && !testing::Test::HasFailure(); ++step) {
      takeStep();
      // The chart lags behind the tree during a suspension, which can last for several steps. The
      // checks wait until it is over.
      if (plan_.chart().updates().isSuspended()) continue;
      SCOPED_TRACE(toUtf8(settings_) + log_);
      expectChartToShowItsTree(plan_);
      // Builds a whole second plan, so it is done on each tenth step only, and not at all if
      // updates are suspended then.
      if (step % 10 == 0) expectTreeToMatchItsRecords();
      EXPECT_EQ(plan_.view.errors, std::vector<std::string>());
    }
  }

 private:
  // From 0 to limit - 1. The limit must not be 0, which is why takeStep() looks for empty lists
  // first.
  int below(std::size_t limit) { return static_cast<int>(random_() % limit); }
  // A value listed twice is twice as likely: sometimes() turns a key on in one case out of three.
  template <class T>
  T oneOf(std::initializer_list<T> choices) {
    return choices.begin()[below(choices.size())];
  }

  Text randomSettings() {
    Text text;
    const auto sometimes = [&](std::initializer_list<TextView> keys) {
      for (const TextView key : keys) text += Text(key) + oneOf({u"=YES\n", u"=NO\n", u"=NO\n"});
    };
    const auto choose = [&](TextView key, std::initializer_list<TextView> values) {
      text += Text(key) + u'=' + Text(oneOf(values)) + u'\n';
    };
    text += u"[Grouping]\n";
    sometimes({u"BarGroupingPersistence"});
    // All three sections get the same keys, but each with values drawn for itself.
    for (const TextView level : {u"GroupingLevel_1", u"GroupingLevel_2", u"Hierarchy_1"}) {
      text += u'[' + Text(level) + u"]\n";
      sometimes({u"NodesInOneLine", u"NodesCollapsed", u"GroupsCollapsed",
                 u"BarGroupingShowCollapsed", u"BarGroupingSeparationLine",
                 u"BarGroupingFirstSeparationLine", u"CreateGroupForEmptyEntry",
                 u"GroupNodeVisible", u"BarHierarchySeparationLines",
                 u"BarHierarchyNodeSeparationLines", u"GroupwiseLineGridsUpToLastChild",
                 u"LineGridVisible"});
      choose(u"BarSummaryBarsVisible", {u"YES", u"YES", u"NO"});
      choose(u"BarHierarchySummaryBars", {u"YES", u"NO"});
      choose(u"BarGroupingPagebreakAfterEachGroup", {u"YC_NO", u"YC_NO", u"YC_HARD_AFTER"});
      choose(u"MaxLevelForPagebreak", {u"-1", u"0"});
      choose(u"SortGroupsBy", {u"YES:", u"YES:9/D", u"YES:7/A"});
      choose(u"SortOptimizedNodesBy", {u"YES:", u"YES:2/A"});
      text += u"LineGrid=Weeks\n";
    }
    text += u"[NodeLevel_1]\n";
    choose(u"BarNodeSeparationLines", {u"NO:1", u"YES:0", u"YES:1", u"YES:2", u"YES:3"});
    choose(u"SortGroupsBy", {u"YES:", u"YES:2/A"});
    sometimes({u"BarGroupingFirstSeparationLine"});
    return text + u"[GroupingDateLineGrid_1]\nName=Weeks\nUnit=YC_WEEK\nVisible=YES\n";
  }

  // Takes the plan as a parameter because the freshly built one needs the same records for its
  // tree to be comparable.
  void addRelatedRecords(GroupedPlan& plan) const {
    if (grouping_ != Grouping::byRecords) return;
    for (const std::string project : {"P", "Q", "R"}) plan.addProject(project, project);
    // The first letter names the project: P1 belongs to P. There is no project Z for Z1, and R has
    // no phases, so both odd cases occur.
    for (const std::string phase : {"P1", "P2", "P3", "Q1", "Z1"}) {
      plan.addPhase(phase, phase, phase.substr(0, 1));
    }
  }

  // Starts lie from 0 to 29 and ends up to 8 days later, so a job can also end where it starts.
  Job randomJob(std::string id, std::string code) {
    const int start = below(30);
    return {.id = id,
            .department = oneOf({"A", "B", "C", ""}),
            .team = oneOf({"x", "y", ""}),
            .start = start,
            .end = start + below(9),
            .code = code,
            .phase = oneOf({"P1", "P2", "P3", "Q1", "Z1", ""})};
  }

  static std::string textOf(const RyLogicNode& node, int field) {
    return toUtf8(node.readEntry(field).value_or(Text()));
  }

  void takeStep() {
    // Both lists are fetched anew for each step, because the one before may have deleted nodes or
    // groups.
    const std::vector<RyLogicNode*> nodes = plan_.project().records().getAllNodes();
    const std::vector<RyBarGroup*> groups = plan_.groups().getGroups();
    const int kind = below(20);
    // Of 20 kinds, 3 insert, 9 change a node and 6 a group. Below 5 nodes each step inserts, which
    // also keeps the list from being empty further down; from 30 nodes on an insertion does
    // nothing.
    if (kind < 3 || nodes.size() < 5) return nodes.size() < 30 ? insert() : void();
    if (kind < 12) return changeNode(*nodes[below(nodes.size())], *nodes[below(nodes.size())]);
    if (kind < 18) return groups.empty() ? void() : changeGroup(*groups[below(groups.size())]);
    UpdateSuspension& updates = plan_.chart().updates();
    // While updates are suspended both remaining kinds resume them, so a suspension ends sooner
    // than it comes about.
    if (updates.isSuspended()) {
      note("resume");
      updates.resume();
    } else if (kind == 18) {
      note("suspend");
      updates.suspend();
    } else {
      changeAll();
    }
  }

  void insert() {
    const int tops = plan_.groups().getRoot() ? plan_.groups().getRoot()->getNoOfElements() : 0;
    // One past the entries at the top: with three of them the new job gets the code 4 and goes to
    // the end of an outline.
    const Job job = randomJob(std::to_string(++lastId_), std::to_string(tops + 1));
    note("insert", job);
    plan_.load({job});
  }

  void changeNode(RyLogicNode& node, const RyLogicNode& other) {
    RyGroupHandler& groups = plan_.groups();
    // Copied before the step, since the node may not be there afterwards.
    const std::string id = plan_.nameOf(node);
    // The row may be one past the last, to cover drops below the contents.
    const RowDrop drop{below(groups.getNoOfRows() + 1), below(2) == 0};
    // The job keeps the code of the node, so an update moves it in an outline just when case 9
    // sets another one.
    Job job = randomJob(id, textOf(node, PlanField::code));
    // Without an outline the draw stays below 6, which rules out the moves of an outline. Cases 3
    // to 5 have no label and go straight on to the update.
    switch (below(grouping_ == Grouping::outline ? 10 : 6)) {
      case 0:
        note("delete " + id);
        // Must return here, as the sorting at the end would use the deleted node.
        return plan_.deleteNode(fromUtf8(id));
      case 1:
      case 2:
        note("drop " + id + (drop.after ? " after " : " before ") +
             std::to_string(drop.diagramRow));
        plan_.drop(node, drop);
        return;
      case 6:
      case 7:
        note("indent " + id);
        outlineIndent(groups, node);
        return;
      case 8:
        note("outdent " + id);
        outlineOutdent(groups, node);
        return;
      case 9:
        // Takes the other node's own code or a place below it. The other can be the node itself or
        // lie below it, so impossible moves are tried as well.
        job.code = textOf(other, PlanField::code) + oneOf({"", ".1", ".9"});
    }
    note("update", job);
    plan_.updateNode(job);
    if (below(2) == 0) sortGroupOfNode(groups, node);
  }

  void changeGroup(RyBarGroup& group) {
    RyGroupHandler& groups = plan_.groups();
    const int kind = below(8);
    note("change " + std::to_string(kind) + " of group " + plan_.nameOf(*group.getNode()));
    if (kind < 3) {
      collapseExpandGroup(groups, group, !group.isCollapsed(), CollapseCause(below(2)));
    } else if (kind == 3) {
      // An invisible group is shown again; a visible one is hidden half of the time.
      showGroup(groups, group, group.isInvisible() || below(2) == 0);
    } else if (kind == 4) {
      toggleNodesBelowInOneLine(groups, group);
    } else if (kind == 5) {
      arrangeNodesInGroup(groups, group, below(2) == 0, below(2) == 0);
    } else if (kind == 6) {
      plan_.drop(*group.getNode(), {below(groups.getNoOfRows() + 1), below(2) == 0});
    } else if (group.isEmpty() && grouping_ == Grouping::byFields) {
      removeGroup(groups, group);
    }
  }

  void changeAll() {
    const int kind = below(5);
    note("change " + std::to_string(kind) + " of all");
    RyGroupHandler& groups = plan_.groups();
    if (kind == 0) collapseAllGroups(groups);
    // Expanding has two of the five kinds, so it is drawn twice as often as collapsing.
    if (kind == 1 || kind == 2) expandAllGroups(groups);
    if (kind == 3) sortNodesInGroups(groups, u"0/D");
    if (kind == 4) setSummaryBarsVisible(groups, below(2), below(2) == 0);
  }

  // Without emptied groups, and unless it is an outline with its entries sorted.
  std::string shapeOf(const GroupedPlan& plan, const RyBarGroup* group) const {
    std::vector<std::string> parts;
    for (int index = 0; group && index < group->getNoOfElements(); ++index) {
      const RyBarGroup* const subgroup = group->getSubgroupAt(index);
      if (!subgroup) {
        parts.push_back(plan.nameOf(*group->getNodeAt(index)));
      } else if (!subgroup->isEmpty() || grouping_ != Grouping::byFields) {
        // A group A with the nodes 1 and 2 becomes "A(1 2 )", so nesting shows up in the text.
        parts.push_back(plan.nameOf(*subgroup->getNode()) + "(" + shapeOf(plan, subgroup) + ")");
      }
    }
    // Outside an outline the order depends on the drops and sorting so far, which a fresh plan has
    // not been through. In an outline the codes fix the order, so it is compared.
    if (grouping_ != Grouping::outline) std::ranges::sort(parts);
    std::string shape;
    for (const std::string& part : parts) shape += part + " ";
    return shape;
  }

  void expectTreeToMatchItsRecords() {
    // The same settings matter because some decide which groups exist.
    GroupedPlan fresh(grouping_, settings_);
    addRelatedRecords(fresh);
    for (const RyLogicNode* node : plan_.project().records().getAllNodes()) {
      // The dates are left out, as the shape does not depend on them.
      fresh.addNode(Job{.id = plan_.nameOf(*node),
                        .department = textOf(*node, JobField::department),
                        .team = textOf(*node, PlanField::team),
                        .code = textOf(*node, PlanField::code),
                        .phase = textOf(*node, JobField::phase)});
    }
    fresh.endLoading();
    EXPECT_EQ(shapeOf(plan_, plan_.groups().getRoot()), shapeOf(fresh, fresh.groups().getRoot()));
  }

  // Called before a step is carried out, so the log also names a step that fails midway.
  void note(const std::string& step) { log_ += step + "\n"; }
  void note(const std::string& step, const Job& job) {
    note(step + " " + job.id + ": " + job.department + "/" + job.team + " " + job.code + " " +
         job.phase + " " + std::to_string(job.start) + "-" + std::to_string(job.end));
  }

  // The order of these members matters: the settings are drawn from random_, and plan_ is built
  // from the settings.
  std::mt19937 random_;
  Grouping grouping_;
  Text settings_;
  GroupedPlan plan_;
  int lastId_ = 0;
  std::string log_;
};

void runSeeds(Grouping grouping) {
  // Each seed gets a plan and settings of its own for 200 steps. After a failure no further seed
  // is run.
  for (unsigned seed = 1; seed <= 8 && !testing::Test::HasFailure(); ++seed) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    RandomRun(grouping, seed).run(200);
  }
}

TEST(RandomChanges, ByFields) { runSeeds(Grouping::byFields); }
TEST(RandomChanges, ByRelatedRecords) { runSeeds(Grouping::byRecords); }
TEST(RandomChanges, InAnOutline) { runSeeds(Grouping::outline); }

}  // namespace
}  // namespace app
