import { useEffect } from 'react';
import { isAuthenticating } from '@/lib/user/appLock';
import { onUserChange, stillSignedIn, userStore, useUserStore } from '@/lib/user/userStore';
import { watchAppState } from '@/platform/appState';
import {
  type CustomLabel,
  listChatAliases,
  listCustomLabels,
  listLabelLinks,
  listPrioritySenderIds,
} from '@/queries/chat/chatExtras';
import { listLockedChatIds } from '@/queries/chat/chatPins';

export * from '@/queries/chat/chatExtras';

/** What I have noted about my chats, on the phone so that lists can paint it at once. */
export interface ChatExtras {
  /** Empty until the record was filled for somebody. */
  userId: string;
  /** Chat → my nickname for it. */
  aliases: Record<string, string>;
  labels: CustomLabel[];
  /** Chat → ids of its labels; chats without labels have no entry. */
  links: Record<string, string[]>;
  /** Chats with a PIN of their own. */
  locked: string[];
  /** People whose messages pass quiet hours, snoozes and mutes. */
  priority: string[];
}

const emptyExtras = (): ChatExtras => ({
  userId: '',
  aliases: {},
  labels: [],
  links: {},
  locked: [],
  priority: [],
});

const extras = userStore<ChatExtras>({
  key: 'tolvek:chatExtras',
  initial: emptyExtras,
  revive: (stored) => ({ ...emptyExtras(), ...(stored as Partial<ChatExtras>) }),
});

/** PIN-locked chats that are open until the app leaves the screen, and whether the record was read at all. */
const gate = userStore({ initial: () => ({ loaded: false, open: [] as string[] }) });

let loading: Promise<void> | undefined;
onUserChange((userId) => {
  const wasWanted = loading !== undefined;
  loading = undefined;
  if (userId && wasWanted) loadChatExtras();
});

/** Reads the phone's copy, once for each person. */
export function loadChatExtras(): Promise<void> {
  if (!loading) {
    const load: Promise<void> = extras.load().then(() => {
      if (loading === load) gate.set({ ...gate.get(), loaded: true });
    });
    loading = load;
  }
  return loading;
}

export const peekChatExtras = (): ChatExtras => extras.get();

export function useChatExtras(): ChatExtras {
  useEffect(() => void loadChatExtras(), []);
  return useUserStore(extras);
}

/** Reads everything anew. A part that can't be read stays as the phone knows it. */
export async function refreshChatExtras(userId: string): Promise<void> {
  await loadChatExtras();
  const samePerson = stillSignedIn();
  const before = extras.get();
  const orNull = <T>(answer: Promise<T>) => answer.catch(() => null);
  const [aliases, labels, linkRows, locked, priority] = await Promise.all([
    orNull(listChatAliases(userId)),
    orNull(listCustomLabels(userId)),
    orNull(listLabelLinks(userId)),
    orNull(listLockedChatIds(userId)),
    orNull(listPrioritySenderIds(userId)),
  ]);
  if (!samePerson()) return;
  const now = extras.get();
  const known = now.userId === userId;
  const base = known ? now : { ...emptyExtras(), userId };
  // What changed here while the backend was asked may be newer than its answer.
  const newest = <Part extends keyof ChatExtras>(part: Part, answer: ChatExtras[Part] | null) =>
    answer === null || (known && now[part] !== before[part]) ? base[part] : answer;
  extras.set({
    userId,
    aliases: newest('aliases', aliases),
    labels: newest('labels', labels),
    links: newest('links', linkRows && groupLinks(linkRows)),
    locked: newest('locked', locked),
    priority: newest('priority', priority),
  });
}

function groupLinks(rows: { label_id: string; conversation_id: string }[]): ChatExtras['links'] {
  const links: ChatExtras['links'] = {};
  for (const row of rows) links[row.conversation_id] = [...(links[row.conversation_id] ?? []), row.label_id];
  return links;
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

const isChatLocked = (conversationId: string): boolean => extras.get().locked.includes(conversationId);

/** Locked, and not opened since the app came to the front: nothing of it may show anywhere. */
export const isChatClosed = (conversationId: string): boolean =>
  isChatLocked(conversationId) && !gate.get().open.includes(conversationId);

/** Opens a chat until the app goes to the background. */
export function markChatUnlocked(conversationId: string): void {
  watchDeparture();
  gate.set({ ...gate.get(), open: toggled(gate.get().open, conversationId, true) });
}

/** "pending" until it is known whether the chat has a PIN: nothing of it may show before. */
export function useChatLockState(conversationId: string): 'pending' | 'locked' | 'open' {
  const isLocked = useChatExtras().locked.includes(conversationId);
  const { loaded, open } = useUserStore(gate);
  if (!loaded) return 'pending';
  return isLocked && !open.includes(conversationId) ? 'locked' : 'open';
}

let watching = false;
function watchDeparture(): void {
  if (watching) return;
  watching = true;
  watchAppState((phase) => {
    // The system's own prompt sends the app to the background too, while it asks for a fingerprint.
    if (phase === 'background' && gate.get().open.length && !isAuthenticating())
      gate.set({ ...gate.get(), open: [] });
  });
}
