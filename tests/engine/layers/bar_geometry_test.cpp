/*
 * Checks where bars and their layers lie in a chart and what a point or a search rectangle hits on
 * them. Each test gets a fresh chart from the fixture, places bars mostly in row 2, sets
 * attributes on the chart's objects and then reads the engine's own objects behind them. Except on
 * the folded axis, the expected numbers rest on two sizes: a day is 220 wide, and a bar of the
 * default layer is 220 high. Several tests keep a reference to a bar across such changes and
 * expect its next answer to reflect them.
 */
#include <gtest/gtest.h>

#include "engine/core/project/project_node.h"
#include "engine/layers/layer_dragging.h"
#include "engine/links/port.h"
#include "engine/raster/bands/band.h"
#include "support/bars.h"

namespace engine {
namespace {

using namespace support;

// Of the bars in row 2.
constexpr int32_t kTop = Gantt::top + 880, kBottom = kTop + 220;

struct BarGeometry : testing::Test {
  const Gantt gantt;

  // Each call puts one more bar into row 2. A given layer replaces the default one instead of
  // joining it, so that the box comes from that layer alone; 0 keeps the default layer.
  YcCompoundObj& add(double from, double to, Handle layer = 0) {
    const auto node = gantt.addBar(2, from, to, u"Name");
    if (layer) node.set(ChartNodeAttr::removeAllLayers).set(ChartNodeAttr::addLayer, layer);
    return barOf(gantt, node);
  }
  YcLayerDef& definitionOf(Handle layer) { return gantt.client.engineObject<YcLayerDef>(layer); }
  static RectWd pixelAt(int32_t x, int32_t y) { return {x, y, x + 22, y + 22}; }
};

// The time band runs from day 0 to day 28. Some shapes stick out beyond their dates by a part of
// the height: summaryBar3 by a quarter, 55, and summaryBar4 by half, 110. An end cut off by the
// band gets no such addition, so "cut once" begins exactly at day 0 but ends 110 behind day 5.
TEST_F(BarGeometry, BarsLieAtTheirDatesAndEndWithTheTimeBand) {
  const struct {
    const char* what;
    LayerShape shape;
    double from, to;
    RectWd box;
  } cases[] = {
      {"inside", LayerShape::rectangle, 2, 5, {worldX(2), kTop, worldX(5), kBottom}},
      {"cut twice", LayerShape::summaryBar2, -9, 99, {worldX(0), kTop, worldX(28), kBottom}},
      {"before", LayerShape::rectangle, -9, -1, {}},
      {"after", LayerShape::rectangle, 29, 40, {}},
      {"feet inside", LayerShape::summaryBar1, 2, 5, {worldX(2), kTop, worldX(5), kBottom}},
      {"narrow", LayerShape::summaryBar3, 2, 5, {worldX(2) - 55, kTop, worldX(5) + 55, kBottom}},
      {"cut once", LayerShape::summaryBar4, -2, 5, {worldX(0), kTop, worldX(5) + 110, kBottom}},
  };
  for (const auto& c : cases) {
    gantt.layer.set(LayerAttr::shape, c.shape);
    EXPECT_EQ(add(c.from, c.to).getBoundingBox(), c.box) << c.what;
  }
}

TEST_F(BarGeometry, SymbolsShowWhileTheyReachIntoTheTimeBand) {
  const auto symbol = newLayer(gantt, LayerKind::symbol, 0).set(LayerAttr::symbol, 7);
  // Only the start date counts: the symbol is 220 wide and centred on day 2, so it reaches from
  // 1.5 to 2.5 whatever the end date is.
  EXPECT_EQ(add(2, 9, symbol).getBoundingBox(), (RectWd{worldX(1.5), kTop, worldX(2.5), kBottom}));
  EXPECT_EQ(add(-0.25, 0, symbol).getBoundingBox().x2, worldX(0.25));
  EXPECT_EQ(add(28.25, 0, symbol).getBoundingBox().x1, worldX(27.75));
  // At -0.5 and 28.5 the symbol only touches the band, with its right side at day 0 or its left
  // side at day 28, and that is not enough to show it.
  for (const double day : {-0.5, 28.5, -13000.0}) {
    EXPECT_EQ(add(day, 0, symbol).getBoundingBox(), RectWd{}) << day;
  }
  symbol.set(LayerAttr::horizontalOffsetPercent, 50);
  EXPECT_EQ(add(2, 9, symbol).getBoundingBox().x1, worldX(2));
}

TEST_F(BarGeometry, BoxesFollowTheTimeBandAndTheRowUnasked) {
  const YcCompoundObj& bar = add(2, 5);
  ASSERT_EQ(bar.getBoundingBox(), (RectWd{worldX(2), kTop, worldX(5), kBottom}));
  const auto bands = gantt.cell(Gantt::timeColumn, Gantt::scaleRow).as<BandAttr>();
  // When the band starts a day later, day 2 moves to where day 1 was.
  bands.set(BandAttr::startTime, Gantt::textOf(1));
  EXPECT_EQ(bar.getBoundingBox().x1, worldX(1));
  bands.set(BandAttr::rowHeight, Gantt::rowHeight + 100);
  EXPECT_EQ(bar.getBoundingBox().y1, kTop + 100);
}

TEST_F(BarGeometry, RowsGrowAndShrinkWithLayersAndPorts) {
  const auto node = gantt.addBar(2, 2, 5);
  // With a height of 0 the contents decide, so that each layer and port shows up in the extent.
  const auto row = gantt.cell(Gantt::timeColumn, 2).as<BandAttr>().set(BandAttr::rowHeight, 0);
  const auto height = [&] { return barOf(gantt, node).getRow()->extent(); };
  EXPECT_EQ(height(), 220);

  const auto low = newLayer(gantt, LayerKind::rectangle, 0).set(LayerAttr::verticalOffset, 200);
  node.set(ChartNodeAttr::addLayer, low);
  // The row grows evenly around its middle, so the lower reach counts twice: the layer ends 200 +
  // 110 = 310 below the middle, which makes 620. With a height of 400 it ends at 200 + 200, which
  // makes 800.
  EXPECT_EQ(height(), 620);
  low.set(LayerAttr::height, 400);
  EXPECT_EQ(height(), 800);
  low.set(LayerAttr::startDateField, 9).set(LayerAttr::height, 500);
  EXPECT_EQ(height(), 220) << "a layer without dates takes no room";

  YcBarNode& barNode = barNodeOf(gantt, node);
  const PortRequest below{.code = PortCode(Side::bottom), .layer = &definitionOf(gantt.layer)};
  YcPort* const port = barNode.getPort(below);
  EXPECT_EQ(barNode.getPort(below), port);
  // The port takes 240 below the bar, and the row grows by as much above it.
  EXPECT_EQ(height(), 220 + 2 * 240);
  EXPECT_TRUE(barNode.removePort(*port));
  EXPECT_EQ(height(), 220);
}

TEST_F(BarGeometry, RowsFollowTheLabelsOfTheirLayers) {
  const auto label = newLabel(gantt, u"[$a[$b]]");
  gantt.layer.set(LayerAttr::labelFormat, label);
  const auto addInRow = [&](int row, const std::u16string& name) -> YcBand& {
    gantt.cell(Gantt::timeColumn, row).as<BandAttr>().set(BandAttr::rowHeight, 0);
    return *barOf(gantt, gantt.addBar(row, 2, 5, name)).getRow();
  };
  const YcBand &one = addInRow(2, u"Name"), &other = addInRow(3, u"A much longer name");
  const int32_t before = one.extent();
  EXPECT_GT(before, 220);
  // Level texts need the same height whatever their length. Turned by 90 degrees, their length
  // becomes height, and the longer name gets the higher row.
  EXPECT_EQ(other.extent(), before);

  label.field().set(FieldAttr::fontSize, 30);
  EXPECT_GT(one.extent(), before);
  EXPECT_EQ(other.extent(), one.extent());

  label.field().set(FieldAttr::rotation, 90);  // now texts decide
  EXPECT_GT(other.extent(), one.extent());
}

TEST_F(BarGeometry, PortsLieOnTheirLayerOrTheNextOneThatShows) {
  const auto node = gantt.addBar(2, 2, 6);
  const auto undated = newLayer(gantt, LayerKind::rectangle, 0).set(LayerAttr::startDateField, 9);
  node.set(ChartNodeAttr::addLayer, undated);
  YcBarNode& barNode = barNodeOf(gantt, node);
  const auto pointOf = [&](PortCode code) {
    return barNode.getPortPoint(*barNode.getPort({.code = code, .layer = &definitionOf(undated)}));
  };
  // The second part of a code counts from the middle of the side in percent of its half: -100 on
  // the right is the upper corner, and 50 at the bottom lies halfway from day 4, the middle, to
  // day 6.
  EXPECT_EQ(pointOf(PortCode(Side::right, -100)), (PointWd{worldX(6), kTop}));
  EXPECT_EQ(pointOf(PortCode(Side::left)), (PointWd{worldX(2), worldMiddleOf(2)}));
  EXPECT_EQ(pointOf(PortCode(Side::bottom, 50)).x, worldX(5));
  node.set(ChartNodeAttr::removeLayer, gantt.layer);
  EXPECT_EQ(pointOf(PortCode(Side::left)), kNowhere);
}

TEST_F(BarGeometry, LayersAreOrderedByPriorityAndIdentifiedFromTheTop) {
  const auto node = gantt.addBar(2, 2, 6).set(ChartNodeAttr::removeAllLayers);
  std::vector<Object<LayerAttr>> layers;
  // Two layers share priority 2 on purpose: of equals, the one added later lies on top, so the
  // indices from the top are 0, 3, 2, 1.
  for (const int priority : {3, 1, 2, 2}) {
    layers.push_back(
        newLayer(gantt, LayerKind::rectangle, 0).set(LayerAttr::drawingPriority, priority));
    node.set(ChartNodeAttr::addLayer, layers.back());
  }
  YcCompoundObj& bar = barOf(gantt, node);
  const auto fromTop = [&] {
    const RectWd search = pixelAt(worldX(4), worldMiddleOf(2));
    std::vector<Handle> found;
    // The second call gets no earlier hit, so the bar itself keeps the place in the search;
    // identifyFirstLayer has to come first, and a hit without a layer ends the loop.
    for (auto hit = bar.identifyFirstLayer(search, false); hit.layer;
         hit = bar.identifyNextLayer(search, false)) {
      found.push_back(hit.layer->getLayerDef().getHandle());
    }
    return found;
  };
  EXPECT_EQ(fromTop(), (std::vector<Handle>{layers[0], layers[3], layers[2], layers[1]}));
  layers[1].set(LayerAttr::drawingPriority, 9);
  EXPECT_EQ(fromTop(), (std::vector<Handle>{layers[1], layers[0], layers[3], layers[2]}));
}

TEST_F(BarGeometry, LayersAndBarsHaveHotRegionsOfTheirOwn) {
  using enum HotRegion;
  YcCompoundObj& bar = add(2, 4.5);  // 550 wide: thirds of 183 for the layer, fifths of 110
  const int32_t x = worldX(2);
  // Of the height of 220, a fifth is 44 and a third 73. The points lie right at these limits:
  // (109, 43) is a corner for both, but one unit further each way the layer names its left side
  // and the bar its top.
  const struct {
    PointWd at;
    HotRegion ofLayer, ofBar;
  } cases[] = {
      {{x + 109, kTop + 43}, topLeft, topLeft},
      {{x + 110, kTop + 44}, left, top},
      {{x + 183, kTop + 73}, center, center},
      {{x + 368, kBottom - 73}, right, bottom},
      {{x + 440, kBottom - 44}, bottomRight, bottomRight},
  };
  for (const auto& c : cases) {
    const RectWd search{c.at.x - 1, c.at.y, c.at.x + 1, c.at.y + 40};
    EXPECT_EQ(bar.identifyFirstLayer(search, false).region, c.ofLayer) << c.at.x - x;
    EXPECT_EQ(bar.getHotRegion(c.at), c.ofBar) << c.at.x - x;
  }
}

TEST_F(BarGeometry, ThinBarsAreHitFromTheNextPixel) {
  YcCompoundObj &thin = add(2, 2), &wide = add(10, 12);
  // A bar without width is hit by a rectangle 15 to its right and by one that ends 18 to its left
  // (-40 + 22), but not across a gap of 40. A bar with a width gets no such margin: a rectangle
  // that only touches its end or lower edge misses.
  EXPECT_TRUE(thin.identify(pixelAt(worldX(2) + 15, worldMiddleOf(2))));
  EXPECT_FALSE(thin.identify(pixelAt(worldX(2) + 40, worldMiddleOf(2))));
  EXPECT_TRUE(thin.identifyFirstLayer(pixelAt(worldX(2) - 40, worldMiddleOf(2)), false).layer);
  EXPECT_FALSE(wide.identify(pixelAt(worldX(12), worldMiddleOf(2))));
  EXPECT_FALSE(wide.identify(pixelAt(worldX(11), kBottom)));
}

TEST_F(BarGeometry, ABarOnAFoldedAxisIsWrappedOverGridRows) {
  gantt.section.set(SectionAttr::unitWidth, 2000);
  foldWeeks(gantt, 2, 300);
  // A day is 2000 wide here and grid row n shows day n. The bar fills row 1 from x = 1000, all of
  // row 2, and row 3 up to x = 500.
  YcCompoundObj& bar = add(1.5, 3.25);  // from Tuesday noon to Thursday morning
  const YcLayerObj& layer = *bar.getLayerObjs()[0];
  const auto y = [&](int gridRow) { return layer.getCenterLine(bar.getRow(), gridRow); };
  const auto regionAt = [&](int32_t x, int gridRow) {
    return bar.identifyFirstLayer(pixelAt(worldX(0) + x, y(gridRow)), false).region;
  };
  ASSERT_EQ(y(2) - y(1), 300);
  // The box surrounds all three pieces, so a point inside it can still miss the bar, as x = 1500
  // in grid row 3 does at the end.
  EXPECT_EQ(along(bar.getBoundingBox(), Axis::y), (Span{y(1) - 110, y(3) + 110}));
  EXPECT_NEAR(widthOf(bar.getBoundingBox()), 2000, 1);
  EXPECT_EQ(regionAt(500, 1), HotRegion::none);
  EXPECT_EQ(regionAt(1010, 1), HotRegion::left);
  EXPECT_EQ(regionAt(1970, 1), HotRegion::center) << "the bar goes on there";
  EXPECT_EQ(regionAt(10, 2), HotRegion::center);
  EXPECT_EQ(regionAt(470, 3), HotRegion::right);
  EXPECT_FALSE(bar.identify(pixelAt(worldX(0) + 1500, y(3))));
}

TEST_F(BarGeometry, DraggingKnowsWorkLimitsAndTheLayerBeingMade) {
  // Days 5 and 6 are a weekend, so the work from day 3 to day 9 is done on days 3, 4, 7 and 8;
  // between the positions of days 4 and 8 only days 4 and 7 count.
  const auto node = gantt.addBar(2, 3, 9).set(NodeAttr::calendar, newWorkWeek(gantt));
  YcCompoundObj& bar = barOf(gantt, node);
  constexpr int32_t day = 86400;
  EXPECT_EQ(bar.getDuration(), 4 * day);
  EXPECT_EQ(getDurationForGeometry(bar, {}), 4 * day);
  const DurationBetween between = getDurationForPositions(bar, {worldX(4), 0}, {worldX(8), 0}, {});
  EXPECT_EQ(between.seconds, 2 * day);
  EXPECT_EQ(between.height, (Span{-110, 110}));

  gantt.layer.set(LayerAttr::minimumStartDateField, Gantt::startEntry);
  const LayerPositions positions = getPositionsOfLayers(bar, {});
  EXPECT_EQ(positions.onlyLayer, &definitionOf(gantt.layer));
  EXPECT_EQ(positions.earliestLimit, Gantt::secondsOf(3));
  EXPECT_FALSE(positions.latestLimit);

  // This layer is not attached to the bar, so at first it has no extent there. Once withExtra
  // exists, the bar counts it among its own layers, and the box reaches lower by the offset of
  // 100.
  YcLayerDef* const made[] = {
      &definitionOf(newLayer(gantt, LayerKind::rectangle, 0).set(LayerAttr::verticalOffset, 100))};
  EXPECT_FALSE(bar.getExtentOfLayers(made));
  const YcCompoundObj::Elsewhere withExtra(bar, *bar.getRow(), *barChartOf(gantt).findTimeBand(),
                                           made[0]);
  EXPECT_EQ(bar.getExtentOfLayers(made), (RectWd{worldX(3), kTop + 100, worldX(9), kBottom + 100}));
  EXPECT_EQ(bar.getBoundingBox().y2, kBottom + 100);
}

}  // namespace
}  // namespace engine
