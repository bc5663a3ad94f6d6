/*
 * Checks what chart objects have in common, and the samples that legends draw. A small block with
 * a fixed box stands in for a real object to test extents, overlap, marks, ordering and attached
 * containers. The legend tests build a chart through the client interface, fetch the engine object
 * behind a legend node or link, and compare its reported size with the figures that a recording
 * painter collects.
 */
#include "engine/graph/graph_object.h"

#include <gtest/gtest.h>

#include "engine/formats/format.h"
#include "engine/graph/legend.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/raster/areas/free_container.h"
#include "engine/raster/raster.h"
#include "foundation/core/error.h"
#include "support/bars.h"
#include "support/recording_painter.h"

namespace engine {
namespace {

using namespace support;

// The box is fixed at 5 by 3 units, while row and column are set by the tests. Both are plain
// pointers into a raster that has to outlive the block.
struct Block : YcGraphObject {
  RectWd getBoundingBox() const override { return {10, 10, 15, 13}; }
  int32_t getWidth() const override { return 5; }
  int32_t getHeight() const override { return 3; }
  YcBand* getRow() const override { return row; }
  YcBand* getColumn() const override { return column; }

  YcBand* row = nullptr;
  YcBand* column = nullptr;
};

TEST(GraphObject, PutsOddUnitsAfterItsMiddleAndIsNotOverlappedByTouching) {
  const Local<Block> block;
  // Width 5 splits into 2 before the middle and 3 after it, height 3 into 1 and 2.
  EXPECT_EQ(block.getHalfExtents(), (Sides<int32_t>{2, 1, 3, 2}));
  // The block ends at x = 15 where this box begins, and a shared edge is no overlap; the next box
  // reaches one unit into it.
  EXPECT_FALSE(block.overlapsRect({15, 0, 20, 20}));
  EXPECT_TRUE(block.overlapsRect({14, 12, 20, 20}));
  // The same range misses the block along the rows, where it ends at 13, but meets it along the
  // columns, where it ends at 15.
  EXPECT_FALSE(block.overlapsRange({13, 20}, Axis::row));
  EXPECT_TRUE(block.overlapsRange({13, 20}, Axis::column));
}

TEST(GraphObject, RefusesTheMarksOfFields) {
  Local<Block> block;
  for (const int type : {-1, 5, 13, 1811}) EXPECT_EQ(block.setMarkType(MarkType{type}), Result::outOfRange);
  // A refused type must leave the mark as it was.
  EXPECT_FALSE(block.isMarked());
  EXPECT_EQ(block.setMarkType(MarkType::bandOnly), Result::ok);
  EXPECT_EQ(block.setBandMarking(BandMarking{1}), Result::outOfRange);
}

TEST(GraphObject, IsOrderedByRowsThenColumns) {
  const Gantt gantt;
  const YcRaster& raster = barChartOf(gantt).getRaster();
  const auto at = [&](int row, int column) {
    const auto block = make<Block>();
    block->row = row ? raster.getBandByNo(Axis::row, row) : nullptr;
    block->column = raster.getBandByNo(Axis::column, column);
    return block;
  };
  // An object without a row comes before those in row 2, even though its column is higher than
  // that of the next one.
  const Ref<Block> inOrder[] = {at(0, 2), at(2, 1), at(2, 2), at(3, 1)};
  for (int i = 0; i < 4; ++i) {
    // The expression gives -1, 0 or 1, so every pair is compared in both directions and each block
    // with itself.
    for (int k = 0; k < 4; ++k) EXPECT_EQ(inOrder[i]->compare(inOrder[k].get()), (i > k) - (i < k));
  }
  EXPECT_THROW(inOrder[0]->compare(&raster), KlError);
}

TEST(GraphObject, TakesContainersFromEachOtherAndLeavesThemWhenItEnds) {
  const Client client;
  const auto container = make<YcFreeRectOC>(&client.system(), PointWd{100, 0}, SizeWd{10, 10});
  Local<Block> first;
  Ref<Block> second = make<Block>();
  EXPECT_TRUE(first.attachObject(container.get()));
  EXPECT_TRUE(second->attachObject(container.get()));
  // The second block has taken the container over, so the first has nothing left to detach.
  EXPECT_FALSE(first.detachObject(container.get()));

  UpdateBox update = second->getUpdateBox();
  second->extendByAttachedObjects(update);
  EXPECT_FALSE(update.plain);
  EXPECT_GT(update.box.x2, 100);
  // Drops the last reference, which ends the block. The container lives on and must not keep
  // pointing to it.
  second = nullptr;
  EXPECT_EQ(container->getReferenceObject(), nullptr);
}

TEST(Legend, ANodeShowsSamplesOfItsLayersBehindTheirLabels) {
  const Gantt gantt;
  const auto label = newLabel(gantt, u"$a[[%b]]");
  label.field(u"a").set(FieldAttr::width, 700).set(FieldAttr::allMargins, 0);
  gantt.layer.set(LayerAttr::labelFormat, label).set(LayerAttr::legendOffsetX, 50);
  const auto low = newLayer(gantt, LayerKind::line, 0).set(LayerAttr::verticalOffset, 200);
  const auto node = gantt.project.create<NodeAttr>(NodeKind::legend).in(gantt.chart);
  auto& sample = dynamic_cast<YcLegendNode&>(
      *gantt.client.engineObject<YcProjectNode>(node).getChartNode(barChartOf(gantt)));
  EXPECT_EQ(sample.getLegendSize().width, sample.getFormat()->getTotalWidth());

  node.set(ChartNodeAttr::addLayer, gantt.layer).set(ChartNodeAttr::addLayer, low);
  // The label takes 700, the offset 50 and the sample 1000, together 1750. With the origin at 1000
  // the bar therefore starts at 1750, while the line of the layer without a label starts at the
  // origin itself.
  EXPECT_EQ(sample.getLegendSize(), (SizeWd{1750, 620}));
  Local<RecordingPainter> painter(&gantt.client.system());
  sample.drawLegendEntry(painter, {1000, 1000});
  EXPECT_EQ(painter.only(Drawn::Kind::fill).at(0).bounds(), (RectDv{1750, 1200, 2750, 1420}));
  EXPECT_EQ(painter.only(Drawn::Kind::line).back().bounds(), (RectDv{1000, 1510, 2000, 1510}));
}

TEST(Legend, ANodeLeavesItselfOut) {
  for (const ChartKind kind : {ChartKind::net, ChartKind::tree}) {
    const Client client;
    const auto project = client.create<ProjectAttr>();
    const auto chart = project.create<ChartAttr>(kind);
    const auto newFormat = [&] {
      return chart.create<FormatAttr>(FormatKind::box).set(FormatAttr::layoutDefinition, u"$t-&l");
    };
    // Both formats exist before the loop because each gets a field that shows the node of the
    // other. Format 0 shows node 1, whose format 1 shows node 0, whose format is 0 again.
    const Object<FormatAttr> formats[] = {newFormat(), newFormat()};
    for (int i : {0, 1}) {
      const auto node = project.create<NodeAttr>(NodeKind::legend).in(chart);
      node.set(ChartNodeAttr::format, formats[i]);
      formats[1 - i].field(u"l").set(FieldAttr::legendNode, node);
      formats[i].field(u"t").set(FieldAttr::constantText, u"x").set(FieldAttr::width, 900);
    }
    Local<RecordingPainter> painter(&client.system());
    const YcHilite& look = YcHilite::getDefaultHilite(&client.system());
    client.engineObject<YcFormat>(formats[0]).draw({painter, {}, look});
    // One text from each format: the circle has to end when it comes back to the node already
    // being drawn, otherwise drawing would never finish.
    EXPECT_EQ(painter.only(Drawn::Kind::text).size(), 2u);
  }
}

TEST(Legend, ALinkShowsALineWithTheSymbolsThatItHas) {
  const Gantt gantt;
  const auto link = gantt.project.create<LinkAttr>(LinkKind::legend);
  auto& sample = dynamic_cast<YcLegendLink&>(
      gantt.client.engineObject<YcProjectLink>(link).getChartLink(barChartOf(gantt)));
  const auto drawn = [&] {
    // Each call gets its own painter, so the two numbers of figures can be compared.
    Local<RecordingPainter> painter(&gantt.client.system());
    sample.drawLegendEntry(painter, {1000, 1000});
    return painter.drawn;
  };
  const std::vector<Drawn> plain = drawn();
  EXPECT_EQ(plain.back().bounds().x2, 1000 + sample.getLegendSize().width);
  sample.setPortSymbol(LinkEnd::end, 40);
  EXPECT_GT(drawn().size(), plain.size());
}

}  // namespace
}  // namespace engine
