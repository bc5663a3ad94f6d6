// The text field that has the focus while a dialog is open. It takes what is pasted, and lets input
// methods put letters together where the dialog has its caret. Whole letters go to the server.

import {isCharacter, isCommand, isForWord} from "./keyboard.js";

const BROWSER_KEYS = ["F5", "F11", "F12"];
const MODIFIERS = ["Shift", "Control", "Alt"];
const BACKSPACE = 8, V = 86;

export class Typing {
  #field; #send; #isSettled;
  #held = new Set();  // modifiers whose press has been sent; no dialog asks when others go up

  // `send(input, fields, event)` is that of Dialogs. `isSettled()` tells that nothing is under way
  // which may move the caret out of a text.
  constructor(field, send, isSettled) {
    this.#field = field;
    this.#send = send;
    this.#isSettled = isSettled;
    const on = (type, action) => field.addEventListener(type, action);
    on("keydown", (event) => this.#press(event));
    on("keyup", (event) => {
      if (this.#held.delete(event.keyCode)) send("keyup", {key: event.keyCode}, event);
    });
    on("input", (event) => event.isComposing || this.#take());
    on("compositionstart", () => field.classList.add("composing"));
    on("compositionend", () => this.#take());
    on("beforeinput", (event) => this.#erase(event));
    on("paste", (event) => this.#paste(event));
  }

  // Without a caret there is nothing to type in, and a phone needs no keyboard. `room` is the width
  // of the picture.
  place(caret, room) {
    const inputMode = caret ? "text" : "none";
    const {x, y, height} = caret ?? {x: 0, y: 0, height: 20};
    Object.assign(this.#field.style, {left: `${x}px`, top: `${y}px`, height: `${height}px`,
                                      maxWidth: `${room - x}px`});
    if (this.#field.inputMode == inputMode) return;
    this.#field.inputMode = inputMode;
    if (!this.#hasFocus) return;
    this.#field.blur();  // only a new focus brings the keyboard
    this.focus();
  }

  // The letters that were begun are there before what comes next.
  focus() {
    if (this.#field.value) this.#take();
    this.#field.hidden = false;
    this.#field.focus({preventScroll: true});
  }

  // An unsafe address has no clipboard of its own.
  async copy(text) {
    try {
      await navigator.clipboard.writeText(text);
    } catch {
      this.#field.value = text;
      this.#field.select();
      this.#field.ownerDocument.execCommand("copy");
      this.#field.value = "";
    }
  }

  end() {
    this.#field.value = "";
    this.#field.hidden = true;
  }

  get #hasCaret() { return this.#field.inputMode == "text"; }
  get #hasFocus() { return this.#field.getRootNode().activeElement == this.#field; }

  #press(event) {
    const isLetter = isCharacter(event), isPasting = isCommand(event) && event.keyCode == V;
    const isLeft = isPasting || isForWord(event) ||
        ["Dead", "Unidentified", ...BROWSER_KEYS].includes(event.key);
    if (isLeft) return;
    if (!isLetter) event.preventDefault();
    if (isLetter && event.key != " ") return;
    // Outside a text, the space bar presses buttons, and Shift may change what a click does.
    if ([" ", "Shift"].includes(event.key) && this.#hasCaret && this.#isSettled()) return;
    if (MODIFIERS.includes(event.key)) {
      if (event.repeat) return;
      this.#held.add(event.keyCode);
    }
    this.#send("keydown", {key: event.keyCode}, event);
  }

  #take() {
    const text = this.#field.value;
    this.#field.value = "";
    this.#field.classList.remove("composing");
    if (text) this.#send("text", {text});
  }

  // On a phone's keyboard this key has no code.
  #erase(event) {
    if (event.inputType != "deleteContentBackward" || this.#field.value) return;
    this.#send("keydown", {key: BACKSPACE});
  }

  #paste(event) {
    event.preventDefault();
    const text = event.clipboardData.getData("text/plain");
    if (text) this.#send("keydown", {key: V, control: true, text});
  }
}
