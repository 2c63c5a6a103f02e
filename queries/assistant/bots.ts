/*
 * Manages a person's bots, together with their commands, chats and tokens. Lists, edits and
 * commands go straight to Supabase tables, and chat membership through RPCs, while creating or
 * deleting a bot and all token work go through the `bots` backend function. The `id` of a bot ties
 * these calls together; its `user_id` is a separate account. Edits made in the tables ask for the
 * touched ids back and hand them to `changed`.
 */
import { BACKEND_URL } from '@/lib/backend/config';
import { invoke } from '@/lib/backend/invoke';
import { changed, made, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

/**
 * Takes 2 to 27 characters before the closing `bot`, so 5 to 30 in all: `my_bot` passes, but
 * `abot` has only one character in front and fails. Capitals fail too.
 */
export const BOT_USERNAME_RE = /^[a-z0-9_]{2,27}bot$/;
/**
 * Describes a command in its stored form: `/Help` fails as typed, while the `help` that
 * `saveBotCommand` makes of it passes.
 */
export const COMMAND_RE = /^[a-z0-9_]{1,32}$/;

export interface BotRow {
  id: string;
  owner_id: string;
  /** The bot's own account, which is the member of chats. */
  user_id: string;
  name: string;
  username: string;
  avatar_url: string | null;
  description: string | null;
  active: boolean;
  created_at: string;
}

/**
 * Leaves out `username` and `owner_id`, so the compiler stops a caller from changing these through
 * `updateBot`.
 */
export type BotChanges = Partial<Pick<BotRow, 'name' | 'description' | 'avatar_url' | 'active'>>;

export interface BotCommandRow {
  id: string;
  /** Without the slash. */
  command: string;
  description: string | null;
  reply: string;
}

export interface BotChatRow {
  conversation_id: string;
  /** "dm" is the owner's own chat with the bot. */
  type: string;
  name: string | null;
}

export interface BotChatCandidate {
  id: string;
  type: string;
  name: string | null;
  avatar_url: string | null;
  last_message_at: string | null;
}

/**
 * Keep this in step with `BotRow`: a column missing here would be missing from the rows of both
 * readers below.
 */
const BOT = 'id, owner_id, user_id, name, username, avatar_url, description, active, created_at';

export const listMyBots = (ownerId: string): Promise<BotRow[]> =>
  unwrap(supabase.from('bots').select(BOT).eq('owner_id', ownerId).order('created_at', { ascending: false }));

/**
 * With `maybeSingle`, an id that matches no row gives `null` instead of an error.
 */
export const getBot = (id: string): Promise<BotRow | null> =>
  unwrap(supabase.from('bots').select(BOT).eq('id', id).maybeSingle());

export const createBot = async (bot: Pick<BotRow, 'name' | 'username' | 'description' | 'avatar_url'>) =>
  (await invoke<{ bot: BotRow }>('bots', { action: 'create', ...bot })).bot;

/**
 * Only the keys present in `changes` are written. An update that matches no row is no error to the
 * database, so the returned ids are what tells whether anything was touched.
 */
export const updateBot = (id: string, changes: BotChanges) =>
  changed(supabase.from('bots').update(changes).eq('id', id).select('id'));

/** Its account and all that it posted go with it. */
export const deleteBot = (botId: string) => invoke('bots', { action: 'delete', botId });

export const listBotCommands = (botId: string): Promise<BotCommandRow[]> =>
  unwrap(
    supabase
      .from('bot_commands')
      .select('id, command, description, reply')
      .eq('bot_id', botId)
      .order('command'),
  );

/** Changes the command with this id; without one, adds it. */
export function saveBotCommand(
  botId: string,
  typed: Omit<BotCommandRow, 'id'> & { id?: string },
  newId?: string,
) {
  // Trimming comes before the slash is removed, because the pattern looks only at the very start:
  // " /Help " becomes "/Help", then "Help", then "help". One slash goes, no more. A blank
  // description is stored as `null`.
  const values = {
    command: typed.command.trim().replace(/^\//, '').toLowerCase(),
    description: typed.description?.trim() || null,
    reply: typed.reply.trim(),
  };
  const commands = supabase.from('bot_commands');
  // An update sends neither `bot_id` nor `newId`, so a command stays with its bot and keeps its
  // id. When adding without a `newId`, the undefined key drops out of the JSON and the request
  // carries no id.
  return typed.id
    ? changed(commands.update(values).eq('id', typed.id).select('id'))
    : made(commands.insert({ id: newId, bot_id: botId, ...values }));
}

export const deleteBotCommand = (id: string) =>
  changed(supabase.from('bot_commands').delete().eq('id', id).select('id'));

export const listBotChats = (botId: string): Promise<BotChatRow[]> =>
  unwrap(supabase.rpc('my_bot_chats', { p_bot: botId }));

/**
 * Returns the request itself: it is sent once awaited, and a refusal then arrives in the result's
 * `error`, since `unwrap` isn't used here.
 */
export const addBotToChat = (botId: string, conversationId: string) =>
  supabase.rpc('add_bot_to_chat', { p_bot: botId, p_conversation: conversationId });

export const removeBotFromChat = (botId: string, conversationId: string) =>
  supabase.rpc('remove_bot_from_chat', { p_bot: botId, p_conversation: conversationId });

/** The groups that I am in and the channels that I run, the latest activity first. */
export async function listChatsForBots(userId: string): Promise<BotChatCandidate[]> {
  // `!inner` lets the filter on `chat.type` drop whole memberships. With a plain join, direct
  // chats would still come back, with `chat` set to null, and the filter below would throw on
  // them.
  const memberships = await unwrap(
    supabase
      .from('conv_members')
      .select('role, chat:conversations!inner (id, type, name, avatar_url, last_message_at, created_by)')
      .eq('user_id', userId)
      .in('chat.type', ['group', 'channel']),
  );
  // Any member may pick a group, but a channel needs the admin role or having created it. The
  // creator therefore passes whatever role the membership holds.
  return memberships
    .filter(({ role, chat }) => chat.type === 'group' || role === 'admin' || chat.created_by === userId)
    .map(({ chat }) => chat)
    .sort((a, b) => (b.last_message_at ?? '').localeCompare(a.last_message_at ?? ''));
}

/** The token is told this once; the former one stops working. */
export const newBotToken = async (botId: string) =>
  (await invoke<{ token: string }>('bots', { action: 'new_token', botId })).token;

export const revokeBotToken = (botId: string) => invoke('bots', { action: 'revoke_token', botId });

export const botHasToken = async (botId: string) =>
  (await invoke<{ hasToken: boolean }>('bots', { action: 'token_status', botId })).hasToken;

/**
 * The token is encoded because it sits in the query string. An address built with a former token
 * has to be built again after `newBotToken`.
 */
export const botWebhookUrl = (token: string, chatId?: string) =>
  `${BACKEND_URL}/functions/v1/bots?token=${encodeURIComponent(token)}${chatId ? `&chat=${chatId}` : ''}`;
