#include <gtest/gtest.h>

#include "canvas/print/printer_properties.h"
#include "support/attribute_cases.h"
#include "support/pages.h"

namespace support {
namespace {

TEST(ChartAttributes, AreCheckedAndReadBack) {
  const Gantt gantt;
  const auto other = gantt.project.create<ChartAttr>(ChartKind::bar);
  const auto symbol = gantt.chart.create<LayerAttr>(LayerKind::symbol);
  expectAttributes(gantt.chart, {{/*deletesEmptyRows*/ 3, 2, 0, 0},
                                 {/*framesCollapsedNodes*/ 30, 2, 0, 0},
                                 {/*symmetricRows*/ 1732, 2, 0, 0},
                                 {/*stored1603*/ 1603, 7, 0, 1},
                                 {/*autoExtend*/ 39, 2, 5},
                                 {/*layoutOn*/ 1527, 2, 5},
                                 {/*linkRoutingOn*/ 44, 0},
                                 {/*linkRoutingOn*/ 44, 1},
                                 {/*formatRelayoutOn*/ 70, 2, 5},
                                 {/*drawing*/ 32, 2},
                                 {/*drawing*/ 32, 0, 8},
                                 {/*drawing*/ 32, 1},
                                 {/*curveUpdates*/ 1356, 2},
                                 {/*curveUpdates*/ 1356, 0, 5},
                                 {/*curveUpdates*/ 1356, 1},
                                 {/*linkCorners*/ 5, 0, 5},
                                 {/*linkCorners*/ 5, 3},
                                 {/*areaSize*/ 14, -1, 5},
                                 {/*areaSize*/ 14, 700},
                                 {/*frameLineWidth*/ 12, 65539, 0, 3},
                                 {/*columnsOverlap*/ 18, 1},
                                 {/*hasLinkBands*/ 1082, 2, 5},
                                 {/*startSymbolPlace*/ 1164, 1166},
                                 {/*startSymbolPlace*/ 1164, 1551, 5},
                                 {/*endSymbolPlace*/ 1165, 1551},
                                 {/*endSymbolPlace*/ 1165, 1552},
                                 {/*plainEndSymbolPlace*/ 1553, 1551},
                                 {/*plainEndSymbolPlace*/ 1553, 0},
                                 {/*zmfNodeTextField*/ 1483, 120034},
                                 {/*zmfNodeTextField*/ 1483, -5},
                                 {/*zmfSecondTextField*/ 1547, 9},
                                 {/*zmfColors*/ 1226, 1},
                                 {/*zmfColors*/ 1227, 2, 0, 0x20001},
                                 {/*subChartCopy*/ 1435, u"cf", 0, u"FC"},
                                 {/*subChartCopy*/ 1435, u"hx", 6, u"H"},
                                 {/*markingHilite*/ 1151, gantt.look(0)},
                                 {/*markingHilite*/ 1151, other.create<HighlightAttr>(), 5},
                                 {/*markingHilite*/ 1151, 0},
                                 {/*overlapLayer*/ 1078, symbol, 11},
                                 {/*overlapLayer*/ 1078, gantt.layer},
                                 {/*leftContinuationLayer*/ 1394, gantt.layer, 11},
                                 {/*rightContinuationLayer*/ 1395, symbol},
                                 {/*labelPlacement*/ 1386, 1388},
                                 {/*labelPlacement*/ 1386, 4, 5},
                                 {/*curveStacking*/ 1501, 1519},
                                 {/*curveStacking*/ 1501, 0, 5},
                                 {/*continuationSymbols*/ 1396, 1},
                                 {/*subRowGap*/ 1445, 201},
                                 {/*overlapExtent*/ 1397, 1},
                                 {/*packingCountsSymbols*/ 1709, 0},
                                 {/*linkStartLayer*/ 1321, 1320},
                                 {/*pageNumbering*/ 1595, 1597},
                                 {/*fitsTimeScale*/ 1401, 1},
                                 {/*newBandSize*/ 40, 7},
                                 {/*formatTableType*/ 34, 2, 23},
                                 {/*containerTableType*/ 1052, 3},
                                 {/*treeRowAlignment*/ 25, 4, 82},
                                 {/*maxTrackWidth*/ 1311, 5, 84},
                                 {/*unsupported7*/ 1125, 1, 10},
                                 {/*ignored47*/ 1112, 5},
                                 {/*kind*/ 33, 1, 4},
                                 {99999, 0, 4}});
  expectReadings(gantt.chart, {{/*kind*/ 33, 3},
                               {/*newRowHeight*/ 1514, 7},
                               {/*newColumnWidth*/ 1515, 7},
                               {/*tableColumnCount*/ 1484, 2},
                               {/*zero56*/ 57, 0},
                               {/*firstChild*/ 1717, 0},
                               {/*borderBox*/ 20, {}, 190},
                               {/*pageLayout*/ 125, {}, 17},
                               {/*hasOwnStructure*/ 29, {}, 82},
                               {/*addChild*/ 1357, {}, 4}});

  const auto parent = gantt.project.create<ChartAttr>(ChartKind::parent);
  expectAttributes(parent,
                   {{/*continuationSymbols*/ 1396, 1, 85}, {/*childSpacing*/ 1360, 50, 0, 0}});
  EXPECT_EQ(parent.trySet(1370, 4), 0);
  expectReadings(parent, {{/*layerMarkType*/ 1370, {}, 85},
                          {/*printsDiagram*/ 1389, {}, 85},
                          {/*startTime*/ 1862, {}, 85}});
}

TEST(ChartAttributes, CountWhatIsShown) {
  const Gantt gantt;
  addStaircase(gantt, 28).back().set(ChartNodeAttr::markType, MarkType::frame);
  gantt.project.create<NodeAttr>(NodeKind::standard);
  expectReadings(gantt.chart, {{/*shownNodes*/ 41, 3},
                               {/*markedNodes*/ 42, 1},
                               {/*unmarkedNodes*/ 43, 2},
                               {/*shownLinks*/ 45, 2},
                               {/*annotatedLinks*/ 46, 0},
                               {/*plainLinks/ignored47*/ 47, 2}});
}

TEST(ChartAttributes, ReachThePageLayoutUnlessTheyAreMeantForTheChart) {
  const Gantt gantt;
  const auto layout = newPageLayout(gantt.chart);
  gantt.chart.set(ChartAttr::printedColumns, {-1, u"1-5;7"})
      .set(ChartAttr::printedColumns, {3, kOwnOutputSetting})
      .set(ChartAttr::printsDiagram, {false, kOwnOutputSetting});
  EXPECT_EQ(layout.read(PageLayoutAttr::tableColumns).number, -1);
  EXPECT_EQ(gantt.chart.read(ChartAttr::printedColumns).text, u"1-5;7");
  EXPECT_TRUE(layout.get(PageLayoutAttr::printsDiagram));
}

TEST(ViewAttributes, DependOnTheKindOfView) {
  const Gantt gantt;
  const auto other = gantt.project.create<ChartAttr>(ChartKind::bar);
  expectAttributes(gantt.view,
                   {{/*areaWidth*/ 29, 400, 0, 399},
                    {/*zoomAnchor/zero20*/ 20, 0, 5},
                    {/*zoomAnchor/zero20*/ 20, -1},
                    {/*showsMarkings*/ 57, 2, 5},
                    {/*painterOption*/ 59, 1},
                    {/*drawsFrame*/ 75, 2, 5},
                    {/*directInvalidation*/ 81, 1},
                    {/*isotropicZoom*/ 71, 0},
                    {/*isotropicZoom*/ 71, 2, 0, 0},
                    {/*verticalZoom*/ 72, 50000},
                    {/*zoomBy/zoom*/ 7, -1, 5},
                    {/*edgeMode*/ 54, 1},
                    {/*scrollMethod*/ 55, 3, 5},
                    {/*id*/ 38, 5, 0, 1},
                    {/*frameLineWidth*/ 12, 17},
                    {42, 17},
                    {1489, 1},
                    {1930, 65535, 0, -1},
                    {/*defaultBorderWidth*/ 1492, 3},
                    {/*bordersCrossMargins*/ 1494, 2, 0, 0},
                    {/*identifiesOnBorders*/ 1598, 2, 0, 0},
                    {/*stored1168*/ 1168, 1},
                    {/*bufferedDrawing/pageRows*/ 100, 5, 0, 1},
                    {/*backgroundColor*/ 8, 12},
                    {/*userValue*/ 200, -7},
                    {/*zero66/ignored66*/ 66, 5, 0, 0},
                    {/*zero69/ignored66*/ 69, 5},
                    {/*unsupported9*/ 9, 0, 10},
                    {/*window*/ 15, 1, 32},
                    {/*deviceContext*/ 1056, 1, 32},
                    {/*splitBarSymbol*/ 1912, gantt.layer, 2},
                    {/*parent/startAt*/ 3, other.create<PositionAttr>(PositionKind::cell), 152},
                    {/*endBands*/ 1640, 0},
                    {99999, 0, 4}});
  expectReadings(gantt.view, {{/*kind/fitUsedBands*/ 2, 1},
                              {/*one46/ignored22*/ 46, 1},
                              {/*fitMode*/ 6, 3},
                              {/*chart*/ 113, gantt.chart},
                              {/*remembersNoPoint*/ 1486, 1},
                              {/*zero69/ignored66*/ 69, {}, 4}});
  EXPECT_EQ(ycGetViewAttr(gantt.client, gantt.view, 1698, nullptr, 0, nullptr), 5);

  const auto parent = gantt.chart.create<ViewAttr>(ViewKind::parent);
  expectAttributes(parent, {{/*zoomBy/zoom*/ 7, 0, 5},
                            {/*zoomBy/zoom*/ 7, 200000},
                            {/*paintsBackground*/ 76, 1},
                            {/*paintsBackground*/ 76, 2, 5},
                            {/*zero69/ignored66*/ 69, 5, 0, 0},
                            {/*id*/ 38, 1, 4}});
  int64_t context = 0;
  EXPECT_EQ(ycSetViewPtrAttr(gantt.client, parent, 1056, 1), 4);
  EXPECT_EQ(ycGetViewPtrAttr(gantt.client, parent, 1056, &context), 11);

  const auto draw = gantt.chart.create<ViewAttr>(ViewKind::draw);
  expectAttributes(draw, {{/*hotRegionWidth*/ 56, 4},
                          {/*window*/ 15, 1, 32},
                          {/*zoomBy/zoom*/ 7, 1, 4},
                          {/*deviceContext*/ 1056, 1, 4}});

  const auto preview = gantt.chart.create<ViewAttr>(ViewKind::preview);
  expectAttributes(preview, {{/*pageRow*/ 85, 1, 0, 0},
                             {/*paperColor*/ 88, 12},
                             {/*unavailable82*/ 82, 1, 32},
                             {99999, 0}});
  expectReadings(preview, {{/*kind/fitUsedBands*/ 2, 4},
                           {/*pageRows*/ 90, 1},
                           {/*pageColumns*/ 101, 1},
                           {97, 0},
                           {99999, {}, 4}});
}

TEST(ViewAttributes, WorkOutPixelsAndZoomInRegisters) {
  const Gantt gantt;
  gantt.view.set(ViewAttr::left, 10 * Gantt::pixel)
      .set(ViewAttr::registerA, 110 * Gantt::pixel)
      .set(ViewAttr::xToPixels);
  EXPECT_NEAR(gantt.view.get(ViewAttr::registerA), 100, 1);

  gantt.view.set(ViewAttr::registerDirections, ZoomDirections::horizontal)
      .set(ViewAttr::registerA, 100 * Gantt::pixel)
      .set(ViewAttr::registerC, 250)
      .set(ViewAttr::zoomForPixels);
  EXPECT_NEAR(gantt.view.get(ViewAttr::registerA), 250000, 1);
  expectReadings(
      gantt.view,
      {{/*registerB*/ 24080002, -1}, {/*registerC*/ 24080003, -1}, {/*registerD*/ 24080004, -1}});
}

TEST(PageLayoutAttributes, AreCheckedAndReadBack) {
  const Gantt gantt;
  const auto layout = gantt.chart.create<PageLayoutAttr>();
  expectAttributes(layout, {{/*zoomPercent*/ 10, 250},
                            {/*zoom*/ 1873, 125000},
                            {/*scaling*/ 1733, 1755},
                            {/*fitsToPages*/ 19, 1},
                            {/*fitsToPages*/ 19, 0},
                            {/*orientation*/ 43, 2, 0, 42},
                            {/*orientation*/ 1162, 3, 4},
                            {/*orientation*/ 43, 1, 0, 41},
                            {1737, 1400},
                            {/*printableLeftMargin*/ 3, 1200},
                            {/*repeat*/ 57, 58},
                            {/*repeat*/ 57, 1, 0, 0},
                            {/*colored*/ 18, 2, 0, 0},
                            {/*cropMarks*/ 32, 5, 0, 1},
                            {/*frame*/ 1745, 257, 0, 1},
                            {/*maxPagesDown*/ 15, 3},
                            {/*lastPageColumn*/ 62, 9},
                            {/*emptyPages*/ 77, 2},
                            {/*alignment*/ 123, 21},
                            {/*foldingMarks*/ 1725, 'B'},
                            {/*bitmapWidth*/ 1512, -96},
                            {/*titleText*/ 1644, u"title"},
                            {/*footerText*/ 1654, u"last footer"},
                            {/*footerFontSize*/ 1690, 14},
                            {/*outputFile*/ 24, u"file"},
                            {/*outputType*/ 1740, 148},
                            {/*outputType*/ 1740, 21, 260},
                            {/*outputType*/ 1740, 27, 5},
                            {/*outputType*/ 1740, 0, 5},
                            {/*outputType*/ 1740, 1},
                            {/*deviceSettings*/ 1734, 1, 32},
                            {/*unsupported9*/ 9, 0, 10},
                            {/*unsupported33*/ 37, 0, 10},
                            {/*ignored1579*/ 1579, 0},
                            {/*unprintableMargin*/ 1757, 0, 4},
                            {/*id*/ 38, 1, 4},
                            {/*userValue*/ 200, 5}});
  expectReadings(layout, {{/*zoomPercent*/ 10, 125},
                          {/*scaling*/ 1733, 7},
                          {/*hasPageTexts*/ 1753, 1},
                          {/*footerText*/ 1649, u""},
                          {/*annotationFormat*/ 73, {}, 17},
                          {/*updatesDeferred*/ 1754, {}, 4}});

  const auto fresh = gantt.chart.create<PageLayoutAttr>();
  EXPECT_FALSE(layout.get(PageLayoutAttr::equals, fresh));
  EXPECT_TRUE(gantt.chart.create<PageLayoutAttr>().get(PageLayoutAttr::equals, fresh));
  EXPECT_FALSE(layout.set(PageLayoutAttr::reset).get(PageLayoutAttr::hasPageTexts));
}

TEST(PageLayoutAttributes, HandDeviceSettingsToAnotherLayout) {
  const Gantt gantt;
  const auto source = gantt.chart.create<PageLayoutAttr>();
  const auto target = gantt.chart.create<PageLayoutAttr>();
  source.set(PageLayoutAttr::orientation, PageOrientation::landscape);
  int64_t settings = 0;
  check(ycGetPageLayoutPtrAttr(gantt.client, source, 1734, &settings));
  check(ycSetPageLayoutPtrAttr(gantt.client, target, 1734, settings));
  EXPECT_NEAR(target.get(PageLayoutAttr::sheetWidth), 29700, 3);
  EXPECT_EQ(ycSetPageLayoutPtrAttr(gantt.client, target, 1735, 0), 30);
  EXPECT_EQ(ycSetPageLayoutPtrAttr(gantt.client, target, 10, 1), 0);
}

TEST(PrinterAttributes, AreCheckedAndReadBack) {
  const Client client;
  const auto printer = client.create<PrinterAttr>();
  expectAttributes(printer, {{/*six18*/ 18, 1, 0, 6},
                             {/*one38*/ 38, 5, 0, 1},
                             {/*outputType*/ 27, 148, 5},
                             {/*outputType*/ 1740, 2, 260},
                             {/*outputType*/ 27, 20},
                             {/*showsProgress*/ 36, 1},
                             {/*secondPrinterText*/ 26, u"text", 0, u""},
                             {/*printerName*/ 25, u"Plotter"},
                             {/*orientation*/ 43, 42},
                             {/*unavailable33*/ 33, 1, 32},
                             {/*bitmapWidth*/ 1512, 5},
                             {10, 1, 4}});
  expectReadings(printer, {{/*bitmapWidth*/ 1512, {}, 4}, {/*printerName*/ 1741, u"Plotter"}});
  EXPECT_EQ(printer.remove(), Result::ok);
}

}  // namespace
}  // namespace support
