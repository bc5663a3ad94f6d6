// A week of shifts in a workshop, and the weeks after it: a time scale of two sections, rows
// that are shaded by the calendars of their teams, a deadline, and the teams' load against the
// capacity. All of it comes from the configuration, but for the records and the capacity.
//
//   workshop_load <folder>    writes workshop_load.png
#include <cstdio>
#include <filesystem>

#include "app/calendars/calendar_handler.h"
#include "app/histograms/histogram_handler.h"
#include "support/app/dated_chart.h"

namespace {

using namespace app;
using support::DatedChart;

// The first week is shown hour by hour with its shifts, the rest by work days.
const Text kScale =
    uR"(
[ProjectData]
ProjectEnd=17.02.2024;00:00:00;
StartSection1=01.01.2024;00:00:00;
StartSection2=08.01.2024;00:00:00;

[TimeScale_1Section_1]
BasicUnitWidth=1750
[TimeScale_1Section_1Ribbon_1]
Type=YC_DAY
MajorTicks=1
DateOutputFormat=DD MMM
[TimeScale_1Section_1Ribbon_2]
Type=YC_SHIFT
CalendarName=Shifts
TextAlignment=YC_CENTER
FontSize=7
[TimeScale_1Section_1CalendarGrid_1]
Visible=NO
UseHighlight=YES
PatternBackground=RGB(230,232,237)

[TimeScale_1Section_2]
Name=Later
BasicUnit=YC_DAY
BasicUnitWidth=430
CollapseCalendarName=YES:
[TimeScale_1Section_2Ribbon_1]
Name=Months
Type=YC_MONTH
DateOutputFormat=MMM YYYY
AlwaysShowFirstAnnotation=YC_YES
UnitSeparation=YC_FULL_LINE
TextAlignment=YC_CENTER
FontSize=9
Extent=550
FillPattern=YC_NO_PATTERN
PatternBackground=RGB(227,233,242)
LineColor=RGB(138,148,166)
[TimeScale_1Section_2Ribbon_2]
Name=Days
Type=YC_DAY
MajorTicks=1
DateOutputFormat=DD
UnitSeparation=YC_FULL_LINE
TextAlignment=YC_CENTER
FontSize=7
Extent=500
FillPattern=YC_NO_PATTERN
PatternBackground=RGB(227,233,242)
LineColor=RGB(138,148,166)
[TimeScale_1Section_2DateLineGrid_1]
Name=Weeks
Visible=YES
Unit=YC_WEEK
DrawingPriority=-50
LineType=YC_SOLID
LineColor=RGB(205,210,220)

[DateLine_1]
Name=Delivery
Date=07.02.2024;00:00:00;
Visible=YES
DrawingPriority=100
LineType=YC_SOLID
LineColor=RGB(200,40,40)
Text=Delivery
TextPosition=YC_TOP_RIGHT
FontSize=8
FontColor=RGB(200,40,40)
)";

// The other texts rely on the names in here. The shift ribbon of the first time scale section uses
// the calendar Shifts, whose three shifts of 8 hours fill a day, and the painters' curve writes
// its results into Overload, which is therefore declared without intervals. Painting takes over
// the free weekends of Welding through MergeCalendarName and adds two breaks of its own. Welding
// and Painting are also the team names of the jobs, so a calendar, its team and the filter for it
// must be renamed together.
const Text kCalendars =
    uR"(
[Parameter]
CalendarFieldID=7
[NodeLevel_1]
Name=Nodes
CalendarGrid=FromScale
CalendarGridVisible=YES

[Calendar]
CurrentCalendarName=YES:Welding
[Profile_1]
Name=Week
Type=YC_WEEK_PROFILE
[Profile_1Interval_1]
Name=Weekend
ProfileName=<NONWORK>
Info=YC_SATURDAY,YC_SUNDAY

[Calendar_1]
Name=Welding
[Calendar_1Interval_1]
Name=Always
ProfileName=Week

[Calendar_2]
Name=Painting
MergeCalendarName=Welding
[Calendar_2Interval_1]
Name=NewYear
ProfileName=<NONWORK>
Info=01.01.2024,02.01.2024;12:00:00
[Calendar_2Interval_2]
Name=Maintenance
ProfileName=<NONWORK>
Info=24.01.2024,25.01.2024
UseHighlight=YES
PatternBackground=RGB(252,228,190)

[Calendar_3]
Name=Shifts
Type=YC_SHIFT
[Calendar_3Profile_1]
Name=ThreeShifts
Type=YC_VARIABLE_PROFILE
[Calendar_3Profile_1Interval_1]
Name=Night
ProfileName=<WORK>
Info=8,YC_HOUR,N
[Calendar_3Profile_1Interval_2]
Name=Early
ProfileName=<WORK>
Info=8,YC_HOUR,E
[Calendar_3Profile_1Interval_3]
Name=Late
ProfileName=<WORK>
Info=8,YC_HOUR,L
[Calendar_3Interval_1]
Name=January
ProfileName=ThreeShifts
Info=01.01.2024,31.01.2024

[Calendar_4]
Name=Overload
)";

// The painters' load lies on top of the welders'. What rises above the capacity is red.
const Text kHistogram =
    uR"(
[LayoutAttributes]
BarNoOfInitialRows=1
BarHistogram=YES
BarHistogramVerScale=YES
[Layer_2]
Visible=NO
[Table_1_Format_1]
FieldTexts=Job,Start,End,Crew
[Filter_3]
FilterName=Welders
Condition=[7]="Welding"
Table=Maindata
[Filter_4]
FilterName=Painters
Condition=[7]="Painting"
Table=Maindata

[HISTOGRAM_1]
Name=Workers
StartValue=0
EndValue=10
[HISTOGRAM_1NumericScale_1]
Name=Workers
[HISTOGRAM_1NumericScale_1Section_1]
Name=All
BasicUnit=1
BasicUnitWidth=300
[HISTOGRAM_1NumericScale_1Section_1Ribbon_1]
Name=Numbers
Type=YC_NUMERIC
MajorTicks=2
UnitSeparation=YC_TICK
TickPosition=YC_RIGHT
TextAlignment=YC_RIGHT
Extent=1200
FontSize=8
FillPattern=YC_NO_PATTERN
PatternBackground=RGB(227,233,242)
LineColor=RGB(138,148,166)
[HISTOGRAM_1NumericScale_1Section_1NumericGrid_1]
Name=Steps
Visible=YES
Unit=2
DrawingPriority=-50
LineType=YC_SOLID
LineColor=RGB(230,232,237)

[HISTOGRAM_1CURVE_1]
Name=Welders
CurveDetermination=Layer
LayerName=Task
FilterName=Welders
Value=5
Visible=YES
FillReferenceCurve=YC_AXIS
[HISTOGRAM_1CurveHighlight_1]
HighlightName=Welders
PatternBackground=RGB(120,165,220)
LineColor=RGB(47,109,181)

[HISTOGRAM_1CURVE_2]
Name=Painters
CurveDetermination=Layer
LayerName=Task
FilterName=Painters
Value=5
Visible=YES
StackReferenceCurve=Welders
FillReferenceCurve=Welders
FillReference2Curve=Capacity
OverloadResultsCalendarName=Overload
[HISTOGRAM_1CurveHighlight_2]
HighlightName=Painters
PatternBackground=RGB(160,208,165)
LineColor=RGB(70,140,80)
[HISTOGRAM_1AdditionalCurveHighlight_2]
HighlightName=Painters
PatternBackground=RGB(226,88,78)

[HISTOGRAM_1CURVE_3]
Name=Capacity
CurveDetermination=SetExtern
Visible=YES
DrawingPriority=10
[HISTOGRAM_1CurveHighlight_3]
HighlightName=Capacity
LineColor=RGB(30,35,50)
LineThickness=2
)";

// Days run on past the end of January: 33 is 2 February and 45 is 14 February, still before the
// project end on 17 February. A team has to be spelled exactly like its calendar and its filter
// condition; otherwise the job would be in neither the welders' nor the painters' curve.
constexpr struct {
  TextView name;
  int start, end;  // days of January
  int workers;
  TextView team;
} kJobs[] = {
    {u"Cut plates", 1, 4, 3, u"Welding"},    {u"Prime plates", 3, 6, 2, u"Painting"},
    {u"Weld frame", 4, 17, 4, u"Welding"},   {u"Weld tank", 10, 24, 3, u"Welding"},
    {u"Coat frame", 15, 24, 4, u"Painting"}, {u"Fit pipes", 24, 33, 5, u"Welding"},
    {u"Paint tank", 26, 37, 3, u"Painting"}, {u"Touch up", 37, 45, 2, u"Painting"},
};

}  // namespace

int main(int argc, char** argv) {
  // Each of the three texts starts and ends with a line break, so the last entry of one and the
  // first section header of the next stay on separate lines.
  DatedChart plan(kScale + kCalendars + kHistogram);
  std::vector<support::Task> tasks;
  for (const auto& job : kJobs) {
    tasks.push_back(
        DatedChart::task(Text(job.name), job.start, job.end, job.workers, Text(job.team)));
  }
  plan.load(tasks);

  // The configuration defines a single histogram, hence index 0.
  RyCurveHandler& curves = plan.chart().getHistogramHandler()->at(0)->getCurveHandler();
  // The result is dereferenced at once, so the name must stay the same as in the third curve of
  // kHistogram. That curve is marked SetExtern: its values come from the calls below and not from
  // a layer, as those of the other two do.
  RyCurve& capacity = *curves.getCurveByName(u"Capacity");
  // Capacity is 8 workers from the start and 6 from 29 January. On 16 January the jobs need 4 + 3
  // + 4 = 11 workers, more than 8. On 26 January they need 5 + 3 = 8, which just fits, but the
  // same 8 on 30 January exceed the 6.
  curves.setValues(capacity, plan.at("01.01."), u"8");
  curves.setValues(capacity, plan.at("29.01."), u"6");
  // Repeats the last value at the project end, so that the capacity has a point there as well.
  curves.setValues(capacity, plan.at("17.02."), u"6");

  // The intervals are found by the painters' curve, which compares the stacked load with the
  // capacity. They can be read only after the jobs are loaded and the capacity is set.
  const RyIntervalHandler& overloads = plan.calendars().find(u"Overload")->getIntervalHandler();
  for (const RyInterval& overload : overloads) {
    // The converted text is a temporary that lives until the end of the statement, long enough for
    // printf.
    std::printf("overloaded: %s\n", toUtf8(overload.getString(RyInterval::kInfo)).c_str());
  }
  for (const std::string& error : plan.view.errors) std::fprintf(stderr, "%s\n", error.c_str());

  const std::filesystem::path folder = argc > 1 ? argv[1] : ".";
  std::filesystem::create_directories(folder);
  plan.picture(1320, 420).save(folder / "workshop_load.png");
  // A run without overloads counts as a failure too, because the jobs and the capacity are chosen
  // so that some must turn up.
  return plan.view.errors.empty() && !overloads.isEmpty() ? 0 : 1;
}
