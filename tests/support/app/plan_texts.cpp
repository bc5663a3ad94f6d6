/*
 * Supplies the two texts from which tests build a plan: a definition of its tables and fields, and
 * a configuration of how they look. The configuration refers to fields by the numbers that the
 * definition gives them, and PlanField, RelationField and PlanColor in the header repeat these
 * numbers and the fill colors for the tests. A change to one of them therefore has to be made in
 * the others too. The header must stay included here: its extern declarations give these constexpr
 * variables external linkage, which they wouldn't have on their own.
 */
#include "support/app/plan_texts.h"

namespace support {

// The third value of a field's line is its number within the table, and PlanField has to count in
// the same order: ID is 0, Duration 4 and Float 8. The fields of Relation start again at 0 here,
// while RelationField counts from 10000, so Lag is 3 here and 10003 there. The text starts right
// behind the opening parenthesis, so that no empty line comes before the first record.
constexpr app::TextView kPlanDefinition =
    uR"(CSV;Plan;1.0;ANSI
201;Maindata;0
1;ID;0;A32;0101
1;Name;1;A100;0101
1;Start;2;O4:YYYY-MM-DD hh:mm:ss;0101
1;End;3;O4:YYYY-MM-DD hh:mm:ss;0101
1;Duration;4;I10;0101
1;Done;5;I3;0101
1;Code;6;A32;0101
1;Team;7;A32;0101
1;Float;8;I10;0101
202;Relation;1
2;Predecessor;0;A32;0101
2;Successor;1;A32;0101
2;Type;2;A2;0101
2;Lag;3;I10;0101
100;0;1;1;-1;-1
101;HIERARCHY;6;-1;-1;.;-1
102;PAIRS;0;1;2;3;-1;-1;-1;-1;-1
103;2;-1;3;-1
104;4;8;-1;5;-1
401;0
)";

// The two filters split the records by field 4, the duration: a record with 0 gets the symbol of
// Layer_3, any other the bars of Layer_1 and Layer_2. Those two share dates and height, and only
// the second adds field 5 as its completion. The fills equal PlanColor, as RGB(181,210,244) is
// 0xB5D2F4. The table shows fields 1, 2, 3 and 5, so a further column needs one more entry in each
// of the lists with four.
constexpr app::TextView kPlanConfiguration =
    uR"([Settings]
DateOutputFormat=DD.MM.YY
ErrorHandler=1

[ProjectData]
ProjectStart=26.02.2027;00:00:00;
ProjectEnd=01.06.2027;00:00:00;
TimeUnit=YC_DAY

[LayoutAttributes]
BarRowHeight=600
BarBottomListTitle=NO
BarBottomTimeScale=NO

[GraphicAttributes]
CLIConnectionType=YC_ORTHOGONAL
CLIMinimalLinkWidth=300

[Filter_1]
FilterName=Milestones
Condition=[4]=0
Table=Maindata

[Filter_2]
FilterName=Tasks
Condition=[4]#0
Table=Maindata

[Layer_1]
Name=Task
Type=YC_RECTANGLE_LAYER
FilterName=Tasks
Dates=2,3
Height=360
[Layer_Format_1]
FormatName=Task
LayoutString=[[$00]]
Fields=-1
[Layer_Highlight_1]
HighlightName=Task
FillPattern=YC_NO_PATTERN
PatternBackground=RGB(181,210,244)
LineType=YC_SOLID
LineThickness=1
LineColor=RGB(90,140,200)

[Layer_2]
Name=Done
Type=YC_RECTANGLE_LAYER
FilterName=Tasks
Dates=2,3
Completion=5
Height=360
[Layer_Format_2]
FormatName=Done
LayoutString=[[$00]]
Fields=-1
[Layer_Highlight_2]
HighlightName=Done
FillPattern=YC_NO_PATTERN
PatternBackground=RGB(47,109,181)
LineType=YC_NONE

[Layer_3]
Name=Milestone
Type=YC_SYMBOL_LAYER
FilterName=Milestones
Dates=2,2
Symbol=101007
Height=400
[Layer_Format_3]
FormatName=Milestone
LayoutString=[[$00]]
Fields=-1
[Layer_Highlight_3]
HighlightName=Milestone
FillPattern=YC_NO_PATTERN
PatternBackground=RGB(242,177,52)
LineType=YC_SOLID
LineThickness=1
LineColor=RGB(138,90,0)

[Link_Appearance_1]
Name=Standard
FilterName=<ALWAYS>
SucPortSymbol=136
[LINK_HIGHLIGHT_1]
HighlightName=Standard
LineType=YC_SOLID
LineThickness=1
LineColor=RGB(68,80,106)

[Table]
CurrentTableName=Standard
[Table_1]
TableName=Standard
InteractiveColumnWidth=4400,1800,1800,1300
[Table_1_Highlight_1]
HighlightName=StandardListCaption
HighlightID=RY_STANDARD_LIST_CAPTION
FormatName=StandardListCaption
FillPattern=YC_NO_PATTERN
PatternBackground=RGB(227,233,242)
LineColor=RGB(138,148,166)
[Table_1_Highlight_2]
HighlightName=StandardList
HighlightID=RY_STANDARD_LIST
FormatName=StandardList
FillPattern=YC_NO_PATTERN
PatternBackground=RGB(255,255,255)
LineColor=RGB(213,217,224)
[Table_1_Format_1]
FormatName=StandardListCaption
LayoutString=[[$00//$01//$02//$03]]
NoOfTableColumns=4
FieldTexts=Task,Start,End,Done
FieldFontsSizes=9,9,9,9
FieldFontsBodies=YC_BOLD,YC_BOLD,YC_BOLD,YC_BOLD
FieldHorAlignments=YC_LEFT,YC_LEFT,YC_LEFT,YC_RIGHT
FieldVerAlignments=YC_CENTER,YC_CENTER,YC_CENTER,YC_CENTER
LeftFieldMargin=150,150,150,150
RightFieldMargin=150,150,150,150
[Table_1_Format_2]
FormatName=StandardList
LayoutString=[[$00//$01//$02//$03]]
NoOfTableColumns=4
Fields=1,2,3,5
FieldFontsSizes=9,9,9,9
FieldHorAlignments=YC_LEFT,YC_LEFT,YC_LEFT,YC_RIGHT
FieldVerAlignments=YC_CENTER,YC_CENTER,YC_CENTER,YC_CENTER
LeftFieldMargin=150,150,150,150
RightFieldMargin=150,150,150,150

[TimeScale]
CurrentScaleName=Days
[TimeScale_1]
Name=Days
[TimeScale_1Section_1]
Name=DaysSection_1
BasicUnit=YC_DAY
BasicUnitWidth=250
[TimeScale_1Section_1Ribbon_1]
Name=Months
Type=YC_MONTH
DateOutputFormat=MMM YYYY
UnitSeparation=YC_FULL_LINE
TextAlignment=YC_CENTER
FontSize=9
Extent=550
FillPattern=YC_NO_PATTERN
PatternBackground=RGB(227,233,242)
LineColor=RGB(138,148,166)
SeparationLineColor=RGB(138,148,166)
[TimeScale_1Section_1Ribbon_2]
Name=Weeks
Type=YC_WEEK
DateOutputFormat=DD
UnitSeparation=YC_FULL_LINE
TextAlignment=YC_LEFT
FontSize=8
Extent=500
FillPattern=YC_NO_PATTERN
PatternBackground=RGB(227,233,242)
LineColor=RGB(138,148,166)
SeparationLineColor=RGB(138,148,166)
[TimeScale_1Section_1CalendarGrid_1]
Name=Weekends
Visible=YES
DrawingPriority=-100
LineType=YC_NONE
FillPattern=YC_NO_PATTERN
PatternBackground=RGB(241,242,244)
)";

}  // namespace support
