// What a chart consists of in its box, one over the other.

const HTML = "http://www.w3.org/1999/xhtml", SVG = "http://www.w3.org/2000/svg";

function make(parent, tag, attributes = {}, namespace = HTML) {
  const element = parent.ownerDocument.createElementNS(namespace, tag);
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value);
  return parent.appendChild(element);
}

function makeFeedback(stage) {
  const svg = make(stage, "svg", {class: "feedback", "aria-hidden": true}, SVG);
  const pane = make(svg, "svg", {}, SVG);
  return {
    pane,
    phantom: make(pane, "rect", {class: "phantom", visibility: "hidden"}, SVG),
    line: make(pane, "line", {class: "line", visibility: "hidden"}, SVG),
  };
}

export function makeElements(root, label) {
  const stage = make(root, "div", {class: "chart"});
  const surface = make(stage, "div",
                       {class: "surface", tabindex: 0, role: "application", "aria-label": label});
  const plain = {dir: "auto", spellcheck: false, autocomplete: "off", hidden: ""};
  return {
    stage,
    surface,
    canvas: make(surface, "canvas", {"aria-hidden": true, width: 0, height: 0}),
    feedback: makeFeedback(stage),
    cell: {
      field: make(stage, "textarea", {class: "editor", ...plain}),
      button: make(stage, "button", {class: "opener", tabindex: -1, hidden: ""}),
      calendar: make(stage, "div", {class: "calendar", role: "dialog", popover: "auto"}),
    },
    typing: make(stage, "textarea", {class: "typing", autocapitalize: "off",
                                     "aria-labelledby": "status", ...plain}),
    tooltip: make(stage, "div", {class: "tooltip", role: "tooltip", hidden: ""}),
    status: make(stage, "div", {class: "status", id: "status", role: "status"}),
    busy: make(stage, "div", {class: "busy", hidden: ""}),
    messages: make(stage, "div", {class: "messages", role: "alert", "aria-atomic": false}),
  };
}
