// The chart goes on under a drag that is held at an edge of its pane, or beyond.

import {movesAcross, movesAlong} from "./feedback.js";
import {contains} from "./places.js";
import {hasRoom} from "./scrolling.js";

const TABLE = 2, DIAGRAM = 6, RIGHT_TABLE = 10;
const MARGIN = 12;  // of the pane's edge
const PAUSE = 150;
const PIXELS_PER_LINE = 40;  // it scrolls faster further out

// Of what has no phantom, the cursor tells where it can go.
const WAYS = {"crosshair": "xy", "copy": "xy", "cell": "x", "ew-resize": "x", "ns-resize": "y"};

// The axes along which it can leave its pane.
function axesOf({phantom, cursor}, pane) {
  if (phantom && phantom.pane != pane.id) return [];  // it lies over the chart
  const ways = phantom ? (movesAlong(phantom) ? "x" : "") + (movesAcross(phantom) ? "y" : "") :
                         WAYS[cursor] ?? "";
  return [...ways].filter((axis) => axis == "y" || pane.id == DIAGRAM);
}

export class DragScrolling {
  #view; #from; #former; #under;
  #pane;  // that scrolls
  #held = null;  // where the pointer is
  #timer = null;

  constructor(view, from) {
    this.#view = view;
    this.#from = from;
    this.#pane = view.reply.panes.find(
        (pane) => [TABLE, DIAGRAM, RIGHT_TABLE].includes(pane.id) && contains(pane, from));
    this.#former = this.#position;
    this.#under = {x: this.#placeAlong("x"), y: this.#placeAlong("y")};
  }

  get #position() {
    const at = (axis) => this.#view.scrolling.barFor(this.#from, axis)?.position ?? 0;
    return this.#pane ? {x: at("x"), y: at("y")} : {x: 0, y: 0};
  }

  // Of the dates or the row under the press: the same until the chart scrolls.
  #placeAlong(axis) {
    const place = this.#view.findPlace(axis == "x" ? "d" : "r", this.#from);
    return place && `${place.name} ${place[axis]}`;
  }

  // Where in the picture the drag has begun, as it has scrolled since. Where the chart has only got
  // longer before what is in sight, that stays there.
  get start() {
    const now = this.#position;
    const scrolled = (axis) => {
      const place = this.#placeAlong(axis);
      return place && place == this.#under[axis] ? 0 : now[axis] - this.#former[axis];
    };
    return {x: this.#from.x - scrolled("x"), y: this.#from.y - scrolled("y")};
  }

  canScroll(answer) { return this.#pane != null && axesOf(answer, this.#pane).length > 0; }

  // The pointer is there now. `answer` is that of the server to the press.
  hold(to, answer) {
    this.#held = to;
    if (this.canScroll(answer)) this.#timer ??= setInterval(() => this.#goOn(answer), PAUSE);
  }

  stop() { clearInterval(this.#timer); }

  #goOn(answer) {
    const to = this.#held, {scrolling} = this.#view;
    if (scrolling.isUnderWay) return;
    const {x, y, width, height} = this.#pane;
    const edges = {x: [x, x + width], y: [y, y + height]};
    for (const axis of axesOf(answer, this.#pane)) {
      const [first, last] = edges[axis];
      const beyond = Math.min(0, to[axis] - first - MARGIN) + Math.max(0, to[axis] - last + MARGIN);
      const bar = scrolling.barFor(this.#from, axis);
      const isMeant = beyond * (to[axis] - this.#from[axis]) > 0;  // and not just where it began
      if (!isMeant || !bar || !hasRoom(bar, beyond)) continue;
      const lines = Math.sign(beyond) * Math.ceil(Math.abs(beyond) / PIXELS_PER_LINE);
      scrolling.scrollByLines(bar, lines);
    }
  }
}
