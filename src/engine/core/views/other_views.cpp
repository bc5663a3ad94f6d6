/*
 * Three kinds of view are implemented here. The parent view opens one drawing pass on its own
 * canvas, lends its graphics to its panes, and paints the background, then the panes, then the
 * symbols of their split bars. The legend view looks up its node or link by handle and scales it
 * into the given rectangle. The preview paints one page through the chart's output, and ends that
 * output when its size changes, because the pages must then be worked out again.
 */
#include "engine/core/views/other_views.h"

#include <algorithm>
#include <deque>
#include <new>

#include "canvas/canvas_frame.h"
#include "canvas/screen/screen_canvas.h"
#include "engine/core/handles.h"
#include "engine/core/output/chart_output.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/core/views/clip.h"
#include "engine/graph/legend.h"
#include "foundation/core/guards.h"

namespace engine {
namespace {

// Lets a pane draw on the surface of its parent for a scope.
class SharedSurface {
 public:
  // The pane's target is saved before it is replaced. Its own buffering is off for the scope, so
  // that it draws straight onto the parent's surface.
  SharedSurface(KlScreenCanvas& pane, const KlCanvas& parent)
      : pane_(&pane), target_(pane.getOutsideTarget()), buffering_(pane.bufferedDrawing, false) {
    if (parent.graphics()) pane.setOutsideTarget({.graphics = parent.graphics()});
  }
  ~SharedSurface() { pane_->setOutsideTarget(target_); }

 private:
  // Held, so that the canvas still exists when the destructor puts its target back.
  const Ref<KlScreenCanvas> pane_;
  const KlScreenCanvas::Target target_;
  const Restore<bool> buffering_;
};

bool hasArea(const KlCanvas& canvas) {
  return canvas.getRectDv().width > 0 && canvas.getRectDv().height > 0;
}

// Null when the object is gone, is neither a node nor a link, or has no legend entry in this
// chart.
LegendEntry* legendEntryOf(KlObject* object, const YcChart& chart) {
  if (const auto* const node = dynamic_cast<const YcProjectNode*>(object)) {
    return dynamic_cast<LegendEntry*>(node->findChartNode(chart));
  }
  const auto* const link = dynamic_cast<const YcProjectLink*>(object);
  return link ? dynamic_cast<LegendEntry*>(link->findChartLink(chart)) : nullptr;
}

}  // namespace

// The parent view

YcParentView::YcParentView(YcChart& chart) : YcView(chart, nullptr) {
  getCanvas().set(KlCanvas::parentCanvas, true);
}

// Children may outlive this view, so removeChild also clears their pointer to it.
YcParentView::~YcParentView() noexcept {
  while (!children_.empty()) removeChild(*children_.back());
}

void YcParentView::addChild(YcChartView& child) {
  if (child.parent_ == this) return;
  // The old parent's reference may be the last one, and removeChild drops it.
  const Ref<YcChartView> held = &child;
  if (child.parent_) child.parent_->removeChild(child);
  children_.push_back(held);
  if (const int64_t window = getWindowHandle()) child.setWindowHandle(window);
  child.parent_ = this;
}

void YcParentView::removeChild(YcChartView& child) {
  if (child.parent_ != this) return;
  child.parent_ = nullptr;
  // This may destroy the child, which must not be used afterwards.
  std::erase(children_, Ref(&child));
}

// The view has a single position for all walks, so a second walk disturbs the first. Removing a
// child shifts the rest: of A, B and C, removing A after it was returned makes C the next one, and
// B is missed.
YcChartView* YcParentView::getFirstChild() {
  walked_ = 0;
  return getNextChild();
}

YcChartView* YcParentView::getNextChild() {
  return walked_ < children_.size() ? children_[walked_++].get() : nullptr;
}

void YcParentView::repaint(const RectDv& rect, bool) {
  KlCanvas& canvas = getCanvas();
  const bool allBuffered = std::ranges::all_of(
      children_, [](const Ref<YcChartView>& child) { return child->getCanvas().bufferedDrawing; });
  // The parent buffers when all panes wanted it, as theirs is switched off while they share its
  // surface. Without children all_of is true, so it buffers then too.
  const Restore buffering(canvas.bufferedDrawing, canvas.bufferedDrawing || allBuffered);
  if (getPainter().beginDrawing() < 0) return;
  try {
    paintBackground(rect);
    paintChildren(rect);
    drawPhantoms();
  } catch (...) {
    try {
      getPainter().endDrawing();
    } catch (const std::bad_alloc&) {  // the first failure is told
    }
    throw;
  }
  getPainter().endDrawing();
  for (const Ref<YcChartView>& child : children_) child->getPainter().showSavedWindow();
}

void YcParentView::paintBackground(const RectDv& rect) {
  KlCanvas& canvas = getCanvas();
  if (!paintsBackground && !children_.empty()) return canvas.eraseRectDv(rect, false);
  const Clip clip(getPainter(), rect);
  if (!(canvas.repaintOptions & KlCanvas::withoutClip)) {
    // Panes are cut out of the clip so that erasing touches just the space between them. The
    // exclusions end with the clip above, which restores the state from before them.
    for (const Ref<YcChartView>& child : children_) {
      if (!hasArea(child->getCanvas())) continue;
      const AreaDv pane = child->getCanvas().getRectDv();
      getPainter().setClipRect({pane.x, pane.y, pane.right() - 1, pane.bottom() - 1},
                               KlPainter::excludeFromClip);
    }
  }
  canvas.eraseRectDv(rect);
}

// The symbols on the split bars reach into the next pane, and so come after all panes.
void YcParentView::paintChildren(const RectDv& rect) {
  // A copy, so that the panes stay alive and the loops valid should painting change the children.
  const std::vector<Ref<YcChartView>> panes = children_;
  // These last until the function ends, so the symbols drawn in the second loop land on the
  // parent's surface too. A deque adds elements without moving those it has.
  std::deque<SharedSurface> surfaces;
  for (const Ref<YcChartView>& pane : panes) {
    surfaces.emplace_back(*pane->getScreenCanvas(), getCanvas());
    if (hasArea(pane->getCanvas()) && pane->getChart()) pane->repaint(rect, false);
  }
  for (const Ref<YcChartView>& pane : panes) {
    KlCanvas& canvas = pane->getCanvas();
    if (canvas.beginDrawing() < 0) continue;
    const OnExit end([&] { canvas.endDrawing(); });
    placeSplitBarSymbols(pane->getPainter());
  }
}

RectDv YcParentView::getUpdtRegionDv() {
  RectDv all;
  for (const Ref<YcChartView>& child : children_) {
    const RectDv own = child->getUpdtRegionDv();
    // A pane with nothing to update is left out, as its zeros would stretch the union to the
    // corner. From 10,10,20,20 and 30,5,40,15 comes 10,5,40,20.
    if (own == RectDv{}) continue;
    all = all == RectDv{} ? own
                          : RectDv{std::min(all.x1, own.x1), std::min(all.y1, own.y1),
                                   std::max(all.x2, own.x2), std::max(all.y2, own.y2)};
  }
  return all;
}

void YcParentView::resize(const AreaDv& area) {
  getCanvas().setDeviceRect(area);
  for (const Ref<YcChartView>& child : children_) child->resize(area);
}

KlObject* YcParentView::identify(PointDv point) {
  // Searched from the back, because a later pane is painted over an earlier one. The answer is the
  // pane itself, not an object in it.
  const auto found = std::find_if(children_.rbegin(), children_.rend(), [&](const auto& child) {
    return child->getCanvas().containsPointDv(point);
  });
  return found != children_.rend() ? found->get() : nullptr;
}

void YcParentView::setWindowHandle(int64_t window) {
  YcView::setWindowHandle(window);
  for (const Ref<YcChartView>& child : children_) child->setWindowHandle(window);
}

void YcParentView::setRepaintOptions(uint32_t options) {
  YcView::setRepaintOptions(options);
  for (const Ref<YcChartView>& child : children_) child->setRepaintOptions(options);
}

// The view of a legend object

void YcDrawView::repaint(const RectDv& rect, bool) {
  LegendEntry* const entry = legendEntryOf(objectOf(*getSystem(), legendHandle_), chart());
  if (!entry || rect.x2 < rect.x1 || rect.y2 < rect.y1) return;
  KlCanvas& canvas = getCanvas();
  // The rectangle includes its last pixels: 0 to 99 is a width of 100.
  canvas.setArea({rect.x1, rect.y1, rect.x2 - rect.x1 + 1, rect.y2 - rect.y1 + 1});
  canvas.fitZoom(false, entry->getLegendSize());
  const Restore direct(canvas.repaintOptions, canvas.repaintOptions | KlCanvas::withoutClip);
  const bool paintedAtOnce = canvas.has(KlCanvas::paintsAtOnce);
  // The flag is needed only while drawing begins. It is put back before the result is looked at,
  // so a refusal leaves it unchanged as well.
  canvas.set(KlCanvas::paintsAtOnce, true);
  const int begun = getPainter().beginDrawing();
  canvas.set(KlCanvas::paintsAtOnce, paintedAtOnce);
  if (begun < 0) return;
  const OnExit end([&] { getPainter().endDrawing(); });
  canvas.eraseRectDv(rect);
  entry->drawLegendEntry(getPainter(), canvas.dvToWd({rect.x1, rect.y1}));
}

// The preview

YcPreView::YcPreView(YcChart& chart)
    : YcChartView(chart, new KlScreenCanvas(chart.getSystem(), 0, true)) {}

void YcPreView::repaint(const RectDv& rect, bool) {
  if (!hasPage()) return;
  ChartOutput& output = chart().output();
  KlCanvas& canvas = getCanvas();
  showsMarkings = chart().settings.printsMarkings;
  const SizeDv size{rect.x2 - rect.x1, rect.y2 - rect.y1};
  if (std::exchange(paintedSize_, size) != size) output.endOutput();
  canvas.setDeviceRect({rect.x1, rect.y1, size.width, size.height});
  // Cleared before the output is tried, so that a failure leaves zeros and not the areas of an
  // earlier page.
  previewArea_ = pageAreaDv_ = {};
  pageAreaWd_ = {};
  if (!output.ensureOutput()) return;
  // Pages are numbered along the rows: with 3 columns, row 2 and column 1 give page 4.
  output.paintPage(*this, output.getPages().column * (page.row - 1) + page.column);

  const AreaDv area = canvas.getRectDv(KlCanvas::withoutMargins);
  previewArea_ = {area.x, area.y, area.right() - 1, area.bottom() - 1};
  if (const std::optional<PageWindow>& window = output.getPageWindow()) {
    pageAreaWd_ = rectOf(Axis::x, window->content.column, window->content.row);
    const RectWd body = rectOf(Axis::x, window->body.column, window->body.row);
    const RectDv pixels = canvas.rectWdToDv({body.x1, body.y1, body.x2 + 1, body.y2 + 1});
    pageAreaDv_ = {pixels.x1, pixels.y1, pixels.x2 - 1, pixels.y2 - 1};
  }
}

RectWd YcPreView::getPrintableArea() {
  ChartOutput& output = chart().output();
  if (!hasPage() || !output.ensureOutput()) return {};
  // A section with an end other than 0 is the answer as it stands, and the zoom is left alone.
  if (output.settings().printSection.x2 != 0) return output.settings().printSection;
  KlCanvas& canvas = getCanvas();
  // The canvas keeps this zoom after the call.
  canvas.setZoom(output.hasPages() ? output.getOutputZoom() : 1.0);
  const AreaDv area = canvas.getRectDv(KlCanvas::withoutMargins);
  const RectWd world = canvas.rectDvToWd({area.x, area.y, area.right() + 1, area.bottom() + 1});
  return {world.x1, world.y1, world.x2 - 1, world.y2 - 1};
}

}  // namespace engine
