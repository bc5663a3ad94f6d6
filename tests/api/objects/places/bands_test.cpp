/*
 * Changes rows, columns, frames and areas of a Gantt chart through their attributes, then checks
 * the sizes read back and the pixels of a painted picture. Bands are addressed through other
 * handles: a cell position, a rectangle or a collection is used as a band and passes the attribute
 * on to the rows or columns it covers. Row 1 is the scale, so contents begin at row 2. The picture
 * tests count on rows 30 pixels high and a time column from 100 to 380. Some tests also reach into
 * the engine to set or measure what they need.
 */
#include <gtest/gtest.h>

#include "engine/core/chart/chart.h"
#include "engine/core/project/project.h"
#include "engine/raster/frame.h"
#include "engine/raster/raster.h"
#include "engine/raster/raster_search.h"
#include "scratch_folder.h"
#include "support/attribute_cases.h"
#include "support/gantt.h"
#include "vocabulary/frame.h"

namespace support {
namespace {

constexpr uint32_t white = 0xFFFFFF, red = 0xFF0000, green = 0x00C000, blue = 0x0000FF;

// Makes a new position for each call, so the row is looked up by its present number, also after
// rows have moved.
Object<BandAttr> rowOf(const Gantt& gantt, int row) {
  return gantt.cell(Gantt::timeColumn, row)
      .set(PositionAttr::addressing, BandAddressing::row)
      .as<BandAttr>();
}

// Both corners lie in the time column, and the rows may come in either order: some tests give the
// lower one first.
Object<RectAttr> rectOf(const Gantt& gantt, int firstRow, int lastRow,
                        RectKind kind = RectKind::world) {
  return gantt.chart.create<RectAttr>(kind)
      .set(RectAttr::setFirstCorner, gantt.cell(Gantt::timeColumn, firstRow))
      .set(RectAttr::setSecondCorner, gantt.cell(Gantt::timeColumn, lastRow));
}

// The colour of each row below the scale, late in the time band.
std::vector<uint32_t> rowColors(const Gantt& gantt, int rows) {
  const Picture picture = gantt.paint();
  std::vector<uint32_t> colors;
  for (int row = 2; row < 2 + rows; ++row) {
    colors.push_back(picture.rgbAt(Gantt::xOf(25), Gantt::middleOf(row)));
  }
  return colors;
}

TEST(Bands, HaveTheirAttributes) {
  const Gantt gantt;
  const auto look = gantt.look(red);
  // The cases run in order and leave their state behind. The readings after them, and the refusals
  // of a second add or remove of the same highlight, depend on it.
  expectAttributes(rowOf(gantt, 2),
                   {{/*rowHeight*/ 1, 800},
                    {/*rowHeight*/ 1, -5, Result::outOfRange},
                    {/*deleteEmptiedRow*/ 3, 0},
                    {/*deleteEmptiedRow*/ 3, 1},
                    {/*markType*/ 5, 1904},
                    {/*markType*/ 5, 5, Result::outOfRange},
                    {/*ownMarkType*/ 1182, 1, Result::unknownAttribute},
                    {/*separators*/ 6, 31},
                    {/*separators*/ 6, 3, Result::outOfRange},
                    {/*separators*/ 6, 0, Result::ok, 1},
                    {/*backgroundColor*/ 1125, 7},
                    {/*hilite*/ 9, look},
                    {/*endSeparatorHilite*/ 1623, look},
                    {/*startSeparatorHilite*/ 1726, look},
                    {/*addOverlaidHilite*/ 1710, look},
                    {/*addOverlaidHilite*/ 1710, look, Result::highlightAssigned},
                    {/*removeOverlaidHilite*/ 1711, look},
                    {/*removeOverlaidHilite*/ 1711, look, Result::highlightNotAssigned},
                    {/*overlaidHilite*/ 1779, look},
                    {/*topMargin*/ 220, 10},
                    {/*bottomMargin*/ 221, -1, Result::outOfRange},
                    {/*rowMargins*/ 1297, 20},
                    {/*pageBreak*/ 1017, 2},
                    {/*separatorsInTimeArea*/ 1622, 2, Result::ok, 0},
                    {/*striped*/ 1890, 0},
                    {/*overlapLayer*/ 1078, gantt.layer},
                    {/*overlapLayer*/ 1078, 0},
                    {/*packRow*/ 7, 3, Result::outOfRange},
                    {/*packRow*/ 7, 1},
                    {/*startTime*/ 50, Gantt::textOf(7)},
                    {/*endTime*/ 51, u"", Result::emptyText},
                    {/*timeAxis*/ 131, gantt.axis}});
  // The row is 840 high: 800 for itself and 20 for each margin, since rowMargins came after the
  // single top margin of 10. The column lost seven of its 28 days when its start moved to day 7.
  expectReadings(rowOf(gantt, 2), {{/*rowExtent*/ 1295, 840},
                                   {/*columnExtent*/ 1296, 21 * Gantt::dayWidth},
                                   {/*ownSeparators*/ 1440, 0},
                                   {/*firstOverlaidHilite*/ 1712, look},
                                   {/*nextOverlaidHilite*/ 1713, 0},
                                   {/*packingState*/ 10, 1},
                                   {/*hasOverlappingBars*/ 11, 0},
                                   {/*rowIsEmpty*/ 1549, 1},
                                   {/*columnIsEmpty*/ 1550, 0},
                                   {/*rowKind*/ 1172, 1},
                                   {/*columnKind*/ 1173, 3},
                                   {/*minValue*/ 62, 0, Result::notANumericBand},
                                   {12, 0, Result::unknownAttribute}});

  const auto table = gantt.cell(Gantt::tableColumn, 2).as<BandAttr>();
  expectAttributes(table, {{/*columnWidth*/ 2, 1000},
                           {/*deleteEmptiedColumn*/ 4, 0},
                           {/*leftMargin*/ 222, 5},
                           {/*rightMargin*/ 223, 7}});
  check(table.trySet(1298, 9));
  EXPECT_EQ(table.get(BandAttr::leftMargin), 9);
  EXPECT_EQ(table.trySet(BandAttr::timeAxis, gantt.axis), Result::wrongClass);
  EXPECT_EQ(table.trySet(BandAttr::minValue, 1), Result::wrongClass);
  // Codes 10 and 50 worked on the cell of the time column above. On the table column they are
  // refused.
  expectReadings(
      table,
      {{/*frameShown*/ 10, 0, 17}, {/*treeRebuildOn*/ 50, 0, 17}, {/*frameLineWidth*/ 12, 0, 17}});
}

TEST(Bands, AreAddressedByRectanglesAndCollections) {
  const Gantt gantt(4);
  const auto heights = [&] {
    std::vector<int> all;
    for (int row = 2; row <= 5; ++row) all.push_back(rowOf(gantt, row).get(BandAttr::rowExtent));
    return all;
  };
  rowOf(gantt, 2).set(BandAttr::rowHeight, 300);
  rowOf(gantt, 3).set(BandAttr::rowHeight, 500);
  rowOf(gantt, 4).set(BandAttr::rowHeight, 400);
  // The largest of 300, 500 and 400 goes to the three addressed rows, though the corners are given
  // from the bottom up. Row 5 lies outside the rectangle and keeps its 660.
  rectOf(gantt, 4, 2).as<BandAttr>().set(BandAttr::rowHeight, BandSize::largestOfAll);
  EXPECT_EQ(heights(), (std::vector{500, 500, 500, 660}));

  const auto group = gantt.project.create<CollectionAttr>(CollectionKind::ordered);
  for (const Handle member : {Handle(rowOf(gantt, 2)), Handle(gantt.layer),
                              Handle(rectOf(gantt, 4, 5, RectKind::cells))}) {
    check(ycAddToCltn(gantt.client, group, member, nullptr));
  }
  // The collection reaches row 2 by itself and rows 4 and 5 through the rectangle. The layer in
  // between is passed over, while a layer addressed alone is an error.
  group.as<BandAttr>().set(BandAttr::rowHeight, 200);
  EXPECT_EQ(heights(), (std::vector{200, 500, 200, 200}));
  EXPECT_EQ(gantt.layer.as<BandAttr>().trySet(BandAttr::rowHeight, 1), Result::noBand);

  const auto row = rowOf(gantt, 2);
  // The row is counted as marked twice, yet setting none once is enough to clear it.
  row.set(BandAttr::markType, MarkType::counted).set(BandAttr::markType, MarkType::counted);
  rectOf(gantt, 2, 3).as<BandAttr>().set(BandAttr::markType, MarkType::none);
  EXPECT_EQ(row.get(BandAttr::markType), MarkType::none);

  row.set(BandAttr::moveRowAfter, rowOf(gantt, 3));
  EXPECT_EQ(heights(), (std::vector{500, 200, 200, 200}));

  // Each row now carries its number in its height, so the heights below tell where every row went.
  for (int number = 2; number <= 5; ++number)
    rowOf(gantt, number).set(BandAttr::rowHeight, 100 * number);
  const auto rows = gantt.project.create<CollectionAttr>(CollectionKind::ordered);
  // Row 5 is named twice but moved once, and the order of the collection wins over that of the
  // chart: 5 comes before 2, and both before row 4.
  for (const int number : {5, 2, 5}) {
    check(ycAddToCltn(gantt.client, rows, rowOf(gantt, number), nullptr));
  }
  rows.as<BandAttr>().set(BandAttr::moveRowBefore, rowOf(gantt, 4));
  EXPECT_EQ(heights(), (std::vector{300, 500, 200, 400}));
}

TEST(Bands, StripesCountFromTheTopAndEndWithTheContents) {
  const Gantt gantt(7);
  gantt.chart.set(ChartAttr::bandHilite, gantt.look(green))
      .set(ChartAttr::alternateRowHilite, gantt.look(blue));
  gantt.addBar(6, 0, 1);
  // These are rows 2 to 8. The stripes begin with blue at row 2 and stop after row 6, which has
  // the bar; the empty rows below it keep the plain green.
  EXPECT_EQ(rowColors(gantt, 7), (std::vector{blue, green, blue, green, blue, green, green}));

  // Scrolled down by one row, the picture shows row 3 first, and still in green. A stripe belongs
  // to its row and not to its place in the window.
  gantt.view.set(ViewAttr::top, Gantt::rowHeight);
  EXPECT_EQ(rowColors(gantt, 2), (std::vector{green, blue}));
  gantt.view.set(ViewAttr::top, 0);

  // Row 2 loses its stripe but is still counted, so row 3 stays green and row 4 blue. In row 5 its
  // own highlight wins over the stripe.
  rowOf(gantt, 2).set(BandAttr::striped, false);
  rowOf(gantt, 5).set(BandAttr::hilite, gantt.look(red));
  EXPECT_EQ(rowColors(gantt, 5), (std::vector{green, green, blue, red, blue}));
}

TEST(Bands, DrawSeparatorsAndMarks) {
  const Gantt gantt;
  rowOf(gantt, 2)
      .set(BandAttr::separators, SeparatorKind::both)
      .set(BandAttr::separatorsInTimeArea, true)
      .set(BandAttr::startSeparatorHilite, gantt.look(red))
      .set(BandAttr::endSeparatorHilite, gantt.look(blue));
  // Row 2 ends at 2 * 30 = 60 pixels, so the separator at its end is a line one pixel high there.
  // It starts at 100, where the table column ends.
  const auto line = gantt.paint().boxOf(blue);
  ASSERT_TRUE(line);
  EXPECT_EQ(std::tuple(line->left, line->top, line->bottom), std::tuple(100, 60, 60));

  gantt.chart.set(ChartAttr::bandMarkingHilite, gantt.look(green));
  // Set on the row itself, markedRow paints nothing, whereas counted does. Row 3 turns green once
  // its bar, which passes its mark on to the row, is marked.
  rowOf(gantt, 3).set(BandAttr::markType, MarkType::markedRow);
  rowOf(gantt, 4).set(BandAttr::markType, MarkType::counted);
  const auto bar = gantt.addBar(3, 0, 1).set(NodeAttr::bandMarking, BandMarking::row);
  EXPECT_EQ(rowColors(gantt, 3), (std::vector{white, white, green}));
  bar.set(ChartNodeAttr::markType, MarkType::bandOnly);
  EXPECT_EQ(rowColors(gantt, 3), (std::vector{white, green, green}));
}

TEST(Bands, ARowThatWasSavedHiddenGetsItsHeightBackAndItsFrameGrows) {
  const Gantt gantt;
  // Number 3 in the raster is row 2 as cells are counted here: it is the one that was given the
  // height of 500.
  const auto secondRow = [](engine::YcChart& chart) {
    return chart.getRaster().getBandByNo(engine::Axis::row, 3);
  };
  auto& chart = gantt.client.engineObject<engine::YcChart>(gantt.chart);
  rowOf(gantt, 2).set(BandAttr::rowHeight, 500);
  gantt.chart.create<FrameAttr>(FrameKind::plain).set(FrameAttr::place, rectOf(gantt, 2, 3));
  secondRow(chart)->setOccupancy(engine::Occupancy::hidden);
  chart.getRaster().updateBandWidth(secondRow(chart));

  const ScratchFolder folder;
  const std::u16string file = (folder / "hidden_row.chart").u16string();
  Handle project = 0;
  check(ycSaveProject(gantt.client, gantt.project, file.c_str()));
  check(ycLoadProject(gantt.client, file.c_str(), 0, &project));

  engine::YcChart& loaded = *gantt.client.engineObject<engine::YcProject>(project).getCharts()[0];
  // While hidden, the row adds nothing, and the chart is as high as its other three rows.
  EXPECT_EQ(loaded.getHeight(), 2 * Gantt::top + 3 * Gantt::rowHeight);
  secondRow(loaded)->setOccupancy(engine::Occupancy::occupied);
  loaded.getRaster().updateBandWidth(secondRow(loaded));
  // The height of 500 was saved along with the hidden state, so it is back as soon as the row is
  // occupied.
  EXPECT_EQ(loaded.getHeight(), 2 * Gantt::top + 3 * Gantt::rowHeight + 500);
  const auto frames = engine::getSortedFrames(loaded);
  ASSERT_EQ(frames.size(), 1u);
  // The frame was loaded around a hidden row and must follow when that row opens: one common row
  // and the 500.
  EXPECT_EQ(engine::heightOf(frames[0]->getBoundingBox()), Gantt::rowHeight + 500);
}

// For rows 2 to 3 and an inset of 5 this gives left 105, top 35, right 375 and bottom 85.
Picture::Box boxAround(int firstRow, int lastRow, int inset) {
  return {100 + inset, 30 * (firstRow - 1) + inset, 380 - inset, 30 * lastRow - inset};
}

TEST(Frames, SpanTheirRectangleAndTheirMembers) {
  const Gantt gantt(5);
  gantt.chart.set(ChartAttr::deletesEmptyRows, false);
  const auto frame = gantt.chart.create<FrameAttr>(FrameKind::plain)
                         .set(FrameAttr::hilite, gantt.look(green))
                         .set(FrameAttr::margins, 5 * Gantt::pixel);
  EXPECT_FALSE(frame.get(FrameAttr::isPlaced));
  frame.set(FrameAttr::place, rectOf(gantt, 3, 2));
  EXPECT_EQ(gantt.paint().boxOf(green), boxAround(2, 3, 5));

  const auto bar = gantt.addBar(5, 2, 4);
  // The frame covers its rectangle and its members together. A bar in row 5 stretches it from rows
  // 2 to 3 down to row 5, and taking the bar out below shrinks it again.
  frame.set(FrameAttr::addNodes, bar);
  EXPECT_EQ(gantt.paint().boxOf(green), boxAround(2, 5, 5));
  const auto nodes = gantt.project.create<CollectionAttr>(CollectionKind::ordered);
  // Reading the nodes fills the collection that is passed in, so it has to exist before.
  frame.get(FrameAttr::nodes, nodes);
  EXPECT_EQ(nodes.get(CollectionAttr::size), 1);

  // The inner one lies on top, though it is the older one.
  const auto outer = gantt.chart.create<FrameAttr>(FrameKind::plain)
                         .set(FrameAttr::hilite, gantt.look(red))
                         .set(FrameAttr::place, rectOf(gantt, 2, 6));
  EXPECT_EQ(gantt.paint().boxOf(green), boxAround(2, 5, 5));
  check(outer.remove());
  frame.set(FrameAttr::removeNodes, bar);
  EXPECT_EQ(gantt.paint().boxOf(red), std::nullopt);
  EXPECT_EQ(gantt.paint().boxOf(green), boxAround(2, 3, 5));
}

TEST(Frames, LetClicksThroughAlsoInFront) {
  const Gantt gantt;
  const auto bar = gantt.addBar(2, 2, 4);
  // The frame is drawn in front and its rectangle covers the point clicked, which is day 3 of a
  // bar from day 2 to 4. The search must still look past it and find the bar.
  gantt.chart.create<FrameAttr>(FrameKind::plain)
      .set(FrameAttr::place, rectOf(gantt, 2, 3))
      .set(FrameAttr::drawingPriority, 5);
  int32_t type = 0;
  Handle found = 0;
  check(
      ycIdentifyObject(gantt.client, gantt.view, Gantt::xOf(3), Gantt::middleOf(2), &type, &found));
  EXPECT_EQ(found, bar);
}

TEST(Frames, ForgetWhatIsDeleted) {
  const Gantt gantt(5);
  const auto bar = gantt.addBar(2, 2, 4), other = gantt.addBar(4, 2, 4);
  const auto caption = gantt.addTableRow(2, u"caption");
  const auto frame = gantt.chart.create<FrameAttr>(FrameKind::plain)
                         .set(FrameAttr::addNodes, bar)
                         .set(FrameAttr::addNodes, other)
                         .set(FrameAttr::box, caption);
  // Belonging to a frame does not hold a bar back from removal. The frame drops it and keeps the
  // other one, and the caption box below goes the same way.
  check(bar.remove());
  const auto nodes = gantt.project.create<CollectionAttr>(CollectionKind::ordered);
  frame.get(FrameAttr::nodes, nodes);
  EXPECT_EQ(nodes.get(CollectionAttr::size), 1);

  EXPECT_EQ(caption.remove(), Result::ok);
  EXPECT_EQ(frame.tryGet(FrameAttr::box), Result::unknownBox);
}

TEST(Bands, ARowShrinksWhenItsTableRowGoes) {
  const Gantt gantt;
  gantt.chart.set(ChartAttr::deletesEmptyColumns, false);
  // With a height of 0 the row follows its contents. It grows for the text and must return to what
  // the bar alone needs, so the extent is noted in between.
  const auto row = rowOf(gantt, 2).set(BandAttr::rowHeight, 0);
  gantt.addBar(2, 1, 3);
  const int forTheBar = row.get(BandAttr::rowExtent);
  const auto box = gantt.addTableRow(2, u"higher than the bar");
  EXPECT_GT(row.get(BandAttr::rowExtent), forTheBar);
  check(box.remove());
  EXPECT_EQ(row.get(BandAttr::rowExtent), forTheBar);
}

TEST(Bands, DrawTheSectionsOfTracksThatHaveNoPriority) {
  const Gantt gantt;
  // The link goes from row 2 to row 4, so at the middle of row 3 just its vertical piece can be
  // met. A strip one pixel high is searched there.
  const auto link = gantt.addLink(gantt.addBar(2, 1, 3), gantt.addBar(4, 8, 9));
  link.set(ChartLinkAttr::routingKind, RoutingKind::bands);
  check(ycRouteLink(gantt.client, gantt.chart, link, 0));
  const auto verticalPiece = [&] {
    return gantt.paint().boxOf(Gantt::linkColor, {0, Gantt::middleOf(3), 400, Gantt::middleOf(3)});
  };
  const auto byTheChart = verticalPiece();
  ASSERT_TRUE(byTheChart);

  auto& chart = gantt.client.engineObject<engine::YcChart>(gantt.chart);
  const auto* times = chart.getRaster().getFirstBand(engine::Axis::column, engine::BandType::time);
  // Without tracks the loop below would change nothing, and the last comparison would prove
  // nothing.
  ASSERT_FALSE(times->subBands().empty());
  for (const auto& track : times->subBands()) {
    for (const auto& section : track->getObjects()) chart.setObjectPriority(*section, 0);
  }
  EXPECT_EQ(verticalPiece(), byTheChart);
}

TEST(Bands, ColumnsWidenToTheTextsOfTheAddressedRows) {
  const Gantt gantt;
  gantt.addTableRow(2, u"short");
  gantt.addTableRow(3, u"A name that is far too long for a column of a hundred pixels");
  const auto fit = [&](int row) {
    // The cell picks the column to widen and also the row whose text counts. Row 2 leaves the
    // width as it was, although the long text of row 3 stands in the same column.
    const auto bands = gantt.cell(Gantt::tableColumn, row).as<BandAttr>();
    return bands.set(BandAttr::columnWidth, BandSize::fitAllCells).get(BandAttr::columnExtent);
  };
  EXPECT_EQ(fit(2), Gantt::tableWidth);
  const int width = fit(3);
  EXPECT_GT(width, 2 * Gantt::tableWidth);
  // The chart takes on the new width at once: both side margins, the column and 28 days.
  EXPECT_EQ(gantt.client.engineObject<engine::YcChart>(gantt.chart).getWidth(),
            2 * Gantt::left + width + 28 * Gantt::dayWidth);
}

TEST(Frames, HaveTheirAttributes) {
  const Gantt gantt;
  const auto frame = gantt.chart.create<FrameAttr>(FrameKind::plain);
  const auto look = gantt.look(red);
  expectReadings(frame, {{/*kind*/ 15, 1},
                         {/*isPlaced*/ 17, 0},
                         {/*hilite*/ 3, 0, 17},
                         {/*nextHilite*/ 1177, 0, 17},
                         {/*box*/ 6, 0, Result::unknownBox}});
  // The highlight set under code 3 is already in the list, so adding it again is refused. Where a
  // value does not fit, sizing falls back from 1 to 7, and stickyAnchor turns 3 into 1.
  expectAttributes(frame, {{/*place*/ 1, rectOf(gantt, 2, 3)},
                           {/*markType*/ 2, 3},
                           {/*markType*/ 2, 5, Result::outOfRange},
                           {/*hilite*/ 3, look},
                           {/*addHilite*/ 1174, look, Result::highlightAssigned},
                           {/*removeHilite*/ 1175, gantt.look(blue), Result::highlightNotAssigned},
                           {/*box*/ 1097, gantt.addTableRow(2, u"caption")},
                           {/*topMargin*/ 10, 125},
                           {/*leftMargin*/ 1185, 1},
                           {/*rightMargin*/ 12, 2},
                           {/*bottomMargin*/ 1187, 3},
                           {/*sizing*/ 14, 8},
                           {/*sizing*/ 1183, 1, Result::ok, 7},
                           {/*visible*/ 25, 0},
                           {/*drawingPriority*/ 60, -1000},
                           {/*drawingPriority*/ 60, 1001, Result::outOfRange},
                           {/*anchorPosition*/ 1167, 21},
                           {/*anchorOutside*/ 1181, 9},
                           {/*stickyAnchor*/ 1808, 3, Result::ok, 1}});
  const auto cells = gantt.chart.create<RectAttr>(RectKind::cells);
  const auto corner = gantt.cell(1, 1);
  // Both readings fill objects that already exist. The corner starts at cell 1, 1 and must end up
  // in the time column, where the frame's rectangle was placed.
  frame.get(FrameAttr::rect, cells);
  cells.get(RectAttr::secondCorner, corner);
  EXPECT_EQ(corner.get(PositionAttr::columnKind), BandKind::timeColumn);
  EXPECT_EQ(
      cells.trySet(RectAttr::setFirstCorner, gantt.chart.create<PositionAttr>(PositionKind::point)),
      Result::wrongObject);
  EXPECT_EQ(frame.remove(), Result::ok);
}

TEST(Areas, LeaveTheLinksAroundThemInThePicture) {
  const Gantt gantt(9);
  gantt.addLink(gantt.addBar(9, 1, 3), gantt.addBar(10, 8, 9));
  gantt.addLink(gantt.addBar(2, 11, 13), gantt.addBar(10, 18, 19));
  // With no band of its own the area leaves no gap for the six rows it hides. Row 9 is therefore
  // painted as the third row, right below row 2, and the links have to be drawn from there.
  gantt.chart.create<AreaAttr>()
      .set(AreaAttr::ownBand, false)
      .set(AreaAttr::placeOverRows, rectOf(gantt, 3, 8));
  const Picture picture = gantt.paint();
  // Day 10 separates the links: the first ends at day 9, and the second starts at day 13.
  const auto behind = picture.boxOf(Gantt::linkColor, {0, 0, Gantt::xOf(10), 400});
  const auto across = picture.boxOf(Gantt::linkColor, {Gantt::xOf(10), 0, 400, 400});
  ASSERT_TRUE(behind && across);
  EXPECT_NEAR(behind->top, Gantt::middleOf(3), 1);
  EXPECT_NEAR(across->top, Gantt::middleOf(2), 1);
}

TEST(Areas, StandInForTheRowsThatTheyHide) {
  const Gantt gantt(4);
  const auto area = gantt.chart.create<AreaAttr>();
  const auto rows = rectOf(gantt, 2, 4);
  const auto look = gantt.look(red);
  const auto hidden = rowOf(gantt, 3);
  expectReadings(area, {{/*state*/ 8, 1},
                        {/*markType*/ 1, 0},
                        {/*hilite*/ 111, 0, Result::noHighlight},
                        {/*ownBand*/ 25, 1}});
  // The order matters: the rows are placed first, so the attempt at columns finds the area taken.
  expectAttributes(area, {{/*placeOverRows*/ 3, rows},
                          {/*placeOverColumns*/ 2, rows, Result::areaAlreadyPlaced},
                          {/*hilite*/ 111, look},
                          {/*markType*/ 1, 4}});
  EXPECT_EQ(area.get(AreaAttr::state), AreaState::placed);
  EXPECT_EQ(hidden.get(BandAttr::rowExtent), 0);
  EXPECT_GT(gantt.paint().count(red), 1000);
  EXPECT_EQ(area.remove(), Result::stillInUse);

  // A placed area cannot be deleted. This attribute first takes it out of the chart and gives the
  // rows their height back, and after that the object may go.
  area.set(AreaAttr::remove);
  EXPECT_EQ(hidden.get(BandAttr::rowExtent), Gantt::rowHeight);
  EXPECT_EQ(area.remove(), Result::ok);
}

}  // namespace
}  // namespace support
