/*
 * Calls the operator's database functions with the admin client and checks their effect through
 * the clients of ordinary users. Jobs that normally wait for the clock are started by hand, and
 * time is moved by rewriting stored timestamps. Pushes are caught in `phone.heard` in the order
 * they arrive. The tests share one backend, so bans, links and counters can outlast the test that
 * made them.
 */
import { afterAll, expect, test, vi } from 'vitest';
import type { PushMessage } from '../../supabase/functions/_shared/push.ts';
import { startBackend } from '../support/backend.ts';

// What the backend does for the operator, and by the clock.

const phone = vi.hoisted(() => ({ heard: [] as PushMessage[] }));
vi.mock('../../supabase/functions/_shared/push.ts', () => ({
  sendPush: async (_: string[], message: PushMessage) => {
    phone.heard.push(message);
    return { taken: true, dead: [] };
  },
}));

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, admin, sql } = backend;
const chat = (await anna.client.rpc('resolve_dm', { other_user: ben.id })).data!;
/**
 * Nothing empties the list, so the count is the total since the start and not since the last wait.
 */
const heard = (count: number) => vi.waitFor(() => expect(phone.heard).toHaveLength(count), 10_000);

test('a report is acted on with the secret key, and with no other', async () => {
  const { data: message } = await ben.client
    .from('messages')
    .insert({ conversation_id: chat, sender_id: ben.id, content: 'Buy now' })
    .select('id')
    .single();
  await anna.client.from('reports').insert({
    reporter_id: anna.id,
    target_user_id: ben.id,
    target_message_id: message!.id,
    category: 'spam',
  });
  const [report] = (await admin.rpc('open_reports', {})).data!;
  expect(report).toMatchObject({ target: 'ben', message: 'Buy now' });

  // Anna tries each step first and is refused with 42501, the Postgres code for missing privilege;
  // then the admin succeeds. The ban comes last, and the checks below rely on all three having
  // been carried out.
  const steps = [
    ['close_report', { p_report: report!.id, p_outcome: 'actioned', p_remove_message: true }],
    ['warn_user', { p_user: ben.id, p_reason: 'Ads' }],
    ['ban_user', { p_user: ben.id, p_reason: 'Ads', p_days: 3 }],
  ] as const;
  expect((await anna.client.rpc('open_reports', {})).error?.code).toBe('42501');
  for (const [name, args] of steps) {
    expect((await anna.client.rpc(name, args)).error?.code).toBe('42501');
    expect((await admin.rpc(name, args)).error).toBeNull();
  }
  expect((await admin.rpc('open_reports', {})).data).toEqual([]);
  expect((await anna.client.from('messages').select('id')).data).toEqual([]);
  // PostgREST turns the code PT403 into the HTTP status 403. The ban shuts ben out even from his
  // own warning, and once `lift_bans` has lifted that one ban, the same query returns it.
  expect((await ben.client.from('user_warnings').select('reason')).error?.code).toBe('PT403');
  expect((await admin.rpc('lift_bans', { p_user: ben.id })).data).toBe(1);
  expect((await ben.client.from('user_warnings').select('reason')).data).toEqual([{ reason: 'Ads' }]);
});

test('news reach only who wants them, and the evening brings the summary of groups', async () => {
  await sql(`insert into push_tokens (user_id, token) values ($1, 'phone')`, [ben.id]);
  await ben.client.from('notif_prefs').insert({ user_id: ben.id, marketing: false });
  await admin.rpc('announce', { p_topic: 'marketing', p_title: 'Sale', p_body: '' });
  await admin.rpc('announce', { p_topic: 'nudges', p_title: 'Tip', p_body: '' });
  await heard(1);

  const [group] = await sql(
    `insert into conversations (type, name, created_by) values ('group', 'Climbing', $1) returning id`,
    [anna.id],
  );
  await sql(
    'insert into conv_members (conversation_id, user_id) values ($1, $2), ($1, $3) on conflict do nothing',
    [group!.id, anna.id, ben.id],
  );
  await sql(`insert into messages (conversation_id, sender_id, content) values ($1, $2, 'Hi')`, [
    group!.id,
    anna.id,
  ]);
  // Waiting for the group message's own push keeps it ahead of the summary in the list.
  await heard(2);
  // The zone in which it is seven in the evening now.
  await sql(
    `with evening as (
      select name from (select 'Etc/GMT' || to_char(n, 'FMSG99') as name from generate_series(-12, 11) n) zones
      where extract(hour from now() at time zone name) = 19
    ) update users set notify_group_summary = true, push_priority = 'critical', timezone = (select name from evening) where id = $1`,
    [ben.id],
  );
  // The 24 offsets cover every hour once, so exactly one zone is at 19 whenever this runs. The
  // signs in these names are reversed: at 14:20 UTC the match is Etc/GMT-5, which is five hours
  // ahead and shows 19:20.
  await sql('select send_group_summaries()');
  await heard(3);
  // The sale is absent because ben turned marketing off. The empty object matches any push and
  // holds the place of the one for 'Hi'.
  expect(phone.heard).toMatchObject([
    { title: 'Tip' },
    {},
    { title: 'Unread in 1 group', body: 'Climbing', priority: 'critical' },
  ]);
});

test('a calendar link leads to no neighbour of the server, by hand or by the clock', async () => {
  // The link points to the test's own backend, an address that is not public.
  const ics_url = `${backend.url}/basic.ics`;
  await anna.client.from('calendar_subscriptions').insert({ user_id: anna.id, ics_url }).throwOnError();
  await anna.client.from('users').update({ calendar_sync_enabled: true }).eq('id', anna.id);
  await sql('select queue_calendar_syncs()');
  const refusal = 'That address is not public.';
  await expect
    .poll(async () => (await anna.client.from('calendar_subscriptions').select('last_error')).data, {
      timeout: 10_000,
    })
    .toEqual([{ last_error: refusal }]);
  expect((await anna.client.functions.invoke('calendar-sync', { body: {} })).data).toEqual({
    ok: false,
    count: 0,
    error: refusal,
  });
  expect((await stranger.client.from('calendar_subscriptions').select('ics_url')).data).toEqual([]);

  const status = async () =>
    (await ben.client.from('users').select('live_status').eq('id', anna.id).single()).data?.live_status;
  // No sync can succeed with this link, so the admin stores a meeting directly. It runs until
  // 2100, so only switching the sync off can end it here.
  const p_windows = [
    { starts_at: new Date(Date.now() - 60_000).toISOString(), ends_at: '2100-01-01T00:00:00Z' },
  ];
  await anna.client.from('users').update({ auto_status_based_on_calendar: true }).eq('id', anna.id);
  await admin.rpc('store_calendar', { p_user: anna.id, p_link: ics_url, p_windows }).throwOnError();
  expect(await status()).toMatchObject({ status: 'in_meeting' });
  await anna.client.from('users').update({ calendar_sync_enabled: false }).eq('id', anna.id);
  expect(await status()).toMatchObject({ status: 'available' });
});

test('a calendar is read five times in five minutes, also when its link is saved anew', async () => {
  // Each turn deletes the subscription and adds it again, so the count must be kept apart from
  // that row. The fifth read, at index 4, still gets as far as the address check; the sixth is
  // turned away for coming too often.
  const answers = [];
  for (let turn = 0; turn < 6; turn++) {
    await ben.client.from('calendar_subscriptions').delete().eq('user_id', ben.id);
    await ben.client.from('calendar_subscriptions').insert({ user_id: ben.id, ics_url: backend.url });
    answers.push((await ben.client.functions.invoke('calendar-sync')).data.error);
  }
  expect(answers.slice(4)).toEqual(['That address is not public.', expect.stringContaining('too often')]);
  const { data } = await ben.client.from('calendar_subscriptions').select('last_error');
  expect(data).toEqual([{ last_error: answers[5] }]);
  // Six minutes is past the five-minute span, so counting starts again and the first answer
  // returns.
  await sql(`update calendar_reads set counted_since = now() - interval '6 minutes'`);
  expect((await ben.client.functions.invoke('calendar-sync')).data.error).toBe(answers[0]);
});

test('nobody buries the operator in reports or requests', async () => {
  // All 101 rows go in with one statement, so the limit has to count rows that arrive together.
  const reports = Array(101).fill({ reporter_id: stranger.id, category: 'child_safety' });
  expect((await stranger.client.from('reports').insert(reports)).error?.message).toMatch(/tomorrow/);
  const requests = Array(11).fill({ user_id: stranger.id, kind: 'export' });
  expect((await stranger.client.from('dsar_requests').insert(requests)).error?.message).toMatch(/tomorrow/);
});

test('thousands of keywords and the longest message don’t hold the pushes up', async () => {
  const began = performance.now();
  // None of the 2,500 words occurs in the text, so no early match can cut the search short.
  await sql(`select holds_word(repeat('é', 100000), array(select 'x' || n from generate_series(1, 2500) n))`);
  expect(performance.now() - began).toBeLessThan(2000);
});

test('visitors can’t fill the database with refusals for age, and none is kept for ever', async () => {
  // A birth year twelve years back makes the child eleven or twelve on any day of the year.
  const refuse = (p_email: string, p_dob = `${new Date().getFullYear() - 12}-05-05`) =>
    backend.visitor.rpc('record_age_rejection', { p_email, p_dob }).throwOnError();
  const kept = async () => (await sql('select from age_rejections')).length;
  // Postgres accepts 'infinity' as a date, so the function itself has to pass over it, and it does
  // so without an error.
  await refuse('unborn@x.test', 'infinity');
  expect(await kept()).toBe(0);
  // The five refusals beyond 100 are dropped silently; an error would make `throwOnError` fail the
  // test.
  for (let child = 0; child < 105; child++) await refuse(`${child}@x.test`);
  expect(await kept()).toBe(100);
  await sql(`update age_rejections set rejected_at = now() - interval '91 days'`);
  // This one comes before the old rows are cleared by hand, and it is the one left at the end: 100
  // refusals from 91 days ago don't keep a new one out.
  await refuse('late@x.test');
  await sql('select forget_age_rejections()');
  expect(await kept()).toBe(1);
});
