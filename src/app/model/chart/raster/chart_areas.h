#pragma once

#include <memory>
#include <optional>

#include "app/chart_types.h"
#include "app/model/chart/raster/cells.h"

namespace app {

class RyBarChart;

// The first and the last cell of an area.
struct CellArea {
  BandNumbers first;
  BandNumbers last;
  bool operator==(const CellArea&) const = default;
};

struct AreaOptions {
  bool withTimeScale = false;  // the diagram begins with the row of its scale
  bool wholeDiagram = false;   // it reaches from one all-diagram dummy row to the other
};

struct WorldArea {
  Point topLeft;
  Point bottomRight;
  int32_t width() const { return bottomRight.x - topLeft.x; }
  int32_t height() const { return bottomRight.y - topLeft.y; }
};

// Where the components of a Gantt chart lie in its raster.
class ChartAreas {
 public:
  explicit ChartAreas(RyBarChart& chart);
  ~ChartAreas();

  // Puts the current scale above and below the diagram.
  void installTimeScales();

  // Nothing for a component that has no cells, and for the top title and the legend, whose bands
  // have no numbers.
  std::optional<CellArea> getComponentArea(RyBarChartComponent component,
                                           AreaOptions options = {}) const;
  // Sets those positions that are given; false where there is no area.
  bool setCellPositionsToComponentArea(RyBarChartComponent component, GfPosition* first,
                                       GfPosition* last, AreaOptions options = {}) const;
  std::optional<WorldArea> getWorldArea(RyBarChartComponent component,
                                        AreaOptions options = {}) const;
  // The corners of the diagram, in which boxes find their places.
  std::optional<WorldArea> getObjectContainerArea() const;

  // For grids and date lines. They grow and shrink with the rows between their corners.
  GfRect& getDiagramAreaRect();
  GfRect* getHistogramAreaRect();  // null without histogram rows

  // The diagram's column, in the all-diagram top dummy row.
  void getNextComponentPosition(GfPosition& position) const;

  // Makes a row for a histogram at this index, or with kAtEnd behind the others, and moves
  // `position` into it.
  static constexpr int kAtEnd = -1;
  static constexpr int kLeastScaleColumnWidth = 10;  // of their scales, where there is no table
  void insertHistogramCell(GfPosition& position, int index, const GfHighlight* background);
  void removeHistogramRow(int row);  // once nothing stands in it

  // Histograms alone are shown while the diagram is hidden. Both do nothing with
  // "BarHistogramOnly".
  void showDiagram();
  void hideDiagram();
  void renewDiagramCover();  // so that it hides new rows too

 private:
  struct HistogramMarkers;

  struct Bands {
    int first;
    int last;
  };

  std::optional<Bands> rowsOf(RyBarChartComponent component, AreaOptions options) const;
  Bands columnsOf(RyBarChartComponent component) const;
  int centreRow() const;
  bool has(RyBarChartComponent component) const;
  std::unique_ptr<GfRect> makeRect(RyBarChartComponent component, AreaOptions options = {}) const;
  void provideScaleColumn();
  void createHistogramMarkers();
  void setDiagramShown(bool shown);
  void setDiagramCover(bool on);

  RyBarChart& chart_;
  std::unique_ptr<HistogramMarkers> histogramMarkers_;
  std::unique_ptr<GfRect> diagramArea_;
  std::unique_ptr<GfRect> histogramArea_;
  std::unique_ptr<GfHighlight> coverHighlight_;
  std::unique_ptr<GfArea> cover_;
};

}  // namespace app
