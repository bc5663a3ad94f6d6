/*
 * Combines rectangles into regions and checks the rectangles that result, their order included.
 */
#include "platform/graphics/region.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

std::vector<Rect> parts(const Region& region) {
  return {region.rectangles().begin(), region.rectangles().end()};
}

TEST(Region, CombinesRectangles) {
  // Each case starts from the square of 10 x 10. Excluding a hole leaves bands from top to bottom,
  // the middle one split into the parts left and right of the hole; rectangles that touch are
  // joined into one.
  const struct {
    const char* what;
    Combine how;
    Rect rect;
    std::vector<Rect> parts;
  } cases[] = {
      {"replace", Combine::replace, {5, 5, 2, 2}, {{5, 5, 2, 2}}},
      {"intersect", Combine::intersect, {5, 5, 20, 2}, {{5, 5, 5, 2}}},
      {"intersect with nothing in common", Combine::intersect, {10, 0, 5, 5}, {}},
      {"unite, touching", Combine::unite, {10, 0, 5, 10}, {{0, 0, 15, 10}}},
      {"exclude a hole",
       Combine::exclude,
       {4, 4, 2, 2},
       {{0, 0, 10, 4}, {0, 4, 4, 2}, {6, 4, 4, 2}, {0, 6, 10, 4}}},
      {"exclude all", Combine::exclude, {-1, -1, 99, 99}, {}},
  };
  for (const auto& c : cases) {
    Region region({0, 0, 10, 10});
    region.combine(c.rect, c.how);
    EXPECT_EQ(parts(region), c.parts) << c.what;
    EXPECT_EQ(region.empty(), c.parts.empty()) << c.what;
  }
}

TEST(Region, KeepsAHoleInTheUnlimitedPlaneWhenMoved) {
  Region region;
  region.combine({0, 0, 10, 10}, Combine::exclude);
  region.translate(100, 0);
  EXPECT_TRUE(region.contains({5, 5}));
  EXPECT_FALSE(region.contains({105, 5}));

  // The hole now covers columns 100 to 109 from row 0 on, so of the rows -5 to 4 just the five
  // above it remain.
  region.combine({100, -5, 10, 10}, Combine::intersect);
  EXPECT_EQ(region, Region({100, -5, 10, 5}));
}

}  // namespace
}  // namespace platform
