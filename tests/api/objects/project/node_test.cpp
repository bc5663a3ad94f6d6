/*
 * Tests nodes through their attributes and through the bars they draw: which values are taken or
 * refused, how settings pass from node to chart, and what moving, copying and deleting do. A node
 * holds settings of its own, and in(chart) addresses those it has within one chart, while in(0)
 * goes back to the node itself. Tests that need a bar take it from the Gantt fixture and check the
 * result by measuring it or by counting colours in the painted picture. Links are attached in
 * several tests because they have to follow their nodes.
 */
#include <gtest/gtest.h>

#include "engine/core/chart/blinking.h"

#include "engine/core/chart/chart.h"
#include "support/attribute_cases.h"
#include "support/gantt.h"
#include "support/plan.h"
#include "vocabulary/calendar.h"

namespace support {
namespace {

// Expected in the picture only while a highlight of this colour is showing, so counting its pixels
// tells whether one is.
constexpr uint32_t kOtherColor = 0xC04000;

// Layer 0 stands for no particular layer. The two numbers mean x and y, or width and height when
// the size is asked for.
std::pair<int, int> measure(const Gantt& gantt, Handle node, BoxMeasure what, Handle layer = 0) {
  int32_t x = 0, y = 0;
  check(ycGetNodeCoordEx(gantt.client, gantt.chart, node, layer, int32_t(what), &x, &y));
  return {x, y};
}

TEST(Node, HasItsAttributes) {
  Gantt gantt;
  const auto node = gantt.project.create<NodeAttr>(1);
  // A plain node outside a chart: what concerns clusters and piles is refused with 4, and whether
  // it is in a chart cannot be told without naming one.
  expectReadings(node, {{/*kind*/ 20, 1},
                        {/*timeUnit*/ 41, 5},
                        {/*extraValueType*/ 1086, 1},
                        {/*extraValue*/ 1085, 0, 4},
                        {/*isInChart*/ 17, 0, 81},
                        {/*predecessorCount*/ 1520, 0},
                        {/*clusterStartRow*/ 36, 0, 4},
                        {/*pileMemberCount*/ 1025, 0, 4},
                        {-4000001, 0, 4}});
  // The order counts. The extra value needs its type first, so 12 follows type 1083 and the text
  // follows 1084, while the unset type 1 makes reading it fail above.
  expectAttributes(node, {{/*dataContainer*/ 3, gantt.record(0, 1)},
                          {/*dataContainer*/ 1788, 0},
                          {/*timeUnit*/ 41, 4},
                          {/*timeUnit*/ 41, 9, 5},
                          {/*bandMarking*/ 1903, 1904},
                          {/*bandMarking*/ 1903, 1906, 4},
                          {/*state*/ 1465, 1466},
                          {/*state*/ 1465, 2, 5},
                          {/*fixedPosition*/ 1070, 4},
                          {/*fixedPosition*/ 1070, -1, 0, 0},
                          {/*extraValueType*/ 1086, 1083},
                          {/*extraValue*/ 1085, 12},
                          {/*extraValueType*/ 1086, 1083},
                          {/*extraValueType*/ 1086, 1084},
                          {/*extraValue*/ 1085, u"more"},
                          {/*extraValueType*/ 1086, 1},
                          {/*calendar*/ 139, gantt.chart, 11},
                          {/*userValue*/ 200, -5},
                          {/*id*/ 38, 7, 25},
                          {/*pileMaxDepth*/ 1029, 3, 4}});

  const auto inChart = node.in(gantt.chart);
  // The node has been named together with the chart but is not in it yet, so its marking and
  // highlights cannot be read.
  expectReadings(inChart, {{/*isInChart*/ 17, 0},
                           {/*isShown*/ 1902, 0},
                           {/*markType*/ 5, 0, 120},
                           {/*firstHilite*/ 18, 0, 186},
                           {/*parentAlignment*/ 1, 0, 82}});
  // These accept having nothing to take away or clear, and none of them brings the node into the
  // chart, as the check after the loop shows.
  for (const int needsNone : {32, 50, 49, 1066, 1067, 1789, 1935, 1936}) {
    EXPECT_EQ(inChart.trySet(needsNone), Result::ok) << needsNone;
  }
  EXPECT_FALSE(inChart.get(ChartNodeAttr::isInChart));
  // The first real setting does bring it in. Limits show up here too: drawingPriority takes -999
  // and 1000 but refuses 1001.
  expectAttributes(inChart, {{/*markType*/ 5, 1},
                             {/*markType*/ 1182, 4},
                             {/*markType*/ 5, 77, 5},
                             {/*visible*/ 25, 0},
                             {/*visible*/ 25, 1},
                             {/*suppressed*/ 42, 1},
                             {/*suppressed*/ 42, 2, 5},
                             {/*drawingPriority*/ 60, -999},
                             {/*drawingPriority*/ 60, 1000},
                             {/*drawingPriority*/ 60, 1001, 5},
                             {/*drawingPriority*/ 60, 0},
                             {/*rowKey*/ 51, 8},
                             {/*subRowCode*/ 1286, -4},
                             {/*excludedFromOverlapBar*/ 1856, 5, 0, 1},
                             {/*interruptible*/ 44, 2, 0, 0},
                             {/*timeUnit*/ 41, 6},
                             {/*timeUnit*/ 41, 4, 0, -9999},
                             {/*calendar*/ 139, -9999, 5},
                             {/*layersBlink*/ 1473, 1},
                             {/*layersBlink*/ 1473, 0},
                             {/*expansion*/ 8, 2, 4},
                             {/*editWindow*/ 1560, 1, 32},
                             {/*format*/ 4, gantt.tableFormat, 11},
                             {/*firstFieldColor/addLayer*/ 31, gantt.chart, 11}});
  // Being in the chart is not the same as being shown: the node has settings there but was never
  // placed.
  expectReadings(inChart, {{/*isInChart*/ 17, 1},
                           {/*isShown*/ 1902, 0},
                           {/*format*/ 4, 0, 17},
                           {/*expansion*/ 8, 1},
                           {/*liesInCell*/ 1194, 1},
                           {/*blinkHilite*/ 1448, 0, 186}});
  // The call for pointers takes the edit window but refuses an ordinary number such as the user
  // value.
  EXPECT_EQ(ycSetNodePtrAttr(gantt.client, gantt.chart, node, 0, 1560, 1), Result::ok);
  EXPECT_EQ(ycSetNodePtrAttr(gantt.client, gantt.chart, node, 0, 200, 1), 4);

  // This kind takes the cluster attributes that the plain node refused.
  const auto cluster = gantt.project.create<NodeAttr>(141);
  expectAttributes(cluster, {{/*clusterStartRow*/ 36, 2},
                             {/*clusterStartColumn*/ 37, 3},
                             {/*clusterRowSpan*/ 39, 4},
                             {/*clusterColumnSpan*/ 40, 5},
                             {/*collapseAnchor*/ 1178, 25}});
  // The values were set on the node itself and read the same through the chart.
  expectReadings(cluster.in(gantt.chart), {{/*kind*/ 20, 141},
                                           {/*clusterStartRow*/ 36, 2},
                                           {/*clusterStartColumn*/ 37, 3},
                                           {/*clusterRowSpan*/ 39, 4},
                                           {/*clusterFrame*/ 142, 0, 300}});
  // Setting the depth to 0 succeeds but leaves the 3 that was there.
  expectAttributes(
      gantt.project.create<NodeAttr>(160),
      {{/*pileMaxDepth*/ 1029, 3}, {/*pileMaxDepth*/ 1029, 0, 0, 3}, {/*rotatePile*/ 1014, 1}});
  // A kind that takes layers but can be neither placed nor switched visible.
  expectAttributes(gantt.project.create<NodeAttr>(117).in(gantt.chart),
                   {{/*visible*/ 25, 1, 4},
                    {/*placeAt/position*/ 123, 0, 4},
                    {/*firstFieldColor/addLayer*/ 31, gantt.layer}});
  // The template is no real node: it has no id or place and cannot be added to a structure or
  // taken out.
  expectAttributes(gantt.client.object<NodeAttr>(0).in(gantt.chart),
                   {{/*addToStructure*/ 27, 0, 11},
                    {/*id*/ 38, 1, 11},
                    {/*placeAt/position*/ 123, 0, 11},
                    {/*removeFromChart*/ 1540, 0, 11}});
  Object<NodeAttr> none;
  EXPECT_EQ(gantt.project.tryCreate(2, none), Result::badNodeKind);
}

// Neighbours are read under a negative base number plus their index. Successors start at -3000 for
// the first thousand and at -3000000 for the long range; children start at -2000.
TEST(Node, CountsNeighboursInRangesOfIds) {
  Client client;
  Plan plan(client);
  plan.addTree("H(ABC)");
  std::vector<Handle> successors;
  // Two more than a thousand, so the last ones can be reached through the long range only: -3000 +
  // 1000 would already be the first child.
  for (int i = 0; i < 1002; ++i) {
    successors.push_back(plan.project.create<NodeAttr>(1));
    plan.project.create<LinkAttr>(119)
        .set(LinkAttr::predecessor, plan.node('H'))
        .set(LinkAttr::successor, successors.back());
  }
  // Index 999 is the last near one, -2001. In the long range -2999000 is index 1000, and -2998998
  // is index 1002, one past the end, which reads as 0. So does -1997, a fourth child where there
  // are three.
  expectReadings(plan.node('H'), {{/*successorCount*/ 1521, 1002},
                                  {/*nearSuccessor*/ -2001, successors[999]},
                                  {/*nearChild*/ -2000, plan.node('A')},
                                  {-2999000, successors[1000]},
                                  {-2998998, 0},
                                  {-1997, 0}});
  // The node was made with kind 1 and reads 116 now that it is linked. Its only predecessor is
  // found under both bases.
  expectReadings(client.object<NodeAttr>(successors[5]),
                 {{/*predecessorCount*/ 1520, 1},
                  {/*nearPredecessor*/ -4000, plan.node('H')},
                  {/*predecessor*/ -4000000, plan.node('H')},
                  {/*kind*/ 20, 116}});
}

TEST(Node, KeepsSeveralDataContainers) {
  Gantt gantt;
  const Handle first = gantt.record(0, 1), third = gantt.record(2, 3);
  // Without an index being set, the container goes to place 0.
  const auto node = gantt.project.create<NodeAttr>(1).set(NodeAttr::dataContainer, first);
  node.set(NodeAttr::dataContainerIndex, 2).set(NodeAttr::dataContainer, third);
  // Writing at -1 must leave the numbered places as they were.
  node.set(NodeAttr::dataContainerIndex, -1).set(NodeAttr::dataContainer, third);
  // Place 1 was skipped and reads as 0.
  for (const auto& [index, container] : {std::pair(0, first), {1, 0}, {2, third}}) {
    EXPECT_EQ(node.set(NodeAttr::dataContainerIndex, index).get(NodeAttr::dataContainer),
              container);
  }
}

TEST(Node, SettingsReachTheBarsThatHaveNoneOfTheirOwn) {
  Gantt gantt;
  const auto newCalendar = [&] { return gantt.project.create<CalendarAttr>(CalendarKind::plain); };
  const Handle first = newCalendar(), second = newCalendar(), own = newCalendar();
  const auto other = gantt.project.create<ChartAttr>(ChartKind::bar);
  const auto node = gantt.project.create<NodeAttr>(1).set(NodeAttr::calendar, first);
  // Brings the node into the chart without giving it a calendar or time unit there.
  node.in(gantt.chart).set(ChartNodeAttr::visible, true);
  node.in(other).set(NodeAttr::calendar, own).set(NodeAttr::timeUnit, TimeUnit::minute);

  // Changed after both charts know the node, so the new values have to be passed on to the one and
  // kept from the other.
  node.set(NodeAttr::calendar, second).set(NodeAttr::timeUnit, TimeUnit::hour);
  EXPECT_EQ(node.in(gantt.chart).get(NodeAttr::calendar), second);
  // The chart does not repeat the hour but reports that it follows the node.
  expectReadings(node.in(gantt.chart), {{/*timeUnit*/ 41, kAsNode}});
  EXPECT_EQ(node.in(other).get(NodeAttr::calendar), own);
  EXPECT_EQ(node.in(other).get(NodeAttr::timeUnit), TimeUnit::minute);
}

TEST(Node, NewOnesTakeAfterTheTemplateInTheChartsOfTheirProject) {
  Gantt gantt;
  const auto look = gantt.look(kOtherColor);
  const auto pattern = gantt.client.object<NodeAttr>(0).in(gantt.chart);
  // Has to come before the node is created, which takes its layer and highlight from here.
  pattern.set(ChartNodeAttr::addLayer, gantt.layer).set(ChartNodeAttr::addHilite, look);

  const auto node = gantt.project.create<NodeAttr>(1).in(gantt.chart);
  EXPECT_EQ(node.get(ChartNodeAttr::hasLayer, gantt.layer), kLayerAssigned);
  EXPECT_EQ(node.get(ChartNodeAttr::firstHilite), look);
  // The highlight was taken over once, not twice.
  EXPECT_EQ(node.get(ChartNodeAttr::nextHilite), 0);

  // A node of another project cannot be given settings in this chart.
  const auto stranger = gantt.client.create<ProjectAttr>().create<NodeAttr>(1).in(gantt.chart);
  EXPECT_EQ(stranger.trySet(ChartNodeAttr::visible, true), Result::foreignObject);
  // Node and chart go first, and the stranger must still be removable afterwards. It is addressed
  // with in(0) because the chart no longer exists.
  check(node.remove());
  check(gantt.chart.remove());
  EXPECT_EQ(stranger.in(0).remove(), Result::ok);
}

TEST(Node, CopiesItsSettingsButNoDataIntoAnotherProject) {
  Gantt gantt;
  // Addresses the node itself, so the settings below are not those of its bar in the chart.
  const auto source = gantt.addBar(2, 1, 3).in(0);
  source.set(NodeAttr::fixedPosition, 3).set(NodeAttr::timeUnit, TimeUnit::hour);
  source.set(NodeAttr::extraValueType, ExtraValueType::number).set(NodeAttr::extraValue, 9);
  const auto near = gantt.project.create<NodeAttr>(1);
  const auto far = gantt.client.create<ProjectAttr>().create<NodeAttr>(1);
  // The source is among its own targets: copying a node onto itself must not lose its values.
  for (const auto& target : {near, far, source}) {
    check(ycCopyObjectAttr(gantt.client, source, target));
    expectReadings(target,
                   {{/*fixedPosition*/ 1070, 3}, {/*timeUnit*/ 41, 6}, {/*extraValue*/ 1085, 9}});
  }
  // Within a project both nodes share the container; a node elsewhere cannot refer to it and gets
  // 0.
  EXPECT_EQ(near.get(NodeAttr::dataContainer), source.get(NodeAttr::dataContainer));
  EXPECT_EQ(far.get(NodeAttr::dataContainer), 0);
  // What the source has in the chart is copied as well, here its layer.
  for (const auto& node : {near, source}) {
    EXPECT_EQ(node.in(gantt.chart).get(ChartNodeAttr::firstLayer), gantt.layer);
  }
}

TEST(Node, TellsWhereItsBarLies) {
  Gantt gantt;
  const auto bar = gantt.addBar(2, 2, 5);
  // The bar starts at day 2, so two day widths follow the table.
  const int left = Gantt::left + Gantt::tableWidth + 2 * Gantt::dayWidth;
  EXPECT_EQ(measure(gantt, bar, BoxMeasure::topLeft, gantt.layer).first, left);
  EXPECT_EQ(measure(gantt, bar, BoxMeasure::size, gantt.layer),
            std::pair(3 * Gantt::dayWidth, 10 * Gantt::pixel));
  // Row 2 begins one row height below the top, which puts its middle at one and a half.
  EXPECT_EQ(measure(gantt, bar, BoxMeasure::center).second, Gantt::top + Gantt::rowHeight * 3 / 2);
  EXPECT_EQ(bar.get(ChartNodeAttr::layerWidth, gantt.layer), 3 * Gantt::dayWidth);

  int32_t x = 0, y = 0;
  // Starting from 0 shows that an unknown mode writes -1 to both values.
  EXPECT_EQ(ycGetNodeCoord(gantt.client, gantt.chart, bar, 22, &x, &y), Result::unknownMode);
  EXPECT_EQ(std::pair(x, y), std::pair(-1, -1));
  // New data is enough to resize the bar from three days to one; it needs no new placement.
  bar.in(0).set(NodeAttr::dataContainer, gantt.record(2, 3));
  EXPECT_EQ(bar.get(ChartNodeAttr::layerWidth, gantt.layer), Gantt::dayWidth);
}

TEST(Node, MovesToAnotherRowWithItsLinks) {
  Gantt gantt;
  const auto first = gantt.addBar(2, 1, 3), second = gantt.addBar(3, 6, 9);
  gantt.addLink(first, second);
  second.set(ChartNodeAttr::placeAt, gantt.cell(Gantt::timeColumn, 4));
  // The lower end of the link has moved along to row 4.
  EXPECT_NEAR(gantt.paint().boxOf(Gantt::linkColor).value().bottom, Gantt::middleOf(4), 4);

  // A cell of the table column has no time scale. The refused move leaves the bar shown.
  EXPECT_EQ(second.trySet(ChartNodeAttr::placeAt, gantt.cell(Gantt::tableColumn, 2)),
            Result::noTimeBand);
  EXPECT_TRUE(second.get(ChartNodeAttr::isShown));

  // The link disappears with its bar but was not taken out itself, so it comes back as soon as the
  // bar is placed again.
  second.set(ChartNodeAttr::placeAt, 0);
  EXPECT_EQ(gantt.paint().count(Gantt::linkColor), 0);
  second.set(ChartNodeAttr::placeAt, gantt.cell(Gantt::timeColumn, 3));
  EXPECT_NEAR(gantt.paint().boxOf(Gantt::linkColor).value().bottom, Gantt::middleOf(3), 4);
}

TEST(Node, PlacedAtAPointItGivesWayToABarThatLiesThere) {
  Gantt gantt;
  // These two overlap from day 3 to 5 and cannot share a sub-row, while the third is clear of
  // both.
  const auto first = gantt.addBar(2, 1, 5), second = gantt.addBar(2, 3, 8);
  const auto third = gantt.addBar(2, 12, 14);
  // With this on, the height of the point within the row decides the sub-row.
  gantt.chart.set(ChartAttr::pointChoosesSubRow, true);
  const auto point = gantt.chart.create<PositionAttr>(PositionKind::point);
  const auto [x, y] = measure(gantt, first, BoxMeasure::center);
  // Aims one unit below the centre of the first bar, in the sub-row it occupies.
  check(ycSetPosition(gantt.client, 0, point, int32_t(Coordinates::world), x, y + 1));
  // The third bar can stay beside the first in sub-row 0, whereas the second would cover it and is
  // moved to sub-row 1.
  for (const auto& node : {third, second}) node.set(ChartNodeAttr::placeAt, point);
  EXPECT_EQ(first.get(ChartNodeAttr::subRowIndex), 0);
  EXPECT_EQ(second.get(ChartNodeAttr::subRowIndex), 1);
  EXPECT_EQ(third.get(ChartNodeAttr::subRowIndex), 0);
}

TEST(Node, LeavesItsCellAndComesBackUnderItsCentre) {
  Gantt gantt;
  const auto stays = gantt.addBar(2, 10, 12), node = gantt.addBar(2, 1, 5);
  const auto link = gantt.addLink(node, stays);
  const Picture before = gantt.paint();
  // The repeated call must be harmless, since the node is already free.
  node.set(ChartNodeAttr::liesInCell, false).set(ChartNodeAttr::liesInCell, false);
  EXPECT_FALSE(node.get(ChartNodeAttr::liesInCell));
  EXPECT_TRUE(node.get(ChartNodeAttr::isShown));
  // A link to a free node is drawn straight, without having been told so.
  EXPECT_EQ(link.get(ChartLinkAttr::routingKind), RoutingKind::direct);

  node.set(ChartNodeAttr::liesInCell, true);
  // Compares the area of the bars only, not the whole picture.
  EXPECT_EQ(gantt.paint().boxOf(Gantt::barColor), before.boxOf(Gantt::barColor));
  // Removing the node while it is free is a case of its own; the last paint has no expectation and
  // simply has to get through.
  node.set(ChartNodeAttr::liesInCell, false);
  EXPECT_EQ(node.remove(), Result::ok);
  gantt.paint();
}

TEST(Node, StaysFreeWhereNoCellCanTakeIt) {
  Gantt gantt;
  const auto node = gantt.addBar(2, 1, 2);
  gantt.addLink(node, gantt.addBar(3, 10, 12));
  // Being free, the node may lie over the table column, where a node bound to a cell would be
  // refused.
  node.set(ChartNodeAttr::liesInCell, false)
      .set(ChartNodeAttr::placeAt, gantt.cell(Gantt::tableColumn, 3));
  const Picture before = gantt.paint();
  // Under its centre there is no time column to return to. The refusal must leave everything as it
  // was, down to the pixels.
  EXPECT_EQ(node.trySet(ChartNodeAttr::liesInCell, true), Result::noTimeBand);
  EXPECT_TRUE(node.get(ChartNodeAttr::isShown));
  EXPECT_TRUE(gantt.paint() == before);
}

TEST(Node, ItsLayersGoOnBlinkingWhenItMoves) {
  Gantt gantt;
  // The highlight belongs to the layer; the node only switches the blinking on.
  gantt.layer.set(LayerAttr::blinkHilite, gantt.look(kOtherColor));
  const auto bar = gantt.addBar(2, 1, 5).set(ChartNodeAttr::layersBlink, true);
  bar.set(ChartNodeAttr::placeAt, gantt.cell(Gantt::timeColumn, 3));
  // Goes to the engine to take one step directly, so the test does not wait for a timer. The
  // colour must appear at the new place of the bar.
  gantt.client.engineObject<engine::YcChart>(gantt.chart).blinking().blinkStep();
  EXPECT_GT(gantt.paint().count(kOtherColor), 0);
  // Switching off during the lit phase must also remove the colour at once.
  bar.set(ChartNodeAttr::layersBlink, false);
  EXPECT_EQ(gantt.paint().count(kOtherColor), 0);
}

TEST(Node, DeletingGoesOnPastOneThatIsHeld) {
  Gantt gantt;
  const auto held = gantt.addBar(2, 1, 3), other = gantt.addBar(3, 6, 9);
  const auto link = gantt.addLink(held, other);
  const auto nodes = gantt.project.create<CollectionAttr>(CollectionKind::ordered);
  // The held node is listed twice and before the other, so the deletion meets its failure first.
  for (const Handle node : {held, held, other})
    check(ycAddToCltn(gantt.client, nodes, node, nullptr));
  // This reference keeps the engine object alive and makes its deletion fail until it is released.
  foundation::Ref holder = &gantt.client.engineObject<foundation::KlObject>(held);

  // The call reports the failure but still deletes the other node. The held one remains as an
  // object, taken out of the chart and cut off from its link.
  EXPECT_EQ(ycDeleteNode(gantt.client, nodes), Result::stillInUse);
  EXPECT_EQ(other.tryGet(NodeAttr::kind), Result::wrongObject);
  EXPECT_FALSE(held.get(ChartNodeAttr::isInChart));
  EXPECT_EQ(link.get(LinkAttr::predecessor), 0);
  const Picture picture = gantt.paint();
  EXPECT_EQ(picture.count(Gantt::barColor) + picture.count(Gantt::linkColor), 0);

  holder = nullptr;
  // The collection is used again although one of its nodes is already gone.
  EXPECT_EQ(ycDeleteNode(gantt.client, nodes), Result::ok);
  EXPECT_EQ(held.trySet(ChartNodeAttr::visible, true), Result::ok);  // it names nothing
  EXPECT_EQ(ycDeleteNode(gantt.client, gantt.chart), Result::unsuitableObject);
}

TEST(Node, AnEmptiedProjectKeepsItsChartAndTakesNewNodes) {
  Gantt gantt;
  const auto first = gantt.addBar(2, 1, 3);
  const auto link = gantt.addLink(first, gantt.addBar(3, 6, 9));
  // Read beforehand, because the node cannot be asked once the project is emptied.
  const Handle record = first.get(NodeAttr::dataContainer);
  gantt.project.set(ProjectAttr::empty);
  EXPECT_EQ(first.tryGet(NodeAttr::kind), Result::wrongObject);
  EXPECT_EQ(link.tryGet(LinkAttr::kind), Result::wrongObject);
  // The data records go with the nodes, so the old handle is unknown.
  EXPECT_EQ(ycDeleteTC(gantt.client, record), Result::unknownHandle);
  EXPECT_EQ(gantt.paint().count(Gantt::barColor), 0);

  // The same chart must still place, link and draw bars after the emptying.
  gantt.addLink(gantt.addBar(2, 1, 3), gantt.addBar(2, 6, 9));
  EXPECT_GT(gantt.paint().count(Gantt::linkColor), 0);
}

}  // namespace
}  // namespace support
