// The dates that a visitor chooses in the calendar of a cell.

import assert from "node:assert/strict";
import {test} from "node:test";

import {Calendar} from "../../web/calendar.js";

// As much of an element as the calendar needs.
class Part {
  style = {};
  ownerDocument = document;
  children = [];
  addEventListener(type, action) { this[`on${type}`] = action; }
  appendChild(child) { return this.children.push(child), child; }
  replaceChildren() { this.children = []; }
  getRootNode() { return {host: {closest: () => ({lang: "en"})}}; }
  getBoundingClientRect() { return {}; }
  matches() { return false; }
  showPopover() {}
  focus() { Part.focused = this; }
}
globalThis.document = {createElement: () => new Part(), documentElement: {}};
globalThis.getComputedStyle = () => ({direction: "ltr"});

test("a chosen day keeps the time of its own cell, and the end of a month", () => {
  const chosen = [], box = new Part();
  const calendar = new Calendar(box, {choose: (date) => chosen.push(date)});
  const cases = [
    ["2027-03-31 14:00", {key: "PageDown"}, "2027-04-30 14:00"],
    ["2027-03-08 00:00", {key: "ArrowDown"}, "2027-03-15"],
    ["2028-02-29 08:30", {key: "PageUp", shiftKey: true}, "2027-02-28 08:30"],
    [null, {key: "ArrowRight"}, "2027-03-01"],  // an end beside that start
  ];
  for (const [date, key, expected] of cases) {
    calendar.open(date, new Part());
    box.onkeydown({...key, preventDefault() {}});
    Part.focused.onclick();
    assert.equal(chosen.at(-1), expected);
  }
});
