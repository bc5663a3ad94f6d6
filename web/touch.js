// A finger scrolls, taps, and takes up what lies under it when it has rested.

import {isNear, keysOf} from "./places.js";
import {hasRoom} from "./scrolling.js";

const REST = 400;
const BREADTH = 10;  // pixels that a finger covers on each side of its point

// An edge between panes is narrow. A bar beside it comes first.
function heldPoint(view, point) {
  const nearest = ({x, y, width, height}) => ({
    x: Math.max(x, Math.min(point.x, x + width - 1)),
    y: Math.max(y, Math.min(point.y, y + height - 1)),
  });
  const isCovered = ({x, y}) => Math.hypot(x - point.x, y - point.y) <= BREADTH;
  return view.findPlace("b", point) ? point :
      view.reply.splitters.map(nearest).find(isCovered) ?? point;
}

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

// `takeUp(point)` gets what lies under it.
export function pressWithFinger(view, event, {kind, takeUp}) {
  const from = view.pointOf(event);
  const bars = {x: view.scrolling.barFor(from, "x"), y: view.scrolling.barFor(from, "y")};
  const finger = followFinger(from, {
    takeUp: () => takeUp(heldPoint(view, from)),
    tap: (up) => view.send(kind, {cmd: "click", finger: true, ...view.pointOf(up), ...keysOf(up)}),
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
