import type { InboxState, InboxStore } from './inboxStore';

/** The parts of the screen that are read on their own. */
type Part = 'main' | 'archive' | 'states' | 'stories';

/** What the concerns of an open list of chats share: its store, its timers and its end. */
export function startRun(inbox: InboxStore) {
  const stops: (() => void)[] = [];
  const timers = new Map<string, ReturnType<typeof setTimeout>>();
  /** The newest question whose answer each part shows. */
  const answered: Record<Part, number> = { main: 0, archive: 0, states: 0, stories: 0 };
  let asked = 0;
  let open = true;

  return {
    get: inbox.getState,
    set: (patch: Partial<InboxState>) => void (open && inbox.setState(patch)),
    isOpen: () => open,

    /** Does something later, in place of what waited under that name. */
    after(name: string, wait: number, work: () => void) {
      clearTimeout(timers.get(name));
      if (open) timers.set(name, setTimeout(work, wait));
    },

    /** Numbers a question; the result tells whether its answer is the newest one so far. */
    ask(part: Part) {
      const mine = ++asked;
      return () => {
        if (!open || mine < answered[part]) return false;
        answered[part] = mine;
        return true;
      };
    },
    isAnswered: (part: Part) => answered[part] > 0,

    untilClosed: (...more: (() => void)[]) => void stops.push(...more),

    close() {
      open = false;
      for (const stop of stops) stop();
      for (const timer of timers.values()) clearTimeout(timer);
    },
  };
}

export type InboxRun = ReturnType<typeof startRun>;
