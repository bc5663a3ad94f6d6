/*
 * Builds a chart full of things to drag, starting from the look for tests and a text of settings
 * that permit the drags. The text defines the objects; the calls after it reach into the loaded
 * chart for the box, the section and the histogram, and so depend on the text having created them.
 */
#include "support/interaction/full_scene.h"

namespace support {

using namespace gantt;

User withEverything(const std::string& changes) {
  User user(testLookWith(changes + R"(
[Parameter]
BARShowInPlaceEditor=YES
AllowNewObjectContainers=YES
[BarParameter]
AllowNodeRowChangesViaTable=YES
MoveAllSelectedNodes=YES
ResizeBasicUnitWidth=YES
ResizeNumericBasicUnitWidth=YES
ModifySectionStartDate=YES
[LayoutAttributes]
BarDiagramHistogramHeightRatio=100
[GroupingLevel_1]
MoveVerticallyInTable=YES
[TimeScale_1Section_2]
Name=Later
BasicUnit=YC_DAY
BasicUnitWidth=286
[TimeScale_1Section_2Ribbon_1]
Name=Months
[DateLine_1]
Date=25.03.2027;00:00:00;
Moveable=YES
[BOX_OC_FORMAT_1]
FormatName=Note
LayoutString=[[$00]]
MinFieldWidth=2600
FieldNoOfLines=2
[BAR_OC_1]
Name=Note
FormatName=Note
XOffset=8300
YOffset=2600
Visible=YES
Moveable=YES
Resizing=YC_WIDTH_HEIGHT
AnchoringInteractionsAllowed=YES
[HISTOGRAM_1]
EndValue=8
)"));
  YcGantt& chart = user.chart;
  chart.SetSize(1000, 500);
  chart.SetInitialRowCount(8);
  chart.BoxCollection().FirstBox().SetAnchoringLineVisible(true);
  chart.SetVisibleProjectEnd(march(50));
  // Index 1 is the section that the settings call TimeScale_1Section_2, as indices count from 0.
  chart.TimeScaleCollection().Active().Section(1).SetStartDate(march(34));
  const YcHistogram histogram = chart.HistogramCollection().HistogramByIndex(0);
  histogram.SetVisible(true);
  const YcCurve curve = histogram.CurveCollection().FirstCurve();
  curve.SetSource(YcCurveSource::ycSetCurve);
  curve.SetPointsEquidistant(false);
  curve.SetValues(march(1), "2");
  curve.SetValues(march(8), "4");
  return user;
}

}  // namespace support
