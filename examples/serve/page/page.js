// The chart is a picture that the server draws. This script tells the server what mouse and keys
// do, and adds what can't wait for an answer: the phantom of a drag, the editor and the tooltip.

const CONTROL = "gantt";
const LARGEST_SIDE = 4096;
const DRAG_THRESHOLD = 4;
const SHORTEST_THUMB = 20;
const LINES_PER_PAGE = 20;
const EDITOR_SLACK = 16;
const CURSOR_DELAY = 60;
const TOOLTIP_DELAY = 500;
const DOUBLE_CLICK_TIME = 500;
const BROWSER_KEYS = ["F5", "F11", "F12"];
const DIAGRAM = 6;
const NO_CONTENT = 204, GONE = 410;

const [stage, surface, editor, tooltip, message, modes, phantom, phantomPane, line] =
    ["stage", "surface", "editor", "tooltip", "message", "modes", "phantom", "pane", "line"]
        .map((id) => document.getElementById(id));

let chart = {panes: [], scrollBars: []};  // the latest reply that came with a picture

// ---- Requests. One is under way at a time.
//
// A request has a `route`, its `fields`, and may have
//   kind      by which it is found again while it waits
//   unless()  asked when its turn comes
//   then()    gets the reply, once the picture is shown
//   take()    gets the response in the place of all this

const waiting = [];
let sending = false;
let isCookieNew = false;  // no request has come through with it yet

function send(request) {
  waiting.push(request);
  if (!sending) sendAll();
}

function command(cmd, parameters = {}, more = {}) {
  const fields = Object.entries({cmd, ...parameters}).map(([name, value]) => [
    `${CONTROL}.${name}`, typeof value == "boolean" ? Number(value) : value]);
  return {route: "request", fields: Object.fromEntries(fields), ...more};
}

function dropWaiting(kind) {
  const index = waiting.findIndex((request) => request.kind == kind);
  if (index >= 0) waiting.splice(index, 1);
}

async function sendAll() {
  sending = stage.ariaBusy = true;
  while (waiting.length > 0) {
    const request = waiting.shift();
    if (request.unless?.()) continue;
    try {
      await exchange(request);
    } catch (failure) {
      waiting.length = 0;
      endDrag();
      message.textContent = failure.cause ?? "The server is gone.";
    }
  }
  sending = stage.ariaBusy = false;
}

async function exchange(request) {
  const isHover = request.kind == "hover";
  const body = new URLSearchParams(request.fields);
  if (!isHover && !editor.hidden) body.set(`${CONTROL}.value`, editor.value);

  const response = await fetch(request.route, {method: "POST", body});
  if (response.status == GONE && !isCookieNew) return startAnew();
  if (!response.ok) {
    const cause = response.status == GONE ? "This page needs its cookie." : await response.text();
    throw new Error(response.statusText, {cause: cause || "The request has failed."});
  }
  if (request.take) return request.take(response);
  isCookieNew = request.route == "visit";
  if (isCookieNew) return;
  const reply = await response.json();
  if (reply.dialog) return showDialog(reply.dialog);
  if (!isHover) await show(reply, request.kind == "release");
  request.then?.(reply);
}

async function showPicture(src) {
  const picture = Object.assign(new Image(), {id: "picture", alt: "", src});
  await picture.decode();
  surface.replaceChildren(picture);
}

// The press that ends an edit brings its message, which the release must not wipe away.
async function show(reply, keepsMessage) {
  await showPicture(reply.imageUrl);
  chart = reply;
  if (isInDialog) leaveDialog();
  if (reply.message || !keepsMessage) message.textContent = reply.message;
  showEditor(reply.editor);
}

// ---- The visit, the size and the mode

function start() {
  send({route: "visit"});
  sendModeAndSize();
}

function sendModeAndSize() {
  switchMode(modes.querySelector("[aria-pressed=true]"));
  resize();
}

function startAnew() {
  waiting.length = 0;
  endDrag();
  showEditor(null);
  start();
  waiting.at(-1).then = () => message.textContent = "The visit had ended. This is a fresh plan.";
}

// These routes take no value of an editor.
function sendSetting(route, fields) {
  dropWaiting(route);
  send(command("refresh", {}, {unless: () => editor.hidden}));
  send({route, fields, kind: route});
}

function resize() {
  const side = (length) => Math.max(1, Math.min(length, LARGEST_SIDE));
  sendSetting("size", {width: side(stage.clientWidth), height: side(stage.clientHeight)});
}

function switchMode(pressed) {
  for (const button of modes.children) button.ariaPressed = button == pressed;
  sendSetting("mode", {mode: pressed.value});
}

// ---- Places

function pointOf(event) {
  const corner = surface.getBoundingClientRect();
  return {x: Math.floor(event.clientX - corner.x), y: Math.floor(event.clientY - corner.y)};
}

const keysOf = (event) => ({shift: event.shiftKey, control: event.ctrlKey || event.metaKey});
const pointerOf = (event) => ({...pointOf(event), ...keysOf(event)});

const contains = (area, {x, y}) =>
    x >= area.x && x < area.x + area.width && y >= area.y && y < area.y + area.height;

const isNear = (a, b) => Math.max(Math.abs(a.x - b.x), Math.abs(a.y - b.y)) <= DRAG_THRESHOLD;

function setAttributes(element, attributes) {
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value);
}

// ---- Scrolling

// Where the server draws it, and how much scrolling one pixel of its way is.
function thumbOf(bar) {
  const [start, track] = bar.vertical ? [bar.y, bar.height] : [bar.x, bar.width];
  const whole = bar.max - bar.min;
  const length = Math.min(track, Math.max(SHORTEST_THUMB, track * bar.page / whole));
  const step = length < track ? (whole - bar.page) / (track - length) : 0;
  const from = start + (step ? (bar.position - bar.min) / step : 0);
  return {from, to: from + length, step};
}

function pressScrollBar(bar, point) {
  const along = ({x, y}) => bar.vertical ? y : x;
  const thumb = thumbOf(bar);
  if (along(point) < thumb.from || along(point) >= thumb.to) {
    send(command("click", point));
    return null;
  }
  return {
    move(to) {
      const position = Math.round(bar.position + (along(to) - along(point)) * thumb.step);
      dropWaiting("thumb");
      send(command("scroll", {pane: bar.pane, vertical: bar.vertical, position}, {kind: "thumb"}));
    },
  };
}

const unsentLines = {x: 0, y: 0};  // a touch pad gives less than a line at a time

// The pane under the pointer, or the diagram for one that can't be scrolled that way.
function scrollByWheel(point, axis, pixels) {
  const vertical = axis == "y";
  const bars = chart.scrollBars.filter((bar) => bar.vertical == vertical);
  const beside = ({x, y}) => vertical ? {x, y: point.y} : {x: point.x, y};
  const bar = bars.find((one) => contains(one, beside(one))) ??
      bars.find((one) => one.pane == DIAGRAM) ?? (vertical ? null : bars[0]);
  if (!bar) return;

  unsentLines[axis] += pixels * LINES_PER_PAGE / bar.page;
  let lines = Math.trunc(unsentLines[axis]);
  unsentLines[axis] -= lines;
  if (lines == 0) return;
  const kind = `wheel ${axis} ${bar.pane}`;
  if (waiting.at(-1)?.kind == kind) lines += waiting.pop().lines;
  send(command("scroll", {pane: bar.pane, vertical, lines}, {kind, lines}));
}

function turnWheel(event) {
  if (event.ctrlKey) return;  // the browser zooms
  event.preventDefault();
  if (drag) return;
  hideTooltip();
  const unit = [1, 30, stage.clientHeight][event.deltaMode];
  const [x, y] = event.shiftKey ? [event.deltaX + event.deltaY, 0] : [event.deltaX, event.deltaY];
  scrollByWheel(pointOf(event), "x", x * unit);
  scrollByWheel(pointOf(event), "y", y * unit);
}

// ---- Drags. The server hears only of the press and the release.

let drag = null;  // may have move(point), release(event) and cancel()

const MOVES_SIDEWAYS = 1, MOVES_START = 2, MOVES_END = 4, MOVES_UP_AND_DOWN = 8,
      MOVES_TOP = 16, MOVES_BOTTOM = 32, KEEPS_SHAPE = 64;

function drawPhantom(described, way) {
  const by = (bits, distance) => described.modificationType & bits ? distance : 0;
  let width = Math.max(1, described.width + by(MOVES_END, way.x) - by(MOVES_START, way.x));
  let height = Math.max(1, described.height + by(MOVES_BOTTOM, way.y) - by(MOVES_TOP, way.y));
  // The edge that is held sets the size. Where none is held, it grows to both sides.
  let atStart = by(MOVES_START, 1), atTop = by(MOVES_TOP, 1);
  if (by(KEEPS_SHAPE, 1)) {
    const shape = described.width / described.height;
    if (by(MOVES_START | MOVES_END, 1)) height = width / shape;
    else width = height * shape;
    if (!by(MOVES_START | MOVES_END, 1)) atStart = 0.5;
    if (!by(MOVES_TOP | MOVES_BOTTOM, 1)) atTop = 0.5;
  }
  const x = described.x + by(MOVES_SIDEWAYS, way.x) + atStart * (described.width - width);
  const y = described.y + by(MOVES_UP_AND_DOWN, way.y) + atTop * (described.height - height);
  const {id, ...pane} = chart.panes.find((one) => one.id == described.pane) ??
      {x: 0, y: 0, width: chart.width, height: chart.height};
  setAttributes(phantomPane, pane);
  setAttributes(phantom, {x, y, width, height, visibility: "visible"});
}

// Along the edge that is dragged, or else from the press to the pointer.
function drawLine(cursor, from, to) {
  const [x1, y1, x2, y2] =
      ["col-resize", "ew-resize"].includes(cursor) ? [to.x, 0, to.x, chart.height] :
      ["row-resize", "ns-resize"].includes(cursor) ? [0, to.y, chart.width, to.y] :
                                                     [from.x, from.y, to.x, to.y];
  setAttributes(line, {x1, y1, x2, y2, visibility: "visible"});
}

function hideFeedback() {
  for (const figure of [phantom, line]) figure.setAttribute("visibility", "hidden");
}

function pressChart(event) {
  const from = pointOf(event);
  let to = from, begun = false, answer = null;
  let hasInfo = true;  // of the dates at which the bar would land
  const then = ({tooltip: info}) => {
    hasInfo = info != "";
    if (hasInfo && drag == self) showTooltip(info, to);
  };
  const askForInfo = () => {
    dropWaiting("hover");
    send(command("tooltip", to, {kind: "hover", then}));
  };
  const self = {
    move(pointer) {
      to = pointer;
      const way = {x: to.x - from.x, y: to.y - from.y};
      begun ||= !isNear(from, to);
      if (!begun || !answer?.interaction) return;
      surface.style.cursor = answer.cursor;
      if (answer.phantom) drawPhantom(answer.phantom, way);
      else drawLine(answer.cursor, from, to);
      if (hasInfo) askForInfo();
    },
    // The phantom stays until the picture shows the bar there. A drag that has come back to where
    // it began would be a click to the server.
    release(up) {
      const cmd = begun && isNear(from, pointOf(up)) ? "cancel" : "mouselup";
      send(command(cmd, pointerOf(up), {kind: "release", then: hideFeedback}));
    },
    cancel: () => send(command("cancel")),
  };
  const begin = (reply) => {
    answer = reply;
    if (drag == self) self.move(to);
  };
  send(command("mouseldown", pointerOf(event), {then: begin}));
  return self;
}

function endDrag() {
  drag = null;
  hideFeedback();
  hideTooltip();
}

function cancelDrag() {
  drag?.cancel?.();
  if (drag) endDrag();
}

function press(event) {
  if (event.button != 0 || !event.isPrimary) return;
  hideTooltip();
  cancelDrag();
  surface.setPointerCapture(event.pointerId);
  const bar = chart.scrollBars.find((one) => contains(one, pointOf(event)));
  drag = bar ? pressScrollBar(bar, pointOf(event)) : pressChart(event);
}

function release(event) {
  if (!event.isPrimary) return;
  hideTooltip();
  drag?.release?.(event);
  drag = null;
}

// ---- Cursor and tooltip

let pause = null;  // where the pointer rests; its timers do nothing once it has moved on

function hover(point) {
  hideTooltip();
  const self = pause = {since: performance.now()};
  const whileResting = (delay, action) => setTimeout(() => pause == self && action(), delay);
  const then = (reply) => {
    if (pause != self) return;
    surface.style.cursor = reply.cursor;
    const rest = self.since + TOOLTIP_DELAY - performance.now();
    if (reply.tooltip) whileResting(rest, () => showTooltip(reply.tooltip, point));
  };
  whileResting(CURSOR_DELAY, () => send(command("tooltip", point, {kind: "hover", then})));
}

function showTooltip(text, {x, y}) {
  tooltip.textContent = text;
  tooltip.hidden = false;
  const fitsBelow = y + 20 + tooltip.offsetHeight <= stage.clientHeight;
  tooltip.style.left = `${Math.max(0, Math.min(x, stage.clientWidth - tooltip.offsetWidth))}px`;
  tooltip.style.top = `${fitsBelow ? y + 20 : y - 8 - tooltip.offsetHeight}px`;
}

function hideTooltip() {
  pause = null;
  dropWaiting("hover");
  tooltip.hidden = true;
}

// ---- The editor. Each request but a hover carries its value, and closes it.

function showEditor(cell) {
  if (!cell && document.activeElement == editor) surface.focus();
  editor.hidden = !cell;
  if (!cell) return;
  Object.assign(editor.style, {
    left: `${cell.x}px`, top: `${cell.y}px`, width: `${cell.width}px`, height: `${cell.height}px`,
    textAlign: cell.align,
  });
  editor.wrap = cell.multiline ? "soft" : "off";
  editor.value = cell.text;
  // A date is edited in a longer form than its cell shows.
  const overhang = editor.scrollWidth - editor.clientWidth;
  if (overhang > 0) {
    const width = Math.min(cell.width + overhang + EDITOR_SLACK, chart.width - cell.x);
    editor.style.width = `${width}px`;
  }
  editor.focus();
  editor.select();
}

function typeInEditor(event) {
  if (event.isComposing) return;
  const breaksLine = event.shiftKey && chart.editor.multiline;
  if (event.key == "Escape") {
    showEditor(null);
    send({route: "request"});
  } else if (event.key == "Tab") {
    event.preventDefault();
    send(command("key", {key: 9, shift: event.shiftKey}));
  } else if (event.key == "Enter" && !breaksLine) {
    event.preventDefault();
    send(command("refresh"));
  }
}

// ---- Keys, by their Windows codes

const KEYS = {ArrowLeft: 37, ArrowUp: 38, ArrowRight: 39, ArrowDown: 40, F2: 113, F4: 115};
const KEYS_WITH_CONTROL = {...KEYS, c: 67, v: 86, x: 88};

function pressKey(event) {
  if (event.key == "Escape") return cancelDrag();
  const keys = keysOf(event);
  const name = event.key.length == 1 ? event.key.toLowerCase() : event.key;
  const key = (keys.control ? KEYS_WITH_CONTROL : KEYS)[name];
  if (!key || event.altKey || drag) return;
  event.preventDefault();
  hideTooltip();
  if (!event.repeat || waiting.length == 0) send(command("key", {key, ...keys}));
}

// ---- Dialogs. The server draws them too, and gets all that mouse and keys do meanwhile.

let isInDialog = false;
let idleTimer = 0;
let lastPress = null;

function switchHandlers(inDialog) {
  isInDialog = inDialog;
  Object.assign(surface, inDialog ? DIALOG_HANDLERS : CHART_HANDLERS);
  stage.classList.toggle("dialog", inDialog);
  for (const button of document.querySelectorAll("header button")) button.disabled = inDialog;
}

async function showDialog({imageUrl, idleIn}) {
  await showPicture(imageUrl);
  if (!isInDialog) {
    switchHandlers(true);
    endDrag();
    hideTooltip();
    showEditor(null);
    surface.style.cursor = "default";
    surface.focus();
  }
  clearTimeout(idleTimer);
  if (idleIn != null) idleTimer = setTimeout(() => sendInput("idle"), idleIn);
}

// The server has dropped all settings meanwhile.
function leaveDialog() {
  clearTimeout(idleTimer);
  switchHandlers(false);
  sendModeAndSize();
  fetchSavedFiles();
}

// What a dialog has saved becomes a download.
function fetchSavedFiles() {
  send({route: "saved", async take(response) {
    if (response.status == NO_CONTENT) return;
    const href = URL.createObjectURL(await response.blob());
    const download = decodeURIComponent(response.headers.get("File-Name"));
    Object.assign(document.createElement("a"), {href, download}).click();
    setTimeout(() => URL.revokeObjectURL(href), 60_000);
    fetchSavedFiles();
  }});
}

function sendInput(kind, fields = {}, event = {}) {
  const {shift, control} = keysOf(event);
  const held = {shift: +!!shift, control: +!!control, alt: +!!event.altKey};
  if (kind == "move" && waiting.at(-1)?.kind == kind) waiting.pop();
  send({route: "input", fields: {kind, ...held, ...fields}, kind, unless: () => !isInDialog});
}

function pressInDialog(event) {
  if (event.button != 0) return;
  surface.setPointerCapture(event.pointerId);
  const point = pointOf(event);
  const isSecond =
      lastPress && event.timeStamp - lastPress.time < DOUBLE_CLICK_TIME && isNear(lastPress, point);
  lastPress = isSecond ? null : {...point, time: event.timeStamp};
  sendInput(isSecond ? "doubleclick" : "press", point, event);
}

function typeInDialog(event) {
  if (BROWSER_KEYS.includes(event.key)) return;
  event.preventDefault();
  const isCommand = event.metaKey || event.ctrlKey != event.altKey;  // both are AltGr
  const isCharacter = [...event.key].length == 1 && !isCommand;
  if (!isCharacter || event.key == " ") sendInput("keydown", {key: event.keyCode}, event);
  if (isCharacter) sendInput("text", {text: event.key});
}

// ---- Wiring

const CHART_HANDLERS = {
  onpointerdown: press,
  onpointerup: release,
  onpointermove: (event) => drag ? drag.move(pointerOf(event)) : hover(pointOf(event)),
  onwheel: turnWheel,
  onkeydown: pressKey,
  onkeyup: null,
  // Its two clicks may have opened the editor.
  ondblclick: (event) =>
      send(command("doubleclick", pointerOf(event), {unless: () => !editor.hidden})),
  oncontextmenu(event) {
    event.preventDefault();
    if (drag) cancelDrag();
    else send(command("rightclick", pointerOf(event)));
  },
};

const DIALOG_HANDLERS = {
  onpointerdown: pressInDialog,
  onpointerup: (event) => sendInput("release", pointOf(event), event),
  onpointermove: (event) => sendInput("move", pointOf(event), event),
  onwheel(event) {
    if (event.ctrlKey) event.preventDefault();
    sendInput("wheel", {...pointOf(event), notches: Math.sign(event.deltaY)}, event);
  },
  onkeydown: typeInDialog,
  onkeyup: (event) => sendInput("keyup", {key: event.keyCode}, event),
  ondblclick: null,
  oncontextmenu(event) {
    event.preventDefault();
    sendInput("rightclick", pointOf(event), event);
  },
};

switchHandlers(false);
surface.onpointerleave = hideTooltip;
surface.onpointercancel = surface.onlostpointercapture = cancelDrag;
for (const button of document.querySelectorAll("#dialogs button")) {
  button.onclick = () => sendSetting("open", {dialog: button.value});
}
document.getElementById("elements").onchange = ({target}) => {
  sendSetting("open", {dialog: target.value});
  target.value = "";
  surface.focus();
};
editor.onkeydown = typeInEditor;
for (const button of modes.children) button.onclick = () => switchMode(button);
window.onresize = resize;
// The tabs of a browser share one chart, and another may have left it in its own mode.
window.onfocus = () => editor.hidden && !isInDialog && sendModeAndSize();

start();
