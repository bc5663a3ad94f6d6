// What went wrong stays to be read until the visitor takes it away.

export class Messages {
  #list; #texts; #surface;

  // The surface of the chart gets the focus when the last one has gone.
  constructor(list, texts, surface) {
    this.#list = list;
    this.#texts = texts;
    this.#surface = surface;
  }

  add(text) {
    for (const old of this.#list.children) {
      if (old.firstChild.textContent == text) old.remove();
    }
    const message = document.createElement("div");
    message.className = "message";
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
  }

  #remove(message) {
    const hadFocus = message.matches(":focus-within");
    message.remove();
    const next = this.#list.querySelector("button") ?? this.#surface;
    if (hadFocus) next.focus({preventScroll: true});
  }
}
