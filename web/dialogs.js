// The server draws dialogs too, over the chart, and gets all that mouse and keys do meanwhile.

import {isNear, keysOf} from "./places.js";

const DOUBLE_CLICK_TIME = 500;
const BROWSER_KEYS = ["F5", "F11", "F12"];

export class Dialogs {
  #view;
  #isOpen = false;
  #idleTimer = 0;
  #lastPress = null;

  constructor(view) {
    this.#view = view;
  }

  get isOpen() { return this.#isOpen; }

  // Until `idleIn` milliseconds have passed, nothing changes by itself.
  show({idleIn}) {
    this.#isOpen = true;
    clearTimeout(this.#idleTimer);
    if (idleIn != null) this.#idleTimer = setTimeout(() => this.#send("idle"), idleIn);
  }

  close() {
    this.#isOpen = false;
    clearTimeout(this.#idleTimer);
  }

  press(event) {
    if (event.button != 0) return;
    this.#view.surface.setPointerCapture(event.pointerId);
    const point = this.#view.pointOf(event);
    const last = this.#lastPress;
    const isSecond =
        last && event.timeStamp - last.time < DOUBLE_CLICK_TIME && isNear(last, point);
    this.#lastPress = isSecond ? null : {...point, time: event.timeStamp};
    this.#send(isSecond ? "doubleclick" : "press", point, event);
  }

  move(event) { this.#send("move", this.#view.pointOf(event), event); }
  release(event) { this.#send("release", this.#view.pointOf(event), event); }

  rightClick(event) {
    event.preventDefault();
    this.#send("rightclick", this.#view.pointOf(event), event);
  }

  turnWheel(event) {
    if (event.ctrlKey) event.preventDefault();
    this.#send("wheel", {...this.#view.pointOf(event), notches: Math.sign(event.deltaY)}, event);
  }

  type(event) {
    if (BROWSER_KEYS.includes(event.key)) return;
    event.preventDefault();
    const isCommand = event.metaKey || event.ctrlKey != event.altKey;  // both are AltGr
    const isCharacter = [...event.key].length == 1 && !isCommand;
    if (!isCharacter || event.key == " ") this.#send("keydown", {key: event.keyCode}, event);
    if (isCharacter) this.#send("text", {text: event.key});
  }

  releaseKey(event) { this.#send("keyup", {key: event.keyCode}, event); }

  #send(input, fields = {}, event = {}) {
    const {server} = this.#view;
    if (input == "move" && server.last?.kind == "move") server.takeLast();
    const held = {...keysOf(event), alt: event.altKey};
    this.#view.sendAlone({input, ...held, ...fields}, {kind: input, unless: () => !this.#isOpen});
  }
}
