// The chart in its box: the elements, what the latest reply says, and the way to the server. The
// parts find each other here.

import {Dialogs} from "./dialogs.js";
import {CellEditor} from "./editor.js";
import {F4} from "./keyboard.js";
import {Feedback} from "./feedback.js";
import {Hover} from "./hover.js";
import {Messages} from "./messages.js";
import {Pointer} from "./pointer.js";
import {Scrolling} from "./scrolling.js";
import {Server} from "./server.js";
import {fill, firstTexts} from "./texts.js";

const SVG = "http://www.w3.org/2000/svg";
const LONGEST_SIDE = 4096;
const MOST_PIXELS = 21e6;
const LEAST_RATIO = 50, GREATEST_RATIO = 400;  // in percent
const REACTION_TIME = 500;

function make(parent, tag, attributes = {}, namespace = "http://www.w3.org/1999/xhtml") {
  const element = document.createElementNS(namespace, tag);
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value);
  return parent.appendChild(element);
}

export class View {
  mode = undefined;
  reply = null;  // the latest that came with a picture of the chart
  texts = firstTexts();
  #picture = "";  // the name of the one that is shown
  #former = {name: "", until: 0};  // what the visitor still has in mind when a click has changed it
  #shown = null;  // its size and pixel ratio
  #wanted = null;  // those that the box has now
  #canvas; #cell; #busy; #tell;

  // `tell(type, detail)` raises an event of the page. It answers false when that has taken over.
  constructor(root, {label, ...connection}, tell) {
    this.#tell = tell;
    this.stage = make(root, "div", {class: "chart"});
    this.surface = make(this.stage, "div",
                        {class: "surface", tabindex: 0, role: "application", "aria-label": label});
    this.#canvas = make(this.surface, "canvas", {"aria-hidden": true, width: 0, height: 0});
    const svg = make(this.stage, "svg", {class: "feedback", "aria-hidden": true}, SVG);
    const pane = make(svg, "svg", {}, SVG);
    const phantom = make(pane, "rect", {class: "phantom", visibility: "hidden"}, SVG);
    const line = make(svg, "line", {class: "line", visibility: "hidden"}, SVG);
    this.#cell = {
      field: make(this.stage, "textarea", {
        class: "editor", dir: "auto", spellcheck: false, autocomplete: "off", hidden: ""}),
      button: make(this.stage, "button", {class: "opener", tabindex: -1, hidden: ""}),
      calendar: make(this.stage, "div", {class: "calendar", role: "dialog", popover: "auto"}),
    };
    const typing = make(this.stage, "textarea", {
      class: "typing", dir: "auto", spellcheck: false, autocomplete: "off", autocapitalize: "off",
      hidden: ""});
    const tooltip = make(this.stage, "div", {class: "tooltip", role: "tooltip", hidden: ""});
    this.#busy = make(this.stage, "div", {class: "busy", hidden: ""});
    const messages = make(this.stage, "div", {class: "messages", role: "alert"});

    this.server = new Server({...connection, texts: this.texts}, {
      seen: () => this.#picture,
      take: (reply, batch) => this.#take(reply, batch),
      takeFile: (response) => this.#takeFile(response),
      lose: (text) => this.#lose(text),
      fail: (text) => this.#fail(text),
      busy: (isBusy, isLong) => this.#showBusy(isBusy, isLong),
    });
    this.editor = new CellEditor(this.#cell, () => this.storeCell());
    this.feedback = new Feedback({pane, phantom, line});
    this.hover = new Hover(this, tooltip);
    this.scrolling = new Scrolling(this);
    this.pointer = new Pointer(this);
    this.dialogs = new Dialogs(this, typing);
    this.messages = new Messages(messages);
  }

  // ---- Places

  pointOf(event) {
    const {x, y, width} = this.surface.getBoundingClientRect();
    const scale = width / this.surface.offsetWidth || 1;  // of a page that enlarges its parts
    return {x: Math.floor((event.clientX - x) / scale), y: Math.floor((event.clientY - y) / scale)};
  }

  // In which a phantom is to be seen.
  paneOf({pane}) {
    const {panes, width, height} = this.reply;
    return panes.find(({id}) => id == pane) ?? {x: 0, y: 0, width, height};
  }

  // ---- To the server

  // What the visitor does. It names the picture that he had before him, and takes along what he has
  // typed into a cell.
  send(command, more = {}) {
    const picture = performance.now() < this.#former.until ? this.#former.name : this.#picture;
    this.server.send({
      command: {...command, ...("x" in command && {picture}), value: this.editor.leave()},
      state: {...this.#shown ?? this.#wanted, mode: this.mode},
      ...more,
    });
  }

  // The next key is for the chart again.
  storeCell() {
    this.send({cmd: "refresh"});
    this.surface.focus({preventScroll: true});
  }

  // For a dialog: the host takes one input at a time.
  sendAlone(command, more) { this.server.send({command, state: {}, ...more}); }

  // Has the chart painted. A drag goes on, and so does what is being typed.
  paint(fields) {
    if (!this.#wanted) return;  // nobody sees it
    const state = {...this.#wanted, mode: this.mode};
    if (!fields) this.server.drop("paint");
    this.server.send({fields, command: {cmd: "paint"}, state, kind: fields ? "own" : "paint"});
  }

  ask(point, then) {
    if (this.dialogs.isOpen) return;
    const state = {...this.#shown, mode: this.mode};
    this.server.ask({command: {cmd: "tooltip", ...point}, state, then});
  }

  forgetQuestion() { this.server.forgetQuestion(); }

  // The box has this size now. A hidden one has none.
  resize(width, height) {
    const side = (length) => Math.min(Math.floor(length), LONGEST_SIDE);
    const size = {width: side(width), height: side(height)};
    if (size.width < 1 || size.height < 1) return void (this.#wanted = null);
    const largest = 100 * Math.sqrt(MOST_PIXELS / (size.width * size.height));
    const ratio = Math.round(Math.min(100 * devicePixelRatio, GREATEST_RATIO));
    const wanted = {...size, ratio: Math.min(Math.max(ratio, LEAST_RATIO), Math.floor(largest))};
    const isNews = Object.keys(wanted).some((name) => wanted[name] != this.#wanted?.[name]);
    this.#wanted = wanted;
    if (isNews) this.paint();
  }

  // ---- From the server

  async #take(reply, batch) {
    const {state} = batch[0];
    if (reply.texts) this.#takeTexts(reply.texts);
    const wasInDialog = this.dialogs.isOpen;
    const ratio = state.ratio ?? this.#shown?.ratio ?? 100;
    // A call that has opened a dialog may tell only what it has changed itself.
    const mayBePart = reply.dialog || !wasInDialog;
    const isShown = reply.image ? await this.#show(reply.image, ratio, mayBePart) : mayBePart;
    if (reply.dialog) return this.#takeDialog(reply);
    this.#closeDialog();
    this.reply = reply;
    if (isShown && reply.picture != this.#picture) this.#changePicture(reply.picture, batch);
    if (state.width) this.#shown = {width: state.width, height: state.height, ratio: state.ratio};
    this.surface.style.touchAction = `${this.scrolling.wayOfPage} pinch-zoom`;
    this.#takeEditor(reply.editor, batch);
    if (reply.message) this.tellMessage(reply.message);
    if (reply.valueLost) this.#tellLostValues(batch);
    if (wasInDialog) this.paint();  // the box may have got another size meanwhile
    this.#tell("gantt-change", reply);
  }

  #takeTexts(texts) {
    Object.assign(this.texts, texts);
    this.#cell.field.ariaLabel = texts.cell;
    this.#cell.button.ariaLabel = this.#cell.calendar.ariaLabel = texts.calendar;
  }

  // Nobody sees a row that has moved up in time to spare it: who clicks again means what was there.
  #changePicture(name, batch) {
    const now = performance.now();
    const isClick = ({command, endsDrag}) => command.cmd && "x" in command && !endsDrag;
    if (!batch.some(isClick)) {
      this.#former.until = 0;
    } else if (now >= this.#former.until) {
      this.#former = {name: this.#picture, until: now + REACTION_TIME};
    }
    this.#picture = name;
  }

  // Draws what has changed over the rest, which is there already. Under a ratio of 200 percent, two
  // pixels of the picture lie on one of the page. Answers whether it was of use.
  async #show({width, height, parts}, ratio, mayBePart) {
    const pictures = await Promise.all(parts.map(({png}) => {
      const bytes = Uint8Array.from(atob(png), (byte) => byte.charCodeAt(0));
      return createImageBitmap(new Blob([bytes], {type: "image/png"}));
    }));
    const canvas = this.#canvas;
    const isWhole = pictures[0].width == width && pictures[0].height == height;
    if (!isWhole && !mayBePart) return false;
    if (canvas.width != width || canvas.height != height) Object.assign(canvas, {width, height});
    Object.assign(canvas.style, {width: `${width * 100 / ratio}px`,
                                 height: `${height * 100 / ratio}px`});
    const context = canvas.getContext("2d", {alpha: false});
    parts.forEach(({x, y}, index) => context.drawImage(pictures[index], x, y));
    return true;
  }

  #takeDialog(reply) {
    if (!this.dialogs.isOpen) {
      this.stage.classList.add("dialog");
      this.pointer.forget();
      this.hover.hide();
      this.#tellUnsentText();
      this.closeEditor();
      this.surface.style.cursor = "default";
      this.surface.style.touchAction = "pinch-zoom";
    }
    this.#picture = reply.picture;
    this.dialogs.show(reply.dialog);
    this.#tell("gantt-change", reply);
  }

  #closeDialog() {
    if (!this.dialogs.isOpen) return;
    this.surface.focus({preventScroll: true});
    this.dialogs.close();
    this.stage.classList.remove("dialog");
  }

  // It opens only when nothing waits that would close it again. Painting leaves it to whoever has
  // it open, but its cell may have moved.
  #takeEditor(cell, batch) {
    const isPainting = ({command}) => command.cmd == "paint";
    if (batch.every(isPainting)) {
      const isInUse = this.editor.isOpen && !this.editor.isLeft;
      if (cell && isInUse) this.editor.place(cell, this.reply.width);
    } else if (cell && !this.server.has((next) => !isPainting(next) && !next.unless)) {
      this.editor.open(cell, this.reply.width);
      if (batch.at(-1).command.key == F4) this.editor.openCalendar();
    } else {
      this.closeEditor();
      if (!this.server.has((next) => !isPainting(next))) this.editor.forgetAhead();
    }
  }

  closeEditor() {
    const hadFocus = this.editor.hasFocus;
    this.editor.close();
    if (hadFocus) this.surface.focus({preventScroll: true});
  }

  // A host may send a file in the place of a reply: one that a dialog has saved, or that its own
  // request has asked for.
  async #takeFile(response) {
    const blob = await response.blob();
    const disposition = response.headers.get("Content-Disposition") ?? "";
    const [, name = "chart"] = disposition.match(/filename\*=UTF-8''([^;]+)/i) ?? [];
    const download = decodeURIComponent(name);
    if (this.#tell("gantt-file", {name: download, blob})) {
      const href = URL.createObjectURL(blob);
      Object.assign(document.createElement("a"), {href, download}).click();
      setTimeout(() => URL.revokeObjectURL(href), 60_000);
    }
    this.paint();
  }

  // A dialog that another page, or the host, has opened takes the place of the editor.
  #tellUnsentText() {
    this.editor.forgetAhead();
    if (this.editor.hasUnsentText)
      this.tellMessage(fill(this.texts.notStored, this.#cell.field.value));
  }

  #lose(text) {
    const typed = this.editor.isOpen ? [this.#cell.field.value] : [];
    this.#stop();
    this.closeEditor();
    this.#closeDialog();
    this.#picture = "";
    this.tellMessage([text, ...typed.map((value) => fill(this.texts.notStored, value))].join(" "));
    this.paint();
  }

  #fail(text) {
    this.#stop();
    this.editor.takeBack();
    this.tellMessage(text);
  }

  #stop() {
    this.editor.forgetAhead();
    this.pointer.forget();
    this.feedback.hide();
    this.hover.hide();
  }

  #tellLostValues(batch) {
    for (const {command} of batch) {
      if (command.value == null) continue;
      this.tellMessage(fill(this.texts.cellClosed, command.value));
    }
  }

  tellMessage(text) {
    if (this.#tell("gantt-message", {text})) this.messages.add(text);
  }

  #showBusy(isBusy, isLong) {
    this.surface.setAttribute("aria-busy", isBusy);
    if (this.#busy.hidden == isLong) {
      this.#busy.hidden = !isLong;
      this.#tell("gantt-busy", {isBusy: isLong});
    }
  }
}
