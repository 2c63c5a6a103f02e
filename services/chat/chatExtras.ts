import { useCallback, useEffect } from 'react';
import { isOnline, onConnectivityChange } from '@/lib/backend/connectivity';
import { isAuthenticating } from '@/lib/user/appLock';
import { myUserId } from '@/lib/user/session';
import { stillSignedIn, userStore, useUserStore } from '@/lib/user/userStore';
import { watchAppState } from '@/platform/appState';
import { type ChatNotes, type CustomLabel, getChatNotes } from '@/queries/chat/chatExtras';
import { listLockedChatIds } from '@/queries/chat/chatPins';

export * from '@/queries/chat/chatExtras';

/** What I have noted about my chats, on the phone so that lists can paint it at once. */
export interface ChatExtras extends ChatNotes {
  /** Empty until the record was filled for somebody. */
  userId: string;
  /** Until this phone has once read which chats those are. */
  locksUnknown?: boolean;
}

const emptyExtras = (): ChatExtras => ({
  userId: '',
  aliases: {},
  labels: [],
  links: {},
  locked: [],
  locksUnknown: true,
  priority: [],
});

const extras = userStore<ChatExtras>({
  key: 'tolvek:chatExtras',
  initial: emptyExtras,
  revive: (stored) => ({ ...emptyExtras(), ...(stored as Partial<ChatExtras>) }),
});

/** PIN-locked chats that are open until the app leaves the screen. */
const unlocked = userStore<string[]>({ initial: () => [] });
/** Whether the list of those with a PIN was read since the app last could miss one that was set elsewhere. */
const locksAreFresh = userStore<boolean>({ initial: () => false });

/** Reads the phone's copy, once for each person. */
export async function loadChatExtras(): Promise<void> {
  await extras.load();
}

export const peekChatExtras = (): ChatExtras => extras.get();

export function useChatExtras(): ChatExtras {
  useEffect(() => void loadChatExtras(), []);
  return useUserStore(extras);
}

/** Reads everything anew. When that fails it stays as the phone knows it, and the answer is `null`. */
export async function refreshChatExtras(userId: string): Promise<ChatExtras | null> {
  await loadChatExtras();
  const samePerson = stillSignedIn();
  const before = extras.get();
  const notes = await getChatNotes();
  if (!notes || !samePerson()) return null;
  const now = extras.get();
  const known = now.userId === userId;
  // What changed here while the backend was asked may be newer than its answer.
  const newest = <Part extends keyof ChatNotes>(part: Part): ChatNotes[Part] =>
    known && now[part] !== before[part] ? now[part] : notes[part];
  extras.set({
    userId,
    aliases: newest('aliases'),
    labels: newest('labels'),
    links: newest('links'),
    locked: newest('locked'),
    locksUnknown: false,
    priority: newest('priority'),
  });
  noteLocksRead();
  return extras.get();
}

// ---------------------------------------------------------------------------------------------- changes on the phone

const without = <T>(record: Record<string, T>, key: string) =>
  Object.fromEntries(Object.entries(record).filter(([other]) => other !== key));

/** Adds an entry at the end, or takes it out; the same list when nothing changes. */
const toggled = (list: string[], entry: string, on: boolean) =>
  list.includes(entry) === on ? list : on ? [...list, entry] : list.filter((other) => other !== entry);

const patch = (change: (now: ChatExtras) => Partial<ChatExtras>) =>
  void extras.update((now) => ({ ...now, ...change(now) }));

export const setAliasLocal = (conversationId: string, alias: string | null | undefined): void =>
  patch(({ aliases }) => ({
    aliases: alias?.trim()
      ? { ...aliases, [conversationId]: alias.trim() }
      : without(aliases, conversationId),
  }));

const setLinks = (links: ChatExtras['links'], conversationId: string, ids: string[]) =>
  ids.length ? { ...links, [conversationId]: ids } : without(links, conversationId);

/** Takes over the list of labels; chats lose those that are no longer in it. */
export const setLabelsLocal = (labels: CustomLabel[]): void =>
  patch(({ links }) => {
    const known = new Set(labels.map((label) => label.id));
    const left = Object.entries(links).map(
      ([id, ids]) => [id, ids.filter((label) => known.has(label))] as const,
    );
    return { labels, links: Object.fromEntries(left.filter(([, ids]) => ids.length)) };
  });

export const setLinkLocal = (conversationId: string, labelId: string, on: boolean): void =>
  patch(({ links }) => ({
    links: setLinks(links, conversationId, toggled(links[conversationId] ?? [], labelId, on)),
  }));

/** Whoever has just set a PIN stays inside the chat. */
export function setLockedLocal(conversationId: string, on: boolean): void {
  if (on) markChatUnlocked(conversationId);
  patch(({ locked }) => ({ locked: toggled(locked, conversationId, on) }));
}

export const setPriorityLocal = (userId: string, on: boolean): void =>
  patch(({ priority }) => ({ priority: toggled(priority, userId, on) }));

export const labelsForChat = (record: ChatExtras, conversationId: string): CustomLabel[] =>
  record.labels.filter((label) => record.links[conversationId]?.includes(label.id));

// ---------------------------------------------------------------------------------------------- chats with a PIN

type LockState = 'pending' | 'locked' | 'open';

/** The one rule for all that shows, tells or exports what was said in a chat. Unknown is not open. */
function lockState(record: ChatExtras, open: string[], conversationId: string): LockState {
  if (open.includes(conversationId)) return 'open';
  if (record.locked.includes(conversationId)) return 'locked';
  return record.locksUnknown ? 'pending' : 'open';
}

/** Nothing of the chat may show anywhere. Whoever can wait calls `knowChatLocks` first. */
export const isChatClosed = (conversationId: string): boolean =>
  lockState(extras.get(), unlocked.get(), conversationId) !== 'open';

/** Finds out which chats have a PIN, unless this phone knows. False when it still doesn't: all then stay closed. */
export async function knowChatLocks(): Promise<boolean> {
  const me = await myUserId();
  await loadChatExtras();
  if (!extras.get().locksUnknown) return true;
  if (!me) return false;
  return askForLocks(me);
}

let asking: Promise<boolean> | undefined;

function askForLocks(me: string): Promise<boolean> {
  asking ??= takeChatLocks(me, () => listLockedChatIds(me)).finally(() => {
    asking = undefined;
  });
  return asking;
}

/** Takes the list of chats with a PIN from whoever reads it. False when that brought none. */
export async function takeChatLocks(userId: string, read: () => Promise<string[] | null>): Promise<boolean> {
  await loadChatExtras();
  const samePerson = stillSignedIn();
  const before = extras.get().locked;
  const locked = await read();
  if (!locked || !samePerson()) return false;
  const now = extras.get();
  // What was locked here meanwhile may be newer than the answer.
  const added = now.locked.filter((id) => !before.includes(id) && !locked.includes(id));
  extras.set({ ...now, userId, locked: [...locked, ...added], locksUnknown: false });
  noteLocksRead();
  return true;
}

function noteLocksRead(): void {
  watchDeparture();
  locksAreFresh.set(true);
}

const PATIENCE_MS = 2000;

/** After a start or a break, a chat may have got a PIN on another phone. Without a line nobody can be asked. */
export const mayHaveMissedLock = (): boolean => !locksAreFresh.get() && isOnline();

/** Asks about that. On a line that doesn't answer, the phone's list holds: stored messages must open there too. */
export async function confirmChatLocks(): Promise<void> {
  const me = await myUserId();
  if (me) await Promise.race([askForLocks(me), new Promise((resolve) => setTimeout(resolve, PATIENCE_MS))]);
}

/** The backend says that a chat has a PIN: it may have got it on another phone. */
export function noteChatLocked(conversationId: string): void {
  if (!extras.get().locked.includes(conversationId))
    patch(({ locked }) => ({ locked: toggled(locked, conversationId, true) }));
}

/** Opens a chat until the app goes to the background. */
export function markChatUnlocked(conversationId: string): void {
  watchDeparture();
  unlocked.set(toggled(unlocked.get(), conversationId, true));
}

/** "pending" until it is known whether the chat has a PIN: nothing of it may show before. */
export const useChatLockState = (conversationId: string): LockState =>
  lockState(useChatExtras(), useUserStore(unlocked), conversationId);

/** `isChatClosed` for lists over many chats, which are drawn again when one locks. */
export function useIsChatClosed(): (conversationId: string) => boolean {
  const record = useUserStore(extras);
  const open = useUserStore(unlocked);
  useEffect(() => void knowChatLocks(), []);
  return useCallback((conversationId) => lockState(record, open, conversationId) !== 'open', [record, open]);
}

let watching = false;
function watchDeparture(): void {
  if (watching) return;
  watching = true;
  onConnectivityChange(() => locksAreFresh.set(false));
  watchAppState((phase) => {
    if (phase === 'background') locksAreFresh.set(false);
    // The system's own prompt sends the app to the background too, while it asks for a fingerprint.
    if (phase === 'background' && unlocked.get().length && !isAuthenticating()) unlocked.set([]);
  });
}
