// The text field over a cell. What is typed there is stored by Enter, by Tab, or by going on
// elsewhere: the next command then carries it, as the server reads it before it does anything else.

import {Calendar} from "./calendar.js";

const SLACK = 16;
const DATE = 4;

export class CellEditor {
  #field; #button; #calendar;
  #cell = null;  // as the server has described it; null while it is closed
  #left = null;  // the text that has been sent, until the reply comes
  #ahead = null;  // what was typed since the visitor has asked for an editor, until one opens

  // `store()` is called when a date has been chosen.
  constructor({field, button, calendar}, store) {
    this.#field = field;
    this.#button = button;
    this.#calendar = new Calendar(calendar, {
      choose: (date) => {
        field.value = date;
        store();
      },
      leave: () => field.focus({preventScroll: true}),
    });
    button.onclick = () => this.openCalendar();
  }

  get field() { return this.#field; }
  get isOpen() { return this.#cell != null; }
  get isMultiline() { return this.#cell.multiline; }
  get hasFocus() { return this.#field.getRootNode().activeElement == this.#field; }
  get isLeft() { return this.#left != null; }
  get hasUnsentText() {
    return this.isOpen && !this.isLeft && this.#field.value != this.#cell.text;
  }
  get hasDate() { return this.#cell?.dataType == DATE; }
  owns(element) {
    return [this.#field, this.#button].includes(element) || this.#calendar.contains(element);
  }

  // The visitor has asked for an editor: what he types from now on is for it.
  expect() { this.#ahead = ""; }

  // Answers whether the key is for the editor that is to come.
  typeAhead(key) {
    if (this.#ahead == null) return false;
    this.#ahead = key == "Backspace" ? this.#ahead.slice(0, -1) : this.#ahead + key;
    return true;
  }

  forgetAhead() { this.#ahead = null; }

  // Whoever types on meanwhile means the next cell.
  open(cell, room) {
    if (this.#ahead) this.#field.value = this.#ahead;
    const hasTypedAhead = this.#ahead || (this.isLeft && this.#field.value != this.#left);
    this.forgetAhead();
    this.#cell = cell;
    this.#left = null;
    this.#field.hidden = false;
    this.#button.hidden = !this.hasDate;
    this.#calendar.close();
    this.#field.wrap = cell.multiline ? "soft" : "off";
    if (!hasTypedAhead) this.#field.value = cell.text;
    this.place(cell, room);
    this.#field.focus({preventScroll: true});
    if (!hasTypedAhead) this.#field.select();
  }

  // The cell has moved, or the chart has got another size.
  place(cell, room) {
    const {x, y, width, height, align} = cell;
    const style = this.#field.style;
    Object.assign(style, {left: `${x}px`, top: `${y}px`, width: `${width}px`, height: `${height}px`,
                          textAlign: align});
    // A date is edited in a longer form than its cell shows.
    const overhang = this.#field.scrollWidth - this.#field.clientWidth;
    const wanted = overhang > 0 ? Math.min(width + overhang + SLACK, room - x) : width;
    style.width = `${wanted}px`;
    Object.assign(this.#button.style,
                  {left: `${x + wanted}px`, top: `${y}px`, height: `${height}px`});
  }

  openCalendar() { this.#calendar.open(this.#cell.date, this.#field); }

  // Answers what has been typed since the last time; nothing when there is nothing new to store.
  leave() {
    if (!this.isOpen || this.#field.value == this.#left) return undefined;
    const isNew = this.#field.value != (this.#left ?? this.#cell.text);
    this.#left = this.#field.value;
    this.#field.select();
    return isNew ? this.#left : undefined;
  }

  // The text could not be sent. Whoever types on goes on behind it.
  takeBack() {
    if (!this.isLeft) return;
    const end = this.#field.value.length;
    this.#field.focus({preventScroll: true});
    this.#field.setSelectionRange(end, end);
    this.#left = null;
  }

  close() {
    this.#cell = this.#left = null;
    this.#field.hidden = this.#button.hidden = true;
    this.#calendar.close();
  }
}
