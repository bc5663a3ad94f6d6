/*
 * Sets up a Gantt for dragging tests and translates between short time texts, seconds and view
 * pixels. A test makes a bar with `bar` and a phantom with `phantomOf`, and calls `grab` before
 * `drag`, because the pointer's way counts from the grabbed point. `drag` draws the phantom at the
 * pixel of a text and answers the resulting dates as text again. The free functions make positions
 * and rectangles in a chart and read them back in world units.
 */
#pragma once

#include <cstdio>
#include <string>

#include "support/bars.h"
#include "vocabulary/phantom.h"

namespace support {

using TestPhantom = Object<PhantomAttr>;

inline Object<PositionAttr> positionAt(const Object<ChartAttr>& chart, Coordinates kind, int x,
                                       int y, Handle view = 0) {
  const auto position = chart.create<PositionAttr>(PositionKind::point);
  check(ycSetPosition(chart.client, view, position, static_cast<int>(kind), x, y));
  return position;
}

inline canvas::PointWd worldOf(const Object<PositionAttr>& position) {
  canvas::PointWd point;
  check(ycGetPosition(position.client, 0, position, static_cast<int>(Coordinates::world), &point.x,
                      &point.y));
  return point;
}

inline Object<RectAttr> rectBetween(const Object<ChartAttr>& chart, Handle first, Handle second) {
  return chart.create<RectAttr>()
      .set(RectAttr::setFirstCorner, first)
      .set(RectAttr::setSecondCorner, second);
}

// A Gantt whose hours are 10 pixels wide. Times read "Tue 16:00", and "Tue+1 16:00" a week later.
struct DragScene : Gantt {
  // The two limit fields follow the Gantt's last own field, and the constructor tells the layer to
  // read them there.
  enum { lowerEntry = endEntry + 1, upperEntry };
  static constexpr const char* kDays[] = {"Mon", "Tue", "Wed", "Thu", "Fri", "Sat", "Sun"};

  DragScene() : Gantt(4, 42) {
    section.set(SectionAttr::unitWidth, 24 * dayWidth);
    cell(timeColumn, 2).as<BandAttr>().set(BandAttr::timeAxis, axis);
    layer.set(LayerAttr::minimumStartDateField, lowerEntry)
        .set(LayerAttr::maximumEndDateField, upperEntry);
  }

  // Reads "Tue+1 16:00" as day 7 + 1 and 16 hours. The text has to start with a name from `kDays`,
  // and the week is a single digit.
  static uint32_t time(const std::string& text) {
    int day = 0, week = 0, hour = 0, minute = 0;
    while (!text.starts_with(kDays[day])) ++day;
    if (text[3] == '+') week = text[4] - '0';
    std::sscanf(text.c_str() + text.find(' '), "%d:%d", &hour, &minute);
    return secondsOf(7 * week + day) + 3600 * hour + 60 * minute;
  }
  static std::string textOfTime(uint32_t time) {
    if (time == kNoPhantomTime) return "none";
    // Adding 30 seconds rounds to the nearest minute. 12480 minutes are day 8 at 16:00, written
    // "Tue+1 16:00".
    const int minutes = (time - secondsOf(0) + 30) / 60, day = minutes / 1440;
    char clock[32];
    std::snprintf(clock, sizeof clock, " %02d:%02d", minutes / 60 % 24, minutes % 60);
    return kDays[day % 7] + (day >= 7 ? "+" + std::to_string(day / 7) : "") + clock;
  }
  // A pixel is 360 seconds: Tue 16:00 is 40 hours, or 400 pixels, after the first Monday.
  static int pixelOf(const std::string& text) { return xOf(0) + (time(text) - secondsOf(0)) / 360; }

  void write(const Object<NodeAttr>& node, int entry, const std::string& text) const {
    const Handle data = node.get(NodeAttr::dataContainer);
    check(ycWriteDCEntry(client, data, entry, static_cast<int>(EntryCode::seconds), time(text),
                         nullptr));
    // Setting the same container again passes the changed field on to the node.
    node.set(NodeAttr::dataContainer, data);
  }
  // It counts in hours; calendar 0 is none.
  Object<NodeAttr> bar(int row, const std::string& start, const std::string& end,
                       Handle calendar) const {
    // The dates given to `addBar` are replaced below, so its row is what counts.
    const auto node = addBar(row, 0, 1).set(NodeAttr::timeUnit, TimeUnit::hour);
    if (calendar) node.set(NodeAttr::calendar, calendar);
    write(node, startEntry, start);
    write(node, endEntry, end);
    return node;
  }
  Object<PositionAttr> pointAt(const std::string& text, int row) const {
    return positionAt(chart, Coordinates::device, pixelOf(text), middleOf(row), view);
  }

  TestPhantom phantomOf(Handle node, DragMode mode = DragMode::free) const {
    return chart.create<PhantomAttr>(PhantomKind::node)
        .set(NodePhantomAttr::node, node)
        .set(PhantomAttr::mode, mode);
  }
  void grab(const TestPhantom& phantom, const std::string& text, int row = 2) const {
    phantom.set(PhantomAttr::startAt, pointAt(text, row));
    // This draw at the grabbed point starts the phantom out unmoved.
    drag(phantom, text, row);
  }
  // Answers the dates.
  std::string drag(const TestPhantom& phantom, const std::string& text, int row = 2) const {
    check(ycDrawPhantom(client, view, phantom, pixelOf(text), middleOf(row)));
    return datesOf(phantom);
  }
  static std::string datesOf(const TestPhantom& phantom) {
    return textOfTime(phantom.get(PhantomAttr::startTime)) + " - " +
           textOfTime(phantom.get(PhantomAttr::endTime));
  }

  const Object<CalendarAttr> office = newWorkWeek(*this, 8, 16);
};

// The bounding rectangle of a phantom.
inline canvas::RectWd rectOf(const TestPhantom& phantom, const Object<ChartAttr>& chart,
                             int32_t attribute = PhantomAttr::boundingRect) {
  const auto rect = chart.create<RectAttr>();
  const auto corner = chart.create<PositionAttr>(PositionKind::point);
  phantom.read(attribute, rect);
  rect.get(RectAttr::firstCorner, corner);
  // The first corner is copied out before the same position object takes the second one.
  const canvas::PointWd first = worldOf(corner);
  rect.get(RectAttr::secondCorner, corner);
  return {first.x, first.y, worldOf(corner).x, worldOf(corner).y};
}

}  // namespace support
