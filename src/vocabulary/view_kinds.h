#pragma once

#include <cstdint>

// The kinds, modes and codes of views. Their attributes are named in view.h.
namespace vocabulary {

enum class ViewKind : int32_t { chart = 1, draw = 2, parent = 3, preview = 4 };

// What a chart view keeps in sight when the chart or the view changes.
enum class FitMode : int32_t {
  wholeChart = 1,  // at 100 % at most; it neither zooms nor scrolls by steps
  usedBands = 2,
  startAtBands = 3,
  centered = 4,
};

// What setting the right or the bottom edge does.
enum class EdgeMode : int32_t { scrolls = 1, zooms = 2 };

enum class ScrollMethod : int32_t { movesPixels = 1, repaints = 2 };

// What stays in its place while a view zooms.
enum class ZoomAnchor : int32_t { rememberedPoint = -1, topLeft = 21 };

// The directions in which the registers of a view work out a zoom.
enum class ZoomDirections : int32_t { none = 0, vertical = 23, horizontal = 24, both = 1050 };

// What a click has done.
enum class ClickEffect : int32_t { none = 0, expanded = 1, collapsed = 2 };

// In place of a window: the view is painted into device contexts only.
inline constexpr int64_t kNoWindow = -9999;

// Callers give zoom factors and scales as whole numbers; this one is 100 %.
inline constexpr int32_t kFullZoom = 100000;

}  // namespace vocabulary
