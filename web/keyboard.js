// Keys on the chart and in the editor of a cell. The server knows them by their Windows codes.

import {kinds} from "./kinds.js";
import {keysOf} from "./places.js";

const TAB = 9;
export const F2 = 113;
export const F4 = 115;
const KEYS = {ArrowLeft: 37, ArrowUp: 38, ArrowRight: 39, ArrowDown: 40, F2, F4};
// The reply tells which of these are of use.
const FURTHER_KEYS = {Enter: 13, Escape: 27, " ": 32, Insert: 45, PageUp: 33, PageDown: 34};
const KEYS_WITH_CONTROL = {...KEYS, c: 67, v: 86, x: 88};
const COMMANDS_IN_TEXTS = "acvxyz";

// Control and Alt together are AltGr, which types letters. So does the Option key of a Mac.
export const isCommand = ({metaKey, ctrlKey, altKey}) =>
    metaKey || (navigator.platform.match(/^(Mac|iP)/) ? ctrlKey : ctrlKey != altKey);
const isSingle = ({key}) => [...key].length == 1;
export const isCharacter = (event) => isSingle(event) && !isCommand(event);
// The key is for an input method. In Safari, a word ends before the key that ends it.
export const isForWord = ({isComposing, keyCode}) => isComposing || keyCode == 229;

// Keys belong to who has the focus. The page, with its search field behind "/" and its dialogs that
// Escape closes, never hears of those that the chart has used, or that a text in it takes.
export function keepKeys(stage, surface, signal) {
  const kept = new Set();
  const isForText = (event) => isSingle(event) ?
      isCharacter(event) || COMMANDS_IN_TEXTS.includes(event.key.toLowerCase()) :
      !event.key.match(/^F\d+$/);
  const keep = (event) => kept.has(event.code) && event.stopPropagation();
  stage.addEventListener("keydown", (event) => {
    const {activeElement} = stage.getRootNode();  // a letter may just have opened the editor
    const isInText = activeElement && activeElement != surface && isForText(event);
    kept[event.defaultPrevented || isInText ? "add" : "delete"](event.code);
    keep(event);
  }, {signal});
  for (const type of ["keypress", "keyup"]) stage.addEventListener(type, keep, {signal});
}

export function typeInChart(view, event) {
  if (event.key == "Escape") {
    const isDragging = view.pointer.isDragging;
    if (isDragging) view.pointer.cancel();
    if (isDragging || view.messages.removeLatest()) return event.preventDefault();
  }
  const isLetter = isCharacter(event);
  const awaited = view.awaitedStep;
  if (isLetter && awaited?.isClick) return view.editor.expect({isAsked: false});
  if (view.pointer.isDragging) return;
  // A letter opens the editor of what is marked, and is the first in it.
  const takesLetters = awaited ? true : view.reply?.takesLetters;
  if (isLetter && event.key != " " && takesLetters != null)
    return takesLetters ? view.send(kinds.edit, {cmd: "key", key: F2}) : view.refuseTyping();
  const pages = {PageUp: -1, PageDown: 1}[event.key];
  const keys = keysOf(event);
  const name = event.key.length == 1 ? event.key.toLowerCase() : event.key;
  const further = FURTHER_KEYS[name];
  const isOfUse = !keys.control && (!keys.shift || pages) &&
      (view.reply?.keys.includes(further) || (pages && awaited));
  // While nothing is marked, only the picture goes on.
  if (pages && !isOfUse && (!view.server.isIdle || view.scrolling.turnPages(pages)))
    event.preventDefault();
  const key = isOfUse ? further : (keys.control ? KEYS_WITH_CONTROL : KEYS)[name];
  if (!key || event.altKey) return;
  event.preventDefault();
  view.hover.hide();
  if (event.repeat && !view.server.isIdle) return;
  const kind = [F2, F4].includes(key) ? kinds.edit : kinds.key;
  view.send(kind, {cmd: "key", key, ...keys});
}

export function typeInEditor(view, event) {
  if (isForWord(event)) return;
  const breaksLine = event.shiftKey && view.editor.isMultiline;
  const opensCalendar = event.key == "F4" || (event.altKey && event.key == "ArrowDown");
  if (event.key == "Escape") {
    event.preventDefault();
    view.leaveCell();
  } else if (opensCalendar && view.editor.hasDate) {
    event.preventDefault();
    view.editor.openCalendar();
  } else if (event.key == "Tab") {
    event.preventDefault();
    view.send(kinds.edit, {cmd: "key", key: TAB, shift: event.shiftKey});
  } else if (event.key == "Enter" && !breaksLine) {
    event.preventDefault();
    const goesOn = view.reply.keys.includes(FURTHER_KEYS.Enter);
    view.storeCell(goesOn ? {cmd: "key", key: FURTHER_KEYS.Enter} : undefined);
  }
}
