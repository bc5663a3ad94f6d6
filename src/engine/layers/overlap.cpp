/*
 * Finds where the bars of a row overlap and paints those stretches in the look of a layer. The
 * spans of the bars go through a sweep from left to right, and the result is kept until the
 * chart's change stamp moves on or the geometry is reset. Box and painting both start from that
 * list, while the height reserved in the row comes from the definition alone.
 */
#include "engine/layers/overlap.h"

#include <algorithm>
#include <cstdlib>

#include "engine/core/bars/bar_chart.h"
#include "engine/core/bars/bar_node.h"
#include "engine/core/bars/sub_rows.h"
#include "engine/core/views/view.h"
#include "engine/layers/compound.h"
#include "engine/layers/drawing/layer_painter.h"
#include "engine/raster/bands/band.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

Ref<YcLayerObj> layerOf(YcLayerDef* definition) {
  return definition ? make<YcLayerObj>(definition) : nullptr;
}

}  // namespace

std::vector<Span> findOverlaps(std::span<const Span> spans) {
  // At one place an end (−1) goes before a start.
  std::vector<std::pair<int32_t, int>> changes;
  // Each span adds a start and an end, and the sum of the changes so far is the number of spans
  // open at that place.
  changes.reserve(2 * spans.size());
  for (const Span span : spans) {
    if (span.from == span.to) continue;
    changes.emplace_back(std::min(span.from, span.to), 1);
    changes.emplace_back(std::max(span.from, span.to), -1);
  }
  std::ranges::sort(changes);

  std::vector<Span> overlaps;
  int open = 0;
  for (const auto& [at, change] : changes) {
    open += change;
    // A third span does not split a stretch, since only the step up to 2 opens one and only the
    // step down to 1 closes it. Spans 0 to 10, 5 to 15 and 10 to 20 give 5 to 10 and 10 to 15.
    if (change > 0 && open == 2) overlaps.push_back({at, at});
    if (change < 0 && open == 1) overlaps.back().to = at;
  }
  return overlaps;
}

YcOverlapBar::YcOverlapBar(KlSystem* system, YcLayerDef* definition)
    : YcGraphObject(system), definition_(definition), layer_(layerOf(definition)) {}

YcOverlapBar::~YcOverlapBar() noexcept = default;

void YcOverlapBar::setBand(YcBand& band) {
  band_ = &band;
  resetGeometry();
}

YcBand* YcOverlapBar::getRowOrColumn(Axis axis) const {
  return band_ && band_->getOrientation() == axis ? band_ : nullptr;
}

const std::vector<Span>& YcOverlapBar::getOverlaps() const {
  const auto* const chart = band_ ? dynamic_cast<YcBarChart*>(band_->getChart()) : nullptr;
  const uint32_t stamp = chart ? chart->getChangeStamp() : 0;
  // Stamp 0 stands for no chart or no measurement, so it never counts as a match. The returned
  // reference shows new content after the next measurement.
  if (stamp != 0 && stamp == measuredAt_) return overlaps_;
  measuredAt_ = stamp;
  overlaps_.clear();
  if (!chart || !definition_) return overlaps_;

  const OverlapMeasure measure = chart->getOverlapBarMeasure();
  std::vector<Span> spans;
  for (const YcCompoundObj* bar : barsOfRow(*band_)) {
    if (bar->getBarNode() && bar->getBarNode()->excludedFromOverlapBar) continue;
    spans.push_back(along(bar->getExtent(measure.mode, measure.withSymbols), Axis::x));
  }
  overlaps_ = findOverlaps(spans);
  // A first stretch that starts left of 1 empties the whole list, not just itself.
  if (!overlaps_.empty() && overlaps_.front().from < 1) overlaps_.clear();
  return overlaps_;
}

Span YcOverlapBar::getVerticalRange() const {
  if (!band_ || !definition_) return {};
  const Span inner = band_->getInnerRange();
  const int32_t offset = definition_->getVerticalOffset(), half = definition_->getHeight() / 2;
  // The two margin offsets are markers, not distances, and ignore the layer level. With an inner
  // range of 10 to 30, level 2, offset 3 and height 8, the middle is 25 and the range 21 to 29.
  const int32_t middle =
      offset == OverlapOffset::topMargin      ? Span{band_->from(), inner.from}.middle()
      : offset == OverlapOffset::bottomMargin ? Span{inner.to, band_->to()}.middle()
                                              : inner.middle() + layerLevel_ + offset;
  return {middle - half, middle + half};
}

RectWd YcOverlapBar::getBoundingBox() const {
  const std::vector<Span>& overlaps = getOverlaps();
  if (overlaps.empty()) return {};
  return rectOf(Axis::x, {overlaps.front().from, overlaps.back().to}, getVerticalRange());
}

Sides<int32_t> YcOverlapBar::getHalfExtents() const {
  const int32_t offset = definition_ ? definition_->getVerticalOffset() : 0;
  if (!definition_ || offset == OverlapOffset::topMargin || offset == OverlapOffset::bottomMargin) {
    return {};
  }
  // The extents are equal on both sides, so a shift counts twice: height 10, level 2 and offset -6
  // give 9 above and 9 below. In a margin the bar claims no room.
  const int32_t half = definition_->getHeight() / 2 + std::abs(layerLevel_ + offset);
  return {.top = half, .bottom = half};
}

int32_t YcOverlapBar::getHeight() const { return 2 * getHalfExtents().top; }

void YcOverlapBar::drawItself(YcView& view) {
  const RectWd box = isHidden() ? RectWd{} : getBoundingBox();
  if (box == RectWd{}) return;
  // A box other than zero implies overlaps, and those exist only with a definition and a chart, so
  // neither is tested again.
  YcHilite& hilite = definition_->getHilite();
  std::optional<MarkingColors> marked;
  if (getMarkType() == MarkType::color) marked.emplace(*view.getChart(), *definition_, hilite);

  LayerPainter painter(view.getPainter(), *definition_);
  const Span shown = along(widened(view.getCanvas().getRectWd(), heightOf(box)), Axis::x);
  for (const Span stretch : getOverlaps()) {
    if (touches(stretch, shown)) {
      painter.drawSample(hilite, rectOf(Axis::x, stretch, along(box, Axis::y)));
    }
  }
  drawMarking(view, box);
}

void YcOverlapBar::fields(Fields& f) {
  YcGraphObject::fields(f);
  f.ref(definition_).ref(layer_).link(band_);
  // A definition that arrives without its layer gets one here, so that it still counts this object
  // among its users.
  if (!layer_) layer_ = layerOf(definition_.get());
}

}  // namespace engine
