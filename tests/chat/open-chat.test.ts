import { afterAll, expect, test, vi } from 'vitest';
import { getChatFacts } from '@/queries/chat/chatFacts';
import { createGroup } from '@/queries/chat/conversations';
import { findMentions } from '@/queries/chat/mentions';
import { getMessages, hideMessagesForMe, sendMessage } from '@/queries/chat/messages';
import { loadChatPins, pinMessage } from '@/queries/chat/pins';
import { setDmProtect } from '@/queries/chat/protection';
import { getSharedAccess } from '@/queries/chat/sharedMedia';
import { addMembers } from '@/queries/groups/members';
import { startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';

// What the screen of an open chat is told, and who is told nothing.

vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, sql } = backend;
/**
 * One direct chat between anna and ben serves the whole file. The last test turns its protection
 * on, so a test that needs it unprotected has to run before that one.
 */
const direct = (await anna.client.rpc('resolve_dm', { other_user: ben.id })).data!;

async function group(...texts: string[]) {
  as(anna);
  const chat = (await createGroup(anna.id, 'Choir', [ben.id])).data!.id;
  // Ben's read mark is set before any text is sent, so his unread count later equals the number of
  // texts, 2 for 'one' and 'two'.
  await ben.client.rpc('mark_chat_read', { conv: chat });
  const ids: string[] = [];
  // Sent one after the other, so `ids[1]` is surely the id of `texts[1]`.
  for (const text of texts) ids.push((await sendMessage(chat, anna.id, text)).data!.id);
  return { chat, ids };
}

test('a member learns the facts of a chat, a stranger nothing', async () => {
  const { chat } = await group('one', 'two');
  as(ben);
  expect(await getChatFacts(chat, null)).toMatchObject({
    row: { name: 'Choir', restrict_saving: false },
    isAdmin: false,
    memberCount: 2,
    members: [{ id: anna.id, role: 'admin' }, { id: ben.id }],
    unread: { count: 2 },
  });
  // With a date far in the future as second argument no text counts as unread, and the answer is
  // null rather than a count of 0.
  expect((await getChatFacts(chat, '2999-01-01'))?.unread).toBeNull();
  expect((await getChatFacts(direct, null))?.partner).toMatchObject({ id: anna.id, refuses: false });
  as(stranger);
  // A malformed id must end in the same null as a chat one may not see, not in an exception.
  expect([await getChatFacts(chat, null), await getChatFacts('no id', null)]).toEqual([null, null]);
  expect((await getMessages(chat)).data).toEqual([]);
  expect((await stranger.client.rpc('chat_partner_facts', { conv: direct })).data).toBeNull();
});

test('what I deleted for myself comes with no page, pin or mention', async () => {
  const { chat, ids } = await group('stays', 'goes, @ben');
  await pinMessage(chat, ids[1]!);
  as(ben);
  await hideMessagesForMe(ben.id, chat, [ids[1]!]);
  // The hidden text is the newer one. If it were dropped only after the page was cut to one
  // message, this page would come back empty instead of holding 'stays'.
  expect((await getMessages(chat, { limit: 1 })).data).toMatchObject([{ content: 'stays' }]);
  expect(await loadChatPins(chat)).toEqual([]);
  expect((await findMentions(chat, { since: '2000-01-01', seen: [] })).found).toEqual([]);
  // Hiding counts for one person only, so anna still gets both texts.
  as(anna);
  expect((await getMessages(chat)).data).toHaveLength(2);
});

test('mentions come fifty at a time, and those seen make room for the rest', async () => {
  const { chat, ids } = await group('@Ben.', 'hi @all', '@benny', 'me@ben');
  as(ben);
  const find = (seen: string[] = []) => findMentions(chat, { since: '2000-01-01', seen });
  expect(await find()).toMatchObject({ found: [{ id: ids[0] }, { id: ids[1] }], isWhole: true });
  await sql(`insert into messages (conversation_id, sender_id, content)
    select '${chat}', '${anna.id}', '@ben ' || n from generate_series(1, 50) n`);
  // There are now 2 + 50 = 52 mentions. The first call returns 50 and says that it isn't whole;
  // handing back those 50 ids leaves 2 for the next call.
  const first = await find();
  expect(first.isWhole).toBe(false);
  expect((await find(first.found.map(({ id }) => id))).found).toHaveLength(2);
});

test('each add names only its own people', async () => {
  as(anna);
  const chat = (await createGroup(anna.id, 'Choir', [ben.id])).data!.id;
  const eve = await backend.person('eve');
  as(ben);
  await addMembers(chat, [stranger.id], ben.id);
  await addMembers(chat, [eve.id], ben.id);
  // The second line must name eve alone. A text built from all members added so far would name
  // stranger again.
  expect((await getMessages(chat)).data?.map(({ content }) => content)).toEqual([
    'stranger joined the group',
    'eve joined the group',
  ]);
});

test('protection is on only when the backend says so, and then holds for shared media too', async () => {
  as(stranger);
  expect((await setDmProtect(direct, stranger.id, true)).error).toBe('You are not in this chat.');
  // For somebody outside the chat the answer is locked, although protection is off at this point.
  expect((await getSharedAccess(direct, stranger.id)).locked).toBe(true);
  as(anna);
  // This also shows that the stranger's refused attempt has changed nothing.
  expect((await getSharedAccess(direct, anna.id)).locked).toBe(false);
  expect((await setDmProtect(direct, anna.id, true)).error).toBeNull();
  expect((await getSharedAccess(direct, anna.id)).locked).toBe(true);
});
