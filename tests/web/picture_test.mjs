// What a visitor means who clicks while the picture changes.

import assert from "node:assert/strict";
import {test} from "node:test";

import {Picture} from "../../web/picture.js";

test("a click means what was there until the visitor can have noticed the change", () => {
  let now = 0;
  performance.now = () => now;
  const picture = new Picture(null);
  const show = (name, isWatched) => {
    picture.replaceBy(name, [{name: `row of ${name}`, x: 0, y: 0, width: 9, height: 9}], isWatched);
  };
  const assertMeant = (name, latest) => {
    const expected = {picture: name, there: `row of ${name}`};
    if (latest) expected.latest = `row of ${latest}`;
    assert.deepEqual(picture.seenAt({x: 5, y: 5}), expected);
  };
  show("a", true);
  assertMeant("a");
  show("b", false);
  assertMeant("a", "b");
  now = 400;
  show("c", false);
  assertMeant("a", "c");
  now = 600;
  assertMeant("c");
  show("d", false);
  show("e", true);
  assertMeant("e");
});
