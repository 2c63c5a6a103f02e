import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { type Person, startBackend } from '../support/backend.ts';

// What members of a direct chat may do, and what nobody else may: tried as both and as a stranger.

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, visitor, sql, person } = backend;

/** The chat of two people. */
async function dm(one: Person, other: Person): Promise<string> {
  const { data, error } = await one.client.rpc('resolve_dm', { other_user: other.id });
  if (!data) throw error;
  return data;
}

const send = ({ id, client }: Person, chat: string, content: string, more: object = {}) =>
  client.from('messages').insert({ conversation_id: chat, sender_id: id, content, ...more });

async function sent(by: Person, chat: string, content: string, more: object = {}): Promise<string> {
  const { data, error } = await send(by, chat, content, more).select('id').single();
  if (!data) throw error;
  return data.id;
}

const texts = async ({ client }: Person, chat: string) => {
  const { data } = await client
    .from('messages')
    .select('content')
    .eq('conversation_id', chat)
    .order('created_at');
  return data?.map((row) => row.content);
};

const listed = async ({ client }: Person, chat: string) =>
  (await client.rpc('chat_list_state')).data?.find((row) => row.conversation_id === chat);

let chat: string;
beforeAll(async () => {
  chat = await dm(anna, ben);
  await sent(anna, chat, 'the key is under the mat');
});

test('two people have one chat, whoever opens it and however often', async () => {
  const someone = await person('someone');
  const opened = await Promise.all([dm(anna, someone), dm(someone, anna), dm(anna, someone)]);
  expect(new Set(opened).size).toBe(1);
});

test('nobody else finds anything of a chat', async () => {
  for (const client of [stranger.client, visitor]) {
    for (const table of [
      'conversations',
      'conv_members',
      'messages',
      'reactions',
      'pinned_messages',
    ] as const) {
      const column = table === 'conversations' ? 'id' : 'conversation_id';
      const { data } = await client.from(table).select(table === 'reactions' ? 'message_id' : column);
      expect(data ?? [], table).toEqual([]);
    }
    expect((await client.rpc('search_my_messages', { q: 'key' })).data ?? []).toEqual([]);
    expect(
      (await client.rpc('shared_media_items', { p_conversation: chat, p_kind: 'link' })).data ?? [],
    ).toEqual([]);
    expect((await client.rpc('conversation_member_count', { conv_id: chat })).data ?? 0).toBe(0);
  }
});

test('nobody gets into a chat of two', async () => {
  const join = (by: Person, who: Person) =>
    by.client.from('conv_members').insert({ conversation_id: chat, user_id: who.id });
  expect((await join(stranger, stranger)).error).toBeTruthy();
  expect((await join(anna, stranger)).error).toBeTruthy();
  expect((await send(stranger, chat, 'hello')).error?.code).toBe('42501');
  expect((await stranger.client.rpc('join_public_chat', { conv: chat })).error).toBeTruthy();
  expect(await texts(ben, chat)).toEqual(['the key is under the mat']);
});

test('nobody writes in another name or touches what others wrote', async () => {
  const id = await sent(ben, chat, 'as I said');
  expect(
    (await anna.client.from('messages').insert({ conversation_id: chat, sender_id: ben.id, content: 'yes' }))
      .error?.code,
  ).toBe('42501');
  const edit = await anna.client.from('messages').update({ content: 'as I lied' }).eq('id', id).select('id');
  const removal = await anna.client.from('messages').delete().eq('id', id).select('id');
  expect([edit.data, removal.data]).toEqual([[], []]);
  // Counters and times are the database's.
  for (const value of [{ created_at: '2000-01-01' }, { forward_count: 9 }, { view_once_opens: 1 }]) {
    expect((await send(anna, chat, 'x', value)).error).toBeTruthy();
    expect(
      (
        await ben.client
          .from('messages')
          .update(value as object)
          .eq('id', id)
      ).error,
    ).toBeTruthy();
  }
  expect(await texts(ben, chat)).toEqual(['the key is under the mat', 'as I said']);
});

test('what I set for my chats is mine to see and to change', async () => {
  await ben.client
    .from('conv_members')
    .update({ muted_until: '2100-01-01', wallpaper: 'rose' })
    .eq('user_id', ben.id);
  const column = await anna.client
    .from('conv_members')
    .select('muted_until' as 'role')
    .eq('user_id', ben.id);
  expect(column.error?.code).toBe('42501');
  expect((await anna.client.from('my_conv_members').select('user_id').eq('user_id', ben.id)).data).toEqual(
    [],
  );
  const foreign = await anna.client
    .from('conv_members')
    .update({ wallpaper: 'mint' })
    .eq('user_id', ben.id)
    .select('user_id');
  expect(foreign.data).toEqual([]);
  const mine = await ben.client
    .from('my_conv_members')
    .select('wallpaper')
    .eq('conversation_id', chat)
    .single();
  expect(mine.data).toEqual({ wallpaper: 'rose' });
});

test('a message sent again is a duplicate, whatever has changed since', async () => {
  const pen = await person('pen');
  const friend = await person('friend');
  const theirs = await dm(pen, friend);
  const id = randomUUID();
  expect((await send(pen, theirs, 'once', { id })).error).toBeNull();
  await friend.client.from('blocks').insert({ blocker_id: friend.id, blocked_id: pen.id });
  expect((await send(pen, theirs, 'once', { id })).error?.code).toBe('23505');
  expect((await send(pen, theirs, 'twice')).error?.message).toMatch(/can't message/);
  expect(await texts(friend, theirs)).toEqual(['once']);
});

test('messages sent at the same moment stand in one order, and the chat shows the last', async () => {
  const pen = await person('quick');
  const theirs = await dm(pen, anna);
  await Promise.all(Array.from({ length: 20 }, (_, i) => send(i % 2 ? pen : anna, theirs, `${i}`)));
  const { data } = await pen.client
    .from('messages')
    .select('created_at, content')
    .eq('conversation_id', theirs)
    .order('created_at', { ascending: false });
  expect(new Set(data?.map((row) => row.created_at)).size).toBe(20);
  const summary = await pen.client
    .from('conversations')
    .select('last_message_at, last_message_preview')
    .eq('id', theirs)
    .single();
  expect(summary.data).toEqual({
    last_message_at: data![0]!.created_at,
    last_message_preview: data![0]!.content,
  });
});

describe('who may write to whom', () => {
  const rules: [string, string, boolean][] = [
    ['everyone', 'a stranger', true],
    ['contacts_only', 'a stranger', false],
    ['nobody', 'a stranger', false],
  ];
  test.each(rules)('who accepts %s: %s gets in = %s', async (audience, _, allowed) => {
    const shy = await person(`shy${audience.slice(0, 4)}`);
    await shy.client.from('users').update({ who_can_message: audience }).eq('id', shy.id);
    for (const procedure of ['resolve_dm', 'get_or_create_dm'] as const) {
      const { error } = await stranger.client.rpc(procedure, { other_user: shy.id });
      expect(!error).toBe(allowed);
    }
    const direct = await stranger.client.from('conversations').insert({ type: 'dm' }).select('id').single();
    const members = await stranger.client.from('conv_members').insert([
      { conversation_id: direct.data!.id, user_id: stranger.id },
      { conversation_id: direct.data!.id, user_id: shy.id },
    ]);
    // A second chat of the two is refused as well.
    expect(members.error).toBeTruthy();
  });

  test('who wants no messages any more gets none in old chats either', async () => {
    const busy = await person('busy');
    const theirs = await dm(anna, busy);
    await busy.client.from('users').update({ who_can_message: 'nobody' }).eq('id', busy.id);
    expect((await send(anna, theirs, 'psst')).error?.message).toMatch(/isn't accepting messages/);
    expect((await send(busy, theirs, 'but I can write')).error).toBeNull();
  });

  test('who is blocked can neither write, react, edit nor call', async () => {
    const pest = await person('pest');
    const theirs = await dm(pest, ben);
    const mine = await sent(pest, theirs, 'hi');
    const his = await sent(ben, theirs, 'go away');
    await ben.client.from('blocks').insert({ blocker_id: ben.id, blocked_id: pest.id });
    const tries = await Promise.all([
      send(pest, theirs, 'why?'),
      pest.client.from('reactions').insert({ message_id: his, user_id: pest.id, emoji: '👎' }),
      pest.client.from('messages').update({ content: 'you!' }).eq('id', mine),
      pest.client
        .from('calls')
        .insert({ conversation_id: theirs, caller_id: pest.id, callee_id: ben.id, type: 'voice' }),
    ]);
    for (const { error } of tries) expect(error?.code).toBe('42501');
  });

  test('who is blocked cannot send words by way of an old poll or list', async () => {
    const pest = await person('pester');
    const theirs = await dm(pest, anna);
    const made = await anna.client.rpc('send_poll', {
      p_conversation_id: theirs,
      p_question: 'Tea?',
      p_options: ['Yes', 'No'],
      p_settings: { add_options: true },
    });
    const { poll_id } = made.data as { poll_id: string };
    const add = () => pest.client.rpc('add_poll_option', { p_poll_id: poll_id, p_text: 'Answer me' });
    expect((await add()).error).toBeNull();
    await anna.client.from('blocks').insert({ blocker_id: anna.id, blocked_id: pest.id });
    expect((await add()).error).toBeTruthy();
  });

  test('calls reach who accepts them', async () => {
    const call = (callee: Person, conversation: string) =>
      anna.client
        .from('calls')
        .insert({ conversation_id: conversation, caller_id: anna.id, callee_id: callee.id, type: 'voice' });
    expect((await call(ben, chat)).error).toBeNull();
    expect((await call(stranger, chat)).error).toBeTruthy();
    await ben.client.from('users').update({ who_can_call_me: 'nobody' }).eq('id', ben.id);
    expect((await call(ben, chat)).error?.message).toMatch(/isn't accepting calls/);
  });
});

describe('read marks', () => {
  test('reading moves the own mark, and the one that others see only with receipts on', async () => {
    const quiet = await person('quiet');
    const theirs = await dm(anna, quiet);
    await sent(anna, theirs, 'one');
    await sent(anna, theirs, 'two');
    expect(await listed(quiet, theirs)).toMatchObject({ unread_count: 2 });

    await quiet.client.from('users').update({ show_read_receipts: false }).eq('id', quiet.id);
    await quiet.client.rpc('mark_chat_read', { conv: theirs });
    expect(await listed(quiet, theirs)).toMatchObject({ unread_count: 0 });
    const seen = () =>
      anna.client
        .from('conv_members')
        .select('last_read_at')
        .eq('conversation_id', theirs)
        .eq('user_id', quiet.id)
        .single();
    expect((await seen()).data).toEqual({ last_read_at: null });

    await quiet.client.from('users').update({ show_read_receipts: true }).eq('id', quiet.id);
    await quiet.client.rpc('mark_chat_read', { conv: theirs });
    expect((await seen()).data?.last_read_at).toBeTruthy();
  });

  test('a mark never goes back by reading an older message, but can be put back', async () => {
    const reader = await person('reader');
    const theirs = await dm(anna, reader);
    await sent(anna, theirs, 'one');
    await sent(anna, theirs, 'two');
    const { data } = await reader.client
      .from('messages')
      .select('created_at')
      .eq('conversation_id', theirs)
      .order('created_at');
    const [one] = data!;
    await reader.client.rpc('mark_chat_read', { conv: theirs, upto: one!.created_at });
    expect(await listed(reader, theirs)).toMatchObject({ unread_count: 1 });
    await reader.client.rpc('mark_all_chats_read');
    await reader.client.rpc('mark_chat_read', { conv: theirs, upto: one!.created_at });
    expect(await listed(reader, theirs)).toMatchObject({ unread_count: 0 });
    const before = new Date(Date.parse(one!.created_at) - 1).toISOString();
    await reader.client.rpc('mark_chat_unread_from', { conv: theirs, before });
    expect(await listed(reader, theirs)).toMatchObject({ unread_count: 2 });
  });
});

describe('view-once media', () => {
  const seenAt = async ({ client }: Person, id: string) =>
    (await client.from('messages').select('view_once_seen_at, view_once_opens').eq('id', id).single()).data;

  test('opens once for each recipient, and its address dies with the last look', async () => {
    const { data } = await anna.client
      .from('conversations')
      .insert({ type: 'group', name: 'Trip' })
      .select('id')
      .single();
    const group = data!.id;
    const cleo = await person('cleo');
    await anna.client.from('conv_members').insert(
      [anna, ben, cleo].map(({ id }) => ({
        conversation_id: group,
        user_id: id,
        role: id === anna.id ? 'admin' : 'member',
      })),
    );
    const path = `${anna.id}/photo.png`;
    const files = ({ client }: Person) => client.storage.from('view-once');
    await files(anna).upload(path, new Blob(['a photo'], { type: 'image/png' }));
    const address = `view-once:${path}`;
    const photo = { media_url: address, media_type: 'image', view_once: true };
    const id = await sent(anna, group, '', photo);
    // Neither a visitor nor a member gets at the file, nor by sending it on as their own.
    expect((await fetch(files(anna).getPublicUrl(path).data.publicUrl)).ok).toBe(false);
    expect((await files(ben).createSignedUrl(path, 60)).error).toBeTruthy();
    const send = (by: Person, more = {}) =>
      by.client.from('messages').insert({ conversation_id: group, sender_id: by.id, ...photo, ...more });
    expect((await send(ben)).error?.code).toBe('23514');
    expect((await send(anna, { id })).error?.code).toBe('23505');

    const open = async ({ client }: Person) => {
      const { data, response } = await client.functions.invoke('open-view-once', { body: { messageId: id } });
      if (!data) return { error: (await response!.json()).error as string };
      const { exp } = JSON.parse(
        Buffer.from(data.url.split('token=')[1].split('.')[1], 'base64url').toString(),
      );
      expect(exp - Date.now() / 1000).toBeLessThanOrEqual(60);
      return { data: await (await fetch(data.url)).text() };
    };
    const addressFor = async ({ client }: Person) =>
      (await client.from('messages').select('media_url, view_once_url').eq('id', id).single()).data;
    expect(await addressFor(ben)).toEqual({ media_url: 'view-once:', view_once_url: null });
    expect(await addressFor(anna)).toMatchObject({ view_once_url: address });
    expect((await open(anna)).error).toBeTruthy();
    expect((await open(stranger)).error).toBeTruthy();
    expect((await open(ben)).data).toBe('a photo');
    expect((await open(ben)).error).toMatch(/already opened/);
    expect(await seenAt(cleo, id)).toEqual({ view_once_seen_at: null, view_once_opens: 1 });
    expect((await seenAt(ben, id))?.view_once_seen_at).toBeTruthy();
    expect(await seenAt(anna, id)).toEqual(await seenAt(ben, id));

    const isThere = async () => {
      await sql(`update view_once_openings set opened_at = opened_at - interval '1 hour'`);
      await sql('select run_scheduled_jobs()');
      await expect.poll(() => sql('select from file_removals'), { timeout: 30_000 }).toEqual([]);
      return !(await files(anna).download(path)).error;
    };
    expect(await isThere()).toBe(true);
    expect((await open(cleo)).data).toBe('a photo');
    expect(await isThere()).toBe(false);
    expect(await addressFor(anna)).toEqual({ media_url: 'view-once:', view_once_url: null });

    // One that is deleted unseen goes as well.
    await files(anna).upload(path, new Blob(['another'], { type: 'image/png' }));
    const unseen = await sent(anna, group, '', photo);
    expect(await isThere()).toBe(true);
    // Once its time is over it doesn't open, though it may lie there a moment longer.
    await sql('update messages set expires_at = now() where id = $1', [unseen]);
    expect((await ben.client.rpc('open_view_once', { msg: unseen })).error?.message).toMatch(/gone/);
    await anna.client.from('messages').delete().eq('id', unseen);
    expect(await isThere()).toBe(false);
  });
});

describe('disappearing messages', () => {
  test('short times count from reading, long ones from sending, and then the message is gone for all', async () => {
    const spy = await person('spy');
    const theirs = await dm(anna, spy);
    const timer = (seconds: number) =>
      anna.client.from('conversations').update({ disappearing_after_seconds: seconds }).eq('id', theirs);
    const end = async (id: string) =>
      (await anna.client.from('messages').select('expires_at').eq('id', id).single()).data?.expires_at;

    await timer(3600);
    const hour = await sent(anna, theirs, 'an hour');
    expect(Date.parse((await end(hour))!) - Date.now()).toBeGreaterThan(3_500_000);
    await timer(3);
    const brief = await sent(anna, theirs, 'three seconds');
    await anna.client.rpc('mark_chat_read', { conv: theirs });
    expect(await end(brief)).toBeNull();
    await spy.client.rpc('mark_chat_read', { conv: theirs });
    expect(await end(brief)).toBeTruthy();

    await sql(`update messages set expires_at = now() - interval '1 second' where id = $1`, [brief]);
    await visitor.rpc('purge_expired_messages');
    expect(await texts(spy, theirs)).toEqual(['an hour']);
  });
});

describe('clearing and deleting', () => {
  test('clearing for me leaves the chat, its preview and the other one alone', async () => {
    const tidy = await person('tidy');
    const theirs = await dm(tidy, ben);
    await sent(ben, theirs, 'old');
    await tidy.client.rpc('clear_history_for_me', { conv: theirs });
    expect(await listed(tidy, theirs)).toMatchObject({
      unread_count: 0,
      preview_hidden: true,
      visible_preview: null,
      removed: false,
    });
    expect(await listed(ben, theirs)).toMatchObject({ preview_hidden: false });
    expect((await tidy.client.from('message_hides').select('message_id')).data).toHaveLength(1);
    expect(await texts(ben, theirs)).toEqual(['old']);
    await sent(ben, theirs, 'new');
    expect(await listed(tidy, theirs)).toMatchObject({ unread_count: 1, preview_hidden: false });
  });

  test('a chat deleted for me comes back with the next message', async () => {
    const gone = await person('gone');
    const theirs = await dm(gone, ben);
    await sent(ben, theirs, 'hello?');
    const shown = async () => (await gone.client.rpc('my_inbox')).data?.map((row) => row.conversation_id);
    await gone.client.rpc('delete_chat_for_me', { conv: theirs });
    expect(await listed(gone, theirs)).toMatchObject({ removed: true });
    expect(await shown()).toEqual([]);
    await sent(ben, theirs, 'are you there?');
    expect(await listed(gone, theirs)).toMatchObject({ removed: false, unread_count: 1 });
    expect(await shown()).toEqual([theirs]);
  });

  test('either of two may clear or delete for both, nobody else', async () => {
    const other = await person('other');
    const theirs = await dm(anna, other);
    await sent(anna, theirs, 'x');
    for (const procedure of ['clear_history_for_everyone', 'delete_chat_for_everyone'] as const)
      expect((await stranger.client.rpc(procedure, { conv: theirs })).error).toBeTruthy();
    expect((await other.client.rpc('clear_history_for_everyone', { conv: theirs })).error).toBeNull();
    expect(await texts(anna, theirs)).toEqual([]);
    const { data } = await anna.client
      .from('conversations')
      .select('last_message_at, last_message_preview')
      .eq('id', theirs);
    expect(data).toEqual([{ last_message_at: null, last_message_preview: null }]);
    expect((await other.client.rpc('delete_chat_for_everyone', { conv: theirs })).error).toBeNull();
    expect((await anna.client.from('conversations').select('id').eq('id', theirs)).data).toEqual([]);
  });

  test('Saved Messages exist once, survive a general clean-up and belong to one', async () => {
    const saver = await person('saver');
    const make = () => saver.client.from('conversations').insert({ type: 'saved' }).select('id').single();
    const made = await Promise.all([make(), make()]);
    expect(made.filter(({ data }) => data)).toHaveLength(1);
    const saved = made.find(({ data }) => data)!.data!.id;
    await sent(saver, saved, 'my note');
    const theirs = await dm(saver, ben);
    await sent(saver, theirs, 'hi');
    expect((await saver.client.rpc('clear_all_chats_for_me')).data).toBe(1);
    expect(await listed(saver, saved)).toMatchObject({ preview_hidden: false });
    expect((await saver.client.rpc('my_inbox')).data?.[0]?.conversation_id).toBe(saved);
  });
});

test('an edit keeps what was there before, for those who can read the message', async () => {
  const id = await sent(anna, chat, 'meet at 8');
  await anna.client.from('messages').update({ content: 'meet at 9' }).eq('id', id);
  const history = ({ client }: Person) => client.from('message_edits').select('content').eq('message_id', id);
  expect((await history(ben)).data).toEqual([{ content: 'meet at 8' }]);
  expect((await history(stranger)).data).toEqual([]);
});

test('forwards made at the same moment all count', async () => {
  const id = await sent(anna, chat, 'pass it on');
  await Promise.all(Array.from({ length: 5 }, () => ben.client.rpc('bump_forward_count', { msg: id })));
  await stranger.client.rpc('bump_forward_count', { msg: id });
  const { data } = await anna.client
    .from('messages')
    .select('forward_count, edited_at')
    .eq('id', id)
    .single();
  expect(data).toEqual({ forward_count: 5, edited_at: null });
});
