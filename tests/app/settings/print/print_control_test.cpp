/*
 * Checks the print settings of a configuration: what reading makes of missing and invalid values,
 * which keys a setter writes, and how the settings and the page layout follow each other. Setters
 * write straight into the section, so a test can compare the whole text right after them. The page
 * layout takes over the configuration in synchronizeSettings, and takeOverSettings goes the other
 * way.
 */
#include "app/settings/print/print_control.h"

#include <gtest/gtest.h>

#include "app/settings/configured.h"
#include "app/settings/print/picker_format.h"

namespace app {
namespace {

using S = PrintSettings;

TEST(PrintControl, WhatIsMissingOrImpossibleIsBuiltIn) {
  // A page count of 0, a negative zoom and an empty alignment are replaced just as missing keys
  // are. Diagram=0 is a proper value and must survive, so 0 as such does not mean missing.
  Configured control(u"[PrinterSettings]\nHeightPages=0\nZoomFactor=-3\nAlignment=\nDiagram=0");
  const S stored = control.holder.getPrintControl().stored();
  EXPECT_EQ(stored.pagesDown, 1);
  EXPECT_EQ(stored.zoom, 100);
  EXPECT_EQ(stored.alignment, NinePoint::center);
  EXPECT_EQ(stored.paperSize, 9);
  EXPECT_EQ(stored.tableColumns, S::kListedColumns);
  EXPECT_FALSE(stored.printsDiagram);
  EXPECT_TRUE(stored.frame && stored.padsPages && stored.showsFoldingMarks);
}

TEST(PrintControl, SomeSettingsAreStoredInAnotherForm) {
  Configured control(u"[PrinterSettings]\nAbsoluteTopMargin=3\nLeftMargin=2\nPaging=0");
  RyPrintControl& print = control.holder.getPrintControl();
  // The margin is held in thousandths and stored with one decimal, so 1234 becomes 1.2. Its other
  // key, AbsoluteTopMargin, disappears, as LeftMargin does in favour of AbsoluteLeftMargin;
  // otherwise two keys would compete for one margin. Scaling is a single setting but takes two
  // keys, CombinedFitToPage and FitToPage.
  print.set(&S::printableTopMargin, 1234);
  print.set(&S::leftMargin, 2.5);
  print.set(&S::scaling, Scaling::zoomWithHorizontalFit);
  print.set(&S::zoom, 50);
  print.set(&S::repeat, PageRepeat::edges);
  print.set(&S::isLandscape, true);
  print.setDateFormat(u"DD.MM.");
  EXPECT_EQ(toUtf8(control.contents()),
            "[Test]\n\n[PrinterSettings]\nPaging=0\nTopMargin=1.2\nAbsoluteLeftMargin=2.500000\n"
            "CombinedFitToPage=1\nFitToPage=0\nZoomFactor=50.000000\nRepeatTable=1\nOrientation=2\n"
            "DateTimePickerFormat=dd'.'MM'.'\n");
  const S stored = print.stored();
  EXPECT_EQ(stored.scaling, Scaling::zoomWithHorizontalFit);
  EXPECT_EQ(stored.repeat, PageRepeat::edges);
  EXPECT_TRUE(stored.isLandscape);

  // Separators are quoted, TW is dropped, and a character after a backslash becomes quoted text.
  EXPECT_EQ(convertToPickerFormat(u"DD.MM.YYYY;hh:mm TW\\D"), u"dd'.'MM'.'yyyy';'HH':'mm' ''D'");
}

TEST(PrintControl, AMarginFromWhereThePrinterStartsHasTwoUnits) {
  // A fraction other than zero marks the larger unit, so 1.5 becomes 1500, while 2.0 is whole and
  // stays 2. Negative values and 0.05 give 0.
  for (const auto& [text, margin] :
       {std::pair(u"1.5", 1500), {u"2.0", 2}, {u"1.001", 1001}, {u"-1", 0}, {u"0.05", 0}}) {
    Configured control(u"[PrinterSettings]\nTopMargin=" + Text(text));
    EXPECT_EQ(control.holder.getPrintControl().stored().printableTopMargin, margin);
  }
}

TEST(PrintControl, TheFirstWriteCarriesTheOlderSectionOver) {
  Configured control(
      u"[BarOutputSettings]\nPaperSize=8\n[OutputSettings]\nA=1\n[PrinterSettings]\nPaperSize=1");
  RyPrintControl& print = control.holder.getPrintControl();
  // The older section has precedence as long as it exists, hence 8 and not 1. The first setter
  // copies its values into PrinterSettings and removes both older sections, so from then on there
  // is one source.
  EXPECT_EQ(print.stored().paperSize, 8);
  print.set(&S::isLandscape, true);
  EXPECT_EQ(control.contents(), u"[Test]\n\n[PrinterSettings]\nPaperSize=8\nOrientation=2\n");
}

TEST(PrintControl, ThePageFollowsTheConfigurationButInADialog) {
  Configured control(
      u"[PrinterSettings]\nTable=5\nWidthPages=0\nShowPreviewZoomFactor=0\nColorMode=15");
  RyPrintControl& print = control.holder.getPrintControl();
  GfPageLayout& layout = print.pageLayout();
  // The line break must reach the page as the two characters \n. Left as it is, it would start a
  // line of its own, and PaperSize=1 would be read as a setting.
  print.set(&S::description, u" a\nPaperSize=1");
  print.synchronizeSettings();
  EXPECT_EQ(layout.getWithText(PageLayoutAttr::tableColumns).text, u"1-5");
  EXPECT_EQ(layout.get(PageLayoutAttr::maxPagesAcross), 1);
  EXPECT_EQ(layout.get(PageLayoutAttr::description), u" a\\nPaperSize=1");
  EXPECT_TRUE(layout.get(PageLayoutAttr::padsPages));
  EXPECT_FALSE(layout.get(PageLayoutAttr::colored));
  EXPECT_FALSE(print.settings().showsPreviewZoomFactor);
  EXPECT_TRUE(print.settings().showsFoldingMarks);

  // The returned object has to stay alive, since the dialog counts as open until it is destroyed.
  // Meanwhile a margin of 2500 set on the page is visible as 2.5, because the configuration has
  // none.
  const auto inDialog = print.openDialog();
  layout.set(PageLayoutAttr::margin[0], 2500);
  print.set(&S::pagesAcross, 3);
  EXPECT_EQ(print.storedOrOfPrinter().leftMargin, 2.5) << "nobody has given it";
  EXPECT_EQ(layout.get(PageLayoutAttr::maxPagesAcross), 3) << "for the dialog stores all of it";
}

TEST(PrintControl, WhatADialogHasChangedTakesThePlaceOfTheSection) {
  Configured control(u"[PrinterSettings]\nMultiChart=1\nOld=1\nPreviewZoomFactor=70");
  RyPrintControl& print = control.holder.getPrintControl();
  print.setDateFormat(u"DD.MM.");
  print.synchronizeSettings();
  // These changes go to the page alone, as a dialog would make them; nothing is stored until
  // takeOverSettings. That call rewrites the section in its own order, which drops the unknown key
  // Old but keeps MultiChart and the preview zoom of 70.
  print.pageLayout().set(PageLayoutAttr::paperSize, 8);
  print.pageLayout().set(PageLayoutAttr::description, u" a=b ");
  print.takeOverSettings();
  const Text contents = control.contents();
  EXPECT_TRUE(contents.starts_with(u"[Test]\n\n[PrinterSettings]\nZoomFactor=100.000000\n"));
  EXPECT_TRUE(
      contents.ends_with(u"\nShowAbortDialogOnDirectPrint=\nColorMode=6\nMultiChart=1\n"
                         u"ShowAllBorderBoxesOnMultiChart=0\nDateTimePickerYCFormat=DD.MM."
                         u"\n"));
  EXPECT_EQ(contents.find(u"Old"), contents.npos);
  const S stored = print.stored();
  EXPECT_EQ(stored.paperSize, 8);
  EXPECT_EQ(stored.description.value, u" a=b ");
  EXPECT_EQ(stored.previewZoomFactor, 70);
}

}  // namespace
}  // namespace app
