/*
 * Builds a bar chart through the engine's interface and adds bars, links, table rows and date
 * lines to it. The constructor sets up the time axis, the bands, the scale, the formats and the
 * view, in that order, because the later ones refer to the earlier. Dates go in as day numbers and
 * become seconds or texts. One scratch position is aimed anew for each placing, so its cell holds
 * just until the next call of scratchCell().
 */
#include "support/gantt.h"

#include <algorithm>

#include "foundation/time/date_format.h"

namespace support {
namespace {

// Day 0 in seconds, 45660 × 86400 and so a midnight. It is beyond the range of a signed 32-bit
// number.
constexpr uint32_t kFirstMonday = 3945024000;

}  // namespace

// The members are made in the order of their declaration, which the header must keep: look()
// already needs client and chart. By default the view is 100 + 28 × 10 + 10 = 390 pixels wide and
// 4 × 30 + 10 = 130 high. From 182 days on, the limit of 1920 cuts the width.
Gantt::Gantt(int rows, int days)
    : rows(rows),
      width(std::min(xOf(days) + 10, 1920)),
      height(std::min((rows + 1) * rowHeight / pixel + 10, 1080)),
      project(client.create<ProjectAttr>()),
      chart(project.create<ChartAttr>(ChartKind::bar)),
      view(chart.create<ViewAttr>(ViewKind::chart)),
      axis(project.create<AxisAttr>(AxisKind::time)),
      section(project.create<SectionAttr>(SectionKind::time)),
      scale(chart.create<ScaleAttr>(ScaleKind::time)),
      ribbon(chart.create<RibbonAttr>(RibbonKind::day)),
      layer(chart.create<LayerAttr>(LayerKind::rectangle)),
      tableFormat(chart.create<FormatAttr>(FormatKind::table)),
      scratchCell_(chart.create<PositionAttr>(PositionKind::cell)),
      linkLook_(look(linkColor)) {
  client.set(ClientAttr::interfaceVersion, kCurrentInterface);
  section.set(SectionAttr::startTime, textOf(0))
      .set(SectionAttr::timeUnit, TimeUnit::day)
      .set(SectionAttr::unitWidth, dayWidth);
  axis.set(AxisAttr::startTime, textOf(0))
      .set(AxisAttr::endTime, textOf(days))
      .set(AxisAttr::addSection, section);
  // The bands come before the scale, which is placed in a cell of theirs.
  addBands(days);

  scale.set(ScaleAttr::axis, axis)
      .set(ScaleAttr::startTime, textOf(0))
      .set(ScaleAttr::endTime, textOf(days));
  check(ycInsertRibbon(client, scale, section, ribbon, static_cast<int>(Placement::atEnd), 0));
  scale.set(ScaleAttr::position, scratchCell(timeColumn, scaleRow));

  layer.set(LayerAttr::startDateField, startEntry)
      .set(LayerAttr::endDateField, endEntry)
      .set(LayerAttr::height, 10 * pixel)
      .set(LayerAttr::hilite, look(barColor));
  tableFormat.set(FormatAttr::layoutDefinition, u"[[$00]]");
  tableFormat.field(u"00").set(FieldAttr::dataField, nameEntry).set(FieldAttr::width, tableWidth);

  check(ycSetViewPtrAttr(client, view, ViewAttr::window, kNoWindow));
  check(ycResizeView(client, view, 0, 0, width, height));
  view.set(ViewAttr::startAt, scratchCell(tableColumn, scaleRow)).set(ViewAttr::zoomTo, kFullZoom);
}

// Bands are numbered as they are appended: the table becomes column 1, the time column 2. With 3
// rows there are row bands 1 to 4, the first for the scale. The layout is off until the bands have
// their sizes.
void Gantt::addBands(int days) const {
  const auto append = [&](BandKind kind) {
    check(
        ycInsertBand(client, chart, static_cast<int>(kind), static_cast<int>(Placement::atEnd), 0));
  };
  // The scratch position seen as a band: what is set here goes to the band at which scratchCell()
  // was last aimed.
  const auto bands = scratchCell_.as<BandAttr>();
  chart.set(ChartAttr::layoutOn, false);
  append(BandKind::column);
  append(BandKind::timeColumn);
  for (int row = scaleRow; row <= scaleRow + rows; ++row) append(BandKind::row);
  for (int row = scaleRow; row <= scaleRow + rows; ++row) {
    scratchCell(tableColumn, row);
    bands.set(BandAttr::rowHeight, rowHeight);
  }
  // The loop has left the position in the table's column, so this is the width of that column. It
  // must stay ahead of the move to the time column.
  bands.set(BandAttr::columnWidth, tableWidth);
  scratchCell(timeColumn, scaleRow);
  bands.set(BandAttr::timeAxis, axis)
      .set(BandAttr::startTime, textOf(0))
      .set(BandAttr::endTime, textOf(days));
  chart.set(ChartAttr::layoutOn, true);
}

// Parts of a day count: 1.5 adds 129600 seconds. The product is signed, so that days before day 0
// work too.
uint32_t Gantt::secondsOf(double day) {
  return static_cast<uint32_t>(kFirstMonday + static_cast<int64_t>(day * 86400));
}

// The text is copied into a string of its own before the local system ends.
std::u16string Gantt::textOf(double day) {
  foundation::Local<foundation::KlBaseSystem> usual;
  return std::u16string(usual.getDateFormat()->formatTime(secondsOf(day)));
}

// Returns the same handle each time. Use it before the next call, which moves it; cell() makes one
// that stays.
Handle Gantt::scratchCell(int column, int row) const {
  check(ycSetPosition(client, 0, scratchCell_, static_cast<int>(Coordinates::bandNumbers), column,
                      row));
  return scratchCell_;
}

Object<PositionAttr> Gantt::cell(int column, int row) const {
  const auto position = chart.create<PositionAttr>(PositionKind::cell);
  check(
      ycSetPosition(client, 0, position, static_cast<int>(Coordinates::bandNumbers), column, row));
  return position;
}

Object<HighlightAttr> Gantt::look(uint32_t rgb) const {
  // Fills the top byte, so 0x3070C0 is looked up as 0xFF3070C0. The highlight takes the number
  // that comes back, not the colour itself.
  const int color = client.get(ClientAttr::findColor[1], 0xFF000000 | rgb);
  return chart.create<HighlightAttr>()
      .set(HighlightAttr::fillColor, color)
      .set(HighlightAttr::fillPattern, FillPattern::solid)
      .set(HighlightAttr::lineColor, color)
      .set(HighlightAttr::lineType, LineType::solid)
      .set(HighlightAttr::lineThickness, 1);
}

Object<DataContainerAttr> Gantt::record(double from, double to, const std::u16string& name) const {
  const auto data = project.create<DataContainerAttr>(DataContainerKind::stored);
  check(ycWriteDCEntryString(client, data, nameEntry, name.c_str()));
  for (const auto& [entry, day] : {std::pair(startEntry, from), std::pair(endEntry, to)}) {
    check(ycWriteDCEntry(client, data, entry, static_cast<int>(EntryCode::seconds), secondsOf(day),
                         nullptr));
  }
  return data;
}

// The layer draws the bar from the start and end entries of the record. The record belongs to the
// node itself, layer and place to the node in the chart, hence the switch by in() between them.
Object<NodeAttr> Gantt::addBar(int row, double from, double to, const std::u16string& name) const {
  return project.create<NodeAttr>(NodeKind::standard)
      .set(NodeAttr::dataContainer, record(from, to, name))
      .in(chart)
      .set(ChartNodeAttr::addLayer, layer)
      .set(ChartNodeAttr::placeAt, scratchCell(timeColumn, row));
}

Object<LinkAttr> Gantt::addLink(Handle predecessor, Handle successor) const {
  const auto link = project.create<LinkAttr>(LinkKind::inNet)
                        .set(LinkAttr::predecessor, predecessor)
                        .set(LinkAttr::successor, successor)
                        .in(chart)
                        .set(ChartLinkAttr::addHilite, linkLook_);
  // Routing comes last, when both ends and the look are set.
  check(ycRouteLink(client, chart, link, 0));
  return link;
}

Object<BoxAttr> Gantt::addTableRow(int row, const std::u16string& text) const {
  return chart.create<BoxAttr>(BoxMode::inRow)
      .set(BoxAttr::format, tableFormat)
      .set(BoxAttr::dataContainer, record(0, 0, text))
      .set(BoxAttr::placeAt, scratchCell(tableColumn, row));
}

// Runs from the row below the scale to the last one, rows 2 to 4 of a chart with 3. Separate
// statements keep each move of the scratch position next to its use.
Object<ValueLineAttr> Gantt::addDateLine(double day) const {
  const auto line = chart.create<ValueLineAttr>(ValueLineKind::date);
  line.set(ValueLineAttr::date, textOf(day)).set(ValueLineAttr::hilite, look(lineColor));
  line.set(ValueLineAttr::fromPosition, scratchCell(timeColumn, scaleRow + 1));
  return line.set(ValueLineAttr::toPosition, scratchCell(timeColumn, scaleRow + rows));
}

}  // namespace support
