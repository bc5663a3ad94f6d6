// Everything in this picture is decided by a configuration and by the data of the records: bars
// that a map colours by their state, milestones, a table with caption and group rows, two kinds of
// links, a box and a legend.
//
//   configured_appearance FOLDER    writes FOLDER/configured_appearance.png

#include <cstdio>
#include <filesystem>

#include "app/model/chart/decoration.h"
#include "support/app/chart_fixture.h"

namespace {

// Goes over the plain plan of support/app/plan_texts.cpp, whose fields are: 0 ID, 1 name, 2 start,
// 3 end, 4 duration, 5 per cent done, 6 code (here the state), 7 team.
constexpr app::TextView kConfiguration =
    uR"(
[Map_1]
Name=States
Type=ColorMap
1=done,RGB(150,205,160),Done
2=running,RGB(140,185,240),Running
3=late,RGB(240,140,130),Late

[Layer_1]
Name=Planned
[Layer_Highlight_1]
PatternBackground=RGB(222,226,232)
PatternBackgroundField=6
PatternBackgroundFieldMap=States
LineColor=RGB(100,112,132)
[Layer_Format_1]
Fields=0
FieldFontsSizes=7
FieldHorAlignments=YC_CENTER
BottomFieldMargin=60

[Layer_2]
Legendtext=Progress
Height=70
Offset=145
[Layer_Highlight_2]
PatternBackground=RGB(52,62,82)

[Filter_3]
FilterName=Together
Condition=[10002]="SS"
Table=Relation
[Link_Appearance_2]
Name=Start together
FilterName=Together
SucPortSymbol=136
[LINK_HIGHLIGHT_2]
HighlightName=Start together
LineType=YC_DASHED
LineThickness=1
LineColor=RGB(200,60,140)

[Grouping]
GroupingOn=YES
[GroupingLevel_1]
Name=Teams
BarGroupBy=YES:7
GroupTitlesBy=YES:7
NodesInOneLine=NO
BarSummaryBarsVisible=NO

[Table_1_Highlight_3]
HighlightName=Subtitle_1
HighlightID=RY_GROUPED_LEVEL_1
FormatName=Subtitle_1
FillPattern=YC_NO_PATTERN
PatternBackground=RGB(240,243,248)
LineColor=RGB(213,217,224)
[Table_1_Format_3]
FormatName=Subtitle_1
LayoutString=[[$00/%01/%02/%03]]
NoOfTableColumns=4
Fields=<GROUP_TITLE>
FieldFontsSizes=9
FieldFontsBodies=YC_BOLD
FieldHorAlignments=YC_LEFT
FieldVerAlignments=YC_CENTER
LeftFieldMargin=150

[BOX_OC_FORMAT_1]
FormatName=Note
LayoutString=[[$00--$01]]
MinFieldWidth=4600,4600
FieldFontsSizes=9,8
FieldFontsBodies=YC_BOLD,YC_REGULAR
FieldColors=RGB(255,236,170),RGB(255,250,228)
FieldFillPatterns=YC_SOLID_PATTERN,YC_SOLID_PATTERN
AllFieldMargins=100
[BAR_OC_1]
Name=Note
Type=BoxOC
FormatName=Note
Visible=YES
Origin=YC_TOP_LEFT
RefPoint=YC_TOP_LEFT
XOffset=9500
YOffset=500
LineColor=RGB(190,150,40)
[BAR_OC_1Map]
1=00,"State of 22 March"
2=01,"The pump is "on its way", they say"

[TextPlotBox4]
Contents=LEGEND
[BarLegend]
Arrangement=RY_FIXED_TO_ROWS
MaxRows=1
)";

}  // namespace

// Hands the configuration to the fixture, loads tasks and links, and saves one picture. Errors
// that the view has gathered go to stderr and make the exit code 1.
int main(int argc, char** argv) {
  support::ChartFixture plan(kConfiguration);
  // The sixth value is the state, which the map States turns into a colour: "late" gives
  // RGB(240,140,130). An empty state matches no entry of the map. The last value is the team, the
  // field by which the grouping level sorts tasks under a title: three for Design, two for
  // Purchasing, three for Works. D3 and W3 start and end on the same day; they are the milestones.
  const support::Task tasks[] = {
      {u"D1", 1, 6, u"Survey the site", 100, u"done", u"Design"},
      {u"D2", 8, 17, u"Draw the plant", 100, u"done", u"Design"},
      {u"D3", 19, 19, u"Drawings approved", 0, u"", u"Design"},
      {u"P1", 8, 27, u"Order the pump", 40, u"late", u"Purchasing"},
      {u"P2", 22, 33, u"Order the pipes", 15, u"running", u"Purchasing"},
      {u"W1", 22, 38, u"Pour the foundation", 10, u"running", u"Works"},
      {u"W2", 43, 55, u"Install", 0, u"", u"Works"},
      {u"W3", 59, 59, u"Hand over", 0, u"", u"Works"},
  };
  for (const support::Task& task : tasks) plan.addNode(task);
  // The two links of type SS meet the condition of the filter Together and so get the dashed line;
  // the other five are FS and do not.
  const struct {
    app::TextView from, to, type;
  } links[] = {{u"D1", u"D2", u"FS"}, {u"D2", u"D3", u"FS"}, {u"D2", u"P1", u"SS"},
               {u"D3", u"P2", u"FS"}, {u"P2", u"W1", u"SS"}, {u"W1", u"W2", u"FS"},
               {u"W2", u"W3", u"FS"}};
  // Links name their tasks by ID, so the tasks are added before them.
  for (const auto& link : links) plan.addLink(link.from, link.to, link.type);
  // Ends the loading once all tasks and links are in; the legend and the picture come after it.
  plan.endLoading();
  // Fills the plot box whose contents the configuration sets to LEGEND, so it has to run before
  // the picture is taken.
  plan.chart().decoration().updateTextPlotLegend();

  // Without an argument the picture goes to the current folder.
  const std::filesystem::path folder = argc > 1 ? argv[1] : ".";
  plan.picture(1250, 340).save(folder / "configured_appearance.png");
  // The picture is saved before the errors are printed, so there is something to look at even
  // after a failure.
  for (const std::string& error : plan.view.errors) std::fprintf(stderr, "%s\n", error.c_str());
  return plan.view.errors.empty() ? 0 : 1;
}
