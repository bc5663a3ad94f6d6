/*
 * Makes its own sample pictures and draws them into a row of cells, so the sheet depends on no
 * image files from elsewhere. The constructor paints a ball in two pixel formats, saves it as PNG,
 * BMP and TIFF, and writes a house as drawing commands. Later, draw loads these files again by
 * name and puts each into a cell with a caption. The two share only the folder and the file names,
 * which must agree, and the files have to stay in place for as long as draw is called.
 */
#include <cstdio>
#include <fstream>

#include "canvas/pictures/included_graphic.h"
#include "platform/graphics/formats/image_codec.h"
#include "platform/graphics/raster_graphics.h"
#include "tests/gallery/drawing_sheet/sheet.h"

namespace sheet {
namespace {

// A ball that lets its surroundings through, or on a background of one colour.
platform::Bitmap makeBall(platform::Bitmap::Format format) {
  platform::Bitmap bitmap(120, 80, format);
  // With alpha the ground is fully transparent; without it, it is opaque magenta, the colour that
  // draw declares transparent for the BMP.
  bitmap.clear(format == platform::Bitmap::Format::argb ? 0 : 0xFFFF00FF);
  platform::RasterGraphics graphics(bitmap);
  const platform::RectF box{5, 5, 110, 70};
  graphics.fillEllipse(platform::Gradient(box, platform::Gradient::Direction::vertical,
                                          {{0, 0xFF80C0FF}, {1, 0xFF003080}}),
                       box);
  if (format == platform::Bitmap::Format::argb) {
    // Red at about half opacity covers the right half, x from 60 to 120, so that partial
    // transparency shows as well.
    graphics.fillRectangle(0x80FF0000, {60, 0, 60, 80});
  }
  return bitmap;
}

// A house of 1000 x 800 units, as a text of drawing commands: two characters of a code and two
// numbers of seven each.
void writeHouse(const std::filesystem::path& file) {
  // The rows marked * carry further points for the command before them. Walls and roof each return
  // to their first point, as the roof does with 0, 450, and are followed by a row of zeros.
  constexpr struct {
    const char* code;
    int a;
    int b;
  } commands[] = {
      {"ID", 0, 0},   {"*", 0, 0},      {"*", 1000, 800},  // the picture's box
      {"NP", 0, 5},   {"F", 0, 1},                         // yellow walls
      {"FI", 100, 0}, {"*", 900, 0},    {"*", 900, 450},  {"*", 100, 450}, {"*", 100, 0},
      {"*", 0, 0},    {"NP", 0, 2},  // a red roof
      {"FI", 0, 450}, {"*", 1000, 450}, {"*", 500, 800},  {"*", 0, 450},   {"*", 0, 0},
      {"NP", 0, 1},   {"M", 420, 0},    {"D", 420, 250},  {"D", 580, 250}, {"D", 580, 0},
  };
  std::ofstream out(file);
  for (const auto& command : commands) {
    char unit[32];
    // The code is padded to two characters so that the numbers stay in fixed columns even after
    // "*" or "M". A line takes 2 + 7 + 7 characters and the line break, 17 in all, which fits the
    // buffer.
    std::snprintf(unit, sizeof unit, "%-2s%7d%7d\n", command.code, command.a, command.b);
    out << unit;
  }
}

}  // namespace

Pictures::Pictures(const std::filesystem::path& folder) : folder_(folder) {
  std::filesystem::create_directories(folder);
  const platform::Bitmap ball = makeBall(platform::Bitmap::Format::argb);
  const platform::Bitmap opaqueBall = makeBall(platform::Bitmap::Format::rgb);
  saveImage(ball, platform::ImageKind::png, folder / "ball.png");
  saveImage(opaqueBall, platform::ImageKind::bmp, folder / "ball.bmp");
  saveImage(opaqueBall, platform::ImageKind::tiff, folder / "ball.tif");
  writeHouse(folder / "house.qmf");
}

std::int32_t Pictures::draw(KlPainter& painter, std::int32_t top) const {
  Cells cells(painter, top, {3600, 2400}, "Pictures");
  // Three decimal digits for each of red, green and blue: the same colour as the 0xFFFF00FF in
  // makeBall. Zero means that no colour is transparent, so black cannot be chosen this way.
  constexpr std::int32_t magenta = 255'000'255;
  const struct {
    const char* name;
    const char* file;
    std::int32_t transparentColor = 0;
    bool stretched = false;
  } pictures[] = {
      {"PNG with alpha", "ball.png"},
      {"BMP without magenta", "ball.bmp", magenta},
      {"TIFF", "ball.tif"},
      {"QMF", "house.qmf"},
      {"QMF, stretched", "house.qmf", 0, true},
  };
  for (const auto& picture : pictures) {
    const RectWd room = cells.next(picture.name);
    // The cell is filled and framed before the picture is drawn, so that its pattern shows through
    // wherever the picture is transparent.
    painter.setLineAttributes({1, LineType::solid, 0, 0, 9});
    painter.setFillAttributes({7, 16, 1, 0});
    painter.drawRectWd(room, allEdges);
    const auto graphic = foundation::make<KlInclGraphic>(painter.getCanvas().getSystem());
    graphic->setFileName(foundation::KlString((folder_ / picture.file).u16string()));
    if (picture.transparentColor != 0) graphic->transparentColor = picture.transparentColor;
    if (picture.stretched) graphic->setSourceRect({0, 0, 1, 1});
    graphic->drawYourself(nullptr, nullptr, painter, {room.x1, room.y1}, sizeOf(room));
  }
  return cells.bottom();
}

}  // namespace sheet
