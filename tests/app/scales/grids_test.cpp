/*
 * Draws small plans for January 2024 and judges grids and date lines by the pixels of a colour:
 * whether it is there, and the box around it. Most tests change a definition, apply it, and draw
 * again, since a changed definition reaches the chart only by being applied. Comparing whole
 * pictures shows that something came back exactly. The list of errors in the view is checked at
 * the end of several tests, because a bad setting could otherwise pass unnoticed.
 */
#include <gtest/gtest.h>

#include "app/appearance/formats/formats_highlights.h"
#include "app/calendars/calendar_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/scales/grids/date_line.h"
#include "app/scales/time_scale_handler.h"
#include "support/app/dated_chart.h"
#include "wrapper/calendars.h"
#include "wrapper/grids.h"

namespace app {
namespace {

using support::DatedChart;
using support::Picture;

// kGreen is the RGB(0,192,0) of the configurations below, as 192 is 0xC0. It is set explicitly
// there, which tells those parts from the shading in kShade.
constexpr uint32_t kShade = 0xF1F2F4, kGreen = 0x00C000;

// Each row is shaded by the calendar that its team names. "Early" has 2 January off, "Late" the
// 20th.
const Text kRowCalendars =
    uR"(
[Parameter]
CalendarFieldID=7
[NodeLevel_1]
Name=Nodes
CalendarGrid=FromScale
CalendarGridVisible=YES
[TimeScale_1Section_1CalendarGrid_1]
Visible=NO
UseHighlight=YES
[Calendar_1]
Name=Early
[Calendar_1Interval_1]
Name=Off
ProfileName=<NONWORK>
Info=02.01.2024,02.01.2024
[Calendar_2]
Name=Late
[Calendar_2Interval_1]
Name=Off
ProfileName=<NONWORK>
Info=20.01.2024,20.01.2024
UseHighlight=YES
FillPattern=YC_NO_PATTERN
PatternBackground=RGB(0,192,0)
)";

// Ends with a line break inside the section, so a test can append further keys for this date line,
// or new sections, directly.
const Text kDateLine =
    uR"(
[DateLine_1]
Name=Deadline
Date=10.01.2024;00:00:00;
Visible=YES
LineType=YC_SOLID
LineColor=RGB(0,192,0)
)";

TEST(Grid, ShadesEachRowByItsOwnCalendar) {
  DatedChart plan(kRowCalendars);
  // The last argument is the team, which names the calendar. "Nobody" matches none, so row C has
  // to stay without a shade and without an error.
  plan.load({DatedChart::task(u"A", 8, 10, 0, u"Early"), DatedChart::task(u"B", 8, 10, 0, u"Late"),
             DatedChart::task(u"C", 8, 10, 0, u"Nobody")});
  const Picture first = plan.picture();
  const auto early = first.boxOf(kShade), late = first.boxOf(kGreen);
  ASSERT_TRUE(early && late);
  // 2 January lies left of the 20th, and row A above row B. Together with the equal heights this
  // shows that a shade keeps to its own row.
  EXPECT_LT(early->right, late->left);
  EXPECT_LT(early->bottom, late->top);
  EXPECT_NEAR(early->bottom - early->top, late->bottom - late->top, 1);

  // Installing again must release what the former installation made. If it did not, the highest
  // free handle would move after twenty rounds.
  const Handle before = plan.highestFreeHandle();
  for (int i = 0; i < 20; ++i) plan.chart().getTimeScaleHandler().installCurrentScaleIntoChart();
  EXPECT_TRUE(areSame(plan.picture(), first));
  EXPECT_EQ(plan.highestFreeHandle(), before);

  RyGridHandler& grids =
      *plan.chart().getTimeScaleHandler().at(0)->gridHandlers(GridKind::calendar)[0];
  // Without the grid's highlight the colour of the interval gives way to the common shade. Green
  // disappears, and the box of kShade now reaches as far right as the green one did.
  grids.at(0)->setYesNoString(RyGrid::kUseHighlight, false);
  grids.applyElement(*grids.at(0), plan.chart(), RyGrid::kUseHighlight);
  EXPECT_EQ(plan.picture().count(kGreen), 0);
  EXPECT_EQ(plan.picture().boxOf(kShade)->right, late->right);

  // Row B is shaded in the same colour by now, so it has to go before the count can show that
  // removing the calendar "Early" clears row A.
  plan.deleteNode(u"B");
  plan.calendars().deleteElement(*plan.calendars().getCalendarByName(u"Early"));
  plan.calendars().updateChart(plan.chart());
  EXPECT_EQ(plan.picture().count(kShade), 0);
  EXPECT_EQ(plan.view.errors, std::vector<std::string>());
}

TEST(Grid, OfARowIsVisibleByItsData) {
  // Adds keys to the grid that kRowCalendars already defines. The map turns the value of field 0
  // into the visibility: A gives NO and B gives YES, so only the green of row B is left.
  DatedChart plan(kRowCalendars +
                  u"[TimeScale_1Section_1CalendarGrid_1]\nCalendarNameField=7\n"
                  "VisibleField=0\nVisibleFieldMap=Shown\n[Map_1]\nName=Shown\n"
                  "Type=YC_TEXT_MAP\n1=A,NO\n2=B,YES");
  plan.load(
      {DatedChart::task(u"A", 8, 10, 0, u"Early"), DatedChart::task(u"B", 8, 10, 0, u"Late")});
  EXPECT_EQ(plan.picture().count(kShade), 0);
  EXPECT_GT(plan.picture().count(kGreen), 0);
}

TEST(Grid, OfASectionHidesWithoutAChangeOfItsDefinition) {
  DatedChart plan;
  plan.load({DatedChart::task(u"A", 8, 10)});
  RyTimeScaleHandler& scales = plan.chart().getTimeScaleHandler();
  const Picture first = plan.picture();
  // Hiding a grid this way is a matter of display, so the text that would be saved has to be the
  // same before and after.
  const Text definition = support::savedText(scales);
  scales.setGridVisibility(*scales.getEngineSections()[0], GridKind::calendar, false);
  EXPECT_EQ(plan.picture().count(kShade), 0);
  EXPECT_EQ(support::savedText(scales), definition);
  scales.setGridVisibility(*scales.getEngineSections()[0], GridKind::calendar, true);
  EXPECT_TRUE(areSame(plan.picture(), first));
  EXPECT_GT(first.count(kShade), 0);
}

TEST(Grid, PlacesItsLabels) {
  RyGrid grid;
  // The entries stand for the places 0, 1 and 2. Place 0 is at the top and 2 at the bottom, and a
  // place with NO has no label. Without a horizontal setting labels stand on the right.
  grid.setString(RyGrid::kVerPositions, u"YES,NO,YES");
  EXPECT_EQ(grid.getLabelAlignment(0), NinePoint::topRight);
  grid.setString(RyGrid::kHorAlignment, u"YC_CENTER_LEFT");
  EXPECT_EQ(grid.getLabelAlignment(1), kNoLabel);
  EXPECT_EQ(grid.getLabelAlignment(2), NinePoint::bottomLeft);
  // YC_TOP_LEFT does not fit as a horizontal setting, so there is no label even at place 2, which
  // is switched on.
  grid.setString(RyGrid::kHorAlignment, u"YC_TOP_LEFT");
  EXPECT_EQ(grid.getLabelAlignment(2), kNoLabel);
}

TEST(Grid, LabelsItsLinesInALineFormat) {
  const DatedChart plan(
      uR"(
    [TimeScale_1Section_1DateLineGrid_1]
    Name=Weeks
    Visible=YES
    Unit=YC_WEEK
    LineType=YC_SOLID
    LineColor=RGB(0,0,0)
    FormatName=Label
    VerPositions=YES,NO,NO
    [LayoutAttributes]
    BarNoOfInitialRows=5)");
  // The configuration names a format that does not exist until here, so the grid has to be applied
  // again once the format is complete.
  RyFormat& format = plan.chart().getFormatsHighlights().lineFormats().addWithDefaults(u"Label");
  // The value is a list separated by commas. The quotes keep the commas inside RGB() from
  // splitting it.
  format.setString(RyFormat::kFieldPatternBackgroundColors, u"\"RGB(0,192,0)\"");
  format.setString(RyFormat::kFields, u"YC_USE_DATE");
  RyGrid& grid = *plan.chart().getTimeScaleHandler().at(0)->getGrid(0, 0, GridKind::dateLines);
  grid.apply(plan.chart(), RyGrid::kFormatName);
  const Picture::Box atTop = plan.picture().boxOf(kGreen).value();
  // A day is about 9.5 pixels wide, so a week is about 66. A box wider than three weeks cannot
  // come from one narrow label, so several lines must have theirs.
  EXPECT_GT(atTop.right - atTop.left, 3 * 66);

  grid.setString(RyGrid::kVerPositions, u"NO,YES,NO");
  grid.apply(plan.chart(), RyGrid::kVerPositions);
  // Only the second place is on now, so the labels have to lie wholly below where they were.
  EXPECT_GT(plan.picture().boxOf(kGreen).value().top, atTop.bottom);
  EXPECT_EQ(plan.view.errors, std::vector<std::string>());
}

TEST(DateLine, MovesComesBackAndHides) {
  DatedChart plan(kDateLine +
                  u"DrawingPriority=20000\nCenterNotched=YC_YES\nText=Due, at last\n"
                  "TextPosition=YC_TOP_RIGHT\nFontColor=RGB(255,0,255)");
  RyDateLineHandler& lines = plan.chart().getDateLineHandler();
  RyDateLine& line = *lines.at(0);
  const Picture first = plan.picture();
  const Picture::Box box = first.boxOf(kGreen).value();
  EXPECT_TRUE(lines.switchElements(true));
  lines.switchElements(false);

  // The backup has to be taken before the change, as restoreElement returns to it. Restoring also
  // updates the chart; nothing is applied before the pictures are compared.
  lines.backupElement(line);
  line.setString(RyDateLine::kDate, u"20.01.2024;00:00:00;");
  lines.applyElement(line, RyDateLine::kDate);
  // From the 10th to the 20th are ten days at about 9.5 pixels each.
  EXPECT_NEAR(plan.picture().boxOf(kGreen)->left - box.left, 95, 2);
  lines.restoreElement(line);
  EXPECT_TRUE(areSame(plan.picture(), first));

  line.setString(RyDateLine::kText, u"Due");
  lines.applyElement(line, RyDateLine::kText);
  EXPECT_FALSE(plan.picture() == first);

  line.setYesNoString(RyDateLine::kVisible, false);
  lines.applyElement(line, RyDateLine::kVisible);
  EXPECT_EQ(plan.picture().count(kGreen), 0);
  EXPECT_EQ(plan.view.errors, std::vector<std::string>());
}

TEST(DateLine, OneOfAFieldStandsInEachRowAndIsNotScrolledTo) {
  DatedChart plan(kDateLine +
                  u"DateField=3\n[DateLine_2]\nName=Fixed\nVisible=YES\n"
                  "Date=03.01.2024;00:00:00;\n[NodeLevel_1]\nName=Nodes\n"
                  "DateLine=Deadline\nDateLineVisible=YES");
  plan.load({DatedChart::task(u"A", 1, 10), DatedChart::task(u"B", 1, 20)});
  // The date comes from field 3 of each row, the end of its task. So there is a line at the 10th
  // for A and at the 20th for B, and the box around both is ten days wide.
  const Picture::Box box = plan.picture().boxOf(kGreen).value();
  EXPECT_NEAR(box.right - box.left, 95, 2);
  // The line of a field has no single date to scroll to, so only "Fixed" is offered. Being the
  // only one, it is also the next one after itself, hence the same date twice.
  for (int round = 0; round < 2; ++round) {
    EXPECT_EQ(plan.chart().getDateLineHandler().takeNextDateLineDate(), plan.at("03.01."));
  }
}

TEST(DateLine, AnOlderOneIsConvertedAndKeepsTheFormatOfItsFile) {
  // The old key holds switch and date in one value, "YES:2024-01-12". It has to become an element
  // of the handler, with the separate key for moving taken over, and the date must be saved in the
  // format that the settings name for the file.
  const DatedChart plan(
      u"[Settings]\nDateIniFileFormat=YYYY-MM-DD\n[ProjectData]\n"
      "ProjectStart=2024-01-01\nProjectEnd=2024-01-31\n[BarParameter]\n"
      "DateLine=YES:2024-01-12\nDateLineMoveable=NO");
  RyDateLineHandler& lines = plan.chart().getDateLineHandler();
  ASSERT_EQ(lines.size(), 1);
  EXPECT_EQ(plan.text(lines.at(0)->getShownDate()), "12.01.");
  EXPECT_FALSE(lines.at(0)->evaluateYesNoString(RyDateLine::kMoveable));
  EXPECT_NE(support::savedText(lines).find(u"Date=2024-01-12"), Text::npos);
}

TEST(DateLine, ComesBackFromSavingAndFromItsPortableText) {
  // The appended Date key comes after the one in kDateLine and takes its place. What is read back
  // is the placeholder for the current day.
  const DatedChart plan(kDateLine + u"Date=\nFillPattern=YC_NO_PATTERN\nIdentifiable=YC_NO");
  RyDateLineHandler& lines = plan.chart().getDateLineHandler();
  EXPECT_EQ(lines.at(0)->getString(RyDateLine::kDate), u"<TODAY>");
  EXPECT_TRUE(support::survivesPortableText(lines));
  EXPECT_TRUE(support::survivesSaving(lines));
}

}  // namespace
}  // namespace app
