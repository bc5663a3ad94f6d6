// The public side of the mouse, apart from its events.
#include "app/interaction/mouse_handler.h"
#include "app/model/document/project.h"
#include "control/gantt/session.h"
#include "control/interaction/sash_binding.h"
#include "gantt/interaction_events.h"

namespace gantt {

using namespace detail;

// The inner and the public mode are cast into each other, so both enums have to keep the same
// numbers.
YcInteractionMode YcGantt::InteractionMode() const {
  return call(*this, [](ActXBaseControl& control) {
    return static_cast<YcInteractionMode>(control.mouse().getBasicMode());
  });
}

void YcGantt::SetInteractionMode(YcInteractionMode mode) {
  using enum YcInteractionMode;
  // Checked before the cast, because the cast itself would let any number through. Allowed are the
  // arrow, the whole run from ycStamp to ycScissor, and two single modes outside that run.
  checkRange(mode == ycArrow || (mode >= ycStamp && mode <= ycScissor) ||
             mode == ycInsertCurvePoint || mode == ycCreateBox);
  call(*this, [&](ActXBaseControl& control) {
    control.mouse().setBasicMode(static_cast<BasicMode>(mode));
  });
}

YcSashType YcSash::Type() const {
  return call(*this, [](SashBinding& sash) { return static_cast<YcSashType>(sash.type()); });
}

// Looked up in the project's layout attributes at each call; the handle itself holds just the
// type.
int YcSash::Thickness() const {
  return call(*this, [](SashBinding& sash) {
    return sash.project().getLayoutAttributesData().getBarSashThickness(sash.type());
  });
}

}  // namespace gantt
