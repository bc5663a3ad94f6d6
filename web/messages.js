// What went wrong stays to be read until the visitor takes it away.

const MOST = 3;

export class Messages {
  #list;

  constructor(list) {
    this.#list = list;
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
    button.ariaLabel = "Close";
    button.onclick = () => message.remove();
    message.append(words, button);
    this.#list.append(message);
    while (this.#list.children.length > MOST) this.#list.firstChild.remove();
  }
}
