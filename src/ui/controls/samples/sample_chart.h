#pragma once

#include <functional>
#include <optional>

#include "app/chart_types.h"
#include "app/engine_names.h"
#include "platform/graphics/bitmap.h"
#include "ui/names.h"
#include "vocabulary/time_unit.h"
#include "wrapper/chart.h"
#include "wrapper/project.h"
#include "wrapper/scales.h"
#include "wrapper/view.h"

namespace app {
class RyGlobalDataHolder;
}

namespace ui {

// A chart of the engine for a picture, in a project of its own. It has one cell, whose time scale
// is as long as the picture is wide. What is put into it ends before it.
class SampleChart {
 public:
  static constexpr app::DateSpan kAnyDates{10000, 10700};

  explicit SampleChart(app::RyGlobalDataHolder& holder, app::DateSpan dates = kAnyDates,
                       vocabulary::TimeUnit unit = vocabulary::TimeUnit::second);
  virtual ~SampleChart() = default;

  app::GfProject& project() { return project_; }
  app::GfBarChart& chart() { return chart_; }
  app::GfCellPosition& cell() { return cell_; }

  // Makes the cell as large as a picture of so many pixels at that zoom. Answers its size in world
  // units; a width of 0 when there is no room for it.
  Size fit(Size pixels, int zoom = vocabulary::kFullZoom);
  void startAt(const app::GfPosition& cell);  // in the place of its own
  platform::Bitmap paint(double pixelRatio);
  // In the painted picture, between two places in the world; empty where one is missing.
  Rect pixelsBetween(std::optional<app::Point> from, std::optional<app::Point> to);
  // The same of a rectangle that `fill` has the engine write.
  Rect pixelsOf(const std::function<int(app::GfRect&)>& fill);

 private:
  app::GfProject project_;
  app::GfSection section_{project_, app::SectionKind::time};
  app::GfTimeAxis axis_{project_};  // it can't be deleted while the chart uses it
  app::GfBarChart chart_{project_};
  app::GfRowBand row_{chart_, app::Placement::atEnd};
  app::GfBand column_{chart_, app::BandKind::timeColumn, app::Placement::atEnd};
  app::GfCellPosition cell_{chart_};
  app::GfTimeScale scale_{chart_};
  app::GfChartView view_{chart_};
  Size pixels_;
};

}  // namespace ui
