#pragma once

#include <cstdint>

#include "canvas/painter.h"
#include "engine/core/geometry.h"
#include "foundation/tables/reference_object.h"
#include "vocabulary/marking.h"
#include "vocabulary/view_kinds.h"

namespace canvas {
class KlScreenCanvas;
}  // namespace canvas

namespace engine {

class YcChart;
class YcGraphObject;

// Shows a chart on a canvas, and keeps what belongs to looking at it. Objects draw themselves with
// its painter and as its switches say. The kinds are in chart_view.h and other_views.h.
//
// Operations without a comment on their default are Result::notImplemented in a kind that lacks
// them.
class YcView : public KlObject, public KlRObj {
  KL_CLASS(37, 37)

 public:
  ~YcView() noexcept override;
  YcView(const YcView&) = delete;
  YcView& operator=(const YcView&) = delete;

  virtual ViewKind getKind() const = 0;
  ClassId getApiType() const override { return classId; }
  YcChart* getChart() const { return chart_; }  // null when it has gone
  KlPainter& getPainter() const { return *painter_; }
  KlCanvas& getCanvas() const { return painter_->getCanvas(); }
  KlScreenCanvas* getScreenCanvas() const;  // null for the view of an output
  // Brings the origin of the canvas up to date with the bands at which the view starts.
  virtual void updateCanvasOrigin() {}

  bool showsMarkings = true;
  bool showsLinks = true;
  int32_t showsOutlines = 0;    // not 0: the boxes of bands and objects, for finding faults
  int32_t hotRegionWidth = 10;  // pixels
  // The part of the world that is being painted, or was painted last.
  const RectWd& getPaintedArea() const { return paintedArea_; }
  // Has a marking drawn on top of all objects. False when this kind of view does not defer.
  virtual bool deferMarking(YcGraphObject& /*object*/, const RectWd& /*rect*/, MarkType /*type*/) {
    return false;
  }

  // Paints a rectangle of the device. With `finish`, a window that was hidden for it comes back.
  virtual void repaint(const RectDv& rect, bool finish);
  // The same into a device context of the caller's, or without one (0) into the view's own target.
  // A rectangle of zeros is the whole view. Views of an output paint nothing.
  void repaintInto(int64_t deviceContext, RectDv rect);
  // Adds to what the next repaint draws. Only chart views keep that.
  virtual void invalidateRectWd(const RectWd& /*rect*/, int /*lineWidth*/ = 0,
                                bool /*marked*/ = false) {}
  virtual RectDv getUpdtRegionDv();  // zeros when nothing is to be repainted
  virtual void resize(const AreaDv& area);
  virtual void fitInView();  // the whole chart

  // What lies under a pixel: for a chart view what the chart finds, for a parent view the child.
  virtual KlObject* identify(PointDv point);

  // May be kNoWindow; 0 is Result::noWindow.
  virtual void setWindowHandle(int64_t window);
  int64_t getWindowHandle() const;
  // KlCanvas::RepaintOption, for the next repaint.
  virtual void setRepaintOptions(uint32_t options) { getCanvas().repaintOptions = options; }

  // Takes the phantoms out of the view before it is deleted.
  void detach() override;

 protected:
  // Without a canvas it gets one for the screen.
  YcView(YcChart& chart, KlCanvas* canvas);
  YcView(YcChart& chart, KlPainter& painter);
  YcChart& chart() const;  // an error when it has gone
  void drawPhantoms();
  // Phantoms that are flipped into its window leave it while the pixels change.
  void setFlipsShown(bool shown);

  RectWd paintedArea_;

 private:
  friend class YcChart;

  YcChart* chart_;
  Ref<KlPainter> painter_;
};

// A zoom or a scale as callers count it.
inline int32_t toZoomSteps(double zoom) { return truncToInt32(std::round(zoom * kFullZoom)); }

// A view of that kind for a chart; a chart view for unknown kinds.
Ref<YcView> createView(YcChart& chart, ViewKind kind);

}  // namespace engine
