import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { createGroup } from '@/queries/chat/conversations';
import { getMessages } from '@/queries/chat/messages';
import { isChecklistContent, sendChecklist, toggleChecklistItem } from '@/queries/interactive/checklists';
import {
  beginSharing,
  getShare,
  isShareActive,
  startLiveLocation,
  stopSharing,
} from '@/queries/interactive/liveLocation';
import { getPollForMessage, sendPoll, usePollView, votePollOption } from '@/queries/interactive/polls';
import { createReminder, isSnoozed, listMyReminders, snoozeResource } from '@/queries/interactive/reminders';
import * as scheduled from '@/queries/interactive/scheduled';
import { startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';

// The data layer of polls, checklists, scheduled messages, reminders and live places, against the real database.

vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));
vi.mock('@/lib/settings/prefs', () => ({ getPrefs: () => ({ allow_automation: true }) }));
// A card's state, read without a card.
vi.mock('react', async (original) => ({
  ...(await original<typeof import('react')>()),
  useCallback: (callback: unknown) => callback,
  useSyncExternalStore: (_: unknown, read: () => unknown) => read(),
}));

const position = vi.hoisted(() => ({ tell: null as ((place: { lat: number; lng: number }) => void) | null }));
vi.mock('@/platform/appState', () => ({ isActive: () => true, watchAppState: () => () => {} }));
vi.mock('@/platform/location', () => ({
  locationAllowed: async () => true,
  async watchPlace(tell: typeof position.tell) {
    position.tell = tell;
    return () => {
      position.tell = null;
    };
  },
}));

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben } = backend;

let chat = '';
beforeEach(async () => {
  as(anna);
  chat = (await createGroup(anna.id, 'Plans', [ben.id])).data!.id;
});
const newest = async () => (await getMessages(chat)).data!.at(-1)!;

const plainPoll = {
  anonymous: false,
  multi: false,
  quiz: false,
  correctIndex: null,
  explanation: '',
  addOptions: false,
  hideResults: false,
  revote: true,
  closesAt: null,
};

test('a poll comes along with its message and takes a vote', async () => {
  const messageId = crypto.randomUUID();
  const { error } = await sendPoll(chat, ' Where to? ', [' Lake ', '', 'Hill'], plainPoll, messageId);
  expect(error).toBeNull();
  const message = await newest();
  const poll = (await getPollForMessage(messageId)).data!;
  const pollId = poll.id;
  expect(message).toMatchObject({ id: messageId, content: '📊 Where to?', polls: { id: pollId } });
  const options = poll.poll_options.sort((a, b) => a.position - b.position);
  expect(options.map(({ text }) => text)).toEqual(['Lake', 'Hill']);
  as(ben);
  expect(await votePollOption(pollId, options[0]!.id, ben.id)).toBeNull();
  expect((await getPollForMessage(messageId)).data!.poll_votes).toMatchObject([
    { option_id: options[0]!.id },
  ]);
  // A second tap takes it back.
  expect(await votePollOption(pollId, options[0]!.id, ben.id)).toBeNull();
  expect((await getPollForMessage(messageId)).data!.poll_votes).toEqual([]);
});

test('a quiz shows its answer with the vote', async () => {
  const quiz = { ...plainPoll, quiz: true, correctIndex: 0, explanation: 'The tide' };
  const messageId = crypto.randomUUID();
  await sendPoll(chat, 'Why?', ['Moon', 'Wind'], quiz, messageId);
  const poll = (await getPollForMessage(messageId)).data!;
  as(ben);
  await votePollOption(poll.id, poll.poll_options[0]!.id, ben.id);
  expect(usePollView(poll.id)).toMatchObject({ explanation: 'The tide' });
});

test('a checklist is a message, and the backend says who may tick', async () => {
  const settings = { othersCanTick: false, othersCanAdd: false };
  const messageId = crypto.randomUUID();
  const { error } = await sendChecklist(chat, 'Packing', ['Tent', ' '], settings, messageId);
  expect(error).toBeNull();
  expect(isChecklistContent((await newest()).content)).toBe(true);
  const { data } = await anna.client.rpc('get_checklists_for_messages', { p_message_ids: [messageId] });
  const [item] = (data as { items: { id: string }[] }[])[0]!.items;
  const ticker = { id: ben.id, name: 'ben', avatar_url: null };
  as(ben);
  expect(await toggleChecklistItem(messageId, item!.id, true, ticker)).toBeTruthy();
  as(anna);
  expect(await toggleChecklistItem(messageId, item!.id, true, ticker)).toBeNull();
});

test('a due message goes out once, however many ask for it', async () => {
  const later = new Date(Date.now() + 3_600_000);
  const message = { conversationId: chat, senderId: anna.id, scheduledFor: later };
  const first = { ...message, id: crypto.randomUUID(), content: 'soon' };
  expect((await scheduled.scheduleMessage(first)).error).toBeNull();
  await scheduled.scheduleMessage({ ...message, id: crypto.randomUUID(), content: 'tomorrow' });
  // Tried again, as after a lost answer, it is there once, at the newer time.
  expect((await scheduled.scheduleMessage({ ...first, scheduledFor: new Date() })).error).toBeNull();
  expect(await scheduled.countScheduledForConversation(anna.id, chat)).toBe(2);
  await Promise.all([scheduled.dispatchDueScheduled(anna.id), scheduled.dispatchDueScheduled(anna.id)]);
  expect((await getMessages(chat)).data!.map(({ content }) => content)).toEqual(['soon']);
  expect(await scheduled.countMyScheduled(anna.id)).toEqual({ waiting: 1, held: 0 });
  expect((await scheduled.cancelScheduledMessage(first.id)).error?.message).toMatch(/sent already/);
});

test('reminders and snoozes are kept', async () => {
  await createReminder(anna.id, {
    title: ' Call ',
    due_at: new Date(),
    target_kind: 'message',
    target_id: chat,
  });
  expect(await listMyReminders(anna.id)).toMatchObject([
    { title: 'Call', target_kind: 'message', notified_at: null },
  ]);
  expect(await isSnoozed(anna.id, 'conversation', chat)).toBe(false);
  await snoozeResource(anna.id, 'conversation', chat, new Date(Date.now() + 60_000));
  expect(await isSnoozed(anna.id, 'conversation', chat)).toBe(true);
  expect(await isSnoozed(anna.id, 'all')).toBe(false);
});

test('a live place has its message, and ends when it is stopped', async () => {
  const { share, error } = await startLiveLocation(chat, anna.id, 15, { lat: -17.8, lng: 31 });
  expect(error).toBeNull();
  expect(JSON.parse((await newest()).content!)).toMatchObject({ lat: -17.8, lng: 31, live: share!.id });
  as(ben);
  expect(isShareActive(await getShare(share!.id))).toBe(true);
  as(anna);
  expect(await stopSharing(share!.id)).toEqual({ error: null });
  expect(isShareActive(await getShare(share!.id))).toBe(false);
});

test('the phone stops following its position when the share was stopped on another device', async () => {
  const { share } = await startLiveLocation(chat, anna.id, 15, { lat: -17.8, lng: 31 });
  beginSharing(share!);
  await expect.poll(() => position.tell).not.toBeNull();
  await backend.sql(`update live_location_shares set expires_at = now() where id = '${share!.id}'`);
  position.tell!({ lat: -17.9, lng: 31 });
  await expect.poll(() => position.tell).toBeNull();
});
