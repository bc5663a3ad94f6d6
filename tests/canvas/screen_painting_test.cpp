// Whole pictures: what must not depend on how they are painted.

#include <gtest/gtest.h>

#include <algorithm>
#include <thread>
#include <vector>

#include "platform/graphics/image_codec.h"
#include "screen_picture.h"

namespace canvas {
namespace {

using platform::Bitmap;
using platform::Rect;

constexpr int width = 200, height = 120;

// Something of everything, in world units of 1/22 pixel; all of it reaches out of the picture.
void drawChart(KlPainter& painter, KlTGISystem& system, int variant = 0) {
  painter.setFont(new KlFont(&system, 2, 10, u"Arial", variant % 4));
  int place = 0;
  for (const int pattern : {1, 5, 7, 44, 52, 2012, 2033}) {
    // The steps are no multiples of 22, so the shapes start at different fractions of a pixel: 137
    // units are about 6.2 pixels. That brings rounding into the comparisons.
    const std::int32_t x = 137 * place, y = 411 * place;
    painter.setFillAttributes({static_cast<std::uint16_t>(pattern), 5, 6});
    painter.setLineAttributes({static_cast<std::int16_t>(place % 3 + 1)});
    painter.drawRectWd({x, y, x + 3500 + 100 * variant, y + 300}, allEdges | allCorners, -place);
    painter.drawTextInRectWd(u"Dig a hole", {x, y, x + 1800, y + 350}, {textCentered, 0, 1});
    ++place;
  }
  for (const int type : {2, 3, 5, 105, 118}) {
    // The first loop leaves place at 7, so this runs through 500, 1000 and so on up to 2500.
    const std::int32_t at = 500 * (++place - 7);
    painter.setLineAttributes(
        {static_cast<std::int16_t>(type % 3 + 1), static_cast<std::uint8_t>(type)});
    painter.drawLineWd({-9000, at}, {9000, at});
    painter.drawLineWd({at, 9000}, {at, -9000});
    painter.drawLineWd({at, -300}, {at + 2000, 3000});
    painter.drawArcWd({at, at, at + 1000, at + 700}, 20, 250);
  }
}

TEST(ScreenPainting, ScrolledPicturesMatch) {
  constexpr int distance = 13;
  const auto painted = [](int scrolled) {
    auto picture = std::make_unique<ScreenPicture>(width, height, 1);
    // The origin moves by whole pixels, 22 * 13 = 286 units. A distance with a fraction of a pixel
    // could round differently and the pictures would not have to match.
    picture->canvas.setOrigin(0, {22 * scrolled, 22 * scrolled});
    picture->canvas.visibleBands = {0, 0, 10000, 10000};
    drawChart(*picture->painter, *picture->system);
    return picture;
  };
  const auto before = painted(0), after = painted(distance);
  for (int y = 0; y < height - distance; ++y) {
    // Row y of the scrolled picture has to equal row y + 13 of the other one from column 13 on,
    // which leaves 187 columns and 107 rows to compare.
    const std::uint32_t* const row = before->bitmap.row(y + distance) + distance;
    ASSERT_TRUE(std::equal(row, row + width - distance, after->bitmap.row(y))) << y;
  }
}

TEST(ScreenPainting, APartIsPaintedAsItWasInTheWhole) {
  ScreenPicture picture(width, height, 1);
  KlPainter& painter = *picture.painter;
  const auto paint = [&] { drawChart(painter, *picture.system); };
  paint();
  const Bitmap whole = picture.bitmap;
  for (const RectDv part : {RectDv{30, 20, 97, 41}, {0, 55, 3, 119}, {150, 0, 151, 90}}) {
    // The clip is set before clearing, so that only the part is emptied. The comparison covers the
    // full bitmap and therefore also notices a repaint that changes pixels outside the part.
    const KlPainter::Clip before = painter.setClipRect(part);
    picture.graphics.clear(0);
    paint();
    painter.restoreClip(before);
    // The start of row height serves as the end of the pixels, which needs rows that follow each
    // other without a gap.
    EXPECT_TRUE(std::equal(whole.row(0), whole.row(height), picture.bitmap.row(0))) << part.x1;
  }
}

TEST(ScreenPainting, ManyClientsDrawAtTheSameTime) {
  const auto paint = [](int variant) {
    ScreenPicture picture(width, height, 1);
    drawChart(*picture.painter, *picture.system, variant);
    std::vector<std::byte> file;
    encodeImage(picture.bitmap, platform::ImageKind::png, [&file](std::span<const std::byte> part) {
      file.insert(file.end(), part.begin(), part.end());
    });
    return file;
  };
  constexpr int clients = 8;
  std::vector<std::byte> pictures[clients];
  {
    // The threads are joined when this block ends, so the pictures are complete before they are
    // read below.
    std::vector<std::jthread> threads;
    for (int i = 0; i < clients; ++i) {
      // i is captured by value because the loop goes on while the thread runs; each thread writes
      // just its own element of pictures.
      threads.emplace_back([&, i] { pictures[i] = paint(i); });
    }
  }
  // The same variants painted again one after the other are the reference.
  for (int i = 0; i < clients; ++i) EXPECT_EQ(pictures[i], paint(i)) << i;
}

}  // namespace
}  // namespace canvas
