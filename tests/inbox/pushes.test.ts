/*
 * Checks against a running backend which database changes make it push to Ben, and what he is
 * told. The tests write rows with plain SQL; `told` waits until the pushes table is empty, then
 * takes what the replaced `sendPush` has collected. All tests share two chats and that one list,
 * so a test that causes a push has to drain it with `told`. Ben's settings are reset before each
 * test, but follows, reminders and the notification history are not.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { PushMessage } from '../../supabase/functions/_shared/push.ts';
import { startBackend } from '../support/backend.ts';

// Who is told what while no app is open. Only the last step, to the phones themselves, is left out.

const phone = vi.hoisted(() => ({ heard: [] as PushMessage[] }));
vi.mock('../../supabase/functions/_shared/push.ts', () => ({
  sendPush: async (tokens: string[], message: PushMessage) => {
    expect(tokens).toEqual(["ben's phone"]);
    phone.heard.push(message);
    // The title decides the answer: an alert called 'refused' counts as not accepted, which the
    // history test needs.
    return { taken: message.title !== 'refused', dead: [] };
  },
}));

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, sql } = backend;

let chat = '';
let group = '';

async function newChat(columns: Record<string, unknown>, members: string[]): Promise<string> {
  const names = Object.keys(columns);
  // Arrays become comma-separated text in the template, so `type` and `name` give `(created_by,
  // type,name) values ($1, $2,$3)`. Numbering starts at $2 because $1 is Anna's id.
  const [row] = await sql<{ id: string }>(
    `insert into public.conversations (created_by, ${names}) values ($1, ${names.map((_, i) => `$${i + 2}`)}) returning id`,
    [anna.id, ...Object.values(columns)],
  );
  for (const id of members) {
    await sql(
      'insert into public.conv_members (conversation_id, user_id) values ($1, $2) on conflict do nothing',
      [row!.id, id],
    );
  }
  return row!.id;
}

beforeAll(async () => {
  chat = await newChat({ type: 'dm' }, [anna.id, ben.id]);
  group = await newChat({ type: 'group', name: 'Climbing' }, [anna.id, ben.id, stranger.id]);
  // Ben alone gets a token, the same one the mock insists on. The doubled quote is one apostrophe
  // in SQL.
  await sql(`insert into public.push_tokens (user_id, token) values ($1, 'ben''s phone')`, [ben.id]);
});

beforeEach(async () => {
  await sql('delete from public.messages');
  await sql(
    `update public.users set hide_notification_preview = false, muted_keywords = '', notify_priority_keywords = '{}',
    notify_mentions_only = false, dnd_start_minute = null, dnd_end_minute = null, snooze_until = null,
    notify_bundle_count_only = false, notify_first_message_only = false, group_default_notify = 'all' where id = $1`,
    [ben.id],
  );
  await sql('update public.conv_members set muted_until = null, seen_at = null');
  await sql('delete from public.user_priority_senders');
  // Comes last so that anything queued by the statements above goes too.
  await sql('delete from public.pushes');
});

const write = (text: string, where = chat, from = anna.id) =>
  sql('insert into public.messages (conversation_id, sender_id, content) values ($1, $2, $3)', [
    where,
    from,
    text,
  ]);
const set = (assignment: string) => sql(`update public.users set ${assignment} where id = $1`, [ben.id]);

/** What was sent since the last look, once the backend has dealt with everything. */
async function told(): Promise<PushMessage[]> {
  await vi.waitFor(async () => expect(await sql('select id from public.pushes')).toEqual([]));
  // An empty table does not prove that `sendPush` has run to its end, so the last call gets a
  // moment to arrive.
  await new Promise((resolve) => setTimeout(resolve, 20));
  return phone.heard.splice(0);
}

it('names the sender, the text and the chat to open, once', async () => {
  await write('Hello Ben');
  expect(await told()).toEqual([
    expect.objectContaining({
      title: 'anna',
      body: 'Hello Ben',
      tag: expect.stringMatching(/^msg:/),
      category: 'message',
      data: { conversationId: chat, otherUserId: anna.id },
    }),
  ]);
  expect(await told()).toEqual([]);
});

it('gives away neither who nor what to people who hide it', async () => {
  await set('hide_notification_preview = true');
  await write('Secret', group);
  const [note] = await told();
  expect(note).toMatchObject({ title: 'New message', body: 'New message' });
  // With its closing quote, `anna"` finds the name where it ends a JSON string, in whichever field
  // it might turn up.
  expect(JSON.stringify(note)).not.toMatch(/anna"|Secret|Climbing/);
});

describe('stays quiet', () => {
  // Minutes 0 to 1439 span the day, so the result does not hang on the hour of the run.
  const allDay = 'dnd_start_minute = 0, dnd_end_minute = 1439';
  it.each([
    ['about own messages', '', 'Hi', ben.id],
    ['with a muted word', "muted_keywords = 'football, rain'", 'So much RAIN', anna.id],
    ['while snoozed', "snooze_until = now() + interval '1 hour'", 'Hi', anna.id],
    ['in quiet hours', allDay, 'Hi', anna.id],
    ['without a mention, if so set', 'notify_mentions_only = true', 'Hi all', anna.id],
    ['in groups that are muted by default', "group_default_notify = 'muted'", 'Hi @ben', anna.id],
  ])('%s', async (_, settings, text, from) => {
    if (settings) await set(settings);
    await write(text, group, from);
    expect(await told()).toEqual([]);
  });

  it('in a muted chat, and about what was read elsewhere', async () => {
    await sql(`update public.conv_members set muted_until = now() + interval '1 hour' where user_id = $1`, [
      ben.id,
    ]);
    await write('Hi');
    expect(await told()).toEqual([]);
    // The mute is lifted in the same step, leaving only the read mark to silence the next message.
    // It lies a minute ahead, later than that message.
    await sql(`update public.conv_members set muted_until = null, seen_at = now() + interval '1 minute'`);
    await write('Hi');
    expect(await told()).toEqual([]);
  });

  it('but not for a favoured person, a priority word or a mention', async () => {
    await set('notify_mentions_only = true');
    await write('Lunch, @ben?', group);
    expect(await told()).toHaveLength(1);
    await set(
      `notify_mentions_only = false, muted_keywords = 'rain', notify_priority_keywords = '{"flood"}'`,
    );
    // Holds both a muted and a priority word, in other case than the settings: the priority word
    // wins.
    await write('Rain! FLOOD!');
    expect(await told()).toHaveLength(1);
    // The word settings stay in force, but 'Call me' contains neither word. Only the favoured
    // sender can carry it through the quiet hours.
    await set(allDay);
    await sql('insert into public.user_priority_senders (user_id, sender_id) values ($1, $2)', [
      ben.id,
      anna.id,
    ]);
    await write('Call me');
    expect(await told()).toHaveLength(1);
  });
});

it('tells of a follow and of a reminder that is due', async () => {
  await sql('insert into public.user_follows (follower_id, followee_id) values ($1, $2)', [anna.id, ben.id]);
  await sql(
    `insert into public.user_reminders (user_id, title, due_at) values ($1, 'Water the plants', now())`,
    [ben.id],
  );
  await sql('select public.fire_reminders()');
  expect(await told()).toEqual([
    expect.objectContaining({ title: 'anna', data: { kind: 'follow', userId: anna.id } }),
    expect.objectContaining({ body: 'Water the plants', data: { url: '/reminders' } }),
  ]);
});

it('the history tells which alerts reached no phone', async () => {
  await sql('delete from public.notification_log');
  const alert = async (title: string, to = ben.id) => {
    await sql(`insert into public.notification_log (user_id, kind, title) values ($1, 'follow', $2)`, [
      to,
      title,
    ]);
    // Each alert is dealt with before the next setting changes; otherwise the snoozed one could go
    // out after the snooze ends.
    await told();
  };
  await alert('without a phone', anna.id);
  await alert('refused');
  await set(`snooze_until = now() + interval '1 hour'`);
  await alert('snoozed');
  await set('snooze_until = null');
  await alert('taken');
  // `is not false` also matches null, so an alert whose outcome is still open keeps this waiting.
  // It passes once the other three are marked false and 'taken' is not.
  await vi.waitFor(async () =>
    expect(await sql('select title from public.notification_log where delivered is not false')).toEqual([
      { title: 'taken' },
    ]),
  );
});

it('only the backend itself may have pushes sent', async () => {
  const ask = (key: string) =>
    fetch(`${backend.url}/functions/v1/push`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${key}` },
    });
  expect((await ask(backend.keys.publishable)).status).toBe(403);
  // The secret key is let in, and the count is 0 because `beforeEach` has emptied the queue.
  expect(await (await ask(backend.keys.secret)).json()).toEqual({ sent: 0 });
  expect((await anna.client.rpc('take_pushes', {})).error?.code).toBe('42501');
});
