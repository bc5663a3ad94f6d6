// Draws a plan with a tree in its left table, a second table on the right, captions above and
// below, a box that is anchored to a bar, a title and a legend; then the same with signs instead of
// a tree. The argument is the folder for the pictures.

#include <cstdio>
#include <filesystem>

#include "app/grouping/group_handler.h"
#include "app/grouping/operations/arranging.h"
#include "app/model/chart/decoration.h"
#include "support/app/chart_fixture.h"

namespace {

// Sections find each other by name: CurrentRightTableName picks the table called Teams, highlights
// pick formats by FormatName, and ForegroundColorFieldMaps picks the map that is also called
// Teams. The note is tied to the record with the id F, and the map's keys must match the team
// texts of the records in draw. As this is a raw string, the \n in the note's text reaches the
// reader as a backslash and an n.
constexpr app::TextView kConfiguration =
    uR"(
[Settings]
ErrorHandler=1
[ProjectData]
ProjectEnd=01.05.2027;00:00:00;
[LayoutAttributes]
BarRightList=YES
BarRightListTitle=YES

[Grouping]
GroupingOn=YES
Arrangement=2
[Hierarchy_1]
Name=Outline
BarHierarchyBy=YES:6
NodesInOneLine=NO
ShowCollapseFields=YES

[Table]
CurrentRightTableName=Teams
[Table_1_Highlight_3]
HighlightName=Parents
HighlightID=RY_HIERARCHY
FormatName=Parents
PatternBackground=RGB(240,243,248)
LineColor=RGB(213,217,224)
[Table_1_Format_3]
FormatName=Parents
LayoutString=[[$00]]
Fields=1
FieldFontsSizes=9
FieldFontsBodies=YC_BOLD
FieldHorAlignments=YC_LEFT
FieldVerAlignments=YC_CENTER
LeftFieldMargin=150

[Table_2]
TableName=Teams
InteractiveColumnWidth=2400,1000
[Table_2_Highlight_1]
HighlightName=StandardListCaption
FormatName=StandardListCaption
PatternBackground=RGB(227,233,242)
LineColor=RGB(138,148,166)
[Table_2_Highlight_2]
HighlightName=StandardList
FormatName=StandardList
PatternBackground=RGB(255,255,255)
LineColor=RGB(213,217,224)
[Table_2_Format_1]
FormatName=StandardListCaption
LayoutString=[[$00//$01]]
Fields=7
FieldTexts=,Row
FieldVerAlignments=YC_CENTER,YC_CENTER
LeftFieldMargin=150,150
FieldFontsSizes=9,9
[Table_2_Format_2]
FormatName=StandardList
LayoutString=[[$00//$01]]
Fields=7,YC_USE_ROW_NUMBER
FieldVerAlignments=YC_CENTER,YC_CENTER
LeftFieldMargin=150,150
FieldFontsSizes=9,9
ForegroundColorFields=7
ForegroundColorFieldMaps=Teams
[Map_1]
Name=Teams
1=Design,RGB(30,110,60)
2=Works,RGB(180,70,20)

[BOX_OC_FORMAT_1]
FormatName=Note
LayoutString=[[$00]]
MinFieldWidth=3000
FieldNoOfLines=2
FieldFontsSizes=8
FieldColors=RGB(255,250,228)
FieldFillPatterns=YC_NO_PATTERN
AllFieldMargins=100
[BAR_OC_1]
Name=Note
FormatName=Note
Visible=YES
NodeID=F
AnchoringLineVisible=YES
Origin=YC_TOP_RIGHT
RefPoint=YC_BOTTOM_LEFT
XOffset=900
YOffset=-700
LineColor=RGB(190,150,40)
[BAR_OC_1Map]
1=00,"Needs ten dry days\nin a row"

[TextPlotBox]
UseFillerFields=YES
VerticalSeparators=NO
[TextPlotBox2]
Contents=TEXT
TextLine1=Pumping station
FontOfLine1=Arial,700,0,14,0,0,RGB(40,60,100)
TextLine2=State of 22 March
[TextPlotBox4]
Contents=LEGEND
[BarLegend]
LegendFont=Arial,400,0,9,0,0,RGB(0,0,0)
LegendTitle=Legend
LegendTitleVisible=YES
[Layer_1]
VisibleInLegend=YES
[Layer_2]
VisibleInLegend=YES
[Layer_3]
VisibleInLegend=YES
)";

// Opens a new document for each call, so that nothing of one picture, such as the collapsed group,
// carries over to the next.
bool draw(app::TextView style, const std::filesystem::path& file) {
  // The style begins with a section header, so the common text has to end with a line break, as it
  // does. A style may open a section again that the common text already has, as the second one
  // does with [BarLegend] and [LayoutAttributes].
  support::ChartFixture plan(app::Text(kConfiguration).append(style));
  // The dotted codes give the nesting: 2.2.1 puts the pump below 2.2, the installation, which lies
  // below 2, the works. The dates of the parents are written by hand to span their children, so
  // Works runs from 22 to 55 like its parts; keep them in step when a child moves.
  plan.load({
      {u"D", 1, 19, u"Design", 80, u"1", u"Design"},
      {u"S", 1, 6, u"Survey the site", 100, u"1.1", u"Design"},
      {u"P", 8, 17, u"Draw the plant", 70, u"1.2", u"Design"},
      {u"A", 19, 19, u"Approval", 0, u"1.3", u"Design"},
      {u"W", 22, 55, u"Works", 5, u"2", u"Works"},
      {u"F", 22, 38, u"Foundation", 10, u"2.1", u"Works"},
      {u"I", 43, 55, u"Installation", 0, u"2.2", u"Works"},
      {u"U", 43, 48, u"Pump", 0, u"2.2.1", u"Works"},
  });
  app::RyGroupHandler& groups = plan.chart().getGroupHandler();
  // The list of groups must not be empty for back(), so this can only follow the loading.
  collapseExpandGroup(groups, *groups.getGroups().back(), true);
  // The legend is brought up to date once the records are loaded and the group is collapsed, just
  // before the picture is taken.
  plan.chart().decoration().updateTextPlotLegend();
  plan.picture(1150, 460).save(file);
  for (const std::string& error : plan.view.errors) std::fprintf(stderr, "%s\n", error.c_str());
  return plan.view.errors.empty();
}

}  // namespace

int main(int argc, char** argv) {
  const std::filesystem::path folder = argc > 1 ? argv[1] : ".";
  // Both pictures are drawn before the results are combined, so the second is written even if the
  // first reports errors.
  const bool tree = draw(u"[Table_1]\nTreeViewStyle=YES", folder / "table_with_tree.png");
  const bool signs = draw(
      u"[BarLegend]\nLayerLegendClassical=YES\n[LayoutAttributes]\nBarBottomListTitle="
      u"YES\nBarBottomTimeScale=YES\n"
      u"[TimeScale_1Section_1Ribbon_2]\nPositions=Bottom",
      folder / "table_with_signs.png");
  return tree && signs ? 0 : 1;
}
