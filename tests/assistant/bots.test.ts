/*
 * Runs the app's own bot queries and the bots webhook against a started backend and checks what
 * ends up in its tables. The queries act for whoever `as` named last, while the helpers write
 * through a person's own client. `sql` looks behind both, for what a person would not be shown.
 * Tests share one database: the bots are cleared before each, but chats and people stay, so the
 * checks look up their own ids.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import * as bots from '@/queries/assistant/bots';
import { withoutBots } from '@/queries/people/people';
import { allowed, refused } from '../everyday/answers.ts';
import { type Person, startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';

// The queries get their client from this module, so it has to be replaced by the one that `as`
// steers. Vitest moves the call above the imports, which is why it works from down here.
vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const { anna, ben, stranger, person, admin, sql, url, stop } = await startBackend();
afterAll(stop);
// Some tests end as somebody else, so Anna is put back first. Removing the bots also keeps one
// test's bots from counting towards the limit per owner in the next.
beforeEach(async () => {
  as(anna);
  await sql('delete from bots');
});

/**
 * Belongs to whoever `as` named last, and rejects when the bot is refused.
 */
const make = (username = 'helper_bot') =>
  bots.createBot({ name: 'Helper', username, description: null, avatar_url: null });

/**
 * Everything is written with the owner's client, and the owner's own membership goes in before the
 * others'.
 */
async function chatOf(type: string, owner: Person, ...members: Person[]) {
  const { data } = await owner.client
    .from('conversations')
    .insert({ type, name: type })
    .select('id')
    .single();
  for (const { id } of [owner, ...members])
    await allowed(owner.client.from('conv_members').insert({ conversation_id: data!.id, user_id: id }));
  return data!.id;
}

const say = ({ id, client }: Person, conversation_id: string, content: string) =>
  allowed(client.from('messages').insert({ conversation_id, sender_id: id, content }));

/**
 * Reads past the access rules, oldest first, so the order of the answers can be compared as well.
 */
const postsOf = async (bot: bots.BotRow) =>
  (
    await sql<{ content: string }>('select content from messages where sender_id = $1 order by created_at', [
      bot.user_id,
    ])
  ).map(({ content }) => content);

/**
 * The text is put into the address as it is, so a caller can append `&chat=` to the token. A reply
 * without an error becomes '200', since the blank left at the end is trimmed; others read like
 * '401 …'.
 */
async function post(query: string, body = '{"text":"Hi"}') {
  const reply = await fetch(`${url}/functions/v1/bots?token=${query}`, { method: 'POST', body });
  return `${reply.status} ${(await reply.json()).error ?? ''}`.trim();
}

test('a bot has an account without a way in, which follows it and goes with it', async () => {
  const bot = await make();
  const { data } = await admin.auth.admin.getUserById(bot.user_id);
  // An absent address or number may come as an empty string or undefined; `|| null` makes them the
  // same for the comparison.
  expect([data.user!.id, data.user!.email || null, data.user!.phone || null]).toEqual([
    bot.user_id,
    null,
    null,
  ]);
  const avatar_url = `${url}/storage/v1/object/public/chat-media/a/b.jpg`;
  await allowed(bots.updateBot(bot.id, { name: 'Butler', description: 'At your service', avatar_url }));
  const face = () => ben.client.from('users').select('display_name, bio, avatar_url').eq('id', bot.user_id);
  expect((await face()).data).toEqual([{ display_name: 'Butler', bio: 'At your service', avatar_url }]);

  await expect(make()).rejects.toThrow('already taken');
  await expect(make('helper')).rejects.toThrow('ending in "bot"');
  // One bot exists already, so of five more made at once four succeed and one is refused: five for
  // one owner. Sending them together shows that the limit also holds when the requests overlap.
  const more = await Promise.allSettled([1, 2, 3, 4, 5].map((n) => make(`no${n}_bot`)));
  expect(more.filter(({ status }) => status === 'rejected')).toHaveLength(1);

  const group = await chatOf('group', anna, ben);
  await bots.addBotToChat(bot.id, group);
  await say(ben, group, '/help');
  expect(await postsOf(bot)).toEqual(['I have no commands yet.']);
  const { data: trial } = await anna.client.rpc('resolve_dm', { other_user: bot.user_id });
  await say(anna, trial!, '/help');
  await bots.deleteBot(bot.id);
  // The chat between Anna and her bot goes with the bot, while the group, which has other people
  // in it, stays.
  expect(await sql('select id from conversations where id = any($1)', [[trial, group]])).toEqual([
    { id: group },
  ]);
  expect([(await face()).data, await postsOf(bot)]).toEqual([[], []]);
});

test('pickers leave out bots, but not people whose name ends like one', async () => {
  const bot = await make();
  const abbot = await person('abbot');
  const found = [
    { id: bot.user_id, username: bot.username },
    { id: abbot.id, username: 'abbot' },
  ].map((one) => ({ ...one, display_name: null, avatar_url: null }));
  as(ben);
  // Both names end in "bot", so the ending alone can't tell them apart.
  expect(await withoutBots(found)).toEqual([found[1]]);
});

test('an owner who deletes their account takes the bot’s along', async () => {
  const owner = await person('leaver');
  as(owner);
  const bot = await make();
  await allowed(bots.addBotToChat(bot.id, await chatOf('group', ben, owner)));
  const { data: trial } = await owner.client.rpc('resolve_dm', { other_user: bot.user_id });
  await say(owner, trial!, '/help');
  await allowed(owner.client.rpc('delete_my_account'));
  // Selecting no columns still gives one empty row per match, so an empty list means that the
  // account is gone.
  expect(await sql('select from auth.users where id = $1', [bot.user_id])).toEqual([]);
});

test('bots answer their commands and /help, never each other, and not while off or unwanted', async () => {
  const [bot, other] = [await make(), await make('other_bot')];
  const group = await chatOf('group', anna, ben);
  for (const { id } of [bot, other]) await allowed(bots.addBotToChat(id, group));
  await bots.saveBotCommand(bot.id, { command: '/Rules ', description: 'Ours', reply: 'Be kind, {name}.' });
  await bots.saveBotCommand(other.id, { command: 'echo', description: '', reply: '/rules' });
  // '/RULES please' finds the command saved as '/Rules ', so case, slash and blanks don't matter.
  // '/rulesx' and 'see /rules' find nothing. '/echo' makes the other bot say '/rules', which the
  // first one must not answer. '/help' is answered by both.
  for (const text of ['/RULES please', '/rulesx', 'see /rules', '/echo', '/help'])
    await say(ben, group, text);
  // Two silences are tried in turn. '/echo' belongs to a bot that is on, in a chat that doesn't
  // want bots; '/rules' then belongs to a bot that is off, in a chat that wants them again.
  // Neither adds a line to the lists below.
  await bots.updateBot(bot.id, { active: false });
  await sql('update conversations set bot_messages_allowed = false where id = $1', [group]);
  await say(ben, group, '/echo');
  await sql('update conversations set bot_messages_allowed = true where id = $1', [group]);
  await say(ben, group, '/rules');
  expect(await postsOf(bot)).toEqual(['Be kind, ben.', 'Commands:\n/rules – Ours']);
  // An empty description leaves out the dash as well.
  expect(await postsOf(other)).toEqual(['/rules', 'Commands:\n/echo']);
});

test('only its owner manages a bot, and brings it only where they may', async () => {
  const bot = await make();
  const [group, channel, own] = [
    await chatOf('group', ben, anna),
    await chatOf('channel', ben, anna),
    await chatOf('channel', anna),
  ];
  await refused(bots.addBotToChat(bot.id, await chatOf('group', stranger)));
  await refused(bots.addBotToChat(bot.id, channel));
  const offered = (await bots.listChatsForBots(anna.id)).map(({ id }) => id);
  expect([group, channel, own].map((id) => offered.includes(id))).toEqual([true, false, true]);

  as(ben);
  // The results of these two calls aren't looked at here. The empty list that Anna gets further
  // down shows that neither put the bot into a chat.
  await ben.client.from('conv_members').insert({ conversation_id: group, user_id: bot.user_id });
  await ben.client.rpc('resolve_dm', { other_user: bot.user_id });
  expect(await bots.getBot(bot.id)).toBeNull();
  await refused(bots.updateBot(bot.id, { active: false }));
  await refused(bots.saveBotCommand(bot.id, { command: 'x', description: null, reply: 'x' }));
  await refused(bots.addBotToChat(bot.id, group));
  await refused(bots.removeBotFromChat(bot.id, group));
  for (const act of [
    bots.listBotChats,
    bots.newBotToken,
    bots.revokeBotToken,
    bots.botHasToken,
    bots.deleteBot,
  ])
    await expect(act(bot.id)).rejects.toThrow('not found');

  as(anna);
  expect(await bots.listBotChats(bot.id)).toEqual([]);
  const annas = (id: string) => ({ conversation_id: id, user_id: anna.id });
  await ben.client.from('conv_members').update({ role: 'admin' }).match(annas(channel));
  // The channel comes twice: adding a bot again is no error and makes no second entry, hence two
  // chats in the list. Anna may add it to the channel now because Ben has just made her an admin.
  for (const id of [group, channel, channel]) await allowed(bots.addBotToChat(bot.id, id));
  expect(await bots.listBotChats(bot.id)).toHaveLength(2);
  // Once Anna is a plain member of the channel and out of the group, the bot is in neither.
  await ben.client.from('conv_members').update({ role: 'member' }).match(annas(channel));
  await ben.client.from('conv_members').delete().match(annas(group));
  expect(await bots.listBotChats(bot.id)).toEqual([]);
});

test('the webhook posts as the bot, and says why when it doesn’t', async () => {
  const bot = await make();
  const [group, channel] = [await chatOf('group', anna), await chatOf('channel', anna)];
  const old = await bots.newBotToken(bot.id);
  // A new token replaces the one before, so `old` is refused from here on.
  const token = await bots.newBotToken(bot.id);
  // The token can't be read back from the table in the form in which it was handed out.
  expect(JSON.stringify(await sql('select * from bot_tokens'))).not.toContain(token);
  expect(await post(old)).toMatch(/^401 .*wrong/);
  expect(await post(token)).toMatch(/^404 .*not in any group/);
  await bots.addBotToChat(bot.id, group);
  expect(await post(token)).toBe('200');
  const { data: bensChat } = await ben.client.rpc('resolve_dm', { other_user: bot.user_id });
  // Another's chat and a text that is no id get the same answer as the owner's channel before the
  // bot is in it.
  for (const chat of [channel, bensChat, 'nonsense'])
    expect(await post(`${token}&chat=${chat}`)).toMatch(/^404 .*not in that chat/);
  await bots.addBotToChat(bot.id, channel);
  // With one chat the webhook needed no `chat`; with two it asks which.
  expect(await post(token)).toMatch(/^400 .*&chat=/);

  const link = `${token}&chat=${channel}`;
  expect(await post(link, 'text=Hi')).toMatch(/^400 .*"text"/);
  expect(await post(link, JSON.stringify({ text: 'x'.repeat(4001) }))).toMatch(/^413 .*4000/);
  // The text itself is short here: the body as a whole has a limit too, apart from the 4000
  // characters.
  expect(await post(link, JSON.stringify({ text: 'Hi', more: 'x'.repeat(40_000) }))).toMatch(
    /^413 .*too large/,
  );
  await bots.updateBot(bot.id, { active: false });
  expect(await post(link)).toMatch(/^403 .*switched off/);
  await bots.updateBot(bot.id, { active: true });

  // Six of 25 are refused, so 19 get through. With the one posted to the group above that makes 20
  // for this token, though the chats differ. The post after the wait is the 21st that `postsOf`
  // finds.
  const flood = await Promise.all(Array.from({ length: 25 }, () => post(link)));
  expect(flood.filter((answer) => /^429 .*Wait/.test(answer))).toHaveLength(6);
  // Moves the start of the count more than a minute back instead of waiting for it.
  await sql(`update bot_tokens set counted_since = now() - interval '61 seconds'`);
  expect(await post(link)).toBe('200');
  expect(await postsOf(bot)).toHaveLength(21);
  await bots.revokeBotToken(bot.id);
  expect([await bots.botHasToken(bot.id), await post(link)]).toEqual([false, expect.stringMatching(/^401/)]);
});

test('who is banned from a chat doesn’t speak there through a bot', async () => {
  const bot = await make();
  const group = await chatOf('group', ben, anna);
  await allowed(bots.addBotToChat(bot.id, group));
  const token = await bots.newBotToken(bot.id);
  // The ban is on Anna and for this chat alone. The bot has an account of its own, so its owner
  // has to be looked up when it posts.
  await sql('insert into user_bans (user_id, conversation_id) values ($1, $2)', [anna.id, group]);
  expect(await post(token)).toMatch(/^403 .*suspended/);
});
