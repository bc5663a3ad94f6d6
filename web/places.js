// Points are pixels of the page, from the picture's corner.

const DRAG_THRESHOLD = 4;

export const contains = (area, {x, y}) =>
    x >= area.x && x < area.x + area.width && y >= area.y && y < area.y + area.height;

export const isNear = (a, b) =>
    Math.max(Math.abs(a.x - b.x), Math.abs(a.y - b.y)) <= DRAG_THRESHOLD;

// More than 1 in a page that enlarges its parts.
export const scaleOf = (element) =>
    element.getBoundingClientRect().width / element.offsetWidth || 1;

// Of the screen, on one of the page. It changes with the browser's zoom, too.
export const pixelsOf = (element) =>
    element.ownerDocument.defaultView?.devicePixelRatio ?? 1;  // without one, its frame has gone

export const keysOf = (event) => ({shift: event.shiftKey, control: event.ctrlKey || event.metaKey});
