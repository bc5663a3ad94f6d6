// What the visitor does waits here for its turn. What gathers while the server is busy goes
// together as the next, so that a quick hand doesn't wait for each step.
//
// A request has
//   kind      one of kinds.js
//   command   {cmd, x, …}
//   state     what the visitor had before him: fields that count for all commands of a batch
// and may have
//   fields    of the host, with their full names
//   then()    gets the reply, once the chart shows it
//   atTurn()  answers what of the command goes by what the chart shows then

const MOST_COMMANDS = 8;

export const hasValue = ({command}) => command.value != null;

const isSame = (a, b) => Object.keys({...a, ...b}).every((name) => a[name] == b[name]);

export class Queue {
  #waiting = [];
  #underWay = [];

  get isEmpty() { return this.#waiting.length == 0; }
  has(condition) { return this.#waiting.some(condition); }
  // The latest of these that is waiting or under way.
  awaited(condition) { return [...this.#underWay, ...this.#waiting].findLast(condition); }

  add(request) {
    const {kind, command} = request;
    const replaces = (former) => former?.kind == kind && former.command.pane == command.pane &&
        former.command.vertical == command.vertical;
    if (kind.drops) this.#waiting = this.#waiting.filter((former) => !replaces(former));
    const joined = kind.joins && replaces(this.#waiting.at(-1)) ?
        kind.joins(this.#waiting.pop().command, command) : command;
    this.#waiting.push({...request, command: joined});
  }

  // What goes to the server now; nothing when all is done. `page` is as kinds.js asks for it.
  next(page) {
    this.#underWay = [];
    const batch = this.#underWay;
    while (!this.isEmpty && this.#fits(this.#waiting[0])) {
      const request = this.#waiting.shift();
      const {kind, command, atTurn} = request;
      if (!kind.isVain?.(page)) batch.push({...request, command: {...command, ...atTurn?.()}});
    }
    return batch;
  }

  // Answers what has waited.
  clear() { return this.#waiting.splice(0); }

  // With one value in each batch, the reply tells which has not been stored.
  #fits(next) {
    const batch = this.#underWay;
    if (batch.length == 0) return true;
    return !next.atTurn && !batch[0].kind.isAlone && !next.kind.isAlone && isSame(batch[0].state, next.state) &&
        batch.length < MOST_COMMANDS && !(hasValue(next) && batch.some(hasValue));
  }
}
