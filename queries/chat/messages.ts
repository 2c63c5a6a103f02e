import { readPages, slices } from '@/lib/backend/pages';
import { BackendError, changed, type Refusal, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { MemberUser } from '@/queries/chat/conversations';

const PAGE_SIZE = 50;
const MOST_HIDDEN = 50_000;

export type MediaType = 'image' | 'video' | 'audio' | 'file' | 'contact' | 'location' | 'call';

type ClientMetadata = {
  /** Delivered without a sound. */
  silent?: boolean;
  text_style?: string;
  text_weight?: string;
  text_intensity?: string;
};

export interface ReplyTarget {
  id: string;
  content: string | null;
  media_url: string | null;
  media_type: string | null;
  view_once?: boolean;
  sender_id: string | null;
  users: Pick<MemberUser, 'display_name' | 'username'> | null;
}

interface MessageReaction {
  emoji: string;
  user_id: string;
  is_super?: boolean;
  created_at?: string;
}

/** A poll as it comes along with its message; the live card reads its own state. */
export interface MessagePoll {
  id: string;
  question: string;
  poll_options: { id: string; text: string; position: number }[];
  poll_votes: { poll_id: string; option_id: string; user_id: string }[];
}

export interface MessageRow {
  id: string;
  conversation_id?: string;
  sender_id: string | null;
  /** The text, a caption, the seconds of a voice message, or the JSON of a contact or a location. */
  content: string | null;
  media_url: string | null;
  media_type: MediaType | (string & {}) | null;
  media_name: string | null;
  alt_text?: string | null;
  created_at: string;
  edited_at: string | null;
  reply_to_id: string | null;
  is_forwarded: boolean;
  forwarded_from?: string | null;
  forward_count?: number;
  view_once?: boolean;
  /** My own opening of a view-once message, or the first of anybody when I sent it. */
  viewed_at?: string | null;
  view_once_opens?: number | null;
  thread_count?: number;
  is_system?: boolean;
  subtype?: string | null;
  client_metadata?: ClientMetadata | null;
  expires_at?: string | null;
  expire_after_read_seconds?: number | null;
  is_important?: boolean | null;
  bookmarked?: boolean | null;
  users?: Omit<MemberUser, 'id'> | null;
  reply_to?: ReplyTarget | null;
  reactions?: MessageReaction[];
  polls?: MessagePoll[] | MessagePoll | null;
}

const SENDER = 'users!messages_sender_id_fkey';
const NAMES = `${SENDER}(display_name, username)`;
const REPLY = 'id, content, media_url, media_type, sender_id';
const POLL = 'polls(id, question, poll_options(id, text, position), poll_votes(poll_id, option_id, user_id))';
const BASICS =
  'id, content, media_url, media_type, media_name, created_at, edited_at, sender_id, reply_to_id, is_forwarded';
const EXPIRY = 'expires_at, expire_after_read_seconds';

/** Everything a bubble shows. */
const COLUMNS: string = `${BASICS}, ${EXPIRY}, forwarded_from, view_once, view_once_url, view_once_seen_at, view_once_opens, thread_count, forward_count, is_system, subtype, alt_text, client_metadata, ${SENDER}(display_name, avatar_url, username), reply_to:reply_to_id(${REPLY}, view_once, ${NAMES}), reactions(emoji, user_id, is_super, created_at), ${POLL}`;

/** The database works these columns out for each reader, and the embedded backend can't rename such ones. */
type PageRow = Omit<MessageRow, 'viewed_at'> & {
  view_once_seen_at?: string | null;
  /** Of what I sent myself; everybody else gets an address from `markMessageViewed`, once. */
  view_once_url?: string | null;
};

const toMessage = ({ view_once_seen_at, view_once_url, ...message }: PageRow): MessageRow =>
  view_once_seen_at === undefined
    ? message
    : { ...message, media_url: view_once_url ?? message.media_url, viewed_at: view_once_seen_at };

// ---------------------------------------------------------------------------------------------- reading

/**
 * The newest page of a chat, oldest message first, without what I deleted for myself. With `before`, the page that
 * ends at that time: it holds the message of that time again, so that none with the same time is skipped.
 */
export async function getMessages(
  conversationId: string,
  { limit = PAGE_SIZE, before }: { limit?: number; before?: string } = {},
): Promise<{ data: MessageRow[] | null; error: Refusal | null }> {
  const page = supabase
    .from('messages')
    .select(`${COLUMNS}, message_hides()`)
    .eq('conversation_id', conversationId)
    .is('message_hides', null)
    .or(`expires_at.is.null,expires_at.gt.${new Date().toISOString()}`)
    .order('created_at', { ascending: false })
    .order('id', { ascending: false })
    .limit(limit);
  if (before) page.lte('created_at', before);
  const { data, error } = await page.overrideTypes<PageRow[], { merge: false }>();
  return { data: data?.map(toMessage).reverse() ?? null, error };
}

/**
 * The newest messages, back to a time up to which the chat is already held. When more came than `most`, only the
 * newest are read and `joined` is false: whatever is older must then be paged in again, or it hides a gap.
 */
export async function getMessagesSince(
  conversationId: string,
  since: string,
  most = 200,
): Promise<{ data: MessageRow[] | null; joined: boolean; error: Refusal | null }> {
  let messages: MessageRow[] = [];
  let before: string | undefined;
  for (;;) {
    const { data, error } = await getMessages(conversationId, { before });
    if (!data) return { data: null, joined: false, error };
    const known = new Set(messages.map((message) => message.id));
    const older = data.filter((message) => !known.has(message.id));
    messages = [...older, ...messages];
    const oldest = messages[0]?.created_at;
    if (data.length < PAGE_SIZE || !older.length || !oldest || oldest <= since)
      return { data: messages, joined: true, error: null };
    if (messages.length >= most) return { data: messages, joined: false, error: null };
    before = oldest;
  }
}

export async function getMessageById(messageId: string) {
  return supabase
    .from('messages')
    .select(`${REPLY}, view_once, ${NAMES}`)
    .eq('id', messageId)
    .maybeSingle()
    .overrideTypes<ReplyTarget, { merge: false }>();
}

/** Where a message stands; `null` when it is gone. */
export async function getMessagePlace(messageId: string) {
  const row = await unwrap(
    supabase
      .from('messages')
      .select('conversation_id, created_at, message_hides(message_id)')
      .eq('id', messageId)
      .maybeSingle(),
  );
  return (
    row && {
      conversation_id: row.conversation_id,
      created_at: row.created_at,
      isHidden: row.message_hides.length > 0,
    }
  );
}

/** The texts of others since then, the newest first, and how many there are. */
export async function getMissedTexts(conversationId: string, me: string, since: string, most = 80) {
  const { data, count } = await supabase
    .from('messages')
    .select(`content, sender_id, ${NAMES}`, { count: 'exact' })
    .eq('conversation_id', conversationId)
    .neq('sender_id', me)
    .gt('created_at', since)
    .not('content', 'is', null)
    .or('media_type.is.null,media_type.neq.call')
    .order('created_at', { ascending: false })
    .limit(most)
    .overrideTypes<Pick<MessageRow, 'content' | 'sender_id' | 'users'>[], { merge: false }>();
  return { rows: data ?? [], count: count ?? 0 };
}

export interface ForwardableMessage
  extends Pick<
    MessageRow,
    | 'id'
    | 'content'
    | 'media_url'
    | 'media_type'
    | 'media_name'
    | 'alt_text'
    | 'created_at'
    | 'sender_id'
    | 'is_forwarded'
    | 'forwarded_from'
    | 'forward_count'
    | 'is_system'
    | 'view_once'
  > {
  conversation_id: string;
  users: Pick<MemberUser, 'display_name' | 'username'> | null;
  polls: { id: string }[] | { id: string } | null;
}

export async function getMessagesForForward(messageIds: string[]): Promise<ForwardableMessage[]> {
  const messages: ForwardableMessage[] = [];
  for (const ids of slices(messageIds)) {
    const page = supabase
      .from('messages')
      .select(
        `id, conversation_id, content, media_url, media_type, media_name, alt_text, created_at, sender_id, is_forwarded, forwarded_from, forward_count, is_system, view_once, ${NAMES}, polls(id)`,
      )
      .in('id', ids)
      .overrideTypes<ForwardableMessage[], { merge: false }>();
    messages.push(...(await unwrap(page)));
  }
  return messages.sort((a, b) => (a.created_at + a.id < b.created_at + b.id ? -1 : 1));
}

export interface ExportedMessage {
  id: string;
  content: string | null;
  media_url: string | null;
  media_type: string | null;
  media_name: string | null;
  created_at: string;
  expires_at: string | null;
  view_once: boolean;
  users: Pick<MemberUser, 'display_name' | 'username'> | null;
}

/** The whole chat, oldest message first. An error means that it is not complete. */
export async function getAllMessagesForExport(
  conversationId: string,
): Promise<{ data: ExportedMessage[]; error: Refusal | null }> {
  return readPages<ExportedMessage>((from, to) =>
    supabase
      .from('messages')
      .select(`id, content, media_url, media_type, media_name, created_at, expires_at, view_once, ${NAMES}`)
      .eq('conversation_id', conversationId)
      .order('created_at')
      .order('id')
      .range(from, to)
      .overrideTypes<ExportedMessage[], { merge: false }>(),
  );
}

export async function countMessagesFrom(conversationId: string, senderId: string): Promise<number> {
  const { count, error } = await supabase
    .from('messages')
    .select('id', { count: 'exact', head: true })
    .eq('conversation_id', conversationId)
    .eq('sender_id', senderId);
  if (error) throw new BackendError(error);
  return count ?? 0;
}

/** The messages of a chat that I deleted for myself only. After an error, those read before it. */
export async function readHiddenMessageIds(
  me: string,
  conversationId: string,
): Promise<{ data: string[]; error: Refusal | null }> {
  const { data, error } = await readPages(
    (from, to) =>
      supabase
        .from('message_hides')
        .select('message_id')
        .eq('user_id', me)
        .eq('conversation_id', conversationId)
        .order('message_id')
        .range(from, to),
    MOST_HIDDEN,
  );
  return { data: data.map((row) => row.message_id), error };
}

/** The earlier texts of an edited message, the latest first. */
export const getMessageEditHistory = async (messageId: string) =>
  supabase
    .from('message_edits')
    .select('id, message_id, content, edited_at')
    .eq('message_id', messageId)
    .order('edited_at', { ascending: false });

// ---------------------------------------------------------------------------------------------- writing

interface MessageDetails {
  /** Made by the caller, so that a second attempt never makes a second message. */
  id?: string;
  mediaUrl?: string | null;
  mediaType?: MessageRow['media_type'];
  mediaName?: string | null;
  altText?: string | null;
  viewOnce?: boolean;
  replyToId?: string | null;
  isForwarded?: boolean;
  forwardedFrom?: string | null;
  silent?: boolean;
}

/** Sends anything but a text typed in a chat, which goes through the outbox. */
export async function sendMessage(
  conversationId: string,
  senderId: string,
  content: string | null,
  details: MessageDetails = {},
) {
  const { id, altText, viewOnce, forwardedFrom, silent } = details;
  const row = {
    ...(id && { id }),
    conversation_id: conversationId,
    sender_id: senderId,
    content,
    media_url: details.mediaUrl ?? null,
    media_type: details.mediaType ?? null,
    media_name: details.mediaName ?? null,
    reply_to_id: details.replyToId ?? null,
    is_forwarded: details.isForwarded ?? false,
    ...(altText && { alt_text: altText }),
    ...(viewOnce && { view_once: true }),
    ...(forwardedFrom && { forwarded_from: forwardedFrom }),
    ...(silent && { client_metadata: { silent: true } }),
  };
  return supabase.from('messages').insert(row).select('id, created_at').single();
}

export interface QueuedText {
  id: string;
  conversation_id: string;
  sender_id: string;
  content: string;
  reply_to_id: string | null;
  client_metadata?: ClientMetadata;
}

/** Stores a text under the id that the phone gave it; a second attempt is refused as a duplicate. */
export async function insertText(row: QueuedText, signal: AbortSignal) {
  return supabase
    .from('messages')
    .insert({ ...row, is_forwarded: false })
    .select('created_at')
    .abortSignal(signal)
    .single();
}

/** Changes a text. `media` replaces what is attached, `null` takes it away, nothing leaves it alone. */
export async function editMessage(
  messageId: string,
  content: string | null,
  media?: { url?: string | null; type?: string | null; name?: string | null } | null,
) {
  return changed(
    supabase
      .from('messages')
      .update({
        content,
        edited_at: new Date().toISOString(),
        ...(media !== undefined && {
          media_url: media?.url ?? null,
          media_type: media?.type ?? null,
          media_name: media?.name ?? null,
          alt_text: null,
        }),
      })
      .eq('id', messageId)
      .select('id'),
  );
}

/** Counts a forward. The backend adds one to what it holds: others may forward at the same moment. */
export const bumpForwardCount = async (messageId: string) =>
  supabase.rpc('bump_forward_count', { msg: messageId });

/**
 * Deletes messages for everyone. The backend leaves out those that I may not delete, so `data` names the ones
 * that are really gone.
 */
export async function deleteMessagesForEveryone(
  messageIds: string[],
): Promise<{ data: string[]; count: number; error: Refusal | null }> {
  const gone: string[] = [];
  for (const ids of slices(messageIds)) {
    const { data, error } = await supabase.from('messages').delete().in('id', ids).select('id');
    if (error) return { data: gone, count: gone.length, error };
    gone.push(...data.map((row) => row.id));
  }
  return { data: gone, count: gone.length, error: null };
}

export const deleteAllMessagesFrom = async (conversationId: string, senderId: string) =>
  supabase
    .from('messages')
    .delete({ count: 'exact' })
    .eq('conversation_id', conversationId)
    .eq('sender_id', senderId);

export async function hideMessagesForMe(
  me: string,
  conversationId: string,
  messageIds: string[],
): Promise<{ error: Refusal | null }> {
  for (const ids of slices(messageIds, 1000)) {
    const { error } = await supabase.from('message_hides').upsert(
      ids.map((id) => ({ user_id: me, message_id: id, conversation_id: conversationId })),
      { onConflict: 'user_id,message_id', ignoreDuplicates: true },
    );
    if (error) return { error };
  }
  return { error: null };
}
