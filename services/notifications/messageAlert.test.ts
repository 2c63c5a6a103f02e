/*
 * Asks `messageAlert` about one message from Ann under changing circumstances and checks what it
 * tells, or that it tells nothing. The queries and the chat locks are mocked, while the facts in
 * between are really held by `noticeFacts`. A test first changes `backend`, which the mocks read
 * at the moment they are called, and then passes in a situation with its own prefs.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { Arrival } from '@/lib/chat/bannerRules';
import { DEFAULT_PRIVACY, type UserPrefs } from '@/lib/settings/userPrefs';

/**
 * Hoisted, because the mock factories run before the rest of the module. A date in `mutedUntil`
 * mutes, `null` doesn't, and `undefined` makes the facts of the chat `null`, as for somebody who
 * is no member.
 */
const backend = vi.hoisted(() => ({
  mutedUntil: null as string | null | undefined,
  snoozed: false,
  sender: { display_name: 'Ann', username: 'ann', avatar_url: null } as object | null,
  wrote: true,
  priority: false,
  asked: 0,
}));
vi.mock('@/services/chat/chatExtras', () => ({
  knowChatLocks: async () => true,
  isChatClosed: (id: string) => id === 'locked',
}));
vi.mock('@/queries/inbox/arrivals', () => ({
  getMyNoticeFacts: async () => ({
    snoozedUntil: backend.snoozed ? '9999-01-01T00:00:00Z' : null,
    favoured: backend.priority ? ['ann'] : [],
    blocked: [],
  }),
  getChatNoticeFacts: async () => {
    backend.asked++;
    const { mutedUntil, wrote } = backend;
    return mutedUntil === undefined ? null : { type: 'dm', name: null, mutedUntil, withStranger: !wrote };
  },
  getPerson: async () => backend.sender,
}));

const { forgetNoticeFacts } = await import('./noticeFacts');
const { messageAlert } = await import('./messageAlert');

const message: Arrival = {
  id: 'm',
  conversation_id: 'c',
  sender_id: 'ann',
  content: 'Hello there',
  media_type: null,
  media_url: null,
  client_metadata: null,
};
const situation = (prefs: Partial<UserPrefs> = {}) => ({
  me: 'me',
  prefs: { ...DEFAULT_PRIVACY, ...prefs },
  openChat: null as string | null,
  inCall: false,
  alerted: new Set<string>(),
});

beforeEach(() => {
  // My own facts are held without end and those of a chat for ten minutes, so the answers of the
  // test before would still count.
  forgetNoticeFacts();
  Object.assign(backend, { mutedUntil: null, snoozed: false, wrote: true, priority: false, asked: 0 });
});

test('a message in a direct chat names its sender and opens that chat', async () => {
  expect(await messageAlert(message, situation())).toMatchObject({
    conversationId: 'c',
    title: 'Ann',
    preview: 'Hello there',
    otherUserId: 'ann',
    sentSilently: false,
  });
});

// Each row gives prefs, then the backend's answers, then changes to the situation. My own message
// and the chat in view end before any facts are asked for.
test.each<[string, Partial<UserPrefs>, object, object?]>([
  ['a stranger', { silence_unknown_senders: true }, { wrote: false }],
  ['no priority sender', { notify_only_priority_senders: true }, {}],
  ['muted', {}, { mutedUntil: '9999-01-01T00:00:00Z' }],
  ['no member', {}, { mutedUntil: undefined }],
  ['snoozed', {}, { snoozed: true }],
  ['a muted word', { muted_keywords: 'hello' }, {}],
  ['in a call', {}, {}, { inCall: true }],
  ['the chat in view', {}, {}, { openChat: 'c' }],
  ['my own', {}, {}, { me: 'ann' }],
])('silent: %s', async (_name, prefs, answers, change = {}) => {
  Object.assign(backend, answers);
  expect(await messageAlert(message, { ...situation(prefs), ...change })).toBeNull();
});

// The text holds "there", which outweighs the unknown sender, the missing priority and the muted
// "hello" together.
test('a priority word gets through to people who hear only some', async () => {
  backend.wrote = false;
  const prefs = {
    silence_unknown_senders: true,
    notify_only_priority_senders: true,
    muted_keywords: 'hello',
    notify_priority_keywords: ['there'],
  };
  expect(await messageAlert(message, situation(prefs))).not.toBeNull();
});

test('one alert for each chat, also when two messages come at once', async () => {
  const once = situation({ notify_first_message_only: true });
  const alerts = await Promise.all([messageAlert(message, once), messageAlert(message, once)]);
  // Looking into `alerted` and adding to it happen without an await in between, so whichever call
  // gets there first shuts out the other.
  expect(alerts.filter(Boolean)).toHaveLength(1);
  expect(await messageAlert(message, once)).toBeNull();
  // The first call stores its promise before it waits, and the other two get that same promise.
  expect(backend.asked).toBe(1);
});

// The mocked facts carry no lock, so it comes from `isChatClosed` alone and hides the preview in
// the wording.
test('a chat that this phone holds closed tells neither who wrote nor what', async () => {
  expect(await messageAlert({ ...message, conversation_id: 'locked' }, situation())).toMatchObject({
    title: 'New message',
    preview: '',
    locked: true,
  });
});
