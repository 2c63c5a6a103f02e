import { afterAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { auditSentence } from '@/components/groups/auditLog/describeAudit';
import { createGroup } from '@/queries/chat/conversations';
import { getGroupAuditLog, getGroupAuditPeople } from '@/queries/groups/auditLog';
import { getGroupStats } from '@/queries/groups/stats';
import { type Person, startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';

// What the backend writes down about a group, read back as its admins read it.

vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, sql, person } = backend;
beforeEach(() => as(anna));

const group = async (...people: Person[]) =>
  (
    await createGroup(
      anna.id,
      'Walks',
      people.map(({ id }) => id),
    )
  ).data!.id;
const told = async (id: string, filter = {}) =>
  (await getGroupAuditLog(id, filter)).map(auditSentence).reverse();
/** What was logged after the group was made with one more member. */
const since = async (id: string) => (await told(id)).slice(2);
const change = (id: string, settings: object) =>
  anna.client.from('conversations').update(settings).eq('id', id).throwOnError();
const memberRow = (id: string, who: Person) => ({ conversation_id: id, user_id: who.id });

async function say(who: Person, id: string, content: string) {
  const row = { conversation_id: id, sender_id: who.id, content };
  return (await who.client.from('messages').insert(row).select('id').single().throwOnError()).data.id;
}

describe('the log', () => {
  test('tells how people came and went', async () => {
    const id = await group(ben);
    const link = { conversation_id: id, name: 'Flyer' };
    const { data } = await anna.client
      .from('conv_invite_links')
      .insert(link)
      .select()
      .single()
      .throwOnError();
    const join = () => stranger.client.rpc('join_by_invite', { p_token: data.token }).throwOnError();
    const decide = (status: string) =>
      anna.client.from('join_requests').update({ status }).match(memberRow(id, stranger)).throwOnError();
    await join();
    await anna.client.rpc('set_member_tag', { p_conv: id, p_user: stranger.id, p_tag: 'Guide' });
    await stranger.client.from('conv_members').delete().match(memberRow(id, stranger));
    await anna.client.from('conv_invite_links').update({ requires_approval: true }).eq('id', data.id);
    await join();
    await decide('rejected');
    await join();
    await decide('approved');
    await anna.client.from('conv_members').update({ role: 'admin' }).match(memberRow(id, ben));
    await ben.client.from('conv_members').delete().match(memberRow(id, stranger));
    await sql('insert into user_bans (user_id, banned_by, conversation_id) values ($1, $2, $3)', [
      stranger.id,
      ben.id,
      id,
    ]);
    expect(await told(id)).toEqual([
      'anna created the group “Walks”',
      'anna added ben',
      'anna created an invite link “Flyer”',
      'stranger joined the group via invite link “Flyer”',
      'anna tagged stranger as “Guide”',
      'stranger left the group',
      'anna edited the invite link “Flyer”',
      'anna declined stranger’s request to join',
      'anna approved stranger’s request to join (link “Flyer”)',
      'anna made ben an admin',
      'ben removed stranger',
      'ben banned stranger',
    ]);
    expect(await told(id, { category: 'admins' })).toEqual(['anna made ben an admin']);
    expect(await told(id, { userId: ben.id })).toHaveLength(4);
    expect(await getGroupAuditPeople(id)).toContainEqual(expect.objectContaining({ id: ben.id, count: 4 }));
    expect(await getGroupStats(id)).toMatchObject({ members: 2, admins: 2, joins: 3, leaves: 2 });
  });

  test('tells each setting once, and never the token', async () => {
    const id = await group(ben);
    await change(id, { name: 'Hikes', slow_mode_seconds: 60 });
    await change(id, { group_visibility: 'public' });
    await change(id, { invite_token: 'secret0123456789secret01' });
    await change(id, { restrict_saving: true, bubble_radius: 8 });
    await change(id, { restrict_saving: true });
    expect(await since(id)).toEqual([
      'anna changed the group name to “Hikes”',
      'anna set slow mode to 1 minute',
      'anna set the visibility to Public',
      'anna created the invite link',
      'anna turned on Protect content',
      'anna changed the group’s look',
    ]);
    expect(JSON.stringify(await getGroupAuditLog(id))).not.toContain('secret');
  });

  test("tells of pins and of deleting another's messages, not of one's own or expired ones", async () => {
    const id = await group(ben);
    const ids = [await say(ben, id, 'One'), await say(ben, id, 'Two'), await say(anna, id, 'Mine')];
    await anna.client.rpc('pin_message', { p_conversation_id: id, p_message_id: ids[0]! });
    await anna.client.from('messages').delete().in('id', ids);
    await sql('update messages set expires_at = now() where id = $1', [await say(ben, id, 'Brief')]);
    await anna.client.rpc('purge_expired_messages');
    expect(await since(id)).toEqual(['anna pinned a message', 'anna deleted 2 messages from ben']);
    expect((await getGroupAuditLog(id))[0]!.meta.preview).toBe('Two');
  });

  test('keeps the name of an account that is gone', async () => {
    const carl = await person('carl');
    const id = await group(carl);
    await say(carl, id, 'Bye');
    await carl.client.rpc('delete_my_account').throwOnError();
    expect((await told(id)).slice(1)).toEqual(['anna added carl', 'carl deleted their account']);
  });

  test('comes in pages that lose nothing at equal times', async () => {
    const id = await group();
    await sql(
      `insert into conv_audit_log (conversation_id, at, action, category) select $1, now(), 'live_ended', 'messages' from generate_series(1, 50)`,
      [id],
    );
    const first = await getGroupAuditLog(id);
    const second = await getGroupAuditLog(id, { before: first.at(-1) });
    expect([first.length, new Set([...first, ...second].map((entry) => entry.id)).size]).toEqual([40, 51]);
  });

  test('and the statistics are for admins, and nobody writes to it', async () => {
    const id = await group(ben);
    for (const who of [ben, stranger]) {
      as(who);
      await expect(getGroupAuditLog(id)).rejects.toThrow('Only admins see recent actions.');
      await expect(getGroupAuditPeople(id)).rejects.toThrow('Only admins');
      await expect(getGroupStats(id)).rejects.toThrow('Only admins');
    }
    const forged = await anna.client.rpc('log_group_action', { p_conv: id, p_action: 'member_left' });
    expect(forged.error).not.toBeNull();
    expect(
      (await anna.client.from('conv_audit_log').delete().eq('conversation_id', id)).error,
    ).not.toBeNull();
  });
});

test("the statistics count thirty days by the caller's clock", async () => {
  const id = await group(ben);
  // Ten past midnight for somebody five and a half hours ahead of UTC, so many days ago.
  const place = async (who: Person, daysAgo: number) =>
    sql(
      `update messages set created_at = ((now() at time zone 'Asia/Kolkata')::date - $2::integer + time '00:10')
        at time zone 'Asia/Kolkata' where id = $1`,
      [await say(who, id, 'Hello'), daysAgo],
    );
  await place(ben, 1);
  await place(ben, 29);
  await place(anna, 1);
  await place(anna, 30);
  const { data } = await anna.client.rpc('group_stats', { p_conv: id, p_tz_offset_min: -330 }).throwOnError();
  const stats = data as Awaited<ReturnType<typeof getGroupStats>>;
  expect(stats).toMatchObject({ messages: 3, senders: 2, top: [{ name: 'ben', count: 2 }, { count: 1 }] });
  expect(stats.hours).toEqual([3, ...Array(23).fill(0)]);
  expect(stats.days.map((day) => day.messages)).toEqual([1, ...Array(27).fill(0), 2, 0]);
  expect(stats.days.at(-1)!.d).toBe(new Date(Date.now() + 330 * 60_000).toISOString().slice(0, 10));
});
