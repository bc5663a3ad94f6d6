// What went wrong stays to be read until the visitor takes it away.

export class Messages {
  #list; #texts;

  constructor(list, texts) {
    this.#list = list;
    this.#texts = texts;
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
    button.onclick = () => message.remove();
    message.append(words, button);
    this.#list.append(message);
    this.#list.scrollTop = this.#list.scrollHeight;
  }
}
