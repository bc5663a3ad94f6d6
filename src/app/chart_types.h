#pragma once

#include <array>
#include <cstdint>

#include "vocabulary/flags.h"

// The kinds, modes and flags in which document, chart model and view speak to each other.
namespace app {

// The parts of a Gantt chart. Each has a pane in the view.
enum class RyBarChartComponent {
  None = -1,
  TopTitle = 0,
  ListTitle,
  List,
  AdditionalList,
  BottomListTitle,
  TimeScale,
  Diagram,
  AdditionalDiagram,
  BottomTimeScale,
  RightListTitle,
  RightList,
  BottomRightListTitle,
  Legend,
  HistogramHorScaleTitle,
  HistogramHorScale,
  HistogramVerScale,
  Histogram,
};
inline constexpr int kComponentCount = 17;
inline constexpr auto kComponents = [] {
  std::array<RyBarChartComponent, kComponentCount> all{};
  for (int number = 0; number < kComponentCount; ++number)
    all[number] = RyBarChartComponent{number};
  return all;
}();

enum class RyBarGroupingState { none = 0, hierarchy = 1, grouping = 2 };

enum class RyTablePosition { none = -1, left = 0, right = 1 };
inline constexpr RyTablePosition kTablePositions[] = {RyTablePosition::left,
                                                      RyTablePosition::right};

// The dummy row above or below the diagram.
enum class RyBarDiagramTBLR { top = 1, bottom = 2 };

// What can be drawn over the rows of one node or group.
enum class GridAndLineType { lineGrid = 1, calendarGrid = 139, dateLine = 136 };
inline constexpr GridAndLineType kGridAndLineTypes[] = {
    GridAndLineType::lineGrid, GridAndLineType::calendarGrid, GridAndLineType::dateLine};

// The seconds that a bar or a project covers; `end` is the first one after it.
struct DateSpan {
  uint32_t start = 0;
  uint32_t end = 0;
  bool operator==(const DateSpan&) const = default;
};

// In world units; −1 is not measured.
struct ChartSizes {
  int32_t diagramWidth = -1;
  int32_t diagramHeight = -1;
  int32_t leftTableWidth = -1;
  int32_t rightTableWidth = -1;
  int32_t histogramHeight = -1;
  int32_t topTitleHeight = -1;
  int32_t legendHeight = -1;
  int32_t timeScaleHeight = -1;
  int32_t bottomTimeScaleHeight = -1;
  int32_t histogramTop = -1;
  int32_t histogramBottom = -1;

  bool operator==(const ChartSizes&) const = default;
};

// What the view is told has changed in the chart.
enum class PaneUpdate : uint32_t {
  none = 0,
  scrollRanges = 1,
  widths = 2,
  heights = 8,
  histogramRows = 16,
  tables = scrollRanges | widths,
  rows = scrollRanges | heights,
};
VOCABULARY_FLAGS(PaneUpdate);

// The work that a chart puts off while its updates are suspended.
enum class Update {
  leftTable = 0,
  rightTable = 1,
  calendars = 2,
  curveValues = 3,
  chart = 4,
  layersWithRecords = 5,
  layers = 6,
  optimizedGroups = 7,
  summaryBars = 8,
  panes = 9,
  groupLevels = 10,
  groupGraphics = 11,
  diagramRows = 12,
  structureCodes = 13,
  scheduling = 14,
  recordConnections = 15,
  changedRecords = 16,
  linkAppearances = 17,
  dataFilter = 18,
  groupSorting = 19,
  currentCurves = 20,
  allCurves = 21,
  links = 22,
  diagramCover = 23,
  gridCopies = 24,
  timeRange = 25,
  outline = 26,
  filteredNodes = 27,
};
inline constexpr int kUpdateCount = 28;

// What the application answers to an event. Those that ask start as `byDefault`.
enum class EventStatus : uint32_t {
  refused = 0,
  ok = 1,
  byDefault = 2,
  noPopup = 4,
  handled = 1024,    // a bit: nothing further is done, and nothing is undone
  corrected = 2048,  // a bit: it has written other values than those about which it was asked
};
VOCABULARY_FLAGS(EventStatus);

// What has happened to a node or record; the bits of several changes add up.
enum class Modification : uint32_t {
  none = 0,
  anything = 1,
  start = 2,
  end = 4,
  moved = 8,
  changedGroup = 16,
  bySchedule = 32,
  hierarchy = 64,
  byResourceScheduling = 128,
};
VOCABULARY_FLAGS(Modification);

}  // namespace app
