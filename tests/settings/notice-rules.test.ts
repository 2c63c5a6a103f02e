/*
 * Sends ben messages from anna and asks two judges whether he should be notified: the SQL function
 * `message_notes` and the app's `messageAlert`. A case saves its preferences and facts in the
 * database, writes the message, and then hands the same row and preferences to the app. `changed`
 * remembers which preferences a test touched, so that the next `beforeEach` can put back the
 * values in `usual`. The last two tests cover unread counts and summaries.
 */
import { afterAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { Arrival } from '@/lib/chat/bannerRules';
import type { UserPrefs } from '@/lib/settings/userPrefs';
import { createGroup } from '@/queries/chat/conversations';
import { messageAlert } from '@/services/notifications/messageAlert';
import { forgetNoticeFacts } from '@/services/notifications/noticeFacts';
import { startProvider } from '../assistant/provider.ts';
import { startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';

// Each case goes through the database's rules for pushes and through the app's own: they must agree.

vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));
const pushed = vi.hoisted(() => [] as string[]);
vi.mock('../../supabase/functions/_shared/push.ts', () => ({
  sendPush: async (_: string[], { body }: { body: string }) => {
    pushed.push(body);
    return { taken: true, dead: [] };
  },
}));
// No chat counts as closed here, so chat locks play no part in the results.
vi.mock('@/services/chat/chatExtras', () => ({ knowChatLocks: async () => true, isChatClosed: () => false }));

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, sql } = backend;

as(anna);
const dm = (await anna.client.rpc('resolve_dm', { other_user: ben.id })).data!;
const group = (await createGroup(anna.id, 'Climbing', [ben.id])).data!.id;
await sql(`insert into push_tokens (user_id, token) values ($1, 'phone')`, [ben.id]);
/**
 * Read before any test changes a preference, as it is both the base for the app's side and the
 * source for restoring ben's row.
 */
const usual = (await ben.client.from('my_user').select('*').single()).data as UserPrefs;

/**
 * Each statement is run with ben as $1 and anna as $2. Those that need only one of them still
 * mention the other in an `is not null` check, because Postgres has to find a use and a type for
 * every parameter it is given.
 */
const FACTS = {
  muted: `update conv_members set muted_until = now() + interval '1 hour' where user_id = $1 and $2::uuid is not null`,
  snoozed: `insert into snooze_records (user_id, resource_kind, resource_id, snoozed_until) values ($1, 'all', $2, now() + interval '1 hour')`,
  favoured: 'insert into user_priority_senders (user_id, sender_id) values ($1, $2)',
  followed: 'insert into user_follows (follower_id, followee_id) values ($1, $2)',
  blocked: 'insert into blocks (blocker_id, blocked_id) values ($1, $2)',
  inCall: `update users set in_call_until = now() + interval '4 minutes' where id = $1 and $2::uuid is not null`,
  anonymous: 'update users set anonymous_in_groups = true where id = $2 and $1::uuid is not null',
};

let changed: Partial<UserPrefs> = {};
/**
 * Sending the unchanged id keeps the update from being empty when there are no preferences to set,
 * as before the first test.
 */
const set = (prefs: Partial<UserPrefs>) =>
  ben.client
    .from('users')
    .update({ id: ben.id, ...prefs })
    .eq('id', ben.id)
    .throwOnError();

beforeEach(async () => {
  await set(Object.fromEntries(Object.keys(changed).map((key) => [key, usual[key as keyof UserPrefs]])));
  for (const table of ['messages', 'snooze_records', 'user_priority_senders', 'user_follows', 'blocks'])
    await sql(`delete from ${table}`);
  await sql('update conv_members set muted_until = null, seen_at = null');
  await sql('update users set anonymous_in_groups = false, in_call_until = null');
  forgetNoticeFacts();
});

async function write(chat: string, from: string, content: string, replyTo: string | null = null) {
  const [message] = await sql<Arrival>(
    'insert into messages (conversation_id, sender_id, content, reply_to_id) values ($1, $2, $3, $4) returning *',
    [chat, from, content, replyTo],
  );
  return message!;
}

/**
 * Undefined when the database has no note for ben, which the cases read as no push.
 */
const pushFor = async ({ id }: Arrival) =>
  (
    await sql<{ note: Record<string, string> }>('select note from message_notes($1) where user_id = $2', [
      id,
      ben.id,
    ])
  )[0]?.note;

function alertFor(message: Arrival, prefs: Partial<UserPrefs>, inCall = false) {
  as(ben);
  // The call is passed in separately, while the database learns of it from `in_call_until`. The
  // set of alerted messages is new each time, so the same message can be asked about again.
  const situation = { me: ben.id, prefs: { ...usual, ...prefs }, openChat: null, inCall };
  return messageAlert(message, { ...situation, alerted: new Set() });
}

/** Three hours around now, on the clock that both sides read. */
const minute = new Date().getHours() * 60;
const timezone = Intl.DateTimeFormat().resolvedOptions().timeZone;
/**
 * Adding 1380 minutes modulo 1440 goes back one hour. At 14:20 `minute` is 840, so the quiet time
 * runs from 780 to 960, or 13:00 to 16:00. Shortly after midnight it runs from 1380 to 120, across
 * the change of day.
 */
const quiet = { timezone, dnd_start_minute: (minute + 1380) % 1440, dnd_end_minute: (minute + 120) % 1440 };
const isWeekday = ![6, 0].includes(new Date().getDay());

test.each<[string, boolean, string, string, Partial<UserPrefs>, (keyof typeof FACTS)[]?]>([
  ['a plain message', true, dm, 'Hi', {}],
  ['from somebody anonymous', true, group, 'Hi', {}, ['anonymous']],
  ['from somebody blocked', false, group, 'Hi', {}, ['blocked']],
  ['in a muted chat', false, group, 'Hi @ben', {}, ['muted']],
  ['while snoozed', false, dm, 'urgent', { notify_priority_keywords: ['urgent'] }, ['snoozed']],
  ['in quiet hours', false, dm, 'Hi', quiet],
  ['in quiet hours that do not silence', true, dm, 'Hi', { ...quiet, notify_silent_on_dnd: false }],
  [
    'a priority person, despite all',
    true,
    dm,
    'rain',
    { ...quiet, muted_keywords: 'rain' },
    ['favoured', 'muted', 'snoozed'],
  ],
  [
    'in a call, even a priority person',
    false,
    dm,
    'Hi',
    { auto_status_in_call: false },
    ['inCall', 'favoured'],
  ],
  ['in a call that may be disturbed', true, dm, 'Hi', { notify_during_call: true }, ['inCall']],
  ['a muted word', false, dm, 'RAIN again', { muted_keywords: 'sun, rain' }],
  [
    'a priority word',
    true,
    group,
    'rain, fire',
    { muted_keywords: 'rain', notify_priority_keywords: ['Fire'], group_default_notify: 'muted' },
  ],
  ['only priority people', false, dm, 'Hi', { notify_only_priority_senders: true }],
  ['a stranger', false, dm, 'Hi', { silence_unknown_senders: true }],
  ['somebody I follow', true, dm, 'Hi', { silence_unknown_senders: true }, ['followed']],
  ['mentions only', false, group, 'Hi @benny', { notify_mentions_only: true }],
  ['mentions only, directly', true, dm, 'Hi', { notify_mentions_only: true }],
  ['a mention', true, group, 'Ask @Ben.', { notify_mentions_only: true }],
  ['a call to all', true, group, '@all lunch', { group_default_notify: 'mentions' }],
  [
    'a mention keyword',
    true,
    group,
    'Who has the rope?',
    { notify_mentions_only: true, notify_mention_keywords: ['rope'] },
  ],
  ['replies only', false, group, 'Hi', { notify_replies_only: true }],
  ['a reply', true, group, 'Re: yes', { notify_replies_only: true }],
  ['groups muted by default', false, group, 'Hi @ben', { group_default_notify: 'muted' }],
  ['the default of channels', true, group, 'Hi', { channel_default_notify: 'muted' }],
  ['weekdays only', isWeekday, dm, 'Hi', { timezone, notify_weekdays_only: true }],
  ['weekdays only, mentioned', true, group, '@ben', { timezone, notify_weekdays_only: true }],
])('%s notifies: %s', async (_, expected, chat, text, prefs, facts = []) => {
  // Noted before anything can fail, so a broken case is still undone before the next one.
  changed = prefs;
  await set(prefs);
  for (const fact of facts) await sql(FACTS[fact], [ben.id, anna.id]);
  // The 'Re:' only tells the test to write a message of ben's first, so that anna's has something
  // to reply to.
  const mine = text.startsWith('Re:') ? await write(chat, ben.id, 'Coming?') : null;
  const message = await write(chat, anna.id, text, mine?.id);

  const [push, alert] = [await pushFor(message), await alertFor(message, prefs, facts.includes('inCall'))];
  expect({ push: !!push, app: !!alert }).toEqual({ push: expected, app: expected });
  // Without a notice both titles are undefined and match. Otherwise the two sides must name the
  // sender alike, also when anna is anonymous.
  expect(alert?.title).toBe(push?.title);
});

test('a push counts what is unread, or has it summed up unless previews are hidden', async () => {
  // Only the keys matter here, as they are what gets restored. The preferences are then turned on
  // one by one and stay on, so the last check shows the bare count winning over the other two.
  changed = { notify_bundle_count_only: true, notify_smart_summary: true, hide_notification_preview: true };
  await write(dm, anna.id, 'One');
  await write(dm, anna.id, 'Two');
  const third = await write(dm, anna.id, 'Three');
  await set({ notify_smart_summary: true });
  expect((await pushFor(third))?.unread).toBe('anna: One\nanna: Two\nanna: Three');
  await set({ hide_notification_preview: true });
  expect(await pushFor(third)).not.toHaveProperty('unread');
  await set({ notify_bundle_count_only: true });
  expect((await pushFor(third))?.body).toBe('3 new messages');
});

test('the app’s own notice is summed up when the push is, and never with previews hidden', async () => {
  const provider = await startProvider();
  onTestFinished(() => void provider.stop());
  const summary = 'Anna counts to three.';
  provider.answer = `<answer>${summary}</answer>`;
  changed = { notify_smart_summary: true };
  await set(changed);
  await write(dm, anna.id, 'One');
  const second = await write(dm, anna.id, 'Two');
  const third = await write(dm, anna.id, 'Three');
  // The summary is made in the background after the third message, so the app is asked only once
  // the push has carried it. The second message keeps its own text, as two unread ones are not
  // summed up.
  await vi.waitFor(() => expect(pushed).toContain(summary), 10_000);
  expect((await alertFor(second, changed))?.preview).toBe('Two');
  expect((await alertFor(third, changed))?.preview).toBe(summary);
  expect((await alertFor(third, { ...changed, hide_notification_preview: true }))?.preview).toBe('');
  // Someone outside the chat gets nothing for the same message id.
  expect((await backend.stranger.client.rpc('my_unread_to_sum_up', { p_message: third.id })).data).toBeNull();
});
