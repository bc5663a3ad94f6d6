/*
 * Checks the boxes of a chart: their attributes by number, the colours and marks of their fields,
 * the cells they span, groups that open and close, and what keeps a box from being removed. The
 * fixture gives its tests a new chart with one box in row 2. Expectations inside a test follow
 * from the calls before them, so the order of steps matters. Layout is judged from the extents of
 * bands, and colour in one test from painted pixels.
 */
#include <gtest/gtest.h>

#include "scratch_folder.h"
#include "support/attribute_cases.h"
#include "support/gantt.h"
#include "vocabulary/container.h"
#include "vocabulary/data.h"
#include "vocabulary/format.h"
#include "vocabulary/highlight.h"

namespace support {
namespace {

struct Boxes : testing::Test {
  const Gantt gantt{5};
  // Declared after gantt, which has to exist when the row is added.
  const Object<BoxAttr> box = gantt.addTableRow(2, u"Design");

  int heightOf(int row) const {
    return gantt.cell(Gantt::tableColumn, row).as<BandAttr>().get(BandAttr::rowExtent);
  }
  // The position starts as cell 1, 1 and serves as a container: read fills it with a cell of the
  // box, and ycGetPosition turns it into column and row. Attribute 16 gives the first cell of the
  // span and 17 the last.
  std::pair<int, int> cellOf(const Object<BoxAttr>& of, int32_t attribute) const {
    const auto position = gantt.cell(1, 1);
    of.read(attribute, position);
    std::pair<int, int> cell;
    check(ycGetPosition(gantt.client, 0, position, int(Coordinates::bandNumbers), &cell.first,
                        &cell.second));
    return cell;
  }
};

TEST_F(Boxes, Attributes) {
  const auto look = gantt.look(0x102030);
  const auto graphic = gantt.project.create<GraphicAttr>();
  expectReadings(box, {{/*format*/ 4, gantt.tableFormat},
                       {/*mode*/ 1154, 2},
                       {/*isPlaced*/ 1902, 1},
                       {/*frame*/ 129, 0},
                       {/*hilite*/ 1169, 0},
                       {/*firstHilite*/ 18, 0},
                       {/*blinkHilite*/ 1448, 0, 186},
                       {/*markType*/ 11, 4},
                       {/*groupState*/ 1437, 1},
                       {/*titleDateFormat*/ 34, u"", 4},
                       {/*numbering*/ 1191, 0, 4},
                       {/*firstContainer*/ 1064, 0}});
  // The entries depend on their order: replaceHilites puts look on the box, so adding it again
  // answers 184, and removing it then succeeds.
  expectAttributes(box, {{/*dataContainer*/ 3, gantt.record(0, 1)},
                         {/*dataContainerIndex*/ 1429, 1},
                         {/*dataContainer*/ 1788, gantt.record(0, 1)},
                         {/*separatorColor*/ 5, 2},
                         {/*fillColor*/ 8, 3},
                         {/*fillColor*/ 1125, 4},
                         {/*lineColor*/ 14, 5},
                         {/*lineType*/ 15, 3},
                         {/*lineType*/ 15, 99, 5},
                         {/*replaceHilites*/ 1701, look},
                         {/*replaceHilites*/ 1701, graphic, 2},
                         {/*addHilite*/ 1174, look, 184},
                         {/*removeHilite*/ 1175, look},
                         {/*blinkHilite*/ 1448, look},
                         {/*backgroundGraphic*/ 1057, graphic},
                         {/*backgroundGraphic*/ 1057, 0},
                         {/*markType*/ 11, 3},
                         {/*markType*/ 1182, 5, 5},
                         {/*bandMarking*/ 1903, 1904},
                         {/*bandMarking*/ 1903, 1, 5},
                         {/*visible*/ 25, 0},
                         {/*visible*/ 25, 2, 5},
                         {/*visibleUnpainted*/ 1842, 1},
                         {/*priority*/ 60, 1000},
                         {/*priority*/ 60, -1000},
                         {/*priority*/ 60, 1001, 5},
                         {/*priority*/ 60, 0},
                         {/*groupState*/ 1437, 1599, 0, 2},
                         {/*groupState*/ 1437, 1600, 0, 1},
                         {/*groupState*/ 1437, 3, 5},
                         {/*expandSymbolMode*/ 1601, 6, 0, 2},
                         {/*stored1702*/ 1702, 7, 0, 1},
                         {/*editValue*/ 1560, 1, 32},
                         {9, 1, 4}});
  // The list last stored 0 in visible, since 2 was refused, and then wrote 1 to visibleUnpainted,
  // which makes visible read as true again.
  EXPECT_EQ(box.get(BoxAttr::visible), true);
  EXPECT_EQ(ycSetBoxPtrAttr(gantt.client, box, 1560, 1LL << 40), 0);
  EXPECT_EQ(gantt.chart.create<BoxAttr>(7).get(BoxAttr::mode), BoxMode::free);
}

TEST_F(Boxes, MarkAndColourTheirFields) {
  box.set(BoxAttr::activeField, {MarkType::inverted, u"00"}).set(BoxAttr::editField, {1, u"00"});
  EXPECT_EQ(box.read(1192, u"00").number, 1811);
  box.set(BoxAttr::editField, {0, u"00"});
  EXPECT_EQ(box.read(1447, u"00").number, 2);
  EXPECT_EQ(box.trySet(7, {2, u"other"}), 174);

  box.set(BoxAttr::activeField, {MarkType::none, u"00"});
  // 30 colours a single field. 31 answers the first coloured field with its name, and 32 goes on
  // to the next; here there is none, so the 77 passed in comes back.
  EXPECT_EQ(box.trySet(30, {Color::red, u"00"}), 0);
  EXPECT_EQ(box.read(31), Value(Color::red, u"00"));
  EXPECT_EQ(box.read(32, 77), Value(77)) << "the end leaves the number alone";
  const auto red = gantt.paint().boxOf(0xFF0000);
  ASSERT_TRUE(red);
  EXPECT_NEAR(red->right, 100, 2) << "as wide as its column";
  // Row 2 follows one row of 30 pixels, so it runs from 30 to 60.
  EXPECT_NEAR(red->top, 30, 2);
  EXPECT_NEAR(red->bottom, 60, 2);
}

TEST_F(Boxes, AColourOfOneBoxReachesNoOther) {
  const auto other = gantt.addTableRow(3, u"Build");
  box.set(BoxAttr::fillColor, Color::red);
  EXPECT_NE(other.get(BoxAttr::fillColor), Color::red);
}

TEST_F(Boxes, NewOnesStartLikeTheTemplate) {
  // Handle 0 stands for the template. A new box starts with its values but does not stay tied to
  // it: the blue set below leaves the template red.
  const auto model = gantt.client.object<BoxAttr>(0);
  model.set(BoxAttr::fillColor, Color::red).set(BoxAttr::format, gantt.tableFormat);
  EXPECT_EQ(model.trySet(BoxAttr::placeAt, gantt.cell(1, 3)), Result::wrongClass);
  const auto made = gantt.chart.create<BoxAttr>(BoxMode::inRow);
  EXPECT_EQ(made.get(BoxAttr::format), gantt.tableFormat);
  EXPECT_EQ(made.get(BoxAttr::fillColor), Color::red);
  made.set(BoxAttr::fillColor, Color::blue);
  check(made.remove());
  EXPECT_EQ(made.trySet(BoxAttr::fillColor, Color::green), Result::ok)
      << "a dead handle is ignored";
  EXPECT_EQ(model.get(BoxAttr::fillColor), Color::red);
}

TEST_F(Boxes, SpanTheCellsThatTheyAreGiven) {
  // With two more columns in front, the time band is column 4.
  for (int i = 0; i < 2; ++i) {
    check(
        ycInsertBand(gantt.client, gantt.chart, int(BandKind::column), int(Placement::atStart), 0));
  }
  const auto other = gantt.chart.create<BoxAttr>(BoxMode::inRow);
  // The span needs a first cell before it can be extended.
  EXPECT_EQ(other.trySet(17, gantt.cell(2, 3)), 192);
  EXPECT_EQ(other.trySet(16, gantt.cell(4, 3)), 220) << "the time band";
  EXPECT_EQ(gantt.chart.create<BoxAttr>(BoxMode::free).trySet(16, gantt.cell(2, 3)), 194);

  // Keeps the columns that the moves below leave empty, so that the column numbers stay the same.
  gantt.chart.set(ChartAttr::deletesEmptyColumns, false);
  other.set(BoxAttr::placeAt, gantt.cell(2, 3)).set(BoxAttr::extendTo, gantt.cell(3, 3));
  EXPECT_EQ(cellOf(other, 17), std::pair(3, 3));
  // The new end lies to the left of the cell given with placeAt. That cell stays in the span, so
  // column 2 becomes its last and column 1 its first.
  other.set(BoxAttr::extendTo, gantt.cell(1, 3));
  EXPECT_EQ(cellOf(other, 16), std::pair(1, 3));
  EXPECT_EQ(cellOf(other, 17), std::pair(2, 3));
  other.set(BoxAttr::placeAt, gantt.cell(3, 3));
  EXPECT_EQ(cellOf(other, 16), std::pair(3, 3)) << "its row was not deleted in between";

  // 0 takes the box out of its cells. Asking for its first cell then answers 191, and columns 1
  // and 2 are empty.
  other.set(BoxAttr::placeAt, 0);
  Value position = gantt.cell(1, 1);
  EXPECT_EQ(other.tryGet(16, position), 191);
  for (const int column : {1, 2}) {
    EXPECT_TRUE(gantt.cell(column, 2).as<BandAttr>().get(BandAttr::columnIsEmpty));
  }
}

TEST(BoxGroups, StayCollapsedWhenTheirParentOpens) {
  std::vector<Object<BoxAttr>> boxes;
  const Gantt chart(5);
  // The texts given to the rows below are their name entries, which thereby serve as levels.
  chart.tableFormat.field(u"00").set(FieldAttr::levelField, Gantt::nameEntry);
  for (const char16_t* level : {u"1", u"2", u"3", u"2", u"1"}) {
    boxes.push_back(chart.addTableRow(2 + int(boxes.size()), level));
  }
  // One character for each of the rows 2 to 6, x for a height above zero. With the levels 1, 2, 3,
  // 2, 1, closing the second box hides the third, and closing the first hides the three after it.
  const auto shown = [&] {
    std::string rows;
    for (int row = 2; row <= 6; ++row) {
      rows += chart.cell(1, row).as<BandAttr>().get(BandAttr::rowExtent) > 0 ? 'x' : '-';
    }
    return rows;
  };
  boxes[1].set(BoxAttr::groupState, GroupState::collapsed);
  EXPECT_EQ(shown(), "xx-xx");
  boxes[0].set(BoxAttr::groupState, GroupState::collapsed);
  EXPECT_EQ(shown(), "x---x");
  boxes[0].set(BoxAttr::groupState, GroupState::expanded);
  EXPECT_EQ(shown(), "xx-xx");
  boxes[1].set(BoxAttr::groupState, GroupState::expanded);
  EXPECT_EQ(shown(), "xxxxx");
}

TEST_F(Boxes, TheirRowGrowsWithTheirFormat) {
  const auto tall = gantt.chart.create<FormatAttr>(FormatKind::table);
  tall.set(FormatAttr::layoutDefinition, u"[[$00]]").field(u"00").set(FieldAttr::topMargin, 2000);
  box.set(BoxAttr::format, tall);
  EXPECT_GT(heightOf(2), 2000);
  // Going back to the first format must also give back the height, so the row does not keep its
  // largest size.
  box.set(BoxAttr::format, gantt.tableFormat);
  EXPECT_EQ(heightOf(2), Gantt::rowHeight);
}

TEST_F(Boxes, OneThatARecordKeepsBeyondItsChartCanBeSaved) {
  // The record's entry still refers to the box once the chart is gone, and saving the project has
  // to cope with that.
  check(ycWriteDCEntry(gantt.client, gantt.record(0, 1), 5, int(EntryCode::object), box, nullptr));
  check(gantt.chart.remove());
  const ScratchFolder folder;
  const std::u16string file = (folder / "kept_box.ycp").u16string();
  EXPECT_EQ(ycSaveProject(gantt.client, gantt.project, file.c_str()), Result::ok);
}

TEST_F(Boxes, OneThatAContainerShowsIsNotDeleted) {
  const auto container = gantt.chart.create<ContainerAttr>(ContainerKind::rectangle);
  container.set(ContainerAttr::object, box);
  check(ycInsertOC(gantt.client, container));
  EXPECT_EQ(box.remove(), Result::stillInUse);
  // The refused removal must leave the box whole, so it is painted and read afterwards. Removing
  // the container then frees it.
  gantt.paint();
  EXPECT_EQ(box.get(BoxAttr::format), gantt.tableFormat);
  check(container.remove());
  EXPECT_EQ(box.remove(), Result::ok);
}

}  // namespace
}  // namespace support
