// Which keys type a letter, and which give an order.

import assert from "node:assert/strict";
import {test} from "node:test";

import {isCharacter} from "../../web/keyboard.js";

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
