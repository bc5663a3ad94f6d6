// A finger scrolls, taps, and takes up what lies under it when it has rested.

import {isNear, keysOf} from "./places.js";

const REST = 400;

// Calls `tap(event)` or `takeUp()`, or else `swipe(way)` with each step, from the first touch on.
export function followFinger(from, {tap, takeUp, swipe}) {
  let swipes = false;
  const timer = setTimeout(() => {
    if (navigator.userActivation?.hasBeenActive) navigator.vibrate?.(10);  // else it is refused
    takeUp();
  }, REST);
  return {
    move(to) {
      swipes ||= !isNear(from, to);
      if (!swipes) return;
      clearTimeout(timer);
      swipe({x: to.x - from.x, y: to.y - from.y});
    },
    release(event) {
      clearTimeout(timer);
      if (!swipes) tap(event);
    },
    cancel: () => clearTimeout(timer),
  };
}

export function pressWithFinger(view, event, takeUp) {
  const from = view.pointOf(event);
  const bars = ["x", "y"].map((axis) => [axis, view.scrolling.barFor(from, axis)]);
  return followFinger(from, {
    takeUp,
    tap: (up) => view.send({cmd: "click", ...view.pointOf(up), ...keysOf(up)}),
    swipe(way) {
      for (const [axis, bar] of bars) {
        if (bar) view.scrolling.scrollTo(bar, bar.position - way[axis]);
      }
    },
  });
}
