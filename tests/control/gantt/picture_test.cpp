/*
 * Draws charts without a window and checks the result in two ways: by the rectangles and dates
 * that the control reports, and by looking for known colours in the decoded PNG. The expected
 * numbers follow from the look used in the tests: at its normal zoom, rows are 30 pixels high and
 * a day is 11 pixels wide, and the visible range keeps three days of margin around the nodes. The
 * first tests deal with panes, scrolling and sizes, the later ones mostly with how that range
 * follows nodes, filters, layers and the visitor's hand. Dates are written as march(n), where n
 * may be below 1 or beyond the month.
 */
#include <gtest/gtest.h>

#include <set>

#include "support/control/cells.h"
#include "support/control/plans.h"

namespace support {
namespace {

using namespace gantt;
using enum YcComponentType;

constexpr auto kViewCorner = YcViewReferencePoint::ycVRPTopLeft;
constexpr auto kNodeCorner = YcNodeReferencePoint::ycNRPTopLeft;
// Colour of the part of a bar that is done. It is searched for to find bars in the picture.
constexpr uint32_t kDoneColor = 0x2F6DB5;

// The result counts from the upper left corner of the diagram, not of the picture, so the
// diagram's Left and Top must be added to find the pixel. A node without a position makes value()
// throw.
YcPoint placeOf(const YcGantt& chart, const std::string& id,
                YcNodeReferencePoint point = kNodeCorner) {
  return chart.NodeByID(id).GetPositionInView(kViewCorner, point).value();
}

TEST(Picture, ShowsAllButThePicturesThatCannotBeFetched) {
  YcGantt chart = smallPlan();
  int messages = 0;
  chart.YcErrorOccurred([&](auto&) { ++messages; });
  // The highest byte is the opacity, which is why the picture is searched for 0x00C000 below.
  chart.LayerCollection().LayerByName("Task").SetBackgroundColor(0xFF00C000);
  const YcLayer layer = chart.LayerCollection().LayerByName("Milestone");
  layer.SetShape(YcLayerShape::ycBitmapLayer);
  layer.SetGraphicsFileName("http://127.0.0.1:1/icon.png");  // nobody answers there
  chart.LayerCollection().Update();
  // One day for both start and end makes a milestone, which wants the picture that can't be had.
  chart.InsertNodeRecord({"4", "Another", march(9), march(9)});
  const Png png(chart.RenderPng());
  EXPECT_TRUE(png.boxOf(0x00C000, {0, 0, png.width(), png.height()}));
  EXPECT_EQ(messages, 1) << "it is told once, and not asked for again at once";
}

TEST(Picture, ShowsBarsAtTheirDates) {
  YcGantt chart = smallPlan();
  const Png png(chart.RenderPng());
  EXPECT_EQ(std::pair(png.width(), png.height()), std::pair(1000, 240));
  EXPECT_EQ(chart.VisibleProjectStart(), march(-2));

  const YcRect diagram = chart.ComponentRect(ycDiagramComponent);
  const YcRect first =
      png.boxOf(kDoneColor, {diagram.Left, diagram.Top, 1000, diagram.Top + 30}).value();
  // The range begins three days before the first bar, and 3 * 11 = 33 pixels. The bar lasts five
  // days, which is 55. The second one starts ten days after the beginning of the range, at 110.
  EXPECT_NEAR(first.Left - diagram.Left, 33, 1);
  EXPECT_NEAR(first.Width(), 55, 1);
  EXPECT_NEAR(placeOf(chart, "2").X, 110, 1);
  EXPECT_NEAR(placeOf(chart, "2").Y - placeOf(chart, "1").Y, 30, 1);
}

TEST(Picture, EndsAForgottenLoadingPhaseOrSuspension) {
  YcGantt chart(support::testLook());
  chart.SetSize(1000, 240);
  // Neither this suspension nor the loading is ever ended. Drawing has to do both by itself, or
  // the picture would lack the rows.
  chart.SuspendUpdate(true);
  YcGantt loaded = smallPlan();
  for (const YcNode& node : loaded.NodeCollection()) chart.InsertNodeRecord(node.AllData());
  chart.InsertLinkRecord({"1", "2"});
  EXPECT_TRUE(areSame(chart.RenderPng(), loaded.RenderPng()));
}

TEST(Picture, DividesItsWidthAndMakesRoomForAScrollBar) {
  YcGantt chart = smallPlan();
  chart.SetSize(1000, 400);
  EXPECT_EQ(chart.ComponentRect(ycListComponent), (YcRect{0, 48, 400, 400}));
  // The sash takes the 4 pixels between 400 and 404. A pane that isn't shown has an empty
  // rectangle.
  EXPECT_EQ(chart.ComponentRect(ycDiagramComponent), (YcRect{404, 48, 1000, 400}));
  EXPECT_EQ(chart.ComponentRect(ycHistogramComponent), YcRect{});
  // A hundred rows need 3000 pixels where 352 are left, so a scroll bar appears and takes 10 from
  // the right of both panes.
  for (int i = 4; i <= 100; ++i) chart.InsertNodeRecord({i, "More", march(1), march(3)});
  EXPECT_EQ(chart.ComponentRect(ycDiagramComponent).Right, 990);
  EXPECT_EQ(chart.ComponentRect(ycTimeScaleComponent).Right, 990);
}

// Areas, scroll bars and edges lie where they lay: wherever a pixel is like those around it.
TEST(Picture, GrowsAlikeUnderAPixelRatio) {
  YcGantt chart(testLook());
  chart.SetSize(700, 300);
  addStaircase(chart, 100);
  const std::string configuration = chart.ConfigurationStorage().Configuration;
  const Png plain(chart.RenderPng());
  for (const int percent : {50, 150, 200, 300}) {
    chart.SetPixelRatio(percent);
    const Png picture(chart.RenderPng());
    EXPECT_EQ(picture.width(), 7 * percent);
    EXPECT_EQ(picture.height(), 3 * percent);
    int even = 0, changed = 0;
    for (int y = 2; y < plain.height() - 2; ++y) {
      for (int x = 2; x < plain.width() - 2; ++x) {
        const uint32_t color = plain.rgbAt(x, y);
        bool isEven = true;
        // Looks at the 5 by 5 pixels around the place, which is why both loops keep 2 pixels away
        // from the edges. Edges of lines and letters are smoothed differently at another ratio and
        // can't be compared.
        for (int i = 0; i < 25; ++i) isEven &= plain.rgbAt(x - 2 + i / 5, y - 2 + i % 5) == color;
        if (!isEven) continue;
        ++even;
        // Takes the middle of the pixel to the larger picture. At 150 percent, x = 10 gives 21 *
        // 150 / 200 = 15.
        changed += picture.rgbAt((2 * x + 1) * percent / 200, (2 * y + 1) * percent / 200) != color;
      }
    }
    // Without enough even places, the next check would pass without having compared much.
    EXPECT_GT(even, 50'000);
    EXPECT_LT(changed, even / 500) << percent;
  }
  // The ratio changes the picture alone. Rectangles still count in plain pixels, 700 less 10 for
  // the scroll bar, and the configuration doesn't keep the ratio.
  EXPECT_EQ(chart.ComponentRect(ycDiagramComponent).Right, 690);
  EXPECT_EQ(chart.ConfigurationStorage().Configuration, configuration);
  for (const int percent : {49, 401})
    EXPECT_THROW(chart.SetPixelRatio(percent), YcOutOfRangeException);
}

TEST(Picture, CanDoWithoutSashes) {
  YcGantt chart = smallPlan(testLookWith("[BarParameter]\nBarShowSashes=NO"));
  chart.SetSize(1000, 400);
  // The diagram begins right at 400, where the table ends.
  EXPECT_EQ(chart.ComponentRect(ycDiagramComponent), (YcRect{400, 48, 1000, 400}));
}

TEST(Picture, StaysWhereItWasScrolled) {
  YcGantt chart(support::testLook());
  addStaircase(chart, 100);
  const YcNode node = chart.NodeByID("50");
  const FieldValues values = node.AllData();
  node.SetPositionInView(kViewCorner, kNodeCorner, 20, 40);
  // Asks the control for the place and also looks for the bar in the picture, since the two could
  // disagree. The strip is only 10 pixels high, so that it meets no bar of another row.
  const auto expectInPlace = [&](const char* after) {
    EXPECT_NEAR(placeOf(chart, "50").X, 20, 1) << after;
    EXPECT_NEAR(placeOf(chart, "50").Y, 40, 1) << after;
    const YcRect diagram = chart.ComponentRect(ycDiagramComponent);
    const YcRect row{diagram.Left, diagram.Top + 40, diagram.Right, diagram.Top + 50};
    EXPECT_NEAR(Png(chart.RenderPng()).boxOf(kDoneColor, row).value().Left, diagram.Left + 20, 1)
        << after;
  };
  expectInPlace("scrolling");
  EXPECT_TRUE(node.NodeRowInView());
  EXPECT_FALSE(chart.NodeByID("1").NodeRowInView());
  chart.SetSize(700, 333);
  expectInPlace("a new size");
  // The new node moves the start of the scale back by weeks. The scroll position has to move along
  // with it, or node 50 would slide to the right.
  chart.InsertNodeRecord({"early", "Before all others", march(-50), march(-40)});
  chart.EndLoading();
  expectInPlace("an earlier start");
  EXPECT_EQ(node.AllData(), values);

  chart.ScrollToDate(std::get<DateTime>(values[kStart]), YcHorizontalAlignment::ycRightAligned);
  // Aligned right, the start of the node lies at the right edge, so its X is the width of the
  // diagram.
  EXPECT_NEAR(placeOf(chart, "50").X, chart.ComponentRect(ycDiagramComponent).Width(), 1);
}

TEST(Picture, ScrollsToAParentOfTheOutline) {
  YcGantt chart(testLookWith("[Grouping]\nGroupingOn=YES"));
  for (int i = 1; i <= 40; ++i) {
    const std::string code = std::to_string(i);
    // The code makes the outline: "20.1" lies below "20". The parents have no dates of their own,
    // but must have a place to scroll to nevertheless.
    chart.InsertNodeRecord({code, "Parent", {}, {}, {}, {}, code});
    chart.InsertNodeRecord(
        {code + "a", "Child", march(i * 4), march(i * 4 + 5), 5, 0, code + ".1"});
  }
  const YcNode parent = chart.NodeByID("20");
  EXPECT_FALSE(parent.NodeRowInView());
  parent.SetPositionInView(kViewCorner, kNodeCorner, 50, 100);
  EXPECT_TRUE(parent.NodeRowInView());
  EXPECT_NEAR(placeOf(chart, "20").Y, 100, 1);
  // The child is in the next row, 30 pixels further down. The wider tolerance allows for a bar
  // that sits differently in its row.
  EXPECT_NEAR(placeOf(chart, "20a").Y, 130, 4);
}

// The extra text goes on in the section [LayoutAttributes]. A caller can therefore give keys of
// that section first and open sections of its own after them.
YcConfigurationStorage withHistogram(const std::string& layout = "") {
  return testLookWith(
      "[HISTOGRAM_1]\nVisible=YES\n[LayoutAttributes]\nBarHistogram=YES\nBarHistogramVerScale="
      "YES\n" +
      layout);
}

TEST(Picture, ShowsAndScrollsAHistogramAlone) {
  // Either setting alone must hide the diagram and leave its height to the histogram.
  for (const char* key : {"BarHistogramOnly=YES", "BarDiagramVisible=NO"}) {
    YcGantt chart(withHistogram(key));
    addStaircase(chart, 100);
    EXPECT_EQ(chart.ComponentRect(ycDiagramComponent), YcRect{}) << key;
    EXPECT_GT(chart.ComponentRect(ycHistogramComponent).Height(), 500) << key;
    const std::string atStart = chart.RenderPng();
    chart.ScrollToDate(march(100), YcHorizontalAlignment::ycLeftAligned);
    EXPECT_FALSE(chart.RenderPng() == atStart) << key;
  }
}

TEST(Picture, ShowsNothingOfTheHistogramBelowTheLastRow) {
  YcGantt chart = smallPlan(withHistogram());
  chart.SetSize(1000, 500);
  constexpr uint32_t weekend = 0xF1F2F4, white = 0xFFFFFF;
  const Png png(chart.RenderPng());
  const YcRect diagram = chart.ComponentRect(ycDiagramComponent);
  // The shading of weekends ends with the third row, at 90 pixels, though the pane goes on below.
  // From 2 pixels further down, the left edge must be plain white.
  EXPECT_NEAR(png.boxOf(weekend, diagram).value().Height(), 3 * 30, 2);
  EXPECT_TRUE(png.boxOf(weekend, chart.ComponentRect(ycHistogramComponent)));
  const int below = diagram.Top + 3 * 30 + 2;
  for (int y = below; y < diagram.Bottom; ++y) {
    ASSERT_TRUE(png.rgbAt(diagram.Left, y) == white) << y - below;
  }
}

// With a table of its own, the second diagram has the lower half of the rows; else it repeats them.
TEST(Picture, ContinuesOrRepeatsTheRowsInASecondDiagram) {
  constexpr uint32_t weekend = 0xF1F2F4;
  for (const bool continues : {false, true}) {
    YcGantt chart(testLookWith("[LayoutAttributes]\nBarAdditionalDiagram=YES\nBarAdditionalList=" +
                               std::string(continues ? "YES" : "NO")));
    addStaircase(chart, 8);
    chart.SetSize(1000, 600);
    const Png png(chart.RenderPng());
    const int height = (continues ? 4 : 8) * 30;
    // Weekends are shaded as far down as there are rows, so the height of the shading counts them:
    // 4 * 30 or 8 * 30. Bars are lower than their rows, hence the wider tolerance for them.
    EXPECT_NEAR(png.boxOf(weekend, chart.ComponentRect(ycDiagramComponent)).value().Height(),
                height, 2);
    EXPECT_NEAR(png.boxOf(kDoneColor, chart.ComponentRect(ycDiagramComponent)).value().Height(),
                height, 20);
  }
}

// A row is made when it comes into sight, and on paper all of them are.
TEST(Picture, ShowsEachRowOfASecondTable) {
  YcGantt chart(testLookWith("[LayoutAttributes]\nBarAdditionalList=YES"));
  addStaircase(chart, 40);
  chart.SetSize(1000, 600);
  const std::string picture = chart.RenderPng();
  const ScratchFolder folder;
  chart.ExportToFile(folder / "all.png", YcPrintOutputFormat::ycPNG);
  // The export makes rows that aren't in sight. They must not show in the view afterwards.
  EXPECT_TRUE(areSame(chart.RenderPng(), picture));
}

TEST(Picture, StripesEverySecondRowThatHasNoColourOfItsOwn) {
  constexpr uint32_t stripe = 0x01C803;
  // No colour and white both count as having none of its own, so the stripe shows. Yellow covers
  // it.
  for (const auto& [color, isStriped] :
       {std::pair("", true), {"RGB(255,255,255)", true}, {"RGB(255,255,0)", false}}) {
    YcGantt chart = smallPlan(
        testLookWith("[LayoutAttributes]\nBarPaneAlternateColor=RGB(1,200,3)\n"
                     "[NodeLevel_1Highlight]\nFillPattern=YC_NO_PATTERN\nPatternBackground=" +
                     std::string(color)));
    const auto box = Png(chart.RenderPng()).boxOf(stripe, chart.ComponentRect(ycDiagramComponent));
    // Of three rows only the second is striped. Its height lies a little below 30 because of the
    // line, and 29 / 10 gives 2, while two striped rows would give more.
    EXPECT_EQ(box ? box->Height() / 10 : 0, isStriped ? 2 : 0) << color;
  }
}

TEST(Picture, LeavesNothingUnpaintedBesideAScrollBar) {
  YcGantt chart = smallPlan(withHistogram(
      "BarRightList=YES\n[Table]\nCurrentRightTableName=Standard\n[HISTOGRAM_1]\nEndValue=30"));
  chart.SetSize(1400, 300);
  YcRect pane = chart.ComponentRect(ycHistogramComponent);
  pane.Right += 20;  // the scroll bar and the sash
  // Searches for colour 0, which nothing painted in this strip should have.
  EXPECT_FALSE(Png(chart.RenderPng()).boxOf(0, pane));
}

TEST(Picture, ShowsBottomScaleAndRightTableOnlyInTheirPanes) {
  YcGantt chart(testLookWith(
      "[TimeScale_1Section_1Ribbon_2]\nPositions=Bottom\nPatternBackground=YC_RED\n"
      "[LayoutAttributes]\nBarRightList=YES\n[Table]\nCurrentRightTableName=Standard"));
  loadSmallPlan(chart);
  // The scale now covers only six days, from march(-2) to march(4), which is 66 pixels. What lies
  // 80 pixels or more from the left is therefore outside the scale, and the lines of the right
  // table must not reach into it.
  chart.SetVisibleProjectEnd(march(4));
  chart.SetSize(1600, 500);
  constexpr uint32_t scale = 0xFF0000, tableLine = 0xD5D9E0;
  const Png png(chart.RenderPng());
  const YcRect diagram = chart.ComponentRect(ycDiagramComponent);
  EXPECT_FALSE(png.boxOf(scale, diagram));
  const YcRect behindDiagram{diagram.Left + 80, diagram.Top, diagram.Right, diagram.Bottom};
  EXPECT_FALSE(png.boxOf(tableLine, behindDiagram));
  EXPECT_TRUE(png.boxOf(scale, chart.ComponentRect(ycBottomTimeScaleComponent)));
  EXPECT_TRUE(png.boxOf(tableLine, chart.ComponentRect(ycRightListComponent)));
}

// The lines between rows run through table and diagram at the same height.
TEST(Picture, KeepsTableAndDiagramLevelAtEveryZoom) {
  YcGantt chart(support::testLook());
  addStaircase(chart, 100);
  constexpr uint32_t tableLine = 0xD5D9E0, diagramLine = 0xE9ECF1;
  for (const int zoom : {37, 100, 133, 250}) {
    for (const char* id : {"1", "33", "100"}) {
      chart.SetZoomFactor(zoom);
      chart.NodeByID(id).SetPositionInView(kViewCorner, kNodeCorner, 300, 7);
      const Png png(chart.RenderPng());
      const YcRect diagram = chart.ComponentRect(ycDiagramComponent);
      // Three equal pixels side by side count as a line. The search goes over 60 of them, as text
      // or a bar may cover part of it.
      const auto isLine = [&](uint32_t line, int left, int y) {
        for (int x = left; x < left + 60; ++x) {
          if (png.rgbAt(x, y) == line && png.rgbAt(x + 1, y) == line && png.rgbAt(x + 2, y) == line)
            return true;
        }
        return false;
      };
      int lines = 0;
      for (int y = diagram.Top + 1; y < diagram.Bottom; ++y) {
        // Compares each height of the pane, so a line that is one pixel off in either half fails
        // twice. The odd zooms and the offset of 7 are there to bring out differences in rounding.
        ASSERT_EQ(isLine(tableLine, 2, y), isLine(diagramLine, diagram.Left, y))
            << zoom << "% at " << id << ", y " << y;
        lines += isLine(tableLine, 2, y);
      }
      // Makes sure that there were lines to compare.
      EXPECT_GT(lines, 5);
    }
  }
}

TEST(Picture, StaysTheSameWhenNothingHasChanged) {
  for (const int zoom : {40, 80, 156}) {
    YcGantt chart;
    for (const int day : {3, 6, 9, 12, 15})
      chart.InsertNodeRecord({std::to_string(day), "Task", march(day), march(day + 8)});
    chart.SetZoomFactor(zoom);
    const std::string first = chart.RenderPng();
    // The second drawing starts from the state that the first one left, and must come to the same
    // bytes.
    EXPECT_TRUE(chart.RenderPng() == first) << zoom;
  }
}

TEST(Picture, DrawsAtAnySizeThatItTakes) {
  YcGantt chart(support::testLook());
  for (const int side : {1, 5, 30, 60}) {
    chart.SetSize(side, side);
    EXPECT_EQ(Png(chart.RenderPng()).height(), side);
  }
  EXPECT_EQ(messageOf<YcOutOfRangeException>([&] { chart.SetSize(0, 10); }),
            "Value is out of range. (0 is below 1)");
  EXPECT_EQ(messageOf<YcOutOfRangeException>([&] { chart.SetSize(10, 16385); }),
            "Value is out of range. (16385 is above 16384)");
}

TEST(Picture, ShowsItsLinksAfterManyRowsAboveThemHaveGone) {
  // Builds 100 pairs of rows, each with a link from the even row to the odd one below it, and
  // deletes the given number from the top. The number is even, so that no link loses just one end.
  const auto pictureWithout = [](int rows, bool drawnBefore) {
    YcGantt chart(support::testLook());
    chart.SetSize(900, 200);
    for (int i = 0; i < 200; ++i) {
      chart.InsertNodeRecord({std::to_string(i), "", march(1 + i % 2 * 5), march(4 + i % 2 * 5)});
      if (i % 2) chart.InsertLinkRecord({std::to_string(i - 1), std::to_string(i)});
    }
    if (drawnBefore) chart.RenderPng();
    for (int i = 0; i < rows; ++i) chart.DeleteNodeRecord({std::to_string(i)});
    return chart.RenderPng();
  };
  for (const int rows : {40, 150}) {
    // A chart that has drawn before must move what it has already laid out, and one that hasn't
    // starts afresh. Both have to end with the same picture.
    EXPECT_TRUE(pictureWithout(rows, true) == pictureWithout(rows, false)) << rows;
  }
}

TEST(Picture, TheRangeFollowsTheNodes) {
  YcGantt chart(support::testLook());
  const auto range = [&] {
    return std::pair(chart.VisibleProjectStart(), chart.VisibleProjectEnd());
  };
  const auto insert = [&](const char* id, const FieldValue& start, const FieldValue& end) {
    chart.InsertNodeRecord({id, "", start, end});
    chart.EndLoading();
  };
  // A node without dates has no part in the range.
  insert("1", {}, {});
  insert("2", march(10), march(20));
  EXPECT_EQ(range(), std::pair(march(7), march(23)));
  insert("3", march(12), march(40));
  EXPECT_EQ(range(), std::pair(march(7), march(43)));
  // The start now depends on node 3 alone: 12 less 3 is 9. The end stays, as node 2 wasn't the
  // last.
  chart.DeleteNodeRecord({"2"});
  EXPECT_EQ(range(), std::pair(march(9), march(43)));

  const YcNode moved = chart.NodeByID("3");
  // Going to 80 and then back to 30 shows that the range narrows as well as widens.
  for (const int day : {80, 30}) {
    moved.SetDataField(kEnd, march(day));
    moved.Update();
    EXPECT_EQ(range(), std::pair(march(9), march(day + 3)));
  }

  // What a filter hides keeps its place, as long as it is there.
  insert("4", march(50), march(50));
  chart.SetDataFilter(chart.FilterCollection().FilterByName("Milestones"));
  EXPECT_EQ(range(), std::pair(march(9), march(53)));
  // Node 3 is hidden by the filter but still counts, so the end goes back to 30 + 3 and not to
  // nothing.
  chart.NodeByID("4").Delete();
  EXPECT_EQ(range(), std::pair(march(9), march(33)));
  chart.SetDataFilter({});
  EXPECT_EQ(range(), std::pair(march(9), march(33)));
}

TEST(Picture, BesideAFixedEndTheOtherOneStaysWithTheNodes) {
  YcGantt chart(support::testLook());
  chart.InsertNodeRecord({"1", "", march(10), march(20)});
  chart.EndLoading();
  chart.SetVisibleProjectEnd(march(2));  // there are no nodes before it
  // The end before this one lay ahead of the nodes. No trace of it may remain in the start, which
  // is 10 - 3 again.
  chart.SetVisibleProjectEnd(march(40));
  EXPECT_EQ(chart.VisibleProjectStart(), march(7));

  chart.SetVisibleProjectEnd(march(8));  // there is only the margin
  // Any update works the range out anew. The fixed end at 8 lies between the margin's start at 7
  // and the node at 10, and must not push the start away.
  chart.NodeByID("1").SetDataField(1, "Renamed");
  chart.NodeByID("1").Update();
  EXPECT_EQ(chart.VisibleProjectStart(), march(7));
}

// Its margins count hours where the scale shows these.
TEST(Picture, TheRangeIsTheSameInWhateverOrderAFilterAndAScaleCome) {
  std::set<std::pair<DateTime, DateTime>> ranges;
  for (const bool isFilterFirst : {false, true}) {
    for (const bool isLoaded : {false, true}) {
      YcGantt chart;
      chart.InsertNodeRecord({"1", "Task", march(1), march(10)});
      chart.InsertNodeRecord({"2", "Milestone", march(5), march(5)});
      if (isLoaded) chart.RenderPng();
      const YcTimeScaleCollection scales = chart.TimeScaleCollection();
      // Runs both steps, in the order that the outer loop gives.
      for (const bool isFilter : {isFilterFirst, !isFilterFirst}) {
        isFilter ? chart.SetDataFilter(chart.FilterCollection().FilterByName("Tasks"))
                 : scales.SetActive(scales.TimeScaleByName("Hours"));
        // Drawing in between makes the chart settle on a range after the first step. The second
        // step has to replace it rather than build on it.
        if (isLoaded) chart.RenderPng();
      }
      chart.EndLoading();
      ranges.emplace(chart.VisibleProjectStart(), chart.VisibleProjectEnd());
    }
  }
  // Four ways lead to one range, so the set holds a single pair.
  EXPECT_EQ(ranges.size(), 1u);
}

// Nothing jumps under his hand. A filter that hides nothing makes no difference.
TEST(Picture, TheRangeOnlyWidensForAVisitor) {
  for (const char* const filter : {"", "Tasks"}) {
    YcGantt chart(support::testLook());
    chart.SetSize(1200, 300);
    for (const auto& [id, start, end] : {std::tuple("1", 10, 20), std::tuple("2", 30, 40)})
      chart.InsertNodeRecord({id, "", march(start), march(end)});
    chart.EndLoading();
    if (*filter) chart.SetDataFilter(chart.FilterCollection().FilterByName(filter));
    const auto post = [&](YcRequest fields) {
      YcRequest request;
      // A request's fields carry the ID of the control before their name, which tells the control
      // that they are meant for it.
      for (const auto& [name, value] : fields) request[chart.ID() + '.' + name] = value;
      chart.HandleRequest(request);
    };
    // Drags the bar of node 2 by its middle and returns its new end. The place is asked for each
    // time, since the bar or the scale may have moved.
    const auto dragBy = [&](int pixels) {
      const YcRect diagram = chart.ComponentRect(YcComponentType::ycDiagramComponent);
      const auto bar = chart.NodeByID("2").GetPositionInView(
          YcViewReferencePoint::ycVRPTopLeft, YcNodeReferencePoint::ycNRPCenterCenter);
      const int x = diagram.Left + bar->X, y = diagram.Top + bar->Y;
      post({{"cmd", "mouseldown"}, {"x", std::to_string(x)}, {"y", std::to_string(y)}});
      post({{"cmd", "mouselup"}, {"x", std::to_string(x + pixels)}, {"y", std::to_string(y)}});
      return std::get<DateTime>(chart.NodeByID("2").DataField(kEnd));
    };
    EXPECT_LT(dragBy(-80), march(40));
    // The end of the bar went back by about a week, but the range keeps the 40 + 3 from before.
    // Only the drag to the right, past the old end, makes it wider.
    EXPECT_EQ(chart.VisibleProjectEnd(), march(43)) << filter;
    const DateTime end = dragBy(200);
    EXPECT_GT(end, march(41));
    EXPECT_EQ(chart.VisibleProjectEnd(), end + std::chrono::days(3)) << filter;

    chart.NodeByID("2").SetMarked(true);
    post({{"cmd", "key"}, {"key", "88"}, {"control", "1"}});
    EXPECT_FALSE(chart.NodeByID("2"));
    // The visitor has removed the last node, and still nothing shrinks.
    EXPECT_EQ(chart.VisibleProjectEnd(), end + std::chrono::days(3)) << filter;
    const YcNode first = chart.NodeByID("1");
    first.SetDataField(kName, "Survey");
    first.Update();
    // This change comes from the program and not from the visitor, so the range is drawn in to 20
    // + 3.
    EXPECT_EQ(chart.VisibleProjectEnd(), march(23)) << filter;
  }
}

// Whoever sees the other tasks goes on seeing them, and nothing is left of it.
TEST(Picture, ASlipInTheYearIsSoonMended) {
  for (const int tasks : {3, 60}) {
    for (const char* const slip : {"2007-03-01", "2072-03-01"}) {
      for (const bool hasScrolled : {false, true}) {
        SCOPED_TRACE(std::to_string(tasks) + ", " + slip + (hasScrolled ? ", scrolled" : ""));
        YcGantt chart(testLook());
        chart.SetSize(900, 300);
        addStaircase(chart, tasks);
        chart.RenderPng();
        if (hasScrolled) chart.ScrollToDate(march(9999), YcHorizontalAlignment::ycRightAligned);
        // Scrolled to the far right, the last task is the one in sight; otherwise it is the
        // second.
        const std::string other = hasScrolled ? std::to_string(tasks) : "2";
        const auto look = [&] {
          return std::tuple(chart.VisibleProjectStart(), chart.VisibleProjectEnd(),
                            placeOf(chart, other).X);
        };
        typeIntoCell(chart, kStart, "2027-03-01");
        // Taken only after the right date has been typed once, so that both looks compared come
        // from the same kind of input.
        const auto before = look();
        typeIntoCell(chart, kStart, slip);
        const int width = chart.ComponentRect(ycDiagramComponent).Width();
        EXPECT_TRUE(placeOf(chart, other).X >= 0 && placeOf(chart, other).X < width);
        // The wrong year lies 20 or 45 years away and stretches the range accordingly.
        EXPECT_GT(chart.VisibleProjectEnd() - chart.VisibleProjectStart(), std::chrono::years(19));
        typeIntoCell(chart, kStart, "2027-03-01");
        // The end is typed as well, as the slip in the start may have moved it.
        typeIntoCell(chart, kEnd, "2027-03-06");
        chart.RenderPng();
        EXPECT_EQ(look(), before);
      }
    }
  }
}

TEST(Picture, TheRangeFollowsTheFieldsOfTheLayers) {
  YcGantt chart(support::testLook());
  const YcDataDefinitionTable fields =
      chart.DataDefinition().DataDefinitionTable(YcDataTableType::ycMaindata);
  const YcDataDefinitionField due = fields.CreateDataDefinitionField("Due");
  due.SetType(YcDataDefinitionFieldType::ycDefFieldDateTimeType);
  // The new field comes last in the record, so its date is the ninth value.
  chart.InsertNodeRecord({"1", "Survey", march(10), march(20), {}, {}, {}, {}, march(40)});
  chart.EndLoading();
  for (const auto& [field, end] : {std::pair(due.Index(), 43), std::pair(int{kEnd}, 23)}) {
    // The end of the range comes from the field that the layers use: 40 + 3 with the new one, 20 +
    // 3 with the usual one.
    for (const YcLayer& layer : chart.LayerCollection()) layer.SetEndDataFieldIndex(field);
    EXPECT_EQ(chart.VisibleProjectEnd(), march(end));
  }
}

TEST(Picture, TheRangeFollowsDatesOfAnotherTable) {
  YcGantt chart(support::testLook());
  chart.SetExtendedDataTablesEnabled(true);
  const YcDataTable phases = chart.DataTableCollection().Add("Phases");
  const YcDataTableFieldCollection fields = phases.DataTableFieldCollection();
  const YcDataTableField id = fields.Add("ID");
  id.SetPrimaryKey(true);
  const YcLayer task = chart.LayerCollection().LayerByName("Task");
  // Adds one date field for the start and one for the end, named after the number of fields so
  // far: "Date1" and "Date2". The layer "Task" takes its dates from them.
  for (const auto set : {&YcLayer::SetStartDataFieldIndex, &YcLayer::SetEndDataFieldIndex}) {
    const YcDataTableField date = fields.Add("Date" + std::to_string(fields.Count()));
    date.SetType(YcDataTableFieldType::ycDataTableFieldDateTimeType);
    (task.*set)(date.DataFieldIndex());
  }
  // The field "Team" now holds the ID of a phase, so "p" in the node leads to the dates of that
  // phase.
  chart.DataTableCollection()
      .DataTableByIndex(0)
      .DataTableFieldCollection()
      .DataTableFieldByName("Team")
      .SetRelationshipFieldIndex(id.DataFieldIndex());
  phases.DataRecordCollection().Add({"p", march(8), march(14)});
  chart.InsertNodeRecord({"1", "Task", march(8), march(14), 5, 0, "", "p"});
  chart.EndLoading();

  const YcDataRecord phase = phases.DataRecordCollection().DataRecordByID("p");
  for (const int end : {90, 20}) {
    // Only the phase is changed, never the node, whose own end stays at march(14). The range must
    // follow all the same, to 93 and then to 23.
    phase.SetDataField(2, march(end));
    phase.Update();
    EXPECT_EQ(chart.VisibleProjectEnd(), march(end + 3));
  }
}

TEST(Picture, TheScaleEndsBehindTheLongestLabelOfTheLastDay) {
  YcGantt chart(testLook());
  chart.SetSize(900, 300);
  chart.InsertNodeRecord({"first", "Survey", march(-40), march(-1)});
  for (int i = 0; i < 400; ++i) {
    // The one long label is far below the rows in sight. The scale has to allow for it although it
    // hasn't been shown.
    const char* const name = i == 200 ? "Handover of the whole house with its garden" : "M";
    chart.InsertNodeRecord({std::to_string(i), name, march(9), march(9)});
  }
  chart.EndLoading();
  chart.ScrollToDate(march(3000), YcHorizontalAlignment::ycRightAligned);
  const auto endOfLabel = chart.NodeByID("200").GetPositionInView(
      YcViewReferencePoint::ycVRPTopLeft, YcNodeReferencePoint::ycNRPCenterRight);
  EXPECT_LE(endOfLabel->X, chart.ComponentRect(ycDiagramComponent).Width());
}

TEST(Picture, TheScaleBeginsBeforeTheLabelsOfTheFirstBars) {
  YcGantt chart(support::testLook());
  // Puts the name to the left of the bar, where it needs room before the first date.
  chart.LayerCollection()
      .LayerByName("Task")
      .Format()
      .CopyFormatField(YcFormatFieldPosition::ycOutsideLeftOf, 0)
      .SetTextDataFieldIndex(kName);
  const auto startWith = [&](const char* id, const char* name, const FieldValue& day) {
    chart.InsertNodeRecord({id, name, day, march(60)});
    chart.EndLoading();
    EXPECT_GE(chart.NodeByID(id)
                  .GetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                                     YcNodeReferencePoint::ycNRPTopLeft)
                  ->X,
              0)
        << name;
    return chart.VisibleProjectStart();
  };
  // A short name fits into the usual three days, 50 - 3. The long one needs more, so the scale
  // begins earlier until that node is deleted.
  EXPECT_EQ(startWith("1", "A", march(50)), march(47));
  EXPECT_LT(startWith("2", "Survey of the whole building", march(50)), march(45));
  chart.NodeByID("2").Delete();
  EXPECT_EQ(chart.VisibleProjectStart(), march(47)) << "the long label has gone";
  chart.SuspendUpdate(true);
  chart.SetVisibleProjectEnd(march(2000));
  // The distant end must not swell the room for the label: from march(20) it may take less than 30
  // days. The place is asked for while updates are still suspended.
  EXPECT_GT(startWith("3", "Permission for the whole building", march(20)), march(-10));
}

TEST(Picture, TheScaleStandsStillWhereOnlyTheLoadIsShown) {
  YcGantt chart = smallPlan(testLookWith("[LayoutAttributes]\nBarDiagramVisible=NO\n"));
  chart.HistogramCollection().FirstHistogram().SetVisible(true);
  chart.RenderPng();
  const YcNode node = chart.NodeByID("1");
  for (const char* const name : {"Survey", "Soil", "Permission"}) {
    node.SetDataField(kName, name);
    node.Update();
    // No labels are shown without the diagram, so names of any length leave the start at 1 - 3.
    EXPECT_EQ(chart.VisibleProjectStart(), march(-2)) << name;
  }
}

TEST(Picture, TheRangeOfAnOutlineForgetsTheDatesOfANewParent) {
  YcGantt chart(support::testLook());
  chart.GroupNodes(true);
  chart.InsertNodeRecord({"1", "Parent", march(1), march(40), {}, {}, "1"});
  chart.EndLoading();
  // The code "1.1" turns node 1 into a parent. Its own dates, 1 to 40, no longer count, and the
  // range closes around the child.
  chart.InsertNodeRecord({"2", "Child", march(10), march(20), {}, {}, "1.1"});
  chart.EndLoading();
  EXPECT_EQ(chart.VisibleProjectStart(), march(7));
  EXPECT_EQ(chart.VisibleProjectEnd(), march(23));
}

// Under suspension both changes arrive together, and the number of rows is 3 before and after. The
// new row must be noticed nevertheless, as it is when the changes come one by one.
TEST(Picture, ANewRowGetsItsLineThoughOneAboveItGoes) {
  const auto picture = [](bool suspended) {
    YcGantt chart = smallPlan();
    chart.SuspendUpdate(suspended);
    chart.InsertNodeRecord({"4", "New", march(2), march(4)});
    chart.DeleteNodeRecord({"2"});
    return chart.RenderPng();
  };
  EXPECT_TRUE(areSame(picture(true), picture(false)));
}

TEST(Picture, ShowsHowMuchIsDoneOfMoreThanACentury) {
  constexpr int kHalf = 60 * 365;
  YcGantt chart(support::testLook());
  chart.YcErrorOccurred([](auto& error) { ADD_FAILURE() << error.Text; });
  chart.SetSize(1000, 240);
  // The bar lasts 43,800 days, or more than 3.7 billion seconds, which is beyond a signed number
  // of 32 bits. Half of it is done.
  chart.InsertNodeRecord({"1", "Cathedral", march(-19'000), march(2 * kHalf - 19'000), {}, 50});
  chart.EndLoading();
  // The view begins 20 days before the middle of the bar, so the done part should reach 20 * 11 =
  // 220 pixels into it.
  chart.ScrollToDate(march(kHalf - 19'020), YcHorizontalAlignment::ycLeftAligned);
  const YcRect diagram = chart.ComponentRect(ycDiagramComponent);
  const YcRect middleOfBar{diagram.Left, diagram.Top + 14, diagram.Right, diagram.Top + 16};
  EXPECT_NEAR(Png(chart.RenderPng()).boxOf(kDoneColor, middleOfBar).value().Width(), 220, 35);
}

TEST(Picture, AnEndThatIsSetFollowsTheNodesOnlyWithoutADate) {
  YcGantt chart = smallPlan();
  chart.SetVisibleProjectStart(march(5));
  chart.InsertNodeRecord({"4", "Long", march(-100), march(100)});
  chart.EndLoading();
  // A start that was set holds against the earlier node, while the free end goes on to 100 + 3.
  EXPECT_EQ(chart.VisibleProjectStart(), march(5));
  EXPECT_EQ(chart.VisibleProjectEnd(), march(103));

  chart.SetVisibleProjectEnd(march(50));
  // Start and end may not be equal, and the refused value leaves the old start in place.
  EXPECT_THROW(chart.SetVisibleProjectStart(march(50)), YcOutOfRangeException);
  EXPECT_EQ(messageOf<YcOutOfRangeException>([&] { chart.SetVisibleProjectEnd(march(40000)); }),
            "Value is out of range. (2136-09-04 00:00:00)");
  // Ends that were set are part of the configuration, so a chart without any nodes has them too.
  const YcGantt again(chart.ConfigurationStorage());
  EXPECT_EQ(std::pair(again.VisibleProjectStart(), again.VisibleProjectEnd()),
            std::pair(march(5), march(50)));

  // No date frees one end and leaves the other fixed. Once both are free, the range is that of the
  // nodes again.
  chart.SetVisibleProjectEnd(kNoDate);
  EXPECT_EQ(chart.VisibleProjectStart(), march(5));
  EXPECT_EQ(chart.VisibleProjectEnd(), march(103));
  chart.SetVisibleProjectStart(kNoDate);
  EXPECT_EQ(chart.VisibleProjectStart(), march(-103));
  chart.DeleteNodeRecord({"4"});
  EXPECT_EQ(chart.VisibleProjectStart(), march(-2));
}

}  // namespace
}  // namespace support
