/*
 * Lays out small nets written as text, such as A>B>C, through the client interface and checks
 * where nodes, links and rank borders end up. The tests build a NetScene, set attributes, call
 * layOut and read the result back as attributes or as short texts. Separators, rank titles and the
 * loaded chart are read from the engine objects behind the handles. Settings stay in a scene from
 * one check to the next, so the order of steps within a test matters.
 */
#include "engine/netchart/net/net_chart.h"

#include <gtest/gtest.h>

#include "engine/core/project/project.h"
#include "engine/core/project/project_node.h"
#include "engine/layout/nets/net_node_layouter.h"
#include "engine/netchart/net/cluster_frame.h"
#include "engine/raster/areas/rank_border_box.h"
#include "engine/raster/raster.h"
#include "scratch_folder.h"
#include "support/clean_net.h"
#include "support/net_scene.h"
#include "vocabulary/box.h"
#include "vocabulary/client.h"

namespace support {
namespace {

// Of the ranks in columns 1, 3, 5 and so on, as their codes.
std::string separatorsOf(const NetScene& scene, int ranks) {
  // Rank r is read from column 1 + 2r, so three ranks take columns 1, 3 and 5 and give a text such
  // as "31 32 32". Those columns must exist, since each band is used without a test for null.
  const engine::YcRaster& raster =
      scene.client.engineObject<engine::YcChart>(scene.chart).getRaster();
  std::string all;
  for (int rank = 0; rank < ranks; ++rank) {
    const engine::YcBand* const band = raster.getBandByNo(engine::Axis::column, 1 + 2 * rank);
    all += (rank ? " " : "") + std::to_string(int(band->getSeparatorKind()));
  }
  return all;
}

// Nodes left out of the list are not touched, so a net may mix nodes with and without a key.
void setKeys(NetScene& scene, std::initializer_list<std::pair<const char*, int>> keys) {
  scene.project.set(ProjectAttr::layoutRankKeyType, ExtraValueType::number);
  for (const auto& [name, key] : keys) {
    scene[name]
        .set(NodeAttr::extraValueType, ExtraValueType::number)
        .set(NodeAttr::extraValue, key);
  }
}

// A and B share key 1 and C has key 2. Column 1, after which the key goes on, therefore shows 31,
// while columns 3 and 5, where a key ends, show 32. Switching the mode off and on must bring back
// the same codes without another layOut.
TEST(LayoutRanks, AreSeparatedInBorderMode) {
  NetScene scene("A>B>C");
  setKeys(scene, {{"A", 1}, {"B", 1}, {"C", 2}});
  scene.chart.set(ChartAttr::rankBorderMode, 1);
  scene.layOut();
  EXPECT_EQ(separatorsOf(scene, 3), "31 32 32");
  scene.chart.set(ChartAttr::rankBorderMode, 0);
  EXPECT_EQ(separatorsOf(scene, 3), "1 1 1");
  scene.chart.set(ChartAttr::rankBorderMode, 1);
  EXPECT_EQ(separatorsOf(scene, 3), "31 32 32");

  // A moves into B's column, so the emptied column 1 shows 1, the code seen with the mode off.
  scene.place("A", 3, 2);
  EXPECT_EQ(separatorsOf(scene, 3), "1 2 32");
  scene.place("B", 5, 2);
  scene.place("A", 7, 1);
  // The two moves leave columns 1 and 3 empty and put A in column 7, so a fourth column is read.
  EXPECT_EQ(separatorsOf(scene, 4), "1 1 2 32");
  EXPECT_EQ(scene.cell(7, 1).get(PositionAttr::rankKey), 1);
  // No node is left in column 1, so its own key reads 0, while the nearest key is 2, the one given
  // to C.
  EXPECT_EQ(scene.cell(1, 1).get(PositionAttr::rankKey), 0);
  EXPECT_EQ(scene.cell(1, 1).get(PositionAttr::nearestRankKey), 2);
}

TEST(LayoutRanks, FollowTheKeysInTheDataAndHaveTitles) {
  NetScene scene("A>B>C");
  // The dates written below and the titles expected later are all in this format.
  scene.client.set(ClientAttr::dateFormat, u"DD.MM.YYYY");
  const auto write = [&](const char* name, YcText number, YcText date) {
    const Handle data = scene[name].get(NodeAttr::dataContainer);
    check(ycWriteDCEntryString(scene.client, data, 1, number));
    check(ycWriteDCEntry(scene.client, data, 2, int(EntryCode::dateText), 0, date));
  };
  write("A", u"11", u"30.06.2026");
  write("B", u"19", u"01.07.2026");
  write("C", u"20", u"31.07.2026");
  scene.layOut();
  const auto box = scene.chart.create<BoxAttr>(BoxMode::rankBorder);
  scene.chart.set(ChartAttr::addBorderBox[0], box);

  // The settings stay on the project after each call. Every title is closed by a semicolon, so
  // that a rank with an empty title still shows. Narrowing the UTF-16 units to char works because
  // these titles are plain ASCII.
  const auto titles = [&](ExtraValueType type, int field) {
    scene.project.set(ProjectAttr::layoutRankKeyType, type)
        .set(ProjectAttr::layoutRankField, field);
    std::u16string all;
    for (const auto& rank :
         scene.client.engineObject<engine::YcChart>(scene.chart).getLayoutRanks()) {
      all += rank->getTitle(scene.client.engineObject<engine::YcBox>(box)).view();
      all += u";";
    }
    return std::string(all.begin(), all.end());
  };
  // Without a key type all nodes fall into one rank with an empty title.
  EXPECT_EQ(titles(ExtraValueType::none, 0), ";");
  EXPECT_EQ(titles(ExtraValueType::text, 0), "A;B;C;");
  // With divisor 10 the numbers 11 and 19 both become 1 and 20 becomes 2, so A and B share a rank.
  scene.project.set(ProjectAttr::layoutRankDivisor, 10);
  EXPECT_EQ(titles(ExtraValueType::number, 1), "1;2;");
  // A divisor of 0 leaves the numbers as they are, which gives three ranks again.
  scene.project.set(ProjectAttr::layoutRankDivisor, 0);
  EXPECT_EQ(titles(ExtraValueType::number, 1), "11;19;20;");
  // A month is titled with its first day: 30.06. becomes 01.06., while 01.07. and 31.07. meet in
  // 01.07.
  scene.project.set(ProjectAttr::layoutRankTimeUnit, TimeUnit::month);
  EXPECT_EQ(titles(ExtraValueType::time, 2), "01.06.2026;01.07.2026;");
  scene.project.set(ProjectAttr::layoutRankTimeUnit, TimeUnit::day);
  EXPECT_EQ(titles(ExtraValueType::time, 2), "30.06.2026;01.07.2026;31.07.2026;");

  // The chart gives up the box first, and then its removal has to succeed.
  scene.chart.set(ChartAttr::removeBorderBox, box);
  EXPECT_EQ(box.remove(), Result::ok);
}

TEST(NetChart, InsertsNodesBesideTheNeighboursOfAnother) {
  // B and C fill rows 1 and 2 of column 3, so a node before them lands in (3,1) and one after them
  // in (3,3). D has no successors, so the new node opens column 7 behind it. An empty reference
  // stands for no node at all.
  const struct {
    const char* reference;
    NetPlace place;
    const char* cell;
  } cases[] = {
      {"A", NetPlace::afterSuccessors, "(3,3)"},    {"A", NetPlace::beforeSuccessors, "(3,1)"},
      {"D", NetPlace::afterPredecessors, "(3,3)"},  {"D", NetPlace::afterSuccessors, "(7,1)"},
      {"A", NetPlace::beforePredecessors, "(1,1)"}, {"", NetPlace::beforeSuccessors, "(5,2)"},
      {"", NetPlace::afterPredecessors, "(1,2)"},
  };
  // Each case needs a fresh net, because an inserted node changes the cells that the next case
  // would count on.
  for (const auto& c : cases) {
    NetScene scene("A>B>D A>C>D");
    scene.layOut();
    const Handle reference = *c.reference ? scene[c.reference].handle : 0;
    // A refused mode must leave the net as it was, or the valid call after it would not reach the
    // expected cell.
    EXPECT_EQ(ycInsertGraphicNode(scene.client, scene.chart, reference, 5, scene["N"]),
              Result::badInsertMode);
    check(ycInsertGraphicNode(scene.client, scene.chart, reference, int(c.place), scene["N"]));
    EXPECT_EQ(scene.cellOf("N"), c.cell) << c.reference << int(c.place);
    EXPECT_EQ(scene.faults(), "");
  }
}

TEST(NetChart, FollowsTheClientsFlowUntilItHasItsOwn) {
  NetScene scene("A>B");
  scene.layOut();
  scene.client.set(ClientAttr::netOrientation, 3);
  EXPECT_EQ(scene.chart.get(ChartAttr::orientation), 3);
  EXPECT_EQ(scene.cornersOf("A>B"), 4);
  EXPECT_EQ(scene.faults(), "");

  // Once the chart holds its own 1, the client's 3 no longer shows through, and the link loses its
  // four corners.
  scene.chart.set(ChartAttr::orientation, 1);
  scene.client.set(ClientAttr::netOrientation, 3);
  EXPECT_EQ(scene.chart.get(ChartAttr::orientation), 1);
  EXPECT_EQ(scene.cornersOf("A>B"), 0);
}

TEST(NetChart, LooksTheSameAfterSavingAndLoadingAndCanBeEdited) {
  for (const FileFormat format : {FileFormat::text, FileFormat::binary}) {
    NetScene scene("A>B>C>D>A A>C p>x p>y q>x q>y D>E>F");
    // L has to exist before K, which takes it in beside A, so the file must carry a cluster within
    // a cluster.
    scene.addCluster("L", "C");
    scene.addCluster("K", "A L");
    scene.addCluster("M", "E F").set(ChartNodeAttr::collapseCluster, scene.clusters);
    scene.link("A>C").set(ChartLinkAttr::format, scene.format);
    setKeys(scene, {{"A", 1}, {"D", 2}});
    scene.chart.set(ChartAttr::rankBorderMode, 1)
        .set(ChartAttr::linkLayouter,
             scene.project.create<LayouterAttr>(LayouterKind::rightDownLinks));
    scene.chart.set(ChartAttr::addBorderBox[0], scene.chart.create<BoxAttr>(BoxMode::rankBorder));
    scene.layouter.set(NodeLayouterAttr::bundleSide, BundleSide::successors);
    scene.layOut();
    scene.client.object<FrameAttr>(scene["K"].get(ChartNodeAttr::clusterFrame))
        .set(FrameAttr::box, scene.chart.create<BoxAttr>(BoxMode::inRow))
        .set(FrameAttr::anchorPosition, NinePoint::bottomRight);

    const ScratchFolder folder;
    const std::u16string file = (folder / "net").u16string();
    scene.client.set(ClientAttr::fileFormat, format);
    check(ycSaveProject(scene.client, scene.project, file.c_str()));
    Handle loaded = 0;
    check(ycLoadProject(scene.client, file.c_str(), 0, &loaded));
    const auto& project = scene.client.engineObject<engine::YcProject>(loaded);
    // The cast to a reference throws if the first chart loaded is not a net, so the test cannot go
    // on with the wrong type.
    auto& chart = dynamic_cast<engine::YcNetChart&>(*project.getCharts().front());
    // The pictures are compared before the loaded chart is edited, since the node added below
    // would change one of them.
    EXPECT_TRUE(scene.paint(chart.getHandle()) == scene.paint());
    EXPECT_EQ(chart.getLayoutRanks().size(), 2u);

    // Onto the straight link from p, and into a frame that it does not belong in.
    const auto stranger = scene.client.object<ProjectAttr>(loaded)
                              .create<NodeAttr>(NodeKind::inNet)
                              .in(chart.getHandle());
    const auto position =
        scene.client.object<ChartAttr>(chart.getHandle()).create<PositionAttr>(PositionKind::cell);
    // One node is moved through rows 1 to 4 of column 2, between the node columns 1 and 3, and the
    // net must be free of faults after each move.
    for (int row = 1; row <= 4; ++row) {
      check(ycSetPosition(scene.client, 0, position, int(Coordinates::bandNumbers), 2, row));
      stranger.set(ChartNodeAttr::placeAt, position);
      EXPECT_EQ(faultsOfNet(chart), "");
    }
  }
}

}  // namespace
}  // namespace support
