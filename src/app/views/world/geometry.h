#pragma once

#include <optional>

#include "app/settings/interaction/additional_views.h"
#include "app/views/pane_layout.h"
#include "vocabulary/flags.h"
#include "vocabulary/scrolling.h"

// The measures of the world view, all in pixels.
namespace app {

// How a chart of that size, as it is at 100 %, is shown in a small window.
struct OverviewFit {
  double scale = 1;                        // never more
  std::optional<ScrollAxis> scrolls = {};  // with a scroll bar; otherwise all of it is shown
};
OverviewFit fitOverview(PixelSize window, PixelSize chart, AdditionalViewScrolling scrolling);

// ---- A frame that the user can pull about and resize

// What the pointer holds of a frame. A corner is two edges.
enum class Grip : uint32_t {
  none = 0,
  left = 1,
  right = 2,
  top = 4,
  bottom = 8,
  inside = 16,
};
VOCABULARY_FLAGS(Grip);

// Edges reach outwards by so many pixels. Those that are not free can't be held.
Grip findGrip(const PixelArea& frame, Point pixel, Grip freeEdges, PixelSize reach);

// Where it goes when the pointer has come that way; never beyond the limits. A resized frame keeps
// its proportions, and the edge across from the one that is held. When only one edge is held, it
// grows to both sides of it alike.
PixelArea dragFrame(const PixelArea& frame, Grip grip, Point way, const PixelArea& limits);

// The same for a window, which has no proportions to keep.
PixelArea dragWindow(const PixelArea& window, Grip grip, Point way, PixelSize least,
                     PixelSize picture);

}  // namespace app
