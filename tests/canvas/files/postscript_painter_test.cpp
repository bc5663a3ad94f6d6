/*
 * Checks the EPS files that a painter writes, first as text and then as a page. commandsOf cuts
 * the drawing commands out of a file, so that most tests compare PostScript directly; the last one
 * lets Ghostscript render a file and looks at single pixels. Coordinates in the file are 300 to
 * the inch, so 1000 units, or 10 mm, appear as 118. Some tests change the system that all outputs
 * share or the locale of the process, and guards put both back.
 */
#include "canvas/files/postscript_painter.h"

#include <gtest/gtest.h>
#include <locale.h>
#include <stdlib.h>

#include "canvas/output_run.h"
#include "canvas/pictures/bitmap.h"
#include "command_output.h"
#include "foundation/core/guards.h"
#include "platform/graphics/formats/image_codec.h"

namespace canvas {
namespace {

using foundation::KlString;

constexpr std::int32_t navy = 10;

class PostscriptPainterTest : public testing::Test {
 protected:
  // The commands behind the head of the page, a line each.
  template <class Draw>
  std::string commandsOf(Draw draw) {
    // The size of 10000 by 5000 units is fixed, since the numbers that the tests expect follow
    // from it.
    runOutput(*outputTo(epsOutput, folder / "plan"), {10000, 5000}, draw);
    std::string text = folder.read("plan.eps");
    // Lines of the file end in CR and LF; without the CR the expected texts can use plain line
    // breaks.
    std::erase(text, '\r');
    const std::string head = " rectclip\n";
    const std::size_t start = text.find(head) + head.size();
    // The clip of the page is the last command of its head, and showpage ends the drawing, so what
    // lies between comes from the caller alone.
    return text.substr(start, text.find(" showpage") - start);
  }

  const ScratchFolder folder;
};

// Lines with equal attributes are collected into one path and stroked once, so the first two share
// a single " s". A change of attributes ends the path and writes just what differs: the colour
// appears once for all four lines. Width 10 is written as 1, so the last line, which asks for
// width 1, needs a new dash pattern but no new width. Lengths are cut: 300 units are 35.4 and
// become 35.
TEST_F(PostscriptPainterTest, StrokesLinesTogetherAndSetsOnlyWhatChanges) {
  EXPECT_EQ(commandsOf([](KlPainter& painter) {
              painter.setLineAttributes({3, LineType::dotted, 0, 0, Color::red});
              painter.drawLineDv({0, 0}, {1000, 0});
              painter.drawLineDv({0, 100}, {1000, 100});
              painter.setLineAttributes({10, LineType::solid, 0, 0, Color::red});
              painter.drawLineDv({0, 200}, {1000, 200});
              painter.setLineAttributes({1, LineType::lastNumbered, 0, 0, Color::red});
              painter.drawLineDv({0, 300}, {1000, 300});
            }),
            " 1.000 0.000 0.000  sc\n 3  slw\n [2 6] 0   sd\n"
            " n\n 0 0  m\n 118 0  l\n 0 11  m\n 118 11  l\n s\n"
            " 1  slw\n [] 0   sd\n n\n 0 23  m\n 118 23  l\n s\n"
            " [54 6 6 6 6 6 6 6 6 6] 0   sd\n n\n 0 35  m\n 118 35  l\n s\n");
}

TEST_F(PostscriptPainterTest, WritesTextsInFontsOfPrinters) {
  EXPECT_EQ(commandsOf([](KlPainter& painter) {
              const auto font =
                  foundation::make<KlFont>(painter.getCanvas().getSystem(), 8, -1000,
                                           u"Times New Roman", KlFont::bold | KlFont::italic);
              painter.setFont(font.get());
              // Changed after setFont, and still in time: the height is taken from the font when a
              // text is drawn.
              font->setDeviceHeight(1000);
              // Parentheses and the backslash would end or distort a PostScript string and are
              // written in octal. The ü has a code in the font, but the ñ has none and is shown by
              // its glyph name, which splits "Señor" into three parts. The font commands are
              // written once for all the texts.
              painter.drawTextDv(u"(a) Grün", {0, 1000});
              painter.drawTextDv(u"Señor\\", {0, 1000});
              // A turned text gets a coordinate system of its own between gsave and grestore, so
              // that the rotation does not reach what is drawn next.
              font->setAngle(90);
              painter.drawTextDv(u"Up", {0, 1000});
            }),
            " 0.000 0.000 0.000  sc\n/T-BoldItalic ff\n 94  scf\n stf\n"
            " n\n 0 23  m\n (\\050a\\051 Gr\\205n)\n show\n"
            " n\n 0 23  m\n (Se)\n show\n /ntilde glyphshow\n (or\\134)\n show\n"
            " gsave\n 94 118  translate\n 90  rotate\n n\n 0 0  m\n (Up)\n show\n grestore\n");
}

// The arrow has no place in a printer font and is filled as a shape. It splits the text, so A and
// B are shown one by one, and the underline is a filled area too.
TEST_F(PostscriptPainterTest, DrawsWhatTheFontsOfPrintersLack) {
  const std::string commands = commandsOf([](KlPainter& painter) {
    const auto font = foundation::make<KlFont>(painter.getCanvas().getSystem(), 8, -1000, u"Arial",
                                               KlFont::underline);
    painter.setFont(font.get());
    font->setDeviceHeight(1000);
    painter.drawTextDv(u"A\u2192B", {0, 1000});
  });
  const auto count = [&commands](std::string_view command) {
    int found = 0;
    for (std::size_t at = 0; (at = commands.find(command, at)) != commands.npos; ++at) ++found;
    return found;
  };
  EXPECT_EQ(count(" (A)\n show\n") + count(" (B)\n show\n"), 2) << commands;
  EXPECT_EQ(count(" fill\n"), 2) << "the arrow and the line below the text: " << commands;
}

TEST_F(PostscriptPainterTest, MirrorsPointsButNeitherTextsNorPictures) {
  // The setting belongs to the system that the tests share, so the guard has to restore it even if
  // an assertion fails.
  const foundation::Restore mirrored(systemOfOutputs()->rightToLeftSetting, std::int16_t{1});
  const std::string commands = commandsOf([](KlPainter& painter) {
    // Points count from the right edge: x = 0 becomes 1180, and x = 1000 becomes 1180 - 118 =
    // 1062. A text starts at its mirrored place less its width, 1180 - 236 - 42 = 902, and still
    // reads from left to right. The picture ends at 10000, the right edge, so its left side moves
    // to 0 without being flipped.
    painter.drawLineDv({0, 100}, {1000, 300});
    painter.drawTextDv(u"Up", {2000, 1000});
    painter.drawTextDv(u"(50 $)", {2000, 3000});
    painter.drawBitmap(KlBitmap(1, 1), {9000, 0, 1000, 500});
  });
  // The page is 1180 wide, and the text 42 in the size that the file has.
  for (const char* const command :
       {" 1180 11  m\n 1062 35  l\n", " 902 85  m\n (Up)\n show\n", " (\\050$ 50\\051)\n show\n",
        " 0 0  translate\n 118.083 59.041  scale\n"}) {
    EXPECT_NE(commands.find(command), commands.npos) << command << "is not in" << commands;
  }
}

// In the locale of a process whose decimal sign is a comma.
class GermanLocale {
 public:
  GermanLocale() {
    // Builds the locale in a folder of the test, so the machine need not have it installed.
    outputOf("localedef -i de_DE -f UTF-8 " + (folder_ / "de_DE.UTF-8").string());
    ::setenv("LOCPATH", folder_.path().c_str(), 1);
    // Copied into a string, because the next setlocale may overwrite the text that this one
    // returns.
    old_ = ::setlocale(LC_ALL, nullptr);
    EXPECT_STREQ(::setlocale(LC_ALL, "de_DE.UTF-8"), "de_DE.UTF-8");
  }
  // The body runs before the members are destroyed, so the locale is switched back while its
  // folder still exists.
  ~GermanLocale() {
    ::setlocale(LC_ALL, old_.c_str());
    ::unsetenv("LOCPATH");
  }

 private:
  const ScratchFolder folder_;
  std::string old_;
};

TEST_F(PostscriptPainterTest, IsUnderstoodByPrinters) {
  // Has to be in force before anything is written: PostScript needs a point as decimal sign, and a
  // comma from the locale would break the numbers.
  const GermanLocale locale;
  const auto properties = outputTo(epsOutput, folder / "plan");
  auto& system = KlTGISystem::of(properties->getSystem());
  // Temporary colours extend the palette of the shared system, and the output has to take them out
  // again when it is done.
  const std::size_t colors = system.getPaletteSize();
  runOutput(*properties, {2600, 1300}, [](KlPainter& painter) {
    const std::int32_t orange = painter.getNextTempColorIndex(KlColor(255, 160, 0));
    painter.setLineAttributes({1, LineType::solid, 0, 0, navy});
    painter.setFillAttributes({FillPattern::solid, -1, 0, 0});
    painter.drawRectWd({0, 0, 2600, 1300}, allEdges);
    painter.setFillAttributes({FillPattern::solid, orange, 0, 0});
    painter.drawPolylineWd({{{100, 100}, {100, 900}, {900, 900}, {900, 100}}}, openPolyline);
    painter.drawRectWd({1000, 100, 1400, 500}, 0);
    painter.setFillAttributes({FillPattern::solidSecondColor, 0, Color::red, 0});
    painter.drawEllipseWd({1000, 600, 1400, 1000});
    // An ellipse without width must not write a scale of 0, which could not be inverted.
    painter.drawEllipseWd({1500, 100, 1500, 500});  // without width
    const std::int32_t shade = painter.getNextTempColorIndex(KlColor(51, 0, 0, 0));
    painter.setFillAttributes({FillPattern::cross, Color::black, shade, 0});
    painter.drawRectWd({1500, 600, 1700, 1000}, 0);
    painter.setFillAttributes({FillPattern::cross, Color::black, Color::none, 0});
    painter.drawRectWd({2000, 1050, 2200, 1290}, 0);
    painter.setFillAttributes({FillPattern::horizontalGradient, Color::red, Color::white, 0});
    painter.drawRectWd({2300, 1050, 2500, 1290}, 0);
    painter.setFillAttributes({FillPattern::solid, orange, 0, 0});
    painter.drawRectWd({1000, 1050, 1700, 1290}, 0);
    painter.drawTextLineWd(u"\u25A0", {1000, 1000});
    painter.setFillAttributes({FillPattern::solid, shade, 0, 0});
    painter.drawRectWd({1000, 1050, 1400, 1290}, 0);
    painter.drawTextLineWd(u"C:\\a\\", {100, 950});
    painter.drawTextLineWd(u"\u25A0", {1500, 100});

    KlBitmap picture(2, 2);
    constexpr std::uint32_t pixels[] = {0xFFFF0000, 0xFF00FF00, 0xFF0000FF, 0xFFFFFF00};
    // Fills both rows with one copy, which needs the second row to follow the first without a gap.
    std::ranges::copy(pixels, picture.row(0));
    // Device y grows upwards in EPS and world y downwards, so this is the lower left corner: from
    // world y = 900 the picture reaches 800 up to 100.
    const PointDv corner = painter.getCanvas().wdToDv(PointWd{1800, 900});
    painter.drawBitmap(picture, {corner.x, corner.y, 800, 800});
  });
  EXPECT_EQ(system.getPaletteSize(), colors);

  const std::string file = (folder / "plan.eps").string();
  // 26 by 13 mm are 73.7 by 36.9 points, rounded up so that nothing is cut off.
  EXPECT_NE(folder.read("plan.eps").find("%%BoundingBox: 0 0 74 37\r\n"), std::string::npos);
  int box[4] = {};
  const std::string answer = outputOf("gs -q -dBATCH -dNOPAUSE -sDEVICE=bbox " + file);
  ASSERT_EQ(std::sscanf(answer.c_str(), "%%%%BoundingBox: %d %d %d %d", &box[0], &box[1], &box[2],
                        &box[3]),
            4)
      << answer;
  // What Ghostscript finds painted has to lie inside the box that the file states.
  EXPECT_TRUE(box[0] >= 0 && box[1] >= 0 && box[2] <= 74 && box[3] <= 37) << answer;

  const std::filesystem::path png = folder / "plan.png";
  // At 254 dots per inch a pixel is 1/10 mm, the unit of the points below. An empty answer means
  // that Ghostscript had nothing to complain about.
  EXPECT_EQ(outputOf("gs -q -dBATCH -dNOPAUSE -sDEVICE=png16m -r254 -dEPSCrop -sOutputFile=" +
                     png.string() + ' ' + file),
            "");
  const platform::Bitmap page = platform::loadImage(png);
  const struct {
    const char* what;
    int x;
    int y;  // in 1/10 mm, from the upper edge
    platform::Argb color;
  } points[] = {
      {"background, in a box without a fill", 150, 55, 0xFFFFFFFF},
      {"inside of an open line", 50, 50, 0xFFFFFFFF},
      {"temporary colour", 120, 30, 0xFFFFA000},
      {"second colour", 120, 80, 0xFFFF0000},
      {"hatch on a transparent background", 160, 80, 0xFF9C9C9C},
      {"hatch without a background", 210, 120, 0xFFC3C3C3},
      {"gradient", 240, 120, 0xFFFF8080},
      {"colour under a translucent one", 130, 110, 0xFFCC8000},
      {"beside it", 160, 110, 0xFFFFA000},
      {"text under a translucent area", 110, 122, 0xFF000000},
      {"character that no font of printers has", 160, 32, 0xFF000000},
      {"picture, top left", 200, 30, 0xFFFF0000},
      {"picture, top right", 240, 30, 0xFF00FF00},
      {"picture, bottom left", 200, 70, 0xFF0000FF},
      {"picture, bottom right", 240, 70, 0xFFFFFF00},
  };
  for (const auto& point : points) {
    // The rounded box can make the page higher than the 130 pixels of the chart, and the surplus
    // is at the top, so rows are counted from the lower edge. Expected colours can be worked out:
    // black with an opacity of 51 / 255 leaves 80 percent of FFA000, which is CC8000, and the
    // middle between red and white is FF8080.
    EXPECT_EQ(page.pixel(point.x, point.y + page.height() - 130), point.color) << point.what;
  }
}

}  // namespace
}  // namespace canvas
