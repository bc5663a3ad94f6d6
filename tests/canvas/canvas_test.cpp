/*
 * Pins down how a canvas turns world coordinates into device coordinates and back, with scale,
 * zoom, scrolled origins, borders, margins and the direction of y all taking part. The tests set
 * these up on a PlainCanvas and compare exact integers, since a different rounding moves what is
 * drawn by a unit. Margins come from printer properties that are handed over by pointer and can
 * still change afterwards, so it matters when the canvas reads them.
 */
#include "canvas/canvas.h"

#include <gtest/gtest.h>

#include <limits>

#include "canvas/plain_canvas.h"
#include "canvas/print/printer_properties.h"

namespace canvas {
namespace {

using foundation::Local;

constexpr std::int32_t largest = std::numeric_limits<std::int32_t>::max();
constexpr std::int32_t smallest = std::numeric_limits<std::int32_t>::min();

TEST(Canvas, MapsTheWorldToTheDevice) {
  const struct {
    const char* what;
    double scale;
    std::int32_t level;  // that is scrolled to `position`
    std::int32_t position;
    std::int32_t world;
    std::int32_t device;
  } cases[] = {
      {"half as large", 0.5, 0, 0, 1000, 500},
      {"rounds down", 0.5, 0, 0, 999, 499},
      {"a whole unit that binary fractions miss", 0.1, 0, 0, 30, 3},
      {"the rounding counts from level -1", 0.3, -1, 5, 7, 1},
      {"other levels only move", 0.3, 0, 5, 7, 0},
      {"left of the origin", 0.5, 0, 100, 99, -1},
      {"beyond 32 bits", 1e9, 0, 0, 1000, largest},
      {"beyond 32 bits to the left", 1e9, 0, 0, -1000, smallest},
  };
  for (const auto& c : cases) {
    Local<PlainCanvas> canvas;
    canvas.setScale({c.scale, c.scale});
    canvas.setOrigin(c.level, {c.position, c.position});
    const PointDv device = canvas.wdToDv({c.world, c.world});
    EXPECT_EQ(device, (PointDv{c.device, c.device})) << c.what;
  }
}

TEST(Canvas, LeavesOutTheBorderAtZero) {
  Local<PlainCanvas> canvas;
  canvas.setDeviceOrigin({100, 200});
  canvas.set(KlCanvas::hasBorders, true);
  canvas.setBorderShown(Side::left, 1);
  canvas.setBorderShown(Side::top, 1);
  canvas.setBorderWidth(Side::top, 7);

  // The left border is 4 wide without being told and the top one 7, so world 1 lands at 100 + 1 +
  // 4 and 200 + 1 + 7, while world 0 stays at the device origin.
  EXPECT_EQ(canvas.wdToDv({0, 0}), (PointDv{100, 200}));
  EXPECT_EQ(canvas.wdToDv({1, 1}), (PointDv{105, 208}));
  EXPECT_EQ(canvas.dvToWd({105, 208}), (PointWd{1, 1}));
  // Once x is scrolled, world 0 counts the border again: 100 - 10 + 4 = 94. The y axis is not
  // scrolled and still leaves it out.
  canvas.setOrigin(0, {10, 0});
  EXPECT_EQ(canvas.wdToDv({0, 0}), (PointDv{94, 200})) << "scrolled to the side only";
}

TEST(Canvas, MirrorsTheWorldWhereYGrowsUpwards) {
  Local<PlainCanvas> canvas;
  canvas.set(KlCanvas::yUpwards, true);
  // The mirror needs the extent, as y becomes 1000 - y.
  canvas.setExtentWd({2000, 1000});
  EXPECT_EQ(canvas.wdToDv({5, 0}), (PointDv{5, 1000}));
  EXPECT_EQ(canvas.wdToDv({5, 1000}), (PointDv{5, 0}));
  EXPECT_EQ(canvas.dvToWd({5, 1000}), (PointWd{5, 0}));
}

TEST(Canvas, ShiftsTheWorldByTheMarginsOfThePage) {
  KlTGISystem* const system = newSystem();
  Local<KlPrinterProperties> properties(system, pngPagesOutput);
  Local<PlainCanvas> canvas(system);
  canvas.setPrinterProperties(&properties);
  canvas.set(KlCanvas::hasMargins, true);
  canvas.setSize(10000, 8000);
  canvas.setZoom(0.5);

  // Margins keep their size on the device, so a zoom of 0.5 doubles them in world units: left and
  // right take 1500 + 1000 = 2500 of the device width, but 2500 / 0.5 = 5000 of the world.
  EXPECT_EQ(canvas.wdToDv({0, 0}), (PointDv{1500, 1000}));
  EXPECT_EQ(canvas.dvToWd({1500, 1000}), (PointWd{0, 0}));
  EXPECT_EQ(canvas.getExtentWd(), (SizeWd{20001 - 5000, 16001 - 4000}));
  EXPECT_EQ(canvas.getRectDv(KlCanvas::withoutMargins), (AreaDv{1500, 1000, 7500, 6000}));
}

TEST(Canvas, AnswersTheSameMarginThroughoutADrawingPass) {
  KlTGISystem* const system = newSystem();
  Local<KlPrinterProperties> properties(system, pngPagesOutput);
  Local<PlainCanvas> canvas(system);
  EXPECT_EQ(canvas.getMarginWd(Side::left), 0);
  canvas.setPrinterProperties(&properties);
  const auto margins = [&](std::int32_t left) { properties.setReservedMargins({left, 0, 0, 0}); };

  canvas.beginDrawing();
  // Only its address serves, as a graphics that is not null.
  int anything = 0;
  canvas.setGraphics(reinterpret_cast<platform::Graphics*>(&anything));
  EXPECT_EQ(canvas.getMarginWd(Side::left), 1500);
  margins(3000);
  EXPECT_EQ(canvas.getMarginWd(Side::left), 1500);
  // Another beginDrawing is what makes the canvas read the margins again.
  canvas.beginDrawing();
  EXPECT_EQ(canvas.getMarginWd(Side::left), 3000);
  canvas.setGraphics(nullptr);
  margins(0);
  EXPECT_EQ(canvas.getMarginWd(Side::left), 1500);
}

TEST(Canvas, FitsTheWorldIntoItsArea) {
  const struct {
    const char* what;
    SizeDv area;
    SizeWd world;
    bool atMostOne;
    double zoom;
  } cases[] = {
      {"the width decides", {500, 900}, {1000, 1000}, false, 0.5},
      {"the height decides", {900, 250}, {1000, 1000}, false, 0.25},
      {"small charts grow", {500, 500}, {100, 100}, false, 5},
      {"but not beyond their size", {500, 500}, {100, 100}, true, 1},
      {"an area without width", {0, 500}, {1000, 1000}, false, 0.5},
      {"no area at all", {0, 0}, {1000, 1000}, false, 1},
  };
  for (const auto& c : cases) {
    Local<PlainCanvas> canvas;
    canvas.setSize(c.area.width, c.area.height);
    // No row expects this zoom, so the first fit has something to change and returns true, and the
    // second finds it in place and returns false.
    canvas.setZoom(0.125);
    EXPECT_TRUE(canvas.fitZoom(c.atMostOne, c.world)) << c.what;
    EXPECT_EQ(canvas.getZoom(), c.zoom) << c.what;
    EXPECT_EQ(canvas.getZooms(), (Factors{c.zoom, c.zoom})) << c.what;
    EXPECT_FALSE(canvas.fitZoom(c.atMostOne, c.world)) << c.what;
  }
}

TEST(Canvas, KeepsAZoomForEachAxisUnlessTheyAreTied) {
  Local<PlainCanvas> canvas;
  canvas.setSize(999, 499);
  canvas.setIsotropicZoom(false);
  canvas.fitZoom(false, {333, 998});
  EXPECT_EQ(canvas.getZooms(), (Factors{3, 0.5}));
  EXPECT_EQ(canvas.getZoom(), 0.5);
  // Both axes grow by the same factor, 1 / 0.5 = 2, which turns 3 into 6. The targets 0 and -2 are
  // ignored.
  canvas.zoomTo(1);
  canvas.zoomTo(0);
  canvas.zoomTo(-2);
  EXPECT_EQ(canvas.getZooms(), (Factors{6, 1}));
  canvas.setIsotropicZoom(true);
  EXPECT_EQ(canvas.getZooms(), (Factors{1, 1}));
  EXPECT_EQ(canvas.getExtentWd(), (SizeWd{999, 499}));
}

TEST(Canvas, ConvertsLengthsTowardsZero) {
  Local<PlainCanvas> canvas;
  canvas.setScale({0.75, 1});
  canvas.setZoom(0.5);
  // 10 * 0.75 * 0.5 = 3.75 loses its fraction on both sides of zero, unlike a point, which would
  // round -3.75 down to -4.
  EXPECT_EQ(canvas.lengthWdToDvX(10), 3);
  EXPECT_EQ(canvas.lengthWdToDvX(-10), -3);
  EXPECT_EQ(canvas.lengthDvToWdX(3), 8);
  EXPECT_EQ(canvas.lengthDvToWdX(-3), -8);
  canvas.setScale({0, 1});
  EXPECT_EQ(canvas.lengthDvToWdX(5), largest);
  EXPECT_EQ(canvas.lengthDvToWdX(0), 0);
}

// Pages of bitmaps keep their margins when the type loses its page mode.
TEST(Canvas, KnowsFromItsTypeWhatThePageHas) {
  Local<PlainCanvas> canvas;
  const auto flags = [&](std::int32_t type) {
    canvas.setOutputType(type);
    return std::pair(canvas.has(KlCanvas::hasMargins), canvas.has(KlCanvas::enhancedDrawing));
  };
  EXPECT_EQ(flags(printerOutput), std::pair(true, true));
  EXPECT_EQ(flags(pngOutput), std::pair(false, true));
  EXPECT_EQ(flags(wmfOutput), std::pair(false, false));
  EXPECT_EQ(flags(emfOutput), std::pair(false, true));
  EXPECT_EQ(flags(pngPagesOutput), std::pair(false, true));
  EXPECT_EQ(canvas.getOutputKind(), pngOutput);
  // Each call builds on the state that the previous one left, so the order matters: pngOutput had
  // no margins after printerOutput, but has them after pngPagesOutput.
  EXPECT_EQ(flags(pngOutput), std::pair(true, true));
}

}  // namespace
}  // namespace canvas
