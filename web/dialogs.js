// The server draws dialogs too, over the chart, and gets all that mouse and keys do meanwhile.

import {kinds} from "./kinds.js";
import {isNear, keysOf} from "./places.js";
import {followFinger} from "./touch.js";
import {Typing} from "./typing.js";

const NOTCH = 40;  // pixels of the way of a finger, also on a touch pad
const DOUBLE_CLICK_TIME = 500;

const onScreen = (event) => ({x: event.clientX, y: event.clientY});

export class Dialogs {
  #view; #typing;
  #isOpen = false;
  #idleTimer = 0;
  #latestPress = null;
  #finger = null;
  #unturned = 0;  // pixels: a touch pad gives less than a notch at a time

  constructor(view, field) {
    this.#view = view;
    this.#typing = new Typing(
        field, (input, fields, event) => this.#send(input, fields, event),
        () => !view.server.awaited(({kind}) => kind != kinds.text));
  }

  get isOpen() { return this.#isOpen; }

  // Until `idleIn` milliseconds have passed, nothing changes by itself. `caret` is where the next
  // letter goes, `copied` what the visitor has just copied in the dialog, and `focus` the place of
  // what has that. `command` is his latest. A new dialog `takesFocus` unless he is elsewhere.
  show({idleIn, caret, copied, focus}, command, takesFocus) {
    const isNew = !this.#isOpen;
    this.#isOpen = true;
    clearTimeout(this.#idleTimer);
    if (idleIn != null) this.#idleTimer = setTimeout(() => this.#send("idle"), idleIn);
    this.#typing.place(caret, this.#view.surface.offsetWidth);
    if (isNew && takesFocus) this.#typing.focus();
    if (copied != null) this.#typing.copy(copied);
    if (focus && ["keydown", "text"].includes(command.input)) this.#reveal(focus);
  }

  // The keyboard may lead out of what can be seen of a large dialog.
  #reveal({x, y, width, height}) {
    const {stage} = this.#view;
    const nearest = (from, room, start, length) =>
        Math.min(Math.max(from, start + length - room), start);
    stage.scrollTo(nearest(stage.scrollLeft, stage.clientWidth, x, width),
                   nearest(stage.scrollTop, stage.clientHeight, y, height));
  }

  focus() { this.#typing.focus(); }

  close() {
    if (!this.#isOpen) return;
    this.#isOpen = false;
    this.#finger = null;
    clearTimeout(this.#idleTimer);
    this.#typing.end();
  }

  press(event) {
    if (event.button != 0 || !event.isPrimary) return;
    this.#view.surface.setPointerCapture(event.pointerId);
    this.#typing.focus();
    if (event.pointerType == "touch") this.#finger = this.#follow(event);
    else this.#press(event);
  }

  move(event) {
    if (this.#finger) this.#finger.move(onScreen(event));
    else this.#send("move", this.#view.pointOf(event), event);
  }

  release(event) {
    const finger = this.#finger;
    this.#finger = null;
    if (finger) finger.release(event);
    else this.#send("release", this.#view.pointOf(event), event);
  }

  cancel() {
    this.#finger?.cancel();
    this.#finger = null;
  }

  rightClick(event) { this.#send("rightclick", this.#view.pointOf(event), event); }

  turnWheel(event) {
    if (event.ctrlKey) event.preventDefault();
    // A mouse gives whole notches, each of as many pixels or lines as its system likes.
    const pixels = event.deltaMode == 0 ? event.deltaY : NOTCH * Math.sign(event.deltaY);
    this.#unturned += Math.max(-NOTCH, Math.min(pixels, NOTCH));
    const notches = Math.trunc(this.#unturned / NOTCH);
    this.#unturned -= notches * NOTCH;
    if (notches) this.#turn(this.#view.pointOf(event), notches, event);
  }

  #press(event) {
    const point = this.#view.pointOf(event);
    const latest = this.#latestPress, time = event.timeStamp;
    const isSecond = latest && time - latest.time < DOUBLE_CLICK_TIME && isNear(latest, point);
    this.#latestPress = isSecond ? null : {...point, time};
    this.#send(isSecond ? "doubleclick" : "press", point, event);
  }

  // A swipe moves what is larger than the chart's box, and then the list under the finger.
  #follow(down) {
    const {stage} = this.#view;
    const start = {x: stage.scrollLeft, y: stage.scrollTop};
    let turned = 0;
    return followFinger(onScreen(down), {
      tap: (up) => {
        this.#press(down);
        this.#send("release", this.#view.pointOf(up), up);
      },
      takeUp: () => {
        this.#finger = null;
        this.#press(down);
      },
      swipe: (way) => {
        stage.scrollTo(start.x - way.x, start.y - way.y);
        const notches = Math.trunc((start.y - way.y - stage.scrollTop) / NOTCH) - turned;
        turned += notches;
        if (notches) this.#turn(this.#view.pointOf(down), notches, down);
      },
    });
  }

  #turn(point, notches, event) { this.#send("wheel", {...point, notches}, event); }

  #send(input, fields = {}, event = {}) {
    const {server} = this.#view;
    if (event.repeat && !server.isIdle) return;  // a held key would go on long after it is let go
    const kind = {idle: kinds.idle, move: kinds.move, text: kinds.text}[input] ?? kinds.input;
    const held = {...keysOf(event), alt: event.altKey};
    server.send({kind, command: {input, ...held, ...fields}, state: {}});
  }
}
