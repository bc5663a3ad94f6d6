/*
 * Lays link sections by hand, without a layouter, and checks how they chain, share paths,
 * highlight, hide and disappear. A link starts with a head section of its own at a port and runs
 * on through next objects to the port at its end; several heads can lead into one section. Chains
 * are therefore built from the end to the start: the next object has to exist before a section can
 * point to it. What a shared section shows is derived from the heads that run into it.
 */
#include "engine/links/link_section.h"

#include <gtest/gtest.h>

#include "engine/core/chart/chart_system.h"
#include "engine/core/project/project_link.h"
#include "engine/formats/format.h"
#include "engine/layout/route_bands.h"
#include "engine/links/annotated_section.h"
#include "engine/links/chart_link.h"
#include "engine/links/track_section.h"
#include "engine/links/tree_section.h"
#include "engine/raster/raster.h"
#include "foundation/error_code.h"
#include "support/grid_scene.h"
#include "support/link_scene.h"
#include "vocabulary/highlight.h"

namespace engine {
namespace {

using support::Path;
constexpr uint32_t kRed = 0xFF0000, kBlue = 0x0000FF, kBlack = 0;

// Three nodes, and links between them that are laid by hand:
//
//   a ──┐
//   b ──┤ trunk
//       └── c     last
struct SectionTest : testing::Test, support::GridScene {
  KlSystem* const system = &client.system();
  YcRaster& raster = chart.getRaster();
  // The arguments are row and column. Cells are 1000 wide and high, so the center of row 2 is at
  // 2500, and a node reaches from 300 to 700 within its cell.
  YcStructNode& a = addNode(0, 0);
  YcStructNode& b = addNode(1, 0);
  YcStructNode& c = addNode(2, 2);
  // Serves as the project link of all heads made by layHead(), so identify() gives this one for
  // any of them.
  const Ref<YcProjectLink> projectLink = make<YcProjectLink>(system);
  std::vector<Ref<YcUnqLinkSect>> heads;

  ~SectionTest() override {
    // Runs while the members and the scene still exist, so the chains can leave the bands in
    // order. Tests may have removed a head already; it must bear a second call.
    for (const Ref<YcUnqLinkSect>& head : heads) head->removeSections();
  }

  YcPort* portOf(YcStructNode& node, Side side) { return node.getPort({PortCode(side)}); }

  // Puts a section into a band. The band it comes from tells where the link enters, and straight
  // says that it runs on into the next section without a turn.
  template <class Section = YcLinkSection>
  Section& lay(YcBand* band, YcBand* from, YcLinkableObj* next, bool straight = false) {
    const auto section = make<Section>(system, from);
    section->setNextObj(next, straight);
    raster.insertGraphObject(*section, band);
    return *section;
  }
  YcLinkSection& layLast() { return lay(rows[2], columns[1], portOf(c, Side::left)); }

  // Both ends are set before the head goes into the raster, and the chains are joined last, when
  // the head is in place. The annotation band is needed only for a head that has an annotation.
  template <class Head = YcUnqLinkSect>
  Head& layHead(YcStructNode& from, YcLinkableObj& next, YcBand* annotationBand = nullptr) {
    const auto head = make<Head>(system, from.getColumn(), projectLink.get());
    head->setFirstObj(portOf(from, Side::right));
    head->setNextObj(&next);
    head->insertIntoRaster(from.getRow(), annotationBand);
    head->joinChains();
    heads.push_back(head);
    return *head;
  }

  YcHilite* lineOf(int color) {
    return &client.engineObject<YcHilite>(
        handle.create<HighlightAttr>().set(HighlightAttr::lineColor, color));
  }
  // Takes chart coordinates and divides them by the size of a pixel, as a picture counts in
  // pixels.
  uint32_t colorAt(const support::Picture& picture, int32_t x, int32_t y) {
    return picture.rgbAt(x / pixel, y / pixel);
  }
};

struct SharedSectionTest : SectionTest {
  // The order of these members matters: each is the next object of one declared after it.
  YcLinkSection& last = layLast();
  YcLinkSection& lower = lay(columns[1], rows[1], &last);
  YcLinkSection& upper = lay(columns[1], rows[0], &lower, true);
  YcUnqLinkSect& fromA = layHead(a, upper);
  YcUnqLinkSect& fromB = layHead(b, lower);
  // A corner cuts off 150 on both sides: the turn at (1500, 1500) becomes the points (1350, 1500)
  // and (1500, 1650).
  const Path pathFromB{{700, 1500},  {1350, 1500}, {1500, 1650},
                       {1500, 2350}, {1650, 2500}, {2300, 2500}};
};

TEST_F(SharedSectionTest, KnowsWhoComesFromWhere) {
  EXPECT_EQ(lower.getDirection(), Direction::down);
  // Left and right are meant in the direction of travel. Going down, the link from b comes from
  // the right hand; the last section goes right, so the trunk from above is on its left.
  EXPECT_EQ(lower.getMidPrecObj(), &upper);
  EXPECT_EQ(lower.getRightPrecObj(), &fromB);
  EXPECT_EQ(lower.getLeftPrecObj(), nullptr);
  EXPECT_EQ(last.getLeftPrecObj(), &lower);
  EXPECT_EQ(last.collectUniqueSections(), (std::vector{&fromB, &fromA}));
  EXPECT_EQ(last.findInChain(), &fromA);
  EXPECT_EQ(fromB.getPoints(), pathFromB);

  // Only the link from a runs through the upper section, so it can be identified there.
  EXPECT_EQ(upper.identify({1490, 900, 1510, 910}), projectLink.get());
  EXPECT_EQ(lower.identify({1490, 1900, 1510, 1910}), nullptr) << "it is not one link's";
}

TEST_F(SharedSectionTest, StaysShownWhileOneOfItsLinksIs) {
  fromA.addHilite(lineOf(Color::red));
  fromB.addHilite(lineOf(Color::blue));
  // This point is on the trunk, which both links use. Blue shows while its link is visible; hiding
  // that link must bring out the red of the other, not hide the trunk.
  EXPECT_EQ(colorAt(paint(), 1500, 2000), kBlue);

  fromB.setVisibility(Visibility::hidden);
  EXPECT_EQ(colorAt(paint(), 1500, 2000), kRed);
  EXPECT_EQ(paint().count(kBlue), 0);
  fromA.setVisibility(Visibility::hidden);
  EXPECT_TRUE(last.isHidden());
  fromB.setVisibility(Visibility::shown);
  EXPECT_EQ(colorAt(paint(), 1500, 2000), kBlue);
  EXPECT_EQ(paint().count(kRed), 0);

  fromB.setSuppressed(true);
  // One suppressed link is not enough; the shared sections follow only when both are.
  EXPECT_FALSE(lower.isSuppressed());
  fromA.setSuppressed(true);
  EXPECT_TRUE(last.isSuppressed());
}

TEST_F(SharedSectionTest, KeepsAHighlightThatBothLinksHave) {
  YcHilite* const red = lineOf(Color::red);
  fromA.addHilite(red);
  fromB.removeHilite(red);
  EXPECT_EQ(last.getHilite(), red) << "that link did not have it";
  fromB.addHilite(red);
  // The same highlight counts once per link, so taking away one link leaves it in place for the
  // other.
  EXPECT_EQ(last.getHiliteCount(), 2);
  fromA.removeSections();
  EXPECT_EQ(last.getHilite(), red);
  fromB.removeHilite(red);
  EXPECT_EQ(last.getHilite(), nullptr);
}

TEST_F(SharedSectionTest, StaysForTheLinkThatTurnsIntoIt) {
  // A section that links still run through refuses to be removed.
  EXPECT_FALSE(lower.remove());
  // The link from b turns into the trunk at this place. Its path must not change when the straight
  // link goes, while the port at a, used by no one else, disappears.
  fromA.removeSections();
  EXPECT_EQ(fromB.getPoints(), pathFromB);
  EXPECT_TRUE(a.getPorts().empty());
  fromB.removeSections();
  EXPECT_TRUE(columns[1]->isEmpty());
  EXPECT_FALSE(columns[1]->hasUsers());
  EXPECT_TRUE(c.getPorts().empty());
}

TEST_F(SharedSectionTest, GivesWayToTheSectionThatComesStraightOn) {
  // With b gone nothing turns in any more, so the upper section takes over the way of the lower
  // one and leads directly to the last.
  fromB.removeSections();
  EXPECT_EQ(upper.getNextObj(), &last);
  EXPECT_EQ(fromA.getPoints(),
            (Path{{700, 500}, {1350, 500}, {1500, 650}, {1500, 2350}, {1650, 2500}, {2300, 2500}}));
}

TEST_F(SharedSectionTest, MarksTheMergeWhenTheClientAsksForThat) {
  const int plain = paint().count(kBlack);
  chart.getChartSystem().defaults.marksJoins = true;
  // Only the pixels added by the mark are counted, with a tolerance for how it is drawn.
  EXPECT_NEAR(paint().count(kBlack) - plain, 35, 15) << "one octagon of seven pixels";
}

TEST_F(SectionTest, CornersFollowTheChartsSettings) {
  YcUnqLinkSect& head = layHead(b, lay(columns[1], rows[1], &layLast()));
  chart.settings.links.corners = LinkCorners::rightAngled;
  EXPECT_EQ(head.getPoints()[1], (PointWd{1500, 1500}));
  chart.settings.links.corners = LinkCorners::bevelled;
  // A radius of 800 does not fit: the limit is half of a band of 1000, so the corner ends at 1500
  // + 500 = 2000.
  chart.settings.links.cornerRadius = 800;
  EXPECT_EQ(head.getPoints()[2], (PointWd{1500, 2000})) << "half of the from band at most";
  chart.settings.links.atBandEdges = true;
  EXPECT_EQ(head.getPoints()[4], (PointWd{2000, 2500}));
}

TEST_F(SectionTest, AChainCanStartAtAPortWithASectionOfItsOwn) {
  YcPort& port = *portOf(c, Side::left);
  YcUnqLinkSect& head = layHead(addNode(2, 0), port);
  head.addHilite(lineOf(Color::red));
  // The port lies in a row, so another row runs beside it and starts nothing. A column crosses its
  // row and can hold the section.
  port.startLinkSection(*rows[1]);
  EXPECT_EQ(port.getConnectedObj(), nullptr) << "that band does not cross the port's";

  port.startLinkSection(*columns[1]);
  YcLinkSection* const own = port.getConnectedObj();
  ASSERT_TRUE(own);
  // The new section slips in between head and port and takes over the highlight. Another link can
  // then join from above, and the port reports it as its upper neighbour.
  EXPECT_EQ(head.getNextObj(), own);
  EXPECT_EQ(own->getHilite(), head.getHilite());
  EXPECT_FALSE(port.hasNeighbours());
  YcLinkSection& fromAbove = lay(columns[1], rows[1], own);
  layHead(b, fromAbove);
  EXPECT_EQ(port.getNeighbour(Direction::up), &fromAbove);
  EXPECT_EQ(port.getNeighbour(Direction::down), nullptr);
}

TEST_F(SectionTest, APortJoinsBeyondItsSymbolAndNeedsItsNodeInBands) {
  YcPort& port = *portOf(c, Side::left);
  port.addLink(LinkEnd::end, support::LinkScene::arrow, /*onBands=*/true);
  // The port is at 2300. Links join at 2300 - 240 - 150 = 1910, which keeps the joint clear of the
  // symbol.
  EXPECT_EQ(port.getJoinCoord(nullptr)->other, (PointWd{2300 - 240 - 150, 2500}));
  EXPECT_EQ(c.getPort({PortCode(Side::left, 50)})->getBand()->getParentBand(), rows[2]);

  // Without its node in the row the port has no position: findPoint() answers with nothing,
  // whereas getRefPoint() fails with an error.
  raster.removeGraphObject(*c.getCompoundObject(), rows[2]);
  EXPECT_EQ(port.findPoint(), std::nullopt);
  EXPECT_EQ(errorOf([&] { port.getRefPoint(); }), Result::notInBand);
}

TEST_F(SectionTest, AnAnnotationCellBelongsToItsLink) {
  auto& head = layHead<YcAnnLinkSect>(a, *portOf(addNode(0, 4), Side::left), columns[2]);
  head.getAnnotationObject()->setFormat(&format(FormatKind::node, 600, 800));
  const RectWd cell = *head.getAnnotationBox();
  const int32_t center = columns[2]->getCenter();
  // The format is 600 wide and is centered in the column, so it reaches 300 to either side.
  EXPECT_EQ(along(cell, Axis::x), (Span{center - 300, center + 300}));
  const RectWd inCell{center - 10, cell.y1 + 10, center + 10, cell.y1 + 20};
  EXPECT_TRUE(head.touchesRect(inCell, Reach::touches));
  // The rectangle is only 400 high and cannot contain a cell of 800, even though the line itself
  // runs through it.
  EXPECT_FALSE(head.touchesRect({0, 300, 5000, 700}, Reach::contains));

  head.setVisibility(Visibility::hidden);
  EXPECT_TRUE(head.getAnnotationObject()->isHidden());
  head.removeSections();
  // The annotation has to leave the column together with the head, which leaves only c there.
  EXPECT_EQ(columns[2]->getObjectCount(), 1) << "the node that lies there";
}

TEST_F(SectionTest, AStraightTrackCrossesItsBandAndIsHitNearItsLine) {
  auto& track = lay<YcStraightTrackSection>(columns[1], rows[0], &layLast());
  layHead(a, track);
  const Line line = track.getEndPoints();
  EXPECT_EQ(line.start, (PointWd{columns[1]->from(), 500}));
  const PointWd middle{(line.start.x + line.end.x) / 2, (line.start.y + line.end.y) / 2};
  // Tries a square whose left edge is dx - size / 2 from the middle of the line. At 130 a size of
  // 10 begins 125 away and misses; a size of 200 begins 30 away and hits.
  const auto hits = [&](int32_t dx, int32_t size) {
    return track.touchesRect(moved({0, 0, size, size}, {middle.x + dx - size / 2, middle.y}),
                             Reach::touches);
  };
  EXPECT_TRUE(hits(60, 10));
  EXPECT_FALSE(hits(130, 10));
  EXPECT_TRUE(hits(130, 200));
}

TEST_F(SectionTest, ATreeHasButtonsWhereBranchesLeaveTheTrunk) {
  // Gives the same state for any node, so the test can switch all buttons at once.
  struct Buttons final : ExpandButtons {
    State stateOf(const YcStructNode&) const override { return state; }
    YcHilite* getHilite() const override { return nullptr; }
    KlFreeObject* getSymbol(State) const override { return nullptr; }
    State state = State::collapsed;
  } buttons;
  chart.buttons = &buttons;
  // The trunk runs up to the parent, and the child lies to its right.
  auto& trunk = lay<YcWBSLinkSection>(columns[1], rows[2], portOf(addNode(0, 1), Side::bottom));
  // Starts at the trunk and not at a port, so layHead() does not fit; it is added to the heads to
  // be removed with them.
  const auto branch = heads.emplace_back(make<YcUnqLinkSect>(system, columns[1]));
  branch->setFirstObj(&trunk);
  branch->setNextObj(portOf(c, Side::left));
  branch->insertIntoRaster(rows[2]);

  // The branch leaves at (1500, 2500), and the button there stands for the child it leads to.
  // Elsewhere on the trunk there is none.
  EXPECT_EQ(trunk.identifyExpandButton({1490, 2490, 1510, 2510}, false), &c);
  EXPECT_EQ(trunk.identifyExpandButton({1490, 2000, 1510, 2020}, false), nullptr);
  const int withPlus = paint().count(kBlack);
  buttons.state = ExpandButtons::State::expanded;
  // The plus of a collapsed node becomes a minus when it is expanded, so only the pixels of the
  // upright are lost.
  EXPECT_NEAR(withPlus - paint().count(kBlack), 150 / pixel, 2) << "the upright of the plus";
  buttons.state = ExpandButtons::State::leaf;
  EXPECT_EQ(trunk.identifyExpandButton({1490, 2490, 1510, 2510}, false), nullptr);
  // The buttons are local and end with this function, before the fixture does, so the chart must
  // not keep the pointer.
  chart.buttons = nullptr;
}

TEST_F(SectionTest, LayoutersLearnHowTheEndsOfALinkLie) {
  Local<YcChartLink> link(chart);
  // The ends name only node and side at first; neither port exists yet, which the flags report.
  YcLinkInfo info{link, {&a, PortCode(Side::right)}, {&c, PortCode(Side::left)}, Axis::column};
  using enum LinkEndFlags;
  EXPECT_EQ(getLinkEndFlags(info), noStartPort | noEndPort | nextColumn);
  info.start.port = portOf(a, Side::right);
  info.end.port = portOf(c, Side::left);
  const RouteBands bands = getRouteBands(info, false, {});
  // Only one column lies between the two nodes, so it is both the first and the last band of the
  // route.
  EXPECT_EQ(bands.first, columns[1]);
  EXPECT_EQ(bands.last, columns[1]);

  // Now both ends are in column 0 with their ports on opposite sides. The missing end port is
  // reported again because b has no port there, although the info still holds that of c.
  info.end.node = &b;
  EXPECT_EQ(getLinkEndFlags(info), noEndPort | sameColumn | notFacing | nextColumn);
}

}  // namespace
}  // namespace engine
