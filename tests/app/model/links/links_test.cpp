/*
 * Checks how links get their route, look and direction, and how selections spread along them. A
 * router is looked up by relationship and routing kind and gives the ports at both ends, while the
 * last appearance that applies decides the routing, symbol and colour. After a direct change to a
 * link or a setting, the tests call an update and then compare pictures or attributes. The
 * selection tests run commands on a small net and compare the nodes and links that end up
 * selected.
 */
#include <gtest/gtest.h>

#include "app/appearance/layers/layer_handler.h"
#include "app/appearance/links/link_appearance.h"
#include "app/data/interface.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/links/chart_links.h"
#include "app/model/links/link.h"
#include "app/model/links/link_routers.h"
#include "app/model/records/records.h"
#include "app/settings/layout_attributes.h"
#include "support/app/chart_fixture.h"
#include "wrapper/chart.h"
#include "wrapper/layouters.h"

namespace app {
namespace {

using support::PlanColor;
using Ports = std::vector<int>;

TEST(LinkRouters, AreChosenByRelationshipAndRouting) {
  // XY is no known relationship and gets the ports 2 and 4, as SS does when graphical
  // relationships are off. A configured list ends at -1, so the 5 behind it is dropped, and the
  // successor side, which has no key here, keeps its 2.
  const struct {
    TextView changes;
    TextView relationship;
    RoutingKind routing;
    Ports from, to;
  } cases[] = {
      {u"", u"SS", RoutingKind::corridor, {4}, {4}},
      {u"", u"SS", RoutingKind::direct, {-50953, -50951, 4}, {-50953, -50951, 4}},
      {u"", u"XY", RoutingKind::corridor, {2}, {4}},
      {u"[BarRelationships]\nGraphicalRelationships=NO", u"SS", RoutingKind::corridor, {2}, {4}},
      {u"[BarRelationships]\nFFPrePorts=2,1001,-1,5", u"FF", RoutingKind::corridor, {2, 1001}, {2}},
      {u"[BarParameter]\nSpecialLinkRouting=YES",
       u"SF",
       RoutingKind::corridor,
       {4, -1001, -1003},
       {2, 1001, 1003}},
  };
  for (const auto& c : cases) {
    support::ChartFixture plan(c.changes);
    const auto& router = plan.chart().links().routers().getLinkRouter(c.relationship, c.routing);
    EXPECT_EQ(router.ports.predecessor, c.from) << toUtf8(c.changes) << toUtf8(c.relationship);
    EXPECT_EQ(router.ports.successor, c.to);
  }
}

TEST(LinkRouters, TellTheHundredthFurtherRelationshipFromTheTenth) {
  // One key begins like the other, so the number has to be read as a whole.
  support::ChartFixture plan(u"[BarRelationships]\n10PrePorts=1\n100PrePorts=3");
  std::vector<RelationshipName> names = plan.holder.getRelationships();
  // The further names are counted from 0, so R10 belongs to the key with 10 and R100 to the key
  // with 100.
  for (int i = 0; i <= 100; ++i) names.push_back({u"R" + toText(i), {}});
  plan.holder.setRelationships(names);
  const LinkRouters& routers = plan.chart().links().routers();
  EXPECT_EQ(routers.getLinkRouter(u"R10", RoutingKind::corridor).ports.predecessor, Ports{1});
  EXPECT_EQ(routers.getLinkRouter(u"R100", RoutingKind::corridor).ports.predecessor, Ports{3});
}

// A to B is an ordinary link, B to C one from start to start.
struct Linked : support::ChartFixture {
  explicit Linked(TextView changes = {}) : ChartFixture(changes) {
    for (const support::Task& task : {support::Task{u"A", 1, 4}, {u"B", 8, 12}, {u"C", 10, 16}}) {
      addNode(task);
    }
    ab = addLink(u"A", u"B");
    bc = addLink(u"B", u"C", u"SS");
    endLoading();
  }
  // Gives the link as the chart engine holds it, so that a test can read the attributes that were
  // really applied.
  auto inChart(const RyLink* link) const { return link->in(chart().getGfChart()); }
  RyLink *ab, *bc;
  ChartLinks& links = chart().links();
};

// The line colour RGB(200,0,0) from the configuration below: 200 is C8 in hexadecimal.
constexpr uint32_t kRed = 0xC80000;
// Adds a second appearance whose filter matches links of type SS alone, with its own routing,
// start symbol and line.
constexpr TextView kRedStartToStart =
    u"[Filter_3]\nFilterName=SS\nCondition=[10002]=\"SS\"\nTable=Relation\n"
    u"[Link_Appearance_2]\nName=Red\nFilterName=SS\nRoutingType=YC_STRAIGHT\nPrePortSymbol=1\n"
    u"[LINK_HIGHLIGHT_2]\nHighlightName=Red\nLineType=YC_SOLID\nLineThickness=3\nLineColor=RGB(200,"
    u"0,0)\n";

TEST(ChartLinks, TheLastAppearanceThatAppliesCounts) {
  Linked plan(kRedStartToStart);
  EXPECT_EQ(plan.inChart(plan.ab).get(ChartLinkAttr::routingKind), RoutingKind::corridor);
  EXPECT_EQ(plan.inChart(plan.bc).get(ChartLinkAttr::routingKind), RoutingKind::direct);
  EXPECT_EQ(plan.inChart(plan.bc).get(ChartLinkAttr::startSymbol), 1);
  // Pointers are compared, so the link has to use the engine object of this very router.
  EXPECT_EQ(plan.inChart(plan.bc).get(ChartLinkAttr::linkType),
            plan.links.routers().getLinkRouter(u"SS", RoutingKind::direct).engine.get());
  EXPECT_GT(plan.picture().count(kRed), 0);
  EXPECT_GT(plan.picture().count(PlanColor::link), 0);

  // Without its type the link no longer passes the filter. updateLink then has to bring back the
  // first appearance completely, so that the plan looks like one in which the link was ordinary
  // from the start.
  plan.bc->writeEntry(support::RelationField::type, u"");
  plan.links.updateLink(*plan.bc);
  EXPECT_EQ(plan.picture().count(kRed), 0);
  support::ChartFixture fresh(kRedStartToStart);
  fresh.load({{u"A", 1, 4}, {u"B", 8, 12}, {u"C", 10, 16}}, {{u"A", u"B"}, {u"B", u"C"}});
  EXPECT_TRUE(areSame(plan.picture(), fresh.picture()));
}

TEST(ChartLinks, ALinkWithoutAnAppearanceIsHiddenUntilItHasOne) {
  Linked plan(u"[Link_Appearance_1]\nVisible=NO");
  EXPECT_EQ(plan.picture().count(PlanColor::link), 0);
  // During the suspension the update is noted as owed. It is made up for at the end, and the
  // picture must then equal that of a plan whose links were visible from the start.
  plan.chart().updates().whileSuspended([&] {
    plan.chart().getLinkAppearanceHandler().at(0)->setVisible(true);
    plan.links.updateAllLinkAppearances();
    EXPECT_TRUE(plan.chart().updates().isOwed(Update::linkAppearances));
  });
  EXPECT_TRUE(areSame(plan.picture(), Linked().picture()));
}

TEST(ChartLinks, AreDrawnOnlyWhileTheLogicIsShown) {
  const support::Picture hidden = Linked(u"[LayoutAttributes]\nShowLogic=NO").picture();
  Linked plan;
  const support::Picture shown = plan.picture();
  EXPECT_EQ(hidden.count(PlanColor::link), 0);
  // Switched off, the plan must look like one that was configured that way; switched on again, it
  // must look like its own first picture.
  for (const bool on : {false, true}) {
    plan.project().getLayoutAttributesData().setShowLogicFlag(on);
    plan.links.updateAllLinks();
    EXPECT_TRUE(areSame(plan.picture(), (on ? shown : hidden))) << on;
  }
}

TEST(ChartLinks, NoteWhetherTheyRunForwards) {
  Linked plan(u"[BarParameter]\nCalculateLinkDirection=YES");
  const int field =
      plan.chart().getInterface().getAdditionalFieldIndex(AdditionalField::linkDirection);
  // The values agree with the gap from the predecessor's end to the successor's start. From 4 to 8
  // gives 1, and from 12 to 10 gives -1, although this link runs from start to start. Once A ends
  // on day 8, where B starts, the value is 0.
  EXPECT_EQ(plan.ab->readNumberEntry(field), 1);
  EXPECT_EQ(plan.bc->readNumberEntry(field), -1);
  plan.updateNode(support::Task{u"A", 1, 8});
  EXPECT_EQ(plan.ab->readNumberEntry(field), 0);
}

TEST(ChartLinks, StartAtTheLayerThatTheirAppearanceNames) {
  Linked plan(u"[Link_Appearance_1]\nPrePortLayerName=Done\nSucPortLayerName=Milestone");
  const auto layer = [&](TextView name) {
    return plan.chart().getLayerHandler().find(name)->getGfObject();
  };
  plan.chart().layers().updateLayers();
  EXPECT_EQ(plan.inChart(plan.ab).get(ChartLinkAttr::startLayer), layer(u"Done"));
  // B still has a length and so no milestone to end at. The attribute is filled once B starts and
  // ends on day 8.
  EXPECT_EQ(plan.inChart(plan.ab).get(ChartLinkAttr::endLayer), nullptr);
  plan.updateNode(support::Task{u"B", 8, 8});
  EXPECT_EQ(plan.inChart(plan.ab).get(ChartLinkAttr::endLayer), layer(u"Milestone"));
}

// A, B, C and D form a chain, with a shortcut from A to C; E follows B, and F stands alone.
TEST(LinkSelection, CommandsSelectAlongLinks) {
  using Direction = LinkSelection::Direction;
  // C, D and E lie behind B, and C lies between B and D. Of A, C and F, only A and C are linked
  // directly. The two structure commands clear the nodes, and selectStructurePath finds nothing as
  // long as the net has no ring. The lambdas capture nothing, which lets them convert to plain
  // function pointers.
  const struct {
    std::vector<TextView> from;
    void (*command)(LinkSelection&);
    std::string nodes;
    std::size_t links;
  } cases[] = {
      {{u"B"}, [](auto& s) { s.selectConnectedNodes(Direction::successors); }, "BCDE", 3},
      {{u"C"}, [](auto& s) { s.selectConnectedNodes(Direction::predecessors); }, "ABC", 3},
      {{u"B", u"D"}, [](auto& s) { s.selectRelatedNodes(); }, "BCD", 2},
      {{u"A", u"C", u"F"}, [](auto& s) { s.selectLinksOfSelection(); }, "ACF", 1},
      {{u"F"}, [](auto& s) { s.selectStructureLinks(); }, "", 1},
      {{u"F"}, [](auto& s) { s.selectStructurePath(true); }, "", 0},
      {{u"F"}, [](auto& s) { s.selectAllLinks(); }, "F", 5},
  };
  support::ChartFixture plan;
  plan.load({{u"A"}, {u"B"}, {u"C"}, {u"D"}, {u"E"}, {u"F"}},
            {{u"A", u"B"}, {u"B", u"C"}, {u"C", u"D"}, {u"A", u"C"}, {u"B", u"E"}});
  Selection& nodes = plan.chart().selection();
  LinkSelection& links = plan.chart().links().selection();
  for (const auto& c : cases) {
    // Both selections are emptied, as a case would otherwise start from what the one before it has
    // left.
    nodes.clearSelection();
    links.clearLinkSelection();
    // Extending keeps the nodes selected so far, which the cases with two or three nodes need.
    for (const TextView id : c.from) nodes.selectNode(plan.node(id), SelectMode::extend);
    c.command(links);
    std::string selected;
    for (const char id : std::string("ABCDEF")) {
      if (nodes.isSelected(plan.node(Text(1, id)))) selected += id;
    }
    EXPECT_EQ(selected, c.nodes);
    EXPECT_EQ(links.links().size(), c.links) << c.nodes;
  }

  // This link closes a ring of B and E, so two nodes and two links are found. Both links touch E,
  // so deleting it must also take them out of the selection.
  plan.load({}, {{u"E", u"B"}});
  links.selectStructurePath(true);
  EXPECT_EQ(nodes.size(), 2u);
  EXPECT_EQ(links.links().size(), 2u);
  plan.deleteNode(u"E");
  EXPECT_TRUE(links.links().empty());
}

TEST(LinkSelection, ShowsInThePicture) {
  constexpr uint32_t kMarked = 0x0000FF;
  Linked plan;
  const support::Picture plain = plan.picture();
  plan.links.selection().selectLink(*plan.ab, SelectMode::toggle);
  EXPECT_GT(plan.picture().count(kMarked), 0);
  // Toggling the same link a second time has to restore the picture without a remainder of the
  // mark.
  plan.links.selection().selectLink(*plan.ab, SelectMode::toggle);
  EXPECT_TRUE(areSame(plan.picture(), plain));
}

}  // namespace
}  // namespace app
