#pragma once

#include <string>

#include "support/client.h"
#include "support/picture.h"
#include "vocabulary/band.h"
#include "vocabulary/box.h"
#include "vocabulary/chart.h"
#include "vocabulary/client.h"
#include "vocabulary/data.h"
#include "vocabulary/field.h"
#include "vocabulary/grid.h"
#include "vocabulary/layer.h"
#include "vocabulary/link.h"
#include "vocabulary/node.h"
#include "vocabulary/position.h"
#include "vocabulary/project.h"
#include "vocabulary/scale.h"
#include "vocabulary/view.h"

namespace support {

// A small bar chart with a client of its own, made through the engine's interface:
//
//   column 1   a table, 100 pixels wide       row 1        the scale, with a ribbon of days
//   column 2   `days` days of 10 pixels       rows 2 ...   `rows` empty ones; all 30 pixels high
//
// Days count from 0, which is Monday, 5 January 2026. The view shows it at 100 % from its corner.
class Gantt {
 public:
  explicit Gantt(int rows = 3, int days = 28);

  static constexpr int32_t pixel = 22;  // world units
  static constexpr int32_t tableWidth = 100 * pixel, dayWidth = 10 * pixel, rowHeight = 30 * pixel;
  static constexpr int32_t left = 2, top = 4;  // of the first cell, behind the chart's fixed bands
  static constexpr int tableColumn = 1, timeColumn = 2, scaleRow = 1;
  enum Entry { nameEntry, startEntry, endEntry };
  static constexpr uint32_t barColor = 0x3070C0, linkColor = 0x008000, lineColor = 0xE00000;

  static uint32_t secondsOf(double day);
  static std::u16string textOf(double day);  // for attributes that take a time
  // Pixels of the unscrolled view.
  static int xOf(double day) { return static_cast<int>((tableWidth + day * dayWidth) / pixel); }
  static int middleOf(int row) { return ((row - 1) * rowHeight + rowHeight / 2) / pixel; }

  Object<PositionAttr> cell(int column, int row) const;  // a new one each time
  Object<HighlightAttr> look(uint32_t rgb) const;        // filled and outlined in it
  Object<DataContainerAttr> record(double from, double to, const std::u16string& name = {}) const;

  // Nodes and links come with the chart, for the attributes that need it.
  Object<NodeAttr> addBar(int row, double from, double to, const std::u16string& name = {}) const;
  Object<LinkAttr> addLink(Handle predecessor, Handle successor) const;  // and routes it
  Object<BoxAttr> addTableRow(int row, const std::u16string& text) const;
  Object<ValueLineAttr> addDateLine(double day) const;

  Picture paint() const { return {client, view, width, height}; }

  const int rows;
  const int width;  // of the view: that of the chart, up to 1920 × 1080
  const int height;
  const Client client;
  const Object<ProjectAttr> project;
  const Object<ChartAttr> chart;
  const Object<ViewAttr> view;
  const Object<AxisAttr> axis;
  const Object<SectionAttr> section;
  const Object<ScaleAttr> scale;
  const Object<RibbonAttr> ribbon;
  const Object<LayerAttr> layer;  // a rectangle of 10 pixels in barColor
  const Object<FormatAttr> tableFormat;

 private:
  void addBands(int days) const;
  Handle scratchCell(int column, int row) const;

  const Object<PositionAttr> scratchCell_;
  const Object<HighlightAttr> linkLook_;
};

}  // namespace support
