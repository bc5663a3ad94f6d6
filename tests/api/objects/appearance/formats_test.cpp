#include <gtest/gtest.h>

#include "support/attribute_cases.h"
#include "support/table_chart.h"
#include "vocabulary/node.h"

namespace support {
namespace {

class Formats : public testing::Test, protected TableChart {
 protected:
  Formats() : TableChart({1000, 2500, 700}) {}

  Object<FormatAttr> create(FormatKind kind, const char16_t* definition) {
    return chart.create<FormatAttr>(kind).set(FormatAttr::layoutDefinition, definition);
  }
};

TEST_F(Formats, AttributesOfAllKinds) {
  const auto format = chart.create<FormatAttr>(FormatKind::node);
  expectReadings(format, {{11, 1},
                          {7, 2},
                          {9, 8},
                          {32, 1},
                          {17, 1},
                          {1180, 3},
                          {1076, 0},
                          {12, 0, 180},
                          {13, 0, 179},
                          {27, 0, 4},
                          {35, 0, 4},
                          {39, 0, 4}});
  expectAttributes(format, {{1, u"($a", 172, u"[[]]"},
                            {1, u"$a$b", 173, u"[[]]"},
                            {1, u"$a/$b", 0, u"[[$a/$b]]"},
                            {2, 1},
                            {1184, 10},
                            {3, 2},
                            {1185, 20},
                            {4, 3},
                            {1186, 30},
                            {5, 4},
                            {1187, 40},
                            {7, 5, 5},
                            {7, 14, 5},
                            {7, 22, 5},
                            {7, 21},
                            {7, 2},
                            {6, 20},
                            {8, 1},
                            {9, 3},
                            {10, 1},
                            {14, 1},
                            {17, 0},
                            {21, u"title"},
                            {31, 2},
                            {32, 4},
                            {36, 1, 5},
                            {36, 7},
                            {1180, 1152},
                            {1402, 1},
                            {1601, 3, 0, 1},
                            {1830, 0},
                            {1830, 7, 0, 1},
                            {200, 77},
                            {35, 1, 4},
                            {1569, 0, 4},
                            {1160, 1}});
  expectReadings(format, {{37, 600},
                          {1, u"[[$a//$b]]"},
                          {1313, 2},
                          {12, u"a"},
                          {13, u"b"},
                          {13, u""},
                          {1076, 20 + 200 + 2 * 140 + 1200 + 30}});
  expectAttributes(format, {{20, 1}, {1185, 0, 0, 1240}, {37, 50}});

  expectAttributes(
      chart.create<FormatAttr>(FormatKind::layer),
      {{39, 2}, {39, 0, 5}, {40, 2}, {1569, 1572}, {1569, 0}, {1569, 1, 5}, {1781, 0}});
  Object<FormatAttr> none;
  EXPECT_EQ(chart.tryCreate(5, none), Result::wrongFormatKind);
}

TEST_F(Formats, AttributesOfFields) {
  const auto format = create(FormatKind::box, u"[[$t/@s/%f/&l]]");
  const auto symbol = project.create<SymbolAttr>(1);
  const auto highlight = chart.create<HighlightAttr>();
  expectReadings(format.field(u"t"), {{7, u"Arial"},
                                      {9, 10},
                                      {8, 1},
                                      {14, 8},
                                      {27, 1},
                                      {1125, 0},
                                      {1433, -9999},
                                      {1442, -9999},
                                      {11, 0, 10},
                                      {31, 0, 32},
                                      {21, 0, 10},
                                      {17, 0, 4},
                                      {20, 0, 176},
                                      {1420, 0, 4}});
  expectAttributes(format.field(u"t"), {{1, 5},
                                        {2, 1},
                                        {1185, 2},
                                        {1186, 3},
                                        {5, 4},
                                        {6, 10003},
                                        {6, -2},
                                        {1269, u"Courier"},
                                        {8, 17, 5},
                                        {1270, 16},
                                        {1271, 24},
                                        {10, 900},
                                        {12, 3},
                                        {13, 423},
                                        {14, 3},
                                        {15, u"text"},
                                        {19, 2, 5},
                                        {19, 0},
                                        {25, 0, 5},
                                        {25, -1},
                                        {26, 0, 5},
                                        {26, -2},
                                        {32, 3, 5},
                                        {32, 2},
                                        {34, u"DD.MM."},
                                        {100, 3},
                                        {101, 0},
                                        {102, 5},
                                        {1827, 6},
                                        {200, 9},
                                        {1026, symbol},
                                        {1026, highlight, 2},
                                        {1117, u"note"},
                                        {1126, 1},
                                        {1127, -10},
                                        {1180, 3},
                                        {1229, 1236},
                                        {1306, 20001},
                                        {1307, 1},
                                        {1308, 400},
                                        {1309, -2, 5},
                                        {1309, 4},
                                        {1406, 2},
                                        {1407, 5},
                                        {1432, 2, 0, 0},
                                        {1432, 1},
                                        {1433, symbol},
                                        {1434, 0},
                                        {1434, -9999},
                                        {1436, 1},
                                        {1442, -1, 5},
                                        {1442, 250},
                                        {1446, highlight},
                                        {1568, 6},
                                        {1574, 0},
                                        {1601, 2, 0, 1},
                                        {1615, 1},
                                        {1631, 1276},
                                        {1638, 90},
                                        {1638, 360, 0, 90},
                                        {1824, 10, 5},
                                        {1824, 9},
                                        {28, 1, 176},
                                        {11, 1, 4},
                                        {1163, 3, 5}});
  expectReadings(format.field(u"t"), {{1161, 50}, {12, 2}, {1403, 3}});
  expectAttributes(format.field(u"s"), {{6, -2, 5},
                                        {6, 2},
                                        {10, 300},
                                        {28, 400},
                                        {29, 500},
                                        {1006, 600},
                                        {1004, 70},
                                        {1005, 80},
                                        {30, u"no such file", 641, u""},
                                        {44, symbol},
                                        {45, symbol},
                                        {1026, symbol},
                                        {1308, 200},
                                        {15, u"text", 176},
                                        {1, 5, 176},
                                        {1163, 1},
                                        {10, 400}});

  const auto sample = project.create<NodeAttr>(NodeKind::legend);
  expectReadings(format.field(u"l"), {{1163, 6}, {20, 0, 111}, {1072, 0, 211}});
  EXPECT_EQ(format.field(u"l").trySet(20, project.create<NodeAttr>(NodeKind::standard)), 110);
  expectAttributes(format.field(u"l"), {{20, sample}, {10, 1, 176}});
  EXPECT_EQ(create(FormatKind::layer, u"$a").field(u"a").trySet(1407, 3), 170);
}

TEST_F(Formats, WithoutANameAnAttributeReachesTheFieldsThatHaveIt) {
  client.trySet(1820, 5301);
  const auto format = create(FormatKind::node, u"[[@s/%f/$t]]");
  format.field().set(FieldAttr::fontStyle, 2).set(FieldAttr::constantText, u"x");
  EXPECT_EQ(format.field(u"s").get(FieldAttr::fontStyle), 2);
  EXPECT_EQ(format.field(u"t").get(FieldAttr::constantText), u"x");
  EXPECT_EQ(format.field(u"f").trySet(FieldAttr::fontStyle, 2), Result::wrongFieldKind);
  EXPECT_EQ(format.field(u"f").get(FieldAttr::kind), FieldKind::filler);
  EXPECT_EQ(format.field(u"x").trySet(FieldAttr::fontStyle, 2), Result::unknownField);
  EXPECT_EQ(format.field().tryGet(FieldAttr::fontStyle), Result::unknownField);

  const auto gauge = create(FormatKind::node, u"[[$t/>g]]");
  EXPECT_EQ(gauge.field().trySet(FieldAttr::fontStyle, 2), Result::wrongFieldKind);
  EXPECT_EQ(gauge.field(u"g").tryGet(FieldAttr::fontStyle), Result::unknownField);
  EXPECT_EQ(chart.create<FormatAttr>(FormatKind::node).field().trySet(FieldAttr::fontStyle, 2),
            Result::badLayoutDefinition);
}

TEST_F(Formats, TableColumnsAreEditedByNameAndTheOthersStay) {
  const auto format = create(FormatKind::table, u"[[$10//$0//@s]]").set(FormatAttr::effect3D, 1);
  format.field(u"10").set(FieldAttr::fontSize, 14);
  format.field(u"s").set(FieldAttr::symbolHeight, 900);
  const auto definition = [&] { return format.get(FormatAttr::layoutDefinition); };

  format.set(FormatAttr::removeColumn, u"0").set(FormatAttr::cutColumn, u"s");
  EXPECT_EQ(format.trySet(FormatAttr::insertColumn, u"10"), Result::badLayoutDefinition);
  EXPECT_EQ(format.trySet(FormatAttr::insertColumn, u"a//$b"), Result::badLayoutDefinition);
  EXPECT_EQ(format.trySet(FormatAttr::removeColumn, u""), Result::emptyText);
  EXPECT_EQ(definition(), u"[[$10]]");
  EXPECT_EQ(format.get(FormatAttr::heldColumn), u"s");

  format.set(FormatAttr::insertColumn, u"front");
  format.set(FormatAttr::insertBehind, u"front").set(FormatAttr::pasteColumn, u"again");
  EXPECT_EQ(definition(), u"[[$front//@again//$10]]");
  EXPECT_EQ(format.field(u"10").get(FieldAttr::fontSize), 14);
  EXPECT_EQ(format.field(u"front").get(FieldAttr::fontSize), 14);
  EXPECT_EQ(format.get(FormatAttr::totalHeight), 900);
  EXPECT_EQ(format.get(FormatAttr::effect3D), Effect3D::raised);
  EXPECT_EQ(format.trySet(FormatAttr::layoutDefinition, u"$a/>g"), Result::wrongFormatKind);
}

TEST_F(Formats, RowsFollowTheirFormatOnceItsSuspensionEnds) {
  const auto format = newFormat(u"$0");
  const Row row = addRow(format, {u"text"});
  const int before = row.band.get(BandAttr::rowExtent);
  format.set(FormatAttr::suspendLayout, true).set(FormatAttr::suspendLayout, true);
  format.field().set(FieldAttr::allMargins, 100);
  format.set(FormatAttr::suspendLayout, false);
  EXPECT_EQ(row.band.get(BandAttr::rowExtent), before);
  format.set(FormatAttr::suspendLayout, false);
  EXPECT_EQ(row.band.get(BandAttr::rowExtent), before + 200);
  EXPECT_EQ(format.remove(), Result::stillInUse);
}

}  // namespace
}  // namespace support
