// The mouse on the chart. The server hears only of the press and the release of a drag; what moves
// meanwhile is drawn here.

import {DragScrolling} from "./drag_scrolling.js";
import {kinds} from "./kinds.js";
import {contains, isNear, keysOf} from "./places.js";
import {pressWithFinger} from "./touch.js";

export class Pointer {
  #view;
  #latestPress = null;  // where, and in which picture
  // May have move(point), release(event), cancel(), keepsFromPage(point), and where the chart scrolls
  // under it, canScroll(), follow() after that, and end() in any case.
  #drag = null;

  constructor(view) {
    this.#view = view;
  }

  get isDragging() { return this.#drag != null; }
  get canScroll() { return this.#drag == null || this.#drag.canScroll?.() == true; }
  // Whether a finger there moves something in the chart, and not the page.
  keepsFromPage(point) { return this.#drag?.keepsFromPage?.(point) ?? this.isDragging; }

  press(event) {
    if (event.button != 0 || !event.isPrimary) return;
    if (!this.#view.reply) return this.#view.tryAgain();
    this.#view.hover.hide();
    this.cancel();
    this.#view.surface.setPointerCapture(event.pointerId);
    const point = this.#view.pointOf(event);
    const bar = this.#view.reply.scrollBars.find((one) => contains(one, point));
    if (bar) return void (this.#drag = this.#view.scrolling.press(bar, point));
    const kind = this.#kindOfPress(point);
    const takeUp = (from) => this.#drag = this.#pressChart(event, from, kind);
    if (event.pointerType != "touch") takeUp(point);
    else this.#drag = pressWithFinger(this.#view, event, {kind, takeUp});
  }

  move(event) {
    const point = this.#view.pointOf(event);
    if (this.#drag) this.#drag.move(point);
    else if (this.#view.reply) this.#view.hover.rest(point);
  }

  release(event) {
    if (!event.isPrimary) return;
    this.#view.hover.hide();
    this.#letGo()?.release?.(event);
  }

  cancel() {
    const drag = this.#drag;
    this.forget();
    drag?.cancel?.();
  }

  // The server knows nothing of a drag any more.
  forget() {
    if (!this.#letGo()) return;
    this.#view.feedback.hide();
    this.#view.hover.hide();
  }

  #letGo() {
    const drag = this.#drag;
    this.#drag = null;
    drag?.end?.();
    return drag;
  }

  // The picture has changed.
  follow() { this.#drag?.follow?.(); }

  doubleClick(event) {
    const view = this.#view;
    if (view.editor.isWanted) return;  // the two clicks have opened it
    view.send(kinds.doubleClick, {cmd: "doubleclick", ...view.pointOf(event), ...keysOf(event)});
  }

  drop(event) {
    event.preventDefault();
    const records = event.dataTransfer.getData("text/csv");
    const at = {...this.#view.pointOf(event), ...keysOf(event)};
    if (records) this.#view.send(kinds.drop, {cmd: "drop", ...at, records});
  }

  rightClick(event) {
    if (this.#drag) return this.cancel();
    const at = {...this.#view.pointOf(event), ...keysOf(event)};
    this.#view.send(kinds.click, {cmd: "rightclick", ...at});
  }

  #kindOfPress(point) {
    const latest = this.#latestPress;
    const {picture} = this.#view.seenAt(point);
    this.#latestPress = {...point, picture};
    const isAgain = latest?.picture == picture && isNear(latest, point);
    return isAgain ? kinds.clickAgain : kinds.click;
  }

  #pressChart(event, from, kind) {
    const view = this.#view;
    const start = view.pointOf(event);  // a finger may hold what lies beside it
    const held = ({x, y}) => ({x: x + from.x - start.x, y: y + from.y - start.y});
    const press = {...from, ...keysOf(event), ...view.seenAt(from)};
    const scrolling = new DragScrolling(view, from);
    let to = from, begun = false, answer = null;
    let hasInfo = true;  // of the dates at which the bar would land
    const showInfo = ({tooltip}) => {
      hasInfo = tooltip != "";
      if (hasInfo && this.#drag == drag) view.hover.show(tooltip, to);
    };
    const show = () => {
      const {start} = scrolling;
      begun ||= !isNear(start, to);
      if (!begun || !answer?.interaction) return;
      view.surface.style.cursor = answer.cursor;
      this.#drawDrag(answer, from, start, to);
      scrolling.hold(to, answer);
      if (hasInfo) view.ask(to, showInfo);
    };
    const showEnd = ({tooltip, editor}) => {
      view.feedback.hide();
      const staysThere = !begun && !this.#drag && !view.hover.isResting;
      if (tooltip && !editor && staysThere) view.hover.show(tooltip, to);
    };
    const drag = {
      canScroll: () => answer?.interaction != null && scrolling.canScroll(answer),
      follow: show,
      end: () => scrolling.stop(),
      move(point) {
        to = held(point);
        show();
      },
      // The phantom stays until the picture shows the bar there. A drag that has come back to where
      // it began would be a click to the server. That may have been started anew since the press.
      release(up) {
        to = held(view.pointOf(up));
        const {start} = scrolling;
        const cmd = begun && isNear(start, to) ? "cancel" : "mouselup";
        const moved = () => ({x: to.x + scrolling.start.x - start.x,
                              y: to.y + scrolling.start.y - start.y});
        view.send(begun ? kinds.drop : kinds.release, {cmd, ...to, ...keysOf(up), press},
                  showEnd, view.scrolling.isUnderWay ? moved : undefined);
      },
      cancel: () => view.send(kinds.cancel, {cmd: "cancel"}),
    };
    view.send(kind, {cmd: "mouseldown", ...press}, (reply) => {
      answer = reply;
      if (this.#drag == drag) show();
    });
    return drag;
  }

  // What was pressed at `from` lies at `start` now.
  #drawDrag({phantom, cursor}, from, start, to) {
    const {feedback, reply} = this.#view;
    if (phantom) {
      const scrolled =
          (area) => ({...area, x: area.x + start.x - from.x, y: area.y + start.y - from.y});
      const shown = {...scrolled(phantom), others: phantom.others.map(scrolled)};
      const way = {x: to.x - start.x, y: to.y - start.y};
      return feedback.drawPhantom(shown, way, this.#view.paneOf(phantom));
    }
    const all = {x: 0, y: 0, width: reply.width, height: reply.height};
    const pane = reply.panes.find((one) => contains(one, from)) ?? all;
    if (cursor == "cell") return feedback.drawNewBar(start, to, pane);
    if (cursor == "crosshair") return feedback.drawLine(cursor, start, to, pane);
    feedback.drawLine(cursor, start, this.#borderOfRow(cursor, from, to), all);
  }

  // A row that is dragged goes above or below the one under the pointer.
  #borderOfRow(cursor, from, to) {
    const row = cursor == "ns-resize" && this.#view.findPlace("r", from) &&
        this.#view.findPlace("r", {x: from.x, y: to.y});
    if (!row) return to;
    return {x: to.x, y: to.y < row.y + row.height / 2 ? row.y : row.y + row.height};
  }
}
