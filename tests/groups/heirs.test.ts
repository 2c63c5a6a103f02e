/*
 * Deletes anna's account and reads from the database who runs her chats afterwards and which
 * pictures they keep. Each chat made beforehand stands for one case of succession, told apart by
 * name in a single query at the end.
 */
import { afterAll, expect, test } from 'vitest';
import { startBackend } from '../support/backend.ts';

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, sql } = backend;

/**
 * The owner's id is a folder in the path, which is what tells anna's pictures from ben's.
 */
const pictureOf = ({ id }: { id: string }) =>
  `${backend.url}/storage/v1/object/public/chat-media/${id}/a.jpg`;

/** Anna's own, with the others joining in this order. */
async function make(type: string, name: string, others: [person: { id: string }, role: string][]) {
  const [chat] = await sql<{ id: string }>(
    `insert into conversations (type, name, created_by, avatar_url, background_image_url)
    values ($1, $2, $3, $4, $5) returning id`,
    [type, name, anna.id, pictureOf(anna), pictureOf(ben)],
  );
  // One insert at a time, anna first, so that the order of joining is the order of the list.
  for (const [person, role] of [[anna, 'admin'] as const, ...others]) {
    await sql('insert into conv_members (conversation_id, user_id, role) values ($1, $2, $3)', [
      chat!.id,
      person.id,
      role,
    ]);
  }
  return chat!.id;
}

test('groups outlive their admin’s account with an admin, and without her pictures', async () => {
  const bot = await backend.person('robot');
  await sql('update users set is_bot = true where id = $1', [bot.id]);
  // The bot joined before ben but must be passed over, so ben inherits.
  await make('group', 'first come', [
    [bot, 'member'],
    [ben, 'member'],
    [stranger, 'member'],
  ]);
  await make('group', 'has an admin', [
    [ben, 'member'],
    [stranger, 'admin'],
  ]);
  // A channel's reader is not promoted: this name is missing from the expected admins.
  await make('channel', 'readers only', [[ben, 'member']]);
  const strict = await make('group', 'banned first', [
    [ben, 'member'],
    [stranger, 'member'],
  ]);
  // Ben joined first but is banned, so the stranger comes next.
  await sql(`insert into user_bans (user_id, conversation_id, reason) values ($1, $2, 'Spam')`, [
    ben.id,
    strict,
  ]);

  await anna.client.rpc('delete_my_account').throwOnError();

  expect(
    await sql(`select c.name, m.user_id from conv_members m join conversations c on c.id = m.conversation_id
      where m.role = 'admin' and c.type <> 'saved' order by c.name`),
  ).toEqual([
    { name: 'banned first', user_id: stranger.id },
    { name: 'first come', user_id: ben.id },
    { name: 'has an admin', user_id: stranger.id },
  ]);
  // One distinct row means that every chat lost anna's avatar and kept ben's background.
  expect(
    await sql(`select distinct avatar_url, background_image_url from conversations where type <> 'saved'`),
  ).toEqual([{ avatar_url: null, background_image_url: pictureOf(ben) }]);
});
