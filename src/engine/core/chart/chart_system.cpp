/*
 * Keeps what the charts of one client have in common and carries out what concerns them together:
 * default objects, drawing by the client, repainting of windows and timers. The default formats,
 * link types and page layout exist only after init, and their getters dereference them unchecked.
 * What is going on at the moment, such as the current chart or the object being drawn, is kept in
 * single members, so scopes and begin and end calls must pair up.
 */
#include "engine/core/chart/chart_system.h"

#include <utility>

#include "canvas/font.h"
#include "canvas/screen/window_services.h"
#include "engine/core/bars/bar_chart.h"
#include "engine/core/chart/owner_drawing.h"
#include "engine/core/command_system.h"
#include "engine/core/handles.h"
#include "engine/core/output/page_layout.h"
#include "engine/core/views/other_views.h"
#include "engine/formats/fields/text_field.h"
#include "engine/formats/format.h"
#include "engine/links/link_type.h"
#include "engine/raster/areas/box.h"

namespace engine {
namespace {

struct SingleText {
  int32_t width;
  int32_t points;
  int16_t lines;
};

// The layout text has to come first, since the field is then fetched by its name. Its values are
// set on the field itself, so the format is asked for a new layout at the end.
Ref<YcFormat> withSingleText(Ref<YcFormat> format, const SingleText& text) {
  format->setLayoutDef(u"[$a]");
  auto& field = static_cast<YcTextField&>(*format->getField(u"a"));
  field.fieldWidth = text.width;
  field.setFontSize(text.points);
  field.setLineCount(text.lines);
  format->requestRelayout();
  return format;
}

}  // namespace

YcChartSystem::YcChartSystem(KlSystem* owner)
    : owner_(owner), timers_(std::make_unique<TimerQueue>()) {}

YcChartSystem::~YcChartSystem() noexcept = default;

YcChartSystem& YcChartSystem::of(KlSystem* system) {
  KlSystem* const found = system ? system->getSubsystemObj(classId) : nullptr;
  if (!found) refuse(Result::wrongClass);
  return static_cast<YcChartSystem&>(*found);
}

void YcChartSystem::init() {
  linkTypes_ = {YcLinkType::makeDefault(owner_, LinkFlow::leftToRight),
                YcLinkType::makeDefault(owner_, LinkFlow::topToBottom)};
  font_ = make<KlFont>(owner_, Color::black, 10, u"Arial");
  nodeFormat_ = withSingleText(make<YcNodeFormat>(owner_), {3000, 20, 1});
  boxFormat_ = withSingleText(make<YcBoxFormat>(owner_), {3000, 20, 2});
  legendFormat_ = withSingleText(make<YcNodeFormat>(owner_), {1, 1, 1});
  legendFormat_->setMargins({});
  legendFormat_->setShapeType(FrameShape::none);
  pageLayout_ = make<YcPageLayout>(owner_);
}

// Answers for its own class and passes every other id to the owner, so that `of` also works when
// it is given a chart system.
KlSystem* YcChartSystem::getSubsystemObj(ClassId id) {
  return id == classId ? this : owner_->getSubsystemObj(id);
}

void YcChartSystem::setDefaultRoutingMode(LinkCorners corners) {
  defaults.linkCorners = corners;
  if (corners == LinkCorners::byDefault) return;
  // Reached only for a definite choice: rightAngled and then byDefault leaves the radius at 0.
  defaults.linkCornerRadius = corners == LinkCorners::rightAngled ? 0 : LinkSettings::byDefault;
}

YcBox* YcChartSystem::getDefaultBox(bool create) {
  if (create && !box_) box_ = make<YcBox>(owner_);
  return box_.get();
}

void YcChartSystem::setDefaultBox(YcBox* box) { box_ = box; }

void YcChartSystem::setPrinting(bool on) {
  printing_ = on;
  // Cleared at both ends, so that an old cancellation does not stop the next output. Whoever wants
  // to know of one must ask before printing is turned off.
  cancelled_ = false;
}

// The exchanges need system_, which is therefore declared first. Each scope puts back what it
// found, so scopes may be nested.
YcChartSystem::RepaintContext::RepaintContext(YcChart& chart, YcView* view)
    : system_(chart.getChartSystem()),
      chartBefore_(std::exchange(system_.currentChart_, &chart)),
      viewBefore_(std::exchange(system_.currentView_, view)) {}

YcChartSystem::RepaintContext::~RepaintContext() {
  system_.currentChart_ = chartBefore_;
  system_.currentView_ = viewBefore_;
}

bool YcChartSystem::beginOwnerDraw(KlPainter& painter, KlObject* object, KlObject* context,
                                   const RectWd& rect) {
  // There is one place for a drawing: a second begin before the end drops the first one without
  // its closing call.
  ownerDrawing_.reset();
  if (!OwnerDrawing::isPossible(*this, painter)) return true;
  auto drawing = std::make_unique<OwnerDrawing>(*this, painter, object, context, rect);
  if (!drawing->isToBeSeen() || drawing->call(DrawPhase::before) != 0) return false;
  ownerDrawing_ = std::move(drawing);
  return true;
}

void YcChartSystem::endOwnerDraw() {
  // The member is emptied before the client is called, and an end without a drawing does nothing.
  if (const auto drawing = std::move(ownerDrawing_)) drawing->call(DrawPhase::after);
}

YcView* YcChartSystem::findViewOfWindow(int64_t window) const {
  for (const YcChart* const chart : charts_) {
    for (YcView* const view : chart->getViews()) {
      auto* const pane = dynamic_cast<YcChartView*>(view);
      if (!pane || window == 0 || pane->getWindowHandle() != window) continue;
      return pane->getParentView() ? pane->getParentView() : view;
    }
  }
  return nullptr;
}

void YcChartSystem::repaintWindowArea(int64_t window, KlPainter& painter, const RectDv& area,
                                      bool last) {
  YcView* const view = findViewOfWindow(window);
  const auto* const bars = view ? dynamic_cast<const YcBarChart*>(view->getChart()) : nullptr;
  if (bars && bars->barSettings.extentCacheEnabled) {
    // Both corners belong to the area: x from 10 to 19 gives a width of 19 - 10 + 1 = 10. The
    // repaint below takes an end outside instead, here 20.
    invalidateWindow(window, {area.x1, area.y1, area.x2 - area.x1 + 1, area.y2 - area.y1 + 1});
    return;
  }
  if (const ScopedContext context(window); view && context.handle() != 0) {
    view->repaintInto(context.handle(), {area.x1, area.y1, area.x2 + 1, area.y2 + 1});
  }
  if (last) painter.getCanvas().invalidateRectDv({});
}

void YcChartSystem::runTimers(std::chrono::steady_clock::time_point now) {
  YcCmdSystem& client = YcCmdSystem::of(owner_);
  // Timers do not run inside another command; Busy then marks the client for as long as they run.
  if (client.isBusy()) return;
  const YcCmdSystem::Busy busy(client);
  timers_->run(now);
}

}  // namespace engine
