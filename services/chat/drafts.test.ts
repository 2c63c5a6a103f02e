/*
 * Checks how drafts on the phone and on the backend are brought together, first through the pure
 * functions `reconcile` and `parseDraft`, then through the calls that screens use. The backend is
 * a map in memory that can be switched off and logs attempted writes. Phone copies lie in
 * `localStorage`, so clearing it plays a new phone. Backend writes run on after a call returns, so
 * tests wait for them with `settle` before they look at the result.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { StoredDraft } from '@/queries/chat/drafts';

/** The backend's copies, and whether it can be reached. */
const backend = vi.hoisted(() => ({
  drafts: new Map<string, StoredDraft>(),
  online: true,
  log: [] as string[],
}));
vi.mock('@/queries/chat/drafts', () => ({
  MOST_DRAFTS: 3,
  // `undefined` means no answer and `null` means no such draft. The difference matters: `null` for
  // a synced draft counts as cleared on another phone, while `undefined` leaves the phone's copy
  // alone.
  readStoredDraft: async (_me: string, id: string) =>
    backend.online ? (backend.drafts.get(id) ?? null) : undefined,
  readStoredDrafts: async () => (backend.online ? [...backend.drafts.values()].slice(0, 3) : undefined),
  storeDraft: async (_me: string, draft: StoredDraft) => {
    backend.log.push(`store ${draft.text}`);
    if (backend.online) backend.drafts.set(draft.conversationId, draft);
    return backend.online;
  },
  // Spares a draft newer than the clearing, but still answers true, as the phone may then forget
  // its empty, dated copy.
  deleteStoredDraft: async (_me: string, id: string, at: number) => {
    backend.log.push('delete');
    const draft = backend.drafts.get(id);
    if (backend.online && draft && draft.at <= at) backend.drafts.delete(id);
    return backend.online;
  },
}));
vi.mock('@/lib/user/session', () => ({ myUserId: async () => 'me' }));

const { clearDraft, getAllDrafts, getDraft, parseDraft, pruneDrafts, reconcile, setDraft } = await import(
  '@/services/chat/drafts'
);

beforeEach(() => {
  localStorage.clear();
  backend.drafts.clear();
  backend.online = true;
  backend.log.length = 0;
});

/**
 * `setDraft` waits only for the phone's copy; the backend's write is queued behind it and gets
 * these 20 ms to finish.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve, 20));
const onPhone = (id: string) => localStorage.getItem(`tolvek:draft:${id}`);
const elsewhere = (id: string, text: string, at: number) =>
  backend.drafts.set(id, { conversationId: id, text, at });

describe('the phone and the backend brought together', () => {
  const now = 9999;
  const mine = { text: 'mine', at: 1000 };
  const synced = { ...mine, synced: true };
  const cleared = { text: '', at: 1000 };
  const theirs = (at: number, text = 'theirs') => ({ text, at });
  // Columns are the name, the phone's copy, the backend's copy and the outcome. In the outcome, a
  // missing `local` leaves the phone's copy as it is, while `local: null` removes it. With the
  // phone at 1000, a backend time of 1001 wins, but 1000 and 999 don't.
  it.each([
    ['no answer', mine, undefined, { text: 'mine' }],
    ['no answer, cleared here', cleared, undefined, { text: '' }],
    ['nothing anywhere', null, null, { text: '' }],
    ['sent or cleared on another phone', synced, null, { text: '', local: null }],
    ['never got there', mine, null, { text: 'mine', push: mine }],
    ['a blank row is none', mine, theirs(2000, ' '), { text: 'mine', push: mine }],
    ['cleared on both', cleared, null, { text: '', local: null }],
    ['a tie goes to the phone', mine, theirs(1000), { text: 'mine', push: mine }],
    [
      'newer there',
      mine,
      theirs(1001),
      { text: 'theirs', local: { text: 'theirs', at: 1001, synced: true } },
    ],
    ['only there', null, theirs(5), { text: 'theirs', local: { text: 'theirs', at: 5, synced: true } }],
    ['the same', mine, theirs(1000, 'mine'), { text: 'mine', local: synced }],
    ['the same and known so', synced, theirs(900, 'mine'), { text: 'mine' }],
    ['a time nobody can read never wins', mine, theirs(0), { text: 'mine', push: mine }],
    [
      'only there, without a time',
      null,
      theirs(0),
      { text: 'theirs', local: { text: 'theirs', at: now, synced: true } },
    ],
    ['cleared here after it was written', cleared, theirs(999), { text: '', drop: cleared }],
    [
      'written anew after it was cleared here',
      cleared,
      theirs(1001),
      { text: 'theirs', local: { text: 'theirs', at: 1001, synced: true } },
    ],
  ])('%s', (_, local, remote, result) => expect(reconcile(local, remote, now)).toEqual(result));
});

// Time 0 marks a text without a date. The cut-off JSON begins like a stored draft but can't be
// parsed, so it is kept word for word.
it.each([
  [null, null],
  ['', null],
  ['{"text":"hi","at":5}', { text: 'hi', at: 5 }],
  ['just words', { text: 'just words', at: 0 }],
  ['{"text":"cut sho', { text: '{"text":"cut sho', at: 0 }],
  ['{"json": true}', { text: '{"json": true}', at: 0 }],
])('reads %j', (value, draft) => expect(parseDraft(value)).toEqual(draft));

it('follows its author to another phone', async () => {
  await setDraft('a', 'half a thought');
  await settle();
  localStorage.clear();
  expect(await getDraft('a')).toBe('half a thought');
});

it('does not come back after it was sent without a connection', async () => {
  await setDraft('a', 'sent soon');
  await settle();
  backend.online = false;
  // The delete fails offline, so an empty draft with its time stays on the phone. Once online, the
  // next `getDraft` finds the backend's copy no newer than that, answers '' and queues the delete
  // again.
  await clearDraft('a');
  await settle();
  expect(await getDraft('a')).toBe('');
  backend.online = true;
  expect(await getDraft('a')).toBe('');
  await settle();
  expect([backend.drafts.size, onPhone('a')]).toEqual([0, null]);
});

it('keeps what is typed while the backend is slow to answer', async () => {
  elsewhere('a', 'old', Date.now() + 60_000);
  // Not awaited on purpose: `getDraft` notes the edit count before its first wait, and `setDraft`
  // then raises it. Without that check 'old' would win, being dated a minute ahead.
  const asked = getDraft('a');
  await setDraft('a', 'new words');
  expect(await asked).toBe('new words');
  await settle();
  expect(await getDraft('a')).toBe('new words');
});

it('wins over the draft it replaces, though that came from a phone whose clock is ahead', async () => {
  elsewhere('a', 'from the future', Date.now() + 3_600_000);
  expect(await getDraft('a')).toBe('from the future');
  // Gets the replaced draft's time plus 1, not the current time, which would be an hour behind and
  // lose to the backend's copy.
  await setDraft('a', 'edited here');
  await settle();
  expect(await getDraft('a')).toBe('edited here');
  await setDraft('a', '   ');
  await settle();
  expect([await getDraft('a'), backend.drafts.size]).toEqual(['', 0]);
});

it('writes in the order of typing', async () => {
  await setDraft('a', 'one');
  await setDraft('a', 'two');
  await clearDraft('a');
  await settle();
  expect(backend.log).toEqual(['store one', 'store two', 'delete']);
});

it('lists drafts of both sides; a full answer proves nothing about the others', async () => {
  for (const id of ['a', 'b', 'c', 'd']) await setDraft(id, `draft ${id}`);
  await settle();
  elsewhere('e', 'other phone', 5);
  const ids = async () => [...(await getAllDrafts()).keys()].sort();
  // The backend returns its first three rows, a, b and c. Three is the limit, so the absence of
  // 'd' counts as unknown and it stays; 'e' isn't seen yet.
  expect(await ids()).toEqual(['a', 'b', 'c', 'd']);
  backend.drafts.delete('a');
  backend.drafts.delete('b');
  backend.drafts.delete('c');
  // Now two rows come back, d and e. That is below the limit, so a, b and c, all synced before,
  // count as cleared elsewhere.
  expect(await ids()).toEqual(['d', 'e']);
  backend.online = false;
  expect(await ids()).toEqual(['d', 'e']);
});

it('forgets old ones on both sides, and lets undated ones age from today', async () => {
  const day = 86_400_000;
  const at = Date.now() - 31 * day;
  localStorage.setItem('tolvek:draft:old', JSON.stringify({ text: 'old', at, synced: true }));
  elsewhere('old', 'old', at);
  localStorage.setItem('tolvek:draft:new', JSON.stringify({ text: 'new', at: Date.now() - 29 * day }));
  localStorage.setItem('tolvek:draft:bare', 'bare words');
  await pruneDrafts(0);
  await pruneDrafts(-1);
  expect(localStorage.length).toBe(3);
  // 'old' is 31 days old and goes on both sides, 'new' with 29 stays. 'bare' has time 0, which
  // would look ancient, so it is dated today instead.
  await pruneDrafts(30);
  await settle();
  expect([onPhone('old'), backend.drafts.size]).toEqual([null, 0]);
  expect(parseDraft(onPhone('new'))?.text).toBe('new');
  expect(parseDraft(onPhone('bare'))!.at).toBeGreaterThan(Date.now() - day);
});
