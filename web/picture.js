// The picture that the visitor has before him.

const REACTION_TIME = 500;

function decode({png}) {
  const bytes = Uint8Array.from(atob(png), (byte) => byte.charCodeAt(0));
  return createImageBitmap(new Blob([bytes], {type: "image/png"}));
}

export class Picture {
  name = "";  // by which the server knows it; empty before the first
  format = null;  // {width, height, ratio} of the chart in it, as the page has asked for it
  #canvas;
  #former = {name: "", until: 0};  // which a click has changed a moment ago

  constructor(canvas) {
    this.#canvas = canvas;
  }

  // Where the visitor has seen what he clicks now. Nobody notices in time that another row has
  // moved up: who clicks again means what was there.
  get nameForClick() {
    return performance.now() < this.#former.until ? this.#former.name : this.name;
  }

  rename(name, isByClick) {
    if (name == this.name) return;
    const now = performance.now();
    if (!isByClick) {
      this.#former.until = 0;
    } else if (now >= this.#former.until) {
      this.#former = {name: this.name, until: now + REACTION_TIME};
    }
    this.name = name;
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
    const context = canvas.getContext("2d", {alpha: false});
    parts.forEach(({x, y}, index) => {
      context.drawImage(drawn[index], x, y);
      drawn[index].close();
    });
    return true;
  }
}
