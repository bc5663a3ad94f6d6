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
  expectAttributes(gantt.chart, {
                                    {3, 2, 0, 0},
                                    {30, 2, 0, 0},
                                    {1732, 2, 0, 0},
                                    {1603, 7, 0, 1},
                                    {39, 2, 5},
                                    {1527, 2, 5},
                                    {44, 0},
                                    {44, 1},
                                    {70, 2, 5},
                                    {32, 2},
                                    {32, 0, 8},
                                    {32, 1},
                                    {1356, 2},
                                    {1356, 0, 5},
                                    {1356, 1},
                                    {5, 0, 5},
                                    {5, 3},
                                    {14, -1, 5},
                                    {14, 700},
                                    {12, 65539, 0, 3},
                                    {18, 1},
                                    {1082, 2, 5},
                                    {1164, 1166},
                                    {1164, 1551, 5},
                                    {1165, 1551},
                                    {1165, 1552},
                                    {1553, 1551},
                                    {1553, 0},
                                    {1483, 120034},
                                    {1483, -5},
                                    {1547, 9},
                                    {1226, 1},
                                    {1227, 2, 0, 0x20001},
                                    {1435, u"cf", 0, u"FC"},
                                    {1435, u"hx", 6, u"H"},
                                    {1151, gantt.look(0)},
                                    {1151, other.create<HighlightAttr>(), 5},
                                    {1151, 0},
                                    {1078, symbol, 11},
                                    {1078, gantt.layer},
                                    {1394, gantt.layer, 11},
                                    {1395, symbol},
                                    {1386, 1388},
                                    {1386, 4, 5},
                                    {1501, 1519},
                                    {1501, 0, 5},
                                    {1396, 1},
                                    {1445, 201},
                                    {1397, 1},
                                    {1709, 0},
                                    {1321, 1320},
                                    {1595, 1597},
                                    {1401, 1},
                                    {40, 7},
                                    {34, 2, 23},
                                    {1052, 3},
                                    {25, 4, 82},
                                    {1311, 5, 84},
                                    {1125, 1, 10},
                                    {1112, 5},
                                    {33, 1, 4},
                                    {99999, 0, 4},
                                });
  expectReadings(gantt.chart, {
                                  {33, 3},
                                  {1514, 7},
                                  {1515, 7},
                                  {1484, 2},
                                  {57, 0},
                                  {1717, 0},
                                  {20, {}, 190},
                                  {125, {}, 17},
                                  {29, {}, 82},
                                  {1357, {}, 4},
                              });

  const auto parent = gantt.project.create<ChartAttr>(ChartKind::parent);
  expectAttributes(parent, {{1396, 1, 85}, {1360, 50, 0, 0}});
  EXPECT_EQ(parent.trySet(1370, 4), 0);
  expectReadings(parent, {{1370, {}, 85}, {1389, {}, 85}, {1862, {}, 85}});
}

TEST(ChartAttributes, CountWhatIsShown) {
  const Gantt gantt;
  addStaircase(gantt, 28).back().set(ChartNodeAttr::markType, MarkType::frame);
  gantt.project.create<NodeAttr>(NodeKind::standard);
  expectReadings(gantt.chart, {{41, 3}, {42, 1}, {43, 2}, {45, 2}, {46, 0}, {47, 2}});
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
  expectAttributes(gantt.view, {
                                   {29, 400, 0, 399},
                                   {20, 0, 5},
                                   {20, -1},
                                   {57, 2, 5},
                                   {59, 1},
                                   {75, 2, 5},
                                   {81, 1},
                                   {71, 0},
                                   {71, 2, 0, 0},
                                   {72, 50000},
                                   {7, -1, 5},
                                   {54, 1},
                                   {55, 3, 5},
                                   {38, 5, 0, 1},
                                   {12, 17},
                                   {42, 17},
                                   {1489, 1},
                                   {1930, 65535, 0, -1},
                                   {1492, 3},
                                   {1494, 2, 0, 0},
                                   {1598, 2, 0, 0},
                                   {1168, 1},
                                   {100, 5, 0, 1},
                                   {8, 12},
                                   {200, -7},
                                   {66, 5, 0, 0},
                                   {69, 5},
                                   {9, 0, 10},
                                   {15, 1, 32},
                                   {1056, 1, 32},
                                   {1912, gantt.layer, 2},
                                   {3, other.create<PositionAttr>(PositionKind::cell), 152},
                                   {1640, 0},
                                   {99999, 0, 4},
                               });
  expectReadings(gantt.view, {{2, 1}, {46, 1}, {6, 3}, {113, gantt.chart}, {1486, 1}, {69, {}, 4}});
  EXPECT_EQ(ycGetViewAttr(gantt.client, gantt.view, 1698, nullptr, 0, nullptr), 5);

  const auto parent = gantt.chart.create<ViewAttr>(ViewKind::parent);
  expectAttributes(parent,
                   {{7, 0, 5}, {7, 200000}, {76, 1}, {76, 2, 5}, {69, 5, 0, 0}, {38, 1, 4}});
  int64_t context = 0;
  EXPECT_EQ(ycSetViewPtrAttr(gantt.client, parent, 1056, 1), 4);
  EXPECT_EQ(ycGetViewPtrAttr(gantt.client, parent, 1056, &context), 11);

  const auto draw = gantt.chart.create<ViewAttr>(ViewKind::draw);
  expectAttributes(draw, {{56, 4}, {15, 1, 32}, {7, 1, 4}, {1056, 1, 4}});

  const auto preview = gantt.chart.create<ViewAttr>(ViewKind::preview);
  expectAttributes(preview, {{85, 1, 0, 0}, {88, 12}, {82, 1, 32}, {99999, 0}});
  expectReadings(preview, {{2, 4}, {90, 1}, {101, 1}, {97, 0}, {99999, {}, 4}});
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
  expectReadings(gantt.view, {{24080002, -1}, {24080003, -1}, {24080004, -1}});
}

TEST(PageLayoutAttributes, AreCheckedAndReadBack) {
  const Gantt gantt;
  const auto layout = gantt.chart.create<PageLayoutAttr>();
  expectAttributes(layout, {
                               {10, 250},
                               {1873, 125000},
                               {1733, 1755},
                               {19, 1},
                               {19, 0},
                               {43, 2, 0, 42},
                               {1162, 3, 4},
                               {43, 1, 0, 41},
                               {1737, 1400},
                               {3, 1200},
                               {57, 58},
                               {57, 1, 0, 0},
                               {18, 2, 0, 0},
                               {32, 5, 0, 1},
                               {1745, 257, 0, 1},
                               {15, 3},
                               {62, 9},
                               {77, 2},
                               {123, 21},
                               {1725, 'B'},
                               {1512, -96},
                               {1644, u"title"},
                               {1654, u"last footer"},
                               {1690, 14},
                               {24, u"file"},
                               {1740, 148},
                               {1740, 21, 260},
                               {1740, 27, 5},
                               {1740, 0, 5},
                               {1740, 1},
                               {1734, 1, 32},
                               {9, 0, 10},
                               {37, 0, 10},
                               {1579, 0},
                               {1757, 0, 4},
                               {38, 1, 4},
                               {200, 5},
                           });
  expectReadings(layout, {
                             {10, 125},
                             {1733, 7},
                             {1753, 1},
                             {1649, u""},
                             {73, {}, 17},
                             {1754, {}, 4},
                         });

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
  expectAttributes(printer, {
                                {18, 1, 0, 6},
                                {38, 5, 0, 1},
                                {27, 148, 5},
                                {1740, 2, 260},
                                {27, 20},
                                {36, 1},
                                {26, u"text", 0, u""},
                                {25, u"Plotter"},
                                {43, 42},
                                {33, 1, 32},
                                {1512, 5},
                                {10, 1, 4},
                            });
  expectReadings(printer, {{1512, {}, 4}, {1741, u"Plotter"}});
  EXPECT_EQ(printer.remove(), Result::ok);
}

}  // namespace
}  // namespace support
