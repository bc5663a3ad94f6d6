// A finger scrolls, taps, and takes up what lies under it when it has rested.

import {isNear, keysOf} from "./places.js";
import {hasRoom} from "./scrolling.js";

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

export function pressWithFinger(view, event, {kind, takeUp}) {
  const from = view.pointOf(event);
  const bars = {x: view.scrolling.barFor(from, "x"), y: view.scrolling.barFor(from, "y")};
  const finger = followFinger(from, {
    takeUp,
    tap: (up) => view.send(kind, {cmd: "click", ...view.pointOf(up), ...keysOf(up)}),
    swipe(way) {
      for (const [axis, bar] of Object.entries(bars)) {
        if (bar) view.scrolling.scrollTo(bar, bar.position - way[axis]);
      }
    },
  });
  let isKept = null;
  // The page moves where the chart has come to its end. The first step decides.
  finger.keepsFromPage = (to) => {
    const way = {x: from.x - to.x, y: from.y - to.y};
    const axis = Math.abs(way.x) > Math.abs(way.y) ? "x" : "y";
    return isKept ??= bars[axis] != null && hasRoom(bars[axis], way[axis]);
  };
  return finger;
}
