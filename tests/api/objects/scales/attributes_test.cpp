#include <gtest/gtest.h>

#include "support/attribute_cases.h"
#include "support/scale_chart.h"

namespace support {
namespace {

constexpr int kUnknown = Result::unknownAttribute;
constexpr int kRefused = Result::outOfRange;

uint32_t march(int day) { return localTime(2014, 3, day); }

struct ScaleAttributes : testing::Test, ScaleChart {
  ScaleAttributes() : ScaleChart(march(1), march(20), 100, 1000) {}

  template <class Kind>
  int createResult(int32_t kind) const {
    Object<Kind> object;
    return chart.tryCreate(kind, object);
  }

  // Of an attribute that fills the caller's object.
  static int fillResult(const AnyObject& object, int32_t id, Value filled) {
    return object.tryGet(id, filled);
  }

  const Object<CalendarAttr> calendar = addWorkWeek();
  const Object<HighlightAttr> hilite = addHilite(0);
  const Object<DataContainerAttr> data = addData({});
};

TEST_F(ScaleAttributes, UnknownKindsAreRefusedOrMakeThoseOfTime) {
  EXPECT_EQ(createResult<RibbonAttr>(9), 373);
  EXPECT_EQ(createResult<GridAttr>(3), 441);
  EXPECT_EQ(createResult<ValueLineAttr>(1), 620);
  EXPECT_EQ(createResult<CurveAttr>(217), 611);
  expectReadings(project.create<AxisAttr>(0),
                 {{5, 131}, {50, 0, 322}, {51, 0, 323}, {3, 0}, {12, 0, kUnknown}});
  expectReadings(project.create<SectionAttr>(0), {{6, 149}, {50, 0, 322}, {51, 0, 323}});
  expectReadings(chart.create<ScaleAttr>(0),
                 {{52, 133}, {50, 0, 322}, {51, 0, 323}, {8, 0, kUnknown}});
  expectReadings(chart.create<RibbonAttr>(10), {{4, 1032}});
  expectReadings(chart.create<ValueLineAttr>(0), {{15, 136}, {5, 0, 402}, {1902, 0}});
}

TEST_F(ScaleAttributes, OfAxesAndSections) {
  expectAttributes(axis, {{51, march(25)}, {5, 147, kUnknown}});
  const auto later = addSection(march(10), 50);
  expectReadings(axis, {{3, section}, {4, later}, {4, 0}});
  expectAttributes(section, {{3, 6},
                             {3, 4, kRefused},
                             {4, 7},
                             {4, 0, 0, 7},
                             {1611, 25000},
                             {1807, u"0.5"},
                             {1013, 1},
                             {1013, 2, kRefused},
                             {1040, calendar},
                             {1040, hilite, 11},
                             {1040, 0},
                             {1188, 3600},
                             {1188, 0, kRefused},
                             {1189, 24},
                             {1189, -1, kRefused},
                             {51, march(9), kUnknown},
                             {6, 150, kUnknown}});
  expectReadings(section, {{1611, 5000}, {4, 1}, {51, march(10)}});

  const Histogram histogram = addHistogram(0, 50, 10);
  expectAttributes(histogram.axis, {{12, 1000}, {12, 20, 353}, {12, 0, 353}, {51, 60}, {50, -5}});
  expectAttributes(histogram.section,
                   {{3, 5}, {1699, 2}, {51, 9, kRefused}, {1013, 1, kRefused}, {6, 149, kUnknown}});
  EXPECT_EQ(histogram.cell.as<BandAttr>().get(BandAttr::rowExtent), 200);
  EXPECT_EQ(axis.trySet(AxisAttr::addSection, project.create<SectionAttr>()), 322);
}

TEST_F(ScaleAttributes, OfScales) {
  const auto row = addRow(100);
  const auto scale = chart.create<ScaleAttr>(133);
  const auto place = [&](const AnyObject& object, Handle cell) { return object.trySet(123, cell); };
  EXPECT_EQ(fillResult(scale, 123, row), 330);
  EXPECT_EQ(place(scale, leftOf(row)), 325);
  EXPECT_EQ(place(scale, row), 326);
  expectAttributes(scale,
                   {{131, axis}, {8, 500, 330}, {1499, 1}, {1499, 2, kRefused}, {32, 1, kUnknown}});
  EXPECT_EQ(place(scale, row), 322);
  expectAttributes(scale, {{50, march(2)}});
  EXPECT_EQ(place(scale, row), 323);
  expectAttributes(scale, {{51, march(9)}});
  EXPECT_EQ(place(scale, row), 0);
  EXPECT_EQ(place(scale, row), 0);

  const auto numeric = chart.create<ScaleAttr>(151);
  expectReadings(numeric, {{50, 2147483646}, {1539, 1}});
  expectAttributes(numeric, {{50, -3}, {51, 9}, {32, 1}, {1539, 0}, {1539, 2, kRefused}});
  EXPECT_EQ(place(numeric, addRow(100)), 327);
  EXPECT_EQ(place(numeric, leftOf(addHistogram(0, 5, 10).cell)), 328);
  expectAttributes(chart.create<ScaleAttr>(161),
                   {{50, 3, 0, -1}, {1539, 0, 0, 1}, {1499, 1}, {9999, 1}});
  EXPECT_EQ(place(scale, 0), 0);
  EXPECT_EQ(fillResult(scale, 123, row), 330);
}

TEST_F(ScaleAttributes, RibbonsEnterAndLeaveScales) {
  const auto scale = addTimeScale();
  const auto later = addSection(march(10), 50);
  const auto ribbon = chart.create<RibbonAttr>(3);
  const auto other = chart.create<RibbonAttr>(4);
  const auto insert = [&](Handle into, Handle at, Handle what, int32_t place, Handle beside = 0) {
    return ycInsertRibbon(client, into, at, what, place, beside);
  };
  EXPECT_EQ(insert(scale, section, ribbon, 5), 114);
  EXPECT_EQ(insert(scale, section, ribbon, 31), 2);
  EXPECT_EQ(insert(scale, section, ribbon, 31, other), 12);
  EXPECT_EQ(insert(scale, project.create<SectionAttr>(), ribbon, 4), 362);
  EXPECT_EQ(insert(chart.create<ScaleAttr>(133), section, ribbon, 4), 354);
  EXPECT_EQ(insert(scale, 0, chart.create<RibbonAttr>(138), 4), 332);

  EXPECT_EQ(insert(scale, section, ribbon, 3), 0);
  EXPECT_EQ(insert(scale, section, other, 31, ribbon), 0);
  EXPECT_EQ(insert(scale, later, ribbon, 4), 0);
  EXPECT_TRUE(record(scale).texts().ends_with("|Mar")) << record(scale).texts();
  EXPECT_EQ(ribbon.remove(), 13);
  EXPECT_EQ(ycRemoveRibbon(client, scale, 0, ribbon), 0);
  EXPECT_EQ(ribbon.remove(), 0);
  EXPECT_EQ(scale.remove(), 0);
  EXPECT_EQ(other.remove(), 0);
}

TEST_F(ScaleAttributes, OfRibbons) {
  const auto days = chart.create<RibbonAttr>(5);
  expectReadings(
      days, {{2, 1035}, {1030, 7}, {17, 12}, {9, 8}, {7, u"Arial"}, {1099, 0, 402}, {129, 0, 10}});
  expectAttributes(days, {{1, 3},
                          {3, hilite},
                          {3, 0},
                          {4, 6},
                          {4, 9, kRefused},
                          {6, 31},
                          {6, 10101},
                          {6, 3, kRefused},
                          {1269, u"Courier"},
                          {8, 16},
                          {1270, 0, kRefused},
                          {1271, 12},
                          {14, 1},
                          {14, 2, kRefused},
                          {15, 1},
                          {17, 30, 0, 15},
                          {17, 21},
                          {17, 12, kRefused},
                          {18, 4},
                          {1033, 6},
                          {23, 900},
                          {25, data},
                          {1037, 0},
                          {28, -2},
                          {1030, 0, kRefused},
                          {1031, 2},
                          {29, 2, 0, 1044},
                          {29, 1},
                          {1034, 1039},
                          {1034, 0, kRefused},
                          {1258, 1260},
                          {1635, 7, 0, 1},
                          {2, 3, 0, 1035},
                          {2, 5, kRefused},
                          {1036, 1044},
                          {1036, -3, kRefused},
                          {10, 3},
                          {11, 4},
                          {16, 1},
                          {26, -43200},
                          {26, 43201, kRefused},
                          {32, 0},
                          {32, 2, kRefused},
                          {34, u"DD"},
                          {34, u""},
                          {41, 7},
                          {41, 4, kRefused},
                          {139, calendar},
                          {139, data, 11},
                          {1038, data},
                          {1097, u"Days"},
                          {1099, march(3)},
                          {1100, 1102},
                          {1100, 1, kRefused},
                          {1609, 1},
                          {1609, 2, kUnknown},
                          {1727, 1},
                          {1727, 2, kUnknown}});
  expectReadings(days, {{1030, 4}, {1031, 4}});
  EXPECT_EQ(days.trySet(9999), 0);

  const auto numbers = chart.create<RibbonAttr>(152);
  expectReadings(numbers, {{1036, -2}, {1034, 1039}, {23, 1000}, {10, 10}, {1316, 0, kUnknown}});
  expectAttributes(numbers, {{2, 5, 0, 1035},
                             {2, 2, kRefused},
                             {1036, 1044, kRefused},
                             {10, 0, kRefused},
                             {11, 4},
                             {1031, 2},
                             {12, 1000000000},
                             {12, 20, 372},
                             {12, -10, 372},
                             {13, 3},
                             {13, 0, 0, 3},
                             {1038, data},
                             {1505, 1507},
                             {1505, 1, kUnknown},
                             {1694, u"I.DD"},
                             {1699, 1000},
                             {9, 30},
                             {34, u"DD", kUnknown}});
  expectReadings(numbers, {{1036, -3}, {11, -1}, {23, 1000}});
}

TEST_F(ScaleAttributes, OfGridsAndLines) {
  const auto lines = chart.create<GridAttr>(1);
  const auto row = addRow(100);
  expectReadings(lines, {{10, 1}, {2, 3}, {1099, 0, 322}, {5, 0, 10}, {1792, 1}, {1881, 1}});
  expectAttributes(lines, {{3, hilite},
                           {25, 0},
                           {25, 2, kRefused},
                           {60, -1000},
                           {60, 1001, kRefused},
                           {1013, 1},
                           {1013, 2, kRefused},
                           {1234, 2},
                           {1248, 2},
                           {1248, 3, kRefused},
                           {1429, 99},
                           {1429, 100, kRefused},
                           {1788, data},
                           {1786, 3, kRefused},
                           {1786, 1},
                           {1291, hilite},
                           {1787, 2},
                           {1292, data},
                           {1293, 25},
                           {1293, 30, kRefused},
                           {1317, 1},
                           {1792, 0},
                           {1881, 0},
                           {132, section},
                           {132, 0},
                           {2, 1228},
                           {2, 9, kRefused},
                           {4, 6},
                           {32, 1},
                           {1099, march(2)},
                           {1727, 1},
                           {1727, 2, kUnknown},
                           {1901, 1},
                           {139, calendar, kUnknown},
                           {1786, 0}});
  expectReadings(lines, {{1293, 0}, {1291, 0}});
  EXPECT_EQ(fillResult(lines, 16, row), 404);
  EXPECT_EQ(lines.trySet(16, leftOf(row)), 325);
  lines.set(GridAttr::fromPosition, row)
      .set(GridAttr::toPosition, addRow(100))
      .set(GridAttr::addSection, section);
  const auto area = chart.create<RectAttr>(RectKind::cells);
  expectReadings(lines, {{1902, 1}, {8, section}, {9, 0}});
  EXPECT_EQ(lines.read(1010, area).number, area);
  EXPECT_EQ(lines.read(1011, area).number, 0);
  lines.set(GridAttr::removeAllAreas);
  expectReadings(lines, {{1902, 0}, {60, -1000}});
  EXPECT_EQ(fillResult(lines, 1010, area), 442);

  expectAttributes(
      chart.create<GridAttr>(139),
      {{139, calendar}, {41, 8}, {41, 4, kRefused}, {1816, data}, {1899, 1}, {1900, 1}});
  expectAttributes(chart.create<GridAttr>(12), {{139, calendar}, {139, data, 11}});
  expectAttributes(chart.create<GridAttr>(2),
                   {{2, 5}, {2, 0, kRefused}, {1699, 2}, {1699, 0, kRefused}});
  expectAttributes(chart.create<GridAttr>(1196), {{1040, calendar}, {1040, data, 11}, {1197, 300}});
  expectAttributes(chart.create<ValueLineAttr>(136), {{5, march(4)}, {1901, 1}, {1910, 20003}});
  expectAttributes(chart.create<ValueLineAttr>(156), {{5, -4}, {1901, 1, 620}, {1910, 3, 620}});
}

TEST_F(ScaleAttributes, OfCurves) {
  const auto curve = chart.create<CurveAttr>(215);
  const auto other = chart.create<CurveAttr>(214);
  const auto cell = addHistogram(0, 5, 10).cell;
  expectReadings(curve, {{41, 5}, {1334, u"CMDAS"}, {1354, 0}});
  EXPECT_EQ(fillResult(curve, 123, cell), 612);
  EXPECT_EQ(fillResult(curve, 1516, cell), 614);
  EXPECT_EQ(fillResult(curve, 1696, cell), 11);
  expectAttributes(curve, {{3, hilite},
                           {1335, hilite},
                           {5, 3},
                           {1182, 2, kRefused},
                           {25, 0},
                           {41, 8},
                           {41, 4, kRefused},
                           {60, -1000},
                           {60, 1001, kRefused},
                           {210, data},
                           {211, data},
                           {212, other},
                           {213, 131},
                           {213, other},
                           {213, curve, kRefused},
                           {213, data, kRefused},
                           {1327, other},
                           {1327, 0},
                           {214, 216},
                           {214, 217, kRefused},
                           {1329, 1},
                           {1330, -2},
                           {1331, -3},
                           {1331, 0, kRefused},
                           {1332, 4},
                           {1333, 5},
                           {1334, u"AS"},
                           {1336, 1},
                           {1337, 1344},
                           {1337, 3, kRefused},
                           {1350, 1353},
                           {1367, 0},
                           {1378, 2},
                           {1378, -1, kRefused}});
  EXPECT_EQ(curve.trySet(123, addRow(100)), 344);
  EXPECT_EQ(curve.trySet(123, leftOf(cell)), 381);
  other.set(CurveAttr::fillReference, curve);
  EXPECT_EQ(curve.remove(), 13);
  expectReadings(curve, {{213, other}});
  EXPECT_EQ(ycModifyCurveData(client, curve, 1363, 5, 6, data, 1), kRefused);
  EXPECT_EQ(ycModifyCurveData(client, curve, 1364, data, data, 0, 1), 111);
}

}  // namespace
}  // namespace support
