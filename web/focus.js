// Where the visitor's keys go.

// A page can't look into one of another site around it, and then takes him to have gone on there.
function isInOtherWindow({defaultView}) {
  try {
    return !defaultView.top.document.hasFocus();
  } catch {
    return false;
  }
}

// They go into this document, now or when he comes back to the window.
const isAddressed = (document) => document.hasFocus() || isInOtherWindow(document);

// Into the chart around this element.
export function isChartFocused(element) {
  return element.getRootNode().activeElement != null && isAddressed(element.ownerDocument);
}

// Into no part of the page around it.
export function isNothingFocused({ownerDocument}) {
  return ownerDocument.activeElement == ownerDocument.body && isAddressed(ownerDocument);
}
