/*
 * Runs the export of bitmaps from the choice of a size to the files in a folder. A canvas is
 * created from output properties, prepareOutput settles its pixels, and a painter then draws each
 * page, in several passes if the bitmap would exceed the largest one allowed. The tests compare
 * sizes, file names and bytes, and they expect failures as an error code in the canvas.
 */
#include "canvas/files/export_canvas.h"

#include <gtest/gtest.h>

#include <limits>

#include "canvas/output_run.h"
#include "file_size_limit.h"
#include "platform/graphics/formats/image_codec.h"

namespace canvas {
namespace {

// A side of -1 is left open and follows from the proportions of the chart: 800 wide at 20000 by
// 10000 gives 400. A width below -1 is a resolution: 25400 units are 10 inches, so -150 gives 1500
// pixels. With both sides open, 100 dots per inch apply. A BMP of the large chart is reduced to
// 4082 pixels a side, while the PNG keeps its 10000.
TEST(ExportCanvas, TakesItsSizeFromTheChartOrTheCaller) {
  constexpr std::int32_t huge = std::numeric_limits<std::int32_t>::max();
  const struct {
    const char* what;
    std::int32_t type;
    SizeDv wanted;
    SizeWd chart;
    SizeDv pixels;
  } cases[] = {
      {"a width", pngOutput, {800, -1}, {20000, 10000}, {800, 400}},
      {"a height", pngOutput, {-1, 300}, {20000, 10000}, {600, 300}},
      {"both", gifOutput, {300, 300}, {20000, 10000}, {300, 300}},
      {"a resolution", jpegOutput, {-150, -1}, {25400, 12700}, {1500, 750}},
      {"100 dots per inch", tiffOutput, {-1, -1}, {25400, 12700}, {1000, 500}},
      {"a large bitmap", bmpOutput, {-1, -1}, {254000, 254000}, {4082, 4082}},
      {"a large PNG", pngOutput, {-1, -1}, {254000, 254000}, {10000, 10000}},
      {"an empty chart", pngOutput, {800, -1}, {20000, 0}, {}},
      {"a row above the limit", pngOutput, {huge, huge}, {20000, 10000}, {}},
      {"more than anybody opens", pngOutput, {1 << 20, 1 << 20}, {20000, 10000}, {}},
      {"more than any memory", bmpOutput, {huge, 1 << 20}, {20000, 10000}, {}},
  };
  for (const auto& c : cases) {
    const auto properties = outputTo(c.type, "plan");
    properties->bitmapSize = c.wanted;
    const foundation::Ref<KlCanvas> canvas =
        createOutputCanvas(systemOfOutputs(), properties.get());
    canvas->prepareOutput(properties.get(), c.chart);
    const bool possible = c.pixels != SizeDv{};
    if (possible) {
      const AreaDv area = canvas->getRectDv();
      EXPECT_EQ((SizeDv{area.width, area.height}), c.pixels) << c.what;
    } else {
      // prepareOutput returns nothing to check, so a size that cannot be made shows only when
      // drawing begins.
      EXPECT_EQ(canvas->beginDrawing(), -1) << c.what;
      EXPECT_EQ(canvas->getErrorCode(), 604) << c.what;
    }
  }
}

// A number format for integers, such as %03d, is the place of the page number and vanishes from
// the name of a single file. Other percent signs are plain text, so "a%s%nd.png" must never reach
// a formatting function as it is. Without a place, the number goes before the extension, and the
// dot in the folder "v.2" does not start one.
TEST(ExportCanvas, NumbersPagesWhereTheNameSaysSo) {
  const PrintersOfTest printers("[Small]\npaper = A6\ndpi = 2540\n");
  const struct {
    const char* name;
    const char* single;
    const char* page;
  } cases[] = {
      {"plan", "plan.png", "plan1.png"},
      {"report.gif", "report.gif", "report1.gif"},
      {"v.2/plan", "plan.png", "plan1.png"},
      {"a%03d.png", "a.png", "a001.png"},
      {"page%ld_old.png", "page_old.png", "page1_old.png"},
      {"50%_old.png", "50%_old.png", "50%_old1.png"},
      {"50% done.png", "50% done.png", "50% done1.png"},
      {"a%s%nd.png", "a%s%nd.png", "a%s%nd1.png"},
  };
  for (const auto& c : cases) {
    for (const std::int32_t type : {pngOutput, pngPagesOutput}) {
      const ScratchFolder folder;
      const std::filesystem::path file = folder / c.name;
      // The name "v.2/plan" needs its folder before the output can write there.
      std::filesystem::create_directories(file.parent_path());
      runOutput(*outputTo(type, file), {100, 100}, [](KlPainter&) {});
      EXPECT_TRUE(
          std::filesystem::exists(file.parent_path() / (type == pngOutput ? c.single : c.page)))
          << c.name << ": " << folder.names().front();
    }
  }
}

TEST(ExportCanvas, DrawsPagesInsideOfTheirMargins) {
  const PrintersOfTest printers("[Small]\npaper = A6\ndpi = 2540\n");
  const ScratchFolder folder;
  const auto properties = outputTo(pngPagesOutput, folder / "page");
  properties->bitmapSize = {1050, 200};  // the sheet has a height of its own
  properties->setMargin(Side::left, 2000);
  runOutput(*properties, {100, 100}, [](KlPainter& painter) {
    const KlCanvas& canvas = painter.getCanvas();
    // A6 is 105 by 148 mm. 1050 pixels across make 10 for each mm, so the height is 1480 and the
    // wanted 200 is ignored. The margin of 2000 units, or 20 mm, takes 200 pixels.
    EXPECT_EQ(canvas.getRectDv().height, 1480);
    EXPECT_EQ(canvas.wdToDv(PointWd{0, 0}), (PointDv{200, 0}));
    EXPECT_EQ(canvas.getExtentWd(), (SizeWd{10500 - 2000, 14800}));
  });

  // However much is on the page, it states the size of its sheet.
  const foundation::Ref<KlCanvas> canvas = createOutputCanvas(systemOfOutputs(), properties.get());
  canvas->prepareOutput(properties.get(), {100, 100});
  // Set after prepareOutput, so the zoom changes the drawing but must not reach the resolution in
  // the file: 10 pixels for each mm are 254 dots per inch.
  canvas->setZoom(0.5);
  drawPage(*canvas->createPainter(), [](KlPainter&) {});
  EXPECT_NEAR(platform::loadImage(folder / "page1.png").dpiX(), 254, 0.1);
}

TEST(ExportCanvas, WritesAFileForEachPageAlsoInStripes) {
  const PrintersOfTest printers("[Small]\npaper = A6\n");
  const ScratchFolder folder;
  const auto properties = outputTo(pngPagesOutput, folder / "page");
  const auto canvas = foundation::make<KlExportCanvas>(systemOfOutputs(), properties.get());
  // The limit has to be known before prepareOutput.
  canvas->setLargestBitmap(100'000);
  canvas->prepareOutput(properties.get(), {});
  const foundation::Ref<KlPainter> painter = canvas->createPainter();
  for (int page = 0; page < 2; ++page) {
    EXPECT_TRUE(drawPage(*painter, [](KlPainter& on) { on.drawEllipseWd({0, 0, 9000, 14000}); }));
  }
  EXPECT_EQ(folder.names(), (std::vector<std::string>{"page1.png", "page2.png"}));
  // Equal bytes show that the second page starts from the same state as the first. EXPECT_TRUE
  // keeps the image data out of the message of a failure.
  EXPECT_TRUE(folder.read("page1.png") == folder.read("page2.png"));
}

TEST(ExportCanvas, DrawsALargePngInStripesWithoutSeams) {
  const ScratchFolder folder;
  constexpr SizeWd size{20000, 20000};
  // Runs once for each stripe and has to draw the same every time. Hatch, gradient, slanted line
  // and text cross the edges of stripes, where a pattern that started anew in each stripe would
  // leave a seam.
  const auto draw = [](KlPainter& painter) {
    painter.setFillAttributes({5, 2, 7, 0});  // a hatch
    painter.drawRectWd({500, 300, 9000, 19000}, allEdges);
    painter.setFillAttributes({62, 2, 7, 0});  // a gradient
    painter.drawEllipseWd({9500, 300, 19000, 19000});
    painter.drawLineWd({0, 0}, {20000, 19000});
    const auto font =
        foundation::make<KlFont>(painter.getCanvas().getSystem(), 3, 60, u"Arial", KlFont::bold);
    painter.setFont(font.get());
    for (std::int32_t y = 0; y < 20000; y += 2500) painter.drawTextLineWd(u"Task 17", {3000, y});
  };
  const auto write = [&](const char* name, std::int64_t largestBitmap) {
    const auto properties = outputTo(pngOutput, folder / name);
    properties->bitmapSize = {500, 500};
    const auto canvas = foundation::make<KlExportCanvas>(systemOfOutputs(), properties.get());
    canvas->setLargestBitmap(largestBitmap);
    canvas->prepareOutput(properties.get(), size);
    const foundation::Ref<KlPainter> painter = canvas->createPainter();
    int passes = 0;
    drawPage(*painter, [&](KlPainter& on) {
      ++passes;
      draw(on);
    });
    return passes;
  };
  // A row of 500 pixels takes 1500 bytes. 125'000 bytes hold 83 rows, and six stripes of 72 leave
  // 68 for the seventh pass; 30'000 bytes hold 20 rows, and 500 / 20 gives 25 passes.
  EXPECT_EQ(write("whole.png", KlExportCanvas::largestBitmap), 1);
  EXPECT_EQ(write("stripes.png", 125'000), 7);       // 83 rows fit: six stripes of 72, and the rest
  EXPECT_EQ(write("many_stripes.png", 30'000), 25);  // packed on a thread of their own
  EXPECT_TRUE(folder.read("whole.png") == folder.read("stripes.png"));
  EXPECT_TRUE(folder.read("whole.png") == folder.read("many_stripes.png"));
}

TEST(ExportCanvas, TellsThatTheDiskIsFullWhileThreadsPackStripes) {
  const ScratchFolder folder;
  const auto properties = outputTo(pngOutput, folder / "plan.png");
  const auto canvas = foundation::make<KlExportCanvas>(systemOfOutputs(), properties.get());
  canvas->setLargestBitmap(30'000);
  canvas->prepareOutput(properties.get(), {20000, 20000});
  const FileSizeLimit limit(4096);
  drawPage(*canvas->createPainter(), [](KlPainter& painter) {
    // The two factors scatter the ends of the lines, so that the image packs badly and outgrows
    // the 4096 bytes.
    for (std::int32_t i = 1; i < 1000; ++i) {
      painter.drawLineWd({7919 * i % 19000, 0}, {19000, 104729 * i % 19000});
    }
  });
  EXPECT_EQ(canvas->getErrorCode(), 604);
  EXPECT_TRUE(folder.names().empty());
}

}  // namespace
}  // namespace canvas
