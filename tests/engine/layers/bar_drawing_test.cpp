/*
 * Paints small Gantt charts and reads the pixels back to check how layers draw their bars. Most
 * tests add bars to row 2, change attributes of the shared layer and turn the picture into a
 * string with one letter for each day, or into the bounding box of a colour. Every reading paints
 * the chart anew, so attributes can be changed between two expectations. The cases run from
 * non-work time and labels to marking, printing, client drawing, pending updates and overlaps.
 */
#include <gtest/gtest.h>

#include "engine/core/chart/chart_system.h"
#include "engine/core/views/view.h"
#include "support/bars.h"
#include "support/pages.h"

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
      // A question mark stands for any other colour, so an unexpected one fails the comparison
      // instead of passing for background.
      seen += rgb == Gantt::barColor ? 'b' : rgb == kRed ? 'r' : rgb == kWhite ? '.' : '?';
    }
    return seen;
  }
  // Looks down a single pixel column through all rows, so a bar in another row is found as well.
  // The result -1 keeps "no bar" apart from a height of 0.
  int heightAt(double day) const {
    const int x = Gantt::xOf(day);
    const auto box = gantt.paint().boxOf(Gantt::barColor, {x, 0, x, INT32_MAX});
    return box ? box->bottom - box->top : -1;
  }
};

TEST_F(BarDrawing, NonWorkTimeShowsAsTheLayerSays) {
  const auto node = gantt.addBar(2, 3, 13).set(NodeAttr::calendar, newWorkWeek(gantt));
  gantt.layer.set(LayerAttr::nonWorkHilite, gantt.look(kRed));
  // The bar covers days 3 to 12, of which 5, 6 and 12 are free in the work week. The second string
  // is read 3 pixels above the middle, where a thin line no longer shows but a rectangle does.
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
  // The layer still asks for rectangles here, but a node that can't be interrupted is drawn in one
  // piece.
  node.set(NodeAttr::interruptible, false);
  EXPECT_EQ(days(14), "...bbbbbbbbbb.");
}

TEST_F(BarDrawing, NoGapShowsWhereNonWorkTimeBeginsHoweverWideTheLine) {
  gantt.addBar(2, 3, 13).set(NodeAttr::calendar, newWorkWeek(gantt));
  gantt.layer.set(LayerAttr::nonWorkShape, NonWorkShape::line)
      .set(LayerAttr::nonWorkHilite, gantt.look(kRed));
  for (const LayerKind kind : {LayerKind::rectangle, LayerKind::line}) {
    gantt.layer.set(LayerAttr::kind, kind);
    for (const int width : {1, 2, 3, 4}) {
      gantt.layer.set(LayerAttr::hilite,
                      gantt.look(Gantt::barColor).set(HighlightAttr::lineThickness, width));
      const Picture picture = gantt.paint();
      // Goes through every pixel between the ends, since a rounding slip where work meets non-work
      // time would leave a gap of just one white pixel.
      for (int x = Gantt::xOf(3) + 1; x < Gantt::xOf(13); ++x) {
        EXPECT_NE(picture.rgbAt(x, y), kWhite) << int(kind) << ", width " << width << ", x " << x;
      }
    }
  }
}

TEST_F(BarDrawing, ATriangleKeepsOneSlopeOverItsPieces) {
  gantt.layer.set(LayerAttr::shape, LayerShape::triangleBottomRight)
      .set(LayerAttr::nonWorkShape, NonWorkShape::empty)
      .set(LayerAttr::height, 24 * Gantt::pixel);
  const auto node = gantt.addBar(2, 0, 12);
  const int before = heightAt(3), after = heightAt(9);
  // The height falls by 24 pixels over 12 days, about 12 between days 3 and 9. The margin of 10
  // makes sure that there is a slope to compare.
  ASSERT_GT(before, after + 10);
  node.set(NodeAttr::calendar, newWorkWeek(gantt));
  // The piece up to day 5 is cut out of the whole triangle, with about 18 pixels at day 3. A
  // triangle fitted to that piece alone would have 24 * 2 / 5, roughly 10.
  EXPECT_NEAR(heightAt(3), before, 1);
  EXPECT_EQ(heightAt(6), -1);
  EXPECT_NEAR(heightAt(9), after, 1);
}

TEST_F(BarDrawing, InsetsShortenABarAndAZeroLengthCanBeLeftOut) {
  gantt.addBar(2, 1, 6);
  gantt.layer.set(LayerAttr::startInset, Gantt::dayWidth)
      .set(LayerAttr::endInset, 2 * Gantt::dayWidth);
  // Days 1 to 6 lose one day at the start and two at the end, which leaves days 2 and 3.
  EXPECT_EQ(days(7), "..bb...");

  gantt.layer.set(LayerAttr::startInset, 0).set(LayerAttr::endInset, 0);
  // The bar is in row 3, which heightAt finds too, and begins and ends at day 10.
  gantt.addBar(3, 10, 10);
  EXPECT_GT(heightAt(10), 0);
  gantt.layer.set(LayerAttr::zeroLength, ZeroLength::leftOut);
  EXPECT_EQ(heightAt(10), -1);
}

TEST_F(BarDrawing, ContinuationSymbolsFollowTheirDefinitions) {
  // The first bar crosses the left edge of the time scale, the second ends before it.
  gantt.addBar(2, -3, 5);
  gantt.addBar(3, -9, -2);
  const auto symbol = [&](uint32_t rgb) {
    return newLayer(gantt, LayerKind::symbol, rgb).set(LayerAttr::symbol, 6);
  };
  gantt.layer.set(LayerAttr::leftContinuationLayer, symbol(kRed))
      .set(LayerAttr::rightContinuationLayer, symbol(kRed));
  // Naming the symbol layers isn't enough; they stay undrawn until continuationSymbols is switched
  // on.
  EXPECT_EQ(gantt.paint().count(kRed), 0);

  gantt.layer.set(LayerAttr::continuationSymbols, Continuation::on);
  const auto box = gantt.paint().boxOf(kRed);
  ASSERT_TRUE(box);
  EXPECT_LE(box->right, Gantt::xOf(1));
  EXPECT_LE(box->bottom, y + 6) << "none for a bar that lies wholly outside";
  gantt.layer.set(LayerAttr::leftContinuationLayer, symbol(kGreen));
  // The right layer is still red but has no part here, because the bar's end at day 5 is in view.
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
  // This label format makes painting fail while the marking colour is in use. The label must go
  // before the next picture, which then shows that the colour hasn't stuck to the layer.
  gantt.layer.trySet(LayerAttr::labelFormat, gauge.set(FormatAttr::layoutDefinition, u"[[>g]]"));
  EXPECT_THROW(gantt.paint(), Failure);
  gantt.layer.set(LayerAttr::labelFormat, 0);
  marked.set(ChartNodeAttr::markType, MarkType::none);
  EXPECT_EQ(days(7), ".bb.bb.");
}

TEST_F(BarDrawing, ALayerWithoutHighlightLooksLikeItsNodeAndCanBlink) {
  const auto node = gantt.addBar(2, 1, 3).set(ChartNodeAttr::addHilite, gantt.look(kRed));
  EXPECT_EQ(days(4), ".bb.");
  // The blink highlight takes over the layer's own before that is cleared. Without one of its own,
  // the layer shows the red of its node until the alternative highlights are switched on.
  gantt.layer.set(LayerAttr::blinkHilite, gantt.layer.get(LayerAttr::hilite))
      .set(LayerAttr::hilite, 0);
  EXPECT_EQ(days(4), ".rr.");
  EXPECT_TRUE(barOf(gantt, node).setAlternativeHilites(true));
  EXPECT_EQ(days(4), ".bb.");
}

TEST_F(BarDrawing, LabelsStandBesideTheirBarAndStayInTheTimeBand) {
  const auto label = newLabel(gantt, u"$a[[%b]]$c");
  label.field().set(FieldAttr::fillColor, Color::red);
  gantt.layer.set(LayerAttr::labelFormat, label);
  gantt.addBar(2, 1, 3, u"A long name");
  // Read 4 pixels below the middle: day 0 shows the field on the left of the bar, which is cut off
  // at the start of the time band.
  EXPECT_EQ(days(3, 4), "rbb");
  const auto box = gantt.paint().boxOf(kRed);
  ASSERT_TRUE(box);
  EXPECT_GE(box->left, Gantt::xOf(0));
  EXPECT_GT(box->right, Gantt::xOf(6));
}

TEST_F(BarDrawing, PrintedTimesShowTheNamesOfBarsInThem) {
  const auto label = newLabel(gantt, u"$a[[%b]]");
  label.field().set(FieldAttr::fillColor, Color::red);
  gantt.layer.set(LayerAttr::labelFormat, label);
  const auto days = newPageLayout(gantt.chart);
  days.set(PageLayoutAttr::startTime, Gantt::secondsOf(9))
      .set(PageLayoutAttr::endTime, Gantt::secondsOf(16));
  // Adds one bar, prints the first page and removes the bar again, so that each answer concerns
  // this bar alone. Either the colour of the label or that of the bar counts as printed.
  const auto isPrinted = [&](double from, double to) {
    const auto bar = gantt.addBar(2, from, to, u"Name");
    const Picture page = previewPage(gantt.chart, 1, 1);
    check(bar.remove());
    return page.count(kRed) + page.count(Gantt::barColor) > 0;
  };
  EXPECT_TRUE(isPrinted(15, 17));
  // The name stands to the left of the bar and so within the printed days, but the bar itself
  // begins at their end.
  EXPECT_FALSE(isPrinted(16, 17)) << "it begins where they end";
  EXPECT_FALSE(isPrinted(7, 8));
  foldWeeks(gantt, 2, 300);
  // The print starts on day 9, inside the week of days 7 to 13; with folded weeks that week counts
  // from its beginning.
  EXPECT_TRUE(isPrinted(7, 8)) << "its week is printed whole";
}

TEST_F(BarDrawing, HandlesStandAroundWhatTheScaleShowsOfABar) {
  gantt.chart.set(ChartAttr::markingHilite, gantt.look(kGreen));
  gantt.layer.set(LayerAttr::labelFormat, newLabel(gantt, u"$a[[%b]]"));
  gantt.addBar(2, 1, 3, u"A name that is much longer")
      .set(ChartNodeAttr::markType, MarkType::handles);
  const auto handles = gantt.paint().boxOf(kGreen);
  ASSERT_TRUE(handles);
  // The long name to the left is cut off at day 0, so the handles enclose its visible part
  // together with the bar up to day 3.
  EXPECT_NEAR(handles->left, Gantt::xOf(0), 10);
  EXPECT_NEAR(handles->right, Gantt::xOf(3), 10);
}

TEST_F(BarDrawing, TheClientMayDrawALayerItself) {
  using Callbacks = engine::ChartCallbacks;
  // The callback is a lambda without captures, so what it shares with the test is kept in static
  // variables.
  static thread_local std::string phases;
  static thread_local Handle drawnByClient;
  barChartOf(gantt).getChartSystem().callbacks.draw =
      [](int32_t, int32_t, int32_t, int64_t, int32_t node, int32_t, Callbacks::Box, Callbacks::Box,
         DrawPhase phase, float) -> int32_t {
    phases += phase == DrawPhase::before ? '(' : ')';
    return node == drawnByClient;
  };
  gantt.addBar(2, 1, 3);
  drawnByClient = gantt.addBar(2, 4, 6);
  EXPECT_EQ(days(7), ".bb.bb.");
  gantt.layer.set(LayerAttr::applicationDrawing, true);
  EXPECT_EQ(days(7), ".bb....");
  // The first picture made no calls, as the layer hadn't asked for them. In the second, the first
  // bar gets both phases; for the other the client returns a nonzero value, so the engine neither
  // draws it nor calls again afterwards.
  EXPECT_EQ(phases, "()(");
}

TEST_F(BarDrawing, ALayerAndOneFieldOfItsLabelCanBeMarked) {
  gantt.layer.set(LayerAttr::labelFormat, newLabel(gantt, u"[[%a]]$b/$c"));
  gantt.chart.set(ChartAttr::markingColor, Color::red)
      .set(ChartAttr::markingHilite, gantt.look(kGreen));
  const auto node = gantt.addBar(2, 1, 3, u"Name");
  const auto markField = [&](const char16_t* name) {
    return ycSetNodeAttrEx(gantt.client, gantt.chart, node, gantt.layer,
                           ChartNodeAttr::layerFieldMarkType, int(MarkType::color), name);
  };
  EXPECT_EQ(markField(u"x"), Result::unknownField);
  check(markField(u"b"));
  const auto first = gantt.paint().boxOf(kRed);
  check(markField(u"c"));
  const auto second = gantt.paint().boxOf(kRed);
  ASSERT_TRUE(first && second);
  EXPECT_NEAR(first->left, Gantt::xOf(3), 1);
  // The mark has moved on: if b were still marked, the red box would again begin at the end of the
  // bar.
  EXPECT_NEAR(second->left, first->right, 2);

  node.set(ChartNodeAttr::markLayer, gantt.layer);
  const auto frame = gantt.paint().boxOf(kGreen);
  ASSERT_TRUE(frame);
  EXPECT_NEAR(frame->left, Gantt::xOf(1) - 2, 1);
  EXPECT_NEAR(frame->right, Gantt::xOf(3) + 2, 1);
}

TEST_F(BarDrawing, ChangesAskForThePlacesOfTheirBarsAlone) {
  const auto node = gantt.addBar(2, 1, 3);
  gantt.addBar(4, 20, 25)
      .set(ChartNodeAttr::removeLayer, gantt.layer)
      .set(ChartNodeAttr::addLayer, newLayer(gantt, LayerKind::rectangle, kGreen));
  // A day is 10 pixels wide, and the divisions allow the region to reach less than a day beyond
  // the bar. A left edge at 7 gives (7 + 10) / 10 = 1, a right edge at 33 gives 3. The region is
  // copied before painting, which clears it for the next change.
  const auto pendingDays = [&] {
    const canvas::RectDv pending =
        gantt.client.engineObject<engine::YcView>(gantt.view).getUpdtRegionDv();
    gantt.paint();
    return std::pair((pending.x1 - Gantt::xOf(0) + 10) / 10, (pending.x2 - Gantt::xOf(0)) / 10);
  };
  gantt.paint();
  gantt.layer.set(LayerAttr::hilite, gantt.look(kRed));
  EXPECT_EQ(pendingDays(), std::pair(1, 3));

  auto& data = gantt.client.engineObject<engine::YcStoredDC>(node.get(NodeAttr::dataContainer));
  data.setTimeValue(Gantt::startEntry, Gantt::secondsOf(8));
  data.setTimeValue(Gantt::endEntry, Gantt::secondsOf(9));
  // The times were written straight into the data container, so the chart has to be told to take
  // them up.
  check(ycUpdateChart(gantt.client, gantt.chart, node));
  EXPECT_EQ(pendingDays(), std::pair(1, 9)) << "where it was and where it is";
}

TEST_F(BarDrawing, AnOverlapBarCoversWhatTwoBarsShare) {
  gantt.addBar(2, 0, 4);
  gantt.addBar(2, 2, 8);
  const auto last = gantt.addBar(2, 6, 10);
  const auto row = gantt.cell(Gantt::timeColumn, 2).as<BandAttr>();
  row.set(BandAttr::overlapLayer, newLayer(gantt, LayerKind::rectangle, kGreen));
  // Replaces the green layer instead of joining it, since a green overlap would appear as a
  // question mark.
  row.set(BandAttr::overlapLayer, newLayer(gantt, LayerKind::rectangle, kRed));
  // The bars cover days 0 to 4, 2 to 8 and 6 to 10, so they share 2 to 4 and 6 to 8. Without the
  // last bar the second overlap goes.
  EXPECT_EQ(days(11), "bbrrbbrrbb.");
  last.set(ChartNodeAttr::excludedFromOverlapBar, true);
  EXPECT_EQ(days(11), "bbrrbbbbbb.");
  row.set(BandAttr::overlapLayer, 0);
  EXPECT_EQ(days(11), "bbbbbbbbbb.");
}

}  // namespace
}  // namespace support
