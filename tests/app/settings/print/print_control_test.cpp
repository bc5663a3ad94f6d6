#include "app/settings/print/print_control.h"

#include <gtest/gtest.h>

#include "app/settings/configured.h"
#include "app/settings/print/picker_format.h"
#include "app/settings/print/stand_in.h"

namespace app {
namespace {

using enum printControlAttributesEnum;

TEST(PrintSettings, MissingKeysHaveDefaults) {
  Configured control(u"[PrinterSettings]\nHeightPages=0\nZoomFactor=-3");
  RyPrintControl& print = control.holder.getPrintControl();
  const std::pair<PrintAttribute, int> numbers[] = {
      {pageFrame, -1},        {zoomFactor, 100}, {heightPages, 1},  {alignment, 25}, {topMargin, 0},
      {fitToPage, 1},         {table, -1},       {orientation, 41}, {paperSize, 9},  {colorMode, 6},
      {pageNumberMode, 1596}, {diagram, 0},
  };
  for (const auto& [id, value] : numbers) EXPECT_EQ(print.getPrintControlLongAttribute(id), value);
  for (int number = 0; number <= 56; ++number) {
    const PrintAttribute id{number};
    EXPECT_EQ(print.getPrintControlBoolAttribute(id),
              id == pageFrame || id == diagram || id == fillPages);
    EXPECT_EQ(print.getPrintControlStringAttribute(id), u"");
    EXPECT_EQ(print.getPrintControlDoubleAttribute(id), id == zoomFactor ? 100 : 0);
  }
}

TEST(PrintSettings, EachAttributeKeepsItsOwnValue) {
  Configured control;
  RyPrintControl& print = control.holder.getPrintControl();
  for (const int id : {0, 10, 12, 13, 14, 15, 16, 20, 21, 25, 29, 30, 35, 42, 48, 54, 55}) {
    const bool before = print.getPrintControlBoolAttribute(PrintAttribute{id});
    EXPECT_EQ(before, id == 0 || id == 20 || id == 42) << id;
    print.setPrintControlAttribute(PrintAttribute{id}, !before);
    EXPECT_NE(print.getPrintControlBoolAttribute(PrintAttribute{id}), before) << id;
  }
  const int numbers[] = {1, 2, 3, 4, 5, 6, 7, 8, 19, 23, 24, 26, 36};
  const int texts[] = {17, 27, 28, 31, 49, 50, 51};
  for (const int id : numbers) print.setPrintControlAttribute(PrintAttribute{id}, id + 1);
  for (const int id : texts) print.setPrintControlAttribute(PrintAttribute{id}, u" " + toText(id));
  for (const int id : numbers)
    EXPECT_EQ(print.getPrintControlLongAttribute(PrintAttribute{id}), id + 1);
  for (const int id : texts)
    EXPECT_EQ(print.getPrintControlStringAttribute(PrintAttribute{id}), u" " + toText(id));

  const Text before = control.contents();
  print.setPrintControlAttribute(showFoldingMarks, u"NO");
  print.setPrintControlAttribute(paperSize, true);
  EXPECT_EQ(control.contents(), before);
}

TEST(PrintSettings, SomeAreStoredInAnotherForm) {
  Configured control(u"[PrinterSettings]\nAbsoluteTopMargin=3\nLeftMargin=2");
  RyPrintControl& print = control.holder.getPrintControl();
  print.setPrintControlAttribute(topMargin, 1234);
  print.setPrintControlAttribute(absoluteLeftMargin, 2.5);
  print.setPrintControlAttribute(fitToPage, 2);
  print.setPrintControlAttribute(zoomFactor, 50);
  print.setPrintControlAttribute(dateFormat, u"DD.MM.");
  EXPECT_EQ(control.holder.writeConfigurationContentsIntoMemory(u"test.ini"),
            u"[Test]\n\n[PrinterSettings]\nTopMargin=1.2\nAbsoluteLeftMargin=2."
            u"500000\nCombinedFitToPage=1\n"
            u"FitToPage=0\nZoomFactor=50.000000\nDateTimePickerFormat=dd'.'MM'.'\n");
  EXPECT_EQ(print.getPrintControlLongAttribute(fitToPage), 2);

  const std::pair<TextView, int> margins[] = {{u"1.5", 1500}, {u"2.0", 2},  {u"1.001", 1001},
                                              {u"-1", 0},     {u"0.05", 0}, {u"120", 120000}};
  for (const auto& [text, margin] : margins) EXPECT_EQ(RyPrintControl::textToMargin(text), margin);
  EXPECT_EQ(convertToPickerFormat(u"DD.MM.YYYY;hh:mm TW\\D"), u"dd'.'MM'.'yyyy';'HH':'mm' ''D'");
}

TEST(PrintSettings, TheFirstWriteCarriesTheOlderSectionOver) {
  Configured control(
      u"[BarOutputSettings]\nPaperSize=8\n[OutputSettings]\nA=1\n[PrinterSettings]\nPaperSize=1");
  RyPrintControl& print = control.holder.getPrintControl();
  EXPECT_EQ(print.getPrintControlLongAttribute(paperSize), 8);
  print.setPrintControlAttribute(orientation, 42);
  EXPECT_EQ(control.contents(), u"[Test]\n\n[PrinterSettings]\nPaperSize=8\nOrientation=2\n");
  EXPECT_EQ(print.getPrintControlLongAttribute(orientation), 42);
}

TEST(PrintSettings, ThePrintObjectGetsThemOnceAfterEachChange) {
  Configured control(u"[PrinterSettings]\nTable=5\nWidthPages=0\nShowPreviewZoomFactor=0");
  RyPrintControl& print = control.holder.getPrintControl();
  StandIn& object = attachStandIn(control.holder);
  print.setPrintControlAttribute(pageDescriptionString, u" a\nPaperSize=1");
  print.synchronizeSettings();
  print.synchronizeSettings();
  ASSERT_EQ(object.received.size(), 1u);
  const Text& lines = object.received[0];
  EXPECT_TRUE(lines.starts_with(u"Table=-1\nTableColumnRange=1-5\n"));
  EXPECT_LT(lines.find(u"\nWidthPages=1\n"), lines.find(u"\nWidthPages=0\n"));
  EXPECT_NE(lines.find(u"\nFillPages=1\n"), lines.npos);
  EXPECT_EQ(lines.find(u"\nPaperSize"), lines.npos);
  EXPECT_EQ(object.options.size(), 5u);

  object.layout.set(PageLayoutAttr::margin[0], 2500);
  object.layout.set(PageLayoutAttr::orientation, PageOrientation::landscape);
  EXPECT_EQ(print.getPrintControlDoubleAttribute(absoluteLeftMargin), 2.5);
  EXPECT_EQ(print.getPrintControlLongAttribute(orientation), 42);
}

}  // namespace
}  // namespace app
