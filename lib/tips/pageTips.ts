import { useFocusEffect } from 'expo-router';
import { useCallback, useLayoutEffect, useState, useSyncExternalStore } from 'react';
import { PAGE_TIPS, type PageKey, type PageTipDef, type PageTipItem } from '@/lib/tips/pageTipTexts';
import { phoneNotes, userNotes } from '@/lib/user/notes';
import { platformName } from '@/platform/device';
import { multiGet } from '@/platform/kv';

export { PAGE_TIPS };

const STATES_KEY = 'zelko:pageTips:v1';
const OFF_KEY = 'zelko:pageTips:off';
/** Time to look at a screen before a card comes over it. */
const FOCUS_DELAY = 900;
const NEXT_DELAY = 600;
const REFRESH_AFTER = 45 * 86_400_000;

interface PageTipState {
  /** The version of the tips that the user last closed; 0 when they were never closed. */
  v: number;
  /** The last visit that was considered for a tip. */
  at: number;
}

export interface ActiveTip {
  page: PageKey;
  mode: 'intro' | 'new' | 'refresh';
  def: PageTipDef;
  items: (PageTipItem & { isNew: boolean })[];
}

/** What a visit to a page shows, by what the user has seen there before. */
export function chooseTip(
  def: PageTipDef,
  state: PageTipState | undefined,
  now: number,
): Pick<ActiveTip, 'mode' | 'items'> | null {
  const all = def.items.filter((item) => !item.phoneOnly || platformName !== 'web');
  const marked = (items: PageTipItem[], isNew: boolean) => items.map((item) => ({ ...item, isNew }));
  if (!state?.v) return { mode: 'intro', items: marked(all, false) };
  if (state.v < def.version) {
    const added = all.filter((item) => (item.since ?? 1) > state.v);
    return { mode: 'new', items: added.length ? marked(added, true) : marked(all, false) };
  }
  return now - state.at > REFRESH_AFTER ? { mode: 'refresh', items: marked(all, false) } : null;
}

let states: Record<string, PageTipState> | null = null;
let off = false;
let loading: Promise<void> | undefined;
let active: ActiveTip | null = null;
let queue: PageKey[] = [];
let focusTimer: ReturnType<typeof setTimeout> | undefined;
const holds = new Set<string>();
/** Sheets and dialogs that are open, whoever opened them. */
let covers = 0;
const listeners = new Set<() => void>();

function notify(): void {
  for (const listener of [...listeners]) listener();
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

function load(): Promise<void> {
  loading ??= (async () => {
    let stored: unknown;
    try {
      const values = new Map(await multiGet([STATES_KEY, OFF_KEY]));
      off = values.get(OFF_KEY) === '1';
      stored = JSON.parse(values.get(STATES_KEY) ?? '{}');
    } catch {
      // Unreadable: every page introduces itself again.
    }
    states = stored && typeof stored === 'object' ? (stored as Record<string, PageTipState>) : {};
  })();
  return loading;
}

function setState(page: PageKey, v: number): void {
  states = { ...states, [page]: { v, at: Date.now() } };
  phoneNotes.write(STATES_KEY, JSON.stringify(states));
}

function tryShow(): void {
  if (active || holds.size || covers || off || !states) return;
  for (let page = queue.shift(); page; page = queue.shift()) {
    const def: PageTipDef = PAGE_TIPS[page];
    const state = states[page];
    const tip = chooseTip(def, state, Date.now());
    setState(page, state?.v ?? 0);
    if (tip) {
      active = { page, def, ...tip };
      notify();
      return;
    }
  }
}

function enterPage(page: PageKey): void {
  if (!queue.includes(page)) queue.push(page);
  clearTimeout(focusTimer);
  focusTimer = setTimeout(() => load().then(tryShow), FOCUS_DELAY);
}

function leavePage(page: PageKey): void {
  queue = queue.filter((waiting) => waiting !== page);
  // After a link or a sign-out the card would stand over a page that it isn't about. It comes again next time.
  if (active?.page !== page) return;
  active = null;
  notify();
}

/** For sheets and dialogs: nothing comes up by itself over an open one. The result tells that it has closed. */
export function coverScreen(): () => void {
  covers++;
  notify();
  return () => {
    covers--;
    notify();
    setTimeout(tryShow, NEXT_DELAY);
  };
}

export const isScreenCovered = (): boolean => covers > 0;

const isBusy = (key: string) => active !== null || [...holds].some((hold) => hold !== key);

/**
 * Shows the tips of pages, and keeps the overlays of the app from standing on each other: each sets a hold under
 * its own key while it is up, and comes up only while nobody else has one.
 */
export const pageTips = {
  enterPage,
  leavePage,
  isBusy,
  dismiss(): void {
    if (!active || !states) return;
    setState(active.page, active.def.version);
    active = null;
    notify();
    if (queue.length) setTimeout(tryShow, NEXT_DELAY);
  },
  hold(key: string, on: boolean): void {
    if (on === holds.has(key)) return;
    if (on) holds.add(key);
    else holds.delete(key);
    notify();
    if (!on) tryShow();
  },
  async setEnabled(on: boolean): Promise<void> {
    await load();
    off = !on;
    phoneNotes.write(OFF_KEY, on ? '0' : '1');
    if (off) pageTips.dismiss();
    notify();
  },
  async isEnabled(): Promise<boolean> {
    await load();
    return !off;
  },
  /** Every page introduces itself again. */
  async reset(): Promise<void> {
    await load();
    states = {};
    phoneNotes.write(STATES_KEY, '{}');
    notify();
  },
};

/** Keeps tips and the other overlays waiting while `on`, and while the component is there. */
export function useHold(key: string, on = true): void {
  useLayoutEffect(() => {
    pageTips.hold(key, on);
    return () => pageTips.hold(key, false);
  }, [key, on]);
}

/** For a main screen: shows its tip when it is time for one. */
export function usePageTips(page: PageKey, enabled = true): void {
  useFocusEffect(
    useCallback(() => {
      if (!enabled) return;
      enterPage(page);
      return () => leavePage(page);
    }, [page, enabled]),
  );
}

export const useActiveTip = (): ActiveTip | null =>
  useSyncExternalStore(
    subscribe,
    () => active,
    () => active,
  );

const useLive = (read: () => boolean): boolean => useSyncExternalStore(subscribe, read, read);

/** Whether a tip, another overlay than this one, or a sheet is up. */
export const useScreenBusy = (key: string): boolean => useLive(() => covers > 0 || isBusy(key));

/**
 * Whether an overlay that wants to show may: `true` from its turn on, with its hold set. It gives way when somebody
 * else takes a hold. Two that become ready in the same moment don't both come up.
 */
export function useTurn(key: string, wants: boolean): boolean {
  const [mine, setMine] = useState(false);
  const taken = useLive(() => isBusy(key));
  const covered = useLive(() => covers > 0);
  // Once it is up, the sheet that covers the screen is its own.
  const free = wants && !taken && (mine || !covered);
  useLayoutEffect(() => {
    if (!free || isBusy(key)) return;
    pageTips.hold(key, true);
    setMine(true);
    return () => {
      setMine(false);
      pageTips.hold(key, false);
    };
  }, [key, free]);
  return free && mine;
}

const checkupKey = (userId: string) => `zelko:privacySetup:v1:${userId}`;

/** Whether this user has been through the privacy checkup on this phone. */
export async function privacySetupDone(userId: string): Promise<boolean> {
  const mark = await userNotes.read(checkupKey(userId));
  return mark === '1';
}

export async function markPrivacySetupDone(userId: string): Promise<void> {
  await userNotes.write(checkupKey(userId), '1');
}
