/*
 * Covers the way from a printers file to what a program is told about a page. Printers::read()
 * parses sections into Printer entries, resolve() merges a user's wishes with a printer's
 * defaults, and PrinterContext derives the sheet and the capabilities from both. Sheets are in
 * hundredths of a millimetre, capabilities in pixels or whole millimetres.
 */
#include "platform/print/printer.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "scratch_folder.h"

namespace platform {
namespace {

TEST(Printers, AreReadFromAFile) {
  const ScratchFolder folder;
  // Mixes what the reader has to put up with: a comment, both kinds of line ends, blanks around
  // names and values or none, and an empty line.
  folder.write("printers",
               "# floor by floor\n"
               "[Plotter 2. Stöck]\r\n"
               "paper = A3\norientation=landscape\n"
               "dpi = 300\n margin = 4.2\n\n"
               "[Old one]\ncolor = no\nblending = no\n");
  const Printers printers = Printers::read(folder / "printers");
  ASSERT_EQ(printers.all().size(), 2u);
  EXPECT_EQ(printers.defaultPrinter(), &printers.all()[0]);
  EXPECT_EQ(printers.find(u"Old one"), &printers.all()[1]);
  EXPECT_EQ(printers.find(u"Lost one"), nullptr);

  const PrinterContext plotter(*printers.find(u"Plotter 2. Stöck"), {});
  EXPECT_EQ(plotter.sheet(), (Size{42000, 29700}));
  // Values are rounded: 420 mm at 300 dpi are 4960.6, so 4961 pixels, and a margin of 4.2 mm is
  // 49.6, so 50. The printable width is 4961 - 2 * 50 = 4861 pixels, or 420 - 8.4 = 411.6, so 412
  // mm. An unknown capability gives 0.
  const struct {
    Capability what;
    int value;
  } capabilities[] = {
      {Capability::pageWidth, 4961},
      {Capability::pageHeight, 3508},
      {Capability::pageOffsetX, 50},
      {Capability::pageOffsetY, 50},
      {Capability::widthPixels, 4861},
      {Capability::heightPixels, 3408},
      {Capability::widthMillimetres, 412},
      {Capability::heightMillimetres, 289},
      {Capability::dpiX, 300},
      {Capability::dpiY, 300},
      {Capability::bitsPerPixel, 24},
      {Capability::colors, -1},
      {Capability::blending, 18},
      {static_cast<Capability>(99), 0},
  };
  for (const auto& c : capabilities) {
    EXPECT_EQ(plotter.capability(c.what), c.value) << static_cast<int>(c.what);
  }

  // The wish for colour yields to a printer that has none: one bit per pixel and two colours.
  const PrinterContext old(printers.all()[1], {.colorMode = DeviceSettings::color});
  EXPECT_EQ(old.capability(Capability::planes), 1);
  EXPECT_EQ(old.capability(Capability::bitsPerPixel), 1);
  EXPECT_EQ(old.capability(Capability::colors), 2);
  EXPECT_EQ(old.capability(Capability::blending), 0);
}

TEST(Printers, CanHaveASheetOfTheirOwn) {
  const ScratchFolder folder;
  folder.write("printers", "[Plotter]\npaper = 914 x 1500.5\n");
  const Printer plotter = Printers::read(folder / "printers").all()[0];
  EXPECT_EQ(PrinterContext(plotter, {}).sheet(), (Size{91400, 150050}));
  // The name of the medium takes whole millimetres, so 1500.5 becomes 1501, while the sheet keeps
  // the half.
  EXPECT_EQ(plotter.mediaOf(Paper::ownSheet), "Custom.914x1501mm");
  EXPECT_EQ(PrinterContext(plotter, {.paper = Paper::find("A0")->number}).sheet(),
            (Size{84100, 118900}));
  EXPECT_FALSE(Printer().sheetOf(Paper::ownSheet));
}

TEST(Printers, WithoutAFileAreOne) {
  const ScratchFolder folder;
  const Printers printers = Printers::read(folder / "none");
  ASSERT_EQ(printers.all().size(), 1u);
  EXPECT_EQ(printers.defaultPrinter()->name, u"PDF");
}

TEST(Printers, NameTheLineThatCannotBeRead) {
  const ScratchFolder folder;
  for (const char* line :
       {"paper = A4", "[A]\npaper = B17", "[A]\npaper = 0 x 9", "[A]\ndpi = many",
        "[A]\ncolour = no", "[A]\nmargin = -1", "[A]\nlandscape"}) {
    folder.write("printers", line);
    try {
      Printers::read(folder / "printers");
      ADD_FAILURE() << line;
    } catch (const std::runtime_error& error) {
      // The faulty line is the last one. Without a line break find() gives npos, and npos + 1
      // wraps to 0, which takes the whole text.
      const std::string last = std::string(line).substr(std::string(line).find('\n') + 1);
      EXPECT_NE(std::string(error.what()).find(last), std::string::npos) << error.what();
    }
  }
}

TEST(Printer, FulfilsTheWishesThatItCan) {
  const Printer printer{.defaults = {DeviceSettings::landscape, 8, DeviceSettings::color}};
  EXPECT_EQ(printer.resolve({}), printer.defaults);
  EXPECT_EQ(printer.resolve({DeviceSettings::portrait, 1, DeviceSettings::monochrome}),
            (DeviceSettings{DeviceSettings::portrait, 1, DeviceSettings::monochrome}));
  // Numbers that the printer can't serve count as no wish, so its defaults stand.
  EXPECT_EQ(printer.resolve({.orientation = 65535, .paper = 65535}), printer.defaults);
}

}  // namespace
}  // namespace platform
