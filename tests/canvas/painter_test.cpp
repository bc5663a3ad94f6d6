/*
 * Checks what a KlPainter draws for rectangles, lines, frames, texts and page marks. The painter
 * under test writes drawing calls down as lines of text; taken() hands that text over and empties
 * it, so a check sees what was drawn since the one before. The canvas begins with one pixel per
 * unit, so both kinds of coordinates agree until a test sets a scale or zoom. The polygon tests at
 * the end need no painter.
 */
#include "canvas/painter.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <sstream>
#include <vector>

#include "canvas/figures/polygon.h"
#include "canvas/plain_canvas.h"
#include "canvas/print/page_marks.h"
#include "canvas/recording_painter.h"
#include "foundation/error_code.h"
#include "platform/ui/window.h"

namespace canvas {
namespace {

using foundation::errorOf;
using foundation::Local;

class Painter : public testing::Test {
 protected:
  Painter() { canvas_.setSize(1000, 1000); }

  // The painter is built from the address of the canvas, so the canvas has to be declared first:
  // members are built in this order and destroyed in reverse.
  Local<PlainCanvas> canvas_;
  Local<RecordingPainter> painter_{&canvas_};
};

TEST_F(Painter, InsetsRectanglesPastTheirBorderLines) {
  const RectWd box{10, 10, 19, 14};
  // A line of width w takes (w + 1) / 2 off at the left and top and w / 2 + 1 at the right and
  // bottom, in whole numbers: width 4 moves 10 to 12 and 19 to 16. alternativeInsets swaps the two
  // amounts. Edges must not cross: at width 30 the left goes to 25, and the right, which would be
  // 19 - 16 = 3, is raised to 25.
  const struct {
    const char* what;
    std::int16_t width;
    std::uint32_t flags;
    RectDv inside;
  } cases[] = {
      {"a line of 1", 1, allInsets, {11, 11, 18, 13}},
      {"of 2, the larger half outside at the left", 2, allInsets, {11, 11, 17, 12}},
      {"of 3", 3, allInsets, {12, 12, 17, 12}},
      {"of 4", 4, allInsets, {12, 12, 16, 12}},
      {"the other half", 2, allInsets | alternativeInsets, {12, 12, 18, 13}},
      {"one edge", 1, insetRight, {10, 10, 18, 14}},
      {"past a line that lies inside", 3, insetLeft | insetVisibleLeft, {15, 10, 19, 14}},
      {"never inside out", 30, allInsets, {25, 25, 25, 25}},
  };
  for (const auto& c : cases) {
    painter_.setLineAttributes({c.width, LineType::solid, 0, 0, 8});
    EXPECT_EQ(painter_.rectWdToDv(box, c.flags), c.inside) << c.what;
  }
}

TEST_F(Painter, InsetsVisibleEdgesOnly) {
  constexpr std::uint32_t visible =
      insetVisibleLeft | insetVisibleTop | insetVisibleRight | insetVisibleBottom;
  // The left and right edges lie on or past the border of the canvas, which is 1000 wide, so just
  // the top and bottom move by 1.
  EXPECT_EQ(painter_.rectWdToDv({0, 10, 2000, 20}, visible), (RectDv{0, 11, 2000, 19}));
  EXPECT_EQ(painter_.rectWdToDv({30, 20, 10, 10}, insetLeft | insetTop), (RectDv{11, 11, 30, 20}))
      << "corners in any order";
  EXPECT_EQ(painter_.rectWdToDv({30, 20, 10, 10}), (RectDv{30, 20, 10, 10}));
}

TEST_F(Painter, DrawsTheEdgesOfARectangleInOneGo) {
  // Edges that meet come as one polyline, while two opposite edges need a line each. The fill
  // comes first, or it would cover the edges.
  const struct {
    std::uint32_t flags;
    const char* drawn;
  } cases[] = {
      {0, "fill 1,2 8,9\n"},
      {allEdges, "fill 1,2 8,9\nframe 1,2 8,9\n"},
      {allEdges | noFill, "frame 1,2 8,9\n"},
      {edgeLeft | noFill, "line 1,2 1,9\n"},
      {edgeLeft | edgeTop | noFill, "polyline 8,2 1,2 1,9\n"},
      {edgeLeft | edgeRight | noFill, "line 8,9 8,2\nline 1,2 1,9\n"},
      {edgeLeft | edgeTop | edgeRight | noFill, "polyline 8,9 8,2 1,2 1,9\n"},
      {edgeLeft | edgeBottom | edgeRight, "fill 1,2 8,9\npolyline 1,2 1,9 8,9 8,2\n"},
  };
  for (const auto& c : cases) {
    painter_.drawRectWd({1, 2, 8, 9}, c.flags);
    EXPECT_EQ(painter_.taken(), c.drawn) << std::hex << c.flags;
  }
}

TEST_F(Painter, DrawsOneLineForARectangleWithoutHeightOrWidth) {
  painter_.drawRectWd({1, 5, 9, 5}, allEdges);
  EXPECT_EQ(painter_.taken(), "line 9,5 1,5\n");
  painter_.drawRectWd({5, 1, 5, 9}, allEdges);
  EXPECT_EQ(painter_.taken(), "line 5,1 5,9\n");
  painter_.drawRectWd({5, 1, 5, 9}, keepThin);
  EXPECT_EQ(painter_.taken(), "fill 5,1 5,9\n");
  painter_.drawRectWd({9, 1, 5, 9}, 0);
  EXPECT_EQ(painter_.taken(), "");
}

TEST_F(Painter, DrawsLinesAlongOneCoordinate) {
  // The high bits are values of one field, not flags to combine: 0x9000 contains the bit of
  // 0x8000, yet it keeps the second x instead of the second y.
  const struct {
    std::uint32_t flags;
    const char* drawn;
  } cases[] = {
      {0, "line 1,2 8,9\n"},      {0x7000, "line 1,2 8,2\n"}, {0x8000, "line 1,9 8,9\n"},
      {0x9000, "line 8,2 8,9\n"}, {0xC000, "line 1,2 1,9\n"}, {uncutLine, "line 1,2 8,9 style 2\n"},
  };
  for (const auto& c : cases) {
    painter_.drawLineWd({1, 2}, {8, 9}, c.flags);
    EXPECT_EQ(painter_.taken(), c.drawn) << std::hex << c.flags;
  }
}

TEST_F(Painter, KeepsDoubleLinesApart) {
  painter_.drawDoubleLineWd({10, 0}, {10, 50}, 4);
  EXPECT_EQ(painter_.taken(), "line 14,0 14,50\nline 6,0 6,50\n");
  // At this scale 1000 + 4 and 1000 - 4 would both round to pixel 10 and the lines would merge.
  // They must end up two pixels apart, with one free between them.
  canvas_.setScale({0.01, 0.01});
  painter_.drawDoubleLineWd({1000, 0}, {1000, 5000}, 4);
  EXPECT_EQ(painter_.taken(), "line 10,0 10,50\nline 8,0 8,50\n");
  painter_.drawDoubleLineWd({0, 1000}, {5000, 1000}, 4);
  EXPECT_EQ(painter_.taken(), "line 0,11 50,11\nline 0,9 50,9\n");
}

TEST_F(Painter, DrawsFramesRaisedOrSunken) {
  // The two halves share no point: the first ends at 1,7 and the second begins at 1,8.
  painter_.draw3DFrameWd({0, 0, 9, 9}, 0x40000F);
  EXPECT_EQ(painter_.taken(), "polyline 8,1 1,1 1,7\npolyline 1,8 8,8 8,2\n");
  painter_.draw3DFrameWd({0, 0, 9, 9}, edgeLeft);
  EXPECT_EQ(painter_.taken(), "line 0,0 0,9\n");
}

TEST_F(Painter, TurnsWhatLiesInARotatedArea) {
  painter_.setRotation({90, {100, 100}, {50, 30}});
  const PointWd corner = painter_.rotatePoint({100, 100});
  EXPECT_EQ(corner, (PointWd{149, 130}));
  EXPECT_EQ(painter_.rotatePoint({110, 100}), (PointWd{149, 119}));
  EXPECT_EQ(painter_.rotatePoint({100, 110}), (PointWd{160, 130}));
  const PointWd points[] = {{100, 100}, {110, 100}};
  // lessX and lessY take 1 off after the turn, so 149,130 becomes 148,129. Taken off before it,
  // they would shift the result along the turned axes.
  painter_.drawPolylineWd(points, openPolyline | lessX | lessY);
  EXPECT_EQ(painter_.taken(), "polyline 148,129 148,118\n");
}

TEST_F(Painter, GivesColoursForOnePass) {
  KlTGISystem& system = painter_.graphicsSystem();
  EXPECT_EQ(painter_.getNextTempColorIndex(KlColor(1, 2, 3)), -1000);
  EXPECT_EQ(painter_.getNextTempColorIndex(KlColor(4, 5, 6)), -1001);
  EXPECT_EQ(system.getColorAtIndex(-1001), KlColor(4, 5, 6));
  // The end of a pass starts the count again at -1000, so an index must not be kept for a later
  // pass.
  painter_.endDrawing();
  EXPECT_EQ(painter_.getNextTempColorIndex(KlColor(7, 8, 9)), -1000);
}

TEST_F(Painter, PutsItsAttributesBack) {
  const KlLineAttributes line{3, LineType::dashed, 0, 0, 5};
  painter_.setLineAttributes(line);
  {
    // The result needs a name: a temporary would be destroyed at once and put the attributes back
    // before they change.
    const auto saved = painter_.saveAttributes();
    painter_.setLineAttributes({});
    painter_.setFillAttributes({FillPattern::solidSecondColor, 1, 2, 3});
  }
  EXPECT_EQ(painter_.getLineAttributes(), line);
  EXPECT_EQ(painter_.getFillAttributes(), KlFillAttributes());
}

TEST_F(Painter, FindsSplitBarSymbolsByTheirArea) {
  painter_.setSplitBarArea(0, {5, 5, 0, 10});
  painter_.setSplitBarArea(3, {5, 5, 10, 10});
  // Areas are given by two corners, and touching counts: 10,10 is the last corner of area 3, while
  // 11 lies past it.
  EXPECT_EQ(painter_.findSplitBarArea({10, 10, 20, 20}), 3);
  EXPECT_EQ(painter_.findSplitBarArea({11, 10, 20, 20}), -1);
}

TEST_F(Painter, LacksWhatOnlySomePaintersHave) {
  EXPECT_EQ(errorOf([&] { painter_.drawBitmap(u"a.png", PointWd{}, SizeWd{}); }), 1004);
  EXPECT_EQ(errorOf([&] { painter_.KlPainter::moveTo({}); }), 1004);
  EXPECT_EQ(errorOf([&] { painter_.KlPainter::lineTo({}); }), 1004);
}

class PaintedText : public Painter {
 protected:
  PaintedText() { painter_.setFont(font_.get()); }

  // Digits of Arial are 1139 / 2048 em wide; here ten of them take 1693 units.
  foundation::Ref<KlFont> font_ = new KlFont(canvas_.getSystem(), 8, 10, u"Arial");
};

TEST_F(PaintedText, StandsWhereTheFlagsSay) {
  const RectWd box{0, 0, 1000, 1000};
  // Widths are rounded up: four digits take 677.1 units and count as 678, so centred text starts
  // at (1000 - 678) / 2 = 161. Five digits take 847 and fit, six would take about 1016.
  const struct {
    const char* what;
    std::u16string_view text;
    std::uint32_t flags;
    const char* drawn;
    RectWd taken;
  } cases[] = {
      {"top left", u"0123", 1, "text 0123 0,0\n", {0, 0, 678, 350}},
      {"centre", u"0123", textCentered | textMiddle, "text 0123 161,325\n", {161, 325, 839, 675}},
      {"bottom right",
       u"0123",
       textRight | textBottom,
       "text 0123 322,650\n",
       {322, 650, 1000, 1000}},
      {"as many as fit", u"0123456789", textFitted, "text 01234 0,0\n", {0, 0, 847, 350}},
      {"all or nothing", u"0123456789", textWhole, "", {0, 0, 0, 0}},
      {"first line", u"01\r23", textFirstLine, "text 01 0,0\n", {0, 0, 339, 350}},
      {"measured only", u"01", textNotDrawn, "", {0, 0, 339, 350}},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(painter_.drawTextInRectWd(c.text, box, {c.flags | textReportsRect}), c.taken)
        << c.what;
    EXPECT_EQ(painter_.taken(), c.drawn) << c.what;
  }
}

TEST_F(PaintedText, IsNeverCutInsideACharacter) {
  const std::u16string_view text = u"0\U0001F600\U0001F600";
  for (int width = 0; width < 1500; width += 10) {
    const std::size_t count = painter_.fitTextLength(text, width);
    // Each emoji is a pair of UTF-16 units, so the text has 1 + 2 + 2 of them and may be cut after
    // 0, 1, 3 or 5.
    EXPECT_TRUE(count == 0 || count % 2 == 1) << width;
    EXPECT_LE(painter_.getTextWidthWd(text.substr(0, count)), width) << width;
  }
  EXPECT_EQ(painter_.fitTextLength(text, -1), 0u);
}

TEST_F(Painter, MarksWhereToCutAPage) {
  // The marks keep their full size whatever the zoom, so drawCropMarks has to set the zoom aside
  // and put it back.
  canvas_.setZoom(0.5);
  drawCropMarks(painter_);
  const std::string marks = painter_.taken();
  EXPECT_EQ(std::count(marks.begin(), marks.end(), '\n'), 8);
  EXPECT_TRUE(marks.starts_with("line 0,-300 0,-100\nline -300,0 -100,0\n")) << marks;
  EXPECT_TRUE(marks.ends_with("line 1000,1300 1000,1100\nline 1300,1000 1100,1000\n")) << marks;
  EXPECT_EQ(canvas_.getZoom(), 0.5);
}

// Where the upper edge has marks.
TEST_F(Painter, MarksWhereToFoldAPoster) {
  // The last mark lies 500 past the right edge of the chart. At a width of 60000 the rest from
  // 37500 to 60500 is divided by three, 7666.67 each, which gives 45166 and 52833 once cut to
  // whole numbers.
  const struct {
    char form;
    std::int32_t width;
    std::vector<int> marks;
  } cases[] = {{'A', 17000, {-2500, 17500}},
               {'A', 19000, {-2500, 9500, 14500, 19500}},  // a part of 5 cm can still be folded
               {'A', 56400, {-2500, 18500, 37700, 56900}},
               {'A', 60000, {-2500, 18500, 37500, 45166, 52833, 60500}},
               {'A', 81100, {-2500, 18500, 37500, 56500, 69050, 81600}},
               {'B', 81100, {-2500, 16500, 35500, 54500, 68050, 81600}},
               {'C', 60000, {-500, 20500, 40500, 60500}}};
  for (const auto& c : cases) {
    const RectWd chart{0, 0, c.width, 30000};
    drawPosterMarks(painter_, c.form, 100, 0, chart, chart);
    std::vector<int> marks;
    std::istringstream lines(painter_.taken());
    for (std::string line; std::getline(lines, line);) {
      int x1, x2;
      // Picks the vertical lines that start at y = -600, above the chart; the order and repeats of
      // marks are evened out below.
      if (std::sscanf(line.c_str(), "line %d,-600 %d,-450", &x1, &x2) == 2 && x1 == x2) {
        marks.push_back(x1);
      }
    }
    std::sort(marks.begin(), marks.end());
    marks.erase(std::unique(marks.begin(), marks.end()), marks.end());
    EXPECT_EQ(marks, c.marks) << c.form << c.width;
  }
}

TEST_F(Painter, ShowsTheWindowAgainThatItHasHidden) {
  platform::Window window({0, 0, 10, 10});
  painter_.savedWindow = {window.handle(), {5, 6, 25, 16}};
  painter_.showSavedWindow();
  EXPECT_TRUE(window.visible());
  // The area is saved as two corners, but a window has a position and a size: 25 - 5 = 20 and 16 -
  // 6 = 10.
  EXPECT_EQ(window.bounds(), (platform::Rect{5, 6, 20, 10}));
  window.show(false);
  painter_.showSavedWindow();
  EXPECT_FALSE(window.visible()) << "once only";
}

TEST(Polygon, ContainsPoints) {
  // A square with a dent at the right.
  const PointWd polygon[] = {{0, 0}, {10, 0}, {5, 5}, {10, 10}, {0, 10}};
  // The two functions differ on the border: both accept 0,0, but 10,10 is enclosed without being
  // inside. The point 8,5 lies in the dent.
  const struct {
    int x, y;
    bool enclosed, inside;
  } cases[] = {{2, 5, true, true},    {8, 5, false, false},  {0, 0, true, true},
               {10, 10, true, false}, {11, 5, false, false}, {5, -1, false, false}};
  for (const auto& c : cases) {
    EXPECT_EQ(isPointEnclosed(polygon, {c.x, c.y}), c.enclosed) << c.x << ' ' << c.y;
    EXPECT_EQ(isPointInPolygon(polygon, {c.x, c.y}), c.inside) << c.x << ' ' << c.y;
  }
  EXPECT_FALSE(isPointEnclosed({}, {0, 0}));
}

}  // namespace
}  // namespace canvas
