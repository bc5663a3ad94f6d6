// Posts fields to the server, and says what came of it.

// Where Wi-Fi roams, a reply may never come. A slow server needs so long, and a host that prints a
// long plan.
const PATIENCE = 30_000, PATIENCE_WITH_WORK = 120_000;
// A browser sends requests of 64 KiB in all for pages that have gone.
const LONGEST_KEPT = 16_000;
const NO_CONTENT = 204, GONE = 410;
const TOO_MANY = 429, BAD_GATEWAY = 502, GATEWAY_TIMEOUT = 504;  // may be better in a moment

// What the server or the network has against a request. Where the reply `isLost`, it may have been
// carried out all the same.
export class Refusal extends Error {
  constructor(text, {isGone = false, isLost = false, isCutOff = false} = {}) {
    super(text);
    Object.assign(this, {isGone, isLost, isCutOff});
  }
}

async function inTime(patience, work) {
  const end = new AbortController();
  let timer;
  const late = new Promise((_, reject) => {
    timer = setTimeout(() => {
      reject(new Error("There is no answer."));
      end.abort();
    }, patience);
  });
  return Promise.race([work(end.signal), late]).finally(() => clearTimeout(timer));
}

// A large file may take its time, as long as something comes.
async function readAll({body, headers}) {
  const reader = body?.getReader(), parts = [];
  for (;;) {
    const {done, value} = reader ? await inTime(PATIENCE, () => reader.read()) : {done: true};
    if (done) return new Blob(parts, {type: headers.get("Content-Type") ?? ""});
    parts.push(value);
  }
}

export class Connection {
  #wasGone = false;  // since the server has last recognised this page

  constructor({url, fetch, texts}) {
    Object.assign(this, {url, fetch, texts});
  }

  // Answers {reply} or {file: {blob, headers}}, or neither when the host has none.
  async post(fields, {mayTakeLong, showsChart, outlivesPage}) {
    const wasGone = this.#wasGone;  // before another request is refused
    const body = new URLSearchParams(fields);
    const keepalive = Boolean(outlivesPage) && body.toString().length <= LONGEST_KEPT;
    const send = (signal) => this.fetch(this.url, {method: "POST", body, signal, keepalive});
    let response, blob;
    try {
      response = await inTime(mayTakeLong ? PATIENCE_WITH_WORK : PATIENCE, send);
      blob = await readAll(response);
    } catch {
      throw new Refusal(this.texts.unreachable, {isLost: true, isCutOff: true});
    }
    const {ok, status, headers} = response;
    const type = headers.get("Content-Type") ?? "";
    if (!ok) {
      // What a proxy on the way says is a page of its own.
      const reason = type.startsWith("text/plain") && await blob.text();
      this.#wasGone ||= status == GONE;
      throw this.#refusalOf(status, reason, wasGone);
    }
    if (showsChart) this.#wasGone = false;
    if (status == NO_CONTENT) return {};
    if (headers.get("Content-Disposition")?.startsWith("attachment")) {
      return {file: {blob, headers}};
    }
    // A page that asks for a login is no reply.
    if (!type.startsWith("application/json")) throw new Refusal(this.texts.failed);
    return {reply: JSON.parse(await blob.text())};
  }

  // Who gets a new chart, and is gone again at once, is never recognised.
  #refusalOf(status, reason, wasGone) {
    const {needsCookie, ended, failed} = this.texts;
    const isGone = status == GONE;
    if (isGone && wasGone) return new Refusal(needsCookie);
    const isLost = [TOO_MANY, BAD_GATEWAY, GATEWAY_TIMEOUT].includes(status);
    return new Refusal(reason || (isGone ? ended : failed), {isGone, isLost});
  }
}
