// Which keys type a letter, which give an order, and which are left to the page.

import assert from "node:assert/strict";
import {test} from "node:test";

import {isCharacter, typeInChart} from "../../web/keyboard.js";

test("AltGr and the Option key of a Mac type letters", () => {
  const at = {key: "@"}, altGr = {ctrlKey: true, altKey: true};
  const cases = [
    ["Win32", {...at, ...altGr}, true],
    ["Win32", {key: "n", altKey: true}, false],  // goes to a button of a dialog
    ["MacIntel", {...at, altKey: true}, true],
    ["MacIntel", {key: "c", metaKey: true}, false],
    ["Linux x86_64", {key: "c", ctrlKey: true}, false],
    ["Linux x86_64", {key: "é"}, true],
    ["Linux x86_64", {key: "Enter"}, false],
  ];
  for (const [platform, event, expected] of cases) {
    Object.defineProperty(globalThis, "navigator", {value: {platform}, configurable: true});
    const keys = {metaKey: false, ctrlKey: false, altKey: false, ...event};
    assert.equal(isCharacter(keys), expected, `${platform} ${JSON.stringify(event)}`);
  }
});

test("Keys go to the server only where they do something", () => {
  Object.defineProperty(globalThis, "navigator", {value: {platform: "Win32"}, configurable: true});
  const marked = {takesLetters: true, keys: [32]}, title = {takesLetters: false, keys: [32]};
  const unmarked = {takesLetters: null, keys: []};
  const cases = [
    ["a", marked, 113], ["a", title, "refused"], ["a", unmarked, undefined],
    [" ", title, 32], [" ", unmarked, undefined], ["Enter", marked, undefined],
    ["Enter", {...marked, keys: [13]}, 13], ["Escape", {...marked, keys: [27]}, 27],
    ["ArrowDown", unmarked, 40],
  ];
  for (const [key, reply, expected] of cases) {
    let done;
    const view = {
      reply, pointer: {}, server: {isIdle: true}, hover: {hide() {}}, scrolling: {},
      messages: {removeLatest: () => false},
      send: (kind, command) => done = command.key,
      refuseTyping: () => done = "refused",
    };
    typeInChart(view, {key, preventDefault() {}});
    assert.equal(done, expected, `${key} ${JSON.stringify(reply)}`);
  }
});
