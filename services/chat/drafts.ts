import { myUserId } from '@/lib/user/session';
import { onUserChange, userKv } from '@/lib/user/userStore';
import {
  deleteStoredDraft,
  MOST_DRAFTS,
  readStoredDraft,
  readStoredDrafts,
  type StoredDraft,
  storeDraft,
} from '@/queries/chat/drafts';

// A draft lives on the phone, where the composer finds it without waiting, and behind that on the backend, so
// that it follows its author to other phones. Each read brings the two together. A draft that was sent or
// cleared stays as an empty, dated one until the backend has dropped its copy, or that copy would come back.

const PREFIX = 'tolvek:draft:';
const DAY_MS = 86_400_000;
const PATIENCE_MS = { withLocal: 800, withoutLocal: 2500, all: 4000 };

interface ChatDraft {
  text: string;
  /** When it was written; 0 in drafts of older versions, which kept the bare text. */
  at: number;
  /** The backend is known to hold the same. */
  synced?: boolean;
}

const keyOf = (conversationId: string) => PREFIX + conversationId;
const isBlank = (text: string) => !text.trim();

/** Counts what happens to each chat's draft here, so that a slow answer never undoes a newer edit. */
const edits = new Map<string, number>();
/** The last write to the backend for each chat: the next one waits for it. */
const writes = new Map<string, Promise<void>>();

onUserChange(() => {
  edits.clear();
  writes.clear();
});

// ---------------------------------------------------------------------------------------------- the phone's copy

export function parseDraft(value: string | null): ChatDraft | null {
  if (!value) return null;
  if (value.startsWith('{"text"')) {
    try {
      return JSON.parse(value);
    } catch {
      // A bare text that only begins like JSON.
    }
  }
  return { text: value, at: 0 };
}

const readLocal = async (conversationId: string) => parseDraft(await userKv.getItem(keyOf(conversationId)));

const writeLocal = (conversationId: string, draft: ChatDraft | null): Promise<void> =>
  draft
    ? userKv.setItem(keyOf(conversationId), JSON.stringify(draft))
    : userKv.removeItem(keyOf(conversationId));

/** Runs `write` if the draft is still the one that was looked at. */
async function settle(conversationId: string, seen: ChatDraft, next: ChatDraft | null): Promise<void> {
  const edit = edits.get(conversationId);
  const now = await readLocal(conversationId);
  if (edit !== edits.get(conversationId)) return;
  if (now?.at === seen.at && now.text === seen.text) await writeLocal(conversationId, next);
}

// ---------------------------------------------------------------------------------------------- the backend's copy

/** One write after the other for each chat, so that an old text never lands on a newer one. */
function queueWrite(conversationId: string, write: (me: string) => Promise<void>): void {
  const next = (writes.get(conversationId) ?? Promise.resolve())
    .then(async () => {
      const me = await myUserId();
      if (me) await write(me);
    })
    // The phone has the draft, still marked as not sent.
    .catch(() => {})
    .finally(() => {
      if (writes.get(conversationId) === next) writes.delete(conversationId);
    });
  writes.set(conversationId, next);
}

const pushDraft = (conversationId: string, draft: ChatDraft) =>
  queueWrite(conversationId, async (me) => {
    if (await storeDraft(me, { conversationId, text: draft.text, at: draft.at || Date.now() }))
      await settle(conversationId, draft, { ...draft, synced: true });
  });

const dropRemote = (conversationId: string, cleared: ChatDraft) =>
  queueWrite(conversationId, async (me) => {
    if (await deleteStoredDraft(me, conversationId, cleared.at)) await settle(conversationId, cleared, null);
  });

/** The answer, or `undefined` when it fails or takes too long. */
const within = <T>(patience: number, answer: Promise<T>): Promise<T | undefined> =>
  Promise.race([
    answer.catch(() => undefined),
    new Promise<undefined>((resolve) => setTimeout(resolve, patience, undefined)),
  ]);

// ---------------------------------------------------------------------------------------------- the two together

/** What to do after comparing both copies. */
interface Reconciled {
  text: string;
  /** The phone's copy becomes this, or goes. */
  local?: ChatDraft | null;
  /** The backend's copy is behind. */
  push?: ChatDraft;
  /** The backend still holds what was cleared here. */
  drop?: ChatDraft;
}

/**
 * The newer copy wins, the phone's on a tie. A draft that the backend once had and has no more was sent or
 * cleared on another phone. `remote` is `undefined` when the backend didn't answer, `null` when it has none.
 */
export function reconcile(
  local: ChatDraft | null,
  remote: Pick<StoredDraft, 'text' | 'at'> | null | undefined,
  now: number,
): Reconciled {
  const mine = local && !isBlank(local.text) ? local : null;
  const text = mine?.text ?? '';
  if (remote === undefined) return { text };
  if (!remote || isBlank(remote.text)) {
    if (!mine) return local ? { text, local: null } : { text };
    return mine.synced ? { text: '', local: null } : { text, push: mine };
  }
  if (!local || remote.at > local.at)
    return { text: remote.text, local: { text: remote.text, at: remote.at || now, synced: true } };
  if (!mine) return { text, drop: local };
  if (mine.text !== remote.text) return { text, push: mine };
  return mine.synced ? { text } : { text, local: { ...mine, synced: true } };
}

async function bringTogether(
  conversationId: string,
  local: ChatDraft | null,
  remote: StoredDraft | null | undefined,
  edit: number | undefined,
): Promise<string> {
  // Somebody went on typing while the backend was asked.
  if (edit !== edits.get(conversationId)) return (await readLocal(conversationId))?.text ?? '';
  const result = reconcile(local, remote, Date.now());
  if (result.local !== undefined) await writeLocal(conversationId, result.local);
  if (result.push) pushDraft(conversationId, result.push);
  if (result.drop) dropRemote(conversationId, result.drop);
  return result.text;
}

// ---------------------------------------------------------------------------------------------- what screens use

/** The text that waits in a chat's composer, '' for none. */
export async function getDraft(conversationId: string): Promise<string> {
  const edit = edits.get(conversationId);
  const local = await readLocal(conversationId);
  const me = await myUserId();
  if (!me) return local?.text ?? '';
  const patience = local ? PATIENCE_MS.withLocal : PATIENCE_MS.withoutLocal;
  const remote = await within(patience, readStoredDraft(me, conversationId));
  return bringTogether(conversationId, local, remote, edit);
}

/** Keeps a text for later. A blank one clears the draft. */
export async function setDraft(conversationId: string, text: string): Promise<void> {
  const edit = (edits.get(conversationId) ?? 0) + 1;
  edits.set(conversationId, edit);
  const before = await readLocal(conversationId);
  // A later call has more to say.
  if (edit !== edits.get(conversationId)) return;
  // Always after the one it replaces, which may carry the time of a phone whose clock is ahead.
  const at = Math.max(Date.now(), (before?.at ?? 0) + 1);
  const draft = { text: isBlank(text) ? '' : text, at };
  const stored = writeLocal(conversationId, draft);
  if (draft.text) pushDraft(conversationId, draft);
  else dropRemote(conversationId, draft);
  await stored;
}

export const clearDraft = (conversationId: string): Promise<void> => setDraft(conversationId, '');

async function readAllLocal(): Promise<[string, ChatDraft][]> {
  const stored = await userKv.multiGet(await userKv.keysWith(PREFIX));
  return stored.flatMap(([key, value]) => {
    const draft = parseDraft(value);
    return draft ? [[key.slice(PREFIX.length), draft]] : [];
  });
}

/** Every chat with a text that waits. */
export async function getAllDrafts(): Promise<Map<string, string>> {
  const edited = new Map(edits);
  const locals = new Map(await readAllLocal());
  const me = await myUserId();
  const rows = me ? await within(PATIENCE_MS.all, readStoredDrafts(me)) : undefined;
  const remotes = new Map(rows?.map((row) => [row.conversationId, row]));
  // A full answer says nothing of those that found no place in it.
  const missing = rows && rows.length < MOST_DRAFTS ? null : undefined;
  const drafts = new Map<string, string>();
  for (const id of new Set([...locals.keys(), ...remotes.keys()])) {
    const text = await bringTogether(id, locals.get(id) ?? null, remotes.get(id) ?? missing, edited.get(id));
    if (!isBlank(text)) drafts.set(id, text);
  }
  return drafts;
}

/** Forgets drafts older than this many days, here and on the backend. */
export async function pruneDrafts(days: number | null | undefined): Promise<void> {
  if (!days || days < 0) return;
  const now = Date.now();
  const oldest = now - days * DAY_MS;
  for (const [id, draft] of await readAllLocal()) {
    // Undated ones age from today.
    if (!draft.at) await settle(id, draft, { text: draft.text, at: now });
    else if (draft.at < oldest) {
      await settle(id, draft, { text: '', at: draft.at });
      dropRemote(id, { text: '', at: draft.at });
    }
  }
}
