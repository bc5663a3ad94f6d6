// What the page says by itself. The first reply brings all of it in the visitor's language, so only
// what may be needed before is here.

export const firstTexts = () => ({
  unreachable: "The server can't be reached.",
  failed: "The request has failed.",
  close: "Close",
  missed: "Something else lies there by now, so nothing was done.",
  ended: "The chart had ended. This is a new one.",
  needsCookie:
      "The chart has ended, or this browser keeps no cookies. Please load the page again.",
});

// Writes the value into a text's place for it.
export const fill = (text, value) => text.replace("%1", () => value);
