#pragma once

#include "api/commands/object_kind.h"
#include "engine/core/views/view.h"

// What the attribute tables of the kinds of view share.
namespace api {

// Each one leads on to the next: what views on a window have, and what all but previews have.
extern const Attributes kChartViewAttributes;
extern const Attributes kWindowViewAttributes;
extern const Attributes kPlainViewAttributes;

inline double zoomOf(int32_t steps) { return double(steps) / kFullZoom; }

template <KlCanvas::Flag flag>
constexpr Attribute canvasFlag(const auto& name) {
  return value(
      name, [](YcView& view, int on) { view.getCanvas().set(flag, on == 1); },
      [](YcView& view) { return view.getCanvas().has(flag); });
}

}  // namespace api
