/*
 * Sends a POST with a token in its address to post, and any other to manage. post identifies no
 * person: the token's hash goes to the database procedure along with the text. manage identifies
 * the caller and either creates a bot or picks one from the list that the caller's own client
 * returns. The actions then work through adminClient by id alone, so that pick has to come before
 * them.
 */
import { randomBytes } from 'node:crypto';
import { adminClient, caller } from '../_shared/clients.ts';
import { json, Refusal, serve } from '../_shared/serve.ts';
import { callProcedure, hashOf, readFields } from './requests.ts';

// Two doors at one address: the webhook, which a token opens, and what only the backend can do for a bot's owner.

const LONGEST_POST = 4000;
/**
 * 2 to 27 characters and the ending make the 5 to 30 that the refusal speaks of. Capitals don't
 * match.
 */
const USERNAME = /^[a-z0-9_]{2,27}bot$/;

/**
 * Postgres can't store a NUL character in text. Anything but a string counts as empty.
 */
const trimmed = (value: unknown) => (typeof value === 'string' ? value.replaceAll('\0', '').trim() : '');

async function post(request: Request, token: string, chat: string | null) {
  const text = trimmed((await readFields(request)).text);
  if (!text) throw new Refusal('Send JSON with the message in "text".');
  if (text.length > LONGEST_POST) throw new Refusal(`A message can have ${LONGEST_POST} characters.`, 413);
  const post = { p_token_hash: hashOf(token), p_text: text, p_chat: trimmed(chat) || null };
  return { messageId: await callProcedure('post_as_bot', post) };
}

async function create(owner: string, fields: Record<string, unknown>) {
  const name = trimmed(fields.name);
  const username = trimmed(fields.username);
  if (!name) throw new Refusal('Give the bot a name.');
  if (!USERNAME.test(username))
    throw new Refusal('A username has 5–30 letters, numbers or _, ending in "bot".');
  const bot = await callProcedure('create_bot', {
    p_owner: owner,
    p_name: name,
    p_username: username,
    p_description: trimmed(fields.description) || null,
    p_avatar_url: trimmed(fields.avatar_url) || null,
  });
  return { bot };
}

const tokens = () => adminClient().from('bot_tokens');

/** Each is given a bot of the caller's. */
const actions: Record<string, (botId: string) => Promise<object>> = {
  async delete(botId) {
    await adminClient().from('bots').delete().eq('id', botId).throwOnError();
    return {};
  },

  async new_token(botId) {
    // 32 random bytes make 43 characters. Only the hash is stored, so this reply is the one chance
    // to see the token.
    const token = randomBytes(32).toString('base64url');
    // A bot has one row, so a new token overwrites the old one, which then stops matching.
    await tokens()
      .upsert({ bot_id: botId, token_hash: hashOf(token) }, { onConflict: 'bot_id' })
      .throwOnError();
    return { token };
  },

  async revoke_token(botId) {
    await tokens().delete().eq('bot_id', botId).throwOnError();
    return {};
  },

  async token_status(botId) {
    // Only the existence of a row is reported; the hash isn't even read.
    const { data } = await tokens().select('bot_id').eq('bot_id', botId).throwOnError();
    return { hasToken: data.length > 0 };
  },
};

async function manage(request: Request) {
  const { id, client } = await caller(request);
  const fields = await readFields(request);
  const action = String(fields.action);
  if (action === 'create') return create(id, fields);
  // Checked on own keys, which also makes the lookup at the end certain to find a function.
  if (!Object.hasOwn(actions, action)) throw new Refusal('This is not something that is done to a bot.');
  // With the caller's rights, which show only their own.
  const { data: bots } = await client.from('bots').select('id').throwOnError();
  // Somebody else's bot isn't in the list, so it gets the same 404 as one that doesn't exist.
  const bot = bots.find((own) => own.id === fields.botId);
  if (!bot) throw new Refusal('This bot was not found.', 404);
  return actions[action]!(bot.id);
}

export default serve(async (request) => {
  if (request.method !== 'POST') throw new Refusal('Send a POST.', 405);
  const { searchParams } = new URL(request.url);
  const token = searchParams.get('token');
  // An empty token still goes to post; only a missing one leads to manage.
  return json(await (token === null ? manage(request) : post(request, token, searchParams.get('chat'))));
});
