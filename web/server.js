// Takes what the visitor does to the server, one request at a time and in his order. What gathers
// meanwhile goes together as the next, so that a quick hand doesn't wait for each step.
//
// A request has
//   command   {cmd, x, …}
//   state     what the visitor had before him: fields that count for all commands of a request
// and may have
//   fields    of the host, with their full names
//   kind      by which it is found again while it waits
//   unless()  asked when its turn comes, after all replies to what was done before
//   then()    gets the reply, once the chart shows it
//   endsDrag, opensEditor  say what the visitor expects

const MOST_COMMANDS = 8;
const BUSY_AFTER = 300;
const PAUSE_BEFORE_REPEAT = 500;
const NO_CONTENT = 204, GONE = 410, BAD_GATEWAY = 502, GATEWAY_TIMEOUT = 504;

// What the server or the network has against a request. It may have been carried out all the same
// where only the reply `isLost`.
class Refusal extends Error {
  constructor(text, {isGone = false, isLost = false} = {}) {
    super(text);
    Object.assign(this, {isGone, isLost});
  }
}

export const isClick = ({command, endsDrag}) => command.cmd && "x" in command && !endsDrag;
export const hasValue = ({command}) => command.value != null;
const isSame = (a, b) => Object.keys({...a, ...b}).every((name) => a[name] == b[name]);

export class Server {
  #waiting = [];
  #underWay = [];
  #isSending = false;
  #isKnown = false;  // the server has recognised this page by its cookie, or has needed none
  #question = null;  // the latest, while another one is under way
  #isAsking = false;
  #number = 0;  // of the latest request

  // `handlers` are
  //   seen()               the name of the picture that is shown
  //   take(reply, batch)   shows it
  //   takeFile(response)   in the place of a reply; the chart is asked for after it
  //   tell(text)           why a question has no answer
  //   fail(text, lost)     these requests are lost: that under way, and all that waited
  //   lose(text, lost)     so is the control
  //   busy(isBusy)         sending; with `isLong` for more than a moment
  //
  // Once `signal` is aborted, what waits is still sent, and the replies go to nobody.
  constructor({url, id, fetch, signal, texts}, handlers) {
    Object.assign(this, {url, id, fetch, signal, texts, handlers});
    this.page = Math.random().toString(36).slice(2);  // several may show the same chart
  }

  send(request) {
    if (this.signal.aborted) return;
    this.#waiting.push(request);
    if (!this.#isSending) this.#sendAll();
  }

  get isBusy() { return this.#isSending; }
  get isIdle() { return this.#waiting.length == 0; }
  get last() { return this.#waiting.at(-1); }
  takeLast() { return this.#waiting.pop(); }
  has(condition) { return this.#waiting.some(condition); }
  awaits(condition) { return [...this.#underWay, ...this.#waiting].some(condition); }

  drop(kind) {
    this.#waiting = this.#waiting.filter((request) => request.kind != kind);
  }

  // A question changes nothing, so it waits for no one. Only the latest is worth an answer.
  async ask(request) {
    this.#question = request;
    if (this.#isAsking) return;
    this.#isAsking = true;
    while (this.#question) {
      const question = this.#question;
      this.#question = null;
      try {
        const reply = await this.#post(this.#fieldsOf([question]));
        this.#isKnown = true;
        if (reply && !this.#question && !this.signal.aborted) question.then(reply);
      } catch (failure) {
        if (failure.isGone) this.#giveUp(failure, []);
        else if (!this.signal.aborted) this.handlers.tell(this.#textOf(failure));
      }
    }
    this.#isAsking = false;
  }

  forgetQuestion() { this.#question = null; }

  async #sendAll() {
    this.#isSending = true;
    this.handlers.busy(true, false);
    const timer = setTimeout(() => this.handlers.busy(true, true), BUSY_AFTER);
    while (this.#waiting.length > 0) {
      const batch = this.#underWay = this.#nextBatch();
      if (batch.length == 0) continue;
      try {
        await this.#exchange(batch);
      } catch (failure) {
        this.#giveUp(failure, batch);
      }
    }
    clearTimeout(timer);
    this.#underWay = [];
    this.#isSending = false;
    if (!this.signal.aborted) this.handlers.busy(false, false);
  }

  #nextBatch() {
    const first = this.#waiting.shift();
    if (first.unless?.()) return [];
    const batch = [first];
    const isPlain = ({fields, unless}) => !fields && !unless;
    // With one value in each request, the reply tells which has not been stored.
    const fits = (next) => next && isPlain(first) && isPlain(next) &&
        isSame(first.state, next.state) && batch.length < MOST_COMMANDS &&
        !(hasValue(next) && batch.some(hasValue));
    while (fits(this.#waiting[0])) batch.push(this.#waiting.shift());
    return batch;
  }

  async #exchange(batch) {
    const fields = this.#fieldsOf(batch);
    fields[`${this.id}.seen`] = this.handlers.seen();
    fields[`${this.id}.number`] = ++this.#number;
    const reply = await this.#post(fields).catch((failure) => this.#repeat(fields, batch, failure));
    if (!reply || this.signal.aborted) return;
    this.#isKnown ||= fields[`${this.id}.seen`] != "";
    await this.handlers.take(reply, batch);
    for (const request of batch) request.then?.(reply);
  }

  // By its number the server knows what it has done already, and only answers again. That goes for
  // commands, but neither for the host's own fields nor for what is typed into a dialog.
  async #repeat(fields, [{fields: ofHost, command}], failure) {
    if (!failure.isLost || ofHost || command.input) throw failure;
    await new Promise((resolve) => setTimeout(resolve, PAUSE_BEFORE_REPEAT));
    return this.#post(fields);
  }

  // The second command and all further ones have a number behind their names.
  #fieldsOf(batch) {
    const fields = {...batch[0].fields};
    const add = (values, number) => {
      for (const [name, value] of Object.entries(values)) {
        const text = typeof value == "boolean" ? Number(value) : value;
        if (text != null) fields[`${this.id}.${name}${number > 1 ? `.${number}` : ""}`] = text;
      }
    };
    add({page: this.page, ...batch[0].state}, 1);
    batch.forEach(({command}, index) => add(command, index + 1));
    return fields;
  }

  // Answers nothing when the host has none, or has sent a file in its place.
  async #post(fields) {
    const {url, texts} = this;
    const isKnown = this.#isKnown;  // before another request fails
    const body = new URLSearchParams(fields);
    const response = await this.fetch(url, {method: "POST", body}).catch(() => {
      throw new Refusal(texts.unreachable, {isLost: true});
    });
    const header = (name) => response.headers.get(name) ?? "";
    if (!response.ok) {
      const isGone = response.status == GONE;
      if (isGone && !isKnown) throw new Refusal(texts.needsCookie);
      // What a proxy on the way says is a page of its own.
      const isForVisitor = header("Content-Type").startsWith("text/plain");
      const reason = isForVisitor && await response.text();
      const isLost = [BAD_GATEWAY, GATEWAY_TIMEOUT].includes(response.status);
      throw new Refusal(reason || (isGone ? texts.ended : texts.failed), {isGone, isLost});
    }
    if (response.status == NO_CONTENT) return null;
    if (header("Content-Disposition").startsWith("attachment")) {
      await this.handlers.takeFile(response);
      return null;
    }
    // A page that asks for a login is no reply.
    if (!header("Content-Type").startsWith("application/json")) throw new Refusal(texts.failed);
    return response.json().catch(() => {
      throw new Refusal(texts.failed, {isLost: true});
    });
  }

  #giveUp(failure, batch) {
    if (this.signal.aborted) return;
    const lost = [...batch, ...this.#waiting];
    this.#waiting = [];
    this.#isKnown &&= !failure.isGone;
    this.handlers[failure.isGone ? "lose" : "fail"](this.#textOf(failure), lost);
  }

  #textOf(failure) {
    if (failure instanceof Refusal) return failure.message;
    reportError(failure);
    return this.texts.failed;
  }
}
