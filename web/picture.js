// The picture that the visitor has before him.

import {contains, pixelsOf, scaleOf} from "./places.js";

const REACTION_TIME = 500;

const namesAt = (places, point) =>
    places.filter((place) => contains(place, point)).map(({name}) => name).join(" ");

function decode({png}) {
  const bytes = Uint8Array.from(atob(png), (byte) => byte.charCodeAt(0));
  return createImageBitmap(new Blob([bytes], {type: "image/png"}));
}

export class Picture {
  name = "";  // by which the server knows it; empty before the first
  format = null;  // {width, height, ratio} of the chart in it, as the page has asked for it
  #canvas;
  #places = [];  // with names by which any server knows what lies there
  #former = {until: 0};  // which has changed a moment ago

  constructor(canvas) {
    this.#canvas = canvas;
  }

  get #isNoticed() { return performance.now() >= this.#former.until; }

  // Where the bar ("b") or the row ("r") lies that he sees there, if any.
  findPlace(kind, point) {
    return this.#places.find((place) => place.name.startsWith(kind) && contains(place, point));
  }

  // What the visitor has seen where he clicks now. Nobody notices in time that another row has
  // moved up. But he may be quick to go on where a group has been folded, so the server hears of
  // both.
  seenAt(point) {
    const latest = namesAt(this.#places, point);
    if (this.#isNoticed) return {picture: this.name, there: latest};
    return {picture: this.#former.name, there: namesAt(this.#former.places, point), latest};
  }

  // Without new places those of the former picture hold. Who watches them move means the new one at
  // once.
  replaceBy(name, places, isWatched) {
    if (name == this.name) return;
    if (isWatched) {
      this.#former.until = 0;
    } else if (this.#isNoticed) {
      const until = performance.now() + REACTION_TIME;
      this.#former = {name: this.name, places: this.#places, until};
    }
    this.name = name;
    this.#places = places ?? this.#places;
  }

  // Draws what has changed over the rest, which is there already. Under a ratio of 200 percent, two
  // pixels of the picture lie on one of the page. Answers whether it was of use.
  async draw({width, height, parts}, ratio, mayBePart) {
    const drawn = await Promise.all(parts.map(decode));
    const canvas = this.#canvas;
    const isWhole = drawn[0].width == width && drawn[0].height == height;
    if (!isWhole && !mayBePart) return false;
    if (canvas.width != width || canvas.height != height) Object.assign(canvas, {width, height});
    Object.assign(canvas.style, {width: `${width * 100 / ratio}px`,
                                 height: `${height * 100 / ratio}px`});
    this.#alignToScreen();
    const context = canvas.getContext("2d", {alpha: false});
    parts.forEach(({x, y}, index) => {
      context.drawImage(drawn[index], x, y);
      drawn[index].close();
    });
    return true;
  }

  // Where a page is zoomed, the box may begin between two pixels of the screen. The browser would
  // blur all that is in it.
  #alignToScreen() {
    const {style} = this.#canvas;
    style.translate = "none";
    const {x, y} = this.#canvas.getBoundingClientRect();
    const pixels = pixelsOf(this.#canvas), scale = scaleOf(this.#canvas);
    const rest = (place) => (Math.round(place * pixels) / pixels - place) / scale;
    style.translate = `${rest(x)}px ${rest(y)}px`;
  }
}
