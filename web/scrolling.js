// Scroll bars and wheel. The server draws the bars, and this file knows how.

import {kinds} from "./kinds.js";
import {contains} from "./places.js";

const SHORTEST_THUMB = 20;
const LINES_PER_PAGE = 20;
const PIXELS_OF_LINE = 30;
const PIXELS_OF_NOTCH = 90;
const DIAGRAM = 6;

// Where the thumb is, and how much scrolling one pixel of its way is.
function thumbOf(bar) {
  const [start, track] = bar.vertical ? [bar.y, bar.height] : [bar.x, bar.width];
  const whole = bar.max - bar.min;
  const length = Math.min(track, Math.max(SHORTEST_THUMB, track * bar.page / whole));
  const step = length < track ? (whole - bar.page) / (track - length) : 0;
  const from = start + (step ? (bar.position - bar.min) / step : 0);
  return {from, to: from + length, step};
}

export const hasRoom = ({min, max, page, position}, way) =>
    way < 0 ? position > min : position < max - page;

export class Scrolling {
  #view;
  #unsentLines = {x: 0, y: 0};  // a touch pad gives less than a line at a time
  #unsentZoom = 0;

  constructor(view) {
    this.#view = view;
  }

  // That of the pane under the pointer, or of the diagram for one that can't be scrolled that way.
  barFor(point, axis) {
    const vertical = axis == "y";
    const bars = this.#view.reply.scrollBars.filter((bar) => bar.vertical == vertical);
    const beside = ({x, y}) => vertical ? {x, y: point.y} : {x: point.x, y};
    return bars.find((bar) => contains(bar, beside(bar))) ??
        bars.find((bar) => bar.pane == DIAGRAM) ?? (vertical ? undefined : bars[0]);
  }

  scrollTo(bar, wanted) {
    const position = Math.round(Math.max(bar.min, Math.min(wanted, bar.max - bar.page)));
    this.#scroll(kinds.scroll, bar, {position});
  }

  // A drag of the thumb; nothing where a click turns a page.
  press(bar, point) {
    const along = ({x, y}) => bar.vertical ? y : x;
    const thumb = thumbOf(bar);
    if (along(point) < thumb.from || along(point) >= thumb.to) {
      this.#view.send(kinds.turn, {cmd: "click", ...point});
      return null;
    }
    return {
      move: (to) => this.scrollTo(bar, bar.position + (along(to) - along(point)) * thumb.step),
    };
  }

  // Down with a positive number, up with a negative one. False when the chart is at its end there.
  turnPages(count) {
    const {reply} = this.#view;
    const bar = reply?.scrollBars.find(({vertical, pane}) => vertical && pane == DIAGRAM);
    if (!bar || !hasRoom(bar, count)) return false;
    this.scrollByLines(bar, count * LINES_PER_PAGE);
    return true;
  }

  // What the chart has no use for moves the page.
  turnWheel(event) {
    const {reply} = this.#view;
    if (!reply || (event.ctrlKey && !reply.wheelZooms)) return;  // the browser zooms the page
    const point = this.#view.pointOf(event);
    const unit = [1, PIXELS_OF_LINE, this.#view.stage.clientHeight][event.deltaMode];
    if (event.ctrlKey) return this.#zoom(event, point, event.deltaY * unit);
    const [x, y] = event.shiftKey ? [event.deltaX + event.deltaY, 0] : [event.deltaX, event.deltaY];
    for (const [axis, pixels] of [["x", x * unit], ["y", y * unit]]) {
      const bar = this.barFor(point, axis);
      if (!bar || pixels == 0 || !hasRoom(bar, pixels)) continue;
      event.preventDefault();
      this.#scrollByPixels(bar, axis, pixels);
    }
  }

  // Two fingers that part on a touch pad come as many small turns.
  #zoom(event, point, pixels) {
    event.preventDefault();
    if (this.#view.pointer.isDragging) return;  // what is held keeps its size
    this.#unsentZoom -= pixels / PIXELS_OF_NOTCH;
    const lines = Math.trunc(this.#unsentZoom);
    this.#unsentZoom -= lines;
    if (lines != 0) this.#view.send(kinds.zoom, {cmd: "zoom", ...point, lines});
  }

  #scrollByPixels(bar, axis, pixels) {
    this.#unsentLines[axis] += pixels * LINES_PER_PAGE / bar.page;
    const lines = Math.trunc(this.#unsentLines[axis]);
    this.#unsentLines[axis] -= lines;
    if (lines != 0) this.scrollByLines(bar, lines);
  }

  scrollByLines(bar, lines) { this.#scroll(kinds.wheel, bar, {lines}); }
  // Whether there are lines that the chart doesn't yet show.
  get isUnderWay() { return this.#view.server.awaited(({kind}) => kind == kinds.wheel) != null; }

  #scroll(kind, {pane, vertical}, way) {
    this.#view.send(kind, {cmd: "scroll", pane, vertical, ...way});
  }
}
