// The calendar of a date's editor. It begins at the date that the editor shows, and leaves the time
// of day as it is.

import {scaleOf} from "./places.js";

const DAY = 86_400_000;
const WEEKS = 6;

const WAYS = {ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7};

function make(parent, tag, properties) {
  return parent.appendChild(Object.assign(document.createElement(tag), properties));
}

// Days are at midnight in UTC, where each has 24 hours.
const plusDays = (day, count) => new Date(day.getTime() + count * DAY);

function plusMonths(day, count) {
  const month = day.getUTCMonth() + count;
  const last = new Date(Date.UTC(day.getUTCFullYear(), month + 1, 0));
  const same = new Date(Date.UTC(day.getUTCFullYear(), month, day.getUTCDate()));
  return same < last ? same : last;
}

// That of the page, or else the browser's. Not all pages name theirs as they should.
function languageOf(element) {
  try {
    return new Intl.Locale(element.getRootNode().host.closest("[lang]").lang);
  } catch {
    return new Intl.Locale(navigator.language);
  }
}

export class Calendar {
  #box; #choose; #leave;
  #day = null;  // which has the focus
  #time = "";

  // `choose(text)` gets a date that the server understands. `leave()` is called instead when the
  // keyboard closes it.
  constructor(box, {choose, leave}) {
    this.#box = box;
    this.#choose = choose;
    this.#leave = leave;
    box.addEventListener("keydown", (event) => this.#type(event));
    // A click beside the days leaves the focus, and with it the keys, where they are.
    box.addEventListener("mousedown", (event) => event.preventDefault());
  }

  get isOpen() { return this.#box.matches(":popover-open"); }
  contains(element) { return this.#box.contains(element); }

  // `date` is "2027-03-08 14:00", or null. An end without a date begins where the start was.
  open(date, field) {
    const [day, time] = date?.split(" ") ?? [];
    if (day) this.#day = new Date(day);
    this.#day ??= new Date(new Date().setUTCHours(0, 0, 0, 0));
    this.#time = time && time != "00:00" ? ` ${time}` : "";
    this.#box.showPopover();
    this.#show(this.#day);
    this.#moveTo(field.getBoundingClientRect());
  }

  close() {
    if (this.isOpen) this.#box.hidePopover();
  }

  #moveTo({left, right, top, bottom}) {
    const {width, height} = this.#box.getBoundingClientRect();
    const {clientWidth, clientHeight} = this.#box.ownerDocument.documentElement;
    const wanted = this.#isMirrored ? right - width : left;
    const x = Math.max(0, Math.min(wanted, clientWidth - width));
    const y = bottom + height <= clientHeight ? bottom : Math.max(0, top - height);
    const scale = scaleOf(this.#box);
    Object.assign(this.#box.style, {left: `${x / scale}px`, top: `${y / scale}px`});
  }

  #show(day) {
    this.#day = day;
    const language = languageOf(this.#box);
    const write = (date, format) => date.toLocaleDateString(language, {timeZone: "UTC", ...format});
    this.#box.replaceChildren();
    const head = make(this.#box, "div", {className: "month"});
    const addTurn = (text, months) => {
      const label = write(plusMonths(day, months), {month: "long", year: "numeric"});
      make(head, "button", {textContent: text, tabIndex: -1, ariaLabel: label,
                            onclick: () => this.#show(plusMonths(day, months))});
    };
    addTurn("‹", -1);
    make(head, "span", {textContent: write(day, {month: "long", year: "numeric"})});
    addTurn("›", 1);

    const {firstDay} = language.getWeekInfo?.() ?? language.weekInfo ?? {firstDay: 1};
    const first = plusDays(day, 1 - day.getUTCDate());
    const start = plusDays(first, -(first.getUTCDay() - firstDay + 7) % 7);
    const days = make(this.#box, "div", {className: "days"});
    for (let i = 0; i < 7; ++i) {
      make(days, "span", {textContent: write(plusDays(start, i), {weekday: "short"})});
    }
    for (let i = 0; i < 7 * WEEKS; ++i) {
      const date = plusDays(start, i);
      const isChosen = date.getTime() == day.getTime();
      const button = make(days, "button", {
        textContent: date.getUTCDate(), tabIndex: isChosen ? 0 : -1,
        ariaLabel: write(date, {dateStyle: "full"}),
        className: date.getUTCMonth() == day.getUTCMonth() ? "" : "beside",
        onclick: () => this.#take(date),
      });
      if (isChosen) button.focus();
    }
  }

  get #isMirrored() { return getComputedStyle(this.#box).direction == "rtl"; }

  #type(event) {
    const side = this.#isMirrored && event.key.match("Left|Right") ? -1 : 1;
    const months = {PageUp: -1, PageDown: 1}[event.key];
    if (WAYS[event.key]) this.#show(plusDays(this.#day, side * WAYS[event.key]));
    else if (months) this.#show(plusMonths(this.#day, event.shiftKey ? 12 * months : months));
    else if (["Escape", "F4", "Tab"].includes(event.key)) this.#goBack();
    else return;
    event.preventDefault();
  }

  #goBack() {
    this.close();
    this.#leave();
  }

  #take(day) {
    this.close();
    this.#choose(day.toISOString().slice(0, 10) + this.#time);
  }
}
