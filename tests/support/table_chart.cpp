/*
 * Builds a bar chart whose table has columns of the given widths, and fills it row by row through
 * the engine's interface. The constructor makes project, chart and view, then the bands of the
 * columns. After that, newFormat() gives a layout with numbered fields, and addRow() writes a
 * record for them and lays one box across the whole row. The count in rows_ ties the calls
 * together, as it tells which row comes next.
 */
#include "support/table_chart.h"

namespace support {

TableChart::TableChart(std::initializer_list<int> columnWidths)
    : project(client.create<ProjectAttr>()),
      chart(project.create<ChartAttr>(ChartKind::bar)),
      view(chart.create<ViewAttr>(ViewKind::chart)),
      columns_(static_cast<int>(columnWidths.size())) {
  check(ycSetViewPtrAttr(client, view, ViewAttr::window, kNoWindow));
  check(ycResizeView(client, view, 0, 0, viewWidth, viewHeight));
  appendBand(BandKind::row);  // columns are addressed through their cells
  int column = 0;
  for (const int width : columnWidths) {
    appendBand(BandKind::tableColumn);
    cell(++column, 1).as<BandAttr>().set(BandAttr::columnWidth, width);
  }
}

void TableChart::appendBand(BandKind kind) const {
  check(ycInsertBand(client, chart, int(kind), int(Placement::atEnd), 0));
}

Object<FormatAttr> TableChart::newFormat(const std::u16string& definition) const {
  const auto format = chart.create<FormatAttr>(FormatKind::table)
                          .set(FormatAttr::sizesColumns, false)
                          .set(FormatAttr::layoutDefinition, definition);
  // A field's name is one digit, so the names end at "9". A definition may use fewer, hence
  // trySet.
  for (int entry = 0; entry < 10; ++entry) {
    format.field({char16_t(u'0' + entry)}).trySet(FieldAttr::dataField, entry);
  }
  return format;
}

Object<PositionAttr> TableChart::cell(int column, int row) const {
  const auto position = chart.create<PositionAttr>(PositionKind::cell);
  check(ycSetPosition(client, 0, position, int(Coordinates::bandNumbers), column, row));
  return position;
}

TableChart::Row TableChart::addRow(Handle format, const std::vector<std::u16string>& entries) {
  // The constructor has made the first row while rows_ stays 0, so only later calls need a new
  // band.
  if (rows_ > 0) appendBand(BandKind::row);
  const auto record = project.create<DataContainerAttr>(DataContainerKind::stored);
  int32_t index = 0;
  for (const std::u16string& entry : entries) {
    check(ycWriteDCEntryString(client, record, index++, entry.c_str()));
  }
  // rows_ is raised here, before extendTo reads it for the other end of the same row.
  const auto first = cell(1, ++rows_);
  first.as<BandAttr>().set(BandAttr::rowHeight, 1);
  const auto box = chart.create<BoxAttr>(BoxMode::inRow)
                       .set(BoxAttr::format, format)
                       .set(BoxAttr::dataContainer, record)
                       .set(BoxAttr::placeAt, first)
                       .set(BoxAttr::extendTo, cell(columns_, rows_));
  return {box, record, first.as<BandAttr>()};
}

}  // namespace support
