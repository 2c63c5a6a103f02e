/*
 * Calls the app's query functions as anna, ben and a stranger against one running backend, and
 * checks both their answers and what the others see afterwards. The mocked client module acts for
 * whoever was last named with `as`, so the order of `as`, `say` and the calls after them decides
 * whose rights apply. Each test starts as anna. The database is shared by all tests, which is why
 * most of them make a chat of their own with `group` and look only at that one. Plain `sql` sets
 * up states directly, whoever is acting.
 */
import { afterAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { orFail } from '@/lib/backend/result';
import { setChatPin, verifyChatPin } from '@/queries/chat/chatPins';
import * as conversations from '@/queries/chat/conversations';
import { getSlowModeCooldown, updateConvFeatures } from '@/queries/chat/convFeatures';
import * as messages from '@/queries/chat/messages';
import { canPinInConversation, listPinnedMessages, pinMessage } from '@/queries/chat/pins';
import { markAsRead } from '@/queries/chat/readMarks';
import { joinPublicChat, searchMyMessages } from '@/queries/chat/search';
import { markMessageViewed, VIEW_ONCE_BUCKET, viewOnceName } from '@/queries/chat/viewOnce';
import { getPublicChannels } from '@/queries/groups/channels';
import { getGroupInfo } from '@/queries/groups/groupInfo';
import { decideJoinRequest, listJoinRequests } from '@/queries/groups/joinRequests';
import * as members from '@/queries/groups/members';
import { getActivityFeed } from '@/queries/inbox/activity';
import { createFolder, deleteFolder, getMyFoldersOrNull } from '@/queries/inbox/folders';
import { type Person, startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';

// The app's own data layer, used by several people in turn against the real database.

vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, sql } = backend;

beforeEach(() => as(anna));

/**
 * Hands its arguments on unchanged and passes the answer through `orFail`, so that the tests work
 * with the list itself.
 */
const getInbox = (...asked: Parameters<typeof conversations.getInboxOrNull>) =>
  orFail(conversations.getInboxOrNull(...asked));

/**
 * The maker is always given as anna, so call this while acting as her. `people` are the others:
 * with the default the group has two members, with an empty list just anna.
 */
async function group(name = 'Walks', people = [ben]) {
  const { data, error } = await conversations.createGroup(
    anna.id,
    name,
    people.map((person) => person.id),
  );
  expect(error).toBeNull();
  return data!.id;
}

/**
 * Leaves `person` acting after it returns. Several tests count on that, and the others call `as`
 * before they go on.
 */
async function say(chat: string, person: Person, text: string) {
  as(person);
  const { error } = await messages.sendMessage(chat, person.id, text);
  expect(error).toBeNull();
}

/**
 * Reads as whoever is acting at that moment, oldest message first.
 */
const texts = async (chat: string) => (await messages.getMessages(chat)).data!.map(({ content }) => content);
/**
 * The person given here doesn't become the acting one; callers have to see to that with `as`.
 */
const names = async (person: Person) =>
  (await getInbox(person.id)).map((item) => conversations.getConvDisplayName(item.conversation, person.id));

test('two people have one chat, whoever opens it', async () => {
  const { id } = await conversations.getOrCreateDM(ben.id);
  expect(await conversations.findExistingDM(anna.id, ben.id)).toBe(id);
  as(ben);
  expect((await conversations.getOrCreateDM(anna.id)).id).toBe(id);
  // Looking must not create: these two have no chat so far, and the answer is null rather than a
  // new id.
  expect(await conversations.findExistingDM(ben.id, stranger.id)).toBeNull();
});

test('the saved chat is made once, even when two screens open together', async () => {
  const open = () => conversations.getOrCreateSavedConversation(anna.id);
  // Both calls are under way before either has answered, so neither can rely on having seen the
  // other's chat. The third call, made later, must give the same id too.
  const [first, second] = await Promise.all([open(), open()]);
  expect(first).toBeTruthy();
  expect([second, await open()]).toEqual([first, first]);
});

describe('the list of chats', () => {
  test('the saved chat, pinned ones, then the newest; pages follow that order too', async () => {
    // Names are compared as a whole list, so this needs somebody without other chats. No test up
    // to here has put the stranger into one, and a test placed earlier that did would break this.
    as(stranger);
    await conversations.getOrCreateSavedConversation(stranger.id);
    const ids: string[] = [];
    for (const name of ['one', 'two', 'three', 'four']) {
      const { data } = await conversations.createGroup(stranger.id, name, []);
      ids.push(data!.id);
      await say(data!.id, stranger, name);
    }
    // The pin times run against the order of creation: "two" is pinned a day after "one" and so
    // comes first. The chats without a pin follow by their latest message, "four" before "three".
    await conversations.setPin(stranger.id, ids[0]!, '2026-01-01T00:00:00Z');
    await conversations.setPin(stranger.id, ids[1]!, '2026-01-02T00:00:00Z');
    expect(await names(stranger)).toEqual(['Saved Messages', 'two', 'one', 'four', 'three']);
    // Offset 1 steps over the saved chat, and the two rows after it are the pinned ones. Paging in
    // another order than the full list would show here.
    const page = await getInbox(stranger.id, false, { limit: 2, offset: 1 });
    expect(page.map((item) => item.conversation.name)).toEqual(['two', 'one']);

    await conversations.setArchived(stranger.id, ids[3]!, true);
    expect(await names(stranger)).not.toContain('four');
    expect((await getInbox(stranger.id, true)).map((item) => item.conversation.name)).toEqual(['four']);
  });

  test('a chat is unread for the others until they read it', async () => {
    const chat = await group('Unread');
    await say(chat, anna, 'hello @ben');
    // Switches to the person before reading, and that outlasts the call. The `markAsRead` below
    // therefore works for ben, because his state was the last one asked for.
    const state = async (person: Person) => {
      as(person);
      const item = (await getInbox(person.id)).find((row) => row.conversation.id === chat)!;
      return [item.isUnread, item.hasUnreadMention];
    };
    expect(await state(anna)).toEqual([false, false]);
    expect(await state(ben)).toEqual([true, true]);
    await markAsRead(chat);
    expect(await state(ben)).toEqual([false, false]);
    await conversations.markAsUnread(ben.id, chat);
    // Marking by hand makes the chat unread again, but the mention that was already read stays
    // read.
    expect(await state(ben)).toEqual([true, false]);
  });
});

describe('messages', () => {
  test('a page brings the sender, the answered message and reactions', async () => {
    const chat = await group('Pages');
    await say(chat, anna, 'question');
    const [question] = (await messages.getMessages(chat)).data!;
    as(ben);
    await messages.sendMessage(chat, ben.id, 'answer', { replyToId: question!.id });
    await ben.client.from('reactions').insert({ message_id: question!.id, user_id: ben.id, emoji: '👍' });
    const { data, error } = await messages.getMessages(chat);
    expect(error).toBeNull();
    expect(data).toMatchObject([
      { content: 'question', users: { username: 'anna' }, reactions: [{ emoji: '👍', is_super: false }] },
      {
        content: 'answer',
        users: { username: 'ben' },
        reply_to: { content: 'question', users: { username: 'anna' } },
        viewed_at: null,
        thread_count: 0,
      },
    ]);
  });

  test('coming back after a long time, nothing is missing in between', async () => {
    const chat = await group('Long');
    await say(chat, anna, 'known');
    const known = (await messages.getMessages(chat)).data!.at(-1)!.created_at;
    await sql(
      `do $$ begin for n in 1..260 loop
         insert into messages (conversation_id, sender_id, content) values ('${chat}', '${anna.id}', 'm' || n);
       end loop; end $$`,
    );
    // The known message comes back too, so there are 1 + 260 = 261 rows. They fit in 1000, and
    // `joined` says that the page connects to what was there before.
    const near = await messages.getMessagesSince(chat, known, 1000);
    expect(near.joined).toBe(true);
    expect(near.data!.map(({ content }) => content)).toEqual([
      'known',
      ...Array.from({ length: 260 }, (_, n) => `m${n + 1}`),
    ]);
    // With room for 100 of the 261 rows the page can't reach back to the known message. The newest
    // end is kept, and `joined` is false so that the caller can tell there is a gap.
    const far = await messages.getMessagesSince(chat, known, 100);
    expect(far.joined).toBe(false);
    expect(far.data!.at(-1)!.content).toBe('m260');
  });

  test('a view-once photo is opened once by each', async () => {
    // Two people besides the sender are needed, to show that one person's look doesn't use up the
    // other's.
    const chat = await group('Once', [ben, stranger]);
    const path = `${anna.id}/p.jpg`;
    await anna.client.storage.from(VIEW_ONCE_BUCKET).upload(path, new Blob(['p'], { type: 'image/jpeg' }));
    await messages.sendMessage(chat, anna.id, '', {
      mediaUrl: viewOnceName(path),
      mediaType: 'image',
      viewOnce: true,
    });
    const [photo] = (await messages.getMessages(chat)).data!;
    as(ben);
    expect(await markMessageViewed(photo!.id)).toContain('/sign/');
    // The second call must reject rather than hand out another link.
    await expect(markMessageViewed(photo!.id)).rejects.toThrow(/already opened/i);
    expect((await messages.getMessages(chat)).data![0]!.viewed_at).toBeTruthy();
    as(stranger);
    // `viewed_at` depends on who reads: the same message has a time for ben and null for the
    // stranger, who hasn't opened it.
    expect((await messages.getMessages(chat)).data![0]!.viewed_at).toBeNull();
  });

  test('deleting for everyone tells which messages are really gone', async () => {
    const chat = await group('Delete');
    await say(chat, anna, 'hers');
    await say(chat, ben, 'his');
    const ids = (await messages.getMessages(chat)).data!.map(({ id }) => id);
    // Ben is still acting after the last `say`. He asks for both messages, but as a plain member
    // he can only delete his own, so the answer names one id and not the two he sent.
    const { data, count } = await messages.deleteMessagesForEveryone(ids);
    expect([data, count]).toEqual([[ids[1]], 1]);
    expect(await texts(chat)).toEqual(['hers']);
  });

  test('forwards made at the same moment are all counted', async () => {
    const chat = await group('Forward');
    await say(chat, anna, 'news');
    const { id } = (await messages.getMessages(chat)).data![0]!;
    as(ben);
    // If each call read the number and wrote it back plus one, all three could read 0 and write 1.
    // The expected 3 needs an increase that the database makes in one step.
    await Promise.all([1, 2, 3].map(() => messages.bumpForwardCount(id)));
    expect((await messages.getMessagesForForward([id]))[0]).toMatchObject({
      forward_count: 3,
      content: 'news',
    });
  });

  test('an edit keeps the attachment unless it is told otherwise', async () => {
    const chat = await group('Edit');
    await messages.sendMessage(chat, anna.id, 'old', {
      mediaUrl: 'https://x.test/storage/v1/object/public/chat-media/a/a.jpg',
      mediaType: 'image',
      altText: 'a cat',
    });
    const read = async () => (await messages.getMessages(chat)).data![0]!;
    const { id } = await read();
    // Without a third argument the attachment and its description stay as they are.
    await messages.editMessage(id, 'new');
    expect(await read()).toMatchObject({
      content: 'new',
      media_url: 'https://x.test/storage/v1/object/public/chat-media/a/a.jpg',
      alt_text: 'a cat',
    });
    // An explicit null is different from leaving the argument out: it removes the attachment, and
    // its type and description go with it.
    await messages.editMessage(id, 'bare', null);
    expect(await read()).toMatchObject({
      content: 'bare',
      media_url: null,
      media_type: null,
      alt_text: null,
    });
    // The history holds the replaced texts, newest first. The current one, "bare", isn't part of
    // it.
    expect((await messages.getMessageEditHistory(id)).data?.map(({ content }) => content)).toEqual([
      'new',
      'old',
    ]);
    const item = (await getInbox(anna.id)).find(({ conversation }) => conversation.id === chat);
    // The list of chats keeps a preview of the last message, which has to follow an edit as well.
    expect(item?.conversation.last_message_preview).toBe('bare');
  });

  test("people's own signs are no wildcards in a search", async () => {
    const chat = await group('Search');
    await say(chat, anna, '100% sure');
    await say(chat, anna, '1000 things');
    as(anna);
    // In an SQL pattern `%` stands for any run of characters, so an unescaped "100%" would find
    // "1000 things" too.
    expect((await searchMyMessages('100%', 'group'))?.map(({ content }) => content)).toEqual(['100% sure']);
    // The same words are looked for in chats between two people only, and the message is in a
    // group.
    expect(await searchMyMessages('100%', 'dm')).toEqual([]);
  });
});

describe('groups', () => {
  test('who does not want to be added is left out, and the rest are announced', async () => {
    const chat = await group('Adding', []);
    await sql(`update users set who_can_add_to_groups = 'nobody' where id = $1`, [stranger.id]);
    const { error, skipped } = await members.addMembers(chat, [ben.id, stranger.id], anna.id);
    // Put back before anything is checked, so that a failed expectation doesn't leave the stranger
    // closed to groups in later tests.
    await sql(`update users set who_can_add_to_groups = 'everyone' where id = $1`, [stranger.id]);
    expect([error, skipped]).toEqual([null, [stranger.id]]);
    // One note for ben and none for the stranger. The list is complete, so making the group leaves
    // no message either.
    expect(await texts(chat)).toEqual(['ben joined the group']);
  });

  test('roles, removing, renaming and leaving leave their notes, refusals leave none', async () => {
    const chat = await group('Notes', [ben, stranger]);
    // Ben is a plain member here, and both of his attempts must be refused with a reason.
    as(ben);
    expect((await members.setMemberRole(chat, stranger.id, 'admin', ben.id)).error?.message).toMatch(/owner/);
    expect((await members.removeMember(chat, anna.id, ben.id)).error?.message).toMatch(
      /nobody removes the owner/,
    );
    as(anna);
    expect((await members.setMemberRole(chat, ben.id, 'admin', anna.id)).error).toBeNull();
    expect((await members.removeMember(chat, stranger.id, anna.id)).error).toBeNull();
    await members.updateGroupName(chat, '  Runs  ', anna.id);
    as(ben);
    await members.leaveConversation(ben.id, chat);
    as(anna);
    // The complete list is compared: four notes for the four changes that went through, with the
    // new name trimmed, and nothing for ben's two refused attempts.
    expect(await texts(chat)).toEqual([
      'ben is now an admin',
      'stranger was removed from the group',
      'Group renamed to "Runs"',
      'ben left the group',
    ]);
    // Of three members the stranger was removed and ben left, so anna remains.
    expect(await members.getMemberCount(chat)).toBe(1);
  });

  test('an approved person comes in, an admin keeps the role, a full group says so', async () => {
    const chat = await group('Door', [ben]);
    await members.setMemberRole(chat, ben.id, 'admin');
    await sql('update conversations set is_public = true, join_requires_approval = true where id = $1', [
      chat,
    ]);
    // Gives ben a request although he is already in the group as an admin. Approving it must not
    // turn him back into a plain member.
    await sql('insert into join_requests (conversation_id, user_id) values ($1, $2)', [chat, ben.id]);
    // No user is named in the row, yet it is found under the stranger's id below, so the database
    // fills in who is asking.
    await stranger.client.from('join_requests').insert({ conversation_id: chat }).throwOnError();
    as(anna);
    // Throws when the person has no request in the list, so finding an id also proves that the
    // request is still waiting.
    const request = async (person: Person) =>
      (await listJoinRequests(chat))!.find((row) => row.user_id === person.id)!.id;

    await decideJoinRequest(await request(ben), true, anna.id);
    const roles = Object.fromEntries(
      (await members.getGroupMembers(chat)).data!.map((row) => [row.users?.username, row.role]),
    );
    expect(roles).toEqual({ anna: 'admin', ben: 'admin' });

    // Anna and ben already fill a group of two, so the next approval has to fail.
    await sql('update conversations set max_members = 2 where id = $1', [chat]);
    const waiting = await request(stranger);
    expect((await decideJoinRequest(waiting, true, anna.id)).error?.message).toMatch(/full/);
    // The refused approval must leave the request untouched. The same id is then approved once the
    // limit is lifted.
    expect(await request(stranger)).toBe(waiting);
    await sql('update conversations set max_members = null where id = $1', [chat]);
    expect((await decideJoinRequest(waiting, true, anna.id)).error).toBeNull();
    expect(await members.getMemberCount(chat)).toBe(3);
  });

  test('switches that nobody has set read as their defaults', async () => {
    const chat = await group('Switches');
    await updateConvFeatures(chat, { slow_mode_seconds: 30, rules: 'Be kind' });
    // Empties a column that `getGroupInfo` has to answer with its default, 16 here, instead of
    // null.
    await sql('update conversations set bubble_radius = null where id = $1', [chat]);
    expect((await getGroupInfo(chat))?.chat).toMatchObject({
      slow_mode_seconds: 30,
      rules: 'Be kind',
      bubble_radius: 16,
      member_list_visibility: 'everyone',
    });
    await say(chat, ben, 'first');
    // The message was sent a moment ago, so nearly all of the 30 seconds are left. The bound of 25
    // allows for a slow run.
    expect(await getSlowModeCooldown(chat, ben.id, 30)).toBeGreaterThan(25);
    // With slow mode at 0 there is nothing to wait for, even right after a message.
    expect(await getSlowModeCooldown(chat, ben.id, 0)).toBe(0);
  });

  test('an edit that changes nothing is no success', async () => {
    const chat = await group('Edits');
    await say(chat, ben, 'mine');
    const { id } = (await messages.getMessages(chat)).data![0]!;
    await messages.deleteMessagesForEveryone([id]);
    // The update finds no row any more. That has to come back as an error, or the writer would
    // believe the new text was saved.
    expect((await messages.editMessage(id, 'too late')).error?.message).toMatch(/no longer there/);
  });

  test('pins come with their message', async () => {
    const chat = await group('Pins');
    await say(chat, ben, 'the address');
    const { id } = (await messages.getMessages(chat)).data![0]!;
    // Ben is still acting after `say`. Having written the message gives him no right to pin it.
    expect(await canPinInConversation(chat, ben.id)).toBe(false);
    as(anna);
    expect((await pinMessage(chat, id)).error).toBeNull();
    expect(await listPinnedMessages(chat)).toMatchObject({
      error: null,
      data: [{ id, content: 'the address', users: { username: 'ben' } }],
    });
  });

  test('a public channel is found and joined by anybody', async () => {
    // A description made of spaces is stored as none, which the null below checks.
    const { data } = await conversations.createChannel(anna.id, 'News', '   ', true);
    as(stranger);
    // Read as the stranger, so `isSubscribed` is about that person. The count starts at 1 for
    // anna, who made the channel, and joining makes it 2.
    const find = async () => (await getPublicChannels()).find((row) => row.id === data!.id);
    expect(await find()).toMatchObject({
      name: 'News',
      description: null,
      subscriberCount: 1,
      isSubscribed: false,
    });
    expect((await joinPublicChat(data!.id)).error).toBeNull();
    expect(await find()).toMatchObject({ subscriberCount: 2, isSubscribed: true });
  });
});

test('folders keep their order and let their chats go', async () => {
  const chat = await group('Filed');
  // The caller chooses the id, so that a repeated request can be recognised as the same folder.
  const first = crypto.randomUUID();
  await createFolder(anna.id, first, ' Family ');
  await createFolder(anna.id, crypto.randomUUID(), 'Work', '💼');
  // As after a lost answer.
  expect((await createFolder(anna.id, first, ' Family ')).error).toBeNull();
  // The list must have exactly two entries: the repeated call succeeded without adding a third,
  // and the name was trimmed.
  expect(await getMyFoldersOrNull(anna.id)).toMatchObject([
    { name: 'Family', emoji: null },
    { name: 'Work', emoji: '💼' },
  ]);
  expect((await conversations.setConversationFolder(anna.id, chat, first)).error).toBeNull();
  const folderOf = async () =>
    (await getInbox(anna.id)).find((item) => item.conversation.id === chat)!.folder_id;
  expect(await folderOf()).toBe(first);
  await deleteFolder(first);
  // The chat itself has to survive its folder: it is still found in the list, now without one.
  expect(await folderOf()).toBeNull();
});

test('activity holds what others did to me, page after page, and nobody else’s mentions', async () => {
  const chat = await group('Activity');
  const { id: dm } = await conversations.getOrCreateDM(ben.id);
  await say(chat, anna, 'My words');
  const { data } = await messages.getMessages(chat);
  await ben.client.from('reactions').insert({ message_id: data![0]!.id, emoji: 'custom:7' }).throwOnError();
  await say(chat, ben, 'Ask @a_na');
  await say(chat, ben, 'Ask @aXna');
  await sql(`
    with story as (
      insert into public.stories (user_id, media_url, media_type) values ('${anna.id}', 'https://app.test/storage/v1/object/public/chat-media/a/story.jpg', 'image') returning id
    ) insert into public.story_views (story_id, user_id) select id, '${ben.id}' from story`);
  const call = { conversation_id: dm!, callee_id: anna.id, type: 'video' };
  await ben.client.from('calls').insert(call).throwOnError();
  // Touches every call in the table, which is enough here as the one above is the only one this
  // file makes.
  await sql(`update public.calls set status = 'declined'`);
  as(anna);
  const seen: string[] = [];
  // Each round asks for what is older than the last entry seen, and a page with fewer than two
  // entries ends the loop. Four entries make two full pages, and a third, empty one stops it.
  for (let before: string | undefined, more = true; more; ) {
    const page = await getActivityFeed(anna.id, 'a_na', { limit: 2, before });
    seen.push(...page.map(({ kind, actor, emoji }) => `${actor?.username} ${kind} ${emoji ?? ''}`.trim()));
    before = page.at(-1)?.timestamp;
    more = page.length === 2;
  }
  expect(seen).toEqual(['ben missed_call', 'ben story_view', 'ben mention', 'ben reaction ✨']);
});

test('a PIN that is saved again after a lost answer counts as saved', async () => {
  const chat = await group('Locked');
  await setChatPin(chat, '1111');
  expect(await setChatPin(chat, '1111')).toEqual({ ok: true });
  // A different PIN without the current one is a change, not a repeat, and is refused.
  expect(await setChatPin(chat, '2222')).toMatchObject({ reason: 'wrong' });

  await setChatPin(chat, '2222', '1111');
  // The old PIN given here no longer fits, because the change has already happened. The call still
  // counts as saved, since the new PIN is the one in force.
  expect(await setChatPin(chat, '2222', '1111', true)).toEqual({ ok: true });
  // The same outdated PIN doesn't help to set yet another one, and "2222" stays valid.
  expect(await setChatPin(chat, '3333', '1111', true)).toMatchObject({ reason: 'wrong' });
  expect(await verifyChatPin(chat, '2222')).toEqual({ ok: true });
});

test('messages of one moment are read in the order of their ids, however long the page', async () => {
  const chat = await group('At once');
  await sql(
    `insert into messages (conversation_id, sender_id, content) select $1, $2, n::text from generate_series(1, 8) n`,
    [chat, anna.id],
  );
  // `now()` is the same for all rows of one statement, so the times no longer tell the eight
  // messages apart and their ids have to decide.
  await sql('update messages set created_at = now() where conversation_id = $1', [chat]);
  const page = async (limit: number) =>
    (await messages.getMessages(chat, { limit })).data!.map(({ id }) => id);
  const all = await page(50);
  expect(all).toEqual(all.toSorted());
  // A shorter page must be the end of the longer one. If equal times were left in no fixed order,
  // the three rows could be any of the eight.
  expect(await page(3)).toEqual(all.slice(-3));
});
