import type { RealtimeChannel } from '@supabase/supabase-js';
import { useCallback, useSyncExternalStore } from 'react';
import { closeChannel, freshChannel } from '@/lib/backend/supabase';
import { onUserChange } from '@/lib/user/userStore';

// Cards of one poll or checklist share one state, which the backend works out for each reader. Changes made
// by others arrive as an update of the thing's own row, which only says "look again".

const BURST_MS = 250;
const BATCH_MS = 30;
const RETRY_MS = 5000;
/** Keeps the channel while a card scrolls out of sight and back. */
const LINGER_MS = 15_000;
/** Timers hold no more. */
const LONGEST_TIMER_MS = 2_000_000_000;

interface LiveView<View> {
  view: View | null;
  /** Whether the backend has been heard about it. */
  known: boolean;
}

interface Entry<View> {
  state: LiveView<View>;
  viewers: Set<() => void>;
  channel: RealtimeChannel | null;
  /** The row that the channel listens to. */
  row: string | null;
  dropTimer?: ReturnType<typeof setTimeout>;
  burstTimer?: ReturnType<typeof setTimeout>;
  dueTimer?: ReturnType<typeof setTimeout>;
  /** Changes of mine that still wait for their answer. Until then, whatever was read is out of date. */
  pending: number;
  stale: boolean;
}

interface Options<View> {
  table: string;
  channel: string;
  /** The states of these things; `null` when they could not be read. */
  read: (keys: string[]) => Promise<View[] | null>;
  keyOf: (view: View) => string;
  /** The id of the row that changes with it, as soon as it is known. */
  rowOf: (key: string, view: View | null) => string | null;
  /** What the backend doesn't mention is gone; otherwise it stays as it was. */
  forgetsMissing?: boolean;
  /** When the state will change by itself. */
  dueAt?: (view: View) => number | null;
}

/** Its `data` is the new state. */
type Answer = PromiseLike<{ data: unknown; error: { message: string } | null }>;

export function liveViews<View>(options: Options<View>) {
  const entries = new Map<string, Entry<View>>();
  const unknown: LiveView<View> = { view: null, known: false };
  const waiting = new Set<string>();
  let batchTimer: ReturnType<typeof setTimeout> | undefined;

  onUserChange(() => {
    for (const [key, entry] of entries) {
      stopListening(entry);
      clearTimeout(entry.dropTimer);
      clearTimeout(entry.burstTimer);
      clearTimeout(entry.dueTimer);
      if (!entry.viewers.size) entries.delete(key);
      else Object.assign(entry, { state: unknown, pending: 0, stale: false });
    }
    waiting.clear();
    clearTimeout(batchTimer);
    batchTimer = undefined;
  });

  function entryFor(key: string): Entry<View> {
    const known = entries.get(key);
    if (known) return known;
    const entry: Entry<View> = {
      state: unknown,
      viewers: new Set(),
      channel: null,
      row: null,
      pending: 0,
      stale: false,
    };
    entries.set(key, entry);
    return entry;
  }

  function show(key: string, view: View | null) {
    const entry = entryFor(key);
    entry.state = { view, known: true };
    clearTimeout(entry.dueTimer);
    if (entry.viewers.size) {
      openChannel(key, entry);
      const due = view && options.dueAt?.(view);
      if (due)
        entry.dueTimer = setTimeout(
          () => readSoon(key),
          Math.min(Math.max(0, due - Date.now()), LONGEST_TIMER_MS),
        );
    }
    for (const redraw of [...entry.viewers]) redraw();
  }

  // -------------------------------------------------------------------------------------------- reading

  function readNow(key: string) {
    waiting.add(key);
    batchTimer ??= setTimeout(readBatch, BATCH_MS);
  }

  /** One read for a burst of changes, after the last of them. */
  function readSoon(key: string, after = BURST_MS) {
    const entry = entryFor(key);
    clearTimeout(entry.burstTimer);
    entry.burstTimer = setTimeout(() => readNow(key), after);
  }

  async function readBatch() {
    const keys = [...waiting];
    waiting.clear();
    batchTimer = undefined;
    if (!keys.length) return;
    const views = await options.read(keys).catch(() => null);
    if (!views) {
      // No event may ever come for them, and without its state a card can't be used.
      for (const key of keys)
        if (entries.get(key)?.channel || entries.get(key)?.viewers.size) readSoon(key, RETRY_MS);
      return;
    }
    const found = new Map(views.map((view) => [options.keyOf(view), view]));
    for (const key of keys) {
      const entry = entries.get(key);
      const view = found.get(key);
      if (!entry || (!view && !options.forgetsMissing)) continue;
      if (entry.pending) entry.stale = true;
      else show(key, view ?? null);
    }
  }

  // -------------------------------------------------------------------------------------------- listening

  function stopListening(entry: Entry<View>) {
    if (entry.channel) closeChannel(entry.channel);
    entry.channel = null;
    entry.row = null;
  }

  function openChannel(key: string, entry: Entry<View>) {
    const row = options.rowOf(key, entry.state.view);
    if (!row || row === entry.row) return;
    stopListening(entry);
    entry.row = row;
    let joined = false;
    entry.channel = freshChannel(`${options.channel}:${row}`)
      .on(
        'postgres_changes',
        { event: 'UPDATE', schema: 'public', table: options.table, filter: `id=eq.${row}` },
        () => readSoon(key),
      )
      .subscribe((status) => {
        if (status !== 'SUBSCRIBED') return;
        // Joined again: something may have been missed.
        if (joined) readSoon(key);
        joined = true;
      });
  }

  function watch(key: string, redraw: () => void): () => void {
    const entry = entryFor(key);
    entry.viewers.add(redraw);
    clearTimeout(entry.dropTimer);
    if (!entry.channel) {
      openChannel(key, entry);
      readNow(key);
    }
    return () => {
      entry.viewers.delete(redraw);
      if (entry.viewers.size) return;
      clearTimeout(entry.dropTimer);
      entry.dropTimer = setTimeout(() => {
        if (entry.viewers.size) return;
        clearTimeout(entry.dueTimer);
        stopListening(entry);
      }, LINGER_MS);
    };
  }

  return {
    get: (key: string): LiveView<View> => entries.get(key)?.state ?? unknown,

    /**
     * Changes it: on the screen at once if `guess` knows how, then as the backend answers. The result is what
     * went wrong, or `null`. Of several changes under way the last answer counts.
     */
    async change(key: string, guess: ((view: View) => View) | null, call: () => Answer) {
      const entry = entryFor(key);
      const before = entry.state;
      entry.pending++;
      if (before.view && guess) show(key, guess(before.view));
      const { data, error } = await Promise.resolve(call()).catch((thrown: Error) => ({
        data: null,
        error: thrown,
      }));
      entry.pending = Math.max(0, entry.pending - 1);
      if (error || !data) {
        if (!entry.pending) {
          if (before.known) show(key, before.view);
          readSoon(key);
        }
        return error?.message || 'Something went wrong';
      }
      if (!entry.pending) {
        show(key, data as View);
        if (entry.stale) readSoon(key);
        entry.stale = false;
      }
      return null;
    },

    /** For a card: the state, kept current while the card is shown. */
    useView(key: string): LiveView<View> {
      // Watching anew at each drawing would read anew, and each answer draws.
      const subscribe = useCallback((redraw: () => void) => (key ? watch(key, redraw) : () => {}), [key]);
      return useSyncExternalStore(
        subscribe,
        () => entries.get(key)?.state ?? unknown,
        () => unknown,
      );
    },
    watch,
  };
}
