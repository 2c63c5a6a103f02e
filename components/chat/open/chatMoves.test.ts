import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { searchHashtag, searchHit, searchMatches, stepSearch } from '@/components/chat/header/chatSearch';
import { messageJumps } from '@/components/chat/list/messageJumps';
import { type ChatMessage, createChatStore } from './chatStore';
import type { OlderPages } from './olderPages';
import { startAtUnread } from './startAtUnread';

/**
 * `vi.mock` factories are moved above the imports, so the values they share with the tests have to
 * be hoisted as well.
 */
const toasts = vi.hoisted(() => [] as string[]);
const stored = vi.hoisted(() => ({ row: null as { conversation_id: string; created_at: string } | null }));
vi.mock('@/components/ui/Toast', () => ({ toast: (text: string) => toasts.push(text) }));
vi.mock('@/queries/chat/messages', () => ({
  getMessagePlace: async () => stored.row,
}));
vi.mock('@/components/chat/pins/reloadPins', () => ({ reloadPins: async () => {} }));

/**
 * Ids are the positions "0" to "3", dated 1 to 4 May, so the message "old", stored under 1 April,
 * is older than everything listed.
 */
const messages = ['The #river is high', 'No', 'A RIVER boat', 'river'].map(
  (content, place) =>
    ({ id: `${place}`, content, sender_id: 'ben', created_at: `2026-05-0${place + 1}` }) as ChatMessage,
);
const open = (more = {}) => {
  const chat = createChatStore({ id: 'c' }, messages);
  chat.setState({
    me: 'anna',
    firstPageIn: true,
    list: { jumpTo() {}, scrollTo() {}, scrollToNewest() {} },
    ...more,
  });
  return chat;
};
/**
 * Loading succeeds here but adds nothing to the list; tests override `loadUntil` where the outcome
 * matters.
 */
const older: OlderPages = { load: async () => {}, loadUntil: async () => true };

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  // Frames run through the faked `setTimeout`, so they advance with the same clock as the other
  // timers.
  vi.stubGlobal('requestAnimationFrame', (draw: () => void) => setTimeout(draw, 16));
  toasts.length = 0;
  stored.row = { conversation_id: 'c', created_at: '2026-04-01' };
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('search finds loaded texts in any case, goes around, and leaves out what isn’t shown', () => {
  const scrolled: string[] = [];
  const chat = open({ searchOpen: true, searchText: ' River ' });
  chat.setState({ list: { jumpTo() {}, scrollToNewest() {}, scrollTo: (id) => scrolled.push(id) } });
  expect(searchMatches(chat.getState())).toEqual(['0', '2', '3']);
  // A step back from the first match wraps around to the last, "3"; the step forward then returns
  // to "0".
  stepSearch(chat, -1);
  stepSearch(chat, 1);
  expect(scrolled).toEqual(['3', '0']);
  chat.setState({ hiddenIds: new Set(['0']) });
  expect(searchHit(chat.getState())).toBe('2');
  // Only message "0" contains the text with its hash, and it is still hidden, so nothing matches.
  searchHashtag(chat, '#river');
  expect(searchMatches(chat.getState())).toEqual([]);
  chat.setState({ searchText: '   ' });
  expect(searchMatches(chat.getState())).toEqual([]);
});

test('a jump waits for the first page; the newest one asked for meanwhile counts', async () => {
  const chat = open({ firstPageIn: false });
  const shown: string[] = [];
  // `push` returns the new length, so this callback records the id and also reports the message as
  // shown.
  const jumps = messageJumps(chat, older, (id) => shown.push(id) > 0);
  jumps.jumpTo('1');
  jumps.jumpTo('2');
  expect(shown).toEqual([]);
  chat.setState({ firstPageIn: true });
  await jumps.resume();
  expect(shown).toEqual(['2']);
});

test.each([
  ['one that I deleted for myself', 'You deleted this message', { hiddenIds: new Set(['old']) }, true],
  ['one that is gone', "This message isn't available anymore", {}, false],
  ['one that never comes into the list', "This message isn't available anymore", {}, true],
])('a jump to %s says so', async (_, words, state, exists) => {
  if (!exists) stored.row = null;
  // The callback never manages to show the message, so each case has to end in a toast; the stored
  // row and the hidden ids decide its words.
  const jumps = messageJumps(open(state), older, () => false);
  jumps.jumpTo('old');
  await vi.advanceTimersByTimeAsync(600);
  expect(toasts).toEqual([words]);
});

test('a jump on a broken line doesn’t call the message gone', async () => {
  messageJumps(open(), { ...older, loadUntil: async () => false }, () => false).jumpTo('old');
  await vi.advanceTimersByTimeAsync(600);
  expect(toasts).toEqual([expect.stringMatching(/^Could not load/)]);
});

test('a jump into the past loads it first', async () => {
  const loaded: string[] = [];
  const pages = { ...older, loadUntil: async (time: string) => loaded.push(time) > 0 };
  // The message can be shown only after `loadUntil` has run, which receives the stored row's time
  // as the point to reach.
  messageJumps(open(), pages, () => loaded.length > 0).jumpTo('old');
  await vi.advanceTimersByTimeAsync(100);
  expect([loaded, toasts]).toEqual([['2026-04-01'], []]);
});

test.each([
  ['once the divider is in sight', { isVisible: () => true }, 1400],
  ['once somebody scrolls', { wasDragged: () => true }, 0],
  ['when the divider never comes', { aim: () => false }, 2900],
  ['in the end', {}, 4900],
])('reading is followed %s', async (_, divider, after) => {
  const chat = open({ unread: { since: '', firstAt: '2026-05-02', count: 2 } });
  startAtUnread(chat, older, {
    aim: () => true,
    isVisible: () => false,
    wasDragged: () => false,
    ...divider,
  });
  // `after` is the exact moment of the switch: with 1400, tracking is still pending at 1399 ms and
  // on at 1400. With 0 there is no earlier moment to check, so only the state after 1 ms counts.
  if (after) {
    await vi.advanceTimersByTimeAsync(after - 1);
    expect(chat.getState().readTracking).toBe('pending');
  }
  await vi.advanceTimersByTimeAsync(1);
  expect(chat.getState().readTracking).toBe('tracking');
});
