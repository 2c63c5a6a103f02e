/*
 * Asks the backend for things that people have no right to and checks that they get nothing and
 * change nothing. Each test first sets up a lawful state with `dm`, `groupOf`, `sent` or `sql`,
 * often shows that the way is open, then takes the right away and tries again. `ask` talks to the
 * REST interface directly, so requests can have any form. People and rows stay for later tests in
 * the same database, which is why many tests make somebody new.
 */
import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { type Person, startBackend } from '../support/backend.ts';

// Ways past the rules that were open once: by people who were blocked or removed, who know a password only, or who
// make up what the database is told.

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, sql, person, url, keys } = backend;

/** Plain HTTP, for what the client library would never send. */
async function ask(
  { client }: Person,
  method: string,
  path: string,
  body?: object,
  prefer = 'return=minimal',
  accept = '*/*',
) {
  // The request carries the person's own session, so the database judges it as that person, just
  // as it would from the app.
  const { data } = await client.auth.getSession();
  const reply = await fetch(`${url}/rest/v1/${path}`, {
    method,
    headers: {
      apikey: keys.publishable,
      authorization: `Bearer ${data.session!.access_token}`,
      'content-type': 'application/json',
      prefer,
      accept,
    },
    body: body && JSON.stringify(body),
  });
  // With `return=minimal` a successful write has an empty body, which `JSON.parse` would choke on.
  const text = await reply.text();
  return { status: reply.status, data: text ? JSON.parse(text) : null };
}

async function dm(one: Person, other: Person): Promise<string> {
  const { data, error } = await one.client.rpc('resolve_dm', { other_user: other.id });
  // Failing here keeps a broken setup from looking like a refusal later in the test.
  if (!data) throw error;
  return data;
}

async function groupOf(owner: Person, ...members: Person[]): Promise<string> {
  const made = await owner.client
    .from('conversations')
    .insert({ type: 'group', name: 'Choir' })
    .select('id')
    .single();
  const id = made.data!.id;
  // All members go in with a single insert by the owner, their own row first.
  const people = [owner, ...members].map((who) => ({ conversation_id: id, user_id: who.id }));
  await owner.client.from('conv_members').insert(people).throwOnError();
  return id;
}

async function sent(by: Person, chat: string, content: string, more: object = {}): Promise<string> {
  // `more` is spread last, so a caller can add columns or replace the usual ones.
  const message = { conversation_id: chat, sender_id: by.id, content, ...more };
  const { data, error } = await by.client.from('messages').insert(message).select('id').single();
  if (!data) throw error;
  return data.id;
}

/**
 * Long enough to go over each limit it is used on below.
 */
const HUGE = 'x'.repeat(200_000);

describe('who is not in the chat any more', () => {
  let pest: Person;
  let chat: string;
  let group: string;
  let theirs: string;
  // The order matters: the pest writes, reacts and shares a place while that is still allowed.
  // Then Anna blocks them, which closes the direct chat, and removes them from the group. What
  // they made remains, and the attempts below try to use it.
  beforeAll(async () => {
    pest = await person('pest');
    chat = await dm(anna, pest);
    theirs = await sent(anna, chat, 'Leave me alone');
    await sent(pest, chat, 'a file', {
      media_type: 'file',
      media_url: 'https://x.test/storage/v1/object/public/chat-media/a/a',
      media_name: 'a.pdf',
    });
    group = await groupOf(anna, pest);
    const inGroup = await sent(pest, group, 'hello');
    await pest.client.from('reactions').insert({ message_id: inGroup, user_id: pest.id, emoji: '👍' });
    // The share would run until 2100, so it can't have expired by itself when the attempt to
    // extend it is made.
    const place = { sharer_id: pest.id, conversation_id: group, expires_at: '2100-01-01', current_lat: 1 };
    await pest.client.from('live_location_shares').insert(place).throwOnError();
    await anna.client.from('blocks').insert({ blocker_id: anna.id, blocked_id: pest.id });
    await anna.client.from('conv_members').delete().eq('conversation_id', group).eq('user_id', pest.id);
  });

  /** What Anna finds in the two chats. */
  const seen = () =>
    Promise.all(
      ['messages', 'reactions', 'conversations', 'pinned_messages', 'live_location_shares'].map((table) =>
        sql(`select t::text as row from ${table} t order by 1`),
      ),
    );

  // No filter: then no right to read stands in the way.
  const ways: [string, string, string, () => object][] = [
    ['renames an old file', 'PATCH', 'messages', () => ({ media_name: 'You fool.pdf' })],
    ['changes an old text', 'PATCH', 'messages', () => ({ content: 'You fool' })],
    ['moves a reaction over', 'PATCH', 'reactions', () => ({ message_id: theirs, emoji: '💩' })],
    ['shows a place again', 'PATCH', 'live_location_shares', () => ({ expires_at: '2100-01-01' })],
    [
      'leaves in pictures',
      'POST',
      'messages',
      () => ({
        conversation_id: chat,
        sender_id: pest.id,
        is_system: true,
        subtype: 'leave',
        media_type: 'image',
        media_url: 'https://x.test/storage/v1/object/public/chat-media/a/insult.jpg',
      }),
    ],
    [
      'hangs up a picture',
      'PATCH',
      'conversations',
      () => ({ background_image_url: 'https://x.test/storage/v1/object/public/chat-media/a/b.jpg' }),
    ],
    ['pins', 'POST', 'rpc/pin_message', () => ({ p_conversation_id: chat, p_message_id: theirs })],
    ['wipes the chat', 'POST', 'rpc/clear_history_for_everyone', () => ({ conv: chat })],
    ['deletes the chat', 'POST', 'rpc/delete_chat_for_everyone', () => ({ conv: chat })],
  ];
  // The bodies are functions because `chat` and `theirs` get their values in `beforeAll`, after
  // this table has been read.
  test.each(ways)('%s in vain', async (_, method, path, body) => {
    // Compares whole tables before and after, so a change to any row in them would show, even one
    // beside the status 403.
    const before = await seen();
    expect((await ask(pest, method, path, body())).status).toBe(403);
    expect(await seen()).toEqual(before);
  });

  test('rings no more after a call of earlier', async () => {
    const caller = await person('caller');
    const theirChat = await dm(caller, ben);
    const call = { conversation_id: theirChat, caller_id: caller.id, callee_id: ben.id, type: 'voice' };
    await caller.client.from('calls').insert(call).throwOnError();
    // Sends on the callee's private channel. A rejected promise and an unsuccessful answer both
    // become false.
    const ring = () =>
      caller.client
        .channel(`calls:user:${ben.id}`, { config: { private: true } })
        .httpSend('ring', {})
        .then(
          ({ success }) => success,
          () => false,
        );
    // The first ring gets through because of the call between the two. That row is still there
    // after the block, so the block has to be looked at as well.
    expect(await ring()).toBe(true);
    await ben.client.from('blocks').insert({ blocker_id: ben.id, blocked_id: caller.id });
    expect(await ring()).toBe(false);
  });
});

describe('made-up rows', () => {
  test('the address of a view-once photo is told to nobody who claims to have sent it', async () => {
    const group = await groupOf(anna, ben);
    const id = await sent(anna, group, '', {
      media_url: `view-once:${anna.id}/once.jpg`,
      media_type: 'image',
      view_once: true,
    });
    // Ben is in the group and the stranger isn't; being a member doesn't help either.
    for (const spy of [ben, stranger]) {
      // `view_once_url` takes a whole message from the caller. This builds the real one with only
      // its sender replaced by the spy, as text that PostgreSQL reads back as a row. The sender
      // named in it therefore proves nothing.
      const [forged] = await sql(
        `select jsonb_populate_record(m, jsonb_build_object('sender_id', $2::text))::text as row
         from messages m where id = $1`,
        [id, spy.id],
      );
      const { data } = await ask(spy, 'POST', 'rpc/view_once_url', { message: forged!.row });
      expect(data).toBeNull();
    }
  });

  test('an admin can’t turn somebody’s request to join into another’s', async () => {
    const shy = await person('shy');
    // Shy lets nobody add them to groups, so a request in their name is the one way left to get
    // them in.
    await shy.client.from('users').update({ who_can_add_to_groups: 'nobody' }).eq('id', shy.id);
    const trap = await groupOf(stranger);
    await stranger.client
      .from('conversations')
      .update({ is_public: true, join_requires_approval: true })
      .eq('id', trap)
      .throwOnError();
    await ben.client.from('join_requests').insert({ conversation_id: trap, user_id: ben.id }).throwOnError();
    // Ben's request is a real one. The change puts Shy's id into it and approves it at the same
    // time. The answer isn't checked, as what counts is who is in the group afterwards.
    await ask(stranger, 'PATCH', `join_requests?conversation_id=eq.${trap}`, {
      user_id: shy.id,
      status: 'approved',
    });
    const members = await sql('select user_id from conv_members where conversation_id = $1', [trap]);
    expect(members.map((row) => row.user_id)).not.toContain(shy.id);
  });

  test('an invite link leads where it was made, whoever claims its token', async () => {
    const choir = await groupOf(anna);
    const link = await anna.client
      .from('conv_invite_links')
      .insert({ conversation_id: choir, created_by: anna.id })
      .select('token')
      .single();
    const { token } = link.data!;
    const trap = await groupOf(stranger);
    // The stranger gives their own group the token of Anna's link. Whether that is stored doesn't
    // matter here: Ben, who follows the link, has to land in the choir.
    await stranger.client.from('conversations').update({ invite_token: token }).eq('id', trap);
    expect((await ben.client.rpc('join_by_invite', { p_token: token })).data).toMatchObject({
      conversation_id: choir,
    });
  });

  test('views of stories and seats in rooms don’t move to where one can’t go', async () => {
    const media_url = 'https://app.test/storage/v1/object/public/chat-media/a/story.jpg';
    // The story is for close friends, and nothing here makes the stranger one. The room below it
    // belongs to a group with Anna alone in it.
    const [hers] = await sql(
      `insert into stories (user_id, media_url, media_type, audience) values ($1, $2, 'image', 'close_friends') returning id`,
      [anna.id, media_url],
    );
    const [room] = await sql(
      'insert into voice_rooms (host_id, conversation_id) values ($1, $2) returning id',
      [anna.id, await groupOf(anna)],
    );
    // The stranger needs a view and a seat that are rightly theirs, for a change to have a row to
    // work on. `p_device` just needs some id, so their own serves.
    const story = { user_id: stranger.id, media_url, media_type: 'image' };
    const mine = await stranger.client.from('stories').insert(story).select('id').single();
    const open = await stranger.client.rpc('start_room', { p_kind: 'voice' }).throwOnError();
    await stranger.client
      .from('story_views')
      .insert({ story_id: mine.data!.id, user_id: stranger.id })
      .throwOnError();
    await stranger.client.rpc('join_room', { p_room: open.data, p_device: stranger.id }).throwOnError();
    // The row is the stranger's own, but the story it would point to isn't open to them; the same
    // goes for the seat and the room.
    expect((await ask(stranger, 'PATCH', 'story_views', { story_id: hers!.id })).status).toBe(403);
    expect((await ask(stranger, 'PATCH', 'voice_room_participants', { room_id: room!.id })).status).toBe(403);
  });
});

describe('who may not enter', () => {
  test.each([
    ['GET', 'user_bans', 'users!user_bans_user_id_fkey'],
    ['DELETE', 'push_tokens', 'users'],
  ])('%s %s leads to nothing else', async (method, table, embed) => {
    const locked = await person(`locked_${method.toLowerCase()}`);
    // Gives the account a row in both tables, so that reading the bans and deleting the tokens
    // each find something.
    await sql('insert into push_tokens (user_id, token) values ($1, $2)', [locked.id, randomUUID()]);
    await sql('insert into user_bans (user_id) values ($1)', [locked.id]);
    await sql(`insert into saved_replies (user_id, shortcut, content) values ($1, 'pin', '1234')`, [
      locked.id,
    ]);
    // Asks for the person behind the row in the same request, and for their saved replies through
    // that person. `user_bans` needs the foreign key's name to say which link to `users` is meant.
    const path = `${table}?user_id=eq.${locked.id}&select=user_id,person:${embed}(username,saved_replies(content))`;
    // `return=representation` makes the DELETE hand back the removed row together with what is
    // nested in it.
    const { data } = await ask(locked, method, path, undefined, 'return=representation');
    // The row itself comes back, but the way on from it to the person ends in null.
    expect(data).toEqual([{ user_id: locked.id, person: null }]);
  });

  test('functions are closed to suspended accounts too', async () => {
    const banned = await person('banned');
    await sql('insert into user_bans (user_id) values ($1)', [banned.id]);
    // The bodies are empty, so 403 also shows that the suspension is looked at before the content.
    // The name is compared along with the status so that a failure tells which function it was.
    for (const name of ['ai-assist', 'link-preview', 'image-from-link']) {
      const { error } = await banned.client.functions.invoke(name, { body: {} });
      expect([name, error?.context.status]).toEqual([name, 403]);
    }
  });
});

describe('people who keep to themselves', () => {
  test('opening a chat with somebody makes nobody their contact', async () => {
    const vera = await person('vera');
    await vera.client.from('users').update({ phone: '+4917012345' }).eq('id', vera.id);
    const phone = async () => (await stranger.client.rpc('profile_phones', { p_ids: [vera.id] })).data;
    const chat = await dm(stranger, vera);
    // Both the chat and the group are the stranger's doing, and Vera's number stays hidden. Only
    // once she has written back herself is it told.
    await groupOf(stranger, vera);
    expect(await phone()).toEqual([]);
    await sent(vera, chat, 'Hello!');
    expect(await phone()).toEqual([{ id: vera.id, phone: '+4917012345' }]);
  });

  test('an anonymous member’s name is nowhere to be had', async () => {
    const nora = await person('nora_secret');
    const group = await groupOf(anna, nora, ben);
    await nora.client.from('users').update({ anonymous_in_groups: true }).eq('id', nora.id);
    const poll = await anna.client.rpc('send_poll', {
      p_conversation_id: group,
      p_question: 'Tea?',
      p_options: ['Yes', 'No'],
    });
    const { poll_id } = poll.data as { poll_id: string };
    // The vote needs the id of an option, which is read from the poll's view first.
    const asNora = await nora.client.rpc('get_poll_views', { p_poll_ids: [poll_id] });
    const [view] = asNora.data as { options: { id: string }[] }[];
    await nora.client.rpc('vote_poll', { p_poll_id: poll_id, p_option_ids: [view!.options[0]!.id] });
    const message = await sent(nora, group, 'Nobody knows me');
    // With a token on record there is a device to notify, so `message_notes` has a row for Ben to
    // look into.
    await sql(`insert into push_tokens (user_id, token) values ($1, 'of-ben')`, [ben.id]);
    const chat = await dm(ben, nora);
    await sent(ben, chat, 'Who are you?');
    // This comes last, since Ben's message to her had to be sent before. From now on his next
    // message and the stranger's new chat run into her setting, and those answers are searched for
    // the name too.
    await nora.client.from('users').update({ who_can_message: 'nobody' }).eq('id', nora.id);

    const found = await Promise.all([
      ben.client.from('users').select('username').eq('id', nora.id),
      ben.client.rpc('get_poll_views', { p_poll_ids: [poll_id] }),
      ben.client.rpc('search_my_messages', { q: 'Nobody knows' }),
      ben.client.rpc('search_my_messages', { q: 'Who are you' }),
      ben.client.from('messages').insert({ conversation_id: chat, sender_id: ben.id, content: '?' }),
      stranger.client.rpc('resolve_dm', { other_user: nora.id }),
      sql('select * from message_notes($1) where user_id = $2', [message, ben.id]),
    ]);
    // Without a row for Ben the search below would find no name in the notification simply because
    // there was none.
    expect(found[6]).toHaveLength(1);
    // Searches the answers as a whole, so the name would be found in whichever field it stood.
    expect(JSON.stringify(found)).not.toContain('nora_secret');
  });
});

describe('what would burden everybody', () => {
  // Each entry gives the words for the test's title and a write that goes over one limit. They are
  // functions so that nothing is sent before the tests run.
  const tooLong: [string, (chat: string) => Promise<{ status: number }>][] = [
    ['the name of a file', (chat) => ask(ben, 'POST', 'messages', note(chat, { media_name: HUGE }))],
    [
      'a text’s details',
      (chat) => ask(ben, 'POST', 'messages', note(chat, { client_metadata: { a: HUGE } })),
    ],
    [
      'an edited text',
      async (chat) => {
        // Starts with a short text, because the limit has to hold for changes as well as for new
        // messages.
        const id = await sent(ben, chat, 'short');
        return ask(ben, 'PATCH', `messages?id=eq.${id}`, { content: HUGE });
      },
    ],
    ['a person’s name', () => ask(ben, 'PATCH', `users?id=eq.${ben.id}`, { display_name: HUGE })],
    [
      'a chat’s picture',
      (chat) => ask(ben, 'PATCH', `conversations?id=eq.${chat}`, { background_image_url: HUGE }),
    ],
  ];
  // The table above can use this although it stands below it: its functions run only later, in the
  // tests.
  const note = (chat: string, more: object) => ({
    conversation_id: chat,
    sender_id: ben.id,
    content: 'x',
    ...more,
  });
  test.each(tooLong)('%s has an end', async (_, write) => {
    expect((await write(await dm(anna, ben))).status).toBe(400);
  });

  test('no time without end stops the work that is done for all', async () => {
    // '-infinity' is a valid time in PostgreSQL and stays the same however many days are added, so
    // a daily reminder starting there would never catch up with the present.
    const endless = { user_id: stranger.id, title: 'x', rrule: 'FREQ=DAILY', next_fire_at: '-infinity' };
    expect((await ask(stranger, 'POST', 'recurring_reminders', endless)).status).toBe(400);
    const group = await groupOf(stranger);
    const wait = (days: number) =>
      ask(stranger, 'PATCH', `conversations?id=eq.${group}`, { archive_when_empty_days: days });
    // 2 ** 31 − 1 is the largest number an integer column holds, and it is refused. 100,000,000
    // days, more than 270,000 years, are accepted, so the job that reckons with them has to cope.
    expect((await wait(2 ** 31 - 1)).status).toBe(400);
    expect((await wait(100_000_000)).status).toBe(204);
    // An empty group is what the archiving looks for, so the long wait really comes into its
    // reckoning. One row in the result means that both functions ran through without an error.
    await stranger.client.from('conv_members').delete().eq('conversation_id', group);
    await expect(sql('select archive_empty_chats(), fire_reminders()')).resolves.toHaveLength(1);
  });

  test('following again and again rings once', async () => {
    const pair = { follower_id: ben.id, followee_id: stranger.id };
    // The follow is gone after each round, so its row can't be what prevents a second entry in the
    // log.
    for (let i = 0; i < 3; i++) {
      await ben.client.from('user_follows').insert(pair).throwOnError();
      await ben.client.from('user_follows').delete().match(pair).throwOnError();
    }
    expect((await stranger.client.from('notification_log').select('kind')).data).toHaveLength(1);
  });

  test('nobody has read what comes in future', async () => {
    const [one, other] = [await person('one'), await person('other')];
    const chat = await dm(one, other);
    // 'infinity' is later than any other time, so stored as it is it would mark all future
    // messages as read.
    await one.client.rpc('mark_chat_read', { conv: chat, upto: 'infinity' });
    const { data } = await other.client
      .from('conv_members')
      .select('last_read_at')
      .eq('user_id', one.id)
      .single();
    // The second on top allows for clocks that differ a little. Had 'infinity' been kept,
    // `Date.parse` would give NaN and the comparison would fail.
    expect(Date.parse(data!.last_read_at!)).toBeLessThanOrEqual(Date.now() + 1000);
  });
});

test('a subscriber who comes and goes says nothing in a channel, and an account or a group that goes says no goodbye', async () => {
  const [{ id }] = (await sql<{ id: string }>(
    `insert into conversations (type, name, is_public, created_by) values ('channel', 'News', true, $1) returning id`,
    [anna.id],
  )) as [{ id: string }];
  await sql('insert into conv_members (conversation_id, user_id) values ($1, $2), ($1, $3)', [
    id,
    anna.id,
    ben.id,
  ]);
  // Ben leaves by himself, which is the case in which a group might get a line about it.
  await ben.client
    .from('conv_members')
    .delete()
    .match({ conversation_id: id, user_id: ben.id })
    .throwOnError();
  const gone = await person('gone-for-good');
  // `kept` loses a member because the account is deleted, and stays itself; `dropped` is deleted
  // as a whole.
  const [kept, dropped] = [await groupOf(anna, gone), await groupOf(anna, ben)];
  await gone.client.rpc('delete_my_account').throwOnError();
  await anna.client.rpc('delete_chat_for_everyone', { conv: dropped }).throwOnError();
  expect(
    await sql(`select from messages where conversation_id in ($1, $2) and subtype = 'leave'`, [id, kept]),
  ).toEqual([]);
});

test('where somebody was is not told after their share, nor to whom they blocked', async () => {
  const [sharer, friend] = [await person('sharer'), await person('friend')];
  const chat = await dm(sharer, friend);
  const share = async () => {
    const expires_at = new Date(Date.now() + 600_000).toISOString();
    const row = { conversation_id: chat, expires_at, current_lat: 1, current_lng: 2 };
    return (await sharer.client.from('live_location_shares').insert(row).select('id').single()).data!.id;
  };
  const seen = async (id: string) =>
    (await friend.client.from('live_location_shares').select('current_lat').eq('id', id)).data;
  // One share is ended by hand, one runs out, and one goes on to show that the others' clearing
  // doesn't touch it.
  const [stopped, runOut, running] = [await share(), await share(), await share()];
  await sharer.client
    .from('live_location_shares')
    .update({ expires_at: new Date().toISOString() })
    .eq('id', stopped);
  // The row can still be read, but the place in it is gone at once, before any job has run.
  expect(await seen(stopped)).toEqual([{ current_lat: null }]);
  await sql(
    `update live_location_shares set expires_at = clock_timestamp() + interval '0.2s' where id = $1`,
    [runOut],
  );
  // Nothing is written when a share runs out by itself, so the job has to clear it. It is run
  // again at each look until the time is over and the place is gone.
  await expect
    .poll(() => sql('select run_scheduled_jobs()').then(() => seen(runOut)), { timeout: 20_000 })
    .toEqual([{ current_lat: null }]);
  expect(await seen(running)).toEqual([{ current_lat: 1 }]);

  // The message has to be sent before the block, to give the friend something to hang a thread on
  // afterwards.
  const root_message_id = await sent(sharer, chat, 'Bye');
  await sharer.client.from('blocks').insert({ blocker_id: sharer.id, blocked_id: friend.id }).throwOnError();
  // After the block even the running share is hidden, the whole row and not just the place.
  expect(await seen(running)).toEqual([]);
  const thread = { root_message_id, conversation_id: chat, title: 'You fool' };
  expect((await ask(friend, 'POST', 'message_threads', thread)).status).toBe(403);
});

// Each case adds something to the request that can spoil or undo its result after the PIN has been
// compared: a filter, an empty page, a rollback or a limit on rows. The PIN function can't see to
// that by itself, since it happens around it.
test.each([
  ['a condition', '?verify_chat_pin->>ok=eq.true', 'return=minimal'],
  ['a limit', '?limit=0', 'return=minimal'],
  ['a rollback', '', 'tx=rollback'],
  ['a most', '', 'handling=strict, max-affected=0'],
])('a wrong PIN counts or tells nothing, whatever is asked with it: %s', async (_, query, prefer) => {
  const p_conversation = await groupOf(anna);
  await anna.client.rpc('set_chat_pin', { p_conversation, p_pin: '1234' }).throwOnError();
  // The last argument asks for a single object instead of a list, so an answer without exactly one
  // row becomes an error.
  const tries = (p_pin: string) =>
    ask(
      anna,
      'POST',
      `rpc/verify_chat_pin${query}`,
      { p_conversation, p_pin },
      prefer,
      'application/vnd.pgrst.object+json',
    );
  const wrong = await tries('0000');
  const [lock] = await sql('select failed_tries from user_pin_codes where conversation_id = $1', [
    p_conversation,
  ]);
  // Two outcomes are fine. Either the wrong try was counted, or, with the count still at 0, the
  // right PIN gets exactly the same answer as the wrong one and so tells nothing.
  if (lock!.failed_tries === 0) expect(await tries('1234')).toEqual(wrong);
});

test('what a procedure stores for others to load has a length too', async () => {
  const p_conversation_id = await groupOf(anna, ben);
  const quiz = (explanation: string) =>
    anna.client.rpc('send_poll', {
      p_conversation_id,
      p_question: 'Why?',
      p_options: ['a', 'b'],
      p_settings: { quiz: true, correct_index: 0, explanation },
    });
  // The short explanation passes, so the failed check (23514) is due to the length of the second
  // and not to the rest of the quiz.
  expect([(await quiz('Because')).error, (await quiz(HUGE)).error?.code]).toEqual([null, '23514']);
});

test('a block ends what was shared from the drive', async () => {
  const [owner, reader] = [await person('lender'), await person('borrower')];
  // The file lies in a folder named after its owner's id, and the row in `user_files` points to it
  // by the same path.
  const path = `${owner.id}/notes.txt`;
  await owner.client.storage.from('drive').upload(path, 'Private');
  const { data: file } = await owner.client
    .from('user_files')
    .insert({ name: 'Notes', url: path })
    .select('id')
    .single()
    .throwOnError();
  await owner.client
    .from('user_file_shares')
    .insert({ file_id: file.id, shared_with: reader.id })
    .throwOnError();
  // Downloads the file itself, since a hidden row would mean little if the content could still be
  // fetched.
  const opens = async () => !(await reader.client.storage.from('drive').download(path)).error;
  expect(await opens()).toBe(true);
  await owner.client.from('blocks').insert({ blocker_id: owner.id, blocked_id: reader.id }).throwOnError();
  // The share's row isn't deleted here; the block alone has to shut the file.
  expect(await opens()).toBe(false);
});

test('the form of a suspended account collects nothing', async () => {
  const phisher = await person('phisher');
  const [form] = await sql(`insert into forms (owner_id, title) values ($1, 'Your card') returning id`, [
    phisher.id,
  ]);
  await sql('insert into user_bans (user_id) values ($1)', [phisher.id]);
  // The form can't be opened any more. The next call sends answers all the same, as somebody could
  // who had opened it earlier and still has its id, so that has to be refused separately.
  expect((await ben.client.rpc('get_form_for_fill', { p_form: form!.id })).data).toBeNull();
  const { error } = await ben.client.rpc('submit_form_response', { p_form: form!.id, p_answers: [] });
  expect(error?.message).toBe('This form is no longer available.');
});
