/*
 * Lays out small nets with clusters, changes them and checks that frames hold their members and
 * keep strangers out. A scene is written as text, in which A>B is a link, and addCluster names a
 * cluster and its members; frames are looked at once the net is laid out. Cells read as
 * (column,row), and faults() is expected to return an empty text. The client's handle from frameOf
 * and the engine's object from engineFrame stand for the same frame. The second group of tests
 * hides the members of a cluster behind its node and brings them back.
 */
#include <gtest/gtest.h>

#include "engine/core/chart/chart.h"
#include "engine/core/views/view.h"
#include "engine/graph/chart_node.h"
#include "engine/netchart/net/cluster_frame.h"
#include "engine/raster/areas/box.h"
#include "support/clean_net.h"
#include "support/net_scene.h"
#include "support/pane.h"
#include "vocabulary/box.h"
#include "vocabulary/field.h"
#include "vocabulary/scrolling.h"

namespace support {
namespace {

using engine::Axis;
using engine::Edge;
using engine::overlaps;
using engine::RectWd;
using engine::unite;
using engine::widened;
using engine::widthOf;

// The way to the frame leads through the cluster's node, so a test that deletes the cluster has to
// fetch the frame first.
Object<FrameAttr> frameOf(NetScene& scene, const std::string& cluster) {
  return scene.client.object<FrameAttr>(scene[cluster].get(ChartNodeAttr::clusterFrame));
}

engine::YcClusterFrame& engineFrame(NetScene& scene, const std::string& cluster) {
  return scene.client.engineObject<engine::YcClusterFrame>(frameOf(scene, cluster));
}

// Gives start row, start column, row span and column span. The start row is one more than the row
// in cells(): a cluster with its members in row 1 starts in row 2.
std::vector<int> cellsOfCluster(NetScene& scene, const std::string& name) {
  return {scene[name].get(NodeAttr::clusterStartRow), scene[name].get(NodeAttr::clusterStartColumn),
          scene[name].get(NodeAttr::clusterRowSpan), scene[name].get(NodeAttr::clusterColumnSpan)};
}

TEST(Clusters, LeaveOutTheNodesBetweenTheirMembers) {
  NetScene scene("A>B>C");
  scene.addCluster("K", "A C");
  scene.layOut();
  // B comes between A and C in the flow but is no member, so it goes to row 2, and the frame spans
  // columns 1 to 5 of row 1.
  EXPECT_EQ(scene.cells(), "A(1,1) B(3,2) C(5,1)");
  EXPECT_EQ(scene.faults(), "");
  EXPECT_EQ(cellsOfCluster(scene, "K"), (std::vector{2, 1, 1, 5}));
}

TEST(Clusters, ShareBordersSideBySideButNotWhenNested) {
  NetScene scene("A>B");
  scene.addCluster("K", "A");
  scene.addCluster("L", "B");
  scene.addCluster("M", "K L");
  scene.layOut();
  const auto top = [&](const char* name) {
    // This is the band in which the upper border runs. K and L stand side by side and use the same
    // one, while M lies around both and needs another.
    return engineFrame(scene, name).getBand(Axis::row, Edge::start);
  };
  EXPECT_EQ(top("K"), top("L"));
  EXPECT_NE(top("K"), top("M"));
  EXPECT_EQ(scene.faults(), "");
}

TEST(Clusters, KeepTheirMembersInAndStrangersOut) {
  // Before the last move B is in (3,2) and X in (6,1). To hold B in column 7 the frame would have
  // to pass over column 6, where X is, so B ends in (1,2) instead. X asks for (2,2), which is
  // within the frame, and gets the cell below.
  const struct {
    const char* what;
    const char* node;
    int column, row;
    const char* cell;
  } cases[] = {
      {"the frame grows", "B", 5, 3, "(5,3)"},
      {"it cannot grow around a stranger", "B", 7, 2, "(1,2)"},
      {"a stranger is put beside it", "X", 2, 2, "(2,3)"},
  };
  for (const auto& c : cases) {
    NetScene scene;
    scene.addCluster("K", "A B");
    scene.layOut();
    scene.place("B", 3, 2);
    scene.place("X", 6, 1);
    scene.place(c.node, c.column, c.row);
    EXPECT_EQ(scene.cellOf(c.node), c.cell) << c.what;
    EXPECT_EQ(scene.faults(), "") << c.what;
  }
}

TEST(Clusters, FollowTheirMembersUnlessFixedOrSuspended) {
  NetScene scene("A>B>C");
  scene.addCluster("K", "A B C");
  scene.layOut();
  const auto width = [&] { return widthOf(engineFrame(scene, "K").getBoundingBox()); };
  const auto lastColumn = [&] { return engineFrame(scene, "K").getBand(Axis::column, Edge::end); };
  const int32_t whole = width();

  // A fixed frame keeps its last column even when C moves left to column 3.
  frameOf(scene, "K").set(FrameAttr::sizing, FrameSizing::fixed);
  const engine::YcBand* const border = lastColumn();
  scene.place("C", 3, 2);
  EXPECT_EQ(lastColumn(), border);

  // The frame is to fit its members again, but with updates off it keeps the old border while B
  // moves. Turning them on makes it catch up, and as the members now reach only to column 3, it
  // loses more than a quarter of its width.
  frameOf(scene, "K").set(FrameAttr::sizing, FrameSizing::fitted);
  scene.chart.set(ChartAttr::frameUpdatesOn, false);
  scene.place("B", 1, 3);
  EXPECT_EQ(lastColumn(), border);
  scene.chart.set(ChartAttr::frameUpdatesOn, true);
  EXPECT_LT(width(), whole * 3 / 4);
  EXPECT_EQ(scene.faults(), "");

  // A frame that has lost all its members still exists and can be asked, but it has no place.
  for (const char* name : {"A", "B", "C"}) check(scene[name].remove());
  EXPECT_FALSE(frameOf(scene, "K").get(FrameAttr::isPlaced));
}

TEST(Clusters, TakeInAndPutOutNodesAsTheirLinksChange) {
  NetScene scene("A>B>C X Y");
  scene.addCluster("K", "A C");
  scene.layOut();
  // Membership is a link in the structure of clusters, from the cluster to the member. Making this
  // one takes B into K, and deleting it puts B out again.
  const auto link = scene.clusters.create<LinkAttr>(LinkKind::standard);
  link.set(LinkAttr::predecessor, scene["K"]).set(LinkAttr::successor, scene["B"]);
  EXPECT_EQ(scene.faults(), "");
  scene.place("B", 3, 1);  // between the others
  const std::string inside = scene.cellOf("B");
  check(link.remove());
  // B is a stranger now and may not stay between A and C inside the frame.
  EXPECT_NE(scene.cellOf("B"), inside);
  EXPECT_EQ(scene.faults(), "");
}

TEST(Clusters, StayClearOfStrangersAsTheirNestingChanges) {
  // Each change is run on a new scene, once with the frame of L fitted and once with it fixed. K
  // is nested in L there, and M stands apart, so the changes shift members between frames that
  // must not run into strangers.
  const std::pair<const char*, void (*)(NetScene&)> changes[] = {
      {"a cluster moves in", [](NetScene& scene) { scene.setParent("M", "L"); }},
      {"a cluster moves out", [](NetScene& scene) { scene.setParent("K", ""); }},
      {"an inner cluster ends", [](NetScene& scene) { scene.remove("K"); }},
      {"it leaves the structure",
       [](NetScene& scene) { scene["K"].set(NodeAttr::removeFromStructure, scene.clusters); }},
      {"an inner frame ends", [](NetScene& scene) { check(frameOf(scene, "K").remove()); }},
      {"a frame is bound by hand",
       [](NetScene& scene) {
         const auto cluster = scene.addCluster("N", "X Z");
         // A frame can also be made by the client. It is bound to its cluster by naming the
         // structure and the cluster's node.
         scene.chart.create<FrameAttr>(FrameKind::cluster)
             .set(FrameAttr::structure, scene.clusters)
             .set(FrameAttr::clusterNode, cluster);
       }},
  };
  for (const auto& [what, change] : changes) {
    for (const bool fixed : {false, true}) {
      NetScene scene("A>B>C>D X>Y>Z P>Q");
      scene.addCluster("M", "P Q");
      scene.addCluster("K", "B C");
      scene.addCluster("L", "A K D");
      scene.layOut();
      // D in row 5 stretches the frame of L before the change is made.
      scene.place("D", 7, 5);
      if (fixed) frameOf(scene, "L").set(FrameAttr::sizing, FrameSizing::fixed);
      change(scene);
      EXPECT_EQ(scene.faults(), "") << what << ": " << scene.cells();
    }
  }
}

TEST(Clusters, GetNoFrameForWhichOtherNodesWouldHaveToMove) {
  NetScene scene("A>B>C>D");
  scene.layOut();
  scene.addCluster("K", "A C D");
  // D alone is handed over to be laid out. A frame around A, C and D would enclose B in (3,1), and
  // B may not be moved for it, so all cells stay as they were.
  check(scene.tryLayOut(scene.collect("D")));
  EXPECT_EQ(scene.cells(), "A(1,1) B(3,1) C(5,1) D(7,1)");
  EXPECT_EQ(scene.faults(), "");
}

TEST(Clusters, RiseWithTheirFrames) {
  NetScene scene;
  scene.addCluster("K", "A").set(ChartNodeAttr::drawingPriority, 2);
  scene.layOut();
  for (const int priority : {7, -3, 0}) {
    frameOf(scene, "K").set(FrameAttr::drawingPriority, priority);
    // The cluster's own 2 is added to the priority of its frame: 7 gives 9, -3 gives -1 and 0
    // gives 2.
    EXPECT_EQ(scene["K"].get(ChartNodeAttr::drawingPriority), priority + 2);
    scene.paint();
  }
}

TEST(Clusters, KeepACaptionInCellsInside) {
  NetScene scene("A>B X>Y");
  scene.addCluster("K", "X Y");
  scene.layOut();
  const auto box = scene.chart.create<BoxAttr>(BoxMode::inRow);
  frameOf(scene, "K").set(FrameAttr::box, box);
  // The box belongs to the frame but gets a cell instead of a place at the frame's edge, and must
  // still lie within the frame.
  box.set(BoxAttr::placeAt, scene.cell(2, 1));
  EXPECT_TRUE(overlaps(engineFrame(scene, "K").getBoxBoundingBox(),
                       engineFrame(scene, "K").getBoundingBox()));
  EXPECT_EQ(scene.faults(), "");
}

TEST(Clusters, ComeAlongIntoASubChart) {
  NetScene scene("A>B>C>D");
  scene.addCluster("L", "C");
  scene.addCluster("K", "B L");
  scene.addCluster("M", "D");
  scene.layOut();
  frameOf(scene, "L")
      .set(FrameAttr::box, scene.chart.create<BoxAttr>(BoxMode::inRow))
      .set(FrameAttr::anchorPosition, NinePoint::top);
  Handle part = 0;
  // The part takes over A and C. C is in L and L is in K, so two frames come along, that of K even
  // without B, while M has no member there.
  check(ycGenerateSubChart(scene.client, scene.chart, scene.collect("A C"), 0, &part));
  const auto& chart = scene.client.engineObject<engine::YcChart>(part);
  const engine::FrameList frames = engine::clusterFramesOf(chart);
  ASSERT_EQ(frames.size(), 2u);
  // The first frame is that of L, the one that was given a box, and both the box and its side must
  // have been carried over.
  EXPECT_EQ(frames[0]->getAnchorSide(), engine::Side::top);
  EXPECT_NE(frames[0]->getBoxBoundingBox(), RectWd{});
  EXPECT_EQ(faultsOfNet(chart), "");
}

TEST(Clusters, TakeTheCellsThatTheyAreGiven) {
  NetScene scene("A>B X");
  scene.addCluster("K", "A B")
      .set(NodeAttr::clusterStartRow, 4)
      .set(NodeAttr::clusterStartColumn, 3)
      .set(NodeAttr::clusterRowSpan, 2)
      .set(NodeAttr::clusterColumnSpan, 4);
  // Makes the layouter use the cells set on the cluster. Start row 4 is row 3 in cells(), and the
  // four columns from 3 on hold A in 3 and B in 5. The frame becomes fixed.
  scene.layouter.set(NodeLayouterAttr::usesClusterCells, true);
  scene.layOut();
  EXPECT_EQ(scene.cells(), "A(3,3) B(5,3) X(1,1)");
  EXPECT_EQ(frameOf(scene, "K").get(FrameAttr::sizing), FrameSizing::fixed);
  EXPECT_EQ(scene.faults(), "");
}

TEST(Clusters, OutliveWhateverGoesFirst) {
  for (const std::string first : {"frame", "cluster", "structure", "chart"}) {
    NetScene scene("A>B");
    scene.addCluster("K", "A");
    scene.addCluster("L", "K B");
    scene.layOut();
    const auto frame = frameOf(scene, "K");
    // AnyObject gives the four kinds of handles one type through which to delete. The frame is
    // fetched before, because the cluster that leads to it may go first.
    const AnyObject going = first == "frame"       ? AnyObject(frame)
                            : first == "cluster"   ? AnyObject(scene["K"])
                            : first == "structure" ? AnyObject(scene.clusters)
                                                   : AnyObject(scene.chart);
    EXPECT_EQ(going.remove(), Result::ok) << first;
    // Without the chart nothing is left to lay out. A deleted frame cannot be asked for its place
    // either, hence the next condition.
    if (first == "chart") continue;
    if (first != "frame") {
      EXPECT_FALSE(frame.get(FrameAttr::isPlaced)) << first;
    }
    scene.layOut();
    EXPECT_EQ(scene.faults(), "") << first;
  }
}

TEST(Clusters, MakeRoomForTheirTitles) {
  // At a corner the mode of the box decides on the side: topLeft means the top for a box in a row
  // and the left for one in a column. An anchor in the middle of a side names that side itself.
  const struct {
    BoxMode mode;
    NinePoint anchor;
    engine::Side side;
  } cases[] = {
      {BoxMode::inRow, NinePoint::topLeft, engine::Side::top},
      {BoxMode::inColumn, NinePoint::topLeft, engine::Side::left},
      {BoxMode::inRow, NinePoint::right, engine::Side::right},
      {BoxMode::inColumn, NinePoint::bottom, engine::Side::bottom},
  };
  for (const auto& c : cases) {
    NetScene scene;
    scene.addCluster("K", "A");
    scene.layOut();
    const auto format = scene.chart.create<FormatAttr>(FormatKind::box)
                            .set(FormatAttr::layoutDefinition, u"[[$t]]");
    format.field(u"t").set(FieldAttr::width, 5000);
    const auto box = scene.chart.create<BoxAttr>(c.mode).set(BoxAttr::format, format);
    frameOf(scene, "K").set(FrameAttr::box, box).set(FrameAttr::anchorPosition, c.anchor);

    engine::YcClusterFrame& frame = engineFrame(scene, "K");
    const RectWd title = frame.getBoxBoundingBox();
    EXPECT_EQ(frame.getAnchorSide(), c.side);
    EXPECT_GE(widthOf(title), 5000);
    // Uniting the two gives the frame's own rectangle only if the title, at least 5000 wide, lies
    // wholly inside it.
    EXPECT_EQ(unite(frame.getBoundingBox(), title), frame.getBoundingBox());
    EXPECT_FALSE(overlaps(title, frame.getNodes().front()->getBoundingBox()));
    // A negative widening shrinks the rectangle, so the hit is tested away from the title's edges.
    EXPECT_EQ(frame.identify(widened(title, -100)), frame.getBox());

    frameOf(scene, "K").set(FrameAttr::anchorOutside, 1);
    EXPECT_FALSE(overlaps(frame.getBoxBoundingBox(), frame.getBoundingBox()));
    // A box held at a frame's anchor cannot be given a cell as well.
    EXPECT_EQ(box.trySet(BoxAttr::placeAt, scene.cell(1, 1)), Result::boxInAnchor);
  }
}

TEST(Clusters, KeepStickyTitlesInSight) {
  NetScene scene("A>B>C>D>E>F");
  scene.addCluster("K", "A B C D E F");
  scene.layOut();
  const auto format =
      scene.chart.create<FormatAttr>(FormatKind::box).set(FormatAttr::layoutDefinition, u"[[$t]]");
  format.field(u"t").set(FieldAttr::width, 1000);
  const auto box = scene.chart.create<BoxAttr>(BoxMode::inRow).set(BoxAttr::format, format);
  frameOf(scene, "K")
      .set(FrameAttr::box, box)
      .set(FrameAttr::anchorPosition, NinePoint::topLeft)
      .set(FrameAttr::stickyAnchor, true);
  Pane pane(scene.chart.create<ViewAttr>(ViewKind::chart), 200, 200);
  EXPECT_TRUE(pane.hasNoTraces());
  // Tells which field of the title lies at a pixel of the window. The buffer starts out empty, so
  // an empty text means that none was found.
  const auto fieldAt = [&](int x, int y) {
    char16_t name[8] = {};
    check(ycIdentifyFieldEx(scene.client, pane.view, x, y, box, std::size(name), name, nullptr));
    return std::u16string(name);
  };
  // The height is worked out once, before any scrolling. It stays right because the view is
  // scrolled sideways only.
  const RectWd title = engineFrame(scene, "K").getBoxBoundingBox();
  const int y = scene.client.engineObject<engine::YcView>(pane.view)
                    .getCanvas()
                    .wdToDv({title.x1, (title.y1 + title.y2) / 2})
                    .y;
  // Each step moves the net by 100 pixels. The title must still be found 10 pixels from the left
  // edge, and must not reach as far as 150.
  for (int step = 0; step < 3; ++step) {
    check(ycScrollView(scene.client, pane.view, int(ScrollUnit::pixels), 100, 0));
    EXPECT_TRUE(pane.hasNoTraces()) << step;
    EXPECT_EQ(fieldAt(10, y), u"t") << step;
    EXPECT_EQ(fieldAt(150, y), u"") << step;
  }
}

TEST(Clusters, HaveTheirTitlesOverTheLinksThatComeIn) {
  NetScene scene("A>B");
  scene.addCluster("K", "B");
  // In this flow the link from A comes in from above, on the side where the title stands.
  scene.layouter.set(NodeLayouterAttr::flow, MainFlow::topToBottom);
  scene.layOut();
  const auto format =
      scene.chart.create<FormatAttr>(FormatKind::box).set(FormatAttr::layoutDefinition, u"[[$t]]");
  format.field(u"t").set(FieldAttr::width, 2000);
  frameOf(scene, "K")
      .set(FrameAttr::box, scene.chart.create<BoxAttr>(BoxMode::inRow).set(BoxAttr::format, format))
      .set(FrameAttr::anchorPosition, NinePoint::top);
  const Picture picture = scene.paint();
  // A pixel covers 22 units in this picture. The loop walks along the middle of the title, leaving
  // out 3 pixels at either end for the frame's line; a link drawn over the title would show as a
  // pixel that is not white.
  constexpr int pixel = 22, frameLine = 3;
  const RectWd title = engineFrame(scene, "K").getBoxBoundingBox();
  const int y = (title.y1 + title.y2) / 2 / pixel;
  for (int x = title.x1 / pixel + frameLine; x < title.x2 / pixel - frameLine; ++x) {
    EXPECT_EQ(picture.rgbAt(x, y), 0xFFFFFF) << x;
  }
}

TEST(Clusters, AnswerForTheFieldsOfTheirTitles) {
  NetScene scene;
  scene.addCluster("K", "A");
  scene.layOut();
  const auto format = scene.chart.create<FormatAttr>(FormatKind::box)
                          .set(FormatAttr::layoutDefinition, u"[[$a-$b]]");
  const auto box = scene.chart.create<BoxAttr>(BoxMode::inRow).set(BoxAttr::format, format);
  frameOf(scene, "K").set(FrameAttr::box, box).set(FrameAttr::anchorPosition, NinePoint::top);
  auto& title = scene.client.engineObject<engine::YcBox>(box);
  RectWd field;
  // The call fills in the rectangle of b, which is handed to identifyField further down, so both
  // directions have to agree on the field.
  EXPECT_EQ(title.getFieldRect(field, u"b"), Result::ok);
  EXPECT_EQ(unite(field, title.getBoundingBox()), title.getBoundingBox());

  Pane pane(scene.chart.create<ViewAttr>(ViewKind::chart), 600, 400);
  EXPECT_TRUE(pane.hasNoTraces());
  foundation::KlString name;
  title.identifyField(scene.client.engineObject<engine::YcView>(pane.view).getPainter(), field,
                      name);
  EXPECT_EQ(name, u"b");
  // A new mark changes how the box looks, so some part of the window has to become invalid at
  // once.
  box.set(BoxAttr::markType, MarkType::frame);
  EXPECT_FALSE(pane.window.invalidRegion().empty());
  EXPECT_TRUE(pane.hasNoTraces());
  format.field().set(FieldAttr::width, 6000);
  // Taking the format away and giving it back has the box take up the new width, and the frame
  // then has to hold a title of at least 6000.
  box.set(BoxAttr::format, 0).set(BoxAttr::format, format);
  EXPECT_GE(widthOf(engineFrame(scene, "K").getBoundingBox()), 6000) << "it makes room again";
}

TEST(Clusters, HaveAMarginOnEachSide) {
  // Each margin answers to two attribute numbers.
  const struct {
    std::initializer_list<int32_t> ids;
    engine::Side side;
  } cases[] = {{{10, 1184}, engine::Side::top},
               {{11, 1185}, engine::Side::left},
               {{12, 1186}, engine::Side::right},
               {{13, 1187}, engine::Side::bottom}};
  NetScene scene;
  scene.addCluster("K", "A");
  scene.layOut();
  for (const auto& [ids, side] : cases) {
    for (const int32_t id : ids) {
      // The value depends on the number, so the margin left by the first id cannot pass for that
      // of the second: 10 sets 310 and 1184 sets 1484. The engine keeps twice that, 620 and 2968.
      check(frameOf(scene, "K").trySet(id, 300 + id));
      EXPECT_EQ(engineFrame(scene, "K").margins[side], 2 * (300 + id)) << id;
    }
  }
}

TEST(Clusters, AreLaidOutAlikeAfterAPreview) {
  // Both scenes are laid out twice, and the preview in between is the only difference. Equal
  // pictures mean that painting it did not influence the second layout.
  const auto drawn = [](bool previewed) {
    NetScene scene("A>B");
    scene.addCluster("K", "A B");
    scene.layOut();
    if (previewed) {
      const auto preview = scene.chart.create<ViewAttr>(ViewKind::preview);
      // The preview has no window of its own, so its size and its page are set by hand before it
      // is painted.
      check(ycSetViewPtrAttr(scene.client, preview, ViewAttr::window, kNoWindow));
      check(ycResizeView(scene.client, preview, 0, 0, 400, 300));
      preview.set(ViewAttr::pageRow, 1).set(ViewAttr::pageColumn, 1);
      check(ycRepaintView(scene.client, preview, 0, 0, 0, 0));
    }
    scene.layOut();
    return scene.paint();
  };
  EXPECT_TRUE(drawn(true) == drawn(false));
}

// ---- Collapsing

TEST(Collapsing, BringsEveryCellBack) {
  // The anchor tells which part of the cluster's old area the collapsed K takes: topLeft gives
  // (1,1) and bottomRight (7,2). B is no member and is in (3,3) each time.
  const std::pair<NinePoint, const char*> anchors[] = {{NinePoint::topLeft, "(1,1)"},
                                                       {NinePoint::center, "(3,1)"},
                                                       {NinePoint::bottomRight, "(7,2)"}};
  for (const auto& [anchor, cell] : anchors) {
    NetScene scene("A>B>C>D");
    scene.addCluster("L", "C D");
    scene.addCluster("K", "A L").set(NodeAttr::collapseAnchor, anchor);
    scene.place("A", 1, 2);
    scene.layOut();
    scene.place("C", 5, 3);
    // Taken after C was moved by hand, so expanding has to bring back that very cell; a new layout
    // of the cluster would not do.
    const std::string cells = scene.cells();

    // L is nested in K and disappears with its members, which leaves cells to B and K alone.
    scene["K"].set(ChartNodeAttr::collapseCluster, scene.clusters);
    EXPECT_EQ(scene.cells(), std::string("B(3,3) K") + cell);
    EXPECT_EQ(scene.faults(), "");
    scene["K"].set(ChartNodeAttr::expandCluster, scene.clusters);
    EXPECT_EQ(scene.cells(), cells);
    EXPECT_EQ(scene.faults(), "");
  }
}

TEST(Collapsing, LeavesOtherClustersTogether) {
  for (const MainFlow flow : {MainFlow::leftToRight, MainFlow::topToBottom}) {
    NetScene scene("T1>T2>T3>T4>T5>T6>T7>T8 A>B>C>D>E A>F A>G A>H T2>C");
    scene.addCluster("P", "T1 T2 T3 T4 T5 T6 T7 T8");
    scene.addCluster("Q", "A B C D E F G H");
    scene.layouter.set(NodeLayouterAttr::flow, flow);
    scene.layOut();
    const auto lengthOfP = [&] {
      // P is a chain along the flow, so the larger of width and height is its length in both
      // directions.
      const engine::RectWd frame = engineFrame(scene, "P").getBoundingBox();
      return std::max(widthOf(frame), engine::heightOf(frame));
    };
    const int32_t before = lengthOfP();
    scene["Q"].set(ChartNodeAttr::collapseCluster, scene.clusters);
    scene.layOut();
    scene["Q"].set(ChartNodeAttr::expandCluster, scene.clusters);
    // Q needs room for its eight nodes again after a layout that did not have them. P, which is
    // tied to it by T2>C, may grow by less than a tenth.
    EXPECT_LT(lengthOfP(), before * 11 / 10);
    EXPECT_EQ(scene.faults(), "");
  }
}

TEST(Collapsing, NeedsNoRoomInTheFramesOfOthers) {
  NetScene scene("A>B>C>E>F B>D E>G");
  scene.addCluster("P", "A B C");
  scene.addCluster("K", "D E F");
  scene.layouter.set(NodeLayouterAttr::flow, MainFlow::topToBottom);
  scene.layOut();
  scene["K"].set(ChartNodeAttr::collapseCluster, scene.clusters);
  scene.layOut();
  const auto widthOfP = [&] { return widthOf(engineFrame(scene, "P").getBoundingBox()); };
  const int32_t before = widthOfP();
  // D, E and F have to find cells in a net that was laid out without them, and P must not be
  // widened to make room.
  scene["K"].set(ChartNodeAttr::expandCluster, scene.clusters);
  EXPECT_EQ(widthOfP(), before);
}

TEST(Collapsing, LinksTheClusterInThePlaceOfItsMembers) {
  NetScene scene("S>A>B>T S>B B>C>T");
  scene.addCluster("K", "A B");
  scene.addCluster("L", "C");
  scene.layOut();
  // Runs a collapse or an expansion, which take the same arguments, and returns the numbers of
  // predecessors and successors that the cluster's node has afterwards.
  const auto change = [&](auto function, const char* cluster) {
    const auto removed = scene.collect("");
    const auto created = scene.collect("");
    check(function(scene.client, scene.project, scene[cluster], scene.clusters, scene.chart,
                   removed, created));
    EXPECT_EQ(scene.faults(), "");
    return std::pair(scene[cluster].get(NodeAttr::predecessorCount),
                     scene[cluster].get(NodeAttr::successorCount));
  };
  // S>A and S>B become one link from S, and A>B vanishes inside K. B>T and B>C lead to different
  // nodes and give two successors.
  EXPECT_EQ(change(ycCollapseNodeInStructure, "K"), std::pair(1, 2));
  EXPECT_EQ(change(ycCollapseNodeInStructure, "L"), std::pair(1, 1));
  // K was collapsed first, so the link that reaches L comes from K and not from the hidden B.
  EXPECT_EQ(scene["L"].get(NodeAttr::predecessor[0]), scene["K"]);

  scene.layOut();
  EXPECT_EQ(scene.cells(), "K(3,1) L(5,1) S(1,1) T(7,1)");
  // Once expanded, K has no links left, and L, still collapsed, is linked to B itself.
  EXPECT_EQ(change(ycExpandNodeInStructure, "K"), std::pair(0, 0));
  EXPECT_EQ(scene["L"].get(NodeAttr::predecessor[0]), scene["B"]);
  EXPECT_EQ(change(ycExpandNodeInStructure, "L"), std::pair(0, 0));
  EXPECT_EQ(scene["S"].get(NodeAttr::successorCount), 2);
}

TEST(Collapsing, SharesItsLinksBetweenCharts) {
  NetScene scene("S>A>B>T");
  scene.addCluster("K", "A B");
  scene.layOut();
  const auto second = scene.project.create<ChartAttr>(ChartKind::net);
  // Puts the nodes into a second chart, in which K can be collapsed independently.
  check(ycPosNodesByLayouter(scene.client, scene.layouter, second, 0, 0, 0));
  const auto successorsAfter = [&](auto function, Handle chart) {
    check(function(scene.client, scene.project, scene["K"], scene.clusters, chart, 0, 0));
    EXPECT_EQ(scene.faults(), "");
    EXPECT_EQ(faultsOfNet(scene.client.engineObject<engine::YcChart>(second)), "");
    return scene["K"].get(NodeAttr::successorCount);
  };
  // Both charts share the link from K to T. The second collapse adds none, and the first expansion
  // must leave it to the chart in which K is still collapsed; it goes with the last expansion.
  EXPECT_EQ(successorsAfter(ycCollapseNodeInStructure, scene.chart), 1);
  EXPECT_EQ(successorsAfter(ycCollapseNodeInStructure, second), 1);
  EXPECT_EQ(successorsAfter(ycExpandNodeInStructure, scene.chart), 1);
  EXPECT_EQ(successorsAfter(ycExpandNodeInStructure, second), 0);
}

// The second chart node changes the order in which a file has a node and its ports.
TEST(Collapsing, KeepsItsLinksInAFileWithASubChart) {
  NetScene scene("A>B>C");
  scene.addCluster("K", "B");
  scene.layOut();
  Handle part = 0;
  check(ycGenerateSubChart(scene.client, scene.chart, scene.collect("A B"), 0, &part));
  check(ycCollapseNodeInStructure(scene.client, scene.project, scene["K"], scene.clusters,
                                  scene.chart, 0, 0));
  // The check is made on the chart that was loaded from the file, not on the one that was saved.
  EXPECT_EQ(faultsOfNet(scene.client.engineObject<engine::YcChart>(scene.saveAndLoad())), "");
}

TEST(Collapsing, LaysOutMembersThatNeverHadAPlace) {
  NetScene scene("A>B>C X");
  // K is collapsed before the first layout, so A and B have no former cells to return to, and
  // expanding has to find places for them.
  scene.addCluster("K", "A B").set(ChartNodeAttr::collapseCluster, scene.clusters);
  scene.layOut();
  EXPECT_EQ(scene.cellOf("A"), "");
  scene["K"].set(ChartNodeAttr::expandCluster, scene.clusters);
  EXPECT_NE(scene.cellOf("A"), "");
  EXPECT_NE(scene.cellOf("B"), "");
  EXPECT_EQ(scene.cellOf("K"), "");
  EXPECT_EQ(scene.faults(), "");
}

}  // namespace
}  // namespace support
