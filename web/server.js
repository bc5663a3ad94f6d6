// Takes what waits in the queue to the server, one batch at a time, and the replies to the chart.

import {Connection, Refusal} from "./connection.js";
import {Queue, hasValue} from "./queue.js";

const BUSY_AFTER = 300;
const PAUSE_BEFORE_REPEAT = 500;
const LONGEST_RESTART = 3000;  // of a server

const newName = () => Math.random().toString(36).slice(2);

// The same in all windows of a browser, and when they are loaded anew. Nothing where a page may not
// keep it.
function recogniseVisitor() {
  try {
    return localStorage.ganttVisitor ??= newName();
  } catch {
    return null;
  }
}

export class Server {
  #connection;
  #queue = new Queue();
  #isSending = false;
  #busyTimer = null;
  #question = null;  // the latest, while another one is under way
  #isAsking = false;
  #number = 0;  // of the latest batch
  #isCutOff = false;  // and the visitor has been told

  // `handlers` are
  //   page()                what it shows: {picture, hasEditor, hasDialog}, the first by its name
  //   take(reply, batch)    shows it
  //   takeFile(file)        in the place of a reply; the chart is asked for after it
  //   fail(refusal, lost)   these requests are lost: that under way, and all that waited
  //   lose(refusal, lost)   so is the control
  //   send(isSending)
  //   wait(isWaiting)       the visitor, for more than a moment
  //
  // Once `signal` is aborted, what waits is still sent, and the replies go to nobody.
  constructor({id, signal, texts, ...connection}, handlers) {
    Object.assign(this, {id, signal, texts, handlers});
    this.page = newName();  // several may show the same chart
    this.visitor = recogniseVisitor();
    this.#connection = new Connection({texts, ...connection});
  }

  send(request) {
    if (this.signal.aborted) return;
    this.#queue.add(request);
    this.#followWaiting();
    if (!this.#isSending) this.#sendAll();
  }

  get isBusy() { return this.#isSending; }
  get isIdle() { return this.#queue.isEmpty; }
  has(condition) { return this.#queue.has(condition); }
  awaited(condition) { return this.#queue.awaited(condition); }

  // A question changes nothing, so it waits for no one. Only the latest is worth an answer, and a
  // failure isn't worth a word.
  async ask(question) {
    this.#question = question;
    if (this.#isAsking) return;
    this.#isAsking = true;
    while (this.#question) {
      const {command, state, then} = this.#question;
      this.#question = null;
      try {
        const fields = this.#fieldsOf([{command, state}]);
        const {reply} = await this.#connection.post(fields, {showsChart: true});
        if (reply && !this.#question && !this.signal.aborted) then(reply);
      } catch (failure) {
        if (failure.isGone) this.#giveUp(failure, []);
      }
    }
    this.#isAsking = false;
  }

  forgetQuestion() { this.#question = null; }

  async #sendAll() {
    this.#isSending = true;
    this.handlers.send(true);
    const end = new AbortController();
    addEventListener("pagehide", () => this.#sendRest(), {signal: end.signal});
    for (;;) {
      const batch = this.#queue.next(this.handlers.page());
      this.#followWaiting();
      if (batch.length == 0) break;
      await this.#exchange(batch).catch((failure) => this.#giveUp(failure, batch));
    }
    end.abort();
    this.#isSending = false;
    if (!this.signal.aborted) this.handlers.send(false);
  }

  // The page goes, and waits for no reply. These have no number, as they may overtake the one that
  // is under way.
  #sendRest() {
    for (let batch; (batch = this.#queue.next(this.handlers.page())).length > 0;) {
      this.#connection.post(this.#fieldsOf(batch), {outlivesPage: true}).catch(() => {});
    }
  }

  async #exchange(batch) {
    const {picture} = this.handlers.page();
    const fields = {...this.#fieldsOf(batch), [`${this.id}.seen`]: picture,
                    [`${this.id}.number`]: ++this.#number};
    const {repeats} = batch[0].kind;
    const how = {mayTakeLong: !repeats, showsChart: picture != "",
                 outlivesPage: batch.some(hasValue)};
    const {reply, file} = await this.#post(fields, how, repeats);
    if (this.signal.aborted) return;
    if (file) this.handlers.takeFile(file);
    if (!reply) return;
    await this.handlers.take(reply, batch);
    for (const request of batch) request.then?.(reply);
  }

  // Once more, and again while the server may be starting anew.
  async #post(fields, how, repeats) {
    const start = performance.now();
    for (let isFirst = true;; isFirst = false) {
      try {
        const answer = await this.#connection.post(fields, how);
        this.#isCutOff = false;
        return answer;
      } catch (failure) {
        if (!failure.isLost || !repeats) throw failure;
        const isOver = this.#isCutOff || performance.now() - start > LONGEST_RESTART;
        if (isOver && !isFirst) {
          this.#isCutOff = true;
          throw failure;
        }
      }
      await new Promise((resolve) => setTimeout(resolve, PAUSE_BEFORE_REPEAT));
    }
  }

  // The second command and all further ones have a number behind their names.
  #fieldsOf(batch) {
    const fields = {...batch[0].fields};
    const add = (values, number, part = this.id) => {
      for (const [name, value] of Object.entries(values)) {
        const text = typeof value == "boolean" ? Number(value) : value;
        if (text == null) continue;
        if (typeof text == "object") add(text, number, `${part}.${name}`);
        else fields[`${part}.${name}${number > 1 ? `.${number}` : ""}`] = text;
      }
    };
    add({page: this.page, visitor: this.visitor, ...batch[0].state}, 1);
    batch.forEach(({command}, index) => add(command, index + 1));
    return fields;
  }

  #giveUp(failure, batch) {
    if (this.signal.aborted) return;
    if (!(failure instanceof Refusal)) {
      reportError(failure);
      failure = new Refusal(this.texts.failed);
    }
    this.handlers[failure.isGone ? "lose" : "fail"](failure, [...batch, ...this.#queue.clear()]);
  }

  #followWaiting() {
    const isWaiting = this.#queue.awaited(({kind}) => !kind.isSilent) != null;
    if (isWaiting == (this.#busyTimer != null)) return;
    clearTimeout(this.#busyTimer);
    this.#busyTimer = isWaiting ? setTimeout(() => this.handlers.wait(true), BUSY_AFTER) : null;
    if (!isWaiting && !this.signal.aborted) this.handlers.wait(false);
  }
}
