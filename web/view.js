// The chart in its box: what the latest reply says, and the way to the server. The parts find each
// other here.

import {Dialogs} from "./dialogs.js";
import {CellEditor} from "./editor.js";
import {makeElements} from "./elements.js";
import {Feedback} from "./feedback.js";
import {Hover} from "./hover.js";
import {F4} from "./keyboard.js";
import {Messages} from "./messages.js";
import {Picture} from "./picture.js";
import {Pointer} from "./pointer.js";
import {Scrolling} from "./scrolling.js";
import {Server, hasValue, isClick} from "./server.js";
import {fill, firstTexts} from "./texts.js";

const LONGEST_SIDE = 4096;
const MOST_PIXELS = 21e6;
const LEAST_RATIO = 50, GREATEST_RATIO = 400;  // in percent

// Nothing that the visitor does to the plan.
const isBeside = ({command}) => command.cmd == "paint" || "lines" in command;

export class View {
  mode = undefined;
  reply = null;  // the latest that came with a picture of the chart
  texts = firstTexts();
  #format = null;  // the size and pixel ratio that the box has now; null while nobody sees it
  #picture; #cell; #status; #busy; #tell;

  // `tell(type, detail)` raises an event of the page. It answers false when that has taken over.
  constructor(root, {label, ...connection}, tell) {
    this.#tell = tell;
    const {stage, surface, canvas, cell, feedback, tooltip, typing, status, busy, messages} =
        makeElements(root, label);
    Object.assign(this, {stage, surface});
    this.#cell = cell;
    this.#status = status;
    this.#busy = busy;
    this.#picture = new Picture(canvas);
    this.server = new Server({...connection, texts: this.texts}, {
      seen: () => this.#picture.name,
      take: (reply, batch) => this.#take(reply, batch),
      takeFile: (response) => this.#takeFile(response),
      tell: (text) => this.tellMessage(text),
      fail: (text, lost) => this.#fail(text, lost),
      lose: (text, lost) => this.#lose(text, lost),
      busy: (isBusy, isLong) => this.#showBusy(isBusy, isLong),
    });
    this.editor = new CellEditor(cell, () => this.storeCell());
    this.feedback = new Feedback(feedback);
    this.hover = new Hover(this, tooltip);
    this.scrolling = new Scrolling(this);
    this.pointer = new Pointer(this);
    this.dialogs = new Dialogs(this, typing);
    this.messages = new Messages(messages, this.texts, surface);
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
  // typed into a cell, unless he does it `besideEditor`. With `opensEditor` he goes on to type into
  // another.
  send(command, {besideEditor, ...more} = {}) {
    const {name, nameForClick} = this.#picture;
    const picture = "x" in command ? nameForClick : "key" in command ? name : undefined;
    const typed = besideEditor ? {cell: this.editor.cellName} : this.editor.handOver();
    this.server.send({
      command: {...command, picture, ...typed},
      state: {...this.#picture.format ?? this.#format, mode: this.mode},
      ...more,
    });
    if (more.opensEditor) this.editor.expect();
  }

  // The next key is for the chart again.
  storeCell() {
    this.send({cmd: "refresh"});
    this.surface.focus({preventScroll: true});
  }

  // For a dialog: the host takes one input at a time.
  sendAlone(command, more) { this.server.send({command, state: {}, ...more}); }

  // Has the chart painted. A drag goes on, and so does what is being typed.
  paint() {
    this.server.drop("paint");
    if (this.#format) this.#paint({kind: "paint"});
  }

  // When the page itself sees a reason to. The visitor needn't know that it fails.
  lookAgain() {
    this.server.drop("look");
    if (this.#format) this.#paint({kind: "look"});
  }

  // For a chart that has never come.
  tryAgain() {
    if (!this.server.isBusy) this.paint();
  }

  // What is being typed is stored before the host reads its fields.
  request(fields) {
    if (this.editor.unsentText != null) this.send({cmd: "refresh"});
    this.#paint({fields});
  }

  #paint(more) {
    this.server.send({command: {cmd: "paint"}, state: {...this.#format, mode: this.mode}, ...more});
  }

  // Typed into a cell, and lost if the page went now.
  get hasUnsentText() { return this.editor.unsentText != null || this.server.has(hasValue); }

  ask(point, then) {
    if (this.dialogs.isOpen) return;
    const state = {...this.#picture.format, mode: this.mode};
    this.server.ask({command: {cmd: "tooltip", ...point}, state, then});
  }

  forgetQuestion() { this.server.forgetQuestion(); }

  // The box has this size now. A hidden one has none.
  resize(width, height) {
    const side = (length) => Math.min(Math.floor(length), LONGEST_SIDE);
    const size = {width: side(width), height: side(height)};
    if (size.width < 1 || size.height < 1) return void (this.#format = null);
    const largest = 100 * Math.sqrt(MOST_PIXELS / (size.width * size.height));
    const ratio = Math.round(Math.min(100 * devicePixelRatio, GREATEST_RATIO));
    const format = {...size, ratio: Math.min(Math.max(ratio, LEAST_RATIO), Math.floor(largest))};
    const isNews = Object.keys(format).some((name) => format[name] != this.#format?.[name]);
    this.#format = format;
    if (isNews) this.paint();
  }

  // ---- From the server

  async #take(reply, batch) {
    const {state} = batch[0];
    const picture = this.#picture;
    if (reply.texts) this.#takeTexts(reply.texts);
    if (reply.valueLost) this.#tellLostValue(batch);
    if (reply.message) this.tellMessage(reply.message);
    const wasInDialog = this.dialogs.isOpen;
    const ratio = state.ratio ?? picture.format?.ratio ?? 100;
    // A call that has opened a dialog may tell only what it has changed itself.
    const mayBePart = reply.dialog || !wasInDialog;
    const isShown = reply.image ? await picture.draw(reply.image, ratio, mayBePart) : mayBePart;
    if (reply.dialog) return this.#takeDialog(reply);
    this.#closeDialog();
    this.reply = reply;
    if (isShown) picture.rename(reply.picture, batch.some(isClick));
    if (state.width) {
      picture.format = {width: state.width, height: state.height, ratio: state.ratio};
    }
    this.surface.style.touchAction = `${this.scrolling.wayOfPage} pinch-zoom`;
    this.#takeEditor(reply.editor, batch);
    const isNews = !batch.every(isBeside) && this.#status.textContent != reply.marked;
    if (isNews) this.#status.textContent = reply.marked;
    if (wasInDialog) this.paint();  // the box may have got another size meanwhile
    this.#tell("gantt-change", reply);
  }

  #takeTexts(texts) {
    Object.assign(this.texts, texts);
    this.#cell.field.ariaLabel = texts.cell;
    this.#cell.button.ariaLabel = this.#cell.calendar.ariaLabel = texts.calendar;
  }

  #takeDialog(reply) {
    if (!this.dialogs.isOpen) {
      this.stage.classList.add("dialog");
      this.pointer.forget();
      this.hover.hide();
      this.#dropEditor();
      this.surface.style.cursor = "default";
      this.surface.style.touchAction = "pinch-zoom";
    }
    this.#picture.name = reply.picture;
    this.dialogs.show(reply.dialog);
    this.#tell("gantt-change", reply);
  }

  #closeDialog() {
    if (!this.dialogs.isOpen) return;
    if (this.#hasFocus) this.surface.focus({preventScroll: true});
    this.dialogs.close();
    this.stage.classList.remove("dialog");
  }

  get #hasFocus() { return this.stage.getRootNode().activeElement != null; }

  // Painting and the wheel leave the editor to whoever types in it, but its cell may have moved.
  // Else it opens when nothing waits that would close it again. Whoever wants to type keeps it while
  // something waits that may open it.
  #takeEditor(cell, batch) {
    const isSettled = !this.server.has((next) => !isBeside(next) && !next.unless);
    const mayOpen = (next) => next.opensEditor || isClick(next);
    const last = batch.findLast((one) => !isBeside(one));
    if (!last) {
      if (cell) this.editor.place(cell, this.reply.width);
    } else if (cell && isSettled) {
      this.editor.open(cell, this.reply.width);
      if (last.command.key == F4) this.editor.openCalendar();
    } else if (!this.editor.isWanted || !this.server.has(mayOpen)) {
      this.#dropEditor();
    }
  }

  // What the visitor is typing there has no cell any more.
  #dropEditor() {
    if (this.editor.hasCell) this.#tellLost("", this.#textsOf([]));
    this.closeEditor();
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
    const [, plain = "chart"] = disposition.match(/filename="?([^";]+)/i) ?? [];
    const [, encoded] = disposition.match(/filename\*=UTF-8''([^;]+)/i) ?? [];
    const download = encoded ? decodeURIComponent(encoded) : plain;
    if (this.#tell("gantt-file", {name: download, blob})) {
      const href = URL.createObjectURL(blob);
      Object.assign(document.createElement("a"), {href, download}).click();
      setTimeout(() => URL.revokeObjectURL(href), 60_000);
    }
    this.paint();
  }

  // ---- What has not arrived

  // The first text may belong to the cell that is still open. Only the reply may have got lost, so
  // the chart is asked for once more.
  #fail(text, lost) {
    if (lost.every(({kind}) => kind == "look")) return;
    this.#stop();
    const texts = this.#textsOf(lost);
    if (this.editor.takeBack(lost.find(hasValue)?.command)) texts.shift();
    else this.closeEditor();
    this.#tellLost(text, texts);
    this.lookAgain();
  }

  #lose(text, lost) {
    this.#stop();
    const texts = this.#textsOf(lost);
    this.closeEditor();
    this.#closeDialog();
    this.#picture.name = "";
    this.#tellLost(text, texts);
    this.paint();
  }

  // What was typed into cells and dialogs, and what stands in the editor.
  #textsOf(requests) {
    const texts = requests.map(({command}) => command.value ?? command.text);
    return [...texts, this.editor.unsentText].filter((text) => text != null);
  }

  #tellLost(reason, texts) {
    const sentences = texts.map((text) => fill(this.texts.notStored, text));
    if (reason || texts.length > 0) this.tellMessage([reason, ...sentences].join(" ").trim());
  }

  #stop() {
    this.pointer.forget();
    this.feedback.hide();
    this.hover.hide();
  }

  #tellLostValue(batch) {
    const {value} = batch.find(hasValue).command;
    this.tellMessage(fill(this.texts.cellClosed, value));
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
