// Tree charts in files; sub charts.

#include <gtest/gtest.h>

#include "engine/core/project/project.h"
#include "engine/netchart/tree/tree_chart.h"
#include "scratch_folder.h"
#include "support/clean_net.h"
#include "support/net_scene.h"
#include "support/tree_scene.h"
#include "vocabulary/client.h"
#include "vocabulary/data.h"

namespace support {
namespace {

// Saves and loads a chart in both formats, with settings away from their defaults, a collapsed
// node, a shifted subtree and a pile, so that losing one of them has a chance to show in the
// picture.
TEST(TreeFiles, KeepThePictureAndWhatMadeIt) {
  for (const FileFormat form : {FileFormat::text, FileFormat::binary}) {
    const TreeScene scene("R(<L V*(A(X Y) B C D E F) W(P Q) >S) I J");
    scene.chart.set(ChartAttr::wrapsLists, true)
        .set(ChartAttr::showsExpandButtons, true)
        .set(ChartAttr::trunkOffset, -60)
        .set(ChartAttr::isolatedNodes, IsolatedNodes::below)
        .set(ChartAttr::treeColumnDistance, 100)
        .set(ChartAttr::parentRowDistance, 300);
    scene["A"].set(ChartNodeAttr::expansion, Expansion::collapsed);
    scene["W"].set(ChartNodeAttr::changeRowOffset, 2);
    scene["R"].set(ChartNodeAttr::parentAlignment, ParentAlignment::lastChild);
    const auto pile = scene.project.create<NodeAttr>(NodeKind::pile);
    for (const char* name : {"P", "Q"}) scene[name].set(ChartNodeAttr::pile, pile);

    const ScratchFolder folder;
    const std::u16string file = (folder / "saved").u16string();
    scene.client.set(ClientAttr::fileFormat, form);
    check(ycSaveProject(scene.client, scene.project, file.c_str()));
    Handle project = 0;
    check(ycLoadProject(scene.client, file.c_str(), 0, &project));
    // The cast to a reference throws if the loaded chart is not a tree chart, which ends the test
    // at once.
    auto& loaded = dynamic_cast<engine::YcWBSChart&>(
        *scene.client.engineObject<engine::YcProject>(project).getCharts().front());

    EXPECT_TRUE(scene.paint(loaded.getHandle()) == scene.paint());
    // The first comparison shows what was loaded; this one works the layout out again, which
    // succeeds only if the attributes behind the picture were kept too.
    loaded.layOut();
    EXPECT_TRUE(scene.paint(loaded.getHandle()) == scene.paint());
    // Changes both charts alike, to prove that the loaded one can still be edited and wraps its
    // list because of the attribute, not because of stored places.
    for (const Handle chart : {loaded.getHandle(), scene.chart.handle}) {
      scene.client.object<ChartAttr>(chart).set(ChartAttr::wrapsLists, false);
    }
    EXPECT_TRUE(scene.paint(loaded.getHandle()) == scene.paint());
  }
}

// Makes a sub chart of the named nodes and returns it. Every letter of names counts as one node,
// so the scene needs names of one letter.
Object<ChartAttr> subChartOf(const TreeScene& scene, std::string_view names) {
  const auto chosen = scene.project.create<CollectionAttr>(CollectionKind::ordered);
  for (const char name : names) check(ycAddToCltn(scene.client, chosen, scene[{name}], nullptr));
  Handle made = 0;
  check(ycGenerateSubChart(scene.client, scene.chart, chosen, 0, &made));
  return scene.client.object<ChartAttr>(made);
}

TEST(TreeSubChart, ShowsTheChosenNodesInTheirOrder) {
  const TreeScene scene("R(A*(D(E) F) B(G) C(H))");
  scene["B"].set(ChartNodeAttr::expansion, Expansion::collapsed);
  // The nodes are handed over in reverse, yet the tree decides the order. B stays collapsed, so G
  // is chosen but not shown.
  EXPECT_TRUE(scene.paint(subChartOf(scene, "HGFEDCBAR")) == scene.paint());

  scene.chart.set(ChartAttr::listColumnsOverlap, false);
  EXPECT_TRUE(scene.paint(subChartOf(scene, "RABCDEFH")) == scene.paint());

  // The nodes keep their places relative to one another: in the whole chart H is one row below A,
  // and F comes further down, after D and E. A fresh layout would put H beside A. G is hidden
  // because B is collapsed.
  const auto part = subChartOf(scene, "AFGH");
  EXPECT_EQ(scene.cellsOf(part), "A / . . H / . F");
  // The sub chart has a format of its own, not the one that the scene shares.
  EXPECT_NE(scene["A"].in(part).get(ChartNodeAttr::format), scene.format.handle);

  // With this setting the format is not copied, so reading it has to fail instead of falling back
  // on the scene's.
  scene.chart.set(ChartAttr::subChartCopy, u"h");
  EXPECT_EQ(scene["A"].in(subChartOf(scene, "A")).tryGet(ChartNodeAttr::format), Result::noFormat);
}

// Without B, the links from A to B and from B to D have to go as well, while A to C and C to D
// stay. A link with a missing end would turn up among the faults.
TEST(NetSubChart, ShowsTheChosenNodesWithTheLinksBetweenThem) {
  NetScene scene("A>B>D A>C>D D>E");
  scene.layOut();
  Handle made = 0;
  check(ycGenerateSubChart(scene.client, scene.chart, scene.collect("A C D"), 0, &made));
  EXPECT_EQ(faultsOfNet(scene.client.engineObject<engine::YcChart>(made)), "");
  EXPECT_TRUE(scene["C"].in(made).get(ChartNodeAttr::isShown));
  EXPECT_FALSE(scene["B"].in(made).get(ChartNodeAttr::isInChart));
}

}  // namespace
}  // namespace support
