/*
 * Places the drop-down box of a control on the owner's desktop and takes it away again.
 * `interrupt` is `close` with a call of `onDismiss` after it, so an owner that calls `close`
 * itself is not told.
 */
#include "platform/ui/controls/popup.h"

#include "platform/ui/controls/desktop.h"

namespace controls {

void Popup::open(Control& owner, const Rect& anchor) {
  Desktop* const on = owner.desktop();
  if (!on) return;
  const Rect outer = owner.boundsOnDesktop();
  anchor_ = {outer.x + anchor.x, outer.y + anchor.y, anchor.width, anchor.height};
  rightToLeft = owner.isMirrored();
  const Size room = on->extent();
  on->open(*this);

  const Size inner = content_.naturalSize();
  const int width = std::max(inner.width + 2, anchor.width), height = inner.height + 2;
  const int below = room.height - anchor_.bottom();
  // With 600 of room, an anchor from 500 to 528 and a height of 200, only 72 are left below and
  // 500 above, so it goes up, to 300.
  const bool goesUp = height > below && anchor_.y > below;
  setBounds(
      Desktop::keptWithin(room, {rightToLeft ? anchor_.right() - width : anchor_.x,
                                 goesUp ? anchor_.y - height : anchor_.bottom(), width, height}));
}

void Popup::close() {
  if (Desktop* const on = desktop()) on->close(*this);
}

// A press on the owner would open it again.
bool Popup::pressedBeside(Point onDesktop) {
  const bool isOnOwner = anchor_.contains(onDesktop);
  interrupt();
  return isOnOwner;
}

void Popup::interrupt() {
  close();
  // The copy keeps the function alive while it runs, even if it sets `onDismiss` anew.
  if (const std::function<void()> tell = onDismiss) tell();
}

}  // namespace controls
