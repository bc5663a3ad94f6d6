#include <gtest/gtest.h>

#include "support/bars.h"

namespace support {
namespace {

constexpr uint32_t kWhite = 0xFFFFFF, kRed = 0xFF0000, kGreen = 0x00A000;

struct BarDrawing : testing::Test {
  const Gantt gantt;
  const int y = Gantt::middleOf(2);

  // One letter for each day: what lies at its noon, `dy` below the middle of the row.
  std::string days(int count, int dy = 0) const {
    const Picture picture = gantt.paint();
    std::string seen;
    for (int day = 0; day < count; ++day) {
      const uint32_t rgb = picture.rgbAt(Gantt::xOf(day + 0.5), y + dy);
      seen += rgb == Gantt::barColor ? 'b' : rgb == kRed ? 'r' : rgb == kWhite ? '.' : '?';
    }
    return seen;
  }
  int heightAt(double day) const {
    const int x = Gantt::xOf(day);
    const auto box = gantt.paint().boxOf(Gantt::barColor, {x, 0, x, INT32_MAX});
    return box ? box->bottom - box->top : -1;
  }
};

TEST_F(BarDrawing, NonWorkTimeShowsAsTheLayerSays) {
  const auto node = gantt.addBar(2, 3, 13).set(NodeAttr::calendar, newWorkWeek(gantt));
  gantt.layer.set(LayerAttr::nonWorkHilite, gantt.look(kRed));
  const struct {
    NonWorkShape shape;
    const char *middle, *above;
  } cases[] = {
      {NonWorkShape::uninterrupted, "...bbbbbbbbbb.", "...bbbbbbbbbb."},
      {NonWorkShape::line, "...bbrrbbbbbr.", "...bb..bbbbb.."},
      {NonWorkShape::empty, "...bb..bbbbb..", "...bb..bbbbb.."},
      {NonWorkShape::rectangle, "...bbrrbbbbbr.", "...bbrrbbbbbr."},
  };
  for (const auto& c : cases) {
    gantt.layer.set(LayerAttr::nonWorkShape, c.shape);
    EXPECT_EQ(days(14), c.middle) << int(c.shape);
    EXPECT_EQ(days(14, -3), c.above) << int(c.shape);
  }
  node.set(NodeAttr::interruptible, false);
  EXPECT_EQ(days(14), "...bbbbbbbbbb.");
}

TEST_F(BarDrawing, ATriangleKeepsOneSlopeOverItsPieces) {
  gantt.layer.set(LayerAttr::shape, LayerShape::triangleBottomRight)
      .set(LayerAttr::nonWorkShape, NonWorkShape::empty)
      .set(LayerAttr::height, 24 * Gantt::pixel);
  const auto node = gantt.addBar(2, 0, 12);
  const int before = heightAt(3), after = heightAt(9);
  ASSERT_GT(before, after + 10);
  node.set(NodeAttr::calendar, newWorkWeek(gantt));
  EXPECT_NEAR(heightAt(3), before, 1);
  EXPECT_EQ(heightAt(6), -1);
  EXPECT_NEAR(heightAt(9), after, 1);
}

TEST_F(BarDrawing, InsetsShortenABarAndAZeroLengthCanBeLeftOut) {
  gantt.addBar(2, 1, 6);
  gantt.layer.set(LayerAttr::startInset, Gantt::dayWidth).set(LayerAttr::endInset, 2 * Gantt::dayWidth);
  EXPECT_EQ(days(7), "..bb...");

  gantt.layer.set(LayerAttr::startInset, 0).set(LayerAttr::endInset, 0);
  gantt.addBar(3, 10, 10);
  EXPECT_GT(heightAt(10), 0);
  gantt.layer.set(LayerAttr::zeroLength, ZeroLength::leftOut);
  EXPECT_EQ(heightAt(10), -1);
}

TEST_F(BarDrawing, ContinuationSymbolsFollowTheirDefinitions) {
  gantt.addBar(2, -3, 5);
  gantt.addBar(3, -9, -2);
  const auto symbol = [&](uint32_t rgb) {
    return newLayer(gantt, LayerKind::symbol, rgb).set(LayerAttr::symbol, 6);
  };
  gantt.layer.set(LayerAttr::leftContinuationLayer, symbol(kRed))
      .set(LayerAttr::rightContinuationLayer, symbol(kRed));
  EXPECT_EQ(gantt.paint().count(kRed), 0);

  gantt.layer.set(LayerAttr::continuationSymbols, Continuation::on);
  const auto box = gantt.paint().boxOf(kRed);
  ASSERT_TRUE(box);
  EXPECT_LE(box->right, Gantt::xOf(1));
  EXPECT_LE(box->bottom, y + 6) << "none for a bar that lies wholly outside";
  gantt.layer.set(LayerAttr::leftContinuationLayer, symbol(kGreen));
  EXPECT_EQ(gantt.paint().count(kRed), 0);
  EXPECT_GT(gantt.paint().count(kGreen), 0);
}

TEST_F(BarDrawing, MarkingColoursLastForOneBarAlsoWhenDrawingFails) {
  const auto marked = gantt.addBar(2, 1, 3);
  gantt.addBar(2, 4, 6);
  gantt.chart.set(ChartAttr::markingColor, Color::red);
  marked.set(ChartNodeAttr::markType, MarkType::color);
  EXPECT_EQ(days(7), ".rr.bb.");
  marked.set(ChartNodeAttr::markType, MarkType::halo);
  EXPECT_EQ(days(7), ".??.bb.");

  marked.set(ChartNodeAttr::markType, MarkType::color);
  const auto gauge = gantt.chart.create<FormatAttr>(FormatKind::layer);
  gantt.layer.trySet(LayerAttr::labelFormat, gauge.set(FormatAttr::layoutDefinition, u"[[>g]]"));
  EXPECT_THROW(gantt.paint(), Failure);
  gantt.layer.set(LayerAttr::labelFormat, 0);
  marked.set(ChartNodeAttr::markType, MarkType::none);
  EXPECT_EQ(days(7), ".bb.bb.");
}

TEST_F(BarDrawing, ALayerWithoutHighlightLooksLikeItsNodeAndCanBlink) {
  const auto node = gantt.addBar(2, 1, 3).set(ChartNodeAttr::addHilite, gantt.look(kRed));
  EXPECT_EQ(days(4), ".bb.");
  gantt.layer.set(LayerAttr::blinkHilite, gantt.layer.get(LayerAttr::hilite)).set(LayerAttr::hilite, 0);
  EXPECT_EQ(days(4), ".rr.");
  EXPECT_TRUE(barOf(gantt, node).setAlternativeHilites(true));
  EXPECT_EQ(days(4), ".bb.");
}

TEST_F(BarDrawing, LabelsStandBesideTheirBarAndStayInTheTimeBand) {
  const auto label = newLabel(gantt, u"$a[[%b]]$c");
  label.field().set(FieldAttr::fillColor, Color::red);
  gantt.layer.set(LayerAttr::labelFormat, label);
  gantt.addBar(2, 1, 3, u"A long name");
  EXPECT_EQ(days(3, 4), "rbb");
  const auto box = gantt.paint().boxOf(kRed);
  ASSERT_TRUE(box);
  EXPECT_GE(box->left, Gantt::xOf(0));
  EXPECT_GT(box->right, Gantt::xOf(6));
}

TEST_F(BarDrawing, AnOverlapBarCoversWhatTwoBarsShare) {
  gantt.addBar(2, 0, 4);
  gantt.addBar(2, 2, 8);
  const auto last = gantt.addBar(2, 6, 10);
  const auto row = gantt.cell(Gantt::timeColumn, 2).as<BandAttr>();
  row.set(BandAttr::overlapLayer, newLayer(gantt, LayerKind::rectangle, kGreen));
  row.set(BandAttr::overlapLayer, newLayer(gantt, LayerKind::rectangle, kRed));
  EXPECT_EQ(days(11), "bbrrbbrrbb.");
  last.set(ChartNodeAttr::excludedFromOverlapBar, true);
  EXPECT_EQ(days(11), "bbrrbbbbbb.");
  row.set(BandAttr::overlapLayer, 0);
  EXPECT_EQ(days(11), "bbbbbbbbbb.");
}

}  // namespace
}  // namespace support
