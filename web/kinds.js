// What a page asks of its server. A request knows its kind, and this table says what that keeps,
// drops and repeats:
//
//   editor     Of a cell: it "stays" as it is, or "opens" for what is being typed. Or else its text
//              goes along, and it "closes" or "moves" on to another cell.
//   drops      what waits of the same kind, as only the latest counts
//   joins      what waits just before it, if that is of the same kind: makes one command of both
//   repeats    after a lost reply, as the server knows by its number what it has done already
//   isAlone    isn't sent together with others
//   isVain     asked when its turn comes, after all replies to what was done before
//   isSilent   The visitor hasn't asked for it, and waits for nothing.
//   mayFail    without a word
//   isStep     of the visitor. What was wrong with the one before is over.
//   isClick    on what the picture shows. It may open the editor, too.
//   isAgain    a click on what has just been clicked. Nothing is missing if that has changed it.
//   isWatched  What moves in the picture is before the visitor's eyes.

const look = {editor: "stays", drops: true, repeats: true};
const refresh = {...look, isSilent: true};
const end = {editor: "closes", repeats: true};  // of what another one has begun
const step = {...end, isStep: true};
const click = {...step, isClick: true};
const again = {...click, isAgain: true};
const input = {editor: "stays", isAlone: true, isVain: ({hasDialog}) => !hasDialog};

const addLines = (former, next) => ({...next, lines: former.lines + next.lines});
const addText = (former, next) => ({...next, text: former.text + next.text});
const takeLatest = (former, next) => next;

export const kinds = {
  load: {...look, isWatched: true},  // the first picture
  refresh,
  resize: {...refresh, isWatched: true},
  look: {...refresh, mayFail: true},  // as the page itself sees a reason to
  lookAfterFailure: {...refresh, mayFail: true},
  host: {editor: "stays", isAlone: true, isWatched: true},  // with fields of its own

  store: step,
  leave: end,
  key: step,
  edit: {...step, editor: "moves"},  // by a key
  open: {...step, editor: "opens"},

  click,
  clickAgain: again,
  release: {...end, isClick: true},  // where it was pressed
  drop: {...end, isWatched: true},
  cancel: end,
  doubleClick: {...again, editor: "moves", isAlone: true,
                isVain: ({hasEditor}) => hasEditor},  // the two clicks have opened it

  turn: {...step, isWatched: true},  // pages, by a click beside the thumb
  scroll: {...step, drops: true, isWatched: true},
  wheel: {editor: "stays", repeats: true, joins: addLines, isWatched: true},
  zoom: {editor: "stays", repeats: true, joins: addLines, isWatched: true},

  // For a dialog, of which the server takes one at a time.
  input,
  idle: {...input, isSilent: true},
  move: {...input, joins: takeLatest},
  text: {...input, joins: addText},
};
