// A host may send a file in the place of a reply: one that a dialog has saved, or that its own
// request has asked for.

const LONGEST_READING = 60_000;

export function nameOf(headers) {
  const disposition = headers.get("Content-Disposition");
  const [, plain = "chart"] = disposition.match(/filename="?([^";]+)/i) ?? [];
  const [, encoded] = disposition.match(/filename\*=UTF-8''([^;]+)/i) ?? [];
  return encoded ? decodeURIComponent(encoded) : plain;
}

export function download(name, blob) {
  const href = URL.createObjectURL(blob);
  Object.assign(document.createElement("a"), {href, download: name}).click();
  setTimeout(() => URL.revokeObjectURL(href), LONGEST_READING);
}
