#pragma once

#include <memory>
#include <vector>

#include "ui/controls/samples/sample_chart.h"
#include "ui/elements/samples/bar_previews.h"
#include "wrapper/calendars.h"
#include "wrapper/nodes.h"

namespace ui {

// A chart with nothing but a bar. Its node leaves the layers before they end.
class SampleBar : public SampleChart {
 public:
  SampleBar(app::RyBarChart& chart, const RyLayerPreview::Bar& bar);
  ~SampleBar() override;

  // As high as a row of 20 mm, or as the bar needs it.
  void fitRow(Size pixels);
  Rect placeOfField(int layer, int field);

 private:
  void takeRecord();
  void takeData(app::RyBarChart& chart, const app::RyLogicNode& node);
  int placeOfSymbol(const app::RyLayerBase& symbol) const;
  void takeDates(app::GfLayer& layer, const app::RyLayerBase& definition) const;

  std::vector<std::unique_ptr<app::RyLayerBase>> layers_;
  app::GfCalendar calendar_{project()};
  app::GfSetDataContainer record_{project()};
  app::GfLogicNode node_{project()};
};

// What samples leave free at both ends: 15 % of their span, or of a day.
app::DateSpan withMargins(app::DateSpan dates);
void widen(std::optional<app::DateSpan>& all, app::DateSpan one);
extern const app::DateSpan kSampleDates;

}  // namespace ui
