import { attachPoll, lacksPoll } from '@/components/chat/attachments/attachPoll';
import { reloadPins } from '@/components/chat/pins/reloadPins';
import { serverToLocal } from '@/lib/backend/serverClock';
import { getPrefs } from '@/lib/settings/prefs';
import { getMessageById } from '@/queries/chat/messages';
import { getPollForMessage } from '@/queries/interactive/polls';
import type { ReactionRow } from '@/queries/message/reactions';
import { getUsersByIds } from '@/queries/people/people';
import type { DeliveredItem } from '@/services/chat/outbox';
import { changeMessage, changeQuotes, changeReactions, insertMessage, removeMessages } from './chatMessages';
import type { ChatMessage, ChatState } from './chatStore';
import type { Visit } from './visit';

// What each live event does to the open chat.

/** The chat knows nearly everybody who writes in it; the backend is asked for the others. */
async function senderOf({ members, myself, partner, messages }: ChatState, id: string) {
  const known =
    [myself, partner, ...members].find((person) => person?.id === id) ??
    messages.findLast((message) => message.sender_id === id && message.users)?.users;
  return known ?? (await getUsersByIds([id]))[id] ?? null;
}

async function quoteOf({ messages }: ChatState, id: string) {
  const listed = messages.find((message) => message.id === id);
  const quoted = listed?.users ? listed : (await getMessageById(id)).data;
  return quoted && { ...quoted, users: quoted.users ?? null };
}

/** A live row brings nothing of other tables along. */
async function complete(chat: ChatState, row: ChatMessage): Promise<ChatMessage> {
  const [users, poll, quote] = await Promise.all([
    row.sender_id ? senderOf(chat, row.sender_id) : null,
    lacksPoll(row) ? getPollForMessage(row.id) : null,
    row.reply_to_id ? quoteOf(chat, row.reply_to_id) : null,
  ]);
  return { ...row, users, polls: poll?.data ?? row.polls, reply_to: quote, reactions: [] };
}

/** What I send is listed as I wrote it; only its row says when it disappears. */
function takeOwnEcho(visit: Visit, { id, expires_at, expire_after_read_seconds }: ChatMessage) {
  if (!expires_at && !expire_after_read_seconds) return;
  visit.setMessages((held) =>
    changeMessage(held, id, (message) => ({
      ...message,
      expires_at: message.expires_at ?? expires_at,
      expire_after_read_seconds,
    })),
  );
}

/** Lists a new message. False when it was there already. */
export async function takeMessage(visit: Visit, row: ChatMessage): Promise<boolean> {
  const isListed = () => visit.get().messages.some(({ id }) => id === row.id);
  if (isListed()) {
    takeOwnEcho(visit, row);
    return false;
  }
  // Better without its sender's name than not at all.
  const message = await complete(visit.get(), row).catch(() => row);
  if (visit.isOver) return false;
  if (isListed()) return takeMessage(visit, row);
  visit.setMessages((held) => insertMessage(held, message));
  if (lacksPoll(message)) attachPoll(visit.chat, message.id);
  return true;
}

function updated(message: ChatMessage, row: ChatMessage, me: string): ChatMessage {
  const { content, edited_at, thread_count, forward_count } = row;
  const next = { ...message, content, edited_at, thread_count, forward_count };
  if (row.expires_at && !message.expires_at) {
    next.expires_at = row.expires_at;
    next.expiresAtLocal = row.expire_after_read_seconds
      ? Date.now() + row.expire_after_read_seconds * 1000
      : serverToLocal(row.expires_at);
  }
  // Of view-once media the row holds no address, and what I sent is still on my screen.
  if ('media_url' in row && !row.view_once) {
    const { media_url, media_type, media_name, alt_text } = row;
    Object.assign(next, { media_url, media_type, media_name, alt_text });
  }
  // Somebody looked at what I sent to be seen once: it leaves my screen too.
  const isSeen = !!row.view_once_opens && message.sender_id === me;
  if (isSeen && message.view_once) {
    next.view_once_opens = row.view_once_opens;
    next.viewed_at ??= new Date().toISOString();
  }
  return next;
}

export function takeUpdate(visit: Visit, row: ChatMessage) {
  const { id, content } = row;
  const { me, pins } = visit.get();
  visit.setMessages((held) =>
    changeQuotes(
      changeMessage(held, id, (message) => updated(message, row, me)),
      id,
      (quote) => (quote.content === content ? quote : { ...quote, content }),
    ),
  );
  if (pins.some((pin) => pin.id === id && pin.content !== content)) reloadPins(visit.chat);
}

/** Deleted words are not to be read anywhere else either. */
export function takeDeletion(visit: Visit, id: string) {
  visit.setMessages((held) => changeQuotes(removeMessages(held, [id]), id, () => null));
  const { replyTo, pins, selectedIds } = visit.get();
  if (selectedIds.has(id)) {
    const left = new Set([...selectedIds].filter((other) => other !== id));
    visit.set({ selectedIds: left, selecting: left.size > 0 });
  }
  if (replyTo?.id === id) visit.set({ replyTo: null });
  if (!pins.some((pin) => pin.id === id)) return;
  visit.set({ pins: pins.filter((pin) => pin.id !== id) });
  reloadPins(visit.chat);
}

export function takeReaction(visit: Visit, event: 'INSERT' | 'UPDATE' | 'DELETE', row: ReactionRow) {
  const isNews = event !== 'DELETE' && row.is_super && row.user_id !== visit.get().me;
  if (isNews && getPrefs().super_reactions_enabled !== false) visit.set({ burst: { emoji: row.emoji } });
  visit.setMessages((held) =>
    changeMessage(held, row.message_id, (message) => {
      const reactions = changeReactions(message.reactions, event, row);
      return reactions === message.reactions ? message : { ...message, reactions };
    }),
  );
}

/** A text of mine that the backend took; its live event may come before or after. */
export function takeDelivery(visit: Visit, item: DeliveredItem) {
  if (item.conversationId !== visit.id) return;
  const { messages, myself } = visit.get();
  const replied = messages.find((message) => message.id === item.replyToId);
  const look = item.textStyle && {
    text_style: item.textStyle,
    ...(item.textWeight && { text_weight: item.textWeight }),
    ...(item.textIntensity && { text_intensity: item.textIntensity }),
  };
  const metadata = { ...(item.silent && { silent: true }), ...(look || {}) };
  visit.setMessages((held) =>
    insertMessage(held, {
      id: item.id,
      conversation_id: item.conversationId,
      sender_id: item.senderId,
      content: item.content,
      media_url: null,
      media_type: null,
      media_name: null,
      created_at: item.serverCreatedAt,
      edited_at: null,
      reply_to_id: item.replyToId,
      is_forwarded: false,
      users: myself,
      reply_to: replied ? { ...replied, users: replied.users ?? null } : null,
      reactions: [],
      client_metadata: Object.keys(metadata).length ? metadata : null,
    }),
  );
}
