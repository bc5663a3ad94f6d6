// The cursor, and the tool tip where the pointer rests.

const CURSOR_DELAY = 60;
const TOOLTIP_DELAY = 500;

export class Hover {
  #view; #tooltip;
  #pause = null;  // where the pointer rests; its timers do nothing once it has moved on

  constructor(view, tooltip) {
    this.#view = view;
    this.#tooltip = tooltip;
  }

  // Since the last press or release.
  get isResting() { return this.#pause != null; }

  rest(point) {
    this.hide();
    const pause = this.#pause = {since: performance.now()};
    const whileResting = (delay, action) => setTimeout(() => {
      if (this.#pause == pause) action();
    }, delay);
    const answer = ({cursor, tooltip}) => {
      if (this.#pause != pause) return;
      this.#view.surface.style.cursor = cursor;
      const left = pause.since + TOOLTIP_DELAY - performance.now();
      if (tooltip) whileResting(left, () => this.show(tooltip, point));
    };
    whileResting(CURSOR_DELAY, () => this.#view.ask(point, answer));
  }

  show(text, {x, y}) {
    const {clientWidth, clientHeight} = this.#view.stage;
    this.#tooltip.textContent = text;
    this.#tooltip.hidden = false;
    const {offsetWidth, offsetHeight, style} = this.#tooltip;
    const fitsBelow = y + 20 + offsetHeight <= clientHeight;
    style.left = `${Math.max(0, Math.min(x, clientWidth - offsetWidth))}px`;
    style.top = `${fitsBelow ? y + 20 : Math.max(0, y - 8 - offsetHeight)}px`;
  }

  hide() {
    this.#pause = null;
    this.#view.forgetQuestion();
    this.#tooltip.hidden = true;
  }
}
