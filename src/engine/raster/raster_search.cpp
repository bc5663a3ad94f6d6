#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/links/link_section.h"
#include "engine/raster/frame.h"
#include "engine/raster/raster.h"
#include "engine/raster/shown_bands.h"

namespace engine {
namespace {

int32_t insideRaster(int32_t coordinate) { return coordinate < 0 ? 1 : coordinate; }

int countObjects(const std::vector<YcBand*>& bands) {
  int count = 0;
  for (const YcBand* band : bands) count += band->getObjectCount();
  return count;
}

Hit identifyIn(const std::vector<YcBand*>& bands, const RectWd& rect, const HitOptions& options) {
  for (YcBand* band : bands) {
    const Hit hit = band->identifyAll(rect, options.subBands ? Depth::withSubBands : Depth::own);
    if (hit && (!options.linksOnly || dynamic_cast<YcLinkSection*>(hit.object))) return hit;
  }
  return {};
}

bool isHitBy(const YcFrame& frame, const RectWd& rect) {
  return !frame.isHidden() && overlaps(frame.getBoundingBox(), rect);
}

}  // namespace

int YcRaster::firstIndexReaching(Axis axis, int32_t coordinate) const {
  if (!of(axis).overlapping) return bands(axis).firstReaching(coordinate);
  int index = 0;
  while (index < bands(axis).size() && bands(axis).at(index)->to() < coordinate) ++index;
  return index;
}

std::vector<YcBand*> YcRaster::getBandsIn(Axis axis, Span range) const {
  std::vector<YcBand*> found;
  for (int i = firstIndexReaching(axis, range.from); YcBand* const band = bands(axis).at(i); ++i) {
    if (band->from() > range.to) break;
    if (band->to() >= range.from) found.push_back(band);
  }
  return found;
}

std::vector<YcBand*> YcRaster::getBandsAt(Axis axis, int32_t coordinate) const {
  return getBandsIn(axis, {insideRaster(coordinate), insideRaster(coordinate)});
}

YcBand* YcRaster::getBandAt(Axis axis, int32_t coordinate) const {
  coordinate = insideRaster(coordinate);
  YcBand* const band = bands(axis).at(firstIndexReaching(axis, coordinate));
  return band && band->from() <= coordinate ? band : nullptr;
}

Crossing YcRaster::getBandsAtPoint(PointWd point) const {
  return {getBandAt(Axis::row, point.y), getBandAt(Axis::column, point.x)};
}

int YcRaster::getBandNumberAt(Axis axis, int32_t coordinate) const {
  const auto numberOf = [&](const YcBand* band) { return band ? getBandNo(*band) : 0; };
  const Span content = getContentSpan(axis).value_or(Span{});
  const int64_t at = coordinate;
  const int64_t size = getDefaultSize(axis);
  if (at < content.from) {
    return limited(numberOf(getFirstBand(axis, contentOf(axis))) - (content.from - at) / size - 1);
  }
  if (at > content.to) {
    return limited(numberOf(getLastBand(axis, contentOf(axis))) + (at - content.to) / size + 1);
  }
  return numberOf(getBandAt(axis, coordinate));
}

Span YcRaster::getRangeAt(Axis axis, int32_t coordinate) const {
  const Span content = getContentSpan(axis).value_or(Span{});
  const int64_t at = coordinate;
  const int64_t size = getDefaultSize(axis);
  if (content.contains(coordinate)) {
    YcBand* const band = getBandAt(axis, coordinate);
    return band ? band->getNodeBand()->span() : Span{};
  }
  const int64_t from = at < content.from ? content.from - ((content.from - at) / size + 1) * size
                                         : content.to + (at - content.to) / size * size;
  return {limited(from), limited(from + size)};
}

Hit YcRaster::identify(const RectWd& rect, HitOptions options) const {
  std::vector<YcBand*> first = shownBandsIn(*this, Axis::row, rect);
  std::vector<YcBand*> second = shownBandsIn(*this, Axis::column, rect);
  if (!first.empty() && !second.empty()) {
    // The direction with fewer objects is asked first.
    if (options.rowsOnly) {
      second.clear();
    } else if (options.linksOnly || countObjects(first) > countObjects(second)) {
      std::swap(first, second);
    }
    if (const Hit hit = identifyIn(first, rect, options)) return hit;
    if (const Hit hit = identifyIn(second, rect, options)) return hit;
  }
  return options.frames ? identifyFrame(rect) : Hit{};
}

std::vector<YcFrame*> YcRaster::getSortedFrames() const {
  std::vector<YcFrame*> frames;
  for (const Ref<YcFrame>& frame : chart_->objectsOf<YcFrame>()) {
    if (frame->hasAllBands()) frames.push_back(frame.get());
  }
  std::ranges::stable_sort(frames, [](YcFrame* a, YcFrame* b) { return a->compare(b) < 0; });
  return frames;
}

Hit YcRaster::identifyFrame(const RectWd& rect) const {
  for (YcFrame* frame : getSortedFrames()) {
    if (frame->getDrawingPriority() == 0 && isHitBy(*frame, rect)) {
      KlObject* const part = frame->identify(rect);
      return {frame, part ? part : frame};
    }
  }
  return {};
}

}  // namespace engine
