import { friendlyError } from '@/lib/backend/friendlyError';
import { unwrap } from '@/lib/backend/result';
import { decodeSharedLocation, encodeSharedLocation } from '@/lib/chat/sharedContent';
import { personName } from '@/lib/user/personName';
import { uuid } from '@/platform/random';
import {
  getConvDisplayName,
  getOrCreateSavedConversation,
  getProtection,
  type InboxItem,
} from '@/queries/chat/conversations';
import {
  bumpForwardCount,
  type ForwardableMessage,
  getMessagesForForward,
  sendMessage,
} from '@/queries/chat/messages';
import { isChecklistContent } from '@/queries/interactive/checklists';
import { looksLikePaidPost } from '@/queries/interactive/paidPosts';
import { POLL_PREFIX } from '@/queries/interactive/polls';
import { isChatClosed, knowChatLocks } from '@/services/chat/chatExtras';

export interface ForwardItem {
  /** Missing for what was handed over by its fields, such as a story. */
  sourceId?: string;
  content: string;
  mediaUrl: string | null;
  mediaType: string | null;
  mediaName: string | null;
  altText: string | null;
  /** The first person the message came from, also after many forwards. */
  originalSender: string;
}

export interface ForwardTarget {
  key: string;
  name: string;
  item?: InboxItem;
}

/** My private notes, whether they exist already or not. */
const SAVED_CHAT = '__saved__';

/** What can be sent on of a message, or nothing: it may be bound to its chat. */
export function toItem(row: ForwardableMessage): ForwardItem | null {
  if (row.is_system || row.view_once || row.media_type === 'call') return null;
  const isPlain = !row.media_type;
  const hasPoll = Array.isArray(row.polls) ? row.polls.length > 0 : !!row.polls;
  if (hasPoll || (isPlain && row.content?.startsWith(POLL_PREFIX))) return null;
  if ((isPlain && isChecklistContent(row.content)) || looksLikePaidPost(row)) return null;
  let content = row.content ?? '';
  if (row.media_type === 'location') {
    const place = decodeSharedLocation(row.content);
    if (!place) return null;
    // A live place stays where it was when it was sent on.
    const { lat, lng, label } = place;
    content = encodeSharedLocation({ lat, lng, ...(label && { label }) });
  }
  const sender = personName(row.users, '');
  return {
    sourceId: row.id,
    content,
    mediaUrl: row.media_url,
    mediaType: row.media_type,
    mediaName: row.media_name,
    altText: row.alt_text ?? null,
    originalSender: (row.is_forwarded && row.forwarded_from) || sender,
  };
}

/** The messages that may leave their chat, oldest first. */
export async function loadForwardItems(ids: string[], me: string): Promise<ForwardItem[]> {
  const [found, knowsLocks] = await Promise.all([getMessagesForForward(ids), knowChatLocks()]);
  if (!knowsLocks) throw new Error('It could not be read.');
  const first = found[0];
  if (!first || isChatClosed(first.conversation_id)) return [];
  // The ids come in an address: one chat's rules must not let out another's messages.
  const rows = found.filter((row) => row.conversation_id === first.conversation_id);
  const chat = await unwrap(getProtection(first.conversation_id, me));
  const keepsOthers = !chat || (chat.isProtected && (chat.type === 'dm' || chat.role !== 'admin'));
  return rows.flatMap((row) => (keepsOthers && row.sender_id !== me ? [] : (toItem(row) ?? [])));
}

export const hasCaption = ({ content, mediaType }: ForwardItem): boolean =>
  !!content.trim() && ['image', 'video', 'file'].includes(mediaType ?? '');

/** The chats I may write to, my private notes first. */
export function forwardTargets(inbox: InboxItem[], me: string, search = ''): ForwardTarget[] {
  const writable = inbox.filter(({ conversation: { type, admins_only_post, conv_members } }) => {
    const role = conv_members.find(({ user_id }) => user_id === me)?.role;
    const needsAdmin = type === 'channel' || (type === 'group' && admins_only_post);
    return !needsAdmin || role === 'admin' || role === 'owner';
  });
  const others = writable.filter(({ conversation }) => conversation.type !== 'saved');
  const targets: ForwardTarget[] = [
    { key: SAVED_CHAT, name: 'Saved Messages' },
    ...others.map((item) => ({
      key: item.conversation.id,
      name: getConvDisplayName(item.conversation, me),
      item,
    })),
  ];
  const text = search.trim().toLowerCase();
  return text ? targets.filter(({ name }) => name.toLowerCase().includes(text)) : targets;
}

/** The comment goes before the items. */
const COMMENT = 'comment';
type Piece = ForwardItem | typeof COMMENT;

interface ForwardOptions {
  comment: string;
  hideSender: boolean;
  hideCaptions: boolean;
}

/**
 * Sends to several chats, one after the other. After a failure the same forward can run again: it goes on with
 * the first thing that a chat hasn't got, so that nobody gets anything twice.
 */
export function createForward(me: string) {
  /** Chat → what it got, or was sent without an answer: that goes out again under the same id. */
  const progress = new Map<string, Map<Piece, { id: string; arrived: boolean }>>();

  /** What went wrong, or nothing. */
  async function serve(key: string, items: ForwardItem[], options: ForwardOptions): Promise<string | null> {
    const chat = key === SAVED_CHAT ? await getOrCreateSavedConversation(me) : key;
    if (!chat) return 'Could not open Saved Messages.';
    const known = progress.get(key) ?? new Map<Piece, { id: string; arrived: boolean }>();
    progress.set(key, known);
    const pieces: Piece[] = options.comment ? [COMMENT, ...items] : items;
    for (const piece of pieces) {
      const state = known.get(piece) ?? { id: uuid(), arrived: false };
      known.set(piece, state);
      if (state.arrived) continue;
      const { error } = await send(chat, piece, state.id, options);
      // A duplicate arrived the last time; only the answer got lost.
      if (error && error.code !== '23505') return friendlyError(error.message);
      state.arrived = true;
    }
    progress.delete(key);
    return null;
  }

  function send(chat: string, piece: Piece, id: string, options: ForwardOptions) {
    const { comment, hideSender, hideCaptions } = options;
    if (piece === COMMENT) return sendMessage(chat, me, comment, { id });
    return sendMessage(chat, me, hideCaptions && hasCaption(piece) ? '' : piece.content, {
      id,
      mediaUrl: piece.mediaUrl,
      mediaType: piece.mediaType,
      isForwarded: !hideSender,
      mediaName: piece.mediaName,
      forwardedFrom: hideSender ? null : piece.originalSender,
      altText: piece.altText,
    });
  }

  return async function run(
    keys: Iterable<string>,
    items: ForwardItem[],
    options: ForwardOptions,
  ): Promise<{ served: string[]; errors: string[] }> {
    const trimmed = { ...options, comment: options.comment.trim() };
    const served: string[] = [];
    const errors = new Set<string>();
    for (const key of keys) {
      const failure = await serve(key, items, trimmed);
      if (failure === null) served.push(key);
      else errors.add(failure);
    }
    if (!errors.size)
      await Promise.allSettled(items.map((item) => item.sourceId && bumpForwardCount(item.sourceId)));
    return { served, errors: [...errors] };
  };
}
