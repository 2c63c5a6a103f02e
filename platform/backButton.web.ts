const handlers: (() => boolean)[] = [];

const escapeHandlers: (() => void)[] = [];

const isTaken = () => [...handlers].reverse().some((handler) => handler());

// Open modals take Escape on the document and stop it there, so it gets here only when none is open.
function onKey(event: KeyboardEvent) {
  if (event.key === 'Escape' && !event.isComposing && !isTaken()) escapeHandlers.at(-1)?.();
}

// The browser's Back can't be refused, only undone. Each entry of the history is given its number, which tells Back
// from Forward; a step back that a handler takes is kept from the router and answered with a step forward.

const placeOf = (state: unknown) => (state as { place?: number } | null)?.place ?? 0;
let place = 0;
/** Steps that the page itself has asked for, and that haven't arrived yet. */
const expected: ('router' | 'undo')[] = [];
const ARRIVES_MS = 1000;

function followHistory() {
  const push = history.pushState.bind(history);
  const replace = history.replaceState.bind(history);
  const go = history.go.bind(history);
  const step = (by: number, reason: (typeof expected)[number]) => {
    expected.push(reason);
    go(by);
  };
  let giveUp: ReturnType<typeof setTimeout> | undefined;

  place = placeOf(history.state);
  history.pushState = (state, ...rest) => push({ ...state, place: ++place }, ...rest);
  history.replaceState = (state, ...rest) => replace({ ...state, place }, ...rest);
  history.go = (by = 0) => {
    step(by, 'router');
    // A step past the end of the history never arrives.
    clearTimeout(giveUp);
    giveUp = setTimeout(() => expected.splice(0), ARRIVES_MS);
  };

  window.addEventListener(
    'popstate',
    (event) => {
      const reason = expected.shift();
      const to = placeOf(event.state);
      if (reason === 'undo') return event.stopImmediatePropagation();
      if (!reason && to === place - 1 && isTaken()) {
        event.stopImmediatePropagation();
        return step(1, 'undo');
      }
      place = to;
    },
    { capture: true },
  );
}

if (typeof history !== 'undefined') {
  followHistory();
  window.addEventListener('keyup', onKey);
}

/** On the first page of a visit, Back would leave the app without a word: this gives it an entry to be taken from. */
export function expectBackPress() {
  if (typeof history !== 'undefined' && place === 0) history.pushState(history.state, '');
}

function enlist<Handler>(list: Handler[], handler: Handler): () => void {
  list.push(handler);
  return () => {
    const at = list.indexOf(handler);
    if (at >= 0) list.splice(at, 1);
  };
}

/** The browser's Back, and Escape. The newest handler is asked first; `true` ends the press there. */
export const onBackPress = (handler: () => boolean) => enlist(handlers, handler);

export const onEscape = (handler: () => void) => enlist(escapeHandlers, handler);
