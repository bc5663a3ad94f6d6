#include <gtest/gtest.h>

#include <set>

#include "canvas/font.h"
#include "engine/formats/fields/text_field.h"
#include "engine/formats/format.h"
#include "engine/raster/areas/band_object.h"
#include "engine/raster/areas/box.h"
#include "support/recording_painter.h"
#include "support/table_chart.h"

namespace support {
namespace {

using engine::YcBox;
using engine::YcFormat;

class TableRows : public testing::Test, protected TableChart {
 protected:
  TableRows() : TableChart({2000, 2500, 700}) {}

  YcFormat& formatOf(const Row& row) { return *client.engineObject<YcBox>(row.box).getFormat(); }
  int heightOf(const Row& row) { return row.band.get(BandAttr::rowExtent); }

  // In the row's own place.
  std::vector<Drawn> drawingOf(const Row& row) {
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
  for (const engine::YcFmtLeaf* leaf : formatOf(row).getFieldList()) widths.push_back(leaf->size.width);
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
  cell(1, 1).as<BandAttr>().set(BandAttr::columnWidth, 9000);
  EXPECT_EQ(heightOf(tall), oneLine);

  EXPECT_EQ(format.remove(), Result::ok);
  check(ycWriteDCEntryString(client, plain.record, 0, u"one"));
  EXPECT_NEAR(heightOf(plain), 2 * oneLine, 4);
  picture();
}

TEST_F(TableRows, ColumnsCanBeWidenedToTheirTexts) {
  const auto format = newFormat(u"[[$0//$1]]");
  const Row row = addRow(format, {u"a text that is wider than its column", u"narrow"});
  const int needed = format.field(u"0").get(FieldAttr::textWidth, row.record);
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
  const auto verticalLinesOf = [&](const Row& row) {
    std::set<int> places;
    const int left = client.engineObject<YcBox>(row.box).bandObject().getBoundingBox().x1;
    for (const Drawn& line : drawingOf(row)) {
      if (line.kind == Drawn::Kind::line && line.points[0].x == line.points[1].x) {
        places.insert(line.points[0].x - left);
      }
    }
    return places;
  };
  EXPECT_EQ(verticalLinesOf(rows[0]), (std::set{100, 400}));
  EXPECT_EQ(verticalLinesOf(rows[2]), (std::set{100, 400, 700}));
  EXPECT_EQ(verticalLinesOf(rows[3]), (std::set{100, 400}));
  EXPECT_EQ(verticalLinesOf(rows[5]), std::set<int>{});

  const auto symbolAt = [&](const Row& row, int x) {
    engine::YcBandObj& object = client.engineObject<YcBox>(row.box).bandObject();
    return formatOf(row).getField(u"0")->identifyObject(nullptr, &object.getDC(), {x, 120, x, 120},
                                                        &object);
  };
  const foundation::KlObject* const expanded = symbolAt(rows[1], 400);
  EXPECT_NE(expanded, nullptr);
  EXPECT_EQ(symbolAt(rows[1], 100), nullptr);
  EXPECT_EQ(symbolAt(rows[3], 400), nullptr);
  rows[1].box.set(BoxAttr::groupState, GroupState::collapsed);
  EXPECT_EQ(symbolAt(rows[1], 400), &client.engineObject<foundation::KlObject>(collapsedSymbol));
}

}  // namespace
}  // namespace support
