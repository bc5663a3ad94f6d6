/*
 * Reads ZMF files back as text and compares them record by record. recordsOf unpacks a file and
 * prints a line for each record, and recordsOfDrawing cuts away the head, the background and the
 * end. The format knows no translucency, no turned texts and no mirroring, so much of what is
 * tested is how the painter gets round that: it mixes colours itself, cuts earlier shapes, turns
 * letters into polygons and computes mirrored places. Colours are decimal numbers of the form
 * RRGGBB, so 255 is blue and 16711680 is red.
 */
#include "canvas/files/zmf_painter.h"

#include <gtest/gtest.h>

#include "canvas/files/file_canvases.h"
#include "canvas/output_run.h"
#include "foundation/archive/gzip_stream.h"
#include "foundation/core/guards.h"

namespace canvas {
namespace {

constexpr std::int32_t blue = 2;
constexpr std::int32_t yellow = 7;

// The records of a file, a line each: the tag, and the words in decimal; "." for reserved ones,
// and colours and texts as they are.
std::string recordsOf(const std::filesystem::path& file) {
  foundation::KlCompressedIFStream stream;
  stream.open(foundation::KlString(file.u16string()));
  const std::string bytes = stream.readRest();
  // Words are stored with the highest byte first. The checked access throws if a record claims
  // more bytes than the file has.
  const auto wordAt = [&bytes](std::size_t at) {
    std::uint32_t word = 0;
    for (std::size_t i = at; i < at + 4; ++i) word = word << 8 | std::uint8_t(bytes.at(i));
    return word;
  };
  EXPECT_EQ(bytes.substr(0, 4), "ZMF ");
  std::string records;
  // The second word of a record is its length in bytes and counts the whole record, from the tag
  // to the closing marker, so adding it leads to the next tag.
  for (std::size_t start = 4; start < bytes.size(); start += wordAt(start + 4)) {
    records += bytes.substr(start, 4);
    // The last word is the marker. It is checked here and left out of the line.
    const std::size_t end = start + wordAt(start + 4) - 4;
    EXPECT_EQ(wordAt(end), 0xEFFFFFFF);
    for (std::size_t at = start + 8; at < end; at += 4) {
      const std::uint32_t word = wordAt(at);
      // A guess from the first byte: small numbers and colours start with a zero byte, letters do
      // not. Long texts therefore come out in pieces of four, such as "Aria l".
      const bool isText = bytes[at] >= ' ' && bytes[at] < 0x7F;
      // Has to be asked before isText, as the first byte of this word is printable too.
      if (word == 0x52535644) {
        records += " .";
      } else if (isText) {
        // The round trip through c_str drops the zero bytes that fill up the last piece of a text.
        records += ' ' + std::string(bytes.substr(at, 4).c_str());
      } else {
        records += ' ' + std::to_string(static_cast<std::int32_t>(word));
      }
    }
    records += '\n';
  }
  return records;
}

class ZmfPainterTest : public testing::Test {
 protected:
  // The records between the background and the end.
  template <class Draw>
  std::string recordsOfDrawing(Draw draw) {
    runOutput(*outputTo(zmfOutput, folder / "plan"), {5000, 3000}, draw);
    const std::string records = recordsOf(folder / "plan.zmf");
    // The first RECT is the background, which StartsWithTheSizeAndTheBackground checks, so the
    // drawing starts on the line after it.
    const std::size_t start = records.find('\n', records.find("RECT")) + 1;
    return records.substr(start, records.find("EPIC") - start);
  }

  const ScratchFolder folder;
};

TEST_F(ZmfPainterTest, StartsWithTheSizeAndTheBackground) {
  runOutput(*outputTo(zmfOutput, folder / "plan"), {5000, 3000}, [](KlPainter&) {});
  EXPECT_EQ(recordsOf(folder / "plan.zmf"),
            "SPIC . . 1 1 1 0 0 5000 3000 0 0 5000 3000 16777215 16777215\n"
            "TILE 1 0 . .\n"
            "PANE 0 0 5000 3000 0 0 . .\n"
            "RECT 0 0 5000 3000 0 0 . . 1 0 16777215 16777215 0 0 16777215\n"
            "EPIC\n");
}

TEST_F(ZmfPainterTest, DividesTheChartIntoPanes) {
  const auto properties = outputTo(zmfOutput, folder / "plan");
  const foundation::Ref<KlCanvas> canvas = createOutputCanvas(systemOfOutputs(), properties.get());
  canvas->prepareOutput(properties.get(), {5000, 3000});
  // The panes follow from these edges: 800 and 5000 across, then 200, 2500, 2700 and 2900 down.
  // Each PANE has its corner, its size and its number, so pane 4 starts at 800, 200 and measures
  // 5000 - 800 = 4200 by 2500 - 200 = 2300. Pane 0 is the whole chart, and the last one takes the
  // 100 units below 2900.
  canvas->tileLayout = {800, 0, 5000, 200, 2500, 2700, 2900};
  drawPage(*canvas->createPainter(), [](KlPainter&) {});
  const std::string records = recordsOf(folder / "plan.zmf");
  const std::size_t start = records.find("TILE");
  EXPECT_EQ(records.substr(start, records.find("RECT") - start),
            "TILE 3 0 . .\n"
            "PANE 0 0 5000 3000 0 0 . .\n"
            "PANE 0 0 800 200 1 0 . .\n"
            "PANE 800 0 4200 200 2 0 . .\n"
            "PANE 0 200 800 2300 3 0 . .\n"
            "PANE 800 200 4200 2300 4 0 . .\n"
            "PANE 0 2500 800 200 5 0 . .\n"
            "PANE 800 2500 4200 200 6 0 . .\n"
            "PANE 0 2900 5000 100 7 0 . .\n");
}

TEST_F(ZmfPainterTest, WritesShapesWithTheirColours) {
  EXPECT_EQ(recordsOfDrawing([](KlPainter& painter) {
              painter.setLineAttributes({3, LineType::solid, 0, 0, Color::red});
              // The record starts with the box around the line, its corner sorted to 10, 20 and
              // its size 20 by 20, but keeps the two ends in the order in which they were drawn.
              // Width 3 is written as 75, that is 25 units for each step.
              painter.drawLineDv({30, 40}, {10, 20});
              painter.setFillAttributes({FillPattern::solid, blue, yellow, 0});
              // The number stays in force for the shapes that follow, and the line before still
              // has 0.
              painter.setObjectId(42);
              painter.drawRectDv({10, 20, 30, 50}, allEdges);
              painter.setFillAttributes({FillPattern::solidSecondColor, blue, yellow, 0});
              painter.drawEllipseDv({10, 20, 30, 50});
              // No fill, written as pattern 0; the colours after it are still those of the
              // attributes.
              painter.setFillAttributes({FillPattern::solid, -1, yellow, 0});
              painter.drawPolygonDv({{{10, 20}, {30, 50}}}, openPolyline);
              painter.setLineAttributes({1, LineType::none, 0, 0, Color::red});
              painter.drawRectDv({10, 20, 30, 50}, allEdges);  // neither filled nor outlined
              // Draws its own outline although the line type is none. The width 2 becomes 100
              // units, and the frame lies outside of the marked area, so the box grows by half of
              // that on each side: 100 - 50 = 50, and 200 + 2 * 50 = 300.
              painter.drawMarkingOverlayDv({100, 200, 300, 400}, 2);
            }),
            "LINE 10 20 20 20 0 0 . . 16711680 75 100 30 40 10 20\n"
            "RECT 10 20 20 30 42 0 . . 19 -2 255 255 3 2 16711680\n"
            "ELIP 10 20 20 30 42 0 . . 20 -2 16776960 16776960 3 2 16711680\n"
            "POLY 10 20 20 30 42 0 . . 0 -2 16776960 16776960 3 2 16711680 2 10 20 30 50\n"
            "RECT 50 150 300 300 42 0 . . 0 -2 16776960 16776960 100 100 16711680\n");
}

// The area is first written in the colour it has on the white background: 80 percent of 255 is
// 204, which makes 13421772, or CCCCCC. Then each shape below it is written again, cut to the area
// and mixed in the same way: the blue rectangle from 50 to 100 as 204, the red line from 50 to 150
// as 13369344. They keep their order, so the line stays above the rectangle.
TEST_F(ZmfPainterTest, MixesTheColoursOfTranslucentAreas) {
  EXPECT_EQ(recordsOfDrawing([](KlPainter& painter) {
              const std::int32_t shade = painter.getNextTempColorIndex(KlColor(51, 0, 0, 0));
              painter.setLineAttributes({1, LineType::solid, 0, 0, Color::red});
              painter.setFillAttributes({FillPattern::solid, blue, 0, 0});
              painter.drawRectDv({0, 0, 100, 50}, 0);
              painter.drawLineDv({0, 20}, {500, 20});
              painter.setFillAttributes({FillPattern::solid, shade, 0, 0});
              painter.drawRectDv({50, 0, 150, 50}, 0);
            }),
            "RECT 0 0 100 50 0 0 . . 19 -2 255 255 0 2 16711680\n"
            "LINE 0 20 500 0 0 0 . . 16711680 25 100 0 20 500 20\n"
            "RECT 50 0 100 50 0 0 . . 19 -2 13421772 13421772 0 1 13421772\n"
            "RECT 50 0 50 50 0 0 . . 19 -2 204 204 0 1 204\n"
            "LINE 50 20 100 0 0 0 . . 13369344 25 100 50 20 150 20\n");
}

TEST_F(ZmfPainterTest, DrawsHatchesWithoutABackgroundOnWhatLiesBelow) {
  EXPECT_EQ(recordsOfDrawing([](KlPainter& painter) {
              painter.setFillAttributes({FillPattern::solid, blue, 0, 0});
              painter.drawRectDv({0, 0, 100, 50}, 0);
              // A hatch without a background needs one in this format. It is written with white
              // for the whole area and once more with blue, for the 50 units where the first
              // rectangle lies below.
              painter.setFillAttributes({FillPattern::cross, Color::red, Color::none, 0});
              painter.drawRectDv({50, 0, 150, 50}, 0);
            }),
            "RECT 0 0 100 50 0 0 . . 19 -2 255 255 0 2 0\n"
            "RECT 50 0 100 50 0 0 . . 6 -2 16711680 16777215 0 1 16711680\n"
            "RECT 50 0 50 50 0 0 . . 6 -2 16711680 255 0 1 16711680\n");
}

TEST_F(ZmfPainterTest, CutsPolygonsBelowATranslucentArea) {
  EXPECT_EQ(recordsOfDrawing([](KlPainter& painter) {
              const std::int32_t shade = painter.getNextTempColorIndex(KlColor(51, 0, 0, 0));
              painter.setFillAttributes({FillPattern::solid, blue, 0, 0});
              // The area starts at x = 60 and cuts the right corner off this diamond. The edge
              // from 50, 0 to 100, 50 is at y = 10 there, which gives the triangle 60, 10 to 100,
              // 50 to 60, 90. Its box is the overlap of the two boxes, 0 to 100 in height, and not
              // the tighter one around the three points.
              painter.drawPolygonDv({{{0, 50}, {50, 0}, {100, 50}, {50, 100}}}, noOutline);
              painter.setFillAttributes({FillPattern::solid, shade, 0, 0});
              painter.drawRectDv({60, 0, 150, 100}, 0);
            }),
            "POLY 0 0 100 100 0 0 . . 19 -2 255 255 0 2 0 4 0 50 50 0 100 50 50 100\n"
            "RECT 60 0 90 100 0 0 . . 19 -2 13421772 13421772 0 1 13421772\n"
            "POLY 60 0 40 100 0 0 . . 19 -2 204 204 0 1 204 3 60 10 100 50 60 90\n");
}

TEST_F(ZmfPainterTest, MirrorsPlacesFromRightToLeft) {
  const foundation::Restore mirrored(systemOfOutputs()->rightToLeftSetting, std::int16_t{1});
  EXPECT_EQ(recordsOfDrawing([](KlPainter& painter) {
              painter.setFillAttributes({FillPattern::solid, blue, 0, 0});
              // A mirrored shape starts where its right side was: 5000 - 100 = 4900 for the
              // rectangle, and 5000 - 310 = 4690 for the picture. Sizes stay as they are.
              painter.drawRectDv({0, 0, 100, 50}, 0);
              painter.drawBitmap(u"logo.png", {10, 20}, {300, 400});
            }),
            "RECT 4900 0 100 50 0 0 . . 19 -2 255 255 0 2 0\n"
            "PICT 4690 20 300 400 0 0 . . 0 0 0 8 logo .png\n");
}

TEST_F(ZmfPainterTest, WritesTextsAndNamesOfPictures) {
  EXPECT_EQ(recordsOfDrawing([](KlPainter& painter) {
              const auto font = foundation::make<KlFont>(painter.getCanvas().getSystem(),
                                                         Color::red, 10, u"Arial", KlFont::bold);
              painter.setFont(font.get());
              // The view ends inside of a longer literal, so a painter that looked for a
              // terminating zero would write "Task 17".
              painter.drawTextDv(std::u16string_view(u"Task 17").substr(0, 4), {0, 500},
                                 {TextAnchor::right, TextAnchor::top});
              // Writes the text of the object by itself, in a box that is 20 units wider on each
              // side than the area: 80 to 920.
              painter.beginObjectRecord(1, u"Note", {100, 200, 900, 360});
              font->setAngle(90);
              painter.drawTextDv(u"I", {0, 500});  // a shape, as texts have no angle
              // Only the name is stored, so both kinds of separators have to count as the end of a
              // folder.
              painter.drawBitmap(u"C:\\pictures/logo.png", {10, 20}, {300, 400});
            }),
            "TEXT -175 500 694 350 0 0 . . 294 16711680 9 0 0 1 0 0 . 0 5 Aria l 4 Task 0\n"
            "TEXT 80 200 840 160 0 98 . . 294 16711680 5 0 0 1 0 0 . 0 5 Aria l 4 Note 0\n"
            "POLY 66 436 210 44 0 0 . . 19 -2 16711680 16711680 0 2 0 "
            "4 276 480 66 480 66 436 276 436\n"
            "PICT 10 20 300 400 0 0 . . 0 0 0 8 logo .png\n");
}

TEST_F(ZmfPainterTest, DrawsLettersThatItCannotWriteFromRightToLeft) {
  const foundation::Restore mirrored(systemOfOutputs()->rightToLeftSetting, std::int16_t{1});
  EXPECT_EQ(recordsOfDrawing([](KlPainter& painter) {
              painter.setFont(foundation::make<KlFont>(painter.getCanvas().getSystem(), Color::red,
                                                       10, u"Arial", KlFont::underline)
                                  .get());
              // The text starts at the right edge, 5000, and runs to the left, so the second
              // letter has the smaller x. Both letters and the underline become filled polygons,
              // and the line reaches from 4836 to 5000, over the full width of the text.
              painter.drawTextDv(u"I\u05DF", {0, 500});
            }),
            "POLY 4862 593 27 240 0 0 . . 19 -2 16711680 16711680 0 2 0 "  // the second letter
            "4 4862 593 4889 593 4889 833 4862 833\n"
            "POLY 4943 566 29 210 0 0 . . 19 -2 16711680 16711680 0 2 0 "
            "4 4943 776 4943 566 4972 566 4972 776\n"
            "POLY 4836 785 164 23 0 0 . . 19 -2 16711680 16711680 0 2 0 "  // the line below both
            "4 4836 785 5000 785 5000 808 4836 808\n");
}

TEST_F(ZmfPainterTest, NumbersTheFilesOfFurtherPasses) {
  std::filesystem::create_directory(folder / "app.v2");
  const auto properties = outputTo(zmfOutput, folder / "app.v2" / "report.final.zmf");
  const foundation::Ref<KlCanvas> canvas = createOutputCanvas(systemOfOutputs(), properties.get());
  const foundation::Ref<KlPainter> painter = canvas->createPainter();
  // The painter and the canvas stay the same, and each pass needs a file of its own. The first one
  // takes the given name; from the second on, everything behind the first dot of the file name
  // gives way to a number of three digits. The dot in the folder "app.v2" must not be taken for
  // that one, or the files would land beside the folder.
  for (int pass = 0; pass < 3; ++pass) drawPage(*painter, [](KlPainter&) {});
  for (const char* const name : {"report.final.zmf", "report002", "report003"}) {
    EXPECT_TRUE(std::filesystem::exists(folder / "app.v2" / name)) << name;
  }
}

}  // namespace
}  // namespace canvas
