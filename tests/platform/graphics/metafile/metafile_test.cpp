/*
 * Records drawings as EMF, EMF+, dual and WMF files and plays them back into bitmaps. Shared
 * helpers record a drawing in one of five kinds and walk through the records to check their
 * lengths, while other helpers build files record by record as foreign programs write them. What
 * is shown is compared with known pixels or with the same drawing made directly by the rasterizer.
 * The last tests turn to files that are damaged or ask for too much, which must end in ImageError
 * or be survived.
 */
#include <gtest/gtest.h>

#include <bit>
#include <cstring>
#include <string_view>

#include "platform/graphics/formats/byte_writer.h"
#include "platform/graphics/formats/image_codec.h"
#include "platform/graphics/metafile/emf/emf_plus_objects.h"
#include "platform/graphics/metafile/metafile_graphics.h"
#include "platform/graphics/metafile/metafile_picture.h"
#include "platform/graphics/metafile/wmf/wmf_format.h"
#include "platform/graphics/raster_graphics.h"

namespace platform {
namespace {

using Bytes = std::vector<std::byte>;

constexpr MetafileKind metafileKinds[] = {MetafileKind::emf, MetafileKind::emfPlus,
                                          MetafileKind::emfDual, MetafileKind::wmf,
                                          MetafileKind::placeableWmf};

// 100 x 50 units of a millimetre, drawn in tenths.
Bytes record(MetafileKind kind, const std::function<void(Graphics&)>& draw) {
  MetafileGraphics graphics(kind, {{1000, 500}, {10000, 5000}});
  // The file counts 1000 x 500 units, so one unit of the callers, a millimetre, is ten of them.
  graphics.scale(10, 10);
  draw(graphics);
  // Completes the file, so nothing can be drawn after it.
  return graphics.finish();
}

void drawSample(Graphics& graphics) {
  Bitmap image(4, 1);
  for (int x = 0; x < 4; ++x) image.setPixel(x, 0, x < 2 ? 0xFFFF00FF : 0xFF00FFFF);
  graphics.clear(0xFFFFFFFF);
  graphics.fillRectangle(Argb{0xFFFF0000}, {10, 10, 20, 20});
  // Lines and ground have the same green, so the pixel that is checked does not depend on how the
  // pattern lies.
  graphics.fillRectangle(Hatch{3, 0xFF00FF00, 0xFF00FF00}, {40, 10, 10, 10});
  graphics.drawLine({.color = 0xFF0000FF, .width = 4}, {10, 40}, {50, 40});
  graphics.drawImage(image, {60, 5, 20, 10}, {0, 0, 4, 1});
  graphics.drawImage(image, {60, 30, 10, 10}, {2, 0, 2, 1});
  // Magenta is the colour to leave out, so the left half shows the background and the right half
  // stays cyan.
  graphics.drawImage(image, {30, 5, 8, 4}, {0, 0, 4, 1}, {.transparent = 0xFFFF00FF});
  {
    // Gives back the old clip at the end of the block; otherwise the polygon and the text below
    // would be cut away.
    const SavedState saved(graphics);
    graphics.clipTo({60, 20, 5, 5});
    graphics.fillEllipse(Argb{0xFF123456}, {50, 10, 30, 30});
  }
  graphics.fillPolygon(Argb{0x80000000}, std::array<PointF, 3>{{{90, 10}, {99, 49}, {81, 49}}});
  graphics.drawText(u"Ä", Font::make(u"Arial", 10), 0xFF808000, PointF{52, 35});
}

std::uint32_t number(const Bytes& file, std::size_t at, std::size_t size = 4) {
  std::uint32_t value = 0;
  // The last byte is fetched with a check of its index, so reading beyond the end throws, and the
  // pointer then goes back to the first. Fewer than four bytes fill the lower part of the number,
  // as files and machine put the low byte first.
  std::memcpy(&value, &file.at(at + size - 1) - (size - 1), size);
  return value;
}

// From record to record by their lengths; gives the number of records.
std::uint32_t walkEmf(const Bytes& file) {
  std::uint32_t count = 0;
  std::size_t at = 0;
  // Type 14 is the record that ends the file, and it is counted as well.
  for (std::uint32_t type = 0; type != 14; ++count) {
    type = number(file, at);
    const std::uint32_t size = number(file, at + 4);
    EXPECT_EQ(size % 4, 0u);
    if (type == 70) {  // a comment with smaller records
      // In front of the smaller records are 16 bytes: type and length, the size of the data, and
      // the mark of EMF+. Each smaller record has its own length at its fifth byte.
      std::size_t inner = at + 16;
      while (inner < at + size) inner += number(file, inner + 4);
      EXPECT_EQ(inner, at + size);
    }
    at += size;
  }
  EXPECT_EQ(at, file.size());
  return count;
}

void walkWmf(const Bytes& file, std::size_t header) {
  std::uint32_t largest = 0;
  // Behind the 18 bytes of the usual header, which a placeable file has 22 bytes further on.
  std::size_t at = header + 18;
  for (std::uint32_t type = 1; type != 0;) {
    const std::uint32_t words = number(file, at);
    type = number(file, at + 4, 2);
    largest = std::max(largest, words);
    if (type == 0x0A32) {  // a text: some readers expect a box behind any option, others don't
      // Length, type, y, x and the number of characters come first: 4 + 4 * 2 = 12 bytes.
      const std::uint32_t options = number(file, at + 12, 2);
      EXPECT_TRUE(options == 0 || (options & 6) != 0) << options;
    }
    at += std::size_t{words} * 2;
  }
  EXPECT_EQ(at, file.size());
  // WMF counts its size and its longest record in words of two bytes, without the 22 bytes that
  // make a file placeable.
  EXPECT_EQ(number(file, header + 6), (file.size() - header) / 2);
  EXPECT_EQ(number(file, header + 12), largest);
}

TEST(Metafile, HasLengthsAndSumsThatFit) {
  for (const MetafileKind kind :
       {MetafileKind::emf, MetafileKind::emfPlus, MetafileKind::emfDual}) {
    const Bytes file = record(kind, drawSample);
    // The header states the bytes of the file at 48 and the number of its records at 52.
    EXPECT_EQ(number(file, 48), file.size());
    EXPECT_EQ(number(file, 52), walkEmf(file));
  }
  walkWmf(record(MetafileKind::wmf, drawSample), 0);
  walkWmf(
      record(MetafileKind::wmf,
             [](Graphics& graphics) {
               // Hebrew with digits and brackets, so that a text with mixed directions has to pass
               // the check of its options, too.
               graphics.drawText(u"קיר (2)", Font::make(u"Arial", 10), 0xFF000000, PointF{10, 10});
             }),
      0);

  const Bytes placeable = record(MetafileKind::placeableWmf, drawSample);
  walkWmf(placeable, 22);
  std::uint32_t sum = 0;
  // The last of the eleven words is the exclusive or of the ten before it, so all of them together
  // give 0.
  for (std::size_t at = 0; at < 22; at += 2) sum ^= number(placeable, at, 2);
  EXPECT_EQ(sum, 0u);
  // 25.4 mm in tenths are 254.
  EXPECT_EQ(number(placeable, 14, 2), 254u);  // units an inch
}

TEST(Metafile, ShowsWhatWasDrawn) {
  const struct {
    const char* what;
    Point at;
    Argb color;
  } pixels[] = {
      {"background", {5, 5}, 0xFFFFFFFF},
      {"rectangle", {11, 11}, 0xFFFF0000},
      {"its last pixel", {28, 28}, 0xFFFF0000},
      {"hatch", {45, 15}, 0xFF00FF00},
      {"line", {30, 40}, 0xFF0000FF},
      {"first half of the image", {63, 10}, 0xFFFF00FF},
      {"second half of the image", {77, 10}, 0xFF00FFFF},
      {"part of the image", {62, 35}, 0xFF00FFFF},
      {"colour of the image that is left out", {31, 7}, 0xFFFFFFFF},
      {"colour beside it", {36, 7}, 0xFF00FFFF},
      {"in the clip", {62, 22}, 0xFF123456},
      {"outside of the clip", {70, 22}, 0xFFFFFFFF},
      {"shining through", {90, 40}, 0xFF7F7F7F},
      {"beside it", {82, 20}, 0xFFFFFFFF},
  };
  for (const MetafileKind kind : metafileKinds) {
    const MetafilePicture picture(record(kind, drawSample));
    // At 96 dpi: 100 / 25.4 * 96 = 377.95 and 50 / 25.4 * 96 = 188.98, both rounded.
    EXPECT_EQ(picture.size(), (Size{378, 189}));  // 100 x 50 mm
    Bitmap bitmap(100, 50);
    RasterGraphics graphics(bitmap);
    // One pixel for each unit of the drawing, so the places in the table are the coordinates used
    // in drawSample. The point {70, 22}, for one, lies in the ellipse but outside of the clip.
    picture.draw(graphics, {0, 0, 100, 50});
    for (const auto& p : pixels) {
      // Black at alpha 0x80 leaves 255 - 128 = 127 = 0x7F of the white below.
      EXPECT_EQ(bitmap.pixel(p.at.x, p.at.y), p.color)
          << p.what << ", kind " << static_cast<int>(kind);
    }
    // The shapes of letters may differ a little between the kinds, so this just counts the pixels
    // with ink where the text should be.
    int inked = 0;
    for (int y = 35; y < 46; ++y) {
      for (int x = 52; x < 60; ++x) inked += bitmap.pixel(x, y) != 0xFFFFFFFF;
    }
    EXPECT_GT(inked, 5) << "text, kind " << static_cast<int>(kind);
  }
}

TEST(Metafile, ShowsWhatLiesBelowTranslucentAreas) {
  // Old formats cannot blend, so what is below has to be found by the recorder. The drawing
  // therefore puts areas, lines, a text, a picture with holes and a second translucent area under
  // translucent ones, and is run both directly and through a file.
  const auto draw = [](Graphics& graphics) {
    Bitmap picture(10, 10);
    picture.fill({0, 0, 5, 10}, 0xFF00FF00);  // its right half shows what is below
    graphics.fillRectangle(Argb{0xFFFFFF00}, {10, 10, 80, 30});
    graphics.fillRectangle(Argb{0xFF00FFFF}, {40, 0, 10, 50});
    graphics.drawLine({.color = 0xFF000000, .width = 4}, {0, 20}, {90, 20});
    graphics.drawText(u"\u25A0", Font::make(u"Arial", 30), 0xFF000000, PointF{20, 10});
    graphics.drawLine({.color = 0xFF000000, .width = 2}, {55, 33}, {75, 33});
    graphics.drawImage(picture, {60, 25, 10, 10}, {0, 0, 10, 10});
    graphics.fillRectangle(Argb{0x400000FF}, {10, 10, 60, 30});
    graphics.fillRectangle(Argb{0x80FF0000}, {35, 15, 30, 10});
    constexpr PointF diamond[] = {{85, 25}, {95, 35}, {85, 45}, {75, 35}};
    graphics.drawLine({.color = 0xFF000000, .width = 2}, {77, 10}, {77, 50});
    graphics.fillPolygon(Argb{0x8000FF00}, diamond);
  };
  // Both bitmaps start out white, as blending on an empty one would give other colours.
  Bitmap expected(100, 50);
  expected.clear(0xFFFFFFFF);
  RasterGraphics direct(expected);
  draw(direct);
  for (const MetafileKind kind : metafileKinds) {
    const MetafilePicture picture(record(kind, draw));
    Bitmap bitmap(100, 50);
    bitmap.clear(0xFFFFFFFF);
    RasterGraphics graphics(bitmap);
    picture.draw(graphics, {0, 0, 100, 50});
    const struct {
      const char* what;
      Point place;
    } places[] = {
        {"the area", {12, 35}},
        {"beside it", {80, 35}},
        {"an area in part", {45, 35}},
        {"a line", {12, 20}},
        {"a text", {30, 30}},
        {"a picture", {62, 30}},
        {"through a picture", {67, 30}},
        {"a line through a picture", {67, 33}},
        {"two, one in part", {52, 23}},
        {"a line below two", {52, 20}},
        {"an area below two", {45, 23}},
        {"a diamond on an area", {85, 37}},
        {"on paper", {92, 35}},
        {"an area beside the diamond", {77, 28}},
        {"a line beside it", {77, 42}},
        {"a line below it", {77, 35}},
    };
    // At {12, 35} blue with alpha 0x40 lies on yellow: red and green fall to 255 * 191 / 255 = 191
    // and blue rises to 64, which is 0xFFBFBF40.
    for (const auto& [what, at] : places) {
      const Argb is = bitmap.pixel(at.x, at.y), wanted = expected.pixel(at.x, at.y);
      const int difference = std::abs(redOf(is) - redOf(wanted)) +
                             std::abs(greenOf(is) - greenOf(wanted)) +
                             std::abs(blueOf(is) - blueOf(wanted));
      // The differences of the three channels are added up, so a slip of two in each still passes.
      EXPECT_LT(difference, 8) << what << ", kind " << int(kind) << ": " << std::hex << is
                               << " in place of " << wanted;
    }
  }
}

TEST(Metafile, ShowsWhatLiesBelowPaleThingsOfAllKinds) {
  // The last colour has alpha 0: a hatch with it must leave what is below visible between its
  // lines.
  constexpr Argb red = 0xFFFF0000, paleBlue = 0x800000FF, noGround = 0x00FFFFFF;
  const auto triangle = [](Graphics& graphics, Argb color) {
    // The first corner is repeated at the end, which closes the outline explicitly.
    constexpr PointF corners[] = {{10, 10}, {90, 40}, {10, 40}, {10, 10}};
    graphics.fillPolygon(color, corners);
  };
  const auto bar = [](Graphics& graphics, const Brush& brush) {
    graphics.fillRectangle(brush, {10, 10, 80, 30});
  };
  const struct {
    const char* what;
    std::vector<PointF> places;
    std::function<void(Graphics&)> draw;
  } cases[] = {
      {"many on each other",
       {{50, 25}, {15, 25}, {85, 25}},
       [](Graphics& graphics) {
         // Each pair moves one unit to the right, so up to 24 pale layers with outlines between
         // them lie on each other.
         for (int i = 0; i < 24; ++i) {
           graphics.fillEllipse(Argb{0x200000FF}, {5.0 + i, 5, 66, 40});
           graphics.drawEllipse({.color = red}, {5.0 + i, 5, 66, 40});
         }
       }},
      {"a small mark between two",
       {{20, 25}, {50, 25}, {70, 35}},
       [&](Graphics& graphics) {
         bar(graphics, red);
         // The mark is much smaller than the bars below and above it, so the three places lie on
         // the bars alone, on all three, and once more beside the mark.
         graphics.fillEllipse(Argb{0x8000FF00}, {40, 15, 20, 20});
         bar(graphics, paleBlue);
       }},
      {"a hatch without a ground",
       {{20, 20}, {60, 30}, {95, 20}},
       [&](Graphics& graphics) {
         bar(graphics, red);
         // Reaches beyond the red bar, so the place at x = 95 checks the hatch on plain white.
         graphics.fillRectangle(Hatch{3, 0xFF000000, noGround}, {0, 0, 100, 50});
       }},
      {"the same on another hatch",
       {{30, 25}},
       [&](Graphics& graphics) {
         bar(graphics, Hatch{2, red, 0xFFFFFF00});
         bar(graphics, Hatch{3, 0xFF000000, noGround});
       }},
      {"the same on a triangle",
       {{25, 30}, {80, 15}},
       [&](Graphics& graphics) {
         triangle(graphics, red);
         bar(graphics, Hatch{3, 0xFF000000, noGround});
       }},
      {"a gradient",
       {{50, 25}},
       [&](Graphics& graphics) {
         bar(graphics, red);
         bar(graphics, Gradient({10, 10, 80, 30}, Gradient::Direction::horizontal,
                                {{0, 0x8000FF00}, {1, paleBlue}}));
       }},
      {"a pale area on a triangle",
       {{25, 30}, {80, 15}},
       [&](Graphics& graphics) {
         triangle(graphics, red);
         bar(graphics, paleBlue);
       }},
      {"a half-transparent picture on a triangle",
       {{25, 30}, {80, 15}},
       [&](Graphics& graphics) {
         Bitmap picture(80, 30);
         // Half-transparent all over, unlike the picture in the test before, which was either
         // opaque or empty.
         picture.clear(paleBlue);
         triangle(graphics, red);
         graphics.drawImage(picture, {10, 10, 80, 30}, {0, 0, 80, 30});
       }},
  };
  // Takes the mean of 8 x 8 pixels from 4 before the place to 3 behind it. A hatch repeats after 8
  // pixels, so its mean stays the same even if the pattern starts elsewhere; single pixels could
  // not be compared.
  const auto colorNear = [](const Bitmap& bitmap, PointF place) {  // of a whole hatch
    std::array<int, 3> sums{};
    for (int i = 0; i < 64; ++i) {
      const Argb pixel = bitmap.pixel(int(place.x) - 4 + i % 8, int(place.y) - 4 + i / 8);
      sums[0] += redOf(pixel), sums[1] += greenOf(pixel), sums[2] += blueOf(pixel);
    }
    return argb(255, sums[0] / 64, sums[1] / 64, sums[2] / 64);
  };
  for (const auto& [what, places, draw] : cases) {
    Bitmap expected(100, 50);
    expected.clear(0xFFFFFFFF);
    RasterGraphics direct(expected);
    draw(direct);
    for (const MetafileKind kind : metafileKinds) {
      Bitmap bitmap(100, 50);
      bitmap.clear(0xFFFFFFFF);
      RasterGraphics graphics(bitmap);
      MetafilePicture(record(kind, draw)).draw(graphics, {0, 0, 100, 50});
      for (const PointF place : places) {
        const Argb is = colorNear(bitmap, place), wanted = colorNear(expected, place);
        // The limit is wider than in the test before, as edges and patterns differ a little
        // between the ways of drawing.
        EXPECT_LT(std::abs(redOf(is) - redOf(wanted)) + std::abs(greenOf(is) - greenOf(wanted)) +
                      std::abs(blueOf(is) - blueOf(wanted)),
                  24)
            << what << " at " << place.x << ", kind " << int(kind) << ": " << std::hex << is
            << " in place of " << wanted;
      }
    }
  }
}

TEST(Metafile, KeepsTheOrderOfTextsFromRightToLeft) {
  for (const MetafileKind kind : metafileKinds) {
    // Read from right to left, the full stop stands at the left end, also if a Latin letter comes
    // first.
    for (const char16_t* const text : {u"\u05D0.", u"W\u05D0."}) {
      const MetafilePicture picture(record(kind, [text](Graphics& graphics) {
        graphics.drawText(text, Font::make(u"Arial", 30), 0xFF000000, {0, 0, 100, 50},
                          {.rightToLeft = true});
      }));
      Bitmap bitmap(100, 50);
      RasterGraphics graphics(bitmap);
      graphics.clear(0xFFFFFFFF);
      picture.draw(graphics, {0, 0, 100, 50});
      // Looks from top up to, but not including, bottom.
      const auto isInked = [&](int x, int top, int bottom) {
        while (top < bottom && bitmap.pixel(x, top) == 0xFFFFFFFF) ++top;
        return top < bottom;
      };
      int left = 0;
      while (left < 100 && !isInked(left, 0, 50)) ++left;
      // The text starts at the right edge, so the left part of the bitmap stays free.
      EXPECT_GT(left, 20);
      // The leftmost ink must be the full stop, which lies low; a letter would reach into the
      // upper rows. If nothing was drawn, left is 100, where pixels outside read as 0 and count as
      // ink, so the check fails as well.
      EXPECT_FALSE(isInked(left, 0, 20)) << "the full stop comes last, kind " << int(kind);
    }
  }
}

TEST(Metafile, ShowsTextsOfSeveralScripts) {
  const auto drawText = [](Graphics& graphics) {
    // Code pages have the first two scripts, each its own, and none the last letters.
    graphics.drawText(u"Ü Ш \u2713\u2192", Font::make(u"Arial", 20), 0xFF000000, PointF{5, 0});
    // The same from right to left, where a number runs the other way.
    graphics.drawText(u"\u05D0 ü (\u05D0 17)", Font::make(u"Arial", 20), 0xFF000000,
                      PointF{105, 0});
  };
  // Neighbouring columns of the same state become one character, so two empty, two inked and one
  // empty column give " # ". This compares the order of strokes and gaps and leaves their widths
  // out, which may differ slightly.
  const auto columnsOf = [](const Bitmap& bitmap) {  // those with ink, a letter each
    std::string columns;
    for (int x = 0; x < 200; ++x) {
      bool inked = false;
      for (int y = 0; y < 50; ++y) inked |= greyOf(bitmap.pixel(x, y)) < 128;
      if (columns.empty() || (columns.back() == '#') != inked) columns += inked ? '#' : ' ';
    }
    return columns;
  };
  // Draws on white either directly or by way of a file, so both results pass through the same
  // steps before they are compared.
  const auto shown = [&](const auto& draw) {
    Bitmap bitmap(100, 50);
    RasterGraphics graphics(bitmap);
    graphics.clear(0xFFFFFFFF);
    draw(graphics);
    return columnsOf(bitmap);
  };
  const std::string directly = shown(drawText);
  for (const MetafileKind kind : metafileKinds) {
    const MetafilePicture picture(record(kind, drawText));
    EXPECT_EQ(shown([&](Graphics& graphics) {
                picture.draw(graphics, {0, 0, 100, 50});
              }),
              directly)
        << "kind " << static_cast<int>(kind);
  }
}

// An EMF of 100 x 50 device pixels with records as other programs write them.
using EmfEntries = std::vector<std::pair<std::uint32_t, std::vector<std::int32_t>>>;
Bytes emf(const EmfEntries& records) {
  ByteWriter file;
  const auto add = [&file](std::uint32_t type, const std::vector<std::int32_t>& data) {
    // The length counts itself and the type, 8 bytes, and 4 for each number.
    file.put({type, static_cast<std::uint32_t>(8 + 4 * data.size())});
    file.append(std::as_bytes(std::span(data)));
  };
  // Besides the bounds in pixels the header gives the frame in hundredths of a millimetre, 10 x 5
  // mm, and a device of 100 x 50 pixels on the same 10 x 5 mm. Ten pixels are thus one millimetre.
  // The size of the file and the number of records stay 0.
  add(1, {0, 0, 99, 49, 0, 0, 1000, 500, 0x464D4520, 0x10000, 0, 0, 0, 0, 0, 0, 100, 50, 10, 5});
  for (const auto& [type, data] : records) add(type, data);
  // The end record repeats its own length, 8 + 3 * 4 = 20, as its last number.
  add(14, {0, 16, 20});
  return file.take();
}

TEST(MetafilePicture, FollowsTheRecordsOfOtherPrograms) {
  enum : std::uint32_t {
    polygon = 3,
    windowExtent = 9,
    windowOrigin = 10,
    viewportExtent = 11,
    mapMode = 17,
    moveTo = 27,
    save = 33,
    restore = 34,
    world = 35,
    select = 37,
    createBrush = 39,
    rectangle = 43,
    lineTo = 54,
    beginPath = 59,
    endPath = 60,
    closeFigure = 61,
    fillPath = 62,
    polygon16 = 86,
  };
  // The highest bit marks objects that each device has, so they need no record that creates them.
  constexpr std::int32_t noPen = static_cast<std::int32_t>(0x80000008);
  constexpr std::int32_t blackBrush = static_cast<std::int32_t>(0x80000004);
  // The numbers of a transform are floats, which are given here by their bits.
  constexpr std::int32_t one = 0x3F800000;  // 1.0
  constexpr std::int32_t two = 0x40000000;  // 2.0
  constexpr std::int32_t notANumber = 0x7FC00000;
  // Without this an outline would be drawn, too, and make the black areas larger than expected.
  const std::pair<std::uint32_t, std::vector<std::int32_t>> start{select, {noPen}};
  // The transform maps x to 2x + 2, so 1 and 3 become 4 and 8, a box 4 wide. With y upwards, 500
  // and 400 in the window become 0 and 10, but the black rows are 1 to 10, as the edge that is
  // left out lies at the other end. In tenths of a millimetre one unit is one pixel. Points in 16
  // bits hold x in the lower half and y in the upper.
  const struct {
    const char* what;
    Bytes file;
    Rect black;
  } cases[] = {
      {"a rectangle in device pixels",
       emf({start, {select, {blackBrush}}, {rectangle, {10, 20, 30, 40}}}),
       {10, 20, 20, 20}},
      {"a brush of its own, and 16-bit points",
       emf({start,
            {createBrush, {1, 0, 0, 0}},
            {select, {1}},
            {polygon16, {0, 0, 0, 0, 4, 5 | 5 << 16, 15 | 5 << 16, 15 | 9 << 16, 5 | 9 << 16}}}),
       {5, 5, 10, 4}},
      {"a window with y upwards",
       emf({start,
            {select, {blackBrush}},
            {mapMode, {8}},
            {windowOrigin, {0, 500}},
            {windowExtent, {1000, -500}},
            {viewportExtent, {100, 50}},
            {rectangle, {100, 500, 200, 400}}}),
       {10, 1, 10, 10}},
      {"tenths of a millimetre, y upwards",
       emf({start, {select, {blackBrush}}, {mapMode, {2}}, {rectangle, {0, 0, 10, -20}}}),
       {0, 1, 10, 20}},
      {"a transform that is taken back",
       emf({start,
            {select, {blackBrush}},
            {save, {}},
            {world, {two, 0, 0, one, two, 0}},
            {restore, {-1}},
            {rectangle, {1, 1, 3, 3}}}),
       {1, 1, 2, 2}},
      {"a transform",
       emf({start,
            {select, {blackBrush}},
            {world, {two, 0, 0, one, two, 0}},
            {rectangle, {1, 1, 3, 3}}}),
       {4, 1, 4, 2}},
      {"a path",
       emf({start,
            {select, {blackBrush}},
            {beginPath, {}},
            {moveTo, {1, 1}},
            {lineTo, {9, 1}},
            {lineTo, {9, 5}},
            {lineTo, {1, 5}},
            {closeFigure, {}},
            {endPath, {}},
            {fillPath, {0, 0, 0, 0}}}),
       {1, 1, 8, 4}},
      {"a damaged record, which is left out",
       emf({start,
            {select, {blackBrush}},
            {polygon, {0, 0, 0, 0, 0x7FFFFFFF, 1, 1}},
            {rectangle, {1, 1, 3, 3}}}),
       {1, 1, 2, 2}},
      {"a transform by what is no number, which is left out, too",
       emf({start,
            {select, {blackBrush}},
            {world, {notANumber, 0, 0, one, two, 0}},
            {rectangle, {1, 1, 3, 3}}}),
       {1, 1, 2, 2}},
  };
  for (const auto& c : cases) {
    Bitmap bitmap(100, 50);
    RasterGraphics graphics(bitmap);
    MetafilePicture(c.file).draw(graphics, {0, 0, 100, 50});
    for (int y = 0; y < 50; ++y) {
      for (int x = 0; x < 100; ++x) {
        // The bitmap starts out empty, so whatever was drawn differs from 0. The first wrong pixel
        // ends the test rather than giving thousands of messages.
        ASSERT_EQ(bitmap.pixel(x, y) != 0, c.black.contains({x, y}))
            << c.what << ' ' << x << ' ' << y;
      }
    }
  }
}

// A small file could hold them so deep within each other that the stack ends.
TEST(MetafilePicture, HoldsNoOtherMetafile) {
  ByteWriter image;
  // Says that the bytes behind it are an image file, in which a reader would expect a format such
  // as PNG.
  image.put<std::uint32_t>({0, 1, 0, 0, 0, 0, 1});  // a packed bitmap
  image.append(record(MetafileKind::emf, drawSample));
  EXPECT_THROW(readEmfPlusObject(EmfPlusObject::image, image.bytes()), ImageError);
}

using Words = std::vector<std::int16_t>;

// A WMF as other programs write it; each record is its type and its numbers.
using WmfEntries = std::vector<std::pair<WmfRecord, Words>>;
Bytes wmfOf(const WmfEntries& records) {
  ByteWriter file;
  // A header of 9 words, in which the size of the file and the longest record are left at 0.
  file.put<std::uint16_t>({1, 9, 0x300, 0, 0, 1, 0, 0, 0});
  for (const auto& [type, words] : records) {
    // Counted in words: two for the length itself, one for the type, and the numbers.
    file.put(static_cast<std::uint32_t>(words.size() + 3));
    file.put(type);
    file.append(std::as_bytes(std::span(words)));
  }
  // The end record: a length of 3 words in 32 bits, then type 0.
  file.put<std::uint16_t>({3, 0, 0});
  return file.take();
}

// A record holds words, so two letters share one, the first in the lower byte. A 0 as the second
// letter ends the text.
constexpr std::int16_t letters(char first, char second) { return first | second << 8; }

// The columns in which something is drawn.
std::string inkOf(const Bytes& file) {
  const Bitmap bitmap = decodeImage(file);
  // Goes by alpha, so it needs a picture that has no background of its own.
  std::string columns(static_cast<std::size_t>(bitmap.width()), '.');
  for (int y = 0; y < bitmap.height(); ++y) {
    for (int x = 0; x < bitmap.width(); ++x) {
      if (alphaOf(bitmap.pixel(x, y)) > 0) columns[static_cast<std::size_t>(x)] = '#';
    }
  }
  return columns;
}

Bytes wmfWithText(const Words& font, const Words& text) {
  // A negative height is that of the letters rather than of the line. After the weight of 400 come
  // four words with the smaller settings, all 0, and then the name.
  Words fontRecord{-20, 0, 0, 0, 400, 0, 0, 0, 0};
  fontRecord.insert(fontRecord.end(), font.begin(), font.end());
  // WMF puts y before x: this window is 100 wide and 30 high. Mode 1 keeps the ground behind the
  // text empty, so that only letters count as ink.
  return wmfOf({{WmfRecord::setWindowExtent, {30, 100}},
                {WmfRecord::setBackgroundMode, {1}},
                {WmfRecord::createFont, fontRecord},
                {WmfRecord::selectObject, {0}},
                {WmfRecord::extTextOut, text}});
}

TEST(MetafilePicture, PlacesEachCharacterByItsAdvance) {
  const Words arial{letters('A', 'r'), letters('i', 'a'), letters('l', 0)};
  // Numbers of the text: y, x, how many characters, options, the characters, and then their
  // advances if there are any.
  const std::string one = inkOf(wmfWithText(arial, {0, 0, 1, 0, letters('H', 0)})).substr(0, 30);
  EXPECT_NE(one.find('#'), one.npos);
  // The advance of 70 puts the second H at column 70. The first takes up to 30 columns, 40 empty
  // ones follow, and the same 30 columns come again, which makes 100.
  EXPECT_EQ(inkOf(wmfWithText(arial, {0, 0, 2, 0, letters('H', 'H'), 70, 30})),
            one + std::string(40, '.') + one);
}

TEST(MetafilePicture, ShowsGreekLettersForTheSymbolFont) {
  const Words symbol{letters('S', 'y'), letters('m', 'b'), letters('o', 'l'), 0};
  const Bitmap delta = decodeImage(wmfWithText(symbol, {0, 0, 1, 0, letters('D', 0)}));
  // A triangle, where a D has its stem: nothing at the upper left.
  int upperLeft = 0, lowerLeft = 0;
  for (int x = 0; x < 3; ++x) {
    for (int y = 0; y < 30; ++y) (y < 11 ? upperLeft : lowerLeft) += alphaOf(delta.pixel(x, y));
  }
  // If nothing at all was drawn, both sums are 0 and the check fails, too.
  EXPECT_LT(10 * upperLeft, lowerLeft);
}

TEST(MetafilePicture, CountsWhatItDoesNotShow) {
  for (const WmfRecord unshown : {WmfRecord::createBitmapBrush, WmfRecord::createPalette}) {
    // Objects are selected by the order in which they were created. The record that is not shown
    // takes number 0, so the red brush is number 1; if it were not counted, the selection would
    // miss the brush.
    const Bitmap box = decodeImage(wmfOf({{unshown, {}},
                                          {WmfRecord::createBrush, {0, 0xFF, 0, 0}},  // red
                                          {WmfRecord::selectObject, {1}},
                                          {WmfRecord::rectangle, {50, 70, 20, 10}}}));
    // The picture starts at the corner of the rectangle, {10, 20}, so this is the point {40, 35}
    // of the drawing.
    EXPECT_EQ(box.pixel(30, 15), 0xFFFF0000);
  }
}

TEST(MetafilePicture, IsAsLargeAsItsDrawingWithoutAWindow) {
  const Bitmap box = decodeImage(wmfOf({{WmfRecord::rectangle, {50, 70, 20, 10}}}));
  // The box runs from 10 to 70 and from 20 to 50, both ends included: 61 and 31.
  EXPECT_EQ(box.size(), (Size{61, 31}));
  EXPECT_EQ(box.pixel(30, 15), 0xFFFFFFFF);
  // With neither a window nor a drawing there is nothing that could give a size.
  EXPECT_THROW(decodeImage(wmfOf({})), ImageError);
}

TEST(MetafileGraphics, EndsBeforeAFileTakesAllMemory) {
  MetafileGraphics graphics(MetafileKind::emf, {{10000, 10000}, {10000, 10000}});
  // Four million pixels, recorded up to a hundred times, so that the file has to reach the limit
  // while it is being drawn.
  const Bitmap photo(2000, 2000, Bitmap::Format::rgb);
  const auto drawMany = [&] {
    for (int i = 0; i < 100; ++i)
      graphics.drawImage(photo, {0, 0, 10000, 10000}, {0, 0, 2000, 2000});
  };
  // The exception comes from a drawing call, before finish puts the file together.
  EXPECT_THROW(drawMany(), std::length_error);
}

TEST(MetafilePicture, DrawsADualFileThatLacksItsOlderRecords) {
  Bytes file = record(MetafileKind::emfPlus, drawSample);
  const Bitmap wanted = decodeImage(file);
  // The second number of the file is the length of its header record. Behind that come 16 bytes of
  // the comment and 2 of the type, then the flags, whose lowest bit claims that older records are
  // there as well. The reader must not rely on them and leave the picture empty.
  file.at(number(file, 4) + 18) |= std::byte{1};  // the flags of the EMF+ header
  EXPECT_EQ(decodeImage(file).pixel(70, 70), wanted.pixel(70, 70));
  // The picture is 378 pixels wide for 100 units, so 70 is about 18.5 units, within the red
  // rectangle.
  EXPECT_EQ(wanted.pixel(70, 70), 0xFFFF0000);
}

TEST(MetafilePicture, SurvivesAPenBeyondAllMeasure) {
  const Bytes file = record(MetafileKind::emfPlus, [](Graphics& graphics) {
    // Ten times as wide again in units of the file, which is beyond the range of 32-bit integers.
    graphics.drawLine({.color = 0xFF000000, .width = 1e12}, {10, 10}, {50, 40});
  });
  EXPECT_NO_THROW(decodeImage(file));
}

// Those that would take all memory or time.
TEST(MetafilePicture, RefusesWhatNoProgramDraws) {
  enum : std::uint32_t {
    polyline = 4,
    save = 33,
    restore = 34,
    world = 35,
    select = 37,
    createPen = 38,
    comment = 70,
    polygon16 = 86
  };
  // All 1001 states are open at the same time here, while the list below never has more than one
  // open, so the depth must be limited and not the number.
  const EmfEntries saves(1001, {save, {}});
  EmfEntries savesAndRestores;
  for (int i = 0; i < 1001; ++i) {
    savesAndRestores.insert(savesAndRestores.end(), {{save, {}}, {restore, {-1}}});
  }
  constexpr std::int32_t many = 300'000;
  // Four numbers for the bounds and one for the count come first. Each point is a single number,
  // as its two halves are x and y, and all points are 0.
  std::vector<std::int32_t> points(5 + many);
  points[4] = many;
  EmfEntries pens;
  // Each pen has a number of its own and none is deleted, so all would have to be kept.
  for (std::int32_t i = 0; i < 70'000; ++i) pens.push_back({createPen, {i, 0, 1, 0, 0}});
  // A thousandth as wide as it is high, with a pen that is 32 pixels wide nevertheless.
  const auto squeezed = std::bit_cast<std::int32_t>(0.001F);
  const auto one = std::bit_cast<std::int32_t>(1.0F);
  std::vector<std::int32_t> scrawl{0, 0, 0, 0, 20'000};
  for (std::int32_t i = 0; i < 20'000; ++i) {
    // The steps of 7919 make x jump to and fro between 40,000 and 40,999, which the transform
    // turns into a strip one pixel wide at 40. Each of the many strokes then has to be widened by
    // the pen.
    scrawl.insert(scrawl.end(), {40'000 + i * 7919 % 1000, 20 + i % 2});
  }

  constexpr std::int32_t emfPlus = 0x2B464D45, header = 0x4001, savePlus = 0x4025;
  // The first number is filled in at the end. The mark follows, and then a header record of 28
  // bytes, 12 for its head and 16 for its data.
  std::vector<std::int32_t> plusSaves{0, emfPlus, header, 28, 16, 0, 0, 96, 96};
  for (std::int32_t i = 0; i < 1001; ++i) {
    // Each is 16 bytes long, 12 for its head and 4 for the number of the state.
    plusSaves.insert(plusSaves.end(), {savePlus, 16, 4, i});
  }
  // The bytes behind this number: 9 + 4 * 1001 = 4013 numbers in all, so 4 * 4012 = 16048. It has
  // to be set after the last record was added.
  plusSaves[0] = static_cast<std::int32_t>(4 * (plusSaves.size() - 1));

  WmfEntries wmfSaves(1001, {WmfRecord::saveState, {}});
  // Gives the picture a size, as it would otherwise be refused for having none and the states
  // would not be tested.
  wmfSaves.push_back({WmfRecord::setWindowExtent, {50, 100}});

  const struct {
    const char* what;
    Bytes file;
    bool isRefused;
  } cases[] = {
      {"deep states", emf(saves), true},
      {"states one after the other", emf(savesAndRestores), false},
      {"deep states in EMF+", emf({{comment, plusSaves}}), true},
      {"deep states in WMF", wmfOf(wmfSaves), true},
      {"an endless outline", emf({{polygon16, points}}), true},
      {"pens without end", emf(pens), true},
      {"a wide pen on a squeezed scrawl",
       emf({{world, {squeezed, 0, 0, one, 0, 0}},
            {createPen, {1, 0, 1000, 0, 0}},
            {select, {1}},
            {polyline, scrawl}}),
       true},
  };
  for (const auto& c : cases) {
    // Opening the file must succeed even for those that are refused; the exception is expected
    // when the records are played.
    const MetafilePicture picture(c.file);
    if (c.isRefused) {
      // The picture is tiny, so any large cost comes from the records and not from the pixels.
      EXPECT_THROW(picture.toPixels({10, 5}), ImageError) << c.what;
    } else {
      EXPECT_NO_THROW(picture.toPixels({10, 5})) << c.what;
    }
  }
}

TEST(MetafilePicture, RefusesCutFilesAndSurvivesDamagedOnes) {
  std::uint32_t random = 1;
  // Starts from a fixed number, so that the same bytes are damaged in each run.
  const auto next = [&random](std::size_t limit) {
    random = random * 1664525 + 1013904223;
    return (random >> 8) % limit;
  };
  for (const MetafileKind kind : metafileKinds) {
    const Bytes file = record(kind, drawSample);
    // Starts with an empty file and cuts at every 97th byte, which falls into the header as well
    // as into records.
    for (std::size_t length = 0; length < file.size(); length += 97) {
      EXPECT_THROW(decodeImage(std::span(file).first(length)), ImageError) << length;
    }
    for (int round = 0; round < 100; ++round) {
      Bytes damaged = file;
      for (int i = 0; i < 4; ++i) {
        // The first 108 bytes stay whole, so the damage lies further on, among the records. The
        // file has to be longer than that, or the limit would be 0 or wrap around.
        damaged[108 + next(damaged.size() - 108)] = static_cast<std::byte>(next(256));
      }
      Bitmap bitmap(20, 10);
      RasterGraphics graphics(bitmap);
      try {
        // Damaged records may be left out or refused with an ImageError; any other exception fails
        // the test.
        MetafilePicture(damaged).draw(graphics, {0, 0, 20, 10});
      } catch (const ImageError&) {
      }
    }
  }
}

}  // namespace
}  // namespace platform
