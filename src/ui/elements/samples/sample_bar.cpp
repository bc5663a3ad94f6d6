/*
 * Builds a small chart whose single node shows copies of the given layers as one bar. The
 * constructor takes the time span from the node's dates or a fixed sample, then fills its own node
 * with the real data or with a made-up record. Without a real node the layers' date fields are
 * pointed at that record, and format texts turn into field names. Once the node is in the chart,
 * fitRow chooses the zoom and placeOfField finds a field within the bar.
 */
#include "ui/elements/samples/sample_bar.h"

#include <algorithm>

#include "app/appearance/layers/layer_handler.h"
#include "app/data/data_table_handler.h"
#include "app/elements/engine_context.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/settings/tools.h"
#include "wrapper/collections.h"

namespace ui {

using namespace vocabulary;
using app::DateSpan;
using app::RyLayerBase;
using app::RyLogicNode;

namespace {

constexpr uint32_t kDay = app::RyTool::secondsOf(TimeUnit::day);
// With 86,400 seconds a day, day 20 gives 2,420,928,000, which fits into 32 unsigned bits but not
// into signed ones.
constexpr uint32_t sampleDay(int day) { return kDay * (28000 + day); }  // in any year

// Fields of the record that serves without a node.
constexpr int kStart = 1, kEnd = 2, kMiddle = 3;

// A start of 0 means that the layer has no date here, and the caller skips it. A positive duration
// goes before the second date, and an end before the start is raised to the start.
DateSpan datesOf(const RyLayerBase& layer, const RyLogicNode& node,
                 const app::NodeCalendars& calendars) {
  const uint32_t start = node.readSecondsEntry(layer.getFirstDateDCEntry()).value_or(0);
  if (start == 0 || layer.getLayerType() == LayerKind::symbol) return {start, start};
  const int duration = node.readNumberEntry(layer.getDurationDCEntry()).value_or(0);
  const uint32_t end = duration > 0
                           ? calendars.addDuration(start, duration, &node)
                           : node.readSecondsEntry(layer.getSecondDateDCEntry()).value_or(0);
  return {start, std::max(start, end)};
}

// The span that covers all dated layers; without a node or any date, the sample dates.
DateSpan datesOf(const RyLayerPreview::Bar& bar, const app::RyBarChart& chart) {
  std::optional<DateSpan> dates;
  if (bar.node) {
    for (const RyLayerBase* const layer : bar.layers) {
      const DateSpan own = datesOf(*layer, *bar.node, chart.getProject().nodeCalendars());
      if (own.start != 0) widen(dates, own);
    }
  }
  return dates.value_or(kSampleDates);
}

}  // namespace

const DateSpan kSampleDates{sampleDay(0), sampleDay(20)};

DateSpan withMargins(DateSpan dates) {
  const int64_t start = dates.start, end = dates.end;
  // Sample dates of 20 days get 3 days at each end; a span without length gets 15 % of a day,
  // 12,960 seconds. The sums are signed and of 64 bits, so that they can pass both ends of the
  // range before the clamp, whose lower limit is 1 because 0 stands for no date.
  const int64_t margin = (end > start ? end - start : kDay) * 15 / 100;
  const auto date = [](int64_t seconds) {
    return static_cast<uint32_t>(std::clamp<int64_t>(seconds, 1, UINT32_MAX));
  };
  return {date(start - margin), date(end + margin)};
}

void widen(std::optional<DateSpan>& all, DateSpan one) {
  all = all ? DateSpan{std::min(all->start, one.start), std::max(all->end, one.end)} : one;
}

SampleBar::SampleBar(app::RyBarChart& real, const RyLayerPreview::Bar& bar)
    : SampleChart(real.getGlobalDataHolder(), withMargins(datesOf(bar, real)), TimeUnit::hour) {
  bar.node ? takeData(real, *bar.node) : takeRecord();
  // All copies are made before the next loop, because placeOfSymbol searches the whole of layers_
  // for a bar.
  for (const RyLayerBase* const layer : bar.layers) {
    layers_.push_back(std::make_unique<RyLayerBase>(*layer));
  }

  const app::EngineContext context = contextOf(*this, real);
  app::RyLayerHandler& handler = real.getLayerHandler();
  app::GfOrderedCollection shown(project());
  for (const auto& layer : layers_) {
    app::RyLayer* object = &handler.getLayerObject(context, *layer);
    if (bar.node) {
      object = &handler.getLayerObjectFor(context, *layer, *bar.node);
    } else {
      // The record has its own field numbers, so the fields of the definition would find nothing
      // in it.
      takeDates(*object, *layer);
      real.getProject().getDataTableHandler().convertFormatFieldTexts(
          *layer->getGfFormat(), app::FieldConversion::toNames);
    }
    shown.add(*object);
  }
  auto inChart = node_.in(chart());
  inChart.set(ChartNodeAttr::placeAt, &cell());
  inChart.set(ChartNodeAttr::layers, &shown);
  chart().update(&node_);
}

SampleBar::~SampleBar() = default;

// Without a node. The calendar has some days without work.
void SampleBar::takeRecord() {
  record_.writeSecondsEntry(kStart, sampleDay(0));
  record_.writeSecondsEntry(kEnd, sampleDay(20));
  record_.writeSecondsEntry(kMiddle, sampleDay(10));
  node_.setDataContainer(&record_);

  app::GfInterval holidays(project());
  holidays.set(IntervalAttr::startSeconds, sampleDay(8));
  holidays.set(IntervalAttr::endSeconds, sampleDay(11));
  calendar_.set(WorkTimeAttr::addNonWorkInterval, &holidays);
  node_.setCalendar(nullptr, &calendar_);
}

// Without a duration or completion field, the dates of the record alone place the layer. A symbol
// has one date and no end.
void SampleBar::takeDates(app::GfLayer& layer, const RyLayerBase& definition) const {
  const bool isSymbol = definition.getLayerType() == LayerKind::symbol;
  layer.set(LayerAttr::startDateField, isSymbol ? placeOfSymbol(definition) : kStart);
  layer.set(LayerAttr::endDateField, isSymbol ? app::kNoField : kEnd);
  layer.set(LayerAttr::durationField, app::kNoField);
  layer.set(LayerAttr::completionField, app::kNoField);
}

// Where a bar has that date, or in the middle.
int SampleBar::placeOfSymbol(const RyLayerBase& symbol) const {
  // A symbol on the field that a bar uses as its second date gets kEnd, day 20. The first bar that
  // matches decides, and its start is compared before its end.
  const int date = symbol.getFirstDateDCEntry();
  for (const auto& layer : layers_) {
    if (layer->getLayerType() == LayerKind::symbol) continue;
    if (layer->getFirstDateDCEntry() == date) return kStart;
    if (layer->getSecondDateDCEntry() == date) return kEnd;
  }
  return kMiddle;
}

void SampleBar::takeData(app::RyBarChart& real, const RyLogicNode& node) {
  node_.shareDataContainers(node);
  node_.setCalendar(nullptr, real.getProject().nodeCalendars().getEngineCalendar(&node));
  node_.set(NodeAttr::timeUnit, node.get(NodeAttr::timeUnit));
}

// The smaller the row, the larger the zoom, up to the limit set by kRowHeight. If the height from
// the first fit is 3000, a row of 1500 counts as 2000 and gives 1.5 times the full zoom, while one
// of 4000 gives 0.75 times.
void SampleBar::fitRow(Size pixels) {
  constexpr int kRowHeight = 2000;
  const int64_t height = fit(pixels).height;
  const int needed = chart().band(cell()).get(BandAttr::rowExtent);
  fit(pixels, static_cast<int>(kFullZoom * height / std::max(needed, kRowHeight)));
}

// The layer is an index in the order of bar.layers and has to be in range.
Rect SampleBar::placeOfField(int layer, int field) {
  return pixelsOf([&](app::GfRect& rect) {
    return node_.in(chart()).fill(ChartNodeAttr::layerFieldRect, rect,
                                  app::getFieldNameByIndex(field), layers_[layer]->getGfObject());
  });
}

}  // namespace ui
