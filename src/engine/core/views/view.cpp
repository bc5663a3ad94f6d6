/*
 * Ties a view to its chart and its painter, and runs the parts of painting that the kinds of view
 * share. A view enters itself in the list of its chart when it is built and leaves it when
 * destroyed, unless the chart has gone before. repaintInto prepares the canvas, lets the virtual
 * repaint do the drawing and puts the changed state back. Phantoms are reached through the chart
 * system, which is why detach has nothing to do once the chart is gone.
 */
#include "engine/core/views/view.h"

#include <algorithm>

#include "canvas/graphics_system.h"
#include "canvas/screen/screen_canvas.h"
#include "canvas/screen/window_services.h"
#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/handles.h"
#include "engine/core/views/other_views.h"
#include "engine/core/views/phantom.h"
#include "foundation/core/guards.h"

namespace engine {

// The temporary reference holds the canvas until the other constructor has taken the painter, so a
// canvas made here is not lost in between.
YcView::YcView(YcChart& chart, KlCanvas* canvas)
    : YcView(chart, *Ref<KlCanvas>(canvas ? canvas : new KlScreenCanvas(chart.getSystem()))
                         ->createPainter()) {}

YcView::YcView(YcChart& chart, KlPainter& painter)
    : KlRObj(chart.getSystem()), chart_(&chart), painter_(&painter) {
  chart.views_.push_back(this);
}

YcView::~YcView() noexcept {
  if (chart_) std::erase(chart_->views_, this);
}

YcChart& YcView::chart() const {
  if (!chart_) refuse(Result::noCanvas);
  return *chart_;
}

KlScreenCanvas* YcView::getScreenCanvas() const {
  return getCanvas().isScreenCanvas() ? static_cast<KlScreenCanvas*>(&getCanvas()) : nullptr;
}

void YcView::repaint(const RectDv&, bool) { notImplemented("YcView::repaint"); }
RectDv YcView::getUpdtRegionDv() { notImplemented("YcView::getUpdtRegionDv"); }
void YcView::resize(const AreaDv&) { notImplemented("YcView::resize"); }
void YcView::fitInView() { notImplemented("YcView::fitInView"); }
KlObject* YcView::identify(PointDv) { notImplemented("YcView::identify"); }

void YcView::repaintInto(int64_t deviceContext, RectDv rect) {
  KlScreenCanvas* const canvas = getScreenCanvas();
  if (!canvas) return;
  if (rect == RectDv{}) {
    const AreaDv area = canvas->getRectDv(KlCanvas::withoutBorders);
    rect = {area.x, area.y, area.right() - 1, area.bottom() - 1};
  }
  // The client's drawing callback cannot delete what is held.
  const Ref<YcView> heldView = this;
  // Fails here if the chart has gone, before any state of the canvas has been touched.
  const Ref<YcChart> heldChart = &chart();
  const YcChartSystem::RepaintContext context(chart(), this);
  // A preview paints without the buffer; the guard below restores the setting of the canvas.
  const bool buffered = canvas->bufferedDrawing && getKind() != ViewKind::preview;
  const Restore buffering(canvas->bufferedDrawing, buffered);
  // The window is noted only if it was really hidden, so that the cleanup does not uncover one
  // that was not visible before.
  const int64_t editor = hideWindow(chart_->hiddenWindow) ? chart_->hiddenWindow : 0;
  const KlScreenCanvas::Target ownTarget = canvas->getOutsideTarget();
  // Runs on an exception too, such as that of a kind without repaint. Being declared last, it runs
  // before the references above are released, so the view and its canvas still exist.
  const OnExit restore([&] {
    uncoverWindow(editor);
    setRepaintOptions(0);
    canvas->setOutsideTarget(ownTarget);
  });
  if (deviceContext != 0) canvas->setOutsideTarget({.context = deviceContext});
  setFlipsShown(false);
  // The corners come in inclusive and go on exclusive: 0 to 599 becomes 0 to 600. The limit keeps
  // the largest coordinate from overflowing.
  repaint({rect.x1, rect.y1, limited(rect.x2 + 1LL), limited(rect.y2 + 1LL)}, true);
  setFlipsShown(true);
}

void YcView::setWindowHandle(int64_t window) {
  // Checked before the canvas, so 0 is refused for views of an output as well.
  if (window == 0) refuse(Result::noWindow);
  KlScreenCanvas* const canvas = getScreenCanvas();
  if (!canvas) return;
  canvas->setWindow(window);
  if (window != kNoWindow) canvas->setDeviceRect({-1, -1, -1, -1});
}

int64_t YcView::getWindowHandle() const {
  const KlScreenCanvas* const canvas = getScreenCanvas();
  return canvas ? canvas->getWindow() : 0;
}

void YcView::detach() {
  if (!chart_) return;
  for (Phantom* const phantom : chart_->getChartSystem().phantoms) phantom->forget(*this);
}

void YcView::setFlipsShown(bool shown) {
  for (Phantom* const phantom : chart().getChartSystem().phantoms) {
    phantom->setFlipsShown(getWindowHandle(), shown);
  }
}

void YcView::drawPhantoms() {
  if (getCanvas().repaintOptions & KlCanvas::withoutPhantoms) return;
  // A copy, because filtering and sorting must not disturb the list of the chart system. The
  // stable sort leaves phantoms of equal order as they are in that list.
  std::vector<Phantom*> shown = chart().getChartSystem().phantoms;
  std::erase_if(shown, [&](const Phantom* phantom) { return !phantom->isShownIn(*this); });
  std::ranges::stable_sort(shown, {}, &Phantom::drawingOrder);
  for (Phantom* const phantom : shown) phantom->paintDuringRepaint(*this);
}

Ref<YcView> createView(YcChart& chart, ViewKind kind) {
  switch (kind) {
    case ViewKind::draw:
      return make<YcDrawView>(chart);
    case ViewKind::parent:
      return make<YcParentView>(chart);
    case ViewKind::preview:
      return make<YcPreView>(chart);
    default:
      return make<YcChartView>(chart);
  }
}

}  // namespace engine
