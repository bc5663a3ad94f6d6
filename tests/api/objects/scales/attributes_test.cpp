/*
 * Checks which attribute values the chart's axes, sections, scales, ribbons, grids, value lines
 * and curves take, refuse and give back. Tables do much of the work: a row of expectReadings names
 * an attribute, its expected value and, for a failing read, the result, while a row of
 * expectAttributes names the value to write, the expected result and, where it differs, the value
 * read afterwards. The rows of a table go to one object and build on each other, so their order is
 * part of the check. Direct calls cover placing, inserting and removing, whose results depend on
 * what the object has been given so far.
 */
#include <gtest/gtest.h>

#include "support/attribute_cases.h"
#include "support/scale_chart.h"

namespace support {
namespace {

// The two refusals are not split simply into wrong ids and wrong values. In the ribbon table
// daylightSaving answers 2 with kRefused, while alwaysShowsFirstText, which takes 1, answers 2
// with kUnknown. Copy the result for the attribute at hand, not from a similar row.
constexpr int kUnknown = Result::unknownAttribute;
constexpr int kRefused = Result::outOfRange;

// Dates here are days of March 2014, so they can be compared at a glance with the march(1) and
// march(20) that the fixture hands to ScaleChart.
uint32_t march(int day) { return localTime(2014, 3, day); }

// Bases are built before members, so the initialisers of calendar, hilite and data can already use
// the finished ScaleChart. GoogleTest makes a new fixture for each test, which lets a test change
// or remove shared objects without disturbing the next one.
struct ScaleAttributes : testing::Test, ScaleChart {
  ScaleAttributes() : ScaleChart(march(1), march(20), 100, 1000) {}

  // Keeps only the result of a creation. The object that tryCreate is given is local and ends with
  // the call, so this suits kinds that are expected to fail; use create where the object is needed
  // afterwards.
  template <class Kind>
  int createResult(int32_t kind) const {
    Object<Kind> object;
    return chart.tryCreate(kind, object);
  }

  // Of an attribute that fills the caller's object.
  static int fillResult(const AnyObject& object, int32_t id, Value filled) {
    // The value goes in holding the handle of the object to fill, as row does in fillResult(scale,
    // 123, row). It is a copy, so a value written back into it does not reach the caller, who gets
    // the result alone.
    return object.tryGet(id, filled);
  }

  // Besides their proper use, hilite and data serve as objects of the wrong type: a section's
  // calendar attribute answers hilite with 11, and a ribbon's answers data with 11.
  const Object<CalendarAttr> calendar = addWorkWeek();
  const Object<HighlightAttr> hilite = addHilite(0);
  const Object<DataContainerAttr> data = addData({});
};

// A kind that can't be made gives a result that depends on the type of object, 373 for ribbon 9
// but 441 for grid 3. Kind 0 is no error for the types below; it is replaced, so that an axis made
// with 0 reads 131 and a scale made with 0 reads 133.
TEST_F(ScaleAttributes, UnknownKindsAreRefusedOrMakeThoseOfTime) {
  EXPECT_EQ(createResult<RibbonAttr>(9), 373);
  EXPECT_EQ(createResult<GridAttr>(3), 441);
  EXPECT_EQ(createResult<ValueLineAttr>(1), 620);
  EXPECT_EQ(createResult<CurveAttr>(217), 611);
  // A start or end that was never set is a failed read, 322 or 323, and not a time of 0. An axis
  // without sections, by contrast, reads firstSection as 0 with success.
  expectReadings(project.create<AxisAttr>(0), {{/*kind*/ 5, 131},
                                               {/*startTime/startValue*/ 50, 0, 322},
                                               {/*endTime/endValue*/ 51, 0, 323},
                                               {/*addSection/firstSection*/ 3, 0},
                                               {/*commaFactor*/ 12, 0, kUnknown}});
  expectReadings(project.create<SectionAttr>(0), {{/*kind*/ 6, 149},
                                                  {/*startTime/startValue*/ 50, 0, 322},
                                                  {/*endTime/endValue*/ 51, 0, 323}});
  expectReadings(chart.create<ScaleAttr>(0), {{/*kind*/ 52, 133},
                                              {/*startTime/startValue*/ 50, 0, 322},
                                              {/*endTime/endValue*/ 51, 0, 323},
                                              {/*zoomToLength*/ 8, 0, kUnknown}});
  // The kind read back need not be the number passed to create: 10 comes back as 1032.
  expectReadings(chart.create<RibbonAttr>(10), {{/*kind*/ 4, 1032}});
  expectReadings(chart.create<ValueLineAttr>(0),
                 {{/*kind*/ 15, 136}, {/*value/date*/ 5, 0, 402}, {/*isPlaced*/ 1902, 0}});
}

TEST_F(ScaleAttributes, OfAxesAndSections) {
  // The kind of an axis can be read but not written, so 147 is answered as an unknown attribute,
  // whereas the end may be moved past march(20).
  expectAttributes(axis, {{/*endTime/endValue*/ 51, march(25)}, {/*kind*/ 5, 147, kUnknown}});
  const auto later = addSection(march(10), 50);
  // On reading, these ids walk through the sections: the first row starts the walk, and each read
  // of removeSection moves one further, from section to later and then to 0 at the end. Swapping
  // rows or reading in between would break the walk.
  expectReadings(axis, {{/*addSection/firstSection*/ 3, section},
                        {/*removeSection/nextSection*/ 4, later},
                        {/*removeSection/nextSection*/ 4, 0}});
  // A unitWidth of 0 succeeds but changes nothing, hence the fourth value 7 in its row. The
  // calendar is refused with 11 if the handle is of another type, while 0 is accepted and takes
  // the calendar away.
  expectAttributes(section, {{/*timeUnit/valueUnit*/ 3, 6},
                             {/*timeUnit/valueUnit*/ 3, 4, kRefused},
                             {/*unitWidth*/ 4, 7},
                             {/*unitWidth*/ 4, 0, 0, 7},
                             {/*unitWidthTimes10000*/ 1611, 25000},
                             {/*unitWidthText*/ 1807, u"0.5"},
                             {/*marksHiddenTime*/ 1013, 1},
                             {/*marksHiddenTime*/ 1013, 2, kRefused},
                             {/*calendar*/ 1040, calendar},
                             {/*calendar*/ 1040, hilite, 11},
                             {/*calendar*/ 1040, 0},
                             {/*periodLength*/ 1188, 3600},
                             {/*periodLength*/ 1188, 0, kRefused},
                             {/*periodsPerRange*/ 1189, 24},
                             {/*periodsPerRange*/ 1189, -1, kRefused},
                             {/*endTime/endValue*/ 51, march(9), kUnknown},
                             {/*kind*/ 6, 150, kUnknown}});
  // The three width attributes show one width. The text 0.5 was written last, so the
  // ten-thousandfold reads 0.5 × 10000 = 5000, and the whole number reads 1 instead of 0. The end
  // is the march(10) at which later begins, since writing march(9) had no effect.
  expectReadings(section, {{/*unitWidthTimes10000*/ 1611, 5000},
                           {/*unitWidth*/ 4, 1},
                           {/*endTime/endValue*/ 51, march(10)}});

  const Histogram histogram = addHistogram(0, 50, 10);
  // commaFactor, unknown to the new axis of the first test, exists on this one. It takes 1000 but
  // answers 20 and 0 with 353; a ribbon of numbers answers 20 with 372, so the results are not
  // interchangeable. A negative start is allowed for values.
  expectAttributes(histogram.axis, {{/*commaFactor*/ 12, 1000},
                                    {/*commaFactor*/ 12, 20, 353},
                                    {/*commaFactor*/ 12, 0, 353},
                                    {/*endTime/endValue*/ 51, 60},
                                    {/*startTime/startValue*/ 50, -5}});
  // The same ids follow other rules than in the section of times above: marksHiddenTime refuses
  // the 1 it took there, and writing the end gives kRefused where it gave kUnknown.
  expectAttributes(histogram.section, {{/*timeUnit/valueUnit*/ 3, 5},
                                       {/*valueUnitDivisor*/ 1699, 2},
                                       {/*endTime/endValue*/ 51, 9, kRefused},
                                       {/*marksHiddenTime*/ 1013, 1, kRefused},
                                       {/*kind*/ 6, 149, kUnknown}});
  // Read after both tables, so a change to the range, unit or divisor in their rows can call for
  // another number here.
  EXPECT_EQ(histogram.cell.as<BandAttr>().get(BandAttr::rowExtent), 200);
  // The new section has no start, and adding it fails with the same 322 that reading its start
  // gives.
  EXPECT_EQ(axis.trySet(AxisAttr::addSection, project.create<SectionAttr>()), 322);
}

TEST_F(ScaleAttributes, OfScales) {
  const auto row = addRow(100);
  const auto scale = chart.create<ScaleAttr>(133);
  // Placing is tried repeatedly on the same scale, because its result tells what the scale still
  // lacks.
  const auto place = [&](const AnyObject& object, Handle cell) { return object.trySet(123, cell); };
  // Reading the cell of a scale that is not placed gives 330; zoomToLength below is refused with
  // the same number for as long as the scale has no place.
  EXPECT_EQ(fillResult(scale, 123, row), 330);
  // The cell itself is judged before the scale is complete: the one left of the row gives 325 even
  // though the axis is missing too.
  EXPECT_EQ(place(scale, leftOf(row)), 325);
  // Placing names one missing thing at a time. It gives 326 now, 322 once the next table has set
  // the axis, 323 once the start is set, and 0 when the end is there as well. Setting any of them
  // earlier would skip a step of this sequence.
  EXPECT_EQ(place(scale, row), 326);
  expectAttributes(scale, {{/*axis*/ 131, axis},
                           {/*zoomToLength*/ 8, 500, 330},
                           {/*stretchesRibbons*/ 1499, 1},
                           {/*stretchesRibbons*/ 1499, 2, kRefused},
                           {/*extendsLeft*/ 32, 1, kUnknown}});
  EXPECT_EQ(place(scale, row), 322);
  expectAttributes(scale, {{/*startTime/startValue*/ 50, march(2)}});
  EXPECT_EQ(place(scale, row), 323);
  expectAttributes(scale, {{/*endTime/endValue*/ 51, march(9)}});
  EXPECT_EQ(place(scale, row), 0);
  // Placing the scale again in the cell it already has succeeds.
  EXPECT_EQ(place(scale, row), 0);

  const auto numeric = chart.create<ScaleAttr>(151);
  // A scale of kind 151 has a readable start from the beginning, 2147483646, one less than the
  // largest int32_t, where the scale of times fails with 322.
  expectReadings(numeric, {{/*startTime/startValue*/ 50, 2147483646}, {/*spansColumn*/ 1539, 1}});
  expectAttributes(numeric, {{/*startTime/startValue*/ 50, -3},
                             {/*endTime/endValue*/ 51, 9},
                             {/*extendsLeft*/ 32, 1},
                             {/*spansColumn*/ 1539, 0},
                             {/*spansColumn*/ 1539, 2, kRefused}});
  // Neither a time row nor the cell left of a histogram will hold this scale, and the two cases
  // have results of their own, 327 and 328.
  EXPECT_EQ(place(numeric, addRow(100)), 327);
  EXPECT_EQ(place(numeric, leftOf(addHistogram(0, 5, 10).cell)), 328);
  // Kind 161 accepts writes that it does not keep: a start of 3 reads as −1, and spansColumn still
  // reads 1 after a 0. Success alone therefore doesn't show that a value was stored.
  expectAttributes(chart.create<ScaleAttr>(161), {{/*startTime/startValue*/ 50, 3, 0, -1},
                                                  {/*spansColumn*/ 1539, 0, 0, 1},
                                                  {/*stretchesRibbons*/ 1499, 1},
                                                  {9999, 1}});
  // Cell 0 takes the scale out of its row, after which reading the cell fails with 330 as it did
  // before the first placing.
  EXPECT_EQ(place(scale, 0), 0);
  EXPECT_EQ(fillResult(scale, 123, row), 330);
}

TEST_F(ScaleAttributes, RibbonsEnterAndLeaveScales) {
  const auto scale = addTimeScale();
  const auto later = addSection(march(10), 50);
  const auto ribbon = chart.create<RibbonAttr>(3);
  const auto other = chart.create<RibbonAttr>(4);
  // The neighbour defaults to 0, which is enough for places 3 and 4; place 31 needs a ribbon to
  // stand beside.
  const auto insert = [&](Handle into, Handle at, Handle what, int32_t place, Handle beside = 0) {
    return ycInsertRibbon(client, into, at, what, place, beside);
  };
  // The refusals come first, while the scale has no ribbon. Place 31 gives 2 without a neighbour
  // and 12 with other, which is not in the scale yet. Once ribbon has been inserted, the same call
  // with the two ribbons exchanged succeeds.
  EXPECT_EQ(insert(scale, section, ribbon, 5), 114);
  EXPECT_EQ(insert(scale, section, ribbon, 31), 2);
  EXPECT_EQ(insert(scale, section, ribbon, 31, other), 12);
  // A section that was not added to the axis gives 362, and a scale fresh from create gives 354
  // even for a section that was.
  EXPECT_EQ(insert(scale, project.create<SectionAttr>(), ribbon, 4), 362);
  EXPECT_EQ(insert(chart.create<ScaleAttr>(133), section, ribbon, 4), 354);
  EXPECT_EQ(insert(scale, 0, chart.create<RibbonAttr>(138), 4), 332);

  EXPECT_EQ(insert(scale, section, ribbon, 3), 0);
  EXPECT_EQ(insert(scale, section, other, 31, ribbon), 0);
  // The same ribbon may stand in several sections, so from here on it is used twice.
  EXPECT_EQ(insert(scale, later, ribbon, 4), 0);
  EXPECT_TRUE(record(scale).texts().ends_with("|Mar")) << record(scale).texts();
  // An object in use answers remove with 13. Taking the ribbon out with 0 in place of a section
  // clears it from both sections at once, since remove succeeds right after that single call.
  EXPECT_EQ(ribbon.remove(), 13);
  EXPECT_EQ(ycRemoveRibbon(client, scale, 0, ribbon), 0);
  EXPECT_EQ(ribbon.remove(), 0);
  // The ribbon other is still in the scale here. Removing the scale releases it, so the scale has
  // to go first for the last remove to succeed.
  EXPECT_EQ(scale.remove(), 0);
  EXPECT_EQ(other.remove(), 0);
}

TEST_F(ScaleAttributes, OfRibbons) {
  const auto days = chart.create<RibbonAttr>(5);
  // These are the values of a new ribbon of kind 5, read before the table below overwrites them.
  // The attribute marked as retired still has an answer of its own, 10, and not kUnknown.
  expectReadings(days, {{/*separation*/ 2, 1035},
                        {/*majorInterval*/ 1030, 7},
                        {/*textFormat*/ 17, 12},
                        {/*fontSize*/ 9, 8},
                        {/*fontName*/ 7, u"Arial"},
                        {/*referenceTime*/ 1099, 0, 402},
                        {/*retired129*/ 129, 0, 10}});
  // Several attributes have two ids, such as fontSize with 9 and 1271. Some values are translated:
  // separation 3 reads as 1035, textFormat 30 as 15 and drawEvents 7 as 1. The kind becomes 6
  // early on, and textFormat 12, the reading of the new ribbon, is refused further down. One
  // interval id checks its value and the other doesn't: −2 passes through 28, while 1030 refuses
  // 0.
  expectAttributes(days, {{/*fontColor*/ 1, 3},
                          {/*hilite*/ 3, hilite},
                          {/*hilite*/ 3, 0},
                          {/*kind*/ 4, 6},
                          {/*kind*/ 4, 9, kRefused},
                          {/*frame*/ 6, 31},
                          {/*frame*/ 6, 10101},
                          {/*frame*/ 6, 3, kRefused},
                          {/*fontName*/ 1269, u"Courier"},
                          {/*fontStyle*/ 8, 16},
                          {/*fontStyle*/ 1270, 0, kRefused},
                          {/*fontSize*/ 1271, 12},
                          {/*frame3D*/ 14, 1},
                          {/*frame3D*/ 14, 2, kRefused},
                          {/*showsFullDate*/ 15, 1},
                          {/*textFormat*/ 17, 30, 0, 15},
                          {/*textFormat*/ 17, 21},
                          {/*textFormat*/ 17, 12, kRefused},
                          {/*minimumTickDistance*/ 18, 4},
                          {/*minimumTickDistance*/ 1033, 6},
                          {/*height*/ 23, 900},
                          {/*texts*/ 25, data},
                          {/*texts*/ 1037, 0},
                          {/*uncheckedMajorInterval*/ 28, -2},
                          {/*majorInterval*/ 1030, 0, kRefused},
                          {/*minorInterval*/ 1031, 2},
                          {/*separationOrTickSide*/ 29, 2, 0, 1044},
                          {/*separationOrTickSide*/ 29, 1},
                          {/*textAlignment*/ 1034, 1039},
                          {/*textAlignment*/ 1034, 0, kRefused},
                          {/*textFit*/ 1258, 1260},
                          {/*drawEvents*/ 1635, 7, 0, 1},
                          {/*separation*/ 2, 3, 0, 1035},
                          {/*separation*/ 2, 5, kRefused},
                          {/*tickSide*/ 1036, 1044},
                          {/*tickSide*/ 1036, -3, kRefused},
                          {/*ticksWithoutText/valueMajorInterval*/ 10, 3},
                          {/*timeMinorInterval/minorTickCount*/ 11, 4},
                          {/*hourPrefix*/ 16, 1},
                          {/*timeOffset*/ 26, -43200},
                          {/*timeOffset*/ 26, 43201, kRefused},
                          {/*daylightSaving*/ 32, 0},
                          {/*daylightSaving*/ 32, 2, kRefused},
                          {/*dateFormat*/ 34, u"DD"},
                          {/*dateFormat*/ 34, u""},
                          {/*timeUnit*/ 41, 7},
                          {/*timeUnit*/ 41, 4, kRefused},
                          {/*calendar*/ 139, calendar},
                          {/*calendar*/ 139, data, 11},
                          {/*annotations*/ 1038, data},
                          {/*title*/ 1097, u"Days"},
                          {/*referenceTime*/ 1099, march(3)},
                          {/*numbering*/ 1100, 1102},
                          {/*numbering*/ 1100, 1, kRefused},
                          {/*alwaysShowsFirstText*/ 1609, 1},
                          {/*alwaysShowsFirstText*/ 1609, 2, kUnknown},
                          {/*alignsToReference*/ 1727, 1},
                          {/*alignsToReference*/ 1727, 2, kUnknown}});
  // The interval ids share their state. minorInterval was written as 2 and then id 11 as 4, so it
  // reads 4 now, and majorInterval reads 4 as well although no row wrote that number to it. The
  // order of the interval rows decides both values.
  expectReadings(days, {{/*majorInterval*/ 1030, 4}, {/*minorInterval*/ 1031, 4}});
  // An id that no table names can still succeed on a ribbon; the pane's attribute 9, in contrast,
  // is refused as unknown.
  EXPECT_EQ(days.trySet(9999), 0);

  const auto numbers = chart.create<RibbonAttr>(152);
  expectReadings(numbers, {{/*tickSide*/ 1036, -2},
                           {/*textAlignment*/ 1034, 1039},
                           {/*height*/ 23, 1000},
                           {/*ticksWithoutText/valueMajorInterval*/ 10, 10},
                           {/*fontSizeAndHeight*/ 1316, 0, kUnknown}});
  // Rules differ from those of the ribbon of days: separation 5, refused there, is taken and reads
  // as 1035, and tickSide 1044, taken there, is refused. A factor of 0 succeeds but leaves the 3
  // in place. Multiples of ten are not enough for commaFactor, as 20 shows.
  expectAttributes(numbers, {{/*separation*/ 2, 5, 0, 1035},
                             {/*separation*/ 2, 2, kRefused},
                             {/*tickSide*/ 1036, 1044, kRefused},
                             {/*ticksWithoutText/valueMajorInterval*/ 10, 0, kRefused},
                             {/*timeMinorInterval/minorTickCount*/ 11, 4},
                             {/*minorInterval*/ 1031, 2},
                             {/*commaFactor*/ 12, 1000000000},
                             {/*commaFactor*/ 12, 20, 372},
                             {/*commaFactor*/ 12, -10, 372},
                             {/*factor*/ 13, 3},
                             {/*factor*/ 13, 0, 0, 3},
                             {/*annotations*/ 1038, data},
                             {/*annotationValues*/ 1505, 1507},
                             {/*annotationValues*/ 1505, 1, kUnknown},
                             {/*numberFormat*/ 1694, u"I.DD"},
                             {/*intervalDivisor*/ 1699, 1000},
                             {/*fontSize*/ 9, 30},
                             {/*dateFormat*/ 34, u"DD", kUnknown}});
  // Effects of rows on other attributes: minorTickCount was set to 4, but minorInterval was
  // written after it and the count now reads −1. tickSide has gone from −2 to −3 although the
  // write to it was refused, and the height is still 1000 with a font size of 30.
  expectReadings(numbers, {{/*tickSide*/ 1036, -3},
                           {/*timeMinorInterval/minorTickCount*/ 11, -1},
                           {/*height*/ 23, 1000}});
}

TEST_F(ScaleAttributes, OfGridsAndLines) {
  const auto lines = chart.create<GridAttr>(1);
  const auto row = addRow(100);
  expectReadings(lines, {{/*kind*/ 10, 1},
                         {/*unit/interval*/ 2, 3},
                         {/*referenceTime*/ 1099, 0, 322},
                         {/*retired5*/ 5, 0, 10},
                         {/*labelClipped*/ 1792, 1},
                         {/*identifiable*/ 1881, 1}});
  // Limits are tried on both sides where they matter: 99 and 100 for dataIndex, 2 and 3 for
  // foldedDayLines, and a priority of −1000 against 1001. The calendar is unknown to kind 1,
  // whereas kinds 139 and 12 below take it.
  expectAttributes(lines, {{/*hilite*/ 3, hilite},
                           {/*visible*/ 25, 0},
                           {/*visible*/ 25, 2, kRefused},
                           {/*priority*/ 60, -1000},
                           {/*priority*/ 60, 1001, kRefused},
                           {/*collapseMarking*/ 1013, 1},
                           {/*collapseMarking*/ 1013, 2, kRefused},
                           {/*foldedBorders*/ 1234, 2},
                           {/*foldedDayLines*/ 1248, 2},
                           {/*foldedDayLines*/ 1248, 3, kRefused},
                           {/*dataIndex*/ 1429, 99},
                           {/*dataIndex*/ 1429, 100, kRefused},
                           {/*data*/ 1788, data},
                           {/*currentLabel*/ 1786, 3, kRefused},
                           {/*currentLabel*/ 1786, 1},
                           {/*labelHilite*/ 1291, hilite},
                           {/*labelDataIndex*/ 1787, 2},
                           {/*labelData*/ 1292, data},
                           {/*labelPlace*/ 1293, 25},
                           {/*labelPlace*/ 1293, 30, kRefused},
                           {/*labelVertical*/ 1317, 1},
                           {/*labelClipped*/ 1792, 0},
                           {/*identifiable*/ 1881, 0},
                           {/*section*/ 132, section},
                           {/*section*/ 132, 0},
                           {/*unit/interval*/ 2, 1228},
                           {/*unit/interval*/ 2, 9, kRefused},
                           {/*period*/ 4, 6},
                           {/*daylightSaving*/ 32, 1},
                           {/*referenceTime*/ 1099, march(2)},
                           {/*alignsToReference*/ 1727, 1},
                           {/*alignsToReference*/ 1727, 2, kUnknown},
                           {/*snapTarget*/ 1901, 1},
                           {/*calendar*/ 139, calendar, kUnknown},
                           {/*currentLabel*/ 1786, 0}});
  // currentLabel selects the label that the other label attributes refer to. The table filled
  // label 1 and then selected label 0, whose place and hilite nobody has set, so both read 0.
  expectReadings(lines, {{/*labelPlace*/ 1293, 0}, {/*labelHilite*/ 1291, 0}});
  // Without an area the position can't be read, which gives 404, and a cell left of the row is
  // refused with 325, as it is for a scale.
  EXPECT_EQ(fillResult(lines, 16, row), 404);
  EXPECT_EQ(lines.trySet(16, leftOf(row)), 325);
  lines.set(GridAttr::fromPosition, row)
      .set(GridAttr::toPosition, addRow(100))
      .set(GridAttr::addSection, section);
  const auto area = chart.create<RectAttr>(RectKind::cells);
  expectReadings(lines,
                 {{/*isPlaced*/ 1902, 1}, {/*firstSection*/ 8, section}, {/*nextSection*/ 9, 0}});
  // Reading 1010 fills the rectangle passed in and returns its handle. The next read through 1011
  // returns 0, because a single area was added.
  EXPECT_EQ(lines.read(1010, area).number, area);
  EXPECT_EQ(lines.read(1011, area).number, 0);
  // Removing the areas takes the grid out of the chart but leaves its own attributes alone: the
  // priority of −1000 survives. Asking for the first area now fails with 442.
  lines.set(GridAttr::removeAllAreas);
  expectReadings(lines, {{/*isPlaced*/ 1902, 0}, {/*priority*/ 60, -1000}});
  EXPECT_EQ(fillResult(lines, 1010, area), 442);

  // The number 139 has two meanings here, a kind of grid in create and the id of the calendar
  // attribute in the rows.
  expectAttributes(chart.create<GridAttr>(139), {{/*calendar*/ 139, calendar},
                                                 {/*timeUnit*/ 41, 8},
                                                 {/*timeUnit*/ 41, 4, kRefused},
                                                 {/*appearances*/ 1816, data},
                                                 {/*snapsToStarts*/ 1899, 1},
                                                 {/*snapsToEnds*/ 1900, 1}});
  expectAttributes(chart.create<GridAttr>(12),
                   {{/*calendar*/ 139, calendar}, {/*calendar*/ 139, data, 11}});
  // unit/interval depends on the kind: for this grid it is a number that must not be 0, while the
  // grid of kind 1 above takes 1228 and refuses 9.
  expectAttributes(chart.create<GridAttr>(2), {{/*unit/interval*/ 2, 5},
                                               {/*unit/interval*/ 2, 0, kRefused},
                                               {/*divisor*/ 1699, 2},
                                               {/*divisor*/ 1699, 0, kRefused}});
  expectAttributes(chart.create<GridAttr>(1196), {{/*rowCalendar*/ 1040, calendar},
                                                  {/*rowCalendar*/ 1040, data, 11},
                                                  {/*rowHeight*/ 1197, 300}});
  expectAttributes(
      chart.create<ValueLineAttr>(136),
      {{/*value/date*/ 5, march(4)}, {/*snapTarget*/ 1901, 1}, {/*dateField*/ 1910, 20003}});
  // A line that holds a number has neither a snap target nor a date field; both writes give 620,
  // the same result as creating a value line of an impossible kind.
  expectAttributes(
      chart.create<ValueLineAttr>(156),
      {{/*value/date*/ 5, -4}, {/*snapTarget*/ 1901, 1, 620}, {/*dateField*/ 1910, 3, 620}});
}

TEST_F(ScaleAttributes, OfCurves) {
  const auto curve = chart.create<CurveAttr>(215);
  const auto other = chart.create<CurveAttr>(214);
  const auto cell = addHistogram(0, 5, 10).cell;
  expectReadings(
      curve,
      {{/*stepUnit*/ 41, 5}, {/*operationOrder*/ 1334, u"CMDAS"}, {/*lowestValue*/ 1354, 0}});
  // The curve isn't placed yet, and three attributes that fill an object fail in three different
  // ways for the same histogram cell.
  EXPECT_EQ(fillResult(curve, 123, cell), 612);
  EXPECT_EQ(fillResult(curve, 1516, cell), 614);
  EXPECT_EQ(fillResult(curve, 1696, cell), 11);
  // fillReference takes a number such as 131 or another curve, but refuses the curve itself and an
  // object that is no curve. The kind may change from 215 to 216, while 217 is refused here as it
  // is in create.
  expectAttributes(curve, {{/*hilite*/ 3, hilite},
                           {/*secondHilite*/ 1335, hilite},
                           {/*markType*/ 5, 3},
                           {/*markType*/ 1182, 2, kRefused},
                           {/*visible*/ 25, 0},
                           {/*stepUnit*/ 41, 8},
                           {/*stepUnit*/ 41, 4, kRefused},
                           {/*priority*/ 60, -1000},
                           {/*priority*/ 60, 1001, kRefused},
                           {/*times*/ 210, data},
                           {/*values*/ 211, data},
                           {/*stackedOn*/ 212, other},
                           {/*fillReference*/ 213, 131},
                           {/*fillReference*/ 213, other},
                           {/*fillReference*/ 213, curve, kRefused},
                           {/*fillReference*/ 213, data, kRefused},
                           {/*secondFillReference*/ 1327, other},
                           {/*secondFillReference*/ 1327, 0},
                           {/*kind*/ 214, 216},
                           {/*kind*/ 214, 217, kRefused},
                           {/*accumulates*/ 1329, 1},
                           {/*multiplier*/ 1330, -2},
                           {/*divisor*/ 1331, -3},
                           {/*divisor*/ 1331, 0, kRefused},
                           {/*addend*/ 1332, 4},
                           {/*subtrahend*/ 1333, 5},
                           {/*operationOrder*/ 1334, u"AS"},
                           {/*sortsPoints*/ 1336, 1},
                           {/*period*/ 1337, 1344},
                           {/*period*/ 1337, 3, kRefused},
                           {/*fillMode*/ 1350, 1353},
                           {/*pointsFromContainers*/ 1367, 0},
                           {/*unitsPerStep*/ 1378, 2},
                           {/*unitsPerStep*/ 1378, -1, kRefused}});
  // Neither a time row nor the cell left of a histogram can hold a curve.
  EXPECT_EQ(curve.trySet(123, addRow(100)), 344);
  EXPECT_EQ(curve.trySet(123, leftOf(cell)), 381);
  // Two curves may refer to each other. The reference makes curve count as used, so remove answers
  // 13, and its own reference still reads other: neither the refused writes in the table nor the
  // failed remove has changed it.
  other.set(CurveAttr::fillReference, curve);
  EXPECT_EQ(curve.remove(), 13);
  expectReadings(curve, {{/*fillReference*/ 213, other}});
  EXPECT_EQ(ycModifyCurveData(client, curve, 1363, 5, 6, data, 1), kRefused);
  EXPECT_EQ(ycModifyCurveData(client, curve, 1364, data, data, 0, 1), 111);
}

}  // namespace
}  // namespace support
