/*
 * Drags records of a curve with a phantom and compares the position the engine reports, and the
 * red pixels it draws, with the expected ones. `grab` adds a fresh curve, starts a phantom at a
 * device point and draws it there; later calls of `dragTo` move that same phantom.
 */
#include <gtest/gtest.h>

#include "drag_scene.h"
#include "engine/raster/position.h"
#include "support/scale_chart.h"

namespace support {
namespace {

uint32_t day(int number) { return localTime(2014, 1, 1 + number); }

// Day n lies at pixel 10 n, value v at 100 − 10 v.
struct CurvePhantom : testing::Test, ScaleChart {
  CurvePhantom() : ScaleChart(day(0), day(80), 220) { paint(400, 110); }

  // A point of -1 leaves the choice of the record to the engine, which goes by x and y.
  TestPhantom grab(CurveKind kind, DragMode mode, int x, int y, int32_t point = -1) {
    const auto curve = addCurve(
        cell, kind,
        {{day(10), 2}, {day(20), 5}, {day(30), 3}, {day(50), 7}, {day(60), 1}, {day(70), 4}});
    const auto phantom =
        chart.create<PhantomAttr>(PhantomKind::curve)
            .set(CurvePhantomAttr::curve, curve)
            .set(CurvePhantomAttr::point, point)
            .set(PhantomAttr::mode, mode)
            .set(PhantomAttr::lineType, LineType::solid)
            .set(PhantomAttr::lineColor, Color::red)
            .set(PhantomAttr::startAt, positionAt(chart, Coordinates::device, x, y, view));
    dragTo(phantom, x, y);
    return phantom;
  }
  const engine::YcCurvePointPosition& read(const TestPhantom& phantom, int32_t attribute) {
    const auto position = chart.create<PositionAttr>(PositionKind::curvePoint);
    phantom.read(attribute, position);
    return client.engineObject<engine::YcCurvePointPosition>(position);
  }
  const engine::YcCurvePointPosition& dragTo(const TestPhantom& phantom, int x, int y) {
    check(ycDrawPhantom(client, view, phantom, x, y));
    return read(phantom, PhantomAttr::currentPosition);
  }
  std::optional<Picture::Box> drawn() { return Picture(client, view, 400, 110).boxOf(0xFF0000); }

  const Cell cell = addHistogram(0, 10, 220).cell;
};

TEST_F(CurvePhantom, StopsShortOfItsNeighbours) {
  const auto phantom = grab(CurveKind::line, DragMode::horizontal, 201, 51);
  EXPECT_EQ(phantom.get(CurvePhantomAttr::point), 1);
  // The neighbours at pixels 100 and 300 hold the point one pixel off on either side.
  EXPECT_EQ(dragTo(phantom, 0, 90).devicePoint, (canvas::PointDv{101, 50}));
  EXPECT_EQ(dragTo(phantom, 390, 10).devicePoint, (canvas::PointDv{299, 50}));
  const auto& moved = dragTo(phantom, 251, 14);
  // The grab was one pixel right of the record and that distance is kept: pointer 251 means pixel
  // 250, day 25. A pixel is 8640 seconds, so the tolerance of 1000 would show the difference.
  EXPECT_NEAR(moved.key, day(25), 1000);
  EXPECT_EQ(moved.value, 5);
}

TEST_F(CurvePhantom, TakesValuesOfTheGridAndOfItsBand) {
  const auto phantom = grab(CurveKind::capacity, DragMode::vertical, 260, 50);
  EXPECT_EQ(dragTo(phantom, 100, 23).value, 8);
  // Pixel 23 is value 7.7, which the grid rounds to 8, at pixel 20. The box reaches down to pixel
  // 80, the value 2 of the record before.
  EXPECT_EQ(drawn(), (Picture::Box{200, 20, 300, 80}));
  EXPECT_EQ(dragTo(phantom, 100, 500).value, 0);
  EXPECT_EQ(read(phantom, PhantomAttr::currentPosition).key, day(20));

  phantom.set(PhantomAttr::erase).set(CurvePhantomAttr::snapsToGrid, false);
  EXPECT_NEAR(dragTo(phantom, 100, 23).value, 7.7, 0.05);
}

TEST_F(CurvePhantom, GrabsTheRightRecordInAScrolledView) {
  // The view now starts at chart pixel 380, so x 270 is pixel 650, x 190 is 570 and x 220 is 600,
  // where the record of day 60 lies.
  view.set(ViewAttr::left, 380 * 22);
  for (const auto& [kind, x] :
       {std::pair(CurveKind::capacity, 270), {CurveKind::step, 190}, {CurveKind::line, 220}}) {
    const auto phantom = grab(kind, DragMode::free, x, 90);
    const auto& grabbed = read(phantom, PhantomAttr::startPosition);
    EXPECT_EQ(std::pair(grabbed.key, grabbed.value), std::pair(day(60), 1.0)) << int(kind);
    check(phantom.remove());
  }
  grab(CurveKind::line, DragMode::free, 50, 50, 0);  // out of sight
  grab(CurveKind::line, DragMode::free, 200, 5);     // beside the curve
  EXPECT_FALSE(drawn());
}

}  // namespace
}  // namespace support
