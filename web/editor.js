// The text field over a cell. What is typed there is stored by Enter, by Tab, or by going on
// elsewhere: the next command then carries it, as the server reads it before it does anything else.

import {Calendar} from "./calendar.js";

const SLACK = 16;
const DATE = 4;

export class CellEditor {
  #field; #button; #calendar;
  #cell = null;  // as the server has described it; null while it is closed
  #left = null;  // the text that has been sent, until the reply comes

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
  get hasDate() { return this.#cell?.dataType == DATE; }
  owns(element) {
    return [this.#field, this.#button].includes(element) || this.#calendar.contains(element);
  }

  // Whoever types on meanwhile means the next cell.
  open(cell, room) {
    const hasTypedAhead = this.isLeft && this.#field.value != this.#left;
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

  // The text could not be sent.
  takeBack() {
    if (this.isLeft) this.#field.focus({preventScroll: true});
    this.#left = null;
  }

  close() {
    this.#cell = this.#left = null;
    this.#field.hidden = this.#button.hidden = true;
    this.#calendar.close();
  }
}
