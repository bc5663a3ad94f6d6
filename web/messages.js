// What went wrong stays to be read until it is over, or the visitor takes it away.

export class Messages {
  #list; #texts; #surface; #field; #tell;
  #told = new Map();  // by what it is about: what is said only once until it is over

  // The surface of the chart gets the focus when the last one has gone. The field, in which the
  // visitor types, stays to be seen. `tell(text)` answers false when the page shows it by itself.
  constructor(list, texts, {surface, field}, tell) {
    this.#list = list;
    this.#texts = texts;
    this.#surface = surface;
    this.#field = field;
    this.#tell = tell;
  }

  // `about` names what must come right for this to be over; it takes the place of what was said
  // about the same.
  add(text, about) {
    for (const old of [...this.#list.children]) {
      if (old.firstChild.textContent == text || (about && old.about == about)) old.remove();
    }
    if (!this.#tell(text)) return;
    const message = document.createElement("div");
    Object.assign(message, {className: "message", about});
    const words = document.createElement("span");
    words.textContent = text;
    const button = document.createElement("button");
    button.textContent = "×";
    button.ariaLabel = this.#texts.close;
    button.onmousedown = (event) => event.preventDefault();  // whoever is typing goes on
    button.onclick = () => this.#remove(message);
    message.append(words, button);
    this.#list.append(message);
    this.#list.scrollTop = this.#list.scrollHeight;
    this.#makeWay();
  }

  #makeWay() {
    const list = this.#list;
    list.classList.remove("above");
    const field = this.#field.getBoundingClientRect();
    const {top, left, right} = list.getBoundingClientRect();
    const isCovered = field.bottom > top && field.left < right && field.right > left;
    list.classList.toggle("above", isCovered);
  }

  addOnce(text, about) {
    if (this.#told.get(about) != text) this.add(text, about);
    this.#told.set(about, text);
  }

  // That has come right.
  settle(about) {
    this.#told.delete(about);
    for (const message of [...this.#list.children]) {
      if (about != null && message.about == about) this.#remove(message);
    }
  }

  // False when there is none.
  removeLatest() {
    const latest = this.#list.lastElementChild;
    if (latest) this.#remove(latest);
    return latest != null;
  }

  #remove(message) {
    const hadFocus = message.matches(":focus-within");
    message.remove();
    const next = this.#list.querySelector("button") ?? this.#surface;
    if (hadFocus) next.focus({preventScroll: true});
  }
}
