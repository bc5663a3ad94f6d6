/*
 * Checks what phantoms of several kinds have in common: clipping of their lines, drawing in
 * several windows at once, their attribute numbers and their removal. The window tests keep the
 * pixels of a pane as they were before the phantom and compare them after drawing, scrolling,
 * repainting and removal. Two panes on the same chart show whether a phantom drawn through one
 * view also appears in, and disappears from, the other.
 */
#include <gtest/gtest.h>

#include <optional>
#include <random>

#include "drag_scene.h"
#include "engine/core/chart/chart_system.h"
#include "engine/feedback/figure.h"
#include "support/attribute_cases.h"
#include "support/pane.h"
#include "vocabulary/frame.h"

namespace support {
namespace {

using engine::Figure;

// The border belongs to the rectangle, and a kept piece retains its direction. The line from (50,
// 50) to (-50, 0) falls one unit for every two, so it leaves at x = 10 with y = 30. The one past
// the corner has x + y = 15 throughout, while the nearest corner has 20.
TEST(ClipLine, KeepsWhatLiesInTheRectangle) {
  const struct {
    const char* what;
    Figure::Stroke line;
    // Empty if no part of the line is inside.
    std::optional<Figure::Stroke> kept;
  } cases[] = {
      {"through two corners", {{0, 0}, {100, 100}}, {{{10, 10}, {90, 90}}}},
      {"backwards, from inside", {{50, 50}, {-50, 0}}, {{{50, 50}, {10, 30}}}},
      {"along an edge", {{90, 0}, {90, 200}}, {{{90, 10}, {90, 90}}}},
      {"past a corner", {{0, 15}, {15, 0}}, {}},
      {"beside it", {{0, 5}, {100, 5}}, {}},
  };
  for (const auto& c : cases)
    EXPECT_EQ(engine::clipLine(c.line, {10, 10, 90, 90}), c.kept) << c.what;
}

// Shows the chart from its first cell on.
struct DragPane : Pane {
  explicit DragPane(const Gantt& gantt)
      : Pane(gantt.chart.create<ViewAttr>(ViewKind::chart), 400, 150) {
    view.set(ViewAttr::startAt, gantt.cell(1, 1)).set(ViewAttr::zoomTo, kFullZoom);
    // Brings the pane's pixels in line with the position and zoom just set.
    update();
  }
};

// Two equal panes over one chart. The bar must be declared before them, and since the link is
// added after they are built, both are updated once more in the constructor.
struct PhantomInWindows : testing::Test, DragScene {
  PhantomInWindows() {
    addLink(node, bar(4, "Mon 15:00", "Tue 12:00", office));
    first.update();
    second.update();
  }

  // Makes a phantom that is already grabbed at Mon 10:00 but not yet drawn. The rubber kinds get
  // neither a node nor links.
  TestPhantom make(PhantomKind kind, PhantomDrawing drawing) const {
    const auto phantom = chart.create<PhantomAttr>(kind)
                             .set(PhantomAttr::drawing, drawing)
                             .set(PhantomAttr::lineColor, Color::cyan);
    if (kind == PhantomKind::node)
      phantom.set(NodePhantomAttr::node, node).set(NodePhantomAttr::showsLinks, true);
    return phantom.set(PhantomAttr::startAt, pointAt("Mon 10:00", 2));
  }

  const Object<NodeAttr> node = bar(2, "Mon 08:00", "Mon 14:00", office);
  DragPane first{*this};
  DragPane second{*this};
};

TEST_F(PhantomInWindows, LeavesNoTraceWhateverHappensMeanwhile) {
  // The fixed seed makes each run take the same steps, so a failing one can be repeated.
  std::mt19937 random(30);
  const auto upTo = [&](int end) { return static_cast<int>(random() % end); };
  // One picture serves for both panes, as they have the same size and show the same part of the
  // chart.
  const std::vector<uint32_t> before = first.pixels();

  for (const PhantomKind kind :
       {PhantomKind::rubberRect, PhantomKind::rubberLine, PhantomKind::node}) {
    for (const PhantomDrawing drawing : {PhantomDrawing::flipsPixels, PhantomDrawing::byPainter}) {
      SCOPED_TRACE(testing::Message() << "kind " << int(kind) << ", drawing " << int(drawing));
      chart.set(ChartAttr::keepsExtents, kind == PhantomKind::node);
      const TestPhantom phantom = make(kind, drawing);
      phantom.set(PhantomAttr::addView, first.view).set(PhantomAttr::addView, second.view);
      // The first draw is at the grabbed point, the second moves the phantom away from it.
      check(ycDrawPhantom(client, first.view, phantom, pixelOf("Mon 10:00"), middleOf(2)));
      check(ycDrawPhantom(client, first.view, phantom, 260, 80));
      for (Pane* const pane : {&first, &second}) {
        pane->update();
        // Makes sure that the phantom is visible in both panes. Otherwise the checks for traces
        // would pass without anything having been drawn.
        EXPECT_NE(pane->pixels(), before);
      }

      for (int step = 0; step < 12; ++step) {
        Pane& pane = upTo(2) ? first : second;
        // x runs from -30 to 429 and y from -20 to 179, so the pointer also leaves the pane of 400
        // by 150 on every side.
        const int x = upTo(460) - 30, y = upTo(200) - 20;
        switch (step % 4) {
          case 0:
            check(ycDrawPhantom(client, pane.view, phantom, x, y));
            break;
          case 1:
            // Repaints only a part of the pane, which may cut through the phantom.
            pane.repaint({upTo(200), upTo(70), 200, 80});
            break;
          case 2:
            // Scrolls one pane by up to 59 pixels while the other stays where it is.
            pane.view.set(ViewAttr::left, left + upTo(60) * pixel);
            break;
          default:
            // The attribute moveTo is one of the rubber kinds, so a node's phantom has nothing to
            // do in this step.
            if (kind == PhantomKind::node) break;
            phantom.set(RubberAttr::moveTo,
                        positionAt(chart, Coordinates::device, x, y, pane.view));
        }
        // Checked after each step and in both panes, since an action in one must not spoil the
        // other.
        ASSERT_TRUE(first.hasNoTraces() && second.hasNoTraces()) << "step " << step;
      }
      // Undoes the scrolling, without which the panes could not equal the picture taken at the
      // start.
      for (Pane* const pane : {&first, &second}) pane->view.set(ViewAttr::left, left);
      check(phantom.remove());
      for (Pane* const pane : {&first, &second}) {
        pane->update();
        EXPECT_TRUE(pane->pixels() == before);
      }
    }
  }
}

TEST_F(PhantomInWindows, StandsWhenFrozenAndGoesWhenHidden) {
  const std::vector<uint32_t> before = first.pixels();
  const TestPhantom phantom = make(PhantomKind::rubberRect, PhantomDrawing::flipsPixels);
  check(ycDrawPhantom(client, first.view, phantom, 260, 80));
  const std::vector<uint32_t> drawn = first.pixels();
  // As long as the phantom is shown, even an attribute without influence on its look, such as the
  // user value, is refused.
  EXPECT_EQ(phantom.trySet(PhantomAttr::lineColor, Color::red), Result::phantomIsShown);
  EXPECT_EQ(phantom.trySet(PhantomAttr::userValue, 1), Result::phantomIsShown);

  phantom.set(PhantomAttr::visibility, PhantomVisibility::frozen);
  // A frozen phantom still follows the pointer in its rectangle, which now reaches to 300, while
  // the pixels remain those drawn at 260.
  check(ycDrawPhantom(client, first.view, phantom, 300, 100));
  EXPECT_TRUE(first.pixels() == drawn && drawn != before);
  EXPECT_EQ(rectOf(phantom, chart).x2, left + 300 * pixel);

  phantom.set(PhantomAttr::visibility, PhantomVisibility::hidden);
  // Hiding erases the phantom, and its attributes can be set again.
  EXPECT_TRUE(first.pixels() == before);
  EXPECT_EQ(phantom.trySet(PhantomAttr::lineColor, Color::red), Result::ok);
}

TEST_F(PhantomInWindows, OutlivesViewsAndForeignCharts) {
  const std::vector<uint32_t> before = first.pixels();
  // The phantom belongs to a chart of its own and is shown in the views of another, so it must
  // cope with the end of views that its chart does not own.
  const auto otherChart = project.create<ChartAttr>(ChartKind::bar);
  const auto phantom = otherChart.create<PhantomAttr>(PhantomKind::rubberLine)
                           .set(PhantomAttr::drawing, PhantomDrawing::flipsPixels)
                           .set(PhantomAttr::lineColor, Color::cyan);
  phantom.set(PhantomAttr::addView, first.view).set(PhantomAttr::addView, second.view);
  check(ycDrawPhantom(client, first.view, phantom, 260, 80));
  check(first.view.remove());
  // Erased from the pane whose view is gone, and still standing in the other.
  EXPECT_TRUE(first.pixels() == before && second.pixels() != before);
  check(chart.remove());
  EXPECT_TRUE(second.pixels() == before);
  // Both views it was shown in are gone by now. The phantom is still usable and draws in a view of
  // its own chart.
  check(ycDrawPhantom(client, otherChart.create<ViewAttr>(ViewKind::chart), phantom, 10, 10));
}

TEST(RubberLine, RunsThroughThePointerFromEdgeToEdge) {
  const Gantt gantt;
  const auto line = gantt.chart.create<PhantomAttr>(PhantomKind::rubberLine)
                        .set(RubberLineAttr::direction, LineDirection::vertical)
                        .set(PhantomAttr::lineType, LineType::solid)
                        .set(PhantomAttr::lineColor, Color::red);
  // The pointer's y is 70 each time. A vertical line takes just its x from the pointer.
  const auto drawnAt = [&](int x) {
    check(ycDrawPhantom(gantt.client, gantt.view, line, x, 70));
    return gantt.paint().boxOf(0xFF0000);
  };
  // Without a starting point the line runs over the full height, whose last pixel is height - 1.
  EXPECT_EQ(drawnAt(150), (Picture::Box{150, 0, 150, gantt.height - 1}));
  // Of this position only y = 40 matters, where the line now begins. Its x of 5 is ignored.
  line.set(RubberLineAttr::setLineStart,
           positionAt(gantt.chart, Coordinates::device, 5, 40, gantt.view));
  EXPECT_EQ(drawnAt(160), (Picture::Box{160, 40, 160, gantt.height - 1}));

  line.set(PhantomAttr::erase).set(PhantomAttr::positioning, PhantomPositioning::inCells);
  line.set(PhantomAttr::startAt, positionAt(gantt.chart, Coordinates::device, 5, 35, gantt.view));
  // In cells the ends jump to the middles of rows: y = 35 to that of row 2 and the pointer's 70 to
  // that of row 3. The x of 80 becomes 50.
  EXPECT_EQ(drawnAt(80), (Picture::Box{50, Gantt::middleOf(2), 50, Gantt::middleOf(3)}));
}

// Ids, kinds and results are written as bare numbers here. The other tests use the names and would
// not notice if an enumerator got another value, which applications relying on the numbers would.
TEST(PhantomAttributes, HaveTheirIds) {
  const Gantt gantt;
  // Checks the defaults that the kinds share before the phantom goes on to its own list, where
  // they are changed.
  const auto create = [&](int kind) {
    const auto phantom = gantt.chart.create<PhantomAttr>(kind);
    expectReadings(phantom, {{/*kind*/ 1203, kind},
                             {/*visibility*/ 25, 1},
                             {/*lineColor*/ 14, 8},
                             {/*lineType*/ 15, 4},
                             {/*drawing*/ 1876, -1},
                             {/*anchorTime*/ 1136, -1},
                             {/*startTime*/ 1869, -1},
                             {/*startTimeWithoutDst*/ 1870, -1},
                             {/*endTime*/ 1871, -1},
                             {/*endTimeWithoutDst*/ 1872, -1}});
    return phantom;
  };
  TestPhantom none;
  // An unknown kind is refused with a result of its own.
  EXPECT_EQ(gantt.chart.tryCreate(7, none), 161);
  // Objects to be used as values below. The rectangle serves both where one is accepted and where
  // another type is required.
  const Handle position = gantt.cell(2, 2), rect = gantt.chart.create<RectAttr>();

  // clang-format off
  expectAttributes(create(2), {{/*positioning*/ 3, 2}, {/*positioning*/ 3, 3, 5}, {/*lineColor*/ 14, -1}, {/*lineType*/ 15, 118}, {/*lineType*/ 15, 6, 5}, {/*lineType*/ 15, 99, 5}, {/*mode*/ 18, 10}, {/*mode*/ 18, 11, 5}, {/*drawingOrder*/ 60, -1000}, {/*drawingOrder*/ 60, 1001, 0, -1000}, {/*visibility*/ 25, 2, 0, 0}, {/*visibility*/ 25, 3, 0, 1}, {/*visibility*/ 25, 4, 5}, {/*stored1199*/ 1199, 2, 5}, {/*drawing*/ 1876, 2}, {/*scrolling*/ 1909, 1}, {/*userValue*/ 200, 77}, {/*direction*/ 19, 1, 4}, {/*clipRect*/ 22, rect, 4}, {/*addView*/ 1784, gantt.view}, {/*lineColor*/ 14, 3, 162}, {/*mode*/ 18, 1}, {/*removeView*/ 1785, gantt.view}, {/*lineColor*/ 14, 3}});
  expectAttributes(create(3), {{/*direction*/ 19, 1128}, {/*direction*/ 19, 1129}, {/*direction*/ 19, 2, 5}, {/*clipRect*/ 22, rect}, {1409, 1, 4}});
  expectAttributes(create(153), {{/*point*/ 6, 4}, {/*showsMarker*/ 1118, 1}, {/*snapsToGrid*/ 1706, 0}, {/*snapsToGrid*/ 1706, 2, 5}, {/*curve*/ 7, rect, 2}});
  expectAttributes(create(129), {{7, gantt.chart.create<FrameAttr>(FrameKind::plain)}, {7, 0}});
  expectReadings(create(104), {{/*region*/ 1421, 1425}, {/*orthogonalRoute*/ 1428, 1}, {/*showsBox*/ 1538, 1}, {/*sideOfClusterBorder*/ 1588, 32}});
  expectAttributes(create(105), {{/*region*/ 1421, 1427}, {/*region*/ 1421, 0, 0, 1426}, {/*showsRoute*/ 10, 1}, {/*orthogonalRoute*/ 1428, 0}, {/*staysOnSection*/ 1536, 1}, {/*showsBox*/ 1538, 0}, {/*lines*/ 1430, 2}, {/*lines*/ 1430, 3, 5}, {/*snapsBetweenRows*/ 1409, 1}, {/*snapsBetweenColumns*/ 1410, 1}, {/*stopsAtClusterBorders*/ 1587, 1}});

  const auto node = create(101);
  // The order counts: the layer is removed and then added again, and the readings below rely on it
  // being there at the end. Naming the phantom as its own master is accepted but leaves it without
  // one.
  expectAttributes(node, {{/*node*/ 7, gantt.addBar(2, 1, 3)}, {/*showsLinks/showsLinksOf*/ 10, 1}, {/*showsLinks/showsLinksOf*/ 10, gantt.project.create<StructureAttr>(2)}, {/*showsEachOfList*/ 16, 1}, {/*showsEachOfList*/ 16, 2, 5}, {/*timeUnitCount*/ 23, 4}, {/*addLayer*/ 31, 0, 5}, {/*onlyLayer*/ 135, gantt.layer}, {/*removeLayer*/ 32, gantt.layer}, {/*addLayer*/ 31, gantt.layer}, {/*calendar*/ 139, 0}, {/*intervalCalendar*/ 1113, rect, 11}, {/*intervalSnapping*/ 1114, 1116}, {/*intervalSnapping*/ 1114, 1, 5}, {/*durationSource*/ 1267, 1268}, {/*durationSource*/ 1267, 1, 5}, {/*dropsOnLinksOnly*/ 1413, 1}, {/*showsDropArrow*/ 1419, 0}, {/*durationAsDrawn*/ 1605, 1}, {/*master*/ 1843, node, 0, 0}, {/*linksAtPorts*/ 1880, 2, 0, 0}, {/*subject*/ 1884, rect}, {/*phantomLayer*/ 1885, gantt.layer}, {/*timeBandAt*/ 1888, position}, {/*keepsGrab*/ 1889, 1}, {/*snapsToNotches*/ 1907, 1}, {/*notchDistance*/ 1908, 9}, {/*showsSubject*/ 1934, 0}, {/*leavesOutSymbols*/ 24081, 1}});
  expectReadings(node, {{/*firstLayer*/ 33, gantt.layer}, {/*nextLayer*/ 34, 0}, {/*lowerLimit*/ 1839, -1}, {/*upperLimit*/ 1840, -1}, {/*isBetweenRows*/ 1411, 0}, {/*isBetweenColumns*/ 1412, 0}, {/*isOnLink*/ 1414, 0}, {/*insertPosition*/ 1828, 0}, {/*insertPositionOfCopy*/ 1829, 0}});
  // clang-format on
}

TEST(Phantoms, EndAlthoughTheyShowThemselvesOrTheirChart) {
  const Client client;
  const auto project = client.create<ProjectAttr>();
  const auto chart = project.create<ChartAttr>(ChartKind::bar);
  // Reaches into the engine behind the client, as the handles can't tell whether an object is left
  // over in its lists.
  const auto& system = engine::YcChartSystem::of(&client.system());
  const auto phantom = chart.create<PhantomAttr>(PhantomKind::node);
  // The phantom is its own node, so its removal comes back to itself and still has to end.
  check(phantom.set(NodePhantomAttr::node, phantom).remove());
  EXPECT_TRUE(system.phantoms.empty());
  // Here the subject is the chart that owns the phantom. Removing the project has to take both
  // down in spite of the circle.
  chart.create<PhantomAttr>(PhantomKind::node).set(NodePhantomAttr::subject, chart);
  check(project.remove());
  EXPECT_TRUE(system.getCharts().empty());
}

}  // namespace
}  // namespace support
