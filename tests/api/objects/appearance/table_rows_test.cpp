/*
 * Checks how table rows take their size and content from a shared format, their data records and
 * their columns. A typical test lays out a format, adds rows with texts, changes one of the three
 * and measures the outcome as a height, as recorded drawing calls or as a count of coloured
 * pixels. Settings go through API handles, while layout details are read from the engine objects
 * behind them, in several places after a call of picture, so that the layout is up to date.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "canvas/font.h"
#include "engine/core/chart/chart.h"
#include "engine/core/project/project.h"
#include "engine/formats/fields/text_field.h"
#include "engine/formats/format.h"
#include "engine/raster/areas/band_object.h"
#include "engine/raster/areas/box.h"
#include "scratch_folder.h"
#include "support/recording_painter.h"
#include "support/table_chart.h"
#include "vocabulary/link.h"
#include "vocabulary/node.h"

namespace support {
namespace {

using engine::YcBox;
using engine::YcFormat;

class TableRows : public testing::Test, protected TableChart {
 protected:
  TableRows() : TableChart({2000, 2500, 700}) {}

  // Ask again after a change instead of keeping the reference: rows that were given one format can
  // hold different engine formats, and a new text can move a row to another one.
  YcFormat& formatOf(const Row& row) { return *client.engineObject<YcBox>(row.box).getFormat(); }
  int heightOf(const Row& row) { return row.band.get(BandAttr::rowExtent); }

  // In the row's own place.
  std::vector<Drawn> drawingOf(const Row& row) {
    // Draws the chart first, so that the box taken below has its current place.
    picture();
    engine::YcBandObj& object = client.engineObject<YcBox>(row.box).bandObject();
    foundation::Local<RecordingPainter> painter(&client.system());
    const canvas::RectWd box = object.getBoundingBox();
    object.drawFormat(painter, {box.x1, box.y1});
    return painter.drawn;
  }
};

TEST_F(TableRows, FieldsAreAsWideAsTheColumnsThatTheySpan) {
  const Row row = addRow(newFormat(u"[[$0//%1//$2]]"), {u"a", u"b", u"c"});
  picture();
  std::vector<int> widths;
  for (const engine::YcFmtLeaf* leaf : formatOf(row).getFieldList())
    widths.push_back(leaf->size.width);
  // The first field spans two columns, 2000 + 2500 = 4500. The field marked % gets no width of its
  // own, and field 2 starts where the span ends.
  EXPECT_EQ(widths, (std::vector{4500, 0, 700}));
  EXPECT_EQ(formatOf(row).getField(u"2")->position.x, 4500);
}

TEST_F(TableRows, RowsGetTheLinesThatTheirTextsNeedInTheirColumns) {
  const auto format = newFormat(u"[[$0//$1]]");
  const Row plain = addRow(format, {u"short"});
  const Row tall = addRow(format, {u"a text that takes more than two lines here"});
  const int oneLine = heightOf(plain);
  format.field(u"0").set(FieldAttr::maxLineCount, 3);
  EXPECT_EQ(heightOf(plain), oneLine);
  EXPECT_NEAR(heightOf(tall), 3 * oneLine, 6);
  EXPECT_EQ(tall.box.get(BoxAttr::format), format.handle);

  format.field().set(FieldAttr::fontColor, Color::red);
  EXPECT_EQ(formatOf(tall).getField(u"1")->getFont().getColorIndex(), Color::red);
  check(ycWriteDCEntryString(client, plain.record, 0, u"two\nlines"));
  EXPECT_NEAR(heightOf(plain), 2 * oneLine, 4);
  // At 9000 the long text fits on one line, so the row shrinks again.
  cell(1, 1).as<BandAttr>().set(BandAttr::columnWidth, 9000);
  EXPECT_EQ(heightOf(tall), oneLine);

  // A format can be removed while rows use it. The row then stops adapting: its text goes back to
  // one line but it stays two lines high, and it must still be drawable.
  EXPECT_EQ(format.remove(), Result::ok);
  check(ycWriteDCEntryString(client, plain.record, 0, u"one"));
  EXPECT_NEAR(heightOf(plain), 2 * oneLine, 4);
  picture();
}

TEST_F(TableRows, RowsFollowTheirFormatAlsoWhenItWasLastDrawnAtItsNewHeight) {
  const auto format = newFormat(u"[[$0]]");
  const Row low = addRow(format, {u"low"});
  const int oneLine = heightOf(low);
  // Drawn at two lines' height, this row leaves the format with the height that lineCount 2 asks
  // for. The change must still reach the low row and take it from one line to two.
  addRow(format, {u"high"}).band.set(BandAttr::rowHeight, 2 * oneLine);
  picture();
  format.field().set(FieldAttr::lineCount, 2);
  EXPECT_EQ(heightOf(low), 2 * oneLine);
}

TEST_F(TableRows, ASymbolFieldShowsThePictureFileThatEachRowNames) {
  constexpr uint32_t red = 0xFF0000;
  const ScratchFolder folder;
  {
    // A chart of its own makes the picture: one row of 30000 by 30000 units under a red highlight.
    // It is gone at the end of the block, before the table under test is drawn.
    TableChart source({30000});
    const Row row = source.addRow(source.newFormat(u"$0"), {});
    row.band.set(BandAttr::rowHeight, 30000);
    row.box.set(BoxAttr::addHilite,
                source.chart.create<HighlightAttr>().set(HighlightAttr::fillColor, Color::red));
    source.picture().save(folder / "red.png");
  }
  const std::u16string file = (folder / "red.png").u16string();
  const auto format = newFormat(u"[[@0]]");
  format.field().set(FieldAttr::symbolHeight, 1000);
  addRow(format, {u"no such file"});
  EXPECT_EQ(picture().count(red), 0);
  addRow(format, {file});
  const int onePicture = picture().count(red);
  EXPECT_NEAR(onePicture, 45 * 45, 150);  // a square, as high as the row
  // Without a data field both rows take the file from the format, also the one whose entry names a
  // missing file, so the red area doubles.
  format.field().set(FieldAttr::dataField, -1).set(FieldAttr::graphicsFile, file);
  EXPECT_NEAR(picture().count(red), 2 * onePicture, onePicture / 10);
}

TEST_F(TableRows, LoadedRowsKeepTheirLinesAndFollowTheirDataAgain) {
  const auto format = newFormat(u"[[$0//$1]]");
  format.field(u"0").set(FieldAttr::maxLineCount, 3);
  const auto shared = chart.create<HighlightAttr>().set(HighlightAttr::fillColor, Color::green);
  for (const auto entry : {u"one", u"two\nlines"}) {
    addRow(format, {entry}).box.set(BoxAttr::addHilite, shared);
  }
  const ScratchFolder folder;
  const std::u16string file = (folder / "saved").u16string();
  Handle loadedProject = 0;
  check(ycSaveProject(client, project, file.c_str()));
  check(ycLoadProject(client, file.c_str(), 0, &loadedProject));
  engine::YcChart& loaded = *client.engineObject<engine::YcProject>(loadedProject).getCharts()[0];
  std::vector<YcBox*> boxes;
  for (const auto& box : loaded.objectsOf<YcBox>()) boxes.push_back(box.get());
  ASSERT_EQ(boxes.size(), 2u);
  // Sorts by height so as not to rely on the order of the loaded boxes; boxes[0] is then the row
  // with one line.
  std::ranges::sort(boxes, {}, [](YcBox* box) { return box->getFormat()->getTotalHeight(); });
  EXPECT_NE(boxes[0]->getFormat(), boxes[1]->getFormat());

  const Handle record = boxes[0]->dataRecord().at(0)->getHandle();
  // Now both rows need two lines and hold the same engine format again.
  check(ycWriteDCEntryString(client, record, 0, u"also\ntwo"));
  EXPECT_EQ(boxes[0]->getFormat(), boxes[1]->getFormat());

  const auto highlight =
      client.object<HighlightAttr>(boxes[0]->bandObject().getHilite()->getHandle());
  // Both loaded rows must share one highlight: its removal is refused before the first release and
  // before the second, and succeeds after that.
  for (YcBox* const box : boxes) {
    EXPECT_EQ(highlight.remove(), Result::stillInUse);
    check(ycRemoveBoxHlt(client, loaded.getHandle(), box->getHandle(), highlight));
  }
  EXPECT_EQ(highlight.remove(), Result::ok);
}

TEST_F(TableRows, ALegendFieldTakesTheSizeOfItsSampleAndDrawsIt) {
  const auto sampleFormat =
      chart.create<FormatAttr>(FormatKind::layer).set(FormatAttr::layoutDefinition, u"$a");
  sampleFormat.field().set(FieldAttr::width, 1500).set(FieldAttr::constantText, u"sample");
  const auto sample = project.create<NodeAttr>(NodeKind::legend).in(chart);
  sample.set(ChartNodeAttr::format, sampleFormat);
  const auto legend =
      chart.create<FormatAttr>(FormatKind::box).set(FormatAttr::layoutDefinition, u"&l");
  legend.field().set(FieldAttr::allMargins, 100).set(FieldAttr::legendNode, sample);
  // 1500 for the sample and a margin of 100 on either side.
  EXPECT_EQ(legend.get(FormatAttr::totalWidth), 1700);

  const std::vector<Drawn> drawn = drawingOf(addRow(legend, {}));
  EXPECT_EQ(std::ranges::count(drawn, u"sample", &Drawn::text), 1);
}

TEST_F(TableRows, ALegendOutlivesTheHandlesOfItsSamples) {
  const auto linkFormat =
      chart.create<FormatAttr>(FormatKind::node).set(FormatAttr::layoutDefinition, u"$a");
  linkFormat.field().set(FieldAttr::width, 1500).set(FieldAttr::constantText, u"link");
  const auto link = project.create<LinkAttr>(LinkKind::legend).in(chart);
  link.set(ChartLinkAttr::format, linkFormat);
  const auto node = project.create<NodeAttr>(NodeKind::legend);
  const auto legend =
      chart.create<FormatAttr>(FormatKind::box).set(FormatAttr::layoutDefinition, u"&l/&n");
  legend.field(u"l").set(FieldAttr::legendLink, link);
  legend.field(u"n").set(FieldAttr::legendNode, node);
  EXPECT_EQ(legend.field(u"l").get(FieldAttr::kind), FieldKind::legendLink);
  EXPECT_EQ(legend.field(u"l").get(FieldAttr::legendLink), link.handle);
  const Row row = addRow(legend, {});
  const std::vector<Drawn> drawn = drawingOf(row);
  EXPECT_EQ(std::ranges::count(drawn, u"link", &Drawn::text), 1);

  // Removal succeeds although the legend refers to both samples. Asking the fields for them then
  // fails, with a different result for the link and the node, while drawing, saving and loading
  // must still work.
  EXPECT_EQ(link.remove(), Result::ok);
  EXPECT_EQ(node.remove(), Result::ok);
  EXPECT_EQ(legend.field(u"l").tryGet(FieldAttr::legendLink), Result::missesLink);
  EXPECT_EQ(legend.field(u"n").tryGet(FieldAttr::legendNode), Result::nodeNotInChart);
  picture();
  const ScratchFolder folder;
  const std::u16string file = (folder / "saved").u16string();
  Handle loaded = 0;
  check(ycSaveProject(client, project, file.c_str()));
  EXPECT_EQ(ycLoadProject(client, file.c_str(), 0, &loaded), Result::ok);
}

TEST_F(TableRows, ColumnsCanBeWidenedToTheirTexts) {
  const auto format = newFormat(u"[[$0//$1]]");
  const Row row = addRow(format, {u"a text that is wider than its column", u"narrow"});
  const int needed = format.field(u"0").get(FieldAttr::textWidth, row.record);
  // -2 fits a column to its texts. The first grows to the width measured above; the second keeps
  // its 2500, as its short text already fits.
  for (const int column : {1, 2}) cell(column, 1).as<BandAttr>().set(BandAttr::columnWidth, -2);
  EXPECT_NEAR(cell(1, 1).as<BandAttr>().get(BandAttr::columnExtent), needed, 60);
  EXPECT_EQ(cell(2, 1).as<BandAttr>().get(BandAttr::columnExtent), 2500);
}

TEST_F(TableRows, RowsOfAHierarchyShowLinesAndTheSymbolOfTheirState) {
  const auto format = newFormat(u"[[$0]]").set(FormatAttr::frameShape, FrameShape::none);
  const auto collapsedSymbol = project.create<SymbolAttr>(1);
  format.field()
      .set(FieldAttr::levelField, 1)
      .set(FieldAttr::showsTree, true)
      .set(FieldAttr::stateSymbolSize, 200)
      .set(FieldAttr::collapsedSymbol, collapsedSymbol);
  std::vector<Row> rows;
  for (const auto level : {u"1", u"2", u"3", u"2", u"1", u"2000000000"}) {
    rows.push_back(addRow(format, {u"", level}));
  }
  // Collects the distinct offsets, from the row's left edge, of vertical lines that touch its top
  // or bottom edge. Shorter strokes inside the row are left out.
  const auto verticalLinesOf = [&](const Row& row) {
    std::set<int> places;
    const canvas::RectWd box = client.engineObject<YcBox>(row.box).bandObject().getBoundingBox();
    for (const Drawn& line : drawingOf(row)) {
      const canvas::RectDv bounds = line.bounds();
      const bool leavesRow = bounds.y1 == box.y1 || bounds.y2 == box.y2;
      if (bounds.x1 == bounds.x2 && leavesRow) places.insert(bounds.x1 - box.x1);
    }
    return places;
  };
  // Two pixels from the line between the columns.
  EXPECT_EQ(verticalLinesOf(rows[0]), (std::set{102, 402}));
  // Levels lie 300 apart from 102 on, so level 3 is at 102 + 2 * 300 = 702. The row also carries
  // the lines of levels 1 and 2, which go on to rows further down.
  EXPECT_EQ(verticalLinesOf(rows[2]), (std::set{102, 402, 702}));
  EXPECT_EQ(verticalLinesOf(rows[3]), (std::set{102, 402}));
  // A level of two billion gives no lines; times 300 it would exceed a 32-bit int.
  EXPECT_EQ(verticalLinesOf(rows[5]), std::set<int>{});

  const auto symbolAt = [&](const Row& row, int x) {
    engine::YcBandObj& object = client.engineObject<YcBox>(row.box).bandObject();
    // The area is a single point, and nullptr means that nothing was found there.
    return formatOf(row).getField(u"0")->identifyObject(nullptr, &object.getDC(), {x, 120, x, 120},
                                                        &object);
  };
  // Row 1 is at level 2 and has a child, so its symbol sits near 400 and not at 100. Row 3 has the
  // same level but no child, and shows none.
  const foundation::KlObject* const expanded = symbolAt(rows[1], 400);
  EXPECT_NE(expanded, nullptr);
  EXPECT_EQ(symbolAt(rows[1], 100), nullptr);
  EXPECT_EQ(symbolAt(rows[3], 400), nullptr);
  rows[1].box.set(BoxAttr::groupState, GroupState::collapsed);
  EXPECT_EQ(symbolAt(rows[1], 400), &client.engineObject<foundation::KlObject>(collapsedSymbol));
}

}  // namespace
}  // namespace support
