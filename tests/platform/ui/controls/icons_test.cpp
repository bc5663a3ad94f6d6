/*
 * Draws icons into small bitmaps, once for a window from left to right and once for one from right
 * to left, and compares the two pictures to see which icons turn round.
 */
#include "platform/ui/controls/icons.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "platform/graphics/device_context.h"

namespace controls {
namespace {

platform::Bitmap pictureOf(Icon icon, bool rightToLeft) {
  TopWindow window;
  window.rightToLeft = rightToLeft;
  platform::Bitmap picture(24, 24, platform::Bitmap::Format::rgb);
  picture.clear(Theme::kGround);
  platform::BitmapContext context(picture);
  drawIcon(*context.graphics(), window, icon, {0, 0, 24, 24});
  return picture;
}

// Expects pictures of equal size and compares red alone. In a mirror, column 0 of 24 is held
// against column 23.
bool areAlike(const platform::Bitmap& one, const platform::Bitmap& other, bool asInAMirror) {
  for (int y = 0; y < one.height(); ++y) {
    for (int x = 0; x < one.width(); ++x) {
      const int there = asInAMirror ? one.width() - 1 - x : x;
      const int difference =
          platform::redOf(one.pixel(x, y)) - platform::redOf(other.pixel(there, y));
      if (std::abs(difference) > 20) return false;  // smooth edges differ by less
    }
  }
  return true;
}

TEST(Icons, PointForwardsFromRightToLeftToo) {
  const struct {
    Icon icon;
    bool turns;
  } cases[] = {{Icon::last, true},
               {Icon::sizeAtEnd, true},
               {Icon::filledArrowEnd, true},
               {Icon::insertLeft, false},
               {Icon::checkAll, false}};
  for (const auto& [icon, turns] : cases) {
    const platform::Bitmap usual = pictureOf(icon, false), mirrored = pictureOf(icon, true);
    // Both checks are needed: a symmetrical icon would pass the first whether it was turned or
    // not.
    EXPECT_TRUE(areAlike(usual, mirrored, turns)) << static_cast<int>(icon);
    EXPECT_FALSE(areAlike(usual, mirrored, !turns)) << static_cast<int>(icon);
  }
}

}  // namespace
}  // namespace controls
