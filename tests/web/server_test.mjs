// What a page sends when its visitor is quick, and the network slow or gone.

import assert from "node:assert/strict";
import {test} from "node:test";

import {kinds} from "../../web/kinds.js";
import {Server} from "../../web/server.js";
import {firstTexts} from "../../web/texts.js";

const json = {headers: {"Content-Type": "application/json"}};
const pause = () => new Promise((resolve) => plainTimeout(resolve, 10));
const until = async (holds) => {
  for (let round = 0; round < 500 && !holds(); ++round) await pause();
};

let hidePage;
globalThis.addEventListener = (type, action) => hidePage = action;

// Long waits end when a test says so, and short ones a hundred times sooner. The clock follows them.
const {setTimeout: plainTimeout, clearTimeout: plainClear} = globalThis;
const waits = new Map();
let now = 0;
performance.now = () => now;
globalThis.setTimeout = (action, delay) => {
  const end = now + delay;
  const finish = () => {
    now = Math.max(now, end);
    action();
  };
  if (delay < 10_000) return plainTimeout(finish, delay / 100);
  const wait = Symbol();
  waits.set(wait, {finish, seconds: delay / 1000});
  return wait;
};
globalThis.clearTimeout = (wait) => waits.delete(wait) || plainClear(wait);

async function runOutOfPatience() {
  const all = [...waits.values()];
  waits.clear();
  for (const {finish} of all) finish();
  await pause();
  return all.map(({seconds}) => seconds);
}

// A server that answers when it is told to, and a page that notes what becomes of its requests.
class Desk {
  posts = [];  // {fields, answer(reply), fail(), status}
  told = [];   // what becomes of them
  waits = [];  // whether the visitor is told to wait
  state = {picture: "first", hasEditor: false, hasDialog: false};

  constructor() {
    const note = (what) => (one, requests = []) => {
      const names = requests.map(({command}) => command.name);
      this.told.push([what, ...(one.message ? [one.message] : []), ...names].join(" "));
    };
    const fetch = (url, {body, signal, keepalive}) => new Promise((resolve, reject) => {
      const fields = Object.fromEntries(body);
      signal.addEventListener("abort", () => reject(new Error("aborted")));
      this.posts.push({
        fields, keepalive,
        answer: (reply) => resolve(new Response(JSON.stringify(reply), json)),
        refuse: (status) => resolve(new Response("", {status})),
      });
    });
    this.server = new Server(
        {id: "g", url: "/", fetch, signal: new AbortController().signal, texts: firstTexts()},
        {page: () => this.state, take: note("take"), takeFile: note("file"), fail: note("fail"),
         lose: note("lose"), send: () => {}, wait: (isWaiting) => this.waits.push(isWaiting)});
  }

  do(kind, name, more = {}, state = {}) {
    this.server.send({kind: kinds[kind], command: {name, ...more}, state});
  }

  // The commands of the latest post, by their names.
  get latest() {
    const fields = Object.entries(this.posts.at(-1).fields);
    return fields.filter(([key]) => key.startsWith("g.name")).map(([, name]) => name).join(" ");
  }

  async answer(reply = {}) {
    this.posts.at(-1).answer(reply);
    await pause();
  }
  async refuse(status) {
    this.posts.at(-1).refuse(status);
    await pause();
  }
}

test("what gathers meanwhile goes together, as its kinds say", async () => {
  const scroll = {pane: 6, vertical: true}, other = {pane: 2, vertical: true};
  const cases = [
    ["in the order of the visitor", [["click", "a"], ["release", "b"], ["key", "c"]], ["a b c"]],
    ["one text at a time", [["key", "a"], ["edit", "b", {value: "x"}], ["store", "c", {value: ""}]],
     ["a b", "c"]],
    ["eight at most", [..."abcdefghi"].map((name) => ["key", name]), ["a b c d e f g h", "i"]],
    ["in one state", [["key", "a", {}, {width: 1}], ["key", "b", {}, {width: 2}]], ["a", "b"]],
    ["the latest picture", [["refresh", "a"], ["key", "b"], ["refresh", "c"]], ["b c"]],
    ["the latest place of each pane",
     [["scroll", "a", scroll], ["scroll", "b", other], ["scroll", "c", scroll]], ["b c"]],
    ["the host's own alone", [["key", "a"], ["host", "b"], ["key", "c"]], ["a", "b", "c"]],
    ["a double click unless the clicks have opened the editor",
     [["click", "a"], ["doubleClick", "b"], ["key", "c"]], ["a", "c"], {hasEditor: true}],
    ["nothing for a dialog that has been closed", [["input", "a"], ["key", "b"]], ["b"]],
    ["each input for a dialog", [["input", "a"], ["input", "b"]], ["a", "b"], {hasDialog: true}],
  ];
  for (const [what, requests, batches, state] of cases) {
    const desk = new Desk();
    Object.assign(desk.state, state);
    desk.do("store", "first");
    for (const request of requests) desk.do(...request);
    const sent = [];
    for (await desk.answer(); desk.server.isBusy; await desk.answer()) sent.push(desk.latest);
    assert.deepEqual(sent, batches, what);
  }
});

test("steps of the wheel and letters for a dialog add up", async () => {
  const desk = new Desk();
  desk.state.hasDialog = true;
  desk.do("store", "first");
  for (const lines of [3, 4, -2]) desk.do("wheel", "w", {pane: 6, vertical: true, lines});
  desk.do("wheel", "w", {pane: 6, vertical: false, lines: 1});
  for (const text of "für") desk.do("text", "t", {text});
  await desk.answer();
  assert.equal(desk.posts[1].fields["g.lines"], "5");
  assert.equal(desk.posts[1].fields["g.lines.2"], "1");
  await desk.answer();
  assert.equal(desk.posts[2].fields["g.text"], "für");
  await desk.answer();
});

test("what gets no reply is sent again by its number, and then given up", async () => {
  const after = (seconds) => async () => assert.deepEqual(await runOutOfPatience(), [seconds]);
  const status = (code) => (desk) => desk.refuse(code);
  const cases = [
    ["click", after(30), 2],
    ["click", status(504), 8],  // as long as a server may take to start anew
    ["click", status(429), 8],  // or a busy one to have time
    ["click", status(500), 1],  // an answer, if none that helps
    ["host", after(120), 1],
    ["input", status(504), 1],
  ];
  for (const [kind, end, times] of cases) {
    const desk = new Desk();
    desk.state.hasDialog = true;
    desk.do(kind, "a");
    desk.do("key", "b");
    for (let time = 1; time <= times; ++time) {
      await until(() => desk.posts.length == time);
      await end(desk);
    }
    await until(() => !desk.server.isBusy);
    assert.equal(desk.posts.length, times, kind);
    assert.deepEqual(desk.posts[0].fields, desk.posts.at(-1).fields);
    assert.match(desk.told.join(), /^fail The .* a b$/);
    assert.ok(!desk.server.isBusy);
  }
});

test("a page that goes sends what still waits, and all texts outlive it", async () => {
  const desk = new Desk();
  desk.do("key", "a");
  desk.do("edit", "b");
  desk.do("store", "c", {value: "x"});
  desk.do("store", "d", {value: "x".repeat(60_000)});  // more than browsers take along
  hidePage();
  const names = (fields) => [fields["g.name"], fields["g.name.2"], fields["g.number"]].join(" ");
  const sent = desk.posts.map(({fields, keepalive}) => [names(fields), keepalive]);
  assert.deepEqual(sent, [["a  1", false], ["b c ", true], ["d  ", false]]);
});

test("the visitor waits only for what he has asked for", async () => {
  const whole = [true, false];
  for (const [kind, waits] of [["refresh", []], ["look", []], ["load", whole], ["key", whole]]) {
    const desk = new Desk();
    desk.do("refresh", "a");
    desk.do(kind, "b");
    await pause();
    await desk.answer();
    await desk.answer();
    assert.deepEqual(desk.waits, waits, kind);
  }
});

test("who is gone twice in a row keeps no cookies", async () => {
  const desk = new Desk(), ended = "lose The chart had ended. This is a new one. a";
  const begin = async () => {
    desk.state.picture = "";
    desk.do("load", "b");
    await desk.answer();
    desk.state.picture = "fresh";
    desk.told = [];
  };
  const refuseNext = async () => {
    desk.do("key", "a");
    await desk.refuse(410);
    return desk.told.join();
  };
  assert.equal(await refuseNext(), ended);
  await begin();
  desk.do("key", "c");
  await desk.answer();
  desk.told = [];
  assert.equal(await refuseNext(), ended);
  await begin();
  assert.match(await refuseNext(), /^fail .* keeps no cookies/);
});

test("a tool tip that fails is no news, unless the chart has gone", async () => {
  const desk = new Desk();
  const then = ({name}) => desk.told.push(name);
  const ask = (name) => desk.server.ask({command: {name}, state: {}, then});
  ask("a");
  await desk.refuse(500);
  ask("b");
  ask("c");
  ask("d");  // only the latest is worth an answer
  await desk.answer({name: "to b"});
  assert.equal(desk.latest, "d");
  await desk.answer({name: "to d"});
  assert.deepEqual(desk.told, ["to d"]);
  desk.do("key", "e");
  await desk.answer();
  ask("f");
  await desk.refuse(410);
  assert.deepEqual(desk.told.slice(1), ["take e", "lose The chart had ended. This is a new one."]);
});
