/*
 * Selects nodes in a chart with two tasks and a milestone and checks which stay selected, in which
 * order, and whether the picture shows it. The marked field belongs to one node and has to go when
 * that node is deselected or deleted. The commands delete the selected or the visible nodes and
 * ask the application about them, which may refuse or delete nodes itself in the meantime.
 */
#include "app/model/selection/selection.h"

#include <gtest/gtest.h>

#include "app/appearance/tables/band_box.h"
#include "app/appearance/tables/table_handler.h"
#include "app/filters/filter_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/records/records.h"
#include "app/model/selection/marked_field.h"
#include "app/model/selection/node_commands.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

using Rows = std::vector<std::string>;

// M is a milestone.
struct Selecting : support::ChartFixture {
  explicit Selecting(TextView changes = {}) : ChartFixture(changes) {
    load({{u"A", 1, 4}, {u"B", 4, 6}, {u"M", 8, 8}}, {{u"A", u"B"}});
  }
  // The IDs stand in the order in which the nodes were selected, without a separator: B and then A
  // give "BA".
  std::string selected() const {
    std::string ids;
    for (const RyLogicNode* node : selection.nodes())
      ids += toUtf8(node->getRecord()->getIDString());
    return ids;
  }
  Selection& selection = chart().selection();
};

TEST(Selection, ReplacesExtendsAndToggles) {
  Selecting plan;
  const support::Picture plain = plan.picture();
  // The steps build on each other, so their order matters. Extending by a node that is already
  // selected changes nothing, while toggling takes it out again: "BAM" becomes "AM".
  const struct {
    TextView id;
    SelectMode mode;
    std::string selected;
  } steps[] = {{u"B", SelectMode::replace, "B"}, {u"A", SelectMode::extend, "BA"},
               {u"A", SelectMode::extend, "BA"}, {u"M", SelectMode::toggle, "BAM"},
               {u"B", SelectMode::toggle, "AM"}, {u"B", SelectMode::replace, "B"}};
  for (const auto& step : steps) {
    plan.selection.selectNode(plan.node(step.id), step.mode);
    EXPECT_EQ(plan.selected(), step.selected);
    // Some node is selected after each step, and the chart has to show that.
    EXPECT_FALSE(plan.picture() == plain);
  }
  EXPECT_EQ(plan.selection.getSingleSelectedNode(), &plan.node(u"B"));
  // Only B was selected, so the other two are now, in the order of the chart.
  plan.selection.invertNodeSelection();
  EXPECT_EQ(plan.selected(), "AM");
  plan.selection.selectNodesByFilter(plan.project().getFilterHandler().getFilterByName(u"Tasks"));
  // The filter lets the two tasks through and not the milestone. It replaces what was selected
  // before, so M is gone.
  EXPECT_EQ(plan.selected(), "AB");
  plan.selection.selectAllNodes();
  EXPECT_EQ(plan.selected(), "ABM");
  plan.selection.clearSelection();
  EXPECT_TRUE(areSame(plan.picture(), plain));
}

TEST(Selection, ForgetsADeletedNode) {
  Selecting plan;
  plan.selection.selectNode(plan.node(u"A"));
  plan.selection.selectNode(plan.node(u"B"), SelectMode::toggle);
  // A was selected first and B added to it. With A deleted there is no anchor any more, but B is
  // still the current node, and neither may lead to the node that has gone.
  plan.deleteNode(u"A");
  EXPECT_EQ(plan.selected(), "B");
  EXPECT_EQ(plan.selection.getAnchor(), nullptr);
  EXPECT_EQ(plan.selection.getCurrent(), &plan.node(u"B"));
}

TEST(MarkedField, StaysOnlyWithItsOwnNode) {
  Selecting plan;
  MarkedField& marked = plan.chart().markedField();
  RyLogicNode& a = plan.node(u"A");
  RyBandBox* const row = plan.chart().getTableHandler().getRowOf(a, RyTablePosition::left);
  plan.selection.selectAllNodes();
  // Marks the column "03" in the row of A, which shows the field done.
  marked.setMarkedField(&a, row, u"03");
  EXPECT_EQ(marked.getMarkedField().dataIndex, support::PlanField::done);
  // The node that is passed is spared: A stays selected and keeps its mark, while B and M are
  // deselected.
  plan.selection.clearSelection(&a);
  EXPECT_EQ(plan.selected(), "A");
  EXPECT_EQ(marked.getMarkedNode(), &a);

  marked.setMarkedField(&a, row, u"");
  EXPECT_EQ(marked.getMarkedField().name, u"03") << "the column stays";
  // B isn't selected by now, so sparing it leaves nothing, and the mark goes with A.
  plan.selection.clearSelection(&plan.node(u"B"));
  EXPECT_EQ(plan.selected(), "");
  EXPECT_EQ(marked.getMarkedNode(), nullptr);

  marked.setMarkedField(&a, row, u"00");
  // The box belongs to the row of the deleted node, so the mark has to let go of it. The reference
  // a must not be used from here on.
  plan.deleteNode(u"A");
  EXPECT_EQ(marked.getMarkedField().box, nullptr);
}

TEST(NodeCommands, MarkedNodesGoUnlessTheApplicationObjects) {
  Selecting plan;
  plan.selection.selectAllNodes();
  // B is deleted while the application is asked about A, although it is still due itself. The
  // command has to notice that, and must leave M, which is refused, both in place and selected.
  plan.view.onEvent = [&](const std::string& event, EventStatus& status) {
    if (event == "DataRecordDelete A") plan.deleteNode(u"B");
    if (event == "DataRecordDelete M") status = EventStatus::refused;
  };
  deleteMarkedNodes(plan.chart());
  EXPECT_EQ(plan.rows(), Rows{"M"});
  EXPECT_EQ(plan.selected(), "M");

  plan.view.getEventInfoHandler().throwEvents();
  // Only A was deleted by the command. B went by the handler's own call and isn't reported, nor is
  // M.
  EXPECT_EQ(plan.view.eventsNamed("NodeDeleteComplete"), Rows{"NodeDeleteComplete A"});
}

TEST(NodeCommands, DeletingAllSparesWhatTheFilterHides) {
  Selecting plan;
  plan.chart().setDataFilter(u"Tasks");
  // With this filter only A and B are visible, and only they are deleted.
  deleteAllNodes(plan.chart());
  // The filter is lifted to bring M back into the rows. The link from A to B has gone with its
  // nodes.
  plan.chart().setDataFilter(u"");
  EXPECT_EQ(plan.rows(), Rows{"M"});
  EXPECT_TRUE(plan.project().records().getAllLinks().empty());
}

}  // namespace
}  // namespace app
