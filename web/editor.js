// The text field over a cell. It has the focus as soon as the visitor asks for it, so that all he
// types is in it, even while the server has yet to tell where the cell is. What is typed is stored
// by Enter, by Tab, or by going on elsewhere: the next command then carries it, as the server reads
// it before it does anything else.

import {Calendar} from "./calendar.js";
import {isChartFocused} from "./focus.js";

const SLACK = 16;
const DATE = 4;

// What is copied from a spreadsheet has tabs between its cells, and ends with a line break.
const joinLines = (text) => text.replace(/\s*[\n\t]\s*$/, "").replace(/\s*[\n\t]\s*/g, " ");

export class CellEditor {
  #field; #button; #calendar; #texts;
  #cell = null;  // over which it lies, as the server has described it
  // "expected" on the next cell, "open", or "left" until the reply comes; or "lost", while somebody
  // types for whom there is none
  #step = "closed";
  #isAsked = true;  // the server for an editor: a click may open one, or only mark the cell
  #isTyped = false;  // there is text that no command has taken along
  #isRefused = false;  // it stands there as it was refused, and the visitor knows

  // `store()` is called when a date has been chosen.
  constructor({field, button, calendar}, texts, store) {
    this.#texts = texts;
    this.#field = field;
    this.#button = button;
    this.#calendar = new Calendar(calendar, {
      choose: (date) => {
        this.#write(date);
        store();
      },
      leave: () => field.focus({preventScroll: true}),
    });
    button.onclick = () => this.openCalendar();
    field.addEventListener("input", () => {
      this.#isTyped = true;
      if (!this.isMultiline && field.value.match(/[\n\t]/)) this.#joinLines();
    });
  }

  get field() { return this.#field; }
  get isWanted() { return ["expected", "open", "lost"].includes(this.#step); }
  get isLost() { return this.#step == "lost"; }
  get hasCell() { return this.#cell != null; }
  // By which the server knows the cell of what is typed next, if it has told that yet. Empty when
  // that isn't for any.
  get cellName() { return {open: this.#cell?.cell, lost: ""}[this.#step]; }
  get isMultiline() { return this.#cell?.multiline; }
  get hasDate() { return this.#cell?.dataType == DATE; }
  get hasFocus() { return this.#field.getRootNode().activeElement == this.#field; }
  get unsentText() { return this.#isTyped ? this.#field.value : null; }
  get mustBeAsked() { return this.#step == "expected" && !this.#isAsked && this.#isTyped; }
  owns(element) {
    return [this.#field, this.#button].includes(element) || this.#calendar.contains(element);
  }

  // The visitor has asked for the editor of a cell. While he goes on from one to the next, he sees
  // the former until the reply comes.
  expect({isAsked} = {isAsked: true}) {
    if (!this.hasFocus) {
      this.close();
      this.#field.value = "";
      this.#field.ariaLabel = this.#texts.cell;
      this.#field.classList.add("expected");
      this.#field.hidden = false;
      this.#field.focus({preventScroll: true});
    }
    this.#step = "expected";
    this.#isAsked = isAsked;
  }

  open(cell, room) {
    this.#cell = cell;
    this.#isRefused = false;
    this.#step = "open";
    this.#field.ariaLabel = cell.column || this.#texts.cell;
    this.#calendar.close();
    this.#field.classList.remove("expected");
    this.#field.hidden = false;
    this.#field.wrap = cell.multiline ? "soft" : "off";
    this.#button.hidden = !this.hasDate;
    if (!this.#isTyped) this.#field.value = cell.text;
    this.place(cell, room);
    this.#field.focus({preventScroll: true});
    if (!this.#isTyped) this.#field.select();
  }

  // The cell has moved, maybe out of sight, or the chart has got another size.
  place(cell, room) {
    if (this.#cell?.cell != cell.cell) return;
    const {former, sent} = this.#cell;
    this.#cell.text ??= cell.text == sent ? sent : former ?? cell.text;
    const {x, y, width, height, align} = cell;
    const isAway = width == 0 || height == 0;
    for (const part of [this.#field, this.#button]) part.classList.toggle("away", isAway);
    if (isAway) return;
    const style = this.#field.style;
    Object.assign(style, {left: `${x}px`, top: `${y}px`, width: `${width}px`, height: `${height}px`,
                          textAlign: align});
    // A date is edited in a longer form than its cell shows. It begins where it did.
    const isFromRight = align == "right", right = x + width;
    const overhang = this.#field.scrollWidth - this.#field.clientWidth;
    const most = isFromRight ? right : room - x;
    const wanted = overhang > 0 ? Math.min(width + overhang + SLACK, most) : width;
    const left = isFromRight ? right - wanted : x;
    Object.assign(style, {left: `${left}px`, width: `${wanted}px`});
    const beside = isFromRight ? left - this.#button.offsetWidth : left + wanted;
    Object.assign(this.#button.style,
                  {left: `${beside}px`, top: `${y}px`, height: `${height}px`});
  }

  openCalendar() { this.#calendar.open(this.#cell.date, this.#field); }

  // Enter stores a refused text all the same. By going on elsewhere, the visitor leaves the cell as
  // it is.
  insist() { this.#isTyped ||= this.#isRefused; }

  // Gives what has been typed, and where, to the command that is being sent. It still stands there
  // until the reply comes, but whoever types on means the next cell.
  handOver() {
    const typed = {cell: this.cellName};
    if (this.#isTyped) {
      typed.value = this.#field.value;
      if (typed.cell) typed.former = this.#cell.text;
    }
    if (this.isWanted) this.#step = "left";
    this.#isTyped = this.#isRefused = false;
    this.#field.setSelectionRange(0, this.#field.value.length);  // select() would take the focus
    return typed;
  }

  // The command has been refused, or may not have arrived. The visitor goes on behind the text that
  // it has carried, unless that is for another cell: then the answer is false. The next reply tells
  // whether the cell has got it; who was refused has been told what it holds.
  takeBack({cell, value, isRefused = false} = {cell: this.cellName}) {
    if (!this.#cell || cell != this.#cell.cell) return false;
    this.#step = "open";
    if (value == null) return true;
    const former = isRefused ? null : this.#cell.text ?? this.#cell.former;
    this.#cell = {...this.#cell, text: null, former, sent: value};
    this.#write(value);
    this.#isRefused = isRefused;
    this.#isTyped = !isRefused;
    const end = value.length;
    if (isChartFocused(this.#field)) this.#field.focus({preventScroll: true});
    this.#field.setSelectionRange(end, end);
    return true;
  }

  // Whoever types goes on, and sees nothing of it until another cell opens for him, if any.
  loseCell({getsAnother}) {
    this.#cell = null;
    this.#step = getsAnother ? "expected" : "lost";
    this.#isAsked = true;
    this.#field.classList.add("expected");
    this.#button.hidden = true;
    this.#calendar.close();
  }

  close() {
    this.#cell = null;
    this.#step = "closed";
    this.#isTyped = this.#isRefused = false;
    this.#field.hidden = this.#button.hidden = true;
    this.#calendar.close();
  }

  #joinLines() {
    const {value, selectionEnd} = this.#field;
    const caret = joinLines(value.slice(0, selectionEnd)).length;
    this.#field.value = joinLines(value);
    this.#field.setSelectionRange(caret, caret);
  }

  #write(text) {
    this.#field.value = text;
    this.#isTyped = true;
  }
}
