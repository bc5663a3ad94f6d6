/*
 * Tells the client's drawing callback about one object before and after it is painted.
 * `isPossible` has to hold before an OwnerDrawing is built, since the constructor dereferences the
 * canvas's graphics. The constructor works out handles, line width and pixel boxes once, and
 * `call` passes the same values on for whichever phase it is given.
 */
#include "engine/core/chart/owner_drawing.h"

#include <algorithm>

#include "canvas/screen/window_services.h"
#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/command_system.h"
#include "engine/core/handles.h"
#include "engine/core/views/view.h"
#include "engine/raster/areas/area_object.h"
#include "foundation/core/guards.h"

namespace engine {
namespace {

// The callback can tell printing from the export of a picture: both have no view.
constexpr Handle kViewOfPicture = -1;

// An area object goes out under its owner's handle; other objects stand for themselves.
const KlObject* knownToCallers(const KlObject* object) {
  const auto* const area = dynamic_cast<const YcAreaObject*>(object);
  return area ? area->getOwner() : object;
}

}  // namespace

bool OwnerDrawing::isPossible(const YcChartSystem& system, const KlPainter& painter) {
  const ChartCallbacks& callbacks = system.callbacks;
  return (callbacks.draw || callbacks.drawScaled || callbacks.drawTransformed) &&
         system.getCurrentChart() && painter.isScreenPainter() && painter.getCanvas().graphics();
}

OwnerDrawing::OwnerDrawing(YcChartSystem& system, KlPainter& painter, KlObject* object,
                           KlObject* context, const RectWd& rect)
    : system_(system),
      painter_(&painter),
      object_(handleOf(knownToCallers(object))),
      context_(handleOf(context)),
      lineWidth_(static_cast<float>(painter.getLineWidthDv())) {
  const RectDv pixels = painter.getCanvas().rectWdToDv(rect);
  const AreaDv clip = clipBoundsOf(*painter.getCanvas().graphics());
  // One is added at the right and bottom, so pixels 10 to 19 give the edges 10 and 20. A box one
  // pixel wide thus still counts as seen in `isToBeSeen`.
  box_ = {pixels.x1, pixels.y1, pixels.x2 + 1, pixels.y2 + 1};
  clip_ = {clip.x, clip.y, clip.right(), clip.bottom()};
  // Where box and clip lie apart, an edge pair comes out reversed: 10 to 20 against 30 to 50 gives
  // 30 to 20, and `isToBeSeen` says no.
  clipped_ = {std::max(box_[0], clip_[0]), std::max(box_[1], clip_[1]), std::min(box_[2], clip_[2]),
              std::min(box_[3], clip_[3])};
}

int32_t OwnerDrawing::call(DrawPhase phase) const {
  // Tested anew for each phase, as the callbacks or the current chart may have changed since
  // construction.
  if (!isPossible(system_, *painter_)) return 0;
  const KlCanvas& canvas = painter_->getCanvas();
  YcCmdSystem& commands = YcCmdSystem::of(&system_);
  const int32_t client = commands.clientId();
  const Restore asking(commands.asksClient, true);
  const Handle chart = handleOf(system_.getCurrentChart());
  Handle view = handleOf(system_.getCurrentView());
  if (view == 0 && !canvas.isPrinterCanvas()) view = kViewOfPicture;
  const Factors scale = canvas.getFactors();
  const ScopedContext surface(*canvas.graphics());

  const ChartCallbacks& callbacks = system_.callbacks;
  // One callback at most is called, the one that takes most: with scale and transform, with scale
  // alone, or with neither.
  if (callbacks.drawTransformed) {
    return callbacks.drawTransformed(client, chart, view, surface.handle(), object_, context_,
                                     box_.data(), clipped_.data(), clip_.data(), scale.x, scale.y,
                                     transformOf(*canvas.graphics()).data(), phase, lineWidth_);
  }
  if (callbacks.drawScaled) {
    return callbacks.drawScaled(client, chart, view, surface.handle(), object_, context_,
                                box_.data(), clipped_.data(), clip_.data(), scale.x, scale.y, phase,
                                lineWidth_);
  }
  return callbacks.draw(client, chart, view, surface.handle(), object_, context_, box_.data(),
                        clipped_.data(), phase, lineWidth_);
}

}  // namespace engine
