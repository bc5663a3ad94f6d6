/*
 * Checks formats, which lay out the content of nodes, boxes, layers and table rows, and the fields
 * in them. The first two tests run tables of cases in order on one object: a case gives an
 * attribute's number, the value to set, the expected code (0 if left out) and, where it differs,
 * the value read afterwards. The others work on definitions such as [[$10//@s]], in which the sign
 * before a name tells the field's kind, and check which fields, columns and rows a change reaches.
 */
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
  // Taken before there is a definition, so asking for the first or the next field name fails with
  // a code of its own, 180 or 179. The last three attributes are refused with 4 because a node
  // format lacks them; labelHeight, for one, is accepted by the layer format below.
  expectReadings(format, {{/*kind*/ 11, 1},
                          {/*frameShape*/ 7, 2},
                          {/*shadowColor*/ 9, 8},
                          {/*pileSeparationColor*/ 32, 1},
                          {/*portsAtFrame*/ 17, 1},
                          {/*markType*/ 1180, 3},
                          {/*totalWidth*/ 1076, 0},
                          {/*firstFieldName*/ 12, 0, 180},
                          {/*nextFieldName*/ 13, 0, 179},
                          {/*allMargins*/ 27, 0, 4},
                          {/*sizesColumns*/ 35, 0, 4},
                          {/*labelHeight*/ 39, 0, 4}});
  // The two bad definitions, one with an open bracket and one without a separator, leave the empty
  // [[]]. The third is accepted and read back with its outer brackets. A code of 0 doesn't mean
  // that the value was taken as given: stateSymbolMode 3 and innerFrame 7 both read as 1. Some
  // attributes have two numbers, such as 3 and 1185 for the left margin, and the later case is the
  // one in effect below.
  expectAttributes(format, {{/*layoutDefinition*/ 1, u"($a", 172, u"[[]]"},
                            {/*layoutDefinition*/ 1, u"$a$b", 173, u"[[]]"},
                            {/*layoutDefinition*/ 1, u"$a/$b", 0, u"[[$a/$b]]"},
                            {/*topMargin*/ 2, 1},
                            {/*topMargin*/ 1184, 10},
                            {/*leftMargin*/ 3, 2},
                            {/*leftMargin*/ 1185, 20},
                            {/*rightMargin*/ 4, 3},
                            {/*rightMargin*/ 1186, 30},
                            {/*bottomMargin*/ 5, 4},
                            {/*bottomMargin*/ 1187, 40},
                            {/*frameShape*/ 7, 5, 5},
                            {/*frameShape*/ 7, 14, 5},
                            {/*frameShape*/ 7, 22, 5},
                            {/*frameShape*/ 7, 21},
                            {/*frameShape*/ 7, 2},
                            {/*lineThickness*/ 6, 20},
                            {/*shadow*/ 8, 1},
                            {/*shadowColor*/ 9, 3},
                            {/*doubleFrame*/ 10, 1},
                            {/*effect3D*/ 14, 1},
                            {/*portsAtFrame*/ 17, 0},
                            {/*title*/ 21, u"title"},
                            {/*pileDepth*/ 31, 2},
                            {/*pileSeparationColor*/ 32, 4},
                            {/*shadowForm*/ 36, 1, 5},
                            {/*shadowForm*/ 36, 7},
                            {/*markType*/ 1180, 1152},
                            {/*noFieldPorts*/ 1402, 1},
                            {/*stateSymbolMode*/ 1601, 3, 0, 1},
                            {/*innerFrame*/ 1830, 0},
                            {/*innerFrame*/ 1830, 7, 0, 1},
                            {/*userValue*/ 200, 77},
                            {/*sizesColumns*/ 35, 1, 4},
                            {/*labelDistribution*/ 1569, 0, 4},
                            {/*separationLines*/ 1160, 1}});
  // These depend on the cases above. With separationLines on, the "/" that was set reads as "//".
  // The names are walked in order: first a, then b, then an empty text at the end. The total width
  // of 1730 includes the margins set last, 20 on the left and 30 on the right.
  expectReadings(format, {{/*pileOffset*/ 37, 600},
                          {/*layoutDefinition*/ 1, u"[[$a//$b]]"},
                          {/*fieldCount*/ 1313, 2},
                          {/*firstFieldName*/ 12, u"a"},
                          {/*nextFieldName*/ 13, u"b"},
                          {/*nextFieldName*/ 13, u""},
                          {/*totalWidth*/ 1076, 20 + 200 + 2 * 140 + 1200 + 30}});
  // Once the format is labelled, a left margin of 0 is accepted but reads as 1240, so this must
  // come after the width above.
  expectAttributes(
      format, {{/*labelled*/ 20, 1}, {/*leftMargin*/ 1185, 0, 0, 1240}, {/*pileOffset*/ 37, 50}});

  // A layer format has label attributes that the node format refused with 4, and refuses values
  // out of range with 5.
  expectAttributes(chart.create<FormatAttr>(FormatKind::layer),
                   {{/*labelHeight*/ 39, 2},
                    {/*labelHeight*/ 39, 0, 5},
                    {/*labelWidth*/ 40, 2},
                    {/*labelDistribution*/ 1569, 1572},
                    {/*labelDistribution*/ 1569, 0},
                    {/*labelDistribution*/ 1569, 1, 5},
                    {/*dividesHeightAmongLines*/ 1781, 0}});
  Object<FormatAttr> none;
  EXPECT_EQ(chart.tryCreate(5, none), Result::wrongFormatKind);
}

TEST_F(Formats, AttributesOfFields) {
  // One field for each of four signs: t is a text, s a symbol, f a filler and l a legend.
  const auto format = create(FormatKind::box, u"[[$t/@s/%f/&l]]");
  const auto symbol = project.create<SymbolAttr>(1);
  const auto highlight = chart.create<HighlightAttr>();
  // A field refuses an attribute with a code that depends on the reason: here 10, 32 and 4 for
  // different attributes that can't be used in a box's text, and 176 for the node of a legend,
  // which this field isn't.
  expectReadings(format.field(u"t"), {{/*fontName*/ 7, u"Arial"},
                                      {/*fontSize*/ 9, 10},
                                      {/*fontStyle*/ 8, 1},
                                      {/*fontColor*/ 14, 8},
                                      {/*kindToo/allMargins*/ 27, 1},
                                      {/*fillColor*/ 1125, 0},
                                      {/*expandedSymbol*/ 1433, -9999},
                                      {/*stateSymbolSize*/ 1442, -9999},
                                      {/*retired*/ 11, 0, 10},
                                      {/*retiredOfTexts*/ 31, 0, 32},
                                      {/*retiredInBoxes*/ 21, 0, 10},
                                      {/*retiredInNodes*/ 17, 0, 4},
                                      {/*legendNode*/ 20, 0, 176},
                                      {/*numberOffset*/ 1420, 0, 4}});
  // Where an attribute comes twice, the refused value is mostly tried before a valid one, which
  // then stays in effect. Three cases are accepted without taking the value: showsTree 2 reads as
  // 0, stateSymbolMode 2 as 1, and a rotation of 360 leaves the 90 set before it. The graphic
  // takes a symbol and refuses a highlight, while the tree's line takes the highlight.
  expectAttributes(format.field(u"t"), {{/*priority*/ 1, 5},
                                        {/*topMargin*/ 2, 1},
                                        {/*leftMargin*/ 1185, 2},
                                        {/*rightMargin*/ 1186, 3},
                                        {/*bottomMargin*/ 5, 4},
                                        {/*dataField*/ 6, 10003},
                                        {/*dataField*/ 6, -2},
                                        {/*fontName*/ 1269, u"Courier"},
                                        {/*fontStyle*/ 8, 17, 5},
                                        {/*fontStyle*/ 1270, 16},
                                        {/*fontSize*/ 1271, 24},
                                        {/*width*/ 10, 900},
                                        {/*lineCount*/ 12, 3},
                                        {/*lineSpacing*/ 13, 423},
                                        {/*fontColor*/ 14, 3},
                                        {/*constantText*/ 15, u"text"},
                                        {/*wordWrap*/ 19, 2, 5},
                                        {/*wordWrap*/ 19, 0},
                                        {/*verticalAlignment*/ 25, 0, 5},
                                        {/*verticalAlignment*/ 25, -1},
                                        {/*horizontalAlignment*/ 26, 0, 5},
                                        {/*horizontalAlignment*/ 26, -2},
                                        {/*overflow*/ 32, 3, 5},
                                        {/*overflow*/ 32, 2},
                                        {/*dateFormat*/ 34, u"DD.MM."},
                                        {/*fillColors*/ 100, 3},
                                        {101, 0},
                                        {/*fillColors*/ 102, 5},
                                        {/*patternBackgroundColor*/ 1827, 6},
                                        {/*userValue*/ 200, 9},
                                        {/*graphic*/ 1026, symbol},
                                        {/*graphic*/ 1026, highlight, 2},
                                        {/*userText*/ 1117, u"note"},
                                        {/*repeatText*/ 1126, 1},
                                        {/*repeatDistance*/ 1127, -10},
                                        {/*markType*/ 1180, 3},
                                        {/*cutMode*/ 1229, 1236},
                                        {/*levelField*/ 1306, 20001},
                                        {/*levelOffset*/ 1307, 1},
                                        {/*indentWidth*/ 1308, 400},
                                        {/*symbolDataField*/ 1309, -2, 5},
                                        {/*symbolDataField*/ 1309, 4},
                                        {/*minLineCount*/ 1406, 2},
                                        {/*maxLineCount*/ 1407, 5},
                                        {/*showsTree*/ 1432, 2, 0, 0},
                                        {/*showsTree*/ 1432, 1},
                                        {/*expandedSymbol*/ 1433, symbol},
                                        {/*collapsedSymbol*/ 1434, 0},
                                        {/*collapsedSymbol*/ 1434, -9999},
                                        {/*treeKeepsFrame*/ 1436, 1},
                                        {/*stateSymbolSize*/ 1442, -1, 5},
                                        {/*stateSymbolSize*/ 1442, 250},
                                        {/*treeLineHilite*/ 1446, highlight},
                                        {/*smallestFontSize*/ 1568, 6},
                                        {/*editable*/ 1574, 0},
                                        {/*stateSymbolMode*/ 1601, 2, 0, 1},
                                        {/*expandsPagePlaceholders*/ 1615, 1},
                                        {/*fillPattern*/ 1631, 1276},
                                        {/*rotation*/ 1638, 90},
                                        {/*rotation*/ 1638, 360, 0, 90},
                                        {/*chartTextEntry*/ 1824, 10, 5},
                                        {/*chartTextEntry*/ 1824, 9},
                                        {/*symbolWidth*/ 28, 1, 176},
                                        {/*retired*/ 11, 1, 4},
                                        {/*kind*/ 1163, 3, 5}});
  // Read through other numbers or after later cases: fillColor gives the 3 set first among the
  // fill colors, and lineCount gives 2, the later minLineCount, instead of the 3 it was set to.
  expectReadings(
      format.field(u"t"),
      {{/*lineSpacingPercent*/ 1161, 50}, {/*lineCount*/ 12, 2}, {/*fillColor*/ 1403, 3}});
  // The data field -2, which the text accepted, is refused for a symbol. A graphics file that
  // can't be found gives 641 and leaves the name empty. The kind is changed near the end, because
  // constantText and priority have to be refused while the field is still a symbol.
  expectAttributes(format.field(u"s"), {{/*dataField*/ 6, -2, 5},
                                        {/*dataField*/ 6, 2},
                                        {/*width*/ 10, 300},
                                        {/*symbolWidth*/ 28, 400},
                                        {/*symbolHeight*/ 29, 500},
                                        {/*symbolHeight*/ 1006, 600},
                                        {/*graphicWidth*/ 1004, 70},
                                        {/*graphicHeight*/ 1005, 80},
                                        {/*graphicsFile*/ 30, u"no such file", 641, u""},
                                        {/*markedGraphic*/ 44, symbol},
                                        {/*unmarkedGraphic*/ 45, symbol},
                                        {/*graphic*/ 1026, symbol},
                                        {/*indentWidth*/ 1308, 200},
                                        {/*constantText*/ 15, u"text", 176},
                                        {/*priority*/ 1, 5, 176},
                                        {/*kind*/ 1163, 1},
                                        {/*width*/ 10, 400}});

  const auto sample = project.create<NodeAttr>(NodeKind::legend);
  // Without a sample the legend field answers 111 for its node and 211 for its link. A standard
  // node is refused with 110; a node made as a legend is accepted.
  expectReadings(format.field(u"l"),
                 {{/*kind*/ 1163, 6}, {/*legendNode*/ 20, 0, 111}, {/*legendLink*/ 1072, 0, 211}});
  EXPECT_EQ(format.field(u"l").trySet(20, project.create<NodeAttr>(NodeKind::standard)), 110);
  expectAttributes(format.field(u"l"), {{/*legendNode*/ 20, sample}, {/*width*/ 10, 1, 176}});
  // 1407 is maxLineCount, which the box's text took above; in a layer format it is refused.
  EXPECT_EQ(create(FormatKind::layer, u"$a").field(u"a").trySet(1407, 3), 170);
}

TEST_F(Formats, WithoutANameAnAttributeReachesTheFieldsThatHaveIt) {
  client.trySet(1820, 5301);
  const auto format = create(FormatKind::node, u"[[@s/%f/$t]]");
  // The font style reaches s and t and passes over the filler, which has none; the constant text
  // reaches t. Only naming the filler makes the same call fail.
  format.field().set(FieldAttr::fontStyle, 2).set(FieldAttr::constantText, u"x");
  EXPECT_EQ(format.field(u"s").get(FieldAttr::fontStyle), 2);
  EXPECT_EQ(format.field(u"t").get(FieldAttr::constantText), u"x");
  EXPECT_EQ(format.field(u"f").trySet(FieldAttr::fontStyle, 2), Result::wrongFieldKind);
  EXPECT_EQ(format.field(u"f").get(FieldAttr::kind), FieldKind::filler);
  EXPECT_EQ(format.field(u"x").trySet(FieldAttr::fontStyle, 2), Result::unknownField);
  // A reading needs the name of one field, even where setting does without.
  EXPECT_EQ(format.field().tryGet(FieldAttr::fontStyle), Result::unknownField);

  const auto gauge = create(FormatKind::node, u"[[$t/>g]]");
  // With a gauge in the format the unnamed call is refused, although $t alone could take a font
  // style.
  EXPECT_EQ(gauge.field().trySet(FieldAttr::fontStyle, 2), Result::wrongFieldKind);
  EXPECT_EQ(gauge.field(u"g").tryGet(FieldAttr::fontStyle), Result::unknownField);
  // A format that was never given a definition has no fields to reach.
  EXPECT_EQ(chart.create<FormatAttr>(FormatKind::node).field().trySet(FieldAttr::fontStyle, 2),
            Result::badLayoutDefinition);
}

TEST_F(Formats, TableColumnsAreEditedByNameAndTheOthersStay) {
  const auto format = create(FormatKind::table, u"[[$10//$0//@s]]").set(FormatAttr::effect3D, 1);
  // The font size of one column and the symbol height of another show below which properties new
  // and pasted columns carry.
  format.field(u"10").set(FieldAttr::fontSize, 14);
  format.field(u"s").set(FieldAttr::symbolHeight, 900);
  const auto definition = [&] { return format.get(FormatAttr::layoutDefinition); };

  // Removing drops a column for good, while cutting keeps it with the format to be pasted later.
  format.set(FormatAttr::removeColumn, u"0").set(FormatAttr::cutColumn, u"s");
  // Refused are a name that is already there, a text that holds more than one column, and an empty
  // name. The definition read afterwards shows that none of them changed anything.
  EXPECT_EQ(format.trySet(FormatAttr::insertColumn, u"10"), Result::badLayoutDefinition);
  EXPECT_EQ(format.trySet(FormatAttr::insertColumn, u"a//$b"), Result::badLayoutDefinition);
  EXPECT_EQ(format.trySet(FormatAttr::removeColumn, u""), Result::emptyText);
  EXPECT_EQ(definition(), u"[[$10]]");
  EXPECT_EQ(format.get(FormatAttr::heldColumn), u"s");

  format.set(FormatAttr::insertColumn, u"front");
  // insertBehind names the place for the next paste. Without it, front went to the beginning. The
  // held column s comes back as a symbol under its new name, again, so the result is front, again,
  // 10.
  format.set(FormatAttr::insertBehind, u"front").set(FormatAttr::pasteColumn, u"again");
  EXPECT_EQ(definition(), u"[[$front//@again//$10]]");
  EXPECT_EQ(format.field(u"10").get(FieldAttr::fontSize), 14);
  // The new column has taken over the font size of 10, the one column left when it was inserted.
  EXPECT_EQ(format.field(u"front").get(FieldAttr::fontSize), 14);
  // This is the symbol height given to s before it was cut, so the pasted column has kept it.
  EXPECT_EQ(format.get(FormatAttr::totalHeight), 900);
  EXPECT_EQ(format.get(FormatAttr::effect3D), Effect3D::raised);
  // A table format takes no gauge.
  EXPECT_EQ(format.trySet(FormatAttr::layoutDefinition, u"$a/>g"), Result::wrongFormatKind);
}

TEST_F(Formats, RowsFollowTheirFormatOnceItsSuspensionEnds) {
  const auto format = newFormat(u"$0");
  const Row row = addRow(format, {u"text"});
  const int before = row.band.get(BandAttr::rowExtent);
  // Suspensions are counted: after two of them the first release leaves the row as it was, and the
  // second brings the new extent.
  format.set(FormatAttr::suspendLayout, true).set(FormatAttr::suspendLayout, true);
  format.field().set(FieldAttr::allMargins, 100);
  format.set(FormatAttr::suspendLayout, false);
  EXPECT_EQ(row.band.get(BandAttr::rowExtent), before);
  format.set(FormatAttr::suspendLayout, false);
  // A margin of 100 above and another below make the row 200 higher.
  EXPECT_EQ(row.band.get(BandAttr::rowExtent), before + 200);
  EXPECT_EQ(format.remove(), Result::stillInUse);
}

}  // namespace
}  // namespace support
