#include "ui/print/preview_geometry.h"

#include <gtest/gtest.h>

#include "ui/print/page_setup.h"

namespace ui {
namespace {

constexpr Size kUpright{21000, 29700};

TEST(PreviewGeometry, PagesFitTheWindowAndNeverVanish) {
  const PageGrid six = arrangePages({800, 640}, 2, 3, kUpright);
  EXPECT_EQ(six.rectOf(4), (Rect{254, 430, 141, 200}));
  EXPECT_EQ(six.pageAt({260, 440}), 4);
  EXPECT_EQ(six.pageAt({260, 425}), std::nullopt);
  EXPECT_EQ(six.pagesTouching({390, 200, 20, 30}), (std::vector{0, 1, 2, 3}));

  const PageGrid crowd = arrangePages({800, 600}, 3, 5000, kUpright);
  EXPECT_EQ(crowd.page, (Size{1, 1}));
  EXPECT_EQ(crowd.pagesTouching({0, 0, 800, 600}).size(), 1800u);
  EXPECT_EQ(arrangePages({800, 600}, 0, 0, kUpright).pageAt({1, 1}), std::nullopt);
}

TEST(PreviewGeometry, ZoomStepsToTens) {
  const struct {
    int from, up, down;
  } cases[] = {{100, 110, 90}, {95, 110, 80}, {300, 300, 290}, {10, 20, 10}};
  for (const auto& c : cases) {
    EXPECT_EQ(steppedZoom(c.from, true), c.up);
    EXPECT_EQ(steppedZoom(c.from, false), c.down);
  }
}

TEST(PreviewGeometry, ABandHasTheProportionsOfItsPageAndMapsIntoTheChart) {
  const Rect drawn{10, 10, 100, 200};
  EXPECT_EQ(proportionalBand({20, 20}, {60, 30}, drawn, true), (Rect{20, 20, 41, 81}));
  EXPECT_EQ(proportionalBand({60, 30}, {20, 20}, drawn, true), (Rect{50, 10, 11, 21}));
  EXPECT_EQ(bandInChart({60, 110, 50, 100}, drawn, {0, 0, 1000, 100'000'000}),
            (Rect{500, 50'000'000, 500, 50'000'000}));
  EXPECT_TRUE(bandInChart(drawn, {}, drawn).empty());
}

TEST(PageMargins, LeaveAMillimetre) {
  using Margins = PageSetup::Margins;
  EXPECT_EQ(marginsWithRoom({20000, 0, 1000, 0}, PageSetup::left, kUpright, {}),
            (Margins{19900, 0, 1000, 0}));
  EXPECT_EQ(marginsWithRoom({0, 40000, 0, 500}, PageSetup::bottom, kUpright, {0, 300, 0, 400}),
            (Margins{0, 28500, 0, 400}));
}

}  // namespace
}  // namespace ui
