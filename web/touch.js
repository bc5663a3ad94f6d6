// A finger on the chart: it scrolls, taps, and takes up what lies under it when it has rested.

import {isNear, keysOf} from "./places.js";

const REST = 400;

export function pressWithFinger(view, event, takeUp) {
  const from = view.pointOf(event);
  const bars = ["x", "y"].map((axis) => [axis, view.scrolling.barFor(from, axis)]);
  const timer = setTimeout(() => {
    navigator.vibrate?.(10);
    takeUp();
  }, REST);
  let swipes = false;
  return {
    move(to) {
      swipes ||= !isNear(from, to);
      if (!swipes) return;
      clearTimeout(timer);
      for (const [axis, bar] of bars) {
        if (bar) view.scrolling.scrollTo(bar, bar.position - (to[axis] - from[axis]));
      }
    },
    release(up) {
      clearTimeout(timer);
      if (!swipes) view.send({cmd: "click", ...view.pointOf(up), ...keysOf(up)});
    },
    cancel: () => clearTimeout(timer),
  };
}
