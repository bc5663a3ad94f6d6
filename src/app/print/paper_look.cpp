#include "app/print/paper_look.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <vector>

#include "app/appearance/tables/table_handler.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/diagram_end.h"
#include "app/model/chart/decoration.h"
#include "app/model/chart/raster/chart_areas.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/settings/client.h"
#include "vocabulary/drawing.h"
#include "wrapper/chart.h"
#include "wrapper/collections.h"
#include "wrapper/core/put_back.h"
#include "wrapper/printing.h"
#include "wrapper/scales.h"
#include "wrapper/view.h"

namespace app {
namespace {

// The chart keeps its pane colour in the place of this one.
constexpr int kPaneColorIndex = Color::lightGrey;

// While this lives, the views of a chart show no markings and have the pane's own colour. A view
// may go meanwhile, since the host of a dialog can change the size of the picture.
class [[nodiscard]] ViewsForPaper {
 public:
  explicit ViewsForPaper(RyBarChart& chart) {
    GfSelector selector(chart.getGfProject());
    selector.setReferenceChart(chart.getGfChart());
    selector.select(Criterion::views);
    for (GfView* view : selector.items<GfView>()) {
      if (view->get(ViewAttr::kind) != ViewKind::chart) continue;
      views_.push_back({std::make_unique<GfView>(chart.getClient(), view->getHandle()),
                        view->get(ViewAttr::showsMarkings), view->get(ViewAttr::backgroundColor)});
      view->set(ViewAttr::showsMarkings, false);
      view->set(ViewAttr::backgroundColor, kPaneColorIndex);
    }
  }
  ~ViewsForPaper() {
    for (const Former& former : views_) {
      putBack([&] {
        former.view->set(ViewAttr::showsMarkings, former.showedMarkings);
        former.view->set(ViewAttr::backgroundColor, former.background);
      });
    }
  }
  ViewsForPaper(const ViewsForPaper&) = delete;
  ViewsForPaper& operator=(const ViewsForPaper&) = delete;

 private:
  struct Former {
    std::unique_ptr<GfView> view;
    bool showedMarkings;
    int background;
  };
  std::vector<Former> views_;
};

// While this lives, the rows of the diagram take no room.
class [[nodiscard]] HiddenDiagram {
 public:
  explicit HiddenDiagram(RyBarChart& chart) : cover_(chart.getGfChart()) {
    chart.getGfChart().set(ChartAttr::areaSize, 0);
    cover_.set(AreaAttr::placeOverRows, &chart.areas().getDiagramAreaRect());
  }
  ~HiddenDiagram() {
    putBack([&] { cover_.set(AreaAttr::remove); });
  }

 private:
  GfArea cover_;
};

// While this lives, no histogram is higher than a sheet of paper. One of costs would be kilometres
// high otherwise, and nothing beside it could be read.
class [[nodiscard]] HistogramsForPaper {
 public:
  explicit HistogramsForPaper(RyBarChart& chart) {
    const RyHistogramHandler* const histograms = chart.getHistogramHandler();
    if (!histograms) return;
    for (const RyHistogram& histogram : *histograms) {
      const ValueRange values = histogram.getNumericScaleHandler().getStartEndValues();
      for (GfSection* const section : histogram.getNumericScaleHandler().getEngineSections()) {
        shrink(*section, double(values.highest) - values.lowest);
      }
    }
  }
  ~HistogramsForPaper() {
    for (const auto& former : former_) {
      putBack([&] { former.first->setBasicUnitWidth(former.second); });
    }
  }
  HistogramsForPaper(const HistogramsForPaper&) = delete;
  HistogramsForPaper& operator=(const HistogramsForPaper&) = delete;

 private:
  void shrink(GfSection& section, double values) {
    constexpr double kMostHeight = 25'000;
    const double width = section.getBasicUnitWidth();
    const double valuesPerUnit = double(section.get(SectionAttr::valueUnit)) /
                                 std::max(section.get(SectionAttr::valueUnitDivisor), 1);
    const double height = values / valuesPerUnit * width;
    if (!(height > kMostHeight)) return;
    section.setBasicUnitWidth(width * kMostHeight / height);
    former_.emplace_back(std::make_unique<GfSection>(*section.getClient(), section.getHandle()),
                         width);
  }

  std::vector<std::pair<std::unique_ptr<GfSection>, double>> former_;
};

}  // namespace

int showOnPaper(RyBarChart& chart, bool withDiagram, const std::function<int()>& work) {
  chart.getTableHandler().makeAllRows();
  std::optional<HiddenDiagram> hiddenDiagram;
  if (!withDiagram) hiddenDiagram.emplace(chart);
  const HistogramsForPaper histograms(chart);
  const auto leavePaper = [&] {
    chart.diagramEnd().moveTo(0);  // no page may have shown its end
    chart.decoration().destroyTextPlotLegend();
    chart.updates().updatePanes(PaneUpdate::widths);
  };
  const ViewsForPaper views(chart);
  const Restore printing(chart.state().outputMode, OutputMode::printing);
  // Taking the legend out raises events, which may throw: it is no destructor's job.
  int result = 0;
  try {
    result = work();
  } catch (...) {
    leavePaper();
    throw;
  }
  leavePaper();
  return result;
}

void layOutPages(RyBarChart& chart, const GfPageLayout& layout, int width, int pages) {
  DiagramEnd& diagram = chart.diagramEnd();
  const int32_t widthOnPage = diagram.getWidth();
  chart.getGfChart().endOutput();         // all else is for the whole chart, not for a page of it
  chart.getTableHandler().makeAllRows();  // the application may have changed the chart in a dialog
  const DiagramEnd::LabelEnds labels = diagram.measureLabels();
  const int32_t end = diagram.getEndOfAll(labels);
  const bool fitsTimeScale = layout.get(PageLayoutAttr::fitsTimeScale) ||
                             layout.get(PageLayoutAttr::scaling) == Scaling::zoomWithHorizontalFit;
  const bool hasLimits =
      layout.get(PageLayoutAttr::startTime) != 0 || layout.get(PageLayoutAttr::endTime) != 0;
  diagram.moveTo(fitsTimeScale ? std::max(end, diagram.getEndOfLabels(labels, widthOnPage, pages))
                               : end);
  if (!fitsTimeScale && !hasLimits) diagram.fillPages(labels, widthOnPage, pages);
  chart.decoration().updateTextPlotLegend(width);
}

}  // namespace app
