// The text field over a cell. What is typed there is stored by Enter, by Tab, or by going on
// elsewhere: the next command then carries it, as the server reads it before it does anything else.

const SLACK = 16;

export class CellEditor {
  #field;
  #cell = null;  // as the server has described it; null while it is closed
  #left = null;  // the text that has been sent, until the reply comes

  constructor(field) {
    this.#field = field;
  }

  get isOpen() { return this.#cell != null; }
  get isMultiline() { return this.#cell.multiline; }
  get hasFocus() { return this.#field.getRootNode().activeElement == this.#field; }
  get isLeft() { return this.#left != null; }

  // Whoever types on meanwhile means the next cell.
  open(cell, room) {
    const hasTypedAhead = this.isLeft && this.#field.value != this.#left;
    this.#cell = cell;
    this.#left = null;
    this.#field.hidden = false;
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
    if (overhang > 0) style.width = `${Math.min(width + overhang + SLACK, room - x)}px`;
  }

  // Answers what has been typed since the last time; nothing when there is nothing new to store.
  leave() {
    if (!this.isOpen || this.#field.value == this.#left) return undefined;
    this.#left = this.#field.value;
    this.#field.select();
    return this.#left;
  }

  // The text could not be sent.
  takeBack() { this.#left = null; }

  close() {
    this.#cell = this.#left = null;
    this.#field.hidden = true;
  }
}
