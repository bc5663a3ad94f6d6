#include "canvas/pictures/qmf_import.h"

#include <gtest/gtest.h>

#include "canvas/plain_canvas.h"
#include "canvas/recording_painter.h"
#include "scratch_folder.h"

namespace canvas {
namespace {

// A picture of 1000 x 500 units.
const std::string header = "ID      1      1*       0      0*    1000    500\n";

class QmfImportTest : public testing::Test {
 protected:
  KlQmfImportFilter open(const std::string& text) {
    folder_.write("picture.qmf", text);
    return KlQmfImportFilter(foundation::KlString((folder_ / "picture.qmf").c_str()));
  }
  std::string drawn(const std::string& text, const KlQmfImportFilter::Placement& placement) {
    open(text).play(painter_, placement);
    return painter_.taken();
  }

  ScratchFolder folder_;
  foundation::Local<PlainCanvas> canvas_;
  foundation::Local<RecordingPainter> painter_{&canvas_};
};

TEST_F(QmfImportTest, FitsThePictureIntoItsBox) {
  const std::string diagonal = header + "M       0    500D    1000      0\n";
  const struct {
    const char* what;
    KlQmfImportFilter::Placement placement;
    const char* drawn;
  } cases[] = {
      {"centre", {{10, 20}, {2000, 2000}}, "line 10,520 2010,1520\n"},
      {"top", {{10, 20}, {2000, 2000}, 22}, "line 10,20 2010,1020\n"},
      {"right", {{0, 0}, {4000, 500}, 26}, "line 3000,0 4000,500\n"},
      {"bottom left", {{0, 0}, {2000, 2000}, 27}, "line 0,1000 2000,2000\n"},
      {"stretched", {{10, 20}, {2000, 2000}, 25, true}, "line 10,20 2010,2020\n"},
  };
  for (const auto& c : cases) EXPECT_EQ(drawn(diagonal, c.placement), c.drawn) << c.what;

  canvas_.setIsotropicZoom(false);
  canvas_.setZooms({1, 2});
  EXPECT_EQ(drawn(diagonal, {{0, 0}, {1000, 500}, 21}), "line 0,0 2000,1000\n")
      << "proportions are those on the device";
}

TEST_F(QmfImportTest, PlaysItsCommands) {
  const KlQmfImportFilter::Placement placement{{0, 0}, {1000, 500}};
  const struct {
    const char* what;
    const char* commands;
    const char* drawn;
  } cases[] = {
      {"lines that go on in the next line of the file",
       "M       0      0D      10      0\r\n*      10     10\r\n",
       "line 0,500 10,500\nline 10,500 10,490\n"},
      {"polyline",
       "P       0      0*      10     10*      20      0*       0      0*       0      0",
       "polyline 0,500 10,490 20,500\n"},
      {"polygon", "FI      0      0*      10     10*      20      0*       0      0",
       "polygon 0,500 10,490 20,500\n"},
      {"text",
       "TA      0     20T       0      0*     100    200T:R\xE9sum\xE9 of all *  the tasks\n",
       "text R\u00E9sum\u00E9 of all  the tasks 100,280\n"},
      {"without a height", "TA      0      0T:none\n", ""},
      {"unknown ones", "FL      1      1E       1      1XY      1      1*\n", ""},
      {"the picture that follows", "ID      2      1M       0      0D      10      0\n", ""},
  };
  for (const auto& c : cases) EXPECT_EQ(drawn(header + c.commands, placement), c.drawn) << c.what;
}

TEST_F(QmfImportTest, SetsPensAndPatterns) {
  // Draws a line, and tells what it was drawn with.
  struct PenPainter : RecordingPainter {
    using RecordingPainter::RecordingPainter;
    void drawLineDv(PointDv, PointDv, unsigned) override {
      line = getLineAttributes();
      fill = getFillAttributes();
    }
    KlLineAttributes line;
    KlFillAttributes fill;
  };
  foundation::Local<PenPainter> painter(&canvas_);
  const struct {
    const char* commands;
    KlLineAttributes line;
    KlFillAttributes fill;
  } cases[] = {
      {"NP      0      2", {0, 2, 0, 0, 3}, {1, 3, 1, 0}},
      {"PA     35      0NP      0     16", {3, 2, 0, 0, 16}, {1, 16, 1, 0}},
      {"PA    900      0NP      0     16", {90, 2, 0, 0, 16}, {1, 16, 1, 0}},  // no pixels
      {"F       0      6NP      0     -1", {0, 1, 0, 0, -1}, {6, -1, 1, 0}},
      {"F       0     25NP      0    900", {0, 2, 0, 0, 8}, {1, 8, 1, 0}},
  };
  const KlLineAttributes before = painter.getLineAttributes();
  for (const auto& c : cases) {
    open(header + c.commands + "D       1      1\n").play(painter, {{0, 0}, {1000, 500}});
    EXPECT_EQ(painter.line, c.line) << c.commands;
    EXPECT_EQ(painter.fill, c.fill) << c.commands;
    EXPECT_EQ(painter.getLineAttributes(), before) << c.commands;
  }
}

TEST_F(QmfImportTest, LeavesAnEndlessOutlineUnfinished) {
  std::string outline = header + "M       0    500D    1000      0\nP             \n";
  for (int i = 0; i < 10'000; ++i) outline += "*       0      0\n";
  KlQmfImportFilter picture = open(outline);
  EXPECT_TRUE(picture.isQmfFile());
  picture.play(painter_, {{0, 0}, {1000, 500}});
  EXPECT_EQ(painter_.taken(), "line 0,0 1000,500\n");
  EXPECT_FALSE(picture.isQmfFile());
}

TEST_F(QmfImportTest, TakesPicturesWithoutAnExtent) {
  const auto picture = [](const std::string& width, const std::string& height) {
    return "ID              *       0      0* " + width + height +
           "\nM       0      0D       5      0\n";
  };
  const KlQmfImportFilter::Placement placement{{0, 0}, {100, 100}, 21};
  EXPECT_EQ(drawn(picture("     10", "      0"), placement), "line 0,0 50,0\n");
  EXPECT_EQ(drawn(picture("      0", "     10"), placement), "line 0,100 50,100\n");
  EXPECT_EQ(drawn(picture("      0", "      0"), placement), "");
  EXPECT_EQ(drawn("ID\nD       5      0\n", placement), "");
  EXPECT_EQ(open(header).getSize(), (SizeWd{1000, 500}));
  EXPECT_FALSE(open("id" + header).isQmfFile());
  EXPECT_FALSE(open("id" + header).getSize());
}

}  // namespace
}  // namespace canvas
