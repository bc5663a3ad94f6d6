#include <algorithm>
#include <optional>

#include "canvas/screen/window_services.h"
#include "engine/core/chart/chart.h"
#include "engine/core/chart/draw_list.h"
#include "engine/core/project/project_node.h"
#include "engine/core/views/chart_view.h"
#include "engine/formats/format.h"
#include "engine/layers/compound.h"
#include "engine/layout/routing_queue.h"
#include "engine/raster/areas/free_container.h"
#include "engine/raster/bands/band.h"
#include "engine/raster/frame.h"
#include "engine/scales/numeric_scale.h"
#include "engine/scales/time_scale.h"
#include "foundation/core/error.h"

namespace engine {
namespace {

// The strips between a box and the rectangle that far inside of it.
std::array<RectWd, 4> stripsInside(const RectWd& box, const Sides<int32_t>& width) {
  return {{{box.x1, box.y1, box.x2, box.y1 + width.top},
           {box.x1, box.y1, box.x1 + width.left, box.y2},
           {box.x2 - width.right, box.y1, box.x2, box.y2},
           {box.x1, box.y2 - width.bottom, box.x2, box.y2}}};
}

// Nothing for an object that has no place at the moment, as on a time axis without sections.
std::optional<UpdateBox> findUpdateBox(const YcGraphObject& object) {
  try {
    return object.getUpdateBox();
  } catch (const KlError&) {
    return {};
  }
}

bool isShownInWindow(const YcView& view) {
  return view.getKind() == ViewKind::chart && view.getCanvas().has(KlCanvas::windowInvalidation);
}

// Its row tells that without measuring it.
bool mayBeInSight(const YcGraphObject& object, YcView& view) {
  const YcBand* const row = object.getRow();
  if (!row) return true;
  view.updateCanvasOrigin();
  const RectWd window = view.getCanvas().getRectWd();
  return int64_t{row->from()} - DrawList::kReachBeyondRows <= window.y2 &&
         int64_t{row->to()} + DrawList::kReachBeyondRows >= window.y1;
}

// Links hang on nodes, and go around bars.
bool mayMoveLinks(const YcAreaObject& object, const YcChart& chart) {
  return chart.routingQueue().counts->anyRouted &&
         dynamic_cast<const YcProjectNode*>(object.getOwner());
}

}  // namespace

// Whoever has all painted anew may have given it other texts, fonts or colours.
void YcChart::invalidateRectWd(const RectWd& rect, int lineWidth, bool marked) {
  if (rect == RectWd{}) advanceChangeStamp();
  invalidateWhere(isShownInWindow, rect, lineWidth, marked);
}

void YcChart::invalidateWhere(bool (*isConcerned)(const YcView&), const RectWd& rect, int lineWidth,
                              bool marked) {
  if (isDrawingSuspended()) return;
  if (hiddenWindow != 0) hideWindow(hiddenWindow);
  const RectWd changed = rect == RectWd{} ? RectWd{0, 0, INT32_MAX, INT32_MAX} : rect;
  for (YcView* const view : views_) {
    if (isConcerned(*view))
      static_cast<YcChartView*>(view)->chartChanged(changed, lineWidth, marked);
  }
}

// To find out where links were and will be would cost more than to paint their rows. After many
// rows have come or gone, all is to be painted in any case.
void YcChart::invalidateLinksAt(const YcGraphObject& bar) {
  const YcBand* const row = isBarChart() ? bar.getRow() : nullptr;
  const auto isConcerned = [](const YcView* view) {
    return isShownInWindow(*view) && !static_cast<const YcChartView*>(view)->awaitsWholePicture();
  };
  if (!row || drawList_->isOutOfDate() || std::ranges::none_of(views_, isConcerned))
    return invalidateAll();
  const Span rows = drawList_->reachOfLinksNear(row->span());
  invalidateRectWd({0, rows.from, INT32_MAX, rows.to}, 0, true);
}

void YcChart::invalidateMarkOf(YcGraphObject& object) {
  const auto showsMarkings = [](const YcView& view) {
    return view.showsMarkings && isShownInWindow(view);
  };
  const auto isConcerned = [&](YcView* view) {
    return showsMarkings(*view) && mayBeInSight(object, *view);
  };
  if (isDrawingSuspended() || (hiddenWindow == 0 && std::ranges::none_of(views_, isConcerned)))
    return;
  const UpdateBox update = findUpdateBox(object).value_or(UpdateBox{});
  invalidateWhere(showsMarkings, update.box, update.lineWidth, true);
}

void YcChart::invalidateBand(YcBand& band) {
  if (isDrawingSuspended()) return;
  const YcBand::Outline outline = band.getSeparatorGeometry();
  invalidateRectWd(outline.rect, outline.lineWidth, band.getMarkType() != MarkType::none);
}

void YcChart::invalidateGraphObject(YcGraphObject* object, bool bordersOnly) {
  if (!object) return;
  drawList_->noteMoved(*object);
  followSnapTarget(*object);
  if (isDrawingSuspended()) return;
  if (asBar(object) && object->getColumn()) object->getColumn()->changedPosition(*object);

  const auto* const area = dynamic_cast<const YcAreaObject*>(object);
  if (area && mayMoveLinks(*area, *this)) return invalidateLinksAt(*area);
  const std::optional<UpdateBox> update = findUpdateBox(*object);
  if (!update) return invalidateAll();
  auto [box, lineWidth, plain] = *update;
  if (box.x1 == 0 && box.x2 == 0) return;

  // The ticks of a scale may go on as lines across the diagram.
  if (object->isA() == YcTimeScale::classId) box = {box.x1, 0, box.x2, getHeight()};
  if (object->isA() == YcNumericScale::classId) box = {0, box.y1, getWidth(), box.y2};
  if (!bordersOnly) {
    const bool markable =
        area || object->isKindOf(YcFreeOC::classId) || object->isKindOf(YcFrame::classId);
    return invalidateRectWd(box, lineWidth, markable);
  }
  const YcFormat* const format = area ? area->getFormat() : nullptr;
  for (const RectWd& strip : stripsInside(box, format ? format->getMargins() : Sides<int32_t>{})) {
    invalidateRectWd(strip, lineWidth, true);
  }
}

// A band that grows tilts the slanted lines across it, also where they lie before it. Finding those
// lines would cost more than painting what a view shows.
void YcChart::invalidateLinkTracksAtBand(YcBand&) {
  if (settings.links.straightTracks || routingQueue_->counts->ofKind(RoutingKind::direct) > 0) {
    invalidateAll();
  }
}

}  // namespace engine
