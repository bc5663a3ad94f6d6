/*
 * Finds what lies at a place of the raster: the stretch of a band, an object, or a frame. The
 * search for an object goes through the shown bands of one direction and then of the other, and
 * turns to the frames when no band has answered. The sorted frames also serve the painting, which
 * walks them in reverse.
 */
#include "engine/raster/raster_search.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/links/link_section.h"
#include "engine/raster/frame.h"
#include "engine/raster/raster.h"
#include "engine/raster/shown_bands.h"

namespace engine {
namespace {

int countObjects(const std::vector<YcBand*>& bands) {
  int count = 0;
  for (const YcBand* band : bands) count += band->getObjectCount();
  return count;
}

Hit identifyIn(const std::vector<YcBand*>& bands, const RectWd& rect, const HitOptions& options) {
  for (YcBand* band : bands) {
    // With linksOnly, a hit on something else doesn't end the search: the next band is asked.
    const Hit hit = band->identifyAll(rect, options.subBands ? Depth::withSubBands : Depth::own);
    if (hit && (!options.linksOnly || dynamic_cast<YcLinkSection*>(hit.object))) return hit;
  }
  return {};
}

bool isHitBy(const YcFrame& frame, const RectWd& rect) {
  return !frame.isHidden() && overlaps(frame.getBoundingBox(), rect);
}

}  // namespace

Span getRangeAt(const YcRaster& raster, Axis axis, int32_t coordinate) {
  const Span content = raster.getContentSpan(axis).value_or(Span{});
  // In 64 bits the differences and products below can't overflow; limited() brings the results
  // back. The default size must not be 0, as it divides.
  const int64_t at = coordinate;
  const int64_t size = raster.getDefaultSize(axis);
  if (content.contains(coordinate)) {
    YcBand* const band = raster.getBandAt(axis, coordinate);
    // A gap within the content gives an empty Span.
    return band ? band->getNodeBand()->span() : Span{};
  }
  // With content from 100 to 500 and a size of 40, 95 lies in 60 to 100 (5 / 40 + 1 = 1 step
  // down), and 545 in 540 to 580 (45 / 40 = 1 step up).
  const int64_t from = at < content.from ? content.from - ((content.from - at) / size + 1) * size
                                         : content.to + (at - content.to) / size * size;
  return {limited(from), limited(from + size)};
}

Hit identifyAt(const YcRaster& raster, const RectWd& rect, HitOptions options) {
  std::vector<YcBand*> first = shownBandsIn(raster, Axis::row, rect);
  std::vector<YcBand*> second = shownBandsIn(raster, Axis::column, rect);
  // Both directions need a shown band, even with rowsOnly; otherwise the rectangle meets no cell.
  if (!first.empty() && !second.empty()) {
    // The direction with fewer objects is asked first.
    if (options.rowsOnly) {
      second.clear();
    } else if (options.linksOnly || countObjects(first) > countObjects(second)) {
      // For links the columns always come first. Otherwise, with 40 objects in the rows and 12 in
      // the columns, the columns do; a tie leaves the rows in front.
      std::swap(first, second);
    }
    if (const Hit hit = identifyIn(first, rect, options)) return hit;
    if (const Hit hit = identifyIn(second, rect, options)) return hit;
  }
  return options.frames ? identifyFrame(raster.getChart(), rect) : Hit{};
}

std::vector<YcFrame*> getSortedFrames(const YcChart& chart) {
  std::vector<YcFrame*> frames;
  for (const Ref<YcFrame>& frame : chart.objectsOf<YcFrame>()) {
    if (frame->hasAllBands()) frames.push_back(frame.get());
  }
  // Being stable, the sort leaves frames that compare as equal in the order of the chart.
  std::ranges::stable_sort(frames, [](YcFrame* a, YcFrame* b) { return a->compare(b) < 0; });
  return frames;
}

Hit identifyFrame(const YcChart& chart, const RectWd& rect) {
  for (YcFrame* frame : getSortedFrames(chart)) {
    if (frame->getDrawingPriority() == 0 && isHitBy(*frame, rect)) {
      // A frame without a part at this place stands for itself.
      KlObject* const part = frame->identify(rect);
      return {frame, part ? part : frame};
    }
  }
  return {};
}

}  // namespace engine
