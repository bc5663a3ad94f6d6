#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "support/client.h"
#include "support/picture.h"
#include "support/recording_painter.h"
#include "vocabulary/band.h"
#include "vocabulary/calendar.h"
#include "vocabulary/chart.h"
#include "vocabulary/curve.h"
#include "vocabulary/data.h"
#include "vocabulary/grid.h"
#include "vocabulary/highlight.h"
#include "vocabulary/position.h"
#include "vocabulary/project.h"
#include "vocabulary/ribbon.h"
#include "vocabulary/scale.h"
#include "vocabulary/view.h"

namespace support {

// A local time, by the daylight-saving rules of a new client.
uint32_t localTime(int year, int month, int day, int hour = 0, int minute = 0);

// What one object has drawn, in world units.
struct Drawing {
  std::vector<Drawn> drawn;

  std::vector<Drawn> only(Drawn::Kind kind) const;
  // The x of the upright lines and the y of the level ones; with a length, of those that have it.
  std::vector<int32_t> uprightLines(std::optional<int32_t> length = {}) const;
  std::vector<int32_t> levelLines(std::optional<int32_t> length = {}) const;
  std::vector<canvas::RectDv> boxes(Drawn::Kind kind) const;
  std::string texts() const;  // parted by "|"
};

// A bar chart for scales, grids and curves: a time column, if wanted another one at its left, and
// the rows that are added. Its client takes times as seconds.
class ScaleChart {
 public:
  // The axis has one section, with so many world units for each day.
  ScaleChart(uint32_t start, uint32_t end, int32_t dayWidth, int32_t leftColumnWidth = 0);

  Object<SectionAttr> addSection(uint32_t start, int32_t dayWidth);
  // Saturdays and Sundays are off.
  Object<CalendarAttr> addWorkWeek();
  // The days of each week lie on top of each other.
  static void foldWeeks(const Object<SectionAttr>& section);

  // Rows are named by their cell in the time column.
  using Cell = Object<PositionAttr>;
  Cell addRow(int32_t height);
  Cell leftOf(const Cell& cell);
  Object<GridAttr> addBandGrid(const Cell& row, int32_t rowHeight);

  struct Histogram {
    Cell cell;
    Object<AxisAttr> axis;
    Object<SectionAttr> section;
  };
  Histogram addHistogram(int32_t lowest, int32_t highest, int32_t valueHeight);

  // Both in a row or a cell of their own, over the whole axis.
  Object<ScaleAttr> addTimeScale();
  Object<ScaleAttr> addNumericScale(const Histogram& histogram);
  // Last in that section; by default the first one of the scale's axis.
  Object<RibbonAttr> addRibbon(const Object<ScaleAttr>& scale, RibbonKind kind, Handle section = 0);

  Object<GridAttr> addGrid(GridKind kind, const Cell& from, const Cell& to);  // in all sections
  Object<ValueLineAttr> addLine(ValueLineKind kind, const Cell& from, const Cell& to);
  using Points = std::vector<std::pair<uint32_t, double>>;
  Object<CurveAttr> addCurve(const Cell& cell, CurveKind kind, const Points& points);

  Object<HighlightAttr> addHilite(uint32_t lineRgb, uint32_t fillRgb = 0xFFFFFF);
  Object<DataContainerAttr> addData(const std::vector<Value>& entries);

  // Draws one object in a window of the world; by default in one that holds the whole chart.
  Drawing record(Handle object, std::optional<canvas::RectWd> window = {}) const;
  // At full size: all of it, or a window that starts at its corner and can be scrolled.
  Picture paint();
  Picture paint(int width, int height);

  Client client;
  Object<ProjectAttr> project;
  Object<ChartAttr> chart;
  Object<ViewAttr> view;
  Object<AxisAttr> axis;
  Object<SectionAttr> section;

 private:
  Cell cellAt(int column, int row);
  int32_t colorOf(uint32_t rgb);

  const uint32_t start_;
  const uint32_t end_;
  const int timeColumn_;
  int rows_ = 0;
  int32_t nextColor_ = 20;
};

}  // namespace support
