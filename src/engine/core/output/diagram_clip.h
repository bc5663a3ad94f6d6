#pragma once

#include "engine/core/chart/chart.h"
#include "engine/core/output/chart_output.h"
#include "engine/core/views/clip.h"
#include "engine/raster/raster.h"

namespace engine {

// Keeps a link of a bar chart out of the tables beside its diagram, and one that runs over several
// pages out of what each page repeats at its sides.
inline Clip clipToDiagram(const YcChart& chart, KlPainter& painter) {
  KlPainter::Clip before = chart.isOutputActive() ? chart.output().applyPageClip(painter) : nullptr;
  if (const std::optional<Span> times = chart.getRaster().getTimeBandRange()) {
    // A bar that is dragged may lie below the chart.
    const Span height = along(painter.getCanvas().getRectWd(), Axis::y);
    KlPainter::Clip whole = painter.setClipRectWd(rectOf(Axis::x, *times, height));
    if (!before) before = std::move(whole);
  }
  return {painter, std::move(before)};
}

}  // namespace engine
