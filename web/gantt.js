// A Gantt chart in a box of a page. The server lays it out and draws it.
//
//   import {GanttChart} from "/gantt/gantt.js";
//   const chart = new GanttChart(document.getElementById("plan"), {url: "/chart", label: "House"});
//   chart.mode = "link";  // select, create, link, unlink or delete
//
// The last needs SetInteractionModeByPageAllowed on the server.
//
// The box says how large it is, and gets these events:
//
//   gantt-change   a reply has come, which is its `detail`; with a `dialog` while one is open
//   gantt-message  {text}: what went wrong; preventDefault() keeps the chart from showing it
//   gantt-busy     {isBusy}: an answer takes longer than a moment, or has come
//   gantt-file     {name, blob}: a download; preventDefault() leaves it to the page

import {keepKeys, typeInChart, typeInEditor} from "./keyboard.js";
import {kinds} from "./kinds.js";
import {sheet} from "./style.js";
import {View} from "./view.js";

export class GanttChart {
  #box; #view;
  #end = new AbortController();
  #observer = new ResizeObserver(([{contentRect}]) => {
    this.#view.resize(contentRect.width, contentRect.height);
  });

  // `url` takes all that the chart posts, `id` is that of the control, and `fetch` may be the
  // page's own, for its tokens. Why the server refuses something is shown if it is plain text.
  constructor(box, {url, id = "gantt", label = "Gantt chart", mode, fetch}) {
    if (box.ganttChart) throw new Error("This box has a chart already.");
    box.ganttChart = this;
    this.#box = box;
    const root = box.shadowRoot ?? box.attachShadow({mode: "open"});
    root.adoptedStyleSheets = [sheet];
    const {signal} = this.#end;
    this.#view = new View(root, {
      url: new URL(url, document.baseURI), id, label, signal,
      fetch: (...request) => (fetch ?? window.fetch)(...request),
    }, (type, detail) => this.#tell(type, detail));
    this.#view.mode = mode;
    this.#listen(signal);
    this.#followSize();
  }

  // What the mouse does. Without one it is up to the server.
  get mode() { return this.#view.mode; }
  set mode(mode) { this.#view.mode = mode; }

  // Shows what has changed on the server. What the visitor is doing goes on.
  refresh() { this.#view.refresh(); }

  // Posts fields of the host's own together with those of the chart, and shows the reply. What is
  // being typed into a cell is stored before.
  request(fields) { this.#view.request(fields); }

  // What is being typed into a cell is stored before.
  destroy() {
    this.#leaveEditor();
    this.#end.abort();
    this.#observer.disconnect();
    this.#view.hover.hide();
    this.#view.dialogs.close();
    this.#box.shadowRoot.replaceChildren();
    delete this.#box.ganttChart;
  }

  #tell(type, detail) {
    if (this.#end.signal.aborted) return false;
    const event = new CustomEvent(type, {detail, bubbles: true, cancelable: true});
    return this.#box.dispatchEvent(event);
  }

  // A window that moves to another screen, or is zoomed, may leave the box its size.
  #followSize() {
    this.#observer.observe(this.#box);  // which tells it now, too
    matchMedia(`(resolution: ${devicePixelRatio}dppx)`).addEventListener(
        "change", () => this.#followSize(), {once: true, signal: this.#end.signal});
  }

  #listen(signal) {
    const view = this.#view;
    const {surface, pointer, scrolling, dialogs} = view;
    const on = (target, type, inChart, inDialog) => target.addEventListener(type, (event) => {
      (dialogs.isOpen ? inDialog : inChart)?.(event);
    }, {signal, passive: false});

    on(surface, "pointerdown", (event) => pointer.press(event), (event) => dialogs.press(event));
    on(surface, "pointermove", (event) => pointer.move(event), (event) => dialogs.move(event));
    on(surface, "pointerup", (event) => pointer.release(event), (event) => dialogs.release(event));
    on(surface, "pointerleave", () => view.hover.hide());
    on(surface, "pointercancel", () => pointer.cancel(), () => dialogs.cancel());
    on(surface, "lostpointercapture", () => pointer.cancel());
    on(surface, "mousedown", null, (event) => event.preventDefault());  // it would take the focus
    const keepFinger = (event, isKept) => {
      if (event.cancelable && event.touches.length == 1 && isKept) event.preventDefault();
    };
    on(surface, "touchmove",
       (event) => keepFinger(event, pointer.keepsFromPage(view.pointOf(event.touches[0]))),
       (event) => keepFinger(event, true));
    on(surface, "dblclick", (event) => pointer.doubleClick(event));
    // Android tells of a finger that rests as of a right click, too.
    let isFinger = false;
    const pressRight = (target) => (event) => {
      event.preventDefault();
      if (!isFinger) target.rightClick(event);
    };
    surface.addEventListener("pointerdown", ({pointerType}) => isFinger = pointerType == "touch",
                             {signal});
    on(surface, "contextmenu", pressRight(pointer), pressRight(dialogs));
    on(surface, "wheel", (event) => {
      if (pointer.isDragging) return event.preventDefault();
      view.hover.hide();
      scrolling.turnWheel(event);
    }, (event) => dialogs.turnWheel(event));
    on(surface, "keydown", (event) => typeInChart(view, event));

    keepKeys(view.stage, surface, signal);

    // Typed text is stored when the visitor goes on elsewhere in the page, but not when he only
    // looks into another window.
    on(view.editor.field, "keydown", (event) => typeInEditor(view, event));
    on(view.stage, "focusout", ({relatedTarget}) => {
      if (relatedTarget && !view.editor.owns(relatedTarget)) this.#leaveEditor();
    });
    on(document, "pointerdown", (event) => {
      if (!event.composedPath().includes(surface.parentNode)) this.#leaveEditor();
    });
    on(window, "beforeunload", (event) => view.hasUnsentText && event.preventDefault());
    on(window, "pageshow", (event) => event.persisted && view.lookAgain());
    on(window, "online", () => view.lookAgain());
    on(document, "visibilitychange", () => {
      if (document.visibilityState == "visible") view.lookAgain();
    });
  }

  #leaveEditor() {
    if (this.#view.editor.isWanted) this.#view.send(kinds.store, {cmd: "refresh"});
  }
}
