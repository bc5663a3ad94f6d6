// The mouse on the chart. The server hears only of the press and the release of a drag; what moves
// meanwhile is drawn here.

import {contains, isNear, keysOf} from "./places.js";
import {pressWithFinger} from "./touch.js";

export class Pointer {
  #view;
  #drag = null;  // may have move(point), release(event) and cancel()

  constructor(view) {
    this.#view = view;
  }

  get isDragging() { return this.#drag != null; }
  get holdsBar() { return this.#drag?.holdsBar ?? false; }  // or whatever else has been taken up

  press(event) {
    if (event.button != 0 || !event.isPrimary) return;
    if (!this.#view.reply) return this.#view.tryAgain();
    this.#view.hover.hide();
    this.cancel();
    this.#view.surface.setPointerCapture(event.pointerId);
    const point = this.#view.pointOf(event);
    const bar = this.#view.reply.scrollBars.find((one) => contains(one, point));
    const takeUp = () => this.#drag = this.#pressChart(event);
    if (bar) this.#drag = this.#view.scrolling.press(bar, point);
    else if (event.pointerType == "touch") this.#drag = pressWithFinger(this.#view, event, takeUp);
    else takeUp();
  }

  move(event) {
    const point = this.#view.pointOf(event);
    if (this.#drag) this.#drag.move(point);
    else if (this.#view.reply) this.#view.hover.rest(point);
  }

  release(event) {
    if (!event.isPrimary) return;
    this.#view.hover.hide();
    const drag = this.#drag;
    this.#drag = null;
    drag?.release?.(event);
  }

  cancel() {
    const drag = this.#drag;
    this.forget();
    drag?.cancel?.();
  }

  // The server knows nothing of a drag any more.
  forget() {
    if (!this.#drag) return;
    this.#drag = null;
    this.#view.feedback.hide();
    this.#view.hover.hide();
  }

  doubleClick(event) {
    const view = this.#view;
    if (view.editor.isWanted) return;  // the two clicks have opened it
    // They may also do so until it is the turn of this one.
    const unless = () => view.reply.editor != null;
    view.send({cmd: "doubleclick", ...view.pointOf(event), ...keysOf(event)},
              {unless, opensEditor: true});
  }

  rightClick(event) {
    event.preventDefault();
    if (this.#drag) return this.cancel();
    this.#view.send({cmd: "rightclick", ...this.#view.pointOf(event), ...keysOf(event)});
  }

  #pressChart(event) {
    const view = this.#view;
    const from = view.pointOf(event);
    let to = from, begun = false, answer = null;
    let hasInfo = true;  // of the dates at which the bar would land
    const showInfo = ({tooltip}) => {
      hasInfo = tooltip != "";
      if (hasInfo && this.#drag == drag) view.hover.show(tooltip, to);
    };
    const drag = {
      holdsBar: true,
      move(point) {
        to = point;
        begun ||= !isNear(from, to);
        if (!begun || !answer?.interaction) return;
        view.surface.style.cursor = answer.cursor;
        const way = {x: to.x - from.x, y: to.y - from.y};
        const {cursor, phantom} = answer;
        if (phantom) view.feedback.drawPhantom(phantom, way, view.paneOf(phantom));
        else if (cursor == "cell") view.feedback.drawNewBar(from, to);
        else view.feedback.drawLine(cursor, from, to, view.reply);
        if (hasInfo) view.ask(to, showInfo);
      },
      // The phantom stays until the picture shows the bar there. A drag that has come back to where
      // it began would be a click to the server.
      release(up) {
        const cmd = begun && isNear(from, view.pointOf(up)) ? "cancel" : "mouselup";
        const then = () => view.feedback.hide();
        view.send({cmd, ...view.pointOf(up), ...keysOf(up)}, {then, endsDrag: begun});
      },
      cancel: () => view.send({cmd: "cancel"}),
    };
    view.send({cmd: "mouseldown", ...from, ...keysOf(event)}, {
      then: (reply) => {
        answer = reply;
        if (this.#drag == drag) drag.move(to);
      },
    });
    return drag;
  }
}
