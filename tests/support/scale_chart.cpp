/*
 * Builds a bar chart through the interface of the client, with a time axis, a time column and
 * whatever rows, scales, grids and curves a test adds, and then shows what is drawn. The
 * constructor has to lay out the columns first, because cells are named by band numbers and rows_
 * counts on from there. Two ways lead to a result: record() lets one engine object draw into a
 * RecordingPainter and returns the operations in world units, while paint() shows the chart in a
 * view and returns its pixels. A Drawing then filters the operations by kind, direction or length.
 */
#include "support/scale_chart.h"

#include "canvas/graphics_system.h"
#include "engine/core/chart/chart.h"
#include "engine/core/views/view.h"
#include "engine/graph/graph_object.h"
#include "engine/raster/bands/numeric_band.h"
#include "engine/raster/bands/time_band.h"
#include "engine/raster/raster.h"
#include "foundation/time/local_clock.h"
#include "vocabulary/client.h"

namespace support {
namespace {

using namespace engine;

// A view that exists just for one recording and draws into the painter that it is given, with the
// window as its painted area.
class RecordingView : public YcView {
 public:
  RecordingView(YcChart& chart, RecordingPainter& painter, const RectWd& window)
      : YcView(chart, painter) {
    // The corner of the window becomes the origin, so what is drawn arrives relative to it;
    // record() adds the corner again.
    getCanvas().setOrigin(0, {window.x1, window.y1});
    paintedArea_ = window;
    for (const Axis axis : bothAxes) {
      for (YcBand* const band : chart.getRaster().bands(axis)) {
        // Time bands keep track of the times that are visible, so they are brought up to date for
        // this view before anything is drawn. The painted area has to be set by then.
        if (auto* const times = dynamic_cast<YcTimeBand*>(band)) times->updateVisibleTimes(*this);
      }
    }
  }
  ViewKind getKind() const override { return ViewKind::chart; }
};

// Finds lines that extend along one axis and returns their places on the other. For Axis::y, a
// line from (40, 0) to (40, 300) has the length 300 and the place 40. It is left out for Axis::x,
// where its length is 0.
std::vector<int32_t> linesAlong(const Drawing& drawing, Axis axis, std::optional<int32_t> length) {
  std::vector<int32_t> places;
  for (const auto& [x1, y1, x2, y2] : drawing.boxes(Drawn::Kind::line)) {
    const RectWd box{x1, y1, x2, y2};
    const int32_t own = along(box, axis).length();
    // Without a wanted length the line is compared with its own, which always fits.
    if (own > 0 && own == length.value_or(own)) places.push_back(along(box, across(axis)).from);
  }
  return places;
}

}  // namespace

uint32_t localTime(int year, int month, int day, int hour, int minute) {
  static const LocalClock clock;
  // The days are counted from the first of the month, so a day beyond its end runs on into the
  // next: 32 January is 1 February.
  return clock.secondsAt(julianDayFromDate(month, 1, year) + day - 1, hour, minute);
}

std::vector<Drawn> Drawing::only(Drawn::Kind kind) const {
  std::vector<Drawn> chosen = drawn;
  std::erase_if(chosen, [kind](const Drawn& one) { return one.kind != kind; });
  return chosen;
}

std::vector<int32_t> Drawing::uprightLines(std::optional<int32_t> length) const {
  return linesAlong(*this, Axis::y, length);
}

std::vector<int32_t> Drawing::levelLines(std::optional<int32_t> length) const {
  return linesAlong(*this, Axis::x, length);
}

std::vector<RectDv> Drawing::boxes(Drawn::Kind kind) const {
  std::vector<RectDv> all;
  for (const Drawn& one : only(kind)) all.push_back(one.bounds());
  return all;
}

std::string Drawing::texts() const {
  std::string all;
  for (const Drawn& one : only(Drawn::Kind::text)) {
    all += (all.empty() ? "" : "|") + KlString(one.text).toUtf8();
  }
  return all;
}

// Bands are numbered from 1, so the time column is number 2 with a column at its left and number 1
// without.
ScaleChart::ScaleChart(uint32_t start, uint32_t end, int32_t dayWidth, int32_t leftColumnWidth)
    : start_(start), end_(end), timeColumn_(leftColumnWidth > 0 ? 2 : 1) {
  // Set before any time is passed on, since the start and end below are given in seconds.
  client.set(ClientAttr::timeMode, TimeMode::seconds);
  project = client.create<ProjectAttr>();
  chart = project.create<ChartAttr>(ChartKind::bar);
  axis = project.create<AxisAttr>(AxisKind::time);
  axis.set(AxisAttr::startTime, start).set(AxisAttr::endTime, end);
  section = addSection(start, dayWidth);

  if (leftColumnWidth > 0) {
    check(ycInsertBand(client, chart, int(BandKind::column), int(Placement::atEnd), 0));
  }
  check(ycInsertBand(client, chart, int(BandKind::timeColumn), int(Placement::atEnd), 0));
  check(ycInsertBand(client, chart, int(BandKind::row), int(Placement::atEnd), 0));
  if (leftColumnWidth > 0) cellAt(1, 1).as<BandAttr>().set(BandAttr::columnWidth, leftColumnWidth);
  const auto timeBand = cellAt(timeColumn_, 1).as<BandAttr>();
  timeBand.set(BandAttr::timeAxis, axis)
      .set(BandAttr::startTime, start)
      .set(BandAttr::endTime, end);
  // The row was needed only to name the columns.
  YcRaster& raster = client.engineObject<YcChart>(chart).getRaster();
  // With the row gone the chart has none, which agrees with rows_ being 0: the first row that is
  // added gets the number 1.
  raster.deleteBandIfEmpty(raster.getFirstBand(Axis::row, BandType::content));
}

// Each call creates a new position object, even for a cell that was named before.
ScaleChart::Cell ScaleChart::cellAt(int column, int row) {
  const Cell cell = chart.create<PositionAttr>(PositionKind::cell);
  check(ycSetPosition(client, 0, cell, int(Coordinates::bandNumbers), column, row));
  return cell;
}

Object<SectionAttr> ScaleChart::addSection(uint32_t start, int32_t dayWidth) {
  const auto added = project.create<SectionAttr>(SectionKind::time);
  added.set(SectionAttr::startTime, start).set(SectionAttr::unitWidth, dayWidth);
  axis.set(AxisAttr::addSection, added);
  return added;
}

Object<CalendarAttr> ScaleChart::addWorkWeek() {
  const auto week = project.create<ProfileAttr>(ProfileKind::week);
  for (const int weekday : {6, 7}) {
    const auto day = project.create<TimeAttr>(TimeKind::recurrent).set(TimeAttr::weekday, weekday);
    week.set(ProfileAttr::addNonWorkTime, day);
  }
  const auto calendar = project.create<CalendarAttr>(CalendarKind::plain);
  // The week is complete with both days before the calendar receives it.
  check(ycAddProfile(client, calendar, int(ProfileInsertion::atOnce), 0, week));
  return calendar;
}

void ScaleChart::foldWeeks(const Object<SectionAttr>& section) {
  // A period of 86400 seconds is one day, and seven of them make up the range.
  section.set(SectionAttr::periodLength, 86400).set(SectionAttr::periodsPerRange, 7);
}

ScaleChart::Cell ScaleChart::addRow(int32_t height) {
  check(ycInsertBand(client, chart, int(BandKind::row), int(Placement::atEnd), 0));
  // rows_ has to grow with each row that is inserted at the end, here and in addHistogram(), as it
  // is the number by which the new row is found.
  const Cell cell = cellAt(timeColumn_, ++rows_);
  cell.as<BandAttr>().set(BandAttr::rowHeight, height);
  return cell;
}

// A cell of the time column has a neighbour only if the chart was made with a left column;
// otherwise the column number would be 0.
ScaleChart::Cell ScaleChart::leftOf(const Cell& cell) {
  int32_t column = 0;
  int32_t row = 0;
  check(ycGetPosition(client, 0, cell, int(Coordinates::bandNumbers), &column, &row));
  return cellAt(column - 1, row);
}

Object<GridAttr> ScaleChart::addBandGrid(const Cell& row, int32_t rowHeight) {
  const auto grid = chart.create<GridAttr>(GridKind::bandGrid);
  grid.set(GridAttr::addAxisSections, axis).set(GridAttr::rowHeight, rowHeight);
  row.as<BandAttr>().set(BandAttr::bandGrid, grid);
  return grid;
}

// The value axis, its section and the band all start at the lowest value. The section gives each
// unit of the value the same height, and the numeric row counts as a row like those of addRow().
ScaleChart::Histogram ScaleChart::addHistogram(int32_t lowest, int32_t highest,
                                               int32_t valueHeight) {
  const auto values = project.create<AxisAttr>(AxisKind::numeric);
  values.set(AxisAttr::startValue, lowest).set(AxisAttr::endValue, highest);
  const auto all = project.create<SectionAttr>(SectionKind::numeric);
  all.set(SectionAttr::startValue, lowest).set(SectionAttr::unitWidth, valueHeight);
  values.set(AxisAttr::addSection, all);

  check(ycInsertBand(client, chart, int(BandKind::numericRow), int(Placement::atEnd), 0));
  const Cell cell = cellAt(timeColumn_, ++rows_);
  const auto band = cell.as<BandAttr>();
  band.set(BandAttr::numericAxis, values)
      .set(BandAttr::minValue, lowest)
      .set(BandAttr::maxValue, highest);
  return {cell, values, all};
}

Object<ScaleAttr> ScaleChart::addTimeScale() {
  const auto scale = chart.create<ScaleAttr>(ScaleKind::time).set(ScaleAttr::axis, axis);
  scale.set(ScaleAttr::startTime, start_).set(ScaleAttr::endTime, end_);
  // The scale gets a new row at the end, which starts with a height of 0.
  return scale.set(ScaleAttr::position, addRow(0));
}

Object<ScaleAttr> ScaleChart::addNumericScale(const Histogram& histogram) {
  const auto scale =
      chart.create<ScaleAttr>(ScaleKind::numeric).set(ScaleAttr::axis, histogram.axis);
  scale.set(ScaleAttr::startValue, histogram.axis.get(AxisAttr::startValue));
  scale.set(ScaleAttr::endValue, histogram.axis.get(AxisAttr::endValue));
  // The scale stands beside the histogram, so the chart needs its left column. Its range is read
  // back from the value axis, which keeps the two in step.
  return scale.set(ScaleAttr::position, leftOf(histogram.cell));
}

Object<RibbonAttr> ScaleChart::addRibbon(const Object<ScaleAttr>& scale, RibbonKind kind,
                                         Handle inSection) {
  // A section given by the caller takes precedence. A scale without an axis leaves it at 0.
  if (const Handle itsAxis = scale.get(ScaleAttr::axis); itsAxis && !inSection) {
    inSection = client.object<AxisAttr>(itsAxis).get(AxisAttr::firstSection);
  }
  const auto ribbon = chart.create<RibbonAttr>(kind);
  check(ycInsertRibbon(client, scale, inSection, ribbon, int(Placement::atEnd), 0));
  return ribbon;
}

Object<GridAttr> ScaleChart::addGrid(GridKind kind, const Cell& from, const Cell& to) {
  const auto grid = chart.create<GridAttr>(kind);
  // Lines for values need the axis of a histogram, so `from` must lie in a numeric row for them.
  // The other kinds use the time axis of the chart.
  const bool isOfValues = kind == GridKind::numericLines;
  grid.set(GridAttr::addAxisSections,
           isOfValues ? from.as<BandAttr>().get(BandAttr::numericAxis) : axis.handle);
  return grid.set(GridAttr::fromPosition, from).set(GridAttr::toPosition, to);
}

Object<ValueLineAttr> ScaleChart::addLine(ValueLineKind kind, const Cell& from, const Cell& to) {
  const auto line = chart.create<ValueLineAttr>(kind);
  return line.set(ValueLineAttr::fromPosition, from).set(ValueLineAttr::toPosition, to);
}

Object<CurveAttr> ScaleChart::addCurve(const Cell& cell, CurveKind kind, const Points& points) {
  const auto times = addData({});
  const auto values = addData({});
  int index = 0;
  // Times and values go into two containers that are matched by index, so both entries of a point
  // are written before the index moves on. The values need the extended call because they are
  // floating-point numbers.
  for (const auto& [time, value] : points) {
    check(ycWriteDCEntry(client, times, index, int(EntryCode::seconds), int32_t(time), nullptr));
    check(ycWriteDCEntryEx(client, values, index++, int(EntryCode::number), 0, nullptr, value));
  }
  const auto curve = chart.create<CurveAttr>(kind);
  return curve.set(CurveAttr::times, times)
      .set(CurveAttr::values, values)
      .set(CurveAttr::position, cell);
}

// Defines a new colour in the client's table and returns its number. 0x4080C0 is split into 0x40,
// 0x80 and 0xC0. The bits above the lowest 24 must be 0, since the red part is not masked. Numbers
// are not reused, even for an equal colour: the first two calls yield 20 and 21.
int32_t ScaleChart::colorOf(uint32_t rgb) {
  check(ycSetRGBValues(client, client, nextColor_, rgb >> 16, rgb >> 8 & 0xFF, rgb & 0xFF));
  return nextColor_++;
}

Object<HighlightAttr> ScaleChart::addHilite(uint32_t lineRgb, uint32_t fillRgb) {
  const auto hilite = chart.create<HighlightAttr>();
  return hilite.set(HighlightAttr::lineColor, colorOf(lineRgb))
      .set(HighlightAttr::fillColor, colorOf(fillRgb));
}

Object<DataContainerAttr> ScaleChart::addData(const std::vector<Value>& entries) {
  const auto data = project.create<DataContainerAttr>(DataContainerKind::stored);
  int index = 0;
  for (const Value& entry : entries) {
    // Number and text are both handed over, and the code says which of them counts.
    const EntryCode code = entry.isText ? EntryCode::text : EntryCode::integer;
    check(ycWriteDCEntry(client, data, index++, int(code), entry.number, entry.text.c_str()));
  }
  return data;
}

Drawing ScaleChart::record(Handle handle, std::optional<RectWd> shown) const {
  auto& engineChart = client.engineObject<YcChart>(chart);
  const RectWd window =
      shown.value_or(RectWd{0, 0, engineChart.getWidth(), engineChart.getHeight()});
  const auto painter =
      make<RecordingPainter>(&client.system(), SizeWd{widthOf(window) + 1, heightOf(window) + 1});
  Local<RecordingView> recording(engineChart, *painter, window);

  auto& object = client.engineObject<YcGraphObject>(handle);
  // An object with a drawing priority draws itself for the window. One without is drawn by column,
  // so it must have been placed in one.
  if (object.getDrawingPriority() != 0) {
    object.drawPrioritized(recording, window);
  } else {
    object.draw(recording, *object.getColumn());
  }
  for (Drawn& one : painter->drawn) {
    // Undoes the shift of the origin: with a window that starts at x = 1000, a recorded 25 becomes
    // 1025 and can be compared with places in the chart.
    for (PointDv& point : one.points) point = {point.x + window.x1, point.y + window.y1};
  }
  return {std::move(painter->drawn)};
}

Picture ScaleChart::paint() {
  const SizeWd size = client.engineObject<YcChart>(chart).getExtent();
  const Factors pixel = KlTGISystem::of(&client.system()).getPixelSizeWd();
  // The division is cut off, so one pixel is added for the rest: 1000 units at 15 per pixel are
  // 66.7, which gives 67.
  return paint(int(size.width / pixel.x) + 1, int(size.height / pixel.y) + 1);
}

Picture ScaleChart::paint(int width, int height) {
  // The view is created by the first call and kept, so a test can scroll or change it and paint
  // again. Later calls do not resize it and must pass the same size.
  if (!view.handle) {
    view = chart.create<ViewAttr>(ViewKind::chart);
    check(ycSetViewPtrAttr(client, view, ViewAttr::window, -9999));
    check(ycResizeView(client, view, 0, 0, width, height));
    view.set(ViewAttr::startAt, cellAt(1, 1)).set(ViewAttr::zoomTo, kFullZoom);
  }
  return Picture(client, view, width, height);
}

}  // namespace support
