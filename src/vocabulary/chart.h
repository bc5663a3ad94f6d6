#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/bars.h"
#include "vocabulary/chart_kinds.h"
#include "vocabulary/curve.h"
#include "vocabulary/marking.h"
#include "vocabulary/page_kinds.h"
#include "vocabulary/tree.h"

namespace vocabulary {

// Lengths are 1/100 mm. Highlights and boxes must be the chart's own.
struct ChartAttr : Names<ChartAttr, ObjectAttr> {
  static constexpr Get<ChartKind> kind{33};
  static constexpr Get<int> width{-2};
  static constexpr Get<int> height{-1};

  // Updates: true lets them run.
  static constexpr Both<bool> layoutOn{1527};
  static constexpr Both<UpdateState> drawing{32};
  static constexpr Both<bool> linkRoutingOn{44};
  static constexpr Both<bool> frameUpdatesOn{61};
  static constexpr Both<bool> formatRelayoutOn{70};
  static constexpr Set<Updates> suspendUpdates{1524};
  static constexpr Set<Updates> resumeUpdates{1525};
  static constexpr Get<Updates> suspendedUpdates{1526};

  // How the objects of a group are named; it can be set until the first one is made.
  static constexpr Both<int> formatTableType{34};
  static constexpr Both<int> hiliteTableType{35};
  static constexpr Both<int> boxTableType{62};
  static constexpr Both<int> scaleTableType{63};
  static constexpr Both<int> ribbonTableType{64};
  static constexpr Both<int> layerTableType{65};
  static constexpr Both<int> valueLineTableType{66};
  static constexpr Both<int> gridTableType{67};
  static constexpr Both<int> curveTableType{68};
  static constexpr Both<int> frameTableType{69};
  static constexpr Both<int> containerTableType{1052};

  // What it shows of the project.
  static constexpr Get<int> shownNodes{41};
  static constexpr Get<int> markedNodes{42};
  static constexpr Get<int> unmarkedNodes{43};
  static constexpr Get<int> shownLinks{45};
  static constexpr Get<int> annotatedLinks{46};
  static constexpr Get<int> plainLinks{47};

  // Bands.
  static constexpr Both<bool> deletesEmptyRows{3};
  static constexpr Both<bool> deletesEmptyColumns{4};
  static constexpr Both<bool> autoExtend{39};  // positions make the bands that they name
  static constexpr Both<int> newBandSize{40};  // sets both of the next two
  static constexpr Both<int> newRowHeight{1514};
  static constexpr Both<int> newColumnWidth{1515};
  static constexpr Both<bool> columnsOverlap{18};
  static constexpr Both<bool> symmetricRows{1732};
  static constexpr Both<int> rowSeparators{1439};  // of bands without a kind of their own
  static constexpr Both<int> columnSeparators{1441};
  static constexpr Both<HighlightAttr> bandHilite{1438};
  static constexpr Both<HighlightAttr> alternateRowHilite{1633};
  static constexpr Both<HighlightAttr> pageBreakHilite{1831};
  static constexpr Both<HighlightAttr> optionalPageBreakHilite{1832};

  // Its look.
  static constexpr Both<bool> frameShown{10, 1745};
  static constexpr Both<int> frameColor{11};
  static constexpr Both<int> frameLineWidth{12};
  static constexpr Both<int> areaSize{14};  // of the bands that stand for hidden ones
  static constexpr Both<int> areaColor{15};
  static constexpr Both<GraphicAttr> backgroundGraphic{1057};
  static constexpr Set<RectAttr> backgroundRect{1055};
  static constexpr Get<Filled<RectAttr>> getBackgroundRect{1055};
  static constexpr Both<bool> framesCollapsedNodes{30};
  static constexpr Both<DataContainerAttr> dateTexts{1391};  // names of months and days

  // Markings.
  static constexpr Both<HighlightAttr> markingHilite{1151};
  static constexpr Both<HighlightAttr> tableMarkingHilite{1707};
  static constexpr Both<HighlightAttr> linkMarkingHilite{1416};
  static constexpr Both<HighlightAttr> bandMarkingHilite{1705};
  static constexpr Both<bool> marksPorts{1417};
  static constexpr Both<int> markingWidth{1620};  // pixels
  static constexpr Both<int> markingColor{1621};  // below 0: the client's

  // Links; −1 leaves a length to the client.
  static constexpr Both<LinkCorners> linkCorners{5};
  static constexpr Both<int> linkCornerRadius{1722};
  static constexpr Both<int> linkTrackWidth{24};
  static constexpr Both<int> portSymbolSize{1731};
  static constexpr Both<int> linkPriority{1593};  // of drawing; see LinkSettings
  static constexpr Both<LinkSymbolPlace> startSymbolPlace{1164};
  static constexpr Both<LinkSymbolPlace> endSymbolPlace{1165};
  static constexpr Both<LinkSymbolPlace> plainEndSymbolPlace{1553};
  static constexpr Both<bool> hasLinkBands{1082};
  static constexpr Both<bool> linksAtBandEdges{52};
  static constexpr Both<bool> showsSuppressedLinks{1123};

  // Border boxes. The ranges follow BorderSide: top, bottom, left, right.
  static constexpr Both<BoxAttr> borderBox{20, Through{23}};  // in place of all of that side
  static constexpr Set<BoxAttr> addBorderBox{1205, Through{1208}};
  static constexpr Set<BoxAttr> removeBorderBoxFrom{1209, Through{1212}};
  static constexpr Set<> clearBorder{1213, Through{1216}};
  static constexpr Get<BoxAttr> firstBorderBox{1217, Through{1220}};  // the outermost
  static constexpr Get<BoxAttr> nextBorderBox{1221, Through{1224}};
  static constexpr Set<BoxAttr> removeBorderBox{1272};
  static constexpr Set<> clearBorders{1273};

  // The objects whose times editing snaps to.
  static constexpr Set<ObjectAttr> addNotchSource{1892};
  static constexpr Set<ObjectAttr> removeNotchSource{1895};
  static constexpr Set<> removeNotchSources{1896};
  static constexpr Get<ObjectAttr> firstNotchSource{1893};
  static constexpr Get<ObjectAttr> nextNotchSource{1894};

  // Output. Asking for pages, zoom or width begins one with the chart's page layout.
  static constexpr Both<PageLayoutAttr> pageLayout{125};  // 0: the client's default
  static constexpr Get<int> pageCount{53};
  static constexpr Get<int> pageRows{54};
  static constexpr Get<int> pageColumns{55};
  static constexpr Get<int> outputZoom{60};  // in 1/100000
  static constexpr Get<int> outputWidth{1746};
  static constexpr Get<bool> outputPossible{1381};
  static constexpr Get<bool> outputImpossible{1606};
  static constexpr Get<OutputStatus> outputStatus{1809};  // and its message as the text
  static constexpr Get<bool> outputAligned{1825};
  static constexpr Both<bool> printsMarkings{1864};
  static constexpr Both<int> zmfColors{1226, Through{1227}};  // reading gives both, 16 bits each
  static constexpr Both<int> zmfNodeTextField{1483};          // container * 10000 + entry
  static constexpr Both<int> zmfSecondTextField{1547};
  // Of its page layout; see also kOwnOutputSetting.
  static constexpr Both<bool> printsDiagram{1389};
  static constexpr Both<int> printedColumns{1390};  // and their list as the text
  static constexpr Both<bool> fitsTimeScale{1401};
  static constexpr Both<bool> repacksRowsForOutput{1703};
  static constexpr Both<PageNumbering> pageNumbering{1595};

  // What a generated chart takes over: F formats, H highlights, C attributes.
  static constexpr Both<Chars> subChartCopy{1435};

  // Parent charts; others ignore them.
  static constexpr Set<ChartAttr> addChild{1357};
  static constexpr Both<int> childSpacing{1360};  // reads as 0
  static constexpr Get<ChartAttr> firstChild{1717};
  static constexpr Get<ChartAttr> nextChild{1718};

  // Bar charts. Others ignore it when the two mark types are set.
  static constexpr Both<MarkType> layerMarkType{1370};
  static constexpr Both<MarkType> layerFieldMarkType{1375};
  static constexpr Both<bool> marksInside{1134};  // layers that allow it keep their colours
  static constexpr Both<LabelPlacement> labelPlacement{1386};
  static constexpr Both<bool> continuationSymbols{1396};  // of layers that leave it to the chart
  static constexpr Both<LayerAttr> leftContinuationLayer{1394};
  static constexpr Both<LayerAttr> rightContinuationLayer{1395};
  static constexpr Both<LinkLayer> linkStartLayer{1321};  // for links that name none
  static constexpr Both<LinkLayer> linkEndLayer{1322};
  static constexpr Get<int> tableColumnCount{1484};
  static constexpr Get<int> timeBandOffset{1582};  // from the end of the first column band
  static constexpr Get<uint32_t> startTime{1862};  // of the time band, also during an output
  static constexpr Get<uint32_t> endTime{1863};
  // Overlapping bars: they are shown by an overlap bar, or packed into sub-rows.
  static constexpr Both<LayerAttr> overlapLayer{1078};  // of new rows
  static constexpr Both<ExtentMode> overlapExtent{1397};
  static constexpr Both<bool> overlapCountsSymbols{1708};
  static constexpr Both<ExtentMode> packingExtent{1481};
  static constexpr Both<bool> packingCountsSymbols{1709};
  static constexpr Both<int> subRowGap{1445};
  static constexpr Both<bool> ranksBySubRowCode{1821};
  static constexpr Both<bool> pointChoosesSubRow{1790};
  static constexpr Both<bool> rowLayoutOn{1833};  // off: an emptied sub-row keeps its height
  // Curves.
  static constexpr Both<UpdateState> curveUpdates{1356};
  static constexpr Both<CurveStacking> curveStacking{1501};
  static constexpr Both<bool> curvesInBandOrder{1695};     // else over all else of their bands
  static constexpr Both<bool> identifiesCurveAreas{1911};  // not only their lines
  // Of all curves of any chart: the first is rounded, the second rounded up.
  static constexpr Get<int> lowestCurveValue{1354};
  static constexpr Get<int> highestCurveValue{1355};
  // Without effect.
  static constexpr Both<WorkTimeMode> workTimeMode{71};
  static constexpr Both<bool> groupsRowsByKey{1634};
  static constexpr Both<bool> ignoresRowGroups{1637};
  static constexpr Both<bool> keepsExtents{1865};
  static constexpr Both<bool> stored1822{1822};

  // Net charts.
  static constexpr Both<int> linkBandOption{51};
  static constexpr Both<int> orientation{1162};
  static constexpr Both<int> rankBorderMode{1225};
  static constexpr Both<int> bundlingThreshold{1266};
  static constexpr Both<LayouterAttr> linkLayouter{1289};
  static constexpr Both<bool> straightTracks{1310};
  static constexpr Both<int> maxTrackWidth{1311};
  static constexpr Both<int> trackSlantAngle{1312};   // degrees
  static constexpr Both<Chars> bundleCriteria{1303};  // letters of "FHDPS"
  static constexpr Both<int> stored1415{1415};

  // Tree charts.
  static constexpr Both<bool> treeRebuildOn{50};
  static constexpr Both<bool> listColumnsOverlap{19};
  static constexpr Both<TreeRowAlignment> treeRowAlignment{25};
  static constexpr Both<TreeListAlignment> listAlignment{26};
  static constexpr Get<TreeRowAlignment> shownTreeRowAlignment{27};  // the same two once more
  static constexpr Get<TreeListAlignment> shownListAlignment{28};
  static constexpr Get<bool> hasOwnStructure{29};
  static constexpr Both<IsolatedNodes> isolatedNodes{1047};
  static constexpr Both<bool> wrapsLists{1382};  // so that no tree is higher than it has to be
  static constexpr Both<int> trunkOffset{1537};  // from the middle of a vertical parent, percent
  static constexpr Both<int> parentRowDistance{1529};
  static constexpr Both<int> listRowDistance{1530};
  static constexpr Both<int> treeColumnDistance{1531};
  static constexpr Both<int> listIndent{1532};
  static constexpr Both<bool> showsExpandButtons{1523};
  static constexpr Both<HighlightAttr> expandButtonHilite{1528};
  static constexpr Both<ObjectAttr> collapsedSymbol{1932};  // a graphic or a user symbol
  static constexpr Both<ObjectAttr> expandedSymbol{1933};

  // Without effect.
  static constexpr Both<int> stored13{13};
  static constexpr Both<bool> stored1603{1603};
  static constexpr Both<bool> stored1715{1715};
  static constexpr Both<bool> stored1716{1716};
  static constexpr Set<int> ignored47{47, 1112, 1359, 1511};
  static constexpr Set<int> ignored1586{1586, 1604, 1607, 1612};
  static constexpr Set<int> ignored1632{1632, 56};
  static constexpr Get<int> zero56{56, 57, 58, 59};
  static constexpr Get<int> zero1431{1431, 1510};
  static constexpr Both<int> unsupported7{7, 8, 9, 1125};
  static constexpr Both<int> unsupported16{16, 17};
};

}  // namespace vocabulary
