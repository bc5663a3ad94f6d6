/*
 * Follows changes to nodes from the moment they are made until the application accepts or refuses
 * them. A list pairs each changed node with a copy of its earlier records; applyEdits asks about
 * each by the event DataRecordModify and marks it as applied or refused. editSelectedNodes builds
 * such a list from the selection, passes it to the editor, and tells whether the editor confirmed
 * and whether the nodes are to be kept. Handlers that delete nodes or throw while they are asked
 * are part of the tests.
 */
#include "app/model/selection/edits.h"

#include <gtest/gtest.h>

#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/links/link.h"
#include "app/model/records/records.h"
#include "app/model/selection/selection.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

using support::PlanField;
using Rows = std::vector<std::string>;
using State = RyDC<RyLogicNode>::State;

struct Editing : support::ChartFixture {
  explicit Editing(TextView changes = {}) : ChartFixture(changes) {
    // As numbers the IDs run 2, 9, 10, which differs both from the order of loading and from that
    // of the texts, where "10" comes first.
    load({{u"10", 1, 4}, {u"9", 4, 6}, {u"2", 8, 9}}, {{u"10", u"9"}});
  }
  // Makes milestones of them.
  RyDCList<RyLogicNode> shrink(std::initializer_list<TextView> ids) {
    RyDCList<RyLogicNode> edits;
    for (const TextView id : ids) {
      // The copy has to be taken before the duration is changed, since a refused edit goes back to
      // it.
      edits.add(node(id), copyRecords(project(), node(id)));
      node(id).writeEntry(PlanField::duration, 0);
    }
    return edits;
  }
  int durationOf(TextView id) const { return *node(id).readNumberEntry(PlanField::duration); }
};

TEST(Edits, EachIsAcceptedOrTakenBackAndOnlyOnce) {
  Editing plan;
  RyDCList<RyLogicNode> edits = plan.shrink({u"10", u"9", u"2"});
  // The first question deletes node 2, whose edit still waits in the list. It must be passed over
  // without a question of its own.
  plan.view.onEvent = [&](const std::string& event, EventStatus& status) {
    if (event == "DataRecordModify 9") status = EventStatus::refused;
    if (event == "DataRecordModify 10") plan.deleteNode(u"2");
  };
  applyEdits(plan.chart(), edits);
  // The second call finds every edit settled and asks nothing, so there are still just two events.
  applyEdits(plan.chart(), edits);
  EXPECT_EQ(plan.view.eventsNamed("DataRecordModify"),
            (Rows{"DataRecordModify 10", "DataRecordModify 9"}));
  EXPECT_EQ(edits[0].state, State::applied);
  EXPECT_EQ(edits[1].state, State::refused);
  // The refused node has its loaded duration again, from 4 to 6.
  EXPECT_EQ(plan.durationOf(u"9"), 2);
  EXPECT_GT(plan.picture().count(support::PlanColor::milestone), 0);
}

TEST(Edits, AHandlerThatThrowsLeavesTheChartWorking) {
  Editing plan;
  RyDCList<RyLogicNode> edits = plan.shrink({u"10"});
  plan.view.onEvent = [](const std::string&, EventStatus&) { throw std::runtime_error("handler"); };
  // The exception has to reach the caller, and the updates that were held back during the edits
  // must be allowed again on the way out.
  EXPECT_THROW(applyEdits(plan.chart(), edits), std::runtime_error);
  EXPECT_FALSE(plan.chart().updates().isSuspended());
  plan.view.onEvent = nullptr;
  // Shows that the chart still draws: node 2 now starts and ends at 8 and appears as a milestone.
  plan.updateNode(support::Task{u"2", 8, 8});
  EXPECT_GT(plan.picture().count(support::PlanColor::milestone), 0);
}

// The edit makes a milestone of 9, which the filter Tasks doesn't let through. If the filter stays
// active, 9 leaves the rows and its edit says so. Otherwise the chart drops the filter's name and
// keeps the present rows as a manual selection, so that the node doesn't vanish while it is being
// edited.
TEST(Edits, FreezeTheFilterUnlessItIsKeptActive) {
  for (const bool kept : {false, true}) {
    Editing plan(kept ? u"[Parameter]\nKeepActiveNodeFilterActive=YES" : u"");
    plan.chart().setDataFilter(u"Tasks");
    RyDCList<RyLogicNode> edits = plan.shrink({u"9"});
    applyEdits(plan.chart(), edits);
    EXPECT_EQ(plan.rows(), kept ? (Rows{"10", "2"}) : (Rows{"10", "9", "2"}));
    EXPECT_EQ(edits[0].filteredOut, kept);
    EXPECT_EQ(plan.chart().nodes().getManualSelectionFlag(), !kept);
    EXPECT_EQ(plan.chart().nodes().getDataFilterName(), kept ? u"Tasks" : u"");
  }
}

TEST(Edits, TheEditorGetsTheSelectedNodesByTheirNumbers) {
  Editing plan;
  EXPECT_FALSE(editSelectedNodes(plan.chart(), Edited::existing).confirmed) << "none is selected";
  plan.chart().selection().selectAllNodes();
  plan.view.onEditNodes = [&](RyDCList<RyLogicNode>& edits) {
    EXPECT_EQ(edits[0].object.get(), &plan.node(u"2"));
    EXPECT_EQ(edits[2].object.get(), &plan.node(u"10"));
    // All three nodes are in the list, but only 9 is changed, so only 9 raises an event.
    edits[1].object.get()->writeEntry(PlanField::duration, 0);
    return true;
  };
  const EditOutcome outcome = editSelectedNodes(plan.chart(), Edited::existing);
  EXPECT_TRUE(outcome.confirmed && outcome.keep);
  EXPECT_EQ(plan.view.eventsNamed("DataRecordModify"), Rows{"DataRecordModify 9"});
  EXPECT_GT(plan.picture().count(support::PlanColor::milestone), 0);

  // The node is deleted while the editor is open, and the editor then returns false. The outcome
  // must not ask for the nodes to be kept.
  plan.view.onEditNodes = [&](auto&) { return plan.deleteNode(u"9"), false; };
  EXPECT_FALSE(editSelectedNodes(plan.chart(), Edited::existing).keep);
}

TEST(Edits, ANewNodeThatIsCancelledOrRefusedGivesItsIdBack) {
  // The cases are cancelled, confirmed but refused, and confirmed. Only the last one keeps the
  // node.
  for (const auto& [confirms, refuses] : {std::pair(false, false), {true, true}, {true, false}}) {
    Editing plan;
    // The highest ID is 10, so the new node gets 11.
    RyLogicNode& node = *plan.project().records().insertNodeRecord(Records::NewId::generate);
    plan.chart().changes().insertNode(node);
    plan.chart().selection().selectNode(node);
    plan.view.onEditNodes = [confirms = confirms](auto&) { return confirms; };
    plan.view.onEvent = [refuses = refuses](const std::string&, EventStatus& status) {
      if (refuses) status = EventStatus::refused;
    };
    const bool stays = confirms && !refuses;
    EXPECT_EQ(editSelectedNodes(plan.chart(), Edited::created).keep, stays);
    // Deleting the node is left to the caller, who goes by the outcome.
    if (!stays) plan.chart().changes().deleteNode(node);
    const RyLogicNode& next = *plan.project().records().insertNodeRecord(Records::NewId::generate);
    // If the node has gone, 11 is free again and the next one gets it. If it stays, the next one
    // is 12.
    EXPECT_EQ(next.readEntry(PlanField::id), stays ? u"12" : u"11");
  }
}

}  // namespace
}  // namespace app
