/*
 * Checks where boxes on a chart are drawn and what ties them there: clamping as plain geometry
 * first, then charts with one box that is free, fixed to a date or anchored to a node. BoxPlan
 * builds the chart from settings text, and the tests change it through the handler or the chart.
 * They then compare rectangles and corners and look for the box's colour in the picture. A plan
 * ends by requiring that no error was reported.
 */
#include "app/appearance/boxes/box_handler.h"

#include <gtest/gtest.h>

#include "app/appearance/box.h"
#include "app/appearance/formats/formats_highlights.h"
#include "app/base/configuration/ini_file.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/decoration.h"
#include "app/model/chart/raster/chart_areas.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

using Box = RyObjectContainer;
// Equals the RGB(255,0,255) that BoxPlan gives both fields, so that showsBox() can find the box by
// counting pixels.
constexpr uint32_t kBoxColor = 0xFF00FF;

TEST(BoxGeometry, ShiftsABoxIntoTheArea) {
  using enum AreaEdges;
  // The box is 2000 by 1000 and placed by its centre, so the centre must stay within 1000 to 9000
  // and 500 to 4500; 10000,5000 therefore moves to 9000,4500. At x 11000 the box only touches the
  // area with its left edge at 10000, which already counts as outside.
  const struct {
    Point given;
    Point shifted;
    AreaEdges edges;
    bool outside;
  } cases[] = {
      {{5000, 2000}, {5000, 2000}, none, false},
      {{10000, 5000}, {9000, 4500}, right | bottom, false},
      {{0, 500}, {1000, 500}, left | top, false},
      {{11000, 2000}, {9000, 2000}, beside, true},
      {{5000, -500}, {5000, 500}, aboveOrBelow, true},
  };
  for (const auto& c : cases) {
    const ClampedBox box =
        clampToReferenceArea({0, 0, 10000, 5000}, c.given, NinePoint::center, {2000, 1000});
    EXPECT_EQ(box.position, c.shifted);
    EXPECT_EQ(box.edges, c.edges);
    EXPECT_EQ(box.wasOutside(), c.outside);
  }
}

struct BoxPlan : support::ChartFixture {
  // The keys are appended to the end of the text, so they belong to BAR_OC_1 unless they open a
  // section of their own.
  explicit BoxPlan(const Text& keys = {})
      : ChartFixture(
            u"[Settings]\nErrorHandler=1\n[LayoutAttributes]\nBarNoOfInitialRows=10\n"
            u"[BOX_OC_FORMAT_1]\nFormatName=Note\nLayoutString=[[$00-$01]]\n"
            u"MinFieldWidth=2000,2000\nFieldColors=RGB(255,0,255),RGB(255,0,255)\n"
            u"FieldFillPatterns=YC_NO_PATTERN,YC_NO_PATTERN\n"
            u"[BAR_OC_1]\nName=Note\nFormatName=Gone\nVisible=YES\nLineColor=YC_BLACK\n" +
            keys) {
    load({{u"A", 1, 4}, {u"B", 10, 20}, {u"M", 30, 30}});
    chart().decoration().updateObjectContainerArea();
  }
  ~BoxPlan() { EXPECT_EQ(view.errors, std::vector<std::string>()); }

  Point cornerOfBox() const { return box.getBoxRectangle()->pointAt(NinePoint::topLeft); }
  Point cornerOf(TextView id) const {
    return *node(id).getCoord(chart().getGfChart(), BoxMeasure::topLeft);
  }
  bool showsBox() const { return picture().count(kBoxColor) > 0; }

  RyObjectContainerHandler& boxes = project().getObjectContainerHandler();
  Box& box = *boxes.at(0);
};

TEST(Boxes, AFreeOneStaysWithinTheDiagram) {
  // XOffset 0 would put the centre on the diagram's right edge with half the box beyond it. The
  // box is moved left until its right edge fits, while the y offset is kept.
  BoxPlan plan(u"Origin=YC_BOTTOM_RIGHT\nRefPoint=YC_CENTER_CENTER\nXOffset=0\nYOffset=-2000");
  const WorldArea diagram = *plan.chart().areas().getObjectContainerArea();
  const BoxArea box = *plan.box.getBoxRectangle();
  EXPECT_NEAR(box.right, diagram.bottomRight.x, 30);  // its whole edge is seen
  EXPECT_EQ(box.pointAt(NinePoint::center).y, diagram.bottomRight.y - 2000);
  EXPECT_TRUE(plan.showsBox());
  EXPECT_EQ(plan.boxes.gf2Ry(plan.box, plan.cornerOfBox()).y, -2000);

  plan.boxes.removeObjectContainersFromChart(Box::EngineObjects::kept);
  EXPECT_FALSE(plan.showsBox());
  plan.boxes.applyToChart(plan.chart());
  plan.project().getFormatsHighlights().boxFormats().applyToChart(plan.chart());
  EXPECT_TRUE(plan.showsBox());
  EXPECT_EQ(plan.box.getBoxRectangle(), box);
}

TEST(Boxes, TextsComeBackWholeAndFollowTheFormat) {
  // The format has only the fields 00 and 01, so the entry for 07 is not written and two entries
  // remain.
  BoxPlan plan(u"[BAR_OC_1Map]\n1=00,\"old\"\n2=07,\"surplus\"");
  const Text text = u"say \"hi\", then\\ngo";
  EXPECT_FALSE(plan.boxes.setFieldText(plan.box, -1, text));
  EXPECT_FALSE(plan.boxes.setFieldText(plan.box, 2, text));
  EXPECT_TRUE(plan.boxes.setFieldText(plan.box, 1, text));
  EXPECT_EQ(plan.box.getBox()->readEntry(1), u"say \"hi\", then\ngo");

  KlBAIniFile written = KlBAIniFile::scratch();
  plan.boxes.writeSettings(written);
  KlBAIniFile ini = KlBAIniFile::scratch(written.getContents());
  Box read;
  ASSERT_TRUE(read.readSettings(ini, u"BAR_OC_1"));
  EXPECT_EQ(read.texts().getText(u"00"), u"old");
  EXPECT_EQ(read.texts().getText(u"01"), text);
  EXPECT_EQ(read.texts().entries().size(), 2u);
  // BAR_OC_1 names the format Gone, which does not exist; the box uses Note instead and writes
  // that name.
  EXPECT_EQ(read.getString(Box::kFormatName), u"Note");
  EXPECT_EQ(read.getHighlight()->getString(RyHighlight::kLineColor), u"YC_BLACK");

  EXPECT_TRUE(plan.box.markFormatField(u"01"));
  EXPECT_FALSE(plan.box.markFormatField(u"01"));
}

TEST(Boxes, AFixedOneIsSeenOnlyWhileItsDateIs) {
  BoxPlan plan;
  const auto fixTo = [&](int day) {
    plan.box.setFixing(plan.project(), {plan.seconds(day), 1000});
    plan.boxes.modifyGfObjectContainer(plan.box, plan.chart(), Box::kFixingDate);
  };
  fixTo(200);
  EXPECT_FALSE(plan.showsBox());
  fixTo(-100);
  EXPECT_FALSE(plan.showsBox());
  fixTo(10);
  EXPECT_TRUE(plan.showsBox());
  EXPECT_NEAR(plan.cornerOfBox().x, plan.cornerOf(u"B").x, 1);
  EXPECT_FALSE(plan.boxes.handleAnchoring(plan.chart(), &plan.node(u"B"), plan.box));
}

TEST(Boxes, AnAnchoredOneFollowsItsNodeAndOutlivesIt) {
  BoxPlan plan(u"XOffset=7000\nYOffset=2500");
  const Point free = plan.cornerOfBox();
  ASSERT_TRUE(plan.boxes.handleAnchoring(plan.chart(), &plan.node(u"B"), plan.box));
  EXPECT_EQ(plan.box.detectPositioning(), Box::Positioning::anchored);
  // Anchoring does not move the box; only later moves of the node do. Below, B starts five days
  // later and the box takes over the change in x alone.
  EXPECT_EQ(plan.cornerOfBox(), free);

  const int before = plan.cornerOf(u"B").x;
  plan.updateNode(support::Task{u"B", 15, 20});
  const Point moved = plan.cornerOfBox();
  EXPECT_EQ(moved, (Point{free.x + plan.cornerOf(u"B").x - before, free.y}));

  plan.deleteNode(u"B");
  EXPECT_EQ(plan.box.getNodeID(), u"");
  EXPECT_EQ(plan.cornerOfBox(), moved);
  EXPECT_TRUE(plan.showsBox());
}

// The anchor is read with the settings, before BoxPlan loads B, so the box can be tied to the node
// only once that arrives.
TEST(Boxes, AStoredAnchorWaitsForItsNodeAndHidesWithIt) {
  BoxPlan plan(u"NodeID=B\nXOffset=100\nYOffset=900");
  const auto liesBesideNode = [&] {
    return plan.cornerOfBox() == Point{plan.cornerOf(u"B").x + 100, plan.cornerOf(u"B").y + 900};
  };
  EXPECT_TRUE(liesBesideNode());
  plan.chart().setDataFilter(u"Milestones");
  EXPECT_FALSE(plan.showsBox());
  plan.chart().setDataFilter({});
  EXPECT_TRUE(plan.showsBox());
  EXPECT_TRUE(liesBesideNode());

  plan.boxes.deleteElement(plan.box);
  EXPECT_FALSE(plan.showsBox());
  plan.deleteNode(u"B");
}

}  // namespace
}  // namespace app
