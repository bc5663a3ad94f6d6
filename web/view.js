// The chart in its box: what the latest reply says, and the way to the server. The parts find each
// other here.

import {Dialogs} from "./dialogs.js";
import {CellEditor} from "./editor.js";
import {makeElements} from "./elements.js";
import {Feedback} from "./feedback.js";
import {download, nameOf} from "./files.js";
import {isChartFocused, isNothingFocused} from "./focus.js";
import {Hover} from "./hover.js";
import {F2, F4} from "./keyboard.js";
import {kinds} from "./kinds.js";
import {Messages} from "./messages.js";
import {Picture} from "./picture.js";
import {pixelsOf, scaleOf} from "./places.js";
import {Pointer} from "./pointer.js";
import {hasValue} from "./queue.js";
import {Scrolling} from "./scrolling.js";
import {Server} from "./server.js";
import {fill, firstTexts} from "./texts.js";

const LONGEST_SIDE = 4096;
const MOST_PIXELS = 21e6;
const LEAST_RATIO = 50, GREATEST_RATIO = 400;  // in percent
const PAUSE_IN_TYPING = 1000;

// What a message is about: the way to the server, the visitor's latest step, or else a cell.
const SERVER = "server", STEP = "step";

const isBeside = ({kind}) => kind.editor == "stays";

export class View {
  mode = undefined;
  reply = null;  // the latest that came with a picture of the chart
  texts = firstTexts();
  #size = null;  // of the box
  #format = null;  // in which the chart has been asked for; null while nobody sees it
  #awaited = null;  // what the host has asked for, in whose dialog the visitor wants to go on
  #word = null;  // resolves when an input method has put together what it has begun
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
      page: () => ({picture: this.#picture.name, hasEditor: this.reply?.editor?.text != null,
                    hasDialog: this.dialogs.isOpen}),
      take: (reply, batch) => this.#take(reply, batch),
      takeFile: (file) => this.#takeFile(file),
      fail: (refusal, lost) => this.#fail(refusal, lost),
      lose: (refusal, lost) => this.#lose(refusal, lost),
      send: (isSending) => surface.setAttribute("aria-busy", isSending),
      wait: (isWaiting) => this.#showWaiting(isWaiting),
    });
    stage.addEventListener("compositionstart", () => {
      this.#word = new Promise((resolve) => {
        stage.addEventListener("compositionend", resolve, {once: true});
      }).then(() => this.#word = null);
    });
    this.editor = new CellEditor(cell, this.texts, () => this.storeCell());
    this.feedback = new Feedback(feedback);
    this.hover = new Hover(this, tooltip);
    this.scrolling = new Scrolling(this);
    this.pointer = new Pointer(this);
    this.dialogs = new Dialogs(this, typing);
    this.messages = new Messages(messages, this.texts, {surface, field: cell.field},
                                 (text) => tell("gantt-message", {text}));
  }

  // ---- Places

  pointOf(event) {
    const {x, y} = this.surface.getBoundingClientRect(), scale = scaleOf(this.surface);
    return {x: Math.floor((event.clientX - x) / scale), y: Math.floor((event.clientY - y) / scale)};
  }

  seenAt(point) { return this.#picture.seenAt(point); }
  findPlace(kind, point) { return this.#picture.findPlace(kind, point); }

  // In which a phantom is to be seen.
  paneOf({pane}) {
    const {panes, width, height} = this.reply;
    return panes.find(({id}) => id == pane) ?? {x: 0, y: 0, width, height};
  }

  // ---- To the server

  // What the visitor does. A click names the picture that he had before him. What he has typed into
  // a cell goes along, unless its kind leaves that alone. `then(reply)` comes after it is shown, and
  // `pointAtTurn()` before it is sent, for what moves with a picture that is on its way.
  send(kind, command, then, pointAtTurn) {
    const seen = "x" in command ? this.seenAt(command) : {};
    const takesText = ["closes", "moves"].includes(kind.editor);
    if (takesText && this.editor.mustBeAsked) this.#openOnMarked();
    const typed = takesText ? this.editor.handOver() : {cell: this.editor.cellName};
    this.server.send({
      kind,
      command: {...command, ...seen, ...typed},
      state: {...this.#picture.format ?? this.#format, mode: this.mode},
      then,
      atTurn: pointAtTurn && (() => ({...pointAtTurn(), ...this.seenAt(pointAtTurn())})),
    });
    if (kind.editor == "moves") this.editor.expect();
  }

  // The next key is for the chart again.
  storeCell(command = {cmd: "refresh"}) {
    this.editor.insist();
    this.send(kinds.store, command);
    this.surface.focus({preventScroll: true});
  }

  // Nothing is stored, so what was said about it is over.
  leaveCell() {
    this.messages.settle(this.editor.cellName);
    this.closeEditor();
    this.send(kinds.leave, {cmd: ""});
  }

  // These have the chart painted. A drag goes on, and so does what is being typed.
  refresh() { this.#paintAs(kinds.refresh); }
  lookAgain() { this.#paint(kinds.look); }

  // For a chart that has never come.
  tryAgain() {
    if (!this.server.isBusy) this.refresh();
  }

  // What is being typed is stored before the host reads its fields.
  request(fields) {
    this.#awaited = fields;
    if (this.editor.unsentText != null) this.send(kinds.store, {cmd: "refresh"});
    this.#paint(kinds.host, fields);
  }

  // He does something else in the page, so no dialog may take the focus from there.
  stopWaiting() { this.#awaited = null; }

  // What he is typing into a cell is stored.
  goElsewhere() {
    this.stopWaiting();
    if (this.editor.isWanted) this.send(kinds.store, {cmd: "refresh"});
  }

  #paintAs(kind) { this.#paint(this.reply ? kind : kinds.load); }

  #paint(kind, fields) {
    this.#format = this.#measure();
    if (!this.#format && !fields) return;
    const state = {...this.#format, mode: this.mode};
    const command = {cmd: "paint", cell: this.editor.cellName};
    this.server.send({kind, command, state, fields});
  }

  // Typed into a cell, and lost if the page went now.
  get hasUnsentText() { return this.editor.unsentText != null || this.server.has(hasValue); }

  // The kind of the visitor's latest step, while the reply is on its way.
  get awaitedStep() { return this.server.awaited((one) => !isBeside(one))?.kind; }

  ask(point, then) {
    if (this.dialogs.isOpen) return;
    const state = {...this.#picture.format, mode: this.mode};
    this.server.ask({command: {cmd: "tooltip", ...point}, state, then});
  }

  forgetQuestion() { this.server.forgetQuestion(); }

  // The box has this size now.
  resize(width, height) {
    this.#size = {width, height};
    this.keepSharp();
  }

  // The chart is painted anew where its pixels no longer are those of the screen.
  keepSharp() {
    const former = this.#format, format = this.#format = this.#measure();
    const isNews = Object.keys(format ?? {}).some((name) => format[name] != former?.[name]);
    if (isNews) this.#paintAs(kinds.resize);
  }

  // The size and pixel ratio for the box as it is now. Nobody sees a hidden one, or one in a frame
  // that has gone.
  #measure() {
    if (!this.surface.ownerDocument.defaultView) return null;
    const side = (length) => Math.min(Math.floor(length), LONGEST_SIDE);
    const width = side(this.#size?.width), height = side(this.#size?.height);
    if (!(width >= 1 && height >= 1)) return null;
    const largest = 100 * Math.sqrt(MOST_PIXELS / (width * height));
    const wanted = 100 * pixelsOf(this.surface) * scaleOf(this.surface);
    const ratio = Math.round(Math.min(wanted, GREATEST_RATIO));
    return {width, height, ratio: Math.min(Math.max(ratio, LEAST_RATIO), Math.floor(largest))};
  }

  // ---- From the server

  async #take(reply, batch) {
    const {state} = batch[0];
    const picture = this.#picture;
    if (reply.texts) this.#takeTexts(reply.texts);
    this.#takeMessages(reply, batch);
    const wasInDialog = this.dialogs.isOpen;
    const ratio = state.ratio ?? picture.format?.ratio ?? 100;
    // A call that has opened a dialog may tell only what it has changed itself.
    const mayBePart = reply.dialog || !wasInDialog;
    const isShown = reply.image ? await picture.draw(reply.image, ratio, mayBePart) : mayBePart;
    if (reply.dialog) return this.#takeDialog(reply, batch);
    this.#closeDialog();
    this.reply = reply;
    if (isShown) {
      picture.replaceBy(reply.picture, reply.places, batch.some(({kind}) => kind.isWatched));
    }
    if (state.width) {
      picture.format = {width: state.width, height: state.height, ratio: state.ratio};
    }
    this.pointer.follow();
    this.#takeEditor(reply.editor, batch);
    this.#say(reply.marked);
    if (wasInDialog) this.refresh();  // the box may have got another size meanwhile
    this.#tell("gantt-change", reply);
  }

  #takeTexts(texts) {
    Object.assign(this.texts, texts);
    this.#cell.button.ariaLabel = this.#cell.calendar.ariaLabel = texts.calendar;
  }

  // What has come right is no longer worth a word.
  #takeMessages({message, valueLost, missed = []}, batch) {
    const {messages, texts} = this;
    const typed = batch.find(hasValue)?.command;
    if (batch.some(({kind}) => kind != kinds.lookAfterFailure)) messages.settle(SERVER);
    const isDone = ({kind}, index) => kind.isStep && !missed.includes(index + 1);
    if (batch.some(isDone)) messages.settle(STEP);
    if (typed) messages.settle(typed.cell);

    if (valueLost) messages.add(fill(texts.cellClosed, typed.value), typed.cell);
    if (message) messages.add(message, typed?.cell ?? STEP);
    if (missed.some((number) => !batch[number - 1].kind.isAgain)) messages.add(texts.missed, STEP);
  }

  #takeDialog(reply, batch) {
    if (!this.dialogs.isOpen) {
      this.stage.classList.add("dialog");
      this.pointer.forget();
      this.hover.hide();
      this.#dropEditor();
      this.surface.style.cursor = "default";
    }
    this.#picture.name = reply.picture;
    const {command, fields} = batch.at(-1);
    if (command.input != "text") this.#say(reply.dialog.focused);  // he knows what he is typing
    const isAwaited = fields && fields == this.#awaited;
    this.dialogs.show(reply.dialog, command,
                      this.#hasFocus || isAwaited || isNothingFocused(this.stage));
    this.#tell("gantt-change", reply);
  }

  // To who listens to the page.
  #say(text) {
    if (this.#status.textContent != text) this.#status.textContent = text;
  }

  #closeDialog() {
    if (!this.dialogs.isOpen) return;
    const hadFocus = this.#hasFocus;
    this.dialogs.close();
    if (hadFocus) this.surface.focus({preventScroll: true});
    this.stage.classList.remove("dialog");
  }

  get #hasFocus() { return isChartFocused(this.stage); }

  // Painting and the wheel leave the editor to whoever types in it, but its cell may have moved.
  // Else it opens when nothing waits that would close it again. Whoever wants to type keeps it while
  // something waits that may open it.
  #takeEditor(cell, batch) {
    const isSettled = !this.server.has((next) => !isBeside(next) && !next.kind.isVain);
    const mayOpen = ({kind}) => ["opens", "moves"].includes(kind.editor) || kind.isClick;
    const last = batch.findLast((one) => !isBeside(one));
    if (!last) return this.#followCell(cell);
    if (isSettled && this.#goOnInRefused(last)) return;
    if (cell?.text != null && isSettled) {
      if (!this.#hasFocus) return this.send(kinds.leave, {cmd: ""});  // he has gone on elsewhere
      this.editor.open(cell, this.reply.width);
      if (last.command.key == F4) this.editor.openCalendar();
    } else if (!this.editor.isWanted || !this.server.has(mayOpen)) {
      if (this.editor.isWanted && this.editor.unsentText != null) this.#goOnWithoutCell(last.kind);
      else this.#dropEditor();
    }
  }

  // Who has ended a text by a key is still there, and can mend what was refused. Its cell may have
  // moved.
  #goOnInRefused({kind, command}) {
    const {reply, editor} = this;
    const goesOn = reply.valueRefused && command.value != null && this.#hasFocus &&
        [kinds.store, kinds.edit].includes(kind) && editor.unsentText == null &&
        editor.takeBack({...command, isRefused: true});
    if (goesOn) this.lookAgain();
    return goesOn;
  }

  // Others may have moved its row, folded it, or deleted it.
  #followCell(cell) {
    const isGone = cell?.cell == "" && this.editor.hasCell;
    if (isGone && this.editor.unsentText != null) this.#loseTyping();
    else if (isGone) this.#dropEditor();
    else if (cell) this.editor.place(cell, this.reply.width);
  }

  // Somebody types, and there is no editor for it. It opens on what he has just clicked.
  #goOnWithoutCell(kind) {
    const {takesLetters, missed} = this.reply;
    const isForMarked = !this.editor.hasCell && !this.editor.isLost && takesLetters != null && !missed?.length;
    if (isForMarked && !takesLetters) return this.refuseTyping();
    if (!isForMarked || !kind.isClick) return void this.#loseTyping();
    this.editor.loseCell({getsAnother: true});
    this.#openOnMarked();
  }

  // What is marked has no editor. Who types hears of that at the first letter.
  refuseTyping() {
    this.closeEditor();
    this.messages.add(this.texts.notForTyping, STEP);
  }

  #openOnMarked() { this.send(kinds.open, {cmd: "key", key: F2}); }

  // No part of his text gets into another cell. He is told as soon as he pauses.
  async #loseTyping() {
    this.editor.loseCell({getsAnother: false});
    for (let text; this.editor.isLost && this.editor.unsentText != text;) {
      text = this.editor.unsentText;
      await new Promise((resolve) => setTimeout(resolve, PAUSE_IN_TYPING));
      await this.#word;
    }
    if (this.editor.isLost) this.#dropEditor();
  }

  // What the visitor is typing there has no cell any more.
  #dropEditor() {
    if (this.editor.hasCell || this.editor.isLost) this.#tellUnstored(this.#unstoredOf([]));
    this.closeEditor();
  }

  closeEditor() {
    const hadFocus = this.editor.hasFocus;
    this.editor.close();
    if (hadFocus) this.surface.focus({preventScroll: true});
  }

  #takeFile({blob, headers}) {
    const name = nameOf(headers);
    if (this.#tell("gantt-file", {name, blob})) download(name, blob);
    this.refresh();
  }

  // ---- What has not arrived

  // The first text may belong to the cell that is still open, and the last may go on. Only the reply
  // may have got lost, so the chart is asked for once more.
  async #fail(refusal, lost) {
    if (lost.every(({kind}) => kind.mayFail)) return;
    const isSilent = lost.every(({kind}) => kind.isSilent);
    if (!isSilent) this.#stop();  // a drag needs no new picture
    if (isSilent || refusal.isCutOff) this.messages.addOnce(refusal.message, SERVER);
    else this.messages.add(refusal.message, STEP);
    if (this.#word) await this.#word;
    const unstored = this.#unstoredOf(lost);
    const isTyping = this.editor.isWanted && this.editor.unsentText != null;
    if (this.editor.takeBack(lost.find(hasValue)?.command)) {
      unstored.shift();
    } else if (isTyping) {
      unstored.pop();
      this.#loseTyping();
    } else {
      this.closeEditor();
    }
    this.#tellUnstored(unstored);
    this.#paint(kinds.lookAfterFailure);
  }

  async #lose(refusal, lost) {
    this.#stop();
    this.messages.add(refusal.message);
    if (this.#word) await this.#word;
    this.#tellUnstored(this.#unstoredOf(lost));
    this.closeEditor();
    this.#closeDialog();
    this.#picture.name = "";
    this.refresh();
  }

  #stop() {
    this.pointer.forget();
    this.feedback.hide();
    this.hover.hide();
  }

  // What was typed into cells and dialogs, and what stands in the editor.
  #unstoredOf(requests) {
    const texts = requests.map(({command}) => [command.value ?? command.text, command.cell]);
    return [...texts, [this.editor.unsentText, this.editor.cellName]]
        .filter(([text]) => text != null);
  }

  #tellUnstored(texts) {
    for (const [text, cell] of texts) this.messages.add(fill(this.texts.notStored, text), cell);
  }

  #showWaiting(isWaiting) {
    if (this.#busy.hidden != isWaiting) return;
    this.#busy.hidden = !isWaiting;
    this.#tell("gantt-busy", {isBusy: isWaiting});
  }
}
