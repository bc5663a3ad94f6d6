/*
 * Checks the geometry and drawing of the frames around a format's fields. A shape first derives
 * its total size from the size of the fields, then finds the area left for them within a given
 * total; ports, shadows and piled copies follow from the same outline. The drawing tests send a
 * format with one symbol field through a recording painter and examine the figures in the order in
 * which they were drawn. The last test covers the outline arithmetic that finds what shows of a
 * figure behind another.
 */
#include "engine/formats/shapes/shape.h"

#include "canvas/figures/polygon.h"
#include "engine/formats/fields/symbol_field.h"
#include "engine/formats/format_fixture.h"

namespace engine {
namespace {

using enum FrameShape;

Ref<YcShape> shapeOf(FrameShape type, const FrameStyle& style) {
  const Ref<YcShape> shape = createFrameShape(type);
  shape->style = style;
  return shape;
}

class Shape : public FormatFixture {
 protected:
  // The @ sigil makes the field a symbol field, which the static_cast relies on. The margins of
  // 2000 leave room on the left and above, so the field of 1000 by 500 starts away from the
  // origin.
  Ref<YcFormat> framed(FrameShape type, const FrameStyle& style) {
    const auto format = formatOf(u"@a");
    auto& field = static_cast<YcSymbolField&>(*format->getField(u"a"));
    field.graphicsWidth = 1000;
    field.graphicsHeight = 500;
    format->setShapeType(type);
    format->setFrameStyle(style);
    format->setMargins({.left = 2000, .top = 2000});
    return format;
  }

  // The colour of the last figure that was filled there.
  int32_t colorAt(PointWd point) const {
    int32_t color = Color::none;
    // The figures are walked in drawing order, so a later one hides an earlier one. Fills are
    // judged by their bounding box and polygons by their exact outline; lines, frames and text are
    // passed over. The result is Color::none where nothing was filled.
    for (const Drawn& figure : painter.drawn) {
      Outline outline;
      for (const PointDv corner : figure.points) outline.push_back({corner.x, corner.y});
      const bool covers = figure.kind == Drawn::Kind::fill ? contains(boundsOf(outline), point)
                                                           : figure.kind == Drawn::Kind::polygon &&
                                                                 isPointInPolygon(outline, point);
      if (covers) color = figure.fill.color1;
    }
    return color;
  }
};

TEST_F(Shape, FindsItsSizeAroundTheFieldsAndTheirPlaceInIt) {
  // Worked rows: a rectangle adds its line of 20 on both sides, 1000 + 40. The circle takes the
  // diagonal of the fields, 1118 + 20 = 1138, and centres them at (1138 - 1000) / 2 = 69. The
  // rhombus is as wide and as high as both sides together, 1000 + 500 + 40 = 1540. Two copies
  // shift a rectangle by 120 each, so its front one starts 240 lower.
  const struct {
    FrameShape type;
    SizeWd total;
    SizeWd inner;
    PointWd offset;
    FrameStyle style = {.lineThickness = 20};
  } cases[] = {
      {rectangle, {1040, 540}, {1000, 500}, {20, 20}},
      {rounded, {1294, 540}, {1014, 500}, {140, 20}},
      {hexagon, {1296, 540}, {1016, 500}, {140, 20}},
      {parallelogram, {1550, 540}, {1010, 500}, {270, 20}},
      {pointedLeft, {2040, 1040}, {1010, 510}, {1010, 265}},
      {circle, {1138, 1138}, {1000, 500}, {69, 319}},
      {ellipse, {1432, 726}, {1000, 500}, {216, 113}},
      {triangleUp, {1646, 1426}, {1000, 500}, {323, 906}},
      {arrowRight, {1382, 540}, {999, 500}, {198, 20}},
      {file, {2110, 540}, {1000, 500}, {360, 20}},
      {listing, {1040, 1040}, {1000, 500}, {20, 20}},
      {rhombus, {1540, 1540}, {1000, 500}, {270, 520}},
      {none, {1000, 500}, {1000, 500}, {0, 0}, {.lineThickness = 20, .shadow = 1}},
      {rectangle, {1120, 620}, {1000, 500}, {0, 0}, {.shadow = 1}},
      {rectangle, {1240, 740}, {1000, 500}, {0, 240}, {.shadow = 1, .pileDepth = 2}},
      {rectangle, {1208, 708}, {1008, 508}, {100, 100}, {.lineThickness = 4, .doubleFrame = 1}},
      {ellipse, {1532, 766}, {1000, 500}, {206, 163}, {.pileDepth = 1}},
      {arrowLeft, {1702, 780}, {1000, 500}, {397, 140}, {.lineThickness = 20, .doubleFrame = 1}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(int(c.type));
    const Ref<YcShape> shape = shapeOf(c.type, c.style);
    EXPECT_EQ(shape->calcMinimalExt({1000, 500}), c.total);
    // The minimal total goes back in, so both directions are checked against each other. The inner
    // area may differ slightly from the 1000 by 500 asked for, as with 1016 for the hexagon and
    // 999 for the right arrow.
    const InnerArea area = shape->adjustExtension(c.total);
    EXPECT_EQ(area.size, c.inner);
    EXPECT_EQ(area.offset, c.offset);
  }
  EXPECT_EQ(errorOf([] { createFrameShape(FrameShape{5}); }), Result::unknownShape);
}

TEST_F(Shape, PortsLieOnItsOutline) {
  // The offset is a percentage from the middle of the side, -100 to 100. It fixes one coordinate
  // and the outline gives the other. On the left of triangleUp, 50 means y = 400 + 200 = 600,
  // where the edge from (500, 0) to (0, 800) has reached x = 125.
  const struct {
    FrameShape type;
    Side side;
    int offset;
    PointWd point;
    SizeWd total = {1000, 800};
  } cases[] = {
      {rectangle, Side::right, 50, {1000, 600}},
      {rounded, Side::top, 100, {1000, 200}},
      {hexagon, Side::left, -100, {200, 0}},
      {hexagon, Side::top, 100, {1000, 400}},
      {parallelogram, Side::right, 0, {801, 400}},
      {parallelogram, Side::top, -100, {0, 800}},
      {rhombus, Side::bottom, -100, {0, 400}},
      {listing, Side::bottom, 0, {500, 550}},
      {pointedLeft, Side::top, 0, {500, 200}},
      {triangleUp, Side::left, 50, {125, 600}},
      {triangleDown, Side::top, 50, {750, 0}},
      {triangleDown, Side::right, 50, {625, 600}},
      {triangleDown, Side::bottom, 50, {750, 400}},
      {triangleDown, Side::left, 50, {375, 600}},
      {arrowRight, Side::right, 50, {1293, 405}, {1382, 540}},
      {arrowRight, Side::left, 0, {178, 270}, {1382, 540}},
      {arrowRight, Side::top, 100, {1382, 270}, {1382, 540}},
  };
  for (const auto& c : cases) {
    const Ref<YcShape> shape = shapeOf(c.type, {});
    shape->adjustExtension(c.total);
    EXPECT_EQ(shape->getPortPosition(c.total, PortCode(c.side, c.offset)), c.point) << int(c.type);
  }
  // Two copies take 240 of each dimension, so the front one is 1000 by 800 and starts at y = 240.
  // The middle of its right side is therefore at 240 + 400 = 640.
  const Ref<YcShape> piled = shapeOf(rectangle, {.pileDepth = 2});
  EXPECT_EQ(piled->getPortPosition({1240, 1040}, PortCode(Side::right)), (PointWd{1000, 640}));
  EXPECT_EQ(piled->getPortPosition({1240, 1040}, PortCode()), (PointWd{1240, 1040}));
}

TEST_F(Shape, ShadowAndPileShowBesideItAndNeverOnItsFields) {
  for (const FrameShape type :
       {rectangle, rounded, oval, hexagon, parallelogram, pointedLeft, circle, ellipse, triangleUp,
        arrowLeft, arrowRight, file, listing, rhombus}) {
    for (const int16_t copies : {0, 2}) {
      SCOPED_TRACE(testing::Message() << int(type) << " with copies " << copies);
      const auto format = framed(
          type, {.lineThickness = 20, .shadow = 1, .pileDepth = copies, .shadowColor = Color::red});
      draw(*format);
      // Drawn in by 30 on each side, so that the corners tested lie within the fields and not on
      // their edge.
      const RectWd fields = widened(format->getField(u"a")->getRect(), -30);
      for (const PointWd corner : cornersOf(fields)) EXPECT_EQ(colorAt(corner), Color::white);

      const RectWd total = format->getFramePartition()->getRect();
      bool seen = false;
      // Copies go up and to the right, so their strip is sought 80 below the top. A shadow alone
      // falls downwards and is sought 80 above the bottom.
      for (int32_t x = total.x1; x < total.x2; x += 10) {
        seen |= colorAt({x, copies ? total.y1 + 80 : total.y2 - 80}) == Color::red;
      }
      EXPECT_TRUE(seen);
    }
  }
}

TEST_F(Shape, TheShadowOfAHexagonReachesAsFarAsTheOuterEdgeOfItsLine) {
  const auto format = framed(hexagon, {.lineThickness = 20, .shadow = 1});
  draw(*format);
  const std::vector<Drawn> filled = painter.only(Drawn::Kind::polygon);
  ASSERT_EQ(filled.size(), 2u);
  // The shadow lies 120 further right, and the line adds 11: its outer half of 10, measured
  // horizontally across an edge that runs one across for two down, is 10 * sqrt(5) / 2.
  EXPECT_EQ(filled[1].bounds().x2, filled[0].bounds().x2 + 131);
}

TEST_F(Shape, OneThatIsTooSmallToSeeHasNoShadowAndOneFrame) {
  const auto format = framed(rectangle, {.doubleFrame = 1, .shadow = 1});
  draw(*format);
  EXPECT_EQ(painter.summary(), "fill polygon frame frame");
  painter.getCanvas().setZoom(0.002);
  draw(*format);
  EXPECT_EQ(painter.summary(), "fill frame");
}

TEST_F(Shape, StrikesThroughItsFieldsAndHangsItsLabelAtTheLowerLeft) {
  hilite->values.strikePattern = StrikePattern::andSymbol;
  draw(*framed(rectangle, {.labelled = 1, .title = u"four"}));
  ASSERT_EQ(painter.summary(), "fill line fill frame text frame line line");
  // Figure 3 is the frame of the label, and figures 6 and 7 are the strike lines. They are picked
  // by position, so the summary is asserted first; another figure drawn before them would shift
  // the indices.
  EXPECT_EQ(painter.drawn[3].bounds(), (RectDv{990, 2545, 1750, 2955}));
  EXPECT_EQ(painter.drawn[6].points, (std::vector<PointDv>{{2000, 2500}, {2500, 2000}}));
  EXPECT_EQ(painter.drawn[7].points, (std::vector<PointDv>{{2500, 2000}, {3000, 2500}}));
}

TEST_F(Shape, TellsWhichCopyOfAPileLiesAtAPoint) {
  // With shifts of 120 to the right and upwards, copy 1 covers 120 to 1120 across and 880 to 1380
  // down. The point (500, 950) lies in copies 1 and 2, and the one nearer the front wins; (1200,
  // 1200) is beyond copy 1 and left to copy 2.
  const Ref<YcShape> pile = shapeOf(rectangle, {.pileDepth = 2});
  const RectWd front{0, 1000, 1000, 1500};
  EXPECT_EQ(pile->identifyPile({500, 1200}, front), 0);
  EXPECT_EQ(pile->identifyPile({500, 950}, front), 1);
  EXPECT_EQ(pile->identifyPile({1200, 1200}, front), 2);
  EXPECT_EQ(errorOf([&] { shapeOf(circle, {})->identifyPile({}, front); }), Result::notImplemented);
}

TEST(Outline, WhatShowsOfAFigureBehindAnother) {
  const Outline front = cornersOf({0, 0, 100, 100});
  // Reduces each part to its bounds and sorts them from left to right, so the expectations don't
  // depend on the order in which the parts are found.
  const auto boundsBehind = [&](const RectWd& back) {
    std::vector<RectWd> all;
    for (const Outline& part : visiblePartsOf(cornersOf(back), front))
      all.push_back(boundsOf(part));
    std::ranges::sort(all, {}, &RectWd::x1);
    return all;
  };
  EXPECT_EQ(
      visiblePartsOf(shifted(front, {10, 10}), front),
      (std::vector<Outline>{{{100, 10}, {110, 10}, {110, 110}, {10, 110}, {10, 100}, {100, 100}}}));
  EXPECT_EQ(boundsBehind({-20, 40, 130, 60}),
            (std::vector<RectWd>{{-20, 40, 0, 60}, {100, 40, 130, 60}}));
  EXPECT_EQ(boundsBehind({200, 0, 300, 100}), (std::vector<RectWd>{{200, 0, 300, 100}}));
  EXPECT_TRUE(boundsBehind({10, 10, 90, 90}).empty());
}

}  // namespace
}  // namespace engine
