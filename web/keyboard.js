// Keys on the chart and in the editor of a cell. The server knows them by their Windows codes.

import {keysOf} from "./places.js";
import {isClick} from "./server.js";

const TAB = 9;
const KEYS = {ArrowLeft: 37, ArrowUp: 38, ArrowRight: 39, ArrowDown: 40, F2: 113, F4: 115};
export const F4 = KEYS.F4;
const KEYS_WITH_CONTROL = {...KEYS, c: 67, v: 86, x: 88};

export function typeInChart(view, event) {
  if (event.key == "Escape") return view.pointer.cancel();
  const isCommand = event.metaKey || event.ctrlKey != event.altKey;  // both are AltGr
  const isCharacter = [...event.key].length == 1 && !isCommand;
  if (isCharacter && view.server.awaits(isClick)) return view.editor.expect();
  if (view.pointer.isDragging) return;
  // A letter opens the editor of what is marked, and is the first in it.
  if (isCharacter && event.key != " " && view.reply?.marked)
    return view.send({cmd: "key", key: KEYS.F2}, {opensEditor: true});
  const pages = {PageUp: -1, PageDown: 1}[event.key];
  if (pages && (!view.server.isIdle || view.scrolling.turnPages(pages))) event.preventDefault();
  const keys = keysOf(event);
  const name = event.key.length == 1 ? event.key.toLowerCase() : event.key;
  const key = (keys.control ? KEYS_WITH_CONTROL : KEYS)[name];
  if (!key || event.altKey) return;
  event.preventDefault();
  view.hover.hide();
  if (event.repeat && !view.server.isIdle) return;
  view.send({cmd: "key", key, ...keys}, {opensEditor: [KEYS.F2, KEYS.F4].includes(key)});
}

export function typeInEditor(view, event) {
  if (event.isComposing) return;
  const breaksLine = event.shiftKey && view.editor.isMultiline;
  const opensCalendar = event.key == "F4" || (event.altKey && event.key == "ArrowDown");
  if (event.key == "Escape") {
    view.closeEditor();
    view.send({cmd: ""});
  } else if (opensCalendar && view.editor.hasDate) {
    event.preventDefault();
    view.editor.openCalendar();
  } else if (event.key == "Tab") {
    event.preventDefault();
    view.send({cmd: "key", key: TAB, shift: event.shiftKey}, {opensEditor: true});
  } else if (event.key == "Enter" && !breaksLine) {
    event.preventDefault();
    view.storeCell();
  }
}
