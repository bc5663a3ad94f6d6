#include "wrapper/view.h"

#include "api/panes/pane_control.h"
#include "api/typed/views.h"
#include "wrapper/appearance.h"
#include "wrapper/calendars.h"
#include "wrapper/chart.h"
#include "wrapper/core/family.h"
#include "wrapper/grids.h"
#include "wrapper/nodes.h"
#include "wrapper/scales.h"

namespace wrapper {

constexpr Family kViews{ObjectType::view, ycCreateView,     ycDeleteView,    ycSetViewAttr,
                        ycGetViewAttr,    ycSetViewPtrAttr, ycGetViewPtrAttr};

GfView::GfView(GfChart& chart, ViewKind kind) : Typed(kViews, chart, int32_t(kind)) {}
GfView::GfView(GfClient& client, Handle handle)
    : Typed(kViews, client, handle, Ownership::refers) {}

int GfView::resize(PixelArea area) {
  return call(ycResizeView, getHandle(), area.x, area.y, area.width, area.height);
}

int GfView::repaint(Edges part) {
  return call(ycRepaintView, getHandle(), part.left, part.top, part.right, part.bottom);
}

int GfView::repaintHDC(int64_t deviceContext, Edges part) {
  return call(ycRepaintViewHDC, getHandle(), deviceContext, part.left, part.top, part.right,
              part.bottom);
}

int GfView::scroll(ScrollUnit unit, int32_t horizontal, int32_t vertical) {
  return call(ycScrollView, getHandle(), int32_t(unit), horizontal, vertical);
}

int GfView::fitIntoView(const GfObject& objects) {
  return call(ycFitIntoView, getHandle(), objects.getHandle());
}

// Hit tests

GfView::ObjectHit GfView::identifyObject(Point pixel) const {
  int32_t type = 0;
  Handle object = 0;
  call(ycIdentifyObject, getHandle(), pixel.x, pixel.y, &type, &object);
  return {ObjectType{type}, wrapperOf(object)};
}

GfNode* GfView::identifyNode(Point pixel) const {
  Handle node = 0;
  call(api::identifyNode, getHandle(), pixel.x, pixel.y, &node);
  return wrapperOf<GfNode>(node);
}

GfView::FieldHit GfView::identifyField(Point pixel, const GfObject* object) const {
  if (handleOf(object) == 0) return {};
  FieldHit hit;
  Handle symbol = 0;
  readText(hit.field, [&](int32_t size, char16_t* buffer) {
    return call(ycIdentifyFieldEx, getHandle(), pixel.x, pixel.y, object->getHandle(), size, buffer,
                &symbol);
  });
  hit.symbol = wrapperOf(symbol);
  return hit;
}

Text GfView::identifyLegendField(Point pixel, const GfObject& legend, TextView key) const {
  Text field;
  readText(field, [&](int32_t size, char16_t* buffer) {
    return call(ycIdentifyLegendField, getHandle(), pixel.x, pixel.y, legend.getHandle(),
                Text(key).c_str(), size, buffer);
  });
  return field;
}

GfView::LayerHit GfView::identifyLayer(Point pixel, LayerSearch search, const GfNode& node) const {
  Handle layer = 0;
  int32_t index = 0;
  call(ycIdentifyLayer, getHandle(), pixel.x, pixel.y, int32_t(search), node.getHandle(), &layer,
       &index);
  return {wrapperOf<GfLayer>(layer), index};
}

GfInterval* GfView::identifyInterval(Point pixel, const GfGrid& calendarGrid, GfTime* start,
                                     GfTime* end) const {
  Handle interval = 0;
  call(ycIdentifyInterval, getHandle(), pixel.x, pixel.y, calendarGrid.getHandle(), handleOf(start),
       handleOf(end), &interval);
  return wrapperOf<GfInterval>(interval);
}

GfRibbon* GfView::identifyRibbon(Point pixel, const GfScale& scale) const {
  Handle ribbon = 0;
  call(ycIdentifyRibbon, getHandle(), pixel.x, pixel.y, scale.getHandle(), &ribbon);
  return wrapperOf<GfRibbon>(ribbon);
}

int32_t GfView::identifyHotRegion(Point pixel, const GfObject* object) const {
  int32_t region = 0;
  call(ycIdentifyHotRegion, getHandle(), pixel.x, pixel.y, handleOf(object), &region);
  return region;
}

GfView::Click GfView::processClick(const char16_t* event, Point pixel, int32_t keys) {
  int32_t result = 0;
  Handle object = 0;
  call(ycProcessClick, getHandle(), event, pixel.x, pixel.y, keys, &result, &object);
  return {result, wrapperOf(object)};
}

// Panes

constexpr Family kPanes{.remove = paneDestroy,
                        .set = paneSetAttr,
                        .get = paneGetAttr,
                        .setPointer = paneSetPtrAttr,
                        .getPointer = paneGetPtrAttr,
                        .endsAlone = true};

GfPane::GfPane(GfChart& chart, GfView& parentView) : Typed(kPanes) {
  Handle pane = 0;
  if (GfClient* const client = chart.getClient()) {
    throwIfOutOfMemory(
        paneCreate(client->getHandle(), chart.getHandle(), parentView.getHandle(), 0, &pane));
  }
  if (pane != 0) enter(chart, pane, Ownership::owns);
  getView();  // from now on its handle leads somewhere
}

GfPane::~GfPane() { end(); }

template <class T>
T* GfPane::part(Handle handle) {
  if (handle != 0 && !wrapperOf(handle)) {
    adopt(*parts_.emplace_back(std::make_unique<T>(*getClient(), handle)));
  }
  return wrapperOf<T>(handle);
}

GfChartView* GfPane::getView() { return part<GfChartView>(getCode(PaneAttr::view)); }
int GfPane::setRect(PixelArea area) {
  return call(paneSetRect, getHandle(), area.x, area.y, area.width, area.height);
}

PixelArea GfPane::getRect() const {
  PixelArea area;
  call(paneGetRect, getHandle(), &area.x, &area.y, &area.width, &area.height);
  return area;
}

int GfPane::setScrollBars(HorizontalBarSide horizontal, VerticalBarSide vertical, bool on) {
  return call(paneSetScrollBars, getHandle(), int32_t(horizontal), int32_t(vertical), on);
}

int GfPane::scrollByOption(PaneScroll option, int32_t value) {
  return call(paneScrollByOption, getHandle(), int32_t(option), value);
}

std::optional<GfPane::ScrollBar> GfPane::getScrollBar(ScrollAxis axis) const {
  const auto* const bar = reinterpret_cast<const PaneScrollBar*>(
      get(axis == ScrollAxis::horizontal ? PaneAttr::horizontalBar : PaneAttr::verticalBar));
  if (!bar) return std::nullopt;
  const PaneScrollInfo& info = *bar->info;
  return ScrollBar{{bar->left, bar->top, bar->right, bar->bottom},
                   info.minimum,
                   info.maximum,
                   info.page,
                   info.position};
}

}  // namespace wrapper
