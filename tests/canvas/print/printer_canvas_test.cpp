#include "canvas/print/printer_canvas.h"

#include <gtest/gtest.h>

#include "canvas/output_run.h"
#include "command_output.h"
#include "foundation/core/error.h"
#include "platform/graphics/formats/image_codec.h"
#include "platform/graphics/metafile/metafile_picture.h"
#include "platform/graphics/pixel_dump.h"
#include "platform/ui/clipboard.h"

namespace canvas {
namespace {

void drawText(KlPainter& painter, const char* text) {
  painter.drawTextLineWd(foundation::KlString(text), {1000, 1000});
}

class PrinterCanvasTest : public testing::Test {
 protected:
  // Two pages; the document stays open.
  foundation::Ref<KlCanvas> printPages(KlPrinterProperties& properties) {
    foundation::Ref<KlCanvas> canvas = createOutputCanvas(systemOfOutputs(), &properties);
    const foundation::Ref<KlPainter> painter = canvas->createPainter();
    for (const char* const text : {"First page", "Second page"}) {
      drawPage(*painter, [text](KlPainter& on) { drawText(on, text); });
    }
    return canvas;
  }

  const PrintersOfTest printers{"[Plotter]\npaper = A3\norientation = landscape\nmargin = 5\n"};
  const ScratchFolder folder;
};

TEST_F(PrinterCanvasTest, PrintsAllPagesInOneJob) {
  const auto properties = outputTo(printerOutput, folder / "plan.pdf");
  const foundation::Ref<KlCanvas> canvas = printPages(*properties);
  // From where the printer starts to where it ends; each coordinate is rounded.
  EXPECT_NEAR(canvas->getExtentWd().width, 42000 - 2 * 500, 10);
  canvas->endDocument();
  const std::string file = (folder / "plan.pdf").string();
  const std::string information = outputOf("pdfinfo " + file);
  EXPECT_NE(information.find("Pages:           2\n"), std::string::npos) << information;
  EXPECT_NE(information.find("1190.55 x 841.89 pts (A3)"), std::string::npos) << information;
  EXPECT_EQ(outputOf("pdftotext " + file + " -"), "First page\n\n\fSecond page\n\n\f");
}

TEST_F(PrinterCanvasTest, DrawsTheThinnestLinesAsStrongAsThoseOfOnePixel) {
  const auto properties = outputTo(printerOutput, folder / "plan.pdf");
  runOutput(*properties, {}, [](KlPainter& painter) {
    EXPECT_GT(painter.getLineWidthDv(0), 2);
    EXPECT_EQ(painter.getLineWidthDv(0), painter.getLineWidthDv(1));
    double thinner = 0;
    for (const std::int16_t width : {10, 19, 20, 21}) {
      painter.setLineAttributes({width, LineType::solid, 0, 0, Color::black});
      EXPECT_GT(painter.getLineWidthDv(), std::exchange(thinner, painter.getLineWidthDv()));
    }
  });
}

TEST_F(PrinterCanvasTest, PrintsTheBordersOfTheCanvasInTheirSize) {
  const auto properties = outputTo(printerOutput, folder / "plan.pdf");
  runOutput(*properties, {}, [](KlPainter& painter) {
    KlCanvas& canvas = painter.getCanvas();
    canvas.set(KlCanvas::hasBorders, true);
    canvas.setBorderColor(3);
    canvas.setBorderShown(Side::left, 2);
    canvas.setDefaultBorderWidth(static_cast<std::uint16_t>(canvas.lengthWdToDvX(1000)));
  });
  // A pixel for each millimetre.
  outputOf("cd " + folder.path().string() + " && pdftoppm -r 25.4 -png -singlefile plan.pdf plan");
  const platform::Bitmap page = platform::loadImage(folder / "plan.png");
  const platform::Rect border = platform::boxOf(page, 0xFFFF0000);
  EXPECT_EQ(border.x, 5) << "behind what the printer leaves free";
  EXPECT_EQ(border.width, 10);
  EXPECT_NEAR(border.height, 297 - 2 * 5, 1);
}

TEST_F(PrinterCanvasTest, LeavesNothingOfAJobThatFailsOrBreaksOff) {
  folder.write("plan.pdf", "old");
  const auto properties = outputTo(printerOutput, folder / "plan.pdf");
  {
    const foundation::Ref<KlCanvas> brokenOff = printPages(*properties);
    brokenOff->createPainter()->beginDrawing();
  }
  {
    const foundation::Ref<KlCanvas> cancelled = printPages(*properties);
    cancelled->setError(51, "");
    cancelled->endDocument();
  }
  EXPECT_EQ(folder.read("plan.pdf"), "old");
  EXPECT_EQ(folder.names(), std::vector<std::string>{"plan.pdf"});

  const auto nowhere = outputTo(printerOutput, folder / "none" / "plan.pdf");
  EXPECT_THROW(printPages(*nowhere), foundation::KlError);
  properties->setPrinterName("Gone");
  const foundation::Ref<KlCanvas> canvas = createOutputCanvas(systemOfOutputs(), properties.get());
  EXPECT_EQ(canvas->getErrorCode(), 476);
  EXPECT_EQ(canvas->getErrorMessage(), u"No printer handle could be created!");
}

TEST_F(PrinterCanvasTest, WritesMetafilesInTheirTrueSize) {
  const struct {
    std::int32_t type;
    const char* name;
    const char* file;
  } cases[] = {{emfOutput, "plan", "plan.emf"},
               {emfPlusOutput, "plan.a1", "plan.a1"},
               {dualEmfOutput, "v.2/plan", "v.2/plan.emf"},
               {wmfOutput, "plan", "plan.wmf"},
               {placeableWmfOutput, "placeable", "placeable.wmf"}};
  std::filesystem::create_directory(folder / "v.2");
  for (const auto& c : cases) {
    runOutput(*outputTo(c.type, folder / c.name), {20000, 10000},
              [](KlPainter& painter) { drawText(painter, "Task"); });
    const std::string bytes = folder.read(c.file);
    ASSERT_FALSE(bytes.empty()) << c.file;
    const auto* const start = reinterpret_cast<const std::byte*>(bytes.data());
    const platform::MetafilePicture picture({start, start + bytes.size()});
    // 200 mm on a display of 96 dots per inch
    EXPECT_NEAR(picture.size().width, 756, 4) << c.file;
    EXPECT_NEAR(picture.size().height, 378, 2) << c.file;
  }
  // Without the head that other programs need.
  EXPECT_EQ(folder.read("placeable.wmf").substr(0, 4), "\xD7\xCD\xC6\x9A");
  EXPECT_NE(folder.read("plan.wmf").substr(0, 4), "\xD7\xCD\xC6\x9A");
}

TEST_F(PrinterCanvasTest, HasRoomInAMetafileForTheLinesAlongItsEdges) {
  runOutput(*outputTo(emfOutput, folder / "plan"), {20000, 10000}, [](KlPainter& painter) {
    painter.drawRectWd({0, 0, 20000, 10000}, allEdges | noFill);
  });
  const platform::Bitmap shown = platform::loadImage(folder / "plan.emf");
  for (const platform::Point at :
       {platform::Point{0, 99}, {99, 0}, {shown.width() - 1, 99}, {99, shown.height() - 1}}) {
    EXPECT_LT(platform::greyOf(shown.pixel(at.x, at.y)), 64) << at.x << ' ' << at.y;
  }
}

TEST_F(PrinterCanvasTest, PutsMetafilesOnTheClipboard) {
  platform::Clipboard::ofProcess().clear();
  runOutput(*outputTo(clipboardOutput, ""), {2000, 1000},
            [](KlPainter& painter) { drawText(painter, "Task"); });
  const auto data = platform::Clipboard::ofProcess().get(platform::Clipboard::metafile);
  ASSERT_TRUE(data);
  EXPECT_TRUE(platform::MetafilePicture::recognises(*data));
}

TEST_F(PrinterCanvasTest, RefusesAnEmptyMetafile) {
  try {
    runOutput(*outputTo(wmfOutput, folder / "plan"), {2000, 0}, [](KlPainter&) {});
    ADD_FAILURE() << "no error";
  } catch (const foundation::KlError& error) {
    EXPECT_EQ(error.getErrorCode(), 1010);
  }
  EXPECT_TRUE(folder.names().empty());
}

}  // namespace
}  // namespace canvas
