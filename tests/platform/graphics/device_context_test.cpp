/*
 * Checks that flipped shapes cancel out when drawn twice, and that a context can be found by its
 * handle until its destructor has run.
 */
#include "platform/graphics/device_context.h"

#include <gtest/gtest.h>

#include <array>

#include "platform/graphics/pixel_dump.h"

namespace platform {
namespace {

TEST(BitmapContext, FlippedLinesVanishWhenDrawnAgain) {
  Bitmap bitmap(8, 5);
  BitmapContext context(bitmap);
  context.flipRectangle({0, 0, 6, 5}, white);
  context.flipLines(std::array{Point{7, 4}, Point{7, -1'000'000'000}}, white, {1, 1});
  bitmap.fill({1, 1, 1, 1}, white);
  for (int y = 0; y < 5; ++y) {
    // Makes the pixels opaque, so that the dump tells black from white and shows none as
    // transparent.
    for (int x = 0; x < 8; ++x) bitmap.row(y)[x] |= 0xFF000000;
  }
  EXPECT_EQ(dump(bitmap),
            "wwwwww#w\n"
            "ww###w##\n"
            "w####w#w\n"
            "w####w##\n"
            "wwwwww#w\n");
  // The same calls again undo the first ones. What remains is the pixel filled in between, which
  // no flipped line crosses.
  context.flipRectangle({0, 0, 6, 5}, white);
  context.flipLines(std::array{Point{7, 4}, Point{7, -1'000'000'000}}, white, {1, 1});
  EXPECT_EQ(boxOf(bitmap, white), (Rect{1, 1, 1, 1}));
}

TEST(DeviceContext, IsFoundByItsHandleWhileItLives) {
  Bitmap bitmap(1, 1);
  Handle handle = 0;
  {
    BitmapContext context(bitmap);
    handle = context.handle();
    EXPECT_EQ(DeviceContext::find(handle), &context);
  }
  EXPECT_EQ(DeviceContext::find(handle), nullptr);
}

}  // namespace
}  // namespace platform
