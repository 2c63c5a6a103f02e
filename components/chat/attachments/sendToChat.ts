import { changeMessage, insertMessage } from '@/components/chat/open/chatMessages';
import type { ChatMessage, ChatStore } from '@/components/chat/open/chatStore';
import { uuid } from '@/platform/random';
import { type MessageRow, sendMessage } from '@/queries/chat/messages';

/** What a message carries besides a typed text. */
export type Attachment = Partial<
  Pick<MessageRow, 'content' | 'media_url' | 'media_type' | 'media_name' | 'alt_text' | 'view_once'>
>;

/** The message that the next one answers. Whoever takes it closes the reply bar. */
export function takeReply(chat: ChatStore): ChatMessage | null {
  const { replyTo } = chat.getState();
  if (replyTo) chat.setState({ replyTo: null });
  return replyTo;
}

/**
 * Sends an attachment and lists it at once, whether or not the live connection is up. A second attempt under the
 * same `id` finds the first one if only its answer was lost.
 */
export async function sendToChat(
  chat: ChatStore,
  attachment: Attachment,
  { id = uuid(), replyTo, silent }: { id?: string; replyTo?: ChatMessage | null; silent?: boolean } = {},
): Promise<{ error: { message: string } | null }> {
  const { conversationId, me } = chat.getState();
  const { content = '', media_url = null, media_type = null, media_name = null, alt_text } = attachment;
  const { data, error } = await sendMessage(conversationId, me, content, {
    id,
    silent,
    mediaUrl: media_url,
    mediaType: media_type,
    replyToId: replyTo?.id,
    mediaName: media_name,
    viewOnce: attachment.view_once,
    altText: alt_text,
  });
  if (error) return { error: error.code === '23505' ? null : error };
  const message: ChatMessage = {
    id,
    conversation_id: conversationId,
    sender_id: me,
    content,
    media_url,
    media_type,
    media_name,
    alt_text,
    view_once: attachment.view_once,
    created_at: data.created_at,
    edited_at: null,
    reply_to_id: replyTo?.id ?? null,
    reply_to: replyTo ? { ...replyTo, users: replyTo.users ?? null } : null,
    is_forwarded: false,
    reactions: [],
  };
  // Its live event may have come first, and that doesn't name a view-once file.
  chat.setState(({ messages }) => ({
    messages: changeMessage(insertMessage(messages, message), id, (listed) =>
      listed.media_url === media_url ? listed : { ...listed, media_url },
    ),
  }));
  return { error: null };
}
