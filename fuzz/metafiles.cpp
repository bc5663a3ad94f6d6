// EMF, EMF+ and WMF, drawn into a small picture.

#include <array>

#include "fuzz/fuzzer.h"
#include "platform/graphics/formats/image_codec.h"
#include "platform/graphics/metafile/metafile_graphics.h"
#include "platform/graphics/metafile/metafile_picture.h"

using namespace platform;

// Draws within the 100 by 50 that samples() gives as the size, with a different kind of call in
// nearly each line, so that a file holds many kinds of records.
static void drawEverything(Graphics& graphics) {
  Bitmap image(3, 2);
  image.clear(0xFF00FFFF);
  graphics.fillRectangle(Hatch{3, 0xFF00FF00, 0xFFFFFFFF}, {40, 10, 10, 10});
  graphics.drawLine({.color = 0xFF0000FF, .width = 4, .dashes = {2, 3}}, {10, 40}, {50, 40});
  graphics.drawImage(image, {60, 5, 20, 10}, {0, 0, 3, 2});
  graphics.drawText(u"Ärger", Font::make(u"Arial", 10), 0xFF808000, PointF{5, 5});
  const SavedState saved(graphics);
  // Only the two shapes below are clipped. The clip ends at x = 90 and y = 40, and the polygon
  // reaches 99 and 49, so it is cut.
  graphics.clipTo({50, 10, 40, 30});
  graphics.fillEllipse(Argb{0xFF123456}, {50, 10, 30, 30});
  graphics.fillPolygon(Argb{0x80000000}, std::array<PointF, 3>{{{90, 10}, {99, 49}, {81, 49}}});
}

std::vector<std::string> fuzz::samples() {
  std::vector<std::string> files;
  for (const MetafileKind kind : {MetafileKind::emf, MetafileKind::emfPlus, MetafileKind::emfDual,
                                  MetafileKind::wmf, MetafileKind::placeableWmf}) {
    MetafileGraphics graphics(kind, {{100, 50}, {10000, 5000}});
    drawEverything(graphics);
    // textOf copies the bytes, so the file outlives the graphics object of this round.
    files.push_back(textOf(graphics.finish()));
  }
  return files;
}

void fuzz::use(std::string_view file) {
  const auto bytes = std::as_bytes(std::span(file));
  // Other input stops here, before its bytes are copied for the picture.
  if (!MetafilePicture::recognises(bytes)) return;
  try {
    MetafilePicture({bytes.begin(), bytes.end()}).toPixels({64, 32});
  } catch (const ImageError&) {
  }
}
