#pragma once

#include "engine/core/chart/chart.h"
#include "engine/core/output/chart_output.h"
#include "engine/core/views/clip.h"

namespace engine {

// Keeps an object that runs over several pages out of what each page repeats at its sides.
inline Clip clipToPage(const YcChart& chart, KlPainter& painter) {
  return {painter, chart.isOutputActive() ? chart.output().applyPageClip(painter) : nullptr};
}

}  // namespace engine
