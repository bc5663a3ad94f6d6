/*
 * Checks how a KlTGISystem looks up, adds and shares colours and works out the size of a pixel.
 * Colours are reached by index: the palette counts up from 0, temporary colours lie at -1000 and
 * below, and -1 stands for none. Print colours lie over the palette and take effect once switched
 * on. sharePalette joins several systems to one table, which lasts until the last of them is gone.
 */
#include "canvas/graphics_system.h"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

#include "foundation/error_code.h"
#include "foundation/time/base_system.h"

namespace canvas {
namespace {

using foundation::errorOf;
using foundation::Local;

constexpr KlColor orange(255, 128, 0);

TEST(GraphicsSystem, FindsColoursByTheirIndex) {
  Local<KlTGISystem> system;
  const KlColor white(255, 255, 255);
  system.setColorAtIndex(-1000, orange);
  system.setColorAtIndex(-40'000, white);
  system.setColorAtIndex(5000, white);
  system.setColorAtIndex(-5, white);
  // An index may arrive as an unsigned 16-bit number, so 65535 means -1 and 64536 means -1000. For
  // -40,000 there is no such form: its low 16 bits are 25,536, an ordinary positive index.
  const struct {
    const char* what;
    std::int32_t index;
    KlColor color;
  } cases[] = {
      {"of the palette", 1, white},
      {"beyond its end", 70'000, white},
      {"none", -1, KlColor()},
      {"none in 16 bits", 65535, KlColor()},
      {"none cannot be set", -5, KlColor()},
      {"temporary", -1000, orange},
      {"temporary in 16 bits", 65536 - 1000, orange},
      {"temporary, more than 16 bits", -40'000, white},
      {"temporary, not set", -1001, KlColor()},
  };
  for (const auto& c : cases) EXPECT_EQ(system.getColorAtIndex(c.index), c.color) << c.what;

  EXPECT_EQ(errorOf([&] { system.getColorAtIndex(18); }), 185);
  system.setLenientColorLookup(true);
  EXPECT_EQ(system.getColorAtIndex(18), KlColor(0, 0, 0));
}

TEST(GraphicsSystem, AddsColoursToFreePlaces) {
  Local<KlTGISystem> system;
  EXPECT_EQ(system.findOrAddColor(KlColor(0, 0, 0)), 0);
  // The second argument is where the search starts, so the black at 0 is passed over for the one
  // at 8. In the same way orange is stored again at 20 although 17 has it.
  EXPECT_EQ(system.findOrAddColor(KlColor(0, 0, 0), 1), 8);
  EXPECT_EQ(system.findOrAddColor(orange), 17);
  EXPECT_EQ(system.findOrAddColor(orange, 20), 20);
  EXPECT_EQ(system.findOrAddColor(KlColor(1, 2, 3)), 18) << "the gap that this left";

  // Fills the whole table, so that no place is free. Index 712 holds (200, 2, 0), since 712 = 2 *
  // 256 + 200.
  for (int i = 0; i < KlTGISystem::maximumColors; ++i) {
    system.setColorAtIndex(i, KlColor(i % 256, i / 256, 0));
  }
  EXPECT_EQ(system.findOrAddColor(KlColor(200, 2, 0)), 2 * 256 + 200);
  for (const KlColor color : {KlColor(200, 2, 1), KlColor(128, 0, 0, 0), KlColor()}) {
    EXPECT_EQ(system.getColorAtIndex(system.findOrAddColor(color)), color) << "without a place";
  }
  EXPECT_EQ(system.getColorAtIndex(1023), KlColor(255, 3, 0));
}

TEST(GraphicsSystem, PrintsWithColoursOfItsOwn) {
  Local<KlTGISystem> system;
  system.setPrintColorAtIndex(3, orange);
  EXPECT_EQ(system.getPrintColorAtIndex(3), KlColor(255, 0, 0)) << "not switched on";
  system.setPrintColorsFlag(true);
  EXPECT_EQ(system.getPrintColorAtIndex(3), orange);
  EXPECT_EQ(system.getPrintColorAtIndex(2), KlColor(0, 0, 255));
  EXPECT_EQ(system.getPrintColorAtIndex(18), std::nullopt);
  EXPECT_EQ(system.getPrintColorAtIndex(-1), std::nullopt);
  EXPECT_EQ(system.findPrintColor(orange), 3);
  // Index 2 does print as blue, but that blue comes from the palette; the search covers the print
  // colours alone.
  EXPECT_EQ(system.findPrintColor(KlColor(0, 0, 255)), -1);
}

TEST(GraphicsSystem, SharesOnePaletteUntilTheLastClientGoes) {
  {
    Local<KlTGISystem> first;
    first.setColorAtIndex(3, orange);
    first.sharePalette(1);
    Local<KlTGISystem> second;
    second.sharePalette(1);
    EXPECT_EQ(second.getColorAtIndex(3), orange);
    second.setColorAtIndex(30, orange);
    EXPECT_EQ(first.getColorAtIndex(30), orange);
  }
  // Both clients ended with the block above, and the shared table with them, so this one starts
  // with the default red at 3.
  Local<KlTGISystem> later;
  later.sharePalette(1);
  EXPECT_EQ(later.getColorAtIndex(3), KlColor(255, 0, 0));
}

TEST(GraphicsSystem, LetsClientsJoinAndLeaveOnManyThreads) {
  std::vector<std::thread> threads;
  for (int i = 0; i < 8; ++i) {
    threads.emplace_back([] {
      for (int round = 0; round < 200; ++round) {
        Local<KlTGISystem> system;
        system.sharePalette(1);
        // ASSERT_EQ leaves just the lambda, so a failing thread still ends normally and can be
        // joined.
        ASSERT_EQ(system.getColorAtIndex(1), KlColor(255, 255, 255));
      }
    });
  }
  for (std::thread& thread : threads) thread.join();
}

TEST(GraphicsSystem, TellsTheSizeOfAPixel) {
  // Most sizes are whole units: 96 dots per inch give 2540 / 96 = 26.46, kept as 26. The small
  // diagonal of 7 keeps its fraction, 9.17.
  const struct {
    std::int8_t diagonal;
    Factors pixel;
  } cases[] = {
      {17, {22, 22}},  // 240 mm on 1080 rows, in whole units
      {7, {99 * 100.0 / 1080, 99 * 100.0 / 1080}},
      {0, {26, 26}},   // the display's own 508 x 286 mm
      {-1, {26, 26}},  // 96 dots per inch
      {-100, {25, 25}},
  };
  Local<foundation::KlBaseSystem> base;
  Local<KlTGISystem> system;
  system.setSubsystemObj(&base);
  for (const auto& c : cases) {
    system.setScreenDiagonal(c.diagonal);
    EXPECT_EQ(system.getPixelSizeWd(), c.pixel) << int{c.diagonal};
    EXPECT_EQ(base.pixelHeight(), c.pixel.y) << int{c.diagonal};
  }
}

}  // namespace
}  // namespace canvas
