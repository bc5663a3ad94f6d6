#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "vocabulary/identify.h"
#include "vocabulary/pane.h"
#include "vocabulary/scrolling.h"
#include "vocabulary/view.h"
#include "wrapper/places.h"

namespace wrapper {

class GfRibbon;
class GfScale;

// Edges in pixels. Four zeros stand for the whole view.
struct Edges {
  int32_t left = 0;
  int32_t top = 0;
  int32_t right = 0;
  int32_t bottom = 0;
  bool operator==(const Edges&) const = default;
};

struct PixelArea {
  int32_t x = 0;
  int32_t y = 0;
  int32_t width = 0;
  int32_t height = 0;
  bool operator==(const PixelArea&) const = default;
};

// Shows a chart in a window or on a device context, and tells what lies at a pixel.
class GfView : public Typed<GfObject, ViewAttr> {
 public:
  using Parent = GfChart;
  GfView(GfChart& chart, ViewKind kind);
  GfView(GfClient& client, Handle handle);

  int resize(PixelArea area);
  int repaint(Edges part = {});
  int repaintHDC(int64_t deviceContext, Edges part = {});
  int scroll(ScrollUnit unit, int32_t horizontal, int32_t vertical);
  int fitIntoView(const GfObject& objects);  // also a chart, a rectangle or a collection

  struct ObjectHit {
    ObjectType type = ObjectType::none;
    GfObject* object = nullptr;  // null also for an object without a wrapper
  };
  ObjectHit identifyObject(Point pixel) const;
  GfNode* identifyNode(Point pixel) const;  // also where a line or a link lies over its bar

  struct FieldHit {
    Text field;                  // empty for none
    GfObject* symbol = nullptr;  // that the field shows at this pixel
  };
  FieldHit identifyField(Point pixel, const GfObject* object) const;
  Text identifyLegendField(Point pixel, const GfObject& legend, TextView key) const;

  struct LayerHit {
    GfLayer* layer = nullptr;
    int32_t index = 0;
  };
  LayerHit identifyLayer(Point pixel, LayerSearch search, const GfNode& node) const;

  // The times, where given, receive the start and the end of the interval.
  GfInterval* identifyInterval(Point pixel, const GfGrid& calendarGrid, GfTime* start = nullptr,
                               GfTime* end = nullptr) const;
  GfRibbon* identifyRibbon(Point pixel, const GfScale& scale) const;
  int32_t identifyHotRegion(Point pixel, const GfObject* object) const;

  struct Click {
    int32_t result = 0;
    GfObject* object = nullptr;
  };
  Click processClick(const char16_t* event, Point pixel, int32_t keys = 0);  // see ClickEvent
};

using GfChartView = OfKind<GfView, ViewKind::chart>;
using GfDrawView = OfKind<GfView, ViewKind::draw>;
using GfParentView = OfKind<GfView, ViewKind::parent>;

// A chart view inside a parent view, with limits and scroll bars. It ends with its chart.
class GfPane : public Typed<GfObject, PaneAttr> {
 public:
  GfPane(GfChart& chart, GfView& parentView);
  ~GfPane() override;

  // The pane keeps these wrappers; null once it has gone.
  GfChartView* getView();

  // Places the pane in its parent view, and works out its scroll bars anew.
  int setRect(PixelArea area);
  PixelArea getRect() const;
  int setScrollBars(HorizontalBarSide horizontal, VerticalBarSide vertical, bool on);
  int scrollByOption(PaneScroll option, int32_t value = 0);

  struct ScrollBar {
    Edges place;  // in the parent view
    int32_t minimum;
    int32_t maximum;
    int32_t page;
    int32_t position;
  };
  std::optional<ScrollBar> getScrollBar(ScrollAxis axis) const;

 private:
  template <class T>
  T* part(Handle handle);

  std::vector<std::unique_ptr<GfObject>> parts_;
};

}  // namespace wrapper
