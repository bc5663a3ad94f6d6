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

import {isChartFocused} from "./focus.js";
import {isCharacter, keepKeys, typeInChart, typeInEditor} from "./keyboard.js";
import {sheetOf} from "./style.js";
import {View} from "./view.js";

const PAUSE_BETWEEN_LOOKS = 250;

export class GanttChart {
  #box; #view;
  #end = new AbortController();
  #observer = new ResizeObserver(([{contentRect}]) => {
    this.#view.resize(contentRect.width, contentRect.height);
  });
  #look;  // now and then, at the pixels of the screen

  // `url` takes all that the chart posts, `id` is that of the control, and `fetch` may be the
  // page's own, for its tokens. Why the server refuses something is shown if it is plain text.
  constructor(box, {url, id = "gantt", label = "Gantt chart", mode, fetch}) {
    if (box.ganttChart) throw new Error("This box has a chart already.");
    box.ganttChart = this;
    this.#box = box;
    const root = box.shadowRoot ?? box.attachShadow({mode: "open"});
    root.adoptedStyleSheets = [sheetOf(box.ownerDocument)];
    const {signal} = this.#end;
    this.#view = new View(root, {
      url: new URL(url, document.baseURI), id, label, signal,
      fetch: (...request) => (fetch ?? window.fetch)(...request),
    }, (type, detail) => this.#tell(type, detail));
    this.#view.mode = mode;
    this.#listen(signal);
    this.#observer.observe(box);  // which tells its size now, too
    // An animation of the page may enlarge the box, or its window move to another screen. No event
    // tells of all that.
    this.#look = setInterval(() => this.#view.keepSharp(), PAUSE_BETWEEN_LOOKS);
  }

  // What the mouse does. Without one it is up to the server.
  get mode() { return this.#view.mode; }
  set mode(mode) { this.#view.mode = mode; }

  // Shows what has changed on the server. What the visitor is doing goes on.
  refresh() { this.#view.refresh(); }

  // Posts fields of the host's own together with those of the chart, and shows the reply. What is
  // being typed into a cell is stored before.
  request(fields) { this.#view.request(fields); }

  // Belongs before the removal of the box. What is being typed into a cell is stored.
  destroy() {
    this.#view.goElsewhere();
    this.#end.abort();
    this.#observer.disconnect();
    clearInterval(this.#look);
    this.#view.pointer.forget();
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

  #listen(signal) {
    const view = this.#view;
    const {stage, surface, pointer, scrolling, dialogs} = view;
    const document = this.#box.ownerDocument, window = document.defaultView;  // maybe of a frame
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
    on(surface, "focus", null, () => dialogs.focus());
    surface.draggable = true;  // or else what lies around it could be dragged by a bar
    on(surface, "dragstart", (event) => event.preventDefault());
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
      if (!pointer.canScroll) return event.preventDefault();
      view.hover.hide();
      scrolling.turnWheel(event);
    }, (event) => dialogs.turnWheel(event));
    on(surface, "keydown", (event) => typeInChart(view, event));
    // Records from elsewhere, as lines of a data file.
    const isOfRecords = ({dataTransfer}) => dataTransfer.types.includes("text/csv");
    on(surface, "dragover", (event) => isOfRecords(event) && event.preventDefault());
    on(surface, "drop", (event) => isOfRecords(event) && pointer.drop(event));

    keepKeys(stage, surface, signal);

    // Typed text is stored when the visitor goes on elsewhere in the page, but not when he only
    // looks into another window. The browser tells only afterwards in which of them he is.
    on(view.editor.field, "keydown", (event) => typeInEditor(view, event));
    on(stage, "focusout", ({relatedTarget}) => {
      if (relatedTarget && !view.editor.owns(relatedTarget)) view.goElsewhere();
      else if (!relatedTarget) setTimeout(() => isChartFocused(stage) || view.goElsewhere());
    });
    // Around a closed shadow root, the path of an event doesn't tell whether it was in the chart.
    let latestInChart = null;
    for (const type of ["pointerdown", "keydown"]) {
      on(stage, type, (event) => latestInChart = event);
    }
    on(document, "pointerdown", (event) => event == latestInChart || view.goElsewhere());
    on(document, "keydown", (event) => {
      if (event != latestInChart && isCharacter(event)) view.stopWaiting();
    });
    on(window, "pagehide", () => view.goElsewhere());
    on(window, "beforeunload", (event) => view.hasUnsentText && event.preventDefault());
    on(window, "pageshow", (event) => {
      if (!event.persisted) return;
      view.closeEditor();
      view.lookAgain();
    });
    on(window, "online", () => view.lookAgain());
    on(document, "visibilitychange", () => {
      if (document.visibilityState == "visible") view.lookAgain();
    });
  }
}
