#pragma once

#include <array>
#include <memory>

#include "app/engine_names.h"

namespace app {

class RyBarChart;
class RyTextPlotLegend;

enum class TreeSymbol { plus = 0, minus = 1, leaf = 2 };

// What a chart has around its nodes: its own highlights, its frame and colours, the symbols of
// groups, the legend, and the area of the boxes.
class ChartDecoration {
 public:
  explicit ChartDecoration(RyBarChart& chart);
  ~ChartDecoration();

  // Once the document's formats and the chart's handlers are there.
  void createHighlights();
  void updateColors();
  void updateDateFormat();

  // Of the dummy rows above and below the diagram.
  GfHighlight* getTrackingSpaceHighlight() const { return trackingSpace_.get(); }
  void updateGfTrackingSpaceHighlight();
  GfHighlight* getHistoSeparationLineHighlight() const { return histogramSeparator_.get(); }
  // Of the line between the left table and the diagram.
  GfHighlight* getPaneBorderHighlight() const { return paneBorder_.get(); }
  void updateGfHistoSeparationLineHighlight();

  // The document's symbol, in this chart's highlight for it. Where the configuration gives that no
  // colour, its lines have the one of the text beside them.
  GfSymbol* getPlusMinusSymbol(TreeSymbol kind);

  // Titles and legend around the chart, scaled to `width` unless that is kUnscaled.
  static constexpr int kUnscaled = -1;
  void showTextPlotLegend(int width = kUnscaled);
  void updateTextPlotLegend(int width = kUnscaled);  // and moves the boxes to where it leaves room
  void destroyTextPlotLegend();
  RyTextPlotLegend* getTextPlotLegend() const { return legend_.get(); }

  // Tells the boxes where the diagram lies now.
  void updateObjectContainerArea();
  void initializeObjectContainers();

 private:
  std::unique_ptr<GfHighlight> makeHighlight() const;
  GfHighlight* symbolHighlight(TreeSymbol kind);
  void updateFrame();
  void updateRowColors();
  void updateOptions();

  RyBarChart& chart_;
  std::unique_ptr<GfHighlight> background_;
  std::unique_ptr<GfHighlight> nodeMark_;
  std::unique_ptr<GfHighlight> boxMark_;
  std::unique_ptr<GfHighlight> selectedRows_;
  std::unique_ptr<GfHighlight> trackingSpace_;
  std::unique_ptr<GfHighlight> histogramSeparator_;
  std::unique_ptr<GfHighlight> paneBorder_;
  std::unique_ptr<GfHighlight> alternateRows_;
  std::unique_ptr<GfHighlight> defaultSymbol_;
  std::array<std::unique_ptr<GfHighlight>, 2> symbols_;
  std::unique_ptr<RyTextPlotLegend> legend_;
};

}  // namespace app
