#include "canvas/print/printer_properties.h"

#include <gtest/gtest.h>

#include "canvas/output_run.h"
#include "platform/print/printer.h"

namespace canvas {
namespace {

using foundation::KlString;
using foundation::Local;

struct CountingProperties : KlPrinterProperties {
  CountingProperties() : KlPrinterProperties(systemOfOutputs(), printerOutput) {}
  void settingsChanged() override { ++updates; }
  int updates = 0;
};

TEST(PrinterProperties, FindTheirPrinterAndTakeOverWhatIsLeftToIt) {
  const PrintersOfTest printers(
      "[Office]\ndpi = 2540\nmargin = 4.2\n"
      "[Plotter]\ndpi = 2540\npaper = A3\norientation = landscape\ncolor = no\n");
  Local<KlPrinterProperties> properties(systemOfOutputs(), printerOutput);
  EXPECT_EQ(KlPrinterProperties::getDefaultPrinterName(), u"Office");
  EXPECT_EQ(properties.getSheetWidthWd(), 21000);
  EXPECT_EQ(properties.getUnprintableMargin(Side::left), 500);  // in whole millimetres
  EXPECT_FALSE(properties.isMonochrome());

  properties.resetToDefaults();
  properties.setPrinterName("Plotter");
  EXPECT_EQ(properties.getSheetWidthWd(), 42000);
  EXPECT_EQ(properties.getOrientation(), 2);
  EXPECT_EQ(properties.getPaperSize(), 8);
  EXPECT_TRUE(properties.isMonochrome());

  properties.setPrinterName("Gone");
  EXPECT_EQ(properties.getPrinterHandle(), 0);
  EXPECT_EQ(properties.getErrorMessage(), u"Printer not available: \"Gone\"!");
  properties.setOutputType(pngPagesOutput);  // any sheet will do
  EXPECT_EQ(properties.getSheetHeightWd(), 29700);
}

TEST(PrinterProperties, TellWhyASheetCannotBePrintedOn) {
  using platform::Printer;
  const struct {
    const char* what;
    Printer printer;
    std::int32_t topMargin;
    bool accepted;
    const char* message;
  } cases[] = {
      {"sound", {.dpi = 2540}, 1000, true, ""},
      {"no dots",
       {.dpi = 0},
       1000,
       false,
       "Printer driver returns false values: PHYSICALWIDTH=0 LOGPIXELSX=0 PHYSICALHEIGHT=0 "
       "LOGPIXELSY=0"},
      {"nothing printable",
       {.dpi = 2540, .unprintableMargin = 14900},
       1000,
       false,
       "Printer has negative inner sheet height: SheetHeightWd=297.000000 mm, "
       "UnprintableTopMarginWd=149.000000 mm, UnprintableBottomMarginWd=149.000000 mm!"},
      {"margins too high",
       {.dpi = 2540},
       29000,
       true,
       "Vertical margins too high: sheet height: 297.000000 mm, vertical margins: 300.000000 mm!"},
  };
  for (const auto& c : cases) {
    platform::PrinterContext printer(c.printer, {});
    const PrintersOfTest none("");
    Local<KlPrinterProperties> properties(systemOfOutputs(), printerOutput);
    properties.setMargin(Side::top, c.topMargin);
    properties.setPrinterHandle(printer.handle());
    EXPECT_EQ(properties.getErrorMessage().toUtf8(), c.message) << c.what;
    EXPECT_EQ(properties.getPrinterHandle(), c.accepted ? printer.handle() : 0) << c.what;
  }
}

TEST(PrinterProperties, HaveMarginsFromTheSheetAndFromWhereThePrinterStarts) {
  const PrintersOfTest printers("[Office]\ndpi = 2540\nmargin = 6\n");
  Local<KlPrinterProperties> properties(systemOfOutputs(), printerOutput);
  properties.setMargin(Side::right, 2000);
  properties.setReservedMargins({.left = 1200});
  EXPECT_EQ(properties.getTotalMarginWd(Side::left), 600 + 1200);
  EXPECT_EQ(properties.getTotalMarginWd(Side::left, true), 2000);  // mirrored: that of the right
  EXPECT_EQ(properties.getCanvasMarginWd(Side::left), 1200);
  EXPECT_EQ(properties.getCanvasMarginWd(Side::top), 1000 - 600);
  properties.setPrintableAreaMargin(Side::top, 700);
  EXPECT_EQ(properties.getMargin(Side::top), 1300);

  properties.setOutputType(epsOutput);
  properties.setMargin(Side::bottom, 50);
  EXPECT_EQ(properties.getTotalMarginWd(Side::bottom), 100);
}

TEST(PrinterProperties, TellOnceOfAllChangesThatWaited) {
  Local<CountingProperties> properties;
  properties.setOutputFileName("plan.pdf");
  properties.setOutputFileName("plan.pdf");
  properties.setMargin(Side::left, 10, true);
  EXPECT_EQ(properties.updates, 1);
  properties.setAutoUpdate(false);
  properties.setOutputFileName("other.pdf");
  properties.setColored(false);
  EXPECT_EQ(properties.updates, 1);
  properties.setAutoUpdate(true);
  properties.setAutoUpdate(true);
  EXPECT_EQ(properties.updates, 2);
}

TEST(PrinterProperties, GoIntoDialogsAndCopies) {
  const PrintersOfTest printers("[Office]\n[Plotter]\ndpi = 2540\n");
  Local<KlPrinterProperties> properties(systemOfOutputs(), printerOutput, "plan.pdf");
  properties.setPrinterName("Plotter");
  Local<KlPrinterProperties> copy(systemOfOutputs(), pngOutput);
  copy.setDeviceNames(properties.makeDeviceNames());
  EXPECT_EQ(copy.getPrinterName(), u"Plotter");
  EXPECT_EQ(copy.getOutputFileName(), u"plan.pdf");

  copy.setDeviceSettings({.orientation = 2, .paper = 8, .colorMode = 1});
  EXPECT_FALSE(copy.isEqual(&properties));
  copy.copyTo(properties);
  EXPECT_TRUE(copy.isEqual(&properties));
  properties.setOutputType(printerOutput);
  const platform::DeviceSettings settings{2, 8, 1};
  EXPECT_EQ(properties.getDeviceSettings(), settings);
  EXPECT_EQ(properties.getSheetWidthWd(), 42000);
}

}  // namespace
}  // namespace canvas
