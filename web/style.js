// How a chart looks. All charts of a document share one sheet.

const rules = `
:host {
  display: block;
  min-height: 0;
}

/* What a page gives all texts in it stays outside. */
.chart {
  all: initial;
  display: block;
  position: relative;
  width: 100%;
  height: 100%;
  overflow: clip;
  contain: strict;
  contain-intrinsic-height: 400px;  /* where nothing says how high the box is */
  background: white;
  color: #1f2933;
  color-scheme: light;
  font: 13px Arial, "Liberation Sans", sans-serif;
  text-align: start;
}
.chart > * {
  position: absolute;
  box-sizing: border-box;
}
.chart [hidden] { display: none; }

.surface, .feedback {
  inset: 0;
  width: 100%;
  height: 100%;
}
.surface {
  outline: none;
  touch-action: pan-y pinch-zoom;  /* where the chart has no use for the finger */
  user-select: none;
  -webkit-touch-callout: none;
}
.surface:focus-visible::after {
  position: absolute;
  inset: 0;
  border: 2px solid #3e7cb1;
  content: "";
  pointer-events: none;
}
canvas { display: block; }
canvas, .feedback, .tooltip, .busy { pointer-events: none; }

/* A dialog may be larger than the chart. All of it takes clicks. Its places count from the left,
   also in a page that runs from right to left. */
.chart.dialog {
  overflow: auto;
  direction: ltr;
}
.dialog .surface {
  width: max-content;
  height: max-content;
}

.phantom {
  fill: #3e7cb1;
  fill-opacity: 0.4;
  stroke: #3e7cb1;
}
.line {
  stroke: #1f2933;
  translate: 0.5px 0.5px;
}

.editor {
  align-content: center;
  overflow: hidden;
  margin: 0;
  padding: 0 5px;
  border: 2px solid #3e7cb1;
  outline: none;
  background: white;
  color: inherit;
  font: inherit;
  font-size: 11.5px;  /* as in the tables of the built-in look */
  resize: none;
}

.expected, .away {
  opacity: 0;
  pointer-events: none;
}

.opener {
  width: 24px;
  padding: 0;
  border: none;
  background: #3e7cb1;
  color: white;
  font: inherit;
  cursor: pointer;
}
.opener::before { content: "▾"; }

.calendar {
  position: fixed;
  inset: auto;
  width: 268px;
  padding: 8px;
  border: 1px solid #b9c4d0;
  border-radius: 4px;
  background: white;
  color: inherit;
  box-shadow: 0 2px 8px #1f293355;
}
.calendar button {
  height: 32px;
  padding: 0;
  border: none;
  border-radius: 4px;
  background: none;
  color: inherit;
  font: inherit;
  cursor: pointer;
}
.calendar button:hover { background: #e6eef5; }
.calendar button:focus {
  outline: none;
  background: #3e7cb1;
  color: white;
}
.month {
  display: grid;
  grid-template-columns: 36px 1fr 36px;
  align-items: center;
  font-weight: bold;
  text-align: center;
}
.days {
  display: grid;
  grid-template-columns: repeat(7, 36px);
  align-items: center;
  text-align: center;
}
.days span, .days .beside { color: #66788a; }
.days span { font-size: 11px; }

/* Where the dialog has its caret. It is seen while letters are put together. */
.typing {
  width: 200px;
  padding: 0;
  border: none;
  outline: none;
  background: white;
  color: inherit;
  font: inherit;
  resize: none;
  white-space: pre;
  opacity: 0;
  pointer-events: none;
}
.typing.composing { opacity: 1; }

/* A phone enlarges the whole page around a field with smaller letters. */
@media (pointer: coarse) {
  .editor, .typing { font-size: 16px; }
}

/* Only for who listens to the page. */
.status {
  width: 1px;
  height: 1px;
  overflow: hidden;
  clip-path: inset(50%);
}

.tooltip {
  width: max-content;
  max-width: 320px;
  padding: 6px 8px;
  border-radius: 4px;
  background: #1f2933;
  color: white;
  line-height: 1.4;
  white-space: pre-wrap;
  unicode-bidi: plaintext;  /* an English text in a Hebrew page keeps its order */
}

/* Seen only where the visitor's system sets all colours. */
.tooltip, .message { outline: 1px solid transparent; }

.busy {
  inset: 0 0 auto;
  height: 3px;
  background: linear-gradient(90deg, transparent, #3e7cb1, transparent) 0 / 30% 100% no-repeat;
  animation: busy 1s linear infinite;
}
@keyframes busy {
  from { background-position: -50% 0; }
  to { background-position: 150% 0; }
}

.messages {
  inset-inline-end: 8px;
  bottom: 16px;
  display: grid;
  gap: 4px;
  max-width: min(480px, calc(100% - 16px));
  max-height: calc(100% - 24px);
  overflow-y: auto;
}
.messages.above {
  top: 16px;
  bottom: auto;
}
.message {
  display: flex;
  gap: 8px;
  align-items: start;
  padding: 8px;
  padding-inline-start: 12px;
  border-radius: 4px;
  border-inline-start: 4px solid #b42318;
  background: white;
  box-shadow: 0 2px 8px #1f293355;
  line-height: 20px;
  overflow-wrap: anywhere;
  white-space: pre-wrap;
}
.message span {
  flex: 1;
  unicode-bidi: plaintext;
}
.message button {
  width: 20px;
  height: 20px;
  padding: 0;
  border: none;
  background: none;
  color: inherit;
  font: inherit;
  cursor: pointer;
}

/* On paper, all that is in sight on the screen. */
@media print {
  canvas {
    width: 100% !important;
    height: 100% !important;
    object-fit: contain;
    object-position: top;
  }
  .chart > :not(.surface), .surface::after { display: none; }
}
`;

const sheets = new WeakMap();

export function sheetOf(document) {
  if (!sheets.has(document)) {
    const sheet = new document.defaultView.CSSStyleSheet();
    sheet.replaceSync(rules);
    sheets.set(document, sheet);
  }
  return sheets.get(document);
}
