/*
 * Draws a dragged frame by shifting its bounding box until the top left corner meets the pointer
 * or, in cells, the band under it. The shifted box is kept for getRect.
 */
#include "engine/feedback/nets/frame_phantom.h"

#include "engine/core/chart/chart.h"
#include "engine/core/views/view.h"
#include "engine/raster/frame.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

// Frames start with a band, or in the middle of one that holds their borders.
PointWd frameCornerAt(const YcRaster& raster, PointWd pointer) {
  for (const Axis axis : bothAxes) {
    const YcBand* const band = raster.getBandAt(axis, along(pointer, axis));
    // Outside of the bands the pointer's own coordinate stays.
    if (!band) continue;
    along(pointer, axis) = band->is(BandType::opening) ? band->span().middle() : band->from();
  }
  return pointer;
}

}  // namespace

YcPhantomFrame::YcPhantomFrame(YcChart& chart) : YcPhantom(chart) {}

YcPhantomFrame::~YcPhantomFrame() noexcept = default;

Figure YcPhantomFrame::buildFigure(YcView& view) {
  const PointWd corner =
      isInCells() ? frameCornerAt(getChart()->getRaster(), current_.world) : current_.world;
  const RectWd box = frame->getBoundingBox();
  // One shift serves both outlines, so the box keeps its place relative to the frame.
  const PointWd shift{corner.x - box.x1, corner.y - box.y1};
  outline_ = moved(box, shift);

  Figure figure;
  figure.addOutline({view.getCanvas().rectWdToDv(outline_)});
  if (frame->getBox()) {
    figure.addOutline({view.getCanvas().rectWdToDv(moved(frame->getBoxBoundingBox(), shift))});
  }
  return figure;
}

}  // namespace engine
