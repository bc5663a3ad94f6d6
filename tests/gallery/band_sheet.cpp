// Draws what rows and columns can look like: stripes, fills, separators, marks, frames, an area.
#include <filesystem>

#include "support/gantt.h"
#include "vocabulary/frame.h"

using namespace support;

int main(int argc, char** argv) {
  const Gantt gantt(16, 50);
  // Adds a titled row with a bar and returns the row itself, so that the caller can chain band
  // settings. Addressing by row makes a cell of the time column stand for the whole row. The bars
  // step to the right by two days per row: row 5 runs from 10 to 19.
  const auto row = [&](int number, const char16_t* title) {
    gantt.addTableRow(number, title);
    gantt.addBar(number, 2 * number, 2 * number + 9);
    return gantt.cell(Gantt::timeColumn, number)
        .set(PositionAttr::addressing, BandAddressing::row)
        .as<BandAttr>();
  };
  // Spans the rows from first to last with two corner cells in the time column; the same cell
  // twice gives a single row.
  const auto rows = [&](int first, int last) {
    return gantt.chart.create<RectAttr>(RectKind::cells)
        .set(RectAttr::setFirstCorner, gantt.cell(Gantt::timeColumn, first))
        .set(RectAttr::setSecondCorner, gantt.cell(Gantt::timeColumn, last));
  };
  const auto frame = [&](int first, int last, uint32_t color, int margin) {
    gantt.chart.create<FrameAttr>(FrameKind::plain)
        .set(FrameAttr::hilite, gantt.look(color).set(HighlightAttr::lineColor, Color::black))
        .set(FrameAttr::margins, margin)
        .set(FrameAttr::place, rows(first, last));
  };
  // These looks hold for the whole chart. Rows 2 and 3 set nothing themselves and so show the
  // stripes, while row 4 brings its own fill.
  gantt.chart.set(ChartAttr::bandHilite, gantt.look(0xFFFFFF))
      .set(ChartAttr::alternateRowHilite, gantt.look(0xE8F0F8))
      .set(ChartAttr::bandMarkingHilite, gantt.look(0xFFF0A0));

  row(2, u"striped");
  row(3, u"striped");
  row(4, u"own fill").set(BandAttr::hilite, gantt.look(0xC8E8C8));
  row(5, u"separators")
      .set(BandAttr::separators, SeparatorKind::both)
      .set(BandAttr::separatorsInTimeArea, true)
      .set(BandAttr::startSeparatorHilite, gantt.look(0xC00000))
      .set(BandAttr::endSeparatorHilite, gantt.look(0x008000));
  row(6, u"page break").set(BandAttr::pageBreak, PageBreak::forced);
  row(7, u"counted mark").set(BandAttr::markType, MarkType::counted);
  row(8, u"darkened").set(BandAttr::markType, MarkType::darkened);
  row(9, u"frame mark").set(BandAttr::markType, MarkType::frameInside);
  row(10, u"margins").set(BandAttr::rowMargins, 200);
  for (int number = 11; number <= 13; ++number) row(number, u"in frames");
  // The second frame lies inside this one, around row 12 alone, with a margin and colour of its
  // own to tell the two apart.
  frame(11, 13, 0xF8E0D0, 60);
  frame(12, 12, 0xF0C0A0, 120);
  for (int number = 14; number <= 16; ++number) row(number, u"hidden");
  row(17, u"after an area");
  // The area is placed over rows 14 to 16, which have titles and bars of their own; row 17 shows
  // how the chart goes on after it.
  gantt.chart.create<AreaAttr>()
      .set(AreaAttr::hilite, gantt.look(0x909090))
      .set(AreaAttr::placeOverRows, rows(14, 16));

  gantt.paint().save(std::filesystem::path(argc > 1 ? argv[1] : ".") / "band_sheet.png");
}
