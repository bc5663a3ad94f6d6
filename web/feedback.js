// What moves with the pointer during a drag, over the picture: the phantom of a bar, or a line.

const MOVES_SIDEWAYS = 1, MOVES_START = 2, MOVES_END = 4, MOVES_UP_AND_DOWN = 8,
      MOVES_TOP = 16, MOVES_BOTTOM = 32, KEEPS_SHAPE = 64;
const HEIGHT_OF_NEW_BAR = 18;

export const movesAlong = ({modificationType}) =>
    (modificationType & (MOVES_SIDEWAYS | MOVES_START | MOVES_END)) != 0;
export const movesAcross = ({modificationType}) =>
    (modificationType & (MOVES_UP_AND_DOWN | MOVES_TOP | MOVES_BOTTOM)) != 0;

function setAttributes(element, attributes) {
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value);
}

export class Feedback {
  #pane; #phantom; #line;
  #others = [];  // the phantoms of the bars that go along

  constructor({pane, phantom, line}) {
    this.#pane = pane;
    this.#phantom = phantom;
    this.#line = line;
  }

  // `way` is that of the pointer since the press, and `pane` where the phantom is to be seen.
  drawPhantom(described, way, pane) {
    const {others} = described;
    this.#clipTo(pane);
    this.#place(this.#phantom, described, way, pane);
    while (this.#others.length < others.length) {
      this.#others.push(this.#pane.appendChild(this.#phantom.cloneNode()));
    }
    others.forEach((other, number) => {
      this.#place(this.#others[number], {...described, ...other}, way, pane);
    });
  }

  #place(phantom, described, way, pane) {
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
    const x = pane.x + described.x + by(MOVES_SIDEWAYS, way.x) + atStart * (described.width - width);
    const y = pane.y + described.y + by(MOVES_UP_AND_DOWN, way.y) + atTop * (described.height - height);
    setAttributes(phantom, {x, y, width, height, visibility: "visible"});
  }

  // A bar that is about to be made.
  drawNewBar(from, to, pane) {
    const x = Math.min(from.x, to.x), width = Math.max(1, Math.abs(to.x - from.x));
    this.#clipTo(pane);
    setAttributes(this.#phantom, {x, y: from.y - HEIGHT_OF_NEW_BAR / 2, width,
                                  height: HEIGHT_OF_NEW_BAR, visibility: "visible"});
  }

  // Along the edge that is dragged, or else from the press to the pointer.
  drawLine(cursor, from, to, pane) {
    const {x, y, width, height} = pane;
    const [x1, y1, x2, y2] =
        ["col-resize", "ew-resize"].includes(cursor) ? [to.x, y, to.x, y + height] :
        ["row-resize", "ns-resize"].includes(cursor) ? [x, to.y, x + width, to.y] :
                                                       [from.x, from.y, to.x, to.y];
    this.#clipTo(pane);
    setAttributes(this.#line, {x1, y1, x2, y2, visibility: "visible"});
  }

  // Figures go by the corner of the picture.
  #clipTo({x, y, width, height}) {
    setAttributes(this.#pane, {x, y, width, height, viewBox: `${x} ${y} ${width} ${height}`});
  }

  hide() {
    for (const figure of [this.#phantom, this.#line, ...this.#others]) {
      figure.setAttribute("visibility", "hidden");
    }
  }
}
