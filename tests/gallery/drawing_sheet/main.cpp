// Draws one sheet with everything that painters can draw, into every kind of file.

#include <exception>
#include <iostream>

#include "canvas/graphics_system.h"
#include "canvas/print/printer_properties.h"
#include "foundation/core/error.h"
#include "tests/gallery/drawing_sheet/sheet.h"

namespace {

using namespace canvas;
using foundation::Ref;

// Each part starts at the height it is given and returns the height where the next one may start,
// so the order in the list is the order on the sheet. The pictures come last and need an object,
// because they are read from a folder.
void drawSheet(KlPainter& painter, const sheet::Pictures& pictures) {
  sheet::frameSheet(painter);
  std::int32_t top = 800;
  for (const auto part : {sheet::drawFigures, sheet::drawLines, sheet::drawFills, sheet::drawTexts,
                          sheet::drawRegions, sheet::drawSymbols}) {
    top = part(painter, top);
  }
  pictures.draw(painter, top);
}

// The way of every output, whatever its type.
void writeFile(KlTGISystem& system, std::int32_t type, const std::filesystem::path& file,
               const sheet::Pictures& pictures) {
  constexpr std::uint16_t a3 = 8, landscape = 2;
  const auto properties =
      foundation::make<KlPrinterProperties>(&system, type, foundation::KlString(file.u16string()));
  properties->setPaperSize(a3);
  properties->setOrientation(landscape);
  for (const Side side : allSides) properties->setMargin(side, 0);

  // The canvas is chosen by the type that was stored in the properties, so these have to be
  // complete before this point.
  const Ref<KlCanvas> canvas = createOutputCanvas(&system, properties.get());
  canvas->prepareOutput(properties.get(), sheet::size);
  const Ref<KlPainter> painter = canvas->createPainter();
  // The whole sheet is drawn anew in each pass, for as long as endDrawing returns a positive
  // value. The drawing code must therefore give the same result every time and keep no state
  // between passes.
  do {
    if (painter->beginDrawing() < 0) break;
    drawSheet(*painter, pictures);
  } while (painter->endDrawing() > 0);
  // The document is also ended when beginDrawing failed and the loop was left early. The error
  // code is checked only afterwards, so it covers errors from finishing the file as well.
  canvas->endDocument();
  if (canvas->getErrorCode() != 0) {
    throw foundation::KlError(canvas->getErrorCode(), canvas->getErrorMessage().toUtf8());
  }
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 2) {
    std::cerr << "usage: drawing_sheet FOLDER\n";
    return 2;
  }
  // The last name holds a pattern for the page number, since that type writes a file for each
  // page; main prints the name with the pattern unfilled.
  constexpr struct {
    std::int32_t type;
    const char* name;
  } files[] = {
      {printerOutput, "sheet.pdf"},
      {epsOutput, "sheet.eps"},
      {placeableWmfOutput, "sheet-placeable.wmf"},
      {zmfOutput, "sheet.zmf"},
      {jpegOutput, "sheet.jpg"},
      {bmpOutput, "sheet.bmp"},
      {tiffOutput, "sheet.tif"},
      {gifOutput, "sheet.gif"},
      {pngOutput, "sheet.png"},
      {emfOutput, "sheet.emf"},
      {wmfOutput, "sheet.wmf"},
      {emfPlusOutput, "sheet-plus.emf"},
      {dualEmfOutput, "sheet-dual.emf"},
      {pngPagesOutput, "page%d.png"},
  };
  try {
    const std::filesystem::path folder = argv[1];
    // Creating the pictures also creates the output folder above them, so this has to happen
    // before the first file is written.
    const sheet::Pictures pictures(folder / "pictures");
    const Ref<KlTGISystem> system = new KlTGISystem;
    // An exception from one file ends the loop, and the types after it are not written.
    for (const auto& file : files) {
      writeFile(*system, file.type, folder / file.name, pictures);
      std::cout << (folder / file.name).string() << '\n';
    }
  } catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
  }
}
